// Text on the screen: what the console's statements do while there is one.
#include "console/console.h"
#include "graphics/gfx.h"

typedef struct {
    int32_t cellheight;
    int32_t column, row;                // from 0; one past the last column when a line is full
    int32_t top, bottom;                // rows that scroll
    int     viewset;                    // VIEW PRINT has chosen them
} TEXT;
static TEXT text;

static int32_t columns(void)
{
    int32_t count = zq_hGfx.width / ZQ_GLYPH_SIZE;
    return count > 0 ? count : 1;
}

static int32_t rows(void)
{
    int32_t count = zq_hGfx.height / text.cellheight;
    return count > 0 ? count : 1;
}

static ZQBOX cells(int32_t column, int32_t row, int32_t width, int32_t height)
{
    return (ZQBOX){ column * ZQ_GLYPH_SIZE, row * text.cellheight,
                    (column + width) * ZQ_GLYPH_SIZE - 1, (row + height) * text.cellheight - 1 };
}

// The top row of the built-in character that a row of a higher cell shows.
static int32_t glyphrow(int32_t y, int32_t cellheight)
{
    return y * ZQ_GLYPH_SIZE / cellheight;
}

void zq_hGfxGlyph(const ZQSURFACE *s, ZQPIXEL at, uint8_t code, int32_t height, uint32_t pixel)
{
    for( int32_t y = 0; y < height; y++ ) {
        uint8_t bits = zq_hFont[code][glyphrow( y, height )];
        for( int32_t x = 0; bits; x++, bits = (uint8_t)(bits << 1) ) {
            if( bits & 0x80 ) {
                zq_hGfxPlot( s, (int64_t)at.x + x, (int64_t)at.y + y, pixel );
            }
        }
    }
}

// ---------------------------------------------------------------------------- PRINT

static void scroll(const ZQSURFACE *s)
{
    int32_t last = text.bottom;
    uint8_t *to = zq_hGfxAddress( s, 0, text.top * text.cellheight );
    size_t rowsize = (size_t)text.cellheight * (size_t)s->pitch;
    memmove( to, to + rowsize, (size_t)(last - text.top) * rowsize );
    zq_hGfxFill( s, cells( 0, last, columns() + 1, 1 ), zq_hBackground( s ) );
}

static void newline(const ZQSURFACE *s)
{
    text.column = 0;
    if( text.row == text.bottom && s->height >= text.cellheight ) {
        scroll( s );
    } else if( text.row + 1 < rows() ) {
        text.row++;
    }
}

static void put(const ZQSURFACE *s, uint8_t code)
{
    if( text.column >= columns() ) {
        newline( s );
    }
    ZQBOX cell = cells( text.column, text.row, 1, 1 );
    zq_hGfxFill( s, cell, zq_hBackground( s ) );
    zq_hGfxGlyph( s, (ZQPIXEL){ cell.x1, cell.y1 }, code, text.cellheight, zq_hForeground( s ) );
    text.column++;
}

static void write(const char *from, size_t len)
{
    ZQSURFACE s = zq_hGfxPageSurface( zq_hGfx.active );
    for( size_t i = 0; i < len; i++ ) {
        if( from[i] == '\n' ) {
            newline( &s );
        } else if( from[i] == '\r' ) {
            text.column = 0;
        } else {
            put( &s, (uint8_t)from[i] );
        }
    }
}

// ---------------------------------------------------------------------------- the cursor

static int32_t column(void)
{
    return text.column + 1;
}

static int32_t row(void)
{
    return text.row + 1;
}

static int32_t locate(int32_t torow, int32_t tocolumn, int32_t cursor)
{
    (void)cursor;                       // it is never shown
    if( torow > rows() || tocolumn > columns() ) {
        return zq_hError( ZQ_ERR_ARGUMENT );
    }
    text.row = torow > 0 ? torow - 1 : text.row;
    text.column = tocolumn > 0 ? tocolumn - 1 : text.column;
    return ZQ_OK;
}

// 0 and 0: the whole screen again; -1 and -1: only ask.
static int32_t view(int32_t top, int32_t bottom)
{
    if( top == 0 && bottom == 0 ) {
        text.viewset = 0;
        text.top = text.row = text.column = 0;
        text.bottom = rows() - 1;
    } else if( top > 0 && bottom >= top && bottom <= rows() ) {
        text.viewset = 1;
        text.top = text.row = top - 1;
        text.bottom = bottom - 1;
        text.column = 0;
    }
    return (int32_t)zq_hPair( text.top + 1, text.bottom + 1 );
}

// Rows of 8, 14 or 16 pixels; the columns follow from the screen.
static int32_t width(int32_t newcolumns, int32_t newrows)
{
    static const uint8_t heights[] = { 8, 14, 16 };
    if( newcolumns < 0 && newrows < 0 ) {
        return (int32_t)zq_hPair( columns(), rows() );
    }
    if( newcolumns > 0 && newcolumns != columns() ) {
        return zq_hError( ZQ_ERR_ARGUMENT );
    }
    for( size_t i = 0; newrows > 0 && i <= sizeof heights; i++ ) {
        if( i == sizeof heights ) {
            return zq_hError( ZQ_ERR_ARGUMENT );
        }
        if( zq_hGfx.height / heights[i] == newrows ) {
            text.cellheight = heights[i];
            break;
        }
    }
    view( 0, 0 );
    return ZQ_OK;
}

