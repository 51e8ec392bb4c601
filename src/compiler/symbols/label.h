// Labels: those of the source, and nameless ones that the compiler jumps to.

#pragma once

#include "symbols/symb.h"

// Labels that other procedures have only named so far are passed over: they may define their own.
// SYMBOPT_GLOBAL: a label of the main code is wanted, as DATA has them
SYMBOLREC *SYMBFINDLABEL(SYMBCHAIN *chain, unsigned options = 0);
// SYMBOPT_DECLARE: it is defined here, and null says that it was before. SYMBOPT_GLOBAL, SYMBOPT_UNIQUEALIAS
SYMBOLREC *SYMBNEWLABEL(std::string_view name = {}, unsigned options = 0);
SYMBOLREC *SYMBCLONELABEL(SYMBOLREC *label);
// The text of an error handler begins or ends there.
inline bool SYMBISTEXTBORDER(const SYMBOLREC *label) { return label->label.isroutine || label->label.isinprogram; }
void       SYMBDELLABEL(SYMBOLREC *label);
// The number of labels that were used and never defined; each is reported.
int        SYMBREPORTUNDEFLABELS(const SYMBOLTB &table);
