// Reading the command line.
//
// The table of options says which take a value, which a source may give in #cmdline, what has to start
// again when it does, and what each one does.

#include "driver/options.h"

#include "core/core.h"
#include "core/env.h"
#include "core/error.h"
#include "core/path.h"
#include "core/text.h"
#include "driver/drv.h"
#include "driver/files.h"
#include "driver/target-names.h"
#include "driver/usage.h"

#include <algorithm>
#include <charconv>
#include <limits>

// Ends the run through DRVBADOPTION with a reason attached. The note has to be a named local: it
// is then still alive while DRVBADOPTION runs, whereas a temporary would already be gone. It holds
// the reason by reference, which works because this function does not return.
[[noreturn]] static void refuse(std::string_view argument, bool fromsource, const std::string &reason) {
    const ERRNOTE note([&reason] { return reason; });
    DRVBADOPTION(argument, fromsource);
}

// ---- what options do, given their value and whether a source gave them

template<OPTIONID... ids> static void turnon(std::string_view, bool) { (COREOPTIONSET(ids, true), ...); }
template<OPTIONID id> static void     turnoff(std::string_view, bool) { COREOPTIONSET(id, false); }
// Every use writes the same option, and so do -c, -r and -rr, so the last one given wins: "-dll
// -c" ends as OUTPUT_OBJECT, "-c -dll" as OUTPUT_DYNAMIC_LIB with keepobjects still set.
template<OUTPUTTYPE type> static void setoutput(std::string_view, bool) { COREOPTIONSET(OPT_OUTPUT_TYPE, type); }

template<bool DRVSTATE::*flag> static void        setflag(std::string_view, bool) { drv.*flag = true; }
template<bool DRVSTATE::*flag> static void        clearflag(std::string_view, bool) { drv.*flag = false; }
// Replaces the text, so of two -x or two -map the later one counts. addtooloptions, by contrast,
// collects.
template<std::string DRVSTATE::*text> static void settext(std::string_view value, bool) { drv.*text = value; }

template<std::string DRVSTATE::*options> static void addtooloptions(std::string_view value, bool) {
    // The blanks at both ends keep the texts of repeated options apart, and commas let one
    // argument carry several: "-Wl -s,-x" appends " -s -x ".
    drv.*options += " " + TXTSUBSTALL(value, ",", " ") + " ";
}

// What -ex turns on, and with it the extra check, error locations, array bounds and null pointers.
// Debugging and assertions are not part of it; those need -g or their own options.
static constexpr auto turnoneverycheck =
    turnon<OPT_ERROR_CHECK, OPT_RESUME, OPT_EXTRA_CHECK, OPT_ERROR_LOCATION, OPT_ARRAY_BOUNDS_CHECK,
           OPT_NULL_PTR_CHECK, OPT_UNWIND_INFO>;

// A number as the language reads it from a text: blanks, a sign, then decimal digits, or &H, &O or &B
// and theirs. What is no number is 0.
static int numericvalue(std::string_view text) {
    // A text of nothing but blanks finds no position, and min then removes the whole text instead
    // of passing its end.
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    const bool negative = text.starts_with('-');
    if( negative || text.starts_with('+') ) text.remove_prefix(1);

    int base = 10;
    if( text.size() > 1 && text[0] == '&' ) {
        switch( text[1] ) {
        case 'H': case 'h': base = 16; break;
        case 'O': case 'o': base = 8; break;
        case 'B': case 'b': base = 2; break;
        default:            return 0;
        }
        text.remove_prefix(2);
    }
    uint64_t value = 0;
    // Reading stops at the first character that is no digit of the base, so "12k" gives 12. A
    // number too large for 64 bits is an error and gives 0, like a text without digits.
    if( std::from_chars(text.data(), text.data() + text.size(), value, base).ec != std::errc() ) return 0;
    // Only the low 32 bits survive. "-5" is 0 - 5 in unsigned arithmetic, which wraps, and its low
    // half is -5 as an int; "&HFFFFFFFF" gives -1 the same way.
    return int(uint32_t(negative ? 0 - value : value));
}

// The index of the value in a row of words; a value that is none of them ends the run.
static int choose(std::string_view value, std::initializer_list<std::string_view> words,
                  std::string_view given, bool fromsource) {
    // The comparison is exact. Callers that accept either case pass a folded copy as the value and
    // the user's own spelling as given, so that the message shows what was typed.
    const auto found = std::find(words.begin(), words.end(), value);
    if( found == words.end() ) DRVBADOPTION(given, fromsource);
    return int(found - words.begin());
}

