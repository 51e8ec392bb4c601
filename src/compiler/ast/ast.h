// The syntax tree's records: node kinds, nodes, and what every maker of nodes needs.
//
// A tree owns its children, and a node belongs to one tree or list at a time. Statements hang in
// their procedure's list until the procedure is emitted; each node is freed right after it has been
// lowered. A maker writes every word that its kind reads: nodes are not cleared when they are taken.

#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "core/list.h"
#include "symbols/operator.h"
#include "symbols/symb.h"

struct VREGREC;

enum NODEKIND : unsigned char {
    NODE_NOP, NODE_LOAD, NODE_ASSIGN, NODE_BOP, NODE_UOP, NODE_CONV, NODE_ADDROF, NODE_BRANCH,
    NODE_JMPTB, NODE_CALL, NODE_CALLCTOR, NODE_STACK, NODE_MEM, NODE_LOOP, NODE_COMP, NODE_LINK,
    NODE_CONST, NODE_VAR, NODE_IDX, NODE_FIELD, NODE_DEREF, NODE_LABEL, NODE_ARG, NODE_OFFSET,
    NODE_DECL, NODE_NIDXARRAY, NODE_IIF, NODE_LIT, NODE_ASM, NODE_DATASTMT, NODE_DBG, NODE_BOUNDCHK,
    NODE_PTRCHK, NODE_SCOPEBEGIN, NODE_SCOPEEND, NODE_SCOPE_BREAK, NODE_TYPEINI, NODE_TYPEINI_PAD,
    NODE_TYPEINI_ASSIGN, NODE_TYPEINI_CTORCALL, NODE_TYPEINI_CTORLIST, NODE_TYPEINI_SCOPEINI,
    NODE_TYPEINI_SCOPEEND, NODE_PROC, NODE_MACRO, NODE_BEGINLIFE, NODE_ENDLIFE,
    NODE_COUNT
};

// ---- options of the makers

enum BOPFLAG : unsigned {
    BOP_NONE       = 0,      // a comparison that branches
    BOP_ALLOCRES   = 0x01,   // the result gets a register of its own
    BOP_LPTRARITH  = 0x02,   // scale the right operand when the left one is a pointer
    BOP_RPTRARITH  = 0x04,
    BOP_NOUDTCONV  = 0x08,   // no conversion of structure operands
    BOP_RIGHTFIRST = 0x10,   // the left operand is a place that is asked for behind the right one's calls
    BOP_INVERSE    = 0x80,   // the comparison's outcome is negated
    BOP_SOURCE     = BOP_ALLOCRES | BOP_LPTRARITH | BOP_RPTRARITH  // "+" and "-" as a program writes them
};

enum ASSIGNFLAG : unsigned {
    ASSIGN_DONTCHKPTR   = 0x10,  // no checks of pointers, ENUMs and constness: they were made
    ASSIGN_DONTCHKOPOVL = 0x20,  // no overloaded LET or CAST
    ASSIGN_ISINIT       = 0x40   // the target holds no value yet
};

enum CONVFLAG : unsigned {
    CONV_INTONLY         = 0x01,  // only integer sources
    CONV_EXPLICIT        = 0x02,  // texts become numbers
    CONV_WANTPTR         = 0x04,  // a mismatch is "Expected pointer"
    CONV_DONTCHKPTR      = 0x08,
    CONV_DONTWARNCONST   = 0x10,
    CONV_DONTWARNFUNCPTR = 0x20,
    CONV_EXACTCAST       = 0x40,  // a CAST operator must yield the very type
    CONV_NOBASE          = 0x80,  // a structure does not become one of its bases
    CONV_BESTCAST        = 0x100  // an object becomes what its CAST operator gives, of whatever type
};

// Which side of a LINK gives its value.
enum LINKRESULT : unsigned char { LINK_NONE, LINK_LEFT, LINK_RIGHT };

// ---- what nodes hold by kind

// BOP, UOP, ADDROF and MACRO
struct BOPDATA     { OPCODE op; unsigned options; SYMBOLREC *label; };
struct CONVDATA    { bool changesvalue, roundtosingle, dropsconst; };
struct BRANCHDATA  { OPCODE op; SYMBOLREC *label; };
struct LABELDATA   { bool flush; };  // may be reached from anywhere
struct LOOPDATA    { SYMBOLREC *label; };
struct LINKDATA    { LINKRESULT result; };
struct LOADDATA    { bool isresult; };  // the procedure's result
struct OFFSETDATA  { int64_t ofs; };  // VAR, DEREF and OFFSET
struct IDXDATA     { int64_t ofs; int64_t mult; };
struct MEMDATA     { OPCODE op; int64_t bytes; };
struct IIFDATA     { SYMBOLREC *falselabel; };
struct ARGDATA     { PARAMMODE mode; int64_t length; bool isplace, isused; };  // mode: at first the caller's own
struct LITDATA     { std::string_view text; };
struct CHECKDATA   {  // BOUNDCHK and PTRCHK
    SYMBOLREC *behind;        // ASTLABELBEHIND
    SYMBOLREC *failed;        // who throws the error where RESUME may follow; null: the check itself
    SYMBOLREC *file;          // the literal with its path
    int line;
    int number;               // which copies share
};
struct DBGDATA     { OPCODE op; int line; std::string_view file; };  // scopes stand in `sym`
struct DATADATA    { int kind; int count; };

