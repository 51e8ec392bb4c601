// Conversions between types, maths, LEN and SIZEOF, IIF, and the default types of names.

#pragma once

#include "parser.h"

// With `inasm` the closing parenthesis is left: the assembly reader wants it.
ASTNODEREC *CNUMCONVERSION(int token, bool inasm = false);
ASTNODEREC *CMATHBUILTIN(int token, bool inasm = false);
ASTNODEREC *CCVFUNCTION(int token);
ASTNODEREC *CMKFUNCTION(int token);
ASTNODEREC *CTYPEINITFUNCTION();
ASTNODEREC *CIIFFUNCTION();
bool CDEFTYPELETTERS();
