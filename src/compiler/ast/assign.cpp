// Assignments. The types of both sides decide the form: an overloaded LET, a runtime call for texts,
// statements of an initialiser, the copy of a block, or a plain ASSIGN with its source converted.

#include "ast/assign.h"

#include "ast/build.h"
#include "ast/call.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/init.h"
#include "ast/mem.h"
#include "ast/place.h"
#include "ast/tree.h"
#include "ast/var.h"
#include "backend/ir.h"
#include "core/env.h"
#include "core/error.h"
#include "runtime-calls/string.h"
#include "symbols/access.h"
#include "symbols/member.h"
#include "symbols/overload.h"
#include "symbols/proc.h"
#include "symbols/struct.h"
#include "symbols/type.h"
#include "symbols/var.h"

namespace {
// Both sides with the types that the checks settled on: a character counts as its number.
struct SIDES {
    ASTNODEREC *target, *source;
    // Copies of the types in the nodes. A form may retype them, as characterform does, and the
    // tree stays as it is.
    DTYPE       ltype, rtype;
    SYMBOLREC  *lsub, *rsub;

    SIDES(ASTNODEREC *l, ASTNODEREC *r) : target(l), source(r) { read(); }
    // Has to run each time a side is replaced or its node retyped, or the checks judge the old
    // node. It also undoes what characterform has set.
    void read() {
        ltype = target->type, lsub = target->subtype;
        rtype = source->type, rsub = source->subtype;
    }
};
}

static DTCLASS classof(DTYPE type) { return DTYPEROWOF(type).cls; }
static bool    isstring(DTYPE type) { return classof(type) == DTCLASS_STRING; }
static bool    istype(DTYPE type, DTBASE base) { return DTYPEPLAIN(type) == base; }
static bool    either(const SIDES &s, DTBASE base) { return istype(s.ltype, base) || istype(s.rtype, base); }
static bool    both(const SIDES &s, DTBASE base) { return istype(s.ltype, base) && istype(s.rtype, base); }

// ---- the form

namespace {
// The order counts: isanytext compares with STRING, so a form for texts belongs at STRING or
// behind it, any other before it.
enum class FORM {
    NONE,         // the types do not go together
    VALUE,        // the source, converted to the target's type
    STRUCT,
    STRING,       // from STRING to STRING
    TEXT,         // other texts, with a STRING on one side or ZSTRINGs on both
    WSTRING,      // from WSTRING to WSTRING
    WIDETEXT,     // between WSTRING and ZSTRING
};
}

static bool isanytext(FORM form) { return form >= FORM::STRING; }

// A structure goes to its own type or, unless noupcast is set, to a base of it; the way from base
// to derived is refused. A call as target is refused even where the types agree.
static bool iscopied(const SIDES &s, bool noupcast) {
    if( !both(s, DT_STRUCT) || s.target->kind == NODE_CALL ) return false;
    return s.lsub == s.rsub || (!noupcast && SYMBBASEDISTANCE(s.rsub, s.lsub) > 0);
}

// One character that a pointer reaches, on either side, is a number.
static FORM characterform(SIDES &s, DTBASE text, DTYPE number) {
    const bool isleft = istype(s.ltype, text);
    // Without a dereference the operand is a whole text, and a text does not go together with a
    // number.
    if( (isleft ? s.target : s.source)->kind != NODE_DEREF ) return FORM::NONE;
    DTYPE &type = isleft ? s.ltype : s.rtype;
    type = DTYPESETPLAIN(type, DTYPEPLAIN(number));
    return FORM::VALUE;
}

// The order of the tests decides. Pairs of texts have to leave first, because further down a
// ZSTRING or WSTRING that is left over faces something that is no text and can only be a
// character. So a dereferenced ZSTRING set to an integer ends as VALUE with ltype DT_UBYTE, while
// a STRING set to an integer ends as NONE. Note that s may come back with a changed type.
static FORM formof(SIDES &s, bool noupcast = false) {
    if( isstring(s.ltype) && isstring(s.rtype) ) return FORM::STRING;
    const bool hascharacters = either(s, DT_ZSTRING) || either(s, DT_WSTRING);
    if( isstring(s.ltype) || isstring(s.rtype) ) return hascharacters ? FORM::TEXT : FORM::NONE;
    if( either(s, DT_STRUCT) ) return iscopied(s, noupcast) ? FORM::STRUCT : FORM::NONE;
    if( both(s, DT_WSTRING) ) return FORM::WSTRING;
    if( both(s, DT_ZSTRING) ) return FORM::TEXT;
    if( either(s, DT_WSTRING) && either(s, DT_ZSTRING) ) return FORM::WIDETEXT;
    if( either(s, DT_WSTRING) ) return characterform(s, DT_WSTRING, env.wchartype);
    return either(s, DT_ZSTRING) ? characterform(s, DT_ZSTRING, DT_UBYTE) : FORM::VALUE;
}

