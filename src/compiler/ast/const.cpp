// Constant nodes. Every maker starts from the widest type and leaves narrowing, and the warning about
// what gets lost, to the conversion that any other expression goes through.

#include "ast/const.h"

#include "ast/conv.h"
#include "ast/init.h"
#include "ast/var.h"
#include "backend/ir.h"
#include "core/escape.h"
#include "core/text.h"
#include "symbols/const.h"
#include "symbols/struct.h"
#include "symbols/var.h"

#include <cmath>
#include <limits>
#include <type_traits>

// Makes constant nodes from numbers and texts, builds zero values for whole types, and reads
// constants back as numbers or as text. A node keeps its number in one cell, as value.f for
// floating-point types and value.i for the others, and this test tells which one holds. Readers go
// through the ASTCONSTGET functions where the type may be either, as these round or reinterpret
// the cell. Texts are not stored in the node: they become variables that hold the literal.
static bool isfloat(const ASTNODEREC *node) { return DTYPEROWOF(node->type).cls == DTCLASS_FLOAT; }

ASTNODEREC *ASTCREATECONSTINT(int64_t value, DTYPE type, SYMBOLREC *subtype) {
    ASTNODEREC *node = ASTALLOCNODE(NODE_CONST, DT_LONGINT);
    node->value.i = value;
    return ASTCREATECONV(type, subtype, node, CONV_DONTCHKPTR);
}

ASTNODEREC *ASTCREATECONSTFLT(double value, DTYPE type) {
    ASTNODEREC *node = ASTALLOCNODE(NODE_CONST, DT_DOUBLE);
    node->value.f = value;
    return ASTCREATECONV(type, nullptr, node);
}

ASTNODEREC *ASTCREATECONSTFROMCELL(CONSTVAL value, DTYPE type, SYMBOLREC *subtype) {
    // The type says which member of the cell is filled; reading the other would give unrelated
    // bits.
    if( DTYPEROWOF(type).cls == DTCLASS_FLOAT ) return ASTCREATECONSTFLT(value.f, type);
    return ASTCREATECONSTINT(value.i, type, subtype);
}

static ASTNODEREC *literalvar(SYMBOLREC *literal) {
    // Without a literal there is no node either, and null goes on to the caller.
    return literal ? ASTCREATEVAR(literal, 0, literal->type) : nullptr;
}

SYMBOLREC *ASTSTRLITERAL(std::string_view text) {
    // The length is that of the text as passed in, before characters are marked.
    return SYMBSTRLITERALVAR(TXTMARKCHARACTERS(text), int64_t(text.size()));
}
ASTNODEREC *ASTCREATESTRLIT(std::string_view text) { return literalvar(ASTSTRLITERAL(text)); }
ASTNODEREC *ASTCREATEWSTRLIT(std::u16string_view text) {
    return literalvar(SYMBWSTRLITERALVAR(TXTMARKCHARACTERSW(text)));
}

ASTNODEREC *ASTCREATEFROMCONSTSYM(SYMBOLREC *constant) {
    DTYPE plain = DTYPEPLAIN(constant->type);
    if( plain == DT_ZSTRING || plain == DT_WSTRING ) return literalvar(constant->constant.value.lit);
    return ASTCREATECONSTFROMCELL(constant->constant.value, constant->type, constant->subtype);
}

// ---- zero values

static ASTNODEREC *zerostruct(DTYPE type, SYMBOLREC *udt) {
    // The scope must be opened before the first field and ended before the tree is closed. Nested
    // structures come back here through ASTCREATEZEROVALUE.
    ASTNODEREC *ini = ASTOPENTYPEINI(type, udt, true);
    ASTTYPEINIPUTSCOPEINI(ini, nullptr, false);
    for( SYMBOLREC *field = SYMBSTRUCTFIRSTFIELD(udt); field; field = SYMBSTRUCTNEXTINITFIELD(field) ) {
        ini->typeini.ofs = field->offset;
        // An array is padded over its whole size, not filled element by element.
        if( SYMBISARRAY(field) ) ASTTYPEINIPUTPAD(ini, SYMBGETREALSIZE(field));
        else ASTTYPEINIPUTASSIGN(ini, ASTCREATEZEROVALUE(field->type, field->subtype), field);
    }
    ASTTYPEINIPUTSCOPEEND(ini, nullptr);
    ASTCLOSETYPEINI(ini, false);
    return ini;
}

ASTNODEREC *ASTCREATEZEROVALUE(DTYPE type, SYMBOLREC *subtype) {
    switch( DTYPEPLAIN(type) ) {
    case DT_ANY:     return ASTCREATECONSTINT(0);
    case DT_ZSTRING:
    case DT_STRING:
    case DT_FIXSTR:  return ASTCREATESTRLIT({});
    case DT_WSTRING: return ASTCREATEWSTRLIT({});
    case DT_STRUCT:  return zerostruct(type, subtype);
    }
    if( DTYPEROWOF(type).cls == DTCLASS_FLOAT ) return ASTCREATECONSTFLT(0.0, type);
    return ASTCREATECONSTINT(0, type, subtype);
}

// ---- values

