// Files by number: buffer, position, OPEN, CLOSE, SEEK, EOF, LOF and LOC.
#include <stdlib.h>
#include "console.h"
#include "file.h"
#include "zq-string.h"

// Keeps a table of numbered files and moves their data through one buffer per file, which at each
// moment holds either bytes read ahead or bytes not yet written. An opener first claims a free
// place, then turns it into a file, pipe, printer, port or console; closing writes what is left,
// lets the handle go and frees the place again. Each place has its own lock: taking a file returns
// with the lock held, and the caller has to give the file back. The buffer routines rely on that
// lock and don't take it themselves.
enum { BUFFER_SIZE = 65536, RANDOM_RECLEN = 128 };
enum { READ_AHEAD = 8192 };         // of a file whose next access may lie anywhere

// LPRINT's printer has the first place, which no program can name.
static ZQFILE files[ZQ_FILES_MAX + 1];
static ZQFILE *const printer = &files[0];

// ---------------------------------------------------------------------------- the buffer

int64_t zq_hFilePosition(const ZQFILE *f)
{
    // offset is the file position of the buffer's first byte, not of the program. With offset 8192
    // and 10 bytes taken from the buffer, the position is 8202; while writing, the bytes still
    // waiting count instead.
    return f->offset + (int64_t)(f->writing ? f->fill : f->at);
}

static int64_t placefor(const ZQFILE *f)
{
    // Pipes, ports and printers know no positions, so the system call must get none and simply
    // goes on where the stream is.
    return f->seekable ? f->offset : ZQ_OFFSET_NONE;
}

static int32_t writeall(ZQFILE *f, const char *from, size_t len)
{
    // The system may take only part of the bytes, so the rest is tried again from the new offset.
    // A result of 0 counts as failure, or the loop might never end.
    while( len > 0 ) {
        ZQINT n = zq_hSysWrite( f->handle, from, len, placefor( f ) );
        if( n <= 0 ) {
            // Stays set until the number is opened again, so that CLOSE can still report a loss
            // that happened many writes earlier.
            f->lostdata = 1;
            return ZQ_ERR_FILEIO;
        }
        f->offset += n;
        from += n;
        len -= (size_t)n;
    }
    return ZQ_OK;
}

static int32_t flush(ZQFILE *f)
{
    // While reading, fill counts bytes that came from the file; these must not be written back.
    if( !f->writing || f->fill == 0 ) {
        return ZQ_OK;
    }
    size_t len = f->fill;
    f->fill = 0;                    // a full disk must not be tried again by every later call
    return writeall( f, f->buffer, len );
}

// Forgets what was read ahead; the position stays.
static int32_t emptybuffer(ZQFILE *f, int writing)
{
    // The order matters: flush moves offset past the written bytes, and the position is then taken
    // while at, fill and writing still have their old meaning. With offset 0, 100 bytes taken and
    // 8192 read ahead, offset becomes 100 and the rest is dropped.
    int32_t error = flush( f );
    f->offset = zq_hFilePosition( f );
    f->at = 0;
    f->fill = 0;
    f->writing = (uint8_t)writing;
    return error;
}

int32_t zq_hFileMove(ZQFILE *f, int64_t position)
{
    if( !f->seekable ) {
        // Without positions, only a move to the place where the file already stands can succeed.
        return position == zq_hFilePosition( f ) ? ZQ_OK : ZQ_ERR_FILEMODE;
    }
    // A move within what was read ahead costs no system call. With offset 1000 and 500 bytes in
    // the buffer, 1000 to 1500 are reached by changing at alone; 1500 leaves the buffer used up
    // but valid.
    if( !f->writing && position >= f->offset && position <= f->offset + (int64_t)f->fill ) {
        f->at = (size_t)(position - f->offset);
        return ZQ_OK;
    }
    // Keeps the collected bytes together when a program seeks to the very place where it would
    // write next.
    if( f->writing && position == zq_hFilePosition( f ) ) {
        return ZQ_OK;
    }
    // The new position holds even if writing the old bytes failed; the error is still returned.
    int32_t error = emptybuffer( f, 0 );
    f->offset = position;
    return error;
}

static int havebuffer(ZQFILE *f)
{
    // Allocated when data first moves and kept until closefile frees it, so a file that is opened
    // but never used needs none.
    if( !f->buffer ) {
        f->buffer = malloc( BUFFER_SIZE );
    }
    return f->buffer != NULL;
}

