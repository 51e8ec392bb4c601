// The scanner: characters of the current context into one token.

#pragma once

#include "lex.h"

void LEXSCANTOKEN(TOKENREC &token, unsigned options);
void LEXSKIPMULTILINECOMMENT();
