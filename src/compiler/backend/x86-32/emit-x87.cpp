// Arithmetic, compares and functions of the x87.
//
// Of two operands one is in st(0), and the other one in st(1), or the right one in memory. The result is in st(0).
// The allocator hands out six places of the stack, so that two are left for what a function needs.

#include "backend/x86-32/emit-float.h"

#include "core/env.h"
#include "symbols/linker-name.h"

static void op(const char *mnemonic) { X86OP(mnemonic, 0); }

// ---- arithmetic

namespace {
struct OPERATION {
    const char *popping, *reversed;      // the right operand is st(1), or st(0),
    const char *withreal, *withinteger;  // or in memory
};
}

static bool isontop(const GASVREG *vreg) { return vreg->kind == VREG_REG && vreg->reg == ST0; }

static void calculate(const EMITNODE &node, const OPERATION &operation) {
    const GASVREG *right = node.b;
    if( right->kind == VREG_REG ) return op(isontop(right) ? operation.reversed : operation.popping);
    X86OP(GASISFLOAT(right->type) ? operation.withreal : operation.withinteger, EMITSIZE(right), operand(right));
}

void HADDF(const EMITNODE &node) { calculate(node, { "faddp", "faddp", "fadd", "fiadd" }); }
void HSUBF(const EMITNODE &node) { calculate(node, { "fsubrp", "fsubp", "fsub", "fisub" }); }
void HMULF(const EMITNODE &node) { calculate(node, { "fmulp", "fmulp", "fmul", "fimul" }); }
void HDIVF(const EMITNODE &node) { calculate(node, { "fdivrp", "fdivp", "fdiv", "fidiv" }); }

void HATN2F(const EMITNODE &node) {
    if( node.b->kind == VREG_REG ) {
        if( !isontop(node.b) ) op("fxch");
    } else if( GASISFLOAT(node.b->type) ) {
        loadtop(node.b);
    } else {
        loadinteger(node, node.b);
    }
    op("fpatan");
}

// ---- compares

// The x87's flags become those that jumps ask for.
static void takeflags() {
    X86OP("push", WORD, X86REGISTER(RAX));
    X86OP("fnstsw", 2, X86REGISTER(RAX));
    op("sahf");
    X86OP("pop", WORD, X86REGISTER(RAX));
}

void comparetop() {
    const int64_t cpu = COREOPTIONGET(OPT_CPU_TYPE);
    if( cpu >= CPU_686 && cpu != CPU_PENTIUM_MMX ) return op("fcomip");
    op("fcomp");
    takeflags();
}

namespace {
// "Equal" holds by its flag for what is not a number, too, and "not equal" fails: the parity flag tells.
enum WITHNAN { AS_IT_IS, NEVER, ALWAYS };
struct CONDITION {
    const char *jump, *set;
    WITHNAN     withnan = AS_IT_IS;
};
}

static const CONDITION &conditionof(RELATION relation, bool isnegated) {
    static constexpr CONDITION equal = { "je", "sete", NEVER }, notequal = { "jne", "setne", ALWAYS };
    static constexpr CONDITION conditions[][2] = {
        { equal, notequal }, { notequal, equal },
        { { "ja", "seta" }, { "jbe", "setbe" } },  // greater
        { { "ja", "seta" }, { "jbe", "setbe" } },  // less: the operands are swapped
        { { "jae", "setae" }, { "jb", "setb" } },
        { { "jae", "setae" }, { "jb", "setb" } },
    };
    return conditions[relation][isnegated];
}

static void jumpwhen(const CONDITION &condition, std::string_view target) {
    const std::string skip = condition.withnan == NEVER ? SYMBMAKELABELNAME() : "";
    if( condition.withnan == NEVER ) X86JUMP("jp", skip);
    if( condition.withnan == ALWAYS ) X86JUMP("jp", target);
    X86JUMP(condition.jump, target);
    if( condition.withnan == NEVER ) X86LABEL(skip);
}

// mov eax, 0 : jp L1 : jne L1 : mov eax, -1 : L1:
static void choosevalue(const X86OPERAND &result, int64_t truth, RELATION relation, bool isnegated) {
    const bool isopposite = conditionof(relation, isnegated).withnan == NEVER;
    const std::string done = SYMBMAKELABELNAME();
    X86OP("mov", WORD, result, X86NUMBER(isopposite ? 0 : truth));
    jumpwhen(conditionof(relation, isnegated != isopposite), done);
    X86OP("mov", WORD, result, X86NUMBER(isopposite ? truth : 0));
    X86LABEL(done);
}

void finishcompare(const EMITNODE &node, RELATION relation) {
    const bool isnegated = node.flags != 0;
    const CONDITION &condition = conditionof(relation, isnegated);
    if( !node.a ) return jumpwhen(condition, SYMBEMITNAME(node.sym));

    const bool isboolean = node.a->type == DT_BOOLEAN;
    const bool isset = condition.withnan == AS_IT_IS || COREOPTIONGET(OPT_FP_MODE) == FPMODE_FAST;
    const X86OPERAND result = X86REGISTER(X86REG(node.a->reg));
    if( !isset || COREOPTIONGET(OPT_CPU_TYPE) == CPU_386 || !GASHASBYTENAME(result.reg) )
        return choosevalue(result, isboolean ? 1 : -1, relation, isnegated);
    X86OP(condition.set, 1, result);
    if( isboolean ) return;
    X86WIDEN(false, result.reg, WORD, result, 1);
    X86OP("neg", WORD, result);
}

