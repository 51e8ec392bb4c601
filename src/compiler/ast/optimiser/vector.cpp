// The vectoriser, for the SSE code of the 32-bit backend.
//
// r.x = a.x + b.x : r.y = a.y + b.y becomes one assignment of two lanes. No new types are needed: a node
// carries its number of lanes, scalar operands are replicated, and the later statements become NOPs. With
// the second level a sum of neighbours inside one expression becomes a horizontal addition, too.

#include "ast/optimiser/vector.h"

#include "ast/fold.h"
#include "core/env.h"

#include <algorithm>
#include <unordered_set>

// Of the chain that is being looked at
static struct {
    int limit;  // lanes: 4 singles or 2 doubles fill a register
    int lanes;  // that its first statement has reached
} chain;

constexpr int MAXLANES = 4, DOUBLELANES = 2;

// Both fields are working state that the comparisons below change as they go, even in a trial. So
// each new head starts from here, and so does each sum.
static void resetchain() { chain = { MAXLANES, 0 }; }

static bool   isreal(DTBASE type) { return type == DT_SINGLE || type == DT_DOUBLE; }
static int    sizeofreal(DTBASE type) { return DTYPETB[type].size; }
static DTBASE basetype(const ASTNODEREC *node) { return DTYPEBASE(node->type); }

// A scalar has 0 here. Its first merge makes it 2, the next ones 3 and 4.
static void addlane(ASTNODEREC *node) { node->vector = node->vector ? node->vector + 1 : 2; }

// ---- labels that something jumps to

using LABELSET = std::unordered_set<const SYMBOLREC *>;

// Siblings are walked by the loop, left operands by recursion. A label statement adds nothing
// itself, so a label that nothing refers to doesn't stop a chain.
static void collectlabels(const ASTNODEREC *tree, LABELSET &labels) {
    for( ; tree; tree = tree->right ) {
        switch( tree->kind ) {
        case NODE_BRANCH: labels.insert(tree->branch.label); break;
        case NODE_BOP:    labels.insert(tree->op.label); break;
        case NODE_LOOP:   labels.insert(tree->loop.label); break;
        case NODE_JMPTB:
            labels.insert(tree->jmptb.table->labels.begin(), tree->jmptb.table->labels.end());
            labels.insert(tree->jmptb.table->elselabel);
            break;
        case NODE_ASM:
            for( const ASMITEM *item = tree->assembly.items; item; item = item->next ) labels.insert(item->sym);
            break;
        case NODE_LABEL: break;
        // Symbols of variables get in as well. That does no harm, as nextstmt() asks the set only
        // about label statements.
        default: labels.insert(tree->sym); break;  // an address
        }
        collectlabels(tree->left, labels);
    }
}

// ---- memory that an earlier lane has written

namespace {
struct PLACE {
    const SYMBOLREC *base;     // the variable, or the pointer that leads there; null: unknown
    // Then `ofs` counts from the address in `base`, not from the variable itself.
    bool             pointed;
    int64_t          ofs;
    int              size;
};
}

static PLACE placeof(const ASTNODEREC *node) {
    // The size is taken before the loop steps down: the field's type counts, not that of the
    // record around it.
    PLACE place = { nullptr, false, 0, DTYPEROWOF(node->type).size };
    while( node->kind == NODE_FIELD || node->kind == NODE_CONV ) node = node->left;
    if( node->kind == NODE_VAR ) {
        place.base = node->sym;
        place.ofs = node->var.ofs;
    } else if( node->kind == NODE_IDX ) {
        // With an index expression the element isn't known here, and mayoverlap() must then assume
        // the worst.
        place.base = node->left ? nullptr : node->sym;
        place.ofs = node->idx.ofs;
    } else if( node->kind == NODE_DEREF ) {
        const ASTNODEREC *pointer = node->left;
        while( pointer && pointer->kind == NODE_CONV ) pointer = pointer->left;
        place.base = pointer && pointer->kind == NODE_VAR ? pointer->sym : nullptr;
        place.pointed = true;
        place.ofs = node->var.ofs;
    }
    return place;
}

static bool mayoverlap(const PLACE &a, const PLACE &b) {
    if( !a.base || !b.base ) return true;
    // The ranges are half open. 4 bytes at 0 and 4 bytes at 4 lie apart, as 4 < 4 is false; 8
    // bytes at 0 and 4 bytes at 4 overlap.
    if( a.base == b.base && a.pointed == b.pointed ) return a.ofs < b.ofs + b.size && b.ofs < a.ofs + a.size;
    // Two different variables lie apart, but a pointer may lead into the other place.
    return a.pointed || b.pointed;
}