// ---- pointers and constness

namespace {
// A refusal need not carry an error: a float with a pointer is refused with ERR_NONE, and then
// checkptr posts nothing.
struct VERDICT {
    bool       isallowed;
    ERRMSGNUM  error = ERR_NONE;
    WARNMSGNUM warning = WARN_NONE;
};
}

// The target points to a structure derived from the one that the source points to.
static bool isdowncast(const SIDES &s) {
    return DTYPEBASE(s.ltype) == DT_STRUCT && DTYPEISPTR(s.rtype) && DTYPEBASE(s.rtype) == DT_STRUCT &&
           SYMBBASEDISTANCE(s.lsub, s.rsub) > 0;
}

// Posts no message of its own, so ASTCANASSIGN can ask without a trace; checkptr is the variant
// that reports. Constness comes first and holds for numbers too, then a pointer as target, then a
// pointer that goes into a number.
static VERDICT judge(const SIDES &s) {
    int match;
    if( !SYMBCHECKCONSTASSIGNTOPLEVEL(s.ltype, s.rtype, s.lsub, s.rsub, PARAMMODE_NONE, match) )
        return { false, ERR_INVALID_ASSIGNMENT_CONVERSION };
    if( DTYPEISPTR(s.ltype) ) {
        if( classof(s.rtype) == DTCLASS_FLOAT ) return { false };
        if( ASTCHECKPTRCOMPAT(s.ltype, s.lsub, PARAMMODE_BYVAL, s.source) ) return { true };
        if( isdowncast(s) ) return { false, ERR_INVALID_ASSIGNMENT_CONVERSION };
        // Where no conversion exists the verdict is still "allowed", without a warning.
        // ASTCANASSIGN and ASTCHECKASSIGNTOTYPE therefore ask ASTCANCONVERT themselves, and
        // plainassign fails when the conversion yields null.
        const bool isconverted = ASTCANCONVERT(s.ltype, s.lsub, s.source);
        return { true, ERR_NONE, isconverted ? WARN_SUSPICIOUS_POINTER_ASSIGNMENT : WARN_NONE };
    }
    if( !DTYPEISPTR(s.rtype) ) return { true };
    if( classof(s.ltype) == DTCLASS_FLOAT ) return { false };
    return { true, ERR_NONE, WARN_IMPLICIT_CONVERSION };
}

static bool checkptr(const SIDES &s) {
    const VERDICT verdict = judge(s);
    if( verdict.error != ERR_NONE ) ERRPOSTTOKEN(verdict.error);
    if( verdict.warning != WARN_NONE ) ERRWARNHERE(verdict.warning);
    return verdict.isallowed;
}

// Warns but never refuses. An ENUM with a float draws the warning; two different types that both
// count as integers do not.
static void checkenum(const SIDES &s) {
    if( !either(s, DT_ENUM) ) return;
    bool isinteger = classof(s.ltype) == DTCLASS_INTEGER && classof(s.rtype) == DTCLASS_INTEGER;
    if( DTYPEPLAIN(s.ltype) != DTYPEPLAIN(s.rtype) && !isinteger ) ERRWARNHERE(WARN_IMPLICIT_CONVERSION);
}

static bool differs(const SIDES &s) { return DTYPEPLAIN(s.ltype) != DTYPEPLAIN(s.rtype) || s.lsub != s.rsub; }

// ---- may it be assigned?

bool ASTCANASSIGN(ASTNODEREC *target, ASTNODEREC *source) {
    SIDES s(target, source);
    const FORM form = formof(s);
    if( form != FORM::VALUE ) return form != FORM::NONE;
    return judge(s).isallowed && (!differs(s) || ASTCANCONVERT(s.ltype, s.lsub, source));
}