int32_t zq_hFileWrite(ZQFILE *f, const void *from, size_t len)
{
    if( !(f->access & ZQ_ACCESS_WRITE) || f->kind == ZQ_KIND_ERROR ) {
        return ZQ_ERR_FILEMODE;
    }
    if( f->kind == ZQ_KIND_CONSOLE ) {
        return zq_hConsoleWrite( from, len );
    }
    if( !havebuffer( f ) ) {
        return ZQ_ERR_MEMORY;
    }
    // Nothing can fail here: the buffer was used for reading, so there is nothing to write. offset
    // goes back from the end of the read-ahead to the program's position.
    if( !f->writing ) {
        emptybuffer( f, 1 );
    }
    // With 60000 bytes waiting, 10000 more don't fit in the remaining 5536: the old ones go out
    // and the new ones start an empty buffer. A text of 65536 bytes or more that doesn't fit goes
    // straight to the file, after the old bytes so that the order stays. If those fail, the new
    // text is not taken.
    if( len > BUFFER_SIZE - f->fill ) {
        int32_t error = flush( f );
        if( error != ZQ_OK || len >= BUFFER_SIZE ) {
            return error != ZQ_OK ? error : writeall( f, from, len );
        }
    }
    zq_hCopyText( f->buffer + f->fill, from, len );
    f->fill += len;
    return ZQ_OK;
}

// Moves what was read ahead to the buffer's start and reads more behind it.
static int readahead(ZQFILE *f)
{
    // With 8192 bytes in the buffer and 8190 used, the last 2 move to the front and offset grows
    // by 8190, so the position stays the same. memmove is needed because the two ranges may
    // overlap.
    size_t rest = f->fill - f->at;
    memmove( f->buffer, f->buffer + f->at, rest );
    f->offset += (int64_t)f->at;
    f->at = 0;
    f->fill = rest;

    // Input files are mostly read from front to back, so a full buffer pays off; the other modes
    // may jump away and waste it.
    size_t most = f->mode == ZQ_MODE_INPUT ? BUFFER_SIZE : READ_AHEAD;
    // The kept bytes were already read, so reading goes on behind them and not at offset.
    int64_t place = f->seekable ? f->offset + (int64_t)rest : ZQ_OFFSET_NONE;
    ZQINT n = zq_hSysRead( f->handle, f->buffer + rest, most - rest, place );
    f->fill += n > 0 ? (size_t)n : 0;
    return n > 0;
}

// Tries to have the wanted number of bytes ready, but returns 1 if there is at least one. Near the
// end there may be fewer, so a caller that needs them all must compare fill and at itself.
int zq_hFileMore(ZQFILE *f, size_t wanted)
{
    if( !(f->access & ZQ_ACCESS_READ) || !havebuffer( f ) ) {
        return 0;
    }
    // Bytes waiting to be written must reach the file first, as the same buffer now takes what is
    // read.
    if( f->writing ) {
        emptybuffer( f, 0 );
    }
    while( f->fill - f->at < wanted && readahead( f ) ) {
    }
    return f->at < f->fill;
}

int32_t zq_hFileRead(ZQFILE *f, void *to, size_t len, size_t *got)
{
    char *out = to;
    *got = 0;
    if( !(f->access & ZQ_ACCESS_READ) || f->kind == ZQ_KIND_ERROR ) {
        return ZQ_ERR_FILEMODE;
    }
    if( f->kind == ZQ_KIND_CONSOLE ) {
        *got = zq_hKeyboardChars( to, len );
        return ZQ_OK;
    }
    // The end of the file is no error here: the result is ZQ_OK, and got tells how many bytes
    // came.
    while( len > 0 && zq_hFileMore( f, 1 ) ) {
        size_t n = f->fill - f->at;
        n = n < len ? n : len;
        memcpy( out, f->buffer + f->at, n );
        f->at += n;
        out += n;
        len -= n;
        *got += n;
        // Large remainders skip the buffer. For 200000 bytes from a fresh input file, up to 65536
        // come through the buffer and the rest is read straight into the caller's memory, until
        // less than a buffer's worth is missing.
        while( len >= BUFFER_SIZE && f->at == f->fill ) {
            // Brings offset up to the position, since the direct read starts at offset and the
            // used bytes lie before it.
            emptybuffer( f, 0 );
            ZQINT direct = zq_hSysRead( f->handle, out, len, placefor( f ) );
            if( direct <= 0 ) {
                return direct < 0 ? ZQ_ERR_FILEIO : ZQ_OK;
            }
            f->offset += direct;
            out += direct;
            len -= (size_t)direct;
            *got += (size_t)direct;
        }
    }
    return ZQ_OK;
}

