// Where PRINT's text goes: the console, a file or the printer.
#include <stdio.h>
#include <stdlib.h>
#include "console/console.h"
#include "files/file.h"

enum { PART = 512 };            // characters that are encoded at a time

// ---------------------------------------------------------------------------- files

static int32_t putencoded(ZQFILE *f, const char *text, size_t len)
{
    if( zq_hUnitSize( f->encoding ) == 1 ) {
        return zq_hFileWrite( f, text, len );
    }
    char part[PART * 4];
    const char *end = text + len;
    int32_t error = ZQ_OK;
    // zq_hDecode moves text on by itself, which is what ends both loops. A failed write leaves the
    // remaining parts unwritten.
    while( text < end && error == ZQ_OK ) {
        size_t partlen = 0;
        for( int i = 0; i < PART && text < end; i++ ) {
            partlen += zq_hEncode( part + partlen, zq_hDecode( &text, end, ZQ_ENC_PLAIN ), f->encoding );
        }
        error = zq_hFileWrite( f, part, partlen );
    }
    return error;
}

// Looks for the last line end from behind: "ab\ncd" gives 5 - 3 = 2, whatever the column was
// before. Text without a line end adds its length.
static int32_t columnafter(int32_t column, const char *text, size_t len)
{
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
        // A column at or beyond the width leaves no room; the test keeps the unsigned difference
        // from wrapping round.
        size_t room = f->column < f->width ? (size_t)(f->width - f->column) : 0;
        size_t n = line;
        // A line end is written even where the line is full, so a text that fits exactly gets no
        // empty line behind it. With width 5 and column 3, "abcd" has room for 2: "ab" goes out,
        // then a line end, then "cd", and the column is 2.
        if( line > room && *text != '\n' && *text != '\r' ) {
            if( room == 0 ) {
                error = putencoded( f, ZQ_EOL, ZQ_EOL_LEN );
                f->column = 0;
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

// A number for such a file begins the next line where this one has no room for all of it.
static int32_t makeroom(ZQFILE *f, const char *number, size_t len)
{
    // The number's own line end needs no room. With width 10 and column 8, "123\n" counts as 3
    // characters, and as 8 + 3 is more than 10 it moves to the next line.
    while( len > 0 && (number[len - 1] == '\n' || number[len - 1] == '\r') ) {
        len--;
    }
    // At column 0 a new line would gain nothing: a number longer than the width stays here and
    // putfolded splits it.
    if( f->column == 0 || f->column + (int32_t)len <= f->width ) {
        return ZQ_OK;
    }
    f->column = 0;
    return putencoded( f, ZQ_EOL, ZQ_EOL_LEN );
}

typedef enum { AS_TEXT, AS_NUMBER } KIND;

// The console is exempt: even when it was opened for input it takes text.
static int isforinput(const ZQFILE *f)
{
    return f->mode == ZQ_MODE_INPUT && f->kind != ZQ_KIND_CONSOLE;
}

static int32_t putfile(ZQFILE *f, const char *text, size_t len, KIND kind)
{
    if( isforinput( f ) ) {
        return ZQ_ERR_FILEMODE;
    }
    if( f->kind == ZQ_KIND_CONSOLE ) {
        return zq_hConsoleWrite( text, len );
    }
    if( f->kind == ZQ_KIND_STREAM ) {
        // The stream takes two forms of a text, the bytes to write and one byte for each
        // character; for 8-bit text they are the same.
        return zq_hStreamWrite( text, len, text, len );
    }
    if( f->kind == ZQ_KIND_ERROR ) {
        zq_hFlushConsole();
        f->column = columnafter( f->column, text, len );
        // Windows holds the texts for a file or a pipe back.
        return fwrite( text, 1, len, stderr ) == len && fflush( stderr ) == 0 ? ZQ_OK : ZQ_ERR_FILEIO;
    }
    // Only here does the kind matter. makeroom has to come before putfolded, which would split a
    // number at the width.
    if( f->width > 0 ) {
        int32_t error = kind == AS_NUMBER ? makeroom( f, text, len ) : ZQ_OK;
        return error != ZQ_OK ? error : putfolded( f, text, len );
    }
    // The column counts the characters before encoding, so it doesn't depend on how many bytes the
    // file uses for each.
    f->column = columnafter( f->column, text, len );
    return putencoded( f, text, len );
}

static ZQFILE *take(int32_t filenum)
{
    return filenum == ZQ_FILE_PRINTER ? zq_hPrinterTake() : zq_hFileTake( filenum );
}

static void output(int32_t filenum, const char *text, size_t len, KIND kind)
{
    if( filenum == ZQ_FILE_CONSOLE ) {
        zq_hConsoleWrite( text, len );
        return;
    }
    ZQFILE *f = take( filenum );
    // Without a file the text is dropped and no error is set; zq_FileTakesText is the one that
    // reports such a number.
    if( f ) {
        int32_t error = putfile( f, text, len, kind );
        // The result is kept in a local variable, as f must not be used once it has been given
        // back.
        zq_hFileGive( f );
        zq_hError( error );
    }
}

// What PRINT # and WRITE # ask first where errors are checked: their items have no results.
int32_t ZQCALL zq_FileTakesText(int32_t filenum)
{
    if( filenum == ZQ_FILE_CONSOLE ) {
        return ZQ_OK;
    }
    ZQFILE *f = take( filenum );
    if( !f ) {
        return ZQ_ERR_FILENUM;
    }
    // Access is asked only of real files; for the other kinds the mode alone decides.
    int isreadonly = isforinput( f ) || (f->kind == ZQ_KIND_FILE && !(f->access & ZQ_ACCESS_WRITE));
    zq_hFileGive( f );
    return zq_hError( isreadonly ? ZQ_ERR_FILEMODE : ZQ_OK );
}

void zq_hOutput(int32_t filenum, const char *text, size_t len)
{
    output( filenum, text, len, AS_TEXT );
}

void zq_hOutputNumber(int32_t filenum, const char *text, size_t len)
{
    output( filenum, text, len, AS_NUMBER );
}

// A part of a wide text: as the stream takes it, and a byte for each character.
typedef struct {
    char  *bytes;               // room for 4 a character
    size_t len;
    char  *text;
    // The room is that of text, and as each character takes one byte there, it also limits the
    // characters in bytes.
    size_t textlen, room;
} ENCODED;

// Encodes the text from there on.
static void encodepart(ENCODED *part, const ZQWCHAR **text, const ZQWCHAR *end, int encoding)
{
    int shown = zq_hScreen ? ZQ_ENC_FONT : ZQ_ENC_CELLS;
    part->len = 0;
    part->textlen = 0;
    // zq_hWideNext moves the caller's pointer on, so the next call continues where this part
    // ended.
    while( part->textlen < part->room && *text < end ) {
        uint32_t code = zq_hWideNext( text, end );
        part->textlen += zq_hEncode( part->text + part->textlen, code, shown );
        part->len += zq_hEncode( part->bytes + part->len, code, encoding );
    }
}

static int32_t putwide(ZQFILE *f, const ENCODED *part)
{
    // A null file stands for the console here, as zq_hOutputWide passes it.
    if( !f || f->kind == ZQ_KIND_CONSOLE ) {
        return zq_hConsoleWriteEncoded( part->bytes, part->len, part->text, part->textlen );
    }
    if( f->kind == ZQ_KIND_STREAM ) {
        return zq_hStreamWrite( part->bytes, part->len, part->text, part->textlen );
    }
    int isplain = f->kind == ZQ_KIND_FILE && f->encoding == ZQ_ENC_PLAIN;      // as if a STRING were printed
    // The column is worked out before the write and set after it, because putfile moves f->column
    // by the encoded bytes, of which one character may have several.
    int32_t column = isplain ? columnafter( f->column, part->bytes, part->len )
                             : columnafter( f->column, part->text, part->textlen );
    // A file's bytes have their final encoding already; through putfile they would be encoded a
    // second time.
    int32_t error = f->kind == ZQ_KIND_FILE ? zq_hFileWrite( f, part->bytes, part->len )
                                            : putfile( f, part->bytes, part->len, AS_TEXT );
    f->column = column;
    return error;
}

void zq_hOutputWide(int32_t filenum, const ZQWCHAR *text, size_t len)
{
    ZQFILE *f = filenum == ZQ_FILE_CONSOLE ? NULL : take( filenum );
    if( filenum != ZQ_FILE_CONSOLE && !f ) {
        return;
    }
    // Only a real file has an encoding of its own here; the console and the other kinds get UTF-8.
    int encoding = f && f->kind == ZQ_KIND_FILE ? f->encoding : ZQ_ENC_UTF8;
    const ZQWCHAR *end = text + len;
    int32_t error = ZQ_OK;
    char bytes[PART * 4], shown[PART];
    ENCODED part = { .bytes = bytes, .text = shown, .room = PART };
    // One block holds both forms, 4 bytes and 1 byte for each unit: for 1000 units it has 5000
    // bytes and text begins at 4000. If there is no memory for it, the text goes out in parts from
    // the stack buffers, here 512 and then the rest.
    char *whole = zq_hHasThreads() && len > PART ? calloc( len, 4 + 1 ) : NULL;     // others may print behind each part
    if( whole ) {
        part = (ENCODED){ .bytes = whole, .text = whole + len * 4, .room = len };
    }
    while( text < end && error == ZQ_OK ) {
        encodepart( &part, &text, end, encoding );
        error = putwide( f, &part );
    }
    free( whole );
    if( f ) {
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
    // Console and stream keep their own columns, which putfile doesn't copy into f->column.
    int32_t column = f->kind == ZQ_KIND_CONSOLE ? zq_hConsoleColumn()
                   : f->kind == ZQ_KIND_STREAM ? zq_hStreamColumn() : f->column;
    zq_hFileGive( f );
    return column;
}

int32_t ZQCALL zq_LPos(int32_t printer)
{
    (void)printer;
    // Columns are stored from 0, but the result counts from 1.
    return zq_hFiles[ZQ_FILE_OF_LPRINT].column + 1;     // opens no printer: it would get an empty job
}
