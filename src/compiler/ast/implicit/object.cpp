// What the compiler adds to constructors and destructors, and the procedures that construct and
// destroy a module's global and static objects.

#include "ast/implicit/object.h"

#include "ast/assign.h"
#include "ast/build.h"
#include "ast/call.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/init.h"
#include "ast/mem.h"
#include "ast/proc.h"
#include "ast/var.h"
#include "core/env.h"
#include "core/error.h"
#include "runtime-calls/array.h"
#include "runtime-calls/string.h"
#include "symbols/access.h"
#include "symbols/linker-name.h"
#include "symbols/member.h"
#include "symbols/proc.h"
#include "symbols/struct.h"
#include "symbols/text.h"
#include "symbols/var.h"

#include <algorithm>

// Hidden procedures that destroy STATIC variables; a procedure's extension names the newest of its own.
struct STATICDTOR {
    // next leads to the entry made before this one, so a procedure's list runs from its newest
    // variable to its oldest.
    SYMBOLREC  *proc, *var;
    STATICDTOR *next;
};
static POOLEDLIST<STATICDTOR> staticdtors;

void ASTOBJECTSTARTUP() { LISTSETUP(staticdtors, 16); }
void ASTOBJECTSHUTDOWN() { LISTTEARDOWN(staticdtors); }

// The object that a method works on
static SYMBOLREC  *thisvar(SYMBOLREC *method) { return method->proc.params.head->param.var; }
// With a null field this is the object as a whole, which is what initialisers with offsets from
// its start and the final delete need.
static ASTNODEREC *instancemember(SYMBOLREC *method, SYMBOLREC *field) { return ASTVARMEMBER(thisvar(method), field); }

// ---- fields

static std::string fieldnote(const SYMBOLREC *field) {
    return "field " + std::string(field->name) + " as " + SYMBTYPETOSTR(field->type, field->subtype);
}

FIELDERRORS::FIELDERRORS(const SYMBOLREC *field)
    : ERRNOTE([field] { return fieldnote(field); }, ERRHADERROR(field->declstmt)) {}

// ---- constructors

static ASTNODEREC *initfield(SYMBOLREC *ctor, SYMBOLREC *field) {
    // Null stands for no code; the callers link or append it without a test. A dynamic array that
    // comes here has no initialiser, so there are no bounds to allocate it with.
    if( (field->attrib & ATTR_DYNAMIC) || (field->stats & STAT_DONTINIT) ) return nullptr;
    ASTNODEREC *place = instancemember(ctor, field);
    if( SYMBHASDEFCTOR(field) )
        return field->var.dimensions != 0 ? ASTCONSTRUCTELEMENTS(place, field->var.elements)
                                          : ASTCALLDEFCTOR(field->subtype, place);
    // A bit field shares its bytes with its neighbours. Clearing whole bytes would wipe a
    // neighbour that has just been given its value, while an assignment changes the field's own
    // bits.
    if( field->var.bits > 0 ) return ASTCREATEASSIGN(place, ASTCREATECONSTINT(0, DT_UINTEGER), ASSIGN_ISINIT);
    return ASTCREATEMEM(OP_MEMCLEAR, place, ASTCREATECONSTINT(SYMBGETREALSIZE(field)));
}

// An initialiser given in the constructor wins over the default constructor. A base with
// constructors but no default one needs such an initialiser; a base with no constructors at all is
// simply cleared.
static ASTNODEREC *initbase(SYMBOLREC *ctor, SYMBOLREC *base) {
    PROCEXTREC *ext = SYMBPROCEXTRA(ctor);
    if( ASTNODEREC *ini = ext->baseinit ) {
        // Expanding uses the tree up, so the extension must not keep a pointer to it.
        ext->baseinit = nullptr;
        return ASTTYPEINIEXPANDTO(instancemember(ctor, nullptr), ini, false);
    }
    if( SYMBOLREC *defctor = SYMBSTRUCTDEFAULTCTOR(base->subtype) ) {
        // After either error the code is still built, so that the rest of the constructor is
        // checked too.
        if( !SYMBCHECKACCESS(defctor) ) ERRPOSTTOKEN(ERR_ACCESSING_BASE_PRIVATE_DEFAULT_CONSTRUCTOR);
    } else if( SYMBSTRUCTCTORS(base->subtype) ) {
        ERRPOSTTOKEN(ERR_MISSING_BASE_INITIALIZER);
    }
    return initfield(ctor, base);
}

