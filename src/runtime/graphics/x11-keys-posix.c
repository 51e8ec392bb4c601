// The keyboard of an X11 display: which key it is, and which character the user's layout gives it.
#include <locale.h>
#include <stdlib.h>
#include <string.h>
#include "graphics/window.h"
#include "graphics/x11.h"

enum { KEYCODES = 256 };

// A place stays 0 for a key that has no scan code here; zq_hWindowKeyDown then hears of its
// character alone.
static uint8_t scancodes[KEYCODES];     // by the display's own numbers of keys
static XIM method;                      // composes characters, as of dead keys
static XIC context;

// ---------------------------------------------------------------------------- scan codes

// Displays number their keys as they like, but have the same names for them.
static uint8_t codeof(const char *name)
{
    static const struct { char name[XkbKeyNameLength + 1]; uint8_t code; } keys[] = {
        { "ESC",   1 }, { "AE01",  2 }, { "AE02",  3 }, { "AE03",  4 }, { "AE04",  5 }, { "AE05",  6 },
        { "AE06",  7 }, { "AE07",  8 }, { "AE08",  9 }, { "AE09", 10 }, { "AE10", 11 }, { "AE11", 12 },
        { "AE12", 13 }, { "BKSP", 14 }, { "TAB",  15 }, { "AD01", 16 }, { "AD02", 17 }, { "AD03", 18 },
        { "AD04", 19 }, { "AD05", 20 }, { "AD06", 21 }, { "AD07", 22 }, { "AD08", 23 }, { "AD09", 24 },
        { "AD10", 25 }, { "AD11", 26 }, { "AD12", 27 }, { "RTRN", 28 }, { "KPEN", 28 }, { "LCTL", 29 },
        { "RCTL", 29 }, { "AC01", 30 }, { "AC02", 31 }, { "AC03", 32 }, { "AC04", 33 }, { "AC05", 34 },
        { "AC06", 35 }, { "AC07", 36 }, { "AC08", 37 }, { "AC09", 38 }, { "AC10", 39 }, { "AC11", 40 },
        { "TLDE", 41 }, { "LFSH", 42 }, { "BKSL", 43 }, { "AC12", 43 }, { "AB01", 44 }, { "AB02", 45 },
        { "AB03", 46 }, { "AB04", 47 }, { "AB05", 48 }, { "AB06", 49 }, { "AB07", 50 }, { "AB08", 51 },
        { "AB09", 52 }, { "AB10", 53 }, { "KPDV", 53 }, { "RTSH", 54 }, { "KPMU", 55 }, { "LALT", 56 },
        { "RALT", 56 }, { "LVL3", 56 }, { "SPCE", 57 }, { "CAPS", 58 }, { "FK01", 59 }, { "FK02", 60 },
        { "FK03", 61 }, { "FK04", 62 }, { "FK05", 63 }, { "FK06", 64 }, { "FK07", 65 }, { "FK08", 66 },
        { "FK09", 67 }, { "FK10", 68 }, { "NMLK", 69 }, { "SCLK", 70 }, { "KP7",  71 }, { "HOME", 71 },
        { "KP8",  72 }, { "UP",   72 }, { "KP9",  73 }, { "PGUP", 73 }, { "KPSU", 74 }, { "KP4",  75 },
        { "LEFT", 75 }, { "KP5",  76 }, { "KP6",  77 }, { "RGHT", 77 }, { "KPAD", 78 }, { "KP1",  79 },
        { "END",  79 }, { "KP2",  80 }, { "DOWN", 80 }, { "KP3",  81 }, { "PGDN", 81 }, { "KP0",  82 },
        { "INS",  82 }, { "KPDL", 83 }, { "DELE", 83 }, { "LSGT", 86 }, { "FK11", 87 }, { "FK12", 88 },
        { "LWIN", 91 }, { "RWIN", 92 }, { "COMP", 93 }, { "MENU", 93 },
    };
    for( size_t i = 0; i < sizeof keys / sizeof *keys; i++ ) {
        // A display's name of four letters has no zero behind it, so the comparison must stop at
        // XkbKeyNameLength; shorter ones are filled up with zeros.
        if( strncmp( keys[i].name, name, XkbKeyNameLength ) == 0 ) {
            return keys[i].code;
        }
    }
    return 0;
}

