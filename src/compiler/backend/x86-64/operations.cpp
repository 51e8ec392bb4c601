// Binary and unary operations.
//
// A value in a register is read once, so an operation may destroy its left operand's register and leave the
// result there. Integers below 32 bits are computed in 32, but for sums and bits: a branch may read the flags
// that these leave behind, and they have to be the type's own.

#include "backend/x86-64/x64.h"

#include <algorithm>
#include <cstdint>

#include "ast/dump.h"
#include "core/env.h"
#include "core/error.h"
#include "symbols/const.h"
#include "symbols/linker-name.h"

constexpr int COMPUTEDSIZE = 4;  // the smallest operation on integers that the processor does well

static bool isboolean(const VREGREC *vreg) { return DTYPEPLAIN(vreg->type) == DT_BOOLEAN; }

// The result counts too: two 4-byte factors with an 8-byte result are multiplied in 8 bytes, or
// the upper half of the product would be lost. Without a result the operands alone decide.
static int operationsize(const VREGREC *left, const VREGREC *right, const VREGREC *result) {
    return std::max({ COMPUTEDSIZE, X64SIZEOF(left), X64SIZEOF(right), result ? X64SIZEOF(result) : 0 });
}

// As in C: smaller operands are widened before, and keep their sign.
static bool isunsigned(const VREGREC *vreg, int size) {
    // A smaller unsigned value fits the wider signed type. A ubyte of 200 against an integer of -1
    // is therefore compared with signs, and 200 is the greater.
    return X64SIZEOF(vreg) == size && !DTYPEROWOF(vreg->type).issigned;
}
// One unsigned operand of full size is enough: -1 against an unsigned 1 in 4 bytes counts as
// 4294967295.
static bool isunsigned(const VREGREC *left, const VREGREC *right, int size) {
    return isunsigned(left, size) || isunsigned(right, size);
}

// ---- operands

// An integer in a register that the operation may change
static X86REG ownint(VREGREC *vreg, int size) {
    // A value in a register is changed where it is, as nobody reads it again. A constant or a
    // variable gets a fresh register, so the variable itself stays as it was.
    const X86REG reg = vreg->kind == VREG_REG ? X64REG(vreg) : X64TAKE(false);
    return X64LOADINT(vreg, size, reg);
}

// An instruction takes one operand from memory at most. This moves the second one to a register
// and passes registers and constants through.
static X86OPERAND notmemory(const X86OPERAND &operand, int size) {
    if( operand.kind != X86OPERAND::MEM ) return operand;
    const X86OPERAND reg = X86REGISTER(X64TAKE(false));
    X64MOVE(reg, operand, size);
    return reg;
}

// A real in a vector register that the operation may change
static X86REG ownreal(VREGREC *vreg) {
    // The counterpart of ownint for reals, with the same rule: reuse a register's value, copy the
    // rest.
    if( vreg->kind == VREG_REG ) return X64REG(vreg);
    const X86REG reg = X64TAKE(true);
    X64LOADREAL(vreg, reg);
    return reg;
}

// ---- where the result goes

// Without a result of its own, the operation's takes the left operand's place.
static void finish(VREGREC *left, VREGREC *right, VREGREC *result, X86REG reg) {
    // Ends an operation whose value is in reg. There are three cases: a result is bound to reg;
    // without one, a left operand in a register is bound to it anew; and a left operand in memory
    // gets the value stored at its own size, which cuts off what was computed wider.
    const bool isstored = !result && left->kind != VREG_REG;
    if( isstored ) X86OP("mov", X64SIZEOF(left), X64ADDRESS(left), X86REGISTER(reg));
    // The operands give up their registers first, because reg may be the left one's and is then
    // bound again below.
    X64DROP(left);
    if( right ) X64DROP(right);
    if( !isstored ) X64BIND(result ? result : left, reg);
}

// ---- comparisons

namespace {
// The same condition twice: as a jump for branches and as an instruction that sets a byte for
// values.
struct RELATION {
    const char *jump, *set;
};
}

