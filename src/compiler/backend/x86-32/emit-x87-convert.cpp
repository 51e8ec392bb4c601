// Loads, stores and conversions of the x87.
//
// A real in a register is on the x87 stack; handlers that take one find it in st(0) and pop it.

#include "backend/x86-32/emit-float.h"

#include "core/env.h"
#include "symbols/linker-name.h"

// Bit patterns of SINGLEs, so that one push puts the number where the x87 can read it. The
// exponent field of the first is 190, and 190 - 127 = 63.
constexpr uint32_t SINGLE_2POW63 = 0x5f000000, SINGLE_2POW64 = 0x5f800000;

// Both change the flags, so neither may come between a compare and the instruction that reads its
// result.
void growstack(int bytes) { X86OP("sub", WORD, X86REGISTER(RSP), X86NUMBER(bytes)); }
void dropstack(int bytes) { X86OP("add", WORD, X86REGISTER(RSP), X86NUMBER(bytes)); }

static void push(const X86OPERAND &value) { X86OP("push", WORD, value); }
static void pop(const X86OPERAND &dest) { X86OP("pop", WORD, dest); }

// Constants and addresses of symbols are operands too, but the x87 cannot load them directly.
static bool isinmemory(const GASVREG *vreg) {
    return vreg->kind == VREG_VAR || vreg->kind == VREG_IDX || vreg->kind == VREG_PTR;
}

// ---- onto the x87 stack

void loadtop(const GASVREG *source) {
    // A value in a register is taken to be in st(0) already, so nothing is emitted for it.
    if( source->kind != VREG_REG ) X86OP("fld", EMITSIZE(source), operand(source));
}

// A source in a register is widened right there; any other gets a borrowed register, which stays
// taken as long as this object lives.
WIDENEDINT::WIDENEDINT(const EMITNODE &node, const GASVREG *source) {
    if( source->kind != VREG_REG ) borrowed.emplace(node, false);
    reg = borrowed ? borrowed->reg : X86REG(source->reg);
    X86WIDEN(DTYPETB[source->type].issigned, reg, WORD, operand(source), EMITSIZE(source));
}

// Pushes the value, changes it, and loads it from there.
static void loadwidened(const EMITNODE &node, const GASVREG *source, bool isnegated) {
    const WIDENEDINT widened(node, source);
    push(X86REGISTER(widened.reg));
    // The copy on the stack is negated and not the register, which may be the source's own.
    if( isnegated ) X86OP("neg", WORD, stacktop());
    X86OP("fild", WORD, stacktop());
    dropstack(WORD);
}

// fild reads signed integers of 16, 32 and 64 bits.
void loadinteger(const EMITNODE &node, const GASVREG *source) {
    // Signed 16 and 32 bits in memory are read in place. Smaller or unsigned ones need a detour
    // over the stack, in a size that holds them as signed numbers.
    const DTYPEROW &row = DTYPETB[source->type];
    if( isinmemory(source) && row.issigned && row.size > 1 ) return X86OP("fild", row.size, operand(source));
    if( row.size < WORD && source->kind != VREG_IMM ) return loadwidened(node, source, false);

    const int bytes = row.size < WORD || row.issigned ? WORD : PAIR;
    // An unsigned WORD becomes the lower half of a 64-bit integer, so 0xffffffff is loaded as
    // 4294967295 and not as -1. The zero goes first because the stack grows downwards and the
    // upper half lies higher.
    if( bytes == PAIR ) push(X86NUMBER(0));
    push(operand(source));
    X86OP("fild", bytes, stacktop());
    dropstack(bytes);
}

// True is -1 as a number but 1 as a stored byte, so the widened value is negated.
void loadboolean(const EMITNODE &node, const GASVREG *source) {
    if( source->kind != VREG_IMM ) {
        loadwidened(node, source, true);
    } else if( source->value.i ) {
        X86OP("fld1", 0);
        X86OP("fchs", 0);
    } else {
        X86OP("fldz", 0);
    }
}

static void add2pow64() {
    push(X86NUMBER(SINGLE_2POW64));
    X86OP("fadd", WORD, stacktop());
    dropstack(WORD);
}

