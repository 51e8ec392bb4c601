#include "core/habits.h"

#include "core/text.h"
#include "lexer/lex.h"

// ---- words

static std::string wordnote(const TOKENREC &token) {
    static constexpr struct { std::string_view elsewhere, here; } words[] = {
        { "PRINTLN", "PRINT" }, { "SQRT", "SQR" },
    };
    if( token.cls != TKCLASS_IDENTIFIER || token.chain ) return {};
    const std::string name = TXTUPPERCOPY(token.text);
    for( const auto &row : words )
        if( row.elsewhere == name ) return (token.text + " is ").append(row.here) + " here";
    return {};
}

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

std::string ERRHABITNOTE() {
    const TOKENREC &token = LEXTOKEN();
    const std::string note = wordnote(token);
    return note.empty() ? std::string(signnote(token)) : note;
}
