// What a name at the start of a statement does, and which symbol a qualified name means.
//
// A lookup chain holds everything of one name, nearest first. Statements take the first symbol that can
// begin one; qualified names are looked up part by part inside their namespaces, enums and types.

#include "parser-name.h"

#include "ast-assign.h"
#include "ast-build.h"
#include "ast-const.h"
#include "ast-init.h"
#include "ast-proc.h"
#include "ast-tree.h"
#include "ast-var.h"
#include "core-env.h"
#include "core-error.h"
#include "lex.h"
#include "parser-assign.h"
#include "parser-block.h"
#include "parser-builtin.h"
#include "parser-call.h"
#include "parser-expr-atom.h"
#include "parser-expr-variable.h"
#include "parser-expr.h"
#include "parser-init.h"
#include "parser-memory.h"
#include "symb-access.h"
#include "symb-lookup.h"
#include "symb-member.h"
#include "symb-proc.h"
#include "symb-var.h"

// Decides what a statement that begins with a name or keyword does, and resolves qualified names.
// CIDENTSTMT sorts by token class; plain names go through CNAMELOOKUP and then HIDENTSYMBOLSTMT,
// which hands the first fitting symbol to an assignment, a call or a built-in statement. The qb
// dialect takes its own path, since type suffixes choose the symbol there. Qualified names are
// followed with a NAMEWALK that remembers the outermost and innermost qualifier, and checkuse
// judges the result at the end. Results of functions, whether by RETURN or by assignment, meet in
// CSETFUNCRESULT.
static bool checksarray() { return parser.exprflags & EXPR_CHECKARRAY; }

// ---- statements that begin with a symbol

static void variablestmt(ASTNODEREC *expr, bool iscall) {
    if( !expr ) return;  // a call that is appended already, or a fault that is reported
    // CALL demands a real call. "CALL x" on a variable yields another kind of node, which is freed
    // and refused below.
    if( !iscall || expr->kind == NODE_CALL ) return HASSIGNORCALL(expr);
    ASTFREETREE(expr);
    return HREFUSESTMT(ERR_SYNTAX_ERROR);
}

// name = ...: a result, unless the name is a property that is set.
static bool isresultassignment(const SYMBOLREC *proc) {
    if( !HISASSIGNMARK(LEXTOKENID()) ) return false;
    if( !(proc->pattrib & PATTR_PROPERTY) ) return true;
    // Inside a property of the same overload set that has exactly one parameter, "name = x"
    // assigns the result. Anywhere else it sets the property and is handled as a call.
    return (env.curproc->pattrib & PATTR_PROPERTY) && env.curproc->proc.paramcount == 1
           && SYMBPROCINOVERLOADSET(env.curproc, proc);
}

static void HPROCNAMESTMT(SYMBOLREC *parent, SYMBOLREC *proc, bool iscall, unsigned calloptions = 0) {
    if( HREFUSEPLACE(STMT_CODE) ) return;
    LEXADVANCE(LEXOPT_DIALECTSUFFIX);
    if( isresultassignment(proc) ) {
        if( iscall ) return HREFUSESTMT(ERR_SYNTAX_ERROR);
        // "f = x" is a result only while an overload of f itself is being compiled.
        if( !SYMBPROCINOVERLOADSET(env.curproc, proc) ) return HREFUSESTMT(ERR_RESULT_ASSIGNMENT_OUTSIDE_OF_FUNCTION);
        LEXADVANCE();
        return CSETFUNCRESULT(false);
    }
    // A returned node is something that can be assigned to, and the rest of the statement is read
    // for it. Null leaves nothing more to do.
    if( ASTNODEREC *target = CCALLSTATEMENT(parent, proc, nullptr, nullptr, false, calloptions) ) HASSIGNREST(target);
}

// False: the name begins no statement.
static bool HIDENTSYMBOLSTMT(SYMBOLREC *parent, SYMBCHAIN *chain, bool iscall, unsigned calloptions = 0) {
    // The outer loop goes from the nearest place outwards, the inner one through the symbols of
    // one place. Kinds that begin no statement, such as types, are passed over; the first other
    // symbol decides, and nothing behind it is tried.
    for( ; chain; chain = chain->next ) {
        for( SYMBOLREC *sym = chain->sym; sym; sym = sym->hashnext ) {
            switch( sym->kind ) {
            case SYMB_VAR:     variablestmt(CVARIABLEEX(chain, checksarray()), iscall); return true;
            case SYMB_CONST:   variablestmt(CCONSTNAME(sym), iscall); return true;
            case SYMB_PROC:    HPROCNAMESTMT(parent, sym, iscall, calloptions); return true;
            // The answer of the built-in is final: if it is false, no later symbol is tried.
            case SYMB_KEYWORD: return CBUILTINSTMT(sym->keyword.id);
            case SYMB_FIELD:   variablestmt(CIMPLICITDATAMEMBER(parent, true, calloptions), iscall); return true;
            default:           break;
            }
        }
    }
    return false;
}

static bool lookupstmt() {
    SYMBOLREC *parent;
    SYMBCHAIN *chain = CNAMELOOKUP(parent, NAMEOPT_DEFAULT | NAMEOPT_UDT);
    return HIDENTSYMBOLSTMT(parent, chain, false);
}

// ---- constructors and bases

