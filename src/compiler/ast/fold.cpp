// Unary operations, and the folding of operations on constants.
//
// Integers are folded in 64 bits and then brought to the result's type, so a program sees the same value
// as with variables. Nothing here may depend on what C++ leaves undefined: sums wrap, counts are masked.

#include "ast/fold.h"

#include "ast/bop.h"
#include "ast/build.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/optimiser/opt.h"
#include "ast/tree.h"
#include "backend/ir.h"
#include "core/env.h"
#include "core/error.h"
#include "runtime-calls/system.h"
#include "symbols/member.h"
#include "symbols/overload.h"
#include "symbols/type.h"

#include <cmath>
#include <utility>

// Builds and lowers unary operations, and works out at compile time what constants decide.
// ASTCREATEUOP tries an overloaded operator first, then makes the operand a number, rewrites what
// needs no operation, folds constants, and leaves the rest as a node or a library call; ASTLOADUOP
// later emits such a node. ASTFOLDBOP takes a binary operation with settled types and either folds
// it into its left node or moves a constant to the right and simplifies. Both change or free nodes
// they are given, so a caller must go on with the result, not with the old operands.
static DTCLASS classof(const ASTNODEREC *node) { return DTYPEROWOF(node->type).cls; }
// True has all bits set, so the bitwise NOT of one truth value gives the other.
static int64_t truth(bool value) { return value ? -1 : 0; }

static int ASTINTSIGN(int64_t value) { return (value > 0) - (value < 0); }

int ASTNORMALRANK(DTYPE type) { return DTYPETB[DTYPEROWOF(type).remap].rank; }

// A comparison becomes its opposite. With floating-point operands that is a flag, so that a NaN takes the other way.
static void ASTNEGATECOMPARISON(ASTNODEREC *bop) {
    // For a NaN both a < b and a >= b are false, so swapping the operator would not negate. The
    // flag is toggled, not set: a second NOT restores the first comparison.
    if( classof(bop->left) == DTCLASS_FLOAT && COREOPTIONGET(OPT_FP_MODE) == FPMODE_PRECISE )
        bop->op.options ^= BOP_INVERSE;
    else bop->op.op = ASTINVERTRELOP(bop->op.op);
}

static ASTNODEREC *ASTCONSTFOLDEDTOTYPE(DTYPE type, SYMBOLREC *subtype, ASTNODEREC *constant) {
    HIDEWARNINGS quiet;
    // The folded value may have outgrown the operand's type, so the constant counts as 64 bits
    // wide until the conversion. LONG 2147483647 + 1 is 2147483648 at this point and becomes
    // -2147483648 as a LONG.
    constant->type = DTYPEROWOF(constant->type).issigned ? DT_LONGINT : DT_ULONGINT;
    constant->subtype = nullptr;
    return ASTCREATECONV(type, subtype, constant, CONV_DONTCHKPTR);
}

// Where the last digit of an operand can decide, .1 + .2 is the .3 that a SINGLE holds. Other operations keep all
// digits, for a DOUBLE that takes 4 * ATN(1.0) in the classic dialect.
static double realoperand(OPCODE op, const ASTNODEREC *constant) {
    switch( op ) {
    case OP_ANDALSO: case OP_ORELSE: case OP_SGN: case OP_FLOOR: case OP_FIX: case OP_FRAC:
        // FIX of a SINGLE written as 0.99999999999 must see the 1 that the variable would hold,
        // and not give 0.
        return ASTCONSTGETSTORED(constant);
    default:
        return ASTISRELOP(op) ? ASTCONSTGETSTORED(constant) : ASTCONSTGETFLT(constant);
    }
}

// ---- two constants

static void foldfloats(OPCODE op, ASTNODEREC *left, const ASTNODEREC *right) {
    // Both operands are read before the switch, because the outcome overwrites the left constant.
    const double a = realoperand(op, left), b = realoperand(op, right);
    CONSTVAL &value = left->value;
    switch( op ) {
    case OP_ADD:     value.f = a + b; break;
    case OP_SUB:     value.f = a - b; break;
    case OP_MUL:     value.f = a * b; break;
    case OP_DIV:     value.f = a / b; break;
    case OP_POW:     value.f = std::pow(a, b); break;
    case OP_ATAN2:   value.f = std::atan2(a, b); break;
    // Comparisons leave an integer in a node that still has a floating-point type; ASTFOLDBOP sets
    // the result's type afterwards.
    case OP_EQ:      value.i = truth(a == b); break;
    case OP_NE:      value.i = truth(a != b); break;
    case OP_GT:      value.i = truth(a > b); break;
    case OP_LT:      value.i = truth(a < b); break;
    case OP_GE:      value.i = truth(a >= b); break;
    case OP_LE:      value.i = truth(a <= b); break;
    case OP_ANDALSO: value.i = truth(a != 0.0 && b != 0.0); break;
    case OP_ORELSE:  value.i = truth(a != 0.0 || b != 0.0); break;
    default: break;
    }
}

