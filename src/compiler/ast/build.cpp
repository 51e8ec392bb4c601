// Ready-made trees: variables, members, loops, constructor and destructor calls, array descriptors.

#include "ast/build.h"

#include "ast/arg.h"
#include "ast/assign.h"
#include "ast/bop.h"
#include "ast/branch.h"
#include "ast/call.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/index.h"
#include "ast/init.h"
#include "ast/mem.h"
#include "ast/proc.h"
#include "ast/temp.h"
#include "ast/tree.h"
#include "ast/var.h"
#include "core/env.h"
#include "core/error.h"
#include "runtime-calls/array.h"
#include "runtime-calls/string.h"
#include "symbols/access.h"
#include "symbols/label.h"
#include "symbols/member.h"
#include "symbols/overload.h"
#include "symbols/proc.h"
#include "symbols/struct.h"
#include "symbols/var.h"

// ---- variables and pointers

ASTNODEREC *ASTASSIGNSYMINT(SYMBOLREC *var, int64_t value, unsigned options) {
    return ASTCREATEASSIGN(ASTCREATEVAR(var), ASTCREATECONSTINT(value), options);
}

ASTNODEREC *ASTASSIGNSYMEXPR(SYMBOLREC *var, ASTNODEREC *expr, unsigned options) {
    return ASTCREATEASSIGN(ASTCREATEVAR(var), expr, options);
}

// buffer = new characters for the text; *buffer = the text
ASTNODEREC *ASTASSIGNWSTRTEMP(SYMBOLREC *var, ASTNODEREC *expr, unsigned options) {
    // The text is needed twice, once to measure it and once to copy it. An expression with a
    // side-effect call is therefore stored in a temporary first, otherwise the call would run
    // twice.
    ASTNODEREC *tree = ASTHASSIDEEFFECTCALL(expr) ? ASTSPILLTOTEMP(expr) : nullptr;
    // The length is taken from a copy of the tree, because the original goes into the assignment
    // below.
    ASTNODEREC *room = RTLCALLWSTRALLOC(RTLCALLWSTRLEN(ASTCOPYTREE(expr)));
    tree = ASTCREATELINK(tree, ASTASSIGNSYMEXPR(var, room, options));
    // The buffer must be allocated before the characters are written, so the links keep that
    // order. LINK_RIGHT makes the character assignment the result of the whole tree.
    return ASTCREATELINK(tree, ASTCREATEASSIGN(ASTDEREFPTRVAR(var), expr, options), LINK_RIGHT);
}

ASTNODEREC *ASTINCSYM(SYMBOLREC *var, int64_t step) {
    // For a pointer the step counts whole elements, not bytes, which is what the element loops
    // below rely on.
    const unsigned options = DTYPEISPTR(var->type) ? BOP_ALLOCRES | BOP_LPTRARITH : BOP_ALLOCRES;
    // The constant stays positive: a step of -1 becomes "subtract 1". A step of 0 also takes the
    // subtracting form and changes nothing.
    return step > 0 ? ASTCREATEOPASSIGN(OP_ADDSELF, ASTCREATEVAR(var), ASTCREATECONSTINT(step), nullptr, options)
                    : ASTCREATEOPASSIGN(OP_SUBSELF, ASTCREATEVAR(var), ASTCREATECONSTINT(-step), nullptr, options);
}

ASTNODEREC *ASTCLEARVAR(SYMBOLREC *var) {
    // Static storage keeps its value between calls, so clearing it here would wipe it. The caller
    // gets null, meaning no statement.
    if( var->attrib & ATTR_STATIC ) return nullptr;
    return ASTCREATEMEM(OP_MEMCLEAR, ASTCREATEVAR(var), ASTCREATECONSTINT(var->length));
}

ASTNODEREC *ASTDEREFPTRVAR(SYMBOLREC *pointer) { return ASTCREATEDEREF(ASTCREATEVAR(pointer)); }
ASTNODEREC *ASTADDROFVAR(SYMBOLREC *var) { return ASTCREATEADDROF(ASTCREATEVAR(var)); }

ASTNODEREC *ASTADDROFSYM(SYMBOLREC *sym) {
    ASTNEEDSYM(sym);
    return ASTADDROFVAR(sym);
}

ASTNODEREC *ASTPROCRESULTREF(SYMBOLREC *proc, SYMBOLREC *result) {
    // With a hidden result the result variable holds the address of the caller's storage. It is
    // therefore read as a structure pointer and dereferenced; otherwise the variable is the result
    // itself.
    if( !SYMBPROCHASHIDDENRESULT(proc) ) return ASTCREATEVAR(result);
    return ASTCREATEDEREF(ASTCREATEVAR(result, 0, DTYPEPTRTO(DT_STRUCT), proc->subtype));
}

