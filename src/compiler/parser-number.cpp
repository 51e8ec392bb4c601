// Conversions between types, maths, LEN and SIZEOF, IIF, and the default types of names.

#include "parser-number.h"

#include "ast-bop.h"
#include "ast-const.h"
#include "ast-conv.h"
#include "ast-fold.h"
#include "ast-iif.h"
#include "ast-temp.h"
#include "ast-tree.h"
#include "core-env.h"
#include "core-error.h"
#include "core-escape.h"
#include "core-text.h"
#include "lex.h"
#include "parser-assign.h"
#include "parser-block.h"
#include "parser-expr-atom.h"
#include "parser-expr-variable.h"
#include "parser-init.h"
#include "parser-type.h"
#include "rtl-string.h"
#include "symb-member.h"
#include "symb-overload.h"
#include "symb-type.h"
#include "symb-var.h"

// Turns keyword built-ins (conversions, number packing, TYPE<>, maths, LEN/SIZEOF, IIF) into
// expression trees. An entry point first gets past its keyword, then reads any size or type given
// before the parenthesis, then the operands, and the helpers choose the opcode, runtime routine or
// constant. Work that can be settled while compiling becomes a constant and the operand's tree is
// freed. When a tree cannot be built, an error is posted and integer 0 takes its place, so callers
// go on with a usable node. The default-letter statement builds no tree; it changes the types that
// later names get.
static ASTNODEREC *refuse(ERRMSGNUM error, bool before = false) {
    ERRPOSTTOKEN(error, before);
    return ASTCREATECONSTINT(0);
}

static ASTNODEREC *orrefuse(ASTNODEREC *expr) { return expr ? expr : refuse(ERR_INVALID_DATA_TYPES); }

// The assembly reader wants the parenthesis itself.
static void closeparen(bool inasm) {
    // In assembly a present ')' stays the current token; anything else still goes through
    // HEXPECTRPAREN.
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
    // The width of a plain CINT follows env.literals.integer, whereas CLNG and CLNGINT are fixed.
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
    // CSIGN and CUNSG leave conversiontype with DT_NONE, since the result depends on the operand;
    // it can be filled in only once the operand has been read.
    if( token == KW_CSIGN ) type = SYMBMAKESIGNED(expr->type);
    if( token == KW_CUNSG ) type = SYMBMAKEUNSIGNED(expr->type);
    int error = 0;
    ASTNODEREC *converted = ASTCREATECONV(type, nullptr, expr, CONV_EXPLICIT | CONV_EXACTCAST, &error);
    // An error code left at 0 means the conversion failed without a more exact reason, so a type
    // mismatch is reported.
    if( !converted ) converted = refuse(error ? ERRMSGNUM(error) : ERR_TYPE_MISMATCH, true);
    closeparen(inasm);
    return converted;
}

// ---- CVI, MKI and the like: numbers as the bytes of a text

// CVI<16>: a single byte has no such form.
static DTYPE sizedpacked(DTYPE plain) {
    DTYPE type = CSIZEDINTEGER(plain, false);
    if( type != DT_BYTE ) return type;
    ERRPOSTTOKEN(ERR_INVALID_SIZE, true);
    return plain;
}

// Shared by both directions, so that MKI and CVI agree on the type. For those two this also reads
// a size such as <16>, which is why callers run it after the keyword and before the opening
// parenthesis.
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
    // Null leaves the operand untouched for a runtime call; the tree is freed only on success.
    // Wide literals, floating-point targets and literals shorter than the target all take the
    // runtime path.
    const SYMBOLREC *literal = ASTLITSTRSYMOF(expr);
    if( !literal || DTYPEPLAIN(literal->type) != DT_ZSTRING || DTYPEROWOF(type).cls != DTCLASS_INTEGER ) return nullptr;
    const std::string bytes = TXTDECODEESCAPES(SYMBLITTEXT(literal));
    const int size = DTYPEROWOF(type).size;
    if( int(bytes.size()) < size ) return nullptr;
    uint64_t value = 0;
    // The first character is the lowest byte, so the loop runs from the last one down: "AB" as a
    // SHORT gives 66 * 256 + 65 = 16961.
    for( int i = size; i--; ) value = value << 8 | uint8_t(bytes[size_t(i)]);
    // Shifting up and back down copies the sign bit into the upper part: two bytes of 255 read as
    // a SHORT give -1, not 65535. For eight bytes the shift is 0.
    const int unused = 64 - size * 8;
    ASTFREETREE(expr);
    return ASTCREATECONSTINT(int64_t(value << unused) >> unused, type);
}

