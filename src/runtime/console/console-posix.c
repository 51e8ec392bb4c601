// The terminal on Linux: ANSI sequences out, raw keys in.
#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <stdarg.h>
#include <stdio.h>
#include <stdio_ext.h>
#include <sys/ioctl.h>
#include <sys/single_threaded.h>
#include <termios.h>
#include <unistd.h>
#include "console/console.h"
#include "files/file.h"
#include "text/string.h"

enum { STREAM_BUFFER = 1 << 16 };

void zq_hStreamsStart(void)
{
    static char buffer[STREAM_BUFFER];
    if( !isatty( STDOUT_FILENO ) ) {
        setvbuf( stdout, buffer, _IOFBF, sizeof buffer );
    }
}

int zq_hStreamWaits(void)
{
    return __fpending( stdout ) > 0;
}

int zq_hStreamLost(void)
{
    return ferror( stdout ) && fcntl( STDOUT_FILENO, F_GETFD ) != -1;
}

int zq_hTermInput(void)
{
    static int known, terminal;
    if( !known ) {
        terminal = isatty( STDIN_FILENO );
        known = 1;
    }
    return terminal;
}

int zq_hTermOutput(void)
{
    return isatty( STDOUT_FILENO );
}

// ---------------------------------------------------------------------------- the way back

// What the program has changed and its end undoes.
static struct termios linemode;
static int raw, cursorhidden, colored, areaset;

static void sequence(const char *text)
{
    ssize_t written = write( STDOUT_FILENO, text, strlen( text ) );
    (void)written;
}

void zq_hTermLineMode(void)
{
    if( raw ) {
        tcsetattr( STDIN_FILENO, TCSANOW, &linemode );
        raw = 0;
    }
}

// A signal may call it at any moment: nothing here goes through the C library's streams.
void zq_hTermEnd(void)
{
    zq_hTermLineMode();
    if( areaset ) {
        sequence( "\0337\033[r\0338" );  // the cursor keeps its place
    }
    if( colored ) {
        sequence( "\033[0m" );
    }
    if( cursorhidden ) {
        sequence( "\033[?25h" );
    }
}

// The signal that stops the program still ends it: its own handler is gone by now.
static void onstop(int number)
{
    zq_hTermEnd();
    raise( number );
}

// To be called before the terminal is changed. Signals that the program or its caller has already
// decided about stay as they are.
static void keepwayback(void)
{
    static const int stops[] = { SIGHUP, SIGINT, SIGQUIT, SIGTERM, SIGPIPE,
                                 SIGABRT, SIGSEGV, SIGBUS, SIGFPE, SIGILL };
    static int done;
    if( done ) {
        return;
    }
    done = 1;
    for( size_t i = 0; i < sizeof stops / sizeof *stops; i++ ) {
        struct sigaction old, action = { .sa_handler = onstop, .sa_flags = (int)SA_RESETHAND };
        if( sigaction( stops[i], NULL, &old ) == 0 && old.sa_handler == SIG_DFL ) {
            sigaction( stops[i], &action, NULL );
        }
    }
}

// ---------------------------------------------------------------------------- keys

static void rawmode(void)
{
    if( raw || tcgetattr( STDIN_FILENO, &linemode ) != 0 ) {
        return;
    }
    keepwayback();
    struct termios keys = linemode;
    keys.c_lflag &= ~(tcflag_t)(ICANON | ECHO);
    keys.c_cc[VMIN] = 1;
    keys.c_cc[VTIME] = 0;
    raw = 1;                    // first: a signal may come right behind the change
    tcsetattr( STDIN_FILENO, TCSANOW, &keys );
}

// Keys that were typed before the terminal answered a question: INKEY and INPUT still get them.
enum { TYPED_MAX = 4096 };      // as many as wait in a terminal
static struct {
    char   keys[TYPED_MAX + 1];
    size_t len, next;
} typed;

