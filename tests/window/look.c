// What a window shows, as the display has it: look TITLE size | pixel X Y | save FILE.ppm
//
// Each answer is one line: "640 480", "ffaa00". Waits a while for a window with that title.
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <unistd.h>
#include <X11/Xlib.h>
#include <X11/Xutil.h>

static int hastitle(Display *display, Window window, const char *title)
{
    char *name = NULL;
    int matches = XFetchName( display, window, &name ) && strcmp( name, title ) == 0;
    XFree( name );
    return matches;
}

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

static unsigned red(unsigned long pixel) { return pixel >> 16 & 255; }
static unsigned green(unsigned long pixel) { return pixel >> 8 & 255; }
static unsigned blue(unsigned long pixel) { return pixel & 255; }

static int save(XImage *image, const char *name)
{
    FILE *file = fopen( name, "wb" );
    if( !file ) {
        return 1;
    }
    fprintf( file, "P6 %d %d 255\n", image->width, image->height );
    for( int y = 0; y < image->height; y++ ) {
        for( int x = 0; x < image->width; x++ ) {
            unsigned long pixel = XGetPixel( image, x, y );
            fputc( (int)red( pixel ), file );
            fputc( (int)green( pixel ), file );
            fputc( (int)blue( pixel ), file );
        }
    }
    return fclose( file );
}

int main(int argc, char **argv)
{
    enum { TRIES = 100, PAUSE = 100000 };
    Display *display = XOpenDisplay( NULL );
    XWindowAttributes window = { .map_state = IsUnmapped };
    Window id = None;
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
    if( strcmp( argv[2], "size" ) == 0 ) {
        printf( "%d %d\n", window.width, window.height );
        return 0;
    }
    XImage *image = XGetImage( display, id, 0, 0, (unsigned)window.width, (unsigned)window.height, AllPlanes, ZPixmap );
    if( strcmp( argv[2], "save" ) == 0 && argc == 4 ) {
        return save( image, argv[3] );
    }
    for( int i = 3; i + 1 < argc; i += 2 ) {
        unsigned long pixel = XGetPixel( image, atoi( argv[i] ), atoi( argv[i + 1] ) );
        printf( "%02x%02x%02x%c", red( pixel ), green( pixel ), blue( pixel ), i + 3 < argc ? ' ' : '\n' );
    }
    return 0;
}
