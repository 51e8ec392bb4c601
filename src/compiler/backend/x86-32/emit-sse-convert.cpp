// Loads, stores and conversions of SSE.
//
// A vector is 2 to 4 SINGLEs or 2 DOUBLEs in one register. Its variables may lie at any address, where
// instructions other than loads cannot read it, and memory may end right behind it.

#include "backend/x86-32/emit-float.h"

static X86OPERAND reg(const GASVREG *vreg) { return X86REGISTER(X86REG(vreg->reg)); }
static constexpr X86OPERAND scratchreg = { X86OPERAND::REG, XMMSCRATCH };

static int         sizeofreal(const GASVREG *vreg) { return DTYPETB[vreg->type].size; }
static const char *moveof(int size) { return size == 4 ? "movss" : "movsd"; }

// ---- registers and memory

constexpr int VECTORBYTES = 16, LONGLANES = 8;  // what movups and movsd move

static int bytesof(const GASVREG *vreg) { return sizeofreal(vreg) * (vreg->vector ? vreg->vector : 1); }

static void loadmemory(X86REG dest, const GASVREG *source) {
    const int bytes = bytesof(source);
    if( bytes == VECTORBYTES ) {
        X86OP("movups", VECTORBYTES, X86REGISTER(dest), operand(source));
    } else if( bytes <= LONGLANES ) {
        X86OP(moveof(bytes), bytes, X86REGISTER(dest), operand(source));
    } else {
        X86OP("movss", 4, X86REGISTER(dest), operand(source, source->type, 0, LONGLANES));
        X86OP("movlhps", 0, X86REGISTER(dest), X86REGISTER(dest));
        X86OP("movlps", LONGLANES, X86REGISTER(dest), operand(source));
    }
}

// `lanes` has the vector's width: the memory may be described as a scalar.
static void storememory(const GASVREG *dest, X86REG source, int lanes) {
    const int bytes = sizeofreal(dest) * (lanes ? lanes : 1);
    if( bytes == VECTORBYTES ) {
        X86OP("movups", VECTORBYTES, operand(dest), X86REGISTER(source));
    } else if( bytes <= LONGLANES ) {
        X86OP(moveof(bytes), bytes, operand(dest), X86REGISTER(source));
    } else {
        X86OP("movsd", LONGLANES, operand(dest), X86REGISTER(source));
        X86OP("movhlps", 0, scratchreg, X86REGISTER(source));
        X86OP("movss", 4, operand(dest, dest->type, 0, LONGLANES), scratchreg);
    }
}

void loadsse(X86REG dest, DTYPE type, const GASVREG *source) {
    const bool isreg = source->kind == VREG_REG;
    if( type == source->type ) {
        if( !isreg ) loadmemory(dest, source);
        else if( dest != source->reg ) X86OP("movaps", 0, X86REGISTER(dest), reg(source));
        return;
    }
    const bool isvector = source->vector != 0;
    const bool isloaded = isvector && !isreg;
    if( isloaded ) loadmemory(dest, source);
    const char *conversion = isvector ? (ISDOUBLE(source) ? "cvtpd2ps" : "cvtps2pd") : (ISDOUBLE(source) ? "cvtsd2ss" : "cvtss2sd");
    X86OP(conversion, sizeofreal(source), X86REGISTER(dest), isloaded ? X86REGISTER(dest) : operand(source));
}

void HLOADF2F_SSE(const EMITNODE &node) { loadsse(X86REG(node.a->reg), node.a->type, node.b); }
void HMOVF_SSE(const EMITNODE &node) { loadsse(X86REG(node.a->reg), node.a->type, node.b); }

void HSTOREF2F_SSE(const EMITNODE &node) {
    const bool isready = node.b->kind == VREG_REG && node.b->type == node.a->type;
    if( !isready ) loadsse(XMMSCRATCH, node.a->type, node.b);
    storememory(node.a, isready ? X86REG(node.b->reg) : XMMSCRATCH, node.b->vector);
}

void HSWZREP_SSE(const EMITNODE &node) {
    const X86OPERAND lanes = reg(node.a);
    if( ISDOUBLE(node.a) ) X86OP("unpcklpd", 0, lanes, lanes);
    else if( node.a->vector == 2 ) X86OP("unpcklps", 0, lanes, lanes);
    else X86OP("shufps", 0, lanes, lanes, X86NUMBER(0));
}

