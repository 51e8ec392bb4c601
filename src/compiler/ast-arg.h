// Arguments: each is matched with its parameter and brought to the form in which it is passed.

#pragma once

#include "ast.h"

// The ARG node. Null: the argument cannot be passed, which was reported; or there is none and the
// parameter has no default, which the caller reports.
ASTNODEREC *ASTADDCALLARG(ASTNODEREC *call, ASTNODEREC *expr = nullptr, DTYPE type = DT_NONE, PARAMMODE mode = PARAMMODE_UNSET);
bool        ASTREPLACEFIRSTARG(ASTNODEREC *call, ASTNODEREC *expr, PARAMMODE mode = PARAMMODE_UNSET);

ASTNODEREC *ASTPARAMDEFAULT(SYMBOLREC *param);  // a copy, or null

bool ASTMATCHARG(ASTNODEREC *call, SYMBOLREC *param, ASTNODEREC *arg);

// The descriptor variable of an array field; `tree` fills it.
SYMBOLREC *ASTNEWFIELDARRAYDESC(SYMBOLREC *field, ASTNODEREC *base, ASTNODEREC *&tree);

// ---- texts and structures

bool        ASTARGTOSTRINGPARAM(ASTNODEREC *call, SYMBOLREC *param, ASTNODEREC *arg);
ASTNODEREC *ASTSTRARGFORPARAM(ASTNODEREC *call, SYMBOLREC *param, ASTNODEREC *expr);
ASTNODEREC *ASTSTRARGTOTEMP(ASTNODEREC *call, ASTNODEREC *expr, bool copyback);
void        ASTADDCALLTEMP(ASTNODEREC *call, SYMBOLREC *temp, ASTNODEREC *expr);  // copied back after the call
ASTNODEREC *ASTWSTRARGTOTEMP(ASTNODEREC *expr);
void        ASTSTRARGTOPTR(ASTNODEREC *call, ASTNODEREC *arg, bool always);  // else not for runtime routines

bool ASTARGTOUDTPARAM(SYMBOLREC *param, ASTNODEREC *arg);
bool ASTARGCONSTRUCT(SYMBOLREC *param, ASTNODEREC *arg);
bool ASTARGUDTBYVAL(SYMBOLREC *param, ASTNODEREC *arg);
void ASTARGSETUDTLEN(SYMBOLREC *param, ASTNODEREC *arg);
