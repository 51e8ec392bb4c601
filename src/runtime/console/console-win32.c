// The console of Windows.
#include <windows.h>
#include <conio.h>
#include <stdio.h>
#include <stdlib.h>
#include "console/console.h"
#include "console/keys.h"
#include "files/file.h"
#include "text/string.h"
#include "threads/lock.h"

enum { STREAM_BUFFER = 1 << 16 };

void zq_hStreamsStart(void)
{
    static char buffer[STREAM_BUFFER];
    if( !zq_hTermOutput() ) {
        setvbuf( stdout, buffer, _IOFBF, sizeof buffer );
    }
}

int zq_hStreamWaits(void)
{
    return 1;                   // the C library does not tell
}

// Programs without a console have no such file.
int zq_hStreamLost(void)
{
    return ferror( stdout ) && fileno( stdout ) >= 0;
}

// The null device counts as a terminal for the C library, but has no mode.
static int isconsole(DWORD which)
{
    DWORD mode;
    return GetConsoleMode( GetStdHandle( which ), &mode ) != 0;
}

static int beganatterminal(void)
{
    static int known, terminal;
    if( !known ) {
        terminal = isconsole( STD_INPUT_HANDLE );
        known = 1;
    }
    return terminal;
}

// The program may have put something else in its place.
int zq_hTermInput(void)
{
    return beganatterminal() && isconsole( STD_INPUT_HANDLE );
}

int zq_hTermOutput(void)
{
    return isconsole( STD_OUTPUT_HANDLE );
}

// ---------------------------------------------------------------------------- keys

void zq_hTermLineMode(void)
{
}

void zq_hTermLend(int begins)
{
    (void)begins;
}

void zq_hTermToFront(void)
{
}

int zq_hTermLost(void)
{
    return 0;
}

// Keys stay in the console until they are taken: INPUT shows them.
static ZQLOCK lock;
static DWORD met;                       // how many of them have ended a SLEEP

// Those that only change others give no key, nor does it when one goes up.
static int iskey(const INPUT_RECORD *event)
{
    static const WORD changers[] = { VK_SHIFT, VK_CONTROL, VK_MENU, VK_CAPITAL, VK_NUMLOCK, VK_SCROLL, VK_LWIN, VK_RWIN };
    const KEY_EVENT_RECORD *key = &event->Event.KeyEvent;
    if( event->EventType != KEY_EVENT || !key->bKeyDown ) {
        return 0;
    }
    for( size_t i = 0; i < sizeof changers / sizeof *changers; i++ ) {
        if( key->wVirtualKeyCode == changers[i] ) {
            return 0;
        }
    }
    return 1;
}

static DWORD countkeys(void)
{
    HANDLE console = GetStdHandle( STD_INPUT_HANDLE );
    DWORD room, count = 0, found = 0;
    if( !GetNumberOfConsoleInputEvents( console, &room ) || room == 0 ) {
        return 0;
    }
    INPUT_RECORD *events = zq_hAlloc( room * sizeof *events );
    PeekConsoleInputW( console, events, room, &count );
    for( DWORD i = 0; i < count; i++ ) {
        found += (DWORD)iskey( &events[i] );
    }
    free( events );
    return found;
}

int zq_hTermKeyMeet(void)
{
    if( !zq_hTermInput() ) {
        return 0;
    }
    zq_hLock( &lock );
    DWORD count = countkeys();
    int isnew = count > met;
    met = isnew ? met + 1 : count;
    zq_hUnlock( &lock );
    return isnew;
}

static HANDLE bell;

void zq_hTermBell(int rings)
{
    if( !bell ) {
        bell = CreateEventW( NULL, TRUE, FALSE, NULL );
    }
    if( rings ) {
        SetEvent( bell );
    } else {
        ResetEvent( bell );
    }
}

// The console ends a wait as long as it holds anything. False: there is a key that somebody has left there.
static int isempty(HANDLE console)
{
    INPUT_RECORD event;
    DWORD count;
    while( PeekConsoleInputW( console, &event, 1, &count ) && count > 0 ) {
        if( iskey( &event ) ) {
            return 0;
        }
        ReadConsoleInputW( console, &event, 1, &count );
    }
    return 1;
}

