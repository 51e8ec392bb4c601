// Calls: where arguments and results travel, for callers and for the procedures that they call; variadic lists.

#include "backend/x86-64/x64.h"

#include <algorithm>
#include <vector>

#include "ast/dump.h"
#include "backend/x86/debug-types.h"
#include "core/env.h"
#include "core/error.h"
#include "symbols/dump.h"
#include "symbols/linker-name.h"
#include "symbols/proc.h"
#include "symbols/struct.h"
#include "symbols/var.h"

// ---- where a value travels

namespace {
// What the values before it have taken
struct TAKEN {
    int     integers = 0, reals = 0;  // on Windows the first one counts all values
    // Bytes from where the arguments begin. On Windows arguments in registers advance it too,
    // because each of them owns a slot there.
    int64_t stack = 0;
};

// What pass() decides about one value. With `words` above 0, regs[0] up to regs[words - 1] carry
// it. On Windows `stack` is set even then and names the slot that belongs to the register.
struct PASSAGE {
    int     words = 0;        // in registers; 0: on the stack
    X86REG  regs[2] = { NOREG, NOREG };
    int64_t stack = 0;        // from where the arguments begin
    bool    isaddress = false;  // of a copy that the caller made, or of a variadic list
};
}

// The order is the order of use: the number of integers already taken is the index of the next
// register.
static constexpr X86REG systemvintegers[] = { RDI, RSI, RDX, RCX, R8, R9 };
static constexpr X86REG windowsintegers[] = { RCX, RDX, R8, R9 };
constexpr int SYSTEMVINTEGERS = std::size(systemvintegers), SYSTEMVREALS = 8, WINDOWSWORDS = X64HOMEAREA / X64WORD;

// One bit for each register, integer and vector alike, so that one mask can describe pins, held
// registers and arguments.
static unsigned bitof(X86REG reg) { return 1u << reg; }
// Relies on the numbering of X86REG, where the vector registers come after the integer ones.
static bool     isvector(X86REG reg) { return reg >= XMM0; }
// Holds for the vector registers that carry Windows arguments only; a higher one would index past
// the table.
static X86REG   integertwin(X86REG reg) { return windowsintegers[reg - XMM0]; }

static void storeword(const X86OPERAND &memory, X86REG reg) {
    X86OP(isvector(reg) ? "movsd" : "mov", X64WORD, memory, X86REGISTER(reg));
}

// Rounds up to whole words: 12 gives (12 + 7) & -8 = 16, while 16 and 0 stay as they are.
static int64_t inwords(int64_t bytes) { return (bytes + X64WORD - 1) & -X64WORD; }

// A variadic list may be a record by type, but it travels as an address. It must therefore not be
// treated as a structure whose bytes are passed.
static bool isstructure(DTYPE type, const SYMBOLREC *subtype) {
    return DTYPEPLAIN(type) == DT_STRUCT && !SYMBISLISTRECORD(type, subtype);
}

// The position alone picks both the register and the slot. For an integer, a real and an integer
// these are rcx, xmm1 and r8, and rdx stays unused. The fifth value has position 4, gets no
// register and stands at 4 * 8 = 32.
static PASSAGE passonwindows(DTYPE type, SYMBOLREC *subtype, TAKEN &taken) {
    PASSAGE   passage;
    const int position = taken.integers++;
    // A structure for which no register is named goes by address, and that address then takes the
    // place of an integer.
    passage.isaddress = isstructure(type, subtype) && SYMBSTRUCTARGREGS(subtype).count == 0;
    passage.stack = position * X64WORD;
    taken.stack = passage.stack + X64WORD;
    if( position < WINDOWSWORDS ) {
        passage.words = 1;
        passage.regs[0] = X64ISFLOAT(type) ? X86XMM(position) : windowsintegers[position];
    }
    return passage;
}

