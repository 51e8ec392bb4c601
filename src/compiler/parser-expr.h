// Expressions: the precedence chain, primary terms, addresses and casts.
//
// An entry point returns null, and consumes nothing, when no expression starts at the current token.

#pragma once

#include "parser.h"

ASTNODEREC *CEXPRMAIN();
ASTNODEREC *CEXPRFORTYPE(DTYPE type, SYMBOLREC *subtype);
ASTNODEREC *CEXPRWHOLEARRAY();  // the whole expression may be an array without indices
ASTNODEREC *HREQUIREINDEX(ASTNODEREC *expr);  // where it must not: reports it, and goes on with the first element
ASTNODEREC *CEXPRNOEQUALS();
ASTNODEREC *CEXPRNOGREATER();
ASTNODEREC *CPRIMARYTERM(SYMBOLREC *parent = nullptr, SYMBCHAIN *chain = nullptr);
ASTNODEREC *CPOSTFIXCHAIN(ASTNODEREC *expr);
