#include <windows.h>
#include "threads/lock.h"

_Static_assert( sizeof( SRWLOCK ) <= sizeof( ZQLOCK ), "the lock needs more room" );

int32_t zq_hThreaded;

void zq_hLockWait(ZQLOCK *lock)
{
    AcquireSRWLockExclusive( (SRWLOCK *)lock );
}

int zq_hLockTry(ZQLOCK *lock)
{
    if( !zq_hThreaded || TryAcquireSRWLockExclusive( (SRWLOCK *)lock ) ) {
        return 1;
    }
    Sleep( 1 );
    return 0;
}

void zq_hLockFree(ZQLOCK *lock)
{
    ReleaseSRWLockExclusive( (SRWLOCK *)lock );
}