// Shared by -lang and -forcelang. Once a dialect is forced, a plain -lang is dropped without a
// word, and a -forcelang in a source is dropped with a warning. Only another -forcelang on the
// command line can still change it. An unknown name is refused before any of this, even where the
// option would have been ignored.
static void chooselang(std::string_view name, bool force, bool fromsource) {
    const int lang = CORELANGFROMNAME(name);
    if( lang == LANGID_NONE ) DRVBADOPTION(name, fromsource);
    if( COREOPTIONGET(OPT_LANG_FORCED) && (!force || fromsource) ) {
        if( force ) ERRWARNHERE(WARN_COMMAND_LINE_OPTION_OVERRIDES_DIRECTIVE);
        return;
    }
    COREOPTIONSET(OPT_LANG, lang);
    if( force ) COREOPTIONSET(OPT_LANG_FORCED, true);
    // The driver keeps its own copy. At the link, collectlang compares the dialect of each object
    // with it and warns when they differ.
    drv.lang = lang;
    if( fromsource ) COREOPTIONSET(OPT_CMDLINE_LANG, lang);
}

static void setlang(std::string_view name, bool fromsource) { chooselang(name, false, fromsource); }
static void forcelang(std::string_view name, bool fromsource) { chooselang(name, true, fromsource); }

// A value is "pedantic", a name from the table, or a number taken as the warning level. Names add
// their bit to those already set, so "-w param -w escape" leaves both on, while "pedantic"
// replaces the whole set and leaves the level alone.
static void setwarnings(std::string_view value, bool) {
    constexpr int ALL = 0, NO_WARNING = 4, UNCHANGED = -1;
    struct WARNINGROW {
        std::string_view name;
        unsigned         bits;
        int              level;
    };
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
    // The checks that "-w pedantic" leaves off. Each has to be asked for by its own name, and
    // after "pedantic", since that one overwrites the bits.
    constexpr unsigned NOT_PEDANTIC =
        PEDANTIC_NEXT | PEDANTIC_SIGNEDNESS | PEDANTIC_FUNCPTR | PEDANTIC_CONSTNESS | PEDANTIC_ERROR | PEDANTIC_UPCAST;

    if( value == "pedantic" ) return COREOPTIONSET(OPT_PEDANTIC, ~NOT_PEDANTIC);
    const auto row = std::find_if(std::begin(warnings), std::end(warnings),
                                  [&](const WARNINGROW &r) { return r.name == value; });
    if( row != std::end(warnings) ) COREOPTIONSET(OPT_PEDANTIC, COREOPTIONGET(OPT_PEDANTIC) | row->bits);
    // "-w 2" matches no row: the bits stay and the level becomes 2. "-w param" has UNCHANGED, so
    // the level stays; "-w constness" sets its bit and level 0. A word that is neither name nor
    // number reads as 0 and so acts as ALL on the level. Negative numbers change nothing.
    const int level = row != std::end(warnings) ? row->level : numericvalue(value);
    if( level >= 0 ) COREOPTIONSET(OPT_WARNING_LEVEL, level);
}

// The processor is only noted in drv.cpu here. DRVFINISHOPTIONS puts it into OPT_CPU_TYPE after
// all arguments are read, so -arch prevails over the processor of a -target, whichever comes
// first.
static void setarch(std::string_view value, bool fromsource) {
    drv.nativecpu = value == "native";
    drv.cpu       = CORECPUFROMARCH(value);
    if( drv.cpu == CHOICE_NONE ) DRVBADOPTION("-arch " + std::string(value), fromsource);
}

static void settarget(std::string_view value, bool fromsource) {
    int system, cpu;
    // Both parts must be recognised before either option is set, so a half-known target never
    // leaves a mixed state behind.
    DRVPARSETARGET(value, system, cpu);
    if( system == CHOICE_NONE || cpu == CHOICE_NONE )
        refuse(value, fromsource, "write win64, win32, linux-x86_64, linux-x86, linux-aarch64, linux-arm, "
                                  "linux-powerpc64le or js-asmjs");
    COREOPTIONSET(OPT_TARGET_SYSTEM, system);
    COREOPTIONSET(OPT_CPU_TYPE, cpu);
}

static void setasmsyntax(std::string_view value, bool fromsource) {
    // The position in the row is stored as the syntax itself and later compared with
    // ASMSYNTAX_ATT, so the order of the words must follow that enumeration.
    drv.asmsyntax = choose(value, { "intel", "att" }, value, fromsource);
}

static void setbackend(std::string_view value, bool fromsource) {
    // The index goes unchanged into OPT_BACKEND in choosebackend. A new backend must therefore
    // stand at the same place here as in the BACKEND_ enumeration. "-gen GAS64" is folded to
    // "gas64" and gives 3.
    drv.backend = choose(TXTLOWERCOPY(value), { "gas", "gcc", "llvm", "gas64" }, value, fromsource);
}

