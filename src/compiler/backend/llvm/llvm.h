// The LLVM emitter's own parts: lines and blocks, operands, how values travel between procedures, static data.
//
// LLVM takes the lines of a module in any order. So all that belongs to the module goes to the file at once, and a
// procedure when it ends: by then it is known which local variables and labels it uses.
//
// In a register a value is an i8, i16, i32, i64, float, double or ptr. Structures are never values: their address stands
// for them.

#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "backend/ir.h"

// A virtual register of the procedure being written
struct LLVMREG {
    std::string text;  // the operand; of a structure its address
    DTYPE       type;  // with which it was stored: the virtual register may be given another one later
};

// Large variables of blocks or statements that have ended: their names, by the type
using LLVMROOMS = std::unordered_map<std::string, std::vector<std::string>>;

// Under which type the module knows a procedure
struct LLVMSIGNATURE {
    std::string convention;  // "x86_stdcallcc ", or nothing
    std::string result;      // "i32"
    std::string params;      // "(ptr, ...)"
};
struct LLVMPROC {
    LLVMSIGNATURE signature;
    bool          isdefined = false;
};

struct LLVMCTX {
    // The module. Symbols of a procedure go with it, and their records are used again: names are what stays.
    std::unordered_map<std::string_view, LLVMPROC> procs;
    std::vector<std::string_view>                  procorder;
    std::unordered_set<std::string>                written;  // variables, literals and intrinsics
    std::vector<std::string>                       ctors, dtors;  // entries of their lists
    std::unordered_map<std::string, int>           metadata;  // numbers of what debuggers read, by its text
    int                                            unit;      // the module's own number there

    // the procedure
    SYMBOLREC               *proc;
    std::string              name;           // @"\01F"
    std::string              params;         // "(i64 %\"X.5$\")"
    std::string              frame;          // its allocas
    LLVMROOMS                spareroom;      // of blocks
    LLVMROOMS                sparetemporaries;
    std::vector<std::pair<std::string, std::string>> heldtemporaries;  // large ones of this statement: type and name
    std::string              body;
    bool                     isblockopen;
    int                      values, blocks, temporaries;  // numbered from 0
    int                      blockstart;     // the first value of the block that was opened last
    std::vector<LLVMREG>     regs;           // by register number
    std::vector<std::string> targets;        // labels whose address is taken
    bool                     hasdispatch;    // it jumps to addresses
    bool                     hasassembly;
    bool                     isenteredanew;  // at labels, behind LLVM's back
    int                      line;           // of the source
    std::string_view         linefile;
    std::string              location;       // ", !dbg !7": for each instruction of the line
    int                      subprogram;     // the procedure's own number
};
extern LLVMCTX llvm;

// ---- lines and blocks (llvm.cpp)

void        LLVMWRITELINE(std::string_view text);      // of the procedure; behind a terminator it opens a block
std::string LLVMINSTRUCTION(std::string_view text);    // writes "%7 = text" and gives "%7"
void        LLVMTERMINATE(std::string_view text);      // the block ends here
void        LLVMOPENBLOCK(std::string_view label);
std::string LLVMLANDING(std::string_view label);       // where a jump to the label's address arrives
std::string LLVMNEWBLOCK();                            // a label of its own: %".b3"
void        LLVMINTRINSIC(std::string_view declaration);  // declared once a module
int         LLVMVARALIGNMENT();                        // of each variable
void        LLVMALLOCATE(std::string_view name, std::string_view type);  // in the procedure's frame
std::string LLVMTEMPORARY(int64_t bytes);              // the same without a name of its own
// A comment for readers
void        LLVMNOTE(std::string_view operation, VREGREC *left = nullptr, std::string_view op = {},
                     VREGREC *right = nullptr);
void        LLVMNOTE(std::string_view operation, const SYMBOLREC *sym, std::string_view end = {});
void        LLVMNOTEARG(const VREGREC *vreg);          // of the call that was announced
std::string LLVMNAME(SYMBOLREC *sym);                  // @"\01X$" or %"X.3"
inline bool LLVMISGLOBAL(const SYMBOLREC *var) {
    return var->attrib & (ATTR_SHARED | ATTR_STATIC | ATTR_COMMON | ATTR_EXTERN | ATTR_PUBLIC);
}

// ---- types and operands (value.cpp)

