// The window on an X11 display. Only its thread calls Xlib, from the moment that it runs.
#define _GNU_SOURCE                     // ppoll
#include <poll.h>
#include <signal.h>
#include <stdlib.h>
#include <sys/eventfd.h>
#include <sys/ipc.h>
#include <sys/shm.h>
#include <sys/stat.h>
#include <time.h>
#include <unistd.h>
#include "console/console.h"
#include "graphics/window.h"
#include "graphics/x11.h"
#include "threads/thread.h"

const char zq_hSysWindowDriver[] = "X11";

enum { SECOND = 1000000000 };           // nanoseconds

static Display    *display;
static XVisualInfo visual;
static Colormap    colormap;
static ZQXMONITOR  monitor;
static int         haserror;            // the last request failed
static int         canshare;            // memory with the display

static void *thread;
static int wishes, gone;                // descriptors: the program wants something; the thread has left the display
static int ending;
static int islost;                      // the window or the display: the thread never ends

// The window and its image, which keeps what has been shown.
static struct {
    Window   id;                        // None: there is none
    GC       gc;
    ZQFRAME  frame;
    int32_t  width, height;             // which a window manager may choose otherwise
    int      awaited;                   // the event that tells that it stands where it will stay; 0: it does
    int      movespointer;              // from there: the program wants the pointer at this place
    ZQPIXEL  pointer;
    int      keepspointer;              // while it has the keys
    XImage  *image;
    XShmSegmentInfo memory;             // address null: it is not shared with the display
    uint32_t *pixels;                   // as zq_hFramePart draws them: mostly the image's own
} window;

static struct {
    Atom deletewindow, protocols, name, utf8, state, fullscreen, managed;
} atoms;

// ---------------------------------------------------------------------------- the image

static int isplain(void)
{
    return window.pixels == (void *)window.image->data;
}

static void dropimage(void)
{
    if( !window.image ) {
        return;
    }
    if( !isplain() ) {
        free( window.pixels );
    }
    if( window.memory.shmaddr ) {
        zq_hXShm.ShmDetach( display, &window.memory );
        zq_hX.Sync( display, False );
        shmdt( window.memory.shmaddr );
        window.memory.shmaddr = window.image->data = NULL;
    }
    XDestroyImage( window.image );      // calls through the image
    window.image = NULL;
    window.pixels = NULL;
}

// The display reads it without a copy, if it runs on this machine.
static int attach(void)
{
    window.memory.shmid = shmget( IPC_PRIVATE, (size_t)window.image->bytes_per_line * (size_t)window.image->height,
                                  IPC_CREAT | S_IRUSR | S_IWUSR );
    if( window.memory.shmid < 0 ) {
        return 0;
    }
    void *address = shmat( window.memory.shmid, NULL, 0 );
    haserror = address == (void *)-1;
    if( !haserror ) {
        window.memory.shmaddr = window.image->data = address;
        zq_hXShm.ShmAttach( display, &window.memory );
        zq_hX.Sync( display, False );   // now it has answered
    }
    shmctl( window.memory.shmid, IPC_RMID, NULL );  // it goes with the last who has it
    if( haserror && window.memory.shmaddr ) {
        shmdt( window.memory.shmaddr );
        window.memory.shmaddr = window.image->data = NULL;
    }
    return !haserror;
}

static int makesharedimage(unsigned width, unsigned height)
{
    if( !canshare ) {
        return 0;
    }
    window.image = zq_hXShm.ShmCreateImage( display, visual.visual, (unsigned)visual.depth, ZPixmap, NULL,
                                            &window.memory, width, height );
    canshare = window.image && attach();
    if( window.image && !canshare ) {
        XDestroyImage( window.image );
        window.image = NULL;
    }
    return canshare;
}

