// Declarations of variables. Each declarator becomes a symbol, and a tree that declares, initialises and
// dimensions it.
//
// Two models: where blocks have variables of their own, a declaration stands where it is written; in the
// older dialects it moves to the start of the procedure, and only the value stays behind as an assignment.

#include "parser/declarations/var.h"

#include "ast/bop.h"
#include "ast/branch.h"
#include "ast/build.h"
#include "ast/const.h"
#include "ast/implicit/object.h"
#include "ast/init.h"
#include "ast/mem.h"
#include "ast/proc.h"
#include "ast/temp.h"
#include "ast/tree.h"
#include "ast/unwind.h"
#include "ast/var.h"
#include "core/env.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "parser/declarations/bounds.h"
#include "parser/declarations/header-clause.h"
#include "parser/declarations/type.h"
#include "parser/declarations/var-init.h"
#include "parser/expressions/call.h"
#include "parser/expressions/expr.h"
#include "parser/expressions/variable.h"
#include "parser/notes.h"
#include "parser/qualified-name.h"
#include "parser/recovery.h"
#include "parser/statements/asm.h"
#include "parser/statements/assign.h"
#include "parser/statements/block.h"
#include "runtime-calls/array.h"
#include "runtime-calls/system.h"
#include "symbols/access.h"
#include "symbols/label.h"
#include "symbols/linker-name.h"
#include "symbols/lookup.h"
#include "symbols/member.h"
#include "symbols/type.h"
#include "symbols/var.h"

// Parses DIM, REDIM, COMMON, EXTERN, STATIC and VAR. CVARDECLSTMT gathers the attributes of the
// statement, and CVARDECL runs declarator for each name with a fresh DECLARATOR record. That
// record is filled in the order of the text: prefix, name, dimensions, alias, type. Only then are
// an existing symbol looked up, the bounds evaluated, the symbol made or reused, and the value
// parsed and turned into a tree. VAR takes its type from the value and so has its own path, but
// shares declaresymbol and HDECLWITHINIT. STAT_DECLARED in the symbol keeps a later declaration
// from building a second DECL.
static constexpr unsigned STORED = ATTR_SHARED | ATTR_STATIC | ATTR_COMMON;  // not on the stack

static bool isscoped() { return CORELANGHAS(LANG_SCOPE); }
static bool innamespace() { return symb.ns != &symb.globalns; }
static void skipline() { HSKIPTOTOKEN(TK_EOL); }

// Reports an error outside the outermost scope; the answer is then that of HCLOSEBEFOREMODULECODE.
// Callers use it to decide which attributes may stay.
bool HMODULELEVELONLY() {
    if( env.place.scope == 0 ) return true;
    ERRPOSTTOKEN(HINMODULECODE() ? ERR_ILLEGAL_INSIDE_COMPOUND_STATEMENT : ERR_ILLEGAL_INSIDE_FUNCTIONS);
    return HCLOSEBEFOREMODULECODE();
}

// ---- one declarator

namespace {
// The attributes are a copy of the statement's, so what one name drops or adds does not reach the
// next name in the list.
struct DECLARATOR {
    unsigned    attribs;
    SYMBOLREC  *prefix = nullptr;     // the namespace or type before the name
    std::string name{}, alias{};
    SYMBCHAIN  *chain = nullptr;
    DTYPE       suffix = DT_NONE;
    TYPESPEC    spec{};
    bool        bydefault = false;    // the type came from a suffix or the first letter
    bool        fromexisting = false; // ... comes from the array that is dimensioned again
    // 0 is no array, -1 an array whose number of dimensions is not known yet, and a positive
    // number is the count.
    int         dimensions = 0;
    bool        hasbounds = false;
    // The bounds as parsed, which REDIM passes to the runtime; `dimtb` holds the evaluated ones
    // that a fixed array needs.
    BOUNDTABLE  bounds{};
    ARRAYDIM    dimtb[MAXDIMS]{};
    ASTNODEREC *target = nullptr;     // REDIM u.a(...)
    bool        resizes = false;      // an array that is there: it defines none
    // What the lookup found, which need not be what gets declared: `sym` is either this symbol
    // reused or a new one.
    SYMBOLREC  *existing = nullptr;
    SYMBOLREC  *sym = nullptr;
    // Set for a field or a symbol that already has STAT_DECLARED: it gets no DECL and may not have
    // an initialiser.
    bool        isdeclared = false;
};

// What all names of one statement share.
struct DECLSTMT {
    unsigned attribs;
    bool     preserve;
    TOKENID  keyword;
    // One name without dimensions or a value, whose symbol goes back to the caller; decltree
    // treats it as the counter of a FOR.
    bool     single;
    bool     hastype = false;  // AS type name, name ...
    TYPESPEC spec{};

    bool isredim() const { return keyword == KW_REDIM; }
};
}

// A reference creates no object, so it may have an abstract type; the access to the type is
// checked in both cases.
static void checkudt(TYPESPEC &spec, bool isreference) {
    if( !isreference ) HCHECKABSTRACTUDT(spec.type, spec.subtype);
    HCHECKUDTTYPEACCESS(spec);
}

// True when the current token may be the name of a variable.
static bool checkname(const SYMBOLREC *prefix) {
    const TOKENCLASS cls = LEXTOKENCLASS();
    ERRMSGNUM error = HNEWNAMEERROR(prefix);
    const bool iskeyword = cls == TKCLASS_KEYWORD || cls == TKCLASS_OPERATOR;
    // a suffix sets it apart: DIM NEXT$
    if( error == ERR_NONE && iskeyword && !LEXTOKEN().suffix ) error = ERR_DUPLICATED_DEFINITION;
    if( error == ERR_NONE ) return cls != TKCLASS_IDENTIFIER || HCHECKPERIODS();
    const ERRNOTE note([] {
        const std::string variable = HTYPEINFRONT();  // "dim integer n"
        return variable.empty() ? variable : "the type stands behind: " + variable;
    });
    ERRPOSTTOKEN(error);
    return false;
}

// A name that cannot be used is replaced by a generated one, with no chain, so the rest of the
// declarator can still be parsed without clashing with a real symbol.
static void parsename(DECLARATOR &decl) {
    if( checkname(decl.prefix) ) {
        LEXSTRIPSUFFIX(LEXOPT_DIALECTSUFFIX);
        decl.name = LEXTOKENTEXT();
        if( LEXTOKEN().suffix ) decl.suffix = LEXTOKENTYPE();
        decl.chain = decl.prefix ? SYMBLOOKUPAT(decl.prefix, decl.name) : LEXTOKENCHAIN();
    } else {
        decl.name = SYMBMAKELABELNAME();
    }
    // The end of the statement must stay the current token, or the next line would be read as part
    // of this one.
    if( !HATSTMTEND() ) LEXADVANCE();
}

