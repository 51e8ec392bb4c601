/*
 * Passes arrays as plain pointers, restrict pointers and variably sized matrices: 100000 rounds of
 * copying and tripling, then one matrix product, with an element of each result printed.
 */
#include <stdio.h>

enum { LENGTH = 10000, COPIES = 100000, SIZE = 400 };
static int source[LENGTH], target[LENGTH];
static unsigned char bytes[LENGTH], tripled[LENGTH];
static double a[SIZE][SIZE], b[SIZE][SIZE], c[SIZE][SIZE];

void copy(const int *from, int *into) {
    for( long long i = 0; i < LENGTH; i++ ) into[i] = from[i];
}

/* Both ranges must not overlap, as restrict promises. */
void triple(const unsigned char *restrict from, unsigned char *restrict into, int count) {
    /* The product is cut to a byte: 100 * 3 = 300 is stored as 44. */
    for( int i = 0; i < count; i++ ) into[i] = from[i] * 3;
}

void multiply(long long columns, double x[][columns], double y[][columns], double product[][columns]) {
    for( long long i = 0; i < SIZE; i++ )
        for( long long k = 0; k < SIZE; k++ )
            for( long long j = 0; j < SIZE; j++ ) product[i][j] += x[i][k] * y[k][j];
}

int main(void) {
    printf(" %d", COPIES);
    for( long long turn = 1; turn <= COPIES; turn++ ) {
        source[turn % LENGTH] = turn;
        copy(source, target);
        bytes[turn % LENGTH] = turn;
        triple(bytes, tripled, LENGTH);
    }
    /* bytes now becomes nine times its former value modulo 256: 160 gives 224 in tripled and 160
       again here. */
    triple(tripled, bytes, LENGTH);
    for( long long i = 0; i < SIZE; i++ ) {
        for( long long j = 0; j < SIZE; j++ ) {
            a[i][j] = i + j + 2;
            b[i][j] = i - j;
        }
    }
    multiply(SIZE, a, b, c);
    printf(" %d %d %.0f\n", target[16], bytes[16], c[17][4]);
}
