// Locks inside the library. A program that starts no thread pays one test for each.
#ifndef ZQ_LOCK_H
#define ZQ_LOCK_H

#include <stdint.h>

// All zero bytes = free. Not recursive.
typedef struct {
    void *word[6];
} ZQLOCK;

extern int32_t zq_hThreaded;        // set before the program's first thread starts

void zq_hLockWait(ZQLOCK *lock);
void zq_hLockFree(ZQLOCK *lock);
int  zq_hLockTry(ZQLOCK *lock);     // false: another thread has it, and has had a millisecond

static inline void zq_hLock(ZQLOCK *lock)
{
    if( zq_hThreaded ) {
        zq_hLockWait( lock );
    }
}

static inline void zq_hUnlock(ZQLOCK *lock)
{
    if( zq_hThreaded ) {
        zq_hLockFree( lock );
    }
}

#endif
