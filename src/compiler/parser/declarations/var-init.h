// The value that a declaration of a variable gives, or that its type demands.

#pragma once

#include "parser/parser.h"

// "= value", checked against what the variable is; null after an error and for = ANY.
ASTNODEREC *HVARINITIALIZER(SYMBOLREC *sym, bool isdeclared);

// Without a value: the calls of the default constructor, or null.
ASTNODEREC *HDEFAULTINIT(SYMBOLREC *sym, bool isdeclared, bool hasdefctor);

// What a reference refers to. `expr` is replaced when it cannot be referred to.
ASTNODEREC *HREFINITIALIZER(SYMBOLREC *sym, ASTNODEREC *&expr);
ASTNODEREC *HNULLREFERENCE(DTYPE type, SYMBOLREC *subtype);

// Drops, with a report, the value of a static variable that is known only when the program runs.
void HSTATICINITCHECK(SYMBOLREC *sym, ASTNODEREC *&ini);