static void setfpmode(std::string_view value, bool fromsource) {
    COREOPTIONSET(OPT_FP_MODE, choose(TXTUPPERCOPY(value), { "PRECISE", "FAST" }, value, fromsource));
}

static void setfpu(std::string_view value, bool fromsource) {
    // Parallel to the words below: "X87" and "FPU" are two names for the same unit, so the index
    // needs this table and cannot be used directly.
    constexpr FPUKIND units[] = { FPU_X87, FPU_X87, FPU_SSE };
    COREOPTIONSET(OPT_FPU, units[choose(TXTUPPERCOPY(value), { "X87", "FPU", "SSE" }, value, fromsource)]);
}

static void setvectorising(std::string_view value, bool fromsource) {
    // Parallel to the words below. "NONE" and "0" both switch it off, "1" gives VECTORISE_NORMAL
    // and "2" VECTORISE_INTRATREE. Anything above NONE needs SSE, which DRVFINISHOPTIONS checks,
    // because -fpu may still follow.
    constexpr VECTORISE levels[] = { VECTORISE_NONE, VECTORISE_NONE, VECTORISE_NORMAL, VECTORISE_INTRATREE };
    COREOPTIONSET(OPT_VECTORISE, levels[choose(TXTUPPERCOPY(value), { "NONE", "0", "1", "2" }, value, fromsource)]);
}

static void setoptimisation(std::string_view value, bool) {
    constexpr int HIGHEST = 3;
    // Out-of-range numbers are pulled to the nearest end instead of being refused: "-O 7" gives 3
    // and "-O -1" gives 0. A word other than "max" reads as 0.
    COREOPTIONSET(OPT_OPTIMISE, value == "max" ? HIGHEST : std::clamp(numericvalue(value), 0, HIGHEST));
}

static void setmultithreaded(std::string_view, bool) {
    COREOPTIONSET(OPT_MULTITHREADED, true);
    // Tells collect() in the link step that threads were asked for here, so that an object needing
    // the multithreaded runtime brings no warning about mixing.
    drv.mtseen = true;
}

static void setsubsystem(std::string_view value, bool) {
    drv.subsystem = value;
    if( value == "gui" ) COREOPTIONSET(OPT_GUI_SUBSYSTEM, true);
}

static void setstacksize(std::string_view value, bool) {
    // The value counts kilobytes: "-t 2048" stores 2097152. It is widened before multiplying,
    // since a large count times 1024 would overflow an int.
    COREOPTIONSET(OPT_STACK_SIZE, int64_t(numericvalue(value)) * 1024);
}

static void setspecial(std::string_view value, bool fromsource) {
    // Paired by position with the names below; an entry added to one row needs its partner at the
    // same place in the other.
    constexpr OPTIONID ids[] = {
        OPT_GOSUB_SETJMP, OPT_VALIST_AS_PTR, OPT_NO_THISCALL, OPT_NO_FASTCALL, OPT_ALT_RUNTIME, OPT_NO_CMDLINE,
        OPT_RETURN_IN_FLTS
    };
    const std::initializer_list<std::string_view> names = {
        "gosub-setjmp", "valist-as-ptr", "no-thiscall", "no-fastcall", "zqrt", "nocmdline", "retinflts"
    };
    COREOPTIONSET(ids[choose(TXTLOWERCOPY(value), names, value, fromsource)], true);
}

// How far the build goes

static void onlypreprocess(std::string_view, bool) {
    COREOPTIONSET(OPT_PREPROCESS_ONLY, true);
    drv.stopaftermodules = true;
}

// -r, like -rr below, changes the output type and ends the build early. The capital forms -R and
// -RR set only the flag that keeps the files, and the build goes on.
static void onlybackend(std::string_view, bool) {
    COREOPTIONSET(OPT_OUTPUT_TYPE, OUTPUT_OBJECT);
    drv.stopaftermodules = drv.keepintermediate = true;
}

static void onlyassembly(std::string_view, bool) {
    COREOPTIONSET(OPT_OUTPUT_TYPE, OUTPUT_OBJECT);
    drv.stopafterc = drv.keepasm = true;
}

static void onlyobjects(std::string_view, bool) {
    COREOPTIONSET(OPT_OUTPUT_TYPE, OUTPUT_OBJECT);
    drv.keepobjects = true;
}

// Files and names