// In the order of the operators: = > < <> >= <=
static constexpr RELATION signedrelations[] = {
    { "je", "sete" }, { "jg", "setg" }, { "jl", "setl" }, { "jne", "setne" }, { "jge", "setge" }, { "jle", "setle" }
};
// Both tables are indexed with op - OP_EQ, so their rows must stay in the order of the operators'
// numbers. Equality doesn't depend on signs and has the same row in both.
static constexpr RELATION unsignedrelations[] = {
    { "je", "sete" }, { "ja", "seta" }, { "jb", "setb" }, { "jne", "setne" }, { "jae", "setae" }, { "jbe", "setbe" }
};

// Writes the comparison and returns the condition to test. The caller has to use it at once: the
// flags must reach its jump or set instruction unchanged.
static const RELATION &compareints(OPCODE op, VREGREC *left, VREGREC *right) {
    const int  size = operationsize(left, right, nullptr);
    X86OPERAND a = X64SOURCE(left, size);
    X86OPERAND b = X64SOURCE(right, size);
    // A comparison can't have a constant on its left side. The operands aren't swapped, since that
    // would also turn the relation round.
    if( a.kind == X86OPERAND::IMM ) {
        const X86OPERAND reg = X86REGISTER(X64TAKE(false));
        X64MOVE(reg, a, size);
        a = reg;
    }
    if( a.kind == X86OPERAND::MEM ) b = notmemory(b, size);
    X86OP("cmp", size, a, b);
    X64DROP(left);
    X64DROP(right);
    return (isunsigned(left, right, size) ? unsignedrelations : signedrelations)[op - OP_EQ];
}

static void compareintsto(OPCODE op, VREGREC *left, VREGREC *right, VREGREC *result) {
    const RELATION &relation = compareints(op, left, right);
    // Only one byte is set, so it is widened before use. The flags are read before the result
    // takes its register.
    X86OP(relation.set, 1, X86REGISTER(RAX));
    const X86REG reg = X64TAKEFOR(result);
    X86WIDEN(false, reg, std::max(X64SIZEOF(result), COMPUTEDSIZE), X86REGISTER(RAX), 1);
    if( !isboolean(result) ) X86OP("neg", X64SIZEOF(result), X86REGISTER(reg));  // true is -1
}

// The processor's "above" is false for a NaN, its "below" is true: "less" compares the other way round.
static bool isless(OPCODE op) { return op == OP_LT || op == OP_LE; }

// The left operand has to be in a register, the right one may stay in memory. If both need loading
// they get different registers, xmm0 and xmm1. A NaN on either side sets the flags for "equal",
// "below" and "parity" together.
static void comparereals(VREGREC *left, VREGREC *right) {
    const bool issingle = X64SIZEOF(left) == 4;
    X86REG     reg = XMM0;
    if( left->kind == VREG_REG ) reg = X64REG(left);
    else X64LOADREAL(left, reg);
    X86OP(issingle ? "ucomiss" : "ucomisd", X64SIZEOF(left), X86REGISTER(reg), X64FLOAT(right, X86XMM(1)));
    X64DROP(left);
    X64DROP(right);
}

// Jumps to the label if the relation holds, or if it doesn't when negated. The negated jumps are
// also taken for a NaN, as they must be: "not (a > b)" is true there, and "jbe" sees the flag for
// "below".
static void branchonreals(OPCODE op, VREGREC *left, VREGREC *right, SYMBOLREC *label, bool negated) {
    // From here a < b is b > a, which is why the tests below treat OP_LT like OP_GT and OP_LE like
    // OP_GE.
    if( isless(op) ) std::swap(left, right);
    comparereals(left, right);
    if( op == OP_GT || op == OP_LT ) return X64JUMP(negated ? "jbe" : "ja", label);
    if( op == OP_GE || op == OP_LE ) return X64JUMP(negated ? "jb" : "jae", label);

    // True for "=" as it stands and for a negated "<>".
    const bool jumpsifequal = (op == OP_EQ) != negated;
    // The fast mode leaves out the test for a NaN, so there a NaN counts as equal to everything.
    if( COREOPTIONGET(OPT_FP_MODE) == FPMODE_FAST ) return X64JUMP(jumpsifequal ? "je" : "jne", label);
    if( !jumpsifequal ) {
        X64JUMP("jp", label);  // a NaN differs from all
        return X64JUMP("jne", label);
    }
    // What stands between the first jump and its label is skipped for a NaN. Registers are
    // therefore spilled before it, where both ways pass. This comes after the comparison and must
    // leave the flags alone.
    X64SPILLALL();
    const std::string_view differs = X64NEWLABEL();
    X86JUMP("jp", differs);
    X64JUMP("je", label);
    X86LABEL(differs);
}

