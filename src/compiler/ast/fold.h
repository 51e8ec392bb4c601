// Unary operations, and the folding of operations on constants.

#pragma once

#include "ast/ast.h"

// While one lives, constants lose bits without a warning: the program did not write what is computed.
struct HIDEWARNINGS {
    HIDEWARNINGS() { ast.hidewarnings++; }
    ~HIDEWARNINGS() { ast.hidewarnings--; }
    HIDEWARNINGS(const HIDEWARNINGS &) = delete;
    HIDEWARNINGS &operator=(const HIDEWARNINGS &) = delete;
};

// An operand of a binary operation. Its type may differ from its node's: a character counts as a number.
struct OPERAND {
    ASTNODEREC *node;
    DTYPE       type;
    DTCLASS     cls;
};

struct BINOP {
    OPCODE   op;
    OPERAND  left, right;
    FULLTYPE result;
};

// Operations with constant operands, once the types are settled. True when nothing is left to build:
// `result` is the outcome, or null for a refusal. Else the operation may have changed.
bool ASTFOLDBOP(BINOP &bop, ASTNODEREC *&result);

ASTNODEREC *ASTCREATEUOP(OPCODE op, ASTNODEREC *operand);
ASTNODEREC *ASTFOLDUOPCONST(OPCODE op, DTYPE type, SYMBOLREC *subtype, ASTNODEREC *constant);
// The rank that decides whether an operand is widened: characters, enums and pointers count as their numbers.
int ASTNORMALRANK(DTYPE type);
VREGREC *ASTLOADUOP(ASTNODEREC *node);