static void adddefine(std::string_view value, bool) { COREDEFINEADD(value); }
static void addpreinclude(std::string_view value, bool) { COREPREINCLUDEADD(value); }
// The trailing separator is dropped so that "inc" and "inc/" are entered under the same text.
static void addincludefolder(std::string_view value, bool) { COREINCDIRADD(PATHDROPTRAILSEP(value)); }
static void addlibrary(std::string_view value, bool) { HASHSTRSETADD(drv.libraries, value, LIB_ASKED); }
static void addlibraryfolder(std::string_view value, bool) {
    // Stored without its trailing separator, the form OBJINFOREADLIBBYNAME expects of a folder,
    // since it puts its own separator between the folder and the file name.
    HASHSTRSETADD(drv.librarypaths, PATHDROPTRAILSEP(value), LIB_ASKED);
}

static void excludelibraries(std::string_view value, bool) {
    for( const std::string &library : TXTSPLITBYSEP(value, ",") ) HASHSTRSETADD(drv.excluded, library, 0);
}

static void setmainmodule(std::string_view value, bool) {
    drv.mainmodule      = value;
    drv.mainmodulegiven = true;
}

// -o belongs to the module named before it: "a.bas -o x.o" renames the object of a.bas. When no
// module has been given yet, the name waits in drv.pendingout. This makes -o depend on its place
// among the arguments, unlike -x.
static void nameobject(std::string_view value, bool) {
    DRVCHECKPENDINGOUT();
    if( !drv.lastnode ) {
        drv.pendingout = value;
        return;
    }
    *drv.lastnode->object      = value;
    drv.lastnode->explicitname = true;
}

// What the driver says

static void setprint(std::string_view value, bool fromsource) {
    // The position is cast straight to PRINTREQUEST, so the words must stay in the order of that
    // enumeration.
    drv.print = PRINTREQUEST(choose(value, { "host", "target", "x", "zqlibdir", "sha-1" }, value, fromsource));
}

static void setmaxerrors(std::string_view value, bool fromsource) {
    const int count = value == "inf" ? std::numeric_limits<int>::max() : numericvalue(value);
    // Also catches what is no number at all, because numericvalue gives 0 for it. "inf" is the way
    // to ask for no practical limit.
    if( count < 1 ) DRVBADOPTION(value, fromsource);
    COREOPTIONSET(OPT_MAX_ERRORS, count);
}

static void showversion(std::string_view, bool fromsource) {
    // A source prints at once, and only while the flag is unset, so a second -version prints
    // nothing. From the command line nothing is printed here; just the flag is set.
    if( fromsource && !drv.versionshown ) DRVVERSION(drv.verbose);
    drv.versionshown = true;
}

// ---- options

enum : unsigned {
    NONE   = 0,
    VALUE  = 1,  // the next argument is its value
    SOURCE = 2,  // allowed in #cmdline
    MODULE = 4,  // there, it starts the module again
    BUILD  = 8,  // there, it starts the whole build again
};

namespace {
// For an option without VALUE, apply receives the argument itself, such as "-g", and ignores it.
// The handlers are plain functions, which lets the table be constexpr; what they change is in drv
// and in the compiler's options.
struct OPTIONROW {
    std::string_view name;
    unsigned         flags;
    void (*apply)(std::string_view value, bool fromsource);
};
}

