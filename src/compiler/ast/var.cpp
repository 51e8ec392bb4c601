// Nodes that name memory. The makers cancel an address against a dereference at once, so that everybody
// behind them meets the simplest form: a static address is one OFFSET, whatever led to it.

#include "ast/var.h"

#include "ast/bop.h"
#include "ast/branch.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/fold.h"
#include "ast/index.h"
#include "ast/optimiser/opt.h"
#include "ast/place.h"
#include "ast/proc.h"
#include "ast/temp.h"
#include "ast/tree.h"
#include "backend/ir.h"
#include "core/env.h"
#include "core/text.h"
#include "symbols/const.h"
#include "symbols/proc.h"
#include "symbols/struct.h"
#include "symbols/var.h"

// ---- variables

static FULLTYPE typeofsym(SYMBOLREC *sym) {
    // With one of these attributes the symbol's memory holds an address and not the value, so the
    // node shows a pointer to the declared type: an INTEGER parameter passed by reference appears
    // as INTEGER PTR.
    constexpr unsigned holdsaddress = ATTR_REF | ATTR_PARAMBYREF | ATTR_IMPORT;
    switch( sym->kind ) {
    case SYMB_LABEL: return { DT_ANY };
    case SYMB_PROC:  return { DT_FUNCTION, sym->stats & STAT_FUNCPTR ? sym : SYMBPROCPTRFROMPROC(sym) };
    default:         return { sym->attrib & holdsaddress ? DTYPEADDPTR(sym->type) : sym->type, sym->subtype };
    }
}

// The limits are tried from narrow to wide, so that a literal gets the narrowest class that fits
// it.
static uint8_t widenessof(const SYMBOLREC *literal) {
    constexpr char32_t LAST_LATIN = 0xff;
    if( SYMBLITENDSAT(TXT_LAST_ASCII, literal) ) return WIDE_ASCII;
    return SYMBLITENDSAT(LAST_LATIN, literal) ? WIDE_LATIN : WIDE_LETTERS;
}

// Without a type the node takes the symbol's, and the given subtype is ignored. Making the node
// already counts as a use of a temporary or a label, whether or not the node is lowered later.
ASTNODEREC *ASTCREATEVAR(SYMBOLREC *sym, int64_t ofs, DTYPE type, SYMBOLREC *subtype) {
    const FULLTYPE shown = type == DT_NONE && sym ? typeofsym(sym) : FULLTYPE{ type, subtype };
    ASTNODEREC *node = ASTALLOCNODE(NODE_VAR, shown.type, shown.subtype);
    node->sym = sym;
    node->var.ofs = ofs;
    if( sym && (sym->attrib & ATTR_LITERAL) && DTYPEPLAIN(sym->type) == DT_WSTRING ) node->wideness = widenessof(sym);
    if( sym && sym->kind == SYMB_VAR && (sym->attrib & ATTR_TEMP) ) ASTTEMPADDUSE(sym);
    if( sym && sym->kind == SYMB_LABEL ) ASTUSELABEL(sym);
    return node;
}

// ---- dereferences

static bool isplainaddress(const ASTNODEREC *node) {
    // unwrapaddress hands back the operand alone and looks at no offset, so an OFFSET with any
    // other offset must not count as plain.
    return node->kind == NODE_ADDROF || (node->kind == NODE_OFFSET && node->var.ofs == 0);
}

// The address-of node that a dereference cancels, or null.
static ASTNODEREC *findaddress(ASTNODEREC *expr) {
    // No-op conversions are peeled first, then at most one pointer check. The address must stand
    // directly under that check: a conversion between the two prevents the match.
    ASTNODEREC *node = ASTPEELNOOPCONV(expr);
    if( node->kind == NODE_PTRCHK ) node = node->left;
    return node && isplainaddress(node) ? node : nullptr;
}

