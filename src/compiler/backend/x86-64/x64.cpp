// The module, its procedures, labels and jumps, and the table of slots.

#include "backend/x86-64/x64.h"

#include <string>
#include <vector>

#include "backend/x86/data.h"
#include "backend/x86/debug-types.h"
#include "backend/x86/inline-asm.h"
#include "backend/x86/sections.h"
#include "core/env.h"
#include "core/error.h"
#include "core/text.h"
#include "runtime-calls/print.h"
#include "symbols/name.h"
#include "symbols/proc.h"
#include "symbols/var.h"

X64CTX x64;

constexpr int     WORD = 8, VECTORWORD = 16, STACKALIGNMENT = 16;
constexpr int64_t HOMEAREA = 4 * WORD;

// ---- the module

static bool init() {
    IRINITVREGPOOL();
    ir.caps |= IRCAP_OPQUERY | IRCAP_INTSELFOPS | IRCAP_INTBRANCHONRESULT | IRCAP_LONGINTBRANCHONRESULT | IRCAP_SCALEDINDEX;
    return true;
}

static void emitbegin() {
    x64 = {};
    x64.iswindows = env.targetbits & TARGET_WINDOWSCALLS;
    x64.isshared = CORETARGETELF() && (COREOPTIONGET(OPT_OUTPUT_TYPE) == OUTPUT_DYNAMIC_LIB || COREOPTIONGET(OPT_PIC));
    X86TEXTBEGIN();
    X64DEBUGBEGIN();
}

static int getoptionvalue(IROPTION option) {
    if( option != IROPTION_MAXMEMBLOCK ) ERRPOSTINTERNAL("_GETOPTIONVALUE");
    return 0;
}

// ---- local variables

// Blocks side by side use the same room for their large ones.
struct FRAMEROOM {
    int64_t ofs, size;
};
static std::vector<FRAMEROOM> freerooms;  // of the procedure

constexpr int64_t LARGEVARIABLE = 1024;

static bool    haslocalroom(const SYMBOLREC *var) { return !(var->attrib & ATTR_DYNAMIC) && X86ISINFRAME(var); }
static int64_t roomof(const SYMBOLREC *var) { return (SYMBGETREALSIZE(var) + STACKALIGNMENT - 1) & -STACKALIGNMENT; }

static int64_t placelarge(int64_t size) {
    for( FRAMEROOM &room : freerooms ) {
        if( room.size < size ) continue;
        room.ofs += size;
        room.size -= size;
        return room.ofs - size;
    }
    return X64ALLOCATE(size, STACKALIGNMENT);
}

// A type's alignment is a power of two that divides its size.
static int64_t placesmall(int64_t size) {
    int alignment = STACKALIGNMENT;
    while( alignment > size ) alignment /= 2;
    return X64ALLOCATE(size, alignment);
}

static void procalloclocal(SYMBOLREC *, SYMBOLREC *var) {
    if( !haslocalroom(var) ) return;
    const int64_t size = SYMBGETREALSIZE(var);
    var->offset = size >= LARGEVARIABLE ? placelarge(roomof(var)) : placesmall(size);
    X86DEBUGFRAMEVAR(var);
}

static void emitscopeend(SYMBOLREC *scope) {
    for( const SYMBOLREC *sym = scope->block.symtb.head; sym; sym = sym->next )
        if( sym->kind == SYMB_VAR && haslocalroom(sym) && SYMBGETREALSIZE(sym) >= LARGEVARIABLE ) freerooms.push_back({ sym->offset, roomof(sym) });
}

// ---- procedures

static bool isnaked(const SYMBOLREC *proc) { return proc->pattrib & PATTR_NAKED; }

static void emitprocbegin(SYMBOLREC *proc, SYMBOLREC *) {
    X86SECTION(X86SECTION_CODE);
    X86TEXTFLUSH();
    IRRESETREGNUMBERS();
    X64BEGINFRAME();
    freerooms.clear();
    x64.proc = proc;
    x64.hasassembly = false;
    x64.file = SYMBPROCEXTRA(proc)->sourcefile;
    X64DEBUGPROCBEGIN(proc);
    if( !isnaked(proc) ) X64BEGINPARAMETERS(proc);
}

// ---- directives that say how to leave a procedure

// Windows needs them to find its way through frames, other systems when the program asks for it.
static void windowsunwind(const std::string &directive) {
    if( CORETARGETCOFF() ) X86LINE(directive);
}

static void unwind(const char *directive) {
    if( CORETARGETELF() && COREOPTIONGET(OPT_UNWIND_INFO) ) X86LINE(directive);
}

static std::string registertext(X86REG reg) { return (env.outputkept ? "" : "%") + std::string(X86REGNAME(reg, WORD)); }