// Integers and reals are counted apart, so an integer, a real and an integer get rdi, xmm0 and
// rsi. A structure goes wholly into registers or wholly to the stack. With five integers taken,
// one that needs two more finds 5 + 2 > 6 and goes to the stack. The counts stay untouched then,
// and a later single integer still gets r9.
static PASSAGE passonsystemv(DTYPE type, SYMBOLREC *subtype, TAKEN &taken) {
    PASSAGE    passage;
    // The answer for whatever is no structure: one word of either kind. A variadic list counts as
    // an integer, since its address is passed.
    STRUCTREGS regs = { 1, { X64ISFLOAT(type) ? DT_DOUBLE : DT_LONGINT } };
    int64_t    length = X64WORD;
    if( isstructure(type, subtype) ) {
        regs = SYMBSTRUCTARGREGS(subtype);
        length = subtype->length;
    }
    int reals = 0;
    for( int i = 0; i < regs.count; i++ ) reals += regs.types[i] == DT_DOUBLE;
    const int  integers = regs.count - reals;
    const bool hasroom = taken.integers + integers <= SYSTEMVINTEGERS && taken.reals + reals <= SYSTEMVREALS;
    if( regs.count == 0 || !hasroom ) {
        passage.stack = taken.stack;
        // The next argument on the stack has to begin at a whole word: a structure of 20 bytes
        // takes 24.
        taken.stack += inwords(length);
        return passage;
    }
    passage.words = regs.count;
    // The two words may be of different kinds, and each one then advances its own count.
    for( int i = 0; i < regs.count; i++ )
        passage.regs[i] = regs.types[i] == DT_DOUBLE ? X86XMM(taken.reals++) : systemvintegers[taken.integers++];
    passage.isaddress = SYMBISLISTRECORD(type, subtype);
    return passage;
}

// Callers, procedures and variadic lists all ask here, which keeps both sides of a call in
// agreement. Since `taken` carries over from one value to the next, the values must be passed in
// the order of the parameters.
static PASSAGE pass(DTYPE type, SYMBOLREC *subtype, TAKEN &taken) {
    return x64.iswindows ? passonwindows(type, subtype, taken) : passonsystemv(type, subtype, taken);
}

// ---- parts of structures

static X86OPERAND partof(X86OPERAND memory, int64_t ofs) {
    memory.value += ofs;
    return memory;
}

// The bytes of a structure from `ofs` on, and none behind it: other memory may end there. Takes rax for odd lengths.
static void loadword(X86REG reg, const X86OPERAND &structure, int64_t ofs, int64_t length) {
    const int64_t bytes = std::min<int64_t>(X64WORD, length - ofs);
    X86OPERAND    word = partof(structure, ofs);
    if( bytes != X64WORD && bytes != 4 ) {
        // A whole word may be read from the frame. The bytes above the copied ones hold whatever
        // stood there and mean nothing.
        const X86OPERAND copy = X86MEMORY(RBP, X64TAKEROOM());
        X64COPY(copy, word, bytes);
        word = copy;
    }
    const int size = bytes == 4 ? 4 : X64WORD;
    X86OP(!isvector(reg) ? "mov" : size == 4 ? "movss" : "movsd", size, X86REGISTER(reg), word);
}

// ---- the caller's side

namespace {
// One argument on its way from the queue to its place. The type can differ from the one that the
// vreg has, and it decides how many bytes are read.
struct ARGUMENT {
    VREGREC   *vreg;
    DTYPE      type;     // that the parameter has
    SYMBOLREC *subtype;
    PASSAGE    passage;
    // 0 means that there is no copy: copies begin behind the home area, so no real one can stand
    // at 0.
    int64_t    copy;     // of a structure: its place at rsp
};
}

// Filled by takearguments() in the order of the parameters, and read by the functions below until
// the next call replaces it.
static std::vector<ARGUMENT> arguments;  // of the call that is being written

// The queue holds the call's own arguments at its end, the first one last.
static void takearguments(int level) {
    arguments.clear();
    IRARGREC *arg = LISTLASTNODE(irvregs.args);
    while( arg && arg->level == level ) {
        ARGUMENT argument = { arg->vreg, arg->vreg->type, arg->vreg->subtype, {}, 0 };
        // A value for the variadic part has no declared type to follow and keeps its own.
        const bool isnamed = arg->param && arg->param->param.mode != PARAMMODE_VARARG;
        // Only between integers may the parameter's type replace the value's own, because then the
        // load alone can adjust the width. If either is something else, the value goes as it is.
        if( isnamed && DTYPEROWOF(argument.type).cls == DTCLASS_INTEGER ) {
            const DTYPE type = SYMBPARAMPASSEDTYPE(arg->param).type;
            if( DTYPEROWOF(type).cls == DTCLASS_INTEGER ) argument.type = type;
        }
        if( env.outputkept ) X86COMMENT("arg " + VREGPRETTY(arg->vreg));
        arguments.push_back(argument);
        // The neighbour has to be read before the node leaves the list.
        IRARGREC *next = LISTPREVNODE(arg);
        LISTDROPNODE(irvregs.args, arg);
        arg = next;
    }
}

