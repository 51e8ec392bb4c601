#include <windows.h>
#include "threads/lock.h"

_Static_assert( sizeof( SRWLOCK ) <= sizeof( ZQLOCK ), "the lock needs more room" );

int32_t zq_hThreaded;

void zq_hLockWait(ZQLOCK *lock)
{
    AcquireSRWLockExclusive( (SRWLOCK *)lock );
}

void zq_hLockFree(ZQLOCK *lock)
{
    ReleaseSRWLockExclusive( (SRWLOCK *)lock );
}
