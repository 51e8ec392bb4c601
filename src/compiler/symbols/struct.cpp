// Structures: the layout of their fields as C compilers lay them out, bit-fields, anonymous inner
// ones, and the form in which procedures return them.
//
// An anonymous inner structure is only open while it is parsed: at its end its fields move to the one
// around it, but each keeps its parent link, by which the C emitter writes the nesting again.

#include "symbols/struct.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "ast/build.h"
#include "ast/conv.h"
#include "ast/implicit/member.h"
#include "core/env.h"
#include "core/error.h"
#include "symbols/linker-name.h"
#include "symbols/member.h"
#include "symbols/namespace.h"
#include "symbols/nesting.h"
#include "symbols/proc.h"
#include "symbols/type.h"
#include "symbols/typedef.h"
#include "symbols/var.h"

// SYMBCHECKSTRUCTSIZE demands less than this, so the greatest size it lets through is 2^31 - 1,
// which still fits a signed 32-bit integer.
constexpr int64_t MAXSTRUCTSIZE = int64_t(1) << 31;

// Climbs from an anonymous inner structure to the one that holds the nest. Field names are hashed
// there, and UDTOPT_HASPTRFIELD is collected there.
static SYMBOLREC *outermost(SYMBOLREC *udt) {
    while( udt->udt.outer ) udt = udt->udt.outer;
    return udt;
}

static bool isunion(const SYMBOLREC *udt) { return (udt->udt.options & UDTOPT_ISUNION) != 0; }

// ---- making structures

SYMBOLREC *SYMBNEWSTRUCT(const STRUCTDECL &decl) {
    // Without an alias, the name as declared takes its place under any mangling but the default
    // one.
    const std::string_view alias = decl.alias.empty() && symb.mangling != MANGLING_DEFAULT ? decl.name : decl.alias;
    SYMBOLREC *sym = SYMBNEWSYMBOL({ .kind = SYMB_STRUCT, .name = decl.name, .alias = alias, .type = DT_STRUCT,
                                     .attrib = decl.attrib, .options = decl.options | SYMBOPT_HASHED,
                                     .symtb = decl.symtb, .hashtb = decl.hashtb });
    if( !sym ) return nullptr;

    SYMBSTRUCT &udt = sym->udt;
    // Base, first and last field, bitpos and the rest start as zero or null; this has to stand
    // before the assignments below.
    memset(&udt, 0, sizeof udt);
    udt.ns.symtb.owner = sym;
    udt.ns.hashtb.owner = sym;
    udt.outer = decl.outer;
    udt.options = (decl.isunion ? unsigned(UDTOPT_ISUNION) : 0) | (decl.outer ? unsigned(UDTOPT_NESTED) : 0);
    // An inner structure gets no name table of its own, because SYMBNEWFIELD hashes its fields in
    // the outermost one. SYMBDELSTRUCT makes the same distinction.
    if( !decl.outer ) HASHSETUP(udt.ns.hashtb.names);
    // Grows with the fields. It starts at 1, not 0, so that a structure without fields has a valid
    // alignment, too.
    udt.natalign = 1;
    udt.rettype = DT_NONE;
    udt.debugtype = -1;

    const bool packsall = COREOPTIONGET(OPT_LANG) == LANGID_QB && !(env.targetbits & TARGET_ALIGNEDONLY);
    // 0 stands for no limit. The QB dialect packs to 1 when nothing else is asked for, unless the
    // target can only do aligned access.
    udt.align = uint8_t(decl.align == 0 && packsall ? 1 : decl.align);

    // A structure opened this way is on the nesting stack from here on, so SYMBCLOSESTRUCT must be
    // called with pop to take it off.
    if( decl.isderived ) {
        sym->stats |= STAT_CANTDUP;
        SYMBPUSHNESTING(sym, false);
    }
    return sym;
}

// The base becomes an ordinary field. Called before other fields are added, it lies at offset 0,
// so that an object's address is also that of its base part. SYMBBASEDISTANCE climbs by this
// field's subtype.
void SYMBDERIVESTRUCT(SYMBOLREC *udt, SYMBOLREC *base) {
    udt->udt.base = SYMBNEWFIELD(udt, { .name = "base$", .type = DT_STRUCT, .subtype = base });
    SYMBIMPORTNAMESPACE(base, udt);
    if( !(base->stats & STAT_HASRTTI) ) return;
    udt->stats |= STAT_HASRTTI;
    UDTEXTREC *ext = SYMBUDTEXT(udt);
    // The vtable size and the abstracts carry on from those of the base; without RTTI in the base
    // there is nothing to take over.
    ext->vtablesize = SYMBUDTEXT(base)->vtablesize;
    ext->abstracts = base->udt.ext->abstracts;
}