// Names are compared with case, so "c" and "C", "o" and "O", "r" and "R" are different options.
// -help and -print lack SOURCE and work on the command line alone. The index of a row is what
// matchoption returns and drv.pendingoption holds.
static constexpr OPTIONROW options[] = {
    { "a",            VALUE | SOURCE,                    DRVOBJFILEADD },
    { "arch",         VALUE | SOURCE | MODULE | BUILD,   setarch },
    { "asm",          VALUE | SOURCE | BUILD,            setasmsyntax },
    { "b",            VALUE | SOURCE,                    DRVADDSOURCE },
    { "buildprefix",  VALUE | SOURCE | BUILD,            settext<&DRVSTATE::buildprefix> },
    { "c",            SOURCE | MODULE,                   onlyobjects },
    { "C",            SOURCE,                            setflag<&DRVSTATE::keepobjects> },
    { "d",            VALUE | SOURCE | BUILD,            adddefine },
    { "dll",          SOURCE | MODULE | BUILD,           setoutput<OUTPUT_DYNAMIC_LIB> },
    { "dylib",        SOURCE | MODULE | BUILD,           setoutput<OUTPUT_DYNAMIC_LIB> },
    { "e",            SOURCE | MODULE,                   turnon<OPT_ERROR_CHECK, OPT_UNWIND_INFO> },
    { "earray",       SOURCE | MODULE,                   turnon<OPT_ARRAY_BOUNDS_CHECK> },
    { "eassert",      SOURCE | MODULE,                   turnon<OPT_ASSERTIONS> },
    { "edebug",       SOURCE | MODULE,                   turnon<OPT_DEBUG> },
    { "edebuginfo",   SOURCE | MODULE,                   turnon<OPT_DEBUG_INFO> },
    { "elocation",    SOURCE | MODULE,                   turnon<OPT_ERROR_LOCATION> },
    { "enullptr",     SOURCE | MODULE,                   turnon<OPT_NULL_PTR_CHECK> },
    { "eunwind",      SOURCE | MODULE,                   turnon<OPT_UNWIND_INFO> },
    { "entry",        VALUE | SOURCE | MODULE | BUILD,   settext<&DRVSTATE::entry> },
    { "ex",           SOURCE | MODULE,                   turnon<OPT_ERROR_CHECK, OPT_RESUME, OPT_UNWIND_INFO> },
    { "exx",          SOURCE | MODULE,                   turnoneverycheck },
    { "export",       SOURCE | MODULE,                   turnon<OPT_EXPORT> },
    { "forcelang",    VALUE | SOURCE | MODULE,           forcelang },
    { "fpmode",       VALUE | SOURCE | MODULE | BUILD,   setfpmode },
    { "fpu",          VALUE | SOURCE | MODULE | BUILD,   setfpu },
    { "g",            SOURCE | MODULE,                   turnon<OPT_DEBUG, OPT_DEBUG_INFO, OPT_ASSERTIONS> },
    { "gen",          VALUE | SOURCE | MODULE | BUILD,   setbackend },
    { "help",         NONE,                              setflag<&DRVSTATE::help> },
    { "i",            VALUE | SOURCE | MODULE | BUILD,   addincludefolder },
    { "include",      VALUE | SOURCE | MODULE | BUILD,   addpreinclude },
    { "l",            VALUE | SOURCE,                    addlibrary },
    { "lang",         VALUE | SOURCE | MODULE,           setlang },
    { "lib",          SOURCE | MODULE | BUILD,           setoutput<OUTPUT_STATIC_LIB> },
    { "m",            VALUE | SOURCE | MODULE | BUILD,   setmainmodule },
    { "map",          VALUE | SOURCE,                    settext<&DRVSTATE::map> },
    { "maxerr",       VALUE | SOURCE,                    setmaxerrors },
    { "mt",           SOURCE | MODULE,                   setmultithreaded },
    { "nodeflibs",    SOURCE,                            setflag<&DRVSTATE::nodefaultlibs> },
    { "noerrline",    SOURCE,                            turnoff<OPT_SHOW_ERROR_LINE> },
    { "nolib",        VALUE | SOURCE,                    excludelibraries },
    { "noobjinfo",    SOURCE,                            turnoff<OPT_OBJINFO> },
    { "nostrip",      SOURCE,                            clearflag<&DRVSTATE::strip> },
    { "o",            VALUE | SOURCE | MODULE | BUILD,   nameobject },
    { "O",            VALUE | SOURCE,                    setoptimisation },
    { "p",            VALUE | SOURCE,                    addlibraryfolder },
    { "pic",          SOURCE | BUILD,                    turnon<OPT_PIC> },
    { "pp",           SOURCE | BUILD,                    onlypreprocess },
    { "prefix",       VALUE | SOURCE | BUILD,            settext<&DRVSTATE::prefixgiven> },
    { "print",        VALUE,                             setprint },
    { "profile",      SOURCE | MODULE | BUILD,           turnon<OPT_PROFILE> },
    { "r",            SOURCE | MODULE,                   onlybackend },
    { "R",            SOURCE | MODULE,                   setflag<&DRVSTATE::keepintermediate> },
    { "rr",           SOURCE | MODULE,                   onlyassembly },
    { "RR",           SOURCE | MODULE,                   setflag<&DRVSTATE::keepasm> },
    { "s",            VALUE | SOURCE,                    setsubsystem },
    { "showincludes", SOURCE | BUILD,                    turnon<OPT_SHOW_INCLUDES> },
    { "static",       SOURCE,                            setflag<&DRVSTATE::staticlink> },
    { "strip",        SOURCE,                            setflag<&DRVSTATE::strip> },
    { "t",            VALUE | SOURCE,                    setstacksize },
    { "target",       VALUE | SOURCE | MODULE | BUILD,   settarget },
    { "title",        VALUE | SOURCE,                    settext<&DRVSTATE::title> },
    { "v",            SOURCE,                            setflag<&DRVSTATE::verbose> },
    { "vec",          VALUE | SOURCE | MODULE | BUILD,   setvectorising },
    { "version",      SOURCE,                            showversion },
    { "w",            VALUE | SOURCE,                    setwarnings },
    { "Wa",           VALUE | SOURCE,                    addtooloptions<&DRVSTATE::asmoptions> },
    { "Wc",           VALUE | SOURCE,                    addtooloptions<&DRVSTATE::coptions> },
    { "Wl",           VALUE | SOURCE,                    addtooloptions<&DRVSTATE::linkoptions> },
    { "x",            VALUE | SOURCE,                    settext<&DRVSTATE::outname> },
    { "z",            VALUE | SOURCE | MODULE | BUILD,   setspecial },
};

