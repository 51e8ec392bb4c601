// PAINT: fills an area up to a border, with a colour or a pattern.
#include <stdlib.h>
#include "graphics/image.h"

typedef struct {
    int32_t x, y;
} SEED;

// The pattern may hold the border's colour, and the colour underneath may be the pattern's. So the
// pixels themselves cannot tell what is done: a bit for each does.
typedef struct {
    const ZQSURFACE *s;
    uint32_t border;
    int32_t  width;                     // of the area that may be drawn on
    uint8_t *done;
    SEED    *seeds;
    size_t   count, room;
} FLOOD;

static size_t bitof(const FLOOD *f, int32_t x, int32_t y)
{
    return (size_t)(y - f->s->clip.y1) * (size_t)f->width + (size_t)(x - f->s->clip.x1);
}

// All that a row's pixels are asked for, in one place: loops keep it in registers.
typedef struct {
    const uint8_t *pixels, *done;
    size_t   first;                     // the bit of the pixel at x = 0
    uint32_t border;
    int32_t  bytes;
} ROW;

static inline ROW rowof(const FLOOD *f, int32_t y)
{
    return (ROW){ zq_hGfxAddress( f->s, 0, y ), f->done, bitof( f, 0, y ), f->border, f->s->bytes };
}

static inline int isopen(ROW row, int32_t x)
{
    size_t bit = row.first + (size_t)x;
    return !(row.done[bit >> 3] >> (bit & 7) & 1)
        && !zq_hIsSameColor( zq_hPixelRead( row.pixels + (ptrdiff_t)x * row.bytes, row.bytes ), row.border, row.bytes );
}

static int addseed(FLOOD *f, int32_t x, int32_t y)
{
    if( f->count == f->room ) {
        size_t room = f->room ? f->room * 2 : 256;
        SEED *seeds = realloc( f->seeds, room * sizeof *seeds );
        if( !seeds ) {
            return 0;
        }
        f->seeds = seeds;
        f->room = room;
    }
    f->seeds[f->count++] = (SEED){ x, y };
    return 1;
}

// One seed for each run of open pixels in a row beside the one that was filled.
static int seedrow(FLOOD *f, int32_t x1, int32_t x2, int32_t y)
{
    if( y < f->s->clip.y1 || y > f->s->clip.y2 ) {
        return 1;
    }
    ROW row = rowof( f, y );
    int before = 0;
    for( int32_t x = x1; x <= x2; x++ ) {
        int now = isopen( row, x );
        if( now && !before && !addseed( f, x, y ) ) {
            return 0;
        }
        before = now;
    }
    return 1;
}

static void setbits(uint8_t *bits, size_t first, size_t last)
{
    uint8_t *from = bits + (first >> 3), *to = bits + (last >> 3);
    int head = 255 << (first & 7) & 255, tail = 255 >> (7 - (last & 7));
    if( from == to ) {
        *from |= (uint8_t)(head & tail);
        return;
    }
    *from |= (uint8_t)head;
    memset( from + 1, 255, (size_t)(to - from) - 1 );
    *to |= (uint8_t)tail;
}

static void lay(FLOOD *f, const ZQTILE *tile, int32_t x1, int32_t x2, int32_t y)
{
    setbits( f->done, bitof( f, x1, y ), bitof( f, x2, y ) );
    if( tile->rows == 0 ) {
        zq_hGfxRow( f->s, x1, x2, y, tile->pixel[0][0] );
        return;
    }
    const uint32_t *row = tile->pixel[y % tile->rows];
    int32_t  bytes = f->s->bytes;
    uint8_t *at = zq_hGfxAddress( f->s, x1, y );
    for( int32_t x = x1; x <= x2; x++, at += bytes ) {
        zq_hPixelWrite( at, bytes, row[x % ZQ_TILE_WIDTH] );
    }
}