// The members of an anonymous union lie over each other: one clear for all of them.
static ASTNODEREC *clearunion(SYMBOLREC *ctor, SYMBOLREC *&field) {
    SYMBOLREC *first = field, *last = field;
    int64_t    end   = 0;
    // For a LONG and a DOUBLE that both start at offset 8, the ends are 12 and 16, so 8 bytes are
    // cleared from offset 8.
    for( ; field && (field->stats & STAT_UNIONFIELD); field = SYMBSTRUCTNEXTFIELD(field) ) {
        end  = std::max(end, field->offset + SYMBGETREALSIZE(field));
        last = field;
    }
    // The caller's loop steps to the next field itself. Were field left on the one behind the
    // union, that step would skip it and it would stay without a value.
    field = last;
    ASTNODEREC *place = ASTVARMEMBER(thisvar(ctor), nullptr, first->offset);
    return ASTCREATEMEM(OP_MEMCLEAR, place, ASTCREATECONSTINT(end - first->offset));
}

// The initialiser of a dynamic array field holds its bounds.
static ASTNODEREC *dimfield(SYMBOLREC *ctor, SYMBOLREC *field) {
    // Works on a copy, because the field keeps its initialiser for the other constructors of the
    // type and the loop below takes the tree apart.
    ASTNODEREC *ini   = ASTTYPEINICLONE(field->var.initree);
    BOUNDTABLE  bounds{};
    int         dimensions = 0;
    // The entries come in pairs, lower bound then upper. For bounds 1 TO 3, 0 TO 9 the list is 1,
    // 3, 0, 9 and gives two dimensions. A last entry without a partner ends the loop.
    for( ASTNODEREC *entry = ini->left; entry && entry->right && dimensions < MAXDIMS; entry = entry->right->right ) {
        bounds.dim[dimensions++] = { entry->left, entry->right->left };
        // The expressions now belong to the REDIM call. Cutting them off here keeps ASTFREETREE
        // from freeing them along with the copy.
        entry->left = entry->right->left = nullptr;
    }
    ASTNODEREC *tree = RTLCALLARRAYREDIM(instancemember(ctor, field),
                                         dimensions, bounds, false, !(field->stats & STAT_DONTINIT));
    // The copy is freed by hand instead of being expanded, so its share in the count of open
    // initialisers is taken back by hand too.
    --ast.pendingtypeinis;
    ASTFREETREE(ini);
    return tree;
}

static ASTNODEREC *initfromsource(SYMBOLREC *ctor, SYMBOLREC *field) {
    if( field->attrib & ATTR_DYNAMIC ) return dimfield(ctor, field);
    // Its entries' offsets count from the object's start.
    return ASTTYPEINIEXPANDTO(instancemember(ctor, nullptr), ASTTYPEINICLONE(field->var.initree));
}

static ASTNODEREC *resetvptr(SYMBOLREC *udt, SYMBOLREC *proc) {
    if( !(udt->stats & STAT_HASRTTI) ) return nullptr;
    SYMBOLREC  *vptr    = SYMBSTRUCTFIRSTFIELD(symbmember.object);
    SYMBOLREC  *vtable  = SYMBUDTEXT(udt)->vtable;
    // The object's pointer skips the table's front entries and names the first method's slot. With
    // two entries in front and pointers of 8 bytes, that is 16 bytes into the table.
    ASTNODEREC *address = ASTCREATEADDROF(ASTCREATEVAR(vtable, int64_t(VTABLE_FIRSTSLOT) * env.pointersize));
    address = ASTCREATECONV(DT_ANYPTR, nullptr, address, CONV_DONTCHKPTR | CONV_DONTWARNCONST);
    return ASTCREATEASSIGN(instancemember(proc, vptr), address, ASSIGN_ISINIT);
}

