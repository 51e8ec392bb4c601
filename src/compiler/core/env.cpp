// The compiler's environment: option words, and the tables of dialects, targets and processors.

#include "core/env.h"

#include "core/core.h"
#include "core/data-type.h"
#include "core/error.h"
#include "core/text.h"
#include "host/host.h"

#include <algorithm>
#include <iterator>

// One global record holds the settings, and constant tables turn an option's number into facts
// about a dialect, backend, system or processor. COREOPTIONSET stores a value and then recomputes
// the words derived from it, such as langbits and targetbits; processor facts have no such copy
// and are looked up at each query. COREOPTIONDEFAULTS has to run before other settings are made,
// since it wipes the options. COREENVRESET prepares the record for one pass over a module and
// leaves the options alone. A dialect directive goes through changelang, which stores the new
// dialect and has the module compiled again.
ENVREC env;

// ---- tables, their rows in the order of the enumerators

namespace {
struct LANGROW {
    std::string_view name;
    unsigned         features;  // LANG_*
};
}

// Shared by the three dialects other than "zq"; a bit added here reaches all of them.
static constexpr unsigned classicfeatures =
    LANG_CALL | LANG_LET | LANG_PERIODS | LANG_NUMBER_LABELS | LANG_DEFAULT_TYPES | LANG_SUFFIXES | LANG_METACOMMANDS |
    LANG_OPTION | LANG_RESUME;
// Shared by the dialects other than "qb". "deprecated" and "zqlite" combine both groups and differ
// in LANG_SCOPE against LANG_GOSUB.
static constexpr unsigned modernfeatures = LANG_RTL | LANG_NAMESPACE | LANG_EXTERN | LANG_OVERLOAD | LANG_INITIALISER;

static constexpr LANGROW langs[] = {
    { "zq",         modernfeatures | LANG_SCOPE | LANG_OPERATOR | LANG_CLASS | LANG_ONE_LINE_ERRORS | LANG_VAR },
    { "deprecated", modernfeatures | LANG_SCOPE | classicfeatures },
    { "zqlite",     modernfeatures | LANG_GOSUB | classicfeatures },
    { "qb",         LANG_GOSUB | classicfeatures },
};
// Catches a row too few or too many, but not two rows that changed places: the order has to be
// kept by hand, here and in the tables below.
static_assert(std::size(langs) == LANGID_COUNT);

namespace {
struct BACKENDROW {
    std::string_view name;
    unsigned         bits;  // BACKEND_*
};
}

// These bits are the starting point only; COREBACKENDAPPLY may take BACKEND_X87 away again.
static constexpr BACKENDROW backends[] = {
    { "gas",   BACKEND_PUSHESARGS | BACKEND_X87 | BACKEND_VECTORISES | BACKEND_PLAINJUMPTABLES | BACKEND_KEEPSRESULT | BACKEND_NOSTARTUP | BACKEND_LOCALTEMPS | BACKEND_NOBYTEPRODUCTS | BACKEND_INSTRUCTIONS },
    { "gcc",   BACKEND_TYPESFIRST | BACKEND_DECLARESINPLACE | BACKEND_RETURNSSTRUCTS | BACKEND_OWNRESULTS | BACKEND_CNAMES },
    { "llvm",  BACKEND_TYPESFIRST | BACKEND_RETURNSSTRUCTS | BACKEND_OWNRESULTS | BACKEND_NOSTARTUP },
    { "gas64", BACKEND_TYPESFIRST | BACKEND_HOMEAREA | BACKEND_NOSTARTUP | BACKEND_LOCALTEMPS | BACKEND_INSTRUCTIONS },
};
static_assert(std::size(backends) == BACKEND_COUNT);

namespace {
// mainname stands last and has a default, so a row names it only where the entry procedure is not
// "main", as "xbox" does.
struct SYSTEMROW {
    std::string_view name;
    std::string_view triple;  // what LLVM calls it, behind the processor
    DTBASE           wchartype;
    CALLCONV         defaultconv;
    CALLCONV         stdcallconv;
    unsigned         bits;  // TARGET_*
    std::string_view mainname = "main";
};
}

