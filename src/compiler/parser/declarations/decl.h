// Which declaration a statement begins, and the labels and comments before it.

#pragma once

#include "parser/parser.h"

bool CDECLARATIONSTMT();
bool CLINELABEL();
bool CREMARK(unsigned lexopts = 0);

// The rest of a line in the body of a TYPE or ENUM. False: something else stands there, and nobody reported it.
bool HENDBODYLINE();
