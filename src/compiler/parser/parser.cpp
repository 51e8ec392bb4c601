// The line loop: which parser gets a line.

#include "parser/parser.h"

#include "ast/branch.h"
#include "ast/const.h"
#include "ast/mem.h"
#include "ast/proc.h"
#include "ast/scope.h"
#include "core/core.h"
#include "core/env.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "parser/built-ins/builtin.h"
#include "parser/declarations/decl.h"
#include "parser/expressions/call.h"
#include "parser/expressions/expr.h"
#include "parser/notes.h"
#include "parser/recovery.h"
#include "parser/statements/asm.h"
#include "parser/statements/assign.h"
#include "parser/statements/block.h"
#include "parser/statements/ident.h"
#include "parser/statements/select.h"
#include "preprocessor/pp.h"
#include "symbols/var.h"

// Drives the parsing of a source file line by line. CFILELINES loops over the lines, parseline
// puts debug marks around each and takes its label, and CSTMTSEQUENCE splits the rest into
// statements, which are offered to the specialised parsers in a fixed order. These all share the
// global parser state, which HPARSERRESET brings to its starting values. After each step the loop
// asks whether compilation should go on, as errors are posted and passed over instead of thrown.
// The helpers at the end serve statement parsers and recover from what is missing.
PARSERSTATE parser;

// ---- life cycle

void HPARSERRESET() {
    parser.stmtseen    = false;
    parser.onelineif   = {};
    parser.nsnesting   = 0;
    parser.openparens  = 0;
    parser.parens      = {};
    // The flags don't start at zero: array checking is on by default.
    parser.exprflags   = EXPR_CHECKARRAY;
    parser.wanttype    = DT_NONE;
    parser.wantsubtype = nullptr;
    parser.equalseen   = false;
    parser.hasgosub    = false;
    parser.incondition = false;
    HBLOCKSTACKRESET();
    HRECOVERYRESET();
}

void HPARSERSETUP() {
    HSELECTCONSTMODINIT();
    HARGPOOLSETUP();
    HASMSETUP();
}

// Taken down in the reverse order of the setup.
void HPARSERSHUTDOWN() {
    HASMSHUTDOWN();
    HARGPOOLEND();
}

// ---- lines

// "*p = 5", but also "int n = 3"
static void assignment() {
    // Worked out before the parse, while the current token is still the first word. For "int n =
    // 3" it is "n as integer", so an error in the assignment suggests "dim n as integer".
    const std::string variable = HTYPEINFRONT();
    const ERRNOTE note([&] { return variable.empty() ? variable : "dim " + variable + " declares it"; });
    CASSIGNSTMT();
}

// The first parser that knows the statement takes it.
static void parsestatement(const FIRSTWORD &first) {
    // Each parser returns true once it has taken the statement, so the order decides who gets a
    // word that several could begin with.
    if( CDECLARATIONSTMT() || CBLOCKSTMT() || CASMSTMT() ) return;

    // What is left is code. An unknown name is reported as one wherever it stands.
    if( !first.isunknown && !HATSTMTEND() && HREFUSEPLACE(STMT_CODE) ) return;
    if( !CIDENTSTMT() && !CBUILTINSTMT() ) assignment();
}

static bool passseparator() {
    if( LEXTOKENID() != TK_STMTSEP ) return false;
    env.stmtcount++;
    LEXADVANCE();
    return true;
}

// Parses statements until no separator follows; remarks and the line end are left to the caller.
// Separators in front are passed first, so a line may begin with ":".
void CSTMTSEQUENCE() {
    passseparator();
    for( ;; ) {
        parser.stmtline = LEXLINE();
        parser.isguess  = false;
        // Examined before parsing, because HENDSTMT needs the first word after its tokens are
        // gone.
        const FIRSTWORD first = HCHECKFIRSTWORD();
        parsestatement(first);
        // What was left over begins another statement at once, without a separator in between.
        if( HTAKELEFTSTMT() ) continue;
        HENDSTMT(first);
        if( !passseparator() ) return;
    }
}

static void endline() {
    if( LEXTOKENID() == TK_EOL ) return LEXADVANCE();
    // The end of the file is not consumed, since the loop in CFILELINES stops at this token.
    if( LEXTOKENID() == TK_EOF ) return;
    ERRPOSTTOKEN(ERR_EXPECTED_END_OF_LINE);
    HSKIPTOTOKEN(TK_EOL, true);
}

void HLISTLINE() {
    if( !lex->listsource ) return;
    ASTAPPENDSTMT(ASTCREATELITTEXT(lex->linetext));
    lex->linetext.clear();
}

// A statement's line is listed when it has been parsed, but stands before its code.
static void listbehindmark() {
    // Walks back from the procedure's last statement to the nearest line mark, which parseline
    // appended, and inserts the text behind it. If there is no procedure or no mark, the text is
    // dropped.
    for( ASTNODEREC *stmt = env.place.procnode ? env.place.procnode->right : nullptr; stmt; stmt = stmt->prev ) {
        if( stmt->kind != NODE_DBG || stmt->dbg.op != OP_DBGLINEINI ) continue;
        ASTINSERTSTMTAFTER(ASTCREATELITTEXT(lex->linetext), stmt);
        break;
    }
    lex->linetext.clear();
}

// False when parsing stops here.
static bool parseline() {
    if( CORERESTARTNOW() || !COREKEEPGOING() ) return false;
    parser.stmtseen = true;
    ASTAPPENDSTMT(ASTCREATEDBG(OP_DBGLINEINI, LEXLINE(), env.file.key));
    CLINELABEL();
    CSTMTSEQUENCE();
    CREMARK();
    if( !COREKEEPGOING() ) return false;

    // Must come before endline, which moves the lexer on to the next line.
    if( lex->listsource ) listbehindmark();
    endline();
    if( !COREKEEPGOING() ) return false;
    ASTAPPENDSTMT(ASTCREATEDBG(OP_DBGLINEEND));
    env.stmtcount++;
    return true;
}

