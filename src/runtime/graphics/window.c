// The window's picture: a copy of the visible page, which is compared with it at each refresh of the display. So no
// drawing routine knows about the window, and SCREENPTR needs no word from the program.
//
// Programs clear and draw on the page that everybody sees. Whoever reads it by the clock alone sees the half of it
// now and then. So it is copied by the program's own thread, where it waits or asks for keys (zq_hMoment), or by the
// window's while the program can't be drawing. Only of programs that give no such sign is it taken at any moment.
#include <stdlib.h>
#include "console/keys.h"
#include "graphics/window.h"
#include "threads/lock.h"

const char *zq_hWindowDriver(void)
{
    return zq_hWindow ? zq_hSysWindowDriver : NULL;
}

static ZQLOCK lock;                     // of the screen, for the window's thread, and of all below

enum { CLOCK_RATE = 60 };
enum { PATIENCE = 6 };                  // so long without a sign, and a weaker one counts
static uint32_t ticks = PATIENCE;       // of the clock; there has been no sign yet
static uint32_t turn;                   // counts refreshes

static struct {
    int      locked;                    // by SCREENLOCK
    uint32_t unlocked;                  // when SCREENUNLOCK was last
    const ZQTHREAD *resting;            // the thread that draws, while it waits
    uint32_t moments[ZQ_MOMENTS];       // when each was last
} program;

// While "wanted" is set, whoever knows the page to be complete may renew the copy. Otherwise it is the window's
// thread's, which draws what has changed.
static int wanted;
static struct {
    uint32_t screen;                    // which one it belongs to
    int32_t  width, height, bytes, pitch;
    uint8_t *page;
    uint8_t *changed;                   // a flag for each row
    int32_t  next;                      // the row to draw next
    uint32_t still;                     // so many comparisons have found no change
    uint32_t palette[ZQ_PALETTE_SIZE];
    ZQFRAME  frame;
    ZQBOX    place;                     // of the picture in the window
    uint32_t *colors;                   // room for a row of it
    uint32_t (*sums)[3];                // room for a row in the window
} copy;

uint32_t zq_hWindowTurn(void)
{
    return __atomic_load_n( &turn, __ATOMIC_RELAXED );
}

uint32_t zq_hWindowClock(void)
{
    return __atomic_load_n( &ticks, __ATOMIC_RELAXED );
}

// A refresh. With the lock
static void countturn(int32_t rate)
{
    static int32_t behind;
    rate = rate > 0 ? rate : CLOCK_RATE;
    behind += CLOCK_RATE;
    __atomic_add_fetch( &ticks, (uint32_t)(behind / rate), __ATOMIC_RELAXED );
    __atomic_add_fetch( &turn, 1, __ATOMIC_RELAXED );
    behind %= rate;
}

static int iswanted(void)
{
    return __atomic_load_n( &wanted, __ATOMIC_ACQUIRE );
}

static void setwanted(int iswanted)
{
    __atomic_store_n( &wanted, iswanted, __ATOMIC_RELEASE );
}

// ---------------------------------------------------------------------------- the end that the window asks for

static struct {
    int     iswanted;
    int32_t code;
} end;

static int isendwanted(void)
{
    return __atomic_load_n( &end.iswanted, __ATOMIC_RELAXED );
}

// Once, for whoever is first: the program's thread or the window's
static int takeend(void)
{
    return isendwanted() && __atomic_exchange_n( &end.iswanted, 0, __ATOMIC_ACQUIRE );
}

// The program's first thread comes by: it ends the program as END does, with all destructors.
static void endifwanted(void)
{
    int isfirst = !zq_hThread()->start;
    if( isfirst && takeend() ) {
        zq_End( end.code );
    }
}

