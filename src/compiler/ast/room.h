// Room in the frame for large variables: when a statement or a block is over, others use it.

#pragma once

#include "ast/ast.h"

// Whether a variable of this size, in the procedure that is being emitted, is worth it and may.
bool ASTSHARESROOM(int64_t bytes);

// Before the procedure's variables get their places. Blocks are up to the code generators.
void ASTSHARETEMPROOM(ASTNODEREC *proc);
