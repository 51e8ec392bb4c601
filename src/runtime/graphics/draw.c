// DRAW: a small language of pen movements.
#include <ctype.h>
#include "graphics/gfx.h"

// Runs a string of drawing commands against a surface. zq_GfxDraw loops while text is left; obey
// takes one command letter, and its helper reads the numbers behind it by moving the script's
// cursor forward. Lines are drawn by moveto, which also moves the pen. Angle, scale and colour
// live in zq_hGfx and carry over to later statements, while B and N last only until the next
// movement. A helper that returns 0 ends the loop: what was drawn before stays, the pen's place is
// still stored, and an argument error is reported.
typedef struct {
    const char *at, *end;
} SCRIPT;

typedef struct {
    const ZQSURFACE *s;
    ZQPOINT  at;                        // a pixel, unrounded
    uint32_t pixel;
    int      moves;                     // B: the next movement draws nothing
    int      returns;                   // N: ... or the pen goes back behind it
} PEN;

enum { SCALE_NORMAL = 4 };

// ---------------------------------------------------------------------------- reading

static int peek(SCRIPT *script)
{
    // Every reader comes through here, so blanks and semicolons may stand before any letter, sign,
    // comma or number, but not between a number's digits.
    while( script->at < script->end && (*script->at == ' ' || *script->at == ';') ) {
        script->at++;
    }
    return script->at < script->end ? toupper( (unsigned char)*script->at ) : 0;
}

static int next(SCRIPT *script)
{
    int c = peek( script );
    // At the end peek gives 0 and the cursor must stay, or it would pass the end.
    script->at += c != 0;
    return c;
}

static int accept(SCRIPT *script, int c)
{
    int found = peek( script ) == c;
    script->at += found;
    return found;
}

static int number(SCRIPT *script, double *value)
{
    int negative = accept( script, '-' );
    if( !negative ) {
        accept( script, '+' );
    }
    // Called only to skip blanks after the sign, so that the check below counts digits and points
    // alone.
    peek( script );
    const char *from = script->at;
    // An exponent is not part of a number, since E and D are commands: "U2E3" goes up 2, then
    // diagonally 3.
    while( script->at < script->end && (isdigit( (unsigned char)*script->at ) || *script->at == '.') ) {
        script->at++;
    }
    *value = zq_hParseDouble( from, (size_t)(script->at - from) );
    *value = negative ? -*value : *value;
    return script->at > from && isfinite( *value );
}

// How often a step is taken: once where no number stands.
static double count(SCRIPT *script)
{
    double value;
    return number( script, &value ) ? value : 1;
}

// ---------------------------------------------------------------------------- drawing

static ZQPIXEL rounded(ZQPOINT p)
{
    return (ZQPIXEL){ zq_hGfxRound( p.x ), zq_hGfxRound( p.y ) };
}

static void moveto(PEN *pen, ZQPOINT to)
{
    if( !pen->moves ) {
        zq_hGfxLine( pen->s, rounded( pen->at ), rounded( to ), pen->pixel, ZQ_LINE_SOLID );
    }
    // The unrounded place is kept, so fractions add up: at scale 1, four times R1 moves 0.25 each
    // and ends one whole pixel to the right.
    if( !pen->returns ) {
        pen->at = to;
    }
    pen->moves = pen->returns = 0;
}

// Quarter turns are exact.
static ZQPOINT direction(double degrees)
{
    static const ZQPOINT quarters[] = { { 1, 0 }, { 0, 1 }, { -1, 0 }, { 0, -1 } };
    double turns = degrees / 90;
    if( turns == floor( turns ) ) {
        // The index stays within 0 to 3 for negative angles too: -90 degrees is -1 turns, and -1 -
        // 4 * -1 gives 3.
        return quarters[(int)(turns - 4 * floor( turns / 4 ))];
    }
    double radians = degrees * (3.14159265358979324 / 180);
    return (ZQPOINT){ cos( radians ), sin( radians ) };
}

static void moveby(PEN *pen, double dx, double dy)
{
    // A stored scale of 0 means that none was set and counts as 4, which is one pixel per unit.
    // With S8, U10 goes 20 pixels.
    double scale = (double)(zq_hGfx.drawscale ? zq_hGfx.drawscale : SCALE_NORMAL) / SCALE_NORMAL;
    ZQPOINT turn = direction( zq_hGfx.drawangle );
    // Since y grows downwards, these signs turn anticlockwise: at 90 degrees, U (0, -1) becomes
    // (-1, 0), a step to the left.
    moveto( pen, (ZQPOINT){ pen->at.x + scale * (dx * turn.x + dy * turn.y),
                            pen->at.y + scale * (dy * turn.x - dx * turn.y) } );
}