// fild has read the upper half of the unsigned integers as negative ones.
static void makeunsigned(const GASVREG *source) {
    if( source->kind == VREG_IMM ) {
        // The sign of a constant's upper half is known now, which saves the compare and the jump.
        if( int32_t(source->high()->value.i) < 0 ) add2pow64();
        return;
    }
    const std::string done = SYMBMAKELABELNAME();
    // With the top bit set fild gave the value less 2^64: all bits set were read as -1, and -1 +
    // 2^64 is 2^64 - 1. The source is read a second time here, so it must still be unchanged.
    X86OP("cmp", WORD, operand(source, DT_INTEGER, 1), X86NUMBER(0));
    X86JUMP("jns", done);
    add2pow64();
    X86LABEL(done);
}

void loadlongint(const GASVREG *source) {
    if( isinmemory(source) ) {
        X86OP("fild", PAIR, operand(source));
    } else {
        // Upper half first, so that the lower one ends up at the lower address, where fild expects
        // it.
        push(operand(source, DT_INTEGER, 1));
        push(operand(source, DT_INTEGER));
        X86OP("fild", PAIR, stacktop());
        dropstack(PAIR);
    }
    if( !DTYPETB[source->type].issigned ) makeunsigned(source);
}

// ---- from the x87 stack

static void poptobyte(const EMITNODE &node, const GASVREG *dest) {
    // Borrowed before the stack grows: a register saved by this lies below the temporary and is
    // popped after it. The detour is needed because neither fistp nor pop can write a single byte.
    const BORROWEDREG value(node, true);
    growstack(WORD);
    X86OP("fistp", WORD, stacktop());
    pop(value);
    X86OP("mov", 1, operand(dest), value);
}

// Small and unsigned integers take the lowest bits of the next larger signed one.
void poptointeger(const EMITNODE &node, const GASVREG *dest) {
    const DTYPEROW &row = DTYPETB[dest->type];
    const bool      isreg = dest->kind == VREG_REG;
    if( !isreg && row.issigned && row.size == WORD ) return X86OP("fistp", WORD, operand(dest));
    if( !isreg && row.size == 1 ) return poptobyte(node, dest);

    // An unsigned WORD may exceed the signed range, so 3000000000 is stored as 64 bits, of which
    // the lower 32 are popped and the upper 32 dropped.
    const int bytes = row.size == WORD && !row.issigned ? PAIR : WORD;
    // A register is popped whole. A 16-bit variable takes 2 of the 4 bytes, so that its neighbours
    // in memory stay as they are, and the other 2 are dropped below.
    const int popped = isreg ? WORD : row.size;
    growstack(bytes);
    X86OP("fistp", bytes, stacktop());
    X86OP("pop", popped, operand(dest));
    if( popped < bytes ) dropstack(bytes - popped);
}

static void poptohalves(const GASVREG *dest) {
    growstack(PAIR);
    X86OP("fistp", PAIR, stacktop());
    // The lower half is on top of the stack, so it has to be popped first.
    pop(operand(dest, DT_INTEGER));
    pop(operand(dest, DT_INTEGER, 1));
}

// From 2^63 on it is converted without that bit, which is put back afterwards.
static void poptoulongint(const GASVREG *dest) {
    // fistp knows only signed integers and cannot store 2^63 or more. The pushed 2^63 stays on the
    // machine stack beyond the compare, because the branch for large values subtracts it from
    // there; each branch drops it for itself.
    const std::string large = SYMBMAKELABELNAME(), done = SYMBMAKELABELNAME();
    push(X86NUMBER(SINGLE_2POW63));
    X86OP("fld", WORD, stacktop());
    comparetop();
    // 2^63 was loaded last, so the jump is taken when 2^63 is below or equal to the value.
    X86JUMP("jbe", large);
    dropstack(WORD);
    poptohalves(dest);
    X86JUMP("jmp", done);
    X86LABEL(large);
    X86OP("fsub", WORD, stacktop());
    dropstack(WORD);
    poptohalves(dest);
    // 2^63 + 4096 was stored as 4096; setting the top bit of the upper half adds the 2^63 again.
    X86OP("xor", WORD, operand(dest, DT_INTEGER, 1), X86NUMBER(0x80000000));
    X86LABEL(done);
}

