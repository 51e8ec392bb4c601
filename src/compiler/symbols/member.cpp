// The special members of structures: constructors, destructors and operators, which of them the compiler
// must add, and the built-in class OBJECT.
//
// What is missing is decided when a structure closes, before its return form is known; the bodies are
// written after it (ast/implicit/member.cpp), because they may pass the structure itself around.

#include "symbols/member.h"

#include <algorithm>

#include "core/env.h"
#include "core/error.h"
#include "symbols/nesting.h"
#include "symbols/proc.h"
#include "symbols/struct.h"
#include "symbols/var.h"

// Tells the members that copy from a const structure from those that copy from a changeable one.
constexpr DTYPE DT_CONSTSTRUCT = DT_STRUCT | DT_CONST;
constexpr std::string_view PARAM_OTHER = "__ZQ_RHS__";

SYMBMEMBERSTATE symbmember;

// Has to run before SYMBRTTIINIT, whose types it would wipe out again.
void SYMBMEMBERSINIT() { symbmember = {}; }

// ---- questions

UDTEXTREC *SYMBUDTEXT(SYMBOLREC *udt) {
    // Made when something is first registered; questions go through extof and create nothing. The
    // setters below test the fields of a new record for null, so they rely on zeroed memory.
    if( !udt->udt.ext ) udt->udt.ext = static_cast<UDTEXTREC *>(SYMBTAKEMEMORY(sizeof(UDTEXTREC)));
    return udt->udt.ext;
}

static const UDTEXTREC *extof(const SYMBOLREC *udt) { return SYMBISSTRUCT(udt) ? udt->udt.ext : nullptr; }

// Gives null or 0 for a symbol that is no structure or has no record yet, so the questions below
// need no test of their own.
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

// True for either form of LET, whether its parameter is const or not.
bool SYMBSTRUCTHASCOPYLET(const SYMBOLREC *udt) {
    return member(udt, &UDTEXTREC::copylet) || member(udt, &UDTEXTREC::copyletconst);
}

bool SYMBSTRUCTPLAINCOPY(const SYMBOLREC *udt) {
    return !(udt->stats & STAT_HASRTTI) && !SYMBSTRUCTCOPYCTOR(udt) && !SYMBSTRUCTDTOR(udt);
}

// ---- registering

static bool SYMBLASTPARAMISUDTREF(const SYMBOLREC *proc, DTYPE type, const SYMBOLREC *udt) {
    // Only the last parameter is looked at, and it must be BYREF. `type` is DT_STRUCT or
    // DT_CONSTSTRUCT and has to match exactly, so one parameter never fits both.
    const SYMBOLREC *param = proc->proc.params.tail;
    if( !param || param->param.mode != PARAMMODE_BYREF ) return false;
    if( param->type == type && param->subtype == udt ) return true;
    // Inside its own declaration the structure may still be a forward reference.
    if( param->type != ((type & DT_CONSTMASK) | DT_FWDREF) || !param->subtype ) return false;
    // The forward reference is another symbol than the structure, so only the names can be
    // compared.
    return std::string_view(udt->name) == param->subtype->name;
}

// The first constructor stays registered; later ones do not replace it.
void SYMBADDSTRUCTCTOR(SYMBOLREC *udt, SYMBOLREC *ctor) {
    if( SYMBISSTRUCT(udt) && !SYMBUDTEXT(udt)->ctors ) udt->udt.ext->ctors = ctor;
}

// Starts behind the first parameter, which is `this`. True as well when nothing follows it.
static bool callablealone(const SYMBOLREC *ctor) {
    for( const SYMBOLREC *param = ctor->proc.params.head->next; param; param = param->next )
        if( !param->param.defval ) return false;
    return true;
}

// The parameter count includes `this`, so 2 means one real parameter. The first copy constructor
// of each form is kept. For the default one, a constructor without parameters always wins: after
// `(n = 0)` it takes the place, and a later `(n = 0)` does not take it back.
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

// Unlike with constructors, a later LET of the same form replaces the earlier one.
void SYMBCLASSIFYLET(SYMBOLREC *udt, SYMBOLREC *let) {
    if( !SYMBISSTRUCT(udt) ) return;
    UDTEXTREC *ext = SYMBUDTEXT(udt);
    if( SYMBLASTPARAMISUDTREF(let, DT_STRUCT, udt) ) ext->copylet = let;
    if( SYMBLASTPARAMISUDTREF(let, DT_CONSTSTRUCT, udt) ) ext->copyletconst = let;
}

static bool ismemberop(int op) { return (ASTOPINFOTB[op].flags & OPF_MEMBER) != 0; }