// Frees the chain of conversions and checks from `expr` down to `address`, which must be reachable
// through left links, and then the address node itself. Only the operand survives, and it belongs
// to the caller.
static ASTNODEREC *unwrapaddress(ASTNODEREC *expr, ASTNODEREC *address) {
    ASTNODEREC *operand = address->left;
    while( expr != address ) {
        ASTNODEREC *inner = expr->left;
        if( expr->kind == NODE_PTRCHK ) ASTFREETREE(expr->right);
        ASTFREENODE(expr);
        expr = inner;
    }
    ASTFREENODE(address);
    return operand;
}

// Takes over `pointer`. A null pointer means that `ofs` is itself the absolute address; a missing
// type is derived from the pointer, if there is one.
ASTNODEREC *ASTCREATEDEREF(ASTNODEREC *pointer, DTYPE type, SYMBOLREC *subtype, int64_t ofs) {
    if( pointer && type == DT_NONE ) {
        type = DTYPEDROPPTR(pointer->type);
        subtype = pointer->subtype;
    }
    // Only without an offset is the result the operand itself: retyping the operand could not
    // express a shift into it.
    if( pointer && ofs == 0 ) {
        if( ASTNODEREC *address = findaddress(pointer) ) {
            ASTNODEREC *operand = unwrapaddress(pointer, address);
            // The operand takes the type of the access, so an INTEGER variable read through a
            // UBYTE PTR to it becomes that same variable node with type UBYTE.
            ASTSETNODETYPE(operand, type, subtype);
            return operand;
        }
    }
    // A constant pointer moves into the offset: address 1000 with offset 8 gives a node without a
    // pointer and with offset 1008. absoluteaddress turns such a node back into a constant.
    if( pointer && pointer->kind == NODE_CONST ) {
        ofs += ASTCONSTCONVERTVALUE(pointer, DT_INTEGER).i;
        pointer = nullptr;
    }
    ASTNODEREC *node = ASTALLOCNODE(NODE_DEREF, type, subtype);
    node->left = pointer;
    node->var.ofs = ofs;
    return node;
}

// ---- addresses

// On the way to @p->record.field stands the record's address, and to @p->text[i] the text's. Both are checked, too; what
// is read on the way stays checked.
static void dropptrchecks(ASTNODEREC *deref) {
    // `slot` is the link that leads to the current node, so a check can be cut out in place, also
    // when it is the first node.
    ASTNODEREC **slot = &deref->left;
    while( ASTNODEREC *node = *slot ) {
        switch( node->kind ) {
        // The slot stays where it is, so the next round looks at the node that has moved up, which
        // may be another check.
        case NODE_PTRCHK:
            *slot = node->left;
            ASTFREETREE(node->right);
            ASTFREENODE(node);
            break;
        // Only the left operand leads on to the address. Checks in the right one, such as those in
        // an index, stay.
        case NODE_BOP: case NODE_CONV:
            slot = &node->left;
            break;
        // Goes down through the fields to what they belong to. If that is a dereference, its
        // pointer is searched next; a variable ends the walk, as no pointer leads to it.
        case NODE_ADDROF:
            do slot = &(*slot)->left; while( (*slot)->kind == NODE_FIELD );
            if( (*slot)->kind != NODE_DEREF ) return;
            slot = &(*slot)->left;
            break;
        // A dereference met here ends the walk, too: the pointer is then read from memory, and
        // that read keeps its checks.
        default:
            return;
        }
    }
}

// Frees only the node, so callers make sure first that it has no pointer below it.
static ASTNODEREC *absoluteaddress(ASTNODEREC *deref) {
    ASTNODEREC *address = ASTCREATECONSTINT(deref->var.ofs);
    ASTFREENODE(deref);
    return address;
}

