// Which built-in statement or function a keyword is.
//
// A new built-in is nearly always a row in runtime-calls/table.inc, as LEFT and LOCATE have it, and a routine
// in src/runtime: it is called like any other procedure, and nothing else knows of it. Only one with a syntax
// of its own, as PRINT and MID have it, needs a keyword (lexer/token.h, symbols/keyword.cpp), a parser in this
// folder, and a line in builtin.cpp.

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
