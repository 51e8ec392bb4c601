// The parser's state: the open blocks, what an expression may contain just now, and the options
// that its modules pass to each other.

#pragma once

#include <cstdint>

#include "ast/ast.h"
#include "core/error.h"
#include "core/list.h"
#include "lexer/token.h"
#include "symbols/overload.h"
#include "symbols/symb.h"

// ---- open blocks

// What a statement needs of the block it stands in, and what a block allows.
enum STMTMASK : unsigned {
    STMT_CODE      = 0x01,  // executable statements
    STMT_PROC      = 0x02,  // procedure bodies
    STMT_NAMESPACE = 0x04,
    STMT_DECL      = 0x08,  // DECLARE and OPTION
    STMT_EXTERN    = 0x10,
    STMT_DATA      = 0x20,
    STMT_ANYWHERE  = STMT_CODE | STMT_DECL  // declarations of variables, constants and types; EXIT
};
constexpr unsigned STMTS_PROCBODY   = STMT_CODE | STMT_DATA;
constexpr unsigned STMTS_DECLBLOCK  = ~unsigned(STMT_CODE | STMT_DATA);  // TYPE, EXTERN, named NAMESPACE
constexpr unsigned STMTS_ANONNSPACE = STMTS_DECLBLOCK & ~STMT_EXTERN;

struct COMPSTMTREC;

struct IFBLOCK {
    ASTNODEREC *scope;
    bool        issingleline;
    SYMBOLREC  *nextlabel;   // where the current condition jumps when it is false
    SYMBOLREC  *endlabel;
    int         elsecount;
};

struct DOBLOCK {
    ASTNODEREC  *scope;
    LOOPSTART    start;
    bool         attop;      // the condition stands at DO
    SYMBOLREC   *startlabel, *contlabel, *exitlabel;
    COMPSTMTREC *outer;
};

struct WHILEBLOCK {
    ASTNODEREC  *scope;
    LOOPSTART    start;
    SYMBOLREC   *startlabel, *exitlabel;  // CONTINUE goes to the start
    COMPSTMTREC *outer;
};

// A variable, or a constant when there is no symbol.
struct FORVALUE {
    SYMBOLREC *sym;
    CONSTVAL   value;
    DTYPE      type;
};
struct FORBLOCK {
    ASTNODEREC  *scope;      // the body's
    ASTNODEREC  *outerscope; // holds the counter and the loop's temporaries
    LOOPSTART    start;
    FORVALUE     counter, end, step;
    FORVALUE     ispositive; // the step's sign: a temporary when only the running program knows it
    SYMBOLREC   *testlabel, *bodylabel, *contlabel, *exitlabel;
    COMPSTMTREC *outer;
    bool         hasstep;    // STEP was written
    bool         isswapped;  // the NEXT of a loop inside it has named its counter
};

struct SELECTBLOCK {
    ASTNODEREC  *scope;      // of the open CASE body
    bool         isconst;    // SELECT CASE AS CONST
    SYMBOLREC   *selector;
    bool         endsatzero; // the text that it was copied from
    ASTNODEREC  *filled;     // the statement behind which it is known
    bool         maychange;  // it is the program's own variable, and a CASE has more than literals
    SYMBOLREC   *rank;       // of its text, or null (RTLCALLSTRRANK)
    int          cases;      // -1 once CASE ELSE was met
    int          tablebase;  // these four serve only AS CONST
    SYMBOLREC   *elselabel;
    DTYPE        valuetype;
    uint64_t     bias;
    SYMBOLREC   *nextlabel;  // the next CASE's tests; AS CONST: the jump table
    SYMBOLREC   *exitlabel;
    COMPSTMTREC *outer;
    ASTNODEREC  *outerscope; // opened before the selector's expression
};

struct PROCBLOCK {
    TOKENID      keyword;    // SUB to PROPERTY: the block's kind is FUNCTION for all
    bool         nsentered;  // the header entered the parent's namespace
    size_t       closedbefore;  // blocks that were closed early around it: their ends may still come
    int          errorsbefore;
    SYMBOLREC   *exitlabel;
    COMPSTMTREC *outer;
};

struct WITHBLOCK {
    ASTNODEREC  *scope;
    SYMBOLREC   *sym;
    bool         isptr;      // `sym` is a temporary that points to the object
    SYMBOLREC   *exit;       // of RESUME NEXT, or null
    COMPSTMTREC *outer;
};

