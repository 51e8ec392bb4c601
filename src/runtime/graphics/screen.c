// SCREEN and SCREENRES: opens the screen in memory, and answers questions about it.
#include <stdio.h>
#include <stdlib.h>
#include "console/console.h"
#include "graphics/gfx.h"
#include "graphics/window.h"

// Opens and closes the screen, a block of memory with all its pages, and records its form in
// zq_hGfx, which the rest of the graphics code reads. SCREEN takes its values from the table of
// modes and SCREENRES from its arguments; both end in openscreen, which checks and allocates
// before it gives up the old screen. A zq_hGfx.memory of NULL means that no screen is open.
// Changes to what is shown stand between zq_hPictureHold and zq_hPictureRelease. The other
// functions choose or copy pages and answer questions from the same state.
typedef struct {
    int32_t       mode;
    int32_t       width, height;
    int32_t       depth;
    int32_t       pages;
    int32_t       cellheight;           // of a character
    ZQPALETTEKIND palette;
} MODE;

// Depths below 8 still take a whole byte for each pixel in memory; here depth only limits the
// colours.
static const MODE modes[] = {
    {  1, 320, 200, 2, 1,  8, ZQ_PALETTE_16 },
    {  2, 640, 200, 1, 1,  8, ZQ_PALETTE_16 },
    {  7, 320, 200, 4, 8,  8, ZQ_PALETTE_16 },
    {  8, 640, 200, 4, 4,  8, ZQ_PALETTE_16 },
    {  9, 640, 350, 4, 2, 14, ZQ_PALETTE_64 },
    { 11, 640, 480, 1, 1, 16, ZQ_PALETTE_RGB },
    { 12, 640, 480, 4, 1, 16, ZQ_PALETTE_RGB },
    { 13, 320, 200, 8, 1,  8, ZQ_PALETTE_RGB },
};

enum { MODES = sizeof modes / sizeof *modes };

// ---------------------------------------------------------------------------- opening and closing

static void closescreen(void)
{
    // The memory goes first, since the next line clears the only pointer to it. With no screen
    // open this is free( NULL ), which does nothing.
    free( zq_hGfx.memory );
    zq_hGfx = (ZQGFX){ 0 };
    zq_hScreen = NULL;
}

int32_t zq_hGfxDepth(int32_t depth)
{
    // 15 is stored like 16, and 24 like 32. The 0 for any other depth makes openscreen refuse it,
    // and ends the list of zq_GfxScreenList.
    switch( depth ) {
    case 1: case 2: case 4: case 8: return depth;
    case 15: case 16:               return 16;
    case 24: case 32:               return 32;
    default:                        return 0;
    }
}

static void firstcolors(void)
{
    enum { BRIGHTEST = 15 };
    if( zq_hGfx.bytes > 1 ) {
        zq_hGfx.foreground = UINT32_MAX;
        zq_hGfx.background = (uint32_t)ZQ_OPAQUE;
        return;
    }
    // The highest index of the depth, but no more than 15: depth 1 draws with 1, depth 2 with 3,
    // and depth 8 with 15 instead of 255.
    uint32_t last = (1u << zq_hGfx.depth) - 1;
    zq_hGfx.foreground = last < BRIGHTEST ? last : BRIGHTEST;
    zq_hGfx.background = 0;
}

// SCREEN's flags
enum { FULLSCREEN = 1 };

// Who does not check errors would look for a window in vain, and wait for a key that nobody can press there. All that
// fails behind the first error follows from it.
int32_t zq_hGfxRefuse(const char *why)
{
    static int istold;
    // Only the first refusal is written, and only for a program that does not check errors. The
    // error itself is set each time.
    if( !zq_hProgram.checkserrors && !istold ) {
        istold = 1;
        // What the program has printed so far should stand before the message.
        zq_hFlushConsole();
        fprintf( stderr, "SCREEN: %s" ZQ_EOL, why );
    }
    return zq_hError( ZQ_ERR_ARGUMENT );
}