static void compare(const EMITNODE &node, RELATION relation) {
    const bool isrightontop = node.c->kind != VREG_REG || isontop(node.c);
    loadtop(node.c);
    if( ISORDERING(relation) && isrightontop != ISSWAPPED(relation) ) op("fxch");
    comparetop();
    X86OP("fstp", 0, X86REGISTER(ST0));
    finishcompare(node, relation);
}

void HCEQF(const EMITNODE &node) { compare(node, REL_EQUAL); }
void HCNEF(const EMITNODE &node) { compare(node, REL_NOTEQUAL); }
void HCGTF(const EMITNODE &node) { compare(node, REL_GREATER); }
void HCLTF(const EMITNODE &node) { compare(node, REL_LESS); }
void HCGEF(const EMITNODE &node) { compare(node, REL_GREATEREQUAL); }
void HCLEF(const EMITNODE &node) { compare(node, REL_LESSEQUAL); }

// ---- signs and rounding

void HNEGF(const EMITNODE &) { op("fchs"); }
void HABSF(const EMITNODE &) { op("fabs"); }

void HSGNF(const EMITNODE &) {
    const std::string done = SYMBMAKELABELNAME();
    op("fldz");
    op("fxch");
    comparetop();
    X86JUMP("je", done);  // the zero is the result
    X86OP("fstp", 0, X86REGISTER(ST0));
    op("fld1");
    X86JUMP("ja", done);
    op("fchs");
    X86LABEL(done);
}

namespace {
// Rounding control in the x87's control word
enum ROUNDING { ROUND_DOWN = 0x400, ROUND_TOZERO = 0xc00, ROUNDINGMASK = 0xc00 };
}

// The new control word stands above the one to come back to.
static void roundtop(ROUNDING rounding) {
    growstack(WORD);
    X86OP("fnstcw", 2, stacktop());
    X86OP("push", WORD, stacktop());
    if( rounding != ROUNDINGMASK ) X86OP("and", WORD, stacktop(), X86NUMBER(~ROUNDINGMASK));
    X86OP("or", WORD, stacktop(), X86NUMBER(rounding));
    X86OP("fldcw", 2, stacktop());
    op("frndint");
    X86OP("fldcw", 2, stacktop(WORD));
    dropstack(2 * WORD);
}

void HFLOOR(const EMITNODE &) { roundtop(ROUND_DOWN); }
void HFIX(const EMITNODE &) { roundtop(ROUND_TOZERO); }

void HFRAC(const EMITNODE &) {
    X86OP("fld", 0, X86REGISTER(ST0));
    roundtop(ROUND_TOZERO);
    op("fsubp");
}

// ---- functions

void HSQRT(const EMITNODE &) { op("fsqrt"); }

// Angles from 2^63 on stay as they are, and a flag says so, as it does while a remainder is not complete. It becomes
// the parity flag.
static void ofangle(const char *function) {
    const std::string reduce = SYMBMAKELABELNAME(), done = SYMBMAKELABELNAME();
    op(function);
    takeflags();
    X86JUMP("jnp", done);
    op("fldpi");
    X86OP("fadd", 0, X86REGISTER(ST0), X86REGISTER(ST0));
    op("fxch");
    X86LABEL(reduce);
    op("fprem1");
    takeflags();
    X86JUMP("jp", reduce);
    X86OP("fstp", 0, X86REGISTER(X86REG(ST0 + 1)));
    op(function);
    X86LABEL(done);
}

void HSIN(const EMITNODE &) { ofangle("fsin"); }
void HCOS(const EMITNODE &) { ofangle("fcos"); }

void HTAN(const EMITNODE &) {
    ofangle("fptan");
    X86OP("fstp", 0, X86REGISTER(ST0));  // 1
}

void HATAN(const EMITNODE &) {
    op("fld1");
    op("fpatan");
}

// SQR(1 - x * x) on top of x
static void loadcathetus() {
    X86OP("fld", 0, X86REGISTER(ST0));
    X86OP("fmul", 0, X86REGISTER(ST0), X86REGISTER(ST0));
    op("fld1");
    op("fsubrp");
    op("fsqrt");
}

void HASIN(const EMITNODE &) {
    loadcathetus();
    op("fpatan");
}

void HACOS(const EMITNODE &) {
    loadcathetus();
    op("fxch");
    op("fpatan");
}

void HLOG(const EMITNODE &) {
    op("fldln2");
    op("fxch");
    op("fyl2x");
}

// 2 ^ (x * log2(e)): f2xm1 takes the fraction of the exponent, fscale the rest.
void HEXP(const EMITNODE &) {
    const std::string isfinite = SYMBMAKELABELNAME();
    op("fldl2e");
    op("fmulp");
    X86OP("fld", 0, X86REGISTER(ST0));
    op("frndint");
    op("fxch");
    X86OP("fsub", 0, X86REGISTER(ST0), X86REGISTER(X86REG(ST0 + 1)));
    X86OP("fld", 0, X86REGISTER(ST0));
    comparetop();
    X86JUMP("jnp", isfinite);
    X86OP("fstp", 0, X86REGISTER(ST0));
    op("fldz");  // infinity has no fraction
    X86LABEL(isfinite);
    op("f2xm1");
    op("fld1");
    op("faddp");
    op("fscale");
    X86OP("fstp", 0, X86REGISTER(X86REG(ST0 + 1)));
}