static bool isdimensionable(const SYMBOLREC *sym) { return sym->attrib & (ATTR_DYNAMIC | ATTR_PARAMBYDESC); }

// Looks one token ahead. "redim a(10)" has "(" behind the name and declares or resizes a; "redim
// u.a(10)" has "." there and is parsed as an expression, as is anything that begins with a
// bracket.
static bool istargetexpr() {
    if( LEXTOKENID() == '(' ) return true;
    switch( int(LEXAHEADID()) ) {
    case '(': case ',': case KW_AS: case TK_STMTSEP: case TK_COMMENT: case KW_REM: case TK_EOL: case TK_EOF:
        return false;
    default: return true;
    }
}

// The array that REDIM names by an expression.
static void settarget(DECLARATOR &decl, ASTNODEREC *expr) {
    // Takes over `expr`: it is kept as the target, or freed after the error. On success `existing`
    // is set here, so declarator skips its own lookup.
    const ASTNODEREC *array = expr && expr->kind == NODE_NIDXARRAY ? expr->left : nullptr;
    if( !array || !array->sym || !isdimensionable(array->sym) ) {
        ERRPOSTTOKEN(ERR_EXPECTED_VAR_LEN_ARRAY, true);
        ASTFREETREE(expr);
        return;
    }
    decl.existing = array->sym;
    decl.name = array->sym->name;
    decl.target = expr;
}

// What a lookup gave lasts for some thousand further ones only, and bounds may be as long as they like.
static void renewchain(DECLARATOR &decl) {
    TOKENID    id;
    TOKENCLASS cls;
    if( decl.chain ) decl.chain = decl.prefix ? SYMBLOOKUPAT(decl.prefix, decl.name) : SYMBLOOKUP(decl.name, id, cls);
}

static void parsedimensions(DECLARATOR &decl, const DECLSTMT &stmt) {
    if( LEXTOKENID() != '(' ) {
        // The attribute may come from the whole statement, through REDIM or env.dynamicarrays, and
        // a plain variable must not keep it.
        decl.attribs &= ~unsigned(ATTR_DYNAMIC);
        if( !stmt.isredim() ) return;
        ERRPOSTLINE(ERR_EXPECTED_ARRAY, decl.name);
        // After the error the name goes on as a dynamic array of unknown dimensions, so that what
        // follows still treats it as an array.
        decl.dimensions = -1;
        decl.attribs |= ATTR_DYNAMIC;
        return;
    }
    if( decl.attribs & ATTR_REF ) {
        ERRPOSTTOKEN(ERR_ARRAY_OF_REFERENCES);
        decl.attribs &= ~unsigned(ATTR_REF);
    }
    LEXADVANCE();
    if( LEXTOKENID() == ')' ) {
        decl.dimensions = -1;
    } else {
        HARRAYDIMS(decl.dimensions, decl.hasbounds, decl.bounds);
        // Must follow the bounds at once, since findsamename still walks this chain.
        renewchain(decl);
        // These arrays get their memory elsewhere. With the bounds dropped, the test below makes
        // the array dynamic and no REDIM call is built for it.
        bool nobounds = (decl.attribs & ATTR_COMMON) || ((decl.attribs & ATTR_EXTERN) && (decl.attribs & ATTR_DYNAMIC));
        if( decl.hasbounds && nobounds ) {
            ERRPOSTTOKEN(ERR_EXTERN_OR_COMMON_CANNOT_HAVE_INITIAL_BOUNDS);
            decl.hasbounds = false;
            decl.dimensions = -1;
        }
    }
    // Covers "a()" as well as bounds that were just refused: without bounds there is no size to
    // reserve.
    if( !decl.hasbounds ) decl.attribs |= ATTR_DYNAMIC;
    if( !LEXACCEPTTOKEN(')') ) ERRPOSTTOKEN(ERR_EXPECTED_RPAREN);
    if( !stmt.isredim() || LEXTOKENID() != '.' ) return;
    const ERRNOTE note([] { return std::string("REDIM (a(i).b)(...) takes a field of an element"); });
    ERRPOSTTOKEN(ERR_EXPECTED_END_OF_LINE);
}

static TYPESPEC plaintype(DTYPE type) { return { type, nullptr, DTYPEROWOF(type).size }; }

// Sources of the type, in order: the AS in front of the list, an AS behind the name, the suffix,
// the first letter, the array being dimensioned again. If none applies, the error is reported and
// INTEGER lets parsing go on.
static void parsetype(DECLARATOR &decl, const DECLSTMT &stmt, bool reuses) {
    const bool isreference = decl.attribs & ATTR_REF;
    if( stmt.hastype ) {
        decl.spec = stmt.spec;
        if( !DTYPEISNONE(decl.suffix) ) ERRPOSTLINE(ERR_SYNTAX_ERROR, decl.name);
        decl.suffix = DT_NONE;
        return;
    }
    if( LEXTOKENID() == KW_AS ) {
        if( !DTYPEISNONE(decl.suffix) ) ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
        decl.suffix = DT_NONE;
        LEXADVANCE();
        decl.spec = CDECLTYPE(isreference);
        checkudt(decl.spec, isreference);
    } else if( !DTYPEISNONE(decl.suffix) ) {
        decl.spec = plaintype(decl.suffix);
        decl.bydefault = true;
    } else if( CORELANGHAS(LANG_DEFAULT_TYPES) ) {
        decl.spec = plaintype(SYMBGETDEFTYPE(decl.name));
        // Both flags: the letter gives a type for now, but in a REDIM taketype may replace it with
        // that of the existing array.
        decl.bydefault = decl.fromexisting = true;
    } else if( reuses ) {
        // `spec` stays empty here until taketype fills it, so that must run before anything reads
        // the type or length.
        decl.fromexisting = true;
    } else {
        HPOSTMISSINGTYPE(!decl.attribs && decl.dimensions == 0);
        decl.spec = plaintype(DT_INTEGER);
    }
}

// ---- what the name means already

