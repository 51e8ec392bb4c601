// IF in its block and single-line forms.

#pragma once

#include "parser/parser.h"

// The token behind THEN says whether END IF follows.
bool HBEGINSIFBLOCK(int token);

void CIFSTMT();
void CELSESTMT();
void CENDIFSTMT();
