// IIF: one of two branches stores its value into a temporary, which is the value of the whole.

#include "ast/iif.h"

#include "ast/assign.h"
#include "ast/branch.h"
#include "ast/build.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/init.h"
#include "ast/optimiser/opt.h"
#include "ast/temp.h"
#include "ast/tree.h"
#include "ast/unwind.h"
#include "ast/var.h"
#include "backend/ir.h"
#include "symbols/label.h"
#include "symbols/type.h"
#include "symbols/var.h"

static bool istext(DTYPE type) { return type == DT_ZSTRING || type == DT_STRING || type == DT_FIXSTR; }

static FULLTYPE plaintype(const ASTNODEREC *expr) { return { DTYPEPLAIN(expr->type), expr->subtype }; }

// The common type of both branches; DT_NONE when there is none.
static FULLTYPE ASTIIFRESULTTYPE(FULLTYPE a, FULLTYPE b) {
    constexpr FULLTYPE none;
    const bool isptr = DTYPEISPTR(a.type), isotherptr = DTYPEISPTR(b.type);
    if( isptr && isotherptr ) return a == b ? a : none;
    if( isptr || isotherptr ) {
        const DTYPE scalar = isptr ? b.type : a.type;
        if( DTYPEROWOF(scalar).cls != DTCLASS_INTEGER || DTYPEISCHARS(scalar) ) return none;
        return isptr ? a : b;
    }
    if( istext(a.type) || istext(b.type) ) return istext(a.type) && istext(b.type) ? FULLTYPE{ DT_STRING } : none;
    if( a.type == DT_WSTRING || b.type == DT_WSTRING ) return a.type == b.type ? FULLTYPE{ DT_WSTRING } : none;
    if( a.type == DT_STRUCT || b.type == DT_STRUCT ) return a == b ? a : none;

    if( a.type == DT_ENUM && a == b ) return a;
    if( a.type == DT_ENUM ) a = { DT_INTEGER };
    if( b.type == DT_ENUM ) b = { DT_INTEGER };
    return SYMBPROMOTETYPES(a, b);
}

namespace {
struct IIFBRANCH {
    ASTNODEREC *expr;
    uint32_t    scope;

    // What it makes belongs to the branch: it is destroyed at its end.
    template<class BUILD>
    void within(BUILD build) {
        if( scope != TEMPSCOPE_STMT ) ASTPUSHTEMPSCOPE(scope);
        expr = build(expr);
        if( scope != TEMPSCOPE_STMT ) ASTPOPTEMPSCOPE();
    }
};
}

static ASTNODEREC *choosebranch(ASTNODEREC *condition, IIFBRANCH live, IIFBRANCH dead) {
    if( ASTCONSTISZERO(condition) ) std::swap(live, dead);
    ASTFREETREE(dead.expr);
    if( dead.scope != TEMPSCOPE_STMT ) ASTTEMPSCOPEDISCARD(dead.scope);
    if( live.scope != TEMPSCOPE_STMT ) ASTTEMPSCOPEADOPT(live.scope);
    ASTFREENODE(condition);
    return live.expr;
}

// A structure that behaves as the text that the other branch yields becomes one.
static void casttotext(ASTNODEREC *&expr, const ASTNODEREC *other) {
    if( !DTYPEISUDT(expr->type) || !expr->subtype ) return;
    const unsigned options = expr->subtype->udt.options;
    const DTYPE    type    = DTYPEPLAIN(other->type);
    if( !(type == DT_ZSTRING && (options & UDTOPT_ISZSTRING)) && !(type == DT_WSTRING && (options & UDTOPT_ISWSTRING)) )
        return;
    if( ASTUDTCASTTOSTR(expr) ) ASTSETNODETYPE(expr, expr->type & ~DT_CONSTMASK, expr->subtype);
}

// Null: it can be neither constructed nor stored, as a pointer and a number that is too small for one.
static ASTNODEREC *storebranch(SYMBOLREC *result, ASTNODEREC *expr) {
    bool constructed = false;
    if( SYMBHASCTOR(result) ) expr = ASTCONSTRUCTFROM(result, expr, PARAMMODE_UNSET, constructed);
    if( constructed ) return expr ? ASTSETCTORINSTANCE(expr, ASTCREATEVAR(result)) : nullptr;
    return ASTCREATEASSIGN(ASTCREATEVAR(result), expr, ASSIGN_ISINIT);
}

