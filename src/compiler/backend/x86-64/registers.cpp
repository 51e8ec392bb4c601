// Where values live: registers, places in the frame, and the operands through which instructions read them.

#include "backend/x86-64/x64.h"

#include <algorithm>
#include <bit>
#include <iterator>
#include <vector>

#include "ast/scope.h"
#include "backend/x86/data.h"
#include "core/env.h"
#include "core/error.h"
#include "symbols/const.h"
#include "symbols/dump.h"
#include "symbols/linker-name.h"
#include "symbols/proc.h"
#include "symbols/var.h"

namespace {
// How a record gives its value: PLACE_REG is reg + ofs, PLACE_FRAME is the 8 bytes at rbp + ofs,
// PLACE_PARAMETER is the address stored at rbp + parameter, plus ofs, and PLACE_ADDRESS is the
// address of the memory operand itself, not what stands there.
enum VALUEPLACE : uint8_t { PLACE_NONE, PLACE_REG, PLACE_FRAME, PLACE_PARAMETER, PLACE_ADDRESS };

// What became of a VREG_REG. The record outlives the read: a check compares an address with 0, and then jumps there.
struct VALUE {
    VALUEPLACE place = PLACE_NONE;
    bool       isread = false;
    X86REG     reg = NOREG;
    int64_t    ofs = 0;      // in the frame: from rbp; elsewhere: what is still to be added
    int64_t    parameter = 0;  // that holds the address: from rbp
    X86OPERAND address;      // the value is where this memory begins
};
}

// For each register with its bit in `owned`, values[owner[reg]] has PLACE_REG and names that same
// register. `pinned` lasts for one slot and keeps a register from being chosen again while an
// instruction is put together; a register can be pinned without being owned.
static struct {
    std::vector<VALUE>   values;            // by the numbers of virtual registers
    int                  owner[REG_COUNT];  // the value in each register that is owned
    unsigned             owned, pinned;     // a bit for each register
    unsigned             referring;         // those that also hold the address in a parameter BYREF,
    int64_t              parameter[ST0];    // which stands there in the frame
    int                  result;            // the value that this slot has made last, or -1
    std::vector<int64_t> freeplaces;        // in the frame, of 8 bytes
    // A place that has been read may still be named by an operand of the current slot. If a value
    // were stored there at once, it would overwrite what the instruction is about to read.
    std::vector<int64_t> readplaces;        // free when the next slot begins
    std::vector<int64_t> rooms;             // of 16 bytes
    size_t               usedrooms;         // by this statement
} state;

static constexpr unsigned bitof(X86REG reg) { return 1u << reg; }
static bool               isowned(X86REG reg) { return state.owned & bitof(reg); }

// A parameter counts only when nothing is left to add, for otherwise the memory holds the base of
// the value and not the value.
static bool isinframe(const VALUE &value) {
    return value.place == PLACE_FRAME || (value.place == PLACE_PARAMETER && value.ofs == 0);
}

static X86OPERAND inframe(const VALUE &value) {
    return X86MEMORY(RBP, value.place == PLACE_FRAME ? value.ofs : value.parameter);
}

// The table grows on demand, so a reference from here is good only until a higher number is asked
// for: growing can move the records.
static VALUE &valueof(const VREGREC *vreg) {
    if( size_t(vreg->reg) >= state.values.size() ) state.values.resize(size_t(vreg->reg) + 1);
    return state.values[size_t(vreg->reg)];
}

// ---- the frame

int64_t X64ALLOCATE(int64_t bytes, int64_t alignment) {
    int64_t &used = x64.proc->proc.ext->frame;
    // The alignment must be a power of 2. With 4 bytes used, 8 bytes at alignment 8 give (4 + 8 +
    // 7) & -8 = 16, so the place is rbp-16. x64.frame keeps the maximum, which still covers this
    // place when the counter is set back later.
    used = (used + bytes + alignment - 1) & -alignment;
    x64.frame = std::max(x64.frame, used);
    return -used;
}

int64_t X64TAKEROOM() {
    constexpr int ROOM = 2 * X64WORD;
    // Rooms are handed out in order and stay in the list. X64FORGETVALUES sets the count back to
    // 0, after which the same rooms serve again.
    if( state.usedrooms == state.rooms.size() ) state.rooms.push_back(X64ALLOCATE(ROOM, ROOM));
    return state.rooms[state.usedrooms++];
}