void poptolongint(const GASVREG *dest) {
    if( !DTYPETB[dest->type].issigned ) poptoulongint(dest);
    else if( isinmemory(dest) ) X86OP("fistp", PAIR, operand(dest));
    else poptohalves(dest);
}

// Expects the flags of a compare with zero. A NaN compares as unordered, which sets the zero flag
// as equality does, so setne alone would make it false. The parity flag tells the two apart, and
// the byte is then set to 1. The fast mode goes without this step.
void setboolean(const GASVREG *dest) {
    X86OP("setne", 1, operand(dest));
    if( COREOPTIONGET(OPT_FP_MODE) == FPMODE_FAST ) return;
    const std::string done = SYMBMAKELABELNAME();
    X86JUMP("jnp", done);
    X86OP("mov", 1, operand(dest), X86NUMBER(1));
    X86LABEL(done);
}

// ---- handlers: a from b

static void poptoreal(const GASVREG *dest) { X86OP("fstp", EMITSIZE(dest), operand(dest)); }

void HLOADF2F(const EMITNODE &node) {
    // Loads a copy of the register, so the original stays on the x87 stack.
    if( node.b->kind == VREG_REG ) return X86OP("fld", 0, operand(node.b));
    loadtop(node.b);
}

void HLOADI2F(const EMITNODE &node) { loadinteger(node, node.b); }
void HLOADL2F(const EMITNODE &node) { loadlongint(node.b); }
void HLOADB2F(const EMITNODE &node) { loadboolean(node, node.b); }

void HLOADF2I(const EMITNODE &node) {
    loadtop(node.b);
    poptointeger(node, node.a);
}

void HLOADF2L(const EMITNODE &node) {
    loadtop(node.b);
    poptolongint(node.a);
}

void HLOADF2B(const EMITNODE &node) {
    loadtop(node.b);
    X86OP("fldz", 0);
    comparetop();
    // Removes the value itself. fstp does not touch the processor's flags, so setboolean() can
    // still read the compare.
    X86OP("fstp", 0, X86REGISTER(ST0));
    setboolean(node.a);
}

void HSTOREF2F(const EMITNODE &node) {
    loadtop(node.b);
    poptoreal(node.a);
}

void HSTOREI2F(const EMITNODE &node) {
    loadinteger(node, node.b);
    poptoreal(node.a);
}

void HSTOREL2F(const EMITNODE &node) {
    loadlongint(node.b);
    poptoreal(node.a);
}

void HSTOREB2F(const EMITNODE &node) {
    loadboolean(node, node.b);
    poptoreal(node.a);
}

// A register of the x87 may hold more digits than a SINGLE has; only storing it as one and loading
// it back rounds it.
void HCONVD2S(const EMITNODE &) {
    growstack(WORD);
    X86OP("fstp", WORD, stacktop());
    X86OP("fld", WORD, stacktop());
    dropstack(WORD);
}

void HPUSHF(const EMITNODE &node) {
    const int bytes = EMITSIZE(node.a);
    if( node.a->kind == VREG_REG ) {
        growstack(bytes);
        // fstp also pops the value, so the x87 stack is one shorter afterwards.
        X86OP("fstp", bytes, stacktop());
        return;
    }
    // From the highest word down: a DOUBLE is pushed from offset 4 and then from 0, and so lies on
    // the stack in the order it has in memory.
    for( int offset = bytes - WORD; offset >= 0; offset -= WORD ) push(operand(node.a, DT_INTEGER, 0, offset));
}

void HXCHGTOS(const EMITNODE &node) { X86OP("fxch", 0, operand(node.a)); }
// Storing st(0) into itself with a pop just discards it.
void HDROPTOS(const EMITNODE &) { X86OP("fstp", 0, X86REGISTER(ST0)); }
void HPUSHTOS(const EMITNODE &node) { loadtop(node.a); }
void HPOPTOS(const EMITNODE &node) { poptoreal(node.a); }
