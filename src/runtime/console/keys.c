#include "console/console.h"
#include "console/keys.h"
#include "threads/lock.h"

enum { KEYS_MAX = 64 };                 // games that only ask for held keys never take them: the last ones count

static ZQLOCK lock;                     // a real one: the window's thread is none of the program's
static struct {
    int32_t  key[KEYS_MAX];
    uint32_t first, end;
} keys;

void zq_hKeyTyped(int32_t key, int repeated)
{
    zq_hSysLock( &lock );
    uint32_t waiting = keys.end - keys.first;
    if( !(repeated && waiting > 0) ) {
        keys.first += waiting == KEYS_MAX;
        keys.key[keys.end++ % KEYS_MAX] = key;
    }
    zq_hSysUnlock( &lock );
}

int zq_hKeysWait(void)
{
    zq_hSysLock( &lock );
    int waiting = (int)(keys.end - keys.first);
    zq_hSysUnlock( &lock );
    return waiting;
}

int32_t zq_hKeyTake(void)
{
    zq_hSysLock( &lock );
    int32_t key = keys.first != keys.end ? keys.key[keys.first++ % KEYS_MAX] : ZQ_KEY_NONE;
    zq_hSysUnlock( &lock );
    return key;
}

void zq_hKeysForget(void)
{
    zq_hSysLock( &lock );
    keys.first = keys.end;
    zq_hSysUnlock( &lock );
}
