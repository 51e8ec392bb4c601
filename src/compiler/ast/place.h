// Places in memory beside calls of the program's procedures.

#pragma once

#include "ast/ast.h"

// The statement that takes the values in a place's address, such as the index of an element, once; or null. The tree
// then reads them from temporaries, and asks for the rest each time: what the array, the pointer or the text says.
ASTNODEREC *ASTFIXPLACE(ASTNODEREC *&place);
// The same for a place that is used on both sides of what is evaluated `between`. Where that cannot move the place, its
// whole address is taken.
ASTNODEREC *ASTREUSEPLACE(ASTNODEREC *&place, const ASTNODEREC *between);
// The same for an argument that is passed by reference; of any other the whole value is taken.
ASTNODEREC *ASTFIXARG(ASTNODEREC *arg);
// Nothing in its address is left to take.
bool ASTISFIXEDPLACE(const ASTNODEREC *place);
// A procedure of the program returns where it lies: no other call may come before it is read or written.
bool ASTISRETURNEDPLACE(const ASTNODEREC *place);
// The value reads nothing of the place, for certain: that may be written first.
bool ASTISAPART(const ASTNODEREC *value, const ASTNODEREC *place);
// A text or record that is only read, but behind the calls in `later`: a copy, if a procedure of the program returned it.
ASTNODEREC *ASTKEEPRETURNED(ASTNODEREC *operand, const ASTNODEREC *later);
// The same for a record that is assigned. Where the source's call cannot move the target, no copy is needed: the
// statement that runs the calls in the target first, or null.
ASTNODEREC *ASTCALLTARGETFIRST(ASTNODEREC *&target, ASTNODEREC *&source);

// What an operand does to the one beside it, or that one to it
struct OPERANDEFFECTS {
    bool acts;     // it has side effects
    bool calls;    // a procedure of the program, which may change any variable
    bool indexes;  // it finds an element by values that may change

    bool any() const { return acts || calls || indexes; }
};
OPERANDEFFECTS ASTEFFECTSOF(const ASTNODEREC *operand);
OPERANDEFFECTS operator|(OPERANDEFFECTS a, OPERANDEFFECTS b);
// The order in which the two are evaluated shows.
bool ASTORDERSHOWS(OPERANDEFFECTS a, OPERANDEFFECTS b);
bool ASTORDERSHOWS(const ASTNODEREC *left, const ASTNODEREC *right);

// The procedure's body is complete: it gets PATTR_ONLYREADS if it changes no variable but its own.
void ASTNOTEREADER(const ASTNODEREC *proc);
// A procedure of the program that may change any variable
bool ASTCALLSWRITER(const ASTNODEREC *tree);

// In a finished statement
ASTNODEREC *ASTASKPLACESLATE(ASTNODEREC *tree);
