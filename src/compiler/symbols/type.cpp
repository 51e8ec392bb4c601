/*
 * Answers questions about data types from one table with a row for each base type. SYMBINITDTYPETB
 * has to run first: it fills in what depends on the target and then ranks the conversions between
 * base types into a table of penalties. Result types are chosen by the ranks of the rows, and the
 * score of an argument starts from a fixed value for the kind of match, which the penalties lower.
 * The questions about construction, copying and cleanup look at the outermost level of a type, so
 * a pointer to a structure needs none of what the structure needs.
 */
#include "symbols/type.h"

#include <cstdlib>
#include <utility>

#include "symbols/access.h"
#include "symbols/member.h"
#include "symbols/proc.h"
#include "symbols/struct.h"

// Sizes, ranks and size classes of INTEGER and of what is as wide as a pointer are the target's:
// SYMBINITDTYPETB writes them, and the row of WSTRING.
DTYPEROW DTYPETB[DT_COUNT] = {
    //  class            size  signed rank  computes as    size class          name
    { DTCLASS_OTHER,    0, false,  0, DT_ANY,       SIZECLASS_NONE,     "any" },
    { DTCLASS_INTEGER,  1, true,   1, DT_BOOLEAN,   SIZECLASS_BOOLEAN,  "boolean" },
    { DTCLASS_INTEGER,  1, true,  10, DT_BYTE,      SIZECLASS_BYTE,     "byte" },
    { DTCLASS_INTEGER,  1, false, 15, DT_UBYTE,     SIZECLASS_UBYTE,    "ubyte" },
    { DTCLASS_INTEGER,  1, false,  0, DT_UBYTE,     SIZECLASS_UBYTE,    "zstring" },
    { DTCLASS_INTEGER,  2, true,  20, DT_SHORT,     SIZECLASS_SHORT,    "short" },
    { DTCLASS_INTEGER,  2, false, 25, DT_USHORT,    SIZECLASS_USHORT,   "ushort" },
    { DTCLASS_INTEGER,  2, false,  0, DT_USHORT,    SIZECLASS_NONE,     "wstring" },
    { DTCLASS_INTEGER,  8, true,  81, DT_INTEGER,   SIZECLASS_LONGINT,  "integer" },
    { DTCLASS_INTEGER,  8, false, 86, DT_UINTEGER,  SIZECLASS_ULONGINT, "uinteger" },
    { DTCLASS_INTEGER,  8, true,   0, DT_INTEGER,   SIZECLASS_LONGINT,  "enum" },
    { DTCLASS_INTEGER,  4, true,  40, DT_LONG,      SIZECLASS_LONG,     "long" },
    { DTCLASS_INTEGER,  4, false, 45, DT_ULONG,     SIZECLASS_ULONG,    "ulong" },
    { DTCLASS_INTEGER,  8, true,  80, DT_LONGINT,   SIZECLASS_LONGINT,  "longint" },
    { DTCLASS_INTEGER,  8, false, 85, DT_ULONGINT,  SIZECLASS_ULONGINT, "ulongint" },
    { DTCLASS_FLOAT,    4, true,   0, DT_SINGLE,    SIZECLASS_SINGLE,   "single" },
    { DTCLASS_FLOAT,    8, true,   0, DT_DOUBLE,    SIZECLASS_DOUBLE,   "double" },
    { DTCLASS_STRING,  24, false,  0, DT_STRING,    SIZECLASS_NONE,     "string" },
    { DTCLASS_STRING,   1, false,  0, DT_FIXSTR,    SIZECLASS_NONE,     "string" },
    { DTCLASS_OTHER,   -1, false,  0, DT_VALIST,    SIZECLASS_NONE,     "va_list" },
    { DTCLASS_UDT,      0, false,  0, DT_STRUCT,    SIZECLASS_NONE,     "type" },
    { DTCLASS_UDT,      0, false,  0, DT_NAMESPACE, SIZECLASS_NONE,     "namespace" },
    { DTCLASS_PROC,     0, false,  0, DT_UINTEGER,  SIZECLASS_NONE,     "function" },
    { DTCLASS_OTHER,    0, false,  0, DT_ANY,       SIZECLASS_NONE,     "fwdref" },
    { DTCLASS_INTEGER,  8, false,  0, DT_UINTEGER,  SIZECLASS_ULONGINT, "pointer" },
    { DTCLASS_INTEGER, 16, false,  0, DT_XMMWORD,   SIZECLASS_NONE,     "xmmword" },
};

// ---- conversions between base types

