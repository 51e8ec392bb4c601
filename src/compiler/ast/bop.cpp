// Binary operations. The maker settles the types of both operands in a fixed order: structures, pointers,
// texts, booleans, widening, the operator's own wishes, the common type. What the backends do not take
// as one operation leaves here as another tree: a runtime call, an IIF, a comparison with 0.

#include "ast/bop.h"

#include "ast/arg.h"
#include "ast/assign.h"
#include "ast/branch.h"
#include "ast/build.h"
#include "ast/call.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/fold.h"
#include "ast/iif.h"
#include "ast/place.h"
#include "ast/temp.h"
#include "ast/tree.h"
#include "ast/var.h"
#include "backend/ir.h"
#include "core/env.h"
#include "core/error.h"
#include "core/escape.h"
#include "core/text.h"
#include "runtime-calls/string.h"
#include "runtime-calls/system.h"
#include "symbols/const.h"
#include "symbols/member.h"
#include "symbols/overload.h"
#include "symbols/type.h"

static DTCLASS classof(DTYPE type) { return DTYPEROWOF(type).cls; }
static bool    isrow(DTYPE type, DTBASE row) { return DTYPEROWINDEX(type) == row; }

// A null node is taken too, with DT_NONE and DTCLASS_OTHER, so an operand can be built from a step
// that failed.
static OPERAND makeoperand(ASTNODEREC *node) {
    return { node, node ? node->type : DT_NONE, node ? classof(node->type) : DTCLASS_OTHER };
}

// Type, class and node are replaced together, because the later steps read the first two without
// looking at the node. A refused conversion leaves a null node behind while the type already says
// `base`; createbop tests for that once, just before settleresult.
static void ASTCONVERTOPERAND(DTBASE base, DTYPE &type, DTCLASS &cls, ASTNODEREC *&node) {
    type = DTYPESETPLAIN(type, base);
    cls = DTYPETB[base].cls;
    node = ASTCREATECONV(type, nullptr, node);
}

static void convert(OPERAND &x, DTBASE base) { ASTCONVERTOPERAND(base, x.type, x.cls, x.node); }

// ---- booleans

static bool ASTISMIXEDBOOLEAN(const ASTNODEREC *left, const ASTNODEREC *right) {
    bool isleft = DTYPEPLAIN(left->type) == DT_BOOLEAN, isright = DTYPEPLAIN(right->type) == DT_BOOLEAN;
    // Two booleans are no mixture, and neither are two other operands.
    if( isleft == isright ) return false;
    const ASTNODEREC *boolean = isleft ? left : right, *other = isleft ? right : left;
    // No mixture is reported where the boolean is a constant that passes ASTCONSTISBOOLVALUE, or
    // where the other side counts as a truth value whatever its type is.
    return !ASTCONSTISBOOLVALUE(boolean) && !ASTISTRUTH(other);
}

// The range test leans on the order of the opcodes: whatever stands from OP_AND to OP_IMP counts
// as logic. An opcode put between them would accept booleans as well.
static bool islogic(OPCODE op) { return (op >= OP_AND && op <= OP_IMP) || op == OP_EQ || op == OP_NE; }

// False: the operator does not take booleans.
static bool checkbooleans(const BINOP &bop, bool &bothboolean) {
    DTYPE left = DTYPEPLAIN(bop.left.type), right = DTYPEPLAIN(bop.right.type);
    bothboolean = false;
    if( left != DT_BOOLEAN && right != DT_BOOLEAN ) return true;
    if( !islogic(bop.op) ) return false;
    // Two booleans keep their type: createbop skips widen for them, and the result of a comparison
    // then stays BOOLEAN instead of becoming INTEGER.
    bothboolean = left == right;
    if( ASTISMIXEDBOOLEAN(bop.left.node, bop.right.node) ) ERRWARNHERE(WARN_MIXED_BOOLEAN_OPERANDS);
    return true;
}

// ---- widening

// Operands are computed as INTEGER or UINTEGER. Division, MOD and SHL of small ones stay LONG, where that is faster.
static void widen(BINOP &bop) {
    const int integer = DTYPETB[DT_INTEGER].rank, uinteger = DTYPETB[DT_UINTEGER].rank;
    const int longrank = DTYPETB[DT_LONG].rank, ulongrank = DTYPETB[DT_ULONG].rank;
    // Both ranks are read before either operand is converted, so the second call of `one` still
    // judges by what the left operand was at first.
    const int left = ASTNORMALRANK(bop.left.type), right = ASTNORMALRANK(bop.right.type);
    const bool keepssmall = bop.op == OP_INTDIV || bop.op == OP_MOD || bop.op == OP_SHL;

    auto one = [&](OPERAND &x, int rank, bool meetslarge) {
        if( x.cls != DTCLASS_INTEGER ) return;
        // What ranks strictly between INTEGER and UINTEGER goes to UINTEGER, also for the
        // operators that keep small operands.
        if( rank > integer && rank < uinteger ) return convert(x, DT_UINTEGER);
        if( rank >= integer ) return;
        if( !keepssmall ) return convert(x, DT_INTEGER);
        if( left < longrank && right < longrank ) return convert(x, DT_LONG);
        // Here at least one side has reached LONG. The small one becomes INTEGER only if a rank
        // above ULONG takes part; otherwise it stays as it is, and settleresult finds the common
        // type.
        if( meetslarge ) convert(x, DT_INTEGER);
    };
    one(bop.left, left, right > ulongrank);
    one(bop.right, right, right > ulongrank || left > ulongrank);
}

