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
ASTNODEREC *CPARENEXPR();
ASTNODEREC *CPRIMARYTERM(SYMBOLREC *parent = nullptr, SYMBCHAIN *chain = nullptr);
ASTNODEREC *CPOSTFIXCHAIN(ASTNODEREC *expr);
ASTNODEREC *CDEREFEXPR();
ASTNODEREC *CADDRESSOF();
ASTNODEREC *CVARADDRESS(SYMBOLREC *parent, SYMBCHAIN *chain);
ASTNODEREC *CPROCADDRESS(SYMBOLREC *proc, bool matchsignature, bool isvirtual = false);
ASTNODEREC *CPROCPTR();
ASTNODEREC *CCASTEXPR(unsigned convoptions);
ASTNODEREC *CDEFINEDFUNC();
