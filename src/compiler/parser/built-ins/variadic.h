// The arguments behind "..." in a procedure's own body.

#pragma once

#include "parser/parser.h"

// Without them, CVA_START and VA_FIRST are no words of the language.
bool        HHASVARARGS();
ASTNODEREC *CVAFIRSTFUNCTION();
ASTNODEREC *CVAARGFUNCTION();
bool        CVALISTSTATEMENT(int token);
