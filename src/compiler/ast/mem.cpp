// Blocks of memory, NEW and DELETE, and the declarations of variables with their first values.

#include "ast/mem.h"

#include "ast/assign.h"
#include "ast/bop.h"
#include "ast/branch.h"
#include "ast/build.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/init.h"
#include "ast/tree.h"
#include "ast/var.h"
#include "backend/ir.h"
#include "runtime-calls/array.h"
#include "symbols/label.h"
#include "symbols/type.h"
#include "symbols/var.h"

// Builds the trees for clearing and copying memory, for NEW and DELETE and for the first values of
// declared variables, and lowers the NODE_MEM and NODE_DECL nodes made on the way. The expansions
// only link assignments, jumps, loops and runtime calls into one tree; instructions come later,
// from the two lowering functions while ast.emitting is set. NEW[] and DELETE[] share a layout:
// elements that need cleanup begin countsize() bytes into their block, behind their count. Both
// ask SYMBDTYPENEEDSCLEANUP whether that slot exists, so the two conditions have to change
// together.
static int64_t countsize() { return DTYPETB[DT_UINTEGER].size; }

static SYMBOLREC *newlabel() { return SYMBNEWLABEL({}, SYMBOPT_DECLARE); }

// ---- blocks

ASTNODEREC *ASTCREATEMEM(OPCODE op, ASTNODEREC *left, ASTNODEREC *right, int64_t bytes) {
    // Small blocks are written as values; the others go by address.
    const uint64_t limit = uint64_t(ir.GETOPTIONVALUE(IROPTION_MAXMEMBLOCK));
    // A clear whose byte count is not constant has no known size here. It counts as limit + 1 and
    // so takes the way by address.
    uint64_t size = uint64_t(bytes);
    if( op == OP_MEMCLEAR ) size = right->kind == NODE_CONST ? uint64_t(ASTCONSTGETINT(right)) : limit + 1;
    if( limit == 0 || size > limit ) {
        left = ASTCREATEADDROF(left, true);
        // For a clear, the right side is a byte count and stays a value; only a move has a second
        // address.
        if( op == OP_MEMMOVE ) right = ASTCREATEADDROF(right, true);
    }
    ASTNODEREC *node = ASTALLOCNODE(NODE_MEM, DT_NONE);
    node->mem   = { op, bytes };
    node->left  = left;
    node->right = right;
    return node;
}

// Both sides are lowered even while nothing is emitted. The result is null because a block
// operation leaves no value.
VREGREC *ASTLOADMEM(ASTNODEREC *node) {
    if( !node->left ) return nullptr;
    VREGREC *source = ASTLOWERNODE(node->right);  // first, as in any assignment
    VREGREC *dest = ASTLOWERNODE(node->left);
    if( ast.emitting ) ir.EMITMEM(node->mem.op, dest, source, node->mem.bytes);
    return nullptr;
}

ASTNODEREC *ASTALLOCATEBLOCK(SYMBOLREC *pointer, int64_t bytes) {
    ASTNODEREC *length = ASTCREATECONSTINT(bytes, DT_UINTEGER);
    return ASTASSIGNSYMEXPR(pointer, RTLCALLALLOCATE(OP_NEW, length, DT_BYTE, nullptr), ASSIGN_ISINIT);
}

// ---- NEW

namespace {
enum class NEWINIT { NONE, INITIALISER, CTORCALL, DEFCTOR, CTORLOOP, CLEAR };
}

// Tested in order of precedence: a given initialiser replaces the default constructor, and a
// constructor makes clearing needless.
static NEWINIT chooseinit(OPCODE op, const ASTNODEREC *init, DTYPE type, SYMBOLREC *subtype, bool clear) {
    if( init ) return init->kind == NODE_CALLCTOR ? NEWINIT::CTORCALL : NEWINIT::INITIALISER;
    if( SYMBDTYPEHASDEFCTOR(type, subtype) ) return op == OP_NEWVEC ? NEWINIT::CTORLOOP : NEWINIT::DEFCTOR;
    return clear ? NEWINIT::CLEAR : NEWINIT::NONE;
}

namespace {
// The element count is needed up to four times; the last one takes the tree itself.
struct COUNTUSES {
    ASTNODEREC *count;
    int         left;

    // The number in left must match the calls of take() exactly. With one too few, two places of
    // the tree would share the same nodes, and freeing one would break the other.
    ASTNODEREC *take() { return --left > 0 ? ASTCOPYTREE(count) : count; }
};
}

