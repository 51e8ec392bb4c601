// Assignments: texts become calls of the runtime library, and x = x + y an operation in place.

#pragma once

#include "ast/ast.h"

ASTNODEREC *ASTOPTASSIGNS(ASTNODEREC *tree);
