// Notes for who knows another language: what its signs are here (parser/notes.h has its words), and what makes a
// number of a text. They stand behind errors that are there anyway, at the current token.

#pragma once

#include <string>

#include "symbols/symb.h"

// Those that stand at other errors, too
inline constexpr char NOTE_COMMENT[] = "' begins a comment";
inline constexpr char NOTE_POWER[]   = "^ raises to a power";

std::string ERRHABITNOTE();  // "<> means not equal"; mostly empty

// What makes one of the other where a number is wanted and a text is there, or the reverse: "str(...) makes a text of a
// number"; else empty.
std::string ERRVALUENOTE(DTYPE wanted, DTYPE present);
