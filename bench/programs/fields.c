/*
 * Moves 2000 particles through 150000 steps, reverses a velocity when its coordinate lies outside
 * 0 to 1, and prints the number of reversals.
 */
#include <stdio.h>

struct particle {
    double x, y, vx, vy;
    int bounces;
};
enum { COUNT = 2000, STEPS = 150000 };
/* Static storage starts y and bounces at zero; main sets only the other fields. */
static struct particle swarm[COUNT];

int main(void) {
    for( long long i = 0; i < COUNT; i++ ) {
        swarm[i].x = (double)i / COUNT;
        swarm[i].vx = 0.001 * (i % 7 + 1);
        swarm[i].vy = 0.001 * (i % 5 + 1);
    }
    for( long long turn = 1; turn <= STEPS; turn++ ) {
        for( long long i = 0; i < COUNT; i++ ) {
            struct particle *p = &swarm[i];
            p->x += p->vx;
            p->y += p->vy;
            if( p->x < 0 || p->x > 1 ) {
                p->vx = -p->vx;
                p->bounces++;
            }
            if( p->y < 0 || p->y > 1 ) {
                p->vy = -p->vy;
                p->bounces++;
            }
        }
    }
    long long bounces = 0;
    for( long long i = 0; i < COUNT; i++ ) bounces += swarm[i].bounces;
    printf(" %lld\n", bounces);
}
