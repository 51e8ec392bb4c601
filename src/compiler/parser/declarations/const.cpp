// CONST.

#include "parser/declarations/const.h"

#include "ast/assign.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/tree.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "parser/declarations/type.h"
#include "parser/expressions/expr.h"
#include "parser/qualified-name.h"
#include "parser/recovery.h"
#include "parser/statements/assign.h"
#include "parser/statements/block.h"
#include "symbols/const.h"

// Parses a CONST statement and defines its constants one by one. A type written before the first
// name holds for the whole list; otherwise each constant may have its own AS clause or suffix, or
// take the type of its value. For each name, CCONSTDECL runs readname, readvalue and define in
// that order, since each relies on the type and name left by the one before. After most errors a
// substitute zero is defined, so that later uses of the name still find a constant.
static bool isinside() { return symb.ns != &symb.globalns; }

static bool maybeconst(DTYPE type) {
    switch( DTYPEPLAIN(type) ) {
    case DT_ANY: case DT_ZSTRING: case DT_WSTRING: case DT_FIXSTR: case DT_STRUCT: case DT_FWDREF: return false;
    default:                                                                                       return true;
    }
}

// DT_NONE: the value's
static FULLTYPE readconsttype() {
    if( !LEXACCEPTTOKEN(KW_AS) ) return {};
    TYPESPEC spec;
    if( !CTYPESPEC(spec, TYPEOPT_CHECKSTRPTR) ) {
        HPOSTNOTYPE(ERR_EXPECTED_IDENTIFIER);
        return { DT_INTEGER };
    }
    if( maybeconst(spec.type) ) return spec;
    ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES, true);
    // Without a type, the constant falls back on that of its value.
    return {};
}

namespace {
// One constant of the statement.
struct CONSTASSIGN {
    FULLTYPE    type;
    unsigned    attribs;
    std::string name{};
    bool        failed = false;

    void error(ERRMSGNUM number) { ERRPOSTLINE(number, name); }

    bool readname() {
        CNAMEPREFIXCHECK();
        ERRMSGNUM refused = HNEWNAMEERROR(isinside());
        if( refused != ERR_NONE ) {
            ERRPOSTTOKEN(refused);
            HSKIPTOTOKEN(',');
            return false;
        }
        HCHECKPERIODS();
        LEXSTRIPSUFFIX(LEXOPT_DIALECTSUFFIX);
        name = LEXTOKENTEXT();
        // Read before the lexer moves on, because the suffix belongs to the current token.
        DTYPE suffix = LEXTOKEN().suffix ? LEXTOKENTYPE() : DT_NONE;
        LEXADVANCE();
        if( DTYPEISNONE(type.type) ) type = readconsttype();
        if( DTYPEISNONE(suffix) ) return true;
        // With both a type and a suffix, the error is reported and the suffix wins.
        if( !DTYPEISNONE(type.type) ) error(ERR_SYNTAX_ERROR);
        type = { suffix };
        attribs |= ATTR_SUFFIXED;
        return true;
    }

    // Yields a tree even after an error, so define needs no null check. `failed` tells the caller
    // to skip what is left of this constant.
    ASTNODEREC *readvalue() {
        if( !HSKIPASSIGNMARK() ) {
            ERRPOSTTOKEN(ERR_EXPECTED_EQUAL);
            failed = true;
        }
        if( ASTNODEREC *value = CEXPRMAIN() ) return value;
        error(ERR_EXPECTED_CONSTANT);
        failed = true;
        return ASTCREATEZEROVALUE(DTYPEISNONE(type.type) ? DTYPE(DT_INTEGER) : type.type, type.subtype);
    }

    ASTNODEREC *replace(ASTNODEREC *value, ERRMSGNUM number, DTYPE wanted) {
        error(number);
        ASTFREETREE(value);
        return ASTCREATEZEROVALUE(wanted);
    }

    // The value as a constant of the declared type
    ASTNODEREC *convert(ASTNODEREC *value) {
        // The substitute is an integer zero, which then goes through the same checks against the
        // declared type as a real value.
        if( value->kind != NODE_CONST ) value = replace(value, ERR_EXPECTED_CONSTANT, DT_INTEGER);
        if( DTYPEISNONE(type.type) ) {
            type = { value->type, value->subtype };
            return value;
        }
        if( !ASTCHECKASSIGNTOTYPE(type.type, type.subtype, value) ) return replace(value, ERR_TYPE_MISMATCH, type.type);
        if( value->type == type.type && value->subtype == type.subtype ) return value;
        if( ASTNODEREC *converted = ASTCREATECONV(type.type, type.subtype, value) ) return converted;
        // The type changes along with the value, so that the zero and the declared type agree.
        type = { DT_INTEGER };
        return replace(value, ERR_INVALID_DATA_TYPES, DT_INTEGER);
    }

    void define(ASTNODEREC *value) {
        CONSTVAL content{};
        // A string literal is kept as its symbol and bypasses convert. The constant takes the
        // literal's own type, even where STRING was declared.
        if( SYMBOLREC *literal = ASTLITSTRSYMOF(value) ) {
            if( !DTYPEISNONE(type.type) && DTYPEPLAIN(type.type) != DT_STRING ) error(ERR_INVALID_DATA_TYPES);
            type = { literal->type };
            content.lit = literal;
        } else {
            value = convert(value);
            content = value->value;
        }
        if( !SYMBDEFINECONST(name, type.type, type.subtype, content, attribs) ) error(ERR_DUPLICATED_DEFINITION);
        // Freed last, because `content` is filled from this tree.
        ASTFREETREE(value);
    }
};
}

void CCONSTDECL(unsigned attribs) {
    if( !HCHECKSTMTALLOWED(STMT_ANYWHERE) ) return HSKIPTOTOKEN(TK_EOL);
    LEXADVANCE();
    FULLTYPE type = readconsttype();
    do {
        // Every constant starts from a fresh copy of the shared type and attributes: in CONST a% =
        // 1, b = 2 the suffix marks only a.
        CONSTASSIGN constant{ type, attribs };
        // In a do loop, `continue` goes to the comma test, so the next constant is still read
        // after a refused name.
        if( !constant.readname() ) continue;
        constant.define(constant.readvalue());
        if( constant.failed ) HSKIPTOTOKEN(',');
    } while( HACCEPTCOMMA() );
}
