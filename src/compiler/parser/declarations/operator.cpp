// What OPERATOR and PROPERTY add to a procedure's header: the operator in place of a name, and which
// parameters and results it may have.

#include "parser/declarations/operator.h"

#include "ast/ast.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "parser/declarations/header-clause.h"
#include "parser/declarations/param.h"
#include "parser/statements/assign.h"
#include "symbols/proc.h"

// Checks what is special to operators and properties, in two steps around the parameter list.
// HOPERATORNAME picks the operator before the parameters are known; HOPERATORRESULT runs behind
// them, settles whether it is the unary or the binary form, reads the result and compares both
// with the rules for that operator. Those rules hang on the flags and the node kind in
// ASTOPINFOTB, so header.op must always be a valid row. A broken rule refuses an operator, whereas
// a property is reported and kept.
static void error(ERRMSGNUM number) { ERRPOSTTOKEN(number, true); }

// ---- the operator

static bool ismemberop(OPCODE op) { return ASTOPINFOTB[op].flags & OPF_MEMBER; }
// Relies on the allocation operators being neighbours in OPCODE, from OP_NEWSELF to OP_DELVECSELF.
static bool isallocation(OPCODE op) { return op >= OP_NEWSELF && op <= OP_DELVECSELF; }

// ANDALSO and ORELSE may leave out an operand: no procedure can do that.
static bool cannotbedeclared(OPCODE op) {
    return op == OP_NONE || op == OP_ANDALSO || op == OP_ORELSE || op == OP_ANDALSOSELF || op == OP_ORELSESELF;
}

void HOPERATORNAME(PROCHEADER &header) {
    OPCODE op = HTOKENTOOPCODE(true);
    if( cannotbedeclared(op) ) {
        ERRPOSTTOKEN(ERR_EXPECTED_OPERATOR);
        // After the error the header goes on as an ordinary binary operator, so that the later
        // lookups by operator find a row that anyone may declare.
        op = OP_ADD;
    } else if( ismemberop(op) && !header.ismember() ) {
        error(ERR_OPERATOR_MUST_BE_MEMBER);
        op = OP_ADD;
    } else if( !ismemberop(op) && header.ismember() ) {
        ERRPOSTTOKEN(ERR_OPERATOR_CANNOT_BE_MEMBER, false, " (TODO)");
    }
    header.op = op;
    if( isallocation(op) ) {
        HREFUSEATTRIB(header.pattribs, PATTR_VIRTUAL | PATTR_ABSTRACT, ERR_STATIC_OPERATOR_CANNOT_BE_VIRTUAL);
        HREFUSEATTRIB(header.attribs, ATTR_CONST, ERR_STATIC_OPERATOR_CANNOT_BE_CONST);
        // NEW runs before there is an object and DELETE gets a bare pointer, so these are static
        // even when the word is not written. The method bit that checkparent may have set has to
        // go, or a THIS would be counted.
        header.attribs |= ATTR_STATIC;
        header.pattribs &= ~unsigned(PATTR_METHOD);
    } else if( header.ismember() ) {
        HREFUSEATTRIB(header.attribs, ATTR_STATIC, ERR_OPERATOR_CANNOT_BE_STATIC);
        // Set for definitions too, which checkparent leaves without it. checksignature subtracts
        // THIS by this bit.
        header.pattribs |= PATTR_METHOD;
    }
}

// ---- its parameters

namespace {
// Both ends are included, and THIS is not counted.
struct ARITY { int least, most; };
}

static ARITY arity(OPCODE op) {
    bool ismember = ismemberop(op);
    switch( ASTOPINFOTB[op].kind ) {
    case NODE_ASSIGN: return { 1, 1 };
    // In a member the object itself is the left operand, so only the right one is written.
    case NODE_BOP:    return ismember ? ARITY{ 1, 1 } : ARITY{ 2, 2 };
    case NODE_UOP:    return { 1, 1 };
    case NODE_ADDROF: return ismember ? ARITY{ 0, 0 } : ARITY{ 1, 1 };
    case NODE_CONV:   return { 0, 0 };
    case NODE_MEM:    return { 1, 1 };
    case NODE_COMP:
        if( !ismember ) return { 2, 2 };
        // The loop operators are the members among the comparisons: NEXT takes one or two values,
        // FOR and STEP none or one.
        return op == OP_NEXT ? ARITY{ 1, 2 } : ARITY{ 0, 1 };
    default:          return ismember ? ARITY{ 1, 1 } : ARITY{ 2, 2 };
    }
}

// An enumeration counts as a type of the user's, just like a structure.
static bool istypedbyuser(const SYMBOLREC *param) {
    DTYPE type = DTYPEPLAIN(param->type);
    return type == DT_STRUCT || type == DT_ENUM;
}

namespace {
struct OPERATORCHECK {
    SYMBOLREC *proc;

