// Variables, and the descriptors through which programs and the runtime library reach arrays.
//
// A dynamic or COMMON array is its descriptor to the outside: the descriptor takes the array's name,
// and the array itself is never emitted. Every other descriptor has a name of its own.

#include "symbols/var.h"

#include <cstring>

#include "ast/build.h"
#include "core/env.h"
#include "core/error.h"
#include "symbols/access.h"
#include "symbols/linker-name.h"
#include "symbols/lookup.h"
#include "symbols/proc.h"
#include "symbols/struct.h"

// Used without a number when the dimensions are not known, which SYMBGETDESCTYPEDIMENSIONS takes
// as its sign.
constexpr std::string_view DESCALIAS = "ZQARRAY";
// Any of these puts a variable into the tables of a namespace instead of those of a procedure or
// block.
constexpr unsigned ATTR_ANYGLOBAL = ATTR_SHARED | ATTR_COMMON | ATTR_EXTERN | ATTR_PUBLIC;
constexpr int64_t SIZELIMIT = int64_t(1) << 31;  // of arrays, in bytes and in elements

ARRAYLAYOUT arraylayout;

void SYMBVARINIT() {
    SYMBOLREC *entry = SYMBNEWSTRUCT({ .name = "__ZQ_ARRAYDIMTB$" });
    for( const char *name : { "elements", "lbound", "ubound" } )
        SYMBNEWFIELD(entry, { .name = name, .type = DT_INTEGER });
    SYMBCLOSESTRUCT(entry);

    // The offsets follow the field order in SYMBADDARRAYDESCRIPTORTYPE, six words before the table
    // of dimensions, and must change with it. With 8-byte words the table starts at 48 and each
    // entry takes 24.
    const int word = env.pointersize;
    arraylayout = {
        .dimtype = entry,
        .data = 0, .ptr = word, .size = 2 * word, .dimtb = 6 * word,
        .lbound = word, .dimsize = 3 * word
    };
}

// ---- making variables

void SYMBVARINITFIELDS(SYMBOLREC *var) {
    memset(&var->var, 0, sizeof var->var);
    // One element and not none, so that the size of a plain variable is its length times 1.
    var->var.elements = 1;
    var->var.jumpstmt = env.stmtcount;
}

// The length of a static member that has the type being declared is settled at its close.
static void markresultofopenudt(DTYPE type, SYMBOLREC *subtype) {
    if( DTYPEPLAIN(type) == DT_STRUCT && SYMBISPARENTNAMESPACE(type, subtype) )
        subtype->udt.options |= UDTOPT_HASRESULT;
}

SYMBOLREC *SYMBADDVAR(const VARDECL &decl) {
    const bool             hasalias = !decl.alias.empty();
    // Outside default mangling the name itself serves as the alias, to keep its spelling.
    // STAT_HASALIAS is set only for an alias that was given.
    const std::string_view alias    = !hasalias && symb.mangling != MANGLING_DEFAULT ? decl.name : decl.alias;

    unsigned    attrib = decl.attrib;
    SYMBOLTB   *symtb;
    SYMBHASHTB *hashtb = symb.hashtb;
    if( attrib & ATTR_ANYGLOBAL ) {
        SYMBOLREC *ns = decl.options & SYMBOPT_GLOBAL ? &symb.globalns : symb.ns;
        symtb = &ns->ns.symtb;
        // The symbol table and the hash table must come from the same namespace, or the name would
        // be listed in one place and found in another.
        hashtb = &ns->ns.hashtb;
    } else {
        attrib |= ATTR_LOCAL;
        symtb = decl.options & SYMBOPT_PROCSCOPE ? &env.place.proc->proc.ext->symtb : symb.symtb;
    }

    SYMBOLREC *var = SYMBNEWSYMBOL({ .kind = SYMB_VAR, .name = decl.name, .alias = alias, .type = decl.type,
                                     .subtype = decl.subtype, .attrib = attrib,
                                     .options = decl.options | SYMBOPT_HASHED, .symtb = symtb, .hashtb = hashtb });
    if( !var ) return nullptr;

    if( hasalias ) var->stats |= STAT_HASALIAS;
    // The order matters from here: the fields are cleared before the dimensions are stored, and
    // the dimensions need the length for the offset of the first element.
    var->length = decl.length > 0 ? decl.length : SYMBCALCLEN(decl.type, decl.subtype);
    var->offset = 0;
    SYMBVARINITFIELDS(var);
    SYMBVARINITARRAYDIMENSIONS(var, decl.dimensions, decl.dimtb);

    // Counts as declared at the start of the procedure, wherever the current statement is. This
    // replaces the value set by SYMBVARINITFIELDS.
    if( decl.options & SYMBOPT_PROCSCOPE ) var->var.jumpstmt = SYMBPROCEXTRA(env.place.proc)->firststmt + 1;
    else if( decl.options & SYMBOPT_GLOBAL ) var->scope = 0;

    markresultofopenudt(decl.type, decl.subtype);
    return var;
}

