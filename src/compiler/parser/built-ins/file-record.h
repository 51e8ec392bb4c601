// PUT and GET of files: values and arrays as they lie in memory.

#pragma once

#include "parser/parser.h"

// Behind the keyword, and behind "(" of a function. Null: refused, and reported.
ASTNODEREC *CFILEPUTSTATEMENT(bool isfunction);
ASTNODEREC *CFILEGETSTATEMENT(bool isfunction);