static bool hascode(SYMBOLREC *proc) {
    // A base initializer is stored beside the procedure and not among its statements, so it has to
    // be asked for separately.
    return ASTFIRSTCODESTMT(ast.curproc) || SYMBPROCEXTRA(proc)->baseinit;
}

static void ctorchaincall() {
    SYMBOLREC *proc = env.curproc;
    if( !proc || !(proc->pattrib & PATTR_CONSTRUCTOR) ) return HREFUSESTMT(ERR_ILLEGAL_OUTSIDE_CONSTRUCTOR_BLOCK);
    // Only reported: the call is still parsed, so that its arguments are checked and passed.
    if( hascode(proc) ) ERRPOSTTOKEN(ERR_CONSTRUCTOR_CHAIN_CALL_NOT_AT_TOP);
    proc->stats |= STAT_CTORINITED;
    LEXADVANCE(LEXOPT_NOSUFFIX);
    // The first parameter of a constructor is its instance; the other constructor gets the same
    // one and so works on the same object.
    ASTNODEREC *instance = ASTVARMEMBER(proc->proc.params.head->param.var);
    CCALLSTATEMENT(nullptr, SYMBSTRUCTCTORS(SYMBNAMESPACEOF(proc)), nullptr, instance, false);
}

static ASTNODEREC *parsebaseinit(SYMBOLREC *base) {
    // `base` is the field that holds the base part, and its subtype is the base type. Without
    // constructors it takes the same initializer as a variable; otherwise a constructor call is
    // put into an initializer tree.
    if( !SYMBSTRUCTCTORS(base->subtype) ) return CVARINITVALUE(base, INITOPT_ISDECL);
    ASTNODEREC *ini = ASTOPENTYPEINI(DT_STRUCT, base->subtype, true);
    if( ASTNODEREC *ctor = CTEMPCONSTRUCT(base->subtype) ) ASTTYPEINIPUTCTORCALL(ini, base, ASTCALLCTORTOCALL(ctor));
    ASTCLOSETYPEINI(ini, true);
    return ini;
}

static void baseinit() {
    SYMBOLREC *proc = env.curproc;
    // The order matters: each test relies on the one before it, from having a procedure at all to
    // having a type with a base. The last refuses an initializer behind other code.
    ERRMSGNUM error = ERR_NONE;
    if( !proc || !(proc->pattrib & PATTR_CONSTRUCTOR) ) error = ERR_ILLEGAL_OUTSIDE_CONSTRUCTOR_BLOCK;
    else if( !SYMBNAMESPACEOF(proc)->udt.base ) error = ERR_UDT_NOT_DERIVED;
    else if( hascode(proc) ) error = ERR_BASE_INITIALIZER_NOT_AT_TOP;
    if( error ) return HREFUSESTMT(error);
    LEXADVANCE(LEXOPT_NOSUFFIX);
    // Stored, not appended as a statement. hascode() sees it from now on, so a second initializer
    // in the same constructor is refused.
    SYMBPROCEXTRA(proc)->baseinit = parsebaseinit(SYMBNAMESPACEOF(proc)->udt.base);
}

static SYMBOLREC *refusebase(ERRMSGNUM error) {
    HREFUSESTMT(error);
    return nullptr;
}

// Passes a chain of BASE words with their periods and returns the last base field. For
// "BASE.BASE.x" that is the base of the base, and x is the current token. Null means that the
// error is reported and the statement refused.
SYMBOLREC *HPASSBASES() {
    if( !env.curproc || !(env.curproc->pattrib & PATTR_METHOD) ) return refusebase(ERR_ILLEGAL_OUTSIDE_METHOD);
    for( SYMBOLREC *udt = SYMBNAMESPACEOF(env.curproc);; ) {
        SYMBOLREC *base = udt->udt.base;
        if( !base ) return refusebase(ERR_UDT_NOT_DERIVED);
        LEXADVANCE(LEXOPT_NOSUFFIX | LEXOPT_NODOTS);
        if( !LEXACCEPTTOKEN('.') ) return refusebase(ERR_EXPECTED_PERIOD);
        if( LEXTOKENID() != KW_BASE ) return base;
        udt = base->subtype;
    }
}

static void basememberstmt() {
    // The call must not be virtual, or an overriding method that calls BASE.method would come back
    // to itself.
    if( SYMBOLREC *base = HPASSBASES() ) variablestmt(CIMPLICITDATAMEMBER(base->subtype, true, CALLOPT_NOVIRTUAL), false);
}

// ---- statements that begin with a keyword

static void callstmt() {
    if( !CORELANGHAS(LANG_CALL) ) return HREFUSESTMTLANG(LANG_CALL);
    if( HREFUSEPLACE(STMT_CODE) ) return;
    LEXADVANCE(LEXOPT_NOSUFFIX);
    SYMBOLREC *parent;
    SYMBCHAIN *chain = CNAMELOOKUP(parent);
    if( !chain ) HREFUSESTMT(ERR_EXPECTED_IDENTIFIER);
    else if( !HIDENTSYMBOLSTMT(parent, chain, true) ) HREFUSESTMT(ERR_SYNTAX_ERROR);
}

