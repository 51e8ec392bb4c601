// The window that shows the visible page.
//
// One thread of the runtime library, started as those of a program are, opens the window, shows the picture and hears
// its events. It stands in window-posix.c and window-win32.c, which hold what only their system can do; all systems
// share window.c, the picture, and window-input.c, keys and mouse.
#ifndef ZQ_GRAPHICS_WINDOW_H
#define ZQ_GRAPHICS_WINDOW_H

#include "console/window.h"
#include "graphics/gfx.h"

// ---------------------------------------------------------------------------- for the program's threads

void zq_hWindowOpen(void);              // a screen has been opened, perhaps in another one's place
void zq_hWindowClose(void);
void zq_hWindowTitle(const char *text);
void zq_hWindowSync(void);              // waits for the next refresh
const char *zq_hWindowDriver(void);     // null: there is no window

typedef struct {
    int32_t width, height;              // all of it
    int32_t roomwidth, roomheight;      // what the inside of a window may take
    int32_t rate;                       // refreshes in a second; 0: the usual one
} ZQDISPLAY;                            // all 0: there is none, or it enlarges pictures itself
ZQDISPLAY zq_hWindowDisplay(void);

// In between, the window's thread reads no page: for those who free it, or show another one.
void zq_hPictureHold(void);
void zq_hPictureRelease(void);

int32_t zq_hLastScancode(void);         // as port &h60 tells it: with bit 7 the key went up

// An event as SCREENEVENT gives it.
typedef enum {
    ZQ_EVENT_KEY_DOWN = 1,              // again and again while the key is held
    ZQ_EVENT_KEY_UP,
    ZQ_EVENT_MOUSE_MOVE,                // -1 and -1: it has left the window
    ZQ_EVENT_BUTTON_DOWN,
    ZQ_EVENT_BUTTON_UP,
    ZQ_EVENT_WHEEL,
    ZQ_EVENT_CLOSE
} ZQEVENTKIND;

typedef struct {
    int32_t kind;
    int32_t code;                       // the key's scan code, the button, or the wheel's steps
    int32_t key;                        // what GETKEY gives for it, or 0
    int32_t x, y;                       // the mouse
} ZQEVENT ZQ_ANYWHERE;
int zq_hWindowEvent(ZQEVENT *to);       // null: only tells whether there is one

// ---------------------------------------------------------------------------- what each system has

int  zq_hSysWindowStart(ZQDISPLAY *display);    // starts the thread; false: there is no display
void zq_hSysWindowWake(void);           // the program has a wish
void zq_hSysWindowEnd(void);            // the program ends: returns when the window's thread needs nothing any more
extern const char zq_hSysWindowDriver[];

// ---------------------------------------------------------------------------- for the window's thread: the picture

typedef struct {
    uint32_t screen;                    // another one: the image has to be made anew, all black
    int32_t  width, height;             // of the window's inside, and of its image; 0: there is to be no window
    int      fullscreen;
} ZQFRAME;

// At each refresh of the display: takes the picture if it is complete and nobody else has taken it.
ZQFRAME zq_hFrameNext(const ZQDISPLAY *display);
// Draws the next part that has changed into the image, as &hRRGGBB below a byte that means nothing, and says where that
// is. Empty: that was all.
ZQBOX   zq_hFramePart(uint32_t *image, int32_t rowpixels);

// What the program wants of its window. Each wish is told once.
enum { ZQ_TITLE_MAX = 256 };
typedef struct {
    int     titleset, moveset, cursorset, clipset;
    char    title[ZQ_TITLE_MAX];
    ZQPIXEL move;                       // the pointer's new place in the window
    int     cursor, clip;               // is it seen, does it stay inside?
} ZQWISHES;
ZQWISHES zq_hWindowWishes(void);

// The user ends the program, or nobody can see it any more. Returns when the program's own thread has begun to end it.
void zq_hWindowEndProgram(int32_t code);

// ---------------------------------------------------------------------------- for the window's thread: events

enum { ZQ_HELD_SHIFT = 1, ZQ_HELD_CTRL = 2, ZQ_HELD_ALT = 4 };     // not the Alt that is a part of AltGr

// Scan codes are those of the PC's first keyboards, 1 to 127; 0: the character comes without a key. A key that is
// down already repeats. The character is Unicode's, 0 for keys without one.
void zq_hWindowKeyDown(int32_t scancode, uint32_t character, unsigned held);
void zq_hWindowKeyUp(int32_t scancode);
void zq_hWindowFocusLost(void);         // nobody will tell which keys go up
void zq_hWindowPointer(ZQPIXEL at, int inside);
void zq_hWindowButton(int32_t button, int down);
void zq_hWindowWheel(int32_t steps);
void zq_hWindowCloseClicked(void);

int  zq_hWindowMouseWanted(void);       // has the program asked for it lately?

// ---------------------------------------------------------------------------- between both files

// Where the picture's pixel stands in the window, and back.
ZQPIXEL  zq_hPictureToWindow(ZQPIXEL at);
ZQPIXEL  zq_hWindowToPicture(ZQPIXEL at);
uint32_t zq_hWindowTurn(void);          // counts refreshes
uint32_t zq_hWindowClock(void);         // counts 60ths of a second, but in a page its refreshes

void    zq_hWindowInputStart(void);     // nothing is held, and nothing waits
int     zq_hWindowHeld(int32_t scancode);
ZQMOUSE zq_hWindowMouse(void);
void    zq_hWindowSetMouse(int32_t x, int32_t y, int32_t cursor, int32_t clip);

#endif
