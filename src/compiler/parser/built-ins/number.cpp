// Conversions between types, maths, and IIF.

#include "parser/built-ins/number.h"

#include "ast/bop.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/fold.h"
#include "ast/iif.h"
#include "ast/temp.h"
#include "ast/tree.h"
#include "core/env.h"
#include "core/error.h"
#include "core/escape.h"
#include "core/habits.h"
#include "lexer/lex.h"
#include "parser/built-ins/builtin.h"
#include "parser/declarations/init.h"
#include "parser/declarations/type.h"
#include "parser/expressions/atom.h"
#include "parser/recovery.h"
#include "parser/statements/assign.h"
#include "runtime-calls/rtl.h"
#include "symbols/member.h"
#include "symbols/type.h"
#include "symbols/var.h"

// Parses the built-ins that turn one value into another: conversions, numbers packed into text and
// back, TYPE, maths and IIF. The entry functions start with the lexer on the keyword, read the
// operands in parentheses and return an expression node. The target type comes from the keyword,
// the operand or what the surrounding expression wants, and must be settled before the conversion
// or run-time call is built. On bad operands an error is posted and a constant 0 returned, so that
// the parser has a node to go on with.
static ASTNODEREC *refuse(ERRMSGNUM error, bool before = false) {
    ERRPOSTTOKEN(error, before);
    return ASTCREATECONSTINT(0);
}

static ASTNODEREC *orrefuse(ASTNODEREC *expr) { return expr ? expr : refuse(ERR_INVALID_DATA_TYPES); }

// Inside ASM a ")" under the lexer is left unread for the line's own reader. With another token
// there, HEXPECTRPAREN still runs and can complain.
void HCLOSEBUILTIN(bool inasm) {
    if( !inasm || LEXTOKENID() != ')' ) HEXPECTRPAREN();
}

// ---- CINT and the like

static DTYPE conversiontype(int token) {
    switch( token ) {
    case KW_CBOOL:    return DT_BOOLEAN;
    case KW_CBYTE:    return DT_BYTE;
    case KW_CUBYTE:   return DT_UBYTE;
    case KW_CSHORT:   return DT_SHORT;
    case KW_CUSHORT:  return DT_USHORT;
    // These two may carry a size behind the keyword, so this function has to run after the keyword
    // is read and before the opening parenthesis.
    case KW_CINT:     return CSIZEDINTEGER(env.literals.integer, false);
    case KW_CUINT:    return CSIZEDINTEGER(DT_UINTEGER, true);
    case KW_CLNG:     return DT_LONG;
    case KW_CULNG:    return DT_ULONG;
    case KW_CLNGINT:  return DT_LONGINT;
    case KW_CULNGINT: return DT_ULONGINT;
    case KW_CSNG:     return DT_SINGLE;
    case KW_CDBL:     return DT_DOUBLE;
    default:          return DT_NONE;  // the operand decides
    }
}

ASTNODEREC *CNUMCONVERSION(int token, bool inasm) {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    DTYPE type = conversiontype(token);
    HEXPECTLPAREN();
    ASTNODEREC *expr = HREQUIREEXPR();
    // CSIGN and CUNSG have DT_NONE up to here, as their type depends on an operand that has just
    // been parsed.
    if( token == KW_CSIGN ) type = SYMBMAKESIGNED(expr->type);
    if( token == KW_CUNSG ) type = SYMBMAKEUNSIGNED(expr->type);
    int error = 0;
    ASTNODEREC *converted = ASTCREATECONV(type, nullptr, expr, CONV_EXPLICIT | CONV_EXACTCAST, &error);
    // An error code of 0 means that no particular reason was given, and a type mismatch is
    // reported. This comes before the parenthesis is closed, while the lexer is still at the
    // operand's end.
    if( !converted ) converted = refuse(error ? ERRMSGNUM(error) : ERR_TYPE_MISMATCH, true);
    HCLOSEBUILTIN(inasm);
    return converted;
}

// ---- CVI, MKI and the like: numbers as the bytes of a text

// CVI<16>: a single byte has no such form.
static DTYPE sizedpacked(DTYPE plain) {
    // After the error the plain type is used, so callers get a type for which there is a routine.
    DTYPE type = CSIZEDINTEGER(plain, false);
    if( type != DT_BYTE ) return type;
    ERRPOSTTOKEN(ERR_INVALID_SIZE, true);
    return plain;
}

// Shared by the CV and MK functions, so that a pair such as CVL and MKL agrees on its type.
// Keywords not listed take the default integer, with an optional size.
static DTYPE packedtype(int token) {
    switch( token ) {
    case KW_CVD: case KW_MKD:               return DT_DOUBLE;
    case KW_CVS: case KW_MKS:               return DT_SINGLE;
    case KW_CVL: case KW_MKL:               return DT_LONG;
    case KW_CVSHORT: case KW_MKSHORT:       return DT_SHORT;
    case KW_CVLONGINT: case KW_MKLONGINT:   return DT_LONGINT;
    default:                                return sizedpacked(env.literals.integer);
    }
}

