// OPEN and the other statements and functions of files, INPUT included.

#pragma once

#include "parser.h"

bool CFILESTATEMENT(int token);
ASTNODEREC *CFILEFUNCTION(int token);
ASTNODEREC *CFILEPUTSTATEMENT(bool isfunction);
ASTNODEREC *CFILEGETSTATEMENT(bool isfunction);
bool CINPUTSTATEMENT();
bool CLINEINPUTSTATEMENT();