static SYMBOLREC *findfirst(SYMBCHAIN *chain) {
    // Takes the first variable or field of the name, whatever its type.
    for( ; chain; chain = chain->next )
        for( SYMBOLREC *sym = chain->sym; sym; sym = sym->hashnext )
            if( sym->kind == SYMB_VAR || sym->kind == SYMB_FIELD ) return sym;
    return nullptr;
}

// Looks for a variable that matches in type as well as in name: by suffix, by the first letter's
// type, or by the declared type. Where REDIM gave no type and letters mean nothing, the name alone
// decides.
static SYMBOLREC *findsamename(const DECLARATOR &decl) {
    if( !DTYPEISNONE(decl.suffix) ) return SYMBFINDVARBYSUFFIX(decl.chain, decl.suffix);
    if( decl.fromexisting )
        return CORELANGHAS(LANG_DEFAULT_TYPES) ? SYMBFINDVARBYDEFTYPE(decl.chain, SYMBGETDEFTYPE(decl.name))
                                               : findfirst(decl.chain);
    SYMBOLREC *sym = SYMBFINDBYCLASSANDTYPE(decl.chain, SYMB_VAR, decl.spec.type);
    return sym ? sym : SYMBFINDBYCLASSANDTYPE(decl.chain, SYMB_FIELD, decl.spec.type);
}

static SYMBOLREC *checkprefixed(const DECLARATOR &decl, SYMBOLREC *sym, bool reuses) {
    // Outside a REDIM of an existing array, a prefixed name can only define an EXTERN that was
    // declared in exactly that namespace. The symbol is returned even after the second error, so
    // that the caller can go on with it.
    if( !sym ) ERRPOSTTOKEN(ERR_DECLARATION_OUTSIDE_ORIGINAL_NAMESPACE, true);
    else if( !reuses && (!(sym->attrib & ATTR_EXTERN) || SYMBNAMESPACEOF(sym) != decl.prefix) )
        ERRPOSTTOKEN(ERR_DECLARATION_OUTSIDE_ORIGINAL_NAMESPACE_OR_CLASS);
    return sym;
}

static void findexisting(DECLARATOR &decl, bool reuses) {
    SYMBOLREC *sym = findsamename(decl);
    if( decl.prefix && decl.prefix != &symb.globalns ) {
        decl.existing = checkprefixed(decl, sym, reuses);
        return;
    }
    // A declaration hides a name from another namespace instead of meeting it; a REDIM with bounds
    // may reach that name.
    if( sym && !reuses && SYMBNAMESPACEOF(sym) != symb.ns ) sym = nullptr;
    if( sym && sym->kind == SYMB_FIELD ) {
        const bool inmethod = env.place.proc && (env.place.proc->pattrib & PATTR_METHOD);
        // Inside a method a bare field name means the field of the method's own object, so the
        // target is built on the first parameter.
        if( reuses && inmethod )
            return settarget(decl, ASTCREATENIDXARRAY(ASTVARMEMBER(env.place.proc->proc.params.head->param.var, sym)));
        // Elsewhere a field does not stand in the way of a variable with the same name.
        sym = nullptr;
    }
    decl.existing = sym;
}

static void taketype(DECLARATOR &decl) {
    const SYMBOLREC *array = decl.existing;
    if( array && SYMBISARRAY(array) ) {
        // The array's own type wins over the one from the first letter, but without its const
        // bits. The const test in declarator therefore looks at `existing` and not at `spec`.
        decl.spec = { array->type & ~DT_CONSTMASK, array->subtype, array->length, false };
        if( !isdimensionable(array) ) ERRPOSTLINE(ERR_EXPECTED_VAR_LEN_ARRAY, decl.name);
    } else if( array || !CORELANGHAS(LANG_DEFAULT_TYPES) ) {
        ERRPOSTLANGONLY(LANG_DEFAULT_TYPES, ERR_DEFAULT_TYPES_ONLY_VALID_IN_LANG);
        decl.spec = plaintype(DT_INTEGER);
    }
}

// ---- the symbol

static bool matchbounds(const SYMBOLREC *old, const DECLARATOR &decl) {
    const int known = old->var.dimensions, wanted = decl.dimensions;
    // An unknown count agrees with any array but not with a plain variable. Known -1 and wanted 2
    // agree, as neither is 0; known -1 and wanted 0 do not.
    const bool agree = known == -1 || wanted == -1 ? (known == 0) == (wanted == 0) : known == wanted;
    if( !agree ) {
        ERRPOSTLINE(ERR_WRONG_NUMBER_OF_DIMENSIONS, decl.name);
        return false;
    }
    // Single bounds are compared only when both sides are fixed arrays with the same count.
    if( known != wanted || (decl.attribs & ATTR_DYNAMIC) || !old->var.dimtb ) return true;
    for( int i = 0; i < known; i++ ) {
        const ARRAYDIM a = old->var.dimtb[i], b = decl.dimtb[i];
        // An upper bound left open by the definition fits any in the EXTERN. Against "0 to 9", "0
        // to ..." passes, while "1 to 9" is reported for its lower bound.
        if( a.lower != b.lower || (a.upper != b.upper && b.upper != DIM_UNKNOWN) )
            ERRPOSTLINE(ERR_ARRAY_BOUNDARIES_DO_NOT_MATCH_EXTERN, decl.name);
    }
    return true;
}

// A definition, or a second declaration, must agree with the EXTERN before it.
static bool matchextern(const SYMBOLREC *old, const DECLARATOR &decl) {
    bool differs = old->type != decl.spec.type || old->subtype != decl.spec.subtype
                   || ((old->attrib ^ decl.attribs) & ATTR_REF);
    // For buffers the type alone does not settle the size, so their lengths must be equal too.
    if( differs || (DTYPEISBUFFER(old->type) && old->length != decl.spec.length) ) {
        ERRPOSTLINE(ERR_TYPE_MISMATCH, decl.name);
        return false;
    }
    if( (old->attrib ^ decl.attribs) & ATTR_DYNAMIC ) {
        ERRPOSTLINE(ERR_EXPECTED_VAR_LEN_ARRAY, decl.name);
        return false;
    }
    return matchbounds(old, decl);
}

// After a mismatch the EXTERN wins: its type, dimensions and kind replace the written ones, so the
// steps that follow work with the symbol as it is and do not report the same thing again.
static void adoptextern(const SYMBOLREC *old, DECLARATOR &decl) {
    if( matchextern(old, decl) ) return;
    decl.spec = { old->type, old->subtype, old->length, false };
    decl.dimensions = old->var.dimensions;
    decl.attribs = (decl.attribs & ~unsigned(ATTR_DYNAMIC | ATTR_REF)) | (old->attrib & (ATTR_DYNAMIC | ATTR_REF));
    // Dropping the bounds keeps a REDIM call from being built for an array whose declaration did
    // not match.
    if( old->attrib & ATTR_DYNAMIC ) decl.hasbounds = false;
    else if( old->var.dimtb ) std::copy_n(old->var.dimtb, old->var.dimensions, decl.dimtb);
}

