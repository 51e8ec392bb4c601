// Which overload a call means, and which operator, CAST or constructor serves an expression.

#include "symbols/overload.h"

#include "ast/conv.h"
#include "symbols/access.h"
#include "symbols/member.h"
#include "symbols/proc.h"
#include "symbols/struct.h"
#include "symbols/text.h"
#include "symbols/type.h"

namespace {
// Scores of arguments that only fit through a conversion. A narrow text into a wide one, or the other way,
// ranks above every number that changes its type.
enum CONVERTEDSCORE : int {
    SCORE_CTOR         = 580,  // through a constructor of the parameter's type
    SCORE_CASTCALL     = 520,  // taken off for the call of a CAST operator
    SCORE_CASTCONVERT  = 60,   // through a CAST operator and a further conversion
    SCORE_SCALARASPTR  = 1,
    SCORE_CONSTLOST    = 260,  // taken off when constness differs
    SCORE_BASESTEP     = 10,
    // Neighbouring points keep near choices apart. A STRING gives 1299 for a ZSTRING parameter and
    // 1298 for a pointer to its characters, so two overloads that differ only in this have a
    // winner and no tie.
    SCORE_TEXT         = 1299, // a text where a pointer to its characters is wanted, or a STRING for a ZSTRING
    SCORE_TEXTASPTR    = 1298,
    SCORE_OTHERWIDTH   = 777,
    SCORE_OTHERWIDTHPTR = 776,
    SCORE_WIDETOSTRING = 778
};
}

// A property's getter and setter share one chain, and the result type tells them apart: DT_ANY
// marks the setter.
static bool isgetterproc(const SYMBOLREC *proc) { return proc->type != DT_ANY; }

// ---- argument lists

CALLARG *SYMBARGLISTADD(POOLEDLIST<CALLARG> &pool, CALLARGLIST &list, bool prepend) {
    // Until it is filled in, the record reads as an omitted argument: SYMBARGSCORE lets a null
    // expression fit only a parameter with a default.
    CALLARG *arg = LISTTAKENODE(pool);
    *arg = { nullptr, PARAMMODE_UNSET, nullptr };
    if( !list.head ) {
        list.head = list.tail = arg;
    } else if( prepend ) {
        arg->next = list.head;
        list.head = arg;
    } else {
        list.tail = list.tail->next = arg;
    }
    list.count++;
    return arg;
}

void SYMBARGLISTFREE(POOLEDLIST<CALLARG> &pool, CALLARGLIST &list) {
    for( CALLARG *arg = list.head; arg; ) {
        CALLARG *next = arg->next;
        LISTDROPNODE(pool, arg);
        arg = next;
    }
    list = {};
}

// ---- overloads of the same signature

static bool sameparams(const SYMBOLREC *a, const SYMBOLREC *b, int count) {
    // From the last parameter backwards, for `count` steps: what the count leaves out at the front
    // is not compared. Both lists must hold at least that many.
    const SYMBOLREC *pa = a->proc.params.tail, *pb = b->proc.params.tail;
    for( int i = 0; i < count; i++, pa = pa->prev, pb = pb->prev )
        if( SYMBPARAMDESCDIFFERS(pa, pb) || pa->type != pb->type || pa->subtype != pb->subtype ) return false;
    return true;
}

SYMBOLREC *SYMBFINDSAMESIGNATURE(SYMBOLREC *head, SYMBOLREC *proc, bool isgetter) {
    if( !head || !proc || head->kind != SYMB_PROC || proc->kind != SYMB_PROC ) return nullptr;
    const int  count = SYMBPARAMCOUNT(proc);
    const bool isproperty = (head->pattrib & PATTR_PROPERTY) != 0;
    // The signature only narrows the chain down; count and parameters decide. Result types are not
    // compared, so a procedure that differs from another in its result alone counts as the same,
    // except that a property's getter is not held against its setter.
    for( OVERLOADS found(head, SYMBSIGNATUREOF(proc)); SYMBOLREC *other = found.next(); ) {
        if( isproperty && isgetterproc(other) != isgetter ) continue;
        if( SYMBPARAMCOUNT(other) == count && sameparams(other, proc, count) ) return other;
    }
    return nullptr;
}

