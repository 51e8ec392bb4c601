// The LLVM emitter: a module becomes one text in LLVM's assembly language. Its lines end in CR LF, on every host.

#include "backend/llvm/llvm.h"

#include <algorithm>

#include "ast/room.h"
#include "core/env.h"
#include "core/escape.h"
#include "symbols/linker-name.h"
#include "symbols/proc.h"
#include "symbols/var.h"

LLVMCTX llvm;

// ---- names

// The first character keeps LLVM from decorating the name once more.
std::string LLVMNAME(SYMBOLREC *sym) {
    const bool  islocal = sym->kind == SYMB_LABEL || (sym->kind == SYMB_VAR && !LLVMISGLOBAL(sym));
    std::string name = islocal ? "%\"" : "@\"\\01";
    LLVMESCAPE(name, SYMBEMITNAME(sym));
    return name + "\"";
}

// ---- lines and blocks

void LLVMOPENBLOCK(std::string_view label) {
    llvm.body.append(label.substr(1)).append(":\r\n");
    llvm.isblockopen = true;
    llvm.blockstart = llvm.values;
}

std::string LLVMNEWBLOCK() { return "%\".b" + std::to_string(llvm.blocks++) + "\""; }

static void openifclosed() {
    if( !llvm.isblockopen ) LLVMOPENBLOCK(LLVMNEWBLOCK());
}

void LLVMWRITELINE(std::string_view text) {
    openifclosed();
    llvm.body.append("\t").append(text).append(llvm.location).append("\r\n");
}

std::string LLVMINSTRUCTION(std::string_view text) {
    const std::string value = "%" + std::to_string(llvm.values++);
    openifclosed();
    llvm.body.append("\t").append(value).append(" = ").append(text).append(llvm.location).append("\r\n");
    return value;
}

void LLVMTERMINATE(std::string_view text) {
    LLVMWRITELINE(text);
    llvm.isblockopen = false;
}

static std::string knownname(const SYMBOLREC *sym) { return IRONELINE(sym->alias.empty() ? sym->name : sym->alias); }

// X+8, or vr3 for a register
static std::string operandtext(const VREGREC *vreg) {
    std::string text;
    if( vreg->kind == VREG_IMM ) text = IRNUMBERTEXT(vreg);
    else if( vreg->kind == VREG_REG ) text = "vr" + std::to_string(vreg->reg);
    else if( vreg->sym ) text = knownname(vreg->sym);
    if( vreg->index ) text.append(text.empty() ? "" : "+").append(operandtext(vreg->index));
    if( vreg->ofs ) text += "+" + std::to_string(vreg->ofs);
    return text;
}

// ; bop X + vr3
void LLVMNOTE(std::string_view operation, VREGREC *left, std::string_view op, VREGREC *right) {
    if( !env.outputkept ) return;
    llvm.body.append("\r\n\t; ").append(operation);
    if( left ) llvm.body.append(" ").append(operandtext(left));
    if( !op.empty() ) llvm.body.append(" ").append(op);
    if( right ) llvm.body.append(" ").append(operandtext(right));
    llvm.body += "\r\n";
}

// ; call F()
void LLVMNOTE(std::string_view operation, const SYMBOLREC *sym, std::string_view end) {
    if( env.outputkept )
        llvm.body.append("\r\n\t; ").append(operation).append(" ").append(knownname(sym)).append(end).append("\r\n");
}

void LLVMNOTEARG(const VREGREC *vreg) {
    if( env.outputkept ) llvm.body.append("\t; arg ").append(operandtext(vreg)).append("\r\n");
}

void LLVMINTRINSIC(std::string_view declaration) {
    if( llvm.written.emplace(declaration).second ) IRWRITE("declare " + std::string(declaration) + "\r\n");
}

// The stack itself is aligned to words, and to 8 bytes where reals need that. For more LLVM would have to align it
// anew, and then finds variables by the stack pointer, which inline assembly may move.
int LLVMVARALIGNMENT() { return CORECPUNEEDSALIGNMENT() ? DTYPETB[DT_DOUBLE].size : env.pointersize; }

