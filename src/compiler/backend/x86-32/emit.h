// Nodes: what the lowering decided, kept until the procedure ends. Only then is it known which registers the
// procedure uses and how large its frame is; its first lines are written, and after them each node by its handler.

#pragma once

#include <cstdint>
#include <string_view>

#include "backend/x86-32/gas.h"

enum EMITOP : uint8_t {
#define EMITROW(op, x87, sse) EMITOP_##op,
#include "backend/x86-32/emit-op.inc"
#undef EMITROW
    EMITOP_COUNT
};

// What each field means for an operation stands in emit-op.inc.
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
// Texts and tables stay the caller's, until the procedure is written.
void EMITAPPEND(EMITNODE node);

// ---- for the interface (emit-module.cpp, emit-proc.cpp)

void EMITSTARTUP();                        // once per module
void EMITSHUTDOWN();
void EMITMODULEBEGIN();
void EMITMODULEEND();
void EMITPLACEPARAM(SYMBOLREC *proc, SYMBOLREC *var);
void EMITPLACELOCAL(SYMBOLREC *proc, SYMBOLREC *var);
void EMITPROCSTART(SYMBOLREC *proc);       // forgets the nodes of the one before
void EMITPROCWRITE(SYMBOLREC *proc, SYMBOLREC *entry, SYMBOLREC *exit);
void EMITGROWFRAME(int64_t size);          // the open procedure needs so many bytes below ebp, at least

// ---- for the handlers (emit-operand.cpp)

// half 1: the high half of a pair
X86OPERAND operand(const GASVREG *vreg, DTYPE type, int half = 0, int offset = 0);
inline X86OPERAND operand(const GASVREG *vreg) { return operand(vreg, vreg->type); }

bool   isfree(const EMITNODE &node, X86REG reg);         // marks the register as used by the procedure
X86REG scratch(const EMITNODE &node, bool hasbytename);  // one that no operand uses; save it unless it is free

// ---- the handlers

#define EMITROW(op, x87, sse) void x87(const EMITNODE &node); void sse(const EMITNODE &node);
#include "backend/x86-32/emit-op.inc"
#undef EMITROW
