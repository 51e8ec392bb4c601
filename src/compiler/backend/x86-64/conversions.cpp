// Conversions between number types.
//
// Many need no instruction: the result takes over the source's register, or names the same memory with another
// type. Reals are rounded to the nearest integer, which is what the processor does by itself.

#include "backend/x86-64/x64.h"

#include <algorithm>

#include "core/env.h"
#include "symbols/const.h"
#include "symbols/linker-name.h"

static bool isboolean(const VREGREC *vreg) { return DTYPEPLAIN(vreg->type) == DT_BOOLEAN; }
static bool isinteger(const VREGREC *vreg) { return DTYPEROWOF(vreg->type).cls == DTCLASS_INTEGER; }
static bool issigned(const VREGREC *vreg) { return DTYPEROWOF(vreg->type).issigned; }

static const char *bytype(const VREGREC *vreg, const char *single, const char *real) {
    return X64SIZEOF(vreg) == 4 ? single : real;
}

// ---- without an instruction

static void rename(VREGREC *dest, const VREGREC *source) {
    const DTYPE      type = dest->type;
    SYMBOLREC *const subtype = dest->subtype;
    *dest = *source;
    dest->type = type;
    dest->subtype = subtype;
    if( dest->kind != VREG_IMM || X64ISFLOAT(dest) ) return;
    const int spare = 64 - 8 * X64SIZEOF(dest);
    // With 8 bytes there is nothing to cut, and a shift by 64 would be undefined.
    if( spare <= 0 || spare >= 64 ) return;
    dest->value.i = issigned(dest) ? int64_t(uint64_t(dest->value.i) << spare) >> spare
                                   : int64_t(uint64_t(dest->value.i) << spare >> spare);
}

// Narrowing is free, since the low bytes are found in the same register or at the same address.
// Widening has to fill the upper bytes. To or from a boolean the value itself changes, whatever
// the lengths.
static bool needsnoinstruction(const VREGREC *dest, const VREGREC *source) {
    if( X64ISFLOAT(dest) || X64ISFLOAT(source) ) return DTYPEPLAIN(dest->type) == DTYPEPLAIN(source->type);
    // structures, strings, procedures: only their names change
    if( !isinteger(dest) || !isinteger(source) ) return true;
    if( isboolean(dest) != isboolean(source) ) return false;
    // An address is known only when the program is linked or loaded, so it can't be cut here as a
    // constant can.
    if( source->kind == VREG_OFS ) return X64SIZEOF(dest) == X64SIZEOF(source);
    return X64SIZEOF(dest) <= X64SIZEOF(source);
}

// ---- integers

static void toboolean(VREGREC *dest, VREGREC *source) {
    const int  size = std::max(X64SIZEOF(source), 4);
    X86OPERAND value = X64SOURCE(source, size);
    // cmp takes no constant as its first operand, so a constant goes to rax first.
    if( value.kind == X86OPERAND::IMM ) value = X86REGISTER(X64LOADINT(source, size, RAX));
    X86OP("cmp", size, value, X86NUMBER(0));
    X86OP("setne", 1, X86REGISTER(RAX));
    X64DROP(source);
    // setne writes only the lowest byte, so the rest has to be cleared. The source is dropped
    // before, and its register may become the target.
    X86WIDEN(false, X64TAKEFOR(dest), 4, X86REGISTER(RAX), 1);
}

// What is not 0 becomes -1: the comparison with 1 leaves a carry for 0 only.
static void fromboolean(X86REG reg, VREGREC *source, int size) {
    X64LOADINT(source, 4, RAX);
    X86OP("cmp", 1, X86REGISTER(RAX), X86NUMBER(1));
    X86OP("sbb", size, X86REGISTER(reg), X86REGISTER(reg));
    X86OP("not", size, X86REGISTER(reg));
}

