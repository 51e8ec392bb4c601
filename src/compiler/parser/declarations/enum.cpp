// ENUM: its elements are constants, in a namespace of their own or in the one around it.

#include "parser/declarations/enum.h"

#include "ast/const.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "parser/declarations/decl.h"
#include "parser/declarations/header-clause.h"
#include "parser/expressions/expr.h"
#include "parser/qualified-name.h"
#include "parser/recovery.h"
#include "parser/statements/assign.h"
#include "parser/statements/block.h"
#include "symbols/enum.h"
#include "symbols/linker-name.h"
#include "symbols/namespace.h"
#include "symbols/nesting.h"

// Reads an ENUM up to END ENUM and makes each element an integer constant. CENUMDECL reads the
// header and creates the symbol; for an enumeration with a scope it pushes the nesting before the
// body and must pop it afterwards. One running value goes by reference from enumbody through
// enumline to elementvalue, which replaces it where a constant is written. After an error a
// generated name or the running value stands in, so that reading can go on.
static void elementvalue(std::string_view name, int64_t &value) {
    if( !HSKIPASSIGNMARK() ) return;
    ASTNODEREC *expr = CEXPRMAIN();
    if( expr && expr->kind == NODE_CONST ) {
        if( DTYPEROWOF(expr->type).cls != DTCLASS_INTEGER ) ERRWARNHERE(WARN_IMPLICIT_CONVERSION, name);
        value = ASTCONSTCONVERTVALUE(expr, DT_INTEGER).i;
        return;
    }
    // The element keeps the running value, as if none had been written. If no expression was read
    // at all, skipping to the comma saves the elements behind it.
    ERRPOSTTOKEN(ERR_EXPECTED_CONSTANT);
    if( !expr ) HSKIPTOTOKEN(',');
    ASTFREETREE(expr);
}

static std::string elementname() {
    // A builtin's name may be an element only in a namespace other than the global one and at
    // scope 0. Elsewhere a generated name replaces it, so its value is still read.
    if( LEXTOKENCLASS() == TKCLASS_BUILTIN && !(symb.ns != &symb.globalns && env.place.scope == 0) ) {
        ERRPOSTTOKEN(ERR_DUPLICATED_DEFINITION);
        LEXADVANCE();
        return SYMBMAKELABELNAME();
    }
    HCHECKPERIODS();
    return LEXTAKETEXT(LEXOPT_DIALECTSUFFIX);
}

static void enumline(SYMBOLREC *enumeration, unsigned attribs, int64_t &value) {
    // A comma may end the line: no name follows, the loop stops, and HENDBODYLINE takes the line
    // end.
    while( LEXATNAME() ) {
        std::string name = elementname();
        elementvalue(name, value);
        if( !SYMBNEWENUMCONST(enumeration, name, value, attribs) ) ERRPOSTLINE(ERR_DUPLICATED_DEFINITION, name);
        // "A, B = 5, C" gives 0, 5 and 6. The sum is made unsigned because signed overflow is
        // undefined; after the largest value comes the smallest.
        value = int64_t(uint64_t(value) + 1);
        if( !HACCEPTCOMMA() ) break;
    }
    if( HENDBODYLINE() ) return;
    ERRPOSTTOKEN(ERR_EXPECTED_END_OF_LINE);
    HSKIPSTMT();
}

// PRINT, show(x), x.y = 5: the module goes on, so END ENUM is missing.
static bool beginsmodulecode() {
    // END stops the body here too, as a keyword that is no name, and is left for CENUMDECL to
    // read.
    if( !LEXATNAME() ) return LEXTOKENCLASS() == TKCLASS_KEYWORD;
    switch( const int next = LEXAHEADID(); next ) {
    case '(': case '.': case TK_FIELDDEREF:
        return true;
    case ',': case TK_STMTSEP: case TK_EOL: case TK_EOF: case TK_COMMENT: case KW_REM:
        return false;
    default:
        return LEXTOKENCLASS() == TKCLASS_BUILTIN && !HISASSIGNMARK(next);
    }
}

static void enumbody(SYMBOLREC *enumeration, unsigned attribs) {
    int64_t value = 0;
    for( ;; ) {
        while( LEXTOKENID() != TK_EOF && (CREMARK() || HSKIPEMPTYSTMTS()) ) {}
        if( LEXTOKENID() == TK_EOF || beginsmodulecode() ) break;
        enumline(enumeration, attribs, value);
    }
    if( enumeration->enumer.elements ) return;
    HPASSOVERMISUSE(enumeration);
    ERRPOSTTOKEN(ERR_ENUM_TYPE_OR_UNION_CANNOT_BE_EMPTY);
}

namespace {
struct ENUMHEADER {
    std::string name, alias;
    unsigned    attribs;
    bool        isexplicit, hasscope;
};
}

static ENUMHEADER readenumheader(unsigned attribs) {
    ENUMHEADER header{ {}, {}, attribs, false, false };
    if( LEXATNAME() ) {
        HCHECKPERIODS();
        header.name = LEXTAKETEXT(LEXOPT_DIALECTSUFFIX);
    } else {
        header.name = SYMBMAKETEMPNAME();
        header.attribs |= ATTR_UNNAMED;
    }
    header.alias = CALIASCLAUSE();
    header.isexplicit = LEXACCEPTTOKEN(KW_EXPLICIT);
    // Without a scope the elements go straight into the namespace around the enumeration, and
    // nothing is pushed or imported.
    header.hasscope = symb.mangling == MANGLING_DEFAULT || header.isexplicit;
    return header;
}

static SYMBOLREC *addenum(const ENUMHEADER &header) {
    if( SYMBOLREC *sym = SYMBNEWENUM(header.name, header.alias, header.attribs, header.hasscope) ) return sym;
    ERRPOSTLINE(ERR_DUPLICATED_DEFINITION, header.name);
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

    // The elements get visible without the enumeration's name, unless EXPLICIT demands it.
    if( header.hasscope && !header.isexplicit ) SYMBIMPORTNAMESPACEHERE(enumeration);

    const bool hasend = LEXACCEPTTOKEN(KW_END);
    if( hasend && LEXACCEPTTOKEN(KW_ENUM) ) return;
    ERRPOSTTOKEN(ERR_EXPECTED_END_ENUM);
    if( hasend ) return HSKIPSTMT();
    // Without END nothing was consumed: the current token may begin a statement of the module, so
    // it is not skipped.
    HLEAVESTMT();
}