    // Always returns false, so that a check can be written as "condition || fail(...)".
    bool fail(int number, ERRMSGNUM error) const {
        HPARAMERROR(proc, number, error);
        return false;
    }
    bool required(const SYMBOLREC *param, int number) const {
        if( param->param.mode == PARAMMODE_VARARG ) return fail(number, ERR_VARARG_NOT_ALLOWED_IN_OVERLOADED);
        // An operand is always written in an expression, so a default could never be used.
        return !param->param.defval || fail(number, ERR_PARAMETER_CANNOT_BE_OPTIONAL);
    }
};
}

static bool checkoperands(const OPERATORCHECK &check, const SYMBOLREC *first) {
    const SYMBOLREC *second = first->next;
    if( !second ) return true;
    if( !check.required(second, 2) ) return false;
    // One such operand is enough: (INTEGER, T) passes, while (INTEGER, INTEGER) would redefine
    // what the language does with numbers.
    return istypedbyuser(first) || istypedbyuser(second) || check.fail(2, ERR_AT_LEAST_ONE_PARAMETER_MUST_BE_UDT);
}

static bool checkallocation(const OPERATORCHECK &check, OPCODE op, const SYMBOLREC *param) {
    if( op == OP_DELSELF || op == OP_DELVECSELF )
        return DTYPEISPTR(param->type) || check.fail(1, ERR_PARAMETER_MUST_BE_A_POINTER);
    const DTYPE type = param->type;
    // Pointers and characters are excluded by name, before the class of the type is asked for.
    const bool  isinteger = !DTYPEISPTR(type) && !DTYPEISCHARS(type) && DTYPEROWOF(type).cls == DTCLASS_INTEGER;
    return isinteger || check.fail(1, ERR_PARAMETER_MUST_BE_AN_INTEGER);
}

// FOR, STEP and NEXT take values of the type that they belong to.
static bool checkloop(const OPERATORCHECK &check, const SYMBOLREC *parent, const SYMBOLREC *self) {
    // self is THIS, so the value that was written is the one behind it. FOR and STEP may have
    // none.
    const SYMBOLREC *param = self->next;
    if( !param ) return true;
    if( !check.required(param, 1) ) return false;
    return (DTYPEISUDT(param->type) && param->subtype == parent)
           || check.fail(1, ERR_PARAMETER_MUST_BE_SAME_AS_PARENT_TYPE);
}

static bool checkparams(const PROCHEADER &header) {
    const OPERATORCHECK check{ header.proc };
    const SYMBOLREC *first = header.proc->proc.params.head;
    if( !first ) return true;
    // For a method this is THIS, which passes; the operands behind it are looked at by the checks
    // below.
    if( !check.required(first, 1) ) return false;
    switch( ASTOPINFOTB[header.op].kind ) {
    case NODE_BOP:
        return checkoperands(check, first);
    case NODE_UOP: case NODE_CONV: case NODE_ADDROF:
        return istypedbyuser(first) || check.fail(1, ERR_AT_LEAST_ONE_PARAMETER_MUST_BE_UDT);
    case NODE_MEM:
        return checkallocation(check, header.op, first);
    case NODE_COMP:
        if( ismemberop(header.op) ) return checkloop(check, header.parent, first);
        return checkoperands(check, first);
    default:
        return true;
    }
}

// ---- its result

static bool resultallowed(OPCODE op, DTYPE type) {
    const OPINFOROW &row = ASTOPINFOTB[op];
    // DT_ANY is what the header starts with, and it stays so because HOPERATORRESULT reads no
    // result for these.
    if( row.flags & OPF_NORESULT ) return type == DT_ANY;
    switch( op ) {
    case OP_ADDROF: case OP_NEWSELF: case OP_NEWVECSELF: return DTYPEISPTR(type);
    case OP_FLDDEREF: return DTYPEISUDT(type);
    case OP_NEXT:     return DTYPEPLAIN(type) == DT_INTEGER;
    case OP_CAST: case OP_DEREF: case OP_PTRINDEX: return type != DT_ANY;
    // Binary, unary and comparison operators are used for their value and must have a type; the
    // remaining kinds may do without.
    default:          return (row.kind != NODE_BOP && row.kind != NODE_UOP && row.kind != NODE_COMP) || type != DT_ANY;
    }
}

static bool checkresult(const PROCHEADER &header) {
    // Converting a type to itself is refused even though OP_CAST allows nearly any result. A null
    // subtype is no match, whatever the parent is.
    bool istoparent = header.op == OP_CAST && header.result.subtype && header.result.subtype == header.parent;
    if( !istoparent && resultallowed(header.op, header.result.type) ) return true;
    error(istoparent ? ERR_PARAMETER_AND_RESULT_OF_SAME_TYPE : ERR_INVALID_OPERATOR_RESULT_TYPE);
    return false;
}

