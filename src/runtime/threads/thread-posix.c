// Threads, mutexes and conditions on Linux.
#include <pthread.h>
#include <stdlib.h>
#include "threads/lock.h"
#include "threads/thread.h"

typedef struct {
    pthread_t id;
    void    (*body)(void *data);
    void     *data;
} THREAD;

static void *run(void *arg)
{
    THREAD *thread = arg;
    zq_hStackMeasure();
    zq_hThreadRun( thread->body, thread->data );
    return NULL;
}

void *zq_hThreadStart(void (*body)(void *data), void *data, ZQINT stacksize)
{
    THREAD *thread = malloc( sizeof *thread );
    if( !thread ) {
        return NULL;
    }
    thread->body = body;
    thread->data = data;
    zq_hThreaded = 1;

    pthread_attr_t attributes;
    pthread_attr_init( &attributes );
    if( stacksize > 0 ) {
        pthread_attr_setstacksize( &attributes, (size_t)stacksize );
    }
    int failed = pthread_create( &thread->id, &attributes, run, thread );
    pthread_attr_destroy( &attributes );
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

void ZQCALL zq_CondWait(pthread_cond_t *cond, pthread_mutex_t *mutex)
{
    if( cond && mutex ) {
        pthread_cond_wait( cond, mutex );
    }
}