static int64_t takeplace() {
    if( state.freeplaces.empty() ) return X64ALLOCATE(8, 8);
    const int64_t ofs = state.freeplaces.back();
    state.freeplaces.pop_back();
    return ofs;
}

// ---- registers

// In the order in which values get them: what instructions and calls want for themselves comes last.
static constexpr X86REG integers[] = { R11, R10, R8, R9, RDX, RCX, RSI, RDI };
static constexpr X86REG reals[] = {
    X86XMM(8), X86XMM(9), X86XMM(10), X86XMM(11), X86XMM(12), X86XMM(13), X86XMM(14), X86XMM(15)
};
// By the Windows convention a procedure must preserve xmm6 to xmm15, and xmm0 to xmm3 carry
// arguments, which leaves these two.
static constexpr X86REG windowsreals[] = { X86XMM(4), X86XMM(5) };

namespace {
struct REGISTERLIST {
    const X86REG *first, *last;
    const X86REG *begin() const { return first; }
    const X86REG *end() const { return last; }
};
}

// rax and xmm0 are in none of the lists, so a value gets there only when a caller binds it to
// them. On Windows rsi and rdi must be preserved for the caller, so the last two integers are cut
// off and six remain.
static REGISTERLIST registersfor(bool isfloat) {
    constexpr int CALLERSONWINDOWS = 2;  // rsi and rdi
    if( !isfloat ) return { std::begin(integers), std::end(integers) - (x64.iswindows ? CALLERSONWINDOWS : 0) };
    if( x64.iswindows ) return { std::begin(windowsreals), std::end(windowsreals) };
    return { std::begin(reals), std::end(reals) };
}

// Copies 8 bytes as they are, whatever type is in them. One side at least has to be a register, as
// there is no move from memory to memory. Between registers movaps copies the whole register,
// while movsd would keep the old upper half of the target.
static void movevalue(const X86OPERAND &dest, const X86OPERAND &source) {
    const bool isfloat = dest.reg >= XMM0 || source.reg >= XMM0;
    const bool isbetween = dest.kind == X86OPERAND::REG && source.kind == X86OPERAND::REG;
    X86OP(!isfloat ? "mov" : isbetween ? "movaps" : "movsd", 8, dest, source);
}

// Leaves the flags alone.
static void addrest(VALUE &value) {
    // An add would change the flags, lea does not. Only for PLACE_REG: in PLACE_FRAME the same
    // field is the place, and adding it would spoil the value.
    if( value.ofs ) X86OP("lea", 8, X86REGISTER(value.reg), X86MEMORY(value.reg, value.ofs));
    value.ofs = 0;
}

static void storeaway(X86REG reg) {
    VALUE &value = state.values[size_t(state.owner[reg])];
    // Must come before ofs gets its new meaning. A value r10+24 becomes lea r10, [r10+24] and then
    // mov [rbp-16], r10, with ofs now -16.
    addrest(value);
    value.place = PLACE_FRAME;
    value.ofs = takeplace();
    movevalue(X86MEMORY(RBP, value.ofs), X86REGISTER(reg));
    state.owned &= ~bitof(reg);
}

static X86REG findfree(bool isfloat) {
    X86REG found = NOREG;
    for( const X86REG reg : registersfor(isfloat) ) {
        if( (state.owned | state.pinned) & bitof(reg) ) continue;
        // A register that still holds a parameter's address is given away only if there is no
        // other, since that address would have to be loaded again. Whoever takes the register must
        // then call X64FORGETPARAMETERS for it.
        if( !(state.referring & bitof(reg)) ) return reg;
        if( found == NOREG ) found = reg;
    }
    return found;
}

// The oldest value will be read last.
static X86REG findoldest(bool isfloat) {
    X86REG oldest = NOREG;
    for( const X86REG reg : registersfor(isfloat) ) {
        // Pinned registers are passed over because the current slot is using them. If all are
        // pinned or unowned, the result is NOREG.
        if( !isowned(reg) || (state.pinned & bitof(reg)) ) continue;
        if( oldest == NOREG || state.owner[reg] < state.owner[oldest] ) oldest = reg;
    }
    return oldest;
}

