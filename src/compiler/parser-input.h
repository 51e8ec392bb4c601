// INPUT and LINE INPUT.

#pragma once

#include "parser.h"

bool CINPUTSTATEMENT();
bool CLINEINPUTSTATEMENT();