static constexpr unsigned TARGET_WINDOWS =
    TARGET_COFF | TARGET_RETURNINREGS | TARGET_EXPORT | TARGET_WINDOWSCALLS | TARGET_WINDOWSAPI | TARGET_SIZEDNAMES;
// TARGET_RETURNINFLTS is not part of the group, because "dragonfly" and "solaris" go without it;
// the other three add it in their rows.
static constexpr unsigned TARGET_BSD = TARGET_UNIX | TARGET_CALLEEPOPSHIDDEN | TARGET_RETURNINREGS | TARGET_ELF;

static constexpr SYSTEMROW systems[] = {
    { "win32",     "-w64-windows-gnu",    DT_USHORT, CALLCONV_STDCALL, CALLCONV_STDCALL,   TARGET_WINDOWS | TARGET_WINDOWSCRT | TARGET_WINDOWSTYPES | TARGET_CONVWORDS },
    { "cygwin",    "-pc-windows-cygnus",  DT_USHORT, CALLCONV_STDCALL, CALLCONV_STDCALL,   TARGET_WINDOWS | TARGET_UNIX },
    { "linux",     "-pc-linux-gnu",       DT_ULONG,  CALLCONV_CDECL,   CALLCONV_STDCALLMS, TARGET_ELF | TARGET_STACKALIGN16 | TARGET_CALLEEPOPSHIDDEN | TARGET_UNIX },
    { "dos",       "-pc-none-coff",       DT_UBYTE,  CALLCONV_CDECL,   CALLCONV_STDCALLMS, TARGET_COFF | TARGET_CALLEEPOPSHIDDEN | TARGET_COUNTSCALLS },
    { "xbox",      "-pc-windows-gnu",     DT_ULONG,  CALLCONV_STDCALL, CALLCONV_STDCALL,   TARGET_COFF | TARGET_RETURNINREGS | TARGET_SIZEDNAMES | TARGET_CONVWORDS, "XBoxStartup" },
    { "freebsd",   "-unknown-freebsd",    DT_ULONG,  CALLCONV_CDECL,   CALLCONV_STDCALLMS, TARGET_BSD | TARGET_RETURNINFLTS },
    { "dragonfly", "-unknown-dragonfly",  DT_ULONG,  CALLCONV_CDECL,   CALLCONV_STDCALLMS, TARGET_BSD },
    { "solaris",   "-pc-solaris",         DT_ULONG,  CALLCONV_CDECL,   CALLCONV_STDCALLMS, TARGET_BSD },
    { "openbsd",   "-unknown-openbsd",    DT_ULONG,  CALLCONV_CDECL,   CALLCONV_STDCALLMS, TARGET_BSD | TARGET_RETURNINFLTS },
    { "darwin",    "-apple-darwin",       DT_ULONG,  CALLCONV_CDECL,   CALLCONV_STDCALLMS, TARGET_MACHO | TARGET_STACKALIGN16 | TARGET_RETURNINREGS | TARGET_CALLEEPOPSHIDDEN | TARGET_UNIX },
    { "netbsd",    "-unknown-netbsd",     DT_ULONG,  CALLCONV_CDECL,   CALLCONV_STDCALLMS, TARGET_BSD | TARGET_RETURNINFLTS },
    { "js",        "",                    DT_USHORT, CALLCONV_CDECL,   CALLCONV_STDCALLMS, TARGET_RETURNINREGS | TARGET_CALLEEPOPSHIDDEN | TARGET_UNIX | TARGET_ALIGNEDONLY | TARGET_POSESASLINUX | TARGET_CLANG | TARGET_HIDESFRAMES | TARGET_STARTSLATE },
};
static_assert(std::size(systems) == TARGETSYS_COUNT);