// A text or a symbol that inline assembly names.
struct ASMITEM {
    std::string_view text;
    SYMBOLREC       *sym;   // null for a text
    ASMITEM         *next;
};
struct ASMDATA     { ASMITEM *items; };

// After the call, the temporary's string goes back to the variable that was passed, unless it still is the original.
struct COPYBACK {
    SYMBOLREC  *temp, *original;
    ASTNODEREC *source;
    COPYBACK   *next;
};
struct CALLDATA {
    bool        isrtl;
    bool        isforthread; // it reads the arguments when the statement has ended
    int         args;
    SYMBOLREC  *param;       // that the next argument matches
    ASTNODEREC *lastarg;
    COPYBACK   *copybacks;
    SYMBOLREC  *result;      // hidden temporary of a structure result
};

// The cases of a jump table, relative to its bias.
struct JUMPTABLE {
    std::vector<uint64_t>    values;
    std::vector<SYMBOLREC *> labels;
    SYMBOLREC               *elselabel;
    uint64_t                 bias, span;
};
struct JMPTBDATA   { JUMPTABLE *table; };  // owned by the node

struct SCOPEDATA   { ASTNODEREC *outer; int firststmt, laststmt; };
struct BREAKDATA   { ASTNODEREC *scope; int depth, line, stmt; };

struct TYPEINIDATA {         // TYPEINI
    int64_t    ofs;          // of the next entry
    SYMBOLREC *scope, *outerscope;
};
struct TYPEINIENTRY {        // TYPEINI_*
    int64_t ofs, size;       // size: a count for TYPEINI_CTORLIST
    bool    isarray;
};

// A procedure's body: its node's `left` and `right` are the first and last statement.
struct PROCBODY {
    int         firststmt, laststmt;
    SYMBOLREC  *entry, *exit;        // labels
    ASTNODEREC *breakhead, *breaktail;
    SYMBOLREC  *handlers;            // labels that ON ERROR GOTO names, the newest first
    ASTNODEREC *declpoint;           // the last statement inserted where declarations go
    bool        inhandler;           // the text here handles errors
    int         giveupline;          // of the last ON ERROR GOTO 0 there that waits for a RESUME, or 0
    ASTNODEREC *giveup;              // the same statement, while no jump follows it
    int         loops;               // begun so far
    bool        ismodlevel;
};
struct PROCDATA    { PROCBODY *body; };

// Where a loop's statements begin: behind this one.
struct LOOPSTART   { ASTNODEREC *before; int number; };

// What a wide text may have that an 8-bit one lacks. In a source with a byte-order mark all literals are wide, though
// nobody wants them to be: there, their letters count. What is made of several texts has the flags of each.
enum : uint8_t {
    WIDE_ASCII   = 0x00,
    WIDE_LATIN   = 0x01,  // letters up to U+00FF, which a STRING for Windows has, too
    WIDE_LETTERS = 0x02,  // others
    WIDE_OWN     = 0x04,  // anything: a WSTRING of the program's own, or what WSTR, WCHR ... make as it runs
    WIDE_ASKED   = 0x08   // a literal from WSTR or WCHR. VAR and PUT # leave it wide
};

// ---- one node

struct ASTNODEREC {
    NODEKIND    kind;
    uint8_t     vector;          // lanes, 0 for a scalar
    bool        holdsconst : 1;  // the tree optimiser's own: constants can be gathered from this sum or product
    bool        jointruth : 1;   // NOT, AND, IIF ... of truth values (ASTISTRUTH): another one, whatever its type
    uint8_t     wideness;        // WIDE_..., of a WSTRING; for all texts, ASTWIDENESS
    DTYPE       type;
    SYMBOLREC  *subtype;
    SYMBOLREC  *sym;
    union {
        BOPDATA      op;
        CONVDATA     conv;
        BRANCHDATA   branch;
        LABELDATA    label;
        LOOPDATA     loop;
        LINKDATA     link;
        LOADDATA     load;
        OFFSETDATA   var;
        IDXDATA      idx;
        MEMDATA      mem;
        IIFDATA      iif;
        ARGDATA      arg;
        LITDATA      lit;
        ASMDATA      assembly;
        CHECKDATA    check;
        DBGDATA      dbg;
        DATADATA     data;
        CALLDATA     call;
        JMPTBDATA    jmptb;
        SCOPEDATA    block;
        BREAKDATA    jump;
        TYPEINIDATA  typeini;
        TYPEINIENTRY entry;
        PROCDATA     proc;
        CONSTVAL     value;
    };
    ASTNODEREC *left, *right;
    ASTNODEREC *prev, *next;  // in the procedure's statement list
};

