// The queue becomes instructions: operands go to registers, results take over the left operand's, and a register
// is free again behind the last entry that needs its value.
//
// The tree uses a value once, so an operation may always overwrite its left operand. Nothing crosses a flush.
// Within one, code can be jumped over only where labels are queued: what happens there to values from outside
// would be true on one path alone, so they are in the frame before the jump.

#include "backend/x86-32/emit.h"

#include <algorithm>

#include "core/env.h"
#include "core/error.h"
#include "symbols/proc.h"

// State of the flush that is running. It is shared because the register classes call back into
// GASISOPERAND, GASLOADINTO and GASSPILL, which have to know the current entry and the frame
// without being handed them.
static struct {
    int              entry;        // being lowered
    int64_t          frame;        // bytes below ebp that are in use: the variables, then values
    std::vector<int> freeplaces[2];  // their offsets: of 4 and 8 bytes

    // An argument that waits in the frame until its call, which needs ecx and edx
    struct REGARG { int level, reg; GASVREG value; };
    // Works as a stack: a nested call's arguments lie behind those of the call around it, and
    // loadregargs takes them from the back.
    std::vector<REGARG> regargs;
} lowering;

static const GASENTRY &entry() { return gas.queue[size_t(lowering.entry)]; }

static bool usessse() { return !(env.backendbits & BACKEND_X87); }
// The comparison is strict: a value whose last use is entry 5 is dead already while entry 5 is
// lowered. That lets handover give its register to the result, and drop release it at the end of
// the same entry.
static bool islive(const GASVREG *vreg) { return vreg->lastuse > lowering.entry; }
static bool isreg(const GASVREG *vreg) { return vreg->kind == VREG_REG; }
static bool ismemory(const GASVREG *vreg) {
    return vreg->kind == VREG_VAR || vreg->kind == VREG_IDX || vreg->kind == VREG_PTR;
}
static bool isfloat(const GASVREG *vreg) { return GASISFLOAT(vreg->type); }
static bool ispair(const GASVREG *vreg) { return GASISPAIR(vreg->type); }
// For a pair this is the size of one half, since each half gets a register of its own.
static int  sizeofreg(const GASVREG *vreg) {
    return ispair(vreg) ? DTYPETB[DT_INTEGER].size : DTYPETB[vreg->type].size;
}

static REGCLASS &classof(const GASVREG *vreg) { return GASREGCLASS(isfloat(vreg)); }

// ---- the operations for a type

namespace {
// By the type that decides: an integer, floating point, a 64-bit integer
struct OPERATION { EMITOP integer, real, pair; };
}
// The same value as EMITNODE's default op. The handler tables end before it, so it must not get to
// EMITAPPEND.
static constexpr EMITOP none = EMITOP_COUNT;

// `none` marks a type that the operation has no node for: OP_DIV of two integers, for example,
// ends as an internal error in emitoperation.
static OPERATION operationof(OPCODE op) {
    switch( op ) {
    case OP_ADD:      return { EMITOP_ADDI, EMITOP_ADDF, EMITOP_ADDL };
    case OP_SUB:      return { EMITOP_SUBI, EMITOP_SUBF, EMITOP_SUBL };
    case OP_MUL:      return { EMITOP_MULI, EMITOP_MULF, EMITOP_MULL };
    case OP_DIV:      return { none, EMITOP_DIVF, none };
    case OP_INTDIV:   return { EMITOP_INTDIVI, none, none };
    case OP_MOD:      return { EMITOP_MODI, none, none };
    case OP_AND:      return { EMITOP_ANDI, none, EMITOP_ANDL };
    case OP_OR:       return { EMITOP_ORI, none, EMITOP_ORL };
    case OP_XOR:      return { EMITOP_XORI, none, EMITOP_XORL };
    case OP_EQV:      return { EMITOP_EQVI, none, EMITOP_EQVL };
    case OP_IMP:      return { EMITOP_IMPI, none, EMITOP_IMPL };
    case OP_SHL:      return { EMITOP_SHLI, none, EMITOP_SHLL };
    case OP_SHR:      return { EMITOP_SHRI, none, EMITOP_SHRL };
    case OP_ATAN2:    return { none, EMITOP_ATN2F, none };

    case OP_EQ:       return { EMITOP_CEQI, EMITOP_CEQF, EMITOP_CEQL };
    case OP_GT:       return { EMITOP_CGTI, EMITOP_CGTF, EMITOP_CGTL };
    case OP_LT:       return { EMITOP_CLTI, EMITOP_CLTF, EMITOP_CLTL };
    case OP_NE:       return { EMITOP_CNEI, EMITOP_CNEF, EMITOP_CNEL };
    case OP_GE:       return { EMITOP_CGEI, EMITOP_CGEF, EMITOP_CGEL };
    case OP_LE:       return { EMITOP_CLEI, EMITOP_CLEF, EMITOP_CLEL };

    case OP_NOT:      return { EMITOP_NOTI, none, EMITOP_NOTL };
    case OP_NEG:      return { EMITOP_NEGI, EMITOP_NEGF, EMITOP_NEGL };
    case OP_ABS:      return { EMITOP_ABSI, EMITOP_ABSF, EMITOP_ABSL };
    case OP_SGN:      return { EMITOP_SGNI, EMITOP_SGNF, EMITOP_SGNL };
    case OP_HADD:     return { none, EMITOP_HADDF, none };
    case OP_SWZREP:   return { none, EMITOP_SWZREP, none };
    case OP_SIN:      return { none, EMITOP_SIN, none };
    case OP_ASIN:     return { none, EMITOP_ASIN, none };
    case OP_COS:      return { none, EMITOP_COS, none };
    case OP_ACOS:     return { none, EMITOP_ACOS, none };
    case OP_TAN:      return { none, EMITOP_TAN, none };
    case OP_ATAN:     return { none, EMITOP_ATAN, none };
    case OP_SQRT:     return { none, EMITOP_SQRT, none };
    case OP_RSQRT:    return { none, EMITOP_RSQRT, none };
    case OP_RCP:      return { none, EMITOP_RCP, none };
    case OP_LOG:      return { none, EMITOP_LOG, none };
    case OP_EXP:      return { none, EMITOP_EXP, none };
    case OP_FLOOR:    return { none, EMITOP_FLOOR, none };
    case OP_FIX:      return { none, EMITOP_FIX, none };
    case OP_FRAC:     return { none, EMITOP_FRAC, none };
    case OP_CONVFD2FS: return { none, EMITOP_CONVD2S, none };
    default:          return { none, none, none };
    }
}

