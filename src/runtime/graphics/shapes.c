// PSET, POINT and LINE.
#include <stdlib.h>
#include "graphics/gfx.h"

// ---------------------------------------------------------------------------- single pixels

// Many programs draw whole pictures with PSET and read them with POINT. So the screen's page is not
// opened for each pixel: these are compiled once more for it, and keep it in registers.
#define INLINE static inline __attribute__((always_inline))

INLINE void setpixel(const ZQSURFACE *s, ZQPIXEL at, uint32_t color, int32_t flags, int32_t preset)
{
    int erases = preset && (flags & ZQ_NO_COLOR);
    zq_hGfxPlot( s, at.x, at.y, erases ? zq_hBackground( s ) : zq_hPixelChosen( s, color, flags ) );
}

void ZQCALL zq_GfxPset(void *target, float x, float y, uint32_t color, int32_t flags, int32_t preset)
{
    zq_hGiveTurn( ZQ_EFFORT_PIXEL );
    if( !target && zq_hGfx.memory ) {
        ZQPIXEL at = zq_hScreenPoint( x, y, zq_hIsStep( flags ) );
        ZQSURFACE page = zq_hGfxActivePage();
        setpixel( &page, at, color, flags, preset );
        return;
    }
    ZQSURFACE s;
    if( zq_hGfxOpen( &s, target ) ) {
        setpixel( &s, zq_hGfxPoint( &s, x, y, zq_hIsStep( flags ) ), color, flags, preset );
        zq_hGfxClose( &s, ZQ_CHANGED );
    }
}

static const uint32_t OUTSIDE = UINT32_MAX;

INLINE uint32_t getpixel(const ZQSURFACE *s, ZQPIXEL at)
{
    if( !zq_hBoxHolds( &s->clip, at.x, at.y ) ) {
        return OUTSIDE;
    }
    return zq_hColorFrom( s, zq_hPixelRead( zq_hGfxAddress( s, at.x, at.y ), s->bytes ) );
}

// POINT (n) asks for the last point: it comes with this in place of y.
uint32_t ZQCALL zq_GfxPoint(void *source, float x, float y)
{
    const float NO_Y = -8388607.0f;
    if( y == NO_Y ) {
        return (uint32_t)zq_hGfxRound( zq_GfxCursor( zq_hGfxRound( x ) ) );
    }
    if( !source && zq_hGfx.memory ) {
        ZQPIXEL at = zq_hScreenPlace( x, y );
        ZQSURFACE page = zq_hGfxActivePage();
        return getpixel( &page, at );
    }
    ZQSURFACE s;
    if( !zq_hGfxOpen( &s, source ) ) {
        return OUTSIDE;
    }
    uint32_t color = getpixel( &s, zq_hGfxPlace( &s, x, y ) );
    zq_hGfxClose( &s, ZQ_UNCHANGED );
    return color;
}

// ---------------------------------------------------------------------------- lines

typedef struct {
    int64_t first, last;
} RANGE;

// The steps from a coordinate, in direction 1 or -1, that stay between low and high.
static RANGE visible(int32_t from, int direction, int64_t steps, int32_t low, int32_t high)
{
    int64_t first = direction > 0 ? (int64_t)low - from : (int64_t)from - high;
    int64_t last = direction > 0 ? (int64_t)high - from : (int64_t)from - low;
    return (RANGE){ first > 0 ? first : 0, last < steps ? last : steps };
}

// One pixel for each step along the longer side. Steps outside the surface are skipped at once, but
// count for the style and the slope.
void zq_hGfxLine(const ZQSURFACE *s, ZQPIXEL from, ZQPIXEL to, uint32_t pixel, uint32_t style)
{
    int64_t width = llabs( (int64_t)to.x - from.x ), height = llabs( (int64_t)to.y - from.y );
    int right = to.x >= from.x ? 1 : -1, down = to.y >= from.y ? 1 : -1;
    if( height == 0 && (style & ZQ_LINE_SOLID) == ZQ_LINE_SOLID ) {
        zq_hGfxRow( s, right > 0 ? from.x : to.x, right > 0 ? to.x : from.x, from.y, pixel );
        return;
    }
    int flat = width >= height;
    int64_t steps = flat ? width : height, rise = flat ? height : width;
    RANGE range = flat ? visible( from.x, right, steps, s->clip.x1, s->clip.x2 )
                       : visible( from.y, down, steps, s->clip.y1, s->clip.y2 );

    // risen = round( step * rise / steps ), with the rest carried along
    int64_t doubled = 2 * steps;
    int64_t sum = 2 * range.first * rise + steps;
    int64_t risen = steps ? sum / doubled : 0, rest = steps ? sum % doubled : 0;
    for( int64_t step = range.first; step <= range.last; step++ ) {
        if( style & 0x8000u >> (step & 15) ) {
            int64_t x = flat ? step : risen, y = flat ? risen : step;
            zq_hGfxPlot( s, from.x + right * x, from.y + down * y, pixel );
        }
        rest += 2 * rise;
        if( rest >= doubled ) {
            rest -= doubled;
            risen++;
        }
    }
}

enum { BOX_NONE, BOX_OUTLINE, BOX_FILLED };

static void drawbox(const ZQSURFACE *s, ZQPIXEL a, ZQPIXEL b, uint32_t pixel, uint32_t style)
{
    ZQPIXEL c = { b.x, a.y }, d = { a.x, b.y };
    zq_hGfxLine( s, a, c, pixel, style );
    zq_hGfxLine( s, c, b, pixel, style );
    zq_hGfxLine( s, d, b, pixel, style );
    zq_hGfxLine( s, a, d, pixel, style );
}

void ZQCALL zq_GfxLine(void *target, float x1, float y1, float x2, float y2, uint32_t color, int32_t box,
                       uint32_t style, int32_t flags)
{
    ZQSURFACE s;
    if( !zq_hGfxOpen( &s, target ) ) {
        return;
    }
    ZQPIXEL from = zq_hGfxPoint( &s, x1, y1, flags & ZQ_FIRST_RELATIVE );
    ZQPIXEL to = zq_hGfxPoint( &s, x2, y2, flags & ZQ_SECOND_RELATIVE );
    uint32_t pixel = zq_hPixelChosen( &s, color, flags );
    if( box == BOX_FILLED ) {
        zq_hGfxFill( &s, zq_hBoxBetween( from.x, from.y, to.x, to.y ), pixel );
    } else if( box == BOX_OUTLINE ) {
        drawbox( &s, from, to, pixel, style );
    } else {
        zq_hGfxLine( &s, from, to, pixel, style );
    }
    zq_hGfxClose( &s, ZQ_CHANGED );
}