namespace {
// What cmpsd tests: its result is a mask of ones, which is -1. These are all false for a NaN, but for the last three.
enum REALTEST : int { TEST_EQ, TEST_LT, TEST_LE, TEST_NE = 4, TEST_NOTLT, TEST_NOTLE };
}

// Gives a relation of reals as a value, without jumps. The comparison leaves a mask in the left
// operand's register, which goes through rax to the result.
static void comparerealsto(OPCODE op, VREGREC *left, VREGREC *right, VREGREC *result, bool negated) {
    const int size = X64SIZEOF(left);
    // The tests know "less" but not "greater", so a > b is computed as b < a. This is the other
    // way round than for branches, where the flags favour "above".
    if( op == OP_GT || op == OP_GE ) std::swap(left, right);
    REALTEST test = TEST_EQ;
    if( op == OP_NE ) test = TEST_NE;
    if( op == OP_GT || op == OP_LT ) test = TEST_LT;
    if( op == OP_GE || op == OP_LE ) test = TEST_LE;
    // The opposite test is four further on: 0 and 4, 1 and 5, 2 and 6 change places. The opposite
    // of "less" is "not less", which holds for a NaN, and not "greater or equal".
    if( negated ) test = REALTEST(test ^ TEST_NE);

    const X86REG mask = ownreal(left);
    X86OP(size == 4 ? "cmpss" : "cmpsd", size, X86REGISTER(mask), X64FLOAT(right, XMM0), X86NUMBER(test));
    X86OP(size == 4 ? "movd" : "movq", size, X86REGISTER(RAX), X86REGISTER(mask));
    X64DROP(left);
    X64DROP(right);
    const X86REG reg = X64TAKEFOR(result);
    // The sign is extended, so a mask of ones is -1 in every size of integer. A boolean keeps just
    // the lowest bit, which makes it 1.
    X86WIDEN(true, reg, X64SIZEOF(result), X86REGISTER(RAX), size);
    if( isboolean(result) ) X86OP("and", COMPUTEDSIZE, X86REGISTER(reg), X86NUMBER(1));
}

static void compare(OPCODE op, VREGREC *left, VREGREC *right, VREGREC *result, SYMBOLREC *label, bool negated) {
    if( X64ISFLOAT(left) ) {
        if( label ) branchonreals(op, left, right, label, negated);
        else comparerealsto(op, left, right, result, negated);
        return;
    }
    // With integers the opposite of a relation is another relation. Reals can't take this way
    // because of NaN, so they got the flag itself.
    if( negated ) op = ASTINVERTRELOP(op);
    if( label ) X64JUMP(compareints(op, left, right).jump, label);
    else compareintsto(op, left, right, result);
}

// ---- integers: sums and bits

static const char *plainmnemonic(OPCODE op) {
    switch( op ) {
    case OP_ADD: return "add";
    case OP_SUB: return "sub";
    case OP_AND: return "and";
    case OP_OR:  return "or";
    case OP_XOR: return "xor";
    default:     return nullptr;
    }
}

// The last instruction here has to be the operation: its flags are the result's.
static void plainoperation(OPCODE op, VREGREC *left, VREGREC *right, VREGREC *result) {
    const char *mnemonic = plainmnemonic(op);
    // The form "a += b" on a variable is done by one instruction in memory, at the variable's own
    // size. The right operand then has to be a register or a constant.
    if( !result && left->kind != VREG_REG ) {
        const int        size = X64SIZEOF(left);
        const X86OPERAND source = notmemory(X64SOURCE(right, size), size);
        X86OP(mnemonic, size, X64ADDRESS(left), source);
        X64CHANGED(left);
        X64DROP(left);
        return X64DROP(right);
    }
    // A pointer plus a constant needs no instruction here: p + 8 is bound as an address with the
    // offset 8. The constant has to fit the 32 signed bits of an offset.
    const bool isaddress = op == OP_ADD && result && DTYPEISPTR(result->type) && X64SIZEOF(left) == X64WORD;
    if( isaddress && right->kind == VREG_IMM && right->value.i == int32_t(right->value.i) ) {
        const X86OPERAND memory = X64POINTEE(left, right->value.i);
        X64DROP(left);
        return X64BINDADDRESS(result, memory);  // whoever reads it adds the constant
    }
    // The size isn't raised to 4 bytes: 255 + 1 in a ubyte is zero and has to set the zero flag,
    // but in 32 bits it would be 256.
    const int size = X64SIZEOF(result ? result : left);
    // The right operand's register can be reused if the sides are swapped, which saves a copy. A
    // difference depends on the order, and without a result the left side is where the value goes,
    // so these are left alone.
    if( op != OP_SUB && result && right->kind == VREG_REG && left->kind != VREG_REG ) std::swap(left, right);
    const X86OPERAND source = X64SOURCE(right, size);
    const X86REG     reg = ownint(left, size);
    X86OP(mnemonic, size, X86REGISTER(reg), source);
    finish(left, right, result, reg);
}

