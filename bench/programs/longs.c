/*
 * Runs a shortest-path sum over a 1000 by 1000 grid 400 times, then sorts 10000 integers by
 * insertion, and prints the total and two sorted values.
 */
#include <stdio.h>

enum { SIZE = 1000, TURNS = 400 };
static int grid[SIZE][SIZE], best[SIZE], values[SIZE * 10];

int main(void) {
    for( long long row = 0; row < SIZE; row++ )
        for( long long column = 0; column < SIZE; column++ ) grid[row][column] = (row * 7 + column * 13) % 101;

    int total = 0;
    for( long long turn = 1; turn <= TURNS; turn++ ) {
        for( long long column = 0; column < SIZE; column++ ) best[column] = turn;
        for( long long row = 0; row < SIZE; row++ ) {
            for( long long column = 1; column < SIZE; column++ ) {
                /* best[column] still holds the cost from the row above, best[column - 1] already
                   that of this row, so the cheaper way in is kept. */
                if( best[column - 1] < best[column] ) best[column] = best[column - 1];
                best[column] += grid[row][column];
            }
        }
        total += best[SIZE - 1];
    }

    /* The mask keeps values within 0 to 65535: i = 9 gives 71271, stored as 5735. */
    for( long long i = 0; i < SIZE * 10; i++ ) values[i] = (i * 7919) & 0xffff;
    for( long long i = 1; i < SIZE * 10; i++ ) {
        int       value = values[i];
        long long place = i;
        while( place > 0 && values[place - 1] > value ) {
            values[place] = values[place - 1];
            place--;
        }
        values[place] = value;
    }
    printf(" %d %d %d\n", total, values[5], values[SIZE * 10 - 1]);
}
