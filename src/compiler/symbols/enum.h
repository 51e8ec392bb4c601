// Enums. The constants of one without a table of names of its own stand in the table around it.

#pragma once

#include "symbols/symb.h"

SYMBOLREC *SYMBNEWENUM(std::string_view name, std::string_view alias, unsigned attrib, bool ownhash);
SYMBOLREC *SYMBNEWENUMCONST(SYMBOLREC *enumeration, std::string_view name, int64_t value, unsigned attrib = 0);
SYMBOLREC *SYMBENUMFIRSTCONST(const SYMBOLREC *enumeration);
SYMBOLREC *SYMBENUMNEXTCONST(const SYMBOLREC *element);
void       SYMBDELENUM(SYMBOLREC *enumeration);