// The type behind the pointer; what has no size is read as a byte after a report.
static DTYPE pointedtype(DTYPE type) {
    // The checks matter at the last level alone: an ANY PTR PTR drops to ANY PTR, which has a
    // size, while an ANY PTR would drop to something that has none.
    if( DTYPEPTRS(type) == 1 ) {
        switch( DTYPEBASE(type) ) {
        case DT_ANY: case DT_FWDREF:
            ERRPOSTTOKEN(ERR_INCOMPLETE_TYPE);
            return DT_BYTE;
        case DT_FUNCTION:
            ERRPOSTTOKEN(ERR_TYPE_MISMATCH);
            return DT_BYTE;
        default:
            break;
        }
    }
    return DTYPEDROPPTR(type);
}

// Each round peels one pointer level or calls an overloaded dereference operator, and carries type
// and subtype along for the next round. After a reported error the loop stops and returns the tree
// as far as it got; null comes back when the operator call could not be built.
ASTNODEREC *ASTDEREFNTIMES(int count, ASTNODEREC *expr, DTYPE type, SYMBOLREC *subtype) {
    for( ; count > 0; --count ) {
        if( DTYPEISPTR(type) ) {
            type = pointedtype(type);
            // A byte has no subtype. This also drops the one left over when pointedtype fell back
            // to a byte after an error.
            if( type == DT_BYTE ) subtype = nullptr;
            // The check wraps the pointer before it is read, so with several levels every
            // intermediate pointer is tested too.
            if( COREOPTIONGET(OPT_NULL_PTR_CHECK) ) expr = ASTCREATEPTRCHK(expr);
            expr = ASTCREATEDEREF(expr, type, subtype);
            continue;
        }
        // If no dereference operator has been declared at all, the overload lookup can be skipped.
        if( !symbmember.operators[OP_DEREF] ) {
            ERRPOSTTOKEN(ERR_EXPECTED_POINTER);
            break;
        }
        ERRMSGNUM  error = ERR_NONE;
        SYMBOLREC *proc  = SYMBLOOKUPUNOPOVERLOAD(OP_DEREF, expr, error);
        if( !proc ) {
            ERRPOSTTOKEN(ERR_EXPECTED_POINTER);
            break;
        }
        expr = ASTCALLWITHARGS(proc, expr);
        if( !expr ) return nullptr;
        // The operator may return a pointer or another object, so the next round decides afresh by
        // the type of the result.
        type    = expr->type;
        subtype = expr->subtype;
    }
    return expr;
}

// ---- members

static ASTNODEREC *ASTMEMBERATADDR(ASTNODEREC *base, ASTNODEREC *ofs, DTYPE type,
                                   SYMBOLREC *subtype, SYMBOLREC *field) {
    // Builds *(type*)(@base + ofs). The offset is in bytes: the addition is made without
    // BOP_SOURCE, unlike the slot and element arithmetic further down, which counts in units of
    // the pointed-to type.
    ASTNODEREC *address = ASTCREATEADDROF(base);
    if( ofs ) address = ASTCREATEBOP(OP_ADD, address, ofs);
    address = ASTCREATECONV(DTYPEADDPTR(type), subtype, address, CONV_DONTCHKPTR | CONV_DONTWARNCONST);
    ASTNODEREC *member = ASTCREATEDEREF(address, type, subtype);
    return field && field->kind == SYMB_FIELD ? ASTCREATEFIELD(member, field) : member;
}

ASTNODEREC *ASTFIELDATOFFSET(ASTNODEREC *base, int64_t ofs, DTYPE type, SYMBOLREC *subtype, SYMBOLREC *field) {
    // Offset 0 is passed as null, so that no addition is made for it.
    return ASTMEMBERATADDR(base, ofs ? ASTCREATECONSTINT(ofs) : nullptr, type, subtype, field);
}

ASTNODEREC *ASTVARMEMBER(SYMBOLREC *var, SYMBOLREC *field, int64_t ofs) {
    // Such a variable holds an address rather than the data. It is read with one more pointer
    // level and dereferenced, so both cases continue with a base that is the object itself.
    const bool  isref = var->attrib & (ATTR_IMPORT | ATTR_PARAMBYREF);
    ASTNODEREC *base  = isref ? ASTCREATEDEREF(ASTCREATEVAR(var, 0, DTYPEADDPTR(var->type), var->subtype))
                              : ASTCREATEVAR(var);
    if( !field ) return ASTFIELDATOFFSET(base, ofs, var->type, var->subtype);
    // Both offsets add up: with ofs 16 and a field at offset 8, the member is read 24 bytes into
    // the variable.
    return ASTFIELDATOFFSET(base, ofs + field->offset, field->type, field->subtype, field);
}

