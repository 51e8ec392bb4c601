// Keys that are typed in a window, by a thread that plays it, while standard input is a pipe.
#include <fcntl.h>
#include <stdio.h>
#include <time.h>
#include <unistd.h>
#include "console/keys.h"
#include "console/window.h"
#include "threads/lock.h"
#include "threads/thread.h"

ZQSTRING *ZQCALL zq_Inkey(void);
ZQSTRING *ZQCALL zq_InkeyQB(void);
int32_t ZQCALL zq_Getkey(void);
void ZQCALL zq_Sleep(int32_t);
void ZQCALL zq_ThreadWait(void *);

static int failures;
#define CHECK(condition) \
    (void)((condition) || (failures++, printf( "line %d: %s\n", __LINE__, #condition )))

// ---------------------------------------------------------------------------- the window

static int rests, ends;                 // of the program's waits

static void moment(ZQMOMENT now)
{
    (void)now;
}

static void rest(int begins)
{
    __atomic_add_fetch( begins ? &rests : &ends, 1, __ATOMIC_SEQ_CST );
}

static const ZQWINDOW window = { .moment = moment, .rest = rest };

// A key in each of the program's next waits
static void type(void *data)
{
    enum { UNTIL_IT_SLEEPS = 20 };
    int before = ends;
    for( const char *key = data; *key; key++ ) {
        while( __atomic_load_n( &rests, __ATOMIC_SEQ_CST ) == before ) {
            zq_hSysSleep( 1 );
        }
        for( int naps = 0; naps < UNTIL_IT_SLEEPS; naps++ ) {
            zq_hSysSleep( 1 );
        }
        before++;
        zq_hKeyTyped( *key, 0 );
    }
}

// ---------------------------------------------------------------------------- the program

static int gives(ZQSTRING *key, const char *codes, size_t len)
{
    int isequal = (size_t)key->len == len && memcmp( zq_hText( key ), codes, len ) == 0;
    ZQ_FREETEMP( key );
    return isequal;
}

static void nowait(void)
{
    enum { UP = ZQ_KEY_EXTENDED + 256 * 'H' };
    CHECK( gives( zq_Inkey(), "", 0 ) );
    zq_hKeyTyped( 'a', 0 );
    zq_hKeyTyped( UP, 0 );
    zq_hKeyTyped( UP, 1 );                              // held: others wait
    zq_hKeyTyped( UP, 0 );
    CHECK( gives( zq_Inkey(), "a", 1 ) );
    CHECK( gives( zq_Inkey(), "\377H", 2 ) );
    CHECK( gives( zq_InkeyQB(), "\0H", 2 ) );
    CHECK( gives( zq_Inkey(), "", 0 ) );
}

static void sleeps(void)
{
    char keys[] = "xyz";
    void *thread = zq_hThreadStart( type, keys, 0 );
    zq_Sleep( -1 );
    zq_Sleep( -1 );                                     // x does not end it, too
    CHECK( gives( zq_Inkey(), "x", 1 ) );
    CHECK( gives( zq_Inkey(), "y", 1 ) );
    CHECK( zq_Getkey() == 'z' );
    zq_ThreadWait( thread );

    zq_hKeyTyped( 'a', 0 );
    zq_hKeyTyped( 'b', 0 );
    zq_Sleep( -1 );
    zq_Sleep( -1 );
    CHECK( gives( zq_Inkey(), "a", 1 ) );
    zq_Sleep( -1 );                                     // b is still there
    CHECK( gives( zq_Inkey(), "b", 1 ) );

    zq_hKeyTyped( 'a', 0 );
    zq_Sleep( -1 );
    time_t begin = time( NULL );
    zq_Sleep( 1100 );
    CHECK( time( NULL ) > begin );
    CHECK( zq_Getkey() == 'a' );
}

// What the pipe has comes first, and its end leaves the keys.
static void readpipe(int to)
{
    char key[] = "k";
    CHECK( write( to, "12", 2 ) == 2 );
    zq_hKeyTyped( 'b', 0 );
    CHECK( zq_Getkey() == '1' );
    CHECK( zq_Getkey() == '2' );
    CHECK( zq_Getkey() == 'b' );
    close( to );
    void *thread = zq_hThreadStart( type, key, 0 );
    CHECK( zq_Getkey() == 'k' );
    zq_ThreadWait( thread );
}

int main(void)
{
    int to[2];
#ifdef _WIN32
    if( _pipe( to, 4096, _O_BINARY ) != 0 ) {
#else
    if( pipe( to ) != 0 ) {
#endif
        return 1;
    }
    dup2( to[0], STDIN_FILENO );
    CHECK( !zq_hKeysCome() );
    zq_hWindow = &window;
    nowait();
    sleeps();
    readpipe( to[1] );
    CHECK( rests == ends );
    return failures != 0;
}
