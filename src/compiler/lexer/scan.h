// The scanner: characters of the current context into one token, and files into characters.

#pragma once

#include "core/env.h"
#include "lexer/lex.h"

void LEXSCANTOKEN(TOKENREC &token, unsigned options);

// Appends the characters: an 8-bit source becomes one unit per byte, all others 16-bit text.
void LEXDECODE(std::string_view bytes, SOURCEENCODING encoding, std::u16string &units);
