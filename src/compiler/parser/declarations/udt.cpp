// TYPE and UNION: their headers, and what stands in their bodies.

#include "parser/declarations/udt.h"

#include "ast/const.h"
#include "core/env.h"
#include "core/error.h"
#include "core/text.h"
#include "lexer/lex.h"
#include "parser/declarations/const.h"
#include "parser/declarations/decl.h"
#include "parser/declarations/enum.h"
#include "parser/declarations/field.h"
#include "parser/declarations/header-clause.h"
#include "parser/declarations/header.h"
#include "parser/declarations/type.h"
#include "parser/declarations/var.h"
#include "parser/qualified-name.h"
#include "parser/recovery.h"
#include "parser/statements/assign.h"
#include "parser/statements/block.h"
#include "symbols/access.h"
#include "symbols/keyword.h"
#include "symbols/linker-name.h"
#include "symbols/lookup.h"
#include "symbols/namespace.h"
#include "symbols/nesting.h"
#include "symbols/proc.h"
#include "symbols/struct.h"
#include "symbols/text.h"

namespace {
// What a TYPE's first line says.
struct UDTHEADER {
    bool        isunion;
    // Where the header stands, for reports that are made after the body was read.
    int         line;
    std::string name{}, alias{};
    // Stays null when EXTENDS is absent or names something that cannot be a base; the type is then
    // not derived.
    SYMBOLREC  *base = nullptr;
    DTBASE      textbase = DT_ANY;    // EXTENDS ZSTRING or WSTRING
    // 0 when no usable FIELD was written.
    int         align = 0;
};
}

// Declared ahead because bodies nest: udtbody reads members, and an unnamed inner type among them
// calls udtbody again.
static bool udtbody(SYMBOLREC *udt, int line, bool ismisplaced = false);

static bool isunnamed(const SYMBOLREC *udt) { return udt->udt.options & UDTOPT_NESTED; }

void HUDTOPENNAMESPACE(SYMBOLREC *udt) {
    // The namespace is opened by the first member that needs it, and the flag makes later calls do
    // nothing. udtbody hands the same flag to SYMBCLOSESTRUCT, and checkname takes it to mean that
    // the name must be unique.
    if( udt->stats & STAT_CANTDUP ) return;
    udt->stats |= STAT_CANTDUP;
    SYMBPUSHNESTING(udt);
}

// ---- the header

static int readalignment() {
    if( !LEXACCEPTTOKEN(KW_FIELD) ) return 0;
    if( !HSKIPASSIGNMARK() ) ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
    ASTNODEREC *expr = HREQUIREEXPR();
    if( expr->kind != NODE_CONST ) {
        ERRPOSTTOKEN(ERR_EXPECTED_CONSTANT);
        ASTFREETREE(expr);
        return 0;
    }
    int64_t align = ASTCONSTCONVERTVALUE(expr, DT_INTEGER).i;
    // Out of range counts as not written, without a report.
    if( align < 0 || align > env.pointersize ) return 0;
    // Rounds down to a power of two: FIELD = 3 gives 2, and 7 gives 4. FIELD = 0 stays 0.
    int power = 1;
    while( power * 2 <= align ) power *= 2;
    return align ? power : 0;
}

static void checkbase(UDTHEADER &header, const TYPESPEC &spec) {
    if( !DTYPEISUDT(spec.type) ) ERRPOSTTOKEN(ERR_NOT_EXTENDING_A_UDT);
    else if( SYMBISPARENTNAMESPACE(spec.type, spec.subtype) ) ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
    else header.base = spec.subtype;
}

static DTBASE textbaseof(const SYMBOLREC *udt) {
    if( udt->udt.options & UDTOPT_ISZSTRING ) return DT_ZSTRING;
    return udt->udt.options & UDTOPT_ISWSTRING ? DT_WSTRING : DT_ANY;
}

