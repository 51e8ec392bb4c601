// Texts: numbers as text, paths, identifiers, escape sequences, splitting and substitution.

#include "core-text.h"

#include "ast.h"
#include "core-error.h"
#include "host/host.h"
#include "list.h"

#include <algorithm>
#include <bit>
#include <cstring>

// ---- the store of texts that live as long as the module

static CHUNKS<char16_t> kept;  // the next text may be a wide one

// The room is counted in 16-bit units so that a wide text can follow a narrow one at an even
// address. An odd number of bytes is rounded up: 5 bytes take 3 units.
char *TXTKEEPROOM(size_t bytes) { return reinterpret_cast<char *>(kept.take((bytes + 1) / sizeof(char16_t))); }

// Copies the text and a zero behind it into the store. The view returned leaves the zero out of
// its size, but its data() can go to whatever wants a C string.
template<class C>
static std::basic_string_view<C> keep(std::basic_string_view<C> text) {
    C *copy = reinterpret_cast<C *>(TXTKEEPROOM((text.size() + 1) * sizeof(C)));
    memcpy(copy, text.data(), text.size() * sizeof(C));
    copy[text.size()] = 0;
    return { copy, text.size() };
}

std::string_view    TXTKEEP(std::string_view text) { return keep(text); }
std::u16string_view TXTKEEPW(std::u16string_view text) { return keep(text); }

// The views that TXTKEEP and TXTKEEPW returned point into this store, so none of them may be used
// after this call.
void TXTFORGETALL() { kept.teardown(); }

// ---- 8-bit and wide

std::u16string TXTWIDEN(std::string_view text) {
    std::u16string wide(text.size(), 0);
    // The cast keeps bytes from 128 up positive: where char is signed, 0xE9 would otherwise become
    // 0xFFE9 instead of 0x00E9.
    for( size_t i = 0; i < text.size(); i++ ) wide[i] = static_cast<unsigned char>(text[i]);
    return wide;
}

std::string TXTNARROW(std::u16string_view text) {
    std::string narrow(text.size(), 0);
    // This goes by 16-bit units, so a character stored as a surrogate pair gives two question
    // marks and the length stays the same.
    for( size_t i = 0; i < text.size(); i++ ) narrow[i] = text[i] < 256 ? char(text[i]) : '?';
    return narrow;
}

// ---- Unicode

enum : uint32_t { HIGH_SURROGATE = 0xd800, LOW_SURROGATE = 0xdc00, BEHIND_SURROGATES = 0xe000, FIRST_PAIR = 0x10000 };

// Code points from 0x10000 up become a surrogate pair: 0x1F600 less 0x10000 is 0xF600, whose upper
// bits give 0xD83D and whose lower ten give 0xDE00. The caller must keep the code at or below
// 0x10FFFF, or the first half leaves its range.
void TXTAPPENDCODEPOINT(std::u16string &text, uint32_t code) {
    if( code < FIRST_PAIR ) {
        text += char16_t(code);
        return;
    }
    text += char16_t(HIGH_SURROGATE + ((code - FIRST_PAIR) >> 10));
    // Subtracting 0x10000 does not touch the lower ten bits, so they can be taken from the code
    // itself.
    text += char16_t(LOW_SURROGATE + (code & 0x3ff));
}

static void appendutf8(std::string &text, uint32_t code) {
    // The lead byte holds the highest bits, each byte behind it six more. 0x20AC has two bytes to
    // follow and comes out as E2 82 AC.
    static constexpr unsigned char lead[] = { 0, 0xc0, 0xe0, 0xf0 };  // by the count of bytes that follow
    int more = code < 0x80 ? 0 : code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
    text += char(lead[more] | code >> (6 * more));
    while( more-- ) text += char(0x80 | (code >> (6 * more) & 0x3f));
}

