// SCOPE, WITH, NAMESPACE, USING and EXTERN blocks.

#pragma once

#include "parser.h"

void CSCOPESTMT();
void CENDSCOPESTMT();
void CWITHSTMT();
void CENDWITHSTMT();
void CNAMESPACESTMT();
void CENDNAMESPACESTMT();
void CUSINGSTMT();
void CEXTERNSTMT();
void CENDEXTERNSTMT();