// The deciding vreg is the left operand, not the result: comparing two doubles may give an
// integer, yet it needs the floating-point node.
static EMITOP choose(const OPERATION &operation, const GASVREG *vreg) {
    return isfloat(vreg) ? operation.real : ispair(vreg) ? operation.pair : operation.integer;
}

static void emitoperation(OPCODE op, EMITNODE node, const GASVREG *decider) {
    node.op = choose(operationof(op), decider);
    if( node.op == none ) return ERRPOSTINTERNAL(ASTOPINFOTB[op].name);
    EMITAPPEND(node);
}

namespace {
// Loads and stores convert, and only they know booleans. By destination, then by source
enum MOVECLASS { MOVE_INTEGER, MOVE_FLOAT, MOVE_PAIR, MOVE_BOOLEAN, MOVE_COUNT };
}

// The order of rows and columns is that of MOVECLASS, so both must change together. A 64-bit
// integer that is loaded as floating point is loads[MOVE_FLOAT][MOVE_PAIR], which is
// EMITOP_LOADL2F.
static constexpr EMITOP loads[MOVE_COUNT][MOVE_COUNT] = {
    { EMITOP_LOADI2I, EMITOP_LOADF2I, EMITOP_LOADL2I, EMITOP_LOADB2I },
    { EMITOP_LOADI2F, EMITOP_LOADF2F, EMITOP_LOADL2F, EMITOP_LOADB2F },
    { EMITOP_LOADI2L, EMITOP_LOADF2L, EMITOP_LOADL2L, EMITOP_LOADB2L },
    { EMITOP_LOADI2B, EMITOP_LOADF2B, EMITOP_LOADL2B, EMITOP_LOADB2B },
};
static constexpr EMITOP stores[MOVE_COUNT][MOVE_COUNT] = {
    { EMITOP_STOREI2I, EMITOP_STOREF2I, EMITOP_STOREL2I, EMITOP_STOREB2I },
    { EMITOP_STOREI2F, EMITOP_STOREF2F, EMITOP_STOREL2F, EMITOP_STOREB2F },
    { EMITOP_STOREI2L, EMITOP_STOREF2L, EMITOP_STOREL2L, EMITOP_STOREB2L },
    { EMITOP_STOREI2B, EMITOP_STOREF2B, EMITOP_STOREL2B, EMITOP_STOREB2B },
};

static MOVECLASS moveclass(const GASVREG *vreg) {
    // Asked first, as a boolean would otherwise pass for an integer and lose its own conversions.
    if( vreg->type == DT_BOOLEAN ) return MOVE_BOOLEAN;
    return isfloat(vreg) ? MOVE_FLOAT : ispair(vreg) ? MOVE_PAIR : MOVE_INTEGER;
}

static void emitload(const GASVREG *dest, const GASVREG *source) {
    EMITAPPEND({ .op = loads[moveclass(dest)][moveclass(source)], .a = dest, .b = source });
}
static void emitstore(const GASVREG *dest, const GASVREG *source) {
    EMITAPPEND({ .op = stores[moveclass(dest)][moveclass(source)], .a = dest, .b = source });
}

// ---- places in the frame, for the values of this flush

static int placesize(const GASVREG *vreg) {
    // Three lanes take the room of four, and a vector of 0 counts as one lane. So three 4-byte
    // singles need 16 bytes, while a single byte is rounded up to 4.
    const int size = DTYPETB[vreg->type].size, lanes = vreg->vector == 3 ? 4 : std::max<int>(vreg->vector, 1);
    return std::max(size * lanes, 4);
}

// Only places of 4 and 8 bytes are used again. For other sizes there is no list, and each request
// takes new room until the flush ends.
static std::vector<int> *freeplaces(int size) {
    return size == 4 ? &lowering.freeplaces[0] : size == 8 ? &lowering.freeplaces[1] : nullptr;
}

static int takeplace(int size) {
    std::vector<int> *free = freeplaces(size);
    if( free && !free->empty() ) {
        const int ofs = free->back();
        free->pop_back();
        return ofs;
    }
    // Rounds up so that the offset is a multiple of the size. With 6 bytes in use and a size of 4,
    // (6 + 4 + 3) / 4 * 4 gives 12: the place is at -12 and ends above the 6 bytes in use.
    lowering.frame = (lowering.frame + size + size - 1) / size * size;
    EMITGROWFRAME(lowering.frame);
    return -int(lowering.frame);
}