// For an operator that is no member the parent does not matter: there is one list for the whole
// program. For a member operator, null also means that the parent is no structure.
SYMBOLREC *SYMBOPOVERLOADHEAD(const SYMBOLREC *parent, int op) {
    if( !ismemberop(op) ) return symbmember.operators[op];
    const UDTEXTREC *ext = extof(parent);
    return ext ? ext->operators[op] : nullptr;
}

// The operator is read from the procedure's extension, so that must be filled in before.
void SYMBSETOPOVERLOADHEAD(SYMBOLREC *parent, SYMBOLREC *proc) {
    const int op = proc->proc.ext->op;
    if( !ismemberop(op) ) {
        symbmember.operators[op] = proc;
    } else if( SYMBISSTRUCT(parent) ) {
        SYMBUDTEXT(parent)->operators[op] = proc;
        // SYMBDECIDEIMPLICITMEMBERS asks for the two copying forms and not for the head of the
        // list, so LET is sorted in here as well.
        if( op == OP_LET ) SYMBCLASSIFYLET(parent, proc);
    }
}

// The size is always one past the last slot in use. The first call returns VTABLE_FIRSTSLOT, the
// next one the slot after it; a size that is already larger is kept.
int SYMBNEWVTABLESLOT(SYMBOLREC *udt) {
    UDTEXTREC *ext = SYMBUDTEXT(udt);
    ext->vtablesize = std::max(ext->vtablesize, VTABLE_FIRSTSLOT);
    return ext->vtablesize++;
}

// ---- deciding which members to write

// `type`: of the parameter, or DT_NONE
static SYMBOLREC *addimplicitmember(SYMBOLREC *udt, CALLCONV conv, DTYPE type, unsigned pattrib) {
    // The structure must be the current scope while the procedure is declared, and the push needs
    // its pop on every way out. `this` is added before the other parameter, since callablealone
    // and the parameter counts expect it first.
    SYMBPUSHNESTING(udt, true);
    SYMBOLREC *proc = SYMBALLOCPROCSYM();
    SYMBNEWTHISPARAM(udt, proc);
    if( !DTYPEISNONE(type) ) SYMBNEWPARAM(proc, PARAM_OTHER, type, udt, 0, PARAMMODE_BYREF, 0);

    const PROCDECL decl{ .attrib = ATTR_PRIVATE | ATTR_GENERATED, .pattrib = pattrib | PATTR_METHOD, .conv = conv,
                         .options = SYMBOPT_DECLARE };
    proc = pattrib & PATTR_OPERATOR ? SYMBNEWOPERATORPROC(proc, OP_LET, decl) : SYMBNEWPROC(proc, decl);
    SYMBPOPNESTING();
    return proc;
}

// The base has to be constructed by hand.
static void postmissingctor(const SYMBOLREC *udt, ERRMSGNUM error) {
    // Reads the base without a test, so call it only for a structure that has one. The note is
    // created before the error is posted and lives until the function ends.
    const ERRNOTE note([udt] {
        return std::string(udt->name) + " extends " + std::string(udt->udt.base->subtype->name);
    });
    ERRPOSTTOKEN(error);
}