// ---------------------------------------------------------------------------- the table

ZQFILE *zq_hFileTake(int32_t filenum)
{
    // On success the lock stays held and the caller must call zq_hFileGive. On NULL no lock is
    // held and the error has already been reported, so callers don't report it again.
    if( filenum >= 1 && filenum <= ZQ_FILES_MAX ) {
        ZQFILE *f = &files[filenum];
        zq_hLock( &f->lock );
        if( f->kind != ZQ_KIND_FREE ) {
            return f;
        }
        zq_hUnlock( &f->lock );
    }
    zq_hError( ZQ_ERR_FILENUM );
    return NULL;
}

// The caller holds the file's lock, and the kind must not be ZQ_KIND_FREE.
static int32_t closefile(ZQFILE *f)
{
    int32_t error = ZQ_OK;
    if( f->kind == ZQ_KIND_FILE ) {
        // The result isn't needed: a failure sets lostdata, which also remembers those of earlier
        // writes.
        flush( f );
        error = f->lostdata ? ZQ_ERR_FILEIO : ZQ_OK;
        // Our end of a pipe must close before the wait for its process: a command that reads until
        // its input ends would otherwise never finish.
        int32_t closed = zq_hSysClose( f->handle );
        int32_t ended = f->process ? zq_hSysPipeEnd( f->process ) : ZQ_OK;
        // The earliest trouble wins: lost data, then closing, then the end of the process.
        error = error != ZQ_OK ? error : closed != ZQ_OK ? closed : ended;
    } else if( f->access & ZQ_ACCESS_WRITE ) {
        error = zq_hConsoleClose();
    }
    free( f->buffer );
    f->buffer = NULL;
    f->at = 0;
    f->fill = 0;
    f->kind = ZQ_KIND_FREE;
    return error;
}

int32_t ZQCALL zq_FileClose(int32_t filenum)
{
    ZQFILE *f = zq_hFileTake( filenum );
    if( !f ) {
        return ZQ_ERR_FILENUM;
    }
    int32_t error = closefile( f );
    zq_hFileGive( f );
    // Reported only after the lock is released.
    return zq_hError( error );
}

int32_t ZQCALL zq_FileCloseAll(void)
{
    int32_t first = ZQ_OK;
    // Goes on after a failure so that every number gets closed, and reports the first error at the
    // end. The printer at place 0 is left open; zq_hDevicesEnd closes it.
    for( int32_t i = 1; i <= ZQ_FILES_MAX; i++ ) {
        ZQFILE *f = &files[i];
        zq_hLock( &f->lock );
        int32_t error = f->kind != ZQ_KIND_FREE ? closefile( f ) : ZQ_OK;
        zq_hUnlock( &f->lock );
        first = first != ZQ_OK ? first : error;
    }
    return zq_hError( first );
}

int zq_hFilesFlush(void)
{
    int lostdata = 0;
    // Starts at 0, unlike the other loops over the table, because the printer may have bytes
    // waiting too.
    for( int32_t i = 0; i <= ZQ_FILES_MAX; i++ ) {
        ZQFILE *f = &files[i];
        zq_hLock( &f->lock );
        if( f->kind == ZQ_KIND_FILE ) {
            zq_hError( flush( f ) );
            // Also counts losses from before this call, so the result is 1 only if no open file
            // has lost anything so far.
            lostdata |= f->lostdata;
        }
        zq_hUnlock( &f->lock );
    }
    return !lostdata;
}

void ZQCALL zq_FileReset(void)
{
    zq_FileCloseAll();
}

void ZQCALL zq_FileResetEx(int32_t filenum)
{
    zq_FileClose( filenum );
}

// Gives the lowest free number, or 0 if all are in use. It reserves nothing: if another thread
// opens that number first, claim answers ZQ_ERR_FILEINUSE.
int32_t ZQCALL zq_FileFree(void)
{
    for( int32_t i = 1; i <= ZQ_FILES_MAX; i++ ) {
        if( files[i].kind == ZQ_KIND_FREE ) {
            return i;
        }
    }
    return 0;
}