static X86OPERAND atstack(int64_t ofs) { return X86MEMORY(RSP, ofs); }
// Shorter integers are extended to 32 bits, the smallest width that is loaded or stored for an
// argument.
static int        wordsize(const ARGUMENT &argument) { return std::max(X64SIZEOF(argument.type), 4); }

// Windows passes longer structures by the address of a copy, which lies behind the arguments.
static void placecopies(TAKEN &taken) {
    if( x64.iswindows ) taken.stack = std::max(taken.stack, X64HOMEAREA);
    // Reading a source can pin registers. Going back to this set after each copy keeps them from
    // running out when there are many structures.
    const unsigned before = X64PINS();
    for( ARGUMENT &argument : arguments ) {
        if( !argument.passage.isaddress || SYMBISLISTRECORD(argument.type, argument.subtype) ) continue;
        taken.stack = (taken.stack + 15) & -16;
        argument.copy = taken.stack;
        taken.stack += inwords(argument.subtype->length);
        X64COPY(atstack(argument.copy), X64ADDRESS(argument.vreg), argument.subtype->length);
        X64DROP(argument.vreg);
        X64SETPINS(before);
    }
}

// May use rax freely: lastresult() leaves a value there only if no argument goes to the stack. No
// argument register is loaded yet either.
static void storeargument(const ARGUMENT &argument) {
    const X86OPERAND place = atstack(argument.passage.stack);
    if( argument.copy ) {
        X86OP("lea", X64WORD, X86REGISTER(RAX), atstack(argument.copy));
        X86OP("mov", X64WORD, place, X86REGISTER(RAX));
    } else if( SYMBISLISTRECORD(argument.type, argument.subtype) ) {
        X64LOADADDRESS(RAX, X64ADDRESS(argument.vreg));
        X86OP("mov", X64WORD, place, X86REGISTER(RAX));
    } else if( isstructure(argument.type, argument.subtype) ) {
        X64COPY(place, X64ADDRESS(argument.vreg), argument.subtype->length);
    } else if( X64ISFLOAT(argument.vreg) ) {
        X64STOREREAL(place, argument.vreg);
    } else {
        X64MOVE(place, X64SOURCE(argument.vreg, wordsize(argument)), wordsize(argument));
    }
    X64DROP(argument.vreg);
}

// Distinguishes the same cases as storeargument(), but the target is a register. The caller has
// pinned the registers of all arguments before, so work on this one can't take a register that
// another one needs.
static void loadargument(const ARGUMENT &argument) {
    const X86REG reg = argument.passage.regs[0];
    if( argument.copy ) {
        X86OP("lea", X64WORD, X86REGISTER(reg), atstack(argument.copy));
    } else if( SYMBISLISTRECORD(argument.type, argument.subtype) ) {
        X64LOADADDRESS(reg, X64ADDRESS(argument.vreg));
    } else if( isstructure(argument.type, argument.subtype) ) {
        const X86OPERAND structure = X64ADDRESS(argument.vreg);
        for( int i = 0; i < argument.passage.words; i++ )
            loadword(argument.passage.regs[i], structure, i * X64WORD, argument.subtype->length);
    } else if( X64ISFLOAT(argument.vreg) ) {
        X64LOADREAL(argument.vreg, reg);
    } else {
        X64LOADINT(argument.vreg, wordsize(argument), reg);
    }
    X64DROP(argument.vreg);
}

// Gives 0 for an argument on the stack.
static unsigned registersof(const ARGUMENT &argument) {
    unsigned registers = 0;
    for( int i = 0; i < argument.passage.words; i++ ) registers |= bitof(argument.passage.regs[i]);
    return registers;
}

// Whatever argument is still to be read stays where it is, unless another one belongs there.
static void keepforarguments(const VREGREC *pointer) {
    unsigned kept = X64HELDBY(pointer), moved = 0;
    for( const ARGUMENT &argument : arguments ) kept |= X64HELDBY(argument.vreg);
    for( const ARGUMENT &argument : arguments )
        for( int i = 0; i < argument.passage.words; i++ ) {
            const X86REG reg = argument.passage.regs[i];
            // Only a value that is the register's content is in place. One in memory that merely
            // uses the register for its address is not, as loading it overwrites that address.
            const bool   isinplace = argument.vreg->kind == VREG_REG && X64HELDBY(argument.vreg) == bitof(reg);
            if( !isinplace ) moved |= bitof(reg);
            // doublereals() may write this register as well, so nothing that is still needed can
            // stay in it.
            if( x64.iswindows && isvector(reg) ) moved |= bitof(integertwin(reg));
        }
    X64SPILLALL(kept & ~moved);
}