// A null ZSTRING PTR leads to an empty text.
static ASTNODEREC *addrofderef(ASTNODEREC *deref, bool isused) {
    // Texts lose their checks even when the address is used at once, as a null pointer is a valid
    // text here.
    const bool maybenull = !isused || DTYPEISCHARS(deref->type);
    if( COREOPTIONGET(OPT_NULL_PTR_CHECK) && maybenull ) dropptrchecks(deref);
    if( !deref->left ) return absoluteaddress(deref);
    // The pointer alone would be the wrong address. The caller still owns the dereference, by now
    // perhaps without its checks, and puts an address-of node around it.
    if( deref->var.ofs ) return nullptr;
    ASTNODEREC *pointer = deref->left;
    ASTFREENODE(deref);
    return pointer;
}

// Folds only a field behind an absolute address. The field's symbol is not consulted: the
// dereference's offset is the whole result, so with offset 16 the address is the constant 16.
static ASTNODEREC *addroffield(ASTNODEREC *field, bool isused) {
    ASTNODEREC *deref = field->left;
    if( deref->kind != NODE_DEREF ) return nullptr;
    if( COREOPTIONGET(OPT_NULL_PTR_CHECK) && !isused ) dropptrchecks(deref);
    if( deref->left ) return nullptr;
    ASTFREENODE(field);
    return absoluteaddress(deref);
}

// The operand stays below the node, so that a later dereference can cancel against it.
// ASTLOADOFFSET needs only symbol and offset and frees it.
static ASTNODEREC *ASTCREATEOFFSET(ASTNODEREC *expr) {
    SYMBOLREC *sym = expr->sym;
    ASTNODEREC *node = ASTALLOCNODE(NODE_OFFSET, DTYPEADDPTR(expr->type), expr->subtype);
    node->sym = sym;
    node->left = expr;
    node->var.ofs = ASTOWNOFFSET(expr);
    ASTNEEDSYM(sym);
    return node;
}

// A local variable that is also static has a fixed address and becomes an OFFSET. For other locals
// the address is known only at run time, and null leaves the work to ASTLOADADDROF.
static ASTNODEREC *addrofvar(ASTNODEREC *var) {
    unsigned attrib = var->sym->attrib;
    bool isstatic = (attrib & (ATTR_SHARED | ATTR_STATIC | ATTR_COMMON)) || !(attrib & ATTR_LOCAL);
    return isstatic ? ASTCREATEOFFSET(var) : nullptr;
}

// The kind is tested again because simplifying may have replaced the node. Something left to
// compute in the index, a local array, or one reached through a descriptor has no address that is
// fixed at compile time.
static ASTNODEREC *addrofidx(ASTNODEREC *idx) {
    if( idx->kind != NODE_IDX || idx->left || ASTSYMISLOCALNONSTATIC(idx->sym) ) return nullptr;
    return idx->sym->attrib & (ATTR_DYNAMIC | ATTR_PARAMBYDESC) ? nullptr : ASTCREATEOFFSET(idx);
}

// Type and subtype are saved at the start because the helpers may free the node they come from. A
// helper that returns null has not freed its node, which then goes below a new address-of node.
ASTNODEREC *ASTCREATEADDROF(ASTNODEREC *expr, bool isused) {
    if( !expr ) return nullptr;
    ASTNODEREC *inner = ASTPEELNOOPCONV(expr);
    ASTNODEREC *conv = inner == expr ? nullptr : expr;
    DTYPE type = DTYPEADDPTR(expr->type);
    SYMBOLREC *subtype = expr->subtype;

    ASTNODEREC *address = nullptr;
    switch( inner->kind ) {
    case NODE_DEREF: address = addrofderef(inner, isused); break;
    case NODE_FIELD: address = addroffield(inner, isused); break;
    case NODE_VAR:   address = addrofvar(inner); break;
    case NODE_IDX:
        inner = ASTSIMPLIFYTREE(inner);
        // Simplifying may return a different node, so whoever pointed to the old one has to be
        // updated before anything else uses it.
        if( conv ) conv->left = inner;
        else expr = inner;
        address = addrofidx(inner);
        break;
    default: break;
    }
    if( address ) {
        if( conv ) ASTFREENODE(conv);
        // The folded address has the type of the inner node or of a plain integer. This gives it
        // the pointer type of the whole expression, without another pointer check or a warning
        // about CONST.
        return ASTCREATECONV(type, subtype, address, CONV_DONTCHKPTR | CONV_DONTWARNCONST);
    }
    ASTNODEREC *node = ASTALLOCNODE(NODE_ADDROF, type, subtype);
    node->op = { OP_ADDROF, BOP_NONE, nullptr };
    node->left = expr;
    return node;
}