// ---------------------------------------------------------------------------- OPEN

typedef struct {
    const char *text;
    uint8_t     encoding;
} ENCODINGNAME;

static const ENCODINGNAME encodings[] = {
    { "ascii",  ZQ_ENC_ASCII }, { "utf-8",  ZQ_ENC_UTF8 },  { "utf8",   ZQ_ENC_UTF8 },
    { "utf-16", ZQ_ENC_UTF16 }, { "utf16",  ZQ_ENC_UTF16 }, { "utf-32", ZQ_ENC_UTF32 },
    { "utf32",  ZQ_ENC_UTF32 },
};

// Only the first name is folded to lower case, so the second must already be. Both have to end
// together: "UTF8" matches "utf8", but "utf" doesn't.
static int samename(const char *a, const char *b)
{
    while( *a && ((*a >= 'A' && *a <= 'Z') ? *a | 0x20 : *a) == *b ) {
        a++;
        b++;
    }
    return !*a && !*b;
}

static int encodingof(const char *name, uint8_t *encoding)
{
    *encoding = ZQ_ENC_ASCII;
    // No name or an empty one means ASCII; an unknown name fails, and opennamed then refuses
    // before any number is claimed.
    if( !name || !*name ) {
        return 1;
    }
    for( size_t i = 0; i < sizeof encodings / sizeof *encodings; i++ ) {
        if( samename( name, encodings[i].text ) ) {
            *encoding = encodings[i].encoding;
            return 1;
        }
    }
    return 0;
}

enum { BYTE_ORDER_MARK = 0xfeff };

// Writes the mark to a new output file, or skips it at the start of an input file. The other modes
// leave the file as it is, since a mark belongs only at the very start.
static int32_t bytesordermark(ZQFILE *f)
{
    char mark[4];
    size_t len = zq_hEncode( mark, BYTE_ORDER_MARK, f->encoding );
    if( f->mode == ZQ_MODE_OUTPUT ) {
        return zq_hFileWrite( f, mark, len );
    }
    // Must run right after opening, while the buffer starts at offset 0. A short file may give
    // fewer bytes than the mark has, hence the test of fill. If the mark is absent, its bytes stay
    // to be read as text.
    if( f->mode == ZQ_MODE_INPUT && zq_hFileMore( f, len ) && f->fill >= len
        && memcmp( f->buffer, mark, len ) == 0 ) {
        f->at = len;
    }
    return ZQ_OK;
}

// What OPEN was asked for, still unchecked apart from the encoding. The openers fill it by
// position, so the order of the fields matters.
typedef struct {
    uint32_t mode;
    uint32_t access;
    uint32_t lock;
    int32_t  reclen;
    uint8_t  encoding;
} WISH;

// Finds the number free and keeps it locked, or says why not.
static int32_t claim(int32_t filenum, const WISH *wish, ZQFILE **file)
{
    // Checked at full width before the values are narrowed to a byte, where a mode of 256 would
    // pass as 0.
    if( wish->mode > ZQ_MODE_APPEND || wish->access > ZQ_ACCESS_BOTH || wish->lock > ZQ_LOCK_BOTH
        || wish->reclen < 0 ) {
        return ZQ_ERR_ARGUMENT;
    }
    if( filenum < 1 || filenum > ZQ_FILES_MAX ) {
        return ZQ_ERR_FILENUM;
    }
    ZQFILE *f = &files[filenum];
    zq_hLock( &f->lock );
    if( f->kind != ZQ_KIND_FREE ) {
        zq_hUnlock( &f->lock );
        return ZQ_ERR_FILEINUSE;
    }
    // kind stays ZQ_KIND_FREE here. An opener sets it only once it has something open, so a failed
    // OPEN leaves the number free without further work.
    f->handle = 0;
    f->process = 0;
    f->mode = (uint8_t)wish->mode;
    // INPUT, OUTPUT and APPEND settle the access themselves, whatever was asked; only the other
    // modes follow the wish, and get both ways without one.
    f->access = wish->mode == ZQ_MODE_INPUT ? ZQ_ACCESS_READ
              : wish->mode == ZQ_MODE_OUTPUT || wish->mode == ZQ_MODE_APPEND ? ZQ_ACCESS_WRITE
              : wish->access == ZQ_ACCESS_ANY ? ZQ_ACCESS_BOTH : (uint8_t)wish->access;
    f->encoding = wish->encoding;
    f->seekable = 0;
    f->writing = 0;
    // Positions count records in RANDOM files and bytes elsewhere. As the length is thus never 0,
    // the position routines can divide by it.
    f->reclen = wish->mode != ZQ_MODE_RANDOM ? 1 : wish->reclen ? wish->reclen : RANDOM_RECLEN;
    f->width = 0;
    f->column = 0;
    f->lostdata = 0;
    f->offset = 0;
    *file = f;
    return ZQ_OK;
}

