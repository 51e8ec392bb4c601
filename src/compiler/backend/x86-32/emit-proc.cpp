// Procedures: their frames, and all that leaves the straight line: calls, jumps, labels.
//
//     [ebp+8]    the first argument on the stack
//     [ebp-4]    variables and values that had to leave their registers
//     [ebp-n]    ebx, esi and edi of the caller, as far as the procedure uses them
//
// Nothing but ebp leads to them, so the caller gets its registers back whatever assembly lines or an error
// handler, which restores another procedure's esp, did to the stack.

#include "backend/x86-32/emit.h"

#include <algorithm>
#include <string>

#include "backend/x86/inline-asm.h"
#include "backend/x86/sections.h"
#include "core/env.h"
#include "symbols/linker-name.h"
#include "symbols/proc.h"
#include "symbols/var.h"

enum : int64_t {
    FIRSTPARAM = 8,       // from ebp: behind the caller's ebp and the return address
    STACKALIGNMENT = 16,
    PAGE = 4096
};

namespace {
// Registers that the caller wants back, and their numbers in unwind information
struct SAVEDREG { X86REG reg; int dwarf; };
}
static constexpr SAVEDREG savedregs[] = { { RBX, 3 }, { RSI, 6 }, { RDI, 7 } };

static int64_t roundup(int64_t value, int64_t multiple) { return (value + multiple - 1) / multiple * multiple; }

// ---- the frame's places

void EMITGROWFRAME(int64_t size) { emit.frame = std::max(emit.frame, size); }

void EMITPLACELOCAL(SYMBOLREC *proc, SYMBOLREC *var) {
    if( var->attrib & ATTR_DYNAMIC ) return;  // its descriptor has a place
    const int64_t size = SYMBGETREALSIZE(var);
    int64_t &frame = SYMBPROCEXTRA(proc)->frame;
    frame = roundup(frame + size, size >= PAIR ? PAIR : WORD);
    var->offset = -frame;
    EMITGROWFRAME(frame);
}

static int regnumof(const SYMBOLREC *proc, const SYMBOLREC *var) {
    if( !SYMBPROCARGREGISTERS(proc) ) return 0;
    if( var == proc->proc.ext->result ) return SYMBPROCHIDDENRESULTINREG(proc);
    for( const SYMBOLREC *param = proc->proc.params.head; param; param = param->next )
        if( param->param.var == var ) return param->param.regnum;
    return 0;
}

void EMITPLACEPARAM(SYMBOLREC *proc, SYMBOLREC *var) {
    if( const int regnum = regnumof(proc, var) ) {
        EMITPLACELOCAL(proc, var);
        emit.regparams[regnum - 1] = var->offset;
        return;
    }
    var->offset = emit.nextparam;
    emit.nextparam += roundup(var->attrib & ATTR_PARAMBYVAL ? var->length : env.pointersize, WORD);
}

// ---- procedures

static bool isnaked(const SYMBOLREC *proc) { return proc->pattrib & PATTR_NAKED; }
static bool ismain(const SYMBOLREC *proc) { return proc->stats & STAT_MAINPROC; }
static bool isused(const SAVEDREG &saved) { return emit.usedregs >> saved.reg & 1; }
static bool hasunwindinfo() { return COREOPTIONGET(OPT_UNWIND_INFO) && CORETARGETELF(); }

static void unwind(const std::string &directive) {
    if( hasunwindinfo() ) X86LINE(".cfi_" + directive);
}

static bool hashandlers(SYMBOLREC *proc) {
    return !isnaked(proc) && (SYMBPROCEXTRA(proc)->flags & PROCEXT_ERRORHANDLER);
}

void EMITPROCSTART(SYMBOLREC *proc) {
    X86SECTION(X86SECTION_CODE);
    X86TEXTFLUSH();
    EMITDEBUGPROCSTART(proc);
    emit.usedregs = 0;
    emit.frame = 0;
    emit.nextparam = FIRSTPARAM;
    emit.regparams[0] = emit.regparams[1] = 0;
    emit.stacktop = hashandlers(proc) ? SYMBMAKELABELNAME() : "";
    SYMBPROCEXTRA(proc)->frame = 0;
}