static void integertointeger(VREGREC *dest, VREGREC *source) {
    if( isboolean(dest) ) return toboolean(dest, source);
    const int    size = std::max(X64SIZEOF(dest), 4);
    // A value in a register is extended in place, and the same register is handed on to the
    // result.
    const X86REG reg = source->kind == VREG_REG ? X64REG(source) : X64TAKE(false);
    if( isboolean(source) ) fromboolean(reg, source, size);
    else X64LOADINT(source, size, reg);
    X64DROP(source);
    X64BIND(dest, reg);
}

// ---- reals

static void realtoreal(VREGREC *dest, VREGREC *source) {
    X86REG reg = XMM0;
    if( source->kind == VREG_REG ) reg = X64REG(source);
    else X64LOADREAL(source, reg);  // straight from memory it would wait for what the target held before
    X64DROP(source);
    X86OP(bytype(source, "cvtss2sd", "cvtsd2ss"), X64SIZEOF(source), X86REGISTER(X64TAKEFOR(dest)), X86REGISTER(reg));
}

// Half of a value from 2^63 on, rounded to odd, fits and is doubled afterwards.
static void unsignedtoreal(VREGREC *dest, X86REG reg) {
    const X86OPERAND       rax = X86REGISTER(RAX), half = X86REGISTER(X64TAKE(false)), result = X86REGISTER(reg);
    const char            *convert = bytype(dest, "cvtsi2ss", "cvtsi2sd");
    const std::string_view large = X64NEWLABEL(), end = X64NEWLABEL();
    X86OP("test", 8, rax, rax);
    X86JUMP("js", large);
    X86OP(convert, 8, result, rax);
    X86JUMP("jmp", end);
    X86LABEL(large);
    X86OP("mov", 8, half, rax);
    X86OP("shr", 8, half, X86NUMBER(1));
    X86OP("and", 4, rax, X86NUMBER(1));
    X86OP("or", 8, half, rax);
    X86OP(convert, 8, result, half);
    X86OP(bytype(dest, "addss", "addsd"), X64SIZEOF(dest), result, result);
    X86LABEL(end);
}

static void integertoreal(VREGREC *dest, VREGREC *source) {
    // The instruction reads a signed integer of 32 or 64 bits from a register or memory, but no
    // constant. Everything else goes through rax.
    const bool isdirect = issigned(source) && X64SIZEOF(source) >= 4 && !isboolean(source) && source->kind != VREG_IMM;
    // An unsigned 32-bit value is converted as 64 bits: 4000000000 would be negative in 32.
    // Shorter ones fit into 32 bits either way.
    const int  size = isdirect ? X64SIZEOF(source) : X64SIZEOF(source) >= 4 ? 8 : 4;
    X86OPERAND value = X86REGISTER(RAX);
    // A true value is -1 as a number, so it becomes -1.0.
    if( isboolean(source) ) fromboolean(RAX, source, size);
    else if( isdirect ) value = X64SOURCE(source, size);
    else X64LOADINT(source, size, RAX);
    X64DROP(source);

    const X86REG reg = X64TAKEFOR(dest);
    X86OP("pxor", 16, X86REGISTER(reg), X86REGISTER(reg));  // or it would wait for what the register held before
    if( !issigned(source) && X64SIZEOF(source) == 8 ) unsignedtoreal(dest, reg);
    else X86OP(bytype(dest, "cvtsi2ss", "cvtsi2sd"), size, X86REGISTER(reg), value);
}

// A NaN is true.
static void realtoboolean(VREGREC *dest, VREGREC *source) {
    constexpr int    NOTEQUAL = 4;
    const int        size = X64SIZEOF(source);
    const X86OPERAND zero = X86REGISTER(X86XMM(1)), rax = X86REGISTER(RAX);
    const X86OPERAND value = X64FLOAT(source, XMM0);
    X86OP("pxor", 16, zero, zero);
    X86OP(bytype(source, "cmpss", "cmpsd"), size, zero, value, X86NUMBER(NOTEQUAL));
    X86OP("movd", 4, rax, zero);
    X86OP("and", 4, rax, X86NUMBER(1));
    X64DROP(source);
    X86OP("mov", 4, X86REGISTER(X64TAKEFOR(dest)), rax);
}

