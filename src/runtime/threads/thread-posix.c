// Threads, mutexes and conditions on Linux.
#include <pthread.h>
#include <signal.h>
#include <stdlib.h>
#include "threads/lock.h"
#include "threads/thread.h"

// Starts and joins POSIX threads and wraps their mutexes and conditions, which ignore null
// handles. zq_hThreadStart puts what a thread needs into one THREAD block, signal stack included,
// and run works from it. zq_ThreadWait joins before it frees the block, as the thread may use it
// to its end. So a handle must be waited for once: without that the block stays, and a second wait
// would use freed memory.
typedef struct {
    pthread_t id;
    void    (*body)(void *data);
    void     *data;
    size_t    signalstacksize;          // 0: the program leaves signals to the system
    char      signalstack[];
} THREAD;

// Nobody has the memory behind a stack's end, so that a procedure with large variables meets it, and not another
// thread's stack.
enum { GUARD_SIZE = 1 << 18 };

// A signal tells that the thread's stack is used up: its handler has one of its own.
static void runwithsignals(THREAD *thread)
{
    // sigaltstack holds for the calling thread alone, so this has to run in the new thread, not in
    // the one that starts it.
    stack_t own = { .ss_sp = thread->signalstack, .ss_size = thread->signalstacksize }, before;
    sigaltstack( &own, &before );
    zq_hThreadRun( thread->body, thread->data );
    sigaltstack( &before, NULL );       // a sanitizer's, which frees it
}

static void *run(void *arg)
{
    THREAD *thread = arg;
    zq_hStackMeasure();
    if( thread->signalstacksize > 0 ) {
        runwithsignals( thread );
    } else {
        zq_hThreadRun( thread->body, thread->data );
    }
    return NULL;
}

void *zq_hThreadStart(void (*body)(void *data), void *data, ZQINT stacksize)
{
    size_t signalstacksize = zq_hProgram.checkserrors ? ZQ_SIGNAL_STACK : 0;
    THREAD *thread = malloc( sizeof *thread + signalstacksize );
    if( !thread ) {
        return NULL;
    }
    thread->body = body;
    thread->data = data;
    thread->signalstacksize = signalstacksize;
    // Must come before pthread_create: the new thread may run at once, and zq_hUnlock does nothing
    // while this is 0.
    zq_hThreaded = 1;

    pthread_attr_t attributes;
    pthread_attr_init( &attributes );
    pthread_attr_setguardsize( &attributes, GUARD_SIZE );
    // With 0 or less the system's default size stays, as it does when pthread_attr_setstacksize
    // refuses a size below its minimum.
    if( stacksize > 0 ) {
        pthread_attr_setstacksize( &attributes, (size_t)stacksize );
    }
    int failed = pthread_create( &thread->id, &attributes, run, thread );
    pthread_attr_destroy( &attributes );
    // On failure run is never called, so the block still belongs to this function.
    if( failed ) {
        free( thread );
        return NULL;
    }
    return thread;
}

void ZQCALL zq_ThreadWait(void *handle)
{
    THREAD *thread = handle;
    if( thread ) {
        pthread_join( thread->id, NULL );
        free( thread );
    }
}

// ---------------------------------------------------------------------------- mutexes

void *ZQCALL zq_MutexCreate(void)
{
    // On Linux, zero bytes are what PTHREAD_MUTEX_INITIALIZER gives: a plain mutex, which its
    // holder must not lock a second time.
    return calloc( 1, sizeof( pthread_mutex_t ) );
}

void ZQCALL zq_MutexDestroy(pthread_mutex_t *mutex)
{
    if( mutex ) {
        pthread_mutex_destroy( mutex );
        free( mutex );
    }
}

void ZQCALL zq_MutexLock(pthread_mutex_t *mutex)
{
    if( mutex ) {
        pthread_mutex_lock( mutex );
    }
}

void ZQCALL zq_MutexUnlock(pthread_mutex_t *mutex)
{
    if( mutex ) {
        pthread_mutex_unlock( mutex );
    }
}

// ---------------------------------------------------------------------------- conditions

void *ZQCALL zq_CondCreate(void)
{
    return calloc( 1, sizeof( pthread_cond_t ) );
}

void ZQCALL zq_CondDestroy(pthread_cond_t *cond)
{
    if( cond ) {
        pthread_cond_destroy( cond );
        free( cond );
    }
}

// A signal is not stored: if nobody waits at this moment, it has no effect.
void ZQCALL zq_CondSignal(pthread_cond_t *cond)
{
    if( cond ) {
        pthread_cond_signal( cond );
    }
}

void ZQCALL zq_CondBroadcast(pthread_cond_t *cond)
{
    if( cond ) {
        pthread_cond_broadcast( cond );
    }
}

// The caller must hold the mutex. It is given up and the sleep begun in one step, so no signal is
// lost between them, and it is held again on return. The wait may also end without a signal, so
// callers test their condition in a loop.
void ZQCALL zq_CondWait(pthread_cond_t *cond, pthread_mutex_t *mutex)
{
    if( cond && mutex ) {
        pthread_cond_wait( cond, mutex );
    }
}