// FUNCTION = x, OPERATOR = x, PROPERTY = x
static void keywordresult(TOKENID keyword) {
    // There may be no current procedure; zero then makes the attribute tests below fail without a
    // null access.
    unsigned pattrib = env.curproc ? env.curproc->pattrib : 0;
    if( keyword == KW_FUNCTION ) {
        if( HINMODULECODE() ) return HREFUSESTMT(ERR_ILLEGAL_OUTSIDE_FUNCTION_BLOCK);
        // The wrong keyword for this kind of procedure is reported, but the assignment is still
        // parsed.
        if( pattrib & PATTR_OPERATOR ) ERRPOSTTOKEN(ERR_EXPECTED_OPERATOR);
        else if( pattrib & PATTR_PROPERTY ) ERRPOSTTOKEN(ERR_EXPECTED_PROPERTY);
    } else if( keyword == KW_OPERATOR ) {
        if( !(pattrib & PATTR_OPERATOR) ) return HREFUSESTMT(ERR_ILLEGAL_OUTSIDE_OPERATOR_BLOCK);
    } else {
        if( HINMODULECODE() ) return HREFUSESTMT(ERR_ILLEGAL_OUTSIDE_PROPERTY_BLOCK);
        if( !(pattrib & PATTR_PROPERTY) ) ERRPOSTTOKEN(ERR_ILLEGAL_OUTSIDE_PROPERTY_BLOCK);
    }
    // The first call passes the keyword, the second the assignment mark. beginsproc() turns these
    // words down only before such a mark.
    LEXADVANCE(LEXOPT_NOSUFFIX);
    LEXADVANCE();
    return CSETFUNCRESULT(false);
}

static bool keywordstmt() {
    switch( TOKENID keyword = LEXTOKENID() ) {
    case KW_FUNCTION: case KW_OPERATOR: case KW_PROPERTY: keywordresult(keyword); return true;
    case KW_CONSTRUCTOR: ctorchaincall(); return true;
    // "BASE.x" reaches a member of the base; any other use is the base initializer of a
    // constructor.
    case KW_BASE:        LEXAHEADID() == '.' ? basememberstmt() : baseinit(); return true;
    case KW_CALL:        callstmt(); return true;
    default:             return false;
    }
}

static bool periodstmt() {
    if( LEXTOKENID() != '.' ) return false;
    // A period that belongs to no WITH object can still start a global name, as in "..x".
    if( !HISWITHMEMBER() ) return lookupstmt();
    variablestmt(CWITHVARIABLE(checksarray()), false);
    return true;
}

static bool qbidentstmt();

bool CIDENTSTMT() {
    // Must come first: in the qb dialect keywords and operators can be names too, so the sorting
    // below does not suit it.
    if( COREISQB() ) return qbidentstmt();
    switch( LEXTOKENCLASS() ) {
    case TKCLASS_IDENTIFIER: case TKCLASS_BUILTIN:
        return lookupstmt();
    case TKCLASS_KEYWORD:
        return keywordstmt();
    case TKCLASS_OPERATOR:
        // DELETE is the one word of the operator class that begins a statement here.
        if( LEXTOKENID() != KW_DELETE ) return false;
        CDELETESTMT();
        return true;
    case TKCLASS_DELIMITER:
        return periodstmt();
    default:
        return false;
    }
}

// ---- results

// The two styles do not mix where a result has a constructor: one builds it, the other assigns to it.
static void checkresultstyle(SYMBOLREC *proc, bool isreturn) {
    // The flags gather over the whole procedure, so the check works in whichever order the two
    // styles appear. The style is recorded after the test, even when an error was reported.
    // Results by reference are exempt.
    unsigned &flags = SYMBPROCEXTRA(proc)->flags;
    unsigned other = isreturn ? PROCEXT_ASSIGNUSED : PROCEXT_RETURNUSED;
    if( (flags & other) && !(proc->pattrib & PATTR_RETURNBYREF) && SYMBHASDEFCTOR(proc) )
        ERRPOSTTOKEN(isreturn ? ERR_RETURN_MIXED_WITH_FUNCTION_ASSIGNMENT : ERR_FUNCTION_ASSIGNMENT_MIXED_WITH_RETURN);
    flags |= isreturn ? PROCEXT_RETURNUSED : PROCEXT_ASSIGNUSED;
}

// Yields the address of the expression, since a result by reference is kept as a pointer. After a
// type mismatch a zero pointer of the right type stands in, so that the assignment can still be
// built.
static ASTNODEREC *parsereference(SYMBOLREC *proc) {
    ASTNODEREC *expr = CVARORDEREF(VARORDEREF_INSIDEEXPR);
    if( !expr ) return nullptr;
    if( ASTREFSLOCALSTORAGE(expr) ) ERRPOSTTOKEN(ERR_LOCAL_SYMBOLS_CANNOT_BE_REFERENCED);
    if( ASTEXPRFITSTYPE(proc->type, proc->subtype, expr) ) return ASTCREATEADDROF(expr);
    ERRPOSTTOKEN(ERR_TYPE_MISMATCH_IN_BYREF_RESULT);
    ASTFREETREE(expr);
    return ASTCREATEZEROVALUE(DTYPEADDPTR(proc->type), proc->subtype);
}

static ASTNODEREC *parseresult(SYMBOLREC *proc) {
    // Never read again: it acts by existing while the expression is parsed, so it must keep its
    // name and stay in this scope.
    WANTEDTYPE wanted(proc->type, proc->subtype);
    // With BYVAL a procedure that returns by reference is given the pointer itself, so the
    // expression is read as a plain value.
    bool byval = LEXACCEPTTOKEN(KW_BYVAL);
    return (proc->pattrib & PATTR_RETURNBYREF) && !byval ? parsereference(proc) : CEXPRMAIN();
}

