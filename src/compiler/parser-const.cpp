// CONST, ENUM and OPTION.

#include "parser-const.h"

#include "ast-assign.h"
#include "ast-const.h"
#include "ast-conv.h"
#include "ast-tree.h"
#include "core-env.h"
#include "core-error.h"
#include "core-text.h"
#include "lex.h"
#include "parser-assign.h"
#include "parser-block.h"
#include "parser-clause.h"
#include "parser-decl.h"
#include "parser-expr-atom.h"
#include "parser-expr.h"
#include "parser-name.h"
#include "parser-type.h"
#include "symb-const.h"
#include "symb-keyword.h"
#include "symb-lookup.h"
#include "symb-name.h"
#include "symb-namespace.h"
#include "symb-nesting.h"

static bool isinside() { return symb.ns != &symb.globalns; }

// ---- CONST

struct CONSTTYPE {
    DTYPE      type = DT_NONE;  // none: the value's
    SYMBOLREC *subtype = nullptr;
};

// DT_STRING passes, because define() keeps string literals; the fixed, zero-terminated and wide
// string types do not.
static bool maybeconst(DTYPE type) {
    switch( DTYPEPLAIN(type) ) {
    case DT_ANY: case DT_ZSTRING: case DT_WSTRING: case DT_FIXSTR: case DT_STRUCT: case DT_FWDREF: return false;
    default:                                                                                       return true;
    }
}

// Without AS the type stays none and the value decides it. AS with no type behind it is reported
// and goes on as DT_INTEGER; a type that cannot hold a constant is reported and falls back to
// none.
static CONSTTYPE readconsttype() {
    if( !LEXACCEPTTOKEN(KW_AS) ) return {};
    TYPESPEC spec;
    if( !CTYPESPEC(spec, TYPEOPT_CHECKSTRPTR) ) {
        ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
        return { DT_INTEGER };
    }
    if( maybeconst(spec.type) ) return { spec.type, spec.subtype };
    ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES, true);
    return {};
}

// One constant of the statement.
struct CONSTASSIGN {
    CONSTTYPE   type;
    unsigned    attribs;
    std::string name{};
    bool        failed = false;

    void error(ERRMSGNUM number) { ERRPOSTLINE(number, name); }

    // False means that the name was refused and the tokens up to the next comma are skipped, so
    // the caller must not read a value for it.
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
        // The suffix belongs to the current token, so it is fetched before LEXADVANCE() replaces
        // that token.
        DTYPE suffix = LEXTOKEN().suffix ? LEXTOKENTYPE() : DT_NONE;
        LEXADVANCE();
        // A type in front of the first name holds for the whole statement; AS behind a name is
        // read only when there was none.
        if( DTYPEISNONE(type.type) ) type = readconsttype();
        if( DTYPEISNONE(suffix) ) return true;
        // A suffix together with a declared type is an error, but parsing goes on and the suffix
        // wins.
        if( !DTYPEISNONE(type.type) ) error(ERR_SYNTAX_ERROR);
        type = { suffix };
        attribs |= ATTR_SUFFIXED;
        return true;
    }

    // Gives a node in each case. A missing "=" still lets the expression be read, and a missing
    // expression becomes a zero of the declared type, or of DT_INTEGER. `failed` makes CCONSTDECL
    // skip to the next comma once the name is defined.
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

    // Frees the refused value, so the caller must go on with the returned node alone.
    ASTNODEREC *replace(ASTNODEREC *value, ERRMSGNUM number, DTYPE wanted) {
        error(number);
        ASTFREETREE(value);
        return ASTCREATEZEROVALUE(wanted);
    }

    // The value as a constant of the declared type
    ASTNODEREC *convert(ASTNODEREC *value) {
        // An expression that is no constant becomes an integer zero, which then goes through the
        // same type checks as a real value.
        if( value->kind != NODE_CONST ) value = replace(value, ERR_EXPECTED_CONSTANT, DT_INTEGER);
        if( DTYPEISNONE(type.type) ) {
            type = { value->type, value->subtype };
            return value;
        }
        if( !ASTCANASSIGNTOTYPE(type.type, type.subtype, value) ) return replace(value, ERR_TYPE_MISMATCH, type.type);
        if( value->type == type.type && value->subtype == type.subtype ) return value;
        if( ASTNODEREC *converted = ASTCREATECONV(type.type, type.subtype, value) ) return converted;
        // The type changes along with the value, so that the symbol is not entered with a type its
        // content does not have.
        type = { DT_INTEGER };
        return replace(value, ERR_INVALID_DATA_TYPES, DT_INTEGER);
    }

    void define(ASTNODEREC *value) {
        CONSTVAL content{};
        // A string literal is kept as its symbol and bypasses convert(). A declared type other
        // than DT_STRING is reported, and the constant is then defined with the literal's own
        // type.
        if( SYMBOLREC *literal = ASTLITSTRSYMOF(value) ) {
            if( !DTYPEISNONE(type.type) && DTYPEPLAIN(type.type) != DT_STRING ) error(ERR_INVALID_DATA_TYPES);
            type = { literal->type };
            content.lit = literal;
        } else {
            value = convert(value);
            content = value->value;
        }
        if( !SYMBDEFINECONST(name, type.type, type.subtype, content, attribs) ) error(ERR_DUPLICATED_DEFINITION);
        // By now `content` holds a copy of the node's value or the literal's symbol, so the node
        // is no longer needed, whether or not the name was a duplicate.
        ASTFREETREE(value);
    }
};

