// Graphics: a screen in memory, and images that drawing statements treat like it.
//
// Colours come in two forms. A program's colour is a palette index, or &hAARRGGBB on surfaces with
// more than 8 bits per pixel. A pixel is what stands in memory: they differ with 16 bits.
#ifndef ZQ_GFX_H
#define ZQ_GFX_H

#include "zq.h"

// ---------------------------------------------------------------------------- the screen

enum { ZQ_PALETTE_SIZE = 256 };

typedef struct {
    int32_t x1, y1, x2, y2;             // the last column and row belong to it
} ZQBOX;

// All zero = no screen.
typedef struct {
    uint8_t *memory;                    // its pages, one behind the other
    uint32_t number;                    // counts the screens that the program has opened
    int      fullscreen;                // as the window that shows it
    int32_t  mode;                      // SCREEN's number; 0: it was opened by its size
    int32_t  width, height;
    int32_t  depth;                     // bits that a colour has: 1 to 8, 16 or 32
    int32_t  bytes;                     // per pixel
    int32_t  pitch;                     // bytes per row
    int32_t  pages, active, visible;
    int32_t  rate;
    double   aspect;                    // of CIRCLE, when it names none
    uint32_t foreground, background;    // the program's colours
    uint32_t palette[ZQ_PALETTE_SIZE];  // as &hFFRRGGBB
    ZQBOX    view;
    int      viewset;                   // VIEW has narrowed it ...
    int      viewscreen;                // ... and coordinates still count from the screen's corner
    int32_t  drawscale;                 // DRAW's S in quarters, and its direction in degrees
    double   drawangle;
} ZQGFX;
extern ZQGFX zq_hGfx;

// Every depth that a program may ask for, as it is kept; 0 = there is none such.
int32_t  zq_hGfxDepth(int32_t depth);

size_t   zq_hGfxPageSize(void);
uint8_t *zq_hGfxPage(int32_t page);
int32_t  ZQCDECL zq_GfxPageSet(int32_t active, int32_t visible);
int32_t  ZQCALL  zq_GfxFlip(int32_t from, int32_t to);

// ---------------------------------------------------------------------------- surfaces

// What a statement draws on or reads from.
typedef struct {
    uint8_t *pixels;
    int32_t  width, height;
    int32_t  pitch;
    int32_t  bytes;                     // per pixel: 1, 2 or 4
    int32_t  depth;
    ZQBOX    clip;                      // what may be changed
    int      isscreen;
    uint8_t *packed;                    // where the pixels came from when they were packed
} ZQSURFACE;

// The active page (null) or an image; false with a stored error when there is none.
// Every opened surface is closed; ZQ_CHANGED brings packed pixels back into the image.
int zq_hGfxOpen(ZQSURFACE *s, const void *image);
enum { ZQ_UNCHANGED, ZQ_CHANGED };
void zq_hGfxClose(ZQSURFACE *s, int changed);
// A page without VIEW's limits.
ZQSURFACE zq_hGfxPageSurface(int32_t page);

static inline uint8_t *zq_hGfxAddress(const ZQSURFACE *s, int32_t x, int32_t y)
{
    return s->pixels + (ptrdiff_t)y * s->pitch + (ptrdiff_t)x * s->bytes;
}

static inline uint32_t zq_hPixelRead(const uint8_t *at, int32_t bytes)
{
    if( bytes == 1 ) {
        return *at;
    }
    return bytes == 2 ? *(const uint16_t *)at : *(const uint32_t *)at;
}

static inline void zq_hPixelWrite(uint8_t *at, int32_t bytes, uint32_t pixel)
{
    if( bytes == 1 ) {
        *at = (uint8_t)pixel;
    } else if( bytes == 2 ) {
        *(uint16_t *)at = (uint16_t)pixel;
    } else {
        *(uint32_t *)at = pixel;
    }
}

static inline int zq_hBoxHolds(const ZQBOX *box, int64_t x, int64_t y)
{
    return x >= box->x1 && x <= box->x2 && y >= box->y1 && y <= box->y2;
}

static inline void zq_hGfxPlot(const ZQSURFACE *s, int64_t x, int64_t y, uint32_t pixel)
{
    if( zq_hBoxHolds( &s->clip, x, y ) ) {
        zq_hPixelWrite( zq_hGfxAddress( s, (int32_t)x, (int32_t)y ), s->bytes, pixel );
    }
}

// A row from x1 to x2, and a filled box, as far as they may be drawn.
void zq_hGfxRow(const ZQSURFACE *s, int64_t x1, int64_t x2, int64_t y, uint32_t pixel);
void zq_hGfxFill(const ZQSURFACE *s, ZQBOX box, uint32_t pixel);

static inline ZQBOX zq_hBoxMeet(ZQBOX a, ZQBOX b)
{
    return (ZQBOX){ a.x1 > b.x1 ? a.x1 : b.x1, a.y1 > b.y1 ? a.y1 : b.y1,
                    a.x2 < b.x2 ? a.x2 : b.x2, a.y2 < b.y2 ? a.y2 : b.y2 };
}

// From any two opposite corners
static inline ZQBOX zq_hBoxBetween(int32_t x1, int32_t y1, int32_t x2, int32_t y2)
{
    return (ZQBOX){ x1 < x2 ? x1 : x2, y1 < y2 ? y1 : y2, x1 < x2 ? x2 : x1, y1 < y2 ? y2 : y1 };
}

static inline int zq_hBoxEmpty(ZQBOX box)
{
    return box.x2 < box.x1 || box.y2 < box.y1;
}

