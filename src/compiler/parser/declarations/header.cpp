// Procedure headers: the line that begins with SUB, FUNCTION, CONSTRUCTOR, DESTRUCTOR, OPERATOR or
// PROPERTY, in a DECLARE, in a TYPE's body, and before a procedure's own body.

#include "parser/declarations/header.h"

#include "core/env.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "parser/declarations/header-clause.h"
#include "parser/declarations/operator.h"
#include "parser/declarations/param.h"
#include "parser/declarations/proc.h"
#include "parser/notes.h"
#include "parser/qualified-name.h"
#include "parser/recovery.h"
#include "parser/statements/block.h"
#include "symbols/linker-name.h"
#include "symbols/lookup.h"
#include "symbols/nesting.h"
#include "symbols/proc.h"

// Reads a procedure header in stages, each filling the same PROCHEADER: the parent, the name, the
// clauses, the parameters and last the result. Later stages depend on what earlier ones stored, so
// their order is fixed by the syntax and by the data alike. CPROCHEADER runs them. A prototype
// ends in declare, which links the record and checks overriding; a definition goes on to
// HDEFINEPROC. Many errors are only posted and the header goes on with a repaired value, while a
// null result means that it was refused.
static bool isstructor(TOKENID keyword) { return keyword == KW_CONSTRUCTOR || keyword == KW_DESTRUCTOR; }

// Constructors, operators and properties can be overloaded without the word OVERLOAD; a destructor
// cannot. OPERATOR has no PATTR_METHOD yet, because that depends on which operator it is:
// HOPERATORNAME decides.
static unsigned initialattribs(TOKENID keyword) {
    switch( keyword ) {
    case KW_CONSTRUCTOR: return PATTR_OVERLOADED | PATTR_METHOD | PATTR_CONSTRUCTOR;
    case KW_DESTRUCTOR:  return PATTR_METHOD | PATTR_DESTRUCTOR1;
    case KW_OPERATOR:    return PATTR_OVERLOADED | PATTR_OPERATOR;
    case KW_PROPERTY:    return PATTR_OVERLOADED | PATTR_METHOD | PATTR_PROPERTY;
    default:             return 0;
    }
}

// ---- whose procedure it is

static unsigned prefixoptions(const PROCHEADER &header) {
    unsigned options = NAMEOPT_REPORT | NAMEOPT_CURRENTNS | NAMEOPT_UDT | NAMEOPT_ANYUDT;
    if( header.keyword == KW_OPERATOR ) options |= NAMEOPT_BRACKETENDS;
    if( isstructor(header.keyword) ) options |= NAMEOPT_FINALTYPE;
    // A definition may name a parent that the current scope has no access to; a prototype keeps
    // the check.
    if( !header.isproto() ) options |= NAMEOPT_NOACCESSCHECK;
    return options;
}

// Null stands for the global namespace, so later tests of header.parent need no special case for
// it. Inside a TYPE's body no prefix is read, and the parent is the namespace that is current.
static void readparent(PROCHEADER &header) {
    if( !(header.options & HEADEROPT_INTYPE) ) header.parent = CNAMEPREFIX(prefixoptions(header));
    header.isqualified = header.parent && !header.isproto();
    if( header.isqualified ) return;
    // A prototype may not name another parent. After the error the written prefix is dropped and
    // the current namespace takes its place.
    if( header.parent ) ERRPOSTTOKEN(ERR_DECLARATION_OUTSIDE_ORIGINAL_NAMESPACE_OR_CLASS);
    header.parent = symb.ns == &symb.globalns ? nullptr : symb.ns;
}

// "sub Lits.add()"
static bool namesunknowntype() {
    // The period decides: "Lits.add" is meant as a member, while a new name without one is just a
    // name. Keywords count too, since one may stand where a type was expected.
    return (HISUNKNOWNNAME() || LEXTOKENCLASS() == TKCLASS_KEYWORD) && LEXAHEADID() == '.';
}