void zq_hWindowEndProgram(int32_t code)
{
    enum { LONGEST = 500, NAP = 5 };    // milliseconds, for a program that neither waits nor asks for anything
    end.code = code;
    __atomic_store_n( &end.iswanted, 1, __ATOMIC_RELEASE );
    zq_hKeyTyped( ZQ_KEY_CLOSE, 0 );    // ends its wait for one
    for( int passed = 0; passed < LONGEST && isendwanted(); passed += NAP ) {
        zq_hSysSleep( NAP );
    }
    if( takeend() ) {
        zq_hEndAmid( code );
    }
}

// ---------------------------------------------------------------------------- taking the picture

// With the lock
static void take(void)
{
    if( !copy.page || copy.screen != zq_hGfx.number || program.locked ) {
        return;
    }
    int allchanged = copy.bytes == 1 && memcmp( copy.palette, zq_hGfx.palette, sizeof copy.palette ) != 0;
    if( allchanged ) {
        memcpy( copy.palette, zq_hGfx.palette, sizeof copy.palette );
    }
    copy.still = allchanged ? 0 : copy.still + 1;
    const uint8_t *page = zq_hGfxPage( zq_hGfx.visible );
    size_t rowsize = (size_t)copy.pitch;
    for( int32_t y = 0; y < copy.height; y++ ) {
        size_t at = (size_t)y * rowsize;
        int differs = memcmp( copy.page + at, page + at, rowsize ) != 0;
        if( differs ) {
            memcpy( copy.page + at, page + at, rowsize );
            copy.still = 0;
        }
        copy.changed[y] |= (uint8_t)(differs || allchanged);
    }
    setwanted( 0 );
}

static int isrecent(uint32_t when)
{
    return zq_hWindowClock() - when < PATIENCE;
}

// Others may wait and ask while the picture is half done.
static int isdrawer(const ZQTHREAD *thread)
{
    return thread && (!zq_hGfx.drawer || zq_hGfx.drawer == thread);
}

// Does the program draw elsewhere now, or not at all? One that has long given no sign is not waited for.
static int iscomplete(void)
{
    if( isdrawer( program.resting ) || zq_hGfx.active != zq_hGfx.visible || isrecent( program.unlocked ) ) {
        return 1;
    }
    for( int i = 0; i < ZQ_MOMENTS; i++ ) {
        if( isrecent( program.moments[i] ) ) {
            return 0;
        }
    }
    return 1;
}

// What has long been the same is seldom looked at: it costs most of what a resting window does.
static int isworthwhile(void)
{
    enum { STILL = 30, SELDOM = 4 };
    return copy.still < STILL || zq_hWindowTurn() % SELDOM == 0;
}

static void moment(ZQMOMENT now)
{
    endifwanted();
    if( !isdrawer( zq_hThread() ) ) {
        return;
    }
    program.moments[now] = zq_hWindowClock();
    if( !iswanted() || isrecent( program.unlocked ) ) {
        return;
    }
    for( int stronger = 0; stronger < (int)now; stronger++ ) {
        if( isrecent( program.moments[stronger] ) ) {
            return;
        }
    }
    zq_hLock( &lock );
    if( iswanted() ) {
        take();
    }
    zq_hUnlock( &lock );
}

static void rest(int begins)
{
    const ZQTHREAD *thread = zq_hThread();
    if( begins ) {
        moment( ZQ_MOMENT_WAITS );
    }
    zq_hLock( &lock );
    if( begins ? isdrawer( thread ) : program.resting == thread ) {
        program.resting = begins ? thread : NULL;
        program.moments[ZQ_MOMENT_WAITS] = zq_hWindowClock();
    }
    zq_hUnlock( &lock );
    endifwanted();
}

void zq_hPictureHold(void)
{
    zq_hLock( &lock );
}

void zq_hPictureRelease(void)
{
    zq_hUnlock( &lock );
}

void ZQCALL zq_GfxLock(void)
{
    zq_hLock( &lock );
    program.locked = 1;
    zq_hUnlock( &lock );
}

