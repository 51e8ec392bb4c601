// Nodes reach their handlers, which write instructions at once.
//
// What depends on the whole procedure, its saved registers and its frame, stands in its first lines alone, and
// those are written last: so no node has to be kept.

#include "backend/x86-32/emit.h"

#include <iterator>

#include "core/env.h"
#include "core/error.h"

EMITSTATE emit;

static constexpr EMITHANDLER x87handlers[] = {
#define EMITROW(op, x87, sse) x87,
#include "backend/x86-32/emit-op.inc"
#undef EMITROW
};
static constexpr EMITHANDLER ssehandlers[] = {
#define EMITROW(op, x87, sse) sse,
#include "backend/x86-32/emit-op.inc"
#undef EMITROW
};
static constexpr const char *names[] = {
#define EMITROW(op, x87, sse) "EMITOP_" #op,
#include "backend/x86-32/emit-op.inc"
#undef EMITROW
};
static_assert(std::size(x87handlers) == EMITOP_COUNT);

void HMISSING(const EMITNODE &node) { ERRPOSTINTERNAL(names[node.op]); }

void EMITSTARTUP() {
    emit = {};
    emit.handlers = env.backendbits & BACKEND_X87 ? x87handlers : ssehandlers;
}

void EMITSHUTDOWN() { emit = {}; }

// ---- operands with the registers that they are in now

namespace {
struct OPERANDCOPIES {
    enum : int { MAX_COPIES = 9 };  // three operands, each with a high half or an index
    GASVREG room[MAX_COPIES];
    int     count = 0;

    GASVREG *add(const GASVREG *vreg) {
        if( !vreg ) return nullptr;
        GASVREG *copy = &room[count++];
        *copy = *vreg;
        if( vreg->kind == VREG_REG && vreg->reg >= 0 ) {
            const X86REG reg = GASREGCLASS(GASISFLOAT(vreg->type)).hardware(vreg->reg);
            copy->reg = reg;
            if( reg < XMM0 ) emit.usedregs |= 1u << reg;
        }
        copy->aux = add(vreg->high());
        copy->index = add(vreg->pointer());
        return copy;
    }
};
}

void EMITAPPEND(EMITNODE node) {
    OPERANDCOPIES copies;
    node.freeints = uint8_t(GASREGCLASS(false).free());
    node.freefloats = uint8_t(GASREGCLASS(true).free());
    node.a = copies.add(node.a);
    node.b = copies.add(node.b);
    node.c = copies.add(node.c);
    emit.handlers[node.op](node);
}