static void makeownimage(unsigned width, unsigned height)
{
    enum { LINE_BITS = 32 };            // a row begins at a whole number of them
    window.image = zq_hX.CreateImage( display, visual.visual, (unsigned)visual.depth, ZPixmap, 0, NULL, width, height,
                                      LINE_BITS, 0 );
    if( window.image ) {
        window.image->byte_order = LSBFirst; // Xlib turns it for displays that want it otherwise
        zq_hX.InitImage( window.image );
        window.image->data = calloc( (size_t)window.image->bytes_per_line, height );
    }
}

// Are they as zq_hFramePart draws them?
static int hasplainpixels(void)
{
    return window.image->bits_per_pixel == 32 && visual.red_mask == 0xff0000 && visual.green_mask == 0xff00
        && visual.blue_mask == 0xff;
}

static void makeimage(void)
{
    unsigned width = (unsigned)window.frame.width, height = (unsigned)window.frame.height;
    if( !makesharedimage( width, height ) ) {
        makeownimage( width, height );
    }
    if( window.image && window.image->data ) {
        window.pixels = hasplainpixels() ? (uint32_t *)window.image->data
                                         : calloc( (size_t)width * height, sizeof *window.pixels );
    }
    if( !window.pixels ) {
        dropimage();                    // the window stays black
    }
}

// ---------------------------------------------------------------------------- displays with other colours

static unsigned long fit(uint32_t brightness, unsigned long mask)
{
    int shift = __builtin_ctzl( mask );
    return brightness * (mask >> shift) / 255 << shift;
}

static void convert(ZQBOX box)
{
    for( int32_t y = box.y1; y <= box.y2; y++ ) {
        for( int32_t x = box.x1; x <= box.x2; x++ ) {
            uint32_t color = window.pixels[(ptrdiff_t)y * window.frame.width + x];
            XPutPixel( window.image, x, y, fit( color >> 16 & 255, visual.red_mask )
                                           | fit( color >> 8 & 255, visual.green_mask )
                                           | fit( color & 255, visual.blue_mask ) );
        }
    }
}

// ---------------------------------------------------------------------------- showing it

// Where the image's corner stands in the window
static ZQPIXEL origin(void)
{
    return (ZQPIXEL){ (window.width - window.frame.width) / 2, (window.height - window.frame.height) / 2 };
}

static void put(ZQBOX box)
{
    int x = origin().x + box.x1, y = origin().y + box.y1;
    unsigned width = (unsigned)(box.x2 - box.x1 + 1), height = (unsigned)(box.y2 - box.y1 + 1);
    if( window.memory.shmaddr ) {
        zq_hXShm.ShmPutImage( display, window.id, window.gc, window.image, box.x1, box.y1, x, y, width, height, False );
    } else {
        zq_hX.PutImage( display, window.id, window.gc, window.image, box.x1, box.y1, x, y, width, height );
    }
}

static void putall(void)
{
    if( window.image ) {
        put( (ZQBOX){ 0, 0, window.frame.width - 1, window.frame.height - 1 } );
    }
}

static void putchanges(void)
{
    int haschanged = 0;
    int32_t rowpixels = isplain() ? window.image->bytes_per_line / (int32_t)sizeof *window.pixels : window.frame.width;
    for( ZQBOX box; !zq_hBoxEmpty( box = zq_hFramePart( window.pixels, rowpixels ) ); haschanged = 1 ) {
        if( !isplain() ) {
            convert( box );
        }
        put( box );
    }
    if( haschanged && window.memory.shmaddr ) {
        zq_hX.Sync( display, False );   // until then it reads the image
    }
}

// ---------------------------------------------------------------------------- the window

static int ismanaged(void)
{
    return zq_hX.GetSelectionOwner( display, atoms.managed ) != None;
}

// Its size is fixed: the picture has whole multiples only.
static void hintsize(void)
{
    XSizeHints hints = { .flags = PSize | (window.frame.fullscreen ? 0 : PMinSize | PMaxSize) };
    hints.width = hints.min_width = hints.max_width = window.frame.width;
    hints.height = hints.min_height = hints.max_height = window.frame.height;
    zq_hX.SetWMNormalHints( display, window.id, &hints );
}