// Works on truth alone, so a 1 and a -1 count as equal. An operator that is not listed yields the
// left value as it was.
static int64_t foldbooleans(OPCODE op, bool a, bool b, int64_t unchanged) {
    switch( op ) {
    case OP_AND: case OP_ANDALSO: return truth(a && b);
    case OP_OR:  case OP_ORELSE:  return truth(a || b);
    case OP_XOR: case OP_NE:      return truth(a != b);
    case OP_EQV: case OP_EQ:      return truth(a == b);
    case OP_IMP:                  return truth(!a || b);
    default:                      return unchanged;
    }
}

// "\" and MOD; the one quotient that does not fit counts as 0.
static int64_t folddivision(OPCODE op, const DTYPEROW &row, int64_t a, int64_t b) {
    // C++ leaves a division by zero undefined. The 0 lets the compiler go on after the error.
    if( b == 0 ) {
        ERRPOSTTOKEN(ERR_DIVISION_BY_ZERO);
        return 0;
    }
    if( !row.issigned ) return int64_t(op == OP_MOD ? uint64_t(a) % uint64_t(b) : uint64_t(a) / uint64_t(b));
    if( b == -1 && ((row.size == 8 && a == INT64_MIN) || (row.size == 4 && a == INT32_MIN)) ) {
        if( !ast.hidewarnings ) ERRWARNHERE(WARN_OVERFLOW_IN_CONSTANT_CONVERSION);
        return 0;
    }
    // Negating as unsigned wraps, so the last line does not meet a divisor of -1 whatever the
    // value on the left.
    if( b == -1 ) return op == OP_MOD ? 0 : int64_t(-uint64_t(a));
    return op == OP_MOD ? a % b : a / b;
}

static int64_t foldintegers(OPCODE op, const DTYPEROW &row, int64_t a, int64_t b) {
    // Sums, differences and products have the same low 64 bits signed or unsigned, but only the
    // unsigned ones may overflow in C++.
    uint64_t ua = uint64_t(a), ub = uint64_t(b);
    // C++ defines no shift of 64 bits by 64 or more; a count of 65 shifts by 1.
    unsigned count = ub & 63;
    // The row is that of the left operand and decides for both. -1 is less than 1 when signed, but
    // as unsigned it is the largest value. The four ordered comparisons below derive from this
    // one.
    bool less = row.issigned ? a < b : ua < ub;
    switch( op ) {
    case OP_ADD:    return int64_t(ua + ub);
    case OP_SUB:    return int64_t(ua - ub);
    case OP_MUL:    return int64_t(ua * ub);
    case OP_INTDIV:
    case OP_MOD:    return folddivision(op, row, a, b);
    case OP_SHL:    return int64_t(ua << count);
    // A signed value keeps its sign, so -8 SHR 1 is -4; an unsigned one is filled with zeros.
    case OP_SHR:    return row.issigned ? a >> count : int64_t(ua >> count);
    case OP_AND:    return a & b;
    case OP_OR:     return a | b;
    case OP_XOR:    return a ^ b;
    case OP_EQV:    return ~(a ^ b);
    case OP_IMP:    return ~a | b;
    case OP_EQ:     return truth(a == b);
    case OP_NE:     return truth(a != b);
    case OP_LT:     return truth(less);
    case OP_GE:     return truth(!less);
    case OP_GT:     return truth(!less && a != b);
    case OP_LE:     return truth(less || a == b);
    case OP_ANDALSO: return truth(a && b);
    case OP_ORELSE:  return truth(a || b);
    default:        return a;
    }
}

