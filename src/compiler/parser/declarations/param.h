// The parameters of a procedure's header.

#pragma once

#include "parser/parser.h"

void       CPARAMLIST(SYMBOLREC *parent, SYMBOLREC *proc, CALLCONV conv, bool isproto);
void       HPARAMERROR(SYMBOLREC *proc, int number, ERRMSGNUM error);
