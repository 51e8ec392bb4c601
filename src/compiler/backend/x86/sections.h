// Sections of the object file by what they hold, and the lists that stand in sections of their own:
// constructors and destructors of the module, exports, compile-time information.

#pragma once

#include <string_view>

enum X86SECTIONKIND : unsigned char {
    X86SECTION_CODE,
    X86SECTION_DATA,
    X86SECTION_BSS,         // no initial values
    X86SECTION_CONSTANTS,   // read-only where the system has such memory
    X86SECTION_CTORS,
    X86SECTION_DTORS,
    X86SECTION_EXPORTS,     // directives for the linker
    X86SECTION_CTINF,       // compile-time information
};

// What follows belongs there. False: it is the current one already.
bool X86SECTION(X86SECTIONKIND kind, int priority = 0);

// ---- at the end of the module

void X86CONSTRUCTORS();  // also destructors
void X86EXPORTS();

// ---- slots of IRBACKENDTB

void X86EMITZQCTINFBEGIN(std::string_view first);
void X86EMITZQCTINFSTRING(std::string_view word);
void X86EMITZQCTINFEND();