void CCONSTDECL(unsigned attribs) {
    if( !HCHECKSTMTALLOWED(STMT_ANYWHERE) ) return HSKIPTOTOKEN(TK_EOL);
    LEXADVANCE();
    CONSTTYPE type = readconsttype();
    do {
        // Each name starts from a fresh copy of the type and attributes. In "a% = 1, b = 2" the
        // suffix and ATTR_SUFFIXED therefore stay with a.
        CONSTASSIGN constant{ type, attribs };
        // In a do loop `continue` still evaluates the condition, so after a refused name the comma
        // is taken and the next one is read.
        if( !constant.readname() ) continue;
        constant.define(constant.readvalue());
        if( constant.failed ) HSKIPTOTOKEN(',');
    } while( HACCEPTCOMMA() );
}

// ---- ENUM

static void elementvalue(std::string_view name, int64_t &value) {
    // Without "=" the element takes the running value as it stands: "A, B = 5, C" gives 0, 5 and
    // 6.
    if( !HSKIPASSIGNMARK() ) return;
    ASTNODEREC *expr = CEXPRMAIN();
    if( expr && expr->kind == NODE_CONST ) {
        // A constant of another type class is accepted with a warning and converted to an integer.
        if( DTYPEROWOF(expr->type).cls != DTCLASS_INTEGER ) ERRWARNHERE(WARN_IMPLICIT_CONVERSION, name);
        value = ASTCONSTCONVERTVALUE(expr, DT_INTEGER).i;
        return;
    }
    ERRPOSTTOKEN(ERR_EXPECTED_CONSTANT);
    // Tokens are skipped only when no expression was read. `value` is left alone, so the element
    // still gets the running number.
    if( !expr ) HSKIPTOTOKEN(',');
    ASTFREETREE(expr);
}

static std::string elementname() {
    // A built-in word can name an element only inside a namespace and at scope 0. Elsewhere it is
    // reported, and a generated name takes its place so that the numbering goes on.
    if( LEXTOKENCLASS() == TKCLASS_BUILTIN && !(isinside() && env.scope == 0) ) {
        ERRPOSTTOKEN(ERR_DUPLICATED_DEFINITION);
        LEXADVANCE();
        return SYMBMAKELABELNAME();
    }
    HCHECKPERIODS();
    return LEXTAKETEXT(LEXOPT_DIALECTSUFFIX);
}

static void enumline(SYMBOLREC *enumeration, unsigned attribs, int64_t &value) {
    while( LEXATNAME() ) {
        std::string name = elementname();
        elementvalue(name, value);
        if( !SYMBNEWENUMCONST(enumeration, name, value, attribs) ) ERRPOSTLINE(ERR_DUPLICATED_DEFINITION, name);
        // Added as unsigned because signed overflow is undefined: after 9223372036854775807 the
        // next element is -9223372036854775808.
        value = int64_t(uint64_t(value) + 1);
        // After a comma at the end of the line the loop stops at LEXATNAME(), so a trailing comma
        // is accepted.
        if( !HACCEPTCOMMA() ) break;
    }
    if( HENDBODYLINE() ) return;
    ERRPOSTTOKEN(ERR_EXPECTED_END_OF_LINE);
    HSKIPSTMT();
}

