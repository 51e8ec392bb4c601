// Procedures: declaring them, their parameters and overload chains, how results and arguments
// travel, procedure-pointer types, and overrides.

#include "symbols/proc.h"

#include <algorithm>

#include "ast/mem.h"
#include "ast/proc.h"
#include "ast/tree.h"
#include "core/env.h"
#include "symbols/access.h"
#include "symbols/linker-name.h"
#include "symbols/lookup.h"
#include "symbols/member.h"
#include "symbols/overload.h"
#include "symbols/struct.h"
#include "symbols/type.h"
#include "symbols/var.h"

// State that outlives a single declaration: openresults queues procedure-pointer types whose
// struct result can't be settled yet, and globalctors and globaldtors keep their procedures in the
// order of registration. SYMBPROCINIT and SYMBPROCEND both empty all of it.
SYMBPROCSTATE symbproc;

void SYMBPROCINIT() { symbproc = {}; }
void SYMBPROCEND() { symbproc = {}; }

// ---- allocating and filling a record

SYMBOLREC *SYMBALLOCPROCSYM(std::string_view name) {
    // The record is not linked under its name yet. Parameters are hung on it first, because
    // newproc compares them with those of existing overloads before it accepts the procedure.
    SYMBOLREC *proc = SYMBTAKERECORD(SYMB_PROC);
    proc->name = SYMBNAME::store(name);
    proc->type = DT_NONE;
    proc->hashtb = symb.hashtb;
    proc->symtb = symb.symtb;
    proc->proc.params.owner = proc;
    proc->proc.realtype = DT_NONE;
    // Provisional: newproc replaces it with the convention of the declaration before it works out
    // registers and the result.
    proc->proc.conv = CALLCONV(env.defaultconv);
    return proc;
}

SYMBOLREC *SYMBNEWPARAM(SYMBOLREC *proc, std::string_view name, DTYPE type, SYMBOLREC *subtype, int dimensions,
                        PARAMMODE mode, unsigned attrib) {
    SYMBOLREC *param = SYMBNEWSYMBOL({ .kind = SYMB_PARAM, .name = name, .type = type, .subtype = subtype,
                                       .attrib = attrib, .options = SYMBOPT_KEEPCASE, .symtb = &proc->proc.params });
    if( !param ) return nullptr;

    // The instance parameter is counted too, since SYMBNEWTHISPARAM comes through here.
    // SYMBMATCHPROCSIGNATURES relies on that when it compares the two counts.
    proc->proc.paramcount++;
    param->length = SYMBCALCPARAMLEN(type, subtype, mode);
    param->param = {};
    param->param.mode = mode;
    param->param.dimensions = dimensions;
    param->param.passed = DT_NONE;
    if( mode == PARAMMODE_BYDESC ) param->param.desctype = SYMBADDARRAYDESCRIPTORTYPE(dimensions, type, subtype);

    if( mode == PARAMMODE_BYVAL && DTYPEPLAIN(type) == DT_STRUCT && SYMBISPARENTNAMESPACE(type, subtype) )
        subtype->udt.options |= UDTOPT_HASBYVALPARAM;
    return param;
}

SYMBOLREC *SYMBNEWTHISPARAM(SYMBOLREC *udt, SYMBOLREC *proc) {
    // A const method has no flag of its own on the object: the const moves into the type of the
    // instance parameter.
    const DTYPE type = proc->attrib & ATTR_CONST ? DT_STRUCT | DT_CONST : DTYPE(DT_STRUCT);
    return SYMBNEWPARAM(proc, INSTANCENAME, type, udt, 0, PARAMMODE_BYREF, ATTR_INSTANCEPARAM);
}

// ---- how a result travels

int SYMBPROCARGREGISTERS(const SYMBOLREC *proc) {
    // One register for THISCALL, two for FASTCALL, none for the rest. With 0, every parameter
    // keeps regnum 0, which means that it travels on the stack.
    return proc->proc.conv == CALLCONV_THISCALL ? 1 : proc->proc.conv == CALLCONV_FASTCALL ? 2 : 0;
}

bool SYMBPROCHIDDENRESULTINREG(const SYMBOLREC *proc) {
    return SYMBPROCHASHIDDENRESULT(proc) && SYMBPROCARGREGISTERS(proc) > 0;
}

// Numbers the register parameters from 1 and leaves 0 on the others. A hidden result takes
// register 1, so with FASTCALL the first fitting parameter then gets 2 and those after it go on
// the stack.
void SYMBASSIGNREGPARAMS(SYMBOLREC *proc) {
    const int registers = SYMBPROCARGREGISTERS(proc);
    int64_t   next = SYMBPROCHIDDENRESULTINREG(proc) ? 2 : 1;
    for( SYMBOLREC *param = proc->proc.params.head; param; param = param->next ) {
        param->param.regnum = 0;
        // What counts is the type that travels, not the declared one: a floating-point parameter
        // BYREF is an address and may take a register, while the same one BYVAL may not.
        const auto [type, subtype] = SYMBPARAMPASSEDTYPE(param);
        const bool isstruct = DTYPEPLAIN(type) == DT_STRUCT;
        const bool isreal = isstruct ? SYMBSTRUCTISREAL(subtype) : DTYPEROWOF(type).cls == DTCLASS_FLOAT;
        // A real parameter moves on without advancing `next`, so an integer after it can still
        // have the register.
        if( next > registers || isreal ) continue;
        // Rounded up to whole words: with 4-byte pointers, an 8-byte integer makes (8 + 3) / 4 =
        // 2. It gets no register, but `next` still moves past both, so under FASTCALL nothing
        // after it gets one either. A struct of one word likewise uses up a number without
        // receiving it.
        const int64_t words = (param->length + env.pointersize - 1) / env.pointersize;
        if( words == 1 && !isstruct ) param->param.regnum = static_cast<signed char>(next);
        next += words;
    }
}