// A boolean is 0 or 1 and has just its lowest bit turned: "not" would make -2 of 1. Other integers
// have all bits turned.
static void complement(X86REG reg, int size, bool isboolean) {
    if( isboolean ) X86OP("xor", size, X86REGISTER(reg), X86NUMBER(1));
    else X86OP("not", size, X86REGISTER(reg));
}

// not (a xor b), (not a) or b
static void logicoperation(OPCODE op, VREGREC *left, VREGREC *right, VREGREC *result) {
    // The complement comes before the operation for OP_IMP and after it for OP_EQV. With booleans
    // 1 and 0, the first gives 0 or 0 = 0, the second turns 1 xor 0 = 1 into 0.
    const int        size = X64SIZEOF(result ? result : left);
    const X86OPERAND source = X64SOURCE(right, size);
    const X86REG     reg = ownint(left, size);
    if( op == OP_IMP ) complement(reg, size, isboolean(left));
    X86OP(op == OP_IMP ? "or" : "xor", size, X86REGISTER(reg), source);
    if( op == OP_EQV ) complement(reg, size, isboolean(left));
    finish(left, right, result, reg);
}

// ---- integers: products, quotients, shifts

// The left operand goes to a register first: from memory, "imul" waits for the store before.
static void multiply(VREGREC *left, VREGREC *right, VREGREC *result) {
    const int        size = operationsize(left, right, result);
    const X86OPERAND source = X64SOURCE(right, size);
    const X86REG     reg = ownint(left, size);
    // A constant needs the form with three operands. The lower half of a product is the same with
    // and without signs, so there is one instruction for both.
    if( source.kind == X86OPERAND::IMM ) X86OP("imul", size, X86REGISTER(reg), X86REGISTER(reg), source);
    else X86OP("imul", size, X86REGISTER(reg), source);
    finish(left, right, result, reg);
}

// The processor divides the pair rdx:rax and leaves the quotient in rax and the remainder in rdx.
// One instruction serves both operators, and the last line picks the register: -7 by 2 gives -3
// and -1.
static void divide(OPCODE op, VREGREC *left, VREGREC *right, VREGREC *result) {
    const int  size = operationsize(left, right, result);
    const bool iswithoutsign = isunsigned(left, right, size);
    // The upper half of the dividend goes to rdx, so it is cleared before the divisor gets a
    // place: the divisor must not be there when rdx is overwritten.
    X64CLEAR(RDX);
    X86OPERAND divisor = X64SOURCE(right, size);
    // There is no division by a constant operand, so the constant goes to a register.
    if( divisor.kind == X86OPERAND::IMM ) {
        const X86OPERAND reg = X86REGISTER(X64TAKE(false));
        X64MOVE(reg, divisor, size);
        divisor = reg;
    }
    X64LOADINT(left, size, RAX);
    // The upper half has to continue the dividend: zeros without a sign, copies of the sign bit
    // with one. For -7 in 4 bytes edx becomes all ones; zeros would make it a large positive
    // number.
    if( iswithoutsign ) X64MOVE(X86REGISTER(RDX), X86NUMBER(0), size);
    else X86OP(size == 8 ? "cqo" : "cdq", 0);
    X86OP(iswithoutsign ? "div" : "idiv", size, divisor);
    finish(left, right, result, op == OP_INTDIV ? RAX : RDX);
}