// RETURN x builds the result where it has a constructor. False: the source goes to an assignment.
static bool constructresult(SYMBOLREC *proc, SYMBOLREC *result, ASTNODEREC *&source) {
    bool constructed = false;
    PARAMMODE mode = HARRAYARGPARENS(source);
    source = ASTCONSTRUCTFROM(result, source, mode, constructed);
    // No source is left over, so nothing remains to be assigned and the result counts as done.
    if( !source ) return true;
    if( constructed ) ASTAPPENDSTMT(ASTSETCTORINSTANCE(source, ASTPROCRESULTREF(proc, result)));
    return constructed;
}

void CSETFUNCRESULT(bool isreturn) {
    SYMBOLREC *proc = env.curproc;
    SYMBOLREC *result = SYMBGETRESULTVAR(proc);
    // A procedure without a result variable, such as a SUB, cannot set one.
    if( !result ) return HREFUSESTMT(ERR_SYNTAX_ERROR);
    checkresultstyle(proc, isreturn);

    result->stats |= STAT_ACCESSED;
    ASTNODEREC *source = parseresult(proc);
    if( !source ) return HREFUSESTMT(ERR_EXPECTED_EXPRESSION);

    unsigned options = 0;
    // Only RETURN by value may construct the result in place. An assignment goes to an object that
    // exists already, and a result by reference is just a pointer.
    if( isreturn && !(proc->pattrib & PATTR_RETURNBYREF) ) {
        if( SYMBHASCTOR(proc) && constructresult(proc, result, source) ) return;
        options = ASSIGN_ISINIT;
    }
    // When constructresult() returned false, `source` may have been replaced by it, so the current
    // node is the one to assign.
    if( ASTNODEREC *assign = ASTCREATEASSIGN(ASTPROCRESULTREF(proc, result), source, options) ) ASTAPPENDSTMT(assign);
    else ERRPOSTTOKEN(ERR_INVALID_ASSIGNMENT_CONVERSION);
}

PARAMMODE HARRAYARGPARENS(ASTNODEREC *expr) {
    // The order of the tests matters: "()" is consumed only behind an array, which is then passed
    // by its descriptor. Behind anything else the parentheses stay unread.
    return expr->sym && SYMBISARRAY(expr->sym) && HACCEPTEMPTYPARENS() ? PARAMMODE_BYDESC : PARAMMODE_UNSET;
}

// ---- the qb dialect: types are part of names

static bool fitstype(const SYMBOLREC *sym, DTYPE suffix) {
    DTBASE base = DTYPEBASE(sym->type);
    // One suffix stands for three types, so "a$" also finds a string of fixed length.
    if( suffix == DT_STRING ) return base == DT_ZSTRING || base == DT_STRING || base == DT_FIXSTR;
    return base == DTYPEBASE(suffix);
}

bool HFITSNAME(const SYMBOLREC *sym, DTYPE suffix, DTYPE deftype) {
    // A written suffix decides alone. Without one, a symbol declared without a suffix fits, while
    // a suffixed variable fits only if its type is the default for that name: where names default
    // to integers, "x" finds "x%".
    if( !DTYPEISNONE(suffix) ) return fitstype(sym, suffix);
    if( !(sym->attrib & ATTR_SUFFIXED) ) return true;
    switch( sym->kind ) {
    case SYMB_VAR:     return fitstype(sym, deftype);
    // A suffixed procedure of the runtime library needs its suffix; a procedure of the program is
    // found without it.
    case SYMB_PROC:    return !(sym->stats & STAT_RTL);
    case SYMB_KEYWORD: return false;
    default:           return true;
    }
}

static bool qbnamestmt(SYMBCHAIN *chain, bool iscall) {
    DTYPE deftype = SYMBGETDEFTYPE(LEXTOKENTEXT());
    DTYPE suffix = LEXTOKEN().suffix ? LEXTOKENTYPE() : DT_NONE;
    for( ; chain; chain = chain->next ) {
        // A variable is only noted at first, because a procedure or keyword of the same place goes
        // before it. It is used before the next link is tried, so a nearer variable hides an outer
        // procedure.
        SYMBOLREC *var = nullptr;
        for( SYMBOLREC *sym = chain->sym; sym; sym = sym->hashnext ) {
            if( !HFITSNAME(sym, suffix, deftype) ) continue;
            if( sym->kind == SYMB_PROC ) {
                HPROCNAMESTMT(nullptr, sym, iscall);
                return true;
            }
            if( sym->kind == SYMB_KEYWORD ) return CBUILTINSTMT(sym->keyword.id);
            if( sym->kind == SYMB_VAR && !var && SYMBVARCHECKACCESS(sym) ) var = sym;
        }
        if( var ) {
            // Passes the chosen symbol and not the chain, which would lose the choice made by the
            // suffix.
            variablestmt(CVARIABLEEX(var, true), iscall);
            return true;
        }
    }
    return false;
}

