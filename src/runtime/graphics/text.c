// Text on the screen: what the console's statements do while there is one.
#include "console/console.h"
#include "graphics/gfx.h"

// Draws console text as pixels on the active page, with one cursor, cell height and range of
// scrolling rows shared by all pages. zq_hGfxTextStart must come first: it sets the cell height
// that rows() divides by, and puts the table of these functions in zq_hScreen. write hands codes
// below 32 to obey, which may move the cursor or clear; what obey declines is drawn by put. No
// characters are stored, so read finds them again by comparing a cell's pixels with the font.
typedef struct {
    int32_t cellheight;
    int32_t column, row;                // from 0; one past the last column when a line is full
    int32_t top, bottom;                // rows that scroll
    int     viewset;                    // VIEW PRINT has chosen them
} TEXT;
static TEXT text;

static int32_t columns(void)
{
    int32_t count = zq_hGfx.width / ZQ_GLYPH_WIDTH;
    // At least 1, even on a screen narrower than a glyph, so that columns() - 1 is not negative.
    return count > 0 ? count : 1;
}

static int32_t rows(void)
{
    int32_t count = zq_hGfx.height / text.cellheight;
    return count > 0 ? count : 1;
}

static ZQBOX cells(int32_t column, int32_t row, int32_t width, int32_t height)
{
    // Both ends belong to the box: with cells 16 high, row 2 spans the pixels 32 to 47.
    return (ZQBOX){ column * ZQ_GLYPH_WIDTH, row * text.cellheight,
                    (column + width) * ZQ_GLYPH_WIDTH - 1, (row + height) * text.cellheight - 1 };
}

int32_t zq_hGfxTextHeight(void)
{
    // Without a screen text.cellheight may be 0 or left from an earlier one.
    return zq_hGfx.memory ? text.cellheight : ZQ_GLYPH_HEIGHT;
}

void zq_hGfxGlyph(const ZQSURFACE *s, ZQPIXEL at, uint8_t code, int32_t height, uint32_t pixel)
{
    const uint8_t *rows = zq_hFont( height ) + code * height;
    uint32_t open = 0;                  // the columns that may be drawn on
    for( int32_t x = 0; x < ZQ_GLYPH_WIDTH; x++ ) {
        // The leftmost column ends up in the highest bit, as in the font's rows, so that one AND
        // cuts a row at both sides.
        open = open << 1 | (at.x + x >= s->clip.x1 && at.x + x <= s->clip.x2);
    }
    int32_t top = at.y > s->clip.y1 ? at.y : s->clip.y1;
    int32_t bottom = at.y + height - 1 < s->clip.y2 ? at.y + height - 1 : s->clip.y2;
    for( int32_t y = top; y <= bottom; y++ ) {
        uint8_t *last = zq_hGfxAddress( s, at.x + ZQ_GLYPH_WIDTH - 1, y );
        // Only set bits are visited, from the right: 0x05 writes the last pixel, then the one 2 to
        // its left. What lies behind the glyph stays as it is.
        for( uint32_t bits = rows[y - at.y] & open; bits; bits &= bits - 1 ) {
            zq_hPixelWrite( last - __builtin_ctz( bits ) * s->bytes, s->bytes, pixel );
        }
    }
}

// ---------------------------------------------------------------------------- PRINT

static void scroll(const ZQSURFACE *s)
{
    int32_t last = text.bottom;
    uint8_t *to = zq_hGfxAddress( s, 0, text.top * text.cellheight );
    size_t rowsize = (size_t)text.cellheight * (size_t)s->pitch;
    // Source and destination overlap, so this must be memmove. With a single scrolling row nothing
    // moves, and the fill alone clears it.
    memmove( to, to + rowsize, (size_t)(last - text.top) * rowsize );
    // The extra column reaches the strip at the right edge that is too narrow for a character; the
    // clip cuts off the rest.
    zq_hGfxFill( s, cells( 0, last, columns() + 1, 1 ), zq_hBackground( s ) );
}