// Integers are told apart by size, not type, because an INTEGER may be as wide as a LONG or a
// LONGINT.
static SYMBOLREC *unpackroutine(DTYPE type) {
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
    // The source is the number type of the same width: SINGLE pairs with 4-byte integers, DOUBLE
    // with 8-byte ones. Two-byte targets have no such partner, and CCVFUNCTION keeps them away
    // from here.
    if( type == DT_DOUBLE ) return RTLPROC("zq_CVDFROMLONGINT");
    if( type == DT_SINGLE ) return RTLPROC("zq_CVSFROML");
    return DTYPEROWOF(type).size == 4 ? RTLPROC("zq_CVLFROMS") : RTLPROC("zq_CVLONGINTFROMD");
}

ASTNODEREC *CCVFUNCTION(int token) {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    const DTYPE type = packedtype(token);
    HEXPECTLPAREN();
    ASTNODEREC *expr = HREQUIREEXPR(DT_STRING);
    HEXPECTRPAREN();
    // A two-byte target uses the text routine even when the operand is a number.
    const bool isunpacked = SYMBISSTRING(expr->type) || DTYPEROWOF(type).size == DTYPETB[DT_SHORT].size;
    if( isunpacked )
        if( ASTNODEREC *constant = unpackliteral(expr, type) ) return constant;
    ASTNODEREC *call = RTLCALL(isunpacked ? unpackroutine(type) : reinterpretroutine(type), { expr });
    // As one routine serves several integer types of equal size, the result is converted to the
    // type that was asked for.
    return orrefuse(call ? ASTCREATECONV(type, nullptr, call) : nullptr);
}

// Unlike unpackroutine this goes by type, and INTEGER has a routine of its own whatever its width.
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
    LEXADVANCE(LEXOPT_STRINGSUFFIX);
    const DTYPE type = packedtype(token);
    HEXPECTLPAREN();
    ASTNODEREC *expr = HREQUIREEXPR();
    HEXPECTRPAREN();
    return orrefuse(RTLCALL(packroutine(type), { expr }));
}

// ---- TYPE<name>(...)

static TYPESPEC inittype() {
    TYPESPEC spec;
    // With <...> the type is written out; without it, the type the surrounding code wants is used.
    if( LEXACCEPTTOKEN(TK_LT) ) {
        if( !CTYPESPEC(spec, TYPEOPT_CHECKSTRPTR) ) {
            ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
            // INTEGER stands in for the unreadable type, so that the search for '>' and the
            // initialiser can still go on.
            spec.type = DT_INTEGER;
        }
        if( LEXACCEPTTOKEN(TK_GT) ) return spec;
        ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
        HSKIPTOTOKEN(TK_GT, true);
        return spec;
    }
    spec.type = parser.wanttype;
    spec.subtype = parser.wantsubtype;
    DTYPE plain = DTYPEPLAIN(spec.type);
    // ANY and a forward reference cannot be initialised any more than a missing type can, so all
    // three end in the error below.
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
        // A type with constructors is built by calling one; the plain initialiser below serves the
        // rest.
        if( SYMBSTRUCTCTORS(spec.subtype) ) return CTEMPCONSTRUCT(spec.subtype);
    }
    // The variable exists only to give CVARINITVALUE a target. References to it must be swapped
    // out of the tree before it is deleted, or the tree would point to a dead symbol. It is
    // deleted even when no value came back.
    SYMBOLREC  *temp = SYMBADDTEMPVAR(spec.type, spec.subtype);
    ASTNODEREC *value = CVARINITVALUE(temp, INITOPT_NONE);
    if( value ) ASTSWAPSYMINTREE(value, temp, nullptr);
    SYMBDELSYMBOL(temp);
    return orrefuse(value);
}