// Derives realtype and realsubtype, what is really returned, from the declared result. A BYREF
// result becomes a pointer before the switch, so a string returned by reference is not given a
// second pointer level there.
void SYMBPROCFIXRESULTTYPE(SYMBOLREC *proc) {
    DTYPE      type = proc->type;
    SYMBOLREC *subtype = proc->subtype;
    if( proc->pattrib & PATTR_RETURNBYREF ) type = DTYPEADDPTR(type);
    if( SYMBPROCRETURNSINSTANCE(proc) ) type = DT_ANYPTR;

    switch( DTYPEPLAIN(type) ) {
    case DT_STRING: case DT_WSTRING:
        type = DTYPEADDPTR(type);
        break;
    case DT_STRUCT:
        // The struct doesn't know yet how it is returned, so realtype stays a plain DT_STRUCT.
        // This has to be run again once rettype is set; for procedure-pointer types
        // SYMBFIXPROCPTRRESULTS does so.
        if( subtype->udt.rettype == DT_NONE ) {  // still being declared
            subtype->udt.options |= UDTOPT_HASRESULT;
        } else {
            type = subtype->udt.rettype;
            // A struct returned as some other type, such as an integer, no longer needs its
            // subtype. One returned through a struct pointer keeps it.
            if( DTYPEBASE(type) != DT_STRUCT ) subtype = nullptr;
        }
        break;
    }
    proc->proc.realtype = type;
    proc->proc.realsubtype = subtype;
    // Comes last, because whether a hidden result occupies the first register is read from the
    // realtype just stored.
    SYMBASSIGNREGPARAMS(proc);
}

// Call it once `udt` has its rettype: each waiting type with that result is worked out again and
// leaves the queue, so a call made too early would leave it with the provisional result for good.
void SYMBFIXPROCPTRRESULTS(const SYMBOLREC *udt) {
    std::erase_if(symbproc.openresults, [udt](SYMBOLREC *proc) {
        if( proc->subtype != udt ) return false;
        SYMBPROCFIXRESULTTYPE(proc);
        return true;
    });
}

// True when a struct was declared but a pointer to a struct is what travels. It reads realtype, so
// it answers false before SYMBPROCFIXRESULTTYPE has run and while the struct is still being
// declared.
bool SYMBPROCHASHIDDENRESULT(const SYMBOLREC *proc) {
    return !(proc->pattrib & PATTR_RETURNBYREF) && DTYPEPLAIN(proc->type) == DT_STRUCT
           && DTYPEBASE(proc->proc.realtype) == DT_STRUCT && DTYPEISPTR(proc->proc.realtype);
}

// The C++ ABI for 32-bit ARM has constructors and these destructors return the object's address,
// so SYMBPROCFIXRESULTTYPE replaces their declared result with DT_ANYPTR.
bool SYMBPROCRETURNSINSTANCE(const SYMBOLREC *proc) {
    return CORECPUFAMILY() == FAMILY_ARM && proc->mangling == MANGLING_CPP
           && (proc->pattrib & (PATTR_CONSTRUCTOR | PATTR_DESTRUCTOR1));
}

// ---- linking a procedure under its name

// What tells two overloads apart
static bool sameparamtype(const SYMBOLREC *a, const SYMBOLREC *b) {
    if( SYMBPARAMDESCDIFFERS(a, b) ) return false;
    const DTYPE consta = a->type & DT_CONSTMASK, constb = b->type & DT_CONSTMASK;
    if( (consta | constb) != 0 ) {
        // Const bits other than DT_CONST itself must agree in every mode. DT_CONST alone separates
        // two overloads only if both parameters are BYREF: a BYVAL INTEGER and a BYVAL CONST
        // INTEGER are the same, since the callee has its own value either way.
        if( (consta & ~DT_CONST) != (constb & ~DT_CONST) ) return false;
        const bool bothbyref = a->param.mode == PARAMMODE_BYREF && b->param.mode == PARAMMODE_BYREF;
        if( bothbyref && consta != constb ) return false;
    }
    return DTYPEPLAIN(a->type) == DTYPEPLAIN(b->type) && a->subtype == b->subtype;
}

// Compares the last `count` parameters, going backwards, so an instance parameter at the front is
// not reached when `count` leaves it out. Both procedures must have at least `count` of them,
// which fitschain makes sure of by comparing the counts first.
static bool sameparams(const SYMBOLREC *a, const SYMBOLREC *b, int count) {
    const SYMBOLREC *pa = a->proc.params.tail, *pb = b->proc.params.tail;
    for( int i = 0; i < count; i++, pa = pa->prev, pb = pb->prev )
        if( !sameparamtype(pa, pb) ) return false;
    return true;
}

bool SYMBPROCISVARIADIC(const SYMBOLREC *proc) {
    const SYMBOLREC *last = proc->proc.params.tail;
    return last && last->param.mode == PARAMMODE_VARARG;
}

// An ANY or variadic parameter does not pin down a type, so such a procedure could not be told
// from its neighbours by its arguments.
bool SYMBPROCCANOVERLOAD(const SYMBOLREC *proc) {
    if( SYMBPROCISVARIADIC(proc) ) return false;
    for( const SYMBOLREC *param = proc->proc.params.head; param; param = param->next )
        if( param->type == DT_ANY ) return false;
    return true;
}

