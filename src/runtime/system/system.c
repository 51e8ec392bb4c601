// The command line, time and date, processes, folders and the environment.
#define _POSIX_C_SOURCE 200809L         // localtime_r, also for Windows
#include <stdio.h>
#include <stdlib.h>
#include <sys/time.h>
#include <time.h>
#include "console/console.h"
#include "console/keys.h"
#include "console/window.h"
#include "errors/errors.h"
#include "system/system.h"

// Puts the language's statements on top of the zq_hSys functions, which each system has in its own
// form. Texts that come in are released with ZQ_FREETEMP once they have been used, and texts that
// go out are temporary strings. getenv, tzset and zq_hSysSetEnv run under the lock
// zq_hEnvironment. A folder search is kept in the thread that began it, so that later calls can go
// on with it.
enum { PATH_SIZE = 4096 };

// ---------------------------------------------------------------------------- the command line

static ZQSTRING *commandline(void)
{
    // The first pass measures, the second writes, and both must count the blanks alike: "ab" and
    // "c" need 2 + 1 + 1 = 4. Argument 0, the program, is left out.
    size_t len = 0;
    for( int32_t i = 1; i < zq_hProgram.argc; i++ ) {
        len += strlen( zq_hProgram.argv[i] ) + (i > 1);
    }
    ZQSTRING *line = zq_hTempAlloc( len );
    char *to = line->data;
    for( int32_t i = 1; i < zq_hProgram.argc; i++ ) {
        if( i > 1 ) {
            *to++ = ' ';
        }
        size_t n = strlen( zq_hProgram.argv[i] );
        memcpy( to, zq_hProgram.argv[i], n );
        to += n;
    }
    return line;
}

// NULL stands for a text that does not exist and gives one of length 0, so that callers can pass
// on a failure as it is.
static ZQSTRING *textresult(const char *text)
{
    return zq_hTempFrom( text, text ? strlen( text ) : 0 );
}

ZQSTRING *ZQCALL zq_Command(int32_t index)
{
    if( index < 0 ) {
        return commandline();
    }
    // Index 0 is the program itself. An index behind the last argument gives an empty text, not an
    // error.
    return textresult( index < zq_hProgram.argc ? zq_hProgram.argv[index] : NULL );
}

// ---------------------------------------------------------------------------- time and date

static struct tm localfrom(time_t seconds)
{
    struct tm local = { 0 };
    zq_hLock( &zq_hEnvironment );
    tzset();                            // SETENVIRON may have changed TZ
    zq_hUnlock( &zq_hEnvironment );
    // localtime_r need not look at TZ by itself, so tzset has to come before it.
    localtime_r( &seconds, &local );
    return local;
}

static struct tm now(void)
{
    return localfrom( time( NULL ) );
}

ZQSTRING *ZQCALL zq_Time(void)
{
    char text[16];
    zq_hMoment( ZQ_MOMENT_TIME );
    struct tm t = now();
    return zq_hTempFrom( text, strftime( text, sizeof text, "%H:%M:%S", &t ) );
}

ZQSTRING *ZQCALL zq_Date(void)
{
    char text[16];
    struct tm t = now();
    return zq_hTempFrom( text, strftime( text, sizeof text, "%m-%d-%Y", &t ) );
}

// Seconds since midnight. The distance of local time from universal time is asked for once a day.
double ZQCALL zq_Timer(void)
{
    enum { DAY = 86400 };
    // The moment of the last local midnight, shared by all threads; 0 means that it is not known
    // yet. Two threads may work it out at once, but each stores a complete value, so no lock is
    // needed.
    static long long midnight;
    struct timeval t;
    zq_hMoment( ZQ_MOMENT_TIME );
    gettimeofday( &t, NULL );
    long long start = __atomic_load_n( &midnight, __ATOMIC_RELAXED );
    // Also asked anew when the clock has been set back to before the midnight kept here.
    if( t.tv_sec < start || t.tv_sec - start >= DAY || start == 0 ) {
        struct tm local = localfrom( t.tv_sec );
        // At 01:02:03 local time, 3600 + 120 + 3 = 3723 seconds are taken off.
        start = t.tv_sec - (local.tm_hour * 3600 + local.tm_min * 60 + local.tm_sec);
        __atomic_store_n( &midnight, start, __ATOMIC_RELAXED );
    }
    double seconds = (double)(t.tv_sec - start) + (double)t.tv_usec / 1e6;
    // Classic programs keep it in a SINGLE, and know midnight by a time that is less than the one kept.
    return zq_hProgram.lang == ZQ_LANG_QB ? (float)seconds : seconds;
}

