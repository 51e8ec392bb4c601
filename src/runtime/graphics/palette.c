// PALETTE: the colours behind the indexes of screens with up to 256 of them.
#include "graphics/gfx.h"

// Holds the colour table in zq_hGfx.palette, as opaque 32-bit colours, and translates between them
// and the colour numbers that programs use. The static kind chooses how a number is read, and
// zq_hPaletteColor and zq_hPaletteNumber must agree on it to be each other's inverse.
// zq_hPaletteStart sets it and fills the table from zq_hGfx.depth and zq_hGfx.memory, so both must
// be set before. The PALETTE functions then change or read single entries or the whole table, once
// isentry has found a screen and a valid index.
static ZQPALETTEKIND kind = ZQ_PALETTE_RGB;

enum { STANDARD = 16, GREYS = 16, WHEEL = 24, WHEELS = 9 };

static const uint32_t standard[STANDARD] = {
    0x000000, 0x0000aa, 0x00aa00, 0x00aaaa, 0xaa0000, 0xaa00aa, 0xaa5500, 0xaaaaaa,
    0x555555, 0x5555ff, 0x55ff55, 0x55ffff, 0xff5555, 0xff55ff, 0xffff55, 0xffffff,
};

static uint32_t rgb(uint32_t red, uint32_t green, uint32_t blue)
{
    // Each part is cut to 8 bits, so a value out of range wraps and cannot spill into its
    // neighbour: 256 becomes 0.
    return (uint32_t)ZQ_OPAQUE | (red & 255) << 16 | (green & 255) << 8 | (blue & 255);
}

// The palettes count brightness from 0 to 63.
static uint32_t from63(uint32_t value)
{
    value &= 63;
    // The two highest bits are repeated at the bottom, so that the range is filled to both ends: 0
    // stays 0, 32 becomes 130 and 63 becomes 255.
    return value << 2 | value >> 4;
}

uint32_t zq_hColorFrom63(uint32_t number)
{
    // The number has red in its lowest byte and blue in the third, the reverse of the result: 63
    // is full red. What the shifts leave above each part is cut off by from63.
    return rgb( from63( number ), from63( number >> 8 ), from63( number >> 16 ) );
}

// ---------------------------------------------------------------------------- colour numbers

uint32_t zq_hPaletteColor(int32_t number)
{
    uint32_t n = (uint32_t)number;
    if( kind == ZQ_PALETTE_16 ) {
        // The remainder is taken unsigned, so a negative number stays inside the table too: -1
        // gives entry 15.
        return (uint32_t)ZQ_OPAQUE | standard[n % STANDARD];
    }
    if( kind == ZQ_PALETTE_RGB ) {
        return zq_hColorFrom63( n );
    }
    // Bits 2, 1, 0 are two thirds of red, green, blue; bits 5, 4, 3 the last third.
    enum { TWO_THIRDS = 0xaa, THIRD = 0x55 };
    // For example 20 has bits 4 and 2: red gets 0xaa, green 0x55 and blue nothing, which is
    // 0xaa5500. Both bits of a part together make 0xff, so no sum overflows.
    return rgb( (n >> 2 & 1) * TWO_THIRDS + (n >> 5 & 1) * THIRD,
                (n >> 1 & 1) * TWO_THIRDS + (n >> 4 & 1) * THIRD,
                (n & 1) * TWO_THIRDS + (n >> 3 & 1) * THIRD );
}

int32_t zq_hPaletteNumber(uint32_t color)
{
    if( kind == ZQ_PALETTE_RGB ) {
        // Undoes zq_hColorFrom63: the upper six bits of each part are the value from 0 to 63, and
        // red goes back to the lowest byte. Parts that did not come from there lose their two
        // lowest bits.
        return (int32_t)((color >> 18 & 63) | (color >> 10 & 63) << 8 | (color >> 2 & 63) << 16);
    }
    // The other kinds have so few colours that the number is found by trying them in order.
    int32_t count = kind == ZQ_PALETTE_16 ? STANDARD : 64;
    for( int32_t number = 0; number < count; number++ ) {
        if( zq_hPaletteColor( number ) == (color | (uint32_t)ZQ_OPAQUE) ) {
            return number;
        }
    }
    return 0;                           // set as red, green and blue
}

