// Lines and characters for INPUT.
//
// They come through the C library's stream, so that a program may call C routines that read, too. While there is a
// window, lines are typed there, and the picture shows them.
#include <stdio.h>
#include "console/console.h"
#include "console/keys.h"
#include "console/window.h"
#include "files/file.h"
#include "text/string.h"

void zq_hTextRoom(ZQTEXT *text, size_t more)
{
    if( text->len + more > text->room ) {
        size_t room = text->room * 2 > text->len + more ? text->room * 2 : text->len + more + 64;
        text->at = zq_hRealloc( text->at, room );
        text->room = room;
    }
}

// ---------------------------------------------------------------------------- before standard input is read

// What the program has printed is seen before it waits. Most often it needs not: filters print a line for each that they
// read, and the C library reads many at a time.
static void showunless(int isahead)
{
    if( !isahead ) {
        zq_hFlushConsole();
    }
}

static int areahead(size_t chars)
{
    size_t len;
    zq_hStreamAhead( &len );
    return len >= chars;
}

static int islineahead(void)
{
    size_t len;
    const char *text = zq_hStreamAhead( &len );
    return len > 0 && memchr( text, '\n', len );
}

void zq_hKeyboardShow(size_t chars)
{
    showunless( areahead( chars ) && !zq_hWindow && !zq_hTermInput() );
}

typedef struct {
    const ZQWINDOW *window;
    int             isterminal;
} READING;

// Around what may wait. A terminal ends when Ctrl+D says so, and goes on behind it.
static READING beginread(void)
{
    READING r = { .isterminal = zq_hTermInput() };
    if( r.isterminal ) {
        clearerr( stdin );
        zq_hKeysBegin( ZQ_WANT_LINE );
    }
    r.window = zq_hRestBegin();
    return r;
}

static void endread(READING r)
{
    zq_hRestEnd( r.window );
    if( r.isterminal ) {
        clearerr( stdin );              // what the program may put in its place has not ended
        zq_hKeysEnd( ZQ_WANT_LINE );
    }
}

int zq_hKeyboardMore(void)
{
    if( zq_hWindow && zq_hTermInput() ) {
        return 1;                       // a line can be typed at any time
    }
    showunless( areahead( 1 ) );
    READING reading = beginread();
    int more = zq_hStreamMore();
    endread( reading );
    return more;
}

// ---------------------------------------------------------------------------- a line in the window

enum { CODE_BACKSPACE = 8, CODE_RETURN = 13, CODE_BLANK = ' ', CODE_DELETE = 127 };

static int32_t keyatcursor(const ZQSCREEN *screen, int isbegun)
{
    screen->cursor();
    int32_t key = zq_hKeyForLine( isbegun );
    if( zq_hScreen == screen ) {        // another thread may have closed it
        screen->cursor();
    }
    return key;
}

static void typekey(const ZQSCREEN *screen, ZQTEXT *line, int32_t key)
{
    if( key == CODE_BACKSPACE && line->len > 0 ) {
        line->len--;
        screen->erase();
    } else if( key >= CODE_BLANK && key <= UINT8_MAX && key != CODE_DELETE ) {
        zq_hTextRoom( line, 2 );        // with the line's end
        line->at[line->len++] = (char)key;
        screen->write( line->at + line->len - 1, 1 );
    }
}

// False: the line comes from elsewhere. The close button ends the program as it ends all others that wait for a key.
static int typeline(ZQTEXT *line)
{
    const ZQSCREEN *screen = zq_hScreen;
    int32_t key = 0;
    zq_hFlushConsole();
    line->len = 0;
    zq_hTextRoom( line, 1 );
    while( key != CODE_RETURN ) {
        key = keyatcursor( screen, line->len > 0 );
        if( key == ZQ_KEY_CLOSE ) {
            zq_End( 0 );
        }
        if( key == ZQ_KEY_NONE || zq_hScreen != screen ) {
            return 0;
        }
        typekey( screen, line, key );
    }
    line->at[line->len] = '\n';
    line->encoding = ZQ_ENC_FONT;
    return 1;
}

// ---------------------------------------------------------------------------- lines

static size_t streamline(ZQTEXT *line, int newline)
{
    showunless( islineahead() );
    READING reading = beginread();
    size_t all = zq_hStreamLine( &line->at, &line->room );
    endread( reading );
    line->len = all;
    line->encoding = ZQ_ENC_KEYS;
    if( all == 0 ) {
        return 0;
    }
    if( line->at[line->len - 1] == '\n' ) {
        line->len--;
    }
    if( line->len > 0 && line->at[line->len - 1] == '\r' ) {
        line->len--;
    }
    zq_hConsoleTyped( line, all, newline );
    return all;
}

static int windowline(ZQTEXT *line)
{
    zq_hKeysBegin( ZQ_WANT_LINE );
    int istyped = typeline( line );
    zq_hKeysEnd( ZQ_WANT_LINE );
    return istyped;
}

size_t zq_hKeyboardLine(ZQTEXT *line, int newline)
{
    if( !zq_hWindow || !windowline( line ) ) {
        return streamline( line, newline );
    }
    if( newline ) {
        zq_hScreen->write( "\n", 1 );
    }
    return line->len + 1;
}

// ---------------------------------------------------------------------------- characters

size_t zq_hKeyboardChars(char *to, size_t len)
{
    size_t got = 0;
    zq_hKeyboardShow( len );
    if( !zq_hWindow && !zq_hTermInput() ) {
        return fread( to, 1, len, stdin );
    }
    zq_hKeysBegin( ZQ_WANT_KEY );
    while( got < len ) {
        int32_t key = zq_hKeyNext();
        if( key == ZQ_KEY_NONE ) {
            break;
        }
        to[got++] = (char)key;
        if( key > ZQ_KEY_EXTENDED && got < len ) {
            to[got++] = (char)(key >> 8);
        }
    }
    zq_hKeysEnd( ZQ_WANT_KEY );
    return got;
}

int zq_hKeyboardBack(const char *chars, size_t len)
{
    for( size_t i = len; i > 0; i-- ) {
        if( ungetc( (unsigned char)chars[i - 1], stdin ) == EOF ) {
            for( ; i < len; i++ ) {
                getc( stdin );
            }
            return 0;
        }
    }
    return 1;
}
