// The runtime library's declarations and the intrinsic macros, and what all builders of calls share.

#include "runtime-calls/rtl.h"

#include "ast/arg.h"
#include "ast/call.h"
#include "ast/const.h"
#include "ast/proc.h"
#include "core/text.h"
#include "preprocessor/macro.h"
#include "runtime-calls/error.h"
#include "runtime-calls/gfx.h"
#include "runtime-calls/print.h"
#include "runtime-calls/system.h"
#include "symbols/overload.h"
#include "symbols/proc.h"

#include <algorithm>

// ---- declarations

namespace {
// Declares the runtime library's routines and the intrinsic macros for the current dialect and
// target, and builds calls to them. RTLDECLAREALL walks the rows of the table, skips those that
// isdeclaredhere turns down and keeps the first symbol of each name in procs; then it defines the
// macros of the dialect. RTLPROC reads procs by the row that an RTLNAME found at compile time, so
// the declarations must come before any call is built. RTLCALL adds the arguments to a call node
// and RTLAPPEND makes it a statement; null passes through both, so builders can nest them without
// checks.
enum RTLOPTION : unsigned {
    OVERLOADED   = 0x001,
    THROWS       = 0x002,  // returns a runtime error number, which a statement checks
    DOLLAR       = 0x004,  // may be written with a "$"
    CLONABLE     = 0x008,
    QBPREFIX     = 0x010,  // "__name" in the qb dialect
    // who gets the declaration
    THREADS      = 0x020,
    GOSUB        = 0x040,
    QBONLY       = 0x080,
    ZQONLY       = 0x100,
    NOTZQ        = 0x200,
    X86ONLY      = 0x400,  // 32-bit
    WIN64ONLY    = 0x800,
    NOTWIN64     = 0x1000,
    WIN32BITONLY = 0x2000,
    NOTWIN       = 0x4000
};

// An optional parameter keeps its default as an integer whatever its type; defaultexpr turns it
// into a constant of that type.
struct RTLPARAM {
    DTYPE     type;
    PARAMMODE mode;
    bool      isoptional;
    int64_t   defval;
};

// The list of parameters does not own its elements: they live as long as the row they were written
// in, so rows belong in a static table.
struct RTLPROCREC {
    const char *name, *alias;
    DTYPE       result;     // DT_ANY: none
    CALLCONV    conv;
    unsigned    options;
    RTLCALLBACK callback;
    std::initializer_list<RTLPARAM> params;
};
}

// Not passed on as it stands: declareproc puts env.defaultconv in its place.
constexpr CALLCONV RTLCONV = CALLCONV_NONE;  // the target's own

// The shift binds tighter than the |, so this sets the bit above the one that cval and cref set.
static constexpr DTYPE TOCONST(DTYPE pointer) { return pointer | DT_CONST << 1; }

// These helpers keep the table's rows short. A second argument makes the parameter optional, even
// when it is 0: val(T) must be given, val(T, 0) may be left out.
static constexpr RTLPARAM val(DTYPE type) { return { type, PARAMMODE_BYVAL, false, 0 }; }
static constexpr RTLPARAM ref(DTYPE type) { return { type, PARAMMODE_BYREF, false, 0 }; }
static constexpr RTLPARAM desc(DTYPE type) { return { type, PARAMMODE_BYDESC, false, 0 }; }
static constexpr RTLPARAM val(DTYPE type, int64_t defval) { return { type, PARAMMODE_BYVAL, true, defval }; }
static constexpr RTLPARAM ref(DTYPE type, int64_t defval) { return { type, PARAMMODE_BYREF, true, defval }; }
static constexpr RTLPARAM cval(DTYPE type) { return val(type | DT_CONST); }
static constexpr RTLPARAM cref(DTYPE type) { return ref(type | DT_CONST); }
static constexpr RTLPARAM cdesc(DTYPE type) { return desc(type | DT_CONST); }
static constexpr RTLPARAM cval(DTYPE type, int64_t defval) { return val(type | DT_CONST, defval); }
static constexpr RTLPARAM cref(DTYPE type, int64_t defval) { return ref(type | DT_CONST, defval); }
// Without flags the type is exactly DT_NONE, which addparam replaces by DT_ANYPTR.
static constexpr RTLPARAM vararg(DTYPE flags = 0) { return { DT_NONE | flags, PARAMMODE_VARARG, false, 0 }; }

