// GET and PUT: values, strings and whole arrays in binary and random files.
//
// Positions count from 1, in records for RANDOM and in bytes for all others; 0 goes on.
#include "errors/errors.h"
#include "files/file.h"

// A program's negative count of elements arrives as a huge size.
static int issize(size_t size)
{
    return size <= PTRDIFF_MAX;
}

static int32_t moveto(ZQFILE *f, int64_t position)
{
    if( position == 0 && !f->isshared ) {
        return ZQ_OK;
    }
    int64_t offset = zq_hFilePosition( f );
    if( position < 0 || (position > 0 && __builtin_mul_overflow( position - 1, f->reclen, &offset )) ) {
        return ZQ_ERR_ARGUMENT;
    }
    return zq_hFileMove( f, offset );
}

// From a serial port, which OPEN may call RANDOM, come only bytes.
static int hasrecords(const ZQFILE *f)
{
    return f->mode == ZQ_MODE_RANDOM && f->seekable;
}

static int64_t restofrecord(const ZQFILE *f)
{
    return f->reclen - zq_hFilePosition( f ) % f->reclen;
}

// ---------------------------------------------------------------------------- PUT

static int32_t writezeros(ZQFILE *f, size_t len)
{
    static const char zeros[256];
    int32_t error = ZQ_OK;
    while( len > 0 && error == ZQ_OK ) {
        size_t n = len < sizeof zeros ? len : sizeof zeros;
        error = zq_hFileWrite( f, zeros, n );
        len -= n;
    }
    return error;
}

// The text, then zero bytes up to size, and to the end of a record: an older one may have been longer. What is longer
// than a record would overwrite the next one.
static int32_t put(int32_t filenum, int64_t position, const void *from, size_t len, size_t size)
{
    ZQFILE *f = zq_hFileTake( filenum );
    if( !f ) {
        return ZQ_ERR_FILENUM;
    }
    int istoolong = f->mode == ZQ_MODE_RANDOM && size > (size_t)f->reclen;
    int32_t error = istoolong || !issize( size ) ? ZQ_ERR_ARGUMENT : moveto( f, position );
    if( error == ZQ_OK && hasrecords( f ) && (size_t)restofrecord( f ) > size ) {
        size = (size_t)restofrecord( f );
    }
    if( error == ZQ_OK ) {
        error = zq_hFileWrite( f, from, len );
    }
    if( error == ZQ_OK ) {
        error = writezeros( f, size - len );
    }
    if( error == ZQ_OK ) {
        error = zq_hFileEndPut( f );
    }
    zq_hFileGive( f );
    return zq_hResult( error );
}

int32_t ZQCALL zq_FilePutLarge(int32_t filenum, int64_t position, const void *from, ZQUINT size)
{
    return put( filenum, position, from, size, size );
}

int32_t ZQCALL zq_FilePut(int32_t filenum, int32_t position, const void *from, ZQUINT size)
{
    return put( filenum, position, from, size, size );
}

// A buffer of known size is written whole, without its terminator, so that GET finds all of it.
int32_t ZQCALL zq_FilePutStrLarge(int32_t filenum, int64_t position, const void *from, ZQINT size)
{
    size_t len;
    const char *text = zq_hOperand( from, size, &len );
    size_t whole = size > 0 ? (size_t)size - 1 : len;
    int32_t error = put( filenum, position, text, len < whole ? len : whole, whole );
    if( size == ZQ_SIZE_STRING ) {
        ZQ_FREETEMP( from );
    }
    return error;
}

int32_t ZQCALL zq_FilePutStr(int32_t filenum, int32_t position, const void *from, ZQINT size)
{
    return zq_FilePutStrLarge( filenum, position, from, size );
}

int32_t ZQCALL zq_FilePutArrayLarge(int32_t filenum, int64_t position, const ZQARRAY *array)
{
    return put( filenum, position, array->ptr, array->size, array->size );
}

int32_t ZQCALL zq_FilePutArray(int32_t filenum, int32_t position, const ZQARRAY *array)
{
    return put( filenum, position, array->ptr, array->size, array->size );
}

// ---------------------------------------------------------------------------- GET

// A record that was read in part is done all the same. What was read ahead stays, for the next one.
static int32_t skiprest(ZQFILE *f)
{
    int64_t rest = restofrecord( f );
    if( !f->writing && rest <= (int64_t)(f->fill - f->at) ) {
        f->at += (size_t)rest;
        return ZQ_OK;
    }
    return zq_hFileMove( f, zq_hFilePosition( f ) + rest );
}