// From 2^63 on it is converted without that bit, which is put back afterwards.
static void realtounsigned(VREGREC *dest, VREGREC *source) {
    constexpr int          HIGHESTBIT = 63;
    const int              size = X64SIZEOF(source);
    const char            *convert = bytype(source, "cvtss2si", "cvtsd2si");
    const X86OPERAND       value = X86REGISTER(XMM0), limit = X86REGISTER(X86XMM(1));
    // Has the source's own type, so that comparison and subtraction work without a further
    // conversion.
    SYMBOLREC *const       constant = SYMBFLOATLITERALVAR(0x1p63, DTYPEPLAIN(source->type));
    const std::string_view end = X64NEWLABEL();
    X64LOADREAL(source, XMM0);
    X64DROP(source);
    const X86OPERAND result = X86REGISTER(X64TAKEFOR(dest));
    X86OP(bytype(source, "movss", "movsd"), size, limit, X86MEMORY(SYMBEMITNAME(constant), 0, RIP));
    X86OP(convert, 8, result, value);
    X86OP(bytype(source, "ucomiss", "ucomisd"), size, limit, value);
    X86JUMP("ja", end);
    X86OP(bytype(source, "subss", "subsd"), size, value, limit);
    X86OP(convert, 8, result, value);
    X86OP("btc", 8, result, X86NUMBER(HIGHESTBIT));
    X86LABEL(end);
}

static void realtointeger(VREGREC *dest, VREGREC *source) {
    if( isboolean(dest) ) return realtoboolean(dest, source);
    if( !issigned(dest) && X64SIZEOF(dest) == 8 ) return realtounsigned(dest, source);
    // An unsigned 32-bit target is converted as 64 bits, because 3000000000 exceeds the signed
    // 32-bit range; its low half is the result. Shorter targets lie within 32 bits.
    const int        size = X64SIZEOF(dest) == 8 || (X64SIZEOF(dest) == 4 && !issigned(dest)) ? 8 : 4;
    const X86OPERAND value = X64FLOAT(source, XMM0);
    X64DROP(source);
    X86OP(bytype(source, "cvtss2si", "cvtsd2si"), size, X86REGISTER(X64TAKEFOR(dest)), value);
}

// ---- the slot

void X64EMITCONVERT(VREGREC *dest, VREGREC *source) {
    if( env.outputkept ) X64EXPLAIN("CONVERTING " + VREGPRETTY(dest) + " := " + VREGPRETTY(source), dest, source);
    if( needsnoinstruction(dest, source) ) return rename(dest, source);
    // These conversions use rax for their own work, so a source that stands there has to move
    // first. Otherwise it may stay.
    const bool takesrax = isboolean(source) || isboolean(dest) || !issigned(source) || X64ISFLOAT(source);
    X64BEGIN(takesrax ? nullptr : source);
    if( X64ISFLOAT(source) && X64ISFLOAT(dest) ) realtoreal(dest, source);
    else if( X64ISFLOAT(source) ) realtointeger(dest, source);
    else if( X64ISFLOAT(dest) ) integertoreal(dest, source);
    else integertointeger(dest, source);
}

// Constants and fixed addresses stay as they are. Anything else moves to a new register vreg that
// takes the place of the old one, whose copy in `source` is then read and dropped. Integers take
// the way of a conversion to their own type, which extends short ones to 32 bits and makes a
// boolean 0 or 1.
void X64EMITLOAD(VREGREC *vreg) {
    if( vreg->kind == VREG_IMM || vreg->kind == VREG_OFS ) return;
    VREGREC source = *vreg;
    *vreg = *IRNEWVREGREG(source.type, source.subtype);
    X64BEGIN();
    if( X64ISFLOAT(vreg) ) {
        X64LOADREAL(&source, X64TAKEFOR(vreg));
        X64DROP(&source);
    } else {
        integertointeger(vreg, &source);
    }
}