SYMBOLREC *SYMBADDTEMPVAR(DTYPE type, SYMBOLREC *subtype) {
    // Without block scopes a temporary may be used after the block in which it was made.
    const bool     inblock = CORELANGHAS(LANG_SCOPE) || symb.tempsinblock > 0;
    const unsigned options = inblock ? 0u : unsigned(SYMBOPT_PROCSCOPE);
    SYMBOLREC *var = SYMBADDVAR({ .name = SYMBMAKETEMPNAME(), .type = type, .subtype = subtype,
                                  .attrib = ATTR_TEMP, .options = options });
    if( var ) var->stats |= STAT_IMPLICIT;
    return var;
}

// Unlike a temporary it has no ATTR_TEMP, so SYMBISCONSTRUCTEDHERE can hold for it and it can be
// constructed and destroyed like a declared variable.
SYMBOLREC *SYMBADDIMPLICITVAR(DTYPE type, SYMBOLREC *subtype, unsigned options) {
    SYMBOLREC *var = SYMBADDVAR({ .name = SYMBMAKETEMPNAME(), .type = type, .subtype = subtype, .options = options });
    if( var ) var->stats |= STAT_IMPLICIT;
    return var;
}

SYMBOLREC *SYMBCLONEVAR(SYMBOLREC *var) {
    // Asked first, since a descriptor has to be made anew for its array and not copied as a plain
    // structure. The array keeps the descriptor it had.
    if( var->attrib & ATTR_DESCRIPTOR ) return SYMBADDARRAYDESC(var->var.array);
    const DTYPE type = DTYPEPLAIN(var->type);
    if( var->attrib & ATTR_TEMP ) return SYMBADDTEMPVAR(type, var->subtype);
    return SYMBADDVAR({ .name = var->name, .type = type, .subtype = var->subtype, .dimensions = var->var.dimensions,
                        .dimtb = var->var.dimtb, .attrib = var->attrib });
}

void SYMBDELVAR(SYMBOLREC *var, bool wholetable) {
    // The descriptor of a variable is in the same symbol table. When the whole table goes it is
    // deleted in its own turn, and doing it here too would delete it twice.
    if( !wholetable && var->var.desc ) SYMBDELSYMBOL(var->var.desc, false);
    SYMBFREESYMBOL(var);
}

// ---- array descriptors

static DTYPE descelementtype(DTYPE type) {
    // Fixed strings are presented as ZSTRING in the descriptor; pointer levels and const stay.
    return DTYPEBASE(type) == DT_FIXSTR ? (type & ~DT_BASEMASK) | DT_ZSTRING : type;
}

