// The values that a declaration gives: braces for arrays, parentheses for the fields of a structure.
//
// A structure without constructors takes either one value of its own type or a list of fields, and only
// reading the first field tells which: that attempt is quiet, and falls back.

#include "parser/declarations/init.h"

#include "ast/assign.h"
#include "ast/build.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/init.h"
#include "core/env.h"
#include "core/error.h"
#include "core/habits.h"
#include "lexer/lex.h"
#include "parser/expressions/call.h"
#include "parser/expressions/expr.h"
#include "parser/notes.h"
#include "parser/recovery.h"
#include "symbols/access.h"
#include "symbols/member.h"
#include "symbols/struct.h"
#include "symbols/type.h"
#include "symbols/var.h"

namespace {
class FIELDLIST;

// What is being initialised at one level.
struct INITCONTEXT {
    SYMBOLREC  *sym;
    DTYPE       type;
    SYMBOLREC  *subtype;
    ASTNODEREC *ini;
    int         dimension = -1;   // the brace level, -1 before the first
    bool        hasctor = false;
    bool        infields = false; // a structure's field list is being read
    ASTNODEREC *lastexpr = nullptr;
    int         nesting = 0;      // field lists that are open
    FIELDLIST  *list = nullptr;   // the innermost of them
};
}

static bool initarray(INITCONTEXT &context, bool quiet);
// The value that a field list begins with is one of the whole structure: none of its fields takes it.
static bool fillsstructure(const INITCONTEXT &context, ASTNODEREC *value);

// ---- one value

static void postwrongvalue(DTYPE type, SYMBOLREC *subtype, DTYPE present = DT_NONE) {
    const ERRNOTE note([=] { return DTYPEISUDT(type) ? HCONSTRUCTORNOTE(subtype) : ERRVALUENOTE(type, present); });
    ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES, true);
}

static bool initassign(INITCONTEXT &context, ASTNODEREC *expr, bool quiet) {
    expr = ASTTYPEINIUNWRAPNUMBER(expr);
    context.lastexpr = expr;
    bool fits = ASTCHECKASSIGNTOTYPE(context.type, context.subtype, expr, context.infields);
    if( !fits ) {
        if( quiet && fillsstructure(context, expr) ) return false;
        ASTNODEREC *conv = ASTCREATECONV(context.type, context.subtype, expr, CONV_NOBASE);
        if( !conv && quiet ) return false;
        if( !conv ) {
            const bool wantsconstant = context.sym->attrib & (ATTR_SHARED | ATTR_STATIC);  // val(...) is none
            postwrongvalue(context.type, context.subtype, wantsconstant ? DTYPE(DT_NONE) : expr->type);
            conv = ASTCREATEZEROVALUE(context.type, context.subtype);
        }
        expr = conv;
    }
    ASTTYPEINIPUTASSIGN(context.ini, expr, context.sym, context.type, context.subtype);
    return true;
}

static bool initexpr(INITCONTEXT &context, bool quiet) {
    ASTNODEREC *expr = CEXPRFORTYPE(DTYPEPLAIN(context.sym->type), context.sym->subtype);
    if( !expr ) {
        ERRPOSTTOKEN(ERR_EXPECTED_EXPRESSION);
        HSKIPTOTOKEN(',');
        expr = ASTCREATEZEROVALUE(context.type, context.subtype);
    }
    return initassign(context, expr, quiet);
}

// ---- structures

// Null after an error.
static ASTNODEREC *constructfrom(const INITCONTEXT &context, ASTNODEREC *expr, bool &constructed) {
    PARAMMODE mode = HARRAYARGPARENS(expr);
    return ASTCONSTRUCTFROM(context.sym, expr, mode, constructed);
}

static bool putconstructed(INITCONTEXT &context, ASTNODEREC *expr, bool constructed, bool quiet) {
    if( !constructed ) return initassign(context, expr, quiet);
    ASTTYPEINIPUTCTORCALL(context.ini, context.sym, expr, context.type, context.subtype);
    return true;
}

