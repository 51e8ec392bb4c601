// Nodes that name memory: variables, dereferences, addresses, offsets, fields.

#pragma once

#include "ast/ast.h"

ASTNODEREC *ASTCREATEVAR(SYMBOLREC *sym, int64_t ofs = 0, DTYPE type = DT_NONE, SYMBOLREC *subtype = nullptr);
ASTNODEREC *ASTCREATEDEREF(ASTNODEREC *pointer, DTYPE type = DT_NONE, SYMBOLREC *subtype = nullptr, int64_t ofs = 0);
// A program may ask for the address of nothing. Where the compiler reads or writes there at once (`isused`), the pointer
// stays checked.
ASTNODEREC *ASTCREATEADDROF(ASTNODEREC *expr, bool isused = false);
ASTNODEREC *ASTCREATEFIELD(ASTNODEREC *expr, SYMBOLREC *field);
bool        ASTISBITFIELD(const ASTNODEREC *node);  // it has no address
// Before a tree is dropped unlowered.
void ASTUNCOUNTBITFIELDS(ASTNODEREC *tree);
// Every access to a bit-field becomes shifts and masks of its storage unit.
ASTNODEREC *ASTREWRITEBITFIELDS(ASTNODEREC *tree);

// Tells the code generators whether the vreg's memory is aligned for its type. `alignment`: of what its offset counts
// from; 1 where nothing is known, as behind pointers
void ASTNOTEALIGNMENT(VREGREC *vreg, int alignment);

VREGREC *ASTLOADVAR(ASTNODEREC *node);
VREGREC *ASTLOADDEREF(ASTNODEREC *node);
VREGREC *ASTLOADADDROF(ASTNODEREC *node);
VREGREC *ASTLOADOFFSET(ASTNODEREC *node);
VREGREC *ASTLOADFIELD(ASTNODEREC *node);