SYMBOLREC *SYMBADDARRAYDESCRIPTORTYPE(int dimensions, DTYPE type, SYMBOLREC *subtype) {
    type = descelementtype(type);

    std::string alias(DESCALIAS);
    if( dimensions > 0 ) alias += std::to_string(dimensions);
    // Dimensions and element type both go into the name, so equal arrays find the same descriptor
    // type by lookup and different ones never share it.
    std::string name = "$" + alias + "<";
    SYMBAPPENDTYPECODE(name, type, subtype, MANGLECTX_CONST);  // constant elements make another type
    // Encoding the type leaves entries in the list of substitutions, which must not leak into the
    // next name.
    SYMBRESETSUBSTLIST();
    name += '>';

    const bool islocal = symb.ns != &symb.globalns && env.place.scope != 0;
    SYMBOLREC *ns = islocal ? symb.ns : &symb.globalns;
    if( SYMBCHAIN *found = SYMBLOOKUPAT(ns, name, LOOKUP_UPPER) ) return found->sym;

    unsigned attrib = ATTR_DESCRIPTOR | (islocal ? ATTR_LOCAL : ATTR_SHARED);
    // A descriptor type must not outlive a local structure that it points to.
    if( DTYPEPLAIN(type) == DT_STRUCT && SYMBISSTRUCT(subtype) ) attrib |= subtype->attrib & ATTR_LOCAL;

    SYMBOLREC *desc = SYMBNEWSTRUCT({ .name = name, .alias = alias, .attrib = attrib, .options = SYMBOPT_KEEPCASE,
                                      .symtb = islocal ? symb.symtb : &ns->ns.symtb, .hashtb = &ns->ns.hashtb });
    // The order of these fields is the layout in memory that arraylayout describes.
    const DTYPE pointer = DTYPEADDPTR(type);
    SYMBNEWFIELD(desc, { .name = "data", .type = pointer, .subtype = subtype });
    SYMBNEWFIELD(desc, { .name = "ptr", .type = pointer, .subtype = subtype });
    for( const char *field : { "size", "element_len", "dimensions", "flags" } )
        SYMBNEWFIELD(desc, { .name = field, .type = DT_INTEGER });
    // With the number of dimensions unknown there is room for the most that are allowed. Two
    // dimensions give the bounds 0 to 1.
    const ARRAYDIM entries = { 0, (dimensions > 0 ? dimensions : MAXDIMS) - 1 };
    SYMBNEWFIELD(desc, { .name = "dimTB", .type = DT_STRUCT, .subtype = arraylayout.dimtype,
                         .dimensions = 1, .dimtb = &entries });
    SYMBCLOSESTRUCT(desc);
    return desc;
}

FULLTYPE SYMBGETDESCTYPEARRAYDTYPE(const SYMBOLREC *desctype) {
    // The first field, "data", points to the elements, so one pointer level less is their type.
    // For fixed strings that is ZSTRING.
    const SYMBOLREC *data = SYMBSTRUCTFIRSTFIELD(desctype);
    return { DTYPEDROPPTR(data->type), data->subtype };
}

int SYMBGETDESCTYPEDIMENSIONS(const SYMBOLREC *desctype) {
    // Needed because such a descriptor has room for MAXDIMS entries, and its length would give
    // that number.
    if( desctype->alias == DESCALIAS ) return -1;
    // With 8-byte words, a length of 96 gives (96 - 48) / 24 = 2 dimensions.
    return int((desctype->length - arraylayout.dimtb) / arraylayout.dimsize);
}

namespace {
// What a descriptor is called, and where it goes.
struct DESCPLACE {
    std::string name, alias;
    SYMBOLTB   *symtb;
    unsigned    attrib, stats;
};
}

static DESCPLACE implicitdescplace() {
    DESCPLACE place = { SYMBMAKETEMPNAME(), {}, nullptr, 0, STAT_IMPLICIT };
    // The made-up name has to be the alias as well, as for the variables in SYMBADDVAR.
    if( symb.mangling != MANGLING_DEFAULT ) place.alias = place.name;
    return place;
}

static DESCPLACE fielddescplace() {
    DESCPLACE place = implicitdescplace();
    place.attrib = ATTR_LOCAL;
    // A field has no storage of its own, so its descriptor becomes a local of the code being
    // compiled: in the procedure's table at scope 0, otherwise in the current one.
    place.symtb = env.place.scope == 0 && env.place.proc ? &env.place.proc->proc.ext->symtb : symb.symtb;
    return place;
}

static DESCPLACE vardescplace(const SYMBOLREC *array) {
    DESCPLACE place;
    if( array->attrib & (ATTR_COMMON | ATTR_DYNAMIC) ) {
        place = { std::string(array->name), std::string(array->alias), nullptr, 0, array->stats & STAT_HASALIAS };
        // The type code keeps arrays apart that have the same name but different suffixes.
        if( array->attrib & ATTR_SUFFIXED ) {
            bool substitutable;
            place.name += SYMBBUILTINTYPECODE(DTYPEBASE(array->type), substitutable);
            place.name += '$';
        }
    } else {
        place = implicitdescplace();
    }
    place.attrib = array->attrib & (ATTR_ANYGLOBAL | ATTR_STATIC | ATTR_LOCAL);
    // A fixed array is itself visible to other modules and its descriptor stays private to this
    // one. COMMON is kept, because there the descriptor stands for the array.
    if( !(array->attrib & ATTR_DYNAMIC) ) place.attrib &= ~(ATTR_EXTERN | ATTR_PUBLIC);
    place.symtb = array->symtb;
    return place;
}

