// Arguments: each is matched with its parameter and brought to the form in which it is passed.

#pragma once

#include "ast/ast.h"

// The ARG node. Null: the argument cannot be passed, which was reported; or there is none and the
// parameter has no default, which the caller reports.
ASTNODEREC *ASTADDCALLARG(ASTNODEREC *call, ASTNODEREC *expr = nullptr, DTYPE type = DT_NONE,
                          PARAMMODE mode = PARAMMODE_UNSET);
bool        ASTREPLACEFIRSTARG(ASTNODEREC *call, ASTNODEREC *expr, PARAMMODE mode = PARAMMODE_UNSET);

// The value in a temporary: a procedure that gets it BYREF changes nothing else. Null after an error.
ASTNODEREC *ASTCOPYTOTEMP(ASTNODEREC *expr);
