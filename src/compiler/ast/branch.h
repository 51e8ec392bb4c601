// Labels, branches, conditional jumps, loops and jump tables; GOSUB and RETURN.
//
// The runtime library keeps the address of the label behind each GOSUB, or a jump buffer with -z gosub-setjmp.

#pragma once

#include "ast/ast.h"

// `flush`: the label may be reached from anywhere, not only from the code just before it.
ASTNODEREC *ASTCREATELABEL(SYMBOLREC *label, bool flush = true);
ASTNODEREC *ASTCREATEBRANCH(OPCODE op, SYMBOLREC *label = nullptr, ASTNODEREC *expr = nullptr);
// Each node that names a label says so when it is made: the others are never written. Returns the label.
SYMBOLREC  *ASTUSELABEL(SYMBOLREC *label);

enum JUMPOPT : unsigned {
    JUMP_IFFALSE   = 0,
    JUMP_IFTRUE    = 1,
    JUMP_KEEPTEMPS = 2   // part of a larger expression, whose temporaries must outlive the jump
};

// Consumes the condition. Null when it is no number; the caller reports it.
ASTNODEREC *ASTCREATECONDJUMP(ASTNODEREC *condition, SYMBOLREC *label, unsigned options = JUMP_IFFALSE);

ASTNODEREC *ASTCREATELOOP(SYMBOLREC *label, ASTNODEREC *body);

// The tree that jumps by the selector's value. The table's values are relative to its bias.
ASTNODEREC *ASTEXPANDJUMPTABLE(SYMBOLREC *selector, const JUMPTABLE &table);
void        ASTJUMPTABLESRELEASE();  // the module ends

// These append their statements. ON ... GOSUB dispatches to one stub for each label, which does the call.
void ASTGOSUBCALL(SYMBOLREC *proc, SYMBOLREC *label);
void ASTGOSUBRETURN(SYMBOLREC *proc, SYMBOLREC *label = nullptr);
void ASTGOSUBCLEANUP(SYMBOLREC *proc);

VREGREC *ASTLOADLABEL(ASTNODEREC *node);
VREGREC *ASTLOADBRANCH(ASTNODEREC *node);
VREGREC *ASTLOADLOOP(ASTNODEREC *node);
VREGREC *ASTLOADJMPTB(ASTNODEREC *node);
