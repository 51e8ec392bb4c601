// Reading the command line.
//
// The table of options says which take a value, which a source may give in #cmdline, and what has to
// start again when it does. What each option does stands in DRVHANDLEOPTION, in the same order.

#include "drv-options.h"

#include "core-env.h"
#include "core-error.h"
#include "core-path.h"
#include "core-text.h"
#include "core-version.h"
#include "core.h"
#include "drv-files.h"
#include "drv.h"
#include "host/host.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <limits>

// ---- options

enum DRVOPTION : int {
    // The values are indices into `options`, so this list and that table must keep the same order.
    // Names that differ only in case there need a name of their own here: "C" is ARG_KEEP_OBJECTS,
    // "O" is ARG_OPTIMISE, and "r", "R", "rr" and "RR" are the four from ARG_ONLY_BACKEND to
    // ARG_KEEP_ASM.
    ARG_A, ARG_ARCH, ARG_ASM, ARG_B, ARG_BUILDPREFIX, ARG_C, ARG_KEEP_OBJECTS, ARG_D, ARG_DLL, ARG_DYLIB, ARG_E,
    ARG_EARRAY, ARG_EASSERT, ARG_EDEBUG, ARG_EDEBUGINFO, ARG_ELOCATION, ARG_ENULLPTR, ARG_EUNWIND, ARG_ENTRY,
    ARG_EX, ARG_EXX, ARG_EXPORT, ARG_FORCELANG, ARG_FPMODE, ARG_FPU, ARG_G, ARG_GEN, ARG_HELP, ARG_I, ARG_INCLUDE,
    ARG_L, ARG_LANG, ARG_LIB, ARG_M, ARG_MAP, ARG_MAXERR, ARG_MT, ARG_NODEFLIBS, ARG_NOERRLINE, ARG_NOLIB,
    ARG_NOOBJINFO, ARG_NOSTRIP, ARG_O, ARG_OPTIMISE, ARG_P, ARG_PIC, ARG_PP, ARG_PREFIX, ARG_PRINT, ARG_PROFILE,
    ARG_ONLY_BACKEND, ARG_KEEP_BACKEND, ARG_ONLY_ASM, ARG_KEEP_ASM, ARG_S, ARG_SHOWINCLUDES, ARG_STATIC, ARG_STRIP,
    ARG_T, ARG_TARGET, ARG_TITLE, ARG_V, ARG_VEC, ARG_VERSION, ARG_W, ARG_WA, ARG_WC, ARG_WL, ARG_X, ARG_Z,
    ARG_COUNT
};

// Bits, to be joined with |. MODULE and BUILD have an effect only beside SOURCE, because
// DRVAPPLYARG refuses an option without SOURCE in #cmdline before it looks at them.
enum : unsigned {
    NONE   = 0,
    VALUE  = 1,  // the next argument is its value
    SOURCE = 2,  // allowed in #cmdline
    MODULE = 4,  // there, it starts the module again
    BUILD  = 8,  // there, it starts the whole build again
};

// `name` stands without its dash and is compared with case, so "c" and "C" are two options.
struct OPTIONROW {
    std::string_view name;
    unsigned         flags;
};

// Row n belongs to DRVOPTION value n. "help" and "print" are the rows without SOURCE, so #cmdline
// cannot give them. An option can carry both MODULE and BUILD, as "arch" does, and then asks for
// both restarts.
static constexpr OPTIONROW options[] = {
    { "a",           VALUE | SOURCE },
    { "arch",        VALUE | SOURCE | MODULE | BUILD },
    { "asm",         VALUE | SOURCE | BUILD },
    { "b",           VALUE | SOURCE },
    { "buildprefix", VALUE | SOURCE | BUILD },
    { "c",           SOURCE | MODULE },
    { "C",           SOURCE },
    { "d",           VALUE | SOURCE | BUILD },
    { "dll",         SOURCE | MODULE | BUILD },
    { "dylib",       SOURCE | MODULE | BUILD },
    { "e",           SOURCE | MODULE },
    { "earray",      SOURCE | MODULE },
    { "eassert",     SOURCE | MODULE },
    { "edebug",      SOURCE | MODULE },
    { "edebuginfo",  SOURCE | MODULE },
    { "elocation",   SOURCE | MODULE },
    { "enullptr",    SOURCE | MODULE },
    { "eunwind",     SOURCE | MODULE },
    { "entry",       VALUE | SOURCE | MODULE | BUILD },
    { "ex",          SOURCE | MODULE },
    { "exx",         SOURCE | MODULE },
    { "export",      SOURCE | MODULE },
    { "forcelang",   VALUE | SOURCE | MODULE },
    { "fpmode",      VALUE | SOURCE | MODULE | BUILD },
    { "fpu",         VALUE | SOURCE | MODULE | BUILD },
    { "g",           SOURCE | MODULE },
    { "gen",         VALUE | SOURCE | MODULE | BUILD },
    { "help",        NONE },
    { "i",           VALUE | SOURCE | MODULE | BUILD },
    { "include",     VALUE | SOURCE | MODULE | BUILD },
    { "l",           VALUE | SOURCE },
    { "lang",        VALUE | SOURCE | MODULE },
    { "lib",         SOURCE | MODULE | BUILD },
    { "m",           VALUE | SOURCE | MODULE | BUILD },
    { "map",         VALUE | SOURCE },
    { "maxerr",      VALUE | SOURCE },
    { "mt",          SOURCE | MODULE },
    { "nodeflibs",   SOURCE },
    { "noerrline",   SOURCE },
    { "nolib",       VALUE | SOURCE },
    { "noobjinfo",   SOURCE },
    { "nostrip",     SOURCE },
    { "o",           VALUE | SOURCE | MODULE | BUILD },
    { "O",           VALUE | SOURCE },
    { "p",           VALUE | SOURCE },
    { "pic",         SOURCE | BUILD },
    { "pp",          SOURCE | BUILD },
    { "prefix",      VALUE | SOURCE | BUILD },
    { "print",       VALUE },
    { "profile",     SOURCE | MODULE | BUILD },
    { "r",           SOURCE | MODULE },
    { "R",           SOURCE | MODULE },
    { "rr",          SOURCE | MODULE },
    { "RR",          SOURCE | MODULE },
    { "s",           VALUE | SOURCE },
    { "showincludes",SOURCE | BUILD },
    { "static",      SOURCE },
    { "strip",       SOURCE },
    { "t",           VALUE | SOURCE },
    { "target",      VALUE | SOURCE | MODULE | BUILD },
    { "title",       VALUE | SOURCE },
    { "v",           SOURCE },
    { "vec",         VALUE | SOURCE | MODULE | BUILD },
    { "version",     SOURCE },
    { "w",           VALUE | SOURCE },
    { "Wa",          VALUE | SOURCE },
    { "Wc",          VALUE | SOURCE },
    { "Wl",          VALUE | SOURCE },
    { "x",           VALUE | SOURCE },
    { "z",           VALUE | SOURCE | MODULE | BUILD },
};
// Catches a row or a name that was added on one side only. Two rows swapped still pass, and each
// name would then do the other's work.
static_assert(std::size(options) == ARG_COUNT);