// ---- layout

int SYMBTYPEALIGNMENT(DTYPE type, const SYMBOLREC *subtype) {
    // The natural alignment, before any limit that a structure sets: a pointer's for strings, the
    // greatest among the fields for structures, and the size for other types.
    int align;
    if( DTYPEPLAIN(type) == DT_STRING ) align = env.pointersize;
    else if( DTYPEPLAIN(type) == DT_STRUCT ) align = subtype ? subtype->udt.natalign : 1;
    else align = DTYPEROWOF(type).size;

    // There a DOUBLE or LONGINT takes 8 bytes but may start at any multiple of 4.
    const bool hasdoublewords = CORECPUFAMILY() == FAMILY_X86 && !(env.targetbits & TARGET_WINDOWSTYPES);
    return align == 8 && hasdoublewords ? 4 : align;
}

// The limit can lower an alignment but not raise it: with a limit of 4 a DOUBLE of natural
// alignment 8 gets 4, and a BYTE stays at 1. The result is at least 1, which the masks of the
// callers rely on.
static int cappedalignment(int align, DTYPE type, const SYMBOLREC *subtype) {
    const int natural = std::max(SYMBTYPEALIGNMENT(type, subtype), 1);
    return align ? std::min(natural, align) : natural;
}

// For a value that stands by itself: the limit is the structure's own, not that of one around it.
int SYMBPLACEALIGNMENT(DTYPE type, const SYMBOLREC *subtype) {
    return cappedalignment(DTYPEPLAIN(type) == DT_STRUCT && subtype ? subtype->udt.align : 0, type, subtype);
}

// Bytes to skip before the field; the alignment must be a power of two. Offset 5 with alignment 4:
// 5 & 3 is 1, 4 - 1 is 3, so 3 bytes. Offset 8: 4 - 0 is 4, which the outer mask turns into 0.
static int64_t SYMBFIELDPADDING(int64_t offset, int align, DTYPE type, const SYMBOLREC *subtype) {
    const int a = cappedalignment(align, type, subtype);
    return (a - 1) & (a - (offset & (a - 1)));
}

// Reports the error itself. The callers then leave out the padding and go on, so that the rest of
// the declaration can still be parsed.
static bool SYMBCHECKSTRUCTSIZE(int64_t offset, int64_t length, int64_t padding) {
    if( offset + length + padding < MAXSTRUCTSIZE ) return true;
    ERRPOSTTOKEN(ERR_USER_DEFINED_TYPE_TOO_BIG);
    return false;
}

// The length is in bytes and the width in bits, so a SHORT takes 1 to 16. Units of 64 bits exist
// on 64-bit targets only.
bool SYMBBITFIELDWIDTHOK(const SYMBOLREC *, DTYPE type, int64_t length, int bits) {
    if( bits < 1 || bits > 8 * length ) return false;
    switch( DTYPEPLAIN(type) ) {
    case DT_BOOLEAN: case DT_BYTE: case DT_UBYTE: case DT_SHORT: case DT_USHORT:
    case DT_INTEGER: case DT_UINTEGER: case DT_LONG: case DT_ULONG:
        return true;
    case DT_LONGINT: case DT_ULONGINT:
        return CORETARGET64BIT();
    default:
        return false;
    }
}

// ---- fields

namespace {
// Where a field goes, and what becomes of the structure's own place.
struct FIELDPLACE {
    // May differ from the declared type, since a bit-field takes over the type of its unit
    DTYPE   type;
    int64_t offset, length;
    // First bit within the unit at the offset
    int     bitpos;
    // False for a bit-field in a unit that is already counted, and for a dynamic array, whose
    // descriptor has taken the space
    bool    advances;  // the next field comes behind it
};
}

static DTYPE integeroflength(int64_t length, bool issigned) {
    switch( length ) {
    case 1: return issigned ? DT_BYTE : DT_UBYTE;
    case 2: return issigned ? DT_SHORT : DT_USHORT;
    case 4: return issigned ? DT_LONG : DT_ULONG;
    default: return issigned ? DT_LONGINT : DT_ULONGINT;
    }
}

