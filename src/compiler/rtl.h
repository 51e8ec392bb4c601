// The runtime library as the compiler knows it: every routine's declaration, and how calls find it.
//
// The builders of the rtl-*modules turn statements and built-in functions into calls. An expression's
// builder returns the call, or null when an argument does not fit; a statement's builder appends it.

#pragma once

#include "ast.h"

void RTLDECLAREALL();
void RTLRELEASEALL();
// By the routine's name in the tables, "zq_StrAssign"; null after an error when the dialect lacks it.
SYMBOLREC *RTLPROC(std::string_view name);
ASTNODEREC *RTLCALLOVERLOADED(SYMBOLREC *proc, ASTNODEREC *first, ASTNODEREC *second = nullptr);
// What a routine is told of a text's room: -1 a string, 0 unknown, else the length with its terminator.
int64_t RTLSTRSIZEARG(const ASTNODEREC *expr, DTYPE type);
int64_t RTLEXPRSIZEARG(const ASTNODEREC *expr);
