// The ports that old programs use for the display adapter's colours, and for its refresh. They also
// read the keyboard's last scan code there.
#include "graphics/window.h"
#include "threads/lock.h"

enum { PORT_KEYBOARD = 0x60, PORT_READ = 0x3c7, PORT_WRITE = 0x3c8, PORT_COLOR = 0x3c9, PORT_STATUS = 0x3da };

// ---------------------------------------------------------------------------- colours

enum { RED, GREEN, BLUE, PARTS };

// The entry that is set or read next, part by part; each from 0 to 63.
static struct {
    uint8_t  entry;
    int      part;
    uint32_t color;                     // &hBBGGRR: what has been set of it
} next;

// With 16 colours the adapter has those of the palette at other entries. Many programs do not know it.
static int32_t indexof(int32_t entry)
{
    enum { BROWN = 6, BRIGHT = 8, CGA_BRIGHT = 16, EGA_BROWN = 20, EGA_BRIGHT = 56, CGA_HEIGHT = 200 };
    if( zq_hGfx.depth != 4 ) {
        return entry;
    }
    int iscga = zq_hGfx.height == CGA_HEIGHT;
    int32_t bright = iscga ? CGA_BRIGHT : EGA_BRIGHT;
    if( entry >= bright && entry < bright + BRIGHT ) {
        return entry - bright + BRIGHT;
    }
    return !iscga && entry == EGA_BROWN ? BROWN : entry;
}

static void choose(uint8_t entry)
{
    next.entry = entry;
    next.part = RED;
    next.color = 0;
}

static void gofurther(void)
{
    if( ++next.part == PARTS ) {
        choose( (uint8_t)(next.entry + 1) );
    }
}

static void setpart(uint8_t value)
{
    next.color |= (uint32_t)value << 8 * next.part;
    if( next.part == BLUE ) {
        zq_hGfx.palette[indexof( next.entry )] = zq_hColorFrom63( next.color );
    }
    gofurther();
}

static int32_t getpart(void)
{
    enum { FIRST_BIT = 18, LARGEST = 63 };      // of red's upper six
    int32_t value = (int32_t)(zq_hGfx.palette[indexof( next.entry )] >> (FIRST_BIT - 8 * next.part) & LARGEST);
    gofurther();
    return value;
}

// ---------------------------------------------------------------------------- the refresh

// Programs wait in a loop until it begins, often until it is over too. So each one is told once: however short it is,
// nobody misses it.
static int32_t status(void)
{
    enum { IN_REFRESH = 8, NO_PICTURE = 1, QUICK = 1000, NAPS = 16 };
    static uint32_t told;
    static int32_t asked;               // since then
    zq_hMoment( ZQ_MOMENT_WAITS );
    // Without a window, the naps below are the clock.
    int isnew = zq_hWindow ? zq_hWindowTurn() != told : asked >= QUICK + NAPS;
    if( isnew ) {
        told = zq_hWindowTurn();
        asked = 0;
        return IN_REFRESH | NO_PICTURE;
    }
    if( asked++ >= QUICK ) {
        zq_hSysSleep( 1 );              // a loop that does nothing else
    }
    return asked & NO_PICTURE;          // the picture pauses behind each row, too
}

// ---------------------------------------------------------------------------- the ports

int zq_hGfxOut(uint16_t port, uint8_t value)
{
    switch( port ) {
    case PORT_READ:
    case PORT_WRITE: choose( value ); return 1;
    case PORT_COLOR: setpart( value ); return 1;
    default:         return 0;
    }
}

int zq_hGfxIn(uint16_t port, int32_t *value)
{
    switch( port ) {
    case PORT_COLOR:    *value = getpart(); return 1;
    case PORT_STATUS:   *value = status(); return 1;
    case PORT_KEYBOARD:
        zq_hMoment( ZQ_MOMENT_KEYS );
        *value = zq_hLastScancode();
        return 1;
    default:            return 0;
    }
}
