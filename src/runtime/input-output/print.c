// PRINT and LPRINT.
//
// A number or a short text goes out in one call with its line end: the devices are entered once. Where several threads
// may print, long texts do, too, so that lines do not mix.
#include <stdlib.h>
#include "console/console.h"
#include "text/wstring.h"
#include "threads/lock.h"

// How an item ends.
enum {
    END_LINE = 1,
    END_ZONE = 2,               // a comma followed
    END_QB   = 0x10             // numbers have a blank behind them
};

enum { ZONE = 14, BLANKS = 64, SHORT_TEXT = 256 };

void zq_hOutputBlanks(int32_t filenum, ZQINT count)
{
    char blanks[BLANKS];
    memset( blanks, ' ', count < BLANKS ? (count > 0 ? count : 0) : BLANKS );
    for( ; count > 0; count -= BLANKS ) {
        zq_hOutput( filenum, blanks, count < BLANKS ? count : BLANKS );
    }
}

// Behind the last zone of a picture's line comes the first one of the next line: tables stay straight.
static void nextzone(int32_t filenum)
{
    int32_t column = zq_hColumn( filenum ), next = column + ZONE - column % ZONE;
    if( filenum == ZQ_FILE_CONSOLE && zq_hScreen && next >= (zq_Width( -1, -1 ) & 0xffff) ) {
        zq_hOutput( filenum, ZQ_EOL, ZQ_EOL_LEN );
    } else {
        zq_hOutputBlanks( filenum, next - column );
    }
}

// Where a line is put together: in room, or in memory to be freed; null: its text and its end go out one by one.
static void *lineroom(void *room, size_t roomsize, size_t size)
{
    return size <= roomsize ? room : zq_hHasThreads() ? malloc( size ) : NULL;
}

static void printline(int32_t filenum, const char *text, size_t len)
{
    char room[SHORT_TEXT + ZQ_EOL_LEN], *line = lineroom( room, sizeof room, len + ZQ_EOL_LEN );
    if( !line ) {
        zq_hOutput( filenum, text, len );
        zq_hOutput( filenum, ZQ_EOL, ZQ_EOL_LEN );
        return;
    }
    zq_hCopyText( line, text, len );
    memcpy( line + len, ZQ_EOL, ZQ_EOL_LEN );
    zq_hOutput( filenum, line, len + ZQ_EOL_LEN );
    if( line != room ) {
        free( line );
    }
}

static void printwideline(int32_t filenum, const ZQWCHAR *text, size_t len)
{
    ZQWCHAR room[SHORT_TEXT + ZQ_EOL_LEN];
    ZQWCHAR *line = lineroom( room, sizeof room, (len + ZQ_EOL_LEN) * sizeof *line );
    if( !line ) {
        zq_hOutputWide( filenum, text, len );
        zq_hOutput( filenum, ZQ_EOL, ZQ_EOL_LEN );
        return;
    }
    memcpy( line, text, len * sizeof *line );
    zq_hWiden( line + len, ZQ_EOL, ZQ_EOL_LEN );
    zq_hOutputWide( filenum, line, len + ZQ_EOL_LEN );
    if( line != room ) {
        free( line );
    }
}

static void printtext(int32_t filenum, const char *text, size_t len, int32_t mask)
{
    if( !(mask & END_LINE) ) {
        if( len > 0 ) {
            zq_hOutput( filenum, text, len );
        }
        if( mask & END_ZONE ) {
            nextzone( filenum );
        }
    } else {
        printline( filenum, text, len );
    }
}

// A number stands at text + 1; text has room in front for the blank and behind for another.
static void printnumber(int32_t filenum, char *text, size_t len, int32_t mask)
{
    char *begin = text + 1;
    if( *begin != '-' ) {
        *text = ' ';
        begin = text;
        len++;
    }
    if( mask & END_QB ) {
        begin[len++] = ' ';
    }
    if( mask & END_LINE ) {
        memcpy( begin + len, ZQ_EOL, ZQ_EOL_LEN );
        len += ZQ_EOL_LEN;
    }
    zq_hOutputNumber( filenum, begin, len );
    if( (mask & (END_ZONE | END_LINE)) == END_ZONE ) {
        nextzone( filenum );
    }
}

