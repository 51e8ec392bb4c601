#include <pthread.h>
#include "threads/lock.h"

_Static_assert( sizeof( pthread_mutex_t ) <= sizeof( ZQLOCK ), "the lock needs more room" );

int32_t zq_hThreaded;

void zq_hLockWait(ZQLOCK *lock)
{
    pthread_mutex_lock( (pthread_mutex_t *)lock );
}

void zq_hLockFree(ZQLOCK *lock)
{
    pthread_mutex_unlock( (pthread_mutex_t *)lock );
}