SYMBOLREC *SYMBFINDSAMEOPSIGNATURE(int op, SYMBOLREC *head, SYMBOLREC *proc) {
    // CASTs differ in what they yield and not in what they take, so they are compared by result.
    return op == OP_CAST ? SYMBFINDCAST(head, proc->type, proc->subtype) : SYMBFINDSAMESIGNATURE(head, proc);
}

SYMBOLREC *SYMBFINDCAST(SYMBOLREC *head, DTYPE type, const SYMBOLREC *subtype) {
    if( !head ) return nullptr;
    for( OVERLOADS found(head, SYMBSIGNATUREOFCAST(type, subtype)); SYMBOLREC *cast = found.next(); )
        if( cast->type == type && cast->subtype == subtype ) return cast;
    return nullptr;
}

SYMBOLREC *SYMBFINDSAMEMETHODSIG(SYMBOLREC *head, SYMBOLREC *proc) {
    if( head && (head->pattrib & (PATTR_DESTRUCTOR1 | PATTR_DESTRUCTOR0)) ) return head;
    return SYMBFINDSAMESIGNATURE(head, proc);
}

// ---- scores of one argument

static int numberscore(DTYPE param, DTYPE arg) {
    return MATCH_CONVERTED - SYMBCONVPENALTY(DTYPEBASE(arg), DTYPEBASE(param));
}

static DTYPE enumasinteger(DTYPE type) {
    return DTYPEPLAIN(type) == DT_ENUM ? (type & DT_CONSTMASK) | DTYPETB[DT_ENUM].remap : type;
}

// What a text parameter, or a pointer to characters, gives for a text of the same and of the other width
static int textscore(DTYPE param, bool iswide) {
    // A WSTRING gives 777 for a ZSTRING parameter but 776 for a pointer to one, so across widths
    // the text parameter wins by a point. In its own width it gives MATCH_EXACT and 1299.
    switch( param ) {
    case DT_ZSTRING:    return iswide ? SCORE_OTHERWIDTH : MATCH_EXACT;
    case DT_WSTRING:    return iswide ? MATCH_EXACT : SCORE_OTHERWIDTH;
    case DT_ZSTRINGPTR: return iswide ? SCORE_OTHERWIDTHPTR : SCORE_TEXT;
    case DT_WSTRINGPTR: return iswide ? SCORE_TEXT : SCORE_OTHERWIDTHPTR;
    default:            return MATCH_NONE;
    }
}

static int stringtochars(DTYPE param) {
    switch( param ) {
    case DT_ZSTRING:    return SCORE_TEXT;
    case DT_ZSTRINGPTR: return SCORE_TEXTASPTR;
    case DT_WSTRING:    return SCORE_OTHERWIDTH;
    case DT_WSTRINGPTR: return SCORE_OTHERWIDTHPTR;
    default:            return MATCH_NONE;
    }
}

static bool istext(DTYPE type) { return type == DT_ZSTRING || type == DT_WSTRING; }

