/*
 * Multiplies a 64-bit integer by a power of ten and keeps the top 128 bits of the product with a
 * binary exponent. The factor 2^power only moves that exponent; 5^power is put together from one
 * entry of each table. The first product is exact. The second, needed only outside 10^0 to 10^26,
 * loses low bits, and the result is then marked as inexact. The power indexes the tables
 * unchecked, so callers keep it within ZQ_SCALE_LEAST and ZQ_SCALE_MOST.
 */
#include "numbers/scale.h"

typedef struct {
    uint64_t high;
    uint64_t low;
} WIDE;

// 10^power is 2^power times two entries: 5^0 to 5^26, and a power of 5^27. All begin with their
// highest bit.
enum { STEP = 27, FIRST_BLOCK = ZQ_SCALE_LEAST / STEP };

// Exact entries: 5^26 takes 61 bits, so the shift to the top loses nothing.
static const uint64_t powersoffive[STEP] = {
    0x8000000000000000, 0xa000000000000000, 0xc800000000000000, 0xfa00000000000000,
    0x9c40000000000000, 0xc350000000000000, 0xf424000000000000, 0x9896800000000000,
    0xbebc200000000000, 0xee6b280000000000, 0x9502f90000000000, 0xba43b74000000000,
    0xe8d4a51000000000, 0x9184e72a00000000, 0xb5e620f480000000, 0xe35fa931a0000000,
    0x8e1bc9bf04000000, 0xb1a2bc2ec5000000, 0xde0b6b3a76400000, 0x8ac7230489e80000,
    0xad78ebc5ac620000, 0xd8d726b7177a8000, 0x878678326eac9000, 0xa968163f0a57b400,
    0xd3c21bcecceda100, 0x84595161401484a0, 0xa56fa5b99019a5c8,
};

static const WIDE blocks[] = {
    { 0x8049a4ac0c5811ae, 0x205b896d777d6278 },    // 5^-351
    { 0xcf42894a5dce35ea, 0x52064cac828675b9 },    // 5^-324
    { 0xa76c582338ed2621, 0xaf2af2b80af6f24e },    // 5^-297
    { 0x873e4f75e2224e68, 0x5a7744a6e804a291 },    // 5^-270
    { 0xda7f5bf590966848, 0xaf39a475506a899e },    // 5^-243
    { 0xb080392cc4349dec, 0xbd8d794d96aacfb3 },    // 5^-216
    { 0x8e938662882af53e, 0x547eb47b7282ee9c },    // 5^-189
    { 0xe65829b3046b0afa, 0x0cb4a5a3112a5112 },    // 5^-162
    { 0xba121a4650e4ddeb, 0x92f34d62616ce413 },    // 5^-135
    { 0x964e858c91ba2655, 0x3a6a07f8d510f86f },    // 5^-108
    { 0xf2d56790ab41c2a2, 0xfae27299423fb9c3 },    // 5^-81
    { 0xc428d05aa4751e4c, 0xaa97e14c3c26b886 },    // 5^-54
    { 0x9e74d1b791e07e48, 0x775ea264cf55347d },    // 5^-27
    { 0x8000000000000000, 0x0000000000000000 },    // 5^0
    { 0xcecb8f27f4200f3a, 0x0000000000000000 },    // 5^27
    { 0xa70c3c40a64e6c51, 0x999090b65f67d924 },    // 5^54
    { 0x86f0ac99b4e8dafd, 0x69a028bb3ded71a3 },    // 5^81
    { 0xda01ee641a708de9, 0xe80e6f4820cc9495 },    // 5^108
    { 0xb01ae745b101e9e4, 0x5ec05dcff72e7f8f },    // 5^135
    { 0x8e41ade9fbebc27d, 0x14588f13be847307 },    // 5^162
    { 0xe5d3ef282a242e81, 0x8f1668c8a86da5fa },    // 5^189
    { 0xb9a74a0637ce2ee1, 0x6d953e2bd7173692 },    // 5^216
    { 0x95f83d0a1fb69cd9, 0x4abdaf101564f98e },    // 5^243
    { 0xf24a01a73cf2dccf, 0xbc633b39673c8cec },    // 5^270
    { 0xc3b8358109e84f07, 0x0a862f80ec4700c8 },    // 5^297
    { 0x9e19db92b4e31ba9, 0x6c07a2c26a8346d1 },    // 5^324
};
_Static_assert( sizeof blocks / sizeof *blocks == (ZQ_SCALE_MOST + 1) / STEP - FIRST_BLOCK, "a row for each block" );

static WIDE multiply(uint64_t a, uint64_t b)
{
#ifdef __SIZEOF_INT128__
    unsigned __int128 product = (unsigned __int128)a * b;
    return (WIDE){ (uint64_t)(product >> 64), (uint64_t)product };
#else
    // Long multiplication on 32-bit halves. mid adds three values below 2^32, so its carry
    // survives in the upper half.
    uint64_t al = (uint32_t)a, ah = a >> 32, bl = (uint32_t)b, bh = b >> 32;
    uint64_t low = al * bl, mid1 = ah * bl, mid2 = al * bh;
    uint64_t mid = (low >> 32) + (uint32_t)mid1 + (uint32_t)mid2;
    return (WIDE){ ah * bh + (mid1 >> 32) + (mid2 >> 32) + (mid >> 32), mid << 32 | (uint32_t)low };
#endif
}

// The upper half of the product, at most 3 too low.
static WIDE multiplywide(WIDE a, WIDE b)
{
    // The product of both low halves and the lower parts of the two cross products are left out,
    // so the result is never above the true product.
    WIDE top = multiply( a.high, b.high );
    uint64_t left = multiply( a.high, b.low ).high;
    uint64_t right = multiply( a.low, b.high ).high;
    top.high += __builtin_add_overflow( top.low, left, &top.low );
    top.high += __builtin_add_overflow( top.low, right, &top.low );
    return top;
}

// Where the highest bit of 5^power stands.
static int highestbit(int power)
{
    // The shift must round down for negative powers too: 3 gives 9 - 3 = 6, as 2^6 <= 125, and -27
    // gives -90 + 27 = -63.
    return ((power * 217706) >> 16) - power;    // log2(10) = 217706 / 65536, near enough
}

ZQSCALED zq_hScale(uint64_t mantissa, int power)
{
    // Shifting the range to start at 0 makes the division round down, so rest stays within 0 to
    // 26: power -1 gives block -1 and rest 26.
    int block = (power - ZQ_SCALE_LEAST) / STEP + FIRST_BLOCK;
    int rest = power - block * STEP;
    // The builtin is undefined for 0, hence no mantissa of 0.
    int zeros = __builtin_clzll( mantissa );
    WIDE product = multiply( mantissa << zeros, powersoffive[rest] );
    // For 1 * 10^2 this is 2 - 63 + 4 - 63 = -120, and the product is 100 * 2^120.
    int exponent = power - zeros + highestbit( rest ) - 63;
    if( block != 0 ) {
        product = multiplywide( product, blocks[block - FIRST_BLOCK] );
        exponent += highestbit( block * STEP ) + 1;
    }
    zeros = __builtin_clzll( product.high );
    // Without the test, zeros = 0 would shift low by 64, which is undefined.
    if( zeros > 0 ) {
        product.high = product.high << zeros | product.low >> (64 - zeros);
        product.low <<= zeros;
    }
    return (ZQSCALED){ product.high, product.low, exponent - zeros, block == 0 };
}
