// Start of a program and state of its threads, on POSIX systems.
#define _GNU_SOURCE                     // pthread_getattr_np
#include <pthread.h>
#include <signal.h>
#include "zq.h"

__thread ZQTHREAD zq_hThreadState;
// The lowest address of the thread's stack, with which programs compare their stack pointer; 0 where nobody looked.
__thread char *zq_StackEnd __attribute__((tls_model("initial-exec")));

void zq_hStackMeasure(void)
{
    pthread_attr_t attributes;
    void *start;
    size_t size;
    if( pthread_getattr_np( pthread_self(), &attributes ) != 0 ) {
        return;
    }
    if( pthread_attr_getstack( &attributes, &start, &size ) == 0 ) {
        zq_StackEnd = start;
    }
    pthread_attr_destroy( &attributes );
}

void zq_hThreadRelease(ZQTHREAD *thread)
{
    (void)thread;                       // goes with the thread
}

void zq_hStartSystem(void)
{
    zq_hStackMeasure();
}

// The handler gets a stack of its own: a SIGSEGV may mean that the program's is used up.
void zq_hCatchSignals(void (*handler)(int))
{
    static char stack[65536];
    static const int signals[] = { SIGSEGV, SIGBUS, SIGFPE, SIGILL };
    stack_t place = { .ss_sp = stack, .ss_size = sizeof stack };
    struct sigaction action = { .sa_handler = handler, .sa_flags = SA_ONSTACK };

    sigaltstack( &place, NULL );
    for( size_t i = 0; i < sizeof signals / sizeof *signals; i++ ) {
        sigaction( signals[i], &action, NULL );
    }
}