// No member of the chain has the same parameters; a getter never clashes with a setter.
static bool fitschain(const SYMBOLREC *proc, SYMBOLREC *head, DTYPE type) {
    // Properties and ordinary procedures never share a chain.
    if( (proc->pattrib ^ head->pattrib) & PATTR_PROPERTY ) return false;
    const int count = SYMBPARAMCOUNT(proc);
    if( count > 0 && !SYMBPROCCANOVERLOAD(proc) ) return false;

    const bool isproperty = (proc->pattrib & PATTR_PROPERTY) != 0;
    for( OVERLOADS found(head, SYMBSIGNATUREOF(proc)); const SYMBOLREC *other = found.next(); ) {
        // A setter is a SUB, with type DT_ANY, so it is compared with setters only, and a getter
        // with getters. The type comes in as an argument because `proc` has not received its own
        // yet when it is being linked.
        if( isproperty && (type == DT_ANY) != SYMBISSUB(other) ) continue;
        if( SYMBPARAMCOUNT(other) == count && sameparams(proc, other, count) ) return false;
    }
    return true;
}

// True when `first` was declared without the overload mark although `proc` would have fitted
// beside it. It changes nothing, and a null `first` gives false.
bool SYMBPROCLACKSOVERLOAD(SYMBOLREC *first, const SYMBOLREC *proc) {
    if( !first || first->pattrib & PATTR_OVERLOADED || first->stats & STAT_EXCLPARENT ) return false;
    return SYMBPROCCANOVERLOAD(first) && SYMBPROCCANOVERLOAD(proc) && fitschain(proc, first, proc->type);
}

namespace {
// Parent and table are kept apart because they can differ: a procedure-pointer type made inside a
// body is hashed in the parent but listed in the table of that body.
struct PLACEDDECL : PROCDECL {
    SYMBOLREC *parent;  // namespace or type
    SYMBOLTB  *symtb;   // the parent's, or that of a procedure's body
};
}

// Fills the record the caller already has instead of taking a new one, so the parameters hung on
// it stay. Null means the symbol was refused; addnamed takes that as a sign that the name may be
// in use.
static SYMBOLREC *linksymbol(SYMBOLREC *proc, const PLACEDDECL &decl, unsigned options = 0) {
    return SYMBNEWSYMBOL({ .kind = SYMB_PROC, .name = decl.name, .alias = decl.alias, .type = decl.type,
                           .subtype = decl.subtype, .attrib = decl.attrib, .pattrib = decl.pattrib, .options = options,
                           .symtb = decl.symtb, .hashtb = &decl.parent->ns.hashtb, .record = proc });
}

static SYMBOLREC *addoverload(SYMBOLREC *proc, SYMBOLREC *head, const PLACEDDECL &decl) {
    // Set again because fitschain reads it from the record, and addnamed may have added
    // PATTR_OVERLOADED to the declaration since newproc copied it.
    proc->pattrib = decl.pattrib;
    if( !fitschain(proc, head, decl.type) ) return nullptr;
    return linksymbol(proc, decl, decl.options & (SYMBOPT_KEEPCASE | SYMBOPT_DECLARE));  // found through the head
}

static SYMBOLREC *addopoverload(SYMBOLREC *proc, int op, SYMBOLREC *head, const PLACEDDECL &decl) {
    // CASTs of a type have the same parameters, so they are told apart by their result instead.
    // One to the same type and subtype as an existing CAST is refused.
    if( op != OP_CAST ) return addoverload(proc, head, decl);
    return SYMBFINDCAST(head, decl.type, decl.subtype) ? nullptr : linksymbol(proc, decl);
}

// The first constructor has nothing to clash with and becomes the head; later ones must fit its
// chain. `head` stays null for the first, and newproc passes it on to SYMBADDTOCHAIN as it is.
static SYMBOLREC *addconstructor(SYMBOLREC *proc, const PLACEDDECL &decl, SYMBOLREC *&head) {
    SYMBOLREC *udt = decl.parent;
    head = SYMBSTRUCTCTORS(udt);
    SYMBOLREC *sym = head ? addoverload(proc, head, decl) : linksymbol(proc, decl);
    if( !sym ) return nullptr;
    if( !head ) SYMBADDSTRUCTCTOR(udt, sym);
    SYMBCLASSIFYCTOR(udt, sym);
    return sym;
}

static SYMBOLREC *adddestructor(SYMBOLREC *proc, const PLACEDDECL &decl) {
    SYMBOLREC *udt = decl.parent;
    const bool iscomplete = (decl.pattrib & PATTR_DESTRUCTOR1) != 0;
    // A type has one place for each of the two destructors, so a second one of the same kind is
    // refused before anything is linked.
    if( iscomplete ? SYMBSTRUCTDTOR(udt) : SYMBSTRUCTDTOR0(udt) ) return nullptr;
    SYMBOLREC *sym = linksymbol(proc, decl);
    if( !sym ) return nullptr;
    if( iscomplete ) SYMBSETSTRUCTDTOR(udt, sym);
    else SYMBSETSTRUCTDTOR0(udt, sym);
    return sym;
}

static SYMBOLREC *addoperator(SYMBOLREC *proc, const PLACEDDECL &decl, SYMBOLREC *&head) {
    // `ext` must already hold the operator, which is why SYMBNEWOPERATORPROC stores it before
    // linking; linkproc comes here only when `ext` exists.
    const int op = proc->proc.ext->op;
    head = SYMBOPOVERLOADHEAD(decl.parent, op);
    if( !head ) {
        SYMBOLREC *sym = linksymbol(proc, decl);
        if( sym ) SYMBSETOPOVERLOADHEAD(decl.parent, sym);
        return sym;
    }
    SYMBOLREC *sym = addopoverload(proc, op, head, decl);
    if( sym && op == OP_LET ) SYMBCLASSIFYLET(decl.parent, sym);
    return sym;
}

