/*
 * Multiplies two 400 by 400 matrices, then counts the primes up to 20000000 with a sieve, and
 * prints one element and the count.
 */
#include <stdio.h>
#include <stdlib.h>

enum { SIZE = 400, LIMIT = 20000000 };
static double a[SIZE][SIZE], b[SIZE][SIZE], c[SIZE][SIZE];

int main(void) {
    for( long long i = 0; i < SIZE; i++ ) {
        for( long long j = 0; j < SIZE; j++ ) {
            a[i][j] = i + j;
            b[i][j] = i - j;
        }
    }
    for( long long i = 0; i < SIZE; i++ )
        for( long long k = 0; k < SIZE; k++ )
            for( long long j = 0; j < SIZE; j++ ) c[i][j] += a[i][k] * b[k][j];

    unsigned char *composite = calloc(LIMIT + 1, 1);
    long long primes = 0;
    for( long long i = 2; i <= LIMIT; i++ ) {
        if( composite[i] ) continue;
        primes++;
        /* Smaller multiples of i have a smaller prime factor and are marked already: for 5 the
           first is 25. */
        for( long long j = i * i; j <= LIMIT; j += i ) composite[j] = 1;
    }
    printf(" %.0f %lld\n", c[17][4], primes);
}