static int32_t openpath(ZQFILE *f, const char *name, const WISH *wish)
{
    // Passes the wish as it was asked and not f->access, so that the system side can tell "no
    // wish" from "both" and try less. What it could get comes back in how: a file that may only be
    // read ends up with read access.
    ZQOPEN how = { f->mode, (uint8_t)wish->access, (uint8_t)wish->lock, 0 };
    int32_t error = zq_hSysOpen( name, &how, &f->handle );
    if( error != ZQ_OK ) {
        return error;
    }
    // Set before the mark is written, so that opentarget closes the handle if that fails.
    f->kind = ZQ_KIND_FILE;
    f->access = how.access;
    f->seekable = how.seekable;
    // Writes go to offset, so it has to start at the file's end.
    if( f->mode == ZQ_MODE_APPEND && f->seekable ) {
        f->offset = zq_hSysSize( f->handle );
    }
    if( f->encoding != ZQ_ENC_ASCII ) {
        error = bytesordermark( f );
    }
    return error;
}

static int32_t openpipe(ZQFILE *f, const char *command)
{
    // A pipe has one direction. In the modes that allow both, only an explicit wish to read gives
    // reading; no wish, or both, gives writing.
    int reads = f->mode == ZQ_MODE_INPUT || f->access == ZQ_ACCESS_READ;
    // What the program printed so far should appear ahead of the command's own output.
    zq_hFlushConsole();
    int32_t error = zq_hSysPipe( command, reads, &f->handle, &f->process );
    if( error == ZQ_OK ) {
        f->kind = ZQ_KIND_FILE;
        f->access = reads ? ZQ_ACCESS_READ : ZQ_ACCESS_WRITE;
    }
    return error;
}

static int32_t openprinter(ZQFILE *f, const char *name)
{
    // May set process when printing goes through a command; closefile then waits for it.
    int32_t error = zq_hSysPrinter( name, &f->handle, &f->process );
    if( error == ZQ_OK ) {
        f->kind = ZQ_KIND_FILE;
        f->access = ZQ_ACCESS_WRITE;
    }
    return error;
}

static int32_t openserial(ZQFILE *f, const char *name)
{
    int32_t error = zq_hSysSerial( name, &f->handle );
    if( error == ZQ_OK ) {
        // The access that claim worked out stays, so a port opened FOR INPUT refuses writes.
        f->kind = ZQ_KIND_FILE;
    }
    return error;
}

typedef enum { AS_PATH, AS_CONSOLE, AS_SCREEN, AS_ERROR, AS_PIPE, AS_PRINTER, AS_SERIAL } TARGET;

static int32_t opentarget(TARGET target, const char *name, const WISH *wish, int32_t filenum)
{
    ZQFILE *f;
    int32_t error = claim( filenum, wish, &f );
    if( error != ZQ_OK ) {
        return error;
    }
    switch( target ) {
    case AS_PATH:    error = openpath( f, name, wish ); break;
    case AS_PIPE:    error = openpipe( f, name );       break;
    case AS_PRINTER: error = openprinter( f, name );    break;
    case AS_SERIAL:  error = openserial( f, name );     break;
    case AS_ERROR:   f->kind = ZQ_KIND_ERROR;           break;
    case AS_CONSOLE:
    case AS_SCREEN:  f->kind = ZQ_KIND_CONSOLE;         break;
    }
    // A kind that is set means a handle is open although a later step failed. The first error is
    // the one returned; that of closing is dropped.
    if( error != ZQ_OK && f->kind != ZQ_KIND_FREE ) {
        closefile( f );
    }
    zq_hFileGive( f );
    return error;
}