// Programs may read the characters through it, but not move the pointer.
ASTNODEREC *ASTSTRDESCDATAPTR(ASTNODEREC *expr) {
    // The first DT_CONST is for the pointer itself. The shifted one belongs one level deeper, to
    // the characters, and is set when the string is constant.
    const DTYPE pointer = DT_ZSTRINGPTR | DT_CONST | (DTYPEISCONST(expr->type) ? DT_CONST << 1 : 0);
    // The descriptor's address is reinterpreted as the address of a character pointer. This
    // depends on the data pointer being the first member of the string descriptor.
    ASTNODEREC *address = ASTCREATECONV(DTYPEADDPTR(pointer), nullptr, ASTCREATEADDROF(expr, true), CONV_DONTWARNCONST);
    return ASTCREATEDEREF(address, pointer, nullptr);
}

// ---- counting loops

// The statement's temporaries live on while it loops, so the jumps must not destroy them.
static ASTNODEREC *jumpunlessequal(SYMBOLREC *counter, ASTNODEREC *value, SYMBOLREC *label) {
    return ASTCREATECONDJUMP(ASTCREATEBOP(OP_EQ, ASTCREATEVAR(counter), value), label, JUMP_IFFALSE | JUMP_KEEPTEMPS);
}

// Opens a loop that ASTINCCOUNTERLOOPBACK closes; both need the same counter and label, with the
// body linked between them.
ASTNODEREC *ASTSETCOUNTERANDLABEL(ASTNODEREC *tree, SYMBOLREC *counter, SYMBOLREC *label, int64_t start, bool flush) {
    tree = ASTCREATELINK(tree, ASTASSIGNSYMINT(counter, start));
    return ASTCREATELINK(tree, ASTCREATELABEL(label, flush));
}

// The test stands at the end, so the body runs at least once. From 0 with limit 3 it runs for 0, 1
// and 2, then the counter equals 3 and control falls through. The limit must be above the start:
// with 0 and 0 the counter is already 1 at the first test, misses the equality and keeps looping.
ASTNODEREC *ASTINCCOUNTERLOOPBACK(ASTNODEREC *tree, SYMBOLREC *counter, SYMBOLREC *label, ASTNODEREC *limit) {
    tree = ASTCREATELINK(tree, ASTINCSYM(counter, 1));
    return ASTCREATELINK(tree, jumpunlessequal(counter, limit, label));
}

ASTNODEREC *ASTCOUNTLOOPHEAD(ASTNODEREC *tree, SYMBOLREC *counter, SYMBOLREC *looplabel, SYMBOLREC *exitlabel,
                             ASTNODEREC *count, bool flush) {
    tree = ASTCREATELINK(tree, ASTASSIGNSYMEXPR(counter, count));
    tree = ASTCREATELINK(tree, ASTCREATELABEL(looplabel, flush));
    // Tested before the body, so a count of 0 runs nothing. A count of 2 runs the body with the
    // counter at 2 and at 1, then leaves at 0.
    ASTNODEREC *done = ASTCREATEBOP(OP_EQ, ASTCREATEVAR(counter), ASTCREATECONSTINT(0));
    return ASTCREATELINK(tree, ASTCREATECONDJUMP(done, exitlabel, JUMP_IFTRUE | JUMP_KEEPTEMPS));
}

// Closes the loop that ASTCOUNTLOOPHEAD opened and needs the same counter and labels. The exit
// label must come after the jump back, or leaving the loop would enter it again.
ASTNODEREC *ASTCOUNTLOOPTAIL(ASTNODEREC *tree, SYMBOLREC *counter, SYMBOLREC *looplabel,
                             SYMBOLREC *exitlabel, bool flush) {
    tree = ASTCREATELINK(tree, ASTINCSYM(counter, -1));
    tree = ASTCREATELINK(tree, ASTCREATEBRANCH(OP_JMP, looplabel));
    return ASTCREATELINK(tree, ASTCREATELABEL(exitlabel, flush));
}

// ---- calls with arguments

