// Procedures and their frames.
//
// rbp stands still while a procedure runs, and so does rsp: what calls pass in memory has its place at the frame's
// lower end. How large the frame is shows at the end of the body, so the first instructions are written last.

#include "backend/x86-64/x64.h"

#include <string>
#include <vector>

#include "backend/x86/data.h"
#include "backend/x86/debug-types.h"
#include "backend/x86/sections.h"
#include "core/env.h"
#include "core/error.h"
#include "runtime-calls/print.h"
#include "symbols/dump.h"
#include "symbols/linker-name.h"
#include "symbols/proc.h"
#include "symbols/var.h"

constexpr int VECTORSIZE = 16, STACKALIGNMENT = 16;

// ---- local variables

// A type's alignment is a power of two that divides its size.
static int alignmentfor(int64_t size) {
    int alignment = STACKALIGNMENT;
    while( alignment > size ) alignment /= 2;
    return alignment;
}

void X64PROCALLOCLOCAL(SYMBOLREC *, SYMBOLREC *var) {
    if( env.outputkept ) X86COMMENT("localvar " + std::string(SYMBEMITNAME(var)));
    if( (var->attrib & ATTR_DYNAMIC) || !X86ISINFRAME(var) ) return;
    const int64_t size = SYMBGETREALSIZE(var);
    var->offset = X64ALLOCATE(size, alignmentfor(size));
    X86DEBUGFRAMEVAR(var);
}

// ---- directives that say how to leave a procedure

// Windows needs them to find its way through frames, other systems when the program asks for it.
static void windowsunwind(const std::string &directive) {
    if( CORETARGETCOFF() ) X86LINE(directive);
}

static void unwind(const std::string &directive) {
    if( CORETARGETELF() && COREOPTIONGET(OPT_UNWIND_INFO) ) X86LINE(directive);
}

static std::string registertext(X86REG reg) {
    return (env.outputkept ? "" : "%") + std::string(X86REGNAME(reg, X64WORD));
}

// ---- registers that belong to the caller: only inline assembly changes them

namespace {
struct SAVEDREG {
    X86REG  reg;
    int64_t ofs;  // from rbp
};
}

static std::vector<SAVEDREG> callersregisters() {
    if( !x64.hasassembly ) return {};
    std::vector<SAVEDREG> saved;
    x64.proc->proc.ext->frame = x64.frame;  // no block may use their places
    for( const X86REG reg : { RBX, R12, R13, R14, R15 } ) saved.push_back({ reg, X64ALLOCATE(X64WORD, X64WORD) });
    if( !x64.iswindows ) return saved;
    for( const X86REG reg : { RSI, RDI } ) saved.push_back({ reg, X64ALLOCATE(X64WORD, X64WORD) });
    for( int i = 6; i <= 15; i++ ) saved.push_back({ X86XMM(i), X64ALLOCATE(VECTORSIZE, VECTORSIZE) });
    return saved;
}

static void movewhole(X86REG reg, const X86OPERAND &dest, const X86OPERAND &source) {
    if( reg >= XMM0 ) X86OP("movaps", VECTORSIZE, dest, source);
    else X86OP("mov", X64WORD, dest, source);
}

static void saveregisters(const std::vector<SAVEDREG> &registers, int64_t framesize) {
    constexpr int CALLERSFRAME = 2 * X64WORD;  // from rbp: behind its old value and the return address
    for( const auto [reg, ofs] : registers ) {
        movewhole(reg, X86MEMORY(RBP, ofs), X86REGISTER(reg));
        const std::string directive = reg >= XMM0 ? ".seh_savexmm " : ".seh_savereg ";
        windowsunwind(directive + registertext(reg) + ", " + std::to_string(framesize + ofs));
        unwind(".cfi_offset " + registertext(reg) + ", " + std::to_string(ofs - CALLERSFRAME));
    }
}

static void restoreregisters(const std::vector<SAVEDREG> &registers) {
    for( const auto [reg, ofs] : registers ) movewhole(reg, X86REGISTER(reg), X86MEMORY(RBP, ofs));
}

// ---- the check for the end of the stack

static bool checksstack() { return COREOPTIONGET(OPT_NULL_PTR_CHECK); }

// What the message takes, and the C library behind it
constexpr int64_t STACKRESERVE = 64 * 1024;

