// Graphics statements and functions that draw, and the operands that they share with those that set up
// the screen and move images.

#include "parser/built-ins/gfx.h"

#include "ast/build.h"
#include "ast/const.h"
#include "ast/place.h"
#include "ast/proc.h"
#include "ast/tree.h"
#include "ast/var.h"
#include "core/error.h"
#include "core/text.h"
#include "lexer/lex.h"
#include "parser/built-ins/gfx-screen.h"
#include "parser/expressions/expr.h"
#include "parser/expressions/variable.h"
#include "runtime-calls/gfx.h"
#include "symbols/overload.h"
#include "symbols/text.h"

// Parses the drawing statements and the graphics functions and turns them into runtime calls.
// CGRAPHICSSTATEMENT and CGRAPHICSFUNCTION pass the keyword and choose a reader, which takes its
// operands in source order. The readers of points, STEP, images and put modes are shared with the
// statements that set up the screen. A colour that is left out becomes a constant 0 plus a bit in
// the statement's flags, so the flags are complete only after the last operand has been read.
static ASTNODEREC *single(double value) { return ASTCREATECONSTFLT(value, DT_SINGLE); }

// ---- points

GFXPOINT HGRAPHICSPOINT() {
    HEXPECTLPAREN();
    GFXPOINT point;
    point.x = HREQUIREEXPR();
    HEXPECTCOMMA();
    point.y = HREQUIREEXPR();
    HEXPECTRPAREN();
    return point;
}

// It must be asked right before the point that it belongs to, since HGRAPHICSPOINT starts at the
// parenthesis.
bool HGRAPHICSSTEP() { return LEXACCEPTTOKEN(KW_STEP, LEXOPT_NOSUFFIX); }

bool HGRAPHICSMINUS() {
    if( LEXACCEPTTOKEN('-') ) return true;
    ERRPOSTTOKEN(ERR_EXPECTED_MINUS);
    return false;
}

// ---- images

static bool isarray(const ASTNODEREC *expr) { return expr->sym && SYMBISARRAY(expr->sym); }

// Stands in for an operand after an error: the tree is freed, and the caller still gets an address
// to go on with. That differs from a null tree, which says that there was no expression.
static ASTNODEREC *nulladdress(ASTNODEREC *expr) {
    ASTFREETREE(expr);
    return ASTCREATECONSTINT(0, DT_ANYPTR);
}

// An object is an image when it can be cast to a pointer; null: it can't.
static ASTNODEREC *castimage(ASTNODEREC *object) {
    ERRMSGNUM error = ERR_NONE;
    SYMBOLREC *cast = SYMBLOOKUPCASTOVERLOAD(DT_ANYPTR, nullptr, object, OVLOPT_NONE, error);
    if( cast ) return ASTCALLWITHARGS(cast, object);
    // A lookup that ended in an error consumes the object. One that merely found no cast leaves it
    // alone, and the caller goes on with it.
    return error != ERR_NONE ? nulladdress(object) : nullptr;
}

// The array that GET may fill behind an element. What leads to a record that holds it is called once.
static ASTNODEREC *arrayof(ASTNODEREC *&element) {
    // A plain array variable needs no path, so a new node on its symbol is enough.
    if( element->sym->kind != SYMB_FIELD ) return ASTCREATEVAR(element->sym);
    // This must come before the copy, or the calls in the path would run once for the address and
    // once for the array.
    if( ASTHASSIDEEFFECTCALL(element) ) ASTAPPENDPARTSTMT(ASTFIXPLACE(element));
    return ASTCOPYTREE(element);
}

