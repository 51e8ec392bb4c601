// Declarations of variables: DIM and its relatives.

#pragma once

#include "parser/parser.h"

bool CVARDECLSTMT(unsigned attribs);
// The symbol in single mode, else null.
SYMBOLREC *CVARDECL(unsigned attribs, bool preserve, TOKENID keyword, bool single);
bool HMODULELEVELONLY();