void ASTSETVPTR(SYMBOLREC *udt, SYMBOLREC *proc) { ASTAPPENDSTMT(resetvptr(udt, proc)); }

// A jump back to a label of the body must not construct the object again.
static ASTNODEREC *lastbeforebody(const ASTNODEREC *procnode) {
    const ASTNODEREC *code = ASTFIRSTCODESTMT(procnode);
    // Declarations between the entry's label and the first code stay ahead of the construction. In
    // a body without code the walk runs on to the next label or the last statement.
    ASTNODEREC *last = procnode->left;  // the entry's label
    while( last->next && last->next != code && last->next->kind != NODE_LABEL ) last = last->next;
    return last;
}

// Builds one tree in the order base, fields as declared, virtual table pointer, and puts it ahead
// of the body. A field's initialiser can thus rely on the base and on the fields declared before
// it.
void ASTCTORPROLOGUE(ASTNODEREC *procnode, SYMBOLREC *ctor) {
    SYMBOLREC  *udt  = SYMBNAMESPACEOF(ctor);
    SYMBOLREC  *base = udt->udt.base;
    ASTNODEREC *tree = base ? initbase(ctor, base) : nullptr;

    for( SYMBOLREC *field = SYMBSTRUCTFIRSTFIELD(udt); field; field = SYMBSTRUCTNEXTFIELD(field) ) {
        // The base is also the type's first field and has been constructed above; a second round
        // would overwrite it.
        if( field == base ) continue;
        const FIELDERRORS errors(field);
        ASTNODEREC *init = (field->stats & STAT_UNIONFIELD) ? clearunion(ctor, field)
                         : field->var.initree               ? initfromsource(ctor, field)
                                                            : initfield(ctor, field);
        tree = ASTCREATELINK(tree, init);
    }
    // Comes after the base, whose constructor sets the pointer to the base's own table. Set
    // earlier, it would be lost and virtual calls would reach the base's methods.
    tree = ASTCREATELINK(tree, resetvptr(udt, ctor));

    ASTINSERTSTMTAFTER(tree, lastbeforebody(procnode));
}

// ---- destructors

static ASTNODEREC *destroyfield(SYMBOLREC *dtor, SYMBOLREC *field) {
    // A reference does not own what it refers to, and a descriptor is dealt with through the array
    // field it belongs to.
    if( field->attrib & (ATTR_REF | ATTR_DESCRIPTOR) ) return nullptr;
    if( field->attrib & ATTR_DYNAMIC ) return RTLCALLARRAYERASE(instancemember(dtor, field), true, false);
    const bool isstring = DTYPEPLAIN(field->type) == DT_STRING;
    // Numbers, pointers, fixed-length texts and structures without a destructor hold nothing to
    // release.
    if( !isstring && !SYMBHASDTOR(field) ) return nullptr;
    if( field->var.dimensions != 0 ) {
        return isstring ? RTLCALLARRAYERASE(instancemember(dtor, field), false, false)
                        : ASTDESTROYELEMENTS(instancemember(dtor, field), field->var.elements);
    }
    return isstring ? RTLCALLSTRDELETE(instancemember(dtor, field))
                    : ASTCALLDTOR(field->subtype, instancemember(dtor, field));
}