std::string TXTTOUTF8(std::u16string_view text) {
    std::string bytes;
    for( size_t i = 0; i < text.size(); i++ ) {
        // At the end of the text `next` is 0, which is no low surrogate, so a high one standing
        // last is not paired with anything.
        uint32_t code = text[i], next = i + 1 < text.size() ? text[i + 1] : 0;
        if( code >= HIGH_SURROGATE && code < LOW_SURROGATE && next >= LOW_SURROGATE && next < BEHIND_SURROGATES ) {
            code = FIRST_PAIR + ((code - HIGH_SURROGATE) << 10) + (next - LOW_SURROGATE);
            i++;
        }
        appendutf8(bytes, code);
    }
    return bytes;
}

// ---- numbers

static std::string hexdigits(uint64_t value, int digits) {
    std::string text(size_t(digits), '0');
    // Fills from the right, so short values get zeros in front, and digits of the value beyond the
    // requested count are dropped.
    for( int i = digits; i-- > 0; value >>= 4 ) text[size_t(i)] = "0123456789ABCDEF"[value & 15];
    return text;
}

// 0x1F gives "001F" and 0x12345 gives "00012345".
std::string TXTHEX4OR8(uint64_t value) { return hexdigits(value, value <= 0xffff ? 4 : 8); }

std::string TXTFLOATBITSHEX(double value, bool isdouble) {
    if( isdouble ) return "0x" + hexdigits(std::bit_cast<uint64_t>(value), 16);
    // The value is rounded to single precision before its bits are taken, so 1.0 gives 0x3F800000
    // here and 0x3FF0000000000000 as a double.
    return "0x" + hexdigits(std::bit_cast<uint32_t>(float(value)), 8);
}

// 2.5 gives 0x1.4p+1
std::string TXTHEXFLOATC99(double value) {
    constexpr int BIAS = 1023, MANTISSA_BITS = 52, LOWEST_EXPONENT = -1022;
    uint64_t bits = std::bit_cast<uint64_t>(value);
    uint64_t mantissa = bits & ((uint64_t(1) << MANTISSA_BITS) - 1);
    // The mask removes the sign bit, which the shift leaves above the eleven bits of the exponent.
    // For 2.5 the field is 1024, which gives 1.
    int exponent = int(bits >> MANTISSA_BITS & 0x7ff) - BIAS;

    std::string text = bits >> 63 ? "-0x" : "0x";
    // An exponent field of 0 gives -1023, one below the lowest: the number is zero or subnormal.
    // Zero is written as 0x0p+0, with its sign kept in front.
    if( exponent < LOWEST_EXPONENT && mantissa == 0 ) {
        text += '0';
        exponent = 0;
    } else {
        // Subnormal numbers have no implied leading 1, and their exponent counts as -1022 although
        // the field says one less.
        text += exponent < LOWEST_EXPONENT ? "0." : "1.";
        exponent = std::max(exponent, LOWEST_EXPONENT);
        text += hexdigits(mantissa, MANTISSA_BITS / 4);
        // The point stops the trimming, so the zero in front of it cannot be lost. With a mantissa
        // of 0 the point stays behind: 1.0 gives 0x1.p+0.
        text.erase(text.find_last_not_of('0') + 1);
    }
    text += exponent < 0 ? "p-" : "p+";
    return text + std::to_string(exponent < 0 ? -exponent : exponent);
}

// True only if the whole text is a number with at most a minus in front. An empty text or a lone
// "-" leaves `value` as it was, while "12a" returns false but has already set it to 12.
bool TXTPARSEINT(std::string_view text, int &value) {
    bool negative = text.starts_with('-');
    if( negative ) text.remove_prefix(1);
    if( text.empty() ) return false;

    // Counting in unsigned makes too many digits wrap around, where a signed overflow would be
    // undefined. It also lets -2147483648 through, whose digits alone don't fit an int.
    uint32_t number = 0;
    size_t i = 0;
    while( i < text.size() && text[i] >= '0' && text[i] <= '9' ) number = number * 10 + uint32_t(text[i++] - '0');
    value = int(negative ? 0 - number : number);
    return i == text.size();
}

