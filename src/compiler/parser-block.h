// The stack of open blocks, EXIT, CONTINUE and END.

#pragma once

#include "parser.h"

void HBLOCKSTACKRESET();
COMPSTMTREC *HBLOCKPUSH(TOKENID keyword, unsigned allowed);
// The innermost block when it is of that kind, else null (and a report, if asked for).
COMPSTMTREC *HBLOCKTOP(TOKENID keyword, bool report = true);
void HBLOCKPOP(COMPSTMTREC *block);
bool HBLOCKUNCLOSED();
// The statement may stand here, or an error says why not.
bool HCHECKSTMTALLOWED(unsigned needed);
bool CBLOCKSTMT();