static int32_t openscreen(const MODE *mode, double aspect, int32_t flags, int32_t rate)
{
    // Counts the screens, so that each one gets a number of its own, beginning with 1.
    static uint32_t opened;
    enum { SIDE_MAX = 32767, PAGES_MAX = 256 };
    // Bytes are rounded up: depth 4 gives 1, 16 gives 2 and 32 gives 4.
    int32_t depth = zq_hGfxDepth( mode->depth ), bytes = (depth + 7) / 8;
    if( depth == 0 || mode->width < 1 || mode->height < 1 || mode->width > SIDE_MAX
        || mode->height > SIDE_MAX || mode->pages < 1 || mode->pages > PAGES_MAX ) {
        return zq_hGfxRefuse( "no picture has this size, depth or number of pages" );
    }
    // The first factor is widened so that the whole product is made in 64 bits. At the limits
    // above it is about 1.1 * 10^12, too much for 32 bits but far from overflowing 64.
    uint64_t size = (uint64_t)mode->width * bytes * mode->height * mode->pages;
    // Where addresses are short, the size could lose its upper bits in the conversion to size_t;
    // this test comes before it.
    uint8_t *memory = size <= PTRDIFF_MAX ? calloc( (size_t)size, 1 ) : NULL;
    if( !memory ) {
        // The old screen is still open and unchanged here, as it is after a refusal above.
        return zq_hError( ZQ_ERR_MEMORY );
    }
    zq_hFlushConsole();
    // Held until the new picture is complete, because in between the old memory is freed and the
    // new pages are not filled yet.
    zq_hPictureHold();
    closescreen();
    // What is not named here becomes 0, so a new screen draws on page 0 and shows page 0. Negative
    // flags ask for nothing, though -1 would have the bit of FULLSCREEN set.
    zq_hGfx = (ZQGFX){
        .memory = memory, .number = ++opened, .fullscreen = flags > 0 && flags & FULLSCREEN, .mode = mode->mode,
        .width = mode->width, .height = mode->height, .depth = depth, .bytes = bytes, .pitch = mode->width * bytes,
        .pages = mode->pages, .rate = rate, .aspect = aspect,
    };
    firstcolors();
    // Must follow the assignment above: the palette is filled according to the new depth and
    // memory.
    zq_hPaletteStart( mode->palette );
    // calloc has left zeros. For palette indexes that is the background already, but larger pixels
    // need the opaque bits of their background colour.
    for( int32_t page = 0; bytes > 1 && page < mode->pages; page++ ) {
        ZQSURFACE s = zq_hGfxPageSurface( page );
        zq_hGfxFill( &s, s.clip, zq_hBackground( &s ) );
    }
    zq_hGfxResetView();
    zq_hGfxTextStart( mode->cellheight );
    zq_hPictureRelease();
    zq_hWindowOpen();
    return ZQ_OK;
}

// Where old monitors filled 4 by 3 with other numbers of pixels, circles are flat ones in memory.
static double aspectof(const MODE *mode)
{
    // 320 by 200 gives 800 / 960, about 0.83; 640 by 480 gives 1, where circles stay round.
    return 4.0 * mode->height / (3.0 * mode->width);
}

static int32_t openmode(int32_t number, int32_t depth, int32_t pages, int32_t flags, int32_t rate)
{
    // Mode 0 only closes the screen, and the other arguments are ignored. It succeeds even if none
    // is open.
    if( number == 0 ) {
        zq_hPictureHold();
        closescreen();
        zq_hPictureRelease();
        zq_hWindowClose();
        return ZQ_OK;
    }
    for( int i = 0; i < MODES; i++ ) {
        if( modes[i].mode == number ) {
            // A copy, so that the program's depth and pages change this screen and not the table.
            MODE mode = modes[i];
            mode.depth = depth > 8 ? depth : mode.depth;    // 8 stands for "not given"
            mode.pages = pages > 0 ? pages : mode.pages;
            return openscreen( &mode, aspectof( &mode ), flags, rate );
        }
    }
    return zq_hGfxRefuse( "there is no such mode" );
}

