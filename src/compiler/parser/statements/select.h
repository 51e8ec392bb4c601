// SELECT CASE, and SELECT CASE AS CONST with its jump table.

#pragma once

#include "parser/parser.h"

void HSELECTCONSTMODINIT();
void CSELECTSTMT();
void CCASESTMT();
void CENDSELECTSTMT();
