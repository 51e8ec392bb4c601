// Text functions; MID, LSET and RSET as statements.

#include "parser/built-ins/string.h"

#include "ast/const.h"
#include "ast/conv.h"
#include "ast/tree.h"
#include "ast/var.h"
#include "core/env.h"
#include "core/error.h"
#include "core/escape.h"
#include "lexer/lex.h"
#include "parser/built-ins/builtin.h"
#include "parser/expressions/variable.h"
#include "parser/statements/assign.h"
#include "runtime-calls/array.h"
#include "runtime-calls/string.h"
#include "symbols/const.h"
#include "symbols/var.h"

// Parses text functions into run-time calls, and MID, LSET and RSET where they stand as
// statements. CSTRINGFUNCTION takes the name and both parentheses, callof picks a helper by
// keyword, and the helpers read just the operands in between. CHR and ASC are computed while
// compiling if their operands are suitable constants. Since reading an operand moves the lexer,
// operands must be parsed in source order.
static constexpr size_t MAX_CODES = 32;     // of one CHR
static constexpr int64_t WHOLE_REST = -1;   // a length or position that was left out

static ASTNODEREC *integer() { return HREQUIREEXPR(DT_INTEGER); }
static ASTNODEREC *text() { return HREQUIREEXPR(DT_STRING); }
// Gives null for a missing operand, whereas integerorrest gives the constant -1; which one fits
// depends on the run-time call.
static ASTNODEREC *optionalinteger() { return HACCEPTCOMMA() ? integer() : nullptr; }
static ASTNODEREC *integerorrest() { return HACCEPTCOMMA() ? integer() : ASTCREATECONSTINT(WHOLE_REST); }

// ---- CHR and ASC

// A literal's characters have 16 bits, and a zero would end it.
static bool fitliteral(const std::vector<ASTNODEREC *> &codes) {
    for( const ASTNODEREC *code : codes ) {
        if( code->kind != NODE_CONST || DTYPEROWOF(code->type).cls != DTCLASS_INTEGER ) return false;
        // The unsigned comparison also refuses negative codes: -1 becomes 4294967295. Such codes
        // go to the run-time call instead.
        if( uint32_t(code->value.i) == 0 || uint32_t(code->value.i) > UINT16_MAX ) return false;
    }
    return true;
}

// The literal in its marked form, of 8-bit or 16-bit characters
template<typename TEXT>
static TEXT literaltext(const std::vector<ASTNODEREC *> &codes, uint32_t largest) {
    constexpr int OCTAL_BITS = 3;
    TEXT text;
    for( const ASTNODEREC *node : codes ) {
        // A code too large for the character type is capped, not cut to its low bits: CHR(300)
        // gives 255 and not 44.
        uint32_t code = std::min(uint32_t(node->value.i), largest);
        if( code >= ' ' && code < 128 ) {
            text += typename TEXT::value_type(code);
            continue;
        }
        // Other characters are written as the mark, the number of octal digits as a raw value, and
        // the digits. Code 10 needs two digits, since 10 >> 3 is 1 and 10 >> 6 is 0, and becomes
        // mark, 2, "1", "2". The 64-bit shift stays defined even where the shift count exceeds 31.
        int digits = 1;
        while( uint64_t(code) >> (digits * OCTAL_BITS) ) digits++;
        text += typename TEXT::value_type(TXT_ESC);
        text += typename TEXT::value_type(digits);
        while( digits-- ) text += typename TEXT::value_type('0' + (code >> (digits * OCTAL_BITS) & 7));
    }
    return text;
}

static ASTNODEREC *chrfunction(bool iswide) {
    std::vector<ASTNODEREC *> codes;
    // At least one code is required. After 32 of them a further comma stays unread, and the
    // closing parenthesis expected by CSTRINGFUNCTION then fails.
    do codes.push_back(HREQUIREEXPR(DT_ULONG));
    while( codes.size() < MAX_CODES && HACCEPTCOMMA() );
    if( !fitliteral(codes) ) return RTLCALLSTRCHR(codes, iswide);

    // The narrow literal is told its number of characters, which the marked text can exceed:
    // CHR(10) has length 1 but four characters in its marked form.
    SYMBOLREC *literal = iswide ? SYMBWSTRLITERALVAR(literaltext<std::u16string>(codes, UINT32_MAX))
                                : SYMBSTRLITERALVAR(literaltext<std::string>(codes, UINT8_MAX), int64_t(codes.size()));
    // The literal replaces the code nodes, so they are freed here; in the run-time case they went
    // into the call.
    for( ASTNODEREC *code : codes ) ASTFREETREE(code);
    return ASTCREATEVAR(literal);
}

