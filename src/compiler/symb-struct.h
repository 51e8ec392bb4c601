// Structures: the layout of their fields as C compilers lay them out, bit-fields, anonymous inner
// ones, and the form in which procedures return them.

#pragma once

#include "symb.h"

// Tables default to the current ones. `outer`: the structure that holds an anonymous inner one.
SYMBOLREC *SYMBNEWSTRUCT(SYMBOLTB *symtb, SYMBHASHTB *hashtb, SYMBOLREC *outer, std::string_view name,
                         std::string_view alias, bool isunion, int align, bool isderived, unsigned attrib, unsigned options);
void       SYMBDERIVESTRUCT(SYMBOLREC *udt, SYMBOLREC *base);
// A length of 0 or less is the type's own; `bits` of 0: no bit-field.
SYMBOLREC *SYMBNEWFIELD(SYMBOLREC *udt, std::string_view name, int dimensions, const ARRAYDIM *dimtb, DTYPE type,
                        SYMBOLREC *subtype, int64_t length, int bits, unsigned attrib);
void       SYMBMERGEINNERSTRUCT(SYMBOLREC *outer, SYMBOLREC *inner);
void       SYMBCLOSESTRUCT(SYMBOLREC *udt, bool pop = false);  // pop: of a derived one
SYMBOLREC *SYMBCLONESTRUCT(SYMBOLREC *udt);
void       SYMBDELSTRUCT(SYMBOLREC *udt);

// ---- layout

int     SYMBTYPEALIGNMENT(DTYPE type, const SYMBOLREC *subtype);
bool    SYMBBITFIELDWIDTHOK(const SYMBOLREC *udt, DTYPE type, int64_t length, int bits);

// ---- walking

SYMBOLREC *SYMBFIRSTFIELDFROM(SYMBOLREC *member);
SYMBOLREC *SYMBSTRUCTFIRSTFIELD(const SYMBOLREC *udt);
SYMBOLREC *SYMBSTRUCTNEXTFIELD(const SYMBOLREC *field);
SYMBOLREC *SYMBSTRUCTNEXTINITFIELD(const SYMBOLREC *field);  // of a union only the first one
int        SYMBBASEDISTANCE(const SYMBOLREC *derived, const SYMBOLREC *base);  // 0: not a base