static void readbase(UDTHEADER &header) {
    if( !LEXACCEPTTOKEN(KW_EXTENDS) ) return;
    // keepunsized lets a bare ZSTRING or WSTRING pass, which as a declaration would need a
    // pointer.
    TYPESPEC spec = CDECLTYPE(false, true);
    DTYPE type = DTYPEPLAIN(spec.type);
    if( DTYPEISCHARS(type) ) {
        header.textbase = DTBASE(type);
        // "extends zstring" may end here; behind a comma stands the UDT that is the real base.
        if( !HACCEPTCOMMA() ) return;
        spec = CDECLTYPE(false, true);
    }
    checkbase(header, spec);
    DTBASE inherited = header.base ? textbaseof(header.base) : DT_ANY;
    // Nothing inherited, so the text type that was written, if there was one, stands.
    if( inherited == DT_ANY ) return;
    if( header.textbase != DT_ANY && header.textbase != inherited ) ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
    // The base decides, also after a conflict was reported, so a derived type does not differ from
    // it.
    header.textbase = inherited;
}

// ---- one line of the body

// True, and reported: an inner type without a name cannot hold this.
static bool refusedhere(const SYMBOLREC *udt, ERRMSGNUM error) {
    if( !isunnamed(udt) ) return false;
    ERRPOSTTOKEN(error);
    HSKIPSTMT();
    return true;
}

static void method(SYMBOLREC *udt, unsigned visibility) {
    if( refusedhere(udt, ERR_METHOD_DECLARED_IN_ANONYMOUS_UDT) ) return;
    if( !CORELANGHAS(LANG_CLASS) ) ERRPOSTLANGONLY(LANG_CLASS);
    // Opened before the header is read, so that the method is declared inside the type.
    HUDTOPENNAMESPACE(udt);
    // Optional here because undeclaredmethod sends headers that have no DECLARE.
    LEXACCEPTTOKEN(KW_DECLARE);
    unsigned attribs = visibility, pattribs = 0;
    CMETHODATTRIBS(udt, attribs, pattribs);
    if( !HISPROCWORD(LEXTOKENID()) ) {
        ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
        HREADMISSPELTWORD();
        if( !HISPROCWORD(LEXTOKENID()) ) return HSKIPSTMT();
    }
    // Saved for CPROCHEADER, as the word is consumed before that call.
    const TOKENID keyword = LEXTOKENID();
    if( keyword == KW_CONSTRUCTOR || keyword == KW_DESTRUCTOR || keyword == KW_PROPERTY )
        HCHECKPREFIXES(keyword, attribs, pattribs);
    LEXADVANCE();
    bool nsentered;
    // Reads the header alone. A body that follows is skipped by undeclaredmethod.
    CPROCHEADER(attribs, pattribs, nsentered, HEADEROPT_ISPROTO | HEADEROPT_INTYPE, keyword);
}

static void constant(SYMBOLREC *udt, unsigned visibility) {
    // Refused before the namespace is opened, so an unnamed type stays free of one.
    if( refusedhere(udt, ERR_CONSTANT_DECLARED_IN_ANONYMOUS_UDT) ) return;
    HUDTOPENNAMESPACE(udt);
    if( LEXTOKENID() == KW_CONST ) CCONSTDECL(visibility);
    else CENUMDECL(visibility);
}

static void staticmember(SYMBOLREC *udt, unsigned visibility) {
    LEXADVANCE();
    if( refusedhere(udt, ERR_STATIC_VARIABLE_DECLARED_IN_ANONYMOUS_UDT) ) return;
    HUDTOPENNAMESPACE(udt);
    udt->udt.options |= UDTOPT_HASSTATICVAR;
    // ATTR_EXTERN is also the mark by which checkscope tells a static member from other variables.
    CVARDECL(visibility | ATTR_SHARED | ATTR_STATIC | ATTR_EXTERN, false, KW_EXTERN, false);
}

// ---- types inside the body

// A TYPE holds unnamed UNIONs, and a UNION unnamed TYPEs.
static void unnamedinner(SYMBOLREC *udt, unsigned visibility) {
    UDTHEADER header{ LEXTOKENID() == KW_UNION, LEXLINE() };
    const bool inunion = udt->udt.options & UDTOPT_ISUNION;
    // A UNION directly in a UNION, or a TYPE directly in a TYPE. It is reported and read as the
    // other kind, so its fields still find a place.
    const bool ismisplaced = header.isunion == inunion;
    if( ismisplaced ) {
        ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
        header.isunion = !inunion;
    }
    LEXADVANCE();
    int align = readalignment();
    // Without a FIELD of its own, the inner type takes the alignment of the outer one.
    SYMBOLREC *inner = SYMBNEWSTRUCT({ .name = SYMBMAKETEMPNAME(), .outer = udt, .isunion = header.isunion,
                                       .align = align ? align : udt->udt.align });
    udtbody(inner, header.line, ismisplaced);
    if( header.isunion ) udt->udt.options |= UDTOPT_HASANONUNION;
    // The body was read as public throughout, so the outer section's visibility is added here,
    // before the merge hands the members over.
    for( SYMBOLREC *member = inner->ns.symtb.head; member; member = member->next ) member->attrib |= visibility;
    SYMBMERGEINNERSTRUCT(udt, inner);
}

