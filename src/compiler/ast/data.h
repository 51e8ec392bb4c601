// DATA statements: each becomes a table of records that READ walks.
//
// Numbers are kept as text, as READ converts them to the type of its variable. The last record of a
// table leads to the next one, so RESTORE only has to name a table.

#pragma once

#include "ast/ast.h"

void ASTDATASTARTUP();  // declares the records' type

ASTNODEREC *ASTOPENDATALIST();
void        ASTADDDATAITEM(ASTNODEREC *list, ASTNODEREC *expr = nullptr);  // null: the end record
void        ASTCLOSEDATALIST(ASTNODEREC *list);  // frees the items; the list's node is the caller's

// The table that RESTORE label starts at; without a label, the one of the DATA statement being closed.
SYMBOLREC *ASTDATALABELSYM(SYMBOLREC *label, int count = 0);
bool       ASTISDATATABLE(const SYMBOLREC *sym);
// Makes the table's initialiser, to be written at once.
ASTNODEREC *ASTTAKEDATATABLEINI(SYMBOLREC *table);

// When a procedure closes: labels that RESTORE named get their place. At the module's end, tables that no
// DATA filled lead to the next one after their label.
void ASTDATARESOLVELABELS(bool atmoduleend);
