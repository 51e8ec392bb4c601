// Numbers as text and back: the same text as the C library's %g for values of every size, and the
// forms that VAL reads.
#define __USE_MINGW_ANSI_STDIO 1
#include <math.h>
#include <stdio.h>
#include <stdlib.h>
#include "zq.h"

// Compares the runtime's number formatting and parsing with snprintf and strtod, first on 20000
// rounds of pseudo-random values, then on chosen edge cases. checkreal formats a double, parses
// the result again and hands the value on to checksingle as a float. Forms that strtod reads
// differently have their results written out in a table instead. The mismatches add up in one
// counter, which decides the exit status.
static int failures;

// The counter goes up on every mismatch, but only the first ten that same and checkread find
// between them are printed.
static void same(const char *got, const char *want)
{
    if( strcmp( got, want ) != 0 && failures++ < 10 ) {
        printf( "\"%s\" in place of \"%s\"\n", got, want );
    }
}

static uint64_t random64(void)
{
    // Must not start at zero: shifts and exclusive ors would keep it zero for good.
    static uint64_t x = 88172645463325252ull;
    x ^= x << 13;
    x ^= x >> 7;
    return x ^= x << 17;
}

static void checkread(const char *text)
{
    if( zq_hParseDouble( text, strlen( text ) ) != strtod( text, NULL ) && failures++ < 10 ) {
        printf( "%s is read wrongly\n", text );
    }
}

// 6 digits, where they say which number it is
static void checksingle(float value)
{
    char got[ZQ_NUMBER_MAX], want[ZQ_NUMBER_MAX];
    snprintf( want, sizeof want, "%.6g", value );
    // A seventh digit is wanted for subnormals, for values that six digits don't bring back, and
    // from 1e6 up to 1e7, where %.6g would turn 1000000 into 1e+06.
    if( fabsf( value ) < 0x1p-126f || strtof( want, NULL ) != value || (fabsf( value ) >= 1e6f && fabsf( value ) < 1e7f) ) {
        snprintf( want, sizeof want, "%.7g", value );
    }
    zq_hFormatSingle( got, value );
    same( got, want );
}

static void checkreal(double value)
{
    char got[ZQ_NUMBER_MAX], want[ZQ_NUMBER_MAX];
    // Random bits also form infinities and NaNs, and a NaN is unequal even to itself.
    if( !isfinite( value ) ) {
        return;
    }
    // 15 digits, where they say which number it is
    snprintf( want, sizeof want, "%.15g", value );
    // 0.1 comes back from 15 digits and stays "0.1"; a third does not and gets 16.
    if( fabs( value ) < 0x1p-1022 || strtod( want, NULL ) != value || (fabs( value ) >= 1e15 && fabs( value ) < 1e16) ) {
        snprintf( want, sizeof want, "%.16g", value );
    }
    zq_hFormatDouble( got, value );
    same( got, want );
    checkread( got );
    snprintf( want, sizeof want, "%.24g", value );      // more digits than an integer holds
    checkread( want );
    if( isfinite( (float)value ) ) {
        checksingle( (float)value );
    }
}

int main(void)
{
    for( int i = 0; i < 20000; i++ ) {
        uint64_t bits = random64();
        double any;
        memcpy( &any, &bits, sizeof any );
        checkreal( any );
        checkreal( (int64_t)bits / 1000.0 );
        // The top four bits choose a divisor from 1 to 32768, which gives fractions that are exact
        // in binary.
        checkreal( (int32_t)bits / (double)(1 << (bits >> 60)) );
        checkreal( (double)(bits >> 44) * 0.01 );
        checksingle( (float)(bits % 1000000) * 1e4f );
    }
    static const double edges[] = { 0, -0.0, 0.5, 1e15, 1e16, 9999999999999998, 99999.995, 9999999.5,
        1e-4, 9.9999995e-5, 1e-5, 5e-324, 2.2250738585072014e-308, 1.7976931348623157e308, 1e22, 1e23 };
    for( size_t i = 0; i < sizeof edges / sizeof *edges; i++ ) {
        checkreal( edges[i] );
    }

    // Halfway between two doubles, and a little above; too large and too small ones.
    static const char *const texts[] = { "9007199254740993", "9007199254740993.00000000000000000000000001",
        "9007199254740995", "900719925474099300000000000000000000000000000e-29", "1e400", "1e-400", "1e99999999999",
        "2.4703282292062327e-324", "2.4703282292062328e-324", "1.7976931348623158e308", "1.7976931348623159e308",
        "0.00000000000000000000000000000000000000000000123456789012345678901", "0e500", "0000000000000000000000012" };
    // The first text is 2^53 + 1, a tie that rounds to the even 9007199254740992; the 1 far behind
    // the point in the second lifts it to 9007199254740994, so late digits can't just be dropped.
    for( size_t i = 0; i < sizeof texts / sizeof *texts; i++ ) {
        checkread( texts[i] );
    }

    static const struct { const char *text; double real; int64_t whole; } reads[] = {
        { "", 0, 0 }, { "  -12.5xyz", -12.5, -12 }, { "+7", 7, 7 }, { "1d3", 1000, 1 }, { "1E-2", 0.01, 1 },
        { ".5.5", 0.5, 0 }, { "&hFFzz", 255, 255 }, { "&O17", 15, 15 }, { "&b1012", 5, 5 }, { "-&H10", -16, -16 },
        { "inf", 0, 0 }, { "0x10", 0, 0 }, { "12 34", 12, 12 }, { "1e", 1, 1 }, { "&", 0, 0 },
        { "0.000000000000000000000000000001", 1e-30, 0 }
    };
    // Both parsers stop at the first character that doesn't fit: "&b1012" gives binary 101, which
    // is 5. The integer one also stops before an exponent, so "1d3" is 1000 for one and 1 for the
    // other.
    for( size_t i = 0; i < sizeof reads / sizeof *reads; i++ ) {
        size_t len = strlen( reads[i].text );
        if( zq_hParseDouble( reads[i].text, len ) != reads[i].real || zq_hParseInt( reads[i].text, len ) != reads[i].whole ) {
            printf( "\"%s\" is read wrongly\n", reads[i].text );
            failures++;
        }
    }

    char text[ZQ_NUMBER_MAX];
    // Its magnitude is one more than INT64_MAX, so it can't be negated as a signed number first.
    zq_hFormatInt( text, INT64_MIN );
    same( text, "-9223372036854775808" );
    zq_hFormatUInt( text, UINT64_MAX );
    same( text, "18446744073709551615" );
    return failures > 0;
}
