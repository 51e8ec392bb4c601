// Calls for graphics. A null operand takes its default; small numbers come as the parser made them.

#pragma once

#include "rtl.h"

// Declares the builders for drawing, palettes, screen modes and images. Those that return bool
// append their call to the program and give false when it could not be built, while POINT and the
// image constructor hand the call back for use in an expression. Coordinates and colours travel as
// trees, but flags, modes and box kinds are plain numbers known at compile time. RTLGFXMARKUSED is
// no builder: it records that the program needs graphics.
bool RTLCALLGFXPSET(ASTNODEREC *target, ASTNODEREC *x, ASTNODEREC *y, ASTNODEREC *color, int coordflags, bool ispreset);
ASTNODEREC *RTLCALLGFXPOINT(ASTNODEREC *target, ASTNODEREC *x, ASTNODEREC *y);
bool RTLCALLGFXLINE(ASTNODEREC *target, ASTNODEREC *x1, ASTNODEREC *y1, ASTNODEREC *x2, ASTNODEREC *y2, ASTNODEREC *color,
                    int box, ASTNODEREC *style, int coordflags);
bool RTLCALLGFXELLIPSE(ASTNODEREC *target, ASTNODEREC *x, ASTNODEREC *y, ASTNODEREC *radius, ASTNODEREC *color,
                       ASTNODEREC *aspect, ASTNODEREC *start, ASTNODEREC *end, bool fill, int coordflags);
// A string as paint is a pattern, other types are a colour; unlike many operands here, paint has
// to be present.
bool RTLCALLGFXPAINT(ASTNODEREC *target, ASTNODEREC *x, ASTNODEREC *y, ASTNODEREC *paint, ASTNODEREC *border, int coordflags);
bool RTLCALLGFXDRAW(ASTNODEREC *target, ASTNODEREC *commands);
// Without a font the mode is passed on but selects no helper routine.
bool RTLCALLGFXDRAWSTRING(ASTNODEREC *target, ASTNODEREC *x, ASTNODEREC *y, ASTNODEREC *text, ASTNODEREC *color,
                          ASTNODEREC *font, int coordflags, int mode, ASTNODEREC *alpha, ASTNODEREC *blender,
                          ASTNODEREC *param);
bool RTLCALLGFXVIEW(ASTNODEREC *x1, ASTNODEREC *y1, ASTNODEREC *x2, ASTNODEREC *y2, ASTNODEREC *fill, ASTNODEREC *border,
                    int flags);
bool RTLCALLGFXWINDOW(ASTNODEREC *x1, ASTNODEREC *y1, ASTNODEREC *x2, ASTNODEREC *y2, int flags);
// Green and blue come as a pair: a null green means that color holds the whole value.
bool RTLCALLGFXPALETTE(ASTNODEREC *index, ASTNODEREC *color, ASTNODEREC *green, ASTNODEREC *blue, bool isget);
// The address of elements of 2, 4 or 8 bytes
bool RTLCALLGFXPALETTEUSING(ASTNODEREC *address, bool isget, int elementsize);
bool RTLCALLGFXPUT(ASTNODEREC *target, ASTNODEREC *x, ASTNODEREC *y, ASTNODEREC *source, ASTNODEREC *x1, ASTNODEREC *y1,
                   ASTNODEREC *x2, ASTNODEREC *y2, int mode, ASTNODEREC *alpha, ASTNODEREC *blender, ASTNODEREC *param,
                   int coordflags);
// A null array is passed to the routine as a null pointer.
bool RTLCALLGFXGET(ASTNODEREC *source, ASTNODEREC *x1, ASTNODEREC *y1, ASTNODEREC *x2, ASTNODEREC *y2, ASTNODEREC *target,
                   int coordflags, ASTNODEREC *array);
bool RTLCALLGFXSCREEN(ASTNODEREC *mode, ASTNODEREC *depth, ASTNODEREC *pages, ASTNODEREC *flags, ASTNODEREC *rate);
bool RTLCALLGFXSCREENQB(ASTNODEREC *mode, ASTNODEREC *active, ASTNODEREC *visible);
ASTNODEREC *RTLCALLGFXIMAGECREATE(ASTNODEREC *width, ASTNODEREC *height, ASTNODEREC *color, ASTNODEREC *depth, ASTNODEREC *flag);

// Run when certain routines are called.
bool RTLGFXMARKUSED(SYMBOLREC *proc);
