// Graphics: a screen in memory, and images that drawing statements treat like it.
//
// Colours come in two forms. A program's colour is a palette index, or &hAARRGGBB on surfaces with
// more than 8 bits per pixel. A pixel is what stands in memory: they differ with 16 bits.
#ifndef ZQ_GFX_H
#define ZQ_GFX_H

#include <math.h>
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
    const ZQTHREAD *drawer;             // the thread that drew last; null: none has, but for PSET
    int32_t  mode;                      // SCREEN's number; 0: it was opened by its size
    int      classic;                   // by the classic dialect's SCREEN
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
    int      drawcolorset;              // DRAW's C has chosen a colour, and no COLOR since then
    uint32_t drawcolor;
} ZQGFX;
extern ZQGFX zq_hGfx;

// Every depth that a program may ask for, as it is kept; 0 = there is none such.
int32_t  zq_hGfxDepth(int32_t depth);

static inline size_t zq_hGfxPageSize(void)
{
    return (size_t)zq_hGfx.pitch * (size_t)zq_hGfx.height;
}

static inline uint8_t *zq_hGfxPage(int32_t page)
{
    return zq_hGfx.memory + (size_t)page * zq_hGfxPageSize();
}

// Stores the error that there is no such screen, or none at all, and returns it. The first one is told.
int32_t  zq_hGfxRefuse(const char *why);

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
static inline ZQSURFACE zq_hGfxPageSurface(int32_t page)
{
    return (ZQSURFACE){
        .pixels = zq_hGfxPage( page ),
        .width = zq_hGfx.width,
        .height = zq_hGfx.height,
        .pitch = zq_hGfx.pitch,
        .bytes = zq_hGfx.bytes,
        .depth = zq_hGfx.depth,
        .clip = { 0, 0, zq_hGfx.width - 1, zq_hGfx.height - 1 },
        .isscreen = 1,
    };
}

// The window takes its picture where this thread pauses.
static inline void zq_hGfxDraws(void)
{
    const ZQTHREAD *thread = zq_hThread();
    if( zq_hGfx.drawer != thread ) {
        zq_hGfx.drawer = thread;
    }
}

// What a statement without an image draws on, while there is a screen.
static inline ZQSURFACE zq_hGfxActivePage(void)
{
    ZQSURFACE s = zq_hGfxPageSurface( zq_hGfx.active );
    const ZQBOX *view = &zq_hGfx.view;
    s.clip = (ZQBOX){ view->x1, view->y1, view->x2, view->y2 };  // one by one, they stay in registers
    return s;
}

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

enum { ZQ_OPAQUE = (int)0xff000000 };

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

// Bits that a colour of a surface with so many bytes per pixel has.
int32_t zq_hColorDepth(int32_t bytes);

static inline uint32_t zq_hPixelFrom(const ZQSURFACE *s, uint32_t color)
{
    if( s->bytes == 1 ) {
        return color & ((1u << s->depth) - 1);
    }
    return s->bytes == 2 ? zq_hPack565( color ) : color;
}

static inline uint32_t zq_hColorFrom(const ZQSURFACE *s, uint32_t pixel)
{
    return s->bytes == 2 ? zq_hUnpack565( pixel ) : pixel;
}

// Invisible in images: index 0, or this magenta.
enum { ZQ_TRANSPARENT = (int)0xffff00ff, ZQ_COLOR_BITS = 0xffffff };
static inline uint32_t zq_hPixelTransparent(int32_t bytes)
{
    if( bytes == 1 ) {
        return 0;
    }
    return bytes == 2 ? zq_hPack565( ZQ_TRANSPARENT ) : (uint32_t)ZQ_TRANSPARENT;
}

// Programs name colours with and without an alpha byte, and mean the same.
static inline int zq_hIsSameColor(uint32_t pixel, uint32_t other, int32_t bytes)
{
    uint32_t mask = bytes == 4 ? ZQ_COLOR_BITS : UINT32_MAX;
    return ((pixel ^ other) & mask) == 0;
}

// An image may have another depth than the screen, or there may be none.
static inline int zq_hSharesColors(const ZQSURFACE *s)
{
    return zq_hGfx.memory && (s->bytes == 1) == (zq_hGfx.bytes == 1);
}

// What a statement draws with that names no colour.
static inline uint32_t zq_hForeground(const ZQSURFACE *s)
{
    enum { WHITE = 15 };
    uint32_t own = s->bytes == 1 ? WHITE : UINT32_MAX;
    return zq_hPixelFrom( s, zq_hSharesColors( s ) ? zq_hGfx.foreground : own );
}

