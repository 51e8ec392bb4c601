// Text functions; MID, LSET and RSET as statements.

#pragma once

#include "parser/parser.h"

ASTNODEREC *CSTRINGFUNCTION(int token);
bool CMIDSTATEMENT();
bool CLRSETSTATEMENT(int token);
