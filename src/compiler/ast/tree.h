// Questions about trees, and changes that reach all their nodes.

#pragma once

#include "ast/ast.h"

#include <functional>

// ---- questions

bool ASTTREESEQUAL(const ASTNODEREC *a, const ASTNODEREC *b);
bool ASTPLACESEQUAL(const ASTNODEREC *a, const ASTNODEREC *b);  // whatever checks their indexes and pointers
bool ASTTREESEQUIVALENT(const ASTNODEREC *a, const ASTNODEREC *b);  // as a declaration and its definition may be
bool ASTHASSIDEEFFECTCALL(const ASTNODEREC *tree);
bool ASTCALLSPROGRAM(const ASTNODEREC *tree);  // a procedure of the program, which may read or set any variable
bool ASTMAYFAIL(const ASTNODEREC *tree);       // an index or a pointer can be refused: nothing is stored then
bool ASTISPLAINVALUE(const ASTNODEREC *tree);  // of variables and constants alone: it can't wait, fail or print
bool ASTTREENAMESSYM(const SYMBOLREC *sym, const ASTNODEREC *tree);
bool ASTISREADONLYEXPR(const ASTNODEREC *node);
bool ASTREFSLOCALSTORAGE(const ASTNODEREC *expr);
bool ASTISRELATIONALBOP(const ASTNODEREC *node);
bool ASTISTRUTH(const ASTNODEREC *node);  // its value is TRUE or FALSE
bool ASTSYMISLOCALNONSTATIC(const SYMBOLREC *sym);

SYMBOLREC *ASTLITSTRSYMOF(const ASTNODEREC *node);  // the literal that a VAR names, or null
int64_t    ASTEXPRBYTESIZE(const ASTNODEREC *expr, bool &isliteral);

// ---- changes

void        ASTSETNODETYPE(ASTNODEREC *node, DTYPE type, SYMBOLREC *subtype = nullptr);
void        ASTSWAPSYMINTREE(ASTNODEREC *tree, SYMBOLREC *oldsym, SYMBOLREC *newsym);
void        ASTFOREACHSYMINTREE(ASTNODEREC *tree, const std::function<void(SYMBOLREC *&)> &callback);
void        ASTRESOLVEFWDREFINTREE(ASTNODEREC *tree, SYMBOLREC *fwdref, DTYPE type, SYMBOLREC *subtype);
ASTNODEREC *ASTLOWERSTRCONCAT(ASTNODEREC *tree);

// ---- sources with a byte-order mark: all their literals are wide, and so is what they are joined with

bool        ASTLITERALSAREWIDE();
uint8_t     ASTWIDENESS(const ASTNODEREC *text);                 // WIDE_...
ASTNODEREC *ASTNARROWTEXT(ASTNODEREC *text);                     // for what takes 8-bit texts
void        ASTNARROWPAIR(ASTNODEREC *&left, ASTNODEREC *&right);  // for what takes both kinds, if nothing is lost

// Where 8-bit texts are in UTF-8, literals that meet one become one, too: its bytes, which may be no text, stay as they
// are.
bool        ASTLITERALSJOIN();
ASTNODEREC *ASTNARROWLITERALS(ASTNODEREC *text);                 // if nothing is lost
ASTNODEREC *ASTLETTERSFORSCREEN(ASTNODEREC *text);               // a window shows letters of wide texts only
