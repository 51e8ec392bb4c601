// Initialisers of variables: written ones, references, and the default constructor's.

#include "parser/declarations/var-init.h"

#include "ast/assign.h"
#include "ast/build.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/init.h"
#include "ast/var.h"
#include "core/env.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "parser/declarations/init.h"
#include "parser/expressions/expr.h"
#include "parser/expressions/variable.h"
#include "parser/notes.h"
#include "parser/recovery.h"
#include "symbols/access.h"
#include "symbols/member.h"
#include "symbols/var.h"

// Builds the initialiser tree of a variable, or gives null when there is no tree to store.
// HVARINITIALIZER takes a written value and hands references to HREFINITIALIZER and = ANY to
// anyinitializer; HDEFAULTINIT supplies constructor calls where nothing is written. Written
// values, references among them, then pass through HSTATICINITCHECK, which deletes the tree and
// nulls the caller's pointer when a shared or static variable cannot take it. So a caller must go
// on with the pointer it passed, and expect null after it.
void HSTATICINITCHECK(SYMBOLREC *sym, ASTNODEREC *&ini) {
    if( !ini || !(sym->attrib & (ATTR_SHARED | ATTR_STATIC)) ) return;
    const bool isreference = sym->attrib & ATTR_REF;
    unsigned excused = ATTR_TEMP | ATTR_DESCRIPTOR;
    if( !(sym->attrib & ATTR_SHARED) ) excused |= ATTR_STATIC;

    ERRMSGNUM error = ERR_NONE;
    // The order decides which error shows: a variable-length string is refused even with a
    // constant text. A type with a constructor may have a value that is not constant, but it still
    // has to pass the test for local variables.
    if( DTYPEPLAIN(sym->type) == DT_STRING && !isreference ) error = ERR_VAR_LEN_STRINGS_CANNOT_BE_INITIALIZED;
    else if( !ASTTYPEINIALLCONSTANT(ini) && (isreference || !SYMBHASCTOR(sym)) ) error = ERR_EXPECTED_CONSTANT;
    else if( ASTTREEREFSLOCALVAR(ini, excused) ) error = ERR_LOCAL_SYMBOLS_CANNOT_BE_REFERENCED;
    if( !error ) return;
    const bool istext = error == ERR_VAR_LEN_STRINGS_CANNOT_BE_INITIALIZED;
    const bool canfollow = istext && sym->attrib & ATTR_SHARED && !DTYPEISCONST(sym->type);  // at each call for others
    const ERRNOTE note([=] {
        if( !canfollow ) return std::string();
        return std::string(SYMBISARRAY(sym) ? "lines of their own can assign its elements"
                                            : "a line of its own can assign it");
    });
    ERRPOSTTOKEN(error, istext);
    ASTTYPEINIDELETE(ini);
    ini = nullptr;
}

// Dereferences address 0 as the wanted type, so that after an error the caller still has an
// expression whose address can be taken.
ASTNODEREC *HNULLREFERENCE(DTYPE type, SYMBOLREC *subtype) {
    return ASTCREATEDEREF(ASTCREATECONV(DTYPEADDPTR(type), subtype, ASTCREATECONSTINT(0), CONV_DONTCHKPTR),
                          type, subtype);
}

// A reference to a reference refers to the same variable.
static ASTNODEREC *referredvar(const ASTNODEREC *expr) {
    const ASTNODEREC *var = expr->kind == NODE_DEREF && expr->left && expr->left->kind == NODE_VAR
                                ? expr->left : nullptr;
    // Works only where the reference kept its initialiser in the symbol; otherwise the caller
    // keeps the dereference.
    if( !var || !(var->sym->attrib & ATTR_REF) || var->sym->kind != SYMB_VAR || !var->sym->var.initree ) return nullptr;
    const ASTNODEREC *ini = var->sym->var.initree, *entry = ini->kind == NODE_TYPEINI ? ini->left : nullptr;
    if( !entry || entry->kind != NODE_TYPEINI_ASSIGN || entry->left->kind != NODE_OFFSET ) return nullptr;
    const ASTNODEREC *target = entry->left->left;
    // Copied, because the tree still belongs to the first reference's symbol. With r referring to
    // a, a new reference to r gets a node for a itself.
    return target->kind == NODE_VAR && target->type == expr->type ? ASTCOPYTREE(target) : nullptr;
}

