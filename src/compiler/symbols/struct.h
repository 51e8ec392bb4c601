// Structures: the layout of their fields as C compilers lay them out, bit-fields, anonymous inner
// ones, and the form in which procedures return them.

#pragma once

#include "symbols/symb.h"

struct STRUCTDECL {
    std::string_view name, alias = {};
    SYMBOLREC       *outer     = nullptr;  // the structure that holds an anonymous inner one
    bool             isunion   = false;
    int              align     = 0;        // of FIELD = n
    bool             isderived = false;
    unsigned         attrib = 0, options = 0;
    SYMBOLTB        *symtb     = nullptr;  // null: the current tables
    SYMBHASHTB      *hashtb    = nullptr;
};

struct FIELDDECL {
    std::string_view name;
    DTYPE            type;
    SYMBOLREC       *subtype    = nullptr;
    int64_t          length     = 0;       // 0 or less: the type's own
    int              dimensions = 0;
    const ARRAYDIM  *dimtb      = nullptr;
    int              bits       = 0;       // of a bit-field
    unsigned         attrib     = 0;
};

SYMBOLREC *SYMBNEWSTRUCT(const STRUCTDECL &decl);
void       SYMBDERIVESTRUCT(SYMBOLREC *udt, SYMBOLREC *base);
SYMBOLREC *SYMBNEWFIELD(SYMBOLREC *udt, const FIELDDECL &decl);
void       SYMBMERGEINNERSTRUCT(SYMBOLREC *outer, SYMBOLREC *inner);
void       SYMBCLOSESTRUCT(SYMBOLREC *udt, bool pop = false);  // pop: of a derived one
SYMBOLREC *SYMBCLONESTRUCT(SYMBOLREC *udt);
void       SYMBDELSTRUCT(SYMBOLREC *udt);

// ---- layout

int     SYMBTYPEALIGNMENT(DTYPE type, const SYMBOLREC *subtype);
int     SYMBPLACEALIGNMENT(DTYPE type, const SYMBOLREC *subtype);  // of a variable: packed structures may lie anywhere
bool    SYMBBITFIELDWIDTHOK(const SYMBOLREC *udt, DTYPE type, int64_t length, int bits);
bool    SYMBBITSAREPACKED(const SYMBOLREC *field);  // their unit may lie where a number of its length may not
bool    SYMBBITSAREWHOLE(const SYMBOLREC *field);   // as wide as a number, on its boundary: C takes them for one

// ---- how C passes a value

// The numbers that a short structure travels as, one behind the other. None: it stays in memory.
struct STRUCTREGS {
    int   count = 0;
    DTYPE types[2] = {};
};
STRUCTREGS SYMBSTRUCTARGREGS(const SYMBOLREC *udt);  // while enough registers are left
STRUCTREGS SYMBSTRUCTRESULTREGS(const SYMBOLREC *udt);
bool       SYMBSTRUCTISREAL(const SYMBOLREC *udt);  // it is one SINGLE or DOUBLE, as which 32-bit C compilers pass it

// ---- walking

SYMBOLREC *SYMBFIRSTFIELDFROM(SYMBOLREC *member);
SYMBOLREC *SYMBSTRUCTFIRSTFIELD(const SYMBOLREC *udt);
SYMBOLREC *SYMBSTRUCTNEXTFIELD(const SYMBOLREC *field);
SYMBOLREC *SYMBSTRUCTNEXTINITFIELD(const SYMBOLREC *field);  // of a union only the first one
bool       SYMBISOBJECTOF(DTYPE type, const SYMBOLREC *subtype, const SYMBOLREC *udt);  // or of one derived from it
int        SYMBBASEDISTANCE(const SYMBOLREC *derived, const SYMBOLREC *base);  // 0: not a base
