// Ready-made trees: variables, members, loops, constructor and destructor calls, array descriptors.

#pragma once

#include "ast/ast.h"

// ---- variables and pointers

ASTNODEREC *ASTASSIGNSYMINT(SYMBOLREC *var, int64_t value, unsigned options = 0);  // ASSIGN_*
ASTNODEREC *ASTASSIGNSYMEXPR(SYMBOLREC *var, ASTNODEREC *expr, unsigned options = 0);
ASTNODEREC *ASTASSIGNWSTRTEMP(SYMBOLREC *var, ASTNODEREC *expr, unsigned options = 0);
ASTNODEREC *ASTINCSYM(SYMBOLREC *var, int64_t step);  // pointers count elements
ASTNODEREC *ASTCLEARVAR(SYMBOLREC *var);              // null for a STATIC one
ASTNODEREC *ASTDEREFPTRVAR(SYMBOLREC *pointer);
ASTNODEREC *ASTADDROFVAR(SYMBOLREC *var);
ASTNODEREC *ASTADDROFSYM(SYMBOLREC *var);             // and marks it accessed
ASTNODEREC *ASTPROCRESULTREF(SYMBOLREC *proc, SYMBOLREC *result);
ASTNODEREC *ASTDEREFNTIMES(int count, ASTNODEREC *expr, DTYPE type, SYMBOLREC *subtype);

// ---- members

ASTNODEREC *ASTFIELDATOFFSET(ASTNODEREC *base, int64_t ofs, DTYPE type, SYMBOLREC *subtype, SYMBOLREC *field = nullptr);
ASTNODEREC *ASTVARMEMBER(SYMBOLREC *var, SYMBOLREC *field = nullptr, int64_t ofs = 0);
ASTNODEREC *ASTSTRDESCDATAPTR(ASTNODEREC *expr);

// ---- counting loops: each appends to the tree and returns it

ASTNODEREC *ASTSETCOUNTERANDLABEL(ASTNODEREC *tree, SYMBOLREC *counter, SYMBOLREC *label,
                                  int64_t start, bool flush = true);
ASTNODEREC *ASTINCCOUNTERLOOPBACK(ASTNODEREC *tree, SYMBOLREC *counter, SYMBOLREC *label, ASTNODEREC *limit);
ASTNODEREC *ASTCOUNTLOOPHEAD(ASTNODEREC *tree, SYMBOLREC *counter, SYMBOLREC *looplabel, SYMBOLREC *exitlabel,
                             ASTNODEREC *count, bool flush = true);
ASTNODEREC *ASTCOUNTLOOPTAIL(ASTNODEREC *tree, SYMBOLREC *counter, SYMBOLREC *looplabel,
                             SYMBOLREC *exitlabel, bool flush = true);

// ---- constructors and destructors

ASTNODEREC *ASTCALLWITHARGS(SYMBOLREC *proc, ASTNODEREC *arg1 = nullptr, ASTNODEREC *arg2 = nullptr,
                            ASTNODEREC *arg3 = nullptr);

// The procedure pointer of a virtual method, or null. An instance with side effects is evaluated
// once: `instance` then reads a temporary that its own tree fills, so it must be lowered first.
ASTNODEREC *ASTVTABLESLOTPTR(SYMBOLREC *proc, ASTNODEREC *&instance);

ASTNODEREC *ASTCALLDEFCTOR(SYMBOLREC *udt, ASTNODEREC *instance);  // null without one
// A variable or field is of the type that it was declared with; behind a pointer, the object may be of a derived one.
ASTNODEREC *ASTCALLDTOR(SYMBOLREC *udt, ASTNODEREC *instance, bool isvirtual = false);
// `constructed` false: no constructor takes the expression, which comes back as it was.
ASTNODEREC *ASTCONSTRUCTFROM(SYMBOLREC *var, ASTNODEREC *expr, PARAMMODE mode, bool &constructed);

// A constructor call made before its object is known gets a placeholder instance.
ASTNODEREC *ASTSETCTORINSTANCE(ASTNODEREC *call, ASTNODEREC *instance);
ASTNODEREC *ASTCALLCTORTOCALL(ASTNODEREC *callctor);

// The default constructor for what a pointer leads to, in a loop: what it is given by default ends in the same turn.
ASTNODEREC *ASTCONSTRUCTELEMENT(SYMBOLREC *pointer);
// What a pointer leads to. Null when there is nothing to destroy.
ASTNODEREC *ASTDESTROYELEMENT(ASTNODEREC *expr);
ASTNODEREC *ASTDESTROYVAR(SYMBOLREC *var, bool checkaccess = false);

// A fixed number of objects that lie behind each other, at least one: default constructors from the
// first to the last, destructors from the last to the first.
ASTNODEREC *ASTCONSTRUCTELEMENTS(ASTNODEREC *first, int64_t count);
ASTNODEREC *ASTDESTROYELEMENTS(ASTNODEREC *first, int64_t count);

// ---- arrays

ASTNODEREC *ASTARRAYCTORLISTINI(SYMBOLREC *array);
ASTNODEREC *ASTARRAYDESCINI(SYMBOLREC *desc, SYMBOLREC *array, ASTNODEREC *base = nullptr);
ASTNODEREC *ASTARRAYBOUNDOF(ASTNODEREC *array, ASTNODEREC *dimension, TOKENID keyword);  // KW_LBOUND, KW_UBOUND