// Takes the type of the other operand, not of the one to be converted: a DOUBLE that meets a
// ULONGINT becomes ULONGINT, and one that meets a LONG becomes INTEGER. LONGINT is kept only where
// the target is not 64-bit.
static DTBASE ASTINTTYPEFORINTOP(DTYPE type) {
    if( type == DT_UINTEGER || type == DT_ULONGINT ) return DTBASE(type);
    return type == DT_LONGINT && !CORETARGET64BIT() ? DT_LONGINT : DT_INTEGER;
}

static void convertforoperator(BINOP &bop) {
    OPERAND &left = bop.left, &right = bop.right;
    switch( bop.op ) {
    case OP_DIV: case OP_POW: case OP_ATAN2:
        // A SINGLE is a float already and stays one here; beside a DOUBLE it is settleresult that
        // brings both to one type.
        if( left.cls != DTCLASS_FLOAT ) convert(left, DT_DOUBLE);
        if( right.cls != DTCLASS_FLOAT ) convert(right, DT_DOUBLE);
        return;
    case OP_INTDIV: case OP_MOD: case OP_AND: case OP_OR: case OP_XOR:
    case OP_EQV: case OP_IMP: case OP_SHL: case OP_SHR:
        if( left.cls != DTCLASS_INTEGER ) convert(left, ASTINTTYPEFORINTOP(right.type));
        if( right.cls != DTCLASS_INTEGER ) convert(right, ASTINTTYPEFORINTOP(left.type));
        return;
    default: return;
    }
}

// ---- the result's type

static FULLTYPE fulltype(const OPERAND &x) { return { x.type, x.node->subtype }; }

// False means that the conversion was refused. The operand's node is null then, and the whole
// operation ends with a null result.
static bool converttoresult(OPERAND &x, FULLTYPE result) {
    if( DTYPEPLAIN(x.type) == DTYPEPLAIN(result.type) && x.node->subtype == result.subtype ) return true;
    x.node = ASTCREATECONV(result.type, result.subtype, x.node);
    x.type = result.type;
    x.cls = classof(result.type);
    return x.node != nullptr;
}

// Finds the type of the result and brings the operands to it. It runs behind convertforoperator,
// so the types that are joined here already suit the operator.
static bool settleresult(BINOP &bop) {
    const FULLTYPE left = fulltype(bop.left), right = fulltype(bop.right);
    bop.result = left;
    if( left == right ) return true;
    // Pointers get here when pointeroperands let them pass unscaled. The result has the pointer's
    // type, and the offset is not converted: turning it into a pointer would gain nothing, since
    // it is a number of bytes by now.
    if( (bop.op == OP_ADD || bop.op == OP_SUB) && (DTYPEISPTR(left.type) || DTYPEISPTR(right.type)) ) {
        if( !DTYPEISPTR(left.type) ) bop.result = right;
        return true;
    }
    bop.result = SYMBPROMOTETYPES(left, right);
    if( !converttoresult(bop.left, bop.result) ) return false;
    // A shift count is not part of the value, so it is not brought to the common type;
    // settleshiftcount gives it a type of its own. The left side is converted nevertheless.
    bool iscount = bop.op == OP_SHL || bop.op == OP_SHR;
    return iscount || converttoresult(bop.right, bop.result);
}

namespace {
// Of an operand as the program wrote it: a conversion makes 4294967295 of -1.
struct OPERANDSIGN {
    bool issigned, isnegative;
};
}

// createbop calls this before widen and convertforoperator, as the signedness that is compared
// later must be the original one. `isnegative` can be set for constants only.
static OPERANDSIGN signof(const OPERAND &x) {
    return { DTYPEROWOF(x.type).issigned, x.node->kind == NODE_CONST && ASTCONSTGETINT(x.node) < 0 };
}

// Tells whether a signed operand has become unsigned. For a constant that matters if it was
// negative: -1 is reported, 5 is not. For other values it counts only when the pedantic signedness
// option is on.
static bool losessign(OPERANDSIGN before, const OPERAND &x) {
    if( !before.issigned || DTYPEROWOF(x.type).issigned ) return false;
    return x.node->kind == NODE_CONST ? before.isnegative : (COREOPTIONGET(OPT_PEDANTIC) & PEDANTIC_SIGNEDNESS) != 0;
}

static void checksigns(const BINOP &bop, OPERANDSIGN leftbefore, OPERANDSIGN rightbefore) {
    // These are the operators whose outcome depends on how the top bit is read. A sum or a
    // difference has the same bits either way, so + and - are not checked.
    if( bop.op != OP_INTDIV && bop.op != OP_MOD && bop.op != OP_SHR && !ASTISRELOP(bop.op) ) return;
    // For SHR the right side is a count, and its sign does not decide how the left side is
    // shifted.
    if( losessign(leftbefore, bop.left) || (bop.op != OP_SHR && losessign(rightbefore, bop.right)) )
        ERRWARNHERE(WARN_MIXING_SIGNEDNESS);
}

// Works with the final type of the left operand, so it has to run after settleresult, which may
// have widened that operand and with it the range of valid counts.
static void settleshiftcount(BINOP &bop) {
    OPERAND &count = bop.right;
    uint64_t bits = uint64_t(DTYPEROWOF(bop.left.type).size) * 8;
    // The cast to unsigned makes a huge number of a negative count, so -1 is caught by the same
    // comparison as a count that is too big.
    if( count.node->kind == NODE_CONST && uint64_t(count.node->value.i) >= bits ) {
        ERRWARNHERE(WARN_SHIFT_VALUE_TOO_BIG);
        // The size is a power of two, so the mask keeps the count below it. With a left operand of
        // 4 bytes, `bits` is 32 and a count of 33 becomes 33 AND 31 = 1.
        count.node = ASTCREATEBOP(OP_AND, count.node, ASTCREATECONSTINT(int64_t(bits) - 1));
        count.type = count.node->type;
    }
    DTYPE plain = DTYPEPLAIN(count.type);
    if( plain != DT_INTEGER && plain != DT_UINTEGER && count.type != DT_LONG && count.type != DT_ULONG )
        convert(count, DT_INTEGER);
}