static ASTNODEREC *bytesof(ASTNODEREC *count, DTYPE type, SYMBOLREC *subtype) {
    ASTNODEREC *length = ASTCREATECONSTINT(SYMBCALCLEN(type, subtype), DT_UINTEGER);
    // The count is converted before the multiplication, so that a 32-bit count is multiplied in 64
    // bits on a 64-bit target.
    return ASTCREATEBOP(OP_MUL, ASTCREATECONV(DT_UINTEGER, nullptr, count), length);
}

// bytes or (count > most): all bits, and so no memory, where the multiplication has lost some
static ASTNODEREC *withoutoverflow(ASTNODEREC *bytes, ASTNODEREC *count, int64_t size) {
    // With a countsize() of 4 and elements of 16 bytes, most is (2147483647 - 4) / 16 = 134217727.
    // A count of 134217728 makes the comparison -1, which sets all bits of the size. A negative
    // count is huge once it is unsigned and is caught in the same way.
    const int64_t largest = countsize() == 8 ? INT64_MAX : INT32_MAX;
    ASTNODEREC *most = ASTCREATECONSTINT((largest - countsize()) / size, DT_UINTEGER);
    ASTNODEREC *istoomany = ASTCREATEBOP(OP_GT, ASTCREATECONV(DT_UINTEGER, nullptr, count), most);
    return ASTCREATEBOP(OP_OR, bytes, ASTCREATECONV(DT_UINTEGER, nullptr, istoomany));
}

// pointer = pointer + bytes, whatever it points to
static ASTNODEREC *advancebytes(SYMBOLREC *pointer, int64_t bytes) {
    return ASTCREATEOPASSIGN(OP_ADDSELF, ASTCREATEVAR(pointer, 0, DT_ANYPTR), ASTCREATECONSTINT(bytes));
}

// *(uinteger ptr)pointer = count; pointer += sizeof( uinteger )
static ASTNODEREC *storecount(SYMBOLREC *pointer, ASTNODEREC *count) {
    // The count is written before the pointer moves. Afterwards the variable holds the address of
    // the first element, which is what the program sees.
    ASTNODEREC *slot = ASTCREATEDEREF(ASTCREATEVAR(pointer, 0, DTYPEPTRTO(DT_UINTEGER)));
    return ASTCREATELINK(ASTCREATEASSIGN(slot, count, ASSIGN_ISINIT), advancebytes(pointer, countsize()));
}

// A second variable walks over the elements, because pointer is the result of NEW and has to stay
// at the first one.
static ASTNODEREC *constructelements(SYMBOLREC *pointer, ASTNODEREC *count, DTYPE type, SYMBOLREC *subtype) {
    SYMBOLREC *counter = SYMBADDTEMPVAR(DT_UINTEGER);
    SYMBOLREC *element = SYMBADDTEMPVAR(DTYPEADDPTR(type), subtype);
    SYMBOLREC *loop = newlabel(), *exit = newlabel();
    ASTNODEREC *tree = ASTASSIGNSYMEXPR(element, ASTCREATEVAR(pointer, 0, DTYPEADDPTR(type), subtype), ASSIGN_ISINIT);
    tree = ASTCOUNTLOOPHEAD(tree, counter, loop, exit, count, false);
    tree = ASTCREATELINK(tree, ASTCONSTRUCTELEMENT(element));
    tree = ASTCREATELINK(tree, ASTINCSYM(element, 1));
    tree = ASTCOUNTLOOPTAIL(tree, counter, loop, exit, false);
    return ASTCREATELOOP(exit, ASTCREATELOOP(loop, tree));
}