// Each entry of `members` is null unless a member was declared for it here. That tells the later
// step which bodies to write.
void SYMBDECIDEIMPLICITMEMBERS(SYMBOLREC *udt, CALLCONV conv, IMPLICITMEMBERS &members) {
    constexpr unsigned ctor = PATTR_OVERLOADED | PATTR_CONSTRUCTOR;
    members = {};
    const unsigned options = udt->udt.options;
    const SYMBOLREC *base = udt->udt.base ? udt->udt.base->subtype : nullptr;
    // The base has constructors, but none that can be called without arguments, as with a lone
    // `(n)`. A generated constructor would have no values to pass, so an error takes its place.
    const bool basebyhand = base && SYMBSTRUCTCTORS(base) && !SYMBSTRUCTDEFAULTCTOR(base);

    // Asked before the copy constructors below are added, so that those cannot pass for
    // constructors of the program. One constructor of any form is enough to suppress the default
    // one.
    if( !SYMBSTRUCTCTORS(udt) && (options & (UDTOPT_HASCTORFIELD | UDTOPT_HASINITFIELD)) ) {
        if( basebyhand ) postmissingctor(udt, ERR_MISSING_DEFAULT_CONSTRUCTOR_IMPLEMENTATION);
        else members.defaultctor = addimplicitmember(udt, conv, DT_NONE, ctor);
    }

    if( options & UDTOPT_HASCTORFIELD ) {
        if( !member(udt, &UDTEXTREC::copyletconst) ) {
            // Needs no look at the base's constructors, because an assignment constructs nothing.
            // The declaration may fail, hence the test before the override check.
            members.copylet = addimplicitmember(udt, conv, DT_CONSTSTRUCT, PATTR_OVERLOADED | PATTR_OPERATOR);
            if( members.copylet ) SYMBCHECKOVERRIDE(members.copylet, true);
        }
        if( !member(udt, &UDTEXTREC::copyctorconst) ) {
            if( basebyhand ) postmissingctor(udt, ERR_MISSING_CONST_COPY_CONSTRUCTOR_IMPLEMENTATION);
            else members.copyctorconst = addimplicitmember(udt, conv, DT_CONSTSTRUCT, ctor);
        }
        // This form follows a LET whose parameter is not const. The LET generated above takes a
        // const one, so it does not lead here.
        if( !member(udt, &UDTEXTREC::copyctor) && member(udt, &UDTEXTREC::copylet) ) {
            if( basebyhand ) postmissingctor(udt, ERR_MISSING_COPY_CONSTRUCTOR_IMPLEMENTATION);
            else members.copyctor = addimplicitmember(udt, conv, DT_STRUCT, ctor);
        }
    }

    // The second destructor exists only with C++ mangling, and only the first is checked as an
    // override.
    if( (options & UDTOPT_HASDTORFIELD) && !SYMBSTRUCTDTOR(udt) ) {
        members.dtor1 = addimplicitmember(udt, conv, DT_NONE, PATTR_DESTRUCTOR1);
        if( udt->mangling == MANGLING_CPP ) members.dtor0 = addimplicitmember(udt, conv, DT_NONE, PATTR_DESTRUCTOR0);
        if( members.dtor1 ) SYMBCHECKOVERRIDE(members.dtor1, true);
    }
}

// ---- OBJECT

static SYMBOLREC *newrttitype() {
    SYMBOLREC *type = SYMBNEWSTRUCT({ .name = "zq_RTTI$", .alias = "zq_RTTI$" });
    SYMBNEWFIELD(type, { .name = "stdlibvtable", .type = DT_ANYPTR });
    SYMBNEWFIELD(type, { .name = "id", .type = DT_ZSTRINGPTR });
    // Points to a record of the same type, which works before the structure is closed because a
    // pointer needs no size of its target.
    SYMBNEWFIELD(type, { .name = "rttibase", .type = DTYPEPTRTO(DT_STRUCT), .subtype = type });
    SYMBCLOSESTRUCT(type);
    return type;
}

// The bodies are the runtime library's.
static void declareobjectctor(SYMBOLREC *object, bool iscopy) {
    // By the rules of SYMBCLASSIFYCTOR, `this` alone makes a default constructor and the const
    // reference a const copy constructor.
    SYMBOLREC *ctor = SYMBALLOCPROCSYM();
    SYMBNEWTHISPARAM(object, ctor);
    if( iscopy ) SYMBNEWPARAM(ctor, PARAM_OTHER, DT_CONSTSTRUCT, object, 0, PARAMMODE_BYREF, 0);
    SYMBNEWPROC(ctor, { .pattrib = PATTR_OVERLOADED | PATTR_METHOD | PATTR_CONSTRUCTOR });
}

// The record type comes first because the variable at the end is declared with it.
void SYMBRTTIINIT() {
    symbmember.rttitype = newrttitype();

    // In the QB language OBJECT itself stays free for programs.
    const char *name = COREOPTIONGET(OPT_LANG) == LANGID_QB ? "__OBJECT" : "OBJECT";
    SYMBOLREC *object = SYMBNEWSTRUCT({ .name = name, .alias = "zq_Object$", .isderived = true });
    symbmember.object = object;  // before its close, which builds no type record for it
    // With STAT_HASRTTI set, SYMBSTRUCTPLAINCOPY answers false for OBJECT.
    object->stats |= STAT_HASRTTI | STAT_CANTDUP;
    SYMBNEWFIELD(object, { .name = "vptr$", .type = DT_ANYPTR });
    declareobjectctor(object, false);
    declareobjectctor(object, true);
    SYMBCLOSESTRUCT(object, true);

    // The variable is external: the code only refers to it by its alias, whose mixed case
    // SYMBOPT_KEEPCASE preserves.
    SYMBUDTEXT(object)->rtti = SYMBADDVAR({ .alias = "__zq_ZTS6Object", .type = DT_STRUCT,
                                            .subtype = symbmember.rttitype, .attrib = ATTR_SHARED | ATTR_EXTERN,
                                            .options = SYMBOPT_KEEPCASE });
}
