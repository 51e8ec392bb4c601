// What a name at the start of a statement does, and how procedures get their results.
//
// A lookup chain holds everything of one name, nearest first: the first symbol that can begin a statement does.

#include "parser/statements/ident.h"

#include "ast/assign.h"
#include "ast/build.h"
#include "ast/const.h"
#include "ast/init.h"
#include "ast/proc.h"
#include "ast/tree.h"
#include "ast/var.h"
#include "core/env.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "parser/ambiguous-names.h"
#include "parser/built-ins/builtin.h"
#include "parser/built-ins/memory.h"
#include "parser/declarations/init.h"
#include "parser/expressions/atom.h"
#include "parser/expressions/call.h"
#include "parser/expressions/expr.h"
#include "parser/expressions/variable.h"
#include "parser/notes.h"
#include "parser/qualified-name.h"
#include "parser/recovery.h"
#include "parser/statements/assign.h"
#include "parser/statements/block.h"
#include "runtime-calls/rtl.h"
#include "symbols/member.h"
#include "symbols/proc.h"
#include "symbols/var.h"

// ---- statements that begin with a symbol

static void variablestmt(ASTNODEREC *expr, bool iscall) {
    if( !expr ) return;  // a call that is appended already, or a fault that is reported
    expr = HLEAVEPARENS(expr);
    // After CALL only a call may remain. Without CALL the expression may also be the target of an
    // assignment, which HASSIGNORCALL reads on.
    if( !iscall || expr->kind == NODE_CALL ) return HASSIGNORCALL(expr);
    ASTFREETREE(expr);
    return HREFUSESTMT(ERR_SYNTAX_ERROR);
}

// name = ...: a result, unless the name is a property that is set.
static bool isresultassignment(const SYMBOLREC *proc) {
    // The name has been passed already: the current token is the one behind it.
    if( !HISASSIGNMARK(LEXTOKENID()) ) return false;
    if( !(proc->pattrib & PATTR_PROPERTY) ) return true;
    // Inside a property of the same overload set, the parameter count decides. With 1 parameter "p
    // = 5" sets the result; with 2 it is no result and goes on as a call that sets the property.
    return (env.place.proc->pattrib & PATTR_PROPERTY) && env.place.proc->proc.paramcount == 1
           && SYMBPROCINOVERLOADSET(env.place.proc, proc);
}

static void HPROCNAMESTMT(SYMBOLREC *parent, SYMBOLREC *proc, bool iscall) {
    LEXADVANCE(LEXOPT_DIALECTSUFFIX);
    if( isresultassignment(proc) ) {
        // "call f = 1" is neither a call nor a result.
        if( iscall ) return HREFUSESTMT(ERR_SYNTAX_ERROR);
        // Only the procedure that is being compiled, or an overload of it, can get a result
        // through its name.
        if( !SYMBPROCINOVERLOADSET(env.place.proc, proc) ) {
            HPASSOVERMISUSE(proc);  // "dim pos as long" was refused
            return HREFUSESTMT(ERR_RESULT_ASSIGNMENT_OUTSIDE_OF_FUNCTION);
        }
        // Passes the assignment mark, as CSETFUNCRESULT starts at the value.
        LEXADVANCE();
        return CSETFUNCRESULT(false);
    }
    // Null means that the call is complete. Otherwise the call yields something that can be
    // assigned to, and the rest of the statement is read as that assignment.
    if( ASTNODEREC *target = CCALLSTATEMENT(parent, proc, nullptr, nullptr, false) ) HASSIGNREST(target);
}

// False: the name begins no statement.
static bool HIDENTSYMBOLSTMT(SYMBOLREC *parent, SYMBCHAIN *chain, bool iscall) {
    for( ; chain; chain = chain->next ) {
        for( SYMBOLREC *sym = chain->sym; sym; sym = sym->hashnext ) {
            switch( sym->kind ) {
            case SYMB_VAR:     variablestmt(CVARIABLEEX(chain), iscall); return true;
            case SYMB_CONST:   variablestmt(CCONSTNAME(sym), iscall); return true;
            case SYMB_PROC:    HPROCNAMESTMT(parent, sym, iscall); return true;
            // The answer of the built-in is final: when it is false, no farther symbol is tried.
            case SYMB_KEYWORD: return CBUILTINSTMT(sym->keyword.id);
            case SYMB_FIELD:   variablestmt(CIMPLICITDATAMEMBER(parent), iscall); return true;
            default:           break;
            }
        }
    }
    return false;
}

