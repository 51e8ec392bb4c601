// OPEN in all its forms: files, devices, pipes and the printer.
#include "console/console.h"
#include "files/file.h"

// zq_FileOpenShort and the other entry points pass the program's record length on unchanged, and
// claim puts this in for a RANDOM file whose length is 0.
enum { RANDOM_RECLEN = 128 };       // of RANDOM files that say none

static ZQFILE *const printer = &zq_hFiles[ZQ_FILE_OF_LPRINT];

typedef struct {
    const char *text;
    uint8_t     encoding;
} ENCODINGNAME;

// The names stand here in lower case because samename folds only its first argument, the program's
// spelling.
static const ENCODINGNAME encodings[] = {
    { "ascii",  ZQ_ENC_PLAIN }, { "utf-8",  ZQ_ENC_UTF8 },  { "utf8",   ZQ_ENC_UTF8 },
    { "utf-16", ZQ_ENC_UTF16 }, { "utf16",  ZQ_ENC_UTF16 }, { "utf-32", ZQ_ENC_UTF32 },
    { "utf32",  ZQ_ENC_UTF32 },
};

static int samename(const char *a, const char *b)
{
    // Folds ASCII letters only. The loop also ends where b does, since no character left in a
    // equals its terminator; "utf" against "utf8" stops at a's end with '8' left over, so the two
    // differ.
    while( *a && ((*a >= 'A' && *a <= 'Z') ? *a | 0x20 : *a) == *b ) {
        a++;
        b++;
    }
    return !*a && !*b;
}

static int encodingof(const char *name, uint8_t *encoding)
{
    *encoding = ZQ_ENC_PLAIN;
    // No name, or an empty one, means plain text and succeeds. An unknown name returns 0, and
    // opennamed then fails before a file number is claimed.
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

// Only openpath comes here, after it has set seekable and offset, which decide whether an APPEND
// file is still empty. BINARY and RANDOM files neither get a mark nor have one skipped.
static int32_t bytesordermark(ZQFILE *f)
{
    char mark[4];
    size_t len = zq_hEncode( mark, BYTE_ORDER_MARK, f->encoding );
    int isnew = f->mode == ZQ_MODE_OUTPUT || (f->mode == ZQ_MODE_APPEND && f->seekable && f->offset == 0);
    if( isnew ) {
        return zq_hFileWrite( f, mark, len );
    }
    // zq_hFileMore can succeed with fewer bytes than wanted, so fill is checked before the
    // comparison. In UTF-8 the mark takes 3 bytes, and reading then starts at 3; without a match
    // at stays put and the bytes are read as text.
    if( f->mode == ZQ_MODE_INPUT && zq_hFileMore( f, len ) && f->fill >= len
        && memcmp( f->buffer, mark, len ) == 0 ) {
        f->at = len;
    }
    return ZQ_OK;
}

// What the program asked for. It stays apart from the file's own fields because claim narrows the
// access there, while openpath still needs the original wish.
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
    if( wish->mode > ZQ_MODE_APPEND || wish->access > ZQ_ACCESS_BOTH || wish->lock > ZQ_LOCK_BOTH
        || wish->reclen < 0 ) {
        return ZQ_ERR_ARGUMENT;
    }
    // Number 0 is refused here because that place belongs to LPRINT's printer.
    if( filenum < 1 || filenum > ZQ_FILES_MAX ) {
        return ZQ_ERR_FILENUM;
    }
    ZQFILE *f = &zq_hFiles[filenum];
    zq_hLock( &f->lock );
    // On success the lock stays held for opentarget to give back. The kind remains ZQ_KIND_FREE
    // until an opener has something to close, so a failed open leaves the number free without
    // further work.
    if( f->kind != ZQ_KIND_FREE ) {
        zq_hUnlock( &f->lock );
        return ZQ_ERR_FILEINUSE;
    }
    f->handle = 0;
    f->process = 0;
    f->mode = (uint8_t)wish->mode;
    // The sequential modes fix the direction whatever access was asked for: INPUT with a wish to
    // write still only reads. Only BINARY and RANDOM follow the wish.
    f->access = wish->mode == ZQ_MODE_INPUT ? ZQ_ACCESS_READ
              : wish->mode == ZQ_MODE_OUTPUT || wish->mode == ZQ_MODE_APPEND ? ZQ_ACCESS_WRITE
              : wish->access == ZQ_ACCESS_ANY ? ZQ_ACCESS_BOTH : (uint8_t)wish->access;
    f->encoding = wish->encoding;
    f->seekable = 0;
    f->writing = 0;
    f->jumped = 0;
    f->isshared = 0;
    // With 1 for the other modes, moveto can multiply by reclen in every case: position 10 is byte
    // 9 there, but byte 1152 in a RANDOM file of 128-byte records.
    f->reclen = wish->mode != ZQ_MODE_RANDOM ? 1 : wish->reclen ? wish->reclen : RANDOM_RECLEN;
    f->width = 0;
    f->column = 0;
    f->lostdata = 0;
    f->unread = 0;
    f->readfailed = 0;
    f->offset = 0;
    *file = f;
    return ZQ_OK;
}

