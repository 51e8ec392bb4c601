// Text functions, conversions, and maths.

#pragma once

#include "parser.h"

ASTNODEREC *CSTRINGFUNCTION(int token);
bool CMIDSTATEMENT();
bool CLRSETSTATEMENT(int token);
// With `inasm` the closing parenthesis is left: the assembly reader wants it.
ASTNODEREC *CNUMCONVERSION(int token, bool inasm = false);
ASTNODEREC *CCVFUNCTION(int token);
ASTNODEREC *CMKFUNCTION(int token);
ASTNODEREC *CTYPEINITFUNCTION();
bool CDEFTYPELETTERS();
ASTNODEREC *CMATHBUILTIN(int token, bool inasm = false);
ASTNODEREC *CIIFFUNCTION();
