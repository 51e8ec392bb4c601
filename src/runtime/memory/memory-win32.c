// Memory questions, answered by Windows.
#include <windows.h>
#include <malloc.h>
#include "memory/memory.h"
#include "zq.h"

// Asks the C runtime's heap and Windows itself, keeping nothing between calls.
size_t zq_hHeapRoom(void *block)
{
    return _msize( block );
}

ZQUINT ZQCALL zq_GetMemAvail(int32_t mode)
{
    (void)mode;
    // Windows needs dwLength set before the call.
    MEMORYSTATUSEX status = { .dwLength = sizeof status };
    GlobalMemoryStatusEx( &status );
    return status.ullAvailPhys > UINTPTR_MAX ? UINTPTR_MAX : (ZQUINT)status.ullAvailPhys;
}