static SYMBOLREC *addnamed(SYMBOLREC *proc, PLACEDDECL &decl, SYMBOLREC *&head) {
    const bool isrtl = (decl.options & SYMBOPT_RTL) != 0;
    // Asking for overloading with parameters that can't be told apart is refused at once, even for
    // the first of its name. Runtime-library procedures are exempt.
    if( !isrtl && (decl.pattrib & PATTR_OVERLOADED) && !SYMBPROCCANOVERLOAD(proc) ) return nullptr;
    if( SYMBOLREC *sym = linksymbol(proc, decl, decl.options | SYMBOPT_HASHED) ) return sym;

    // A name is overloaded only when its first declaration asked for it.
    head = SYMBLOOKUPBYNAMEANDCLASS(decl.parent, decl.name, SYMB_PROC,
                                    decl.options & SYMBOPT_KEEPCASE ? LOOKUP_UPPER : LOOKUP_OWN);
    if( !head || !(head->pattrib & PATTR_OVERLOADED) ) return nullptr;
    // A later declaration joins the chain without having asked for it. The mark is needed on it as
    // well, or newproc would not add it to the chain.
    decl.pattrib |= PATTR_OVERLOADED;
    return addoverload(proc, head, decl);
}

// Each kind of method is kept in a different place: destructors in their own slots, operators
// under a head per operator, the rest by name. For a property, the search also needs to know
// whether a getter is wanted.
static SYMBOLREC *findsamemethod(SYMBOLREC *proc, SYMBOLREC *udt) {
    if( proc->pattrib & PATTR_DESTRUCTOR1 ) return SYMBSTRUCTDTOR(udt);
    if( proc->pattrib & PATTR_DESTRUCTOR0 ) return SYMBSTRUCTDTOR0(udt);
    if( proc->pattrib & PATTR_OPERATOR ) {
        const int op = proc->proc.ext->op;
        return SYMBFINDSAMEOPSIGNATURE(op, SYMBOPOVERLOADHEAD(udt, op), proc);
    }
    SYMBOLREC *head = SYMBLOOKUPBYNAMEANDCLASS(udt, proc->name, SYMB_PROC, LOOKUP_UPPER);
    return SYMBFINDSAMESIGNATURE(head, proc, (proc->pattrib & PATTR_PROPERTY) && !SYMBISSUB(proc));
}

// Goes up from the direct base and stops at the nearest match, virtual or not. Constructors are
// left out, as they never override.
SYMBOLREC *SYMBFINDBASEMETHOD(SYMBOLREC *proc, SYMBOLREC *udt) {
    if( proc->pattrib & PATTR_CONSTRUCTOR ) return nullptr;
    while( udt->udt.base ) {
        udt = udt->udt.base->subtype;
        if( SYMBOLREC *found = findsamemethod(proc, udt) ) return found;
    }
    return nullptr;
}

static void SYMBSETPROCVTABLESLOT(SYMBOLREC *proc, int slot) { SYMBPROCEXTRA(proc)->vtableslot = slot; }

static void linkmethod(SYMBOLREC *proc, SYMBOLREC *udt) {
    if( !SYMBISSTRUCT(udt) ) return;
    if( proc->pattrib & PATTR_ABSTRACT ) SYMBUDTEXT(udt)->abstracts++;

    SYMBOLREC *overridden = SYMBFINDBASEMETHOD(proc, udt);
    // A nearest match that isn't virtual ends the overriding. If A has a virtual method, B
    // overrides it without the mark and C declares it again, C's version finds B's and does not
    // take A's slot.
    if( overridden && (overridden->pattrib & PATTR_VIRTUAL) ) {
        // An abstract method that overrides an abstract one was counted above and is discounted
        // here, so the balance is unchanged; a concrete one lowers it by one.
        if( overridden->pattrib & PATTR_ABSTRACT ) SYMBUDTEXT(udt)->abstracts--;
        // Taking over the slot is what makes a call through the base type arrive at this method.
        // Only a virtual method that overrides nothing gets a new slot.
        SYMBSETPROCVTABLESLOT(proc, SYMBPROCVTABLESLOT(overridden));
        SYMBPROCEXTRA(proc)->overridden = overridden;
        // DELETE must find the next level's through it, too.
        if( proc->pattrib & (PATTR_DESTRUCTOR1 | PATTR_DESTRUCTOR0) ) proc->pattrib |= PATTR_VIRTUAL;
    } else if( proc->pattrib & PATTR_VIRTUAL ) {
        SYMBSETPROCVTABLESLOT(proc, SYMBNEWVTABLESLOT(udt));
    }
}

// Names inside EXTERN blocks leave out their namespaces, except where C++ links with them.
static bool isoutsidenamespaces(unsigned options) {
    return (options & SYMBOPT_INEXTERN) && symb.mangling != MANGLING_CPP && symb.mangling != MANGLING_RTLIB;
}

static SYMBOLREC *linkproc(SYMBOLREC *proc, PLACEDDECL &decl, SYMBOLREC *&head) {
    if( decl.pattrib & PATTR_CONSTRUCTOR ) return addconstructor(proc, decl, head);
    if( decl.pattrib & (PATTR_DESTRUCTOR1 | PATTR_DESTRUCTOR0) ) return adddestructor(proc, decl);
    if( (decl.pattrib & PATTR_OPERATOR) && proc->proc.ext ) return addoperator(proc, decl, head);
    return addnamed(proc, decl, head);
}

