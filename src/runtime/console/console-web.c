// The console of a web page: its text screen, which src/web/program/terminal.js has. Under node there is none, only the
// standard streams.
#include <emscripten.h>
#include <math.h>
#include <stdio.h>
#include "console/console.h"
#include "console/keys.h"
#include "console/window.h"
#include "files/file.h"
#include "text/string.h"
#include "threads/turns.h"

// Console calls go to the JavaScript object Module.terminal when the page has one, and input and
// output use the standard C streams when it has none. zq_hTermInput finds out which, and output,
// keys and line input branch on its answer. Printed text passes through stdout either way, and
// with a terminal it is flushed and then shown. Waits sleep in zq_hTurnsWait, and whoever wakes
// looks again at what the page holds. Moving, coloring, clearing and scrolling need a terminal, as
// they call it directly.
EM_JS(int, zq_pageHasTerminal, (void), { return Module.terminal ? 1 : 0; });

int zq_hTermInput(void)
{
    static int known, terminal;
    // The page is asked once, so a terminal that appears later goes unnoticed.
    if( !known ) {
        terminal = zq_pageHasTerminal();
        known = 1;
    }
    return terminal;
}

int zq_hTermOutput(void)
{
    return zq_hTermInput();
}

int zq_hTermLost(void)
{
    return 0;
}

// ---------------------------------------------------------------------------- output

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

EM_JS(void, zq_pageShowPrinted, (void), { Module.terminal.showPrinted(); });

size_t zq_hTermWrite(const char *text, size_t len)
{
    size_t written = fwrite( text, 1, len, stdout );
    if( zq_hTermOutput() ) {
        // The flush must come first: text still in the buffer of stdout has not reached the page.
        fflush( stdout );
        zq_pageShowPrinted();
        zq_hGiveTurn( ZQ_EFFORT_TURN );
    }
    return written;
}

int zq_hTermMayWait(void)
{
    return 0;
}

size_t zq_hTermWriteUtf8(const char *text, size_t len)
{
    return zq_hTermWrite( text, len );
}

// ---------------------------------------------------------------------------- the screen

EM_JS(int, zq_pageColumns, (void), { return Module.terminal.size()[0]; });
EM_JS(int, zq_pageRows,    (void), { return Module.terminal.size()[1]; });
EM_JS(int, zq_pageAtColumn, (void), { return Module.terminal.place()[0]; });
EM_JS(int, zq_pageAtRow,    (void), { return Module.terminal.place()[1]; });
EM_JS(void, zq_pageResize,     (int columns, int rows),             { Module.terminal.resize(columns, rows); });
EM_JS(void, zq_pageMove,       (int column, int row),               { Module.terminal.move(column, row); });
EM_JS(void, zq_pageShowCursor, (int isshown),                       { Module.terminal.showCursor(isshown); });
EM_JS(void, zq_pageColor,      (int foreground, int background),    { Module.terminal.color(foreground, background); });
EM_JS(void, zq_pageClear,      (int top, int bottom),               { Module.terminal.clear(top, bottom); });
EM_JS(void, zq_pageScrollArea, (int top, int bottom),               { Module.terminal.scrollArea(top, bottom); });

void zq_hTermSize(int32_t *width, int32_t *height)
{
    // Without a terminal both values stay as the caller set them.
    if( zq_hTermOutput() ) {
        *width = zq_pageColumns();
        *height = zq_pageRows();
    }
}

void zq_hTermResize(int32_t width, int32_t height)
{
    zq_pageResize( width, height );
}

int zq_hTermCursor(int32_t *column, int32_t *row)
{
    *column = zq_pageAtColumn();
    *row = zq_pageAtRow();
    return 1;
}

void zq_hTermMove(int32_t column, int32_t row)
{
    zq_pageMove( column, row );
}

void zq_hTermShowCursor(int show)
{
    zq_pageShowCursor( show );
}

void zq_hTermColor(int32_t foreground, int32_t background)
{
    zq_pageColor( foreground, background );
}

void zq_hTermClear(int32_t top, int32_t bottom)
{
    zq_pageClear( top, bottom );
}

void zq_hTermScrollArea(int32_t top, int32_t bottom)
{
    zq_pageScrollArea( top, bottom );
}

void zq_hTermEnd(void)
{
}

void zq_hTermLeave(void)
{
}

// ---------------------------------------------------------------------------- keys

