// What a program can ask the compiler while it is compiled: its version, the source's place, the
// options and the target as defines; texts, names and types through macros that are procedures here.

#include "preprocessor/predefined.h"

#include "ast/const.h"
#include "ast/optimiser/opt.h"
#include "ast/tree.h"
#include "core/env.h"
#include "core/text.h"
#include "core/version.h"
#include "lexer/scan.h"
#include "parser/declarations/type.h"
#include "parser/expressions/expr.h"
#include "parser/expressions/variable.h"
#include "parser/qualified-name.h"
#include "preprocessor/include.h"
#include "symbols/const.h"
#include "symbols/linker-name.h"
#include "symbols/proc.h"
#include "symbols/text.h"

#include <cstdlib>
#include <ctime>
#include <unordered_map>

using std::string;
using std::u16string;

// ---- values of the defines

static string truth(bool value) { return value ? "-1" : "0"; }
static string optiontext(OPTIONID option) { return std::to_string(COREOPTIONGET(option)); }

// The option and the value are template arguments, so that each instance is a plain procedure
// without parameters that fits a row of `intrinsics`.
template<OPTIONID option, int value>
static string optionis() { return truth(COREOPTIONGET(option) == value); }
template<OPTIONID option>
static string optionvalue() { return optiontext(option); }
template<OPTIONID option>
static string optionisset() { return truth(COREOPTIONGET(option)); }

// Names the two values of a switch; an option with a value other than 0 or 1 gives an empty text.
template<OPTIONID option>
static string oneof(const char *zero, const char *one) {
    int64_t value = COREOPTIONGET(option);
    return value == 0 ? zero : value == 1 ? one : "";
}

static string buildyear() { return VERSION_BUILDDATE().substr(0, 4); }

static string builddate() {  // mm-dd-yyyy
    string iso = VERSION_BUILDDATE();
    // Turns yyyy-mm-dd around: from position 5 on stands mm-dd, and buildyear supplies the first
    // four characters.
    return iso.substr(5) + "-" + buildyear();
}

static string functionname() {
    const SYMBOLREC *proc = env.place.proc;
    // Code outside any procedure counts as the main procedure. Both special names are tested
    // before SYMBPROCDISPLAYNAME, so the symbol's own name is not shown for them.
    if( !proc || (proc->stats & STAT_MAINPROC) ) return "__ZQ_MAINPROC__";
    if( proc->stats & STAT_MODLEVELPROC ) return "__ZQ_MODLEVELPROC__";
    return SYMBPROCDISPLAYNAME(proc);
}

// SOURCE_DATE_EPOCH fixes the time for builds that must repeat themselves.
static bool readepoch(const char *text, time_t &seconds) {
    constexpr uint64_t year10000 = 253402300800;
    // Trailing blanks are dropped from this view alone; a text of nothing but blanks becomes empty
    // and is refused below.
    std::string_view digits = text;
    while( !digits.empty() && digits.back() == ' ' ) digits.remove_suffix(1);
    uint64_t value = 0;
    for( char c : digits ) {
        // The limit is tested before each multiplication, so the value cannot overflow: the
        // largest that passes is 253402300799, which grows to at most 2534023007999. The test
        // after the loop catches a last digit that went past the limit.
        if( c < '0' || c > '9' || value >= year10000 ) return false;
        value = value * 10 + unsigned(c - '0');
    }
    if( digits.empty() || value >= year10000 ) return false;
    seconds = time_t(value);
    return true;
}

static std::tm compiletime() {
    enum { UNKNOWN, CLOCK, FIXED };
    // The environment is read once in the process, so a malformed value is reported once and the
    // clock is used from then on. The choice is kept, but the clock's time is read anew at each
    // call.
    static int source = UNKNOWN;
    static time_t fixed;
    if( source == UNKNOWN ) {
        source = CLOCK;
        const char *text = getenv("SOURCE_DATE_EPOCH");
        if( text && *text ) {
            if( readepoch(text, fixed) ) source = FIXED;
            else ERRPOSTLINE(ERR_MALFORMED_SOURCE_DATE_EPOCH, {});
        }
    }
    time_t now = source == FIXED ? fixed : time(nullptr);
    // A fixed time is read as UTC, so the result doesn't depend on the machine's time zone; the
    // clock's time is shown as local time.
    const std::tm *fields = source == FIXED ? gmtime(&now) : localtime(&now);
    return fields ? *fields : std::tm{};
}

