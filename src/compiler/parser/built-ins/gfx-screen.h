// Graphics statements that set up the screen and move images. Their keywords have been passed.

#pragma once

#include "parser/parser.h"

bool CGRAPHICSVIEW(bool isview);  // or WINDOW
bool CGRAPHICSPALETTE();
bool CGRAPHICSPUT();
bool CGRAPHICSGET();
bool CGRAPHICSSCREEN(bool isqb);