// False: only a type can have such a procedure.
static bool checkparent(PROCHEADER &header) {
    if( header.ismember() ) {
        // SUB and FUNCTION become methods here unless they are STATIC. Constructors, destructors
        // and properties have the bit already.
        if( header.isproto() && !(header.attribs & ATTR_STATIC) ) header.pattribs |= PATTR_METHOD;
        return true;
    }
    if( isstructor(header.keyword) || header.keyword == KW_PROPERTY || namesunknowntype() ) {
        ERRPOSTTOKEN(header.parent ? ERR_PARENT_IS_NOT_CLASS_OR_UDT : ERR_EXPECTED_CLASS_OR_UDT);
        if( HISUNKNOWNNAME() ) ERRLOSTTYPE(LEXTOKENTEXT());
        // Only a prototype is skipped to the end of its statement; for a definition the tokens
        // stay where they are.
        if( header.isproto() ) HSKIPSTMT();
        return false;
    }
    // Outside a type these four mean nothing. Each is reported and its bit taken away, and the
    // header is still accepted.
    HREFUSEATTRIB(header.attribs, ATTR_STATIC, ERR_STATIC_USED_ON_NON_MEMBER_PROCEDURE);
    HREFUSEATTRIB(header.attribs, ATTR_CONST, ERR_CONST_USED_ON_NON_MEMBER_PROCEDURE);
    HREFUSEATTRIB(header.pattribs, PATTR_ABSTRACT, ERR_ABSTRACT_USED_ON_NON_MEMBER_PROCEDURE);
    HREFUSEATTRIB(header.pattribs, PATTR_VIRTUAL, ERR_VIRTUAL_USED_ON_NON_MEMBER_PROCEDURE);
    return true;
}

// ---- its name

static void readsuffix(PROCHEADER &header) {
    TOKENREC &token = LEXTOKEN();
    if( !token.suffix ) return;
    if( header.keyword == KW_FUNCTION ) {
        // Kept for the result: defaultresult uses it when no AS follows, and readresult reports an
        // AS that comes on top of it.
        header.suffix = token.type;
        if( CORELANGHAS(LANG_SUFFIXES) ) header.attribs |= ATTR_SUFFIXED;
        return;
    }
    ERRPOSTTOKEN(ERR_INVALID_CHARACTER);
    token.suffix = 0;
}

static void readname(PROCHEADER &header) {
    if( ERRMSGNUM error = HNEWNAMEERROR(header.parent); error != ERR_NONE ) {
        ERRPOSTTOKEN(error);
        // An unusable name is replaced by a generated one, so that parameters and result are still
        // read and checked. The candidate stays null and the suffix DT_NONE.
        header.name = SYMBMAKELABELNAME();
        HSKIPTOTOKEN('(');
        return;
    }
    header.name = LEXTOKENTEXT();
    // With a parent only the parent is searched: the same name further out is no rival. Without
    // one, the token's own chain serves.
    SYMBCHAIN *chain = header.parent ? SYMBLOOKUPAT(header.parent, header.name) : LEXTOKENCHAIN();
    header.candidate = SYMBFINDBYCLASS(chain, SYMB_PROC);
    HCHECKPERIODS();
    readsuffix(header);
    LEXADVANCE(LEXOPT_DIALECTSUFFIX);
}

static void readprocname(PROCHEADER &header) {
    if( header.keyword == KW_OPERATOR ) HOPERATORNAME(header);
    else if( !isstructor(header.keyword) ) readname(header);
    // Constructors and destructors have read nothing by now, so their record is made with an empty
    // name.
    header.proc = SYMBALLOCPROCSYM(header.name);
    // reports on its parameters name it
    if( header.keyword == KW_OPERATOR ) SYMBPROCEXTRA(header.proc)->op = header.op;
}

// ---- between the name and the parameters

static bool isthiscallmethod(const PROCHEADER &header) {
    const bool ismethod = header.ismember() && !(header.attribs & ATTR_STATIC);
    return ismethod && symb.mangling == MANGLING_CPP && COREMETHODSARETHISCALL();
}

static void readconvention(PROCHEADER &header) {
    CALLCONV conv = CALLCONV_NONE;
    if( isstructor(header.keyword) ) conv = CALLCONV_CDECL;
    // This must come after the test for constructors, because it overrides it: a constructor
    // defaults to CALLCONV_CDECL, but to CALLCONV_THISCALL under C++ mangling on a target whose
    // methods use that.
    if( isthiscallmethod(header) ) conv = CALLCONV_THISCALL;
    header.conv = CPROCCALLCONV(conv, header.hasconv);
}