static string timetext(const char *format) {
    std::tm fields = compiletime();
    char text[32];
    // strftime returns the length it wrote, or 0 if the text doesn't fit, which would give an
    // empty string. The formats used here need at most 10 characters.
    return string(text, strftime(text, sizeof text, format, &fields));
}

static string runtimechecks() {
    // The position in this list is the bit number in __ZQ_ERR__, so a new option belongs at the
    // end. With only OPT_RESUME and OPT_NULL_PTR_CHECK set, bits 1 and 4 give 2 + 16 = 18.
    static constexpr OPTIONID bits[] = {
        OPT_ERROR_CHECK, OPT_RESUME, OPT_EXTRA_CHECK, OPT_ARRAY_BOUNDS_CHECK, OPT_NULL_PTR_CHECK,
        OPT_ASSERTIONS, OPT_DEBUG_INFO, OPT_DEBUG, OPT_ERROR_LOCATION, OPT_UNWIND_INFO,
    };
    int mask = 0;
    for( size_t i = 0; i < std::size(bits); i++ ) mask |= (COREOPTIONGET(bits[i]) != 0) << i;
    return std::to_string(mask);
}

namespace {
struct INTRINSIC {
    const char *name;
    PPTEXTPROC  value;
    unsigned    flags;
};
}

// Flags tell whether the value is a string for the program: __FILE__ and __FILE_NQ__ share one
// value and differ only in PPDEF_QUOTED.
static constexpr INTRINSIC intrinsics[] = {
    { "__ZQ_MT__",              optionisset<OPT_MULTITHREADED>, 0 },
    { "__FILE__",               [] { return env.file.path; }, PPDEF_QUOTED },
    { "__FILE_NQ__",            [] { return env.file.path; }, 0 },
    { "__FUNCTION__",           functionname, PPDEF_QUOTED },
    { "__FUNCTION_NQ__",        functionname, 0 },
    { "__LINE__",               [] { return std::to_string(LEXLINE()); }, 0 },
    { "__DATE__",               [] { return timetext("%m-%d-%Y"); }, PPDEF_QUOTED },
    { "__DATE_ISO__",           [] { return timetext("%Y-%m-%d"); }, PPDEF_QUOTED },
    { "__TIME__",               [] { return timetext("%H:%M:%S"); }, PPDEF_QUOTED },
    { "__PATH__",               CORESOURCEDIR, PPDEF_QUOTED },
    { "__ZQ_OPTION_BYVAL__",    [] { return truth(env.passing == PASSING_BYVAL); }, 0 },
    { "__ZQ_OPTION_DYNAMIC__",  [] { return truth(env.dynamicarrays); }, 0 },
    { "__ZQ_OPTION_ESCAPE__",   [] { return truth(env.escapes); }, 0 },
    { "__ZQ_OPTION_EXPLICIT__", [] { return truth(env.explicitvars); }, 0 },
    { "__ZQ_OPTION_PRIVATE__",  [] { return truth(!env.publicprocs); }, 0 },
    { "__ZQ_OPTION_GOSUB__",    [] { return truth(env.gosub); }, 0 },
    { "__ZQ_OUT_EXE__",         optionis<OPT_OUTPUT_TYPE, OUTPUT_EXECUTABLE>, 0 },
    { "__ZQ_OUT_LIB__",         optionis<OPT_OUTPUT_TYPE, OUTPUT_STATIC_LIB>, 0 },
    { "__ZQ_OUT_DLL__",         optionis<OPT_OUTPUT_TYPE, OUTPUT_DYNAMIC_LIB>, 0 },
    { "__ZQ_OUT_OBJ__",         optionis<OPT_OUTPUT_TYPE, OUTPUT_OBJECT>, 0 },
    { "__ZQ_DEBUG__",           optionisset<OPT_DEBUG>, 0 },
    { "__ZQ_ERR__",             runtimechecks, 0 },
    { "__ZQ_LANG__",            [] { return string(CORELANGNAME(int(COREOPTIONGET(OPT_LANG)))); }, PPDEF_QUOTED },
    { "__ZQ_BACKEND__",         [] { return string(COREBACKENDNAME()); }, PPDEF_QUOTED },
    { "__ZQ_FPU__",             [] { return oneof<OPT_FPU>("x87", "sse"); }, PPDEF_QUOTED },
    { "__ZQ_FPMODE__",          [] { return oneof<OPT_FP_MODE>("precise", "fast"); }, PPDEF_QUOTED },
    { "__ZQ_GCC__",             optionis<OPT_BACKEND, BACKEND_GCC>, 0 },
    { "__ZQ_GUI__",             optionis<OPT_GUI_SUBSYSTEM, 1>, 0 },
    { "__ZQ_OPTIMIZE__",        optionvalue<OPT_OPTIMISE>, 0 },
};

