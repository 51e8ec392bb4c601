// INPUT, LINE INPUT and INPUT$.
//
// A statement begins with zq_FileInput or zq_ConsoleInput, then each variable takes one item. Items
// end at a comma or a line end; numbers also at a blank or at the next one's sign, so that what PRINT #
// wrote can be read back. From the keyboard each statement takes a line of its own, but for a console that was
// opened as a file: what it leaves there is the next one's.
#include <stdlib.h>
#include "console/console.h"
#include "console/keys.h"
#include "files/file.h"
#include "numbers/scan.h"
#include "text/wstring.h"

enum { END = -1 };

typedef ZQTEXT TEXT;

// Each thread's INPUT under way.
typedef struct {
    int32_t filenum;
    TEXT    line;               // from the keyboard
    size_t  at;                 // in line
    int     ended;              // nothing is left: all further items of the statement fail
    TEXT    item;
} INPUT;

static void append(TEXT *text, const char *from, size_t len)
{
    zq_hTextRoom( text, len );
    zq_hCopyText( text->at + text->len, from, len );
    text->len += len;
}

// Ends the thread's INPUT; the other one goes on, if any.
static void changeto(INPUT *other)
{
    ZQTHREAD *thread = zq_hThread();
    INPUT *in = thread->input;
    if( in ) {
        free( in->line.at );
        free( in->item.at );
        free( in );
    }
    thread->input = other;
}

static void endinput(void)
{
    changeto( NULL );
}

static INPUT *current(void)
{
    ZQTHREAD *thread = zq_hThread();
    if( !thread->input ) {
        zq_hThreadWatch();
        thread->endinput = endinput;
        thread->input = calloc( 1, sizeof( INPUT ) );
        if( !thread->input ) {
            zq_hAbort( ZQ_ERR_MEMORY );
        }
    }
    return thread->input;
}

// Between two of its items, a statement may call a procedure that has an INPUT too.
void *ZQCALL zq_InputPause(void)
{
    INPUT *paused = current();
    zq_hThread()->input = NULL;
    return paused;
}

void ZQCALL zq_InputGoOn(void *paused)
{
    changeto( paused );
}

// ---------------------------------------------------------------------------- where items come from

typedef struct {
    INPUT   *in;
    ZQFILE  *file;              // null: the keyboard
    size_t   unit;
} SOURCE;

// Of what it gave last: each line of the keyboard may have another one.
static int encodingof(const SOURCE *s)
{
    return s->file ? s->file->encoding : s->in->line.encoding;
}

static int nextline(INPUT *in, int newline)
{
    zq_hKeyboardDropLine();
    in->at = 0;
    in->ended = !zq_hKeyboardLine( &in->line, newline );
    return !in->ended;
}

// What ends a line, an item, a number.
enum { ENDS_LINE = 1, ENDS_ITEM = 2, ENDS_NUMBER = 4 };
static const uint8_t ends[256] = {
    ['\n'] = ENDS_LINE | ENDS_ITEM | ENDS_NUMBER,
    ['\r'] = ENDS_LINE | ENDS_ITEM | ENDS_NUMBER,
    [',']  = ENDS_ITEM | ENDS_NUMBER,
    [' ']  = ENDS_NUMBER,
    ['\t'] = ENDS_NUMBER,
    ['+']  = ENDS_NUMBER,           // behind a digit
    ['-']  = ENDS_NUMBER,
};

// The open file of this number; the console as a file is the keyboard's.
static ZQFILE *takefile(int32_t filenum)
{
    ZQFILE *f = zq_hFileTake( filenum );
    if( !f || f->kind != ZQ_KIND_CONSOLE ) {
        return f;
    }
    zq_hFileGive( f );          // others may use the number while a line is typed
    return zq_hKeyboardTake();
}

static int64_t peek(SOURCE *s)
{
    if( !s->file ) {
        return s->in->at < s->in->line.len ? (unsigned char)s->in->line.at[s->in->at] : '\n';
    }
    ZQFILE *f = s->file;
    if( (f->writing || f->fill - f->at < s->unit) && !zq_hFileMore( f, s->unit ) ) {
        return END;
    }
    size_t rest = f->fill - f->at;      // less than a unit at the end of a damaged file
    return s->unit == 1 ? (unsigned char)f->buffer[f->at]
                        : zq_hUnitAt( f->buffer + f->at, s->unit < rest ? s->unit : rest );
}

