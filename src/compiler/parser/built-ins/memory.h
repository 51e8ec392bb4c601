// Memory and arrays: ERASE, LBOUND and UBOUND, SWAP, PEEK and POKE, NEW and DELETE.

#pragma once

#include "parser/parser.h"

void        CERASESTATEMENT();
ASTNODEREC *CARRAYBOUNDFUNCTION(int token);
bool        CSWAPSTATEMENT();
bool        CPOKESTATEMENT();
ASTNODEREC *CPEEKFUNCTION();
ASTNODEREC *CNEWFUNCTION();
void        CDELETESTMT();
