// Type aliases, and names of types that are declared later.
//
// A forward reference remembers every symbol whose type it stands in; when the real type comes, all of
// them change to it.

#pragma once

#include "symbols/symb.h"

void SYMBFWDREFINIT();
void SYMBFWDREFEND();

SYMBOLREC *SYMBNEWTYPEALIAS(std::string_view name, DTYPE type, SYMBOLREC *subtype, int64_t length);

SYMBOLREC *SYMBNEWFWDREF(std::string_view name);
void SYMBADDFWDREFUSER(SYMBOLREC *fwdref, SYMBOLREC *user);
void SYMBDELFWDREFUSER(SYMBOLREC *fwdref, SYMBOLREC *user);  // who is no user is no fault
void SYMBDROPFWDREF(SYMBOLREC *fwdref);  // deleted or resolved: forgets its users
void SYMBRESOLVEFWDREFS(SYMBOLREC *sym);  // a new type: the references that wait for its name
int  SYMBPENDINGFWDREFS();
