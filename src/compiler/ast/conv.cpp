// Conversions between types.
//
// One entry decides everything: whether the change is allowed, whether a CAST operator or the runtime
// library makes it, whether a constant takes the new value at once, or whether a node is needed. Many
// conversions change no bit: their nodes only give the operand another type, and callers look through them.

#include "ast/conv.h"

#include "ast/build.h"
#include "ast/call.h"
#include "ast/const.h"
#include "ast/tree.h"
#include "backend/ir.h"
#include "core/env.h"
#include "core/error.h"
#include "runtime-calls/string.h"
#include "symbols/access.h"
#include "symbols/overload.h"
#include "symbols/struct.h"
#include "symbols/type.h"

#include <cmath>

// Builds conversion nodes, folds converted constants and turns finished nodes into registers. A
// request passes through ASTCREATECONV in a fixed order: equal types first, then CAST operators of
// structures, then the checks of target and pointers, then texts and constants, and only what is
// left gets a NODE_CONV. The flags stored in such a node are decided when it is made: the peeling
// functions and ASTLOADCONV trust them and do not compare the types again. Nodes are often changed
// in place or freed, so a caller has to go on with the pointer it gets back.
static DTCLASS classof(DTYPE type) { return DTYPEROWOF(type).cls; }

static void warnconstdropped(unsigned options) {
    if( !(options & CONV_DONTWARNCONST) && (COREOPTIONGET(OPT_PEDANTIC) & PEDANTIC_CONSTNESS) )
        ERRWARNHERE(WARN_CONST_QUALIFIER_DISCARDED);
}

static ASTNODEREC *newconv(DTYPE type, SYMBOLREC *subtype, ASTNODEREC *expr, CONVDATA data) {
    // An object is converted where it lies, and a call may return it in registers.
    if( DTYPEISUDT(type) && expr->kind == NODE_CALL ) expr = ASTCALLRESULTTOTEMP(expr);
    ASTNODEREC *node = ASTALLOCNODE(NODE_CONV, type, subtype);
    node->left = expr;
    node->conv = data;
    return node;
}

// ---- CAST operators

static SYMBOLREC *findcast(DTYPE type, SYMBOLREC *subtype, ASTNODEREC *expr) {
    // Not passed on: for the callers of findcast a null result only means that they try something
    // else.
    ERRMSGNUM error;
    return SYMBLOOKUPCASTOVERLOAD(type, subtype, expr, OVLOPT_EXACTCAST, error);
}

bool ASTCASTOVERLOADCALL(DTYPE type, SYMBOLREC *subtype, ASTNODEREC *expr, unsigned options, ASTNODEREC *&call) {
    call = nullptr;
    if( !DTYPEISUDT(expr->type) ) return false;
    // Unlike in findcast the number matters here, because it is read after the lookup to tell a
    // failure from a plain absence of casts.
    ERRMSGNUM error = ERR_NONE;
    SYMBOLREC *cast = SYMBLOOKUPCASTOVERLOAD(type, subtype, expr,
                                             options & CONV_EXACTCAST ? OVLOPT_EXACTCAST : OVLOPT_NONE, error);
    if( cast ) call = ASTCALLWITHARGS(cast, expr);
    // An error counts as a decision too. ASTCREATECONV then hands the null call on instead of
    // trying other conversions for an expression that already failed.
    return cast || error != ERR_NONE;
}

// Without a matching operator the expression comes back as it was; after an error the result is
// null, so callers have to test it.
ASTNODEREC *ASTTRYCASTOVERLOAD(DTYPE type, SYMBOLREC *subtype, ASTNODEREC *expr) {
    ASTNODEREC *call;
    return ASTCASTOVERLOADCALL(type, subtype, expr, 0, call) ? call : expr;
}

// The text type that a structure extends, or DT_ANY.
static DTBASE texttypeof(const ASTNODEREC *expr) {
    if( !DTYPEISUDT(expr->type) || !SYMBISSTRUCT(expr->subtype) ) return DT_ANY;
    unsigned options = expr->subtype->udt.options;
    return options & UDTOPT_ISZSTRING ? DT_ZSTRING : options & UDTOPT_ISWSTRING ? DT_WSTRING : DT_ANY;
}