static void namedinner(SYMBOLREC *udt, unsigned visibility) {
    HUDTOPENNAMESPACE(udt);
    udt->udt.options |= UDTOPT_HASNESTEDUDT;
    CTYPEDECL(visibility);
}

// Names are looked up in all types that are open.
static void openinner(SYMBOLREC *udt, unsigned visibility, void (*parse)(SYMBOLREC *, unsigned)) {
    static int depth;
    // Both sorts of inner type share this count, so a mix of them is limited as well.
    if( depth == MAX_TYPE_NESTING ) {
        ERRPOSTTOKEN(ERR_RECURSION_LEVEL_TOO_DEEP);
        // The whole inner type is passed over, so its lines are not taken for members of this one.
        HSKIPTOMATCHINGEND(LEXTOKENID());
        SYMBNEWFIELD(udt, { .name = SYMBMAKETEMPNAME(), .type = DT_INTEGER });  // the type is not called empty, too
        return;
    }
    depth++;
    parse(udt, visibility);
    depth--;
}

// TYPE and UNION may also name fields.
static void innertype(SYMBOLREC *udt, unsigned visibility) {
    switch( int(LEXAHEADID()) ) {
    case TK_EOL: case TK_EOF: case TK_COMMENT: case KW_REM: case KW_FIELD:
        return openinner(udt, visibility, unnamedinner);
    case TK_STMTSEP:
        // "type:3" is a field named TYPE with a width in bits. Without the number, the colon just
        // ends the header of an unnamed type.
        if( LEXAHEADCLASS(2) != TKCLASS_NUMBER ) return openinner(udt, visibility, unnamedinner);
        return HFIELDDECL(udt, visibility);
    case KW_AS:
        return HFIELDDECL(udt, visibility);
    default:
        // An unnamed type cannot hold named ones, so the word is tried as a field's name.
        if( isunnamed(udt) ) return HFIELDDECL(udt, visibility);
        openinner(udt, visibility, namedinner);
    }
}

// ---- the body

static unsigned readvisibility(const SYMBOLREC *udt, unsigned before) {
    if( udt->udt.options & UDTOPT_ISUNION ) ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
    TOKENID word = LEXTOKENID();
    LEXADVANCE();
    if( LEXTOKENID() != TK_STMTSEP ) {
        ERRPOSTTOKEN(ERR_EXPECTED_COLON);
        // With something left on the line, the old visibility stays for the lines below.
        if( !HATSTMTEND() ) return before;  // "private name as string" means this field alone
    }
    // Public is the absence of visibility bits, which is why members starts with 0.
    if( word == KW_PUBLIC ) return 0;
    return word == KW_PRIVATE ? ATTR_VIS_PRIVATE : ATTR_VIS_PROTECTED;
}

// A field may be named END.
static bool atend() {
    if( LEXTOKENID() == TK_EOF ) return true;
    if( LEXTOKENID() != KW_END ) return false;
    int next = LEXAHEADID();
    return next != KW_AS && next != '(' && next != TK_STMTSEP;
}

static bool followsfieldname(int token) {
    if( HISTYPEWORD(token) ) return true;  // "x integer": it is AS that is missing
    return token == KW_AS || token == '(' || token == ',' || token == TK_STMTSEP || token == TK_EOL;
}

// TYPE name EXTENDS the type that is still open
static bool beginsderived(const SYMBOLREC *udt) {
    // The tokens are TYPE, name, EXTENDS, base, so the base is the third one ahead. It has to be
    // the innermost open type, which cannot be derived from before it is complete.
    if( LEXAHEADCLASS() != TKCLASS_IDENTIFIER || LEXAHEADID(2) != KW_EXTENDS ) return false;
    const SYMBCHAIN *base = LEXAHEADCHAIN(3);
    return base && base->sym == udt;
}