void ASTDTOREPILOGUE(SYMBOLREC *dtor) {
    SYMBOLREC *udt  = SYMBNAMESPACEOF(dtor);
    SYMBOLREC *base = udt->udt.base;
    // Goes backwards, so that fields are destroyed in the reverse order of their construction and
    // the base, on which they may depend, comes last.
    for( SYMBOLREC *member = udt->udt.ns.symtb.tail; member; member = member->prev ) {
        if( member->kind != SYMB_FIELD || member == base ) continue;
        const FIELDERRORS errors(member);
        ASTAPPENDSTMT(destroyfield(dtor, member));
    }
    SYMBOLREC *basedtor = base ? SYMBSTRUCTDTOR(base->subtype) : nullptr;
    if( !basedtor ) return;
    if( !SYMBCHECKACCESS(basedtor) ) ERRPOSTTOKEN(ERR_ACCESSING_BASE_PRIVATE_DESTRUCTOR);
    // An abstract destructor has no body to call, but its access is checked all the same.
    if( !(basedtor->pattrib & PATTR_ABSTRACT) )
        ASTAPPENDSTMT(ASTCALLDTOR(base->subtype, instancemember(dtor, base)));
}

void ASTDTORDELETE(SYMBOLREC *dtor) {
    if( !SYMBSTRUCTDTOR(SYMBNAMESPACEOF(dtor)) ) return;
    ASTAPPENDSTMT(ASTEXPANDDELETE(OP_DEL, ASTCREATEADDROF(instancemember(dtor, nullptr))));
}

// ---- STATIC variables

static ASTNODEREC *destroystatic(SYMBOLREC *var) {
    // Serves STATIC variables and globals alike. Dynamic arrays come first, since their elements
    // are known to the runtime and not by a fixed count.
    if( var->attrib & ATTR_DYNAMIC ) return RTLCALLARRAYERASE(ASTCREATEVAR(var), true, false);
    if( var->var.dimensions != 0 && SYMBHASDTOR(var) ) return ASTDESTROYELEMENTS(ASTCREATEVAR(var), var->var.elements);
    return ASTDESTROYVAR(var);
}

static SYMBOLREC *newhiddenproc(std::string_view alias) {
    return SYMBNEWPROC(SYMBALLOCPROCSYM(), { .name = SYMBMAKELABELNAME(), .alias = alias, .attrib = ATTR_PRIVATE,
                                             .options = SYMBOPT_DECLARE });
}

// The procedure is declared now, while the one that holds the variable is still open, so that code
// there can already refer to it. Its body has to wait for ASTEMITSTATICDTORPROCS, which finds it
// through the owner's list.
SYMBOLREC *ASTNEWSTATICDTORPROC(SYMBOLREC *var) {
    SYMBOLREC  *proc = newhiddenproc({});
    PROCEXTREC *ext  = SYMBPROCEXTRA(env.place.proc);
    STATICDTOR *entry = LISTTAKENODE(staticdtors);
    *entry = { proc, var, ext->staticdtors };
    ext->staticdtors = entry;
    var->stats |= STAT_CANTUNDEF;
    return proc;
}

void ASTEMITSTATICDTORPROCS(SYMBOLREC *owner) {
    PROCEXTREC *ext = SYMBPROCEXTRA(owner);
    STATICDTOR *first = nullptr;  // in the order of the declarations
    // Turns the list round: entries linked as c, b, a come out as a, b, c.
    for( STATICDTOR *entry = ext->staticdtors, *next; entry; entry = next ) {
        next = entry->next;
        entry->next = first;
        first = entry;
    }
    ext->staticdtors = nullptr;
    for( STATICDTOR *entry = first, *next; entry; entry = next ) {
        // Read before the work, because the entry goes back to the pool at the end of the round.
        next = entry->next;
        ASTOPENPROC(entry->proc);
        // Kept because closing the procedure changes the current place, and the flush still needs
        // the node.
        ASTNODEREC *node = env.place.procnode;
        SYMBPROCEXTRA(entry->proc)->turn = ext->turn;
        ASTAPPENDSTMT(destroystatic(entry->var));
        ASTCLOSEPROC();
        ASTFLUSHPROC(node, true);
        LISTDROPNODE(staticdtors, entry);
    }
}

// ---- global variables

// The module's constructor and destructor will call these: their bodies need not wait for it.
static void needxtors(const SYMBOLREC *var, const ASTNODEREC *ctor, bool needsdtor) {
    if( DTYPEPLAIN(var->type) != DT_STRUCT || (var->attrib & ATTR_DYNAMIC) ) return;
    if( ctor && ctor->left && ctor->left->kind == NODE_TYPEINI_CTORLIST )
        ASTNEEDPROC(SYMBSTRUCTDEFAULTCTOR(var->subtype));
    if( needsdtor ) ASTNEEDPROC(SYMBSTRUCTDTOR(var->subtype));
}

