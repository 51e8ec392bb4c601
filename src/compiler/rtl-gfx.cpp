// Calls for graphics.

#include "rtl-gfx.h"

#include "ast-build.h"
#include "ast-const.h"
#include "ast-var.h"
#include "symb-const.h"

// The first call of a program links the graphics library.
bool RTLGFXMARKUSED(SYMBOLREC *) {
    // Each call sets the same option again, so later graphics calls change nothing; the symbol
    // goes unused because the effect is the same for whichever routine triggers it.
    COREOPTIONSET(OPT_GRAPHICS, true);
    return true;
}

// Builds a new node at each use, so the several defaults of one call, as in RTLCALLGFXWINDOW, do
// not share a node.
static ASTNODEREC *single(double value) { return ASTCREATECONSTFLT(value, DT_SINGLE); }
static ASTNODEREC *orzero(ASTNODEREC *coordinate) { return coordinate ? coordinate : single(0); }

// How PUT combines pixels: the address of a routine of the runtime library.
static ASTNODEREC *putmodehelper(int mode) {
    // The mode is the index, so the order of the names is fixed by the numbers the parser passes:
    // 0 gives zq_hPutTrans, 5 zq_hPutXor, 9 zq_hPutBlend.
    static constexpr RTLNAME helpers[] = { "zq_hPutTrans", "zq_hPutPSet", "zq_hPutPReset", "zq_hPutAnd", "zq_hPutOr",
                                           "zq_hPutXor", "zq_hPutAlpha", "zq_hPutAdd", "zq_hPutCustom", "zq_hPutBlend" };
    // Modes outside 0 to 9 take the custom helper: -1 and 10 end up with the same routine as 8.
    const bool isknown = mode >= 0 && mode < int(std::size(helpers));
    SYMBOLREC *helper = isknown ? RTLPROC(helpers[mode]) : RTLPROC("zq_hPutCustom");
    // Null means that RTLPROC has already reported an error, so callers just give up without a
    // message of their own.
    return helper ? ASTADDROFSYM(helper) : nullptr;
}

// ---- drawing

bool RTLCALLGFXPSET(ASTNODEREC *target, ASTNODEREC *x, ASTNODEREC *y, ASTNODEREC *color, int coordflags, bool ispreset) {
    // PSET and PRESET share one routine; only the last flag tells them apart.
    return RTLAPPEND(RTLCALL("zq_GfxPset", { target, x, y, color, coordflags, RTLFLAG(ispreset) }));
}

ASTNODEREC *RTLCALLGFXPOINT(ASTNODEREC *target, ASTNODEREC *x, ASTNODEREC *y) {
    constexpr double NOY = -8388607.0;  // POINT(n) asks for a coordinate of the last point
    // POINT(0) thus passes 0 as x and -8388607 as y, and the routine needs no separate count of
    // arguments.
    return RTLCALL("zq_GfxPoint", { target, x, y ? y : single(NOY) });
}

bool RTLCALLGFXLINE(ASTNODEREC *target, ASTNODEREC *x1, ASTNODEREC *y1, ASTNODEREC *x2, ASTNODEREC *y2, ASTNODEREC *color, int box,
                    ASTNODEREC *style, int coordflags) {
    return RTLAPPEND(RTLCALL("zq_GfxLine", { target, x1, y1, x2, y2, color, box, style, coordflags }));
}

bool RTLCALLGFXELLIPSE(ASTNODEREC *target, ASTNODEREC *x, ASTNODEREC *y, ASTNODEREC *radius, ASTNODEREC *color, ASTNODEREC *aspect,
                       ASTNODEREC *start, ASTNODEREC *end, bool fill, int coordflags) {
    // Angles are in radians, so this is about two pi: with start and end both left out the arc
    // runs from 0 to 6.283186 and closes. A missing aspect is passed as 0.
    constexpr double FULLCIRCLE = 6.283186;
    return RTLAPPEND(RTLCALL("zq_GfxEllipse", { target, x, y, radius, color, orzero(aspect), orzero(start),
                                                end ? end : single(FULLCIRCLE), RTLFLAG(fill), coordflags }));
}

