// The interface of the 32-bit x86 backend: what the tree asks for waits in a queue.
//
// The queue is emptied where code can be reached from anywhere, and where a block or the procedure ends. Until
// then each entry knows its number, so a value's last one tells when its register is free again.

#include "backend/x86-32/emit.h"

#include "backend/x86/data.h"
#include "backend/x86/inline-asm.h"
#include "backend/x86/sections.h"
#include "core/env.h"
#include "core/error.h"
#include "symbols/const.h"

// Records what the tree asks for as entries in gas.queue, and makes the virtual registers those
// entries point to. Each queued operation passes through TACQUEUE, which stamps its operands with
// the current flush and its own position. Labels, jump tables, scope borders and procedure ends
// call GASFLUSH first, and statementend does so once the queue has grown long. Entries hold plain
// pointers and text views, so forgetvregs may drop what they refer to only when none of them will
// be read again. init has to run before the first virtual register is made.
GASSTATE gas;

enum : int { MAX_MEMORY_BLOCK = 16 };  // bytes that are copied and cleared in place, not by address

// ---- the queue

// Nothing crosses a flush but variables and constants.
static void use(GASVREG *vreg) {
    // Operands an operation lacks are null, and the recursion below ends here when a value has no
    // pointer.
    if( !vreg ) return;
    // A value in a register, or one moved from there to the frame, is good only within the flush
    // that made it: made at flush 3 and used at flush 4, it is an internal error. Other kinds
    // simply take the new stamp.
    if( vreg->flush != gas.flushes && (vreg->kind == VREG_REG || vreg->inframe) ) ERRPOSTINTERNAL("TACQUEUE");
    vreg->flush = gas.flushes;
    // This is the index the entry is about to get, so TACQUEUE has to call use before push_back:
    // with 7 entries waiting, the new one is number 7. Later uses overwrite it with a higher
    // number.
    vreg->lastuse = int(gas.queue.size());
    // The register that holds an address is needed for as long as the memory operand built on it.
    use(vreg->pointer());
}

static void TACQUEUE(const GASENTRY &entry) {
    use(entry.left);
    use(entry.right);
    use(entry.result);
    gas.queue.push_back(entry);
}

static GASVREG *own(VREGREC *vreg) { return static_cast<GASVREG *>(vreg); }

// ---- virtual registers

static GASVREG *TACMAKEVREG(VREGKIND kind, DTYPE type, SYMBOLREC *subtype) {
    GASVREG *vreg = gas.vregs.take();
    *vreg = {};
    vreg->kind = kind;
    vreg->type = DTYPEROWINDEX(type);
    vreg->subtype = subtype;
    // Zero is a valid register number, so -1 stands for a value that is in none.
    vreg->reg = -1;
    vreg->flush = gas.flushes;
    return vreg;
}

// The high half gets only a kind and a type here. Its place in memory follows from the low half,
// and use stamps only the low one.
static GASVREG *addhigh(GASVREG *vreg) {
    if( GASISPAIR(vreg->type) ) vreg->aux = TACMAKEVREG(vreg->kind, DT_INTEGER, nullptr);
    return vreg;
}

static VREGREC *newreg(DTYPE type, SYMBOLREC *subtype) { return addhigh(TACMAKEVREG(VREG_REG, type, subtype)); }

static VREGREC *newimmediate(DTYPE type, SYMBOLREC *subtype, int64_t value) {
    GASVREG *vreg = addhigh(TACMAKEVREG(VREG_IMM, type, subtype));
    vreg->value.i = value;
    if( vreg->aux ) {
        // Both halves are stored without sign: 0x100000002 becomes 2 and 1, and -1 becomes
        // 4294967295 twice. A value that is no pair keeps its sign in the full 64 bits.
        vreg->value.i = uint32_t(value);
        vreg->aux->value.i = uint64_t(value) >> 32;
    }
    return vreg;
}

static GASVREG *newmemory(VREGKIND kind, DTYPE type, SYMBOLREC *subtype, SYMBOLREC *sym, int64_t ofs) {
    GASVREG *vreg = TACMAKEVREG(kind, type, subtype);
    vreg->sym = sym;
    vreg->ofs = ofs;
    return addhigh(vreg);
}