static void readscancodes(Display *display)
{
    XkbDescPtr keyboard = zq_hX.kbGetMap( display, 0, XkbUseCoreKbd );
    if( keyboard && zq_hX.kbGetNames( display, XkbKeyNamesMask, keyboard ) == Success ) {
        for( int key = keyboard->min_key_code; key <= keyboard->max_key_code; key++ ) {
            scancodes[key] = codeof( keyboard->names->keys[key].name );
        }
    } else {
        // Most displays count from 8.
        enum { FIRST = 9, END = 97 };
        // Key 9 becomes 1, key 38 becomes 30 and key 96, the last one, 88. Others stay 0.
        for( int key = FIRST; key < END; key++ ) {
            scancodes[key] = (uint8_t)(key - FIRST + 1);
        }
    }
    if( keyboard ) {
        zq_hX.kbFreeKeyboard( keyboard, 0, True );
    }
}

// ---------------------------------------------------------------------------- characters

// Xlib's own, which needs no other program; it asks for the whole process's locale.
static void openmethod(Display *display)
{
    // The next setlocale may overwrite this text, hence the copy.
    const char *current = setlocale( LC_CTYPE, NULL );
    char *before = current ? strdup( current ) : NULL;
    setlocale( LC_CTYPE, "" );
    zq_hX.SetLocaleModifiers( "@im=none" );
    // OpenIM takes the locale and the modifiers in force at this moment, so both are set before
    // it, and the old locale comes back only after it.
    method = zq_hX.OpenIM( display, NULL, NULL, NULL );
    setlocale( LC_CTYPE, before ? before : "C" );
    free( before );
}

void zq_hXKeysStart(Display *display)
{
    readscancodes( display );
    // Otherwise a held key would send a release before each repeated press, and look as if it went
    // up again and again.
    zq_hX.kbSetDetectableAutoRepeat( display, True, NULL );
    openmethod( display );
}

static void dropcontext(void)
{
    if( context ) {
        zq_hX.DestroyIC( context );
        context = NULL;
    }
}

// Needs zq_hXKeysStart first, for the method. A context belongs to one window, so the old one goes
// before another is made; None only drops it.
void zq_hXKeysWindow(Window window)
{
    dropcontext();
    if( method && window != None ) {
        context = zq_hX.CreateIC( method, XNInputStyle, (XIMStyle)(XIMPreeditNothing | XIMStatusNothing),
                                  XNClientWindow, window, NULL );
    }
    if( context ) {
        zq_hX.SetICFocus( context );
    }
}

// Reads one and moves on behind it, or gives 0 at the end. Xlib's texts are sound.
static uint32_t nextcharacter(const char **at)
{
    enum { CONTINUES = 0x80, CONTINUES_MASK = 0xc0, CONTINUES_BITS = 6 };
    // The cast keeps bytes from 0x80 on positive where char is signed. At the zero the pointer
    // stays, which lets zq_hXKeyDown see the end.
    uint32_t character = (uint8_t)**at;
    *at += character != 0;
    if( character >= CONTINUES_MASK ) {
        // The first byte loses its length mark, and each further one adds six bits: 0xc3 0xa4
        // gives 3, then 3 << 6 | 0x24, which is 0xe4.
        character &= character < 0xe0 ? 0x1f : character < 0xf0 ? 0x0f : 0x07;
        while( (**at & CONTINUES_MASK) == CONTINUES ) {
            character = character << CONTINUES_BITS | ((uint8_t)*(*at)++ & ~(uint32_t)CONTINUES_MASK);
        }
    }
    return character;
}

void zq_hXKeyDown(XKeyEvent *event, int iskept)
{
    enum { TEXT_MAX = 32 };
    char text[TEXT_MAX + 1] = "";
    if( context && !iskept ) {
        Status status;
        int len = zq_hX.utf8LookupString( context, event, text, TEXT_MAX, NULL, &status );
        // The lookup writes no zero of its own. On overflow its result is the size it would need,
        // perhaps beyond the buffer, so the text then counts as empty.
        text[status == XBufferOverflow ? 0 : len] = 0;
    }
    int32_t scancode = scancodes[event->keycode % KEYCODES];
    // X tells the state before the event: pressing Shift itself comes without ZQ_HELD_SHIFT.
    unsigned held = (event->state & ShiftMask ? ZQ_HELD_SHIFT : 0) | (event->state & ControlMask ? ZQ_HELD_CTRL : 0)
                  | (event->state & Mod1Mask ? ZQ_HELD_ALT : 0);
    const char *at = text;
    // Runs once even for an empty text, so that keys without a character get through. Only the
    // first character carries the scan code: "ab" on key 30 goes out as 30 with a, then 0 with b.
    do {
        zq_hWindowKeyDown( scancode, nextcharacter( &at ), held );
        scancode = 0;
    } while( *at );
}

void zq_hXKeyUp(const XKeyEvent *event)
{
    zq_hWindowKeyUp( scancodes[event->keycode % KEYCODES] );
}