static void releaseplace(GASVREG *vreg) {
    // The flag tells places taken here from the program's variables, which are VREG_VAR too and
    // must not get into the free lists. Clearing it below keeps a second release from listing the
    // same offset twice.
    if( !vreg->inframe ) return;
    if( std::vector<int> *free = freeplaces(placesize(vreg)) ) free->push_back(int(vreg->ofs));
    vreg->inframe = false;
}

// Changes the description alone: no store is written and no register released. Whoever still needs
// the old registers has to copy the vreg first, as GASSPILL does. The high half gets no offset of
// its own.
static void becomeplace(GASVREG *vreg) {
    vreg->kind = VREG_VAR;
    vreg->sym = nullptr;
    vreg->ofs = takeplace(placesize(vreg));
    vreg->inframe = true;
    vreg->reg = -1;
    if( GASVREG *high = vreg->high() ) {
        high->kind = VREG_VAR;
        high->reg = -1;
    }
}

// ---- values and their registers

static void dropindex(GASVREG *vreg);

// A vreg that no later entry needs gives back what it has.
static void drop(GASVREG *vreg) {
    // Because null and live vregs are passed over, a lowering can call this for its operands
    // without asking. Registers are set to -1 once released, so a second call does not release
    // them again.
    if( !vreg || islive(vreg) ) return;
    // The pointer goes with the memory operand that it belongs to; it may hold a register although
    // the operand itself has none.
    dropindex(vreg);
    if( vreg->reg >= 0 ) {
        if( ispair(vreg) && vreg->high()->reg >= 0 ) {
            GASREGCLASS(false).release(vreg->high()->reg);
            vreg->high()->reg = -1;
        }
        classof(vreg).release(vreg->reg);
        vreg->reg = -1;
    }
    releaseplace(vreg);
}

static void dropindex(GASVREG *vreg) {
    if( !ismemory(vreg) || !vreg->pointer() ) return;
    GASVREG *index = vreg->pointer();
    // Makes the index dead whatever its last use was: 0 is not greater than any entry's number, so
    // drop does not pass over it.
    index->lastuse = 0;
    drop(index);
    vreg->index = nullptr;
}

// Nobody may want a result: on the x87 stack it would stay for ever.
static void dropresult(GASVREG *vreg) {
    if( !vreg || islive(vreg) ) return;
    // The pop is an instruction and is written here; drop then gives the register back. With SSE a
    // register can simply be forgotten.
    if( isfloat(vreg) && vreg->reg >= 0 && !usessse() ) EMITAPPEND({ .op = EMITOP_DROPTOS });
    drop(vreg);
}

// What is read through a pointer can go where the pointer is, as nobody else needs that. -1: not here
static int indexreg(const GASVREG *memory, DTYPE type) {
    // Floating point needs a register of the other class and a pair needs two, so neither fits
    // into the pointer's single one.
    if( !ismemory(memory) || !memory->index || memory->index->reg < 0 || GASISFLOAT(type) || GASISPAIR(type) )
        return -1;
    const int reg = memory->index->reg;
    // A one-byte value also needs a register whose low byte has a name. In 32-bit code esi and edi
    // have none, so a pointer there cannot make way for a byte.
    return DTYPETB[type].size > 1 || GASHASBYTENAME(handedout[reg]) ? reg : -1;
}

// To be called after the instruction that reads through the pointer is written, as the operand
// loses its index here. Both arguments may be the same vreg, so the index is taken out before
// anything else changes.
static void takeindex(GASVREG *vreg, GASVREG *memory) {
    VREGREC *index = memory->index;
    memory->index = nullptr;
    vreg->kind = VREG_REG;
    vreg->reg = index->reg;
    // The register has a new owner. Without this, a later drop of the index would release it while
    // the value is in it.
    index->reg = -1;
    GASREGCLASS(false).assign(vreg->reg, vreg, nullptr);
}

static int fetch(GASVREG *vreg) {
    if( const int reg = indexreg(vreg, vreg->type); reg >= 0 ) {
        // A copy stands for the destination, as the vreg itself must go on describing the memory
        // until the load is written.
        GASVREG loaded = *vreg;
        loaded.kind = VREG_REG;
        loaded.reg = reg;
        loaded.index = nullptr;
        emitload(&loaded, vreg);
        takeindex(vreg, vreg);
        return reg;
    }
    // The high half first: GASLOADINTO only notes its register and writes nothing. The low half's
    // load then moves both, and by then it has to know both registers.
    if( ispair(vreg) ) GASREGCLASS(false).fetch(vreg->high(), vreg, DTYPETB[DT_INTEGER].size);
    return classof(vreg).fetch(vreg, nullptr, sizeofreg(vreg));
}

static void fetchreg(GASVREG *vreg) {
    if( vreg && isreg(vreg) ) fetch(vreg);
}

// A register to write to
static void grab(GASVREG *vreg) {
    if( ispair(vreg) ) {
        vreg->high()->reg = GASREGCLASS(false).grab(vreg->high(), vreg, DTYPETB[DT_INTEGER].size);
        vreg->high()->kind = VREG_REG;
    }
    vreg->reg = classof(vreg).grab(vreg, nullptr, sizeofreg(vreg));
    vreg->kind = VREG_REG;
}