static bool reads(const ASTNODEREC *tree, const PLACE &written) {
    for( ; tree; tree = tree->right ) {
        bool ismemory = tree->kind == NODE_VAR || tree->kind == NODE_FIELD || tree->kind == NODE_IDX
                        || tree->kind == NODE_DEREF;
        if( ismemory && isreal(basetype(tree)) && !DTYPEISPTR(tree->type) ) {
            // A place that passes has a known base, so no index expression is left below it that
            // would need a look.
            if( mayoverlap(placeof(tree), written) ) return true;
        } else if( reads(tree->left, written) ) {
            return true;
        }
    }
    return false;
}

// ---- comparing two statements

static bool nodeok(const ASTNODEREC *node) {
    auto real = [](DTBASE type) {
        // One double narrows the limit for the whole chain, from 4 lanes to 2, and it stays so
        // until resetchain().
        if( type == DT_DOUBLE ) chain.limit = DOUBLELANES;
        return isreal(type);
    };
    switch( node->kind ) {
    case NODE_LOAD: case NODE_ASSIGN: case NODE_ADDROF: case NODE_IDX: case NODE_DEREF: return true;
    case NODE_BOP:
        return node->op.op == OP_ADD || node->op.op == OP_SUB || node->op.op == OP_MUL || node->op.op == OP_DIV;
    case NODE_UOP:   return node->op.op == OP_SWZREP;
    case NODE_CONV:
    case NODE_CONST: return real(basetype(node));
    case NODE_FIELD: return real(DTYPEBASE(node->sym->type));
    case NODE_VAR:   return DTYPEBASE(node->sym->type) == DT_STRUCT || real(DTYPEBASE(node->sym->type));
    default:         return false;
    }
}

static bool samenode(const ASTNODEREC *a, const ASTNODEREC *b) {
    if( a->kind != b->kind ) return false;
    // The offsets may differ here; merge() and distance() judge them.
    if( a->kind == NODE_VAR ) return a->sym == b->sym;
    if( a->kind == NODE_BOP || a->kind == NODE_UOP ) return a->op.op == b->op.op;
    if( a->kind != NODE_CONST ) return true;
    // One constant is replicated for all lanes, so the values must agree: a.x * 2.0 and a.y * 3.0
    // don't merge.
    bool isfloat = DTYPEROWOF(a->type).cls == DTCLASS_FLOAT;
    return DTYPEPLAIN(a->type) == DTYPEPLAIN(b->type)
           && (isfloat ? a->value.f == b->value.f : a->value.i == b->value.i);
}

// Looks through what earlier merges put around an operand.
static ASTNODEREC *strip(ASTNODEREC *node, bool widen) {
    while( node->kind == NODE_UOP && (node->op.op == OP_SWZREP || node->op.op == OP_HADD) ) {
        if( widen ) addlane(node);
        node = node->left;
    }
    return node;
}

// `inaddress`: below a memory operand any node may stand, as long as both trees agree.
static bool sameshape(ASTNODEREC *a, const ASTNODEREC *b, bool inaddress) {
    if( !a || !b ) return !a && !b;
    // Only `a` may carry wrappers from earlier merges that have to be ignored; `b` is compared as
    // it stands.
    a = strip(a, false);
    inaddress |= a->kind == NODE_DEREF || a->kind == NODE_IDX;
    if( !(inaddress || nodeok(a)) || !samenode(a, b) ) return false;
    return sameshape(a->left, b->left, inaddress) && sameshape(a->right, b->right, inaddress);
}

// How far b's operand lies behind a's
static int64_t distance(const ASTNODEREC *a, const ASTNODEREC *b) {
    auto offset = [](const ASTNODEREC *node) {
        if( node->kind == NODE_IDX ) return node->idx.ofs;
        return node->kind == NODE_VAR || node->kind == NODE_DEREF ? node->var.ofs : int64_t(0);
    };
    // The differences add up along the left operands, which for an assignment is the way to its
    // target. Singles at offsets 0 and 4 give 4.
    int64_t bytes = 0;
    for( ; a && b; a = a->left, b = b->left )
        if( a->kind == b->kind ) bytes += offset(b) - offset(a);
    return bytes;
}

static DTBASE elementtype(const ASTNODEREC *node) {
    for( ; node; node = node->left ) {
        if( node->kind == NODE_CONV ) return basetype(node);
        if( node->kind == NODE_VAR || node->kind == NODE_FIELD || node->kind == NODE_IDX )
            return DTYPEBASE(node->sym->type);
    }
    return DT_ANY;
}

