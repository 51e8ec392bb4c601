// What the compiler writes for a type itself.

#pragma once

#include "symbols/member.h"

// When a structure has closed
void ASTBUILDIMPLICITMEMBERS(SYMBOLREC *udt, const IMPLICITMEMBERS &members);
void ASTWRITEMEMBER(SYMBOLREC *proc);  // the body of a PATTR_UNWRITTEN one, opened and closed
// When the body of a virtual destructor in EXTERN "c++" has closed: the one that destroys and frees.
void ASTBUILDDELETINGDTOR(const SYMBOLREC *dtor);
