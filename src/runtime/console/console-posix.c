// The terminal on Linux: ANSI sequences out, raw keys in.
#include <ctype.h>
#include <errno.h>
#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <stdarg.h>
#include <stdio.h>
#include <stdio_ext.h>
#include <sys/eventfd.h>
#include <sys/ioctl.h>
#include <sys/single_threaded.h>
#include <termios.h>
#include <time.h>
#include <unistd.h>
#include "console/console.h"
#include "console/keys.h"
#include "files/file.h"
#include "text/string.h"
#include "threads/lock.h"

enum { STREAM_BUFFER = 1 << 16 };

void zq_hStreamsStart(void)
{
    static char buffer[STREAM_BUFFER];
    if( !isatty( STDOUT_FILENO ) ) {
        setvbuf( stdout, buffer, _IOFBF, sizeof buffer );
    }
}

void zq_hStreamsHold(void)
{
    int fd;
    do {
        fd = open( "/dev/null", O_RDWR );
    } while( fd >= 0 && fd <= STDERR_FILENO );
    close( fd );
}

int zq_hStreamWaits(void)
{
    return __fpending( stdout ) > 0;
}

int zq_hStreamLost(void)
{
    return ferror( stdout ) && fcntl( STDOUT_FILENO, F_GETFD ) != -1;
}

static int beganatterminal(void)
{
    static int known, terminal;
    if( !known ) {
        terminal = isatty( STDIN_FILENO );
        known = 1;
    }
    return terminal;
}

// The program may have put something else in its place. A terminal that has gone is still one.
int zq_hTermInput(void)
{
    return beganatterminal() && (isatty( STDIN_FILENO ) || errno == EIO);
}

int zq_hTermOutput(void)
{
    return isatty( STDOUT_FILENO );
}

// In milliseconds
static double now(void)
{
    struct timespec t;
    clock_gettime( CLOCK_MONOTONIC, &t );
    return (double)t.tv_sec * 1e3 + (double)t.tv_nsec / 1e6;
}

// ---------------------------------------------------------------------------- the way back

// What the program has changed and its end undoes.
static struct termios linemode;
static int raw, cursorhidden, colored, areaset;
static int lent;                // > 0: the shell has it back, or the program that RUN has started

static void sequence(const char *text)
{
    ssize_t written = write( STDOUT_FILENO, text, strlen( text ) );
    (void)written;
}

// In the background, a program that reads the terminal or changes its mode is stopped.
static int isinfront(int terminal)
{
    pid_t group = tcgetpgrp( terminal );
    return group == -1 || group == getpgrp();       // -1: there, nobody stops programs
}

static int isforeground(void)
{
    return isinfront( STDIN_FILENO );
}

// Asked before each look for keys; where it says no, somebody may look again later.
static int mayread(void)
{
    return !lent && isforeground();
}

// Reading stops a program in the background until that comes to the front; so does this, and waits for nothing else.
// But if a command of this program is in front, such as a shell, both would lose the terminal: nobody stops then. That
// is asked behind the first question, since a command may begin at any moment.
static int comestofront(void)
{
    return isforeground() || zq_hKeysCommand() || (tcdrain( STDIN_FILENO ) == 0 && isforeground());
}

// One thread at a time changes the terminal. The program's end waits for a change that has begun, and none begins behind
// it: it has the last word, though other threads go on. A signal may bring it amid a change of the same thread, which
// then never goes on; or amid a PRINT, so a change must not wait for the C library's locks.
static uintptr_t changer;       // the thread, or 0

// A terminal that Ctrl+S has stopped takes no text, and a fork may have left the other thread behind: nobody waits for
// that longer than so many milliseconds.
enum { PATIENCE = 1000 };

// False: another thread has the place.
static int take(uintptr_t *place)
{
    uintptr_t other = 0, self = (uintptr_t)zq_hThread();
    return __atomic_compare_exchange_n( place, &other, self, 0, __ATOMIC_ACQUIRE, __ATOMIC_RELAXED ) || other == self;
}

