// Which built-in statement or function a keyword is.

#pragma once

#include "parser.h"

// A statement's parser returns false when it declines: nothing was consumed, and another one may try.
// Whatever fails later has been reported.
bool CBUILTINSTMT(int token = TK_NONE);

// A function's parser returns the expression. Once the keyword is consumed there always is one.
ASTNODEREC *CBUILTINFUNC(SYMBOLREC *keyword);

// ---- for the parsers of built-ins

// Behind "#": the number, or a zero after an error.
ASTNODEREC *HFILENUMBER();

// "#n," or 0 for the screen. What is no constant is evaluated once, before the statement's own calls.
ASTNODEREC *HOUTPUTFILE();