static int matchoption(std::string_view name) {
    // The caller has taken off one dash, so "--version" arrives as "-version". Just these two
    // names are accepted with a double dash.
    if( name == "-version" || name == "-help" ) name.remove_prefix(1);
    const auto row = std::find_if(std::begin(options), std::end(options),
                                  [&](const OPTIONROW &r) { return r.name == name; });
    return row == std::end(options) ? CHOICE_NONE : int(row - options);
}

static void DRVHANDLEOPTION(int option, std::string_view value, bool fromsource) {
    options[option].apply(value, fromsource);
}

// ---- arguments

// Other compilers take -O2, -lm and -Iinclude. What else begins like that is a guess: the note says what it takes it for.
static std::string unknownnote(std::string_view argument) {
    static constexpr struct { std::string_view elsewhere, here, meaning; } attached[] = {
        { "-l", "-l ", "a library" },
        { "-L", "-p ", "a folder of libraries" },
        { "-I", "-i ", "a folder of headers" },
        { "-D", "-d ", "a constant" },
    };
    const std::string small = TXTLOWERCOPY(argument);
    // The length test leaves out single letters, whose other case can mean something else: "-L"
    // must not be answered with "-l", which takes a library and not a folder.
    if( small.size() > 2 && matchoption(small.substr(1)) != CHOICE_NONE ) return "write " + small;  // -Dll
    for( const char level : { '0', '1', '2', '3' } )
        if( argument == std::string("-O") + level ) return std::string("write -O ") + level;
    // Without this "-lang=qb" would be explained as a library named "ang=qb". -D is exempt because
    // a constant normally has an equals sign: "-DX=1" gives "write -d X=1 for a constant".
    const bool isassignment = argument.find('=') != argument.npos && !argument.starts_with("-D");  // -lang=qb
    for( const auto &row : attached )
        if( argument.starts_with(row.elsewhere) && argument.size() > row.elsewhere.size() && !isassignment )
            return std::string("write ").append(row.here).append(argument.substr(row.elsewhere.size()))
                .append(" for ").append(row.meaning);
    return "zqc -help lists them";
}

static void DRVAPPLYARG(std::string_view argument, bool fromsource);

// Reads a file named by "@name" as further arguments. Its lines go back through DRVARGSFROMTEXT,
// so a file can name other files, and fromsource is handed on, so one named in #cmdline obeys the
// same limits as #cmdline itself.
static void readresponsefile(std::string_view name, bool fromsource) {
    constexpr int MAX_DEPTH = 129;
    static int    depth     = 0;

    // Counts the files open inside one another, not all that are read. A file that names itself
    // would otherwise recurse until the stack ran out.
    if( depth >= MAX_DEPTH ) {
        ERRPOSTLINE(ERR_RECURSION_LEVEL_TOO_DEEP, "@" + std::string(name), ERRLINE_NONE);
        DRVEXIT(EXIT_FAILURE);
    }
    if( name.empty() ) DRVBADOPTION(name, fromsource);

    const std::string        file(name);
    std::vector<std::string> lines;
    if( !DRVREADLINES(file, lines) ) {
        ERRPOSTLINE(ERR_FILE_ACCESS_ERROR, file, ERRLINE_NONE);
        DRVEXIT(EXIT_FAILURE);
    }
    constexpr std::string_view mark = "\xef\xbb\xbf";  // Windows' editor begins a file with it
    // Left in place, the mark would be glued to the first word: "-g" would no longer begin with a
    // dash and would be taken for an input file.
    if( !lines.empty() && lines[0].starts_with(mark) ) lines[0].erase(0, mark.size());
    depth++;
    // A quote cannot span two lines, because each is split on its own. An option and its value
    // can, since the waiting option is kept in drv.pendingoption and not in the splitter.
    for( const std::string &line : lines ) DRVARGSFROMTEXT(line, fromsource);
    --depth;
}

// Sorts a file by its extension, in any case. An .xpm counts as handled only when DRVADDICON
// accepts it; otherwise it is refused like an unknown extension. For a name such as "hello" the
// message points to "hello.bas" when that can be read.
static void addinput(std::string_view file, bool fromsource) {
    const std::string extension = PATHEXTLOWER(file);
    if( extension == "bas" ) DRVADDSOURCE(file, fromsource);
    else if( extension == "o" ) DRVOBJFILEADD(file, fromsource);
    else if( extension == "a" ) DRVLIBFILEADD(file, fromsource);
    else if( extension == "rc" || extension == "res" ) DRVADDRESOURCE(file, fromsource);
    else if( extension != "xpm" || !DRVADDICON(file, fromsource) ) {
        const std::string source = std::string(file) + ".bas";
        refuse(file, fromsource, PATHISREADABLE(source) ? source + " is there" : "");
    }
}

