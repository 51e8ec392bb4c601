// Files: what one routine writes, another must read back, whatever the buffer holds.
#define _GNU_SOURCE
#include <fcntl.h>
#include <stdio.h>
#include <stdlib.h>
#include <unistd.h>
#include "files/file.h"

// Writes files, reads them back through other routines and compares text, positions, sizes and
// error codes. The tests for items, bytes, records and encodings run one after another on the same
// temporary file and file number 1, so each must close it before the next opens it; main then
// deletes the file. Serial ports are played by a pseudo terminal, and a pipe is read from a
// command. Broken conditions are counted in failures, which decides the exit status.
int32_t ZQCALL zq_FileOpen(const ZQSTRING *, uint32_t, uint32_t, uint32_t, int32_t, int32_t);
int32_t ZQCALL zq_FileOpenEncod(const ZQSTRING *, uint32_t, uint32_t, uint32_t, int32_t, int32_t, const char *);
int32_t ZQCALL zq_FileOpenPipe(const ZQSTRING *, uint32_t, uint32_t, uint32_t, int32_t, int32_t, const char *);
int32_t ZQCALL zq_FileOpenCom(const ZQSTRING *, uint32_t, uint32_t, uint32_t, int32_t, int32_t, const char *);
int32_t ZQCALL zq_FileClose(int32_t);
int32_t ZQCALL zq_FilePut(int32_t, int32_t, const void *, ZQUINT);
int32_t ZQCALL zq_FilePutStr(int32_t, int32_t, const void *, ZQINT);
int32_t ZQCALL zq_FileGet(int32_t, int32_t, void *, ZQUINT);
int32_t ZQCALL zq_FileGetIOB(int32_t, int32_t, void *, ZQUINT, ZQUINT *);
int32_t ZQCALL zq_FileGetStr(int32_t, int32_t, void *, ZQINT);
int32_t ZQCALL zq_FileEof(int32_t);
int64_t ZQCALL zq_FileSize(int32_t);
int64_t ZQCALL zq_FileTell(int32_t);
int64_t ZQCALL zq_FileLocation(int32_t);
int32_t ZQCALL zq_FileInput(int32_t);
int32_t ZQCALL zq_InputString(void *, ZQINT, int32_t);
int32_t ZQCALL zq_InputInt(int32_t *);
int32_t ZQCALL zq_InputDouble(double *);
int32_t ZQCALL zq_FileLineInput(int32_t, void *, ZQINT, int32_t);
int32_t ZQCALL zq_FileLineInputWstr(int32_t, ZQWCHAR *, ZQINT);
int32_t ZQCALL zq_FileKill(const ZQSTRING *);