static void readclauses(PROCHEADER &header) {
    if( LEXACCEPTWORD("NAKED") ) header.pattribs |= PATTR_NAKED;
    readconvention(header);
    if( LEXTOKENID() == KW_OVERLOAD ) {
        if( CORELANGHAS(LANG_OVERLOAD) ) header.pattribs |= PATTR_OVERLOADED;
        else ERRPOSTLANGONLY(LANG_OVERLOAD);
        // The word is passed over even where the dialect lacks it, so that the clauses behind it
        // are still read.
        LEXADVANCE();
    }
    if( header.isproto() ) CLIBCLAUSE();
    header.alias = CALIASCLAUSE();
}

// ---- the result

static bool checkconstructor(const PROCHEADER &header) {
    if( HISCLONEBYVAL(header) ) {
        ERRPOSTTOKEN(ERR_CLONING_OPERATORS_CANNOT_TAKE_BYVAL, true);
        return false;
    }
    if( SYMBPROCISVARIADIC(header.proc) ) {
        HPARAMERROR(header.proc, 0, ERR_VARARG_NOT_ALLOWED_IN_OVERLOADED);
        // The variadic parameter is the last one. It is taken off the count and freed, and the
        // constructor is kept with those in front of it.
        header.proc->proc.paramcount--;
        SYMBFREESYMBOL(header.proc->proc.params.tail);
    }
    return true;
}

static void defaultresult(PROCHEADER &header) {
    if( CORELANGHAS(LANG_DEFAULT_TYPES) ) {
        // A suffix wins over the type that the name implies.
        header.result.type = DTYPEISNONE(header.suffix) ? SYMBGETDEFTYPE(header.name) : header.suffix;
        return;
    }
    HPOSTMISSINGTYPE();
    header.result.type = DT_INTEGER;
}

static void readresult(PROCHEADER &header) {
    bool isfunction = header.keyword == KW_FUNCTION;
    if( header.ismember() && SYMBPROCCANOVERLOAD(header.proc) )
        header.pattribs |= PATTR_OVERLOADED;
    CPROCBYREFRESULT(header.pattribs, isfunction);
    if( LEXTOKENID() == KW_AS ) {
        // Wrong for a SUB, and for a FUNCTION that has a suffix already. The type is read all the
        // same to get past it; a SUB then returns to DT_ANY.
        if( !isfunction || !DTYPEISNONE(header.suffix) ) ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
        header.result = CPROCRESULTTYPE(header.pattribs, header.proc, header.isproto());
        if( isfunction ) return;
        header.result = { DT_ANY };
    } else if( isfunction ) {
        defaultresult(header);
    }
}

// False: the header is refused.
static bool finishheader(PROCHEADER &header) {
    switch( header.keyword ) {
    case KW_CONSTRUCTOR:
        return checkconstructor(header);
    case KW_DESTRUCTOR:
        // THIS is counted, so 1 is a destructor without parameters of its own.
        if( header.proc->proc.paramcount > 1 ) ERRPOSTTOKEN(ERR_DESTRUCTOR_WITH_PARAMETERS);
        return true;
    case KW_OPERATOR:
        return HOPERATORRESULT(header);
    case KW_PROPERTY:
        HPROPERTYRESULT(header);
        return true;
    default:
        readresult(header);
        return true;
    }
}

// ---- declarations

SYMBOLREC *HADDPROC(const PROCHEADER &header, unsigned options) {
    if( HISINNERMOST(KW_EXTERN) ) options |= SYMBOPT_INEXTERN;
    PROCDECL decl{ .alias = header.alias, .attrib = header.attribs, .pattrib = header.pattribs,
                   .conv = header.conv, .options = options };
    // Constructors and destructors leave here: they have neither a name nor a result to pass on.
    if( isstructor(header.keyword) ) return SYMBNEWPROC(header.proc, decl);
    decl.type = header.result.type;
    decl.subtype = header.result.subtype;
    if( header.keyword == KW_OPERATOR ) return SYMBNEWOPERATORPROC(header.proc, header.op, decl);
    decl.name = header.name;
    return SYMBNEWPROC(header.proc, decl);
}

// Types in EXTERN "c++" have a deleting destructor beside the complete one.
static void declaredeletingdtor(const PROCHEADER &header) {
    SYMBOLREC *proc = SYMBALLOCPROCSYM();
    proc->attrib = header.attribs;
    SYMBNEWTHISPARAM(header.parent, proc);
    // Everything else, such as being virtual, is taken over from the complete destructor; only the
    // kind is exchanged.
    const unsigned pattribs = (header.pattribs & ~unsigned(PATTR_DESTRUCTOR1)) | PATTR_DESTRUCTOR0;
    SYMBNEWPROC(proc, { .attrib = header.attribs, .pattrib = pattribs, .conv = header.conv });
}