static int32_t openpath(ZQFILE *f, const char *name, const WISH *wish)
{
    // Takes the access from the wish and not from f, so that ZQ_ACCESS_ANY reaches zq_hSysOpen as
    // it is. The access in how is read back afterwards.
    ZQOPEN how = { .mode = f->mode, .access = (uint8_t)wish->access, .lock = (uint8_t)wish->lock };
    int32_t error = zq_hSysOpen( name, &how, &f->handle );
    if( error != ZQ_OK ) {
        return error;
    }
    // From here on the handle needs closing: a later error makes opentarget call zq_hFileEnd,
    // which it does only when the kind is set.
    f->kind = ZQ_KIND_FILE;
    f->access = how.access;
    f->seekable = how.seekable;
    int hasrecords = how.seekable && (f->mode == ZQ_MODE_RANDOM || f->mode == ZQ_MODE_BINARY);
    __atomic_store_n( &f->identity, hasrecords ? how.identity : 0, __ATOMIC_SEQ_CST );
    // An INPUT file has just stored identity 0, so the call at the end of opentarget would not
    // find its partners. This one must come before the byte order mark is looked for, which reads
    // ahead and could buffer old contents.
    if( f->mode == ZQ_MODE_INPUT && how.seekable ) {
        zq_hFileShare( f, how.identity );
    }
    // Writing starts at the present end. A negative size means failure, and the mark must not be
    // tried then.
    if( f->mode == ZQ_MODE_APPEND && f->seekable ) {
        f->offset = zq_hSysSize( f->handle );
        error = f->offset < 0 ? ZQ_ERR_FILEIO : ZQ_OK;
    }
    if( error == ZQ_OK && f->encoding != ZQ_ENC_PLAIN ) {
        error = bytesordermark( f );
    }
    return error;
}

static int32_t openpipe(ZQFILE *f, const char *command)
{
    // A pipe has one direction here. BINARY without an access wish becomes ZQ_ACCESS_BOTH in
    // claim, so it counts as writing.
    int reads = f->mode == ZQ_MODE_INPUT || f->access == ZQ_ACCESS_READ;
    int32_t error = zq_hSysPipe( command, reads, &f->handle, &f->process );
    if( error == ZQ_OK ) {
        f->kind = ZQ_KIND_FILE;
        f->access = reads ? ZQ_ACCESS_READ : ZQ_ACCESS_WRITE;
    }
    return error;
}

static int32_t openprinter(ZQFILE *f, const char *name)
{
    int32_t error = zq_hSysPrinter( name, &f->handle, &f->process );
    if( error == ZQ_OK ) {
        f->kind = ZQ_KIND_FILE;
        f->access = ZQ_ACCESS_WRITE;
    }
    return error;
}

// Access stays as claim chose it, and so does seekable, which is 0: GET and PUT then treat a port
// opened as RANDOM as having no records.
static int32_t openserial(ZQFILE *f, const char *name)
{
    int32_t error = zq_hSysSerial( name, &f->handle );
    if( error == ZQ_OK ) {
        f->kind = ZQ_KIND_FILE;
    }
    return error;
}

typedef enum { AS_PATH, AS_CONSOLE, AS_SCREEN, AS_ERROR, AS_PIPE, AS_PRINTER, AS_SERIAL } TARGET;

