// CONST, ENUM and OPTION.

#pragma once

#include "parser.h"

void CCONSTDECL(unsigned attribs);
void CENUMDECL(unsigned attribs);
void CENUMBODY(SYMBOLREC *enumsym, unsigned attribs);
void COPTIONSTMT();