static ZQPIXEL middle(void)
{
    return (ZQPIXEL){ (monitor.place.x1 + monitor.place.x2 + 1 - window.frame.width) / 2,
                      (monitor.place.y1 + monitor.place.y2 + 1 - window.frame.height) / 2 };
}

// What a window manager asks about it
static void describewindow(void)
{
    hintsize();
    zq_hX.SetWMHints( display, window.id, &(XWMHints){ .flags = InputHint, .input = True } );
    zq_hX.SetWMProtocols( display, window.id, &atoms.deletewindow, 1 );
    if( window.frame.fullscreen ) {
        zq_hX.ChangeProperty( display, window.id, atoms.state, XA_ATOM, 32, PropModeReplace,
                              (unsigned char *)&atoms.fullscreen, 1 );
    }
    zq_hXShowIcon( display, colormap, window.id );
}

static void openwindow(void)
{
    XSetWindowAttributes attributes = {
        .colormap = colormap, .background_pixel = 0, .border_pixel = 0,
        .event_mask = KeyPressMask | KeyReleaseMask | ButtonPressMask | ButtonReleaseMask | PointerMotionMask
                    | EnterWindowMask | LeaveWindowMask | FocusChangeMask | ExposureMask | StructureNotifyMask,
    };
    ZQPIXEL at = middle();      // where no window manager knows a better place
    window.id = zq_hX.CreateWindow( display, DefaultRootWindow( display ), at.x, at.y, (unsigned)window.frame.width,
                                    (unsigned)window.frame.height, 0, visual.depth, InputOutput, visual.visual,
                                    CWColormap | CWBackPixel | CWBorderPixel | CWEventMask, &attributes );
    window.gc = zq_hX.CreateGC( display, window.id, 0, NULL );
    describewindow();
    zq_hXKeysWindow( window.id );
    zq_hX.MapRaised( display, window.id );
    window.awaited = MapNotify;
}

static void closewindow(void)
{
    zq_hXKeysWindow( None );
    zq_hX.FreeGC( display, window.gc );
    zq_hX.DestroyWindow( display, window.id );
    window.id = None;
    window.keepspointer = 0;
}

// A larger picture would leave the display at the old place.
static void resizewindow(void)
{
    ZQPIXEL at = middle();
    hintsize();
    zq_hX.MoveResizeWindow( display, window.id, at.x, at.y, (unsigned)window.frame.width,
                            (unsigned)window.frame.height );
    window.awaited = window.awaited ? window.awaited : ConfigureNotify;
}

static void change(const ZQFRAME *frame)
{
    int hassize = frame->width == window.frame.width && frame->height == window.frame.height;
    dropimage();
    if( window.id != None && (frame->width == 0 || frame->fullscreen != window.frame.fullscreen) ) {
        closewindow();
    }
    window.frame = *frame;
    if( frame->width == 0 ) {
        return;
    }
    makeimage();
    if( window.id == None ) {
        window.width = frame->width;
        window.height = frame->height;
        openwindow();
    } else {
        if( !hassize ) {
            resizewindow();
        }
        zq_hX.ClearWindow( display, window.id );
    }
}

// ---------------------------------------------------------------------------- what the program wants

static void settitle(const char *title)
{
    zq_hX.StoreName( display, window.id, title );
    zq_hX.SetClassHint( display, window.id, &(XClassHint){ (char *)title, (char *)title } );
    zq_hX.ChangeProperty( display, window.id, atoms.name, atoms.utf8, 8, PropModeReplace, (const unsigned char *)title,
                          (int)strlen( title ) );
}

