// Memory on Windows.

#include "host/host.h"

#include <cstdlib>
#include <windows.h>

void *HOSTALLOC(size_t bytes) { return malloc(bytes); }

void HOSTKEEPFREED() {}

static void (*stackexhausted)();

static LONG WINAPI fault(EXCEPTION_POINTERS *exception) {
    if( exception->ExceptionRecord->ExceptionCode == EXCEPTION_STACK_OVERFLOW ) stackexhausted();
    return EXCEPTION_CONTINUE_SEARCH;
}

// Its size stands in the executable: CMakeLists.txt
void HOSTALLOWDEEPSTACK(void (*exhausted)()) {
    stackexhausted = exhausted;
    ULONG room = 1 << 16;  // for the handler
    SetThreadStackGuarantee(&room);
    AddVectoredExceptionHandler(true, fault);
}

void HOSTENDDEEPSTACK() {}
