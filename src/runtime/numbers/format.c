// Numbers as text.
//
// A SINGLE prints as %.7g would, a DOUBLE as %.16g, and both with one digit less where that says which number it
// is: 8.2, not 8.199999999999999. The compiler writes constants in the same way.
#define __USE_MINGW_ANSI_STDIO 1
#include <float.h>
#include <math.h>
#include <stdio.h>
#include <stdlib.h>
#include "numbers/scale.h"
#include "text/string.h"

static const char pairs[] =
    "00010203040506070809101112131415161718192021222324252627282930313233343536373839404142434445464748"
    "4950515253545556575859606162636465666768697071727374757677787980818283848586878889909192939495969798"
    "99";

static const uint64_t powersoften[] = {
    1ull, 10ull, 100ull, 1000ull, 10000ull, 100000ull, 1000000ull, 10000000ull, 100000000ull,
    1000000000ull, 10000000000ull, 100000000000ull, 1000000000000ull, 10000000000000ull,
    100000000000000ull, 1000000000000000ull, 10000000000000000ull, 100000000000000000ull,
    1000000000000000000ull, 10000000000000000000ull
};

static size_t digitcount(uint64_t value)
{
    value |= 1;                         // 0 has a digit too
    int bits = 64 - __builtin_clzll( value );
    int guess = (bits * 1233) >> 12;    // log10(2) = 1233 / 4096: right or one too low
    return guess + (value >= powersoften[guess]);
}

// Writes the digits so that they end before end; returns where they begin.
static char *digitsbefore(char *end, uint64_t value)
{
    enum { PART = 100000000, PART_DIGITS = 8 };
    while( value > UINT32_MAX ) {       // 64-bit division is slow: one for eight digits
        uint32_t part = value % PART;
        value /= PART;
        for( int i = 0; i < PART_DIGITS; i += 2 ) {
            end -= 2;
            memcpy( end, pairs + part % 100 * 2, 2 );
            part /= 100;
        }
    }
    uint32_t rest = (uint32_t)value;
    while( rest >= 100 ) {
        unsigned pair = rest % 100;
        rest /= 100;
        end -= 2;
        memcpy( end, pairs + pair * 2, 2 );
    }
    if( rest >= 10 ) {
        end -= 2;
        memcpy( end, pairs + rest * 2, 2 );
    } else {
        *--end = (char)('0' + rest);
    }
    return end;
}

size_t zq_hFormatUInt(char *to, uint64_t value)
{
    size_t len = digitcount( value );
    digitsbefore( to + len, value );
    to[len] = 0;
    return len;
}

size_t zq_hFormatInt(char *to, int64_t value)
{
    if( value >= 0 ) {
        return zq_hFormatUInt( to, value );
    }
    *to = '-';
    return 1 + zq_hFormatUInt( to + 1, -(uint64_t)value );
}

// ---------------------------------------------------------------------------- reals

// The digits by way of the C library, whose locale chooses what stands between them.
static uint64_t digitsbylibrary(double value, int precision, int *exponent)
{
    char text[ZQ_NUMBER_MAX];
    snprintf( text, sizeof text, "%.*e", precision - 1, value );
    uint64_t digits = 0;
    const char *p = text;
    for( ; *p != 'e'; p++ ) {
        if( *p >= '0' && *p <= '9' ) {
            digits = digits * 10 + (*p - '0');
        }
    }
    *exponent = atoi( p + 1 );
    return digits;
}

// mantissa * 2^binary * 10^power as an integer.
static int scale(uint64_t mantissa, int binary, int power, uint64_t *digits)
{
    ZQSCALED scaled = zq_hScale( mantissa, power );
    return zq_hRoundBits( &scaled, -(scaled.exponent + binary), digits );
}

static uint64_t decimaldigits(double value, int precision, int *exponent)
{
    if( value == 0 ) {
        *exponent = 0;
        return 0;
    }
    uint64_t mantissa;
    int binary = zq_hSplit( value, &mantissa );
    int highest = binary + 63 - __builtin_clzll( mantissa );
    int decimal = (highest * 315653) >> 20;     // times log10(2): right or one too low
    uint64_t limit = powersoften[precision], digits;
    if( !scale( mantissa, binary, precision - 1 - decimal, &digits )
     || (digits > limit && !scale( mantissa, binary, precision - 1 - ++decimal, &digits )) ) {
        return digitsbylibrary( value, precision, exponent );
    }
    if( digits == limit ) {                     // rounded up to the next power of ten
        digits /= 10;
        decimal++;
    }
    *exponent = decimal;
    return digits;
}