// The processor takes the count's lower bits, as the language does, but of small types it would take too many.
static X86OPERAND shiftcount(VREGREC *count, int bits) {
    // The number of bits is a power of two, so the mask keeps the remainder: a shift of 32 bits by
    // 33 is one by 1.
    if( count->kind == VREG_IMM ) return X86NUMBER(count->value.i & (bits - 1));
    X64LOADINT(count, COMPUTEDSIZE, RCX);
    // For a byte the processor would use five bits of the count and shift by 9; masked with 7, the
    // count is 1.
    if( bits < 8 * COMPUTEDSIZE ) X86OP("and", COMPUTEDSIZE, X86REGISTER(RCX), X86NUMBER(bits - 1));
    return X86REGISTER(RCX);
}

static void shift(OPCODE op, VREGREC *left, VREGREC *right, VREGREC *result) {
    // A shift to the right fills up with the sign or with zeros, as the left operand's type says.
    // To the left there is no difference.
    const char *mnemonic = op == OP_SHL ? "shl" : DTYPEROWOF(left->type).issigned ? "sar" : "shr";
    const int   ownsize = X64SIZEOF(left);
    const bool  isconstant = right->kind == VREG_IMM;
    // A count that isn't constant has to be in cl, so rcx is made free before the other operands
    // are placed.
    if( !isconstant ) X64CLEAR(RCX);
    const X86OPERAND count = shiftcount(right, 8 * ownsize);
    // A variable is shifted in memory if the count is constant or the variable has at least 4
    // bytes. Smaller ones with a variable count are loaded, shifted in 32 bits, and stored back by
    // finish.
    if( !result && left->kind != VREG_REG && (isconstant || ownsize >= COMPUTEDSIZE) ) {
        X86OP(mnemonic, ownsize, X64ADDRESS(left), count);
        X64DROP(left);
        return X64DROP(right);
    }
    int size = std::max(ownsize, result ? X64SIZEOF(result) : 0);
    if( !isconstant ) size = std::max(size, COMPUTEDSIZE);
    const X86REG reg = ownint(left, size);
    X86OP(mnemonic, size, X86REGISTER(reg), count);
    finish(left, right, result, reg);
}

// ---- reals

static void realoperation(OPCODE op, VREGREC *left, VREGREC *right, VREGREC *result) {
    struct MNEMONICS {
        OPCODE      op;
        const char *single, *real;
    };
    static constexpr MNEMONICS mnemonics[] = {
        { OP_ADD, "addss", "addsd" }, { OP_SUB, "subss", "subsd" },
        { OP_MUL, "mulss", "mulsd" }, { OP_DIV, "divss", "divsd" },
    };
    const auto row = std::find_if(std::begin(mnemonics), std::end(mnemonics),
                                  [op](const MNEMONICS &m) { return m.op == op; });
    // Reals need a result of their own here: the form that changes its left operand is reported as
    // an internal error, like an operator without a row.
    if( row == std::end(mnemonics) || !result ) return ERRPOSTINTERNAL("BOP_FLOAT");

    // Sums and products may swap sides to reuse the right operand's register. Differences and
    // quotients may not.
    if( (op == OP_ADD || op == OP_MUL) && right->kind == VREG_REG && left->kind != VREG_REG ) std::swap(left, right);
    const int        size = X64SIZEOF(left);
    // A right operand that needs loading may use xmm0, while the left one is in a register of its
    // own and is overwritten with the result.
    const X86OPERAND source = X64FLOAT(right, XMM0);
    const X86REG     reg = ownreal(left);
    X86OP(size == 4 ? row->single : row->real, size, X86REGISTER(reg), source);
    finish(left, right, result, reg);
}

// ---- the slot of binary operations

static void explain(OPCODE op, const VREGREC *left, const VREGREC *right, const VREGREC *result, SYMBOLREC *label) {
    const std::string text = VREGPRETTY(left) + " " + ASTOPDUMPNAME(op) + " " + VREGPRETTY(right);
    // The kind follows from what was passed: a label makes it a branch, a result a value, and
    // neither an operation that changes its left operand.
    if( label ) X64EXPLAIN("branchbop " + text + " " + std::string(SYMBEMITNAME(label)), left, right);
    else X64EXPLAIN((result ? "bop " : "selfbop ") + text, left, right, result);
}