// DIM AS the type that is still open
static bool isvariable(const SYMBOLREC *udt) {
    // AS is the first token ahead in "dim as T x" and the second in "dim x as T"; the type stands
    // right behind it.
    const int as = LEXAHEADID() == KW_AS ? 1 : 2;
    if( LEXAHEADID(as) != KW_AS ) return false;
    const SYMBCHAIN *type = LEXAHEADCHAIN(as + 1);
    const TOKENID    next = LEXAHEADID(as + 2);
    // A type cannot contain itself by value, so this must be a variable of the module. With PTR or
    // CONST behind the name it may still be a field.
    return type && type->sym == udt && next != KW_PTR && next != KW_POINTER && next != KW_CONST && next != '.';
}

static bool standsoutside() { return HSTANDSOUTSIDE(*LISTSTACKTOP(parser.blocks)); }

// "type" alone, for END TYPE
static bool islonekeyword(const SYMBOLREC *udt) {
    // The word has to be alone on its line, with no END TYPE further down that would make it an
    // inner type.
    const bool isown = LEXTOKENID() == (udt->udt.options & UDTOPT_ISUNION ? KW_UNION : KW_TYPE);
    return isown && HENDSLINE(LEXAHEADID()) && !HISENDED(KW_TYPE);
}

// "constructor(n as long)"; between a field's brackets stand an array's bounds.
static bool hasparams() {
    if( LEXAHEADID() != '(' ) return false;
    const TOKENID first = LEXAHEADID(2);
    // Exactly one of the two may hold. "()" alone and "(n as long)" are parameters; "() as long"
    // satisfies both and "(5) as long" neither, so these are arrays.
    return (first == ')') != (LEXAHEADID(3) == KW_AS) || first == KW_BYREF || first == KW_BYVAL;
}

// SUB name, EXTERN "C": the module goes on, so END TYPE is missing; a field named SUB goes on in other ways.
static bool beginsmodulecode(const SYMBOLREC *udt) {
    const TOKENID keyword = LEXTOKENID();
    switch( keyword ) {
    case KW_CONSTRUCTOR: case KW_DESTRUCTOR:
        // Otherwise CONSTRUCTOR or DESTRUCTOR is the name of a field.
        return LEXAHEADCLASS() == TKCLASS_IDENTIFIER || LEXAHEADID() == TK_EOL || hasparams();
    case KW_SUB: case KW_FUNCTION: case KW_PROPERTY: case KW_OPERATOR:
        return !followsfieldname(LEXAHEADID());
    case KW_EXTERN:
        return LEXAHEADCLASS() == TKCLASS_STRING;
    case KW_DIM:
        if( isvariable(udt) && standsoutside() ) return true;
        // "dim T.count as integer" defines a static member outside its type; a field's name has no
        // period.
        if( LEXAHEADID() != KW_SHARED ) return LEXAHEADCLASS() == TKCLASS_IDENTIFIER && LEXAHEADID(2) == '.';
        // "dim shared x" has the name at 2, "dim shared as T x" at 4, behind AS and the type.
        return LEXAHEADCLASS(LEXAHEADID(2) == KW_AS ? 4 : 2) == TKCLASS_IDENTIFIER;
    case KW_TYPE:
        return beginsderived(udt);
    case KW_PUBLIC: case KW_PRIVATE:
        // "private sub show" begins a procedure, but "private sub as long" is a field named SUB
        // with its colon missing.
        return HISPROCWORD(LEXAHEADID()) && !followsfieldname(LEXAHEADID(2));
    case KW_AS: case KW_DECLARE: case KW_PROTECTED: case KW_STATIC: case KW_CONST:
    case KW_ENUM: case KW_UNION: case KW_REDIM: case KW_END: case TK_EOL: case TK_EOF:
        return false;
    default:  // x = 5, show x, next
        // "integer x" is a field written the wrong way round, so it goes to the field parser.
        if( HISTYPEWORD(keyword) ) return false;
        return (!followsfieldname(LEXAHEADID()) || LEXAHEADID() == TK_EOL) && standsoutside();
    }
}

