// TYPE and UNION bodies.

#pragma once

#include "parser.h"

void CTYPEDECL(unsigned attribs);
// What stands before the fields, from the name to the base, arrives already parsed.
SYMBOLREC *CUDTBODY(SYMBOLREC *outer, std::string_view name, std::string_view alias, bool isunion, int align, DTYPE basetype, SYMBOLREC *basesubtype, DTBASE stringbase);