// ---------------------------------------------------------------------------- the first palette

// 24 colours from blue through red and green back to blue, between two levels of brightness.
static void wheel(uint32_t *to, const uint8_t levels[5])
{
    enum { BLUE, GREEN, RED };
    static const uint8_t changing[] = { RED, BLUE, GREEN, RED, BLUE, GREEN };
    // These are positions in levels, not brightnesses. They begin at pure blue.
    uint8_t parts[] = { [BLUE] = 4, [GREEN] = 0, [RED] = 0 };
    for( int i = 0; i < WHEEL; i++ ) {
        to[i] = rgb( from63( levels[parts[RED]] ), from63( levels[parts[GREEN]] ), from63( levels[parts[BLUE]] ) );
        // One part moves by one level per colour, for four colours: up in even groups, down in odd
        // ones. Red rises, blue falls, green rises, red falls, blue rises, green falls. So
        // positions stay within 0 to 4, and the first three groups lead from blue to magenta, red
        // and yellow.
        parts[changing[i / 4]] += i / 4 % 2 ? -1 : 1;
    }
}

static void fill256(uint32_t *to)
{
    static const uint8_t greys[GREYS] = { 0, 5, 8, 11, 14, 17, 20, 24, 28, 32, 36, 40, 45, 50, 56, 63 };
    // Three groups of brightness, with 63, 28 and 16 at the top. Within each, the lowest level
    // rises from wheel to wheel, which makes the colours paler.
    static const uint8_t levels[WHEELS][5] = {
        { 0, 16, 31, 47, 63 }, { 31, 39, 47, 55, 63 }, { 45, 49, 54, 58, 63 },
        { 0, 7, 14, 21, 28 },  { 14, 17, 21, 24, 28 }, { 20, 22, 24, 26, 28 },
        { 0, 4, 8, 12, 16 },   { 8, 10, 12, 14, 16 },  { 11, 12, 13, 15, 16 },
    };
    for( int i = 0; i < GREYS; i++ ) {
        to[STANDARD + i] = rgb( from63( greys[i] ), from63( greys[i] ), from63( greys[i] ) );
    }
    for( int i = 0; i < WHEELS; i++ ) {
        // The wheels end at entry 247, as 16 + 16 + 9 * 24 is 248. The first 16 entries and the
        // last 8 keep what reset has put there.
        wheel( to + STANDARD + GREYS + i * WHEEL, levels[i] );
    }
}

static void reset(void)
{
    static const uint32_t four[] = { 0x000000, 0x55ffff, 0xff55ff, 0xffffff };
    static const uint32_t two[] = { 0x000000, 0xffffff };
    const uint32_t *first = zq_hGfx.depth == 1 ? two : zq_hGfx.depth == 2 ? four : standard;
    // The short tables have exactly as many colours as their depth can show, 2 or 4; all other
    // depths begin with the 16 standard ones.
    int count = first != standard ? 1 << zq_hGfx.depth : STANDARD;
    for( int i = 0; i < ZQ_PALETTE_SIZE; i++ ) {
        zq_hGfx.palette[i] = (uint32_t)ZQ_OPAQUE | (i < count ? first[i] : 0);
    }
    // This comes after the loop, which would otherwise overwrite the greys and wheels with black.
    // Without a screen the full palette is made as well, for zq_hPalette.
    if( zq_hGfx.depth >= 8 || !zq_hGfx.memory ) {
        fill256( zq_hGfx.palette );
    }
}

void zq_hPaletteStart(ZQPALETTEKIND newkind)
{
    kind = newkind;
    reset();
}