static void beginchange(void)
{
    double end = now() + PATIENCE;
    while( !take( &changer ) && now() < end ) {
        poll( NULL, 0, 1 );
    }
}

static void endchange(void)
{
    __atomic_store_n( &changer, 0, __ATOMIC_RELEASE );
}

static int giveslines(int terminal)
{
    struct termios mode;
    return tcgetattr( terminal, &mode ) == 0 && (mode.c_lflag & ICANON);
}

// A program and its libraries share the terminal, but have a runtime each. So a mode for keys says itself what it
// lacks, by flags that do nothing where there are no lines, and whoever needs lines brings it back.
enum { LACKS_LINES = XCASE, LACKS_ECHO = ECHOPRT, LACKS_FLOW = ECHONL, LACKS = LACKS_LINES | LACKS_ECHO | LACKS_FLOW };

static struct termios withoutlines(struct termios mode, int takesflow)
{
    tcflag_t local = mode.c_lflag, flow = takesflow ? mode.c_iflag & IXON : 0;
    mode.c_lflag |= (local & ICANON ? LACKS_LINES : 0) | (local & ECHO ? LACKS_ECHO : 0) | (flow ? LACKS_FLOW : 0);
    mode.c_lflag &= ~(tcflag_t)(ICANON | ECHO);
    mode.c_iflag &= ~flow;
    mode.c_cc[VMIN] = 1;        // VTIME does nothing then
    return mode;
}

static struct termios withlines(struct termios mode)
{
    tcflag_t lacks = mode.c_lflag & ICANON ? 0 : mode.c_lflag & LACKS;
    mode.c_lflag |= (lacks & LACKS_LINES ? ICANON : 0) | (lacks & LACKS_ECHO ? ECHO : 0);
    mode.c_lflag &= ~lacks;
    mode.c_iflag |= lacks & LACKS_FLOW ? IXON : 0;
    return mode;
}

// Another program, the shell, or a library may have changed it.
static void followmode(void)
{
    struct termios mode;
    if( tcgetattr( STDIN_FILENO, &mode ) != 0 ) {
        return;
    }
    if( mode.c_lflag & ICANON ) {
        raw = 0;
    } else if( !raw && (mode.c_lflag & LACKS) ) {
        linemode = withlines( mode );
        raw = 1;
    }
}

static void bringback(int terminal)
{
    if( isinfront( terminal ) ) {
        tcsetattr( terminal, TCSANOW, &linemode );
        raw = 0;
    }
}

static void endrawmode(void)
{
    if( zq_hTermInput() ) {
        followmode();
        if( raw ) {
            bringback( STDIN_FILENO );
        }
    } else if( raw ) {                              // the program has put something else there
        int terminal = open( "/dev/tty", O_RDWR | O_CLOEXEC );
        if( !giveslines( terminal ) ) {
            bringback( terminal );
        }
        close( terminal );
    }
}

// A signal may call it at any moment: nothing here goes through the C library's streams.
static void endterminal(int isstopped)
{
    beginchange();
    lent++;
    if( isstopped ) {
        followmode();                   // a library's handler stands for its program's, too, and the other way round
    }
    if( raw ) {                         // others are not this runtime's
        endrawmode();
    }
    if( areaset ) {
        sequence( "\0337\033[r\0338" );  // the cursor keeps its place
    }
    if( colored ) {
        sequence( "\033[0m" );
    }
    if( cursorhidden ) {
        sequence( "\033[?25h" );
    }
    endchange();
}

void zq_hTermEnd(void)
{
    endterminal( 0 );
}

// The signal that stops the program still ends it, but not before: another thread may get one meanwhile, and leaves the
// end to the first.
static void onstop(int number)
{
    static uintptr_t ender;
    if( take( &ender ) ) {
        endterminal( 1 );
    } else {
        poll( NULL, 0, 2 * PATIENCE );  // that one has brought the mode back by then, even if it can't go on
    }
    signal( number, SIG_DFL );
    raise( number );
}

