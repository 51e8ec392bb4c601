// Texts: their store, wide and 8-bit characters, numbers as text, identifiers, splitting and substitution.
//
// Wide texts hold 16-bit characters, whatever the target's own width; only the decoded characters of literals
// (core/escape.h) are the target's.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// ---- texts that live as long as the module: symbols and nodes hold views into this store

std::string_view    TXTKEEP(std::string_view text);  // zero-terminated behind its end
std::u16string_view TXTKEEPW(std::u16string_view text);
char *TXTKEEPROOM(size_t bytes);                     // for a text of the caller's own form
void TXTFORGETALL();

// ---- 8-bit and wide: a character without a form on the other side becomes "?"

std::u16string TXTWIDEN(std::string_view text);
std::string    TXTNARROW(std::u16string_view text);

// ---- the same for the texts of the program

constexpr char32_t TXT_BYTE = 0x80000000;         // and n: no character, but the byte n of an 8-bit text

bool           TXTISUTF8();                       // its 8-bit texts hold all characters; not on Windows
std::string    TXTENCODE(std::u32string_view text);
std::u16string TXTDECODE(std::string_view text);  // also of a literal in its marked form

// ---- Unicode: characters above 0xffff take two places in a wide text

constexpr uint32_t TXT_LAST_ASCII = 0x7f, TXT_LAST_CODE_POINT = 0x10ffff;

void        TXTAPPENDCODEPOINT(std::u16string &text, uint32_t code);
uint32_t    TXTPAIRCODE(uint32_t high, uint32_t low);  // of the two places, or 0 when they are no such character
std::string TXTTOUTF8(std::u16string_view text);

// ---- numbers

std::string TXTHEX4OR8(uint64_t value);  // 4 digits when they are enough, else 8
std::string TXTFLOATBITSHEX(double value, bool isdouble);  // bit pattern; rounded to single when not double
std::string TXTHEXFLOATC99(double value);  // 0x1.8p+1; not for infinities and NaNs

// The whole text is a decimal number. What was read up to the first other character is stored anyway.
bool TXTPARSEINT(std::string_view text, int &value);

// ---- identifiers and quotes

std::string      TXTUPPERCOPY(std::string_view text);  // ASCII letters only
std::string      TXTLOWERCOPY(std::string_view text);
std::string_view TXTTRIM(std::string_view text);       // without the blanks around it
std::string      TXTSANITIZEIDENT(std::string_view text);  // "my-mod.x" gives "myzmodzx"
bool             TXTISIDENTIFIER(std::string_view text);
bool             TXTISMISSPELT(std::string_view written, std::string_view meant);  // a letter or two went wrong
bool             TXTISQUOTED(std::string_view text);
std::string_view TXTUNQUOTE(std::string_view text);

// ---- digits

// Of a digit in any base up to 36; other characters give a value above all of them.
inline int TXTDIGITVALUE(unsigned c) {
    if( c >= '0' && c <= '9' ) return int(c - '0');
    if( c >= 'a' && c <= 'z' ) return int(c - 'a') + 10;
    if( c >= 'A' && c <= 'Z' ) return int(c - 'A') + 10;
    return 99;
}
inline bool TXTISHEXDIGIT(unsigned c) { return TXTDIGITVALUE(c) < 16; }
inline bool TXTISALPHANUMERIC(unsigned c) { return TXTDIGITVALUE(c) < 36; }

// ---- substitution and splitting

std::string    TXTSUBSTALL(std::string_view text, std::string_view from, std::string_view to);
std::u16string TXTSUBSTALLW(std::u16string_view text, std::u16string_view from, std::u16string_view to);
void           TXTSUBSTCHAR(std::string &text, char from, char to);

std::vector<std::string> TXTSPLITBYSEP(std::string_view text, std::string_view separator);
std::vector<std::string> TXTSPLITWORDS(std::string_view text);    // at blanks; tabs belong to words
std::vector<std::string_view> TXTSPLITNAMES(std::string_view text);  // "a = b(1)" gives "a", "b", "1"
std::vector<std::string> TXTSPLITARGLIST(std::string_view text);  // a macro call's, at its own commas