static void skip(SOURCE *s)
{
    if( !s->file ) {
        s->in->at++;
        return;
    }
    s->file->at += s->unit;
    if( s->file->at > s->file->fill ) {
        s->file->at = s->file->fill;
    }
}

static void take(SOURCE *s, TEXT *text, int64_t unit)
{
    zq_hTextRoom( text, s->unit );
    memcpy( text->at + text->len, &unit, s->unit );
    text->len += s->unit;
    skip( s );
}

static size_t lengthbefore(const char *text, size_t len, char c)
{
    const char *found = memchr( text, c, len );
    return found ? (size_t)(found - text) : len;
}

static size_t lengthuntil(const char *text, size_t len, int end)
{
    if( end == ENDS_LINE ) {
        return lengthbefore( text, lengthbefore( text, len, '\n' ), '\r' );
    }
    size_t n = 0;
    while( n < len && !(ends[(unsigned char)text[n]] & end) ) {
        n++;
    }
    return n;
}

// One-byte text comes in whole pieces of the buffer. Small ones: where lines end with one of two
// characters, each search for the other goes to the piece's end.
enum { PIECE = 512 };

static void takepieces(ZQFILE *f, TEXT *text, int end)
{
    while( zq_hFileMore( f, 1 ) ) {
        const char *from = f->buffer + f->at;
        size_t len = f->fill - f->at < PIECE ? f->fill - f->at : PIECE;
        size_t n = lengthuntil( from, len, end );
        append( text, from, n );
        f->at += n;
        if( n < len ) {
            return;
        }
    }
}

static void takeuntil(SOURCE *s, TEXT *text, int end)
{
    if( s->file && s->unit == 1 ) {
        takepieces( s->file, text, end );
        return;
    }
    int64_t c;
    while( (c = peek( s )) != END && !(c < 256 && (ends[c] & end)) ) {
        take( s, text, c );
    }
}

static int isblank_(int64_t c)
{
    return c == ' ' || c == '\t';
}

static int islineend(int64_t c)
{
    return c == '\n' || c == '\r' || c == END;
}

static void skiplineend(SOURCE *s)
{
    int64_t c = peek( s );
    if( c == END ) {
        return;
    }
    skip( s );
    if( c == '\r' && s->file && peek( s ) == '\n' ) {
        skip( s );
    }
}

// ---------------------------------------------------------------------------- items

// What stands behind them. A terminal's end is met once: who asks again waits for more.
static int64_t skipblanks(SOURCE *s)
{
    int64_t c;
    while( isblank_( c = peek( s ) ) ) {
        skip( s );
    }
    return c;
}

// Leaves the source behind the item's separator.
static void skipseparator(SOURCE *s)
{
    int64_t c = skipblanks( s );
    if( c == ',' ) {
        skip( s );
    } else if( islineend( c ) ) {
        skiplineend( s );
    }
}

// And not read from a redirected standard input
static int istyped(int encoding)
{
    return encoding == ZQ_ENC_FONT || (encoding == ZQ_ENC_KEYS && zq_hTermInput());
}

static void takequoted(SOURCE *s, TEXT *item)
{
    int endswithline = !s->file || istyped( s->file->encoding );
    skip( s );
    int64_t c;
    while( (c = peek( s )) != '"' && c != END && (c != '\n' || !endswithline) ) {
        take( s, item, c );
    }
    if( c == '"' ) {
        skip( s );
    }
    while( (c = peek( s )) != ',' && !islineend( c ) ) {
        skip( s );
    }
}

static int endswithdigit(const TEXT *item, size_t unit)
{
    uint32_t last = item->len > 0 ? zq_hUnitAt( item->at + item->len - unit, unit ) : 0;
    return last >= '0' && last <= '9';
}