static void showcursor(int isshown)
{
    if( isshown ) {
        zq_hX.UndefineCursor( display, window.id );
        return;
    }
    XColor black = { 0 };
    Pixmap empty = zq_hX.CreateBitmapFromData( display, window.id, "", 1, 1 );
    Cursor cursor = zq_hX.CreatePixmapCursor( display, empty, empty, &black, &black, 0, 0 );
    zq_hX.FreePixmap( display, empty );
    zq_hX.DefineCursor( display, window.id, cursor );
}

static void keeppointer(int iskept)
{
    if( iskept ) {
        zq_hX.GrabPointer( display, window.id, True, ButtonPressMask | ButtonReleaseMask | PointerMotionMask,
                           GrabModeAsync, GrabModeAsync, window.id, None, CurrentTime );
    } else {
        zq_hX.UngrabPointer( display, CurrentTime );
    }
}

static void movepointer(void)
{
    ZQPIXEL at = origin();
    if( window.movespointer && !window.awaited ) {
        zq_hX.WarpPointer( display, None, window.id, 0, 0, 0, 0, at.x + window.pointer.x, at.y + window.pointer.y );
        window.movespointer = 0;
    }
}

static void grantwishes(void)
{
    ZQWISHES wishes = zq_hWindowWishes();
    if( wishes.titleset ) {
        settitle( wishes.title );
    }
    if( wishes.moveset ) {
        window.movespointer = 1;
        window.pointer = wishes.move;
    }
    movepointer();
    if( wishes.cursorset ) {
        showcursor( wishes.cursor );
    }
    if( wishes.clipset ) {
        window.keepspointer = wishes.clip;
        keeppointer( wishes.clip );
    }
}

// ---------------------------------------------------------------------------- events

// Whoever could see the program and end it can't any more. Xlib would end it by itself behind this.
static void lose(void) __attribute__((noreturn));
static void lose(void)
{
    __atomic_store_n( &islost, 1, __ATOMIC_RELEASE );
    zq_hWindowEndProgram( 1 );
    for( ;; ) {
        pause();
    }
}

static void onpointer(int x, int y, int inside)
{
    ZQPIXEL at = origin();
    zq_hWindowPointer( (ZQPIXEL){ x - at.x, y - at.y }, inside );
}

static void onbutton(const XButtonEvent *event)
{
    static const int32_t buttons[] = { [Button1] = ZQ_BUTTON_LEFT, [Button2] = ZQ_BUTTON_MIDDLE,
                                       [Button3] = ZQ_BUTTON_RIGHT };
    enum { WHEEL_UP = Button4, WHEEL_DOWN = Button5 };
    int isdown = event->type == ButtonPress;
    onpointer( event->x, event->y, 1 );
    if( event->button <= Button3 ) {
        zq_hWindowButton( buttons[event->button], isdown );
    } else if( isdown && event->button <= WHEEL_DOWN ) {
        zq_hWindowWheel( event->button == WHEEL_UP ? 1 : -1 );
    }
}

static void onevent(XEvent *event)
{
    window.awaited = event->type == window.awaited ? 0 : window.awaited;
    int iskept = zq_hX.FilterEvent( event, None );
    if( iskept && event->type != KeyPress ) {
        return;
    }
    switch( event->type ) {
    case KeyPress:         zq_hXKeyDown( &event->xkey, iskept ); break;
    case KeyRelease:       zq_hXKeyUp( &event->xkey ); break;
    case FocusIn:
    case FocusOut:
        if( window.keepspointer ) {
            keeppointer( event->type == FocusIn );
        }
        if( event->type == FocusOut ) {
            zq_hWindowFocusLost();
        }
        break;
    case MotionNotify:     onpointer( event->xmotion.x, event->xmotion.y, 1 ); break;
    case EnterNotify:      onpointer( event->xcrossing.x, event->xcrossing.y, 1 ); break;
    case LeaveNotify:      onpointer( event->xcrossing.x, event->xcrossing.y, 0 ); break;
    case ButtonPress:
    case ButtonRelease:    onbutton( &event->xbutton ); break;
    case MappingNotify:    zq_hX.RefreshKeyboardMapping( &event->xmapping ); break;
    case ConfigureNotify:
        window.width = event->xconfigure.width;
        window.height = event->xconfigure.height;
        break;
    case MapNotify:
        if( !ismanaged() ) {
            zq_hX.SetInputFocus( display, window.id, RevertToPointerRoot, CurrentTime );
        }
        break;
    case Expose:
        if( event->xexpose.count == 0 ) {
            putall();
        }
        break;
    case DestroyNotify:
        if( event->xdestroywindow.window == window.id ) {
            lose();                     // somebody else has closed it
        }
        break;
    case ClientMessage:
        if( event->xclient.message_type == atoms.protocols
            && (Atom)event->xclient.data.l[0] == atoms.deletewindow ) {
            zq_hWindowCloseClicked();
        }
        break;
    }
}

