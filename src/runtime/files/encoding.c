// Texts in the encodings that OPEN knows, 8-bit ones among them.
#include "files/file.h"
#include "text/wstring.h"

// Converts text between encodings one character code at a time: zq_hDecode takes a code from raw
// bytes, zq_hEncode writes one, and the routines for whole texts join the two. Runs of eight ASCII
// characters take a shortcut in some of them. Nothing is kept between calls, and the caller
// provides the room for the result. Bad input never stops a conversion: a stray UTF-8 byte stands
// for itself, and a code that the target can't hold becomes "?". zq_hCharSize tells beforehand
// whether a buffer holds a whole character.
enum {
    SURROGATE_HIGH = 0xd800, SURROGATE_LOW = 0xdc00, SURROGATE_END = 0xe000,
    SURROGATE_BITS = 10, SURROGATE_MASK = 0x3ff, SURROGATE_FIRST = 0x10000,
    CODE_UNKNOWN = '?', CODE_MAX = 0x10ffff,
};

static size_t encodeutf8(char *to, uint32_t code)
{
    if( code < 0x80 ) {
        to[0] = (char)code;
        return 1;
    }
    size_t len = code < 0x800 ? 2 : code < 0x10000 ? 3 : 4;
    static const uint8_t first[] = { 0, 0, 0xc0, 0xe0, 0xf0 };
    // Fills from the back, six bits a byte, and leaves the top bits for the first one. 0x20ac
    // takes three bytes: 0xac, then 0x82, and 0xe0 | 2 = 0xe2 in front. A lone surrogate is
    // written in three bytes like any other code, and decodeutf8 reads it back.
    for( size_t i = len - 1; i > 0; i-- ) {
        to[i] = (char)(0x80 | (code & 0x3f));
        code >>= 6;
    }
    to[0] = (char)(first[len] | code);
    return len;
}

static size_t encodeutf16(char *to, uint32_t code)
{
    uint16_t units[2] = { (uint16_t)code };
    if( code < SURROGATE_FIRST ) {
        memcpy( to, units, 2 );
        return 2;
    }
    // 0x1f600 leaves 0xf600, whose upper bits 0x3d give 0xd83d and whose lower ten bits 0x200 give
    // 0xde00. The units have the machine's byte order, and memcpy lets them lie at odd addresses.
    code -= SURROGATE_FIRST;
    units[0] = (uint16_t)(SURROGATE_HIGH + (code >> SURROGATE_BITS));
    units[1] = (uint16_t)(SURROGATE_LOW + (code & SURROGATE_MASK));
    memcpy( to, units, 4 );
    return 4;
}

// ZQ_ENC_PLAIN, the runtime's own 8-bit text, is UTF-8 or one byte per character, depending on how
// the runtime is built.
static int isutf8(int encoding)
{
    return encoding == ZQ_ENC_UTF8 || (encoding == ZQ_ENC_PLAIN && ZQ_NARROW_MAX > 1);
}

// Writes up to four bytes without a check, so the caller must have that room. Codes above CODE_MAX
// are replaced first, as neither UTF-8 nor a surrogate pair could express them properly.
size_t zq_hEncode(char *to, uint32_t code, int encoding)
{
    if( code > CODE_MAX ) {
        code = CODE_UNKNOWN;
    }
    if( isutf8( encoding ) ) {
        return encodeutf8( to, code );
    }
    switch( encoding ) {
    case ZQ_ENC_UTF16:
        return encodeutf16( to, code );
    case ZQ_ENC_UTF32:
        memcpy( to, &code, 4 );
        return 4;
    case ZQ_ENC_FONT:
        to[0] = (char)(zq_hFontCode( code ) < 0 ? CODE_UNKNOWN : zq_hFontCode( code ));
        return 1;
    default:
        to[0] = (char)(code > 0xff ? CODE_UNKNOWN : code);
        return 1;
    }
}

static int ispair(uint32_t high, uint32_t low)
{
    return high >= SURROGATE_HIGH && high < SURROGATE_LOW && low >= SURROGATE_LOW && low < SURROGATE_END;
}

// The reverse of encodeutf16: 0xd83d and 0xde00 give 0x10000 + 0xf400 + 0x200 = 0x1f600. Check
// with ispair first, since the masks would accept any two units.
static uint32_t joinpair(uint32_t high, uint32_t low)
{
    return SURROGATE_FIRST + ((high & SURROGATE_MASK) << SURROGATE_BITS) + (low & SURROGATE_MASK);
}

