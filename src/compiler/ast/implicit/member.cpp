// What the compiler writes for a type itself: the bodies of its implicit members, its run-time type record
// and its table of virtual methods.

#include "ast/implicit/member.h"

#include <algorithm>
#include <vector>

#include "ast/assign.h"
#include "ast/bop.h"
#include "ast/branch.h"
#include "ast/build.h"
#include "ast/const.h"
#include "ast/implicit/object.h"
#include "ast/init.h"
#include "ast/mem.h"
#include "ast/proc.h"
#include "ast/var.h"
#include "runtime-calls/array.h"
#include "symbols/const.h"
#include "symbols/label.h"
#include "symbols/linker-name.h"
#include "symbols/nesting.h"
#include "symbols/proc.h"
#include "symbols/struct.h"
#include "symbols/var.h"

namespace {
// The two objects of a body that copies: THIS and the parameter
struct COPYBODY {
    SYMBOLREC *target, *source;
};
}

// Symbols and code of the body are made inside the type's own nesting. closebody undoes the two
// steps in reverse, so every builder has to pair the two calls.
static void openbody(SYMBOLREC *udt, SYMBOLREC *proc) {
    SYMBPUSHNESTING(udt, true);
    ASTOPENPROC(proc);
}

static void closebody() {
    ASTCLOSEPROC();
    SYMBPOPNESTING();
}

// THIS is the first parameter and the source object the last, so this fits procedures with exactly
// two; with one parameter, target and source would be the same object.
static COPYBODY copybodyof(SYMBOLREC *proc) {
    return { proc->proc.params.head->param.var, proc->proc.params.tail->param.var };
}

static void append(ASTNODEREC *tree) { ASTAPPENDSTMT(tree); }

// Reaches a place by its byte offset from the object's start and gives it any type. The copy code
// uses it to read single members of an array's descriptor and to see fields as plain bytes.
static ASTNODEREC *placeat(SYMBOLREC *object, int64_t ofs, DTYPE type, SYMBOLREC *subtype) {
    return ASTFIELDATOFFSET(ASTVARMEMBER(object), ofs, type, subtype);
}

namespace {
// Elements whose copy is a copy of their bytes are counted as bytes: a pointer to a fixed-length text
// would step by characters.
struct ELEMENTS {
    DTYPE      type;
    SYMBOLREC *subtype;
};
}
static ELEMENTS elementsof(const SYMBOLREC *field) {
    switch( DTYPEPLAIN(field->type) ) {
    case DT_FIXSTR: case DT_ZSTRING: case DT_WSTRING: return { DT_UBYTE, nullptr };
    default: return { DTYPEPLAIN(field->type), field->subtype };
    }
}

// for( ; source < end; target++, source++ ) *target = *source
static void appendcopyloop(SYMBOLREC *target, SYMBOLREC *source, SYMBOLREC *end) {
    // The test stands at the top, so an empty array, where source equals end from the start,
    // copies nothing. The end is exclusive. Both pointers are used up by the loop, so callers hand
    // in temporaries.
    SYMBOLREC *loop = SYMBNEWLABEL(), *exit = SYMBNEWLABEL();
    append(ASTCREATELABEL(loop));
    append(ASTCREATECONDJUMP(ASTCREATEBOP(OP_GE, ASTCREATEVAR(source), ASTCREATEVAR(end)), exit, JUMP_IFTRUE));
    append(ASTCREATEASSIGN(ASTDEREFPTRVAR(target), ASTDEREFPTRVAR(source)));
    append(ASTINCSYM(target, 1));
    append(ASTINCSYM(source, 1));
    append(ASTCREATEBRANCH(OP_JMP, loop));
    append(ASTCREATELABEL(exit));
}