ASTNODEREC *ASTCALLWITHARGS(SYMBOLREC *proc, ASTNODEREC *arg1, ASTNODEREC *arg2, ASTNODEREC *arg3) {
    // This must come before the arguments are added: the lookup takes arg1 by reference and may
    // replace it with a tree that first saves the object's address.
    ASTNODEREC *pointer = arg1 ? ASTVTABLESLOTPTR(proc, arg1) : nullptr;
    ASTNODEREC *call    = ASTCREATECALL(proc, pointer);
    for( ASTNODEREC *arg : { arg1, arg2, arg3 } ) {
        if( arg && !ASTADDCALLARG(call, arg) ) return nullptr;
    }
    return ASTWRAPBYREFRESULT(call);
}

// The virtual table's pointer is the object's first word; it points at the first method's slot.
ASTNODEREC *ASTVTABLESLOTPTR(SYMBOLREC *proc, ASTNODEREC *&instance) {
    if( !(proc->pattrib & PATTR_VIRTUAL) ) return nullptr;

    // The object is named twice, here and as the argument, which is lowered first.
    ASTNODEREC *object;
    // Evaluating the object twice would repeat its side effects. Its address is saved once, and
    // the saving is linked in front of the argument because that is lowered first; the copy used
    // for the table then reads the saved address.
    if( ASTHASSIDEEFFECTCALL(instance) ) {
        ASTNODEREC *spill = ASTSPILLADDRTOTEMP(instance);
        object   = ASTCOPYTREE(instance);
        instance = ASTCREATELINK(spill, instance, LINK_RIGHT);
    } else {
        object = ASTCOPYTREE(instance);
    }

    // The object's pointer skips the entries in front of the methods, so the slot number is made
    // relative to the first method, whose index is 0.
    const int   slot  = SYMBPROCVTABLESLOT(proc) - VTABLE_FIRSTSLOT;
    // Three pointer levels: the first dereference reads the table's address from the object, the
    // second reads the method's address from its slot.
    ASTNODEREC *table = ASTCREATECONV(DTYPEPTRTO(DT_ANY, 3), nullptr, ASTCREATEADDROF(object), CONV_DONTCHKPTR);
    table = ASTCREATEDEREF(table);
    // BOP_SOURCE makes the addition count in slots, so index 2 moves by two pointers and not by
    // two bytes.
    ASTNODEREC *entry = ASTCREATEBOP(OP_ADD, table, ASTCREATECONSTINT(slot), nullptr, BOP_SOURCE);
    entry = ASTCREATEDEREF(entry);
    entry = ASTCREATECONV(DT_PROCPTR, SYMBPROCPTRFROMPROC(proc), entry, CONV_DONTCHKPTR);
    // An abstract method may have nothing behind its slot, so with null pointer checks on, the
    // method's address is tested before the call.
    const bool isabstract = proc->pattrib & PATTR_ABSTRACT;
    return isabstract && COREOPTIONGET(OPT_NULL_PTR_CHECK) ? ASTCREATEPTRCHK(entry) : entry;
}

// ---- constructors and destructors

// The arguments that nobody wrote
static void addoptionalargs(ASTNODEREC *call, int given) {
    // An argument added without an expression stands for the parameter's default. The number given
    // includes the instance.
    for( int i = given; i < call->sym->proc.paramcount; ++i ) ASTADDCALLARG(call);
}

ASTNODEREC *ASTCALLDEFCTOR(SYMBOLREC *udt, ASTNODEREC *instance) {
    SYMBOLREC *ctor = SYMBSTRUCTDEFAULTCTOR(udt);
    if( !ctor ) return nullptr;
    ASTNODEREC *call = ASTCREATECALL(ctor);
    if( !ASTADDCALLARG(call, instance) ) return nullptr;
    addoptionalargs(call, 1);
    return call;
}

// The structure must have a destructor; callers test that first. As in ASTCALLWITHARGS, the table
// lookup precedes adding the instance because it may rewrite it.
ASTNODEREC *ASTCALLDTOR(SYMBOLREC *udt, ASTNODEREC *instance, bool isvirtual) {
    SYMBOLREC  *dtor    = SYMBSTRUCTDTOR(udt);
    ASTNODEREC *pointer = isvirtual ? ASTVTABLESLOTPTR(dtor, instance) : nullptr;
    ASTNODEREC *call    = ASTCREATECALL(dtor, pointer);
    return ASTADDCALLARG(call, instance) ? call : nullptr;
}

// Stands in as the first argument while the object to construct is not yet known.
// ASTSETCTORINSTANCE puts the real one in its place.
static ASTNODEREC *ASTNULLINSTANCE(SYMBOLREC *udt) { return ASTCREATECONSTINT(0, DTYPEPTRTO(DT_STRUCT), udt); }

