// Strings: assignment, concatenation and comparison.
//
// Operands are strings, zero-terminated texts or fixed-length buffers, told apart by their size
// (zq.h). A source may lie inside its target. A temporary's text is taken over where it can be.
#include "text/string.h"

// Most literals are short. Their bytes are handled together, as they lie in memory, with zeros
// behind them.
typedef struct {
    uint64_t bytes;
    size_t   len;
} WORD;
enum { WORD_SIZE = sizeof( uint64_t ), BYTE_BITS = 8 };

static inline int isshortbuffer(const void *operand, ZQINT size)
{
    return size > 0 && size <= WORD_SIZE && operand != NULL;
}

// Two ends of the buffer, which may overlap.
#define READENDS( TYPE )                                                    \
    {                                                                       \
        TYPE first, last;                                                   \
        memcpy( &first, text, sizeof first );                               \
        memcpy( &last, text + size - sizeof last, sizeof last );            \
        bytes = first | (uint64_t)last << (size - sizeof last) * BYTE_BITS; \
    }

static inline WORD readword(const char *text, size_t size)
{
    const uint64_t ones = 0x0101010101010101, tops = 0x8080808080808080;
    uint64_t bytes = (unsigned char)*text;
    if( size >= sizeof( uint32_t ) ) {
        READENDS( uint32_t )
    } else if( size >= sizeof( uint16_t ) ) {
        READENDS( uint16_t )
    }
    uint64_t zeros = (bytes - ones) & ~bytes & tops;        // right for the first zero byte
    return (WORD){ bytes, zeros ? (size_t)__builtin_ctzll( zeros ) / BYTE_BITS : WORD_SIZE };
}

static inline void putword(char *to, WORD word)
{
    memcpy( to, &word.bytes, WORD_SIZE );
    to[word.len] = 0;
}

static inline const char *textof(const void *operand, ZQINT size, size_t *len)
{
    if( size == ZQ_SIZE_STRING ) {
        const ZQSTRING *s = operand;
        *len = s->len;
        return s->data;
    }
    if( isshortbuffer( operand, size ) ) {
        *len = readword( operand, size ).len;
    } else {
        *len = operand == NULL ? 0 : size > 0 ? strnlen( operand, size ) : strlen( operand );
    }
    return operand;
}

const char *zq_hOperand(const void *operand, ZQINT size, size_t *len)
{
    return textof( operand, size, len );
}

const char *zq_hFileName(const ZQSTRING *name)
{
    const char *text = zq_hText( name );
    ZQINT len = (ZQINT)strlen( text );
    while( len < name->len && text[len] == 0 ) {        // records fill names up with zeros
        len++;
    }
    return len == name->len ? text : "";
}

// ---------------------------------------------------------------------------- targets

// Larger texts are not kept for a much shorter one.
enum { KEEP_ROOM = 4096, KEEP_PART = 8 };

static int reusable(size_t room, size_t len)
{
    return len < room && (room <= KEEP_ROOM || len >= room / KEEP_PART);
}

__attribute__((noinline))
static ZQSTRING *newtext(ZQSTRING *s, const char *text, size_t len)
{
    size_t room;
    char *data = zq_hTextAlloc( len, &room );
    zq_hCopyText( data, text, len );
    data[len] = 0;
    s->data = data;
    s->len = len;
    s->size = room;
    return s;
}

// Gives a variable without a text its first one. Returns it, as all that ends in another call does:
// the short way then needs no frame.
static inline ZQSTRING *firsttext(ZQSTRING *s, const char *text, size_t len)
{
    ZQSTRING *record = len < ZQ_SHORTTEXT ? zq_hFreeRecord() : NULL;
    if( record == NULL ) {
        return newtext( s, text, len );
    }
    char *data = zq_hShortText( record );
    zq_hCopyShort( data, text, len );
    data[len] = 0;
    s->data = data;
    s->len = len;
    s->size = ZQ_SHORTTEXT;
    return s;
}

static inline ZQSTRING *firstword(ZQSTRING *s, const char *text, size_t size)
{
    WORD word = readword( text, size );
    ZQSTRING *record = zq_hFreeRecord();
    if( record == NULL ) {
        return newtext( s, text, word.len );
    }
    char *data = zq_hShortText( record );
    putword( data, word );
    s->data = data;
    s->len = word.len;
    s->size = ZQ_SHORTTEXT;
    return s;
}

