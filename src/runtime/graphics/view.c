// Coordinates: VIEW, WINDOW, and the last point that STEP counts from.
//
// The last point is kept in the program's own coordinates, so that many small steps in a WINDOW
// are not rounded one by one.
#include "graphics/gfx.h"

typedef struct {
    double left, right, top, bottom;    // the values at the view's edges
    int    set;
} WINDOW;
static WINDOW window;

static ZQPOINT lastonscreen;

// Where the coordinates 0, 0 lie without a WINDOW.
static ZQPOINT origin(void)
{
    return zq_hGfx.viewscreen ? (ZQPOINT){ 0, 0 } : (ZQPOINT){ zq_hGfx.view.x1, zq_hGfx.view.y1 };
}

static double viewwidth(void)
{
    return zq_hGfx.view.x2 - zq_hGfx.view.x1;
}

static double viewheight(void)
{
    return zq_hGfx.view.y2 - zq_hGfx.view.y1;
}

// One coordinate, in a view from low to high and a window from first to last. These stay apart, as
// pairs of them would go through memory for each pixel.
static inline double along(double value, int32_t low, int32_t high, double first, double last)
{
    if( !window.set ) {
        return value + (zq_hGfx.viewscreen ? 0 : low);
    }
    return low + (value - first) * (high - low) / (last - first);
}

static inline double topixelx(double x)
{
    return along( x, zq_hGfx.view.x1, zq_hGfx.view.x2, window.left, window.right );
}

static inline double topixely(double y)
{
    return along( y, zq_hGfx.view.y1, zq_hGfx.view.y2, window.top, window.bottom );
}

static ZQPOINT topixel(ZQPOINT p)
{
    return (ZQPOINT){ topixelx( p.x ), topixely( p.y ) };
}

// A view of one column or row has the same value everywhere.
static double inwindow(double offset, double size, double from, double to)
{
    return size > 0 ? from + offset * (to - from) / size : from;
}

static ZQPOINT frompixel(ZQPOINT p)
{
    if( !window.set ) {
        return (ZQPOINT){ p.x - origin().x, p.y - origin().y };
    }
    return (ZQPOINT){
        inwindow( p.x - zq_hGfx.view.x1, viewwidth(), window.left, window.right ),
        inwindow( p.y - zq_hGfx.view.y1, viewheight(), window.top, window.bottom )
    };
}

ZQPOINT zq_hGfxLast(const ZQSURFACE *s)
{
    return s->isscreen ? topixel( lastonscreen ) : zq_hThread()->lastonimage;
}

void zq_hGfxSetLast(const ZQSURFACE *s, ZQPOINT pixel)
{
    if( s->isscreen ) {
        lastonscreen = frompixel( pixel );
    } else {
        zq_hThread()->lastonimage = pixel;
    }
}

ZQPIXEL zq_hScreenPlace(double x, double y)
{
    return (ZQPIXEL){ zq_hGfxRound( topixelx( x ) ), zq_hGfxRound( topixely( y ) ) };
}

static inline ZQPOINT step(ZQPOINT *last, float x, float y, int relative)
{
    ZQPOINT to = relative ? (ZQPOINT){ last->x + x, last->y + y } : (ZQPOINT){ x, y };
    *last = to;
    return to;
}

ZQPIXEL zq_hScreenPoint(float x, float y, int relative)
{
    ZQPOINT to = step( &lastonscreen, x, y, relative );
    return zq_hScreenPlace( to.x, to.y );
}

ZQPIXEL zq_hImagePoint(float x, float y, int relative)
{
    ZQPOINT to = step( &zq_hThread()->lastonimage, x, y, relative );
    return (ZQPIXEL){ zq_hGfxRound( to.x ), zq_hGfxRound( to.y ) };
}

double zq_hGfxScale(const ZQSURFACE *s)
{
    return s->isscreen && window.set ? viewwidth() / fabs( window.right - window.left ) : 1;
}

// ---------------------------------------------------------------------------- VIEW and WINDOW

static void tomiddle(void)
{
    ZQBOX view = zq_hGfx.view;
    lastonscreen = frompixel( (ZQPOINT){ (view.x1 + view.x2 + 1) / 2, (view.y1 + view.y2 + 1) / 2 } );
}