// Takes one argument at a time, with drv.pendingoption as the memory between calls. While an
// option waits, the next argument is its value whatever it looks like, so "-t" followed by "-5" or
// "@x" starts no option and opens no file. An empty argument is an error as a value and is skipped
// elsewhere.
static void DRVAPPLYARG(std::string_view argument, bool fromsource) {
    if( drv.pendingoption != CHOICE_NONE ) {
        if( argument.empty() ) DRVBADOPTION(argument, fromsource);
        DRVHANDLEOPTION(drv.pendingoption, argument, fromsource);
        drv.pendingoption = CHOICE_NONE;
        return;
    }
    if( argument.empty() ) return;
    if( argument[0] == '@' ) return readresponsefile(argument.substr(1), fromsource);
    if( argument[0] != '-' ) return addinput(argument, fromsource);

    const int option = matchoption(argument.substr(1));
    if( option == CHOICE_NONE ) refuse(argument, fromsource, unknownnote(argument));
    if( fromsource && !(options[option].flags & SOURCE) ) DRVBADOPTION(argument, fromsource);
    const unsigned flags = options[option].flags;
    if( flags & VALUE ) drv.pendingoption = option;
    else DRVHANDLEOPTION(option, argument, fromsource);

    // Requested when the option's name is read, even if its value comes only with the next
    // argument. The command line needs no restart, because it is read in full before compiling
    // starts.
    if( fromsource && (flags & MODULE) ) CORERESTARTREQUEST(RESTART_MODULE);
    if( fromsource && (flags & BUILD) ) CORERESTARTREQUEST(RESTART_BUILD);
}

// Words end at blanks outside quotes; either kind of quote is an ordinary character inside the other.
void DRVARGSFROMTEXT(std::string_view text, bool fromsource) {
    size_t at = 0;
    while( at < text.size() ) {
        const size_t start = at;
        char         quote = 0;
        // A blank inside quotes does not end the word, so -d X="a b" gives the two words -d and
        // X="a b". A quote that is never closed runs to the end of the text.
        for( ; at < text.size() && (quote || text[at] != ' '); at++ ) {
            const char c = text[at];
            if( c != '"' && c != '\'' ) continue;
            if( !quote ) quote = c;
            else if( quote == c ) quote = 0;
        }
        // Nothing was taken, so this is a blank between words; stepping over it is what keeps the
        // loop moving.
        if( at == start ) {
            at++;
            continue;
        }
        std::string_view word = text.substr(start, at - start);
        // Only an unclosed quote can leave blanks at the end. The word begins with something other
        // than a blank, so the search always finds a position: for four characters with the last
        // non-blank at 1, two are removed.
        word.remove_suffix(word.size() - 1 - word.find_last_not_of(' '));
        DRVAPPLYARG(TXTUNQUOTE(word), fromsource);
    }
}

void DRVPARSEARGS(int count, char **arguments) {
    for( int i = 1; i < count; i++ ) DRVAPPLYARG(arguments[i], false);
    // An option still waiting after the last argument has no value, as in "zqc a.bas -x". The last
    // argument is named in the message, which is the option itself unless a response file ended
    // with it.
    if( drv.pendingoption != CHOICE_NONE ) DRVBADOPTION(arguments[count - 1], false);
}

// ---- checks

[[noreturn]] static void reject(ERRMSGNUM error, std::string_view detail) {
    ERRPOSTLINE(error, detail, ERRLINE_NONE);
    DRVEXIT(EXIT_FAILURE);
}

// Unlike reject, this returns, so the checks that follow can still post their own errors in the
// same run.
static void report(ERRMSGNUM error, std::string_view detail = {}) {
    ERRPOSTLINE(error, detail, ERRLINE_NONE);
}