void HPUSHF_SSE(const EMITNODE &node) {
    if( node.a->kind != VREG_REG ) return HPUSHF(node);
    growstack(sizeofreal(node.a));
    X86OP(moveof(sizeofreal(node.a)), sizeofreal(node.a), stacktop(), reg(node.a));
}

// ---- by way of the x87

// Through the temporary on top of the machine stack
static void passtotop(const GASVREG *source) {
    if( source->kind != VREG_REG ) return loadtop(source);
    X86OP(moveof(sizeofreal(source)), sizeofreal(source), stacktop(), reg(source));
    X86OP("fld", sizeofreal(source), stacktop());
}

static void passfromtop(const GASVREG *dest) {
    X86OP("fstp", sizeofreal(dest), stacktop());
    X86OP(moveof(sizeofreal(dest)), sizeofreal(dest), reg(dest), stacktop());
}

static void movetotop(const GASVREG *source) {
    if( source->kind != VREG_REG ) return loadtop(source);
    growstack(sizeofreal(source));
    passtotop(source);
    dropstack(sizeofreal(source));
}

static void movefromtop(const GASVREG *dest) {
    growstack(sizeofreal(dest));
    passfromtop(dest);
    dropstack(sizeofreal(dest));
}

void evaluateonx87(const EMITNODE &node, EMITHANDLER handler) {
    EMITNODE onstack = node;
    GASVREG  right = {};
    growstack(sizeof(double));
    if( node.b ) {
        passtotop(node.b);
        right.kind = VREG_REG;
        onstack.b = &right;
    }
    passtotop(node.a);
    handler(onstack);
    passfromtop(node.a);
    dropstack(sizeof(double));
}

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

static bool isunsigned(const GASVREG *vreg) { return DTYPETB[vreg->type].size == 4 && !DTYPETB[vreg->type].issigned; }

// SSE converts signed integers.
static void converttoreal(const EMITNODE &node, X86REG dest) {
    const GASVREG *source = node.b;
    const WIDENED  widened = DTYPETB[source->type].size < 4 ? widen(node, source) : WIDENED { NOREG, false };
    X86OP(ISDOUBLE(node.a) ? "cvtsi2sd" : "cvtsi2ss", 4, X86REGISTER(dest), widened.reg == NOREG ? operand(source) : X86REGISTER(widened.reg));
    giveback(widened);
}

void HLOADI2F_SSE(const EMITNODE &node) {
    if( !isunsigned(node.b) && node.b->kind != VREG_IMM ) return converttoreal(node, X86REG(node.a->reg));
    loadinteger(node, node.b);
    movefromtop(node.a);
}

void HSTOREI2F_SSE(const EMITNODE &node) {
    if( isunsigned(node.b) || node.b->kind == VREG_IMM ) return HSTOREI2F(node);
    converttoreal(node, XMMSCRATCH);
    storememory(node.a, XMMSCRATCH, 0);
}

void HLOADF2I_SSE(const EMITNODE &node) {
    const int size = DTYPETB[node.a->type].size;
    if( isunsigned(node.a) ) {
        movetotop(node.b);
        return poptointeger(node, node.a);
    }
    const char *conversion = ISDOUBLE(node.b) ? "cvtsd2si" : "cvtss2si";
    if( node.a->kind == VREG_REG ) return X86OP(conversion, 4, reg(node.a), operand(node.b));

    const X86REG converted = scratch(node, size == 1);
    const bool   isborrowed = !isfree(node, converted);
    if( isborrowed ) X86OP("push", 4, X86REGISTER(converted));
    X86OP(conversion, 4, X86REGISTER(converted), operand(node.b));
    X86OP("mov", size, operand(node.a), X86REGISTER(converted));
    giveback({ converted, isborrowed });
}

void HLOADF2B_SSE(const EMITNODE &node) {
    X86OP("xorps", 0, scratchreg, scratchreg);
    X86OP(ISDOUBLE(node.b) ? "ucomisd" : "ucomiss", sizeofreal(node.b), scratchreg, operand(node.b));
    setboolean(node.a);
}
