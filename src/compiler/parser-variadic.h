// The arguments behind "..." in a procedure's own body.

#pragma once

#include "parser.h"

ASTNODEREC *CVAFIRSTFUNCTION();
ASTNODEREC *CVAARGFUNCTION();
bool        CVALISTSTATEMENT(int token);
