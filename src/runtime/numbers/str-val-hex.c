// Conversions between numbers and text: STR, VAL, HEX, OCT, BIN, MK and CV, narrow and wide.
#include "text/wstring.h"

// ---------------------------------------------------------------------------- STR

#define STRS( NAME, TYPE, FORMAT )                                                          \
    ZQSTRING *ZQCALL zq_##NAME##ToStr( TYPE value )                                         \
    {                                                                                       \
        ZQSTRING *s = zq_hTempAlloc( ZQ_NUMBER_MAX - 1 );                                   \
        s->len = FORMAT( s->data, value );                                                  \
        return s;                                                                           \
    }                                                                                       \
    /* One blank in place of a plus sign. */                                                \
    ZQSTRING *ZQCALL zq_##NAME##ToStrQB( TYPE value )                                       \
    {                                                                                       \
        ZQSTRING *s = zq_hTempAlloc( ZQ_NUMBER_MAX - 1 );                                   \
        s->data[0] = ' ';                                                                   \
        s->len = 1 + FORMAT( s->data + 1, value );                                          \
        return s->data[1] == '-' ? zq_hCut( s, 1, s->len - 1 ) : s;                         \
    }                                                                                       \
    ZQWCHAR *ZQCALL zq_##NAME##ToWstr( TYPE value )                                         \
    {                                                                                       \
        char text[ZQ_NUMBER_MAX];                                                           \
        size_t len = FORMAT( text, value );                                                 \
        return zq_hWideFromText( text, len );                                               \
    }

// Each line makes three functions for one type. The QB form writes the number behind a blank and
// cuts that blank off again if a minus follows: 5 becomes " 5", while -5 is first " -5" with
// length 3 and then "-5" with length 2. The wide form formats into a local buffer, so
// zq_hWideFromText has to copy. The buffer size rests on ZQ_NUMBER_MAX being enough for the
// longest number plus that blank.
STRS( Int,      int32_t,  zq_hFormatInt )
STRS( UInt,     uint32_t, zq_hFormatUInt )
STRS( Longint,  int64_t,  zq_hFormatInt )
STRS( ULongint, uint64_t, zq_hFormatUInt )
STRS( Float,    float,    zq_hFormatSingle )
STRS( Double,   double,   zq_hFormatDouble )

ZQSTRING *ZQCALL zq_BoolToStr(ZQBOOL value)
{
    // The words come from zq_hBoolText, which READ and INPUT also use to recognise a true value; a
    // change there affects both directions.
    return zq_hTempFrom( zq_hBoolText( value ), strlen( zq_hBoolText( value ) ) );
}

// Same words as the narrow form, widened from the C string without a temporary ZQSTRING between.
ZQWCHAR *ZQCALL zq_BoolToWstr(ZQBOOL value)
{
    return zq_hWideFromText( zq_hBoolText( value ), strlen( zq_hBoolText( value ) ) );
}

// ---------------------------------------------------------------------------- VAL

#define VALS( NAME, WIDENAME, TYPE, PARSE )                                                 \
    TYPE ZQCALL NAME( const ZQSTRING *s )                                                   \
    {                                                                                       \
        TYPE value = (TYPE)PARSE( s->data, s->len );                                        \
        ZQ_FREETEMP( s );                                                                   \
        return value;                                                                       \
    }                                                                                       \
    TYPE ZQCALL WIDENAME( const ZQWCHAR *text )                                             \
    {                                                                                       \
        return NAME( zq_WstrToStr( text ) );                                                \
    }

// Each line makes a narrow and a wide function. The narrow one parses before it frees the
// argument, because the parser reads the string's own bytes. The wide one converts its text and
// leaves the release of that string to the narrow one. Integers are parsed in 64 bits and then cut
// to the type, not clamped: "-1" as uint32_t gives 4294967295. The integer parsers stop at a point
// or an exponent, so "2.5" gives 2 and "1e3" gives 1.
VALS( zq_VAL,     zq_WstrVal,     double,   zq_hParseDouble )
VALS( zq_VALBOOL, zq_WstrValBool, ZQBOOL,   zq_hParseBool )
VALS( zq_VALINT,  zq_WstrValInt,  int32_t,  zq_hParseInt )
VALS( zq_VALUINT, zq_WstrValUInt, uint32_t, zq_hParseUInt )
VALS( zq_VALLNG,  zq_WstrValLng,  int64_t,  zq_hParseInt )
VALS( zq_VALULNG, zq_WstrValULng, uint64_t, zq_hParseUInt )

// ---------------------------------------------------------------------------- HEX, OCT, BIN

enum { HEX_BITS = 4, OCT_BITS = 3, BIN_BITS = 1 };

// Writes count digits, the last ones of the value.
static void basedigits(char *to, uint64_t value, int bits, size_t count)
{
    // Fills from the last digit to the first. A count beyond the value's digits yields zeros in
    // front; a smaller one drops the leading digits.
    while( count-- > 0 ) {
        // The mask keeps one digit: 4 bits give 15, 3 give 7 and 1 gives 1.
        to[count] = "0123456789ABCDEF"[value & ((1u << bits) - 1)];
        value >>= bits;
    }
}

static size_t digitcount(uint64_t value, int bits)
{
    // Starts at 1 so that 0 still has a digit. For 255 in hex, the first shift leaves 15 and the
    // second leaves 0, which makes 2.
    size_t count = 1;
    while( value >>= bits ) {
        count++;
    }
    return count;
}