// Drops the last digit where the others say which number it is, read as VAL does: a SINGLE is a DOUBLE first.
static void shorten(double value, int precision, uint64_t *digits, int *exponent)
{
    unsigned last = *digits % 10;
    int issingle = precision == ZQ_DIGITS_SINGLE;
    if( (last != 1 && last != 9) || value < (issingle ? FLT_MIN : DBL_MIN) ) {
        return;                         // none with a digit less is as near
    }
    uint64_t shorter = last == 1 ? *digits - 1 : *digits + 1;
    double read = zq_hFromDecimal( shorter, *exponent - (precision - 1) );
    if( (issingle ? (float)read : read) == value ) {
        int carries = shorter == powersoften[precision];
        *digits = carries ? shorter / 10 : shorter;
        *exponent += carries;
    }
}

uint64_t zq_hDecimal(double value, int precision, int *exponent)
{
    uint64_t digits = decimaldigits( value, precision, exponent );
    shorten( value, precision, &digits, exponent );
    return digits;
}

// 1.25e+20; both return the end, where the terminator stands
static char *putscientific(char *p, const char *digits, size_t count, int exponent)
{
    *p++ = *digits;
    if( count > 1 ) {
        *p++ = '.';
        memcpy( p, digits + 1, count - 1 );
        p += count - 1;
    }
    *p++ = 'e';
    *p++ = exponent < 0 ? '-' : '+';
    exponent = abs( exponent );
    if( exponent < 10 ) {
        *p++ = '0';
    }
    return p + zq_hFormatUInt( p, exponent );
}

// 0.00125, 12.5 or 12500
static char *putplain(char *p, const char *digits, size_t count, int exponent)
{
    size_t whole = exponent + 1;        // digits before the point
    if( exponent < 0 ) {
        size_t zeros = -exponent - 1;
        *p++ = '0';
        *p++ = '.';
        memset( p, '0', zeros );
        zq_hCopyText( p + zeros, digits, count );
        p += zeros + count;
    } else if( count <= whole ) {
        zq_hCopyText( p, digits, count );
        memset( p + count, '0', whole - count );
        p += whole;
    } else {
        zq_hCopyText( p, digits, whole );
        p[whole] = '.';
        zq_hCopyText( p + whole + 1, digits + whole, count - whole );
        p += count + 1;
    }
    *p = 0;
    return p;
}

// As %.*g does, without trailing zeros. In the classic dialect 0 * -3 is 0, not -0.
static size_t formatreal(char *to, double value, int precision)
{
    enum { LOWEST_PLAIN = -4 };
    char *p = to;
    if( value == 0 && zq_hProgram.lang == ZQ_LANG_QB ) {
        value = 0;
    }
    if( signbit( value ) ) {
        *p++ = '-';
        value = -value;
    }
    if( !isfinite( value ) ) {
        memcpy( p, isnan( value ) ? "nan" : "inf", 4 );
        return p + 3 - to;
    }
    if( value < (double)powersoften[precision] && value == (double)(int64_t)value ) {
        return p - to + zq_hFormatUInt( p, (uint64_t)value );
    }

    int exponent;
    uint64_t number = zq_hDecimal( value, precision, &exponent );
    char digits[24];
    char *end = digits + sizeof digits;
    char *begin = digitsbefore( end, number );
    while( end[-1] == '0' ) {
        end--;
    }
    if( exponent < LOWEST_PLAIN || exponent >= precision ) {
        return putscientific( p, begin, end - begin, exponent ) - to;
    }
    return putplain( p, begin, end - begin, exponent ) - to;
}

size_t zq_hFormatSingle(char *to, float value)
{
    return formatreal( to, value, ZQ_DIGITS_SINGLE );
}

size_t zq_hFormatDouble(char *to, double value)
{
    return formatreal( to, value, ZQ_DIGITS_DOUBLE );
}
