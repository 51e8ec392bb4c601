// Values in braces and parentheses: the initialiser of a variable, field or parameter.

#pragma once

#include "parser/parser.h"

enum INITOPT : unsigned { INITOPT_NONE = 0, INITOPT_ISDECL = 1 };  // belongs to a declaration
ASTNODEREC *CVARINITVALUE(SYMBOLREC *sym, unsigned options, DTYPE type = DT_NONE, SYMBOLREC *subtype = nullptr);
