// The special members of structures: constructors, destructors and operators, the ones that the
// compiler writes itself, virtual tables, run-time type records, and the built-in class OBJECT.
//
// Which members are missing is decided when a structure closes, before its return form is known; their
// bodies are written after it, because they may pass the structure itself around.

#include "symb-member.h"

#include <algorithm>
#include <cstring>
#include <vector>

#include "ast-assign.h"
#include "ast-bop.h"
#include "ast-branch.h"
#include "ast-build.h"
#include "ast-const.h"
#include "ast-init.h"
#include "ast-mem.h"
#include "ast-proc.h"
#include "ast-var.h"
#include "core-env.h"
#include "core-error.h"
#include "rtl-array.h"
#include "symb-const.h"
#include "symb-label.h"
#include "symb-name.h"
#include "symb-nesting.h"
#include "symb-proc.h"
#include "symb-struct.h"
#include "symb-var.h"

constexpr DTYPE DT_CONSTSTRUCT = DT_STRUCT | DT_CONST;
constexpr std::string_view PARAM_OTHER = "__ZQ_RHS__";

SYMBMEMBERSTATE symbmember;

void SYMBMEMBERSINIT() { symbmember = {}; }

// ---- questions

UDTEXTREC *SYMBUDTEXT(SYMBOLREC *udt) {
    if( !udt->udt.ext ) udt->udt.ext = static_cast<UDTEXTREC *>(SYMBTAKEMEMORY(sizeof(UDTEXTREC)));
    return udt->udt.ext;
}

static const UDTEXTREC *extof(const SYMBOLREC *udt) { return SYMBISSTRUCT(udt) ? udt->udt.ext : nullptr; }

template<class T>
static T member(const SYMBOLREC *udt, T UDTEXTREC::*field) {
    const UDTEXTREC *ext = extof(udt);
    return ext ? ext->*field : T();
}

SYMBOLREC *SYMBSTRUCTCTORS(const SYMBOLREC *udt) { return member(udt, &UDTEXTREC::ctors); }
SYMBOLREC *SYMBSTRUCTDEFAULTCTOR(const SYMBOLREC *udt) { return member(udt, &UDTEXTREC::defaultctor); }

// The one that is not const
static SYMBOLREC *SYMBSTRUCTCOPYCTOR(const SYMBOLREC *udt) { return member(udt, &UDTEXTREC::copyctor); }
SYMBOLREC *SYMBSTRUCTDTOR(const SYMBOLREC *udt) { return member(udt, &UDTEXTREC::dtor1); }
SYMBOLREC *SYMBSTRUCTDTOR0(const SYMBOLREC *udt) { return member(udt, &UDTEXTREC::dtor0); }
int SYMBSTRUCTABSTRACTCOUNT(const SYMBOLREC *udt) { return member(udt, &UDTEXTREC::abstracts); }

bool SYMBSTRUCTHASCOPYLET(const SYMBOLREC *udt) {
    return member(udt, &UDTEXTREC::copylet) || member(udt, &UDTEXTREC::copyletconst);
}

bool SYMBSTRUCTPLAINCOPY(const SYMBOLREC *udt) {
    return !(udt->stats & STAT_HASRTTI) && !SYMBSTRUCTCOPYCTOR(udt) && !SYMBSTRUCTDTOR(udt);
}

// ---- registering

static bool SYMBLASTPARAMISUDTREF(const SYMBOLREC *proc, DTYPE type, const SYMBOLREC *udt) {
    const SYMBOLREC *param = proc->proc.params.tail;
    if( !param || param->param.mode != PARAMMODE_BYREF ) return false;
    if( param->type == type && param->subtype == udt ) return true;
    // Inside its own declaration the structure may still be a forward reference.
    return param->type == ((type & DT_CONSTMASK) | DT_FWDREF) && param->subtype && param->subtype->name == udt->name;
}

void SYMBADDSTRUCTCTOR(SYMBOLREC *udt, SYMBOLREC *ctor) {
    if( SYMBISSTRUCT(udt) && !SYMBUDTEXT(udt)->ctors ) udt->udt.ext->ctors = ctor;
}

