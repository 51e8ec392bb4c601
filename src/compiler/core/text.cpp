// Texts: their store, wide and 8-bit characters, numbers as text, identifiers, splitting and substitution.

#include "core/text.h"

#include "core/env.h"
#include "core/list.h"

#include <algorithm>
#include <bit>
#include <cstring>

// ---- the store of texts that live as long as the module

static CHUNKS<char16_t> kept;  // the next text may be a wide one

// Rounds up to whole 16-bit units: 5 bytes take 3 units. Thus each text begins where a wide one
// may stand.
char *TXTKEEPROOM(size_t bytes) { return reinterpret_cast<char *>(kept.take((bytes + 1) / sizeof(char16_t))); }

template<class C>
static std::basic_string_view<C> keep(std::basic_string_view<C> text) {
    // Room for one character more, the zero behind the text. The view that is returned does not
    // count it.
    C *copy = reinterpret_cast<C *>(TXTKEEPROOM((text.size() + 1) * sizeof(C)));
    memcpy(copy, text.data(), text.size() * sizeof(C));
    copy[text.size()] = 0;
    return { copy, text.size() };
}

std::string_view    TXTKEEP(std::string_view text) { return keep(text); }
std::u16string_view TXTKEEPW(std::u16string_view text) { return keep(text); }

// Ends the life of every view that TXTKEEP and TXTKEEPW gave out, and of the room from
// TXTKEEPROOM.
void TXTFORGETALL() { kept.teardown(); }

// ---- 8-bit and wide

std::u16string TXTWIDEN(std::string_view text) {
    std::u16string wide(text.size(), 0);
    // Without the cast, a signed char 0xe9 would widen to 0xffe9 instead of 0x00e9.
    for( size_t i = 0; i < text.size(); i++ ) wide[i] = static_cast<unsigned char>(text[i]);
    return wide;
}

template<class TEXT>
static std::string narrow(TEXT text) {
    std::string narrow(text.size(), 0);
    // One character for each unit, so the length stays: a surrogate pair in a UTF-16 text becomes
    // two question marks.
    for( size_t i = 0; i < text.size(); i++ ) narrow[i] = text[i] < 256 ? char(text[i]) : '?';
    return narrow;
}

std::string TXTNARROW(std::u16string_view text) { return narrow(text); }

// ---- Unicode

enum : uint32_t { HIGH_SURROGATE = 0xd800, LOW_SURROGATE = 0xdc00, BEHIND_SURROGATES = 0xe000, FIRST_PAIR = 0x10000 };

void TXTAPPENDCODEPOINT(std::u16string &text, uint32_t code) {
    if( code < FIRST_PAIR ) {
        text += char16_t(code);
        return;
    }
    text += char16_t(HIGH_SURROGATE + ((code - FIRST_PAIR) >> 10));
    // The low ten bits need no subtraction, because 0x10000 has none of them set. 0x1f600 gives
    // 0xd83d, from 0xf600 >> 10 = 0x3d, and then 0xde00.
    text += char16_t(LOW_SURROGATE + (code & 0x3ff));
}

uint32_t TXTPAIRCODE(uint32_t high, uint32_t low) {
    const bool ispair = high >= HIGH_SURROGATE && high < LOW_SURROGATE
                        && low >= LOW_SURROGATE && low < BEHIND_SURROGATES;
    // Zero can mean "no pair", since a real pair gives 0x10000 at least.
    return ispair ? FIRST_PAIR + ((high - HIGH_SURROGATE) << 10) + (low - LOW_SURROGATE) : 0;
}

static void appendutf8(std::string &text, uint32_t code) {
    static constexpr unsigned char lead[] = { 0, 0xc0, 0xe0, 0xf0 };  // by the count of bytes that follow
    int more = code < 0x80 ? 0 : code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
    // The lead byte takes the highest bits, and each byte after it the next six. 0xe9 has one byte
    // to follow: 0xc0 | 3 gives C3, then 0x80 | 0x29 gives A9.
    text += char(lead[more] | code >> (6 * more));
    while( more-- ) text += char(0x80 | (code >> (6 * more) & 0x3f));
}

template<class TEXT>
static std::string toutf8(TEXT text) {
    std::string bytes;
    for( size_t i = 0; i < text.size(); i++ ) {
        // The last unit has no partner to look at. A surrogate without its other half is encoded
        // by itself, in three bytes.
        const uint32_t pair = i + 1 < text.size() ? TXTPAIRCODE(text[i], text[i + 1]) : 0;
        // Units from TXT_BYTE on stand for a raw byte, their lowest eight bits, and are put out
        // without encoding.
        if( text[i] >= TXT_BYTE ) bytes += char(text[i]);
        else appendutf8(bytes, pair ? pair : text[i]);
        if( pair ) i++;
    }
    return bytes;
}

