// Unary operations, and the folding of operations on constants.

#pragma once

#include "ast.h"

ASTNODEREC *ASTCREATEUOP(OPCODE op, ASTNODEREC *operand);
ASTNODEREC *ASTFOLDUOPCONST(OPCODE op, DTYPE type, SYMBOLREC *subtype, ASTNODEREC *constant);
ASTNODEREC *ASTFOLDBOPCONST(OPCODE op, DTYPE type, SYMBOLREC *subtype, ASTNODEREC *left, ASTNODEREC *right);
ASTNODEREC *ASTCONSTFOLDEDTOTYPE(DTYPE type, SYMBOLREC *subtype, ASTNODEREC *constant);
int ASTINTSIGN(int64_t value);
// Lowers the node, as the other ASTLOAD functions do for their kinds, and returns its value.
VREGREC *ASTLOADUOP(ASTNODEREC *node);
