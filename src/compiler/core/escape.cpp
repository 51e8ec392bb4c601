// Escape sequences: from the source's form to the marked one, and on to characters or to an assembler.

#include "core/escape.h"

#include "core/env.h"
#include "core/error.h"
#include "core/text.h"

#include <algorithm>

// ---- escape sequences: from the source's form to the marked one

namespace {
// How many digits a number may have after the backslash, and what it may reach
struct ESCAPELIMITS {
    // The largest number of digits read in each base. A further digit is plain text: in a narrow
    // literal \1234 is character 123 and then a 4.
    int      decimal, hex, octal, binary;
    unsigned highest;
};
// With these digit counts hex and binary cannot pass the highest value, but decimal and octal can,
// as \999 does here.
static constexpr ESCAPELIMITS narrowlimits = { 3, 2, 3, 8, 0xff };
static constexpr ESCAPELIMITS widelimits = { 5, 4, 6, 16, 0xffff };

enum : size_t { UNICODE_DIGITS = 4 };  // of \u, and of each half of \U

template<class C>
struct MARKER {
    std::basic_string_view<C> text;
    const ESCAPELIMITS       &limits;
    size_t                    pos = 0;
    std::basic_string<C>      marked = {};
    size_t                    characters = 0;
    bool                      unicode = false;

    bool atend() const { return pos >= text.size(); }

    unsigned readnumber(int base, int digits) {
        unsigned value = 0;
        // Without any digit the value stays 0 and nothing is consumed, so the character after \&h
        // is then read as ordinary text.
        for( ; digits > 0 && !atend() && TXTDIGITVALUE(text[pos]) < base; digits-- ) {
            value = value * unsigned(base) + unsigned(TXTDIGITVALUE(text[pos++]));
        }
        return value;
    }

    // The digit count, then the value in octal
    void addnumber(unsigned value) {
        if( value > limits.highest ) {
            ERRWARNHERE(WARN_LITERAL_NUMBER_TOO_BIG);
            // The literal stays usable after the warning: a narrow \999 goes on as 255, marked as
            // ESC, 3 and the digits 377.
            value = limits.highest;
        }
        // Starts at 1 so that zero gets a digit too. 65 is octal 101 and needs three.
        int digits = 1;
        while( value >> (3 * digits) ) digits++;
        // The count is the raw value 1 to 6, not a digit character. By that the decoders tell a
        // number from an escape's letter.
        marked += C(digits);
        while( digits-- > 0 ) marked += C('0' + (value >> (3 * digits) & 7));
        characters++;
    }

    void addunicode(C letter) {
        unicode = true;
        characters += 2;
        marked += letter;
        // Near the end this copies fewer than four characters, and whether they are hex digits is
        // not checked. decodewide() stops at a half that is too short.
        marked.append(text.substr(pos, UNICODE_DIGITS));
        pos = std::min(pos + UNICODE_DIGITS, text.size());
    }

    void addletter(C letter) {
        marked += letter;
        characters++;
    }

    // Expects that run() has written the ESC and that at least one character is left. The cases
    // add only what follows the ESC.
    void escape() {
        C c = text[pos++];
        switch( c ) {
        case '0': case '1': case '2': case '3': case '4': case '5': case '6': case '7': case '8': case '9':
            // The first digit is part of the number, so it is read again.
            pos--;
            return addnumber(readnumber(10, limits.decimal));
        case 'x': case 'X':
            // If the text ends here, the ESC stays alone at the end of the marked form, where the
            // decoders drop it.
            if( !atend() ) addnumber(readnumber(16, limits.hex));
            return;
        case '&':
            if( atend() ) return;
            switch( c = text[pos++] ) {
            case 'h': case 'H': return addnumber(readnumber(16, limits.hex));
            case 'o': case 'O': return addnumber(readnumber(8, limits.octal));
            case 'b': case 'B': return addnumber(readnumber(2, limits.binary));
            default:            return addletter(c);
            }
        case 'a':
            // Narrow texts get ESC, 1, 7 here. Wide ones keep the letter, and
            // TXTESCAPELETTERCODE() turns it into the same value.
            if( sizeof(C) == 1 ) return addnumber('\a');
            return addletter(c);
        case 'u': return addunicode(c);
        case 'U':
            // \U0001F600 becomes ESC U 0001 ESC U F600. The first ESC comes from run(), the second
            // is written here, and decodewide() counts on this layout.
            addunicode(c);
            marked += C(TXT_ESC);
            return addunicode(c);
        default: return addletter(c);
        }
    }

    void run() {
        marked.reserve(text.size() + text.size() / 4);
        while( !atend() ) {
            C c = text[pos++];
            if( c != '\\' ) {
                if( c == TXT_ESC ) marked += c;  // alone it begins an escape
                addletter(c);
            } else if( !atend() ) {
                // Written only when something follows: a backslash at the very end of the text
                // leaves no trace.
                marked += C(TXT_ESC);
                escape();
            }
        }
    }
};
}

