/*
 * Counts the points of a 1000 by 1000 grid that stay within radius 2 for 800 rounds of the
 * Mandelbrot iteration.
 */
#include <stdio.h>

enum { SIZE = 1000, DEPTH = 800 };

int main(void) {
    long long inside = 0;
    for( long long row = 0; row < SIZE; row++ ) {
        for( long long column = 0; column < SIZE; column++ ) {
            double cx = column * 2.5 / SIZE - 2, cy = row * 2.5 / SIZE - 1.25;
            double x = 0, y = 0;
            long long n = 0;
            while( n < DEPTH && x * x + y * y < 4 ) {
                double t = x * x - y * y + cx;
                /* Still needs the old x, which is why the new one waits in t. */
                y = 2 * x * y + cy;
                x = t;
                n++;
            }
            if( n == DEPTH ) inside++;
        }
    }
    printf(" %lld\n", inside);
}