// ---------------------------------------------------------------------------- CLS and COLOR

static void cls(int32_t mode)
{
    enum { EVERYTHING, GRAPHICS, TEXTROWS };
    ZQSURFACE s = zq_hGfxPageSurface( zq_hGfx.active );
    if( mode < EVERYTHING || mode > TEXTROWS ) {
        mode = zq_hGfx.viewset ? GRAPHICS : text.viewset ? TEXTROWS : EVERYTHING;
    }
    ZQBOX box = s.clip;
    if( mode == GRAPHICS ) {
        box = zq_hGfx.view;
    } else if( mode == TEXTROWS ) {
        box = cells( 0, text.top, columns() + 1, text.bottom - text.top + 1 );
    }
    zq_hGfxFill( &s, box, zq_hBackground( &s ) );
    if( mode != GRAPHICS ) {
        text.column = 0;
        text.row = text.top;
    }
}

static uint32_t color(int32_t foreground, int32_t background, uint32_t omitted)
{
    uint32_t previous = zq_hPair( (int32_t)zq_hGfx.foreground, (int32_t)zq_hGfx.background );
    if( !(omitted & ZQ_COLOR_NO_FOREGROUND) ) {
        zq_hGfx.foreground = (uint32_t)foreground;
    }
    if( !(omitted & ZQ_COLOR_NO_BACKGROUND) ) {
        zq_hGfx.background = (uint32_t)background;
    }
    return previous;
}

// ---------------------------------------------------------------------------- the SCREEN function

// One bit for each pixel that differs from the cell's first one.
static void readcell(const ZQSURFACE *s, ZQBOX cell, uint8_t *bits, uint32_t *first, uint32_t *other)
{
    *first = *other = zq_hPixelRead( zq_hGfxAddress( s, cell.x1, cell.y1 ), s->bytes );
    for( int32_t y = 0; y < text.cellheight; y++ ) {
        uint8_t found = 0;
        for( int32_t x = 0; x < ZQ_GLYPH_SIZE; x++ ) {
            uint32_t pixel = zq_hPixelRead( zq_hGfxAddress( s, cell.x1 + x, cell.y1 + y ), s->bytes );
            found = (uint8_t)(found << 1 | (pixel != *first));
            *other = pixel != *first ? pixel : *other;
        }
        bits[glyphrow( y, text.cellheight )] = found;
    }
}

static int32_t findglyph(const uint8_t *bits)
{
    for( int32_t i = 0; i < 256; i++ ) {
        int32_t code = (i + ' ') % 256; // several codes look like a blank: that comes first
        if( memcmp( zq_hFont[code], bits, ZQ_GLYPH_SIZE ) == 0 ) {
            return code;
        }
    }
    return -1;
}

// The screen keeps pixels only, so a character is told by its looks.
static uint32_t read(int32_t atcolumn, int32_t atrow, int32_t wantcolor)
{
    if( atcolumn < 1 || atcolumn > zq_hGfx.width / ZQ_GLYPH_SIZE || atrow < 1
        || atrow > zq_hGfx.height / text.cellheight ) {
        return 0;
    }
    uint8_t  bits[ZQ_GLYPH_SIZE];
    uint32_t background, foreground;
    ZQSURFACE s = zq_hGfxPageSurface( zq_hGfx.active );
    readcell( &s, cells( atcolumn - 1, atrow - 1, 1, 1 ), bits, &background, &foreground );
    int32_t code = findglyph( bits );
    int solid = foreground == background && background != zq_hBackground( &s );
    if( code < 0 || solid ) {           // its first pixel is a set one
        for( int i = 0; i < ZQ_GLYPH_SIZE; i++ ) {
            bits[i] = (uint8_t)~bits[i];
        }
        code = findglyph( bits );
        uint32_t swap = background;
        background = foreground;
        foreground = swap;
    }
    if( wantcolor ) {
        return zq_hColorFrom( &s, foreground ) + 16 * zq_hColorFrom( &s, background );
    }
    return code < 0 ? 0 : (uint32_t)code;
}

// ---------------------------------------------------------------------------- taking over

static int32_t pageset(int32_t active, int32_t visible)
{
    return zq_GfxPageSet( active, visible );
}

static int32_t pagecopy(int32_t from, int32_t to)
{
    return zq_GfxFlip( from, to );
}

static const ZQSCREEN screen = {
    write, column, row, locate, cls, color, width, view, read, pageset, pagecopy
};

void zq_hGfxTextStart(int32_t cellheight)
{
    text = (TEXT){ .cellheight = cellheight };
    text.bottom = rows() - 1;
    zq_hScreen = &screen;
}
