// Which built-in statement or function a keyword is.

#pragma once

#include "parser.h"

bool CBUILTINSTMT(int token = TK_NONE);
ASTNODEREC *CBUILTINFUNC(SYMBOLREC *keyword);
