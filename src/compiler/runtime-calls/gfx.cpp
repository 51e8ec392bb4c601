// Calls for graphics.

#include "runtime-calls/gfx.h"

#include "ast/build.h"
#include "ast/const.h"
#include "ast/var.h"
#include "symbols/const.h"

// The first call of a program links the graphics library.
bool RTLGFXMARKUSED(SYMBOLREC *) {
    // Setting the option again changes nothing, so later calls need no test for whether they are
    // the first.
    COREOPTIONSET(OPT_GRAPHICS, true);
    return true;
}

static ASTNODEREC *single(double value) { return ASTCREATECONSTFLT(value, DT_SINGLE); }
// Unlike the function of this name among the file calls, this one fills in a SINGLE, as
// coordinates and angles are passed.
static ASTNODEREC *orzero(ASTNODEREC *coordinate) { return coordinate ? coordinate : single(0); }

// How PUT combines pixels: the address of a routine of the runtime library.
static ASTNODEREC *putmodehelper(GFXPUTMODE mode) {
    // Indexed by GFXPUTMODE, so the order must follow that enum. The assertion below notices a
    // missing or surplus entry, but not two that were swapped.
    static constexpr RTLNAME helpers[] = {
        "zq_hPutTrans", "zq_hPutPSet", "zq_hPutPReset", "zq_hPutAnd", "zq_hPutOr",
        "zq_hPutXor", "zq_hPutAlpha", "zq_hPutAdd", "zq_hPutCustom", "zq_hPutBlend"
    };
    static_assert(std::size(helpers) == PUTMODE_BLEND + 1);
    SYMBOLREC *helper = RTLPROC(helpers[mode]);
    // Null means that the routine was not found; the callers then return false without appending
    // anything.
    return helper ? ASTADDROFSYM(helper) : nullptr;
}

// ---- drawing

bool RTLCALLGFXPSET(ASTNODEREC *target, GFXPOINT point, ASTNODEREC *color, unsigned flags, bool ispreset) {
    return RTLAPPEND(RTLCALL("zq_GfxPset", { target, point.x, point.y, color, int(flags), RTLFLAG(ispreset) }));
}

ASTNODEREC *RTLCALLGFXPOINT(ASTNODEREC *source, GFXPOINT point) {
    // The value is 1 - 2^23, which a SINGLE holds exactly, so no rounding alters the marker on its
    // way. POINT(0) passes 0 for x and this for y.
    constexpr double NOY = -8388607.0;  // POINT(n) asks for a coordinate of the last point
    return RTLCALL("zq_GfxPoint", { source, point.x, point.y ? point.y : single(NOY) });
}

bool RTLCALLGFXLINE(ASTNODEREC *target, GFXPOINT first, GFXPOINT second, ASTNODEREC *color, int box,
                    ASTNODEREC *style, unsigned flags) {
    return RTLAPPEND(RTLCALL("zq_GfxLine",
                             { target, first.x, first.y, second.x, second.y, color, box, style, int(flags) }));
}

bool RTLCALLGFXELLIPSE(ASTNODEREC *target, const GFXELLIPSE &ellipse, unsigned flags) {
    // Slightly more than two pi (6.2831853), so that an ellipse without an end angle closes. With
    // the start left out as well, the arc runs from 0 to this value.
    constexpr double FULLCIRCLE = 6.283186;
    return RTLAPPEND(RTLCALL("zq_GfxEllipse", { target, ellipse.centre.x, ellipse.centre.y, ellipse.radius,
                                                ellipse.color, orzero(ellipse.aspect), orzero(ellipse.start),
                                                ellipse.end ? ellipse.end : single(FULLCIRCLE),
                                                RTLFLAG(ellipse.isfilled), int(flags) }));
}

