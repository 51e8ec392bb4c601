/*
 * Runs two recursive functions whose work is almost entirely calls, and prints fibonacci(43) and
 * ackermann(3, 10).
 */
#include <stdio.h>

long long fibonacci(long long n) {
    if( n < 2 ) return n;
    return fibonacci(n - 1) + fibonacci(n - 2);
}

long long ackermann(long long m, long long n) {
    if( m == 0 ) return n + 1;
    if( n == 0 ) return ackermann(m - 1, 1);
    return ackermann(m - 1, ackermann(m, n - 1));
}

int main(void) { printf(" %lld %lld\n", fibonacci(43), ackermann(3, 10)); }