// A bit-field joins the unit of the one before it when there is room.
static bool sharesunit(SYMBOLREC *udt, int bits, FIELDPLACE &place) {
    // Zero after a field that is no bit-field. In a union it stays zero, because growstruct
    // returns before setting it, and so each bit-field there starts a unit of its own.
    if( udt->udt.bitpos == 0 ) return false;
    const SYMBOLREC *unit = udt->udt.lastfield;
    // A LONG unit with 20 bits taken has room for 12 more, as 20 + 12 is 32, but not for 13.
    if( !unit || udt->udt.bitpos + bits > 8 * unit->length ) return false;
    place.offset = unit->offset;
    // A boolean stays one in any unit, and a number does not become one.
    if( place.length != unit->length && DTYPEPLAIN(place.type) != DT_BOOLEAN ) {
        const bool isboolunit = DTYPEBASE(unit->type) == DT_BOOLEAN;
        place.type = DTYPESETPLAIN(place.type, isboolunit ? integeroflength(unit->length, false) : DTYPEBASE(unit->type));
    }
    place.length = unit->length;
    place.bitpos = udt->udt.bitpos;
    // The offset of the structure is already behind this unit; growstruct just moves bitpos on.
    place.advances = false;
    return true;
}

// A new unit inside the padding that the declared type would need. More than two bytes are not used alone: the unit
// then is the whole aligned word around them, whose first bits belong to the fields before.
static void placeinpadding(int align, int64_t padding, FIELDPLACE &place) {
    // Read before the type is replaced, so that the narrower or wider unit keeps the sign of the
    // declared type.
    const bool issigned = DTYPEROWOF(place.type).issigned;
    // A SHORT and then a LONG bit-field of 10 bits: offset 2, padding 2, so the unit becomes a
    // SHORT at offset 2.
    if( padding <= 2 ) {
        place.length = padding;
    } else {
        // A BYTE and then a LONG bit-field of 8 bits: offset 1, padding 3. The start is 1 & ~3, or
        // 0, and bitpos is 8, which leaves the BYTE's bits alone.
        const int64_t start = place.offset & ~int64_t(align - 1);
        place.bitpos = int(8 * (place.offset - start));
        place.offset = start;
        place.length = align;
    }
    place.type = DTYPESETPLAIN(place.type, integeroflength(place.length, issigned));
}

// Moves the place to where the field may start. In a union the offset stays 0, so no padding
// arises and all fields lie on top of each other.
static void placefield(SYMBOLREC *udt, SYMBOLREC *subtype, int bits, FIELDPLACE &place) {
    const int align = cappedalignment(udt->udt.align, place.type, subtype);
    int64_t padding = SYMBFIELDPADDING(place.offset, udt->udt.align, place.type, subtype);
    // The bits must fit the padding as a whole. With OPT_MS_BITFIELDS the padding is left empty
    // and a unit of the declared type follows.
    if( bits > 0 && padding > 0 && bits <= 8 * padding && !COREOPTIONGET(OPT_MS_BITFIELDS) ) {
        placeinpadding(align, padding, place);
        // The place is final now; adding the padding again would move the unit off its bytes.
        padding = 0;
    }
    if( SYMBCHECKSTRUCTSIZE(place.offset, place.length, padding) ) place.offset += padding;
    // Taken from the type of the unit, which may have become smaller, and without the structure's
    // limit: that is applied where the alignment is used.
    udt->udt.natalign = std::max(udt->udt.natalign, SYMBTYPEALIGNMENT(place.type, subtype));
}

// Fields that need construction or destruction cannot share their place with others.
static void addneeds(SYMBOLREC *udt, unsigned needs, ERRMSGNUM error) {
    if( udt->udt.options & (UDTOPT_ISUNION | UDTOPT_NESTED) ) ERRPOSTTOKEN(error);
    else udt->udt.options |= needs;
}

// Pointers are noted at the outermost structure at once, because SYMBMERGEINNERSTRUCT hands on no
// option but UDTOPT_HASBITFIELD.
static void noteneeds(SYMBOLREC *udt, const SYMBOLREC *field) {
    constexpr unsigned all = UDTOPT_HASCTORFIELD | UDTOPT_HASDTORFIELD | UDTOPT_HASPTRFIELD;
    SYMBOLREC *root = outermost(udt);
    if( DTYPEISPTR(field->type) ) root->udt.options |= UDTOPT_HASPTRFIELD;

    // Comes before the test for strings, so that a dynamic array of strings in a union gets one
    // message for the array and not another for its elements.
    if( field->attrib & ATTR_DYNAMIC ) {
        addneeds(udt, all, ERR_DYNAMIC_ARRAYS_IN_UNION_OR_NESTED_TYPE);
    } else if( DTYPEPLAIN(field->type) == DT_STRING ) {
        addneeds(udt, all, ERR_VAR_LEN_STRINGS_IN_UNION_OR_NESTED_TYPE);
    } else if( DTYPEPLAIN(field->type) == DT_STRUCT ) {
        root->udt.options |= field->subtype->udt.options & UDTOPT_HASPTRFIELD;
        if( SYMBDTYPEHASCTOR(field->type, field->subtype) )
            addneeds(udt, UDTOPT_HASCTORFIELD, ERR_CONSTRUCTORS_IN_UNION_OR_NESTED_TYPE);
        if( SYMBDTYPEHASDTOR(field->type, field->subtype) )
            addneeds(udt, UDTOPT_HASDTORFIELD, ERR_DESTRUCTORS_IN_UNION_OR_NESTED_TYPE);
    }
}

