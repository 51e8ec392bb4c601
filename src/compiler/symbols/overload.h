// Which overload a call means, and which operator, CAST or constructor serves an expression.
//
// Every argument scores against its parameter (MATCH_*); a call's score is the sum, and the highest one
// wins. Two equal winners are an error.

#pragma once

#include "core/error.h"
#include "core/list.h"
#include "symbols/symb.h"

// ---- the arguments of a call that is being matched

struct CALLARG {
    ASTNODEREC *expr;  // null when it was left out
    PARAMMODE   mode;  // written at the call
    CALLARG    *next;
};
struct CALLARGLIST {
    CALLARG *head, *tail;
    int      count;
};

CALLARG *SYMBARGLISTADD(POOLEDLIST<CALLARG> &pool, CALLARGLIST &list, bool prepend = false);
void     SYMBARGLISTFREE(POOLEDLIST<CALLARG> &pool, CALLARGLIST &list);

// ---- overloads of the same signature, or null

SYMBOLREC *SYMBFINDSAMESIGNATURE(SYMBOLREC *head, SYMBOLREC *proc, bool isgetter = false);
SYMBOLREC *SYMBFINDSAMEOPSIGNATURE(int op, SYMBOLREC *head, SYMBOLREC *proc);
SYMBOLREC *SYMBFINDCAST(SYMBOLREC *head, DTYPE type, const SYMBOLREC *subtype);  // with this very result
SYMBOLREC *SYMBFINDSAMEMETHODSIG(SYMBOLREC *head, SYMBOLREC *proc);

// ---- calls

enum OVLOPT : unsigned {
    OVLOPT_NONE       = 0,
    OVLOPT_PROPGET    = 0x01,
    OVLOPT_EXACT      = 0x02,  // at least one argument must have the parameter's type
    OVLOPT_EXACTCAST  = 0x04,
    OVLOPT_QUIET      = 0x08,
    OVLOPT_NOCTOR     = 0x10,
    OVLOPT_NOCAST     = 0x20
};

// Null: a tie, which `error` then names, or nothing fits. `args` is the first of `count` arguments.
SYMBOLREC *SYMBRESOLVEOVERLOAD(SYMBOLREC *head, int count, CALLARG *args, unsigned options, ERRMSGNUM &error);

// Whether an object of `udt`, the constructor's own type or one derived from it, can be its only argument as it is.
bool SYMBCTORTAKESOBJECT(const SYMBOLREC *ctor, const SYMBOLREC *udt);

// ---- operators, CAST and constructors: null when there is none

SYMBOLREC *SYMBLOOKUPBINOPOVERLOAD(int op, ASTNODEREC *left, ASTNODEREC *right, ERRMSGNUM &error);
SYMBOLREC *SYMBLOOKUPUNOPOVERLOAD(int op, ASTNODEREC *operand, ERRMSGNUM &error);
SYMBOLREC *SYMBLOOKUPSELFBINOPOVERLOAD(int op, ASTNODEREC *left, ASTNODEREC *right, ERRMSGNUM &error);
SYMBOLREC *SYMBLOOKUPSELFUNOPOVERLOAD(int op, ASTNODEREC *operand, ERRMSGNUM &error);
SYMBOLREC *SYMBLOOKUPCASTOVERLOAD(DTYPE type, SYMBOLREC *subtype, ASTNODEREC *expr, unsigned options, ERRMSGNUM &error);
SYMBOLREC *SYMBLOOKUPCTOROVERLOAD(SYMBOLREC *udt, ASTNODEREC *expr, PARAMMODE mode, unsigned options, ERRMSGNUM &error);
