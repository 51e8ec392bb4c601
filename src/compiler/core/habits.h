// Notes for who knows another language: what its signs are here (parser/notes.h has its words). They stand behind
// errors that are there anyway, at the current token.

#pragma once

#include <string>

std::string ERRHABITNOTE();  // "<> means not equal"; mostly empty
