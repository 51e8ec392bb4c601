// The procedure that holds a module's code outside all procedures.
//
// In the main module it is the program's entry; in any other one a private constructor, which runs
// before the entry. A dynamic library has no entry: its main procedure runs when it is loaded.

#include "ast/implicit/module-level.h"

#include "ast/arg.h"
#include "ast/assign.h"
#include "ast/bop.h"
#include "ast/branch.h"
#include "ast/build.h"
#include "ast/call.h"
#include "ast/const.h"
#include "ast/proc.h"
#include "ast/tree.h"
#include "ast/var.h"
#include "core/path.h"
#include "core/text.h"
#include "runtime-calls/error.h"
#include "runtime-calls/system.h"
#include "symbols/label.h"
#include "symbols/linker-name.h"
#include "symbols/proc.h"

static bool makesdll() {
    return COREOPTIONGET(OPT_OUTPUT_TYPE) == OUTPUT_DYNAMIC_LIB;
}

static SYMBOLREC *addparam(SYMBOLREC *proc, std::string_view name, DTYPE type) {
    return SYMBNEWPARAM(proc, name, type, nullptr, 0, PARAMMODE_BYVAL, 0);
}

static std::string entryname() { return env.entry.empty() ? std::string(COREMAINNAME()) : env.entry; }

// function main cdecl( byval argc as long, byval argv as zstring ptr ptr ) as long
static void beginmainproc() {
    SYMBOLREC *proc = SYMBALLOCPROCSYM();
    addparam(proc, "__ZQ_ARGC__", DT_LONG);
    SYMBOLREC *argv = addparam(proc, "__ZQ_ARGV__", DTYPEPTRTO(DT_ZSTRING, 2));

    std::string name   = entryname();
    unsigned    attrib = ATTR_PUBLIC;
    if( makesdll() ) {
        attrib = ATTR_PRIVATE;
        name = SYMBMAKETEMPNAME();  // "main" belongs to the program that loads the library
    } else {
        argv->stats |= STAT_ARGV;
    }
    env.mainproc = SYMBNEWPROC(proc, { .alias = name, .type = DT_LONG, .attrib = attrib, .options = SYMBOPT_DECLARE });
    env.mainproc->stats |= STAT_MAINPROC;
    ASTOPENPROC(env.mainproc, true);
}

// The name shows in the object, so it is made from the module's: "zq_ctor__util"
static void beginmodlevelproc() {
    const std::string name = "zq_ctor__" + TXTSANITIZEIDENT(PATHSTRIPDIR(PATHSTRIPEXT(env.outputpath)));
    env.mainproc = SYMBNEWPROC(SYMBALLOCPROCSYM(), { .name = "{modlevel}", .alias = name, .attrib = ATTR_PRIVATE,
                                                     .options = SYMBOPT_DECLARE });
    env.mainproc->stats |= STAT_MODLEVELPROC;
    ASTOPENPROC(env.mainproc, true);
}

// main( 0, 0 )
static void callmain() {
    ASTNODEREC *call = ASTCREATECALL(env.mainproc);
    ASTADDCALLARG(call, ASTCREATECONSTINT(0, DT_INTEGER));
    ASTADDCALLARG(call, ASTCREATECONSTINT(0, DT_ANYPTR));
    ASTSETNODETYPE(call, DT_ANY);
    ASTAPPENDSTMT(call);
}

// function DllMain( byval instance as any ptr, byval reason as uinteger, byval reserved as any ptr ) as integer
//     function = 1
//     if reason = process attach then main( 0, 0 )
static void makedllmain() {
    constexpr int64_t PROCESS_ATTACH = 1;

    SYMBOLREC *proc = SYMBALLOCPROCSYM();
    addparam(proc, "__ZQ_DLLINSTANCE__", DT_ANYPTR);
    SYMBOLREC *reason = addparam(proc, "__ZQ_DLLREASON__", DT_UINTEGER);
    addparam(proc, "__ZQ_DLLRESERVED__", DT_ANYPTR);
    proc = SYMBNEWPROC(proc, { .alias = "DllMain", .type = DT_INTEGER, .attrib = ATTR_PUBLIC,
                               .conv = CALLCONV(env.stdcallconv), .options = SYMBOPT_DECLARE });

    ASTOPENPROC(proc);
    ASTAPPENDSTMT(ASTCREATEASSIGN(ASTPROCRESULTREF(proc, SYMBGETRESULTVAR(proc)), ASTCREATECONSTINT(1, DT_INTEGER)));
    SYMBOLREC *end = SYMBNEWLABEL();
    ASTAPPENDSTMT(ASTCREATEBOP(OP_NE, ASTCREATEVAR(reason->param.var),
                               ASTCREATECONSTINT(PROCESS_ATTACH, DT_UINTEGER), end, BOP_NONE));
    callmain();
    ASTAPPENDSTMT(ASTCREATELABEL(end));
    ASTCLOSEPROC();
}

static void makedllconstructor() {
    SYMBOLREC *proc = SYMBNEWPROC(SYMBALLOCPROCSYM(),
                                  { .alias = "__zq_DllMain_ctor", .attrib = ATTR_PRIVATE, .options = SYMBOPT_DECLARE });
    symbproc.modulectors.push_back(proc);
    ASTOPENPROC(proc);
    callmain();
    ASTCLOSEPROC();
}

void COREMAINBEGIN() {
    if( !env.mainmodule ) return beginmodlevelproc();
    beginmainproc();
    if( makesdll() && (env.targetbits & TARGET_WINDOWSCRT) ) makedllmain();
}

// READ begins with the module's own DATA.
static void beginconstructor() {
    symbproc.modulectors.push_back(env.mainproc);
    RTLCALLINITMODULE(env.place.procnode->left);
    if( ast.firstdata && ast.readsdata ) RTLCALLDATARESTORE(nullptr, env.place.procnode->left);
}

void COREMAINEND() {
    if( !env.mainmodule && !ASTISEMPTYBODY(env.place.procnode) ) beginconstructor();
    if( env.mainmodule && makesdll() && !(env.targetbits & TARGET_WINDOWSCRT) ) makedllconstructor();
    if( env.mainmodule && ast.firstdata ) RTLCALLDATARESTORE(nullptr, env.startupcall);
    // A program ends with its main procedure; a library stays loaded.
    ASTCLOSEPROC(env.mainmodule && !makesdll());
}