static constexpr int FIRSTCONV = DT_BOOLEAN, LASTCONV = DT_DOUBLE;
// Relies on the order of the base types: all from DT_BOOLEAN to DT_DOUBLE take part, and a type
// put between them gets a place of its own.
static constexpr int CONVTYPES = LASTCONV - FIRSTCONV + 1;
// With 16 types the last place costs 15 * 10 = 150, which keeps the lowest score of a conversion,
// 780 - 150 = 630, well above MATCH_NONE.
static constexpr int CONVSTEP = 10;

// Indexed by target, then candidate, with the base types themselves as indexes. All cells are 0
// until rankconversions has run.
static int penalties[LASTCONV + 1][LASTCONV + 1];

// There is no range check: both types must lie between DT_BOOLEAN and DT_DOUBLE, as isconvertible
// tests.
int SYMBCONVPENALTY(DTBASE target, DTBASE candidate) { return penalties[target][candidate]; }

// +1 when only the first has the property, -1 when only the second has it
static int onlyone(bool first, bool second) { return int(first) - int(second); }

// Which of two base types a value of the target type is converted to with less loss
static DTBASE SYMBCLOSERDTYPE(DTBASE target, DTBASE first, DTBASE second) {
    // The tests run from the strongest to the weakest, and the first that tells the two apart
    // decides. Keep them in this form: rankconversions needs an order without circles.
    const DTYPEROW &t = DTYPETB[target], &a = DTYPETB[first], &b = DTYPETB[second];

    // These lose against any other type, ENUM most of all, so for a LONG target the last places
    // are BOOLEAN 120, WSTRING 130, ZSTRING 140 and ENUM 150. Here the type that has the property
    // loses, the reverse of the tests below.
    for( DTBASE last : { DT_ENUM, DT_ZSTRING, DT_WSTRING, DT_BOOLEAN } ) {
        // For a BOOLEAN target, BOOLEAN itself is the best choice and must not be put back.
        if( last == DT_BOOLEAN && target == DT_BOOLEAN ) break;
        if( int d = onlyone(first == last, second == last) ) return d > 0 ? second : first;
    }
    if( int d = onlyone(a.cls == t.cls, b.cls == t.cls) ) return d > 0 ? first : second;
    // A type wide enough for the target goes before a narrower one, even when the narrower one is
    // nearer in size.
    if( int d = onlyone(a.size >= t.size, b.size >= t.size) ) return d > 0 ? first : second;
    if( int d = abs(a.size - t.size) - abs(b.size - t.size) ) return d < 0 ? first : second;
    if( int d = onlyone(a.issigned == t.issigned, b.issigned == t.issigned) ) return d > 0 ? first : second;

    // Types of the same size and sign are still to be told apart, such as INTEGER and LONGINT on a
    // 64-bit target. The one that is the target's own type, signedness aside, wins; failing that,
    // INTEGER or UINTEGER.
    const DTYPE signedtarget = SYMBMAKESIGNED(target);
    const DTYPE signedfirst = SYMBMAKESIGNED(first), signedsecond = SYMBMAKESIGNED(second);
    if( int d = onlyone(signedfirst == signedtarget, signedsecond == signedtarget) ) return d > 0 ? first : second;
    if( int d = onlyone(signedfirst == DT_INTEGER, signedsecond == DT_INTEGER) ) return d > 0 ? first : second;
    // A tie keeps the first, so rankconversions doesn't swap.
    return first;
}

// For each target type the others in order of preference: a step of penalty for each place.
static void rankconversions() {
    for( int target = FIRSTCONV; target <= LASTCONV; target++ ) {
        DTBASE order[CONVTYPES];
        for( int i = 0; i < CONVTYPES; i++ ) order[i] = DTBASE(FIRSTCONV + i);
        for( int i = 0; i < CONVTYPES - 1; i++ ) {
            for( int j = i + 1; j < CONVTYPES; j++ ) {
                // Place i holds the best of the types from i on once j has run through. For LONG
                // on a 64-bit target this gives LONG 0, ULONG 10, INTEGER 20, LONGINT 30, UINTEGER
                // 40, ULONGINT 50, and then the narrower integers.
                if( SYMBCLOSERDTYPE(DTBASE(target), order[i], order[j]) == order[j] ) std::swap(order[i], order[j]);
            }
        }
        for( int i = 0; i < CONVTYPES; i++ ) penalties[target][order[i]] = i * CONVSTEP;
    }
}