static void newline(const ZQSURFACE *s)
{
    text.column = 0;
    // Only the bottom scrolling row scrolls. Below it the cursor goes down to the screen's last
    // row and stays there: with rows 1 to 20 of 25 scrolling, new lines in row 25 overwrite it.
    if( text.row == text.bottom && s->height >= text.cellheight ) {
        scroll( s );
    } else if( text.row + 1 < rows() ) {
        text.row++;
    }
}

static void put(const ZQSURFACE *s, uint8_t code)
{
    // A full line wraps only when another character comes, so that filling the last column of the
    // bottom row does not scroll by itself.
    if( text.column >= columns() ) {
        newline( s );
    }
    ZQBOX cell = cells( text.column, text.row, 1, 1 );
    zq_hGfxFill( s, cell, zq_hBackground( s ) );
    zq_hGfxGlyph( s, (ZQPIXEL){ cell.x1, cell.y1 }, code, text.cellheight, zq_hForeground( s ) );
    text.column++;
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
    (void)cursor;                       // it shows while a line is typed, and only then
    // Both are checked before either is stored. Numbers count from 1, and 0 or less keeps the old
    // value.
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
    // The turn beyond the array means that no height fits, and returns before reading there. With
    // 480 pixels, 60, 34 or 30 rows are possible. If newrows is 0 or less, the height stays.
    for( size_t i = 0; newrows > 0 && i <= sizeof heights; i++ ) {
        if( i == sizeof heights ) {
            return zq_hError( ZQ_ERR_ARGUMENT );
        }
        if( zq_hGfx.height / heights[i] == newrows ) {
            text.cellheight = heights[i];
            break;
        }
    }
    // The number of rows may have changed, so the cursor and the scrolling rows start anew.
    view( 0, 0 );
    return ZQ_OK;
}

// Two rows of pixels below the next character change places with the text's colour. Done again, they are as before.
static void cursor(void)
{
    enum { THICKNESS = 2 };
    ZQSURFACE s = zq_hGfxPageSurface( zq_hGfx.active );
    int32_t last = columns() - 1;
    // After a full line the column is one past the end; the cursor then shows on the last cell.
    ZQBOX box = cells( text.column < last ? text.column : last, text.row, 1, 1 );
    box.y1 = box.y2 - THICKNESS + 1;
    box = zq_hBoxMeet( box, s.clip );
    // XOR with this turns either colour into the other. The second call removes the cursor only if
    // position and colours are still the same.
    uint32_t change = zq_hForeground( &s ) ^ zq_hBackground( &s );
    for( int32_t y = box.y1; y <= box.y2; y++ ) {
        for( int32_t x = box.x1; x <= box.x2; x++ ) {
            uint8_t *pixel = zq_hGfxAddress( &s, x, y );
            zq_hPixelWrite( pixel, s.bytes, zq_hPixelRead( pixel, s.bytes ) ^ change );
        }
    }
}

static void erase(void)
{
    ZQSURFACE s = zq_hGfxPageSurface( zq_hGfx.active );
    // From the start of a line, back to the end of the one above, but not out of the scrolling
    // rows. The column goes one past the end, as the next step takes one off.
    if( text.column == 0 && text.row > text.top ) {
        text.row--;
        text.column = columns();
    }
    if( text.column > 0 ) {
        text.column--;
        zq_hGfxFill( &s, cells( text.column, text.row, 1, 1 ), zq_hBackground( &s ) );
    }
}

// ---------------------------------------------------------------------------- CLS and COLOR

