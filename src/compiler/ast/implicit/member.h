// What the compiler writes for a type itself.

#pragma once

#include "ast/ast.h"
#include "symbols/member.h"

// When a structure has closed
void ASTBUILDIMPLICITMEMBERS(SYMBOLREC *udt, const IMPLICITMEMBERS &members);