static int terminalbyte(int milliseconds)
{
    struct pollfd input = { .fd = STDIN_FILENO, .events = POLLIN };
    unsigned char c;
    if( poll( &input, 1, milliseconds ) <= 0 || read( STDIN_FILENO, &c, 1 ) != 1 ) {
        return ZQ_KEY_NONE;
    }
    return c;
}

static int nextbyte(int milliseconds)
{
    return typed.next < typed.len ? (unsigned char)typed.keys[typed.next++] : terminalbyte( milliseconds );
}

int zq_hTermKeyReady(int32_t milliseconds)
{
    struct pollfd input = { .fd = STDIN_FILENO, .events = POLLIN };
    rawmode();
    return typed.next < typed.len || poll( &input, 1, milliseconds ) > 0;
}

size_t zq_hStreamLine(char **block, size_t *room)
{
    const char *keys = typed.keys + typed.next;
    size_t ahead = typed.len - typed.next;
    const char *end = memchr( keys, '\n', ahead );
    ahead = end ? (size_t)(end + 1 - keys) : ahead;

    ssize_t got = end ? 0 : getline( block, room, stdin );
    if( got < 0 && !feof( stdin ) && !ferror( stdin ) ) {
        zq_hAbort( ZQ_ERR_MEMORY );
    }
    size_t len = got > 0 ? (size_t)got : 0;
    if( ahead > 0 ) {
        if( *room < ahead + len ) {
            *room = ahead + len;
            *block = zq_hRealloc( *block, *room );
        }
        memmove( *block + ahead, *block, len );
        memcpy( *block, keys, ahead );
        typed.next += ahead;
    }
    return ahead + len;
}

int zq_hTermEncoding(void)
{
    return ZQ_ENC_UTF8;
}

size_t zq_hTermDecode(ZQWCHAR *to, const char *keys, size_t len)
{
    return zq_hDecodeWide( to, keys, len, ZQ_ENC_UTF8 );
}

enum { CODE_ESCAPE = 27, CODE_DELETE = 127, CODE_BACKSPACE = 8, SEQUENCE_WAIT = 25 };

typedef struct {
    const char *sequence;       // after ESC
    uint8_t     scan;
} SEQUENCE;

static const SEQUENCE sequences[] = {
    { "[A", 72 },   { "[B", 80 },   { "[C", 77 },   { "[D", 75 },   { "[H", 71 },   { "[F", 79 },
    { "OA", 72 },   { "OB", 80 },   { "OC", 77 },   { "OD", 75 },   { "OH", 71 },   { "OF", 79 },
    { "[1~", 71 },  { "[4~", 79 },  { "[2~", 82 },  { "[3~", 83 },  { "[5~", 73 },  { "[6~", 81 },
    { "OP", 59 },   { "OQ", 60 },   { "OR", 61 },   { "OS", 62 },   { "[15~", 63 }, { "[17~", 64 },
    { "[18~", 65 }, { "[19~", 66 }, { "[20~", 67 }, { "[21~", 68 }, { "[23~", 133 }, { "[24~", 134 },
};

static int32_t escapedkey(void)
{
    char text[8] = "";
    size_t len = 0;
    int c;
    while( len < sizeof text - 1 && (c = nextbyte( SEQUENCE_WAIT )) != ZQ_KEY_NONE ) {
        text[len++] = (char)c;
        if( len > 1 && ((c >= 'A' && c <= 'Z') || c == '~') ) {
            break;
        }
    }
    for( size_t i = 0; i < sizeof sequences / sizeof *sequences; i++ ) {
        if( strcmp( text, sequences[i].sequence ) == 0 ) {
            return ZQ_KEY_EXTENDED + 256 * sequences[i].scan;
        }
    }
    return CODE_ESCAPE;
}

int32_t zq_hTermKey(int32_t milliseconds)
{
    rawmode();
    int c = nextbyte( milliseconds );
    switch( c ) {
    case CODE_ESCAPE: return escapedkey();
    case CODE_DELETE: return CODE_BACKSPACE;
    case '\n':        return '\r';
    default:          return c;
    }
}

