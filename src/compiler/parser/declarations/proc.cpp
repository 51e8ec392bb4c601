// Procedure bodies. A definition's header means the procedure that was declared before, if there is one:
// both must then agree, and the body is compiled for the declaration's symbol.

#include "parser/declarations/proc.h"

#include "ast/implicit/member.h"
#include "ast/proc.h"
#include "ast/tree.h"
#include "core/env.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "parser/declarations/header-clause.h"
#include "parser/declarations/param.h"
#include "parser/declarations/type.h"
#include "parser/expressions/atom.h"
#include "parser/notes.h"
#include "parser/recovery.h"
#include "parser/statements/asm.h"
#include "parser/statements/assign.h"
#include "parser/statements/block.h"
#include "symbols/linker-name.h"
#include "symbols/member.h"
#include "symbols/nesting.h"
#include "symbols/operator.h"
#include "symbols/overload.h"
#include "symbols/proc.h"

// Opens and closes procedure bodies and decides which symbol a body belongs to. CPROCSTMTBEGIN
// checks the place, has the header read, opens the procedure and pushes a block record;
// CPROCSTMTEND checks the result and lets HCLOSEPROC undo these steps. HDEFINEPROC settles the
// symbol: findsymbol returns the earlier declaration if there is a fitting one, otherwise a new
// symbol, or an uncallable one for a refused definition. The clauses behind the header are read
// first, because they change attributes that are then merged into the declaration or given to the
// new symbol.
static constexpr int MIN_PRIORITY = 101;    // smaller ones belong to the C runtime
static constexpr int MAX_PRIORITY = 65535;  // the same as none

static void error(ERRMSGNUM number) { ERRPOSTTOKEN(number, true); }

// ---- behind the header: SUB name CONSTRUCTOR 101 STATIC EXPORT

namespace {
struct BODYCLAUSES {
    bool isglobalctor = false, isglobaldtor = false;
    // 0 when no priority was given or a wrong one was refused.
    int  priority = 0;
};
}

static int readpriority() {
    if( LEXTOKENCLASS() != TKCLASS_NUMBER ) return 0;
    bool    isinteger = DTYPEROWOF(LEXTOKENTYPE()).cls == DTCLASS_INTEGER;
    // A number that is no integer becomes 0 and so fails the range test below: 2.5 and 100 get the
    // same report, 101 is the first to pass.
    int64_t value = isinteger ? HCONSTINTOF(CNUMBERTOKEN(false), DT_LONGINT) : 0;
    if( value < MIN_PRIORITY || value > MAX_PRIORITY ) {
        ERRPOSTTOKEN(ERR_INVALID_PRIORITY_ATTRIBUTE);
        value = 0;
    }
    LEXADVANCE();
    return int(value);
}

static void readglobalmark(const PROCHEADER &header, BODYCLAUSES &clauses) {
    TOKENID word = LEXTOKENID();
    if( word != KW_CONSTRUCTOR && word != KW_DESTRUCTOR ) return;
    // A misplaced mark is reported and sets no flag, so registerglobal ignores it, but the word
    // and its priority are still read past.
    if( header.keyword != KW_SUB || header.pattribs & PATTR_METHOD ) error(ERR_SYNTAX_ERROR);
    else if( header.proc->proc.paramcount ) error(ERR_ARGUMENT_COUNT_MISMATCH);
    else (word == KW_CONSTRUCTOR ? clauses.isglobalctor : clauses.isglobaldtor) = true;
    LEXADVANCE(LEXOPT_NOSUFFIX);
    clauses.priority = readpriority();
}

