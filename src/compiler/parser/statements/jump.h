// GOTO, GOSUB, RETURN, errors, and DATA.

#pragma once

#include "parser/parser.h"

void CJUMPSTATEMENT(int token);
void CONSTATEMENT();
void CERRORSTATEMENT();
void CERRASSIGNSTATEMENT();
ASTNODEREC *CERRFUNCTION();
void CDATASTATEMENT(int token);

// The label that the current token names, which is passed; it may be defined later. Null after an error.
SYMBOLREC *HLABELOPERAND();
