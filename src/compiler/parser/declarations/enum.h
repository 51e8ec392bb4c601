// ENUM.

#pragma once

#include "parser/parser.h"

// Reads an ENUM with its elements, up to END ENUM.
void CENUMDECL(unsigned attribs);
