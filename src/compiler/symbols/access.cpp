/*
 * Answers two questions for the compiler: may the code at the current namespace, symb.ns, use a
 * given symbol, and may one type be assigned to another without losing const. Access checks climb
 * parent namespaces until the global one, which ends each walk and grants nothing by itself. Const
 * checks compare pointer levels first, then, for procedure pointers, the two signatures.
 */
#include "symbols/access.h"

#include "symbols/proc.h"
#include "symbols/struct.h"
#include "symbols/type.h"

// ---- access

static bool isglobal(const SYMBOLREC *ns) { return ns == &symb.globalns; }

// The structure that a member belongs to, from inside any namespaces or enums within it.
static SYMBOLREC *enclosingstruct(SYMBOLREC *sym) {
    // Starting at the parent means a nested structure yields its container, not itself.
    SYMBOLREC *ns = SYMBNAMESPACEOF(sym);
    while( !isglobal(ns) && ns->kind != SYMB_STRUCT ) ns = SYMBNAMESPACEOF(ns);
    return ns;
}

// Climbs outwards from symb.ns, so code in a structure nested inside parent gets the same access
// as parent's own code. Code outside any structure falls through to false.
static bool HSYMBCHECKACCESSPARENT(SYMBOLREC *member, SYMBOLREC *parent) {
    for( SYMBOLREC *ns = symb.ns; !isglobal(ns); ns = SYMBNAMESPACEOF(ns) ) {
        if( ns->kind != SYMB_STRUCT ) continue;
        if( ns == parent ) return true;
        // A positive distance means ns derives from parent; private members skip this test.
        if( (member->attrib & ATTR_VIS_PROTECTED) && SYMBBASEDISTANCE(ns, parent) > 0 ) return true;
    }
    return false;
}

bool SYMBCHECKACCESS(SYMBOLREC *member) {
    if( !(member->attrib & ATTR_VISIBILITY) ) return true;
    return HSYMBCHECKACCESSPARENT(member, enclosingstruct(member));
}

bool SYMBCHECKACCESSSTRUCT(SYMBOLREC *sym) {
    SYMBOLREC *restricted = sym;
    while( !isglobal(restricted) && !(restricted->attrib & ATTR_VISIBILITY) ) restricted = SYMBNAMESPACEOF(restricted);
    // Neither the symbol nor anything around it is restricted.
    if( isglobal(restricted) ) return true;

    for( SYMBOLREC *parent = enclosingstruct(sym); !isglobal(parent); parent = SYMBNAMESPACEOF(parent) ) {
        if( HSYMBCHECKACCESSPARENT(sym, parent) ) return true;
    }
    return false;
}

bool SYMBISPARENTNAMESPACE(DTYPE type, SYMBOLREC *subtype, SYMBOLREC *ns) {
    if( DTYPEPLAIN(type) != DT_STRUCT || !subtype ) return false;
    if( !ns ) ns = symb.ns;
    // With no nested structures inside subtype, one comparison replaces the climb.
    if( !(subtype->udt.options & UDTOPT_HASNESTEDUDT) ) return ns == subtype;
    for( ; !isglobal(ns); ns = SYMBNAMESPACEOF(ns) ) {
        if( ns == subtype ) return true;
    }
    return false;
}

// ---- constness

bool SYMBCHECKCONSTASSIGNTOPLEVEL(DTYPE dest, DTYPE source, SYMBOLREC *, SYMBOLREC *, PARAMMODE mode, int &match) {
    // match ranks how well constness agrees, and stays 0 when neither side has const. On a false
    // return it may hold a partial score, so test the result first.
    match = 0;
    if( !((dest | source) & DT_CONSTMASK) || mode == PARAMMODE_VARARG ) return true;

    const unsigned destptrs = DTYPEPTRS(dest), sourceptrs = DTYPEPTRS(source);
    unsigned level = 1;
    int rank = int(sourceptrs);
    // A by-value copy can't alter the source's own top level, so comparison starts at level 1.
    // With a two-pointer source, match is 4 for a const dest, otherwise 3.
    if( mode == PARAMMODE_BYVAL ) {
        match = rank + (DTYPEISCONST(dest) ? 2 : 1);
    } else if( mode == PARAMMODE_BYREF || mode == PARAMMODE_BYDESC ) {
        // By reference, the top level is shared and must be compared too. A two-pointer source
        // then scores 3 for agreement at level 0, 2 at level 1.
        level = 0;
        rank++;
    }
    for( ; level <= destptrs && level <= sourceptrs; level++, rank-- ) {
        if( DTYPEISCONSTAT(dest, level) == DTYPEISCONSTAT(source, level) ) {
            // Outer levels rank higher, so the outermost agreement decides the score.
            if( rank > match ) match = rank;
        } else if( DTYPEISCONSTAT(source, level) ) {
            // Dropping const is refused; adding it is allowed but earns no score.
            return false;
        }
    }
    return true;
}

// Stops at the first difference, so warning names only that one.
static bool HSYMBCHECKCONSTASSIGNFUNCPTR(SYMBOLREC *dest, SYMBOLREC *source, WARNMSGNUM &warning) {
    const bool byref = dest->pattrib & PATTR_RETURNBYREF;
    if( !SYMBTYPEMATCHSCORE(dest->type, dest->subtype, byref ? PARAMMODE_BYREF : PARAMMODE_BYVAL,
                            source->type, source->subtype) ) {
        warning = WARN_RETURN_TYPE_MISMATCH;
        return false;
    }
    if( byref != bool(source->pattrib & PATTR_RETURNBYREF) ) {
        warning = WARN_RETURN_METHOD_MISMATCH;
        return false;
    }
    if( !SYMBSAMECALLCONV(dest->proc.conv, source->proc.conv) ) {
        warning = WARN_CALLING_CONVENTION_MISMATCH;
        return false;
    }
    if( dest->proc.paramcount != source->proc.paramcount ) {
        warning = WARN_ARGUMENT_COUNT_MISMATCH;
        return false;
    }
    // what the pointer passes on is what the procedure receives: here the roles are exchanged
    SYMBOLREC *to = source->proc.params.head, *from = dest->proc.params.head;
    for( ; to && from; to = to->next, from = from->next ) {
        if( !SYMBCHECKCONSTASSIGN(to->type, from->type, to->subtype, from->subtype, from->param.mode, warning) )
            return false;
    }
    return true;
}

// A failure in the pointer levels leaves warning untouched; only the signature comparison sets it.
bool SYMBCHECKCONSTASSIGN(DTYPE dest, DTYPE source, SYMBOLREC *destsub, SYMBOLREC *sourcesub, PARAMMODE mode,
                          int &match, WARNMSGNUM &warning) {
    if( !SYMBCHECKCONSTASSIGNTOPLEVEL(dest, source, destsub, sourcesub, mode, match) ) return false;
    if( DTYPEBASE(dest) != DT_FUNCTION || DTYPEBASE(source) != DT_FUNCTION || !destsub || !sourcesub ) return true;
    return HSYMBCHECKCONSTASSIGNFUNCPTR(destsub, sourcesub, warning);
}