// Chooses the code by operator and by the left operand's type. The label and the negation matter
// to comparisons alone; all other operators leave their value in the result or, without one, in
// the left operand.
void X64EMITBOP(OPCODE op, VREGREC *left, VREGREC *right, VREGREC *result, SYMBOLREC *label, bool negated) {
    if( env.outputkept ) explain(op, left, right, result, label);
    // A dividend goes to rax, and the place that it came from is wanted again for "a \= b".
    const bool isdivision = op == OP_INTDIV || op == OP_MOD;
    if( X64ISFLOAT(left) || (isdivision && !result) ) X64BEGIN();
    else X64BEGIN(left, isdivision ? nullptr : right);
    // Comparisons are sorted out first, for reals as well as integers, because realoperation has
    // no rows for them.
    if( ASTISRELOP(op) ) return compare(op, left, right, result, label, negated);
    if( X64ISFLOAT(left) ) return realoperation(op, left, right, result);
    switch( op ) {
    case OP_ADD: case OP_SUB: case OP_AND: case OP_OR: case OP_XOR: return plainoperation(op, left, right, result);
    case OP_EQV: case OP_IMP:    return logicoperation(op, left, right, result);
    case OP_MUL:                 return multiply(left, right, result);
    case OP_INTDIV: case OP_MOD: return divide(op, left, right, result);
    case OP_SHL: case OP_SHR:    return shift(op, left, right, result);
    default:                     return ERRPOSTINTERNAL("_EMITBOP");
    }
}

// ---- unary operations on integers

// The sign in all bits: (value xor sign) - sign
static void absolute(X86REG reg, int size) {
    // For -5 rax is -1: -5 xor -1 is 4, and 4 minus -1 is 5. For 5 rax is 0 and nothing changes.
    // The smallest value has no positive counterpart and stays as it is.
    X86OP("mov", size, X86REGISTER(RAX), X86REGISTER(reg));
    X86OP("sar", size, X86REGISTER(RAX), X86NUMBER(8 * size - 1));
    X86OP("xor", size, X86REGISTER(reg), X86REGISTER(RAX));
    X86OP("sub", size, X86REGISTER(reg), X86REGISTER(RAX));
}

// The sign in all bits of a negative value, the lowest bit of a positive one: its negative has a sign.
static void signof(X86REG reg, int size) {
    // The negative is made in a copy, since the value itself is still needed for its own sign. 7
    // gives 1 from the copy and 0 from itself, together 1; -7 gives 0 and -1, together -1; zero
    // gives 0 twice.
    X86OP("mov", size, X86REGISTER(RAX), X86REGISTER(reg));
    X86OP("neg", size, X86REGISTER(RAX));
    X86OP("shr", size, X86REGISTER(RAX), X86NUMBER(8 * size - 1));
    X86OP("sar", size, X86REGISTER(reg), X86NUMBER(8 * size - 1));
    X86OP("or", size, X86REGISTER(reg), X86REGISTER(RAX));
}

static void integeruop(OPCODE op, VREGREC *operand, VREGREC *result) {
    const int size = std::max({ COMPUTEDSIZE, X64SIZEOF(operand), result ? X64SIZEOF(result) : 0 });
    // "not" on a boolean isn't a matter of all bits, so it takes the longer way through a register
    // even if the operand is a variable.
    const bool isplain = op == OP_NEG || (op == OP_NOT && !isboolean(operand));
    // Without a result, a variable is changed in memory at its own size, with no register in
    // between.
    if( isplain && !result && operand->kind != VREG_REG ) {
        X86OP(op == OP_NEG ? "neg" : "not", X64SIZEOF(operand), X64ADDRESS(operand));
        return X64DROP(operand);
    }
    const X86REG reg = ownint(operand, size);
    switch( op ) {
    case OP_NEG: X86OP("neg", size, X86REGISTER(reg)); break;
    case OP_NOT:
        if( isplain ) {
            X86OP("not", size, X86REGISTER(reg));
        } else {
            // Zero becomes 1 and any other value 0, so the operand doesn't have to be exactly 1 to
            // count as true.
            X86OP("cmp", size, X86REGISTER(reg), X86NUMBER(0));
            X86OP("sete", 1, X86REGISTER(reg));
        }
        break;
    case OP_ABS: absolute(reg, size); break;
    case OP_SGN: signof(reg, size); break;
    default:     return ERRPOSTINTERNAL("_EMITUOP");
    }
    finish(operand, nullptr, result, reg);
}

