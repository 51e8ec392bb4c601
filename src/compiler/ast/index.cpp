// Indexed arrays, and the run-time checks of indexes and pointers.

#include "ast/index.h"

#include "ast/assign.h"
#include "ast/bop.h"
#include "ast/branch.h"
#include "ast/call.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/fold.h"
#include "ast/proc.h"
#include "ast/tree.h"
#include "ast/unwind.h"
#include "ast/var.h"
#include "backend/ir.h"
#include "core/env.h"
#include "lexer/lex.h"
#include "runtime-calls/error.h"
#include "symbols/label.h"
#include "symbols/struct.h"
#include "symbols/var.h"

#include <algorithm>

// ---- elements

ASTNODEREC *ASTCREATEIDX(ASTNODEREC *array, ASTNODEREC *index) {
    ASTNODEREC *node = ASTALLOCNODE(NODE_IDX, array->type, array->subtype);
    node->sym   = array->sym;
    node->idx   = { 0, 1 };
    node->left  = index;
    node->right = array;
    return node;
}

static bool haselementselsewhere(const SYMBOLREC *array) { return array->attrib & (ATTR_DYNAMIC | ATTR_PARAMBYDESC); }

// Bounds may lie near -2^63: the sum is in range, and what comes on the way need not be.
int64_t ASTOWNOFFSET(const ASTNODEREC *expr) {
    if( expr->kind != NODE_IDX ) return expr->var.ofs;
    const SYMBOLREC *array = expr->sym;
    if( haselementselsewhere(array) ) return expr->idx.ofs;
    return int64_t(uint64_t(expr->idx.ofs) + uint64_t(expr->right->var.ofs) + uint64_t(array->var.diff)
                   + uint64_t(array->offset));
}

// The runtime library aligns the arrays that it allocates. A parameter can be an array in a packed record.
static int elementalignment(const SYMBOLREC *array) {
    return array->attrib & ATTR_PARAMBYDESC ? 1 : SYMBPLACEALIGNMENT(array->type, array->subtype);
}

VREGREC *ASTLOADIDX(ASTNODEREC *node) {
    ASTNODEREC *array = node->right;
    if( !array ) return nullptr;
    VREGREC *index  = ASTLOWERNODE(node->left);
    VREGREC *result = nullptr;
    if( ast.emitting ) {
        SYMBOLREC *sym = node->sym;
        sym->stats |= STAT_ACCESSED;
        const int64_t ofs = ASTOWNOFFSET(node);
        if( haselementselsewhere(sym) ) sym = nullptr;  // the index holds the whole address

        if( index ) {
            if( index->kind != VREG_REG ) ir.EMITLOAD(index);
            result = ir.NEWVREGIDX(node->type, node->subtype, sym, ofs, node->idx.mult, index);
        } else {
            result = ir.NEWVREGVAR(node->type, node->subtype, sym, ofs);
        }
        result->vector = node->vector;
        result->isofparam = node->sym->attrib & ATTR_PARAMBYDESC;
        ASTNOTEALIGNMENT(result, elementalignment(node->sym));
    }
    ASTFREENODE(array);
    return result;
}

// ---- descriptors in loops

namespace {
// A word of an array's descriptor
struct DESCWORD {
    const SYMBOLREC *holder;  // the descriptor, or the parameter that has its address; null for anything else
    int64_t          ofs;
};
}

static DESCWORD descriptorword(const ASTNODEREC *node) {
    if( !node || !node->sym || !(node->sym->attrib & ATTR_DESCRIPTOR) ) return {};
    if( node->kind == NODE_VAR ) return { node->sym, node->var.ofs };
    if( node->kind != NODE_DEREF || !node->left ) return {};

    const ASTNODEREC *address = node->left;
    int64_t           ofs = node->var.ofs;
    if( address->kind == NODE_BOP && address->op.op == OP_ADD && address->right->kind == NODE_CONST ) {
        ofs += ASTCONSTGETINT(address->right);
        address = address->left;
    }
    const bool isparam = address->kind == NODE_VAR && (address->sym->attrib & ATTR_PARAMBYDESC);
    return isparam ? DESCWORD{ address->sym, ofs } : DESCWORD{};
}