// emit( written ) writes a node that fills the result's register.
template<class ACTION>
static void fill(GASVREG *result, GASVREG *source, ACTION emit) {
    // When the pointer's register is reused, the result gets it only after the node is written, so
    // the node sees a copy with that register. Otherwise the result gets a register of its own
    // beforehand.
    const int reg = indexreg(source, result->type);
    if( reg < 0 ) {
        grab(result);
        return emit(result);
    }
    GASVREG written = *result;
    written.kind = VREG_REG;
    written.reg = reg;
    emit(&written);
    takeindex(result, source);
}

static void fetchindex(GASVREG *vreg) {
    // An operand in memory can be addressed only while its pointer is in a register, so this
    // precedes every use of the operand. A constant index needs none, and null is passed over.
    if( !vreg || !ismemory(vreg) || !vreg->pointer() || vreg->pointer()->kind == VREG_IMM ) return;
    GASREGCLASS(false).fetch(vreg->pointer(), nullptr, DTYPETB[DT_UINTEGER].size);
}

// The register goes on as another value's.
static void handover(GASVREG *from, GASVREG *to) {
    // Demands a source that is dead after this entry and in a register, and that both or neither
    // are pairs. Otherwise it posts an internal error and moves nothing.
    if( islive(from) || !isreg(from) || ispair(from) != ispair(to) ) return ERRPOSTINTERNAL("TACMOVEUSES");
    if( ispair(from) ) {
        GASREGCLASS(false).assign(from->high()->reg, to->high(), to);
        to->high()->reg = from->high()->reg;
        to->high()->kind = VREG_REG;
        from->high()->reg = -1;
    }
    classof(from).assign(from->reg, to, nullptr);
    to->reg = from->reg;
    to->kind = VREG_REG;
    // Keeps the drop that follows in the callers from releasing a register that is the result's
    // now.
    from->reg = -1;
}

// ---- what the register classes ask for

bool GASISOPERAND(const GASVREG *vreg) {
    // High halves and indexes count as well: taking the register of a pointer would ruin an
    // operand as surely as taking the operand's own. Null is no operand.
    if( !vreg ) return false;
    for( const GASVREG *operand : { entry().left, entry().right, entry().result } ) {
        if( operand && (vreg == operand || vreg == operand->aux || vreg == operand->index) ) return true;
    }
    return false;
}

void GASLOADINTO(int reg, GASVREG *vreg, GASVREG *pair) {
    if( isreg(vreg) ) return ERRPOSTINTERNAL("_VREGTOREG");  // its value is gone
    // For the high half of a pair only the register is noted; the call for the low half writes the
    // load of both.
    if( !pair ) {
        GASVREG loaded = *vreg;
        loaded.kind = VREG_REG;
        loaded.reg = reg;
        loaded.index = nullptr;
        emitload(&loaded, vreg);
        // Only now, as the load above still reads through the index or from the place.
        dropindex(vreg);
        releaseplace(vreg);
    }
    vreg->kind = VREG_REG;
    vreg->reg = reg;
}

void GASSPILL(GASVREG *vreg) {
    // becomeplace overwrites the registers, those of the shared high half too. Both are copied
    // first, so that the store knows where the value is and the releases know what to give back.
    GASVREG held = *vreg, high = {};
    if( held.aux ) {
        high = *vreg->high();
        held.aux = &high;
    }
    becomeplace(vreg);
    emitstore(vreg, &held);
    // Released behind the store, so that the registers count as taken until their value is in the
    // frame.
    if( held.aux ) GASREGCLASS(false).release(high.reg);
    classof(&held).release(held.reg);
}

void GASSWAPSTACKTOP(int place) {
    GASVREG vreg = {};
    vreg.kind = VREG_REG;
    // Any floating-point type would do: it makes EMITAPPEND translate the place through the
    // floating-point class.
    vreg.type = DT_DOUBLE;
    vreg.reg = place;
    EMITAPPEND({ .op = EMITOP_XCHGTOS, .a = &vreg });
}

static void vacate(bool (*stays)(const GASVREG *vreg)) {
    GASREGCLASS(false).vacate(stays);
    GASREGCLASS(true).vacate(stays);
}

// ---- jumps over queued code

// if( handler != 0 ) goto *handler: nothing moves there.
static bool isjumpedover(const SYMBOLREC *label) {
    // With `jmp L`, a computed jump and `L:` the answer is true and registers may stay as they
    // are. With a load in between it is false, and so it is when the label is not in the queue.
    for( size_t i = size_t(lowering.entry) + 1; i < gas.queue.size(); i++ ) {
        const GASENTRY &next = gas.queue[i];
        if( next.op == OP_LABEL && next.sym == label ) return true;
        if( next.op != OP_JUMPPTR && next.op != OP_STACKALIGN ) return false;
    }
    return false;
}

static void settlebeforejump(const SYMBOLREC *label) {
    // The operands of the jumping entry stay in their registers, since a compare has yet to read
    // them.
    if( !isjumpedover(label) ) vacate(GASISOPERAND);
}

// ---- operations

static bool iscommutative(OPCODE op) { return (ASTOPINFOTB[op].flags & OPF_COMMUTATIVE) != 0; }