// The definition keeps the symbol that the EXTERN made, so trees that already name it stay valid;
// only its attributes change.
static void defineextern(SYMBOLREC *sym) {
    sym->attrib = (sym->attrib & ~unsigned(ATTR_EXTERN)) | ATTR_SHARED | ATTR_PUBLIC;
    SYMBOLREC *desc = sym->var.dimensions ? sym->var.desc : nullptr;
    if( !desc ) return;
    desc->attrib = (desc->attrib & ~unsigned(ATTR_EXTERN | ATTR_PUBLIC)) | ATTR_SHARED;
    // Only a dynamic array's descriptor becomes public; that of a fixed array loses the attribute
    // above.
    if( sym->attrib & ATTR_DYNAMIC ) desc->attrib |= ATTR_PUBLIC;
    desc->var.initree = ASTARRAYDESCINI(desc, sym);
}

static void checkdimensions(SYMBOLREC *sym, const DECLARATOR &decl) {
    // The first declaration with a known count settles it. After "a()" a REDIM with two dimensions
    // turns -1 into 2, and a later one with a single dimension is checked against that 2.
    if( (sym->attrib & ATTR_DYNAMIC) && sym->var.dimensions == -1 && decl.dimensions != -1 )
        sym->var.dimensions = decl.dimensions;
    if( isdimensionable(sym) ) SYMBCHECKDYNAMICARRAYDIMENSIONS(sym, decl.dimensions);
}

// Two cases keep the old symbol: an EXTERN that is repeated or defined at the outermost level, and
// an array that REDIM or an earlier COMMON lets this statement dimension. False makes the caller
// create a new symbol.
static bool reusesymbol(DECLARATOR &decl, TOKENID keyword) {
    SYMBOLREC *old = decl.existing;
    if( !old ) return false;
    const bool isextern = decl.attribs & ATTR_EXTERN;
    // Inside a scope a plain DIM does not define the EXTERN but makes a variable of its own. REDIM
    // PRESERVE and REDIM of an expression do not define it either, since they need an array that
    // is there.
    if( (old->attrib & ATTR_EXTERN) && !decl.resizes && (isextern || env.place.scope == 0) ) {
        adoptextern(old, decl);
        if( !isextern ) defineextern(old);
        checkdimensions(old, decl);
        return true;
    }
    const bool redims = keyword == KW_REDIM || (old->attrib & ATTR_COMMON);
    if( !redims || !(decl.attribs & ATTR_DYNAMIC) || !decl.hasbounds || !isdimensionable(old) ) return false;
    checkdimensions(old, decl);
    return true;
}

static SYMBOLREC *newsymbol(DECLARATOR &decl) {
    // A prefixed name that reaches this point matched nothing that could be reused; the error is
    // reported and the symbol is still tried.
    if( decl.prefix ) ERRPOSTLINE(ERR_DUPLICATED_DEFINITION, decl.name);
    if( decl.bydefault ) decl.attribs |= ATTR_SUFFIXED;
    // A dynamic array gets no bounds in its symbol, as they are set by the REDIM call when the
    // program runs.
    const ARRAYDIM *dimtb = decl.dimensions > 0 && !(decl.attribs & ATTR_DYNAMIC) ? decl.dimtb : nullptr;
    SYMBOLREC *sym = SYMBADDVAR({ .name = decl.name, .alias = decl.alias, .type = decl.spec.type,
                                  .subtype = decl.spec.subtype, .length = decl.spec.length,
                                  .dimensions = decl.dimensions, .dimtb = dimtb, .attrib = decl.attribs,
                                  .options = isscoped() ? 0u : unsigned(SYMBOPT_PROCSCOPE) });
    if( !sym ) {
        ERRPOSTLINE(ERR_DUPLICATED_DEFINITION, decl.name);
        // Marks the symbol that holds the name already and passes the name to the error module,
        // before null tells the caller that nothing was declared.
        if( decl.chain ) decl.chain->sym->stats |= STAT_MISDECLARED;
        ERRPASSOVERNAME(decl.name);
        return nullptr;
    }
    const bool isglobal = sym->attrib & (ATTR_SHARED | ATTR_COMMON | ATTR_EXTERN | ATTR_PUBLIC);
    if( isglobal && SYMBNAMESPACEOF(sym) == &symb.globalns && HISRESERVEDGLOBALNAME(decl.name) )
        ERRWARNLINE(WARN_USE_OF_RESERVED_SYMBOL, decl.name, LEXLINE());
    return sym;
}

static void declaresymbol(DECLARATOR &decl, TOKENID keyword) {
    decl.sym = reusesymbol(decl, keyword) ? decl.existing : newsymbol(decl);
    // An EXTERN leaves initialiseanddeclare before STAT_DECLARED is set, so the DIM that defines
    // it later still counts as the first declaration.
    decl.isdeclared = decl.sym && (decl.sym->kind == SYMB_FIELD || (decl.sym->stats & STAT_DECLARED));
}

// ---- trees

static ASTNODEREC *link(ASTNODEREC *left, ASTNODEREC *right) { return ASTCREATELINK(left, right, LINK_NONE); }

// A declaration in its place: here, or at the procedure's start.
static ASTNODEREC *placedecl(ASTNODEREC *decl) {
    if( isscoped() ) return decl;
    // The tree has been placed, and null tells the caller that no part of it is left to put here.
    ASTINSERTDECLSTMT(decl);
    return nullptr;
}

