// Locks that know their owner.
#include "threads/lock.h"
#include "zq.h"

// Puts an owner check in front of the system's locks: zq_hLockWait and zq_hLockTry take the system
// lock only if the caller does not own it, and then record the caller. Relaxed atomics are enough
// for the owner, since a thread finds its own value there only if it stored it itself.
int32_t zq_hThreaded;
ZQLOCK zq_hEnvironment;

static uintptr_t self(void)
{
    return (uintptr_t)zq_hThread();
}

static int isown(const ZQLOCK *lock)
{
    return __atomic_load_n( &lock->owner, __ATOMIC_RELAXED ) == self();
}

static void own(ZQLOCK *lock, uintptr_t owner)
{
    __atomic_store_n( &lock->owner, owner, __ATOMIC_RELAXED );
}

void zq_hLockWait(ZQLOCK *lock)
{
    if( !isown( lock ) ) {
        while( __atomic_load_n( &lock->tries, __ATOMIC_RELAXED ) > 0 ) {
            zq_hSysSleep( 1 );
        }
        zq_hSysLock( lock );
        own( lock, self() );
    }
}

int zq_hLockTry(ZQLOCK *lock)
{
    if( !zq_hHasThreads() || isown( lock ) ) {
        return 1;
    }
    int taken = zq_hSysLockTry( lock );
    if( !taken ) {
        __atomic_add_fetch( &lock->tries, 1, __ATOMIC_RELAXED );
        zq_hSysSleep( 1 );
        taken = zq_hSysLockTry( lock );
        __atomic_sub_fetch( &lock->tries, 1, __ATOMIC_RELAXED );
    }
    if( taken ) {
        own( lock, self() );
    }
    return taken;
}

void zq_hLockFree(ZQLOCK *lock)
{
    // The owner is cleared first: after the unlock another thread may already have entered itself,
    // and a late 0 would erase that.
    own( lock, 0 );
    zq_hSysUnlock( lock );
}

void zq_hLockLeave(ZQLOCK *lock)
{
    if( zq_hThreaded && isown( lock ) ) {
        zq_hLockFree( lock );
    }
}