// Reads one argument and adds a matching parameter to the procedure under construction. Strings
// become DT_STRING, other values DT_ANY, both by reference; "a()" becomes a descriptor parameter
// with -1 dimensions.
static ASTNODEREC *implicitarg(SYMBOLREC *proc) {
    ASTNODEREC *expr = CEXPRMAIN();
    if( !expr ) return nullptr;
    const bool isarray = HACCEPTEMPTYPARENS();
    DTYPE type = SYMBISSTRING(expr->type) ? DT_STRING : DT_ANY;
    SYMBOLREC *param = SYMBNEWPARAM(proc, {}, type, nullptr, isarray ? -1 : 0, isarray ? PARAMMODE_BYDESC : PARAMMODE_BYREF, 0);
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

    // Created before its name is entered, as implicitarg() has to hang the parameters on something
    // while the arguments are read.
    SYMBOLREC *proc = SYMBALLOCPROCSYM(name);
    bool parens = LEXACCEPTTOKEN('(');
    CALLARGLIST args{};
    // Ends at the first place without an expression, so a CALL with no arguments gives an empty
    // list.
    while( ASTNODEREC *expr = implicitarg(proc) ) {
        CALLARG *arg = SYMBARGLISTADD(parser.args, args);
        arg->expr = expr;
        arg->mode = PARAMMODE_UNSET;
        if( !HACCEPTCOMMA() ) break;
    }
    if( parens ) HEXPECTRPAREN();

    // Comes after the arguments, when the parameter list that they define is complete.
    proc = SYMBNEWPROC(proc, { .name = name, .conv = CALLCONV(env.defaultconv) });
    if( !proc ) {
        // No call will take over the arguments in this case, so the list is given back here.
        SYMBARGLISTFREE(parser.args, args);
        return ERRPOSTTOKEN(ERR_DUPLICATED_DEFINITION, true);
    }
    // The arguments have been read already; CALLOPT_ARGSREADY goes along with the finished list.
    ASTAPPENDSTMT(CCALLWITHARGS(nullptr, proc, nullptr, args, CALLOPT_ARGSREADY));
}

static void qbcallstmt() {
    if( HREFUSEPLACE(STMT_CODE) ) return;
    LEXADVANCE(LEXOPT_NOSUFFIX);
    SYMBCHAIN *chain = LEXTOKENID() != TK_EOF ? LEXTOKENCHAIN() : nullptr;
    // No chain means that nothing of this name is known, and that makes the CALL its declaration.
    if( !chain ) implicitcall();
    else if( !qbnamestmt(chain, true) ) HREFUSESTMT(ERR_SYNTAX_ERROR);
}

static bool qbidentstmt() {
    switch( LEXTOKENCLASS() ) {
    case TKCLASS_KEYWORD:
        // The other keywords go on to the name lookup, where a keyword symbol leads to its
        // built-in statement.
        if( LEXTOKENID() != KW_CALL ) break;
        qbcallstmt();
        return true;
    case TKCLASS_IDENTIFIER: case TKCLASS_BUILTIN: case TKCLASS_OPERATOR:
        break;
    default:
        return false;
    }
    return qbnamestmt(LEXTOKENCHAIN(), false);
}

// ---- qualified names

// One walk along a qualified name.
struct NAMEWALK {
    unsigned   options;
    SYMBOLREC *outermost = nullptr;  // qualifiers met so far
    SYMBOLREC *innermost = nullptr;

    // True when at least one of the given bits is set, not only when all are.
    bool has(unsigned option) const { return (options & option) != 0; }
    // Silent without NAMEOPT_REPORT, so that a caller can try a name without causing errors.
    void post(ERRMSGNUM error) const {
        if( has(NAMEOPT_REPORT) ) ERRPOSTTOKEN(error);
    }
};

static void postundefined() { ERRPOSTUNDEFONCE(ERR_UNDEFINED_SYMBOL, LEXTOKENTEXT()); }

// A TYPE qualifies while its body is open, or when it has something that a name can lead to.
static bool udtqualifies(const SYMBOLREC *udt, const NAMEWALK &walk) {
    if( !walk.has(NAMEOPT_UDT) ) return false;
    if( (udt->udt.options & UDTOPT_HASNESTEDUDT) || walk.has(NAMEOPT_ANYUDT) ) return true;
    if( !(udt->stats & STAT_CANTDUP) ) return false;
    return !walk.has(NAMEOPT_STATICVARS) || (udt->udt.options & UDTOPT_HASSTATICVAR);
}

// The symbol whose members the name may lead to, or null.
static SYMBOLREC *qualifierof(SYMBOLREC *sym, const NAMEWALK &walk) {
    // An alias of a type or enum qualifies like the thing it stands for.
    if( sym->kind == SYMB_TYPEDEF && (DTYPEISUDT(sym->type) || DTYPEPLAIN(sym->type) == DT_ENUM) ) sym = sym->subtype;
    switch( sym->kind ) {
    case SYMB_NAMESPACE: case SYMB_ENUM: case SYMB_CLASS: return sym;
    case SYMB_STRUCT: return udtqualifies(sym, walk) ? sym : nullptr;
    default:          return nullptr;
    }
}

// An ENUM whose own table has no buckets holds no names to look up, so "e.x" cannot lead anywhere.
static bool hasownscope(const SYMBOLREC *sym) { return sym->kind != SYMB_ENUM || sym->ns.hashtb.names.buckets; }