bool RTLCALLGFXPAINT(ASTNODEREC *target, ASTNODEREC *x, ASTNODEREC *y, ASTNODEREC *paint, ASTNODEREC *border, int coordflags) {
    constexpr int64_t NOCOLOR = 0xffff0000;
    // The type of paint chooses the meaning: a string is a pattern, goes to the pattern slot with
    // flag 1, and NOCOLOR fills the colour slot. The type is read at once, so paint must not be
    // null.
    if( SYMBISSTRING(paint->type) )
        return RTLAPPEND(RTLCALL("zq_GfxPaint", { target, x, y, NOCOLOR, border, paint, 1, coordflags }));
    // The pattern slot still needs a string when a colour is given; the flag 0 in the call says
    // that it is not a pattern.
    ASTNODEREC *nopattern = ASTCREATEVAR(SYMBSTRLITERALVAR(""));
    return RTLAPPEND(RTLCALL("zq_GfxPaint", { target, x, y, paint, border, nopattern, 0, coordflags }));
}

bool RTLCALLGFXDRAW(ASTNODEREC *target, ASTNODEREC *commands) { return RTLAPPEND(RTLCALL("zq_GfxDraw", { target, commands })); }

bool RTLCALLGFXDRAWSTRING(ASTNODEREC *target, ASTNODEREC *x, ASTNODEREC *y, ASTNODEREC *text, ASTNODEREC *color, ASTNODEREC *font,
                          int coordflags, int mode, ASTNODEREC *alpha, ASTNODEREC *blender, ASTNODEREC *param) {
    // The mode matters only with a font. Without one the helper is the constant 0, so the null
    // test below can fail only when a routine was looked up and not found.
    ASTNODEREC *helper = font ? putmodehelper(mode) : ASTCREATECONSTINT(0);
    if( !helper ) return false;
    // Alpha and colour share one slot, and alpha wins: a call with both passes alpha and drops the
    // colour.
    return RTLAPPENDCHECKED(RTLCALL("zq_GfxDrawString", { target, x, y, coordflags, text, alpha ? alpha : color, font, mode, helper,
                                                          blender, param ? param : ASTCREATECONSTINT(0) }));
}

// ---- the screen

bool RTLCALLGFXVIEW(ASTNODEREC *x1, ASTNODEREC *y1, ASTNODEREC *x2, ASTNODEREC *y2, ASTNODEREC *fill, ASTNODEREC *border, int flags) {
    return RTLAPPEND(RTLCALL("zq_GfxView", { x1, y1, x2, y2, fill, border, flags }));
}

bool RTLCALLGFXWINDOW(ASTNODEREC *x1, ASTNODEREC *y1, ASTNODEREC *x2, ASTNODEREC *y2, int flags) {
    // Each missing corner is passed as 0, so WINDOW without coordinates sends four zeros and
    // leaves the flags to tell the forms apart.
    return RTLAPPEND(RTLCALL("zq_GfxWindow", { orzero(x1), orzero(y1), orzero(x2), orzero(y2), flags }));
}

bool RTLCALLGFXPALETTE(ASTNODEREC *index, ASTNODEREC *color, ASTNODEREC *green, ASTNODEREC *blue, bool isget) {
    RTLNAME routine = "zq_GfxPalette";
    // Chosen before a missing colour is replaced below, because the size has to be that of the
    // program's own variable: one of 8 bytes takes the 64-bit routine, others and a missing one
    // the plain routine.
    if( isget ) routine = color && DTYPEROWOF(color->type).size == 8 ? RTLNAME("zq_GfxPaletteGet64") : RTLNAME("zq_GfxPaletteGet");
    if( !color ) color = ASTCREATECONSTINT(-1);
    // Green decides for both: when it is present, blue is passed along with it, and when it is
    // null, blue is not looked at.
    if( green ) return RTLAPPEND(RTLCALL(routine, { index, color, green, blue }));

    // By value a missing variable of GET becomes a null pointer.
    const int none = isget ? 0 : -1;
    // When setting, both slots hold -1, the same value that a missing colour gets above, so
    // PALETTE 1, c sends 1, c, -1, -1.
    return RTLAPPEND(RTLCALL(routine, { index, color, { ASTCREATECONSTINT(none), DT_NONE, PARAMMODE_BYVAL },
                                        { ASTCREATECONSTINT(none), DT_NONE, PARAMMODE_BYVAL } }));
}

