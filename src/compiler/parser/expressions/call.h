// Calls as statements, and the arguments of every call.

#pragma once

#include "parser/parser.h"

void HARGPOOLSETUP();
void HARGPOOLEND();
// With CALLOPT_MAYCOPY, an object that is a constructor's only argument and that none takes comes back as it is,
// to be copied.
ASTNODEREC *CCALLWITHARGS(SYMBOLREC *parent, SYMBOLREC *proc, ASTNODEREC *procptr,
                          CALLARGLIST &args, unsigned options = 0);
// Null when the call was appended as a statement or refused; else it is an assignment's target.
ASTNODEREC *CCALLSTATEMENT(SYMBOLREC *parent, SYMBOLREC *proc, ASTNODEREC *procptr, ASTNODEREC *instance,
                           bool needsparens, unsigned options = 0);
// False, and reported: the type has no such property that is read or set like that.
bool HCHECKPROPERTY(const SYMBOLREC *proc, bool isset, bool isindexed);
void HADDINSTANCEARG(SYMBOLREC *method, ASTNODEREC *instance, CALLARGLIST &args, unsigned &options);

// a(): the array as a whole, by descriptor. Else unset.
PARAMMODE HARRAYARGPARENS(ASTNODEREC *expr);