static VREGREC *newvar(DTYPE type, SYMBOLREC *subtype, SYMBOLREC *sym, int64_t ofs) {
    return newmemory(VREG_VAR, type, subtype, sym, ofs);
}

static VREGREC *newindexed(DTYPE type, SYMBOLREC *subtype, SYMBOLREC *sym, int64_t ofs, int64_t mult, VREGREC *index) {
    GASVREG *vreg = newmemory(VREG_IDX, type, subtype, sym, ofs);
    vreg->mult = mult;
    vreg->index = index;
    return vreg;
}

static VREGREC *newpointed(DTYPE type, SYMBOLREC *subtype, int64_t ofs, VREGREC *pointer) {
    GASVREG *vreg = newmemory(VREG_PTR, type, subtype, nullptr, ofs);
    // A pointer is an index with scale 1, so its address is the pointer plus ofs.
    vreg->mult = 1;
    vreg->index = pointer;
    return vreg;
}

static VREGREC *newaddress(DTYPE type, SYMBOLREC *subtype, SYMBOLREC *sym, int64_t ofs) {
    return newmemory(VREG_OFS, type, subtype, sym, ofs);
}

// There are no floating-point constants in instructions.
static VREGREC *newreal(DTYPE type, SYMBOLREC *subtype, double value) {
    // The constant is placed in a variable, and the result is an ordinary memory operand that
    // refers to it.
    SYMBOLREC *literal = SYMBFLOATLITERALVAR(value, type);
    return newvar(type, subtype, literal, literal->offset);
}

static void retype(VREGREC *vreg, DTYPE type, SYMBOLREC *subtype) {
    if( !vreg ) return;
    vreg->type = DTYPEROWINDEX(type);
    vreg->subtype = subtype;
}

// ---- the module

static bool init() {
    gas.vregs.setup(1024);
    gas.queue.clear();
    gas.flushes = 0;
    gas.proc = nullptr;
    EMITSTARTUP();
    return true;
}

// Queue entries point into all three stores, so nothing that still waits may need them.
static void forgetvregs() {
    gas.vregs.rewind();
    gas.texts.clear();
    gas.tables.clear();
}

static void end() {
    EMITSHUTDOWN();
    forgetvregs();
    gas.vregs.teardown();
    gas.queue.clear();
}

static int getoptionvalue(IROPTION option) {
    if( option == IROPTION_MAXMEMBLOCK ) return MAX_MEMORY_BLOCK;
    ERRPOSTINTERNAL("_GETOPTIONVALUE");
    return 0;
}

// The x87 has no approximations.
static bool supportsop(OPCODE op, DTYPE) {
    return !(env.backendbits & BACKEND_X87) || (op != OP_RSQRT && op != OP_RCP);
}

// ---- procedures and blocks

static void procbegin(SYMBOLREC *proc, SYMBOLREC *) {
    gas.proc = proc;
    EMITPROCSTART(proc);
}

static void procend(SYMBOLREC *proc, SYMBOLREC *entry, SYMBOLREC *exit) {
    // What still waits belongs to the body, so it has to become instructions before the procedure
    // is written.
    GASFLUSH();
    EMITPROCWRITE(proc, entry, exit);
    forgetvregs();
    gas.proc = nullptr;
}

// A flush that covers several statements joins what their calls do to the stack; one that covers a long
// procedure takes memory. Comments do not count: the code is the same without them.
static void statementend() {
    enum : size_t { LONG_QUEUE = 500 };
    // With 520 entries of which 30 are comments, 490 count and nothing is flushed. The test runs
    // only between statements, so length alone never splits one.
    if( gas.queue.size() - gas.comments >= LONG_QUEUE ) GASFLUSH();
    if( gas.queue.empty() ) forgetvregs();
}

static void scope(SYMBOLREC *) { GASFLUSH(); }
static void nothing(SYMBOLREC *) {}

// ---- code