// ---- DEFINT and the like

static DTYPE lettertype(int token) {
    switch( token ) {
    case KW_DEFBYTE:     return DT_BYTE;
    case KW_DEFUBYTE:    return DT_UBYTE;
    case KW_DEFSHORT:    return DT_SHORT;
    case KW_DEFUSHORT:   return DT_USHORT;
    case KW_DEFINT:      return env.literals.integer;
    case KW_DEFUINT:     return DT_UINTEGER;
    case KW_DEFLNG:      return DT_LONG;
    case KW_DEFULNG:     return DT_ULONG;
    case KW_DEFLONGINT:  return DT_LONGINT;
    case KW_DEFULONGINT: return DT_ULONGINT;
    case KW_DEFSNG:      return DT_SINGLE;
    case KW_DEFDBL:      return DT_DOUBLE;
    // DEFSTR lands here, as does any token not listed above.
    default:             return DT_STRING;
    }
}

// 0 after an error
static int readletter() {
    std::string name = LEXTOKENCLASS() <= TKCLASS_OPERATOR ? TXTUPPERCOPY(LEXTOKENTEXT()) : std::string();
    bool isletter = !name.empty() && ((name[0] >= 'A' && name[0] <= 'Z') || name[0] == '_');
    // A longer name such as ABC is reported but still read, and counts as its first letter. A
    // token that starts with no letter is reported and left unread.
    if( name.size() != 1 || !isletter ) ERRPOSTTOKEN(ERR_EXPECTED_COMMA);
    if( !isletter ) return 0;
    LEXADVANCE();
    return name[0];
}

// The result is true even after an error, because the statement has then been skipped and needs no
// other parser.
bool CDEFTYPELETTERS() {
    const bool islang = CORELANGHAS(LANG_DEFAULT_TYPES);
    if( !islang ) ERRPOSTLANGONLY(LANG_DEFAULT_TYPES);
    if( !islang || !HCHECKSTMTALLOWED(COREISQB() ? STMT_ANYWHERE : STMT_DECL) ) {
        HSKIPSTMT();
        return true;
    }
    // The type must be taken before the keyword is passed, as it depends on the current token.
    const DTYPE type = lettertype(LEXTOKENID());
    LEXADVANCE(LEXOPT_NOSUFFIX);
    do {
        int first = readletter();
        // "A-C" gives A and C, a lone "A" gives A for both. A failed first letter makes last 0
        // too, without looking for a '-'.
        int last = first && LEXACCEPTTOKEN('-') ? readletter() : first;
        if( !last ) {
            HSKIPSTMT();
            return true;
        }
        // Set range by range, so those before a faulty one in the list stay in force.
        SYMBSETDEFTYPE(first, last, type);
    } while( HACCEPTCOMMA() );
    return true;
}

// ---- maths