static ASTNODEREC *ASTFOLDBOPCONST(OPCODE op, DTYPE type, SYMBOLREC *subtype, ASTNODEREC *left, ASTNODEREC *right) {
    if( classof(left) == DTCLASS_FLOAT ) {
        foldfloats(op, left, right);
        return left;
    }
    // One BOOLEAN operand is enough to go by truth. The outcome needs no cut to a type, since it
    // is -1 or 0 for the operators that foldbooleans knows.
    if( DTYPEPLAIN(left->type) == DT_BOOLEAN || DTYPEPLAIN(right->type) == DT_BOOLEAN ) {
        left->value.i = foldbooleans(op, left->value.i != 0, !ASTCONSTISZERO(right), left->value.i);
        return left;
    }
    left->value.i = foldintegers(op, DTYPEROWOF(left->type), left->value.i, ASTCONSTGETINT(right));
    return ASTCONSTFOLDEDTOTYPE(type, subtype, left);
}

// ---- one constant

// Constants go to the right. False: the operation is refused.
static bool constanttoright(BINOP &bop) {
    // Comparisons are mirrored, not negated: 5 < x becomes x > 5, while = and <> stay as they are.
    switch( bop.op ) {
    case OP_ADD: case OP_MUL: case OP_AND: case OP_OR: case OP_XOR: case OP_EQV: case OP_EQ: case OP_NE: break;
    case OP_GE: bop.op = OP_LE; break;
    case OP_LE: bop.op = OP_GE; break;
    case OP_GT: bop.op = OP_LT; break;
    case OP_LT: bop.op = OP_GT; break;
    case OP_SUB: {  // c - x = (-x) + c
        // The negation is not in the source, so a warning about it would puzzle the programmer. 5
        // - x becomes (-x) + 5.
        HIDEWARNINGS quiet;
        ASTNODEREC *negated = ASTCREATEUOP(OP_NEG, bop.right.node);
        if( !negated ) return false;
        bop.right.node = negated;
        bop.op = OP_ADD;
        break;
    }
    // Divisions, shifts and powers cannot change sides; the constant stays on the left and the
    // operation is built as it stands.
    default: return true;
    }
    std::swap(bop.left, bop.right);
    return true;
}

// @x + c is an address by itself.
static bool addtoaddress(ASTNODEREC *address, int64_t bytes) {
    // The offset is changed in place, so after true the caller must not add the constant again.
    // False means that the addition remains to be done.
    if( address->kind == NODE_OFFSET ) {
        address->var.ofs += bytes;
        return true;
    }
    return address->kind == NODE_ADDROF && ASTADDCONSTOFFSET(address->left, bytes);
}

static bool readsmemory(const ASTNODEREC *node) {
    return node->kind == NODE_VAR || node->kind == NODE_IDX || node->kind == NODE_FIELD || node->kind == NODE_DEREF;
}

// x ^ 2 = x * x
static void squaretoproduct(BINOP &bop) {
    ASTNODEREC *base = bop.left.node;
    if( ASTCONSTGETFLT(bop.right.node) != 2.0 ) return;
    // The base will be read twice, so it must be a plain memory operand, possibly under a
    // conversion. A call within it, say in an index, would otherwise run twice.
    if( !readsmemory(base->kind == NODE_CONV ? base->left : base) || ASTHASSIDEEFFECTCALL(base) ) return;
    if( DTYPEPLAIN(base->type) != DT_DOUBLE ) base = ASTCREATECONV(DT_DOUBLE, nullptr, base);
    ASTFREENODE(bop.right.node);
    bop.left = { base, DT_DOUBLE, DTCLASS_FLOAT };
    // Each operand needs a tree of its own, as nodes are changed and freed along with their
    // parent.
    bop.right = { ASTCOPYTREE(base), DT_DOUBLE, DTCLASS_FLOAT };
    bop.op = OP_MUL;
    bop.result = { DT_DOUBLE };
}

