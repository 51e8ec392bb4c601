// What the library asks the system about memory.
#ifndef ZQ_MEMORY_H
#define ZQ_MEMORY_H

#include <stddef.h>

// How many bytes fit into a block from malloc without moving it.
size_t zq_hHeapRoom(void *block);

#endif