SYMBOLREC *SYMBADDARRAYDESC(SYMBOLREC *array) {
    const DESCPLACE place = array->kind == SYMB_FIELD ? fielddescplace() : vardescplace(array);
    SYMBOLREC *type = SYMBADDARRAYDESCRIPTORTYPE(array->var.dimensions, array->type, array->subtype);
    SYMBOLREC *desc = SYMBNEWSYMBOL({ .kind = SYMB_VAR, .name = place.name, .alias = place.alias, .type = DT_STRUCT,
                                      .subtype = type, .attrib = place.attrib | ATTR_DESCRIPTOR,
                                      .options = SYMBOPT_KEEPCASE, .symtb = place.symtb, .hashtb = array->hashtb });
    if( !desc ) return nullptr;

    // The symbol doesn't come from SYMBADDVAR, so length, offset and statistics are set here.
    desc->length = type->length;
    desc->offset = 0;
    desc->stats = (array->stats & STAT_ACCESSED) | place.stats;
    SYMBVARINITFIELDS(desc);
    // Must follow SYMBVARINITFIELDS, which clears it. Only this direction is linked: the array
    // learns of its descriptor in SYMBMAYBEADDARRAYDESC, so a clone can't replace the first one.
    desc->var.array = array;
    return desc;
}

void SYMBMAYBEADDARRAYDESC(SYMBOLREC *array) {
    // An array whose bounds are still open gets no descriptor. The call can be repeated once they
    // are known, and an existing descriptor is kept.
    if( array->var.dimensions == 0 || array->var.desc || SYMBARRAYHASUNKNOWNBOUNDS(array) ) return;
    SYMBOLREC *desc = SYMBADDARRAYDESC(array);
    if( !desc ) return;
    array->var.desc = desc;
    array->var.desctype = desc->subtype;
    // The initializer is built from both symbols, so it comes after they are linked.
    desc->var.initree = ASTARRAYDESCINI(desc, array);
}

// ---- dimensions

void SYMBVARINITARRAYDIMENSIONS(SYMBOLREC *var, int dimensions, const ARRAYDIM *dimtb) {
    if( dimensions == 0 ) return;
    // A dynamic array or one passed by descriptor has its bounds at run time, so only the number
    // of dimensions is kept.
    if( !dimtb || (var->attrib & (ATTR_DYNAMIC | ATTR_PARAMBYDESC)) ) var->var.dimensions = dimensions;
    else SYMBSETARRAYDIMTB(var, dimensions, dimtb);
    // Fields and parameters passed by descriptor get none of their own at this point.
    if( var->kind != SYMB_FIELD && !(var->attrib & ATTR_PARAMBYDESC) ) SYMBMAYBEADDARRAYDESC(var);
}

// Bounds come from the program: a product that does not fit wraps, the size check has refused it already.
int64_t SYMBDIMELEMENTS(const ARRAYDIM &dim) {
    // An unknown bound counts as one element, which leaves a product as it is. From -1 to 3 there
    // are 3 + 1 + 1 = 5.
    return dim.upper == DIM_UNKNOWN ? 1 : int64_t(uint64_t(dim.upper) - uint64_t(dim.lower) + 1);
}

// Starting at a later dimension gives the size of a part: for (0 to 1, 0 to 2), 6 elements from
// dimension 0 and 3 from dimension 1.
int64_t SYMBCALCARRAYELEMENTS(const SYMBOLREC *var, int firstdimension) {
    uint64_t elements = 1;
    for( int i = firstdimension; i < var->var.dimensions; i++ )
        elements *= uint64_t(SYMBDIMELEMENTS(var->var.dimtb[i]));
    return int64_t(elements);
}

