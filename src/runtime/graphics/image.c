// IMAGECREATE and its kin, and GET.
#include <stdlib.h>
#include "graphics/image.h"

// ---------------------------------------------------------------------------- making images

typedef enum { HEADER_FULL, HEADER_SMALL } HEADERKIND;

// What an image will look like in memory, settled before anything is written. Size, header and row
// copying all go by it, so they cannot disagree.
typedef struct {
    int32_t    width, height;
    int32_t    depth;                   // bits per pixel in memory
    HEADERKIND header;
} LAYOUT;

// The small header has room for 16 bits, and the screen's depth goes without saying.
static LAYOUT layout(int32_t width, int32_t height, int32_t depth, HEADERKIND wanted)
{
    // The small header counts a row's bits in 16 bits: at 32 bits per pixel 2047 columns fit
    // (65504), 2048 do not (65536).
    int fits = zq_hGfx.memory && depth == zq_hGfx.depth && (int64_t)width * depth <= UINT16_MAX
            && height <= UINT16_MAX;
    if( wanted == HEADER_SMALL && fits ) {
        return (LAYOUT){ width, height, depth, HEADER_SMALL };
    }
    // A small header that does not fit ends up here too, so callers must read the kind from the
    // result. Below 8 bits each pixel gets a whole byte, which keeps depth / 8 in the full header
    // from being 0.
    return (LAYOUT){ width, height, depth < 8 ? 8 : depth, HEADER_FULL };
}

// Header and rows together, in 64 bits. 320 by 200 with 1 bit and a small header takes 40 * 200 +
// 4 = 8004 bytes.
static uint64_t imagesize(const LAYOUT *l)
{
    return zq_hPackedPitch( l->width, l->depth ) * (uint64_t)l->height
           + (l->header == HEADER_SMALL ? sizeof( ZQSMALLHEADER ) : sizeof( ZQHEADER ));
}

static void writeheader(void *to, const LAYOUT *l)
{
    if( l->header == HEADER_SMALL ) {
        // Dividing by the planes leaves the bits of one plane: a row of 320 pixels with 4 bits
        // stores 320, with 2 bits 640.
        ZQSMALLHEADER small = { (uint16_t)(l->width * l->depth / zq_hPlanes( l->depth )), (uint16_t)l->height };
        memcpy( to, &small, sizeof small );
        return;
    }
    ZQHEADER header = { ZQ_HEADER_KIND, l->depth / 8, l->width, l->height,
                        (int32_t)zq_hPackedPitch( l->width, l->depth ), { 0 } };
    memcpy( to, &header, sizeof header );
}

// Returns memory that the caller owns, or null with a stored error.
static void *create(int32_t width, int32_t height, uint32_t color, int32_t depth, int32_t flags, HEADERKIND header)
{
    enum { SIDE_MAX = 1 << 24 };
    depth = zq_hGfxDepth( depth ? depth : zq_hGfx.depth );
    // With sides up to 1 << 24 and 4 bytes per pixel, a row has at most 1 << 26 bytes, which the
    // header's 32-bit pitch can hold.
    if( depth == 0 || width < 1 || height < 1 || width > SIDE_MAX || height > SIDE_MAX ) {
        zq_hError( ZQ_ERR_ARGUMENT );
        return NULL;
    }
    LAYOUT l = layout( width, height, depth, header );
    uint64_t size = imagesize( &l );
    // The largest image would take 1 << 50 bytes and more. Where size_t has 32 bits, the cast
    // would cut that down to a small block, so the limit is tested first.
    void *image = size <= PTRDIFF_MAX ? calloc( (size_t)size, 1 ) : NULL;
    if( !image ) {
        zq_hError( ZQ_ERR_MEMORY );
        return NULL;
    }
    writeheader( image, &l );
    ZQSURFACE s;
    // The header must stand before this, since the image is opened like any other. Filling goes
    // through a surface, and closing it as changed brings the pixels back where they are packed.
    if( zq_hGfxOpen( &s, image ) ) {
        uint32_t pixel = flags & ZQ_NO_COLOR ? zq_hPixelTransparent( s.bytes ) : zq_hPixelFrom( &s, color );
        zq_hGfxFill( &s, s.clip, pixel );
        zq_hGfxClose( &s, ZQ_CHANGED );
    }
    return image;
}

void *ZQCALL zq_GfxImageCreate(int32_t width, int32_t height, uint32_t color, int32_t depth, int32_t flags)
{
    return create( width, height, color, depth, flags, HEADER_FULL );
}

