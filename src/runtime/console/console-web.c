// The console of a web page: its standard streams.
#include <emscripten.h>
#include <math.h>
#include <stdio.h>
#include <stdlib.h>
#include "console/console.h"
#include "console/keys.h"
#include "threads/turns.h"

// ---------------------------------------------------------------------------- the streams

void zq_hStreamsStart(void)
{
}

int zq_hStreamWaits(void)
{
    return 0;
}

int zq_hStreamLost(void)
{
    return ferror( stdout );
}

int zq_hStreamReady(void)
{
    return 1;
}

int zq_hStreamMore(void)
{
    return ungetc( getc( stdin ), stdin ) != EOF;
}

size_t zq_hStreamLine(char **block, size_t *room)
{
    ssize_t len = getline( block, room, stdin );
    return len > 0 ? (size_t)len : 0;
}

size_t zq_hTermWrite(const char *text, size_t len)
{
    return fwrite( text, 1, len, stdout );
}

size_t zq_hTermWriteUtf8(const char *text, size_t len)
{
    return zq_hTermWrite( text, len );
}

// ---------------------------------------------------------------------------- the terminal: there is none

int zq_hTermInput(void)  { return 0; }
int zq_hTermOutput(void) { return 0; }

void zq_hTermSize(int32_t *columns, int32_t *rows)
{
    (void)columns;
    (void)rows;
}

void zq_hTermResize(int32_t columns, int32_t rows)
{
    (void)columns;
    (void)rows;
}

int zq_hTermCursor(int32_t *column, int32_t *row)
{
    (void)column;
    (void)row;
    return 0;
}

void zq_hTermMove(int32_t column, int32_t row)
{
    (void)column;
    (void)row;
}

void zq_hTermShowCursor(int show)
{
    (void)show;
}

void zq_hTermColor(int32_t foreground, int32_t background)
{
    (void)foreground;
    (void)background;
}

void zq_hTermClear(int32_t top, int32_t bottom)
{
    (void)top;
    (void)bottom;
}

void zq_hTermScrollArea(int32_t top, int32_t bottom)
{
    (void)top;
    (void)bottom;
}

int32_t zq_hTermKey(void)
{
    return ZQ_KEY_NONE;
}

int zq_hTermKeyMeet(void)
{
    return 0;
}

void zq_hTermKeyMode(void)
{
}

int zq_hTermLost(void)
{
    return 0;
}

static int rings;

void zq_hTermBell(int isrung)
{
    rings = isrung;
    if( rings ) {
        zq_hTurnsWake();
    }
}

void zq_hTermWait(int32_t *milliseconds, int input)
{
    (void)input;
    double begin = emscripten_get_now();
    double end = *milliseconds < 0 ? INFINITY : begin + *milliseconds;
    while( !rings && emscripten_get_now() < end ) {
        zq_hTurnsWait( end );
    }
    if( *milliseconds > 0 ) {
        *milliseconds = (int32_t)fmax( end - emscripten_get_now(), 0 );
    }
}

void zq_hTermLineMode(void)
{
}

int zq_hTermEncoding(void)
{
    return 0;
}

size_t zq_hTermDecode(ZQWCHAR *to, const char *keys, size_t len)
{
    zq_hWiden( to, keys, len );
    return len;
}

void zq_hTermEnd(void)
{
}
