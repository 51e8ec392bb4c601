// The intrinsic defines and the built-in macros: what a program can ask the compiler.

#pragma once

#include "preprocessor/macro.h"

// Once a module, with the symbol table.
void PPDEFINESSETUP(bool ismain);
void PPDEFINESSHUTDOWN();