OPCODE TXTTOKENTORELOP(TOKENID token) {
    switch( token ) {
    case TK_EQ: return OP_EQ;
    case TK_GT: return OP_GT;
    case TK_LT: return OP_LT;
    case TK_NE: return OP_NE;
    case TK_LE: return OP_LE;
    case TK_GE: return OP_GE;
    default:
        // The error is posted, and the caller still gets a valid operator to go on with.
        ERRPOSTTOKEN(ERR_EXPECTED_RELATIONAL_OPERATOR);
        return OP_EQ;
    }
}

// ---- files

bool PATHISREADABLE(std::string_view path) { return HOSTISREADABLE(std::string(path)); }

// A pipe cannot be rewound.
static void putback(FILE *file, std::string_view bytes) {
    // The byte pushed back last is read first, so this runs from the end. Without the cast a 0xFF
    // in a signed char would arrive as EOF, which ungetc refuses.
    for( size_t i = bytes.size(); i > 0; i-- ) ungetc(uint8_t(bytes[i - 1]), file);
}

SOURCEENCODING TXTREADBOM(FILE *file) {
    static const struct {
        SOURCEENCODING   encoding;
        std::string_view mark;
    } marks[] = {
        { ENCODING_UTF32LE, { "\xff\xfe\0\0", 4 } },  // before UTF-16, whose mark it begins with
        { ENCODING_UTF32BE, { "\0\0\xfe\xff", 4 } },
        { ENCODING_UTF8,    "\xef\xbb\xbf" },
        { ENCODING_UTF16LE, "\xff\xfe" },
        { ENCODING_UTF16BE, "\xfe\xff" },
    };
    char bytes[4] = {};
    // The view is only as long as what was read, so the zeros that fill the array cannot pass for
    // part of a mark in a short file.
    const std::string_view start(bytes, fread(bytes, 1, sizeof bytes, file));
    if( ferror(file) ) return ENCODING_NONE;

    for( auto &row : marks ) {
        if( !start.starts_with(row.mark) ) continue;
        // Only the mark is consumed. Of the four bytes read from a file with the UTF-8 mark, the
        // fourth goes back and is the next one read.
        putback(file, start.substr(row.mark.size()));
        return row.encoding;
    }
    putback(file, start);
    return ENCODING_NONE;
}

std::string PATHWORKDIR() { return HOSTWORKDIR(); }

std::string PATHRELATIVETOCWD(std::string_view path) {
    // The separator at the end makes the match stop at a whole folder name: with /work as the
    // current folder, /workshop/a.bas stays as it is.
    std::string folder = HOSTWORKDIR() + HOSTSEPARATOR;
    return std::string(path.starts_with(folder) ? path.substr(folder.size()) : path);
}

// ---- paths

// Where the last component begins
static size_t namepos(std::string_view path) {
    size_t i = path.size();
    while( i > 0 && !HOSTISSEPARATOR(path[i - 1]) ) i--;
    // 0 if there is no separator, the size of the path if it ends with one.
    return i;
}

size_t PATHEXTPOS(std::string_view path) {
    size_t dot = path.rfind('.');
    // A dot in a folder's name does not count: "lib.d/file" has no extension. The size then stands
    // for "none", so that cutting there leaves the whole path. In ".rc" the extension begins at 0.
    return dot != std::string_view::npos && dot >= namepos(path) ? dot : path.size();
}

std::string_view PATHSTRIPEXT(std::string_view path) { return path.substr(0, PATHEXTPOS(path)); }
std::string_view PATHSTRIPDIR(std::string_view path) { return path.substr(namepos(path)); }
std::string_view PATHDIRPART(std::string_view path) { return path.substr(0, namepos(path)); }

std::string PATHEXTLOWER(std::string_view path) {
    size_t dot = PATHEXTPOS(path);
    // The dot is left out: "A.BAS" gives "bas". "a." and "a" both give an empty text.
    return dot < path.size() ? TXTLOWERCOPY(path.substr(dot + 1)) : std::string();
}

