// The algebra of data types: what an operation on two types yields, how well one fits another, and
// what a value needs when it is made, copied or dropped.

#pragma once

#include "symbols/symb.h"

// Fills the cells of the data-type table that the target decides.
void SYMBINITDTYPETB();

// The type of a binary operation's result
FULLTYPE SYMBPROMOTETYPES(FULLTYPE left, FULLTYPE right);

DTYPE SYMBMAKESIGNED(DTYPE type);    // drops pointer levels
DTYPE SYMBMAKEUNSIGNED(DTYPE type);

// An alias's type behind the pointer levels written around its name
DTYPE SYMBCOMBINEPTRTYPES(DTYPE outer, DTYPE aliased);

// Penalty of converting between base types, DT_BOOLEAN to DT_DOUBLE: 0 for the same number, 150 at most
int SYMBCONVPENALTY(DTBASE target, DTBASE candidate);

constexpr int MATCH_EXACT = 1300, MATCH_CONST = 1040, MATCH_CONVERTED = 780, MATCH_NONE = 0;
int SYMBTYPEMATCHSCORE(DTYPE param, SYMBOLREC *paramsub, PARAMMODE mode, DTYPE arg, SYMBOLREC *argsub);

bool SYMBDTYPEHASCTOR(DTYPE type, const SYMBOLREC *subtype);
bool SYMBDTYPEHASDEFCTOR(DTYPE type, const SYMBOLREC *subtype);
bool SYMBDTYPEHASDTOR(DTYPE type, const SYMBOLREC *subtype);
bool SYMBDTYPENEEDSCLEANUP(DTYPE type, const SYMBOLREC *subtype);  // strings and types with a destructor
bool SYMBDTYPEPLAINCOPY(DTYPE type, const SYMBOLREC *subtype);
bool SYMBDTYPEHASFWDREF(DTYPE type, const SYMBOLREC *subtype);
