// From virtual registers to the operands of instructions, and registers that a handler may use beside them.

#include "backend/x86-32/emit.h"

#include "backend/x86/data.h"
#include "symbols/linker-name.h"

// ---- operands

// Without the bits that have no room: assemblers warn of them.
static int64_t constant(int64_t value, DTYPE type) {
    // A truth value becomes 0 or 1 before any cutting; cut to a byte first, 256 would turn into
    // false.
    if( type == DT_BOOLEAN ) return value != 0;
    switch( DTYPETB[type].size ) {
    // The bits that stay are read as signed, so 255 in one byte becomes -1.
    case 1:  return int8_t(value);
    case 2:  return int16_t(value);
    default: return int32_t(value);
    }
}

// X$, or a place in the frame
static X86OPERAND placeof(const GASVREG *vreg) {
    if( vreg->inframe ) return X86MEMORY(RBP, 0);
    if( !vreg->sym ) return X86MEMORY(NOREG, 0);
    if( vreg->sym->kind == SYMB_VAR && X86ISINFRAME(vreg->sym) ) return X86MEMORY(RBP, 0);
    return X86MEMORY(SYMBEMITNAME(vreg->sym), 0);
}

// An index times 3, 5 or 9 takes both registers that an address can have.
static void addindex(X86OPERAND &memory, const GASVREG *index, int64_t factor) {
    const X86REG reg = X86REG(index->reg);
    if( index->kind == VREG_IMM ) {
        // A known index needs no register: 5 times 8 just adds 40 to the displacement.
        memory.value += int32_t(index->value.i) * factor;
    } else if( factor == 1 && memory.reg == NOREG ) {
        memory.reg = reg;
    } else {
        // Factor 5 becomes reg + reg * 4, so it fits only a place that has no base register yet.
        // Other factors go into the scale as they are.
        const bool isodd = factor == 3 || factor == 5 || factor == 9;
        if( isodd ) memory.reg = reg;
        memory.index = reg;
        memory.scale = uint8_t(isodd ? factor - 1 : factor);
    }
}

static X86OPERAND memory(const GASVREG *vreg, int64_t offset) {
    X86OPERAND place = placeof(vreg);
    if( vreg->index ) addindex(place, vreg->pointer(), vreg->mult);
    // Addresses wrap at 32 bits, so the sum may be cut to that size.
    place.value = int32_t(place.value + vreg->ofs + offset);
    return place;
}

// With `half` set, the upper 32 bits of a pair are meant: the register or number of high(), or
// memory one WORD further on. `offset` counts for memory only.
X86OPERAND operand(const GASVREG *vreg, DTYPE type, int half, int offset) {
    switch( vreg->kind ) {
    case VREG_REG: return X86REGISTER(X86REG(half ? vreg->high()->reg : vreg->reg));
    case VREG_IMM: return X86NUMBER(constant(half ? vreg->high()->value.i : vreg->value.i, type));
    case VREG_OFS: return X86ADDRESSOF(SYMBEMITNAME(vreg->sym), vreg->ofs);
    default:       return memory(vreg, offset + half * WORD);
    }
}

// ---- registers beside the operands

static bool usesreg(const GASVREG *vreg, X86REG reg) {
    // The recursion also finds registers that hold an upper half or an index, and ends at null.
    if( !vreg ) return false;
    return (vreg->kind == VREG_REG && vreg->reg == reg) || usesreg(vreg->high(), reg) || usesreg(vreg->pointer(), reg);
}

static bool usesreg(const EMITNODE &node, X86REG reg) {
    return usesreg(node.a, reg) || usesreg(node.b, reg) || usesreg(node.c, reg);
}

// The caller's registers count only once the procedure saves them.
bool isfree(const EMITNODE &node, X86REG reg) {
    if( GASSURVIVESCALL(reg) && !(emit.usedregs >> reg & 1) ) return false;
    return node.freeints >> reg & 1;
}

// Prefers a register that isfree() accepts, then one that holds nothing but still belongs to the
// caller, and last a busy one, which BORROWEDREG has to push. The result is NOREG if operands and
// `avoid` rule out all of them.
X86REG scratch(const EMITNODE &node, bool hasbytename, unsigned avoid) {
    X86REG unsaved = NOREG, busy = NOREG;
    for( const X86REG reg : handedout ) {
        if( usesreg(node, reg) || (avoid >> reg & 1) || (hasbytename && !GASHASBYTENAME(reg)) ) continue;
        if( isfree(node, reg) ) return reg;
        (node.freeints >> reg & 1 ? unsaved : busy) = reg;
    }
    if( unsaved == NOREG ) return busy;
    // The prologue is written after the body, so marking the register here is enough to have it
    // saved. From then on isfree() accepts it.
    emit.usedregs |= 1u << unsaved;
    return unsaved;
}

// Code emitted during the object's life must leave esp where it found it, or the pop at the end
// fetches something else.
BORROWEDREG::BORROWEDREG(const EMITNODE &node, bool hasbytename, unsigned avoid)
    : reg(scratch(node, hasbytename, avoid)), issaved(!isfree(node, reg)) {
    if( issaved ) X86OP("push", WORD, X86REGISTER(reg));
}

BORROWEDREG::~BORROWEDREG() {
    if( issaved ) X86OP("pop", WORD, X86REGISTER(reg));
}

// A register that gets the result is not saved, since the pop would overwrite that result. Whether
// an operand lies in the register is not checked here; the handler has to see to it.
FIXEDREG::FIXEDREG(const EMITNODE &node, X86REG reg, bool isresult)
    : X86OPERAND(X86REGISTER(reg)), issaved(!isresult && !(node.freeints >> reg & 1)) {
    emit.usedregs |= 1u << reg;
    if( issaved ) X86OP("push", WORD, *this);
}

FIXEDREG::~FIXEDREG() {
    if( issaved ) X86OP("pop", WORD, *this);
}
