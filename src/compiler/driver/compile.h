// The steps between the modules and the link: compiling C, assembling, resources and an icon.
#pragma once

#include "driver/drv.h"

bool DRVCOMPILEC(DRVSRCNODE &node);
void DRVCOMPILECALL();
bool DRVASSEMBLE(DRVSRCNODE &node);
void DRVASSEMBLEALL();
void DRVCOMPILERCALL();
bool DRVXPMMODULE();
void DRVXPMCOMPILE();