// if( guard == 0 ) { guard = 1; tree }
static ASTNODEREC *HRUNONCEGUARD(ASTNODEREC *tree) {
    SYMBOLREC *guard = SYMBADDVAR({ .name = SYMBMAKELABELNAME(), .type = DT_INTEGER, .attrib = ATTR_STATIC,
                                    .options = isscoped() ? 0u : unsigned(SYMBOPT_PROCSCOPE) });
    guard->stats |= STAT_IMPLICIT;
    SYMBOLREC *done = SYMBNEWLABEL();
    ASTNODEREC *isfirst = ASTCREATEBOP(OP_EQ, ASTCREATEVAR(guard), ASTCREATECONSTINT(0));

    ASTNODEREC *guarded = ASTCREATEDECL(guard);
    // The temporaries must survive the jump, because the tree behind it may use them.
    guarded = link(guarded, ASTCREATECONDJUMP(isfirst, done, JUMP_IFFALSE | JUMP_KEEPTEMPS));
    // Set before the tree runs: if the initialiser calls the same procedure again, the inner call
    // does not start it a second time.
    guarded = link(guarded, ASTASSIGNSYMINT(guard, 1));
    guarded = link(guarded, tree);
    // Stands before the label, so the temporaries are destroyed only on the path that created
    // them.
    guarded = link(guarded, ASTFLUSHTEMPDTORS());
    return link(guarded, ASTCREATELABEL(done));
}

// What outlives its procedure and is filled by code: once. Objects are destroyed at the program's end.
static ASTNODEREC *declstatic(SYMBOLREC *sym, ASTNODEREC *decl, ASTNODEREC *ctor, bool hasdtor) {
    // A variable that is not local is entered in the list of globals with its constructor and
    // destructor. A local static gets both in its procedure: the constructor runs and the
    // destructor is registered with atexit under one guard, so neither happens twice.
    decl = placedecl(decl);
    if( !(sym->attrib & ATTR_LOCAL) ) {
        if( ctor || hasdtor ) ASTENLISTGLOBALVAR(sym, ctor, hasdtor);
        return decl;
    }
    ASTNODEREC *once = ctor ? ASTTYPEINIEXPANDTOSYM(sym, ctor, false) : nullptr;
    if( hasdtor ) once = link(once, RTLCALLATEXIT(ASTADDROFSYM(ASTNEWSTATICDTORPROC(sym))));
    return once ? link(decl, HRUNONCEGUARD(once)) : decl;
}

static ASTNODEREC *HDECLWITHINIT(SYMBOLREC *sym, ASTNODEREC *decl, ASTNODEREC *ini, bool hasdtor) {
    const bool isreference = sym->attrib & ATTR_REF;
    // A reference does not own what it refers to, so its end destroys nothing.
    hasdtor = hasdtor && !isreference;
    if( hasdtor && !SYMBCHECKACCESS(SYMBSTRUCTDTOR(sym->subtype)) ) ERRPOSTTOKEN(ERR_DESTRUCTOR_HAS_NO_PUBLIC_ACCESS);

    const bool isstored = sym->attrib & STORED;
    // Without a value only a stored object with a destructor needs more than its DECL.
    if( !ini ) return isstored && hasdtor ? declstatic(sym, decl, nullptr, true) : decl;
    // A variable on the stack is filled by code each time the declaration is reached.
    if( !isstored ) return link(placedecl(decl), ASTTYPEINIEXPANDTOSYM(sym, ini, false));
    // Stored variables with a constructor, or with a value that cannot be laid out as static data,
    // have to be filled by code, once.
    if( !isreference && (SYMBHASCTOR(sym) || !ASTTYPEINIFITSSTATICDATA(ini)) )
        return declstatic(sym, decl, ini, hasdtor);
    // The value becomes static data of the symbol. For a reference, referredvar reads it from here
    // when another reference is set to this one.
    sym->var.initree = ini;
    return hasdtor ? declstatic(sym, decl, nullptr, true) : placedecl(decl);
}

// PUT writes a text's whole buffer to a file: what an initial text leaves free must be cleared.
static bool isbuffer(const SYMBOLREC *sym) {
    return !(sym->attrib & ATTR_REF) && DTYPEISCHARS(sym->type);
}

// DECL of the variable and of its descriptor; a local array's descriptor is filled right there.
static ASTNODEREC *declnodes(SYMBOLREC *sym, const ASTNODEREC *ini) {
    const bool isfilled = !ini || isbuffer(sym);
    // The flag asks for cleared memory. It is left out where the initialiser writes the variable
    // anyway, except for text buffers.
    ASTNODEREC *decl = ASTCREATEDECL(sym, isfilled);
    // The value of a DIM can name the variable being declared. "dim x as integer = x + 1" then
    // reads memory that nothing has cleared, so it is cleared first and x becomes 0 + 1 = 1.
    const bool readsitself = !isfilled && !(sym->attrib & STORED) && ASTTREENAMESSYM(sym, ini);
    if( readsitself )
        decl = link(decl, ASTCREATEMEM(OP_MEMCLEAR, ASTCREATEVAR(sym), ASTCREATECONSTINT(SYMBGETREALSIZE(sym))));
    SYMBOLREC *desc = sym->var.desc;
    if( !desc ) return decl;
    decl = link(decl, ASTCREATEDECL(desc, desc->var.initree == nullptr));
    const bool isarray = sym->var.dimensions > 0 || (sym->attrib & ATTR_DYNAMIC);
    // The descriptor of a stored array keeps its initree, so it needs no code here.
    if( !isarray || (sym->attrib & STORED) || !desc->var.initree ) return decl;

    // In the older dialects the DECLs are inserted now, ahead of the code that fills the
    // descriptor.
    decl = placedecl(decl);
    ASTNODEREC *fill = ASTTYPEINIEXPANDTOSYM(desc, desc->var.initree, false);
    // Expanded into code just above, so it must not stay behind as static data as well.
    desc->var.initree = nullptr;
    return link(decl, fill);
}

// `ini`: of the declaration; `deferred`: the value as an assignment where the statement stands.
static ASTNODEREC *decltree(const DECLARATOR &decl, bool isforcounter, ASTNODEREC *ini, ASTNODEREC *deferred) {
    SYMBOLREC *sym = decl.sym;
    // Nothing to declare again; a REDIM of such an array adds only its runtime call.
    if( decl.isdeclared ) return nullptr;
    const bool isconstructed = !isforcounter || !SYMBHASCTOR(sym);  // FOR constructs its counter
    if( !isconstructed ) sym->stats |= STAT_DONTINIT;
    ASTNODEREC *tree = HDECLWITHINIT(sym, declnodes(sym, ini), ini, SYMBHASDTOR(sym));
    sym->stats |= STAT_DECLARED;
    if( isscoped() ) return isconstructed ? link(tree, ASTBEGINLIFE(sym)) : tree;
    ASTINSERTDECLSTMT(tree);
    if( !deferred ) return nullptr;
    // In the older dialects the object already got its default value at the procedure's start. It
    // is destroyed before the written value is built in the same memory, or what the first one
    // holds would be lost.
    ASTNODEREC *destroy = SYMBGETVARHASDTOR(sym) ? ASTDESTROYVAR(sym, true) : nullptr;
    return link(destroy, ASTTYPEINIEXPANDTOSYM(sym, deferred, false));
}