// C's variadic procedures take reals from where integers would be.
static void doublereals(unsigned &pins) {
    for( const ARGUMENT &argument : arguments ) {
        const X86REG reg = argument.passage.regs[0];
        if( argument.passage.words == 0 || !isvector(reg) ) continue;
        pins |= bitof(integertwin(reg));
        X64FORGETPARAMETERS(pins);
        X86OP("movq", X64WORD, X86REGISTER(integertwin(reg)), X86REGISTER(reg));
    }
}

// Returns how many vector registers hold arguments.
static int passarguments(const SYMBOLREC *proc, const VREGREC *pointer, TAKEN &taken) {
    keepforarguments(pointer);
    const unsigned before = X64PINS();
    placecopies(taken);
    for( const ARGUMENT &argument : arguments ) {
        if( argument.passage.words == 0 ) storeargument(argument);
        X64SETPINS(before);
    }
    // The area at rsp serves all calls of the procedure, so it has to fit the largest one.
    x64.callarea = std::max(x64.callarea, taken.stack);

    unsigned pins = before;
    // All targets are pinned before the first is loaded. Otherwise loading one argument could take
    // a register that already holds another.
    for( const ARGUMENT &argument : arguments ) pins |= registersof(argument);
    for( const ARGUMENT &argument : arguments ) {
        X64SETPINS(pins);
        // With two words the first load can overwrite a register before the second is read, so
        // what is known of these registers must go beforehand. A single word may still profit from
        // that knowledge, which goes after its load.
        if( argument.passage.words > 1 ) X64FORGETPARAMETERS(registersof(argument));
        if( argument.passage.words > 0 ) loadargument(argument);
        X64FORGETPARAMETERS(registersof(argument));
    }
    if( x64.iswindows && SYMBPROCISVARIADIC(proc) ) doublereals(pins);
    X64SETPINS(pins);
    return taken.reals;
}

// ---- results

// Of a structure that comes back in up to two: the first or the second of its kind
static X86REG resultregister(const STRUCTREGS &regs, int word) {
    const bool issecond = word == 1 && regs.types[0] == regs.types[1];
    if( regs.types[word] == DT_DOUBLE ) return X86XMM(issecond);
    return issecond ? RDX : RAX;
}

// It goes to the frame at once, and the result is what stands there.
static void keepstructure(VREGREC *result) {
    const X86OPERAND place = X86MEMORY(RBP, X64TAKEROOM());
    const STRUCTREGS regs = SYMBSTRUCTRESULTREGS(result->subtype);
    for( int i = 0; i < regs.count; i++ ) storeword(partof(place, i * X64WORD), resultregister(regs, i));
    VREGREC *address = IRNEWVREGREG(DT_ANYPTR, nullptr);
    X64BINDADDRESS(address, place);
    result->kind = VREG_PTR;
    result->index = address;
}

// The call may have changed the registers, so nothing known about parameters in them holds any
// longer. A null result means that nobody wants the value, and it is left where it is.
static void takeresult(VREGREC *result) {
    X64FORGETPARAMETERS();
    X64BEGIN();
    if( !result ) return;
    if( DTYPEPLAIN(result->type) == DT_STRUCT ) return keepstructure(result);
    // Other steps use xmm0 for their own work, so a real moves to a register of its own at once.
    // The whole register is copied, which suits both lengths.
    if( X64ISFLOAT(result) ) X86OP("movaps", X64WORD, X86REGISTER(X64TAKEFOR(result)), X86REGISTER(XMM0));
    else X64BIND(result, RAX);
}

static void explain(const std::string &what, SYMBOLREC *proc, const VREGREC *pointer, const VREGREC *result) {
    X64EXPLAIN(what + std::string(SYMBEMITNAME(proc)), pointer, nullptr, result);
    X86COMMENT("symbdump=" + SYMBDUMPTOSTR(proc));
}

