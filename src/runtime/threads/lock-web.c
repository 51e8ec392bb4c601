// Locks between threads that take turns, and their sleep.
#include <emscripten.h>
#include <math.h>
#include <stddef.h>
#include "threads/lock.h"
#include "threads/turns.h"

// Marks a lock as taken by storing its own address in word[0]; null means free. Test and set need
// no atomics, as threads switch only inside zq_hTurnsWait, and a waiter tests again after each
// wake-up.
void zq_hSysLock(ZQLOCK *lock)
{
    while( !zq_hSysLockTry( lock ) ) {
        zq_hTurnsWait( INFINITY );
    }
}

void zq_hSysUnlock(ZQLOCK *lock)
{
    lock->word[0] = NULL;
    zq_hTurnsWake();
}

int zq_hSysLockTry(ZQLOCK *lock)
{
    if( lock->word[0] ) {
        return 0;
    }
    lock->word[0] = lock;
    return 1;
}

void zq_hSysSleep(int32_t milliseconds)
{
    double until = emscripten_get_now() + milliseconds;
    // zq_hTurnsWake ends this wait early, so the clock decides whether the time is over.
    do {
        zq_hTurnsWait( until );
    } while( emscripten_get_now() < until );
}