static const int stops[] = { SIGHUP, SIGINT, SIGQUIT, SIGTERM, SIGPIPE, SIGABRT, SIGSEGV, SIGBUS, SIGFPE, SIGILL };

// To be called before the terminal is changed. Signals that the program or its caller has already
// decided about stay as they are.
static void keepwayback(void)
{
    static int done;
    for( size_t i = 0; !done && i < sizeof stops / sizeof *stops; i++ ) {
        struct sigaction old, action = { .sa_handler = onstop };
        if( sigaction( stops[i], NULL, &old ) == 0 && old.sa_handler == SIG_DFL ) {
            sigaction( stops[i], &action, NULL );
        }
    }
    done = 1;                   // not before: another thread goes on then
}

// ---------------------------------------------------------------------------- keys

// What was read and belongs to the next reader: INKEY and INPUT get it first.
enum { TYPED_MAX = 4096 };      // as many as wait in a terminal
static struct {
    char   keys[TYPED_MAX + 1];
    size_t len, next;
    size_t met;                 // from next up to there, each key has ended a SLEEP
    size_t shown;               // up to there, the terminal has shown them; more than len: some are still to be read
} typed;
static ZQLOCK lock;             // of them and the mode; free while somebody waits for a key

// Those of the terminal: another standard input has taken its place, or they come first.
static int istyped(void)
{
    return typed.next < typed.len && zq_hTermInput();
}

// INKEY gives the bytes of a character one by one. So what is left when somebody takes keys ends a SLEEP again: a loop
// with both gets everything in time.
static void takekeys(size_t len)
{
    typed.next += len;
    typed.met = typed.next;
}

// The C library reads lines that were typed ahead in one piece, and keeps those that nobody has taken.
static size_t buffered(void)
{
    return (size_t)(stdin->_IO_read_end - stdin->_IO_read_ptr);
}

const char *zq_hStreamAhead(size_t *len)
{
    *len = __libc_single_threaded ? buffered() : 0;
    return stdin->_IO_read_ptr;
}

// INKEY and GETKEY give Ctrl+S and Ctrl+Q. In a program that has neither, these halt its output as in all others.
static int takesflowkeys;

static void changetoraw(void)
{
    if( lent || tcgetattr( STDIN_FILENO, &linemode ) != 0 ) {
        return;
    }
    linemode = withlines( linemode );    // a library's thread may have been faster
    struct termios keys = withoutlines( linemode, takesflowkeys );
    raw = 1;                    // first: a signal may come right behind the change
    tcsetattr( STDIN_FILENO, TCSANOW, &keys );
    int unread = 0;             // a line that was begun, too
    ioctl( STDIN_FILENO, FIONREAD, &unread );
    typed.shown = typed.len + buffered() + (size_t)unread;
}

static void rawmode(void)
{
    followmode();
    if( !raw ) {
        keepwayback();
        beginchange();
        changetoraw();
        endchange();
    }
}

void zq_hTermLineMode(void)
{
    zq_hLock( &lock );
    endrawmode();
    zq_hUnlock( &lock );
}

void zq_hTermLend(int begins)
{
    zq_hLock( &lock );
    beginchange();
    lent += begins ? 1 : -1;
    endrawmode();
    endchange();
    zq_hUnlock( &lock );
}

static double quiet;            // when somebody looked last and no key was waiting

static int isready(int32_t milliseconds)
{
    struct pollfd input = { .fd = STDIN_FILENO, .events = POLLIN };
    if( buffered() > 0 || poll( &input, 1, 0 ) > 0 ) {
        return 1;
    }
    int ready = milliseconds != 0 && poll( &input, 1, milliseconds ) > 0;
    if( typed.next == typed.len ) {
        quiet = now();
    }
    return ready;
}