void LLVMALLOCATE(std::string_view name, std::string_view type) {
    llvm.frame.append("\t").append(name).append(" = alloca ").append(type);
    llvm.frame.append(", align ").append(std::to_string(LLVMVARALIGNMENT())).append("\r\n");
}

// Its name, or an empty text where none is left
static std::string takeroom(LLVMROOMS &rooms, const std::string &type) {
    const auto found = rooms.find(type);
    if( found == rooms.end() || found->second.empty() ) return {};
    std::string name = std::move(found->second.back());
    found->second.pop_back();
    return name;
}

std::string LLVMTEMPORARY(int64_t bytes) {
    const bool        isshared = ASTSHARESROOM(bytes);
    const std::string type     = LLVMBYTES(bytes);
    std::string name = isshared ? takeroom(llvm.sparetemporaries, type) : "";
    if( name.empty() ) {
        name = "%\".t" + std::to_string(llvm.temporaries++) + "\"";
        LLVMALLOCATE(name, type);
    }
    if( isshared ) llvm.heldtemporaries.emplace_back(type, name);
    return name;
}

static void releasetemporaries() {
    for( auto &[type, name] : llvm.heldtemporaries ) llvm.sparetemporaries[type].push_back(std::move(name));
    llvm.heldtemporaries.clear();
}

// ---- what debuggers read: the lines of the source

static int addmetadata(const std::string &text) {
    const int number = int(llvm.metadata.size());
    const auto [entry, isnew] = llvm.metadata.try_emplace(text, number);
    if( isnew ) IRWRITE("!" + std::to_string(number) + " = " + text + "\r\n");
    return entry->second;
}

static std::string reference(int number) { return "!" + std::to_string(number); }

// Without a directory: the assembler takes the name as it is.
static int sourcefile(std::string_view path) {
    std::string text = "!DIFile(filename: \"";
    LLVMESCAPE(text, IRONELINE(path));
    return addmetadata(text + "\", directory: \"\")");
}

static void begindebuginfo() {
    llvm.unit = addmetadata("distinct !DICompileUnit(language: DW_LANG_C, file: " + reference(sourcefile(env.file.path))
                            + ", producer: \"zqc\", emissionKind: FullDebug)");
    constexpr int VERSION = 3, DWARF = 4;
    const int version = addmetadata("!{i32 2, !\"Debug Info Version\", i32 " + std::to_string(VERSION) + "}");
    const int dwarf = addmetadata("!{i32 7, !\"Dwarf Version\", i32 " + std::to_string(DWARF) + "}");
    IRWRITE("!llvm.dbg.cu = !{" + reference(llvm.unit) + "}\r\n!llvm.module.flags = !{" + reference(version) + ", "
            + reference(dwarf) + "}\r\n");
}

static void describeproc(SYMBOLREC *proc) {
    const PROCEXTREC *ext = proc->proc.ext;
    const std::string file = reference(sourcefile(ext->sourcefile)), line = std::to_string(ext->firstline);
    const std::string type = reference(addmetadata("!DISubroutineType(types: !{null})"));
    std::string       text = "distinct !DISubprogram(name: \"";
    LLVMESCAPE(text, proc->name.empty() ? SYMBEMITNAME(proc) : SYMBDEBUGINFONAME(proc));
    text += "\", linkageName: \"";
    LLVMESCAPE(text, SYMBEMITNAME(proc));
    llvm.subprogram = addmetadata(text + "\", file: " + file + ", line: " + line + ", type: " + type
                                  + ", spFlags: DISPFlagDefinition, unit: " + reference(llvm.unit) + ")");
}