int32_t ZQCALL zq_GfxScreen(int32_t mode, int32_t depth, int32_t pages, int32_t flags, int32_t rate)
{
    return openmode( mode, depth, pages, flags, rate );
}

int32_t ZQCALL zq_GfxScreenRes(int32_t width, int32_t height, int32_t depth, int32_t pages, int32_t flags,
                               int32_t rate)
{
    // The mode number is left at 0, which no entry of the table has, so zq_GfxScreenQB never takes
    // this screen for one of its modes.
    MODE mode = { .width = width, .height = height, .depth = depth, .pages = pages,
                  .cellheight = ZQ_GLYPH_HEIGHT, .palette = ZQ_PALETTE_RGB };
    return openscreen( &mode, 1, flags, rate );
}

// ---------------------------------------------------------------------------- pages

static int ispage(int32_t page)
{
    // Without a screen there are 0 pages, so no number passes. The functions below need no other
    // test for an open screen.
    return page >= 0 && page < zq_hGfx.pages;
}

// -1 leaves a page as it is; -1 and -1 ask for both.
int32_t ZQCDECL zq_GfxPageSet(int32_t active, int32_t visible)
{
    int32_t newactive = active == -1 ? zq_hGfx.active : active;
    int32_t newvisible = visible == -1 ? zq_hGfx.visible : visible;
    // Both are checked before either is set, so an error leaves both pages as they were.
    if( !ispage( newactive ) || !ispage( newvisible ) ) {
        return zq_hError( ZQ_ERR_ARGUMENT );
    }
    // If both arguments are -1, the assignments below change nothing, and this pair of page
    // numbers is the answer.
    int32_t previous = (int32_t)zq_hPair( zq_hGfx.active, zq_hGfx.visible );
    zq_hPictureHold();
    zq_hGfx.active = newactive;
    zq_hGfx.visible = newvisible;
    zq_hPictureRelease();
    return active == -1 && visible == -1 ? previous : ZQ_OK;
}

// Without numbers, what was drawn becomes visible.
int32_t ZQCALL zq_GfxFlip(int32_t from, int32_t to)
{
    from = from == -1 ? zq_hGfx.active : from;
    to = to == -1 ? zq_hGfx.visible : to;
    if( !ispage( from ) || !ispage( to ) ) {
        return zq_hError( ZQ_ERR_ARGUMENT );
    }
    // memcpy must not copy a page onto itself, and there would be nothing to do. The pages are
    // copied, not exchanged: the source and both page numbers stay.
    if( from != to ) {
        zq_hPictureHold();
        memcpy( zq_hGfxPage( to ), zq_hGfxPage( from ), zq_hGfxPageSize() );
        zq_hPictureRelease();
    }
    return ZQ_OK;
}

// The mode that is there already, with another page: what has been drawn stays.
int32_t ZQCALL zq_GfxScreenQB(int32_t mode, int32_t active, int32_t visible)
{
    // Page numbers do not count with mode 0, which leaves no pages to choose.
    int haspages = mode != 0 && (active != -1 || visible != -1);
    int isopen = haspages && mode == zq_hGfx.mode;
    // Without page numbers, even the current mode is opened again, which clears it. The zeros ask
    // for the depth and pages of the table.
    int32_t error = isopen ? ZQ_OK : openmode( mode, 0, 0, 0, 0 );
    // Set after opening, because openscreen clears the whole of zq_hGfx. After mode 0 there is no
    // memory, and it becomes 0.
    zq_hGfx.classic = zq_hGfx.memory != NULL;
    return haspages && error == ZQ_OK ? zq_GfxPageSet( active, visible ) : error;
}