// ---- target

struct SYSTEMPART {
    // Looked for anywhere in the value, so "mingw" also fits "mingw32".
    std::string_view part;
    TARGETSYSTEM     system;
};

// The whole text before the first dash of a triplet, not a part of it: "i686" in
// "i686-pc-linux-gnu".
struct CPUNAME {
    std::string_view name;
    CPUTYPE          cpu;
};

// A name that stands for a system and a CPU at once, so it needs no dash.
struct TARGETNAME {
    std::string_view name;
    TARGETSYSTEM     system;
    CPUTYPE          cpu;
};

// Parts of triplets such as "x86_64-w64-mingw32"; the first that occurs decides.
static constexpr SYSTEMPART systemparts[] = {
    { "linux",      TARGETSYS_LINUX },
    { "mingw",      TARGETSYS_WIN32 },
    { "djgpp",      TARGETSYS_DOS },
    { "msdosdjgpp", TARGETSYS_DOS },
    { "cygwin",     TARGETSYS_CYGWIN },
    { "darwin",     TARGETSYS_DARWIN },
    { "freebsd",    TARGETSYS_FREEBSD },
    { "dragonfly",  TARGETSYS_DRAGONFLY },
    { "solaris",    TARGETSYS_SOLARIS },
    { "netbsd",     TARGETSYS_NETBSD },
    { "openbsd",    TARGETSYS_OPENBSD },
    { "xbox",       TARGETSYS_XBOX },
};

// Several spellings may lead to one CPU: "amd64" and "x86_64" both give CPU_X86_64, and a bare
// "arm" gives CPU_ARMV7_A. Names must stay unique, since the loop in parsetarget does not stop at
// a match and the last one would win.
static constexpr CPUNAME cpunames[] = {
    { "i386",        CPU_386 },
    { "i486",        CPU_486 },
    { "i586",        CPU_586 },
    { "i686",        CPU_686 },
    { "x86",         CPU_686 },
    { "x86_64",      CPU_X86_64 },
    { "amd64",       CPU_X86_64 },
    { "armv6",       CPU_ARMV6 },
    { "armv7a",      CPU_ARMV7_A },
    { "arm",         CPU_ARMV7_A },
    { "aarch64",     CPU_AARCH64 },
    { "ppc",         CPU_POWERPC },
    { "powerpc",     CPU_POWERPC },
    { "ppc64",       CPU_POWERPC64 },
    { "powerpc64",   CPU_POWERPC64 },
    { "ppc64le",     CPU_POWERPC64LE },
    { "powerpc64le", CPU_POWERPC64LE },
};

// "win32" and "win64" are one system, TARGETSYS_WIN32, and differ only in the CPU. The names are
// in lower case because they are compared with a lower-case copy of the value.
static constexpr TARGETNAME targetnames[] = {
    { "win32",     TARGETSYS_WIN32,     CPU_686 },
    { "win64",     TARGETSYS_WIN32,     CPU_X86_64 },
    { "dragonfly", TARGETSYS_DRAGONFLY, CPU_X86_64 },
    { "solaris",   TARGETSYS_SOLARIS,   CPU_X86_64 },
    { "dos",       TARGETSYS_DOS,       CPU_686 },
    { "xbox",      TARGETSYS_XBOX,      CPU_686 },
    { "cygwin",    TARGETSYS_CYGWIN,    CPU_X86_64 },
    { "darwin",    TARGETSYS_DARWIN,    CPU_X86_64 },
    { "freebsd",   TARGETSYS_FREEBSD,   CPU_X86_64 },
    { "linux",     TARGETSYS_LINUX,     CPU_X86_64 },
    { "netbsd",    TARGETSYS_NETBSD,    CPU_X86_64 },
    { "openbsd",   TARGETSYS_OPENBSD,   CPU_X86_64 },
};

// "win64", "linux-x86_64" or "i686-pc-linux-gnu"; -1 for what the value does not say.
static void parsetarget(std::string_view value, int &system, int &cpu) {
    // Both start as unknown, so each way out below leaves a definite answer even for a part that
    // was not found.
    system = cpu = CHOICE_NONE;
    const std::string lower = TXTLOWERCOPY(value);
    for( const TARGETNAME &row : targetnames ) {
        if( row.name != lower ) continue;
        system = row.system;
        cpu    = row.cpu;
        return;
    }
    // Next, a system and a CPU with a dash between: "linux-x86_64" has its dash at 5 and splits
    // into "linux" and "x86_64". The first dash counts, so anything after a second one stays in
    // the CPU half.
    const size_t dash = lower.find('-');
    if( dash != lower.npos ) {
        system = COREOSFROMNAME(lower.substr(0, dash));
        cpu    = COREFAMILYDEFAULTCPU(lower.substr(dash + 1));
    }
    // One half understood is enough to stop here. The value is then not tried as a triplet, and
    // settarget refuses it if the other half is missing.
    if( system != CHOICE_NONE || cpu != CHOICE_NONE ) return;

    // Last, a triplet: "i686-pc-linux-gnu" contains "linux" and gives TARGETSYS_LINUX. The rows
    // are tried in table order, wherever the part stands in the value.
    for( const SYSTEMPART &row : systemparts ) {
        if( value.find(row.part) == value.npos ) continue;
        system = row.system;
        break;
    }
    // Without a dash no CPU is named, so "mingw32" leaves with a system and no CPU. Going on would
    // make substr(0, npos) take the whole value as a CPU name.
    if( dash == lower.npos ) return;
    // In "x86_64-w64-mingw32" the dash is at 6, and the text before it gives CPU_X86_64.
    for( const CPUNAME &row : cpunames )
        if( row.name == value.substr(0, dash) ) cpu = row.cpu;
}

// Takes a target only when system and CPU are both known; half a target is refused, and the
// message gets the value as it was written.
static void settarget(std::string_view value, bool fromsource) {
    int system, cpu;
    parsetarget(value, system, cpu);
    // This relies on DRVBADOPTION not coming back: otherwise CHOICE_NONE would go into the options
    // below as if it were a system or a CPU.
    if( system == CHOICE_NONE || cpu == CHOICE_NONE ) DRVBADOPTION(value, fromsource);
    COREOPTIONSET(OPT_TARGET_SYSTEM, system);
    // The CPU that belongs to the target. One from -arch waits in drv.cpu and replaces it in
    // DRVFINISHOPTIONS, whichever of the two options came first.
    COREOPTIONSET(OPT_CPU_TYPE, cpu);
}

// ---- what each option does

static int matchoption(std::string_view name) {
    // The caller has cut off one dash, so these two are "--version" and "--help". No other option
    // may be written with two.
    if( name == "-version" ) return ARG_VERSION;
    if( name == "-help" ) return ARG_HELP;
    // The position of the row is the DRVOPTION value. Only a whole name fits, so "g" is not taken
    // for the start of "gen".
    for( int option = 0; option < ARG_COUNT; option++ )
        if( options[option].name == name ) return option;
    return CHOICE_NONE;
}

