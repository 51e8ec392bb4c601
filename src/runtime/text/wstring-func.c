// The string functions and statements for wide text.
#include <stdarg.h>
#include "text/wstring.h"
// search.h works on CHAR, so the define has to stand before its include; find, trimany and the
// others then take wide text.
#define CHAR ZQWCHAR
#include "text/search.h"

// Copies from r.begin up to but not including r.end: 2 and 5 give three characters. The result is
// a new buffer even when the whole text is kept. A null text has length 0, so nothing is read from
// it.
static ZQWCHAR *cutrange(const ZQWCHAR *text, RANGE r)
{
    return zq_hWideFrom( text + r.begin, r.end - r.begin );
}

// ---------------------------------------------------------------------------- parts of a text

ZQWCHAR *ZQCALL zq_WstrMid(const ZQWCHAR *text, ZQINT start, ZQINT length)
{
    return cutrange( text, midrange( zq_hWideLen( text ), start, length ) );
}

ZQWCHAR *ZQCALL zq_WstrLeft(const ZQWCHAR *text, ZQINT count)
{
    return zq_hWideFrom( text, clampcount( count, zq_hWideLen( text ) ) );
}

ZQWCHAR *ZQCALL zq_WstrRight(const ZQWCHAR *text, ZQINT count)
{
    // Measured once, because len serves both as the limit for n and to find where the tail begins.
    size_t len = zq_hWideLen( text );
    size_t n = clampcount( count, len );
    // With len 5 and n 2 the copy starts at offset 3. n must not exceed len, or the start would
    // lie before the text.
    return zq_hWideFrom( text + len - n, n );
}

// Each use defines three functions that differ only in what is cut off: blanks, characters out of
// a set, or a pattern taken as a whole. The plain one is the set form with a set of one blank.
#define TRIMS( PLAIN, ANY, EX, SIDES )                                                      \
    ZQWCHAR *ZQCALL PLAIN( const ZQWCHAR *text )                                            \
    {                                                                                       \
        static const ZQWCHAR blank = ' ';                                                   \
        return cutrange( text, trimany( text, zq_hWideLen( text ), &blank, 1, SIDES ) );    \
    }                                                                                       \
    ZQWCHAR *ZQCALL ANY( const ZQWCHAR *text, const ZQWCHAR *set )                          \
    {                                                                                       \
        return cutrange( text, trimany( text, zq_hWideLen( text ), set, zq_hWideLen( set ), SIDES ) );      \
    }                                                                                       \
    ZQWCHAR *ZQCALL EX( const ZQWCHAR *text, const ZQWCHAR *pattern )                       \
    {                                                                                       \
        return cutrange( text, trimtext( text, zq_hWideLen( text ), pattern, zq_hWideLen( pattern ), SIDES ) ); \
    }

TRIMS( zq_WstrTrim,  zq_WstrTrimAny,  zq_WstrTrimEx,  TRIM_BOTH )
TRIMS( zq_WstrLTrim, zq_WstrLTrimAny, zq_WstrLTrimEx, TRIM_LEFT )
TRIMS( zq_WstrRTrim, zq_WstrRTrimAny, zq_WstrRTrimEx, TRIM_RIGHT )

// ---------------------------------------------------------------------------- searching

ZQINT ZQCALL zq_WstrInstr(ZQINT start, const ZQWCHAR *text, const ZQWCHAR *pattern)
{
    // The first argument chooses the search. instr gets both lengths from here, so a null text or
    // pattern reaches it with length 0.
    return instr( find, start, text, zq_hWideLen( text ), pattern, zq_hWideLen( pattern ) );
}

ZQINT ZQCALL zq_WstrInstrAny(ZQINT start, const ZQWCHAR *text, const ZQWCHAR *set)
{
    return instr( findany, start, text, zq_hWideLen( text ), set, zq_hWideLen( set ) );
}

ZQINT ZQCALL zq_WstrInstrRev(const ZQWCHAR *text, const ZQWCHAR *pattern, ZQINT start)
{
    return instrrev( findlast, start, text, zq_hWideLen( text ), pattern, zq_hWideLen( pattern ) );
}

ZQINT ZQCALL zq_WstrInstrRevAny(const ZQWCHAR *text, const ZQWCHAR *set, ZQINT start)
{
    // The backward searches take start as their last parameter, but instrrev wants it ahead of the
    // text.
    return instrrev( findlastany, start, text, zq_hWideLen( text ), set, zq_hWideLen( set ) );
}

