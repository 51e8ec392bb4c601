// The interface between the tree and the code generators, and the virtual registers that both speak of.
//
// One backend is active per module. The tree calls its slots while it emits a procedure; a slot that
// a backend has no use for is empty, and one that is never reached with it is null. No virtual
// register outlives the procedure in which it was made.

#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "ast/ast.h"
#include "core/list.h"
#include "symbols/symb.h"

enum VREGKIND : unsigned char { VREG_IMM, VREG_VAR, VREG_IDX, VREG_PTR, VREG_REG, VREG_OFS };

struct VREGREC {
    VREGKIND   kind;
    uint8_t    vector;     // lanes, 0 for a scalar
    bool       isaligned;  // a place in memory, for its type; told only with CORECPUNEEDSALIGNMENT
    bool       isofparam;  // VREG_IDX: an element of an array parameter, which can lie in any variable
    DTYPE      type;
    SYMBOLREC *subtype;
    int        reg;        // -1 for all kinds but VREG_REG
    CONSTVAL   value;      // of VREG_IMM
    SYMBOLREC *sym;        // its address is the base; null: an absolute address
    int64_t    ofs;
    int64_t    mult;
    VREGREC   *index;      // VREG_IDX: added to the address; VREG_PTR: holds the address
    VREGREC   *aux;        // 32-bit backend: the high half of a 64-bit integer
};

enum IROPTION : unsigned char { IROPTION_MAXMEMBLOCK = 1 };