// On true `expr` has been replaced, and the old node is now an argument of the call. On false it
// is untouched.
bool ASTUDTCASTTOSTR(ASTNODEREC *&expr) {
    DTBASE text = texttypeof(expr);
    if( text == DT_ANY ) return false;
    SYMBOLREC *cast = findcast(text, nullptr, expr);
    if( !cast ) return false;
    expr = ASTCALLWITHARGS(cast, expr);
    if( !expr ) expr = ASTCREATEZEROVALUE(text, nullptr);  // a constant object, whose CAST is not: it has been reported
    return true;
}

// Pointers and character types are no numbers here, whatever class their table row gives.
static bool isnumber(DTYPE type) {
    const DTCLASS cls = classof(type);
    return (cls == DTCLASS_INTEGER || cls == DTCLASS_FLOAT) && !DTYPEISPTR(type) && !DTYPEISCHARS(type);
}

// A structure that behaves as a text: its exact CAST, or the one to a pointer to its text, which is no number.
static SYMBOLREC *findtextcast(DTYPE type, SYMBOLREC *subtype, ASTNODEREC *expr, unsigned options) {
    DTBASE text = texttypeof(expr);
    if( text == DT_ANY ) return nullptr;
    SYMBOLREC *cast = findcast(type, subtype, expr);
    // For a number the search ends here unless CONV_BESTCAST is set, so that ASTCREATECONV can
    // still look for a CAST to some other number type.
    if( cast || (isnumber(type) && !(options & CONV_BESTCAST)) ) return cast;
    // The call made from this cast yields a pointer to the text, which need not be the type that
    // was asked for.
    return findcast(DTYPEPTRTO(text), nullptr, expr);
}

// ---- what is allowed

bool ASTCHECKPTRCOMPAT(DTYPE type, SYMBOLREC *subtype, PARAMMODE mode, const ASTNODEREC *expr) {
    if( !DTYPEISPTR(expr->type) ) {
        // Of all values that are no pointers only the integer constant 0 passes, as the null
        // pointer. A variable is refused even when it has the size of a pointer.
        return expr->kind == NODE_CONST && DTYPEROWOF(expr->type).cls == DTCLASS_INTEGER && expr->value.i == 0;
    }
    const unsigned levels = DTYPEPTRS(type), exprlevels = DTYPEPTRS(expr->type);
    // An ANY PTR takes an INTEGER PTR PTR (1 <= 2), but an ANY PTR PTR does not take an INTEGER
    // PTR (2 > 1).
    if( DTYPEBASE(type) == DT_ANY ) return DTYPEBASE(expr->type) == DT_ANY || levels <= exprlevels;
    if( DTYPEBASE(expr->type) == DT_ANY ) return exprlevels <= levels;
    // Both types are compared without their constness, which is no matter of this test.
    return SYMBTYPEMATCHSCORE(DTYPEPLAIN(type), subtype, mode, DTYPEPLAIN(expr->type), expr->subtype) > MATCH_NONE;
}

static int ASTPTRERRNUM(unsigned options) { return options & CONV_WANTPTR ? ERR_EXPECTED_POINTER : ERR_TYPE_MISMATCH; }

static bool iszeroconst(const ASTNODEREC *expr) { return expr && expr->kind == NODE_CONST && ASTCONSTISZERO(expr); }

int ASTCHECKSCALARTOPTR(DTYPE fromtype, ASTNODEREC *expr, unsigned options) {
    // With pointers of 8 bytes a LONG variable is refused for its 4 bytes, while a LONGINT
    // variable or a LONG constant 0 passes.
    if( classof(fromtype) == DTCLASS_INTEGER && (iszeroconst(expr) || DTYPEROWOF(fromtype).size == env.pointersize) )
        return ERR_NONE;
    return ASTPTRERRNUM(options);
}

static bool arerelated(SYMBOLREC *a, SYMBOLREC *b) {
    return a == b || SYMBBASEDISTANCE(a, b) > 0 || SYMBBASEDISTANCE(b, a) > 0;
}