static SYMBCHAIN *globallookup(NAMEWALK &walk) {
    // The current token is the first period. Only "..x" goes on inside WITH, where a single period
    // means a member of the object; outside WITH ".x" is enough.
    if( LEXAHEADID(1, LEXOPT_NODOTS) == '.' ) LEXADVANCE(LEXOPT_NODOTS);
    else if( parser.withblock ) return nullptr;

    if( walk.has(NAMEOPT_CURRENTNS) && symb.ns != &symb.globalns ) ERRPOSTTOKEN(ERR_DECLARATION_OUTSIDE_ORIGINAL_NAMESPACE);
    LEXADVANCE(LEXOPT_NODOTS);
    if( !LEXATNAME() ) {
        walk.post(ERR_EXPECTED_IDENTIFIER);
        return nullptr;
    }
    // Set only once a name follows. Until then the caller sees no qualifier at all.
    walk.outermost = &symb.globalns;
    return SYMBLOOKUPAT(&symb.globalns, LEXTOKENTEXT());
}

// "ns.T for b.T, a.T": every place that the name could mean.
static std::string ambiguitylist(const SYMBCHAIN *chain) {
    std::string list;
    for( ; chain; chain = chain->next ) {
        std::string name(chain->sym->name);
        // Owners are put in front from the inside out: T in b in a becomes "b.T" and then "a.b.T".
        // The global namespace is left off.
        for( const SYMBOLREC *owner = SYMBNAMESPACEOF(chain->sym); owner && owner != &symb.globalns; owner = SYMBNAMESPACEOF(owner) )
            name = std::string(owner->name) + "." + name;
        list += (list.empty() ? "" : ", ") + name;
    }
    return list;
}

static bool checkuse(const NAMEWALK &walk, const SYMBCHAIN *chain) {
    if( !walk.has(NAMEOPT_REPORT) ) return true;
    // For a declaration the outermost qualifier must lie directly in the open namespace, or be the
    // global one. Inside a, "b.x" passes if b is a member of a.
    if( walk.has(NAMEOPT_CURRENTNS) ) {
        const SYMBOLREC *outer = walk.outermost;
        if( !outer || outer == &symb.globalns || SYMBNAMESPACEOF(outer) == symb.ns ) return true;
        ERRPOSTTOKEN(ERR_DECLARATION_OUTSIDE_ORIGINAL_NAMESPACE);
        return false;
    }
    // Several places offer the name and the nearest came by import. The ambiguity is reported only
    // if the namespaces differ, and even then the first symbol is used.
    if( chain && chain->next && chain->isimport ) {
        const SYMBOLREC *other = walk.innermost ? walk.innermost : SYMBNAMESPACEOF(chain->next->sym);
        if( SYMBNAMESPACEOF(chain->sym) != other ) ERRPOSTTOKEN(ERR_AMBIGUOUS_SYMBOL_ACCESS, false, " for " + ambiguitylist(chain));
    }
    return true;
}

enum MEMBERLOOKUP : unsigned char { MEMBER_FOUND, MEMBER_ENDS, MEMBER_NONE, MEMBER_SYNTAX };

// Passes "name." and looks up what follows. MEMBER_ENDS: the qualification stops here by intent.
static MEMBERLOOKUP entermember(SYMBOLREC *qualifier, NAMEWALK &walk, SYMBCHAIN *&chain) {
    // Passes the qualifier and then its period, leaving the member's name as the current token.
    LEXADVANCE(LEXOPT_NODOTS | LEXOPT_NOSUFFIX);
    LEXADVANCE(LEXOPT_NODOTS);
    walk.innermost = qualifier;
    if( !walk.outermost ) walk.outermost = qualifier;

    switch( LEXTOKENCLASS() ) {
    case TKCLASS_IDENTIFIER: case TKCLASS_BUILTIN: {
        SYMBCHAIN *found = SYMBLOOKUPAT(qualifier, LEXTOKENTEXT(), LOOKUP_IMPORTS);
        if( !found ) return MEMBER_NONE;
        // `chain` changes only on success. On MEMBER_ENDS it still holds the qualifier, which
        // walkname() then returns.
        chain = found;
        return MEMBER_FOUND;
    }
    case TKCLASS_KEYWORD: case TKCLASS_OPERATOR:
        // For these callers the word may mean a constructor, destructor or operator, which they
        // resolve from the current token.
        if( walk.has(NAMEOPT_BRACKETENDS | NAMEOPT_ANYUDT) ) return MEMBER_ENDS;
        break;
    default:
        if( LEXTOKENID() == '[' && walk.has(NAMEOPT_BRACKETENDS) ) return MEMBER_ENDS;
        break;
    }
    return MEMBER_SYNTAX;
}

// Behind a qualifier, local variables of the same name are out of reach.
static SYMBCHAIN *skiplocals(SYMBCHAIN *chain) {
    SYMBOLREC *sym = chain->sym;
    while( sym && sym->kind == SYMB_VAR && (sym->attrib & ATTR_LOCAL) ) sym = sym->hashnext;
    // When locals were passed over, a new link is made for the rest, and the given chain stays as
    // it is.
    return !sym ? nullptr : sym == chain->sym ? chain : SYMBNEWCHAINPOOL(sym);
}

static bool hasfield(const SYMBCHAIN *chain) {
    for( ; chain; chain = chain->next )
        for( const SYMBOLREC *sym = chain->sym; sym; sym = sym->hashnext )
            if( sym->kind == SYMB_FIELD ) return true;
    return false;
}

static SYMBCHAIN *failname(const NAMEWALK &walk) {
    // Reporting leaves the unknown name as the current token. A silent failure passes it, unless
    // the caller asked to keep it.
    if( walk.has(NAMEOPT_REPORT) ) postundefined();
    else if( !walk.has(NAMEOPT_KEEPTOKEN) ) LEXADVANCE();
    return nullptr;
}

