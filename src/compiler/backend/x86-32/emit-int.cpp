// Arithmetic, logic, shifts and comparisons of integers.
//
// The tree may branch on the flags that an operation leaves behind, so each works in its type's own size.

#include "backend/x86-32/emit.h"

#include <string>

#include "symbols/linker-name.h"

// Turns integer nodes of the tree into instructions. Arithmetic works in place: `a` is the left
// operand and takes the result, `b` is the right one. Comparisons set the flags from `b` and `c`,
// and useflags then makes a value in `a` or, without an `a`, a jump to the node's symbol. Numbers
// of 64 bits are worked on as two halves, joined by the carry or by bits shifted across. Products,
// quotients and shifts need certain registers, so their helpers first move operands out of the way
// and afterwards put back what others had there.
enum : int { HALFBITS = 32 };

// A constant with a name is an address, which the assembler or linker fills in, so X+1 must not
// pass for 1.
static bool isnumber(const X86OPERAND &operand, int64_t value) {
    return isconstant(operand) && operand.name.empty() && operand.value == value;
}
static bool isboolean(const GASVREG *vreg) { return vreg->type == DT_BOOLEAN; }

// ---- two operands

static void operate(const char *mnemonic, const EMITNODE &node) {
    X86OP(mnemonic, EMITSIZE(node.a), operand(node.a), operand(node.b));
}

// The low halves go first, since their carry or borrow enters the high ones: 0x1FFFFFFFF + 1 gives
// low 0 with a carry, then high 1 + 0 + 1 = 2.
static void operatepair(const char *lowmnemonic, const char *highmnemonic, const EMITNODE &node) {
    X86OP(lowmnemonic, WORD, lowof(node.a), lowof(node.b));
    X86OP(highmnemonic, WORD, highof(node.a), highof(node.b));
}

// The caller names the steps for 1 and -1, which trade places for a subtraction: a - (-1) becomes
// inc. Both steps leave the carry flag as it was, so pairs of halves cannot use them.
static void add(const EMITNODE &node, const char *mnemonic, const char *byone, const char *byminusone) {
    const X86OPERAND addend = operand(node.b);
    const char *const step = isnumber(addend, 1) ? byone : isnumber(addend, -1) ? byminusone : nullptr;
    if( step ) X86OP(step, EMITSIZE(node.a), operand(node.a));
    else operate(mnemonic, node);
}

void HADDI(const EMITNODE &node) { add(node, "add", "inc", "dec"); }
void HSUBI(const EMITNODE &node) { add(node, "sub", "dec", "inc"); }
void HADDL(const EMITNODE &node) { operatepair("add", "adc", node); }
void HSUBL(const EMITNODE &node) { operatepair("sub", "sbb", node); }

void HANDI(const EMITNODE &node) { operate("and", node); }
void HANDL(const EMITNODE &node) { operatepair("and", "and", node); }
void HORI(const EMITNODE &node) { operate("or", node); }
void HORL(const EMITNODE &node) { operatepair("or", "or", node); }
void HXORI(const EMITNODE &node) { operate("xor", node); }
void HXORL(const EMITNODE &node) { operatepair("xor", "xor", node); }

void HNOTI(const EMITNODE &node) {
    // A BOOLEAN is 1 or 0, and only its lowest bit may flip: "not" would make 254 of 1.
    if( isboolean(node.a) ) X86OP("xor", 1, operand(node.a), X86NUMBER(1));
    else X86OP("not", EMITSIZE(node.a), operand(node.a));
}

void HNOTL(const EMITNODE &node) {
    X86OP("not", WORD, lowof(node.a));
    X86OP("not", WORD, highof(node.a));
}

// Equivalence is the complement of xor: 12 and 10 give 6, then -7.
void HEQVI(const EMITNODE &node) { HXORI(node); HNOTI(node); }
void HEQVL(const EMITNODE &node) { HXORL(node); HNOTL(node); }
// Only the left operand is complemented, so this has to come before the "or": 12 and 10 give -13,
// then -5.
void HIMPI(const EMITNODE &node) { HNOTI(node); HORI(node); }
void HIMPL(const EMITNODE &node) { HNOTL(node); HORL(node); }

// ---- products, quotients, remainders: they want their left operand in a register