// A line of an included file has its own scope inside the procedure.
static void markline(int line, std::string_view file) {
    llvm.line = line;
    if( !file.empty() ) llvm.linefile = file;
    if( !COREOPTIONGET(OPT_DEBUG_INFO) ) return;
    std::string scope = reference(llvm.subprogram);
    if( llvm.linefile != llvm.proc->proc.ext->sourcefile )
        scope = reference(addmetadata("!DILexicalBlockFile(scope: " + scope + ", file: "
                                      + reference(sourcefile(llvm.linefile)) + ", discriminator: 0)"));
    llvm.location = ", !dbg "
                    + reference(addmetadata("!DILocation(line: " + std::to_string(line) + ", scope: " + scope + ")"));
}

// ---- the module

static bool init() {
    IRINITVREGPOOL();
    return true;
}

static void end() {
    llvm = {};
    IRFREEVREGPOOL();
}

namespace {
// What opt and llc have to know of the target before they read on
struct LAYOUT {
    TARGETSYSTEM     system;
    CPUFAMILY        family;
    std::string_view text;
};
}
static constexpr LAYOUT layouts[] = {
    { TARGETSYS_LINUX, FAMILY_X86_64, "e-m:e-p270:32:32-p271:32:32-p272:64:64-i64:64-f80:128-n8:16:32:64-S128" },
    { TARGETSYS_LINUX, FAMILY_X86,    "e-m:e-p:32:32-p270:32:32-p271:32:32-p272:64:64-f64:32:64-f80:32-n8:16:32-S128" },
    { TARGETSYS_LINUX, FAMILY_AARCH64, "e-m:e-i8:8:32-i16:16:32-i64:64-i128:128-n32:64-S128" },
    { TARGETSYS_LINUX, FAMILY_ARM,    "e-m:e-p:32:32-Fi8-i64:64-v128:64:128-a:0:32-n32-S64" },
    { TARGETSYS_WIN32, FAMILY_X86_64, "e-m:w-p270:32:32-p271:32:32-p272:64:64-i64:64-f80:128-n8:16:32:64-S128" },
    { TARGETSYS_WIN32, FAMILY_X86,    "e-m:x-p:32:32-p270:32:32-p271:32:32-p272:64:64-i64:64-f80:32-n8:16:32-a:0:32-S32" },
};

static void emitbegin() {
    llvm = {};
    for( const LAYOUT &row : layouts )
        if( row.system == COREOPTIONGET(OPT_TARGET_SYSTEM) && row.family == CORECPUFAMILY() )
            IRWRITE("target datalayout = \"" + std::string(row.text) + "\"\r\n");
    const std::string triple = CORELLVMTRIPLE();
    if( !triple.empty() ) IRWRITE("target triple = \"" + triple + "\"\r\n");
    if( COREOPTIONGET(OPT_DEBUG_INFO) ) begindebuginfo();
}

// @llvm.global_ctors = appending global [1 x { i32, ptr, ptr }] [{ i32, ptr, ptr } { i32 65535, ptr @F, ptr null }]
static void writestructors(std::string_view name, const std::vector<std::string> &list) {
    if( list.empty() ) return;
    std::string entries;
    for( const std::string &entry : list ) entries.append(entries.empty() ? "" : ", ").append(entry);
    IRWRITE("@" + std::string(name) + " = appending global [" + std::to_string(list.size())
            + " x { i32, ptr, ptr }] [" + entries + "]\r\n");
}

static void emitend() {
    LLVMGLOBALS();
    writestructors("llvm.global_ctors", llvm.ctors);
    writestructors("llvm.global_dtors", llvm.dtors);
    LLVMDECLAREPROCS();
    llvm = {};
}

static bool supportsop(OPCODE op, DTYPE) {
    switch( op ) {
    case OP_SGN: case OP_ASIN: case OP_ACOS: case OP_TAN: case OP_ATAN: case OP_ATAN2:
    case OP_RSQRT: case OP_RCP: case OP_FIX: case OP_FRAC:
        return false;
    default:
        return true;
    }
}

// ---- procedures