// A local node plays the target, for callers that have only a type. As its kind is NODE_VAR, it is
// never taken for a call or for a dereferenced character: a ZSTRING type with a number as source
// gives NONE.
bool ASTCHECKASSIGNTOTYPE(DTYPE type, SYMBOLREC *subtype, ASTNODEREC *source, bool noupcast) {
    ASTNODEREC target = {};
    target.kind = NODE_VAR;
    target.type = type;
    target.subtype = subtype;
    SIDES s(&target, source);
    const FORM form = formof(s, noupcast);
    // STRUCT, TEXT and WIDETEXT are settled by the form alone; the other forms still go through
    // the checks of constness and pointers.
    if( form != FORM::VALUE && form != FORM::STRING && form != FORM::WSTRING ) return form != FORM::NONE;

    checkenum(s);
    if( !checkptr(s) ) return false;
    if( !differs(s) || form == FORM::STRING ) return true;
    if( source->kind == NODE_CONST && !ASTCREATECONV(s.ltype, s.lsub, source) ) return false;
    return ASTCANCONVERT(s.ltype, s.lsub, source);
}

bool ASTEXPRFITSTYPE(DTYPE type, SYMBOLREC *subtype, ASTNODEREC *expr) {
    return SYMBTYPEMATCHSCORE(type, subtype, PARAMMODE_BYREF, expr->type, expr->subtype) > 0;
}

// ---- structures

// The tree's calls are made, its value is dropped.
static ASTNODEREC *sideeffects(ASTNODEREC *expr) {
    ASTNODEREC *calls = ASTHASSIDEEFFECTCALL(expr) ? ASTSPILLTOTEMP(expr) : nullptr;
    ASTFREETREE(expr);
    return calls;
}

static ASTNODEREC *ASTCREATEUDTCOPY(ASTNODEREC *target, ASTNODEREC *source) {
    const SYMBOLREC *udt = target->subtype;
    // Read before the conversions are stripped, since the node beneath may carry another type with
    // another length.
    int64_t bytes = udt->length;
    target = ASTSTRIPNOOPCONV(target);
    source = ASTSTRIPNOOPCONV(source);
    // The target keeps its own virtual table.
    if( udt->stats & STAT_HASRTTI ) {
        // The structure is nothing but the pointer to its table, so no byte is left to copy. The
        // calls of both sides still run, the target's first, and a NOP stands for "nothing to do",
        // because null would mean failure.
        if( bytes == env.pointersize ) {
            ASTNODEREC *first = sideeffects(target);
            ASTNODEREC *calls = ASTCREATELINK(first, sideeffects(source));
            return calls ? calls : ASTCREATENOP();
        }
        target = ASTFIELDATOFFSET(target, env.pointersize, DT_BYTE, nullptr);
        source = ASTFIELDATOFFSET(source, env.pointersize, DT_BYTE, nullptr);
        // With 8-byte pointers, a structure of 24 bytes has 16 copied, from offset 8 on both
        // sides.
        bytes -= env.pointersize;
    }
    return ASTCREATEMEM(OP_MEMMOVE, target, source, bytes);
}

// ---- the plain form

// The x87 unit converts while it stores. That is too late for a value that a call in the target may change.
static bool storeconverts(const SIDES &s) {
    if( !(env.backendbits & BACKEND_X87) ) return false;
    bool isfloat = classof(s.ltype) == DTCLASS_FLOAT || classof(s.rtype) == DTCLASS_FLOAT;
    // A ULONGINT is left out because the x87 unit stores integers as signed: values from 2^63 up
    // would not fit.
    return isfloat && !istype(s.ltype, DT_ULONGINT) && !ASTHASSIDEEFFECTCALL(s.target);
}

static bool isboolbit(const ASTNODEREC *target) {
    return target->kind == NODE_FIELD && target->sym->var.bits > 0 && DTYPEPLAIN(target->sym->type) == DT_BOOLEAN;
}

// Works on its own copy of the sides. Null means that the pointer check or a conversion failed.
static ASTNODEREC *plainassign(SIDES s, unsigned options) {
    // What is not 0 is true. The bit is written as an integer, which would cut 0.5 to 0.
    if( isboolbit(s.target) && !DTYPEISPTR(s.rtype) ) {
        s.source = ASTCREATECONV(DT_BOOLEAN, nullptr, s.source);
        if( !s.source ) return nullptr;
        s.read();
    }
    if( !(options & ASSIGN_DONTCHKPTR) && !checkptr(s) ) return nullptr;
    // A constant is converted at once, even where the store could do it. Otherwise, on x87, a
    // DOUBLE that goes into an INTEGER stays a DOUBLE below the ASSIGN as long as the target has
    // no call with side effects.
    if( differs(s) && !isstring(s.rtype) && (s.source->kind == NODE_CONST || !storeconverts(s)) ) {
        s.source = ASTCREATECONV(s.ltype, s.lsub, s.source,
                                 options & ASSIGN_DONTCHKPTR ? unsigned(CONV_DONTCHKPTR) : 0u);
        if( !s.source ) return nullptr;
    }
    // The type comes from s, not from the target node: for a character it is the number that
    // characterform chose.
    ASTNODEREC *node = ASTALLOCNODE(NODE_ASSIGN, s.ltype, s.lsub);
    node->left = s.target;
    node->right = s.source;
    return node;
}