// compute( register ) works on the value of `a`, which may be in memory.
template<class ACTION>
static void inregister(const EMITNODE &node, ACTION compute) {
    // In a register the value is changed in place and there is nothing to write back.
    if( node.a->kind == VREG_REG ) return compute(X86REG(node.a->reg));
    const int         size = EMITSIZE(node.a);
    const BORROWEDREG value(node, false);
    X86OP("mov", size, value, operand(node.a));
    compute(value.reg);
    X86OP("mov", size, operand(node.a), value);
}

void HMULI(const EMITNODE &node) {
    // This form of imul can read its factor from memory but wants a register for the product.
    inregister(node, [&](X86REG value) { X86OP("imul", EMITSIZE(node.a), X86REGISTER(value), operand(node.b)); });
}

// True also when the register is merely part of a memory operand's address. Overwriting it would
// spoil the operand just the same.
static bool reads(const X86OPERAND &operand, X86REG reg) { return operand.reg == reg || operand.index == reg; }
static unsigned bitof(X86REG reg) { return 1u << reg; }

constexpr unsigned PRODUCTREGS = 1u << RAX | 1u << RDX;  // the processor multiplies and divides with these

// The divisor is no constant and needs neither of the two.
static void divide(const EMITNODE &node, X86REG value, const X86OPERAND &divisor, X86REG result) {
    const int      size = EMITSIZE(node.a);
    // The third argument tells whether the register is the value's own, in which the result has to
    // stay.
    const FIXEDREG eax(node, RAX, value == RAX), edx(node, RDX, value == RDX);
    X86OP("mov", WORD, eax, X86REGISTER(value));
    if( issigned(node.a) ) X86OP(size == WORD ? "cdq" : "cwd", 0);
    else X86OP("mov", WORD, edx, X86NUMBER(0));
    X86OP(issigned(node.a) ? "idiv" : "div", size, divisor);
    // The result is taken while eax and edx are still held, before their former contents return.
    X86OP("mov", WORD, X86REGISTER(value), X86REGISTER(result));
}

static void divideby(const EMITNODE &node, X86REG value, X86REG result) {
    const X86OPERAND divisor = operand(node.b);
    // The instruction takes no constant, and a divisor that depends on eax or edx would be lost
    // when the dividend is loaded.
    if( !isconstant(divisor) && !reads(divisor, RAX) && !reads(divisor, RDX) )
        return divide(node, value, divisor, result);
    // The copy must avoid the value's register as well, since divide reads the value after the
    // copy is made.
    const BORROWEDREG copy(node, false, PRODUCTREGS | bitof(value));
    // A register can be copied whole. From memory only the operand's own bytes may be read.
    X86OP("mov", isregister(divisor) ? WORD : EMITSIZE(node.a), copy, divisor);
    divide(node, value, copy, result);
}

void HINTDIVI(const EMITNODE &node) {
    inregister(node, [&](X86REG value) { divideby(node, value, RAX); });
}
void HMODI(const EMITNODE &node) {
    inregister(node, [&](X86REG value) { divideby(node, value, RDX); });
}

// The upper half of a product gets the halves multiplied crosswise.
static void multiplyinplace(const EMITNODE &node) {
    // With halves h and l, the product modulo 2^64 is l*l' plus (l*h' + h*l') * 2^32; h*h' falls
    // out at the top. For 0x100000002 * 0x300000004, the cross products are 6 and 4, the low
    // product is 8, and the result is 0xA00000008.
    const X86OPERAND  low = lowof(node.a), high = highof(node.a), factor = lowof(node.b);
    const BORROWEDREG cross(node, false, PRODUCTREGS);
    const FIXEDREG    eax(node, RAX, reads(low, RAX) || reads(high, RAX));
    const FIXEDREG    edx(node, RDX, reads(low, RDX) || reads(high, RDX));
    X86OP("mov", WORD, cross, highof(node.b));
    X86OP("imul", WORD, cross, low);
    X86OP("imul", WORD, high, factor);
    X86OP("add", WORD, cross, high);
    // The high half is used up by now, so eax may be its register. The low half has to be read
    // before edx is loaded, because it may live there.
    X86OP("mov", WORD, eax, low);
    if( isconstant(factor) ) X86OP("mov", WORD, edx, factor);
    // The one-operand mul takes no constant. Edx can carry the factor, as the instruction
    // overwrites it anyway.
    X86OP("mul", WORD, isconstant(factor) ? edx : factor);
    X86OP("add", WORD, cross, edx);
    // Low is written first: if the high half lives in eax, the other order would destroy the low
    // product.
    X86OP("mov", WORD, low, eax);
    X86OP("mov", WORD, high, cross);
}

