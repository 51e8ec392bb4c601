// Array bounds: read as expressions, then evaluated where they are constant.

#include "parser/declarations/bounds.h"

#include "ast/const.h"
#include "ast/conv.h"
#include "core/env.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "parser/expressions/expr.h"
#include "parser/notes.h"
#include "parser/recovery.h"

// Turns the text of array bounds into expression trees and then, where possible, into numbers.
// HARRAYDIMS reads one entry per dimension into the bound table. A null upper bound stands for
// "..." from there on, and HARRAYNOELLIPSIS and HARRAYBOUNDSEVAL both test for it. Errors are
// reported and replaced by usable bounds, so parsing goes on.
static bool HISELLIPSIS() {
    if( LEXTOKENID() != '.' || LEXAHEADID(1) != '.' || LEXAHEADID(2) != '.' ) return false;
    int last = LEXAHEADID(3);
    if( last != ')' && last != ',' && last != KW_TO ) return false;
    for( int i = 0; i < 3; i++ ) LEXADVANCE();
    return true;
}

static ASTNODEREC *arraybase() { return ASTCREATECONSTINT(env.arraybase); }

static ASTNODEREC *boundexpr(const ASTNODEREC *fallback) {
    ASTNODEREC *expr = CEXPRMAIN(), *conv = nullptr;
    if( expr ) {
        conv = ASTCREATECONV(DT_INTEGER, nullptr, expr);
        if( conv ) return conv;
        HPOSTMISFIT(ERR_INVALID_DATA_TYPES, DT_INTEGER, expr->type, true);
    } else {
        ERRPOSTTOKEN(ERR_EXPECTED_EXPRESSION);
        if( LEXTOKENID() != KW_TO ) HSKIPTOTOKEN(',');
    }
    // The fallback is copied so that both bounds have trees of their own: after "5 TO" with a bad
    // upper bound, the result is 5 TO 5.
    return fallback ? ASTCOPYTREE(fallback) : arraybase();
}

// upper, lower TO upper; "..." leaves the upper bound to the initialiser.
static BOUNDEXPR parsebounds() {
    ASTNODEREC *first = HISELLIPSIS() ? nullptr : boundexpr(nullptr);
    // A single bound is the upper one: with an array base of 0, (9) becomes 0 TO 9.
    if( !LEXACCEPTTOKEN(KW_TO) ) return { arraybase(), first };
    if( !first ) {
        ERRPOSTTOKEN(ERR_ELLIPSIS_AS_LOWER_BOUND);
        first = ASTCREATECONSTINT(0);
    }
    return { first, HISELLIPSIS() ? nullptr : boundexpr(first) };
}

void HARRAYDIMS(int &dimensions, bool &hasbounds, BOUNDTABLE &bounds) {
    dimensions = 0;
    hasbounds = true;
    do {
        // Tested before anything is stored, so no entry is written past the table's end.
        if( dimensions == MAXDIMS ) {
            ERRPOSTTOKEN(ERR_TOO_MANY_ARRAY_DIMENSIONS);
            return HSKIPTOTOKEN(')');
        }
        // ANY must hold for all dimensions or none: (ANY, 5) is an error. Its entries in the table
        // stay unfilled.
        if( (dimensions == 0 || !hasbounds) && LEXACCEPTTOKEN(KW_ANY) ) hasbounds = false;
        else if( hasbounds ) bounds.dim[dimensions] = parsebounds();
        else ERRPOSTTOKEN(ERR_EXPECTED_ANY);
        dimensions++;
    } while( HACCEPTCOMMA() );
}

static bool isconstant(int dimensions, const BOUNDTABLE &bounds) {
    for( int i = 0; i < dimensions; i++ ) {
        const BOUNDEXPR &dim = bounds.dim[i];
        if( dim.lower->kind != NODE_CONST || (dim.upper && dim.upper->kind != NODE_CONST) ) return false;
    }
    return true;
}

// Needs a lower bound in every entry, so it cannot take a list of ANY. For a dynamic array,
// `dimtb` is left untouched.
void HARRAYBOUNDSEVAL(unsigned &attribs, int dimensions, BOUNDTABLE &bounds, ARRAYDIM *dimtb) {
    if( !isconstant(dimensions, bounds) ) attribs |= ATTR_DYNAMIC;
    if( attribs & ATTR_DYNAMIC ) return;
    for( int i = 0; i < dimensions; i++ ) {
        BOUNDEXPR &dim = bounds.dim[i];
        dimtb[i].lower = ASTCONSTCONVERTVALUE(dim.lower, DT_INTEGER).i;
        dimtb[i].upper = dim.upper ? ASTCONSTCONVERTVALUE(dim.upper, DT_INTEGER).i : DIM_UNKNOWN;
        // A written bound equal to DIM_UNKNOWN is refused too, as it would pass for "...".
        if( dim.upper && (dimtb[i].upper < dimtb[i].lower || dimtb[i].upper == DIM_UNKNOWN) ) {
            ERRPOSTTOKEN(ERR_INVALID_ARRAY_SUBSCRIPT);
            dimtb[i] = { 0, 0 };
        }
    }
}

void HARRAYNOELLIPSIS(int dimensions, BOUNDTABLE &bounds, ERRMSGNUM error) {
    for( int i = 0; i < dimensions; i++ ) {
        if( bounds.dim[i].upper ) continue;
        ERRPOSTTOKEN(error);
        bounds.dim[i].upper = ASTCREATECONSTINT(0);
    }
}