// _getch gives a special key in two halves, and the first one is a letter in many code pages, too.
static int isletter(HANDLE console)
{
    INPUT_RECORD event;
    DWORD count;
    return !isempty( console ) && PeekConsoleInputA( console, &event, 1, &count )
        && event.Event.KeyEvent.uChar.AsciiChar != 0;
}

int32_t zq_hTermKey(void)
{
    int32_t key = ZQ_KEY_NONE;
    zq_hLock( &lock );
    if( beganatterminal() && _kbhit() && zq_hTermInput() ) {
        int letter = isletter( GetStdHandle( STD_INPUT_HANDLE ) );
        key = (uint8_t)_getch();
        if( !letter && (key == 0 || key == 0xe0) ) {
            key = ZQ_KEY_EXTENDED + 256 * (uint8_t)_getch();
        }
        met = 0;                        // the others end one again
    }
    zq_hUnlock( &lock );
    return key;
}

void zq_hTermWait(int32_t *milliseconds, int input)
{
    enum { STEP = 10 };
    DWORD begin = GetTickCount(), longest = *milliseconds < 0 ? INFINITE : (DWORD)*milliseconds;
    HANDLE events[] = { bell, GetStdHandle( STD_INPUT_HANDLE ) };
    int both = input && zq_hTermInput() && isempty( events[1] );
    if( input && !both && longest > STEP ) {
        longest = STEP;                 // there is nothing to wait for that would tell
    }
    WaitForMultipleObjects( both ? 2 : 1, events, FALSE, longest );
    if( *milliseconds > 0 ) {
        DWORD passed = GetTickCount() - begin;
        *milliseconds = passed < (DWORD)*milliseconds ? *milliseconds - (int32_t)passed : 0;
    }
}

int zq_hStreamReady(void)
{
    HANDLE input = GetStdHandle( STD_INPUT_HANDLE );
    DWORD waiting;
    if( stdin->_cnt > 0 || GetFileType( input ) != FILE_TYPE_PIPE ) {
        return 1;
    }
    return !PeekNamedPipe( input, NULL, 0, NULL, &waiting, NULL ) || waiting > 0;
}

const char *zq_hStreamAhead(size_t *len)
{
    int istaken = zq_hThreaded && zq_hThreaded != ZQ_CALLED_BY_THREADS;     // most plug-ins read in one thread
    *len = !istaken && stdin->_cnt > 0 ? (size_t)stdin->_cnt : 0;
    return stdin->_ptr;
}

// ---------------------------------------------------------------------------- the screen

static HANDLE screen(void)
{
    fflush( stdout );
    return GetStdHandle( STD_OUTPUT_HANDLE );
}

void zq_hTermSize(int32_t *columns, int32_t *rows)
{
    CONSOLE_SCREEN_BUFFER_INFO info;
    if( GetConsoleScreenBufferInfo( screen(), &info ) ) {
        *columns = info.srWindow.Right - info.srWindow.Left + 1;
        *rows = info.srWindow.Bottom - info.srWindow.Top + 1;
    }
}

void zq_hTermResize(int32_t columns, int32_t rows)
{
    // The window may never be larger than the buffer: shrink it, size the buffer, grow it.
    SMALL_RECT least = { 0, 0, 0, 0 };
    SMALL_RECT window = { 0, 0, (SHORT)(columns - 1), (SHORT)(rows - 1) };
    HANDLE out = screen();
    SetConsoleWindowInfo( out, TRUE, &least );
    SetConsoleScreenBufferSize( out, (COORD){ (SHORT)columns, (SHORT)rows } );
    SetConsoleWindowInfo( out, TRUE, &window );
}

int zq_hTermCursor(int32_t *column, int32_t *row)
{
    CONSOLE_SCREEN_BUFFER_INFO info;
    if( !GetConsoleScreenBufferInfo( screen(), &info ) ) {
        return 0;
    }
    *column = info.dwCursorPosition.X - info.srWindow.Left + 1;
    *row = info.dwCursorPosition.Y - info.srWindow.Top + 1;
    return 1;
}