static void label(SYMBOLREC *label) {
    // The label is appended directly, past the queue. Without the flush it would land ahead of
    // code that was asked for earlier.
    GASFLUSH();
    EMITAPPEND({ .op = EMITOP_LABEL, .sym = label });
}

// Unlike label, this keeps its place in the queue without a flush, so values in registers stay
// usable after it.
static void queuedlabel(SYMBOLREC *label) { TACQUEUE({ .op = OP_LABEL, .sym = label }); }

static void convert(VREGREC *dest, VREGREC *source) {
    // The type is copied now because retype can change dest while the entry waits.
    TACQUEUE({ .op = OP_TOINT, .left = own(source), .result = own(dest), .type = dest->type });
}

static void callarg(SYMBOLREC *param, VREGREC *arg, int64_t length, int level, VREGREC *reg) {
    // A length matters only on the stack: 12 bytes without a register become OP_PUSHUDT, with one
    // OP_PUSH. The register itself only selects argreg: the parameter's regnum, or 1 when there is
    // no parameter.
    const bool isblock = length != 0 && !reg;
    TACQUEUE({ .op = isblock ? OP_PUSHUDT : OP_PUSH, .left = own(arg), .number = length, .level = level,
               .argreg = !reg ? 0 : param ? param->param.regnum : 1 });
}

// The queue keeps a view, so the string needs a fixed home. A deque does not move its elements
// when it grows, whereas a vector would move the characters of short strings.
static std::string_view keep(std::string text) { return gas.texts.emplace_back(std::move(text)); }

static void asmline(const ASMITEM *items) { TACQUEUE({ .op = OP_LITASM, .text = keep(X86ASMTEXT(items)) }); }

static void comment(std::string_view text) {
    if( !env.outputkept ) return;
    TACQUEUE({ .op = OP_LITCOMMENT, .text = keep(std::string(text)) });
    // Counted once per queued comment, so that statementend can subtract them from the queue's
    // size.
    ++gas.comments;
}

static void bop(OPCODE op, VREGREC *left, VREGREC *right, VREGREC *result, SYMBOLREC *label, bool negated) {
    TACQUEUE({ .op = op, .left = own(left), .right = own(right), .result = own(result),
               .sym = label, .negated = negated });
}

static void uop(OPCODE op, VREGREC *operand, VREGREC *result) {
    TACQUEUE({ .op = op, .left = own(operand), .result = own(result) });
}
// The destination travels as left and the source as right; result stays null.
static void store(VREGREC *dest, VREGREC *source) {
    TACQUEUE({ .op = OP_LET, .left = own(dest), .right = own(source) });
}
static void spillregs() { TACQUEUE({ .op = OP_SPILLREGS }); }
static void load(VREGREC *vreg) { TACQUEUE({ .op = OP_LOAD, .left = own(vreg) }); }
static void loadresult(VREGREC *source, VREGREC *result) {
    TACQUEUE({ .op = OP_LOADRES, .left = own(source), .result = own(result) });
}

static void call(SYMBOLREC *proc, int64_t bytestopop, VREGREC *result, int level) {
    TACQUEUE({ .op = OP_CALLFUNCT, .result = own(result), .sym = proc, .number = bytestopop, .level = level });
}

static void callptr(SYMBOLREC *proctype, VREGREC *pointer, VREGREC *result, int64_t bytestopop, int level) {
    TACQUEUE({ .op = OP_CALLPTR, .left = own(pointer), .result = own(result), .sym = proctype,
               .number = bytestopop, .level = level });
}

static void stackpad(int64_t bytes) { TACQUEUE({ .op = OP_STACKALIGN, .number = bytes }); }
static void jumpptr(VREGREC *pointer) { TACQUEUE({ .op = OP_JUMPPTR, .left = own(pointer) }); }
static void branch(OPCODE op, SYMBOLREC *label) { TACQUEUE({ .op = op, .sym = label }); }