// Returns 0 when the cast is fine. Two types that are no pointers pass at once, since there is
// nothing to check about them here.
static int ASTCHECKPTRCAST(DTYPE type, SYMBOLREC *subtype, DTYPE fromtype, ASTNODEREC *expr, unsigned options) {
    if( !DTYPEISPTR(type) ) {
        if( !DTYPEISPTR(fromtype) ) return ERR_NONE;
        bool fits = classof(type) == DTCLASS_INTEGER && DTYPEROWOF(type).size == env.pointersize;
        return fits || iszeroconst(expr) ? ERR_NONE : ASTPTRERRNUM(options);
    }
    if( !DTYPEISPTR(fromtype) ) return ASTCHECKSCALARTOPTR(fromtype, expr, options);

    SYMBOLREC *fromsub = expr->subtype;
    auto isudtptr = [](DTYPE t) { return DTYPEBASE(t) == DT_STRUCT; };
    auto isderived = [&](DTYPE t, const SYMBOLREC *sub) { return isudtptr(t) && SYMBISSTRUCT(sub) && sub->udt.base; };
    bool bothudt = isudtptr(type) && isudtptr(fromtype);
    // Only structures with a base are guarded. If B extends A, then A PTR and B PTR convert both
    // ways and ANY PTR goes with either, but INTEGER PTR to B PTR is an error. Two structures that
    // both lack a base are not compared at all.
    if( isderived(type, subtype) ) {
        if( bothudt ) {
            if( !arerelated(fromsub, subtype) ) return ERR_CASTING_DERIVED_FROM_UNRELATED_POINTER;
        } else if( DTYPEBASE(fromtype) != DT_ANY ) {
            return ERR_CASTING_DERIVED_FROM_INCOMPATIBLE_POINTER;
        }
    }
    if( isderived(fromtype, fromsub) ) {
        if( bothudt ) {
            if( !arerelated(fromsub, subtype) ) return ERR_CASTING_DERIVED_TO_UNRELATED_POINTER;
        } else if( DTYPEBASE(type) != DT_ANY ) {
            return ERR_CASTING_DERIVED_TO_INCOMPATIBLE_POINTER;
        }
    }
    return ERR_NONE;
}

// Answers without building or changing anything. CAST operators are not looked up, so a structure
// only converts to one of its bases.
bool ASTCANCONVERT(DTYPE type, SYMBOLREC *subtype, ASTNODEREC *expr) {
    if( DTYPEISUDT(type) || DTYPEISUDT(expr->type) )
        return DTYPEISUDT(type) && DTYPEISUDT(expr->type) && SYMBBASEDISTANCE(expr->subtype, subtype) > 0;
    if( classof(expr->type) == DTCLASS_STRING || ASTCHECKPTRCAST(type, subtype, expr->type, expr, 0) ) return false;
    return !DTYPEISCHARS(expr->type) || expr->kind == NODE_DEREF;
}

static bool targetallowed(DTYPE type, SYMBOLREC *subtype, const ASTNODEREC *expr, unsigned options) {
    switch( DTYPEPLAIN(type) ) {
    case DT_ANY: case DT_ZSTRING: case DT_WSTRING: case DT_STRING: case DT_FIXSTR: return false;
    case DT_STRUCT:
        // A structure that gets this far found no CAST, which leaves the step to a base. Going
        // from a base down to a derived structure is refused.
        return DTYPEISUDT(expr->type) && !(options & CONV_NOBASE) && SYMBBASEDISTANCE(expr->subtype, subtype) > 0;
    }
    return !DTYPEISUDT(expr->type);
}

// ---- constants

static bool floatfitssingle(double value) {
    constexpr double SMALLEST = 2e-45, LARGEST = 3e38;  // roughly: beyond them the exact test decides
    const double magnitude = std::fabs(value);
    if( value == 0 || (magnitude >= SMALLEST && magnitude <= LARGEST) ) return true;
    const float single = float(value);
    // 1e39 turns infinite and 1e-50 turns into 0, so neither fits. A value that was infinite
    // before does.
    return single != 0 && (!std::isinf(single) || std::isinf(value));
}