void zq_hTermMove(int32_t column, int32_t row)
{
    CONSOLE_SCREEN_BUFFER_INFO info;
    HANDLE out = screen();
    if( GetConsoleScreenBufferInfo( out, &info ) ) {
        COORD at = { (SHORT)(info.srWindow.Left + column - 1), (SHORT)(info.srWindow.Top + row - 1) };
        SetConsoleCursorPosition( out, at );
    }
}

// What the program has changed and its end undoes.
static int cursorhidden, colored;
static WORD firstcolors;

// Ctrl-C and a closed window end the program from another thread.
static BOOL WINAPI onstop(DWORD event)
{
    (void)event;
    zq_hTermEnd();
    return FALSE;
}

static void keepwayback(void)
{
    static int done;
    if( !done ) {
        done = 1;
        SetConsoleCtrlHandler( onstop, TRUE );
    }
}

void zq_hTermLeave(void)
{
    SetConsoleCtrlHandler( onstop, FALSE );
    CloseHandle( bell );
}

void zq_hTermShowCursor(int show)
{
    keepwayback();
    cursorhidden = !show;
    CONSOLE_CURSOR_INFO info;
    HANDLE out = screen();
    if( GetConsoleCursorInfo( out, &info ) ) {
        info.bVisible = show != 0;
        SetConsoleCursorInfo( out, &info );
    }
}

void zq_hTermColor(int32_t foreground, int32_t background)
{
    CONSOLE_SCREEN_BUFFER_INFO info;
    HANDLE out = screen();
    keepwayback();
    if( !colored && GetConsoleScreenBufferInfo( out, &info ) ) {
        firstcolors = info.wAttributes;
        colored = 1;
    }
    SetConsoleTextAttribute( out, (WORD)(foreground + 16 * background) );
}

void zq_hTermClear(int32_t top, int32_t bottom)
{
    CONSOLE_SCREEN_BUFFER_INFO info;
    HANDLE out = screen();
    if( !GetConsoleScreenBufferInfo( out, &info ) ) {
        return;
    }
    int first = top ? top - 1 : 0;
    int count = top ? bottom - top + 1 : info.srWindow.Bottom - info.srWindow.Top + 1;
    COORD start = { 0, (SHORT)(info.srWindow.Top + first) };
    DWORD cells = (DWORD)(count * info.dwSize.X), done;
    FillConsoleOutputCharacterA( out, ' ', cells, start, &done );
    FillConsoleOutputAttribute( out, info.wAttributes, cells, start, &done );
    SetConsoleCursorPosition( out, start );
}

// The rows that VIEW PRINT chose, from 0 in the window; no bottom: the whole screen. A console only
// scrolls as a whole, so text for an area is written row by row, and its rows are moved here.
enum { NO_BOTTOM = -1 };
static struct {
    int32_t top, bottom;
} area = { 0, NO_BOTTOM };

static void wrapatend(int wrap)
{
    DWORD mode;
    HANDLE out = screen();
    if( GetConsoleMode( out, &mode ) ) {
        mode &= ~(DWORD)ENABLE_WRAP_AT_EOL_OUTPUT;
        SetConsoleMode( out, wrap ? mode | ENABLE_WRAP_AT_EOL_OUTPUT : mode );
    }
}

void zq_hTermScrollArea(int32_t top, int32_t bottom)
{
    area.top = top ? top - 1 : 0;
    area.bottom = top ? bottom - 1 : NO_BOTTOM;
    wrapatend( top == 0 );
    zq_hTermMove( 1, area.top + 1 );
}

static void nextrow(void)
{
    CONSOLE_SCREEN_BUFFER_INFO info;
    HANDLE out = screen();
    if( !GetConsoleScreenBufferInfo( out, &info ) ) {
        return;
    }
    SMALL_RECT window = info.srWindow;
    COORD at = { window.Left, info.dwCursorPosition.Y };
    if( at.Y == window.Top + area.bottom ) {
        SMALL_RECT rows = { 0, (SHORT)(window.Top + area.top), (SHORT)(info.dwSize.X - 1), at.Y };
        COORD up = { 0, (SHORT)(rows.Top - 1) };
        CHAR_INFO blank = { .Char.AsciiChar = ' ', .Attributes = info.wAttributes };
        ScrollConsoleScreenBufferA( out, &rows, &rows, up, &blank );
    } else if( at.Y < window.Bottom ) {
        at.Y++;
    }
    SetConsoleCursorPosition( out, at );
}