// ---------------------------------------------------------------------------- the thread

static int64_t now(void)
{
    struct timespec t;
    clock_gettime( CLOCK_MONOTONIC, &t );
    return (int64_t)t.tv_sec * SECOND + t.tv_nsec;
}

static ZQDISPLAY meetdisplay(void)
{
    if( window.id == None ) {
        monitor = zq_hXMonitor( display, ismanaged() );
    }
    const ZQBOX *place = &monitor.place;
    return (ZQDISPLAY){ place->x2 - place->x1 + 1, place->y2 - place->y1 + 1, monitor.roomwidth, monitor.roomheight,
                        monitor.rate };
}

static void refresh(void)
{
    ZQDISPLAY met = meetdisplay();
    ZQFRAME frame = zq_hFrameNext( &met );
    if( frame.screen != window.frame.screen ) {
        change( &frame );
    }
    if( window.id != None ) {
        grantwishes();
    }
    if( window.image ) {
        putchanges();
    }
}

static void hear(void)
{
    for( XEvent event; zq_hX.Pending( display ); ) {
        zq_hX.NextEvent( display, &event );
        onevent( &event );
    }
}

// Until something happens. True: the next refresh is due, or the program wants a window and there is none.
static int waitfornext(int64_t next)
{
    struct pollfd fds[] = { { .fd = ConnectionNumber( display ), .events = POLLIN },
                            { .fd = wishes, .events = POLLIN } };
    int isopen = window.id != None;
    int64_t left = next - now();
    left = left > 0 ? left : 0;
    ppoll( fds, 2, isopen ? &(struct timespec){ left / SECOND, left % SECOND } : NULL, NULL );
    eventfd_t count;
    int iswished = fds[1].revents && eventfd_read( wishes, &count ) == 0;
    return isopen ? now() >= next : iswished;
}

static void run(void *unused)
{
    (void)unused;
    int64_t next = now();
    for( int isdue = 1; !__atomic_load_n( &ending, __ATOMIC_ACQUIRE ); isdue = waitfornext( next ) ) {
        if( isdue ) {
            refresh();
            next += SECOND / monitor.rate;
            next = next > now() ? next : now();
        }
        hear();
    }
    dropimage();
    zq_hX.CloseDisplay( display );
    eventfd_write( gone, 1 );
}

// ---------------------------------------------------------------------------- its start and end

static XIOErrorHandler otherlost;       // of a program that uses Xlib itself

// False: nobody else hears of it.
static Bool onerror(Display *on, XErrorEvent *event, xError *wire)
{
    (void)on, (void)event, (void)wire;
    haserror = 1;
    return False;
}

// XSetErrorHandler would ask for those of all displays in the program. It can't be given back behind somebody who has
// done the same since, such as another library.
static void hearerrors(void)
{
    enum { FIRST = 1, END = 256 };
    for( int code = FIRST; code < END; code++ ) {
        zq_hX.ESetWireToError( display, code, onerror );
    }
}

static int onlost(Display *on)
{
    if( on != display ) {
        return otherlost( on );
    }
    lose();
    return 0;
}

