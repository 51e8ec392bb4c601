// The C emitter's own parts: output sections, the text of types and declarations, expressions.
//
// A C file needs its declarations before their use, but the compiler meets a type when a procedure
// already mentions it. So the text grows in sections: 0 holds what the file declares, 1 the finished
// procedures, 2 the one being written, and each open block above it has one of its own.

#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "backend/ir.h"

enum : int { CSECTION_DECLS, CSECTION_PROCS, CSECTION_BODY };

struct CGENSECTION {
    std::string text;
    int         indent;
};

// Conversions from floating point that the module uses, and macros
enum CGENUSED : unsigned {
    CUSED_F2I = 0x01, CUSED_F2L = 0x02, CUSED_F2UL = 0x04, CUSED_D2I = 0x08, CUSED_D2L = 0x10, CUSED_D2UL = 0x20,
    CUSED_ASSERT = 0x40, CUSED_ZERO = 0x80
};

enum CGENKIND : unsigned char {
    CGEN_TEXT,      // a text that outlives the expression
    CGEN_CONST,
    CGEN_SYMBOL,
    CGEN_REG,       // the variable of a register: vr$3
    CGEN_CAST,
    CGEN_UNARY,
    CGEN_BINARY,
    CGEN_FUNCTION,  // a conversion: zq_D2I( ... )
    CGEN_MACRO      // an operation on a variadic list
};

struct CGENEXPR {
    CGENKIND   kind;
    OPCODE     op;
    uint16_t   depth;  // of operations in each other
    bool       isanywhere;  // OP_DEREF: the C compiler must not take the address for an aligned one
    DTYPE      type;
    SYMBOLREC *subtype;
    CGENEXPR  *left, *right;
    union {
        CONSTVAL         value;
        SYMBOLREC       *sym;
        int              reg;
        std::string_view text;  // also a function's name
    };
};

// A virtual register of the procedure being written: a value that waits for its use, or a C variable
struct CGENREG {
    CGENEXPR  *expr;
    bool       isvariable;
    DTYPE      type;        // as it was when the value came: the register itself may be given another one later
    SYMBOLREC *subtype;
    int        variable;    // its number: vr$3
};

// A C variable that held a large structure for a statement: later ones of its block use it again.
struct CGENROOM {
    int variable;
    int section;    // its block's
    int statement;  // that used it last
};

// A procedure that had to wait until somebody needed it
struct CGENLATEPROC {
    int              turn;
    std::string_view text;
};

struct CGENCTX {
    std::vector<CGENSECTION> sections;
    std::vector<std::string> finished;     // the front of section 1, in blocks that never move
    std::vector<CGENLATEPROC> late;        // behind it, in the order of their turns
    int                      cursection;   // -1 outside a module
    SYMBOLREC               *proc;         // whose body is being written
    bool                     jumpstolabels;  // that body, through pointers
    size_t                   bodystart;    // in its section
    bool                     usesarrayparam;  // an element of one
    int                      curline;      // for #line
    std::string              linefile;
    unsigned                 used;         // CGENUSED
    bool                     inprototype;  // a type that is mentioned there may be incomplete
    bool                     hasprototypes;
    std::string              initext;      // the static initialiser being built
    int                      inidepth;
    std::string              ctinftext;
    RECORDPOOL<CGENEXPR>     exprs;
    std::vector<CGENREG>     regs;         // by register number
    std::vector<int>         waiting;      // those that were given a value since the last call
    std::unordered_map<const SYMBOLREC *, std::vector<CGENROOM>> rooms;  // of the open blocks, by the type
    std::vector<const SYMBOLREC *> roomtypes;  // a type for each room, in the order in which they came
    int                      statement;    // counted
};
extern CGENCTX cgen;

// ---- sections and lines (backend/c/cgen.cpp)

bool CGENINBODY();               // of a procedure
int  CGENSETSECTION(int index);  // gives the one before
void CGENRESTORESECTION(int index);
void CGENINDENT();
void CGENOUTDENT();
void CGENWRITELINE(std::string_view text, bool nomarker = false);  // a statement can carry a #line
void CGENMARKLINE(std::string_view file = cgen.linefile);          // writes one
// The same for a line that is printed where it will stand: nothing else may go to its section meanwhile.
std::string &CGENOPENLINE();
void         CGENCLOSELINE();

// ---- types and declarations (backend/c/type.cpp)

