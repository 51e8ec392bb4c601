// Keywords and the other names that exist before the first line; enums.

#pragma once

#include "symbols/symb.h"

void SYMBINITKEYWORDS();
void SYMBINITFALSETRUE();
void SYMBINITVALIST();

SYMBOLREC *SYMBNEWKEYWORD(std::string_view name, TOKENID id, TOKENCLASS cls, SYMBHASHTB *hashtb = nullptr,
                          DTYPE type = DT_NONE, unsigned attrib = 0);
std::string_view SYMBTOKENIDTOTEXT(int id);  // empty when no keyword has it
bool             SYMBKEYWORDTAKESDOLLAR(int id);

// ---- enums

SYMBOLREC *SYMBNEWENUM(std::string_view name, std::string_view alias, unsigned attrib, bool ownhash);
SYMBOLREC *SYMBNEWENUMCONST(SYMBOLREC *enumeration, std::string_view name, int64_t value, unsigned attrib = 0);
SYMBOLREC *SYMBENUMFIRSTCONST(const SYMBOLREC *enumeration);
SYMBOLREC *SYMBENUMNEXTCONST(const SYMBOLREC *element);
void       SYMBDELENUM(SYMBOLREC *enumeration);