static SYMBCHAIN *walkname(NAMEWALK &walk, SYMBCHAIN *chain) {
    for( ;; ) {
        // Applies only after a qualifier. The first part of a name may well be a local variable.
        if( walk.outermost && !(chain = skiplocals(chain)) ) return failname(walk);
        SYMBOLREC *qualifier = qualifierof(chain->sym, walk);
        if( !qualifier ) return chain;
        if( walk.innermost && walk.has(NAMEOPT_REPORT) && !SYMBCHECKACCESS(qualifier) ) ERRPOSTTOKEN(ERR_ILLEGAL_MEMBER_ACCESS);
        if( LEXAHEADID(1, LEXOPT_NODOTS) != '.' ) {
            // A namespace by itself is no value and no type, so a period has to follow; an ENUM or
            // a type may end the name.
            if( qualifier->kind == SYMB_NAMESPACE && walk.has(NAMEOPT_REPORT) ) {
                LEXADVANCE();
                ERRPOSTTOKEN(ERR_EXPECTED_PERIOD);
            }
            return chain;
        }
        // The walk stops here with the ENUM itself as its result, and the period remains unread.
        if( !hasownscope(qualifier) ) {
            walk.post(ERR_ENUMS_INSIDE_EXTERN_OPEN_NO_SCOPE);
            return chain;
        }
        switch( entermember(qualifier, walk, chain) ) {
        case MEMBER_FOUND:
            HPASSOVERMISUSE(qualifier);
            if( walk.has(NAMEOPT_NOFIELD) && (qualifier->kind == SYMB_STRUCT || qualifier->kind == SYMB_CLASS) && hasfield(chain) )
                ERRPOSTTOKEN(ERR_ILLEGAL_NON_STATIC_MEMBER_ACCESS);
            break;
        case MEMBER_ENDS:
            return chain;
        case MEMBER_NONE:
            return failname(walk);
        case MEMBER_SYNTAX:
            walk.post(ERR_EXPECTED_IDENTIFIER);
            return nullptr;
        }
    }
}

SYMBCHAIN *CNAMELOOKUP(SYMBOLREC *&parent, unsigned options) {
    parent = nullptr;
    LEXTOKENID();  // a file's first token may not be read yet
    SYMBCHAIN *chain = parser.savedlookup ? parser.savedlookup : LEXTOKENCHAIN();
    // A saved lookup serves once. If it stayed, the next name would be resolved to the old symbol.
    parser.savedlookup = nullptr;
    // Without namespaces there is nothing to walk, so the chain of the token is the answer and
    // `parent` stays null.
    if( !CORELANGHAS(LANG_NAMESPACE) ) return chain;

    NAMEWALK walk{ options };
    if( !chain ) {
        if( LEXTOKENID() != '.' ) return nullptr;
        chain = globallookup(walk);
        parent = walk.outermost;
        if( !chain ) {
            if( !LEXATNAME() ) return nullptr;
            if( walk.has(NAMEOPT_REPORT) ) postundefined();
            if( !walk.has(NAMEOPT_KEEPTOKEN) ) LEXADVANCE();
            return nullptr;
        }
    }
    chain = walkname(walk, chain);
    // Set even if the lookup fails afterwards, so the caller still learns which qualifier was met
    // first.
    parent = walk.outermost;
    return chain && checkuse(walk, chain) ? chain : nullptr;
}

// Reads the qualifiers in front of a name and returns the innermost one, or null if there is none.
// The name itself is left as the current token, ready to be declared.
SYMBOLREC *CNAMEPREFIX(unsigned options) {
    if( !CORELANGHAS(LANG_NAMESPACE) || HISWITHMEMBER() ) return nullptr;
    LEXTOKENID();
    NAMEWALK walk{ options };
    SYMBCHAIN *chain = LEXTOKENCHAIN();
    if( !chain && LEXTOKENID() == '.' ) {
        // Errors in the global part are reported in any case; the caller's own options come back
        // before the walk goes on.
        walk.options |= NAMEOPT_REPORT;
        chain = globallookup(walk);
        walk.options = options;
        walk.innermost = &symb.globalns;
    }

    while( chain ) {
        SYMBOLREC *qualifier = qualifierof(chain->sym, walk);
        if( !qualifier ) break;
        bool isqualified = LEXAHEADID(1, LEXOPT_NODOTS) == '.';
        // A variable may be named like its ENUM.
        if( !isqualified && qualifier->kind == SYMB_ENUM && !walk.has(NAMEOPT_FINALTYPE) ) break;
        if( walk.innermost && !walk.has(NAMEOPT_NOACCESSCHECK) && !SYMBCHECKACCESS(qualifier) ) ERRPOSTTOKEN(ERR_ILLEGAL_MEMBER_ACCESS);
        if( !isqualified ) {
            LEXADVANCE();
            if( !walk.has(NAMEOPT_FINALTYPE) ) ERRPOSTTOKEN(ERR_EXPECTED_PERIOD);
            walk.innermost = qualifier;
            break;
        }
        if( !hasownscope(qualifier) ) {
            ERRPOSTTOKEN(ERR_ENUMS_INSIDE_EXTERN_OPEN_NO_SCOPE);
            walk.innermost = qualifier;
            break;
        }
        MEMBERLOOKUP outcome = entermember(qualifier, walk, chain);
        if( outcome == MEMBER_SYNTAX ) ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
        // MEMBER_NONE is no error here: in "ns.newname" the last part need not exist yet, and ns
        // is returned.
        if( outcome != MEMBER_FOUND ) break;
    }
    return checkuse(walk, chain) ? walk.innermost : nullptr;
}