static void releaseplaces() {
    if( state.readplaces.empty() ) return;
    state.freeplaces.insert(state.freeplaces.end(), state.readplaces.begin(), state.readplaces.end());
    state.readplaces.clear();
}

void X64FORGETVALUES() {
    // Places of values that were read are in `readplaces` already. Without the test for isread
    // they would enter the free list twice, and two values would share one place.
    for( const VALUE &value : state.values )
        if( value.place == PLACE_FRAME && !value.isread ) state.freeplaces.push_back(value.ofs);
    releaseplaces();
    state.values.clear();
    state.owned = 0;
    state.usedrooms = 0;
}

// The room of its variables goes to the next block, and with it what was taken behind them for values.
void X64EMITSCOPEEND(SYMBOLREC *scope) {
    if( !ASTBLOCKSSHAREROOM() ) return;
    // Offsets are negative, so "behind" means smaller. With a savedframe of 32 a place at -40 is
    // struck off the list and one at -32 stays.
    const auto isbehind = [scope](int64_t ofs) { return ofs < -scope->block.savedframe; };
    std::erase_if(state.freeplaces, isbehind);
    std::erase_if(state.rooms, isbehind);
}

void X64BEGINFRAME() {
    // Has to run before the lists are cleared, because it puts places of the previous procedure
    // into `freeplaces`. The other way round they would be handed out in the new frame without
    // being allocated there.
    X64FORGETVALUES();
    state.freeplaces.clear();
    state.rooms.clear();
    state.referring = 0;
    x64.frame = x64.callarea = SYMBPROCEXTRA(x64.proc)->frame = 0;
}

void X64BEGINWITHOUTRAX() {
    state.pinned = 0;
    state.result = -1;
    releaseplaces();
}

// Frees rax for the slot unless one of its own operands lives there. X64CLEAR moves the value to
// another register or into the frame and pins rax; the pins are then taken off so that the slot
// starts with none.
void X64BEGIN(const VREGREC *reader, const VREGREC *second) {
    X64BEGINWITHOUTRAX();
    if( !isowned(RAX) || ((X64HELDBY(reader) | X64HELDBY(second)) & bitof(RAX)) ) return;
    X64CLEAR(RAX);
    state.pinned = 0;
}

// The register is pinned but owned by nobody: without X64BIND it is free again in the next slot.
// If everything is pinned this is an internal error, which on Windows happens with the third real
// in one slot, as there are only two.
X86REG X64TAKE(bool isfloat) {
    X86REG reg = findfree(isfloat);
    if( reg == NOREG ) {
        reg = findoldest(isfloat);
        if( reg == NOREG ) {
            ERRPOSTINTERNAL("X64TAKE");
            return isfloat ? XMM0 : RAX;
        }
        storeaway(reg);
    }
    state.pinned |= bitof(reg);
    X64FORGETPARAMETERS(bitof(reg));
    return reg;
}

void X64BIND(const VREGREC *vreg, X86REG reg) {
    VALUE &value = valueof(vreg);
    // The owner is compared because a value that was dropped keeps its register in the record.
    // That register may belong to another value by now, which must not lose it here.
    if( value.place == PLACE_REG && isowned(value.reg) && state.owner[value.reg] == vreg->reg )
        state.owned &= ~bitof(value.reg);
    value.place = PLACE_REG;
    value.isread = false;
    value.reg = reg;
    value.ofs = 0;
    // The former owner of the new register is not looked at, so the register must have come from
    // X64TAKE or X64CLEAR, or its value must have been dropped.
    state.owner[reg] = state.result = vreg->reg;
    state.owned |= bitof(reg);
    state.pinned |= bitof(reg);
    X64FORGETPARAMETERS(bitof(reg));
}

X86REG X64TAKEFOR(const VREGREC *vreg) {
    const X86REG reg = X64TAKE(X64ISFLOAT(vreg));
    X64BIND(vreg, reg);
    return reg;
}

