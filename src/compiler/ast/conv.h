// Conversions between types, and the casts that a program may write.

#pragma once

#include "ast/ast.h"

// Another base type and other pointer levels; constness stays.
constexpr DTYPE DTYPESETPLAIN(DTYPE type, DTYPE plain) { return (type & ~DT_PLAINMASK) | plain; }

// Null when the conversion is not allowed; `error` then says why a pointer cast was refused, else 0.
ASTNODEREC *ASTCREATECONV(DTYPE type, SYMBOLREC *subtype, ASTNODEREC *expr, unsigned options = 0, int *error = nullptr);
int ASTCHECKSCALARTOPTR(DTYPE fromtype, ASTNODEREC *expr, unsigned options);
// A pointer may take the expression's value as it is.
bool ASTCHECKPTRCOMPAT(DTYPE type, SYMBOLREC *subtype, PARAMMODE mode, const ASTNODEREC *expr);
bool ASTCANCONVERT(DTYPE type, SYMBOLREC *subtype, ASTNODEREC *expr);
// True when a CAST operator of the expression's type decided: `call` is null after an error.
bool ASTCASTOVERLOADCALL(DTYPE type, SYMBOLREC *subtype, ASTNODEREC *expr, unsigned options, ASTNODEREC *& call);
ASTNODEREC *ASTTRYCASTOVERLOAD(DTYPE type, SYMBOLREC *subtype, ASTNODEREC *expr);
// A structure that behaves as a text becomes the call of its text cast.
bool ASTUDTCASTTOSTR(ASTNODEREC *& expr);
ASTNODEREC *ASTPEELRELABELCONV(ASTNODEREC *node);
ASTNODEREC *ASTPEELNOOPCONV(ASTNODEREC *node);
ASTNODEREC *ASTSTRIPNOOPCONV(ASTNODEREC *node);
ASTNODEREC *ASTPEELALLCONV(ASTNODEREC *node);
ASTNODEREC *ASTSTRIPALLCONV(ASTNODEREC *node);
void ASTCONVSETSTORETYPE(ASTNODEREC *node, DTYPE storetype, bool value);
VREGREC *ASTLOADCONV(ASTNODEREC *node);
