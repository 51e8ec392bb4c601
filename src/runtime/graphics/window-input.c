// Keys and the mouse of the window, and what the program wants of it.
#include "console/keys.h"
#include "graphics/window.h"
#include "threads/lock.h"

static ZQLOCK lock;

// A key or a button. A tap that is shorter than the program's loop is told once all the same.
typedef struct {
    uint8_t  isdown, istold;
    uint32_t up;                        // when it went up
} PRESS;

enum { SCANCODES = 128, BUTTONS = 3, EVENTS_MAX = 1024 };
enum { TAP_LASTS = 15 };                // ticks of the window's clock

static struct {
    PRESS    keys[SCANCODES];
    PRESS    buttons[BUTTONS];          // by the bit's number
    int32_t  lastscancode;
    ZQPIXEL  pointer;                   // -1 and -1: elsewhere
    int32_t  wheel;
    int      clip;
    uint32_t mouseasked;                // when the program last did so
    ZQEVENT  events[EVENTS_MAX];        // the last ones
    uint32_t firstevent, endevent;
    int      isclosing;                 // the last that the user did was a click on the close button
    uint32_t closed;                    // when that was
    ZQWISHES wishes;
} input = { .wishes = { .cursor = 1 } };

static void press(PRESS *p)
{
    p->istold = (uint8_t)(p->istold && p->isdown);
    p->isdown = 1;
}

static void release(PRESS *p)
{
    p->isdown = 0;
    p->up = zq_hWindowClock();
}

static int ispressed(PRESS *p)
{
    int istap = !p->istold && zq_hWindowClock() - p->up < TAP_LASTS;
    p->istold = 1;
    return p->isdown || istap;
}

static void releaseall(PRESS *p, int count)
{
    for( int i = 0; i < count; i++ ) {
        p[i] = (PRESS){ .istold = 1 };
    }
}

// A long one ends with a whole character.
static void copytitle(const char *text, size_t len)
{
    enum { KIND = 0xc0, GOES_ON = 0x80 };       // of the bytes that encode one
    if( len >= ZQ_TITLE_MAX ) {
        len = ZQ_TITLE_MAX - 1;
        while( len > 0 && (text[len] & KIND) == GOES_ON ) {
            len--;
        }
    }
    memcpy( input.wishes.title, text, len );
    input.wishes.title[len] = 0;
}

// The program's own name, until it chooses another one
static void defaulttitle(void)
{
    const char *path = zq_hProgram.argv ? zq_hProgram.argv[0] : "", *name = path;
    for( const char *at = path; *at; at++ ) {
        name = *at == '/' || *at == '\\' ? at + 1 : name;
    }
    const char *dot = strrchr( name, '.' );
    copytitle( name, dot && dot > name ? (size_t)(dot - name) : strlen( name ) );
}

void zq_hWindowInputStart(void)
{
    zq_hLock( &lock );
    if( !input.wishes.title[0] ) {
        defaulttitle();
    }
    input.wishes.titleset = input.wishes.cursorset = input.wishes.clipset = 1;      // the window may be a new one
    releaseall( input.keys, SCANCODES );
    releaseall( input.buttons, BUTTONS );
    input.firstevent = input.endevent;
    zq_hUnlock( &lock );
    zq_hKeysForget();
}

// With the lock
static void addevent(ZQEVENTKIND kind, int32_t code, int32_t key)
{
    input.firstevent += input.endevent - input.firstevent == EVENTS_MAX;
    input.events[input.endevent++ % EVENTS_MAX] =
        (ZQEVENT){ kind, code, key == ZQ_KEY_NONE ? 0 : key, input.pointer.x, input.pointer.y };
}

int zq_hWindowEvent(ZQEVENT *to)
{
    zq_hLock( &lock );
    input.mouseasked = zq_hWindowClock();
    int isthere = input.firstevent != input.endevent;
    if( isthere && to ) {
        *to = input.events[input.firstevent++ % EVENTS_MAX];
    }
    zq_hUnlock( &lock );
    return isthere;
}

// ---------------------------------------------------------------------------- keys

enum { SCAN_TAB = 15, SCAN_F1 = 59, SCAN_F10 = 68, SCAN_DELETE = 83, SCAN_F11 = 87, SCAN_F12 = 88 };
enum { CODE_DELETE = 127 };