ASTNODEREC *ASTSETCTORINSTANCE(ASTNODEREC *call, ASTNODEREC *instance) {
    ASTREPLACEFIRSTARG(call, instance);
    return call;
}

// Takes the node apart and hands back its constructor call with the null instance, so that the
// caller can construct straight into its own variable without a temporary and a copy. The node and
// its instance are freed and must not be used afterwards.
ASTNODEREC *ASTCALLCTORTOCALL(ASTNODEREC *callctor) {
    ASTNODEREC *call     = callctor->left;
    ASTNODEREC *instance = callctor->right;
    // Looked up now, since the instance tree is freed before the temporary is dealt with.
    SYMBOLREC  *temp     = instance->kind == NODE_VAR && (instance->sym->attrib & ATTR_TEMP) ? instance->sym : nullptr;
    ASTREPLACEFIRSTARG(call, ASTNULLINSTANCE(callctor->subtype), PARAMMODE_BYVAL);
    ASTFREETREE(instance);
    ASTFREENODE(callctor);
    if( temp ) {
        // Nothing is constructed in the temporary any more, so its destructor must not run. It
        // leaves the tracking before the symbol is deleted, otherwise the tracking would refer to
        // a symbol that is gone.
        ASTUNTRACKTEMP(temp);
        SYMBDELSYMBOL(temp);
    }
    return call;
}

// Three outcomes: a constructor call with a null instance; the expression unchanged with
// constructed false, when no constructor fits and no error arose; or null after an error or a
// rejected argument. In the last case constructed may still be true, so callers must test the
// result as well.
static ASTNODEREC *ASTCALLCOPYCTOR(SYMBOLREC *udt, ASTNODEREC *expr, PARAMMODE mode, bool &constructed) {
    ERRMSGNUM  error = ERR_NONE;
    SYMBOLREC *ctor  = SYMBLOOKUPCTOROVERLOAD(udt, expr, mode, OVLOPT_NONE, error);
    constructed = ctor != nullptr;
    if( !ctor ) {
        if( error == ERR_NONE ) return expr;
        ERRPOSTPARAM(SYMBSTRUCTCTORS(udt), 0, {}, error);
        return nullptr;
    }
    if( !SYMBCHECKACCESS(ctor) ) ERRPOSTTOKEN(ERR_CONSTRUCTOR_HAS_NO_PUBLIC_ACCESS);
    ASTNODEREC *call = ASTCREATECALL(ctor);
    ASTADDCALLARG(call, ASTNULLINSTANCE(udt), DT_NONE, PARAMMODE_BYVAL);
    if( !ASTADDCALLARG(call, expr, DT_NONE, mode) ) return nullptr;
    // Two arguments are already there, the instance and the source.
    addoptionalargs(call, 2);
    return call;
}

ASTNODEREC *ASTCONSTRUCTFROM(SYMBOLREC *var, ASTNODEREC *expr, PARAMMODE mode, bool &constructed) {
    // Taking over the existing call requires exactly the variable's own structure type. Anything
    // else goes through a constructor lookup.
    if( expr->kind == NODE_CALLCTOR && expr->subtype == var->subtype ) {
        constructed = true;
        return ASTCALLCTORTOCALL(expr);
    }
    return ASTCALLCOPYCTOR(var->subtype, expr, mode, constructed);
}

// Null means that the element needs no destruction. The destructor is called through the virtual
// table if it is virtual, since the object may be of a derived type.
ASTNODEREC *ASTDESTROYELEMENT(ASTNODEREC *expr) {
    const DTYPE type = DTYPEPLAIN(expr->type);
    if( type == DT_STRING ) return RTLCALLSTRDELETE(expr);
    return type == DT_STRUCT && SYMBSTRUCTDTOR(expr->subtype) ? ASTCALLDTOR(expr->subtype, expr, true) : nullptr;
}

static ASTNODEREC *destroyblock(SYMBOLREC *pointer) {
    const bool  isobject = DTYPEBASE(pointer->type) == DT_STRUCT;
    ASTNODEREC *destroy  = isobject ? ASTDESTROYELEMENT(ASTDEREFPTRVAR(pointer)) : nullptr;
    // The object is destroyed before its memory is released; the other way round the destructor
    // would work on freed memory.
    return ASTCREATELINK(destroy, RTLCALLDEALLOCATE(OP_DEL, ASTCREATEVAR(pointer), DT_BYTE, nullptr));
}

