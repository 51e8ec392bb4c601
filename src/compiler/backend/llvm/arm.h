// ARM's conventions, of 32 and 64 bits.
#pragma once

#include <cstdint>
#include <string>

#include "symbols/symb.h"

bool LLVMISARM();

// The numbers as which a structure travels, "[2 x i64]", and how many bytes they hold. Without a type it stays in memory.
struct LLVMARMWORDS {
    std::string type;
    int64_t     room = 0;
};
LLVMARMWORDS LLVMARMARGUMENT(const SYMBOLREC *udt);
LLVMARMWORDS LLVMARMRESULT(const SYMBOLREC *udt);

// The address of a variadic list's next argument, which is a number or a pointer
std::string LLVMARMNEXTARGUMENT(const std::string &list, DTYPE type);