// A number as the language reads it from a text: blanks, a sign, then decimal digits, or &H, &O or &B
// and theirs. What is no number is 0.
static int numericvalue(std::string_view text) {
    // For a text of blanks alone find_first_not_of gives npos, and removing that many characters
    // is undefined. min turns it into the full length and leaves an empty text, which ends as 0.
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    // The sign is taken off by hand because from_chars reads no plus, and no minus for an unsigned
    // type. A second sign therefore fails there: "--5" is 0.
    const bool negative = text.starts_with('-');
    if( negative || text.starts_with('+') ) text.remove_prefix(1);

    int base = 10;
    // The size test keeps text[1] inside the text. A lone "&" goes on in base 10 and fails in
    // from_chars, which gives 0.
    if( text.size() > 1 && text[0] == '&' ) {
        switch( text[1] ) {
        case 'H': case 'h': base = 16; break;
        case 'O': case 'o': base = 8; break;
        case 'B': case 'b': base = 2; break;
        default:            return 0;
        }
        // Drops the prefix: "&HFF" leaves "FF" in base 16, which is 255.
        text.remove_prefix(2);
    }
    uint64_t value = 0;
    // Reading stops at the first character that is no digit in this base, so "12abc" is 12. No
    // digit at all, or a value too large for 64 bits, gives 0.
    if( std::from_chars(text.data(), text.data() + text.size(), value, base).ec != std::errc() ) return 0;
    // The low 32 bits are kept. "-1" becomes 0 - 1 = 2^64 - 1, as unsigned arithmetic wraps, and
    // its low half is -1 as an int. "&HFFFFFFFF" gives -1 as well, and "4294967297" gives 1.
    return int(uint32_t(negative ? 0 - value : value));
}

// Only switches things on. That lets -e, -ex, -exx and the single checks be mixed in any order,
// each adding to what the others set.
static void setoptions(std::initializer_list<OPTIONID> ids) {
    for( OPTIONID id : ids ) COREOPTIONSET(id, true);
}

// The index of the value in a row of words; a value that is none of them ends the run.
static int choose(std::string_view value, std::initializer_list<std::string_view> words, std::string_view given, bool fromsource) {
    // Callers use the position as an enum value or an index, so the order of their words carries
    // meaning. `value` may be a copy in one case, made for this comparison, while `given` is the
    // user's own spelling for the message.
    const auto found = std::find(words.begin(), words.end(), value);
    if( found == words.end() ) DRVBADOPTION(given, fromsource);
    return int(found - words.begin());
}

// Sets the dialect for -lang and, with `force`, for -forcelang. The name is checked before
// anything else, so a wrong one is refused even where the option would be ignored.
static void setlang(std::string_view name, bool force, bool fromsource) {
    const int lang = CORELANGFROMNAME(name);
    if( lang == LANGID_NONE ) DRVBADOPTION(name, fromsource);
    // Once a dialect is forced, a later -lang is dropped without a word, and a -forcelang from
    // #cmdline is dropped with a warning. A second -forcelang on the command line gets past this
    // test and replaces the first.
    if( COREOPTIONGET(OPT_LANG_FORCED) && (!force || fromsource) ) {
        if( force ) ERRWARNHERE(WARN_COMMAND_LINE_OPTION_OVERRIDES_DIRECTIVE);
        return;
    }
    COREOPTIONSET(OPT_LANG, lang);
    if( force ) COREOPTIONSET(OPT_LANG_FORCED, true);
    // The driver's own copy beside OPT_LANG; both are set here so that they agree.
    drv.lang = lang;
    // A dialect from #cmdline is noted a second time under an option of its own, which one from
    // the command line leaves alone.
    if( fromsource ) COREOPTIONSET(OPT_CMDLINE_LANG, lang);
}

// Two things are set here: a mask of single warnings in OPT_PEDANTIC and a level in
// OPT_WARNING_LEVEL. A word may touch either or both, a number only the level.
static void setwarnings(std::string_view value) {
    // UNCHANGED is negative, so the test at the end skips it and the old level stays.
    constexpr int ALL = 0, NO_WARNING = 4, UNCHANGED = -1;
    struct WARNINGROW {
        std::string_view name;
        unsigned         bits;
        int              level;
    };
    // "constness" and "funcptr" also set the level to ALL, while the other single warnings only
    // add their bit. "none" has no bits: it sets the level but clears no bit that an earlier -w
    // has set.
    static constexpr WARNINGROW warnings[] = {
        { "all",        0,                   ALL },
        { "none",       0,                   NO_WARNING },
        { "param",      PEDANTIC_PARAM,      UNCHANGED },
        { "escape",     PEDANTIC_ESCAPE,     UNCHANGED },
        { "next",       PEDANTIC_NEXT,       UNCHANGED },
        { "signedness", PEDANTIC_SIGNEDNESS, UNCHANGED },
        { "constness",  PEDANTIC_CONSTNESS,  ALL },
        { "funcptr",    PEDANTIC_FUNCPTR,    ALL },
        { "suffix",     PEDANTIC_SUFFIX,     UNCHANGED },
        { "error",      PEDANTIC_ERROR,      UNCHANGED },
        { "upcast",     PEDANTIC_UPCAST,     UNCHANGED },
    };
    // What -w pedantic leaves out. Each of these has a row above and can be asked for by its word.
    constexpr unsigned NOT_PEDANTIC =
        PEDANTIC_NEXT | PEDANTIC_SIGNEDNESS | PEDANTIC_FUNCPTR | PEDANTIC_CONSTNESS | PEDANTIC_ERROR | PEDANTIC_UPCAST;

    // Replaces the mask where the words below add to it, so order counts: "-w next -w pedantic"
    // loses the bit of "next", and "-w pedantic -w next" has it. The level stays as it was.
    if( value == "pedantic" ) return COREOPTIONSET(OPT_PEDANTIC, ~NOT_PEDANTIC);
    const auto row = std::find_if(std::begin(warnings), std::end(warnings), [&](const WARNINGROW &r) { return r.name == value; });
    // OR keeps the bits of earlier -w options, so several can be given one after another.
    if( row != std::end(warnings) ) COREOPTIONSET(OPT_PEDANTIC, COREOPTIONGET(OPT_PEDANTIC) | row->bits);
    // A value that is none of the words is read as a number. Text that is no number comes out as
    // 0, the level of "all"; a negative number fails the test below and changes nothing.
    const int level = row != std::end(warnings) ? row->level : numericvalue(value);
    if( level >= 0 ) COREOPTIONSET(OPT_WARNING_LEVEL, level);
}

// Blanks at both ends keep the options of repeated uses apart: "-Wl a,b" adds " a b ", and a
// following "-Wl c" adds " c ". Every comma separates, so none can be part of an option passed
// this way.
static void addtooloptions(std::string &options, std::string_view value) {
    options += " " + TXTSUBSTALL(value, ",", " ") + " ";
}