// The one that is in a register already is worked on, and a constant never is.
static bool shouldswap(OPCODE op, const GASVREG *left, const GASVREG *right) {
    // A mixed pair keeps its order, because the left operand's type decides on the node. For 5 + x
    // with x in memory the two are swapped, so that x is loaded and 5 can be the instruction's
    // constant.
    if( !iscommutative(op) || isfloat(left) != isfloat(right) || isreg(left) || right->kind == VREG_IMM ) return false;
    return isreg(right) || left->kind == VREG_IMM;
}

// The x87 works on its two upper values, whichever is on top.
static bool arebothontop(const GASVREG *left, const GASVREG *right) {
    if( !isreg(left) || !isreg(right) || !isfloat(left) || !isfloat(right) || usessse() ) return false;
    const X86REG a = classof(left).hardware(left->reg), b = classof(right).hardware(right->reg);
    // Two different values whose deeper one is in st(1) must be in st(0) and st(1). For st(1) and
    // st(2) the maximum is st(2), and the answer is false.
    return std::max(a, b) == ST0 + 1;
}

static void fetchboth(GASVREG *left, GASVREG *right) {
    // Spares an exchange, as the arithmetic and compare handlers of the x87 cope with either
    // order. Otherwise the left one is fetched last, to be on top.
    if( arebothontop(left, right) ) return;
    fetchreg(right);
    fetch(left);
}

// Of `a + b` in a register, or of `a += b` where a is
static void lowerbop(const GASENTRY &e) {
    GASVREG *left = e.left, *right = e.right;
    // Without a result the left operand is also the destination, as in `a += b`, and has to stay
    // on the left.
    if( e.result && shouldswap(e.op, left, right) ) std::swap(left, right);
    fetchindex(left);
    fetchindex(right);
    if( e.result || isreg(left) ) {
        fetchboth(left, right);
    } else if( right->kind != VREG_IMM && right->kind != VREG_OFS ) {
        // The left operand stays in memory and is changed there. An instruction takes only one
        // operand from memory, so the right one needs a register unless it is a constant or an
        // address.
        fetch(right);
    }
    emitoperation(e.op, { .a = left, .b = right }, left);
    // The node leaves its result in the left operand's register, which changes its owner without a
    // move. This has to come before the drop, which would release it.
    if( e.result ) handover(left, e.result);
    drop(left);
    drop(right);
    dropresult(e.result);
}

static void loweruop(const GASENTRY &e) {
    GASVREG *operand = e.left;
    fetchindex(operand);
    if( e.result || isreg(operand) ) {
        const uint8_t lanes = operand->vector;
        // With the lanes still set, the fetch would read as many values from memory as the result
        // is to have, though only one is there. They are put back for the operation, which fills
        // them.
        if( e.op == OP_SWZREP ) operand->vector = 0;  // one value, until the operation
        fetch(operand);
        operand->vector = lanes;
    }
    emitoperation(e.op, { .a = operand }, operand);
    if( e.result ) {
        handover(operand, e.result);
        // The horizontal sum leaves one value, so the result must no longer count as a vector when
        // it is stored or spilled.
        if( e.op == OP_HADD ) e.result->vector = 0;
    }
    drop(operand);
    dropresult(e.result);
}

// An instruction compares a register or memory with anything, as long as one of them is not in memory.
static void fetchcompared(OPCODE op, GASVREG *left, GASVREG *right) {
    if( !isfloat(left) ) {
        fetchreg(right);
        // Memory against a constant or a register can stay as it is. With both in memory the left
        // one is loaded, and a constant on the left is loaded too, as `cmp` takes none there.
        if( !ismemory(left) || ismemory(right) ) fetch(left);
        return;
    }
    // The x87 knows "greater" alone, and what is loaded last is its left operand.
    const bool isgreater = op == OP_GT || op == OP_GE;
    // Loads the right one even from memory, so that the left one comes to lie above it. Left in
    // memory, it would be loaded on top by the handler, which would then need an `fxch`.
    if( isgreater && !isreg(left) && !usessse() ) fetch(right);
    fetchboth(left, right);
}

static void lowercompare(const GASENTRY &e) {
    GASVREG *left = e.left, *right = e.right;
    // Compare and jump are written by one node, so values have to be in the frame before it; there
    // is no room for stores between the two.
    if( e.sym ) settlebeforejump(e.sym);
    fetchindex(left);
    fetchindex(right);
    fetchcompared(e.op, left, right);

    GASVREG *result = e.result;
    // The result can replace the left operand only if that is a dead integer in a single register,
    // and if this register has a byte name where the result is one byte.
    const bool takesover = result && isreg(left) && !isfloat(left) && !ispair(left) && !islive(left) &&
                           (DTYPETB[result->type].size > 1 || GASHASBYTENAME(handedout[left->reg]));
    // The node gets a copy as its destination, because a register that is taken over belongs to
    // the left operand until the handover below.
    GASVREG value = result ? *result : GASVREG();
    if( takesover ) {
        value.reg = left->reg;
    } else if( result ) {
        grab(result);
        value = *result;
    }
    emitoperation(e.op,
                  { .a = result ? &value : nullptr, .b = left, .c = right, .sym = e.sym, .flags = e.negated }, left);
    if( takesover ) handover(left, result);
    drop(left);
    drop(right);
    dropresult(result);
}

// ---- moves