// The header includes the same table for the hashes, so a row has the same number here, in
// RTLNAMEHASHES and in an RTLNAME.
static const RTLPROCREC rows[] = {
#define ROW( name, alias, result, conv, options, callback, ... ) \
    { name, alias, result, conv, options, callback, { __VA_ARGS__ } },
#include "runtime-calls/table.inc"
#undef ROW
};
static_assert(std::size(rows) == RTLROWCOUNT);

namespace {
struct FIRSTROWS {
    uint16_t of[RTLROWCOUNT];  // the first row of each row's name
};
}
// Overloads are rows with the same name, and all of them lead to the first: names a, b, b give 0,
// 1, 1. Names are compared by hash, as in RTLNAME's constructor, so both arrive at the same row.
// The numbers are stored in 16 bits, which bounds the size of the table.
static constexpr FIRSTROWS findfirstrows() {
    FIRSTROWS first = {};
    for( int i = 0; i < RTLROWCOUNT; i++ ) {
        // Needs no bound: the search ends at row i itself at the latest.
        int k = 0;
        while( RTLNAMEHASHES[k] != RTLNAMEHASHES[i] ) k++;
        first.of[i] = uint16_t(k);
    }
    return first;
}
static constexpr FIRSTROWS firstrows = findfirstrows();

// Filled while the rows are declared and only read later: a program may give a routine's name to
// something else, and then a lookup by name would find that.
static SYMBOLREC *procs[RTLROWCOUNT];

// Each option is a condition of its own and all that are set must hold; a row without any of them
// is declared everywhere. THREADS and GOSUB ask for a language feature, the others for a dialect
// or a target.
static bool isdeclaredhere(unsigned options) {
    const int64_t lang  = COREOPTIONGET(OPT_LANG);
    const bool    iswin = env.targetbits & TARGET_WINDOWSCRT;

    if( (options & THREADS) && !CORELANGHAS(LANG_RTL) ) return false;
    if( (options & GOSUB) && !CORELANGHAS(LANG_GOSUB) ) return false;
    if( (options & QBONLY) && lang != LANGID_QB ) return false;
    if( (options & ZQONLY) && lang != LANGID_ZQ ) return false;
    if( (options & NOTZQ) && lang == LANGID_ZQ ) return false;
    if( (options & X86ONLY) && CORECPUFAMILY() != FAMILY_X86 ) return false;
    if( (options & WIN64ONLY) && !(iswin && CORETARGET64BIT()) ) return false;
    if( (options & NOTWIN64) && iswin && CORETARGET64BIT() ) return false;
    if( (options & WIN32BITONLY) && !(iswin && !CORETARGET64BIT()) ) return false;
    if( (options & NOTWIN) && iswin ) return false;
    return true;
}

// Null marks a parameter that a call must give. The default of a string does not depend on defval.
static ASTNODEREC *defaultexpr(const RTLPARAM &param) {
    if( !param.isoptional ) return nullptr;
    switch( DTYPEPLAIN(param.type) ) {
    case DT_SINGLE: case DT_DOUBLE: return ASTCREATECONSTFLT(double(param.defval), param.type);
    case DT_STRING: return ASTCREATESTRLIT("");
    default:        return ASTCREATECONSTINT(param.defval, param.type);
    }
}

// Declared ahead because addparam and threadproctype call each other. That ends after one round:
// the thread's own parameter is a plain pointer and needs no subtype.
static void addparam(SYMBOLREC *proc, const RTLPARAM &row);

// The one kind of procedure that a routine takes: a thread's, which gets a pointer.
static SYMBOLREC *threadproctype() {
    SYMBOLREC *proto = SYMBALLOCPROCSYM();
    addparam(proto, val(DT_ANYPTR));
    return SYMBMAKEPROCPTRTYPE(proto, DT_ANY, nullptr, 0, 0, CALLCONV(env.defaultconv));
}

