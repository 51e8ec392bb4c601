// Start of a program and state of its threads, on POSIX systems.
#include <signal.h>
#include "zq.h"

__thread ZQTHREAD zq_hThreadState;

void zq_hThreadRelease(ZQTHREAD *thread)
{
    (void)thread;                       // goes with the thread
}

void zq_hStartSystem(void)
{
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