struct IRBACKENDTB {
    bool (*INIT)();                                           // once per module
    void (*END)();
    void (*EMITBEGIN)();                                      // the output is open
    void (*EMITEND)();                                        // the last that may write to it
    int (*GETOPTIONVALUE)(IROPTION option);
    bool (*SUPPORTSOP)(OPCODE op, DTYPE type);                // a math operator that is written inline
    void (*PROCALLOCARG)(SYMBOLREC *proc, SYMBOLREC *var);
    void (*PROCALLOCLOCAL)(SYMBOLREC *proc, SYMBOLREC *var);
    void (*PROCALLOCSTATICVARS)(SYMBOLREC *first);
    void (*EMITCONVERT)(VREGREC *dest, VREGREC *source);
    void (*EMITLABEL)(SYMBOLREC *label);
    void (*EMITQUEUEDLABEL)(SYMBOLREC *label);                // reached only from the code just before it
    void (*EMITPROCBEGIN)(SYMBOLREC *proc, SYMBOLREC *entry);
    void (*EMITPROCEND)(SYMBOLREC *proc, SYMBOLREC *entry, SYMBOLREC *exit);
    void (*EMITSTATEMENTEND)() = nullptr;                     // no virtual register outlives it
    // For the next call of this nesting level
    void (*EMITCALLARG)(SYMBOLREC *param, VREGREC *arg, int64_t length, int level, VREGREC *reg);
    void (*EMITASMLINE)(const ASMITEM *items);
    void (*EMITCOMMENT)(std::string_view text);
    // Without a result: in place; with a label: a branch
    void (*EMITBOP)(OPCODE op, VREGREC *left, VREGREC *right, VREGREC *result, SYMBOLREC *label, bool negated);
    void (*EMITUOP)(OPCODE op, VREGREC *operand, VREGREC *result);
    void (*EMITSTORE)(VREGREC *dest, VREGREC *source);
    void (*EMITSPILLREGS)();
    void (*EMITLOAD)(VREGREC *vreg);                          // what is in memory becomes a VREG_REG with its value
    void (*EMITLOADRES)(VREGREC *source, VREGREC *result);    // the procedure's result
    void (*EMITADDR)(OPCODE op, VREGREC *source, VREGREC *result);  // address-of or dereference
    void (*EMITCALL)(SYMBOLREC *proc, int64_t bytestopop, VREGREC *result, int level);
    void (*EMITCALLPTR)(SYMBOLREC *proctype, VREGREC *pointer, VREGREC *result, int64_t bytestopop, int level);
    void (*EMITSTACKPAD)(int64_t bytes);
    void (*EMITJUMPPTR)(VREGREC *pointer);
    void (*EMITBRANCH)(OPCODE op, SYMBOLREC *label);
    void (*EMITJMPTB)(VREGREC *selector, SYMBOLREC *tablesym, const JUMPTABLE &table);
    void (*EMITMEM)(OPCODE op, VREGREC *dest, VREGREC *source, int64_t bytes);  // OP_MEMCLEAR: `source` is the count
    void (*EMITMACRO)(OPCODE op, VREGREC *left, VREGREC *right, VREGREC *result);  // variadic lists
    void (*EMITSCOPEBEGIN)(SYMBOLREC *scope);
    void (*EMITSCOPEEND)(SYMBOLREC *scope);
    void (*EMITDECL)(SYMBOLREC *var);
    void (*EMITDBG)(OPCODE op, SYMBOLREC *proc, int line, SYMBOLREC *scope, std::string_view file);
    void (*EMITVARINIBEGIN)(SYMBOLREC *var);                  // initialisers of static variables
    void (*EMITVARINIEND)(SYMBOLREC *var);
    void (*EMITVARINII)(SYMBOLREC *sym, int64_t value);
    void (*EMITVARINIF)(SYMBOLREC *sym, double value);
    void (*EMITVARINIOFS)(SYMBOLREC *sym, SYMBOLREC *target, int64_t ofs);
    void (*EMITVARINISTR)(int64_t room, std::string_view text, int64_t length);  // lengths without the terminator
    void (*EMITVARINIWSTR)(int64_t room, std::u16string_view text, int64_t length);
    void (*EMITVARINIPAD)(int64_t bytes);
    void (*EMITVARINISCOPEBEGIN)(SYMBOLREC *sym, bool isarray);
    void (*EMITVARINISCOPEEND)();
    void (*EMITZQCTINFBEGIN)(std::string_view first);         // compile-time information, word by word
    void (*EMITZQCTINFSTRING)(std::string_view word);         // as it is: what needs escaping is the backend's to know
    void (*EMITZQCTINFEND)();
    VREGREC *(*NEWVREGREG)(DTYPE type, SYMBOLREC *subtype);   // operands
    VREGREC *(*NEWVREGIMM)(DTYPE type, SYMBOLREC *subtype, int64_t value);
    VREGREC *(*NEWVREGIMMF)(DTYPE type, SYMBOLREC *subtype, double value);
    VREGREC *(*NEWVREGVAR)(DTYPE type, SYMBOLREC *subtype, SYMBOLREC *sym, int64_t ofs);
    VREGREC *(*NEWVREGIDX)(DTYPE type, SYMBOLREC *subtype, SYMBOLREC *sym, int64_t ofs, int64_t mult, VREGREC *index);
    VREGREC *(*NEWVREGPTR)(DTYPE type, SYMBOLREC *subtype, int64_t ofs, VREGREC *pointer);
    VREGREC *(*NEWVREGOFS)(DTYPE type, SYMBOLREC *subtype, SYMBOLREC *sym, int64_t ofs);
    void (*SETVREGDATATYPE)(VREGREC *vreg, DTYPE type, SYMBOLREC *subtype);
};

extern IRBACKENDTB ir;

// The module that was emitted last has inline assembly, which may move the stack pointer. Stays until the next one.
extern bool irinlineasm;
// Names of its procedures that C's functions may have too
extern std::vector<std::string> ircnames;

// The one that OPT_BACKEND names.
void IRSELECTBACKEND();
void IRRELEASEBACKEND();

// ---- the module's file, env.output

bool IROPENMODULE();                  // false: it cannot be written
void IRWRITE(std::string_view text);  // IRCLOSEMODULE reports what did not reach the disk
void IRCLOSEMODULE();

