// Memory on POSIX systems.

#include "host.h"

#include <algorithm>
#include <cstdlib>
#include <sys/mman.h>
#include <sys/resource.h>

constexpr size_t HUGE_PAGE = size_t(2) << 20;

// The first touch of a page costs more than most of what is then done with it. Blocks of several
// huge pages ask for them; where the system has none to give, nothing changes.
void *HOSTALLOC(size_t bytes) {
    if( bytes < HUGE_PAGE / 2 || bytes > PTRDIFF_MAX ) return malloc(bytes);
    const size_t whole = (bytes + HUGE_PAGE - 1) & ~(HUGE_PAGE - 1);
    void *memory = aligned_alloc(HUGE_PAGE, whole);
#ifdef MADV_HUGEPAGE
    if( memory ) madvise(memory, whole, MADV_HUGEPAGE);
#endif
    return memory;
}

void HOSTALLOWDEEPSTACK() {
    constexpr rlim_t WANTED = rlim_t(1) << 28;
    rlimit limit;
    if( getrlimit(RLIMIT_STACK, &limit) != 0 || limit.rlim_cur >= WANTED ) return;
    limit.rlim_cur = std::min(limit.rlim_max, WANTED);
    setrlimit(RLIMIT_STACK, &limit);
}
