// Memory on POSIX systems.

#include "host/host.h"

#include <algorithm>
#include <csignal>
#include <cstdint>
#include <cstdlib>
#include <malloc.h>
#include <sys/mman.h>
#include <sys/resource.h>

constexpr size_t HUGE_PAGE = size_t(2) << 20;

// The first touch of a page costs more than most of what is then done with it. Blocks from half a
// huge page on ask for such pages; where the system has none to give, nothing changes.
void *HOSTALLOC(size_t bytes) {
    if( bytes < HUGE_PAGE / 2 || bytes > PTRDIFF_MAX ) return malloc(bytes);
    const size_t whole = (bytes + HUGE_PAGE - 1) & ~(HUGE_PAGE - 1);
    void *memory = aligned_alloc(HUGE_PAGE, whole);
#ifdef MADV_HUGEPAGE
    if( memory ) madvise(memory, whole, MADV_HUGEPAGE);
#endif
    return memory;
}

void HOSTKEEPFREED() {
#ifdef M_TRIM_THRESHOLD
    mallopt(M_TRIM_THRESHOLD, 32 * HUGE_PAGE);
    mallopt(M_MMAP_THRESHOLD, HUGE_PAGE / 2);  // it no longer adapts by itself
#endif
}

constexpr rlim_t STACK_BYTES = rlim_t(1) << (sizeof(void *) == 8 ? 34 : 30);

static struct {
    void      (*exhausted)();
    uintptr_t base;
    rlimit    usual;
    struct sigaction before;
} stack;

// The stack grows downwards: a fault in the room that it may take is one of its own.
static void fault(int, siginfo_t *info, void *) {
    const uintptr_t address = reinterpret_cast<uintptr_t>(info->si_addr);
    if( address < stack.base && stack.base - address < 2 * STACK_BYTES ) stack.exhausted();
    sigaction(SIGSEGV, &stack.before, nullptr);  // it happens again on return
}

static void catchfaults() {
    static char room[1 << 16];  // for the handler: there is none left on the stack
    stack_t other = {};
    other.ss_sp = room;
    other.ss_size = sizeof room;
    sigaltstack(&other, nullptr);

    struct sigaction handler = {};
    handler.sa_sigaction = fault;
    handler.sa_flags = SA_SIGINFO | SA_ONSTACK;
    sigaction(SIGSEGV, &handler, &stack.before);
}

void HOSTALLOWDEEPSTACK(void (*exhausted)()) {
    if( stack.exhausted ) return;
    stack.exhausted = exhausted;
    stack.base = reinterpret_cast<uintptr_t>(&exhausted);
    catchfaults();

    getrlimit(RLIMIT_STACK, &stack.usual);
    rlimit deep = stack.usual;
    deep.rlim_cur = std::min(deep.rlim_max, std::max(deep.rlim_cur, STACK_BYTES));
    setrlimit(RLIMIT_STACK, &deep);
}

void HOSTENDDEEPSTACK() { setrlimit(RLIMIT_STACK, &stack.usual); }