// ---------------------------------------------------------------------------- the screen

static void send(const char *format, ...) __attribute__((format(printf, 1, 2)));
static void send(const char *format, ...)
{
    va_list args;
    va_start( args, format );
    vprintf( format, args );
    va_end( args );
    fflush( stdout );
}

void zq_hTermSize(int32_t *columns, int32_t *rows)
{
    struct winsize size;
    if( ioctl( STDOUT_FILENO, TIOCGWINSZ, &size ) == 0 && size.ws_col > 0 && size.ws_row > 0 ) {
        *columns = size.ws_col;
        *rows = size.ws_row;
    }
}

void zq_hTermResize(int32_t columns, int32_t rows)
{
    send( "\033[8;%d;%dt", (int)rows, (int)columns );
}

// The terminal answers ESC [ row ; column R, behind what was typed before it.
int zq_hTermCursor(int32_t *column, int32_t *row)
{
    enum { ANSWER_WAIT = 200 };
    if( !zq_hTermInput() ) {
        return 0;
    }
    rawmode();
    send( "\033[6n" );
    typed.len -= typed.next;
    memmove( typed.keys, typed.keys + typed.next, typed.len );
    typed.next = 0;
    size_t start = typed.len;
    int c, x, y;
    while( typed.len < sizeof typed.keys - 1 && (c = terminalbyte( ANSWER_WAIT )) != ZQ_KEY_NONE ) {
        if( c == CODE_ESCAPE ) {
            start = typed.len;
        }
        typed.keys[typed.len++] = (char)c;
        typed.keys[typed.len] = 0;
        if( c == 'R' && sscanf( typed.keys + start, "\033[%d;%dR", &y, &x ) == 2 ) {
            typed.len = start;
            *column = x;
            *row = y;
            return 1;
        }
    }
    return 0;
}

void zq_hTermMove(int32_t column, int32_t row)
{
    send( "\033[%d;%dH", (int)row, (int)column );
}

void zq_hTermShowCursor(int show)
{
    keepwayback();
    cursorhidden = !show;
    send( show ? "\033[?25h" : "\033[?25l" );
}

// The dialect's colours count blue, green, red; terminals count the other way round.
void zq_hTermColor(int32_t foreground, int32_t background)
{
    static const uint8_t order[] = { 0, 4, 2, 6, 1, 5, 3, 7 };
    enum { NORMAL = 30, BRIGHT = 90, TO_BACKGROUND = 10 };
    keepwayback();
    colored = 1;
    send( "\033[%d;%dm", (foreground & 8 ? BRIGHT : NORMAL) + order[foreground & 7],
          (background & 8 ? BRIGHT : NORMAL) + TO_BACKGROUND + order[background & 7] );
}

void zq_hTermClear(int32_t top, int32_t bottom)
{
    if( top == 0 ) {
        send( "\033[H\033[2J" );
        return;
    }
    for( int32_t row = top; row <= bottom; row++ ) {
        send( "\033[%d;1H\033[2K", (int)row );
    }
    zq_hTermMove( 1, top );
}

void zq_hTermScrollArea(int32_t top, int32_t bottom)
{
    keepwayback();
    areaset = top != 0;
    if( top == 0 ) {
        send( "\033[r" );
    } else {
        send( "\033[%d;%dr\033[%d;1H", (int)top, (int)bottom, (int)top );
    }
}

// The stream's lock takes half of a short PRINT's time.
size_t zq_hTermWrite(const char *text, size_t len)
{
    return __libc_single_threaded ? fwrite_unlocked( text, 1, len, stdout ) : fwrite( text, 1, len, stdout );
}

size_t zq_hTermWriteUtf8(const char *text, size_t len)
{
    return zq_hTermWrite( text, len );
}