// The tree runs in this order: count into a temporary, allocation, test for null, count slot,
// first values, label. Every step after the allocation reads the address from the pointer
// variable, so that the fill begins behind the slot once storecount has moved it.
ASTNODEREC *ASTEXPANDNEW(OPCODE op, SYMBOLREC *pointer, ASTNODEREC *count, ASTNODEREC *init, DTYPE type,
                         SYMBOLREC *subtype, bool clear, ASTNODEREC *placement) {
    const NEWINIT kind      = chooseinit(op, init, type, subtype, clear);
    const bool    countslot = op == OP_NEWVEC && !placement && SYMBDTYPENEEDSCLEANUP(type, subtype);
    // An allocation uses the count twice, for the size and for the overflow check; the slot and a
    // fill over all elements take one each. A NEW[] with a slot and a constructor loop comes to 2
    // + 1 + 1 = 4.
    COUNTUSES     uses{ count, 2 * !placement + countslot + (kind == NEWINIT::CTORLOOP || kind == NEWINIT::CLEAR) };

    // The program's own NEW[] may change what the count reads: there is room for what it was at first.
    const bool  isonce = uses.left > 1 && uses.count->kind != NODE_CONST;
    ASTNODEREC *tree   = isonce ? ASTSPILLTOTEMP(uses.count) : nullptr;

    if( !placement ) {
        ASTNODEREC *bytes = bytesof(uses.take(), type, subtype);
        if( countslot ) bytes = ASTCREATEBOP(OP_ADD, bytes, ASTCREATECONSTINT(countsize(), DT_UINTEGER));
        // The overflow mark goes in after the slot was added. Added later, 8 bytes would turn the
        // all-bits value into 7, a size that can be allocated.
        bytes = withoutoverflow(bytes, uses.take(), SYMBCALCLEN(type, subtype));
        placement = RTLCALLALLOCATE(op, bytes, type, subtype);
        if( !placement ) return nullptr;
    } else {  // any memory will do
        placement = ASTCREATECONV(DT_ANYPTR, nullptr, placement, CONV_DONTCHKPTR | CONV_DONTWARNCONST);
    }
    tree = ASTCREATELINK(tree, ASTASSIGNSYMEXPR(pointer, placement, ASSIGN_ISINIT));

    // Nothing is written when there was no memory.
    SYMBOLREC  *failed    = newlabel();
    ASTNODEREC *succeeded = ASTCREATEBOP(OP_NE, ASTCREATEVAR(pointer, 0, DT_ANYPTR), ASTCREATECONSTINT(0, DT_ANYPTR));
    // The test has to come before storecount, which would write through the null pointer and then
    // move it to a value that is not null.
    tree = ASTCREATELINK(tree, ASTCREATECONDJUMP(succeeded, failed, JUMP_IFFALSE | JUMP_KEEPTEMPS));
    if( countslot ) tree = ASTCREATELINK(tree, storecount(pointer, uses.take()));

    const auto object = [&] {
        return ASTCREATEDEREF(ASTCREATEVAR(pointer, 0, DTYPEADDPTR(type), subtype), type, subtype);
    };
    ASTNODEREC *fill = nullptr;
    switch( kind ) {
    case NEWINIT::INITIALISER: fill = ASTTYPEINIEXPANDTO(object(), init); break;
    case NEWINIT::CTORCALL:    fill = ASTSETCTORINSTANCE(ASTCALLCTORTOCALL(init), object()); break;
    case NEWINIT::DEFCTOR:     fill = ASTCALLDEFCTOR(subtype, object()); break;
    case NEWINIT::CTORLOOP:    fill = constructelements(pointer, uses.take(), type, subtype); break;
    // Only the elements are cleared: the pointer is already past the slot, and the byte count
    // leaves the slot out.
    case NEWINIT::CLEAR:       fill = ASTCREATEMEM(OP_MEMCLEAR, object(), bytesof(uses.take(), type, subtype)); break;
    case NEWINIT::NONE:        break;
    }
    tree = ASTCREATELINK(tree, fill);
    return ASTCREATELOOP(failed, ASTCREATELINK(tree, ASTCREATELABEL(failed, false)));
}

// ---- DELETE

// The last element first
static ASTNODEREC *destroyelements(ASTNODEREC *pointer) {
    SYMBOLREC *counter = SYMBADDTEMPVAR(DT_INTEGER);
    SYMBOLREC *count   = SYMBADDTEMPVAR(DT_INTEGER);
    SYMBOLREC *element = SYMBADDTEMPVAR(pointer->type, pointer->subtype);
    SYMBOLREC *loop = newlabel(), *exit = newlabel();

    ASTNODEREC *first = ASTCREATECONV(DTYPEPTRTO(DT_UINTEGER), nullptr, ASTCOPYTREE(pointer), CONV_DONTCHKPTR);
    ASTNODEREC *slot  = ASTCREATEBOP(OP_SUB, first, ASTCREATECONSTINT(countsize()));
    ASTNODEREC *tree = ASTASSIGNSYMEXPR(count, ASTCREATEDEREF(slot, DT_UINTEGER), ASSIGN_ISINIT);
    // The walk starts just behind the last element and steps back before each destruction: with a
    // count of 3 it destroys elements 2, 1 and 0.
    ASTNODEREC *end  = ASTCREATEBOP(OP_ADD, pointer, ASTCREATEVAR(count), nullptr, BOP_SOURCE);
    tree = ASTCREATELINK(tree, ASTASSIGNSYMEXPR(element, end, ASSIGN_ISINIT));
    tree = ASTCOUNTLOOPHEAD(tree, counter, loop, exit, ASTCREATEVAR(count));
    tree = ASTCREATELINK(tree, ASTINCSYM(element, -1));
    tree = ASTCREATELINK(tree, ASTDESTROYELEMENT(ASTDEREFPTRVAR(element)));
    return ASTCOUNTLOOPTAIL(tree, counter, loop, exit);
}