// A scalar single expects its neighbour 4 bytes on. With two lanes taken it is 2 * 4 = 8, counted
// from the first lane. The call also raises chain.lanes, by which a merge knows whether it is the
// first one.
static int64_t expectedstep(const ASTNODEREC *node, DTBASE type) {
    if( !node->vector ) return sizeofreal(type);
    chain.lanes = std::max(chain.lanes, int(node->vector));
    return int64_t(chain.lanes) * sizeofreal(type);
}

static bool strideok(const ASTNODEREC *node, int64_t step, DTBASE type) {
    int64_t expected = expectedstep(node, type);
    if( !isreal(type) ) return true;
    // Step 0 means the same scalar in both lanes, which is possible only while the operand isn't a
    // vector itself.
    return step == 0 ? node->vector == 0 : step == expected;
}

// ---- merging

static void replicate(ASTNODEREC *node) {
    // The content moves into a new node and the old one becomes the replication, so the parent's
    // pointer to it stays valid.
    ASTNODEREC *scalar = ASTALLOCNODE(node->kind, node->type, node->subtype);
    *scalar = *node;
    scalar->vector = 0;
    ASTNODEREC *replicated = ASTCREATEUOP(OP_SWZREP, scalar);
    *node = *replicated;
    node->vector = 2;
    // Only the shell goes; its operand now hangs below `node`.
    ASTFREENODE(replicated);
}

static void widen(ASTNODEREC *node, int64_t step) {
    // An operand with step 0 is the scalar below a replication. The wrapper counts the lanes and
    // the scalar keeps 0.
    if( node->kind == NODE_UOP || node->kind == NODE_BOP || node->kind == NODE_CONV || step != 0 ) addlane(node);
    else node->vector = 0;
}

static bool mergeoperand(ASTNODEREC *a, const ASTNODEREC *b, DTBASE type, bool apply) {
    int64_t step = distance(a, b);
    if( !strideok(a, step, type) ) return false;
    if( !apply ) return true;
    // No lanes yet means the first merge, when a shared scalar needs its wrapper. Later the
    // wrapper is there, and strip() has widened it.
    if( chain.lanes == 0 && step == 0 ) replicate(a);
    else widen(a, step);
    return true;
}

// Of what lies behind an index or a pointer
static DTBASE accesstype(const ASTNODEREC *node) {
    return node->kind == NODE_IDX ? DTYPEBASE(node->sym->type) : elementtype(node->left);
}

// Does b continue a by one lane? With `apply`, a takes the lane.
static bool merge(ASTNODEREC *a, ASTNODEREC *b, bool apply) {
    // Callers run this first without `apply`, and with it only after success, because a
    // half-merged tree could not be restored.
    if( !a || !b ) return true;
    const int         lanes = a->vector;
    const ASTNODEREC *outside = a;
    a = strip(a, apply);
    if( !apply && !(samenode(a, b) && nodeok(a)) ) return false;
    const bool isreplicated = a != outside && a->vector == 0;
    // After r.x = a.x : r.y = a.x the operand is replicated, so r.z = a.y can't join.
    if( !apply && isreplicated && distance(a, b) != 0 ) return false;

    int64_t step = 0;
    if( a->kind == NODE_ASSIGN ) {
        step = distance(a, b);
        // The target comes first: this sets chain.lanes before the operands below are visited.
        if( step != expectedstep(a, elementtype(a->left)) ) return false;
    }
    if( DTYPEPLAIN(a->type) == DT_DOUBLE ) chain.limit = DOUBLELANES;
    // The wrapper's count, read before stripping, matters too, since a replicated scalar has 0.
    // Four singles reach 4 >= 4, and a fifth is refused.
    if( !apply && std::max(lanes, int(a->vector)) >= chain.limit ) return false;

    switch( a->kind ) {
    case NODE_FIELD:
        return (apply || sameshape(a, b, false)) && mergeoperand(a, b, DTYPEBASE(a->sym->type), apply);
    case NODE_IDX:
    case NODE_DEREF:
        if( !apply && !sameshape(a, b, true) ) return false;
        return isreal(accesstype(a)) && mergeoperand(a, b, accesstype(a), apply);
    case NODE_VAR:
        // A whole variable joins only as the same scalar for all lanes; neighbours come as fields
        // or elements.
        if( !apply && (a->var.ofs != b->var.ofs || !sameshape(a, b, false)) ) return false;
        if( apply && chain.lanes == 0 ) replicate(a);
        return true;
    case NODE_CONST:
        if( !isreal(basetype(b)) ) return false;
        if( apply && chain.lanes == 0 ) replicate(a);
        return true;
    default:
        if( apply ) widen(a, step);
        return merge(a->left, b->left, apply) && merge(a->right, b->right, apply);
    }
}