void X64LOADADDRESS(X86REG reg, const X86OPERAND &memory) {
    if( memory.reg == NOREG && memory.index == NOREG && memory.name.empty() )
        return X64MOVE(X86REGISTER(reg), X86NUMBER(memory.value), 8);
    if( memory.reg >= RAX && memory.index == NOREG && memory.value == 0 )
        return X86OP("mov", 8, X86REGISTER(reg), X86REGISTER(memory.reg));
    X86OP("lea", 8, X86REGISTER(reg), memory);
}

// ---- addresses in parameters: THIS, and all that is passed BYREF

void X64FORGETPARAMETERS(unsigned registers) { state.referring &= ~registers; }

// The caller vouches that the register now holds what stands in the parameter. From then on
// loadparameter() uses it instead of reading the frame.
void X64KNOWPARAMETER(const SYMBOLREC *var, X86REG reg) {
    if( !(var->attrib & ATTR_PARAMBYREF) ) return;
    state.referring |= bitof(reg);
    state.parameter[reg] = var->offset;
}

void X64CHANGED(const VREGREC *dest) {
    // Only a write to the parameter itself makes the registers' copies stale. A write through the
    // address leaves the address as it was.
    if( dest->kind == VREG_VAR && dest->sym && (dest->sym->attrib & ATTR_PARAMBYREF) ) X64FORGETPARAMETERS();
}

// Emits nothing and takes no register; the load waits until the value is read. The parameter must
// therefore still hold the same address at that time.
static void bindparameter(const VREGREC *vreg, int64_t parameter, int64_t ofs) {
    VALUE &value = valueof(vreg);
    value.place = PLACE_PARAMETER;
    value.isread = false;
    value.ofs = ofs;
    value.parameter = parameter;
    state.result = vreg->reg;
}

// Works only for the parameter as a whole, with no displacement into it. On false nothing has been
// bound, and the caller has to load the value itself.
bool X64BINDPARAMETER(const VREGREC *vreg, const VREGREC *source) {
    const SYMBOLREC *var = source->kind == VREG_VAR ? source->sym : nullptr;
    if( !var || !(var->attrib & ATTR_PARAMBYREF) || source->ofs != var->offset ) return false;
    bindparameter(vreg, var->offset, 0);
    return true;
}

static X86REG loadparameter(int64_t ofs) {
    for( const X86REG reg : integers ) {
        if( !(state.referring & bitof(reg)) || state.parameter[reg] != ofs ) continue;
        state.pinned |= bitof(reg);
        return reg;
    }
    // X64TAKE strikes out what is known of the register, so the new parameter is noted only after
    // the load. The register is pinned but not owned: a later slot may take it, at the price of
    // another load.
    const X86REG reg = X64TAKE(false);
    X86OP("mov", X64WORD, X86REGISTER(reg), X86MEMORY(RBP, ofs));
    state.referring |= bitof(reg);
    state.parameter[reg] = ofs;
    return reg;
}

// ---- values

// An address that nobody has computed yet; false: it is something else.
static bool loadsum(const VALUE &value, X86REG reg) {
    if( value.place == PLACE_ADDRESS ) X64LOADADDRESS(reg, value.address);
    else if( value.ofs == 0 || value.place == PLACE_FRAME ) return false;
    else if( value.place == PLACE_REG ) X64LOADADDRESS(reg, X86MEMORY(value.reg, value.ofs));
    else X64LOADADDRESS(reg, X86MEMORY(loadparameter(value.parameter), value.ofs));
    return true;
}

X86REG X64REG(const VREGREC *vreg) {
    VALUE &value = valueof(vreg);
    if( value.place == PLACE_REG ) {
        addrest(value);
        state.pinned |= bitof(value.reg);
        return value.reg;
    }
    const X86REG reg = X64TAKE(X64ISFLOAT(vreg));
    if( isinframe(value) ) {
        movevalue(X86REGISTER(reg), inframe(value));
        // Has to come before X64BIND, which overwrites place and ofs. The place of a parameter is
        // not a value's own and never enters the list.
        if( value.place == PLACE_FRAME && !value.isread ) state.readplaces.push_back(value.ofs);
    } else if( !loadsum(value, reg) ) {
        ERRPOSTINTERNAL("X64REG");
    }
    // A value that was dropped is only copied into a pinned register. Binding it again would make
    // it own a register that no later drop releases.
    if( !value.isread ) X64BIND(vreg, reg);
    return reg;
}