namespace {
// One row per processor family. A processor's row points here, so what holds for all members of a
// family is kept once.
struct FAMILYROW {
    std::string_view name;
    std::string_view triple;   // what LLVM calls it
    std::string_view gccmode;  // makes a C compiler for several of them write its code
    CPUTYPE          defaultcpu;
    bool             divideszero;
    bool             needsalignment;
};
}

static constexpr FAMILYROW families[] = {
    { "x86",         "i686",        "-m32",  CPU_686,         false, false },
    { "x86_64",      "x86_64",      "-m64",  CPU_X86_64,      false, false },
    { "arm",         "arm",         "-marm", CPU_ARMV7_A,     true,  true },
    { "aarch64",     "aarch64",     "",      CPU_AARCH64,     true,  false },
    { "powerpc",     "powerpc",     "-m32",  CPU_POWERPC,     true,  false },
    { "powerpc64",   "powerpc64",   "-m64",  CPU_POWERPC64,   true,  false },
    { "powerpc64le", "powerpc64le", "-m64",  CPU_POWERPC64LE, true,  false },
    { "asmjs",       "",            "",      CPU_ASMJS,       true,  false },
};
static_assert(std::size(families) == FAMILY_COUNT);

namespace {
// Unlike in the other tables the name to search for is the second field. The initialisers go by
// position, so a swapped pair would compile and break both the lookup and the name given to the C
// compiler.
struct CPUROW {
    std::string_view gccname;  // where the C compiler calls it otherwise
    std::string_view name;
    CPUFAMILY        family;
    int              bits;
    bool             bigendian;
};
}

static constexpr CPUROW cpus[] = {
    { "i386",     "386",           FAMILY_X86,         32, false },
    { "i486",     "486",           FAMILY_X86,         32, false },
    { "i586",     "586",           FAMILY_X86,         32, false },
    { "i686",     "686",           FAMILY_X86,         32, false },
    { "",         "athlon",        FAMILY_X86,         32, false },
    { "",         "athlon-xp",     FAMILY_X86,         32, false },
    { "",         "athlon-fx",     FAMILY_X86,         32, false },
    { "",         "k8-sse3",       FAMILY_X86,         32, false },
    { "",         "pentium-mmx",   FAMILY_X86,         32, false },
    { "",         "pentium2",      FAMILY_X86,         32, false },
    { "",         "pentium3",      FAMILY_X86,         32, false },
    { "",         "pentium4",      FAMILY_X86,         32, false },
    { "prescott", "pentium4-sse3", FAMILY_X86,         32, false },
    { "",         "x86-64",        FAMILY_X86_64,      64, false },
    { "armv6+fp", "armv6",         FAMILY_ARM,         32, false },
    { "armv7-a+fp", "armv7-a",     FAMILY_ARM,         32, false },
    { "armv8-a",  "aarch64",       FAMILY_AARCH64,     64, false },
    { "",         "powerpc",       FAMILY_POWERPC,     32, true },
    { "",         "powerpc64",     FAMILY_POWERPC64,   64, true },
    { "",         "powerpc64le",   FAMILY_POWERPC64LE, 64, false },
    { "",         "asmjs",         FAMILY_ASMJS,       32, false },
};
static_assert(std::size(cpus) == CPU_COUNT);

// Works for any table whose rows have a name. The index it returns is also the enumerator's value,
// which is why the row order matters. The comparison is exact, upper and lower case included, and
// -1 means that no row has the name.
template<class ROW, size_t N>
static int rowofname(const ROW (&table)[N], std::string_view name) {
    for( size_t i = 0; i < N; i++ ) {
        if( table[i].name == name ) return int(i);
    }
    return -1;
}

static int targetsystem() { return int(env.options[OPT_TARGET_SYSTEM]); }
// There is no range check, so OPT_CPU_TYPE must hold the number of a row. The -1 of a failed
// lookup must not be stored in it.
static const CPUROW &targetcpu() { return cpus[env.options[OPT_CPU_TYPE]]; }

// ---- options