// A variable may need construction, destruction or both; ctor is null when there is nothing to
// construct. The two counts later tell whether a procedure for either is needed at all.
void ASTENLISTGLOBALVAR(SYMBOLREC *var, ASTNODEREC *ctor, bool needsdtor) {
    needxtors(var, ctor, needsdtor);
    ast.globals.push_back({ var, ctor, needsdtor });
    var->stats |= STAT_CANTUNDEF;
    ast.globalctors += ctor != nullptr;
    ast.globaldtors += needsdtor;
}

// Objects exist before the module's own code and procedures without a priority run, and outlive them.
constexpr int OBJECT_PRIORITY = 65534;

static void openglobalproc(bool construct, int priority, const std::string &suffix = {}) {
    SYMBOLREC *proc = newhiddenproc((construct ? "_GLOBAL__I" : "_GLOBAL__D") + suffix);
    SYMBPROCEXTRA(proc)->priority = priority;
    (construct ? SYMBREGGLOBALCTOR : SYMBREGGLOBALDTOR)(proc);
    // No statement of the module calls this procedure, so it is marked as used by hand.
    proc->stats |= STAT_ACCESSED | STAT_PARSED;
    ASTOPENPROC(proc);
}

// Calls the module's procedures of each priority in their order.
static void callinorder(std::vector<SYMBOLREC *> procs, bool construct) {
    // Reversing before a stable sort keeps destructors of equal priority in reverse order. A with
    // 100, B with 50 and C with 100 become C, B, A and then B, C, A.
    if( !construct ) std::reverse(procs.begin(), procs.end());
    std::stable_sort(procs.begin(), procs.end(), [](SYMBOLREC *a, SYMBOLREC *b) {
        return SYMBPROCEXTRA(a)->priority < SYMBPROCEXTRA(b)->priority;
    });
    // Equal priorities are now neighbours and share one procedure: in that example _GLOBAL__D_50
    // calls B, and _GLOBAL__D_100 calls C and then A.
    for( auto next = procs.begin(); next != procs.end(); ) {
        const int priority = SYMBPROCEXTRA(*next)->priority;
        openglobalproc(construct, priority, "_" + std::to_string(priority));
        for( ; next != procs.end() && SYMBPROCEXTRA(*next)->priority == priority; ++next )
            ASTAPPENDSTMT(ASTCREATECALL(*next));
        ASTCLOSEPROC();
    }
}

// COREMAINEND may still add the module's own procedure to the constructors, so this has to run
// after it.
void ASTEMITGLOBALXTORS() {
    callinorder(symbproc.modulectors, true);
    callinorder(symbproc.moduledtors, false);
    if( ast.globalctors > 0 ) {
        openglobalproc(true, OBJECT_PRIORITY);
        for( GLOBALINIT &entry : ast.globals ) {
            if( !entry.ctor ) continue;
            ASTAPPENDSTMT(ASTTYPEINIEXPANDTOSYM(entry.var, ASTTYPEINICLONE(entry.ctor)));
            ASTTYPEINIDELETE(entry.ctor);
            entry.ctor = nullptr;
        }
        ASTCLOSEPROC();
    }
    if( ast.globaldtors > 0 ) {
        openglobalproc(false, OBJECT_PRIORITY);
        // Reverse order of the declarations, so an object is destroyed before those it could have
        // used when it was made. The test comes before the decrement, which keeps the unsigned
        // index right for an empty list.
        for( size_t i = ast.globals.size(); i-- > 0; ) {
            if( ast.globals[i].needsdtor ) ASTAPPENDSTMT(destroystatic(ast.globals[i].var));
        }
        ASTCLOSEPROC();
    }
    ast.globalctors = ast.globaldtors = 0;
}
