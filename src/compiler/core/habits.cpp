#include "core/habits.h"

#include "lexer/lex.h"

// ---- signs

// The token that was passed last and the current one, without a blank between them
static std::string_view signnote(const TOKENREC &token) {
    static constexpr struct { int last, current; std::string_view note; } signs[] = {
        { TK_EQ, TK_EQ, "= compares" },
    };
    if( token.afterblank ) return {};
    for( const auto &row : signs )
        if( row.last == lex->previd && row.current == token.id ) return row.note;
    return {};
}

std::string ERRHABITNOTE() { return std::string(signnote(LEXTOKEN())); }