__attribute__((noinline))
static ZQSTRING *replacetext(ZQSTRING *s, const char *text, size_t len)
{
    size_t room = ZQ_STR_ROOM( s );
    if( s->size & ZQ_STR_BORROWED ) {
        if( room <= 1 ) {
            return s;                   // may be a read-only ""
        }
        len = len < room ? len : room - 1;
    } else if( !reusable( room, len ) ) {
        char *old = s->data;
        newtext( s, text, len );
        zq_hTextFree( old, room );      // only now: the text may lie in there
        return s;
    }
    zq_hCopyText( s->data, text, len );
    s->data[len] = 0;
    s->len = len;
    return s;
}

static inline ZQSTRING *settext(ZQSTRING *s, const char *text, size_t len)
{
    if( s->size == 0 ) {
        return firsttext( s, text, len );
    }
    if( s->size > KEEP_ROOM || len >= s->size || len > ZQ_SHORTCOPY ) {     // marks are high bits
        return replacetext( s, text, len );
    }
    zq_hCopyShort( s->data, text, len );
    s->data[len] = 0;
    s->len = len;
    return s;
}

static inline ZQSTRING *setword(ZQSTRING *s, const char *text, size_t size)
{
    WORD word = readword( text, size );
    if( s->size > KEEP_ROOM || s->size <= WORD_SIZE ) {
        return replacetext( s, text, word.len );
    }
    putword( s->data, word );
    s->len = word.len;
    return s;
}

// Puts the text at offset at into a buffer of size bytes (0 = room unknown).
static void setbuffer(char *buffer, size_t at, ZQINT size, const char *text, size_t len, int32_t fixed)
{
    if( size > 0 ) {
        size_t room = at < (size_t)size ? size - at : 0;
        if( room == 0 ) {
            return;
        }
        len = len < room ? len : room - 1;
        if( len > 0 ) {
            memmove( buffer + at, text, len );
        }
        memset( buffer + at + len, 0, fixed ? room - len : 1 );
    } else {
        if( len > 0 ) {
            memmove( buffer + at, text, len );
        }
        buffer[at + len] = 0;
    }
}

void zq_hAssignText(void *target, ZQINT size, const char *text, size_t len, int32_t fixed)
{
    if( size == ZQ_SIZE_STRING ) {
        settext( target, text, len );
    } else if( target ) {
        setbuffer( target, 0, size, text, len, fixed );
    }
}

// ---------------------------------------------------------------------------- assignment

// The variable takes over the temporary's text, or copies it when it is somebody else's or when much
// room would stay with a short text: LEFT and its kin cut temporaries in place.
__attribute__((noinline))
static ZQSTRING *assignlongtemp(ZQSTRING *target, ZQSTRING *source)
{
    if( !zq_hOwnsText( source ) || (target->size & ZQ_STR_TEMP)
     || !reusable( ZQ_STR_ROOM( source ), source->len ) ) {
        replacetext( target, source->data, source->len );
        zq_hFreeTemp( source );
        return target;
    }
    char *old = target->data;
    size_t oldroom = target->size;
    target->data = source->data;
    target->len = source->len;
    target->size = ZQ_STR_ROOM( source );
    if( target->size != ZQ_SHORTTEXT ) {
        zq_hDropRecord( source );
    }
    zq_hTextFree( old, oldroom );
    return target;
}

__attribute__((noinline))
static ZQSTRING *assigntemp(ZQSTRING *target, ZQSTRING *source)
{
    if( source->size != (ZQ_SHORTTEXT | ZQ_STR_TEMP) || target->size != ZQ_SHORTTEXT ) {
        return assignlongtemp( target, source );
    }
    ZQSTRING *old = zq_hShortRecord( target->data );
    target->data = source->data;
    target->len = source->len;
    zq_hDropRecord( old );
    return target;
}

__attribute__((noinline))
static ZQSTRING *assignany(void *target, ZQINT targetsize, const void *source, ZQINT sourcesize, int32_t fixed)
{
    size_t len;
    const char *text = zq_hOperand( source, sourcesize, &len );
    zq_hAssignText( target, targetsize, text, len, fixed );
    zq_hFreeOperand( source, sourcesize );
    return target;
}

