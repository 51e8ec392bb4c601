// PUT: draws images, and the ways in which their pixels meet those underneath.
#include "graphics/image.h"

// Draws one surface onto another, pixel by pixel, in the way a putter function decides. zq_GfxPut
// opens both surfaces, packs the putter with its parameter in a ZQPUTMODE and calls
// zq_hGfxTransfer, which cuts the rectangle to the image and to the target's clip box. The putter
// then gets plain addresses, sizes and pitches and checks no bounds itself. If both surfaces share
// their pixels, putonitself first chooses an order in which no pixel is overwritten before it is
// read.
enum { OPAQUE_ALPHA = 255 };

// ---------------------------------------------------------------------------- one pixel

// Each mode is a function of two pixels. The loops below are compiled once for every mode and size,
// so that nothing is called or decided for each pixel.
typedef struct {
    int32_t  bytes;
    // From 0 to 255. Only mixblend and mixadd use it; mixalpha takes the alpha value of each
    // pixel.
    uint32_t alpha;
} HOW;
typedef uint32_t MIX(uint32_t from, uint32_t to, HOW how);

static inline int istransparent(uint32_t pixel, int32_t bytes)
{
    return zq_hIsSameColor( pixel, zq_hPixelTransparent( bytes ), bytes );
}

static inline uint32_t mixtrans(uint32_t from, uint32_t to, HOW how)
{
    return istransparent( from, how.bytes ) ? to : from;
}

static inline uint32_t mixpreset(uint32_t from, uint32_t to, HOW how)
{
    (void)to;
    // Flips the colour bits alone, so that the alpha value of the image survives.
    if( how.bytes == 4 ) {
        return from ^ ZQ_COLOR_BITS;
    }
    // A palette index must stay within the screen's depth: at depth 4, 5 becomes 10, where a plain
    // ~ would give 250. If the screen does not use indexes, all bits are flipped.
    return how.bytes == 1 && zq_hGfx.bytes == 1 ? ~from & ((1u << zq_hGfx.depth) - 1) : ~from;
}

static inline uint32_t mixand(uint32_t from, uint32_t to, HOW how)
{
    (void)how;
    return from & to;
}

static inline uint32_t mixor(uint32_t from, uint32_t to, HOW how)
{
    (void)how;
    return from | to;
}

static inline uint32_t mixxor(uint32_t from, uint32_t to, HOW how)
{
    (void)how;
    return from ^ to;
}

// Two of a colour's four parts, in 16 bits each: what is done with them is done for both at once.
static const uint32_t PAIR = 0x00ff00ff;

// Divides both, and rounds. They are 255 * 255 at most.
static inline uint32_t divide255(uint32_t pair)
{
    const uint32_t HALF = 0x00800080;
    pair += HALF;
    // Adding the upper byte again turns a division by 256 into one by 255. For 255 * 128 = 32640:
    // plus 128 is 32768, plus 128 is 32896, and shifted that is 128. Even 65025 ends at 65407,
    // below 65536, so nothing carries into the other half.
    return (pair + (pair >> 8 & PAIR)) >> 8 & PAIR;
}

static inline uint32_t coverpair(uint32_t from, uint32_t to, uint32_t alpha)
{
    // The two weights add up to 255, which keeps each half within the limit of divide255. An alpha
    // of 255 gives exactly the upper colour, and 0 the lower one.
    return divide255( (from & PAIR) * alpha + (to & PAIR) * (OPAQUE_ALPHA - alpha) );
}

// The more the upper colour covers, the less of the lower one stays; alpha values add up.
static inline uint32_t cover(uint32_t from, uint32_t to, uint32_t alpha)
{
    // With its own alpha part set to 255, the upper pixel adds exactly alpha to the result: 128
    // over a pixel with 0 gives 128, over one with 255 it stays 255.
    from |= (uint32_t)ZQ_OPAQUE;
    // Shifted down, alpha and green fall into the places of PAIR; unshifted, red and blue do.
    return coverpair( from >> 8, to >> 8, alpha ) << 8 | coverpair( from, to, alpha );
}

