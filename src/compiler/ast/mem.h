// Blocks of memory, NEW and DELETE, and the declarations of variables with their first values.
//
// An array that NEW made of elements with a destructor has their count in front of the first one.

#pragma once

#include "ast/ast.h"

// OP_MEMMOVE or OP_MEMCLEAR. For a clear, `right` is the count of bytes.
ASTNODEREC *ASTCREATEMEM(OPCODE op, ASTNODEREC *left, ASTNODEREC *right, int64_t bytes = 0);

// pointer = allocate( bytes ), for what the compiler keeps there itself: no type's own NEW takes part.
ASTNODEREC *ASTALLOCATEBLOCK(SYMBOLREC *pointer, int64_t bytes);

// Fills the pointer variable. OP_NEW or OP_NEWVEC; null when the allocation was refused.
ASTNODEREC *ASTEXPANDNEW(OPCODE op, SYMBOLREC *pointer, ASTNODEREC *count, ASTNODEREC *init, DTYPE type,
                         SYMBOLREC *subtype, bool clear, ASTNODEREC *placement = nullptr);
// OP_DEL or OP_DELVEC
ASTNODEREC *ASTEXPANDDELETE(OPCODE op, ASTNODEREC *pointer);

// What a variable without an initialiser begins with; null when there is nothing to do.
ASTNODEREC *ASTDEFAULTVALUE(SYMBOLREC *var);
ASTNODEREC *ASTCREATEDECL(SYMBOLREC *var, bool withinit = true);

VREGREC *ASTLOADMEM(ASTNODEREC *node);
VREGREC *ASTLOADDECL(ASTNODEREC *node);
