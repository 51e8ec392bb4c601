// Text as numbers: what VAL and its kin, READ and INPUT understand.
//
// Blanks in front are skipped; then a sign and digits, or &H, &O, &B and digits of that base. The
// number ends where the text stops looking like one; no number at all is 0.
#include <float.h>
#include <stdlib.h>
#include "zq-string.h"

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

// Powers of ten that a double holds exactly, and the integers below which it holds all.
enum { EXACT_POWER = 22, EXPONENT_LIMIT = 99999 };
#define EXACT_INTEGER ((uint64_t)1 << DBL_MANT_DIG)

static const double powers[EXACT_POWER + 1] = {
    1e0, 1e1, 1e2, 1e3, 1e4, 1e5, 1e6, 1e7, 1e8, 1e9, 1e10, 1e11,
    1e12, 1e13, 1e14, 1e15, 1e16, 1e17, 1e18, 1e19, 1e20, 1e21, 1e22
};

// The digits from begin to end (a point among them) times ten to the exponent, correctly rounded.
static double bylibrary(const char *begin, const char *end, int exponent)
{
    size_t len = end - begin;
    ZQSTRING *copy = zq_hTempAlloc( len + ZQ_NUMBER_MAX );
    memcpy( copy->data, begin, len );
    copy->data[len] = 'e';
    zq_hFormatInt( copy->data + len + 1, exponent );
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

// Returns how many; the mantissa takes them as long as a double could hold it exactly.
static int takedigits(READER *r, uint64_t *mantissa)
{
    const char *begin = r->at;
    for( ; isdecimal( peek( r ) ); r->at++ ) {
        if( *mantissa < EXACT_INTEGER ) {
            *mantissa = *mantissa * 10 + (*r->at - '0');
        }
    }
    return (int)(r->at - begin);
}

double zq_hParseDouble(const char *text, size_t len)
{
    READER r = skipblanks( text, len );
    int negative = sign( &r );
    if( peek( &r ) == '&' ) {
        double value = (double)(int64_t)basednumber( r );
        return negative ? 0 - value : value;
    }

    const char *begin = r.at;
    uint64_t mantissa = 0;
    int digits = takedigits( &r, &mantissa );
    int decimals = 0;
    if( peek( &r ) == '.' ) {
        r.at++;
        decimals = takedigits( &r, &mantissa );
    }
    if( digits + decimals == 0 ) {
        return 0;
    }
    const char *end = r.at;
    int exponent = takeexponent( &r );
    int power = exponent - decimals;

    double value;
    // One operation on exact operands rounds correctly, unless the FPU keeps extra bits.
    if( FLT_EVAL_METHOD == 0 && mantissa < EXACT_INTEGER && power >= -EXACT_POWER && power <= EXACT_POWER ) {
        value = power < 0 ? (double)mantissa / powers[-power] : (double)mantissa * powers[power];
    } else {
        value = bylibrary( begin, end, exponent );
    }
    return negative ? -value : value;
}