// -o may stand before or after its input. If an input is already there, its object gets the name;
// otherwise the name waits in drv.pendingout for the next one.
static void nameobject(std::string_view value) {
    // Has to run before pendingout is written below, which would overwrite a name still waiting.
    DRVCHECKPENDINGOUT();
    if( !drv.lastnode ) {
        drv.pendingout = value;
        return;
    }
    *drv.lastnode->object      = value;
    drv.lastnode->explicitname = true;
}

// Carries out one option. For an option without VALUE, `value` is the argument itself, such as
// "-c", and its case does not use it. What depends on several options together, such as backend
// and CPU, is left to DRVFINISHOPTIONS.
static void DRVHANDLEOPTION(int option, std::string_view value, bool fromsource) {
    // A string of its own for the message of -arch, because + does not join a literal and a
    // string_view.
    const std::string text(value);
    switch( option ) {
    case ARG_A: DRVOBJFILEADD(value, fromsource); break;
    case ARG_ARCH:
        // Noted apart, since the CPU alone would not show that the word was "native".
        drv.nativecpu = value == "native";
        // Not put into OPT_CPU_TYPE yet, because a later -target would overwrite it there.
        drv.cpu       = CORECPUFROMARCH(value);
        if( drv.cpu == CHOICE_NONE ) DRVBADOPTION("-arch " + text, fromsource);
        break;
    // The position is stored as the syntax, so "intel" is 0 and "att" is 1, in step with the
    // ASMSYNTAX values it is compared with later.
    case ARG_ASM: drv.asmsyntax = choose(value, { "intel", "att" }, value, fromsource); break;
    case ARG_B: DRVADDSOURCE(value, fromsource); break;
    case ARG_BUILDPREFIX: drv.buildprefix = value; break;
    case ARG_C:
        COREOPTIONSET(OPT_OUTPUT_TYPE, OUTPUT_OBJECT);
        // With -c the object file is the result, so it is kept even without -C.
        drv.keepobjects = true;
        break;
    case ARG_KEEP_OBJECTS: drv.keepobjects = true; break;
    case ARG_D: COREDEFINEADD(value); break;
    case ARG_DLL:
    case ARG_DYLIB: COREOPTIONSET(OPT_OUTPUT_TYPE, OUTPUT_DYNAMIC_LIB); break;
    // -e brings unwind information along with the checks, as -ex and -exx do; -eunwind gives it
    // alone.
    case ARG_E: setoptions({ OPT_ERROR_CHECK, OPT_UNWIND_INFO }); break;
    case ARG_EARRAY: setoptions({ OPT_ARRAY_BOUNDS_CHECK }); break;
    case ARG_EASSERT: setoptions({ OPT_ASSERTIONS }); break;
    case ARG_EDEBUG: setoptions({ OPT_DEBUG }); break;
    case ARG_EDEBUGINFO: setoptions({ OPT_DEBUG_INFO }); break;
    case ARG_ELOCATION: setoptions({ OPT_ERROR_LOCATION }); break;
    case ARG_ENULLPTR: setoptions({ OPT_NULL_PTR_CHECK }); break;
    case ARG_EUNWIND: setoptions({ OPT_UNWIND_INFO }); break;
    case ARG_ENTRY: drv.entry = value; break;
    case ARG_EX: setoptions({ OPT_ERROR_CHECK, OPT_RESUME, OPT_UNWIND_INFO }); break;
    // Contains all that -ex sets, so giving both is the same as giving -exx.
    case ARG_EXX:
        setoptions({ OPT_ERROR_CHECK, OPT_RESUME, OPT_EXTRA_CHECK, OPT_ERROR_LOCATION, OPT_ARRAY_BOUNDS_CHECK, OPT_NULL_PTR_CHECK,
                     OPT_UNWIND_INFO });
        break;
    case ARG_EXPORT: setoptions({ OPT_EXPORT }); break;
    case ARG_FORCELANG: setlang(value, true, fromsource); break;
    // The positions are stored as the mode: PRECISE is 0 and FAST is 1. Any mix of cases is
    // accepted, and the message still shows the value as typed.
    case ARG_FPMODE: COREOPTIONSET(OPT_FP_MODE, choose(TXTUPPERCOPY(value), { "PRECISE", "FAST" }, value, fromsource)); break;
    // "x87" and "fpu" are two words for FPU_X87; position 2 is the one for SSE.
    case ARG_FPU: COREOPTIONSET(OPT_FPU, choose(TXTUPPERCOPY(value), { "X87", "FPU", "SSE" }, value, fromsource) == 2 ? FPU_SSE : FPU_X87); break;
    case ARG_G: setoptions({ OPT_DEBUG, OPT_DEBUG_INFO, OPT_ASSERTIONS }); break;
    // choosebackend puts the position into OPT_BACKEND as it is, so the words follow the BACKEND
    // values and not the order of the help text: "gas64" is 3, not 1.
    case ARG_GEN: drv.backend = choose(TXTLOWERCOPY(value), { "gas", "gcc", "llvm", "gas64" }, value, fromsource); break;
    case ARG_HELP: drv.help = true; break;
    case ARG_I: COREINCDIRADD(PATHDROPTRAILSEP(value)); break;
    case ARG_INCLUDE: COREPREINCLUDEADD(value); break;
    case ARG_L: HASHSTRSETADD(drv.libraries, value, LIB_ASKED); break;
    case ARG_LANG: setlang(value, false, fromsource); break;
    case ARG_LIB: COREOPTIONSET(OPT_OUTPUT_TYPE, OUTPUT_STATIC_LIB); break;
    case ARG_M:
        drv.mainmodule      = value;
        drv.mainmodulegiven = true;
        break;
    case ARG_MAP: drv.map = value; break;
    case ARG_MAXERR: {
        // A word other than "inf" that is no number becomes 0 and is refused by the next test, as
        // are 0 itself and negative counts.
        const int count = value == "inf" ? std::numeric_limits<int>::max() : numericvalue(value);
        if( count < 1 ) DRVBADOPTION(value, fromsource);
        COREOPTIONSET(OPT_MAX_ERRORS, count);
        break;
    }
    case ARG_MT:
        setoptions({ OPT_MULTITHREADED });
        drv.mtseen = true;
        break;
    case ARG_NODEFLIBS: drv.nodefaultlibs = true; break;
    case ARG_NOERRLINE: COREOPTIONSET(OPT_SHOW_ERROR_LINE, false); break;
    case ARG_NOLIB:
        // "-nolib a,b" makes two entries, and a repeated -nolib adds to the same set.
        for( const std::string &library : TXTSPLITBYSEP(value, ",") ) HASHSTRSETADD(drv.excluded, library, 0);
        break;
    case ARG_NOOBJINFO: COREOPTIONSET(OPT_OBJINFO, false); break;
    // -nostrip and -strip write the same field, so the last one given wins.
    case ARG_NOSTRIP: drv.strip = false; break;
    case ARG_O: nameobject(value); break;
    // A level out of range moves to the nearest end: "9" gives 3 like "max", and "-1" gives 0, as
    // does a word that is no number.
    case ARG_OPTIMISE: COREOPTIONSET(OPT_OPTIMISE, value == "max" ? 3 : std::clamp(numericvalue(value), 0, 3)); break;
    case ARG_P: HASHSTRSETADD(drv.librarypaths, PATHDROPTRAILSEP(value), LIB_ASKED); break;
    case ARG_PIC: setoptions({ OPT_PIC }); break;
    case ARG_PP:
        setoptions({ OPT_PREPROCESS_ONLY });
        drv.stopaftermodules = true;
        break;
    case ARG_PREFIX: drv.prefixgiven = value; break;
    // The position is cast to PRINTREQUEST, so the words must keep the order of that enum.
    case ARG_PRINT: drv.print = PRINTREQUEST(choose(value, { "host", "target", "x", "zqlibdir", "sha-1" }, value, fromsource)); break;
    case ARG_PROFILE: setoptions({ OPT_PROFILE }); break;
    // The run stops after the modules, so what they wrote is the result and has to be kept;
    // without keepintermediate it would count as temporary.
    case ARG_ONLY_BACKEND:
        COREOPTIONSET(OPT_OUTPUT_TYPE, OUTPUT_OBJECT);
        drv.stopaftermodules = drv.keepintermediate = true;
        break;
    case ARG_KEEP_BACKEND: drv.keepintermediate = true; break;
    // The same pattern as -r one stage later: stop after the C step and keep the assembler file.
    case ARG_ONLY_ASM:
        COREOPTIONSET(OPT_OUTPUT_TYPE, OUTPUT_OBJECT);
        drv.stopafterc = drv.keepasm = true;
        break;
    case ARG_KEEP_ASM: drv.keepasm = true; break;
    case ARG_S:
        drv.subsystem = value;
        if( value == "gui" ) COREOPTIONSET(OPT_GUI_SUBSYSTEM, 1);
        break;
    case ARG_SHOWINCLUDES: setoptions({ OPT_SHOW_INCLUDES }); break;
    case ARG_STATIC: drv.staticlink = true; break;
    case ARG_STRIP: drv.strip = true; break;
    // Kilobytes to bytes, widened before the product: 4194304 * 1024 is 2^32 and would not fit a
    // 32-bit int.
    case ARG_T: COREOPTIONSET(OPT_STACK_SIZE, int64_t(numericvalue(value)) * 1024); break;
    case ARG_TARGET: settarget(value, fromsource); break;
    case ARG_TITLE: drv.title = value; break;
    case ARG_V: drv.verbose = true; break;
    // The words have positions 0 to 3. Less one, and not below 0, "none" and "0" both give 0, "1"
    // gives 1 and "2" gives 2.
    case ARG_VEC: COREOPTIONSET(OPT_VECTORISE, std::max(choose(TXTUPPERCOPY(value), { "NONE", "0", "1", "2" }, value, fromsource) - 1, 0)); break;
    case ARG_VERSION:
        // From a source the version is printed at once, and not again for a second such option. On
        // the command line it is just noted, and that note also keeps a later #cmdline from
        // printing it.
        if( fromsource && !drv.versionshown ) DRVVERSION(drv.verbose);
        drv.versionshown = true;
        break;
    case ARG_W: setwarnings(value); break;
    case ARG_WA: addtooloptions(drv.asmoptions, value); break;
    case ARG_WC: addtooloptions(drv.coptions, value); break;
    case ARG_WL: addtooloptions(drv.linkoptions, value); break;
    case ARG_X: drv.outname = value; break;
    case ARG_Z: {
        // Options and words go in pairs by position: "zqrt" is 4 and picks OPT_ALT_RUNTIME. A new
        // word needs its option at the same place in this row.
        constexpr OPTIONID ids[] = { OPT_GOSUB_SETJMP, OPT_VALIST_AS_PTR, OPT_NO_THISCALL, OPT_NO_FASTCALL, OPT_ALT_RUNTIME, OPT_NO_CMDLINE,
                                     OPT_RETURN_IN_FLTS };
        setoptions({ ids[choose(TXTLOWERCOPY(value), { "gosub-setjmp", "valist-as-ptr", "no-thiscall", "no-fastcall", "zqrt", "nocmdline", "retinflts" },
                                value, fromsource)] });
        break;
    }
    }
}

