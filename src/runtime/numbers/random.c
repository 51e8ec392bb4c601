// RND and RANDOMIZE: one generator, 64 bits of state, the same numbers on every target.
#include <sys/time.h>
#include "zq.h"

static uint64_t seed = 0x9e3779b97f4a7c15u;
static double   last;

static uint64_t next(void)
{
    // splitmix64: any seed is a good one, zero too.
    uint64_t z = __atomic_add_fetch( &seed, 0x9e3779b97f4a7c15u, __ATOMIC_RELAXED );
    z = (z ^ (z >> 30)) * 0xbf58476d1ce4e5b9u;
    z = (z ^ (z >> 27)) * 0x94d049bb133111ebu;
    return z ^ (z >> 31);
}

static void reseed(double value)
{
    uint64_t bits;
    memcpy( &bits, &value, sizeof bits );
    seed = bits;
}

// -1 means the clock.
void ZQCALL zq_Randomize(double value, int32_t generator)
{
    (void)generator;
    if( value == -1.0 ) {
        struct timeval now;
        gettimeofday( &now, NULL );
        value = (double)now.tv_sec + (double)now.tv_usec / 1e6;
    }
    reseed( value );
}

double ZQCALL zq_Rnd(float x)
{
    if( x == 0 ) {
        return last;
    }
    if( x < 0 ) {
        reseed( x );
    }
    // 53 bits fill a double and never round up to 1; neither may a SINGLE that the program keeps.
    const double most = 1 - 0x1p-24;
    double value = (double)(next() >> 11) * 0x1p-53;
    return last = value < most ? value : most;
}