static void CORELANGAPPLY() { env.langbits = langs[env.options[OPT_LANG]].features; }
static void COREBACKENDAPPLY() {
    // Starts again from the table, so the x87 bit comes back when OPT_FPU is set to something
    // other than FPU_SSE later.
    env.backendbits = backends[env.options[OPT_BACKEND]].bits;
    if( env.options[OPT_FPU] == FPU_SSE ) env.backendbits &= ~unsigned(BACKEND_X87);
}

static void CORETARGETAPPLY() {
    const SYSTEMROW &row = systems[targetsystem()];
    env.targetname = row.name;
    env.wchartype = row.wchartype;
    // True for "win32", "cygwin" and "js". A one-byte type, as on "dos", gives false just like a
    // four-byte one.
    env.wchar2bytes = row.wchartype == DT_USHORT;
    env.defaultconv = row.defaultconv;
    env.stdcallconv = row.stdcallconv;
    env.targetbits = row.bits;
    // The option can only add the bit. Switching it off leaves a system such as "freebsd" with the
    // bit from its own row.
    if( env.options[OPT_RETURN_IN_FLTS] ) env.targetbits |= TARGET_RETURNINFLTS;
}

void COREOPTIONDEFAULTS() {
    env.defines.clear();
    env.preincludes.clear();
    env.incdirs.clear();

    // Has to come before the single defaults, which it would wipe out. OPT_LANG is not set below
    // and so stays 0, the row of "zq".
    std::fill(std::begin(env.options), std::end(env.options), 0);
    env.options[OPT_BACKEND] = BACKEND_GCC;
    env.options[OPT_TARGET_SYSTEM] = HOSTSYSTEM;
    env.options[OPT_CPU_TYPE] = HOSTCPU;
    env.options[OPT_CMDLINE_LANG] = LANGID_NONE;
    env.options[OPT_WARNING_LEVEL] = 1;
    env.options[OPT_SHOW_ERROR_LINE] = true;
    env.options[OPT_MAX_ERRORS] = 10;
    env.options[OPT_OBJINFO] = true;

    // The one place here that forgets restartdone as a whole; COREENVRESET keeps it between
    // passes.
    env.restartrequested = env.restartaccepted = env.restartdone = 0;
    env.modulenumber = 0;
    // The defaults were written straight into the array, past COREOPTIONSET, so the derived words
    // have to be brought up to date here.
    CORELANGAPPLY();
    COREBACKENDAPPLY();
    CORETARGETAPPLY();
}

// A negative size asks for the default, unless one was set before.
static void setstacksize(int64_t size) {
    constexpr int64_t KB = 1024;
    int64_t &current = env.options[OPT_STACK_SIZE];
    // A size of 10000 is raised to 65536 on a 64-bit target and to 32768 on others. A size of -1
    // gives 2 MB or 1 MB while nothing is set, and leaves an earlier size alone. The limits follow
    // the processor of the moment, so that has to be chosen before the stack size.
    if( size >= 0 ) current = std::max(size, CORETARGET64BIT() ? 64 * KB : 32 * KB);
    else if( current == 0 ) current = CORETARGET64BIT() ? 2048 * KB : 1024 * KB;
}

void COREOPTIONSET(OPTIONID option, int64_t value) {
    // The cast turns a negative number into a huge one, so one comparison rejects both ends.
    if( unsigned(option) >= OPT_COUNT ) return;
    if( option == OPT_STACK_SIZE ) return setstacksize(value);

    // Stored before the words are derived, because the apply functions read the array and not the
    // argument. OPT_CPU_TYPE needs no such step: its row is looked up each time.
    env.options[option] = value;
    if( option == OPT_TARGET_SYSTEM || option == OPT_RETURN_IN_FLTS ) CORETARGETAPPLY();
    if( option == OPT_LANG ) CORELANGAPPLY();
    if( option == OPT_BACKEND || option == OPT_FPU ) COREBACKENDAPPLY();
}