// PRINT, show(x), x.y = 5: the module goes on, so END ENUM is missing.
static bool beginsmodulecode() {
    // A word of the keyword class ends the body, which is also how END stops the loop in
    // enumbody().
    if( !LEXATNAME() ) return LEXTOKENCLASS() == TKCLASS_KEYWORD;
    switch( const int next = LEXAHEADID(); next ) {
    case '(': case '.': case TK_FIELDDEREF:
        return true;
    // A comma, a comment or the end of the line makes the word an element, even if it is a
    // built-in name.
    case ',': case TK_STMTSEP: case TK_EOL: case TK_EOF: case TK_COMMENT: case KW_REM:
        return false;
    default:
        // A built-in word before anything else starts a statement, but one before "=" is an
        // element with a value.
        return LEXTOKENCLASS() == TKCLASS_BUILTIN && !HISASSIGNMARK(next);
    }
}

static void enumbody(SYMBOLREC *enumeration, unsigned attribs) {
    // Shared by all lines of the body, so an element continues the count of the line above it.
    int64_t value = 0;
    for( ;; ) {
        while( LEXTOKENID() != TK_EOF && (CREMARK() || HSKIPEMPTYSTMTS()) ) {}
        if( LEXTOKENID() == TK_EOF || beginsmodulecode() ) break;
        enumline(enumeration, attribs, value);
    }
    if( !enumeration->enumer.elements ) ERRPOSTTOKEN(ERR_ENUM_TYPE_OR_UNION_CANNOT_BE_EMPTY);
}

struct ENUMHEADER {
    std::string name, alias;
    unsigned    attribs;
    bool        isexplicit, hasscope;
};

static ENUMHEADER readenumheader(unsigned attribs) {
    ENUMHEADER header{ {}, {}, attribs, false, false };
    if( LEXATNAME() ) {
        HCHECKPERIODS();
        header.name = LEXTAKETEXT(LEXOPT_DIALECTSUFFIX);
    } else {
        // The symbol needs a name in any case; ATTR_UNNAMED marks it as one that the source does
        // not contain.
        header.name = SYMBMAKETEMPNAME();
        header.attribs |= ATTR_UNNAMED;
    }
    header.alias = CALIASCLAUSE();
    header.isexplicit = LEXACCEPTTOKEN(KW_EXPLICIT);
    // Under the default mangling each ENUM has a scope of its own; under another mangling only an
    // EXPLICIT one has.
    header.hasscope = symb.mangling == MANGLING_DEFAULT || header.isexplicit;
    return header;
}

static SYMBOLREC *addenum(const ENUMHEADER &header) {
    if( SYMBOLREC *sym = SYMBNEWENUM(header.name, header.alias, header.attribs, header.hasscope) ) return sym;
    ERRPOSTLINE(ERR_DUPLICATED_DEFINITION, header.name);
    // A duplicate is entered again under a generated name, without alias and attributes, so that
    // its body can still be parsed.
    return SYMBNEWENUM(SYMBMAKELABELNAME(), {}, 0, header.hasscope);
}

void CENUMDECL(unsigned attribs) {
    if( !HCHECKSTMTALLOWED(STMT_ANYWHERE) ) return HSKIPTOMATCHINGEND(KW_ENUM);
    LEXADVANCE();
    ENUMHEADER header = readenumheader(attribs);
    SYMBOLREC *enumeration = addenum(header);
    if( !HENDBODYLINE() ) {
        ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
        HSKIPSTMT();
    }
    if( header.hasscope ) SYMBPUSHNESTING(enumeration);
    enumbody(enumeration, attribs);
    if( header.hasscope ) SYMBPOPNESTING();

    // Must follow SYMBPOPNESTING(), since the names are to be imported into the scope around the
    // ENUM. EXPLICIT leaves them reachable through the ENUM's name alone.
    if( header.hasscope && !header.isexplicit ) SYMBIMPORTNAMESPACEHERE(enumeration);

    const bool hasend = LEXACCEPTTOKEN(KW_END);
    if( hasend && LEXACCEPTTOKEN(KW_ENUM) ) return;
    ERRPOSTTOKEN(ERR_EXPECTED_END_ENUM);
    if( hasend ) return HSKIPSTMT();
    LEXRENEWNAMES();
    // With no END here the current token already belongs to the next statement, so it is not
    // skipped. stmtleft stays false at the end of the file and inside a TYPE.
    parser.stmtleft = LEXTOKENID() != TK_EOF && env.innermost != KW_TYPE;
}

