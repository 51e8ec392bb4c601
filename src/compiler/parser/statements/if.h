// IF in its block and single-line forms.

#pragma once

#include "parser/parser.h"

void CIFSTMT();
void CELSESTMT();
void CENDIFSTMT();