static bool callablealone(const SYMBOLREC *ctor) {
    for( const SYMBOLREC *param = ctor->proc.params.head->next; param; param = param->next )
        if( !param->param.defval ) return false;
    return true;
}

void SYMBCLASSIFYCTOR(SYMBOLREC *udt, SYMBOLREC *ctor) {
    if( !SYMBISSTRUCT(udt) ) return;
    UDTEXTREC *ext = SYMBUDTEXT(udt);
    if( ctor->proc.paramcount == 2 ) {
        if( !ext->copyctor && SYMBLASTPARAMISUDTREF(ctor, DT_STRUCT, udt) ) ext->copyctor = ctor;
        if( !ext->copyctorconst && SYMBLASTPARAMISUDTREF(ctor, DT_CONSTSTRUCT, udt) ) ext->copyctorconst = ctor;
    }
    if( ctor->proc.paramcount == 1 || (!ext->defaultctor && callablealone(ctor)) ) ext->defaultctor = ctor;
}

void SYMBSETSTRUCTDTOR(SYMBOLREC *udt, SYMBOLREC *dtor) {
    if( SYMBISSTRUCT(udt) && !SYMBUDTEXT(udt)->dtor1 ) udt->udt.ext->dtor1 = dtor;
}

void SYMBSETSTRUCTDTOR0(SYMBOLREC *udt, SYMBOLREC *dtor) {
    if( SYMBISSTRUCT(udt) && !SYMBUDTEXT(udt)->dtor0 ) udt->udt.ext->dtor0 = dtor;
}

void SYMBCLASSIFYLET(SYMBOLREC *udt, SYMBOLREC *let) {
    if( !SYMBISSTRUCT(udt) ) return;
    UDTEXTREC *ext = SYMBUDTEXT(udt);
    if( SYMBLASTPARAMISUDTREF(let, DT_STRUCT, udt) ) ext->copylet = let;
    if( SYMBLASTPARAMISUDTREF(let, DT_CONSTSTRUCT, udt) ) ext->copyletconst = let;
}

static bool ismemberop(int op) { return (ASTOPINFOTB[op].flags & OPF_MEMBER) != 0; }

SYMBOLREC *SYMBOPOVERLOADHEAD(const SYMBOLREC *parent, int op) {
    if( !ismemberop(op) ) return symbmember.operators[op];
    const UDTEXTREC *ext = extof(parent);
    return ext ? ext->operators[op] : nullptr;
}

void SYMBSETOPOVERLOADHEAD(SYMBOLREC *parent, SYMBOLREC *proc) {
    const int op = proc->proc.ext->op;
    if( !ismemberop(op) ) {
        symbmember.operators[op] = proc;
    } else if( SYMBISSTRUCT(parent) ) {
        SYMBUDTEXT(parent)->operators[op] = proc;
        if( op == OP_LET ) SYMBCLASSIFYLET(parent, proc);
    }
}

int SYMBNEWVTABLESLOT(SYMBOLREC *udt) {
    UDTEXTREC *ext = SYMBUDTEXT(udt);
    ext->vtablesize = std::max(ext->vtablesize, VTABLE_FIRSTSLOT);
    return ext->vtablesize++;
}

// ---- deciding which members to write

// `type`: of the parameter, or DT_NONE
static SYMBOLREC *addimplicitmember(SYMBOLREC *udt, CALLCONV conv, DTYPE type, unsigned pattrib) {
    SYMBPUSHNESTING(udt, true);
    SYMBOLREC *proc = SYMBALLOCPROCSYM();
    SYMBNEWTHISPARAM(udt, proc);
    if( !DTYPEISNONE(type) ) SYMBNEWPARAM(proc, PARAM_OTHER, type, udt, 0, PARAMMODE_BYREF, 0);

    const PROCDECL decl{ .attrib = ATTR_PRIVATE | ATTR_GENERATED, .pattrib = pattrib | PATTR_METHOD, .conv = conv, .options = SYMBOPT_DECLARE };
    proc = pattrib & PATTR_OPERATOR ? SYMBNEWOPERATORPROC(proc, OP_LET, decl) : SYMBNEWPROC(proc, decl);
    SYMBPOPNESTING();
    return proc;
}