// ---- arguments

static void DRVAPPLYARG(std::string_view argument, bool fromsource);

// Applies the lines of an @file as if they stood in its place. A line may name another @file,
// which comes back here through DRVARGSFROMTEXT and DRVAPPLYARG.
static void readresponsefile(std::string_view name, bool fromsource) {
    constexpr int MAX_DEPTH = 129;
    // Static, because the nested calls have to share it. It counts the files being read at the
    // moment, not those read so far.
    static int    depth     = 0;

    // Depths 0 to 128 pass, so 129 files may be nested and the next one is refused. A file that
    // names itself ends here and not in a full stack.
    if( depth >= MAX_DEPTH ) {
        ERRPOSTLINE(ERR_RECURSION_LEVEL_TOO_DEEP, "@" + std::string(name), ERRLINE_NONE);
        DRVEXIT(EXIT_FAILURE);
    }
    // A bare "@", with no file name behind it.
    if( name.empty() ) DRVBADOPTION(name, fromsource);

    const std::string        file(name);
    std::vector<std::string> lines;
    if( !DRVREADLINES(file, lines) ) {
        ERRPOSTLINE(ERR_FILE_ACCESS_ERROR, file, ERRLINE_NONE);
        DRVEXIT(EXIT_FAILURE);
    }
    depth++;
    // Each line is split by itself, so a quote cannot run on into the next line. An option can:
    // its value may stand on the next line, since drv.pendingoption outlives the call.
    for( const std::string &line : lines ) DRVARGSFROMTEXT(line, fromsource);
    --depth;
}

static void addinput(std::string_view file, bool fromsource) {
    // Compared in lower case, so "MAIN.BAS" is a source too.
    const std::string extension = PATHEXTLOWER(file);
    // The extension alone decides, and -a and -b are there for files that have another one. An
    // .xpm is refused like an unknown extension when DRVADDICON returns false; for other
    // extensions the || chain does not call it.
    if( extension == "bas" ) DRVADDSOURCE(file, fromsource);
    else if( extension == "o" ) DRVOBJFILEADD(file, fromsource);
    else if( extension == "a" ) DRVLIBFILEADD(file, fromsource);
    else if( extension == "rc" || extension == "res" ) DRVADDRESOURCE(file, fromsource);
    else if( extension != "xpm" || !DRVADDICON(file, fromsource) ) DRVBADOPTION(file, fromsource);
}

