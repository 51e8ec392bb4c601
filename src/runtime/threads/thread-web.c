// Threads, mutexes and conditions in a web page.
#include <emscripten.h>
#include <emscripten/fiber.h>
#include <math.h>
#include <stdlib.h>
#include "threads/lock.h"
#include "threads/thread.h"
#include "threads/turns.h"

enum {
    STACK_MIN    = 1 << 18,
    SAVED_STACK  = 1 << 18,             // what the stack's locals need while the thread waits
    STACK_ALIGN  = 16,
};
static const double PAGE_TURN = 10;     // milliseconds that the page may have to wait for a turn of its own
static const double LONG_PAUSE = 1000;  // the browser's timers do not count to infinity

typedef struct THREAD {
    emscripten_fiber_t fiber;
    struct THREAD     *next;            // all that have not ended form a ring
    ZQTHREAD          *state;
    double             until;           // it waits so long
    int                hasended;
    void             (*body)(void *data);
    void              *data;
    char              *stack;
    char               saved[SAVED_STACK];
} THREAD;

static THREAD first = { .next = &first };
static THREAD *running = &first;

// ---------------------------------------------------------------------------- turns

static void switchto(THREAD *to)
{
    THREAD *from = running;
    if( to == from ) {
        return;
    }
    from->state = zq_hThreadRunning;
    zq_hThreadRunning = to->state;
    running = to;
    emscripten_fiber_swap( &from->fiber, &to->fiber );
}

// True: something has happened there before the time was over.
EM_ASYNC_JS(int, zq_pagePause, (double milliseconds), { return await Module.pause(milliseconds); });

static double last;                     // when the page had its last turn

// Only the first thread can wait for the page: all come to it in a round.
static void letpagelive(void)
{
    double earliest = first.until;
    for( const THREAD *thread = first.next; thread != &first; thread = thread->next ) {
        earliest = fmin( earliest, thread->until );
    }
    double now = emscripten_get_now();
    if( earliest > now || now - last > PAGE_TURN ) {
        if( zq_pagePause( fmin( fmax( earliest - now, 0 ), LONG_PAUSE ) ) ) {
            zq_hTurnsWake();
        }
        last = emscripten_get_now();
    }
}

void zq_hTurnsWait(double until)
{
    running->until = until;
    do {
        if( running == &first ) {
            letpagelive();
        }
        switchto( running->next );
    } while( emscripten_get_now() < running->until );
    running->until = 0;
}

int32_t zq_hEffortLeft = ZQ_EFFORT_TURN;

void zq_hTurnsGive(void)
{
    zq_hEffortLeft = ZQ_EFFORT_TURN;
    if( emscripten_get_now() - last > PAGE_TURN ) {
        zq_hTurnsWait( 0 );
    }
}

void zq_hTurnsWake(void)
{
    THREAD *thread = running;
    do {
        thread->until = 0;
        thread = thread->next;
    } while( thread != running );
}

// ---------------------------------------------------------------------------- threads

static void leavering(THREAD *thread)
{
    THREAD *before = thread;
    while( before->next != thread ) {
        before = before->next;
    }
    before->next = thread->next;
}

static void run(void *data)
{
    THREAD *thread = data;
    zq_hThreadRun( thread->body, thread->data );
    thread->hasended = 1;
    zq_hTurnsWake();
    leavering( thread );
    switchto( thread->next );
}

static void freethread(THREAD *thread)
{
    free( thread->state );
    free( thread->stack );
    free( thread );
}

void *zq_hThreadStart(void (*body)(void *data), void *data, ZQINT stacksize)
{
    size_t size = stacksize > STACK_MIN ? (size_t)stacksize & -(size_t)STACK_ALIGN : STACK_MIN;
    THREAD *thread = calloc( 1, sizeof *thread );
    if( !thread ) {
        return NULL;
    }
    thread->state = calloc( 1, sizeof *thread->state );
    thread->stack = aligned_alloc( STACK_ALIGN, size );
    if( !thread->state || !thread->stack ) {
        freethread( thread );
        return NULL;
    }
    if( !zq_hThreaded ) {
        emscripten_fiber_init_from_current_context( &first.fiber, first.saved, sizeof first.saved );
        zq_hThreaded = 1;
    }
    thread->body = body;
    thread->data = data;
    emscripten_fiber_init( &thread->fiber, run, thread, thread->stack, size, thread->saved, sizeof thread->saved );
    thread->next = running->next;
    running->next = thread;
    return thread;
}

void ZQCALL zq_ThreadWait(void *handle)
{
    THREAD *thread = handle;
    if( thread ) {
        while( !thread->hasended ) {
            zq_hTurnsWait( INFINITY );
        }
        freethread( thread );
    }
}

// ---------------------------------------------------------------------------- mutexes

typedef struct {
    int istaken;
} MUTEX;

void *ZQCALL zq_MutexCreate(void)
{
    return calloc( 1, sizeof( MUTEX ) );
}

void ZQCALL zq_MutexDestroy(MUTEX *mutex)
{
    free( mutex );
}

void ZQCALL zq_MutexLock(MUTEX *mutex)
{
    if( mutex ) {
        while( mutex->istaken ) {
            zq_hTurnsWait( INFINITY );
        }
        mutex->istaken = 1;
    }
}

// A loop that asks for what another thread does, under a mutex, must not keep that one waiting.
void ZQCALL zq_MutexUnlock(MUTEX *mutex)
{
    if( mutex ) {
        mutex->istaken = 0;
        zq_hTurnsWake();
        zq_hGiveTurn( ZQ_EFFORT_SHAPE );
    }
}

// ---------------------------------------------------------------------------- conditions

// Those who wait stand in line. Once woken, they look at their own record only: others may wait by then, and the
// condition may be gone.
typedef struct WAITER {
    struct WAITER *next;
    int            iswoken;
} WAITER;

typedef struct {
    WAITER *first;
} COND;

void *ZQCALL zq_CondCreate(void)
{
    return calloc( 1, sizeof( COND ) );
}

void ZQCALL zq_CondDestroy(COND *cond)
{
    free( cond );
}

static void wakefirst(COND *cond)
{
    cond->first->iswoken = 1;
    cond->first = cond->first->next;
    zq_hTurnsWake();
}

void ZQCALL zq_CondSignal(COND *cond)
{
    if( cond && cond->first ) {
        wakefirst( cond );
    }
}

void ZQCALL zq_CondBroadcast(COND *cond)
{
    while( cond && cond->first ) {
        wakefirst( cond );
    }
}

static void standinline(WAITER *waiter, COND *cond)
{
    WAITER **end = &cond->first;
    while( *end ) {
        end = &(*end)->next;
    }
    *end = waiter;
}

void ZQCALL zq_CondWait(COND *cond, MUTEX *mutex)
{
    if( !cond || !mutex ) {
        return;
    }
    WAITER own = { 0 };
    standinline( &own, cond );
    zq_MutexUnlock( mutex );
    while( !own.iswoken ) {
        zq_hTurnsWait( INFINITY );
    }
    zq_MutexLock( mutex );
}
