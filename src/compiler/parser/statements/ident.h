// Statements that begin with a name, and the results of procedures.

#pragma once

#include "parser/parser.h"

bool CIDENTSTMT();

// RETURN x, or FUNCTION = x and the like: from the value on
void CSETFUNCRESULT(bool isreturn);

// BASE.BASE.name: up to the name. The field that holds the base, or null after an error.
SYMBOLREC *HPASSBASES();
// The qb dialect, where types are part of names: the symbol may stand for a name with this suffix
// (DT_NONE: without one, of the type that its first letter gives it).
bool HFITSNAME(const SYMBOLREC *sym, DTYPE suffix, DTYPE deftype);