// Takes over `expr` and gives back an address even after an error. The order of the cases matters:
// an object's own cast is tried before the object is taken as raw memory, even when it is an
// element of an array.
static ASTNODEREC *imageaddress(ASTNODEREC *expr, bool mayread, ASTNODEREC **array) {
    const bool iswhole = expr->kind == NODE_NIDXARRAY;
    // The wrapper says that the whole array is meant. It goes away here, so `iswhole` keeps that
    // for the tests below.
    if( iswhole ) expr = ASTUNWRAPNIDXARRAY(expr);
    // For a pointer the constness of its target counts, as that is what gets written. For a whole
    // array it is that of the elements, even when they are pointers.
    const bool isconst = DTYPEISCONST(DTYPEISPTR(expr->type) && !iswhole ? DTYPEDROPPTR(expr->type) : expr->type);
    if( isconst && !mayread ) ERRPOSTTOKEN(ERR_CANNOT_MODIFY_A_CONSTANT, true);

    const bool isobject = !iswhole && DTYPEISUDT(expr->type);
    if( isobject )
        if( ASTNODEREC *image = castimage(expr) ) return image;

    // An element that is a pointer leads out of its array, so that array says nothing about the
    // room there. This has to run before `expr` is wrapped into an address, because arrayof may
    // replace it.
    if( array && isarray(expr) && (iswhole || !DTYPEISPTR(expr->type)) ) *array = arrayof(expr);
    if( iswhole ) return HARRAYDATA(expr);
    if( DTYPEISPTR(expr->type) ) return expr;
    // An element gives the address where it lies, so a(3) starts the image at that element and not
    // at the first one.
    if( isarray(expr) ) return ASTCREATEADDROF(expr);
    if( isobject ) {
        ERRPOSTTOKEN(ERR_NO_MATCHING_OVERLOADED_FUNCTION, true,
                     " \"" + SYMBTYPETOSTR(expr->type, expr->subtype) + ".cast() as any ptr\"");
        return ASTCREATEADDROF(expr);
    }
    ERRPOSTTOKEN(ERR_EXPECTED_POINTER, true);
    return nulladdress(expr);
}

// a() names the array, too.
static ASTNODEREC *imageexpr() {
    ASTNODEREC *expr = CEXPRWHOLEARRAY();
    // The parentheses are tried only behind an array, so behind other expressions no token is
    // taken.
    return expr && isarray(expr) && HACCEPTEMPTYPARENS() ? ASTCREATENIDXARRAY(expr) : expr;
}

ASTNODEREC *HGRAPHICSBUFFER(bool mayread, ASTNODEREC **array) {
    ASTNODEREC *expr = imageexpr();
    return expr ? imageaddress(expr, mayread, array) : nullptr;
}

ASTNODEREC *HGRAPHICSTARGET(bool mayread) {
    // A parenthesis opens the point, not an image: PSET (1,2) draws on the screen, PSET img, (1,2)
    // on img. An image expression can't begin with a parenthesis here.
    if( LEXTOKENID() == '(' ) return nullptr;
    ASTNODEREC *target = HGRAPHICSBUFFER(mayread);
    // The comma is demanded only when an image was read. Otherwise the caller goes on with the
    // point at the same token.
    if( target ) HEXPECTCOMMA();
    return target;
}

// ---- how pixels are combined

static ASTNODEREC *optionalexpr() { return HACCEPTCOMMA() ? HREQUIREEXPR() : nullptr; }

static bool isulong(DTYPE type) { return DTYPEPLAIN(type) == DT_ULONG; }

// FUNCTION(BYVAL source AS ULONG, BYVAL destination AS ULONG, BYVAL parameter AS ANY PTR) AS ULONG
static bool isblender(const ASTNODEREC *expr) {
    // A pointer to a procedure without a known signature has no subtype and is refused, because
    // nothing could be compared.
    if( DTYPEPLAIN(expr->type) != DT_PROCPTR || !expr->subtype ) return false;
    const SYMBOLREC *proc = expr->subtype;
    // The count is tested first, since the last line follows `next` twice without looking for
    // null.
    if( !isulong(proc->type) || proc->proc.paramcount != 3 ) return false;
    const SYMBOLREC *param = proc->proc.params.head;
    for( const SYMBOLREC *any = param; any; any = any->next )
        if( any->param.mode != PARAMMODE_BYVAL ) return false;
    return isulong(param->type) && isulong(param->next->type) && DTYPEISPTR(param->next->next->type);
}

