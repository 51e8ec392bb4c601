/*
 * Makes named constants and the global variables in which literals live, and turns both back into
 * text. A short literal carries its content in its name, so its maker looks that name up first and
 * adds a variable when nothing is found. Two long narrow texts that are joined get a variable with
 * a length but no text; symb.joinedliterals remembers the parts until SYMBJOINLITERALTEXT writes
 * the text and drops the entry. The functions at the end undo the marked form of escapes before
 * they spell a literal for a source.
 */
#include "symbols/const.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <type_traits>
#include <vector>

#include "core/escape.h"
#include "core/text.h"
#include "symbols/linker-name.h"
#include "symbols/lookup.h"
#include "symbols/var.h"

// ---- named constants

SYMBOLREC *SYMBADDCONST(std::string_view name, DTYPE type, SYMBOLREC *subtype, CONSTVAL value, unsigned attrib) {
    SYMBOLREC *sym = SYMBNEWSYMBOL({ .kind = SYMB_CONST, .name = name, .type = type,
                                     .subtype = subtype, .attrib = attrib });
    if( sym ) sym->constant.value = value;
    return sym;
}

// Texts compare by their literal variable, which equal short ones share; numbers by their bits.
static bool samevalue(const CONSTVAL &a, const CONSTVAL &b) { return memcmp(&a, &b, sizeof a) == 0; }

// Tries the plain add first and looks for a holder of the name when that gives null. An equal
// constant then serves again, an intrinsic one such as TRUE gives way with a warning, and in the
// other cases the result is null.
SYMBOLREC *SYMBDEFINECONST(std::string_view name, DTYPE type, SYMBOLREC *subtype, CONSTVAL value, unsigned attrib) {
    if( SYMBOLREC *sym = SYMBADDCONST(name, type, subtype, value, attrib) ) return sym;

    SYMBOLREC *present = SYMBLOOKUPBYNAMEANDCLASS(symb.ns, name, SYMB_CONST);
    if( !present ) return nullptr;
    if( present->type == type && present->subtype == subtype && samevalue(present->constant.value, value) ) {
        // From now on the program has defined it itself: after a CONST with the intrinsic's own
        // type and value, a second one with another value gets null instead of the warning.
        present->stats &= ~STAT_REDEFINABLE;
        return present;
    }
    if( !(present->stats & STAT_REDEFINABLE) ) return nullptr;
    ERRWARNHERE(WARN_REDEFINITION_OF_INTRINSIC);
    // The old symbol has to leave the table first, or the second add would fail on the name as the
    // first did.
    SYMBDELFROMHASH(present);
    return SYMBADDCONST(name, type, subtype, value, attrib);
}

SYMBOLREC *SYMBCLONECONST(SYMBOLREC *constant) {
    return SYMBADDCONST({}, DTYPEPLAIN(constant->type), constant->subtype, constant->constant.value, constant->attrib);
}

void SYMBDELCONST(SYMBOLREC *constant) {
    if( constant ) SYMBFREESYMBOL(constant);
}

// ---- literals

// Longer texts get a unique name: looking for an equal one would cost more than it saves.
static constexpr size_t MAXSHAREDTEXT = 122;
// At 8 letters each, 15 characters need 120 and are shared; 16 need 128, more than 122, and get a
// unique name.
static constexpr size_t WIDECHARTEXT = 8;  // letters of a name that a 16-bit character may take

static SYMBOLREC *findliteral(std::string_view name) {
    return SYMBLOOKUPBYNAMEANDCLASS(&symb.globalns, name, SYMB_VAR, LOOKUP_UPPER);
}

// KEEPCASE matters because the name contains the text: with its case folded, "a" and "A" would be
// one literal.
static SYMBOLREC *newliteral(std::string_view name, DTYPE type, int64_t length) {
    return SYMBADDVAR({ .name = name, .alias = SYMBMAKETEMPNAME(), .type = type, .length = length,
                        .attrib = ATTR_SHARED | ATTR_LITERAL | ATTR_CONST,
                        .options = SYMBOPT_KEEPCASE | SYMBOPT_GLOBAL | SYMBOPT_ALLOWDUP });
}

SYMBOLREC *SYMBSTRLITERALVAR(std::string_view text, int64_t length) {
    const bool shared = text.size() <= MAXSHAREDTEXT;
    std::string name = shared ? "{zqsc}" : SYMBMAKETEMPNAME();
    if( shared ) name += text;
    if( SYMBOLREC *present = findliteral(name) ) return present;

    SYMBOLREC *var = newliteral(name, DT_ZSTRING, (length < 0 ? int64_t(text.size()) : length) + 1);
    if( var ) var->var.littext = SYMBSTORETEXT(text).data();
    return var;
}

