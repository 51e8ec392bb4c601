// SWAP, PEEK and POKE, NEW and DELETE.

#pragma once

#include "parser/parser.h"

bool        CSWAPSTATEMENT();
bool        CPOKESTATEMENT();
ASTNODEREC *CPEEKFUNCTION();
ASTNODEREC *CNEWFUNCTION();
void        CDELETESTMT();