static void addparam(SYMBOLREC *proc, const RTLPARAM &row) {
    SYMBOLREC  *subtype = DTYPEPLAIN(row.type) == DT_PROCPTR ? threadproctype() : nullptr;
    const DTYPE type = row.type == DT_NONE ? DT_ANYPTR : row.type;
    SYMBOLREC  *param = SYMBNEWPARAM(proc, {}, type, subtype, row.mode == PARAMMODE_BYDESC ? -1 : 0, row.mode, 0);
    param->param.defval = defaultexpr(row);
}

// Makes the symbol of one row. A row that does not belong to this dialect or target leaves no
// trace, and RTLPROC reports the name if no other row supplies it.
static void declareproc(int number) {
    const RTLPROCREC &row = rows[number];
    if( !isdeclaredhere(row.options) ) return;

    // The parameters are put on the bare symbol first, so that SYMBNEWPROC gets them together with
    // the name and the overload attribute.
    SYMBOLREC *proc = SYMBALLOCPROCSYM();
    for( const RTLPARAM &param : row.params ) addparam(proc, param);

    // The prefix changes what a program writes; the alias stays the same, and so does the routine
    // that is linked.
    const bool hasprefix = (row.options & QBPREFIX) && COREISQB();
    proc = SYMBNEWPROC(proc, { .name = hasprefix ? "__" + std::string(row.name) : row.name,
                               .alias = row.alias,
                               .type = row.result,
                               .attrib = row.options & DOLLAR ? unsigned(ATTR_SUFFIXED) : 0,
                               .pattrib = row.options & OVERLOADED ? unsigned(PATTR_OVERLOADED) : 0,
                               .conv = row.conv == RTLCONV ? CALLCONV(env.defaultconv) : row.conv,
                               .options = SYMBOPT_DECLARE | SYMBOPT_RTL });
    if( !proc ) {
        ERRPOSTLINE(ERR_DUPLICATED_DEFINITION, row.name);
        return;
    }
    // Set after the check, since SYMBNEWPROC may have returned null, and on the symbol that it
    // returned.
    proc->proc.callback = row.callback;
    if( row.options & THROWS ) proc->stats |= STAT_THROWABLE;
    if( row.options & CLONABLE ) proc->stats |= STAT_CANBECLONED;

    // The slot belongs to the name, not to this row. If rows 10 and 11 share a name and 10 is for
    // another target, the symbol of 11 lands in slot 10, where RTLPROC looks. Later overloads
    // leave the slot alone.
    SYMBOLREC *&first = procs[firstrows.of[number]];
    if( !first ) first = proc;
}

SYMBOLREC *RTLPROC(RTLNAME name) {
    if( SYMBOLREC *proc = procs[name.row] ) return proc;
    const char *prefix = COREISQB() ? "__" : "";
    ERRPOSTLINE(ERR_UNDEFINED_SYMBOL, std::string(prefix) + name.text);
    return nullptr;
}

// ---- intrinsic macros

namespace {
enum RTLMACROOPTION : unsigned {
    ASSERTION = 1,  // has a text only with assertions
    WALKSARGS = 2,
    BITS32    = 4,
    BITS64    = 8
};

// A name in braces must be one of params: paramnumber does not report one that is missing.
struct RTLMACROREC {
    const char *name;
    std::initializer_list<std::string_view> params;
    unsigned    options;
    const char *text;   // {X}: the parameter X; {#X}: its argument as a text
};
}

// The value is cut to a byte and widened again before the shift. RGB(1, 2, 3) adds up &h010000,
// &h0200 and 3 with the opaque top byte to &hFF010203.
#define BYTEOF( X ) "culng(cubyte({" X "}))"
#define ASSERTTEXT( proc ) "if ({E}) = 0 then " proc "(__FILE__, __LINE__, __FUNCTION__, {#E}) end if"
// Compares part by part, the next one counting only when those before are equal: asked for 2.3.1,
// a 2.4.0 passes by its minor number, whatever the patch level.
#define MINVERSION \
    "((__ZQ_VER_MAJOR__ > ({MAJOR})) or ((__ZQ_VER_MAJOR__ = ({MAJOR})) and ((__ZQ_VER_MINOR__ > ({MINOR})) or " \
    "(__ZQ_VER_MINOR__ = ({MINOR}) and __ZQ_VER_PATCH__ >= ({PATCH_LEVEL})))))"