// ---- structures

// One side is brought to a type, then the operation is tried anew. All on copies: a refusal leaves
// nothing behind, above all no result of a CAST that is never called.
static ASTNODEREC *retry(OPCODE op, ASTNODEREC *left, ASTNODEREC *right, bool convertleft, DTYPE type,
                         SYMBOLREC *subtype, unsigned options, uint32_t tempscope) {
    // The originals stay untouched until an attempt succeeds. Then the result holds the copies and
    // the originals are freed; after a refusal the copies are freed, and the caller can try the
    // next conversion with the same `left` and `right`.
    ASTNODEREC *sides[2] = { ASTCOPYTREE(left), ASTCOPYTREE(right) };
    // A reference into the array: assigning the converted tree to it changes what ASTCREATEBOP
    // gets, and what is freed if that refuses.
    ASTNODEREC *&side = sides[convertleft ? 0 : 1];
    ASTNODEREC *converted = ASTCREATECONV(type, subtype, side, CONV_BESTCAST);
    if( converted ) {
        side = converted;
        if( ASTNODEREC *result = ASTCREATEBOP(op, sides[0], sides[1], nullptr, options, tempscope) ) {
            ASTFREETREE(left);
            ASTFREETREE(right);
            return result;
        }
    }
    ASTFREETREE(sides[0]);
    ASTFREETREE(sides[1]);
    return nullptr;
}

static ASTNODEREC *ASTBOPRETRYUDTLEFT(OPCODE op, ASTNODEREC *left, ASTNODEREC *right,
                                      unsigned options, uint32_t tempscope) {
    // BOP_NOUDTCONV keeps the nested ASTCREATEBOP from starting another round of attempts.
    // Overloads are still found under it, because createbop looks for them before it tests the
    // option.
    unsigned last = options | BOP_NOUDTCONV;
    ASTNODEREC *result = retry(op, left, right, false, left->type, left->subtype, last, tempscope);
    if( !result ) result = retry(op, left, right, true, right->type, right->subtype, last, tempscope);
    // The last attempt takes whatever the left side's CAST gives. It passes the plain `options`:
    // if the right side is a structure too, it must still get its turn, through
    // ASTBOPRETRYUDTRIGHT.
    return result ? result : retry(op, left, right, true, DT_ANY, nullptr, options, tempscope);
}

static ASTNODEREC *ASTBOPRETRYUDTRIGHT(OPCODE op, ASTNODEREC *left, ASTNODEREC *right,
                                       unsigned options, uint32_t tempscope) {
    // The mirror image of ASTBOPRETRYUDTLEFT, used when the left side is no structure. For that
    // reason the last attempt can forbid further conversions as well.
    unsigned last = options | BOP_NOUDTCONV;
    ASTNODEREC *result = retry(op, left, right, true, right->type, right->subtype, last, tempscope);
    if( !result ) result = retry(op, left, right, false, left->type, left->subtype, last, tempscope);
    return result ? result : retry(op, left, right, false, DT_ANY, nullptr, last, tempscope);
}

// ---- pointers

static bool ASTCHECKPTROPERATOR(OPCODE op, DTYPE othertype, DTCLASS othercls) {
    // Asks what may stand beside a pointer when nothing is scaled: integers that are not
    // characters. Adding and subtracting refuse a second pointer, while comparisons, ANDALSO and
    // ORELSE accept one.
    if( othercls != DTCLASS_INTEGER || DTYPEISCHARS(othertype) ) return false;
    if( op == OP_ADD || op == OP_SUB ) return !DTYPEISPTR(othertype);
    return op == OP_ANDALSO || op == OP_ORELSE || ASTISRELOP(op);
}

// p - q = (p - q in bytes) \ size of an element
static ASTNODEREC *ptrdifference(ASTNODEREC *left, ASTNODEREC *right, int64_t size) {
    ASTNODEREC *from = ASTCREATECONV(DT_INTEGER, nullptr, left);
    ASTNODEREC *bytes = ASTCREATEBOP(OP_SUB, from, ASTCREATECONV(DT_INTEGER, nullptr, right));
    return ASTCREATEBOP(OP_INTDIV, bytes, ASTCREATECONSTINT(size));
}

// `swapped` says that the pointer stood on the right: 5 + p is built as p + 5, but 5 - p has no
// meaning and is refused. Null is the refusal throughout.
static ASTNODEREC *ASTCREATEPTRARITH(OPCODE op, ASTNODEREC *pointer, ASTNODEREC *other, bool swapped) {
    if( classof(other->type) != DTCLASS_INTEGER || DTYPEISCHARS(other->type) ) return nullptr;
    int64_t size = SYMBCALCDEREFLEN(DTYPEPLAIN(pointer->type), pointer->subtype);
    // Without a positive element size there is nothing to scale by, and ptrdifference would have
    // no valid divisor.
    if( size <= 0 ) return nullptr;
    if( DTYPEISPTR(other->type) ) {
        bool same = DTYPEPLAIN(pointer->type) == DTYPEPLAIN(other->type) && pointer->subtype == other->subtype;
        return same && op == OP_SUB ? ptrdifference(pointer, other, size) : nullptr;
    }
    if( op != OP_ADD && (op != OP_SUB || swapped) ) return nullptr;
    if( DTYPEPLAIN(other->type) != DT_INTEGER ) other = ASTCREATECONV(DT_INTEGER, nullptr, other);
    // With elements of 8 bytes, p + 3 becomes p + 24. The outer call passes no options: the
    // defaults must not contain BOP_LPTRARITH, or the sum would be scaled again without end.
    return ASTCREATEBOP(op, pointer, ASTCREATEBOP(OP_MUL, other, ASTCREATECONSTINT(size)));
}

