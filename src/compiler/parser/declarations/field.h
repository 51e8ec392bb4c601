// The fields of a TYPE or UNION.

#pragma once

#include "parser/parser.h"

// name AS type = value
void HFIELDDECL(SYMBOLREC *udt, unsigned attribs, bool isredim = false);
// AS type name, name ...
void HFIELDASLIST(SYMBOLREC *udt, unsigned attribs, bool isredim = false);
// Both forms, behind DIM or REDIM
void HFIELDDIMDECL(SYMBOLREC *udt, unsigned attribs);