// ---- registers that belong to the caller: only inline assembly changes them

struct SAVEDREG {
    X86REG  reg;
    int64_t ofs;  // from rbp
};

static std::vector<SAVEDREG> callersregisters() {
    if( !x64.hasassembly ) return {};
    std::vector<SAVEDREG> saved;
    for( const X86REG reg : { RBX, R12, R13, R14, R15 } ) saved.push_back({ reg, X64ALLOCATE(WORD, WORD) });
    if( !x64.iswindows ) return saved;
    for( const X86REG reg : { RSI, RDI } ) saved.push_back({ reg, X64ALLOCATE(WORD, WORD) });
    for( int i = 6; i <= 15; i++ ) saved.push_back({ X86XMM(i), X64ALLOCATE(VECTORWORD, VECTORWORD) });
    return saved;
}

static void saveregisters(const std::vector<SAVEDREG> &registers, int64_t framesize) {
    for( const auto [reg, ofs] : registers ) {
        const bool isvector = reg >= XMM0;
        X86OP(isvector ? "movaps" : "mov", isvector ? VECTORWORD : WORD, X86MEMORY(RBP, ofs), X86REGISTER(reg));
        windowsunwind((isvector ? ".seh_savexmm " : ".seh_savereg ") + registertext(reg) + ", " + std::to_string(framesize + ofs));
    }
}

static void restoreregisters(const std::vector<SAVEDREG> &registers) {
    for( const auto [reg, ofs] : registers ) {
        const bool isvector = reg >= XMM0;
        X86OP(isvector ? "movaps" : "mov", isvector ? VECTORWORD : WORD, X86REGISTER(reg), X86MEMORY(RBP, ofs));
    }
}

// ---- the check for the end of the stack

static bool checksstack() { return COREOPTIONGET(OPT_NULL_PTR_CHECK); }

// What the message takes, and the C library behind it
constexpr int64_t STACKRESERVE = 64 * 1024;

// r10 and r11 hold no arguments.
static void checkstack(int64_t framesize, std::string_view overflow) {
    X86OP("lea", WORD, X86REGISTER(R11), X86MEMORY(RSP, -framesize - STACKRESERVE));
    if( CORETARGETCOFF() ) {  // the thread's record of the system
        X86INTELLINE("cmp r11, QWORD PTR gs:[0x1478]");
    } else {
        X86OPERAND place = X86MEMORY("zq_StackEnd", 0, RIP);
        place.relocation = "@gottpoff";
        X86OP("mov", WORD, X86REGISTER(R10), place);
        X86INTELLINE("cmp r11, QWORD PTR fs:[r10]");
    }
    X86JUMP("jb", overflow);
}

// Behind each procedure: its message. The rest stands once in the module.
static void writeoverflow(std::string_view overflow, std::string_view name) {
    if( x64.stackoverflow.empty() ) x64.stackoverflow = X64NEWLABEL();
    const std::string_view message = X64NEWLABEL();
    X86LABEL(overflow);
    X86OP("lea", WORD, X86REGISTER(x64.iswindows ? RCX : RDI), X86MEMORY(message, 0, RIP));
    X86JUMP("jmp", x64.stackoverflow);
    X86SECTION(X86SECTION_DATA);
    X86LABEL(message);
    X86LINE(".ascii \"" + X86STRINGTEXT("Aborting : stack overflow " + env.file.path + " " + std::string(name)) + "\\0\"");
    X86SECTION(X86SECTION_CODE);
}

// zq_PrintString( 0, zq_StrAllocTempDescZ( message ), 1 ): zq_End( 4 )
static void writestackoverflow() {
    constexpr int EXITCODE = 4;
    if( x64.stackoverflow.empty() ) return;
    const X86OPERAND first = X86REGISTER(x64.iswindows ? RCX : RDI), second = X86REGISTER(x64.iswindows ? RDX : RSI);
    X86SECTION(X86SECTION_CODE);
    X86LABEL(x64.stackoverflow);
    if( x64.iswindows ) X86OP("sub", WORD, X86REGISTER(RSP), X86NUMBER(HOMEAREA));
    X86CALL("zq_StrAllocTempDescZ");
    X86OP("mov", WORD, second, X86REGISTER(RAX));
    X64MOVE(first, X86NUMBER(0), WORD);
    X64MOVE(X86REGISTER(x64.iswindows ? R8 : RDX), X86NUMBER(PRINT_NEWLINE), WORD);
    X86CALL("zq_PrintString");
    X64MOVE(first, X86NUMBER(EXITCODE), WORD);
    X86CALL("zq_End");
}

// ---- the frame