// Needs at least one unit before end. Half a pair, whether at the end or in front of something
// else, is returned as it is.
uint32_t zq_hWideNext(const ZQWCHAR **text, const ZQWCHAR *end)
{
    uint32_t code = *(*text)++;
    if( *text < end && ispair( code, **text ) ) {
        code = joinpair( code, *(*text)++ );
    }
    return code;
}

// May write two units where ZQWCHAR has 16 bits, so leave room for both.
ZQWCHAR *zq_hWidePut(ZQWCHAR *to, uint32_t code)
{
    if( sizeof( ZQWCHAR ) == 2 && code >= SURROGATE_FIRST ) {
        encodeutf16( (char *)to, code );
        return to + 2;
    }
    *to = (ZQWCHAR)code;
    return to + 1;
}

// Bytes behind the first one.
static int utf8more(uint32_t first)
{
    // 0xc0 and 0xc1 could only begin forms that are too long, and 0xf5 and above only codes beyond
    // CODE_MAX. They give 0, as ASCII and continuation bytes do.
    return first >= 0xf0 && first < 0xf5 ? 3 : first >= 0xe0 && first < 0xf0 ? 2
         : first >= 0xc2 && first < 0xe0 ? 1 : 0;
}

// A byte that begins no valid sequence stands for itself, so that no text is lost.
static uint32_t decodeutf8(const char **at, const char *end)
{
    const unsigned char *p = (const unsigned char *)*at;
    uint32_t first = *p;
    int more = utf8more( first );
    uint32_t code = more == 3 ? first & 0x07 : more == 2 ? first & 0x0f : first & 0x1f;
    ++*at;
    if( more == 0 || end - *at < more ) {
        return first;
    }
    for( int i = 1; i <= more; i++ ) {
        // Only the first byte has been consumed here, so the others are looked at again: 0xe2 0x82
        // 0x41 yields 0xe2, 0x82 and "A".
        if( (p[i] & 0xc0) != 0x80 ) {
            return first;
        }
        code = code << 6 | (p[i] & 0x3f);
    }
    // Longer forms than a character needs are none: they would hide a "/" or a zero.
    static const uint32_t least[] = { 0, 0x80, 0x800, 0x10000 };
    // 0xe0 0x80 0xaf would give 0x2f, which is below 0x800, so 0xe0 stands for itself. 0xf4 0x90
    // 0x80 0x80 would give 0x110000 and fails at the upper limit.
    if( code < least[more] || code > CODE_MAX ) {
        return first;
    }
    *at += more;
    return code;
}

// Needs at least one byte. A byte that already breaks the sequence settles the size as 1, without
// waiting for more.
static size_t utf8size(const char *raw, size_t len)
{
    size_t most = 1 + (size_t)utf8more( (unsigned char)*raw );
    for( size_t i = 1; i < len && i < most; i++ ) {
        if( (raw[i] & 0xc0) != 0x80 ) {
            return 1;
        }
    }
    if( len < most ) {
        return len + 1;                 // the next byte may tell
    }
    const char *end = raw;
    // Decoding for real makes the size agree with what zq_hDecode will consume, also for forms it
    // rejects.
    decodeutf8( &end, raw + most );
    return (size_t)(end - raw);
}

// A result above len means that more bytes are needed to decide. With 0xe2 0x82 in the buffer it
// is 3; with only the first half of a UTF-16 pair it is 4.
size_t zq_hCharSize(const char *raw, size_t len, int encoding)
{
    size_t unit = zq_hUnitSize( encoding );
    if( len < unit ) {
        return unit;
    }
    if( isutf8( encoding ) ) {
        return utf8size( raw, len );
    }
    uint32_t first = zq_hUnitAt( raw, unit );
    // SURROGATE_LOW is a valid second half, so this asks only whether the first unit can begin a
    // pair.
    if( encoding != ZQ_ENC_UTF16 || !ispair( first, SURROGATE_LOW ) ) {
        return unit;
    }
    return len < 2 * unit || ispair( first, zq_hUnitAt( raw + unit, unit ) ) ? 2 * unit : unit;
}

// The caller makes sure that a whole unit lies before end, as only the second half of a pair is
// checked for here.
uint32_t zq_hDecode(const char **raw, const char *end, int encoding)
{
    if( isutf8( encoding ) ) {
        return decodeutf8( raw, end );
    }
    size_t size = zq_hUnitSize( encoding );
    uint32_t code = zq_hUnitAt( *raw, size );
    *raw += size;
    // Without UTF-8, an 8-bit text has a "?" for each half of a pair.
    int maypair = encoding == ZQ_ENC_UTF16 && ZQ_NARROW_MAX > 1 && (size_t)(end - *raw) >= size;
    if( maypair && ispair( code, zq_hUnitAt( *raw, size ) ) ) {
        code = joinpair( code, zq_hUnitAt( *raw, size ) );
        *raw += size;
    }
    return encoding == ZQ_ENC_FONT ? zq_hFontCharacter( (uint8_t)code ) : code;
}