bool RTLCALLGFXPAINT(ASTNODEREC *target, GFXPOINT point, ASTNODEREC *paint, ASTNODEREC *border, unsigned flags) {
    // Kept in 64 bits so that the constant stays positive; as a 32-bit int it would be negative.
    constexpr int64_t NOCOLOR = 0xffff0000;
    // One routine serves both kinds of paint. For a text, the text goes in as the pattern, NOCOLOR
    // fills the colour's place, and the 1 tells that the pattern counts.
    if( SYMBISSTRING(paint->type) )
        return RTLAPPEND(RTLCALL("zq_GfxPaint", { target, point.x, point.y, NOCOLOR, border, paint, 1, int(flags) }));
    // With a colour the pattern's place still has to be filled, and the 0 behind it tells that the
    // colour counts.
    ASTNODEREC *nopattern = ASTCREATEVAR(SYMBSTRLITERALVAR(""));
    return RTLAPPEND(RTLCALL("zq_GfxPaint", { target, point.x, point.y, paint, border, nopattern, 0, int(flags) }));
}

bool RTLCALLGFXDRAW(ASTNODEREC *target, ASTNODEREC *commands) {
    return RTLAPPEND(RTLCALL("zq_GfxDraw", { target, commands }));
}

bool RTLCALLGFXDRAWSTRING(ASTNODEREC *target, GFXPOINT point, ASTNODEREC *text, ASTNODEREC *color, ASTNODEREC *font,
                          const PUTMODE &put, unsigned flags) {
    // Only a font of the program's own needs a way to combine pixels. Without one the operand is a
    // constant 0 and not a null tree, since null means here that the routine was not found.
    ASTNODEREC *helper = font ? putmodehelper(put.mode) : ASTCREATECONSTINT(0);
    if( !helper ) return false;
    // The alpha value and the colour share one operand: where `put.alpha` is given, `color` is not
    // used.
    return RTLAPPENDCHECKED(RTLCALL("zq_GfxDrawString", { target, point.x, point.y, int(flags), text,
                                                          put.alpha ? put.alpha : color, font, int(put.mode), helper,
                                                          put.blender, put.param ? put.param : ASTCREATECONSTINT(0) }));
}

// ---- the screen

bool RTLCALLGFXVIEW(GFXPOINT first, GFXPOINT second, ASTNODEREC *fill, ASTNODEREC *border, unsigned flags) {
    return RTLAPPEND(RTLCALL("zq_GfxView", { first.x, first.y, second.x, second.y, fill, border, int(flags) }));
}

bool RTLCALLGFXWINDOW(GFXPOINT first, GFXPOINT second, unsigned flags) {
    // WINDOW without coordinates thus passes four zeros. VIEW, above, passes its coordinates on as
    // they come.
    return RTLAPPEND(RTLCALL("zq_GfxWindow",
                             { orzero(first.x), orzero(first.y), orzero(second.x), orzero(second.y), int(flags) }));
}

bool RTLCALLGFXPALETTE(ASTNODEREC *index, ASTNODEREC *color, ASTNODEREC *green, ASTNODEREC *blue, bool isget) {
    RTLNAME routine = "zq_GfxPalette";
    // Only the variable for the colour decides on the 64-bit routine; the types of green and blue
    // are not looked at.
    if( isget )
        routine = color && DTYPEROWOF(color->type).size == 8 ? RTLNAME("zq_GfxPaletteGet64")
                                                             : RTLNAME("zq_GfxPaletteGet");
    if( !color ) color = ASTCREATECONSTINT(-1);
    // `green` alone shows that three parts were given, so `blue` must be given along with it.
    if( green ) return RTLAPPEND(RTLCALL(routine, { index, color, green, blue }));

    // By value a missing variable of GET becomes a null pointer.
    const int none = isget ? 0 : -1;
    // PALETTE 1, 2 passes 1, 2, -1, -1, while PALETTE GET 1, c passes 1, c and two null pointers.
    // Each place gets a constant node of its own.
    return RTLAPPEND(RTLCALL(routine, { index, color, { ASTCREATECONSTINT(none), DT_NONE, PARAMMODE_BYVAL },
                                        { ASTCREATECONSTINT(none), DT_NONE, PARAMMODE_BYVAL } }));
}

