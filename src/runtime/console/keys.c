// INKEY, GETKEY, and all else that waits for keys.
//
// The window's keys wait here until the program takes them; the terminal keeps its own. A wait ends when either has
// one: the thread that types into the window rings a bell, which the system waits for together with the terminal.
#include <stdio.h>
#include "console/console.h"
#include "console/keys.h"
#include "console/window.h"
#include "files/file.h"
#include "threads/lock.h"

// ---------------------------------------------------------------------------- the window's keys

enum { KEYS_MAX = 64 };                 // games that only ask for held keys never take them: the last ones count

static ZQLOCK lock;                     // the system's: it holds before the program has threads, too
static struct {
    int32_t  key[KEYS_MAX];
    uint32_t first, end;
    uint32_t met;                       // up to there, each has ended a SLEEP; what is left when one is taken does again
    int      waiting;                   // threads that wait for a key
    int      called;                    // of these, who have not heard the bell yet
    uint32_t rings;
} keys;

// The bell rings until all who waited have heard it. All three want the lock.
static void ring(void)
{
    keys.rings++;
    keys.called = keys.waiting;
    zq_hTermBell( keys.called > 0 );
}

static uint32_t beginwait(void)
{
    keys.waiting++;
    zq_hTermBell( keys.called > 0 );    // it is there from now on
    return keys.rings;
}

static void endwait(uint32_t rings)
{
    keys.waiting--;
    keys.called -= rings != keys.rings;
    zq_hTermBell( keys.called > 0 );
}

void zq_hKeyTyped(int32_t key, int repeated)
{
    zq_hSysLock( &lock );
    uint32_t waiting = keys.end - keys.first;
    if( !(repeated && waiting > 0) ) {
        keys.first += waiting == KEYS_MAX;
        keys.key[keys.end % KEYS_MAX] = key;
        __atomic_store_n( &keys.end, keys.end + 1, __ATOMIC_RELEASE );
        ring();
    }
    zq_hSysUnlock( &lock );
}

void zq_hKeysForget(void)
{
    zq_hSysLock( &lock );
    keys.first = keys.end;
    ring();
    zq_hSysUnlock( &lock );
}

static int32_t takewindowkey(void)
{
    // INKEY in a loop: most often there is none
    if( __atomic_load_n( &keys.end, __ATOMIC_ACQUIRE ) == __atomic_load_n( &keys.first, __ATOMIC_RELAXED ) ) {
        return ZQ_KEY_NONE;
    }
    zq_hSysLock( &lock );
    int32_t key = keys.first != keys.end ? keys.key[keys.first++ % KEYS_MAX] : ZQ_KEY_NONE;
    keys.met = keys.first;
    zq_hSysUnlock( &lock );
    return key;
}

static int meetwindowkey(void)
{
    zq_hSysLock( &lock );
    if( keys.end - keys.met > keys.end - keys.first ) {
        keys.met = keys.first;          // others have been taken
    }
    int isnew = keys.met != keys.end;
    keys.met += (uint32_t)isnew;
    zq_hSysUnlock( &lock );
    return isnew;
}

// ---------------------------------------------------------------------------- who gets them

static ZQLOCK order;                    // held while somebody looks for keys: others begin before that or behind it
static int    wanting[ZQ_WANTS];

static int isfirst(ZQWANT want)
{
    for( int more = want + 1; more < ZQ_WANTS; more++ ) {
        if( __atomic_load_n( &wanting[more], __ATOMIC_ACQUIRE ) > 0 ) {
            return 0;
        }
    }
    return 1;
}

void zq_hKeysLeft(void)
{
    if( zq_hThreaded ) {
        zq_hSysLock( &lock );
        if( keys.waiting > 0 ) {
            ring();
        }
        zq_hSysUnlock( &lock );
    }
}

void zq_hKeysBegin(ZQWANT want)
{
    zq_hLock( &order );
    __atomic_add_fetch( &wanting[want], 1, __ATOMIC_RELEASE );
    if( want == ZQ_WANT_COMMAND && isfirst( want ) ) {
        zq_hTermLineMode();
    }
    zq_hUnlock( &order );
}

void zq_hKeysEnd(ZQWANT want)
{
    __atomic_sub_fetch( &wanting[want], 1, __ATOMIC_RELEASE );
    zq_hKeysLeft();
}

int zq_hKeysCommand(void)
{
    return __atomic_load_n( &wanting[ZQ_WANT_COMMAND], __ATOMIC_ACQUIRE ) > 0;
}

// ---------------------------------------------------------------------------- from wherever they come

static int isterminal(void)
{
    return zq_hTermInput() && !zq_hTermLost();
}

int zq_hKeysCome(void)
{
    return zq_hWindow || isterminal();
}

// With a window, the terminal's characters have the codes of the window's: those that PRINT shows.
static int32_t taketermkey(void)
{
    enum { CHAR_SIZE = 4, FIRST_TO_CHANGE = 128 };
    int32_t key = zq_hTermKey();
    if( !zq_hWindow || key < FIRST_TO_CHANGE || key > ZQ_KEY_EXTENDED ) {
        return key;
    }
    char bytes[CHAR_SIZE];
    size_t len = 0;
    do {
        bytes[len++] = (char)key;
    } while( len < CHAR_SIZE && zq_hCharSize( bytes, len, zq_hTermEncoding() ) > len
             && (key = zq_hTermKey()) != ZQ_KEY_NONE );
    ZQWCHAR wide[CHAR_SIZE];
    zq_hTermDecode( wide, bytes, len );
    return zq_hFontCode( *wide );
}

