// Stores, addresses, and blocks of memory.

#include "backend/x86-64/x64.h"

#include <bit>

#include "core/env.h"
#include "core/error.h"

static bool isregister(const X86OPERAND &operand) { return operand.kind == X86OPERAND::REG; }
// An immediate that carries a name stands for more than its value, so nothing may be decided here
// from the value alone.
static bool isnumber(const X86OPERAND &operand) { return operand.kind == X86OPERAND::IMM && operand.name.empty(); }

// Takes the operand as a copy, so the caller's own keeps its offset and can be used again for the
// next piece.
static X86OPERAND behind(X86OPERAND memory, int64_t bytes) {
    memory.value += bytes;
    return memory;
}

// Moves between any two operands. What one instruction can't do, memory to memory or a wide
// constant to memory, goes through rax, so rax must hold nothing that is still wanted.
void X64MOVE(const X86OPERAND &dest, const X86OPERAND &source, int size) {
    if( isregister(dest) && isnumber(source) ) {
        // This xor changes the flags: a zero must not be loaded between a comparison and the jump
        // that reads it. A constant such as 0xFFFFFFFF fits 32 bits without a sign and takes the
        // 4-byte form below, while -1 with size 8 doesn't and keeps the full one.
        if( source.value == 0 ) return X86OP("xor", 4, dest, dest);
        // which clears the upper half
        return X86OP("mov", source.value == int64_t(uint32_t(source.value)) ? 4 : size, dest, source);
    }
    // An instruction that stores a constant holds 32 bits and extends their sign. -1 fits;
    // 0x80000000 would become negative in 8 bytes, so it takes the way through rax.
    const bool isshort = isnumber(source) && source.value == int32_t(source.value);
    if( isregister(dest) || isregister(source) || isshort ) return X86OP("mov", size, dest, source);
    // Small values are widened while they are read, so that all of eax is written and not just a
    // part of it.
    if( size < 4 ) X86WIDEN(false, RAX, 4, source, size);
    else X86OP("mov", size, X86REGISTER(RAX), source);
    X86OP("mov", size, dest, X86REGISTER(RAX));
}

// ---- blocks

constexpr int VECTORSIZE = 16;

// for( rax = -bytes; rax != 0; rax += 16 ) ...[rax]
template<class STEP>
static void loopover(int64_t bytes, STEP step) {
    const std::string_view again = X64NEWLABEL();
    // The count has to be a positive multiple of 16: the body runs before the first test, and the
    // loop ends when rax hits zero exactly. With 96 bytes rax goes through -96, -80 and so on to
    // -16, which makes six steps.
    X64MOVE(X86REGISTER(RAX), X86NUMBER(-bytes), 8);
    X86LABEL(again);
    step();
    // The jump reads the flags of this addition, so nothing may come between them. The step itself
    // may change flags, but not rax.
    X86OP("add", 8, X86REGISTER(RAX), X86NUMBER(VECTORSIZE));
    X86JUMP("jnz", again);
}

// In a register that rax runs up to. If it is out of the block's reach, the block is told from there.
static X86OPERAND endofblock(X86OPERAND &block, int64_t bytes) {
    const X86REG end = X64TAKE(false);
    // The end must fit the offset of an address. Where it doesn't, the sum is made in registers,
    // and the caller's operand is changed to count back from the end: what follows the loop then
    // has small offsets again.
    if( X64ISINREACH(block.value + bytes) ) {
        X86OP("lea", 8, X86REGISTER(end), behind(block, bytes));
    } else {
        X64LOADADDRESS(end, block);
        X64MOVE(X86REGISTER(RAX), X86NUMBER(bytes), 8);
        X86OP("add", 8, X86REGISTER(end), X86REGISTER(RAX));
        block = X86MEMORY(end, -bytes);
    }
    return { .kind = X86OPERAND::MEM, .reg = end, .index = RAX };
}

static void movevector(const X86OPERAND &dest, const X86OPERAND &source) { X86OP("movups", VECTORSIZE, dest, source); }

static void copylong(X86OPERAND &dest, X86OPERAND &source, int64_t bytes) {
    // Both ends are made before the loop starts, since making one may need rax, which is the
    // loop's counter afterwards.
    const X86OPERAND from = endofblock(source, bytes), to = endofblock(dest, bytes);
    loopover(bytes, [&] {
        movevector(X86REGISTER(XMM0), from);
        movevector(to, X86REGISTER(XMM0));
    });
}

