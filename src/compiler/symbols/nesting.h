// The stack of nestings: the namespaces, structures and procedures whose members are declared and found.

#pragma once

#include <vector>

#include "symbols/symb.h"

// What a push changed
struct NESTING {
    SYMBOLREC  *sym;
    SYMBOLTB   *symtb;
    SYMBHASHTB *hashtb;
    SYMBOLREC  *ns;
    SYMBHASHTB *hashtail;
};

// New for every module.
struct SYMBNESTINGSTATE {
    std::vector<NESTING>     open;
    std::vector<SYMBOLREC *> opentypes;  // those that are structures, the innermost last
};
extern SYMBNESTINGSTATE symbnesting;

void SYMBNESTINGSINIT();

// With parents, what encloses it becomes visible too.
void SYMBPUSHNESTING(SYMBOLREC *sym, bool withparents = false);
void SYMBPOPNESTING();
bool SYMBISOPEN(const SYMBOLREC *ns);  // its table is on the list of visible ones