static void emitprocbegin(SYMBOLREC *proc, SYMBOLREC *) {
    IRRESETREGNUMBERS();
    llvm.proc = proc;
    llvm.name = LLVMDEFINEPROC(proc);
    llvm.frame.clear();
    llvm.spareroom.clear();
    llvm.heldtemporaries.clear();
    llvm.sparetemporaries.clear();
    llvm.body.clear();
    llvm.regs.clear();
    llvm.targets.clear();
    llvm.values = llvm.blocks = llvm.temporaries = llvm.blockstart = 0;
    llvm.isblockopen = true;
    llvm.hasdispatch = llvm.hasassembly = false;
    llvm.isenteredanew = false;
    if( COREOPTIONGET(OPT_DEBUG_INFO) ) describeproc(proc);
    markline(proc->proc.ext->firstline, proc->proc.ext->sourcefile);
    llvm.params = LLVMPARAMS(proc);
}

static void notestructor(const SYMBOLREC *proc) {
    constexpr int DEFAULT_PRIORITY = 65535;  // constructors run after all others, destructors before them
    if( !(proc->stats & (STAT_GLOBALCTOR | STAT_GLOBALDTOR)) ) return;
    const PROCEXTREC *ext = proc->proc.ext;
    const std::string priority = std::to_string(ext->priority ? ext->priority : DEFAULT_PRIORITY);
    (proc->stats & STAT_GLOBALCTOR ? llvm.ctors : llvm.dtors)
        .push_back("{ i32, ptr, ptr } { i32 " + priority + ", ptr " + llvm.name + ", ptr null }");
}

// Error handlers and setjmp enter a procedure anew behind LLVM's back: no variable may stay in a register across a
// statement. And a label in assembly can stand in the object once only, but the optimiser copies blocks and
// whole procedures. Where many jumps may each reach many labels, it takes the square of their number: minutes
// for a few thousand.
static bool staysaswritten(const SYMBOLREC *proc) {
    constexpr size_t MANY = 500;
    const unsigned gosub = COREOPTIONGET(OPT_GOSUB_SETJMP) ? PROCEXT_GOSUB : 0u;
    return llvm.isenteredanew || llvm.targets.size() > MANY
           || (proc->proc.ext->flags & (PROCEXT_ERRORHANDLER | PROCEXT_ASMLABEL | gosub));
}

// A null pointer that LLVM foresees is the runtime error that it is elsewhere. A procedure with the name of a C function
// does what the program says. The runtime library unwinds the stack.
static std::string attributes(const SYMBOLREC *proc) {
    std::string text = " nounwind nobuiltin";
    if( proc->pattrib & PATTR_NAKED ) return text + " naked noinline";
    text += " null_pointer_is_valid";
    if( CORETARGET64BIT() || COREOPTIONGET(OPT_UNWIND_INFO) ) text += " uwtable";
    // The frame pointer leads the profiler to the caller. Inside another procedure this one would count as that, and a
    // jump to the profiler in place of a call would leave it without a frame.
    if( COREOPTIONGET(OPT_PROFILE) ) text += " noinline \"frame-pointer\"=\"all\" \"disable-tail-calls\"=\"true\"";
    if( !llvm.hasassembly && !staysaswritten(proc) ) return text;
    // Assembly may move the stack pointer, and the frame pointer leads an error handler to its variables.
    // Inside another procedure they would get neither.
    text += " noinline noredzone \"frame-pointer\"=\"all\" \"no-realign-stack\"";
    if( staysaswritten(proc) ) text += " optnone";
    return text;
}

// All jumps to addresses go through one block, which names every label that they may reach. Others enter such labels
// behind LLVM's back, so an edge leads there from the start: else it would delete them.
static const char *const DISPATCH = "%\".dispatch\"", *const JUMPTARGET = "%\".jump\"";

static std::string begindispatch() {
    if( llvm.targets.empty() ) return "";
    return "\t%\".zero\" = call i32 asm sideeffect \"\", \"=r,0\"(i32 0)" + llvm.location + "\r\n"
           "\t%\".isentered\" = icmp ne i32 %\".zero\", 0\r\n"
           "\tbr i1 %\".isentered\", label " + DISPATCH + ", label %\".start\"\r\n"
           "\".start\":\r\n";
}