// The constant stands on the right. True when only the left operand is left of the operation.
static bool foldrightconstant(BINOP &bop) {
    ASTNODEREC *left = bop.left.node, *constant = bop.right.node;
    bool integers = bop.left.cls == DTCLASS_INTEGER && bop.right.cls == DTCLASS_INTEGER;
    switch( bop.op ) {
    // A comparison already yields -1 or 0, so (a < b) <> 0 is a < b itself.
    case OP_NE: return integers && constant->value.i == 0 && ASTISRELATIONALBOP(left);
    case OP_EQ:
        if( !integers || constant->value.i != 0 || !ASTISRELATIONALBOP(left) ) return false;
        // (a < b) = 0 asks for the opposite, so the inner comparison is negated and the outer one
        // disappears.
        ASTNEGATECOMPARISON(left);
        return true;
    case OP_ADD: return integers && addtoaddress(left, constant->value.i);
    case OP_SUB: {
        // The negation is unsigned so that the smallest 64-bit integer wraps instead of
        // overflowing.
        if( integers && addtoaddress(left, int64_t(-uint64_t(constant->value.i))) ) return true;
        HIDEWARNINGS quiet;
        // x - 5 goes on as x + -5, which leaves one form for constants that are added or
        // subtracted.
        bop.right.node = ASTCREATEUOP(OP_NEG, constant);
        bop.op = OP_ADD;
        return false;
    }
    case OP_INTDIV:
    case OP_MOD:
        if( ASTCONSTISZERO(constant) ) ERRPOSTTOKEN(ERR_DIVISION_BY_ZERO);
        // The error is reported, yet the operation is still built.
        return false;
    case OP_POW: squaretoproduct(bop); return false;
    default: return false;
    }
}

bool ASTFOLDBOP(BINOP &bop, ASTNODEREC *&result) {
    result = nullptr;
    bool isleftconst = bop.left.node->kind == NODE_CONST, isrightconst = bop.right.node->kind == NODE_CONST;
    if( isleftconst && isrightconst ) {
        ASTNODEREC *right = bop.right.node;
        // The left node becomes the result and the right one is freed below. The type is set here
        // because floating-point and BOOLEAN folds return the node with its operand's type.
        result = ASTFOLDBOPCONST(bop.op, bop.result.type, bop.result.subtype, bop.left.node, right);
        result->type = bop.result.type;
        result->subtype = bop.result.subtype;
        ASTFREENODE(right);
        return true;
    }
    // True with a null result tells the caller that the negation of x was refused.
    if( isleftconst && !constanttoright(bop) ) return true;
    // The operands may have changed sides, so the node is asked again instead of isrightconst.
    if( bop.right.node->kind != NODE_CONST || !foldrightconstant(bop) ) return false;
    ASTFREENODE(bop.right.node);
    result = bop.left.node;
    return true;
}

// ---- unary operations

static double foldfloat(OPCODE op, double v) {
    switch( op ) {
    case OP_NEG:   return -v;
    case OP_ABS:   return std::fabs(v);
    case OP_SGN:   return (v > 0.0) - (v < 0.0);
    case OP_SIN:   return std::sin(v);
    case OP_ASIN:  return std::asin(v);
    case OP_COS:   return std::cos(v);
    case OP_ACOS:  return std::acos(v);
    case OP_TAN:   return std::tan(v);
    case OP_ATAN:  return std::atan(v);
    case OP_SQRT:  return std::sqrt(v);
    case OP_LOG:   return std::log(v);
    case OP_EXP:   return std::exp(v);
    case OP_FLOOR: return std::floor(v);
    // FIX cuts towards zero and FLOOR goes down: -2.5 gives -2 and -3, and FRAC gives -0.5.
    case OP_FIX:   return std::trunc(v);
    case OP_FRAC:  return v - std::trunc(v);
    default:       return v;
    }
}

static int64_t foldinteger(OPCODE op, bool is64bit, int64_t value) {
    // Narrower operands are taken as 32 bits with sign. A ULONG 4294967295 counts as -1 here, so
    // its negation is 1, as in 32-bit arithmetic.
    int64_t v = is64bit ? value : int32_t(value);
    // The smallest 64-bit integer has no positive counterpart and stays itself, for NEG and ABS
    // alike.
    int64_t negated = int64_t(-uint64_t(v));
    switch( op ) {
    case OP_NOT: return ~v;
    case OP_NEG: return negated;
    case OP_ABS: return v < 0 ? negated : v;
    case OP_SGN: return ASTINTSIGN(v);
    default:     return value;
    }
}

ASTNODEREC *ASTFOLDUOPCONST(OPCODE op, DTYPE type, SYMBOLREC *subtype, ASTNODEREC *constant) {
    const DTYPEROW &row = DTYPEROWOF(constant->type);
    if( row.cls == DTCLASS_FLOAT ) {
        constant->value.f = foldfloat(op, realoperand(op, constant));
        return constant;
    }
    constant->value.i = foldinteger(op, row.size == 8, constant->value.i);
    return ASTCONSTFOLDEDTOTYPE(type, subtype, constant);
}

