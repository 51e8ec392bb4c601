// SWAP, PEEK and POKE, NEW and DELETE.

#include "parser/built-ins/memory.h"

#include "ast/assign.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/mem.h"
#include "ast/place.h"
#include "ast/proc.h"
#include "ast/temp.h"
#include "ast/tree.h"
#include "ast/var.h"
#include "core/env.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "parser/declarations/init.h"
#include "parser/declarations/type.h"
#include "parser/expressions/atom.h"
#include "parser/expressions/expr.h"
#include "parser/expressions/variable.h"
#include "parser/notes.h"
#include "parser/recovery.h"
#include "runtime-calls/array.h"
#include "runtime-calls/string.h"
#include "symbols/access.h"
#include "symbols/member.h"
#include "symbols/type.h"
#include "symbols/var.h"

// ---- SWAP

static ASTNODEREC *swapoperand() {
    // Calls are let through here, and isplace later turns away those whose result can't be
    // swapped. A constant is reported but returned, so the other operand is still read.
    ASTNODEREC *expr = CVARORDEREF(VARORDEREF_CALLS);
    if( !expr ) ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
    else if( ASTISREADONLYEXPR(expr) ) ERRPOSTTOKEN(ERR_CANNOT_MODIFY_A_CONSTANT, true);
    return expr;
}

static bool isnarrowtext(DTYPE type) {
    DTYPE plain = DTYPEPLAIN(type);
    return plain == DT_ZSTRING || plain == DT_STRING || plain == DT_FIXSTR;
}

// An object becomes text only when the other operand is text. Two objects stay as they are and are
// swapped as records.
static void casttotext(ASTNODEREC *&expr, const ASTNODEREC *other) {
    if( DTYPEISUDT(expr->type) && (isnarrowtext(other->type) || DTYPEPLAIN(other->type) == DT_WSTRING) )
        ASTUDTCASTTOSTR(expr);
}

// One statement: the objects that say where the operands lie live until its end.
static void swapinsteps(ASTNODEREC *left, ASTNODEREC *right) {
    // Where an operand lies must be known before the other one has changed: swap i, a(i)
    const bool rightfirst = ASTISRETURNEDPLACE(left);
    // These are references, so the assignments below, which use `left` and `right`, see what
    // ASTREUSEPLACE makes of the operands in either order.
    ASTNODEREC *&first = rightfirst ? right : left, *&second = rightfirst ? left : right;
    ASTNODEREC *tree = ASTREUSEPLACE(first, second);
    tree = ASTCREATELINK(tree, ASTREUSEPLACE(second, nullptr));
    // Text is kept in a STRING, whatever kind it came from, since that takes any length.
    SYMBOLREC *temp = SYMBADDTEMPVAR(SYMBISSTRING(left->type) ? DTYPE(DT_STRING) : left->type, left->subtype);
    ASTTRACKTEMP(temp);
    // Three moves: with 1 and 2, the temporary takes 1, left takes 2, right takes 1. Each operand
    // occurs twice, so the reads use copies and the writes the trees themselves.
    tree = ASTCREATELINK(tree, ASTCREATEASSIGN(ASTCREATEVAR(temp), ASTCOPYTREE(left), ASSIGN_ISINIT));
    tree = ASTCREATELINK(tree, ASTCREATEASSIGN(left, ASTCOPYTREE(right)));
    ASTAPPENDSTMT(ASTCREATELINK(tree, ASTCREATEASSIGN(right, ASTCREATEVAR(temp))));
}

// The routines' arguments are evaluated from the last one on: where calls let it show, the left index is taken ahead.
// A place that a procedure returns comes behind the right operand, which may move it.
static void fixleft(ASTNODEREC *&left, const ASTNODEREC *right) {
    if( ASTISRETURNEDPLACE(left) ) return;
    if( ASTCALLSPROGRAM(left) || ASTCALLSPROGRAM(right) ) ASTAPPENDPARTSTMT(ASTFIXPLACE(left));
}

// Frees both operands, so the caller must not use them afterwards. The result is always false and
// can be returned directly.
static bool mismatch(ASTNODEREC *left, ASTNODEREC *right, ERRMSGNUM error = ERR_TYPE_MISMATCH) {
    ERRPOSTTOKEN(error);
    ASTFREETREE(left);
    ASTFREETREE(right);
    return false;
}

// In the classic dialect, assignments know that a text of fixed length does not end at its first zero. The routine,
// which swaps texts with different room, does not.
static bool losezeros(const ASTNODEREC *left, const ASTNODEREC *right) {
    const bool hasfixed = DTYPEPLAIN(left->type) == DT_FIXSTR || DTYPEPLAIN(right->type) == DT_FIXSTR;
    return COREISQB() && hasfixed && RTLSTRSIZEARG(left) != RTLSTRSIZEARG(right);
}