void SYMBDECIDEIMPLICITMEMBERS(SYMBOLREC *udt, CALLCONV conv, IMPLICITMEMBERS &members) {
    constexpr unsigned ctor = PATTR_OVERLOADED | PATTR_CONSTRUCTOR;
    members = {};
    const unsigned options = udt->udt.options;
    const SYMBOLREC *base = udt->udt.base ? udt->udt.base->subtype : nullptr;
    const bool basebyhand = base && SYMBSTRUCTCTORS(base) && !SYMBSTRUCTDEFAULTCTOR(base);

    if( !SYMBSTRUCTCTORS(udt) && (options & (UDTOPT_HASCTORFIELD | UDTOPT_HASINITFIELD)) ) {
        if( basebyhand ) ERRPOSTTOKEN(ERR_MISSING_DEFAULT_CONSTRUCTOR_IMPLEMENTATION);
        else members.defaultctor = addimplicitmember(udt, conv, DT_NONE, ctor);
    }

    if( options & UDTOPT_HASCTORFIELD ) {
        if( !member(udt, &UDTEXTREC::copyletconst) ) {
            members.copylet = addimplicitmember(udt, conv, DT_CONSTSTRUCT, PATTR_OVERLOADED | PATTR_OPERATOR);
            if( members.copylet ) SYMBCHECKOVERRIDE(members.copylet, true);
        }
        if( !member(udt, &UDTEXTREC::copyctorconst) ) {
            if( basebyhand ) ERRPOSTTOKEN(ERR_MISSING_CONST_COPY_CONSTRUCTOR_IMPLEMENTATION);
            else members.copyctorconst = addimplicitmember(udt, conv, DT_CONSTSTRUCT, ctor);
        }
        if( !member(udt, &UDTEXTREC::copyctor) && member(udt, &UDTEXTREC::copylet) ) {
            if( basebyhand ) ERRPOSTTOKEN(ERR_MISSING_COPY_CONSTRUCTOR_IMPLEMENTATION);
            else members.copyctor = addimplicitmember(udt, conv, DT_STRUCT, ctor);
        }
    }

    if( (options & UDTOPT_HASDTORFIELD) && !SYMBSTRUCTDTOR(udt) ) {
        members.dtor1 = addimplicitmember(udt, conv, DT_NONE, PATTR_DESTRUCTOR1);
        if( udt->mangling == MANGLING_CPP ) members.dtor0 = addimplicitmember(udt, conv, DT_NONE, PATTR_DESTRUCTOR0);
        if( members.dtor1 ) SYMBCHECKOVERRIDE(members.dtor1, true);
    }
}

// ---- writing them

// The two objects of a body that copies: THIS and the parameter
struct COPYBODY {
    SYMBOLREC *target, *source;
};

static void openbody(SYMBOLREC *udt, SYMBOLREC *proc) {
    SYMBPUSHNESTING(udt, true);
    ASTOPENPROC(proc);
}

static void closebody() {
    ASTCLOSEPROC();
    SYMBPOPNESTING();
}

static COPYBODY copybodyof(SYMBOLREC *proc) {
    return { proc->proc.params.head->param.var, proc->proc.params.tail->param.var };
}

static void append(ASTNODEREC *tree) { ASTAPPENDSTMT(tree); }

static ASTNODEREC *placeat(SYMBOLREC *object, int64_t ofs, DTYPE type, SYMBOLREC *subtype) {
    return ASTFIELDATOFFSET(ASTVARMEMBER(object), ofs, type, subtype);
}

// Elements whose copy is a copy of their bytes are counted as bytes: a pointer to a fixed-length text
// would step by characters.
struct ELEMENTS {
    DTYPE      type;
    SYMBOLREC *subtype;
};
static ELEMENTS elementsof(const SYMBOLREC *field) {
    switch( DTYPEPLAIN(field->type) ) {
    case DT_FIXSTR: case DT_ZSTRING: case DT_WSTRING: return { DT_UBYTE, nullptr };
    default: return { DTYPEPLAIN(field->type), field->subtype };
    }
}