// A game holds the screen nearly all the time, and the window's thread would seldom find it free: so the picture that
// it waits for is taken here.
void ZQCALL zq_GfxUnlock(int32_t first, int32_t last)
{
    (void)first;
    (void)last;
    zq_hLock( &lock );
    program.locked = 0;
    program.unlocked = zq_hWindowClock();
    if( iswanted() ) {
        take();
    }
    zq_hUnlock( &lock );
    zq_hGiveTurn( ZQ_EFFORT_TURN );
}

// ---------------------------------------------------------------------------- the picture's place in the window

typedef struct {
    int32_t width, height;
} SIZE;

// Where the picture of a mode is more than twice as wide as high, the displays of its time had pixels twice as high.
static SIZE shape(void)
{
    int32_t pixelheight = (int32_t)(1 / zq_hGfx.aspect + 0.5);
    return (SIZE){ zq_hGfx.width, zq_hGfx.height * (pixelheight > 1 ? pixelheight : 1) };
}

static SIZE shrunk(SIZE picture, SIZE room)
{
    double factor = (double)room.width / picture.width, other = (double)room.height / picture.height;
    factor = other < factor ? other : factor;
    SIZE size = { (int32_t)(picture.width * factor), (int32_t)(picture.height * factor) };
    return (SIZE){ size.width > 0 ? size.width : 1, size.height > 0 ? size.height : 1 };
}

// Whole multiples are sharp. In a window, a picture has a third of the display's height at least.
static SIZE enlarged(const ZQDISPLAY *display)
{
    enum { PART_OF_DISPLAY = 3 };
    int32_t fullscreen = zq_hGfx.fullscreen;
    SIZE picture = shape();
    if( display->width == 0 ) {
        return picture;
    }
    SIZE room = fullscreen ? (SIZE){ display->width, display->height }
                           : (SIZE){ display->roomwidth, display->roomheight };
    int32_t most = room.width / picture.width, other = room.height / picture.height;
    most = other < most ? other : most;
    if( most == 0 ) {
        return shrunk( picture, room );
    }
    int32_t times = fullscreen ? most : 1;
    while( times < most && picture.height * times * PART_OF_DISPLAY < display->height ) {
        times++;
    }
    return (SIZE){ picture.width * times, picture.height * times };
}

ZQPIXEL zq_hPictureToWindow(ZQPIXEL at)
{
    SIZE place = { copy.place.x2 - copy.place.x1 + 1, copy.place.y2 - copy.place.y1 + 1 };
    if( copy.width == 0 ) {
        return at;
    }
    // The middle of the pixel
    return (ZQPIXEL){ copy.place.x1 + (int32_t)((2 * (int64_t)at.x + 1) * place.width / (2 * copy.width)),
                      copy.place.y1 + (int32_t)((2 * (int64_t)at.y + 1) * place.height / (2 * copy.height)) };
}

ZQPIXEL zq_hWindowToPicture(ZQPIXEL at)
{
    if( copy.width == 0 || !zq_hBoxHolds( &copy.place, at.x, at.y ) ) {
        return (ZQPIXEL){ -1, -1 };
    }
    SIZE place = { copy.place.x2 - copy.place.x1 + 1, copy.place.y2 - copy.place.y1 + 1 };
    return (ZQPIXEL){ (int32_t)((int64_t)(at.x - copy.place.x1) * copy.width / place.width),
                      (int32_t)((int64_t)(at.y - copy.place.y1) * copy.height / place.height) };
}

// ---------------------------------------------------------------------------- the window's side

static void dropcopy(void)
{
    free( copy.page );
    free( copy.changed );
    free( copy.colors );
    free( copy.sums );
    copy.page = copy.changed = NULL;
    copy.colors = NULL;
    copy.sums = NULL;
}