EM_JS(int, zq_pageTakeKey, (void), { return Module.terminal.key(); });
EM_JS(int, zq_pageMeetKey, (void), { return Module.terminal.meet(); });
// The page hears of every wait, the terminal only of one that is also in text: (1, 0) tells the
// page 1 and the terminal false.
EM_JS(void, zq_pageAwaitKey, (int isawaited, int isintext), {
    if (Module.isInPage) Module.tell("awaitKey", isawaited);
    if (Module.terminal) Module.terminal.awaitKey(isawaited && isintext);
});

int32_t zq_hTermKey(void)
{
    return zq_hTermInput() ? zq_pageTakeKey() : ZQ_KEY_NONE;
}

int zq_hTermKeyMeet(void)
{
    // The order matters: without a terminal, zq_pageMeetKey would call a method of nothing.
    return zq_hTermInput() && zq_pageMeetKey();
}

void zq_hTermToFront(void)
{
}

// All that happens in the page wakes those who wait, and they look again.
void zq_hTermWait(int32_t *milliseconds, int input)
{
    // Negative means no limit. One wake ends the wait and the value stays negative, so the caller
    // has to check and call again.
    if( *milliseconds < 0 ) {
        if( input ) {                   // otherwise another thread waits, and the page shows its field
            zq_pageAwaitKey( 1, !zq_hWindow );
        }
        zq_hTurnsWait( INFINITY );
        if( input ) {
            zq_pageAwaitKey( 0, 0 );
        }
        return;
    }
    // A fixed end lets an early wake report what is left: of 50 ms, a wake after 20.4 leaves 29.6,
    // rounded up to 30. The floor of 0 matters, since a negative rest would mean no limit.
    double end = emscripten_get_now() + *milliseconds;
    zq_hTurnsWait( end );
    *milliseconds = (int32_t)ceil( fmax( end - emscripten_get_now(), 0 ) );
}

void zq_hTermBell(int rings)
{
    if( rings ) {
        zq_hTurnsWake();
    }
}

// ---------------------------------------------------------------------------- lines

EM_JS(int, zq_pageLineSize, (void), {
    const line = Module.terminal.line();
    return line === null ? -1 : lengthBytesUTF8(line);
});
EM_JS(void, zq_pageTakeLine, (char *to, int room), { stringToUTF8(Module.terminal.takeLine(), to, room); });

void zq_hTermLineMode(void)
{
}

void zq_hTermLend(int begins)
{
    (void)begins;
}

int zq_hStreamReady(void)
{
    return 1;
}

// There is no need to know: output never waits.
const char *zq_hStreamAhead(size_t *len)
{
    *len = 0;
    return NULL;
}

int zq_hStreamMore(void)
{
    // Without a terminal this reads one byte and puts it back, so it can block; at the end of
    // input, ungetc refuses EOF and returns it.
    return zq_hTermInput() || ungetc( getc( stdin ), stdin ) != EOF;
}

// The line is typed in a field of the page.
static size_t typedline(char **block, size_t *room)
{
    int size;
    // -1 means no line yet; an empty line has size 0 and ends the loop.
    while( (size = zq_pageLineSize()) < 0 ) {
        zq_hTurnsWait( INFINITY );
    }
    // Room for the newline and the closing zero: "abc" needs 3 + 2 = 5 bytes, and 4 is returned.
    size_t need = (size_t)size + sizeof "\n";
    if( *room < need ) {
        *block = zq_hRealloc( *block, need );
        *room = need;
    }
    zq_pageTakeLine( *block, size + 1 );
    // This overwrites the zero that zq_pageTakeLine put after the text.
    memcpy( *block + size, "\n", sizeof "\n" );
    return (size_t)size + 1;
}

size_t zq_hStreamLine(char **block, size_t *room)
{
    if( zq_hTermInput() ) {
        return typedline( block, room );
    }
    ssize_t len = getline( block, room, stdin );
    // getline gives -1 at the end of input, which becomes 0; an empty line still counts 1 for its
    // newline.
    return len > 0 ? (size_t)len : 0;
}

int zq_hTermEncoding(void)
{
    return ZQ_ENC_UTF8;
}

size_t zq_hTermDecode(ZQWCHAR *to, const char *keys, size_t len)
{
    return zq_hDecodeWide( to, keys, len, ZQ_ENC_UTF8 );
}