std::string_view PATHDROPTRAILSEP(std::string_view path) {
    // Removes one separator at most, so a path that is nothing but a separator becomes empty.
    if( !path.empty() && HOSTISSEPARATOR(path.back()) ) path.remove_suffix(1);
    return path;
}

// No dot is added, so the extension must bring its own: "a.bas" with ".o" gives "a.o".
std::string PATHWITHEXT(std::string_view path, std::string_view extension) { return std::string(PATHSTRIPEXT(path)).append(extension); }

bool PATHISROOTED(std::string_view path) { return HOSTISROOTED(path); }

void PATHSETSEPARATORS(std::string &path, char separator) {
    for( char &c : path ) {
        if( c == '/' || c == '\\' ) c = separator;
    }
}

// ---- identifiers and quotes

static bool isupper(char c) { return c >= 'A' && c <= 'Z'; }
// These tests know ASCII only and don't depend on the locale. Bytes from 128 up are neither
// letters nor digits to them, whether char is signed or not.
static bool islower(char c) { return c >= 'a' && c <= 'z'; }
static bool isdigit(char c) { return c >= '0' && c <= '9'; }
static bool isidentchar(char c) { return isupper(c) || islower(c) || isdigit(c) || c == '_'; }

std::string_view TXTTRIM(std::string_view text) {
    constexpr std::string_view blanks = " \t";
    size_t first = text.find_first_not_of(blanks);
    // Without this return, a text of nothing but blanks would make substr throw, as its start
    // would be npos.
    if( first == text.npos ) return {};
    return text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

std::string TXTUPPERCOPY(std::string_view text) {
    std::string copy(text);
    for( char &c : copy ) {
        if( islower(c) ) c = char(c - ('a' - 'A'));
    }
    return copy;
}

std::string TXTLOWERCOPY(std::string_view text) {
    std::string copy(text);
    for( char &c : copy ) {
        if( isupper(c) ) c = char(c + ('a' - 'A'));
    }
    return copy;
}

std::string TXTSANITIZEIDENT(std::string_view text) {
    std::string copy(text);
    for( char &c : copy ) {
        // One character for one, so the length stays: "my-lib.1" gives "myzlibz1". Different texts
        // can therefore end up the same, and a digit in front stays there.
        if( !isidentchar(c) ) c = 'z';
    }
    return copy;
}

bool TXTISIDENTIFIER(std::string_view text) {
    return !text.empty() && !isdigit(text[0]) && std::all_of(text.begin(), text.end(), isidentchar);
}

bool TXTISQUOTED(std::string_view text) {
    // A single quote character is both front and back of its text; the size test keeps it from
    // counting as a quoted one, which TXTUNQUOTE could not shorten by two.
    return text.size() >= 2 && text.front() == text.back() && (text.front() == '"' || text.front() == '\'');
}

std::string_view TXTUNQUOTE(std::string_view text) { return TXTISQUOTED(text) ? text.substr(1, text.size() - 2) : text; }

// ---- escape sequences: from the source's form to the marked one

// How many digits a number may have after the backslash, and what it may reach
struct ESCAPELIMITS {
    int      decimal, hex, octal, binary;
    unsigned highest;
};
// The digit count alone does not keep decimal numbers in range: three digits reach 999, so
// `highest` is checked as well.
static constexpr ESCAPELIMITS narrowlimits = { 3, 2, 3, 8, 0xff };
static constexpr ESCAPELIMITS widelimits = { 5, 4, 6, 16, 0xffff };

enum : size_t { UNICODE_DIGITS = 4 };  // of \u, and of each half of \U

// Turns backslash sequences into TXT_ESC and what follows it: a letter, a digit count with octal
// digits, or u or U with four digits. "\65" becomes TXT_ESC, a byte of value 3, and "101". `pos`
// is always behind what was consumed, and `characters` counts what the escapes stand for, not the
// size of `marked`.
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
        // Stops at the digit limit or at the first character that is no digit of the base. In a
        // narrow "\1234" the number is 123 and the 4 is an ordinary character. No digits at all
        // give 0.
        for( ; digits > 0 && !atend() && TXTDIGITVALUE(text[pos]) < base; digits-- ) {
            value = value * unsigned(base) + unsigned(TXTDIGITVALUE(text[pos++]));
        }
        return value;
    }

    // The digit count, then the value in octal
    void addnumber(unsigned value) {
        if( value > limits.highest ) {
            ERRWARNHERE(WARN_LITERAL_NUMBER_TOO_BIG);
            value = limits.highest;
        }
        // Finds the fewest octal digits that hold the value, at least one: 65 needs three, as 65
        // >> 6 is 1 and 65 >> 9 is 0.
        int digits = 1;
        while( value >> (3 * digits) ) digits++;
        // The count is stored as a bare value, not as a digit character. Being so small, it tells
        // the decoders a number from a letter.
        marked += C(digits);
        while( digits-- > 0 ) marked += C('0' + (value >> (3 * digits) & 7));
        characters++;
    }

    void addunicode(C letter) {
        unicode = true;
        characters += 2;
        marked += letter;
        // The digits are copied unchecked, and fewer than four if the text ends first;
        // TXTDECODEESCAPESW deals with an incomplete one.
        marked.append(text.substr(pos, UNICODE_DIGITS));
        pos = std::min(pos + UNICODE_DIGITS, text.size());
    }

    void addletter(C letter) {
        marked += letter;
        characters++;
    }

    void escape() {
        // run() has already written the TXT_ESC and made sure that a character follows, so this
        // read needs no test of its own.
        C c = text[pos++];
        switch( c ) {
        case '0': case '1': case '2': case '3': case '4': case '5': case '6': case '7': case '8': case '9':
            // The digit is given back, as it is the first one of the number.
            pos--;
            return addnumber(readnumber(10, limits.decimal));
        case 'x': case 'X':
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
            // TXTESCAPEOUT hands most letters on as they are, so a narrow \a is turned into the
            // number 7 here. A wide one stays a letter, which TXTDECODEESCAPESW looks up.
            if( sizeof(C) == 1 ) return addnumber('\a');
            return addletter(c);
        case 'u': return addunicode(c);
        case 'U':
            // Eight digits are split in two halves, each behind a TXT_ESC and U: \U0001F600 gives
            // U0001 and UF600. The first TXT_ESC comes from run(), the second one is added here.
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
            // A backslash that ends the text is dropped, since nothing follows that it could
            // escape.
            if( c != '\\' ) {
                marked += c;
                characters++;
            } else if( !atend() ) {
                marked += C(TXT_ESC);
                escape();
            }
        }
    }
};

