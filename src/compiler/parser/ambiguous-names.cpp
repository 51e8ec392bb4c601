// Lookups find the nearer meaning of a name. What follows the name tells where only the other one can stand.
//
// Where both can, the nearer one holds, and a warning tells of the other: a program that compiled means the same.

#include "parser/ambiguous-names.h"

#include "core/env.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "parser/built-ins/builtin.h"
#include "parser/qualified-name.h"
#include "parser/recovery.h"
#include "symbols/dump.h"
#include "symbols/lookup.h"
#include "symbols/proc.h"
#include "symbols/signature.h"
#include "symbols/text.h"

static bool isbuiltin(const SYMBOLREC *sym) {
    return sym->kind == SYMB_KEYWORD || (sym->kind == SYMB_PROC && sym->stats & STAT_RTL);
}

void HWARNAMBIGUOUS(const std::string &word, const std::string &chosen, const SYMBOLREC *other) {
    ERRWARNLINE(WARN_NAME_IS_TYPE_AND_VALUE, {}, LEXLINE(), ERRFORM_BLANK,
                "Ambigious " + word + ", referring to " + chosen + ", instead of " + SYMBDUMPPRETTYTOSTR(other));
}

// ---- elements of an ENUM

static bool needsnoparens(const SYMBOLREC *builtin) {
    if( builtin->kind == SYMB_KEYWORD ) {
        const TOKENID id = builtin->keyword.id;
        return id == KW_COLOR || id == KW_ERR || id == KW_SCREEN || id == KW_WIDTH;
    }
    for( const SYMBOLREC *form = builtin; form; form = form->proc.nextoverload ) {
        const SYMBOLREC *param = SYMBFIRSTPARAM(form);
        if( !SYMBISSUB(form) && (!param || param->param.defval) ) return true;
    }
    return false;
}

// left(..., open cons(..., open err(..., threadcall work(..., threadcall ..work(..., view print()
static bool isoperandahead() {
    const TOKENID next = LEXAHEADID();
    return next == '(' || next == '.' || next == KW_ERR || next == KW_PRINT || LEXAHEADCLASS() == TKCLASS_IDENTIFIER;
}

// In "d = left" the element is meant. TIMER may be either, so it stays the function.
static SYMBCHAIN *elementbehind(const SYMBOLREC *builtin) {
    if( LEXTOKEN().suffix ) return nullptr;
    SYMBCHAIN *chain = SYMBLOOKUPTYPE(LEXTOKENTEXT());
    const SYMBOLREC *element = SYMBFINDBYCLASS(chain, SYMB_CONST);
    if( !element || isoperandahead() ) return nullptr;
    if( needsnoparens(builtin) ) {
        HWARNAMBIGUOUS("name", "the built-in function", element);
        return nullptr;
    }
    HSETTOKENNAME(chain, nullptr);
    SYMBOLREC *parent;
    return CNAMELOOKUP(parent);  // refuses what two ENUMs have
}

void HWARNHIDDENELEMENT(DTYPE type, const SYMBOLREC *subtype, const ASTNODEREC *expr, unsigned begin) {
    if( DTYPEPLAIN(type) != DT_ENUM || (expr->kind != NODE_VAR && expr->kind != NODE_FIELD) ) return;
    if( !expr->sym || expr->subtype == subtype || lex->advances != begin + 1 ) return;  // "other.paid" has one meaning
    const SYMBOLREC *element = SYMBFINDBYCLASS(SYMBLOOKUPTYPE(expr->sym->name), SYMB_CONST);
    if( element && element->subtype == subtype ) HWARNAMBIGUOUS("name", SYMBDUMPPRETTYTOSTR(expr->sym), element);
}

// ---- fields and methods

// A number or text, or a method without parameters
static bool takesnothing(const SYMBOLREC *member) {
    if( member->kind == SYMB_PROC ) return !member->proc.nextoverload && SYMBPARAMCOUNT(member) == 0;
    return member->kind == SYMB_FIELD && !SYMBISARRAY(member) && !DTYPEISPTR(member->type) && !DTYPEISUDT(member->type);
}

// The built-in word that the member hides, unless a base or a namespace has the name, too.
static SYMBOLREC *builtinbehind(const SYMBOLREC *member) {
    if( !takesnothing(member) ) return nullptr;
    SYMBCHAIN *chain = nullptr;
    SYMBOLREC *scope = symb.ns;
    for( SYMBOLREC *ns = scope; (!chain || chain->sym == member) && ns != &symb.globalns; ) {
        const SYMBOLREC *base = SYMBISSTRUCT(ns) ? ns->udt.base : nullptr;
        ns = base ? base->subtype : (scope = SYMBNAMESPACEOF(scope));
        chain = SYMBLOOKUPAT(ns, LEXTOKENTEXT());
    }
    return chain && isbuiltin(chain->sym) ? chain->sym : nullptr;
}

static bool isfunction(const SYMBOLREC *builtin) {
    return builtin->kind != SYMB_KEYWORD || HISBUILTINFUNC(builtin->keyword.id);
}

static bool isargumentahead() {
    switch( LEXAHEADCLASS() ) {
    case TKCLASS_IDENTIFIER: case TKCLASS_BUILTIN: case TKCLASS_NUMBER: case TKCLASS_STRING: return true;
    default: break;
    }
    const TOKENID next = LEXAHEADID();
    return next == KW_STRING || next == KW_USING || next == '#' || (next == '(' && LEXAHEADID(2) != ')');
}

bool HREFUSEHIDDENSTMT(const SYMBOLREC *member) {
    const SYMBOLREC *builtin = isbuiltin(member) ? nullptr : builtinbehind(member);
    if( !builtin || !isargumentahead() ) return false;
    if( builtin->kind == SYMB_KEYWORD && !HISBUILTINSTMT(builtin->keyword.id) ) return false;
    const std::string word = LEXTAKETEXT();
    const ERRNOTE note([&] { return word + " is " + SYMBKINDTOTEXT(member) + ", .." + word + " the built-in one"; });
    HREFUSESTMT(member->kind == SYMB_FIELD ? ERR_EXPECTED_EQUAL : ERR_EXPECTED_END_OF_LINE);
    return true;
}

// ---- what is meant in an expression

SYMBCHAIN *HMEANTINEXPR(SYMBCHAIN *chain) {
    if( COREISQB() || parser.exprflags & EXPR_PREPROCESSOR ) return chain;
    if( isbuiltin(chain->sym) ) {
        if( chain->next && !isfunction(chain->sym) ) return chain;  // in a namespace, LINE gives way by itself
        SYMBCHAIN *element = elementbehind(chain->sym);
        return element ? element : chain;
    }
    SYMBOLREC *builtin = builtinbehind(chain->sym);
    const bool ismeant = builtin && isfunction(builtin) && LEXAHEADID() == '(' && LEXAHEADID(2) != ')';
    return ismeant ? SYMBNEWCHAINPOOL(builtin) : chain;
}
