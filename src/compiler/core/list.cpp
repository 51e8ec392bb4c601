// Checked allocation: memory that runs out ends the run, here and in the standard containers.

#include "core/list.h"

#include "host/host.h"

#include <cstdio>
#include <new>

enum { EXIT_OUT_OF_MEMORY = 4 };

static void (*beforeabort)();

void POOLBEFOREABORT(void (*action)()) { beforeabort = action; }

void POOLOUTOFMEMORY() {
    if( beforeabort ) beforeabort();
    fflush(stdout);
    fputs("\nAborting due to runtime error 4 (out of memory) at line 10 of src/compiler/list()\n\n", stderr);
    std::_Exit(EXIT_OUT_OF_MEMORY);
}

void *POOLXMALLOC(size_t bytes) {
    void *memory = HOSTALLOC(bytes ? bytes : 1);
    if( !memory ) POOLOUTOFMEMORY();
    return memory;
}

// Strings and containers take theirs here too.
void *operator new(size_t bytes) { return POOLXMALLOC(bytes); }
void *operator new(size_t bytes, const std::nothrow_t &) noexcept { return HOSTALLOC(bytes ? bytes : 1); }
void operator delete(void *memory) noexcept { free(memory); }
void operator delete(void *memory, size_t) noexcept { free(memory); }