static bool isdescriptor(const ASTNODEREC *node) { return descriptorword(node).holder; }

// False when the tree can move an array, or can be jumped to from outside the loop.
static bool keepsarrays(ASTNODEREC *tree, std::vector<ASTNODEREC *> &words) {
    for( ; tree; tree = tree->right ) {
        switch( tree->kind ) {
        case NODE_CALL: case NODE_CALLCTOR: case NODE_ASM:
            return false;
        case NODE_BOUNDCHK: case NODE_PTRCHK:  // RESUME may come back from a handler that has moved the array
            if( CORELANGHAS(LANG_RESUME) ) return false;
            break;
        case NODE_LABEL:
            if( !tree->sym->name.empty() ) return false;
            break;
        case NODE_ASSIGN: case NODE_ADDROF: case NODE_OFFSET: case NODE_MEM:
            if( isdescriptor(tree->left) ) return false;
            break;
        case NODE_DECL:  // there is nothing to copy before the loop
            if( tree->sym && (tree->sym->attrib & ATTR_DESCRIPTOR) ) return false;
            break;
        case NODE_VAR: case NODE_DEREF:
            if( isdescriptor(tree) ) words.push_back(tree);
            break;
        default:
            break;
        }
        if( !keepsarrays(tree->left, words) ) return false;
    }
    return true;
}

LOOPSTART ASTBEGINLOOP() { return { env.place.procnode->right, ++env.place.procnode->proc.body->loops }; }

void ASTENDLOOP(LOOPSTART start) {
    const bool isinnermost = env.place.procnode->proc.body->loops == start.number;
    if( !isinnermost || COREOPTIONGET(OPT_OPTIMISE) == 0 ) return;

    std::vector<ASTNODEREC *> words;
    for( ASTNODEREC *stmt = start.before->next; stmt; stmt = stmt->next ) {
        if( !keepsarrays(stmt, words) ) return;
    }

    struct COPY { DESCWORD word; SYMBOLREC *temp; };
    std::vector<COPY> copies;
    for( ASTNODEREC *node : words ) {
        const DESCWORD word = descriptorword(node);
        const auto isword = [&](const COPY &copy) {
            return copy.word.holder == word.holder && copy.word.ofs == word.ofs && copy.temp->type == node->type;
        };
        auto copy = std::find_if(copies.begin(), copies.end(), isword);
        if( copy == copies.end() ) {
            copy = copies.insert(copy, { word, SYMBADDTEMPVAR(node->type, node->subtype) });
            ASTINSERTSTMTAFTER(ASTCREATEASSIGN(ASTCREATEVAR(copy->temp), ASTCOPYTREE(node),
                                               ASSIGN_ISINIT | ASSIGN_DONTCHKPTR),
                               start.before);
        }
        ASTFREETREE(node->left);
        node->kind    = NODE_VAR;
        node->sym     = copy->temp;
        node->var.ofs = 0;
        node->left    = nullptr;
    }
}

// ---- run-time checks

// The operand goes to a temporary, which the condition reads and which is the node's value. A procedure's own variable
// needs none: both read the variable.
static ASTNODEREC *createcheck(NODEKIND kind, ASTNODEREC *operand, SYMBOLREC *temp, ASTNODEREC *condition) {
    ASTNODEREC *node = ASTALLOCNODE(kind, operand->type, operand->subtype);
    node->sym   = temp;
    node->left  = operand;
    node->right = condition;
    node->check = { ASTLABELBEHIND(), nullptr, ASTSTRLITERAL(env.file.path), LEXLINE(), ++ast.checks };
    return node;
}

