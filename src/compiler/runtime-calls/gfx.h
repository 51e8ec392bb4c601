// Calls for graphics. A null operand takes its default.

#pragma once

#include "runtime-calls/rtl.h"

struct GFXPOINT {
    ASTNODEREC *x = nullptr, *y = nullptr;
};

// What the runtime library is told about coordinates and colours, in one word
enum GFXFLAG : unsigned {
    GFX_SECONDRELATIVE = 1,           // of two points
    GFX_FIRSTRELATIVE  = 2,
    GFX_POINT          = 4,           // one point
    GFX_POINTRELATIVE  = 5,
    GFX_NOBORDER       = 0x40000000,  // left out
    GFX_NOCOLOR        = 0x80000000
};

enum GFXPUTMODE : int {
    PUTMODE_TRANS, PUTMODE_PSET, PUTMODE_PRESET, PUTMODE_AND, PUTMODE_OR, PUTMODE_XOR, PUTMODE_ALPHA, PUTMODE_ADD,
    PUTMODE_CUSTOM, PUTMODE_BLEND     // ALPHA with a value
};

// How an image is combined with what it covers
struct PUTMODE {
    GFXPUTMODE  mode = PUTMODE_XOR;
    ASTNODEREC *alpha = nullptr, *blender = nullptr, *param = nullptr;
};

struct GFXELLIPSE {
    GFXPOINT    centre;
    ASTNODEREC *radius, *color, *aspect, *start, *end;
    bool        isfilled;
};

// ---- drawing; without a target on the screen

bool RTLCALLGFXPSET(ASTNODEREC *target, GFXPOINT point, ASTNODEREC *color, unsigned flags, bool ispreset);
ASTNODEREC *RTLCALLGFXPOINT(ASTNODEREC *source, GFXPOINT point);
bool RTLCALLGFXLINE(ASTNODEREC *target, GFXPOINT first, GFXPOINT second, ASTNODEREC *color, int box,
                    ASTNODEREC *style, unsigned flags);
bool RTLCALLGFXELLIPSE(ASTNODEREC *target, const GFXELLIPSE &ellipse, unsigned flags);
bool RTLCALLGFXPAINT(ASTNODEREC *target, GFXPOINT point, ASTNODEREC *paint, ASTNODEREC *border, unsigned flags);
bool RTLCALLGFXDRAW(ASTNODEREC *target, ASTNODEREC *commands);
bool RTLCALLGFXDRAWSTRING(ASTNODEREC *target, GFXPOINT point, ASTNODEREC *text, ASTNODEREC *color, ASTNODEREC *font,
                          const PUTMODE &put, unsigned flags);

// ---- the screen

bool RTLCALLGFXVIEW(GFXPOINT first, GFXPOINT second, ASTNODEREC *fill, ASTNODEREC *border, unsigned flags);
bool RTLCALLGFXWINDOW(GFXPOINT first, GFXPOINT second, unsigned flags);
bool RTLCALLGFXPALETTE(ASTNODEREC *index, ASTNODEREC *color, ASTNODEREC *green, ASTNODEREC *blue, bool isget);
// The address of elements of 2, 4 or 8 bytes
bool RTLCALLGFXPALETTEUSING(ASTNODEREC *address, bool isget, int elementsize);
bool RTLCALLGFXSCREEN(ASTNODEREC *mode, ASTNODEREC *depth, ASTNODEREC *pages, ASTNODEREC *flags, ASTNODEREC *rate);
bool RTLCALLGFXSCREENQB(ASTNODEREC *mode, ASTNODEREC *active, ASTNODEREC *visible);

// ---- images: the part between two points, or all of it

bool RTLCALLGFXPUT(ASTNODEREC *target, GFXPOINT place, ASTNODEREC *source, GFXPOINT first, GFXPOINT second,
                   const PUTMODE &put, unsigned flags);
bool RTLCALLGFXGET(ASTNODEREC *source, GFXPOINT first, GFXPOINT second, ASTNODEREC *target,
                   ASTNODEREC *array, unsigned flags);
ASTNODEREC *RTLCALLGFXIMAGECREATE(ASTNODEREC *width, ASTNODEREC *height, ASTNODEREC *color,
                                  ASTNODEREC *depth, ASTNODEREC *flag);

// Run when certain routines are called.
bool RTLGFXMARKUSED(SYMBOLREC *proc);