// ---- texts: concatenation with "&"

static void maketext(ASTNODEREC *&node, bool wide) {
    // A value that has no text is reported, and an empty literal takes its place. The node is
    // therefore not null afterwards, and the concatenation can be built despite the error.
    if( SYMBISSTRING(node->type) ) return;
    node = wide ? RTLCALLTOWSTR(node) : RTLCALLTOSTR(node);
    if( node ) return;
    ERRPOSTTOKEN(ERR_TYPE_MISMATCH);
    node = ASTCREATESTRLIT({});
}

// What a CAST yields is an 8-bit text already.
static void ASTPREPARECONCATOPERANDS(ASTNODEREC *&left, ASTNODEREC *&right) {
    // The left side alone decides: for a WSTRING w, w & 5 asks for a wide text of the 5, while 5 &
    // w asks for an 8-bit one. widetexts deals with the mixture.
    bool wide = DTYPEPLAIN(left->type) == DT_WSTRING && !(ASTLITERALSJOIN() && DTYPEISUDT(right->type));
    maketext(left, false);
    maketext(right, wide);
}

// ---- texts: two literals

static ASTNODEREC *literalresult(SYMBOLREC *literal, ASTNODEREC *left, ASTNODEREC *right) {
    // Takes over both operands and frees them. The joined literal is an argument, so it has been
    // made from their symbols before that happens.
    ASTFREETREE(left);
    ASTFREETREE(right);
    return ASTCREATEVAR(literal, 0, literal->type);
}

static ASTNODEREC *ASTFOLDSTRCONCAT(ASTNODEREC *left, ASTNODEREC *right) {
    return literalresult(SYMBJOINLITERALS(left->sym, right->sym), left, right);
}

static ASTNODEREC *ASTFOLDWSTRCONCAT(ASTNODEREC *left, ASTNODEREC *right) {
    // Read now, because literalresult frees both nodes. The new literal would not know by itself
    // that one of its parts was asked to be wide.
    const uint8_t asked = (left->wideness | right->wideness) & WIDE_ASKED;
    ASTNODEREC *joined = literalresult(SYMBWSTRLITERALVAR(SYMBLITTOWIDE(left->sym) + SYMBLITTOWIDE(right->sym)),
                                       left, right);
    joined->wideness |= asked;
    return joined;
}

// `order` is what a `compare` of the two texts returned: negative, zero or positive. For "abc" <
// "abd" it is negative, so OP_LT holds and the constant is -1, the value of true here; false is 0.
static ASTNODEREC *compareresult(OPCODE op, int order, ASTNODEREC *left, ASTNODEREC *right) {
    ASTFREETREE(left);
    ASTFREETREE(right);
    bool holds = false;
    switch( op ) {
    case OP_EQ: holds = order == 0; break;
    case OP_NE: holds = order != 0; break;
    case OP_GT: holds = order > 0; break;
    case OP_LT: holds = order < 0; break;
    case OP_GE: holds = order >= 0; break;
    case OP_LE: holds = order <= 0; break;
    default: break;
    }
    return ASTCREATECONSTINT(holds ? -1 : 0);
}

static ASTNODEREC *ASTFOLDSTRCOMPARE(OPCODE op, ASTNODEREC *left, ASTNODEREC *right) {
    // Escapes are decoded first, so that two spellings of the same character compare as equal.
    auto decoded = [](const ASTNODEREC *node) { return TXTDECODEESCAPES(SYMBLITTEXT(node->sym)); };
    return compareresult(op, decoded(left).compare(decoded(right)), left, right);
}

static ASTNODEREC *ASTFOLDWSTRCOMPARE(OPCODE op, ASTNODEREC *left, ASTNODEREC *right) {
    // A program would stop at the first zero, too.
    auto decoded = [](const ASTNODEREC *node) {
        const std::u32string text = TXTDECODEESCAPESW(SYMBLITTOWIDE(node->sym));
        // Without a zero, `find` returns npos, and `substr` then keeps the whole text.
        return text.substr(0, text.find(U'\0'));
    };
    return compareresult(op, decoded(left).compare(decoded(right)), left, right);
}

// ---- texts: any operator

static bool ASTWSTRDEREFTOWCHAR(ASTNODEREC *node, DTYPE &type) {
    // Changes `type` only when it returns true. A dereference of a variable marked STAT_WSTRING is
    // refused, so such a text is not mistaken for a single character.
    if( node->kind != NODE_DEREF ) return false;
    const ASTNODEREC *pointer = node->left;
    if( pointer && pointer->kind == NODE_VAR && pointer->sym && (pointer->sym->stats & STAT_WSTRING) ) return false;
    type = DTYPESETPLAIN(type, DTYPEPLAIN(env.wchartype));
    return true;
}

namespace {
enum TEXTSTEP {
    TEXT_GOESON,    // as numbers: no texts, or a comparison that became one of numbers
    TEXT_CONCAT,    // stays an operation on texts
    TEXT_DONE       // the result is there, or null
};
}