// " 5-3 7" holds three numbers. The signs in "-1E-5" stand behind no digit.
static void takenumber(SOURCE *s, TEXT *item)
{
    for( ;; ) {
        takeuntil( s, item, ENDS_NUMBER );
        int64_t c = peek( s );
        if( (c != '-' && c != '+') || endswithdigit( item, s->unit ) ) {
            return;
        }
        take( s, item, c );
    }
}

static void trimend(TEXT *item, size_t unit)
{
    while( item->len >= unit && isblank_( zq_hUnitAt( item->at + item->len - unit, unit ) ) ) {
        item->len -= unit;
    }
}

// Opens the source of the statement under way; a closed file gives nothing.
static int begin(SOURCE *s)
{
    s->in = current();
    s->file = NULL;
    s->unit = 1;
    if( s->in->filenum != ZQ_FILE_CONSOLE ) {
        s->file = takefile( s->in->filenum );
        if( !s->file ) {
            return 0;
        }
        s->unit = zq_hUnitSize( s->file->encoding );
    }
    return 1;
}

static int32_t readitem(SOURCE *s, TEXT *item, int isnumber)
{
    item->len = 0;
    // More variables than the line has items: the next line goes on.
    if( s->in->ended || (!s->file && s->in->at > s->in->line.len && !nextline( s->in, 1 )) ) {
        return ZQ_ERR_PASTEND;
    }
    int64_t c = skipblanks( s );
    if( c == END ) {
        s->in->ended = 1;
        return ZQ_ERR_PASTEND;
    }
    if( c == '"' ) {
        takequoted( s, item );
    } else if( isnumber ) {
        takenumber( s, item );
    } else {
        takeuntil( s, item, ENDS_ITEM );
        trimend( item, s->unit );
    }
    skipseparator( s );
    return ZQ_OK;
}

// The next item, decoded by the caller. Its text is valid until the next one.
static int32_t item(int isnumber, TEXT **text)
{
    SOURCE s;
    *text = &current()->item;
    (*text)->len = 0;
    if( !begin( &s ) ) {
        return ZQ_ERR_FILENUM;
    }
    int32_t error = s.file && !(s.file->access & ZQ_ACCESS_READ) ? ZQ_ERR_FILEMODE
                                                                : readitem( &s, *text, isnumber );
    (*text)->encoding = encodingof( &s );
    if( s.file ) {
        error = zq_hFileReadResult( s.file, error );
        zq_hFileGive( s.file );
    }
    return error;
}

// ---------------------------------------------------------------------------- INPUT

int32_t ZQCALL zq_FileInput(int32_t filenum)
{
    INPUT *in = current();
    in->filenum = filenum;
    in->ended = 0;
    if( filenum == ZQ_FILE_CONSOLE ) {
        return zq_hError( nextline( in, 1 ) ? ZQ_OK : ZQ_ERR_PASTEND );
    }
    ZQFILE *f = zq_hFileTake( filenum );
    if( f ) {
        zq_hFileGive( f );
    }
    return f ? ZQ_OK : ZQ_ERR_FILENUM;
}

static void prompt(const char *text, size_t len, int32_t question)
{
    static const char mark[] = "? ";
    zq_hOutput( ZQ_FILE_CONSOLE, text, len );
    if( question ) {
        zq_hOutput( ZQ_FILE_CONSOLE, mark, sizeof mark - 1 );
    }
}

int32_t ZQCALL zq_ConsoleInput(const ZQSTRING *text, int32_t question, int32_t newline)
{
    INPUT *in = current();
    prompt( zq_hText( text ), text->data ? (size_t)text->len : 0, question );
    ZQ_FREETEMP( text );
    in->filenum = ZQ_FILE_CONSOLE;
    return zq_hError( nextline( in, newline ) ? ZQ_OK : ZQ_ERR_PASTEND );
}

// The text as a program's 8-bit texts have it: behind the raw one, where that has other characters.
static const char *narrowtext(TEXT *t, size_t *len)
{
    *len = t->len;
    if( zq_hUnitSize( t->encoding ) == 1 ) {
        return t->at;
    }
    zq_hTextRoom( t, t->len * 2 );
    *len = zq_hDecodeNarrow( t->at + t->len, t->at, t->len, t->encoding );
    return t->at + t->len;
}

