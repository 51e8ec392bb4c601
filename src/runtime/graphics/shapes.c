// PSET, POINT, LINE and CIRCLE.
#include <math.h>
#include <stdlib.h>
#include "graphics/gfx.h"

void ZQCALL zq_GfxPset(void *target, float x, float y, uint32_t color, int32_t flags, int32_t preset)
{
    ZQSURFACE s;
    if( !zq_hGfxOpen( &s, target ) ) {
        return;
    }
    int erases = preset && (flags & ZQ_NO_COLOR);
    ZQPIXEL at = zq_hGfxPoint( &s, x, y, zq_hIsStep( flags ) );
    zq_hGfxPlot( &s, at.x, at.y, erases ? zq_hBackground( &s ) : zq_hPixelChosen( &s, color, flags ) );
    zq_hGfxClose( &s, ZQ_CHANGED );
}

// POINT (n) asks for the last point: it comes with this in place of y.
uint32_t ZQCALL zq_GfxPoint(void *source, float x, float y)
{
    const float NO_Y = -8388607.0f;
    const uint32_t OUTSIDE = UINT32_MAX;
    if( y == NO_Y ) {
        return (uint32_t)zq_hGfxRound( zq_GfxCursor( zq_hGfxRound( x ) ) );
    }
    ZQSURFACE s;
    if( !zq_hGfxOpen( &s, source ) ) {
        return OUTSIDE;
    }
    ZQPIXEL at = zq_hGfxPlace( &s, x, y );
    uint32_t color = OUTSIDE;
    if( zq_hBoxHolds( &s.clip, at.x, at.y ) ) {
        color = zq_hColorFrom( &s, zq_hPixelRead( zq_hGfxAddress( &s, at.x, at.y ), s.bytes ) );
    }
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

// ---------------------------------------------------------------------------- circles

static const double FULL = 6.28318530717958648;

typedef struct {
    ZQPIXEL center;
    int32_t rx, ry;
    double  start, length;              // of the arc, anticlockwise
    int     whole;
} ELLIPSE;

// Does a pixel's direction belong to the arc? Angles are those of the circle that was flattened.
static int inarc(const ELLIPSE *e, double dx, double dy)
{
    if( e->whole ) {
        return 1;
    }
    double angle = atan2( -dy * e->rx, dx * e->ry ) - e->start;
    return angle - floor( angle / FULL ) * FULL <= e->length;
}

static void drawpart(const ZQSURFACE *s, const ELLIPSE *e, int32_t x1, int32_t x2, int32_t dy, uint32_t pixel)
{
    if( e->whole ) {
        zq_hGfxRow( s, (int64_t)e->center.x + x1, (int64_t)e->center.x + x2, (int64_t)e->center.y + dy, pixel );
        return;
    }
    if( dy < s->clip.y1 - e->center.y || dy > s->clip.y2 - e->center.y ) {
        return;
    }
    int32_t left = s->clip.x1 - e->center.x, right = s->clip.x2 - e->center.x;
    x1 = x1 > left ? x1 : left;
    x2 = x2 < right ? x2 : right;
    for( int32_t dx = x1; dx <= x2; dx++ ) {
        if( inarc( e, dx, dy ) ) {
            zq_hGfxPlot( s, e->center.x + dx, e->center.y + dy, pixel );
        }
    }
}

// A pixel belongs to the ellipse when its inner edge, on either side, lies inside. That makes circles
// the same in all eight directions; the numbers are whole, so that all processors agree.
static int inside(const ELLIPSE *e, double dx, double dy)
{
    double a = 4.0 * e->rx * e->rx, b = 4.0 * e->ry * e->ry, limit = a * b / 4;
    double x = dx * dx * b, y = dy * dy * a;
    return x + y < limit + dx * b - b / 4 || x + y < limit + dy * a - a / 4;
}

static void drawellipse(const ZQSURFACE *s, const ELLIPSE *e, int filled, uint32_t pixel)
{
    int32_t width = e->rx;
    for( int32_t dy = 0; dy <= e->ry; dy++ ) {
        // The outline goes from here to where the next row begins.
        int32_t next = width;
        while( next > 0 && dy < e->ry && !inside( e, next, dy + 1 ) ) {
            next--;
        }
        int32_t inner = dy == e->ry ? 0 : next < width ? next + 1 : width;
        for( int side = -1; side <= 1; side += 2 ) {
            if( filled || inner == 0 ) {
                drawpart( s, e, -width, width, side * dy, pixel );
            } else {
                drawpart( s, e, -width, -inner, side * dy, pixel );
                drawpart( s, e, inner, width, side * dy, pixel );
            }
        }
        width = next;
    }
}

// A negative angle joins the arc's end with the centre.
static void joincenter(const ZQSURFACE *s, const ELLIPSE *e, double angle, uint32_t pixel)
{
    if( angle < 0 ) {
        ZQPIXEL end = { e->center.x + zq_hGfxRound( cos( -angle ) * e->rx ),
                        e->center.y - zq_hGfxRound( sin( -angle ) * e->ry ) };
        zq_hGfxLine( s, e->center, end, pixel, ZQ_LINE_SOLID );
    }
}

void ZQCALL zq_GfxEllipse(void *target, float x, float y, float radius, uint32_t color, float aspect,
                          float start, float end, int32_t filled, int32_t flags)
{
    enum { RADIUS_MAX = 1 << 20 };
    const double WHOLE = 6.283;         // a program's 2 * pi has few digits
    ZQSURFACE s;
    if( !zq_hGfxOpen( &s, target ) ) {
        return;
    }
    ELLIPSE e = { .center = zq_hGfxPoint( &s, x, y, zq_hIsStep( flags ) ) };
    uint32_t pixel = zq_hPixelChosen( &s, color, flags );
    double size = fabs( radius ) * zq_hGfxScale( &s );
    double ratio = aspect != 0 ? fabs( aspect ) : s.isscreen ? zq_hGfx.aspect : 1;
    e.rx = zq_hGfxRound( fmin( ratio > 1 ? size / ratio : size, RADIUS_MAX ) );
    e.ry = zq_hGfxRound( fmin( ratio > 1 ? size : size * ratio, RADIUS_MAX ) );

    double length = fabs( end ) - fabs( start );
    e.whole = fabs( length ) >= WHOLE || length == 0;
    e.start = fabs( start );
    e.length = length < 0 ? length + FULL : length;
    drawellipse( &s, &e, filled, pixel );
    joincenter( &s, &e, start, pixel );
    joincenter( &s, &e, end, pixel );
    zq_hGfxClose( &s, ZQ_CHANGED );
}