// Another screen. With the lock
static void fit(const ZQDISPLAY *display)
{
    dropcopy();
    copy.screen = zq_hGfx.number;
    copy.width = zq_hGfx.width;
    copy.height = zq_hGfx.height;
    copy.bytes = zq_hGfx.bytes;
    copy.pitch = zq_hGfx.pitch;
    copy.frame = (ZQFRAME){ .screen = copy.screen, .fullscreen = zq_hGfx.fullscreen };
    copy.next = 0;
    setwanted( 1 );
    if( copy.width == 0 ) {
        return;
    }
    SIZE size = enlarged( display );
    int isfilled = zq_hGfx.fullscreen && display->width > 0;
    copy.frame.width = isfilled ? display->width : size.width;
    copy.frame.height = isfilled ? display->height : size.height;
    copy.place.x1 = (copy.frame.width - size.width) / 2;
    copy.place.y1 = (copy.frame.height - size.height) / 2;
    copy.place.x2 = copy.place.x1 + size.width - 1;
    copy.place.y2 = copy.place.y1 + size.height - 1;

    copy.page = calloc( (size_t)copy.pitch, (size_t)copy.height );
    copy.changed = malloc( (size_t)copy.height );
    copy.colors = malloc( (size_t)copy.width * sizeof *copy.colors );
    copy.sums = malloc( (size_t)size.width * sizeof *copy.sums );
    if( !copy.page || !copy.changed || !copy.colors || !copy.sums ) {
        dropcopy();                     // the window stays black, and the program goes on
        return;
    }
    memset( copy.changed, 1, (size_t)copy.height );
    memcpy( copy.palette, zq_hGfx.palette, sizeof copy.palette );
}

ZQFRAME zq_hFrameNext(const ZQDISPLAY *display)
{
    zq_hLock( &lock );
    countturn( display->rate );
    if( copy.screen != zq_hGfx.number ) {
        fit( display );
    }
    if( iswanted() && iscomplete() && isworthwhile() ) {
        take();
    }
    ZQFRAME frame = copy.frame;
    zq_hUnlock( &lock );
    return frame;
}

static void readcolors(int32_t y)
{
    const uint8_t *row = copy.page + (size_t)y * (size_t)copy.pitch;
    for( int32_t x = 0; x < copy.width; x++ ) {
        uint32_t pixel = zq_hPixelRead( row + (size_t)x * (size_t)copy.bytes, copy.bytes );
        copy.colors[x] = copy.bytes == 1 ? copy.palette[pixel] : copy.bytes == 2 ? zq_hUnpack565( pixel ) : pixel;
    }
}

static void enlargerow(uint32_t *to, int32_t y, int32_t width)
{
    int32_t times = width / copy.width;
    readcolors( y );
    if( times == 1 ) {
        memcpy( to, copy.colors, (size_t)width * sizeof *to );
        return;
    }
    for( int32_t x = 0; x < copy.width; x++ ) {
        for( int32_t i = 0; i < times; i++ ) {
            *to++ = copy.colors[x];
        }
    }
}

// Each pixel is the mean of those that it stands for: thin lines stay visible.
static void shrinkrow(uint32_t *to, int32_t from, int32_t end, int32_t width)
{
    memset( copy.sums, 0, (size_t)width * sizeof *copy.sums );
    for( int32_t y = from; y < end; y++ ) {
        readcolors( y );
        for( int32_t x = 0; x < copy.width; x++ ) {
            uint32_t *sum = copy.sums[(int64_t)x * width / copy.width], color = copy.colors[x];
            sum[0] += color >> 16 & 255;
            sum[1] += color >> 8 & 255;
            sum[2] += color & 255;
        }
    }
    for( int32_t i = 0; i < width; i++ ) {
        int64_t first = ((int64_t)i * copy.width + width - 1) / width;
        int64_t behind = ((int64_t)(i + 1) * copy.width + width - 1) / width;
        uint32_t count = (uint32_t)((behind - first) * (end - from)), *sum = copy.sums[i];
        to[i] = count > 0 ? sum[0] / count << 16 | sum[1] / count << 8 | sum[2] / count : 0;
    }
}

