// The console: PRINT's way out, and the text-screen statements.
//
// Text goes through the C library's stream, so that a program may call C routines that print, and all keeps its
// order. Without a terminal the screen statements write nothing.
#include <stdio.h>
#include "console/console.h"
#include "console/window.h"
#include "files/file.h"
#include "threads/lock.h"

// Sends printed text to the graphics screen when zq_hScreen is set, and otherwise to standard
// output; zq_Locate, zq_Color and their like ask the same before they turn to the terminal. For
// standard output, hasterminal() finds out once whether a terminal is there, and track() then
// follows row and column from the text itself. Statements that move the cursor without printing
// set that position directly. A watcher hears of a change after the console's own fields have been
// updated.
const ZQSCREEN  *zq_hScreen;
const ZQWINDOW  *zq_hWindow;
const ZQWATCHER *zq_hConsoleWatcher;

enum { CODE_NEWLINE = '\n', CODE_RETURN = '\r' };
enum { FOREGROUND_START = 7, BACKGROUND_START = 0, LAST_COLOR = 15 };

static struct {
    int     started;
    int     isterminal;                 // standard output is one
    int     losstold;                   // CLOSE has said that text was lost
    int32_t column, row;                // where the text stands that was printed so far, from 0
    int32_t foreground, background;
    int32_t viewtop, viewbottom;        // rows that VIEW PRINT chose; 0 = the whole screen
} console = { .foreground = FOREGROUND_START, .background = BACKGROUND_START };

static ZQLOCK lock;                     // of the start, and of following the text on the screen

// The first call decides and later ones return the stored answer. Code that reads
// console.isterminal directly gets 0 until this has run.
static int hasterminal(void)
{
    zq_hLock( &lock );
    if( !console.started ) {
        if( zq_hProgram.argv ) {
            zq_hStreamsStart();             // a library leaves that to its program, which may unload it
        }
        console.isterminal = zq_hTermOutput();
        console.started = 1;
    }
    zq_hUnlock( &lock );
    return console.isterminal;
}

// ---------------------------------------------------------------------------- output

// Where the text goes on behind the last such character, or 0; counts them.
static size_t behindlast(char c, const char *text, size_t len, int32_t *count)
{
    // Hops from match to match, so at ends behind the last one. For "ab\ncd\nef" and a newline,
    // the result is 6 and the count grows by 2.
    const char *at = text, *end = text + len, *found;
    while( at < end && (found = memchr( at, c, (size_t)(end - at) )) != NULL ) {
        at = found + 1;
        ++*count;
    }
    return (size_t)(at - text);
}

static int32_t charcount(const char *text, size_t len, int encoding)
{
    int32_t count = 0;
    if( zq_hIsAscii( text, len ) ) {
        return (int32_t)len;
    }
    // zq_hDecode moves text on through its pointer, so the count is of characters and not of
    // bytes.
    for( const char *end = text + len; text < end; count++ ) {
        zq_hDecode( &text, end, encoding );
    }
    return count;
}

// The screen shows this text now.
static void track(const char *text, size_t len, int encoding)
{
    int32_t returns = 0;
    zq_hLock( &lock );
    size_t begin = behindlast( CODE_NEWLINE, text, len, &console.row );
    // Returns matter only behind the last newline, as the column starts anew there. For
    // "ab\ncd\refg", begin is 3, then 6, which leaves column 3 and one more row.
    begin += behindlast( CODE_RETURN, text + begin, len - begin, &returns );
    // With neither character in the text, begin is 0 and the text lengthens the line that already
    // stands there.
    console.column = (begin > 0 ? 0 : console.column) + charcount( text + begin, len - begin, encoding );
    // Still under the lock, so that the watcher gets texts in the order in which the position
    // followed them.
    if( zq_hConsoleWatcher ) {
        zq_hConsoleWatcher->text( text, len, encoding );
    }
    zq_hUnlock( &lock );
}

int32_t zq_hConsoleWrite(const char *text, size_t len)
{
    // The same pointer twice marks plain text: zq_hStreamWrite compares the two to choose the way
    // out and the encoding.
    return zq_hConsoleWriteEncoded( text, len, text, len );
}

int32_t zq_hConsoleWriteEncoded(const char *bytes, size_t len, const char *text, size_t textlen)
{
    // The graphics screen takes the characters to show, not the encoded bytes.
    if( zq_hScreen ) {
        zq_hScreen->write( text, textlen );
        return ZQ_OK;
    }
    return zq_hStreamWrite( bytes, len, text, textlen );
}

