// Conversions between types, maths, and IIF.

#pragma once

#include "parser/parser.h"

// The closing parenthesis, which an ASM line keeps for itself
void HCLOSEBUILTIN(bool inasm);

ASTNODEREC *CNUMCONVERSION(int token, bool inasm = false);
ASTNODEREC *CMATHBUILTIN(int token);
ASTNODEREC *CCVFUNCTION(int token);
ASTNODEREC *CMKFUNCTION(int token);
ASTNODEREC *CTYPEINITFUNCTION();
ASTNODEREC *CIIFFUNCTION();