// What the library's comparison returns is compared with 0.
static TEXTSTEP comparewithzero(BINOP &bop, ASTNODEREC *call) {
    // The operator stays in `bop`: a < b becomes compare(a, b) < 0 and goes through the remaining
    // steps as a comparison of numbers. A call that could not be made ends the operation with a
    // null result.
    if( !call ) return TEXT_DONE;
    bop.left = makeoperand(call);
    bop.right = makeoperand(ASTCREATECONSTINT(0));
    return TEXT_GOESON;
}

// Only the operands' records are given the common text type; the nodes keep their own.
// settleresult then sees equal types, provided the subtypes agree, and puts no conversion around a
// ZSTRING.
static TEXTSTEP concatenation(BINOP &bop, DTBASE text) {
    bop.left.type = bop.right.type = text;
    bop.left.cls = bop.right.cls = DTYPETB[text].cls;
    return TEXT_CONCAT;
}

static bool literalpair(const BINOP &bop) { return ASTLITSTRSYMOF(bop.left.node) && ASTLITSTRSYMOF(bop.right.node); }

static TEXTSTEP widetexts(BINOP &bop, ASTNODEREC *&result) {
    ASTNODEREC *left = bop.left.node, *right = bop.right.node;
    // Three ways for a sum: two literals are joined now, two wide texts stay an operation, and a
    // wide text with an 8-bit one becomes a runtime call unless literals are wide anyway.
    bool same = DTYPEPLAIN(bop.left.type) == DTYPEPLAIN(bop.right.type);
    if( bop.op == OP_ADD ) {
        if( literalpair(bop) ) result = ASTFOLDWSTRCONCAT(left, right);
        else if( same || ASTLITERALSAREWIDE() ) return concatenation(bop, DT_WSTRING);
        else result = RTLCALLWSTRCONCAT(left, bop.left.type, right, bop.right.type, ASTORDERSHOWS(left, right));
        return TEXT_DONE;
    }
    if( !ASTISRELOP(bop.op) ) return TEXT_DONE;
    if( !literalpair(bop) ) return comparewithzero(bop, RTLCALLWSTRCOMPARE(left, right));
    result = ASTFOLDWSTRCOMPARE(bop.op, left, right);
    return TEXT_DONE;
}

static TEXTSTEP narrowtexts(BINOP &bop, ASTNODEREC *&result) {
    ASTNODEREC *left = bop.left.node, *right = bop.right.node;
    // Anything else leaves with TEXT_DONE while `result` is still null, which is how an operation
    // is refused.
    auto fits = [](const OPERAND &x) { return classof(x.type) == DTCLASS_STRING || isrow(x.type, DT_ZSTRING); };
    if( !fits(bop.left) || !fits(bop.right) ) return TEXT_DONE;
    if( bop.op == OP_ADD ) {
        if( !literalpair(bop) ) return concatenation(bop, DT_STRING);
        result = ASTFOLDSTRCONCAT(left, right);
        return TEXT_DONE;
    }
    if( !ASTISRELOP(bop.op) ) return TEXT_DONE;
    if( !literalpair(bop) ) return comparewithzero(bop, RTLCALLSTRCOMPARE(left, bop.left.type, right, bop.right.type));
    result = ASTFOLDSTRCOMPARE(bop.op, left, right);
    return TEXT_DONE;
}

// One character that a pointer reaches is a number; a whole text is refused.
static bool chartonumber(OPERAND &x) {
    if( isrow(x.type, DT_WSTRING) ) {
        if( !ASTWSTRDEREFTOWCHAR(x.node, x.type) ) return false;
    } else if( isrow(x.type, DT_ZSTRING) ) {
        if( x.node->kind != NODE_DEREF ) return false;
        x.type = DTYPESETPLAIN(x.type, DT_UBYTE);
    } else {
        return true;
    }
    // The node must change its type together with the operand. For a ZSTRING PTR p, p[0] = 65 then
    // reads one UBYTE and compares it with 65.
    ASTSETNODETYPE(x.node, x.type);
    return true;
}

// Narrowing may replace either node, so both operands are built afresh: their old types and
// classes could be wrong.
static void narrowpair(BINOP &bop) {
    ASTNODEREC *left = bop.left.node, *right = bop.right.node;
    ASTNARROWPAIR(left, right);
    bop.left = makeoperand(left);
    bop.right = makeoperand(right);
}

static TEXTSTEP texts(BINOP &bop, ASTNODEREC *&result) {
    DTYPE left = bop.left.type, right = bop.right.type;
    auto isstring = [](DTYPE type) { return classof(type) == DTCLASS_STRING; };
    auto istextoperand = [&](DTYPE type) { return isstring(type) || DTYPEISCHARS(type); };
    if( !istextoperand(left) && !istextoperand(right) ) return TEXT_GOESON;

    if( istextoperand(left) && istextoperand(right) ) {
        bop.left = makeoperand(ASTKEEPRETURNED(bop.left.node, bop.right.node));
        // This has to come before the search for a wide operand: a pair that has just become
        // narrow belongs to narrowtexts.
        if( ASTISRELOP(bop.op) || ASTLITERALSJOIN() ) narrowpair(bop);
        const bool haswide = isrow(bop.left.type, DT_WSTRING) || isrow(bop.right.type, DT_WSTRING);
        return haswide ? widetexts(bop, result) : narrowtexts(bop, result);
    }
    // A text beside a number, as in s + 1, has no result. From here on one side can only be a
    // single character that is used as a number.
    if( isstring(left) || isstring(right) ) return TEXT_DONE;
    return chartonumber(bop.left) && chartonumber(bop.right) ? TEXT_GOESON : TEXT_DONE;
}