bool RTLCALLGFXPALETTEUSING(ASTNODEREC *address, bool isget, int elementsize) {
    static constexpr RTLNAME routines[2][3] = {
        { "zq_GfxPaletteUsing16", "zq_GfxPaletteUsing", "zq_GfxPaletteUsing64" },
        { "zq_GfxPaletteGetUsing16", "zq_GfxPaletteGetUsing", "zq_GfxPaletteGetUsing64" } };
    // Any size other than that of SHORT or LONG takes the 64-bit routine. Elements of 8 bytes with
    // GET read routines[1][2], which is zq_GfxPaletteGetUsing64.
    const int width = elementsize == DTYPETB[DT_SHORT].size ? 0 : elementsize == DTYPETB[DT_LONG].size ? 1 : 2;
    return RTLAPPEND(RTLCALL(routines[isget][width], { address }));
}

bool RTLCALLGFXSCREEN(ASTNODEREC *mode, ASTNODEREC *depth, ASTNODEREC *pages, ASTNODEREC *flags, ASTNODEREC *rate) {
    return RTLAPPENDCHECKED(RTLCALL("zq_GfxScreen", { mode, depth, pages, flags, rate }));
}

bool RTLCALLGFXSCREENQB(ASTNODEREC *mode, ASTNODEREC *active, ASTNODEREC *visible) {
    return RTLAPPENDCHECKED(RTLCALL("zq_GfxScreenQB", { mode, active, visible }));
}

// ---- images. Dialects other than zq have an image format of their own.

static bool hasownformat() { return COREOPTIONGET(OPT_LANG) != LANGID_ZQ; }

bool RTLCALLGFXPUT(ASTNODEREC *target, GFXPOINT place, ASTNODEREC *source, GFXPOINT first, GFXPOINT second,
                   const PUTMODE &put, unsigned flags) {
    // PUT needs the helper in every mode, unlike DRAW STRING, which does without it when no font
    // is given.
    ASTNODEREC *helper = putmodehelper(put.mode);
    if( !helper ) return false;
    return RTLAPPENDCHECKED(RTLCALL("zq_GfxPut",
                                    { target, place.x, place.y, source, first.x, first.y, second.x, second.y,
                                      int(flags), int(put.mode), helper, put.alpha, put.blender, put.param }));
}

bool RTLCALLGFXGET(ASTNODEREC *source, GFXPOINT first, GFXPOINT second, ASTNODEREC *target,
                   ASTNODEREC *array, unsigned flags) {
    // Without an array a null pointer goes in by value; the mode has to be named, or the constant
    // would be passed the way the parameter is declared.
    const RTLARG arrayarg = array ? RTLARG(array) : RTLARG(ASTCREATECONSTINT(0), DT_NONE, PARAMMODE_BYVAL);
    // The same test chooses the routine in RTLCALLGFXIMAGECREATE. Both must keep to it, so that
    // images made and images filled in one dialect have the same format.
    return RTLAPPENDCHECKED(RTLCALL(hasownformat() ? RTLNAME("zq_GfxGetQB") : RTLNAME("zq_GfxGet"),
                                    { source, first.x, first.y, second.x, second.y, target, int(flags), arrayarg }));
}

ASTNODEREC *RTLCALLGFXIMAGECREATE(ASTNODEREC *width, ASTNODEREC *height, ASTNODEREC *color,
                                  ASTNODEREC *depth, ASTNODEREC *flag) {
    return RTLCALL(hasownformat() ? RTLNAME("zq_GfxImageCreateQB") : RTLNAME("zq_GfxImageCreate"),
                   { width, height, color, depth, flag });
}
