// GOTO, GOSUB, RETURN, errors, and DATA.

#pragma once

#include "parser.h"

bool CJUMPSTATEMENT(int token);
bool CONSTATEMENT();
bool CERRORSTATEMENT();
bool CERRASSIGNSTATEMENT();
ASTNODEREC *CERRFUNCTION();
bool CDATASTATEMENT(int token);
