// Calls for arrays and memory.

#include "runtime-calls/array.h"

#include "ast/build.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "runtime-calls/error.h"
#include "symbols/access.h"
#include "symbols/member.h"

// ---- the procedures that construct and destroy elements

static ASTNODEREC *RTLPROCADDRORZERO(SYMBOLREC *proc) { return proc ? ASTADDROFSYM(proc) : ASTCREATECONSTINT(0); }

// Sets both results in every case: types other than structures give two nulls, which callers take
// as the sign to use the routines for plain elements.
static void RTLGETCTORDTOR(DTYPE type, SYMBOLREC *subtype, SYMBOLREC *&ctor, SYMBOLREC *&dtor) {
    const bool isobject = DTYPEISUDT(type);
    ctor = isobject ? SYMBSTRUCTDEFAULTCTOR(subtype) : nullptr;
    dtor = isobject ? SYMBSTRUCTDTOR(subtype) : nullptr;
}

// Posts errors but does not stop the caller, which goes on to build its call; iserase only selects
// the wording for ERASE or REDIM.
static void RTLCHECKARRAYCTOR(SYMBOLREC *ctor, bool checkaccess, bool iserase) {
    if( !ctor ) return;
    if( checkaccess && !SYMBCHECKACCESS(ctor) ) ERRPOSTTOKEN(ERR_DEFAULT_CONSTRUCTOR_HAS_NO_PUBLIC_ACCESS);
    // The runtime library receives a bare address and calls through it, so the procedure must have
    // the one convention that the library assumes.
    if( ctor->proc.conv != CALLCONV_CDECL )
        ERRPOSTTOKEN(iserase ? ERR_ERASE_ON_UDT_WITH_NON_CDECL_CONSTRUCTOR
                             : ERR_REDIM_ON_UDT_WITH_NON_CDECL_CONSTRUCTOR);
    // The count includes the instance itself, so a constructor written without parameters has 1;
    // one with an optional parameter has 2 and is refused.
    if( ctor->proc.paramcount != 1 )
        ERRPOSTTOKEN(iserase ? ERR_ERASE_ON_UDT_WITH_NON_PARAMETERLESS_CONSTRUCTOR
                             : ERR_REDIM_ON_UDT_WITH_NON_PARAMETERLESS_CONSTRUCTOR);
}

static void RTLCHECKARRAYDTOR(SYMBOLREC *dtor, bool checkaccess, bool iserase) {
    if( !dtor ) return;
    if( checkaccess && !SYMBCHECKACCESS(dtor) ) ERRPOSTTOKEN(ERR_DESTRUCTOR_HAS_NO_PUBLIC_ACCESS);
    if( dtor->proc.conv != CALLCONV_CDECL )
        ERRPOSTTOKEN(iserase ? ERR_ERASE_ON_UDT_WITH_NON_CDECL_DESTRUCTOR : ERR_REDIM_ON_UDT_WITH_NON_CDECL_DESTRUCTOR);
}

// The same for elements that are to hold a fresh value: without a default constructor they cannot.
static void getctordtortoclear(const ASTNODEREC *array, SYMBOLREC *&ctor, SYMBOLREC *&dtor) {
    // Has to come first, since the test below needs ctor. A structure with no constructor at all
    // passes; only one that has constructors but no default one is reported.
    RTLGETCTORDTOR(array->type, array->subtype, ctor, dtor);
    if( !ctor && DTYPEISUDT(array->type) && SYMBSTRUCTCTORS(array->subtype) )
        ERRPOSTTOKEN(ERR_TYPE_HAS_NO_DEFAULT_CONSTRUCTOR);
}

// ---- arrays

static bool isstring(DTYPE type) { return DTYPEPLAIN(type) == DT_STRING; }

