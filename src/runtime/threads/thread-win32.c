// Threads, mutexes and conditions on Windows.
#include <windows.h>
#include <process.h>
#include <stdlib.h>
#include "threads/lock.h"
#include "threads/thread.h"

// Starts threads through the C runtime, and makes mutexes and conditions from slim locks and
// condition variables, for which zero bytes are the initial state. A START carries the body and
// its data into the new thread: run copies and frees it, so zq_hThreadStart frees it only when no
// thread began. The handle is the system's own; zq_ThreadWait closes it, so it can be waited for
// only once.
typedef struct {
    void (*body)(void *data);
    void  *data;
} START;

static unsigned __stdcall run(void *arg)
{
    START start = *(START *)arg;
    free( arg );
    zq_hThreadRun( start.body, start.data );
    return 0;
}

void *zq_hThreadStart(void (*body)(void *data), void *data, ZQINT stacksize)
{
    START *start = malloc( sizeof *start );
    if( !start ) {
        return NULL;
    }
    *start = (START){ body, data };
    zq_hThreaded = 1;
    // The flag makes the size the address space reserved for the stack, not the memory committed
    // at the start. A size of 0 takes the default from the program's header.
    uintptr_t thread = _beginthreadex( NULL, stacksize > 0 ? (unsigned)stacksize : 0, run, start,
                                       STACK_SIZE_PARAM_IS_A_RESERVATION, NULL );
    if( !thread ) {
        free( start );
    }
    return (void *)thread;
}

void ZQCALL zq_ThreadWait(void *thread)
{
    if( thread ) {
        WaitForSingleObject( thread, INFINITE );
        CloseHandle( thread );
    }
}

// ---------------------------------------------------------------------------- mutexes

void *ZQCALL zq_MutexCreate(void)
{
    return calloc( 1, sizeof( SRWLOCK ) );
}

void ZQCALL zq_MutexDestroy(SRWLOCK *mutex)
{
    free( mutex );
}

void ZQCALL zq_MutexLock(SRWLOCK *mutex)
{
    if( mutex ) {
        AcquireSRWLockExclusive( mutex );
    }
}

void ZQCALL zq_MutexUnlock(SRWLOCK *mutex)
{
    if( mutex ) {
        ReleaseSRWLockExclusive( mutex );
    }
}

// ---------------------------------------------------------------------------- conditions

void *ZQCALL zq_CondCreate(void)
{
    return calloc( 1, sizeof( CONDITION_VARIABLE ) );
}

void ZQCALL zq_CondDestroy(CONDITION_VARIABLE *cond)
{
    free( cond );
}

void ZQCALL zq_CondSignal(CONDITION_VARIABLE *cond)
{
    if( cond ) {
        WakeConditionVariable( cond );
    }
}

void ZQCALL zq_CondBroadcast(CONDITION_VARIABLE *cond)
{
    if( cond ) {
        WakeAllConditionVariable( cond );
    }
}

void ZQCALL zq_CondWait(CONDITION_VARIABLE *cond, SRWLOCK *mutex)
{
    if( cond && mutex ) {
        // The last 0 says that the lock is held in exclusive mode, as zq_MutexLock takes it. It is
        // released during the sleep and held again on return, which can come without a wake-up.
        SleepConditionVariableSRW( cond, mutex, INFINITE, 0 );
    }
}