// A short read clears the rest. One that finds nothing at all is an error, unless the program asks for the
// number of bytes: that is how it notices the end. Records may be read before they have been written.
static int32_t get(int32_t filenum, int64_t position, void *to, size_t size, ZQUINT *bytes)
{
    size_t got = 0;
    ZQFILE *f = zq_hFileTake( filenum );
    int32_t error = ZQ_ERR_FILENUM;
    int isnorecord = 0;
    if( f ) {
        error = issize( size ) ? moveto( f, position ) : ZQ_ERR_ARGUMENT;
        if( error == ZQ_OK ) {
            error = zq_hFileReadResult( f, zq_hFileRead( f, to, size, &got ) );
        }
        if( error == ZQ_OK && got == 0 && size > 0 && !bytes ) {
            error = ZQ_ERR_PASTEND;
            isnorecord = f->mode == ZQ_MODE_RANDOM;
        }
        if( error == ZQ_OK && hasrecords( f ) && restofrecord( f ) < f->reclen ) {
            error = skiprest( f );
        }
        zq_hFileGive( f );
    }
    if( got < size && issize( size ) ) {
        memset( (char *)to + got, 0, size - got );
    }
    if( bytes ) {
        *bytes = got;
    }
    return isnorecord ? zq_hNotice( error ) : zq_hResult( error );
}

static int32_t getstring(int32_t filenum, int64_t position, void *to, ZQINT size, ZQUINT *bytes)
{
    if( size > 0 ) {
        int32_t error = get( filenum, position, to, (size_t)size - 1, bytes );
        ((char *)to)[size - 1] = 0;
        return error;
    }
    // The target's length says how much to read. A string keeps its buffer.
    size_t len;
    const char *text = zq_hOperand( to, size, &len );
    return get( filenum, position, (char *)(uintptr_t)text, len, bytes );
}

static int32_t getwide(int32_t filenum, int64_t position, ZQWCHAR *to, ZQINT size, ZQUINT *bytes)
{
    size_t len = size > 0 ? (size_t)size - 1 : zq_hWideLen( to );
    int32_t error = get( filenum, position, to, len * sizeof *to, bytes );
    to[len] = 0;
    return error;
}

// Every form exists for 32-bit and 64-bit positions, and with a variable for the bytes read.
#define GETTER(name, reader, positiontype, ...)                                                     \
    int32_t ZQCALL name(int32_t filenum, positiontype position, __VA_ARGS__)                        \
    {                                                                                               \
        return reader( filenum, position, to, size, NULL );                                         \
    }                                                                                               \
    int32_t ZQCALL name##IOB(int32_t filenum, positiontype position, __VA_ARGS__, ZQUINT *bytes)    \
    {                                                                                               \
        return reader( filenum, position, to, size, bytes );                                        \
    }

GETTER( zq_FileGet,          get,       int32_t, void *to, ZQUINT size )
GETTER( zq_FileGetLarge,     get,       int64_t, void *to, ZQUINT size )
GETTER( zq_FileGetStr,       getstring, int32_t, void *to, ZQINT size )
GETTER( zq_FileGetStrLarge,  getstring, int64_t, void *to, ZQINT size )
GETTER( zq_FileGetWstr,      getwide,   int32_t, ZQWCHAR *to, ZQINT size )
GETTER( zq_FileGetWstrLarge, getwide,   int64_t, ZQWCHAR *to, ZQINT size )

int32_t ZQCALL zq_FileGetArrayLargeIOB(int32_t filenum, int64_t position, ZQARRAY *array, ZQUINT *bytes)
{
    return get( filenum, position, array->ptr, array->size, bytes );
}

int32_t ZQCALL zq_FileGetArrayLarge(int32_t filenum, int64_t position, ZQARRAY *array)
{
    return get( filenum, position, array->ptr, array->size, NULL );
}

int32_t ZQCALL zq_FileGetArrayIOB(int32_t filenum, int32_t position, ZQARRAY *array, ZQUINT *bytes)
{
    return get( filenum, position, array->ptr, array->size, bytes );
}

int32_t ZQCALL zq_FileGetArray(int32_t filenum, int32_t position, ZQARRAY *array)
{
    return get( filenum, position, array->ptr, array->size, NULL );
}