// The operand as a number; null when the operator does not take it.
static ASTNODEREC *numericoperand(OPCODE op, ASTNODEREC *x) {
    if( classof(x) == DTCLASS_STRING ) return nullptr;
    switch( DTYPEROWINDEX(x->type) ) {
    case DT_ZSTRING:
    case DT_WSTRING:
        // Text behind a dereference counts as its character, retyped to that character's number;
        // other text is refused.
        if( x->kind != NODE_DEREF ) return nullptr;
        ASTSETNODETYPE(x, DTYPESETPLAIN(x->type, DTYPEPLAIN(x->type) == DT_ZSTRING ? DTYPE(DT_UBYTE)
                                                                                   : DTYPEPLAIN(env.wchartype)));
        break;
    case DT_STRUCT:
        x = ASTCREATECONV(DTYPESETPLAIN(x->type, DT_ANY), nullptr, x);
        if( !x ) return nullptr;
        break;
    case DT_ENUM: x = ASTCREATECONV(DTYPESETPLAIN(x->type, DT_INTEGER), nullptr, x); break;
    case DT_POINTER: return nullptr;
    default: break;
    }
    // Of the operators that come here, a BOOLEAN takes NOT alone.
    if( DTYPEPLAIN(x->type) == DT_BOOLEAN ) return op == OP_NOT ? x : nullptr;

    if( COREOPTIONGET(OPT_LANG) == LANGID_QB || classof(x) != DTCLASS_INTEGER ) return x;
    // Outside the QB dialect, integers ranking below INTEGER widen to it, and those between
    // INTEGER and UINTEGER widen to UINTEGER. Higher ranks stay.
    int rank = ASTNORMALRANK(x->type), integer = DTYPETB[DT_INTEGER].rank, uinteger = DTYPETB[DT_UINTEGER].rank;
    if( rank < integer ) return ASTCREATECONV(DTYPESETPLAIN(x->type, DT_INTEGER), nullptr, x);
    if( rank > integer && rank < uinteger ) return ASTCREATECONV(DTYPESETPLAIN(x->type, DT_UINTEGER), nullptr, x);
    return x;
}

static ASTNODEREC *withclass(ASTNODEREC *x, DTCLASS cls, DTBASE base) {
    // An operand that already has the class keeps its type, so the sine of a SINGLE stays SINGLE,
    // while that of an integer is taken as a DOUBLE.
    return classof(x) == cls ? x : ASTCREATECONV(DTYPESETPLAIN(x->type, base), nullptr, x);
}

// A literal that has no negative in its type
static void checknegation(const ASTNODEREC *x) {
    // For 4 bytes this is 2147483648, whose negative is still the smallest LONG; 2147483649 is the
    // first to warn.
    uint64_t largest = uint64_t(1) << (DTYPEROWOF(x->type).size * 8 - 1);
    if( x->kind == NODE_CONST && !ast.hidewarnings && uint64_t(x->value.i) > largest )
        ERRWARNHERE(WARN_IMPLICIT_CONVERSION);
}

// What needs no operation: an integer has no fraction, an unsigned one no sign. But for "+", the result is a
// value, no longer a variable.
static ASTNODEREC *withoutuop(OPCODE op, ASTNODEREC *x) {
    // Null means that the operation is still needed.
    if( op == OP_PLUS ) return x;
    if( classof(x) != DTCLASS_INTEGER ) return nullptr;
    const bool isunsigned = !DTYPEROWOF(x->type).issigned;
    if( op == OP_ABS && isunsigned ) return ASTCREATEBOP(OP_ADD, x, ASTCREATECONSTINT(0, x->type));
    if( op == OP_SGN && isunsigned ) {
        const DTYPE type = SYMBMAKESIGNED(x->type);
        // For 7 the comparison gives -1 and the negation turns it into 1; for 0 both give 0. The
        // signed type is taken beforehand, as x is replaced here.
        x = ASTCREATEBOP(OP_NE, x, ASTCREATECONSTINT(0, x->type));
        return ASTCREATECONV(type, nullptr, ASTCREATEUOP(OP_NEG, x));
    }
    switch( op ) {
    case OP_FLOOR: case OP_FIX: return ASTCREATEBOP(OP_ADD, x, ASTCREATECONSTINT(0, x->type));
    // x AND 0 is 0 but keeps x as an operand, where a bare 0 would drop a call inside it.
    case OP_FRAC:               return ASTCREATEBOP(OP_AND, x, ASTCREATECONSTINT(0, x->type));
    default:                    return nullptr;
    }
}