// %".L_0006" => %".L_0006.in"
std::string LLVMLANDING(std::string_view label) {
    return std::string(label.substr(0, label.size() - 1)) + ".in\"";
}

// Between the dispatch and a label: LLVM's optimiser crashes at a loop that it cannot put a block in front of, and
// in front of the target of an indirect jump it can put none. The assembly keeps it from merging the two.
static void writelandings() {
    for( const std::string &label : llvm.targets ) {
        LLVMOPENBLOCK(LLVMLANDING(label));
        LLVMWRITELINE("call void asm sideeffect \"\", \"\"()");
        LLVMTERMINATE("br label " + label);
    }
}

static void writedispatch() {
    if( llvm.targets.empty() && !llvm.hasdispatch ) return;
    LLVMALLOCATE(JUMPTARGET, "ptr");
    LLVMOPENBLOCK(DISPATCH);
    std::sort(llvm.targets.begin(), llvm.targets.end());
    llvm.targets.erase(std::unique(llvm.targets.begin(), llvm.targets.end()), llvm.targets.end());
    const std::string target = LLVMINSTRUCTION(std::string("load volatile ptr, ptr ") + JUMPTARGET);
    std::string text = "indirectbr ptr " + target + ", [";
    for( const std::string &label : llvm.targets )
        text.append(text.back() == '[' ? "label " : ", label ").append(LLVMLANDING(label));
    LLVMTERMINATE(text + "]");
    writelandings();
}

// .ascii " -export:\"FOO\""
// What llc writes itself where LLVM exports a procedure, assemblers warn of.
static void exportproc(SYMBOLREC *proc) {
    std::string line;
    LLVMESCAPE(line, ".ascii \" -export:\\\"" + TXTESCAPEOUT(SYMBEXPORTNAME(proc)) + "\\\"\"");
    IRWRITE("module asm \".section .drectve\"\r\nmodule asm \"" + line + "\"\r\nmodule asm \".text\"\r\n");
}

// Tells the profiler who called the procedure.
static std::string countedcall(const SYMBOLREC *proc) {
    if( !COREOPTIONGET(OPT_PROFILE) || !COREGENERATORCOUNTS() || (proc->pattrib & PATTR_NAKED) ) return "";
    const std::string end = llvm.location + "\r\n";
    if( CORECPUFAMILY() == FAMILY_ARM ) {
        LLVMINTRINSIC("void @llvm.arm.gnu.eabi.mcount()");
        return "\tcall void @llvm.arm.gnu.eabi.mcount()" + end;
    }
    LLVMINTRINSIC("ptr @llvm.returnaddress(i32)");
    LLVMINTRINSIC("void @_mcount(ptr)");
    return "\t%\".caller\" = call ptr @llvm.returnaddress(i32 0)" + end
           + "\tcall void @_mcount(ptr %\".caller\")" + end;
}

static void emitprocend(SYMBOLREC *proc, SYMBOLREC *, SYMBOLREC *) {
    const bool returns = SYMBISSUB(proc) && !(proc->pattrib & PATTR_NAKED);
    if( llvm.isblockopen ) LLVMTERMINATE(returns ? "ret void" : "unreachable");
    writedispatch();
    const LLVMSIGNATURE signature = LLVMSIGNATUREOF(proc);
    const std::string   counting = countedcall(proc);
    std::string text = "define ";
    if( proc->attrib & ATTR_PRIVATE ) text += "internal ";
    else if( !COREOPTIONGET(OPT_PIC) ) text += "dso_local ";
    if( (proc->attrib & ATTR_EXPORT) && COREOPTIONGET(OPT_EXPORT) && (env.targetbits & TARGET_EXPORT) )
        exportproc(proc);
    text += signature.convention + signature.result + " " + llvm.name + llvm.params + attributes(proc);
    if( COREOPTIONGET(OPT_DEBUG_INFO) ) text += " !dbg " + reference(llvm.subprogram);
    text += " {\r\n";
    IRWRITE(text);
    IRWRITE("\".entry\":\r\n");
    IRWRITE(llvm.frame);
    IRWRITE(counting);
    IRWRITE(begindispatch());
    IRWRITE(llvm.body);
    IRWRITE("}\r\n");
    notestructor(proc);
    IRFREEALLVREGS();
}

