// WRITE: commas between the items, texts in quotes, no blanks; INPUT reads it back.
#include <stdlib.h>
#include "text/wstring.h"

// How an item ends.
enum { END_LINE = 1, END_COMMA = 2 };

// What stands behind an item.
static size_t ending(char *to, int32_t mask)
{
    // The comma wins if both bits are set. Callers need room for ZQ_EOL_LEN characters, and add
    // the returned length to their own.
    if( mask & END_COMMA ) {
        *to = ',';
        return 1;
    }
    if( mask & END_LINE ) {
        memcpy( to, ZQ_EOL, ZQ_EOL_LEN );
        return ZQ_EOL_LEN;
    }
    return 0;
}

// Number and ending are put together in one buffer and go out in one call.
#define WRITES( NAME, TYPE, FORMAT )                                                        \
    void ZQCALL zq_##NAME( int32_t filenum, TYPE value, int32_t mask )                      \
    {                                                                                       \
        char text[ZQ_NUMBER_MAX + ZQ_EOL_LEN];                                              \
        size_t len = FORMAT( text, value );                                                 \
        len += ending( text + len, mask );                                                  \
        zq_hOutputNumber( filenum, text, len );                                             \
    }

static size_t formatbool(char *to, ZQBOOL value)
{
    // Writes to the buffer and returns the length, as the zq_hFormat routines do, so that WRITES
    // can take it as FORMAT.
    return strlen( strcpy( to, zq_hBoolText( value ) ) );
}

// A boolean goes out as a bare word, without the quotes of a text.
WRITES( WriteBool,     ZQBOOL,   formatbool )
WRITES( WriteByte,     int8_t,   zq_hFormatInt )
WRITES( WriteUByte,    uint8_t,  zq_hFormatUInt )
WRITES( WriteShort,    int16_t,  zq_hFormatInt )
WRITES( WriteUShort,   uint16_t, zq_hFormatUInt )
WRITES( WriteInt,      int32_t,  zq_hFormatInt )
WRITES( WriteUInt,     uint32_t, zq_hFormatUInt )
WRITES( WriteLongint,  int64_t,  zq_hFormatInt )
WRITES( WriteULongint, uint64_t, zq_hFormatUInt )
WRITES( WriteSingle,   float,    zq_hFormatSingle )
WRITES( WriteDouble,   double,   zq_hFormatDouble )

void ZQCALL zq_WriteVoid(int32_t filenum, int32_t mask)
{
    char text[ZQ_EOL_LEN];
    // The ending is written while the arguments are evaluated, before the output reads the buffer.
    // With mask 0 the length is 0.
    zq_hOutput( filenum, text, ending( text, mask ) );
}

enum { QUOTES = 2 };

void ZQCALL zq_WriteString(int32_t filenum, const ZQSTRING *s, int32_t mask)
{
    // Room for the longest ending; the length printed is taken from where p stops.
    ZQSTRING *item = zq_hTempAlloc( s->len + QUOTES + ZQ_EOL_LEN );
    char *p = item->data;
    *p++ = '"';
    memcpy( p, zq_hText( s ), s->len );
    p += s->len;
    *p++ = '"';
    p += ending( p, mask );
    zq_hOutput( filenum, item->data, p - item->data );
    ZQ_FREETEMP( item );
    // Its characters have been copied by now.
    ZQ_FREETEMP( s );
}

void ZQCALL zq_WriteWstr(int32_t filenum, const ZQWCHAR *text, int32_t mask)
{
    char end[ZQ_EOL_LEN];
    // Made first, as its length is part of the allocation: two characters with a comma need 2 + 2
    // + 1.
    size_t endlen = ending( end, mask );
    size_t len = zq_hWideLen( text );
    ZQWCHAR *item = zq_hWideAlloc( len + QUOTES + endlen );
    item[0] = '"';
    if( len > 0 ) {
        memcpy( item + 1, text, len * sizeof( ZQWCHAR ) );
    }
    item[len + 1] = '"';
    // The ending is narrow text and has to be widened to stand behind the closing quote.
    zq_hWiden( item + len + QUOTES, end, endlen );
    zq_hOutputWide( filenum, item, len + QUOTES + endlen );
    free( item );
}
