// Temporaries and their destruction.
//
// A temporary that needs a destructor is destroyed behind its statement, unless every tree that
// mentions it has been freed by then: it counts its uses.

#pragma once

#include "ast/ast.h"

void ASTTEMPLISTINIT();
void ASTTEMPLISTEND();

void ASTTRACKTEMP(SYMBOLREC *sym);     // to be destroyed; does nothing when there is no need
bool ASTUNTRACKTEMP(SYMBOLREC *sym);   // was it to be destroyed?
void ASTTEMPADDUSE(SYMBOLREC *sym);
void ASTTEMPDROPUSE(SYMBOLREC *sym);

ASTNODEREC *ASTFLUSHTEMPDTORS(uint32_t scope = TEMPSCOPE_STMT);  // null when there is nothing to destroy

// A scope for what may not run: a branch of IIF, the right side of ANDALSO, the operand of SIZEOF.
void     ASTPUSHTEMPSCOPE();                // a fresh one
void     ASTPUSHTEMPSCOPE(uint32_t scope);
uint32_t ASTPOPTEMPSCOPE();
void     ASTTEMPSCOPEADOPT(uint32_t scope);    // its temporaries belong to what surrounds it
void     ASTTEMPSCOPEDISCARD(uint32_t scope);  // ... are forgotten