static ASTNODEREC *plainaddress(ASTNODEREC *pointer) {
    return ASTCREATECONV(DT_ANYPTR, nullptr, pointer, CONV_DONTCHKPTR | CONV_DONTWARNCONST);
}

// Null skips both the destructors and the deallocation. The tree consumes the pointer expression,
// so each earlier use works on a copy.
ASTNODEREC *ASTEXPANDDELETE(OPCODE op, ASTNODEREC *pointer) {
    const DTYPE      type    = DTYPEDROPPTR(pointer->type);
    SYMBOLREC *const subtype = pointer->subtype;
    // A destructor may change what names the object: what it was called for is what is freed.
    const bool isonce = SYMBDTYPENEEDSCLEANUP(type, subtype) || ASTHASSIDEEFFECTCALL(pointer);
    ASTNODEREC *tree = isonce ? ASTSPILLTOTEMP(pointer) : nullptr;

    // if( pointer == 0 ) goto isnull
    SYMBOLREC  *isnull = newlabel();
    ASTNODEREC *test   = ASTCREATEBOP(OP_EQ, plainaddress(ASTCOPYTREE(pointer)), ASTCREATECONSTINT(0, DT_ANYPTR));
    tree = ASTCREATELINK(tree, ASTCREATECONDJUMP(test, isnull, JUMP_IFTRUE | JUMP_KEEPTEMPS));

    if( SYMBDTYPENEEDSCLEANUP(type, subtype) ) {
        if( op == OP_DELVEC ) {
            tree = ASTCREATELINK(tree, destroyelements(ASTCOPYTREE(pointer)));
            // The block begins at the count and not at the first element. Deallocation needs the
            // address that the allocation returned.
            pointer = ASTCREATEBOP(OP_SUB, plainaddress(pointer), ASTCREATECONSTINT(countsize()));
        } else {
            tree = ASTCREATELINK(tree, ASTDESTROYELEMENT(ASTCREATEDEREF(ASTCOPYTREE(pointer), type, subtype)));
        }
    }
    tree = ASTCREATELINK(tree, RTLCALLDEALLOCATE(op, pointer, type, subtype));
    return ASTCREATELINK(tree, ASTCREATELABEL(isnull));
}

// ---- declarations

ASTNODEREC *ASTDEFAULTVALUE(SYMBOLREC *var) {
    // Null for these variables means that no code is added at their declaration.
    if( (var->attrib & (ATTR_SHARED | ATTR_STATIC | ATTR_DYNAMIC | ATTR_COMMON)) || (var->stats & STAT_DONTINIT) )
        return nullptr;
    if( SYMBHASDEFCTOR(var) ) {
        if( var->attrib & ATTR_FUNCRESULT ) return nullptr;
        return var->var.dimensions != 0 ? ASTCONSTRUCTELEMENTS(ASTCREATEVAR(var), var->var.elements)
                                        : ASTCALLDEFCTOR(var->subtype, ASTCREATEVAR(var));
    }
    // Without a default constructor, the whole variable is set to zero bytes, function results
    // included. The size is constant, so ASTCREATEMEM can choose between value and address.
    return ASTCREATEMEM(OP_MEMCLEAR, ASTCREATEVAR(var), ASTCREATECONSTINT(SYMBGETREALSIZE(var)));
}

ASTNODEREC *ASTCREATEDECL(SYMBOLREC *var, bool withinit) {
    ASTNODEREC *node = ASTALLOCNODE(NODE_DECL, DT_NONE);
    node->sym  = var;
    node->left = withinit ? ASTDEFAULTVALUE(var) : nullptr;
    return node;
}

VREGREC *ASTLOADDECL(ASTNODEREC *node) {
    // The declaration is emitted before its first value is lowered, since that code already writes
    // into the variable.
    if( ast.emitting && (node->sym->attrib & ATTR_LOCAL) ) ir.EMITDECL(node->sym);
    ASTLOWERNODE(node->left);
    return nullptr;
}