// The window's rows that show these of the picture
static ZQBOX drawrows(uint32_t *image, int32_t rowpixels, int32_t first, int32_t end)
{
    int32_t width = copy.place.x2 - copy.place.x1 + 1, height = copy.place.y2 - copy.place.y1 + 1;
    int32_t row = (int32_t)((int64_t)first * height / copy.height);
    int32_t behind = (int32_t)(((int64_t)end * height + copy.height - 1) / copy.height);
    ZQBOX drawn = { copy.place.x1, copy.place.y1 + row, copy.place.x2, copy.place.y1 + behind - 1 };
    for( int32_t drawnfrom = -1; row < behind; row++ ) {
        int32_t from = (int32_t)((int64_t)row * copy.height / height);
        uint32_t *to = image + (ptrdiff_t)(copy.place.y1 + row) * rowpixels + copy.place.x1;
        if( width < copy.width ) {
            int32_t next = (int32_t)((int64_t)(row + 1) * copy.height / height);
            shrinkrow( to, from, next > from ? next : from + 1, width );
        } else if( from == drawnfrom ) {
            memcpy( to, to - rowpixels, (size_t)width * sizeof *to );
        } else {
            enlargerow( to, from, width );
        }
        drawnfrom = from;
    }
    return drawn;
}

ZQBOX zq_hFramePart(uint32_t *image, int32_t rowpixels)
{
    static const ZQBOX nothing = { 0, 0, -1, -1 };
    if( iswanted() ) {
        return nothing;
    }
    while( copy.next < copy.height && !copy.changed[copy.next] ) {
        copy.next++;
    }
    int32_t first = copy.next;
    if( first == copy.height ) {
        copy.next = 0;
        setwanted( 1 );
        return nothing;
    }
    while( copy.next < copy.height && copy.changed[copy.next] ) {
        copy.changed[copy.next++] = 0;
    }
    return drawrows( image, rowpixels, first, copy.next );
}

// ---------------------------------------------------------------------------- opening and closing

static const ZQWINDOW window = { moment, rest, zq_hWindowHeld, zq_hWindowMouse, zq_hWindowSetMouse };

// A display that is not there will not come: one question is enough.
static enum { UNKNOWN, RUNNING, NO_DISPLAY } thread;
static ZQDISPLAY found;                 // at its start

static int isrunning(void)
{
    if( thread == UNKNOWN ) {
        thread = zq_hSysWindowStart( &found ) ? RUNNING : NO_DISPLAY;
    }
    return thread == RUNNING;
}

ZQDISPLAY zq_hWindowDisplay(void)
{
    return isrunning() ? found : (ZQDISPLAY){ 0 };
}

void zq_hWindowOpen(void)
{
    program.locked = 0;
    if( isrunning() ) {
        zq_hWindowInputStart();
        zq_hWindow = &window;
        zq_hSysWindowWake();
    }
}

void zq_hWindowClose(void)
{
    if( zq_hWindow ) {
        zq_hWindow = NULL;
        zq_hWindowInputStart();
        zq_hSysWindowWake();
    }
}

// The last destructors but the library's own see the window still. It goes before the system's libraries unload,
// which the thread uses.
enum { NEARLY_LAST = 102 };
__attribute__((destructor(NEARLY_LAST))) static void closeatend(void)
{
    if( thread == RUNNING ) {
        zq_hLockLeave( &lock );         // an error may have come in the middle
        zq_hSysWindowEnd();
        thread = NO_DISPLAY;
        zq_hWindow = NULL;
    }
}

void zq_hWindowSync(void)
{
    enum { LONGEST = 50 };              // milliseconds: the display may have gone
    if( !zq_hWindow ) {
        return;
    }
    rest( 1 );
    uint32_t now = zq_hWindowTurn();
    for( int naps = 0; naps < LONGEST && zq_hWindowTurn() == now; naps++ ) {
        zq_hSysSleep( 1 );
    }
    rest( 0 );
}