static string quoted(std::string_view text) { return '"' + string(text) + '"'; }

// These values can't change during a compilation, so they are defined as finished text, with the
// quotes already in it, and need no procedure.
static void defineversion() {
    string version(VERSION_TEXT);
    PPNEWTEXTDEFINE("__ZQ_VERSION__", quoted(version));
    PPNEWTEXTDEFINE("__ZQ_BUILD_DATE__", quoted(builddate()));
    PPNEWTEXTDEFINE("__ZQ_BUILD_DATE_ISO__", quoted(VERSION_BUILDDATE()));
    PPNEWTEXTDEFINE("__ZQ_VER_MAJOR__", std::to_string(VERSION_MAJOR));
    PPNEWTEXTDEFINE("__ZQ_VER_MINOR__", std::to_string(VERSION_MINOR));
    PPNEWTEXTDEFINE("__ZQ_VER_PATCH__", std::to_string(VERSION_PATCH));
    PPNEWTEXTDEFINE("__ZQ_SIGNATURE__", quoted("Zephyrine " + version));
    PPNEWTEXTDEFINE("__ZQ_BUILD_SHA1__", quoted(VERSION_COMMIT));
}

// Most of these defines have an empty text: a program can only ask whether they exist, so a
// condition that fails defines nothing rather than 0.
static void definetarget(bool ismain) {
    auto define = [](bool when, const char *name) {
        if( when ) PPNEWTEXTDEFINE(name, {});
    };
    CPUFAMILY family = CORECPUFAMILY();
    bool isunix = env.targetbits & TARGET_UNIX;

    PPNEWTEXTDEFINE("__ZQ_" + TXTUPPERCOPY(env.targetname) + "__", {});
    define(env.targetbits & TARGET_POSESASLINUX, "__ZQ_LINUX__");
    define(isunix, "__ZQ_UNIX__");
    define(!isunix, "__ZQ_PCOS__");
    define(CORETARGET64BIT(), "__ZQ_64BIT__");
    define(family == FAMILY_ARM || family == FAMILY_AARCH64, "__ZQ_ARM__");
    define(CORETARGETX86(), "__ZQ_X86__");
    if( CORETARGETX86() )
        PPNEWTEXTDEFINE("__ZQ_ASM__", {}, false, [] { return oneof<OPT_ASM_SYNTAX>("intel", "att"); }, PPDEF_QUOTED);
    // Relies on the PowerPC families standing next to each other in CPUFAMILY; one added outside
    // that range would be missed.
    define(family >= FAMILY_POWERPC && family <= FAMILY_POWERPC64LE, "__ZQ_PPC__");
    define(CORETARGETBIGENDIAN(), "__ZQ_BIGENDIAN__");
    define(ismain, "__ZQ_MAIN__");
    define(COREOPTIONGET(OPT_FPU) > FPU_X87, "__ZQ_SSE__");
    PPNEWTEXTDEFINE("__ZQ_VECTORIZE__", optiontext(OPT_VECTORISE));
}

// ---- evaluating text in the middle of an expression

namespace {
// What the expression parser keeps between its levels must survive another expression.
class PARSERSTATESAVER {
    EXPRCONTEXT context{ 0, EXPR_CALLARGS };
    WANTEDTYPE  wanted{ DT_NONE, nullptr };
    // Read by the initialiser before the constructor's body sets the parser's count to 0, so the
    // inner expression starts with no open parentheses and the outer count comes back at the end
    // of the scope.
    int         openparens = parser.openparens;

public:
    PARSERSTATESAVER() { parser.openparens = 0; }
    ~PARSERSTATESAVER() { parser.openparens = openparens; }
};
}