static bool readblender(PUTMODE &put) {
    put.mode = PUTMODE_CUSTOM;
    HEXPECTCOMMA();
    put.blender = HREQUIREEXPR();
    if( !isblender(put.blender) ) {
        ERRPOSTTOKEN(ERR_TYPE_MISMATCH);
        return false;
    }
    // Null when it is left out. The type test above comes first, so nothing is read behind a wrong
    // procedure.
    put.param = optionalexpr();
    return true;
}

bool HGRAPHICSPUTMODE(PUTMODE &put) {
    // The modes are compared as text, because some of them are keywords of the language, such as
    // AND, and others plain words, such as TRANS.
    const std::string word = TXTUPPERCOPY(LEXTOKENTEXT());
    static constexpr struct { const char *word; GFXPUTMODE mode; } words[] = {
        { "AND", PUTMODE_AND }, { "OR", PUTMODE_OR }, { "XOR", PUTMODE_XOR }, { "PSET", PUTMODE_PSET },
        { "PRESET", PUTMODE_PRESET }, { "TRANS", PUTMODE_TRANS }, { "ADD", PUTMODE_ADD }, { "ALPHA", PUTMODE_ALPHA },
        { "CUSTOM", PUTMODE_CUSTOM },
    };
    const auto *row = std::find_if(std::begin(words), std::end(words),
                                   [&](const auto &other) { return word == other.word; });
    if( row == std::end(words) ) {
        ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
        return false;
    }
    // The word is passed only after it was found, so that the error above is posted on the unknown
    // word itself.
    LEXADVANCE();
    put.mode = row->mode;
    if( put.mode == PUTMODE_CUSTOM ) return readblender(put);
    if( put.mode != PUTMODE_ADD && put.mode != PUTMODE_ALPHA ) return true;

    put.alpha = optionalexpr();
    // ALPHA alone stays PUTMODE_ALPHA with a null alpha, while ALPHA, 128 becomes PUTMODE_BLEND
    // with 128. ADD alone gets 255.
    if( put.mode == PUTMODE_ALPHA && put.alpha ) put.mode = PUTMODE_BLEND;
    if( put.mode == PUTMODE_ADD && !put.alpha ) put.alpha = ASTCREATECONSTINT(UINT8_MAX, DT_UINTEGER);
    return true;
}

// ---- PSET and LINE

static ASTNODEREC *colororflag(ASTNODEREC *color, unsigned &flags, GFXFLAG missing) {
    // The 0 below is only a filler. The flag is what tells a missing colour from a real colour 0.
    if( color ) return color;
    flags |= missing;
    return ASTCREATECONSTINT(0);
}

// A colour that may be left out between its commas
static ASTNODEREC *readcolor(unsigned &flags) {
    return colororflag(HACCEPTCOMMA() ? CEXPRMAIN() : nullptr, flags, GFX_NOCOLOR);
}

// One that nothing follows: it is left out with its comma.
static ASTNODEREC *readlastcolor(unsigned &flags, GFXFLAG missing = GFX_NOCOLOR) {
    // Behind the comma an expression is required, unlike in readcolor, where LINE (0,0)-(9,9), , B
    // is fine.
    return colororflag(optionalexpr(), flags, missing);
}

// The result starts the statement's flags, and the colour readers add their bits to it. One of the
// two values is returned in each case, so an absolute point is marked as well.
static unsigned readsteppoint(GFXPOINT &point) {
    const bool isrelative = HGRAPHICSSTEP();
    point = HGRAPHICSPOINT();
    return isrelative ? GFX_POINTRELATIVE : GFX_POINT;
}

static bool psetstmt(bool ispreset) {
    ASTNODEREC *target = HGRAPHICSTARGET();
    GFXPOINT point;
    unsigned flags = readsteppoint(point);
    ASTNODEREC *color = readlastcolor(flags);
    return RTLCALLGFXPSET(target, point, color, flags, ispreset);
}