static ASTNODEREC *mathfunction() {
    // This call also moves past the keyword, so no LEXADVANCE is needed.
    const OPCODE op = HTOKENTOOPCODE(true);
    HEXPECTLPAREN();
    ASTNODEREC *expr = HREQUIREEXPR(DT_INTEGER);
    HEXPECTRPAREN();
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

// ---- LEN and SIZEOF

static int64_t bytesize(const ASTNODEREC *expr) {
    bool isliteral;
    return ASTEXPRBYTESIZE(expr, isliteral);
}

// Null: `length` says it, and nothing needs to run.
static ASTNODEREC *runtimelength(ASTNODEREC *expr, int64_t &length) {
    const SYMBOLREC *literal = ASTLITSTRSYMOF(expr);
    // The byte size is the answer unless a case below changes it.
    length = bytesize(expr);
    switch( DTYPEPLAIN(expr->type) ) {
    case DT_STRING:
        return RTLCALLSTRLEN(expr);
    case DT_ZSTRING:
        if( !literal ) return RTLCALLSTRLEN(expr);
        // The stored length counts the terminator: "abc" has 4 and yields 3.
        length = literal->length - 1;
        return nullptr;
    case DT_WSTRING:
        if( !literal ) return RTLCALLWSTRLEN(expr);
        // Counted after decoding, so an escape sequence is measured by the characters it produces.
        length = int64_t(TXTDECODEESCAPESW(SYMBLITWTEXT(literal)).size());
        return nullptr;
    case DT_FIXSTR:
        length--;
        return nullptr;
    case DT_STRUCT: {
        ERRMSGNUM error;
        // A type without its own LEN operator keeps its byte size.
        return SYMBLOOKUPUNOPOVERLOAD(OP_LEN, expr, error) ? ASTCREATEUOP(OP_LEN, expr) : nullptr;
    }
    default:
        return nullptr;
    }
}

static ASTNODEREC *sizeofexpr(ASTNODEREC *expr, bool islen, uint32_t scope) {
    const bool isarray = expr->kind == NODE_NIDXARRAY;
    // For an array named without an index LEN acts like SIZEOF: the byte size is taken and no
    // length routine is called.
    if( isarray ) expr = ASTUNWRAPNIDXARRAY(expr);
    int64_t length = bytesize(expr);
    if( islen && !isarray ) {
        if( ASTNODEREC *call = runtimelength(expr, length) ) {
            // The operand will run as part of the call, so its temporaries pass to the enclosing
            // scope, and the call keeps the tree.
            ASTTEMPSCOPEADOPT(scope);
            return call;
        }
    }
    // Here the operand never runs; its temporaries are dropped along with its tree.
    ASTTEMPSCOPEDISCARD(scope);
    ASTFREETREE(expr);
    return ASTCREATECONSTINT(length);
}

// The characters of a text member, without its terminator
static int64_t textlength(const TYPESPEC &spec) {
    int64_t charsize = DTYPEPLAIN(spec.type) == DT_WSTRING ? DTYPETB[DT_WSTRING].size : 1;
    // With 2-byte characters a member of 20 bytes holds (20 - 2) / 2 = 9; a ZSTRING member of 10
    // bytes also holds 9.
    return (spec.length - charsize) / charsize;
}

static ASTNODEREC *sizeoftype(TYPESPEC &spec, bool islen) {
    SYMBOLREC *member = nullptr;
    bool istextmember = false;
    // A member named after the type replaces the type and length in spec, so the length may be
    // read only afterwards.
    CUDTTYPEMEMBER(spec.type, spec.subtype, spec.length, istextmember, member);
    return ASTCREATECONSTINT(islen && member && istextmember ? textlength(spec) : spec.length);
}

static ASTNODEREC *lensizeof(int token, bool inasm) {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    HEXPECTLPAREN();
    TYPESPEC spec;
    // Opened before it is known whether a type or a value follows, since reading a value may
    // create temporaries. A null result from CTYPEORVALUE means that spec holds a type.
    ASTPUSHTEMPSCOPE();
    ASTNODEREC *expr = CTYPEORVALUE(TOKENID(token), spec);
    uint32_t scope = ASTPOPTEMPSCOPE();
    expr = expr ? sizeofexpr(expr, token == KW_LEN, scope) : sizeoftype(spec, token == KW_LEN);
    closeparen(inasm);
    return expr;
}

ASTNODEREC *CMATHBUILTIN(int token, bool inasm) {
    switch( token ) {
    case KW_LEN: case KW_SIZEOF: return lensizeof(token, inasm);
    case KW_ATAN2:               return atan2function();
    default:                     return mathfunction();
    }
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
    // The second value is read with the first one's type as the wanted type. The first is used
    // here unchecked, so HREQUIREEXPR has to yield a node even after an error.
    ASTNODEREC *falseexpr = branch(trueexpr->type, trueexpr->subtype, falsescope);
    HEXPECTRPAREN();
    // Each scope is handed over with its own value, which ties the temporaries to the branch that
    // needs them.
    ASTNODEREC *iif = ASTCREATEIIF(condition, trueexpr, truescope, falseexpr, falsescope);
    return iif ? iif : refuse(ERR_INVALID_DATA_TYPES, true);
}