ZQSTRING *ZQCALL zq_StrAssign(void *target, ZQINT targetsize, const void *source, ZQINT sourcesize, int32_t fixed)
{
    if( targetsize == ZQ_SIZE_STRING && sourcesize == ZQ_SIZE_STRING ) {
        ZQSTRING *s = (ZQSTRING *)source;
        return s->size & ZQ_STR_TEMP ? assigntemp( target, s ) : settext( target, s->data, s->len );
    }
    if( targetsize == ZQ_SIZE_STRING && isshortbuffer( source, sourcesize ) ) {
        return setword( target, source, sourcesize );
    }
    return assignany( target, targetsize, source, sourcesize, fixed );
}

ZQSTRING *ZQCALL zq_StrInit(void *target, ZQINT targetsize, const void *source, ZQINT sourcesize, int32_t fixed)
{
    if( targetsize == ZQ_SIZE_STRING ) {
        if( isshortbuffer( source, sourcesize ) ) {
            return firstword( target, source, sourcesize );
        }
        const ZQSTRING *s = source;
        if( sourcesize == ZQ_SIZE_STRING && s->size == (ZQ_SHORTTEXT | ZQ_STR_TEMP) ) {
            ZQSTRING *own = target;
            own->data = s->data;                // and with it the record
            own->len = s->len;
            own->size = ZQ_SHORTTEXT;
            return own;
        }
        if( sourcesize == ZQ_SIZE_STRING && !(s->size & ZQ_STR_TEMP) ) {
            return firsttext( target, s->data, s->len );
        }
        memset( target, 0, sizeof( ZQSTRING ) );
    }
    return zq_StrAssign( target, targetsize, source, sourcesize, fixed );
}

void ZQCALL zq_StrDelete(const ZQSTRING *s)
{
    ZQSTRING *own = (ZQSTRING *)s;
    if( own->size & ZQ_STR_TEMP ) {
        zq_hFreeTemp( own );
        return;
    }
    char *text = own->data;
    size_t room = own->size;
    memset( own, 0, sizeof *own );
    zq_hTextFree( text, room );
}

// ---------------------------------------------------------------------------- concatenation

// Makes room for extra more characters; returns where text (which may lie inside) now is.
__attribute__((noinline)) static const char *grow(ZQSTRING *s, size_t extra, const char *text)
{
    size_t at = (uintptr_t)text - (uintptr_t)s->data;
    int inside = s->data && at <= (size_t)s->len;
    size_t want = s->len + extra + s->len / 2;
    size_t room;
    char *data;
    if( ZQ_STR_ROOM( s ) > ZQ_SHORTTEXT ) {
        room = zq_hRound( want + 1 );
        data = zq_hRealloc( s->data, room );
    } else {
        data = zq_hTextAlloc( want, &room );
        zq_hCopyText( data, s->data, s->len );
        if( !(s->size & ZQ_STR_TEMP) ) {        // a temporary needs its record, and with it the short text
            zq_hTextFree( s->data, s->size );
        }
    }
    s->data = data;
    s->size = room | (s->size & ZQ_STR_MARKS);
    return inside ? data + at : text;
}

__attribute__((noinline)) static ZQSTRING *growandput(ZQSTRING *s, const char *text, size_t len)
{
    size_t room = ZQ_STR_ROOM( s );
    if( s->size & ZQ_STR_BORROWED ) {
        if( room <= (size_t)s->len + 1 ) {
            return s;
        }
        len = s->len + len < room ? len : room - 1 - s->len;
    } else if( room <= s->len + len ) {
        text = grow( s, len, text );
    }
    char *end = s->data + s->len;
    s->len += len;
    zq_hCopyText( end, text, len );
    end[len] = 0;
    return s;
}

// Puts the text behind the one that is there; returns the string.
static inline ZQSTRING *append(ZQSTRING *s, const char *text, size_t len)
{
    ZQINT newlen = s->len + (ZQINT)len;
    if( newlen >= (ZQINT)s->size || len > ZQ_SHORTCOPY ) {      // a temporary's mark makes it negative
        return growandput( s, text, len );
    }
    char *end = s->data + s->len;
    s->len = newlen;
    zq_hCopyShort( end, text, len );
    end[len] = 0;
    return s;
}

static inline ZQSTRING *appendword(ZQSTRING *s, const char *text, size_t size)
{
    WORD word = readword( text, size );
    if( s->len + WORD_SIZE >= (ZQINT)s->size ) {
        return growandput( s, text, word.len );
    }
    putword( s->data + s->len, word );
    s->len += word.len;
    return s;
}

