// Start and end of a program.
//
// Modules' own code may run before zq_Init and destructors after zq_End: what everything needs is
// set up and shut down by zqrt0.o, through zq_hStart and zq_hFinish.
#include <signal.h>
#include "console/console.h"

ZQPROGRAM zq_hProgram;

void zq_hStart(void)
{
    zq_hStartSystem();
}

void zq_hFinish(void)
{
    zq_hDevicesEnd();
    if( !zq_hProgram.argv ) {
        zq_hTermLeave();
        zq_hThreadEnd();                // the thread goes on without the library
    }
}

void (*zq_hStartModules)(void);

void ZQCALL zq_Init(int32_t argc, char **argv, int32_t lang)
{
    if( zq_hStartModules ) {
        zq_hStartModules();
    }
    zq_hProgram = (ZQPROGRAM){ .argc = argc, .argv = argv, .lang = lang };
}

// Called by a module whose own code runs before zq_Init, and by a library, which leaves signals to its program.
void ZQCALL zq_InitModule(int32_t lang, int32_t checkserrors)
{
    zq_hProgram.lang = lang;
    zq_hProgram.checkserrors = checkserrors;
}

// A program whose text did not reach the disk has not succeeded, whether it asked or not.
static void finishoutput(int32_t code)
{
    if( code == 0 ) {
        zq_ErrorGiveUp();
    }
    int fileswritten = zq_hFilesFlush();
    int textwritten = zq_hConsoleWritten();
    if( code == 0 && !(fileswritten && textwritten) ) {
        zq_hAbort( ZQ_ERR_FILEIO );
    }
}

void ZQCALL zq_End(int32_t code)
{
    finishoutput( code );
    zq_hExit( code );
}

void zq_hEndAmid(int32_t code)
{
    finishoutput( code );
    zq_hExitAmid( code );
}

// Except on Windows, the handler stays, for other threads that come here while this one ends the program. A second
// fault in this one is the system's.
static void aborton(int number)
{
    zq_hEndAlone();
    zq_hAbort( number == SIGFPE ? ZQ_ERR_ARITHMETIC : number == SIGILL ? ZQ_ERR_ILLEGAL : ZQ_ERR_SEGV );
}

void ZQCALL zq_InitSignals(void)
{
    zq_hProgram.checkserrors = 1;
    zq_hCatchSignals( aborton );
}

#ifdef __i386__
#include <cpuid.h>

// The CPU family in the top four bits, below them the feature bits (SSE and SSE2 at 0x6000000).
uint32_t ZQCDECL zq_CpuDetect(void)
{
    enum { FAMILY_SHIFT = 8, FAMILY_MASK = 15, RESULT_SHIFT = 28, FEATURES = 0x0fffffff };
    unsigned eax, ebx, ecx, edx;
    if( !__get_cpuid( 1, &eax, &ebx, &ecx, &edx ) ) {
        return (uint32_t)3 << RESULT_SHIFT;
    }
    return (eax >> FAMILY_SHIFT & FAMILY_MASK) << RESULT_SHIFT | (edx & FEATURES);
}
#endif
