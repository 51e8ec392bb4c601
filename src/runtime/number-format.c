// Numbers as text.
//
// Reals print as %.16g and %.7g would, which is how the compiler writes constants. Most values in
// programs lie between 1e-11 and 1e16; for them the digits come from one exact 128-bit product.
#define __USE_MINGW_ANSI_STDIO 1
#include <math.h>
#include <stdio.h>
#include <stdlib.h>
#include "zq-string.h"

// Turns integers and reals into decimal text in the caller's buffer, ends it with a zero byte and
// returns the length without it. Integers have their digits counted first and are then written
// backwards, mostly in pairs. A real gives up its sign, and NaN, infinity and short whole numbers
// leave early. The others become an integer of precision digits and a decimal exponent, by exact
// arithmetic or, outside its range, by snprintf; the exponent then decides between plain and
// scientific layout.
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
    // 999 and 1000 both have 10 bits and a guess of 3; the comparison adds 1 only for 1000.
    return guess + (value >= powersoften[guess]);
}

// Writes the digits so that they end before end; returns where they begin.
static char *digitsbefore(char *end, uint64_t value)
{
    enum { PART = 100000000, PART_DIGITS = 8 };
    while( value > UINT32_MAX ) {       // 64-bit division is slow: one for eight digits
        // 12345678901 leaves 45678901 here and 123 in value. All eight digits are written, zeros
        // included, because higher ones follow.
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
    // A pair would put a 0 before a single digit.
    if( rest >= 10 ) {
        end -= 2;
        memcpy( end, pairs + rest * 2, 2 );
    } else {
        *--end = (char)('0' + rest);
    }
    return end;
}

// The buffer needs room for up to 20 digits and the terminator.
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
    // Negated as unsigned, INT64_MIN gives 2^63, which int64_t cannot hold.
    return 1 + zq_hFormatUInt( to + 1, -(uint64_t)value );
}

// ---------------------------------------------------------------------------- reals

enum { MAX_POWER = 27 };                // 5^27 is the last power of five below 2^64

// 10^n is 5^n * 2^n, so only the fives are multiplied and the twos go into the shift. A 53-bit
// mantissa times any of these fits into 128 bits.
static const uint64_t powersoffive[MAX_POWER + 1] = {
    1ull, 5ull, 25ull, 125ull, 625ull, 3125ull, 15625ull, 78125ull, 390625ull, 1953125ull,
    9765625ull, 48828125ull, 244140625ull, 1220703125ull, 6103515625ull, 30517578125ull,
    152587890625ull, 762939453125ull, 3814697265625ull, 19073486328125ull, 95367431640625ull,
    476837158203125ull, 2384185791015625ull, 11920928955078125ull, 59604644775390625ull,
    298023223876953125ull, 1490116119384765625ull, 7450580596923828125ull
};

typedef struct {
    uint64_t high;
    uint64_t low;
} WIDE;

static WIDE multiply(uint64_t a, uint64_t b)
{
#ifdef __SIZEOF_INT128__
    unsigned __int128 product = (unsigned __int128)a * b;
    return (WIDE){ (uint64_t)(product >> 64), (uint64_t)product };
#else
    uint64_t al = (uint32_t)a, ah = a >> 32, bl = (uint32_t)b, bh = b >> 32;
    uint64_t low = al * bl, mid1 = ah * bl, mid2 = al * bh;
    // Three values below 2^32 cannot overflow here; what exceeds 32 bits is carried into the high
    // half.
    uint64_t mid = (low >> 32) + (uint32_t)mid1 + (uint32_t)mid2;
    return (WIDE){ ah * bh + (mid1 >> 32) + (mid2 >> 32) + (mid >> 32), mid << 32 | (uint32_t)low };
#endif
}

// mantissa * 2^exponent * 10^power, rounded half to even; only for results below 2^63.
static uint64_t scale(uint64_t mantissa, int exponent, int power)
{
    WIDE p = multiply( mantissa, powersoffive[power] );
    // The product still has to be multiplied by 2^(exponent + power); a positive shift means
    // dividing.
    int shift = -(exponent + power);
    if( shift <= 0 ) {
        return p.low << -shift;
    }
    uint64_t whole, rest, half;         // rest and half: the bits shifted out, and their middle
    int sticky = 0;
    if( shift < 64 ) {
        whole = p.high << (64 - shift) | p.low >> shift;
        rest = p.low & (((uint64_t)1 << shift) - 1);
        half = (uint64_t)1 << (shift - 1);
    } else if( shift == 64 ) {
        // C leaves a shift of a 64-bit value by 64 undefined, hence a branch of its own.
        whole = p.high;
        rest = p.low;
        half = (uint64_t)1 << 63;
    } else {
        shift -= 64;
        whole = p.high >> shift;
        rest = p.high & (((uint64_t)1 << shift) - 1);
        half = (uint64_t)1 << (shift - 1);
        // A rest of exactly half is no tie if bits below it were set.
        sticky = p.low != 0;
    }
    // 2.5 becomes 2 and 3.5 becomes 4; anything past the middle goes up.
    int up = rest > half || (rest == half && (sticky || (whole & 1)));
    return whole + up;
}