std::string LLVMBYTES(int64_t count);                  // "[24 x i8]"
std::string LLVMTYPETEXT(DTYPE type);                  // "i64", "double", "ptr"
bool        LLVMISMEMORY(DTYPE type);                  // a structure, whose address stands for it
std::string LLVMVARTYPE(SYMBOLREC *var);               // its storage: "i64", "[24 x i8]"
std::string_view LLVMWORDTYPE();                       // an integer as wide as a pointer

std::string LLVMADDRESS(SYMBOLREC *sym);               // an operand; allocates a local at its first use
std::string LLVMMOVED(const std::string &address, const std::string &distance);  // by bytes
std::string LLVMVREGADDRESS(VREGREC *vreg);            // the same for memory, and for a structure in a register
std::string LLVMLOADVREG(VREGREC *vreg);               // its value, as LLVMTYPETEXT(vreg->type)
void        LLVMSTOREVREG(VREGREC *dest, const std::string &value);
std::string LLVMCONVERT(const std::string &value, DTYPE from, DTYPE to);  // as the language does it
// Of LLVM's types
std::string LLVMCAST(const std::string &value, std::string_view from, std::string_view to, bool issigned);
void        LLVMCOPY(const std::string &dest, const std::string &source, int64_t bytes);
std::string LLVMINTEGER(int64_t value, int bytes);
std::string LLVMREAL(double value, bool issingle);

void LLVMEMITBOP(OPCODE op, VREGREC *left, VREGREC *right, VREGREC *result, SYMBOLREC *label, bool negated);
void LLVMEMITUOP(OPCODE op, VREGREC *operand, VREGREC *result);
void LLVMEMITCONVERT(VREGREC *dest, VREGREC *source);
void LLVMEMITSTORE(VREGREC *dest, VREGREC *source);
void LLVMEMITADDR(OPCODE op, VREGREC *source, VREGREC *result);
void LLVMEMITMEM(OPCODE op, VREGREC *dest, VREGREC *source, int64_t bytes);

// ---- procedures as others see them (call.cpp)

LLVMSIGNATURE LLVMSIGNATUREOF(SYMBOLREC *proc);
std::string   LLVMPROCADDRESS(SYMBOLREC *proc);        // its name; the module then knows it
std::string   LLVMDEFINEPROC(SYMBOLREC *proc);         // the same for one that follows
std::string   LLVMPARAMS(SYMBOLREC *proc);             // "(i64 %\"X.5$\")"; writes what stores them
void          LLVMWRITERESULT(VREGREC *source);        // "ret i64 %7"
void          LLVMDECLAREPROCS();                      // those that the module uses and does not define

void LLVMEMITCALL(SYMBOLREC *proc, int64_t bytestopop, VREGREC *result, int level);
void LLVMEMITCALLPTR(SYMBOLREC *proctype, VREGREC *pointer, VREGREC *result, int64_t bytestopop, int level);
void LLVMEMITMACRO(OPCODE op, VREGREC *left, VREGREC *right, VREGREC *result);

// ---- static data (data.cpp)

std::string LLVMLITERAL(SYMBOLREC *literal);           // writes it at its first use; an operand
void        LLVMESCAPE(std::string &out, std::string_view bytes);  // for c"..."
void        LLVMGLOBALS();                             // at the end of the module
void        LLVMPROCALLOCSTATICVARS(SYMBOLREC *first);

void LLVMEMITVARINIBEGIN(SYMBOLREC *var);
void LLVMEMITVARINIEND(SYMBOLREC *var);
void LLVMEMITVARINII(SYMBOLREC *sym, int64_t value);
void LLVMEMITVARINIF(SYMBOLREC *sym, double value);
void LLVMEMITVARINIOFS(SYMBOLREC *sym, SYMBOLREC *target, int64_t ofs);
void LLVMEMITVARINISTR(int64_t room, std::string_view text, int64_t length);
void LLVMEMITVARINIWSTR(int64_t room, std::u16string_view text, int64_t length);
void LLVMEMITVARINIPAD(int64_t bytes);
void LLVMEMITZQCTINFBEGIN(std::string_view first);
void LLVMEMITZQCTINFSTRING(std::string_view word);
void LLVMEMITZQCTINFEND();

// ---- inline assembly (asm.cpp)

void LLVMEMITASMLINE(const ASMITEM *items);