static ASTNODEREC *asunsigned(ASTNODEREC *number) { return ASTCREATECONV(DT_UINTEGER, nullptr, number); }

// index - lower < elements: without a sign, what is below the bounds is a large number.
ASTNODEREC *ASTCREATEBOUNDCHK(ASTNODEREC *index, ASTNODEREC *lower, ASTNODEREC *elements) {
    HIDEWARNINGS quiet;
    if( index->kind == NODE_CONST && lower->kind == NODE_CONST ) {
        const bool isinside = uint64_t(ASTCONSTGETINT(index)) - uint64_t(ASTCONSTGETINT(lower))
                              < uint64_t(ASTCONSTGETINT(elements));
        ASTFREETREE(lower);
        ASTFREETREE(elements);
        return isinside ? index : nullptr;
    }
    SYMBOLREC  *temp = SYMBADDTEMPVAR(index->type, index->subtype);
    ASTNODEREC *distance = ASTCREATEBOP(OP_SUB, asunsigned(ASTCREATEVAR(temp)), asunsigned(lower));
    return createcheck(NODE_BOUNDCHK, index, temp,
                       ASTCREATEBOP(OP_LT, distance, asunsigned(elements), nullptr, BOP_NONE));
}

ASTNODEREC *ASTCREATEPTRCHK(ASTNODEREC *pointer) {
    if( pointer->kind == NODE_CONST ) return pointer;
    // No call of the program comes between the check and the use (ast/place.h), but another thread may.
    const bool  isown = pointer->kind == NODE_VAR && ASTSYMISLOCALNONSTATIC(pointer->sym);
    SYMBOLREC  *temp = isown ? nullptr : SYMBADDTEMPVAR(pointer->type, pointer->subtype);
    ASTNODEREC *checked = isown ? ASTCOPYTREE(pointer) : ASTCREATEVAR(temp);
    ASTNODEREC *address = ASTCREATECONV(DT_UINTEGER, nullptr, checked, CONV_DONTCHKPTR);
    return createcheck(NODE_PTRCHK, pointer, temp,
                       ASTCREATEBOP(OP_NE, address, ASTCREATECONSTINT(0, DT_UINTEGER), nullptr, BOP_NONE));
}

static ASTNODEREC *throwerror(const ASTNODEREC *check) {
    return check->check.failed ? ASTCREATEBRANCH(OP_JMP, check->check.failed) : RTLTHROWCHECKED(check);
}

// temp = operand; if( condition ) goto passed; throw the error; passed:
static VREGREC *lowercheck(ASTNODEREC *node, unsigned options) {
    ASTNODEREC *condition = node->right;
    ASTNODEREC *value = node->left;
    if( !value || !condition ) return nullptr;
    if( node->sym ) {
        ASTLOWERNODE(ASTCREATEASSIGN(ASTCREATEVAR(node->sym), value, options));
        value = ASTCREATEVAR(node->sym);
    }

    SYMBOLREC *passed = SYMBNEWLABEL({}, SYMBOPT_DECLARE);
    condition->op.label = ASTUSELABEL(passed);
    if( ast.emitting ) ir.EMITSPILLREGS();
    ASTLOWERNODE(condition);
    if( ast.emitting ) {
        if( const int64_t bytes = ASTCALLSTACKEDBYTES() ) ir.EMITSTACKPAD(-bytes);  // a wrong index among arguments
        ASTLOWERNODE(throwerror(node));
        ir.EMITQUEUEDLABEL(passed);
    }
    ASTSETNODETYPE(value, node->type, node->subtype);
    return ASTLOWERNODE(value);
}

VREGREC *ASTLOADBOUNDCHK(ASTNODEREC *node) { return lowercheck(node, ASSIGN_ISINIT); }
VREGREC *ASTLOADPTRCHK(ASTNODEREC *node) { return lowercheck(node, ASSIGN_ISINIT | ASSIGN_DONTCHKPTR); }