// Takes one word at a time and remembers in drv.pendingoption an option that still needs its
// value. Option and value may therefore come in separate calls.
static void DRVAPPLYARG(std::string_view argument, bool fromsource) {
    // Tested before anything else: after "-o", a word such as "-x" or "@x" is the value and
    // neither an option nor a file of arguments.
    if( drv.pendingoption != CHOICE_NONE ) {
        // An empty word is skipped when it stands alone, but as a value it is an error.
        if( argument.empty() ) DRVBADOPTION(argument, fromsource);
        DRVHANDLEOPTION(drv.pendingoption, argument, fromsource);
        drv.pendingoption = CHOICE_NONE;
        return;
    }
    // This also makes argument[0] below valid.
    if( argument.empty() ) return;
    if( argument[0] == '@' ) return readresponsefile(argument.substr(1), fromsource);
    if( argument[0] != '-' ) return addinput(argument, fromsource);

    const int option = matchoption(argument.substr(1));
    // The test for CHOICE_NONE must come first, as the second part would otherwise read outside
    // the table.
    if( option == CHOICE_NONE || (fromsource && !(options[option].flags & SOURCE)) ) DRVBADOPTION(argument, fromsource);
    const unsigned flags = options[option].flags;
    // The work of such an option is put off until the next word arrives; the others are done at
    // once.
    if( flags & VALUE ) drv.pendingoption = option;
    else DRVHANDLEOPTION(option, argument, fromsource);

    // An option with a value asks for its restart here, when its name is read and before its value
    // has arrived. Words from the command line ask for none.
    if( fromsource && (flags & MODULE) ) CORERESTARTREQUEST(RESTART_MODULE);
    if( fromsource && (flags & BUILD) ) CORERESTARTREQUEST(RESTART_BUILD);
}

// Words end at blanks outside quotes; either kind of quote is an ordinary character inside the other.
void DRVARGSFROMTEXT(std::string_view text, bool fromsource) {
    size_t at = 0;
    while( at < text.size() ) {
        const size_t start = at;
        char         quote = 0;
        // A blank ends the word only while no quote is open: -d "A=1 2" gives two words, the
        // second with its blank. A quote that is not closed runs to the end of the text.
        for( ; at < text.size() && (quote || text[at] != ' '); at++ ) {
            const char c = text[at];
            if( c != '"' && c != '\'' ) continue;
            if( !quote ) quote = c;
            else if( quote == c ) quote = 0;
        }
        // Nothing was read, so a blank stands here. Without this step `at` would stay where it is
        // and the loop would not end.
        if( at == start ) {
            at++;
            continue;
        }
        std::string_view word = text.substr(start, at - start);
        // Blanks can be left at the end only after an unclosed quote. A quote, "ab" and two blanks
        // are 5 characters with the last non-blank at 2, so 5 - 1 - 2 = 2 are removed. A word
        // starts with a non-blank, so the search cannot fail.
        word.remove_suffix(word.size() - 1 - word.find_last_not_of(' '));
        DRVAPPLYARG(TXTUNQUOTE(word), fromsource);
    }
}

// Starts at 1, since arguments[0] is by custom the program's name.
void DRVPARSEARGS(int count, char **arguments) {
    for( int i = 1; i < count; i++ ) DRVAPPLYARG(arguments[i], false);
    // An option still waits for its value. The last argument goes into the message: the option
    // itself, or the @file that ended with it.
    if( drv.pendingoption != CHOICE_NONE ) DRVBADOPTION(arguments[count - 1], false);
}

// ---- checks

[[noreturn]] static void reject(ERRMSGNUM error, std::string_view detail) {
    ERRPOSTLINE(error, detail, ERRLINE_NONE);
    // Ends the run, so callers need no return after a failed check.
    DRVEXIT(EXIT_FAILURE);
}

// Unlike reject, this comes back, so the checks that follow still run and may report more.
static void report(ERRMSGNUM error, std::string_view detail = {}) {
    ERRPOSTLINE(error, detail, ERRLINE_NONE);
}

// Tells whether the target takes position-independent code. 32-bit x86 is out whatever the system;
// x86_64 is a family of its own and goes on to the list.
static bool targethaspic() {
    if( CORECPUFAMILY() == FAMILY_X86 ) return false;
    // The list names the systems that have it, so a system added later counts as one without until
    // it is put here. Darwin falls under default as well.
    switch( COREOPTIONGET(OPT_TARGET_SYSTEM) ) {
    case TARGETSYS_LINUX:
    case TARGETSYS_FREEBSD:
    case TARGETSYS_DRAGONFLY:
    case TARGETSYS_SOLARIS:
    case TARGETSYS_OPENBSD:
    case TARGETSYS_NETBSD: return true;
    default:               return false;
    }
}

// Picks a backend that fits the CPU, so OPT_CPU_TYPE must be final before this runs.
static void choosebackend() {
    const CPUFAMILY family = CORECPUFAMILY();
    const bool      darwin = COREOPTIONGET(OPT_TARGET_SYSTEM) == TARGETSYS_DARWIN;
    // The default is gas for 32-bit x86 outside Darwin and gcc for everything else. gas64 and llvm
    // are chosen only through -gen.
    COREOPTIONSET(OPT_BACKEND, family == FAMILY_X86 && !darwin ? BACKEND_GAS : BACKEND_GCC);
    if( drv.backend != CHOICE_NONE ) COREOPTIONSET(OPT_BACKEND, drv.backend);

    const int64_t backend = COREOPTIONGET(OPT_BACKEND);
    // Tests the final choice, so "-target win64 -gen gas" is refused here: gas goes with 32-bit
    // x86 and gas64 with x86_64. This test binds gcc and llvm to no family.
    if( (backend == BACKEND_GAS && family != FAMILY_X86) || (backend == BACKEND_GAS64 && family != FAMILY_X86_64) )
        reject(ERR_ASSEMBLER_BACKEND_INCOMPATIBLE_WITH_CPU, CORECPUNAME());
}

// A target takes resource scripts, an icon, or neither. Linux falls under default, so an .xpm is
// accepted there and an .rc is refused; DOS and JS refuse both.
static void checkresources() {
    bool resources = false, icon = false;
    switch( COREOPTIONGET(OPT_TARGET_SYSTEM) ) {
    case TARGETSYS_WIN32:
    case TARGETSYS_CYGWIN:
    case TARGETSYS_XBOX: resources = true; break;
    case TARGETSYS_DOS:
    case TARGETSYS_JS:   break;
    default:             icon = true;
    }
    // Names the first resource only, since reject ends the run. The test for empty comes first
    // because front() needs an element.
    if( !resources && !drv.resources.empty() ) reject(ERR_RESOURCE_FILE_NOT_SUPPORTED_BY_TARGET, drv.resources.front().source);
    if( !icon && !drv.icon.source.empty() ) reject(ERR_RESOURCE_FILE_NOT_SUPPORTED_BY_TARGET, drv.icon.source);
}