// A literal that is long enough is read while compiling.
static ASTNODEREC *unpackliteral(ASTNODEREC *expr, DTYPE type) {
    // Null leaves the tree untouched for the run-time call; on success it is freed here.
    // Floating-point types and wide literals are left to run time.
    const SYMBOLREC *literal = ASTLITSTRSYMOF(expr);
    if( !literal || DTYPEPLAIN(literal->type) != DT_ZSTRING || DTYPEROWOF(type).cls != DTCLASS_INTEGER ) return nullptr;
    const std::string bytes = TXTDECODEESCAPES(SYMBLITTEXT(literal));
    const int size = DTYPEROWOF(type).size;
    if( int(bytes.size()) < size ) return nullptr;
    uint64_t value = 0;
    // The lowest byte comes first in the text, so the loop runs from the last byte down. For a
    // SHORT, "AB" gives 66 << 8 | 65 = 16961. The cast to uint8_t keeps bytes above 127 from
    // spilling ones into the higher bits.
    for( int i = size; i--; ) value = value << 8 | uint8_t(bytes[size_t(i)]);
    const int unused = 64 - size * 8;
    ASTFREETREE(expr);
    // Shifting up and back down copies the sign bit: two bytes of 255 make 65535, which is shifted
    // by 48 each way and becomes -1.
    return ASTCREATECONSTINT(int64_t(value << unused) >> unused, type);
}

// All bytes of a STRING * n: those of a number don't end at the first zero, as its text does.
static ASTNODEREC *packedbytes(ASTNODEREC *expr) {
    const int64_t size = RTLSTRSIZEARG(expr);
    if( DTYPEPLAIN(expr->type) != DT_FIXSTR || size <= 0 ) return expr;
    return RTLCALL("zq_StrAllocTempDescZEx", { expr, size - 1 });
}

static SYMBOLREC *unpackroutine(DTYPE type) {
    // Floating-point types are sorted out first, because DOUBLE and LONGINT have the same size.
    // What is left are integers of 2, 4 or 8 bytes, sizedpacked having refused a single byte.
    if( type == DT_DOUBLE ) return RTLPROC("zq_CVD");
    if( type == DT_SINGLE ) return RTLPROC("zq_CVS");
    switch( DTYPEROWOF(type).size ) {
    case 2:  return RTLPROC("zq_CVSHORT");
    case 4:  return RTLPROC("zq_CVL");
    default: return RTLPROC("zq_CVLONGINT");
    }
}

// CVI(1.5): the number's bits
static SYMBOLREC *reinterpretroutine(DTYPE type) {
    if( type == DT_DOUBLE ) return RTLPROC("zq_CVDFROMLONGINT");
    if( type == DT_SINGLE ) return RTLPROC("zq_CVSFROML");
    return DTYPEROWOF(type).size == 4 ? RTLPROC("zq_CVLFROMS") : RTLPROC("zq_CVLONGINTFROMD");
}

ASTNODEREC *CCVFUNCTION(int token) {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    const DTYPE type = packedtype(token);
    HEXPECTLPAREN();
    ASTNODEREC *expr = ASTNARROWTEXT(HREQUIREEXPR(DT_STRING));
    HEXPECTRPAREN();
    // A number is accepted as well as a text. For a 2-byte result even a number goes the text way,
    // since reinterpretroutine has no routine of that size.
    const bool isunpacked = SYMBISSTRING(expr->type) || DTYPEROWOF(type).size == DTYPETB[DT_SHORT].size;
    if( isunpacked )
        if( ASTNODEREC *constant = unpackliteral(expr, type) ) return constant;
    ASTNODEREC *call = isunpacked ? RTLCALL(unpackroutine(type), { packedbytes(expr) })
                                  : RTLCALL(reinterpretroutine(type), { expr });
    // Integer routines are picked by size, so the result may have another type of equal size; the
    // conversion gives it the one asked for.
    return orrefuse(call ? ASTCREATECONV(type, nullptr, call) : nullptr);
}

static SYMBOLREC *packroutine(DTYPE type) {
    switch( type ) {
    case DT_DOUBLE:  return RTLPROC("zq_MKD");
    case DT_SINGLE:  return RTLPROC("zq_MKS");
    case DT_INTEGER: return RTLPROC("zq_MKI");
    case DT_LONG:    return RTLPROC("zq_MKL");
    case DT_SHORT:   return RTLPROC("zq_MKSHORT");
    default:         return RTLPROC("zq_MKLONGINT");
    }
}

