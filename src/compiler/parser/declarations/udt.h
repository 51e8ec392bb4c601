// TYPE and UNION.

#pragma once

#include "parser/parser.h"

void CTYPEDECL(unsigned attribs);

// The type becomes the current namespace, once: from its first member that is more than a plain field.
void HUDTOPENNAMESPACE(SYMBOLREC *udt);