// ---- OPTION

static void setgosub(bool on) {
    if( CORELANGHAS(LANG_GOSUB) ) env.gosub = on;
    else ERRPOSTLANGONLY(LANG_GOSUB);
    LEXADVANCE();
}

static void optionbase() {
    if( LEXTOKENCLASS() != TKCLASS_NUMBER ) {
        ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
        return HSKIPSTMT();
    }
    env.arraybase = HCONSTINTOF(CNUMBERTOKEN(), DT_INTEGER);
}

// A name of the runtime library, or a define, that the program may use itself from now on
static ERRMSGNUM removalerror(const SYMBOLREC *sym) {
    // A procedure of the program itself gets the same error as an unknown name; only runtime
    // library procedures and defines pass on to the next tests.
    if( !sym || (sym->kind == SYMB_PROC && !(sym->stats & STAT_RTL)) ) return ERR_EXPECTED_IDENTIFIER;
    if( SYMBNAMESPACEOF(sym) != &symb.globalns ) return ERR_SYMBOLS_INSIDE_NAMESPACES_CANNOT_BE_REMOVED;
    return sym->stats & STAT_CANTUNDEF ? ERR_SYMBOL_CANNOT_BE_UNDEFINED : ERR_NONE;
}

static void nokeyworditem() {
    SYMBCHAIN *chain = nullptr;
    SYMBOLREC *sym = nullptr;
    ERRMSGNUM  error = ERR_NONE;
    // Read without macro expansion; otherwise the name of a define would be replaced by its text
    // before it could be removed.
    switch( LEXTOKENCLASS(LEXOPT_NODEFINE) ) {
    case TKCLASS_IDENTIFIER:
        chain = LEXTOKENCHAIN();
        sym = SYMBFINDBYCLASS(chain, SYMB_PROC);
        if( !sym ) sym = SYMBFINDBYCLASS(chain, SYMB_DEFINE);
        error = removalerror(sym);
        break;
    case TKCLASS_KEYWORD: case TKCLASS_BUILTIN:
        chain = LEXTOKENCHAIN();
        if( chain ) sym = chain->sym;
        else error = ERR_EXPECTED_IDENTIFIER;
        break;
    default:
        ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
        return HSKIPTOTOKEN(',');
    }
    if( error == ERR_NONE ) SYMBDELFROMHASH(sym);
    else ERRPOSTTOKEN(error);
    LEXADVANCE();
}

static void optionnokeyword() {
    do nokeyworditem();
    while( LEXACCEPTTOKEN(',', LEXOPT_NODEFINE) );
}

static void wordoption() {
    // The words before NOGOSUB are passed as they are recognised. NOGOSUB is only compared,
    // because setgosub() passes the word itself.
    if( LEXACCEPTWORD("EXPLICIT") ) env.explicitvars = true;
    else if( LEXACCEPTWORD("PRIVATE") ) env.publicprocs = false;
    else if( LEXACCEPTWORD("ESCAPE") ) env.escapes = true;
    else if( LEXACCEPTWORD("BASE") ) optionbase();
    else if( LEXACCEPTWORD("NOKEYWORD", LEXOPT_NODEFINE | LEXOPT_NOSUFFIX) ) optionnokeyword();
    else if( TXTUPPERCOPY(LEXTOKENTEXT()) == "NOGOSUB" ) setgosub(false);
    else ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
}

void COPTIONSTMT() {
    if( !CORELANGHAS(LANG_OPTION) ) {
        ERRPOSTLANGONLY(LANG_OPTION);
        return HSKIPSTMT();
    }
    if( HREFUSEPLACE(STMT_DECL) ) return;
    LEXADVANCE(LEXOPT_NOSUFFIX);
    switch( LEXTOKENID() ) {
    case KW_STATIC:  env.dynamicarrays = false; break;
    case KW_DYNAMIC: env.dynamicarrays = true; break;
    case KW_BYVAL:   env.passing = PASSING_BYVAL; break;
    // Returns at once, as setgosub() and wordoption() pass their own words; the LEXADVANCE() below
    // would swallow one token more.
    case KW_GOSUB:   return setgosub(true);
    default:         return wordoption();
    }
    LEXADVANCE();
}