static u16string valuetext(ASTNODEREC *expr, ERRMSGNUM &error) {
    if( expr->kind == NODE_CONST ) return TXTWIDEN(ASTCONSTTOSTR(expr));

    u16string text;
    // What isn't a number must be a string literal that is read-only; other expressions are
    // reported as not constant, and their tree is freed as well.
    SYMBOLREC *literal = ASTISREADONLYEXPR(expr) ? ASTLITSTRSYMOF(expr) : nullptr;
    if( !literal ) error = ERR_EXPECTED_CONSTANT;
    else if( lex->wide ) text = SYMBSTRLITTOWSOURCE(literal);
    else text = TXTWIDEN(SYMBSTRLITTOSOURCE(literal));
    ASTFREETREE(expr);
    return text;
}

// Runs the expression parser over `text` as if it were source. A refusal for depth is passed on in
// `error`, but a fault in the expression itself is reported here with its text and leaves `error`
// as it was: callers then see only an empty result.
static u16string evaluate(const u16string &text, int &error) {
    if( env.includedepth >= MAX_INCLUDE_DEPTH ) error = ERR_RECURSION_LEVEL_TOO_DEEP;
    // The added newline gives the expression an end of line to stop at. An empty text is no error
    // and yields nothing.
    if( error || text.empty() || !LEXENTERTEXT(text + u'\n') ) return {};

    PARSERSTATESAVER saver;
    u16string value;
    ERRMSGNUM fault = ERR_NONE;
    if( ASTNODEREC *expr = CEXPRMAIN() ) value = valuetext(ASTSIMPLIFYTREE(expr), fault);
    else fault = ERR_SYNTAX_ERROR;
    // The whole text must be used up, so "1 2" is a syntax error. The token has to be looked at
    // before LEXLEAVETEXT, which returns to the outer text.
    if( !fault && LEXTOKENID() != TK_EOL && LEXTOKENID() != TK_EOF ) fault = ERR_SYNTAX_ERROR;
    LEXLEAVETEXT();

    if( !fault ) return value;
    ERRPOSTLINE(fault, TXTNARROW(text));
    return {};
}

// Sets `value` only when it returns true; a false return leaves `error` set.
static bool evaluateint(const u16string &text, int &value, int &error) {
    string number = TXTNARROW(evaluate(text, error));
    if( error ) return false;
    if( TXTPARSEINT(number, value) ) return true;
    error = ERR_SYNTAX_ERROR;
    return false;
}

// ---- the macros

static std::unordered_map<string, std::vector<string>> uniqueids;

// `last` is an index, not a count: 1 demands two arguments. An error that was already set also
// makes this false, so callers can rely on one test.
static bool hasargs(const PPMACROARGS &args, int last, int &error) {
    for( int i = 0; i <= last; i++ )
        if( args.text[size_t(i)].empty() ) error = ERR_ARGUMENT_COUNT_MISMATCH;
    return !error;
}

// Pushes a fresh name for this ID and expands to nothing, so it can stand on a line of its own.
// Nested uses of the same ID each get their own name.
static u16string uniqueidpush(PPMACROARGS &args, int &error) {
    if( hasargs(args, 0, error) ) uniqueids[TXTNARROW(args.text[0])].push_back(SYMBMAKETEMPNAME(true));
    return {};
}

static u16string uniqueid(PPMACROARGS &args, int &error) {
    if( !hasargs(args, 0, error) ) return {};
    auto found = uniqueids.find(TXTNARROW(args.text[0]));
    // Asking for an ID that has no name gives an empty text, while uniqueidpop treats the same
    // state as an error. Popping leaves an empty stack in the map, hence both tests.
    if( found == uniqueids.end() || found->second.empty() ) return {};
    return TXTWIDEN(found->second.back());
}

static u16string uniqueidpop(PPMACROARGS &args, int &error) {
    if( !hasargs(args, 0, error) ) return {};
    auto found = uniqueids.find(TXTNARROW(args.text[0]));
    if( found == uniqueids.end() || found->second.empty() ) error = ERR_SYNTAX_ERROR;
    else found->second.pop_back();
    return {};
}

// Lists and words are taken apart in UTF-8, which loses no character.
static u16string fromutf8(std::string_view text) {
    u16string units;
    LEXDECODE(text, ENCODING_UTF8, units);
    return units;
}

static u16string argcount(PPMACROARGS &args, int &) { return TXTWIDEN(std::to_string(args.count)); }