std::string TXTMARKESCAPES(std::string_view text, size_t &characters, bool &unicode) {
    MARKER<char> marker = { text, narrowlimits };
    marker.run();
    characters = marker.characters;
    unicode = marker.unicode;
    // A member is not moved by a plain return, so without the move the text would be copied.
    return std::move(marker.marked);
}

std::u16string TXTMARKESCAPESW(std::u16string_view text, size_t &characters) {
    MARKER<char16_t> marker = { text, widelimits };
    marker.run();
    characters = marker.characters;
    return std::move(marker.marked);
}

// ---- escape sequences: from the marked form to characters

static int TXTESCAPELETTERCODE(int letter) {
    switch( letter ) {
    case 'a': return '\a';
    case 'b': return '\b';
    case 'f': return '\f';
    case 'l': return '\n';
    case 'n': return '\n';
    case 'r': return '\r';
    case 't': return '\t';
    case 'v': return '\v';
    // Covers the quote, the backslash and the doubled ESC, which stand for themselves.
    default:  return letter;
    }
}

// The value of the first four digits
static unsigned TXTHEX4WIDE(std::u16string_view digits) {
    unsigned value = 0;
    for( char16_t digit : digits.substr(0, UNICODE_DIGITS) ) value = value * 16 + TXTDIGITVALUE(digit);
    // Keeps a half within 16 bits whatever the digits were, so that the two halves of \U do not
    // overlap when they are joined.
    return value & 0xffff;
}

// A numeric escape behind its ESC: digit count, then octal digits as far as the text goes
template<class C>
static unsigned readoctal(std::basic_string_view<C> marked, size_t &pos) {
    // `pos` is at the digit count and ends up behind the last digit: 3, 1, 0, 1 gives 65.
    unsigned value = 0;
    for( int digits = int(marked[pos++]); digits > 0 && pos < marked.size(); digits-- )
        value = value * 8 + unsigned(marked[pos++] - '0');
    return value;
}

// Three octal digits hold a byte (377), eleven hold 32 bits. Both limits are below ESC and the
// letters, so a count cannot be taken for either.
enum { MAX_DIGITS = 3, MAX_DIGITS_WIDE = 11 };

std::string TXTDECODEESCAPES(std::string_view marked) {
    std::string text;
    text.reserve(marked.size());
    for( size_t i = 0; i < marked.size(); ) {
        char c = marked[i++];
        if( c != TXT_ESC ) {
            text += c;
        } else if( i < marked.size() ) {
            if( marked[i] >= 1 && marked[i] <= MAX_DIGITS ) text += char(readoctal(marked, i));
            else text += char(TXTESCAPELETTERCODE(marked[i++]));
        }
    }
    return text;
}

template<class C>
static std::basic_string<C> markcharacters(std::basic_string_view<C> text) {
    std::basic_string<C> marked(text);
    // Without an ESC or a zero the marked form is the text itself.
    if( text.find(C(TXT_ESC)) == text.npos && text.find(C(0)) == text.npos ) return marked;
    marked.clear();
    for( const C c : text ) {
        // A zero becomes ESC, 1, '0', so the marked form has no raw zero.
        if( c == 0 ) marked += { TXT_ESC, 1, '0' };
        else if( c == TXT_ESC ) marked += { TXT_ESC, TXT_ESC };
        else marked += c;
    }
    return marked;
}

std::string    TXTMARKCHARACTERS(std::string_view text) { return markcharacters(text); }
std::u16string TXTMARKCHARACTERSW(std::u16string_view text) { return markcharacters(text); }

namespace {
// The characters of a wide literal. A number is one, whatever it is: so is each that WCHR gets.
struct WIDECHARACTERS {
    char32_t       byte;  // TXT_BYTE where bytes are told from characters, else 0
    std::u32string text = {};
    // The last character came from a unit, so `text` is not empty and the next unit may complete a
    // surrogate pair with it. Numbers reset this: they are never joined.
    bool           behindunit = false;

    void addnumber(uint32_t value) {
        text += value <= 0xff ? byte | value : char32_t(value);
        behindunit = false;
    }

    void addunit(char16_t unit) {
        // Only where wide characters have more than two bytes: D83D and DE00 become the single
        // character 1F600. Otherwise both units stay.
        const uint32_t pair = behindunit && !env.wchar2bytes ? TXTPAIRCODE(text.back(), unit) : 0;
        if( pair ) text.back() = char32_t(pair);
        else text += char32_t(unit);
        behindunit = true;
    }

    // \U: in two halves of four digits, the second one behind an ESC "U" of its own.
    void addcodepoint(unsigned high, unsigned low) {
        constexpr unsigned REPLACEMENT = 0xfffd;
        const unsigned code = high << 16 | low;
        std::u16string units;
        // Going through units leaves the choice between one character and a pair to addunit(), as
        // for a pair written directly in the source.
        TXTAPPENDCODEPOINT(units, code <= TXT_LAST_CODE_POINT ? code : REPLACEMENT);
        for( const char16_t unit : units ) addunit(unit);
    }
};
}

