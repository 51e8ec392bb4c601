// 64-bit division, by the names that the C compilers' own library has for it. Programs for 32 bits call them, and one
// dialect calls them on every target.
//
// That library is there for 32 bits only, and on ARM and in web pages it has results where there is no quotient.
#include "zq.h"

#ifndef __i386__
#ifdef __arm__
uint64_t __udivmoddi4(uint64_t a, uint64_t b, uint64_t *rest);  // of that library
#else
static uint64_t __udivmoddi4(uint64_t a, uint64_t b, uint64_t *rest)
{
    *rest = a % b;
    return a / b;
}
#endif

// Fails as other divisions do: by the processor, or where that has a result by the trap of compiled programs.
static void check(int hasquotient)
{
    if( !hasquotient ) {
        volatile int zero = 0;
        zero /= zero;
        __builtin_trap();
    }
}

static void checksigned(int64_t a, int64_t b)
{
    check( b != 0 && !(a == INT64_MIN && b == -1) );
}

static uint64_t magnitude(int64_t value)
{
    return value < 0 ? -(uint64_t)value : (uint64_t)value;
}

int64_t __divdi3(int64_t a, int64_t b)
{
    uint64_t rest;
    checksigned( a, b );
    uint64_t quotient = __udivmoddi4( magnitude( a ), magnitude( b ), &rest );
    return (int64_t)((a ^ b) < 0 ? -quotient : quotient);
}

int64_t __moddi3(int64_t a, int64_t b)
{
    uint64_t rest;
    checksigned( a, b );
    __udivmoddi4( magnitude( a ), magnitude( b ), &rest );
    return (int64_t)(a < 0 ? -rest : rest);
}

uint64_t __udivdi3(uint64_t a, uint64_t b)
{
    uint64_t rest;
    check( b != 0 );
    return __udivmoddi4( a, b, &rest );
}

uint64_t __umoddi3(uint64_t a, uint64_t b)
{
    uint64_t rest;
    check( b != 0 );
    __udivmoddi4( a, b, &rest );
    return rest;
}
#endif

#if UINTPTR_MAX > UINT32_MAX
uint64_t __fixunsdfdi(double x)
{
    return (uint64_t)x;
}
#endif