// An argument that waits for its call.
struct IRARGREC {
    SYMBOLREC *param;  // null for the hidden result pointer
    VREGREC   *vreg;
    int        level;
};

struct IRVREGSTATE {
    int                  nextreg;
    POOLCHUNKTB<VREGREC> vregs;
    POOLEDLIST<IRARGREC> args;
};
extern IRVREGSTATE irvregs;

// ---- what the C, LLVM and x86-64 backends share

void IRINITVREGPOOL();
void IRFREEVREGPOOL();
void IRRESETREGNUMBERS();  // a procedure begins, in the x86-64 backend each statement
void IRFREEALLVREGS();     // and ends

VREGREC *IRNEWVREG(DTYPE type, SYMBOLREC *subtype, VREGKIND kind);
VREGREC *IRNEWVREGREG(DTYPE type, SYMBOLREC *subtype);
VREGREC *IRNEWVREGIMM(DTYPE type, SYMBOLREC *subtype, int64_t value);
VREGREC *IRNEWVREGIMMF(DTYPE type, SYMBOLREC *subtype, double value);
VREGREC *IRNEWVREGVAR(DTYPE type, SYMBOLREC *subtype, SYMBOLREC *sym, int64_t ofs);
VREGREC *IRNEWVREGIDX(DTYPE type, SYMBOLREC *subtype, SYMBOLREC *sym, int64_t ofs, int64_t mult, VREGREC *index);
VREGREC *IRNEWVREGPTR(DTYPE type, SYMBOLREC *subtype, int64_t ofs, VREGREC *pointer);
VREGREC *IRNEWVREGOFS(DTYPE type, SYMBOLREC *subtype, SYMBOLREC *sym, int64_t ofs);

int  IRGETOPTIONVALUE(IROPTION option);  // a block goes by its address, however small
void IRSETVREGDATATYPE(VREGREC *vreg, DTYPE type, SYMBOLREC *subtype);
void IRQUEUEARG(SYMBOLREC *param, VREGREC *arg, int64_t length, int level, VREGREC *reg);

// The bytes that a line of inline assembly takes from a variable without saying how many. 0: it has parts, whose sizes
// are their own.
int IRASMSIZE(const SYMBOLREC *var);
// "push offset X" names where X is. `before`: the line up to the variable
bool IRASMWANTSADDRESS(std::string_view before);
// The registers that a line of inline assembly may change without saying so
std::vector<std::string> IRASMCLOBBERS();

// C's variadic list on System V, by offsets, and the registers that a procedure has saved for it
enum VALISTFIELD : int { LIST_INTEGERS = 0, LIST_REALS = 4, LIST_STACK = 8, LIST_REGISTERS = 16, LIST_LENGTH = 24 };
constexpr int SAVEDREALS = 48, SAVEDREALSIZE = 16, SAVEAREA = 176;

// With -exx, zq_ProcEnter and zq_ProcLeave note which procedure runs, in the thread's variable zq_ProcRunning. Optimised
// code does it in their place, where such variables are quick.
bool IRNOTESPROCS();
enum class PROCNOTE { NONE, ENTER, LEAVE };
PROCNOTE IRPROCNOTE(SYMBOLREC *proc);  // NONE: a call as any other

void IRWALKDATATABLES(void (*visit)(SYMBOLREC *table));  // the module's DATA, newest first
void IREMITSYMBINITREE(SYMBOLREC *var);                   // the initialiser as static data; frees it

// Of the program, for a comment: no line ends there. gcc and llc write the names of sources into comments, too.
std::string IRONELINE(std::string_view text);
std::string IRNUMBERTEXT(const VREGREC *vreg);               // of a VREG_IMM: "1.5"
std::string IRVREGTOTEXT(const VREGREC *vreg);
void        IRPRINTVREG(const VREGREC *vreg);

extern const IRBACKENDTB IRCBACKEND, IRLLVMBACKEND, IRGASBACKEND, IRX64BACKEND;
