// Qualified names, and whether a name may be used for something new.

#pragma once

#include "parser/parser.h"

// `parent` receives the outermost qualifier, or null.
SYMBCHAIN *CNAMELOOKUP(SYMBOLREC *&parent, unsigned options = NAMEOPT_DEFAULT);
// Behind it the name stands there alone, and means what it does in that namespace or enum.
void CPASSQUALIFIERS();
void HSETTOKENNAME(SYMBCHAIN *chain, SYMBOLREC *qualifier);
SYMBOLREC *CNAMEPREFIX(unsigned options = 0);
void CNAMEPREFIXCHECK();
SYMBOLREC *CNAMEDSYMBOL(SYMBOLREC *&parent, SYMBCHAIN *chain = nullptr);

// Whether the current token may name something new. In a namespace or type the names of built-ins are free.
ERRMSGNUM HNEWNAMEERROR(bool isinside);
bool HCHECKPERIODS();  // false, and reported: periods inside a name, which a namespace does not allow
