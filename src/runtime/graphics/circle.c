// CIRCLE: circles, ellipses and arcs.
#include <stdlib.h>
#include "graphics/gfx.h"

static const double FULL = 6.28318530717958648;

typedef struct {
    ZQPIXEL center;
    int32_t rx, ry;
    double  start, length;              // of the arc, anticlockwise
    int     whole;
} ELLIPSE;

// ---------------------------------------------------------------------------- the outline

// A pixel belongs to the ellipse when its inner edge, on either side, lies inside. That makes circles
// the same in all eight directions; the numbers are whole, so that all processors agree.
static inline int inside(const ELLIPSE *e, double dx, double dy)
{
    double a = 4.0 * e->rx * e->rx, b = 4.0 * e->ry * e->ry, limit = a * b / 4;
    double x = dx * dx * b, y = dy * dy * a;
    return x + y < limit + dx * b - b / 4 || x + y < limit + dy * a - a / 4;
}

// The same for ellipses without width or height.
static int holds(const ELLIPSE *e, int32_t dx, int32_t dy)
{
    return dy == 0 ? dx <= e->rx : dx == 0 ? dy <= e->ry : inside( e, dx, dy );
}

// Does drawellipse draw this pixel? Then a neighbour outwards is none of the ellipse's.
static int isoutline(const ELLIPSE *e, int32_t dx, int32_t dy)
{
    dx = abs( dx );
    dy = abs( dy );
    return holds( e, dx, dy ) && !(holds( e, dx + 1, dy ) && holds( e, dx, dy + 1 ));
}

// ---------------------------------------------------------------------------- arcs

// Angles are those of the circle that was flattened.
static double angleof(const ELLIPSE *e, double dx, double dy)
{
    return atan2( -dy * (e->rx ? e->rx : 1), dx * (e->ry ? e->ry : 1) );
}

static ZQPOINT pointat(const ELLIPSE *e, double angle)
{
    return (ZQPOINT){ cos( angle ) * e->rx, -sin( angle ) * e->ry };
}

// A pixel of a row, and how far it lies behind the arc's start, anticlockwise.
typedef struct {
    int32_t dx;
    double  behind;
} PLACE;

static PLACE placeat(const ELLIPSE *e, int32_t dx, int32_t dy)
{
    double angle = angleof( e, dx, dy ) - e->start;
    return (PLACE){ dx, angle - floor( angle / FULL ) * FULL };
}

// How much further than an arc's end the outline's nearest pixel lies, anticlockwise.
static double beyond(const ELLIPSE *e, double end)
{
    ZQPOINT at = pointat( e, end );
    int32_t x = zq_hGfxRound( at.x ), y = zq_hGfxRound( at.y );
    double  nearest = INFINITY, angle = end;
    for( int32_t dy = y - 1; dy <= y + 1; dy++ ) {
        for( int32_t dx = x - 1; dx <= x + 1; dx++ ) {
            double distance = hypot( dx - at.x, dy - at.y );
            if( distance < nearest && isoutline( e, dx, dy ) ) {
                nearest = distance;
                angle = angleof( e, dx, dy );
            }
        }
    }
    return remainder( angle - end, FULL );
}

// An arc has the pixels that its ends fall on, though their middles may lie outside: lines and other
// arcs that go on from there leave no gap.
static void setarc(ELLIPSE *e, double start, double end)
{
    const double WHOLE = 6.283;         // a program's 2 * pi has few digits
    const double UNSURE = 1e-9;         // far less than a pixel
    double length = end - start;
    e->whole = fabs( length ) >= WHOLE || length == 0;
    if( !e->whole ) {
        double before = fmax( -beyond( e, start ), 0 ) + UNSURE;
        double behind = fmax( beyond( e, end ), 0 ) + UNSURE;
        e->start = start - before;
        e->length = before + (length < 0 ? length + FULL : length) + behind;
    }
}

// ---------------------------------------------------------------------------- drawing

// Along a row, angles change in one direction, and by half a turn at most. So two pixels tell for all
// between them, unless the arc starts or ends there: then each half is asked.
static void drawarc(const ZQSURFACE *s, const ELLIPSE *e, PLACE left, PLACE right, int32_t dy, uint32_t pixel)
{
    double first = dy < 0 ? right.behind : left.behind, last = dy < 0 ? left.behind : right.behind;
    int starts = first > last, ends = first <= e->length && last > e->length;
    if( left.dx < right.dx && (starts || ends) ) {
        int32_t middle = left.dx + (right.dx - left.dx) / 2;
        drawarc( s, e, left, placeat( e, middle, dy ), dy, pixel );
        drawarc( s, e, placeat( e, middle + 1, dy ), right, dy, pixel );
    } else if( first <= e->length ) {
        zq_hGfxRow( s, e->center.x + left.dx, e->center.x + right.dx, e->center.y + dy, pixel );
    }
}

static void drawpart(const ZQSURFACE *s, const ELLIPSE *e, int32_t x1, int32_t x2, int32_t dy, uint32_t pixel)
{
    if( e->whole ) {
        zq_hGfxRow( s, (int64_t)e->center.x + x1, (int64_t)e->center.x + x2, (int64_t)e->center.y + dy, pixel );
        return;
    }
    int32_t left = s->clip.x1 - e->center.x, right = s->clip.x2 - e->center.x;
    x1 = x1 > left ? x1 : left;
    x2 = x2 < right ? x2 : right;
    if( x1 <= x2 && dy >= s->clip.y1 - e->center.y && dy <= s->clip.y2 - e->center.y ) {
        PLACE from = placeat( e, x1, dy );
        drawarc( s, e, from, x2 > x1 ? placeat( e, x2, dy ) : from, dy, pixel );
    }
}

static void drawellipse(const ZQSURFACE *s, const ELLIPSE *e, int filled, uint32_t pixel)
{
    // Rows that are further from the centre lie outside on both sides.
    int32_t above = e->center.y - s->clip.y1, below = s->clip.y2 - e->center.y;
    int32_t furthest = above > below ? above : below;
    int32_t width = e->rx;
    for( int32_t dy = 0; dy <= e->ry && dy <= furthest; dy++ ) {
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
        ZQPOINT at = pointat( e, -angle );
        ZQPIXEL end = { e->center.x + zq_hGfxRound( at.x ), e->center.y + zq_hGfxRound( at.y ) };
        zq_hGfxLine( s, e->center, end, pixel, ZQ_LINE_SOLID );
    }
}

void ZQCALL zq_GfxEllipse(void *target, float x, float y, float radius, uint32_t color, float aspect,
                          float start, float end, int32_t filled, int32_t flags)
{
    enum { RADIUS_MAX = 1 << 20 };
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
    setarc( &e, fabs( start ), fabs( end ) );
    drawellipse( &s, &e, filled, pixel );
    joincenter( &s, &e, start, pixel );
    joincenter( &s, &e, end, pixel );
    zq_hGfxClose( &s, ZQ_CHANGED );
}