static u16string argextract(PPMACROARGS &args, int &error) {
    int n;
    if( !hasargs(args, 0, error) || !evaluateint(args.text[0], n, error) ) return {};
    if( n < 0 ) error = ERR_SYNTAX_ERROR;
    // The count includes ARGNUM itself. For an index and a,b,c it is 4, so 0 to 2 are valid and 2
    // gives c. An index too high gives nothing; a negative one is an error.
    if( n < 0 || n >= args.count - 1 ) return {};
    // The list arrives as one text in the last argument and is split again here, so the index is
    // checked a second time against the parts really found.
    std::vector<string> parts = TXTSPLITARGLIST(TXTTOUTF8(args.text[1]));
    return size_t(n) < parts.size() ? fromutf8(parts[size_t(n)]) : u16string();
}

// The words on one side of the first separator, or the third argument when there are none.
static u16string argside(PPMACROARGS &args, int &error, bool isleft) {
    // Only the first two arguments are demanded; the third, the fallback, may be empty.
    if( !hasargs(args, 1, error) ) return {};
    std::vector<string> words = TXTSPLITWORDS(TXTTOUTF8(args.text[0]));
    if( words.empty() ) error = ERR_SYNTAX_ERROR;

    // Both sides of the comparison are put in upper case, so the separator matches in any case,
    // while the words returned keep their own.
    string separator = TXTUPPERCOPY(TXTTOUTF8(args.text[1])), side;
    size_t at = 0;
    while( at < words.size() && TXTUPPERCOPY(words[at]) != separator ) at++;
    if( at == words.size() ) return args.text[2];
    // For the words a b SEP c, `at` is 2: the left side takes 0 and 1 and gives "a b", the right
    // side starts at 3 and gives "c". Blanks between words shrink to one.
    for( size_t i = isleft ? 0 : at + 1; i < (isleft ? at : words.size()); i++ )
        side += (side.empty() ? "" : " ") + words[i];
    // A separator at the very edge leaves no words on that side, which gives the fallback too.
    return side.empty() ? args.text[2] : fromutf8(side);
}

static u16string argleftof(PPMACROARGS &args, int &error) { return argside(args, error, true); }
static u16string argrightof(PPMACROARGS &args, int &error) { return argside(args, error, false); }

static u16string join(PPMACROARGS &args, int &error) {
    return hasargs(args, 1, error) ? args.text[0] + args.text[1] : u16string();
}

static u16string quote(PPMACROARGS &args, int &) {
    if( args.text[0].empty() ) return u"\"\"";
    // Quotes inside are doubled so that they don't end the literal: a"b becomes $"a""b". unquote
    // knows this prefix and undoes both steps.
    return u"$\"" + TXTSUBSTALLW(args.text[0], u"\"", u"\"\"") + u"\"";
}

static u16string unquote(PPMACROARGS &args, int &) {
    const u16string &text = args.text[0];
    size_t prefix = 0;
    // The least sizes make sure that the closing quote is not the opening one: a lone quote comes
    // back unchanged, as does any text that isn't fully quoted.
    if( text.size() >= 3 && text[0] == '$' && text[1] == '"' ) prefix = 2;
    else if( text.size() >= 2 && text[0] == '"' ) prefix = 1;
    if( !prefix || text.back() != '"' ) return text;
    // For $"a""b" the size is 7 and the prefix 2, so 4 characters from position 2 remain, a""b,
    // and the doubled quote becomes one.
    return TXTSUBSTALLW(text.substr(prefix, text.size() - prefix - 1), u"\"\"", u"\"");
}

static u16string eval(PPMACROARGS &args, int &error) { return evaluate(args.text[0], error); }

static u16string iif(PPMACROARGS &args, int &error) {
    if( !hasargs(args, 2, error) ) return {};
    // Only the condition is evaluated; the chosen branch is returned as the text it was given.
    string value = TXTLOWERCOPY(TXTNARROW(evaluate(args.text[0], error)));
    if( error ) return {};
    // The words true and false are tested first, as strtod reads both as 0. Other texts count by
    // their number, so 0.5 is true, and an empty result, as after a fault that evaluate has
    // reported, picks the third argument.
    bool istrue = value == "true" || (value != "false" && strtod(value.c_str(), nullptr) != 0);
    return args.text[istrue ? 1 : 2];
}

// ---- questions about symbols and types