void X64DROP(const VREGREC *vreg) {
    if( !vreg ) return;
    if( vreg->kind != VREG_REG ) return X64DROP(vreg->index);
    VALUE &value = valueof(vreg);
    // A second drop does nothing, so no place is freed twice and no register is taken from its
    // next owner.
    if( value.isread ) return;
    value.isread = true;
    if( value.place == PLACE_FRAME ) state.readplaces.push_back(value.ofs);
    if( value.place != PLACE_REG ) return;
    state.owned &= ~bitof(value.reg);
    // From here on X64TAKE may give the same register to the result of this slot, so the
    // instruction has to read its operand no later than it writes there.
    state.pinned &= ~bitof(value.reg);
}

// Call it before operands are built: one that already names this register does not follow the
// value to its new one. What is still to be added moves along in the record, and no lea is needed.
void X64CLEAR(X86REG reg) {
    if( isowned(reg) ) {
        const int    owner = state.owner[reg];
        const X86REG other = findfree(reg >= XMM0);
        if( other == NOREG ) {
            storeaway(reg);
        } else {
            movevalue(X86REGISTER(other), X86REGISTER(reg));
            state.values[size_t(owner)].reg = other;
            state.owner[other] = owner;
            state.owned = (state.owned & ~bitof(reg)) | bitof(other);
            X64FORGETPARAMETERS(bitof(other));
        }
    }
    state.pinned |= bitof(reg);
    X64FORGETPARAMETERS(bitof(reg));
}

void X64SPILLALL(unsigned except) {
    // The loop runs over a copy, as storeaway() clears bits in `owned`. left & (left - 1) removes
    // the lowest bit: 1010 becomes 1000, then 0.
    for( unsigned left = state.owned & ~except; left; left &= left - 1 ) storeaway(X86REG(std::countr_zero(left)));
}

unsigned X64HELDBY(const VREGREC *vreg) {
    if( !vreg ) return 0;
    // For a place in memory it is the register of the index that counts, as that is what the
    // operand reads. At most one bit is set.
    if( vreg->kind != VREG_REG ) return X64HELDBY(vreg->index);
    const VALUE &value = valueof(vreg);
    return value.place == PLACE_REG && !value.isread ? bitof(value.reg) : 0;
}

unsigned X64PINS() { return state.pinned; }
void     X64SETPINS(unsigned pins) { state.pinned = pins; }

void X64DROPRESULT() {
    if( state.result < 0 ) return;
    VALUE &value = state.values[size_t(state.result)];
    // Neither mov nor lea sets flags, so the test does, by whether the address is 0.
    if( loadsum(value, RAX) ) X86OP("test", 8, X86REGISTER(RAX), X86REGISTER(RAX));
    if( value.place == PLACE_REG ) state.owned &= ~bitof(value.reg);
}

// ---- addresses

// The linker may bind it to another module's. A library and its program must see one address of a procedure.
static bool isforeign(const SYMBOLREC *sym) {
    if( sym->kind == SYMB_PROC )
        return CORETARGETELF() && !(sym->attrib & ATTR_PRIVATE) && (x64.isshared || !(sym->stats & STAT_PARSED));
    return x64.isshared && sym->kind == SYMB_VAR && (sym->attrib & (ATTR_PUBLIC | ATTR_EXTERN | ATTR_COMMON));
}

static bool holdslistaddress(const SYMBOLREC *var) {
    return (var->attrib & ATTR_PARAMBYVAL) && SYMBISLISTRECORD(var->type, var->subtype);
}

// A displacement has 32 bits with a sign. A larger one goes through a register of its own, so that
// base stays intact for others who read it; the add changes the flags.
static X86OPERAND atbase(X86REG base, int64_t ofs) {
    if( X64ISINREACH(ofs) ) return X86MEMORY(base, ofs);
    const X86REG sum = X64TAKE(false);
    X86OP("mov", 8, X86REGISTER(sum), X86NUMBER(ofs));
    X86OP("add", 8, X86REGISTER(sum), X86REGISTER(base));
    return X86MEMORY(sum, 0);
}

