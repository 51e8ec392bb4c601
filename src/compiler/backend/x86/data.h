// Variables, their initialisers and literals as data lines, for both assembler backends.

#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "symbols/symb.h"

// It has a place in the frame, sym->offset from the frame register. All others have a name.
bool X86ISINFRAME(const SYMBOLREC *var);

// The module ends: variables, DATA tables, and the literals that code or data have used. Literals of numbers
// are always written, on an address that vector instructions can read from.
void X86DECLAREGLOBALS();

// `bytes` as they stand in an assembler's string, without the quotes
std::string X86STRINGTEXT(std::string_view bytes);

// ---- slots of IRBACKENDTB

void X86PROCALLOCSTATICVARS(SYMBOLREC *first);

void X86EMITVARINIBEGIN(SYMBOLREC *var);
void X86EMITVARINIEND(SYMBOLREC *var);
void X86EMITVARINII(SYMBOLREC *sym, int64_t value);
void X86EMITVARINIF(SYMBOLREC *sym, double value);
void X86EMITVARINIOFS(SYMBOLREC *sym, SYMBOLREC *target, int64_t ofs);
void X86EMITVARINISTR(int64_t room, std::string_view text, int64_t length);
void X86EMITVARINIWSTR(int64_t room, std::u16string_view text, int64_t length);
void X86EMITVARINIPAD(int64_t bytes);
void X86EMITVARINISCOPEBEGIN(SYMBOLREC *sym, bool isarray);
void X86EMITVARINISCOPEEND();
