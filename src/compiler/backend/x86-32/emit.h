// A node is an operation with its operands, as the lowering hands it to a handler, which writes the instructions at
// once. Which registers the procedure uses and how large its frame is shows on the way: its first lines are written
// last.

#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "backend/x86-32/gas.h"

enum EMITOP : uint8_t {
#define EMITROW(op, x87, sse) EMITOP_##op,
#include "backend/x86-32/emit-op.inc"
#undef EMITROW
    EMITOP_COUNT
};

// What each field means for an operation stands in emit-op.inc. Texts and tables are the lowering's.
struct EMITNODE {
    EMITOP op = EMITOP_COUNT;
    uint8_t freeints = 0, freefloats = 0;     // bit n: the n-th of RAX ..., of XMM0 ... was free here
    const GASVREG *a = nullptr, *b = nullptr, *c = nullptr;  // copies; `reg` is an X86REG, on the x87 ST0 + depth
    SYMBOLREC *sym = nullptr;
    int64_t number = 0, flags = 0;
    std::string_view text = {};
    const JUMPTABLE *table = nullptr;
};

using EMITHANDLER = void (*)(const EMITNODE &node);

// ---- for the lowering (emit.cpp)

// Copies the operands with the registers that they are in now, and notes the free ones:
// EMITAPPEND({ .op = EMITOP_ADDI, .a = dest, .b = source });
void EMITAPPEND(EMITNODE node);

// ---- for the interface (emit.cpp, emit-module.cpp, emit-proc.cpp)

void EMITSTARTUP();                        // once per module
void EMITSHUTDOWN();
void EMITMODULEBEGIN();
void EMITMODULEEND();
void EMITPLACEPARAM(SYMBOLREC *proc, SYMBOLREC *var);
void EMITPLACELOCAL(SYMBOLREC *proc, SYMBOLREC *var);
void EMITPROCSTART(SYMBOLREC *proc);
void EMITPROCWRITE(SYMBOLREC *proc, SYMBOLREC *entry, SYMBOLREC *exit);  // what is around its body
void EMITGROWFRAME(int64_t size);          // the open procedure needs so many bytes below ebp, at least

// ---- for the handlers (emit-operand.cpp)

// half 1: the high half of a pair
X86OPERAND operand(const GASVREG *vreg, DTYPE type, int half = 0, int offset = 0);
inline X86OPERAND operand(const GASVREG *vreg) { return operand(vreg, vreg->type); }
inline X86OPERAND lowof(const GASVREG *vreg) { return operand(vreg, DT_UINTEGER); }
inline X86OPERAND highof(const GASVREG *vreg) { return operand(vreg, DT_INTEGER, 1); }

inline bool isregister(const X86OPERAND &operand) { return operand.kind == X86OPERAND::REG; }
inline bool isconstant(const X86OPERAND &operand) { return operand.kind == X86OPERAND::IMM; }
inline bool ismemory(const X86OPERAND &operand) { return operand.kind == X86OPERAND::MEM; }

constexpr int WORD = 4, PAIR = 8;  // bytes of a register and of two
inline int  EMITSIZE(const GASVREG *vreg) { return DTYPETB[vreg->type].size; }
inline bool issigned(const GASVREG *vreg) { return DTYPETB[vreg->type].issigned; }
inline X86OPERAND signshift(int size) { return X86NUMBER(8 * size - 1); }  // leaves -1 of a negative number, else 0

bool   isfree(const EMITNODE &node, X86REG reg);       // may be overwritten
// One that no operand uses, and none of `avoid`: 1 << X86REG. Save it unless it is free.
X86REG scratch(const EMITNODE &node, bool hasbytename, unsigned avoid = 0);

// A scratch register for some lines, which do not count on esp
struct BORROWEDREG {
    const X86REG reg;
    const bool   issaved;

    BORROWEDREG(const EMITNODE &node, bool hasbytename, unsigned avoid = 0);
    ~BORROWEDREG();
    BORROWEDREG(const BORROWEDREG &) = delete;
    operator X86OPERAND() const { return X86REGISTER(reg); }
};

// The same of one that an instruction insists on. It may be where the result belongs: then nothing is restored.
struct FIXEDREG : X86OPERAND {
    const bool issaved;

    FIXEDREG(const EMITNODE &node, X86REG reg, bool isresult = false);
    ~FIXEDREG();
    FIXEDREG(const FIXEDREG &) = delete;
};

// ---- the module and its open procedure

struct EMITSTATE {
    const EMITHANDLER *handlers;     // of the floating-point unit, by EMITOP
    unsigned           usedregs;     // 1 << X86REG
    int64_t            frame;        // bytes below ebp, without saved registers
    int64_t            nextparam;    // from ebp
    int64_t            regparams[2]; // places in the frame for what arrives in ecx and edx, or 0
    std::string        stacktop;     // name of esp's distance from ebp between statements, where error handlers need it
    int                line;         // of the source
    std::string_view   file;
};
extern EMITSTATE emit;

// ---- debug information (emit-debug.cpp)

void EMITDEBUGBEGIN();                     // the module
void EMITDEBUGEND();
void EMITDEBUGPROCSTART(SYMBOLREC *proc);  // before its code,
void EMITDEBUGPROCHEAD(SYMBOLREC *proc);   // in front of its name,
void EMITDEBUGPROCEND(SYMBOLREC *proc, SYMBOLREC *exit);  // and behind its end

// ---- the handlers

#define EMITROW(op, x87, sse) void x87(const EMITNODE &node); void sse(const EMITNODE &node);
#include "backend/x86-32/emit-op.inc"
#undef EMITROW