int32_t ZQCALL zq_InputString(void *target, ZQINT size, int32_t fixed)
{
    size_t len;
    TEXT *t;
    int32_t error = item( 0, &t );
    const char *text = narrowtext( t, &len );
    zq_hAssignText( target, size, text, len, fixed );
    return zq_hResult( error );
}

// The text as wide characters, in a block that the caller frees. A unit may become two of them.
static ZQWCHAR *widetext(const TEXT *t, size_t *len)
{
    ZQWCHAR *wide = zq_hWideAlloc( t->len * 2 );
    *len = t->encoding == ZQ_ENC_KEYS ? zq_hTermDecode( wide, t->at, t->len )
                                      : zq_hDecodeWide( wide, t->at, t->len, t->encoding );
    wide[*len] = 0;
    return wide;
}

// Into a buffer of size characters, 0 = room unknown.
static void assignwide(ZQWCHAR *target, ZQINT size, const TEXT *t)
{
    size_t len;
    ZQWCHAR *wide = widetext( t, &len );
    if( size > 0 && len > (size_t)size - 1 ) {
        len = (size_t)size - 1;
    }
    memcpy( target, wide, len * sizeof *wide );
    target[len] = 0;
    free( wide );
}

int32_t ZQCALL zq_InputWstr(ZQWCHAR *target, ZQINT size)
{
    TEXT *t;
    int32_t error = item( 0, &t );
    assignwide( target, size, t );
    return zq_hResult( error );
}

static const char *numbertext(size_t *len, int32_t *error)
{
    TEXT *t;
    *error = item( 1, &t );
    return narrowtext( t, len );
}

#define READER(name, type, parse)                           \
    int32_t ZQCALL name(type *target)                       \
    {                                                       \
        size_t len;                                         \
        int32_t error;                                      \
        const char *text = numbertext( &len, &error );      \
        *target = (type)parse( text, len );                 \
        return zq_hResult( error );                         \
    }

static int parsebool(const char *text, size_t len)
{
    return zq_hParseBool( text, len ) != 0;
}

READER( zq_InputBool,     ZQBOOL,     parsebool )
READER( zq_InputByte,     int8_t,     zq_hScanInt )
READER( zq_InputUbyte,    uint8_t,    zq_hScanInt )
READER( zq_InputShort,    int16_t,    zq_hScanInt )
READER( zq_InputUshort,   uint16_t,   zq_hScanInt )
READER( zq_InputInt,      int32_t,    zq_hScanInt )
READER( zq_InputUint,     uint32_t,   zq_hScanInt )
READER( zq_InputLongint,  ZQLONGINT,  zq_hScanInt )
READER( zq_InputUlongint, ZQULONGINT, zq_hScanUInt )
READER( zq_InputSingle,   ZQSINGLE,   zq_hScanDouble )
READER( zq_InputDouble,   ZQDOUBLE,   zq_hScanDouble )

// ---------------------------------------------------------------------------- LINE INPUT

static int32_t readline(SOURCE *s, TEXT *text)
{
    if( !(s->file->access & ZQ_ACCESS_READ) ) {
        return ZQ_ERR_FILEMODE;
    }
    if( peek( s ) == END ) {
        return ZQ_ERR_PASTEND;
    }
    takeuntil( s, text, ENDS_LINE );
    skiplineend( s );
    return ZQ_OK;
}

static int32_t readkeyboard(int32_t newline, TEXT **text)
{
    INPUT *in = current();
    int more = nextline( in, newline );
    *text = &in->line;
    in->at = in->line.len + 1;
    return more ? ZQ_OK : ZQ_ERR_PASTEND;
}

static int32_t readany(int32_t filenum, TEXT **text)
{
    if( filenum == ZQ_FILE_CONSOLE ) {
        return readkeyboard( 1, text );
    }
    SOURCE s;
    INPUT *in = current();
    in->filenum = filenum;
    in->item.len = 0;
    *text = &in->item;
    if( !begin( &s ) ) {
        return ZQ_ERR_FILENUM;
    }
    int32_t error = zq_hFileReadResult( s.file, readline( &s, *text ) );
    in->item.encoding = encodingof( &s );
    zq_hFileGive( s.file );
    return error;
}

