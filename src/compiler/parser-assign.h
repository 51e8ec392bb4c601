// Assignments, LET() unpacking, and operator tokens.

#pragma once

#include "parser.h"

bool CASSIGNSTMT();
bool HASSIGNORCALL(ASTNODEREC *target);
void HASSIGNREST(ASTNODEREC *target);
bool HCALLASSTMT(ASTNODEREC *expr);
bool HATSTMTEND();
bool HISASSIGNMARK(int token);
bool HSKIPASSIGNMARK();
// OP_NONE when the current token is no operator.
OPCODE HTOKENTOOPCODE(bool alloperators);
