// Indexed arrays, the run-time checks of indexes and pointers, and IIF.

#pragma once

#include "ast.h"

ASTNODEREC *ASTCREATEIDX(ASTNODEREC *array, ASTNODEREC *index);  // the index in bytes, or null

// Each branch was parsed in a temp scope of its own. Null when the types don't fit.
ASTNODEREC *ASTCREATEIIF(ASTNODEREC *condition, ASTNODEREC *trueexpr, uint32_t truescope, ASTNODEREC *falseexpr, uint32_t falsescope);

// Null: a constant index that lies outside constant bounds. The bounds are consumed; `lower` may be null.
ASTNODEREC *ASTCREATEBOUNDCHK(ASTNODEREC *index, ASTNODEREC *lower, ASTNODEREC *upper);
ASTNODEREC *ASTCREATEPTRCHK(ASTNODEREC *pointer);

// The statements between these calls are a loop. An innermost one that cannot move arrays reads the words of
// their descriptors once, ahead of it: for the C compiler, every store to an element might change them.
LOOPSTART ASTBEGINLOOP();
void      ASTENDLOOP(LOOPSTART start);

VREGREC *ASTLOADIDX(ASTNODEREC *node);
VREGREC *ASTLOADIIF(ASTNODEREC *node);
VREGREC *ASTLOADBOUNDCHK(ASTNODEREC *node);
VREGREC *ASTLOADPTRCHK(ASTNODEREC *node);
