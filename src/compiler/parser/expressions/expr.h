// Expressions: the precedence chain, primary terms, addresses and casts.
//
// An entry point returns null, and consumes nothing but a call's "(", when no expression starts at the current token.

#pragma once

#include "parser/parser.h"

ASTNODEREC *CEXPRMAIN();
// The type chooses among overloads, and is that of TYPE(...) without a name.
ASTNODEREC *CEXPRFORTYPE(DTYPE type, SYMBOLREC *subtype);
ASTNODEREC *CEXPRWHOLEARRAY();  // the whole expression may be an array without indices
ASTNODEREC *HREQUIREINDEX(ASTNODEREC *expr);  // where it must not: reports it, and goes on with the first element
ASTNODEREC *CEXPRREDIMTARGET();  // the same, and the "(" of the bounds ends it
ASTNODEREC *CEXPRNOEQUALS();    // "=" ends it: STRING * 5 = "text"
ASTNODEREC *CEXPRNOGREATER();   // ">" ends it: INTEGER<32>
// Of a call. `equalseen` is set when "=" compares in it, outside any brackets. In the qb dialect, parentheses of its
// own make a copy of a variable: CALL f((x)).
ASTNODEREC *CEXPRARGUMENT(bool &equalseen);

// A term without operators around it. What its name means may be known already.
ASTNODEREC *CPRIMARYTERM(SYMBOLREC *parent = nullptr, SYMBCHAIN *chain = nullptr);
// Members, indices, dereferences and calls behind a term
ASTNODEREC *CPOSTFIXCHAIN(ASTNODEREC *expr);

OPCODE HBINARYOPERATOR(int token);  // that stands between two operands, or OP_NONE
