// Lines of a program's ASM blocks. They are in Intel syntax, whatever the rest of the file is in.

#pragma once

#include <string>
#include <string_view>

#include "ast/ast.h"

// "mov eax, [rbp-8]": variables of the frame must have their places by now.
std::string X86ASMTEXT(const ASMITEM *items);

// `line` and `file` are what OP_DBGLINEINI named right before: the assembler's reports will name them.
void X86ASMLINE(std::string_view text, int line, std::string_view file);
