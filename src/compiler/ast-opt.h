// The tree optimiser: constants gathered, offsets folded, string assignments turned into calls.

#pragma once

#include "ast.h"

ASTNODEREC *ASTSIMPLIFYTREE(ASTNODEREC *tree);
// True when the offset went into the memory node that `expr` addresses.
bool ASTADDCONSTOFFSET(ASTNODEREC *expr, int64_t bytes);
ASTNODEREC *ASTOPTASSIGNS(ASTNODEREC *tree);