// The main procedure aligns the stack itself, all others count on their caller.
static int64_t framesize(const SYMBOLREC *proc) {
    const int64_t size = roundup(emit.frame, WORD)
                         + WORD * std::count_if(std::begin(savedregs), std::end(savedregs), isused);
    if( ismain(proc) ) return roundup(size, STACKALIGNMENT);
    return env.targetbits & TARGET_STACKALIGN16 ? roundup(size + FIRSTPARAM, STACKALIGNMENT) - FIRSTPARAM : size;
}

template<class ACTION>
static void foreachsaved(int64_t framesize, ACTION action) {
    int64_t offset = -framesize;
    for( const SAVEDREG &saved : savedregs ) {
        if( !isused(saved) ) continue;
        action(saved, offset);
        offset += WORD;
    }
}

static void takeframe(int64_t size) {
    if( size == 0 ) return;
    if( env.targetbits & TARGET_COFF && size >= PAGE ) {  // Windows adds pages to a stack one by one
        X86OP("mov", WORD, X86REGISTER(RAX), X86NUMBER(size));
        X86CALL("___chkstk_ms");
        X86OP("sub", WORD, X86REGISTER(RSP), X86REGISTER(RAX));
    } else {
        X86OP("sub", WORD, X86REGISTER(RSP), X86NUMBER(size));
    }
}

static void saveregs(int64_t framesize) {
    foreachsaved(framesize, [](const SAVEDREG &saved, int64_t offset) {
        X86OP("mov", WORD, X86MEMORY(RBP, offset), X86REGISTER(saved.reg));
        unwind("offset " + std::to_string(saved.dwarf) + "," + std::to_string(offset - FIRSTPARAM));
    });
}

static void storeregparams() {
    constexpr X86REG regs[] = { RCX, RDX };
    for( int i = 0; i < 2; i++ )
        if( emit.regparams[i] ) X86OP("mov", WORD, X86MEMORY(RBP, emit.regparams[i]), X86REGISTER(regs[i]));
}

// The profiler counts the calls in a word of each procedure.
static void countcall() {
    if( !COREOPTIONGET(OPT_PROFILE) || !COREGENERATORCOUNTS() ) return;
    const std::string label = "." + SYMBNEXTPROFLABEL();
    X86SECTION(X86SECTION_DATA);
    X86DATA(".balign", WORD);
    X86LABEL(label);
    X86DATA(".long", 0);
    X86SECTION(X86SECTION_CODE);
    X86OP("mov", WORD, X86REGISTER(RDX), X86ADDRESSOF(label));
    X86CALL("_mcount");
}

static void prologue(const SYMBOLREC *proc, int64_t framesize) {
    X86OP("push", WORD, X86REGISTER(RBP));
    unwind("def_cfa_offset 8");
    unwind("offset 5,-8");
    X86OP("mov", WORD, X86REGISTER(RBP), X86REGISTER(RSP));
    unwind("def_cfa_register 5");
    if( ismain(proc) ) X86OP("and", WORD, X86REGISTER(RSP), X86NUMBER(-STACKALIGNMENT));
    takeframe(framesize);
    saveregs(framesize);
    storeregparams();
    countcall();
}

static void epilogue(const SYMBOLREC *proc, int64_t framesize) {
    foreachsaved(framesize, [](const SAVEDREG &saved, int64_t offset) {
        X86OP("mov", WORD, X86REGISTER(saved.reg), X86MEMORY(RBP, offset));
    });
    X86OP("leave", 0);
    unwind("restore 5");
    unwind("def_cfa 4,4");
    const int64_t arguments = SYMBPROCCALLEEPOPBYTES(proc);
    if( arguments ) X86OP("ret", 0, X86NUMBER(arguments));
    else X86OP("ret", 0);
}

