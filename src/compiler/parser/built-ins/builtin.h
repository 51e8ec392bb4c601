// Which built-in statement or function a keyword is.

#pragma once

#include "parser/parser.h"

// False: no built-in statement begins here, and nothing was passed.
bool CBUILTINSTMT(int token = TK_NONE);

// Null: the keyword is no function here, and nothing was passed.
ASTNODEREC *CBUILTINFUNC(SYMBOLREC *keyword);

// ---- for the parsers of built-ins

// The first of a statement's operands, which may all stand in parentheses: COLOR (a, b), but COLOR (a) + 1, b.
// Null when it is left out; `inparens`: the closing one is still to come.
ASTNODEREC *HFIRSTOPERAND(bool &inparens);

// Behind "#": the number, or a zero after an error.
ASTNODEREC *HFILENUMBER();

// "#n," or 0 for the screen. What is no constant is evaluated once, before the statement's own calls.
ASTNODEREC *HOUTPUTFILE();