static bool targethaspic() {
    // 32-bit x86 is ruled out first, on any system, so a dynamic library for it is built without
    // OPT_PIC.
    if( CORECPUFAMILY() == FAMILY_X86 ) return false;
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

// The default is GAS for 32-bit x86 outside Darwin and GCC elsewhere; -gen replaces it, and the
// result is checked against the processor. "-gen gas" for x86_64 is rejected, as is "-gen gas64"
// for 32-bit x86. OPT_CPU_TYPE must be final before this runs.
static void choosebackend() {
    const CPUFAMILY family = CORECPUFAMILY();
    const bool      darwin = COREOPTIONGET(OPT_TARGET_SYSTEM) == TARGETSYS_DARWIN;
    COREOPTIONSET(OPT_BACKEND, family == FAMILY_X86 && !darwin ? BACKEND_GAS : BACKEND_GCC);
    if( drv.backend != CHOICE_NONE ) COREOPTIONSET(OPT_BACKEND, drv.backend);

    const int64_t backend = COREOPTIONGET(OPT_BACKEND);
    if( (backend == BACKEND_GAS && family != FAMILY_X86) || (backend == BACKEND_GAS64 && family != FAMILY_X86_64) )
        reject(ERR_ASSEMBLER_BACKEND_INCOMPATIBLE_WITH_CPU, CORECPUNAME());
    if( backend == BACKEND_GAS64 && darwin )
        reject(ERR_INVALID_COMMAND_LINE_OPTION, "-gen gas64 is not available for " + std::string(CORETARGETNAME()));
}

static void checkresources() {
    bool resources = false, icon = false;
    switch( COREOPTIONGET(OPT_TARGET_SYSTEM) ) {
    case TARGETSYS_WIN32:
    case TARGETSYS_CYGWIN:
    case TARGETSYS_XBOX: resources = true; break;
    case TARGETSYS_DOS:
    case TARGETSYS_JS:   break;
    // The remaining systems take an icon but no resource files, the three above take resources but
    // no icon, and DOS and JS take neither.
    default:             icon = true;
    }
    if( !resources && !drv.resources.empty() )
        reject(ERR_RESOURCE_FILE_NOT_SUPPORTED_BY_TARGET, drv.resources.front().source);
    if( !icon && !drv.icon.source.empty() ) reject(ERR_RESOURCE_FILE_NOT_SUPPORTED_BY_TARGET, drv.icon.source);
}

static void chooseasmsyntax() {
    const int64_t backend = COREOPTIONGET(OPT_BACKEND);
    // A default only: an -asm given by the user is applied below and overrides it. The backend
    // must already be chosen, since both tests here depend on it.
    if( COREOPTIONGET(OPT_TARGET_SYSTEM) == TARGETSYS_DARWIN && backend != BACKEND_GAS )
        COREOPTIONSET(OPT_ASM_SYNTAX, ASMSYNTAX_ATT);
    if( drv.asmsyntax == CHOICE_NONE ) return;

    if( !CORETARGETX86() ) report(ERR_ASM_OPTION_NOT_SUPPORTED_FOR_TARGET, CORETARGETNAME());
    if( (backend == BACKEND_GAS || backend == BACKEND_GAS64) && drv.asmsyntax == ASMSYNTAX_ATT )
        report(ERR_ASM_ATT_USED_FOR_GAS);
    COREOPTIONSET(OPT_ASM_SYNTAX, drv.asmsyntax);
}

static void choosepic() {
    const int64_t output = COREOPTIONGET(OPT_OUTPUT_TYPE);
    // Done before the checks, so a dynamic library gets the option unasked where the target has
    // it. Where it does not, the option stays off and no error arises unless the user gave -pic.
    if( output == OUTPUT_DYNAMIC_LIB && targethaspic() ) COREOPTIONSET(OPT_PIC, true);
    if( !COREOPTIONGET(OPT_PIC) ) return;
    if( output == OUTPUT_EXECUTABLE ) report(ERR_PIC_USED_FOR_EXECUTABLE);
    else if( !targethaspic() ) report(ERR_PIC_NOT_SUPPORTED_BY_TARGET);
}

// Runs once all arguments are known, because these rules join options that may come in any order.
// The order inside matters: the processor is settled first, the backend is chosen from it, and the
// assembler syntax is checked against the backend.
void DRVFINISHOPTIONS() {
    DRVCHECKPENDINGOUT();
    if( COREOPTIONGET(OPT_FPU) == FPU_X87 && COREOPTIONGET(OPT_VECTORISE) != VECTORISE_NONE )
        reject(ERR_OPTION_REQUIRES_SSE, {});
    if( drv.cpu != CHOICE_NONE ) COREOPTIONSET(OPT_CPU_TYPE, drv.cpu);
    if( COREOPTIONGET(OPT_TARGET_SYSTEM) == TARGETSYS_DOS && CORECPUFAMILY() != FAMILY_X86 )
        reject(ERR_NON_X86_CPU_FOR_DOS, CORECPUNAME());
    choosebackend();
    checkresources();
    chooseasmsyntax();
    choosepic();
    COREOPTIONSET(OPT_STACK_SIZE, -1);  // the target's own, when -t gave none
}