// ---- fields

bool ASTISBITFIELD(const ASTNODEREC *node) { return node->kind == NODE_FIELD && node->sym && node->sym->var.bits > 0; }

ASTNODEREC *ASTCREATEFIELD(ASTNODEREC *expr, SYMBOLREC *field) {
    DTYPE type = expr->type;
    SYMBOLREC *subtype = expr->subtype;
    // Expressions around a bit-field compute with a full integer, while the symbol keeps the
    // declared type for the rewriting. Each one counted here must later be rewritten or uncounted,
    // as the count decides whether trees are searched.
    if( field->var.bits > 0 ) {
        type = DTYPESETPLAIN(type, DTYPEPLAIN(type) == DT_BOOLEAN ? DT_INTEGER : DT_UINTEGER);
        subtype = nullptr;
        ast.pendingbitfields++;
    }
    ASTNODEREC *node = expr;
    // A field of a field reuses the node, which then names only the innermost field.
    if( expr->kind != NODE_FIELD ) {
        node = ASTALLOCNODE(NODE_FIELD, type, subtype);
        node->left = expr;
    }
    node->sym = field;
    node->type = type;
    node->subtype = subtype;
    return node;
}

void ASTUNCOUNTBITFIELDS(ASTNODEREC *tree) {
    if( !tree || ast.pendingbitfields <= 0 ) return;
    if( ASTISBITFIELD(tree) ) ast.pendingbitfields--;
    ASTUNCOUNTBITFIELDS(tree->left);
    ASTUNCOUNTBITFIELDS(tree->right);
}

// ---- bit-fields

static ASTNODEREC *bitmask(const SYMBOLREC *field) {
    // Shifting a 64-bit number by 64 is undefined in C++, so the full width is a case of its own.
    // A field of 3 bits gives 7.
    unsigned bits = field->var.bits;
    uint64_t mask = bits >= 64 ? UINT64_MAX : (uint64_t(1) << bits) - 1;
    return ASTCREATECONSTINT(int64_t(mask), DT_UINTEGER);
}

// For 3 bits at position 4 this is 7 shl 4 = 112.
static ASTNODEREC *placedmask(const SYMBOLREC *field) {
    return ASTCREATEBOP(OP_SHL, bitmask(field), ASTCREATECONSTINT(field->var.bitpos));
}

static bool isboolfield(const SYMBOLREC *field) { return DTYPEPLAIN(field->type) == DT_BOOLEAN; }

// What an access reads or writes: for a boolean, its bits in a number of the unit's length.
static void setstoragetype(ASTNODEREC *storage, const SYMBOLREC *field) {
    // CONST is removed from the type, as the same storage may be the target of an assignment.
    if( !isboolfield(field) ) return ASTSETNODETYPE(storage, field->type & ~DT_CONSTMASK, field->subtype);
    DTYPE unit = field->length == 1 ? DT_UBYTE : field->length == 2 ? DT_USHORT
               : field->length == 4 ? DT_ULONG : DT_ULONGINT;
    ASTSETNODETYPE(storage, unit);
}

