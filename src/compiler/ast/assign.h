// Assignments and the checks that they make.

#pragma once

#include "ast/ast.h"

ASTNODEREC *ASTCREATEASSIGN(ASTNODEREC *target, ASTNODEREC *source, unsigned options = 0);
bool        ASTCANASSIGN(ASTNODEREC *target, ASTNODEREC *source);
// For a value that is put into a place later: reports what an assignment there would, and gives a constant the type.
bool ASTCHECKASSIGNTOTYPE(DTYPE type, SYMBOLREC *subtype, ASTNODEREC *source, bool noupcast = false);
bool ASTEXPRFITSTYPE(DTYPE type, SYMBOLREC *subtype, ASTNODEREC *expr);
VREGREC *ASTLOADASSIGN(ASTNODEREC *node);