int32_t zq_hStreamWrite(const char *bytes, size_t len, const char *text, size_t textlen)
{
    // Must come before the write, since the first call may have to start the streams.
    int direct = hasterminal();
    size_t written = direct && bytes != text ? zq_hTermWriteUtf8( bytes, len ) : zq_hTermWrite( bytes, len );
    track( text, textlen, bytes == text ? ZQ_ENC_PLAIN : ZQ_ENC_CELLS );
    // While more items follow, the text may stay in the stream, which saves a flush for each; the
    // last item flushes them all.
    int waits = direct && zq_hThread()->moreitems && zq_hTermMayWait();
    // Without a terminal nothing is flushed here, so a full disk may show only at a later flush.
    if( written < len || (direct && !waits && fflush( stdout ) != 0) ) {
        return zq_hError( ZQ_ERR_FILEIO );
    }
    return ZQ_OK;
}

int32_t zq_hStreamShow(void)
{
    return console.isterminal && fflush( stdout ) != 0 ? zq_hError( ZQ_ERR_FILEIO ) : ZQ_OK;
}

int32_t zq_hConsoleColumn(void)
{
    // The screen counts columns from 1, this function from 0.
    return zq_hScreen ? zq_hScreen->column() - 1 : console.column;
}

int32_t zq_hStreamColumn(void)
{
    return console.column;
}

int32_t zq_hFlushConsole(void)
{
    return zq_hStreamWaits() && fflush( stdout ) != 0 ? zq_hError( ZQ_ERR_FILEIO ) : ZQ_OK;
}

int32_t zq_hConsoleClose(void)
{
    int32_t error = zq_hFlushConsole();
    // Once set it stays set, so that zq_hConsoleWritten does not report the same loss a second
    // time.
    console.losstold |= error != ZQ_OK;
    return error;
}

int zq_hConsoleWritten(void)
{
    // Text still in the stream must go out first, or its failure would not be known to
    // zq_hStreamLost yet.
    zq_hFlushConsole();
    return console.losstold || !zq_hStreamLost();
}

// A terminal has shown the line, and has gone to the next one. A graphics screen has not.
void zq_hConsoleTyped(const ZQTEXT *line, size_t all, int newline)
{
    int32_t column = console.column, x, row;
    if( zq_hTermInput() ) {
        track( line->at, line->len, ZQ_ENC_PLAIN );
        // Taken between the line and its end, for the end sets the column to 0. After a prompt of
        // 2 characters and "abc" typed, it is 5.
        column = console.column;
        track( line->at + line->len, all - line->len, ZQ_ENC_PLAIN );
    }
    if( zq_hScreen ) {
        zq_hScreen->write( line->at, line->len );
        if( newline ) {
            zq_hScreen->write( "\n", 1 );
        }
    } else if( !newline && zq_hTermInput() && hasterminal() && zq_hTermCursor( &x, &row ) && row > 1 ) {
        // Goes back up to the row of the typed line, just behind its last character: column 5 from
        // 0 is 6 for zq_Locate. The -1 leaves the cursor shown or hidden as it was.
        zq_Locate( row - 1, column + 1, -1, 0, 0 );
    }
}

// ---------------------------------------------------------------------------- the text screen

int32_t ZQCALL zq_Locate(int32_t torow, int32_t tocolumn, int32_t cursor, int32_t start, int32_t stop)
{
    (void)start;
    (void)stop;
    if( zq_hScreen ) {
        return zq_hScreen->locate( torow, tocolumn, cursor );
    }
    if( !hasterminal() ) {
        return ZQ_OK;
    }
    int32_t oldcolumn = console.column + 1, oldrow = console.row + 1;
    // An operand of 0 or less keeps its old value. Only then is the terminal asked; the followed
    // position stands in when it does not tell.
    if( torow <= 0 || tocolumn <= 0 ) {
        zq_hTermCursor( &oldcolumn, &oldrow );
    }
    torow = torow > 0 ? torow : oldrow;
    tocolumn = tocolumn > 0 ? tocolumn : oldcolumn;
    zq_hTermMove( tocolumn, torow );
    if( cursor >= 0 ) {
        zq_hTermShowCursor( cursor );
    }
    console.row = torow - 1;
    console.column = tocolumn - 1;
    if( zq_hConsoleWatcher ) {
        zq_hConsoleWatcher->move( console.row, console.column );
    }
    return ZQ_OK;
}

int32_t ZQCALL zq_GetX(void)
{
    // The followed column is the answer when there is no terminal to ask.
    int32_t x = console.column + 1, y;
    if( zq_hScreen ) {
        return zq_hScreen->column();
    }
    if( hasterminal() ) {
        zq_hTermCursor( &x, &y );
    }
    return x;
}

int32_t ZQCALL zq_Pos(int32_t unused)
{
    (void)unused;
    return zq_GetX();
}