static void copydynamicarray(const COPYBODY &body, SYMBOLREC *field) {
    // The target must get the source's bounds first. Its data pointer is read from the descriptor
    // further down, and one read before this call could point to storage that the call has
    // replaced.
    append(RTLCALLARRAYREDIMTO(ASTVARMEMBER(body.target, field), ASTVARMEMBER(body.source, field),
                               field->type, field->subtype));

    const ELEMENTS elements = elementsof(field);
    const DTYPE    pointer = DTYPEADDPTR(elements.type);
    // The field's descriptor lies in the object as a field of its own; the offsets in arraylayout
    // count from its start.
    const int64_t  ofs = field->var.desc->offset;
    SYMBOLREC *target = SYMBADDTEMPVAR(pointer, elements.subtype);
    SYMBOLREC *source = SYMBADDTEMPVAR(pointer, elements.subtype);
    SYMBOLREC *end = SYMBADDTEMPVAR(pointer, elements.subtype);
    append(ASTASSIGNSYMEXPR(target, placeat(body.target, ofs + arraylayout.ptr, pointer, elements.subtype)));
    append(ASTASSIGNSYMEXPR(source, placeat(body.source, ofs + arraylayout.ptr, pointer, elements.subtype)));
    // The size counts bytes, so it is added to the address as it is. Five elements of 4 bytes at
    // address 1000 have size 20: end is 1020, and five steps of the loop reach it.
    ASTNODEREC *bytes = placeat(body.source, ofs + arraylayout.size, DT_INTEGER, nullptr);
    append(ASTASSIGNSYMEXPR(end, ASTCREATEBOP(OP_ADD, ASTCREATEVAR(source), bytes), ASSIGN_DONTCHKPTR));
    appendcopyloop(target, source, end);
}

// Both places are typed as bytes so that the length is a byte count whatever the fields hold.
// Fields with strings or with objects that have their own assignment must not come this way,
// except in unions.
static void copybytes(const COPYBODY &body, int64_t ofs, int64_t bytes) {
    append(ASTCREATEMEM(OP_MEMMOVE, placeat(body.target, ofs, DT_UBYTE, nullptr),
                        placeat(body.source, ofs, DT_UBYTE, nullptr), bytes));
}

static void copyfixedarray(const COPYBODY &body, SYMBOLREC *field) {
    const DTYPE type = DTYPEPLAIN(field->type);
    // Strings and structures have to be assigned one by one, since a byte copy would leave two
    // strings with the same text buffer. An array of anything else is moved as one block.
    if( type != DT_STRING && type != DT_STRUCT ) return copybytes(body, field->offset, SYMBGETREALSIZE(field));

    const DTYPE pointer = DTYPEADDPTR(type);
    SYMBOLREC *target = SYMBADDTEMPVAR(pointer, field->subtype);
    SYMBOLREC *source = SYMBADDTEMPVAR(pointer, field->subtype);
    SYMBOLREC *counter = SYMBADDTEMPVAR(DT_INTEGER);
    SYMBOLREC *loop = SYMBNEWLABEL();
    // The pointers are typed as pointers to one element, not to the array, so that a step of 1
    // moves on by one element.
    append(ASTASSIGNSYMEXPR(target, ASTCREATEADDROF(placeat(body.target, field->offset, type, field->subtype))));
    append(ASTASSIGNSYMEXPR(source, ASTCREATEADDROF(placeat(body.source, field->offset, type, field->subtype)),
                            ASSIGN_DONTCHKPTR));
    // The counter runs from 0 to the number of elements and is tested after the body. Unlike the
    // loop for dynamic arrays, this one therefore relies on there being at least one element.
    append(ASTSETCOUNTERANDLABEL(nullptr, counter, loop, 0));
    append(ASTCREATEASSIGN(ASTDEREFPTRVAR(target), ASTDEREFPTRVAR(source)));
    append(ASTINCSYM(target, 1));
    append(ASTINCSYM(source, 1));
    append(ASTINCCOUNTERLOOPBACK(nullptr, counter, loop, ASTCREATECONSTINT(field->var.elements)));
}

// Copies a run of fields that share their place, and gives the member behind it.
static SYMBOLREC *copyunionfields(const COPYBODY &body, SYMBOLREC *first) {
    // The block reaches to the farthest end of a field in the run. With a LONG at offset 8 and a
    // DOUBLE at 8 the ends are 4 and 8, so 8 bytes are copied from offset 8. Two unions in a row
    // form one run, which the difference of the offsets covers.
    int64_t bytes = 0;
    SYMBOLREC *field = first;
    for( ; field && field->kind == SYMB_FIELD && (field->stats & STAT_UNIONFIELD); field = field->next )
        bytes = std::max(bytes, field->offset - first->offset + SYMBGETREALSIZE(field));
    copybytes(body, first->offset, bytes);
    return field;
}

