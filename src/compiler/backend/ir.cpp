// Choosing a backend, and the virtual registers and queued arguments that most backends share.

#include "backend/ir.h"

#include <cstdio>
#include <iterator>
#include <utility>

#include "ast/data.h"
#include "ast/init.h"
#include "core/env.h"
#include "core/error.h"
#include "core/text.h"
#include "symbols/dump.h"
#include "symbols/linker-name.h"
#include "symbols/var.h"

// Copies the chosen backend's table into one global, through which the module is then emitted.
// Selecting comes first, then a round of opening, writing and closing for each module; a failed
// write is remembered in between and reported at the close. The shared makers of virtual registers
// take their records from one pool, and queued arguments point to such records until their call
// takes them. The rest answers what several backends ask about inline assembly, static data and
// procedure notes, and turns registers into text.
IRBACKENDTB ir;
IRVREGSTATE irvregs;
bool        irinlineasm;

std::vector<std::string> ircnames;

// ---- choosing

static constexpr const IRBACKENDTB *backends[] = {
    &IRGASBACKEND,   // BACKEND_GAS
    &IRCBACKEND,     // BACKEND_GCC
    &IRLLVMBACKEND,  // BACKEND_LLVM
    &IRX64BACKEND,   // BACKEND_GAS64
};
// The option's value is the index, so the entries must stand in the order of the BACKEND_
// constants. The assertion notices a missing entry, but not two that have changed places.
static_assert(std::size(backends) == BACKEND_COUNT);

void IRSELECTBACKEND() {
    ir = *backends[COREOPTIONGET(OPT_BACKEND)];
    ir.INIT();
}

void IRRELEASEBACKEND() {
    // A backend may leave END empty. Blanking the table afterwards also makes a second release do
    // nothing.
    if( ir.END ) ir.END();
    ir = {};
}

// ---- the module's file

static bool iswritten;

bool IROPENMODULE() {
    std::remove(env.outputpath.c_str());  // not written through, should it be a link
    env.output = std::fopen(env.outputpath.c_str(), "wb");
    if( !env.output ) return false;
    // Reset before EMITBEGIN, which may already write: a failure there has to last until the
    // close.
    iswritten = true;
    irinlineasm = false;
    ircnames.clear();
    ir.EMITBEGIN();
    return true;
}

void IRWRITE(std::string_view text) {
    // The write stands to the left of && so that it still happens after an earlier failure. One
    // short write keeps the flag false until the next module opens; an empty text counts as
    // written, 0 being equal to 0.
    iswritten = std::fwrite(text.data(), 1, text.size(), env.output) == text.size() && iswritten;
}

// A full disk shows at the latest when the file is closed.
void IRCLOSEMODULE() {
    if( ERRTOTAL() == 0 ) ir.EMITEND();  // nobody reads what is left of a faulty module
    // Closed before the flags are looked at, so the file is released after a failed write, too.
    // Closing also flushes what is still buffered.
    const bool isclosed = std::fclose(env.output) == 0;
    env.output = nullptr;
    if( !iswritten || !isclosed ) ERRPOSTLINE(ERR_FILE_ACCESS_ERROR, env.outputpath, ERRLINE_NONE);
}

// ---- virtual registers

void IRINITVREGPOOL() {
    POOLCHUNKSETUP(irvregs.vregs, 1024);
    LISTSETUP(irvregs.args, 32);
    irvregs.nextreg = 0;
}

void IRFREEVREGPOOL() {
    LISTTEARDOWN(irvregs.args);
    POOLCHUNKTEARDOWN(irvregs.vregs);
}

// Numbers and storage are reset apart, so numbering can start again while registers made earlier
// are still in use.
void IRRESETREGNUMBERS() { irvregs.nextreg = 0; }
// Pointers from IRNEWVREG must not be used after this, since their storage is given out again.
void IRFREEALLVREGS() { POOLCHUNKREWIND(irvregs.vregs); }

VREGREC *IRNEWVREG(DTYPE type, SYMBOLREC *subtype, VREGKIND kind) {
    // The storage may have served before, hence the blanking. Just VREG_REG uses up a number: an
    // immediate and then two registers get -1, 0 and 1.
    VREGREC *vreg = POOLCHUNKTAKE(irvregs.vregs);
    *vreg = {};
    vreg->kind = kind;
    vreg->type = type;
    vreg->subtype = subtype;
    vreg->reg = kind == VREG_REG ? irvregs.nextreg++ : -1;
    return vreg;
}

VREGREC *IRNEWVREGREG(DTYPE type, SYMBOLREC *subtype) { return IRNEWVREG(type, subtype, VREG_REG); }

