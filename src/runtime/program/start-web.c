// Start of a program and state of its threads, in a web page.
#include <emscripten.h>
#include <stdlib.h>
#include "zq.h"
// Nothing is linked in front of the program's own objects here. Every program needs this file, and has it so.
#include "program/zqrt0.c"

static ZQTHREAD first;
ZQTHREAD *zq_hThreadRunning = &first;

void zq_hThreadRelease(ZQTHREAD *thread)
{
    (void)thread;                       // goes with the thread
}

// ---------------------------------------------------------------------------- the beginning

// emcc calls main and keeps its exceptions to itself. After a wait nobody does, and end.js hears of them.
EM_ASYNC_JS(void, zq_pageBegin, (void), {});

void zq_hStartSystem(void)
{
    zq_hStartModules = zq_pageBegin;
}

// Before main nothing can wait: SLEEP and INPUT need the page.
typedef void (*START)(void);
static START *starts;
static size_t startcount;

static void startmodules(void)
{
    zq_pageBegin();
    for( size_t i = 0; i < startcount; i++ ) {
        starts[i]();
    }
}

// Called before main, in the modules' order
void zq_StartLater(START start)
{
    starts = realloc( starts, (startcount + 1) * sizeof *starts );
    if( !starts ) {
        zq_hAbort( ZQ_ERR_MEMORY );
    }
    starts[startcount++] = start;
    zq_hStartModules = startmodules;
}

// ---------------------------------------------------------------------------- the end

EM_JS(void, zq_pageCheckNull, (void), { Module.checkNull(); });

// The C library's. It runs what atexit and the compilers have registered, the last first, destructors among that.
void __funcs_on_exit(void);

// The linker lets this take the place of exit. For emcc a thread that waits is work to come, which exit would wait for.
// Destructors may print or wait, too, which nothing can that JavaScript has called: so they are not left to it.
void __wrap_exit(int code)
{
    __funcs_on_exit();
    zq_pageCheckNull();
    emscripten_force_exit( code );
}

// ---------------------------------------------------------------------------- faults

// What signals tell elsewhere is an exception of JavaScript's here, for which end.js calls zq_hFault.
static void (*onfault)(int signal);
static void *stack;                     // where the program began: it may have left none

void zq_hCatchSignals(void (*handler)(int))
{
    onfault = handler;
    stack = __builtin_frame_address( 0 );
}

EMSCRIPTEN_KEEPALIVE void zq_hFault(int signal)
{
    if( onfault ) {
        __asm__( "local.get %0\n global.set __stack_pointer" : : "r"( stack ) );
        onfault( signal );
    }
}