// A number or text that a procedure returns has no place that could keep the other operand. A function's record lies
// in one until the statement's end.
static bool isplace(ASTNODEREC *operand) {
    // Conversions that do nothing are peeled off, or a call below them would go unnoticed.
    const ASTNODEREC *value = ASTPEELNOOPCONV(operand);
    if( value->kind != NODE_CALL ) return true;
    // A property's result is refused even when it is a record.
    return DTYPEISUDT(value->type) && !(value->sym->pattrib & PATTR_PROPERTY);
}

static bool swapvalues(ASTNODEREC *left, ASTNODEREC *right) {
    casttotext(left, right);
    casttotext(right, left);
    // Tested after the casts, because a cast may have turned an operand into a call.
    if( !isplace(left) || !isplace(right) ) return mismatch(left, right, ERR_INVALID_DATA_TYPES);
    // This branch leaves before fixleft, since swapinsteps settles where both operands lie by
    // itself.
    if( isnarrowtext(left->type) && isnarrowtext(right->type) && losezeros(left, right) ) {
        swapinsteps(left, right);
        return true;
    }
    // Only text and records go to a routine with arguments. Numbers end in swapinsteps, which
    // keeps the order on its own.
    if( SYMBISSTRING(left->type) || DTYPEISUDT(left->type) ) fixleft(left, right);
    // Narrow text swaps only with narrow text and wide text only with wide text, as there is a
    // routine for each but none for a mix.
    if( isnarrowtext(left->type) )
        return isnarrowtext(right->type) ? RTLCALLSTRSWAP(left, right) : mismatch(left, right);
    if( DTYPEPLAIN(left->type) == DT_WSTRING )
        return DTYPEPLAIN(right->type) == DT_WSTRING ? RTLCALLWSTRSWAP(left, right) : mismatch(left, right);
    // Each side receives the other's value, so the assignment must be possible in both directions.
    if( !ASTCANASSIGN(left, right) || !ASTCANASSIGN(right, left) ) return mismatch(left, right);
    if( DTYPEISUDT(left->type) || DTYPEISUDT(right->type) ) return RTLCALLMEMSWAP(left, right);
    swapinsteps(left, right);
    return true;
}

static bool swapoperands() {
    ASTNODEREC *left = swapoperand(), *right = nullptr;
    if( left ) {
        HEXPECTCOMMA();
        right = swapoperand();
    }
    if( right ) return swapvalues(left, right);
    // An operand is missing, and swapoperand has posted that. The rest is skipped, and true tells
    // the caller that the statement is dealt with.
    ASTFREETREE(left);
    HSKIPSTMT();
    return true;
}

// In a block of its own, so that its temporaries end with it.
bool CSWAPSTATEMENT() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    ASTNODEREC *scope = HOPENSCOPE();
    bool isdone = swapoperands();
    // Closed whatever the result, so a failed swap doesn't leave the block open.
    HCLOSESCOPE(scope);
    return isdone;
}

// ---- PEEK and POKE

// [type,] address; null when the address cannot be one.
static ASTNODEREC *addressoperand(TYPESPEC &spec) {
    ASTNODEREC *address = CTYPEORVALUE(KW_SIZEOF, spec);
    // A value means that no type was given, and the byte at the address is meant: PEEK(p) against
    // PEEK(INTEGER, p).
    if( address ) {
        address = HREQUIREINDEX(address);
        spec.type = DT_UBYTE;
        spec.subtype = nullptr;
    } else {
        // Neither ANY nor text of fixed length can be read this way. UBYTE replaces them after the
        // error, so that the address can still be parsed.
        if( DTYPEPLAIN(spec.type) == DT_ANY || DTYPEPLAIN(spec.type) == DT_FIXSTR ) {
            ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES, true);
            spec.type = DT_UBYTE;
        }
        HEXPECTCOMMA();
        address = HREQUIREEXPR(DT_INTEGER);
    }
    DTCLASS cls = DTYPEROWOF(address->type).cls;
    // A floating-point address is converted, while an integer must have the size of a pointer:
    // with pointers of 8 bytes, one of 4 bytes is refused.
    if( cls == DTCLASS_FLOAT ) return ASTCREATECONV(DT_UINTEGER, nullptr, address);
    if( cls == DTCLASS_INTEGER && DTYPEROWOF(address->type).size == env.pointersize ) return address;
    ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
    ASTFREETREE(address);
    return nullptr;
}

