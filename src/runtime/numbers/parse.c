// Text as numbers: what VAL and its kin, READ and INPUT understand.
//
// Blanks in front are skipped; then a sign and digits, or &H, &O, &B and digits of that base. The
// number ends where the text stops looking like one; no number at all is 0.
#include <float.h>
#include <stdlib.h>
#include "numbers/scale.h"
#include "zq.h"

typedef struct {
    const char *at;
    const char *end;
} READER;

static int peek(const READER *r)
{
    return r->at < r->end ? (unsigned char)*r->at : 0;
}

static int isdecimal(int c)
{
    return c >= '0' && c <= '9';
}

static int upper(int c)
{
    return c >= 'a' && c <= 'z' ? c - 'a' + 'A' : c;
}

static READER skipblanks(const char *text, size_t len)
{
    READER r = { text, text + len };
    while( peek( &r ) == ' ' || (peek( &r ) >= '\t' && peek( &r ) <= '\r') ) {
        r.at++;
    }
    return r;
}

// Takes a sign; 1 for minus.
static int sign(READER *r)
{
    int c = peek( r );
    if( c == '-' || c == '+' ) {
        r->at++;
    }
    return c == '-';
}

static unsigned digitvalue(int c)
{
    c = upper( c );
    return isdecimal( c ) ? c - '0' : c >= 'A' && c <= 'F' ? c - 'A' + 10 : 99;
}

// A number in another base, behind "&"; 0 when none follows. By value: the caller's reader then
// stays in registers.
static uint64_t basednumber(READER r)
{
    r.at++;
    int letter = upper( peek( &r ) );
    int shift = letter == 'H' ? 4 : letter == 'O' ? 3 : letter == 'B' ? 1 : 0;
    uint64_t value = 0;
    if( shift > 0 ) {
        r.at++;
        for( unsigned d; (d = digitvalue( peek( &r ) )) >> shift == 0; r.at++ ) {
            value = value << shift | d;
        }
    }
    return value;
}

uint64_t zq_hParseUInt(const char *text, size_t len)
{
    READER r = skipblanks( text, len );
    int negative = sign( &r );
    uint64_t value = 0;
    if( peek( &r ) == '&' ) {
        value = basednumber( r );
    }
    for( ; isdecimal( peek( &r ) ); r.at++ ) {
        value = value * 10 + (peek( &r ) - '0');
    }
    return negative ? -value : value;
}

int64_t zq_hParseInt(const char *text, size_t len)
{
    return (int64_t)zq_hParseUInt( text, len );
}

int zq_hParseBool(const char *text, size_t len)
{
    static const char word[] = "TRUE";
    READER r = skipblanks( text, len );
    size_t n = 0;
    while( word[n] && upper( peek( &r ) ) == word[n] ) {
        r.at++;
        n++;
    }
    return word[n] == 0 || zq_hParseDouble( text, len ) != 0;
}

// ---------------------------------------------------------------------------- reals

enum { EXPONENT_LIMIT = 99999 };

// The digits from begin to end (a point may be among them) times ten to the exponent, correctly rounded. The C
// library gets no point: its locale may want a comma.
static double bylibrary(const char *begin, const char *end, int exponent)
{
    const char *point = memchr( begin, '.', end - begin );
    size_t whole = (point ? point : end) - begin;
    size_t decimals = point ? end - point - 1 : 0;
    size_t len = whole + decimals;
    ZQSTRING *copy = zq_hTempAlloc( len + ZQ_NUMBER_MAX );
    memcpy( copy->data, begin, whole );
    memcpy( copy->data + whole, end - decimals, decimals );
    copy->data[len] = 'e';
    zq_hFormatInt( copy->data + len + 1, exponent - (int64_t)decimals );
    double value = strtod( copy->data, NULL );
    ZQ_FREETEMP( copy );
    return value;
}

static int takeexponent(READER *r)
{
    int letter = upper( peek( r ) );
    if( letter != 'E' && letter != 'D' ) {
        return 0;
    }
    READER ahead = { r->at + 1, r->end };
    int negative = sign( &ahead );
    int exponent = 0;
    for( ; isdecimal( peek( &ahead ) ); ahead.at++ ) {
        if( exponent < EXPONENT_LIMIT ) {
            exponent = exponent * 10 + (peek( &ahead ) - '0');
        }
    }
    return negative ? -exponent : exponent;
}

enum { GROUP = 8, GROUP_VALUES = 100000000 };

