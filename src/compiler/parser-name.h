// Statements that begin with a name, and the resolution of qualified names.

#pragma once

#include "parser.h"

bool CIDENTSTMT();
void CSETFUNCRESULT(bool isreturn);
// By descriptor after an empty pair of parentheses, else unset.
PARAMMODE HARRAYARGPARENS(ASTNODEREC *expr);
// BASE.BASE.name: up to the name. The field that holds the base, or null after an error.
SYMBOLREC *HPASSBASES();
// The qb dialect, where types are part of names: the symbol may stand for a name with this suffix
// (DT_NONE: without one, of the type that its first letter gives it).
bool HFITSNAME(const SYMBOLREC *sym, DTYPE suffix, DTYPE deftype);
// `parent` receives the outermost qualifier, or null.
SYMBCHAIN *CNAMELOOKUP(SYMBOLREC *& parent, unsigned options = NAMEOPT_DEFAULT);
SYMBOLREC *CNAMEPREFIX(unsigned options = 0);
void CNAMEPREFIXCHECK();
SYMBOLREC *CNAMEDSYMBOL(SYMBOLREC *& parent, SYMBCHAIN *chain = nullptr);

// Whether the current token may name something new. In a namespace or type the names of built-ins are free.
ERRMSGNUM HNEWNAMEERROR(bool isinside);
bool HCHECKPERIODS();  // false, and reported: periods inside a name, which a namespace does not allow
