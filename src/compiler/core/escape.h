// Escape sequences of literals.
//
// Tokens have the source's characters. The texts of literals travel through the compiler in a marked form: the ESC
// character stands where the source had a backslash, followed by the value in octal with its digit count in front, or
// by the escape's letter. An ESC of the text's own is doubled. Each backend takes from that form what its output needs.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

enum : char { TXT_ESC = 27 };

// From a literal's text in the source. `unicode`: it has \u or \U and becomes a wide one; else `characters` counts what
// it will hold.
std::string    TXTMARKESCAPES(std::string_view text, size_t &characters, bool &unicode);
std::u16string TXTMARKESCAPESW(std::u16string_view text, size_t &characters);

// From characters that stand for themselves
std::string    TXTMARKCHARACTERS(std::string_view text);
std::u16string TXTMARKCHARACTERSW(std::u16string_view text);

// The way back, zeros included. Wide characters are the target's: where they have 32 bits, what takes two places in the
// source is one.
std::string    TXTDECODEESCAPES(std::string_view marked);
std::u32string TXTDECODEESCAPESW(std::u16string_view marked);

// What !"\x89PNG\0" holds: where 8-bit texts are in UTF-8, \0 and \x80 to \xFF are bytes in all sources, not
// characters. Empty for a text without such an escape.
std::string    TXTENCODEBYTES(std::u16string_view marked);

// To the inside of an assembler's double-quoted string: from characters that stand for themselves, and from the marked
// form, where each byte becomes a number, `charsize` bytes a character.
std::string TXTESCAPEOUT(std::string_view text);
std::string TXTESCAPEOUTW(std::u16string_view marked, int charsize);

// A plain literal that looks as if escapes were meant
bool TXTHASESCAPE(std::string_view text);
bool TXTHASESCAPEW(std::u16string_view text);

inline bool TXTNEEDSESCAPE(int c, int quote) { return c < 32 || c > 126 || c == '\\' || c == quote; }
