// The tree optimiser: a fixed row of passes over one expression. Constants gather at the end of sums and
// products, from where they move into the offsets of memory accesses; then come shifts, logic and identities.
//
// A tree may come here two or three times, as an operand and with its whole statement, so every pass must
// give the same value when it is repeated. New operations go through the ordinary makers and are folded there.

#include "ast/optimiser/opt.h"

#include "ast/bop.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/fold.h"
#include "ast/index.h"
#include "ast/tree.h"
#include "backend/ir.h"
#include "core/env.h"
#include "symbols/type.h"

#include <bit>

// Simplifies an expression tree by rewriting its nodes. ASTSIMPLIFYTREE first has partsof collect
// what kinds of operation the tree holds, then runs the passes that can find something, in an
// order where each prepares the next: sums lean to the left, constants gather at their right ends,
// and offsets, shifts and identities look for them there. A pass that returns a node may have
// freed the one it was given, so the caller must store the result; the void passes change nodes in
// place. The holdsconst marks in the nodes tell the collectors where constants are.
static DTCLASS classof(const ASTNODEREC *node) { return DTYPEROWOF(node->type).cls; }
static bool    isconst(const ASTNODEREC *node) { return node && node->kind == NODE_CONST; }
static bool    isbop(const ASTNODEREC *node, OPCODE op) { return node && node->kind == NODE_BOP && node->op.op == op; }
static bool    isuop(const ASTNODEREC *node, OPCODE op) { return node && node->kind == NODE_UOP && node->op.op == op; }

// A sum or product of reals is rounded, or overflows, by the order in which it is written.
static bool keepsorder(const ASTNODEREC *node) {
    // With doubles, (1e20 - 1e20) + 1 is 1, but 1e20 + (-1e20 + 1) is 0. Integers wrap around and
    // give the same sum in every order.
    return classof(node) == DTCLASS_FLOAT && COREOPTIONGET(OPT_FP_MODE) == FPMODE_PRECISE;
}
static bool issum(const ASTNODEREC *node) { return (isbop(node, OP_ADD) || isbop(node, OP_SUB)) && !keepsorder(node); }
static bool isproduct(const ASTNODEREC *node) { return isbop(node, OP_MUL) && !keepsorder(node); }

// Joining texts is an OP_ADD too, but its pieces cannot change places: gathering would make s + t
// + "a" of s + "a" + t.
static bool istext(const ASTNODEREC *node) {
    DTYPE plain = DTYPEPLAIN(node->type);
    return plain == DT_WSTRING || plain == DT_STRING || plain == DT_FIXSTR;
}

// Nothing below can change. The parts of an IIF were simplified when it was made: a long row of ANDALSOs is
// passed once.
static bool issettled(const ASTNODEREC *node) {
    // Null counts as settled, which ends the loops that follow the right operands and lets the
    // passes take nodes with one operand.
    return !node || node->kind == NODE_VAR || node->kind == NODE_CONST || node->kind == NODE_IIF;
}

// Both links are written back because the pass may return another node than it was given.
template<ASTNODEREC *(*pass)(ASTNODEREC *)>
static void passoperands(ASTNODEREC *node) {
    if( !issettled(node->left) ) node->left = pass(node->left);
    if( !issettled(node->right) ) node->right = pass(node->right);
}

// The node goes, its operand stays.
static ASTNODEREC *dropnode(ASTNODEREC *node) {
    // A right operand is not freed here. Whoever drops a binary node must have taken that operand
    // over before.
    ASTNODEREC *operand = node->left;
    ASTFREENODE(node);
    return operand;
}

// ---- 1 and 2: a + (b + c) = (a + b) + c

static ASTNODEREC *rotate(ASTNODEREC *node, OPCODE first, OPCODE second) {
    // The operands move into the new nodes, so only the two old operation nodes are freed, not
    // their trees.
    ASTNODEREC *inner = node->right;
    ASTNODEREC *left = ASTCREATEBOP(first, node->left, inner->left);
    ASTNODEREC *result = ASTCREATEBOP(second, left, inner->right);
    ASTFREENODE(inner);
    ASTFREENODE(node);
    return result;
}