std::string TXTTOUTF8(std::u16string_view text) { return toutf8(text); }

// The code point that the bytes begin with, and how many they are. A byte that begins none stands for itself.
static uint32_t decodeutf8(std::string_view text, size_t &size) {
    static constexpr uint32_t least[] = { 0, 0x80, 0x800, 0x10000 };  // by the count of bytes that follow
    const uint32_t first = static_cast<unsigned char>(text[0]);
    // Bytes from 0x80 to 0xbf only continue a sequence; at its beginning they count as single
    // ones, like ASCII.
    const size_t   more = first < 0xc0 ? 0 : first < 0xe0 ? 1 : first < 0xf0 ? 2 : 3;
    size = 1;
    // The size stays 1 on each early return, so that the caller goes on with the very next byte,
    // also when the text ends within a sequence.
    if( more == 0 || text.size() <= more ) return first;
    // Keeps the lead byte's own bits: five, four or three of them for one, two or three bytes that
    // follow.
    uint32_t code = first & (0x3fu >> more);
    for( const char c : text.substr(1, more) ) {
        if( (c & 0xc0) != 0x80 ) return first;
        code = code << 6 | uint32_t(c & 0x3f);
    }
    // Refuses forms longer than needed: C0 80 would give 0, which is less than 0x80. Lead bytes
    // from 0xf8 on were counted as if three followed, and are sorted out here.
    if( first >= 0xf8 || code < least[more] || code > TXT_LAST_CODE_POINT ) return first;
    size = 1 + more;
    return code;
}

bool TXTISUTF8() { return env.targetbits & TARGET_UNIX; }

std::string TXTENCODE(std::u32string_view text) { return TXTISUTF8() ? toutf8(text) : narrow(text); }

std::u16string TXTDECODE(std::string_view text) {
    if( !TXTISUTF8() ) return TXTWIDEN(text);
    std::u16string wide;
    // The size is set by the call before the loop's step uses it, and is 1 at least, so the loop
    // comes to an end.
    for( size_t size; !text.empty(); text.remove_prefix(size) ) TXTAPPENDCODEPOINT(wide, decodeutf8(text, size));
    return wide;
}

// ---- numbers

static std::string hexdigits(uint64_t value, int digits) {
    std::string text(size_t(digits), '0');
    // Fills in from the right; what is left of the value after that many digits is dropped.
    for( int i = digits; i-- > 0; value >>= 4 ) text[size_t(i)] = "0123456789ABCDEF"[value & 15];
    return text;
}

std::string TXTHEX4OR8(uint64_t value) { return hexdigits(value, value <= 0xffff ? 4 : 8); }

std::string TXTFLOATBITSHEX(double value, bool isdouble) {
    if( isdouble ) return "0x" + hexdigits(std::bit_cast<uint64_t>(value), 16);
    // Rounded to single precision first, then its 32 bits are shown: 1.5 gives 0x3FC00000.
    return "0x" + hexdigits(std::bit_cast<uint32_t>(float(value)), 8);
}

// 2.5 gives 0x1.4p+1
std::string TXTHEXFLOATC99(double value) {
    constexpr int BIAS = 1023, MANTISSA_BITS = 52, LOWEST_EXPONENT = -1022;
    uint64_t bits = std::bit_cast<uint64_t>(value);
    uint64_t mantissa = bits & ((uint64_t(1) << MANTISSA_BITS) - 1);
    // The mask cuts off the sign, which stands above the eleven bits of the exponent. A field of
    // 0, for zero and subnormal numbers, gives -1023 and so falls below LOWEST_EXPONENT.
    int exponent = int(bits >> MANTISSA_BITS & 0x7ff) - BIAS;

    std::string text = bits >> 63 ? "-0x" : "0x";
    if( exponent < LOWEST_EXPONENT && mantissa == 0 ) {
        text += '0';
        exponent = 0;
    } else {
        text += exponent < LOWEST_EXPONENT ? "0." : "1.";
        // Subnormal numbers have no leading 1 and share the lowest exponent: the smallest gives
        // 0x0.0000000000001p-1022.
        exponent = std::max(exponent, LOWEST_EXPONENT);
        text += hexdigits(mantissa, MANTISSA_BITS / 4);
        // The search stops at the point at the latest, so 1.0 gives 0x1.p+0 and the digit before
        // the point stays.
        text.erase(text.find_last_not_of('0') + 1);
    }
    text += exponent < 0 ? "p-" : "p+";
    return text + std::to_string(exponent < 0 ? -exponent : exponent);
}