// ---- large variables: those of blocks side by side use the same room

static bool islarge(const SYMBOLREC *var) {
    return ASTSHARESROOM(SYMBGETREALSIZE(var))
           && !(var->attrib & (ATTR_SHARED | ATTR_STATIC | ATTR_DYNAMIC | ATTR_PARAMVAR | ATTR_REF));
}

static void procalloclocal(SYMBOLREC *, SYMBOLREC *var) {
    if( !islarge(var) ) return;
    const std::string room = takeroom(llvm.spareroom, LLVMVARTYPE(var));
    if( room.empty() ) return;
    SYMBSETEMITNAME(var, room);
    var->stats |= STAT_EMITTED;
}

static void emitscopeend(SYMBOLREC *scope) {
    for( SYMBOLREC *sym = scope->block.symtb.head; sym; sym = sym->next )
        if( sym->kind == SYMB_VAR && (sym->stats & STAT_EMITTED) && islarge(sym) )
            llvm.spareroom[LLVMVARTYPE(sym)].emplace_back(SYMBEMITNAME(sym));
}

static void nothingforproc(SYMBOLREC *, SYMBOLREC *) {}
static void nothingforsym(SYMBOLREC *) {}
static void nothing() {}

static void emitload(VREGREC *vreg) {
    VREGREC *reg = IRNEWVREGREG(vreg->type, vreg->subtype);
    LLVMEMITCONVERT(reg, vreg);
    *vreg = *reg;
}

static void emitcomment(std::string_view text) {
    if( env.outputkept ) llvm.body.append("\r\n\t; ").append(IRONELINE(text)).append("\r\n");
}

static void emitdbg(OPCODE op, SYMBOLREC *, int line, SYMBOLREC *, std::string_view file) {
    if( op == OP_DBGLINEINI ) markline(line, file);
}

static void emitloadres(VREGREC *source, VREGREC *) {
    LLVMNOTE("loadres", source);
    LLVMWRITERESULT(source);
}

// ---- jumps

static void jumpto(SYMBOLREC *label) { LLVMTERMINATE("br label " + LLVMNAME(label)); }

static void emitbranch(OPCODE, SYMBOLREC *label) {
    LLVMNOTE("goto", label);
    jumpto(label);
}

static void emitlabel(SYMBOLREC *label) {
    LLVMNOTE("label", label);
    if( llvm.isblockopen ) jumpto(label);
    LLVMOPENBLOCK(LLVMNAME(label));
}

// Without optimisation llc takes time by the square of a block's length. It joins none then, and writes no jump.
static void endlongblock() {
    constexpr int LONG = 500;  // values
    if( !llvm.isblockopen || llvm.values - llvm.blockstart < LONG ) return;
    const std::string next = LLVMNEWBLOCK();
    LLVMTERMINATE("br label " + next);
    LLVMOPENBLOCK(next);
}

static void emitstatementend() {
    releasetemporaries();
    endlongblock();
}

static void emitjumpptr(VREGREC *pointer) {
    LLVMNOTE("jumpptr", pointer);
    const std::string address = LLVMCAST(LLVMLOADVREG(pointer), LLVMTYPETEXT(pointer->type), "ptr", false);
    LLVMWRITELINE("store ptr " + address + ", ptr " + JUMPTARGET);
    LLVMTERMINATE(std::string("br label ") + DISPATCH);
    llvm.hasdispatch = true;
}

