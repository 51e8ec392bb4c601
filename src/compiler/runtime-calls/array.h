// Calls for arrays and memory.
//
// Arrays whose elements are constructed or destroyed have routines of their own, which get the
// addresses of those procedures: CDECL ones without parameters.

#pragma once

#include "runtime-calls/rtl.h"

// One dimension as written; no upper bound stands for an ellipsis.
struct BOUNDEXPR {
    ASTNODEREC *lower;
    ASTNODEREC *upper;
};
struct BOUNDTABLE {
    BOUNDEXPR dim[MAXDIMS];
};

// ---- arrays

ASTNODEREC *RTLCALLARRAYCLEAR(ASTNODEREC *array);
// ERASE, or the array's destruction: null then also means that there is nothing to do.
ASTNODEREC *RTLCALLARRAYERASE(ASTNODEREC *array, bool iserase, bool checkaccess);
// These two give the error-checked tree.
ASTNODEREC *RTLCALLARRAYREDIM(ASTNODEREC *array, int dimensions, BOUNDTABLE &bounds, bool preserve, bool clear);
ASTNODEREC *RTLCALLARRAYREDIMTO(ASTNODEREC *target, ASTNODEREC *source, DTYPE type, SYMBOLREC *subtype);
ASTNODEREC *RTLCALLARRAYBOUND(ASTNODEREC *array, ASTNODEREC *dimension, bool islower);

// ---- memory

bool        RTLCALLMEMSWAP(ASTNODEREC *left, ASTNODEREC *right);
bool        RTLCALLMEMCOPYCLEAR(ASTNODEREC *target, int64_t targetsize, ASTNODEREC *source, int64_t sourcesize);
// NEW and DELETE: a structure's own operator, or the heap.
ASTNODEREC *RTLCALLALLOCATE(OPCODE op, ASTNODEREC *bytes, DTYPE type, SYMBOLREC *subtype);
ASTNODEREC *RTLCALLDEALLOCATE(OPCODE op, ASTNODEREC *address, DTYPE type, SYMBOLREC *subtype);