static bool initobject(INITCONTEXT &context) {
    ASTNODEREC *expr = CEXPRFORTYPE(DTYPEPLAIN(context.type), context.subtype);
    if( !expr ) {
        ERRPOSTTOKEN(ERR_EXPECTED_EXPRESSION);
        expr = ASTCREATECONSTINT(0);
    }
    const bool isbyref = context.sym->kind == SYMB_PARAM && context.sym->param.mode == PARAMMODE_BYREF;
    const bool issame = DTYPEPLAIN(expr->type) == DTYPEPLAIN(context.type) && expr->subtype == context.subtype;
    if( isbyref && issame ) return initassign(context, expr, false);
    bool constructed = false;
    expr = constructfrom(context, expr, constructed);
    return expr && putconstructed(context, expr, constructed, false);
}

static void pad(ASTNODEREC *ini, int64_t bytes) {
    if( bytes > 0 ) ASTTYPEINIPUTPAD(ini, bytes);
}

// Not always its offset: the unit of a bit-field may begin before the fields in front of it end.
static int64_t firstbyte(const SYMBOLREC *field) { return field->offset + field->var.bitpos / 8; }

namespace {
// The fields of a structure, in a list of their own or as part of the enclosing one.
class FIELDLIST {
    INITCONTEXT  saved;
    INITCONTEXT &context;
    SYMBOLREC   *udt;
    int64_t      base, covered = 0;
    bool         parens;
    bool         atfirst = true;             // its first field is being read
    ASTNODEREC  *before;                     // the last entry in front of the list
    std::vector<const SYMBOLREC *> inner;    // anonymous parts that are open

    // Each anonymous part is marked like a record of its own: static data has braces around it.
    void enter(const SYMBOLREC *part) {
        if( part == udt || (!inner.empty() && inner.back() == part) ) return;
        enter(part->udt.outer);
        ASTTYPEINIPUTSCOPEINI(context.ini, nullptr, false);
        inner.push_back(part);
    }

    void moveto(const SYMBOLREC *part) {
        const auto holds = [](const SYMBOLREC *outer, const SYMBOLREC *other) {
            while( other && other != outer ) other = other->udt.outer;
            return other != nullptr;
        };
        for( ; !inner.empty() && !holds(inner.back(), part); inner.pop_back() )
            ASTTYPEINIPUTSCOPEEND(context.ini, nullptr);
        enter(part);
    }

    enum OUTCOME { MORE, DONE, FAILED };

    // The first field refused the value: it may be one of the whole structure.
    OUTCOME wholevalue() {
        ASTNODEREC *expr = context.lastexpr;
        context = saved;
        context.ini->typeini.ofs = base;
        bool constructed = false;
        expr = constructfrom(context, expr, constructed);
        if( !expr ) return FAILED;
        while( context.ini->right != before ) ASTTYPEINIDROPLAST(context.ini);  // there is no list
        if( parens ) HEXPECTRPAREN();
        covered = udt->length;
        return putconstructed(context, expr, constructed, true) ? DONE : FAILED;
    }

    // An array's values stand in braces: what comes without them can only be the whole structure.
    bool readwhole() {
        const std::string found = ERRTOKENDETAIL(false);
        ASTNODEREC *expr = CEXPRFORTYPE(DT_STRUCT, udt);
        if( !expr || !fillsstructure(context, expr) ) {
            ERRPOSTLINE(ERR_EXPECTED_LBRACE, found);
            return false;
        }
        context.lastexpr = expr;
        return true;
    }

    OUTCOME field(SYMBOLREC *sym) {
        moveto(sym->var.parent);
        // A bit-field that follows whole bytes in its unit clears the rest of that; each other one, its unit by itself.
        const bool followsbytes = sym->var.bitpos > 0 && firstbyte(sym) >= covered;
        if( covered > 0 ) pad(context.ini, sym->offset + (followsbytes ? sym->length : 0) - covered);
        context.ini->typeini.ofs = base + sym->offset;
        if( !SYMBCHECKACCESS(sym) ) ERRPOSTTOKEN(ERR_ILLEGAL_MEMBER_ACCESS);

        context.sym = sym;
        context.type = sym->type;
        context.subtype = sym->subtype;
        context.hasctor = SYMBDTYPEHASCTOR(sym->type, sym->subtype);
        context.lastexpr = nullptr;
        context.infields = true;
        if( atfirst && SYMBISARRAY(sym) && LEXTOKENID() != '{' ) return readwhole() ? wholevalue() : FAILED;
        bool done = initarray(context, true);
        if( done ) return MORE;
        if( atfirst && context.lastexpr ) return wholevalue();
        ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES, true);
        return FAILED;
    }

