// What the compiler adds to constructors and destructors, and the procedures that construct and
// destroy a module's global and static objects.

#pragma once

#include "ast/ast.h"
#include "core/error.h"

void ASTOBJECTSTARTUP();
void ASTOBJECTSHUTDOWN();

// Errors in its lifetime name the field, unless they follow from one in its declaration: the compiler writes code
// for it, and END TYPE or the like is what the source has there.
class FIELDERRORS : ERRNOTE {
public:
    explicit FIELDERRORS(const SYMBOLREC *field);
};

// Called when a body opens or closes.
void ASTSETVPTR(SYMBOLREC *udt, SYMBOLREC *proc);
void ASTCTORPROLOGUE(ASTNODEREC *procnode, SYMBOLREC *ctor);
void ASTDTOREPILOGUE(SYMBOLREC *dtor);
void ASTDTORDELETE(SYMBOLREC *dtor);

// A hidden procedure that destroys the STATIC variable; the caller registers it with the runtime.
SYMBOLREC *ASTNEWSTATICDTORPROC(SYMBOLREC *var);
void       ASTEMITSTATICDTORPROCS(SYMBOLREC *proc);

void ASTENLISTGLOBALVAR(SYMBOLREC *var, ASTNODEREC *ctor, bool needsdtor);
void ASTEMITGLOBALXTORS();
