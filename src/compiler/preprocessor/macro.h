// Macros: their definition and expansion.
//
// Expansion works on characters: the text of a macro is put in front of the input, so it may end in the
// middle of a call, and what it names is expanded when it is read. Arguments are expanded while they
// are collected, so # and ## see their expansions.

#pragma once

#include <vector>

#include "core/error.h"
#include "lexer/lex.h"

constexpr int PP_MAXPARAMS = 31;

struct PPMACROPARAM {
    std::string_view name;    // upper case
    int              index;
    PPMACROPARAM    *next;
};
struct PPMACROPARAMS {
    PPMACROPARAM *head = nullptr, *tail = nullptr;
    int           count = 0;
};

enum PPMACROTOKENKIND : unsigned char { PPMACRO_PARAM, PPMACRO_STRINGIZED, PPMACRO_TEXT };

// One piece of a macro's body.
struct PPMACROTOKEN {
    PPMACROTOKENKIND    kind;
    int                 param;
    std::u16string_view text;
    PPMACROTOKEN       *next;
};
struct PPMACROBODY {
    PPMACROTOKEN *head = nullptr, *tail = nullptr;
};

struct PPMACROARGS {
    std::vector<std::u16string> text;  // one per parameter
    int                         count; // 0 for an empty list, else one more than its commas
};

// A define's value callback and a macro's: they make the text at each use.
using PPTEXTPROC  = std::string (*)();
using PPMACROPROC = std::u16string (*)(PPMACROARGS &args, int &error);

void PPMACROSHUTDOWN();  // forgets the pieces of all macros

// #DEFINE or #MACRO, from the name on.
void PPPARSEDEFINE(bool ismacro);

// `active` and `level` say in which expansion the name began. True when the name was consumed and the
// scanner must scan again.
bool PPSTARTEXPANSION(SYMBOLREC *define, SYMBOLREC *active, int level);

// Null when the name is taken.
SYMBOLREC *PPNEWTEXTDEFINE(std::string_view name, std::string_view text, bool emptyparens = false,
                           PPTEXTPROC callback = nullptr, unsigned flags = 0);
SYMBOLREC *PPNEWMACRODEFINE(std::string_view name, const PPMACROPARAMS &params,
                            const PPMACROBODY &body, unsigned flags = 0);

// Behind what the lists have. Null: there is a parameter of that name.
PPMACROPARAM *PPNEWMACROPARAM(PPMACROPARAMS &params, std::string_view name);
PPMACROTOKEN *PPNEWMACROTOKEN(PPMACROBODY &body, PPMACROTOKENKIND kind);

const PPMACROPARAM *PPFINDMACROPARAM(const PPMACROPARAMS &params, std::string_view upper);

// At the module's end.
bool PPDELETEDEFINE(SYMBOLREC *define);
