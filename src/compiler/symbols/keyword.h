// Keywords and the other names that exist before the first line.

#pragma once

#include "symbols/symb.h"

void SYMBINITKEYWORDS();
void SYMBINITFALSETRUE();
void SYMBINITVALIST();

SYMBOLREC *SYMBNEWKEYWORD(std::string_view name, TOKENID id, TOKENCLASS cls, SYMBHASHTB *hashtb = nullptr,
                          DTYPE type = DT_NONE, unsigned attrib = 0);
std::string_view SYMBTOKENIDTOTEXT(int id);  // empty when no keyword has it
bool             SYMBKEYWORDTAKESDOLLAR(int id);