static void SYMBRECALCARRAYDIFF(SYMBOLREC *var) {
    const ARRAYDIM *dims = var->var.dimtb;
    uint64_t elements = 0;
    // Works out the index that the lower bounds have when counted from zero, with the last
    // dimension running fastest. For (1 to 3, 2 to 5) of 4-byte elements that is (0 + 1) * 4 + 2 =
    // 6, so diff is -24. Added to an offset made from the indexes as written, it brings element
    // (1, 2) to 0.
    for( int i = 0; i + 1 < var->var.dimensions; i++ )
        elements = (elements + uint64_t(dims[i].lower)) * uint64_t(SYMBDIMELEMENTS(dims[i + 1]));
    elements += uint64_t(dims[var->var.dimensions - 1].lower);
    var->var.diff = -int64_t(elements * uint64_t(var->length));
}

static void SYMBRECALCARRAYDIFFANDELEMENTS(SYMBOLREC *var) {
    // Without stored bounds the variable counts as one element without displacement.
    if( var->var.dimensions <= 0 || !var->var.dimtb ) {
        var->var.diff = 0;
        var->var.elements = 1;
        return;
    }
    SYMBRECALCARRAYDIFF(var);
    var->var.elements = SYMBCALCARRAYELEMENTS(var);
}

void SYMBSETARRAYDIMTB(SYMBOLREC *var, int dimensions, const ARRAYDIM *dimtb) {
    var->var.dimensions = dimensions;
    var->var.dimtb = nullptr;
    if( dimensions > 0 ) {
        // The bounds are copied, so the caller may pass a table from its own stack, as
        // SYMBADDARRAYDESCRIPTORTYPE does. The length of the variable must be set already.
        var->var.dimtb = static_cast<ARRAYDIM *>(SYMBTAKEMEMORY(size_t(dimensions) * sizeof(ARRAYDIM)));
        memcpy(var->var.dimtb, dimtb, dimensions * sizeof(ARRAYDIM));
    }
    SYMBRECALCARRAYDIFFANDELEMENTS(var);
}

void SYMBSETFIXEDSIZEARRAYDIMENSIONELEMENTS(SYMBOLREC *var, int dimension, int64_t elements) {
    ARRAYDIM &dim = var->var.dimtb[dimension];
    // The lower bound stays: 5 elements from 0 give an upper bound of 4. The array must have its
    // table of bounds, and the values derived from them are stale until the next line.
    dim.upper = dim.lower + elements - 1;
    SYMBRECALCARRAYDIFFANDELEMENTS(var);
}

bool SYMBARRAYHASUNKNOWNBOUNDS(const SYMBOLREC *var) {
    // Only fixed arrays can have open bounds; for the others they are a matter of run time.
    if( (var->attrib & (ATTR_DYNAMIC | ATTR_PARAMBYDESC)) || !var->var.dimtb ) return false;
    for( int i = 0; i < var->var.dimensions; i++ )
        if( var->var.dimtb[i].upper == DIM_UNKNOWN ) return true;
    return false;
}

void SYMBCHECKDYNAMICARRAYDIMENSIONS(SYMBOLREC *var, int dimensions) {
    // A count of -1 on either side means not stated and fits any number.
    if( dimensions != -1 && var->var.dimensions != -1 && dimensions != var->var.dimensions )
        ERRPOSTLINE(ERR_WRONG_NUMBER_OF_DIMENSIONS, var->name);
}

bool SYMBCHECKARRAYSIZE(int dimensions, const ARRAYDIM *dimtb, int64_t length, bool onstack) {
    uint64_t elements = 1;
    for( int i = 0; i < dimensions; i++ ) {
        const uint64_t count = uint64_t(SYMBDIMELEMENTS(dimtb[i]));
        // Testing each count before the multiplication keeps both factors below 2^31, so the
        // product stays below 2^62 and can't wrap. Bounds that would give a negative count turn
        // into a huge unsigned one and are refused.
        if( count >= SIZELIMIT ) return false;
        elements *= count;
        if( elements >= SIZELIMIT ) return false;
    }
    const uint64_t bytes = elements * uint64_t(length);
    // The product may have wrapped for a huge length, which is why the length is tested as well. A
    // negative length fails here too.
    if( uint64_t(length) >= SIZELIMIT || bytes >= SIZELIMIT ) return false;
    // Only a warning: the array is still accepted.
    if( onstack && bytes > uint64_t(COREOPTIONGET(OPT_STACK_SIZE)) )
        ERRWARNHERE(WARN_ARRAY_TOO_LARGE_FOR_STACK, {}, ERRFORM_COMMA);
    return true;
}

