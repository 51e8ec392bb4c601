// The file table: what stands behind a file number.
//
// A file has one buffer, which either holds what was read ahead or what waits to be written. All
// functions here want the file's lock held, except those that take a number.
#ifndef ZQ_FILE_H
#define ZQ_FILE_H

#include "files/device.h"
#include "threads/lock.h"

enum { ZQ_FILES_MAX = 255 };

typedef enum {
    ZQ_KIND_FREE,
    ZQ_KIND_FILE,                   // also pipes, printers and serial ports
    ZQ_KIND_CONSOLE,
    ZQ_KIND_STREAM,                 // standard output, where the console may be a graphics screen
    ZQ_KIND_ERROR,
} ZQFILEKIND;

// Plain files hold what 8-bit texts do (zq_hNarrow). The last ones are the text screen's, which has a byte for each
// character, the graphics screen's, and the keyboard's, which only the terminal knows.
typedef enum {
    ZQ_ENC_PLAIN, ZQ_ENC_UTF8, ZQ_ENC_UTF16, ZQ_ENC_UTF32, ZQ_ENC_CELLS, ZQ_ENC_FONT, ZQ_ENC_KEYS
} ZQENCODING;

typedef struct {
    ZQLOCK   lock;
    ZQHANDLE handle;
    ZQHANDLE process;               // to wait for after closing, or 0
    uint8_t  kind;
    uint8_t  mode;
    uint8_t  access;
    uint8_t  encoding;
    uint8_t  seekable;
    uint8_t  writing;               // the buffer waits to be written
    uint8_t  jumped;                // the position has changed since the last access
    uint8_t  lostdata;              // something could not be written: CLOSE tells it
    uint8_t  unread;                // something could not be read, and no error handler knows it: the same
    uint8_t  readfailed;            // the last read did, behind what the buffer holds
    uint8_t  waits;                 // a thread waits for a pipe's or a terminal's text, and has the lock
    uint8_t  isshared;              // another number has the same file, and one of them writes
    int32_t  reclen;                // RANDOM; 1 for all others, so that positions can be computed alike
    int32_t  width;                 // WIDTH #: new line after that many columns, 0 = never
    int32_t  column;
    uintptr_t identity;             // the file's (ZQOPEN) where GET and PUT can move in it, or 0
    int64_t  offset;                // in the file, of the buffer's first byte
    char    *buffer;
    size_t   at;                    // reading: the next byte
    size_t   fill;                  // bytes in the buffer
} ZQFILE;

// By number. LPRINT's printer has the first place, which no program can name.
enum { ZQ_FILE_OF_LPRINT = 0 };
extern ZQFILE zq_hFiles[ZQ_FILES_MAX + 1];

// The open file of this number, locked; null and a stored error when there is none.
ZQFILE *zq_hFileTake(int32_t filenum);
ZQFILE *zq_hPrinterTake(void);
ZQFILE *zq_hKeyboardTake(void);     // as a file, of which lines are read
void    zq_hKeyboardDropLine(void); // what such a file has left of its line: others take the next one
static inline void zq_hFileGive(ZQFILE *f)
{
    zq_hUnlock( &f->lock );
}
// Writes what waits, closes the file and frees its number. An error may be an earlier one.
int32_t zq_hFileEnd(ZQFILE *f);

// Writes what other numbers have PUT into the file. Threads may have a number each for it: GET and PUT then leave
// nothing in the buffers. For OPEN, which holds no such file's lock any more: two that open the same one would wait for
// each other.
void    zq_hFileShare(ZQFILE *f, uintptr_t identity);
int32_t zq_hFileEndPut(ZQFILE *f);

int64_t zq_hFilePosition(const ZQFILE *f);              // bytes, from 0
int32_t zq_hFileMove(ZQFILE *f, int64_t position);
int32_t zq_hFileWrite(ZQFILE *f, const void *from, size_t len);
int32_t zq_hFileRead(ZQFILE *f, void *to, size_t len, size_t *got);
// Reads ahead until so many bytes stand in the buffer, or the file ends; false when none are left.
int     zq_hFileMore(ZQFILE *f, size_t wanted);
// What a checked statement that reads has to return: the error that it has found, or the failure behind it.
static inline int32_t zq_hFileReadResult(ZQFILE *f, int32_t error)
{
    if( !f->readfailed || f->at < f->fill ) {
        return error;
    }
    f->unread = !zq_hProgram.checkserrors;      // a handler may close the file, and would be called again
    return ZQ_ERR_FILEIO;
}

// Text between a program and a file's encoding. Units are what the encoding counts in.
static inline size_t zq_hUnitSize(int encoding)
{
    return encoding == ZQ_ENC_UTF32 ? 4 : encoding == ZQ_ENC_UTF16 ? 2 : 1;
}
static inline uint32_t zq_hUnitAt(const char *raw, size_t size)
{
    uint32_t unit = 0;                  // little-endian, as all targets are
    memcpy( &unit, raw, size );
    return unit;
}
// Bytes of the character that raw begins with; more than len when that many are needed to tell.
size_t  zq_hCharSize(const char *raw, size_t len, int encoding);
// Room for 4 bytes; the result is how many were used.
size_t  zq_hEncode(char *to, uint32_t code, int encoding);
// The code point that wide text goes on with.
uint32_t zq_hWideNext(const ZQWCHAR **text, const ZQWCHAR *end);
// The one that raw text goes on with, of which there is a unit at least.
uint32_t zq_hDecode(const char **raw, const char *end, int encoding);
int     zq_hIsAscii(const char *text, size_t len);
// Raw text of a file as wide text: to has room for a character for each unit, of UTF-32 for two. Returns the length.
size_t  zq_hDecodeWide(ZQWCHAR *to, const char *raw, size_t len, int encoding);
// The same as narrow text: to has room for twice as many bytes.
size_t  zq_hDecodeNarrow(char *to, const char *raw, size_t len, int encoding);

#endif
