// Atoms of expressions: names, literals, and calls.

#pragma once

#include "parser/parser.h"

ASTNODEREC *CATOMBYCLASS(SYMBOLREC *parent, SYMBCHAIN *chain);
ASTNODEREC *CCONSTNAME(SYMBOLREC *constant);
ASTNODEREC *CNUMBERTOKEN(bool advance = true);
ASTNODEREC *CSTRINGTOKEN(bool advance = true);
ASTNODEREC *CFUNCTIONCALL(SYMBOLREC *parent, SYMBOLREC *proc, ASTNODEREC *procptr, ASTNODEREC *instance,
                          unsigned calloptions = 0);
ASTNODEREC *CMETHODCALL(SYMBOLREC *method, ASTNODEREC *instance, unsigned calloptions = 0);
// T(...): a CALLCTOR; or an initialiser that copies the T in the parentheses.
ASTNODEREC *CTEMPCONSTRUCT(SYMBOLREC *udt);