static void member(SYMBOLREC *udt, unsigned &visibility) {
    switch( LEXTOKENID() ) {
    case KW_PUBLIC: case KW_PRIVATE: case KW_PROTECTED:
        // Changed through the reference, so it holds for the lines that follow.
        visibility = readvisibility(udt, visibility);
        return;
    case KW_TYPE: case KW_UNION:    return innertype(udt, visibility);
    case KW_AS:                     return HFIELDASLIST(udt, visibility);
    case KW_DECLARE:
        method(udt, visibility);
        // The type may lack a method from now on, and checkname spares it the reports that build
        // on its methods.
        if( ERRISFOLLOWUP() ) udt->udt.options |= UDTOPT_LOSTMETHOD;
        return;
    case KW_CONST: case KW_ENUM:    return constant(udt, visibility);
    case KW_DIM: case KW_REDIM:     return HFIELDDIMDECL(udt, visibility);
    case KW_STATIC:                 return staticmember(udt, visibility);
    default:                        return HFIELDDECL(udt, visibility);
    }
}

// "... below: sub ACCOUNT.deposit"
static std::string methodnote(SYMBOLREC *udt) {
    const TOKENID keyword = LEXTOKENID();
    if( keyword == KW_OPERATOR || !CORELANGHAS(LANG_CLASS) ) return {};  // some operators are no members
    const bool        isnamed = keyword != KW_CONSTRUCTOR && keyword != KW_DESTRUCTOR;
    // In "sub ACCOUNT.deposit" the name is the third token ahead, in "sub deposit" the first.
    const std::string name = isnamed ? "." + LEXAHEADTOKEN(LEXAHEADID(2) == '.' ? 3 : 1).text : std::string();
    return "a TYPE takes a DECLARE, the body stands below: " + TXTLOWERCOPY(SYMBTOKENIDTOTEXT(keyword)) + " "
           + SYMBTYPETOSTR(DT_STRUCT, udt) + name;
}

// "sub show()" with its body, in front of END TYPE; all of them have one report.
static bool undeclaredmethod(SYMBOLREC *udt, unsigned visibility, bool &isended) {
    const bool    isprefixed = LEXTOKENID() == KW_PUBLIC || LEXTOKENID() == KW_PRIVATE;
    const TOKENID keyword = isprefixed ? LEXAHEADID() : LEXTOKENID();
    // With no END TYPE further down this is the module's code after all, and false makes members
    // end the body.
    if( !HISPROCWORD(keyword) || !HISENDED(KW_TYPE) ) return false;
    // method expects the procedure word itself; the visibility comes from the section, not from
    // this prefix.
    if( isprefixed ) LEXADVANCE();
    if( udt->udt.options & UDTOPT_LOSTMETHOD ) ERRPASSOVERSTMT();
    const ERRNOTE note([udt] { return methodnote(udt); });
    ERRPOSTTOKEN(ERR_EXPECTED_END_TYPE);
    udt->udt.options |= UDTOPT_LOSTMETHOD;
    // Asked before method moves on. The caller gets it as ismember: false says that the next lines
    // belong to a body that has no end.
    isended = HISENDED(KW_FUNCTION);
    // The header is declared as if DECLARE stood there, so that calls of the method are known.
    method(udt, visibility);
    if( isended ) HSKIPTOMATCHINGEND(keyword, true);
    return true;
}

static void members(SYMBOLREC *udt) {
    unsigned visibility = 0;
    bool     ismember = true;  // and no line of a method's body whose own end is missing
    for( ;; ) {
        while( LEXTOKENID() != TK_EOF && (CREMARK() || HSKIPEMPTYSTMTS()) ) {}
        if( HISUNKNOWNNAME() ) HREADMISSPELTMEMBER();
        if( atend() || islonekeyword(udt) ) break;
        // Compared below to see whether reading the member moved on at all, since previd alone
        // could stem from the line before.
        const unsigned advances = lex->advances;
        if( !ismember ) ERRPASSOVERSTMT();
        if( !beginsmodulecode(udt) ) member(udt, visibility);
        else if( !undeclaredmethod(udt, visibility, ismember) ) break;
        // "dim a(5) as string, b as string", "dim T.count as integer": the module's, so END TYPE is missing
        const bool isnofield = LEXTOKENID() == ',' || LEXTOKENID() == '.';
        // An inner type without its end has left the next line.
        const bool isnextline = lex->previd == TK_EOL && lex->advances != advances;
        // A rest that begins with ',' or '.' is not skipped when it looks like module code: the
        // next round meets the same test, undeclaredmethod refuses it, and the body ends there.
        if( HENDBODYLINE() || isnextline || (isnofield && beginsmodulecode(udt)) ) continue;
        ERRPOSTTOKEN(ERR_EXPECTED_END_OF_LINE);
        HSKIPSTMT();
    }
    // Methods and constants do not count: without a field the type is empty.
    if( SYMBSTRUCTFIRSTFIELD(udt) ) return;
    HPASSOVERMISUSE(udt);
    ERRPOSTTOKEN(ERR_ENUM_TYPE_OR_UNION_CANNOT_BE_EMPTY);
    udt->length = 1;  // addresses of what has no size cannot be counted with
}