// A sum above 255 has a ninth bit, and becomes 255.
static inline uint32_t brightenpair(uint32_t from, uint32_t to, uint32_t alpha)
{
    uint32_t sum = divide255( (from & PAIR) * alpha ) + (to & PAIR);
    uint32_t ninth = sum >> 8 & 0x00010001;
    // For example 200 + 100 is 0x12c: its ninth bit becomes 255, is laid over the low byte, and
    // the mask removes the bit itself.
    return (sum | ninth * 255) & PAIR;
}

static inline uint32_t brighten(uint32_t from, uint32_t to, uint32_t alpha)
{
    // Without an alpha part in the upper pixel, the sum leaves the lower pixel's alpha as it was.
    from &= ZQ_COLOR_BITS;
    return brightenpair( from >> 8, to >> 8, alpha ) << 8 | brightenpair( from, to, alpha );
}

// Palette indexes cannot be mixed: below, those images are drawn as with TRANS.
static inline uint32_t mixalpha(uint32_t from, uint32_t to, HOW how)
{
    // Pixels of two bytes have no alpha value of their own either, so they are drawn as with TRANS
    // too.
    return how.bytes == 4 ? cover( from, to, from >> 24 ) : mixtrans( from, to, how );
}

static inline uint32_t mixblend(uint32_t from, uint32_t to, HOW how)
{
    if( how.bytes == 1 || istransparent( from, how.bytes ) ) {
        return mixtrans( from, to, how );
    }
    // Colours of 5, 6 and 5 bits are widened to 8 bits a part for the calculation, and packed
    // again afterwards.
    return how.bytes == 4 ? cover( from, to, how.alpha )
                          : zq_hPack565( cover( zq_hUnpack565( from ), zq_hUnpack565( to ), how.alpha ) );
}

static inline uint32_t mixadd(uint32_t from, uint32_t to, HOW how)
{
    // As in mixblend, a transparent pixel must be caught before the calculation, or its colour
    // would be added to the picture.
    if( how.bytes == 1 || istransparent( from, how.bytes ) ) {
        return mixtrans( from, to, how );
    }
    return how.bytes == 4 ? brighten( from, to, how.alpha )
                          : zq_hPack565( brighten( zq_hUnpack565( from ), zq_hUnpack565( to ), how.alpha ) );
}

// ---------------------------------------------------------------------------- all pixels

typedef struct {
    const uint8_t *from;
    uint8_t *to;
    int32_t  width, height;
    // Bytes from one row to the next. putonitself makes them negative to go upwards, and 0 for a
    // single row.
    int32_t  frompitch, topitch;
} AREA;

#define INLINE static inline __attribute__((always_inline))

INLINE void mixsized(AREA a, HOW how, MIX *mix)
{
    for( ; a.height > 0; a.height--, a.from += a.frompitch, a.to += a.topitch ) {
        for( int32_t at = 0; at < a.width * how.bytes; at += how.bytes ) {
            // Both pixels are read before the result is written, and each row runs from left to
            // right. putonitself relies on that order when an image moves to the left.
            uint32_t pixel = mix( zq_hPixelRead( a.from + at, how.bytes ), zq_hPixelRead( a.to + at, how.bytes ), how );
            zq_hPixelWrite( a.to + at, how.bytes, pixel );
        }
    }
}

INLINE void mixall(AREA a, int32_t bytes, void *param, MIX *mix)
{
    // For these modes the pointer is no address: zq_hPutMode has stored the alpha value in it.
    uint32_t alpha = (uint32_t)(uintptr_t)param & 255;
    // The sizes are written as constants so that each call becomes a loop of its own. Any size
    // other than 1 or 2 is handled as 4.
    if( bytes == 1 ) {
        mixsized( a, (HOW){ 1, alpha }, mix );
    } else if( bytes == 2 ) {
        mixsized( a, (HOW){ 2, alpha }, mix );
    } else {
        mixsized( a, (HOW){ 4, alpha }, mix );
    }
}

#define PUTTER( NAME )                                                                      \
    void ZQCDECL zq_hPut##NAME( const uint8_t *from, uint8_t *to, int32_t width, int32_t height, \
                                int32_t frompitch, int32_t topitch, int32_t bytes, void *blender, void *param )

