// Which declaration a statement begins, and the labels and comments before it.

#pragma once

#include "parser.h"

bool CDECLARATIONSTMT();
bool CLINELABEL();
bool CREMARK(unsigned lexopts = 0);
void HMETACOMMAND();
