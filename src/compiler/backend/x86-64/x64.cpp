// The module, its labels and jumps, and the table of slots.

#include "backend/x86-64/x64.h"

#include <string>

#include "ast/dump.h"
#include "backend/x86/data.h"
#include "backend/x86/inline-asm.h"
#include "backend/x86/sections.h"
#include "core/env.h"
#include "core/error.h"
#include "core/text.h"
#include "symbols/linker-name.h"

// Keeps the state of the module being compiled and handles its beginning, its end, source lines,
// labels and jumps, then joins these with the functions of the other x64 and x86 units in one
// table of slots. The beginning clears the shared state x64, which later slots read and change.
// What control flow has in common is that living values are stored in the frame before a label or
// a jump, so that both sides find them in the same place. The end writes what was only collected
// until then, such as the globals, before debug information and text are closed.
X64CTX x64;

// ---- the module

static bool init() {
    IRINITVREGPOOL();
    return true;
}

static void emitbegin() {
    // The state of an earlier module goes first, so the two flags have to be set behind this line.
    x64 = {};
    x64.iswindows = env.targetbits & TARGET_WINDOWSCALLS;
    x64.isshared = CORETARGETELF() && (COREOPTIONGET(OPT_OUTPUT_TYPE) == OUTPUT_DYNAMIC_LIB || COREOPTIONGET(OPT_PIC));
    X86TEXTBEGIN();
    X64DEBUGBEGIN();
}

static void emitend() {
    // Declaring the globals still writes debug records for variables, so it has to come before
    // X64DEBUGEND.
    X86DECLAREGLOBALS();
    X86CONSTRUCTORS();
    X86EXPORTS();
    X64WRITESTACKOVERFLOW();
    X64DEBUGEND();
    X86TEXTEND();
}

// ---- statements

static void emitstatementend() {
    // Registers let go of their values before the virtual registers themselves are freed.
    X64FORGETVALUES();
    IRRESETREGNUMBERS();
    IRFREEALLVREGS();
}

static void emitasmline(const ASMITEM *items) {
    // The assembler line may change any register, so nothing may live in one across it, nor may a
    // known parameter address be used again afterwards.
    X64SPILLALL();
    X64FORGETPARAMETERS();
    irinlineasm = x64.hasassembly = true;
    X86ASMLINE(X86ASMTEXT(items), x64.line, x64.file);
}

static void emitdbg(OPCODE op, SYMBOLREC *, int line, SYMBOLREC *, std::string_view file) {
    if( op != OP_DBGLINEINI ) return;
    x64.line = line;
    // An empty name means that the file is still the one before.
    if( !file.empty() ) x64.file = file;
    X64DEBUGLINE();
}

// ---- labels and jumps

std::string_view X64NEWLABEL() { return TXTKEEP(SYMBMAKELABELNAME()); }

static void emitlabel(SYMBOLREC *label) {
    X64SPILLALL();
    // A label is also reached by jumps, where registers may hold other things. X64JUMP has no such
    // line, as the code behind a conditional jump finds its registers unchanged.
    X64FORGETPARAMETERS();
    X86LABEL(SYMBEMITNAME(label));
}

void X64JUMP(const char *mnemonic, SYMBOLREC *label) {
    // These stores leave the flags alone, so a conditional jump still sees the comparison made
    // before it.
    X64SPILLALL();
    X86JUMP(mnemonic, SYMBEMITNAME(label));
}

static void emitbranch(OPCODE op, SYMBOLREC *label) {
    if( env.outputkept ) X86COMMENT("emit branch = " + ASTOPDUMPNAME(op) + " to " + std::string(SYMBEMITNAME(label)));
    if( op == OP_JMP ) return X64JUMP("jmp", label);
    if( op != OP_JEQ && op != OP_JNE ) return ERRPOSTINTERNAL("_EMITBRANCH");
    X64DROPRESULT();
    X64JUMP(op == OP_JEQ ? "je" : "jne", label);
}

static void emitjumpptr(VREGREC *pointer) {
    if( env.outputkept ) X86COMMENT("jumpptr vrdump=" + VREGDUMPFULL(pointer));
    X64BEGIN();
    // The target is read and dropped before the rest is spilled, so it is not stored needlessly,
    // and RAX carries it to the jump.
    X64LOADINT(pointer, X64WORD, RAX);
    X64DROP(pointer);
    X64SPILLALL();
    X86OP("jmp", X64WORD, X86REGISTER(RAX));
}

// .long label-table, so that the table needs no changes wherever the program lies
static void writejumptable(std::string_view name, const JUMPTABLE &table) {
    X86SECTION(X86SECTION_CONSTANTS);
    X86DATA(".balign", 4);
    X86LABEL(name);
    size_t next = 0;
    // Values ascend and count from the bias, and the span itself has an entry too. With values 0,
    // 2, 3 and a span of 3 the table holds the first label, the else label, the second and the
    // third.
    for( uint64_t value = 0; value <= table.span; value++ ) {
        while( next < table.values.size() && table.values[next] < value ) next++;
        const bool ishere = next < table.values.size() && table.values[next] == value;
        SYMBOLREC *label = ishere ? table.labels[next] : table.elselabel;
        X86LINE(".long " + X86QUOTEDNAME(SYMBEMITNAME(label)) + "-" + std::string(name));
    }
    X86SECTION(X86SECTION_CODE);
}