static int integertointeger(DTYPE paramtype, SYMBOLREC *paramsubtype, DTYPE argtype, SYMBOLREC *argsubtype,
                            ASTNODEREC *expr, PARAMMODE mode) {
    const DTYPE param = DTYPEPLAIN(paramtype);
    DTYPE       arg = DTYPEPLAIN(argtype);
    // ZSTRING and WSTRING stand in the integer class, so texts must be sorted out before anything
    // is scored as a number. Past these lines a text argument is left over only as a single
    // character.
    if( istext(param) ) return istext(arg) ? textscore(param, arg == DT_WSTRING) : MATCH_NONE;
    if( (param == DT_ZSTRINGPTR || param == DT_WSTRINGPTR) && istext(arg) ) return textscore(param, arg == DT_WSTRING);
    // A single character of a text counts as a number.
    if( istext(arg) && !(expr && expr->kind == NODE_DEREF) ) return MATCH_NONE;

    argtype = enumasinteger(argtype);
    arg = DTYPEPLAIN(argtype);
    if( !DTYPEISPTR(param) ) return DTYPEISPTR(arg) ? MATCH_NONE : numberscore(param, arg);
    // A number may stand for a pointer only where ASTCHECKSCALARTOPTR accepts the expression, and
    // then for a single point, so that a better fit elsewhere easily wins. The result of a CAST
    // has no expression to check and does not fit.
    if( !DTYPEISPTR(arg) )
        return expr && ASTCHECKSCALARTOPTR(arg, expr, 0) == ERR_NONE ? SCORE_SCALARASPTR : MATCH_NONE;
    if( param == DT_ANYPTR || arg == DT_ANYPTR ) return MATCH_CONVERTED;
    return SYMBTYPEMATCHSCORE(paramtype, paramsubtype, mode, argtype, argsubtype);
}

// No text fits a number and no number a text, but for a single character, *p. What a CAST yields may be one, too: it
// comes without an expression.
static int SYMBCONVSCORE(DTYPE paramtype, SYMBOLREC *paramsubtype, DTYPE argtype, SYMBOLREC *argsubtype,
                         ASTNODEREC *expr, PARAMMODE parammode) {
    const DTYPE   param = DTYPEPLAIN(paramtype), arg = DTYPEPLAIN(argtype);
    const DTCLASS argcls = DTYPEROWOF(argtype).cls;
    switch( DTYPEROWOF(paramtype).cls ) {
    case DTCLASS_INTEGER:
        if( argcls == DTCLASS_INTEGER )
            return integertointeger(paramtype, paramsubtype, argtype, argsubtype, expr, parammode);
        if( argcls == DTCLASS_FLOAT )
            return DTYPEISPTR(param) || (expr && istext(param)) ? MATCH_NONE : numberscore(param, arg);
        return argcls == DTCLASS_STRING ? stringtochars(param) : MATCH_NONE;

    case DTCLASS_FLOAT:
        if( DTYPEISPTR(arg) || (expr && istext(arg) && expr->kind != NODE_DEREF) ) return MATCH_NONE;
        return argcls == DTCLASS_INTEGER || argcls == DTCLASS_FLOAT ? numberscore(param, enumasinteger(arg))
                                                                    : MATCH_NONE;

    case DTCLASS_STRING:
        if( argcls == DTCLASS_STRING ) return MATCH_EXACT;
        return arg == DT_ZSTRING ? SCORE_TEXTASPTR : arg == DT_WSTRING ? SCORE_WIDETOSTRING : MATCH_NONE;

    default:
        return MATCH_NONE;
    }
}

static int dimensionsof(const ASTNODEREC *array) {
    if( array->kind == NODE_NIDXARRAY ) array = array->left;
    const SYMBOLREC *sym = array ? array->sym : nullptr;
    return sym && (sym->kind == SYMB_VAR || sym->kind == SYMB_FIELD) ? sym->var.dimensions : 0;
}

// An array passed whole
static int arrayscore(SYMBOLREC *param, ASTNODEREC *expr, PARAMMODE mode) {
    if( mode != PARAMMODE_BYDESC ) return MATCH_NONE;
    const int score = SYMBTYPEMATCHSCORE(param->type, param->subtype, PARAMMODE_BYDESC, expr->type, expr->subtype);
    // Elements of an array passed whole can't be converted on the way, so anything beyond a
    // difference in constness is refused.
    if( score < MATCH_CONST ) return MATCH_NONE;
    const int wanted = param->param.dimensions, given = dimensionsof(expr);
    // An unknown number of dimensions on either side fits: wanted 2 and given 2 or 0 pass, wanted
    // 2 and given 3 do not.
    return wanted <= 0 || given <= 0 || wanted == given ? score : MATCH_NONE;
}

