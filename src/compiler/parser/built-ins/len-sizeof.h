// LEN and SIZEOF.

#pragma once

#include "parser/parser.h"

// With `inasm` the closing parenthesis is left: the assembly reader wants it.
ASTNODEREC *CLENSIZEOF(int token, bool inasm = false);
