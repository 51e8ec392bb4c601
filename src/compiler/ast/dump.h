// Trees as text, for the compiler's own developers: called from a debugger, and for the comments of -gen gas64.

#pragma once

#include "ast/ast.h"

std::string ASTOPDUMPNAME(int op);
std::string ASTKINDDUMPNAME(int kind);
std::string ASTNODEDUMPTEXT(const ASTNODEREC *node);
void        ASTDUMPTREE(const ASTNODEREC *tree, int column = 40);  // the root's text ends at the column
void        ASTDUMPLIST(const ASTNODEREC *first, int column = 40);
