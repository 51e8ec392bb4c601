// The 32-bit x86 backend: each procedure goes through a queue of operations, then through nodes, to assembly.
//
//     gas.cpp        the tree's calls: most only append an operation to the queue
//     flush.cpp      lowering: operand by operand into registers, operation by operation into nodes
//     registers.cpp  who is in which register, and who has to leave
//     emit*.cpp      the nodes, and their handlers, which write the instructions when the procedure ends
//
// Virtual registers change while the queue is flushed: a variable that is loaded becomes a register, a register
// that has to leave becomes a place in the frame. Nodes keep copies, so handlers see what was true at their node.

#pragma once

#include "backend/ir.h"
#include "backend/x86/text.h"

// Integer register n of the allocator. Those that a call leaves alone and those with a name for their lowest
// byte are GASSURVIVESCALL and GASHASBYTENAME.
constexpr X86REG handedout[] = { RDX, RDI, RSI, RCX, RBX, RAX };

constexpr bool GASSURVIVESCALL(X86REG reg) { return reg == RBX || reg == RSI || reg == RDI; }
constexpr bool GASHASBYTENAME(X86REG reg) { return reg >= RAX && reg <= RBX; }

// The type is a row of DTYPETB: every pointer is DT_POINTER. A 64-bit integer is a pair: `aux` is its high half,
// in memory the same place 4 bytes further on.
struct GASVREG : VREGREC {
    int      lastuse;  // number of the last entry in the queue that needs it
    int      flush;    // the one that it lives for
    bool     inframe;  // VREG_VAR without a symbol: a spilled value at ebp + ofs
    GASVREG *same;     // another one took over its uses, or null

    GASVREG *high() const { return static_cast<GASVREG *>(aux); }
    GASVREG *pointer() const { return static_cast<GASVREG *>(index); }
};

constexpr bool GASISPAIR(DTYPE type) { return type == DT_LONGINT || type == DT_ULONGINT; }
inline bool    GASISFLOAT(DTYPE type) { return DTYPETB[type].cls == DTCLASS_FLOAT; }

// Registers of one kind. On the x87 stack, registers are places whose depth changes.
struct REGCLASS {
    virtual int  fetch(GASVREG *vreg, GASVREG *pair, int size) = 0;  // loads when needed; `pair`: the low half, when vreg is a high one
    virtual int  grab(GASVREG *vreg, GASVREG *pair, int size) = 0;   // without loading
    virtual int  claim(int reg, GASVREG *vreg, GASVREG *pair) = 0;   // keep the result: the x87 gives another
    virtual void assign(int reg, GASVREG *vreg, GASVREG *pair) = 0;  // hands over what is in use
    virtual void release(int reg) = 0;
    virtual void reset() = 0;

    virtual X86REG   hardware(int reg) const = 0;                    // on the x87 ST0 + its depth now
    virtual unsigned free() const = 0;                               // bit n: the n-th of RAX ..., or of XMM0 ...
    virtual bool     isfree(int reg) const = 0;
    virtual GASVREG *owner(int reg, GASVREG *&pair) const = 0;
    virtual int      first() const = 0;                              // in use, -1 without one; it may be released before next
    virtual int      next(int reg) const = 0;

protected:
    ~REGCLASS() = default;
};

REGCLASS &GASREGCLASS(DTYPE type);  // integers, or floating point of the unit that OPT_FPU names

extern const IRBACKENDTB IRGASBACKEND;