static bool constantfits(DTYPE type, const ASTNODEREC *constant) {
    const auto within = [&](int64_t low, int64_t high) {
        const int64_t value = ASTCONSTGETINT(constant);
        return value >= low && value <= high;
    };
    if( type == DT_BOOLEAN ) return within(-1, 1);
    if( type == DT_SINGLE ) return floatfitssingle(ASTCONSTGETFLT(constant));
    // Either signedness is fine: -1 and 255 both are ways to write a byte.
    switch( DTYPEROWOF(type).sizeclass ) {
    case SIZECLASS_BYTE: case SIZECLASS_UBYTE:   return within(INT8_MIN, UINT8_MAX);
    case SIZECLASS_SHORT: case SIZECLASS_USHORT: return within(INT16_MIN, UINT16_MAX);
    case SIZECLASS_LONG: case SIZECLASS_ULONG:   return within(INT32_MIN, UINT32_MAX);
    case SIZECLASS_LONGINT: case SIZECLASS_ULONGINT:
        // An integer constant fits in any case. A float is compared as a float, because as an
        // integer it would already have been forced into 64 bits; the range spans both the signed
        // and the unsigned type.
        return DTYPEROWOF(constant->type).cls != DTCLASS_FLOAT
               || (constant->value.f >= -0x1p63 && constant->value.f <= 0x1p64);
    default:
        return true;
    }
}

// Only warns, and the conversion goes on. ast.hidewarnings is a counter, so nested sections can
// silence it.
static void ASTCHECKCONSTOVERFLOW(DTYPE type, const ASTNODEREC *constant) {
    if( ast.hidewarnings == 0 && !constantfits(DTYPEPLAIN(type), constant) )
        ERRWARNHERE(WARN_OVERFLOW_IN_CONSTANT_CONVERSION);
}

// Cuts the value to its size and extends it to 64 bits again, by sign or by zeros: 200 as a BYTE
// is -56, and -1 as a UBYTE is 255.
static int64_t casttoint(int64_t value, DTSIZECLASS size) {
    switch( size ) {
    case SIZECLASS_BYTE:   return int8_t(value);
    case SIZECLASS_UBYTE:  return uint8_t(value);
    case SIZECLASS_SHORT:  return int16_t(value);
    case SIZECLASS_USHORT: return uint16_t(value);
    case SIZECLASS_LONG:   return int32_t(value);
    case SIZECLASS_ULONG:  return uint32_t(value);
    default:               return value;
    }
}

// As compiled programs do it: what no LONG holds becomes the lowest one, also for smaller types.
static int64_t floattolong(double value) {
    const int64_t rounded = ASTROUNDTOINT(value);
    // So 300.0 as a UBYTE is cut to 44, but 3e9 first becomes INT32_MIN, whose low byte is 0.
    return rounded == int32_t(rounded) ? rounded : INT32_MIN;
}

static int64_t floattoulongint(double value) {
    constexpr double safelysigned = 1e16;
    if( value < safelysigned ) return ASTROUNDTOINT(value);
    // Half the value stays within the signed range for anything below 2^64: 2^63 is rounded as
    // 2^62 and then doubled. No digit is lost, since doubles of this size are all even integers.
    return int64_t(uint64_t(ASTROUNDTOINT(value * 0.5)) * 2);
}

static void ASTCONSTCASTVALUE(DTYPE type, ASTNODEREC *constant) {
    // The source type is read from the node, so the node must still have its old type when this
    // runs.
    const DTYPEROW &from = DTYPEROWOF(constant->type);
    DTSIZECLASS size = DTYPEROWOF(type).sizeclass;
    CONSTVAL &value = constant->value;
    if( size == SIZECLASS_NONE || (from.cls != DTCLASS_FLOAT && from.cls != DTCLASS_INTEGER) ) return;

    if( from.cls == DTCLASS_FLOAT ) {
        const double real = ASTCONSTGETSTORED(constant);
        switch( size ) {
        // The value is left alone and not replaced by `real`, so a SINGLE constant keeps the extra
        // digits it was computed with.
        case SIZECLASS_DOUBLE:   return;
        case SIZECLASS_SINGLE:   value.f = double(float(real)); return;
        case SIZECLASS_BOOLEAN:  value.i = real != 0.0 ? -1 : 0; return;
        case SIZECLASS_ULONGINT: value.i = floattoulongint(real); return;
        // ULONG must not take the way of the smaller types: 3e9 fits it, but floattolong would
        // make it INT32_MIN.
        case SIZECLASS_ULONG:
        case SIZECLASS_LONGINT:  value.i = casttoint(ASTROUNDTOINT(real), size); return;
        default:                 value.i = casttoint(floattolong(real), size); return;
        }
    }
    int64_t number = value.i;
    switch( size ) {
    // An unsigned number lies in a signed field. All bits set in a ULONGINT reads as -1 and has to
    // become about 1.8e19.
    case SIZECLASS_DOUBLE:  value.f = from.issigned ? double(number) : double(uint64_t(number)); return;
    case SIZECLASS_SINGLE:  value.f = from.issigned ? double(float(number)) : double(float(uint64_t(number))); return;
    case SIZECLASS_BOOLEAN: value.i = number ? -1 : 0; return;
    default:                value.i = casttoint(number, size); return;
    }
}

