// Threads in a web page take turns: one runs until it waits. The page lives while all of them wait.
#ifndef ZQ_TURNS_H
#define ZQ_TURNS_H

// Gives the others their turn. Returns at that time (as emscripten_get_now counts), or earlier when one of them has
// called zq_hTurnsWake.
void zq_hTurnsWait(double until);
// Who waits shall look again: a lock is free, a thread has ended, something has happened in the page.
void zq_hTurnsWake(void);

#endif