static ASTNODEREC *reassociate(ASTNODEREC *node) {
    if( issettled(node) ) return node;
    // Repeated, because the new right operand may be a sum again. The maker may also fold the
    // result to something that is no binary operation, which ends the loop.
    while( node->kind == NODE_BOP ) {
        if( issum(node) && issum(node->right) && !istext(node) ) {
            // The second operator is a plus when both were the same, else a minus: 10 - (4 - 1)
            // becomes (10 - 4) + 1 = 7, and a - (b + c) becomes (a - b) - c.
            OPCODE outer = node->op.op, inner = node->right->op.op;
            node = rotate(node, outer, outer == inner ? OP_ADD : OP_SUB);
        } else if( isproduct(node) && isproduct(node->right) ) {
            node = rotate(node, OP_MUL, OP_MUL);
        } else {
            break;
        }
    }
    passoperands<reassociate>(node);
    return node;
}

// ---- 3 to 5: gathering constants

static void accumulate(ASTNODEREC *&sum, OPCODE op, ASTNODEREC *constant) {
    // The gathered value carries its own sign and can be added at the end whatever came first. For
    // x - 5 + 2 it starts with 2, becomes 2 - 5 = -3, and the result is x + -3.
    if( sum ) sum = ASTCREATEBOP(op, sum, constant);
    else sum = op == OP_SUB ? ASTCREATEUOP(OP_NEG, constant) : constant;
}

// Sums and products know whether a constant can be gathered from them: a long one is passed once for every
// term, and only the way to its constants is walked.
static bool holdsconst(const ASTNODEREC *node, const ASTNODEREC *operand) {
    // The kinds must match before the mark counts: the 3 in x * 3 + 4 belongs to the product and
    // must not be added to the 4.
    const bool issame = isbop(node, OP_MUL) ? isbop(operand, OP_MUL) : issum(operand);
    return issame && operand->holdsconst;
}

static bool markconsts(ASTNODEREC *sum) {
    if( !issum(sum) ) return false;
    // Both sides are marked before the results are joined. A short-circuit would leave old marks
    // in the right branch, and collectsum relies on them.
    const bool left = markconsts(sum->left), right = markconsts(sum->right);
    return sum->holdsconst = left || right || isconst(sum->right);
}

// What gathered constants were added to or multiplied with
static ASTNODEREC *marked(ASTNODEREC *result) {
    // The collectors have emptied everything below, so the one constant left is at the right end
    // of this node.
    if( result && result->kind == NODE_BOP ) result->holdsconst = isconst(result->right);
    return result;
}

// Takes the constants out of a tree of additions.
static ASTNODEREC *collectplus(ASTNODEREC *tree, ASTNODEREC *&sum) {
    // Constants at the end are stripped in a loop, then both branches are searched: (x + 1) + 2
    // leaves x and a sum of 3.
    while( isbop(tree, OP_ADD) && isconst(tree->right) ) {
        accumulate(sum, OP_ADD, tree->right);
        tree = dropnode(tree);
    }
    if( isbop(tree, OP_ADD) ) {
        tree->left = collectplus(tree->left, sum);
        tree->right = collectplus(tree->right, sum);
    }
    return tree;
}

// ... of additions and subtractions. `negative`: the tree itself is subtracted.
static ASTNODEREC *collectsum(ASTNODEREC *tree, ASTNODEREC *&sum, bool negative = false) {
    while( issum(tree) && tree->holdsconst ) {
        // Two minus signs cancel. In a - (b - 3), the right branch is walked with negative set,
        // and the subtraction inside turns that round, so 3 is added.
        bool rightnegative = negative != isbop(tree, OP_SUB);
        if( !isconst(tree->right) ) {
            tree->left = collectsum(tree->left, sum, negative);
            tree->right = collectsum(tree->right, sum, rightnegative);
            // Nothing is left to gather below, and a mark that stayed would promise a constant
            // that is gone.
            tree->holdsconst = false;
            return tree;
        }
        accumulate(sum, rightnegative ? OP_SUB : OP_ADD, tree->right);
        tree = dropnode(tree);
    }
    return tree;
}