static ASTNODEREC *redimtree(DECLARATOR &decl, bool preserve) {
    SYMBOLREC *sym = decl.sym;
    ASTNODEREC *target = decl.target ? decl.target : ASTCREATEVAR(sym);
    // The last argument asks for the elements to be initialised; = ANY turns it off through
    // STAT_DONTINIT.
    ASTNODEREC *redim = RTLCALLARRAYREDIM(target, decl.dimensions, decl.bounds, preserve,
                                          !(sym->stats & STAT_DONTINIT));
    constexpr unsigned kind = ATTR_STATIC | ATTR_LOCAL | ATTR_SHARED | ATTR_COMMON;
    // Only the declaration of a static local array is guarded, so it keeps its contents between
    // calls. `isdeclared` was taken before decltree set the flag, which is why a later REDIM of
    // the same array runs each time.
    const bool once = (sym->attrib & kind) == (ATTR_STATIC | ATTR_LOCAL) && !decl.isdeclared;
    return redim && once ? HRUNONCEGUARD(redim) : redim;
}

// ---- the list

static void evalbounds(DECLARATOR &decl) {
    if( decl.hasbounds ) {
        const SYMBOLREC *old = decl.existing;
        // Must come before the bounds are evaluated: an array that is already COMMON is
        // dimensioned at run time, whatever the new statement says.
        if( old && (old->attrib & ATTR_COMMON) && old->var.dimensions ) decl.attribs |= ATTR_DYNAMIC;
        HARRAYBOUNDSEVAL(decl.attribs, decl.dimensions, decl.bounds, decl.dimtb);
        if( decl.attribs & ATTR_DYNAMIC )
            HARRAYNOELLIPSIS(decl.dimensions, decl.bounds, ERR_ELLIPSIS_BOUND_FOR_DYNAMIC_ARRAY);
    }
    const bool islocal = !(decl.attribs & (ATTR_SHARED | ATTR_STATIC));
    if( decl.dimensions > 0 && !(decl.attribs & ATTR_DYNAMIC) ) {
        if( SYMBCHECKARRAYSIZE(decl.dimensions, decl.dimtb, decl.spec.length, islocal) ) return;
        ERRPOSTTOKEN(ERR_ARRAY_TOO_BIG);
        // One element, 0 to 0, replaces the refused size, so the symbol can still be made after
        // the error.
        decl.dimensions = 1;
        decl.dimtb[0] = { 0, 0 };
    } else if( decl.dimensions == 0 && islocal && decl.spec.length > COREOPTIONGET(OPT_STACK_SIZE) ) {
        ERRWARNHERE(WARN_VARIABLE_TOO_LARGE_FOR_STACK);
    }
}

// False: the statement ends here.
static bool initialiseanddeclare(DECLARATOR &decl, const DECLSTMT &stmt) {
    SYMBOLREC *sym = decl.sym;
    const bool hasdefctor = sym && SYMBHASDEFCTOR(sym);
    ASTNODEREC *ini = nullptr, *deferred = nullptr;
    if( !stmt.single && HISASSIGNMARK(LEXTOKENID()) ) {
        ini = HVARINITIALIZER(sym, decl.isdeclared);
        // The older dialects split the work: the written value waits for the place of the
        // statement, while the default constructor, if there is one, fills the variable at the
        // procedure's start.
        if( !isscoped() && sym && !(sym->attrib & STORED) ) {
            deferred = ini;
            ini = HDEFAULTINIT(sym, decl.isdeclared, hasdefctor);
        }
    } else if( !stmt.single && sym ) {
        // A reference and an array with an open upper bound cannot be declared without a value, so
        // the rest of the line is dropped. A missing constant is only reported, and the list goes
        // on.
        ERRMSGNUM error = ERR_NONE;
        if( (sym->attrib & ATTR_REF) && !(sym->attrib & ATTR_EXTERN) ) error = ERR_REFERENCE_NOT_INITIALIZED;
        else if( SYMBARRAYHASUNKNOWNBOUNDS(sym) ) error = ERR_MISSING_INITIALIZER_WITH_ELLIPSIS_BOUND;
        if( error ) {
            ERRPOSTTOKEN(error);
            skipline();
            return false;
        }
        const bool needsvalue = DTYPEISCONST(sym->type) && !(sym->attrib & ATTR_EXTERN);
        if( needsvalue ) ERRPOSTTOKEN(ERR_EXPECTED_INITIALIZER);
        else ini = HDEFAULTINIT(sym, decl.isdeclared, hasdefctor);
    }
    // EXTERN reserves nothing, so it builds no tree and leaves the symbol open for a definition.
    if( !sym || stmt.keyword == KW_EXTERN ) return true;

    ASTNODEREC *tree = decltree(decl, stmt.single, ini, deferred);
    // The call follows the DECL, since the descriptor has to be there before the runtime fills it
    // in.
    if( (decl.attribs & ATTR_DYNAMIC) && decl.hasbounds ) tree = link(tree, redimtree(decl, stmt.preserve));
    ASTAPPENDSTMT(tree);
    return true;
}

