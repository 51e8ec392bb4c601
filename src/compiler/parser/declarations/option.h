// The OPTION statement of the classic dialects.

#pragma once

#include "parser/parser.h"

void COPTIONSTMT();
