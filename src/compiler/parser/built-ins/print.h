// PRINT and its relatives, and the console's statements.

#pragma once

#include "parser/parser.h"

bool CPRINTSTATEMENT(int token);
void CWRITESTATEMENT();
ASTNODEREC *CVIEWPRINTSTATEMENT(bool isfunction);
ASTNODEREC *CWIDTHSTATEMENT(bool isfunction);
ASTNODEREC *CCOLORSTATEMENT(bool isfunction);
ASTNODEREC *CSCREENFUNCTION();