// Windows grows a stack page by page: a larger step has to touch each one.
static void openframe(int64_t bytes) {
    constexpr int64_t PAGE = 4096;
    const X86OPERAND  rsp = X86REGISTER(RSP), rax = X86REGISTER(RAX);
    if( bytes == 0 ) return;
    if( CORETARGETCOFF() && bytes >= PAGE ) {
        X64MOVE(rax, X86NUMBER(bytes), WORD);
        X86CALL("___chkstk_ms");
        X86OP("sub", WORD, rsp, rax);
    } else {
        X86OP("sub", WORD, rsp, X86NUMBER(bytes));
    }
    windowsunwind(".seh_stackalloc " + std::to_string(bytes));
}

static void warnoflargeframe(int64_t bytes, std::string_view name) {
    constexpr int64_t UNIXSTACK = 8 * 1024 * 1024;
    if( bytes < (x64.iswindows ? COREOPTIONGET(OPT_STACK_SIZE) : UNIXSTACK) ) return;
    ERRWARNLINE(WARN_VARIABLE_TOO_LARGE_FOR_STACK, "", ERRLINE_NONE, ERRFORM_COMMA,
                " proc=" + std::string(name) + " STACK OVERFLOW, review array size, use redim/shared or increase stack size");
}

static void writeprologue(std::string_view name, const std::vector<SAVEDREG> &registers, std::string_view overflow) {
    const int64_t framesize = (x64.frame + x64.callarea + STACKALIGNMENT - 1) & -STACKALIGNMENT;
    X86OP("push", WORD, X86REGISTER(RBP));
    windowsunwind(".seh_pushreg " + registertext(RBP));
    unwind(".cfi_def_cfa_offset 16");
    unwind(".cfi_offset 6, -16");
    X86OP("mov", WORD, X86REGISTER(RBP), X86REGISTER(RSP));
    unwind(".cfi_def_cfa_register 6");
    if( !overflow.empty() ) checkstack(framesize, overflow);
    openframe(framesize);
    saveregisters(registers, framesize);
    windowsunwind(".seh_endprologue");
    warnoflargeframe(framesize, name);
}

static void writeepilogue(const std::vector<SAVEDREG> &registers) {
    restoreregisters(registers);
    X86OP("leave", 0);
    unwind(".cfi_def_cfa 7, 8");
}

static void emitprocend(SYMBOLREC *proc, SYMBOLREC *, SYMBOLREC *) {
    const std::string_view      name = SYMBEMITNAME(proc);
    const std::string           quoted = X86QUOTEDNAME(name);
    const std::vector<SAVEDREG> registers = isnaked(proc) ? std::vector<SAVEDREG>() : callersregisters();
    const std::string_view      overflow = checksstack() && !isnaked(proc) ? X64NEWLABEL() : std::string_view();
    if( !isnaked(proc) ) writeepilogue(registers);
    X86OP("ret", 0);
    X64DEBUGPROCEND(proc);
    if( !overflow.empty() ) writeoverflow(overflow, name);
    unwind(".cfi_endproc");
    windowsunwind(".seh_endproc");

    X86PROLOGUEBEGIN();
    if( !(proc->attrib & ATTR_PRIVATE) ) {
        X86LINE(".globl " + quoted);
        if( CORETARGETELF() ) X86LINE(".type " + quoted + ",@function");  // programs would take it for a library's variable
    }
    windowsunwind(".seh_proc " + quoted);
    X86LABEL(name);
    unwind(".cfi_startproc");
    X64DEBUGPROCLABEL(proc);
    if( !isnaked(proc) ) writeprologue(name, registers, overflow);
    X86PROLOGUEEND();
    X86TEXTFLUSH();
    IRFREEALLVREGS();
}

static void emitstatementend() {
    X64FORGETVALUES();
    IRRESETREGNUMBERS();
    IRFREEALLVREGS();
}

static void emitasmline(const ASMITEM *items) {
    X64SPILLALL();
    irinlineasm = x64.hasassembly = true;
    X86ASMLINE(X86ASMTEXT(items), x64.line, x64.file);
}

static void emitdbg(OPCODE op, SYMBOLREC *proc, int line, SYMBOLREC *scope, std::string_view file) {
    if( op == OP_DBGLINEINI ) {
        x64.line = line;
        if( !file.empty() ) x64.file = file;
    }
    X64EMITDBG(op, proc, line, scope, file);
}

static void emitend() {
    X86DECLAREGLOBALS();
    X86CONSTRUCTORS();
    X86EXPORTS();
    writestackoverflow();
    X64DEBUGEND();
    X86TEXTEND();
}

// ---- labels and jumps

std::string_view X64NEWLABEL() { return TXTKEEP(SYMBMAKELABELNAME()); }

static void emitlabel(SYMBOLREC *label) {
    X64SPILLALL();
    X86LABEL(SYMBEMITNAME(label));
}

