// What the floating-point handlers of both units share.
//
// The x87 does for SSE what that has no instruction for. Between the units, and to and from integers, values
// go through a temporary on top of the machine stack.

#pragma once

#include "backend/x86-32/emit.h"

#include <optional>

enum : int { XMMBYTES = 16 };

inline X86OPERAND stacktop(int64_t offset = 0) { return X86MEMORY(RSP, offset); }
void growstack(int bytes);
void dropstack(int bytes);

// ---- the x87 stack (emit-x87-convert.cpp)

void loadtop(const GASVREG *source);                              // a real that is not there yet
void loadinteger(const EMITNODE &node, const GASVREG *source);    // up to 32 bits
void loadboolean(const EMITNODE &node, const GASVREG *source);    // 0 or -1
void loadlongint(const GASVREG *source);
void poptointeger(const EMITNODE &node, const GASVREG *dest);     // up to 32 bits, in a register or in memory
void poptolongint(const GASVREG *dest);

// From the flags of a compare with zero. What is not a number is true, except in fast mode.
void setboolean(const GASVREG *dest);

// An integer of 8 or 16 bits, widened to 32: where it is, or in a register that is given back.
struct WIDENEDINT {
    std::optional<BORROWEDREG> borrowed;
    X86REG                     reg;

    WIDENEDINT(const EMITNODE &node, const GASVREG *source);
};

// ---- compares (emit-x87.cpp)

// Compares st(0) with st(1) and drops st(0). The flags are those of unsigned integers; all three are set when
// one is not a number.
void comparetop();

enum RELATION { REL_EQUAL, REL_NOTEQUAL, REL_GREATER, REL_LESS, REL_GREATEREQUAL, REL_LESSEQUAL };

constexpr bool ISORDERING(RELATION relation) { return relation >= REL_GREATER; }

// "Less" is true of two operands when "greater" is true of them in the other order. Only that one is false
// without further tests when an operand is not a number.
constexpr bool ISSWAPPED(RELATION relation) { return relation == REL_LESS || relation == REL_LESSEQUAL; }

// The jump or the value that the node asks for. The operands were compared in the order of ISSWAPPED.
void finishcompare(const EMITNODE &node, RELATION relation);

// ---- SSE (emit-sse-convert.cpp)

constexpr X86REG XMMSCRATCH = X86REG(XMM0 + 7);  // never handed out

inline bool ISDOUBLE(const GASVREG *vreg) { return vreg->type == DT_DOUBLE; }

// All lanes of the source, in registers or memory of any alignment, and in the precision that `type` has
void loadsse(X86REG dest, DTYPE type, const GASVREG *source);

// Writes what the handler of the x87 does with the operands. The result comes back to a.
void evaluateonx87(const EMITNODE &node, EMITHANDLER handler);