// The same for a register that nothing else reads: `load` is how it gets its value.
static X86OPERAND atloaded(const char *load, const X86OPERAND &source, int64_t ofs) {
    const X86REG base = X64TAKE(false);
    X86OP(load, 8, X86REGISTER(base), source);
    const X86OPERAND memory = atbase(base, ofs);
    // When atbase() had to form the sum elsewhere, the loaded base is used up and may serve again
    // in this slot.
    if( memory.reg != base ) state.pinned &= ~bitof(base);
    return memory;
}

static X86OPERAND indirect(const X86OPERAND &pointer, int64_t ofs) { return atloaded("mov", pointer, ofs); }

// A program has 2 GB, so the linker reaches each name from everywhere, but no place far outside of what has the name:
// there is the element 0 of an array that begins with 20,000,000.
static X86OPERAND atname(std::string_view name, int64_t ofs) {
    constexpr int64_t NEARBY = 16 * 1024 * 1024;
    // Were that array of 4-byte elements, its element 0 would lie at name - 80,000,000. This is
    // out of the range, so the name's own address is loaded and -80,000,000 becomes the
    // displacement from that register.
    if( -NEARBY <= ofs && ofs < NEARBY ) return X86MEMORY(name, ofs, RIP);
    return atloaded("lea", X86MEMORY(name, 0, RIP), ofs);
}

// `ofs` holds the place of a variable already.
static X86OPERAND atsymbol(SYMBOLREC *sym, int64_t ofs) {
    if( sym->kind == SYMB_VAR ) {
        SYMBOLREC *const storage = SYMBSTORAGEOF(sym);
        // Swaps the variable's own offset for that of its storage and keeps the distance into it.
        // With offsets 8 and -40, an ofs of 12 becomes -36, again 4 bytes in.
        ofs += storage->offset - sym->offset;
        sym = storage;
        if( X86ISINFRAME(sym) )
            return holdslistaddress(sym) ? indirect(X86MEMORY(RBP, sym->offset), ofs - sym->offset)
                                         : atbase(RBP, ofs);
    }
    const std::string_view name = SYMBEMITNAME(sym);
    if( !isforeign(sym) ) return atname(name, ofs);
    // The entry holds the address of the symbol, so ofs can be added only after loading it. Added
    // to the name, it would reach a different entry.
    X86OPERAND entry = X86MEMORY(name, 0, RIP);
    entry.relocation = "@GOTPCREL";
    return indirect(entry, ofs);
}

static X86OPERAND atnumber(int64_t address) {
    if( X64ISINREACH(address) ) return X86MEMORY(NOREG, address);
    return indirect(X86NUMBER(address), 0);
}

// Of what isconstant() holds for
static X86OPERAND atconstant(const X86OPERAND &memory, int64_t ofs) {
    if( !memory.name.empty() ) return atname(memory.name, memory.value + ofs);
    return memory.reg == NOREG ? atnumber(memory.value + ofs) : atbase(memory.reg, memory.value + ofs);
}

// Gives the memory at pointer + ofs and folds every known part into the displacement: for a value
// r10+16 and ofs 8 the operand is [r10+24], without an instruction. An absent pointer makes ofs
// itself the address.
X86OPERAND X64POINTEE(VREGREC *pointer, int64_t ofs) {
    if( !pointer ) return atnumber(ofs);
    if( pointer->kind == VREG_IMM ) return atnumber(pointer->value.i + ofs);
    if( pointer->kind == VREG_OFS && !(pointer->sym->attrib & ATTR_IMPORT) )
        return atsymbol(pointer->sym, pointer->ofs + ofs);
    if( pointer->kind != VREG_REG ) return atbase(X64LOADINT(pointer, 8, X64TAKE(false)), ofs);

    VALUE &value = valueof(pointer);
    if( value.place == PLACE_ADDRESS ) return atconstant(value.address, ofs);
    if( value.place == PLACE_PARAMETER ) return atbase(loadparameter(value.parameter), value.ofs + ofs);
    if( value.place != PLACE_REG ) return atbase(X64REG(pointer), ofs);
    state.pinned |= bitof(value.reg);
    return atbase(value.reg, value.ofs + ofs);
}

