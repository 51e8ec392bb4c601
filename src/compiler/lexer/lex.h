// The lexer's contexts: one per open file, or per text that is parsed as source, and the tokens
// that it reads ahead.
//
// The current token and those behind it stand in a ring. Options say how to read a token, so they must be
// the same for a look ahead and for the advance that follows it.

#pragma once

#include <deque>
#include <string>
#include <string_view>

#include "lexer/token.h"
#include "symbols/symb.h"

constexpr int LEX_MAXCONTEXTS = 17;  // the module and sixteen levels of includes
constexpr int LEX_MAXAHEAD    = 4;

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
    LEXOPT_STRINGSUFFIX   = 0x2000,
    LEXOPT_KEEPLINEEND    = 0x4000,  // an end of line is a token and stays in the input
    LEXOPT_DATAITEM       = 0x8000   // all up to the next comma or the statement's end is one token
};
// The source as it stands: bodies of macros, texts of directives.
constexpr unsigned LEXOPTS_RAW = LEXOPT_NODEFINE | LEXOPT_BLANKS | LEXOPT_VERBATIM | LEXOPT_QUOTED | LEXOPT_NOKEYWORD;

struct TOKENREC {
    TOKENID        id;
    TOKENCLASS     cls;
    DTYPE          type;         // of literals, and of names with a type suffix
    std::string    text;         // 8-bit
    std::u16string wtext;        // in its place: of wide literals (type DT_WSTRING), and of a character beyond 8 bits
    SYMBCHAIN     *chain;        // what an identifier's name means
    SYMBOLREC     *qualifier;    // the outermost one in front of it, when they are passed and `chain` follows them
    int            dotpos;       // length of a dotted name's first part, or 0
    bool           hasescape;    // a literal with a backslash
    bool           isquoted;     // a literal that kept its quotes
    bool           afterblank;
    bool           endsline;     // an end of line of the file, not of a macro's text
    char           suffix;       // a name's type suffix
    char           numsuffix[4]; // a number's, as written
};

// A text in front of the file: the expansion of a macro.
struct LEXPENDING {
    std::u16string  text;
    const char16_t *resume;      // where reading goes on behind it
    int             level;       // expansions that led to it
    SYMBOLREC      *define;      // whose text it is
};

struct LEXERSTATE {
    TOKENREC        tokens[LEX_MAXAHEAD + 1];
    TOKENREC       *token = tokens;  // the current one; they are a ring
    int             ahead;       // tokens scanned behind it

    const char16_t *pos;         // the current character; all texts end in a zero
    std::u16string  source;      // the file, widened or decoded
    bool            loaded;
    bool            wide;        // the file has a byte-order mark: its string literals are wide
    std::deque<LEXPENDING> pending;  // the ones in use come first
    int             pendings;
    SYMBOLREC      *activedefine;    // whose expansion is being read
    size_t          expanded;        // characters that the expansion of a macro in the file has come to

    int             line;
    unsigned        advances;    // tokens passed: who counts them knows whether a parser consumed something
    TOKENID         previd;      // the token advanced over last
    int             directives;  // above 0 inside a directive's line, or inside a text
    SYMBOLREC      *directivens;
    size_t          tokenpos;    // in `source`, of the token scanned last
    std::string     linetext;    // for the listing in debug information
    bool            listsource;  // `linetext` is wanted
    bool            inexpansion; // it shows an expansion just now
    bool            afterblank;
};

extern LEXERSTATE *lex;          // the context that is read

// ---- characters

char16_t LEXLOADSOURCE();
char16_t LEXPEEKCHAR(int k);     // the k-th behind the current one
void     LEXENDPENDING();

// 0 is the end of the input; it is never dropped.
inline char16_t LEXTHISCHAR() { return *lex->pos || lex->loaded ? *lex->pos : LEXLOADSOURCE(); }
inline char16_t LEXPEEKCHAR1() { return *lex->pos && lex->pos[1] ? lex->pos[1] : LEXPEEKCHAR(1); }
void LEXLINETEXTADDCHAR(char16_t c);
inline void LEXDROPCHAR() {
    if( !*lex->pos ) return;
    if( lex->listsource ) LEXLINETEXTADDCHAR(*lex->pos);
    if( !*++lex->pos && lex->pendings ) LEXENDPENDING();
}
bool LEXPASSBLANKS();
bool LEXPASSLINEEND();    // LF, CR or CR LF; false in a macro's text, whose line ends do not count
void LEXPASSRESTOFLINE();  // up to its end