struct SCOPEBLOCK     { ASTNODEREC *scope; unsigned oldflags; };
struct NAMESPACEBLOCK { SYMBOLREC *sym; int levels; };
struct EXTERNBLOCK    { MANGLING oldmode; };

struct COMPSTMTREC {
    TOKENID  keyword;        // the word that opened it
    unsigned allowed;        // STMT_* bits
    int      line, indent;   // where its header ends
    int      firstline;      // and where that begins
    const char *file;        // the key of its path
    bool     isguess;        // its misspelt keyword may have been none
    union {
        IFBLOCK        ifblock;
        DOBLOCK        doblock;
        WHILEBLOCK     whileblock;
        FORBLOCK       forblock;
        SELECTBLOCK    select;
        PROCBLOCK      proc;
        WITHBLOCK      with;
        SCOPEBLOCK     scope;
        NAMESPACEBLOCK nspace;
        EXTERNBLOCK    external;
    };
};

// An IF that ended with its line
struct ONELINEIF { int line, indent; const char *file; };

// ---- options between the parser's modules

// CNAMELOOKUP and CNAMEPREFIX
enum NAMEOPT : unsigned {
    NAMEOPT_NONE         = 0,
    NAMEOPT_FINALTYPE    = 0x001,  // prefix: a type or namespace may end the name
    NAMEOPT_REPORT       = 0x002,
    NAMEOPT_CURRENTNS    = 0x004,  // the name must begin in the current namespace
    NAMEOPT_BRACKETENDS  = 0x008,  // after "X.", "[" or a keyword ends the qualification
    NAMEOPT_UDT          = 0x010,  // a TYPE may qualify
    NAMEOPT_NOFIELD      = 0x020,
    NAMEOPT_STATICVARS   = 0x040,  // a TYPE qualifies only with static members or inner types
    NAMEOPT_KEEPTOKEN    = 0x080,  // after a silent failure nothing is skipped
    NAMEOPT_NOACCESSCHECK = 0x100,
    NAMEOPT_ANYUDT       = 0x200
};
constexpr unsigned NAMEOPT_DEFAULT = NAMEOPT_REPORT | NAMEOPT_NOFIELD;

// CTYPESPEC
enum TYPEOPT : unsigned {
    TYPEOPT_NONE       = 0,
    TYPEOPT_CHECKSTRPTR = 1,  // an unsized ZSTRING or WSTRING is an error
    TYPEOPT_ALLOWFWDREF = 2,
    TYPEOPT_ISBYREF    = 4,
    TYPEOPT_ISTYPEOF   = 8    // operand of TYPEOF, LEN or SIZEOF: it may turn out to be a value
};

// Calls and their arguments
enum CALLOPT : unsigned {
    CALLOPT_NONE        = 0,
    CALLOPT_PARENS      = 0x010,  // the arguments stand inside parentheses
    CALLOPT_ARGSREADY   = 0x020,  // nothing is parsed
    CALLOPT_HASINSTANCE = 0x040,  // the first entry is THIS
    CALLOPT_PROPGET     = 0x080,
    CALLOPT_MAYCOPY     = 0x100,  // of a constructor: see CCALLWITHARGS
    CALLOPT_FORTHREAD   = 0x200,  // the arguments are read when the statement has ended
    CALLOPT_NOVIRTUAL   = 0x800   // a call through BASE
};

enum EXPRFLAG : unsigned {
    EXPR_CALLARGS      = 0x0001,  // arguments of a call without parentheses
    EXPR_CHECKARRAY    = 0x0002,  // an array without indices is an error
    EXPR_INSIDE        = 0x0004,
    EXPR_INSCOPE       = 0x0008,  // implicit variables belong to the SCOPE block
    EXPR_OPERAND       = 0x0010,  // of a statement: a call gives a place, it is no statement itself
    EXPR_EQUALSENDS    = 0x0100,  // "=" ends the expression
    EXPR_GREATERENDS   = 0x0200,
    EXPR_PREPROCESSOR  = 0x0400,
    EXPR_NOTESEQUALS   = 0x0800,  // "=" as an operator sets `equalseen`
    EXPR_PARENNOTINDEX = 0x1000,
    EXPR_ISWANTED      = 0x2000   // the wanted type is its own, not that of an expression around it
};

// ---- the state

// The parentheses that were closed last, as counts of tokens; a call's own are none.
struct PARENS { unsigned begin, end; };