// ---- questions

SYMBOLREC *SYMBSTORAGEOF(SYMBOLREC *sym) {
    // A dynamic array has no storage under its own symbol, so its descriptor is used. Any other
    // symbol comes back unchanged.
    return sym->kind == SYMB_VAR && (sym->attrib & ATTR_DYNAMIC) && sym->var.desc ? sym->var.desc : sym;
}

int64_t SYMBGETREALSIZE(const SYMBOLREC *var) {
    // A reference takes up a pointer, whatever the size of what it refers to.
    return (var->attrib & ATTR_REF ? env.pointersize : var->length) * var->var.elements;
}

int64_t SYMBGETCHARACTERS(const SYMBOLREC *var) {
    // Here the variable holds an address, so its length says nothing about the characters stored.
    if( var->attrib & (ATTR_REF | ATTR_PARAMBYREF | ATTR_PARAMBYDESC) ) return 0;
    switch( DTYPEPLAIN(var->type) ) {
    case DT_ZSTRING: case DT_FIXSTR: return var->length;
    // Bytes into characters: 20 bytes at 2 each are 10, the place for the terminator included.
    case DT_WSTRING: return var->length / DTYPETB[env.wchartype].size;
    default: return 0;
    }
}

FULLTYPE SYMBGETREALTYPE(const SYMBOLREC *var) {
    const FULLTYPE declared = { var->type, var->subtype };
    // Parameters come first because their passing mode decides what the variable holds. The type
    // of the descriptor is needed only for the second case.
    if( var->attrib & ATTR_PARAMBYREF ) return SYMBMODEPASSEDTYPE(declared, PARAMMODE_BYREF);
    if( var->attrib & ATTR_PARAMBYDESC ) return SYMBMODEPASSEDTYPE(declared, PARAMMODE_BYDESC, var->var.desctype);
    if( var->attrib & ATTR_PARAMBYVAL ) return SYMBMODEPASSEDTYPE(declared, PARAMMODE_BYVAL);
    // References and imported variables are reached through an address, hence one more pointer
    // level.
    if( var->attrib & (ATTR_REF | ATTR_IMPORT) ) return { DTYPEADDPTR(var->type), var->subtype };
    return declared;
}

bool SYMBISCONSTRUCTEDHERE(const SYMBOLREC *var) {
    // Each of these is set up elsewhere, lives beyond its block or belongs to somebody else, so
    // the declaring block must neither construct nor destroy it.
    return !(var->attrib & (ATTR_SHARED | ATTR_STATIC | ATTR_COMMON | ATTR_TEMP | ATTR_PARAMVAR | ATTR_FUNCRESULT
                            | ATTR_REF));
}

static bool isstringvar(const SYMBOLREC *var) {
    const DTYPE type = DTYPEPLAIN(var->type);
    // A wide string of variable length is a pointer by type, and only the flag tells it from an
    // ordinary WSTRING PTR.
    return type == DT_STRING || (type == DT_WSTRINGPTR && (var->stats & STAT_WSTRING));
}

bool SYMBGETVARHASCTOR(const SYMBOLREC *var) {
    // Any array counts, whatever its elements are. SYMBGETVARHASDTOR differs: there a fixed array
    // counts only through the type of its elements.
    return SYMBISCONSTRUCTEDHERE(var) && (isstringvar(var) || var->var.dimensions != 0 || SYMBHASCTOR(var));
}

bool SYMBGETVARHASDTOR(const SYMBOLREC *var) {
    if( !SYMBISCONSTRUCTEDHERE(var) ) return false;
    // A dynamic array has memory to give back even when its elements need no destructor.
    if( isstringvar(var) || (var->var.dimensions != 0 && (var->attrib & ATTR_DYNAMIC)) ) return true;
    return SYMBHASDTOR(var);
}

bool SYMBVARCHECKACCESS(const SYMBOLREC *var) {
    if( HINMODULECODE() ) return true;
    // Inside a procedure a local is reachable unless it has scope 0, and any other variable has to
    // be SHARED.
    return var->attrib & ATTR_LOCAL ? var->scope != 0 : (var->attrib & ATTR_SHARED) != 0;
}
