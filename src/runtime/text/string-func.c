// The string functions and statements: MID, LEFT, TRIM, INSTR, LSET and the others.
#include <stdarg.h>
// Implements the string functions on top of the searches in search.h, which are built here for
// single bytes. Each range search gives positions from 0, and one shared cut turns them into a
// result: a temporary operand is shortened in place and becomes the result, while a variable's
// text is copied. Operands that do not become the result are released here, so their bytes must be
// read before that. The statements at the end write into their target without changing its length.
#define CHAR char
#include "text/search.h"
#include "text/string.h"

// Uses up s: zq_hCut returns a temporary itself or frees it, so callers must not free s
// afterwards.
static ZQSTRING *cutrange(const ZQSTRING *s, RANGE r)
{
    return zq_hCut( s, r.begin, r.end - r.begin );
}

// ---------------------------------------------------------------------------- parts of a text

ZQSTRING *ZQCALL zq_StrMid(const ZQSTRING *s, ZQINT start, ZQINT length)
{
    // Start 3 and length 2 in "abcde" give the range 2 to 4, "cd". A start outside the text gives
    // an empty one.
    return cutrange( s, midrange( s->len, start, length ) );
}

ZQSTRING *ZQCALL zq_LEFT(const ZQSTRING *s, ZQINT count)
{
    return zq_hCut( s, 0, clampcount( count, s->len ) );
}

ZQSTRING *ZQCALL zq_RIGHT(const ZQSTRING *s, ZQINT count)
{
    size_t n = clampcount( count, s->len );
    // n is at most the length, so the subtraction cannot wrap: 2 of "abcde" cuts from 3, and 9
    // takes the whole text.
    return zq_hCut( s, s->len - n, n );
}

// Cuts the variable itself.
void ZQCALL zq_LEFTSELF(const ZQSTRING *s, ZQINT count)
{
    ZQSTRING *own = (ZQSTRING *)s;
    size_t n = clampcount( count, own->len );
    // Only ever shortens. The size stays as it is, because the block keeps its room.
    if( n < (size_t)own->len ) {
        own->data[n] = 0;
        own->len = n;
    }
    ZQ_FREETEMP( s );
}

// The range holds mere positions, so set or pattern can go before the cut. ANY removes single
// characters, EX whole copies: from "ababa", the set "ab" leaves nothing, the pattern "ab" leaves
// "a".
#define TRIMS( PLAIN, ANY, EX, SIDES )                                                      \
    ZQSTRING *ZQCALL PLAIN( const ZQSTRING *s )                                             \
    {                                                                                       \
        return cutrange( s, trimany( s->data, s->len, " ", 1, SIDES ) );                    \
    }                                                                                       \
    ZQSTRING *ZQCALL ANY( const ZQSTRING *s, const ZQSTRING *set )                          \
    {                                                                                       \
        RANGE r = trimany( s->data, s->len, set->data, set->len, SIDES );                   \
        ZQ_FREETEMP( set );                                                                 \
        return cutrange( s, r );                                                            \
    }                                                                                       \
    ZQSTRING *ZQCALL EX( const ZQSTRING *s, const ZQSTRING *pattern )                       \
    {                                                                                       \
        RANGE r = trimtext( s->data, s->len, pattern->data, pattern->len, SIDES );          \
        ZQ_FREETEMP( pattern );                                                             \
        return cutrange( s, r );                                                            \
    }

TRIMS( zq_TRIM,  zq_TrimAny,  zq_TrimEx,  TRIM_BOTH )
TRIMS( zq_LTRIM, zq_LTrimAny, zq_LTrimEx, TRIM_LEFT )
TRIMS( zq_RTRIM, zq_RTrimAny, zq_RTrimEx, TRIM_RIGHT )

// ---------------------------------------------------------------------------- searching

