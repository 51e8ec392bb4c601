// The tree optimiser: constants gathered, offsets folded, costly operations replaced.

#pragma once

#include "ast/ast.h"

ASTNODEREC *ASTSIMPLIFYTREE(ASTNODEREC *tree);
// True when the offset went into the memory node that `expr` addresses.
bool ASTADDCONSTOFFSET(ASTNODEREC *expr, int64_t bytes);