// The declaration is taken by value because it is completed here and in addnamed. On null the
// record still belongs to the caller, not linked.
static SYMBOLREC *newproc(SYMBOLREC *proc, PLACEDDECL decl) {
    if( DTYPEISNONE(decl.type) ) {
        decl.type = SYMBGETDEFTYPE(decl.name);
        decl.subtype = nullptr;
    }

    unsigned stats = 0;
    if( !decl.alias.empty() ) stats |= STAT_HASALIAS;
    else if( symb.mangling != MANGLING_DEFAULT ) decl.alias = decl.name;
    if( decl.options & SYMBOPT_RTL ) stats |= STAT_RTL;
    if( decl.options & SYMBOPT_DECLARE ) stats |= STAT_DECLARED;
    if( isoutsidenamespaces(decl.options) ) stats |= STAT_EXCLPARENT;
    if( decl.pattrib & (PATTR_CONSTRUCTOR | PATTR_DESTRUCTOR1 | PATTR_DESTRUCTOR0) )
        decl.pattrib |= PATTR_NOTHISCONSTNESS;

    SYMBOLREC *head = nullptr;
    // The overload checks inside linkproc read the attributes from the record, before linking has
    // filled it.
    proc->pattrib = decl.pattrib;
    proc = linkproc(proc, decl, head);
    if( !proc ) return nullptr;

    proc->stats |= stats;
    // Must precede SYMBPROCFIXRESULTTYPE, which hands out registers according to the convention.
    proc->proc.conv = decl.conv;
    proc->proc.callback = nullptr;
    SYMBPROCFIXRESULTTYPE(proc);
    if( proc->pattrib & PATTR_OVERLOADED ) SYMBADDTOCHAIN(proc, head);
    if( proc->pattrib & PATTR_METHOD ) linkmethod(proc, decl.parent);
    return proc;
}

SYMBOLREC *SYMBNEWPROC(SYMBOLREC *proc, const PROCDECL &decl) {
    PLACEDDECL placed{ decl, symb.ns, &symb.ns->ns.symtb };
    placed.attrib |= ATTR_SHARED;
    return newproc(proc, placed);
}

SYMBOLREC *SYMBNEWOPERATORPROC(SYMBOLREC *proc, int op, const PROCDECL &decl) {
    SYMBPROCEXTRA(proc)->op = op;
    SYMBOLREC *sym = SYMBNEWPROC(proc, decl);
    // A refused procedure loses its operator data again, so the record is not taken for an
    // operator if the caller goes on with it.
    if( !sym ) proc->proc.ext = nullptr;
    return sym;
}

void SYMBDELPROC(SYMBOLREC *proc) {
    // Done first, while the record and its parameters still exist. The loop after it ends because
    // freeing a parameter also takes it off the tail of the list.
    SYMBFORGETCHAIN(proc);
    while( proc->proc.params.tail ) SYMBFREESYMBOL(proc->proc.params.tail);
    SYMBFREESYMBOL(proc);
}

void SYMBREGGLOBALCTOR(SYMBOLREC *proc) {
    // Counted as accessed because it is meant to run without any call in the source that would
    // mark it.
    proc->stats |= STAT_GLOBALCTOR | STAT_ACCESSED;
    symbproc.globalctors.push_back(proc);
}

void SYMBREGGLOBALDTOR(SYMBOLREC *proc) {
    proc->stats |= STAT_GLOBALDTOR | STAT_ACCESSED;
    symbproc.globaldtors.push_back(proc);
}

// ---- procedure-pointer types

static bool samedefaults(const SYMBOLREC *a, const SYMBOLREC *b) {
    const SYMBOLREC *pa = a->proc.params.head, *pb = b->proc.params.head;
    for( ; pa && pb; pa = pa->next, pb = pb->next ) {
        if( !pa->param.defval != !pb->param.defval ) return false;
        if( pa->param.defval && !ASTTREESEQUIVALENT(pa->param.defval, pb->param.defval) ) return false;
    }
    return !pa && !pb;
}

// Returns an existing type with the same signature, convention and defaults where there is one, so
// equal types share a record. The caller must go on with the result, which need not be `proc`.
SYMBOLREC *SYMBMAKEPROCPTRTYPE(SYMBOLREC *proc, DTYPE type, SYMBOLREC *subtype, unsigned attrib,
                               unsigned pattrib, CALLCONV conv) {
    // The type code below is built from the record, so its fields have to be filled before that
    // and not only by newproc.
    proc->attrib = attrib;
    proc->pattrib = pattrib;
    proc->type = type;
    proc->subtype = subtype;

    std::string name = "{zqfp}";
    SYMBAPPENDTYPECODE(name, DT_FUNCTION, proc);
    // Building the code leaves entries in the substitution list; the next name has to start
    // without them.
    SYMBRESETSUBSTLIST();
    name += '$';
    name += std::to_string(int(conv));

    // A type goes into the current namespace only inside a scope and outside the global one. All
    // others are put in the global namespace, where later uses anywhere can find them.
    const bool islocal = symb.ns != &symb.globalns && env.place.scope != 0;
    SYMBOLREC *ns = islocal ? symb.ns : &symb.globalns;
    for( SYMBCHAIN *chain = SYMBLOOKUPAT(ns, name, LOOKUP_UPPER); chain; chain = chain->next )
        for( SYMBOLREC *known = chain->sym; known; known = known->hashnext )
            if( known->kind == SYMB_PROC && samedefaults(known, proc) ) return known;

    const std::string alias = SYMBMAKETEMPNAME();
    // Duplicates are allowed because two types that differ only in their defaults get the same
    // name. The temporary alias keeps them apart.
    const PROCDECL decl{ .name = name, .alias = alias, .type = type, .subtype = subtype,
                         .attrib = attrib | (islocal ? ATTR_LOCAL : ATTR_SHARED), .pattrib = pattrib, .conv = conv,
                         .options = SYMBOPT_KEEPCASE | SYMBOPT_DECLARE | SYMBOPT_ALLOWDUP };
    SYMBOLREC *sym = newproc(proc, { decl, ns, islocal ? symb.symtb : &ns->ns.symtb });
    if( !sym ) return nullptr;
    sym->stats |= STAT_FUNCPTR;
    sym->declstmt = 0;  // many declarations share it
    // The result is still a struct of unknown travel, so the type waits for SYMBFIXPROCPTRRESULTS.
    if( DTYPEPLAIN(sym->proc.realtype) == DT_STRUCT && subtype->udt.rettype == DT_NONE )
        symbproc.openresults.push_back(sym);
    return sym;
}