void CFILELINES() {
    // A file included inside two open #IFs starts at depth 2, so its end is checked against this
    // depth and not against zero.
    const int conditions = PPCONDDEPTH();
    while( LEXTOKENID() != TK_EOF ) {
        if( LEXTOKENID() == TK_EOL ) {
            lex->linetext.clear();
            LEXADVANCE();
            if( !COREKEEPGOING() ) return;
            env.stmtcount++;
        } else if( CREMARK() ) {
            if( !COREKEEPGOING() ) return;
        } else if( !parseline() ) {
            return;
        }
    }

    PPENDFILE(conditions);
    LEXADVANCE();
    // Only at the end of the outermost file are open blocks an error; before that, a later line of
    // the including file can still close them.
    if( env.includedepth == 0 ) HBLOCKUNCLOSED();
}

// True if anything was skipped, and at the end of the file even if nothing was.
bool HSKIPEMPTYSTMTS(unsigned lexopts) {
    for( bool skipped = false;; skipped = true ) {
        TOKENID token = LEXTOKENID(lexopts);
        if( token == TK_EOF ) return true;
        if( token != TK_STMTSEP && token != TK_EOL ) return skipped;
        env.stmtcount++;
        LEXADVANCE(lexopts);
    }
}

// ---- what many statements are made of

ASTNODEREC *HREQUIREEXPR(DTYPE type, SYMBOLREC *subtype) {
    if( ASTNODEREC *expr = CEXPRMAIN() ) return expr;
    ERRPOSTTOKEN(ERR_EXPECTED_EXPRESSION);
    // After the error the caller still gets a node to go on with: a zero of the wanted type, or of
    // INTEGER if none was given.
    return ASTCREATEZEROVALUE(DTYPEISNONE(type) ? DTYPE(DT_INTEGER) : type, subtype);
}

bool HEXPECTLPAREN() {
    if( LEXACCEPTTOKEN('(') ) return true;
    ERRPOSTTOKEN(ERR_EXPECTED_LPAREN);
    if( HISUNKNOWNNAME() ) ERRPASSOVERNAME(LEXTOKENTEXT());  // "string s": it was to be declared
    return false;
}

void HPLACELABEL(SYMBOLREC *label) { ASTAPPENDSTMT(ASTCREATELABEL(label)); }
void HJUMPTO(SYMBOLREC *label) { ASTAPPENDSTMT(ASTCREATEBRANCH(OP_JMP, label)); }

void HJUMPIF(ASTNODEREC *condition, bool value, SYMBOLREC *label) {
    // Kept for the note, as the condition is handed over to ASTCREATECONDJUMP before an error can
    // be known.
    const DTYPE type = condition->type;
    if( ASTNODEREC *jump = ASTCREATECONDJUMP(condition, label, value ? JUMP_IFTRUE : JUMP_IFFALSE) ) {
        ASTAPPENDSTMT(jump);
        return;
    }
    const ERRNOTE note([=] { return SYMBISSTRING(type) ? "a text is no condition, len(...) is one" : ""; });
    ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
}

ASTNODEREC *HOPENSCOPE() {
    ASTNODEREC *scope = ASTOPENSCOPE();
    if( !scope ) HPOSTTOODEEP();
    return scope;
}

// Accepts the null of a failed HOPENSCOPE, and clears the caller's pointer so that a second call
// does nothing.
void HCLOSESCOPE(ASTNODEREC *&scope) {
    if( scope ) ASTCLOSESCOPE(scope);
    scope = nullptr;
}

SYMBOLREC *HNEWBLOCKVAR(DTYPE type, SYMBOLREC *subtype) {
    // Dialects without SCOPE get the variable at procedure level.
    return SYMBADDIMPLICITVAR(type, subtype, CORELANGHAS(LANG_SCOPE) ? 0u : unsigned(SYMBOPT_PROCSCOPE));
}

// With SCOPE the declaration is returned for the caller to place; otherwise it is inserted here,
// and null means that nothing is left to do.
ASTNODEREC *HDECLBLOCKVAR(SYMBOLREC *var) {
    if( CORELANGHAS(LANG_SCOPE) ) return ASTCREATEDECL(var, false);
    ASTINSERTDECLSTMT(ASTCREATEDECL(var));
    return nullptr;
}

void HEXPECTCLOSING(char bracket) {
    if( LEXACCEPTTOKEN(bracket) ) return;
    ERRPOSTTOKEN(bracket == ')' ? ERR_EXPECTED_RPAREN : bracket == ']' ? ERR_EXPECTED_RBRACKET : ERR_EXPECTED_RBRACE);
    // Skipping to the bracket lets the parser resume behind the damaged part.
    HSKIPTOTOKEN(bracket, true);
}

bool HACCEPTCOMMA() { return LEXACCEPTTOKEN(','); }

bool HACCEPTEMPTYPARENS() {
    // Both tokens are checked before either is consumed, so "(a)" stays untouched for the caller.
    if( LEXTOKENID() != '(' || LEXAHEADID() != ')' ) return false;
    LEXADVANCE();
    LEXADVANCE();
    return true;
}

void HEXPECTCOMMA() {
    // Nothing is skipped: parsing goes on as if the comma had been there.
    if( !HACCEPTCOMMA() ) ERRPOSTTOKEN(ERR_EXPECTED_COMMA);
}
