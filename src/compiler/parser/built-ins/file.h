// Files: OPEN and CLOSE, SEEK, LOCK and NAME; PUT and GET.

#pragma once

#include "parser/parser.h"

bool        CFILESTATEMENT(int token);
ASTNODEREC *CFILEFUNCTION(int token);
