// DO, WHILE and FOR loops.

#pragma once

#include "parser/parser.h"

void CDOSTMT();
void CLOOPSTMT();
void CWHILESTMT();
void CWENDSTMT();
void CFORSTMT();
void CNEXTSTMT();
