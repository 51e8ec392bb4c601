// Escape sequences of literals.
//
// Literals with escapes travel through the compiler in a marked form: the ESC character stands where
// the source had a backslash, followed by the value in octal with its digit count in front, or by the
// escape's letter. TXTMARKESCAPES makes that form; each backend takes from it what its output needs.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

enum : char { TXT_ESC = 27 };

// `characters` counts what the literal will hold; `unicode`: it has \u or \U and becomes a wide one.
std::string    TXTMARKESCAPES(std::string_view text, size_t &characters, bool &unicode);
std::u16string TXTMARKESCAPESW(std::u16string_view text, size_t &characters);

// From the marked form to the characters themselves, zeros included. Wide ones are the target's: where they have
// 32 bits, what takes two places in the source is one.
std::string    TXTDECODEESCAPES(std::string_view marked);
std::u32string TXTDECODEESCAPESW(std::u16string_view marked);
// The way back
std::string    TXTMARKCHARACTERS(std::string_view text);

// From the marked form to the inside of an assembler's double-quoted string. The wide one writes each
// byte as a number, `charsize` bytes a character.
std::string TXTESCAPEOUT(std::string_view marked);
std::string TXTESCAPEOUTW(std::u16string_view marked, int charsize);

// A plain literal that looks as if escapes were meant
bool TXTHASESCAPE(std::string_view text);
bool TXTHASESCAPEW(std::u16string_view text);

inline bool TXTNEEDSESCAPE(int c, int quote) { return c < 32 || c > 126 || c == '\\' || c == quote; }