// ---- other trees

// The right side is evaluated only when the left one does not decide: left <> 0 ? right <> 0 : 0
static ASTNODEREC *shortcircuit(const BINOP &bop, uint32_t tempscope) {
    // The zero is chosen by the operands' class, because createbop has already replaced the
    // result's type by INTEGER or BOOLEAN. After settleresult both sides share a type, so the left
    // one speaks for both.
    auto zero = [&] {
        return bop.left.cls == DTCLASS_FLOAT ? ASTCREATECONSTFLT(0.0, DT_SINGLE)
                                             : ASTCREATECONSTINT(0, bop.result.type);
    };
    // ORELSE turns the condition round: left = 0 ? right <> 0 : -1. The right side thus stands in
    // the same branch for both operators.
    bool isand = bop.op == OP_ANDALSO;
    ASTNODEREC *condition = ASTCREATEBOP(isand ? OP_NE : OP_EQ, bop.left.node, zero());
    ASTNODEREC *value = ASTCREATEBOP(OP_NE, bop.right.node, zero());
    if( !condition || !value ) return nullptr;
    // The right side's temporaries belong to `tempscope`, as they exist only if that branch ran.
    // The constant makes none and can use the statement's scope.
    return ASTCREATEIIF(condition, value, tempscope,
                        ASTCREATECONSTINT(isand ? 0 : -1, bop.result.type), TEMPSCOPE_STMT);
}

static bool islongint(DTYPE type) { return isrow(type, DT_LONGINT) || isrow(type, DT_ULONGINT); }

// Only one dialect computes with bytes: the others have widened them.
static bool needswiderproduct(const BINOP &bop) {
    const bool isproduct = bop.op == OP_MUL || bop.op == OP_INTDIV || bop.op == OP_MOD;
    return isproduct && (env.backendbits & BACKEND_NOBYTEPRODUCTS) && DTYPEROWOF(bop.result.type).size == 1;
}

// Must agree with callroutine: an operator that is added here without a case there ends up in
// RTLCALLMATHBINARY.
static bool isroutine(OPCODE op, DTYPE type) {
    switch( op ) {
    case OP_INTDIV: case OP_MOD: return islongint(type);
    case OP_POW:                 return true;
    case OP_ATAN2:               return !ir.SUPPORTSOP(op, type);
    default:                     return false;
    }
}

static ASTNODEREC *callroutine(const BINOP &bop, ASTNODEREC *left, ASTNODEREC *right) {
    switch( bop.op ) {
    case OP_INTDIV: return RTLCALLDIVDI3(bop.result.type, left, bop.left.type, right, bop.right.type);
    case OP_MOD:    return RTLCALLMODDI3(bop.result.type, left, bop.left.type, right, bop.right.type);
    case OP_POW:    return RTLCALLPOW(left, right);
    default:        return RTLCALLMATHBINARY(bop.op, left, right);
    }
}

// Arguments are evaluated from the last one on, and operands from the first.
static ASTNODEREC *takeleft(ASTNODEREC *&left, const ASTNODEREC *right) {
    // Returns the statement that has to run before the call, or null if the order cannot matter
    // because the right side calls nothing of the program. `left` is a reference: afterwards it
    // reads what that statement kept.
    if( !ASTCALLSPROGRAM(right) ) return nullptr;
    switch( ASTPEELNOOPCONV(left)->kind ) {
    case NODE_VAR: case NODE_CONST: return nullptr;
    case NODE_IDX: case NODE_DEREF: case NODE_FIELD:
        // For an ordinary place it is enough to fix where it is; its value is read later. A place
        // that a procedure returned is spilled as a value instead.
        if( !ASTISRETURNEDPLACE(left) ) return ASTFIXPLACE(left);
        break;
    default: break;
    }
    return ASTSPILLTOTEMP(left);
}

static ASTNODEREC *buildnode(const BINOP &bop, unsigned options, uint32_t tempscope) {
    if( needswiderproduct(bop) ) {
        // Works on a copy whose result is INTEGER, so the nested call does not come in here again.
        // The product is converted back to the byte type at the end.
        BINOP wide = bop;
        convert(wide.left, DT_INTEGER);
        convert(wide.right, DT_INTEGER);
        wide.result.type = DT_INTEGER;
        return ASTCREATECONV(bop.result.type, bop.result.subtype, buildnode(wide, options, tempscope));
    }
    ASTNODEREC *left = bop.left.node, *right = bop.right.node;
    if( bop.op == OP_ANDALSO || bop.op == OP_ORELSE ) return shortcircuit(bop, tempscope);
    if( isroutine(bop.op, bop.result.type) ) {
        // The two declarators run in this order, and they must: takeleft may change `left`, which
        // callroutine then passes on. In f() ^ g(), f is stored in a temporary first, then the
        // routine gets that temporary and g().
        ASTNODEREC *before = takeleft(left, right), *call = callroutine(bop, left, right);
        return before ? ASTCREATELINK(before, call, LINK_RIGHT) : call;
    }
    ASTNODEREC *node = ASTALLOCNODE(NODE_BOP, bop.result.type, bop.result.subtype);
    node->left = left;
    node->right = right;
    // Such a backend does not want the left operand's register overwritten, so ASTLOADBOP has to
    // ask for a new one each time.
    if( env.backendbits & BACKEND_OWNRESULTS ) options |= BOP_ALLOCRES;
    node->op = { bop.op, options, nullptr };
    return node;
}

// ---- the maker