std::string TXTMARKESCAPES(std::string_view text, size_t &characters, bool &unicode) {
    MARKER<char> marker = { text, narrowlimits };
    marker.run();
    characters = marker.characters;
    unicode = marker.unicode;
    // A member of a local object is not moved by a plain return, so without std::move the text
    // would be copied.
    return std::move(marker.marked);
}

std::u16string TXTMARKESCAPESW(std::u16string_view text, size_t &characters) {
    MARKER<char16_t> marker = { text, widelimits };
    marker.run();
    characters = marker.characters;
    return std::move(marker.marked);
}

// ---- escape sequences: from the marked form to characters

int TXTESCAPELETTERCODE(int letter) {
    switch( letter ) {
    case 'a': return '\a';
    case 'b': return '\b';
    case 'f': return '\f';
    case 'l': return '\n';
    case 'n': return '\n';
    case 'r': return '\r';
    case 't': return '\t';
    case 'v': return '\v';
    // Any other character stands for itself, which is how an escaped backslash or quote gets its
    // value.
    default:  return letter;
    }
}

// The value of the first four digits
static unsigned TXTHEX4WIDE(std::u16string_view digits) {
    unsigned value = 0;
    for( char16_t digit : digits.substr(0, UNICODE_DIGITS) ) value = value * 16 + TXTDIGITVALUE(digit);
    // Keeps the result to 16 bits whatever the digits gave, so that appendcodepoint can join two
    // halves without one spilling into the other.
    return value & 0xffff;
}