// B and BF
static int readbox() {
    // B and BF are ordinary words to the lexer, so they are compared as text. Anything else gives
    // 0 and stays unread, which lets a style follow an empty box: , , &hF0F0.
    const std::string word = TXTUPPERCOPY(LEXTOKENTEXT());
    const int box = word == "B" ? 1 : word == "BF" ? 2 : 0;
    if( box ) LEXADVANCE();
    return box;
}

// The first point may be left out: the line goes on from where the last one ended.
static bool linestmt() {
    ASTNODEREC *target = nullptr;
    GFXPOINT first;
    unsigned flags = 0;
    // In LINE -(9,9) the minus comes first, so neither an image nor a first point is looked for.
    if( LEXTOKENID() != '-' ) {
        target = HGRAPHICSTARGET();
        if( HGRAPHICSSTEP() ) flags |= GFX_FIRSTRELATIVE;
        // The point may also be missing behind an image or behind STEP.
        if( LEXTOKENID() == '(' ) first = HGRAPHICSPOINT();
    }
    // A null x says that no point was read. An offset of (0, 0) from the last position is that
    // position itself.
    if( !first.x ) {
        flags |= GFX_FIRSTRELATIVE;
        first = { single(0), single(0) };
    }
    if( !HGRAPHICSMINUS() ) return false;
    if( HGRAPHICSSTEP() ) flags |= GFX_SECONDRELATIVE;
    GFXPOINT second = HGRAPHICSPOINT();

    ASTNODEREC *color = readcolor(flags), *style = nullptr;
    int box = 0;
    if( HACCEPTCOMMA() ) {
        box = readbox();
        // A style can only follow the comma of the box, hence it is read inside this branch.
        style = optionalexpr();
    }
    return RTLCALLGFXLINE(target, first, second, color, box, style, flags);
}

// ---- CIRCLE and PAINT

static bool readfill() {
    // False means no comma or a posted error alike. circlestmt builds its call in both cases.
    if( !HACCEPTCOMMA() ) return false;
    if( LEXACCEPTWORD("F") ) return true;
    ERRPOSTTOKEN(ERR_EXPECTED_EXPRESSION);
    return false;
}

static bool circlestmt() {
    ASTNODEREC *target = HGRAPHICSTARGET();
    GFXELLIPSE ellipse;
    unsigned flags = readsteppoint(ellipse.centre);
    HEXPECTCOMMA();
    ellipse.radius   = HREQUIREEXPR();
    ellipse.color    = readcolor(flags);
    // Each of these three may be empty between its commas: CIRCLE (50,50), 20, 4, , , 0.5 leaves
    // start and end null and sets the aspect.
    ellipse.start    = HACCEPTCOMMA() ? CEXPRMAIN() : nullptr;
    ellipse.end      = HACCEPTCOMMA() ? CEXPRMAIN() : nullptr;
    ellipse.aspect   = HACCEPTCOMMA() ? CEXPRMAIN() : nullptr;
    ellipse.isfilled = readfill();
    return RTLCALLGFXELLIPSE(target, ellipse, flags);
}

static bool paintstmt() {
    ASTNODEREC *target = HGRAPHICSTARGET();
    GFXPOINT point;
    unsigned flags = readsteppoint(point);
    ASTNODEREC *paint = readcolor(flags);
    // The border has a flag of its own, so a missing border isn't mistaken for a missing paint
    // colour.
    ASTNODEREC *border = readlastcolor(flags, GFX_NOBORDER);
    return RTLCALLGFXPAINT(target, point, paint, border, flags);
}

// ---- DRAW