static ZQBOX wholescreen(void)
{
    return (ZQBOX){ 0, 0, zq_hGfx.width - 1, zq_hGfx.height - 1 };
}

void zq_hGfxResetView(void)
{
    window.set = 0;
    zq_hGfx.view = wholescreen();
    zq_hGfx.viewset = zq_hGfx.viewscreen = 0;
    tomiddle();
}

static void frame(const ZQSURFACE *s, ZQBOX box, uint32_t pixel)
{
    ZQPIXEL corners[] = { { box.x1, box.y1 }, { box.x2, box.y1 }, { box.x2, box.y2 }, { box.x1, box.y2 } };
    for( int i = 0; i < 4; i++ ) {
        zq_hGfxLine( s, corners[i], corners[(i + 1) % 4], pixel, ZQ_LINE_SOLID );
    }
}

void ZQCALL zq_GfxView(int32_t x1, int32_t y1, int32_t x2, int32_t y2, uint32_t fill, uint32_t border,
                       int32_t flags)
{
    enum { NONE = -32768, SCREEN = 1 };
    if( !zq_hGfx.memory ) {
        zq_hError( ZQ_ERR_ARGUMENT );
        return;
    }
    int set = x1 != NONE || y1 != NONE || x2 != NONE || y2 != NONE;
    ZQBOX wanted = set ? zq_hBoxBetween( x1, y1, x2, y2 ) : wholescreen();
    ZQBOX view = zq_hBoxMeet( wanted, wholescreen() );
    if( zq_hBoxEmpty( view ) ) {
        zq_hError( ZQ_ERR_ARGUMENT );
        return;
    }
    zq_hGfx.view = view;
    zq_hGfx.viewset = set;
    zq_hGfx.viewscreen = set && (flags & SCREEN);
    tomiddle();
    if( !set ) {
        return;
    }
    ZQSURFACE s = zq_hGfxPageSurface( zq_hGfx.active );
    if( !(flags & ZQ_NO_COLOR) ) {
        zq_hGfxFill( &s, view, zq_hPixelFrom( &s, fill ) );
    }
    if( !(flags & ZQ_NO_SECOND_COLOR) ) {
        frame( &s, (ZQBOX){ view.x1 - 1, view.y1 - 1, view.x2 + 1, view.y2 + 1 }, zq_hPixelFrom( &s, border ) );
    }
}

// Values grow upwards, unless SCREEN is given.
void ZQCALL zq_GfxWindow(float x1, float y1, float x2, float y2, int32_t screen)
{
    double low = fmin( y1, y2 ), high = fmax( y1, y2 );
    window = (WINDOW){ fmin( x1, x2 ), fmax( x1, x2 ), screen ? low : high, screen ? high : low,
                       x1 != x2 && y1 != y2 };
    tomiddle();
}

// ---------------------------------------------------------------------------- questions

// Whole pixels: programs count with them, and size their arrays for GET.
static float report(ZQPOINT pixel, int wanty)
{
    return (float)zq_hGfxRound( wanty ? pixel.y - origin().y : pixel.x - origin().x );
}

float ZQCALL zq_GfxPMap(float coordinate, int32_t what)
{
    enum { TO_X, TO_Y, FROM_X, FROM_Y };
    ZQPOINT p = { coordinate, coordinate };
    switch( what ) {
    case TO_X:
    case TO_Y:
        return report( topixel( p ), what == TO_Y );
    case FROM_X:
    case FROM_Y:
        p = frompixel( (ZQPOINT){ p.x + origin().x, p.y + origin().y } );
        return (float)(what == FROM_X ? p.x : p.y);
    default:
        return 0;
    }
}

// The last point, as a pixel or in the WINDOW's values.
float ZQCALL zq_GfxCursor(int32_t what)
{
    enum { PIXEL_X, PIXEL_Y, VALUE_X, VALUE_Y };
    switch( what ) {
    case PIXEL_X:
    case PIXEL_Y:
        return report( topixel( lastonscreen ), what == PIXEL_Y );
    case VALUE_X:
        return (float)lastonscreen.x;
    case VALUE_Y:
        return (float)lastonscreen.y;
    default:
        return 0;
    }
}