static bool lookupstmt() {
    SYMBOLREC *parent;
    SYMBCHAIN *chain = CNAMELOOKUP(parent, NAMEOPT_DEFAULT | NAMEOPT_UDT);
    // Only a name without a qualifier is tested for this. True, because the statement is dealt
    // with and nobody else should try it.
    if( chain && !parent && HREFUSEHIDDENSTMT(chain->sym) ) return true;
    return HIDENTSYMBOLSTMT(parent, chain, false);
}

// ---- constructors and bases

static bool hascode(SYMBOLREC *proc) {
    // A base initializer is kept beside the procedure and not among its statements, so it has to
    // be asked for separately.
    return ASTFIRSTCODESTMT(env.place.procnode) || SYMBPROCEXTRA(proc)->baseinit;
}

static void ctorchaincall() {
    SYMBOLREC *proc = env.place.proc;
    if( !proc || !(proc->pattrib & PATTR_CONSTRUCTOR) ) return HREFUSESTMT(ERR_ILLEGAL_OUTSIDE_CONSTRUCTOR_BLOCK);
    // Reported, but parsing goes on, so that the arguments of the call are checked too.
    if( hascode(proc) ) ERRPOSTTOKEN(ERR_CONSTRUCTOR_CHAIN_CALL_NOT_AT_TOP);
    proc->stats |= STAT_CTORINITED;
    LEXADVANCE(LEXOPT_NOSUFFIX);
    // The first parameter is the instance. Handing it on makes the other constructor work on the
    // same object instead of a new one.
    ASTNODEREC *instance = ASTVARMEMBER(proc->proc.params.head->param.var);
    CCALLSTATEMENT(nullptr, SYMBSTRUCTCTORS(SYMBNAMESPACEOF(proc)), nullptr, instance, false);
}

// Returns an initializer tree for the field that holds the base. A base without constructors takes
// an ordinary initializer; otherwise the tree holds either a constructor call or an assignment to
// the field.
static ASTNODEREC *parsebaseinit(SYMBOLREC *base) {
    if( !SYMBSTRUCTCTORS(base->subtype) ) return CVARINITVALUE(base, INITOPT_ISDECL);
    ASTNODEREC *ini = ASTOPENTYPEINI(DT_STRUCT, base->subtype, true);
    ASTNODEREC *value = CTEMPCONSTRUCT(base->subtype);
    // The constructor call was built for a temporary. It is turned into a plain call here, so that
    // the initializer can direct it at the base field.
    if( value->kind == NODE_CALLCTOR ) ASTTYPEINIPUTCTORCALL(ini, base, ASTCALLCTORTOCALL(value));
    else ASTTYPEINIPUTASSIGN(ini, value, base);
    ASTCLOSETYPEINI(ini, true);
    return ini;
}

static void baseinit() {
    SYMBOLREC *proc = env.place.proc;
    if( proc ) HPASSOVERMISUSE(SYMBNAMESPACEOF(proc));
    ERRMSGNUM error = ERR_NONE;
    // The order matters: the later tests read the procedure and its type, which only exist once
    // this one has passed.
    if( !proc || !(proc->pattrib & PATTR_CONSTRUCTOR) ) error = ERR_ILLEGAL_OUTSIDE_CONSTRUCTOR_BLOCK;
    else if( !SYMBNAMESPACEOF(proc)->udt.base ) error = ERR_UDT_NOT_DERIVED;
    else if( hascode(proc) ) error = ERR_BASE_INITIALIZER_NOT_AT_TOP;
    if( error ) return HREFUSESTMT(error);
    LEXADVANCE(LEXOPT_NOSUFFIX);
    // Stored, not appended as a statement. As hascode() looks at this field, a second initializer
    // in the same constructor is refused.
    SYMBPROCEXTRA(proc)->baseinit = parsebaseinit(SYMBNAMESPACEOF(proc)->udt.base);
}

// Gives HPASSBASES its null result together with the report.
static SYMBOLREC *refusebase(ERRMSGNUM error) {
    HREFUSESTMT(error);
    return nullptr;
}