// Puts a text in front of what is still to be read; false when macros nest too deep.
bool LEXPUTINFRONT(std::u16string_view text, int level, SYMBOLREC *define = nullptr);
inline int LEXTEXTLEVEL() { return lex->pendings ? lex->pending[lex->pendings - 1].level : 0; }

// ---- tokens

// The k-th behind the current one; behind an end of line it is that.
TOKENREC  &LEXAHEADTOKEN(int k);
TOKENID    LEXAHEADID(int k = 1, unsigned options = LEXOPT_NONE);
TOKENCLASS LEXAHEADCLASS(int k = 1, unsigned options = LEXOPT_NONE);
SYMBCHAIN *LEXAHEADCHAIN(int k = 1, unsigned options = LEXOPT_NONE);
void       LEXADVANCE(unsigned options = LEXOPT_NONE);

// The current token; valid until the next advance.
inline TOKENREC &LEXTOKEN() { return *lex->token; }
void LEXFILLTOKEN(unsigned options);  // scans it
inline TOKENREC &LEXFILLEDTOKEN(unsigned options) {
    if( LEXTOKEN().id == TK_NONE ) LEXFILLTOKEN(options);
    return LEXTOKEN();
}
inline TOKENID    LEXTOKENID(unsigned options = LEXOPT_NONE) { return LEXFILLEDTOKEN(options).id; }
inline TOKENCLASS LEXTOKENCLASS(unsigned options = LEXOPT_NONE) { return LEXFILLEDTOKEN(options).cls; }
std::string_view LEXTOKENTEXT();
std::string LEXSHOWNTEXT(size_t limit);  // the same for reports: the bytes of the source, or UTF-8 behind a mark
void             LEXAPPENDTEXT(std::u16string &text, const TOKENREC &token);
// At a name. Those of built-ins count: a type or a namespace may have its own. At a word: keywords count, too.
inline bool LEXATNAME() { return LEXTOKENCLASS() == TKCLASS_IDENTIFIER || LEXTOKENCLASS() == TKCLASS_BUILTIN; }
inline bool LEXATWORD() { return LEXTOKENCLASS() <= TKCLASS_BUILTIN; }
inline SYMBCHAIN *LEXTOKENCHAIN() { return LEXTOKEN().chain; }
inline DTYPE      LEXTOKENTYPE() { return LEXTOKEN().type; }
inline int        LEXLINE() { return lex->line; }

std::string LEXTAKETEXT(unsigned options = LEXOPT_NONE);  // the text, then advances
bool        LEXACCEPTWORD(std::string_view word, unsigned options = LEXOPT_NONE);
inline bool LEXACCEPTTOKEN(int id, unsigned options = LEXOPT_NONE) {
    if( LEXTOKENID() != id ) return false;
    LEXADVANCE(options);
    return true;
}

// ---- contexts

// A file: push, start, parse, pop; only the module's own file starts the preprocessor.
// A text: LEXENTERTEXT, parse, LEXLEAVETEXT. It goes on at the enclosing line, without directives.
enum LEXCONTEXTKIND : signed char { LEXCONTEXT_TEXT = -1, LEXCONTEXT_FILE };

bool LEXSTACKPUSH();  // false after an error: no context is left, nothing was pushed
void LEXSTACKPOP();
void LEXSTARTCONTEXT(bool nopreprocessor, LEXCONTEXTKIND kind);
void LEXSHUTDOWN();

bool LEXENTERTEXT(std::u16string_view text);
void LEXLEAVETEXT();

// ---- lines

std::string LEXRAWTEXTUNTIL(int endchar = -1);
void        LEXDISCARDLINE();
// The current source line; `marker` gets a "^" under the current token.
std::string LEXLINEWITHCARET(std::string &marker, bool trim);
int         LEXINDENT();         // blanks in front of it
// What a fault leaves, in upper case, from the token on that was scanned last: the rest of the line, without its comment
// and no further than reports show it; or line by line, where `ahead` is 0 at first. False: the text ends.
std::string LEXRESTOFLINE();
bool        LEXREADAHEAD(size_t &ahead, std::string &line);
void        LEXRENEWNAMES();     // names that were scanned ahead mean what they do now
void        LEXSTRIPSUFFIX(unsigned options);

// ---- the preprocessed output (-pp)

void        LEXPPOUTTOKEN();
void        LEXPPOUTTEXT(std::string_view text);
void        LEXPPOUTENDLINE();  // unless nothing stands in the line yet