static int failures;
// An expression, not a statement, that evaluates the condition once, so conditions may do work
// such as opening or closing a file. It reports on standard output.
#define CHECK(condition) \
    (void)((condition) || (failures++, printf( "line %d: %s\n", __LINE__, #condition )))

// Makes a new temporary string for a single call; the tests pass it straight on and keep no
// pointer to it.
static const ZQSTRING *text(const char *s)
{
    return zq_hTempFrom( s, strlen( s ) );
}

static const char name[] = "zq-files.tmp";

// Always opens as file number 1. reclen matters for random mode; the other modes here pass 0.
static int32_t open_(int mode, int32_t reclen)
{
    return zq_FileOpen( text( name ), mode, 0, 0, 1, reclen );
}

static void print(const char *s)
{
    zq_hOutput( 1, s, strlen( s ) );
}

static void items(void)
{
    char s[32];
    int32_t n;
    double d;
    open_( ZQ_MODE_OUTPUT, 0 );
    print( " 12  2.5 \n\"a,b\" , plain text ,,1e3\r\nlast" );
    // The column counts from the last line end, so the four letters of "last" give 4.
    CHECK( zq_hColumn( 1 ) == 4 );
    zq_FileClose( 1 );
    open_( ZQ_MODE_INPUT, 0 );
    // The zq_Input calls that follow take no file number; this call chooses the file for them.
    zq_FileInput( 1 );
    zq_InputInt( &n );
    zq_InputDouble( &d );
    CHECK( n == 12 && d == 2.5 );
    // Quotes protect the comma in a,b, blanks around plain text are dropped, and two commas in a
    // row give an empty item.
    static const char *const want[] = { "a,b", "plain text", "" };
    for( int i = 0; i < 3; i++ ) {
        zq_InputString( s, sizeof s, 0 );
        CHECK( strcmp( s, want[i] ) == 0 );
    }
    // 1e3 is read as an integer, and the \r\n behind it counts as one line end, or the next line
    // would not begin with "las".
    zq_InputInt( &n );
    CHECK( n == 1000 && zq_FileEof( 1 ) == ZQ_FALSE );
    // Room for 4 takes three characters and the terminator. The "t" that doesn't fit is skipped
    // with its line, so the file is then at its end.
    CHECK( zq_FileLineInput( 1, s, 4, 0 ) == ZQ_OK && strcmp( s, "las" ) == 0 );
    CHECK( zq_FileEof( 1 ) == ZQ_TRUE && zq_FileLineInput( 1, s, sizeof s, 0 ) == ZQ_ERR_PASTEND );
    CHECK( zq_FilePut( 1, 0, s, 1 ) == ZQ_ERR_FILEMODE );
    zq_FileClose( 1 );
}

// Reads and writes in turn, across the buffer's ends.
static void binary(void)
{
    enum { SIZE = 100000 };
    static unsigned char mirror[SIZE], part[40000];
    // The fixed seed makes each run do the same reads and writes, so a failure can be repeated.
    uint32_t seed = 1;
    open_( ZQ_MODE_OUTPUT, 0 );
    zq_FileClose( 1 );
    CHECK( open_( ZQ_MODE_BINARY, 0 ) == ZQ_OK );
    // Positions count from 1, while offsets in mirror count from 0. This fills the file with
    // zeros, so both start out equal.
    zq_FilePut( 1, 1, mirror, SIZE );
    for( int i = 0; i < 3000; i++ ) {
        seed = seed * 1664525 + 1013904223;
        size_t at = (seed >> 8) % SIZE;
        // Every 50th transfer asks for 40000 bytes, the others for 1 to 300. The next line cuts
        // them at the end: from offset 99900, 300 becomes 100. So the file never grows beyond
        // SIZE.
        size_t len = i % 50 == 0 ? sizeof part : (seed >> 4) % 300 + 1;
        len = len < SIZE - at ? len : SIZE - at;
        if( seed & 0x80000000 ) {
            memset( part, i, len );
            memcpy( mirror + at, part, len );
            zq_FilePut( 1, (int32_t)at + 1, part, len );
        } else {
            zq_FileGet( 1, (int32_t)at + 1, part, len );
            CHECK( memcmp( mirror + at, part, len ) == 0 );
        }
        // Reads and writes move the same position: 10 bytes at offset 0 leave it at 11.
        CHECK( zq_FileTell( 1 ) == (int64_t)(at + len) + 1 );
    }
    ZQUINT got;
    CHECK( zq_FileSize( 1 ) == SIZE );
    // Only bytes 99999 and 100000 are left, so got is 2 and the rest of the four bytes is cleared.
    // With nothing left, position 0, which means the current one, gives an error from zq_FileGet,
    // but ZQ_OK and a count of 0 from zq_FileGetIOB.
    CHECK( zq_FileGetIOB( 1, SIZE - 1, part, 4, &got ) == ZQ_OK && got == 2 && part[2] == 0 );
    CHECK( zq_FileEof( 1 ) == ZQ_TRUE && zq_FileGet( 1, 0, part, 4 ) == ZQ_ERR_PASTEND );
    CHECK( zq_FileGetIOB( 1, 0, part, 4, &got ) == ZQ_OK && got == 0 );
    zq_FileClose( 1 );
}

static void records(void)
{
    char fixed[6] = "ab", back[6];
    // Opening for output empties the file, which still has the 100000 bytes of the test before;
    // the size check below needs that.
    open_( ZQ_MODE_OUTPUT, 0 );
    zq_FileClose( 1 );
    open_( ZQ_MODE_RANDOM, 10 );
    zq_FilePutStr( 1, 0, fixed, sizeof fixed );
    zq_FilePutStr( 1, 0, "second", 0 );
    // Two records of 10 bytes make 20, though both strings are shorter. The location is the last
    // record used, the position the next one.
    CHECK( zq_FileLocation( 1 ) == 2 && zq_FileTell( 1 ) == 3 && zq_FileSize( 1 ) == 20 );
    // Five characters and the terminator fit in back. The rest of the record is skipped, so the
    // position is 3 again.
    zq_FileGetStr( 1, 2, back, sizeof back );
    CHECK( strcmp( back, "secon" ) == 0 && zq_FileTell( 1 ) == 3 );
    zq_FileGetStr( 1, 1, back, sizeof back );
    CHECK( memcmp( back, fixed, sizeof fixed ) == 0 );
    zq_FileClose( 1 );
}

static void encodings(void)
{
    static const struct { const char *encoding; int size; } cases[] = {
        { "utf-8", 3 + 8 }, { "UTF16", 2 + 12 }, { "utf-32", 4 + 20 }, { "ascii", 8 },
    };
    ZQWCHAR wide[] = { 'a', 0xe9, 0x20ac, 'z', '\n', 0 }, back[8];
    for( size_t i = 0; i < sizeof cases / sizeof *cases; i++ ) {
        zq_FileOpenEncod( text( name ), ZQ_MODE_OUTPUT, 0, 0, 1, 0, cases[i].encoding );
        // 5 leaves out the terminating 0, but includes the line end that the line input needs.
        zq_hOutputWide( 1, wide, 5 );
        zq_FileClose( 1 );
        zq_FileOpenEncod( text( name ), ZQ_MODE_INPUT, 0, 0, 1, 0, cases[i].encoding );
        // The 8 counts characters of back, not bytes.
        CHECK( zq_FileLineInputWstr( 1, back, 8 ) == ZQ_OK );
        CHECK( back[1] == 0xe9 && back[3] == 'z' && back[4] == 0 );
        // The euro sign may turn into a question mark only in the ascii case, the last one, and
        // only if ZQ_NARROW_MAX is 1. 0xe9 must survive in all four.
        CHECK( back[2] == (i == 3 && ZQ_NARROW_MAX == 1 ? '?' : 0x20ac) );
        zq_FileClose( 1 );
    }
    CHECK( zq_FileOpenEncod( text( name ), ZQ_MODE_INPUT, 0, 0, 1, 0, "utf-9" ) == ZQ_ERR_ARGUMENT );
}

#ifndef _WIN32
static int32_t opencom(const char *port)
{
    return zq_FileOpenCom( text( port ), ZQ_MODE_BINARY, 0, 0, 1, 0, NULL );
}

static void ports(void)
{
    char port[64], s[8];
    CHECK( opencom( "banana:9600" ) == ZQ_ERR_NOTFOUND );
    // A pseudo terminal plays an adapter, which has a name of its own.
    int adapter = posix_openpt( O_RDWR | O_NOCTTY );
    // The other side of a pseudo terminal can't be opened until it is unlocked.
    CHECK( unlockpt( adapter ) == 0 );
    snprintf( port, sizeof port, "%s:9600,n,8,1", ptsname( adapter ) );
    CHECK( opencom( port ) == ZQ_OK && write( adapter, "OK\n", 3 ) == 3 );
    CHECK( zq_FileLineInput( 1, s, sizeof s, 0 ) == ZQ_OK && strcmp( s, "OK" ) == 0 );
    CHECK( zq_FileClose( 1 ) == ZQ_OK );
    snprintf( port, sizeof port, "%s:9600,,4", ptsname( adapter ) );    // none has 4 data bits; the parity is left out
    CHECK( opencom( port ) == ZQ_ERR_ARGUMENT );
    // The names that tell where an adapter is plugged in have colons, here without options behind them.
    snprintf( port, sizeof port, "/tmp/port-%d:1.0", (int)getpid() );
    // The process number keeps runs at the same time from using the same link.
    CHECK( symlink( ptsname( adapter ), port ) == 0 );
    CHECK( opencom( port ) == ZQ_OK && zq_FileClose( 1 ) == ZQ_OK );
    // What is printed doesn't go to the port, if the program was started without standard output.
    int output = dup( STDOUT_FILENO );
    // The lowest free descriptor is now 1, which the system would hand out for the port. The
    // results wait in variables until standard output is back, since CHECK prints there.
    close( STDOUT_FILENO );
    int opened = opencom( port ), isport = isatty( STDOUT_FILENO );
    dup2( output, STDOUT_FILENO );
    close( output );
    CHECK( opened == ZQ_OK && !isport && zq_FileClose( 1 ) == ZQ_OK );
    unlink( port );
    CHECK( opencom( port ) == ZQ_ERR_NOTFOUND );
    close( adapter );
}
#endif

int main(void)
{
    char s[16];
    items();
    binary();
    records();
    encodings();
    CHECK( zq_FileKill( text( name ) ) == ZQ_OK );
    // A failed open must leave the file number free, so closing it is an error, too.
    CHECK( open_( ZQ_MODE_INPUT, 0 ) == ZQ_ERR_NOTFOUND && zq_FileClose( 1 ) == ZQ_ERR_FILENUM );
    // A port has got the number of a closed stream, which is the pipe in the command.
    enum { PORT = 2, STREAM = 1 };
    // Filled in by hand, without an open call: handle 1 is also where the command writes, and its
    // output must still arrive.
    zq_hFiles[PORT] = (ZQFILE){ .kind = ZQ_KIND_FILE, .handle = STREAM };
    CHECK( zq_FileOpenPipe( text( "echo one" ), ZQ_MODE_INPUT, 0, 0, 1, 0, NULL ) == ZQ_OK );
    CHECK( zq_FileLineInput( 1, s, sizeof s, 0 ) == ZQ_OK && strcmp( s, "one" ) == 0 );
    CHECK( zq_FileClose( 1 ) == ZQ_OK );
    // Also freed by hand, as handle 1 is the program's own standard output.
    zq_hFiles[PORT].kind = ZQ_KIND_FREE;
#ifndef _WIN32
    ports();
#endif
    return failures != 0;
}
