// Temporaries and their destruction, conditional jumps, and questions about trees.
//
// A temporary that needs a destructor is destroyed behind its statement, unless every tree that
// mentions it has been freed by then: it counts its uses.

#pragma once

#include "ast.h"

// ---- conditional jumps

// Consumes the condition. `keeptemps` when it is part of a larger expression, whose temporaries
// must outlive the jump. Null when nothing is left to do.
ASTNODEREC *ASTCREATECONDJUMP(ASTNODEREC *condition, SYMBOLREC *label, bool jumpwhentrue = false, bool keeptemps = false);

// ---- temporaries

void ASTTEMPLISTINIT();
void ASTTEMPLISTEND();

void ASTTRACKTEMP(SYMBOLREC *sym);     // to be destroyed; does nothing when there is no need
void ASTUNTRACKTEMP(SYMBOLREC *sym);
void ASTTEMPADDUSE(SYMBOLREC *sym);
void ASTTEMPDROPUSE(SYMBOLREC *sym);

ASTNODEREC *ASTFLUSHTEMPDTORS(uint32_t scope = TEMPSCOPE_STMT);  // null when there is nothing to destroy

// A scope for what may not run: a branch of IIF, the right side of ANDALSO, the operand of SIZEOF.
void     ASTPUSHTEMPSCOPE();                // a fresh one
void     ASTPUSHTEMPSCOPE(uint32_t scope);
uint32_t ASTPOPTEMPSCOPE();
void     ASTTEMPSCOPEADOPT(uint32_t scope);    // its temporaries belong to what surrounds it
void     ASTTEMPSCOPEDISCARD(uint32_t scope);  // ... are forgotten

// ---- questions about trees

bool ASTTREESEQUAL(const ASTNODEREC *a, const ASTNODEREC *b);
bool ASTTREESEQUIVALENT(const ASTNODEREC *a, const ASTNODEREC *b);  // as a declaration and its definition may be
bool ASTHASSIDEEFFECTCALL(const ASTNODEREC *tree);
bool ASTTREEMAYALIASSYM(SYMBOLREC *sym, const ASTNODEREC *tree);
bool ASTISREADONLYEXPR(const ASTNODEREC *node);
bool ASTREFSLOCALSTORAGE(const ASTNODEREC *expr);
bool ASTISRELATIONALBOP(const ASTNODEREC *node);
bool ASTSYMISLOCALNONSTATIC(const SYMBOLREC *sym);

SYMBOLREC *ASTLITSTRSYMOF(const ASTNODEREC *node);  // the literal that a VAR names, or null
int64_t    ASTEXPRBYTESIZE(const ASTNODEREC *expr, bool &isliteral);

bool ASTCHECKPTRCOMPAT(DTYPE type, SYMBOLREC *subtype, PARAMMODE mode, const ASTNODEREC *expr);
void ASTCHECKCONSTOVERFLOW(DTYPE type, const ASTNODEREC *constant);  // may warn

// ---- changes to trees

void        ASTSETNODETYPE(ASTNODEREC *node, DTYPE type, SYMBOLREC *subtype = nullptr);
void        ASTSWAPSYMINTREE(ASTNODEREC *tree, SYMBOLREC *oldsym, SYMBOLREC *newsym);
void        ASTRESOLVEFWDREFINTREE(ASTNODEREC *tree, SYMBOLREC *fwdref, DTYPE type, SYMBOLREC *subtype);
ASTNODEREC *ASTLOWERSTRCONCAT(ASTNODEREC *tree);
