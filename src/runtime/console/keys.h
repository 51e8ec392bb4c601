// Keys that were typed in a window, until the program takes them.
#ifndef ZQ_KEYS_H
#define ZQ_KEYS_H

#include "zq.h"

// A key is what zq_hTermKey gives. This is the close button's, which is also Alt+F4.
enum { ZQ_KEY_CLOSE = 255 + 256 * 107 };

// From the window's thread. A held key never runs ahead of the program: its repeats are dropped while keys wait.
void    zq_hKeyTyped(int32_t key, int repeated);
int     zq_hKeysWait(void);             // how many
int32_t zq_hKeyTake(void);              // ZQ_KEY_NONE: no key waits
void    zq_hKeysForget(void);           // the window has gone

#endif
