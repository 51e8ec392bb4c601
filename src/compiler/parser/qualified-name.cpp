// Which symbol a qualified name means.
//
// Names are looked up part by part inside their namespaces, enums and types. A lookup chain holds everything
// of one name, nearest first.

#include "parser/qualified-name.h"

#include "core/env.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "parser/expressions/variable.h"
#include "parser/recovery.h"
#include "parser/statements/assign.h"
#include "symbols/access.h"
#include "symbols/lookup.h"
#include "symbols/member.h"
#include "symbols/text.h"

// ---- qualified names

namespace {
// One walk along a qualified name.
struct NAMEWALK {
    // A walk is set up for one name and thrown away after it. `options` is fixed for the walk,
    // except that CNAMEPREFIX adds NAMEOPT_REPORT for a leading period.
    unsigned   options;
    // Null for a plain name, `symb.globalns` after a leading period. It is what CNAMELOOKUP hands
    // out as `parent`, while CNAMEPREFIX returns `innermost`.
    SYMBOLREC *outermost = nullptr;  // qualifiers met so far
    SYMBOLREC *innermost = nullptr;

    bool has(unsigned option) const { return (options & option) != 0; }
    void post(ERRMSGNUM error) const {
        if( has(NAMEOPT_REPORT) ) ERRPOSTTOKEN(error);
    }
};
}

static void postundefined() { ERRPOSTUNDEFONCE(ERR_UNDEFINED_SYMBOL, LEXTOKENTEXT()); }

// A TYPE qualifies when it has something that a name can lead to.
static bool udtqualifies(const SYMBOLREC *udt, const NAMEWALK &walk) {
    if( !walk.has(NAMEOPT_UDT) ) return false;
    // Inner types or NAMEOPT_ANYUDT are enough by themselves. Otherwise the type must have
    // STAT_CANTDUP and, under NAMEOPT_STATICVARS, a static variable as well.
    if( (udt->udt.options & UDTOPT_HASNESTEDUDT) || walk.has(NAMEOPT_ANYUDT) ) return true;
    if( !(udt->stats & STAT_CANTDUP) ) return false;
    return !walk.has(NAMEOPT_STATICVARS) || (udt->udt.options & UDTOPT_HASSTATICVAR);
}

// The symbol whose members the name may lead to, or null.
static SYMBOLREC *qualifierof(SYMBOLREC *sym, const NAMEWALK &walk) {
    // An alias leads where its type leads, but only for a TYPE or an ENUM; an alias of LONG stays
    // a typedef and ends in the default case.
    if( sym->kind == SYMB_TYPEDEF && (DTYPEISUDT(sym->type) || DTYPEPLAIN(sym->type) == DT_ENUM) ) sym = sym->subtype;
    switch( sym->kind ) {
    case SYMB_NAMESPACE: case SYMB_ENUM: case SYMB_CLASS: return sym;
    case SYMB_STRUCT: return udtqualifies(sym, walk) ? sym : nullptr;
    default:          return nullptr;
    }
}

// "dim shapes(5) as long" beside a namespace SHAPES, and its uses
static void postnoperiod(SYMBOLREC *qualifier, bool isdeclaration) {
    // The caller has already passed the qualifier, so this is the token behind it: "(" in the
    // example above. Such tokens show that the word was used as a plain name, which is what the
    // note tells the user.
    const int  token = LEXTOKENID();
    const bool isname = token == '(' || token == ',' || token == KW_AS || token == TK_EQ || HATSTMTEND();
    const ERRNOTE note([=] {
        return isname ? std::string(qualifier->name) + " is " + SYMBKINDTOTEXT(qualifier) : std::string();
    });
    HPASSOVERMISUSE(qualifier);
    ERRPOSTTOKEN(ERR_EXPECTED_PERIOD);
    // Only a declaration marks the symbol; a mere use, as reported by walkname, leaves it
    // unmarked.
    if( isname && isdeclaration ) qualifier->stats |= STAT_MISDECLARED;
}

// An ENUM whose own hash table has no slots cannot be searched, so callers test this before they
// call entermember.
static bool hasownscope(const SYMBOLREC *sym) { return sym->kind != SYMB_ENUM || sym->ns.hashtb.names.slots; }