static int32_t opennamed(TARGET target, const ZQSTRING *name, WISH wish, int32_t filenum,
                         const char *encoding)
{
    // The name is freed only after the open has used its text, and on failure as well, since this
    // routine uses up a temporary.
    int32_t error = encodingof( encoding, &wish.encoding )
                  ? opentarget( target, zq_hText( name ), &wish, filenum ) : ZQ_ERR_ARGUMENT;
    ZQ_FREETEMP( name );
    return zq_hError( error );
}

int32_t ZQCALL zq_FileOpen(const ZQSTRING *name, uint32_t mode, uint32_t access, uint32_t lock,
                           int32_t filenum, int32_t reclen)
{
    return opennamed( AS_PATH, name, (WISH){ mode, access, lock, reclen, 0 }, filenum, NULL );
}

#define OPENER(routine, target)                                                                    \
    int32_t ZQCALL routine(const ZQSTRING *name, uint32_t mode, uint32_t access, uint32_t lock,    \
                           int32_t filenum, int32_t reclen, const char *encoding)                  \
    {                                                                                              \
        return opennamed( target, name, (WISH){ mode, access, lock, reclen, 0 }, filenum, encoding ); \
    }

OPENER( zq_FileOpenEncod, AS_PATH )
OPENER( zq_FileOpenCons,  AS_CONSOLE )
OPENER( zq_FileOpenErr,   AS_ERROR )
OPENER( zq_FileOpenPipe,  AS_PIPE )
OPENER( zq_FileOpenScrn,  AS_SCREEN )
OPENER( zq_FileOpenLpt,   AS_PRINTER )
OPENER( zq_FileOpenCom,   AS_SERIAL )

// "COM1:9600,n" is a device, "COMMENTS" is not: digits, then a colon.
static int isdevice(const char *name, const char *device)
{
    for( ; *device; name++, device++ ) {
        // At the name's end the folded zero byte is a blank, which differs from each letter, so
        // the loop never runs past a short name.
        if( (*name | 0x20) != *device ) {
            return 0;
        }
    }
    while( *name >= '0' && *name <= '9' ) {
        name++;
    }
    return *name == ':';
}

int32_t ZQCALL zq_FileOpenQB(const ZQSTRING *name, uint32_t mode, uint32_t access, uint32_t lock,
                             int32_t filenum, int32_t reclen)
{
    static const struct { const char *name; TARGET target; } devices[] = {
        { "cons", AS_CONSOLE }, { "scrn", AS_SCREEN }, { "kybd", AS_CONSOLE },
        { "lpt",  AS_PRINTER }, { "com",  AS_SERIAL },
    };
    TARGET target = AS_PATH;
    for( size_t i = 0; i < sizeof devices / sizeof *devices; i++ ) {
        // At most one device can match, so the loop needs no break. "COM1:9600" gives the serial
        // port; "DATA.TXT" matches none and stays a path.
        if( isdevice( zq_hText( name ), devices[i].name ) ) {
            target = devices[i].target;
        }
    }
    return opennamed( target, name, (WISH){ mode, access, lock, reclen, 0 }, filenum, NULL );
}

// The letters of OPEN's short form: "R", "W", "RW" in any case.
static int accessof(const char *text, uint32_t *result)
{
    *result = 0;
    for( ; *text; text++ ) {
        // "RW" gives both bits and an empty text none. The text for the lock is read here too, so
        // the lock values must use the same bits as the access values.
        switch( *text | 0x20 ) {
        case 'r': *result |= ZQ_ACCESS_READ;  break;
        case 'w': *result |= ZQ_ACCESS_WRITE; break;
        case 's':
        case ' ': break;
        default:  return 0;
        }
    }
    return 1;
}

int32_t ZQCALL zq_FileOpenShort(const ZQSTRING *modetext, int32_t filenum, const ZQSTRING *name,
                                int32_t reclen, const ZQSTRING *accesstext, const ZQSTRING *locktext)
{
    static const char letters[] = "brioa";      // in the order of the modes
    WISH wish = { .reclen = reclen };
    // Only the first letter counts: "INPUT" gives 'i', at place 2. An empty text turns into a
    // blank, which is not among the letters, and so ends in ZQ_ERR_ARGUMENT.
    char letter = (char)(zq_hText( modetext )[0] | 0x20);
    const char *found = strchr( letters, letter );
    int good = found && letter && accessof( zq_hText( accesstext ), &wish.access )
             && accessof( zq_hText( locktext ), &wish.lock );
    wish.mode = found ? (uint32_t)(found - letters) : 0;
    int32_t error = good ? opentarget( AS_PATH, zq_hText( name ), &wish, filenum ) : ZQ_ERR_ARGUMENT;
    ZQ_FREETEMP( modetext );
    ZQ_FREETEMP( name );
    ZQ_FREETEMP( accesstext );
    ZQ_FREETEMP( locktext );
    return zq_hError( error );
}