// Its registers hold more or fewer bytes than the structure has.
static bool returnsotherlength(const SYMBOLREC *proc, const SYMBOLREC *udt) {
    // If 3 bytes come back in a register of 4, a direct store would overwrite the byte behind the
    // target. DT_STRUCT as realtype means that no register type replaces the structure.
    return DTYPEPLAIN(proc->proc.realtype) != DT_STRUCT && DTYPEROWOF(proc->proc.realtype).size != udt->length;
}

// temp = call: target = the structure at its beginning
static ASTNODEREC *assignthroughtemp(const SIDES &s, ASTNODEREC *call) {
    const SYMBPROC &proc = call->sym->proc;
    SYMBOLREC      *temp = SYMBADDTEMPVAR(proc.realtype, proc.realsubtype);
    // Before the store is built, so that both of its sides have the same type.
    ASTSETNODETYPE(call, proc.realtype, proc.realsubtype);
    ASTNODEREC *store = ASTASSIGNSYMEXPR(temp, call, ASSIGN_ISINIT | ASSIGN_DONTCHKPTR);
    return ASTCREATELINK(store, ASTCREATEUDTCOPY(s.target, ASTCREATEVAR(temp, 0, DT_STRUCT, s.lsub)));
}

// Null stays null: the assignment is not possible.
static ASTNODEREC *behind(ASTNODEREC *before, ASTNODEREC *assign) {
    if( assign ) return ASTCREATELINK(before, assign);
    ASTFREETREE(before);
    return nullptr;
}

// Tries the cases from special to general: an initialiser is written straight into the target,
// what is no call is copied as a block, and a call is handled by the way it returns its structure.
static ASTNODEREC *assignudt(SIDES s, unsigned options) {
    if( s.lsub != s.rsub ) {
        s.source = ASTCREATECONV(s.ltype, s.lsub, s.source);
        if( !s.source ) return nullptr;
    }
    // A type with a constructor or destructor does not take this way; its initialiser goes on to
    // the copy below.
    if( s.source->kind == NODE_TYPEINI && !SYMBDTYPEHASCTOR(s.ltype, s.lsub) && !SYMBDTYPEHASDTOR(s.ltype, s.lsub) ) {
        s.target = ASTSTRIPNOOPCONV(s.target);
        return options & ASSIGN_ISINIT ? ASTTYPEINIEXPANDTO(s.target, s.source) : ASTTYPEINIASSIGNTO(s.target, s.source);
    }

    ASTNODEREC *call = ASTPEELNOOPCONV(s.source);
    if( call->kind != NODE_CALL ) return ASTCREATEUDTCOPY(s.target, s.source);
    // The result is not needed: call already points to the node that remains.
    ASTSTRIPNOOPCONV(s.source);
    if( SYMBPROCHASHIDDENRESULT(call->sym) ) return ASTCREATEUDTCOPY(s.target, ASTCALLWITHRESULTTEMP(call));
    if( returnsotherlength(call->sym, s.lsub) ) return assignthroughtemp(s, call);

    s.target = ASTSTRIPNOOPCONV(s.target);
    s.source = call;
    const SYMBPROC &proc = call->sym->proc;
    // Both sides now pose as the register type, so plainassign finds no difference and builds one
    // store. A structure of 8 bytes that returns as a 64-bit integer is assigned as that integer.
    ASTSETNODETYPE(s.target, proc.realtype, proc.realsubtype);
    ASTSETNODETYPE(s.source, proc.realtype, proc.realsubtype);
    s.read();
    return plainassign(s, options);
}

// ---- operators

static bool wantslet(const SIDES &s, unsigned options) {
    if( !istype(s.ltype, DT_STRUCT) ) return false;
    bool samestruct = istype(s.rtype, DT_STRUCT) && s.lsub == s.rsub;
    return !samestruct || (!(options & ASSIGN_ISINIT) && SYMBSTRUCTHASCOPYLET(s.lsub));
}