#define MIXPUTTER( NAME, MIX )                                                              \
    PUTTER( NAME )                                                                          \
    {                                                                                       \
        (void)blender;                                                                      \
        mixall( (AREA){ from, to, width, height, frompitch, topitch }, bytes, param, MIX ); \
    }

MIXPUTTER( Trans,  mixtrans )
MIXPUTTER( PReset, mixpreset )
MIXPUTTER( And,    mixand )
MIXPUTTER( Or,     mixor )
MIXPUTTER( Xor,    mixxor )
MIXPUTTER( Alpha,  mixalpha )
MIXPUTTER( Blend,  mixblend )
MIXPUTTER( Add,    mixadd )

PUTTER( PSet )
{
    (void)blender;
    (void)param;
    for( ; height > 0; height--, from += frompitch, to += topitch ) {
        // Rows are copied as bytes, transparent pixels included. When an image is put on itself
        // the two rows can overlap, which memcpy does not allow.
        memmove( to, from, (size_t)width * (size_t)bytes );
    }
}

// The program's function gets and returns colours.
PUTTER( Custom )
{
    typedef uint32_t ZQCALL BLENDER( uint32_t from, uint32_t to, void *param );
    BLENDER *blend = (BLENDER *)blender;
    // Describes only the pixel format, for the conversions; it has no pixels of its own.
    ZQSURFACE form = { .bytes = bytes, .depth = zq_hColorDepth( bytes ) };
    for( ; height > 0; height--, from += frompitch, to += topitch ) {
        for( int32_t at = 0; at < width * bytes; at += bytes ) {
            uint32_t color = blend( zq_hColorFrom( &form, zq_hPixelRead( from + at, bytes ) ),
                                    zq_hColorFrom( &form, zq_hPixelRead( to + at, bytes ) ), param );
            zq_hPixelWrite( to + at, bytes, zq_hPixelFrom( &form, color ) );
        }
    }
}

// ---------------------------------------------------------------------------- PUT

ZQPUTMODE zq_hPutMode(int32_t mode, void *putter, int32_t alpha, void *blender, void *param)
{
    enum { CUSTOM = 8 };
    if( mode == CUSTOM ) {
        return (ZQPUTMODE){ (ZQPUTTER *)putter, blender, param };
    }
    // Without this limit, mixall would cut 300 to its low byte and draw with 44 instead of 255.
    alpha = alpha < 0 ? 0 : alpha > OPAQUE_ALPHA ? OPAQUE_ALPHA : alpha;
    return (ZQPUTMODE){ (ZQPUTTER *)putter, NULL, (void *)(intptr_t)alpha };
}

static void putarea(AREA a, int32_t bytes, const ZQPUTMODE *mode)
{
    mode->putter( a.from, a.to, a.width, a.height, a.frompitch, a.topitch, bytes, mode->blender, mode->param );
}

// An image that moves within itself must not be read where it has been drawn on already. So it begins with the last
// row on its way down; and on its way to the right with the last part of each row, which it copies first.
static void putonitself(AREA a, int32_t right, int32_t down, int32_t bytes, const ZQPUTMODE *mode)
{
    if( down > 0 ) {
        // Both addresses go to the last row and both pitches change sign, so the putter walks
        // upwards without knowing it.
        a.from += (ptrdiff_t)(a.height - 1) * a.frompitch;
        a.to += (ptrdiff_t)(a.height - 1) * a.topitch;
        a.frompitch = -a.frompitch;
        a.topitch = -a.topitch;
    }
    // With another row as the source, the order of rows is enough. Within the same row, a move to
    // the left reads ahead of what it writes. Only a move to the right in the same row needs the
    // copies below.
    if( down != 0 || right <= 0 ) {
        putarea( a, bytes, mode );
        return;
    }
    enum { PART = 256 };
    // Aligned, as the putter reads pixels of up to four bytes from it.
    _Alignas(uint32_t) uint8_t taken[PART * 4];
    for( ; a.height > 0; a.height--, a.from += a.frompitch, a.to += a.topitch ) {
        // A row of 600 pixels is drawn in parts that begin at 344, 88 and 0. Each lands on itself
        // or further right, where the pixels have already been taken.
        for( int32_t left = a.width; left > 0; ) {
            int32_t width = left < PART ? left : PART;
            left -= width;
            memcpy( taken, a.from + left * bytes, (size_t)(width * bytes) );
            putarea( (AREA){ taken, a.to + left * bytes, width, 1, 0, 0 }, bytes, mode );
        }
    }
}

