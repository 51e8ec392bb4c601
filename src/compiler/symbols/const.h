// Named constants, and literals that live in memory.
//
// A literal becomes a global variable. A short one is named after its content, so equal ones share it.

#pragma once

#include "symbols/symb.h"

SYMBOLREC *SYMBADDCONST(std::string_view name, DTYPE type, SYMBOLREC *subtype, CONSTVAL value, unsigned attrib = 0);
// For CONST: an equal constant of that name serves again.
SYMBOLREC *SYMBDEFINECONST(std::string_view name, DTYPE type, SYMBOLREC *subtype, CONSTVAL value, unsigned attrib = 0);
SYMBOLREC *SYMBCLONECONST(SYMBOLREC *constant);
void       SYMBDELCONST(SYMBOLREC *constant);

// `text` is in the marked form; `length` counts the characters that it stands for, when they differ.
SYMBOLREC *SYMBSTRLITERALVAR(std::string_view text, int64_t length = -1);
SYMBOLREC *SYMBWSTRLITERALVAR(std::u16string_view text);
// Two texts that are not wide as one. A long one is written down when it is first read: a program may join
// thousands, one after the other.
SYMBOLREC *SYMBJOINLITERALS(const SYMBOLREC *first, const SYMBOLREC *second);
void       SYMBJOINLITERALTEXT(SYMBOLREC *literal);
SYMBOLREC *SYMBFLOATLITERALVAR(double value, DTYPE type);
SYMBOLREC *SYMBHEXLITERALVAR(uint64_t bits, DTYPE type);

std::string SYMBCONSTVALTOTEXT(const SYMBOLREC *constant);
// What the program's texts of the other kind get from a literal
std::string    SYMBLITTONARROW(const SYMBOLREC *literal);  // of a wide one
bool           SYMBLITENDSAT(char32_t last, const SYMBOLREC *literal);  // a wide one has no letter beyond it
std::u16string SYMBLITTOWIDE(const SYMBOLREC *literal);    // of both; in its marked form

// A literal as a source would spell it
std::string    SYMBSTRLITTOSOURCE(const SYMBOLREC *literal);
std::u16string SYMBSTRLITTOWSOURCE(const SYMBOLREC *literal);