__attribute__((noinline)) static ZQSTRING *appendtemp(ZQSTRING *s, const ZQSTRING *source)
{
    append( s, source->data, source->len );
    if( source->size == (ZQ_SHORTTEXT | ZQ_STR_TEMP) ) {
        zq_hDropRecord( (ZQSTRING *)source );
    } else {
        zq_hFreeTemp( (ZQSTRING *)source );
    }
    return s;
}

__attribute__((noinline))
static ZQSTRING *appendany(void *target, ZQINT targetsize, const void *source, ZQINT sourcesize, int32_t fixed)
{
    size_t len;
    const char *text = zq_hOperand( source, sourcesize, &len );
    if( targetsize == ZQ_SIZE_STRING ) {
        growandput( target, text, len );
    } else {
        size_t at;
        zq_hOperand( target, targetsize, &at );
        setbuffer( target, at, targetsize, text, len, fixed );
    }
    zq_hFreeOperand( source, sourcesize );
    return target;
}

ZQSTRING *ZQCALL zq_StrConcatAssign(void *target, ZQINT targetsize, const void *source, ZQINT sourcesize, int32_t fixed)
{
    if( targetsize == ZQ_SIZE_STRING && sourcesize == ZQ_SIZE_STRING ) {
        const ZQSTRING *s = source;
        return s->size & ZQ_STR_TEMP ? appendtemp( target, s ) : append( target, s->data, s->len );
    }
    if( targetsize == ZQ_SIZE_STRING && isshortbuffer( source, sourcesize ) ) {
        return appendword( target, source, sourcesize );
    }
    return appendany( target, targetsize, source, sourcesize, fixed );
}

ZQSTRING *ZQCALL zq_StrConcatByref(void *target, ZQINT targetsize, const void *source, ZQINT sourcesize, int32_t fixed)
{
    return zq_StrConcatAssign( target, targetsize, source, sourcesize, fixed );
}

// A left operand that is a temporary grows into the result: a & b & c copies each text once. The
// caller has no record to offer.
ZQSTRING *ZQCALL zq_StrConcat(ZQSTRING *unused, const void *left, ZQINT leftsize, const void *right, ZQINT rightsize)
{
    (void)unused;
    size_t leftlen, rightlen;
    const char *lefttext = textof( left, leftsize, &leftlen );
    const char *righttext = textof( right, rightsize, &rightlen );
    ZQSTRING *result;

    if( leftsize == ZQ_SIZE_STRING && zq_hOwnsText( left ) ) {
        result = growandput( (ZQSTRING *)left, righttext, rightlen );
    } else {
        result = zq_hTempAlloc( leftlen + rightlen );
        zq_hCopyText( result->data, lefttext, leftlen );
        zq_hCopyText( result->data + leftlen, righttext, rightlen );
        zq_hFreeOperand( left, leftsize );
    }
    zq_hFreeOperand( right, rightsize );
    return result;
}

// target = left + right. Mostly left is the target, which then grows: a call in right may have changed
// the index that finds them.
ZQSTRING *ZQCALL zq_StrJoinAssign(ZQSTRING *target, const ZQSTRING *left, const void *right, ZQINT rightsize)
{
    if( target == left ) {
        return zq_StrConcatAssign( target, ZQ_SIZE_STRING, right, rightsize, 0 );
    }
    ZQSTRING *joined = zq_StrConcat( NULL, left, ZQ_SIZE_STRING, right, rightsize );
    return zq_StrAssign( target, ZQ_SIZE_STRING, joined, ZQ_SIZE_STRING, 0 );
}

// ---------------------------------------------------------------------------- comparison, length

// The first eight characters as a number that sorts as they do. Parts of shorter texts overlap.
static inline uint64_t sortkey(const char *text, size_t len)
{
    if( len >= sizeof( uint64_t ) ) {
        uint64_t all;
        memcpy( &all, text, sizeof all );
        return __builtin_bswap64( all );
    }
    if( len >= sizeof( uint32_t ) ) {
        uint32_t first, last;
        memcpy( &first, text, sizeof first );
        memcpy( &last, text + len - sizeof last, sizeof last );
        return (uint64_t)__builtin_bswap32( first ) << 32 | __builtin_bswap32( last );
    }
    const unsigned char *c = (const unsigned char *)text;
    return len == 0 ? 0 : c[0] << 16 | c[len / 2] << 8 | c[len - 1];
}

