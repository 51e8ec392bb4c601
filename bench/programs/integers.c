/*
 * Finds the start up to 3000000 with the longest Collatz sequence and prints it with its number of
 * steps.
 */
#include <stdio.h>

int main(void) {
    long long best = 0, longest = 0;
    for( long long start = 1; start <= 3000000; start++ ) {
        long long n = start, steps = 0;
        while( n != 1 ) {
            if( n & 1 ) n = 3 * n + 1; else n >>= 1;
            steps++;
        }
        /* On a tie the smaller start stays. */
        if( steps > longest ) {
            longest = steps;
            best = start;
        }
    }
    printf("%2lld%4lld\n", best, longest);
}
