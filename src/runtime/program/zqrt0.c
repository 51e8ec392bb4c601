// The object that every program begins with: it starts the library before the first constructor
// of any module runs and shuts it down after the last destructor.
#include "zq.h"

// The first priority that is free for programs.
enum { FIRST_AND_LAST = 101 };

__attribute__((constructor(FIRST_AND_LAST))) static void start(void)
{
    zq_hStart();
}

__attribute__((destructor(FIRST_AND_LAST))) static void finish(void)
{
    zq_hFinish();
}
