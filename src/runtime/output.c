// Where PRINT's text goes: the console, a file or the printer.
#include <stdio.h>
#include <stdlib.h>
#include "console.h"
#include "file.h"
#include "lock.h"

// Sends PRINT's text to the stream that a file number stands for. Console output needs no file
// record; for other numbers the record is taken, written through, given back, and only then is the
// error passed on. Narrow text goes through putfile, which picks the device and folds lines where
// a width is set. Wide text is encoded in parts first, and its column is counted in characters.
enum { PART = 512 };            // characters that are encoded at a time

// ---------------------------------------------------------------------------- files

static int32_t putencoded(ZQFILE *f, const char *text, size_t len)
{
    size_t size = zq_hUnitSize( f->encoding );
    // One-byte encodings need no conversion, so the text goes out in a single write.
    if( size == 1 ) {
        return zq_hFileWrite( f, text, len );
    }
    // Four bytes for each character: the buffer relies on no encoding having a larger unit.
    char part[PART * 4];
    int32_t error = ZQ_OK;
    while( len > 0 && error == ZQ_OK ) {
        size_t n = len < PART ? len : PART;
        for( size_t i = 0; i < n; i++ ) {
            zq_hEncode( part + i * size, (unsigned char)text[i], f->encoding );
        }
        error = zq_hFileWrite( f, part, n * size );
        text += n;
        len -= n;
    }
    return error;
}

static int32_t columnafter(int32_t column, const char *text, size_t len)
{
    // Searches backwards, as only the last line end matters: "ab\ncd" is found at i = 3 and gives
    // 5 - 3 = 2. Without a line end the length is added to the old column.
    for( size_t i = len; i > 0; i-- ) {
        if( text[i - 1] == '\n' || text[i - 1] == '\r' ) {
            return (int32_t)(len - i);
        }
    }
    return column + (int32_t)len;
}

// Text for a file with a width: a line end goes in wherever the line is full.
static int32_t putfolded(ZQFILE *f, const char *text, size_t len)
{
    int32_t error = ZQ_OK;
    while( len > 0 && error == ZQ_OK ) {
        const char *end = memchr( text, '\n', len );
        size_t line = end ? (size_t)(end - text) + 1 : len;
        // A column at or beyond the width gives 0; the plain difference would wrap around as a
        // size_t.
        size_t room = f->column < f->width ? (size_t)(f->width - f->column) : 0;
        size_t n = line;
        // With width 10 and column 8, "abcde" is written as "ab", a line end, then "cde". A line
        // end that meets a full line passes as it is, so no empty line appears.
        if( line > room && *text != '\n' && *text != '\r' ) {
            if( room == 0 ) {
                error = putencoded( f, ZQ_EOL, ZQ_EOL_LEN );
                f->column = 0;
                // No text is used up here; the next round has the whole width as room, or stops on
                // the error.
                continue;
            }
            n = room;
        }
        error = putencoded( f, text, n );
        f->column = columnafter( f->column, text, n );
        text += n;
        len -= n;
    }
    return error;
}

static int32_t putfile(ZQFILE *f, const char *text, size_t len)
{
    if( f->mode == ZQ_MODE_INPUT && f->kind != ZQ_KIND_CONSOLE ) {
        return ZQ_ERR_FILEMODE;
    }
    if( f->kind == ZQ_KIND_CONSOLE ) {
        return zq_hConsoleWrite( text, len );
    }
    if( f->kind == ZQ_KIND_ERROR ) {
        // Console text printed earlier has to come out before this.
        zq_hFlushConsole();
        f->column = columnafter( f->column, text, len );
        return fwrite( text, 1, len, stderr ) == len ? ZQ_OK : ZQ_ERR_FILEIO;
    }
    if( f->width > 0 ) {
        return putfolded( f, text, len );
    }
    f->column = columnafter( f->column, text, len );
    return putencoded( f, text, len );
}

static ZQFILE *take(int32_t filenum)
{
    return filenum == ZQ_FILE_PRINTER ? zq_hPrinterTake() : zq_hFileTake( filenum );
}

void zq_hOutput(int32_t filenum, const char *text, size_t len)
{
    if( filenum == ZQ_FILE_CONSOLE ) {
        zq_hConsoleWrite( text, len );
        return;
    }
    ZQFILE *f = take( filenum );
    if( f ) {
        int32_t error = putfile( f, text, len );
        // Given back before the error is reported, so the record isn't held whatever zq_hError
        // does.
        zq_hFileGive( f );
        zq_hError( error );
    }
}

// A graphics screen has a character for each byte, other streams take UTF-8, and files what they were
// opened with.
static int encodingof(const ZQFILE *f)
{
    if( f && f->kind == ZQ_KIND_FILE ) {
        return f->encoding;
    }
    return zq_hScreen && (!f || f->kind == ZQ_KIND_CONSOLE) ? ZQ_ENC_ASCII : ZQ_ENC_UTF8;
}

// Encodes text from there on; returns the bytes. A column is a character, however many bytes it has.
static size_t encodepart(char *part, const ZQWCHAR **text, const ZQWCHAR *end, int encoding, int32_t *column)
{
    size_t n = 0;
    // Counts characters, not bytes, and moves the caller's pointer, so the next call goes on where
    // this one stopped.
    for( int i = 0; i < PART && *text < end; i++ ) {
        uint32_t code = zq_hWideNext( text, end );
        *column = code == '\n' || code == '\r' ? 0 : *column + 1;
        n += zq_hEncode( part + n, code, encoding );
    }
    return n;
}

void zq_hOutputWide(int32_t filenum, const ZQWCHAR *text, size_t len)
{
    ZQFILE *f = filenum == ZQ_FILE_CONSOLE ? NULL : take( filenum );
    if( filenum != ZQ_FILE_CONSOLE && !f ) {
        return;
    }
    int isconsole = !f || f->kind == ZQ_KIND_CONSOLE;
    int encoding = encodingof( f );
    int32_t column = isconsole ? zq_hConsoleColumn() : f->column;
    const ZQWCHAR *end = text + len;
    int32_t error = ZQ_OK;
    while( text < end && error == ZQ_OK ) {
        char part[PART * 4];
        size_t n = encodepart( part, &text, end, encoding, &column );
        if( !f ) {
            zq_hConsoleWrite( part, n );
        } else {
            // The part is encoded already, and putfile would encode it again for a file.
            error = f->kind == ZQ_KIND_FILE ? zq_hFileWrite( f, part, n ) : putfile( f, part, n );
        }
    }
    if( isconsole ) {
        zq_hConsoleSetColumn( column );
    }
    if( f ) {
        // Replaces the column that putfile counted in bytes: a character of two bytes in UTF-8
        // moves it by one.
        f->column = column;
        zq_hFileGive( f );
        zq_hError( error );
    }
}

int32_t zq_hColumn(int32_t filenum)
{
    if( filenum == ZQ_FILE_CONSOLE ) {
        return zq_hConsoleColumn();
    }
    ZQFILE *f = take( filenum );
    if( !f ) {
        return 0;
    }
    int32_t column = f->kind == ZQ_KIND_CONSOLE ? zq_hConsoleColumn() : f->column;
    zq_hFileGive( f );
    return column;
}

int32_t ZQCALL zq_LPos(int32_t printer)
{
    (void)printer;
    // Columns count from 0 inside, but LPOS from 1.
    return zq_hColumn( ZQ_FILE_PRINTER ) + 1;
}