static int choosevisual(void)
{
    enum { USUAL = 24 };                // bits of a pixel
    int screen = DefaultScreen( display );
    return zq_hX.MatchVisualInfo( display, screen, USUAL, TrueColor, &visual )
        || zq_hX.MatchVisualInfo( display, screen, DefaultDepth( display, screen ), TrueColor, &visual );
}

static void nameatoms(void)
{
    atoms.deletewindow = zq_hX.InternAtom( display, "WM_DELETE_WINDOW", False );
    atoms.protocols = zq_hX.InternAtom( display, "WM_PROTOCOLS", False );
    atoms.name = zq_hX.InternAtom( display, "_NET_WM_NAME", False );
    atoms.utf8 = zq_hX.InternAtom( display, "UTF8_STRING", False );
    atoms.state = zq_hX.InternAtom( display, "_NET_WM_STATE", False );
    atoms.fullscreen = zq_hX.InternAtom( display, "_NET_WM_STATE_FULLSCREEN", False );
    char manager[sizeof "WM_S" + ZQ_NUMBER_MAX] = "WM_S";
    zq_hFormatInt( manager + strlen( manager ), DefaultScreen( display ) );
    atoms.managed = zq_hX.InternAtom( display, manager, False );
}

static int opendisplay(void)
{
    const char *name = getenv( "DISPLAY" );
    if( !name || !*name || !zq_hXLoad() ) {
        return 0;
    }
    zq_hX.InitThreads();                // the program may use Xlib, too
    display = zq_hX.OpenDisplay( NULL );
    if( !display ) {
        return 0;
    }
    if( !choosevisual() ) {
        zq_hX.CloseDisplay( display );
        return 0;
    }
    hearerrors();
    otherlost = zq_hX.SetIOErrorHandler( onlost );
    colormap = zq_hX.CreateColormap( display, DefaultRootWindow( display ), visual.visual, AllocNone );
    nameatoms();
    zq_hXKeysStart( display );
    // Not in the thread: while a library of the program is unloaded, no other thread can load one.
    canshare = zq_hXShmLoad() && zq_hXShm.ShmQueryExtension( display );
    return 1;
}

// Signals are for the program's own threads.
static int startthread(void)
{
    sigset_t all, before;
    sigfillset( &all );
    pthread_sigmask( SIG_SETMASK, &all, &before );
    thread = zq_hThreadStart( run, NULL, 0 );
    pthread_sigmask( SIG_SETMASK, &before, NULL );
    return thread != NULL;
}

int zq_hSysWindowStart(ZQDISPLAY *found)
{
    zq_hStreamsHold();
    if( !opendisplay() ) {
        return 0;
    }
    *found = meetdisplay();
    wishes = eventfd( 0, EFD_CLOEXEC );
    gone = eventfd( 0, EFD_CLOEXEC );
    return wishes >= 0 && gone >= 0 && startthread();
}

void zq_hSysWindowWake(void)
{
    eventfd_write( wishes, 1 );
}

// To the program, which may have set another handler since
static void giveback(void)
{
    XIOErrorHandler lost = zq_hX.SetIOErrorHandler( otherlost );
    if( lost != onlost ) {
        zq_hX.SetIOErrorHandler( lost );
    }
    if( !zq_hProgram.argv ) {           // a library; at its own end, a program's threads may still wish for something
        close( wishes );
        close( gone );
    }
}

// A library that is unloaded takes the thread's code with it, to the last instruction.
void zq_hSysWindowEnd(void)
{
    enum { PATIENCE = 1000 };           // milliseconds, for a display that does not answer
    __atomic_store_n( &ending, 1, __ATOMIC_RELEASE );
    zq_hSysWindowWake();
    if( !__atomic_load_n( &islost, __ATOMIC_ACQUIRE )
        && poll( &(struct pollfd){ .fd = gone, .events = POLLIN }, 1, PATIENCE ) > 0 ) {
        zq_ThreadWait( thread );
        giveback();
    }
}