// A dynamic array is its descriptor; the array itself only lends it a name.
static SYMBOLREC *newdescriptor(SYMBOLREC *udt, const FIELDDECL &array) {
    // The descriptor is a field with the same name as the array, but SYMBNEWFIELD leaves it out of
    // the hash table, so that a lookup finds the array.
    SYMBOLREC *desctype = SYMBADDARRAYDESCRIPTORTYPE(array.dimensions, array.type, array.subtype);
    return SYMBNEWFIELD(udt, { .name = array.name, .type = DT_STRUCT, .subtype = desctype, .attrib = ATTR_DESCRIPTOR });
}

// The first field is set once, the last one moves on. SYMBSTRUCTNEXTFIELD ends its walk at the
// last one, so it must be right after each addition.
static void addfields(SYMBOLREC *udt, SYMBOLREC *first, SYMBOLREC *last) {
    if( !udt->udt.firstfield ) udt->udt.firstfield = first;
    udt->udt.lastfield = last;
}

static void describearray(SYMBOLREC *array, SYMBOLREC *desc) {
    array->var.desc = desc;
    array->var.desctype = desc->subtype;
    desc->var.array = array;
    // The initial value is made from both symbols, so the array has to exist already, with its
    // dimensions set.
    desc->var.initree = ASTARRAYDESCINI(desc, array);
}

// Moves the structure's end behind the field, counting all elements of an array. A union is as
// long as its longest field, and its offset stays 0.
static void growstruct(SYMBOLREC *udt, SYMBOLREC *field, const FIELDPLACE &place) {
    const int64_t end = place.offset + SYMBGETREALSIZE(field);
    if( isunion(udt) ) {
        field->stats |= STAT_UNIONFIELD;
        if( place.advances ) udt->length = std::max(udt->length, end);
        return;
    }
    if( place.advances ) udt->length = udt->offset = end;
    // Any other field sets this to 0 and so closes the unit: a later bit-field cannot go back to
    // it.
    udt->udt.bitpos = uint8_t(field->var.bits > 0 ? place.bitpos + field->var.bits : 0);
}

// The place is chosen before the symbol is made, because it can change the type and length of a
// bit-field. For a dynamic array the function first calls itself for the descriptor, and the array
// then shares that one's offset. Null when the descriptor or the field itself is refused.
SYMBOLREC *SYMBNEWFIELD(SYMBOLREC *udt, const FIELDDECL &decl) {
    const int64_t length = decl.length > 0 ? decl.length : SYMBCALCLEN(decl.type, decl.subtype);
    SYMBOLREC    *desc   = nullptr;
    if( decl.attrib & ATTR_DYNAMIC ) {
        desc = newdescriptor(udt, decl);
        if( !desc ) return nullptr;
    }

    FIELDPLACE place = { decl.type, desc ? desc->offset : udt->offset, length, 0, !desc };
    if( decl.bits > 0 ) udt->udt.options |= UDTOPT_HASBITFIELD;
    // A bit-field first tries the unit before it; when that has no room, it is placed like any
    // other field, at bit 0 unless it goes into padding.
    if( !desc && !(decl.bits > 0 && sharesunit(udt, decl.bits, place)) ) {
        udt->udt.bitpos = 0;
        placefield(udt, decl.subtype, decl.bits, place);
    }

    // The field is listed in its own structure but hashed in the outermost one: so the names of
    // anonymous inner structures are found like direct members.
    SYMBOLREC *root = outermost(udt);
    const unsigned options = decl.attrib & ATTR_DESCRIPTOR ? 0u : unsigned(SYMBOPT_HASHED);
    SYMBOLREC *field = SYMBNEWSYMBOL({ .kind = SYMB_FIELD, .name = decl.name, .type = place.type,
                                       .subtype = decl.subtype, .attrib = decl.attrib | (udt->attrib & ATTR_LOCAL),
                                       .options = options, .symtb = &udt->udt.ns.symtb,
                                       .hashtb = &root->udt.ns.hashtb });
    if( !field ) return nullptr;
    addfields(udt, field, field);

    // The length of the whole unit for a bit-field, not of its bits.
    field->length = place.length;
    field->offset = place.offset;
    SYMBVARINITFIELDS(field);
    SYMBVARINITARRAYDIMENSIONS(field, decl.dimensions, decl.dimtb);
    if( desc ) describearray(field, desc);
    field->var.bitpos = uint8_t(place.bitpos);
    field->var.bits = uint8_t(decl.bits);
    noteneeds(udt, field);
    growstruct(udt, field, place);
    field->var.parent = udt;
    return field;
}

