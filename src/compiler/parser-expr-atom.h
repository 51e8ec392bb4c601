// Atoms of expressions: names, literals, and calls.

#pragma once

#include "parser.h"

// Declares the parsers for single terms of an expression: named symbols, number and string tokens,
// calls and temporary objects. They return the tree node of what they read, and the call parsers
// share a calloptions word that is zero by default.
ASTNODEREC *CATOMBYCLASS(SYMBOLREC *parent, SYMBCHAIN *chain);
ASTNODEREC *CIDENTIFIER(SYMBOLREC *parent, SYMBCHAIN *chain);
ASTNODEREC *CIDENTATOM(SYMBOLREC *parent, SYMBCHAIN *chain, unsigned calloptions = 0);
ASTNODEREC *CBASEMEMBER();
ASTNODEREC *CCONSTNAME(SYMBOLREC *constant);
ASTNODEREC *CNUMBERTOKEN(bool advance = true);
ASTNODEREC *CSTRINGTOKEN(bool advance = true);
ASTNODEREC *CFUNCTIONCALL(SYMBOLREC *parent, SYMBOLREC *proc, ASTNODEREC *procptr, ASTNODEREC *instance, unsigned calloptions = 0);
ASTNODEREC *CFUNCTIONATOM(SYMBOLREC *parent, SYMBOLREC *proc, unsigned calloptions = 0);
ASTNODEREC *CMETHODCALL(SYMBOLREC *method, ASTNODEREC *instance, unsigned calloptions = 0);
ASTNODEREC *CTEMPCONSTRUCT(SYMBOLREC *udt);
