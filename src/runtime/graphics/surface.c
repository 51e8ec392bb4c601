// Surfaces: the screen's pages and the program's images, opened for one statement.
//
// An image begins with one of two headers. The small one comes from the qb dialect, where programs
// size their arrays for it or keep pictures in DATA: it knows no depth, so that it is the screen's,
// and pixels of less than 8 bits are packed. Those are unpacked to draw on and packed again.
#include <stdlib.h>
#include "graphics/gfx.h"
#include "graphics/image.h"

// Turns a target, either the active page or an image behind one of two headers, into a ZQSURFACE
// that drawing code can treat alike. zq_hGfxOpen has the header checked by zq_hImageRead; pixels
// of 8 bits or more are drawn on where they lie, while smaller ones are unpacked into a buffer
// with a byte for each. zq_hGfxClose must follow a successful open, as it packs that buffer back
// and frees it. Rows and boxes are cut to the surface's clip before they are written.
ZQGFX zq_hGfx;

// ---------------------------------------------------------------------------- headers

int32_t zq_hColorDepth(int32_t bytes)
{
    if( bytes > 1 ) {
        return bytes * 8;
    }
    // A screen of 4 bits a pixel, kept in bytes, makes one-byte images count as 4 bits deep too;
    // otherwise they have 8.
    return zq_hGfx.bytes == 1 ? zq_hGfx.depth : 8;
}

int zq_hImageRead(const void *image, ZQIMAGE *found)
{
    ZQSMALLHEADER small;
    ZQHEADER      header;
    if( !image ) {
        return 0;
    }
    memcpy( &small, image, sizeof small );
    // A height other than 0 marks the small header. Its width is counted in bits and its depth is
    // the screen's, so without a screen it cannot be read.
    if( small.height != 0 ) {
        if( !zq_hGfx.memory ) {
            return 0;
        }
        int32_t depth = zq_hGfx.depth, width = small.bits * zq_hPlanes( depth ) / depth;
        *found = (ZQIMAGE){ width, small.height, depth, (int32_t)zq_hPackedPitch( width, depth ),
                            (uint8_t *)image + sizeof small };
        return found->width > 0;
    }
    if( small.bits != ZQ_HEADER_KIND ) {
        return 0;
    }
    memcpy( &header, image, sizeof header );
    *found = (ZQIMAGE){ header.width, header.height, header.bytes * 8, header.pitch,
                        (uint8_t *)image + sizeof header };
    // The bytes are checked first, so that the division is never by 0. Dividing the pitch, where
    // the width could be multiplied, avoids an overflow.
    return (header.bytes == 1 || header.bytes == 2 || header.bytes == 4)
        && header.width > 0 && header.height > 0 && header.pitch / header.bytes >= header.width;
}

// ---------------------------------------------------------------------------- packed pixels

// Eight pixels at once: the first one is the high bit of a plane's byte, and the low byte of the result.
enum { GROUP = 8 };
static const uint64_t ONES = 0x0101010101010101;

// The product has a copy of the byte in all eight bytes, and the mask leaves the high bit in the
// lowest one. Adding 0x7f carries a bit that is left up to bit 7 without reaching the next byte.
// So 0xA0 becomes 0x00010001: pixels 0 and 2 are set.
static uint64_t spread(uint8_t bits)
{
    uint64_t apart = bits * ONES & 0x0102040810204080;      // a byte has no more than its own bit
    return (apart + 0x7f * ONES) >> 7 & ONES;
}

// The reverse of spread. Pixel 0 arrives in the product's top byte as 0x80, pixel 1 as 0x40 and so
// on: 0x00010001 gives 0x80 + 0x20 = 0xA0.
static uint8_t gather(uint64_t pixels)
{
    return (uint8_t)((pixels & ONES) * 0x8040201008040201 >> 56);
}

static void unpackplanes(const uint8_t *from, uint8_t *to, int32_t width)
{
    int32_t size = (width + GROUP - 1) / GROUP;
    for( ; width > 0; from++, to += GROUP, width -= GROUP ) {
        uint64_t pixels = 0;
        for( int plane = 0; plane < ZQ_PLANES; plane++ ) {
            pixels |= spread( from[plane * size] ) << plane;
        }
        // The last group may be short: of ten pixels it has 2, and more would run past the row.
        // This counts on a little-endian machine, where the low byte comes first.
        memcpy( to, &pixels, width < GROUP ? (size_t)width : GROUP );
    }
}

void zq_hUnpackRow(const uint8_t *from, int32_t depth, uint8_t *to, int32_t width)
{
    if( depth == ZQ_PLANES ) {
        unpackplanes( from, to, width );
        return;
    }
    uint32_t mask = (1u << depth) - 1;
    for( int32_t bit = 0, x = 0; x < width; x++, bit += depth ) {
        // The first pixel is in the high bits: at depth 2, x = 1 gives bit 2 and a shift of 4. The
        // depth must divide 8, or a pixel would straddle two bytes.
        to[x] = from[bit >> 3] >> (8 - depth - (bit & 7)) & mask;
    }
}