// Both have the same base type and pointer levels. What is exact stays so when it only becomes constant.
static int sametypescore(DTYPE paramtype, const SYMBOLREC *param, const ASTNODEREC *expr, bool &isexact) {
    int score = MATCH_NONE;
    if( param->subtype == expr->subtype ) {
        score = MATCH_EXACT;
    } else if( DTYPEBASE(paramtype) == DT_STRUCT ) {
        // Each step up to a base costs 10, so the nearer base wins: a parent gives MATCH_EXACT -
        // 10, a grandparent MATCH_EXACT - 20. A distance of zero means no relation here, since
        // equal subtypes were handled above.
        if( const int steps = SYMBBASEDISTANCE(expr->subtype, param->subtype) )
            score = MATCH_EXACT - SCORE_BASESTEP * steps;
    } else if( DTYPEBASE(paramtype) == DT_FUNCTION && param->subtype && expr->subtype ) {
        ERRMSGNUM ignored;
        score = SYMBMATCHPROCSIGNATURES(param->subtype, expr->subtype, ignored);
    }
    isexact = score >= MATCH_CONST;
    if( score <= 0 || ((paramtype ^ expr->type) & DT_CONSTMASK) == 0 ) return score;

    int levels = 0;
    if( !SYMBCHECKCONSTASSIGNTOPLEVEL(paramtype, expr->type, param->subtype, expr->subtype, param->param.mode, levels) )
        return MATCH_NONE;
    // With one level reported, an exact match ends at MATCH_EXACT - 260 + 10. A score at
    // MATCH_CONST or below is not cut.
    return (score > MATCH_CONST ? score - SCORE_CONSTLOST : score) + SCORE_BASESTEP * levels;
}

static int castargscore(DTYPE paramtype, SYMBOLREC *param, ASTNODEREC *expr, unsigned options) {
    if( options & OVLOPT_NOCAST ) return MATCH_NONE;
    ERRMSGNUM  error;
    // The CAST is chosen first, and its result is then scored against the parameter. A result that
    // reaches MATCH_CONVERTED pays 520 for the call, anything less is levelled to 60. An
    // expression that is no structure has no CAST, so the lookup gives null.
    SYMBOLREC *cast = SYMBLOOKUPCASTOVERLOAD(paramtype, param->subtype, expr, options | OVLOPT_NOCAST, error);
    if( !cast ) return MATCH_NONE;
    const DTYPE plain = DTYPEPLAIN(paramtype);
    // A structure is no class that conversions know, so its own type counts as exact here.
    const int score = plain == DT_STRUCT && DTYPEPLAIN(cast->type) == plain && cast->subtype == param->subtype
                          ? int(MATCH_EXACT)
                          : SYMBCONVSCORE(paramtype, param->subtype, cast->type, cast->subtype,
                                          nullptr, param->param.mode);
    // a number of the very type has MATCH_CONVERTED
    return score >= MATCH_CONVERTED ? score - SCORE_CASTCALL : int(SCORE_CASTCONVERT);
}

// Through conversions, where the types differ
static int convertedscore(DTYPE type, SYMBOLREC *param, ASTNODEREC *expr, PARAMMODE mode, unsigned options) {
    switch( DTYPEPLAIN(type) ) {
    case DT_STRUCT:
        // The constructor's own argument may not pass through yet another constructor, which also
        // ends the recursion; a CAST may still serve it. Only when this lookup gives none is a
        // CAST of the argument itself tried.
        if( !(options & OVLOPT_NOCTOR) ) {
            ERRMSGNUM error;
            if( SYMBLOOKUPCTOROVERLOAD(param->subtype, expr, mode, OVLOPT_NOCTOR | OVLOPT_QUIET, error) )
                return SCORE_CTOR;
        }
        return castargscore(type, param, expr, options);
    case DT_ENUM:
        return MATCH_NONE;
    default:
        if( DTYPEPLAIN(expr->type) == DT_STRUCT ) return castargscore(type, param, expr, options);
        return SYMBCONVSCORE(type, param->subtype, expr->type, expr->subtype, expr, param->param.mode);
    }
}

