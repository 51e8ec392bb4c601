#define _GNU_SOURCE                 // gettid
#include <errno.h>
#include <pthread.h>
#include <sys/syscall.h>
#include <time.h>
#include <unistd.h>
#include "threads/lock.h"

_Static_assert( sizeof( pthread_mutex_t ) <= sizeof ((ZQLOCK *)0)->word, "the lock needs more room" );

void zq_hSysLock(ZQLOCK *lock)
{
    pthread_mutex_lock( (pthread_mutex_t *)lock->word );
}

void zq_hSysUnlock(ZQLOCK *lock)
{
    pthread_mutex_unlock( (pthread_mutex_t *)lock->word );
}

int zq_hSysLockTry(ZQLOCK *lock)
{
    return pthread_mutex_trylock( (pthread_mutex_t *)lock->word ) == 0;
}

void zq_hSysSleep(int32_t milliseconds)
{
    struct timespec rest = { milliseconds / 1000, (long)(milliseconds % 1000) * 1000000 };
    while( nanosleep( &rest, &rest ) != 0 && errno == EINTR ) {
    }
}

// pthread_exit would unwind the library's procedures, and C++ aborts the program where one of them catches everything.
// The first thread stays: without it, /proc/self/exe leads nowhere.
void zq_hSysStopThread(void)
{
    if( gettid() != getpid() ) {
        syscall( SYS_exit, 0 );
    }
}