// Puts the inner structure behind the outer one's fields, or over them in a union. Its members had
// offsets from its own start and get them from the outer one's.
void SYMBMERGEINNERSTRUCT(SYMBOLREC *outer, SYMBOLREC *inner) {
    if( !isunion(outer) ) {
        const int64_t padding = SYMBFIELDPADDING(outer->offset, outer->udt.align, DT_STRUCT, inner);
        if( SYMBCHECKSTRUCTSIZE(outer->offset, inner->length, padding) ) outer->offset += padding;
    }

    SYMBOLTB &from = inner->udt.ns.symtb, &to = outer->udt.ns.symtb;
    for( SYMBOLREC *member = from.head; member; member = member->next ) {
        // SYMBSTRUCTNEXTFIELD reaches the last field through the owner of this table; with the old
        // table it would stop at the end of the inner structure.
        member->symtb = &to;
        if( isunion(outer) ) member->stats |= STAT_UNIONFIELD;
        else member->offset += outer->offset;
    }
    if( from.head ) {
        // The whole list is hooked on at the tail. The inner table is left empty, so that these
        // members are not deleted with it.
        from.head->prev = to.tail;
        (to.tail ? to.tail->next : to.head) = from.head;
        to.tail = from.tail;
        from.head = from.tail = nullptr;
        to.kinds |= from.kinds;
    }
    if( inner->udt.firstfield ) addfields(outer, inner->udt.firstfield, inner->udt.lastfield);

    if( isunion(outer) ) {
        outer->offset = 0;
        outer->length = std::max(outer->length, inner->length);
    } else {
        outer->length = outer->offset += inner->length;
    }
    outer->udt.natalign = std::max(outer->udt.natalign, inner->udt.natalign);
    // A bit-field that follows must not join: lastfield now is one of the inner structure, and a
    // bitpos left from before would be counted in the wrong unit.
    outer->udt.bitpos = 0;
    outer->udt.options |= inner->udt.options & UDTOPT_HASBITFIELD;
    inner->udt.outer = outer;
}

// ---- how a value is returned

constexpr DTYPE RETURN_HIDDENPTR = DTYPEPTRTO(DT_STRUCT);

// The type of a structure's only scalar, also when that stands in nested ones; else DT_NONE.
static DTYPE onlyscalar(const SYMBOLREC *udt) {
    // A DOUBLE in a structure in another structure gives DT_DOUBLE; two SINGLE fields, an array or
    // a union's field give DT_NONE.
    const SYMBOLREC *field = SYMBSTRUCTFIRSTFIELD(udt);
    if( !field || SYMBSTRUCTNEXTFIELD(field) || field->var.elements != 1 || isunion(field->var.parent) ) return DT_NONE;
    return DTYPEPLAIN(field->type) == DT_STRUCT ? onlyscalar(field->subtype) : DTYPEPLAIN(field->type);
}

bool SYMBSTRUCTISREAL(const SYMBOLREC *udt) {
    const DTYPE type = onlyscalar(udt);
    return type == DT_SINGLE || type == DT_DOUBLE;
}

// On 32 bits gcc returns a structure in registers only when each of its fields would fit one, too.
static bool fitsregister(int64_t bytes) { return bytes == 1 || bytes == 2 || bytes == 4 || bytes == 8; }

// Arrays count as a whole: three BYTE elements are 3 bytes and fit none, even when padding makes
// the structure 4 bytes long.
static bool fieldsfitregisters(const SYMBOLREC *udt) {
    for( const SYMBOLREC *field = SYMBSTRUCTFIRSTFIELD(udt); field; field = SYMBSTRUCTNEXTFIELD(field) ) {
        if( !fitsregister(field->length * field->var.elements) ) return false;
        // The fields of anonymous structures were moved to this one, but their parent links still
        // lead through these blocks, whose lengths must fit, too.
        for( const SYMBOLREC *block = field->var.parent; block != udt; block = block->udt.outer )
            if( !fitsregister(block->length) ) return false;
        if( DTYPEPLAIN(field->type) == DT_STRUCT && !fieldsfitregisters(field->subtype) ) return false;
    }
    return true;
}