SYMBOLREC *SYMBPROCPTRFROMPROC(SYMBOLREC *proc) {
    SYMBOLREC *type = SYMBALLOCPROCSYM();
    type->proc.fpresult = proc->proc.fpresult;
    for( SYMBOLREC *param = proc->proc.params.head; param; param = param->next ) {
        // Copies are nameless, as names play no part in the type. An instance parameter is copied
        // like the others and keeps its attribute, so the object stays the first argument.
        SYMBOLREC *copy = SYMBNEWPARAM(type, {}, param->type, param->subtype, param->param.dimensions,
                                       param->param.mode, param->attrib);
        copy->stats |= param->stats & STAT_DONTINIT;
        copy->param.textlength = param->param.textlength;
        copy->param.defval = param->param.defval;  // every call makes its own copy
    }
    // Only these attributes carry over. One such as PATTR_CONSTRUCTOR or PATTR_METHOD would make
    // newproc link the type as a member.
    return SYMBMAKEPROCPTRTYPE(type, proc->type, proc->subtype, proc->attrib & ATTR_CONST,
                               proc->pattrib & (PATTR_NOTHISCONSTNESS | PATTR_RETURNBYREF), proc->proc.conv);
}

// ---- the implicit variables of a body

SYMBOLREC *SYMBMAKEPARAMVAR(SYMBOLREC *param, unsigned options) {
    unsigned attrib;
    switch( param->param.mode ) {
    case PARAMMODE_BYVAL:
        // A BYVAL object that can't be copied plainly arrives as the address of a copy, so inside
        // the body it is reached like a BYREF one.
        attrib = SYMBDTYPEPLAINCOPY(param->type, param->subtype) ? ATTR_PARAMBYVAL : ATTR_PARAMBYREF;
        break;
    case PARAMMODE_BYREF:  attrib = ATTR_PARAMBYREF; break;
    case PARAMMODE_BYDESC: attrib = ATTR_PARAMBYDESC; break;
    default: return nullptr;
    }
    SYMBOLREC *var = SYMBADDVAR({ .name = param->name, .type = param->type, .subtype = param->subtype,
                                  .length = param->param.textlength, .dimensions = param->param.dimensions,
                                  .attrib = attrib | (param->attrib & ATTR_SUFFIXED), .options = options });
    if( !var ) return nullptr;
    var->var.desctype = param->param.desctype;
    var->stats |= STAT_DECLARED | (param->stats & (STAT_DONTINIT | STAT_ARGV));
    var->declstmt = param->declstmt;
    param->param.var = var;
    return var;
}

// Has to run before SYMBMAKERESULTVAR, which returns this variable instead of making another. Null
// when the result does not travel this way.
SYMBOLREC *SYMBMAKEHIDDENRESULTPARAM(SYMBOLREC *proc) {
    if( !SYMBPROCHASHIDDENRESULT(proc) ) return nullptr;
    SYMBOLREC *var = SYMBADDVAR({ .name = SYMBMAKETEMPNAME(), .type = DT_STRUCT, .subtype = proc->subtype,
                                  .attrib = ATTR_PARAMBYREF, .options = SYMBOPT_KEEPCASE });
    var->stats |= STAT_DECLARED | STAT_IMPLICIT;
    SYMBPROCEXTRA(proc)->result = var;
    return var;
}

SYMBOLREC *SYMBMAKERESULTVAR(SYMBOLREC *proc) {
    if( SYMBPROCHASHIDDENRESULT(proc) ) return SYMBGETRESULTVAR(proc);
    // For a BYREF result the variable holds the address to return, not the value.
    const DTYPE type = proc->pattrib & PATTR_RETURNBYREF ? DTYPEADDPTR(proc->type) : proc->type;
    SYMBOLREC *var = SYMBADDVAR({ .name = "zq$result", .type = type, .subtype = proc->subtype,
                                  .attrib = ATTR_FUNCRESULT, .options = SYMBOPT_KEEPCASE });
    SYMBPROCEXTRA(proc)->result = var;
    ASTAPPENDSTMT(ASTCREATEDECL(var, true));
    var->stats |= STAT_DECLARED | STAT_IMPLICIT;
    return var;
}

// ---- questions

PROCEXTREC *SYMBPROCEXTRA(SYMBOLREC *proc) {
    if( !proc->proc.ext ) proc->proc.ext = static_cast<PROCEXTREC *>(SYMBTAKEMEMORY(sizeof(PROCEXTREC)));
    return proc->proc.ext;
}