// It stays the same as long as the procedure runs.
static bool isconstant(const X86OPERAND &memory) {
    return memory.index == NOREG && (memory.reg == RBP || memory.reg == RIP || memory.reg == NOREG)
           && memory.relocation.empty();
}

void X64BINDADDRESS(const VREGREC *vreg, const X86OPERAND &memory) {
    if( isconstant(memory) ) {
        VALUE &value = valueof(vreg);
        value.place = PLACE_ADDRESS;
        value.isread = false;
        value.address = memory;
        state.result = vreg->reg;
    } else if( memory.index == NOREG && memory.name.empty() && (state.referring & bitof(memory.reg)) ) {
        bindparameter(vreg, state.parameter[memory.reg], memory.value);
    } else if( memory.index == NOREG && memory.name.empty() ) {
        // The base register passes to the new value, so the pointer it came from must have been
        // read for the last time. X64BIND sets ofs to 0, which is why the displacement is entered
        // after it.
        X64BIND(vreg, memory.reg);
        valueof(vreg).ofs = memory.value;
    } else {
        X64LOADADDRESS(X64TAKEFOR(vreg), memory);
    }
}

// base + index * mult + ofs
static X86OPERAND atindex(VREGREC *vreg) {
    if( !vreg->sym && vreg->mult <= 1 ) return X64POINTEE(vreg->index, vreg->ofs);
    X86OPERAND memory = vreg->sym ? atsymbol(vreg->sym, vreg->ofs) : atnumber(vreg->ofs);
    // An operand relative to rip cannot have an index, so the address goes into a register first.
    if( memory.reg == RIP ) {
        const X86REG base = X64TAKE(false);
        X86OP("lea", 8, X86REGISTER(base), memory);
        memory = X86MEMORY(base, 0);
    }
    memory.index = vreg->index->kind == VREG_REG ? X64REG(vreg->index) : X64LOADINT(vreg->index, 8, X64TAKE(false));
    // A mult of 0 counts as 1. The processor knows only the scales 1, 2, 4 and 8.
    memory.scale = uint8_t(std::max<int64_t>(vreg->mult, 1));
    return memory;
}

X86OPERAND X64ADDRESS(VREGREC *vreg) {
    switch( vreg->kind ) {
    case VREG_VAR: return vreg->sym ? atsymbol(vreg->sym, vreg->ofs) : atnumber(vreg->ofs);
    case VREG_IDX: return atindex(vreg);
    case VREG_PTR: return X64POINTEE(vreg->index, vreg->ofs);
    case VREG_REG:
        // A value stored in the frame can be read where it is, without a register. Its place is
        // not given back here; that is left to X64DROP.
        if( const VALUE &value = valueof(vreg); isinframe(value) ) return inframe(value);
        break;
    default: break;
    }
    ERRPOSTINTERNAL("X64ADDRESS");
    return X86MEMORY(RBP, 0);
}

// ---- operands

static int64_t numberof(const VREGREC *vreg) {
    // Any number but 0 is true and becomes 1, so -1 gives 1 as well.
    return DTYPEPLAIN(vreg->type) == DT_BOOLEAN ? vreg->value.i != 0 : vreg->value.i;
}

static bool isinmemory(const VREGREC *vreg) {
    return vreg->kind == VREG_VAR || vreg->kind == VREG_IDX || vreg->kind == VREG_PTR
           || (vreg->kind == VREG_REG && isinframe(valueof(vreg)));
}

static X86OPERAND cut(int64_t value, int size) {
    // Keeps the low bytes and extends their sign: 255 in 1 byte becomes -1, and 300 becomes 44.
    // The size must be 1 to 8, since a shift by 64 is undefined.
    const int spare = 64 - 8 * size;
    return X86NUMBER(int64_t(uint64_t(value) << spare) >> spare);
}

X86OPERAND X64SOURCE(VREGREC *vreg, int size) {
    if( vreg->kind == VREG_IMM ) {
        const X86OPERAND number = cut(numberof(vreg), size);
        // Instructions take 32 bits with a sign. 4294967295 in 4 bytes is cut to -1 and fits, but
        // in 8 bytes it does not and goes through a register.
        if( number.value == int32_t(number.value) ) return number;
    } else if( size <= X64SIZEOF(vreg) ) {
        // Reading fewer bytes than the variable has works at the same address, because the low
        // bytes come first in memory.
        if( isinmemory(vreg) ) return X64ADDRESS(vreg);
        if( vreg->kind == VREG_REG ) return X86REGISTER(X64REG(vreg));
    }
    return X86REGISTER(X64LOADINT(vreg, size, X64TAKE(false)));
}

