// Declarations of variables: DIM and its relatives, array bounds, and the code that initialises them.

#pragma once

#include "parser.h"

// One dimension as written; no upper bound stands for an ellipsis.
struct BOUNDEXPR {
    ASTNODEREC *lower;
    ASTNODEREC *upper;
};
struct BOUNDTABLE {
    BOUNDEXPR dim[MAXDIMS];
};
bool CVARDECLSTMT(unsigned attribs);
// The symbol in single mode, else null.
SYMBOLREC *CVARDECL(unsigned attribs, bool preserve, TOKENID keyword, bool single);
bool HMODULELEVELONLY();
void HARRAYDIMS(int &dimensions, bool &hasbounds, BOUNDTABLE &bounds);
void HARRAYBOUNDSEVAL(unsigned &attribs, int dimensions, BOUNDTABLE &bounds, ARRAYDIM *dimtb);
void HARRAYNOELLIPSIS(int dimensions, BOUNDTABLE &bounds, ERRMSGNUM error);
