// The console: standard streams, and the terminal behind them when there is one.
#ifndef ZQ_CONSOLE_H
#define ZQ_CONSOLE_H

#include "zq.h"

// ---------------------------------------------------------------------------- the graphics screen

// What a graphics screen takes over from the console while it is open. Rows and columns count from 1.
// Arguments and answers are those of the routines that compiled programs call.
typedef struct {
    void     (*write)(const char *text, size_t len);
    int32_t  (*column)(void);
    int32_t  (*row)(void);
    int32_t  (*locate)(int32_t row, int32_t column, int32_t cursor);
    void     (*cls)(int32_t mode);
    uint32_t (*color)(int32_t foreground, int32_t background, uint32_t omitted);
    int32_t  (*width)(int32_t columns, int32_t rows);
    int32_t  (*view)(int32_t top, int32_t bottom);
    uint32_t (*read)(int32_t column, int32_t row, int32_t color);
    int32_t  (*pageset)(int32_t active, int32_t visible);
    int32_t  (*pagecopy)(int32_t from, int32_t to);
    void     (*cursor)(void);           // shows where text goes on; hides it when it shows
    void     (*erase)(void);            // takes the last character back
    // The ports of a display; false: this is none
    int      (*out)(uint16_t port, uint8_t value);
    int      (*in)(uint16_t port, int32_t *value);
} ZQSCREEN;
extern const ZQSCREEN *zq_hScreen;      // null: none

// Which operands COLOR left out.
enum { ZQ_COLOR_NO_FOREGROUND = 1, ZQ_COLOR_NO_BACKGROUND = 2 };

// Answers with two numbers.
static inline uint32_t zq_hPair(int32_t first, int32_t second)
{
    return ((uint32_t)first & 0xffff) | (uint32_t)second << 16;
}

int32_t ZQCALL zq_Width(int32_t columns, int32_t rows);
int32_t ZQCALL zq_Locate(int32_t row, int32_t column, int32_t cursor, int32_t start, int32_t stop);
void    ZQCALL zq_Beep(void);

// ---------------------------------------------------------------------------- output

// Text that grows, in a block of its owner's.
typedef struct {
    char  *at;
    size_t len;
    size_t room;
    int    encoding;                    // ZQ_ENC_* (files/file.h)
} ZQTEXT;

// A stream may report much later what it could not write: when it is flushed.
int32_t zq_hConsoleWrite(const char *text, size_t len);
// The same for encoded text, with the characters that it shows.
int32_t zq_hConsoleWriteEncoded(const char *bytes, size_t len, const char *text, size_t textlen);
int32_t zq_hConsoleClose(void);         // of a file that stands for it: says what was lost
int32_t zq_hConsoleColumn(void);        // from 0
// The same for standard output, also while there is a graphics screen.
int32_t zq_hStreamWrite(const char *bytes, size_t len, const char *text, size_t textlen);
int32_t zq_hStreamColumn(void);
int32_t zq_hStreamShow(void);           // on a terminal, the items of PRINT USING that have waited for more
// A line from the keyboard, and its length with the line's end. Text goes on behind it when no new line is wanted.
void    zq_hConsoleTyped(const ZQTEXT *line, size_t all, int newline);

// Set by the SCREEN function's file: a program that never reads the screen does not pay for it.
typedef struct {
    void (*text)(const char *text, size_t len, int encoding);
    void (*move)(int32_t row, int32_t column);
    void (*clear)(void);                            // the rows of VIEW PRINT
    void (*color)(int32_t foreground, int32_t background);
    void (*view)(int32_t top, int32_t bottom);      // as VIEW PRINT counts; 0 = the whole screen
} ZQWATCHER;
extern const ZQWATCHER *zq_hConsoleWatcher;

// ---------------------------------------------------------------------------- the keyboard

void   zq_hTextRoom(ZQTEXT *text, size_t more);     // for so many bytes more

// Is there more to read? Waits for it.
int    zq_hKeyboardMore(void);
// The next line. Its end stands behind it: the result is the length with that, or 0 when there is no line. Text goes
// on behind it when no new line is wanted.
size_t zq_hKeyboardLine(ZQTEXT *line, int newline);
// So many characters, without echo on a terminal; fewer at the end.
size_t zq_hKeyboardChars(char *to, size_t len);
void   zq_hKeyboardShow(size_t chars);  // before so many are read: if that may wait, shows what was printed
// Not of a terminal: the next reader gets these first. False when there is no room for all of them.
int    zq_hKeyboardBack(const char *chars, size_t len);

// ---------------------------------------------------------------------------- the terminal (twins)

int  zq_hStreamLost(void);              // standard output is open, and could not be written
int  zq_hTermInput(void);               // is standard input one?
int  zq_hTermOutput(void);
// Of a terminal that does not tell
enum { ZQ_TERM_COLUMNS = 80, ZQ_TERM_ROWS = 25 };
void zq_hTermSize(int32_t *columns, int32_t *rows);     // leaves them as they are when it is not known
void zq_hTermResize(int32_t columns, int32_t rows);
int  zq_hTermCursor(int32_t *column, int32_t *row);     // false: not known
void zq_hTermMove(int32_t column, int32_t row);
void zq_hTermShowCursor(int show);
void zq_hTermColor(int32_t foreground, int32_t background);
void zq_hTermClear(int32_t top, int32_t bottom);
void zq_hTermScrollArea(int32_t top, int32_t bottom);   // 0 and 0: the whole screen
size_t zq_hTermWrite(const char *text, size_t len);     // as fwrite; text scrolls within the area
size_t zq_hTermWriteUtf8(const char *text, size_t len); // the same for a terminal that is there
int  zq_hTermMayWait(void);             // may such text stay in the stream until more follows?
int32_t zq_hTermKey(void);              // takes one (keys.h); ZQ_KEY_NONE: none has been typed
int  zq_hTermKeyMeet(void);             // is there one more than at the last such call? It stays.
void zq_hTermToFront(void);             // before waiting for nothing else: a program in the background is stopped
int  zq_hTermLost(void);                // the terminal has gone: no key will come
// Waits until the bell rings or the time is over, which is counted down; < 0: there is no end. With input, it also
// waits for what standard input has.
void zq_hTermWait(int32_t *milliseconds, int input);
void zq_hTermBell(int rings);           // until it is told not to; any thread may
void zq_hTermLineMode(void);            // before another program may read lines
void zq_hTermLend(int begins);          // to one that takes this program's place: threads that go on leave it alone
int  zq_hTermEncoding(void);            // that tells how many bytes a character takes which standard input gives
// What standard input gave, as wide text: to has room for a character for each byte. Returns the length.
size_t zq_hTermDecode(ZQWCHAR *to, const char *keys, size_t len);
void zq_hTermEnd(void);                 // the shell gets the terminal back as it was
void zq_hTermLeave(void);               // behind it, in a library: the program that unloads it may still get signals
void zq_hStreamsStart(void);            // before the first output
// Linux: before something is opened that could get the number of a closed standard stream, and be read as the keyboard.
void zq_hStreamsHold(void);
int  zq_hStreamWaits(void);             // is there printed text that has not left the program?
int  zq_hStreamReady(void);             // reading standard input would not wait
// What the C library has read ahead of the program, and no other thread can take.
const char *zq_hStreamAhead(size_t *len);
int  zq_hStreamMore(void);              // waits until standard input has something, or has ended
// The next line of standard input with its end, in a block that grows; 0 = there is none.
size_t zq_hStreamLine(char **block, size_t *room);

#endif