int zq_hTermLost(void)
{
    struct termios mode;
    return tcgetattr( STDIN_FILENO, &mode ) != 0;
}

// One byte more for the next reader; false when there is none in time.
static int readmore(int32_t milliseconds)
{
    if( typed.next > 0 ) {
        typed.met -= typed.next;
        typed.shown = typed.shown > typed.next ? typed.shown - typed.next : 0;
        typed.len -= typed.next;
        memmove( typed.keys, typed.keys + typed.next, typed.len );
        typed.next = 0;
    }
    if( typed.len == TYPED_MAX || !isready( milliseconds ) ) {
        return 0;
    }
    char *to = typed.keys + typed.len;
    if( buffered() > 0 || !raw ) {
        size_t count = fread( to, 1, 1, stdin );
        typed.len += count;
        typed.shown = raw ? typed.shown : typed.len;
        return count == 1;
    }
    ssize_t found = read( STDIN_FILENO, to, 1 );
    typed.len += found == 1;
    return found == 1;
}

// The byte so many behind the next one, without taking it.
static int peek(size_t behind, int32_t milliseconds)
{
    int isthere = typed.next + behind < typed.len || readmore( milliseconds );
    return isthere ? (unsigned char)typed.keys[typed.next + behind] : ZQ_KEY_NONE;
}

void zq_hTermToFront(void)
{
    comestofront();
    zq_hLock( &lock );
    followmode();               // a library may have read a line
    zq_hUnlock( &lock );
}

// Nothing tells that the shell has brought the program to the front, or that another one has changed the mode: both are
// asked again after so many milliseconds. What was typed meanwhile has been shown, but is not lost.
enum { MODE_LASTS = 100 };

static int iskeyready(void)
{
    static double asked;
    int isthere = typed.next < typed.len;
    if( !beganatterminal() || (raw && !isthere && !isready( 0 ) && quiet - asked < MODE_LASTS) ) {
        return 0;               // INKEY in a loop: one question to the system is enough
    }
    asked = quiet;
    if( !zq_hTermInput() || !mayread() ) {
        return 0;
    }
    rawmode();
    return isthere || isready( 0 );
}

static int bell = -1;

void zq_hTermBell(int rings)
{
    if( bell == -1 ) {
        zq_hStreamsHold();
        bell = eventfd( 0, EFD_CLOEXEC | EFD_NONBLOCK );
    }
    uint64_t count = 1;
    ssize_t moved = rings ? write( bell, &count, sizeof count ) : read( bell, &count, sizeof count );
    (void)moved;
}

void zq_hTermLeave(void)
{
    for( size_t i = 0; i < sizeof stops / sizeof *stops; i++ ) {
        struct sigaction now;
        if( sigaction( stops[i], NULL, &now ) == 0 && now.sa_handler == onstop ) {
            signal( stops[i], SIG_DFL );
        }
    }
    close( bell );
}

void zq_hTermWait(int32_t *milliseconds, int input)
{
    double begin = now();
    int isterminal = zq_hTermInput() && !zq_hTermLost();        // tells its end, whoever reads it
    int reads = input && mayread();
    int isshort = *milliseconds >= 0 && *milliseconds < MODE_LASTS;
    struct pollfd events[] = {
        { .fd = bell, .events = POLLIN },
        { .fd = reads || isterminal ? STDIN_FILENO : -1, .events = reads ? POLLIN : 0 },
    };
    poll( events, sizeof events / sizeof *events, isterminal && !isshort ? MODE_LASTS : *milliseconds );
    quiet = now();
    if( *milliseconds > 0 ) {
        double passed = now() - begin;  // whole ones count: a pause is never too short
        *milliseconds = passed < *milliseconds ? *milliseconds - (int32_t)passed : 0;
    }
}

int zq_hStreamReady(void)
{
    return isready( 0 );
}