bool ASTCONSTISZERO(const ASTNODEREC *node) {
    // Compares what the type can hold: 1e-50 as a SINGLE is zero, though the cell still has the
    // DOUBLE.
    return isfloat(node) ? ASTCONSTGETSTORED(node) == 0.0 : node->value.i == 0;
}

bool ASTCONSTNOTNEGATIVE(const ASTNODEREC *node) {
    if( isfloat(node) ) return node->value.f >= 0.0;
    // An unsigned type is never negative, even where its top bit makes value.i look so.
    return !DTYPEROWOF(node->type).issigned || node->value.i >= 0;
}

bool ASTCONSTISBOOLVALUE(const ASTNODEREC *node) {
    if( node->kind != NODE_CONST ) return false;
    int64_t value = ASTCONSTGETINT(node);
    return value == 0 || value == -1;
}

int64_t ASTROUNDTOINT(double value) {
    constexpr double limit = 9223372036854775808.0;
    double rounded = std::nearbyint(value);
    // The limit is 2^63, which itself no longer fits, while -2^63 does. NaN fails both
    // comparisons, so it gives INT64_MIN like any number out of range.
    return rounded >= -limit && rounded < limit ? int64_t(rounded) : INT64_MIN;
}

int64_t ASTCONSTGETINT(const ASTNODEREC *node) {
    return isfloat(node) ? ASTROUNDTOINT(ASTCONSTGETSTORED(node)) : node->value.i;
}

double ASTCONSTGETFLT(const ASTNODEREC *node) {
    if( isfloat(node) ) return node->value.f;
    // With all 64 bits set, an unsigned constant gives about 1.8e19, not -1.
    return DTYPEROWOF(node->type).issigned ? double(node->value.i) : double(uint64_t(node->value.i));
}

double ASTCONSTGETSTORED(const ASTNODEREC *node) {
    const double value = ASTCONSTGETFLT(node);
    // The cell keeps DOUBLE precision even for a SINGLE, so the rounding happens on reading.
    return DTYPEPLAIN(node->type) == DT_SINGLE ? double(float(value)) : value;
}

CONSTVAL ASTCONSTCONVERTVALUE(ASTNODEREC *expr, DTYPE type) {
    ASTNODEREC *node = ASTCREATECONV(type, nullptr, expr);
    // The value is read without a look at the node's kind: the expression must be one that
    // converts to a constant. It is used up here.
    CONSTVAL value = node->value;
    ASTFREENODE(node);
    return value;
}

static std::string digitstext(int digits, double value) {
    // At most 16 digits are asked for; with sign, point and an exponent such as e-308 that makes
    // 23 characters.
    char text[40];
    snprintf(text, sizeof text, "%.*g", digits, value);
    return text;
}

// 15 digits, or 6 of a SINGLE, where they say which number it is: 8.2, not 8.199999999999999.
template<class REAL>
static std::string realtext(REAL value) {
    constexpr int  digits = std::numeric_limits<REAL>::digits10;
    constexpr REAL limit = std::is_same_v<REAL, float> ? 1e6 : 1e15;  // the first number with a digit more
    // -0 equals 0 too, so the assignment drops its sign.
    if( value == 0 && COREISQB() ) value = 0;  // never -0
    const std::string text = digitstext(digits, value);
    const REAL size = std::abs(value);
    // Short text counts only if it reads back as the same number. 8.2 does; a third, as
    // 0.333333333333333, does not and gets a 16th digit. Zero, denormals, infinity and NaN are not
    // normal and take the longer form as well.
    const bool isexact = std::isnormal(value) && REAL(strtod(text.c_str(), nullptr)) == value;
    // From 1e15 up to 1e16, 15 digits would switch to an exponent, while 16 still write
    // 1000000000000000.
    return isexact && (size < limit || size >= 10 * limit) ? text : digitstext(digits + 1, value);  // between: 1e+15
}

// As STR gives it at run time.
static std::string valuetext(const ASTNODEREC *node) {
    switch( DTYPEPLAIN(node->type) ) {
    case DT_DOUBLE:  return realtext(node->value.f);
    case DT_SINGLE:  return realtext(float(node->value.f));
    case DT_BOOLEAN: return node->value.i ? "true" : "false";
    }
    // Unsigned values are read as such: a cell of -1 gives 18446744073709551615.
    return DTYPEROWOF(node->type).issigned ? std::to_string(node->value.i) : std::to_string(uint64_t(node->value.i));
}

// Uses up the node, so the caller must not touch it afterwards.
std::string ASTCONSTTOSTR(ASTNODEREC *node) {
    std::string text = valuetext(node);
    ASTFREENODE(node);
    return text;
}

std::u16string ASTCONSTTOWSTR(ASTNODEREC *node) { return TXTWIDEN(ASTCONSTTOSTR(node)); }

VREGREC *ASTLOADCONST(ASTNODEREC *node) {
    if( !ast.emitting ) return nullptr;
    DTYPE plain = DTYPEPLAIN(node->type);
    return isfloat(node) ? ir.NEWVREGIMMF(plain, node->subtype, node->value.f)
                         : ir.NEWVREGIMM(plain, node->subtype, node->value.i);
}