// LPRINT opens it when it is first needed.
ZQFILE *zq_hPrinterTake(void)
{
    zq_hLock( &printer->lock );
    // Returns with the lock held, as zq_hFileTake does. If opening fails, kind stays free and the
    // next LPRINT tries again.
    if( printer->kind != ZQ_KIND_FREE ) {
        return printer;
    }
    // claim isn't used for this place, so these are set here. width is left alone, as zq_WidthDev
    // may have set it before the first LPRINT.
    printer->mode = ZQ_MODE_OUTPUT;
    printer->reclen = 1;
    int32_t error = openprinter( printer, "LPT1:" );
    if( error == ZQ_OK ) {
        return printer;
    }
    zq_hUnlock( &printer->lock );
    zq_hError( error );
    return NULL;
}

void zq_hDevicesEnd(void)
{
    // Files go first, as closing one may still concern the console; the console is flushed and the
    // terminal ended after that. The printer's lock isn't taken, so no other thread may be
    // printing by now.
    zq_FileCloseAll();
    if( printer->kind != ZQ_KIND_FREE ) {
        closefile( printer );
    }
    zq_hFlushConsole();
    zq_hTermEnd();
}

// ---------------------------------------------------------------------------- positions

static int64_t sizeof_(ZQFILE *f)
{
    // Bytes still in the buffer are unknown to the system, so they are written before it is asked.
    // Files without positions, and those whose flush fails, give 0.
    return f->seekable && flush( f ) == ZQ_OK ? zq_hSysSize( f->handle ) : 0;
}

static int hasmore(ZQFILE *f)
{
    if( !f->writing && f->at < f->fill ) {
        return 1;
    }
    // A seekable file is answered by comparing position and size. For a pipe or port the only way
    // is to try to read, which may wait for data.
    return f->seekable ? zq_hFilePosition( f ) < sizeof_( f ) : zq_hFileMore( f, 1 );
}

int32_t ZQCALL zq_FileEof(int32_t filenum)
{
    // A wrong number must end the loops that ask.
    if( filenum == ZQ_FILE_CONSOLE ) {
        return zq_hKeyboardMore() ? ZQ_FALSE : ZQ_TRUE;
    }
    ZQFILE *f = zq_hFileTake( filenum );
    if( !f ) {
        return ZQ_TRUE;
    }
    int readable = f->access & ZQ_ACCESS_READ;
    // Noted while the lock is held; after zq_hFileGive another thread may close the number or open
    // it anew. A number open only for writing is always at its end.
    int iskeyboard = readable && f->kind == ZQ_KIND_CONSOLE;
    int more = readable && f->kind == ZQ_KIND_FILE && hasmore( f );
    zq_hFileGive( f );
    if( iskeyboard ) {                  // waits: others may use the file number meanwhile
        more = zq_hKeyboardMore();
    }
    return more ? ZQ_FALSE : ZQ_TRUE;
}

int64_t ZQCALL zq_FileSize(int32_t filenum)
{
    ZQFILE *f = zq_hFileTake( filenum );
    int64_t size = 0;
    if( f ) {
        size = sizeof_( f );
        zq_hFileGive( f );
    }
    return size;
}

// Records or bytes that lie before the position.
int64_t ZQCALL zq_FileLocation(int32_t filenum)
{
    ZQFILE *f = zq_hFileTake( filenum );
    int64_t location = 0;
    if( f ) {
        // In a RANDOM file with records of 128 bytes, position 256 gives 2, the records passed;
        // zq_FileTell gives 3, the record that comes next.
        location = zq_hFilePosition( f ) / f->reclen;
        zq_hFileGive( f );
    }
    return location;
}

int64_t ZQCALL zq_FileTell(int32_t filenum)
{
    ZQFILE *f = zq_hFileTake( filenum );
    int64_t position = 0;
    if( f ) {
        position = zq_hFilePosition( f ) / f->reclen + 1;
        zq_hFileGive( f );
    }
    return position;
}

