// Memory questions, answered by Linux.
#include <malloc.h>
#include <unistd.h>
#include "memory/memory.h"
#include "zq.h"

// Asks the C library's heap and the kernel's page counts, keeping nothing between calls.
size_t zq_hHeapRoom(void *block)
{
    return malloc_usable_size( block );
}

ZQUINT ZQCALL zq_GetMemAvail(int32_t mode)
{
    (void)mode;
    uint64_t bytes = (uint64_t)sysconf( _SC_AVPHYS_PAGES ) * (uint64_t)sysconf( _SC_PAGESIZE );
    // Capped, as the cast would wrap.
    return bytes > UINTPTR_MAX ? UINTPTR_MAX : (ZQUINT)bytes;
}
