// The scanner: one pass over the characters of a token, straight into its record.
//
// A name that turns out to be a macro puts the macro's text in front of the input, and scanning starts
// over. Nothing here may touch the ring of tokens: macros are expanded in the middle of a scan.

#include "lexer/scan.h"

#include "core/error.h"
#include "core/text.h"
#include "preprocessor/macro.h"
#include "symbols/lookup.h"
#include "symbols/type.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>

// Turns the characters of the current context `lex` into one TOKENREC per call of LEXSCANTOKEN,
// which looks at the first character and hands over to the reader for names, numbers, strings,
// blanks, DATA items or single characters. The readers go forward through LEXTHISCHAR and
// LEXDROPCHAR, so a token may begin in a macro's text and go on behind it. The shortcuts that move
// `lex->pos` themselves stay in front of a text's closing zero and are off while the listing wants
// its characters. The option bits decide whether a name is looked up, a suffix is split off and
// quotes are kept. LEXDECODE is the step before: it turns a source's bytes into the 16-bit units
// scanned here.
static constexpr size_t MAX_NAME   = 128;
static constexpr size_t MAX_STRING = 1024;
static constexpr size_t SINGLE_DIGITS = 7;   // a longer literal is a DOUBLE
static constexpr int    UNKNOWN_WIDE = 127;  // a character that no token begins with