// On the stack, where nothing is in the way
static void multiplycopies(const EMITNODE &node) {
    const auto isresult = [&](X86REG reg) {
        return node.a->kind == VREG_REG && (node.a->reg == reg || node.a->aux->reg == reg);
    };
    // From the top of the stack, the cells are then: 0 the low and 1 the high half of `a`, 2 the
    // low and 3 the high half of `b`.
    X86OP("push", WORD, highof(node.b));
    X86OP("push", WORD, lowof(node.b));
    X86OP("push", WORD, highof(node.a));
    X86OP("push", WORD, lowof(node.a));
    {
        const FIXEDREG eax(node, RAX, isresult(RAX)), edx(node, RDX, isresult(RDX));
        // Saved registers lie above the four cells. With both saved, cell 0 is at esp+8.
        const int      saved = WORD * (eax.issaved + edx.issaved);
        const auto     cell = [&](int index) { return X86MEMORY(RSP, saved + index * WORD); };
        X86OP("mov", WORD, edx, cell(1));
        X86OP("imul", WORD, edx, cell(2));
        X86OP("mov", WORD, eax, cell(0));
        X86OP("imul", WORD, eax, cell(3));
        X86OP("add", WORD, eax, edx);
        // The sum of the cross products replaces the high half of `a`, which is no longer needed.
        // The low half is still wanted for the mul.
        X86OP("mov", WORD, cell(1), eax);
        X86OP("mov", WORD, eax, cell(0));
        X86OP("mul", WORD, cell(2));
        X86OP("add", WORD, cell(1), edx);
        X86OP("mov", WORD, cell(0), eax);
    }
    // Eax and edx have been restored at the end of the block above, so the product is on top
    // again. The halves of `b` remain and are dropped last.
    X86OP("pop", WORD, lowof(node.a));
    X86OP("pop", WORD, highof(node.a));
    X86OP("add", WORD, X86REGISTER(RSP), X86NUMBER(2 * WORD));
}

void HMULL(const EMITNODE &node) {
    const X86OPERAND low = lowof(node.b), high = highof(node.b);
    const bool       isintheway = reads(low, RAX) || reads(low, RDX) || reads(high, RAX) || reads(high, RDX);
    // Working in place takes a destination in registers, a right operand clear of eax and edx, and
    // a third register for the cross products.
    const bool       hasroom = node.a->kind == VREG_REG && !isintheway && scratch(node, false, PRODUCTREGS) != NOREG;
    if( hasroom ) multiplyinplace(node);
    else multiplycopies(node);
}

// ---- shifts

static const char *rightshift(const GASVREG *vreg) { return issigned(vreg) ? "sar" : "shr"; }

// With the count in ecx, which goes back to whoever had it. What is shifted has to do without ecx.
template<class ACTION>
static void withcount(const EMITNODE &node, ACTION shift) {
    const X86OPERAND ecx = X86REGISTER(RCX), count = operand(node.b);
    // Nothing is saved when the count is in ecx already or when nobody needs ecx.
    const bool       isthere = isregister(count) && count.reg == RCX, issaved = !isthere && !isfree(node, RCX);
    if( issaved ) X86OP("push", WORD, ecx);
    if( isregister(count) || EMITSIZE(node.b) >= WORD ) X86OP("mov", WORD, ecx, count);
    else X86WIDEN(false, RCX, WORD, count, EMITSIZE(node.b));
    shift(ecx);
    // Neither pop nor mov touches the flags, so those of the shift outlast the return of ecx.
    if( issaved ) X86OP("pop", WORD, ecx);
}

static void shiftint(const char *mnemonic, const EMITNODE &node) {
    const int        size = EMITSIZE(node.a);
    const X86OPERAND value = operand(node.a);
    const auto       shift = [&](const X86OPERAND &shifted) {
        withcount(node, [&](const X86OPERAND &count) { X86OP(mnemonic, size, shifted, count); });
    };
    if( isconstant(operand(node.b)) ) return X86OP(mnemonic, size, value, operand(node.b));
    // Loading the count would destroy a value in ecx, or the address of one that is reached
    // through ecx. Such a value is shifted in another register.
    if( !reads(value, RCX) ) return shift(value);
    const BORROWEDREG other(node, size == 1);
    X86OP("mov", isregister(value) ? WORD : size, other, value);
    shift(other);
    // By now withcount has put ecx back, which the address of the value may need.
    X86OP("mov", isregister(value) ? WORD : size, value, other);
}