static void buildlet(SYMBOLREC *udt, SYMBOLREC *proc) {
    // Goes through the fields in their order, base included, and picks the way to copy for each. A
    // run of union fields is taken in one go, so the loop has no step of its own and both paths
    // must move field on.
    openbody(udt, proc);
    const COPYBODY body = copybodyof(proc);
    for( SYMBOLREC *field = SYMBSTRUCTFIRSTFIELD(udt); field; ) {
        if( field->stats & STAT_UNIONFIELD ) {
            // The run may end at a member that is no field, such as a method, so the next field is
            // looked up from there.
            field = SYMBFIRSTFIELDFROM(copyunionfields(body, field));
            continue;
        }
        const FIELDERRORS errors(field);
        // OBJECT holds only the pointer to the virtual table, which stays the target's own.
        const bool isobject = field == udt->udt.base && field->subtype == symbmember.object;
        // The order of the tests matters: a dynamic array is recognised before the dimensions are
        // looked at. Its descriptor field is passed over, because copydynamicarray has already set
        // up the target's; copying it would make both objects use the same elements.
        if( field->attrib & ATTR_DYNAMIC ) copydynamicarray(body, field);
        else if( field->var.dimensions != 0 ) copyfixedarray(body, field);
        else if( !(field->attrib & ATTR_DESCRIPTOR) && !isobject )
            append(ASTCREATEASSIGN(ASTVARMEMBER(body.target, field), ASTVARMEMBER(body.source, field)));
        field = SYMBSTRUCTNEXTFIELD(field);
    }
    closebody();
}

// Closing the body adds the construction and destruction of base and fields.
static void buildemptybody(SYMBOLREC *udt, SYMBOLREC *proc) {
    openbody(udt, proc);
    closebody();
}

static void buildcopyctor(SYMBOLREC *udt, SYMBOLREC *proc) {
    openbody(udt, proc);
    const COPYBODY body = copybodyof(proc);
    // The construction added on closing comes before this statement, so the assignment meets a
    // target whose fields are already initialised and can release or resize what they hold.
    append(ASTCREATEASSIGN(ASTVARMEMBER(body.target), ASTVARMEMBER(body.source)));
    closebody();
}

void ASTWRITEMEMBER(SYMBOLREC *proc) {
    SYMBOLREC *udt = SYMBNAMESPACEOF(proc);
    // Cleared before the body is built, so that the procedure no longer counts as unwritten if
    // building it leads back here.
    proc->pattrib &= uint16_t(~PATTR_UNWRITTEN);
    // The parameter count includes THIS: a constructor with two takes a source object and copies
    // it, one with a single parameter is the default constructor. That one and the destructors get
    // the empty body.
    if( proc->pattrib & PATTR_OPERATOR ) buildlet(udt, proc);
    else if( (proc->pattrib & PATTR_CONSTRUCTOR) && proc->proc.paramcount == 2 ) buildcopyctor(udt, proc);
    else buildemptybody(udt, proc);
}

// ---- which members can wait

static bool isimplicit(const SYMBOLREC *member) { return !member || (member->attrib & ATTR_GENERATED); }

// A cast counts as well as LET, since either can bring code written by hand into an assignment. A
// type without an extension record has no operators at all.
static bool assignsimplicitly(const SYMBOLREC *udt) {
    const UDTEXTREC *ext = udt->udt.ext;
    return !ext || (isimplicit(ext->operators[OP_LET]) && isimplicit(ext->operators[OP_CAST]));
}

// Objects of the type are made, copied and destroyed without code that somebody wrote for it.
static bool hasimplicitmembers(const SYMBOLREC *udt) {
    return assignsimplicitly(udt) && isimplicit(SYMBSTRUCTCTORS(udt)) && isimplicit(SYMBSTRUCTDTOR(udt));
}

