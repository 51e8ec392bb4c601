// Binary operations: types, overloads, pointer arithmetic and texts.

#pragma once

#include "ast/ast.h"

// `label`: a comparison that branches. `tempscope`: the temporaries of the right side of ANDALSO and ORELSE.
// Null means that the operator does not take these operands; the caller reports it.
ASTNODEREC *ASTCREATEBOP(OPCODE op, ASTNODEREC *left, ASTNODEREC *right, SYMBOLREC *label = nullptr,
                         unsigned options = BOP_ALLOCRES, uint32_t tempscope = 0);
ASTNODEREC *ASTCREATEOPASSIGN(OPCODE selfop, ASTNODEREC *target, ASTNODEREC *source, SYMBOLREC *label = nullptr,
                              unsigned options = BOP_ALLOCRES);
VREGREC *ASTLOADBOP(ASTNODEREC *node);