// ---- the conversion itself

static ASTNODEREC *changeconstness(DTYPE type, SYMBOLREC *subtype, ASTNODEREC *expr, unsigned options) {
    if( (type & DT_CONSTMASK) == (expr->type & DT_CONSTMASK) ) return expr;
    if( expr->kind == NODE_CONST ) {
        // A constant has no storage whose constness could be lost, so it is relabelled without a
        // warning or a new node.
        ASTSETNODETYPE(expr, type, subtype);
        return expr;
    }
    warnconstdropped(options);
    return newconv(type, subtype, expr, { false, false, true });
}

static bool changesvalue(DTYPE type, DTYPE fromtype) {
    if( classof(type) != classof(fromtype) ) return true;
    if( DTYPEISUDT(type) ) return false;
    // True is 1 in memory and -1 as a number.
    if( DTYPEPLAIN(type) == DT_BOOLEAN || DTYPEPLAIN(fromtype) == DT_BOOLEAN )
        return DTYPEPLAIN(type) != DTYPEPLAIN(fromtype);
    // Signedness alone changes no bit: LONG to ULONG only relabels, while LONG to SHORT needs
    // code.
    return DTYPEROWOF(type).size != DTYPEROWOF(fromtype).size;
}

static bool dropsptrconst(DTYPE type, SYMBOLREC *subtype, const ASTNODEREC *expr, unsigned options) {
    WARNMSGNUM warning = WARN_NONE;
    // A failed check leads to true in both cases below; `warning` only selects the message.
    if( SYMBCHECKCONSTASSIGN(type, expr->type, subtype, expr->subtype, PARAMMODE_NONE, warning) ) return false;
    if( warning == WARN_NONE ) warnconstdropped(options);
    else if( !(options & CONV_DONTWARNFUNCPTR) ) ERRWARNHERE(warning, {}, ERRFORM_BLANK, " in function pointer");
    return true;
}

ASTNODEREC *ASTCREATECONV(DTYPE type, SYMBOLREC *subtype, ASTNODEREC *expr, unsigned options, int *error) {
    if( error ) *error = ERR_NONE;
    if( !expr ) return nullptr;
    if( DTYPEPLAIN(type) == DTYPEPLAIN(expr->type) && subtype == expr->subtype )
        return changeconstness(type, subtype, expr, options);

    if( DTYPEISUDT(expr->type) ) {
        if( SYMBOLREC *cast = findtextcast(type, subtype, expr, options) ) return ASTCALLWITHARGS(cast, expr);
        // Makes a text of the structure, so that the string branch further down can let the
        // runtime library read a number from it.
        if( options & CONV_EXPLICIT ) ASTUDTCASTTOSTR(expr);
        ASTNODEREC *call;
        if( ASTCASTOVERLOADCALL(type, subtype, expr, options, call) ) {
            // The operator may yield another number type than the one wanted: if a LONG is asked
            // for and the CAST gives a DOUBLE, the second pass converts the call's result. A null
            // call comes back as null.
            const bool isfinished = (options & CONV_BESTCAST) || !isnumber(type);
            return isfinished ? call : ASTCREATECONV(type, subtype, call, options, error);
        }
    }
    if( !targetallowed(type, subtype, expr, options) ) return nullptr;
    if( (options & CONV_INTONLY) && classof(expr->type) != DTCLASS_INTEGER ) return nullptr;
    if( !(options & CONV_DONTCHKPTR) ) {
        if( int refusal = ASTCHECKPTRCAST(type, subtype, expr->type, expr, options) ) {
            if( error ) *error = refusal;
            return nullptr;
        }
    }
    if( SYMBISSTRING(expr->type) ) {
        if( options & CONV_EXPLICIT ) return RTLCALLVAL(expr, type);
        // A character reached through a pointer goes on as a number; any other text needs an
        // explicit conversion.
        if( !DTYPEISCHARS(expr->type) || expr->kind != NODE_DEREF ) return nullptr;
    }

    if( expr->kind == NODE_CONST ) {
        // The order counts: the warning needs the value before it is cut, and the cast needs the
        // old type, which is overwritten last.
        ASTCHECKCONSTOVERFLOW(type, expr);
        ASTCONSTCASTVALUE(type, expr);
        expr->type = type;
        expr->subtype = subtype;
        return expr;
    }

    bool changes = changesvalue(type, expr->type);
    // Two steps that both keep the bits share one node, so relabelling LONG to ULONG and back does
    // not build a chain.
    if( !changes && expr->kind == NODE_CONV && !expr->conv.changesvalue ) {
        ASTSETNODETYPE(expr, type, subtype);
        return expr;
    }
    CONVDATA data = { changes, false, false };
    if( DTYPEISPTR(type) && DTYPEISPTR(expr->type) ) data.dropsconst = dropsptrconst(type, subtype, expr, options);
    // The x87 registers hold more digits than a SINGLE, so going down from DOUBLE needs a rounding
    // step of its own there.
    data.roundtosingle = changes && (env.backendbits & BACKEND_X87) && DTYPEPLAIN(expr->type) == DT_DOUBLE &&
                         DTYPEPLAIN(type) == DT_SINGLE;
    return newconv(type, subtype, expr, data);
}