// Most lines stand in the buffer with the character behind their end, and go from there into the variable.
static int takebuffered(int32_t filenum, void *target, ZQINT size, int32_t fixed)
{
    ZQFILE *f = filenum != ZQ_FILE_CONSOLE ? takefile( filenum ) : NULL;
    if( !f ) {
        return 0;
    }
    const char *from = f->buffer + f->at;
    size_t ahead = !f->writing && zq_hUnitSize( f->encoding ) == 1 ? f->fill - f->at : 0;
    size_t len = ahead > 0 ? lengthuntil( from, ahead < PIECE ? ahead : PIECE, ENDS_LINE ) : 0;
    int found = len < PIECE && len + 1 < ahead;
    if( found ) {
        f->at += len + (from[len] == '\r' && from[len + 1] == '\n' ? 2 : 1);
        zq_hAssignText( target, size, from, len, fixed );
    }
    zq_hFileGive( f );
    return found;
}

int32_t ZQCALL zq_FileLineInput(int32_t filenum, void *target, ZQINT size, int32_t fixed)
{
    if( takebuffered( filenum, target, size, fixed ) ) {
        return zq_hResult( ZQ_OK );
    }
    size_t len;
    TEXT *t;
    int32_t error = readany( filenum, &t );
    const char *text = narrowtext( t, &len );
    zq_hAssignText( target, size, text, len, fixed );
    return zq_hResult( error );
}

int32_t ZQCALL zq_FileLineInputWstr(int32_t filenum, ZQWCHAR *target, ZQINT size)
{
    TEXT *t;
    int32_t error = readany( filenum, &t );
    assignwide( target, size, t );
    return zq_hResult( error );
}

int32_t ZQCALL zq_LineInput(const ZQSTRING *text, void *target, ZQINT size, int32_t fixed,
                            int32_t question, int32_t newline)
{
    TEXT *t;
    prompt( zq_hText( text ), text->data ? (size_t)text->len : 0, question );
    ZQ_FREETEMP( text );
    int32_t error = readkeyboard( newline, &t );
    zq_hAssignText( target, size, t->at, t->len, fixed );
    return zq_hResult( error );
}

int32_t ZQCALL zq_LineInputWstr(const ZQWCHAR *text, ZQWCHAR *target, ZQINT size, int32_t question,
                                int32_t newline)
{
    TEXT *t;
    zq_hOutputWide( ZQ_FILE_CONSOLE, text, zq_hWideLen( text ) );
    prompt( "", 0, question );
    int32_t error = readkeyboard( newline, &t );
    assignwide( target, size, t );
    return zq_hResult( error );
}

// ---------------------------------------------------------------------------- INPUT$

// So many units of the file's encoding, or keys; fewer at the end.
static int32_t readunits(ZQFILE *f, TEXT *text, size_t count)
{
    size_t size = f ? count * zq_hUnitSize( f->encoding ) : count;
    zq_hTextRoom( text, size );
    char *to = text->at + text->len;
    if( !f ) {
        text->len += zq_hKeyboardChars( to, size );
        return ZQ_OK;
    }
    size_t got;
    int32_t error = zq_hFileRead( f, to, size, &got );
    text->len += got;
    return error;
}

// One byte more of the next character. A file keeps it for now.
static int looknext(ZQFILE *f, char *bytes, size_t len)
{
    if( !f ) {
        return zq_hKeyboardChars( bytes + len, 1 ) == 1;
    }
    if( !zq_hFileMore( f, len + 1 ) || f->fill - f->at <= len ) {
        return 0;
    }
    bytes[len] = f->buffer[f->at + len];
    return 1;
}

// The next reader finds the rest in place of the last bytes that were looked at. False when it cannot.
static int leave(ZQFILE *f, size_t looked, const char *rest, size_t len)
{
    if( !f ) {
        return zq_hKeyboardBack( rest, len );
    }
    f->at += looked - len;
    memcpy( f->buffer + f->at, rest, len );
    return 1;
}