// Starts with BASE as the current token. For BASE.BASE.x the first round passes "BASE." and moves
// on to the type of the base; the second passes "BASE." again, finds x and returns the base field
// of that type.
SYMBOLREC *HPASSBASES() {
    if( !env.place.proc || !(env.place.proc->pattrib & PATTR_METHOD) ) return refusebase(ERR_ILLEGAL_OUTSIDE_METHOD);
    for( SYMBOLREC *udt = SYMBNAMESPACEOF(env.place.proc);; ) {
        SYMBOLREC *base = udt->udt.base;
        // Tested before advancing, so the error stands at the BASE that has no type to lead to.
        if( !base ) {
            HPASSOVERMISUSE(udt);
            return refusebase(ERR_UDT_NOT_DERIVED);
        }
        // The period has to arrive as a token of its own for the test below.
        LEXADVANCE(LEXOPT_NOSUFFIX | LEXOPT_NODOTS);
        if( !LEXACCEPTTOKEN('.') ) return refusebase(ERR_EXPECTED_PERIOD);
        if( LEXTOKENID() != KW_BASE ) return base;
        udt = base->subtype;
    }
}

static void basememberstmt() {
    // The lookup starts in the type of the base, and without virtual dispatch: an overriding
    // method that calls the base's version would otherwise end up in itself.
    if( SYMBOLREC *base = HPASSBASES() )
        variablestmt(CIMPLICITDATAMEMBER(base->subtype, CALLOPT_NOVIRTUAL), false);
}

// ---- statements that begin with a keyword

static void callstmt() {
    if( !CORELANGHAS(LANG_CALL) ) return HREFUSESTMTLANG(LANG_CALL);
    LEXADVANCE(LEXOPT_NOSUFFIX);
    SYMBOLREC *parent;
    SYMBCHAIN *chain = CNAMELOOKUP(parent);
    // An unknown name and a known one that cannot be called get different errors.
    if( !chain ) HREFUSESTMT(ERR_EXPECTED_IDENTIFIER);
    else if( !HIDENTSYMBOLSTMT(parent, chain, true) ) HREFUSESTMT(ERR_SYNTAX_ERROR);
}

// FUNCTION = x, OPERATOR = x, PROPERTY = x
static void keywordresult(TOKENID keyword) {
    // Zero outside procedures, so the tests below need no null check of their own.
    unsigned pattrib = env.place.proc ? env.place.proc->pattrib : 0;
    if( keyword == KW_FUNCTION ) {
        if( HINMODULECODE() ) return HREFUSESTMT(ERR_ILLEGAL_OUTSIDE_FUNCTION_BLOCK);
        // The wrong keyword inside a procedure is only reported, and the result is still set.
        // Where no procedure could take a result, the statement is refused as a whole.
        if( pattrib & PATTR_OPERATOR ) ERRPOSTTOKEN(ERR_EXPECTED_OPERATOR);
        else if( pattrib & PATTR_PROPERTY ) ERRPOSTTOKEN(ERR_EXPECTED_PROPERTY);
    } else if( keyword == KW_OPERATOR ) {
        // Stricter than the other two: outside an operator nothing is parsed on.
        if( !(pattrib & PATTR_OPERATOR) ) return HREFUSESTMT(ERR_ILLEGAL_OUTSIDE_OPERATOR_BLOCK);
    } else {
        if( HINMODULECODE() ) return HREFUSESTMT(ERR_ILLEGAL_OUTSIDE_PROPERTY_BLOCK);
        if( !(pattrib & PATTR_PROPERTY) ) ERRPOSTTOKEN(ERR_ILLEGAL_OUTSIDE_PROPERTY_BLOCK);
    }
    // The first step passes the keyword, the second the assignment mark.
    LEXADVANCE(LEXOPT_NOSUFFIX);
    LEXADVANCE();
    return CSETFUNCRESULT(false);
}

static bool keywordstmt() {
    switch( TOKENID keyword = LEXTOKENID() ) {
    case KW_FUNCTION: case KW_OPERATOR: case KW_PROPERTY: keywordresult(keyword); return true;
    case KW_CONSTRUCTOR: ctorchaincall(); return true;
    // The token behind BASE decides: a period leads to a member, anything else to the initializer
    // of the base.
    case KW_BASE:        LEXAHEADID() == '.' ? basememberstmt() : baseinit(); return true;
    case KW_CALL:        callstmt(); return true;
    default:             return false;
    }
}