// Keys without a character have these numbers behind their prefix.
static int32_t functionkey(int32_t scancode, unsigned held)
{
    enum { SHIFT_F1 = 84, CTRL_F1 = 94, ALT_F1 = 104, PLAIN_F11 = 133, SHIFT_F11 = 135, CTRL_F11 = 137, ALT_F11 = 139 };
    int isfirst = scancode <= SCAN_F10;
    int32_t number = scancode - (isfirst ? SCAN_F1 : SCAN_F11);
    if( held & ZQ_HELD_ALT ) {
        return number + (isfirst ? ALT_F1 : ALT_F11);
    }
    if( held & ZQ_HELD_CTRL ) {
        return number + (isfirst ? CTRL_F1 : CTRL_F11);
    }
    if( held & ZQ_HELD_SHIFT ) {
        return number + (isfirst ? SHIFT_F1 : SHIFT_F11);
    }
    return isfirst ? scancode : number + PLAIN_F11;
}

static int32_t otherkey(int32_t scancode, unsigned held)
{
    static const struct { uint8_t scancode, ctrl, alt; } keys[] = {
        { SCAN_TAB, 148, 165 },
        { 71, 119, 151 }, { 72, 141, 152 }, { 73, 134, 153 }, { 75, 115, 155 }, { 77, 116, 157 },
        { 79, 117, 159 }, { 80, 145, 160 }, { 81, 118, 161 }, { 82, 146, 162 }, { 83, 147, 163 },
    };
    for( size_t i = 0; i < sizeof keys / sizeof *keys; i++ ) {
        if( keys[i].scancode == scancode ) {
            return held & ZQ_HELD_ALT ? keys[i].alt : held & ZQ_HELD_CTRL ? keys[i].ctrl : scancode;
        }
    }
    return 0;
}

static int32_t codewithout(int32_t scancode, unsigned held)
{
    int isfunction = (scancode >= SCAN_F1 && scancode <= SCAN_F10) || scancode == SCAN_F11 || scancode == SCAN_F12;
    return isfunction ? functionkey( scancode, held ) : otherkey( scancode, held );
}

// Some layouts have a control character for these, others none.
static int iswithout(int32_t scancode, uint32_t character, unsigned held)
{
    return character == 0 || (scancode == SCAN_DELETE && character == CODE_DELETE)
        || (scancode == SCAN_TAB && held & ZQ_HELD_SHIFT);
}

// What INKEY gives for it
static int32_t keyof(int32_t scancode, uint32_t character, unsigned held)
{
    int32_t code = 0;
    if( iswithout( scancode, character, held ) ) {
        code = codewithout( scancode, held );
    } else if( held & ZQ_HELD_ALT ) {
        code = scancode;
    } else {
        return zq_hFontCode( character );
    }
    return code == 0 ? ZQ_KEY_NONE : ZQ_KEY_EXTENDED + 256 * code;
}

void zq_hWindowKeyDown(int32_t scancode, uint32_t character, unsigned held)
{
    int32_t key = keyof( scancode, character, held );
    scancode = scancode > 0 && scancode < SCANCODES ? scancode : 0;
    if( scancode == 0 && key == ZQ_KEY_NONE ) {
        return;                         // no key of the first keyboards, and no character either
    }
    zq_hLock( &lock );
    int repeated = scancode != 0 && input.keys[scancode].isdown;
    if( scancode != 0 ) {
        press( &input.keys[scancode] );
        input.lastscancode = scancode;
    }
    input.isclosing &= repeated || key == ZQ_KEY_NONE || key == ZQ_KEY_CLOSE;
    addevent( ZQ_EVENT_KEY_DOWN, scancode, key );
    zq_hUnlock( &lock );
    if( key != ZQ_KEY_NONE ) {
        zq_hKeyTyped( key, repeated );
    }
}

void zq_hWindowKeyUp(int32_t scancode)
{
    enum { WENT_UP = 128 };
    if( scancode <= 0 || scancode >= SCANCODES ) {
        return;
    }
    zq_hLock( &lock );
    release( &input.keys[scancode] );
    input.lastscancode = scancode | WENT_UP;
    addevent( ZQ_EVENT_KEY_UP, scancode, ZQ_KEY_NONE );
    zq_hUnlock( &lock );
}

void zq_hWindowFocusLost(void)
{
    zq_hLock( &lock );
    releaseall( input.keys, SCANCODES );
    zq_hUnlock( &lock );
}

int zq_hWindowHeld(int32_t scancode)
{
    if( scancode <= 0 || scancode >= SCANCODES ) {
        return 0;
    }
    zq_hLock( &lock );
    int isheld = ispressed( &input.keys[scancode] );
    zq_hUnlock( &lock );
    return isheld;
}

int32_t zq_hLastScancode(void)
{
    return input.lastscancode;
}

