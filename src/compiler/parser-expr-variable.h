// Variables in expressions: indices, fields, members and dereferences.

#pragma once

#include "parser.h"

ASTNODEREC *CVARIABLE(SYMBCHAIN *chain, bool checkarray = true);
ASTNODEREC *CVARIABLEEX(SYMBCHAIN *chain, bool checkarray);
ASTNODEREC *CVARIABLEEX(SYMBOLREC *var, bool checkarray);
// ".x" is a member of the WITH object, "..x" a global name.
bool HISWITHMEMBER();
ASTNODEREC *CWITHVARIABLE(bool checkarray = true);
ASTNODEREC *CIMPLICITDATAMEMBER(SYMBOLREC *parent, bool checkarray, unsigned calloptions = 0);
ASTNODEREC *CMEMBERACCESS(ASTNODEREC *instance);
ASTNODEREC *CUDTMEMBER(DTYPE type, SYMBOLREC *subtype, ASTNODEREC *address, bool checkarray, unsigned calloptions = 0);
void CUDTTYPEMEMBER(DTYPE &type, SYMBOLREC *& subtype, int64_t &length, bool &isfixlen, SYMBOLREC *& member);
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
// The address of an array variable's first element
ASTNODEREC *HARRAYDATA(SYMBOLREC *array);
ASTNODEREC *CMEMBERDEREF(ASTNODEREC *expr, bool checkarray);
ASTNODEREC *CFUNCPTRORMEMBERDEREF(ASTNODEREC *expr, bool iscall, bool checkarray);
int         HPASSSTARS();  // a run of "*": how many