static int SYMBARGSCORE(SYMBOLREC *param, ASTNODEREC *expr, PARAMMODE mode, unsigned options, bool &isexact) {
    const auto judged = [&](int score) {
        isexact = score >= MATCH_CONST;
        return score;
    };
    // An omitted argument costs nothing: with a default it scores like an exact one, without it
    // the candidate is out.
    if( !expr ) return judged(param->param.defval ? MATCH_EXACT : MATCH_NONE);
    if( param->param.mode == PARAMMODE_BYDESC ) return judged(arrayscore(param, expr, mode));

    DTYPE type = param->type;
    // BYVAL at the call of a BYREF parameter hands over the address itself. The argument must then
    // be of the integer class and as large as a pointer, and it is scored against a pointer to the
    // parameter's type: an INTEGER parameter is judged as INTEGER PTR.
    if( param->param.mode == PARAMMODE_BYREF && mode == PARAMMODE_BYVAL && DTYPEROWOF(expr->type).cls != DTCLASS_UDT ) {
        const DTYPEROW &row = DTYPEROWOF(expr->type);
        if( row.cls != DTCLASS_INTEGER || row.size != env.pointersize ) return MATCH_NONE;
        type = DTYPEADDPTR(type);
    }
    if( mode == PARAMMODE_BYDESC ) return MATCH_NONE;

    // The same plain type may still fail, as with two unrelated structures or a refused change of
    // constness; conversions, such as a constructor, then get their turn.
    if( DTYPEPLAIN(type) == DTYPEPLAIN(expr->type) )
        if( const int score = sametypescore(type, param, expr, isexact); score > 0 ) return score;
    return judged(convertedscore(type, param, expr, mode, options));
}

// ---- calls

// What another constructor makes of the argument would only be copied: that other one is meant.
static bool copiesonly(const SYMBOLREC *candidate, int count) {
    if( !(candidate->pattrib & PATTR_CONSTRUCTOR) || count != 1 ) return false;
    // SYMBOVERLOADSCORE has already turned away candidates with too few parameters, so a
    // constructor that gets here with one argument has a parameter after its object.
    const SYMBOLREC *self = candidate->proc.params.head, *param = self->next;
    return DTYPEPLAIN(param->type) == DT_STRUCT && param->subtype == self->subtype;
}

bool SYMBCTORTAKESOBJECT(const SYMBOLREC *ctor, const SYMBOLREC *udt) {
    const SYMBOLREC *self = ctor->proc.params.head, *param = self->next;
    return param && (!param->next || param->next->param.defval)
           && SYMBISOBJECTOF(param->type, param->subtype, self->subtype)
           && SYMBISOBJECTOF(DT_STRUCT, udt, param->subtype);
}

// An object is copied as it is: a constructor that takes something else would make another value of it,
// such as the number that its CAST gives.
static bool convertsobject(const SYMBOLREC *candidate, int count, const CALLARG *args) {
    if( !(candidate->pattrib & PATTR_CONSTRUCTOR) || count != 1 || !args->expr ) return false;
    const SYMBOLREC *udt = args->expr->subtype;
    return args->mode != PARAMMODE_BYDESC
           && SYMBISOBJECTOF(args->expr->type, udt, candidate->proc.params.head->subtype)
           && !SYMBCTORTAKESOBJECT(candidate, udt);
}

