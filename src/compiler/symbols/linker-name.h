// The names that the generated code uses: unique ones, and each symbol's own, mangled as C++ does it.

#pragma once

#include "symbols/symb.h"

#include <string>
#include <unordered_set>

void SYMBNAMESINIT();
void SYMBNAMESEND();

// "tmp$3" in C, else "Lt_0003" or ".Lt_0003". With `force` it may enter the source's text: "Lt_0003".
std::string SYMBMAKETEMPNAME(bool force = false);
std::string SYMBMAKELABELNAME();   // "label$3", ".L_0003"
std::string SYMBNEXTPROFLABEL();   // "LP_0003"

// In C: a procedure's static variable that the module's destructors reach, or the descriptor of such an array.
bool SYMBISFILELEVEL(const SYMBOLREC *var);

void SYMBRENAME(SYMBOLREC *sym, std::string_view name);

// Built at the first call and kept from then on: set alias, attributes and mangling mode before.
std::string_view SYMBEMITNAME(SYMBOLREC *sym);
std::string_view SYMBEXPORTNAME(SYMBOLREC *proc);  // for ".drectve", where the linker adds the "_" again
std::string_view SYMBDEBUGINFONAME(SYMBOLREC *sym);
void             SYMBSETEMITNAME(SYMBOLREC *sym, std::string_view name);

// Registers and operand sizes as x86 assemblers write them, in lower case.
using WORDSET = std::unordered_set<std::string>;
void SYMBADDREGISTERS(WORDSET &words);

// ---- mangling

bool SYMBLEADINGUNDERSCORE();

// Where a type stands inside the name that is being built
enum MANGLECTX : unsigned {
    MANGLECTX_NONE   = 0,
    MANGLECTX_CONST  = 1,  // const is written: behind a pointer or reference, in a template argument
    MANGLECTX_PTR    = 2,
    MANGLECTX_REF    = 4,
    MANGLECTX_PREFIX = 8   // part of a longer nested name
};

// Whoever builds pieces with these resets the list of substitutions after each name.
void SYMBRESETSUBSTLIST();
void SYMBAPPENDTYPECODE(std::string &text, DTYPE type, SYMBOLREC *subtype, unsigned context = MANGLECTX_NONE);
std::string_view SYMBBUILTINTYPECODE(DTYPE type, bool &substitutable);