static int32_t compare(const char *left, size_t leftlen, const char *right, size_t rightlen)
{
    size_t common = leftlen < rightlen ? leftlen : rightlen;
    uint64_t leftkey = sortkey( left, common ), rightkey = sortkey( right, common );
    if( leftkey != rightkey ) {
        return leftkey > rightkey ? 1 : -1;
    }
    if( common > sizeof leftkey ) {
        int32_t result = memcmp( left + sizeof leftkey, right + sizeof leftkey, common - sizeof leftkey );
        if( result != 0 ) {
            return result;
        }
    }
    return (leftlen > rightlen) - (leftlen < rightlen);
}

__attribute__((noinline))
static int32_t compareany(const void *left, ZQINT leftsize, const void *right, ZQINT rightsize)
{
    size_t leftlen, rightlen;
    const char *lefttext = zq_hOperand( left, leftsize, &leftlen );
    const char *righttext = zq_hOperand( right, rightsize, &rightlen );
    int32_t result = compare( lefttext, leftlen, righttext, rightlen );
    zq_hFreeOperand( left, leftsize );
    zq_hFreeOperand( right, rightsize );
    return result;
}

int32_t ZQCALL zq_StrCompare(const void *left, ZQINT leftsize, const void *right, ZQINT rightsize)
{
    const ZQSTRING *a = left, *b = right;
    if( leftsize == ZQ_SIZE_STRING && !(a->size & ZQ_STR_TEMP) ) {      // nothing to free behind it
        if( rightsize == ZQ_SIZE_STRING && !(b->size & ZQ_STR_TEMP) ) {
            return compare( a->data, a->len, b->data, b->len );
        }
        if( isshortbuffer( right, rightsize ) ) {
            return compare( a->data, a->len, right, readword( right, rightsize ).len );
        }
    }
    return compareany( left, leftsize, right, rightsize );
}

static inline ZQINT rankof(const ZQSTRING *s)
{
    return s->len == 0 ? -1 : 2 * (ZQINT)(unsigned char)s->data[0] + (s->len > 1);
}

__attribute__((noinline)) static ZQINT rankoftemp(const ZQSTRING *s)
{
    ZQINT rank = rankof( s );
    ZQ_FREETEMP( s );
    return rank;
}

// Ranks compare as the texts do, if one of them has at most one byte: -1 is "", 2 * c the character c alone, 2 * c + 1
// all longer texts that begin with it.
ZQINT ZQCALL zq_StrRank(const ZQSTRING *s)
{
    return s->size & ZQ_STR_TEMP ? rankoftemp( s ) : rankof( s );
}

__attribute__((noinline)) static ZQINT lengthofany(const void *text, ZQINT size)
{
    size_t len;
    textof( text, size, &len );
    zq_hFreeOperand( text, size );
    return len;
}

ZQINT ZQCALL zq_StrLen(const void *text, ZQINT size)
{
    const ZQSTRING *s = text;
    return size == ZQ_SIZE_STRING && !(s->size & ZQ_STR_TEMP) ? s->len : lengthofany( text, size );
}

// ---------------------------------------------------------------------------- texts of fixed length

// A procedure had a copy of the text in the buffer: if it has changed that one, the buffer gets it.
void ZQCALL zq_StrCopyBack(void *buffer, ZQINT size, const ZQSTRING *copy, const ZQSTRING *original)
{
    if( compare( copy->data, copy->len, original->data, original->len ) != 0 ) {
        setbuffer( buffer, 0, size, copy->data, copy->len, 1 );
    }
}

// ---------------------------------------------------------------------------- SWAP

void ZQCALL zq_StrSwap(void *left, ZQINT leftsize, int32_t leftfixed, void *right, ZQINT rightsize, int32_t rightfixed)
{
    if( leftsize == ZQ_SIZE_STRING && rightsize == ZQ_SIZE_STRING ) {
        ZQSTRING s = *(ZQSTRING *)left;
        *(ZQSTRING *)left = *(ZQSTRING *)right;
        *(ZQSTRING *)right = s;
        return;
    }
    size_t leftlen, rightlen;
    const char *lefttext = zq_hOperand( left, leftsize, &leftlen );
    const char *righttext = zq_hOperand( right, rightsize, &rightlen );
    ZQSTRING *copy = zq_hTempFrom( lefttext, leftlen );
    zq_hAssignText( left, leftsize, righttext, rightlen, leftfixed );
    zq_StrAssign( right, rightsize, copy, ZQ_SIZE_STRING, rightfixed );
}
