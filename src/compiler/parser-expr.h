// Expressions: the precedence chain, primary terms, addresses and casts.
//
// An entry point returns null, and consumes nothing, when no expression starts at the current token.

#pragma once

#include "parser.h"

ASTNODEREC *CEXPRMAIN();
ASTNODEREC *CEXPRFORTYPE(DTYPE type, SYMBOLREC *subtype);
// With `allow`, an array may be named without indices.
ASTNODEREC *CEXPRWHOLEARRAY(bool allow);
ASTNODEREC *CEXPRNOEQUALS();
ASTNODEREC *CEXPRNOGREATER();
ASTNODEREC *CPRIMARYTERM(SYMBOLREC *parent = nullptr, SYMBCHAIN *chain = nullptr);
ASTNODEREC *CPOSTFIXCHAIN(ASTNODEREC *expr);