X86REG X64LOADINT(VREGREC *vreg, int size, X86REG reg) {
    // Less than 4 bytes would leave the rest of the register as it was, so small values are
    // widened. With size 1 and a 2-byte variable, one byte is read and extended to 4 by the sign
    // of the variable's type.
    const int wordsize = std::max(size, 4);
    if( vreg->kind == VREG_REG && loadsum(valueof(vreg), reg) ) return reg;
    if( vreg->kind == VREG_IMM ) {
        X64MOVE(X86REGISTER(reg), cut(numberof(vreg), size), wordsize);
    } else if( vreg->kind == VREG_OFS ) {
        const X86OPERAND memory = atsymbol(vreg->sym, vreg->ofs);
        // For an import the memory holds the address, so it is read; otherwise the address of that
        // memory is itself the value.
        if( vreg->sym->attrib & ATTR_IMPORT ) X86OP("mov", 8, X86REGISTER(reg), memory);
        else X64LOADADDRESS(reg, memory);
    } else {
        const X86OPERAND source = isinmemory(vreg) ? X64ADDRESS(vreg) : X86REGISTER(X64REG(vreg));
        const int        own = X64SIZEOF(vreg);
        if( own < wordsize ) X86WIDEN(DTYPEROWOF(vreg->type).issigned, reg, wordsize, source, std::min(own, size));
        else X86OP("mov", wordsize, X86REGISTER(reg), source);
    }
    return reg;
}

// Instructions for reals take no immediate numbers, so a constant is read from a literal in
// memory, and only 0 is made in the scratch register. In the other cases scratch stays untouched.
X86OPERAND X64FLOAT(VREGREC *vreg, X86REG scratch) {
    if( vreg->kind == VREG_IMM ) {
        if( vreg->value.i == 0 ) {
            X86OP("pxor", 16, X86REGISTER(scratch), X86REGISTER(scratch));
            return X86REGISTER(scratch);
        }
        SYMBOLREC *literal = SYMBFLOATLITERALVAR(vreg->value.f, DTYPEPLAIN(vreg->type));
        return X86MEMORY(SYMBEMITNAME(literal), 0, RIP);
    }
    return isinmemory(vreg) ? X64ADDRESS(vreg) : X86REGISTER(X64REG(vreg));
}

// ---- comments

std::string VREGPRETTY(const VREGREC *vreg) {
    std::string text;
    if( vreg->kind == VREG_IMM ) text = IRNUMBERTEXT(vreg);
    else if( vreg->sym ) text = SYMBEMITNAME(vreg->sym);
    else if( vreg->kind == VREG_REG ) text = "vr" + std::to_string(vreg->reg);
    // The index is written out in full by recursion, with its own type, before the offset and mult
    // of the outer one.
    if( vreg->kind != VREG_REG && vreg->index ) text += (text.empty() ? "" : "+") + VREGPRETTY(vreg->index);
    if( vreg->ofs ) text += "+" + std::to_string(vreg->ofs);
    if( vreg->mult ) text += " (mult) *" + std::to_string(vreg->mult);
    return text + " " + TYPEDUMPTOSTR(vreg->type, vreg->subtype);
}

std::string VREGDUMPFULL(const VREGREC *vreg) {
    // Runs before the test for null, so IRVREGTOTEXT has to cope with a null vreg.
    const std::string text = IRVREGTOTEXT(vreg);
    return vreg ? text + " symbdump=" + SYMBDUMPTOSTR(vreg->sym) : text;
}

void X64EXPLAIN(const std::string &what, const VREGREC *first, const VREGREC *second, const VREGREC *result) {
    X86COMMENT(what);
    if( first ) X86COMMENT("v1=" + VREGDUMPFULL(first));
    if( second ) X86COMMENT("v2=" + VREGDUMPFULL(second));
    if( result ) X86COMMENT("vr=" + VREGDUMPFULL(result));
}
