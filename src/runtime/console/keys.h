// One source of keys for all who read them: the terminal, when standard input is one, and the window.
#ifndef ZQ_KEYS_H
#define ZQ_KEYS_H

#include "zq.h"

// A key is a character, or 255 and 256 times its scan code. The last one is the close button's, which is also Alt+F4.
enum { ZQ_KEY_NONE = -1, ZQ_KEY_EXTENDED = 255, ZQ_KEY_CLOSE = 255 + 256 * 107 };

// Who wants keys. While somebody waits for them, those who stand above get none.
typedef enum {
    ZQ_WANT_WAKE,                       // SLEEP
    ZQ_WANT_COMMAND,                    // another program, which may read
    ZQ_WANT_NOW,                        // INKEY
    ZQ_WANT_KEY,                        // GETKEY, INPUT(n)
    ZQ_WANT_LINE,
    ZQ_WANTS
} ZQWANT;

void    zq_hKeysBegin(ZQWANT want);     // around all that waits for them; each has its end
void    zq_hKeysEnd(ZQWANT want);
int     zq_hKeysCommand(void);          // another program runs, which may have gone to the front

// ---------------------------------------------------------------------------- for those who read them

int     zq_hKeysCome(void);             // somebody may type one
// The next key, or what a redirected standard input has; waits for it. ZQ_KEY_NONE: none will come.
int32_t zq_hKeyNext(void);
int     zq_hKeysEncoding(void);         // of the characters that it will give: ZQ_ENC_FONT with a window
// A key for a line that is typed in the window. ZQ_KEY_NONE: standard input has a line that comes first.
int32_t zq_hKeyForLine(int isbegun);
// Waits so many milliseconds, < 0 for ever, for a key that no such call has met yet. It stays for the others.
void    zq_hKeyAwait(int32_t milliseconds);

// ---------------------------------------------------------------------------- for the terminal

typedef int32_t ZQLOOK(ZQWANT want);    // ZQ_KEY_NONE: look again when something has happened
int32_t zq_hKeysWait(ZQLOOK *look, ZQWANT want, int32_t milliseconds);
void    zq_hKeysLeft(void);             // this thread has read some, and leaves them to the others

// ---------------------------------------------------------------------------- for the window

// From its thread. A held key never runs ahead of the program: its repeats are dropped while keys wait.
void    zq_hKeyTyped(int32_t key, int repeated);
void    zq_hKeysForget(void);           // the window has gone

#endif