void HSHLI(const EMITNODE &node) { shiftint("shl", node); }
void HSHRI(const EMITNODE &node) { shiftint(rightshift(node.a), node); }

namespace {
// The half that receives bits, and the one that they come from
struct SHIFTEDPAIR {
    bool       isleft, issigned;
    X86OPERAND to, from;

    const char *single() const { return isleft ? "shl" : issigned ? "sar" : "shr"; }
    const char *both() const { return isleft ? "shld" : "shrd"; }

    // For shifts of 32 and more, where the giving half has nothing left: it is filled with the
    // sign, or with zeros when shifting left or unsigned.
    void empty() const {
        if( !isleft && issigned ) X86OP("sar", WORD, from, signshift(WORD));
        else X86OP("mov", WORD, from, X86NUMBER(0));
    }
    void shift(const X86OPERAND &count) const {
        // The receiving half goes first, while the bits are still in the other one. Left by 4,
        // with 0 in the high half and 0xF0000001 in the low one, gives 0xF and 0x10.
        X86OP(both(), WORD, to, from, count);
        X86OP(single(), WORD, from, count);
    }
};
}

static void shiftpairby(SHIFTEDPAIR pair, int count) {
    if( count < HALFBITS ) return pair.shift(X86NUMBER(count));
    // From 32 on, the receiving half is made of the other half alone. Left by 40: high takes low,
    // low becomes 0, and high moves on by 8. At exactly 32 the move is enough.
    X86OP("mov", WORD, pair.to, pair.from);
    pair.empty();
    if( count > HALFBITS ) X86OP(pair.single(), WORD, pair.to, X86NUMBER(count - HALFBITS));
}

static void shiftpair(const EMITNODE &node, SHIFTEDPAIR pair) {
    // Counts are taken modulo 64: 70 shifts by 6.
    if( node.b->kind == VREG_IMM ) return shiftpairby(pair, int(node.b->value.i & (2 * HALFBITS - 1)));
    withcount(node, [&](const X86OPERAND &count) {
        const std::string small = SYMBMAKELABELNAME();
        pair.shift(count);
        // A count of 40 has shifted by 8 so far. Bit 5 is set, so the half moves across, which
        // makes up for the missing 32. With the bit clear, as in 8 or 70, the work is already
        // done.
        X86OP("test", WORD, count, X86NUMBER(HALFBITS));  // the processor takes the count modulo 32
        X86JUMP("je", small);
        X86OP("mov", WORD, pair.to, pair.from);
        pair.empty();
        X86LABEL(small);
    });
}

// In two registers, neither of them ecx: those of the value, or others that are saved around the shift
static void shiftlong(const EMITNODE &node, bool isleft) {
    const X86OPERAND low = lowof(node.a), high = highof(node.a);
    const auto shift = [&](const X86OPERAND &lowreg, const X86OPERAND &highreg) {
        // Going left, the high half receives bits from the low one; going right, it is the
        // reverse.
        shiftpair(node, { isleft, issigned(node.a), isleft ? highreg : lowreg, isleft ? lowreg : highreg });
    };
    const bool needsecx = node.b->kind != VREG_IMM;
    // A constant count does not use ecx, so a value that lives there may stay.
    if( isregister(low) && !(needsecx && (low.reg == RCX || high.reg == RCX)) ) return shift(low, high);

    const BORROWEDREG lowcopy(node, false, bitof(RCX));
    // The first copy's register is excluded, or both halves could end up in the same one.
    const BORROWEDREG highcopy(node, false, bitof(RCX) | bitof(lowcopy.reg));
    X86OP("mov", WORD, lowcopy, low);
    X86OP("mov", WORD, highcopy, high);
    shift(lowcopy, highcopy);
    X86OP("mov", WORD, low, lowcopy);
    X86OP("mov", WORD, high, highcopy);
}

void HSHLL(const EMITNODE &node) { shiftlong(node, true); }
void HSHRL(const EMITNODE &node) { shiftlong(node, false); }

// ---- one operand

void HNEGI(const EMITNODE &node) { X86OP("neg", EMITSIZE(node.a), operand(node.a)); }

