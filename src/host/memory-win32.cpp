// Memory on Windows.

#include "host.h"

#include <cstdlib>

void *HOSTALLOC(size_t bytes) { return malloc(bytes); }

void HOSTALLOWDEEPSTACK() {}  // the size stands in the executable: CMakeLists.txt