void *ZQCALL zq_GfxScreenPtr(void)
{
    if( !zq_hGfx.memory ) {
        return NULL;
    }
    zq_hGfxDraws();
    return zq_hGfxPage( zq_hGfx.active );
}

void ZQCALL zq_GfxSetWindowTitle(const ZQSTRING *text)
{
    zq_hWindowTitle( zq_hText( text ) );
    // Only now, as the title has been read from the text, which may be a temporary one.
    ZQ_FREETEMP( text );
}

// ---------------------------------------------------------------------------- questions

// A driver text that the program left out is somebody's "", not to be written to.
static void answerdriver(ZQSTRING *driver)
{
    if( !(driver->size & ZQ_STR_BORROWED) ) {
        const char *name = zq_hWindowDriver();
        // A screen that has no window driver is called "memory"; with neither, the answer is
        // empty.
        name = name ? name : zq_hGfx.memory ? "memory" : "";
        zq_StrAssign( driver, ZQ_SIZE_STRING, name, ZQ_SIZE_UNKNOWN, 0 );
    }
    ZQ_FREETEMP( driver );
}

typedef struct {
    int32_t width, height, depth, bytes, pitch, rate;
} INFO;

// Before SCREEN, a program asks for the display's size to fit its picture to it.
static INFO getinfo(void)
{
    enum { DEPTH = 32 };
    if( zq_hGfx.memory ) {
        return (INFO){ zq_hGfx.width, zq_hGfx.height, zq_hGfx.depth, zq_hGfx.bytes, zq_hGfx.pitch, zq_hGfx.rate };
    }
    ZQDISPLAY display = zq_hWindowDisplay();
    // A width of 0 means that no display was found, and then depth and bytes are 0 as well. The
    // pitch is 0 in any case, since there is no picture memory yet.
    int32_t depth = display.width > 0 ? DEPTH : 0;
    return (INFO){ display.width, display.height, depth, depth / 8, 0, display.rate };
}

// All six numbers are written without a test, so the caller must give a place for each.
#define SCREENINFO( SUFFIX, TYPE )                                                          \
    void ZQCALL zq_GfxScreenInfo##SUFFIX( TYPE *width, TYPE *height, TYPE *depth, TYPE *bytes, \
                                          TYPE *pitch, TYPE *rate, ZQSTRING *driver )       \
    {                                                                                       \
        INFO info = getinfo();                                                              \
        *width = info.width;                                                                \
        *height = info.height;                                                              \
        *depth = info.depth;                                                                \
        *bytes = info.bytes;                                                                \
        *pitch = info.pitch;                                                                \
        *rate = info.rate;                                                                  \
        answerdriver( driver );                                                             \
    }

SCREENINFO( 32, int32_t )
SCREENINFO( 64, ZQLONGINT )

// A depth begins the list, 0 goes on; 0 is also the end. The width stands in the high 16 bits.
int32_t ZQCALL zq_GfxScreenList(int32_t depth)
{
    static const uint16_t sizes[][2] = {
        { 320, 200 }, { 320, 240 }, { 400, 300 }, { 512, 384 }, { 640, 400 }, { 640, 480 },
        { 800, 600 }, { 1024, 768 }, { 1280, 720 }, { 1280, 1024 }, { 1920, 1080 },
    };
    // Kept from call to call, and shared by all callers. It starts at the end, so asking for the
    // next size before giving a depth returns 0.
    static size_t next = sizeof sizes / sizeof *sizes;
    if( depth != 0 ) {
        // The sizes are the same for each depth that exists; any other depth gives an empty list.
        next = zq_hGfxDepth( depth ) ? 0 : sizeof sizes / sizeof *sizes;
    }
    if( next == sizeof sizes / sizeof *sizes ) {
        return 0;
    }
    const uint16_t *size = sizes[next++];
    // 320 by 200, for example, is returned as 320 * 65536 + 200 = 20971720.
    return (int32_t)zq_hPair( size[1], size[0] );
}