// A click is a key, so that a program which waits for any ends by itself. One that ignores it is ended by a second click
// soon after. Whoever types or clicks into the picture in between has answered the program, which has asked something.
void zq_hWindowCloseClicked(void)
{
    enum { DOUBLE_CLICK = 30, SOON = 300 };     // ticks of the window's clock
    zq_hLock( &lock );
    uint32_t passed = zq_hWindowClock() - input.closed;
    int issecond = input.isclosing && passed < SOON;
    if( !issecond ) {
        input.isclosing = 1;
        input.closed = zq_hWindowClock();
        addevent( ZQ_EVENT_CLOSE, 0, ZQ_KEY_CLOSE );
    }
    zq_hUnlock( &lock );
    if( !issecond ) {
        zq_hKeyTyped( ZQ_KEY_CLOSE, 0 );
    } else if( passed >= DOUBLE_CLICK ) {
        zq_hWindowEndProgram( 0 );
    }
}

// ---------------------------------------------------------------------------- the mouse

void zq_hWindowPointer(ZQPIXEL at, int inside)
{
    zq_hLock( &lock );
    ZQPIXEL to = inside ? zq_hWindowToPicture( at ) : (ZQPIXEL){ -1, -1 };
    // SETMOUSE counts, and not where the pointer was before it went there.
    if( !input.wishes.moveset && (to.x != input.pointer.x || to.y != input.pointer.y) ) {
        input.pointer = to;
        addevent( ZQ_EVENT_MOUSE_MOVE, 0, ZQ_KEY_NONE );
    }
    zq_hUnlock( &lock );
}

void zq_hWindowButton(int32_t button, int down)
{
    PRESS *p = &input.buttons[button / 2];      // 1, 2 and 4
    zq_hLock( &lock );
    if( down ) {
        input.isclosing = 0;
        press( p );
    } else {
        release( p );
    }
    addevent( down ? ZQ_EVENT_BUTTON_DOWN : ZQ_EVENT_BUTTON_UP, button, ZQ_KEY_NONE );
    zq_hUnlock( &lock );
}

void zq_hWindowWheel(int32_t steps)
{
    zq_hLock( &lock );
    input.wheel += steps;
    addevent( ZQ_EVENT_WHEEL, steps, ZQ_KEY_NONE );
    zq_hUnlock( &lock );
}

ZQMOUSE zq_hWindowMouse(void)
{
    zq_hLock( &lock );
    input.mouseasked = zq_hWindowClock();
    ZQMOUSE mouse = { input.pointer.x, input.pointer.y, input.wheel, 0, input.clip };
    for( int i = 0; i < BUTTONS; i++ ) {
        mouse.buttons |= ispressed( &input.buttons[i] ) << i;
    }
    mouse.buttons = mouse.x >= 0 ? mouse.buttons : 0;
    zq_hUnlock( &lock );
    return mouse;
}

int zq_hWindowMouseWanted(void)
{
    enum { LATELY = 60 };               // ticks of the window's clock
    return zq_hWindowClock() - input.mouseasked < LATELY;
}

void zq_hWindowSetMouse(int32_t x, int32_t y, int32_t cursor, int32_t clip)
{
    zq_hLock( &lock );
    ZQWISHES *wishes = &input.wishes;
    if( x >= 0 || y >= 0 ) {
        input.pointer = (ZQPIXEL){ x >= 0 ? x : input.pointer.x, y >= 0 ? y : input.pointer.y };
        wishes->moveset = 1;
    }
    if( cursor >= 0 ) {
        wishes->cursorset = 1;
        wishes->cursor = cursor != 0;
    }
    if( clip >= 0 ) {
        wishes->clipset = 1;
        wishes->clip = input.clip = clip != 0;
    }
    zq_hUnlock( &lock );
    zq_hSysWindowWake();
}

// ---------------------------------------------------------------------------- wishes

void zq_hWindowTitle(const char *text)
{
    zq_hLock( &lock );
    copytitle( text, strlen( text ) );
    input.wishes.titleset = 1;
    zq_hUnlock( &lock );
    if( zq_hWindow ) {
        zq_hSysWindowWake();
    }
}

ZQWISHES zq_hWindowWishes(void)
{
    zq_hLock( &lock );
    ZQWISHES wishes = input.wishes;
    wishes.move = zq_hPictureToWindow( input.pointer );
    input.wishes.titleset = input.wishes.moveset = input.wishes.cursorset = input.wishes.clipset = 0;
    zq_hUnlock( &lock );
    return wishes;
}