// M x,y: a sign before x makes both relative.
static int move(PEN *pen, SCRIPT *script)
{
    // Must be looked at before number takes the sign away. Relative moves are scaled and turned,
    // absolute ones are not.
    int c = peek( script ), relative = c == '+' || c == '-';
    double x, y;
    if( !number( script, &x ) || !accept( script, ',' ) || !number( script, &y ) ) {
        return 0;
    }
    if( relative ) {
        moveby( pen, x, y );
    } else {
        ZQPIXEL to = zq_hGfxPlace( pen->s, x, y );
        moveto( pen, (ZQPOINT){ to.x, to.y } );
    }
    return 1;
}

static uint32_t pixelof(const PEN *pen, double color)
{
    // The way through 64 bits keeps negative colours defined: -1 becomes 0xffffffff.
    return zq_hPixelFrom( pen->s, (uint32_t)(int64_t)color );
}

static int paint(PEN *pen, SCRIPT *script)
{
    double color, border;
    if( !number( script, &color ) ) {
        return 0;
    }
    // Without a second number the fill stops at its own colour; a comma with no number behind it
    // is an error.
    border = color;
    if( accept( script, ',' ) && !number( script, &border ) ) {
        return 0;
    }
    ZQTILE tile = { .rows = 0 };
    tile.pixel[0][0] = pixelof( pen, color );
    zq_hGfxFlood( pen->s, rounded( pen->at ), &tile, pixelof( pen, border ) );
    return 1;
}

static int turn(SCRIPT *script)
{
    // T has a meaning only before A. TA takes degrees, where A alone takes quarter turns.
    if( accept( script, 'A' ) ) {
        return number( script, &zq_hGfx.drawangle );
    }
    return 0;
}

static int quarterturn(SCRIPT *script)
{
    double quarters;
    int found = number( script, &quarters );
    zq_hGfx.drawangle = found ? 90 * quarters : zq_hGfx.drawangle;
    return found;
}

static int scale(SCRIPT *script)
{
    enum { SCALE_MAX = 255 };
    double value;
    if( !number( script, &value ) || value < 1 || value > SCALE_MAX ) {
        return 0;
    }
    zq_hGfx.drawscale = (int32_t)value;
    return 1;
}

// The colour stays for later statements.
static int choose(PEN *pen, SCRIPT *script)
{
    double color;
    if( !number( script, &color ) ) {
        return 0;
    }
    // The colour is kept as the program gave it, not as a pixel, because the next statement may
    // draw on a surface of another format. The flag tells a chosen colour 0 from none.
    zq_hGfx.drawcolor = (uint32_t)(int64_t)color;
    zq_hGfx.drawcolorset = 1;
    pen->pixel = zq_hPixelFrom( pen->s, zq_hGfx.drawcolor );
    return 1;
}

// U R D L, and E F G H between them.
static int step(PEN *pen, SCRIPT *script, int command)
{
    static const struct { char command; int8_t dx, dy; } steps[] = {
        { 'U', 0, -1 }, { 'D', 0, 1 },  { 'L', -1, 0 }, { 'R', 1, 0 },
        { 'E', 1, -1 }, { 'F', 1, 1 }, { 'G', -1, 1 }, { 'H', -1, -1 },
    };
    for( size_t i = 0; i < sizeof steps / sizeof *steps; i++ ) {
        if( steps[i].command == command ) {
            double times = count( script );
            // A negative count goes the opposite way: U-5 is D5.
            moveby( pen, times * steps[i].dx, times * steps[i].dy );
            return 1;
        }
    }
    return 0;
}

static int obey(PEN *pen, SCRIPT *script)
{
    int command = next( script );
    switch( command ) {
    // The assigned 1 is also the result that keeps the loop going.
    case 'B': return pen->moves = 1;
    case 'N': return pen->returns = 1;
    case 'C': return choose( pen, script );
    case 'M': return move( pen, script );
    case 'P': return paint( pen, script );
    case 'S': return scale( script );
    case 'A': return quarterturn( script );
    case 'T': return turn( script );
    default:  return step( pen, script, command );
    }
}

static uint32_t firstpixel(const ZQSURFACE *s)
{
    return zq_hGfx.drawcolorset ? zq_hPixelFrom( s, zq_hGfx.drawcolor ) : zq_hForeground( s );
}

void ZQCALL zq_GfxDraw(void *target, const ZQSTRING *commands)
{
    ZQSURFACE s;
    if( zq_hGfxOpen( &s, target ) ) {
        SCRIPT script = { zq_hText( commands ), zq_hText( commands ) + commands->len };
        PEN pen = { .s = &s, .at = zq_hGfxLast( &s ), .pixel = firstpixel( &s ) };
        int understood = 1;
        while( understood && peek( &script ) ) {
            understood = obey( &pen, &script );
        }
        zq_hGfxSetLast( &s, pen.at );
        zq_hGfxClose( &s, ZQ_CHANGED );
        zq_hError( understood ? ZQ_OK : ZQ_ERR_ARGUMENT );
    }
    // The script points into this text, so it may go only after the loop.
    ZQ_FREETEMP( commands );
}