void CNAMEPREFIXCHECK() {
    const SYMBOLREC *ns = CNAMEPREFIX();
    // Naming the namespace that is open already is allowed. Another namespace or class is
    // reported, but the caller goes on with the name.
    if( !ns || ns == symb.ns ) return;
    if( ns->kind == SYMB_NAMESPACE ) ERRPOSTTOKEN(ERR_DECLARATION_OUTSIDE_ORIGINAL_NAMESPACE);
    else if( ns->kind == SYMB_CLASS ) ERRPOSTTOKEN(ERR_DECLARATION_OUTSIDE_ORIGINAL_NAMESPACE_OR_CLASS);
}

// Constructors, destructors and operators have no names, but words that mean them.
static SYMBOLREC *keywordmember(SYMBOLREC *udt) {
    // Fetched first, because LEXTAKETEXT() on the next line passes the token.
    TOKENID keyword = LEXTOKENID();
    std::string text = LEXTAKETEXT();
    // While STAT_CANTDUP is not set, the word is looked up like an ordinary member; afterwards it
    // stands for a special procedure of the type.
    if( !(udt->stats & STAT_CANTDUP) ) {
        SYMBCHAIN *chain = SYMBLOOKUPAT(udt, text);
        return chain ? chain->sym : nullptr;
    }
    switch( keyword ) {
    case KW_CONSTRUCTOR: return SYMBSTRUCTCTORS(udt);
    case KW_DESTRUCTOR:  return SYMBSTRUCTDTOR(udt);
    case KW_LET:         return SYMBOPOVERLOADHEAD(udt, OP_LET);
    case KW_CAST:        return SYMBOPOVERLOADHEAD(udt, OP_CAST);
    default:             return nullptr;
    }
}

// All of "ns.nothing.more"
static void passunknown() {
    do {
        if( LEXTOKENID() == TK_EOL ) return;
        LEXADVANCE(LEXOPT_NODEFINE);
    } while( LEXACCEPTTOKEN('.', LEXOPT_NODEFINE) );
}

SYMBOLREC *CNAMEDSYMBOL(SYMBOLREC *&parent, SYMBCHAIN *chain) {
    constexpr unsigned options = NAMEOPT_ANYUDT | NAMEOPT_KEEPTOKEN | NAMEOPT_UDT | NAMEOPT_BRACKETENDS;
    if( !chain && parent ) {
        SYMBOLREC *unused;
        chain = SYMBLOOKUPAT(parent, LEXTOKENTEXT());
        // The parent given by the caller must survive this second lookup, so the new one goes to a
        // variable of its own.
        if( !chain ) chain = CNAMELOOKUP(unused, options);
    } else if( !chain ) {
        chain = CNAMELOOKUP(parent, options);
    }

    if( !chain ) {
        // Passes the whole dotted name, so that its remaining parts are not parsed as something
        // else.
        passunknown();
        return nullptr;
    }
    SYMBOLREC *first = chain->sym;
    // In most cases the first symbol of the chain is the answer. Inside a type, a current token
    // that is no name means that the walk stopped at a keyword or operator, and the type's
    // procedure for it is wanted.
    if( !SYMBISSTRUCT(parent) || LEXATNAME() ) {
        LEXADVANCE();
        return first;
    }
    const TOKENCLASS cls = LEXTOKENCLASS();
    if( cls == TKCLASS_KEYWORD ) return keywordmember(parent);
    if( cls == TKCLASS_OPERATOR || LEXTOKENID() == '[' ) {
        OPCODE op = HTOKENTOOPCODE(true);
        return op == OP_NONE ? nullptr : SYMBOPOVERLOADHEAD(parent, op);
    }
    LEXADVANCE();
    return nullptr;
}

// ---- new names

ERRMSGNUM HNEWNAMEERROR(bool isinside) {
    switch( LEXTOKENCLASS() ) {
    case TKCLASS_IDENTIFIER:
        return ERR_NONE;
    case TKCLASS_KEYWORD: case TKCLASS_OPERATOR:
        if( !COREISQB() ) return ERR_DUPLICATED_DEFINITION;
        return LEXTOKENCHAIN() ? ERR_NONE : ERR_EXPECTED_IDENTIFIER;  // MOD$ is a name there, "/" is none
    case TKCLASS_BUILTIN:
        // The same rule as for elements of an ENUM: a built-in name may be reused inside a
        // namespace, but not within a nested scope. The qb dialect allows it everywhere.
        return COREISQB() || (isinside && env.scope == 0) ? ERR_NONE : ERR_DUPLICATED_DEFINITION;
    default:
        return ERR_EXPECTED_IDENTIFIER;
    }
}

bool HCHECKPERIODS() {
    // Periods matter only where the dialect allows them in names and a namespace is open, since
    // there a period also separates qualifiers. False means that the error is reported; the token
    // stays.
    if( !CORELANGHAS(LANG_PERIODS) || symb.ns == &symb.globalns || !LEXTOKEN().dotpos ) return true;
    ERRPOSTTOKEN(ERR_IDENTIFIER_CANNOT_INCLUDE_PERIODS);
    return false;
}