static bool declarator(DECLARATOR &decl, const DECLSTMT &stmt) {
    if( !stmt.hastype && LEXACCEPTTOKEN(KW_BYREF) ) decl.attribs |= ATTR_REF;
    // REDIM SHARED declares a new array and does not look for one outside the current namespace.
    bool reuses = stmt.isredim() && !(stmt.attribs & ATTR_SHARED);
    constexpr unsigned prefixoptions = NAMEOPT_NOACCESSCHECK | NAMEOPT_STATICVARS | NAMEOPT_NOFIELD | NAMEOPT_UDT
                                       | NAMEOPT_REPORT;
    decl.prefix = CNAMEPREFIX(reuses ? prefixoptions : prefixoptions | NAMEOPT_CURRENTNS);
    if( reuses && !decl.prefix && istargetexpr() ) settarget(decl, CEXPRREDIMTARGET());
    else parsename(decl);
    decl.resizes = decl.target || stmt.preserve;

    if( !stmt.single ) parsedimensions(decl, stmt);
    // Without bounds, as in "redim a()", there is nothing to resize, so this is a declaration too.
    reuses = reuses && decl.hasbounds;
    if( decl.attribs & (ATTR_EXTERN | ATTR_PUBLIC) ) decl.alias = CALIASCLAUSE();
    parsetype(decl, stmt, reuses);
    if( !decl.existing ) findexisting(decl, reuses);
    // Has to precede evalbounds, which reads the length of the type.
    if( decl.fromexisting && reuses ) taketype(decl);
    evalbounds(decl);

    if( (decl.attribs & ATTR_COMMON) && (SYMBDTYPEHASCTOR(decl.spec.type, decl.spec.subtype)
                                         || SYMBDTYPEHASDTOR(decl.spec.type, decl.spec.subtype)) )
        ERRPOSTTOKEN(ERR_COMMON_VARIABLES_CANNOT_BE_OBJECTS, true);
    // Bounds of a dynamic array are set by a call, so the statement needs a place where code may
    // stand. For REDIM beginstmt has tested that already.
    if( (decl.attribs & ATTR_DYNAMIC) && decl.hasbounds ) {
        if( !stmt.isredim() && !HCHECKSTMTALLOWED(STMT_CODE) ) {
            skipline();
            return false;
        }
        if( decl.existing && DTYPEISCONST(decl.existing->type) ) ERRPOSTTOKEN(ERR_DYNAMIC_ARRAYS_CANNOT_BE_CONST);
    }
    declaresymbol(decl, stmt.keyword);
    return initialiseanddeclare(decl, stmt);
}

SYMBOLREC *CVARDECL(unsigned attribs, bool preserve, TOKENID keyword, bool single) {
    // Variables of a namespace at module level outlive any block, so they are stored and shared
    // even under a plain DIM.
    if( innamespace() && HINMODULECODE() ) attribs |= ATTR_SHARED | ATTR_STATIC;
    DECLSTMT stmt{ attribs, preserve, keyword, single };
    // "byref as T a, b" makes each name a reference. BYREF in front of a name is left for
    // declarator, which applies it to that name alone.
    const bool isreference = LEXTOKENID() == KW_BYREF && LEXAHEADID() == KW_AS;
    if( isreference ) LEXADVANCE();
    if( LEXTOKENID() == KW_AS ) {
        LEXADVANCE();
        stmt.hastype = true;
        stmt.spec = CDECLTYPE(isreference);
        checkudt(stmt.spec, isreference);
        if( isreference ) stmt.attribs |= ATTR_REF;
    }
    for( ;; ) {
        DECLARATOR decl{ stmt.attribs };
        if( !declarator(decl, stmt) ) return nullptr;
        // Only this way gives a symbol back; a list ends with null, whether it went well or not.
        if( single ) return decl.sym;
        HREFUSEBRACKET();
        if( !HACCEPTCOMMA() ) return nullptr;
    }
}

// ---- VAR

static void acceptshared(unsigned &attribs) {
    // When SHARED is refused, ATTR_STATIC stays, so the variable is still one that outlives its
    // block.
    if( LEXACCEPTTOKEN(KW_SHARED) ) attribs |= HMODULELEVELONLY() ? ATTR_SHARED | ATTR_STATIC : unsigned(ATTR_STATIC);
}

// Sets the type and length in `spec` from the value and returns the tree, which is never null:
// after an error it is a null reference or 0.
static ASTNODEREC *parseautovalue(DECLARATOR &decl) {
    const bool isreference = decl.attribs & ATTR_REF;
    if( !HSKIPASSIGNMARK() ) ERRPOSTTOKEN(ERR_EXPECTED_EQUAL);
    ASTNODEREC *expr = isreference ? CVARORDEREF(VARORDEREF_INSIDEEXPR) : CEXPRMAIN();
    if( !expr ) {
        ERRPOSTTOKEN(ERR_EXPECTED_INITIALIZER);
        skipline();
        expr = isreference ? HNULLREFERENCE(DT_INTEGER, nullptr) : ASTCREATECONSTINT(0);
    }
    if( !isreference ) expr = ASTNARROWLITERALS(expr);
    decl.spec.type = expr->type;
    decl.spec.subtype = expr->subtype;
    if( !isreference ) {
        const DTYPE plain = DTYPEPLAIN(expr->type);
        if( plain == DT_WSTRING ) {
            ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES, true);
            ASTFREETREE(expr);
            expr = ASTCREATECONSTINT(0);
            decl.spec.type = DT_INTEGER;
        } else if( plain == DT_ZSTRING || plain == DT_FIXSTR ) {
            decl.spec.type = DT_STRING;
        }
    }
    // Only a reference can still have this type here, since a plain variable was changed to a
    // string above. Its length comes from the expression, as the type does not tell it.
    const bool isfixed = DTYPEPLAIN(decl.spec.type) == DT_FIXSTR;
    decl.spec.length = isfixed ? ASTEXPRBYTESIZE(expr, decl.spec.haslength)
                               : SYMBCALCLEN(decl.spec.type, decl.spec.subtype);
    return expr;
}

static ASTNODEREC *autoinitializer(SYMBOLREC *sym, ASTNODEREC *expr) {
    if( sym->attrib & ATTR_REF ) return HREFINITIALIZER(sym, expr);
    ASTNODEREC *ini = ASTOPENTYPEINI(sym->type, sym->subtype, sym->attrib & ATTR_LOCAL);
    bool constructed = false;
    if( SYMBHASCTOR(sym) ) {
        PARAMMODE mode = HARRAYARGPARENS(expr);
        // Sets `constructed` when the result is a constructor call; otherwise what is left of the
        // value is stored by assignment.
        expr = ASTCONSTRUCTFROM(sym, expr, mode, constructed);
    }
    if( constructed ) ASTTYPEINIPUTCTORCALL(ini, sym, expr);
    else if( expr ) ASTTYPEINIPUTASSIGN(ini, expr, sym);
    ASTCLOSETYPEINI(ini, true);
    HSTATICINITCHECK(sym, ini);
    return ini;
}