// Windows on 64 bits goes by the padded length alone. Elsewhere the length without the padding at
// the end decides, which SYMBCLOSESTRUCT must have set by then.
static DTYPE returntypebylength(const SYMBOLREC *udt) {
    if( (env.targetbits & TARGET_WINDOWSTYPES) && CORETARGET64BIT() ) {
        switch( udt->length ) {
        case 1: return DT_BYTE;
        case 2: return DT_SHORT;
        case 4: return DT_LONG;
        case 8: return DT_LONGINT;
        default: return RETURN_HIDDENPTR;
        }
    }

    if( !fieldsfitregisters(udt) ) return RETURN_HIDDENPTR;
    const SYMBOLREC *first = SYMBSTRUCTFIRSTFIELD(udt);
    const int64_t firstlength = first ? first->length : 0;
    switch( udt->udt.unpadded ) {
    case 1: return DT_BYTE;
    case 2: return DT_SHORT;
    // A SHORT and a BYTE: 3 bytes, padded to 4, travel as a LONG. Packed they stay 3 bytes long,
    // and the hidden address is used.
    case 3: return firstlength == 2 && udt->length >= 4 ? DTYPE(DT_LONG) : RETURN_HIDDENPTR;
    case 4: return onlyscalar(udt) == DT_SINGLE ? DT_SINGLE : DT_LONG;
    // A LONG and a BYTE: 5 bytes, padded to 8, travel as a LONGINT. Three SHORT fields make 6
    // without padding, so they need the hidden address.
    case 5: case 6: case 7: return firstlength <= 4 && udt->length >= 8 ? DTYPE(DT_LONGINT) : RETURN_HIDDENPTR;
    case 8: return onlyscalar(udt) == DT_DOUBLE ? DT_DOUBLE : DT_LONGINT;
    default: return RETURN_HIDDENPTR;
    }
}

// Is the structure's limit smaller than the unit? A LONG unit under a limit of 2 is packed; a
// limit of 0 is none, and so never packs.
bool SYMBBITSAREPACKED(const SYMBOLREC *field) {
    const int limit = field->var.parent->udt.align;
    return limit > 0 && limit < field->length;
}

// Does the field cover a 16, 32 or 64-bit number at a multiple of its own width? 16 bits at bit 16
// do, at bit 8 they do not; 8 bits or fewer never count.
bool SYMBBITSAREWHOLE(const SYMBOLREC *field) {
    const int     bits = field->var.bits;
    const int64_t start = SYMBSTRUCTFIRSTFIELD(field->var.parent)->offset;  // an inner structure is one by itself
    return bits > 8 && std::has_single_bit(unsigned(bits))
           && (8 * (field->offset - start) + field->var.bitpos) % bits == 0;
}

// Other bits may lie anywhere, but in a union C takes each field for a number that has room for it.
static int bitsalignment(const SYMBOLREC *field) {
    if( !SYMBBITSAREWHOLE(field) && !isunion(field->var.parent) ) return 1;
    // A width of 12 is rounded up to 16 bits, so 2 bytes; one of 3 gives 4 / 8, or 0, which is
    // raised to 1.
    return std::max(int(std::bit_ceil(unsigned(field->var.bits))) / 8, 1);
}

// Or else C passes the structure in memory. Of an array it looks at the first element only.
static bool isaligned(const SYMBOLREC *udt, int64_t base) {
    // Compares with the natural alignment, not the limited one: a LONG packed behind a BYTE lies
    // at offset 1 and makes the answer false. The base is where a nested structure starts in the
    // outermost one.
    for( const SYMBOLREC *field = SYMBSTRUCTFIRSTFIELD(udt); field; field = SYMBSTRUCTNEXTFIELD(field) ) {
        const int64_t start = base + field->offset + field->var.bitpos / 8;
        if( DTYPEPLAIN(field->type) == DT_STRUCT ) {
            if( !isaligned(field->subtype, start) ) return false;
            continue;
        }
        const int align = field->var.bits ? bitsalignment(field) : SYMBTYPEALIGNMENT(field->type, field->subtype);
        if( align > 1 && start % align ) return false;
    }
    return true;
}

namespace {
// The order counts: markhalves takes the greater of two, so that integers win over reals, and both
// over padding.
enum HALF : uint8_t { HALF_PADDING, HALF_REALS, HALF_INTEGERS };
}

