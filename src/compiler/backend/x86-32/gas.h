// The 32-bit x86 backend: operations wait in a queue, and become assembly when it is flushed.
//
//     gas.cpp        the tree's calls: most only append an operation to the queue
//     flush.cpp      lowering: operand by operand into registers, operation by operation to its handler
//     registers.cpp  who is in which register, and who has to leave
//     emit*.cpp      the handlers, which write instructions
//
// Virtual registers change while the queue is flushed: a variable that is loaded becomes a register, a register
// that has to leave becomes a place in the frame. Handlers get copies that name the processor's registers.

#pragma once

#include <deque>
#include <string>
#include <string_view>
#include <vector>

#include "backend/ir.h"
#include "backend/x86/text.h"

// Integer register n of the allocator, the first free one is taken. Only the first four have a name for their
// lowest byte; only what a call destroys comes without being saved.
constexpr X86REG handedout[] = { RAX, RCX, RDX, RBX, RSI, RDI };

constexpr bool GASHASBYTENAME(X86REG reg) { return reg >= RAX && reg <= RBX; }
constexpr bool GASSURVIVESCALL(X86REG reg) { return reg == RBX || reg == RSI || reg == RDI; }

// The type is a row of DTYPETB: every pointer is DT_POINTER. A 64-bit integer is a pair: `aux` is its high half,
// in memory the same place 4 bytes further on. Only the low half knows for how long both are needed.
struct GASVREG : VREGREC {
    int  lastuse;  // number of the last entry in the queue that needs it
    int  flush;    // the one that it lives for
    bool inframe;  // VREG_VAR without a symbol: a value that had to leave its register, at ebp + ofs

    GASVREG *high() const { return static_cast<GASVREG *>(aux); }
    GASVREG *pointer() const { return static_cast<GASVREG *>(index); }
};

constexpr bool GASISPAIR(DTYPE type) { return type == DT_LONGINT || type == DT_ULONGINT; }
inline bool    GASISFLOAT(DTYPE type) { return DTYPETB[type].cls == DTCLASS_FLOAT; }

// ---- the queue

struct GASENTRY {
    OPCODE           op;
    GASVREG         *left = nullptr, *right = nullptr, *result = nullptr;
    SYMBOLREC       *sym = nullptr;       // label, procedure, scope
    int64_t          number = 0;          // bytes, lines
    int              level = 0;           // of nested calls
    int              argreg = 0;          // of an argument: 1 and 2 are the convention's registers, 0 the stack
    DTYPE            type = DT_NONE;      // of a conversion: the result may be renamed before the queue is flushed
    bool             negated = false;
    std::string_view text = {};
};

struct GASSTATE {
    std::vector<GASENTRY>   queue;
    size_t                  comments;     // in it
    int                     flushes;      // so far
    CHUNKS<GASVREG>         vregs;        // these three until a statement ends with an empty queue
    std::deque<std::string> texts;
    std::deque<JUMPTABLE>   tables;
    SYMBOLREC              *proc;         // whose body is being emitted
};
extern GASSTATE gas;

void GASFLUSH();  // flush.cpp: the queue becomes instructions

// ---- registers (registers.cpp)

// Registers of one kind. On the x87 stack, registers are places whose depth changes.
struct REGCLASS {
    // Loads when needed; `pair`: the low half, when vreg is a high one
    virtual int  fetch(GASVREG *vreg, GASVREG *pair, int size) = 0;
    virtual int  grab(GASVREG *vreg, GASVREG *pair, int size) = 0;   // without loading
    // A free one; keep the result: the x87 gives another
    virtual int  claim(int reg, GASVREG *vreg, GASVREG *pair) = 0;
    virtual void assign(int reg, GASVREG *vreg, GASVREG *pair) = 0;  // hands over one that is in use
    virtual void release(int reg) = 0;
    virtual void reset() = 0;

    virtual X86REG   hardware(int reg) const = 0;                    // on the x87 ST0 + its depth now
    virtual unsigned free() const = 0;                               // bit n: the n-th of RAX ..., or of XMM0 ...
    virtual bool     isfree(int reg) const = 0;

    // All go to the frame but those that may stay.
    virtual void vacate(bool (*stays)(const GASVREG *vreg)) = 0;

protected:
    ~REGCLASS() = default;
};

REGCLASS &GASREGCLASS(bool isfloat);

// What the classes need done (flush.cpp)
void GASLOADINTO(int reg, GASVREG *vreg, GASVREG *pair);  // the vreg becomes that register; its pair comes with it
void GASSPILL(GASVREG *vreg);                             // the vreg moves to the frame, its registers are free
void GASSWAPSTACKTOP(int place);                          // on the x87
bool GASISOPERAND(const GASVREG *vreg);                   // of the entry that is being lowered