// A numeric escape behind its ESC: digit count, then octal digits as far as the text goes
template<class C>
static unsigned readoctal(std::basic_string_view<C> marked, size_t &pos) {
    unsigned value = 0;
    // `pos` must stand on the digit count, inside the text. A count of 3 and "101" give 65, and
    // `pos` ends behind the last digit.
    for( int digits = int(marked[pos++]); digits > 0 && pos < marked.size(); digits-- ) value = value * 8 + unsigned(marked[pos++] - '0');
    return value;
}

// The highest first character behind a TXT_ESC that is read as a digit count; above it stands a
// letter. MARKER writes at most three digits for narrow texts (0xff is 377) and six for wide ones
// (0xffff is 177777), so these must not go lower.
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

// \U: one code point in two halves of four digits, the second one behind an ESC "U" of its own.
static void appendcodepoint(std::u16string &text, unsigned high, unsigned low) {
    constexpr unsigned HIGHEST = 0x10ffff, REPLACEMENT = 0xfffd;
    unsigned code = high << 16 | low;
    // A code above 0x10FFFF has no surrogate pair, so the replacement character goes in instead.
    // Halves of 1 and 0xF600 make 0x1F600, which passes.
    TXTAPPENDCODEPOINT(text, code <= HIGHEST ? code : REPLACEMENT);
}

std::u16string TXTDECODEESCAPESW(std::u16string_view marked) {
    constexpr size_t BEHIND_HALF = UNICODE_DIGITS + 2;  // the digits and the second half's ESC "U"
    std::u16string text;
    text.reserve(marked.size());
    for( size_t i = 0; i < marked.size(); ) {
        char16_t c = marked[i++];
        if( c != TXT_ESC ) {
            text += c;
            continue;
        }
        if( i >= marked.size() ) break;
        if( marked[i] >= 1 && marked[i] <= MAX_DIGITS_WIDE ) {
            text += char16_t(readoctal(marked, i));
            continue;
        }
        c = marked[i++];
        if( c == 'u' ) {
            if( marked.size() - i < UNICODE_DIGITS ) break;
            text += char16_t(TXTHEX4WIDE(marked.substr(i)));
            i += UNICODE_DIGITS;
        } else if( c == 'U' ) {
            // Ten characters must be left: four digits, the TXT_ESC and U of the second half, and
            // its four digits. That is why the second half is read at i + 6.
            if( marked.size() - i < BEHIND_HALF + UNICODE_DIGITS ) break;
            appendcodepoint(text, TXTHEX4WIDE(marked.substr(i)), TXTHEX4WIDE(marked.substr(i + BEHIND_HALF)));
            i += BEHIND_HALF + UNICODE_DIGITS;
        } else {
            text += char16_t(TXTESCAPELETTERCODE(c));
        }
    }
    return text;
}

// ---- escape sequences: from the marked form to an assembler's strings

static void appendoctal3(std::string &out, unsigned char c) {
    // Always three digits, the most an assembler reads for one number: a newline gives \012, and a
    // digit in the text behind it stays separate.
    out += '\\';
    for( int shift = 6; shift >= 0; shift -= 3 ) out += char('0' + (c >> shift & 7));
}

// With the fewest digits
static void appendoctal(std::string &out, unsigned char c) {
    out += '\\';
    // 5 gives \5 and 65 gives \101. Leaving out the zeros works only because TXTESCAPEOUTW writes
    // nothing but such numbers, so each one ends at the next backslash or at the end.
    if( c >= 64 ) out += char('0' + (c >> 6));
    if( c >= 8 ) out += char('0' + (c >> 3 & 7));
    out += char('0' + (c & 7));
}