// IRNUMBERTEXT picks the member of the value by the type's class, so a type of reals belongs to
// IRNEWVREGIMMF instead.
VREGREC *IRNEWVREGIMM(DTYPE type, SYMBOLREC *subtype, int64_t value) {
    VREGREC *vreg = IRNEWVREG(type, subtype, VREG_IMM);
    vreg->value.i = value;
    return vreg;
}

VREGREC *IRNEWVREGIMMF(DTYPE type, SYMBOLREC *subtype, double value) {
    VREGREC *vreg = IRNEWVREG(type, subtype, VREG_IMM);
    vreg->value.f = value;
    return vreg;
}

static VREGREC *newmemory(VREGKIND kind, DTYPE type, SYMBOLREC *subtype, SYMBOLREC *sym, int64_t ofs, VREGREC *index) {
    VREGREC *vreg = IRNEWVREG(type, subtype, kind);
    vreg->sym = sym;
    vreg->ofs = ofs;
    vreg->index = index;
    return vreg;
}

VREGREC *IRNEWVREGVAR(DTYPE type, SYMBOLREC *subtype, SYMBOLREC *sym, int64_t ofs) {
    return newmemory(VREG_VAR, type, subtype, sym, ofs, nullptr);
}

VREGREC *IRNEWVREGIDX(DTYPE type, SYMBOLREC *subtype, SYMBOLREC *sym, int64_t ofs, int64_t mult, VREGREC *index) {
    VREGREC *vreg = newmemory(VREG_IDX, type, subtype, sym, ofs, index);
    vreg->mult = mult;
    return vreg;
}

VREGREC *IRNEWVREGPTR(DTYPE type, SYMBOLREC *subtype, int64_t ofs, VREGREC *pointer) {
    // The pointer is kept in `index` and there is no symbol: the address is the pointer's value
    // plus `ofs`.
    return newmemory(VREG_PTR, type, subtype, nullptr, ofs, pointer);
}

VREGREC *IRNEWVREGOFS(DTYPE type, SYMBOLREC *subtype, SYMBOLREC *sym, int64_t ofs) {
    return newmemory(VREG_OFS, type, subtype, sym, ofs, nullptr);
}

int IRGETOPTIONVALUE(IROPTION option) {
    if( option != IROPTION_MAXMEMBLOCK ) ERRPOSTINTERNAL("_GETOPTIONVALUE");
    return 0;
}

// Gives the register another type without converting anything; its number, value and place stay as
// they are.
void IRSETVREGDATATYPE(VREGREC *vreg, DTYPE type, SYMBOLREC *subtype) {
    vreg->type = type;
    vreg->subtype = subtype;
}

// The last argument comes first: the call takes them from the tail.
void IRQUEUEARG(SYMBOLREC *param, VREGREC *arg, int64_t, int level, VREGREC *) {
    *LISTTAKENODE(irvregs.args) = { param, arg, level };
}

// ---- inline assembly

int IRASMSIZE(const SYMBOLREC *var) {
    const int size = DTYPEROWOF(var->type).size;
    // Such a variable is reached through an address, so a line of assembly sees a pointer,
    // whatever its type.
    if( var->attrib & (ATTR_PARAMBYREF | ATTR_PARAMBYDESC | ATTR_REF | ATTR_IMPORT) ) return env.pointersize;
    const bool isnumber = DTYPEPLAIN(var->type) != DT_STRUCT && !(var->attrib & ATTR_DYNAMIC);
    // The whole variable must be as large as its type. A 4-byte number gives 4, while 40 bytes
    // made of 4-byte elements give 0.
    return isnumber && SYMBGETREALSIZE(var) == size ? size : 0;
}

bool IRASMWANTSADDRESS(std::string_view before) { return TXTLOWERCOPY(TXTTRIM(before)).ends_with("offset"); }

static void addregisters(std::vector<std::string> &list, const std::string &prefix, int first, int last) {
    for( int i = first; i <= last; i++ ) list.push_back(prefix + std::to_string(i));
}

std::vector<std::string> IRASMCLOBBERS() {
    std::vector<std::string> list;
    const CPUFAMILY          family = CORECPUFAMILY();
    switch( family ) {
    case FAMILY_X86:
        // The stack and frame pointers are missing here as well, because the procedure's own frame
        // hangs on them.
        list = { "eax", "ebx", "ecx", "edx", "edi", "esi" };
        break;
    case FAMILY_X86_64:
        list = { "rax", "rbx", "rcx", "rdx", "rdi", "rsi" };
        addregisters(list, "r", 8, 15);
        break;
    // Without the frame and the stack. r7 and the platform's register remain for the addresses of variables.
    case FAMILY_ARM:
        addregisters(list, "r", 0, 6);
        list.insert(list.end(), { "r8", "r10", "r12", "r14" });
        break;
    case FAMILY_AARCH64:
        addregisters(list, "r", 0, 6);
        addregisters(list, "r", 8, 17);
        addregisters(list, "r", 19, 28);
        list.push_back("r30");
        break;
    default:
        break;
    }
    // With SSE, 32-bit x86 gets mm0 to mm7 and xmm0 to xmm7. On x86_64 the xmm registers go up to
    // 15 and do not depend on the option.
    const bool isfpusse = CORETARGETX86() && COREOPTIONGET(OPT_FPU) == FPU_SSE;
    if( isfpusse ) addregisters(list, "mm", 0, 7);
    // On x86_64 compilers keep reals there whatever the option says.
    if( family == FAMILY_X86_64 ) addregisters(list, "xmm", 0, 15);
    else if( isfpusse ) addregisters(list, "xmm", 0, 7);
    return list;
}