// x(i) + x(i + 1) becomes the horizontal sum of two lanes. One change a call.
static bool addhorizontally(ASTNODEREC *node) {
    if( !node ) return false;
    if( node->kind == NODE_BOP && node->op.op == OP_ADD ) {
        resetchain();
        if( merge(node->left, node->right, false) ) {
            // The trial has changed the limit and perhaps the lanes.
            resetchain();
            merge(node->left, node->right, true);
            ASTFREETREE(node->right);
            node->right = nullptr;
            ASTNODEREC *left = node->left;
            // In (x(0) + x(1)) + x(2) the inner sum is already horizontal with 2 lanes. x(2) lies
            // 8 bytes on and becomes the third, so the inner node is dropped and this one sums all
            // three.
            if( left->kind == NODE_UOP && left->op.op == OP_HADD ) {
                node->left = left->left;
                ASTFREENODE(left);
            }
            node->kind = NODE_UOP;
            node->op = { OP_HADD, BOP_ALLOCRES, nullptr };
            node->vector = node->left->vector;
            return true;
        }
    }
    return addhorizontally(node->left) || addhorizontally(node->right);
}

// ---- statements

// The next one that does something, or the label that a chain must not cross.
static ASTNODEREC *nextstmt(ASTNODEREC *stmt, const LABELSET &labels) {
    for( ; stmt; stmt = stmt->next ) {
        switch( stmt->kind ) {
        case NODE_LABEL:
            if( labels.count(stmt->sym) ) return stmt;
            break;
        case NODE_DBG: case NODE_LIT: case NODE_DECL: case NODE_NOP: case NODE_SCOPEBEGIN: case NODE_SCOPEEND: break;
        default: return stmt;
        }
    }
    return nullptr;
}

static void becomenop(ASTNODEREC *stmt) {
    // The node itself stays in the list, so the `next` links hold.
    ASTFREETREE(stmt->left);
    ASTFREETREE(stmt->right);
    stmt->left = stmt->right = nullptr;
    stmt->kind = NODE_NOP;
    stmt->type = DT_NONE;
}

// Takes the statements behind `head` into it. Returns the one that ends the chain.
static ASTNODEREC *mergechain(ASTNODEREC *head, const LABELSET &labels) {
    PLACE written = placeof(head->left);
    for( ASTNODEREC *stmt = head; ; ) {
        stmt = nextstmt(stmt->next, labels);
        // The merged operation reads all its operands before it stores. After r.x = a.x, a
        // statement r.y = r.x needs the new value, so the chain ends there.
        if( !stmt || stmt->kind != NODE_ASSIGN || reads(stmt->right, written) || !merge(head, stmt, false) )
            return stmt;
        // The written range grows with each lane, from 4 bytes to 8 for a second single.
        written.size += DTYPEROWOF(stmt->type).size;
        // The trial may have raised the lanes, and the real merge must find out anew whether it is
        // the first.
        chain.lanes = 0;
        merge(head, stmt, true);
        becomenop(stmt);
    }
}

void ASTVECTORIZEPROC(ASTNODEREC *first) {
    LABELSET labels;
    // Labels of the whole procedure are needed beforehand, as a jump may come from further down.
    for( const ASTNODEREC *stmt = first; stmt; stmt = stmt->next ) collectlabels(stmt, labels);

    for( ASTNODEREC *stmt = nextstmt(first, labels); stmt; ) {
        // An initialised declaration joins no chain; only the sums in its assignment are tried.
        bool isdeclaration = stmt->kind == NODE_LINK && stmt->left && stmt->left->kind == NODE_DECL && stmt->right
                             && stmt->right->kind == NODE_ASSIGN;
        ASTNODEREC *head = stmt->kind == NODE_ASSIGN ? stmt : isdeclaration ? stmt->right : nullptr;
        resetchain();
        // The statement that ended a chain is tried as the next head, so a fifth single begins a
        // new chain.
        stmt = head == stmt ? mergechain(head, labels) : nextstmt(stmt->next, labels);
        // A head that has taken lanes is left alone. Each success turns one addition into a
        // horizontal one, so the loop ends.
        if( head && head->vector == 0 && COREOPTIONGET(OPT_VECTORISE) >= VECTORISE_INTRATREE )
            while( addhorizontally(head) ) {}
    }
}
