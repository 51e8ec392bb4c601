// Assignments, LET() unpacking, and operator tokens.

#pragma once

#include "parser/parser.h"

// The last to try: what nothing else took is an assignment, a call, or reported by whoever expects its end.
void CASSIGNSTMT();

// A term that began a statement: calls are appended, every other one is assigned to.
void HASSIGNORCALL(ASTNODEREC *target);
// True when it was a call, which is appended now.
bool HCALLASSTMT(ASTNODEREC *expr);
// "= value" or "+= value" behind the target
void HASSIGNREST(ASTNODEREC *target);

// "=" and "=>", which many statements take
bool HISASSIGNMARK(int token);
bool HATSELFASSIGNMENT();  // "+=", "shl=" ...
bool HSKIPASSIGNMARK();
bool HENDSLINE(int token);  // but for a comment
bool HATSTMTEND();  // a comment ends a statement, too

// The current token's operator, which is passed; else OP_NONE. With `alloperators` also those that only
// OPERATOR and maths functions name, among them "+=".
OPCODE HTOKENTOOPCODE(bool alloperators);
