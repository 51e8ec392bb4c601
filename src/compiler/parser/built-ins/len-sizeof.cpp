// LEN and SIZEOF, of values and types. Only OPERATOR LEN and the length of a text that is not known yet leave a call.

#include "parser/built-ins/len-sizeof.h"

#include "ast/const.h"
#include "ast/fold.h"
#include "ast/temp.h"
#include "ast/tree.h"
#include "core/error.h"
#include "core/escape.h"
#include "lexer/lex.h"
#include "parser/built-ins/number.h"
#include "parser/declarations/type.h"
#include "runtime-calls/string.h"
#include "symbols/overload.h"

// Reduces LEN and SIZEOF to a constant where the length is known while compiling, and to a call
// where it isn't. CLENSIZEOF reads a type or a value inside a scope of temporaries, then hands it
// to sizeoftype or sizeofexpr. For a constant the value's tree is freed and its temporaries are
// discarded, so nothing in it runs. When a call stays, it still needs those temporaries, and the
// surrounding scope adopts them.
static int64_t bytesize(const ASTNODEREC *expr) {
    bool isliteral;
    return ASTEXPRBYTESIZE(expr, isliteral);
}

// Null: `length` says it, and nothing needs to run.
static ASTNODEREC *runtimelength(ASTNODEREC *expr, int64_t &length) {
    const SYMBOLREC *literal = ASTLITSTRSYMOF(expr);
    length = bytesize(expr);
    switch( DTYPEPLAIN(expr->type) ) {
    case DT_STRING:
        return RTLCALLSTRLEN(expr);
    case DT_ZSTRING:
        if( !literal ) return RTLCALLSTRLEN(expr);
        // The literal's length counts its terminator: "abc" has 4 and gives 3.
        length = literal->length - 1;
        return nullptr;
    case DT_WSTRING:
        if( !literal ) return RTLCALLWSTRLEN(expr);
        // The text is stored with its escape sequences, which must be decoded before the
        // characters are counted.
        length = int64_t(TXTDECODEESCAPESW(SYMBLITWTEXT(literal)).size());
        return nullptr;
    case DT_FIXSTR:
        // The size holds one byte more than LEN reports: 11 gives 10.
        length--;
        return nullptr;
    case DT_STRUCT: {
        ERRMSGNUM error;
        // Without an operator of its own, a record's LEN is its size, which `length` holds
        // already.
        return SYMBLOOKUPUNOPOVERLOAD(OP_LEN, expr, error) ? ASTCREATEUOP(OP_LEN, expr) : nullptr;
    }
    default:
        return nullptr;
    }
}

static ASTNODEREC *sizeofexpr(ASTNODEREC *expr, bool islen, uint32_t scope) {
    const bool isarray = expr->kind == NODE_NIDXARRAY;
    if( isarray ) expr = ASTUNWRAPNIDXARRAY(expr);
    int64_t length = bytesize(expr);
    if( islen && !isarray ) {
        if( ASTNODEREC *call = runtimelength(expr, length) ) {
            ASTTEMPSCOPEADOPT(scope);
            return call;
        }
    }
    ASTTEMPSCOPEDISCARD(scope);
    ASTFREETREE(expr);
    return ASTCREATECONSTINT(length);
}

// The characters of a text member, without its terminator
static int64_t textlength(const TYPESPEC &spec) {
    int64_t charsize = DTYPEPLAIN(spec.type) == DT_WSTRING ? DTYPETB[DT_WSTRING].size : 1;
    // With wide characters of 4 bytes, a member of 40 bytes gives (40 - 4) / 4 = 9.
    return (spec.length - charsize) / charsize;
}

static ASTNODEREC *sizeoftype(const TYPESPEC &spec, bool islen) {
    const bool istextmember = spec.member && spec.haslength;
    return ASTCREATECONSTINT(islen && istextmember ? textlength(spec) : spec.length);
}

ASTNODEREC *CLENSIZEOF(int token, bool inasm) {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    HEXPECTLPAREN();
    TYPESPEC spec;
    ASTPUSHTEMPSCOPE();
    ASTNODEREC *expr = CTYPEORVALUE(TOKENID(token), spec);
    uint32_t scope = ASTPOPTEMPSCOPE();
    // A null value means that a type was read, which `spec` describes.
    expr = expr ? sizeofexpr(expr, token == KW_LEN, scope) : sizeoftype(spec, token == KW_LEN);
    HCLOSEBUILTIN(inasm);
    return expr;
}