// switch i64 %5, label %"else" [ i64 1, label %"a" i64 2, label %"b" ]
static void emitjmptb(VREGREC *selector, SYMBOLREC *, const JUMPTABLE &table) {
    LLVMNOTE("jmptb", selector);
    const std::string type = LLVMTYPETEXT(selector->type);
    std::string       text = "switch " + type + " " + LLVMLOADVREG(selector) + ", label " + LLVMNAME(table.elselabel)
                             + " [";
    for( size_t i = 0; i < table.values.size(); i++ ) {
        if( i > 0 && table.values[i] == table.values[i - 1] ) continue;
        const int64_t value = int64_t(table.bias + table.values[i]);
        text += " " + type + " " + LLVMINTEGER(value, DTYPEROWOF(selector->type).size) + ", label "
                + LLVMNAME(table.labels[i]);
    }
    LLVMTERMINATE(text + " ]");
}

// ---- the table; slots that only assembler backends use stay null

const IRBACKENDTB IRLLVMBACKEND = {
    .INIT = init,
    .END = end,
    .EMITBEGIN = emitbegin,
    .EMITEND = emitend,
    .GETOPTIONVALUE = IRGETOPTIONVALUE,
    .SUPPORTSOP = supportsop,
    .PROCALLOCARG = nothingforproc,
    .PROCALLOCLOCAL = procalloclocal,
    .PROCALLOCSTATICVARS = LLVMPROCALLOCSTATICVARS,
    .EMITCONVERT = LLVMEMITCONVERT,
    .EMITLABEL = emitlabel,
    .EMITQUEUEDLABEL = emitlabel,
    .EMITPROCBEGIN = emitprocbegin,
    .EMITPROCEND = emitprocend,
    .EMITSTATEMENTEND = emitstatementend,
    .EMITCALLARG = IRQUEUEARG,
    .EMITASMLINE = LLVMEMITASMLINE,
    .EMITCOMMENT = emitcomment,
    .EMITBOP = LLVMEMITBOP,
    .EMITUOP = LLVMEMITUOP,
    .EMITSTORE = LLVMEMITSTORE,
    .EMITSPILLREGS = nothing,
    .EMITLOAD = emitload,
    .EMITLOADRES = emitloadres,
    .EMITADDR = LLVMEMITADDR,
    .EMITCALL = LLVMEMITCALL,
    .EMITCALLPTR = LLVMEMITCALLPTR,
    .EMITSTACKPAD = nullptr,
    .EMITJUMPPTR = emitjumpptr,
    .EMITBRANCH = emitbranch,
    .EMITJMPTB = emitjmptb,
    .EMITMEM = LLVMEMITMEM,
    .EMITMACRO = LLVMEMITMACRO,
    .EMITSCOPEBEGIN = nothingforsym,
    .EMITSCOPEEND = emitscopeend,
    .EMITDECL = nothingforsym,
    .EMITDBG = emitdbg,
    .EMITVARINIBEGIN = LLVMEMITVARINIBEGIN,
    .EMITVARINIEND = LLVMEMITVARINIEND,
    .EMITVARINII = LLVMEMITVARINII,
    .EMITVARINIF = LLVMEMITVARINIF,
    .EMITVARINIOFS = LLVMEMITVARINIOFS,
    .EMITVARINISTR = LLVMEMITVARINISTR,
    .EMITVARINIWSTR = LLVMEMITVARINIWSTR,
    .EMITVARINIPAD = LLVMEMITVARINIPAD,
    .EMITVARINISCOPEBEGIN = [](SYMBOLREC *, bool) {},
    .EMITVARINISCOPEEND = nothing,
    .EMITZQCTINFBEGIN = LLVMEMITZQCTINFBEGIN,
    .EMITZQCTINFSTRING = LLVMEMITZQCTINFSTRING,
    .EMITZQCTINFEND = LLVMEMITZQCTINFEND,
    .NEWVREGREG = IRNEWVREGREG,
    .NEWVREGIMM = IRNEWVREGIMM,
    .NEWVREGIMMF = IRNEWVREGIMMF,
    .NEWVREGVAR = IRNEWVREGVAR,
    .NEWVREGIDX = IRNEWVREGIDX,
    .NEWVREGPTR = IRNEWVREGPTR,
    .NEWVREGOFS = IRNEWVREGOFS,
    .SETVREGDATATYPE = IRSETVREGDATATYPE,
};