// The one whose value may stay in rax: all are loaded to registers of their own, which takes no other.
static const VREGREC *lastresult() {
    const ARGUMENT *found = nullptr;
    for( const ARGUMENT &argument : arguments ) {
        if( argument.passage.words == 0 || isstructure(argument.type, argument.subtype) ) return nullptr;
        if( X64HELDBY(argument.vreg) & bitof(RAX) ) found = &argument;
    }
    return found ? found->vreg : nullptr;
}

// Every argument gets its place before any is moved, since keepforarguments() has to know all
// targets in advance.
static void begincall(const SYMBOLREC *proc, const VREGREC *pointer, int level) {
    takearguments(level);
    TAKEN taken;
    for( ARGUMENT &argument : arguments ) argument.passage = pass(argument.type, argument.subtype, taken);
    X64BEGIN(lastresult());
    const int reals = passarguments(proc, pointer, taken);
    // A variadic procedure expects the count of vector registers in al: one real argument gives 1.
    // It is set last because passing the arguments may use rax.
    if( !x64.iswindows && SYMBPROCISVARIADIC(proc) ) X86OP("mov", 4, X86REGISTER(RAX), X86NUMBER(reals));
}

void X64EMITCALL(SYMBOLREC *proc, int64_t, VREGREC *result, int level) {
    if( env.outputkept ) explain("call ", proc, nullptr, result);
    begincall(proc, nullptr, level);
    X86CALL(SYMBEMITNAME(proc));
    takeresult(result);
}

void X64EMITCALLPTR(SYMBOLREC *proctype, VREGREC *pointer, VREGREC *result, int64_t, int level) {
    if( env.outputkept ) explain("callptr ", proctype, pointer, result);
    begincall(proctype, pointer, level);
    // Asked for only now, after the arguments have moved, so that it names the place where the
    // pointer stands at this moment.
    const X86OPERAND target = X64SOURCE(pointer, X64WORD);
    X64DROP(pointer);
    X86OP("call", X64WORD, target);
    takeresult(result);
}

// The caller loads the arguments and fetches the result by itself. Values in registers would not
// survive the call, so all are spilled. On Windows the home area has to exist even if nothing goes
// to the stack.
void X64CALLMATH(std::string_view name) {
    X64SPILLALL();
    if( x64.iswindows ) x64.callarea = std::max(x64.callarea, X64HOMEAREA);
    X86CALL(name);
    X64FORGETPARAMETERS();
}

// The value that the procedure returns. The second word goes first: an odd length takes rax.
void X64EMITLOADRES(VREGREC *source, VREGREC *result) {
    if( env.outputkept ) X64EXPLAIN("loadres " + VREGPRETTY(source), source, nullptr, result);
    const bool isstructure = DTYPEPLAIN(source->type) == DT_STRUCT;
    // A plain value may stay in rax, where it has to end up anyway; for a structure rax must be
    // free.
    X64BEGIN(isstructure ? nullptr : source);
    if( isstructure ) {
        const X86OPERAND structure = X64ADDRESS(source);
        const STRUCTREGS regs = SYMBSTRUCTRESULTREGS(source->subtype);
        for( int i = regs.count - 1; i >= 0; i-- )
            loadword(resultregister(regs, i), structure, i * X64WORD, source->subtype->length);
    } else if( X64ISFLOAT(source) ) {
        X64LOADREAL(source, XMM0);
    } else {
        X64LOADINT(source, std::max(X64SIZEOF(source), 4), RAX);
    }
    X64DROP(source);
}

// ---- the procedure's side

constexpr int FIRSTARGUMENT = 2 * X64WORD;  // from rbp: behind its old value and the return address

// What the procedure's parameters have taken, and where a variadic one keeps its registers
static struct {
    TAKEN   taken;
    int64_t savearea;
} procedure;

// As C lays it out: integer registers first, vector registers 16 bytes apart
static_assert(SAVEDREALS == SYSTEMVINTEGERS * X64WORD && SAVEAREA == SAVEDREALS + SYSTEMVREALS * SAVEDREALSIZE);