// ---- static data

void IRWALKDATATABLES(void (*visit)(SYMBOLREC *table)) {
    // The link is read after `visit` returns, so a visitor must leave the table's `prevdata`
    // intact.
    for( SYMBOLREC *table = ast.lastdata; table; table = table->var.prevdata ) visit(table);
}

void IREMITSYMBINITREE(SYMBOLREC *var) {
    // The tree is detached from the variable because emitting it frees it; a pointer left behind
    // would dangle.
    ASTNODEREC *ini = ASTISDATATABLE(var) ? ASTTAKEDATATABLEINI(var) : std::exchange(var->var.initree, nullptr);
    ASTTYPEINIEMITSTATIC(ini, var);
}

// ---- debugging aids

std::string IRONELINE(std::string_view text) {
    std::string line(text);
    // The cast matters where char is signed: bytes from 128 up, as in UTF-8, would be negative and
    // turn into blanks.
    for( char &c : line )
        if( uint8_t(c) < ' ' ) c = ' ';
    return line;
}

bool IRNOTESPROCS() {
    // The quick thread variables of all plug-ins share some room that a dozen would fill.
    const bool isshared = COREOPTIONGET(OPT_OUTPUT_TYPE) == OUTPUT_DYNAMIC_LIB || COREOPTIONGET(OPT_PIC);
    return COREOPTIONGET(OPT_ERROR_LOCATION) && COREOPTIONGET(OPT_OPTIMISE) > 0 && CORETARGETELF() && !isshared;
}

PROCNOTE IRPROCNOTE(SYMBOLREC *proc) {
    if( !IRNOTESPROCS() ) return PROCNOTE::NONE;
    // Compared by the name that is emitted, not the one in the source.
    const std::string_view name = SYMBEMITNAME(proc);
    return name == "zq_ProcEnter" ? PROCNOTE::ENTER : name == "zq_ProcLeave" ? PROCNOTE::LEAVE : PROCNOTE::NONE;
}

std::string IRNUMBERTEXT(const VREGREC *vreg) {
    if( DTYPEROWOF(vreg->type).cls != DTCLASS_FLOAT ) return std::to_string(vreg->value.i);
    char text[32];
    // With 16 digits 0.1 stays "0.1"; 17 would give 0.10000000000000001. The longest result, with
    // sign and exponent, fits into the 32 bytes.
    snprintf(text, sizeof text, "%.16g", vreg->value.f);
    return text;
}

std::string IRVREGTOTEXT(const VREGREC *vreg) {
    // In the order of VREGKIND, whose value is the index.
    static const char *const kinds[] = { "imm", "var", "idx", "ptr", "reg", "ofs" };
    if( !vreg ) return "<NULL>";

    std::string text = kinds[vreg->kind];
    if( vreg->kind == VREG_IMM ) text += " " + IRNUMBERTEXT(vreg);
    if( vreg->kind == VREG_REG ) text += " " + std::to_string(vreg->reg);
    if( vreg->sym ) text.append(" ").append(vreg->sym->name);
    // A load turns a place in memory into a VREG_REG, whose offset and index can still be those of
    // the old place.
    if( vreg->kind != VREG_REG ) {
        if( vreg->ofs ) text += " ofs=" + std::to_string(vreg->ofs);
        if( vreg->mult ) text += " mult=" + std::to_string(vreg->mult);
    }
    text += " " + TYPEDUMPTOSTR(vreg->type, vreg->subtype);
    if( vreg->kind != VREG_REG && vreg->index ) text += " vidx=<" + IRVREGTOTEXT(vreg->index) + ">";
    const bool islong = vreg->type == DT_LONGINT || vreg->type == DT_ULONGINT;
    // The 32-bit assembler backend needs a high half, so a missing one is shown there as "<NULL>".
    if( islong && (vreg->aux || COREOPTIONGET(OPT_BACKEND) == BACKEND_GAS) )
        text += " vaux=<" + IRVREGTOTEXT(vreg->aux) + ">";
    return text;
}

void IRPRINTVREG(const VREGREC *vreg) { printf("%s\n", IRVREGTOTEXT(vreg).c_str()); }