static void lowerstore(const GASENTRY &e) {
    GASVREG *dest = e.left, *source = e.right;
    fetchindex(dest);
    fetchindex(source);
    // An address can be stored as a constant only where it fills the destination exactly; for any
    // other size or type it goes through a register.
    const bool isaddress = source->kind == VREG_OFS && DTYPETB[dest->type].size == env.pointersize && !isfloat(dest);
    // Into an integer only constants and such addresses are stored directly. For a floating-point
    // destination, what is in memory stays there, and the handler moves it.
    if( isreg(source) || (!isfloat(dest) && source->kind != VREG_IMM && !isaddress) ) fetch(source);
    emitstore(dest, source);
    drop(dest);
    drop(source);
}

// Only what is used later has to go to a register.
static void lowerload(const GASENTRY &e) {
    fetchindex(e.left);
    if( islive(e.left) ) fetch(e.left);
    else dropresult(e.left);
}

// The converted value may stay in the source's register.
static bool convertsinplace(const GASVREG *dest, const GASVREG *source) {
    // A live source would be lost by being overwritten, the two classes share no registers, and a
    // pair does not match a single register.
    if( isfloat(dest) != isfloat(source) || islive(source) || ispair(dest) || ispair(source) ) return false;
    return isfloat(dest) || DTYPETB[dest->type].size > 1 || GASHASBYTENAME(handedout[source->reg]);
}

static void lowerconvert(const GASENTRY &e) {
    GASVREG   *dest = e.result, *source = e.left;
    const auto convert = [&e](GASVREG written) {
        // The type to convert to is the entry's, which may differ from the one noted in the
        // result; it chooses the row in `loads`.
        written.type = e.type;
        emitload(&written, e.left);
    };
    fetchindex(source);
    if( isfloat(dest) && isfloat(source) && !usessse() ) {  // the x87 has one format
        fetch(source);
        handover(source, dest);
        return dropresult(dest);
    }
    fetchreg(source);
    if( isreg(source) && convertsinplace(dest, source) ) {
        GASVREG converted = *dest;
        converted.reg = source->reg;
        convert(converted);
        handover(source, dest);
    } else if( isfloat(source) || ispair(source) ) {  // reads it more than once
        // fill might put the result into the pointer's register, and the second read would then go
        // through a pointer that is overwritten. So the result gets a register of its own.
        grab(dest);
        convert(*dest);
    } else {
        fill(dest, source, [&convert](const GASVREG *written) { convert(*written); });
    }
    drop(source);
    dropresult(dest);
}

static void loweraddress(const GASENTRY &e) {
    fetchindex(e.left);
    fetchreg(e.left);
    // The address of what a pointer points to, at offset 0, is the pointer itself: its register
    // passes to the result and no instruction is needed.
    const bool ispointer = e.op == OP_ADDROF && e.left->kind == VREG_PTR && e.left->ofs == 0;
    if( ispointer && indexreg(e.left, e.result->type) >= 0 ) {
        takeindex(e.result, e.left);
    } else {
        fill(e.result, e.left, [&e](const GASVREG *written) {
            EMITAPPEND({ .op = e.op == OP_ADDROF ? EMITOP_ADDROF : EMITOP_DEREF, .a = written, .b = e.left });
        });
    }
    drop(e.left);
    drop(e.result);
}

static void lowermem(const GASENTRY &e) {
    fetchindex(e.left);
    fetchindex(e.right);
    EMITAPPEND({ .op = e.op == OP_MEMMOVE ? EMITOP_MEMMOVE : EMITOP_MEMCLEAR, .a = e.left,
                 .b = e.right, .number = e.number });
    drop(e.left);
    drop(e.right);
}

// ---- calls

enum : int { INDEX_RAX = 0, INDEX_RCX = 1, INDEX_RDX = 2 };
// The allocator counts registers by their place in `handedout`, not by X86REG. The fixed registers
// of calls and results rely on these three places.
static_assert(handedout[INDEX_RAX] == RAX && handedout[INDEX_RCX] == RCX && handedout[INDEX_RDX] == RDX);

static void lowerregarg(const GASENTRY &e) {
    GASVREG *arg = e.left, place = *arg;
    // becomeplace would otherwise change the high half that the copy shares with the argument.
    place.aux = nullptr;
    // Constants and addresses can be loaded just before the call as they are, so they take no
    // place in the frame.
    if( arg->kind != VREG_IMM && arg->kind != VREG_OFS ) {
        fetch(arg);
        becomeplace(&place);
        emitstore(&place, arg);
    }
    lowering.regargs.push_back({ e.level, e.argreg, place });
    drop(arg);
}

static void lowerpush(const GASENTRY &e) {
    fetchindex(e.left);
    if( e.argreg ) return lowerregarg(e);
    fetchreg(e.left);
    if( e.op == OP_PUSHUDT && !isreg(e.left) ) {  // a call may return a small one in registers
        EMITAPPEND({ .op = EMITOP_PUSHUDT, .a = e.left, .number = e.number });
    } else {
        EMITAPPEND({ .op = choose({ EMITOP_PUSHI, EMITOP_PUSHF, EMITOP_PUSHL }, e.left), .a = e.left });
    }
    drop(e.left);
}

// Floating point has no register that a call leaves alone.
static bool survivescall(const GASVREG *vreg) {
    const auto survives = [](int reg) { return GASSURVIVESCALL(handedout[reg]); };
    // The call's own operands stay, as its target is still to be read. A pair stays only if both
    // halves survive: one lost half would make the value useless.
    return GASISOPERAND(vreg)
           || (!isfloat(vreg) && survives(vreg->reg) && (!ispair(vreg) || survives(vreg->high()->reg)));
}