static ASTNODEREC *calllet(SYMBOLREC *let, const SIDES &s, unsigned options) {
    ASTNODEREC *construction = nullptr;
    // LET works on an object that exists, so a new one is first built by its default constructor
    // or, lacking that, cleared. The target is used twice, hence the copy of its tree.
    if( options & ASSIGN_ISINIT ) {
        ASTNODEREC *place = ASTCOPYTREE(s.target);
        construction = SYMBHASDEFCTOR(s.lsub) ? ASTCALLDEFCTOR(s.lsub, place)
                                              : ASTCREATEMEM(OP_MEMCLEAR, place, ASTCREATECONSTINT(s.lsub->length));
    }
    // The program's own operator gets the object itself.
    ASTNODEREC *target = s.target, *source = s.source;
    ASTNODEREC *before = let->attrib & ATTR_GENERATED ? ASTCALLTARGETFIRST(target, source) : nullptr;
    // The tree runs the construction, then what was taken out of the target, then the operator. If
    // the call cannot be built, behind frees the first two.
    return behind(ASTCREATELINK(construction, before), ASTCALLWITHARGS(let, target, source));
}

// True when an operator or an error about one settled the assignment; else a CAST may have changed the source.
static bool tryoperators(SIDES &s, unsigned options, ASTNODEREC *&result) {
    result = nullptr;
    if( wantslet(s, options) ) {
        ERRMSGNUM error = ERR_NONE;
        if( SYMBOLREC *let = SYMBLOOKUPSELFBINOPOVERLOAD(OP_LET, s.target, s.source, error) ) {
            result = calllet(let, s, options);
            return true;
        }
        // A missing LET alone is no error: the search goes on with a CAST of the source. With an
        // error, true and a null result end the assignment.
        if( error != ERR_NONE ) return true;
    }
    ASTNODEREC *cast;
    if( ASTCASTOVERLOADCALL(s.ltype, s.lsub, s.source, 0, cast) ) {
        if( !cast ) return true;
        s.source = cast;
        s.read();
    }
    return false;
}

// ---- the assignment

ASTNODEREC *ASTCREATEASSIGN(ASTNODEREC *target, ASTNODEREC *source, unsigned options) {
    if( !target || !source ) return nullptr;
    SIDES s(target, source);
    if( !(options & ASSIGN_DONTCHKOPOVL) ) {
        ASTNODEREC *result;
        if( tryoperators(s, options, result) ) return result;
    }

    if( SYMBISSTRING(s.ltype) && !istype(s.ltype, DT_WSTRING) ) {
        s.source = ASTNARROWTEXT(s.source);
        // Behind a pointer there may be room for the text up to its first zero and no byte more.
        if( RTLSTRSIZEARG(s.target) == 0 ) RTLCUTATZERO(s.source);
        s.read();
    }

    const bool isinit = options & ASSIGN_ISINIT;
    const FORM form = formof(s);
    ASTNODEREC *before = nullptr;
    if( form == FORM::STRUCT ) before = ASTCALLTARGETFIRST(s.target, s.source);
    else if( isanytext(form) ) s.source = ASTKEEPRETURNED(s.source, s.target);
    // The calls above may have replaced a side. VALUE has had no such change, and reading again
    // would turn the number back into a ZSTRING or WSTRING.
    if( form != FORM::VALUE ) s.read();  // there, a character counts as its number
    switch( form ) {
    case FORM::NONE:     return nullptr;
    case FORM::STRUCT:   return behind(before, assignudt(s, options));
    // An initialisation calls the runtime here, with its flag set; an assignment to an existing
    // STRING stays an ASSIGN node. WSTRING is split the same way.
    case FORM::STRING:   return isinit ? RTLCALLSTRASSIGN(s.target, s.source, true) : plainassign(s, options);
    case FORM::TEXT:     return RTLCALLSTRASSIGN(s.target, s.source, isinit && !both(s, DT_ZSTRING));
    case FORM::WSTRING:  return isinit ? RTLCALLWSTRASSIGN(s.target, s.source, true) : plainassign(s, options);
    case FORM::WIDETEXT: return RTLCALLWSTRASSIGN(s.target, s.source, isinit);
    case FORM::VALUE:    break;
    }
    if( !(options & ASSIGN_DONTCHKPTR) ) checkenum(s);
    return plainassign(s, options);
}

VREGREC *ASTLOADASSIGN(ASTNODEREC *node) {
    if( !node->left || !node->right ) return nullptr;
    // The conversion learns the type of the place it is stored to, which has to happen before it
    // is lowered.
    if( node->right->kind == NODE_CONV ) ASTCONVSETSTORETYPE(node->right, node->left->type, false);
    // The source is lowered before the target. Both are lowered even when nothing is emitted; only
    // the store depends on ast.emitting.
    VREGREC *source = ASTLOWERFIRST(node->right, node->left);
    VREGREC *target = ASTLOWERNODE(node->left);
    if( ast.emitting ) ir.EMITSTORE(target, source);
    return target;
}
