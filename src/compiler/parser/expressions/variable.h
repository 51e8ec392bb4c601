// Variables in expressions: indices, fields, members and dereferences.

#pragma once

#include "parser/declarations/type.h"

enum VARORDEREFOPT : unsigned {
    VARORDEREF_NONE       = 0,
    VARORDEREF_WHOLEARRAY = 1,     // an array may stand without indices
    VARORDEREF_ANYCONV    = 2,     // look behind all conversions
    VARORDEREF_INSIDEEXPR = 4,
    VARORDEREF_STATEMENT  = 8,     // may turn out to be a call, or a property to be set
    VARORDEREF_CALLS      = 0x10   // calls and whole arrays count too
};
// An assignable term for a statement, or null.
ASTNODEREC *CVARORDEREF(unsigned options = 0);

// ---- from a name on, with all that follows it

ASTNODEREC *CVARIABLE(SYMBCHAIN *chain);    // null: no name stands here
ASTNODEREC *CVARIABLEEX(SYMBCHAIN *chain);  // an unknown one is declared, or reported
ASTNODEREC *CVARIABLEEX(SYMBOLREC *var);
// A field of the open method's own object
ASTNODEREC *CIMPLICITDATAMEMBER(SYMBOLREC *parent, unsigned calloptions = 0);
// ".x" is a member of the WITH object, "..x" a global name.
bool        HISWITHMEMBER();
ASTNODEREC *CWITHVARIABLE();

// ---- behind "."

// `address`: the object's, which is of that type
ASTNODEREC *CUDTMEMBER(DTYPE type, SYMBOLREC *subtype, ASTNODEREC *address, unsigned calloptions = 0);
ASTNODEREC *CMEMBERACCESS(ASTNODEREC *instance);
// T.a.b where the type T stands for no object: `spec` becomes that field's. True: the current token is a value's name.
bool        CUDTTYPEMEMBER(TYPESPEC &spec, bool islen);

// ---- behind any term: "->" and "[", and the call of a procedure that it points to

ASTNODEREC *CMEMBERDEREF(ASTNODEREC *expr);
ASTNODEREC *CFUNCPTRORMEMBERDEREF(ASTNODEREC *expr);
int         HPASSSTARS();  // a run of "*": how many
// a() names the array as a whole. Who takes one gets it plain, and reads the "()" itself.
ASTNODEREC *HLEAVEPARENS(ASTNODEREC *term);

// The address of the first element of an array, a variable or a field
ASTNODEREC *HARRAYDATA(ASTNODEREC *array);
