// Constant nodes, and the values that constant expressions yield.

#pragma once

#include "ast/ast.h"

ASTNODEREC *ASTCREATECONSTINT(int64_t value, DTYPE type = DT_INTEGER, SYMBOLREC *subtype = nullptr);
ASTNODEREC *ASTCREATECONSTFLT(double value, DTYPE type = DT_DOUBLE);
ASTNODEREC *ASTCREATECONSTFROMCELL(CONSTVAL value, DTYPE type, SYMBOLREC *subtype = nullptr);
SYMBOLREC  *ASTSTRLITERAL(std::string_view text);
ASTNODEREC *ASTCREATESTRLIT(std::string_view text);
ASTNODEREC *ASTCREATEWSTRLIT(std::u16string_view text);
ASTNODEREC *ASTCREATEFROMCONSTSYM(SYMBOLREC *constant);
ASTNODEREC *ASTCREATEZEROVALUE(DTYPE type, SYMBOLREC *subtype = nullptr);
bool ASTCONSTISZERO(const ASTNODEREC *node);
bool ASTCONSTNOTNEGATIVE(const ASTNODEREC *node);
bool ASTCONSTISBOOLVALUE(const ASTNODEREC *node);
int64_t ASTCONSTGETINT(const ASTNODEREC *node);
double ASTCONSTGETFLT(const ASTNODEREC *node);
// As a variable would hold it: constants are computed with more digits than a SINGLE has.
double ASTCONSTGETSTORED(const ASTNODEREC *node);
// To the nearest integer, ties to even; INT64_MIN for what 64 bits cannot hold.
int64_t ASTROUNDTOINT(double value);
// These three free the node.
CONSTVAL ASTCONSTCONVERTVALUE(ASTNODEREC *expr, DTYPE type);
std::string ASTCONSTTOSTR(ASTNODEREC *node);
std::u16string ASTCONSTTOWSTR(ASTNODEREC *node);
VREGREC *ASTLOADCONST(ASTNODEREC *node);