template<typename TEXT>
static int64_t codeat(const TEXT &text, int64_t position) {
    // Positions count from 1, and one outside the text gives 0, as does an empty text. The
    // unsigned type keeps a character such as 200 from turning into -56.
    if( position < 1 || position > int64_t(text.size()) ) return 0;
    return std::make_unsigned_t<typename TEXT::value_type>(text[size_t(position - 1)]);
}

static ASTNODEREC *ascfunction() {
    // Separate declarators are evaluated from left to right, which arguments of one call are not.
    // That is why no run-time call in these functions has more than one argument that reads
    // tokens.
    ASTNODEREC *expr = text(), *position = optionalinteger();
    const SYMBOLREC *literal = ASTLITSTRSYMOF(expr);
    if( !literal || (position && position->kind != NODE_CONST) ) return RTLCALLSTRASC(expr, position);

    const bool iswide = DTYPEPLAIN(literal->type) == DT_WSTRING;
    int64_t at = position ? ASTCONSTCONVERTVALUE(position, DT_INTEGER).i : 1;
    // Escapes are decoded first, so that the position counts real characters: ASC("AB", 2) gives
    // 66.
    int64_t code = iswide ? codeat(TXTDECODEESCAPESW(SYMBLITWTEXT(literal)), at)
                          : codeat(TXTDECODEESCAPES(SYMBLITTEXT(literal)), at);
    ASTFREETREE(expr);
    return ASTCREATECONSTINT(code, DT_ULONG);  // as the routine does
}

// ---- the other functions

static bool any() { return LEXACCEPTTOKEN(KW_ANY, LEXOPT_NOSUFFIX); }

// INSTR([start,] text, [ANY] pattern)
static ASTNODEREC *instrfunction() {
    // Whether this is the start or the text isn't known until a second comma is seen, so it is
    // read as an integer but may turn out a text.
    ASTNODEREC *first = integer();
    HEXPECTCOMMA();
    bool isany = any();
    ASTNODEREC *second = text();
    // ANY can stand only before the pattern, so finding it here settles the two-operand form with
    // start 1. So does a missing second comma: INSTR("abc", "b") has "abc" as its text.
    if( isany || !HACCEPTCOMMA() ) return RTLCALLSTRINSTR(ASTCREATECONSTINT(1), first, second, isany);
    isany = any();
    return RTLCALLSTRINSTR(first, second, text(), isany);
}

static ASTNODEREC *instrrevfunction() {
    ASTNODEREC *expr = text();
    HEXPECTCOMMA();
    bool isany = any();
    ASTNODEREC *pattern = text();
    // Unlike in INSTR the start comes last; left out, it is passed as -1.
    return RTLCALLSTRINSTRREV(integerorrest(), expr, pattern, isany);
}

static ASTNODEREC *midfunction() {
    ASTNODEREC *expr = text();
    HEXPECTCOMMA();
    ASTNODEREC *start = integer();
    return RTLCALLSTRMID(expr, start, integerorrest());
}

static ASTNODEREC *fillfunction(bool iswide) {
    ASTNODEREC *count = integer();
    HEXPECTCOMMA();
    ASTNODEREC *fill = integer();
    return iswide ? RTLCALLWSTRFILL(count, fill) : RTLCALLSTRFILL(count, fill);
}

static ASTNODEREC *trimfunction(int token) {
    ASTNODEREC *expr = text(), *chars = nullptr;
    bool isany = false;
    if( HACCEPTCOMMA() ) {
        isany = any();
        chars = text();
    }
    if( token == KW_TRIM ) return RTLCALLSTRTRIM(expr, chars, isany);
    return token == KW_RTRIM ? RTLCALLSTRRTRIM(expr, chars, isany) : RTLCALLSTRLTRIM(expr, chars, isany);
}

static ASTNODEREC *casefunction(bool islower) {
    ASTNODEREC *expr = text();
    return RTLCALLSTRCASE(expr, optionalinteger(), islower);
}

static ASTNODEREC *wanted(ASTNODEREC *text) {
    // Tells wide text that is a literal from wide text made by a call. The flag is added to those
    // already set, and null passes through for CSTRINGFUNCTION to report.
    if( text ) text->wideness |= ASTLITSTRSYMOF(text) ? WIDE_ASKED : WIDE_OWN;
    return text;
}