// The same walk as collectsum, without signs: (x * 2) * (y * 3) leaves x * y and a product of 6.
static ASTNODEREC *collectproduct(ASTNODEREC *tree, ASTNODEREC *&product) {
    while( isbop(tree, OP_MUL) && tree->holdsconst ) {
        if( !isconst(tree->right) ) {
            tree->left = collectproduct(tree->left, product);
            tree->right = collectproduct(tree->right, product);
            tree->holdsconst = false;
            return tree;
        }
        accumulate(product, OP_MUL, tree->right);
        tree = dropnode(tree);
    }
    return tree;
}

// (x + 1) * 3 = x * 3 + 3
static ASTNODEREC *distribute(ASTNODEREC *node) {
    if( issettled(node) ) return node;
    // Operands go first, so that a sum which appears below a product is multiplied out as well.
    // For an address with (i + 1) * 4, this frees a 4 that foldoffsets can move into the offset.
    passoperands<distribute>(node);
    if( !isproduct(node) || !isconst(node->right) || !isbop(node->left, OP_ADD) ) return node;
    ASTNODEREC *sum = nullptr;
    node->left = collectplus(node->left, sum);
    // The product keeps its constant for the remaining terms, so the gathered sum is multiplied by
    // a copy. Without a gathered constant the node stays as it was.
    return sum ? ASTCREATEBOP(OP_ADD, node, ASTCREATEBOP(OP_MUL, sum, ASTCOPYTREE(node->right))) : node;
}

// (x + 1) + (y + 2) = (x + y) + 3
static ASTNODEREC *gather(ASTNODEREC *node) {
    if( issettled(node) ) return node;
    // The operands have to be gathered first, because their marks are read below.
    passoperands<gather>(node);
    if( !issum(node) && !isproduct(node) ) return node;

    // One at the end already stands in its place.
    const bool isatend = isconst(node->right), isbelow = holdsconst(node, node->left) || holdsconst(node, node->right);
    node->holdsconst = isatend || isbelow;
    // A difference with no constant at its end stays, but its mark is set for the sum around it.
    // In ((x + 1) - y) + 2, the outer addition takes 2, then walks into the difference for the 1,
    // and gives (x - y) + 3.
    if( !isbelow || istext(node) || (isbop(node, OP_SUB) && !isatend) ) return node;

    // Since isbelow holds, the collector finds at least one constant, and gathered is not null
    // when it is used.
    ASTNODEREC *gathered = nullptr;
    if( isbop(node, OP_MUL) ) {
        node = collectproduct(node, gathered);
        return marked(ASTCREATEBOP(OP_MUL, node, gathered));
    }
    node = collectsum(node, gathered);
    // The rest of a sum with a constant pointer has its type already.
    if( DTYPEISPTR(node->type) && DTYPEISPTR(gathered->type) ) ASTSETNODETYPE(gathered, DT_INTEGER);
    return marked(ASTCREATEBOP(OP_ADD, node, gathered));  // the sum carries its sign
}

// ---- 6: (-x) + c = c - x

static void unnegate(ASTNODEREC *node) {
    // This needs the constant on the right, where gather has put it. The negation disappears: (-x)
    // + 5 becomes 5 - x with one operation less.
    for( ; !issettled(node); node = node->right ) {
        unnegate(node->left);
        if( !isbop(node, OP_ADD) || !isuop(node->left, OP_NEG) || node->left->left->kind != NODE_VAR
            || !isconst(node->right) )
            continue;
        ASTNODEREC *var = dropnode(node->left);
        node->left = node->right;
        node->right = var;
        node->op.op = OP_SUB;
    }
}

// ---- 7: constants move into the offsets of memory accesses

bool ASTADDCONSTOFFSET(ASTNODEREC *expr, int64_t bytes) {
    // Looks for the memory access that gives the expression its place and moves it by the bytes.
    // False means that there is none; nothing has been changed then, and the caller can keep its
    // tree.
    while( expr ) {
        switch( expr->kind ) {
        case NODE_VAR:
        case NODE_DEREF: expr->var.ofs += bytes; return true;
        case NODE_IDX:   expr->idx.ofs += bytes; return true;
        case NODE_CONV:
            // Behind a conversion that changes the value there is a computed number, not a place
            // in memory that could be moved.
            if( expr->conv.changesvalue ) return false;
            expr = expr->left;
            break;
        case NODE_LINK:
            if( expr->link.result == LINK_NONE ) return false;
            expr = expr->link.result == LINK_LEFT ? expr->left : expr->right;
            break;
        case NODE_FIELD: expr = expr->left; break;
        default: return false;
        }
    }
    return false;
}