// The caller says in al whether there are reals at all.
static void savesystemvregisters() {
    // The alignment is needed: movaps faults on an address that is no multiple of 16.
    procedure.savearea = X64ALLOCATE(SAVEAREA, SAVEDREALSIZE);
    const auto place = [](int64_t ofs) { return X86MEMORY(RBP, procedure.savearea + ofs); };
    for( int i = 0; i < SYSTEMVINTEGERS; i++ ) storeword(place(i * X64WORD), systemvintegers[i]);
    const std::string_view noreals = X64NEWLABEL();
    X86OP("test", 1, X86REGISTER(RAX), X86REGISTER(RAX));
    X86JUMP("je", noreals);
    for( int i = 0; i < SYSTEMVREALS; i++ )
        X86OP("movaps", SAVEDREALSIZE, place(SAVEDREALS + i * SAVEDREALSIZE), X86REGISTER(X86XMM(i)));
    X86LABEL(noreals);
}

// Parameters live in the home area. All are stored before anything else needs a register.
static void savewindowsregisters(const SYMBOLREC *proc) {
    TAKEN taken;
    for( const SYMBOLREC *var = proc->proc.ext->symtb.head; var && taken.integers < WINDOWSWORDS; var = var->next ) {
        if( var->kind != SYMB_VAR || !(var->attrib & ATTR_PARAMVAR) ) continue;
        const auto [type, subtype] = SYMBGETREALTYPE(var);
        const PASSAGE passage = pass(type, subtype, taken);
        storeword(X86MEMORY(RBP, FIRSTARGUMENT + passage.stack), passage.regs[0]);
    }
    if( !SYMBPROCISVARIADIC(proc) ) return;
    // The list walks over the slots in memory, so the registers behind the named parameters must
    // be there too. With two named ones, r8 and r9 go to 32 and 40 from rbp.
    for( int i = taken.integers; i < WINDOWSWORDS; i++ )
        storeword(X86MEMORY(RBP, FIRSTARGUMENT + i * X64WORD), windowsintegers[i]);
}

// Has to come before the first X64PROCALLOCARG() and before code that changes an argument
// register.
void X64BEGINPARAMETERS(const SYMBOLREC *proc) {
    procedure = {};
    if( x64.iswindows ) savewindowsregisters(proc);
    else if( SYMBPROCISVARIADIC(proc) ) savesystemvregisters();
}

// Must be called in the order of the parameters, as each call advances the shared counts. It
// settles var->offset, which is relative to rbp.
void X64PROCALLOCARG(SYMBOLREC *, SYMBOLREC *var) {
    if( env.outputkept ) X86COMMENT("paramvar=" + std::string(SYMBEMITNAME(var)) + " " + SYMBDUMPTOSTR(var));
    const auto [type, subtype] = SYMBGETREALTYPE(var);
    const PASSAGE passage = pass(type, subtype, procedure.taken);
    if( x64.iswindows && passage.isaddress ) {
        X64BEGIN();
        var->offset = X64ALLOCATE(inwords(subtype->length), 16);
        // The address is read from its home slot and not from its register, which may be in use
        // for something else by now.
        const X86REG source = X64TAKE(false);
        X86OP("mov", X64WORD, X86REGISTER(source), X86MEMORY(RBP, FIRSTARGUMENT + passage.stack));
        X64COPY(X86MEMORY(RBP, var->offset), X86MEMORY(source, 0), subtype->length);
    } else if( x64.iswindows || passage.words == 0 ) {
        // The value is already in memory, put there by the caller or by savewindowsregisters(),
        // and needs no room of its own.
        var->offset = FIRSTARGUMENT + passage.stack;
    } else {
        // Room for whole words, because whole registers are stored: a structure of 12 bytes in two
        // of them needs 16.
        var->offset = X64ALLOCATE(isstructure(type, subtype) ? inwords(subtype->length) : X64WORD, X64WORD);
        for( int i = 0; i < passage.words; i++ ) storeword(X86MEMORY(RBP, var->offset + i * X64WORD), passage.regs[i]);
        // The register still holds what was just stored, so later reads can do without the memory
        // until this is forgotten.
        X64KNOWPARAMETER(var, passage.regs[0]);
    }
    X86DEBUGPARAM(var);
}

// ---- variadic lists

static void storeframeaddress(const X86OPERAND &dest, int64_t ofs) {
    X86OP("lea", X64WORD, X86REGISTER(RAX), X86MEMORY(RBP, ofs));
    X86OP("mov", X64WORD, dest, X86REGISTER(RAX));
}