static bool pointeroperands(const BINOP &bop, unsigned options, ASTNODEREC *&result) {
    // True means that the matter is settled, with `result` as the answer, and null there is a
    // refusal. False means that the operands go on through the other steps, either without a
    // pointer or with one that is treated as a plain number.
    const OPERAND &left = bop.left, &right = bop.right;
    result = nullptr;
    if( DTYPEISPTR(left.type) ) {
        if( !(options & BOP_LPTRARITH) ) return !ASTCHECKPTROPERATOR(bop.op, right.type, right.cls);
        result = ASTCREATEPTRARITH(bop.op, left.node, right.node, false);
        return true;
    }
    if( !DTYPEISPTR(right.type) ) return false;
    // Without BOP_RPTRARITH, a pointer on the right can be added or compared, but not subtracted
    // from something that is no pointer.
    if( !(options & BOP_RPTRARITH) ) return bop.op == OP_SUB || !ASTCHECKPTROPERATOR(bop.op, left.type, left.cls);
    result = ASTCREATEPTRARITH(bop.op, right.node, left.node, true);
    return true;
}

// An operator that takes no constant BYREF gets a copy of it.
static ASTNODEREC *withoutconst(ASTNODEREC *operand) {
    // Recognises a conversion that does nothing but let a constant object pass as a variable one;
    // the conversion is dropped and its operand copied.
    const bool isconstobject = operand->kind == NODE_CONV && operand->conv.dropsconst && DTYPEISUDT(operand->type)
                               && DTYPEISCONST(operand->left->type);
    return isconstobject ? ASTCOPYTOTEMP(ASTFREENODEKEEPLEFT(operand)) : operand;
}

static ASTNODEREC *createbop(OPCODE op, ASTNODEREC *left, ASTNODEREC *right, unsigned options, uint32_t tempscope) {
    if( symbmember.operators[op] ) {
        ERRMSGNUM error = ERR_NONE;
        if( SYMBOLREC *proc = SYMBLOOKUPBINOPOVERLOAD(op, left, right, error) )
            return ASTCALLWITHARGS(proc, withoutconst(left), withoutconst(right));
        // No overload and no error means that the built-in operator is tried; an error, such as an
        // ambiguous choice, ends it here.
        if( error != ERR_NONE ) return nullptr;
    }
    if( op == OP_IS ) return RTLCALLISTYPEOF(left, right);
    if( op == OP_CONCAT ) {
        ASTPREPARECONCATOPERANDS(left, right);
        // From here on "&" is a "+" of two texts. The change comes after the search for overloads,
        // so that an overloaded "&" is not looked up as "+".
        op = OP_ADD;
    }

    BINOP bop = { op, makeoperand(left), makeoperand(right), {} };
    ASTNODEREC *result = nullptr;
    if( isrow(left->type, DT_STRUCT) || isrow(right->type, DT_STRUCT) ) {
        // This stops the attempts of the retry functions from nesting.
        if( options & BOP_NOUDTCONV ) return nullptr;
        return isrow(left->type, DT_STRUCT) ? ASTBOPRETRYUDTLEFT(op, left, right, options, tempscope)
                                            : ASTBOPRETRYUDTRIGHT(op, left, right, options, tempscope);
    }
    if( pointeroperands(bop, options, result) ) return result;
    if( isrow(bop.left.type, DT_ENUM) ) convert(bop.left, DT_INTEGER);
    if( isrow(bop.right.type, DT_ENUM) ) convert(bop.right, DT_INTEGER);

    TEXTSTEP step = texts(bop, result);
    if( step == TEXT_DONE ) return result;

    // Asked now, because the conversions below wrap the operands in other nodes. The answer is
    // stored in the new node at the end.
    const bool istruth = islogic(op) && ASTISTRUTH(bop.left.node) && ASTISTRUTH(bop.right.node);
    bool bothboolean;
    if( !checkbooleans(bop, bothboolean) ) return nullptr;
    const OPERANDSIGN leftbefore = signof(bop.left), rightbefore = signof(bop.right);
    if( COREOPTIONGET(OPT_LANG) != LANGID_QB && step != TEXT_CONCAT && !bothboolean ) widen(bop);
    convertforoperator(bop);
    // The one test for all conversions that were refused above; settleresult reads both nodes and
    // could not do without it.
    if( !bop.left.node || !bop.right.node || !settleresult(bop) ) return nullptr;
    checksigns(bop, leftbefore, rightbefore);
    if( op == OP_ANDALSO || op == OP_ORELSE || ASTISRELOP(op) ) {
        // A comparison's type does not follow its operands: SINGLE < SINGLE gives an INTEGER. The
        // operands themselves keep their common type.
        if( DTYPEPLAIN(bop.result.type) != DT_BOOLEAN ) bop.result.type = DT_INTEGER;
        bop.result.subtype = nullptr;
    }
    if( op == OP_SHL || op == OP_SHR ) settleshiftcount(bop);

    if( ASTFOLDBOP(bop, result) ) return result;
    // The other options have done their work by now. BOP_RIGHTFIRST is not passed on, so a node
    // that needs it gets it after it was made.
    result = buildnode(bop, options & (BOP_ALLOCRES | BOP_INVERSE), tempscope);
    if( istruth && result ) result->jointruth = true;
    // No test for null is needed: a concatenation is an OP_ADD, for which buildnode returns a
    // freshly taken node.
    if( step == TEXT_CONCAT ) result->wideness = ASTWIDENESS(bop.left.node) | ASTWIDENESS(bop.right.node);
    return result;
}

