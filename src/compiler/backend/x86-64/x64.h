// The x86-64 backend: a procedure's statements become instructions at once, slot by slot of IRBACKENDTB.
//
// A virtual register is a value that is made once and read once. It lives in a register that calls destroy,
// so that a procedure saves none, or in the frame: before each label, jump and call all that lives is stored
// there, with moves that leave the flags alone. The address of a variable is no value at all until somebody
// wants it in a register.
//
// A slot begins with X64BEGIN, reads its operands, drops them, and then takes the register of its result,
// which may be one of theirs: it writes the result last. RAX and XMM0 to XMM2 are free in every slot, but that a
// call's result stays in RAX for a slot that says at its begin that it reads it, and does without RAX until then.

#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "backend/ir.h"
#include "backend/x86/text.h"

constexpr X86REG X86XMM(int number) { return X86REG(XMM0 + number); }

constexpr int     X64WORD = 8;                // bytes of an address, and of an argument
constexpr int64_t X64HOMEAREA = 4 * X64WORD;  // at rsp: on Windows, who is called may keep his register arguments there

struct X64CTX {
    bool             iswindows;      // its calling convention
    bool             isshared;       // names that others see go through a table: the linker may bind them elsewhere
    SYMBOLREC       *proc;
    int64_t          frame;          // most bytes below rbp so far; blocks give theirs back to PROCEXTREC.frame
    int64_t          callarea;       // and at rsp, for what calls pass in memory
    bool             hasassembly;    // the procedure may change any register
    int              line;           // of the source
    std::string_view file;
    std::string_view stackoverflow;  // label of the module's code for it, once a procedure has used it
};
extern X64CTX x64;

inline bool X64ISFLOAT(DTYPE type) { return DTYPEROWOF(type).cls == DTCLASS_FLOAT; }
inline bool X64ISFLOAT(const VREGREC *vreg) { return X64ISFLOAT(vreg->type); }
inline int  X64SIZEOF(DTYPE type) { return DTYPEROWOF(type).size; }
inline int  X64SIZEOF(const VREGREC *vreg) { return DTYPEROWOF(vreg->type).size; }

// ---- registers (registers.cpp)

// First in every slot: nothing is pinned.
void   X64BEGIN(const VREGREC *reader = nullptr, const VREGREC *second = nullptr);
void   X64BEGINWITHOUTRAX();                        // the same for a slot that leaves RAX alone
X86REG X64TAKE(bool isfloat);                       // free, and pinned until the slot ends
X86REG X64REG(const VREGREC *vreg);                 // where a VREG_REG is, loaded again if need be; pinned
void   X64BIND(const VREGREC *vreg, X86REG reg);    // the value is there now
X86REG X64TAKEFOR(const VREGREC *vreg);             // both at once, for a result
void   X64DROP(const VREGREC *vreg);                // it has been read: its registers and its place are free
void   X64CLEAR(X86REG reg);                        // for instructions that want it: pinned, what lived there moves
void   X64SPILLALL(unsigned except = 0);            // before a label, jump or call; a bit for each register that stays

void   X64DROPRESULT();                             // only the flags of the slot before are wanted
void   X64FORGETVALUES();                           // a statement ends
void   X64BEGINFRAME();                             // a procedure begins
void   X64EMITSCOPEEND(SYMBOLREC *scope);

// The address in a parameter BYREF hardly ever changes: the value needs no register of its own, and one that has it
// serves again until something else comes to it. Who writes to registers without taking them, or lets others do
// so, says which.
bool   X64BINDPARAMETER(const VREGREC *vreg, const VREGREC *source);  // false: the source is something else
void   X64KNOWPARAMETER(const SYMBOLREC *var, X86REG reg);
void   X64FORGETPARAMETERS(unsigned registers = ~0u);
void   X64CHANGED(const VREGREC *dest);             // "@x = @y" gives a parameter another address

// For a slot that reads more operands than there are registers: what is pinned, and back to it.
unsigned X64PINS();
void     X64SETPINS(unsigned pins);
unsigned X64HELDBY(const VREGREC *vreg);            // the registers that its values are in

// ---- operands (registers.cpp)

X86OPERAND X64ADDRESS(VREGREC *vreg);               // variables, elements, stored values: memory
X86OPERAND X64POINTEE(VREGREC *pointer, int64_t ofs);  // memory at an address that any kind of register holds
void       X64LOADADDRESS(X86REG reg, const X86OPERAND &memory);
// The value is the address; its base register is free now.
void       X64BINDADDRESS(const VREGREC *vreg, const X86OPERAND &memory);

