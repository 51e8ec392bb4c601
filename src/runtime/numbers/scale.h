// An integer times a power of ten, to 128 bits: what reading and writing reals have in common.
#ifndef ZQ_NUMBER_SCALE_H
#define ZQ_NUMBER_SCALE_H

#include <stdint.h>
#include <string.h>

// A double's bits: its sign, its exponent, and its fraction without the leading 1.
enum { ZQ_FRACTION_BITS = 52, ZQ_EXPONENT_MAX = 0x7ff, ZQ_EXPONENT_BIAS = 1023 };
#define ZQ_LEADING_ONE ((uint64_t)1 << ZQ_FRACTION_BITS)

// A finite number above 0 is mantissa * 2^result.
static inline int zq_hSplit(double value, uint64_t *mantissa)
{
    uint64_t bits;
    memcpy( &bits, &value, sizeof bits );
    int exponent = (int)(bits >> ZQ_FRACTION_BITS);
    *mantissa = bits & (ZQ_LEADING_ONE - 1);
    if( exponent > 0 ) {
        *mantissa |= ZQ_LEADING_ONE;
        exponent--;
    }
    return exponent + 1 - ZQ_EXPONENT_BIAS - ZQ_FRACTION_BITS;
}

// The reverse, for 53-bit mantissas; false when the number has too large or too small an exponent.
static inline int zq_hJoin(uint64_t mantissa, int exponent, double *value)
{
    int biased = exponent + ZQ_EXPONENT_BIAS + ZQ_FRACTION_BITS;
    uint64_t bits = ((uint64_t)(biased - 1) << ZQ_FRACTION_BITS) + mantissa;
    memcpy( value, &bits, sizeof bits );
    return biased > 0 && biased < ZQ_EXPONENT_MAX - 1;
}

// (high * 2^64 + low) * 2^exponent, with the top bit of high set. Unless it is exact, the true
// value is up to ZQ_SCALED_ERROR larger in the last place of low.
typedef struct {
    uint64_t high;
    uint64_t low;
    int32_t  exponent;
    int32_t  isexact;
} ZQSCALED;
enum { ZQ_SCALED_ERROR = 16 };

enum { ZQ_SCALE_LEAST = -351, ZQ_SCALE_MOST = 350 };

// mantissa * 10^power; a mantissa of 0 has no such form.
ZQSCALED zq_hScale(uint64_t mantissa, int power);

// Drops so many of the 128 bits, 65 to 127, and rounds half to even. False in the rare case that
// the error leaves open what is right.
static inline int zq_hRoundBits(const ZQSCALED *value, int bits, uint64_t *rounded)
{
    uint64_t half = (uint64_t)1 << (bits - 64 - 1);
    uint64_t whole = value->high >> (bits - 64);
    uint64_t rest = value->high & (2 * half - 1);
    // From just below the middle to the middle itself, the true value may lie on either side.
    if( !value->isexact && rest - half + 1 <= 1 && value->low + ZQ_SCALED_ERROR <= ZQ_SCALED_ERROR ) {
        return 0;
    }
    *rounded = whole + (rest > half || (rest == half && (value->low != 0 || (whole & 1))));
    return 1;
}

#endif
