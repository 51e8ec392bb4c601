// Types and procedures as the source writes them, for messages and macros.

#pragma once

#include <string>

#include "symbols/symb.h"

// Length 0: not known.
std::string SYMBTYPETOSTR(DTYPE type, SYMBOLREC *subtype, int64_t length = 0, bool lengthwritten = false);

std::string SYMBKINDTOTEXT(const SYMBOLREC *sym);        // "a property of T"

std::string SYMBPROCDISPLAYNAME(const SYMBOLREC *proc);  // "NS.UDT.constructor"
std::string SYMBPROCDISPLAYSIG(const SYMBOLREC *proc);   // "NS.UDT.constructor(byref as long)"
std::string SYMBPROCSIGTOTEXT(const SYMBOLREC *proc);    // "function(byref as long) as single"
std::string SYMBPROCHEADERTOTEXT(const SYMBOLREC *proc); // "function NS.F(byref as long) as single"
std::string SYMBPARAMTOTEXT(const SYMBOLREC *param);     // "byref as long"
std::string SYMBANYPARAMSTEXT(int dimensions);           // "(any, any) "
