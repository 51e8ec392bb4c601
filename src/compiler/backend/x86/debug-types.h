// Debug records in the stabs format: what both assembler backends say of types and variables.
//
// The records are the same, their way into the file is not: directives for the assembler on 32 bits, tables
// of their own on 64. So the backend says how one is written. Without -g nothing here writes anything.

#pragma once

#include <string>
#include <string_view>

#include "symbols/symb.h"

enum STABTYPE : unsigned char {
    STAB_PROC       = 36,   // with an empty text: its end
    STAB_DATA       = 38,   // a variable with initial values
    STAB_BSS        = 40,   // one without
    STAB_MAIN       = 42,   // the name of the procedure where the program starts
    STAB_LINE       = 68,
    STAB_SOURCE     = 100,  // the module's file, and its folder in a record before; empty at the end
    STAB_LOCAL      = 128,  // a variable of the frame, or a type
    STAB_INCLUDED   = 132,
    STAB_PARAM      = 160,
    STAB_BLOCKBEGIN = 192,
    STAB_BLOCKEND   = 224,
};

// The line as a record can hold it. 0: none, so that debuggers don't take its code for that of a line before.
constexpr int X86STABLINE(int line) { return line <= 0xffff ? line : 0; }

std::string X86PLACE();  // a label here, for records

// `value` is an expression of the assembler: a name, the difference of two labels, a number.
using STABWRITER = void (*)(STABTYPE type, std::string_view text, int description, std::string_view value);

void X86DEBUGBEGIN(STABWRITER write);  // the module begins: the base types
void X86DEBUGEND();

void X86DEBUGPROC(SYMBOLREC *proc, std::string_view name);  // "MAIN:F1", at its first line
void X86DEBUGPARAM(const SYMBOLREC *var);
void X86DEBUGFRAMEVAR(const SYMBOLREC *var);
void X86DEBUGSTATICVAR(SYMBOLREC *var, bool isinitialised);  // data.cpp calls it
