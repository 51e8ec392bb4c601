/*
 * Keeps a slim reader/writer lock in the lock's words and uses it in exclusive mode only; zero
 * bytes are its initial state, so it needs no setup.
 */
#include <windows.h>
#include "threads/lock.h"

_Static_assert( sizeof( SRWLOCK ) <= sizeof ((ZQLOCK *)0)->word, "the lock needs more room" );

void zq_hSysLock(ZQLOCK *lock)
{
    AcquireSRWLockExclusive( (SRWLOCK *)lock->word );
}

void zq_hSysUnlock(ZQLOCK *lock)
{
    ReleaseSRWLockExclusive( (SRWLOCK *)lock->word );
}

int zq_hSysLockTry(ZQLOCK *lock)
{
    return TryAcquireSRWLockExclusive( (SRWLOCK *)lock->word );
}

void zq_hSysSleep(int32_t milliseconds)
{
    Sleep( (DWORD)milliseconds );
}