// The first neg sets the carry unless the low half is 0, and that carry is the borrow from the
// high half. For 1: low 0xFFFFFFFF, high 0 + 1, negated 0xFFFFFFFF, together -1.
void HNEGL(const EMITNODE &node) {
    X86OP("neg", WORD, lowof(node.a));
    X86OP("adc", WORD, highof(node.a), X86NUMBER(0));
    X86OP("neg", WORD, highof(node.a));
}

// ABS and SGN take unsigned numbers for signed ones, too.
void HABSI(const EMITNODE &node) {
    const int         size = EMITSIZE(node.a);
    const BORROWEDREG sign(node, size == 1);
    X86OP("mov", size, sign, operand(node.a));
    // The copy becomes 0 or -1. Xor and sub with 0 change nothing; with -1 they negate: -5 becomes
    // 4, then 5. The lowest number of the type has no positive counterpart and stays as it is.
    X86OP("sar", size, sign, signshift(size));
    X86OP("xor", size, operand(node.a), sign);
    X86OP("sub", size, operand(node.a), sign);
}

void HABSL(const EMITNODE &node) {
    const BORROWEDREG sign(node, false);
    X86OP("mov", WORD, sign, highof(node.a));
    X86OP("sar", WORD, sign, signshift(WORD));
    X86OP("xor", WORD, lowof(node.a), sign);
    X86OP("xor", WORD, highof(node.a), sign);
    // Taking away -1 adds 1 across both halves. For -1 the xor leaves 0 and 0, the low half
    // becomes 1 with a borrow, and the high half gives 0 + 1 - 1 = 0.
    X86OP("sub", WORD, lowof(node.a), sign);
    X86OP("sbb", WORD, highof(node.a), sign);
}

// 0 stays, of all others the lowest bit is set and the rest is the sign.
void HSGNI(const EMITNODE &node) {
    const int         size = EMITSIZE(node.a);
    const X86OPERAND  value = operand(node.a);
    const std::string iszero = SYMBMAKELABELNAME();
    X86OP("cmp", size, value, X86NUMBER(0));
    X86JUMP("je", iszero);
    // -7 becomes -1 and stays so with the lowest bit set; 7 becomes 0 and then 1.
    X86OP("sar", size, value, signshift(size));
    X86OP("or", size, value, X86NUMBER(1));
    X86LABEL(iszero);
}

void HSGNL(const EMITNODE &node) {
    const X86OPERAND  low = lowof(node.a), high = highof(node.a);
    const std::string iszero = SYMBMAKELABELNAME();
    const BORROWEDREG part(node, false);
    X86OP("mov", WORD, part, low);
    // Zero only when both halves are, so one jump tests the whole number without changing it.
    X86OP("or", WORD, part, high);
    X86JUMP("je", iszero);
    // The sign alone is the finished high half; the low one also gets its lowest bit. So 5 gives 0
    // and 1, and -5 gives -1 and -1.
    X86OP("sar", WORD, high, signshift(WORD));
    X86OP("mov", WORD, part, high);
    X86OP("or", WORD, part, X86NUMBER(1));
    X86OP("mov", WORD, low, part);
    X86LABEL(iszero);
}

// ---- comparisons: the flags, then a jump or a value

namespace {
enum CONDITION { COND_EQ, COND_NE, COND_GT, COND_LT, COND_GE, COND_LE };

struct CONDITIONROW {
    const char *jump, *set;                  // of signed numbers
    const char *unsignedjump, *unsignedset;
    // For a > b this is "less", as in b < a. Equality and inequality stay themselves.
    CONDITION   swapped;                     // the same with the operands the other way round
};
}
// Indexed by CONDITION, so the rows must keep the order of that enumeration.
static constexpr CONDITIONROW conditions[] = {
    { "je",  "sete",  "je",  "sete",  COND_EQ },
    { "jne", "setne", "jne", "setne", COND_NE },
    { "jg",  "setg",  "ja",  "seta",  COND_LT },
    { "jl",  "setl",  "jb",  "setb",  COND_GT },
    { "jge", "setge", "jae", "setae", COND_LE },
    { "jle", "setle", "jbe", "setbe", COND_GE },
};

