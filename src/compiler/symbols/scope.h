// Block scopes: what is declared in one has a table of its own.

#pragma once

#include "symbols/symb.h"

SYMBOLREC *SYMBNEWSCOPE(ASTNODEREC *node);
void       SYMBUNHASHSCOPESYMBOLS(SYMBOLREC *scope);  // its end: what it declares is no longer found
void       SYMBDELSCOPE(SYMBOLREC *scope);