std::string TXTESCAPEOUT(std::string_view marked) {
    std::string out;
    out.reserve(marked.size() + 16);
    for( size_t i = 0; i < marked.size(); ) {
        char c = marked[i++];
        // These are characters of the text itself, not escapes: they need a backslash so that the
        // assembler neither ends the string nor starts an escape.
        if( c == '\\' || c == '"' ) {
            out += '\\';
            out += c;
        } else if( c == TXT_ESC ) {
            if( i >= marked.size() ) {
                out += '\\';
                break;
            }
            c = marked[i++];
            if( c >= 1 && c <= MAX_DIGITS ) {
                // \101"" : the string is closed and opened again, so that no digit can join the number
                out += '\\';
                // The digits are octal already and are copied without being decoded; `c` is their
                // count.
                out.append(marked.substr(i, size_t(c)));
                i = std::min(i + size_t(c), marked.size());
                out += "\"\"";
            } else if( c == 'l' || c == 'v' ) {
                appendoctal3(out, static_cast<unsigned char>(TXTESCAPELETTERCODE(c)));  // assemblers don't know these letters
            } else {
                out += '\\';
                out += c;
            }
        } else if( static_cast<unsigned char>(c) < 32 || static_cast<unsigned char>(c) >= 128 ) {
            appendoctal3(out, static_cast<unsigned char>(c));
        } else {
            out += c;
        }
    }
    return out;
}

std::string TXTESCAPEOUTW(std::u16string_view marked, int charsize) {
    std::string out;
    for( char16_t c : TXTDECODEESCAPESW(marked) ) {
        // The lowest byte goes first, as x86 stores it: an "A" gives \101\0 with two bytes per
        // character and \101\0\0\0 with four.
        for( int byte = 0; byte < charsize; byte++ ) appendoctal(out, static_cast<unsigned char>(uint32_t(c) >> (8 * byte)));
    }
    return out;
}

template<class C>
static bool hasescape(std::basic_string_view<C> text) {
    static constexpr std::string_view letters = "\"&0123456789U\\abflnrtuv";
    for( size_t i = 0; i + 1 < text.size(); i++ ) {
        // The test against 128 comes before the cast to char, which would cut a wide character
        // down to its low byte: 0x0161 would pass for an "a".
        if( text[i] == '\\' && text[i + 1] < 128 && letters.find(char(text[i + 1])) != letters.npos ) return true;
    }
    return false;
}

bool TXTHASESCAPE(std::string_view text) { return hasescape(text); }
bool TXTHASESCAPEW(std::u16string_view text) { return hasescape(text); }

// ---- substitution and splitting

template<class C>
static std::basic_string<C> substitute(std::basic_string_view<C> text, std::basic_string_view<C> from, std::basic_string_view<C> to) {
    std::basic_string<C> result;
    size_t pos = 0, found;
    // The search goes on behind the match, so what was put in is not searched again and replacing
    // "a" by "aa" ends. An empty `from` would be found at the same place forever; the text is
    // returned unchanged instead.
    while( !from.empty() && (found = text.find(from, pos)) != text.npos ) {
        result.append(text.substr(pos, found - pos)).append(to);
        pos = found + from.size();
    }
    return result.append(text.substr(pos));
}

std::string TXTSUBSTALL(std::string_view text, std::string_view from, std::string_view to) { return substitute(text, from, to); }
std::u16string TXTSUBSTALLW(std::u16string_view text, std::u16string_view from, std::u16string_view to) { return substitute(text, from, to); }
void TXTSUBSTCHAR(std::string &text, char from, char to) { std::replace(text.begin(), text.end(), from, to); }

