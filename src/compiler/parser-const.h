// CONST, ENUM and OPTION.

#pragma once

#include "parser.h"

void CCONSTDECL(unsigned attribs);
void CENUMDECL(unsigned attribs);
void COPTIONSTMT();
