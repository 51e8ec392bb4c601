// DRAW STRING: text at any pixel, in the built-in font or in one that a program has drawn.
//
// A program's font is an image. The bytes of its first row describe it: 0, the first and the last
// character's code, then the width of each. Below, the characters stand side by side.
#include "graphics/image.h"

typedef struct {
    ZQSURFACE      image;
    const uint8_t *widths;
    int32_t        first, last;
} FONT;

static int readfont(FONT *font)
{
    enum { VERSION, FIRST, LAST, WIDTHS };
    const uint8_t *head = font->image.pixels;
    int32_t size = font->image.width * font->image.bytes;
    if( font->image.height < 2 || size <= WIDTHS || head[VERSION] != 0 || head[FIRST] > head[LAST]
        || size < WIDTHS + head[LAST] - head[FIRST] + 1 ) {
        return 0;
    }
    font->first = head[FIRST];
    font->last = head[LAST];
    font->widths = head + WIDTHS;
    return 1;
}

// The character's place in the image; a code that the font lacks has no width.
static ZQBOX glyphof(const FONT *font, int32_t code)
{
    int32_t x = 0;
    if( code < font->first || code > font->last ) {
        return (ZQBOX){ 0, 1, -1, 1 };
    }
    for( int32_t i = font->first; i < code; i++ ) {
        x += font->widths[i - font->first];
    }
    return (ZQBOX){ x, 1, x + font->widths[code - font->first] - 1, font->image.height - 1 };
}

static void drawwith(const FONT *font, const ZQSURFACE *to, ZQPIXEL at, const ZQSTRING *text, const ZQPUTMODE *mode)
{
    for( ZQINT i = 0; i < text->len; i++ ) {
        ZQBOX glyph = glyphof( font, (uint8_t)text->data[i] );
        zq_hGfxTransfer( &font->image, glyph, to, at, mode );
        at.x += glyph.x2 - glyph.x1 + 1;
    }
}

static void drawbuiltin(const ZQSURFACE *to, ZQPIXEL at, const ZQSTRING *text, uint32_t pixel)
{
    int32_t height = zq_hGfxTextHeight();
    for( ZQINT i = 0; i < text->len && at.x <= to->clip.x2; i++, at.x += ZQ_GLYPH_WIDTH ) {
        zq_hGfxGlyph( to, at, (uint8_t)text->data[i], height, pixel );
    }
}

static int32_t drawfont(const void *image, const ZQSURFACE *to, ZQPIXEL at, const ZQSTRING *text, const ZQPUTMODE *mode)
{
    FONT font;
    if( !zq_hGfxOpen( &font.image, image ) ) {
        return ZQ_ERR_ARGUMENT;
    }
    int usable = font.image.bytes == to->bytes && readfont( &font );
    if( usable ) {
        drawwith( &font, to, at, text, mode );
    }
    zq_hGfxClose( &font.image, ZQ_UNCHANGED );
    return usable ? ZQ_OK : ZQ_ERR_ARGUMENT;
}

// With a font, the colour's place holds the alpha value of the modes that take one.
ZQINT ZQCALL zq_GfxDrawString(void *target, float x, float y, int32_t flags, const ZQSTRING *text, uint32_t color,
                              const void *font, int32_t mode, void *putter, void *blender, void *param)
{
    ZQSURFACE s;
    int32_t error = ZQ_ERR_ARGUMENT;
    if( zq_hGfxOpen( &s, target ) ) {
        ZQPIXEL at = zq_hGfxPoint( &s, x, y, zq_hIsStep( flags ) );
        if( font ) {
            ZQPUTMODE how = zq_hPutMode( mode, putter, (int32_t)color, blender, param );
            error = drawfont( font, &s, at, text, &how );
        } else {
            drawbuiltin( &s, at, text, zq_hPixelChosen( &s, color, flags ) );
            error = ZQ_OK;
        }
        zq_hGfxClose( &s, ZQ_CHANGED );
    }
    ZQ_FREETEMP( text );
    return zq_hResult( error );
}