static BODYCLAUSES readclauses(PROCHEADER &header) {
    BODYCLAUSES clauses;
    readglobalmark(header, clauses);
    if( LEXACCEPTTOKEN(KW_STATIC) ) header.pattribs |= PATTR_STATICLOCALS;
    if( LEXTOKENID() != KW_EXPORT ) return clauses;
    // An exported procedure cannot be private, nor one that runs by itself. After the report
    // EXPORT is applied all the same.
    if( clauses.isglobalctor || clauses.isglobaldtor || header.attribs & ATTR_PRIVATE ) ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
    LEXADVANCE();
    COREOPTIONSET(OPT_EXPORT, true);
    header.attribs = (header.attribs & ~unsigned(ATTR_PRIVATE)) | ATTR_PUBLIC | ATTR_EXPORT;
    return clauses;
}

// ---- does the definition agree with its declaration?

static bool sametype(const SYMBOLREC *a, const SYMBOLREC *b) { return a->type == b->type && a->subtype == b->subtype; }

static void matchparam(const PROCHEADER &header, SYMBOLREC *declared, const SYMBOLREC *param, int number) {
    bool fits = true;
    // ANY in the declaration takes on the type that the definition gives. A type already recorded
    // in passed must then have the same form, or the parameter does not fit.
    if( DTYPEPLAIN(declared->type) == DT_ANY ) {
        declared->type = param->type;
        declared->subtype = param->subtype;
        fits = DTYPEISNONE(declared->param.passed) || DTYPESAMEFORM(declared->param.passed, param->type);
    }
    fits = fits && sametype(declared, param) && declared->param.mode == param->param.mode
           && !SYMBPARAMDESCDIFFERS(declared, param) && declared->param.textlength == param->param.textlength;
    if( !fits ) HPARAMERROR(header.proc, number, ERR_ARGUMENT_TYPE_MISMATCH);
    if( param->param.mode == PARAMMODE_VARARG ) return;
    // A declaration stores its parameters without names. The body is compiled with the
    // declaration's symbols, so it could not find its parameters unless they took the definition's
    // names.
    SYMBRENAME(declared, param->name);
    declared->attrib = (declared->attrib & ~unsigned(ATTR_SUFFIXED)) | (param->attrib & ATTR_SUFFIXED);
    ASTNODEREC *value = declared->param.defval, *other = param->param.defval;
    // Differing defaults bring only a warning, and the declaration's value stays in force.
    if( value && other && !ASTTREESEQUIVALENT(value, other) )
        ERRWARNPARAM(header.proc, number, param->name, WARN_MISMATCHING_PARAMETER_INITIALIZER);
}

static void matchparams(const PROCHEADER &header, SYMBOLREC *declaration) {
    SYMBOLREC *declared = SYMBFIRSTPARAM(declaration), *param = SYMBFIRSTPARAM(header.proc);
    // Both lists are walked in step. With two parameters declared and three written, two pairs are
    // compared and the one left over gives the count error below.
    for( int number = 1; declared && param; number++, declared = declared->next, param = param->next )
        matchparam(header, declared, param, number);
    if( declared || param ) error(ERR_ARGUMENT_COUNT_MISMATCH);
}

static void matchprototype(const PROCHEADER &header, SYMBOLREC *declaration) {
    // Aliases are compared only if both sides give one, so a definition may leave its alias out.
    bool hasaliases = declaration->stats & STAT_HASALIAS && !header.alias.empty();
    if( hasaliases && declaration->alias != header.alias )
        ERRPOSTLINE(ERR_ALIAS_DOES_NOT_MATCH_PROTOTYPE, header.alias, ERRLINE_CURRENT, ERRFORM_COMMA | ERRFORM_QUOTED);
    const ERRNOTE note([&] { return HDECLAREDNOTE(declaration, header.proc); });
    if( declaration->type != header.result.type || declaration->subtype != header.result.subtype )
        error(ERR_RETURN_TYPE_DOES_NOT_MATCH_PROTOTYPE);
    FPRESULT fpresult = header.proc->proc.fpresult;
    // A definition that says nothing about it accepts what was declared.
    if( fpresult != FPRESULT_DEFAULT && fpresult != declaration->proc.fpresult )
        ERRWARNHERE(WARN_RETURN_METHOD_MISMATCH);
    // Can differ only if the definition names a convention itself, because findsymbol has copied
    // the declared one into the header otherwise.
    if( declaration->proc.conv != header.conv ) error(ERR_CALLING_CONVENTION_DOES_NOT_MATCH_PROTOTYPE);
    matchparams(header, declaration);
}