ASTNODEREC *HREFINITIALIZER(SYMBOLREC *sym, ASTNODEREC *&expr) {
    // The result of a call is refused even when its type fits.
    if( !ASTEXPRFITSTYPE(sym->type, sym->subtype, expr) || expr->kind == NODE_CALL || !ASTDENOTESMEMORY(expr) ) {
        ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
        ASTFREETREE(expr);
        expr = HNULLREFERENCE(sym->type, sym->subtype);
    }
    if( ASTNODEREC *target = referredvar(expr) ) {
        ASTFREETREE(expr);
        expr = target;
    }
    // What is stored is an address, so the initialiser has the pointer type and not the type of
    // the variable.
    DTYPE pointer = DTYPEADDPTR(sym->type);
    ASTNODEREC *ini = ASTOPENTYPEINI(pointer, sym->subtype, sym->attrib & ATTR_LOCAL);
    ASTTYPEINIPUTASSIGN(ini, ASTCREATEADDROF(expr), sym, pointer, sym->subtype);
    ASTCLOSETYPEINI(ini, true);
    HSTATICINITCHECK(sym, ini);
    return ini;
}

// = ANY: the variable keeps whatever its memory holds.
static void anyinitializer(SYMBOLREC *sym) {
    if( SYMBARRAYHASUNKNOWNBOUNDS(sym) ) return ERRPOSTTOKEN(ERR_ANY_INITIALIZER_WITH_ELLIPSIS_BOUND);
    // A string is reported but does not get STAT_DONTINIT, the flag that redimtree later reads.
    if( DTYPEPLAIN(sym->type) == DT_STRING ) ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
    else sym->stats |= STAT_DONTINIT;
    if( DTYPEISCONST(sym->type) ) return ERRPOSTTOKEN(ERR_EXPECTED_INITIALIZER);
    LEXADVANCE();
}

// "dim r as Vector = (v + w) * 2": brackets that begin a value of a TYPE hold its fields, or all of it.
static void refuserest(const SYMBOLREC *sym, const ASTNODEREC *ini) {
    const bool fitsvar = CORELANGHAS(LANG_VAR) && !(sym->attrib & (ATTR_SHARED | ATTR_STATIC));
    // After "(v + w)" the first entry is an assignment and the next token is "*", a binary
    // operator, so the rest is reported here.
    const bool iswhole = DTYPEISUDT(sym->type) && ini && ini->left && ini->left->kind == NODE_TYPEINI_ASSIGN;
    if( !fitsvar || !iswhole || HBINARYOPERATOR(LEXTOKENID()) == OP_NONE ) return;
    const ERRNOTE note([] { return std::string("VAR x = ... takes the whole value"); });
    ERRPOSTTOKEN(ERR_EXPECTED_END_OF_LINE);
}

ASTNODEREC *HVARINITIALIZER(SYMBOLREC *sym, bool isdeclared) {
    if( (sym && (sym->attrib & (ATTR_EXTERN | ATTR_COMMON))) || isdeclared ) {
        ERRPOSTTOKEN(ERR_EXTERN_OR_COMMON_CANNOT_BE_INITIALIZED);
        HSKIPSTMT();
        return nullptr;
    }
    if( !CORELANGHAS(LANG_INITIALISER) ) {
        ERRPOSTLANGONLY(LANG_INITIALISER);
        HSKIPSTMT();
        return nullptr;
    }
    LEXADVANCE();
    // Without a symbol the value is skipped up to the next comma, so the names after it are still
    // parsed.
    if( !sym ) {
        HSKIPTOTOKEN(',');
        return nullptr;
    }
    if( sym->attrib & ATTR_REF ) {
        ASTNODEREC *expr = CVARORDEREF(VARORDEREF_INSIDEEXPR);
        if( expr ) return HREFINITIALIZER(sym, expr);
        ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
        HSKIPSTMT();
        return nullptr;
    }
    if( LEXTOKENID() == KW_ANY ) {
        anyinitializer(sym);
        return nullptr;
    }
    ASTNODEREC *ini = CVARINITVALUE(sym, INITOPT_ISDECL);
    HSTATICINITCHECK(sym, ini);
    refuserest(sym, ini);
    return ini;
}

ASTNODEREC *HDEFAULTINIT(SYMBOLREC *sym, bool isdeclared, bool hasdefctor) {
    if( !sym || (sym->attrib & ATTR_EXTERN) ) return nullptr;
    // Tested before the dynamic arrays leave, so they too are reported when their type has
    // constructors but no default one.
    if( !hasdefctor ) {
        if( SYMBHASCTOR(sym) ) HPOSTNODEFAULTCTOR(sym->subtype);
        return nullptr;
    }
    if( isdeclared || (sym->attrib & (ATTR_DYNAMIC | ATTR_COMMON)) ) return nullptr;
    if( !SYMBCHECKACCESS(SYMBSTRUCTDEFAULTCTOR(sym->subtype)) )
        ERRPOSTTOKEN(ERR_DEFAULT_CONSTRUCTOR_HAS_NO_PUBLIC_ACCESS);
    return ASTARRAYCTORLISTINI(sym);
}