static void autodeclarator(unsigned attribs) {
    DECLARATOR decl{ attribs };
    if( LEXACCEPTTOKEN(KW_BYREF) ) decl.attribs |= ATTR_REF;
    decl.prefix = CNAMEPREFIX(NAMEOPT_NOACCESSCHECK | NAMEOPT_STATICVARS | NAMEOPT_NOFIELD | NAMEOPT_UDT
                              | NAMEOPT_CURRENTNS | NAMEOPT_REPORT);
    parsename(decl);
    if( !DTYPEISNONE(decl.suffix) ) ERRPOSTLINE(ERR_SYNTAX_ERROR, decl.name);
    decl.suffix = DT_NONE;
    if( LEXTOKENID() == '(' ) {
        ERRPOSTTOKEN(ERR_TYPE_MISMATCH);
        LEXADVANCE();
        HSKIPTOTOKEN(')', true);
    }
    SYMBOLREC *old = findfirst(decl.chain);
    // As with DIM, an unprefixed name from another namespace is hidden and not redefined.
    decl.existing = old && (decl.prefix || SYMBNAMESPACEOF(old) == symb.ns) ? old : nullptr;
    // A definition takes BYREF from its EXTERN. This must be known before the value is parsed,
    // because a reference accepts only something it can refer to.
    if( decl.existing && (decl.existing->attrib & ATTR_REF) && (decl.existing->attrib & ATTR_EXTERN) )
        decl.attribs |= ATTR_REF;

    // The value is parsed before the symbol exists, so in "var x = x + 1" the second x is an
    // earlier variable. With DIM it is the new one.
    ASTNODEREC *expr = parseautovalue(decl);
    declaresymbol(decl, KW_VAR);
    if( !decl.sym ) return;
    ASTNODEREC *ini = autoinitializer(decl.sym, expr);
    // No clearing is asked for, since a VAR has a value in every case.
    ASTNODEREC *tree = HDECLWITHINIT(decl.sym, ASTCREATEDECL(decl.sym, false), ini, SYMBHASDTOR(decl.sym));
    decl.sym->stats |= STAT_DECLARED;
    ASTAPPENDSTMT(link(tree, ASTBEGINLIFE(decl.sym)));
}

static void CAUTOVARDECL(unsigned attribs) {
    if( !CORELANGHAS(LANG_VAR) ) {
        ERRPOSTLANGONLY(LANG_VAR, ERR_AUTO_VARIABLES_ONLY_VALID_IN_LANG);
        return skipline();
    }
    if( !HCHECKSTMTALLOWED(STMT_ANYWHERE) ) return skipline();
    LEXADVANCE();
    acceptshared(attribs);
    // Applies the procedure's own STATIC to its variables, as CVARDECLSTMT does for the other
    // keywords.
    if( env.place.proc && (env.place.proc->pattrib & PATTR_STATICLOCALS) ) attribs |= ATTR_STATIC;
    if( innamespace() && HINMODULECODE() ) attribs |= ATTR_SHARED | ATTR_STATIC;
    do autodeclarator(attribs);
    while( HACCEPTCOMMA() );
}

// ---- DIM, REDIM, COMMON, EXTERN, STATIC

static void addmodulelevel(unsigned &attribs, unsigned added, unsigned moduleonly) {
    // Adds first and takes back after an error: COMMON inside a procedure stays static and
    // dynamic, and EXTERN stays static.
    attribs |= added;
    if( !HMODULELEVELONLY() ) attribs &= ~moduleonly;
}

static void refusevisibility(unsigned &attribs) {
    if( !(attribs & (ATTR_PUBLIC | ATTR_PRIVATE)) ) return;
    ERRPOSTTOKEN(ERR_PRIVATE_AND_PUBLIC_NOT_ALLOWED_HERE);
    attribs &= ~unsigned(ATTR_PUBLIC | ATTR_PRIVATE);
}

// False: the statement may not stand here.
static bool beginstmt(TOKENID keyword, unsigned &attribs, bool &preserve) {
    // REDIM runs code, while DIM and STATIC may also stand among declarations. COMMON and EXTERN
    // are tested by level in the switch below.
    const unsigned needed = keyword == KW_REDIM ? unsigned(STMT_CODE)
                          : keyword == KW_DIM || keyword == KW_STATIC ? unsigned(STMT_ANYWHERE) : 0u;
    if( needed && !HCHECKSTMTALLOWED(needed) ) return false;
    if( keyword != KW_DIM && keyword != KW_STATIC ) refusevisibility(attribs);
    LEXADVANCE(keyword == KW_DIM ? LEXOPT_DIALECTSUFFIX : LEXOPT_NOSUFFIX);
    switch( keyword ) {
    case KW_REDIM:
        attribs |= ATTR_DYNAMIC;
        preserve = LEXACCEPTTOKEN(KW_PRESERVE);
        break;
    case KW_COMMON: addmodulelevel(attribs, ATTR_STATIC | ATTR_DYNAMIC | ATTR_COMMON, ATTR_COMMON); break;
    case KW_EXTERN: addmodulelevel(attribs, ATTR_SHARED | ATTR_STATIC | ATTR_EXTERN, ATTR_SHARED | ATTR_EXTERN); break;
    case KW_STATIC: attribs |= ATTR_STATIC; break;
    default:        break;
    }
    return true;
}

static void acceptimport(unsigned &attribs) {
    // IMPORT is consumed on each target, so sources can be shared, but it has an effect only for
    // the Windows API.
    if( LEXACCEPTTOKEN(KW_IMPORT) && (env.targetbits & TARGET_WINDOWSAPI) ) attribs |= ATTR_IMPORT;
}

// False means that no token was consumed and that the caller has to treat the EXTERN as the start
// of a block. True is returned after errors too, with the line skipped.
bool CVARDECLSTMT(unsigned attribs) {
    const TOKENID keyword = LEXTOKENID();
    if( keyword == KW_VAR ) {
        CAUTOVARDECL(attribs);
        return true;
    }
    // EXTERN "C" opens a block
    if( keyword == KW_EXTERN && !(attribs & (ATTR_PUBLIC | ATTR_PRIVATE)) && LEXAHEADCLASS() == TKCLASS_STRING )
        return false;
    bool preserve = false;
    if( !beginstmt(keyword, attribs, preserve) ) {
        skipline();
        return true;
    }
    // STATIC has been consumed by beginstmt and is already in the attributes, so VAR goes on from
    // here.
    if( keyword == KW_STATIC && LEXTOKENID() == KW_VAR ) {
        CAUTOVARDECL(attribs);
        return true;
    }
    // Set without knowing whether arrays follow; parsedimensions takes it away from names without
    // brackets.
    if( env.dynamicarrays ) attribs |= ATTR_DYNAMIC;
    if( keyword == KW_EXTERN ) acceptimport(attribs);
    else acceptshared(attribs);
    if( env.place.proc && (env.place.proc->pattrib & PATTR_STATICLOCALS) ) attribs |= ATTR_STATIC;
    CVARDECL(attribs, preserve, keyword, false);
    return true;
}
