// Graphics statements and functions.

#pragma once

#include "parser.h"

bool CGRAPHICSSTATEMENT(int token);
ASTNODEREC *CGRAPHICSFUNCTION(int token);
