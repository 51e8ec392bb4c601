// Addresses, blocks of memory, and what goes to the processor's stack.

#include "backend/x86-32/emit.h"

#include <string>

#include "symbols/linker-name.h"

// Turns the tree's memory nodes into moves, string instructions and pushes. Blocks of up to 16
// bytes are copied or cleared with single moves on the operands themselves. Longer ones have their
// addresses loaded into edi and esi, a rep instruction handles the whole words, and the remaining
// bytes follow from where it stopped. Clearing a number of bytes known only at run time goes byte
// by byte. What is pushed takes up whole words, so shorter pieces from memory are widened in a
// register first.
enum : int { HALFWORD = 2, LARGEST_INLINE = 16 };  // longer blocks come as addresses

// ---- addresses

void HADDROF(const EMITNODE &node) {
    const X86OPERAND memory = operand(node.b);
    const bool       isname = ismemory(memory) && memory.reg == NOREG && memory.index == NOREG;
    // An address without registers is a constant and can be moved as one.
    if( isname ) X86OP("mov", WORD, operand(node.a), X86ADDRESSOF(memory.name, memory.value));
    else X86OP("lea", WORD, operand(node.a), memory);
}

void HDEREF(const EMITNODE &node) { X86OP("mov", WORD, operand(node.a), operand(node.b, DT_UINTEGER)); }

// ---- blocks

// Calls action( offset, size ) for 4 bytes at a time, then 2 and 1.
template<class ACTION>
static void foreachpart(int64_t bytes, ACTION action) {
    int offset = 0;
    // 7 bytes give 4 at 0, 2 at 4 and 1 at 6; 0 bytes give no call.
    for( int size = WORD; size > 0; size /= 2 )
        for( ; bytes - offset >= size; offset += size ) action(offset, size);
}

static void copyinline(const EMITNODE &node) {
    // An odd length ends in a single byte, which needs a register whose lowest byte has a name.
    const BORROWEDREG part(node, node.number % HALFWORD != 0);
    foreachpart(node.number, [&](int offset, int size) {
        X86OP("mov", size, part, operand(node.b, DT_UINTEGER, 0, offset));
        X86OP("mov", size, operand(node.a, DT_UINTEGER, 0, offset), part);
    });
}

static void loadaddresses(const X86OPERAND &edi, const GASVREG *dest, const X86OPERAND &esi, const GASVREG *source) {
    const X86OPERAND to = operand(dest, DT_POINTER), from = operand(source, DT_POINTER);
    if( from.reg == RDI || from.index == RDI ) {
        // Loading edi first would destroy the source's address. On the stack the destination waits
        // until the source has been read.
        X86OP("push", WORD, to);
        X86OP("mov", WORD, esi, from);
        X86OP("pop", WORD, edi);
    } else {
        // The destination may be addressed through esi, so it is read before esi changes.
        X86OP("mov", WORD, edi, to);
        X86OP("mov", WORD, esi, from);
    }
}

void HMEMMOVE(const EMITNODE &node) {
    if( node.number <= LARGEST_INLINE ) return copyinline(node);
    const FIXEDREG ecx(node, RCX), edi(node, RDI), esi(node, RSI);
    loadaddresses(edi, node.a, esi, node.b);
    // 23 bytes make 5 words and a rest of 3. The string instruction leaves esi and edi behind the
    // last word, so offsets for the rest start at 0 again, and ecx has run out and is free to
    // carry it.
    X86OP("mov", WORD, ecx, X86NUMBER(node.number / WORD));
    X86OP("rep movsd", 0);
    foreachpart(node.number % WORD, [&](int offset, int size) {
        X86OP("mov", size, ecx, X86MEMORY(RSI, offset));
        X86OP("mov", size, X86MEMORY(RDI, offset), ecx);
    });
}

static void clearinline(const EMITNODE &node, int64_t bytes) {
    foreachpart(bytes, [&](int offset, int size) {
        X86OP("mov", size, operand(node.a, DT_UINTEGER, 0, offset), X86NUMBER(0));
    });
}

// How much shows when the program runs.
static void clearcounted(const EMITNODE &node) {
    const FIXEDREG eax(node, RAX), ecx(node, RCX), edi(node, RDI);
    // The count may depend on edi and the address on ecx. Pushing the one and popping it after the
    // other is loaded serves both.
    X86OP("push", WORD, operand(node.b, DT_UINTEGER));
    X86OP("mov", WORD, edi, operand(node.a, DT_POINTER));
    X86OP("pop", WORD, ecx);
    X86OP("mov", WORD, eax, X86NUMBER(0));
    X86OP("rep stosb", 0);
}