// Reads OPT_BACKEND, so choosebackend has to come first.
static void chooseasmsyntax() {
    const int64_t backend = COREOPTIONGET(OPT_BACKEND);
    // Only a default for Darwin, and therefore set before the test for -asm: a value given there
    // overwrites it below.
    if( COREOPTIONGET(OPT_TARGET_SYSTEM) == TARGETSYS_DARWIN && backend != BACKEND_GAS ) COREOPTIONSET(OPT_ASM_SYNTAX, ASMSYNTAX_ATT);
    if( drv.asmsyntax == CHOICE_NONE ) return;

    // This check and the next only report; the syntax is stored all the same, and the remaining
    // checks go on.
    if( !CORETARGETX86() ) report(ERR_ASM_OPTION_NOT_SUPPORTED_FOR_TARGET, CORETARGETNAME());
    if( (backend == BACKEND_GAS || backend == BACKEND_GAS64) && drv.asmsyntax == ASMSYNTAX_ATT ) report(ERR_ASM_ATT_USED_FOR_GAS);
    COREOPTIONSET(OPT_ASM_SYNTAX, drv.asmsyntax);
}

static void choosepic() {
    const int64_t output = COREOPTIONGET(OPT_OUTPUT_TYPE);
    // A shared library gets PIC without -pic where the target has it. On 32-bit x86 it stays off,
    // and no error follows unless -pic was given.
    if( output == OUTPUT_DYNAMIC_LIB && targethaspic() ) COREOPTIONSET(OPT_PIC, true);
    if( !COREOPTIONGET(OPT_PIC) ) return;
    // An executable is reported whatever its target, so the target is asked about only for
    // libraries and objects.
    if( output == OUTPUT_EXECUTABLE ) report(ERR_PIC_USED_FOR_EXECUTABLE);
    else if( !targethaspic() ) report(ERR_PIC_NOT_SUPPORTED_BY_TARGET);
}

// Settles what depends on more than one option, once all have been read. The order counts: the CPU
// first, then the backend chosen for it, then the syntax, which depends on the backend.
void DRVFINISHOPTIONS() {
    // A name from -o may still be waiting for an input that did not come.
    DRVCHECKPENDINGOUT();
    // Vector code needs the SSE registers, which x87 arithmetic does not use.
    if( COREOPTIONGET(OPT_FPU) == FPU_X87 && COREOPTIONGET(OPT_VECTORISE) != VECTORISE_NONE ) reject(ERR_OPTION_REQUIRES_SSE, {});
    // Must stand before the DOS test and choosebackend, which both ask for the CPU family: -arch
    // can move the target into another family than the one -target gave.
    if( drv.cpu != CHOICE_NONE ) COREOPTIONSET(OPT_CPU_TYPE, drv.cpu);
    if( COREOPTIONGET(OPT_TARGET_SYSTEM) == TARGETSYS_DOS && CORECPUFAMILY() != FAMILY_X86 ) reject(ERR_NON_X86_CPU_FOR_DOS, CORECPUNAME());
    choosebackend();
    checkresources();
    chooseasmsyntax();
    choosepic();
    COREOPTIONSET(OPT_STACK_SIZE, -1);  // the target's own, when -t gave none
}

// ---- usage and version

enum USAGEKIND { USAGE_BOTH, USAGE_SHORT, USAGE_LONG };

// One finished line of the help and the list it belongs to; the newline is added when it is
// printed.
struct USAGELINE {
    USAGEKIND        kind;
    std::string_view text;
};

