// CONST.

#pragma once

#include "parser/parser.h"

// Reads a CONST declaration, with attribs carrying PUBLIC or PRIVATE.
void CCONSTDECL(unsigned attribs);