int32_t ZQCALL zq_GetY(void)
{
    int32_t x, y = console.row + 1;
    if( zq_hScreen ) {
        return zq_hScreen->row();
    }
    if( hasterminal() ) {
        zq_hTermCursor( &x, &y );
    }
    return y;
}

void ZQCALL zq_Cls(int32_t mode)
{
    if( zq_hScreen ) {
        zq_hScreen->cls( mode );
        return;
    }
    if( !hasterminal() ) {
        return;
    }
    zq_hTermClear( console.viewtop, console.viewbottom );
    // The cursor goes to the top of the cleared area: with VIEW PRINT from row 5, that is 4
    // counted from 0.
    console.row = console.viewtop ? console.viewtop - 1 : 0;
    console.column = 0;
    if( zq_hConsoleWatcher ) {
        zq_hConsoleWatcher->clear();
    }
}

uint32_t ZQCALL zq_Color(int32_t newforeground, int32_t newbackground, uint32_t omitted)
{
    if( zq_hScreen ) {
        return zq_hScreen->color( newforeground, newbackground, omitted );
    }
    uint32_t previous = zq_hPair( console.foreground, console.background );
    if( !(omitted & ZQ_COLOR_NO_FOREGROUND) ) {
        // The mask keeps colors within 0 to 15, so 17 becomes 1.
        console.foreground = newforeground & LAST_COLOR;
    }
    if( !(omitted & ZQ_COLOR_NO_BACKGROUND) ) {
        console.background = newbackground & LAST_COLOR;
    }
    // An unchanged pair writes nothing to the terminal, though the watcher is still told.
    if( zq_hPair( console.foreground, console.background ) != previous && hasterminal() ) {
        zq_hTermColor( console.foreground, console.background );
    }
    if( zq_hConsoleWatcher ) {
        zq_hConsoleWatcher->color( console.foreground, console.background );
    }
    return previous;
}

static void screensize(int32_t *columns, int32_t *rows)
{
    *columns = ZQ_TERM_COLUMNS;
    *rows = ZQ_TERM_ROWS;
    if( hasterminal() ) {
        zq_hTermSize( columns, rows );
    }
}

// The answer to a question is a pair; to a change it is 0, since a checked statement takes any other
// number for an error.
int32_t ZQCALL zq_Width(int32_t columns, int32_t rows)
{
    if( zq_hScreen ) {
        return zq_hScreen->width( columns, rows );
    }
    int32_t oldcolumns, oldrows;
    screensize( &oldcolumns, &oldrows );
    if( columns < 0 && rows < 0 ) {
        // Columns are in the low 16 bits, rows above them: 80 and 25 give 1638480.
        return (int32_t)zq_hPair( oldcolumns, oldrows );
    }
    // screensize() has called hasterminal(), so the field is valid here. An operand of 0 or less
    // keeps the old size.
    if( console.isterminal ) {
        zq_hTermResize( columns > 0 ? columns : oldcolumns, rows > 0 ? rows : oldrows );
    }
    return ZQ_OK;
}

// 0 and 0: the whole screen again; -1 and -1: only ask.
int32_t ZQCALL zq_ConsoleView(int32_t top, int32_t bottom)
{
    if( zq_hScreen ) {
        return zq_hScreen->view( top, bottom );
    }
    int32_t columns, rows;
    screensize( &columns, &rows );
    // A range that is upside down or reaches below the screen changes nothing, and gets the same
    // answer as a question.
    if( top >= 0 && bottom >= top && bottom <= rows ) {
        console.viewtop = top;
        console.viewbottom = bottom;
        // The rows are kept even without a terminal, so that a later question returns them.
        if( console.isterminal ) {
            zq_hTermScrollArea( top, bottom );
            console.row = top ? top - 1 : 0;
            console.column = 0;
            if( zq_hConsoleWatcher ) {
                zq_hConsoleWatcher->view( top, bottom );
            }
        }
    }
    // The stored 0 is answered as real rows: 1 and 25 for the whole of a screen with 25 rows.
    return (int32_t)zq_hPair( console.viewtop ? console.viewtop : 1, console.viewbottom ? console.viewbottom : rows );
}

// A text console has one page.
int32_t ZQCALL zq_PageCopy(int32_t from, int32_t to)
{
    return zq_hScreen ? zq_hScreen->pagecopy( from, to ) : ZQ_OK;
}

int32_t ZQCALL zq_PageSet(int32_t active, int32_t visible)
{
    return zq_hScreen ? zq_hScreen->pageset( active, visible ) : 0;
}

void ZQCALL zq_Beep(void)
{
    // Asks for the terminal and not for zq_hScreen, so it also rings while a graphics screen is
    // open. Redirected output gets no bell character.
    if( hasterminal() ) {
        fputc( '\a', stdout );
        fflush( stdout );
    }
}
