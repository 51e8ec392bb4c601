// Arithmetic, compares and functions of SSE.
//
// The left operand is in a register, which gets the result; the right one may be in memory. Functions that SSE
// has no instruction for are evaluated on the x87.

#include "backend/x86-32/emit-float.h"

#include "core/env.h"
#include "symbols/const.h"
#include "symbols/linker-name.h"

#include <iterator>
#include <utility>

static X86OPERAND reg(const GASVREG *vreg) { return X86REGISTER(X86REG(vreg->reg)); }
static constexpr X86OPERAND scratchreg = { X86OPERAND::REG, XMMSCRATCH };

// ---- arithmetic

namespace {
struct OPERATION {
    const char *single, *dbl, *singles, *doubles;
};
}

static void calculate(const EMITNODE &node, const OPERATION &operation) {
    const GASVREG *right = node.b;
    const bool isvector = right->vector != 0, isdouble = ISDOUBLE(node.a);
    const bool isready = right->type == node.a->type && (right->kind == VREG_REG || !isvector);
    if( !isready ) loadsse(XMMSCRATCH, node.a->type, right);
    const char *const ofsingles = isvector ? operation.singles : operation.single;
    const char *const ofdoubles = isvector ? operation.doubles : operation.dbl;
    X86OP(isdouble ? ofdoubles : ofsingles, EMITSIZE(right), reg(node.a), isready ? operand(right) : scratchreg);
}

void HADDF_SSE(const EMITNODE &node) { calculate(node, { "addss", "addsd", "addps", "addpd" }); }
void HSUBF_SSE(const EMITNODE &node) { calculate(node, { "subss", "subsd", "subps", "subpd" }); }
void HMULF_SSE(const EMITNODE &node) { calculate(node, { "mulss", "mulsd", "mulps", "mulpd" }); }
void HDIVF_SSE(const EMITNODE &node) { calculate(node, { "divss", "divsd", "divps", "divpd" }); }

// a = the sum of its lanes, two and three from left to right
void HHADDF_SSE(const EMITNODE &node) {
    const X86OPERAND sum = reg(node.a);
    const auto addupperhalf = [&](const char *mnemonic) {
        X86OP("movhlps", 0, scratchreg, sum);
        X86OP(mnemonic, 0, sum, scratchreg);
    };
    if( ISDOUBLE(node.a) ) return addupperhalf("addsd");
    if( node.a->vector == 4 ) addupperhalf("addps");
    X86OP("pshufd", 0, scratchreg, sum, X86NUMBER(1));
    X86OP("addss", 0, sum, scratchreg);
    if( node.a->vector == 3 ) addupperhalf("addss");
}

// ---- compares

// The tree has given both the same precision.
static void compare(const EMITNODE &node, RELATION relation) {
    const GASVREG *left = node.b, *right = node.c;
    if( ISSWAPPED(relation) ) std::swap(left, right);
    const bool isready = left->kind == VREG_REG;
    if( !isready ) loadsse(XMMSCRATCH, left->type, left);
    X86OP(ISDOUBLE(right) ? "ucomisd" : "ucomiss", EMITSIZE(right), isready ? reg(left) : scratchreg, operand(right));
    finishcompare(node, relation);
}

void HCEQF_SSE(const EMITNODE &node) { compare(node, REL_EQUAL); }
void HCNEF_SSE(const EMITNODE &node) { compare(node, REL_NOTEQUAL); }
void HCGTF_SSE(const EMITNODE &node) { compare(node, REL_GREATER); }
void HCLTF_SSE(const EMITNODE &node) { compare(node, REL_LESS); }
void HCGEF_SSE(const EMITNODE &node) { compare(node, REL_GREATEREQUAL); }
void HCLEF_SSE(const EMITNODE &node) { compare(node, REL_LESSEQUAL); }

// ---- signs

// Literals of numbers lie where 16 bytes can be read; only the lowest lane counts.
static X86OPERAND literal(uint64_t bits, DTYPE type) {
    return X86MEMORY(SYMBEMITNAME(SYMBHEXLITERALVAR(bits, type)), 0);
}

namespace {
// The same bit pattern for SINGLE and for DOUBLE
struct PATTERN {
    uint32_t single;
    uint64_t dbl;
};
}
constexpr PATTERN SIGNBIT    = { 0x80000000, 0x8000000000000000 };
constexpr PATTERN ALLBUTSIGN = { 0x7fffffff, 0x7fffffffffffffff };
constexpr PATTERN MINUSONE   = { 0xbf800000, 0xbff0000000000000 };

static X86OPERAND literal(const GASVREG *vreg, const PATTERN &pattern) {
    return ISDOUBLE(vreg) ? literal(pattern.dbl, DT_ULONGINT) : literal(pattern.single, DT_UINTEGER);
}

void HNEGF_SSE(const EMITNODE &node) { X86OP("xorps", XMMBYTES, reg(node.a), literal(node.a, SIGNBIT)); }
void HABSF_SSE(const EMITNODE &node) { X86OP("andps", XMMBYTES, reg(node.a), literal(node.a, ALLBUTSIGN)); }

// The bits of -1 where the value is not 0, with the value's sign
void HSGNF_SSE(const EMITNODE &node) {
    X86OP("xorps", 0, scratchreg, scratchreg);
    X86OP(ISDOUBLE(node.a) ? "cmpneqsd" : "cmpneqss", 0, scratchreg, reg(node.a));
    X86OP("orps", XMMBYTES, reg(node.a), literal(node.a, ALLBUTSIGN));
    X86OP("andps", XMMBYTES, scratchreg, literal(node.a, MINUSONE));
    X86OP("andps", 0, reg(node.a), scratchreg);
}

// ---- functions

