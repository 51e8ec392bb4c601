// Start of a program and state of its threads, in a web page.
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

// There are none: what they tell elsewhere is an exception of JavaScript's, which program.js reports.
void zq_hCatchSignals(void (*handler)(int))
{
    (void)handler;
}

void zq_hStackLimitRestore(void)
{
}
