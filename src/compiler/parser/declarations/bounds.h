// Array bounds as declarations write them: (9), (1 TO n, 5), (...), (ANY, ANY).

#pragma once

#include "parser/parser.h"
#include "runtime-calls/array.h"

// `hasbounds` is false for ANY.
void HARRAYDIMS(int &dimensions, bool &hasbounds, BOUNDTABLE &bounds);

// The values of constant bounds; any other bound makes the array dynamic.
void HARRAYBOUNDSEVAL(unsigned &attribs, int dimensions, BOUNDTABLE &bounds, ARRAYDIM *dimtb);

// Reports "..." where no initialiser can settle it.
void HARRAYNOELLIPSIS(int dimensions, BOUNDTABLE &bounds, ERRMSGNUM error);