ASTNODEREC *ASTDESTROYVAR(SYMBOLREC *var, bool checkaccess) {
    // The order of the tests matters. A variable that owns a block is handled before its type is
    // considered, and arrays come before the string test because an array of strings has the
    // string type too.
    if( var->attrib & ATTR_OWNSBLOCK ) return destroyblock(var);
    if( var->var.dimensions != 0 )
        return RTLCALLARRAYERASE(ASTCREATEVAR(var), (var->attrib & ATTR_DYNAMIC) != 0, checkaccess);
    const DTYPE type = DTYPEPLAIN(var->type);
    // A wide string pointer that arrives here is taken to own its characters, as those filled by
    // ASTASSIGNWSTRTEMP do, and they are freed.
    if( type == DT_STRING || type == DT_WSTRINGPTR ) return RTLCALLSTRDELETE(ASTCREATEVAR(var));
    if( !SYMBHASDTOR(var) ) return nullptr;
    if( checkaccess && !SYMBCHECKACCESS(SYMBSTRUCTDTOR(var->subtype)) )
        ERRPOSTTOKEN(ERR_DESTRUCTOR_HAS_NO_PUBLIC_ACCESS);
    // No virtual call is needed: the variable's declared type is its exact type.
    return ASTCALLDTOR(var->subtype, ASTCREATEVAR(var));
}

// element = address; counter = 0
// L: the call for *element; element += step; counter += 1; if( counter <> count ) goto L
static ASTNODEREC *elementloop(ASTNODEREC *address, int64_t count, ASTNODEREC *(*call)(SYMBOLREC *element), int step) {
    // The count must be at least 1, because the loop is tested at its end. With count 3 the
    // counter reads 1, 2 and 3 at the test, and the third pass ends the loop.
    SYMBOLREC  *counter = SYMBADDTEMPVAR(DT_INTEGER);
    SYMBOLREC  *element = SYMBADDTEMPVAR(address->type, address->subtype);
    SYMBOLREC  *label   = SYMBNEWLABEL({}, SYMBOPT_DECLARE);
    ASTNODEREC *tree    = ASTASSIGNSYMEXPR(element, address, ASSIGN_ISINIT);
    tree = ASTSETCOUNTERANDLABEL(tree, counter, label, 0);
    // The callback is asked for one tree, which runs on each pass; the element pointer is what
    // changes between passes.
    tree = ASTCREATELINK(tree, call(element));
    tree = ASTCREATELINK(tree, ASTINCSYM(element, step));
    return ASTINCCOUNTERLOOPBACK(tree, counter, label, ASTCREATECONSTINT(count));
}

static ASTNODEREC *elementaddress(ASTNODEREC *first) {
    // The plain type drops const, so that constructors and destructors can work on the elements of
    // a constant array.
    const DTYPE      pointer = DTYPEPTRTO(DTYPEPLAIN(first->type));
    SYMBOLREC *const subtype = first->subtype;
    return ASTCREATECONV(pointer, subtype, ASTCREATEADDROF(first), CONV_DONTCHKPTR | CONV_DONTWARNCONST);
}

ASTNODEREC *ASTCONSTRUCTELEMENT(SYMBOLREC *pointer) {
    // The element gets a temporary scope of its own. Temporaries made for default arguments are
    // then destroyed within the same pass of the loop; flushed after it, they would be destroyed
    // once though created many times.
    ASTPUSHTEMPSCOPE();
    ASTNODEREC *call = ASTCALLDEFCTOR(pointer->subtype, ASTDEREFPTRVAR(pointer));
    return ASTCREATELINK(call, ASTFLUSHTEMPDTORS(ASTPOPTEMPSCOPE()));
}

ASTNODEREC *ASTCONSTRUCTELEMENTS(ASTNODEREC *first, int64_t count) {
    return elementloop(elementaddress(first), count, ASTCONSTRUCTELEMENT, 1);
}

ASTNODEREC *ASTDESTROYELEMENTS(ASTNODEREC *first, int64_t count) {
    const auto  destroy = [](SYMBOLREC *element) { return ASTCALLDTOR(element->subtype, ASTDEREFPTRVAR(element)); };
    // Destruction runs backwards, in the reverse order of construction. With count 4 it starts at
    // first + 3 and steps down to first + 0; BOP_SOURCE makes the addition count elements.
    ASTNODEREC *last    = ASTCREATEBOP(OP_ADD, elementaddress(first),
                                       ASTCREATECONSTINT(count - 1), nullptr, BOP_SOURCE);
    return elementloop(last, count, destroy, -1);
}

// ---- array descriptors