void X64JUMP(const char *mnemonic, SYMBOLREC *label) {
    X64SPILLALL();
    X86JUMP(mnemonic, SYMBEMITNAME(label));
}

static void emitbranch(OPCODE op, SYMBOLREC *label) {
    if( op == OP_JMP ) return X64JUMP("jmp", label);
    if( op != OP_JEQ && op != OP_JNE ) return ERRPOSTINTERNAL("_EMITBRANCH");
    X64DROPRESULT();
    X64JUMP(op == OP_JEQ ? "je" : "jne", label);
}

static void emitjumpptr(VREGREC *pointer) {
    X64BEGIN();
    X64LOADINT(pointer, WORD, RAX);
    X64DROP(pointer);
    X64SPILLALL();
    X86OP("jmp", WORD, X86REGISTER(RAX));
}

// .long label-table, so that the table needs no changes wherever the program lies
static void writejumptable(std::string_view name, const JUMPTABLE &table) {
    X86SECTION(X86SECTION_CONSTANTS);
    X86DATA(".balign", 4);
    X86LABEL(name);
    size_t next = 0;
    for( uint64_t value = 0; value <= table.span; value++ ) {
        while( next < table.values.size() && table.values[next] < value ) next++;
        const bool ishere = next < table.values.size() && table.values[next] == value;
        SYMBOLREC *label = ishere ? table.labels[next] : table.elselabel;
        X86LINE(".long " + X86QUOTEDNAME(SYMBEMITNAME(label)) + "-" + std::string(name));
    }
    X86SECTION(X86SECTION_CODE);
}

static void emitjmptb(VREGREC *selector, SYMBOLREC *, const JUMPTABLE &table) {
    X64BEGIN();
    const X86OPERAND       rax = X86REGISTER(RAX), base = X86REGISTER(R11);
    const std::string_view name = X64NEWLABEL();
    X64LOADINT(selector, WORD, RAX);
    X64DROP(selector);
    X64SPILLALL();
    if( table.bias ) {
        X64MOVE(base, X86NUMBER(int64_t(table.bias)), WORD);
        X86OP("sub", WORD, rax, base);
    }
    if( table.span == uint64_t(int32_t(table.span)) ) {
        X86OP("cmp", WORD, rax, X86NUMBER(int64_t(table.span)));
    } else {
        X64MOVE(base, X86NUMBER(int64_t(table.span)), WORD);
        X86OP("cmp", WORD, rax, base);
    }
    X86JUMP("ja", SYMBEMITNAME(table.elselabel));
    X86OP("lea", WORD, base, X86MEMORY(name, 0, RIP));
    X86WIDEN(true, RAX, WORD, { .kind = X86OPERAND::MEM, .reg = R11, .index = RAX, .scale = 4 }, 4);
    X86OP("add", WORD, rax, base);
    X86OP("jmp", WORD, rax);
    writejumptable(name, table);
}

// ---- slots without work

static void nothingforvreg(VREGREC *) {}
static void nothingforsym(SYMBOLREC *) {}
static void nothingfortext(std::string_view) {}
static void spillregs() { X64SPILLALL(); }

static void setvregdatatype(VREGREC *vreg, DTYPE type, SYMBOLREC *subtype) {
    vreg->type = type;
    vreg->subtype = subtype;
}

// ---- the table

const IRBACKENDTB IRX64BACKEND = {
    .INIT = init,
    .END = IRFREEVREGPOOL,
    .EMITBEGIN = emitbegin,
    .EMITEND = emitend,
    .GETOPTIONVALUE = getoptionvalue,
    .SUPPORTSOP = X64SUPPORTSOP,
    .PROCALLOCARG = X64PROCALLOCARG,
    .PROCALLOCLOCAL = procalloclocal,
    .SCOPEBEGIN = nothingforsym,
    .SCOPEEND = nothingforsym,
    .PROCALLOCSTATICVARS = X86PROCALLOCSTATICVARS,
    .EMITCONVERT = X64EMITCONVERT,
    .EMITLABEL = emitlabel,
    .EMITQUEUEDLABEL = emitlabel,
    .EMITPROCBEGIN = emitprocbegin,
    .EMITPROCEND = emitprocend,
    .EMITSTATEMENTEND = emitstatementend,
    .EMITCALLARG = IRQUEUEARG,
    .EMITASMLINE = emitasmline,
    .EMITCOMMENT = nothingfortext,
    .EMITBOP = X64EMITBOP,
    .EMITUOP = X64EMITUOP,
    .EMITSTORE = X64EMITSTORE,
    .EMITSPILLREGS = spillregs,
    .EMITLOAD = nothingforvreg,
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
    .EMITSCOPEEND = emitscopeend,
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
    .SETVREGDATATYPE = setvregdatatype,
    .caps = 0,
};
