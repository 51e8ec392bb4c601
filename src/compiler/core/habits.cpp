#include "core/habits.h"

#include "lexer/lex.h"

#include <algorithm>

namespace {
struct SIGNROW {
    int              first, second;  // tokens without a blank between them
    std::string_view note;           // holds, too, where one of them is a slip
};
}

static constexpr SIGNROW passedsigns[] = {  // the error is at the second token
    { TK_EQ, TK_EQ, "one = is enough" },
    { '&',   '&',   "ANDALSO joins conditions, & texts" },
    { '*',   '*',   NOTE_POWER },
    { '+',   '+',   "n += 1 adds 1" },
    { '-',   '-',   "n -= 1 subtracts 1" },
    { '/',   '/',   "' begins a comment, \\ divides whole numbers" },
};
static constexpr SIGNROW comingsigns[] = {  // at the first one, and the second is a character
    { '!', '=', "<> means not equal" },
    { '|', '|', "ORELSE joins conditions" },
    { '/', '/', NOTE_COMMENT },
    { '#', ' ', NOTE_COMMENT },
};

static bool ispassed(const SIGNROW &row) {
    const TOKENREC &token = LEXTOKEN();
    return row.first == lex->previd && row.second == token.id && !token.afterblank;
}

// Nothing is scanned for it: a report marks the token scanned last.
static bool iscoming(const SIGNROW &row) {
    return row.first == LEXTOKEN().id && !lex->ahead && row.second == LEXTHISCHAR();
}

// "5 % 2", and "n%2", where it was read as a suffix
static bool isbehindpercent() {
    const TOKENREC &token = LEXTOKEN();
    const bool isoperand = token.cls == TKCLASS_NUMBER || token.cls == TKCLASS_IDENTIFIER;
    const size_t before = lex->tokenpos - 1;
    return isoperand && !lex->ahead && before < lex->source.size() && lex->source[before] == '%';
}

std::string ERRHABITNOTE() {
    if( LEXTOKEN().id == TK_NONE ) return {};  // not read yet
    for( const SIGNROW &row : passedsigns )
        if( ispassed(row) ) return std::string(row.note);
    for( const SIGNROW &row : comingsigns )
        if( iscoming(row) ) return std::string(row.note);
    return LEXTOKEN().id == '%' || isbehindpercent() ? "MOD gives the remainder" : "";
}

// ---- texts and numbers

// Not s[i]: whoever compares that with "a" means a character. Nor what has names for its values.
static bool isplainnumber(DTYPE type) {
    const DTYPE plain = DTYPEPLAIN(type);
    if( plain == DT_BOOLEAN || plain == DT_ENUM || plain == DT_UBYTE || plain == env.wchartype ) return false;
    return SYMBISNUMBER(type);
}

// "n > 3 ? a : b", "a b": the value goes on, in a way that was not understood.
static bool goeson() {
    const TOKENCLASS cls = LEXTOKENCLASS();
    return cls == TKCLASS_IDENTIFIER || cls == TKCLASS_NUMBER || cls == TKCLASS_STRING || LEXTOKENID() == TOKENID('?');
}

// "if len(text = 3 then": what does not fit may belong behind the bracket.
static bool lacksbracket() {
    std::string marker;
    const std::string line = LEXLINEWITHCARET(marker, true);
    return std::count(line.begin(), line.end(), '(') > std::count(line.begin(), line.end(), ')');
}

std::string ERRVALUENOTE(DTYPE wanted, DTYPE present) {
    if( DTYPEISNONE(wanted) || DTYPEISNONE(present) || goeson() || lacksbracket() ) return {};
    if( isplainnumber(wanted) && SYMBISSTRING(present) ) return "val(...) makes a number of a text";
    if( !SYMBISSTRING(wanted) || !isplainnumber(present) ) return {};
    return std::string(COREISQB() ? "str$" : "str") + "(...) makes a text of a number";
}