// An empty text or a lone "-" leaves the value as it was. Otherwise it is set even when the result
// is false: "12x" stores 12.
bool TXTPARSEINT(std::string_view text, int &value) {
    bool negative = text.starts_with('-');
    if( negative ) text.remove_prefix(1);
    if( text.empty() ) return false;

    // Unsigned, so that 2147483648 can be built up and negated without a signed overflow:
    // "-2147483648" comes out exact.
    uint32_t number = 0;
    size_t i = 0;
    while( i < text.size() && text[i] >= '0' && text[i] <= '9' ) number = number * 10 + uint32_t(text[i++] - '0');
    value = int(negative ? 0 - number : number);
    return i == text.size();
}

// ---- identifiers and quotes

static bool isupper(char c) { return c >= 'A' && c <= 'Z'; }
static bool islower(char c) { return c >= 'a' && c <= 'z'; }
static bool isdigit(char c) { return c >= '0' && c <= '9'; }
// Plain ranges, independent of the locale: a byte from 0x80 on is no part of an identifier, and
// the case conversions leave it alone.
static bool isidentchar(char c) { return isupper(c) || islower(c) || isdigit(c) || c == '_'; }

std::string_view TXTTRIM(std::string_view text) {
    constexpr std::string_view blanks = " \t";
    size_t first = text.find_first_not_of(blanks);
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
        // The length stays, but different texts can become the same one: "a.b" and "a-b" both give
        // "azb". A digit at the beginning stays too.
        if( !isidentchar(c) ) c = 'z';
    }
    return copy;
}

bool TXTISIDENTIFIER(std::string_view text) {
    return !text.empty() && !isdigit(text[0]) && std::all_of(text.begin(), text.end(), isidentchar);
}

// Two letters have changed places, or one is missing, doubled or, in a longer word, another one.
bool TXTISMISSPELT(std::string_view written, std::string_view meant) {
    constexpr size_t SHORT = 4;
    // What both begin with is cut off; the rest, from the first difference on, decides. Equal
    // texts leave nothing and count as not misspelt.
    const size_t same = size_t(std::mismatch(written.begin(), written.end(), meant.begin(), meant.end()).first
                               - written.begin());
    const std::string_view w = written.substr(same), m = meant.substr(same);
    if( w.size() == m.size() ) {
        // "pritn" for "print" leaves "tn" and "nt": changed places, with equal ends.
        if( w.size() > 1 && w[0] == m[1] && w[1] == m[0] ) return w.substr(2) == m.substr(2);
        // Another letter is let pass only from five letters on, as short words differ by one
        // letter too easily: "prinz" matches "print", but "nexd" does not match "next".
        return meant.size() > SHORT && !w.empty() && w.substr(1) == m.substr(1);
    }
    if( meant.size() < SHORT ) return false;
    // "prnt" for "print" leaves "nt" and "int": the letter i is missing.
    if( w.size() + 1 == m.size() ) return w == m.substr(1);
    // An additional letter must repeat the one before it. "prrint" leaves "rint" against "int",
    // and its r equals the last common letter; "prxint" fails.
    return w.size() == m.size() + 1 && same > 0 && w[0] == written[same - 1] && w.substr(1) == m;
}

bool TXTISQUOTED(std::string_view text) {
    // The length is checked first, else a single quote character would be both the beginning and
    // the end.
    return text.size() >= 2 && text.front() == text.back() && (text.front() == '"' || text.front() == '\'');
}

std::string_view TXTUNQUOTE(std::string_view text) {
    return TXTISQUOTED(text) ? text.substr(1, text.size() - 2) : text;
}

// ---- substitution and splitting

template<class C>
static std::basic_string<C> substitute(std::basic_string_view<C> text, std::basic_string_view<C> from,
                                       std::basic_string_view<C> to) {
    std::basic_string<C> result;
    size_t pos = 0, found;
    // An empty text would be found at the same place forever. The search goes on behind each find
    // and never looks at what was put in: "aa" to "b" turns "aaa" into "ba".
    while( !from.empty() && (found = text.find(from, pos)) != text.npos ) {
        result.append(text.substr(pos, found - pos)).append(to);
        pos = found + from.size();
    }
    return result.append(text.substr(pos));
}

std::string TXTSUBSTALL(std::string_view text, std::string_view from, std::string_view to) {
    return substitute(text, from, to);
}
std::u16string TXTSUBSTALLW(std::u16string_view text, std::u16string_view from, std::u16string_view to) {
    return substitute(text, from, to);
}
void TXTSUBSTCHAR(std::string &text, char from, char to) { std::replace(text.begin(), text.end(), from, to); }