static bool periodstmt() {
    if( LEXTOKENID() != '.' ) return false;
    // Without a WITH member to stand for, the period is part of a qualified name, which the lookup
    // reads itself.
    if( !HISWITHMEMBER() ) return lookupstmt();
    variablestmt(CWITHVARIABLE(), false);
    return true;
}

static bool deletestmt() {
    if( LEXTOKENID() != KW_DELETE ) return false;
    CDELETESTMT();
    return true;
}

static bool qbidentstmt();

// True means that the statement is dealt with, also when that was by an error. False means that no
// statement of this sort begins here.
bool CIDENTSTMT() {
    if( COREISQB() ) return qbidentstmt();
    switch( LEXTOKENCLASS() ) {
    case TKCLASS_IDENTIFIER: case TKCLASS_BUILTIN:
        return lookupstmt();
    case TKCLASS_KEYWORD:
        return keywordstmt();
    case TKCLASS_OPERATOR:
        return deletestmt();
    case TKCLASS_DELIMITER:
        return periodstmt();
    default:
        return false;
    }
}

// ---- results

// The two styles do not mix where a result has a constructor: one builds it, the other assigns to it.
static void checkresultstyle(SYMBOLREC *proc, bool isreturn) {
    // The flags belong to the procedure and gather over its whole body. After "function = a", a
    // "return b" finds PROCEXT_ASSIGNUSED set and is reported if the result type has a default
    // constructor. Results by reference are exempt, since only an address is stored.
    unsigned &flags = SYMBPROCEXTRA(proc)->flags;
    unsigned other = isreturn ? PROCEXT_ASSIGNUSED : PROCEXT_RETURNUSED;
    if( (flags & other) && !(proc->pattrib & PATTR_RETURNBYREF) && SYMBHASDEFCTOR(proc) )
        ERRPOSTTOKEN(isreturn ? ERR_RETURN_MIXED_WITH_FUNCTION_ASSIGNMENT : ERR_FUNCTION_ASSIGNMENT_MIXED_WITH_RETURN);
    flags |= isreturn ? PROCEXT_RETURNUSED : PROCEXT_ASSIGNUSED;
}

// The result is an address, so the expression must be something that has one. Null means that
// there was no expression; the caller reports it.
static ASTNODEREC *parsereference(SYMBOLREC *proc) {
    ASTNODEREC *expr = CVARORDEREF(VARORDEREF_INSIDEEXPR);
    if( !expr ) return nullptr;
    if( ASTREFSLOCALSTORAGE(expr) ) ERRPOSTTOKEN(ERR_LOCAL_SYMBOLS_CANNOT_BE_REFERENCED);
    // A bit field has no address of its own, even when its type fits.
    if( !ASTISBITFIELD(expr) && ASTEXPRFITSTYPE(proc->type, proc->subtype, expr) ) return ASTCREATEADDROF(expr);
    ERRPOSTTOKEN(ERR_TYPE_MISMATCH_IN_BYREF_RESULT);
    ASTFREETREE(expr);
    // A null pointer of the right type takes the place of the refused expression, so the
    // assignment that follows causes no second error.
    return ASTCREATEZEROVALUE(DTYPEADDPTR(proc->type), proc->subtype);
}

static ASTNODEREC *parseresult(SYMBOLREC *proc) {
    // Read before the test, so that BYVAL is passed in either case. In a procedure that returns by
    // reference it selects the path for plain values.
    const bool byval = LEXACCEPTTOKEN(KW_BYVAL);
    if( !(proc->pattrib & PATTR_RETURNBYREF) || byval ) return CEXPRFORTYPE(proc->type, proc->subtype);
    // Has to live until parsereference() returns, as it applies to the expression read there.
    WANTEDTYPE wanted(proc->type, proc->subtype);
    return parsereference(proc);
}

// RETURN x builds the result where it has a constructor. False: the source goes to an assignment.
static bool constructresult(SYMBOLREC *proc, SYMBOLREC *result, ASTNODEREC *&source) {
    bool constructed = false;
    // Must come first: the mode is an input of the construction below.
    PARAMMODE mode = HARRAYARGPARENS(source);
    source = ASTCONSTRUCTFROM(result, source, mode, constructed);
    // Nothing is left to assign, so the caller must stop here as well.
    if( !source ) return true;
    // The constructor runs directly on the result variable, with no temporary to copy from. If
    // nothing was constructed, the caller gets back the source, which may have changed on the way.
    if( constructed ) ASTAPPENDSTMT(ASTSETCTORINSTANCE(source, ASTPROCRESULTREF(proc, result)));
    return constructed;
}

