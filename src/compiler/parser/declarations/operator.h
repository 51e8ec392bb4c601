// What OPERATOR and PROPERTY add to a procedure's header.

#pragma once

#include "parser/declarations/header.h"

void HOPERATORNAME(PROCHEADER &header);
// After the parameters; false: the header is refused.
bool HOPERATORRESULT(PROCHEADER &header);
void HPROPERTYRESULT(PROCHEADER &header);
// A parameter BYVAL of the parent's own type, as the only one that a call must give
bool HISCLONEBYVAL(const PROCHEADER &header);
