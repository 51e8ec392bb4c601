// The intrinsic defines and the built-in macros.

#pragma once

#include "pp-macro.h"

void PPDEFINESSETUP(bool ismain);
void PPDEFINESSHUTDOWN();