SYMBOLREC *SYMBGETRESULTVAR(const SYMBOLREC *proc) { return proc->proc.ext ? proc->proc.ext->result : nullptr; }
int SYMBPROCVTABLESLOT(const SYMBOLREC *proc) { return proc->proc.ext ? proc->proc.ext->vtableslot : 0; }
SYMBOLREC *SYMBGETOVERRIDDENMETHOD(const SYMBOLREC *proc) {
    return proc->proc.ext ? proc->proc.ext->overridden : nullptr;
}

// Follows the chain onwards from `proc` and never back, so pass the head to search the whole set.
bool SYMBPROCINOVERLOADSET(const SYMBOLREC *candidate, const SYMBOLREC *proc) {
    if( !proc ) return false;
    if( candidate == proc ) return true;
    if( !(proc->pattrib & PATTR_OVERLOADED) ) return false;
    for( const SYMBOLREC *next = proc->proc.nextoverload; next; next = next->proc.nextoverload )
        if( next == candidate ) return true;
    return false;
}

bool SYMBPROCHASFWDREFS(const SYMBOLREC *proc) {
    if( SYMBDTYPEHASFWDREF(proc->type, proc->subtype) ) return true;
    for( const SYMBOLREC *param = proc->proc.params.head; param; param = param->next )
        if( SYMBDTYPEHASFWDREF(param->type, param->subtype) ) return true;
    return false;
}

bool SYMBSAMECALLCONV(CALLCONV a, CALLCONV b) {
    const auto isstdcall = [](CALLCONV conv) { return conv == CALLCONV_STDCALL || conv == CALLCONV_STDCALLMS; };
    return a == b || (isstdcall(a) && isstdcall(b));
}

int64_t SYMBPARAMPASSLEN(DTYPE type, SYMBOLREC *subtype, PARAMMODE mode) {
    const int64_t word = env.pointersize;
    if( mode == PARAMMODE_BYREF || mode == PARAMMODE_BYDESC || !SYMBDTYPEPLAINCOPY(type, subtype) ) return word;
    // Rounds up to whole words, which needs a pointer size that is a power of two: 6 bytes with
    // 4-byte pointers give (6 + 3) & ~3 = 8.
    return (SYMBCALCLEN(type, subtype) + word - 1) & ~(word - 1);
}

int64_t SYMBCALCPARAMLEN(DTYPE type, SYMBOLREC *subtype, PARAMMODE mode) {
    // A variadic tail has no known size. With 0 it adds nothing to the sums and uses no register.
    return mode == PARAMMODE_VARARG ? 0 : SYMBPARAMPASSLEN(type, subtype, mode);
}

// The type that goes with SYMBPARAMPASSLEN: where that one answers a single word for an address,
// this one must answer a pointer. Change them together.
FULLTYPE SYMBMODEPASSEDTYPE(FULLTYPE declared, PARAMMODE mode, SYMBOLREC *desctype) {
    const FULLTYPE address = { DTYPEADDPTR(declared.type), declared.subtype };
    switch( mode ) {
    case PARAMMODE_BYVAL:  return SYMBDTYPEPLAINCOPY(declared.type, declared.subtype) ? declared : address;
    case PARAMMODE_BYREF:  return address;
    case PARAMMODE_BYDESC: return { DTYPEPTRTO(DT_STRUCT), desctype };
    default:               return declared;
    }
}

FULLTYPE SYMBPARAMPASSEDTYPE(const SYMBOLREC *param) {
    return SYMBMODEPASSEDTYPE({ param->type, param->subtype }, param->param.mode, param->param.desctype);
}

int64_t SYMBPROCARGSIZE(const SYMBOLREC *proc) {
    int64_t bytes = 0;
    for( const SYMBOLREC *param = proc->proc.params.head; param; param = param->next ) {
        // Such a parameter has only the length of its address, but the copy behind it is counted
        // here: a 20-byte object adds 20, not 8, with 8-byte pointers.
        const bool iscopied = param->param.mode == PARAMMODE_BYVAL && !SYMBDTYPEPLAINCOPY(param->type, param->subtype);
        bytes += iscopied ? SYMBCALCLEN(param->type, param->subtype) : param->length;
    }
    return bytes;
}

// With CDECL, where the caller removes the arguments
static bool popsresultalone(const SYMBOLREC *proc) {
    return CORECPUFAMILY() == FAMILY_X86 && (env.targetbits & TARGET_CALLEEPOPSHIDDEN)
           && proc->proc.conv == CALLCONV_CDECL;
}

bool SYMBPROCRESULTISAPART(const SYMBOLREC *proc) {
    if( !SYMBPROCHASHIDDENRESULT(proc) ) return false;
    // Only two cases qualify: AArch64, which has a register of its own for the result's address,
    // and x86 targets where a CDECL callee pops that address.
    if( CORECPUFAMILY() != FAMILY_AARCH64 && !popsresultalone(proc) ) return false;
    return SYMBSTRUCTPLAINCOPY(proc->subtype) || proc->subtype->mangling == MANGLING_CPP;
}

bool SYMBPROCPOPSHIDDENRESULT(const SYMBOLREC *proc) {
    if( !SYMBPROCHASHIDDENRESULT(proc) || SYMBPROCHIDDENRESULTINREG(proc) ) return false;
    return proc->proc.conv != CALLCONV_CDECL || SYMBPROCRESULTISAPART(proc);
}

// Relies on regnum, so SYMBPROCFIXRESULTTYPE must have run. A STDCALL procedure on 32-bit x86 with
// two 4-byte parameters and a hidden result gives 8 + 4 = 12; a CDECL one gives 0, or 4 when it
// pops the hidden address alone.
int64_t SYMBPROCCALLEEPOPBYTES(const SYMBOLREC *proc) {
    const bool cleans = proc->proc.conv != CALLCONV_CDECL;
    int64_t bytes = 0;
    if( cleans )
        for( const SYMBOLREC *param = proc->proc.params.head; param; param = param->next )
            if( param->param.regnum == 0 ) bytes += param->length;
    return SYMBPROCPOPSHIDDENRESULT(proc) ? bytes + env.pointersize : bytes;
}