// What the fields make of the halves that they touch
static void markhalves(const SYMBOLREC *udt, int64_t base, HALF (&halves)[2]) {
    for( const SYMBOLREC *field = SYMBSTRUCTFIRSTFIELD(udt); field; field = SYMBSTRUCTNEXTFIELD(field) ) {
        const DTYPE type = DTYPEPLAIN(field->type);
        int64_t     start = base + field->offset, end = start + field->length * field->var.elements;
        if( type == DT_STRUCT ) {  // of an array gcc looks at the first element only
            // The first element is marked by itself. If it ends within the first 8 bytes but the
            // array goes on, its first half also stands for the second: two elements of 8 bytes
            // from offset 0 mark both halves alike.
            HALF first[2] = {};
            markhalves(field->subtype, start, first);
            halves[0] = std::max(halves[0], first[0]);
            if( end > 8 ) halves[1] = std::max(halves[1], first[start + field->length > 8]);
            continue;
        }
        if( field->var.bits > 0 && !SYMBBITSAREPACKED(field) ) {  // else the C text fills the unit with bits
            // Only the bytes that the bits touch: from bit 4 on, 6 bits give (4 + 6 + 7) / 8, or 2
            // bytes. The end comes first, as the next line moves the start.
            end = start + (field->var.bitpos + field->var.bits + 7) / 8;
            start += field->var.bitpos / 8;
        }
        if( start == end ) continue;
        const HALF content = type == DT_SINGLE || type == DT_DOUBLE ? HALF_REALS : HALF_INTEGERS;
        // A field can touch both halves: an array of three SINGLE elements is 12 bytes long and
        // marks each as reals.
        if( start < 8 ) halves[0] = std::max(halves[0], content);
        if( end > 8 ) halves[1] = std::max(halves[1], content);
    }
}

// On x86_64 by System V, each half of up to 16 bytes travels as an integer when one is in it, else as a real. A second
// one that holds nothing but padding stays behind.
static STRUCTREGS SYMBCLASSIFYSTRUCTREGS(const SYMBOLREC *udt) {
    // A count of 0 means memory. Two LONG fields and a DOUBLE give a LONGINT and a DOUBLE, in two
    // registers.
    if( udt->length > 16 || !isaligned(udt, 0) ) return {};
    HALF halves[2] = {};
    markhalves(udt, 0, halves);
    const auto type = [&](int half) { return halves[half] == HALF_INTEGERS ? DTYPE(DT_LONGINT) : DTYPE(DT_DOUBLE); };
    return { halves[1] == HALF_PADDING ? 1 : 2, { type(0), type(1) } };
}

STRUCTREGS SYMBSTRUCTARGREGS(const SYMBOLREC *udt) {
    if( !CORETARGET64BIT() ) return {};
    // This and the function below call each other, but on opposite conditions, so the calls end.
    if( env.targetbits & TARGET_WINDOWSCALLS ) return SYMBSTRUCTRESULTREGS(udt);
    return SYMBCLASSIFYSTRUCTREGS(udt);
}

STRUCTREGS SYMBSTRUCTRESULTREGS(const SYMBOLREC *udt) {
    if( CORETARGET64BIT() && !(env.targetbits & TARGET_WINDOWSCALLS) ) return SYMBSTRUCTARGREGS(udt);
    if( !(env.targetbits & TARGET_RETURNINREGS) ) return {};
    const DTYPE type = returntypebylength(udt);
    return type == RETURN_HIDDENPTR ? STRUCTREGS() : STRUCTREGS{ 1, { type, DT_NONE } };
}

// The order of the tests matters: what is no plain copy goes through the hidden address, whatever
// registers it would fit, and a back end that returns structures itself needs no registers from
// here.
static DTYPE SYMBSTRUCTRETURNTYPE(const SYMBOLREC *udt) {
    if( !SYMBSTRUCTPLAINCOPY(udt) ) return RETURN_HIDDENPTR;
    if( env.backendbits & BACKEND_RETURNSSTRUCTS ) return DT_STRUCT;

    const STRUCTREGS regs = SYMBSTRUCTRESULTREGS(udt);
    if( regs.count == 0 ) return RETURN_HIDDENPTR;
    // More than 8 bytes take two registers, which no single scalar type can describe.
    if( udt->length > DTYPETB[DT_LONGINT].size ) return DT_STRUCT;
    // Windows on 64 bits: an integer, unless the program asks for the real that it is
    const bool isasked = (env.targetbits & TARGET_WINDOWSCALLS) && (env.targetbits & TARGET_RETURNINFLTS);
    return isasked && SYMBSTRUCTISREAL(udt) ? onlyscalar(udt) : regs.types[0];
}

// ---- closing