// ((storage shr position) and mask)
static ASTNODEREC *readbits(ASTNODEREC *node) {
    // For 3 bits at position 4 and a unit that holds 181: 181 shr 4 = 11, and 11 and 7 = 3. The
    // type is read before the node is freed.
    SYMBOLREC *field = node->sym;
    ASTNODEREC *value = node->left;
    DTYPE type = DTYPEPLAIN(node->type);
    ASTFREENODE(node);

    setstoragetype(value, field);
    if( field->var.bitpos > 0 ) value = ASTCREATEBOP(OP_SHR, value, ASTCREATECONSTINT(field->var.bitpos));
    value = ASTCREATEBOP(OP_AND, value, bitmask(field));
    if( isboolfield(field) ) value = ASTCREATECONV(DT_BOOLEAN, nullptr, value);
    return ASTCREATECONV(type, nullptr, value);
}

static ASTNODEREC *newbits(const SYMBOLREC *field, ASTNODEREC *value) {
    // The mask is applied in place without a shift, which counts on true converting to a number
    // with all bits set.
    if( isboolfield(field) ) {
        value = ASTCREATECONV(DT_UINTEGER, nullptr, ASTCREATECONV(DT_BOOLEAN, nullptr, value));
        return ASTCREATEBOP(OP_AND, value, placedmask(field));
    }
    // Masking comes before shifting, so that a value that is too large cannot spill into
    // neighbouring fields: 9 in 3 bits becomes 1, and at position 4 it becomes 16.
    value = ASTCREATEBOP(OP_AND, value, bitmask(field));
    return field->var.bitpos > 0 ? ASTCREATEBOP(OP_SHL, value, ASTCREATECONSTINT(field->var.bitpos)) : value;
}

// storage = (storage and not placed mask) or new bits
static ASTNODEREC *writebits(ASTNODEREC *assign) {
    // Writing 9 into 3 bits at position 4 of a unit that holds 181: 181 and not 112 = 133, and 133
    // or 16 = 149. The other bits keep their values.
    ASTNODEREC *node = assign->left;
    SYMBOLREC *field = node->sym;
    ASTNODEREC *storage = node->left;
    ASTFREENODE(node);

    ASTNODEREC *before = nullptr;
    if( ASTHASSIDEEFFECTCALL(storage) ) {  // it is found once, and behind the value, as in any assignment
        if( ASTHASSIDEEFFECTCALL(assign->right) ) before = ASTSPILLTOTEMP(assign->right);
        before = ASTCREATELINK(before, ASTREUSEPLACE(storage, assign->right));
    }
    setstoragetype(storage, field);
    DTYPE type = storage->type;
    SYMBOLREC *subtype = storage->subtype;

    // The storage is read through this copy and written through the original, which is why calls
    // in it had to be moved out before.
    ASTNODEREC *rest = ASTCREATEBOP(OP_AND, ASTCOPYTREE(storage), ASTCREATEUOP(OP_NOT, placedmask(field)));
    ASTNODEREC *value = ASTCREATEBOP(OP_OR, rest, newbits(field, assign->right));
    assign->type = type;
    assign->subtype = subtype;
    assign->left = storage;
    assign->right = ASTCREATECONV(type, subtype, value);
    return before ? ASTCREATELINK(before, assign) : assign;
}

// The assignment is tested before its children, or its target would be turned into a read. The
// children of the new tree are searched afterwards, as value and storage may contain further
// bit-fields. The search stops as soon as none are pending.
ASTNODEREC *ASTREWRITEBITFIELDS(ASTNODEREC *tree) {
    if( !tree || ast.pendingbitfields <= 0 ) return tree;
    if( tree->kind == NODE_ASSIGN && ASTISBITFIELD(tree->left) ) {
        ast.pendingbitfields--;
        tree = writebits(tree);
    } else if( ASTISBITFIELD(tree) ) {
        ast.pendingbitfields--;
        tree = readbits(tree);
    }
    tree->left = ASTREWRITEBITFIELDS(tree->left);
    tree->right = ASTREWRITEBITFIELDS(tree->right);
    return tree;
}

// ---- lowering