static void mergeattribs(PROCHEADER &header, SYMBOLREC *declaration) {
    if( (header.pattribs ^ declaration->pattrib) & PATTR_RETURNBYREF ) {
        error(ERR_TYPE_MISMATCH);
        // Flips the header's bit to what was declared. Without this the merge at the end would
        // turn on BYREF for a procedure declared without it.
        header.pattribs ^= PATTR_RETURNBYREF;
    }
    // Keeps just the bits that the definition adds. Leaving out STATIC or VIRTUAL that the
    // declaration has is no error, but bringing in a new one is.
    unsigned newattribs = header.attribs & ~declaration->attrib, newpattribs = header.pattribs & ~declaration->pattrib;
    if( newattribs & ATTR_STATIC ) ERRPOSTTOKEN(ERR_STATIC_NOT_IN_DECLARE);
    if( newattribs & ATTR_CONST ) ERRPOSTTOKEN(ERR_CONST_NOT_IN_DECLARE);
    if( newpattribs & PATTR_ABSTRACT ) ERRPOSTTOKEN(ERR_ABSTRACT_NOT_IN_DECLARE);
    else if( newpattribs & PATTR_VIRTUAL ) ERRPOSTTOKEN(ERR_VIRTUAL_NOT_IN_DECLARE);
    declaration->attrib |= header.attribs;
    declaration->pattrib |= header.pattribs;
}

// ---- which symbol the body belongs to

// Its DECLARE was refused. Constructors, destructors and operators have no names to tell them by.
static void passoverlost(const PROCHEADER &header) {
    // Nameless members go by a mark on the whole type: if one of its methods was lost, this may be
    // the one, and the report is held back.
    const bool maybelost = header.ismember() && header.parent->udt.options & UDTOPT_LOSTMETHOD;
    if( header.name.empty() ? maybelost : ERRISPASSEDOVER(header.name) ) ERRPASSOVERSTMT();
    if( header.candidate ) HPASSOVERMISUSE(header.candidate);
}

// The body of a refused definition still gets a symbol, under a name that no call can reach.
static SYMBOLREC *adduncallable(const PROCHEADER &header) {
    // What the body itself depends on, such as THIS and a BYREF result. Other procedure
    // attributes, like being virtual or overloaded, are dropped, since they would tie the symbol
    // to others.
    constexpr unsigned kept = PATTR_STATICLOCALS | PATTR_NAKED | PATTR_RETURNBYREF | PATTR_METHOD;
    passoverlost(header);
    HPOSTDUPLICATE(header, true);
    return SYMBNEWPROC(header.proc,
                       { .name = SYMBMAKELABELNAME(), .type = header.result.type, .subtype = header.result.subtype,
                         .attrib = header.attribs, .pattrib = header.pattribs & kept, .conv = header.conv,
                         .options = SYMBOPT_DECLARE });
}

// THIS comes first.
static void addthisparam(const PROCHEADER &header) {
    SYMBOLTB &params = header.proc->proc.params;
    // SYMBNEWTHISPARAM appends, so THIS has to be moved: a, b, THIS becomes THIS, a, b. The new
    // tail is b, and both the head and the back link of a must point to THIS.
    SYMBOLREC *first = params.head, *self = SYMBNEWTHISPARAM(header.parent, header.proc);
    // With no other parameters THIS is already first and last.
    if( !first ) return;
    params.tail = self->prev;
    params.tail->next = nullptr;
    self->prev = nullptr;
    self->next = first;
    params.head = first->prev = self;
}