bool CPOKESTATEMENT() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    TYPESPEC spec;
    ASTNODEREC *address = addressoperand(spec);
    // The comma and the value are read even when the address was refused, so that the parser
    // stands behind the whole statement before it gives up.
    HEXPECTCOMMA();
    ASTNODEREC *value = HREQUIREEXPR(DT_INTEGER);
    if( !address ) return false;
    if( COREOPTIONGET(OPT_PEDANTIC) & PEDANTIC_CONSTNESS )
        address = ASTCREATECONV(DTYPEADDPTR(spec.type), spec.subtype, address);
    // No assignment comes back when the value doesn't fit the type.
    if( ASTNODEREC *assign = ASTCREATEASSIGN(ASTCREATEDEREF(address, spec.type, spec.subtype), value) )
        ASTAPPENDSTMT(assign);
    else ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
    return true;
}

ASTNODEREC *CPEEKFUNCTION() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    HEXPECTLPAREN();
    TYPESPEC spec;
    ASTNODEREC *address = addressoperand(spec);
    // A refused address has been reported. The 0 lets the expression keep its type, so the parser
    // can go on.
    if( !address ) address = ASTCREATECONSTINT(0);
    HEXPECTRPAREN();
    // A dot behind the parenthesis goes on to a member, as in PEEK(T, p).x, and needs a record
    // type.
    if( LEXTOKENID(LEXOPT_NODOTS) != '.' ) return ASTCREATEDEREF(address, spec.type, spec.subtype);
    if( DTYPEISUDT(spec.type) ) {
        LEXADVANCE(LEXOPT_NODOTS);
        return CUDTMEMBER(spec.type, spec.subtype, address);
    }
    ERRPOSTTOKEN(ERR_SYMBOL_NOT_A_UDT_OR_ENUM, true);
    HSKIPSTMT();
    return nullptr;
}

// ---- NEW

namespace {
// The parts of a NEW expression, collected from left to right. The readers build on each other:
// readcount looks at the type, and readconstructor and readvalue look at the type and the count.
// The order of the calls in CNEWFUNCTION must therefore stay.
struct NEWEXPR {
    ASTNODEREC *placement = nullptr;
    TYPESPEC    type{};
    ASTNODEREC *count = nullptr;   // NEW type[count]
    ASTNODEREC *init = nullptr;
    bool        clear = true;      // what no initialiser fills

    // It is the brackets that count, not the number: NEW T[1] is a vector, too.
    OPCODE op() const { return count ? OP_NEWVEC : OP_NEW; }

    // (ANY) and {ANY}
    void leavealone() {
        // A STRING can't be left as it is, because its descriptor would then hold whatever was in
        // the memory.
        if( DTYPEPLAIN(type.type) == DT_STRING ) ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
        else clear = false;
    }

    void readplacement() {
        if( !LEXACCEPTTOKEN('(') ) return;
        placement = CEXPRMAIN();
        if( !placement ) ERRPOSTTOKEN(ERR_EXPECTED_EXPRESSION, true);
        if( !LEXACCEPTTOKEN(')') ) ERRPOSTTOKEN(ERR_EXPECTED_RPAREN);
    }

    void readtype() {
        type = CDECLTYPE();
        // Text buffers are refused. STRING takes their place after the error, so the rest is read
        // against a usable type.
        if( DTYPEISBUFFER(type.type) ) {
            ERRPOSTTOKEN(ERR_NEW_WITH_FIXED_LEN_STRING, true);
            type.type = DT_STRING;
        }
        if( type.subtype ) HPASSOVERMISUSE(type.subtype);
        HCHECKABSTRACTUDT(type.type, type.subtype);
    }

    void readanybraces() {
        if( !LEXACCEPTTOKEN('{') ) return;
        if( !LEXACCEPTTOKEN(KW_ANY) ) ERRPOSTTOKEN(ERR_NEW_ARRAY_ONLY_SUPPORTS_ANY);
        else if( SYMBDTYPEHASDEFCTOR(type.type, type.subtype) ) ERRWARNHERE(WARN_ANY_INITIALIZER_HAS_NO_EFFECT);
        else leavealone();
        HEXPECTCLOSING('}');
    }

    void readcount() {
        if( !LEXACCEPTTOKEN('[') ) return;
        count = HREQUIREEXPR(DT_INTEGER);
        HEXPECTCLOSING(']');
        readanybraces();
        // A constant count is checked against the range of UINTEGER right away. Any other is
        // converted when the program runs.
        count = count->kind == NODE_CONST ? ASTCREATECONSTINT(HCONSTINTCHECKED(count, DT_UINTEGER), DT_UINTEGER)
                                          : ASTCREATECONV(DT_UINTEGER, nullptr, count);
        if( count ) return;
        ERRPOSTTOKEN(ERR_TYPE_MISMATCH, true);
        // The count must not stay null after the error, or op() would take the expression for a
        // single object.
        count = ASTCREATECONSTINT(1, DT_UINTEGER);
    }