static bool drawstringstmt() {
    ASTNODEREC *target = HGRAPHICSTARGET();
    GFXPOINT point;
    unsigned flags = readsteppoint(point);
    HEXPECTCOMMA();
    ASTNODEREC *text = HREQUIREEXPR(DT_STRING);
    ASTNODEREC *color = readcolor(flags);
    ASTNODEREC *font = HACCEPTCOMMA() ? HGRAPHICSBUFFER(true) : nullptr;
    // TRANS holds when no mode is given. HGRAPHICSPUTMODE overwrites it otherwise.
    PUTMODE put{ PUTMODE_TRANS };
    if( HACCEPTCOMMA() && !HGRAPHICSPUTMODE(put) ) return false;
    return RTLCALLGFXDRAWSTRING(target, point, text, color, font, put, flags);
}

static bool drawstmt() {
    if( LEXACCEPTTOKEN(KW_STRING, LEXOPT_NOSUFFIX) ) return drawstringstmt();
    // What comes first may be the image or the commands, and only the comma behind it tells: DRAW
    // img, "r10" or DRAW "r10". So it isn't turned into an address yet.
    ASTNODEREC *first = imageexpr();
    if( !first ) {
        ERRPOSTTOKEN(ERR_EXPECTED_EXPRESSION);
        return false;
    }
    if( HACCEPTCOMMA() ) {
        ASTNODEREC *target = imageaddress(first, false, nullptr);
        return RTLCALLGFXDRAW(target, HREQUIREEXPR(DT_STRING));
    }
    // A whole array without a comma is neither commands nor a complete image operand.
    if( first->kind != NODE_NIDXARRAY ) return RTLCALLGFXDRAW(nullptr, first);
    ERRPOSTTOKEN(ERR_ARRAY_ACCESS_INDEX_EXPECTED, true);
    return false;
}

// ---- all of them

bool CGRAPHICSSTATEMENT(int token) {
    // The keyword is passed here once for all, so the readers below start at their first operand.
    LEXADVANCE(LEXOPT_NOSUFFIX);
    switch( token ) {
    case KW_PSET: case KW_PRESET:      return psetstmt(token == KW_PRESET);
    case KW_LINE:                      return linestmt();
    case KW_CIRCLE:                    return circlestmt();
    case KW_PAINT:                     return paintstmt();
    case KW_DRAW:                      return drawstmt();
    case KW_VIEW: case KW_WINDOW:      return CGRAPHICSVIEW(token == KW_VIEW);
    case KW_PALETTE:                   return CGRAPHICSPALETTE();
    case KW_PUT:                       return CGRAPHICSPUT();
    case KW_GET:                       return CGRAPHICSGET();
    // Both SCREEN tokens end here, and so would a token that isn't listed. The caller must pass
    // graphics keywords only.
    default:                           return CGRAPHICSSCREEN(token == KW_SCREENQB);
    }
}

static ASTNODEREC *pointfunction() {
    GFXPOINT point;
    point.x = HREQUIREEXPR();
    // POINT with one argument leaves y null. An image is asked for only behind a further comma.
    point.y = optionalexpr();
    const bool hassource = HACCEPTCOMMA();
    ASTNODEREC *source = hassource ? HGRAPHICSBUFFER(true) : nullptr;
    if( hassource && !source ) ERRPOSTTOKEN(ERR_EXPECTED_EXPRESSION);
    return RTLCALLGFXPOINT(source, point);
}

static ASTNODEREC *imagecreatefunction() {
    ASTNODEREC *width = HREQUIREEXPR();
    HEXPECTCOMMA();
    ASTNODEREC *height = HREQUIREEXPR();
    unsigned flags = 0;
    ASTNODEREC *color = readcolor(flags);
    ASTNODEREC *depth = optionalexpr();
    // The flags go in as a constant tree, built after readcolor has had its chance to add
    // GFX_NOCOLOR.
    return RTLCALLGFXIMAGECREATE(width, height, color, depth, ASTCREATECONSTINT(flags));
}

// A token other than KW_POINT is taken for image creation. Both parentheses are handled here, so
// the two readers see only what stands between them.
ASTNODEREC *CGRAPHICSFUNCTION(int token) {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    HEXPECTLPAREN();
    ASTNODEREC *call = token == KW_POINT ? pointfunction() : imagecreatefunction();
    HEXPECTRPAREN();
    return call;
}