static int32_t takekey(ZQWANT want)
{
    int32_t key = ZQ_KEY_NONE;
    zq_hLock( &order );
    if( isfirst( want ) ) {
        key = takewindowkey();
        key = key == ZQ_KEY_NONE ? taketermkey() : key;
    }
    zq_hUnlock( &order );
    return key;
}

static int isredirected(void)
{
    return !zq_hTermInput() && !feof( stdin ) && !ferror( stdin );
}

// A redirected standard input comes first, but a pipe that is silent does not keep the window's keys waiting.
static int hasstream(void)
{
    return isredirected() && (!zq_hWindow || zq_hStreamReady()) && zq_hStreamMore();
}

static int32_t takeany(ZQWANT want)
{
    return hasstream() ? getc( stdin ) : takekey( want );
}

enum { KEY_OF_STREAM = ZQ_KEY_NONE - 1 };

static int32_t takeforline(ZQWANT want)
{
    return hasstream() ? KEY_OF_STREAM : takekey( want );
}

int zq_hKeysEncoding(void)
{
    return zq_hWindow && !hasstream() ? ZQ_ENC_FONT : ZQ_ENC_KEYS;
}

// The window's keys stay where they are, the terminal's have to be read.
static int32_t meetkey(ZQWANT want)
{
    if( meetwindowkey() ) {
        return 0;
    }
    zq_hLock( &order );
    int ismet = isfirst( want ) && zq_hTermKeyMeet();
    zq_hUnlock( &order );
    return ismet ? 0 : ZQ_KEY_NONE;
}

static int32_t lookorwait(ZQLOOK *look, ZQWANT want, int32_t *milliseconds)
{
    zq_hSysLock( &lock );
    uint32_t rings = beginwait();
    zq_hSysUnlock( &lock );
    int32_t found = look( want );       // a key may have come before the bell could ring
    if( found == ZQ_KEY_NONE ) {
        int readsstream = (look == takeany || look == takeforline) && isredirected();
        zq_hTermWait( milliseconds, readsstream || (isterminal() && isfirst( want )) );
    }
    zq_hSysLock( &lock );
    endwait( rings );
    zq_hSysUnlock( &lock );
    return found;
}

int32_t zq_hKeysWait(ZQLOOK *look, ZQWANT want, int32_t milliseconds)
{
    int32_t found = look( want );
    if( found != ZQ_KEY_NONE || (milliseconds <= 0 && !zq_hKeysCome()) ) {
        return found;
    }
    if( milliseconds < 0 && !zq_hWindow && want != ZQ_WANT_LINE && isfirst( want ) ) {
        zq_hTermToFront();
    }
    const ZQWINDOW *window = zq_hRestBegin();
    while( found == ZQ_KEY_NONE && milliseconds != 0 && zq_hKeysCome() ) {
        found = lookorwait( look, want, &milliseconds );
    }
    if( found == ZQ_KEY_NONE && milliseconds > 0 ) {
        zq_hSysSleep( milliseconds );   // the terminal has gone, but a pause keeps its length
    }
    zq_hRestEnd( window );
    return found != ZQ_KEY_NONE ? found : look( want );
}

int32_t zq_hKeyNext(void)
{
    zq_hKeysBegin( ZQ_WANT_KEY );
    int32_t key = zq_hKeysWait( takeany, ZQ_WANT_KEY, -1 );
    zq_hKeysEnd( ZQ_WANT_KEY );
    return key;
}

int32_t zq_hKeyForLine(int isbegun)
{
    int32_t key = zq_hKeysWait( isbegun ? takekey : takeforline, ZQ_WANT_LINE, -1 );
    return key == KEY_OF_STREAM ? ZQ_KEY_NONE : key;
}

void zq_hKeyAwait(int32_t milliseconds)
{
    zq_hKeysWait( meetkey, ZQ_WANT_WAKE, milliseconds );
}

// ---------------------------------------------------------------------------- INKEY and GETKEY

static ZQSTRING *keytext(int first)
{
    zq_hFlushConsole();
    zq_hMoment( ZQ_MOMENT_KEYS );
    int32_t key = takekey( ZQ_WANT_NOW );
    if( key == ZQ_KEY_NONE ) {
        return zq_hTempFrom( NULL, 0 );
    }
    if( key > ZQ_KEY_EXTENDED ) {
        char codes[2] = { (char)first, (char)(key >> 8) };
        return zq_hTempFrom( codes, sizeof codes );
    }
    char code = (char)key;
    return zq_hTempFrom( &code, 1 );
}

ZQSTRING *ZQCALL zq_Inkey(void)
{
    return keytext( ZQ_KEY_EXTENDED );
}

// There, keys without a character begin with a zero byte.
ZQSTRING *ZQCALL zq_InkeyQB(void)
{
    return keytext( 0 );
}

int32_t ZQCALL zq_Getkey(void)
{
    zq_hKeyboardShow( 1 );
    return zq_hKeyNext();
}
