// Start of a program and state of its threads, on Windows.
#include <fcntl.h>
#include <io.h>
#include <signal.h>
#include <stdio.h>
#include <stdlib.h>
#include <windows.h>
#include "threads/lock.h"
#include "zq.h"

// gcc's own __thread would bring the library of its thread model into every program.
static DWORD slot = TLS_OUT_OF_INDEXES;
// Code that runs before zqrt0.o or after the slots are used up shares this one.
static ZQTHREAD shared;

ZQTHREAD *zq_hThread(void)
{
    if( slot == TLS_OUT_OF_INDEXES ) {
        return &shared;
    }
    DWORD error = GetLastError();       // TlsGetValue clears it
    ZQTHREAD *thread = TlsGetValue( slot );
    if( thread == NULL ) {
        thread = calloc( 1, sizeof *thread );
        if( thread == NULL ) {
            zq_hAbort( ZQ_ERR_MEMORY );
        }
        TlsSetValue( slot, thread );
    }
    SetLastError( error );
    return thread;
}

void zq_hThreadRelease(ZQTHREAD *thread)
{
    if( thread != &shared ) {
        TlsSetValue( slot, NULL );
        free( thread );
    }
}

static void (*onsignal)(int);           // null: the program leaves faults to the system

// Room for onfault where the rest of the stack is used up: the processor's state alone takes several KB.
enum { FAULT_STACK = 16384 };

static void reservestack(void)
{
    ULONG size = FAULT_STACK;
    SetThreadStackGuarantee( &size );
}

static void onstackoverflow(void)
{
    onsignal( SIGSEGV );
}

// The C library makes no signal of a stack overflow. The signal's handler needs more room than there is, and never
// returns: it gets the middle of the stack, over the recursion's own frames.
static LONG NTAPI onfault(EXCEPTION_POINTERS *fault)
{
    if( fault->ExceptionRecord->ExceptionCode != EXCEPTION_STACK_OVERFLOW ) {
        return EXCEPTION_CONTINUE_SEARCH;
    }
#ifdef __i386__
    DWORD *next = &fault->ContextRecord->Eip, *stack = &fault->ContextRecord->Esp;
#else
    DWORD64 *next = &fault->ContextRecord->Rip, *stack = &fault->ContextRecord->Rsp;
#endif
    MEMORY_BASIC_INFORMATION used;
    VirtualQuery( (void *)*stack, &used, sizeof used );
    *stack = (uintptr_t)used.BaseAddress + used.RegionSize / 2 - sizeof( void * );      // as after a call
    *next = (uintptr_t)onstackoverflow;
    return EXCEPTION_CONTINUE_EXECUTION;
}

// The system ends a program's other threads before its libraries, whatever they hold.
static int isalone(void)
{
    FARPROC ask = GetProcAddress( GetModuleHandleA( "ntdll.dll" ), "RtlDllShutdownInProgress" );
    return ask && (ask() & UINT8_MAX) != 0;
}

static void NTAPI onthread(void *module, DWORD reason, void *unused)
{
    (void)module;
    (void)unused;
    if( reason == DLL_THREAD_ATTACH && onsignal ) {
        reservestack();
    }
    if( reason == DLL_THREAD_DETACH && slot != TLS_OUT_OF_INDEXES && TlsGetValue( slot ) ) {
        zq_hThreadEnd();
    }
    if( reason == DLL_PROCESS_DETACH && isalone() ) {   // before a library's own end
        zq_hThreaded = 0;
    }
}

// The system calls what stands in this section.
__attribute__((section( ".CRT$XLF" ), used)) static const PIMAGE_TLS_CALLBACK threadwatcher = onthread;

// A program that loads a library again and again would run out of slots.
static void freeslot(void)
{
    if( !zq_hProgram.argv ) {
        TlsFree( slot );
    }
}

static int islibrary(void)
{
    extern const IMAGE_DOS_HEADER __ImageBase;
    return GetModuleHandleA( NULL ) != (HMODULE)&__ImageBase;
}

// The devices write their line ends themselves.
void zq_hStartSystem(void)
{
    zq_hThreaded = islibrary() ? ZQ_CALLED_BY_THREADS : 0;
    slot = TlsAlloc();
    atexit( freeslot );                 // behind the modules' destructors
    _setmode( _fileno( stdout ), _O_BINARY );
    _setmode( _fileno( stderr ), _O_BINARY );
}

void zq_hCatchSignals(void (*handler)(int))
{
    signal( SIGSEGV, handler );
    signal( SIGFPE, handler );
    signal( SIGILL, handler );
    onsignal = handler;
    reservestack();
    AddVectoredExceptionHandler( TRUE, onfault );
}
