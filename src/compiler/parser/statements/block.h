// The stack of open blocks, EXIT, CONTINUE and END.

#pragma once

#include "parser/parser.h"

void HBLOCKSTACKRESET();
COMPSTMTREC *HBLOCKPUSH(TOKENID keyword, unsigned allowed);
// The innermost block when it is of that kind, else null (and a report, if asked for).
COMPSTMTREC *HBLOCKTOP(TOKENID keyword, bool report = true);
bool HISINNERMOST(TOKENID keyword);
void HBLOCKPOP(COMPSTMTREC *block);
// Closes what stands open inside the block, or all blocks.
void HBLOCKCLOSEINNER(COMPSTMTREC *block);
// After a report that an end is missing: closes what stands open inside the innermost block of that
// kind, or (without a kind) all blocks of code in the procedure or module. False: this cannot be it.
bool HBLOCKRECOVER(TOKENID keyword = TK_NONE);
bool HBLOCKUNCLOSED();
// A faulty statement in place of a header, "fro i = 1 to 3": an end as far left as the line has no report of its own.
void HBLOCKLOSTHEADER(int indent);
// The current line stands no deeper than the block's header: the block's end may be missing.
bool HSTANDSOUTSIDE(const COMPSTMTREC &block);
// The statement may stand here, or an error says why not.
bool HCHECKSTMTALLOWED(unsigned needed);
// True when it may not: it is reported, and passed over.
bool HREFUSEPLACE(unsigned needed);
bool CBLOCKSTMT();
