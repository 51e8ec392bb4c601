// INPUT and LINE INPUT.

#pragma once

#include "parser/parser.h"

bool CINPUTSTATEMENT();
bool CLINEINPUTSTATEMENT();
