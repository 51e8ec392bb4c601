// Inline assembly, and the names that a program must not use for its globals.

#pragma once

#include "parser/parser.h"

void HASMSETUP();
void HASMSHUTDOWN();
bool CASMSTMT();
bool HRESERVEASMWORD(std::string_view name);
bool HRESERVEGLOBALNAME(std::string_view name);
bool HISRESERVEDGLOBALNAME(std::string_view name);