// for( ; source < end; target++, source++ ) *target = *source
static void appendcopyloop(SYMBOLREC *target, SYMBOLREC *source, SYMBOLREC *end) {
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
    append(RTLCALLARRAYREDIMTO(ASTVARMEMBER(body.target, field), ASTVARMEMBER(body.source, field), field->type, field->subtype));

    const ELEMENTS elements = elementsof(field);
    const DTYPE    pointer = DTYPEADDPTR(elements.type);
    const int64_t  ofs = field->var.desc->offset;
    SYMBOLREC *target = SYMBADDTEMPVAR(pointer, elements.subtype);
    SYMBOLREC *source = SYMBADDTEMPVAR(pointer, elements.subtype);
    SYMBOLREC *end = SYMBADDTEMPVAR(pointer, elements.subtype);
    append(ASTASSIGNSYMEXPR(target, placeat(body.target, ofs + arraylayout.ptr, pointer, elements.subtype)));
    append(ASTASSIGNSYMEXPR(source, placeat(body.source, ofs + arraylayout.ptr, pointer, elements.subtype)));
    ASTNODEREC *bytes = placeat(body.source, ofs + arraylayout.size, DT_INTEGER, nullptr);
    append(ASTASSIGNSYMEXPR(end, ASTCREATEBOP(OP_ADD, ASTCREATEVAR(source), bytes), ASSIGN_DONTCHKPTR));
    appendcopyloop(target, source, end);
}

static void copybytes(const COPYBODY &body, int64_t ofs, int64_t bytes) {
    append(ASTCREATEMEM(OP_MEMMOVE, placeat(body.target, ofs, DT_UBYTE, nullptr), placeat(body.source, ofs, DT_UBYTE, nullptr), bytes));
}

static void copyfixedarray(const COPYBODY &body, SYMBOLREC *field) {
    const DTYPE type = DTYPEPLAIN(field->type);
    if( type != DT_STRING && type != DT_STRUCT ) return copybytes(body, field->offset, SYMBGETREALSIZE(field));

    const DTYPE pointer = DTYPEADDPTR(type);
    SYMBOLREC *target = SYMBADDTEMPVAR(pointer, field->subtype);
    SYMBOLREC *source = SYMBADDTEMPVAR(pointer, field->subtype);
    SYMBOLREC *counter = SYMBADDTEMPVAR(DT_INTEGER);
    SYMBOLREC *loop = SYMBNEWLABEL();
    append(ASTASSIGNSYMEXPR(target, ASTCREATEADDROF(placeat(body.target, field->offset, type, field->subtype))));
    append(ASTASSIGNSYMEXPR(source, ASTCREATEADDROF(placeat(body.source, field->offset, type, field->subtype)), ASSIGN_DONTCHKPTR));
    append(ASTSETCOUNTERANDLABEL(nullptr, counter, loop, 0));
    append(ASTCREATEASSIGN(ASTDEREFPTRVAR(target), ASTDEREFPTRVAR(source)));
    append(ASTINCSYM(target, 1));
    append(ASTINCSYM(source, 1));
    append(ASTINCCOUNTERLOOPBACK(nullptr, counter, loop, ASTCREATECONSTINT(field->var.elements)));
}

// Copies a run of fields that share their place, and gives the member behind it.
static SYMBOLREC *copyunionfields(const COPYBODY &body, SYMBOLREC *first) {
    int64_t bytes = 0;
    SYMBOLREC *field = first;
    for( ; field && field->kind == SYMB_FIELD && (field->stats & STAT_UNIONFIELD); field = field->next )
        bytes = std::max(bytes, field->offset - first->offset + SYMBGETREALSIZE(field));
    copybytes(body, first->offset, bytes);
    return field;
}