    void readconstructor() {
        if( LEXTOKENID() == '(' ) {
            // The error doesn't end the reading: the constructor's arguments are still parsed, so
            // that their tokens are passed.
            if( count ) ERRPOSTTOKEN(ERR_NEW_ARRAY_WITH_EXPLICIT_CONSTRUCTOR_CALL, true);
            init = CTEMPCONSTRUCT(type.subtype);
            return;
        }
        SYMBOLREC *ctor = SYMBSTRUCTDEFAULTCTOR(type.subtype);
        if( !ctor ) return HPOSTNODEFAULTCTOR(type.subtype);
        // A single object gets its constructor call as `init`. For a vector only the access is
        // checked here, and ASTEXPANDNEW gets no initialiser.
        if( !count ) init = CTEMPCONSTRUCT(type.subtype);
        else if( !SYMBCHECKACCESS(ctor) ) ERRPOSTTOKEN(ERR_DEFAULT_CONSTRUCTOR_HAS_NO_PUBLIC_ACCESS);
    }

    void readvalue(SYMBOLREC *pointer) {
        if( LEXTOKENID() != '(' ) return;
        if( count ) ERRPOSTTOKEN(ERR_NEW_ARRAY_ONLY_SUPPORTS_ANY, true);
        // The token behind the parenthesis tells (ANY) from a value, so it is looked at before
        // anything is passed.
        if( LEXAHEADID() == KW_ANY ) {
            // The two advances pass the parenthesis and ANY.
            LEXADVANCE();
            LEXADVANCE();
            leavealone();
            return HEXPECTRPAREN();
        }
        init = CVARINITVALUE(pointer, INITOPT_NONE, type.type, type.subtype);
        if( !init ) ERRPOSTTOKEN(ERR_EXPECTED_EXPRESSION);
    }
};
}

ASTNODEREC *CNEWFUNCTION() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    NEWEXPR expr;
    expr.readplacement();
    expr.readtype();
    expr.readcount();
    const DTYPE type = expr.type.type;
    SYMBOLREC  *subtype = expr.type.subtype;
    // The pointer exists before the initialiser is read, since readvalue parses the value against
    // it.
    SYMBOLREC  *pointer = SYMBADDTEMPVAR(DTYPEADDPTR(type), subtype);
    if( SYMBDTYPEHASCTOR(type, subtype) ) expr.readconstructor();
    else expr.readvalue(pointer);

    // Without brackets the count is 1. It isn't stored in `expr`, so op() still says OP_NEW.
    ASTNODEREC *count = expr.count ? expr.count : ASTCREATECONSTINT(1, DT_UINTEGER);
    ASTNODEREC *tree = ASTEXPANDNEW(expr.op(), pointer, count, expr.init, type, subtype, expr.clear, expr.placement);
    if( !tree ) ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
    // The link runs the allocation first and has the pointer as its value, so the expression
    // yields the new address.
    return ASTCREATELINK(tree, ASTCREATEVAR(pointer), LINK_RIGHT);
}

// ---- DELETE

static void checkdelete(const ASTNODEREC *pointer) {
    // The caller has made sure that this is a pointer. Its subtype is that of the target, which is
    // where the destructor is looked up.
    DTYPE target = DTYPEDROPPTR(pointer->type);
    if( DTYPEPLAIN(target) == DT_ANY ) ERRWARNHERE(WARN_DELETING_ANY_POINTER);
    if( DTYPEPLAIN(target) == DT_FWDREF ) ERRPOSTTOKEN(ERR_INCOMPLETE_TYPE, true);
    SYMBOLREC *dtor = DTYPEISUDT(target) ? SYMBSTRUCTDTOR(pointer->subtype) : nullptr;
    // Only reports. CDELETESTMT builds the statement in any case.
    if( dtor && !SYMBCHECKACCESS(dtor) ) ERRPOSTTOKEN(ERR_DESTRUCTOR_HAS_NO_PUBLIC_ACCESS);
}

void CDELETESTMT() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    // The brackets stand directly behind the keyword: DELETE[] p.
    const bool isarray = LEXACCEPTTOKEN('[');
    if( isarray && !LEXACCEPTTOKEN(']') ) {
        ERRPOSTTOKEN(ERR_EXPECTED_RBRACKET);
        return HSKIPTOTOKEN(']', true);
    }
    ASTNODEREC *pointer = CVARORDEREF(VARORDEREF_INSIDEEXPR);
    if( !pointer ) {
        ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
        return HSKIPSTMT();
    }
    if( !DTYPEISPTR(pointer->type) ) {
        ERRPOSTTOKEN(ERR_EXPECTED_POINTER);
        return ASTFREETREE(pointer);
    }
    checkdelete(pointer);
    // The brackets alone choose between the two forms. The type of p doesn't show whether it came
    // from NEW T or from NEW T[n], so the program must match them itself.
    ASTAPPENDSTMT(ASTEXPANDDELETE(isarray ? OP_DELVEC : OP_DEL, pointer));
}