// A name may stand twice, once for each pointer width; declaremacro drops the other one. VA_NEXT
// rounds a size up to whole pointers: 4 bytes with pointers of 8 give (4 + 7) and -8 = 8.
static const RTLMACROREC macros[] = {
    { "RGB",        { "R", "G", "B" }, 0, "culng((" BYTEOF("R") " shl 16) or (" BYTEOF("G") " shl 8) or " BYTEOF("B") " or (&hFF000000ul))" },
    { "RGBA",       { "R", "G", "B", "A" }, 0, "culng((" BYTEOF("R") " shl 16) or (" BYTEOF("G") " shl 8) or " BYTEOF("B") " or (" BYTEOF("A") " shl 24))" },
    { "VA_ARG",     { "A", "T" }, WALKSARGS, "peek({T},{A})" },
    { "VA_NEXT",    { "A", "T" }, WALKSARGS, "(cptr({T} ptr, cptr(byte ptr, {A}) + (sizeof({T}) + sizeof(any ptr)-1 and -sizeof(any ptr)) ) )" },
    { "ASSERT",     { "E" }, ASSERTION, ASSERTTEXT("zq_Assert") },
    { "ASSERTWARN", { "E" }, ASSERTION, ASSERTTEXT("zq_AssertWarn") },
    { "OFFSETOF",   { "T", "F" }, 0, "cint( @cast( {T} ptr, 0 )->{F} )" },
    { "__ZQ_MIN_VERSION__", { "MAJOR", "MINOR", "PATCH_LEVEL" }, 0, MINVERSION },
    { "LOWORD",     { "X" }, 0, "(cuint({X}) and &h0000FFFF)" },
    { "HIWORD",     { "X" }, BITS32, "(cuint({X}) shr 16)" },
    { "HIWORD",     { "X" }, BITS64, "((cuint({X}) and &hFFFF0000u) shr 16)" },
    { "LOBYTE",     { "X" }, 0, "(cuint({X}) and &h000000FF)" },
    { "HIBYTE",     { "X" }, 0, "((cuint({X}) and &h0000FF00) shr 8)" },
    { "BIT",        { "X", "Y" }, 0, "((({X}) and (cast(typeof({X}), 1) shl ({Y}))) <> 0)" },
    { "BITSET",     { "X", "Y" }, 0, "(({X}) or (cast(typeof({X}), 1) shl ({Y})))" },
    { "BITRESET",   { "X", "Y" }, 0, "(({X}) and not (cast(typeof({X}), 1) shl ({Y})))" },
};

#define QBBYTEOF( X ) "__culng(__cubyte({" X "}))"

