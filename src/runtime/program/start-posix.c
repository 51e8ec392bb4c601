// Start of a program and state of its threads, on POSIX systems.
#define _GNU_SOURCE                     // pthread_getattr_np
#define _FILE_OFFSET_BITS 64            // limits of several GB on 32 bits
#include <pthread.h>
#include <signal.h>
#include <sys/resource.h>
#include <unistd.h>
#include "threads/lock.h"
#include "zq.h"

__thread ZQTHREAD zq_hThreadState;
// The lowest address of the thread's stack, with which programs compare their stack pointer; 0 where nobody looked.
__thread char *zq_StackEnd;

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
    thread->iswatched = 0;              // the record goes with the thread
}

static pthread_key_t watched = (pthread_key_t)-1;       // has a value in each thread that is

static void onthreadend(void *value)
{
    (void)value;
    zq_hThreadEnd();
}

void zq_hThreadWatch(void)
{
    ZQTHREAD *thread = zq_hThread();
    if( !thread->iswatched ) {
        thread->iswatched = 1;
        pthread_setspecific( watched, thread );
    }
}

// The program's threads may outlive a library that it unloads.
__attribute__((destructor)) static void stopwatching(void)
{
    pthread_key_delete( watched );
}

static int islibrary(void)
{
    extern const char _start[] __attribute__((weak, visibility("hidden")));
    return !_start;
}

// Systems give a program 8 MB. Some local arrays, or deep recursion, take more: this much is there when it is asked for.
static const rlim_t MOST_STACK = 100 << 20;
static struct rlimit usualstack;        // for the programs that this one starts
static int stackisraised;

// Threads keep the usual size: the C library has read it before.
static void raisestacklimit(void)
{
    if( getrlimit( RLIMIT_STACK, &usualstack ) != 0 ) {
        return;
    }
    struct rlimit raised = usualstack;
    raised.rlim_cur = raised.rlim_max < MOST_STACK ? raised.rlim_max : MOST_STACK;
    stackisraised = raised.rlim_cur > usualstack.rlim_cur && setrlimit( RLIMIT_STACK, &raised ) == 0;
}

void zq_hStackLimitRestore(void)
{
    if( stackisraised ) {
        setrlimit( RLIMIT_STACK, &usualstack );
    }
}

// These processors have results where there is no quotient. Compiled programs look for that first, and run into a trap.
#if defined __aarch64__ || defined __powerpc__
enum { TRAP = SIGTRAP };

static int isdivision(const ucontext_t *place)
{
    (void)place;
    return 1;
}
#elif defined __arm__
enum { TRAP = SIGILL, TRAP_OF_GCC = (int)0xe7f000f0, TRAP_OF_LLVM = (int)0xe7ffdefe };

static int isdivision(const ucontext_t *place)
{
    int instruction = *(const int *)(place->uc_mcontext.arm_pc & ~3ul);
    return instruction == TRAP_OF_GCC || instruction == TRAP_OF_LLVM;
}
#endif

#if defined __aarch64__ || defined __powerpc__ || defined __arm__
static struct sigaction othertraps;

static void ontrap(int number, siginfo_t *info, void *place)
{
    (void)info;
    if( isdivision( place ) ) {
        raise( SIGFPE );
        _exit( 128 + SIGFPE );          // the program ignores that
    }
    sigaction( number, &othertraps, NULL );     // the instruction is tried again
}

static void catchdivisions(void)
{
    struct sigaction action = { .sa_sigaction = ontrap, .sa_flags = SA_SIGINFO }, before;
    sigaction( TRAP, &action, &before );
    if( before.sa_sigaction != ontrap ) {
        othertraps = before;
    }
}
#else
static void catchdivisions(void)
{
}
#endif

void zq_hStartSystem(void)
{
    zq_hThreaded = islibrary() ? ZQ_CALLED_BY_THREADS : 0;
    if( !islibrary() ) {                // which leaves limits and signals to its program
        raisestacklimit();
        catchdivisions();
    }
    zq_hStackMeasure();
    pthread_key_create( &watched, onthreadend );
}

// The handler gets a stack of its own: a SIGSEGV may mean that the program's is used up.
void zq_hCatchSignals(void (*handler)(int))
{
    static char stack[ZQ_SIGNAL_STACK];
    static const int signals[] = { SIGSEGV, SIGBUS, SIGFPE, SIGILL };
    stack_t place = { .ss_sp = stack, .ss_size = sizeof stack };
    struct sigaction action = { .sa_handler = handler, .sa_flags = SA_ONSTACK };

    sigaltstack( &place, NULL );
    for( size_t i = 0; i < sizeof signals / sizeof *signals; i++ ) {
        sigaction( signals[i], &action, NULL );
    }
    catchdivisions();
}
