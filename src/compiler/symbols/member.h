// The special members of structures: constructors, destructors and operators, which of them the compiler
// must add, and the built-in class OBJECT.

#pragma once

#include "symbols/operator.h"
#include "symbols/symb.h"

// A structure's special members. Overload chains are named by their head.
struct UDTEXTREC {
    SYMBOLREC *ctors;
    SYMBOLREC *defaultctor;
    SYMBOLREC *copyctor, *copyctorconst;  // taking the structure BYREF, and BYREF AS CONST
    SYMBOLREC *dtor1;                     // the complete destructor
    SYMBOLREC *dtor0;                     // the deleting one
    SYMBOLREC *copylet, *copyletconst;
    SYMBOLREC *operators[OP_MEMBERCOUNT];
    int        vtablesize;                // slots; with any, the first two are taken
    SYMBOLREC *vtable;
    SYMBOLREC *rtti;
    int        abstracts;                 // methods that still lack a body
};
constexpr int VTABLE_FIRSTSLOT = 2;

// New for every module.
struct SYMBMEMBERSTATE {
    SYMBOLREC *operators[OP_COUNT];  // declared outside types: heads of overload chains
    SYMBOLREC *object;               // OBJECT
    SYMBOLREC *rttitype;
};
extern SYMBMEMBERSTATE symbmember;

void SYMBMEMBERSINIT();
void SYMBRTTIINIT();

// ---- questions: null for anything but a structure with special members

UDTEXTREC *SYMBUDTEXT(SYMBOLREC *udt);  // made at the first call
SYMBOLREC *SYMBSTRUCTCTORS(const SYMBOLREC *udt);
SYMBOLREC *SYMBSTRUCTDEFAULTCTOR(const SYMBOLREC *udt);
SYMBOLREC *SYMBSTRUCTDTOR(const SYMBOLREC *udt);
SYMBOLREC *SYMBSTRUCTDTOR0(const SYMBOLREC *udt);
bool       SYMBSTRUCTHASCOPYLET(const SYMBOLREC *udt);
int        SYMBSTRUCTABSTRACTCOUNT(const SYMBOLREC *udt);
bool       SYMBSTRUCTPLAINCOPY(const SYMBOLREC *udt);  // a value may be copied byte for byte

// ---- registering

void       SYMBADDSTRUCTCTOR(SYMBOLREC *udt, SYMBOLREC *ctor);
void       SYMBCLASSIFYCTOR(SYMBOLREC *udt, SYMBOLREC *ctor);
void       SYMBSETSTRUCTDTOR(SYMBOLREC *udt, SYMBOLREC *dtor);
void       SYMBSETSTRUCTDTOR0(SYMBOLREC *udt, SYMBOLREC *dtor);
void       SYMBCLASSIFYLET(SYMBOLREC *udt, SYMBOLREC *let);
SYMBOLREC *SYMBOPOVERLOADHEAD(const SYMBOLREC *parent, int op);
void       SYMBSETOPOVERLOADHEAD(SYMBOLREC *parent, SYMBOLREC *proc);
int        SYMBNEWVTABLESLOT(SYMBOLREC *udt);

// ---- members that the compiler adds, when a structure is closed

struct IMPLICITMEMBERS {
    SYMBOLREC *defaultctor, *dtor1, *dtor0, *copyctor, *copyctorconst, *copylet;
};
void SYMBDECIDEIMPLICITMEMBERS(SYMBOLREC *udt, CALLCONV conv, IMPLICITMEMBERS &members);