ASTNODEREC *ASTARRAYCTORLISTINI(SYMBOLREC *array) {
    ASTNODEREC *ini = ASTOPENTYPEINI(array->type, array->subtype, true);
    ASTTYPEINIPUTCTORLIST(ini, array, array->var.elements);
    ASTCLOSETYPEINI(ini, true);
    return ini;
}

namespace {
enum DESCFLAG : int { DESCFLAG_OPEN = 8, DESCFLAG_FIXEDCOUNT = 0x10, DESCFLAG_FIXEDSIZE = 0x20 };
}

// {elements, lower, upper} for each dimension; the runtime library fills those of dynamic arrays.
static void putdimtb(ASTNODEREC *ini, SYMBOLREC *dimtb, const SYMBOLREC *array) {
    const int dimensions = array->var.dimensions;
    ASTTYPEINIPUTSCOPEINI(ini, dimtb, true);
    // A negative number of dimensions means that it is not known yet, so room for MAXDIMS entries
    // is left. The position is moved on by the same bytes, so that what follows lands behind the
    // table.
    if( array->attrib & (ATTR_DYNAMIC | ATTR_PARAMBYDESC) ) {
        const int64_t bytes = (dimensions < 0 ? MAXDIMS : dimensions) * dimtb->subtype->length;
        ASTTYPEINIPUTPAD(ini, bytes);
        ini->typeini.ofs += bytes;
    } else {
        // The three fields are found by position, so they must stay in this order in the
        // structure. Bounds of 1 to 10 give the entry {10, 1, 10}.
        SYMBOLREC *elements = SYMBSTRUCTFIRSTFIELD(dimtb->subtype);
        SYMBOLREC *lbound   = SYMBSTRUCTNEXTFIELD(elements);
        SYMBOLREC *ubound   = SYMBSTRUCTNEXTFIELD(lbound);
        for( int i = 0; i < dimensions; ++i ) {
            const ARRAYDIM &dim = array->var.dimtb[i];
            ASTTYPEINIPUTSCOPEINI(ini, dimtb, false);
            ASTTYPEINIPUTASSIGN(ini, ASTCREATECONSTINT(SYMBDIMELEMENTS(dim)), elements);
            ASTTYPEINIPUTASSIGN(ini, ASTCREATECONSTINT(dim.lower), lbound);
            ASTTYPEINIPUTASSIGN(ini, ASTCREATECONSTINT(dim.upper), ubound);
            ASTTYPEINIPUTSCOPEEND(ini, dimtb);
        }
    }
    ASTTYPEINIPUTSCOPEEND(ini, dimtb);
}

namespace {
struct ARRAYADDRESSES {
    ASTNODEREC *data;  // of the element whose indexes are all 0
    ASTNODEREC *ptr;   // of the storage
};
}

static ARRAYADDRESSES arrayaddresses(SYMBOLREC *array, ASTNODEREC *base) {
    // The distance in bytes from the storage to the element with all indexes 0, which may lie
    // outside the storage. For 4-byte elements with bounds 1 to 10 it is -4, so index 1 lands on
    // the first stored byte.
    const int64_t diff = array->var.diff;
    // A dynamic array has no storage yet, so both addresses start as null.
    if( array->attrib & ATTR_DYNAMIC ) {
        const DTYPE type = DTYPEADDPTR(array->type);
        return { ASTCREATECONSTINT(0, type, array->subtype), ASTCREATECONSTINT(0, type, array->subtype) };
    }
    // The offset stands in the VAR itself: static data can hold a name and an offset, but no sum.
    if( !base ) return { ASTCREATEADDROF(ASTCREATEVAR(array, diff)), ASTCREATEADDROF(ASTCREATEVAR(array)) };

    ASTNODEREC *ptr   = ASTCREATEADDROF(base);
    // The address is used for both results, so side effects in it are evaluated once and saved.
    ASTNODEREC *spill = ASTHASSIDEEFFECTCALL(ptr) ? ASTSPILLTOTEMP(ptr) : nullptr;
    ASTNODEREC *data  = ASTCOPYTREE(ptr);
    if( diff ) data = ASTCREATEBOP(OP_ADD, data, ASTCREATECONSTINT(diff));
    // The saving is attached to data because that value is stored first in the descriptor; ptr
    // then reads what was saved. Swapping the two fields would break this.
    return { ASTCREATELINK(spill, data, LINK_RIGHT), ptr };
}

