// Symbols and types as one line of text: comments in assembler output, messages, debugging.

#pragma once

#include "symbols/symb.h"

std::string TYPEDUMPTOSTR(DTYPE type, SYMBOLREC *subtype, bool expand = false);
std::string SYMBDUMPTOSTR(SYMBOLREC *sym, bool expand = false);  // also of null
std::string SYMBDUMPPRETTYTOSTR(const SYMBOLREC *sym);           // "variable X"
void HDUMPNAME(std::string &text, SYMBOLREC *sym);

// Short names of the kinds, by SYMBKIND
extern const char *const SYMBKINDNAMES[SYMB_KINDCOUNT];
extern const char *const SYMBKINDREADABLE[SYMB_KINDCOUNT];

// To standard output, for a debugger's command line
void TYPEDUMP(DTYPE type, SYMBOLREC *subtype);
void SYMBDUMP(SYMBOLREC *sym, bool expand = false);
void SYMBDUMPNAMESPACE(SYMBOLREC *ns);
void SYMBDUMPCHAIN(SYMBCHAIN *chain);
void SYMBDUMPLOOKUP(const char *uppername);