// Writes the instructions for a copy whose length is known, with rax and xmm0 in between. Pieces
// get smaller towards the end: 39 bytes without the loop are 16, 16, 4, 2 and 1, and 24 bytes are
// three words of 8.
void X64COPY(X86OPERAND dest, X86OPERAND source, int64_t bytes) {
    // A processor waits when it reads at once what was written in two parts: short structures go word by word.
    constexpr int64_t SHORTBLOCK = 32;
    int64_t done = 0;
    // The loop takes the whole vectors, and the pieces below start where it stopped. It may
    // rewrite both operands, which are copies that belong to this function.
    if( bytes > X64LONGBLOCK ) copylong(dest, source, done = bytes & -VECTORSIZE);
    int size = bytes > SHORTBLOCK ? VECTORSIZE : 8;
    for( ; done < bytes; done += size ) {
        while( size > bytes - done ) size /= 2;
        const X86OPERAND to = behind(dest, done), from = behind(source, done);
        if( size < VECTORSIZE ) {
            X64MOVE(to, from, size);
        } else {
            movevector(X86REGISTER(XMM0), from);
            movevector(to, X86REGISTER(XMM0));
        }
    }
}

// The last vector may cover some bytes again.
static void clear(X86OPERAND dest, int64_t bytes) {
    // Less than a vector can't be covered by an overlapping one without writing outside the block,
    // so it is cleared in pieces: 7 bytes as 4, 2 and 1.
    if( bytes < VECTORSIZE ) {
        int size = 8;
        for( int64_t done = 0; done < bytes; done += size ) {
            while( size > bytes - done ) size /= 2;
            X86OP("mov", size, behind(dest, done), X86NUMBER(0));
        }
        return;
    }
    X86OP("pxor", VECTORSIZE, X86REGISTER(XMM0), X86REGISTER(XMM0));
    int64_t done = 0;
    if( bytes > X64LONGBLOCK ) {
        done = bytes & -VECTORSIZE;
        const X86OPERAND to = endofblock(dest, done);
        loopover(done, [&] { movevector(to, X86REGISTER(XMM0)); });
    }
    // The last start is pulled back to end with the block: for 40 bytes vectors go to 0, 16 and
    // 24, and bytes 24 to 31 are cleared twice. This needs at least 16 bytes, which the branch
    // above ensures.
    for( ; done < bytes; done += VECTORSIZE )
        movevector(behind(dest, std::min(done, bytes - VECTORSIZE)), X86REGISTER(XMM0));
}

// As many bytes as the program says: rdi, rcx and al belong to the instruction. On Windows rdi is the caller's.
static void clearcounted(VREGREC *dest, VREGREC *count) {
    X64CLEAR(RCX);
    if( !x64.iswindows ) X64CLEAR(RDI);
    const X86OPERAND block = X64POINTEE(dest, 0);
    // The instruction counts with all of rcx, so a smaller count has to be widened to 8 bytes. A
    // count of zero writes nothing.
    X64LOADINT(count, 8, RCX);
    const X86OPERAND saved = x64.iswindows ? X86REGISTER(X64TAKE(false)) : X86OPERAND();
    // The old rdi has to be kept before the next instruction puts the block's address there.
    if( x64.iswindows ) X86OP("mov", 8, saved, X86REGISTER(RDI));
    X86OP("lea", 8, X86REGISTER(RDI), block);
    X86OP("xor", 4, X86REGISTER(RAX), X86REGISTER(RAX));
    X86OP("rep stosb", 0);
    if( x64.iswindows ) X86OP("mov", 8, X86REGISTER(RDI), saved);
}

static void explain(OPCODE op, const VREGREC *dest, const VREGREC *source, int64_t bytes) {
    if( op == OP_MEMCLEAR ) return X64EXPLAIN("memclear " + VREGPRETTY(dest), dest, source);
    X64EXPLAIN("memcopy " + VREGPRETTY(dest) + " <= " + VREGPRETTY(source), dest, source);
    X86COMMENT("nb bytes=" + std::to_string(bytes));
}

// Both operands hold addresses, except that for a clear the source is the number of bytes and the
// last parameter isn't read. A constant number gives stores of fixed size, any other the counted
// instruction.
void X64EMITMEM(OPCODE op, VREGREC *dest, VREGREC *source, int64_t bytes) {
    if( env.outputkept ) explain(op, dest, source, bytes);
    X64BEGIN();
    if( op == OP_MEMMOVE ) {
        const X86OPERAND from = X64POINTEE(source, 0), to = X64POINTEE(dest, 0);
        X64COPY(to, from, bytes);
    } else if( op != OP_MEMCLEAR ) {
        ERRPOSTINTERNAL("_EMITMEM");
    } else if( source->kind == VREG_IMM ) {
        clear(X64POINTEE(dest, 0), source->value.i);
    } else {
        clearcounted(dest, source);
    }
    // The memory operands above may be built on registers of these two, so they are given up after
    // the last instruction that uses them.
    X64DROP(source);
    X64DROP(dest);
}