static inline uint32_t zq_hBackground(const ZQSURFACE *s)
{
    uint32_t own = s->bytes == 1 ? 0 : (uint32_t)ZQ_OPAQUE;
    return zq_hPixelFrom( s, zq_hSharesColors( s ) ? zq_hGfx.background : own );
}

// An operand that the flags may mark as left out.
enum { ZQ_NO_COLOR = (int)0x80000000, ZQ_NO_SECOND_COLOR = 0x40000000 };

static inline uint32_t zq_hPixelChosen(const ZQSURFACE *s, uint32_t color, int32_t flags)
{
    return flags & ZQ_NO_COLOR ? zq_hForeground( s ) : zq_hPixelFrom( s, color );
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
// Without green and blue, red is a colour number; without an index all colours are as at first: -1.
void     ZQCALL zq_GfxPalette(int32_t index, int32_t red, int32_t green, int32_t blue);
// PALETTE's colour number of a palette entry, and back.
int32_t  zq_hPaletteNumber(uint32_t rgb);
uint32_t zq_hPaletteColor(int32_t number);
// One of the two sets that screens with four colours have beside the background.
void     zq_hPaletteChoose(int32_t set);

// From &hBBGGRR, each from 0 to 63
uint32_t zq_hColorFrom63(uint32_t number);

// What OUT, INP and WAIT reach (ports.c); false: it is no port of a display.
int zq_hGfxOut(uint16_t port, uint8_t value);
int zq_hGfxIn(uint16_t port, int32_t *value);

// ---------------------------------------------------------------------------- coordinates

typedef struct {
    int32_t x, y;
} ZQPIXEL;

// Rounds, and keeps far points where integers can still count with them.
static inline int32_t zq_hGfxRound(double coordinate)
{
    enum { FAR_OFF = 1 << 24 };
    return coordinate > -FAR_OFF ? (int32_t)lrint( coordinate < FAR_OFF ? coordinate : FAR_OFF ) : -FAR_OFF;
}

// The pixel of a statement's point, which becomes the last point that STEP counts from.
// WINDOW and VIEW hold for the screen; an image's points are its pixels.
ZQPIXEL zq_hScreenPoint(float x, float y, int relative);
ZQPIXEL zq_hImagePoint(float x, float y, int relative);
static inline ZQPIXEL zq_hGfxPoint(const ZQSURFACE *s, float x, float y, int relative)
{
    return s->isscreen ? zq_hScreenPoint( x, y, relative ) : zq_hImagePoint( x, y, relative );
}

// The same for a point that is only asked about.
ZQPIXEL zq_hScreenPlace(double x, double y);
static inline ZQPIXEL zq_hGfxPlace(const ZQSURFACE *s, double x, double y)
{
    return s->isscreen ? zq_hScreenPlace( x, y ) : (ZQPIXEL){ zq_hGfxRound( x ), zq_hGfxRound( y ) };
}

// Statements with two points.
enum { ZQ_SECOND_RELATIVE = 1, ZQ_FIRST_RELATIVE = 2 };
// ... and those with one: 4, or this.
enum { ZQ_POINT_RELATIVE = 5 };
static inline int zq_hIsStep(int32_t flags)
{
    return (flags & ZQ_POINT_RELATIVE) == ZQ_POINT_RELATIVE;
}

ZQPOINT zq_hGfxLast(const ZQSURFACE *s);        // in pixels
void    zq_hGfxSetLast(const ZQSURFACE *s, ZQPOINT pixel);
float   ZQCALL zq_GfxCursor(int32_t what);      // the same for programs, one coordinate at a time
// How many pixels a radius of 1 has.
double  zq_hGfxScale(const ZQSURFACE *s);
// Without VIEW and WINDOW, the last point in the middle.
void    zq_hGfxResetView(void);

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

// The built-in characters come in three heights: 8, 14 and 16.
enum { ZQ_GLYPH_WIDTH = 8, ZQ_GLYPH_HEIGHT = 8, ZQ_GLYPH_HEIGHT_MAX = 16 };
// All 256, a byte for each of their rows, the left column in the high bit.
const uint8_t *zq_hFont(int32_t height);

// Draws its set bits.
void zq_hGfxGlyph(const ZQSURFACE *s, ZQPIXEL at, uint8_t code, int32_t height, uint32_t pixel);

// Takes the console over for a new screen.
void zq_hGfxTextStart(int32_t cellheight);
// The height that PRINT's characters have; without a screen the lowest.
int32_t zq_hGfxTextHeight(void);

#endif