PARAMMODE SYMBDEFAULTPASSMODE(DTYPE type) {
    // Only the objects themselves default to BYREF. A pointer to one is a different plain type and
    // goes BYVAL.
    switch( DTYPEPLAIN(type) ) {
    case DT_ZSTRING: case DT_WSTRING: case DT_STRING: case DT_FIXSTR: case DT_STRUCT: case DT_FWDREF:
        return PARAMMODE_BYREF;
    default:
        return PARAMMODE_BYVAL;
    }
}

bool SYMBPARAMDESCDIFFERS(const SYMBOLREC *a, const SYMBOLREC *b) {
    const bool isarray = a->param.mode == PARAMMODE_BYDESC;
    if( isarray != (b->param.mode == PARAMMODE_BYDESC) ) return true;
    // A dimension count that isn't positive is open and agrees with any: 1 against 2 differ, 0
    // against 2 don't.
    return isarray && a->param.dimensions > 0 && b->param.dimensions > 0 && a->param.dimensions != b->param.dimensions;
}

// ---- overrides

static int SYMBMATCHPARAM(SYMBOLREC *param, SYMBOLREC *argparam) {
    if( param->param.mode != argparam->param.mode ) return MATCH_NONE;
    // Stricter than SYMBPARAMDESCDIFFERS: an open dimension count matches only another open one of
    // the same value.
    if( param->param.mode == PARAMMODE_BYDESC && param->param.dimensions != argparam->param.dimensions )
        return MATCH_NONE;
    return SYMBTYPEMATCHSCORE(param->type, param->subtype, param->param.mode, argparam->type, argparam->subtype);
}

// Their objects differ in type by nature.
static bool hascomparableinstance(const SYMBOLREC *overridden, const SYMBOLREC *overriding) {
    const SYMBOLREC *a = overridden->proc.params.head, *b = overriding->proc.params.head;
    return (overriding->pattrib & PATTR_METHOD) && (overridden->pattrib & PATTR_METHOD)
           && (overridden->pattrib & PATTR_VIRTUAL)
           && a && b && (a->attrib & ATTR_INSTANCEPARAM) && (b->attrib & ATTR_INSTANCEPARAM);
}

// Returns the weakest match among the result and the parameters, not a sum. The first check that
// fails decides `error`, which is left untouched on success.
int SYMBMATCHPROCSIGNATURES(SYMBOLREC *overridden, SYMBOLREC *overriding, ERRMSGNUM &error) {
    const auto refuse = [&](ERRMSGNUM reason) { error = reason; return MATCH_NONE; };

    const bool byref = (overridden->pattrib & PATTR_RETURNBYREF) != 0;
    int score = SYMBTYPEMATCHSCORE(overridden->type, overridden->subtype, byref ? PARAMMODE_BYREF : PARAMMODE_BYVAL,
                                   overriding->type, overriding->subtype);
    if( score == MATCH_NONE || ((overridden->pattrib ^ overriding->pattrib) & PATTR_RETURNBYREF) )
        return refuse(ERR_OVERRIDE_HAS_DIFFERENT_RETURN_TYPE);
    if( !SYMBSAMECALLCONV(overridden->proc.conv, overriding->proc.conv) )
        return refuse(ERR_OVERRIDE_HAS_DIFFERENT_CALLING_CONVENTION);
    if( (overridden->attrib ^ overriding->attrib) & ATTR_CONST )
        return refuse(overridden->attrib & ATTR_CONST ? ERR_OVERRIDE_IS_NOT_CONST : ERR_OVERRIDE_IS_CONST);
    if( overridden->proc.paramcount != overriding->proc.paramcount )
        return refuse(ERR_OVERRIDE_HAS_DIFFERENT_PARAMETERS);

    SYMBOLREC *a = overridden->proc.params.head, *b = overriding->proc.params.head;
    if( hascomparableinstance(overridden, overriding) ) {
        a = a->next;
        b = b->next;
    }
    for( ; a && b; a = a->next, b = b->next ) {
        // Turned round compared with the result: callers pass what the overridden method declares,
        // so the overriding parameter has to accept that, while the overriding result has to serve
        // as the overridden one.
        const int match = SYMBMATCHPARAM(b, a);
        if( match == MATCH_NONE ) return refuse(ERR_OVERRIDE_HAS_DIFFERENT_PARAMETERS);
        score = std::min(score, match);
    }
    return score;
}

void SYMBCHECKOVERRIDE(SYMBOLREC *method, bool isimplicit) {
    SYMBOLREC *overridden = SYMBGETOVERRIDDENMETHOD(method);
    ERRMSGNUM  error = ERR_NONE;
    if( !overridden || SYMBMATCHPROCSIGNATURES(overridden, method, error) != MATCH_NONE ) return;
    // The user never wrote this method, so the message names the implicit destructor or LET. Other
    // mismatches keep the general error.
    if( isimplicit && error == ERR_OVERRIDE_HAS_DIFFERENT_CALLING_CONVENTION )
        error = method->pattrib & PATTR_DESTRUCTOR1 ? ERR_IMPLICIT_DESTRUCTOR_OVERRIDE_CALLING_CONVENTION
                                                    : ERR_IMPLICIT_LET_OVERRIDE_CALLING_CONVENTION;
    ERRPOSTTOKEN(error);
}
