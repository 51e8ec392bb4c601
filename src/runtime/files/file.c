// Files by number: buffer, position, CLOSE, SEEK, EOF, LOF, LOC and LOCK.
#include <stdlib.h>
#include "console/console.h"
#include "files/file.h"
#include "text/string.h"

enum { BUFFER_SIZE = 65536 };
// A file whose next access may lie anywhere is read in smaller pieces, and the first one behind a jump
// is the smallest: the next access may be another jump.
enum { READ_AHEAD = 8192, READ_JUMPED = 512 };

ZQFILE zq_hFiles[ZQ_FILES_MAX + 1];

// ---------------------------------------------------------------------------- the buffer

int64_t zq_hFilePosition(const ZQFILE *f)
{
    return f->offset + (int64_t)(f->writing ? f->fill : f->at);
}

static int64_t placefor(const ZQFILE *f)
{
    return !f->seekable ? ZQ_OFFSET_NONE : f->mode == ZQ_MODE_APPEND ? ZQ_OFFSET_END : f->offset;
}

// What the program has printed stands in front of what a command makes of its text, or of its end.
static void printfirst(const ZQFILE *f)
{
    if( f->process ) {
        zq_hFlushConsole();
    }
}

static int32_t writeall(ZQFILE *f, const char *from, size_t len)
{
    printfirst( f );
    while( len > 0 ) {
        ZQINT n = f->process ? zq_hSysPipeWrite( f->handle, from, len )
                             : zq_hSysWrite( f->handle, from, len, placefor( f ) );
        if( n <= 0 ) {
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
        return position == zq_hFilePosition( f ) ? ZQ_OK : ZQ_ERR_FILEMODE;
    }
    // What was read ahead counts only for what follows: others may have written there meanwhile.
    if( !f->isshared && position == zq_hFilePosition( f ) ) {
        return ZQ_OK;
    }
    int32_t error = emptybuffer( f, 0 );
    f->offset = position;
    f->jumped = 1;
    return error;
}

static int havebuffer(ZQFILE *f)
{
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
    if( f->kind == ZQ_KIND_STREAM ) {
        return zq_hStreamWrite( from, len, from, len );
    }
    if( !havebuffer( f ) ) {
        return ZQ_ERR_MEMORY;
    }
    if( !f->seekable && !f->writing && f->at < f->fill ) {
        return writeall( f, from, len );        // what has been received comes only once
    }
    if( !f->writing ) {
        emptybuffer( f, 1 );
    }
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

static ZQINT readmore(ZQFILE *f, void *to, size_t len, int64_t place)
{
    __atomic_store_n( &f->waits, !f->seekable, __ATOMIC_RELAXED );
    ZQINT n = zq_hSysRead( f->handle, to, len, place );
    __atomic_store_n( &f->waits, 0, __ATOMIC_RELAXED );
    f->readfailed = n < 0;
    f->unread |= f->readfailed;
    return n;
}

// Moves what was read ahead to the buffer's start and reads more behind it.
static int readahead(ZQFILE *f)
{
    size_t rest = f->fill - f->at;
    memmove( f->buffer, f->buffer + f->at, rest );
    f->offset += (int64_t)f->at;
    f->at = 0;
    f->fill = rest;

    size_t most = f->jumped ? READ_JUMPED : f->mode == ZQ_MODE_INPUT ? BUFFER_SIZE : READ_AHEAD;
    f->jumped = 0;
    int64_t place = f->seekable ? f->offset + (int64_t)rest : ZQ_OFFSET_NONE;
    ZQINT n = readmore( f, f->buffer + rest, most - rest, place );
    f->fill += n > 0 ? (size_t)n : 0;
    return n > 0;
}

// The keyboard as a file, whatever numbers OPEN CONS gives it. Its buffer holds a line, with the line's end.
static ZQFILE keyboard = {
    .kind = ZQ_KIND_CONSOLE, .mode = ZQ_MODE_INPUT, .access = ZQ_ACCESS_READ, .encoding = ZQ_ENC_KEYS, .reclen = 1,
};

ZQFILE *zq_hKeyboardTake(void)
{
    zq_hLock( &keyboard.lock );
    return &keyboard;
}

void zq_hKeyboardDropLine(void)
{
    ZQFILE *f = zq_hKeyboardTake();
    f->at = f->fill;
    zq_hFileGive( f );
}

static int nextline(void)
{
    static ZQTEXT line;
    size_t len = zq_hKeyboardLine( &line, 1 );
    if( len > 0 && len == line.len && zq_hTermInput() ) {   // Ctrl+D has sent it
        if( len == line.room ) {
            line.at = zq_hRealloc( line.at, ++line.room );
        }
        line.at[len++] = '\n';
    }
    keyboard.buffer = line.at;
    keyboard.encoding = (uint8_t)line.encoding;
    keyboard.at = 0;
    keyboard.fill = len;
    return len > 0;
}

int zq_hFileMore(ZQFILE *f, size_t wanted)
{
    if( f == &keyboard ) {
        return f->at < f->fill || nextline();
    }
    if( !(f->access & ZQ_ACCESS_READ) || !havebuffer( f ) ) {
        return 0;
    }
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
        size_t ahead = f->fill - f->at < len ? f->fill - f->at : len;
        zq_hCopyText( out, f->buffer + f->at, ahead );
        f->at += ahead;
        *got = ahead + zq_hKeyboardChars( out + ahead, len - ahead );
        return ZQ_OK;
    }
    while( len > 0 && zq_hFileMore( f, 1 ) ) {
        size_t n = f->fill - f->at;
        n = n < len ? n : len;
        memcpy( out, f->buffer + f->at, n );
        f->at += n;
        out += n;
        len -= n;
        *got += n;
        while( len >= BUFFER_SIZE && f->at == f->fill ) {
            emptybuffer( f, 0 );
            ZQINT direct = readmore( f, out, len, placefor( f ) );
            if( direct <= 0 ) {
                return direct < 0 ? ZQ_ERR_FILEIO : ZQ_OK;
            }
            f->offset += direct;
            out += direct;
            len -= (size_t)direct;
            *got += (size_t)direct;
        }
    }
    return len > 0 && f->readfailed ? ZQ_ERR_FILEIO : ZQ_OK;
}

// ---------------------------------------------------------------------------- the table

static ZQFILE *takeopen(int32_t filenum)
{
    if( filenum >= 1 && filenum <= ZQ_FILES_MAX ) {
        ZQFILE *f = &zq_hFiles[filenum];
        zq_hLock( &f->lock );
        if( f->kind != ZQ_KIND_FREE ) {
            return f;
        }
        zq_hUnlock( &f->lock );
    }
    return NULL;
}

ZQFILE *zq_hFileTake(int32_t filenum)
{
    ZQFILE *f = takeopen( filenum );
    if( !f ) {
        zq_hError( ZQ_ERR_FILENUM );
    }
    return f;
}

int32_t zq_hFileEndPut(ZQFILE *f)
{
    return f->isshared ? flush( f ) : ZQ_OK;
}

void zq_hFileShare(ZQFILE *f, uintptr_t identity)
{
    for( int32_t i = 1; i <= ZQ_FILES_MAX && identity; i++ ) {
        ZQFILE *other = &zq_hFiles[i];
        if( other == f || __atomic_load_n( &other->identity, __ATOMIC_SEQ_CST ) != identity ) {
            continue;                   // without its lock: a pipe's thread may keep that for ever
        }
        zq_hLock( &other->lock );
        if( other->identity == identity && (f->access | other->access) & ZQ_ACCESS_WRITE ) {
            flush( other );
            other->isshared |= f->identity != 0;
            f->isshared |= f->identity != 0;
        }
        zq_hUnlock( &other->lock );
    }
}

// All but the buffer
static int32_t endfile(ZQFILE *f)
{
    int32_t error = ZQ_OK;
    if( f->kind == ZQ_KIND_FILE ) {
        flush( f );
        printfirst( f );
        error = f->lostdata || f->unread ? ZQ_ERR_FILEIO : ZQ_OK;
        int32_t closed = zq_hSysClose( f->handle );
        int32_t ended = f->process ? zq_hSysPipeEnd( f->process ) : ZQ_OK;
        error = error != ZQ_OK ? error : closed != ZQ_OK ? closed : ended;
    } else if( f->access & ZQ_ACCESS_WRITE ) {
        error = zq_hConsoleClose();
    }
    __atomic_store_n( &f->identity, 0, __ATOMIC_SEQ_CST );      // behind the last write, which others may need
    f->at = 0;
    f->fill = 0;
    f->kind = ZQ_KIND_FREE;
    return error;
}

// FREEFILE gives the lowest free number that no other thread has closed or got from it, since that one may be about to
// open it; when there is none, the one for which that was longest ago.
static struct {
    const ZQTHREAD *thread;
    uint64_t        time;           // counts such events; 0: nobody's
} claims[ZQ_FILES_MAX + 1];

static ZQLOCK claiming;

static void claimnumber(int32_t filenum)
{
    static uint64_t now;
    zq_hThreadWatch();
    claims[filenum].thread = zq_hThread();
    claims[filenum].time = ++now;
}

int32_t zq_hFileEnd(ZQFILE *f)
{
    zq_hLock( &claiming );
    claimnumber( (int32_t)(f - zq_hFiles) );    // before it is free
    zq_hUnlock( &claiming );
    int32_t error = endfile( f );
    free( f->buffer );
    f->buffer = NULL;
    return error;
}

static int32_t closetaken(ZQFILE *f)
{
    int32_t error = zq_hFileEnd( f );
    zq_hFileGive( f );
    return zq_hResult( error );
}

int32_t ZQCALL zq_FileClose(int32_t filenum)
{
    ZQFILE *f = zq_hFileTake( filenum );
    return f ? closetaken( f ) : ZQ_ERR_FILENUM;
}

// The statement. An error handler closes what may have been opened, and asks for ERR behind it.
int32_t ZQCALL zq_FileCloseIfOpen(int32_t filenum)
{
    ZQFILE *f = takeopen( filenum );
    return f ? closetaken( f ) : ZQ_OK;
}

int32_t ZQCALL zq_FileCloseAll(void)
{
    int32_t first = ZQ_OK;
    for( int32_t i = 1; i <= ZQ_FILES_MAX; i++ ) {
        ZQFILE *f = &zq_hFiles[i];
        zq_hLock( &f->lock );
        int32_t error = f->kind != ZQ_KIND_FREE ? zq_hFileEnd( f ) : ZQ_OK;
        zq_hUnlock( &f->lock );
        first = first != ZQ_OK ? first : error;
    }
    return zq_hResult( first );
}

// False when a thread may keep it for ever. Such a file has nothing to be written.
static int takeunlesswaiting(ZQFILE *f)
{
    while( !zq_hLockTry( &f->lock ) ) {
        if( __atomic_load_n( &f->waits, __ATOMIC_RELAXED ) ) {
            return 0;
        }
    }
    return 1;
}

// The buffer stays: a signal may have stopped malloc, which would wait for itself.
static void endatexit(ZQFILE *f)
{
    if( f->kind != ZQ_KIND_FREE ) {
        if( !(f->access & ZQ_ACCESS_WRITE) ) {
            f->process = 0;             // may go on: nobody waits for its text any more
        }
        endfile( f );
    }
}

void zq_hFilesLeave(void)
{
    for( int32_t i = 0; i <= ZQ_FILES_MAX; i++ ) {
        zq_hLockLeave( &zq_hFiles[i].lock );
    }
    zq_hLockLeave( &keyboard.lock );
}

void zq_hDevicesEnd(void)
{
    zq_hEndAlone();                     // to others, their files are not open any more
    for( int32_t i = 0; i <= ZQ_FILES_MAX; i++ ) {
        if( takeunlesswaiting( &zq_hFiles[i] ) ) {
            endatexit( &zq_hFiles[i] );
            zq_hUnlock( &zq_hFiles[i].lock );
        }
    }
    zq_hFlushConsole();
    zq_hTermEnd();
}

int zq_hFilesFlush(void)
{
    int failed = 0;
    for( int32_t i = 0; i <= ZQ_FILES_MAX; i++ ) {
        ZQFILE *f = &zq_hFiles[i];
        if( !takeunlesswaiting( f ) ) {
            continue;
        }
        if( f->kind == ZQ_KIND_FILE ) {
            // A command may change records. Files of /proc say that they are empty, and may give their text only once.
            int rereads = f->identity && zq_hSysSize( f->handle ) > 0;
            zq_hError( rereads ? emptybuffer( f, 0 ) : flush( f ) );
            failed |= f->lostdata | f->unread;
        }
        zq_hUnlock( &f->lock );
    }
    return !failed;
}

void ZQCALL zq_FileReset(void)
{
    zq_FileCloseAll();
}

void ZQCALL zq_FileResetEx(int32_t filenum)
{
    zq_FileClose( filenum );
}

// ---------------------------------------------------------------------------- FREEFILE

void zq_hFileEndThread(const ZQTHREAD *thread)
{
    zq_hLock( &claiming );
    for( int32_t i = 1; i <= ZQ_FILES_MAX; i++ ) {
        if( claims[i].thread == thread ) {
            claims[i].time = 0;
        }
    }
    zq_hUnlock( &claiming );
}

int32_t ZQCALL zq_FileFree(void)
{
    int32_t filenum = 0;
    uint64_t oldest = UINT64_MAX;
    zq_hLock( &claiming );
    for( int32_t i = 1; i <= ZQ_FILES_MAX && oldest > 0; i++ ) {
        uint64_t time = claims[i].thread == zq_hThread() ? 0 : claims[i].time;
        if( time < oldest && __atomic_load_n( &zq_hFiles[i].kind, __ATOMIC_RELAXED ) == ZQ_KIND_FREE ) {
            oldest = time;
            filenum = i;
        }
    }
    if( filenum ) {
        claimnumber( filenum );
    }
    zq_hUnlock( &claiming );
    return filenum;
}

// ---------------------------------------------------------------------------- positions

static int64_t sizeof_(ZQFILE *f)
{
    int64_t size = f->seekable && flush( f ) == ZQ_OK ? zq_hSysSize( f->handle ) : 0;
    if( size < 0 ) {
        f->unread = 1;
        zq_hError( ZQ_ERR_FILEIO );
        return 0;
    }
    return size;
}

int32_t ZQCALL zq_FileEof(int32_t filenum)
{
    if( filenum == ZQ_FILE_CONSOLE ) {
        return zq_hKeyboardMore() ? ZQ_FALSE : ZQ_TRUE;
    }
    ZQFILE *f = zq_hFileTake( filenum );
    if( !f ) {
        return ZQ_TRUE;                 // a wrong number must end the loops that ask
    }
    int readable = f->access & ZQ_ACCESS_READ;
    int iskeyboard = readable && f->kind == ZQ_KIND_CONSOLE;
    // Only reading tells: the files of /proc and /sys have another size than their text.
    int more = readable && f->kind == ZQ_KIND_FILE && zq_hFileMore( f, 1 );
    if( !more && f->readfailed ) {
        zq_hError( ZQ_ERR_FILEIO );
    }
    zq_hFileGive( f );
    if( iskeyboard ) {                  // waits: others may use the file number meanwhile
        f = zq_hKeyboardTake();
        more = f->at < f->fill;
        zq_hFileGive( f );
        more = more || zq_hKeyboardMore();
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
    int32_t error = position < 1 || __builtin_mul_overflow( position - 1, f->reclen, &offset )
                  ? ZQ_ERR_ARGUMENT : zq_hFileMove( f, offset );
    zq_hFileGive( f );
    return zq_hResult( error );
}

int32_t ZQCALL zq_FileSeek(int32_t filenum, int32_t position)
{
    return zq_FileSeekLarge( filenum, position );
}

// ---------------------------------------------------------------------------- LOCK

// What others wrote before the lock must be read, and our own text must be in the file before it goes.
static int32_t lockrange(int32_t filenum, int64_t first, int64_t last, int lock)
{
    ZQFILE *f = zq_hFileTake( filenum );
    if( !f ) {
        return ZQ_ERR_FILENUM;
    }
    int32_t error;
    int64_t end;
    if( last == 0 ) {
        last = first;
    }
    if( first < 1 || last < first || __builtin_mul_overflow( last, f->reclen, &end ) ) {
        error = ZQ_ERR_ARGUMENT;
    } else if( !f->seekable ) {
        error = ZQ_ERR_FILEMODE;
    } else {
        error = emptybuffer( f, 0 );
        if( error == ZQ_OK ) {
            int64_t begin = (first - 1) * f->reclen;
            error = zq_hSysLockRange( f->handle, begin, end - begin, lock );
        }
    }
    zq_hFileGive( f );
    return zq_hResult( error );
}

int32_t ZQCALL zq_FileLock(int32_t filenum, uint32_t first, uint32_t last)
{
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
    int32_t error = zq_hSysDelete( zq_hFileName( name ) );
    ZQ_FREETEMP( name );
    return zq_hResult( error );
}

int32_t ZQCALL zq_FileRename(const ZQSTRING *oldname, const ZQSTRING *newname)
{
    int32_t error = zq_hSysRename( zq_hFileName( oldname ), zq_hFileName( newname ) );
    ZQ_FREETEMP( oldname );
    ZQ_FREETEMP( newname );
    return zq_hResult( error );
}

int32_t ZQCALL zq_WidthFile(int32_t filenum, int32_t width)
{
    ZQFILE *f = zq_hFileTake( filenum );
    if( !f ) {
        return ZQ_ERR_FILENUM;
    }
    if( width >= 0 ) {
        f->width = width;
    }
    zq_hFileGive( f );
    return ZQ_OK;
}
