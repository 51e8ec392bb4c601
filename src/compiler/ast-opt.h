// The tree optimiser: constants gathered, offsets folded, string assignments turned into calls.

#pragma once

#include "ast.h"

ASTNODEREC *ASTSIMPLIFYTREE(ASTNODEREC *tree);
// True when the offset went into the memory node that `expr` addresses.
bool ASTADDCONSTOFFSET(ASTNODEREC *expr, int64_t bytes);
ASTNODEREC *ASTOPTASSIGNS(ASTNODEREC *tree);
ASTNODEREC *ASTOPTSTRASSIGN(ASTNODEREC *assign, ASTNODEREC *target, ASTNODEREC *source);
bool ASTCANSPLITSTRCONCAT(const ASTNODEREC *target, const ASTNODEREC *source);
// One assignment, then appends; with `append` all pieces are appended. The target is copied, the rest consumed.
ASTNODEREC *ASTSPLITSTRCONCATASSIGN(bool append, const ASTNODEREC *target, ASTNODEREC *concat, bool wide);