// ---------------------------------------------------------------------------- characters

uint32_t ZQCALL zq_WstrAsc(const ZQWCHAR *text, ZQINT position)
{
    // Positions count from 1. The test against 1 comes first, as a negative position turned into
    // size_t would be huge. Null has length 0, so every position in it gives 0.
    return position >= 1 && (size_t)position <= zq_hWideLen( text ) ? text[position - 1] : 0;
}

ZQWCHAR *ZQCDECL zq_WstrChr(int32_t count, ...)
{
    enum { PAIR = 2 };
    // Room for two units per code, since one code may need a pair. Three codes get room for six;
    // if each takes one unit, the terminator goes to index 3 and the rest stays unused.
    ZQWCHAR *result = zq_hWideAlloc( (size_t)count * PAIR );
    ZQWCHAR *end = result;
    va_list codes;
    va_start( codes, count );
    for( int32_t i = 0; i < count; i++ ) {
        // Each code is read as a ZQINT, so callers must pass that type and not a plain int where
        // the sizes differ.
        end = zq_hWidePut( end, (uint32_t)va_arg( codes, ZQINT ) );
    }
    va_end( codes );
    *end = 0;
    return result;
}

ZQWCHAR *ZQCALL zq_WstrFill1(ZQINT count, int32_t code)
{
    // A negative count has to become 0 before it is a size_t, or it would ask for an enormous
    // buffer.
    size_t n = count > 0 ? count : 0;
    ZQWCHAR *result = zq_hWideAlloc( n );
    for( size_t i = 0; i < n; i++ ) {
        // One unit for each place, with no pairs as in zq_WstrChr: a code too large for ZQWCHAR
        // loses its upper bits. The terminator at n is already set by zq_hWideAlloc.
        result[i] = (ZQWCHAR)code;
    }
    return result;
}

ZQWCHAR *ZQCALL zq_WstrFill2(ZQINT count, const ZQWCHAR *text)
{
    // Only the first character counts. Null or empty text has none and gives an empty buffer,
    // which the program frees like any other result.
    return text && *text ? zq_WstrFill1( count, *text ) : zq_hWideAlloc( 0 );
}

ZQWCHAR *ZQCALL zq_WstrSpace(ZQINT count)
{
    return zq_WstrFill1( count, ' ' );
}

// ---------------------------------------------------------------------------- writing in place

static size_t smaller(size_t a, size_t b)
{
    return a < b ? a : b;
}

void ZQCALL zq_WstrAssignMid(ZQWCHAR *target, ZQINT size, ZQINT start, ZQINT length, const ZQWCHAR *source)
{
    size_t len = zq_hWideLen( target );
    // A positive size includes the terminator, so at most size - 1 characters can be replaced:
    // length 10 and size 6 leave 5.
    RANGE r = midrange( size > 0 ? smaller( len, size - 1 ) : len, start, length );
    // The shorter of range and source decides, and no terminator is written, so the target keeps
    // its length. With the range 2 to 4, "abcdef" and "XYZ" give "abXYef".
    size_t count = smaller( r.end - r.begin, zq_hWideLen( source ) );
    if( count > 0 ) {
        memmove( target + r.begin, source, count * sizeof( ZQWCHAR ) );
    }
}

// Where the text goes in the target's present length; blanks around it.
static void justify(ZQWCHAR *target, const ZQWCHAR *source, int right)
{
    size_t width = zq_hWideLen( target );
    size_t count = smaller( width, zq_hWideLen( source ) );
    // A source longer than the target has count equal to width, so begin is 0 on either side and
    // its first characters are kept.
    size_t begin = right ? width - count : 0;
    if( count > 0 ) {
        memmove( target + begin, source, count * sizeof( ZQWCHAR ) );
    }
    // Blanks come after the move, because the source may lie within the target and would be
    // overwritten. For width 5 and "abc" set to the right, begin is 2 and places 0 and 1 become
    // blanks.
    for( size_t i = 0; i < width; i++ ) {
        if( i < begin || i >= begin + count ) {
            target[i] = ' ';
        }
    }
}

void ZQCALL zq_WstrLset(ZQWCHAR *target, const ZQWCHAR *source)
{
    justify( target, source, 0 );
}

void ZQCALL zq_WstrRset(ZQWCHAR *target, const ZQWCHAR *source)
{
    justify( target, source, 1 );
}
