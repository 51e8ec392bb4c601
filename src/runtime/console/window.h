// The window that shows the graphics screen, for those who read keys or the mouse, or wait. It belongs to the
// graphics library, with which only programs that draw are linked.
#ifndef ZQ_CONSOLE_WINDOW_H
#define ZQ_CONSOLE_WINDOW_H

#include "zq.h"

// What the program does just now. Most programs clear and draw on the page that everybody sees, so the window takes
// its picture when that is complete: as the program waits, or if it seldom does, as it asks for keys, or for the time.
typedef enum {
    ZQ_MOMENT_WAITS,
    ZQ_MOMENT_KEYS,
    ZQ_MOMENT_TIME,
    ZQ_MOMENTS
} ZQMOMENT;

typedef struct {
    int32_t x, y;                       // in the picture's pixels; -1 and -1: it is elsewhere
    int32_t wheel;
    int32_t buttons;                    // ZQ_BUTTON_*
    int32_t clip;                       // it can't leave the window
} ZQMOUSE;

enum { ZQ_BUTTON_LEFT = 1, ZQ_BUTTON_RIGHT = 2, ZQ_BUTTON_MIDDLE = 4 };

typedef struct {
    void    (*moment)(ZQMOMENT moment);
    void    (*rest)(int begins);        // while the program waits it draws nothing; each begin has its end
    int     (*held)(int32_t scancode);
    ZQMOUSE (*mouse)(void);
    void    (*setmouse)(int32_t x, int32_t y, int32_t cursor, int32_t clip);    // negative: as it is
} ZQWINDOW;
extern const ZQWINDOW *zq_hWindow;      // null: none

static inline void zq_hMoment(ZQMOMENT moment)
{
    if( zq_hWindow ) {
        zq_hWindow->moment( moment );
    }
    zq_hGiveTurn( ZQ_EFFORT_TURN );
}

// Around all that waits
static inline const ZQWINDOW *zq_hRestBegin(void)
{
    const ZQWINDOW *window = zq_hWindow;
    if( window ) {
        window->rest( 1 );
    }
    return window;
}

static inline void zq_hRestEnd(const ZQWINDOW *window)
{
    if( window ) {
        window->rest( 0 );
    }
}

#endif
