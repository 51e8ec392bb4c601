// The last step: objects and libraries become a static library, an executable or a dynamic library.
#pragma once

#include "driver/drv.h"

void DRVLIBPATHSDEFAULT();  // the compiler's own folder of libraries, and the working folder
void DRVDEFLIBSADD();       // the runtime and the system's libraries
void DRVNOLIBSAPPLY();      // takes out what -nolib names

bool DRVARCHIVE();
bool DRVLINK();
