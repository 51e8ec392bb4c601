// GOTO, GOSUB, RETURN, errors, and DATA.

#pragma once

#include "parser.h"

bool CJUMPSTATEMENT(int token);
bool CONSTATEMENT();
bool CERRORSTATEMENT();
bool CERRASSIGNSTATEMENT();
ASTNODEREC *CERRFUNCTION();
bool CDATASTATEMENT(int token);

// The label that the current token names, which is passed; it may be defined later. Null after an error.
SYMBOLREC *HLABELOPERAND();