// ---- looking through conversions

ASTNODEREC *ASTPEELRELABELCONV(ASTNODEREC *node) {
    // Looks through one node only, and also through one that drops constness; ASTPEELNOOPCONV
    // stops at the latter.
    return node && node->kind == NODE_CONV && !node->conv.changesvalue ? node->left : node;
}

ASTNODEREC *ASTPEELNOOPCONV(ASTNODEREC *node) {
    return node && node->kind == NODE_CONV && !node->conv.changesvalue && !node->conv.dropsconst ? node->left : node;
}

// Frees the conversion node but not its operand, so the old pointer must not be used afterwards.
// The peeling functions leave the tree intact.
ASTNODEREC *ASTSTRIPNOOPCONV(ASTNODEREC *node) {
    ASTNODEREC *inner = ASTPEELNOOPCONV(node);
    if( inner != node ) ASTFREENODE(node);
    return inner;
}

// Goes through conversions that change the value as well, so the result may differ from the node
// in type and in value.
ASTNODEREC *ASTPEELALLCONV(ASTNODEREC *node) {
    while( node && node->kind == NODE_CONV ) node = node->left;
    return node;
}

ASTNODEREC *ASTSTRIPALLCONV(ASTNODEREC *node) {
    while( node && node->kind == NODE_CONV ) {
        // Has to be read before the node is freed.
        ASTNODEREC *inner = node->left;
        ASTFREENODE(node);
        node = inner;
    }
    return node;
}

// A store to a single rounds by itself, so the explicit rounding would be done twice.
void ASTCONVSETSTORETYPE(ASTNODEREC *node, DTYPE storetype, bool value) {
    constexpr int smallestfloat = 4;
    // A flag that is cleared stays cleared: later calls return here and cannot set it again.
    if( !node->conv.roundtosingle ) return;
    // For a SINGLE the caller decides through `value`. Other types keep the rounding from 4 bytes
    // up and lose it below, as with a SHORT.
    node->conv.roundtosingle = storetype == DT_SINGLE ? value : DTYPEROWOF(storetype).size >= smallestfloat;
}

// ---- lowering

VREGREC *ASTLOADCONV(ASTNODEREC *node) {
    VREGREC *operand = ASTLOWERNODE(node->left);
    // The operand is lowered even when nothing is emitted. This test must come before `operand` is
    // used, as a nested conversion returns null in that case.
    if( !ast.emitting ) return nullptr;

    operand->vector = node->vector;
    if( !node->conv.changesvalue ) {
        // No instruction is needed: the operand's own register gets the new type and is passed on.
        ir.SETVREGDATATYPE(operand, node->type, node->subtype);
        return operand;
    }
    VREGREC *result = ir.NEWVREGREG(node->type, node->subtype);
    result->vector = node->vector;
    ir.EMITCONVERT(result, operand);
    // The registers' types are checked besides the flag, because rounding makes sense only if the
    // operand really arrived as a DOUBLE.
    if( node->conv.roundtosingle && operand->type == DT_DOUBLE && result->type == DT_SINGLE )
        ir.EMITUOP(OP_CONVFD2FS, result, nullptr);
    return result;
}
