// What code may reach from where it stands, and whether an assignment keeps what is constant.

#pragma once

#include "symbols/symb.h"

bool SYMBCHECKACCESS(SYMBOLREC *member);
bool SYMBCHECKACCESSSTRUCT(SYMBOLREC *sym);
bool SYMBISPARENTNAMESPACE(DTYPE type, SYMBOLREC *subtype, SYMBOLREC *ns = nullptr);

// False: a const qualifier would be lost. `match` grows with the levels that agree.
bool SYMBCHECKCONSTASSIGNTOPLEVEL(DTYPE dest, DTYPE source, SYMBOLREC *destsub, SYMBOLREC *sourcesub,
                                  PARAMMODE mode, int &match);
// The same with the signatures of procedure pointers; the warning says what differs.
bool SYMBCHECKCONSTASSIGN(DTYPE dest, DTYPE source, SYMBOLREC *destsub, SYMBOLREC *sourcesub, PARAMMODE mode,
                          int &match, WARNMSGNUM &warning);
inline bool SYMBCHECKCONSTASSIGN(DTYPE dest, DTYPE source, SYMBOLREC *destsub, SYMBOLREC *sourcesub,
                                 PARAMMODE mode, WARNMSGNUM &warning) {
    int match;
    return SYMBCHECKCONSTASSIGN(dest, source, destsub, sourcesub, mode, match, warning);
}
