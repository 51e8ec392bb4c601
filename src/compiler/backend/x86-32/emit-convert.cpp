// Integers and BOOLEANs on their way to registers and memory, which converts them.
//
// In memory a BOOLEAN is 0 or 1, as a number it is 0 or -1.

#include "backend/x86-32/emit.h"

// ---- up to 32 bits

// Of a wider value this is the low part. A register never keeps a part of what it held before.
void HLOADI2I(const EMITNODE &node) {
    const X86OPERAND source = operand(node.b, node.a->type);
    const int        size = EMITSIZE(node.a), sourcesize = EMITSIZE(node.b);
    const X86REG     dest = X86REG(node.a->reg);
    // The whole register is copied even when the destination is narrower, so bits above its size
    // can hold leftovers. Code that needs more than the low bytes must widen first.
    if( isconstant(source) || (isregister(source) && size <= sourcesize) )
        return X86OP("mov", WORD, X86REGISTER(dest), source);
    // The source's type picks the extension: byte 0xFF becomes -1 if signed, 255 if not. The other
    // branch is left with memory sources, whose low bytes come first, so reading only size bytes
    // at the same address truncates.
    if( size > sourcesize ) X86WIDEN(issigned(node.b), dest, WORD, source, sourcesize);
    else X86WIDEN(false, dest, WORD, source, size);
}

// On x86-32 ESI and EDI, for instance, have no name for their low byte, so a one-byte store from
// them goes through a borrowed register that has one.
static void storelowpart(const EMITNODE &node, const X86OPERAND &dest, X86REG source, int size) {
    if( size > 1 || GASHASBYTENAME(source) ) return X86OP("mov", size, dest, X86REGISTER(source));
    const BORROWEDREG named(node, true);
    X86OP("mov", WORD, named, X86REGISTER(source));
    X86OP("mov", size, dest, named);
}

void HSTOREI2I(const EMITNODE &node) {
    const X86OPERAND dest = operand(node.a), source = operand(node.b, node.a->type);
    const int        size = EMITSIZE(node.a), sourcesize = EMITSIZE(node.b);
    if( isconstant(source) ) return X86OP("mov", size, dest, source);
    // Widens the source in its own register. Its value under its own type stays the same, so later
    // uses of node.b still hold.
    if( size > sourcesize ) X86WIDEN(issigned(node.b), source.reg, WORD, source, sourcesize);
    storelowpart(node, dest, source.reg, size);
}

void HLOADL2I(const EMITNODE &node) { HLOADI2I(node); }
void HSTOREL2I(const EMITNODE &node) { HSTOREI2I(node); }
void HMOVI(const EMITNODE &node) { X86OP("mov", WORD, operand(node.a), operand(node.b)); }

// ---- 64 bits

static void storeconstant(const EMITNODE &node) {
    const X86OPERAND low = operand(node.b, DT_UINTEGER);
    // The high half repeats the sign: signed -5 is stored as 0xFFFFFFFB and -1. An unsigned
    // constant, or one that isn't VREG_IMM, gets a high half of 0.
    const bool       isnegative = issigned(node.b) && operand(node.b).value < 0 && node.b->kind == VREG_IMM;
    X86OP("mov", WORD, lowof(node.a), low);
    X86OP("mov", WORD, highof(node.a), X86NUMBER(isnegative ? -1 : 0));
}

void HLOADI2L(const EMITNODE &node) {
    const X86OPERAND source = operand(node.b), low = lowof(node.a), high = highof(node.a);
    if( isconstant(source) ) return storeconstant(node);
    // This is the only read of the source, and it comes before high is written, so the source may
    // share a register with either half.
    X86WIDEN(issigned(node.b), low.reg, WORD, source, EMITSIZE(node.b));
    if( !issigned(node.b) ) return X86OP("mov", WORD, high, X86NUMBER(0));
    // cdq copies the sign of EAX through EDX, so it fits this pair only. Other pairs copy low and
    // shift the sign bit across the whole word.
    if( low.reg == RAX && high.reg == RDX ) return X86OP("cdq", 0);
    X86OP("mov", WORD, high, low);
    X86OP("sar", WORD, high, signshift(WORD));
}

void HSTOREI2L(const EMITNODE &node) {
    const X86OPERAND source = operand(node.b);
    if( isconstant(source) ) return storeconstant(node);
    const int size = EMITSIZE(node.b);
    if( size < WORD ) X86WIDEN(issigned(node.b), source.reg, WORD, source, size);
    X86OP("mov", WORD, lowof(node.a), source);
    if( !issigned(node.b) ) return X86OP("mov", WORD, highof(node.a), X86NUMBER(0));
    // The shift destroys what it works on, so the sign is made in a borrowed register and node.b
    // keeps its value. Unsigned sources have returned by now and borrow nothing.
    const BORROWEDREG sign(node, false);
    X86OP("mov", WORD, sign, source);
    X86OP("sar", WORD, sign, signshift(WORD));
    X86OP("mov", WORD, highof(node.a), sign);
}

// True if writing reg would spoil operand, be it that register itself or an address using it. A
// destination in memory gives false.
static bool reads(const X86OPERAND &operand, const X86OPERAND &reg) {
    return isregister(reg) && (operand.reg == reg.reg || operand.index == reg.reg);
}