ASTNODEREC *CMKFUNCTION(int token) {
    HPASSFUNCNAME(token);
    const DTYPE type = packedtype(token);
    HEXPECTLPAREN();
    ASTNODEREC *expr = HREQUIREEXPR();
    HEXPECTRPAREN();
    return orrefuse(RTLCALL(packroutine(type), { expr }));
}

// ---- TYPE<name>(...)

static TYPESPEC inittype() {
    TYPESPEC spec;
    if( LEXACCEPTTOKEN(TK_LT) ) {
        if( !CTYPESPEC(spec, TYPEOPT_CHECKSTRPTR) ) {
            HPOSTNOTYPE(ERR_EXPECTED_IDENTIFIER);
            spec.type = DT_INTEGER;
        }
        if( LEXACCEPTTOKEN(TK_GT) ) return spec;
        ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
        // Skips the rest of a malformed type up to ">", so that parsing can resume at the
        // operands.
        HSKIPTOTOKEN(TK_GT, true);
        return spec;
    }
    spec.type = parser.wanttype;
    spec.subtype = parser.wantsubtype;
    DTYPE plain = DTYPEPLAIN(spec.type);
    // Without <type> the surrounding expression must supply one. ANY and a type that is just
    // declared ahead can't be initialized, so INTEGER takes their place after the error.
    if( !DTYPEISNONE(spec.type) && plain != DT_ANY && plain != DT_FWDREF ) return spec;
    ERRPOSTTOKEN(ERR_INCOMPLETE_TYPE);
    spec.type = DT_INTEGER;
    spec.subtype = nullptr;
    return spec;
}

ASTNODEREC *CTYPEINITFUNCTION() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    const TYPESPEC spec = inittype();
    HCHECKABSTRACTUDT(spec.type, spec.subtype);
    if( DTYPEISUDT(spec.type) ) {
        if( LEXTOKENID() == '(' ) parser.exprflags &= ~unsigned(EXPR_CALLARGS);  // it is this expression's own
        if( SYMBSTRUCTCTORS(spec.subtype) ) return CTEMPCONSTRUCT(spec.subtype);
    }
    // The temporary exists so that the initializer parser has a variable to fill. Its references
    // must be taken out of the tree before the symbol is deleted, or the tree would point to a
    // deleted symbol.
    SYMBOLREC  *temp = SYMBADDTEMPVAR(spec.type, spec.subtype);
    ASTNODEREC *value = CVARINITVALUE(temp, INITOPT_NONE);
    if( value ) ASTSWAPSYMINTREE(value, temp, nullptr);
    SYMBDELSYMBOL(temp);
    return orrefuse(value);
}

// ---- maths

static ASTNODEREC *mathfunction() {
    const OPCODE op = HTOKENTOOPCODE(true);
    HEXPECTLPAREN();
    ASTNODEREC *expr = HREQUIREEXPR(DT_INTEGER);
    HEXPECTRPAREN();
    const DTYPE type = expr->type;
    // The note must stay in scope until the return, as the errors it explains are posted by
    // ASTCREATEUOP or orrefuse. It holds a copy of the type because the node is handed over by
    // then.
    const ERRNOTE note([type] { return ERRVALUENOTE(DT_DOUBLE, type); });
    return orrefuse(ASTCREATEUOP(op, expr));
}

static ASTNODEREC *atan2function() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    HEXPECTLPAREN();
    ASTNODEREC *y = HREQUIREEXPR();
    HEXPECTCOMMA();
    ASTNODEREC *x = HREQUIREEXPR();
    HEXPECTRPAREN();
    return orrefuse(ASTCREATEBOP(OP_ATAN2, y, x));
}

ASTNODEREC *CMATHBUILTIN(int token) {
    return token == KW_ATAN2 ? atan2function() : mathfunction();
}

// ---- IIF

// Only one of the two runs: each has temporaries of its own.
static ASTNODEREC *branch(DTYPE type, SYMBOLREC *subtype, uint32_t &scope) {
    HEXPECTCOMMA();
    ASTPUSHTEMPSCOPE();
    ASTNODEREC *expr = HREQUIREEXPR(type, subtype);
    scope = ASTPOPTEMPSCOPE();
    return expr;
}

ASTNODEREC *CIIFFUNCTION() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    HEXPECTLPAREN();
    ASTNODEREC *condition = HREQUIREEXPR(DT_INTEGER);
    uint32_t truescope, falsescope;
    ASTNODEREC *trueexpr = branch(DT_NONE, nullptr, truescope);
    // The first branch is parsed with no type wanted, the second with the type of the first, so
    // their order can't be swapped.
    ASTNODEREC *falseexpr = branch(trueexpr->type, trueexpr->subtype, falsescope);
    HEXPECTRPAREN();
    ASTNODEREC *iif = ASTCREATEIIF(condition, trueexpr, truescope, falseexpr, falsescope);
    return iif ? iif : refuse(ERR_INVALID_DATA_TYPES, true);
}
