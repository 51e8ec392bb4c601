// Which built-in statement or function a keyword is.
//
// Only words with a syntax of their own are here, as PRINT and MID have it. LEFT and LOCATE are called like any other
// procedure: src/compiler/README.md has the way to a new word of either kind.

#pragma once

#include "parser/parser.h"

// False: no built-in statement begins here, and nothing was passed.
bool CBUILTINSTMT(int token = TK_NONE);
bool HISBUILTINSTMT(int token);  // false for OUTPUT and others that only stand inside statements

// Null: the keyword is no function here, and nothing was passed; or it began a call that is appended already.
ASTNODEREC *CBUILTINFUNC(SYMBOLREC *keyword);
bool HISBUILTINFUNC(int token);  // false for LINE and others that only begin statements

// ---- for the parsers of built-ins

// The name of a function, with the "$" that its keyword may have
void HPASSFUNCNAME(int token);

// The first of a statement's operands, which may all stand in parentheses: COLOR (a, b), but COLOR (a) + 1, b.
// Null when it is left out; `inparens`: the closing one is still to come.
ASTNODEREC *HFIRSTOPERAND(bool &inparens);

// Behind "#": the number, or a zero after an error.
ASTNODEREC *HFILENUMBER();

// "#n," or 0 for the screen. What is no constant is evaluated once, before the statement's own calls.
ASTNODEREC *HOUTPUTFILE();
