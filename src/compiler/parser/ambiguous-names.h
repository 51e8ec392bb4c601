// Names with two meanings. A TYPE may have "sub print()" and an ENUM an element "left", beside the built-in words;
// an element may have a variable's name. Lookups find the nearer meaning.

#pragma once

#include "parser/parser.h"

// What the current name, looked up without a qualifier, can only mean in an expression: "left" and "left(" differ.
SYMBCHAIN *HMEANTINEXPR(SYMBCHAIN *chain);

// "print name" in a method, where print is one itself: refused, with a word on how to reach the built-in one.
bool HREFUSEHIDDENSTMT(const SYMBOLREC *member);

// "if state = Paid", where state is an ENUM's and Paid is a variable: warns. `begin` is lex->advances in front of it.
void HWARNHIDDENELEMENT(DTYPE type, const SYMBOLREC *subtype, const ASTNODEREC *expr, unsigned begin);

// Warning 37: "Ambigious len(), referring to enum KIND, instead of variable KIND"
void HWARNAMBIGUOUS(const std::string &word, const std::string &chosen, const SYMBOLREC *other);