// Constructors, destructors and operators are found through their type or operator, as they have
// no name to look up.
static SYMBOLREC *findcandidate(const PROCHEADER &header) {
    switch( header.keyword ) {
    case KW_CONSTRUCTOR: return SYMBSTRUCTCTORS(header.parent);
    case KW_DESTRUCTOR:  return SYMBSTRUCTDTOR(header.parent);
    case KW_OPERATOR:    return SYMBOPOVERLOADHEAD(header.parent, header.op);
    default:             return header.candidate;
    }
}

static std::string missingname(const PROCHEADER &header) {
    switch( header.keyword ) {
    case KW_CONSTRUCTOR: return "constructor";
    case KW_DESTRUCTOR:  return "destructor";
    case KW_OPERATOR:    return std::string("operator ") + ASTOPINFOTB[header.op].name;
    case KW_PROPERTY:    return "property " + header.name;
    case KW_FUNCTION:    return "function " + header.name;
    default:             return "sub " + header.name;
    }
}

static std::string undeclarednote(const PROCHEADER &header) {
    const std::string declared = HOVERLOADNOTE(findcandidate(header), header.proc);
    // A list of existing overloads says more than "declares no ...", and the global namespace has
    // no name worth giving.
    if( !declared.empty() || header.parent == &symb.globalns ) return declared;
    return std::string(header.parent->name) + " declares no " + missingname(header);
}

// A method that its type does not declare has one report: its body knows THIS all the same.
static void refuseundeclared(PROCHEADER &header) {
    passoverlost(header);
    const ERRNOTE note([&] { return undeclarednote(header); });
    ERRPOSTTOKEN(ERR_DECLARATION_OUTSIDE_ORIGINAL_NAMESPACE_OR_CLASS);
    // A static method has no THIS, and a header marked PATTR_METHOD already got one from
    // CPARAMLIST; a second would shift the parameters.
    if( !header.ismember() || header.attribs & ATTR_STATIC || header.pattribs & PATTR_METHOD ) return;
    header.pattribs |= PATTR_METHOD;
    addthisparam(header);
}

static SYMBOLREC *addnew(PROCHEADER &header) {
    // A qualified name can only define something that its type or namespace has declared. After
    // the report a symbol is added anyway, so the body can be parsed.
    if( header.isqualified ) refuseundeclared(header);
    SYMBOLREC *proc = HADDPROC(header, SYMBOPT_DECLARE);
    // Null means that the name could not be added, and the body then goes to a symbol of its own.
    return proc ? proc : adduncallable(header);
}

static SYMBOLREC *findoverload(const PROCHEADER &header, SYMBOLREC *candidate) {
    switch( header.keyword ) {
    case KW_CONSTRUCTOR: return SYMBFINDSAMEMETHODSIG(candidate, header.proc);
    case KW_OPERATOR:    return SYMBFINDSAMEOPSIGNATURE(header.op, candidate, header.proc);
    // A property's getter and setter share one name, so the search must know which of them is
    // meant.
    default:             return SYMBFINDSAMESIGNATURE(candidate, header.proc, header.isgetter);
    }
}

static SYMBOLREC *findsymbol(PROCHEADER &header) {
    SYMBOLREC *declaration = findcandidate(header);
    if( !declaration ) return addnew(header);
    // A property and an ordinary procedure cannot stand for each other, even under the same name.
    if( (header.keyword == KW_PROPERTY) != bool(declaration->pattrib & PATTR_PROPERTY) ) return adduncallable(header);
    if( declaration->pattrib & PATTR_OVERLOADED ) {
        // Set before the search, so that a definition with a new signature is added as one more
        // overload.
        header.pattribs |= PATTR_OVERLOADED;
        declaration = findoverload(header, declaration);
        if( !declaration ) return addnew(header);
    }
    // STAT_DECLARED means that a body was already matched to this symbol, so a second one is a
    // duplicate.
    if( declaration->stats & STAT_DECLARED ) return adduncallable(header);
    HPASSOVERMISUSE(declaration);
    // Has to come before matchprototype, which would report the header's default convention as a
    // mismatch.
    if( !header.hasconv ) header.conv = declaration->proc.conv;
    matchprototype(header, declaration);
    mergeattribs(header, declaration);
    declaration->stats |= STAT_DECLARED;
    return declaration;
}