static ZQINT freeboth(ZQINT result, const ZQSTRING *a, const ZQSTRING *b)
{
    // The result is a number computed before the call, so nothing refers to the texts any more.
    ZQ_FREETEMP( a );
    ZQ_FREETEMP( b );
    return result;
}

ZQINT ZQCALL zq_StrInstr(ZQINT start, const ZQSTRING *s, const ZQSTRING *pattern)
{
    // NOTFOUND is the largest size_t, so the 1 that instr adds turns it into 0.
    return freeboth( instr( find, start, s->data, s->len, pattern->data, pattern->len ), s, pattern );
}

ZQINT ZQCALL zq_StrInstrAny(ZQINT start, const ZQSTRING *s, const ZQSTRING *set)
{
    return freeboth( instr( findany, start, s->data, s->len, set->data, set->len ), s, set );
}

ZQINT ZQCALL zq_StrInstrRev(const ZQSTRING *s, const ZQSTRING *pattern, ZQINT start)
{
    // The start limits where a match may begin, not where it ends: for "bc" in "abcabc", -1 gives
    // 5 and a start of 4 gives 2.
    return freeboth( instrrev( findlast, start, s->data, s->len, pattern->data, pattern->len ), s, pattern );
}

ZQINT ZQCALL zq_StrInstrRevAny(const ZQSTRING *s, const ZQSTRING *set, ZQINT start)
{
    return freeboth( instrrev( findlastany, start, s->data, s->len, set->data, set->len ), s, set );
}

// ---------------------------------------------------------------------------- characters

uint32_t ZQCALL zq_ASC(const ZQSTRING *s, ZQINT position)
{
    // The cast keeps bytes from 128 up positive. Positions outside the text give 0, as a zero byte
    // does.
    uint32_t code = position >= 1 && position <= s->len ? (unsigned char)s->data[position - 1] : 0;
    ZQ_FREETEMP( s );
    return code;
}

static unsigned char narrowcode(uint32_t code)
{
    // Negative codes arrive as large unsigned numbers, so they end as 255, too.
    return code < 255 ? code : 255;
}

__attribute__((noinline)) static ZQSTRING *fill(ZQINT count, unsigned char c)
{
    // Without this test a negative count would become a huge size_t.
    size_t n = count > 0 ? count : 0;
    ZQSTRING *s = zq_hTempAlloc( n );
    memset( s->data, c, n );
    return s;
}

static ZQSTRING *onechar(unsigned char c)
{
    ZQSTRING *s = zq_hShortTemp( 1 );
    // No short record was to be had; fill gets one through zq_hTempAlloc, which can make a new
    // one.
    if( s == NULL ) {
        return fill( 1, c );
    }
    *zq_hShortText( s ) = (char)c;
    return s;
}

__attribute__((noinline)) static ZQSTRING *chars(int32_t count, va_list codes)
{
    ZQSTRING *s = zq_hTempAlloc( count );
    for( int32_t i = 0; i < count; i++ ) {
        // Callers must pass each code as a ZQINT, since va_arg reads that type whatever was given.
        s->data[i] = (char)narrowcode( (uint32_t)va_arg( codes, ZQINT ) );
    }
    return s;
}

ZQSTRING *ZQCDECL zq_CHR(int32_t count, ...)
{
    va_list codes;
    va_start( codes, count );
    ZQSTRING *s = count == 1 ? onechar( narrowcode( (uint32_t)va_arg( codes, ZQINT ) ) ) : chars( count, codes );
    va_end( codes );
    return s;
}

ZQSTRING *ZQCALL zq_SPACE(ZQINT count)
{
    return fill( count, ' ' );
}

ZQSTRING *ZQCALL zq_StrFill1(ZQINT count, int32_t code)
{
    return fill( count, narrowcode( code ) );
}

