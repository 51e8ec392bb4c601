// Procedure bodies: the definition behind a header, its start and its end.

#pragma once

#include "parser.h"

void CPROCSTMTBEGIN(unsigned attribs, unsigned pattribs);
void CPROCSTMTEND();