// A zero is not found, since the view leaves out the literal's terminator. Loops that must stop at
// the end of the input test for it separately.
static constexpr bool isanyof(char16_t c, std::u16string_view set) { return set.find(c) != set.npos; }
static constexpr bool isdigit(char16_t c) { return c >= '0' && c <= '9'; }
static constexpr bool isnamestart(char16_t c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_'; }

// The characters of names in upper case, and 0 for all others
static constexpr auto namechars = [] {
    std::array<char, 128> table{};
    for( char16_t c = 0; c < table.size(); c++ )
        if( isnamestart(c) || isdigit(c) ) table[c] = char(c >= 'a' && c <= 'z' ? c - 'a' + 'A' : c);
    return table;
}();
// The bounds check comes first because a unit can be as high as 0xFFFF. Whatever lies beyond ASCII
// gives 0 and so ends a name.
static inline char uppernamechar(char16_t c) { return c < namechars.size() ? namechars[c] : char(0); }
static inline bool isnamechar(char16_t c) { return uppernamechar(c) != 0; }

static void settoken(TOKENREC &token, int id, TOKENCLASS cls, DTYPE type = DT_NONE) {
    token.id = TOKENID(id);
    token.cls = cls;
    token.type = type;
}

// ---- decoding

static int continuationbytes(unsigned char lead) {
    // The lead's range tells the count: 0xC3 gives 1, 0xE2 gives 2, 0xF0 gives 3. The forms with 4
    // and 5 are accepted, too.
    return lead < 0xc0 ? 0 : lead < 0xe0 ? 1 : lead < 0xf0 ? 2 : lead < 0xf8 ? 3 : lead < 0xfc ? 4 : 5;
}

// Malformed sequences give whatever the arithmetic gives: the text stays readable around them.
static void decodeutf8(std::string_view bytes, std::u16string &units) {
    // what the marks of lead and continuation bytes add up to, by the count of the latter
    static constexpr uint32_t marks[] = { 0, 0x3080, 0xe2080, 0x3c82080, 0xfa082080, 0x82082080 };

    for( size_t i = 0; i < bytes.size(); ) {
        unsigned char lead = bytes[i++];
        // ASCII passes unchanged, and so does a stray continuation byte such as 0xA9, which
        // becomes a unit of its own.
        if( lead < 0xc0 ) {
            units += char16_t(lead);
            continue;
        }
        size_t more = continuationbytes(lead);
        // A sequence cut off by the end of the text is dropped; what was decoded before it stays.
        if( i + more > bytes.size() ) return;
        uint32_t code = lead;
        // The mark bits are added in along with the payload and taken off in one subtraction. For
        // C3 A9: (0xC3 << 6) + 0xA9 = 0x3169, less 0x3080 is 0xE9. The sums for long sequences
        // wrap in 32 bits, which the table's entries allow for.
        for( size_t k = 0; k < more; k++ ) code = (code << 6) + static_cast<unsigned char>(bytes[i++]);
        TXTAPPENDCODEPOINT(units, code - marks[more]);
    }
}

template<int size, bool bigendian>
static void decodeunits(std::string_view bytes, std::u16string &units) {
    // Bytes at the end that do not fill a whole unit are ignored.
    for( size_t i = 0; i + size <= bytes.size(); i += size ) {
        uint32_t code = 0;
        for( int k = 0; k < size; k++ ) {
            // The most significant byte must come first into `code`. In little-endian order the
            // index runs backwards: 41 00 is read as 00, then 41, and gives 0x0041.
            unsigned char byte = bytes[i + (bigendian ? k : size - 1 - k)];
            code = code << 8 | byte;
        }
        // 16-bit units are copied as they are, so surrogate pairs stay pairs. A 32-bit code may
        // need two units and takes the way through TXTAPPENDCODEPOINT.
        if constexpr( size == 2 ) units += char16_t(code);
        else TXTAPPENDCODEPOINT(units, code);
    }
}

// Appends to `units` and leaves what is already there.
void LEXDECODE(std::string_view bytes, SOURCEENCODING encoding, std::u16string &units) {
    const size_t start = units.size();
    // The comparisons depend on the order of the enumeration: the 32-bit encodings come behind the
    // 16-bit ones, and those behind the 8-bit ones. The size is an estimate that spares
    // reallocations.
    units.reserve(start + bytes.size() / (encoding >= ENCODING_UTF32LE ? 4 : encoding >= ENCODING_UTF16LE ? 2 : 1));
    switch( encoding ) {
    // Each byte becomes the unit of the same value, so a later cast to char gives the source's
    // byte back. Without the cast to unsigned char a signed 0xE9 would widen to 0xFFE9.
    case ENCODING_NONE:    units.resize(start + bytes.size());
                           for( size_t i = 0; i < bytes.size(); i++ )
                               units[start + i] = static_cast<unsigned char>(bytes[i]);
                           break;
    case ENCODING_UTF8:    decodeutf8(bytes, units); break;
    case ENCODING_UTF16LE: decodeunits<2, false>(bytes, units); break;
    case ENCODING_UTF16BE: decodeunits<2, true>(bytes, units); break;
    case ENCODING_UTF32LE: decodeunits<4, false>(bytes, units); break;
    case ENCODING_UTF32BE: decodeunits<4, true>(bytes, units); break;
    }
}

// ---- names

namespace {
// A name while it is read: as it is written, and as the symbol tables hold it
struct READNAME {
    // Neither array ends in a zero; `length` bounds both. `code` is the hash of the upper-case
    // form, built up with each character so that the look-up needs no second pass.
    char     written[MAX_NAME], upper[MAX_NAME];
    size_t   length = 0;
    uint32_t code = 0;

    // The caller must have checked that there is room.
    void add(char16_t c) {
        written[length] = char(c);
        upper[length] = SYMBUPPERCHAR(char(c));
        code = HASHADDTOCODE(code, upper[length]);
        length++;
    }
    // All of it, if its end shows: behind the end of a macro's text it may go on.
    bool readwhole() {
        // The listing collects its characters in LEXDROPCHAR, which this shortcut goes round.
        if( lex->listsource ) return false;
        const char16_t *from = lex->pos;
        size_t   to = 0;
        uint32_t sum = 0;
        for( char c; to < MAX_NAME && (c = uppernamechar(from[to])); to++ ) {
            written[to] = char(from[to]);
            upper[to] = c;
            sum = HASHADDTOCODE(sum, c);
        }
        // On failure `lex->pos`, `length` and `code` are as before, so readbychars can start again
        // from the first character. A name that fills the buffer goes that way too, as it may be
        // longer and need the warning.
        if( to == MAX_NAME || !from[to] ) return false;
        lex->pos = from + to;
        length = to;
        code = sum;
        return true;
    }
    // The key refers to `upper` in this object and must not outlive it.
    NAMEKEY key() const { return { { upper, length }, code }; }
};
}

// The first character is taken whatever it is.
static void readbychars(READNAME &name, size_t room, unsigned options) {
    // Characters beyond `room` are passed over but not stored, so the rest of an overlong name
    // does not turn into a token of its own. The warning comes once per name.
    bool warned = false;
    char16_t c = LEXTHISCHAR();
    do {
        if( name.length < room ) {
            name.add(c);
        } else if( !warned && !(options & LEXOPT_QUIET) ) {
            ERRWARNHERE(WARN_IDENTIFIER_TOO_BIG);
            warned = true;
        }
        LEXDROPCHAR();
        c = LEXTHISCHAR();
    } while( isnamechar(c) || (c == '.' && (options & LEXOPT_DOTTED)) );
}

static bool takesfilenumber(TOKENID keyword) {
    switch( keyword ) {
    case KW_AS: case KW_CLOSE: case KW_GET: case KW_INPUT: case KW_LOCK: case KW_PRINT: case KW_PUT: case KW_SEEK:
    case KW_UNLOCK: case KW_WIDTH: case KW_WRITE:
        return true;
    default:
        return false;
    }
}

// Behind a keyword a suffix can be the start of what follows: PRINT#1, PRINT#(n), AND&H0F, PRINT!"\t".
static bool beginsoperand(char16_t suffix, const std::string &word) {
    // Runs before the name itself has been looked up, so it does its own look-up into locals and
    // leaves the token alone. True means that the character stays in the input.
    constexpr std::u16string_view RADIXLETTERS = u"HhOoBb";
    const char16_t next = LEXPEEKCHAR1();
    switch( suffix ) {
    case '&':
        // In "x& + 1" the character behind is neither a digit nor a radix letter, so the "&" is a
        // suffix whatever the word is, and no look-up is needed.
        if( !isdigit(next) && RADIXLETTERS.find(next) == RADIXLETTERS.npos ) return false;
        break;
    case '!': case '$':
        if( next != '"' ) return false;
        break;
    case '#':
        break;
    default:
        return false;
    }
    TOKENID id;
    TOKENCLASS cls;
    SYMBLOOKUP(word, id, cls);
    // In PRINT#(n) the "(" cannot tell, so the keyword must be one that takes a file number. With
    // a name character behind, as in PRINT#1, any word that does not come back as TK_ID will do.
    if( suffix == '#' && !isnamechar(next) ) return takesfilenumber(id);
    return id != TK_ID;
}

static void readtypesuffix(TOKENREC &token, char16_t c) {
    DTYPE type;
    switch( c ) {
    case '%': type = env.literals.integer; break;
    case '&': type = DT_LONG; break;
    case '!': type = DT_SINGLE; break;
    case '$': type = DT_STRING; break;
    case '#':
        // "##" is left whole in the input: in a##b the name must not take the first "#" as its
        // suffix.
        if( LEXPEEKCHAR1() == '#' ) return;
        type = DT_DOUBLE;
        break;
    default:
        return;
    }
    // Neither type nor suffix has been set yet, so the token stays a plain name here.
    if( beginsoperand(c, token.text) ) return;
    token.type = type;
    token.suffix = char(c);
    LEXDROPCHAR();
}

static inline void readnamesuffix(TOKENREC &token, unsigned options) {
    token.type = DT_NONE;
    token.suffix = 0;
    const char16_t c = LEXTHISCHAR();
    // The suffix characters lie between "!" and "&", so one range check spares most names the
    // switch. In verbatim text the suffix stays behind as a character of its own.
    if( c > ' ' && c <= '&' && !(options & LEXOPT_VERBATIM) ) readtypesuffix(token, c);
}

static bool hasudtvariable(SYMBCHAIN *chain) {
    // Two lists are walked: the links of the chain, and behind each the symbols joined by
    // `hashnext`. One variable of a structure type anywhere in them is enough to make the period a
    // member access.
    for( ; chain; chain = chain->next )
        for( SYMBOLREC *sym = chain->sym; sym; sym = sym->hashnext )
            if( sym->kind == SYMB_VAR && DTYPEPLAIN(sym->type) == DT_STRUCT ) return true;
    return false;
}

// Where periods are part of names, "a.b" is one name unless "a" is a namespace or a variable with members.
static void readdottedname(TOKENREC &token, unsigned options) {
    if( LEXTHISCHAR() != '.' ) return;
    if( token.chain && (token.chain->sym->kind == SYMB_NAMESPACE || hasudtvariable(token.chain)) ) return;

    // The first part's length is kept so that the name can still be taken apart: "a.b" gives 1.
    token.dotpos = int(token.text.size());
    READNAME rest;
    // The period is the current character and goes in as the first one of `rest`. Both parts share
    // the limit of MAX_NAME, so the room is what the first part has left over.
    readbychars(rest, MAX_NAME - token.text.size(), options | LEXOPT_DOTTED);
    token.text.append(rest.written, rest.length);
    // A suffix belongs to the whole name, so type and suffix are set anew, and the look-up below
    // replaces the chain, id and class of the first part.
    readnamesuffix(token, options);
    token.chain = SYMBLOOKUP(token.text, token.id, token.cls);
}

static void lookupdirective(TOKENREC &token) {
    // A name that is no directive stays an ordinary identifier with the type of its suffix.
    settoken(token, TK_ID, TKCLASS_IDENTIFIER, token.type);
    token.chain = lex->directivens ? SYMBLOOKUPAT(lex->directivens, token.text) : nullptr;
    if( !token.chain ) return;
    token.id = token.chain->sym->keyword.id;
    token.cls = token.chain->sym->keyword.cls;
}

// False when the name was a macro, whose text is read next.
static bool readidentifier(TOKENREC &token, unsigned options) {
    // Both must be taken before the name is read: dropping the last character of a macro's text
    // can end that text, and then `lex` would tell the surroundings of the text outside it.
    // PPSTARTEXPANSION needs those in which the name began.
    SYMBOLREC *active = lex->activedefine;
    int level = LEXTEXTLEVEL();
    READNAME name;
    if( !name.readwhole() ) readbychars(name, MAX_NAME, options);
    token.text.append(name.written, name.length);
    readnamesuffix(token, options);

    if( options & LEXOPT_DIRECTIVE ) {
        lookupdirective(token);
        return true;
    }
    // No look-up here: `chain` stays null, and a macro's name is not expanded.
    if( options & LEXOPT_NOKEYWORD ) {
        settoken(token, TK_ID, TKCLASS_IDENTIFIER, token.type);
        return true;
    }

    token.chain = SYMBLOOKUP(name.key(), token.id, token.cls);
    if( options & LEXOPT_NODEFINE ) return true;
    // When no expansion starts, the macro's name goes on as an identifier. Otherwise the token's
    // record holds a half-done name, which LEXSCANTOKEN clears before it scans on.
    if( token.chain && token.chain->sym->kind == SYMB_DEFINE && PPSTARTEXPANSION(token.chain->sym, active, level) )
        return false;
    if( CORELANGHAS(LANG_PERIODS) && !(options & LEXOPT_NODOTS) ) readdottedname(token, options);
    return true;
}

// ---- numbers

namespace {
struct NUMBER {
    TOKENREC &token;
    unsigned  options;
    uint64_t  value = 0;
    bool      beyondinteger = false;  // its digits are too many, unless it turns out to be a real
    bool      overflow = false;       // reported, if reports are wanted

    bool has(unsigned bits) const { return (options & bits) != 0; }

    // `overflow` is set even where warnings are off, since readradix uses it to stop storing
    // digits. It also holds the warning to one per literal.
    void toobig() {
        if( !overflow && !has(LEXOPT_QUIET) ) ERRWARNHERE(WARN_LITERAL_NUMBER_TOO_BIG);
        overflow = true;
    }
    void store(char16_t c) { token.text += char(c); }

    void takesuffix() {
        // The field has room for three characters and a zero, as "ULL" needs. The character is
        // passed in any case.
        size_t length = strlen(token.numsuffix);
        if( length + 1 < sizeof token.numsuffix ) {
            token.numsuffix[length] = char(LEXTHISCHAR());
            token.numsuffix[length + 1] = 0;
        }
        LEXDROPCHAR();
    }
};
}

// The literal's class grows with the digits that it really has.
static void classifydecimal(NUMBER &n, uint64_t before) {
    // The count of digits picks the few lengths where the class can change, so most digits need no
    // comparison. The type starts as DT_SHORT: 32767 keeps it, 32768 makes it DT_LONG, 2147483648
    // DT_ULONG and 4294967296 DT_LONGINT. It relies on leading zeros having been skipped.
    DTYPE &type = n.token.type;
    switch( n.token.text.size() ) {
    case 5:  if( n.value > INT16_MAX ) type = DT_LONG; break;
    case 6:  type = DT_LONG; break;
    case 10: if( n.value > UINT32_MAX ) type = DT_LONGINT;
             else if( n.value > INT32_MAX ) type = DT_ULONG;
             break;
    case 11: type = DT_LONGINT; break;
    case 19: if( n.value > INT64_MAX ) type = DT_ULONGINT; break;
    // Twenty digits without a leading zero are at least 10^19, which is above INT64_MAX, so a
    // smaller value shows that the sum wrapped: 18446744073709551616 comes out as 0. The check of
    // `before` catches the wraps in the multiplication.
    case 20: type = DT_ULONGINT;
             n.beyondinteger = before > UINT64_MAX / 10 || n.value <= INT64_MAX;
             break;
    case 21: n.beyondinteger = true; break;
    default: break;
    }
}

static void readdigits(NUMBER &n) {
    for( ; isdigit(LEXTHISCHAR()); LEXDROPCHAR() ) n.store(LEXTHISCHAR());
}

static bool isexponent(char16_t c) { return c == 'D' || c == 'd' || c == 'E' || c == 'e'; }

static void readexponent(NUMBER &n) {
    char16_t c = LEXTHISCHAR();
    if( !isexponent(c) ) return;
    // D asks for a DOUBLE, while E leaves the type that the mantissa has given.
    if( c == 'D' || c == 'd' ) n.token.type = DT_DOUBLE;
    n.store(c);
    LEXDROPCHAR();
    if( c = LEXTHISCHAR(); c == '+' || c == '-' ) {
        n.store(c);
        LEXDROPCHAR();
    }
    readdigits(n);
}

static void readfloatsuffix(NUMBER &n) {
    TOKENREC &token = n.token;
    switch( LEXTHISCHAR() ) {
    case 'F': case 'f':
        // The type is set even where the letter stays in the input because letter suffixes are off
        // or the text is verbatim. It overrides a DOUBLE that came from many digits.
        token.type = DT_SINGLE;
        if( !n.has(LEXOPT_VERBATIM | LEXOPT_NOLETTERSUFFIX) ) n.takesuffix();
        break;
    case '!':
        token.type = DT_SINGLE;
        if( !n.has(LEXOPT_VERBATIM) ) n.takesuffix();
        break;
    case '#':
        token.type = DT_DOUBLE;
        if( !n.has(LEXOPT_VERBATIM) ) n.takesuffix();
        break;
    default:
        break;
    }
}

// From behind the period, or from the exponent on
static void readfraction(NUMBER &n) {
    TOKENREC &token = n.token;
    token.type = env.literals.floating;
    readdigits(n);
    // Counted before the exponent is stored, or its letter and digits would count as precision.
    // 1.234567 has 7 digits and keeps the default type, 12.345678 has 8 and is a DOUBLE. For
    // 0.1234567 the zero in front is taken off, which leaves 7.
    size_t mantissa = token.text.size() - size_t(std::count(token.text.begin(), token.text.end(), '.'));
    if( token.text.starts_with("0.") ) mantissa--;  // 0.5 is .5
    if( mantissa > SINGLE_DIGITS ) token.type = DT_DOUBLE;
    readexponent(n);
    readfloatsuffix(n);
}

static void readdecimal(NUMBER &n) {
    TOKENREC &token = n.token;
    bool keepszeros = n.has(LEXOPT_QUIET | LEXOPT_VERBATIM);
    for( char16_t c = LEXTHISCHAR(); isdigit(c); LEXDROPCHAR(), c = LEXTHISCHAR() ) {
        // 007 is stored as 7, so that the count of digits tells the size. Of 000 nothing is left,
        // and the line behind the loop puts one 0 back.
        if( c == '0' && token.text.empty() && !keepszeros ) continue;
        uint64_t before = n.value;
        n.store(c);
        // This may wrap. That does no harm to a real such as 123456789012345678901.5, whose text
        // is what counts; for integers classifydecimal notes it in `beyondinteger`.
        n.value = n.value * 10 + (c - '0');
        if( !n.has(LEXOPT_VERBATIM) ) classifydecimal(n, before);
    }
    if( token.text.empty() ) n.store('0');

    char16_t c = LEXTHISCHAR();
    if( c == '.' ) {
        n.store(c);
        LEXDROPCHAR();
        readfraction(n);
    } else if( isexponent(c) ) {
        // Without a period readfraction finds no further digits, but it still chooses the type by
        // the digits read so far and takes the exponent.
        readfraction(n);
    }
}

// &H1F, &O17, &17, &B101
static void readradix(NUMBER &n) {
    TOKENREC &token = n.token;
    LEXDROPCHAR();
    char16_t letter = LEXTHISCHAR();
    // Neither H nor B means octal, which covers both &O17 and &17. The text of the latter gets the
    // missing letter, so that it reads &O17 unless it is verbatim.
    unsigned shift = letter == 'H' || letter == 'h' ? 4 : letter == 'B' || letter == 'b' ? 1 : 3;
    const bool isverbatim = n.has(LEXOPT_VERBATIM);
    token.text += '&';
    if( !isdigit(letter) ) {
        n.store(letter);
        LEXDROPCHAR();
    } else if( !isverbatim ) {
        token.text += 'O';
    }

    bool haszeros = false;
    if( !n.has(LEXOPT_QUIET | LEXOPT_VERBATIM) ) {
        // Zeros in front are stored at once and remembered apart from `hasdigits`: for &H0 they
        // are what keeps the warning about a missing digit away.
        for( ; LEXTHISCHAR() == '0'; LEXDROPCHAR() ) {
            token.text += '0';
            haszeros = true;
        }
    }

    bool hasdigits = false;
    for( int digit; digit = TXTDIGITVALUE(LEXTHISCHAR()), digit < 1 << shift; LEXDROPCHAR() ) {
        // If any of the top `shift` bits is set, the next shift would push it out. Sixteen
        // hexadecimal digits fit; in &H1FFFFFFFFFFFFFFFF the seventeenth finds the top four bits
        // at 1 and is reported. Digits from there on are passed but not stored, so they do not
        // become another token.
        if( n.value >> (64 - shift) ) n.toobig();
        if( n.overflow ) continue;
        n.store(LEXTHISCHAR());
        n.value = n.value << shift | unsigned(digit);
        hasdigits = true;
    }
    // The unsigned limits are meant for bit patterns: &HFFFF still fits 16 bits and stays
    // DT_SHORT, &H10000 is DT_LONG.
    if( n.value > UINT32_MAX ) token.type = DT_LONGINT;
    else if( n.value > UINT16_MAX ) token.type = DT_LONG;

    if( hasdigits || isverbatim ) return;  // R&Others may be no number at all
    if( !haszeros && !n.has(LEXOPT_QUIET) ) ERRWARNHERE(WARN_EXPECTED_DIGIT);
    token.text += '0';
}

// Until here the types merely stand for sizes. This maps each size to the type that `env.literals`
// names for it; a suffix may still replace that.
static DTYPE literaltype(DTYPE sizeclass) {
    switch( sizeclass ) {
    case DT_SHORT:    return env.literals.shortint;
    case DT_USHORT:   return env.literals.ushortint;
    case DT_LONG:     return env.literals.longint32;
    case DT_ULONG:    return env.literals.ulongint32;
    case DT_LONGINT:  return env.literals.longint64;
    case DT_ULONGINT: return env.literals.ulongint64;
    default:          return sizeclass;
    }
}

static void checksuffixrange(NUMBER &n, uint64_t most) {
    if( n.value > most ) n.toobig();
}

static void readintegersuffix(NUMBER &n) {
    TOKENREC &token = n.token;
    bool letters = !n.has(LEXOPT_NOLETTERSUFFIX), isunsigned = false;
    // Must come first, since "U" may stand in front of L or LL, and `isunsigned` decides what
    // those make of the type.
    if( letters && (LEXTHISCHAR() == 'U' || LEXTHISCHAR() == 'u') ) {
        n.takesuffix();
        token.type = SYMBMAKEUNSIGNED(token.type);
        isunsigned = true;
    }

    switch( LEXTHISCHAR() ) {
    case 'L': case 'l':
        if( !letters ) return;
        n.takesuffix();
        if( LEXTHISCHAR() == 'L' || LEXTHISCHAR() == 'l' ) {
            n.takesuffix();
            token.type = isunsigned ? DT_ULONGINT : DT_LONGINT;
        } else {
            // The limit is the unsigned one for signed types as well, so 4294967295L passes
            // without a warning.
            checksuffixrange(n, UINT32_MAX);
            token.type = isunsigned ? DT_ULONG : DT_LONG;
        }
        return;
    // For decimal digits a D has already been taken as an exponent, and in hexadecimal both
    // letters are digits. D gets here behind octal and binary literals.
    case 'F': case 'f': case 'D': case 'd':
        if( !letters ) return;
        [[fallthrough]];
    case '!': case '#': {
        char16_t c = LEXTHISCHAR();
        // Behind a "U" these are no suffix, and "##" is kept whole for what follows. Both stay in
        // the input.
        if( isunsigned || (c == '#' && LEXPEEKCHAR1() == '#') ) return;
        token.type = c == 'F' || c == 'f' || c == '!' ? DT_SINGLE : DT_DOUBLE;
        n.takesuffix();
        return;
    }
    case '%': {
        int size = DTYPEROWOF(env.literals.integer).size;
        checksuffixrange(n, size == 2 ? UINT16_MAX : size == 4 ? UINT32_MAX : UINT64_MAX);
        token.type = env.literals.integer;
        n.takesuffix();
        return;
    }
    case '&':
        checksuffixrange(n, UINT32_MAX);
        token.type = DT_LONG;
        n.takesuffix();
        return;
    default:
        return;
    }
}

static void readnumber(TOKENREC &token, unsigned options) {
    NUMBER n{ token, options };
    settoken(token, TK_NUMBER, TKCLASS_NUMBER, DT_SHORT);
    token.numsuffix[0] = 0;

    char16_t c = LEXTHISCHAR();
    if( c == '&' ) {
        readradix(n);
    } else if( c == '.' ) {
        n.store(c);
        LEXDROPCHAR();
        readfraction(n);
    } else {
        readdecimal(n);
    }

    // Reals have had their suffix in readfraction. Reading on here could take a second one.
    if( DTYPEROWOF(token.type).cls == DTCLASS_FLOAT ) return;
    token.type = literaltype(token.type);
    if( !n.has(LEXOPT_VERBATIM) ) readintegersuffix(n);
    // Judged last, because a suffix can still make a real of too many digits:
    // 123456789012345678901# is a DOUBLE and gets no warning.
    if( n.beyondinteger && DTYPEROWOF(token.type).cls != DTCLASS_FLOAT ) n.toobig();
}

// ---- strings

// Characters that stand for themselves, at once. The last one before the end of the text is left.
template<class TEXT>
static void readplainchars(TEXT &text, size_t most) {
    if( lex->listsource ) return;
    const auto isplain = [](char16_t c) { return c >= ' ' && c != '"' && c != '\\'; };
    typename TEXT::value_type run[64];
    size_t length = 0;
    // `text` never grows beyond `most`, so the difference cannot wrap. Once it is 0 nothing is
    // taken here, and the rest goes through readstring's `store`, which gives the warning.
    const size_t room = std::min(most - text.size(), std::size(run));
    // The last character before the zero must go through LEXDROPCHAR, which ends a macro's text
    // and goes on behind it.
    const char16_t *pos = lex->pos;
    while( length < room && isplain(*pos) && pos[1] ) run[length++] = typename TEXT::value_type(*pos++);
    lex->pos = pos;
    text.append(run, length);
}

// A literal's body, into 8-bit or wide text. Every character counts against the limit, but the quotes
// that LEXOPT_QUOTED keeps.
template<class TEXT>
static void readstring(TOKENREC &token, TEXT &text, unsigned options) {
    using CHAR = typename TEXT::value_type;
    bool quoted = options & LEXOPT_QUOTED, warned = false;
    // A prefix already in `text` and the opening quote are added to the limit, so that 1024
    // characters of the body fit with or without them.
    size_t most = MAX_STRING + text.size() + quoted;

    auto store = [&](char16_t c) {
        if( text.size() < most ) {
            text += CHAR(c);
        } else if( !warned && !(options & LEXOPT_QUIET) ) {
            ERRWARNHERE(WARN_LITERAL_STRING_TOO_BIG);
            warned = true;
        }
    };
    auto take = [&] {
        store(LEXTHISCHAR());
        LEXDROPCHAR();
    };

    if( quoted ) text += CHAR('"');
    LEXDROPCHAR();
    for( ;; ) {
        readplainchars(text, most);
        char16_t c = LEXTHISCHAR();
        // The end of the line is not passed: it still has to become a token that ends the
        // statement. No closing quote is added to the text, even where quotes are kept.
        if( c == 0 || c == '\n' || c == '\r' ) {
            if( !(options & (LEXOPT_QUIET | LEXOPT_VERBATIM)) ) ERRWARNHERE(WARN_MISSING_CLOSING_QUOTE);
            return;
        }
        if( c == '"' ) {
            LEXDROPCHAR();
            // A quote ends the literal unless another follows. For "a""b" the text gets a"b, or
            // both quotes where LEXOPT_QUOTED keeps the source's form.
            if( LEXTHISCHAR() != '"' ) break;
            if( quoted ) store('"');
            take();
            continue;
        }
        if( c == '\\' ) {
            token.hasescape = true;
            // The backslash and the character behind it are taken as a pair, so \" does not end
            // the literal. Nothing is decoded: both stay in the text, and `hasescape` tells that
            // there is something to do.
            if( token.id == TK_STRLIT_ESC ) {
                take();
                // A backslash at the end of the line has no partner. The top of the loop then
                // treats this as a missing closing quote.
                if( c = LEXTHISCHAR(); c == 0 || c == '\n' || c == '\r' ) continue;
            }
        }
        take();
    }
    if( quoted ) text += CHAR('"');
}

static void scanstring(TOKENREC &token, int id, unsigned options, char16_t prefix = 0) {
    // Must come before readstring, which looks at the token's id to know whether a backslash
    // escapes. In a file with a mark the body goes to `wtext`, otherwise to `text`.
    settoken(token, id, TKCLASS_STRING, lex->wide ? DT_WSTRING : DT_ZSTRING);
    token.isquoted = options & LEXOPT_QUOTED;
    if( prefix ) LEXDROPCHAR();
    if( lex->wide ) {
        if( prefix && token.isquoted ) token.wtext += prefix;
        readstring(token, token.wtext, options);
    } else {
        if( prefix && token.isquoted ) token.text += char(prefix);
        readstring(token, token.text, options);
    }
}

// ---- comments, continued lines, blanks, operators

static void LEXSKIPMULTILINECOMMENT() {
    // Expects the "/" to be passed already and the apostrophe to be the current character.
    LEXDROPCHAR();
    for( int level = 0;; ) {
        char16_t c = LEXTHISCHAR();
        if( c == 0 ) {
            ERRPOSTLINE(ERR_NO_END_OF_MULTI_LINE_COMMENT, {});
            return;
        }
        if( c == '\n' || c == '\r' ) {
            // LEXPASSLINEEND is false for a line end in a macro's text, so `lex->line` follows the
            // file alone.
            if( LEXPASSLINEEND() ) lex->line++;
            continue;
        }
        char16_t next = LEXPEEKCHAR1();
        LEXDROPCHAR();
        // Both characters are passed together, so the apostrophe of "/'/" cannot serve again as
        // the start of "'/".
        if( c == '/' && next == '\'' ) {
            LEXDROPCHAR();
            level++;
        } else if( c == '\'' && next == '/' ) {
            LEXDROPCHAR();
            // `level` counts the comments inside the outermost one. In /' a /' b '/ c '/ it goes
            // 0, 1, 0, and the second end mark finds 0 and returns.
            if( level-- == 0 ) return;
        }
    }
}

// "_" ends the line for the reader, not for the statement.
static bool continuesline(unsigned options) {
    char16_t next = LEXPEEKCHAR1();
    // "_x" is a name, and in "_##" the underscore is one too, ready to be joined. Quiet scans take
    // every underscore as a name.
    return !(options & LEXOPT_QUIET) && !isnamechar(next) && !(next == '#' && LEXPEEKCHAR(2) == '#');
}

static void passcontinuation(TOKENREC &token) {
    LEXPASSRESTOFLINE();
    if( !LEXTHISCHAR() ) return;
    if( LEXPASSLINEEND() ) lex->line++;
    // The line break separates like a blank.
    token.afterblank = true;
}

static void scanblanks(TOKENREC &token) {
    settoken(token, ' ', TKCLASS_DELIMITER);
    for( char16_t c = LEXTHISCHAR(); c == ' ' || c == '\t'; c = LEXTHISCHAR() ) {
        token.text += char(c);
        LEXDROPCHAR();
    }
    // Called behind a comment or a macro's look for arguments there may be no blank left to read.
    // The token still stands for one.
    if( token.text.empty() ) token.text = ' ';
}

static void joinsecond(TOKENREC &token, char16_t second, int id) {
    token.id = TOKENID(id);
    token.text += char(second);
    LEXDROPCHAR();
}

static void scanoperator(TOKENREC &token, char16_t c) {
    char16_t next = LEXTHISCHAR();
    token.cls = TKCLASS_OPERATOR;
    switch( c ) {
    case '<':
        token.id = TK_LT;
        if( next == '=' ) joinsecond(token, next, TK_LE);
        else if( next == '>' ) joinsecond(token, next, TK_NE);
        break;
    case '>':
        token.id = TK_GT;
        // While `lexgreaterends` is set, ">=" is read as ">" and leaves the "=" for the next
        // token.
        if( next == '=' && !lexgreaterends ) joinsecond(token, next, TK_GE);
        break;
    case '=':
        token.id = TK_EQ;
        if( next == '>' ) joinsecond(token, next, TK_DBLEQ);
        break;
    case '-':
        if( next == '>' ) joinsecond(token, next, TK_FIELDDEREF);
        break;
    default:
        break;
    }
}

// The rest of a letter in UTF-8, so that a report shows it whole. Its first byte tells their number by its first bits.
static void takeletter(std::string &text) {
    // The leading one bits count the whole sequence: 0xC3 has two, so one byte follows, 0xE2 has
    // three, so two follow. ASCII gives -1 and a stray continuation byte 0, and the loop does not
    // run.
    int rest = std::countl_one(static_cast<unsigned char>(text[0])) - 1;
    for( ; rest > 0 && (LEXTHISCHAR() & 0xc0) == 0x80; rest-- ) {
        text += char(LEXTHISCHAR());
        LEXDROPCHAR();
    }
}

static void scanchar(TOKENREC &token, char16_t c) {
    LEXDROPCHAR();
    if( c > 255 ) {
        // Such a character has no 8-bit form: `text` holds a "?", and `wtext` the character
        // itself.
        settoken(token, UNKNOWN_WIDE, TKCLASS_UNKNOWN);
        token.text = '?';
        token.wtext = c;
        if( TXTPAIRCODE(c, LEXTHISCHAR()) ) {  // one character, such as an emoji
            token.wtext += LEXTHISCHAR();
            LEXDROPCHAR();
        }
        return;
    }
    // The character's own code is the token's id unless a case below replaces it, so a single "+"
    // or "(" needs no constant.
    settoken(token, c, TKCLASS_UNKNOWN);
    token.text = char(c);
    if( !lex->wide ) takeletter(token.text);
    switch( c ) {
    case '<': case '>': case '=': case '-': case '/': case '*': case '+': case '@': case '\\': case '^': case '&':
        scanoperator(token, c);
        break;
    case '\'':
        token.id = TK_COMMENT;
        token.cls = TKCLASS_DELIMITER;
        break;
    case ':':
        token.id = TK_STMTSEP;
        token.cls = TKCLASS_DELIMITER;
        break;
    case '(': case ')': case ',': case '.': case ';': case '[': case ']': case '{': case '}':
        token.cls = TKCLASS_DELIMITER;
        break;
    default:
        break;
    }
}

// ---- DATA in its older form

static void takechar(std::string &text) {
    const char16_t c = LEXTHISCHAR();
    LEXDROPCHAR();
    if( !lex->wide ) {
        text += char(c);
        return;
    }
    // A wide source is turned into UTF-8 here, so the text of a DATA item is 8-bit in either case.
    // The two halves of a surrogate pair must be joined before that.
    const uint32_t pair = TXTPAIRCODE(c, LEXTHISCHAR());
    if( pair ) LEXDROPCHAR();
    text += TXTENCODE(std::u32string(1, pair ? pair : c));
}

static constexpr bool isblank(char16_t c) { return c == ' ' || c == '\t'; }

// Doubled quotes stay within. False: the closing one is missing.
static bool takequoted(std::string &text) {
    do {
        // The quote at the front is taken before the test, which would otherwise stop at it. For
        // "a""b" the second round starts at the second of the doubled quotes, and all four quotes
        // end up in the text.
        do takechar(text);
        while( LEXTHISCHAR() && !isanyof(LEXTHISCHAR(), u"\"\r\n") );
        if( LEXTHISCHAR() != '"' ) return false;
        takechar(text);
    } while( LEXTHISCHAR() == '"' );
    return true;
}

static bool atblockcomment() { return LEXTHISCHAR() == '/' && LEXPEEKCHAR1() == '\''; }

// "_" continues the line where at most a comment stands behind it. Elsewhere it is text: _|_
static void takeunderscore(TOKENREC &token) {
    // The underscore and the blanks behind it are held back until the next character decides: they
    // become text as in "a _ b", or vanish with the rest of a continued line.
    std::string passed;
    takechar(passed);
    while( isblank(LEXTHISCHAR()) ) takechar(passed);
    const char16_t c = LEXTHISCHAR();
    if( !c || isanyof(c, u"\r\n'") || atblockcomment() ) passcontinuation(token);
    else token.text += passed;
}

// Between letters an apostrophe is text: It's. Elsewhere it begins a comment.
static bool atcomment(const std::string &text) {
    if( LEXTHISCHAR() != '\'' ) return false;
    // Bytes from 128 on count as letters, so accented ones work in any encoding. Digits do not: in
    // 5'x a comment begins.
    const auto isletter = [](unsigned c) { return c >= 128 || (c > '9' && TXTISALPHANUMERIC(c)); };
    return text.empty() || !isletter(static_cast<unsigned char>(text.back())) || !isletter(LEXPEEKCHAR1());
}

// The text as it stands, without the blanks around it. `isquoted`: it is a single literal.
static void scandataitem(TOKENREC &token) {
    settoken(token, TK_STRLIT, TKCLASS_UNKNOWN, DT_ZSTRING);
    std::string &text = token.text;
    size_t literal = 0;  // the length of the one at the beginning
    for( ;; ) {
        const char16_t c = LEXTHISCHAR();
        // What ends the item stays in the input and becomes the next token. An empty item gives an
        // empty text.
        if( !c || isanyof(c, u",:\r\n") || atcomment(text) ) break;
        if( isblank(c) && text.empty() ) {
            token.afterblank = true;
            LEXDROPCHAR();
        } else if( c == '"' ) {
            const bool isfirst = text.empty();
            // takequoted has to stand first in the condition, as it must pass the literal even
            // when other text precedes it.
            if( takequoted(text) && isfirst ) literal = text.size();
        } else if( c == '_' && !isnamechar(LEXPEEKCHAR1()) ) {
            takeunderscore(token);
        } else if( atblockcomment() ) {
            LEXDROPCHAR();
            LEXSKIPMULTILINECOMMENT();
            // A comment between two words leaves a blank, so a/' '/b is "a b" and not "ab".
            if( !text.empty() && !isblank(LEXTHISCHAR()) ) text += ' ';
        } else {
            // A word is taken in one go, so an underscore within it or at its end is not tried as
            // a continuation, and a colon or comma is looked for between words.
            do takechar(text);
            while( isnamestart(c) && isnamechar(LEXTHISCHAR()) );
        }
    }
    text = std::string(TXTTRIM(text));
    // For "a,b" with blanks around it the trimmed text is just the literal, 5 characters long. For
    // "a" b more follows, so the quotes are plain text.
    token.isquoted = literal && literal == text.size();
}

// ---- one token

static bool startsnumber(char16_t c, unsigned options) {
    if( isdigit(c) ) return true;
    char16_t next = c == '.' || c == '&' ? LEXPEEKCHAR1() : 0;
    // In quiet and verbatim scans the period is a token of its own and the digits behind it are
    // the next.
    if( c == '.' ) return isdigit(next) && !(options & (LEXOPT_QUIET | LEXOPT_VERBATIM));
    // strchr also finds the terminating zero, so `next` is tested first. It compares chars, so a
    // wide unit is replaced by a blank; 0x148 would otherwise pass as "H". &8 is no number, as 8
    // is no octal digit.
    return c == '&' && next && (strchr("HhOoBb", next < 128 ? next : ' ') || (next >= '0' && next <= '7'));
}

// Leaves `id`, `cls` and `type` to settoken, and `afterblank` to the caller, who gathers it over
// several rounds.
static void cleartoken(TOKENREC &token) {
    token.text.clear();
    token.wtext.clear();
    token.chain = nullptr;
    token.qualifier = nullptr;
    token.dotpos = 0;
    token.suffix = 0;
    token.hasescape = token.isquoted = token.endsline = false;
}

// Where it begins in the file: reports and the listing show that line.
static inline void marktoken() {
    // Within a macro's text `lex->pos` does not point into the file. The first pending text is the
    // outermost, and its `resume` is where the file goes on.
    lex->tokenpos = size_t((lex->pendings ? lex->pending[0].resume : lex->pos) - lex->source.c_str());
}

void LEXSCANTOKEN(TOKENREC &token, unsigned options) {
    token.afterblank = lex->afterblank;
    lex->afterblank = false;
    cleartoken(token);
    // blanks that a macro looked behind for its arguments
    if( token.afterblank && (options & LEXOPT_BLANKS) ) return scanblanks(token);

    // Stands before the loop because an item is taken as text: no name in it is looked up or
    // expanded.
    if( options & LEXOPT_DATAITEM ) {
        marktoken();
        return scandataitem(token);
    }

    for( ;; ) {
        char16_t c = LEXTHISCHAR();
        if( isnamestart(c) && !(c == '_' && continuesline(options)) ) {
            marktoken();
            if( readidentifier(token, options) ) return;
            // The expansion is read in the next round into the same record. `afterblank` is set so
            // that its first token counts as separated from what stood before the macro's name.
            cleartoken(token);
            token.afterblank = true;
            continue;
        }
        // Nothing is passed, so another scan at the end gives TK_EOF again.
        if( c == 0 ) return settoken(token, TK_EOF, TKCLASS_DELIMITER);
        if( c == '\n' || c == '\r' ) {
            // `endsline` is true for a line end of the file that was passed here. Left in the
            // input or within a macro's text, it stays false.
            if( !(options & LEXOPT_KEEPLINEEND) ) token.endsline = LEXPASSLINEEND();
            token.text = '\n';
            return settoken(token, TK_EOL, TKCLASS_DELIMITER);
        }
        if( c == ' ' || c == '\t' ) {
            token.afterblank = true;
            if( options & LEXOPT_BLANKS ) return scanblanks(token);
            while( lex->pos[1] == ' ' && !lex->listsource ) lex->pos++;  // an indentation at once
            // The loop above stops at the last blank of a run, which has to be dropped the regular
            // way because a text may end behind it.
            LEXDROPCHAR();
            continue;
        }
        // A name that starts with an underscore was caught above, so this one continues the line.
        if( c == '_' ) {
            passcontinuation(token);
            continue;
        }
        if( c == '/' && !(options & LEXOPT_NOBLOCKCOMMENT) && LEXPEEKCHAR1() == '\'' ) {
            LEXDROPCHAR();
            LEXSKIPMULTILINECOMMENT();
            token.afterblank = true;
            if( options & LEXOPT_BLANKS ) return scanblanks(token);
            continue;
        }

        marktoken();
        // Must come before scanchar, which would take the "&" of &H1F or the period of .5 as a
        // token of its own.
        if( startsnumber(c, options) ) return readnumber(token, options);
        if( c == '"' ) return scanstring(token, env.escapes ? TK_STRLIT_ESC : TK_STRLIT, options);
        // A prefix decides about escapes regardless of `env.escapes`. Without a quote right behind
        // it, "!" or "$" is an ordinary character.
        if( (c == '!' || c == '$') && LEXPEEKCHAR1() == '"' )
            return scanstring(token, c == '!' ? TK_STRLIT_ESC : TK_STRLIT_RAW, options, c);
        return scanchar(token, c);
    }
}
