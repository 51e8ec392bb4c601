// What errors say in parentheses, for ERRNOTE: which type, procedure or constructor the source has met, where the
// message only tells that it doesn't fit.

#pragma once

#include "parser/parser.h"

std::string HWORDNOTE(std::string_view word);  // "println is PRINT here", or empty
std::string HLEFTWORDNOTE();  // the same at the current token, where it is a keyword with which no statement begins
std::string HUNKNOWNNAMENOTE(const std::string &name);  // the same, where the current token would be declared, or how
std::string HTYPEINFRONT();  // "n as integer" at "int n", or empty

std::string HNOTYPENOTE();  // of the current token: "bool is no type here, boolean is one"
// A name without AS, where no dialect's default gives it a type; of a variable that VAR could declare, too
void        HPOSTMISSINGTYPE(bool isvariable = false);
void        HREFUSEBRACKET();    // behind a variable's declaration: "dim as integer a[10]"
void        HPOSTNOMEMBERS(DTYPE type);  // "." behind a value of this type
void        HPOSTNOINDEX();  // an array's name where an element is wanted

// Why these don't fit, or empty
std::string HOPERANDNOTE(OPCODE op, DTYPE left, DTYPE right);
std::string HASSIGNNOTE(OPCODE selfop, DTYPE target, DTYPE source);  // OP_NONE: a plain "="
// The error, with this reason
void        HPOSTMISFIT(ERRMSGNUM error, DTYPE wanted, DTYPE present, bool before = false);
std::string HPOINTERSIZENOTE(DTYPE type, DTYPE from);  // of a cast that fails for an integer's size, or empty

// "declared: sub A.F(as long)"
std::string HDECLAREDNOTE(const SYMBOLREC *declaration, const SYMBOLREC *proc);
// The same for the overload that is closest to the procedure.
std::string HOVERLOADNOTE(SYMBOLREC *head, const SYMBOLREC *proc);

std::string HPOINTERNOTE(const SYMBOLREC *proc);  // a pointer to it is wanted where it is called, or empty

// "sub Animal.speak() is not VIRTUAL", which the method would override; or empty
std::string HNOTVIRTUALNOTE(SYMBOLREC *method);

std::string HCONSTRUCTORNOTE(SYMBOLREC *udt);  // no constructor of the type takes this
void        HPOSTNODEFAULTCTOR(SYMBOLREC *udt);  // the error with this note
std::string HVALUELISTNOTE(SYMBOLREC *udt);    // "(a, b)" is no value of the type
