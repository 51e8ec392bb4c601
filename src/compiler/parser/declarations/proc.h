// Procedure bodies: the definition behind a header, its start and its end.

#pragma once

#include "parser/declarations/header.h"

void CPROCSTMTBEGIN(unsigned attribs);
void CPROCSTMTEND();
void HCLOSEPROC(COMPSTMTREC *record);  // the innermost block

// The symbol that a definition's header means: its declaration, or a new one. Never null.
SYMBOLREC *HDEFINEPROC(PROCHEADER &header);