namespace {
// The order matters: querysymbolmacro gives queries from QUERY_TYPENAME on another default lookup.
// Programs pass these numbers, so they are fixed.
enum QUERY : int {
    QUERY_KIND, QUERY_TYPE, QUERY_CLASS, QUERY_TYPENAME, QUERY_TYPENAMEID, QUERY_MANGLED, QUERY_EXISTS,
    QUERY_COUNT, QUERY_MASK = 0xff
};
// Combined with a query in one number: 0x203 asks for the type's name, 3, and looks among types
// only.
enum QUERYLOOKUP : int { QUERYLOOKUP_SYMBOL = 0x100, QUERYLOOKUP_TYPE = 0x200, QUERYLOOKUP_MASK = 0xff00 };

// Without a symbol, `spec` may still hold a type, so answers about types read `spec` and only
// those about symbols read `sym`.
struct QUERIED {
    SYMBOLREC *sym = nullptr;
    TYPESPEC   spec;
};
}

// An untyped keyword is something only for those who ask for its kind or whether it exists.
static SYMBOLREC *querysymbol(int query, TYPESPEC &spec) {
    TOKENCLASS cls = LEXTOKENCLASS();
    if( cls > TKCLASS_BUILTIN && !(cls == TKCLASS_OPERATOR && LEXTOKENCHAIN()) ) return nullptr;
    SYMBOLREC *parent = nullptr, *sym = CNAMEDSYMBOL(parent);
    if( !sym ) return nullptr;

    spec.type = sym->type;
    spec.subtype = sym->subtype;
    if( sym->kind == SYMB_KEYWORD && DTYPEISNONE(sym->type) && query != QUERY_KIND && query != QUERY_EXISTS )
        return nullptr;
    if( sym->kind == SYMB_STRUCT ) {
        // A struct's own symbol serves as the subtype, so that the type can be named. After a "."
        // the specification moves on to the member, which also replaces the symbol if one was
        // found.
        spec.subtype = sym;
        if( LEXTOKENID() == '.' ) {
            CUDTTYPEMEMBER(spec, false);
            if( spec.member ) sym = spec.member;
        }
    } else if( DTYPEPLAIN(sym->type) == DT_FIXSTR ) {
        spec.length = sym->length;
    }
    // Leftover tokens mean that the text was more than a name, so it is no symbol and the type
    // lookup gets its turn. No newline was added to this text, so its end is TK_EOF and not
    // TK_EOL.
    return LEXTOKENID() == TK_EOF ? sym : nullptr;
}

static QUERIED findqueried(const u16string &text, int query, int lookups) {
    PARSERSTATESAVER saver;
    QUERIED found;
    if( (lookups & QUERYLOOKUP_SYMBOL) && LEXENTERTEXT(text) ) {
        found.sym = querysymbol(query, found.spec);
        LEXLEAVETEXT();
    }
    // Types are tried only when no symbol was found, and the text is entered afresh because the
    // first attempt has already used its tokens.
    if( !found.sym && (lookups & QUERYLOOKUP_TYPE) && LEXENTERTEXT(text) ) {
        // querysymbol may have filled this in before it gave up, and those remains must not mix
        // with the type read next.
        found.spec = {};
        CTYPEOFARG(found.spec);
        LEXLEAVETEXT();
    }
    return found;
}

static string typetext(const TYPESPEC &spec) {
    return TXTUPPERCOPY(SYMBTYPETOSTR(spec.type, spec.subtype, spec.length, spec.haslength));
}

static string typeidtext(const TYPESPEC &spec) {
    string text = typetext(spec);
    for( char &c : text )
        if( std::string_view(" .()*").find(c) != string::npos ) c = '_';
    return text;
}

static string mangledtext(const QUERIED &found) {
    SYMBOLREC *subtype = found.sym ? found.sym : found.spec.subtype;
    if( !subtype && DTYPEISNONE(found.spec.type) ) return "0";
    string text;
    SYMBAPPENDTYPECODE(text, found.spec.type, found.spec.subtype ? found.spec.subtype : subtype);
    // Encoding a type collects substitutions; they are cleared so that the next name encoded
    // starts without them.
    SYMBRESETSUBSTLIST();
    return text;
}

static string answer(int query, const QUERIED &found) {
    switch( query ) {
    case QUERY_KIND: {
        const SYMBOLREC *sym = found.sym ? found.sym : found.spec.subtype;
        // A type without a symbol of its own answers with the kind of its subtype, and 0 when
        // there is none.
        return std::to_string(sym ? sym->kind : 0);
    }
    case QUERY_TYPE:       return std::to_string(found.spec.type);
    case QUERY_CLASS:      return std::to_string(DTYPEROWOF(found.spec.type).cls);
    case QUERY_TYPENAME:   return typetext(found.spec);
    case QUERY_TYPENAMEID: return typeidtext(found.spec);
    case QUERY_MANGLED:    return mangledtext(found);
    // QUERY_EXISTS ends up here and counts symbols only: a text that was read merely as a type
    // gives 0.
    default:               return truth(found.sym != nullptr);
    }
}