static int SYMBOVERLOADSCORE(SYMBOLREC *head, int count, CALLARG *args, unsigned options, SYMBOLREC *candidate,
                             int &exactargs, bool &fits) {
    // The caller must go by `fits` and not by the score: a total of zero is right for a call
    // without arguments, and a candidate that lacks an argument still returns the total so far.
    exactargs = 0;
    fits = false;
    if( (head->pattrib & PATTR_PROPERTY) && isgetterproc(candidate) != ((options & OVLOPT_PROPGET) != 0) )
        return MATCH_NONE;
    if( SYMBPARAMCOUNT(candidate) < count || convertsobject(candidate, count, args) ) return MATCH_NONE;

    SYMBOLREC *param = candidate->proc.params.head;
    if( candidate->pattrib & PATTR_METHOD ) param = param->next;
    if( copiesonly(candidate, count) ) options |= OVLOPT_NOCTOR;

    int total = 0;
    for( int i = 0; i < count; i++, param = param->next, args = args->next ) {
        bool isexact = false;
        const int score = SYMBARGSCORE(param, args->expr, args->mode, options, isexact);
        if( score == MATCH_NONE ) return MATCH_NONE;
        // The scores add up, so a strong argument can make up for a weak one; a single MATCH_NONE
        // is final.
        total += score;
        exactargs += isexact;
    }
    for( ; param; param = param->next )
        if( !param->param.defval ) return total;
    fits = true;
    return total;
}

namespace {
struct BESTOVERLOAD {
    SYMBOLREC *proc = nullptr;
    int        score = 0;
    int        ties = 0;
};
}

static BESTOVERLOAD choosefrom(OVERLOADS candidates, SYMBOLREC *head, int count, CALLARG *args, unsigned options) {
    BESTOVERLOAD best;
    while( SYMBOLREC *candidate = candidates.next() ) {
        int       exactargs;
        bool      fits;
        const int score = SYMBOVERLOADSCORE(head, count, args, options | OVLOPT_QUIET, candidate, exactargs, fits);
        if( !fits ) continue;
        // The first that fits is taken even at score zero, which a call without arguments gives. A
        // better one starts the count of ties afresh.
        if( !best.proc || score > best.score ) {
            // OVLOPT_EXACT wants at least one argument that needs no conversion; a candidate
            // without one can't take the lead.
            if( (options & OVLOPT_EXACT) && exactargs == 0 ) continue;
            best = { candidate, score, 1 };
        } else if( score == best.score ) {
            best.ties++;
        }
    }
    return best;
}

static BESTOVERLOAD choose(SYMBOLREC *head, int count, CALLARG *args, unsigned options) {
    SIGNATURE signature;
    // Candidates with the arguments' own signature are tried first. Their best stands only when
    // each argument is exact, which makes 2 * MATCH_EXACT for two of them. Anything less might be
    // beaten by an overload of another signature, so the whole chain is scored then.
    if( SYMBSIGNATUREOFARGS(head, count, args, signature) ) {
        const BESTOVERLOAD best = choosefrom(OVERLOADS(head, signature), head, count, args, options);
        if( best.proc && best.score == count * MATCH_EXACT ) return best;
    }
    return choosefrom(OVERLOADS(head), head, count, args, options);
}

// Null with ERR_NONE means that nothing fits, null with an error that the best are tied. A tie is
// not reported here: that is left to the caller, which may want to stay quiet.
SYMBOLREC *SYMBRESOLVEOVERLOAD(SYMBOLREC *head, int count, CALLARG *args, unsigned options, ERRMSGNUM &error) {
    error = ERR_NONE;
    if( !head ) return nullptr;
    const BESTOVERLOAD best = choose(head, count, args, options);
    if( best.ties > 1 ) {
        error = ERR_AMBIGUOUS_CALL_TO_OVERLOADED_FUNCTION;
        return nullptr;
    }
    if( !best.proc ) return nullptr;
    // Once more, so that the CAST lookups made for it may report.
    int  exactargs;
    bool fits;
    SYMBOVERLOADSCORE(head, count, args, options & ~OVLOPT_QUIET, best.proc, exactargs, fits);
    return fits ? best.proc : nullptr;
}

// ---- operators

static bool isudtorenum(const ASTNODEREC *expr) {
    return expr && (DTYPEPLAIN(expr->type) == DT_STRUCT || DTYPEPLAIN(expr->type) == DT_ENUM);
}