    // The next field behind everything that is covered: members of a union are passed over.
    SYMBOLREC *next(SYMBOLREC *sym) {
        const int64_t reached = sym->offset + SYMBGETREALSIZE(sym);
        covered = std::max(covered, reached);
        const bool isbitfield = sym->var.bits != 0;
        do sym = SYMBSTRUCTNEXTINITFIELD(sym);
        while( !isbitfield && sym && firstbyte(sym) < covered );
        return sym;
    }

public:
    FIELDLIST(INITCONTEXT &context, bool parens)
        : saved(context), context(context), udt(context.subtype), base(context.ini->typeini.ofs), parens(parens),
          before(context.ini->right) {
        ASTTYPEINIPUTSCOPEINI(context.ini, context.sym, false);
        if( parens ) LEXADVANCE();
        context.dimension = -1;
        context.nesting++;
        context.list = this;
    }

    // In "(a, 5)", a is the first field's, whatever it has to be converted to.
    bool takes(ASTNODEREC *value) {
        if( !atfirst ) return false;
        const bool isalone = !parens || LEXTOKENID() != ',';
        if( isalone && ASTCHECKASSIGNTOTYPE(saved.type, saved.subtype, value, saved.infields) ) return true;
        return fillsstructure(saved, value);
    }

    bool read() {
        bool iswhole = false;
        for( SYMBOLREC *sym = SYMBSTRUCTFIRSTFIELD(udt); sym; atfirst = false ) {
            OUTCOME outcome = field(sym);
            if( outcome == FAILED ) return false;
            if( (iswhole = outcome == DONE) ) break;
            sym = next(sym);
            if( !sym && !parens && context.nesting > 1 ) break;  // the "," is the enclosing list's
            if( LEXTOKENID() != ',' ) break;
            LEXADVANCE();
            if( !sym ) ERRPOSTTOKEN(ERR_TOO_MANY_EXPRESSIONS);
        }
        if( !iswhole ) {
            if( parens ) HEXPECTRPAREN();
            moveto(udt);
            ASTTYPEINIPUTSCOPEEND(context.ini, saved.sym);
        }
        ASTNODEREC *last = context.lastexpr;
        context = saved;
        context.lastexpr = last;
        if( !iswhole ) pad(context.ini, udt->length - covered);
        context.ini->typeini.ofs = base + udt->length;
        return true;
    }
};
}

static bool fillsstructure(const INITCONTEXT &context, ASTNODEREC *value) {
    return context.list && context.dimension < 0 && context.list->takes(value);
}

static bool initudt(INITCONTEXT &context) {
    if( context.hasctor ) return initobject(context);
    const bool parens = LEXTOKENID() == '(';
    if( !parens && context.nesting == 0 ) return initexpr(context, false);
    return FIELDLIST(context, parens).read();
}

// ---- arrays

static constexpr int64_t OPEN = -1;  // elements of an ellipsis dimension

static int64_t expectedelements(const INITCONTEXT &context) {
    if( context.dimension < 0 ) return 1;
    const ARRAYDIM dim = context.sym->var.dimtb[context.dimension];
    return dim.upper == DIM_UNKNOWN ? OPEN : dim.upper - dim.lower + 1;
}

static void fixellipsis(SYMBOLREC *sym, int dimension, int64_t elements) {
    SYMBSETFIXEDSIZEARRAYDIMENSIONELEMENTS(sym, dimension, elements);
    SYMBMAYBEADDARRAYDESC(sym);
    const bool islocal = !(sym->attrib & (ATTR_SHARED | ATTR_STATIC));
    if( SYMBCHECKARRAYSIZE(sym->var.dimensions, sym->var.dimtb, sym->length, islocal) ) return;
    ERRPOSTTOKEN(ERR_ARRAY_TOO_BIG);
    SYMBSETFIXEDSIZEARRAYDIMENSIONELEMENTS(sym, dimension, 1);
}

static int64_t elementsize(const INITCONTEXT &context) {
    const SYMBOLREC *sym = context.sym;
    if( sym->attrib & ATTR_REF ) return env.pointersize;
    if( DTYPEISBUFFER(context.type) ) return sym->length;
    return SYMBCALCLEN(context.type, context.subtype);
}