void zq_hGfxTransfer(const ZQSURFACE *from, ZQBOX part, const ZQSURFACE *to, ZQPIXEL at, const ZQPUTMODE *mode)
{
    ZQBOX whole = { 0, 0, from->width - 1, from->height - 1 };
    ZQBOX taken = zq_hBoxMeet( part, whole );
    // Measured from the part as it was asked for, before it is cut, so that a part reaching beyond
    // the image keeps its place.
    int32_t right = at.x - part.x1, down = at.y - part.y1;
    ZQBOX seen = { taken.x1 + right, taken.y1 + down, taken.x2 + right, taken.y2 + down };
    seen = zq_hBoxMeet( seen, to->clip );
    if( zq_hBoxEmpty( taken ) || zq_hBoxEmpty( seen ) ) {
        return;
    }
    // Back from the target to the image: if x 0 of the image goes to -10 and the clip box begins
    // at 0, reading begins at x 10.
    AREA area = { zq_hGfxAddress( from, seen.x1 - right, seen.y1 - down ), zq_hGfxAddress( to, seen.x1, seen.y1 ),
                  seen.x2 - seen.x1 + 1, seen.y2 - seen.y1 + 1, from->pitch, to->pitch };
    if( from->pixels == to->pixels ) {
        putonitself( area, right, down, to->bytes, mode );
    } else {
        putarea( area, to->bytes, mode );
    }
}

static ZQBOX chosenpart(const ZQSURFACE *s, int32_t x1, int32_t y1, int32_t x2, int32_t y2, int32_t flags)
{
    enum { NONE = -65536 };
    // Only all four together mean the whole image; a single one is taken as a coordinate.
    if( x1 == NONE && y1 == NONE && x2 == NONE && y2 == NONE ) {
        return (ZQBOX){ 0, 0, s->width - 1, s->height - 1 };
    }
    int isstep = flags & ZQ_SECOND_RELATIVE;
    // The sum is made in double, where two large coordinates cannot overflow. The box may reach
    // beyond the image, as zq_hGfxTransfer cuts it.
    return zq_hBoxBetween( zq_hGfxRound( x1 ), zq_hGfxRound( y1 ),
                           zq_hGfxRound( x2 + (isstep ? (double)x1 : 0) ),
                           zq_hGfxRound( y2 + (isstep ? (double)y1 : 0) ) );
}

int32_t ZQCALL zq_GfxPut(void *target, float x, float y, const void *image, int32_t x1, int32_t y1, int32_t x2,
                         int32_t y2, int32_t flags, int32_t mode, void *putter, int32_t alpha, void *blender,
                         void *param)
{
    ZQSURFACE to, from;
    if( !image ) {
        return zq_hError( ZQ_ERR_ARGUMENT );
    }
    if( !zq_hGfxOpen( &to, target ) ) {
        return ZQ_ERR_ARGUMENT;
    }
    int32_t error = ZQ_ERR_ARGUMENT;
    if( zq_hGfxOpen( &from, image ) ) {
        // Pixels are never converted between sizes, so an image of another pixel size is refused.
        if( from.bytes == to.bytes ) {
            ZQPIXEL at = zq_hGfxPoint( &to, x, y, flags & ZQ_FIRST_RELATIVE );
            ZQPUTMODE how = zq_hPutMode( mode, putter, alpha, blender, param );
            zq_hGfxTransfer( &from, chosenpart( &from, x1, y1, x2, y2, flags ), &to, at, &how );
            error = ZQ_OK;
        }
        zq_hGfxClose( &from, ZQ_UNCHANGED );
    }
    // Reached whenever the target was opened, even if the image could not be, so that each open
    // surface is closed again.
    zq_hGfxClose( &to, ZQ_CHANGED );
    return zq_hResult( error );
}