// The target and env.wchartype must be settled before this call. The pointer size is stored first,
// since SYMBMAKESIGNED reads it during the ranking.
void SYMBINITDTYPETB() {
    const bool wide = CORETARGET64BIT();
    env.pointersize = wide ? 8 : 4;

    for( DTBASE type : { DT_INTEGER, DT_UINTEGER, DT_ENUM, DT_POINTER } ) DTYPETB[type].size = env.pointersize;
    DTYPETB[DT_STRING].size = 3 * env.pointersize;
    DTYPETB[DT_INTEGER].sizeclass = DTYPETB[DT_ENUM].sizeclass = wide ? SIZECLASS_LONGINT : SIZECLASS_LONG;
    DTYPETB[DT_UINTEGER].sizeclass = DTYPETB[DT_POINTER].sizeclass = wide ? SIZECLASS_ULONGINT : SIZECLASS_ULONG;
    // One above the type of the same width, so that INTEGER wins over it: 81 against 80 for
    // LONGINT on a 64-bit target, 41 against 40 for LONG on a 32-bit one.
    DTYPETB[DT_INTEGER].rank = DTYPETB[wide ? DT_LONGINT : DT_LONG].rank + 1;
    DTYPETB[DT_UINTEGER].rank = DTYPETB[wide ? DT_ULONGINT : DT_ULONG].rank + 1;

    DTYPEROW &wstring = DTYPETB[DT_WSTRING];
    const DTYPEROW &wchar = DTYPEROWOF(env.wchartype);
    // Rank, size class and name stay those of WSTRING; only what describes a single character is
    // taken over.
    wstring.cls = wchar.cls;
    wstring.size = wchar.size;
    wstring.issigned = wchar.issigned;
    wstring.remap = wchar.remap;

    // Has to come last, because the ranking compares the sizes, classes and signs written above.
    rankconversions();
}

// ---- the type of a result

FULLTYPE SYMBPROMOTETYPES(FULLTYPE left, FULLTYPE right) {
    const DTBASE l = DTYPEROWOF(left.type).remap, r = DTYPEROWOF(right.type).remap;
    const bool same = DTYPEPLAIN(left.type) == DTYPEPLAIN(right.type) && left.subtype == right.subtype;
    // Different types that compute alike give that common type: ZSTRING with UBYTE gives UBYTE,
    // and two different enums give INTEGER.
    if( !same && l == r ) return { l };
    const DTYPEROW &lrow = DTYPETB[l], &rrow = DTYPETB[r];
    const bool integers = lrow.cls == DTCLASS_INTEGER && rrow.cls == DTCLASS_INTEGER;
    // Among integers the rank decides: ULONG (45) beats LONG (40), and LONGINT (80) beats both.
    // Otherwise the later row wins, which puts DOUBLE before SINGLE and both before the integers.
    const bool leftwins = same || (integers ? lrow.rank > rrow.rank : l > r);
    // The operand's own type is returned and not the one it computes as, so an enum with a BYTE
    // stays that enum.
    return leftwins ? left : right;
}

// Clears pointer levels together with the base and keeps the bits outside the plain mask, such as
// const.
static DTYPE withbase(DTYPE type, DTBASE base) { return (type & ~DT_PLAINMASK) | base; }

DTYPE SYMBMAKESIGNED(DTYPE type) {
    switch( DTYPEROWINDEX(type) ) {
    case DT_UBYTE: case DT_ZSTRING: return withbase(type, DT_BYTE);
    case DT_USHORT:                 return withbase(type, DT_SHORT);
    // The type of a wide character depends on the target, so that type is asked in turn.
    case DT_WSTRING:                return SYMBMAKESIGNED(env.wchartype);
    case DT_UINTEGER:               return withbase(type, DT_INTEGER);
    case DT_ULONG:                  return withbase(type, DT_LONG);
    case DT_ULONGINT:               return withbase(type, DT_LONGINT);
    // A pointer becomes the integer of fixed width that can hold it, not INTEGER.
    case DT_POINTER:                return withbase(type, env.pointersize == 8 ? DT_LONGINT : DT_LONG);
    default:                        return type;
    }
}

DTYPE SYMBMAKEUNSIGNED(DTYPE type) {
    switch( DTYPEROWINDEX(type) ) {
    case DT_BYTE:                  return withbase(type, DT_UBYTE);
    case DT_SHORT:                 return withbase(type, DT_USHORT);
    // An enum becomes UINTEGER here, while SYMBMAKESIGNED leaves it alone because it is signed
    // already.
    case DT_INTEGER: case DT_ENUM: return withbase(type, DT_UINTEGER);
    case DT_LONG:                  return withbase(type, DT_ULONG);
    case DT_LONGINT:               return withbase(type, DT_ULONGINT);
    case DT_POINTER:               return withbase(type, env.pointersize == 8 ? DT_ULONGINT : DT_ULONG);
    default:                       return type;
    }
}

