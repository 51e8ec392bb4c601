// Block scopes, and the check that no jump enters one past a declaration.
//
// Statement numbers are the clock here: opening and closing a scope each take one, and a jump
// crosses a declaration when the declaration's number lies between the jump's and the label's.

#pragma once

#include "ast/ast.h"

constexpr int MAX_SCOPE_DEPTH = 127;

ASTNODEREC *ASTOPENSCOPE();  // null when blocks nest too deep
void        ASTCLOSESCOPE(ASTNODEREC *scope);

// The jump itself, and its entry in the list that the procedure's end checks.
ASTNODEREC *ASTCREATESCOPEBREAK(SYMBOLREC *label);
bool        ASTCHECKSCOPEBREAKS(ASTNODEREC *proc);

void ASTDESTROYSCOPEVARS(SYMBOLREC *last);  // the last declared symbol of a table
void ASTALLOCSCOPEVARS(SYMBOLREC *first);

// Scopes of initialisers: they hold temporaries and make no statements.
SYMBOLREC *ASTOPENINISCOPE(ASTNODEREC *owner, SYMBOLREC *&previous);
void       ASTCLOSEINISCOPE(SYMBOLREC *scope, SYMBOLREC *previous);
void       ASTCLONEINISCOPE(SYMBOLREC *scope, ASTNODEREC *tree);
void       ASTFREEINISCOPE(SYMBOLREC *scope);

// Blocks side by side use the same room in the frame, unless what one holds is still needed when it was left: RESUME
// and RETURN come back to it, and an error handler's way destroys it.
bool ASTBLOCKSSHAREROOM();  // in the procedure that is being emitted

VREGREC *ASTLOADSCOPEBEGIN(ASTNODEREC *node);
VREGREC *ASTLOADSCOPEEND(ASTNODEREC *node);