// ---------------------------------------------------------------------------- whole texts

// Most texts are in ASCII, which is the same in all encodings: so many characters are copied at once.
enum { BLOCK = sizeof( uint64_t ) };

// The mask picks the top bit of each of the eight bytes, which is clear in ASCII. memcpy allows
// any alignment.
static inline int isascii8(const char *text)
{
    uint64_t all;
    memcpy( &all, text, sizeof all );
    return (all & 0x8080808080808080) == 0;
}

int zq_hIsAscii(const char *text, size_t len)
{
    for( ; len >= BLOCK; text += BLOCK, len -= BLOCK ) {
        if( !isascii8( text ) ) {
            return 0;
        }
    }
    // Fewer than eight bytes are left, taken from the back. The loop stops at a byte that is not
    // ASCII, so len reaches 0 only without one; an empty text counts as ASCII.
    while( len > 0 && (unsigned char)text[len - 1] < 0x80 ) {
        len--;
    }
    return len == 0;
}

size_t zq_hDecodeWide(ZQWCHAR *to, const char *raw, size_t len, int encoding)
{
    ZQWCHAR *out = to;
    const char *end = raw + len;
    size_t size = zq_hUnitSize( encoding );
    // Bytes at the end that don't fill a unit are dropped: five bytes of UTF-16 give two units.
    // From UTF-8 there are never more units than bytes, since even four bytes become at most a
    // pair.
    while( (size_t)(end - raw) >= size ) {
        if( size == 1 && end - raw >= BLOCK && isascii8( raw ) ) {
            unsigned char block[BLOCK];
            memcpy( block, raw, BLOCK );
            for( int i = 0; i < BLOCK; i++ ) {
                out[i] = block[i];
            }
            out += BLOCK;
            raw += BLOCK;
        } else if( size == 1 && (unsigned char)*raw < 0x80 ) {
            *out++ = (unsigned char)*raw++;
        } else {
            out = zq_hWidePut( out, zq_hDecode( &raw, end, encoding ) );
        }
    }
    return (size_t)(out - to);
}

// The result can be longer than the source. Where plain text is UTF-8, 0x20ac grows from two bytes
// in UTF-16 to three, and a stray byte 0xe9 becomes 0xc3 0xa9.
size_t zq_hDecodeNarrow(char *to, const char *raw, size_t len, int encoding)
{
    char *out = to;
    const char *end = raw + len;
    while( (size_t)(end - raw) >= zq_hUnitSize( encoding ) ) {
        out += zq_hEncode( out, zq_hDecode( &raw, end, encoding ), ZQ_ENC_PLAIN );
    }
    return (size_t)(out - to);
}

size_t zq_hWiden(ZQWCHAR *to, const char *from, size_t len)
{
    return zq_hDecodeWide( to, from, len, ZQ_ENC_PLAIN );
}

// A bit set in one unit stays set in the sum, so it is below 0x80 only if all eight units are.
static inline int iswideascii(const ZQWCHAR *text)
{
    ZQWCHAR all = 0;
    for( int i = 0; i < BLOCK; i++ ) {
        all |= text[i];
    }
    return all < 0x80;
}

size_t zq_hNarrow(char *to, const ZQWCHAR *from, size_t len)
{
    char *out = to;
    for( const ZQWCHAR *end = from + len; from < end; ) {
        if( end - from >= BLOCK && iswideascii( from ) ) {
            char block[BLOCK];
            for( int i = 0; i < BLOCK; i++ ) {
                block[i] = (char)from[i];
            }
            memcpy( out, block, BLOCK );
            out += BLOCK;
            from += BLOCK;
        } else if( *from < 0x80 ) {
            *out++ = (char)*from++;
        } else {
            // Where plain text has one byte per character, each half of a pair becomes its own
            // "?", as in zq_hDecode. Otherwise the halves are joined first, and 0xd83d 0xde00
            // becomes one character of four bytes.
            uint32_t code = ZQ_NARROW_MAX == 1 ? *from++ : zq_hWideNext( &from, end );
            out += zq_hEncode( out, code, ZQ_ENC_PLAIN );
        }
    }
    return (size_t)(out - to);
}
