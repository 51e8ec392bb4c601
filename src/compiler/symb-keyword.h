// Keywords and the other names that exist before the first line; enums; labels.

#pragma once

#include "symb.h"

void SYMBINITKEYWORDS();
void SYMBINITFALSETRUE();
void SYMBINITVALIST();

SYMBOLREC *SYMBNEWKEYWORD(std::string_view name, TOKENID id, TOKENCLASS cls, SYMBHASHTB *hashtb = nullptr, DTYPE type = DT_NONE, unsigned attrib = 0);
std::string_view SYMBTOKENIDTOTEXT(int id);  // empty when no keyword has it

// ---- enums

SYMBOLREC *SYMBNEWENUM(std::string_view name, std::string_view alias, unsigned attrib, bool ownhash);
SYMBOLREC *SYMBNEWENUMCONST(SYMBOLREC *enumeration, std::string_view name, int64_t value, unsigned attrib = 0);
SYMBOLREC *SYMBENUMFIRSTCONST(const SYMBOLREC *enumeration);
SYMBOLREC *SYMBENUMNEXTCONST(const SYMBOLREC *element);
void       SYMBDELENUM(SYMBOLREC *enumeration);

// ---- labels

// Labels that other procedures have only named so far are passed over: they may define their own.
SYMBOLREC *SYMBFINDLABEL(SYMBCHAIN *chain);
// SYMBOPT_DECLARE: it is defined here, and null says that it was before. SYMBOPT_GLOBAL, SYMBOPT_UNIQUEALIAS
SYMBOLREC *SYMBNEWLABEL(std::string_view name = {}, unsigned options = 0);
SYMBOLREC *SYMBCLONELABEL(SYMBOLREC *label);
void       SYMBDELLABEL(SYMBOLREC *label);
// The number of labels that were used and never defined; each is reported.
int        SYMBREPORTUNDEFLABELS(const SYMBOLTB &table);