static void changelang(int64_t lang) {
    // Comes before all other tests, so naming the current dialect again is accepted anywhere. That
    // is also how the directive passes quietly in the second pass, when the dialect is already in
    // force.
    if( lang == env.options[OPT_LANG] ) return;
    if( env.place.scope != 0 ) {
        // Inside the main procedure a scope other than 0 means an open block; otherwise the
        // directive stands in a procedure. The scope decides that it is an error, this only which
        // one.
        const bool inmain = env.place.proc == env.mainproc;
        ERRPOSTTOKEN(inmain ? ERR_ILLEGAL_INSIDE_COMPOUND_STATEMENT : ERR_ILLEGAL_INSIDE_FUNCTIONS);
        return;
    }
    if( env.options[OPT_LANG_FORCED] ) return ERRWARNHERE(WARN_COMMAND_LINE_OPTION_OVERRIDES_DIRECTIVE);
    // Reached when a source names a second, different dialect after the restart for the first.
    // Without this test two such directives could send the module round for ever.
    if( env.restartdone & RESTART_LANG ) return ERRWARNHERE(WARN_DIRECTIVE_IGNORED_AFTER_FIRST_PASS);

    // The module is compiled again from its first line; until then nothing more is reported.
    COREOPTIONSET(OPT_LANG, lang);
    // The request has to come first, since only requested kinds are accepted. restartdone was
    // tested above, so the acceptance succeeds and COREKEEPGOING turns false.
    CORERESTARTREQUEST(RESTART_LANG);
    CORERESTARTACCEPT(RESTART_LANG);
    ERRMUTE();
}

// A source may change just these two options. Another one here is a mistake in the compiler, not
// in the source, and is reported as an internal error.
void COREOPTIONDIRECTIVE(OPTIONID option, int64_t value) {
    if( option == OPT_MS_BITFIELDS ) COREOPTIONSET(option, value);
    else if( option == OPT_LANG ) changelang(value);
    else ERRPOSTINTERNAL("COREOPTIONDIRECTIVE");
}

// These three lists keep the order of the calls and also keep duplicates. They last until
// COREOPTIONDEFAULTS, over all passes.
void COREINCDIRADD(std::string_view folder) { env.incdirs.emplace_back(folder); }
void COREDEFINEADD(std::string_view text) { env.defines.emplace_back(text); }
void COREPREINCLUDEADD(std::string_view file) { env.preincludes.emplace_back(file); }

// ---- dialects and backends

unsigned CORELANGFEATURES(int lang) { return langs[lang].features; }
std::string_view CORELANGNAME(int lang) { return langs[lang].name; }
// Lower-casing first makes "QB" find row 3. An unknown name gives -1, which must not be handed to
// CORELANGNAME or CORELANGFEATURES, as they index without a check.
int CORELANGFROMNAME(std::string_view name) { return rowofname(langs, TXTLOWERCOPY(name)); }
std::string_view COREBACKENDNAME() { return backends[env.options[OPT_BACKEND]].name; }

// ---- targets

bool COREMETHODSARETHISCALL() {
    // TARGET_WINDOWSTYPES is set for "win32" but not for "cygwin", so of the systems in the table
    // only the first can answer yes, and only with a 32-bit processor.
    return (env.targetbits & TARGET_WINDOWSTYPES) && !CORETARGET64BIT() && !env.options[OPT_NO_THISCALL];
}

std::string_view COREMAINNAME() { return systems[targetsystem()].mainname; }

// "win64", "linux-x86_64"
static std::string CORETARGETNAMEOF(int system, int cpu) {
    CPUFAMILY family = cpus[cpu].family;
    std::string name(systems[system].name);
    // On these three systems x86 goes without saying, so the name stays "win32" or "dos".
    // Elsewhere the family is added, as in "linux-x86"; other processors on Windows give names
    // like "win32-aarch64".
    if( family == FAMILY_X86 && (system == TARGETSYS_WIN32 || system == TARGETSYS_DOS || system == TARGETSYS_XBOX) )
        return name;
    if( family == FAMILY_X86_64 && system == TARGETSYS_WIN32 ) return "win64";
    return name + "-" + std::string(families[family].name);
}