// The first character of the text, count times; nothing of an empty text.
ZQSTRING *ZQCALL zq_StrFill2(ZQINT count, const ZQSTRING *s)
{
    // The first byte is read before s is freed, as it may be a temporary.
    ZQSTRING *result = s->len > 0 ? fill( count, s->data[0] ) : zq_hTempAlloc( 0 );
    ZQ_FREETEMP( s );
    return result;
}

// Only the letters A to Z: the compiler folds literals in the same way.
static inline void flipcase(char *text, size_t len, char first)
{
    enum { LETTERS = 26, CASE_BIT = 0x20 };
    for( size_t i = 0; i < len; i++ ) {
        // One unsigned comparison covers both ends of the alphabet: with first 'A', 'C' gives 2
        // and flips to 'c', while '@' wraps to 255 and 'a' gives 32, so both stay.
        text[i] ^= (unsigned char)(text[i] - first) < LETTERS ? CASE_BIT : 0;
    }
}

static ZQSTRING *changecase(const ZQSTRING *s, char first)
{
    enum { BLOCK = 16 };        // a constant length becomes vector code
    // Cutting the full length gives a text that may be changed: a variable is copied and keeps its
    // case.
    ZQSTRING *result = zq_hCut( s, 0, s->len );
    char *p = result->data;
    char *end = p + result->len;
    for( ; end - p >= BLOCK; p += BLOCK ) {
        flipcase( p, BLOCK, first );
    }
    flipcase( p, end - p, first );
    return result;
}

ZQSTRING *ZQCALL zq_StrLcase2(const ZQSTRING *s, int32_t mode)
{
    (void)mode;
    return changecase( s, 'A' );
}

ZQSTRING *ZQCALL zq_StrUcase2(const ZQSTRING *s, int32_t mode)
{
    (void)mode;
    return changecase( s, 'a' );
}

// ---------------------------------------------------------------------------- writing in place

// How much of the target LSET, RSET and MID = may write: all of a fixed-length buffer, else the
// text that is there.
static size_t writable(const ZQSTRING *s)
{
    // The last byte of a borrowed buffer's room is left out, so a room of 11 gives 10 to write.
    return s->size & ZQ_STR_BORROWED ? ZQ_STR_ROOM( s ) - 1 : (size_t)s->len;
}

void ZQCALL zq_StrAssignMid(ZQSTRING *target, ZQINT start, ZQINT length, const ZQSTRING *source)
{
    RANGE r = midrange( writable( target ), start, length );
    // The shorter of range and source decides: "XY" at 3 in "abcdef" with length -1 gives
    // "abXYef".
    size_t count = r.end - r.begin < (size_t)source->len ? r.end - r.begin : (size_t)source->len;
    if( count > 0 ) {
        zq_hCopyText( target->data + r.begin, source->data, count );
    }
    freeboth( 0, source, target );
}

void ZQCALL zq_StrLset(ZQSTRING *target, const ZQSTRING *source)
{
    size_t width = writable( target );
    size_t count = width < (size_t)source->len ? width : (size_t)source->len;
    // A width of 0 must skip the writing, as a variable without a text may have no data.
    if( width > 0 ) {
        // The source may be the target's own text, so it moves before the spaces overwrite
        // anything, and with memmove.
        memmove( target->data, zq_hText( source ), count );
        memset( target->data + count, ' ', width - count );
    }
    freeboth( 0, source, target );
}

void ZQCALL zq_StrRset(ZQSTRING *target, const ZQSTRING *source)
{
    size_t width = writable( target );
    size_t count = width < (size_t)source->len ? width : (size_t)source->len;
    if( width > 0 ) {
        // A source that is too long loses its end, as in LSET: "abcdef" in a width of 4 gives
        // "abcd". A short one moves right first: "ab" in 5 goes to offset 3, then three spaces
        // fill the front.
        memmove( target->data + width - count, zq_hText( source ), count );
        memset( target->data, ' ', width - count );
    }
    // Of a borrowed target only the record goes; the buffer keeps what was written.
    freeboth( 0, source, target );
}