// As much of the next line as there is
static size_t taketyped(char *to)
{
    const char *from = typed.keys + typed.next;
    size_t len = typed.len - typed.next;
    const char *end = memchr( from, '\n', len );
    len = end ? (size_t)(end + 1 - from) : len;
    memcpy( to, from, len );
    takekeys( len );
    return len;
}

static size_t ownline(char **block, size_t *room)
{
    char keys[TYPED_MAX];
    zq_hTermLineMode();
    size_t ahead = istyped() ? taketyped( keys ) : 0;
    int ended = ahead > 0 && keys[ahead - 1] == '\n';
    ssize_t got = ended ? 0 : getline( block, room, stdin );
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

enum { CODE_ESCAPE = 27, CODE_DELETE = 127, CODE_BACKSPACE = 8 };
enum {
    SEQUENCE_WAIT = 25,         // milliseconds between two bytes of a key at most
    KEYS_APART = 60             // and between two keys at least
};

typedef struct {
    const char *sequence;       // after ESC
    uint8_t     scan;
} SEQUENCE;

static const SEQUENCE sequences[] = {
    { "[A", 72 },   { "[B", 80 },   { "[C", 77 },   { "[D", 75 },   { "[H", 71 },   { "[F", 79 },
    { "OA", 72 },   { "OB", 80 },   { "OC", 77 },   { "OD", 75 },   { "OH", 71 },   { "OF", 79 },
    { "[1~", 71 },  { "[4~", 79 },  { "[2~", 82 },  { "[3~", 83 },  { "[5~", 73 },  { "[6~", 81 },
    { "[7~", 71 },  { "[8~", 79 },
    { "OP", 59 },   { "OQ", 60 },   { "OR", 61 },   { "OS", 62 },
    { "[11~", 59 }, { "[12~", 60 }, { "[13~", 61 }, { "[14~", 62 }, { "[15~", 63 },
    { "[[A", 59 },  { "[[B", 60 },  { "[[C", 61 },  { "[[D", 62 },  { "[[E", 63 },
    { "[17~", 64 }, { "[18~", 65 }, { "[19~", 66 }, { "[20~", 67 }, { "[21~", 68 },
    { "[23~", 133 }, { "[24~", 134 },
};

// A character's bytes may come one by one, too.
static size_t charlength(size_t at)
{
    size_t len = 1, size;
    while( (size = zq_hCharSize( typed.keys + typed.next + at, len, ZQ_ENC_UTF8 )) > len
           && peek( at + len, SEQUENCE_WAIT ) != ZQ_KEY_NONE ) {
        len++;
    }
    return size < len ? size : len;
}

// How many bytes belong to the ESC in front of them if they are one key with it: a sequence such as [1;5D, or with Alt
// a character or another key's sequence.
static size_t lengthbehind(size_t at, int isalt)
{
    int first = peek( at, SEQUENCE_WAIT ), c;
    size_t len = 1;
    switch( first ) {
    case ZQ_KEY_NONE:
        return 0;
    case CODE_ESCAPE:
        len = isalt ? 0 : lengthbehind( at + 1, 1 );
        return len > 1 ? 1 + len : 0;
    case '[':
    case 'O':
        while( ((c = peek( at + len, SEQUENCE_WAIT )) >= '0' && c <= '?') || (c == '[' && len == 1) ) {
            len++;
        }
        return c > ' ' && c < CODE_DELETE ? len + 1 : 1;
    default:
        return charlength( at );
    }
}

enum { KEY_WITHOUT_CODE = ZQ_KEY_NONE - 1 };

// The key of an ESC and what stands behind it, and how much of that. Alt+a sends what Escape and then a do: they are
// two keys when there was time for two.
static int32_t escapedkey(size_t at, size_t *len)
{
    int isone = now() - quiet < KEYS_APART;
    *len = lengthbehind( at, 0 );
    const char *text = typed.keys + typed.next + at;
    for( size_t i = 0; i < sizeof sequences / sizeof *sequences; i++ ) {
        if( strlen( sequences[i].sequence ) == *len && memcmp( text, sequences[i].sequence, *len ) == 0 ) {
            return ZQ_KEY_EXTENDED + 256 * sequences[i].scan;
        }
    }
    int issequence = *len > 1 && *text == '[';      // which nobody types
    if( *len == 0 || !(isone || issequence) ) {
        *len = 0;
        return CODE_ESCAPE;
    }
    return KEY_WITHOUT_CODE;
}

// The key so many bytes behind the next one, and its length.
static int32_t keyat(size_t at, size_t *len)
{
    int32_t c = peek( at, 0 );
    size_t behind = 0;
    if( c == CODE_ESCAPE ) {
        c = escapedkey( at + 1, &behind );
    }
    *len = 1 + behind;
    switch( c ) {
    case CODE_DELETE: return CODE_BACKSPACE;
    case '\n':        return '\r';
    default:          return c;
    }
}

int32_t zq_hTermKey(void)
{
    int32_t key = KEY_WITHOUT_CODE;
    zq_hLock( &lock );
    if( !takesflowkeys ) {
        takesflowkeys = 1;
        endrawmode();           // a SLEEP may have begun it
    }
    while( key == KEY_WITHOUT_CODE && iskeyready() ) {
        size_t len;
        key = keyat( 0, &len );
        if( key != ZQ_KEY_NONE ) {
            takekeys( len );
        }
    }
    zq_hUnlock( &lock );
    return key != KEY_WITHOUT_CODE ? key : ZQ_KEY_NONE;
}

static int meetkey(void)
{
    size_t len;
    if( !iskeyready() ) {
        return 0;
    }
    size_t met = typed.met - typed.next;
    if( met == TYPED_MAX ) {            // nobody takes them: the last ones count
        typed.next++;
        met--;
    }
    int isnew = keyat( met, &len ) != ZQ_KEY_NONE;
    if( isnew ) {
        typed.met = typed.next + met + (len > 1 ? len : charlength( met ));
    }
    return isnew;
}

int zq_hTermKeyMeet(void)
{
    zq_hLock( &lock );
    int isnew = meetkey();
    zq_hUnlock( &lock );
    return isnew;
}

// ---------------------------------------------------------------------------- lines beside other threads

// While a line is typed, another thread may ask for keys, or where the cursor is. That takes the line out of the
// system's hands, letter by letter, and it can't go on with it. So from there on the line is edited here, as the
// system would. Until then it does that itself, and each of its lines comes in one piece.
typedef struct {
    ZQTEXT text;
    size_t sent;                // by Ctrl+D: it can't be taken back, and the next one ends the line
} TYPEDLINE;

enum {
    LINE_END  = ZQ_KEY_NONE - 1,        // there will be no more
    KEY_SHOWN = 1 << 16,                // the system has edited it
    KEY_SENDS = 1 << 17                 // Ctrl+D
};

static int iscontrol(int32_t key, int which)
{
    return linemode.c_cc[which] != _POSIX_VDISABLE && key == linemode.c_cc[which];
}

// Ctrl+S or Ctrl+Q, which the system keeps out of its lines
static int isflowkey(int32_t key)
{
    return (linemode.c_iflag & IXON) && (iscontrol( key, VSTOP ) || iscontrol( key, VSTART ));
}

// The next one of a line, and its length; those without a character are left out.
static int32_t linekey(size_t *len)
{
    followmode();
    while( typed.next < typed.len || isready( 0 ) ) {
        int32_t key = peek( 0, 0 );
        *len = 1;
        if( key == ZQ_KEY_NONE ) {
            return LINE_END;
        }
        if( typed.next < typed.shown ) {
            return key ? key | KEY_SHOWN : KEY_SENDS;       // the system keeps it as a zero
        }
        if( iscontrol( key, VEOF ) ) {
            return KEY_SENDS;
        }
        key = keyat( 0, len );
        if( key >= 0 && key <= ZQ_KEY_EXTENDED && !isflowkey( key ) ) {
            return key == '\r' ? '\n' : key;
        }
        takekeys( *len );
    }
    return ZQ_KEY_NONE;
}

// Takes it, or only an end.
static int32_t lookforline(int takes)
{
    size_t len;
    if( !comestofront() ) {
        return LINE_END;
    }
    zq_hLock( &lock );
    int32_t key = mayread() ? linekey( &len ) : ZQ_KEY_NONE;
    int isend = key == KEY_SENDS;
    if( key >= 0 && (takes || isend) ) {
        takekeys( len );
    }
    zq_hUnlock( &lock );
    return isend && !takes ? LINE_END : key;
}

static int32_t takelinekey(ZQWANT want)
{
    (void)want;
    return lookforline( 1 );
}

static int32_t findlinekey(ZQWANT want)
{
    (void)want;
    return lookforline( 0 );
}

static void show(const char *text)
{
    if( linemode.c_lflag & ECHO ) {
        ssize_t written = write( zq_hTermOutput() ? STDOUT_FILENO : STDIN_FILENO, text, strlen( text ) );
        (void)written;
    }
}

static void add(TYPEDLINE *line, char c)
{
    zq_hTextRoom( &line->text, 1 );
    line->text.at[line->text.len++] = c;
}

static int isinvisible(unsigned char c)
{
    return c < ' ' && c != '\t' && c != '\n';
}

static void addshown(TYPEDLINE *line, char c)
{
    char control[] = { '^', (char)(c + '@'), 0 }, character[] = { c, 0 };
    add( line, c );
    show( isinvisible( c ) ? control : c == '\t' ? " " : character );
}

// Where the last character begins
static size_t lastof(const TYPEDLINE *line)
{
    size_t at = line->text.len;
    while( at > line->sent && (line->text.at[--at] & 0xc0) == 0x80 ) {
    }
    return at;
}

static void eraselast(TYPEDLINE *line)
{
    if( line->text.len > line->sent ) {
        line->text.len = lastof( line );
        show( isinvisible( line->text.at[line->text.len] ) ? "\b\b  \b\b" : "\b \b" );
    }
}

static int endswithword(const TYPEDLINE *line)
{
    unsigned char c = (unsigned char)line->text.at[lastof( line )];
    return c > CODE_DELETE || isalnum( c ) || c == '_';
}

static void eraseword(TYPEDLINE *line)
{
    while( line->text.len > line->sent && !endswithword( line ) ) {
        eraselast( line );
    }
    while( line->text.len > line->sent && endswithword( line ) ) {
        eraselast( line );
    }
}

// False: the line has ended.
static int typekey(TYPEDLINE *line, int32_t key)
{
    if( key < 0 ) {
        return 0;
    }
    if( key & KEY_SHOWN ) {
        add( line, (char)key );
    } else if( key == KEY_SENDS ) {
        int isagain = line->sent == line->text.len;
        line->sent = line->text.len;
        return !isagain;
    } else if( key == CODE_BACKSPACE || iscontrol( key, VERASE ) ) {
        eraselast( line );
    } else if( iscontrol( key, VWERASE ) ) {
        eraseword( line );
    } else if( iscontrol( key, VKILL ) ) {
        while( line->text.len > line->sent ) {
            eraselast( line );
        }
    } else {
        addshown( line, (char)key );
    }
    return (char)key != '\n';
}

static ZQLOCK whole;             // one line after the other

static size_t sharedline(char **block, size_t *room)
{
    TYPEDLINE line = { .text = { .at = *block, .room = *room } };
    zq_hLock( &whole );
    while( typekey( &line, zq_hKeysWait( takelinekey, ZQ_WANT_LINE, -1 ) ) ) {
    }
    zq_hUnlock( &whole );
    *block = line.text.at;
    *room = line.text.room;
    return line.text.len;
}

static int sharedmore(void)
{
    zq_hLock( &whole );
    int more = zq_hKeysWait( findlinekey, ZQ_WANT_LINE, -1 ) >= 0;
    zq_hUnlock( &whole );
    return more;
}

// ---------------------------------------------------------------------------- lines

static int isshared(void)
{
    return zq_hThreaded && !__libc_single_threaded && zq_hTermInput();
}

size_t zq_hStreamLine(char **block, size_t *room)
{
    return isshared() ? sharedline( block, room ) : ownline( block, room );
}

int zq_hStreamMore(void)
{
    if( isshared() ) {
        return sharedmore();
    }
    zq_hTermLineMode();
    return istyped() || ungetc( getc( stdin ), stdin ) != EOF;
}

// ---------------------------------------------------------------------------- the screen

enum { SEQUENCE_MAX = 40 };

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
static int readanswer(int32_t *column, int32_t *row)
{
    enum { ANSWER_WAIT = 200 };
    for( size_t start = 0; readmore( ANSWER_WAIT ); ) {
        char last = typed.keys[typed.len - 1];
        int x, y;
        if( last == CODE_ESCAPE ) {
            start = typed.len - 1;
        }
        typed.keys[typed.len] = 0;
        if( last == 'R' && sscanf( typed.keys + start, "\033[%d;%dR", &y, &x ) == 2 ) {
            typed.len = start;
            *column = x;
            *row = y;
            return 1;
        }
    }
    return 0;
}

int zq_hTermCursor(int32_t *column, int32_t *row)
{
    if( !zq_hTermInput() || !mayread() ) {
        return 0;
    }
    int found = 0;
    zq_hLock( &lock );
    rawmode();
    if( raw ) {                 // otherwise the answer would be shown, and stay for the shell
        send( "\033[6n" );
        found = readanswer( column, row );
    }
    zq_hUnlock( &lock );
    zq_hKeysLeft();             // what was typed before the answer
    return found;
}

void zq_hTermMove(int32_t column, int32_t row)
{
    send( "\033[%d;%dH", (int)row, (int)column );
}

// With what the program's end needs to know of it
static void change(int *what, int value, const char *text)
{
    fflush( stdout );
    keepwayback();
    beginchange();
    if( !lent ) {
        *what = value;
        sequence( text );
    }
    endchange();
}

void zq_hTermShowCursor(int show)
{
    change( &cursorhidden, !show, show ? "\033[?25h" : "\033[?25l" );
}

// The dialect's colours count blue, green, red; terminals count the other way round.
void zq_hTermColor(int32_t foreground, int32_t background)
{
    static const uint8_t order[] = { 0, 4, 2, 6, 1, 5, 3, 7 };
    enum { NORMAL = 30, BRIGHT = 90, TO_BACKGROUND = 10 };
    char text[SEQUENCE_MAX];
    snprintf( text, sizeof text, "\033[%d;%dm", (foreground & 8 ? BRIGHT : NORMAL) + order[foreground & 7],
              (background & 8 ? BRIGHT : NORMAL) + TO_BACKGROUND + order[background & 7] );
    change( &colored, 1, text );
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
    char text[SEQUENCE_MAX] = "\033[r";
    if( top != 0 ) {
        snprintf( text, sizeof text, "\033[%d;%dr\033[%d;1H", (int)top, (int)bottom, (int)top );
    }
    change( &areaset, top != 0, text );
}

// The stream's lock takes half of a short PRINT's time.
size_t zq_hTermWrite(const char *text, size_t len)
{
    return __libc_single_threaded ? fwrite_unlocked( text, 1, len, stdout ) : fwrite( text, 1, len, stdout );
}

int zq_hTermMayWait(void)
{
    return 1;
}

size_t zq_hTermWriteUtf8(const char *text, size_t len)
{
    return zq_hTermWrite( text, len );
}
