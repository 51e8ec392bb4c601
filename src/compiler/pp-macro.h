// Macros: their definition and expansion.
//
// An expansion becomes the pending text of the lexer's context, which reads it before the file.

#pragma once

#include "lex.h"

struct PPMACROPARAM {
    std::string_view name;
    int              index;
    PPMACROPARAM    *next;
};
enum PPMACROTOKENKIND : unsigned char { PPMACRO_PARAM, PPMACRO_STRINGIZED, PPMACRO_TEXT, PPMACRO_WTEXT };
struct PPMACROTOKEN {
    PPMACROTOKENKIND    kind;
    int                 param;
    std::string_view    text;
    std::u16string_view wtext;
    PPMACROTOKEN       *prev, *next;
};
constexpr int PP_MAXPARAMS = 32;
// One expansion's arguments, 8-bit or wide like the source.
struct PPMACROARGS {
    std::string    text[PP_MAXPARAMS];
    std::u16string wtext[PP_MAXPARAMS];
    int            count;
};
void PPMACROSETUP();
void PPMACROSHUTDOWN();
void PPPARSEDEFINE(bool ismacro);
// True when the identifier was consumed and the scanner must scan again.
bool PPSTARTEXPANSION(SYMBOLREC *define, SYMBOLREC *active);
SYMBOLREC *PPNEWTEXTDEFINE(std::string_view name, std::string_view text, bool emptyparens = false, std::string (*callback)() = nullptr, unsigned flags = 0);
SYMBOLREC *PPNEWWIDEDEFINE(std::string_view name, std::u16string_view text, bool emptyparens = false, std::string (*callback)() = nullptr, unsigned flags = 0);
SYMBOLREC *PPNEWMACRODEFINE(std::string_view name, PPMACROTOKEN *tokens, int params, PPMACROPARAM *paramhead, unsigned flags = 0);
PPMACROPARAM *PPNEWMACROPARAM(PPMACROPARAM *prev, std::string_view name);
PPMACROTOKEN *PPNEWMACROTOKEN(PPMACROTOKEN *prev, PPMACROTOKENKIND kind);
PPMACROTOKEN *PPFREEMACROTOKEN(PPMACROTOKEN *token);
bool PPDELETEDEFINE(SYMBOLREC *define);