// The same macros in the words of the qb dialect, where the keywords carry a prefix. It is a table
// of its own, so a change to one usually concerns the other.
static const RTLMACROREC qbmacros[] = {
    { "__RGB",        { "R", "G", "B" }, 0, "__culng((" QBBYTEOF("R") " __shl 16) or (" QBBYTEOF("G") " __shl 8) or " QBBYTEOF("B") " or &hFF000000ul)" },
    { "__RGBA",       { "R", "G", "B", "A" }, 0, "__culng((" QBBYTEOF("R") " __shl 16) or (" QBBYTEOF("G") " __shl 8) or " QBBYTEOF("B") " or (" QBBYTEOF("A") " __shl 24))" },
    { "__VA_ARG",     { "A", "T" }, WALKSARGS, "peek({T},{A})" },
    { "__VA_NEXT",    { "A", "T" }, WALKSARGS, "(__cptr({T} __ptr, __cptr(__byte __ptr, {A}) + (__sizeof({T}) + __sizeof(any __ptr)-1 and -__sizeof(any __ptr)) ) )" },
    { "__ASSERT",     { "E" }, ASSERTION, ASSERTTEXT("zq_Assert") },
    { "__ASSERTWARN", { "E" }, ASSERTION, ASSERTTEXT("zq_AssertWarn") },
    { "__OFFSETOF",   { "T", "F" }, BITS32, "clng( @__cast( {T} __ptr, 0 )->{F} )" },
    { "__OFFSETOF",   { "T", "F" }, BITS64, "__clngint( @__cast( {T} __ptr, 0 )->{F} )" },
    { "__ZQ_MIN_VERSION__", { "MAJOR", "MINOR", "PATCH_LEVEL" }, 0, MINVERSION },
    { "__LOWORD",     { "X" }, 0, "(__cuint({X}) and &h0000FFFF&)" },
    { "__HIWORD",     { "X" }, 0, "(__cuint({X}) __shr 16)" },
    { "__LOBYTE",     { "X" }, 0, "(__cuint({X}) and &h000000FF)" },
    { "__HIBYTE",     { "X" }, 0, "((__cuint({X}) and &h0000FF00&) __shr 8)" },
    { "__BIT",        { "X", "Y" }, 0, "((({X}) and (__cast(__typeof({X}), 1) __shl ({Y}))) <> 0)" },
    { "__BITSET",     { "X", "Y" }, 0, "(({X}) or (__cast(__typeof({X}), 1) __shl ({Y})))" },
    { "__BITRESET",   { "X", "Y" }, 0, "(({X}) and not (__cast(__typeof({X}), 1) __shl ({Y})))" },
};

// Gives the position in params, which is how a macro's body refers to its parameters. For an
// unknown name the result is the number of parameters, one past the last.
static int paramnumber(const RTLMACROREC &macro, std::string_view name) {
    int number = 0;
    for( std::string_view param : macro.params ) {
        if( param == name ) break;
        number++;
    }
    return number;
}

// Cuts the text into tokens at the braces: "(cuint({X}) shr 16)" becomes the text "(cuint(",
// parameter 0 and the text ") shr 16)".
static PPMACROBODY macrobody(const RTLMACROREC &macro) {
    PPMACROBODY body;
    for( std::string_view text = macro.text; !text.empty(); ) {
        // Without another brace find gives npos, and min makes that the whole rest, which becomes
        // the last piece.
        const size_t open = std::min(text.find('{'), text.size());
        // Skipped where a brace comes first, so that no empty token is made.
        if( open ) PPNEWMACROTOKEN(body, PPMACRO_TEXT)->text = TXTKEEPW(TXTWIDEN(text.substr(0, open)));
        text.remove_prefix(open);
        if( text.empty() ) break;

        // Every brace opened in the tables must be closed, since the loop moves on from the
        // closing one.
        const size_t close = text.find('}');
        const bool   istext = text[1] == '#';
        const size_t start = istext ? 2 : 1;
        const std::string_view name = text.substr(start, close - start);
        PPNEWMACROTOKEN(body, istext ? PPMACRO_STRINGIZED : PPMACRO_PARAM)->param = paramnumber(macro, name);
        text.remove_prefix(close + 1);
    }
    return body;
}

static void declaremacro(const RTLMACROREC &macro) {
    // Of a pair such as HIWORD's exactly one row survives these two tests, so the name is defined
    // once.
    if( (macro.options & BITS32) && CORETARGET64BIT() ) return;
    if( (macro.options & BITS64) && !CORETARGET64BIT() ) return;

    PPMACROPARAMS params;
    for( std::string_view name : macro.params ) PPNEWMACROPARAM(params, name);
    unsigned flags = PPDEF_NEEDSPARENS;
    // Without assertions ASSERT is still defined, with an empty body: its uses stay valid and turn
    // into nothing.
    bool     hastext = !(macro.options & ASSERTION) || COREOPTIONGET(OPT_ASSERTIONS);
    // Where arguments are not in memory a pointer can't walk over them. The macro is defined all
    // the same, marked as refused.
    if( (macro.options & WALKSARGS) && !COREARGSINMEMORY() ) {
        flags |= PPDEF_REFUSED;
        hastext = false;
    }
    PPNEWMACRODEFINE(macro.name, params, hastext ? macrobody(macro) : PPMACROBODY{}, flags);
}