// On Windows the list is just the address of the first unnamed slot. On System V it holds two
// offsets and two addresses. After one named integer and one named real, the offsets are 8 and 48
// + 16 = 64.
static void startlist(const X86OPERAND &list) {
    const TAKEN &taken = procedure.taken;
    if( x64.iswindows ) return storeframeaddress(list, FIRSTARGUMENT + taken.stack);
    X86OP("mov", 4, partof(list, LIST_INTEGERS), X86NUMBER(taken.integers * X64WORD));
    X86OP("mov", 4, partof(list, LIST_REALS), X86NUMBER(SAVEDREALS + taken.reals * SAVEDREALSIZE));
    storeframeaddress(partof(list, LIST_STACK), FIRSTARGUMENT + taken.stack);
    storeframeaddress(partof(list, LIST_REGISTERS), procedure.savearea);
}

// Leaves the address of the next argument in rax.
static void nextonsystemv(const X86OPERAND &list, bool isfloat) {
    const X86OPERAND       used = partof(list, isfloat ? LIST_REALS : LIST_INTEGERS), stack = partof(list, LIST_STACK);
    const std::string_view onstack = X64NEWLABEL(), done = X64NEWLABEL();
    const X86OPERAND       rax = X86REGISTER(RAX);
    // A 32-bit load clears the upper half of rax, so the 64-bit addition below is right.
    X86OP("mov", 4, rax, used);
    X86OP("cmp", 4, rax, X86NUMBER(isfloat ? SAVEAREA : SAVEDREALS));
    X86JUMP("jae", onstack);
    X86OP("add", 4, used, X86NUMBER(isfloat ? SAVEDREALSIZE : int64_t(X64WORD)));
    X86OP("add", X64WORD, rax, partof(list, LIST_REGISTERS));
    X86JUMP("jmp", done);
    X86LABEL(onstack);
    X86OP("mov", X64WORD, rax, stack);
    // rax keeps the old address, that of this argument, while the list moves on to the next.
    X86OP("add", X64WORD, stack, X86NUMBER(X64WORD));
    X86LABEL(done);
}

// Each argument takes exactly one word, whatever its type, so the step is the same for all.
static void nextonwindows(const X86OPERAND &list) {
    X86OP("mov", X64WORD, X86REGISTER(RAX), list);
    X86OP("add", X64WORD, list, X86NUMBER(X64WORD));
}

// The structure stands where the argument is, or there stands its address.
static void takestructure(VREGREC *result) {
    TAKEN taken;
    // Only the way of passing is of interest, not the place, so counts that start from nothing
    // will do.
    const bool isaddress = pass(result->type, result->subtype, taken).isaddress;
    if( isaddress ) X86OP("mov", X64WORD, X86REGISTER(RAX), X86MEMORY(RAX, 0));
    VREGREC *address = IRNEWVREGREG(DT_ANYPTR, nullptr);
    // rax is needed again by the next steps, so the address gets a register that belongs to the
    // result.
    X86OP("mov", X64WORD, X86REGISTER(X64TAKEFOR(address)), X86REGISTER(RAX));
    result->kind = VREG_PTR;
    result->index = address;
}

// The list is dropped before the result takes a register, which may then be the one that the
// list's address used.
static void takenext(VREGREC *list, VREGREC *result) {
    const X86OPERAND place = X64ADDRESS(list);
    if( x64.iswindows ) nextonwindows(place);
    else nextonsystemv(place, X64ISFLOAT(result));
    X64DROP(list);
    if( DTYPEPLAIN(result->type) == DT_STRUCT ) return takestructure(result);
    const X86REG reg = X64TAKEFOR(result);
    // Reals are read as doubles, since C widens a float that is passed to a variadic procedure.
    X86OP(isvector(reg) ? "movsd" : "mov", X64WORD, X86REGISTER(reg), X86MEMORY(RAX, 0));
}

void X64EMITMACRO(OPCODE op, VREGREC *left, VREGREC *right, VREGREC *result) {
    if( env.outputkept ) X64EXPLAIN("Macro op=" + ASTOPDUMPNAME(op), left, right, result);
    X64BEGIN();
    switch( op ) {
    case OP_VASTART: startlist(X64ADDRESS(left)); break;
    case OP_VAEND:   break;
    case OP_VACOPY:  X64COPY(X64ADDRESS(left), X64ADDRESS(right), x64.iswindows ? X64WORD : LIST_LENGTH); break;
    // Returns at once because takenext() has dropped the list itself.
    case OP_VAARG:   return takenext(left, result);
    default:         return ERRPOSTINTERNAL("_EMITMACRO");
    }
    X64DROP(left);
    X64DROP(right);
}
