// THREADCALL: a call of a SUB in a thread of its own.

#pragma once

#include "parser/parser.h"

ASTNODEREC *CTHREADCALL();
