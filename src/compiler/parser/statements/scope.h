// SCOPE, WITH, NAMESPACE, USING and EXTERN blocks.

#pragma once

#include "parser/parser.h"

void CSCOPESTMT();
void CENDSCOPESTMT();
void CWITHSTMT();
void CENDWITHSTMT();
void CNAMESPACESTMT();
void CENDNAMESPACESTMT();
// `isopen`: END NAMESPACE is missing, and what follows may use its names.
void HCLOSENAMESPACE(COMPSTMTREC *record, bool isopen = false);
void CUSINGSTMT();
void CEXTERNSTMT();
void CENDEXTERNSTMT();
void HCLOSEEXTERN(COMPSTMTREC *record);