// Converts the operand to what the operation takes, and gives the type of its result.
static DTYPE prepareuop(OPCODE op, ASTNODEREC *&x) {
    const bool isinteger = classof(x) == DTCLASS_INTEGER;
    switch( op ) {
    case OP_NOT:
        x = withclass(x, DTCLASS_INTEGER, DT_INTEGER);
        return x->type;
    case OP_SGN:
        return isinteger ? SYMBMAKESIGNED(x->type) : x->type;
    case OP_NEG:
        // Negating an unsigned integer gives the signed type of the same size, so a constant is
        // first checked for fitting there.
        if( DTYPEROWOF(x->type).issigned || !isinteger ) return x->type;
        checknegation(x);
        return SYMBMAKESIGNED(x->type);
    case OP_SIN: case OP_ASIN: case OP_COS: case OP_ACOS: case OP_TAN:
    case OP_ATAN: case OP_SQRT: case OP_LOG: case OP_EXP:
        x = withclass(x, DTCLASS_FLOAT, DT_DOUBLE);
        return x->type;
    default:
        return x->type;
    }
}

ASTNODEREC *ASTCREATEUOP(OPCODE op, ASTNODEREC *x) {
    if( !x ) return nullptr;
    // This comes before numericoperand, which would turn a structure into a number and hide its
    // own operator. Without an error, a failed lookup falls through to the built-in operation.
    if( symbmember.operators[op] ) {
        ERRMSGNUM error = ERR_NONE;
        if( SYMBOLREC *proc = SYMBLOOKUPUNOPOVERLOAD(op, x, error) ) return ASTCALLWITHARGS(proc, x);
        if( error != ERR_NONE ) return nullptr;
    }
    // LEN gets this far when no overload took it, and has no built-in form here.
    if( op == OP_LEN ) return nullptr;
    // Asked before the operand is converted, and kept for the node built at the end.
    const bool istruth = op == OP_NOT && ASTISTRUTH(x);
    if( op != OP_SWZREP ) {
        x = numericoperand(op, x);
        if( !x ) return nullptr;
    }

    if( ASTNODEREC *value = withoutuop(op, x) ) return value;
    const DTYPE type = prepareuop(op, x);
    if( x->kind == NODE_CONST && op != OP_SWZREP ) {
        x = ASTFOLDUOPCONST(op, type, x->subtype, x);
        // The floating-point fold does not set the type itself.
        x->type = type;
        return x;
    }
    // NOT (a < b) needs no node of its own: the comparison is changed in place and returned.
    if( op == OP_NOT && ASTISRELATIONALBOP(x) ) {
        ASTNEGATECOMPARISON(x);
        return x;
    }
    // What the backend cannot do in this type becomes a call to the runtime library.
    if( op != OP_SWZREP && !ir.SUPPORTSOP(op, type) ) {
        ASTNODEREC *call = RTLCALLMATHUNARY(op, x);
        // the library's SGN is a LONG
        return DTYPEROWOF(type).cls == DTCLASS_INTEGER ? ASTCREATECONV(type, nullptr, call) : call;
    }

    ASTNODEREC *node = ASTALLOCNODE(NODE_UOP, type, x->subtype);
    node->left = x;
    node->op = { op, BOP_ALLOCRES, nullptr };
    node->jointruth = istruth;
    // As the library's: a program prints the same everywhere.
    return op == OP_SGN && classof(node) == DTCLASS_FLOAT ? ASTCREATECONV(DT_LONG, nullptr, node) : node;
}

VREGREC *ASTLOADUOP(ASTNODEREC *node) {
    ASTNODEREC *operand = node->left;
    if( !operand ) return nullptr;
    if( operand->kind == NODE_CONV ) ASTCONVSETSTORETYPE(operand, node->type, true);
    // The operand is lowered even when nothing is emitted; the registers are touched under
    // ast.emitting alone, and otherwise the result is null.
    VREGREC *vreg = ASTLOWERNODE(operand);
    VREGREC *result = nullptr;
    if( ast.emitting ) {
        vreg->vector = node->vector;
        if( node->op.options & BOP_ALLOCRES ) {
            result = ir.NEWVREGREG(DTYPEPLAIN(node->type), node->subtype);
            result->vector = node->vector;
        }
        ir.EMITUOP(node->op.op, vreg, result);
        // Without BOP_ALLOCRES the operation works in the operand's own register, which then holds
        // the result.
        if( !result ) result = vreg;
    }
    return result;
}
