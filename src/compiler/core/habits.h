// Notes for who knows another language: what its words and signs are called here. They stand behind errors that are
// there anyway, at the current token, and of words only behind those that nothing here has as its name.

#pragma once

#include <string>

std::string ERRHABITNOTE();  // "println is PRINT here"; mostly empty