// An address multiplies its index by 1, 2, 4 or 8; by 3, 5 and 9 when the base register is free, which only the
// 32-bit backend knows.
static bool canscale(const ASTNODEREC *idx, int64_t factor) {
    switch( factor ) {
    case 1: case 2: case 4: case 8: return true;
    case 3: case 5: case 9:
        // A factor of 3 is index + index * 2, with the index in the base register as well.
        // Parameters and locals that are not static are therefore refused.
        return !CORETARGET64BIT() && !(idx->sym->attrib & ATTR_PARAMVAR) && !ASTSYMISLOCALNONSTATIC(idx->sym);
    default: return false;
    }
}

static ASTNODEREC *scaleindex(ASTNODEREC *idx) {
    ASTNODEREC *index = idx->left;
    if( (env.backendbits & BACKEND_INSTRUCTIONS) && isbop(index, OP_MUL) && isconst(index->right)
        && canscale(idx, index->right->value.i) ) {
        idx->idx.mult = index->right->value.i;
        ASTFREENODE(index->right);
        index = dropnode(index);
    }
    // The index takes part in an address, so it is brought to an integer of pointer size. When the
    // pass is repeated, it already has that size and gets no second conversion.
    if( classof(index) != DTCLASS_INTEGER || DTYPEROWOF(index->type).size != env.pointersize )
        index = ASTCREATECONV(DT_INTEGER, nullptr, index);
    idx->left = index;
    return idx;
}

// *(@x + 8) is x itself, 8 bytes further.
static ASTNODEREC *cancelderef(ASTNODEREC *deref) {
    ASTNODEREC *address = deref->left;
    if( address->kind != NODE_OFFSET && address->kind != NODE_ADDROF ) return deref;
    // The offset in a NODE_OFFSET includes that of its operand, so only the difference is added.
    // If both are 4 and the access adds 8, the variable moves from 4 to 12.
    int64_t extra = address->kind == NODE_OFFSET ? address->var.ofs - ASTOWNOFFSET(address->left) : 0;
    if( !ASTADDCONSTOFFSET(address->left, extra + deref->var.ofs) ) return deref;
    ASTNODEREC *memory = dropnode(address);
    // The memory is read with the type of the access, not with that of the variable whose address
    // was taken.
    ASTSETNODETYPE(memory, deref->type, deref->subtype);
    ASTFREENODE(deref);
    return memory;
}

static void addoffset(ASTNODEREC *node, ASTNODEREC *constant) {
    int64_t bytes = ASTCONSTCONVERTVALUE(constant, DT_INTEGER).i;
    // A constant in an index counts units of mult, one below a dereference counts bytes.
    if( node->kind == NODE_IDX ) node->idx.ofs += bytes * node->idx.mult;
    else node->var.ofs += bytes;
}

static ASTNODEREC *foldoffsets(ASTNODEREC *node) {
    if( issettled(node) ) return node;
    passoperands<foldoffsets>(node);
    if( (node->kind != NODE_IDX && node->kind != NODE_DEREF) || !node->left ) return node;

    // Which type a pointer has does not matter to the access.
    if( node->kind == NODE_DEREF && issum(ASTPEELNOOPCONV(node->left)) ) node->left = ASTSTRIPNOOPCONV(node->left);
    // The marks are made anew, since sums may have changed since gather. The constant has to go
    // before scaleindex looks: in i * 4 + 8, the product is on top only after 8 has moved into the
    // offset.
    if( markconsts(node->left) ) {
        ASTNODEREC *sum = nullptr;
        node->left = collectsum(node->left, sum);
        addoffset(node, sum);
    }
    if( isconst(node->left) ) {
        addoffset(node, node->left);
        // The whole address was constant and now stands in the offset. The access goes on without
        // an operand, which the test for a missing left operand above allows when the pass is
        // repeated.
        node->left = nullptr;
        return node;
    }
    return node->kind == NODE_IDX ? scaleindex(node) : cancelderef(node);
}

// ---- 8: powers of two