int32_t ZQCALL zq_FileSeekLarge(int32_t filenum, int64_t position)
{
    ZQFILE *f = zq_hFileTake( filenum );
    if( !f ) {
        return ZQ_ERR_FILENUM;
    }
    int64_t offset;
    // Turns the numbering from 1 into an offset, the reverse of zq_FileTell: record 3 of 128 bytes
    // starts at 256. A product too large for 64 bits is refused, not wrapped round.
    int32_t error = position < 1 || __builtin_mul_overflow( position - 1, f->reclen, &offset )
                  ? ZQ_ERR_ARGUMENT : zq_hFileMove( f, offset );
    zq_hFileGive( f );
    return zq_hError( error );
}

int32_t ZQCALL zq_FileSeek(int32_t filenum, int32_t position)
{
    return zq_FileSeekLarge( filenum, position );
}

// ---------------------------------------------------------------------------- LOCK

// What others wrote before the lock must be read, and be written before it goes.
static int32_t lockrange(int32_t filenum, int64_t first, int64_t last, int lock)
{
    ZQFILE *f = zq_hFileTake( filenum );
    if( !f ) {
        return ZQ_ERR_FILENUM;
    }
    int32_t error;
    int64_t end;
    // A last of 0 means that only the first record is meant.
    if( last == 0 ) {
        last = first;
    }
    // end lies just behind the last record: records 2 to 3 of 128 bytes run from 128 to 384, a
    // length of 256. As first is not above last, a product that fits for last also fits for begin.
    if( first < 1 || last < first || __builtin_mul_overflow( last, f->reclen, &end ) ) {
        error = ZQ_ERR_ARGUMENT;
    } else if( !f->seekable ) {
        error = ZQ_ERR_FILEMODE;
    } else {
        error = emptybuffer( f, 0 );
        // If the waiting bytes can't be written, the lock stays as it was, also when unlocking.
        if( error == ZQ_OK ) {
            int64_t begin = (first - 1) * f->reclen;
            error = zq_hSysLockRange( f->handle, begin, end - begin, lock );
        }
    }
    zq_hFileGive( f );
    return zq_hError( error );
}

int32_t ZQCALL zq_FileLock(int32_t filenum, uint32_t first, uint32_t last)
{
    // The unsigned numbers widen to 64 bits, so that even the largest stays positive.
    return lockrange( filenum, first, last, 1 );
}

int32_t ZQCALL zq_FileLockLarge(int32_t filenum, int64_t first, int64_t last)
{
    return lockrange( filenum, first, last, 1 );
}

int32_t ZQCALL zq_FileUnlock(int32_t filenum, uint32_t first, uint32_t last)
{
    return lockrange( filenum, first, last, 0 );
}

int32_t ZQCALL zq_FileUnlockLarge(int32_t filenum, int64_t first, int64_t last)
{
    return lockrange( filenum, first, last, 0 );
}

// ---------------------------------------------------------------------------- the rest

int32_t ZQCALL zq_FileKill(const ZQSTRING *name)
{
    int32_t error = zq_hSysDelete( zq_hText( name ) );
    ZQ_FREETEMP( name );
    return zq_hError( error );
}

// "LPT1:" is where LPRINT goes, any other device the screen.
int32_t ZQCALL zq_WidthDev(const ZQSTRING *device, int32_t width)
{
    // The device must be looked at before its text is freed.
    int isprinter = isdevice( zq_hText( device ), "lpt" );
    ZQ_FREETEMP( device );
    if( !isprinter ) {
        return zq_Width( width, -1 );
    }
    if( width >= 0 ) {
        zq_hLock( &printer->lock );
        // Kept even if the printer isn't open yet. A negative width changes nothing.
        printer->width = width;
        zq_hUnlock( &printer->lock );
    }
    return ZQ_OK;
}

int32_t ZQCALL zq_WidthFile(int32_t filenum, int32_t width)
{
    ZQFILE *f = zq_hFileTake( filenum );
    if( !f ) {
        return ZQ_ERR_FILENUM;
    }
    if( width >= 0 ) {
        // Holds only until the number is closed, as claim sets it back to 0 for the next OPEN.
        f->width = width;
    }
    zq_hFileGive( f );
    return ZQ_OK;
}