// END EXTERN, or END TYPE behind a UNION without an end, and none for this type further down
static bool atouterend(const SYMBOLREC *udt) {
    if( LEXTOKENID() != KW_END ) return false;
    const TOKENID word = LEXAHEADID();
    const bool isinner = isunnamed(udt) && udt->udt.options & UDTOPT_ISUNION;
    // END TYPE belongs to the outer type if this is an unnamed UNION, END UNION to itself. For
    // other words it matters whether such a block is open; procedure words are all looked up as
    // KW_FUNCTION.
    const bool isouter = word == KW_TYPE ? isinner && standsoutside() : HISOPEN(HISPROCWORD(word) ? KW_FUNCTION : word);
    return isouter && !HISENDED(KW_TYPE);
}

// False when END TYPE is missing. A misplaced one, which was reported, ends with either word.
static bool udtbody(SYMBOLREC *udt, int line, bool ismisplaced) {
    const TOKENID keyword = udt->udt.options & UDTOPT_ISUNION ? KW_UNION : KW_TYPE;
    // unnamedinner has turned the kind of a misplaced type round, so the word in the source is the
    // opposite one.
    const TOKENID written = !ismisplaced ? keyword : keyword == KW_UNION ? KW_TYPE : KW_UNION;
    if( !HENDBODYLINE() ) {
        ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
        HSKIPSTMT();
    }
    members(udt);
    // The layout is closed before the end is looked for, so a type whose END TYPE is missing has a
    // size, too.
    SYMBCLOSESTRUCT(udt, udt->stats & STAT_CANTDUP);
    const bool endsouter = atouterend(udt);
    // An END that belongs to an outer block is left in place for that block.
    const bool isended = !endsouter && LEXACCEPTTOKEN(KW_END);
    if( isended && (LEXACCEPTTOKEN(keyword) || LEXACCEPTTOKEN(written)) ) return true;
    const ERRNOTE note([=] { return LISTSTACKTOP(parser.blocks)->isguess ? std::string() : HOPENNOTE(written, line); });
    ERRPOSTTOKEN(ERR_EXPECTED_END_TYPE);
    // Behind END a misspelt word will do; without END, a lone TYPE or UNION is accepted as the
    // end.
    if( isended ? HREADMISSPELTEND(keyword) : islonekeyword(udt) && LEXACCEPTTOKEN(keyword) ) return true;
    HTYPELEFTOPEN(udt);
    // Module code that begins here is kept, for it is the next statement. A line with a wrong word
    // behind END is dropped.
    if( isended || (!endsouter && !beginsmodulecode(udt)) ) HSKIPSTMT();
    return false;
}

// ---- behind END TYPE

// What stood in a block that lacks its end is declared where the parser is.
static void movehere(SYMBOLREC *sym) {
    // These are set again below, because the symbol is entered anew in the same record. The name
    // is copied for the same reason.
    const unsigned stats = sym->stats;
    const int      declstmt = sym->declstmt;
    const std::string name(sym->name);
    SYMBDELFROMHASH(sym);
    // Unlinked from the old scope before it is entered in the new one: one record cannot be in two
    // lists.
    SYMBFREESYMBOL_UNLINKONLY(sym);
    SYMBNEWSYMBOL({ .kind = sym->kind, .name = name, .type = sym->type, .subtype = sym->subtype,
                    .attrib = sym->attrib & ~unsigned(ATTR_VISIBILITY), .record = sym });
    sym->stats = stats;
    sym->declstmt = declstmt;
    // The names of an ENUM's constants have to be visible here as well.
    if( sym->kind == SYMB_ENUM ) SYMBIMPORTNAMESPACEHERE(sym);
}

