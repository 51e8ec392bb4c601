// The vectoriser: runs of equal operations on neighbouring floating-point values become one.

#pragma once

#include "ast/ast.h"

void ASTVECTORIZEPROC(ASTNODEREC *first);