std::string CORETARGETNAME() { return CORETARGETNAMEOF(targetsystem(), int(env.options[OPT_CPU_TYPE])); }
std::string COREHOSTTARGETNAME() { return CORETARGETNAMEOF(HOSTSYSTEM, HOSTCPU); }
int COREOSFROMNAME(std::string_view name) { return rowofname(systems, name); }

static int COREFAMILYFROMNAME(std::string_view name) { return rowofname(families, name); }

int COREFAMILYDEFAULTCPU(std::string_view family) {
    int row = COREFAMILYFROMNAME(family);
    // The lookup may fail, so the row is tested before it is used as an index. "arm" gives
    // CPU_ARMV7_A.
    return row < 0 ? -1 : int(families[row].defaultcpu);
}

int CORECPUFROMARCH(std::string_view name) {
    if( name == "native" ) return HOSTCPU;
    if( name == "32" ) return CPU_686;
    // The table spells this processor "x86-64", so the spellings with an underscore and "amd64"
    // have to be caught before the search. The search uses the name column: "386" is found, "i386"
    // is not.
    if( name == "64" || name == "x86_64" || name == "amd64" ) return CPU_X86_64;
    return rowofname(cpus, name);
}

std::string_view CORECPUNAME() { return targetcpu().name; }
// "686" becomes "i686", while "athlon" has no other name and is passed on as it is.
std::string_view COREGCCARCHNAME() { return targetcpu().gccname.empty() ? targetcpu().name : targetcpu().gccname; }
std::string_view COREGCCMODE() { return families[targetcpu().family].gccmode; }
bool CORECPUDIVIDESZERO() { return families[targetcpu().family].divideszero; }
bool CORECPUNEEDSALIGNMENT() { return families[targetcpu().family].needsalignment; }
std::string CORELLVMTRIPLE() {
    const std::string_view system = systems[targetsystem()].triple;
    // Usually the two halves are just joined, as in "x86_64-pc-linux-gnu". Only ARM on Linux goes
    // on below and gives, for example, "armv7-pc-linux-gnueabihf".
    if( targetcpu().family != FAMILY_ARM || targetsystem() != TARGETSYS_LINUX )
        return std::string(families[targetcpu().family].triple).append(system);
    // There it also tells the version, and that reals travel in their own registers.
    const bool isold = env.options[OPT_CPU_TYPE] == CPU_ARMV6;
    return std::string(isold ? "armv6" : "armv7").append(system).append("eabihf");
}
bool COREGENERATORCOUNTS() {
    // Only on x86 the profiler finds out by itself who called. For web pages there is none, and the linker says so.
    const bool istold = !CORETARGETX86() && CORECPUFAMILY() != FAMILY_ASMJS;
    // "dos" gets its yes from the second half: it runs on x86, so istold is false there, but its
    // row has TARGET_COUNTSCALLS.
    return istold || (env.targetbits & TARGET_COUNTSCALLS);
}
CPUFAMILY CORECPUFAMILY() { return targetcpu().family; }
bool CORETARGETX86() { return CORECPUFAMILY() == FAMILY_X86 || CORECPUFAMILY() == FAMILY_X86_64; }
int CORETARGETBITS() { return targetcpu().bits; }
bool CORETARGET64BIT() { return targetcpu().bits == 64; }
bool CORETARGETBIGENDIAN() { return targetcpu().bigendian; }
int COREHOSTBITS() { return cpus[HOSTCPU].bits; }
// "js" has none of the three format bits, so a no from two of these questions does not imply a yes
// from the third.
bool CORETARGETELF() { return env.targetbits & TARGET_ELF; }
bool CORETARGETCOFF() { return env.targetbits & TARGET_COFF; }
bool CORETARGETMACHO() { return env.targetbits & TARGET_MACHO; }

bool COREARGSINMEMORY() {
    // "gas" answers yes on every system, "gas64" only with the Windows calling rules, and "gcc"
    // and "llvm" never.
    return (env.backendbits & BACKEND_PUSHESARGS)
           || ((env.backendbits & BACKEND_HOMEAREA) && (env.targetbits & TARGET_WINDOWSCALLS));
}