static void cls(int32_t mode)
{
    enum { EVERYTHING, GRAPHICS, TEXTROWS };
    zq_hGfxDraws();
    ZQSURFACE s = zq_hGfxPageSurface( zq_hGfx.active );
    if( mode < EVERYTHING || mode > TEXTROWS ) {
        // Without a valid mode, the graphics view goes before the scrolling rows; with neither
        // chosen, the whole page is cleared.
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

// What COLOR's second number chooses. In the classic dialect some modes have one background for the
// whole screen, which is the palette's colour 0; with four colours it is the first number.
typedef enum { OF_TEXT, OF_SCREEN, OF_SCREEN_FIRST } BACKGROUND;

static BACKGROUND backgroundkind(void)
{
    switch( zq_hGfx.classic ? zq_hGfx.mode : 0 ) {
    case 1:                 return OF_SCREEN_FIRST;
    case 7: case 8: case 9: return OF_SCREEN;
    default:                return OF_TEXT;
    }
}

static void setscreencolor(int32_t number)
{
    zq_GfxPalette( 0, number, -1, -1 );
}

static void setforeground(int32_t color)
{
    zq_hGfx.foreground = (uint32_t)color;
    zq_hGfx.drawcolorset = 0;
}

static void setbackground(int32_t color)
{
    zq_hGfx.background = (uint32_t)color;
}

static uint32_t color(int32_t first, int32_t second, uint32_t omitted)
{
    static void (*const setters[][2])(int32_t) = {
        [OF_TEXT]         = { setforeground,  setbackground },
        [OF_SCREEN]       = { setforeground,  setscreencolor },
        [OF_SCREEN_FIRST] = { setscreencolor, zq_hPaletteChoose },
    };
    // Taken before the setters run, as they overwrite these.
    uint32_t previous = zq_hPair( (int32_t)zq_hGfx.foreground, (int32_t)zq_hGfx.background );
    BACKGROUND kind = backgroundkind();
    if( !(omitted & ZQ_COLOR_NO_FOREGROUND) ) {
        setters[kind][0]( first );
    }
    if( !(omitted & ZQ_COLOR_NO_BACKGROUND) ) {
        setters[kind][1]( second );
    }
    return previous;
}

// ---------------------------------------------------------------------------- codes that PRINT obeys

static int moveby(int32_t right, int32_t down)
{
    int32_t tocolumn = text.column + right, torow = text.row + down;
    // Held within the whole screen, not the scrolling rows. One past a full line becomes the last
    // column again, even when the move is only up or down.
    text.column = tocolumn < 0 ? 0 : tocolumn < columns() ? tocolumn : columns() - 1;
    text.row = torow < 0 ? 0 : torow < rows() ? torow : rows() - 1;
    return 1;
}

// The classic dialect's way over what has been printed.
static int obeyclassic(uint8_t code)
{
    enum { HOME = 11, CLEAR = 12, RIGHT = 28, LEFT = 29, UP = 30, DOWN = 31 };
    switch( code ) {
    case HOME:  return moveby( -text.column, -text.row );
    case CLEAR: cls( -1 ); return 1;
    case RIGHT: return moveby( 1, 0 );
    case LEFT:  return moveby( -1, 0 );
    case UP:    return moveby( 0, -1 );
    case DOWN:  return moveby( 0, 1 );
    default:    return 0;
    }
}

// False: the code is that of a character to draw.
static int obey(const ZQSURFACE *s, uint8_t code)
{
    enum { TAB = 8 };
    switch( code ) {
    case '\n': newline( s ); return 1;
    case '\r': return moveby( -text.column, 0 );
    // From column 3 this moves 5, to 8. Nothing is painted on the way, and the last column stops
    // it.
    case '\t': return moveby( TAB - text.column % TAB, 0 );
    case '\a': zq_Beep(); return 1;
    // In the classic dialect this is a character to draw. Elsewhere it moves back without erasing.
    case '\b': return !zq_hGfx.classic && moveby( -1, 0 );
    default:   return zq_hGfx.classic && obeyclassic( code );
    }
}

static void write(const char *from, size_t len)
{
    zq_hGiveTurn( ZQ_EFFORT_SHAPE );
    zq_hGfxDraws();
    ZQSURFACE s = zq_hGfxPageSurface( zq_hGfx.active );
    for( size_t i = 0; i < len; i++ ) {
        uint8_t code = (uint8_t)from[i];
        // code is unsigned, so 128 and up count as characters and do not reach obey.
        if( code >= ' ' || !obey( &s, code ) ) {
            put( &s, code );
        }
    }
}

// ---------------------------------------------------------------------------- the SCREEN function

// A character cell as it looks: two colours, and a bit for each pixel that has the second.
typedef struct {
    uint32_t background, foreground;
    uint8_t  rows[ZQ_GLYPH_HEIGHT_MAX];
} LOOKS;

static LOOKS readcell(const ZQSURFACE *s, ZQBOX cell)
{
    // The top left pixel passes for the background until read decides. Pixels that differ from it
    // set their bit; if they have several colours, the last one read gives the foreground.
    uint32_t first = zq_hPixelRead( zq_hGfxAddress( s, cell.x1, cell.y1 ), s->bytes );
    LOOKS    looks = { .background = first, .foreground = first };
    for( int32_t y = 0; y < text.cellheight; y++ ) {
        for( int32_t x = 0; x < ZQ_GLYPH_WIDTH; x++ ) {
            uint32_t pixel = zq_hPixelRead( zq_hGfxAddress( s, cell.x1 + x, cell.y1 + y ), s->bytes );
            looks.foreground = pixel != first ? pixel : looks.foreground;
            looks.rows[y] = (uint8_t)(looks.rows[y] << 1 | (pixel != first));
        }
    }
    return looks;
}

static LOOKS swapped(LOOKS looks)
{
    LOOKS other = { .background = looks.foreground, .foreground = looks.background };
    for( int32_t y = 0; y < text.cellheight; y++ ) {
        other.rows[y] = (uint8_t)~looks.rows[y];
    }
    return other;
}

static int32_t findglyph(const LOOKS *looks)
{
    int32_t height = text.cellheight, middle = height / 2;      // the row that tells most of them apart
    const uint8_t *font = zq_hFont( height );
    for( int32_t i = 0; i < 256; i++ ) {
        int32_t code = (i + ' ') % 256; // several codes look like a blank: that comes first
        const uint8_t *rows = font + code * height;
        if( rows[middle] == looks->rows[middle] && memcmp( rows, looks->rows, (size_t)height ) == 0 ) {
            return code;
        }
    }
    return -1;
}

// The screen keeps pixels only, so a character is told by its looks. Some are the negative of others:
// then it counts which of the two colours new text has behind it.
static uint32_t read(int32_t atcolumn, int32_t atrow, int32_t wantcolor)
{
    // columns() and rows() say 1 even where no whole cell fits, and readcell does not clip, so the
    // plain quotients are the limit here.
    if( atcolumn < 1 || atcolumn > zq_hGfx.width / ZQ_GLYPH_WIDTH || atrow < 1
        || atrow > zq_hGfx.height / text.cellheight ) {
        return 0;
    }
    ZQSURFACE s = zq_hGfxPageSurface( zq_hGfx.active );
    LOOKS     looks = readcell( &s, cells( atcolumn - 1, atrow - 1, 1, 1 ) );
    uint32_t  behind = zq_hBackground( &s );
    // Either the corner pixel belongs to the character, or the cell is one solid colour other than
    // the background: that is read as all bits set, not as a blank.
    if( looks.background != behind && (looks.foreground == behind || looks.foreground == looks.background) ) {
        looks = swapped( looks );
    }
    int32_t code = findglyph( &looks );
    if( code < 0 ) {
        looks = swapped( looks );
        code = findglyph( &looks );
    }
    if( wantcolor ) {
        // Colour 7 on colour 1 gives 7 + 16 * 1 = 23, whether or not a glyph matched.
        return zq_hColorFrom( &s, looks.foreground ) + 16 * zq_hColorFrom( &s, looks.background );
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

// Filled by position, so the order must be that of ZQSCREEN's members.
static const ZQSCREEN screen = {
    write, column, row, locate, cls, color, width, view, read, pageset, pagecopy, cursor, erase, zq_hGfxOut, zq_hGfxIn
};

void zq_hGfxTextStart(int32_t cellheight)
{
    // This comes before rows(), which needs the new cell height; zq_hGfx must already have the new
    // screen's height.
    text = (TEXT){ .cellheight = cellheight };
    text.bottom = rows() - 1;
    zq_hScreen = &screen;
}