SYMBOLREC *SYMBLOOKUPBINOPOVERLOAD(int op, ASTNODEREC *left, ASTNODEREC *right, ERRMSGNUM &error) {
    error = ERR_NONE;
    // Operands without a structure or enum never reach the overloads, which spares plain
    // arithmetic the search.
    if( !symbmember.operators[op] || (!isudtorenum(left) && !isudtorenum(right)) ) return nullptr;
    CALLARG second = { right, PARAMMODE_UNSET, nullptr }, first = { left, PARAMMODE_UNSET, &second };
    // OVLOPT_EXACT keeps out overloads that both operands would reach by conversion alone, for
    // instance through constructors of the parameters' types.
    SYMBOLREC *proc = SYMBRESOLVEOVERLOAD(symbmember.operators[op], 2, &first, OVLOPT_EXACT, error);
    if( !proc && error ) ERRPOSTTOKEN(error, true);
    return proc;
}

SYMBOLREC *SYMBLOOKUPUNOPOVERLOAD(int op, ASTNODEREC *operand, ERRMSGNUM &error) {
    error = ERR_NONE;
    if( !symbmember.operators[op] || !isudtorenum(operand) ) return nullptr;
    CALLARG    arg = { operand, PARAMMODE_UNSET, nullptr };
    SYMBOLREC *proc = SYMBRESOLVEOVERLOAD(symbmember.operators[op], 1, &arg, OVLOPT_NONE, error);
    if( !proc && error ) ERRPOSTTOKEN(error, true);
    return proc;
}

// The head of the chain in the type's own table, null for anything but a structure with special
// members. Bases are not searched here.
static SYMBOLREC *memberoperators(int op, const ASTNODEREC *expr) {
    if( DTYPEPLAIN(expr->type) != DT_STRUCT || !expr->subtype || !expr->subtype->udt.ext ) return nullptr;
    return expr->subtype->udt.ext->operators[op];
}

static SYMBOLREC *resolvemember(SYMBOLREC *head, int count, CALLARG *args, ERRMSGNUM &error) {
    SYMBOLREC *proc = SYMBRESOLVEOVERLOAD(head, count, args, OVLOPT_NONE, error);
    if( !proc ) {
        if( error ) ERRPOSTTOKEN(error, true);
        return nullptr;
    }
    // Access is checked after the choice: a hidden overload that fits best is an error and doesn't
    // give way to a visible one that fits less well.
    if( SYMBCHECKACCESS(proc) ) return proc;
    error = ERR_ILLEGAL_MEMBER_ACCESS;
    ERRPOSTLINE(error, SYMBPROCDISPLAYNAME(proc));
    return nullptr;
}

SYMBOLREC *SYMBLOOKUPSELFBINOPOVERLOAD(int op, ASTNODEREC *left, ASTNODEREC *right, ERRMSGNUM &error) {
    error = ERR_NONE;
    SYMBOLREC *head = memberoperators(op, left);
    if( !head ) return nullptr;
    CALLARG arg = { right, PARAMMODE_UNSET, nullptr };
    return resolvemember(head, 1, &arg, error);
}

SYMBOLREC *SYMBLOOKUPSELFUNOPOVERLOAD(int op, ASTNODEREC *operand, ERRMSGNUM &error) {
    error = ERR_NONE;
    SYMBOLREC *head = memberoperators(op, operand);
    return head ? resolvemember(head, 0, nullptr, error) : nullptr;
}

// ---- CAST and constructors

static int SYMBCASTSCORE(SYMBOLREC *cast, DTYPE type, SYMBOLREC *subtype, unsigned options) {
    const DTYPE result = cast->type;
    if( DTYPEPLAIN(result) == DTYPEPLAIN(type) ) {
        // A difference in constness alone still gives MATCH_CONST, which choosecast takes as good
        // enough not to look through the whole chain.
        if( cast->subtype == subtype ) return result == type ? MATCH_EXACT : MATCH_CONST;
        if( DTYPEISPTR(result) ) return MATCH_NONE;
    }
    if( options & OVLOPT_EXACTCAST ) return MATCH_NONE;
    if( DTYPEBASE(result) == DT_STRUCT || DTYPEBASE(result) == DT_ENUM || DTYPEPLAIN(type) == DT_STRUCT )
        return MATCH_NONE;
    return SYMBCONVSCORE(result, cast->subtype, type, subtype, nullptr, PARAMMODE_NONE);
}

