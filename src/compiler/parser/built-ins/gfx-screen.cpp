// Graphics statements that set up the screen and move images.

#include "parser/built-ins/gfx-screen.h"

#include "core/env.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "parser/built-ins/gfx.h"
#include "parser/expressions/expr.h"
#include "parser/expressions/variable.h"
#include "runtime-calls/file.h"
#include "runtime-calls/gfx.h"

// Reads the operands of VIEW, WINDOW, PALETTE, PUT, GET and SCREEN and hands them to the
// runtime-call builders, whose result becomes that of the statement. Tokens are taken strictly
// from left to right, so the order of the helper calls is the grammar and can't be changed. An
// operand that was left out travels as a null tree, or as a GFXPOINT whose x is null. A reader
// that gives up has posted its error already, so the statement above it just returns false.
static bool refuse(ERRMSGNUM error) {
    ERRPOSTTOKEN(error);
    return false;
}

// ---- VIEW and WINDOW

static constexpr unsigned SCREENCOORDS = 1;  // VIEW SCREEN: coordinates stay those of the screen

// Without an opening parenthesis both points stay empty and the result is still true: the corners
// may be left out. False comes only from a missing minus.
static bool readcorners(GFXPOINT &first, GFXPOINT &second) {
    if( LEXTOKENID() != '(' ) return true;
    first = HGRAPHICSPOINT();
    if( !HGRAPHICSMINUS() ) return false;
    second = HGRAPHICSPOINT();
    return true;
}

bool CGRAPHICSVIEW(bool isview) {
    unsigned flags = LEXACCEPTTOKEN(KW_SCREEN) || LEXACCEPTTOKEN(KW_SCREENQB) ? SCREENCOORDS : 0;
    GFXPOINT first, second;
    if( !readcorners(first, second) ) return false;
    // WINDOW ends with its corners. The two colours below belong to VIEW.
    if( !isview ) return RTLCALLGFXWINDOW(first, second, flags);
    ASTNODEREC *fill = nullptr, *border = nullptr;
    // Without corners no colours are read, and a comma that follows stays for the caller.
    if( first.x ) {
        // The fill may be empty between its commas, the border may not: VIEW (0,0)-(9,9), , 5
        // leaves fill null and sets GFX_NOCOLOR only.
        if( HACCEPTCOMMA() ) fill = CEXPRMAIN();
        if( HACCEPTCOMMA() ) border = HREQUIREEXPR();
        if( !fill ) flags |= GFX_NOCOLOR;
        if( !border ) flags |= GFX_NOBORDER;
    }
    return RTLCALLGFXVIEW(first, second, fill, border, flags);
}

// ---- PALETTE

static bool paletteusing(bool isget) {
    // GET writes to the buffer, so constant memory is accepted only when the palette is read from
    // it.
    ASTNODEREC *address = HGRAPHICSBUFFER(!isget);
    if( !address ) return refuse(ERR_EXPECTED_IDENTIFIER);
    // The element size is that of what a single-level pointer leads to. Behind a deeper pointer
    // the elements are pointers themselves.
    const int size = DTYPEPTRS(address->type) == 1 ? DTYPEROWOF(DTYPEDROPPTR(address->type)).size : env.pointersize;
    // The classic dialect's INTEGER has two bytes.
    const bool isnumber = size == DTYPETB[DT_SHORT].size || size == DTYPETB[DT_LONG].size
                          || size == DTYPETB[DT_LONGINT].size;
    // A byte pointer gives size 1, which matches none of the three sizes, so the size of INTEGER
    // is passed.
    return RTLCALLGFXPALETTEUSING(address, isget, isnumber ? size : DTYPETB[DT_INTEGER].size);
}

// A value, or for PALETTE GET the variable that takes it
static ASTNODEREC *palettecolor(bool isget) {
    if( !isget ) return HREQUIREEXPR();
    ASTNODEREC *target = CVARORDEREF();
    if( !target ) ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
    else if( DTYPEISCONST(target->type) ) ERRPOSTTOKEN(ERR_CANNOT_MODIFY_A_CONSTANT, true);
    // A constant posts its error but is still returned, so parsing goes on. Null means that no
    // variable stood here.
    return target;
}