// Printed from top to bottom. An option described once for both lists is USAGE_BOTH; -gen has one
// USAGE_SHORT row and four USAGE_LONG rows, so neither list shows it twice.
static constexpr USAGELINE usage[] = {
    { USAGE_BOTH,  "usage: zqc [options] <input files>" },
    { USAGE_BOTH,  "input files:" },
    { USAGE_BOTH,  "  *.a = static library, *.o = object file, *.bas = source" },
    { USAGE_BOTH,  "  *.rc = resource script, *.res = compiled resource (win32)" },
    { USAGE_BOTH,  "  *.xpm = icon resource (*nix/*bsd)" },
    { USAGE_BOTH,  "options:" },
    { USAGE_BOTH,  "  @<file>          Read more command line arguments from a file" },
    { USAGE_BOTH,  "  -a <file>        Treat file as .o/.a input file" },
    { USAGE_BOTH,  "  -arch <type>     Set target architecture (default: 686)" },
    { USAGE_BOTH,  "  -asm att|intel   Set asm format (-gen gcc|llvm, x86 or x86_64 only)" },
    { USAGE_BOTH,  "  -b <file>        Treat file as .bas input file" },
    { USAGE_LONG,  "  -buildprefix <name>  specify prefix on tool names (as, ar, ld)" },
    { USAGE_BOTH,  "  -c               Compile only, do not link" },
    { USAGE_BOTH,  "  -C               Preserve temporary .o files" },
    { USAGE_BOTH,  "  -d <name>[=<val>]  Add a global #define" },
    { USAGE_BOTH,  "  -dll             Same as -dylib" },
    { USAGE_BOTH,  "  -dylib           Create a DLL (win32) or shared library (*nix/*BSD)" },
    { USAGE_BOTH,  "  -e               Enable runtime error checking" },
    { USAGE_LONG,  "  -earray          Enable array bounds checking" },
    { USAGE_LONG,  "  -eassert         Enable assert() and assertwarn() checking" },
    { USAGE_LONG,  "  -edebug          Enable __ZQ_DEBUG__" },
    { USAGE_LONG,  "  -edebuginfo      Add debug info" },
    { USAGE_LONG,  "  -elocation       Enable error location reporting" },
    { USAGE_LONG,  "  -enullptr        Enable null-pointer checking" },
    { USAGE_LONG,  "  -eunwind         Enable call stack unwind information" },
    { USAGE_LONG,  "  -entry           Change the entry point of the program from main()" },
    { USAGE_BOTH,  "  -ex              -e plus RESUME support" },
    { USAGE_BOTH,  "  -exx             -ex plus array bounds/null-pointer checking" },
    { USAGE_BOTH,  "  -export          Export symbols for dynamic linkage" },
    { USAGE_BOTH,  "  -forcelang <name>  Override #lang statements in source code" },
    { USAGE_LONG,  "  -fpmode fast|precise  Select floating-point math accuracy/speed" },
    { USAGE_LONG,  "  -fpu x87|sse     Set target FPU" },
    { USAGE_BOTH,  "  -g               Add debug info, enable __ZQ_DEBUG__, and enable assert()" },
    { USAGE_LONG,  "  -gen gas         Select GNU gas 32-bit assembler backend" },
    { USAGE_LONG,  "  -gen gas64       Select GNU gas 64-bit assembler backend" },
    { USAGE_LONG,  "  -gen gcc         Select GNU gcc C backend" },
    { USAGE_LONG,  "  -gen llvm        Select LLVM backend" },
    { USAGE_SHORT, "  -gen gas|gas64|gcc|llvm  Select code generation backend" },
    { USAGE_BOTH,  "  [-]-help         Show this help output; use '-help -v' to show verbose help" },
    { USAGE_BOTH,  "  -i <path>        Add an include file search path" },
    { USAGE_BOTH,  "  -include <file>  Pre-#include a file for each input .bas" },
    { USAGE_BOTH,  "  -l <name>        Link in a library" },
    { USAGE_BOTH,  "  -lang <name>     Select ZQ dialect: zq, deprecated, zqlite, qb" },
    { USAGE_BOTH,  "  -lib             Create a static library" },
    { USAGE_BOTH,  "  -m <name>        Specify main module (default if not -c: first input .bas)" },
    { USAGE_BOTH,  "  -map <file>      Save linking map to file" },
    { USAGE_BOTH,  "  -maxerr <n>      Only show <n> errors" },
    { USAGE_BOTH,  "  -mt              Use thread-safe ZQ runtime" },
    { USAGE_BOTH,  "  -nodeflibs       Do not include the default libraries when linking" },
    { USAGE_BOTH,  "  -noerrline       Do not show source context in error messages" },
    { USAGE_BOTH,  "  -nolib <a,b,c>   Do not include the specified libraries when linking" },
    { USAGE_BOTH,  "  -noobjinfo       Do not read/write compile-time info from/to .o and .a files" },
    { USAGE_BOTH,  "  -nostrip         Do not strip symbol information from the output file" },
    { USAGE_BOTH,  "  -o <file>        Set .o (or -pp .bas) file name for prev/next input file" },
    { USAGE_BOTH,  "  -O <value>       Optimization level (default: 0)" },
    { USAGE_BOTH,  "  -p <path>        Add a library search path" },
    { USAGE_BOTH,  "  -pic             Generate position-independent code (non-x86 Unix shared libs)" },
    { USAGE_BOTH,  "  -pp              Write out preprocessed input file (.pp.bas) only" },
    { USAGE_BOTH,  "  -prefix <path>   Set the compiler prefix path" },
    { USAGE_BOTH,  "  -print host|target  Display host/target system name" },
    { USAGE_BOTH,  "  -print zqlibdir  Display the compiler's lib/ path" },
    { USAGE_BOTH,  "  -print x         Display output binary/library file name (if known)" },
    { USAGE_LONG,  "  -print sha-1     Display compiler's source code commit sha-1 (if known)" },
    { USAGE_BOTH,  "  -profile         Enable function profiling" },
    { USAGE_BOTH,  "  -r               Write out .asm/.c/.ll (-gen gas/gcc/llvm) only" },
    { USAGE_BOTH,  "  -rr              Write out the final .asm only" },
    { USAGE_BOTH,  "  -R               Preserve temporary .asm/.c/.ll/.def files" },
    { USAGE_BOTH,  "  -RR              Preserve the final .asm file" },
    { USAGE_BOTH,  "  -s console|gui   Select win32 subsystem" },
    { USAGE_BOTH,  "  -showincludes    Display a tree of file names of #included files" },
    { USAGE_BOTH,  "  -static          Prefer static libraries over dynamic ones when linking" },
    { USAGE_BOTH,  "  -strip           Omit all symbol information from the output file" },
    { USAGE_BOTH,  "  -t <value>       Set .exe stack size in kbytes, default: 1024 (win32/dos)" },
    { USAGE_BOTH,  "  -target <name>   Set cross-compilation target" },
    { USAGE_BOTH,  "  -title <name>    Set XBE display title (xbox)" },
    { USAGE_BOTH,  "  -v               Be verbose" },
    { USAGE_BOTH,  "  -vec <n>         Automatic vectorization level (default: 0)" },
    { USAGE_BOTH,  "  [-]-version      Show compiler version" },
    { USAGE_BOTH,  "  -w all|pedantic|<n>  Set min warning level: all, pedantic or a value" },
    { USAGE_LONG,  "  -w all           Enable all warnings" },
    { USAGE_LONG,  "  -w none          Disable all warnings" },
    { USAGE_LONG,  "  -w param         Enable parameter warnings" },
    { USAGE_LONG,  "  -w escape        Enable string escape sequence warnings" },
    { USAGE_LONG,  "  -w next          Enable next statement warnings" },
    { USAGE_LONG,  "  -w signedness    Enable type signedness warnings" },
    { USAGE_LONG,  "  -w constness     Enable const type warnings" },
    { USAGE_LONG,  "  -w suffix        Enable invalid suffix warnings" },
    { USAGE_LONG,  "  -w error         Report warnings as errors" },
    { USAGE_LONG,  "  -w upcast        Enable warning when up-casting discards initializers" },
    { USAGE_BOTH,  "  -Wa <a,b,c>      Pass options to 'as'" },
    { USAGE_BOTH,  "  -Wc <a,b,c>      Pass options to 'gcc' (-gen gcc) or 'llc' (-gen llvm)" },
    { USAGE_BOTH,  "  -Wl <a,b,c>      Pass options to 'ld'" },
    { USAGE_BOTH,  "  -x <file>        Set output executable/library file name" },
    { USAGE_LONG,  "  -z gosub-setjmp  Use setjmp/longjmp to implement GOSUB" },
    { USAGE_LONG,  "  -z valist-as-ptr Use pointer expressions to implement CVA_*() macros" },
    { USAGE_LONG,  "  -z no-thiscall   Don't use '__thiscall' calling convention" },
    { USAGE_LONG,  "  -z no-fastcall   Don't use '__fastcall' calling convention" },
    { USAGE_LONG,  "  -z zqrt          Link with 'zqrt' instead of 'zq' runtime library" },
    { USAGE_LONG,  "  -z nocmdline     Disable #cmdline source directives" },
    { USAGE_LONG,  "  -z retinflts     Enable returning some types in floating point registers" },
};

// Each list comes from the same table, so the rows they share cannot drift apart.
void DRVUSAGE(bool verbose) {
    // Leaves out the one kind that belongs to the other list: USAGE_SHORT when verbose, USAGE_LONG
    // when not. The text is passed with its length because a string_view promises no zero byte at
    // its end.
    for( const USAGELINE &line : usage )
        if( line.kind != (verbose ? USAGE_SHORT : USAGE_LONG) ) std::printf("%.*s\n", int(line.text.size()), line.text.data());
}

// Reached from DRVHANDLEOPTION when #cmdline holds -version; `verbose` is then drv.verbose as it
// stands at that moment, so a -v further on comes too late.
void DRVVERSION(bool verbose) {
    // The c_str() pointers are used within the one call, so strings returned by value live long
    // enough.
    std::printf("Zephyrine Compiler - Version %s (%s), built for %s (%dbit)\n", VERSION_TEXT.data(), VERSION_BUILDDATE().c_str(),
                COREHOSTTARGETNAME().c_str(), COREHOSTBITS());
    std::printf("Copyright (C) the Zephyrine developers\n");
    std::printf("standalone\n");
    if( verbose ) DRVPRINTTARGET();
}