std::vector<std::string> TXTSPLITBYSEP(std::string_view text, std::string_view separator) {
    std::vector<std::string> pieces;
    size_t found;
    // The separator must not be empty: it would be found at 0 each time and nothing would be
    // removed. Neighbouring separators give empty pieces, so "a,,b" makes three, and an empty text
    // makes one empty piece.
    while( (found = text.find(separator)) != text.npos ) {
        pieces.emplace_back(text.substr(0, found));
        text.remove_prefix(found + separator.size());
    }
    pieces.emplace_back(text);
    return pieces;
}

std::vector<std::string> TXTSPLITWORDS(std::string_view text) {
    constexpr std::string_view blanks = " \a";
    std::vector<std::string> words;
    size_t begin = 0;
    while( (begin = text.find_first_not_of(blanks, begin)) != text.npos ) {
        // A word that ends the text has no blank behind it; the minimum turns npos into the size.
        // Since runs of blanks are skipped above, no word is empty.
        size_t end = std::min(text.find_first_of(blanks, begin), text.size());
        words.emplace_back(text.substr(begin, end - begin));
        begin = end;
    }
    return words;
}

// Behind the literal that begins at `pos`, its prefix included, or `pos` when none begins there.
// Only literals with escapes can hold a double quote behind a backslash.
static size_t skipliteral(std::string_view text, size_t pos) {
    size_t i = pos;
    bool escapes = env.escapes;
    // A prefix overrules env.escapes: "!" turns escapes on and "$" turns them off.
    if( text[i] == '!' || text[i] == '$' ) escapes = text[i++] == '!';
    // A "!" or "$" without a quote behind it, as in the name a$, is no literal, so `pos` goes back
    // unchanged.
    if( i >= text.size() || text[i] != '"' ) return pos;

    for( i++; i < text.size(); i++ ) {
        // Steps over the escaped character, so that \" does not end the literal. Two quotes in a
        // row are one inside it, and the test below goes on behind them.
        if( escapes && text[i] == '\\' ) i++;
        else if( text[i] == '"' && text.substr(i + 1, 1) != "\"" ) return i + 1;
        else if( text[i] == '"' ) i++;
    }
    // A literal that is never closed takes the rest of the text, commas included.
    return text.size();
}

// Behind the comment that begins at `pos`, or `pos`. One that begins with an apostrophe takes the rest.
static size_t skipcomment(std::string_view text, size_t pos) {
    if( text[pos] == '\'' ) return text.size();
    if( text.substr(pos, 2) != "/'" ) return pos;
    // The search starts behind the opening two characters; otherwise the apostrophe in /'/ would
    // serve as the beginning and the end at once.
    size_t end = text.find("'/", pos + 2);
    return end == text.npos ? text.size() : end + 2;
}

// Splits at commas outside parentheses, literals and comments: a, f(b,c), "x,y" gives three
// arguments. Blanks in front of the first are dropped, all others stay with their argument. A
// blank text gives none, while a comma at the end gives an empty last one.
std::vector<std::string> TXTSPLITARGLIST(std::string_view text) {
    std::vector<std::string> arguments;
    size_t begin = text.find_first_not_of(" \t");
    if( begin == text.npos ) return arguments;

    int depth = 0;
    for( size_t i = begin; i < text.size(); ) {
        size_t end = skipliteral(text, i);
        if( end == i ) end = skipcomment(text, i);
        // Something was stepped over as a whole. It stays part of the argument, as `begin` does
        // not move.
        if( end != i ) {
            i = end;
            continue;
        }
        char c = text[i++];
        if( c == '(' ) {
            depth++;
        } else if( c == ')' && depth > 0 ) {
            // A closing parenthesis without an opening one is ignored by the test above; a
            // negative depth would keep later commas from splitting.
            depth--;
        } else if( c == ',' && depth == 0 ) {
            // `i` is already behind the comma, so the argument ends at i - 1 and the next one
            // begins at i.
            arguments.emplace_back(text.substr(begin, i - 1 - begin));
            begin = i;
        }
    }
    arguments.emplace_back(text.substr(begin));
    return arguments;
}