// The digits by way of the C library.
static uint64_t digitsbylibrary(double value, int precision, int *exponent)
{
    char text[ZQ_NUMBER_MAX];
    snprintf( text, sizeof text, "%.*e", precision - 1, value );
    uint64_t digits = text[0] - '0';
    char *p = text + 1;
    if( *p == '.' ) {
        while( *++p != 'e' ) {
            digits = digits * 10 + (*p - '0');
        }
    }
    *exponent = atoi( p + 1 );
    return digits;
}

// Expects a finite value without sign. The first digit stands for 10^exponent: 2.5 at precision 16
// gives 2500000000000000 and 0.
uint64_t zq_hDecimal(double value, int precision, int *exponent)
{
    if( value == 0 ) {
        *exponent = 0;
        return 0;
    }
    uint64_t bits;
    memcpy( &bits, &value, sizeof bits );
    // Makes value equal mantissa * 2^binary with a whole mantissa: the bias of 1023 plus 52
    // fraction bits.
    int binary = (int)(bits >> 52 & 0x7ff) - 1075;
    uint64_t mantissa = (bits & 0xfffffffffffffull) | 0x10000000000000ull;

    // log10(2) = 1233 / 4096, near enough: the first guess is right or one too low or high.
    int decimal = ((binary + 52) * 1233) >> 12;
    uint64_t least = powersoften[precision - 1];
    for( int tries = 0; tries < 3; tries++ ) {
        int power = precision - 1 - decimal;
        // Powers outside the table cannot be scaled exactly, and subnormals lack the leading bit
        // set above.
        if( power < 0 || power > MAX_POWER || binary < -1074 + 53 ) {
            break;
        }
        // 0.1 at precision 16 starts with decimal -2 and gets 17 digits, one too many; the next
        // try, with -1, gives 1000000000000000.
        uint64_t digits = scale( mantissa, binary, power );
        if( digits < least ) {
            decimal--;
        } else if( digits > least * 10 ) {
            decimal++;
        } else if( digits == least * 10 ) {
            // Rounded up to the next power of ten, or exactly that.
            *exponent = decimal + 1;
            return least;
        } else {
            *exponent = decimal;
            return digits;
        }
    }
    return digitsbylibrary( value, precision, exponent );
}

// As %.*g does, without trailing zeros.
static size_t formatreal(char *to, double value, int precision)
{
    enum { LOWEST_PLAIN = -4 };
    char *p = to;
    // Unlike value < 0 this also catches negative zero, which prints as -0.
    if( signbit( value ) ) {
        *p++ = '-';
        value = -value;
    }
    if( !isfinite( value ) ) {
        // The fourth byte is the terminator.
        memcpy( p, isnan( value ) ? "nan" : "inf", 4 );
        return p + 3 - to;
    }
    // The range test must come first: converting a double too large for int64_t is undefined.
    if( value < (double)powersoften[precision] && value == (double)(int64_t)value ) {
        return p - to + zq_hFormatUInt( p, (uint64_t)value );
    }

    int exponent;
    uint64_t number = zq_hDecimal( value, precision, &exponent );
    char digits[24];
    char *end = digits + sizeof digits;
    char *begin = digitsbefore( end, number );
    // Stops in time because zero has left above, so the first digit is not 0.
    while( end[-1] == '0' ) {
        end--;
    }
    size_t count = end - begin;

    if( exponent < LOWEST_PLAIN || exponent >= precision ) {
        *p++ = *begin;
        if( count > 1 ) {
            *p++ = '.';
            memcpy( p, begin + 1, count - 1 );
            p += count - 1;
        }
        *p++ = 'e';
        *p++ = exponent < 0 ? '-' : '+';
        exponent = abs( exponent );
        // The exponent has at least two digits, as in C: 1e-05.
        if( exponent < 10 ) {
            *p++ = '0';
        }
        return p - to + zq_hFormatUInt( p, exponent );
    }
    if( exponent < 0 ) {
        *p++ = '0';
        *p++ = '.';
        // 0.00125 has exponent -3 and digits 125, so two zeros follow the point.
        memset( p, '0', -exponent - 1 );
        p += -exponent - 1;
        zq_hCopyText( p, begin, count );
        p += count;
    } else {
        size_t whole = exponent + 1;
        // Rounding can leave no fraction: a SINGLE of 1234569.75 becomes 1234570, stripped to
        // 123457, and gets its zero back here.
        if( count <= whole ) {
            zq_hCopyText( p, begin, count );
            memset( p + count, '0', whole - count );
            p += whole;
        } else {
            zq_hCopyText( p, begin, whole );
            p[whole] = '.';
            zq_hCopyText( p + whole + 1, begin + whole, count - whole );
            p += count + 1;
        }
    }
    *p = 0;
    return p - to;
}

// Widening to double is exact; the lower precision hides the binary tail, so 8.2 does not print as
// 8.199999809.
size_t zq_hFormatSingle(char *to, float value)
{
    return formatreal( to, value, ZQ_DIGITS_SINGLE );
}

// Sixteen digits hide small rounding errors: 0.1 + 0.2 prints as 0.3.
size_t zq_hFormatDouble(char *to, double value)
{
    return formatreal( to, value, ZQ_DIGITS_DOUBLE );
}
