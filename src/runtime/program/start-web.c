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

void zq_hStartSystem(void)
{
}

// ---------------------------------------------------------------------------- modules' own code

// Before main nothing can wait: SLEEP and INPUT need the page.
typedef void (*START)(void);
static START *starts;
static size_t startcount;

static void startmodules(void)
{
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

// ---------------------------------------------------------------------------- faults

// What signals tell elsewhere is an exception of JavaScript's here, for which end.js calls zq_hFault.
static void (*onfault)(int signal);

void zq_hCatchSignals(void (*handler)(int))
{
    onfault = handler;
}

EMSCRIPTEN_KEEPALIVE void zq_hFault(int signal)
{
    if( onfault ) {
        onfault( signal );
    }
}

void zq_hStackLimitRestore(void)
{
}
