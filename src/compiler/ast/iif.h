// IIF, also as ANDALSO and ORELSE, whose right side may not be evaluated: a value from one of two branches.

#pragma once

#include "ast/ast.h"

// Each branch was parsed in a temp scope of its own. Null when the types don't fit.
ASTNODEREC *ASTCREATEIIF(ASTNODEREC *condition, ASTNODEREC *trueexpr, uint32_t truescope,
                         ASTNODEREC *falseexpr, uint32_t falsescope);

VREGREC *ASTLOADIIF(ASTNODEREC *node);
