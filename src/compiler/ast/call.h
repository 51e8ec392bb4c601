// Calls of procedures, and what has to happen around them: hidden results, texts to copy back.

#pragma once

#include "ast/ast.h"

#include <functional>

// Through a pointer, `proc` is the prototype that the pointer's type names.
ASTNODEREC *ASTCREATECALL(SYMBOLREC *proc, ASTNODEREC *pointer = nullptr);
ASTNODEREC *ASTCREATECALLCTOR(ASTNODEREC *call, ASTNODEREC *instance);  // its value: the instance
ASTNODEREC *ASTCALLWITHZEROARGS(SYMBOLREC *proc);

ASTNODEREC *ASTCALLASSTMT(ASTNODEREC *call);

// A structure result in memory.
ASTNODEREC *ASTCALLWITHRESULTTEMP(ASTNODEREC *call);
ASTNODEREC *ASTCALLRESULTTOTEMP(ASTNODEREC *call);

// A function that returns by reference yields a pointer: the call is dereferenced. Other nodes stay.
ASTNODEREC *ASTWRAPBYREFRESULT(ASTNODEREC *node);
bool        ASTISBYREFRESULTDEREF(const ASTNODEREC *node);
ASTNODEREC *ASTFREENODEKEEPLEFT(ASTNODEREC *node);

// For trees that hold calls: copying, freeing, replacing a symbol.
void ASTCOPYCALLTEMPS(ASTNODEREC *copy, const ASTNODEREC *call);
void ASTFREECALLTEMPS(ASTNODEREC *call);
void ASTFOREACHSYMINCALL(ASTNODEREC *call, const std::function<void(SYMBOLREC *&)> &callback);

// What the calls being lowered have on the stack; 0 where arguments do not go there one by one.
int64_t ASTCALLSTACKEDBYTES();

void ASTCALLSTARTUP();
void ASTCALLSHUTDOWN();

// The first of two operands. What is converted is a value by then: no call in the second one changes it.
VREGREC *ASTLOWERFIRST(ASTNODEREC *operand, const ASTNODEREC *second);

VREGREC *ASTLOADCALL(ASTNODEREC *node);
VREGREC *ASTLOADCALLCTOR(ASTNODEREC *node);
