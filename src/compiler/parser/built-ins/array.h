// ERASE, LBOUND and UBOUND.

#pragma once

#include "ast/ast.h"

void        CERASESTATEMENT();
ASTNODEREC *CARRAYBOUNDFUNCTION(int token);