// ---- life cycle

void RTLDECLAREALL() {
    // In ascending order, so that the lowest row declared for a name is the one that takes the
    // slot in procs.
    for( int number = 0; number < RTLROWCOUNT; number++ ) declareproc(number);
    if( COREISQB() ) for( const RTLMACROREC &macro : qbmacros ) declaremacro(macro);
    else for( const RTLMACROREC &macro : macros ) declaremacro(macro);
}

// Needed before declaring again: declareproc keeps a slot that is filled, so an old pointer would
// stay in it. The symbols themselves are not freed here.
void RTLRELEASEALL() { std::fill(std::begin(procs), std::end(procs), nullptr); }

// ---- calls

ASTNODEREC *RTLARG::constant(int64_t value) { return ASTCREATECONSTINT(value); }

bool RTLADDARG(ASTNODEREC *call, const RTLARG &arg) {
    return ASTADDCALLARG(call, arg.expr, arg.type, arg.mode) != nullptr;
}

// The arguments are given in the order of the parameters. The first one that does not fit ends the
// work, and the call begun is not returned.
ASTNODEREC *RTLCALL(SYMBOLREC *proc, std::initializer_list<RTLARG> args) {
    if( !proc ) return nullptr;
    ASTNODEREC *call = ASTCREATECALL(proc);
    for( const RTLARG &arg : args )
        if( !RTLADDARG(call, arg) ) return nullptr;
    return call;
}

ASTNODEREC *RTLCALLOVERLOADED(SYMBOLREC *proc, ASTNODEREC *first, ASTNODEREC *second) {
    if( !proc ) return nullptr;
    // The first entry points to the second, as the overload search takes a linked list; without a
    // second operand the list ends after one.
    CALLARG   args[2] = { { first, PARAMMODE_BYVAL, second ? &args[1] : nullptr },
                          { second, PARAMMODE_BYVAL, nullptr } };
    ERRMSGNUM error;
    proc = SYMBRESOLVEOVERLOAD(proc, second ? 2 : 1, args, OVLOPT_NONE, error);
    if( !proc ) return nullptr;
    if( !second ) return RTLCALL(proc, { { first, DT_NONE, PARAMMODE_BYVAL } });
    return RTLCALL(proc, { { first, DT_NONE, PARAMMODE_BYVAL }, { second, DT_NONE, PARAMMODE_BYVAL } });
}

bool RTLAPPEND(ASTNODEREC *call) {
    if( !call ) return false;
    ASTAPPENDSTMT(call);
    return true;
}

// The null check comes first because RTLADDERRORCHECK is to see real calls.
bool RTLAPPENDCHECKED(ASTNODEREC *call) { return call && RTLAPPEND(RTLADDERRORCHECK(call)); }

// ---- arguments

int64_t RTLSTRSIZEARG(const ASTNODEREC *expr, DTYPE type) {
    // The type can differ from the expression's own when a builder passes a text as something
    // else. Bytes used as a text have unknown room, and what is no fixed buffer gets -1, like a
    // STRING.
    const DTYPE plain = DTYPEPLAIN(type);
    switch( plain ) {
    case DT_BYTE: case DT_UBYTE: return 0;
    case DT_ZSTRING: case DT_FIXSTR: case DT_WSTRING: break;
    default: return -1;
    }
    // The length is that of the symbol, so it counts only if the symbol is itself such a text.
    // Without one, or with a symbol of another type, the room is unknown.
    if( !expr->sym || DTYPEPLAIN(expr->sym->type) != plain ) return 0;
    // Wide texts are measured in characters: with 2 bytes for each, a length of 40 gives 20.
    return plain == DT_WSTRING ? expr->sym->length / DTYPETB[DT_WSTRING].size : expr->sym->length;
}

int64_t RTLEXPRSIZEARG(const ASTNODEREC *expr) {
    switch( DTYPEPLAIN(expr->type) ) {
    case DT_ZSTRING: case DT_FIXSTR: case DT_WSTRING: return RTLSTRSIZEARG(expr);
    default: return SYMBCALCLEN(expr->type, expr->subtype);
    }
}
