// What a window shows, as the display has it:
//
//   look TITLE id | size | icon | pixel X Y ... | watch X Y SECONDS | save FILE.ppm | close
//
// Each answer is one line: "640 480", "ffaa00 000000"; watch tells the colours that the pixel has had, each once.
// Waits a while for a window with that title.
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <time.h>
#include <unistd.h>
#include <X11/Xlib.h>
#include <X11/Xutil.h>

// Looks through the X server's window tree for a title, waits until that window is viewable, and
// then carries out one command on it. The commands read pixels, properties or attributes from the
// server, or send the window an event, and need no help from the program that owns it. main does
// the waiting, and the other functions rely on it, as XGetImage fails on a window that isn't
// viewable.
static double now(void)
{
    struct timespec t;
    // The monotonic clock keeps the end time in watch right even when the system time is set
    // meanwhile.
    clock_gettime( CLOCK_MONOTONIC, &t );
    return (double)t.tv_sec + (double)t.tv_nsec / 1e9;
}

static int hastitle(Display *display, Window window, const char *title)
{
    char *name = NULL;
    // A window without a title leaves name null, so the result has to be tested before strcmp.
    int matches = XFetchName( display, window, &name ) && strcmp( name, title ) == 0;
    XFree( name );
    return matches;
}

// Depth first, the window itself before its children, and over at the first match. It has to go
// down the whole tree because window managers often put a program's window inside a frame of their
// own.
static Window find(Display *display, Window below, const char *title)
{
    Window root, parent, *children = NULL, found = None;
    unsigned count = 0;
    if( hastitle( display, below, title ) ) {
        return below;
    }
    XQueryTree( display, below, &root, &parent, &children, &count );
    for( unsigned i = 0; i < count && found == None; i++ ) {
        found = find( display, children[i], title );
    }
    XFree( children );
    return found;
}

static unsigned long colorat(Display *display, Window id, int x, int y)
{
    XImage *image = XGetImage( display, id, x, y, 1, 1, AllPlanes, ZPixmap );
    // Keeps red, green and blue; a window of depth 32 may have alpha above them.
    unsigned long pixel = image ? XGetPixel( image, 0, 0 ) & 0xffffff : 0;
    XDestroyImage( image );
    return pixel;
}

static void watch(Display *display, Window id, int x, int y, double seconds)
{
    enum { COLORS_MAX = 16 };
    unsigned long seen[COLORS_MAX];
    int count = 0;
    // Asks again after each short pause, so a colour has to stay for longer than a pause and a
    // round trip to be sure of being noticed.
    for( double end = now() + seconds; now() < end; usleep( 100 ) ) {
        unsigned long color = colorat( display, id, x, y );
        int i = 0;
        while( i < count && seen[i] != color ) {
            i++;
        }
        // i reaches count only when the colour is new. After 16 different ones, further colours
        // are passed over.
        if( i == count && count < COLORS_MAX ) {
            seen[count++] = color;
            printf( "%s%06lx", i ? " " : "", color );
        }
    }
    puts( "" );
}

// Width, height and pixels
static void showicon(Display *display, Window id)
{
    // Counted in units of 32 bits: width, height and the first 62 pixels.
    enum { MOST = 64 };
    Atom type;
    int format;
    unsigned long count = 0, behind;
    unsigned char *icon = NULL;
    XGetWindowProperty( display, id, XInternAtom( display, "_NET_WM_ICON", False ), 0, MOST, False, AnyPropertyType,
                        &type, &format, &count, &behind, &icon );
    for( unsigned long i = 0; i < count; i++ ) {
        // Xlib hands out 32-bit items as an array of long, which has 64 bits on many systems;
        // hence the cast, and the mask for what may stand in the upper half.
        printf( "%s%lx", i ? " " : "", ((const unsigned long *)icon)[i] & 0xffffffff );
    }
    puts( "" );
}

// As the close button does
static void closewindow(Display *display, Window id)
{
    XClientMessageEvent message = { .type = ClientMessage, .window = id, .format = 32 };
    message.message_type = XInternAtom( display, "WM_PROTOCOLS", False );
    message.data.l[0] = (long)XInternAtom( display, "WM_DELETE_WINDOW", False );
    // With an empty event mask the message goes to the client that created the window.
    XSendEvent( display, id, False, NoEventMask, (XEvent *)&message );
    // The program ends soon after this, and without waiting here the request could still be in
    // Xlib's output buffer.
    XSync( display, False );
}

static int save(Display *display, Window id, const XWindowAttributes *window, const char *name)
{
    FILE *file = fopen( name, "wb" );
    XImage *image = XGetImage( display, id, 0, 0, (unsigned)window->width, (unsigned)window->height, AllPlanes,
                               ZPixmap );
    if( !file || !image ) {
        return 1;
    }
    // The binary form of PPM: after this header come three bytes for each pixel, red first, row by
    // row from the top.
    fprintf( file, "P6 %d %d 255\n", image->width, image->height );
    for( int y = 0; y < image->height; y++ ) {
        for( int x = 0; x < image->width; x++ ) {
            unsigned long pixel = XGetPixel( image, x, y );
            fputc( (int)(pixel >> 16 & 255), file );
            fputc( (int)(pixel >> 8 & 255), file );
            fputc( (int)(pixel & 255), file );
        }
    }
    // Closing writes out what is still buffered, so a full disk may show only here; the result
    // becomes the exit status.
    return fclose( file );
}

int main(int argc, char **argv)
{
    enum { TRIES = 100, PAUSE = 100000 };
    Display *display = XOpenDisplay( NULL );
    // Starts as unmapped, so that a missing display, too few arguments and a title never found all
    // end in the same message below.
    XWindowAttributes window = { .map_state = IsUnmapped };
    Window id = None;
    // Up to 100 tries with a tenth of a second between them, about ten seconds in all. Since the
    // loop needs argc > 2, a viewable window also means that argv[2] is there.
    for( int i = 0; display && argc > 2 && i < TRIES && window.map_state != IsViewable; i++ ) {
        usleep( i ? PAUSE : 0 );
        id = find( display, DefaultRootWindow( display ), argv[1] );
        if( id != None ) {
            XGetWindowAttributes( display, id, &window );
        }
    }
    if( window.map_state != IsViewable ) {
        fputs( "no such window\n", stderr );
        return 1;
    }
    if( strcmp( argv[2], "save" ) == 0 && argc == 4 ) {
        return save( display, id, &window, argv[3] );
    }
    if( strcmp( argv[2], "id" ) == 0 ) {
        printf( "%lu\n", id );
    } else if( strcmp( argv[2], "icon" ) == 0 ) {
        showicon( display, id );
    } else if( strcmp( argv[2], "size" ) == 0 ) {
        printf( "%d %d\n", window.width, window.height );
    } else if( strcmp( argv[2], "close" ) == 0 ) {
        closewindow( display, id );
    } else if( strcmp( argv[2], "watch" ) == 0 && argc == 6 ) {
        watch( display, id, atoi( argv[3] ), atoi( argv[4] ), atof( argv[5] ) );
    } else {
        // Any other word comes here too, as do save and watch with the wrong number of arguments.
        // A last X without its Y is left out.
        for( int i = 3; i + 1 < argc; i += 2 ) {
            unsigned long color = colorat( display, id, atoi( argv[i] ), atoi( argv[i + 1] ) );
            // With two pairs argc is 7: the first, at 3, is followed by a space, and the second,
            // at 5, by the line's end.
            printf( "%06lx%c", color, i + 3 < argc ? ' ' : '\n' );
        }
    }
    return 0;
}