// Asks how far the stack's end is. Stacks of coroutines and signal handlers end elsewhere: where that is below the
// thread's, the distance is a huge number. r10 and r11 hold no arguments.
static void checkstack(int64_t framesize, std::string_view overflow) {
    const X86OPERAND distance = X86REGISTER(R11);
    X86OP("mov", X64WORD, distance, X86REGISTER(RSP));
    if( CORETARGETCOFF() ) {  // the thread's record of the system
        X86INTELLINE("sub r11, QWORD PTR gs:[0x1478]");
    } else {
        X86OPERAND place = X86MEMORY("zq_StackEnd", 0, RIP);
        place.relocation = "@gottpoff";
        X86OP("mov", X64WORD, X86REGISTER(R10), place);
        X86INTELLINE("sub r11, QWORD PTR fs:[r10]");
    }
    X86OP("cmp", X64WORD, distance, X86NUMBER(framesize + STACKRESERVE));
    X86JUMP("jb", overflow);
}

// Behind each procedure: its message. The rest stands once in the module.
static void writeoverflow(std::string_view overflow, std::string_view name) {
    if( x64.stackoverflow.empty() ) x64.stackoverflow = X64NEWLABEL();
    const std::string_view message = X64NEWLABEL();
    X86LABEL(overflow);
    X86OP("lea", X64WORD, X86REGISTER(x64.iswindows ? RCX : RDI), X86MEMORY(message, 0, RIP));
    X86JUMP("jmp", x64.stackoverflow);
    X86SECTION(X86SECTION_DATA);
    X86LABEL(message);
    const std::string text = "Aborting : stack overflow " + env.file.path + " " + std::string(name);
    X86LINE(".ascii \"" + X86STRINGTEXT(text) + "\\0\"");
    X86SECTION(X86SECTION_CODE);
}

// zq_PrintString( 0, zq_StrAllocTempDescZ( message ), 1 ): zq_End( 4 )
void X64WRITESTACKOVERFLOW() {
    constexpr int EXITCODE = 4;
    if( x64.stackoverflow.empty() ) return;
    const X86OPERAND first = X86REGISTER(x64.iswindows ? RCX : RDI), second = X86REGISTER(x64.iswindows ? RDX : RSI);
    X86SECTION(X86SECTION_CODE);
    X86LABEL(x64.stackoverflow);
    if( x64.iswindows ) X86OP("sub", X64WORD, X86REGISTER(RSP), X86NUMBER(X64HOMEAREA));
    X86CALL("zq_StrAllocTempDescZ");
    X86OP("mov", X64WORD, second, X86REGISTER(RAX));
    X64MOVE(first, X86NUMBER(0), X64WORD);
    X64MOVE(X86REGISTER(x64.iswindows ? R8 : RDX), X86NUMBER(PRINT_NEWLINE), X64WORD);
    X86CALL("zq_PrintString");
    X64MOVE(first, X86NUMBER(EXITCODE), X64WORD);
    X86CALL("zq_End");
}

// ---- the frame

// Windows grows a stack page by page: a larger step has to touch each one.
static void openframe(int64_t bytes) {
    constexpr int64_t PAGE = 4096;
    const X86OPERAND  rsp = X86REGISTER(RSP), rax = X86REGISTER(RAX);
    if( bytes == 0 ) return;
    if( CORETARGETCOFF() && bytes >= PAGE ) {
        X64MOVE(rax, X86NUMBER(bytes), X64WORD);
        X86CALL("___chkstk_ms");
        X86OP("sub", X64WORD, rsp, rax);
    } else {
        X86OP("sub", X64WORD, rsp, X86NUMBER(bytes));
    }
    windowsunwind(".seh_stackalloc " + std::to_string(bytes));
}

static void warnoflargeframe(int64_t bytes, std::string_view name) {
    constexpr int64_t UNIXSTACK = 8 * 1024 * 1024;
    if( bytes > INT32_MAX ) return ERRPOSTLINE(ERR_ARRAY_TOO_BIG, name, ERRLINE_NONE);  // for an operand behind rbp
    if( bytes < (x64.iswindows ? COREOPTIONGET(OPT_STACK_SIZE) : UNIXSTACK) ) return;
    ERRWARNLINE(WARN_VARIABLE_TOO_LARGE_FOR_STACK, {}, ERRLINE_NONE, ERRFORM_COMMA,
                " proc=" + std::string(name)
                + " STACK OVERFLOW, review array size, use redim/shared or increase stack size");
}