// The console reads bytes in its own code page: text that has more characters goes there as it is.
typedef struct {
    const char  *text;
    const WCHAR *wide;                  // or null
} PRINTED;

static size_t put(PRINTED p, size_t from, size_t len)
{
    DWORD done = 0;
    if( p.wide ) {
        WriteConsoleW( screen(), p.wide + from, (DWORD)len, &done, NULL );
        return done;
    }
    return fwrite( p.text + from, 1, len, stdout );
}

static size_t lineend(PRINTED p, size_t from, size_t end)
{
    while( from < end && (p.wide ? p.wide[from] : p.text[from]) != '\n' ) {
        from++;
    }
    return from;
}

static size_t putrows(PRINTED p, size_t len)
{
    size_t done = 0;
    CONSOLE_SCREEN_BUFFER_INFO info;
    while( area.bottom != NO_BOTTOM && done < len && GetConsoleScreenBufferInfo( screen(), &info ) ) {
        size_t room = (size_t)(info.dwSize.X - info.dwCursorPosition.X);
        size_t full = len - done < room ? len : done + room;
        size_t end = lineend( p, done, full );
        if( put( p, done, end - done ) < end - done ) {
            return done;
        }
        int atend = end < full;         // a line's end stands there
        if( atend || end - done == room ) {
            nextrow();
        }
        done = end + (size_t)atend;
    }
    return done + put( p, done, len - done );
}

int zq_hTermMayWait(void)
{
    return 0;                   // wide text goes past the stream
}

size_t zq_hTermWrite(const char *text, size_t len)
{
    return putrows( (PRINTED){ text, NULL }, len );
}

size_t zq_hTermWriteUtf8(const char *text, size_t len)
{
    enum { PART = 1024 };               // twice the characters that PRINT encodes at a time
    WCHAR wide[PART];
    int count = MultiByteToWideChar( CP_UTF8, 0, text, (int)len, wide, PART );
    return count > 0 && putrows( (PRINTED){ NULL, wide }, (size_t)count ) == (size_t)count ? len : 0;
}

// The console has moved the cursor below the area when Enter was typed on its last row.
static void backtoarea(void)
{
    int32_t column, row;
    if( area.bottom != NO_BOTTOM && zq_hTermInput() && zq_hTermCursor( &column, &row )
        && row - 1 == area.bottom + 1 ) {
        zq_hTermMove( 1, area.bottom + 1 );
        nextrow();
    }
}

int zq_hStreamMore(void)
{
    return ungetc( getc( stdin ), stdin ) != EOF;
}

size_t zq_hStreamLine(char **block, size_t *room)
{
    enum { FIRST_ROOM = 128 };
    size_t len = 0;
    for( int c = 0; c != '\n' && (c = getc( stdin )) != EOF; ) {
        if( len == *room ) {
            *room = len > 0 ? len * 2 : FIRST_ROOM;
            *block = zq_hRealloc( *block, *room );
        }
        (*block)[len++] = (char)c;
    }
    backtoarea();
    met = 0;                            // the line was in front of all other keys
    return len;
}

int zq_hTermEncoding(void)
{
    return zq_hTermInput() ? ZQ_ENC_PLAIN : ZQ_ENC_UTF8;
}

size_t zq_hTermDecode(ZQWCHAR *to, const char *keys, size_t len)
{
    if( !zq_hTermInput() ) {
        return zq_hDecodeWide( to, keys, len, ZQ_ENC_UTF8 );
    }
    return (size_t)MultiByteToWideChar( GetConsoleCP(), 0, keys, (int)len, (WCHAR *)to, (int)len );
}

void zq_hTermEnd(void)
{
    if( area.bottom != NO_BOTTOM ) {
        wrapatend( 1 );
    }
    if( colored ) {
        SetConsoleTextAttribute( screen(), firstcolors );
    }
    if( cursorhidden ) {
        zq_hTermShowCursor( 1 );
    }
}