std::vector<std::string> TXTSPLITBYSEP(std::string_view text, std::string_view separator) {
    std::vector<std::string> pieces;
    size_t found;
    // The separator must not be empty: it would be found at 0 each time, and nothing would be
    // removed.
    while( (found = text.find(separator)) != text.npos ) {
        pieces.emplace_back(text.substr(0, found));
        text.remove_prefix(found + separator.size());
    }
    // The rest is a piece even when empty: "a,,b" gives three pieces, and an empty text gives one.
    pieces.emplace_back(text);
    return pieces;
}

std::vector<std::string> TXTSPLITWORDS(std::string_view text) {
    constexpr std::string_view blanks = " \a";
    std::vector<std::string> words;
    size_t begin = 0;
    while( (begin = text.find_first_not_of(blanks, begin)) != text.npos ) {
        // The last word has no blank behind it; the minimum turns npos into the text's end, where
        // the next search finds nothing.
        size_t end = std::min(text.find_first_of(blanks, begin), text.size());
        words.emplace_back(text.substr(begin, end - begin));
        begin = end;
    }
    return words;
}

std::vector<std::string_view> TXTSPLITNAMES(std::string_view text) {
    std::vector<std::string_view> names;
    for( auto from = text.begin(), to = from; from != text.end(); from = to ) {
        from = std::find_if(from, text.end(), isidentchar);
        to = std::find_if_not(from, text.end(), isidentchar);
        // The names are views into the text, which must outlive them. When no more names follow,
        // both iterators are at the end and nothing is added.
        if( from != to ) names.emplace_back(from, to);
    }
    return names;
}

// Behind the literal that begins at `pos`, its prefix included, or `pos` when none begins there.
// Only literals with escapes can hold a double quote behind a backslash.
static size_t skipliteral(std::string_view text, size_t pos) {
    size_t i = pos;
    bool escapes = env.escapes;
    // The prefix overrules the setting: "!" turns escapes on, "$" turns them off. Without a quote
    // right behind it, it is no prefix, and the next line gives `pos` back.
    if( text[i] == '!' || text[i] == '$' ) escapes = text[i++] == '!';
    if( i >= text.size() || text[i] != '"' ) return pos;

    for( i++; i < text.size(); i++ ) {
        // Steps over the escaped character as well, so \" does not end the literal. Otherwise a
        // doubled quote stands for one and the literal goes on.
        if( escapes && text[i] == '\\' ) i++;
        else if( text[i] == '"' && text.substr(i + 1, 1) != "\"" ) return i + 1;
        else if( text[i] == '"' ) i++;
    }
    // A literal that is not closed takes the rest of the text.
    return text.size();
}

// Behind the comment that begins at `pos`, or `pos`. One that begins with an apostrophe takes the rest.
static size_t skipcomment(std::string_view text, size_t pos) {
    if( text[pos] == '\'' ) return text.size();
    if( text.substr(pos, 2) != "/'" ) return pos;
    // The search begins behind both opening signs, else the apostrophe in "/'/" would open and
    // close the comment at once. Comments do not nest here.
    size_t end = text.find("'/", pos + 2);
    return end == text.npos ? text.size() : end + 2;
}

std::vector<std::string> TXTSPLITARGLIST(std::string_view text) {
    std::vector<std::string> arguments;
    // A blank text has no arguments. Only blanks before the first one are dropped; later ones keep
    // theirs.
    size_t begin = text.find_first_not_of(" \t");
    if( begin == text.npos ) return arguments;

    int depth = 0;
    for( size_t i = begin; i < text.size(); ) {
        // Literals and comments are stepped over whole, so their commas and parentheses do not
        // count, but they remain part of the argument. Thus a, f(b, c), "x,y" gives three
        // arguments.
        size_t end = skipliteral(text, i);
        if( end == i ) end = skipcomment(text, i);
        if( end != i ) {
            i = end;
            continue;
        }
        char c = text[i++];
        if( c == '(' ) {
            depth++;
        } else if( c == ')' && depth > 0 ) {
            depth--;
        } else if( c == ',' && depth == 0 ) {
            // The index is already behind the comma, hence the - 1.
            arguments.emplace_back(text.substr(begin, i - 1 - begin));
            begin = i;
        }
    }
    // Also added when nothing follows the last comma: "a," gives "a" and an empty argument.
    arguments.emplace_back(text.substr(begin));
    return arguments;
}
