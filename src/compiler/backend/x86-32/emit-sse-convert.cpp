// Loads, stores and conversions of SSE.
//
// A vector is 2 to 4 SINGLEs or 2 DOUBLEs in one register. Its variables may lie at any address, where
// instructions other than loads cannot read it, and memory may end right behind it.

#include "backend/x86-32/emit-float.h"

static X86OPERAND reg(const GASVREG *vreg) { return X86REGISTER(X86REG(vreg->reg)); }
// Handlers overwrite this register without asking whether it is free, so no value may stay in it
// from one node to the next.
static constexpr X86OPERAND scratchreg = { X86OPERAND::REG, XMMSCRATCH };

// Only bits are moved, so movsd also serves for two SINGLEs, which take 8 bytes.
static const char *moveof(int bytes) { return bytes == WORD ? "movss" : "movsd"; }

// ---- registers and memory

constexpr int LOWERHALF = XMMBYTES / 2;

// A width of 0 means a scalar; three SINGLEs make 12 bytes.
static int bytesof(const GASVREG *vreg) { return EMITSIZE(vreg) * (vreg->vector ? vreg->vector : 1); }

static void loadmemory(X86REG dest, const GASVREG *source) {
    const int bytes = bytesof(source);
    if( bytes == XMMBYTES ) {
        X86OP("movups", XMMBYTES, X86REGISTER(dest), operand(source));
    } else if( bytes <= LOWERHALF ) {
        X86OP(moveof(bytes), bytes, X86REGISTER(dest), operand(source));
    } else {
        // Three SINGLEs a, b, c are read without touching the 4 bytes behind them. movss gives c 0
        // 0 0, movlhps makes that c 0 c 0, and movlps puts a and b into the lower half: a b c 0.
        X86OP("movss", WORD, X86REGISTER(dest), operand(source, source->type, 0, LOWERHALF));
        X86OP("movlhps", 0, X86REGISTER(dest), X86REGISTER(dest));
        X86OP("movlps", LOWERHALF, X86REGISTER(dest), operand(source));
    }
}

// `lanes` has the vector's width: the memory may be described as a scalar.
static void storememory(const GASVREG *dest, X86REG source, int lanes) {
    const int bytes = EMITSIZE(dest) * (lanes ? lanes : 1);
    if( bytes == XMMBYTES ) {
        X86OP("movups", XMMBYTES, operand(dest), X86REGISTER(source));
    } else if( bytes <= LOWERHALF ) {
        X86OP(moveof(bytes), bytes, operand(dest), X86REGISTER(source));
    } else {
        // The lower half has to be stored first: the source may be the scratch register itself,
        // whose lower half movhlps then overwrites with the third lane.
        X86OP("movsd", LOWERHALF, operand(dest), X86REGISTER(source));
        X86OP("movhlps", 0, scratchreg, X86REGISTER(source));
        X86OP("movss", WORD, operand(dest, dest->type, 0, LOWERHALF), scratchreg);
    }
}

// Leaves the value in `dest` with the precision of `type`. A source in another register keeps its
// content.
void loadsse(X86REG dest, DTYPE type, const GASVREG *source) {
    const bool isreg = source->kind == VREG_REG;
    if( type == source->type ) {
        if( !isreg ) loadmemory(dest, source);
        else if( dest != source->reg ) X86OP("movaps", 0, X86REGISTER(dest), reg(source));
        return;
    }
    const bool isvector = source->vector != 0;
    // A packed conversion of two DOUBLEs faults on memory that is not aligned to 16 bytes. Vectors
    // are therefore loaded into `dest` and converted in place, while scalars can be converted
    // straight from memory.
    const bool isloaded = isvector && !isreg;
    if( isloaded ) loadmemory(dest, source);
    const char *const tosingle = isvector ? "cvtpd2ps" : "cvtsd2ss";
    const char *const todouble = isvector ? "cvtps2pd" : "cvtss2sd";
    X86OP(ISDOUBLE(source) ? tosingle : todouble, EMITSIZE(source), X86REGISTER(dest),
          isloaded ? X86REGISTER(dest) : operand(source));
}

void HLOADF2F_SSE(const EMITNODE &node) { loadsse(X86REG(node.a->reg), node.a->type, node.b); }

void HSTOREF2F_SSE(const EMITNODE &node) {
    // Anything else goes through the scratch register, so a source register is not changed by the
    // conversion.
    const bool isready = node.b->kind == VREG_REG && node.b->type == node.a->type;
    if( !isready ) loadsse(XMMSCRATCH, node.a->type, node.b);
    storememory(node.a, isready ? X86REG(node.b->reg) : XMMSCRATCH, node.b->vector);
}

// Copies the lowest lane to the others. For two SINGLEs unpcklps turns a b into a a; shufps with 0
// fills all four lanes, which does for three as well.
void HSWZREP_SSE(const EMITNODE &node) {
    const X86OPERAND lanes = reg(node.a);
    if( ISDOUBLE(node.a) ) X86OP("unpcklpd", 0, lanes, lanes);
    else if( node.a->vector == 2 ) X86OP("unpcklps", 0, lanes, lanes);
    else X86OP("shufps", 0, lanes, lanes, X86NUMBER(0));
}