// At a RETURN, a STRING may hold a text of FUNCTION =. What comes from a wide text always replaces it; other texts do
// when the whole body turns out to have both.
static bool replacestext(const SYMBOLREC *proc, ASTNODEREC *&source) {
    if( !SYMBISSTRING(proc->type) ) return false;
    // Changes the caller's source too, whatever the answer is.
    source = ASTNARROWTEXT(source);
    return RTLISWIDE(source);
}

// The order of the steps counts: the result variable is checked first, then the style, and only
// then is the value parsed. What is built at the end is either a constructor call or an
// assignment.
void CSETFUNCRESULT(bool isreturn) {
    SYMBOLREC *proc = env.place.proc;
    SYMBOLREC *result = SYMBGETRESULTVAR(proc);
    HPASSOVERMISUSE(proc);
    // A procedure without a result variable returns nothing, so there is no place for the value.
    if( !result ) {
        const ERRNOTE note([] { return std::string("a FUNCTION returns a value"); });
        return HREFUSESTMT(ERR_SYNTAX_ERROR);
    }
    checkresultstyle(proc, isreturn);

    result->stats |= STAT_ACCESSED;
    ASTNODEREC *source = parseresult(proc);
    if( !source ) return HREFUSESTMT(ERR_EXPECTED_EXPRESSION);

    // Zero assigns over a value that exists already; ASSIGN_ISINIT fills a result that holds none
    // yet. In an INTEGER function "return 5" ends up with ASSIGN_ISINIT, "function = 5" with 0.
    unsigned options = 0;
    if( isreturn && !(proc->pattrib & PATTR_RETURNBYREF) ) {
        if( SYMBHASCTOR(proc) && constructresult(proc, result, source) ) return;
        if( !replacestext(proc, source) ) options = ASSIGN_ISINIT;
    }
    // Noted now, because the source is handed to the assignment and the message needs its type
    // when that fails.
    const DTYPE type = source->type;
    if( ASTNODEREC *assign = ASTCREATEASSIGN(ASTPROCRESULTREF(proc, result), source, options) ) ASTAPPENDSTMT(assign);
    else HPOSTMISFIT(ERR_INVALID_ASSIGNMENT_CONVERSION, proc->type, type);
}

// ---- the qb dialect: types are part of names

static bool fitstype(const SYMBOLREC *sym, DTYPE suffix) {
    DTBASE base = DTYPEBASE(sym->type);
    // In a source with a byte-order mark, a constant is wide.
    if( suffix == DT_STRING && base == DT_WSTRING ) return sym->kind == SYMB_CONST;
    // One suffix covers three kinds of string, so a$ also finds a variable of fixed length.
    if( suffix == DT_STRING ) return base == DT_ZSTRING || base == DT_STRING || base == DT_FIXSTR;
    return base == DTYPEBASE(suffix);
}

// A suffix in the source must agree with the symbol's type. Without one, symbols declared without
// a suffix fit at once. For the others the kind decides: x finds a variable declared as x% only
// where the first letter makes names INTEGER, and a keyword that has a suffix always needs it.
bool HFITSNAME(const SYMBOLREC *sym, DTYPE suffix, DTYPE deftype) {
    if( !DTYPEISNONE(suffix) ) return fitstype(sym, suffix);
    if( !(sym->attrib & ATTR_SUFFIXED) ) return true;
    switch( sym->kind ) {
    case SYMB_VAR:     return fitstype(sym, deftype);
    case SYMB_PROC:    return !(sym->stats & STAT_RTL);
    case SYMB_KEYWORD: return false;
    default:           return true;
    }
}

static bool qbnamestmt(SYMBCHAIN *chain, bool iscall) {
    // Both types come from the current token, so they are read before anything advances.
    DTYPE deftype = SYMBGETDEFTYPE(LEXTOKENTEXT());
    DTYPE suffix = LEXTOKEN().suffix ? LEXTOKENTYPE() : DT_NONE;
    for( ; chain; chain = chain->next ) {
        // Starts anew for each link. A variable is only remembered, because a procedure or keyword
        // later in the same link goes before it.
        SYMBOLREC *var = nullptr;
        for( SYMBOLREC *sym = chain->sym; sym; sym = sym->hashnext ) {
            if( !HFITSNAME(sym, suffix, deftype) ) continue;
            if( sym->kind == SYMB_PROC ) {
                HPROCNAMESTMT(nullptr, sym, iscall);
                return true;
            }
            if( sym->kind == SYMB_KEYWORD ) return CBUILTINSTMT(sym->keyword.id);
            // The first variable that fits and is accessible is kept.
            if( sym->kind == SYMB_VAR && !var && SYMBVARCHECKACCESS(sym) ) var = sym;
        }
        if( var ) {
            // Passes the symbol and not the chain, as the choice by suffix has been made here.
            variablestmt(CVARIABLEEX(var), iscall);
            return true;
        }
    }
    return false;
}