uint32_t *zq_hPalette(void)
{
    // Without a screen the default palette is made anew on each call, and kind goes back to RGB
    // with it.
    if( !zq_hGfx.memory ) {
        zq_hPaletteStart( ZQ_PALETTE_RGB );
    }
    return zq_hGfx.palette;
}

// ---------------------------------------------------------------------------- PALETTE

// Entries that the screen can show.
static int32_t entries(void)
{
    return zq_hGfx.memory && zq_hGfx.depth < 8 ? 1 << zq_hGfx.depth : ZQ_PALETTE_SIZE;
}

static int isentry(int32_t index)
{
    if( zq_hGfx.memory && index >= 0 && index < entries() ) {
        return 1;
    }
    zq_hError( ZQ_ERR_ARGUMENT );
    return 0;
}

void ZQCALL zq_GfxPalette(int32_t index, int32_t red, int32_t green, int32_t blue)
{
    // -1 for both index and red restores the colours of the current depth, but keeps kind. Without
    // a screen, -1 reaches isentry and is an error.
    if( index == -1 && red == -1 && zq_hGfx.memory ) {
        reset();
    } else if( isentry( index ) ) {
        // A negative green or blue means that red holds a whole colour number, to be read
        // according to kind.
        int isnumber = green < 0 || blue < 0;
        zq_hGfx.palette[index] = isnumber ? zq_hPaletteColor( red )
                                          : rgb( (uint32_t)red, (uint32_t)green, (uint32_t)blue );
    }
}

void zq_hPaletteChoose(int32_t set)
{
    // Only the lowest bit of set counts. Set 1 gives the same three colours that reset uses at
    // depth 2; entry 0, the background, is left alone.
    static const uint8_t sets[2][3] = { { 10, 12, 14 }, { 11, 13, 15 } };
    for( int i = 0; i < 3; i++ ) {
        zq_hGfx.palette[i + 1] = (uint32_t)ZQ_OPAQUE | standard[sets[set & 1][i]];
    }
}

// If green or blue has no place to go, red receives the colour number instead of a part from 0 to
// 255. After a wrong index nothing is written.
#define PALETTECOLORS( SUFFIX, TYPE )                                                       \
    void ZQCALL zq_GfxPaletteGet##SUFFIX( int32_t index, TYPE *red, TYPE *green, TYPE *blue ) \
    {                                                                                       \
        if( !isentry( index ) ) {                                                           \
            return;                                                                         \
        }                                                                                   \
        uint32_t color = zq_hGfx.palette[index];                                            \
        if( !green || !blue ) {                                                             \
            *red = zq_hPaletteNumber( color );                                              \
            return;                                                                         \
        }                                                                                   \
        *red = color >> 16 & 255;                                                           \
        *green = color >> 8 & 255;                                                          \
        *blue = color & 255;                                                                \
    }

// Without a screen, entries() is not 0, so isentry fails at the first index: the error is set
// once, and the array is not touched.
#define PALETTES( SUFFIX, TYPE )                                                            \
    void ZQCALL zq_GfxPaletteGetUsing##SUFFIX( TYPE *numbers )                              \
    {                                                                                       \
        for( int32_t i = 0; i < entries() && isentry( i ); i++ ) {                          \
            numbers[i] = zq_hPaletteNumber( zq_hGfx.palette[i] );                           \
        }                                                                                   \
    }                                                                                       \
                                                                                            \
    /* -1 leaves a colour as it is. */                                                      \
    void ZQCALL zq_GfxPaletteUsing##SUFFIX( const TYPE *numbers )                           \
    {                                                                                       \
        for( int32_t i = 0; i < entries() && isentry( i ); i++ ) {                          \
            if( numbers[i] != -1 ) {                                                        \
                zq_hGfx.palette[i] = zq_hPaletteColor( (int32_t)numbers[i] );               \
            }                                                                               \
        }                                                                                   \
    }

PALETTECOLORS( , int32_t )
PALETTECOLORS( 64, ZQLONGINT )
PALETTES( 16, int16_t )
PALETTES( , int32_t )
PALETTES( 64, ZQLONGINT )