// Eight characters as a number, if all are digits: neighbours are joined, then pairs, then fours.
static inline int takegroup(uint64_t *value, const char *p)
{
    const uint64_t zeros = 0x3030303030303030, abovenine = 0x7676767676767676, tops = 0x8080808080808080;
    const uint64_t pairs = 0x000000ff000000ff;
    uint64_t d;
    memcpy( &d, p, sizeof d );
    d -= zeros;
    if( (d | (d + abovenine)) & tops ) {
        return 0;
    }
    d = d * 10 + (d >> 8);
    d = ((d & pairs) * (100 + (1000000ull << 32)) + (d >> 16 & pairs) * (1 + (10000ull << 32))) >> 32;
    *value = *value * GROUP_VALUES + d;
    return 1;
}

// Appends digits to the value as long as it has room; returns where they end.
static inline const char *takedigits(uint64_t *value, const char *p, const char *end)
{
    const uint64_t room = 1000000000000000000;      // 19 digits fit
    while( end - p >= GROUP && *value < room / (GROUP_VALUES / 10) && takegroup( value, p ) ) {
        p += GROUP;
    }
    for( ; p < end && isdecimal( *p ) && *value < room; p++ ) {
        *value = *value * 10 + (unsigned)(*p - '0');
    }
    return p;
}

static const char *skipdigits(const char *p, const char *end)
{
    while( p < end && isdecimal( *p ) ) {
        p++;
    }
    return p;
}

// Powers of ten that a double holds exactly.
enum { EXACT_POWER = 22 };
static const double powers[EXACT_POWER + 1] = {
    1e0, 1e1, 1e2, 1e3, 1e4, 1e5, 1e6, 1e7, 1e8, 1e9, 1e10, 1e11,
    1e12, 1e13, 1e14, 1e15, 1e16, 1e17, 1e18, 1e19, 1e20, 1e21, 1e22
};

// digits * 10^power, correctly rounded; false when that takes more than 128 bits or a denormal.
static int fromdecimal(uint64_t digits, int power, double *value)
{
    enum { DROPPED = 128 - ZQ_FRACTION_BITS - 1 };
    // One operation on exact operands rounds correctly, unless the FPU keeps extra bits.
    if( FLT_EVAL_METHOD == 0 && digits < 2 * ZQ_LEADING_ONE && power >= -EXACT_POWER && power <= EXACT_POWER ) {
        *value = power < 0 ? (double)(int64_t)digits / powers[-power] : (double)(int64_t)digits * powers[power];
        return 1;
    }
    if( digits == 0 || power < ZQ_SCALE_LEAST || power > ZQ_SCALE_MOST ) {
        return 0;
    }
    uint64_t mantissa;
    ZQSCALED scaled = zq_hScale( digits, power );
    return zq_hRoundBits( &scaled, DROPPED, &mantissa )
        && zq_hJoin( mantissa, scaled.exponent + DROPPED, value );
}

double zq_hFromDecimal(uint64_t digits, int power)
{
    double value;
    if( fromdecimal( digits, power, &value ) ) {
        return value;
    }
    char text[ZQ_NUMBER_MAX];
    return bylibrary( text, text + zq_hFormatUInt( text, digits ), power );
}

double zq_hParseDouble(const char *text, size_t len)
{
    READER r = skipblanks( text, len );
    int negative = sign( &r );
    if( peek( &r ) == '&' ) {
        double value = (double)(int64_t)basednumber( r );
        return negative ? 0 - value : value;
    }

    uint64_t digits = 0;
    const char *begin = r.at;
    const char *taken = takedigits( &digits, begin, r.end );
    const char *end = skipdigits( taken, r.end );
    ptrdiff_t count = end - begin;
    ptrdiff_t dropped = end - taken;
    int power = 0;
    if( end < r.end && *end == '.' ) {
        const char *decimals = end + 1;
        taken = takedigits( &digits, decimals, r.end );
        end = skipdigits( taken, r.end );
        count += end - decimals;
        dropped += end - taken;
        power = (int)(decimals - end);
    }
    if( count == 0 ) {
        return 0;
    }
    r.at = end;
    int exponent = takeexponent( &r );
    power += exponent + (int)dropped;

    // Whatever the dropped digits are, the number lies below the next mantissa.
    double value, next;
    if( !fromdecimal( digits, power, &value )
     || (dropped > 0 && (!fromdecimal( digits + 1, power, &next ) || next != value)) ) {
        value = bylibrary( begin, end, exponent );
    }
    return negative ? -value : value;
}