ASTNODEREC *ASTCREATEBOP(OPCODE op, ASTNODEREC *left, ASTNODEREC *right, SYMBOLREC *label,
                         unsigned options, uint32_t tempscope) {
    if( !left || !right ) return nullptr;
    if( label && ASTISRELOP(op) ) {
        // What comes back may be a call or a constant: only the conditional jump knows how to branch on each.
        ASTNODEREC *condition = createbop(op, left, right, options | BOP_ALLOCRES, tempscope);
        // A null condition is a refusal and is handed on as such.
        return condition ? ASTCREATECONDJUMP(condition, label, JUMP_IFTRUE | JUMP_KEEPTEMPS) : nullptr;
    }
    ASTNODEREC *result = createbop(op, left, right, options, tempscope);
    // An overload or a constant takes the right side as it is: its temporaries are the statement's.
    if( result && tempscope != TEMPSCOPE_STMT ) ASTTEMPSCOPEADOPT(tempscope);
    return result;
}

// ---- x += y

static ASTNODEREC *takesource(ASTNODEREC *&source, const ASTNODEREC *target) {
    // A text that lies somewhere is not copied, only its place is fixed; other values, and a
    // concatenation, go into a temporary.
    source = ASTKEEPRETURNED(source, target);
    const bool isplace = SYMBISSTRING(source->type) && source->kind != NODE_BOP;
    return isplace ? ASTFIXPLACE(source) : ASTSPILLTOTEMP(source);
}

// The statement that evaluates the target's address once, or null when the target may be written twice.
static ASTNODEREC *fixtarget(ASTNODEREC *&target, ASTNODEREC *&source) {
    const bool sourceacts = ASTHASSIDEEFFECTCALL(source);
    const bool moves = target->kind != NODE_VAR && sourceacts;  // a(i) += f(), which changes i
    if( !moves && !ASTHASSIDEEFFECTCALL(target) ) return nullptr;

    // Where a procedure returns the target, the source is taken first, as in an assignment.
    ASTNODEREC *before = sourceacts && ASTISRETURNEDPLACE(target) ? takesource(source, target) : nullptr;
    // A bit field has no address of its own, so the structure around it is fixed instead, and the
    // field is still selected from it.
    bool isbitfield = target->kind == NODE_FIELD && target->sym->var.bits > 0;
    // The source's statement comes first, then the target's address. ASTCREATELINK accepts null
    // for a part that is not needed.
    return ASTCREATELINK(before, ASTREUSEPLACE(isbitfield ? target->left : target, source));
}

ASTNODEREC *ASTCREATEOPASSIGN(OPCODE selfop, ASTNODEREC *target, ASTNODEREC *source,
                              SYMBOLREC *label, unsigned options) {
    if( !target || !source ) return nullptr;
    ERRMSGNUM error = ERR_NONE;
    if( SYMBOLREC *proc = SYMBLOOKUPSELFBINOPOVERLOAD(selfop, target, source, error) )
        return ASTCALLWITHARGS(proc, target, source);
    if( error != ERR_NONE ) return nullptr;

    // Has to happen before the target is copied: the copy then repeats the fixed place and not the
    // calls in it. In a(f()) += 1, f runs once.
    ASTNODEREC *before = fixtarget(target, source);
    // x += y becomes x = x + y. The target is needed twice, and a node can belong to one tree
    // only, hence the copy. `options` carries the pointer flags, so p += 1 is scaled like p + 1.
    ASTNODEREC *value = ASTCREATEBOP(ASTOPINFOTB[selfop].self, ASTCOPYTREE(target),
                                     source, label, options | BOP_ALLOCRES);
    ASTNODEREC *assign = value ? ASTCREATEASSIGN(target, value) : nullptr;
    if( !assign ) {
        ASTFREETREE(before);
        return nullptr;
    }
    return ASTCREATELINK(before, assign);
}

// ---- lowering

VREGREC *ASTLOADBOP(ASTNODEREC *node) {
    ASTNODEREC *left = node->left, *right = node->right;
    if( !left || !right ) return nullptr;
    // The conversions are told the operation's type before they are lowered; afterwards they are
    // freed and it would be too late.
    if( left->kind == NODE_CONV ) ASTCONVSETSTORETYPE(left, node->type, true);
    if( right->kind == NODE_CONV ) ASTCONVSETSTORETYPE(right, node->type, true);

    const bool isrightfirst = node->op.options & BOP_RIGHTFIRST;
    // Normally the left side is lowered first. With BOP_RIGHTFIRST it waits until the calls on the
    // right have run.
    VREGREC *a = isrightfirst ? nullptr : ASTLOWERFIRST(left, right);
    VREGREC *b = ASTLOWERNODE(right);
    if( isrightfirst ) a = ASTLOWERNODE(left);
    VREGREC *result = nullptr;
    // Both sides have been lowered in either case, which also frees them. Without emission there
    // is no code and no register, so null is returned.
    if( ast.emitting ) {
        bool negated = (node->op.options & BOP_INVERSE) != 0;
        // A comparison with a label jumps and leaves no value: the result stays null.
        if( node->op.label ) {
            ir.EMITBOP(node->op.op, a, b, nullptr, node->op.label, negated);
        } else {
            // Without a register of its own, the operation writes its result over the left
            // operand's, and `a` is what the caller gets.
            if( node->op.options & BOP_ALLOCRES ) result = ir.NEWVREGREG(DTYPEPLAIN(node->type), node->subtype);
            (result ? result : a)->vector = node->vector;
            ir.EMITBOP(node->op.op, a, b, result, nullptr, negated);
            if( !result ) result = a;
        }
    }
    return result;
}