// Most types are never copied. But what a member by hand refuses is reported where the type ends, and some
// checks name their line.
static bool canwait(const SYMBOLREC *udt) {
    // One of these options is enough to have all the members written at once.
    for( OPTIONID option : { OPT_DEBUG_INFO, OPT_ERROR_CHECK, OPT_ERROR_LOCATION, OPT_NULL_PTR_CHECK } )
        if( COREOPTIONGET(option) ) return false;
    if( (udt->stats & STAT_HASRTTI) || !assignsimplicitly(udt) ) return false;
    for( const SYMBOLREC *field = SYMBSTRUCTFIRSTFIELD(udt); field; field = SYMBSTRUCTNEXTFIELD(field) ) {
        if( field->var.initree ) return false;
        // Looks at the members of the field's own type, not at what that type contains in turn. An
        // array of structures is treated like a single one.
        if( DTYPEPLAIN(field->type) == DT_STRUCT && !hasimplicitmembers(field->subtype) ) return false;
    }
    return true;
}

// ---- run-time type records and virtual tables

constexpr unsigned ATTR_TYPERECORD = ATTR_SHARED | ATTR_STATIC | ATTR_CONST | ATTR_GENERATED;

static ASTNODEREC *nullpointer() { return ASTCREATECONSTINT(0, DT_ANYPTR); }

static ASTNODEREC *addressorzero(SYMBOLREC *var) { return var ? ASTADDROFSYM(var) : nullpointer(); }

// Needs the type's extension record to exist, and has to run before buildvtable, which stores the
// address of the record made here.
static void buildrtti(SYMBOLREC *udt) {
    SYMBPUSHNESTING(udt, true);
    SYMBOLREC *rtti = SYMBADDVAR({ .type = DT_STRUCT, .subtype = symbmember.rttitype, .attrib = ATTR_TYPERECORD,
                                   .options = SYMBOPT_KEEPCASE });
    rtti->stats |= STAT_RTTITABLE;
    udt->udt.ext->rtti = rtti;

    const SYMBOLREC *base = udt->udt.base ? udt->udt.base->subtype : nullptr;
    // The three fields are found by their position in the record type, not by name. A change to
    // their order there has to be followed here.
    SYMBOLREC *vtable = SYMBSTRUCTFIRSTFIELD(symbmember.rttitype);
    SYMBOLREC *id = SYMBSTRUCTNEXTFIELD(vtable), *parent = SYMBSTRUCTNEXTFIELD(id);
    ASTNODEREC *ini = ASTOPENTYPEINI(DT_STRUCT, symbmember.rttitype, true);
    ASTTYPEINIPUTSCOPEINI(ini, rtti, false);
    ASTTYPEINIPUTASSIGN(ini, nullpointer(), vtable);
    ASTTYPEINIPUTASSIGN(ini, ASTADDROFSYM(SYMBSTRLITERALVAR(SYMBEMITNAME(udt))), id);
    // The link to the parent is null when there is no base or the base has no record. A base's own
    // record must be built before that of a type derived from it.
    ASTTYPEINIPUTASSIGN(ini, addressorzero(base && base->udt.ext ? base->udt.ext->rtti : nullptr), parent);
    ASTTYPEINIPUTSCOPEEND(ini, rtti);
    ASTCLOSETYPEINI(ini, true);
    rtti->var.initree = ini;
    SYMBPOPNESTING();
}