// The tree has checked the selector and jumps through the table: only the table itself is missing.
static void jumptable(VREGREC *, SYMBOLREC *tablesym, const JUMPTABLE &table) {
    GASFLUSH();
    // The entry keeps only a pointer, hence the copy in gas.tables, whose elements stay put as
    // more are added.
    EMITAPPEND({ .op = EMITOP_JMPTB, .sym = tablesym, .table = &gas.tables.emplace_back(table) });
}

static void mem(OPCODE op, VREGREC *dest, VREGREC *source, int64_t bytes) {
    // Any other operation is refused before it reaches the queue.
    if( op != OP_MEMMOVE && op != OP_MEMCLEAR ) return ERRPOSTINTERNAL("_EMITMEM");
    TACQUEUE({ .op = op, .left = own(dest), .right = own(source), .number = bytes });
}

static void macro(OPCODE, VREGREC *, VREGREC *, VREGREC *) { ERRPOSTINTERNAL("_EMITMACRO"); }

static void debug(OPCODE op, SYMBOLREC *, int line, SYMBOLREC *scope, std::string_view file) {
    // The file name is not copied as asmline and comment do with their text, so its characters
    // must outlive the wait in the queue.
    TACQUEUE({ .op = op, .sym = scope, .number = line, .text = file });
}

// ---- the table

const IRBACKENDTB IRGASBACKEND = {
    .INIT = init,
    .END = end,
    .EMITBEGIN = EMITMODULEBEGIN,
    .EMITEND = EMITMODULEEND,
    .GETOPTIONVALUE = getoptionvalue,
    .SUPPORTSOP = supportsop,
    .PROCALLOCARG = EMITPLACEPARAM,
    .PROCALLOCLOCAL = EMITPLACELOCAL,
    .PROCALLOCSTATICVARS = X86PROCALLOCSTATICVARS,
    .EMITCONVERT = convert,
    .EMITLABEL = label,
    .EMITQUEUEDLABEL = queuedlabel,
    .EMITPROCBEGIN = procbegin,
    .EMITPROCEND = procend,
    .EMITSTATEMENTEND = statementend,
    .EMITCALLARG = callarg,
    .EMITASMLINE = asmline,
    .EMITCOMMENT = comment,
    .EMITBOP = bop,
    .EMITUOP = uop,
    .EMITSTORE = store,
    .EMITSPILLREGS = spillregs,
    .EMITLOAD = load,
    .EMITLOADRES = loadresult,
    .EMITADDR = uop,
    .EMITCALL = call,
    .EMITCALLPTR = callptr,
    .EMITSTACKPAD = stackpad,
    .EMITJUMPPTR = jumpptr,
    .EMITBRANCH = branch,
    .EMITJMPTB = jumptable,
    .EMITMEM = mem,
    .EMITMACRO = macro,
    .EMITSCOPEBEGIN = scope,
    .EMITSCOPEEND = scope,
    .EMITDECL = nothing,
    .EMITDBG = debug,
    .EMITVARINIBEGIN = X86EMITVARINIBEGIN,
    .EMITVARINIEND = X86EMITVARINIEND,
    .EMITVARINII = X86EMITVARINII,
    .EMITVARINIF = X86EMITVARINIF,
    .EMITVARINIOFS = X86EMITVARINIOFS,
    .EMITVARINISTR = X86EMITVARINISTR,
    .EMITVARINIWSTR = X86EMITVARINIWSTR,
    .EMITVARINIPAD = X86EMITVARINIPAD,
    .EMITVARINISCOPEBEGIN = X86EMITVARINISCOPEBEGIN,
    .EMITVARINISCOPEEND = X86EMITVARINISCOPEEND,
    .EMITZQCTINFBEGIN = X86EMITZQCTINFBEGIN,
    .EMITZQCTINFSTRING = X86EMITZQCTINFSTRING,
    .EMITZQCTINFEND = X86EMITZQCTINFEND,
    .NEWVREGREG = newreg,
    .NEWVREGIMM = newimmediate,
    .NEWVREGIMMF = newreal,
    .NEWVREGVAR = newvar,
    .NEWVREGIDX = newindexed,
    .NEWVREGPTR = newpointed,
    .NEWVREGOFS = newaddress,
    .SETVREGDATATYPE = retype,
};