bool CGRAPHICSPALETTE() {
    // GET comes before USING, so PALETTE GET USING sets isget first and then takes the USING
    // branch.
    const bool isget = LEXACCEPTTOKEN(KW_GET, LEXOPT_NOSUFFIX);
    if( LEXACCEPTTOKEN(KW_USING, LEXOPT_NOSUFFIX) ) return paletteusing(isget);
    ASTNODEREC *index = CEXPRMAIN();
    if( !index )
        return isget ? refuse(ERR_EXPECTED_EXPRESSION) : RTLCALLGFXPALETTE(nullptr, nullptr, nullptr, nullptr, false);
    HEXPECTCOMMA();
    ASTNODEREC *color = palettecolor(isget), *green = nullptr, *blue = nullptr;
    if( !color ) return false;
    // Either one value or all three follow the index: PALETTE 1, 4 leaves green and blue null,
    // PALETTE 1, 63, 0, 0 fills them.
    if( HACCEPTCOMMA() ) {
        green = palettecolor(isget);
        HEXPECTCOMMA();
        blue = palettecolor(isget);
        if( !green || !blue ) return false;
    }
    return RTLCALLGFXPALETTE(index, color, green, blue, isget);
}

// ---- PUT and GET

bool CGRAPHICSPUT() {
    ASTNODEREC *target = HGRAPHICSTARGET();
    unsigned flags = HGRAPHICSSTEP() ? unsigned(GFX_FIRSTRELATIVE) : 0u;
    GFXPOINT place = HGRAPHICSPOINT(), first, second;
    HEXPECTCOMMA();
    ASTNODEREC *source = HGRAPHICSBUFFER(true);
    if( !source ) return refuse(ERR_EXPECTED_IDENTIFIER);

    PUTMODE put;
    bool hasmode = HACCEPTCOMMA();
    // The comma behind the source leads to a rectangle or to a mode, and the parenthesis decides.
    // Behind a rectangle hasmode is asked anew, as in PUT (0,0), img, (0,0)-(7,7), XOR.
    if( hasmode && LEXTOKENID() == '(' ) {
        first = HGRAPHICSPOINT();
        if( !HGRAPHICSMINUS() ) return false;
        if( HGRAPHICSSTEP() ) flags |= GFX_SECONDRELATIVE;
        second = HGRAPHICSPOINT();
        hasmode = HACCEPTCOMMA();
    }
    if( hasmode && !HGRAPHICSPUTMODE(put) ) return false;
    return RTLCALLGFXPUT(target, place, source, first, second, put, flags);
}

bool CGRAPHICSGET() {
    // The image is only read from, so a constant one will do.
    ASTNODEREC *source = HGRAPHICSTARGET(true);
    unsigned flags = HGRAPHICSSTEP() ? unsigned(GFX_FIRSTRELATIVE) : 0u;
    GFXPOINT first = HGRAPHICSPOINT();
    if( !HGRAPHICSMINUS() ) return false;
    if( HGRAPHICSSTEP() ) flags |= GFX_SECONDRELATIVE;
    GFXPOINT second = HGRAPHICSPOINT();
    HEXPECTCOMMA();
    // `array` stays null unless the destination lies in an array.
    ASTNODEREC *array = nullptr, *target = HGRAPHICSBUFFER(false, &array);
    if( !target ) return refuse(ERR_EXPECTED_IDENTIFIER);
    return RTLCALLGFXGET(source, first, second, target, array, flags);
}

// ---- SCREEN

static ASTNODEREC *nextoperand() { return HACCEPTCOMMA() ? CEXPRMAIN() : nullptr; }

static bool setpages(ASTNODEREC *active, ASTNODEREC *visible) {
    return RTLCALLPAGESET(active, visible, false) != nullptr;
}

bool CGRAPHICSSCREEN(bool isqb) {
    ASTNODEREC *mode = CEXPRMAIN();
    ASTNODEREC *second = nextoperand(), *third = nextoperand();
    // Without a mode the next two operands are the pages: SCREEN , 1, 0 makes 1 active and 0
    // visible. The other dialect form has one more operand before them, so there they are the
    // third and the fourth.
    if( !isqb && !mode ) return setpages(second, third);
    ASTNODEREC *fourth = nextoperand();
    if( isqb ) {
        ASTFREETREE(second);  // whether there are colours
        return mode ? RTLCALLGFXSCREENQB(mode, third, fourth) : setpages(third, fourth);
    }
    // The fifth operand is read inside the argument list. That is in order, since the four others
    // are in variables by then.
    return RTLCALLGFXSCREEN(mode, second, third, fourth, nextoperand());
}