static int fillfrom(FLOOD *f, const ZQTILE *tile, SEED seed)
{
    int32_t x1 = seed.x, x2 = seed.x, y = seed.y;
    ROW row = rowof( f, y );
    if( !isopen( row, x1 ) ) {
        return 1;
    }
    while( x1 > f->s->clip.x1 && isopen( row, x1 - 1 ) ) {
        x1--;
    }
    while( x2 < f->s->clip.x2 && isopen( row, x2 + 1 ) ) {
        x2++;
    }
    lay( f, tile, x1, x2, y );
    return seedrow( f, x1, x2, y - 1 ) && seedrow( f, x1, x2, y + 1 );
}

void zq_hGfxFlood(const ZQSURFACE *s, ZQPIXEL from, const ZQTILE *tile, uint32_t border)
{
    if( !zq_hBoxHolds( &s->clip, from.x, from.y ) ) {
        return;
    }
    int32_t width = s->clip.x2 - s->clip.x1 + 1, height = s->clip.y2 - s->clip.y1 + 1;
    FLOOD f = { .s = s, .border = border, .width = width };
    f.done = calloc( ((size_t)width * (size_t)height + 7) / 8, 1 );
    int room = f.done && addseed( &f, from.x, from.y );
    while( room && f.count > 0 ) {
        room = fillfrom( &f, tile, f.seeds[--f.count] );
    }
    if( !room ) {
        zq_hError( ZQ_ERR_MEMORY );
    }
    free( f.done );
    free( f.seeds );
}

// ---------------------------------------------------------------------------- patterns

// Below 8 bits, patterns look as the old screens stored them: one byte that a row repeats, or with 4
// bits a byte for each of four planes.
static size_t rowsize(const ZQSURFACE *s)
{
    return s->depth < ZQ_PLANES ? 1 : (size_t)s->depth;
}

static void tilerow(const ZQSURFACE *s, const uint8_t *from, uint32_t *row)
{
    for( int32_t x = 0; x < ZQ_TILE_WIDTH; x++ ) {
        if( s->depth >= 8 ) {
            row[x] = zq_hPixelRead( from + x * s->bytes, s->bytes );
        } else if( s->depth == ZQ_PLANES ) {
            row[x] = 0;
            for( int plane = 0; plane < ZQ_PLANES; plane++ ) {
                row[x] |= (uint32_t)(from[plane] >> (7 - x) & 1) << plane;
            }
        } else {
            row[x] = *from >> (8 - s->depth - (x * s->depth & 7)) & ((1u << s->depth) - 1);
        }
    }
}

// A text that ends within a row goes on with its beginning.
static void readtile(ZQTILE *tile, const ZQSURFACE *s, const char *text, size_t len)
{
    enum { ROW_MAX = ZQ_TILE_WIDTH * 4 };
    size_t size = rowsize( s );
    size_t rows = (len + size - 1) / size;
    tile->rows = rows < ZQ_TILE_ROWS ? (int32_t)rows : ZQ_TILE_ROWS;
    for( int32_t y = 0; y < tile->rows; y++ ) {
        uint8_t bytes[ROW_MAX];
        for( size_t i = 0; i < size; i++ ) {
            bytes[i] = (uint8_t)text[((size_t)y * size + i) % len];
        }
        tilerow( s, bytes, tile->pixel[y] );
    }
}

void ZQCALL zq_GfxPaint(void *target, float x, float y, uint32_t color, uint32_t border,
                        const ZQSTRING *pattern, int32_t haspattern, int32_t flags)
{
    ZQSURFACE s;
    if( zq_hGfxOpen( &s, target ) ) {
        ZQTILE tile = { .rows = 0 };
        ZQPIXEL from = zq_hGfxPoint( &s, x, y, zq_hIsStep( flags ) );
        tile.pixel[0][0] = haspattern ? zq_hForeground( &s ) : zq_hPixelChosen( &s, color, flags );
        uint32_t edge = flags & ZQ_NO_SECOND_COLOR ? tile.pixel[0][0] : zq_hPixelFrom( &s, border );
        if( haspattern && pattern->len > 0 ) {
            readtile( &tile, &s, pattern->data, (size_t)pattern->len );
        }
        zq_hGfxFlood( &s, from, &tile, edge );
        zq_hGfxClose( &s, ZQ_CHANGED );
    }
    ZQ_FREETEMP( pattern );
}