// A type without an end takes the declarations behind it for its own. What follows means them as the module's.
static void returnmembers(SYMBOLREC *udt) {
    udt->udt.options &= ~unsigned(UDTOPT_HASNESTEDUDT);
    for( SYMBOLREC *next, *sym = udt->ns.symtb.head; sym; sym = next ) {
        // Read first, since movehere links the symbol into another list.
        next = sym->next;
        if( sym->kind == SYMB_STRUCT || sym->kind == SYMB_ENUM || sym->kind == SYMB_CONST ) movehere(sym);
    }
}

// Methods were declared while the type's size was unknown.
static void fixmethods(SYMBOLREC *udt) {
    for( SYMBOLREC *sym = udt->ns.symtb.head; sym; sym = sym->next ) {
        // Methods of inner types can take the outer one by value, too, so they are checked against
        // the same udt.
        if( sym->kind == SYMB_STRUCT && udt->udt.options & UDTOPT_HASNESTEDUDT ) fixmethods(sym);
        if( sym->kind == SYMB_PROC ) {
            for( SYMBOLREC *param = sym->proc.params.head; param; param = param->next )
                if( param->param.mode == PARAMMODE_BYVAL && SYMBISPARENTNAMESPACE(param->type, param->subtype, udt) )
                    SYMBRECALCLEN(param);
            // Comes after the loop because the choice of registers may depend on the lengths that
            // were just corrected.
            SYMBASSIGNREGPARAMS(sym);
        }
        // A reference has the same size whatever it refers to, so only results and variables by
        // value are left.
        if( sym->attrib & ATTR_REF || !SYMBISPARENTNAMESPACE(sym->type, sym->subtype, udt) ) continue;
        if( sym->kind == SYMB_PROC ) SYMBPROCFIXRESULTTYPE(sym);
        if( sym->kind == SYMB_VAR ) SYMBRECALCLEN(sym);
    }
}

// Code of members is emitted beside the module's, never inside a procedure.
static void checkscope(SYMBOLREC *udt, const UDTHEADER &header) {
    // Scope 0 is module level, where methods and static members are allowed.
    if( env.place.scope == 0 ) return;
    for( const SYMBOLREC *sym = udt->ns.symtb.head; sym; sym = sym->next ) {
        const bool isstatic = sym->kind == SYMB_VAR && sym->attrib & ATTR_EXTERN;
        if( sym->kind != SYMB_PROC && !isstatic ) continue;
        // If an enclosing block lacks its end, the type was meant for the module: it is moved and
        // there is no further report.
        if( HCLOSEBEFORETYPE(header.isunion, header.line) ) return movehere(udt);
        // The first offending member is reported, and the loop stops there.
        return ERRPOSTLINE(isstatic ? ERR_STATIC_MEMBER_VARIABLE_IN_NESTED_UDT
                                    : ERR_OBJECTS_ONLY_ALLOWED_AT_MODULE_LEVEL, sym->name);
    }
}

static std::string_view fieldnamedaskeyword(const SYMBOLREC *udt) {
    for( const SYMBOLREC *field = SYMBSTRUCTFIRSTFIELD(udt); field; field = SYMBSTRUCTNEXTFIELD(field) ) {
        TOKENID    id;
        TOKENCLASS cls;
        SYMBLOOKUP(field->name, id, cls);
        // Inherited fields are passed over, as the report is about this type's own. Without a
        // match the result is empty.
        if( cls == TKCLASS_KEYWORD && field->var.parent == udt ) return field->name;
    }
    return {};
}

static void checkname(const SYMBOLREC *udt) {
    const bool maylackmethods = udt->udt.options & UDTOPT_LOSTMETHOD;
    // Types with plain fields may share their name with another symbol; those that opened a
    // namespace may not.
    if( !(udt->stats & STAT_CANTDUP) || maylackmethods ) return;
    SYMBCHAIN *chain = SYMBLOOKUPAT(symb.ns, udt->name, LOOKUP_UPPER);
    if( chain && (chain->sym != udt || udt->hashnext) )
        ERRPOSTLINE(ERR_UDTS_WITH_METHODS_MUST_HAVE_UNIQUE_NAMES, udt->name);
    if( udt->udt.options & UDTOPT_HASKWDFIELD ) ERRPOSTLINE(ERR_FIELD_NAMED_AS_KEYWORD, fieldnamedaskeyword(udt));
}

// ---- the statement