// ---- stores

static bool isscalar(const VREGREC *vreg) {
    const DTCLASS cls = DTYPEROWOF(vreg->type).cls;
    return cls == DTCLASS_INTEGER || cls == DTCLASS_FLOAT || DTYPEISPTR(vreg->type);
}

// The pattern of a single is returned with its sign extended, so that it fits a stored constant:
// -2.0 is 0xC0000000 and becomes -1073741824.
static int64_t bitsof(const VREGREC *real) {
    return X64SIZEOF(real) == 4 ? std::bit_cast<int32_t>(float(real->value.f)) : real->value.i;
}

// Brings a real into the given register, and writes nothing if it is there already.
void X64LOADREAL(VREGREC *vreg, X86REG reg) {
    const X86OPERAND source = X64FLOAT(vreg, reg);
    if( isregister(source) && source.reg == reg ) return;
    X86OP(isregister(source) ? "movaps" : X64SIZEOF(vreg) == 4 ? "movss" : "movsd", X64SIZEOF(vreg),
          X86REGISTER(reg), source);
}

void X64STOREREAL(const X86OPERAND &dest, VREGREC *vreg) {
    const int        size = X64SIZEOF(vreg);
    // A constant is stored as the integer with the same bits, without a vector register. The
    // double 0.0 is a short constant; 1.0 has bits only in its upper half and goes through rax.
    const X86OPERAND source = vreg->kind == VREG_IMM ? X86NUMBER(bitsof(vreg)) : X64FLOAT(vreg, XMM0);
    if( isregister(source) ) X86OP(size == 4 ? "movss" : "movsd", size, dest, source);
    else X64MOVE(dest, source, size);
}

static void storeinteger(const X86OPERAND &dest, VREGREC *vreg, DTYPE type) {
    // A constant stored to a boolean becomes 0 or 1, so -1 is written as 1. Other values are
    // stored as they are.
    const bool isconstant = vreg->kind == VREG_IMM && DTYPEPLAIN(type) == DT_BOOLEAN;
    X64MOVE(dest, isconstant ? X86NUMBER(vreg->value.i != 0) : X64SOURCE(vreg, X64SIZEOF(type)), X64SIZEOF(type));
}

void X64EMITSTORE(VREGREC *dest, VREGREC *source) {
    if( env.outputkept ) X64EXPLAIN("store " + VREGPRETTY(dest) + " := " + VREGPRETTY(source), dest, source);
    X64BEGIN(isscalar(dest) ? source : nullptr);
    const X86OPERAND place = X64ADDRESS(dest);
    if( !isscalar(dest) ) X64COPY(place, X64ADDRESS(source), SYMBCALCLEN(dest->type, dest->subtype));
    else if( X64ISFLOAT(dest) ) X64STOREREAL(place, source);
    else storeinteger(place, source, dest->type);
    X64CHANGED(dest);
    X64DROP(source);
    X64DROP(dest);
}

// ---- addresses

void X64EMITADDR(OPCODE op, VREGREC *source, VREGREC *result) {
    if( env.outputkept )
        X64EXPLAIN((op == OP_ADDROF ? "addrof " : "deref ") + VREGPRETTY(source), source, nullptr, result);
    X64BEGINWITHOUTRAX();
    const bool isvalue = op == OP_DEREF && source->kind != VREG_IMM && source->kind != VREG_OFS;
    // If the result can be bound this way, no instruction is written and the work ends here.
    if( isvalue && X64BINDPARAMETER(result, source) ) return;
    if( isvalue ) {
        const X86OPERAND pointer = X64SOURCE(source, 8);
        // The source is given up before the result takes a register, so both may share one: the
        // move reads it before it writes.
        X64DROP(source);
        return X86OP("mov", 8, X86REGISTER(X64TAKEFOR(result)), pointer);
    }
    // Here the address is known as an operand, and the result is bound to it instead of being
    // loaded at once.
    const X86OPERAND memory = op == OP_DEREF ? X64POINTEE(source, 0) : X64ADDRESS(source);
    X64DROP(source);
    X64BINDADDRESS(result, memory);
}
