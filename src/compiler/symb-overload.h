// Which overload a call means, and which operator, CAST or constructor serves an expression.
//
// Every argument scores against its parameter (MATCH_*); a call's score is the sum, and the highest one
// wins. Two equal winners are an error.

#pragma once

#include "ast.h"
#include "core-error.h"
#include "parser.h"
#include "symb.h"

// ---- overloads of the same signature, or null

SYMBOLREC *SYMBFINDSAMESIGNATURE(SYMBOLREC *head, SYMBOLREC *proc, bool isgetter = false);
SYMBOLREC *SYMBFINDSAMEOPSIGNATURE(int op, SYMBOLREC *head, SYMBOLREC *proc);
SYMBOLREC *SYMBFINDSAMEMETHODSIG(SYMBOLREC *head, SYMBOLREC *proc);

// ---- calls: options are OVLOPT_*

// Null with error 98 for a tie, with ERR_NONE when nothing fits. `args` is the first of `count` arguments.
SYMBOLREC *SYMBRESOLVEOVERLOAD(SYMBOLREC *head, int count, CALLARG *args, unsigned options, ERRMSGNUM &error);

// ---- operators, CAST and constructors: null when there is none

SYMBOLREC *SYMBLOOKUPBINOPOVERLOAD(int op, ASTNODEREC *left, ASTNODEREC *right, ERRMSGNUM &error);
SYMBOLREC *SYMBLOOKUPUNOPOVERLOAD(int op, ASTNODEREC *operand, ERRMSGNUM &error);
SYMBOLREC *SYMBLOOKUPSELFBINOPOVERLOAD(int op, ASTNODEREC *left, ASTNODEREC *right, ERRMSGNUM &error);
SYMBOLREC *SYMBLOOKUPSELFUNOPOVERLOAD(int op, ASTNODEREC *operand, ERRMSGNUM &error);
SYMBOLREC *SYMBLOOKUPCASTOVERLOAD(DTYPE type, SYMBOLREC *subtype, ASTNODEREC *expr, unsigned options, ERRMSGNUM &error);
SYMBOLREC *SYMBLOOKUPCTOROVERLOAD(SYMBOLREC *udt, ASTNODEREC *expr, PARAMMODE mode, unsigned options, ERRMSGNUM &error);