static ASTNODEREC *callof(int token) {
    switch( token ) {
    case KW_STRING: case KW_WSTRING:              return fillfunction(token == KW_WSTRING);
    case KW_STR:                                  return RTLCALLTOSTR(integer(), COREISQB());
    case KW_WSTR:                                 return wanted(RTLCALLTOWSTR(integer()));
    case KW_MID:                                  return midfunction();
    case KW_INSTR:                                return instrfunction();
    case KW_INSTRREV:                             return instrrevfunction();
    case KW_TRIM: case KW_RTRIM: case KW_LTRIM:   return trimfunction(token);
    case KW_LCASE: case KW_UCASE:                 return casefunction(token == KW_LCASE);
    case KW_ASC:                                  return ascfunction();
    case KW_WCHR:                                 return wanted(chrfunction(true));
    default:                                      return chrfunction(false);
    }
}

ASTNODEREC *CSTRINGFUNCTION(int token) {
    HPASSFUNCNAME(token);
    HEXPECTLPAREN();
    ASTNODEREC *call = callof(token);
    HEXPECTRPAREN();
    // A null call is reported after the parenthesis has been read, and a constant 0 keeps the
    // surrounding expression whole.
    if( call ) return call;
    ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
    return ASTCREATECONSTINT(0);
}

// ---- MID(text, start) = source

bool CMIDSTATEMENT() {
    LEXADVANCE(LEXOPT_STRINGSUFFIX);
    HEXPECTLPAREN();
    ASTNODEREC *target = text();
    // The error doesn't stop parsing: the rest of the statement is still read, so the lexer ends
    // up behind it.
    if( ASTISREADONLYEXPR(target) ) ERRPOSTTOKEN(ERR_CANNOT_MODIFY_A_CONSTANT, true);
    HEXPECTCOMMA();
    ASTNODEREC *start = integer(), *length = integerorrest();
    HEXPECTRPAREN();
    if( !HSKIPASSIGNMARK() ) ERRPOSTTOKEN(ERR_EXPECTED_EQUAL);
    // The source is parsed here as the last argument, the others being complete by then. With the
    // length left out, -1 is passed.
    return RTLCALLSTRASSIGNMID(target, start, length, text());
}

// ---- LSET and RSET

static bool istextorudt(const ASTNODEREC *expr) {
    switch( DTYPEPLAIN(expr->type) ) {
    case DT_ZSTRING: case DT_WSTRING: case DT_STRING: case DT_FIXSTR: case DT_STRUCT: return true;
    default:                                                                         return false;
    }
}

// Anything else is replaced by an empty text, after an error.
static ASTNODEREC *lrsetoperand(ASTNODEREC *expr) {
    // This must precede the type test, so that a UDT with a conversion to text can count as text.
    // Other UDTs pass the test as DT_STRUCT.
    ASTUDTCASTTOSTR(expr);
    if( istextorudt(expr) ) return expr;
    ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
    ASTFREETREE(expr);
    // A fresh temporary rather than a constant, because the result may be used as a target.
    return ASTCREATEVAR(SYMBADDTEMPVAR(DT_STRING));
}

static ASTNODEREC *lrsettarget() {
    ASTNODEREC *target = CVARORDEREF();
    if( !target ) {
        ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
        return ASTCREATEVAR(SYMBADDTEMPVAR(DT_STRING));
    }
    target = lrsetoperand(target);
    if( ASTISREADONLYEXPR(target) ) ERRPOSTTOKEN(ERR_CANNOT_MODIFY_A_CONSTANT, true);
    return target;
}

bool CLRSETSTATEMENT(int token) {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    ASTNODEREC *target = lrsettarget();
    // Bytes of a UDT can be copied from the left only, so RSET has no form for them.
    if( token == KW_RSET && DTYPEISUDT(target->type) ) ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
    if( !HSKIPASSIGNMARK() ) HEXPECTCOMMA();
    ASTNODEREC *source = lrsetoperand(HREQUIREEXPR(target->type, target->subtype));
    // lrsetoperand has left just texts and UDTs. Two texts are set by the string routine, and two
    // UDTs are copied as memory, with the lengths of both passed.
    if( !DTYPEISUDT(target->type) && !DTYPEISUDT(source->type) )
        return RTLCALLSTRLRSET(target, source, token == KW_RSET);
    if( DTYPEISUDT(target->type) && DTYPEISUDT(source->type) )
        return RTLCALLMEMCOPYCLEAR(target, target->subtype->length, source, source->subtype->length);
    ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
    // One text and one UDT: no call has taken the trees, so both are freed here. The result is
    // true because the error has been posted already.
    ASTFREETREE(target);
    ASTFREETREE(source);
    return true;
}