static void packplanes(const uint8_t *from, uint8_t *to, int32_t width)
{
    int32_t size = (width + GROUP - 1) / GROUP;
    for( ; width > 0; from += GROUP, to++, width -= GROUP ) {
        uint64_t pixels = 0;
        memcpy( &pixels, from, width < GROUP ? (size_t)width : GROUP );
        for( int plane = 0; plane < ZQ_PLANES; plane++ ) {
            to[plane * size] = gather( pixels >> plane );
        }
    }
}

void zq_hPackRow(const uint8_t *from, uint8_t *to, int32_t depth, int32_t width)
{
    if( depth == ZQ_PLANES ) {
        packplanes( from, to, width );
        return;
    }
    // Pixels are ORed in, so the old bits must go first. At depth 2 the pixels 1, 2, 3, 0 become
    // 0x6C.
    memset( to, 0, (size_t)zq_hPackedPitch( width, depth ) );
    for( int32_t bit = 0, x = 0; x < width; x++, bit += depth ) {
        to[bit >> 3] |= (uint8_t)(from[x] << (8 - depth - (bit & 7)));
    }
}

static int unpack(ZQSURFACE *s, const ZQIMAGE *image)
{
    s->packed = image->rows;
    s->pitch = s->width;
    s->pixels = malloc( (size_t)s->width * (size_t)s->height );
    if( !s->pixels ) {
        zq_hError( ZQ_ERR_MEMORY );
        return 0;
    }
    for( int32_t y = 0; y < s->height; y++ ) {
        zq_hUnpackRow( image->rows + (ptrdiff_t)y * image->pitch, s->depth,
                       zq_hGfxAddress( s, 0, y ), s->width );
    }
    return 1;
}

// ---------------------------------------------------------------------------- opening

int zq_hGfxOpen(ZQSURFACE *s, const void *image)
{
    ZQIMAGE found;
    zq_hGiveTurn( ZQ_EFFORT_SHAPE );
    if( !image && zq_hGfx.memory ) {
        zq_hGfxDraws();
        *s = zq_hGfxActivePage();
        return 1;
    }
    if( !image ) {
        zq_hGfxRefuse( "none is open to draw on" );
        return 0;
    }
    if( !zq_hImageRead( image, &found ) ) {
        zq_hError( ZQ_ERR_ARGUMENT );
        return 0;
    }
    int32_t bytes = (found.depth + 7) / 8;
    *s = (ZQSURFACE){
        .pixels = found.rows,
        .width = found.width,
        .height = found.height,
        .pitch = found.pitch,
        .bytes = bytes,
        .depth = zq_hColorDepth( bytes ),
        .clip = { 0, 0, found.width - 1, found.height - 1 },
    };
    return found.depth >= 8 || unpack( s, &found );
}

void zq_hGfxClose(ZQSURFACE *s, int changed)
{
    if( !s->packed ) {
        return;
    }
    // By now s->pitch is that of the unpacked rows, so the packed one is worked out again. Without
    // changes no row is packed, but the buffer is still freed.
    size_t pitch = (size_t)zq_hPackedPitch( s->width, s->depth );
    for( int32_t y = 0; changed && y < s->height; y++ ) {
        zq_hPackRow( zq_hGfxAddress( s, 0, y ), s->packed + (size_t)y * pitch, s->depth, s->width );
    }
    free( s->pixels );
}

// ---------------------------------------------------------------------------- filling

void zq_hGfxRow(const ZQSURFACE *s, int64_t x1, int64_t x2, int64_t y, uint32_t pixel)
{
    // The ends are cut while still 64 bits wide, so that far-off coordinates cannot wrap when
    // narrowed: -5 to 3 in a clip that starts at 0 leaves 4 pixels.
    x1 = x1 > s->clip.x1 ? x1 : s->clip.x1;
    x2 = x2 < s->clip.x2 ? x2 : s->clip.x2;
    if( x1 > x2 || y < s->clip.y1 || y > s->clip.y2 ) {
        return;
    }
    uint8_t *at = zq_hGfxAddress( s, (int32_t)x1, (int32_t)y );
    size_t count = (size_t)(x2 - x1) + 1;
    if( s->bytes == 1 ) {
        memset( at, (int)pixel, count );
    } else if( s->bytes == 2 ) {
        for( uint16_t *to = (uint16_t *)at; count > 0; count-- ) {
            *to++ = (uint16_t)pixel;
        }
    } else {
        for( uint32_t *to = (uint32_t *)at; count > 0; count-- ) {
            *to++ = pixel;
        }
    }
}

void zq_hGfxFill(const ZQSURFACE *s, ZQBOX box, uint32_t pixel)
{
    // Cut first, so that a huge box costs no more than the rows that show.
    box = zq_hBoxMeet( box, s->clip );
    for( int32_t y = box.y1; y <= box.y2; y++ ) {
        zq_hGfxRow( s, box.x1, box.x2, y, pixel );
    }
}