// An integer or a pointer as the operand of an instruction of so many bytes: widened if its type is smaller.
// A wide constant comes in a register. All kinds of registers are taken.
X86OPERAND X64SOURCE(VREGREC *vreg, int size);
X86REG     X64LOADINT(VREGREC *vreg, int size, X86REG reg);  // the same into this register

// A real in its own type: memory, or a vector register. 0 comes in the scratch register.
X86OPERAND X64FLOAT(VREGREC *vreg, X86REG scratch);

// Instructions hold 32 bits of an offset. Blocks are copied in parts, which lie behind it: operands leave room for those
// that are too short for a loop.
constexpr int64_t X64LONGBLOCK = 256;  // longer ones have a loop
inline bool X64ISINREACH(int64_t ofs) { return INT32_MIN <= ofs && ofs <= INT32_MAX - X64LONGBLOCK; }

int64_t X64ALLOCATE(int64_t bytes, int64_t alignment);  // in the frame: the offset from rbp
int64_t X64TAKEROOM();                                  // 16 bytes until the statement ends

// ---- comments in a file that stays (registers.cpp)

std::string VREGPRETTY(const VREGREC *vreg);    // "X$+8 [integer]"
std::string VREGDUMPFULL(const VREGREC *vreg);
// What a slot is about to do, and with which virtual registers. For such files alone: building the text takes time.
void X64EXPLAIN(const std::string &what, const VREGREC *first = nullptr, const VREGREC *second = nullptr,
                const VREGREC *result = nullptr);

// ---- memory (memory.cpp)

// Integers of 1 to 8 bytes. Writes "xor" for 0 in a register, which changes the flags. At most one operand
// may be memory, unless rax is free.
void X64MOVE(const X86OPERAND &dest, const X86OPERAND &source, int size);
void X64COPY(X86OPERAND dest, X86OPERAND source, int64_t bytes);  // through rax and xmm0

void X64LOADREAL(VREGREC *vreg, X86REG reg);
void X64STOREREAL(const X86OPERAND &dest, VREGREC *vreg);

void X64EMITSTORE(VREGREC *dest, VREGREC *source);
void X64EMITADDR(OPCODE op, VREGREC *source, VREGREC *result);
void X64EMITMEM(OPCODE op, VREGREC *dest, VREGREC *source, int64_t bytes);

// ---- procedures (frame.cpp)

void X64PROCALLOCLOCAL(SYMBOLREC *proc, SYMBOLREC *var);
void X64EMITPROCBEGIN(SYMBOLREC *proc, SYMBOLREC *entry);
void X64EMITPROCEND(SYMBOLREC *proc, SYMBOLREC *entry, SYMBOLREC *exit);
void X64WRITESTACKOVERFLOW();  // at the end of the module: what all its checks of the stack jump to

// ---- labels and jumps (x64.cpp)

void X64JUMP(const char *mnemonic, SYMBOLREC *label);  // stores what lives, then jumps
std::string_view X64NEWLABEL();                        // for jumps within a slot

// ---- calls (calls.cpp)

// A function of the C library, for reals: its argument stands in xmm0, and so does the result.
void X64CALLMATH(std::string_view name);

void X64BEGINPARAMETERS(const SYMBOLREC *proc);  // first in its body: those in registers are still there
void X64PROCALLOCARG(SYMBOLREC *proc, SYMBOLREC *var);
void X64EMITCALL(SYMBOLREC *proc, int64_t bytestopop, VREGREC *result, int level);
void X64EMITCALLPTR(SYMBOLREC *proctype, VREGREC *pointer, VREGREC *result, int64_t bytestopop, int level);
void X64EMITLOADRES(VREGREC *source, VREGREC *result);
void X64EMITMACRO(OPCODE op, VREGREC *left, VREGREC *right, VREGREC *result);

// ---- operations (operations.cpp)

bool X64SUPPORTSOP(OPCODE op, DTYPE type);
void X64EMITBOP(OPCODE op, VREGREC *left, VREGREC *right, VREGREC *result, SYMBOLREC *label, bool negated);
void X64EMITUOP(OPCODE op, VREGREC *operand, VREGREC *result);

// ---- conversions (conversions.cpp)

void X64EMITCONVERT(VREGREC *dest, VREGREC *source);
void X64EMITLOAD(VREGREC *vreg);

// ---- debug information (debug.cpp)

void X64DEBUGBEGIN();                      // the module
void X64DEBUGEND();
void X64DEBUGPROCBEGIN(SYMBOLREC *proc);   // before its parameters
void X64DEBUGPROCLABEL(SYMBOLREC *proc);   // behind its label: the prologue is written last
void X64DEBUGPROCEND(SYMBOLREC *proc);     // behind its last instruction
void X64DEBUGLINE();                       // x64.line of x64.file begins