// ---- what runs before and after the program

static void registerglobal(SYMBOLREC *proc, const BODYCLAUSES &clauses) {
    if( !clauses.isglobalctor && !clauses.isglobaldtor ) return;
    if( proc->pattrib & PATTR_METHOD ) error(ERR_SYNTAX_ERROR);
    if( proc->attrib & ATTR_VISIBILITY )
        error(clauses.isglobalctor ? ERR_CONSTRUCTOR_HAS_NO_PUBLIC_ACCESS : ERR_DESTRUCTOR_HAS_NO_PUBLIC_ACCESS);
    SYMBPROCEXTRA(proc)->priority = clauses.priority == MAX_PRIORITY ? 0 : clauses.priority;
    (clauses.isglobalctor ? symbproc.modulectors : symbproc.moduledtors).push_back(proc);
}

static void warnreserved(const PROCHEADER &header, const SYMBOLREC *proc) {
    // Looks at the chosen symbol rather than the header, because a declaration may have made it
    // visible.
    bool isvisible = proc->attrib & (ATTR_SHARED | ATTR_COMMON | ATTR_EXTERN | ATTR_PUBLIC);
    if( !isvisible || header.name.empty() || SYMBNAMESPACEOF(proc) != &symb.globalns ) return;
    if( HISRESERVEDGLOBALNAME(header.name) ) ERRWARNHERE(WARN_USE_OF_RESERVED_SYMBOL, header.name);
}

SYMBOLREC *HDEFINEPROC(PROCHEADER &header) {
    BODYCLAUSES clauses = readclauses(header);
    SYMBOLREC *proc = findsymbol(header);
    warnreserved(header, proc);
    registerglobal(proc, clauses);
    return proc;
}

// ---- the body

static void requirelang(unsigned bit) {
    // Only reports: the procedure is still parsed, which spares its body a string of further
    // errors.
    if( !CORELANGHAS(bit) ) ERRPOSTLANGONLY(bit);
}

// False: no procedure begins here.
static bool checkkeyword(TOKENID keyword, unsigned &attribs, unsigned &pattribs) {
    switch( keyword ) {
    case KW_SUB: case KW_FUNCTION:
        return true;
    case KW_OPERATOR:
        requirelang(LANG_OPERATOR);
        return true;
    case KW_CONSTRUCTOR: case KW_DESTRUCTOR: case KW_PROPERTY:
        requirelang(LANG_CLASS);
        HCHECKPREFIXES(keyword, attribs, pattribs);
        return true;
    default:
        return false;
    }
}

void HCLOSEPROC(COMPSTMTREC *record) {
    // Fetched before ASTCLOSEPROC, after which env.place need not refer to this procedure any
    // more.
    const SYMBOLREC *proc = env.place.proc;
    ASTCLOSEPROC();
    // Only a header that entered a namespace has something to leave; popping without that would
    // drop the surrounding level.
    if( record->proc.nsentered ) SYMBPOPNESTING();
    if( proc->pattrib & PATTR_DESTRUCTOR1 ) ASTBUILDDELETINGDTOR(proc);
    // Copied out because the record must not be read once HBLOCKPOP has removed it.
    const size_t closedbefore = record->proc.closedbefore;
    HBLOCKPOP(record);
    HFORGETCLOSED(closedbefore);
}

