// Namespaces and what they import.
//
// A namespace that an open block or an import uses is visible: while a block of it is open through its
// own table, else through the import hash. That holds one node per name of every namespace that is imported
// somewhere, visible here or not.

#pragma once

#include "symbols/symb.h"

SYMBOLREC *SYMBNEWNAMESPACE(std::string_view name, std::string_view alias = {});

// The end of the namespace's second or a later block: what it added reaches those who import it.
void SYMBREOPENNAMESPACE(SYMBOLREC *ns);

// False when the destination is the source or lies inside it.
bool SYMBIMPORTNAMESPACE(SYMBOLREC *source, SYMBOLREC *dest);
bool SYMBIMPORTNAMESPACEHERE(SYMBOLREC *source);
void SYMBDELNSIMPORT(SYMBOLREC *import, bool keeprecord);

// Also for enums and structures
void SYMBDELNAMESPACETB(SYMBOLREC *ns, bool alsohash);
void SYMBDELNAMESPACE(SYMBOLREC *ns);
// The extension record, made when it is missing.
SYMBNSEXT *HNSEXTENSION(SYMBOLREC *ns);

// The import of the source by the destination, or null
SYMBOLREC *HIMPORTOF(const SYMBOLREC *source, const SYMBOLREC *dest);

void HNSADDUSE(SYMBOLREC *ns);
void HNSDROPUSE(SYMBOLREC *ns);

// "OUTER.INNER." for a symbol of OUTER.INNER, empty for a global one
std::string HGETNAMESPACEPREFIX(const SYMBOLREC *sym);