void SYMBCLOSESTRUCT(SYMBOLREC *udt, bool pop) {
    if( pop ) SYMBPOPNESTING();

    // Must be kept before the padding is added, since returntypebylength needs both lengths: a
    // LONG and a BYTE give 5 here and 8 below.
    udt->udt.unpadded = udt->length;
    const int64_t padding = SYMBFIELDPADDING(udt->length, udt->udt.align, DT_STRUCT, udt);
    if( SYMBCHECKSTRUCTSIZE(udt->length, 0, padding) ) udt->length += padding;

    IMPLICITMEMBERS members;
    const bool isthiscall = udt->mangling == MANGLING_CPP && COREMETHODSARETHISCALL();
    SYMBDECIDEIMPLICITMEMBERS(udt, isthiscall ? CALLCONV_THISCALL : CALLCONV_CDECL, members);
    // Needs the final length, and is itself needed by the next call, which completes
    // procedure-pointer types that return this structure.
    udt->udt.rettype = SYMBSTRUCTRETURNTYPE(udt);
    SYMBFIXPROCPTRRESULTS(udt);
    ASTBUILDIMPLICITMEMBERS(udt, members);

    if( SYMBPENDINGFWDREFS() ) SYMBRESOLVEFWDREFS(udt);
}

// The fields are laid out anew under a generated name, from their name, type and subtype alone;
// whatever else a field can have takes its default.
SYMBOLREC *SYMBCLONESTRUCT(SYMBOLREC *udt) {
    SYMBOLREC *copy = SYMBNEWSTRUCT({ .name = SYMBMAKELABELNAME(), .alias = udt->alias, .isunion = isunion(udt) });
    if( !copy ) return nullptr;
    for( SYMBOLREC *field = SYMBSTRUCTFIRSTFIELD(udt); field; field = SYMBSTRUCTNEXTFIELD(field) )
        SYMBNEWFIELD(copy, { .name = field->name, .type = field->type, .subtype = field->subtype });
    SYMBCLOSESTRUCT(copy);
    return copy;
}

void SYMBDELSTRUCT(SYMBOLREC *udt) {
    // The table goes before the symbol that contains it.
    SYMBDELNAMESPACETB(udt, !(udt->udt.options & UDTOPT_NESTED));
    SYMBFREESYMBOL(udt);
}

// ---- walking

SYMBOLREC *SYMBFIRSTFIELDFROM(SYMBOLREC *member) {
    while( member && member->kind != SYMB_FIELD ) member = member->next;
    return member;
}

SYMBOLREC *SYMBSTRUCTFIRSTFIELD(const SYMBOLREC *udt) { return udt->udt.firstfield; }

SYMBOLREC *SYMBSTRUCTNEXTFIELD(const SYMBOLREC *field) {
    // Methods and other members can stand between fields and are skipped. The walk ends at
    // lastfield, so members behind it are not searched.
    return field == field->symtb->owner->udt.lastfield ? nullptr : SYMBFIRSTFIELDFROM(field->next);
}

// One step outwards, for fields and for structures alike, so that a loop can start at a field and
// climb on through its blocks.
static SYMBOLREC *holderof(const SYMBOLREC *sym) { return sym->kind == SYMB_FIELD ? sym->var.parent : sym->udt.outer; }

// The innermost structure around both: the outer loop climbs from the inside, so the first match
// is the closest. Null when they share none.
static SYMBOLREC *SYMBCOMMONPARENT(const SYMBOLREC *field, const SYMBOLREC *other) {
    for( SYMBOLREC *a = holderof(field); a; a = holderof(a) )
        for( SYMBOLREC *b = holderof(other); b; b = holderof(b) )
            if( a == b ) return a;
    return nullptr;
}

// Skips the fields that overlay this one. In a union of an inner structure with a and b, and of c,
// followed by d outside: a leads to b, as they meet in the structure; b leads past c, met in the
// union, to d.
SYMBOLREC *SYMBSTRUCTNEXTINITFIELD(const SYMBOLREC *field) {
    SYMBOLREC *next = SYMBSTRUCTNEXTFIELD(field);
    while( next ) {
        const SYMBOLREC *common = SYMBCOMMONPARENT(field, next);
        if( !common || !isunion(common) ) break;
        next = SYMBSTRUCTNEXTFIELD(next);
    }
    return next;
}

// The same type needs its own test, because its distance is 0, like that of an unrelated one.
bool SYMBISOBJECTOF(DTYPE type, const SYMBOLREC *subtype, const SYMBOLREC *udt) {
    return DTYPEPLAIN(type) == DT_STRUCT && (subtype == udt || SYMBBASEDISTANCE(subtype, udt) > 0);
}

// 1 for the direct base, 2 for the base of that one. 0 means that it is no base at all, also for
// the type itself.
int SYMBBASEDISTANCE(const SYMBOLREC *derived, const SYMBOLREC *base) {
    if( !SYMBISSTRUCT(derived) || !base ) return 0;
    int steps = 0;
    for( const SYMBOLREC *udt = derived; udt->udt.base; ) {
        udt = udt->udt.base->subtype;
        steps++;
        if( udt == base ) return steps;
    }
    return 0;
}