// ---- and on reals

// Literals of numbers lie where the processor can read 16 bytes: the other lanes don't matter.
static X86OPERAND signmask(bool issingle, bool inverse) {
    // The sign is the top bit in both formats. A single takes the upper half of the pattern:
    // 0x80000000 to turn the sign, 0x7FFFFFFF to remove it.
    constexpr uint64_t SIGN = uint64_t(1) << 63;
    const uint64_t     bits = inverse ? ~SIGN : SIGN;
    return X86MEMORY(SYMBEMITNAME(SYMBHEXLITERALVAR(issingle ? bits >> 32 : bits, issingle ? DT_SINGLE : DT_DOUBLE)),
                     0, RIP);
}

namespace {
struct MATHFUNCTION {
    OPCODE           op;
    std::string_view single, real;
};
}
// Each row has the C library's names for both sizes. An operator needs a row here unless realuop
// builds it from instructions.
static constexpr MATHFUNCTION mathfunctions[] = {
    { OP_SIN, "sinf", "sin" }, { OP_ASIN, "asinf", "asin" },
    { OP_COS, "cosf", "cos" }, { OP_ACOS, "acosf", "acos" },
    { OP_TAN, "tanf", "tan" }, { OP_ATAN, "atanf", "atan" },
    { OP_LOG, "logf", "log" }, { OP_EXP,  "expf",  "exp" },
    { OP_FLOOR, "floorf", "floor" },
};

static void callmath(OPCODE op, VREGREC *operand, VREGREC *result) {
    const auto row = std::find_if(std::begin(mathfunctions), std::end(mathfunctions),
                                  [op](const MATHFUNCTION &f) { return f.op == op; });
    // An operator without a row, or a call without a place for its value, is an internal error.
    if( row == std::end(mathfunctions) || !result ) return ERRPOSTINTERNAL("_EMITUOP");
    X64LOADREAL(operand, XMM0);
    // The argument is in xmm0 by now, so its old place is given up before the call and need not
    // outlive it.
    X64DROP(operand);
    X64CALLMATH(X64SIZEOF(operand) == 4 ? row->single : row->real);
    // The functions return in xmm0, which other operations use in passing, so the value moves to a
    // register of its own.
    X86OP("movaps", 8, X86REGISTER(X64TAKEFOR(result)), X86REGISTER(XMM0));
}

static void realuop(OPCODE op, VREGREC *operand, VREGREC *result) {
    const int  size = X64SIZEOF(operand);
    const bool issingle = size == 4;
    if( op != OP_NEG && op != OP_ABS && op != OP_SQRT ) return callmath(op, operand, result);
    const X86REG reg = ownreal(operand);
    // Turning the sign bit also makes -0.0 of 0.0, which a subtraction from zero would not.
    if( op == OP_NEG ) X86OP("xorps", 16, X86REGISTER(reg), signmask(issingle, false));
    else if( op == OP_ABS ) X86OP("andps", 16, X86REGISTER(reg), signmask(issingle, true));
    else X86OP(issingle ? "sqrtss" : "sqrtsd", size, X86REGISTER(reg), X86REGISTER(reg));
    finish(operand, nullptr, result, reg);
}

// ---- the slot of unary operations

void X64EMITUOP(OPCODE op, VREGREC *operand, VREGREC *result) {
    if( env.outputkept )
        X64EXPLAIN((result ? "uop " : "selfuop ") + ASTOPDUMPNAME(op) + " " + VREGPRETTY(operand),
                   operand, nullptr, result);
    X64BEGIN();
    if( X64ISFLOAT(operand) ) realuop(op, operand, result);
    else integeruop(op, operand, result);
}

// Operators that the default accepts must have code in the functions above, or they end in an
// internal error. OP_SGN is there for integers through signof, but has no way for reals.
bool X64SUPPORTSOP(OPCODE op, DTYPE type) {
    switch( op ) {
    case OP_RSQRT: case OP_RCP: case OP_FIX: case OP_FRAC: case OP_ATAN2: return false;
    case OP_SGN:                                                          return !X64ISFLOAT(type);
    default:                                                              return true;
    }
}