void HPUSHF_SSE(const EMITNODE &node) {
    if( node.a->kind != VREG_REG ) return HPUSHF(node);
    // There is no push for SSE registers, so the room is made first and then filled.
    growstack(EMITSIZE(node.a));
    X86OP(moveof(EMITSIZE(node.a)), EMITSIZE(node.a), stacktop(), reg(node.a));
}

// ---- by way of the x87

// Through the temporary on top of the machine stack
static void passtotop(const GASVREG *source) {
    // The two units exchange values only through memory. The caller must have made room on the
    // stack, which is overwritten here.
    if( source->kind != VREG_REG ) return loadtop(source);
    X86OP(moveof(EMITSIZE(source)), EMITSIZE(source), stacktop(), reg(source));
    X86OP("fld", EMITSIZE(source), stacktop());
}

static void passfromtop(const GASVREG *dest) {
    X86OP("fstp", EMITSIZE(dest), stacktop());
    X86OP(moveof(EMITSIZE(dest)), EMITSIZE(dest), reg(dest), stacktop());
}

static void movetotop(const GASVREG *source) {
    if( source->kind != VREG_REG ) return loadtop(source);
    growstack(EMITSIZE(source));
    passtotop(source);
    dropstack(EMITSIZE(source));
}

// The room is given back only after the value has been read, as memory below esp may change at any
// time.
static void movefromtop(const GASVREG *dest) {
    growstack(EMITSIZE(dest));
    passfromtop(dest);
    dropstack(EMITSIZE(dest));
}

// Runs an x87 handler on operands of SSE. The right operand is loaded first, so it is in st(1)
// once the left one is in st(0), and the copied node says so. The handler must leave just its
// result on the x87 stack, because only one value is popped. PAIR is room enough for a DOUBLE, and
// it is used again for each transfer.
void evaluateonx87(const EMITNODE &node, EMITHANDLER handler) {
    EMITNODE onstack = node;
    GASVREG  right = {};
    growstack(PAIR);
    if( node.b ) {
        passtotop(node.b);
        right.kind = VREG_REG;
        right.reg = ST0 + 1;
        onstack.b = &right;
    }
    passtotop(node.a);
    handler(onstack);
    passfromtop(node.a);
    dropstack(PAIR);
}

// In 32-bit code SSE converts no 64-bit integers, but fild and fistp do.
void HLOADL2F_SSE(const EMITNODE &node) {
    loadlongint(node.b);
    movefromtop(node.a);
}

void HLOADB2F_SSE(const EMITNODE &node) {
    loadboolean(node, node.b);
    movefromtop(node.a);
}

void HLOADF2L_SSE(const EMITNODE &node) {
    movetotop(node.b);
    poptolongint(node.a);
}

// ---- 32 bits

// SSE converts signed integers, and no constants.
static bool isforsse(const GASVREG *integer) {
    // Unsigned types below 32 bits pass, since 65535 fits into a signed WORD after widening. An
    // unsigned WORD does not: 0xffffffff would be read as -1.
    return integer->kind != VREG_IMM && (EMITSIZE(integer) < WORD || DTYPETB[integer->type].issigned);
}

static void converttoreal(const EMITNODE &node, X86REG dest) {
    const char *conversion = ISDOUBLE(node.a) ? "cvtsi2sd" : "cvtsi2ss";
    if( EMITSIZE(node.b) == WORD ) return X86OP(conversion, WORD, X86REGISTER(dest), operand(node.b));
    const WIDENEDINT widened(node, node.b);
    X86OP(conversion, WORD, X86REGISTER(dest), X86REGISTER(widened.reg));
}

void HLOADI2F_SSE(const EMITNODE &node) {
    if( isforsse(node.b) ) return converttoreal(node, X86REG(node.a->reg));
    loadinteger(node, node.b);
    movefromtop(node.a);
}

void HSTOREI2F_SSE(const EMITNODE &node) {
    if( !isforsse(node.b) ) return HSTOREI2F(node);
    // The result is a single scalar, hence the 0 for the lanes below.
    converttoreal(node, XMMSCRATCH);
    storememory(node.a, XMMSCRATCH, 0);
}

void HLOADF2I_SSE(const EMITNODE &node) {
    if( !isforsse(node.a) ) {
        movetotop(node.b);
        return poptointeger(node, node.a);
    }
    // These round by the current rounding mode, to the nearest even by default: 2.5 becomes 2. The
    // forms with a second t would cut off the fraction.
    const char *conversion = ISDOUBLE(node.b) ? "cvtsd2si" : "cvtss2si";
    if( node.a->kind == VREG_REG ) return X86OP(conversion, WORD, reg(node.a), operand(node.b));
    // The conversion writes only to full registers, so memory gets its value by a mov of the right
    // size. For one byte the register must have a byte name.
    const BORROWEDREG converted(node, EMITSIZE(node.a) == 1);
    X86OP(conversion, WORD, converted, operand(node.b));
    X86OP("mov", EMITSIZE(node.a), operand(node.a), converted);
}

void HLOADF2B_SSE(const EMITNODE &node) {
    // Comparing with zero makes -0.0 false as well, which a test of the bits would not.
    X86OP("xorps", 0, scratchreg, scratchreg);
    X86OP(ISDOUBLE(node.b) ? "ucomisd" : "ucomiss", EMITSIZE(node.b), scratchreg, operand(node.b));
    setboolean(node.a);
}