// ---------------------------------------------------------------------------- colours

uint32_t zq_hPixelFrom(const ZQSURFACE *s, uint32_t color);
uint32_t zq_hColorFrom(const ZQSURFACE *s, uint32_t pixel);

enum { ZQ_OPAQUE = (int)0xff000000 };
// Invisible in images: index 0, or this magenta.
enum { ZQ_TRANSPARENT = (int)0xffff00ff, ZQ_COLOR_BITS = 0xffffff };
uint32_t zq_hPixelTransparent(int32_t bytes);

// Programs name colours with and without an alpha byte, and mean the same.
static inline int zq_hIsSameColor(uint32_t pixel, uint32_t other, int32_t bytes)
{
    uint32_t mask = bytes == 4 ? ZQ_COLOR_BITS : UINT32_MAX;
    return ((pixel ^ other) & mask) == 0;
}

// What a statement draws with that names no colour.
uint32_t zq_hForeground(const ZQSURFACE *s);
uint32_t zq_hBackground(const ZQSURFACE *s);
// An operand that the flags may mark as left out.
enum { ZQ_NO_COLOR = (int)0x80000000, ZQ_NO_SECOND_COLOR = 0x40000000 };
uint32_t zq_hPixelChosen(const ZQSURFACE *s, uint32_t color, int32_t flags);

static inline uint32_t zq_hPack565(uint32_t rgb)
{
    return (rgb >> 8 & 0xf800) | (rgb >> 5 & 0x07e0) | (rgb >> 3 & 0x001f);
}

static inline uint32_t zq_hUnpack565(uint32_t pixel)
{
    uint32_t red = pixel >> 11 & 31, green = pixel >> 5 & 63, blue = pixel & 31;
    return (uint32_t)ZQ_OPAQUE | (red << 3 | red >> 2) << 16 | (green << 2 | green >> 4) << 8
         | (blue << 3 | blue >> 2);
}

// The colour numbers of PALETTE depend on what the screen stands for.
typedef enum {
    ZQ_PALETTE_16,                      // one of the 16 standard colours
    ZQ_PALETTE_64,                      // two bits for each of red, green and blue
    ZQ_PALETTE_RGB                      // &hBBGGRR, each from 0 to 63
} ZQPALETTEKIND;
void     zq_hPaletteStart(ZQPALETTEKIND kind);
// The screen's palette; without a screen the one that most have.
uint32_t *zq_hPalette(void);
// PALETTE's colour number of a palette entry, and back.
int32_t  zq_hPaletteNumber(uint32_t rgb);
uint32_t zq_hPaletteColor(int32_t number);

// ---------------------------------------------------------------------------- coordinates

typedef struct {
    int32_t x, y;
} ZQPIXEL;

// The pixel of a statement's point, which becomes the last point that STEP counts from.
// WINDOW and VIEW hold for the screen; an image's points are its pixels.
ZQPIXEL zq_hGfxPoint(const ZQSURFACE *s, float x, float y, int relative);
// The same for a point that is only asked about.
ZQPIXEL zq_hGfxPlace(const ZQSURFACE *s, double x, double y);

// Statements with two points.
enum { ZQ_SECOND_RELATIVE = 1, ZQ_FIRST_RELATIVE = 2 };
// ... and those with one: 4, or this.
enum { ZQ_POINT_RELATIVE = 5 };
static inline int zq_hIsStep(int32_t flags)
{
    return (flags & ZQ_POINT_RELATIVE) == ZQ_POINT_RELATIVE;
}

typedef struct {
    double x, y;
} ZQPOINT;

ZQPOINT zq_hGfxLast(const ZQSURFACE *s);        // in pixels
void    zq_hGfxSetLast(const ZQSURFACE *s, ZQPOINT pixel);
float   ZQCALL zq_GfxCursor(int32_t what);      // the same for programs, one coordinate at a time
// How many pixels a radius of 1 has.
double  zq_hGfxScale(const ZQSURFACE *s);
// Without VIEW and WINDOW, the last point in the middle.
void    zq_hGfxResetView(void);

// Rounds, and keeps far points where integers can still count with them.
int32_t zq_hGfxRound(double coordinate);

// ---------------------------------------------------------------------------- shapes

enum { ZQ_LINE_SOLID = 0xffff };
void zq_hGfxLine(const ZQSURFACE *s, ZQPIXEL from, ZQPIXEL to, uint32_t pixel, uint32_t style);

// What PAINT lays down: one pixel value, or rows of 8 that repeat.
enum { ZQ_TILE_WIDTH = 8, ZQ_TILE_ROWS = 64 };
typedef struct {
    int32_t  rows;                      // 0: the first pixel is all there is
    uint32_t pixel[ZQ_TILE_ROWS][ZQ_TILE_WIDTH];
} ZQTILE;
void zq_hGfxFlood(const ZQSURFACE *s, ZQPIXEL from, const ZQTILE *tile, uint32_t border);

// ---------------------------------------------------------------------------- text

enum { ZQ_GLYPH_SIZE = 8 };             // columns, rows and bytes of a built-in character
extern const uint8_t zq_hFont[256][ZQ_GLYPH_SIZE];

// The character's set bits in a cell of that height.
void zq_hGfxGlyph(const ZQSURFACE *s, ZQPIXEL at, uint8_t code, int32_t height, uint32_t pixel);

// Which built-in character it is; negative: none.
int32_t zq_hFontCode(uint32_t unicode);

// Takes the console over for a new screen.
void zq_hGfxTextStart(int32_t cellheight);

#endif