struct PARSERSTATE {
    NODESTACKTB<COMPSTMTREC> blocks;
    COMPSTMTREC *forblock, *doblock, *whileblock, *selectblock, *procblock, *withblock;
    ONELINEIF    onelineif;      // the last one
    int          nsnesting;
    bool         stmtseen;       // #cmdline comes too late
    int          stmtline;       // where the statement begins
    bool         isguess;        // with a misspelt keyword
    POOLEDLIST<CALLARG> args;
    int          openparens;     // opened by an argument's expression, left for the call to close
    PARENS       parens;
    unsigned     exprflags;      // EXPR_*
    DTYPE        wanttype;       // that the next expression is parsed for, or DT_NONE
    SYMBOLREC   *wantsubtype;
    bool         equalseen;      // by an expression that notes it
    bool         hasgosub;       // a RETURN outside of procedures belongs to it
    bool         incondition;    // of an IF: THEN ends what an error there skips
};

extern PARSERSTATE parser;

// What concerns one expression only: those inside its brackets start without it, and it holds again behind them.
constexpr unsigned EXPRS_OWNFLAGS = EXPR_EQUALSENDS | EXPR_GREATERENDS | EXPR_NOTESEQUALS | EXPR_PARENNOTINDEX;

// Flags that the expressions parsed in its lifetime have, or do without.
class EXPRCONTEXT {
    unsigned mask, old;

    static void apply(unsigned flags) {
        parser.exprflags = flags;
        lexgreaterends = flags & EXPR_GREATERENDS;
    }

public:
    explicit EXPRCONTEXT(unsigned set, unsigned cleared = 0) : mask(set | cleared), old(parser.exprflags & mask) {
        apply((parser.exprflags & ~cleared) | set);
    }
    ~EXPRCONTEXT() { apply((parser.exprflags & ~mask) | old); }
};

// The type that the expressions parsed in its lifetime are for.
class WANTEDTYPE {
    DTYPE      oldtype = parser.wanttype;
    SYMBOLREC *oldsubtype = parser.wantsubtype;

public:
    WANTEDTYPE(DTYPE type, SYMBOLREC *subtype) {
        parser.wanttype = type;
        parser.wantsubtype = subtype;
    }
    ~WANTEDTYPE() {
        parser.wanttype = oldtype;
        parser.wantsubtype = oldsubtype;
    }
};

// The same where the type only says which overload "@o" means, as in a comparison: other types do not count.
class WANTEDPROC : WANTEDTYPE {
    static bool counts(DTYPE type) { return DTYPEPLAIN(type) == DT_PROCPTR; }

public:
    WANTEDPROC(DTYPE type, SYMBOLREC *subtype)
        : WANTEDTYPE(counts(type) ? type : parser.wanttype, counts(type) ? subtype : parser.wantsubtype) {}
};

constexpr int MAX_NAMESPACE_NESTING = 64;
constexpr int MAX_TYPE_NESTING      = 64;  // of types in types, and of procedure types in the results of others

// ---- the line loop

void HPARSERRESET();
void HPARSERSETUP();
void HPARSERSHUTDOWN();

void CFILELINES();     // the current source file, to its end
void CSTMTSEQUENCE();  // the statements of one line
bool HSKIPEMPTYSTMTS(unsigned lexopts = 0);

// Labels and jumps, as statements
void HPLACELABEL(SYMBOLREC *label);
void HJUMPTO(SYMBOLREC *label);
void HJUMPIF(ASTNODEREC *condition, bool value, SYMBOLREC *label);  // when the condition has this value

// A block's variables. Null, and reported, when blocks nest too deep; closing null does nothing.
ASTNODEREC *HOPENSCOPE();
void        HCLOSESCOPE(ASTNODEREC *&scope);

// A variable without a name, for the open block; for the procedure where blocks have no variables.
SYMBOLREC  *HNEWBLOCKVAR(DTYPE type, SYMBOLREC *subtype);
// Its declaration, to stand before the first assignment; null when it went to the procedure's start.
ASTNODEREC *HDECLBLOCKVAR(SYMBOLREC *var);

// An expression, or an error and a zero of the type.
ASTNODEREC *HREQUIREEXPR(DTYPE type = DT_NONE, SYMBOLREC *subtype = nullptr);

// What must stand here is passed, or reported as missing. A missing closing bracket skips to the next one.
bool HEXPECTLPAREN();
void HEXPECTCLOSING(char bracket);
inline void HEXPECTRPAREN() { HEXPECTCLOSING(')'); }
void HEXPECTCOMMA();

// What may stand here is passed.
bool HACCEPTCOMMA();
bool HACCEPTEMPTYPARENS();  // "()" behind an array means all of it

// The source line as a comment in the output, when debug information is asked for.
void HLISTLINE();