static bool checksignature(const PROCHEADER &header) {
    // A member "+=" with one operand has a paramcount of 2, which leaves 1 and fits { 1, 1 }.
    int count = header.proc->proc.paramcount - (header.pattribs & PATTR_METHOD ? 1 : 0);
    ARITY wanted = arity(header.op);
    if( count < wanted.least || count > wanted.most ) {
        error(ERR_ARGUMENT_COUNT_MISMATCH);
        return false;
    }
    return checkparams(header) && checkresult(header);
}

// The token alone gives the binary operator. With a single parameter "-" is OP_NEG, "+" is OP_PLUS
// and "*" is OP_DEREF; others have one form only.
static OPCODE unaryform(OPCODE op) {
    switch( op ) {
    case OP_SUB: return OP_NEG;
    case OP_ADD: return OP_PLUS;
    case OP_MUL: return OP_DEREF;
    default:     return op;
    }
}

// Passing such a parameter by value would need a copy, which is made by the very procedure being
// declared, without end.
bool HISCLONEBYVAL(const PROCHEADER &header) {
    const SYMBOLREC *param = header.proc->proc.params.head;
    if( param && header.pattribs & PATTR_METHOD ) param = param->next;
    if( !param || param->param.mode != PARAMMODE_BYVAL || !DTYPEISUDT(param->type) || param->subtype != header.parent )
        return false;
    // Further parameters matter only if they must be given: (BYVAL a AS T, n AS INTEGER = 0) can
    // be called with one value and counts as cloning, but without the default it does not.
    for( param = param->next; param; param = param->next )
        if( !param->param.defval ) return false;
    return true;
}

static void storeresult(const PROCHEADER &header) {
    header.proc->type = header.result.type;
    header.proc->subtype = header.result.subtype;
}

static void readresult(PROCHEADER &header) {
    CPROCBYREFRESULT(header.pattribs, true);
    if( LEXTOKENID() == KW_AS ) {
        header.result = CPROCRESULTTYPE(header.pattribs, header.proc, header.isproto());
        return;
    }
    ERRPOSTTOKEN(ERR_EXPECTED_EXPLICIT_RESULT_TYPE);
    // An assumed type lets the remaining checks run after the error.
    header.result.type = DT_INTEGER;
}

bool HOPERATORRESULT(PROCHEADER &header) {
    // This comes first because the flags, the result and the arity are all looked up by the final
    // operator. THIS is counted, so a member with one operand has 2 and is left alone.
    if( header.proc->proc.paramcount == 1 ) header.op = unaryform(header.op);
    if( !(ASTOPINFOTB[header.op].flags & OPF_NORESULT) ) readresult(header);
    storeresult(header);
    // readprocname stored the operator before its parameters were known; the unary form replaces
    // it.
    SYMBPROCEXTRA(header.proc)->op = header.op;
    if( header.op == OP_LET && HISCLONEBYVAL(header) ) {
        error(ERR_CLONING_OPERATORS_CANNOT_TAKE_BYVAL);
        return false;
    }
    return checksignature(header);
}

// ---- properties

// With THIS and, when it is set, the value
static constexpr int GETTER_PARAMS = 1, SETTER_PARAMS = 2;

static void checkproperty(const PROCHEADER &header) {
    int count = header.proc->proc.paramcount, least = header.isgetter ? GETTER_PARAMS : SETTER_PARAMS;
    // Each may have one parameter more, as for an index: 1 or 2 for a getter, 2 or 3 for a setter,
    // with THIS included.
    if( count != least && count != least + 1 )
        error(header.isgetter ? ERR_PROPERTY_GET_PARAMETERS : ERR_PROPERTY_SET_PARAMETERS);
    int number = 1;
    for( const SYMBOLREC *param = header.proc->proc.params.head; param; param = param->next, number++ )
        if( param->param.defval ) HPARAMERROR(header.proc, number, ERR_PARAMETER_CANNOT_BE_OPTIONAL);
}

void HPROPERTYRESULT(PROCHEADER &header) {
    CPROCBYREFRESULT(header.pattribs, true);
    // The AS is all that tells the two apart: without a result type it is a setter, and its result
    // stays DT_ANY.
    header.isgetter = LEXTOKENID() == KW_AS;
    if( header.isgetter ) {
        header.result = CPROCRESULTTYPE(header.pattribs, header.proc, header.isproto());
    } else if( header.pattribs & PATTR_RETURNBYREF ) {
        ERRPOSTTOKEN(ERR_EXPECTED_EXPLICIT_RESULT_TYPE);
        // A setter returns nothing that could be a reference, so the bit is removed once it is
        // reported.
        header.pattribs &= ~unsigned(PATTR_RETURNBYREF);
    }
    storeresult(header);
    checkproperty(header);
}