SYMBOLREC *SYMBJOINLITERALS(const SYMBOLREC *first, const SYMBOLREC *second) {
    const int64_t length = first->length + second->length - 2;  // without their terminators
    if( length <= int64_t(MAXSHAREDTEXT) ) {
        std::string text(SYMBLITTEXT(first));
        text += SYMBLITTEXT(second);
        return SYMBSTRLITERALVAR(text, length);
    }
    // The length is known now and the text is not: littext stays null, which is how
    // SYMBJOINLITERALTEXT tells such a part from one with text. Both parts must live until then.
    SYMBOLREC *var = newliteral(SYMBMAKETEMPNAME(), DT_ZSTRING, length + 1);
    if( var ) symb.joinedliterals[var] = { first, second };
    return var;
}

// Follows `first` in a loop instead of recursing, so a chain of thousands needs no deep stack. For
// ((a+b)+c)+d it collects d, c, b, stops at a, and appends them in reverse. The joined parts on
// the way keep their own entries and can still be written later.
void SYMBJOINLITERALTEXT(SYMBOLREC *literal) {
    std::vector<std::string_view> pieces;  // the last one first
    const SYMBOLREC *part = literal;
    while( !part->var.littext ) {
        const JOINEDLITERAL &joined = symb.joinedliterals.at(part);
        pieces.push_back(SYMBLITTEXT(joined.second));
        part = joined.first;
    }
    std::string text(SYMBLITTEXT(part));
    for( auto piece = pieces.rbegin(); piece != pieces.rend(); ++piece ) text += *piece;
    literal->var.littext = SYMBSTORETEXT(text).data();
    symb.joinedliterals.erase(literal);
}

SYMBOLREC *SYMBWSTRLITERALVAR(std::u16string_view text) {
    const int charsize = DTYPETB[DT_WSTRING].size;
    const bool shared = text.size() * WIDECHARTEXT <= MAXSHAREDTEXT;
    std::string name = shared ? "{zqwc}" + TXTESCAPEOUTW(text, charsize) : SYMBMAKETEMPNAME();
    if( SYMBOLREC *present = findliteral(name) ) return present;

    const int64_t length = int64_t(TXTDECODEESCAPESW(text).size());
    // In bytes, unlike the narrow literal's: "abc" takes (3 + 1) * 2 = 8 where a wide character
    // has 2 bytes, and 16 where it has 4.
    SYMBOLREC    *var = newliteral(name, DT_WSTRING, (length + 1) * charsize);
    // An empty text needs a pointer too, as null marks a joined literal that is not written yet.
    if( var ) var->var.littext = text.empty() ? u"" : TXTKEEPW(text).data();
    return var;
}

// "0x3FC00000"
static SYMBOLREC *HNUMLITERALVAR(std::string_view hex, DTYPE type) {
    // The name holds the bits and not the type: 1.5 as a single and a 4-byte hex literal
    // 0x3FC00000 share one variable, which keeps the type of whichever came first. Widths do not
    // mix, with 8 digits against 16.
    std::string name = "{zqnc}";
    name += hex;
    if( SYMBOLREC *present = findliteral(name) ) return present;

    SYMBOLREC *var = newliteral(name, type, 0);
    if( var ) var->var.littext = SYMBSTORETEXT(hex).data();
    return var;
}

SYMBOLREC *SYMBFLOATLITERALVAR(double value, DTYPE type) {
    return HNUMLITERALVAR(TXTFLOATBITSHEX(value, DTYPEPLAIN(type) == DT_DOUBLE), type);
}

SYMBOLREC *SYMBHEXLITERALVAR(uint64_t bits, DTYPE type) {
    char text[2 + 16 + 1];
    // Sizes other than 8 keep the low 32 bits: all ones give 0xFFFFFFFF.
    if( DTYPEROWOF(type).size == 8 ) snprintf(text, sizeof text, "0x%016llX", static_cast<unsigned long long>(bits));
    else snprintf(text, sizeof text, "0x%08X", unsigned(bits));
    return HNUMLITERALVAR(text, type);
}

// ---- values as text

static std::string floattext(const char *form, double value) {
    char text[40];
    snprintf(text, sizeof text, form, value);
    return text;
}