// Reads one argument and adds the matching parameter to the procedure. Null ends the argument
// list.
static ASTNODEREC *implicitarg(SYMBOLREC *proc) {
    bool equalseen = false;
    ASTNODEREC *expr = CEXPRARGUMENT(equalseen);
    if( !expr ) return nullptr;
    const bool isarray = HACCEPTEMPTYPARENS();
    // Only strings get a type of their own; for other arguments the parameter accepts anything.
    DTYPE type = SYMBISSTRING(expr->type) ? DT_STRING : DT_ANY;
    // An argument such as a() is an array: it goes by descriptor, with -1 for its dimensions.
    // Others go by reference with 0.
    SYMBOLREC *param = SYMBNEWPARAM(proc, {}, type, nullptr, isarray ? -1 : 0,
                                    isarray ? PARAMMODE_BYDESC : PARAMMODE_BYREF, 0);
    // Keeps the real type of the argument, which DT_ANY would lose.
    param->param.passed = expr->type;
    return expr;
}

// CALL of a procedure that nothing declared: the call declares it.
static void implicitcall() {
    if( LEXTOKENCLASS() != TKCLASS_IDENTIFIER ) {
        ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
        return HSKIPTOTOKEN('(');
    }
    HCHECKPERIODS();
    if( LEXTOKEN().suffix ) ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
    std::string name = LEXTAKETEXT();

    // Needed before the arguments are read, since each of them adds a parameter to it. It is
    // declared under its name only by SYMBNEWPROC below.
    SYMBOLREC *proc = SYMBALLOCPROCSYM(name);
    bool parens = LEXACCEPTTOKEN('(');
    CALLARGLIST args{};
    while( ASTNODEREC *expr = implicitarg(proc) ) {
        CALLARG *arg = SYMBARGLISTADD(parser.args, args);
        arg->expr = expr;
        arg->mode = PARAMMODE_UNSET;
        if( !HACCEPTCOMMA() ) break;
    }
    if( parens ) HEXPECTRPAREN();

    proc = SYMBNEWPROC(proc, { .name = name, .conv = CALLCONV(env.defaultconv) });
    if( !proc ) {
        // No call will take over the arguments, so the list is given back here.
        SYMBARGLISTFREE(parser.args, args);
        return ERRPOSTTOKEN(ERR_DUPLICATED_DEFINITION, true);
    }
    // The arguments were parsed above, and the option keeps the call from reading them again.
    ASTAPPENDSTMT(CCALLWITHARGS(nullptr, proc, nullptr, args, CALLOPT_ARGSREADY));
}

static void qbcallstmt() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    // No symbols are looked up at the end of the file; the null then leads to the error for a
    // missing name.
    SYMBCHAIN *chain = LEXTOKENID() != TK_EOF ? LEXTOKENCHAIN() : nullptr;
    // Only a name that has no symbols at all is declared by its call. One that exists but does not
    // fit is an error.
    if( !chain ) implicitcall();
    else if( !qbnamestmt(chain, true) ) HREFUSESTMT(ERR_SYNTAX_ERROR);
}

static bool qbidentstmt() {
    switch( LEXTOKENCLASS() ) {
    case TKCLASS_KEYWORD:
        // Other keywords go on to the lookup below, which decides by name and suffix.
        if( LEXTOKENID() != KW_CALL ) break;
        qbcallstmt();
        return true;
    case TKCLASS_OPERATOR:
        // with a suffix it is a variable's name
        if( !LEXTOKEN().suffix && deletestmt() ) return true;
        break;
    case TKCLASS_IDENTIFIER: case TKCLASS_BUILTIN:
        break;
    default:
        return false;
    }
    // The chain may be null here, which simply gives false.
    return qbnamestmt(LEXTOKENCHAIN(), false);
}