int32_t ZQCALL zq_SetTime(const ZQSTRING *text)
{
    struct tm t = now();
    // The text may leave these out: "7" means 07:00:00 and "7:30" means 07:30:00. The date stays
    // that of today.
    t.tm_min = t.tm_sec = 0;
    int parts = sscanf( zq_hText( text ), "%d:%d:%d", &t.tm_hour, &t.tm_min, &t.tm_sec );
    ZQ_FREETEMP( text );
    int good = parts >= 1 && t.tm_hour >= 0 && t.tm_hour < 24 && t.tm_min >= 0 && t.tm_min < 60
            && t.tm_sec >= 0 && t.tm_sec < 60;
    return zq_hResult( good ? zq_hSysSetClock( &t ) : ZQ_ERR_ARGUMENT );
}

// The month must be from 1 to 12, since it picks from the table. zq_SetDate tests it first, and
// its || keeps this from being called otherwise.
static int daysof(int month, int year)
{
    static const int8_t days[] = { 31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31 };
    // So 2000 is a leap year, and 1900 is none.
    int isleap = year % 4 == 0 && (year % 100 != 0 || year % 400 == 0);
    return days[month - 1] + (month == 2 && isleap);
}

int32_t ZQCALL zq_SetDate(const ZQSTRING *text)
{
    struct tm t = now();
    int month = 0, day = 0, year = 0;
    // Each %*1[-/] reads over one separator and is not counted, so parts is 3 when month, day and
    // year are all there.
    int parts = sscanf( zq_hText( text ), "%d%*1[-/]%d%*1[-/]%d", &month, &day, &year );
    ZQ_FREETEMP( text );
    if( parts != 3 || month < 1 || month > 12 || year < 0 || day < 1 || day > daysof( month, year ) ) {
        return zq_hError( ZQ_ERR_ARGUMENT );
    }
    t.tm_mon = month - 1;
    t.tm_mday = day;
    // tm_year counts from 1900: 24 becomes 124 for 2024, 85 stays for 1985, and 2024 becomes 124
    // as well.
    t.tm_year = year < 80 ? year + 100 : year < 100 ? year : year - 1900;
    return zq_hResult( zq_hSysSetClock( &t ) );
}

// ---------------------------------------------------------------------------- SLEEP

static void sleepdeeply(int32_t milliseconds)
{
    // What has been printed should be seen during the pause, not after it.
    zq_hFlushConsole();
    const ZQWINDOW *window = zq_hRestBegin();
    zq_hSysSleep( milliseconds );
    zq_hRestEnd( window );
}

// A key ends one such wait, and stays for INKEY. Without a terminal and a window there are none to wait for, and those
// that somebody types are not meant for the pauses of another thread than the first.
static void sleepuntil(int32_t milliseconds)
{
    int isinthread = zq_hThread()->start != NULL;
    // Another thread than the first waits for a key only if the time is negative. Where no keys
    // can come, a negative time returns at once, as nothing could end the wait.
    if( zq_hKeysCome() && !(isinthread && milliseconds >= 0) ) {
        zq_hFlushConsole();
        zq_hKeyAwait( milliseconds );
    } else if( milliseconds > 0 ) {
        sleepdeeply( milliseconds );
    }
}

void ZQCALL zq_Sleep(int32_t milliseconds)
{
    sleepuntil( milliseconds );
}

void ZQCALL zq_SleepQB(int32_t seconds)
{
    enum { SECOND = 1000 };
    // Keeps the product from overflowing: 2147482 seconds is the most that is multiplied, and from
    // 2147483 on INT32_MAX is used, almost 25 days. Negative values pass unchanged, since
    // sleepuntil goes by the sign.
    sleepuntil( seconds < 0 ? seconds : seconds < INT32_MAX / SECOND ? seconds * SECOND : INT32_MAX );
}

int32_t ZQCALL zq_SleepEx(int32_t milliseconds, int32_t ignorekeys)
{
    // A negative time has no end of its own, so keys cannot be ignored then.
    if( ignorekeys && milliseconds >= 0 ) {
        sleepdeeply( milliseconds );
    } else {
        sleepuntil( milliseconds );
    }
    return ZQ_OK;
}

// ---------------------------------------------------------------------------- processes

// The other program may print, may read what this one has written, and what somebody types.
static void beforeprocess(void)
{
    zq_hFlushConsole();
    zq_hFilesFlush();
    zq_hKeysBegin( ZQ_WANT_COMMAND );
}