// Expects the period as the current token and ends on the name behind it. Null with the period
// still current means that the name belongs to a WITH block; null on a name means that the global
// namespace does not have it.
static SYMBCHAIN *globallookup(NAMEWALK &walk) {
    // Inside WITH a single period means the object's member, so the global namespace takes two:
    // "..x" steps to the second period here and to x below. Outside of WITH, ".x" needs only the
    // later step.
    if( LEXAHEADID(1, LEXOPT_NODOTS) == '.' ) LEXADVANCE(LEXOPT_NODOTS);
    else if( parser.withblock ) return nullptr;

    // Reported, but the lookup goes on. checkuse accepts the global namespace as outermost
    // qualifier, so the same mistake is not reported twice.
    if( walk.has(NAMEOPT_CURRENTNS) && symb.ns != &symb.globalns )
        ERRPOSTTOKEN(ERR_DECLARATION_OUTSIDE_ORIGINAL_NAMESPACE);
    LEXADVANCE(LEXOPT_NODOTS);
    if( !LEXATNAME() ) {
        walk.post(ERR_EXPECTED_IDENTIFIER);
        return nullptr;
    }
    // Set before the lookup, so that the caller learns of the qualifier even when the name is
    // unknown.
    walk.outermost = &symb.globalns;
    return SYMBLOOKUPAT(&symb.globalns, LEXTOKENTEXT());
}

// "B.T, A.T": every place that the name could mean.
static std::string ambiguitylist(const SYMBCHAIN *chain) {
    std::string list;
    for( ; chain; chain = chain->next ) {
        std::string name(chain->sym->name);
        // Owners are put in front from the inside out: T in B in A grows from "T" to "B.T" to
        // "A.B.T". The global namespace is not named.
        for( const SYMBOLREC *owner = SYMBNAMESPACEOF(chain->sym); owner && owner != &symb.globalns;
             owner = SYMBNAMESPACEOF(owner) )
            name = std::string(owner->name) + "." + name;
        list += (list.empty() ? "" : ", ") + name;
    }
    return list;
}

// False only for a declaration that reaches outside the current namespace. An ambiguous name is
// reported but stays usable, with the nearest meaning. Silent walks accept everything.
static bool checkuse(const NAMEWALK &walk, const SYMBCHAIN *chain) {
    if( !walk.has(NAMEOPT_REPORT) ) return true;
    if( walk.has(NAMEOPT_CURRENTNS) ) {
        const SYMBOLREC *outer = walk.outermost;
        // The outermost qualifier must be a direct child of the current namespace: inside A, "B.x"
        // is accepted when B stands in A.
        if( !outer || outer == &symb.globalns || SYMBNAMESPACEOF(outer) == symb.ns ) return true;
        ERRPOSTTOKEN(ERR_DECLARATION_OUTSIDE_ORIGINAL_NAMESPACE);
        return false;
    }
    if( chain && chain->next && chain->isimport ) {
        // Behind a qualifier, a name that the qualifier itself owns wins over imported ones.
        // Without a qualifier, the first two meanings must come from the same namespace.
        const SYMBOLREC *other = walk.innermost ? walk.innermost : SYMBNAMESPACEOF(chain->next->sym);
        if( SYMBNAMESPACEOF(chain->sym) != other )
            ERRPOSTTOKEN(ERR_AMBIGUOUS_SYMBOL_ACCESS, false, " for " + ambiguitylist(chain));
    }
    return true;
}

namespace {
enum MEMBERLOOKUP : unsigned char { MEMBER_FOUND, MEMBER_ENDS, MEMBER_NONE, MEMBER_SYNTAX };
}