// That tells how many bytes a character takes
static int charencoding(const TEXT *text)
{
    return text->encoding == ZQ_ENC_KEYS ? zq_hTermEncoding() : text->encoding;
}

// One wide character. Where the file's character takes two, the second stays there, encoded on its own.
static int takewide(ZQFILE *f, TEXT *text)
{
    enum { CHAR_SIZE = 4 };
    int encoding = charencoding( text );
    char first[CHAR_SIZE], second[CHAR_SIZE];
    ZQWCHAR wide[CHAR_SIZE];
    size_t looked = 0, size = 1;
    while( looked < size && looknext( f, first, looked ) ) {
        size = zq_hCharSize( first, ++looked, encoding );
    }
    size = size < looked ? size : looked;
    const char *rest = first + size;
    size_t left = looked - size;
    if( zq_hDecodeWide( wide, first, size, encoding ) == 2 ) {
        size = zq_hEncode( first, wide[0], encoding );
        left = zq_hEncode( second, wide[1], encoding );
        rest = second;
    }
    zq_hTextRoom( text, size + left );
    memcpy( text->at + text->len, first, size );
    text->len += size;
    if( !leave( f, looked, rest, left ) ) {
        memcpy( text->at + text->len, rest, left );
        text->len += left;
    }
    return looked > 0;
}

// A terminal gives whole characters, and two bytes for a key that has none: never more than are missing are read.
static void readkeys(TEXT *text, size_t count)
{
    size_t at = 0, before, size;
    do {
        before = text->len;
        readunits( NULL, text, count );
        while( count > 0
               && (size = zq_hCharSize( text->at + at, text->len - at, charencoding( text ) )) <= text->len - at ) {
            at += size;
            count--;
        }
    } while( count > 0 && text->len > before );
}

static int32_t readwide(ZQFILE *f, TEXT *text, size_t count)
{
    if( !f && istyped( text->encoding ) ) {
        readkeys( text, count );
        return ZQ_OK;
    }
    if( f && (!(f->access & ZQ_ACCESS_READ) || f->kind == ZQ_KIND_ERROR) ) {
        return ZQ_ERR_FILEMODE;
    }
    while( count > 0 && takewide( f, text ) ) {
        count--;
    }
    return count > 0 && f && f->readfailed ? ZQ_ERR_FILEIO : ZQ_OK;
}

typedef int32_t READ(ZQFILE *f, TEXT *text, size_t count);

static int32_t readinput(READ *read, int32_t filenum, ZQINT count, TEXT **text)
{
    ZQFILE *f = NULL;
    *text = &current()->item;
    (*text)->len = 0;
    if( count <= 0 ) {
        return ZQ_OK;
    }
    if( filenum == ZQ_FILE_CONSOLE ) {
        zq_hKeyboardDropLine();
    } else {
        f = takefile( filenum );
        if( !f ) {
            return ZQ_ERR_FILENUM;
        }
    }
    if( f && f->kind == ZQ_KIND_CONSOLE && f->at == f->fill ) {     // nobody has begun a line: keys
        zq_hFileGive( f );
        f = NULL;
    }
    (*text)->encoding = f ? f->encoding : zq_hKeysEncoding();
    int32_t error = read( f, *text, (size_t)count );
    if( f ) {
        zq_hFileGive( f );
    }
    return error == ZQ_OK && (*text)->len == 0 ? ZQ_ERR_PASTEND : error;
}

ZQSTRING *ZQCALL zq_FileStrInput(ZQINT count, int32_t filenum)
{
    size_t len;
    TEXT *t;
    zq_hResult( readinput( readunits, filenum, count, &t ) );
    const char *text = narrowtext( t, &len );
    return zq_hTempFrom( text, len );
}

ZQWCHAR *ZQCALL zq_FileWstrInput(ZQINT count, int32_t filenum)
{
    size_t len;
    TEXT *t;
    zq_hResult( readinput( readwide, filenum, count, &t ) );
    return widetext( t, &len );
}