// A temporary whose value must be destroyed when its statement or its branch ends.
struct TEMPDTOR {
    SYMBOLREC *sym;
    uint32_t   scope;      // TEMPSCOPE_* or the id of a pushed one
    uint32_t   lastscope;  // the newest id when it was made
    int        uses;
};
constexpr uint32_t TEMPSCOPE_STMT = 0, TEMPSCOPE_DISCARDED = UINT32_MAX;

struct GLOBALINIT {
    SYMBOLREC  *var;
    ASTNODEREC *ctor;      // or null
    bool        needsdtor;
};

struct ASTSTATE {
    RECORDPOOL<ASTNODEREC>  nodes;
    ASTNODEREC             *prochead, *proctail;            // PROC nodes
    POOLEDLIST<COPYBACK>    copybacks;
    std::vector<GLOBALINIT> globals;
    int                     globalctors, globaldtors;
    SYMBOLREC              *datadesc;                       // the DATA record's type
    SYMBOLREC              *lastdata, *firstdata, *lastdatalabel;
    bool                    readsdata;
    bool                    emitting;                       // else load handlers walk and free only
    int                     pendingtypeinis, pendingbitfields;
    POOLEDLIST<TEMPDTOR>    tempdtors;
    std::vector<uint32_t>   tempscopes;
    uint32_t                lasttempscope;
    bool                    flushtemps;
    POOLEDLIST<ASMITEM>     asmitems;
    int                     hidewarnings;                   // depth
    int                     checks;                         // of indexes and pointers, made so far
    SYMBOLREC             **behind;                         // the label of RESUMESBEHIND
};

extern ASTSTATE ast;

// ---- nodes of any kind

void ASTSTARTUP();
void ASTSHUTDOWN();

ASTNODEREC *ASTALLOCNODE(NODEKIND kind, DTYPE type, SYMBOLREC *subtype = nullptr);
void        ASTFREENODE(ASTNODEREC *node);  // the node alone
void        ASTFREETREE(ASTNODEREC *tree);  // null is an empty one
ASTNODEREC *ASTCOPYTREE(const ASTNODEREC *tree);

// Both evaluated, the left one first. Either may be null.
ASTNODEREC *ASTCREATELINK(ASTNODEREC *left, ASTNODEREC *right, LINKRESULT result = LINK_NONE);
ASTNODEREC *ASTLINKVALUENODE(ASTNODEREC *node);
ASTNODEREC *ASTLINKDROPVALUE(ASTNODEREC *tree);

bool ASTDENOTESMEMORY(const ASTNODEREC *node);

// The statement that evaluates `slot` once into a temporary; the slot then reads the temporary.
ASTNODEREC *ASTSPILLTOTEMP(ASTNODEREC *&slot);
// The same for its address: the slot becomes a dereference.
ASTNODEREC *ASTSPILLADDRTOTEMP(ASTNODEREC *&slot);

OPCODE ASTINVERTRELOP(OPCODE op);

// Lowers the tree through the backend interface, and frees it.
VREGREC *ASTLOWERNODE(ASTNODEREC *node);

// ---- small nodes

ASTNODEREC *ASTCREATENOP();
ASTNODEREC *ASTCREATELOAD(ASTNODEREC *expr, DTYPE type, bool isresult = false);
ASTNODEREC *ASTCREATELITTEXT(std::string_view text);

// A line of inline assembly is a chain of items: each call hangs one behind the previous and returns it.
ASMITEM    *ASTASMADDTEXT(ASMITEM *previous, std::string_view text);
ASMITEM    *ASTASMADDSYM(ASMITEM *previous, SYMBOLREC *sym);
ASTNODEREC *ASTCREATEASM(ASMITEM *first);

// Null without debug information: appending null appends nothing.
ASTNODEREC *ASTCREATEDBG(OPCODE op, int line = 0, std::string_view file = {});  // OP_DBGLINE*
ASTNODEREC *ASTCREATEDBG(OPCODE op, SYMBOLREC *scope);                          // OP_DBGSCOPE*
// Before each line of inline assembly, without debug information too: what the assembler refuses is reported there.
ASTNODEREC *ASTCREATEASMPLACE(int line, std::string_view file);

// An array that is named as a whole.
ASTNODEREC *ASTCREATENIDXARRAY(ASTNODEREC *array);
ASTNODEREC *ASTUNWRAPNIDXARRAY(ASTNODEREC *node);  // other nodes stay as they are

// OP_VASTART to OP_VAARG
ASTNODEREC *ASTCREATEVAMACRO(OPCODE op, ASTNODEREC *left, ASTNODEREC *right = nullptr, DTYPE type = DT_ANY,
                             SYMBOLREC *subtype = nullptr);

VREGREC *ASTLOADNOP(ASTNODEREC *node);
VREGREC *ASTLOADLOAD(ASTNODEREC *node);
VREGREC *ASTLOADLINK(ASTNODEREC *node);
VREGREC *ASTLOADLIT(ASTNODEREC *node);
VREGREC *ASTLOADASM(ASTNODEREC *node);
VREGREC *ASTLOADDBG(ASTNODEREC *node);
VREGREC *ASTLOADNIDXARRAY(ASTNODEREC *node);
VREGREC *ASTLOADMACRO(ASTNODEREC *node);