// The small header is only a wish: layout() falls back to the full one, for instance without a
// screen or with a depth other than the screen's.
void *ZQCALL zq_GfxImageCreateQB(int32_t width, int32_t height, uint32_t color, int32_t depth, int32_t flags)
{
    return create( width, height, color, depth, flags, HEADER_SMALL );
}

// Memory that the program gets next may be the same. If it still looked like an image, BLOAD would load no PNG there.
// Without the volatile, gcc leaves out a store into memory that is freed.
void ZQCALL zq_GfxImageDestroy(const void *image)
{
    // free() accepts null, the store does not.
    if( image ) {
        *(volatile int32_t *)image = 0;
    }
    free( (void *)image );
}

// ---------------------------------------------------------------------------- questions

#define IMAGEINFO( SUFFIX, TYPE )                                                           \
    int32_t ZQCALL zq_GfxImageInfo##SUFFIX( const void *image, TYPE *width, TYPE *height, TYPE *bytes, \
                                            TYPE *pitch, void **pixels, TYPE *size )        \
    {                                                                                       \
        ZQIMAGE found;                                                                      \
        if( !zq_hImageRead( image, &found ) ) {                                             \
            return zq_hError( ZQ_ERR_ARGUMENT );                                            \
        }                                                                                   \
        *width = found.width;                                                               \
        *height = found.height;                                                             \
        *bytes = (found.depth + 7) / 8;                                                     \
        *pitch = found.pitch;                                                               \
        *pixels = found.rows;                                                               \
        *size = (TYPE)(found.rows - (uint8_t *)image + (ptrdiff_t)found.pitch * found.height); \
        return ZQ_OK;                                                                       \
    }

// Two versions, because the program's variables that receive the answers may have 32 or 64 bits.
// They stay untouched when there is no image. The size runs from the image's address to the end of
// its last row, header included.
IMAGEINFO( 32, int32_t )
IMAGEINFO( 64, ZQLONGINT )

// ---------------------------------------------------------------------------- GET

// Bytes from the target to the end of its array; a pointer's target has no known end.
static uint64_t roomat(const void *target, const ZQARRAY *array)
{
    if( !array ) {
        return UINT64_MAX;
    }
    // Compared as numbers, since the target may lie outside the array. Then the room is 0 and GET
    // refuses; 40 bytes into an array of 100, it is 60.
    uintptr_t at = (uintptr_t)target, begin = (uintptr_t)array->ptr;
    return at >= begin && at - begin <= array->size ? array->size - (at - begin) : 0;
}

static void copyrows(const ZQSURFACE *from, ZQBOX part, const LAYOUT *l, uint8_t *to)
{
    size_t pitch = (size_t)zq_hPackedPitch( l->width, l->depth );
    for( int32_t y = part.y1; y <= part.y2; y++, to += pitch ) {
        const uint8_t *row = zq_hGfxAddress( from, part.x1, y );
        // An opened surface has at least a byte per pixel, so lower depths are packed here. From 8
        // bits on, the pitch is just the part's width in bytes, and a plain copy reads nothing
        // beside it.
        if( l->depth < 8 ) {
            zq_hPackRow( row, to, l->depth, l->width );
        } else {
            memcpy( to, row, pitch );
        }
    }
}

static int32_t get(const ZQSURFACE *from, ZQPIXEL a, ZQPIXEL b, void *target, const ZQARRAY *array, HEADERKIND header)
{
    ZQBOX part = zq_hBoxBetween( a.x, a.y, b.x, b.y );
    // Two opposite corners inside the clip box put the whole part inside. A part that sticks out
    // is refused, not cut.
    if( !target || !zq_hBoxHolds( &from->clip, part.x1, part.y1 ) || !zq_hBoxHolds( &from->clip, part.x2, part.y2 ) ) {
        return zq_hError( ZQ_ERR_ARGUMENT );
    }
    LAYOUT l = layout( part.x2 - part.x1 + 1, part.y2 - part.y1 + 1,
                       from->bytes == 1 ? from->depth : from->bytes * 8, header );
    uint64_t size = imagesize( &l );
    // Tested before the first write, so a target that is too small keeps its contents.
    if( size > roomat( target, array ) ) {
        return zq_hError( ZQ_ERR_ARGUMENT );
    }
    writeheader( target, &l );
    // The size without its rows is the length of whichever header was chosen.
    copyrows( from, part, &l, (uint8_t *)target + (size - zq_hPackedPitch( l.width, l.depth ) * (uint64_t)l.height) );
    return ZQ_OK;
}