static VALISTKIND compilervalist() {
    switch( CORECPUFAMILY() ) {
    // The same processor has two forms: a plain pointer under the Windows calling rules, a record
    // elsewhere.
    case FAMILY_X86_64:  return env.targetbits & TARGET_WINDOWSCALLS ? VALIST_BUILTIN_POINTER : VALIST_X86_64_RECORD;
    case FAMILY_AARCH64: return VALIST_AARCH64_RECORD;
    case FAMILY_ARM:     return VALIST_ARM_RECORD;
    default:             return VALIST_BUILTIN_POINTER;
    }
}

VALISTKIND COREVALISTKIND() {
    // A backend that pushes its arguments can walk them with a pointer, so the processor is not
    // asked at all.
    const VALISTKIND kind = env.backendbits & BACKEND_PUSHESARGS ? VALIST_POINTER : compilervalist();
    // The option replaces the built-in pointer only. On 64-bit Windows it gives VALIST_POINTER,
    // while the record used on 64-bit Linux stays a record.
    return kind == VALIST_BUILTIN_POINTER && env.options[OPT_VALIST_AS_PTR] ? VALIST_POINTER : kind;
}

// ---- the module

static LITERALTYPES literaltypes() {
    if( COREOPTIONGET(OPT_LANG) == LANGID_QB )
        return { DT_SHORT, DT_SHORT, DT_USHORT, DT_LONG, DT_ULONG, DT_LONGINT, DT_ULONGINT, DT_SINGLE };
    // The targets differ only in the last pair of integer types: DT_INTEGER fills it on 64 bits,
    // DT_LONGINT and DT_ULONGINT on the others. The dialect is tested first, so "qb" gets the same
    // types everywhere.
    if( CORETARGET64BIT() )
        return { DT_INTEGER, DT_INTEGER, DT_UINTEGER, DT_INTEGER, DT_UINTEGER, DT_INTEGER, DT_UINTEGER, DT_DOUBLE };
    return { DT_INTEGER, DT_INTEGER, DT_UINTEGER, DT_INTEGER, DT_UINTEGER, DT_LONGINT, DT_ULONGINT, DT_DOUBLE };
}

static bool targetunderscore() {
    switch( COREOPTIONGET(OPT_TARGET_SYSTEM) ) {
    case TARGETSYS_DOS:
    case TARGETSYS_XBOX:
    case TARGETSYS_DARWIN: return true;
    case TARGETSYS_WIN32:
    case TARGETSYS_CYGWIN: return !CORETARGET64BIT();
    default:               return false;
    }
}

void COREENVRESET(std::string_view entry, int number) {
    HASHSTRSETCLEAR(env.libraries);
    HASHSTRSETCLEAR(env.librarypaths);
    // restartdone is left out, because the pass that a restart began must still know which kinds
    // were used up.
    env.restartrequested = env.restartaccepted = 0;
    env.includedepth     = 0;
    env.mainproc         = nullptr;
    env.stmtcount        = 0;
    // Resets the whole position at once. changelang relies on a scope of 0 at the top of a module;
    // a value left from a stopped pass would make it reject the directive.
    env.place            = {};
    env.startupcall      = nullptr;
    env.entry            = entry;
    env.modulenumber     = number;

    // Read from the options, which a restart may have changed since the last pass; the settings
    // below that depend on the dialect must be derived after that.
    const int64_t lang = COREOPTIONGET(OPT_LANG);
    env.explicitvars   = lang == LANGID_ZQ;
    env.literals       = literaltypes();
    env.passing        = PASSING_BYREF;
    env.publicprocs    = true;
    env.escapes        = false;
    env.dynamicarrays  = false;
    env.arraybase      = 0;
    env.gosub          = lang == LANGID_QB;
    env.objinfobegun   = false;
    env.underscore     = targetunderscore();
    env.pointersize    = 0;  // the data types set it
}