std::string SYMBCONSTVALTOTEXT(const SYMBOLREC *constant) {
    const CONSTVAL &value = constant->constant.value;
    if( SYMBISSTRING(constant->type) && !value.lit ) return {};  // it was refused
    switch( DTYPEPLAIN(constant->type) ) {
    case DT_ZSTRING: case DT_STRING: case DT_FIXSTR: return TXTDECODEESCAPES(SYMBLITTEXT(value.lit));
    case DT_WSTRING: return SYMBLITTONARROW(value.lit);
    case DT_DOUBLE:  return floattext("%.16g", value.f);
    case DT_SINGLE:  return floattext("%.7g", float(value.f));
    default:
        return DTYPEROWOF(constant->type).issigned ? std::to_string(value.i) : std::to_string(uint64_t(value.i));
    }
}

std::string SYMBLITTONARROW(const SYMBOLREC *literal) { return TXTENCODE(TXTDECODEESCAPESW(SYMBLITWTEXT(literal))); }

bool SYMBLITENDSAT(char32_t last, const SYMBOLREC *literal) {
    const auto                endsthere = [=](char32_t c) { return c <= last; };
    const std::u16string_view marked = SYMBLITWTEXT(literal);
    if( marked.find(TXT_ESC) == marked.npos ) return std::ranges::all_of(marked, endsthere);
    return std::ranges::all_of(TXTDECODEESCAPESW(marked), endsthere);
}

std::u16string SYMBLITTOWIDE(const SYMBOLREC *literal) {
    if( DTYPEPLAIN(literal->type) == DT_WSTRING ) return std::u16string(SYMBLITWTEXT(literal));
    // From the inside out: escapes become bytes, bytes become characters, and these are marked
    // again, as the text of a wide literal is.
    return TXTMARKCHARACTERSW(TXTDECODE(TXTDECODEESCAPES(SYMBLITTEXT(literal))));
}

static void appendescape(std::string &out, char letter, int digits, unsigned code) {
    out += '\\';
    out += letter;
    for( int shift = 4 * (digits - 1); shift >= 0; shift -= 4 ) out += "0123456789ABCDEF"[code >> shift & 15];
}

// The escaped form: !"\x61\x00" or !"\u0061\U0001F600"
template<class TEXT>
static std::string escapedliteral(const TEXT &text, char letter, int digits) {
    std::string out = "!\"";
    for( auto c : text ) {
        // A signed char 0xE9 would widen to 0xFFFFFFE9 and pass for a code beyond 16 bits.
        const unsigned code = std::make_unsigned_t<decltype(c)>(c);
        if( code > UINT16_MAX ) appendescape(out, 'U', 8, code);
        else appendescape(out, letter, digits, code);
    }
    out += '"';
    return out;
}

// The plain form: $"a ""b"""; a text with control characters, which could end the line, has none.
template<class TEXT>
static bool plainliteral(const TEXT &text, TEXT &out) {
    out = { '$', '"' };
    for( auto c : text ) {
        // Where char is signed, bytes from 0x80 up are negative; they are no control characters.
        if( c >= 0 && c < ' ' ) return false;
        out += c;
        if( c == '"' ) out += c;
    }
    out += '"';
    return true;
}

std::string SYMBSTRLITTOSOURCE(const SYMBOLREC *literal) {
    if( DTYPEPLAIN(literal->type) == DT_WSTRING )
        return escapedliteral(TXTDECODEESCAPESW(SYMBLITWTEXT(literal)), 'u', 4);
    const std::string text = TXTDECODEESCAPES(SYMBLITTEXT(literal));
    std::string plain;
    return plainliteral(text, plain) ? plain : escapedliteral(text, 'x', 2);
}

std::u16string SYMBSTRLITTOWSOURCE(const SYMBOLREC *literal) {
    if( DTYPEPLAIN(literal->type) != DT_WSTRING ) {
        return TXTWIDEN(escapedliteral(TXTDECODEESCAPES(SYMBLITTEXT(literal)), 'x', 4));
    }
    const std::u32string text = TXTDECODEESCAPESW(SYMBLITWTEXT(literal));
    std::u32string plain;
    if( !plainliteral(text, plain) ) return TXTWIDEN(escapedliteral(text, 'u', 4));
    std::u16string source;
    for( const char32_t c : plain ) TXTAPPENDCODEPOINT(source, c);
    return source;
}