static int32_t opentarget(TARGET target, const char *name, const WISH *wish, int32_t filenum)
{
    if( target == AS_PIPE ) {           // the command may read what this program has written
        zq_hFlushConsole();
        zq_hFilesFlush();
    }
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
    case AS_SCREEN:  f->kind = ZQ_KIND_CONSOLE;         break;
    // The direction comes from claim: INPUT reads and gets the console, OUTPUT gets the stream.
    case AS_CONSOLE: f->kind = f->access & ZQ_ACCESS_READ ? ZQ_KIND_CONSOLE : ZQ_KIND_STREAM; break;
    }
    // The opener's error is the one reported; what zq_hFileEnd returns is dropped.
    if( error != ZQ_OK && f->kind != ZQ_KIND_FREE ) {
        zq_hFileEnd( f );
    }
    zq_hFileGive( f );
    if( error == ZQ_OK ) {
        zq_hFileShare( f, f->identity );
    }
    return error;
}

static int32_t opennamed(TARGET target, const ZQSTRING *name, WISH wish, int32_t filenum,
                         const char *encoding)
{
    // The name is released only after opentarget has used it, and also when the encoding was
    // refused.
    int32_t error = encodingof( encoding, &wish.encoding )
                  ? opentarget( target, zq_hFileName( name ), &wish, filenum ) : ZQ_ERR_ARGUMENT;
    ZQ_FREETEMP( name );
    return zq_hResult( error );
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
    // A name that ends early fails too: its terminator becomes a blank here, which no device name
    // contains.
    for( ; *device; name++, device++ ) {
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
    // No name here begins another, so at most one row matches and the loop needs no early exit.
    static const struct { const char *name; TARGET target; } devices[] = {
        { "cons", AS_CONSOLE }, { "scrn", AS_SCREEN }, { "kybd", AS_CONSOLE },
        { "lpt",  AS_PRINTER }, { "com",  AS_SERIAL },
    };
    TARGET target = AS_PATH;
    for( size_t i = 0; i < sizeof devices / sizeof *devices; i++ ) {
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
        switch( *text | 0x20 ) {
        case 'r': *result |= ZQ_ACCESS_READ;  break;
        case 'w': *result |= ZQ_ACCESS_WRITE; break;
        // Accepted without setting a bit, so "S" or an empty text leaves 0.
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
    // The index is the mode's value, and only the first letter counts: "Output" gives 'o', so 3.
    static const char letters[] = "brioa";      // in the order of the modes
    // The fields left out are zero, which makes the encoding ZQ_ENC_PLAIN.
    WISH wish = { .reclen = reclen };
    char letter = (char)(zq_hText( modetext )[0] | 0x20);
    const char *found = strchr( letters, letter );
    // accessof serves for the lock text as well, so the lock constants must have the same values
    // as the access ones.
    int good = found && letter && accessof( zq_hText( accesstext ), &wish.access )
             && accessof( zq_hText( locktext ), &wish.lock );
    wish.mode = found ? (uint32_t)(found - letters) : 0;
    int32_t error = good ? opentarget( AS_PATH, zq_hFileName( name ), &wish, filenum ) : ZQ_ERR_ARGUMENT;
    ZQ_FREETEMP( modetext );
    ZQ_FREETEMP( name );
    ZQ_FREETEMP( accesstext );
    ZQ_FREETEMP( locktext );
    return zq_hResult( error );
}

// ---------------------------------------------------------------------------- the printer

// LPRINT opens it when it is first needed.
ZQFILE *zq_hPrinterTake(void)
{
    zq_hLock( &printer->lock );
    if( printer->kind != ZQ_KIND_FREE ) {
        return printer;
    }
    // This goes round claim and leaves width alone, so a width that zq_WidthDev set before the
    // first LPRINT still holds.
    printer->mode = ZQ_MODE_OUTPUT;
    printer->reclen = 1;
    int32_t error = openprinter( printer, "LPT1:" );
    if( error == ZQ_OK ) {
        return printer;
    }
    // The kind is still free, so the next LPRINT tries again. The lock must go, as a caller that
    // gets null has nothing to give back.
    zq_hUnlock( &printer->lock );
    zq_hError( error );
    return NULL;
}

// A printer means the one where LPRINT goes, any other device the screen.
int32_t ZQCALL zq_WidthDev(const ZQSTRING *device, int32_t width)
{
    int isprinter = isdevice( zq_hText( device ), "lpt" );
    ZQ_FREETEMP( device );
    if( !isprinter ) {
        return zq_Width( width, -1 );
    }
    // A negative width changes nothing and is no error. The printer need not be open.
    if( width >= 0 ) {
        zq_hLock( &printer->lock );
        printer->width = width;
        zq_hUnlock( &printer->lock );
    }
    return ZQ_OK;
}