static void checkoverride(SYMBOLREC *proc) {
    const SYMBOLREC *overridden = SYMBGETOVERRIDDENMETHOD(proc);
    HPASSOVERMISUSE(overridden ? overridden : SYMBNAMESPACEOF(proc));
    SYMBCHECKOVERRIDE(proc, false);
    // The word is tested first so that it is consumed even when the method does override
    // something.
    if( !LEXACCEPTWORD("OVERRIDE") || SYMBGETOVERRIDDENMETHOD(proc) ) return;
    const ERRNOTE note([proc] { return HNOTVIRTUALNOTE(proc); });
    ERRPOSTTOKEN(ERR_NOT_OVERRIDING_ANY_VIRTUAL_METHOD);
}

void HPOSTDUPLICATE(const PROCHEADER &header, bool before) {
    // The candidate is null when readname was not run, as for constructors and operators, or when
    // it found no procedure.
    if( header.candidate ) header.candidate->stats |= STAT_MISDECLARED;
    const bool isbuiltin = header.candidate && (header.candidate->stats & STAT_RTL);
    if( isbuiltin ) return ERRPOSTLINE(ERR_DUPLICATED_DEFINITION, header.name);
    const bool lacksoverload = CORELANGHAS(LANG_OVERLOAD) && SYMBPROCLACKSOVERLOAD(header.candidate, header.proc);
    const ERRNOTE note([=] {
        return std::string(lacksoverload ? "OVERLOAD behind the first one's name allows both" : "");
    });
    ERRPOSTTOKEN(ERR_DUPLICATED_DEFINITION, before);
}

static SYMBOLREC *declare(const PROCHEADER &header) {
    SYMBOLREC *proc = HADDPROC(header, 0);
    if( !proc ) {
        HPOSTDUPLICATE(header, false);
        return nullptr;
    }
    if( header.options & HEADEROPT_INTYPE && header.keyword != KW_CONSTRUCTOR ) checkoverride(proc);
    // The parent cannot be null here: checkparent refuses a destructor outside a type.
    if( header.keyword == KW_DESTRUCTOR && header.parent->mangling == MANGLING_CPP ) declaredeletingdtor(header);
    return proc;
}

SYMBOLREC *CPROCHEADER(unsigned attribs, unsigned pattribs, bool &nsentered, unsigned options, TOKENID keyword) {
    PROCHEADER header{ .keyword = keyword, .attribs = attribs,
                       .pattribs = pattribs | initialattribs(keyword), .options = options };
    // Set before the first return, so that the caller finds a value even when the header is
    // refused early.
    nsentered = false;
    readparent(header);
    if( !checkparent(header) ) return nullptr;
    readprocname(header);
    readclauses(header);

    // A definition sees its parent's members from the parameters on.
    nsentered = !header.isproto() && header.parent && header.parent != symb.ns;
    // A parent that is current already is not pushed again. From here on a null result can come
    // with nsentered set, so null does not mean that nothing was entered.
    if( nsentered ) SYMBPUSHNESTING(header.parent, true);

    // The parameters are read with these in place. Bits that finishheader adds later, such as
    // PATTR_OVERLOADED, are only in the header and reach the symbol through HADDPROC.
    header.proc->attrib = header.attribs;
    header.proc->pattrib = header.pattribs;
    CPARAMLIST(header.parent, header.proc, header.conv, header.isproto());
    if( !finishheader(header) ) return nullptr;
    return header.isproto() ? declare(header) : HDEFINEPROC(header);
}

void CDECLARESTMT() {
    if( HREFUSEPLACE(STMT_DECL) ) return;
    LEXADVANCE();
    HREADMISSPELTWORD();
    TOKENID keyword = LEXTOKENID();
    // Constructors, destructors and properties are not taken here, as they need a type around
    // them.
    if( keyword != KW_SUB && keyword != KW_FUNCTION && keyword != KW_OPERATOR ) {
        ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
        return HSKIPSTMT();
    }
    LEXADVANCE();
    // Needed for the call only: a prototype never enters its parent, so there is nothing to leave
    // afterwards.
    bool nsentered;
    CPROCHEADER(0, 0, nsentered, HEADEROPT_ISPROTO, keyword);
}