static void fillmissing(INITCONTEXT &context, int64_t missing) {
    missing *= SYMBCALCARRAYELEMENTS(context.sym, context.dimension + 1);
    if( context.hasctor ) {
        SYMBOLREC *ctor = SYMBSTRUCTDEFAULTCTOR(context.subtype);
        if( !ctor ) HPOSTNODEFAULTCTOR(context.subtype);
        else if( !SYMBCHECKACCESS(ctor) ) ERRPOSTTOKEN(ERR_DEFAULT_CONSTRUCTOR_HAS_NO_PUBLIC_ACCESS);
        ASTTYPEINIPUTCTORLIST(context.ini, context.sym, missing, context.type, context.subtype);
        return;
    }
    const int64_t bytes = missing * elementsize(context);
    pad(context.ini, bytes);
    context.ini->typeini.ofs += bytes;
}

static bool initelement(INITCONTEXT &context, bool braces, bool quiet) {
    if( context.dimension < context.sym->var.dimensions - 1 ) return initarray(context, false);
    if( !DTYPEISUDT(context.type) ) return initexpr(context, quiet);
    const bool infields = context.infields;
    if( braces ) context.infields = false;
    bool done = initudt(context);
    context.infields = infields;
    return done;
}

// "{" opens a level. False: there is no level for it.
static bool openlevel(INITCONTEXT &context, bool &braces) {
    const int dimensions = context.sym->var.dimensions;
    braces = LEXACCEPTTOKEN('{');
    if( braces ) {
        if( ++context.dimension < dimensions ) return true;
        ERRPOSTTOKEN(dimensions ? ERR_TOO_MANY_EXPRESSIONS : ERR_EXPECTED_ARRAY);
        HSKIPTOTOKEN('}', true);
        context.dimension--;
        return false;
    }
    if( context.dimension < dimensions - 1 ) {
        ERRPOSTTOKEN(ERR_EXPECTED_LBRACE);
        context.dimension++;
        braces = true;
    }
    return true;
}

static bool initarray(INITCONTEXT &context, bool quiet) {
    SYMBOLREC *sym = context.sym;
    bool braces;
    if( !openlevel(context, braces) ) return false;
    if( braces ) ASTTYPEINIPUTSCOPEINI(context.ini, sym, true);

    const int64_t expected = expectedelements(context);
    int64_t count = 0;
    for( ;; ) {
        if( !initelement(context, braces, quiet) ) return false;
        if( ++count == expected || LEXTOKENID() != ',' ) break;
        LEXADVANCE();
    }
    if( expected == OPEN ) fixellipsis(sym, context.dimension, count);
    else if( count < expected ) fillmissing(context, expected - count);

    if( braces ) {
        ASTTYPEINIPUTSCOPEEND(context.ini, sym);
        HEXPECTCLOSING('}');
        context.dimension--;
    }
    return true;
}

ASTNODEREC *CVARINITVALUE(SYMBOLREC *sym, unsigned options, DTYPE type, SYMBOLREC *subtype) {
    if( sym->attrib & (ATTR_DYNAMIC | ATTR_PARAMBYDESC | ATTR_COMMON) ) {
        const bool islist = LEXTOKENID() == '{' && sym->kind != SYMB_FIELD;
        const ERRNOTE note([islist] { return std::string(islist ? "DIM a(...) takes its size from the values" : ""); });
        ERRPOSTTOKEN(ERR_VAR_LEN_ARRAYS_CANNOT_BE_INITIALIZED, true);
        return nullptr;
    }
    if( DTYPEISNONE(type) ) {
        type = sym->type;
        subtype = sym->subtype;
    }
    // The value of TYPE<T>(...) and NEW T(...) ends with the brackets: an expression may go on behind them.
    const bool isbracketed = !(options & INITOPT_ISDECL) && !DTYPEISUDT(type) && LEXACCEPTTOKEN('(');
    INITCONTEXT context{ sym, type, subtype, ASTOPENTYPEINI(type, subtype, sym->attrib & ATTR_LOCAL, sym->offset) };
    context.hasctor = SYMBDTYPEHASCTOR(type, subtype);

    bool done = sym->kind == SYMB_VAR || sym->kind == SYMB_FIELD ? initarray(context, false)
                : DTYPEISUDT(type)                               ? initudt(context)
                                                                 : initexpr(context, false);
    if( isbracketed ) HEXPECTRPAREN();
    ASTCLOSETYPEINI(context.ini, options & INITOPT_ISDECL);
    if( done ) return context.ini;
    postwrongvalue(type, subtype);  // unless something better was said
    return nullptr;
}