static void emitjmptb(VREGREC *selector, SYMBOLREC *, const JUMPTABLE &table) {
    if( env.outputkept ) X64EXPLAIN("jmptb " + VREGPRETTY(selector), selector);
    X64BEGIN();
    const X86OPERAND       rax = X86REGISTER(RAX), base = X86REGISTER(R11);
    const std::string_view name = X64NEWLABEL();
    X64LOADINT(selector, X64WORD, RAX);
    X64DROP(selector);
    X64SPILLALL();
    if( table.bias ) {
        // By way of a register, as "sub" holds no more than 32 bits of a constant.
        X64MOVE(base, X86NUMBER(int64_t(table.bias)), X64WORD);
        X86OP("sub", X64WORD, rax, base);
    }
    // The constant in "cmp" is 32 bits with its sign extended. A span of 0x80000000 would come out
    // as 0xFFFFFFFF80000000, so it goes through R11.
    if( table.span == uint64_t(int32_t(table.span)) ) {
        X86OP("cmp", X64WORD, rax, X86NUMBER(int64_t(table.span)));
    } else {
        X64MOVE(base, X86NUMBER(int64_t(table.span)), X64WORD);
        X86OP("cmp", X64WORD, rax, base);
    }
    // The comparison is unsigned, so one jump covers both ends: with a bias of 5, selector 3 wraps
    // round to 2^64 - 2, which is above the span.
    X86JUMP("ja", SYMBEMITNAME(table.elselabel));
    X86OP("lea", X64WORD, base, X86MEMORY(name, 0, RIP));
    // An entry is the label minus the table, so adding the table's address, still in R11, gives
    // the label.
    X86WIDEN(true, RAX, X64WORD, { .kind = X86OPERAND::MEM, .reg = R11, .index = RAX, .scale = 4 }, 4);
    X86OP("add", X64WORD, rax, base);
    X86OP("jmp", X64WORD, rax);
    writejumptable(name, table);
}

// ---- slots without work

static void nothingforsym(SYMBOLREC *) {}
static void nothingfortext(std::string_view) {}
static void spillregs() { X64SPILLALL(); }

// ---- the table

const IRBACKENDTB IRX64BACKEND = {
    .INIT = init,
    .END = IRFREEVREGPOOL,
    .EMITBEGIN = emitbegin,
    .EMITEND = emitend,
    .GETOPTIONVALUE = IRGETOPTIONVALUE,
    .SUPPORTSOP = X64SUPPORTSOP,
    .PROCALLOCARG = X64PROCALLOCARG,
    .PROCALLOCLOCAL = X64PROCALLOCLOCAL,
    .PROCALLOCSTATICVARS = X86PROCALLOCSTATICVARS,
    .EMITCONVERT = X64EMITCONVERT,
    .EMITLABEL = emitlabel,
    .EMITQUEUEDLABEL = emitlabel,
    .EMITPROCBEGIN = X64EMITPROCBEGIN,
    .EMITPROCEND = X64EMITPROCEND,
    .EMITSTATEMENTEND = emitstatementend,
    .EMITCALLARG = IRQUEUEARG,
    .EMITASMLINE = emitasmline,
    .EMITCOMMENT = nothingfortext,
    .EMITBOP = X64EMITBOP,
    .EMITUOP = X64EMITUOP,
    .EMITSTORE = X64EMITSTORE,
    .EMITSPILLREGS = spillregs,
    .EMITLOAD = X64EMITLOAD,
    .EMITLOADRES = X64EMITLOADRES,
    .EMITADDR = X64EMITADDR,
    .EMITCALL = X64EMITCALL,
    .EMITCALLPTR = X64EMITCALLPTR,
    .EMITSTACKPAD = nullptr,
    .EMITJUMPPTR = emitjumpptr,
    .EMITBRANCH = emitbranch,
    .EMITJMPTB = emitjmptb,
    .EMITMEM = X64EMITMEM,
    .EMITMACRO = X64EMITMACRO,
    .EMITSCOPEBEGIN = nothingforsym,
    .EMITSCOPEEND = X64EMITSCOPEEND,
    .EMITDECL = nothingforsym,
    .EMITDBG = emitdbg,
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
    .NEWVREGREG = IRNEWVREGREG,
    .NEWVREGIMM = IRNEWVREGIMM,
    .NEWVREGIMMF = IRNEWVREGIMMF,
    .NEWVREGVAR = IRNEWVREGVAR,
    .NEWVREGIDX = IRNEWVREGIDX,
    .NEWVREGPTR = IRNEWVREGPTR,
    .NEWVREGOFS = IRNEWVREGOFS,
    .SETVREGDATATYPE = IRSETVREGDATATYPE,
};