static void afterprocess(void)
{
    zq_hKeysEnd( ZQ_WANT_COMMAND );
}

int32_t ZQCALL zq_Shell(const ZQSTRING *command)
{
    beforeprocess();
    int32_t code = (int32_t)zq_hSysShell( zq_hText( command ) );
    afterprocess();
    ZQ_FREETEMP( command );
    return code;
}

// The result is an exit code, which no statement is checked for: ERR tells whether there was such a program.
static int64_t run(const ZQSTRING *program, const ZQSTRING *args)
{
    beforeprocess();
    // Stays at 64 bits until it has been compared, so that ZQ_NOT_STARTED can lie outside the
    // 32-bit exit codes.
    int64_t code = zq_hSysRun( zq_hFileName( program ), zq_hText( args ) );
    afterprocess();
    // The system works with pointers to these texts, so they may go only after the other program
    // has ended.
    ZQ_FREETEMP( program );
    ZQ_FREETEMP( args );
    if( code == ZQ_NOT_STARTED ) {
        zq_hNotice( ZQ_ERR_NOTFOUND );
    } else {
        zq_hResult( ZQ_OK );
    }
    return code;
}

int32_t ZQCALL zq_Exec(const ZQSTRING *program, const ZQSTRING *args)
{
    return (int32_t)run( program, args );
}

int32_t ZQCALL zq_Chain(const ZQSTRING *program)
{
    static const ZQSTRING none;
    return zq_Exec( program, &none );
}

// Returns only when the other program could not be started.
int32_t ZQCALL zq_Run(const ZQSTRING *program, const ZQSTRING *args)
{
    zq_hTermLend( 1 );
    int64_t code = run( program, args );
    zq_hTermLend( 0 );                  // destructors may ask for keys, too
    // The other program has already run to its end, with this one waiting as its parent. Leaving
    // with its exit code makes it look as if it had taken this one's place.
    if( code != ZQ_NOT_STARTED ) {
        zq_hExit( (int32_t)code );
    }
    return (int32_t)code;
}

// ---------------------------------------------------------------------------- the environment

ZQSTRING *ZQCALL zq_GetEnviron(const ZQSTRING *name)
{
    zq_hLock( &zq_hEnvironment );
    // The text is copied while the lock is held, because what getenv points to may change as soon
    // as another thread sets a variable.
    ZQSTRING *value = textresult( getenv( zq_hText( name ) ) );
    zq_hUnlock( &zq_hEnvironment );
    ZQ_FREETEMP( name );
    return value;
}

// "NAME=value"
int32_t ZQCALL zq_SetEnviron(const ZQSTRING *text)
{
    int32_t error = ZQ_ERR_ARGUMENT;
    const char *equals = strchr( zq_hText( text ), '=' );
    // There must be a name: "=x" is refused like a text without "=". Only the first "=" divides,
    // so "A=b=c" sets A to "b=c".
    if( equals && equals != text->data ) {
        size_t len = (size_t)(equals - text->data);
        // The name needs a copy to get its closing zero, as the text is not to be written to. The
        // value runs to the end of the text and can be used in place.
        char *name = malloc( len + 1 );
        // Stands if malloc has failed, and is replaced by the result otherwise.
        error = ZQ_ERR_MEMORY;
        if( name ) {
            memcpy( name, text->data, len );
            name[len] = 0;
            zq_hLock( &zq_hEnvironment );
            error = zq_hSysSetEnv( name, equals + 1 );
            zq_hUnlock( &zq_hEnvironment );
            free( name );
        }
    }
    ZQ_FREETEMP( text );
    return zq_hResult( error );
}

// ---------------------------------------------------------------------------- folders

static int32_t withname(int32_t (*action)(const char *name), const ZQSTRING *name)
{
    // Kept in a variable so that the name is released before the error is reported.
    int32_t error = action( zq_hFileName( name ) );
    ZQ_FREETEMP( name );
    return zq_hResult( error );
}

int32_t ZQCALL zq_MkDir(const ZQSTRING *name) { return withname( zq_hSysMakeFolder, name ); }
int32_t ZQCALL zq_RmDir(const ZQSTRING *name) { return withname( zq_hSysRemoveFolder, name ); }
int32_t ZQCALL zq_ChDir(const ZQSTRING *name) { return withname( zq_hSysEnterFolder, name ); }

static int isseparator(char c)
{
    // On Windows both "/" and "\" divide folders; on Linux the two tests are the same.
    return c == '/' || c == zq_hSysPathSeparator;
}