// Where no type is wanted: the widest number
static SYMBOLREC *widestcast(SYMBOLREC *head) {
    SYMBOLREC *best = nullptr;
    for( SYMBOLREC *cast = head; cast; cast = cast->proc.nextoverload ) {
        const DTYPE type = DTYPEPLAIN(cast->type);
        // Counts on the order of DTYPE, where a later type up to DT_DOUBLE is the wider one. Of
        // equal types the first in the chain stays, so there is no tie.
        if( !cast->subtype && type <= DT_DOUBLE && (!best || type > DTYPEPLAIN(best->type)) ) best = cast;
    }
    return best;
}

static BESTOVERLOAD choosecastfrom(OVERLOADS casts, DTYPE type, SYMBOLREC *subtype, unsigned options) {
    BESTOVERLOAD best;
    while( SYMBOLREC *cast = casts.next() ) {
        const int score = SYMBCASTSCORE(cast, type, subtype, options);
        // A score has to be positive here, unlike in choosefrom: each CAST is judged by its
        // result, so zero means no fit.
        if( score > best.score ) best = { cast, score, 1 };
        else if( score > 0 && score == best.score ) best.ties++;
    }
    return best;
}

static BESTOVERLOAD choosecast(SYMBOLREC *head, DTYPE type, SYMBOLREC *subtype, unsigned options) {
    // The score of zero plays no part, as SYMBLOOKUPCASTOVERLOAD looks at the ties and the
    // procedure alone; the procedure is null when no CAST gives a number.
    if( DTYPEPLAIN(type) == DT_ANY ) return { widestcast(head), 0, 1 };
    const BESTOVERLOAD best = choosecastfrom(OVERLOADS(head, SYMBSIGNATUREOFCAST(type, subtype)),
                                             type, subtype, options);
    if( best.score >= MATCH_CONST || DTYPEISUDT(type) ) return best;  // nothing converts to a structure
    return choosecastfrom(OVERLOADS(head), type, subtype, options);
}

SYMBOLREC *SYMBLOOKUPCASTOVERLOAD(DTYPE type, SYMBOLREC *subtype, ASTNODEREC *expr,
                                  unsigned options, ERRMSGNUM &error) {
    error = ERR_NONE;
    SYMBOLREC *head = memberoperators(OP_CAST, expr);
    if( !head ) return nullptr;

    const auto [best, score, ties] = choosecast(head, type, subtype, options);
    // Unlike SYMBRESOLVEOVERLOAD, this posts its errors itself. OVLOPT_QUIET holds them back while
    // overloads are merely compared, but `error` is set all the same.
    if( ties > 1 ) {
        error = ERR_AMBIGUOUS_CALL_TO_OVERLOADED_FUNCTION;
        if( !(options & OVLOPT_QUIET) ) ERRPOSTPARAM(head, 0, {}, error);
        return nullptr;
    }
    if( !best || SYMBCHECKACCESS(best) ) return best;
    error = ERR_ILLEGAL_MEMBER_ACCESS;
    if( !(options & OVLOPT_QUIET) ) ERRPOSTLINE(error, SYMBPROCDISPLAYNAME(best));
    return nullptr;
}

SYMBOLREC *SYMBLOOKUPCTOROVERLOAD(SYMBOLREC *udt, ASTNODEREC *expr, PARAMMODE mode,
                                  unsigned options, ERRMSGNUM &error) {
    // A type without constructors has a null chain, for which SYMBRESOLVEOVERLOAD gives null
    // without an error. Access isn't checked here, nor is a tie reported.
    CALLARG arg = { expr, mode, nullptr };
    return SYMBRESOLVEOVERLOAD(SYMBSTRUCTCTORS(udt), 1, &arg, options, error);
}