static std::u32string decodewide(std::u16string_view marked, char32_t byte) {
    // Leads from the first digit of one half to the first digit of the other, six places on.
    constexpr size_t BEHIND_HALF = UNICODE_DIGITS + 2;  // the digits and the second half's ESC "U"
    WIDECHARACTERS characters = { byte };
    characters.text.reserve(marked.size());
    for( size_t i = 0; i < marked.size(); ) {
        char16_t c = marked[i++];
        if( c != TXT_ESC ) {
            characters.addunit(c);
            continue;
        }
        if( i >= marked.size() ) break;
        if( marked[i] >= 1 && marked[i] <= MAX_DIGITS_WIDE ) {
            characters.addnumber(readoctal(marked, i));
            continue;
        }
        c = marked[i++];
        if( c == 'u' ) {
            // An escape cut short ends the decoding, and what was read before it is kept.
            if( marked.size() - i < UNICODE_DIGITS ) break;
            characters.addunit(char16_t(TXTHEX4WIDE(marked.substr(i))));
            i += UNICODE_DIGITS;
        } else if( c == 'U' ) {
            if( marked.size() - i < BEHIND_HALF + UNICODE_DIGITS ) break;
            characters.addcodepoint(TXTHEX4WIDE(marked.substr(i)), TXTHEX4WIDE(marked.substr(i + BEHIND_HALF)));
            i += BEHIND_HALF + UNICODE_DIGITS;
        } else {
            // Goes in as a number, so it gets the byte mark as well where one is asked for.
            characters.addnumber(uint32_t(TXTESCAPELETTERCODE(c)));
        }
    }
    return std::move(characters.text);
}

std::u32string TXTDECODEESCAPESW(std::u16string_view marked) { return decodewide(marked, 0); }

std::string TXTENCODEBYTES(std::u16string_view marked) {
    if( !TXTISUTF8() ) return {};
    const std::u32string text = decodewide(marked, TXT_BYTE);
    // \0 is the bare mark. A marked value from 1 to 0x7f, such as that of \n, does not count,
    // being the same in UTF-8 as a byte and as a character.
    const auto isbyte = [](char32_t c) { return c == TXT_BYTE || c >= (TXT_BYTE | 0x80); };
    return std::any_of(text.begin(), text.end(), isbyte) ? TXTENCODE(text) : std::string();
}

// ---- escape sequences: to an assembler's strings

static void appendoctal3(std::string &out, unsigned char c) {
    out += '\\';
    // Three digits even for small values: a digit that follows in the text would otherwise be read
    // into the number. 10 gives \012.
    for( int shift = 6; shift >= 0; shift -= 3 ) out += char('0' + (c >> shift & 7));
}

// With the fewest digits
static void appendoctal(std::string &out, unsigned char c) {
    // Short forms do no harm in TXTESCAPEOUTW(), where each number is followed by another
    // backslash or by the end. 10 gives \12.
    out += '\\';
    if( c >= 64 ) out += char('0' + (c >> 6));
    if( c >= 8 ) out += char('0' + (c >> 3 & 7));
    out += char('0' + (c & 7));
}

std::string TXTESCAPEOUT(std::string_view text) {
    std::string out;
    out.reserve(text.size() + 16);
    for( const unsigned char c : text ) {
        if( c < ' ' || c >= 128 ) {
            appendoctal3(out, c);
            continue;
        }
        if( c == '\\' || c == '"' ) out += '\\';
        out += char(c);
    }
    return out;
}

std::string TXTESCAPEOUTW(std::u16string_view marked, int charsize) {
    std::string out;
    for( const char32_t c : TXTDECODEESCAPESW(marked) ) {
        // Lowest byte first: "A" with a `charsize` of 2 gives \101\0. The shift allows no more
        // than 4 bytes.
        for( int byte = 0; byte < charsize; byte++ )
            appendoctal(out, static_cast<unsigned char>(uint32_t(c) >> (8 * byte)));
    }
    return out;
}

template<class C>
static bool hasescape(std::basic_string_view<C> text) {
    static constexpr std::string_view letters = "\"&0123456789U\\abflnrtuv";
    // Adding to `i` rather than subtracting from the size keeps an empty text from wrapping
    // around.
    for( size_t i = 0; i + 1 < text.size(); i++ ) {
        // The test against 128 comes before the cast, which would cut a wide character such as
        // 0x161 down to the letter a.
        if( text[i] == '\\' && text[i + 1] < 128 && letters.find(char(text[i + 1])) != letters.npos ) return true;
    }
    return false;
}

// A path such as C:\new counts, because of its \n.
bool TXTHASESCAPE(std::string_view text) { return hasescape(text); }
bool TXTHASESCAPEW(std::u16string_view text) { return hasescape(text); }