ZQSTRING *ZQCALL zq_CurDir(void)
{
    char path[PATH_SIZE];
    return textresult( zq_hSysCurrentFolder( path, sizeof path ) ? path : NULL );
}

ZQSTRING *ZQCALL zq_ExePath(void)
{
    char path[PATH_SIZE];
    if( !zq_hSysProgramPath( path, sizeof path ) ) {
        return textresult( NULL );
    }
    size_t len = strlen( path );
    // Stops just behind the last separator. "/opt/app" gives 5 and so "/opt", while "/app" gives 1
    // and keeps its slash, because the root would be an empty text without it.
    while( len > 0 && !isseparator( path[len - 1] ) ) {
        len--;
    }
    return zq_hTempFrom( path, len > 1 ? len - 1 : len );
}

// ---------------------------------------------------------------------------- DIR

static void endsearch(void)
{
    ZQTHREAD *thread = zq_hThread();
    if( thread->search ) {
        zq_hSysSearchEnd( thread->search );
        // Makes a further call do nothing, and tells findnext that there is no search to go on
        // with.
        thread->search = NULL;
    }
}

// A folder that can't be read, or not to its end, is no empty one.
static void noticefailure(void)
{
    // Running out of names is no failure: on Linux zq_hSysSearchNext sets ENOENT at the end for
    // this test.
    int32_t error = zq_hSysError();
    if( error != ZQ_ERR_NOTFOUND ) {
        zq_hNotice( error );
    }
}

static void beginsearch(const char *pattern, int32_t mask)
{
    ZQTHREAD *thread = zq_hThread();
    // A thread has one search at a time. One that was left unfinished must be closed before its
    // pointer is overwritten.
    endsearch();
    zq_hThreadWatch();
    thread->endsearch = endsearch;
    thread->search = zq_hSysSearchBegin( pattern );
    thread->searchmask = mask;
    if( !thread->search ) {
        noticefailure();
    }
}

static int findnext(char *name, size_t size, int32_t *attributes)
{
    const ZQTHREAD *thread = zq_hThread();
    while( thread->search && zq_hSysSearchNext( thread->search, name, size, attributes ) ) {
        // An entry passes if the mask has all of its attributes: a hidden folder needs both
        // ZQ_DIR_HIDDEN and ZQ_DIR_FOLDER.
        if( !(*attributes & ~thread->searchmask) ) {
            return 1;
        }
    }
    if( thread->search ) {
        // Comes before endsearch, since closing the search may change the system's last error.
        noticefailure();
        endsearch();
    }
    return 0;
}

// A null pattern goes on with the search that the thread has begun.
static ZQSTRING *nextname(const char *pattern, int32_t mask, int64_t *attributes)
{
    char name[PATH_SIZE];
    int32_t found;
    // When a search goes on, the mask given here is not looked at: the one it began with still
    // holds.
    if( pattern ) {
        beginsearch( pattern, mask );
    }
    int isfound = findnext( name, sizeof name, &found );
    *attributes = isfound ? found : 0;
    return textresult( isfound ? name : NULL );
}

ZQSTRING *ZQCALL zq_DirNext64(ZQLONGINT *attributes)
{
    int64_t found;
    ZQSTRING *name = nextname( NULL, 0, &found );
    // NULL is allowed, for callers that want the name alone.
    if( attributes ) {
        *attributes = found;
    }
    return name;
}

ZQSTRING *ZQCALL zq_DirNext(int32_t *attributes)
{
    int64_t found;
    ZQSTRING *name = nextname( NULL, 0, &found );
    if( attributes ) {
        *attributes = (int32_t)found;
    }
    return name;
}

ZQSTRING *ZQCALL zq_Dir64(const ZQSTRING *pattern, int32_t mask, ZQLONGINT *attributes)
{
    int64_t found;
    // An empty pattern goes on, as the form without one does.
    ZQSTRING *name = nextname( zq_hText( pattern )[0] ? pattern->data : NULL, mask, &found );
    // Only now, as the search was begun with the data of this text.
    ZQ_FREETEMP( pattern );
    if( attributes ) {
        *attributes = found;
    }
    return name;
}

ZQSTRING *ZQCALL zq_Dir(const ZQSTRING *pattern, int32_t mask, int32_t *attributes)
{
    int64_t found;
    ZQSTRING *name = zq_Dir64( pattern, mask, &found );
    if( attributes ) {
        *attributes = (int32_t)found;
    }
    return name;
}