static void buildvtable(SYMBOLREC *udt) {
    UDTEXTREC *ext = udt->udt.ext;
    SYMBPUSHNESTING(udt, true);
    // The bounds are inclusive: a size of 5 gives slots 0 to 4.
    const ARRAYDIM slots = { 0, ext->vtablesize - 1 };
    SYMBOLREC *vtable = SYMBADDVAR({ .type = DT_ANYPTR, .dimensions = 1, .dimtb = &slots, .attrib = ATTR_TYPERECORD,
                                     .options = SYMBOPT_KEEPCASE });
    vtable->stats |= STAT_VTABLE;

    ASTNODEREC *ini = ASTOPENTYPEINI(DT_ANYPTR, nullptr, true);
    ASTTYPEINIPUTSCOPEINI(ini, vtable, true);
    // These two entries stand ahead of the methods. resetvptr points objects at VTABLE_FIRSTSLOT,
    // so code that needs the type record finds it just before the address an object holds.
    ASTTYPEINIPUTASSIGN(ini, nullpointer(), vtable);
    ASTTYPEINIPUTASSIGN(ini, ASTADDROFSYM(ext->rtti), vtable);

    const SYMBOLREC *base = udt->udt.base ? udt->udt.base->subtype : nullptr;
    const SYMBOLREC *basevtable = base && base->udt.ext ? base->udt.ext->vtable : nullptr;
    // Slots are filled in three layers: the base's methods, null for slots new in this type, then
    // this type's own methods over both. With a base size of 5 and a size of 7, slots up to 4 are
    // copied and 5 and 6 start as null.
    int filled = VTABLE_FIRSTSLOT;
    if( basevtable && base->udt.ext->vtablesize > VTABLE_FIRSTSLOT ) {
        ASTTYPEINICOPYTAIL(ini, basevtable->var.initree, VTABLE_FIRSTSLOT);
        filled = base->udt.ext->vtablesize;
    }
    for( ; filled < ext->vtablesize; filled++ ) ASTTYPEINIPUTASSIGN(ini, nullpointer(), vtable);

    // Starts as all null; a null entry stands for a slot where this type brings no method, so what
    // was put there before stays.
    std::vector<ASTNODEREC *> own(size_t(ext->vtablesize));
    for( SYMBOLREC *proc = udt->udt.ns.symtb.head; proc; proc = proc->next ) {
        // An abstract method has no body whose address could be taken.
        if( proc->kind != SYMB_PROC || (proc->pattrib & PATTR_ABSTRACT) ) continue;
        // Slot 0 means that the procedure is not virtual. No method can really have it, as the
        // table's front entries lie there.
        if( const int slot = SYMBPROCVTABLESLOT(proc) ) own[size_t(slot)] = ASTADDROFSYM(proc);
    }
    ASTTYPEINISETENTRIES(ini, own);
    ASTTYPEINIPUTSCOPEEND(ini, vtable);
    ASTCLOSETYPEINI(ini, true);
    vtable->var.initree = ini;
    ext->vtable = vtable;
    SYMBPOPNESTING();
}

void ASTBUILDIMPLICITMEMBERS(SYMBOLREC *udt, const IMPLICITMEMBERS &members) {
    if( udt->stats & STAT_HASRTTI ) {
        UDTEXTREC *ext = SYMBUDTEXT(udt);
        // A type without virtual methods still gets a table, with room for the front entries that
        // the type record is reached by.
        ext->vtablesize = std::max(ext->vtablesize, VTABLE_FIRSTSLOT);
        if( udt != symbmember.object ) {
            buildrtti(udt);
            buildvtable(udt);
        }
    }
    const bool wait = canwait(udt);
    // A null entry is a member that this type does not get. The answer of canwait holds for the
    // whole type, so its members are either all written here or all left for ASTWRITEMEMBER.
    for( SYMBOLREC *member : { members.defaultctor, members.copylet, members.copyctorconst, members.copyctor,
                               members.dtor1, members.dtor0 } ) {
        if( !member ) continue;
        if( wait ) member->pattrib |= PATTR_UNWRITTEN;
        else ASTWRITEMEMBER(member);
    }
}

void ASTBUILDDELETINGDTOR(const SYMBOLREC *dtor) {
    SYMBOLREC *udt = SYMBNAMESPACEOF(dtor), *deleting = SYMBSTRUCTDTOR0(udt);
    // There is nothing to build for a type without a deleting destructor, or when the destructor
    // just closed is not virtual.
    if( !deleting || !(dtor->pattrib & PATTR_VIRTUAL) ) return;
    deleting->attrib |= dtor->attrib & (ATTR_PUBLIC | ATTR_PRIVATE);  // other modules' virtual tables may name it
    buildemptybody(udt, deleting);
}