// The register holds an address as it is.
static bool isaddressreg(const VREGREC *vreg) {
    const DTYPEROW &row = DTYPEROWOF(vreg->type);
    return vreg->kind == VREG_REG && row.cls == DTCLASS_INTEGER && row.size == env.pointersize;
}

void ASTNOTEALIGNMENT(VREGREC *vreg, int alignment) {
    // Processors without this need leave the vreg's flag untouched.
    if( !CORECPUNEEDSALIGNMENT() ) return;
    const int wanted = SYMBPLACEALIGNMENT(vreg->type, vreg->subtype);
    // Both the base and the distance from it must fit: with a base aligned to 8, offset 12 is
    // aligned for a type that wants 4, but not for one that wants 8.
    vreg->isaligned = wanted <= alignment && vreg->ofs % wanted == 0;
}

static int alignmentof(const SYMBOLREC *sym) {
    if( !sym || sym->kind != SYMB_VAR ) return 1;
    // The symbol's real type counts here, not the node's, which may be a different view of the
    // same memory.
    const auto [type, subtype] = SYMBGETREALTYPE(sym);
    return SYMBPLACEALIGNMENT(type, subtype);
}

VREGREC *ASTLOADVAR(ASTNODEREC *node) {
    // The mark is set even when nothing is emitted.
    if( node->sym ) node->sym->stats |= STAT_ACCESSED;
    if( !ast.emitting ) return nullptr;
    int64_t ofs = node->var.ofs + (node->sym ? node->sym->offset : 0);
    VREGREC *vreg = ir.NEWVREGVAR(node->type, node->subtype, node->sym, ofs);
    vreg->vector = node->vector;
    ASTNOTEALIGNMENT(vreg, alignmentof(node->sym));
    return vreg;
}

VREGREC *ASTLOADDEREF(ASTNODEREC *node) {
    // The pointer's tree is lowered even when nothing is emitted, so that its nodes still leave
    // their marks on symbols.
    VREGREC *pointer = ASTLOWERNODE(node->left);
    if( !ast.emitting ) return nullptr;

    // A pointer that lies in memory or has another size is first loaded into a register. Without a
    // pointer, the offset alone is the address.
    if( pointer && !isaddressreg(pointer) ) {
        VREGREC *loaded = ir.NEWVREGREG(DTYPEADDPTR(node->type), node->subtype);
        ir.EMITADDR(OP_DEREF, pointer, loaded);
        pointer = loaded;
    }
    VREGREC *vreg = ir.NEWVREGPTR(node->type, node->subtype, node->var.ofs, pointer);
    vreg->vector = node->vector;
    ASTNOTEALIGNMENT(vreg, 1);
    return vreg;
}

VREGREC *ASTLOADADDROF(ASTNODEREC *node) {
    if( !node->left ) return nullptr;
    VREGREC *operand = ASTLOWERNODE(node->left);
    // An operand that has ended up in an integer register of pointer size is taken as the address
    // itself; no further instruction is needed.
    if( !ast.emitting || isaddressreg(operand) ) return operand;

    VREGREC *address = ir.NEWVREGREG(node->type, node->subtype);
    ir.EMITADDR(OP_ADDROF, operand, address);
    return address;
}

VREGREC *ASTLOADOFFSET(ASTNODEREC *node) {
    node->sym->stats |= STAT_ACCESSED;
    VREGREC *vreg = ast.emitting ? ir.NEWVREGOFS(node->type, node->subtype, node->sym, node->var.ofs) : nullptr;
    ASTFREETREE(node->left);
    return vreg;
}

// Adds no offset of its own: the vreg is that of the storage below, and it may be null when
// nothing is emitted.
VREGREC *ASTLOADFIELD(ASTNODEREC *node) {
    VREGREC *vreg = ASTLOWERNODE(node->left);
    if( vreg ) vreg->vector = node->vector;
    return vreg;
}