static int32_t getfrom(const void *source, float x1, float y1, float x2, float y2, void *target, int32_t flags,
                       const ZQARRAY *array, HEADERKIND header)
{
    ZQSURFACE s;
    if( !zq_hGfxOpen( &s, source ) ) {
        return ZQ_ERR_ARGUMENT;
    }
    // The order matters: the first point becomes the last point, from which a relative second one
    // counts. On an image, (10, 10)-STEP(5, 5) ends at (15, 15) and takes 6 by 6 pixels.
    ZQPIXEL a = zq_hGfxPoint( &s, x1, y1, flags & ZQ_FIRST_RELATIVE );
    ZQPIXEL b = zq_hGfxPoint( &s, x2, y2, flags & ZQ_SECOND_RELATIVE );
    int32_t error = get( &s, a, b, target, array, header );
    // Reached after an error in get() as well, as every opened surface must be closed.
    zq_hGfxClose( &s, ZQ_UNCHANGED );
    return error;
}

int32_t ZQCALL zq_GfxGet(const void *source, float x1, float y1, float x2, float y2, void *target, int32_t flags,
                         const ZQARRAY *array)
{
    return getfrom( source, x1, y1, x2, y2, target, flags, array, HEADER_FULL );
}

int32_t ZQCALL zq_GfxGetQB(const void *source, float x1, float y1, float x2, float y2, void *target, int32_t flags,
                           const ZQARRAY *array)
{
    return getfrom( source, x1, y1, x2, y2, target, flags, array, HEADER_SMALL );
}

// ---------------------------------------------------------------------------- other depths

uint32_t zq_hRowRead(const uint8_t *row, int32_t depth, int32_t x, const uint32_t *palette)
{
    enum { BYTES24 = 3 };
    uint32_t color;
    switch( depth ) {
    case 8:
        return palette[row[x]];
    case 16:
        return zq_hUnpack565( ((const uint16_t *)row)[x] );
    case 24:
        row += (size_t)x * BYTES24;
        // Blue comes first in memory: the bytes &h10, &h20, &h30 give &hFF302010.
        return (uint32_t)ZQ_OPAQUE | (uint32_t)row[2] << 16 | (uint32_t)row[1] << 8 | row[0];
    default:                            // a file's rows may begin anywhere
        memcpy( &color, row + (size_t)x * sizeof color, sizeof color );
        return color;
    }
}

void zq_hRowWrite(uint8_t *row, int32_t depth, int32_t x, uint32_t color)
{
    enum { BYTES24 = 3 };
    if( depth == 16 ) {
        ((uint16_t *)row)[x] = (uint16_t)zq_hPack565( color );
    } else if( depth == 24 ) {
        // Copies the low three bytes, blue first as zq_hRowRead expects them, and drops alpha.
        memcpy( row + (size_t)x * BYTES24, &color, BYTES24 );
    } else {
        memcpy( row + (size_t)x * sizeof color, &color, sizeof color );
    }
}

// Alpha and green stay in place: &hFF112233 becomes &hFF332211.
static uint32_t swapredblue(uint32_t color)
{
    return (color & 0xff00ff00) | (color >> 16 & 255) | (color & 255) << 16;
}

// Depths are bits per pixel. Colours do not become palette indexes.
void ZQCALL zq_GfxImageConvertRow(const void *from, int32_t fromdepth, void *to, int32_t todepth, int32_t width,
                                  int32_t isrgb)
{
    // 24 bits occur only in rows, not on surfaces, so this depth goes around zq_hGfxDepth.
    fromdepth = fromdepth == 24 ? 24 : zq_hGfxDepth( fromdepth );
    todepth = todepth == 24 ? 24 : zq_hGfxDepth( todepth );
    if( fromdepth == 0 || todepth == 0 || (todepth <= 8 && fromdepth > 8) ) {
        zq_hError( ZQ_ERR_ARGUMENT );
        return;
    }
    if( todepth <= 8 ) {
        // Both sides hold palette indexes here, one byte each, so nothing is converted. The rows
        // may overlap, and a negative width copies nothing instead of becoming a huge size.
        memmove( to, from, width > 0 ? (size_t)width : 0 );
        return;
    }
    const uint32_t *palette = zq_hPalette();
    for( int32_t x = 0; x < width; x++ ) {
        // Rows below 8 bits have a byte per pixel here as well. Passed on as it is, such a depth
        // would be read as 32 bits.
        uint32_t color = zq_hRowRead( from, fromdepth < 8 ? 8 : fromdepth, x, palette );
        zq_hRowWrite( to, todepth, x, isrgb ? color : swapredblue( color ) );
    }
}
