// Indexed arrays, and the run-time checks of indexes and pointers.

#pragma once

#include "ast/ast.h"

ASTNODEREC *ASTCREATEIDX(ASTNODEREC *array, ASTNODEREC *index);  // the index in bytes, or null

// What a variable or an indexed array adds to its symbol's address by itself
int64_t ASTOWNOFFSET(const ASTNODEREC *expr);

// Null: a constant index that no array with these constants has. They are consumed.
ASTNODEREC *ASTCREATEBOUNDCHK(ASTNODEREC *index, ASTNODEREC *lower, ASTNODEREC *elements);
ASTNODEREC *ASTCREATEPTRCHK(ASTNODEREC *pointer);

// The statements between these calls are a loop. An innermost one that cannot move arrays reads the words of
// their descriptors once, ahead of it: for gcc and LLVM, every store to an element might change them.
LOOPSTART ASTBEGINLOOP();
void      ASTENDLOOP(LOOPSTART start);

VREGREC *ASTLOADIDX(ASTNODEREC *node);
VREGREC *ASTLOADBOUNDCHK(ASTNODEREC *node);
VREGREC *ASTLOADPTRCHK(ASTNODEREC *node);