// Passes "name." and looks up what follows. MEMBER_ENDS: the qualification stops here by intent.
static MEMBERLOOKUP entermember(SYMBOLREC *qualifier, NAMEWALK &walk, SYMBCHAIN *&chain) {
    // Two steps for "A.b": from A to the period, then from the period to b.
    LEXADVANCE(LEXOPT_NODOTS | LEXOPT_NOSUFFIX);
    LEXADVANCE(LEXOPT_NODOTS);
    // Recorded before the lookup, whatever its outcome: CNAMEPREFIX needs the qualifier just when
    // the name behind it is new.
    walk.innermost = qualifier;
    if( !walk.outermost ) walk.outermost = qualifier;

    switch( LEXTOKENCLASS() ) {
    case TKCLASS_IDENTIFIER: case TKCLASS_BUILTIN: {
        SYMBCHAIN *found = SYMBLOOKUPAT(qualifier, LEXTOKENTEXT(), LOOKUP_IMPORTS);
        // `chain` changes only on success. With MEMBER_ENDS the caller therefore still holds the
        // qualifier's own chain, while the current token is already the keyword or bracket.
        if( !found ) return MEMBER_NONE;
        chain = found;
        return MEMBER_FOUND;
    }
    case TKCLASS_KEYWORD: case TKCLASS_OPERATOR:
        // Either of the two options is enough here; the "[" below needs NAMEOPT_BRACKETENDS
        // itself.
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
    // The given chain is kept when nothing was skipped. Otherwise a new one begins at the first
    // symbol that is no local variable, and null says that there were only locals.
    return !sym ? nullptr : sym == chain->sym ? chain : SYMBNEWCHAINPOOL(sym);
}

static bool hasfield(const SYMBCHAIN *chain) {
    // One field among all the meanings is enough, whichever of them comes first.
    for( ; chain; chain = chain->next )
        for( const SYMBOLREC *sym = chain->sym; sym; sym = sym->hashnext )
            if( sym->kind == SYMB_FIELD ) return true;
    return false;
}

// With NAMEOPT_REPORT the unknown name stays the current token; a silent walk passes it unless
// NAMEOPT_KEEPTOKEN is set.
static SYMBCHAIN *failname(const NAMEWALK &walk) {
    if( walk.has(NAMEOPT_REPORT) ) postundefined();
    else if( !walk.has(NAMEOPT_KEEPTOKEN) ) LEXADVANCE();
    return nullptr;
}

static bool hasmembers(const SYMBOLREC *sym) {
    switch( sym->kind ) {
    // An array has no members before it is indexed, even when its elements do.
    case SYMB_VAR: case SYMB_FIELD: case SYMB_CONST: return DTYPEISUDT(sym->type) && !SYMBISARRAY(sym);
    case SYMB_PROC:  // the statement "show .x" is a call
        // Only at the start of a statement does the blank tell the two apart: "show .x" passes a
        // WITH member, while "show.x" may look for a type named SHOW.
        return DTYPEISUDT(sym->type) || (!(parser.exprflags & EXPR_INSIDE) && LEXAHEADTOKEN(1).afterblank);
    default: return true;
    }
}

// Behind a value that has no members, only the type of its name can be meant: "kind = Kind.Num".
static SYMBOLREC *typebehind(const SYMBCHAIN *chain, const NAMEWALK &walk) {
    // ASM and #define want the blanks that looking ahead drops.
    if( !walk.has(NAMEOPT_REPORT) || walk.has(NAMEOPT_CURRENTNS) ) return nullptr;
    if( hasmembers(chain->sym) || LEXAHEADID() != '.' ) return nullptr;
    // An unqualified name is looked up anew among types, as the variable may hide the type from
    // the first chain. Behind a qualifier the search stays with what was found there.
    if( !walk.outermost ) chain = SYMBLOOKUPTYPE(chain->sym->name);
    for( ; chain; chain = chain->next )
        for( SYMBOLREC *sym = chain->sym; sym; sym = sym->hashnext )
            if( SYMBOLREC *type = qualifierof(sym, walk) ) return type;
    return nullptr;
}

// Each round turns the chain into a qualifier and, when a period follows, enters it and takes the
// chain of the next name. On a plain success the last name is still the current token, for the
// caller to read.
static SYMBCHAIN *walkname(NAMEWALK &walk, SYMBCHAIN *chain) {
    for( ;; ) {
        if( walk.outermost && !(chain = skiplocals(chain)) ) return failname(walk);
        SYMBOLREC *qualifier = qualifierof(chain->sym, walk);
        if( !qualifier ) qualifier = typebehind(chain, walk);
        if( !qualifier ) return chain;
        // Read now, since entermember replaces `chain` and the message below needs to know what
        // stood before the period.
        const bool isarray = SYMBISARRAY(chain->sym);
        // Only a qualifier that was itself reached through another one can be private to it; the
        // first of the name is not checked.
        if( walk.innermost && walk.has(NAMEOPT_REPORT) && !SYMBCHECKACCESS(qualifier) )
            ERRPOSTTOKEN(ERR_ILLEGAL_MEMBER_ACCESS);
        // Without a period the qualifier is itself the result, as when a type or enum is named
        // alone. A namespace alone means nothing, so it is reported and passed, though its chain
        // is still returned.
        if( LEXAHEADID() != '.' ) {
            if( qualifier->kind == SYMB_NAMESPACE && walk.has(NAMEOPT_REPORT) ) {
                LEXADVANCE();
                postnoperiod(qualifier, false);
            }
            return chain;
        }
        if( !hasownscope(qualifier) ) {
            walk.post(ERR_ENUMS_INSIDE_EXTERN_OPEN_NO_SCOPE);
            return chain;
        }
        switch( entermember(qualifier, walk, chain) ) {
        case MEMBER_FOUND:
            HPASSOVERMISUSE(qualifier);
            // A type's field needs an object. The error does not stop the walk, so the field's
            // chain is still returned and parsing goes on with a known symbol.
            if( walk.has(NAMEOPT_NOFIELD) && (qualifier->kind == SYMB_STRUCT || qualifier->kind == SYMB_CLASS)
                && hasfield(chain) )
                ERRPOSTTOKEN(isarray ? ERR_ARRAY_ACCESS_INDEX_EXPECTED : ERR_ILLEGAL_NON_STATIC_MEMBER_ACCESS);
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

static SYMBCHAIN *lookup(NAMEWALK &walk) {
    LEXTOKENID();  // a file's first token may not be read yet
    SYMBCHAIN *chain = LEXTOKENCHAIN();
    if( !CORELANGHAS(LANG_NAMESPACE) ) return chain;
    // A token that HSETTOKENNAME has filled brings its qualifier along, so a second walk over the
    // same name continues from there and still leaves out local variables.
    walk.outermost = LEXTOKEN().qualifier;
    if( chain ) return walkname(walk, chain);

    if( LEXTOKENID() != '.' ) return nullptr;
    chain = globallookup(walk);
    if( chain ) return walkname(walk, chain);
    // No name here means a WITH member's period, which is left alone, or a missing identifier,
    // which globallookup has reported.
    if( !LEXATNAME() ) return nullptr;
    if( walk.has(NAMEOPT_REPORT) ) postundefined();
    // Unlike in failname, the unknown name is passed after a report too.
    if( !walk.has(NAMEOPT_KEEPTOKEN) ) LEXADVANCE();
    return nullptr;
}

SYMBCHAIN *CNAMELOOKUP(SYMBOLREC *&parent, unsigned options) {
    NAMEWALK walk{ options };
    SYMBCHAIN *chain = lookup(walk);
    // Set even when the result is null, so the caller can tell an unknown plain name from an
    // unknown member.
    parent = walk.outermost;
    return chain && checkuse(walk, chain) ? chain : nullptr;
}

// Replaces what the lexer found for the current token, so that later lookups start from this chain
// and qualifier.
void HSETTOKENNAME(SYMBCHAIN *chain, SYMBOLREC *qualifier) {
    TOKENREC &token = LEXTOKEN();
    token.id = TK_ID;  // also where the name is that of a built-in
    token.cls = TKCLASS_IDENTIFIER;
    token.chain = chain;
    token.qualifier = qualifier;
}

void CPASSQUALIFIERS() {
    const bool isqualified = LEXTOKENID() == '.' || LEXAHEADID() == '.';
    if( !isqualified || HISWITHMEMBER() ) return;
    NAMEWALK walk{ NAMEOPT_REPORT };
    SYMBCHAIN *chain = lookup(walk);  // of several meanings an expression refuses to choose, a type's size does not
    // A plain name keeps its token as it was, and so does a name that the walk has already passed
    // while reporting an error.
    if( chain && walk.outermost && LEXATNAME() ) HSETTOKENNAME(chain, walk.outermost);
}

// A variable may be named like its ENUM, a procedure like a TYPE of data.
static bool sharesname(const SYMBOLREC *sym) {
    return sym->kind == SYMB_ENUM || (sym->kind == SYMB_STRUCT && !(sym->stats & STAT_CANTDUP));
}

// Passes the qualifiers before a name that is being declared and returns the innermost, or null
// when there is none. For "A.B.x" it returns B and leaves x current, whether or not x exists yet.
SYMBOLREC *CNAMEPREFIX(unsigned options) {
    if( !CORELANGHAS(LANG_NAMESPACE) || HISWITHMEMBER() ) return nullptr;
    LEXTOKENID();
    NAMEWALK walk{ options };
    SYMBCHAIN *chain = LEXTOKENCHAIN();
    if( !chain && LEXTOKENID() == '.' ) {
        walk.options |= NAMEOPT_REPORT;
        chain = globallookup(walk);
        walk.options = options;
        // Thus "..x" yields the global namespace even when x is new there. The options are put
        // back first, as the report was meant for the leading period alone.
        walk.innermost = &symb.globalns;
    }

    while( chain ) {
        SYMBOLREC *qualifier = qualifierof(chain->sym, walk);
        if( !qualifier ) break;
        bool isqualified = LEXAHEADID() == '.';
        // In "dim Color as Color" the first word is the new variable and no prefix, so the enum of
        // that name must not be passed.
        if( !isqualified && sharesname(qualifier) && !walk.has(NAMEOPT_FINALTYPE) ) break;
        if( walk.innermost && !walk.has(NAMEOPT_NOACCESSCHECK) && !SYMBCHECKACCESS(qualifier) )
            ERRPOSTTOKEN(ERR_ILLEGAL_MEMBER_ACCESS);
        if( !isqualified ) {
            LEXADVANCE();
            // With NAMEOPT_FINALTYPE the type is itself the wanted answer. Otherwise a name is
            // missing behind it, but the qualifier is returned all the same.
            if( !walk.has(NAMEOPT_FINALTYPE) ) postnoperiod(qualifier, true);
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
        // MEMBER_NONE is no error here, since a name that is to be declared is usually unknown.
        if( outcome != MEMBER_FOUND ) break;
    }
    return checkuse(walk, chain) ? walk.innermost : nullptr;
}

// For places where a prefix may only repeat the current namespace. The prefix is passed in either
// case.
void CNAMEPREFIXCHECK() {
    const SYMBOLREC *ns = CNAMEPREFIX();
    if( !ns || ns == symb.ns ) return;
    if( ns->kind == SYMB_NAMESPACE ) ERRPOSTTOKEN(ERR_DECLARATION_OUTSIDE_ORIGINAL_NAMESPACE);
    else if( ns->kind == SYMB_CLASS ) ERRPOSTTOKEN(ERR_DECLARATION_OUTSIDE_ORIGINAL_NAMESPACE_OR_CLASS);
}

// Constructors, destructors and operators have no names, but words that mean them.
static SYMBOLREC *keywordmember(SYMBOLREC *udt) {
    TOKENID keyword = LEXTOKENID();
    std::string text = LEXTAKETEXT();
    // Such a plain TYPE may have members that are named like keywords, so the word is looked up as
    // an ordinary name.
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
        // Tested before each step, so that a period at the end of a line does not draw in the next
        // line.
        if( LEXTOKENID() == TK_EOL ) return;
        LEXADVANCE(LEXOPT_NODEFINE);
    } while( LEXACCEPTTOKEN('.', LEXOPT_NODEFINE) );
}

// Finds what a name or a member keyword refers to and passes it. A given `chain` is used as it is;
// a given `parent` is searched first; with neither, `parent` receives the outermost qualifier.
// Null when nothing was found.
SYMBOLREC *CNAMEDSYMBOL(SYMBOLREC *&parent, SYMBCHAIN *chain) {
    constexpr unsigned options = NAMEOPT_ANYUDT | NAMEOPT_KEEPTOKEN | NAMEOPT_UDT | NAMEOPT_BRACKETENDS;
    if( !chain && parent ) {
        // The fallback may meet qualifiers of its own, but the caller's `parent` has to stay.
        SYMBOLREC *unused;
        chain = SYMBLOOKUPAT(parent, LEXTOKENTEXT());
        if( !chain ) chain = CNAMELOOKUP(unused, options);
    } else if( !chain ) {
        chain = CNAMELOOKUP(parent, options);
    }

    if( !chain ) {
        passunknown();
        return nullptr;
    }
    SYMBOLREC *first = chain->sym;
    // With "T.constructor" the walk stops at the keyword and `first` is still T. It is therefore
    // the answer only when a name is current or the parent is no TYPE; otherwise the keyword or
    // operator decides below.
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

static ERRMSGNUM refuseword() {
    HMISDECLAREDWORD();
    return ERR_DUPLICATED_DEFINITION;
}

// Returns the error without posting it, which is left to the caller; ERR_NONE means that the name
// is free to use.
ERRMSGNUM HNEWNAMEERROR(bool isinside) {
    switch( LEXTOKENCLASS() ) {
    case TKCLASS_IDENTIFIER:
        return ERR_NONE;
    case TKCLASS_KEYWORD: case TKCLASS_OPERATOR:
        if( !COREISQB() ) return refuseword();
        return LEXTOKENCHAIN() ? ERR_NONE : ERR_EXPECTED_IDENTIFIER;  // MOD$ is a name there, "/" is none
    case TKCLASS_BUILTIN:
        // The freedom inside a namespace or type ends where a scope has been opened: there a
        // built-in's name is refused again, except in the QB dialect.
        return COREISQB() || (isinside && env.place.scope == 0) ? ERR_NONE : refuseword();
    default:
        return ERR_EXPECTED_IDENTIFIER;
    }
}

bool HCHECKPERIODS() {
    // Nothing to complain of where the dialect has no periods in names, in the global namespace,
    // or when the token contains none.
    if( !CORELANGHAS(LANG_PERIODS) || symb.ns == &symb.globalns || !LEXTOKEN().dotpos ) return true;
    ERRPOSTTOKEN(ERR_IDENTIFIER_CANNOT_INCLUDE_PERIODS);
    return false;
}