void HMEMCLEAR(const EMITNODE &node) {
    if( node.b->kind != VREG_IMM ) return clearcounted(node);
    // Taken as unsigned, so a count with the top bit set is a large block and not a negative
    // number.
    const int64_t bytes = uint32_t(node.b->value.i);
    if( bytes <= LARGEST_INLINE ) return clearinline(node, bytes);
    const FIXEDREG eax(node, RAX), ecx(node, RCX), edi(node, RDI);
    // The address comes first, since it may depend on eax or ecx, which are overwritten next.
    X86OP("mov", WORD, edi, operand(node.a, DT_POINTER));
    X86OP("mov", WORD, eax, X86NUMBER(0));
    X86OP("mov", WORD, ecx, X86NUMBER(bytes / WORD));
    X86OP("rep stosd", 0);
    foreachpart(bytes % WORD, [&](int offset, int size) { X86OP("mov", size, X86MEMORY(RDI, offset), eax); });
}

// ---- the stack

void HSTACKALIGN(const EMITNODE &node) {
    // The stack grows downwards: a positive number makes room and a negative one gives it back.
    if( node.number > 0 ) X86OP("sub", WORD, X86REGISTER(RSP), X86NUMBER(node.number));
    else if( node.number < 0 ) X86OP("add", WORD, X86REGISTER(RSP), X86NUMBER(-node.number));
}

// load( register ) fills it. A register that is in use changes places with the value.
template<class LOADER>
static void pushthrough(const EMITNODE &node, LOADER load) {
    const X86REG     reg = scratch(node, false);
    const bool       isbusy = !isfree(node, reg);
    const X86OPERAND value = X86REGISTER(reg);
    if( isbusy ) X86OP("push", WORD, value);
    load(reg);
    // The old contents were pushed to hold the place. The exchange leaves the value on the stack
    // and the register as it was.
    if( isbusy ) X86OP("xchg", WORD, value, X86MEMORY(RSP, 0));
    else X86OP("push", WORD, value);
}

void HPUSHI(const EMITNODE &node) {
    const X86OPERAND value = operand(node.a);
    const int        size = EMITSIZE(node.a);
    // Pushing a shorter variable straight from memory would read the bytes behind it.
    if( !ismemory(value) || size == WORD ) return X86OP("push", WORD, value);
    pushthrough(node, [&](X86REG reg) { X86WIDEN(false, reg, WORD, value, size); });
}

void HPUSHL(const EMITNODE &node) {
    // High half first, so that the low one ends up at the lower address, as in memory.
    X86OP("push", WORD, operand(node.a, DT_INTEGER, 1));
    X86OP("push", WORD, operand(node.a, DT_UINTEGER));
}

// L: push [X$+ecx-4]; sub ecx, 4; jne L
static bool pushinloop(const EMITNODE &node, int bytes) {
    constexpr int LARGEST_UNROLLED = 64;
    // Four bytes before the block, because the counter runs from the length down to 4. For 68
    // bytes the pushes read from offset 64 down to 0, 17 in all.
    X86OPERAND    word = operand(node.a, DT_UINTEGER, 0, -WORD);
    const X86REG  counter = scratch(node, false);
    // The loop needs a free register and a free part in the address to hold it. Otherwise nothing
    // has been written yet and the caller pushes word by word.
    if( bytes <= LARGEST_UNROLLED || word.index != NOREG || !isfree(node, counter) ) return false;
    (word.reg == NOREG ? word.reg : word.index) = counter;
    const std::string next = SYMBMAKELABELNAME();
    X86OP("mov", WORD, X86REGISTER(counter), X86NUMBER(bytes));
    X86LABEL(next);
    X86OP("push", WORD, word);
    X86OP("sub", WORD, X86REGISTER(counter), X86NUMBER(WORD));
    X86JUMP("jne", next);
    return true;
}

// From its end, so that it lies on the stack as it does in memory. Bytes that fill the last word are zero.
void HPUSHUDT(const EMITNODE &node) {
    const int  rest = int(node.number % WORD);
    // The length in whole words, which is also where the rest begins: for 7 bytes, offset 4 and
    // rest 3.
    int        offset = int(node.number) - rest;
    const auto part = [&](int at) { return operand(node.a, DT_UINTEGER, 0, at); };
    if( rest ) {
        pushthrough(node, [&](X86REG reg) {
            const int last = rest == HALFWORD ? HALFWORD : 1;
            // Of 3 bytes the last is loaded first and shifted up by 16 bits. The 2-byte move then
            // fills the lower half and leaves the upper one alone, so the top byte stays 0.
            X86WIDEN(false, reg, WORD, part(offset + rest - last), last);
            if( rest < 3 ) return;
            X86OP("shl", WORD, X86REGISTER(reg), X86NUMBER(8 * HALFWORD));
            X86OP("mov", HALFWORD, X86REGISTER(reg), part(offset));
        });
    }
    if( pushinloop(node, offset) ) return;
    while( (offset -= WORD) >= 0 ) X86OP("push", WORD, part(offset));
}