static u16string querysymbolmacro(PPMACROARGS &args, int &error) {
    int what;
    // Tested here as well as in evaluate, because findqueried enters the text without looking at
    // the depth.
    if( env.includedepth >= MAX_INCLUDE_DEPTH ) error = ERR_RECURSION_LEVEL_TOO_DEEP;
    if( error || !hasargs(args, 1, error) || !evaluateint(args.text[0], what, error) ) return {};

    int query = what & QUERY_MASK, lookups = what & QUERYLOOKUP_MASK;
    if( query >= QUERY_COUNT ) {
        error = ERR_SYNTAX_ERROR;
        return u"-1";
    }
    // Without lookup bits, kind, type and class try symbols and then types, while the later
    // queries try symbols alone. So 0 acts as 0x300 and 3 looks with 0x100.
    if( !lookups ) lookups = query >= QUERY_TYPENAME ? QUERYLOOKUP_SYMBOL : QUERYLOOKUP_SYMBOL | QUERYLOOKUP_TYPE;
    return TXTWIDEN(answer(query, findqueried(args.text[1], query, lookups)));
}

namespace {
struct BUILTINMACRO {
    const char *name;
    PPMACROPROC proc;
    unsigned    flags;
    // Unused places are null and are skipped by definemacro. The procedures read args.text by
    // position, so the order of the names must agree with theirs.
    const char *params[3];
};
}

static constexpr BUILTINMACRO macros[] = {
    { "__ZQ_UNIQUEID_PUSH__", uniqueidpush,     0,              { "ID" } },
    { "__ZQ_UNIQUEID__",      uniqueid,         0,              { "ID" } },
    { "__ZQ_UNIQUEID_POP__",  uniqueidpop,      0,              { "ID" } },
    { "__ZQ_ARG_COUNT__",     argcount,         PPDEF_VARIADIC, { "ARGS" } },
    { "__ZQ_ARG_EXTRACT__",   argextract,       PPDEF_VARIADIC, { "ARGNUM", "ARGS" } },
    { "__ZQ_ARG_LEFTOF__",    argleftof,        PPDEF_VARIADIC, { "ARG", "SEP", "RET" } },
    { "__ZQ_ARG_RIGHTOF__",   argrightof,       PPDEF_VARIADIC, { "ARG", "SEP", "RET" } },
    { "__ZQ_JOIN__",          join,             0,              { "L", "R" } },
    { "__ZQ_QUOTE__",         quote,            0,              { "ARG" } },
    { "__ZQ_UNQUOTE__",       unquote,          0,              { "ARG" } },
    { "__ZQ_EVAL__",          eval,             0,              { "ARG" } },
    { "__ZQ_IIF__",           iif,              0,              { "CMPEXPR", "TEXPR", "FEXPR" } },
    { "__ZQ_QUERY_SYMBOL__",  querysymbolmacro, 0,              { "WHAT", "SYM" } },
};

static void definemacro(const BUILTINMACRO &row) {
    PPMACROPARAMS params;
    for( const char *name : row.params )
        if( name ) PPNEWMACROPARAM(params, name);
    SYMBOLREC *sym = PPNEWMACRODEFINE(row.name, params, {}, row.flags | PPDEF_NEEDSPARENS);
    // The define is made with an empty body and gets its procedure afterwards; when no symbol
    // could be made there is nothing to attach it to.
    if( sym ) sym->define.macroproc = row.proc;
}

void PPDEFINESSETUP(bool ismain) {
    defineversion();
    // Passes the procedure and not its result, so values such as the line or the time are not
    // fixed at setup.
    for( const INTRINSIC &row : intrinsics ) PPNEWTEXTDEFINE(row.name, {}, false, row.value, row.flags);
    definetarget(ismain);
    for( const BUILTINMACRO &row : macros ) definemacro(row);
}

void PPDEFINESSHUTDOWN() {
    // The map is static and would otherwise carry names pushed in one compilation into the next.
    uniqueids.clear();
    PPMACROSHUTDOWN();
}