// The half that the first move would overwrite goes first; halves that change places do so at once.
static void movepair(const EMITNODE &node) {
    const X86OPERAND low = lowof(node.a), high = highof(node.a), fromlow = lowof(node.b), fromhigh = highof(node.b);
    // If EAX is the new low half and also holds the old high half, or is the base of the source's
    // address, high must be loaded before low is written.
    const bool highfirst = reads(fromhigh, low);
    if( highfirst && reads(fromlow, high) ) return X86OP("xchg", WORD, low, high);
    if( highfirst ) X86OP("mov", WORD, high, fromhigh);
    X86OP("mov", WORD, low, fromlow);
    if( !highfirst ) X86OP("mov", WORD, high, fromhigh);
}

void HLOADL2L(const EMITNODE &node) { movepair(node); }
void HSTOREL2L(const EMITNODE &node) { movepair(node); }

// ---- from a BOOLEAN

// 0 or -1 in that register
static void loadtruth(X86REG dest, const X86OPERAND &source) {
    if( isconstant(source) ) return X86OP("mov", WORD, X86REGISTER(dest), X86NUMBER(-source.value));
    // A BOOLEAN counts only in its low byte, so the rest is cleared before neg works on all 32
    // bits: 1 becomes 0xFFFFFFFF, 0 stays 0.
    X86WIDEN(false, dest, WORD, source, 1);
    X86OP("neg", WORD, X86REGISTER(dest));
}

void HLOADB2I(const EMITNODE &node) { loadtruth(X86REG(node.a->reg), operand(node.b)); }

void HLOADB2L(const EMITNODE &node) {
    loadtruth(lowof(node.a).reg, operand(node.b));
    // 0 and -1 have the same bits in both halves, so a copy is enough.
    X86OP("mov", WORD, highof(node.a), lowof(node.a));
}

void HSTOREB2I(const EMITNODE &node) {
    const X86OPERAND source = operand(node.b);
    const int        size = EMITSIZE(node.a);
    if( isconstant(source) ) return X86OP("mov", size, operand(node.a), X86NUMBER(-source.value));
    // Negating in a borrowed register leaves the source as 0 or 1. It needs a byte name because
    // size may be 1.
    const BORROWEDREG truth(node, true);
    loadtruth(truth.reg, source);
    X86OP("mov", size, operand(node.a), truth);
}

void HSTOREB2L(const EMITNODE &node) {
    // Both stores are 32 bits wide, so any register will do, and one loadtruth serves both halves.
    // Constants take this way too.
    const BORROWEDREG truth(node, false);
    loadtruth(truth.reg, operand(node.b));
    X86OP("mov", WORD, lowof(node.a), truth);
    X86OP("mov", WORD, highof(node.a), truth);
}

// ---- to a BOOLEAN

static void movebyte(const EMITNODE &node, const X86OPERAND &source) { X86OP("mov", 1, operand(node.a), source); }

void HLOADB2B(const EMITNODE &node) { movebyte(node, operand(node.b)); }
void HSTOREB2B(const EMITNODE &node) { movebyte(node, operand(node.b)); }

void HLOADI2B(const EMITNODE &node) {
    const X86OPERAND source = operand(node.b);
    const int        size = EMITSIZE(node.b);
    // A VREG_OFS constant counts as true without a look at its value.
    if( isconstant(source) ) return movebyte(node, X86NUMBER(node.b->kind == VREG_OFS || source.value != 0));
    // The comparison covers the source's full size and no more: a 16-bit 256 is true though its
    // low byte is 0, and leftovers above that size don't count.
    if( isregister(source) ) X86OP("test", size, source, source);
    else X86OP("cmp", size, source, X86NUMBER(0));
    X86OP("setne", 1, operand(node.a));
}

// setne can write its byte to memory as well as to a register, so the load code serves here too.
void HSTOREI2B(const EMITNODE &node) { HLOADI2B(node); }

static bool isconstantpair(const GASVREG *vreg) { return vreg->kind == VREG_IMM; }
// Either half can make the value true: 0x100000000 has a low half of 0 and a high half of 1, which
// gives 1.
static X86OPERAND constanttruth(const GASVREG *vreg) { return X86NUMBER((vreg->value.i | vreg->aux->value.i) != 0); }

static void joinhalves(const X86OPERAND &reg, const GASVREG *source) {
    X86OP("mov", WORD, reg, lowof(source));
    X86OP("or", WORD, reg, highof(source));
}

void HLOADL2B(const EMITNODE &node) {
    if( isconstantpair(node.b) ) return movebyte(node, constanttruth(node.b));
    joinhalves(X86REGISTER(X86REG(node.a->reg)), node.b);
    X86OP("setne", 1, operand(node.a));
}

void HSTOREL2B(const EMITNODE &node) {
    if( isconstantpair(node.b) ) return movebyte(node, constanttruth(node.b));
    // The or needs a register it can overwrite, and the destination is in memory. Its zero flag,
    // set only if both halves are 0, feeds the setne, so nothing that changes flags may come
    // between.
    const BORROWEDREG halves(node, false);
    joinhalves(halves, node.b);
    X86OP("setne", 1, operand(node.a));
}
