/*
 * Finds out where on the display a window should go, how often the picture is refreshed there and
 * how much room a window has. zq_hXMonitor begins with the whole display and a usual rate, which
 * RandR's answers replace where they make sense. The room is worked out from the place found, so
 * it comes last.
 */
#include "graphics/x11.h"

// Several monitors make up one display, and the first one has its new windows.
static void findplace(Display *display, ZQXMONITOR *monitor)
{
    int count = 0;
    XRRMonitorInfo *all = zq_hXRR.RRGetMonitors( display, DefaultRootWindow( display ), True, &count ), *first = all;
    for( int i = 0; all && i < count; i++ ) {
        first = all[i].primary ? &all[i] : first;
    }
    // Corners belong to the box: a monitor at x 1920 that is 1920 wide ends at 3839. Without a
    // usable answer the whole display remains.
    if( all && count > 0 && first->width > 0 && first->height > 0 ) {
        monitor->place = (ZQBOX){ first->x, first->y, first->x + first->width - 1, first->y + first->height - 1 };
    }
    if( all ) {
        zq_hXRR.RRFreeMonitors( all );
    }
}

static void findrate(Display *display, ZQXMONITOR *monitor)
{
    enum { SLOWEST = 24, FASTEST = 500 };       // others are no rates: drivers without a monitor answer anything
    XRRScreenConfiguration *current = zq_hXRR.RRGetScreenInfo( display, DefaultRootWindow( display ) );
    if( current ) {
        int rate = zq_hXRR.RRConfigCurrentRate( current );
        monitor->rate = rate >= SLOWEST && rate <= FASTEST ? rate : monitor->rate;
        zq_hXRR.RRFreeScreenConfigInfo( current );
    }
}

// Panels take a part of the display, and the window's frame some more. How much is known when it is there.
static void leaveroom(Display *display, ZQXMONITOR *monitor)
{
    enum { WIDTH = 2, HEIGHT = 3, NUMBERS = 4, FRAME_WIDTH = 16, FRAME_HEIGHT = 40 };
    Atom type;
    int format;
    unsigned long count = 0, behind;
    unsigned char *data = NULL;
    zq_hX.GetWindowProperty( display, DefaultRootWindow( display ),
                             zq_hX.InternAtom( display, "_NET_WORKAREA", False ), 0, NUMBERS, False, XA_CARDINAL,
                             &type, &format, &count, &behind, &data );
    if( data && count == NUMBERS ) {
        // Xlib hands out 32-bit properties as an array of long, even where a long has 64 bits.
        const long *area = (const long *)data;
        // The work area may span several monitors, so it can only lessen the room: 3840 leaves a
        // monitor's 1920 as it is, and the frame then makes it 1904.
        monitor->roomwidth = area[WIDTH] < monitor->roomwidth ? (int32_t)area[WIDTH] : monitor->roomwidth;
        monitor->roomheight = area[HEIGHT] < monitor->roomheight ? (int32_t)area[HEIGHT] : monitor->roomheight;
    }
    if( data ) {
        zq_hX.Free( data );
    }
    monitor->roomwidth -= FRAME_WIDTH;
    monitor->roomheight -= FRAME_HEIGHT;
}

ZQXMONITOR zq_hXMonitor(Display *display, int ismanaged)
{
    enum { USUAL_RATE = 60 };
    int screen = DefaultScreen( display );
    ZQXMONITOR monitor = { { 0, 0, DisplayWidth( display, screen ) - 1, DisplayHeight( display, screen ) - 1 },
                           0, 0, USUAL_RATE };
    int major, event, error;
    // The library is loaded only if the display knows the extension.
    if( zq_hX.QueryExtension( display, RANDR_NAME, &major, &event, &error ) && zq_hXRRLoad() ) {
        findplace( display, &monitor );
        findrate( display, &monitor );
    }
    monitor.roomwidth = monitor.place.x2 - monitor.place.x1 + 1;
    monitor.roomheight = monitor.place.y2 - monitor.place.y1 + 1;
    if( ismanaged ) {
        leaveroom( display, &monitor );
    }
    return monitor;
}
