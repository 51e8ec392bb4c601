// 64-bit division by the names that the compiler's 32-bit support library has. One dialect calls
// them on every target, and on 64-bit targets that library has none.
#include "zq.h"

#if UINTPTR_MAX > UINT32_MAX
int64_t  __divdi3(int64_t a, int64_t b)    { return a / b; }
int64_t  __moddi3(int64_t a, int64_t b)    { return a % b; }
uint64_t __udivdi3(uint64_t a, uint64_t b) { return a / b; }
uint64_t __umoddi3(uint64_t a, uint64_t b) { return a % b; }
uint64_t __fixunsdfdi(double x)            { return (uint64_t)x; }
#endif