// Fills the branches so that each stores its value; the result reads it. Null: it cannot be constructed or stored.
static ASTNODEREC *storebranches(DTYPE type, SYMBOLREC *subtype, IIFBRANCH &first, IIFBRANCH &second,
                                 SYMBOLREC *&result) {
    const bool iswide = DTYPEPLAIN(type) == DT_WSTRING;
    result = SYMBADDTEMPVAR(iswide ? DTYPE(DT_WSTRINGPTR) : type, subtype);
    if( iswide ) result->stats |= STAT_WSTRING;
    ASTTRACKTEMP(result);
    ASTNODEREC *value = iswide ? ASTDEREFPTRVAR(result) : ASTCREATEVAR(result);

    if( iswide ) {
        for( IIFBRANCH *branch : { &first, &second } ) {
            branch->within([&](ASTNODEREC *expr) { return ASTASSIGNWSTRTEMP(result, expr, ASSIGN_ISINIT); });
        }
        return value;
    }

    bool stored = true;
    for( IIFBRANCH *branch : { &first, &second } ) {
        branch->within([&](ASTNODEREC *expr) { return storebranch(result, expr); });
        if( !branch->expr ) stored = false;
    }
    return stored ? value : nullptr;
}

ASTNODEREC *ASTCREATEIIF(ASTNODEREC *condition, ASTNODEREC *trueexpr, uint32_t truescope,
                         ASTNODEREC *falseexpr, uint32_t falsescope) {
    if( !condition ) return nullptr;
    IIFBRANCH first{ trueexpr, truescope }, second{ falseexpr, falsescope };
    if( condition->kind == NODE_CONST ) return choosebranch(condition, first, second);

    if( first.expr->type != second.expr->type ) {
        casttotext(first.expr, second.expr);
        casttotext(second.expr, first.expr);
        IIFBRANCH &wide = DTYPEPLAIN(first.expr->type) == DT_WSTRING ? first : second;
        IIFBRANCH &other = &wide == &first ? second : first;
        wide.within([&](ASTNODEREC *text) {
            ASTNARROWPAIR(text, other.expr);
            return text;
        });
    }
    auto [type, subtype] = ASTIIFRESULTTYPE(plaintype(first.expr), plaintype(second.expr));
    if( DTYPEISNONE(type) ) return nullptr;
    // A text of variable length is filled by the runtime library, which takes no constant.
    if( type != DT_STRING ) type |= (first.expr->type | second.expr->type) & DT_CONSTMASK;
    // A pointer to a CVA_LIST stays that: C has a type of its own for it. The other branch may be 0.
    if( DTYPEISPTR(type) )
        type |= (DTYPEISPTR(first.expr->type) ? first : second).expr->type & DT_ALIASMASK;

    const auto  wideness   = ASTWIDENESS(first.expr) | ASTWIDENESS(second.expr);
    const bool  istruth    = ASTISTRUTH(first.expr) && ASTISTRUTH(second.expr);
    SYMBOLREC  *falselabel = SYMBNEWLABEL({}, SYMBOPT_DECLARE);
    ASTNODEREC *jump       = ASTCREATECONDJUMP(condition, falselabel, JUMP_IFFALSE | JUMP_KEEPTEMPS);
    if( !jump ) return nullptr;

    SYMBOLREC  *result;
    ASTNODEREC *value = storebranches(type, subtype, first, second, result);
    if( !value ) return nullptr;
    for( IIFBRANCH *branch : { &first, &second } ) {
        branch->within([](ASTNODEREC *expr) { return ASTSIMPLIFYTREE(ASTHOISTTYPEINIS(expr)); });
    }
    // Only now: a flush may let the scopes' ids start anew, and the second branch still holds one.
    for( IIFBRANCH *branch : { &first, &second } ) {
        if( branch->scope != TEMPSCOPE_STMT )
            branch->expr = ASTCREATELINK(branch->expr, ASTFLUSHTEMPDTORS(branch->scope));
    }

    ASTNODEREC *node = ASTALLOCNODE(NODE_IIF, value->type, value->subtype);
    node->sym            = result;
    node->iif            = { falselabel };
    node->left           = value;
    node->jointruth      = istruth;
    node->wideness       = wideness;
    // Not ASTCREATELINK: a branch without code must keep its place.
    ASTNODEREC *branches = ASTALLOCNODE(NODE_LINK, DT_ANY);
    branches->link.result = LINK_NONE;
    branches->left        = first.expr;
    branches->right       = second.expr;
    node->right = ASTALLOCNODE(NODE_LINK, DT_ANY);
    node->right->link.result = LINK_NONE;
    node->right->left        = jump;
    node->right->right       = branches;
    return node;
}

VREGREC *ASTLOADIIF(ASTNODEREC *node) {
    ASTNODEREC *outer = node->right, *branches = outer->right;
    SYMBOLREC  *end = SYMBNEWLABEL({}, SYMBOPT_DECLARE);
    if( ast.emitting ) ir.EMITSPILLREGS();
    ASTLOWERNODE(outer->left);

    ASTLOWERNODE(branches->left);
    if( ast.emitting ) {
        ir.EMITBRANCH(OP_JMP, end);
        ir.EMITQUEUEDLABEL(node->iif.falselabel);
        ir.EMITSPILLREGS();
    }
    ASTLOWERNODE(branches->right);
    if( ast.emitting ) ir.EMITQUEUEDLABEL(end);
    ASTLOWERBIRTH(node->sym);

    VREGREC *result = ASTLOWERNODE(node->left);
    ASTFREENODE(branches);
    ASTFREENODE(outer);
    return result;
}