static void openproc(std::string_view name, const SYMBOLREC *proc) {
    X86DATA(".balign", STACKALIGNMENT);
    X86PROCNAME(name, proc->attrib & ATTR_PUBLIC);
    X86LABEL(name);
    unwind("startproc");
}

static void closeproc(std::string_view name) {
    unwind("endproc");
    if( CORETARGETELF() ) X86SIZE(name);
}

void EMITPROCWRITE(SYMBOLREC *proc, SYMBOLREC *, SYMBOLREC *exit) {
    const std::string_view name = SYMBEMITNAME(proc);
    const int64_t          size = framesize(proc);
    if( !isnaked(proc) ) epilogue(proc, size);
    X86SECTION(X86SECTION_CODE);  // assembly lines may be all that it has
    if( !emit.stacktop.empty() ) X86LINE(".set " + emit.stacktop + "," + std::to_string(-size));
    closeproc(name);

    X86PROLOGUEBEGIN();
    EMITDEBUGPROCHEAD(proc);
    openproc(name, proc);
    if( !isnaked(proc) ) prologue(proc, size);
    X86PROLOGUEEND();
    EMITDEBUGPROCEND(proc, exit);
}

// ---- calls

static void dropargs(int64_t bytes) {
    if( bytes ) X86OP("add", WORD, X86REGISTER(RSP), X86NUMBER(bytes));
}

void HCALL(const EMITNODE &node) {
    X86CALL(SYMBEMITNAME(node.sym));
    dropargs(node.number);
}

// An address that is known is no operand of calls and jumps; nothing needs eax there.
static X86OPERAND targetof(const GASVREG *pointer) {
    const X86OPERAND target = operand(pointer, DT_POINTER);
    if( target.kind != X86OPERAND::IMM ) return target;
    X86OP("mov", WORD, X86REGISTER(RAX), target);
    return X86REGISTER(RAX);
}

void HCALLPTR(const EMITNODE &node) {
    X86OP("call", WORD, targetof(node.a));
    dropargs(node.number);
}

// ---- jumps and labels

static const char *jumpname(int64_t op) {
    switch( op ) {
    case OP_JEQ: return "je";
    case OP_JGT: return "jg";
    case OP_JLT: return "jl";
    case OP_JNE: return "jne";
    case OP_JGE: return "jge";
    default:     return "jle";
    }
}

void HBRANCH(const EMITNODE &node) { X86JUMP(jumpname(node.number), SYMBEMITNAME(node.sym)); }
void HJUMP(const EMITNODE &node) { X86JUMP("jmp", SYMBEMITNAME(node.sym)); }
void HJUMPPTR(const EMITNODE &node) { X86OP("jmp", WORD, targetof(node.a)); }

// An error further in comes back to its handler with what was on the stack when that was set. How large the frame
// becomes is not known yet, so its size has a name.
static void restorestack() {
    X86OP("lea", WORD, X86REGISTER(RSP), X86MEMORY(emit.stacktop, 0, RBP));
    if( ismain(gas.proc) ) X86OP("and", WORD, X86REGISTER(RSP), X86NUMBER(-STACKALIGNMENT));
}

void HLABEL(const EMITNODE &node) {
    X86LABEL(SYMBEMITNAME(node.sym));
    if( !emit.stacktop.empty() && !node.sym->name.empty() ) restorestack();
}

// The values are those of the selector without the table's bias, in ascending order.
void HJMPTB(const EMITNODE &node) {
    const JUMPTABLE &table = *node.table;
    X86LABEL(SYMBEMITNAME(node.sym));
    size_t next = 0;
    for( uint64_t value = 0; value <= table.span; value++ ) {
        const bool islisted = next < table.values.size() && table.values[next] == value;
        X86DATA(".long", SYMBEMITNAME(islisted ? table.labels[next++] : table.elselabel));
    }
}

// ---- texts

void HCOMMENT(const EMITNODE &node) { X86COMMENT(node.text); }

void HASMLINE(const EMITNODE &node) {
    irinlineasm = true;
    emit.usedregs = ~0u;
    X86ASMLINE(node.text, emit.line, emit.file);
}
