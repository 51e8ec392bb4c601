// Graphics statements and functions.

#pragma once

#include "parser.h"

bool        CGRAPHICSSTATEMENT(int token);
ASTNODEREC *CGRAPHICSFUNCTION(int token);

// ---- operands, for the modules of graphics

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

struct GFXPOINT {
    ASTNODEREC *x = nullptr, *y = nullptr;
};
GFXPOINT HGRAPHICSPOINT();
bool     HGRAPHICSSTEP();
bool     HGRAPHICSMINUS();  // between two points; false after an error

// The image to draw on, or null for the screen.
ASTNODEREC *HGRAPHICSTARGET(bool mayread = false);
// The address of an image, or null when no expression stands here. `array`: the array that holds it, for
// the check of its size.
ASTNODEREC *HGRAPHICSBUFFER(bool mayread, ASTNODEREC **array = nullptr);

// How an image is combined with what it covers
struct PUTMODE {
    int         mode = PUTMODE_XOR;
    ASTNODEREC *alpha = nullptr, *blender = nullptr, *param = nullptr;
};
bool HGRAPHICSPUTMODE(PUTMODE &put);