// -1 or 0 from the flags; of a BOOLEAN 1 or 0
static void setvalue(const EMITNODE &node, const char *set) {
    const X86REG result = X86REG(node.a->reg);
    const auto   fill = [&](X86REG byte) {
        // This has to come first: it reads the flags, which the neg below overwrites. It writes a
        // single byte, so the rest of the register is cleared next, and neg turns 1 into -1.
        X86OP(set, 1, X86REGISTER(byte));
        if( isboolean(node.a) ) return;
        X86WIDEN(false, result, WORD, X86REGISTER(byte), 1);
        X86OP("neg", WORD, X86REGISTER(result));
    };
    // Some registers have no name for their lowest byte. The condition then goes through another
    // register and is widened into the result.
    if( GASHASBYTENAME(result) ) return fill(result);
    // one of the operands' will do: they have been compared
    const BORROWEDREG byte({ .freeints = node.freeints }, true);
    fill(byte.reg);
}

static void useflags(const EMITNODE &node, CONDITION condition) {
    const CONDITIONROW &row = conditions[condition];
    // The type of the left operand decides for both. As bytes, 255 is above 1 when unsigned but
    // less than 1 when signed.
    const bool          hassign = issigned(node.b);
    if( node.a ) setvalue(node, hassign ? row.set : row.unsignedset);
    else X86JUMP(hassign ? row.jump : row.unsignedjump, SYMBEMITNAME(node.sym));
}

static void compare(const EMITNODE &node, CONDITION condition) {
    const X86OPERAND left = operand(node.b), right = operand(node.c);
    // Testing a register against itself sets the flags like a comparison with 0, with carry and
    // overflow clear, so all the conditions can still be asked.
    if( isregister(left) && isnumber(right, 0) ) X86OP("test", EMITSIZE(node.b), left, left);
    else X86OP("cmp", EMITSIZE(node.b), left, right);
    useflags(node, condition);
}

void HCEQI(const EMITNODE &node) { compare(node, COND_EQ); }
void HCNEI(const EMITNODE &node) { compare(node, COND_NE); }
void HCGTI(const EMITNODE &node) { compare(node, COND_GT); }
void HCLTI(const EMITNODE &node) { compare(node, COND_LT); }
void HCGEI(const EMITNODE &node) { compare(node, COND_GE); }
void HCLEI(const EMITNODE &node) { compare(node, COND_LE); }

// Equal when both halves are: the second comparison only counts when the first one left nothing to tell.
static void comparehalves(const EMITNODE &node, CONDITION condition) {
    const std::string differ = SYMBMAKELABELNAME();
    X86OP("cmp", WORD, highof(node.b), highof(node.c));
    // The jump arrives with the flags still saying "not equal". This answers only for equality; an
    // order between the numbers needs subtracthalves.
    X86JUMP("jne", differ);
    X86OP("cmp", WORD, lowof(node.b), lowof(node.c));
    X86LABEL(differ);
    useflags(node, condition);
}

// The sign and the borrow of a subtraction tell less from not less; the other two are asked the other way round.
static void subtracthalves(const EMITNODE &node, CONDITION condition) {
    // After the subtraction the zero flag knows only the high halves: 0x100000005 and 0x100000003
    // leave 0 there although they differ. "Greater" and "less or equal" depend on that flag, so
    // they are turned into "less" and "greater or equal" with the operands exchanged.
    const bool     isswapped = condition == COND_GT || condition == COND_LE;
    const GASVREG *left = isswapped ? node.c : node.b, *right = isswapped ? node.b : node.c;
    {
        // Held only within this block, so that the register is given back before useflags, whose
        // jump would skip anything behind it.
        const BORROWEDREG part(node, false);
        if( isregister(lowof(left)) ) {
            X86OP("cmp", WORD, lowof(left), lowof(right));
        } else {
            // An instruction cannot compare memory with memory.
            X86OP("mov", WORD, part, lowof(left));
            X86OP("cmp", WORD, part, lowof(right));
        }
        // A mov leaves the carry alone, so the borrow from the low halves still reaches the sbb.
        // The difference goes to the borrowed register and the operands stay whole.
        X86OP("mov", WORD, part, highof(left));
        X86OP("sbb", WORD, part, highof(right));
    }
    useflags(node, isswapped ? conditions[condition].swapped : condition);
}

void HCEQL(const EMITNODE &node) { comparehalves(node, COND_EQ); }
void HCNEL(const EMITNODE &node) { comparehalves(node, COND_NE); }
void HCGTL(const EMITNODE &node) { subtracthalves(node, COND_GT); }
void HCLTL(const EMITNODE &node) { subtracthalves(node, COND_LT); }
void HCGEL(const EMITNODE &node) { subtracthalves(node, COND_GE); }
void HCLEL(const EMITNODE &node) { subtracthalves(node, COND_LE); }