static ZQSTRING *based(uint64_t value, int bits, ZQINT count)
{
    // A count of 0 or less gives an empty string. The next line relies on zq_hTempAlloc having set
    // len to the size asked for. With 0xABC in hex, a count of 2 gives "BC" and 5 gives "00ABC".
    ZQSTRING *s = zq_hTempAlloc( count > 0 ? count : 0 );
    basedigits( s->data, value, bits, s->len );
    return s;
}

static ZQWCHAR *basedwide(uint64_t value, int bits, ZQINT count)
{
    ZQSTRING *s = based( value, bits, count );
    // The wide text must not share storage with s, which is freed before the return.
    ZQWCHAR *text = zq_hWideFromText( s->data, s->len );
    ZQ_FREETEMP( s );
    return text;
}

// Makes the narrow and wide functions for one operand type, each with and without a digit count.
// TYPE has to be unsigned: a 32-bit -1 then widens to 64 bits with zeros and prints as FFFFFFFF,
// where a signed type would give sixteen digits.
#define BASE( NAME, WIDENAME, SUFFIX, TYPE, BITS )                                          \
    ZQSTRING *ZQCALL zq_##NAME##_##SUFFIX( TYPE value )                                     \
    {                                                                                       \
        return based( value, BITS, digitcount( value, BITS ) );         \
    }                                                                                       \
    ZQSTRING *ZQCALL zq_##NAME##Ex_##SUFFIX( TYPE value, int32_t count )                    \
    {                                                                                       \
        return based( value, BITS, count );                                       \
    }                                                                                       \
    ZQWCHAR *ZQCALL zq_##WIDENAME##_##SUFFIX( TYPE value )                                  \
    {                                                                                       \
        return basedwide( value, BITS, digitcount( value, BITS ) );     \
    }                                                                                       \
    ZQWCHAR *ZQCALL zq_##WIDENAME##Ex_##SUFFIX( TYPE value, int32_t count )                 \
    {                                                                                       \
        return basedwide( value, BITS, count );                                   \
    }

// One set for each operand width. The pointer type has its own suffix because its size depends on
// the target.
#define BASES( NAME, WIDENAME, BITS )                                                       \
    BASE( NAME, WIDENAME, b, uint8_t,   BITS )                                              \
    BASE( NAME, WIDENAME, s, uint16_t,  BITS )                                              \
    BASE( NAME, WIDENAME, i, uint32_t,  BITS )                                              \
    BASE( NAME, WIDENAME, l, uint64_t,  BITS )                                              \
    BASE( NAME, WIDENAME, p, uintptr_t, BITS )

// The same value in the three bases: 10 is A, 12 and 1010.
BASES( HEX, WstrHex, HEX_BITS )
BASES( OCT, WstrOct, OCT_BITS )
BASES( BIN, WstrBin, BIN_BITS )

// ---------------------------------------------------------------------------- MK and CV

// How many of the bytes a number is made of, which else is 0. In the classic dialect a text of fixed length ends before
// its last zeros, and so may a number that is kept there.
static size_t usable(const ZQSTRING *s, size_t size)
{
    // Never more than size, so a longer text just has its tail ignored. Three bytes read as an
    // int32_t count as none, except in the QB dialect, where all three are used.
    size_t len = (size_t)s->len;
    return len >= size ? size : zq_hProgram.lang == ZQ_LANG_QB ? len : 0;
}

// The bytes of a number as text and back; every target is little-endian.
#define MK( NAME, TYPE )                                                                    \
    ZQSTRING *ZQCALL NAME( TYPE value )                                                     \
    {                                                                                       \
        return zq_hTempFrom( (const char *)&value, sizeof value );                          \
    }

// The value starts at 0 because fewer bytes than its size may be copied. On a little-endian target
// the missing ones are the highest: in the QB dialect the bytes 1, 2, 0 read as an int32_t give 1
// + 2 * 256 = 513. The string is freed only after the copy.
#define CV( NAME, TYPE )                                                                    \
    TYPE ZQCALL NAME( const ZQSTRING *s )                                                   \
    {                                                                                       \
        TYPE value = 0;                                                                     \
        memcpy( &value, zq_hText( s ), usable( s, sizeof value ) );                         \
        ZQ_FREETEMP( s );                                                                   \
        return value;                                                                       \
    }

// Reinterprets the bits without converting the number: 1.0 as a float becomes the int32_t
// 0x3f800000. TO and FROM must have the same size, since the copy takes the size of TO from the
// argument. Going through memcpy avoids the undefined behaviour of a pointer cast between the
// types.
#define SAMEBITS( NAME, TO, FROM )                                                          \
    TO ZQCALL NAME( FROM value )                                                            \
    {                                                                                       \
        TO result;                                                                          \
        memcpy( &result, &value, sizeof result );                                           \
        return result;                                                                      \
    }

// The text is as long as the type, zeros included: zq_MKL of 513 gives the bytes 1, 2, 0, 0. The
// length from zq_MKI follows the size of ZQINT.
MK( zq_MKD,        double )
MK( zq_MKS,        float )
MK( zq_MKSHORT,    int16_t )
MK( zq_MKI,        ZQINT )
MK( zq_MKL,        int32_t )
MK( zq_MKLONGINT,  int64_t )

CV( zq_CVD,        double )
CV( zq_CVS,        float )
CV( zq_CVSHORT,    int16_t )
CV( zq_CVL,        int32_t )
CV( zq_CVLONGINT,  int64_t )

SAMEBITS( zq_CVDFROMLONGINT, double,  int64_t )
SAMEBITS( zq_CVSFROML,       float,   int32_t )
SAMEBITS( zq_CVLFROMS,       int32_t, float )
SAMEBITS( zq_CVLONGINTFROMD, int64_t, double )