// A shift rounds down, "\" towards zero: negative values need a correction first.
static void dividebyshift(ASTNODEREC *node, int k) {
    ASTNODEREC *x = node->left;
    // The value is needed twice, for the sum and for its correction, so only a plain variable is
    // taken. Anything else keeps its division.
    if( x->kind != NODE_VAR ) return;
    DTYPE type = x->type;
    int signbit = DTYPEROWOF(type).size * 8 - 1;
    ASTNODEREC *copy = ASTCOPYTREE(x), *correction;
    // For 2, the correction is the sign bit itself, moved down as an unsigned value: 1 for
    // negative numbers, else 0.
    if( k == 1 ) {
        correction = ASTCREATEBOP(OP_SHR, ASTCREATECONV(SYMBMAKEUNSIGNED(type), nullptr, x, CONV_INTONLY),
                                  ASTCREATECONSTINT(signbit));
    } else {
        correction = ASTCREATEBOP(OP_SHR, x, ASTCREATECONSTINT(signbit));
        correction = ASTCREATEBOP(OP_AND, correction, ASTCREATECONSTINT((int64_t(1) << k) - 1));
    }
    node->left = ASTCREATECONV(type, nullptr, ASTCREATEBOP(OP_ADD, copy, correction), CONV_INTONLY);
    node->op.op = OP_SHR;
    node->right->value.i = k;
}

static void usesshifts(ASTNODEREC *node) {
    if( !isbop(node, OP_MUL) && !isbop(node, OP_INTDIV) && !isbop(node, OP_MOD) ) return;
    if( classof(node) != DTCLASS_INTEGER || !isconst(node->right) || classof(node->right) != DTCLASS_INTEGER ) return;
    int64_t value = node->right->value.i;
    // The smallest signed 64-bit number has a single bit, too, but is negative. A factor or
    // divisor of 1 is left to the identities.
    if( (value < 0 && DTYPEROWOF(node->right->type).issigned) || !std::has_single_bit(uint64_t(value)) || value == 1 )
        return;

    int k = std::countr_zero(uint64_t(value));
    const DTYPEROW &left = DTYPEROWOF(node->left->type);
    if( node->op.op == OP_MOD ) {
        // A mask would give a negative operand the wrong sign: -7 MOD 4 is -3, but -7 AND 3 is 1.
        // Unsigned, x MOD 8 is x AND 7.
        if( left.issigned ) return;
        node->op.op = OP_AND;
        node->right->value.i = int64_t(uint64_t(value) - 1);
        return;
    }
    // The constant can be wider than the left operand. A shift by 32 or more does not work on a
    // 32-bit value as the multiplication would.
    if( k >= left.size * 8 ) return;
    if( node->op.op == OP_INTDIV && left.issigned ) return dividebyshift(node, k);
    node->op.op = node->op.op == OP_MUL ? OP_SHL : OP_SHR;
    node->right->value.i = k;
}

static void reducestrength(ASTNODEREC *node) {
    for( ; !issettled(node); node = node->right ) {
        usesshifts(node);
        reducestrength(node->left);
    }
}

// ---- 9: NOT

static ASTNODEREC *notlogic(ASTNODEREC *node);

static ASTNODEREC *complemented(ASTNODEREC *constant) {
    return ASTFOLDUOPCONST(OP_NOT, constant->type, constant->subtype, constant);
}

static ASTNODEREC *simplifynot(ASTNODEREC *node) {
    ASTNODEREC *inner = node->left;
    // Two NOTs cancel. What was below them is simplified again, because it now has a new neighbour
    // above it.
    if( isuop(inner, OP_NOT) ) return notlogic(dropnode(dropnode(node)));
    if( !isbop(inner, OP_XOR) || (!isconst(inner->left) && !isconst(inner->right)) ) return node;
    // NOT (x XOR 5) is x XOR -6. The reference writes the complement back to the side where the
    // constant stood.
    ASTNODEREC *&constant = isconst(inner->right) ? inner->right : inner->left;
    constant = complemented(constant);
    return notlogic(dropnode(node));
}