// The printer routines have a file number too, but it is always the printer that is meant.
#define PRINTERS( NAME, TYPE )                                                              \
    void ZQCALL zq_L##NAME( int32_t filenum, TYPE value, int32_t mask )                     \
    {                                                                                       \
        (void)filenum;                                                                      \
        zq_##NAME( ZQ_FILE_PRINTER, value, mask );                                          \
    }

#define PRINTNUMBER( NAME, TYPE, FORMAT )                                                   \
    void ZQCALL zq_##NAME( int32_t filenum, TYPE value, int32_t mask )                      \
    {                                                                                       \
        char text[ZQ_NUMBER_MAX + 8];                                                       \
        printnumber( filenum, text, FORMAT( text + 1, value ), mask );                      \
    }                                                                                       \
    PRINTERS( NAME, TYPE )

PRINTNUMBER( PrintByte,     int8_t,   zq_hFormatInt )
PRINTNUMBER( PrintUByte,    uint8_t,  zq_hFormatUInt )
PRINTNUMBER( PrintShort,    int16_t,  zq_hFormatInt )
PRINTNUMBER( PrintUShort,   uint16_t, zq_hFormatUInt )
PRINTNUMBER( PrintInt,      int32_t,  zq_hFormatInt )
PRINTNUMBER( PrintUInt,     uint32_t, zq_hFormatUInt )
PRINTNUMBER( PrintLongint,  int64_t,  zq_hFormatInt )
PRINTNUMBER( PrintULongint, uint64_t, zq_hFormatUInt )
PRINTNUMBER( PrintSingle,   float,    zq_hFormatSingle )
PRINTNUMBER( PrintDouble,   double,   zq_hFormatDouble )

// With nothing to print it stands in front of an item of PRINT USING that may wait, fail or write elsewhere.
void ZQCALL zq_PrintVoid(int32_t filenum, int32_t mask)
{
    if( mask == 0 ) {
        zq_hStreamShow();
    }
    printtext( filenum, NULL, 0, mask );
}

void ZQCALL zq_LPrintVoid(int32_t filenum, int32_t mask)
{
    (void)filenum;
    zq_PrintVoid( ZQ_FILE_PRINTER, mask );
}

void ZQCALL zq_PrintBool(int32_t filenum, ZQBOOL value, int32_t mask)
{
    const char *text = zq_hBoolText( value );
    printtext( filenum, text, strlen( text ), mask );
}
PRINTERS( PrintBool, ZQBOOL )

void ZQCALL zq_PrintString(int32_t filenum, const ZQSTRING *s, int32_t mask)
{
    printtext( filenum, s->data, s->len, mask );
    ZQ_FREETEMP( s );
}
PRINTERS( PrintString, const ZQSTRING * )

void ZQCALL zq_PrintWstr(int32_t filenum, const ZQWCHAR *text, int32_t mask)
{
    size_t len = zq_hWideLen( text );
    if( len > 0 && (mask & END_LINE) ) {
        printwideline( filenum, text, len );
        return;
    }
    if( len > 0 ) {
        zq_hOutputWide( filenum, text, len );
    }
    if( mask & (END_LINE | END_ZONE) ) {
        zq_PrintVoid( filenum, mask );
    }
}
PRINTERS( PrintWstr, const ZQWCHAR * )

void ZQCALL zq_PrintSPC(int32_t filenum, ZQINT count)
{
    zq_hOutputBlanks( filenum, count );
}

// Columns count from 1; a column that has been passed is meant on the next line.
void ZQCALL zq_PrintTab(int32_t filenum, int32_t column)
{
    int32_t target = column > 1 ? column - 1 : 0;
    int32_t now = zq_hColumn( filenum );
    if( now > target ) {
        zq_hOutput( filenum, ZQ_EOL, ZQ_EOL_LEN );
        now = 0;
    }
    zq_hOutputBlanks( filenum, target - now );
}
