// Graphics statements and functions.

#pragma once

#include "parser/parser.h"
#include "runtime-calls/gfx.h"

bool        CGRAPHICSSTATEMENT(int token);
ASTNODEREC *CGRAPHICSFUNCTION(int token);

// ---- operands, for the modules of graphics

GFXPOINT HGRAPHICSPOINT();
bool     HGRAPHICSSTEP();
bool     HGRAPHICSMINUS();  // between two points; false after an error

// The image to draw on, or null for the screen.
ASTNODEREC *HGRAPHICSTARGET(bool mayread = false);
// The address of an image, or null when no expression stands here. `array`: the array that holds it, for
// the check of its size.
ASTNODEREC *HGRAPHICSBUFFER(bool mayread, ASTNODEREC **array = nullptr);

// How an image is combined with what it covers. False after an error.
bool HGRAPHICSPUTMODE(PUTMODE &put);