bool RTLCALLGFXPALETTEUSING(ASTNODEREC *address, bool isget, int elementsize) {
    static constexpr RTLNAME routines[2][3] = {
        { "zq_GfxPaletteUsing16", "zq_GfxPaletteUsing", "zq_GfxPaletteUsing64" },
        { "zq_GfxPaletteGetUsing16", "zq_GfxPaletteGetUsing", "zq_GfxPaletteGetUsing64" } };
    // Columns follow the element size: 2 bytes give 0, 4 give 1, and other sizes fall to 2. GET
    // with 4-byte elements therefore reads routines[1][1], zq_GfxPaletteGetUsing.
    const int width = elementsize == DTYPETB[DT_SHORT].size ? 0 : elementsize == DTYPETB[DT_LONG].size ? 1 : 2;
    return RTLAPPEND(RTLCALL(routines[isget][width], { address }));
}

bool RTLCALLGFXSCREEN(ASTNODEREC *mode, ASTNODEREC *depth, ASTNODEREC *pages, ASTNODEREC *flags, ASTNODEREC *rate) {
    // Uses the checked append, unlike the drawing calls above, so that the routine's result is
    // tested for a runtime error.
    return RTLAPPENDCHECKED(RTLCALL("zq_GfxScreen", { mode, depth, pages, flags, rate }));
}

bool RTLCALLGFXSCREENQB(ASTNODEREC *mode, ASTNODEREC *active, ASTNODEREC *visible) {
    return RTLAPPENDCHECKED(RTLCALL("zq_GfxScreenQB", { mode, active, visible }));
}

// ---- images. Dialects other than zq have an image format of their own.

static bool hasownformat() { return COREOPTIONGET(OPT_LANG) != LANGID_ZQ; }

bool RTLCALLGFXPUT(ASTNODEREC *target, ASTNODEREC *x, ASTNODEREC *y, ASTNODEREC *source, ASTNODEREC *x1, ASTNODEREC *y1, ASTNODEREC *x2,
                   ASTNODEREC *y2, int mode, ASTNODEREC *alpha, ASTNODEREC *blender, ASTNODEREC *param, int coordflags) {
    // Looked up before the call is built, so a missing helper leaves no half-made call behind.
    ASTNODEREC *helper = putmodehelper(mode);
    if( !helper ) return false;
    return RTLAPPENDCHECKED(RTLCALL("zq_GfxPut", { target, x, y, source, x1, y1, x2, y2, coordflags, mode, helper, alpha, blender, param }));
}

bool RTLCALLGFXGET(ASTNODEREC *source, ASTNODEREC *x1, ASTNODEREC *y1, ASTNODEREC *x2, ASTNODEREC *y2, ASTNODEREC *target, int coordflags,
                   ASTNODEREC *array) {
    // Without an array the routine must see a null pointer; passing the 0 by value keeps it from
    // being taken as the address of a constant.
    const RTLARG arrayarg = array ? RTLARG(array) : RTLARG(ASTCREATECONSTINT(0), DT_NONE, PARAMMODE_BYVAL);
    // The dialect picks the routine because GET writes the image header and pixels in that
    // dialect's format. RTLCALLGFXIMAGECREATE makes the same choice, and the two have to agree.
    return RTLAPPENDCHECKED(RTLCALL(hasownformat() ? RTLNAME("zq_GfxGetQB") : RTLNAME("zq_GfxGet"),
                                    { source, x1, y1, x2, y2, target, coordflags, arrayarg }));
}

ASTNODEREC *RTLCALLGFXIMAGECREATE(ASTNODEREC *width, ASTNODEREC *height, ASTNODEREC *color, ASTNODEREC *depth, ASTNODEREC *flag) {
    return RTLCALL(hasownformat() ? RTLNAME("zq_GfxImageCreateQB") : RTLNAME("zq_GfxImageCreate"), { width, height, color, depth, flag });
}