enum PROTOFORM : unsigned {
    PROTO_HEADER  = 0,
    PROTO_DECLARE = 1,  // without parameter names
    PROTO_POINTER = 2,  // "(*NAME)"
    PROTO_TYPEDEF = PROTO_DECLARE | PROTO_POINTER
};

std::string      CGENTYPETEXT(DTYPE type, SYMBOLREC *subtype);
std::string      CGENANYWHERETYPE(DTYPE type, SYMBOLREC *subtype);  // the same for what may lie at any address
void             CGENDECLARETYPE(SYMBOLREC *type, bool isptr);
std::string      CGENPROTOTYPE(SYMBOLREC *proc, unsigned form);
std::string      CGENPARAMTYPES(SYMBOLREC *proc);               // "int32, double"
std::string      CGENPROCPTRTYPE(SYMBOLREC *proc);              // "void (*)( int32, double )"
std::string_view CGENPROCNAME(SYMBOLREC *proc);                 // in C
// For module code that has to wait until the program begins: the function that says so. Else empty.
//     __attribute__(( constructor )) static void F$start( void ) { ... zq_StartLater( F ); }
std::string      CGENSTARTER(SYMBOLREC *proc);
bool             CGENMAYBECFUNCTION(SYMBOLREC *proc);           // by its name
std::string_view CGENVARNAME(SYMBOLREC *var);
std::string      CGENASMNAME(SYMBOLREC *sym, bool underscore);  // for the assembler and the linker
bool             CGENNEEDSASMNAME(const SYMBOLREC *proc);
void             CGENVARDECL(bool isextern, SYMBOLREC *var, std::string_view initialiser = {});
void             CGENANNOUNCE(SYMBOLREC *sym);                  // an initialiser at file level is about to name it
void             CGENSTATICASSERT(std::string_view expression);

void CGENEMITDECL(SYMBOLREC *var);
void CGENPROCALLOCSTATICVARS(SYMBOLREC *first);

// At the end of the module
void        CGENCONVERSIONFUNCTIONS();
void        CGENGLOBALS();      // prototypes and variables
std::string CGENEXPORTBLOCK();  // empty without exports

// Assembler text names the symbol, which the C compiler cannot see.
void CGENKEEPFORASM(SYMBOLREC *sym);
void CGENFORGETNAMES();

// ---- expressions (backend/c/expr.cpp)

CGENEXPR *CGENVREGEXPR(VREGREC *vreg, bool nocast = false);
CGENEXPR *CGENOFSEXPR(SYMBOLREC *sym, int64_t ofs);
CGENEXPR *CGENCASTEXPR(DTYPE type, SYMBOLREC *subtype, CGENEXPR *expr);
CGENEXPR *CGENUOPEXPR(OPCODE op, CGENEXPR *expr);
CGENEXPR *CGENBOPEXPR(OPCODE op, CGENEXPR *left, CGENEXPR *right);
CGENEXPR *CGENINTEXPR(int64_t value, DTYPE type);
CGENEXPR *CGENFLOATEXPR(double value, DTYPE type);
CGENEXPR *CGENTEXTEXPR(DTYPE type, SYMBOLREC *subtype, std::string_view text);
CGENEXPR *CGENMACROEXPR(OPCODE op, DTYPE type, SYMBOLREC *subtype, CGENEXPR *left, CGENEXPR *right);

// Printing frees the expression.
void        CGENPRINT(std::string &out, CGENEXPR *expr, bool parens = false);
std::string CGENEXPRTEXT(CGENEXPR *expr, bool parens = false);
void        CGENSTOREWAITING();  // what follows may change the memory that the values read
void        CGENDROPREGS();      // values that nobody used

void CGENASSIGN(VREGREC *dest, CGENEXPR *expr);
void CGENPRINTREGDECL(std::string &line, VREGREC *reg);  // "int64 vr$3 = ": the register becomes a variable

// Decoded characters as a C literal
std::string CGENSTRLITERAL(std::string_view text);
void        CGENHEXESCAPE(std::string &out, unsigned character, int digits);

void CGENEMITBOP(OPCODE op, VREGREC *left, VREGREC *right, VREGREC *result, SYMBOLREC *label, bool negated);
void CGENEMITUOP(OPCODE op, VREGREC *operand, VREGREC *result);
void CGENEMITCONVERT(VREGREC *dest, VREGREC *source);
void CGENEMITADDR(OPCODE op, VREGREC *source, VREGREC *result);
void CGENEMITSTORE(VREGREC *dest, VREGREC *source);

// ---- inline assembly (backend/c/asm.cpp)

void CGENEMITASMLINE(const ASMITEM *items);