static void writeprologue(std::string_view name, const std::vector<SAVEDREG> &registers, std::string_view overflow) {
    const int64_t framesize = (x64.frame + x64.callarea + STACKALIGNMENT - 1) & -STACKALIGNMENT;
    X86OP("push", X64WORD, X86REGISTER(RBP));
    windowsunwind(".seh_pushreg " + registertext(RBP));
    unwind(".cfi_def_cfa_offset 16");
    unwind(".cfi_offset 6, -16");
    X86OP("mov", X64WORD, X86REGISTER(RBP), X86REGISTER(RSP));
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

// ---- what a procedure is, for readers

static std::string parametertext(const SYMBOLREC *param, bool isnamed) {
    if( param->param.mode == PARAMMODE_VARARG ) return "...";
    const auto [type, subtype] = SYMBPARAMPASSEDTYPE(param);
    const std::string text = TYPEDUMPTOSTR(type, subtype);
    return isnamed && param->param.var ? text + " " + std::string(SYMBEMITNAME(param->param.var)) : text;
}

// [long] F ( [long] X.0, ... ) proc shared ...
static std::string descriptionof(SYMBOLREC *proc) {
    const bool  ispascal = proc->proc.conv == CALLCONV_PASCAL;
    std::string text = TYPEDUMPTOSTR(proc->proc.realtype, proc->proc.realsubtype);
    text.append(" ").append(SYMBEMITNAME(proc)).append(" (");
    const char *separator = " ";
    if( SYMBPROCHASHIDDENRESULT(proc) ) {
        SYMBOLREC *result = SYMBGETRESULTVAR(proc);
        text += separator + TYPEDUMPTOSTR(DTYPEADDPTR(result->type), result->subtype) + " "
                + std::string(SYMBEMITNAME(result));
        separator = ", ";
    }
    for( const SYMBOLREC *param = ispascal ? proc->proc.params.tail : proc->proc.params.head; param;
         param = ispascal ? param->prev : param->next ) {
        text += separator + parametertext(param, !(proc->pattrib & PATTR_NAKED));
        separator = ", ";
    }
    text += " ) " + SYMBDUMPTOSTR(proc);
    if( proc->attrib & ATTR_EXPORT ) text += " / dllexport";
    else if( proc->attrib & ATTR_PRIVATE ) text += " / private";
    if( !(proc->stats & STAT_ACCESSED) ) text += " / Not accessed --> not used ??";
    if( proc->pattrib & PATTR_NAKED ) text += " / Naked proc";
    return text;
}

static void explain(SYMBOLREC *proc) {
    const std::string line(77, '=');
    X86COMMENT(line);
    X86COMMENT("===== Proc begin : " + std::string(SYMBEMITNAME(proc)) + " =====");
    X86COMMENT(line);
    X86COMMENT(descriptionof(proc));
}

// ---- procedures

static bool isnaked(const SYMBOLREC *proc) { return proc->pattrib & PATTR_NAKED; }

void X64EMITPROCBEGIN(SYMBOLREC *proc, SYMBOLREC *) {
    X86SECTION(X86SECTION_CODE);
    X86TEXTFLUSH();
    IRRESETREGNUMBERS();
    x64.proc = proc;
    X64BEGINFRAME();
    x64.hasassembly = false;
    x64.file = SYMBPROCEXTRA(proc)->sourcefile;
    X64DEBUGPROCBEGIN(proc);
    if( !isnaked(proc) ) X64BEGINPARAMETERS(proc);
}

void X64EMITPROCEND(SYMBOLREC *proc, SYMBOLREC *, SYMBOLREC *) {
    const std::string_view      name = SYMBEMITNAME(proc);
    const std::vector<SAVEDREG> registers = isnaked(proc) ? std::vector<SAVEDREG>() : callersregisters();
    const std::string_view      overflow = checksstack() && !isnaked(proc) ? X64NEWLABEL() : std::string_view();
    if( !isnaked(proc) ) writeepilogue(registers);
    X86OP("ret", 0);
    X64DEBUGPROCEND(proc);
    if( !overflow.empty() ) writeoverflow(overflow, name);
    unwind(".cfi_endproc");
    windowsunwind(".seh_endproc");

    X86COMMENT("===== End of proc =====");

    X86PROLOGUEBEGIN();
    if( env.outputkept ) explain(proc);
    X86PROCNAME(name, !(proc->attrib & ATTR_PRIVATE));
    windowsunwind(".seh_proc " + X86QUOTEDNAME(name));
    X86LABEL(name);
    unwind(".cfi_startproc");
    X64DEBUGPROCLABEL(proc);
    if( !isnaked(proc) ) writeprologue(name, registers, overflow);
    X86PROLOGUEEND();
    X86TEXTFLUSH();
    IRFREEALLVREGS();
}
