// The lexer's contexts: one per open file, or per text that is parsed as source, and the tokens
// that it reads ahead.
//
// Three tokens of look-ahead stand in a ring. Options say how to read a token, so they must be the
// same for a look ahead and for the advance that follows it.

#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "lex-token.h"
#include "symb.h"

constexpr int LEX_MAXCONTEXTS = 17;  // the module and sixteen levels of includes
constexpr int LEX_MAXAHEAD    = 3;

enum LEXOPT : unsigned {
    LEXOPT_NONE           = 0,
    LEXOPT_QUIET          = 0x0001,  // no warnings, no line continuations
    LEXOPT_NODEFINE       = 0x0002,
    LEXOPT_BLANKS         = 0x0004,  // a run of blanks is a token
    LEXOPT_VERBATIM       = 0x0008,  // tokens keep the source's characters
    LEXOPT_QUOTED         = 0x0010,  // literals keep their quotes
    LEXOPT_NOKEYWORD      = 0x0020,
    LEXOPT_NODOTS         = 0x0040,
    LEXOPT_DOTTED         = 0x0080,
    LEXOPT_DIRECTIVE      = 0x0100,  // names are those of directives
    LEXOPT_NOBLOCKCOMMENT = 0x0200,
    LEXOPT_NOLETTERSUFFIX = 0x0400,
    LEXOPT_NOSUFFIX       = 0x0800,  // these three check the suffix of the token being left
    LEXOPT_DIALECTSUFFIX  = 0x1000,
    LEXOPT_STRINGSUFFIX   = 0x2000
};

struct TOKENREC {
    TOKENID        id;
    TOKENCLASS     cls;
    DTYPE          type;         // of literals, and of names with a type suffix
    std::string    text;         // 8-bit
    std::u16string wtext;        // of string literals in wide sources (type DT_WSTRING) instead
    SYMBCHAIN     *chain;        // what an identifier's name means
    int            dotpos;       // length of a dotted name's first part, or 0
    bool           hasescape;    // a literal with a backslash
    char           suffix;
    bool           afterblank;
};

// -- Owned by the lexer: contexts, tokens -----------------------------------------------------------

TOKENID    LEXTOKENID(unsigned options = LEXOPT_NONE);
TOKENCLASS LEXTOKENCLASS(unsigned options = LEXOPT_NONE);
TOKENID    LEXAHEADID(int k = 1, unsigned options = LEXOPT_NONE);
TOKENCLASS LEXAHEADCLASS(int k = 1, unsigned options = LEXOPT_NONE);
void       LEXADVANCE(unsigned options = LEXOPT_NONE);
void       LEXDROPTOKEN();

// The current token; valid until the next advance.
TOKENREC        &LEXTOKEN();
std::string_view LEXTOKENTEXT();
SYMBCHAIN       *LEXTOKENCHAIN();
DTYPE            LEXTOKENTYPE();
int              LEXLINE();  // 0 when no source is open

std::string LEXTAKETEXT(unsigned options = LEXOPT_NONE);  // the text, then advances
bool        LEXACCEPTWORD(std::string_view word, unsigned options = LEXOPT_NONE);
bool        LEXACCEPTTOKEN(TOKENID id, unsigned options = LEXOPT_NONE);

// ---- Contexts -----------------------------------------------------------------------------------

// A file: push, start with `nopreprocessor` (only the module itself starts the preprocessor), parse, pop.
// A text: push, start as text, load it with LEXLOADTEXT, parse, pop.
enum LEXCONTEXTKIND : signed char { LEXCONTEXT_TEXT = -1, LEXCONTEXT_FILE };

void LEXSTACKPUSH();
void LEXSTACKPOP();
void LEXSTARTCONTEXT(bool nopreprocessor, LEXCONTEXTKIND kind);
void LEXSHUTDOWN();

// ---- Lines ---------------------------------------------------------------------------------------

std::string LEXRAWTEXTUNTIL(int endchar = -1);
void        LEXDISCARDLINE();
// The current source line; `marker` gets a "^" under the current token.
std::string LEXLINEWITHCARET(std::string &marker, bool trim);
void        LEXSTRIPSUFFIX(unsigned options);

// ---- The preprocessed output (-pp) ------------------------------------------------------------------

void        LEXPPOUTTOKEN();
void        LEXPPOUTTEXT(std::string_view text);
std::string LEXLITERALSOURCETEXT(TOKENID id);
