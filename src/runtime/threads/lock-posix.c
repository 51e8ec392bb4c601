#include <pthread.h>
#include <time.h>
#include "threads/lock.h"

_Static_assert( sizeof( pthread_mutex_t ) <= sizeof( ZQLOCK ), "the lock needs more room" );

int32_t zq_hThreaded;

void zq_hLockWait(ZQLOCK *lock)
{
    pthread_mutex_lock( (pthread_mutex_t *)lock );
}

int zq_hLockTry(ZQLOCK *lock)
{
    if( !zq_hThreaded || pthread_mutex_trylock( (pthread_mutex_t *)lock ) == 0 ) {
        return 1;
    }
    nanosleep( &(struct timespec){ .tv_nsec = 1000000 }, NULL );
    return 0;
}

void zq_hLockFree(ZQLOCK *lock)
{
    pthread_mutex_unlock( (pthread_mutex_t *)lock );
}