static void buildlet(SYMBOLREC *udt, SYMBOLREC *proc) {
    openbody(udt, proc);
    const COPYBODY body = copybodyof(proc);
    for( SYMBOLREC *field = SYMBSTRUCTFIRSTFIELD(udt); field; ) {
        if( field->stats & STAT_UNIONFIELD ) {
            field = SYMBFIRSTFIELDFROM(copyunionfields(body, field));
            continue;
        }
        // OBJECT holds only the pointer to the virtual table, which stays the target's own.
        const bool isobject = field == udt->udt.base && field->subtype == symbmember.object;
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
    if( !proc ) return;
    openbody(udt, proc);
    closebody();
}

static void buildcopyctor(SYMBOLREC *udt, SYMBOLREC *proc) {
    if( !proc ) return;
    openbody(udt, proc);
    const COPYBODY body = copybodyof(proc);
    append(ASTCREATEASSIGN(ASTVARMEMBER(body.target), ASTVARMEMBER(body.source)));
    closebody();
}

// ---- run-time type records and virtual tables

constexpr unsigned ATTR_TYPERECORD = ATTR_SHARED | ATTR_STATIC | ATTR_CONST | ATTR_GENERATED;

static ASTNODEREC *nullpointer() { return ASTCREATECONSTINT(0, DT_ANYPTR); }

static ASTNODEREC *addressorzero(SYMBOLREC *var) { return var ? ASTADDROFSYM(var) : nullpointer(); }

static void buildrtti(SYMBOLREC *udt) {
    SYMBPUSHNESTING(udt, true);
    SYMBOLREC *rtti = SYMBADDVAR({ .type = DT_STRUCT, .subtype = symbmember.rttitype, .attrib = ATTR_TYPERECORD, .options = SYMBOPT_KEEPCASE });
    rtti->stats |= STAT_RTTITABLE;
    udt->udt.ext->rtti = rtti;

    const SYMBOLREC *base = udt->udt.base ? udt->udt.base->subtype : nullptr;
    SYMBOLREC *vtable = SYMBSTRUCTFIRSTFIELD(symbmember.rttitype), *id = SYMBSTRUCTNEXTFIELD(vtable), *parent = SYMBSTRUCTNEXTFIELD(id);
    ASTNODEREC *ini = ASTOPENTYPEINI(DT_STRUCT, symbmember.rttitype, true);
    ASTTYPEINIPUTSCOPEINI(ini, rtti, false);
    ASTTYPEINIPUTASSIGN(ini, nullpointer(), vtable);
    ASTTYPEINIPUTASSIGN(ini, ASTADDROFSYM(SYMBSTRLITERALVAR(SYMBEMITNAME(udt))), id);
    ASTTYPEINIPUTASSIGN(ini, addressorzero(member(base, &UDTEXTREC::rtti)), parent);
    ASTTYPEINIPUTSCOPEEND(ini, rtti);
    ASTCLOSETYPEINI(ini, true);
    rtti->var.initree = ini;
    SYMBPOPNESTING();
}

static void buildvtable(SYMBOLREC *udt) {
    UDTEXTREC *ext = udt->udt.ext;
    SYMBPUSHNESTING(udt, true);
    const ARRAYDIM slots = { 0, ext->vtablesize - 1 };
    SYMBOLREC *vtable = SYMBADDVAR({ .type = DT_ANYPTR, .dimensions = 1, .dimtb = &slots, .attrib = ATTR_TYPERECORD, .options = SYMBOPT_KEEPCASE });
    vtable->stats |= STAT_VTABLE;

    ASTNODEREC *ini = ASTOPENTYPEINI(DT_ANYPTR, nullptr, true);
    ASTTYPEINIPUTSCOPEINI(ini, vtable, true);
    ASTTYPEINIPUTASSIGN(ini, nullpointer(), vtable);
    ASTTYPEINIPUTASSIGN(ini, ASTADDROFSYM(ext->rtti), vtable);

    const SYMBOLREC *base = udt->udt.base ? udt->udt.base->subtype : nullptr;
    const SYMBOLREC *basevtable = member(base, &UDTEXTREC::vtable);
    int filled = VTABLE_FIRSTSLOT;
    if( basevtable && base->udt.ext->vtablesize > VTABLE_FIRSTSLOT ) {
        ASTTYPEINICOPYTAIL(ini, basevtable->var.initree, VTABLE_FIRSTSLOT);
        filled = base->udt.ext->vtablesize;
    }
    for( ; filled < ext->vtablesize; filled++ ) ASTTYPEINIPUTASSIGN(ini, nullpointer(), vtable);

    std::vector<ASTNODEREC *> own(size_t(ext->vtablesize));
    for( SYMBOLREC *proc = udt->udt.ns.symtb.head; proc; proc = proc->next ) {
        if( proc->kind != SYMB_PROC || (proc->pattrib & PATTR_ABSTRACT) ) continue;
        if( const int slot = SYMBPROCVTABLESLOT(proc) ) own[size_t(slot)] = ASTADDROFSYM(proc);
    }
    ASTTYPEINISETENTRIES(ini, own);
    ASTTYPEINIPUTSCOPEEND(ini, vtable);
    ASTCLOSETYPEINI(ini, true);
    vtable->var.initree = ini;
    ext->vtable = vtable;
    SYMBPOPNESTING();
}

void SYMBBUILDIMPLICITMEMBERS(SYMBOLREC *udt, const IMPLICITMEMBERS &members) {
    if( udt->stats & STAT_HASRTTI ) {
        UDTEXTREC *ext = SYMBUDTEXT(udt);
        ext->vtablesize = std::max(ext->vtablesize, VTABLE_FIRSTSLOT);
        if( udt != symbmember.object ) {
            buildrtti(udt);
            buildvtable(udt);
        }
    }
    buildemptybody(udt, members.defaultctor);
    if( members.copylet ) buildlet(udt, members.copylet);
    buildcopyctor(udt, members.copyctorconst);
    buildcopyctor(udt, members.copyctor);
    buildemptybody(udt, members.dtor1);
    buildemptybody(udt, members.dtor0);
}

// ---- OBJECT

static SYMBOLREC *newrttitype() {
    SYMBOLREC *type = SYMBNEWSTRUCT({ .name = "zq_RTTI$", .alias = "zq_RTTI$" });
    SYMBNEWFIELD(type, { .name = "stdlibvtable", .type = DT_ANYPTR });
    SYMBNEWFIELD(type, { .name = "id", .type = DT_ZSTRINGPTR });
    SYMBNEWFIELD(type, { .name = "rttibase", .type = DTYPEPTRTO(DT_STRUCT), .subtype = type });
    SYMBCLOSESTRUCT(type);
    return type;
}

// The bodies are the runtime library's.
static void declareobjectctor(SYMBOLREC *object, bool iscopy) {
    SYMBOLREC *ctor = SYMBALLOCPROCSYM();
    SYMBNEWTHISPARAM(object, ctor);
    if( iscopy ) SYMBNEWPARAM(ctor, PARAM_OTHER, DT_CONSTSTRUCT, object, 0, PARAMMODE_BYREF, 0);
    SYMBNEWPROC(ctor, { .pattrib = PATTR_OVERLOADED | PATTR_METHOD | PATTR_CONSTRUCTOR });
}

void SYMBRTTIINIT() {
    symbmember.rttitype = newrttitype();

    const char *name = COREOPTIONGET(OPT_LANG) == LANGID_QB ? "__OBJECT" : "OBJECT";
    SYMBOLREC *object = SYMBNEWSTRUCT({ .name = name, .alias = "zq_Object$", .isderived = true });
    symbmember.object = object;  // before its close, which builds no type record for it
    object->stats |= STAT_HASRTTI | STAT_CANTDUP;
    SYMBNEWFIELD(object, { .name = "vptr$", .type = DT_ANYPTR });
    declareobjectctor(object, false);
    declareobjectctor(object, true);
    SYMBCLOSESTRUCT(object, true);

    SYMBUDTEXT(object)->rtti = SYMBADDVAR({ .alias = "__zq_ZTS6Object", .type = DT_STRUCT, .subtype = symbmember.rttitype,
                                            .attrib = ATTR_SHARED | ATTR_EXTERN, .options = SYMBOPT_KEEPCASE });
}