// As the last thing before the call
static void loadregargs(int level) {
    // In f(a, g(b)) the argument of g lies at the back, with another level than that of f. The
    // loop stops at the first entry of another level, so a is kept until f is called.
    while( !lowering.regargs.empty() && lowering.regargs.back().level == level ) {
        auto &arg = lowering.regargs.back();
        GASVREG reg = arg.value;
        reg.kind = VREG_REG;
        // The register is written to without asking the allocator. That works because lowercall
        // has vacated what a call destroys and movetarget has taken the target out of ecx and edx.
        reg.reg = arg.reg == 1 ? INDEX_RCX : INDEX_RDX;
        emitload(&reg, &arg.value);
        releaseplace(&arg.value);
        lowering.regargs.pop_back();
    }
}

static bool returnsonx87(const SYMBOLREC *proc) { return !usessse() || proc->proc.fpresult != FPRESULT_SSE; }

static void takeresult(const SYMBOLREC *proc, GASVREG *result) {
    if( !result ) {
        // The procedure returns its value in st(0) even if nobody asked for it, and the x87 stack
        // would fill up call by call.
        if( GASISFLOAT(DTYPEROWINDEX(proc->proc.realtype)) && returnsonx87(proc) ) EMITAPPEND({ .op = EMITOP_DROPTOS });
        return;
    }
    if( isfloat(result) && usessse() && returnsonx87(proc) ) {
        if( !islive(result) ) return EMITAPPEND({ .op = EMITOP_DROPTOS });
        // There is no direct move from the x87 to an SSE register, so the value is popped into the
        // frame and is an operand in memory from then on.
        becomeplace(result);
        return EMITAPPEND({ .op = EMITOP_POPTOS, .a = result });
    }
    if( ispair(result) ) {
        // A 64-bit integer is returned in edx:eax, the high half in edx.
        result->high()->reg = GASREGCLASS(false).claim(INDEX_RDX, result->high(), result);
        result->high()->kind = VREG_REG;
    }
    result->reg = classof(result).claim(0, result, nullptr);
    result->kind = VREG_REG;
    dropresult(result);
}

// Arguments may need the target's register.
static void movetarget(GASVREG *target) {
    if( lowering.regargs.empty() ) return;
    // What has to be kept from being overwritten is the register that the call reads: the pointer
    // if the target is in memory, else the target itself.
    GASVREG *holder = ismemory(target) ? target->pointer() : target;
    if( !holder || !isreg(holder) || holder->reg == INDEX_RAX
        || (handedout[holder->reg] != RCX && handedout[holder->reg] != RDX) )
        return;
    // Remembers the old register for the move and the release, since the claim replaces it in the
    // vreg. eax is a good refuge, as no argument is loaded into it.
    GASVREG old = *holder;
    holder->reg = GASREGCLASS(false).claim(INDEX_RAX, holder, nullptr);
    EMITAPPEND({ .op = EMITOP_MOVI, .a = holder, .b = &old });
    GASREGCLASS(false).release(old.reg);
}

// What the next call would push in front of its arguments can stay from this one's. Returns how much that is.
static int64_t leavepadding(int64_t bytes) {
    const size_t next = size_t(lowering.entry) + 1;
    if( next == gas.queue.size() || gas.queue[next].op != OP_STACKALIGN ) return 0;
    int64_t      &padding = gas.queue[next].number;
    // If this call has 12 bytes to remove and the next one wants 8 of padding, 8 stay: this call
    // removes 4, and the queued entry drops to 0 and writes nothing. `bytes` must not be negative,
    // as clamp needs its bounds in order.
    const int64_t left = std::clamp<int64_t>(padding, 0, bytes);
    padding -= left;
    return left;
}

static void lowercall(const GASENTRY &e) {
    // Before the target is fetched, so that values which the call would destroy are in the frame
    // and ecx and edx are free for arguments.
    vacate(survivescall);
    if( GASVREG *target = e.left ) {
        fetchindex(target);
        fetchreg(target);
        movetarget(target);
    }
    loadregargs(e.level);
    EMITAPPEND({ .op = e.left ? EMITOP_CALLPTR : EMITOP_CALL, .a = e.left, .sym = e.sym,
                 .number = e.number - leavepadding(e.number) });
    // Ahead of the result: the target may be in eax, which takeresult claims.
    drop(e.left);
    takeresult(e.sym, e.result);
}

static void lowerjumpptr(const GASENTRY &e) {
    fetchindex(e.left);
    fetchreg(e.left);
    EMITAPPEND({ .op = EMITOP_JUMPPTR, .a = e.left });
    drop(e.left);
}

// ---- the procedure's own result

static GASVREG copytoframe(GASVREG *vreg) {
    GASVREG place = *vreg;
    // The high half is copied as well, so that becomeplace leaves the original's registers alone
    // and the store can still read them.
    GASVREG high = vreg->aux ? *vreg->high() : GASVREG();
    if( place.aux ) place.aux = &high;
    becomeplace(&place);
    emitstore(&place, vreg);
    // `high` ends with this function, so the returned copy must not point to it.
    place.aux = nullptr;
    return place;
}

