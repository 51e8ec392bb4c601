// The stack of open blocks, EXIT, CONTINUE and END.

#pragma once

#include "parser/parser.h"

void HBLOCKSTACKRESET();
COMPSTMTREC *HBLOCKPUSH(TOKENID keyword, unsigned allowed);
// The innermost block when it is of that kind, else null. With `report` that is an error, but blocks that only lack
// their end are closed for it: the one around them is returned.
COMPSTMTREC *HBLOCKTOP(TOKENID keyword, bool report = true);
// ELSE and CASE stand in the block: the same, but without one `unopened` is reported, and the branch is passed over.
COMPSTMTREC *HBRANCHBLOCK(TOKENID keyword, ERRMSGNUM unopened);
bool HISINNERMOST(TOKENID keyword);
void HBLOCKPOP(COMPSTMTREC *block);
// Closes what stands open inside the block, or all blocks.
void HBLOCKCLOSEINNER(COMPSTMTREC *block);
ERRMSGNUM HMISSINGEND();  // the report that the innermost block's end is missing
bool HBLOCKUNCLOSED();    // it is posted; true: no block is open
std::string HOPENNOTE(TOKENID word, int line);  // "the FOR in line 7 is open", for ERRNOTE; empty in that line
std::string HOPENBLOCKNOTE();                   // the same for the innermost block
// The statement may stand here, or an error says why not.
bool HCHECKSTMTALLOWED(unsigned needed);
// True when it may not: it is reported, and passed over.
bool HREFUSEPLACE(unsigned needed);
bool CBLOCKSTMT();
