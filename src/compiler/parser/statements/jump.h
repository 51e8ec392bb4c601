// GOTO, GOSUB, RETURN, and errors.

#pragma once

#include "parser/parser.h"

void CJUMPSTATEMENT(int token);
void CONSTATEMENT();
void CERRORSTATEMENT();
void CERRASSIGNSTATEMENT();
ASTNODEREC *CERRFUNCTION();

// The text of an error handler may begin or end at the label, which is being defined.
void HPASSLABEL(const SYMBOLREC *label);

// The label that the current token names, which is passed; it may be defined later. Null after an error.
SYMBOLREC *HLABELOPERAND();
// The label of that name, which may be defined later.
SYMBOLREC *HFINDLABEL(unsigned options = 0);