// De Morgan's rules: NOT a AND NOT b = NOT (a OR b)
static ASTNODEREC *simplifylogic(ASTNODEREC *node) {
    OPCODE op = node->op.op;
    // AND and OR change into each other when a NOT moves out; XOR stays, and two NOTs below it
    // cancel.
    OPCODE dual = op == OP_AND ? OP_OR : op == OP_OR ? OP_AND : OP_XOR;
    ASTNODEREC *left = node->left, *right = node->right;
    bool leftnot = isuop(left, OP_NOT), rightnot = isuop(right, OP_NOT);
    if( !leftnot && !rightnot ) return node;

    bool negated = op != OP_XOR;
    if( leftnot && rightnot ) {
        left = dropnode(left);
        right = dropnode(right);
    } else if( rightnot && isconst(left) ) {
        // With a constant on the other side, its complement replaces the second NOT: 5 AND NOT a
        // is NOT (-6 OR a).
        left = complemented(left);
        right = dropnode(right);
    } else if( leftnot && isconst(right) ) {
        left = dropnode(left);
        right = complemented(right);
    } else if( op == OP_XOR ) {
        (leftnot ? left : right) = dropnode(leftnot ? left : right);
        // A single NOT can leave an XOR without touching the other operand: NOT a XOR b is NOT (a
        // XOR b). AND and OR would need a new NOT on the other side, so they stay.
        negated = true;
    } else {
        return node;
    }
    ASTFREENODE(node);
    ASTNODEREC *result = ASTCREATEBOP(dual, left, right);
    return negated ? ASTCREATEUOP(OP_NOT, result) : result;
}

static ASTNODEREC *notlogic(ASTNODEREC *node) {
    if( issettled(node) ) return node;
    passoperands<notlogic>(node);
    if( classof(node) != DTCLASS_INTEGER ) return node;
    if( isuop(node, OP_NOT) ) return simplifynot(node);
    return isbop(node, OP_AND) || isbop(node, OP_OR) || isbop(node, OP_XOR) ? simplifylogic(node) : node;
}

// ---- 10: identities

// One operand takes the node's place.
static ASTNODEREC *keep(ASTNODEREC *node, ASTNODEREC *operand) {
    // The operand must be one of the node's two children; the other child is freed with everything
    // below it. The type is saved before the node goes, and a conversion keeps the type that the
    // surrounding tree expects.
    ASTFREETREE(operand == node->left ? node->right : node->left);
    DTYPE type = node->type;
    SYMBOLREC *subtype = node->subtype;
    ASTFREENODE(node);
    if( DTYPEPLAIN(operand->type) == DTYPEPLAIN(type) ) return operand;
    return ASTCREATECONV(type, subtype, operand, CONV_DONTCHKPTR | CONV_DONTWARNCONST);
}

static ASTNODEREC *rightconstidentity(ASTNODEREC *node) {
    ASTNODEREC *left = node->left, *right = node->right;
    int64_t value = right->value.i;
    auto dropleft = [&](int64_t result) {
        // A call with side effects still has to run, so the operation stays and only its value is
        // known.
        if( ASTHASSIDEEFFECTCALL(left) ) return node;
        right->value.i = result;
        return keep(node, right);
    };
    switch( node->op.op ) {
    case OP_ADD: case OP_SUB: case OP_XOR: case OP_SHL: case OP_SHR: return value == 0 ? keep(node, left) : node;
    case OP_MUL:
        if( value == 1 ) return keep(node, left);
        if( value != 0 ) return node;
        // In f( ) * 0 the call remains, but an AND with 0 gives the same 0 without a
        // multiplication.
        if( ASTHASSIDEEFFECTCALL(left) ) node->op.op = OP_AND;
        return dropleft(0);
    case OP_INTDIV: return value == 1 ? keep(node, left) : node;
    // Only a signed type holds -1 here; in an unsigned one the same bits are a large divisor.
    case OP_MOD: return value == 1 || (value == -1 && DTYPEROWOF(right->type).issigned) ? dropleft(0) : node;
    case OP_AND: return value == -1 ? keep(node, left) : value == 0 ? dropleft(0) : node;
    case OP_OR:  return value == 0 ? keep(node, left) : value == -1 ? dropleft(-1) : node;
    case OP_IMP: return value == -1 ? dropleft(-1) : node;
    default: return node;
    }
}

static ASTNODEREC *leftzeroidentity(ASTNODEREC *node) {
    switch( node->op.op ) {
    case OP_MUL: case OP_INTDIV: case OP_MOD: case OP_SHL: case OP_SHR:
        // Zero stays zero whatever the right operand is, so that operand is dropped unless it has
        // a call with side effects.
        return ASTHASSIDEEFFECTCALL(node->right) ? node : keep(node, node->left);
    default: return node;
    }
}