ASTNODEREC *RTLCALLARRAYCLEAR(ASTNODEREC *array) {
    SYMBOLREC *ctor, *dtor;
    getctordtortoclear(array, ctor, dtor);
    const RTLARG arg = { array, array->type };
    // Structures with neither procedure are handled like plain data. Strings need their own
    // routine because each element owns text that has to be released, not just overwritten.
    if( !ctor && !dtor )
        return isstring(array->type) ? RTLCALL("zq_ArrayDestructStr", { arg }) : RTLCALL("zq_ArrayClear", { arg });

    RTLCHECKARRAYCTOR(ctor, true, true);
    RTLCHECKARRAYDTOR(dtor, true, true);
    // Either procedure may be missing here; its slot is then 0.
    return RTLCALL("zq_ArrayClearObj", { arg, RTLPROCADDRORZERO(ctor), RTLPROCADDRORZERO(dtor) });
}

ASTNODEREC *RTLCALLARRAYERASE(ASTNODEREC *array, bool iserase, bool checkaccess) {
    SYMBOLREC *ctor, *dtor;
    // ERASE may leave elements that need a fresh value, so it demands a default constructor.
    // Destruction at the end of the array's life does not.
    if( iserase ) getctordtortoclear(array, ctor, dtor);
    else RTLGETCTORDTOR(array->type, array->subtype, ctor, dtor);
    const RTLARG arg = { array, DTYPEPLAIN(array->type) };  // a constant one ends, too; ERASE has refused it
    if( ctor || dtor ) {
        RTLCHECKARRAYDTOR(dtor, checkaccess, true);
        if( iserase ) return RTLCALL("zq_ArrayEraseObj", { arg, RTLPROCADDRORZERO(ctor), RTLPROCADDRORZERO(dtor) });
        // A type with only a constructor gets here too and passes 0 as the destructor.
        return RTLCALL("zq_ArrayDestructObj", { arg, RTLPROCADDRORZERO(dtor) });
    }
    if( isstring(array->type) )
        return iserase ? RTLCALL("zq_ArrayStrErase", { arg }) : RTLCALL("zq_ArrayDestructStr", { arg });
    // Plain elements hold nothing that needs releasing, so their destruction makes no call.
    return iserase ? RTLCALL("zq_ArrayErase", { arg }) : nullptr;
}

static bool addbound(ASTNODEREC *call, ASTNODEREC *bound) {
    // The bound must not be null, as its type is read at once; an ellipsis, marked by a null upper
    // bound, has to be dealt with before REDIM gets here. The conversion may itself give null,
    // which the next line tests before adding the argument.
    if( DTYPEPLAIN(bound->type) != DT_INTEGER ) bound = ASTCREATECONV(DT_INTEGER, nullptr, bound);
    return bound && RTLADDARG(call, bound);
}

ASTNODEREC *RTLCALLARRAYREDIM(ASTNODEREC *array, int dimensions, BOUNDTABLE &bounds, bool preserve, bool clear) {
    // An array without indexes may come wrapped in a node whose left child is the variable; type,
    // length and subtype are taken from the variable's symbol in both cases.
    const SYMBOLREC *var = (array->kind == NODE_NIDXARRAY ? array->left : array)->sym;
    const DTYPE      type = var->type;
    const int64_t    length = var->length;
    SYMBOLREC       *ctor, *dtor;
    RTLGETCTORDTOR(type, var->subtype, ctor, dtor);

    ASTNODEREC *call;
    if( ctor || dtor ) {
        RTLCHECKARRAYCTOR(ctor, true, false);
        RTLCHECKARRAYDTOR(dtor, true, false);
        // The count of dimensions comes last because the bounds follow it as further arguments.
        // REDIM a(1 TO 5, 0 TO 9) passes 2 and then 1, 5, 0, 9.
        call = RTLCALL(preserve ? RTLNAME("zq_ArrayRedimPresvObj") : RTLNAME("zq_ArrayRedimObj"),
                       { array, length, RTLPROCADDRORZERO(ctor), RTLPROCADDRORZERO(dtor), dimensions });
    } else {
        // Only this branch hands on clear; elements with a constructor or destructor go to
        // routines that take no such flag.
        call = RTLCALL(preserve ? RTLNAME("zq_ArrayRedimPresvEx") : RTLNAME("zq_ArrayRedimEx"),
                       { array, length, RTLFLAG(clear), RTLFLAG(isstring(type)), dimensions });
    }
    if( !call ) return nullptr;
    // The order, lower before upper and dimension by dimension, is what the routine reads back.
    // The first bound that fails drops the whole REDIM.
    for( int i = 0; i < dimensions; i++ )
        if( !addbound(call, bounds.dim[i].lower) || !addbound(call, bounds.dim[i].upper) ) return nullptr;
    // Comes after the last bound: the check wraps the call in a comparison, and arguments can only
    // be added to the call itself.
    return RTLADDERRORCHECK(call);
}