DTYPE SYMBCOMBINEPTRTYPES(DTYPE outer, DTYPE aliased) {
    const unsigned inner = DTYPEPTRS(aliased);
    unsigned levels = DTYPEPTRS(outer);
    if( levels + inner > DT_MAXPTR ) {
        ERRPOSTTOKEN(ERR_TOO_MANY_POINTER_LEVELS);
        // After the error the outer levels are cut, so that the result still fits and compilation
        // can go on.
        levels = DT_MAXPTR - inner;
    }
    // Level 0 is the outermost, so the alias's const bits move up by the levels put around it.
    // With one pointer around an alias of a const pointer, the alias's bit goes from level 0 to
    // level 1. The last mask drops what is shifted out of the field.
    const DTYPE consts = ((aliased & DT_CONSTMASK) << levels | (outer & DT_CONSTMASK)) & DT_CONSTMASK;
    return DTYPEPTRTO(DTYPEBASE(aliased), inner + levels) | consts | (aliased & DT_ALIASMASK);
}

// ---- how well an argument fits

static bool isconvertible(DTBASE type) { return type >= FIRSTCONV && type <= LASTCONV; }

int SYMBTYPEMATCHSCORE(DTYPE param, SYMBOLREC *paramsub, PARAMMODE mode, DTYPE arg, SYMBOLREC *argsub) {
    if( param == arg && paramsub == argsub ) return MATCH_EXACT;
    if( DTYPEPTRS(param) != DTYPEPTRS(arg) ) return MATCH_NONE;

    int constlevels;
    // Besides the verdict, the call delivers constlevels, which the next line needs.
    if( !SYMBCHECKCONSTASSIGNTOPLEVEL(param, arg, paramsub, argsub, mode, constlevels) ) return MATCH_NONE;
    // Stays between a converted and an exact match: two levels give 1040 + 20 = 1060.
    if( DTYPEPLAIN(param) == DTYPEPLAIN(arg) && paramsub == argsub ) return MATCH_CONST + 10 * constlevels;

    const DTBASE parambase = DTYPEBASE(param), argbase = DTYPEBASE(arg);
    // Pointer levels and base agree from here on, so only the subtypes can differ.
    if( parambase == argbase ) {
        if( parambase == DT_STRUCT ) {
            // A derived structure can stand in for its base only where an address is passed. A
            // copy by value gets no match.
            const bool byaddress = DTYPEISPTR(param) || mode == PARAMMODE_BYREF;
            return byaddress && SYMBBASEDISTANCE(argsub, paramsub) > 0 ? MATCH_CONVERTED : MATCH_NONE;
        }
        if( parambase == DT_FUNCTION && paramsub && argsub ) {
            ERRMSGNUM error;
            // The score of the two signatures becomes the score of the argument; the error number
            // is of no use here.
            return SYMBMATCHPROCSIGNATURES(paramsub, argsub, error);
        }
        return MATCH_NONE;
    }

    // behind pointers the base types count, too: what is read there must have the same size
    const DTYPEROW &to = DTYPETB[parambase], &from = DTYPETB[argbase];
    const bool fits = to.cls == DTCLASS_INTEGER && from.cls == DTCLASS_INTEGER && to.size == from.size;
    if( !fits || !isconvertible(parambase) || !isconvertible(argbase) ) return MATCH_NONE;
    // A ULONG for a LONG parameter scores 780 - 10 = 770.
    return MATCH_CONVERTED - penalties[parambase][argbase];
}

// ---- what values of a type need

static bool isstruct(DTYPE type) { return DTYPEROWINDEX(type) == DT_STRUCT; }

bool SYMBDTYPEHASCTOR(DTYPE type, const SYMBOLREC *subtype) { return isstruct(type) && SYMBSTRUCTCTORS(subtype); }
bool SYMBDTYPEHASDEFCTOR(DTYPE type, const SYMBOLREC *subtype) {
    return isstruct(type) && SYMBSTRUCTDEFAULTCTOR(subtype);
}
bool SYMBDTYPEHASDTOR(DTYPE type, const SYMBOLREC *subtype) { return isstruct(type) && SYMBSTRUCTDTOR(subtype); }

bool SYMBDTYPENEEDSCLEANUP(DTYPE type, const SYMBOLREC *subtype) {
    return DTYPEPLAIN(type) == DT_STRING || SYMBDTYPEHASDTOR(type, subtype);
}

bool SYMBDTYPEPLAINCOPY(DTYPE type, const SYMBOLREC *subtype) {
    // A STRING can't be copied byte by byte, while fixed strings and pointers can.
    if( DTYPEPLAIN(type) == DT_STRING ) return false;
    return !isstruct(type) || SYMBSTRUCTPLAINCOPY(subtype);
}

bool SYMBDTYPEHASFWDREF(DTYPE type, const SYMBOLREC *subtype) {
    if( DTYPEISNONE(type) ) return false;
    // Looks at the base type, so a pointer to a type not yet declared counts as well. For
    // procedure types the whole signature is asked.
    if( DTYPEBASE(type) == DT_FWDREF ) return true;
    return DTYPEBASE(type) == DT_FUNCTION && SYMBPROCHASFWDREFS(subtype);
}