static bool isintegerconst(const ASTNODEREC *node) { return isconst(node) && classof(node) == DTCLASS_INTEGER; }

static ASTNODEREC *identities(ASTNODEREC *node) {
    if( issettled(node) ) return node;
    passoperands<identities>(node);
    if( node->kind == NODE_BOP && classof(node) == DTCLASS_INTEGER ) {
        if( isintegerconst(node->right) ) node = rightconstidentity(node);
        else if( isintegerconst(node->left) && node->left->value.i == 0 ) node = leftzeroidentity(node);
    }
    // Tested after the operation above, since keep may have put a conversion around a zero. Zero
    // is the same in every integer type, so a constant of the target type replaces both nodes.
    if( node->kind == NODE_CONV && classof(node) == DTCLASS_INTEGER && isintegerconst(node->left)
        && node->left->value.i == 0 ) {
        ASTNODEREC *zero = ASTCREATECONSTINT(0, node->type, node->subtype);
        ASTFREETREE(node);
        return zero;
    }
    return node;
}

// ---- 11 and 12: a tree against itself

static ASTNODEREC *selfassign(ASTNODEREC *tree) {
    // Looks only at the top of the tree. It runs after the identities, which turn x = x + 0 into x
    // = x.
    if( tree->kind != NODE_ASSIGN || !ASTTREESEQUAL(tree->left, tree->right) ) return tree;
    ASTFREETREE(tree);
    return ASTCREATENOP();
}

// A comparison that branches stays: its label must not get lost.
static ASTNODEREC *sameoperands(ASTNODEREC *tree) {
    if( issettled(tree) ) return tree;
    passoperands<sameoperands>(tree);
    if( !ASTISRELATIONALBOP(tree) || tree->op.label || !ASTTREESEQUAL(tree->left, tree->right) ) return tree;
    bool isfloat = classof(tree->left) == DTCLASS_FLOAT || classof(tree->right) == DTCLASS_FLOAT;
    if( isfloat && COREOPTIONGET(OPT_FP_MODE) == FPMODE_PRECISE ) return tree;  // a NaN differs from itself

    // Equal operands satisfy =, >= and <=, and no other comparison. BOP_INVERSE turns the answer
    // round; true is -1.
    bool holds = tree->op.op == OP_EQ || tree->op.op == OP_GE || tree->op.op == OP_LE;
    if( tree->op.options & BOP_INVERSE ) holds = !holds;
    ASTNODEREC *result = ASTCREATECONSTINT(holds ? -1 : 0, tree->type);
    ASTFREETREE(tree);
    return result;
}

// ---- 13 and 14: the 32-bit backend

static bool isreal(const ASTNODEREC *node) {
    return DTYPEPLAIN(node->type) == DT_SINGLE || DTYPEPLAIN(node->type) == DT_DOUBLE;
}

// The x87 unit reads small integers from memory by itself.
static void readsinteger(ASTNODEREC *node) {
    for( ; !issettled(node); node = node->right ) {
        ASTNODEREC *conv = node->right;
        if( node->kind == NODE_BOP && isreal(node) && conv && conv->kind == NODE_CONV && isreal(conv)
            && node->left->kind != NODE_CONV ) {
            const ASTNODEREC *x = conv->left;
            const DTYPEROW &row = DTYPEROWOF(x->type);
            bool inmemory = x->kind == NODE_VAR || x->kind == NODE_IDX || x->kind == NODE_FIELD
                            || x->kind == NODE_DEREF;
            // The x87 arithmetic instructions take signed integers of 16 and 32 bits from memory,
            // and only as one of the two operands. Hence the conversion is dropped on the right
            // side alone.
            if( inmemory && row.cls == DTCLASS_INTEGER && row.issigned && (row.size == 2 || row.size == 4) )
                node->right = dropnode(conv);
        }
        readsinteger(node->left);
    }
}