ASTNODEREC *RTLCALLARRAYREDIMTO(ASTNODEREC *target, ASTNODEREC *source, DTYPE type, SYMBOLREC *subtype) {
    SYMBOLREC *ctor, *dtor;
    RTLGETCTORDTOR(type, subtype, ctor, dtor);
    // Access is not checked here, only the convention and the parameter count.
    RTLCHECKARRAYCTOR(ctor, false, false);
    RTLCHECKARRAYDTOR(dtor, false, false);
    // One routine serves strings, objects and plain data; the flag and the two addresses, 0 where
    // there is none, tell it which it has.
    ASTNODEREC *call = RTLCALL("zq_ArrayRedimTo", { target, source, RTLFLAG(isstring(type)), RTLPROCADDRORZERO(ctor),
                                                    RTLPROCADDRORZERO(dtor) });
    return call ? RTLADDERRORCHECK(call) : nullptr;
}

ASTNODEREC *RTLCALLARRAYBOUND(ASTNODEREC *array, ASTNODEREC *dimension, bool islower) {
    return RTLCALL(islower ? RTLNAME("zq_ArrayLBound") : RTLNAME("zq_ArrayUBound"), { array, dimension });
}

// ---- memory

bool RTLCALLMEMSWAP(ASTNODEREC *left, ASTNODEREC *right) {
    // One size serves both sides and is taken from the left, so the operands have to match in size
    // before this is called.
    return RTLAPPEND(RTLCALL("zq_MemSwap", { left, right, RTLEXPRSIZEARG(left) }));
}

bool RTLCALLMEMCOPYCLEAR(ASTNODEREC *target, int64_t targetsize, ASTNODEREC *source, int64_t sourcesize) {
    return RTLAPPEND(RTLCALL("zq_MemCopyClear", { target, targetsize, source, sourcesize }));
}

// The NEW or DELETE of a structure or of the nearest base that has one, or null: a pointer to the base may free what
// was allocated as the structure. One that may not be used here is reported and used all the same.
static SYMBOLREC *ownoperator(OPCODE op, DTYPE type, SYMBOLREC *subtype) {
    // Must come before the lookup, because only a structure has a subtype to search.
    if( !DTYPEISUDT(type) ) return nullptr;
    SYMBOLREC *proc = SYMBOPOVERLOADHEAD(subtype, ASTOPINFOTB[op].self);
    // Climbs one base at a time and stops at the first match. With C extending B extending A and
    // the operator only in A, it takes two steps; with none anywhere it ends with null.
    while( !proc && subtype->udt.base ) {
        subtype = subtype->udt.base->subtype;
        proc = SYMBOPOVERLOADHEAD(subtype, ASTOPINFOTB[op].self);
    }
    if( proc && !SYMBCHECKACCESS(proc) ) ERRPOSTTOKEN(ERR_ILLEGAL_MEMBER_ACCESS);
    return proc;
}

ASTNODEREC *RTLCALLALLOCATE(OPCODE op, ASTNODEREC *bytes, DTYPE type, SYMBOLREC *subtype) {
    SYMBOLREC *own = ownoperator(op, type, subtype);
    // The heap routine is looked up only when the structure has no operator of its own.
    return RTLCALL(own ? own : RTLPROC("allocate"), { bytes });
}

ASTNODEREC *RTLCALLDEALLOCATE(OPCODE op, ASTNODEREC *address, DTYPE type, SYMBOLREC *subtype) {
    // Searches for DELETE on its own account: a structure that has only a NEW still falls back to
    // deallocate here.
    SYMBOLREC *own = ownoperator(op, type, subtype);
    return RTLCALL(own ? own : RTLPROC("deallocate"), { address });
}
