// What stands behind a directive, up to the end of its line or to #ENDMACRO: as a text, or as the pieces of a
// macro with parameters.

#pragma once

#include "preprocessor/macro.h"

std::u16string PPBODYTEXT(bool multiline);
PPMACROBODY    PPBODYPIECES(bool multiline, const PPMACROPARAMS &params);

// A comment begins, also where keywords are not looked up.
bool PPISCOMMENT(const TOKENREC &token);
// The type that TYPEOF(...) names, in capitals; TYPEOF is the current token.
std::string PPTYPENAMEOF();