// 1 / SQR(x) and 1 / x have instructions that are fast and not precise.
static ASTNODEREC *reciprocal(ASTNODEREC *node) {
    if( issettled(node) ) return node;
    if( isbop(node, OP_DIV) && isconst(node->left) && DTYPEPLAIN(node->left->type) == DT_SINGLE
        && node->left->value.f == 1.0
        && (classof(node->right) == DTCLASS_FLOAT || classof(node->right) == DTCLASS_INTEGER) ) {
        ASTNODEREC *divisor = node->right;
        if( isuop(divisor, OP_SQRT) ) {
            divisor->op.op = OP_RSQRT;
            ASTFREENODE(node->left);
            ASTFREENODE(node);
            // The square root node is reused for the result, so only the 1 and the division are
            // freed.
            node = divisor;
        } else if( DTYPEPLAIN(node->type) == DT_SINGLE ) {
            ASTFREENODE(node->left);
            ASTFREENODE(node);
            node = ASTCREATEUOP(OP_RCP, divisor);
        }
    }
    passoperands<reciprocal>(node);
    return node;
}

// ---- all passes

namespace {
// What a tree holds decides which passes can find something in it.
enum TREEPART : unsigned {
    HAS_SUM = 0x01, HAS_PRODUCT = 0x02, HAS_DIVISION = 0x04, HAS_NOT = 0x08, HAS_RELATION = 0x10,
    HAS_ACCESS = 0x20,   // a memory access with an offset
    HAS_OTHER = 0x40,    // other operations and conversions
    HAS_CONST = 0x80     // any of them with a constant
};
}

static unsigned partofbop(OPCODE op) {
    switch( op ) {
    case OP_ADD: case OP_SUB: return HAS_SUM;
    case OP_MUL: return HAS_PRODUCT;
    case OP_INTDIV: case OP_MOD: return HAS_DIVISION;
    // No pass asks for HAS_OTHER by itself, but it keeps the set from being empty, so that the
    // passes at the end still run.
    default: return ASTISRELOP(op) ? HAS_RELATION : HAS_OTHER;
    }
}

static unsigned partof(const ASTNODEREC *node) {
    // Added to the kind of the node: x * 2 gives HAS_PRODUCT and HAS_CONST, and both strength
    // reduction and identities will run.
    const unsigned constant = isconst(node->left) || isconst(node->right) ? HAS_CONST : 0u;
    switch( node->kind ) {
    case NODE_BOP:  return partofbop(node->op.op) | constant;
    case NODE_CONV: return HAS_OTHER | constant;
    case NODE_UOP:  return node->op.op == OP_NOT ? HAS_NOT : HAS_OTHER;
    case NODE_IDX: case NODE_DEREF: return HAS_ACCESS;
    default:        return 0;
    }
}

static unsigned partsof(const ASTNODEREC *node) {
    unsigned parts = 0;
    // Follows the right operands in a loop and recurses only into the left ones.
    for( ; !issettled(node); node = node->right ) {
        parts |= partof(node);
        if( !issettled(node->left) ) parts |= partsof(node->left);
    }
    return parts;
}

ASTNODEREC *ASTSIMPLIFYTREE(ASTNODEREC *tree) {
    const unsigned parts = partsof(tree);
    // Without parts there is nothing to rewrite, but a plain x = x can still go. A null tree ends
    // here as well.
    if( !parts ) return tree ? selfassign(tree) : nullptr;
    // Lives until the function returns and so covers the makers that all passes below call.
    HIDEWARNINGS quiet;
    if( parts & (HAS_SUM | HAS_PRODUCT) ) {
        tree = reassociate(tree);
        tree = distribute(tree);
        tree = gather(tree);
        unnegate(tree);
    }
    // This has to come before the shifts: scaleindex looks for a multiplication, and i * 4 would
    // already be i SHL 2.
    if( parts & HAS_ACCESS ) tree = foldoffsets(tree);
    if( parts & (HAS_PRODUCT | HAS_DIVISION) ) reducestrength(tree);
    if( parts & HAS_NOT ) tree = notlogic(tree);
    if( parts & HAS_CONST ) tree = identities(tree);
    tree = selfassign(tree);
    if( parts & HAS_RELATION ) tree = sameoperands(tree);
    if( env.backendbits & BACKEND_X87 ) readsinteger(tree);
    if( COREOPTIONGET(OPT_FP_MODE) == FPMODE_FAST && ir.SUPPORTSOP(OP_RCP, DT_SINGLE) ) tree = reciprocal(tree);
    return tree;
}