void HSQRT_SSE(const EMITNODE &node) { X86OP(ISDOUBLE(node.a) ? "sqrtsd" : "sqrtss", 0, reg(node.a), reg(node.a)); }

// Approximations, which only the fast mode asks for, and only for SINGLEs
void HRSQRT_SSE(const EMITNODE &node) { X86OP("rsqrtss", 0, reg(node.a), reg(node.a)); }
void HRCP_SSE(const EMITNODE &node) { X86OP("rcpss", 0, reg(node.a), reg(node.a)); }

void HFLOOR_SSE(const EMITNODE &node) { evaluateonx87(node, HFLOOR); }
void HFIX_SSE(const EMITNODE &node) { evaluateonx87(node, HFIX); }
void HFRAC_SSE(const EMITNODE &node) { evaluateonx87(node, HFRAC); }
void HATN2F_SSE(const EMITNODE &node) { evaluateonx87(node, HATN2F); }
void HASIN_SSE(const EMITNODE &node) { evaluateonx87(node, HASIN); }
void HACOS_SSE(const EMITNODE &node) { evaluateonx87(node, HACOS); }
void HTAN_SSE(const EMITNODE &node) { evaluateonx87(node, HTAN); }
void HATAN_SSE(const EMITNODE &node) { evaluateonx87(node, HATAN); }
void HLOG_SSE(const EMITNODE &node) { evaluateonx87(node, HLOG); }
void HEXP_SSE(const EMITNODE &node) { evaluateonx87(node, HEXP); }

// ---- the fast sine and cosine of SINGLEs

constexpr uint32_t HALFPI = 0x3fc90fdb, INVERSEHALFPI = 0x3f22f983, ONE = 0x3f800000;
constexpr uint32_t SINEFACTORS[] = { 0xbb996966, 0x3da335e3, 0xbf255de7, 0x3fc90fdb };  // of t^7, t^5, t^3 and t

static X86OPERAND single(uint32_t bits) { return literal(bits, DT_UINTEGER); }

// x = its sine or cosine. Whole quarters of a turn decide the sign and the direction, the rest goes through a
// polynomial.
static void writefastsine(const X86OPERAND &x, const X86OPERAND &quarters, bool iscosine) {
    X86OP("andps", XMMBYTES, x, single(ALLBUTSIGN.single));
    if( iscosine ) X86OP("addss", WORD, x, single(HALFPI));
    X86OP("mulss", WORD, x, single(INVERSEHALFPI));
    X86OP("cvttps2dq", 0, quarters, x);
    X86OP("cvtdq2ps", 0, scratchreg, quarters);
    X86OP("subss", 0, x, scratchreg);
    X86OP("minss", WORD, x, single(ONE));

    // x = odd ? 1 - x : x
    X86OP("movaps", 0, scratchreg, quarters);
    X86OP("andps", XMMBYTES, scratchreg, single(1));
    X86OP("cvtdq2ps", 0, scratchreg, scratchreg);
    X86OP("subss", 0, x, scratchreg);
    X86OP("andps", XMMBYTES, x, single(ALLBUTSIGN.single));

    // The second half of the turn is negative: bit 1 becomes the sign.
    X86OP("pslld", 0, quarters, X86NUMBER(30));
    X86OP("andps", XMMBYTES, quarters, single(SIGNBIT.single));
    X86OP("orps", 0, x, quarters);

    const X86OPERAND &square = quarters;
    X86OP("movaps", 0, square, x);
    X86OP("mulss", 0, square, square);
    X86OP("movss", WORD, scratchreg, single(SINEFACTORS[0]));
    for( const uint32_t *factor = SINEFACTORS + 1; factor != std::end(SINEFACTORS); factor++ ) {
        X86OP("mulss", 0, scratchreg, square);
        X86OP("addss", WORD, scratchreg, single(*factor));
    }
    X86OP("mulss", 0, x, scratchreg);
}

// One that the operand is not in; free, unless all are in use
static X86REG otherregister(const EMITNODE &node) {
    int n = node.a->reg == XMM0 ? 1 : 0;
    for( int i = 0; i < XMMSCRATCH - XMM0; i++ )
        if( node.freefloats >> i & 1 ) n = i;
    return X86REG(XMM0 + n);
}

// On the stack: the operand, for its sign, and the register's content
static void fastsine(const EMITNODE &node, bool iscosine) {
    const X86REG     other = otherregister(node);
    const X86OPERAND x = reg(node.a), quarters = X86REGISTER(other);
    const bool       issaved = !(node.freefloats >> (other - XMM0) & 1);
    growstack(WORD + XMMBYTES);
    if( issaved ) X86OP("movups", XMMBYTES, stacktop(WORD), quarters);
    if( !iscosine ) X86OP("movss", WORD, stacktop(), x);
    writefastsine(x, quarters, iscosine);
    if( !iscosine ) {
        X86OP("movss", WORD, scratchreg, stacktop());
        X86OP("andps", XMMBYTES, scratchreg, single(SIGNBIT.single));
        X86OP("xorps", 0, x, scratchreg);
    }
    if( issaved ) X86OP("movups", XMMBYTES, quarters, stacktop(WORD));
    dropstack(WORD + XMMBYTES);
}

static bool isfastmode(const GASVREG *operand) {
    return COREOPTIONGET(OPT_FP_MODE) == FPMODE_FAST && !ISDOUBLE(operand);
}

void HSIN_SSE(const EMITNODE &node) {
    if( isfastmode(node.a) ) fastsine(node, false);
    else evaluateonx87(node, HSIN);
}

void HCOS_SSE(const EMITNODE &node) {
    if( isfastmode(node.a) ) fastsine(node, true);
    else evaluateonx87(node, HCOS);
}