static void returnonx87(GASVREG *source) {
    if( usessse() ) {
        // The x87 loads from memory only, so a value in an SSE register takes the way through the
        // frame.
        const GASVREG place = isreg(source) ? copytoframe(source) : *source;
        EMITAPPEND({ .op = EMITOP_PUSHTOS, .a = &place });
    } else {
        fetch(source);
    }
    // Not dropresult, which would pop the value: it has to be in st(0) when the procedure returns.
    drop(source);
}

static void lowerloadresult(const GASENTRY &e) {
    GASVREG *source = e.left, result = *e.result, high = {};
    fetchindex(source);
    if( isfloat(source) && returnsonx87(gas.proc) ) return returnonx87(source);

    result.kind = VREG_REG;
    // EMITAPPEND translates the index by type, so for a floating-point result 0 stands for the
    // first register of that class instead of eax.
    result.reg = INDEX_RAX;
    if( ispair(source) ) {
        high = *source->high();
        high.kind = VREG_REG;
        high.reg = INDEX_RDX;
        result.aux = &high;
    }
    // With the pointer in eax, loading the low half there would destroy the address before the
    // high half is read. Fetching the pair first avoids that.
    const bool overwritesindex = ispair(source) && ismemory(source) && source->index;
    if( overwritesindex ) fetch(source);
    const bool isthere = isreg(source) && source->reg == result.reg
                         && (!ispair(source) || source->high()->reg == INDEX_RDX);
    if( isthere ) return drop(source);
    if( isreg(source) && ispair(source) ) {  // its halves may stand crosswise
        // With the low half in edx and the high one in eax, either move would overwrite the half
        // that is still needed. The frame holds both in between.
        GASVREG place = copytoframe(source);
        emitload(&result, &place);
    } else {
        emitload(&result, source);
    }
    drop(source);
}

// ---- all entries

static void lowerdebug(const GASENTRY &e) {
    switch( e.op ) {
    case OP_DBGLINEINI:  return EMITAPPEND({ .op = EMITOP_LINEINI, .number = e.number, .text = e.text });
    case OP_DBGLINEEND:  return EMITAPPEND({ .op = EMITOP_LINEEND });
    case OP_DBGSCOPEINI: return EMITAPPEND({ .op = EMITOP_SCOPEINI, .sym = e.sym });
    default:             return EMITAPPEND({ .op = EMITOP_SCOPEEND });
    }
}

static void lower(const GASENTRY &e) {
    switch( e.op ) {
    case OP_LET:         return lowerstore(e);
    case OP_LOAD:        return lowerload(e);
    case OP_LOADRES:     return lowerloadresult(e);
    // Nothing may stay, not even operands: every register is emptied into the frame.
    case OP_SPILLREGS:   return vacate([](const GASVREG *) { return false; });
    case OP_TOINT:       return lowerconvert(e);
    case OP_ADDROF:
    case OP_DEREF:       return loweraddress(e);
    case OP_PUSH:
    case OP_PUSHUDT:     return lowerpush(e);
    case OP_STACKALIGN:
        // The number may have become 0 because the call before left its bytes on the stack.
        if( e.number ) EMITAPPEND({ .op = EMITOP_STACKALIGN, .number = e.number });
        return;
    case OP_CALLFUNCT:
    case OP_CALLPTR:     return lowercall(e);
    case OP_JUMPPTR:     return lowerjumpptr(e);
    case OP_MEMMOVE:
    case OP_MEMCLEAR:    return lowermem(e);
    case OP_LABEL:       return EMITAPPEND({ .op = EMITOP_LABEL, .sym = e.sym });
    case OP_JMP:
        settlebeforejump(e.sym);
        return EMITAPPEND({ .op = EMITOP_JUMP, .sym = e.sym });
    case OP_JEQ: case OP_JGT: case OP_JLT: case OP_JNE: case OP_JGE: case OP_JLE:
        settlebeforejump(e.sym);  // moves leave the flags alone
        return EMITAPPEND({ .op = EMITOP_BRANCH, .sym = e.sym, .number = e.op });
    case OP_DBGLINEINI: case OP_DBGLINEEND: case OP_DBGSCOPEINI: case OP_DBGSCOPEEND:
        return lowerdebug(e);
    case OP_LITCOMMENT:  return EMITAPPEND({ .op = EMITOP_COMMENT, .text = e.text });
    case OP_LITASM:      return EMITAPPEND({ .op = EMITOP_ASMLINE, .text = e.text });
    default:
        // Relations come first, as they have a right operand too and would be taken for
        // arithmetic.
        if( ASTISRELOP(e.op) ) return lowercompare(e);
        return e.right ? lowerbop(e) : loweruop(e);
    }
}

void GASFLUSH() {
    if( gas.queue.empty() ) return;
    // Values do not outlive a flush, so each one starts again right below the variables and uses
    // the room of the one before.
    lowering.frame = SYMBPROCEXTRA(gas.proc)->frame;
    for( lowering.entry = 0; size_t(lowering.entry) < gas.queue.size(); lowering.entry++ ) lower(entry());

    // An argument left over has met no call of its level: pushes and calls in the queue do not
    // match.
    if( !lowering.regargs.empty() ) ERRPOSTINTERNAL("TACFLUSH");
    lowering.regargs.clear();
    for( std::vector<int> &places : lowering.freeplaces ) places.clear();
    GASREGCLASS(false).reset();
    GASREGCLASS(true).reset();
    gas.queue.clear();
    gas.comments = 0;
    gas.flushes++;
}