void CPROCSTMTBEGIN(unsigned attribs) {
    unsigned pattribs = 0;
    // OPTION PRIVATE works here: it clears publicprocs, and procedures that state neither word
    // become private.
    if( !(attribs & (ATTR_PUBLIC | ATTR_PRIVATE)) ) attribs |= env.publicprocs ? ATTR_PUBLIC : ATTR_PRIVATE;
    CMETHODATTRIBS(nullptr, attribs, pattribs);
    TOKENID keyword = LEXTOKENID();
    if( !checkkeyword(keyword, attribs, pattribs) ) {
        ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
        return HSKIPSTMT();
    }
    // "sub" for END SUB, or for EXIT SUB
    const bool isalone = parser.procblock && HENDSLINE(LEXAHEADID());
    if( !HCHECKSTMTALLOWED(STMT_PROC) && !HCLOSEBEFOREPROC(isalone && !HISENDED(KW_FUNCTION)) )
        return isalone ? HSKIPSTMT() : HSKIPTOMATCHINGEND(keyword);
    if( isalone ) return HSKIPSTMT();

    // Taken while the keyword is still the current token.
    const int indent = LEXINDENT();
    LEXADVANCE(LEXOPT_NOSUFFIX);
    bool nsentered;
    SYMBOLREC *proc = CPROCHEADER(attribs, pattribs, nsentered, HEADEROPT_NONE, keyword);
    if( !proc ) {
        // The header may have entered its namespace before it was refused. No block record exists
        // yet, so HCLOSEPROC will not do this.
        if( nsentered ) SYMBPOPNESTING();
        return HSKIPTOMATCHINGEND(keyword, true);
    }
    if( proc->pattrib & PATTR_ABSTRACT ) ERRPOSTTOKEN(ERR_BODY_FOR_ABSTRACT_METHOD);
    ASTOPENPROC(proc);
    // Pushed as KW_FUNCTION for subs, operators and the rest as well, so that one lookup in
    // CPROCSTMTEND finds them; the real keyword is kept in the block.
    COMPSTMTREC *record = HBLOCKPUSH(KW_FUNCTION, STMTS_PROCBODY);
    record->indent = indent;  // where the header begins: it may have several lines
    PROCBLOCK &block = record->proc;
    block.keyword = keyword;
    block.nsentered = nsentered;
    block.closedbefore = HCLOSEDEARLY();
    // Lets checkresultset see whether errors were added while the body was parsed.
    block.errorsbefore = ERRTOTAL();
    block.exitlabel = env.place.procnode->proc.body->exit;
}

static void checkresultset(const SYMBOLREC *proc, const PROCBLOCK &block) {
    const SYMBOLREC *result = SYMBGETRESULTVAR(proc);
    if( ERRTOTAL() > block.errorsbefore ) return;  // "retrun x" has had its report
    // A procedure without a result variable has nothing to check, and a naked one is left to set
    // its result by itself.
    if( !result || result->stats & STAT_ACCESSED || proc->pattrib & PATTR_NAKED ) return;
    // An error rather than a warning, because the caller would follow a reference that was never
    // set.
    if( proc->pattrib & PATTR_RETURNBYREF ) ERRPOSTTOKEN(ERR_BYREF_FUNCTION_RESULT_NOT_SET);
    else ERRWARNHERE(WARN_FUNCTION_RESULT_NOT_SET);
}

void CPROCSTMTEND() {
    COMPSTMTREC *record = HBLOCKTOP(KW_FUNCTION);
    if( !record ) return HSKIPSTMT();
    LEXADVANCE();
    // END with the wrong word, such as END SUB for a FUNCTION, is reported, yet the procedure is
    // closed all the same.
    if( !LEXACCEPTTOKEN(record->proc.keyword) ) HBLOCKUNCLOSED();
    // Comes before HCLOSEPROC, as it needs both the current procedure and the block record.
    checkresultset(env.place.proc, record->proc);
    HCLOSEPROC(record);
}