ASTNODEREC *ASTARRAYDESCINI(SYMBOLREC *desc, SYMBOLREC *array, ASTNODEREC *base) {
    // Null tells the caller that there is no initializer for this array.
    if( !base && (array->attrib & (ATTR_EXTERN | ATTR_COMMON)) ) return nullptr;
    const bool isdynamic = array->attrib & ATTR_DYNAMIC;
    const int  dimensions = array->var.dimensions;
    // The number of dimensions shares the word with the flags. A fixed array of two dimensions
    // gets 0x20 + 0x10 + 2 = 0x32; a dynamic one with an unknown number gets just 8.
    int flags = isdynamic ? 0 : DESCFLAG_FIXEDSIZE;
    flags |= dimensions < 0 ? int(DESCFLAG_OPEN) : DESCFLAG_FIXEDCOUNT | dimensions;

    ASTNODEREC *ini = ASTOPENTYPEINI(desc->type, desc->subtype, desc->kind != SYMB_FIELD, desc->offset);
    ASTTYPEINIPUTSCOPEINI(ini, desc, false);
    const ARRAYADDRESSES address = arrayaddresses(array, base);
    ASTNODEREC *const values[] = {
        address.data,
        address.ptr,
        ASTCREATECONSTINT(isdynamic ? 0 : SYMBGETREALSIZE(array)),
        ASTCREATECONSTINT(array->length),
        ASTCREATECONSTINT(dimensions < 0 ? 0 : dimensions),
        ASTCREATECONSTINT(flags),
    };
    // The values are matched to the descriptor's fields by order alone, so the list above must
    // follow the structure's layout. After the sixth value the field is the dimension table, which
    // putdimtb fills.
    SYMBOLREC *field = SYMBSTRUCTFIRSTFIELD(desc->subtype);
    for( ASTNODEREC *value : values ) {
        ASTTYPEINIPUTASSIGN(ini, value, field);
        field = SYMBSTRUCTNEXTFIELD(field);
    }
    putdimtb(ini, field, array);
    ASTTYPEINIPUTSCOPEEND(ini, desc);
    ASTCLOSETYPEINI(ini, true);
    return ini;
}

// ---- LBOUND and UBOUND

// Null when not constant
static ASTNODEREC *ASTCONSTARRAYBOUND(ASTNODEREC *array, ASTNODEREC *dimension, bool lower) {
    if( array->kind == NODE_NIDXARRAY ) array = array->left;
    if( (array->kind != NODE_VAR && array->kind != NODE_FIELD) || !array->sym || dimension->kind != NODE_CONST )
        return nullptr;
    // Bounds of dynamic arrays, of arrays passed by descriptor and of those without a known number
    // of dimensions exist at run time only.
    const SYMBOLREC *sym = array->sym;
    if( (sym->kind != SYMB_VAR && sym->kind != SYMB_FIELD) || sym->var.dimensions <= 0
        || (sym->attrib & (ATTR_DYNAMIC | ATTR_PARAMBYDESC)) )
        return nullptr;

    const int64_t number = ASTCONSTGETINT(dimension), count = sym->var.dimensions;
    // Dimension 0 asks for the range of dimension numbers: an array of two dimensions answers 1
    // and 2.
    if( number == 0 ) return ASTCREATECONSTINT(lower ? 1 : count);
    if( number < 1 || number > count ) return ASTCREATECONSTINT(lower ? 0 : -1);  // as the runtime library answers
    const ARRAYDIM &dim = sym->var.dimtb[number - 1];
    if( lower ) return ASTCREATECONSTINT(dim.lower);
    // An upper bound that is still unknown is left to the run-time call, while the lower bound is
    // already usable.
    return dim.upper == DIM_UNKNOWN ? nullptr : ASTCREATECONSTINT(dim.upper);
}

ASTNODEREC *ASTARRAYBOUNDOF(ASTNODEREC *array, ASTNODEREC *dimension, TOKENID keyword) {
    constexpr int SECONDPARAM = 2;
    const bool islower = keyword == KW_LBOUND;
    // Names the argument for error messages during the conversion. The failing path must also
    // reach the pop below, so it repairs the value instead of returning.
    ERRPARAMCTXPUSH(nullptr, keyword, SECONDPARAM, "dimension");
    dimension = ASTCREATECONV(DT_INTEGER, nullptr, dimension);
    if( !dimension ) {
        ERRPOSTTOKEN(ERR_TYPE_MISMATCH);
        // A valid dimension takes the place of the rejected one, so that compilation can go on
        // after the report.
        dimension = ASTCREATECONSTINT(1);
    }
    ERRPARAMCTXPOP();
    if( ASTNODEREC *bound = ASTCONSTARRAYBOUND(array, dimension, islower) ) return bound;
    return RTLCALLARRAYBOUND(array, dimension, islower);
}