static SYMBOLREC *newudt(const UDTHEADER &header) {
    bool isderived = header.base != nullptr;
    SYMBOLREC *udt = SYMBNEWSTRUCT({ .name = header.name, .alias = header.alias,
                                     .isunion = header.isunion, .align = header.align, .isderived = isderived });
    // After a duplicate the body still needs a type to go into, so one with a made-up name is
    // created.
    if( !udt ) {
        ERRPOSTLINE(ERR_DUPLICATED_DEFINITION, header.name);
        udt = SYMBNEWSTRUCT({ .name = SYMBMAKELABELNAME(), .isunion = header.isunion, .align = header.align,
                              .isderived = isderived });
    }
    if( header.textbase == DT_ZSTRING ) udt->udt.options |= UDTOPT_ISZSTRING;
    if( header.textbase == DT_WSTRING ) udt->udt.options |= UDTOPT_ISWSTRING;
    if( header.base ) {
        // The base is joined before the body is read, so the type's own fields come behind the
        // inherited ones.
        SYMBDERIVESTRUCT(udt, header.base);
        if( HISMISDECLARED(header.base) ) udt->stats |= STAT_MISDECLARED;  // what it inherits is as uncertain
    }
    return udt;
}

// Closing a type compiles the members that it gets without being asked: they leave the parser's place alone.
static bool bodyinplace(SYMBOLREC *udt, int line) {
    // Saved and put back around the body, whatever its outcome was.
    const PROGRAMPLACE place = env.place;
    const bool isended = udtbody(udt, line);
    env.place = place;
    return isended;
}

static std::string readname(unsigned attribs, bool isunion) {
    // "type as long x" has the target first. An empty result tells CTYPEDECL that an alias was
    // read and nothing is left to do.
    if( LEXTOKENID() == KW_AS && !isunion ) {
        CTYPEDEFLIST(attribs);
        return {};
    }
    if( !LEXATNAME() ) {
        ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
        if( LEXATWORD() ) {  // "type next": neither the type nor the word is news from here on
            ERRLOSTTYPE(LEXTOKENTEXT());
            HMISDECLAREDWORD();
        }
        // The header goes on under a made-up name, so that the fields are not read as statements.
        if( isunion || HATSTMTEND() || LEXAHEADID() != KW_AS ) return SYMBMAKETEMPNAME();
        HSKIPSTMT();  // TYPE long AS other
        return {};
    }
    CNAMEPREFIXCHECK();
    HCHECKPERIODS();
    std::string name = LEXTAKETEXT();
    if( LEXTOKENID() != KW_AS ) return name;
    // "union x as long" is reported, then read like the TYPE form.
    if( isunion ) ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
    CTYPEDEFPAIRS(attribs, name);
    return {};
}

void CTYPEDECL(unsigned attribs) {
    // Keyword, line and indent are taken before LEXADVANCE leaves the first line.
    UDTHEADER header{ LEXTOKENID() == KW_UNION, LEXLINE() };
    const int indent = LEXINDENT();
    LEXADVANCE(LEXOPT_NOSUFFIX);
    header.name = readname(attribs, header.isunion);
    if( header.name.empty() ) return;  // it was an alias
    // The whole body is skipped, since its fields would make no sense as statements.
    if( !HCHECKSTMTALLOWED(STMT_ANYWHERE) ) return HSKIPTOMATCHINGEND(header.isunion ? KW_UNION : KW_TYPE, true);
    header.alias = CALIASCLAUSE();
    readbase(header);
    header.align = readalignment();

    // Open while the body is read, because the searches for a missing end look at the innermost
    // block. It is popped before checkscope, so that movehere declares outside it.
    COMPSTMTREC *block = HBLOCKPUSH(KW_TYPE, STMTS_DECLBLOCK);
    block->indent = indent;  // where the header begins: it may have several lines
    SYMBOLREC *udt = newudt(header);
    const bool isended = bodyinplace(udt, header.line);
    udt->attrib |= attribs & ATTR_VISIBILITY;
    HBLOCKPOP(block);
    checkscope(udt, header);
    if( !isended ) returnmembers(udt);
    checkname(udt);
    // A by-value parameter or result of the type itself had no size when its method was declared;
    // now the type is closed.
    if( udt->udt.options & (UDTOPT_HASBYVALPARAM | UDTOPT_HASRESULT) ) fixmethods(udt);
    if( isended || HATSTMTEND() ) return;
    HLEAVESTMT();
}
