// The fields of a TYPE or UNION: their names, bounds, widths, types and initial values.

#include "parser/declarations/field.h"

#include "ast/init.h"
#include "ast/var.h"
#include "core/env.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "parser/declarations/bounds.h"
#include "parser/declarations/init.h"
#include "parser/declarations/type.h"
#include "parser/declarations/udt.h"
#include "parser/expressions/atom.h"
#include "parser/notes.h"
#include "parser/recovery.h"
#include "parser/statements/assign.h"
#include "symbols/access.h"
#include "symbols/linker-name.h"
#include "symbols/lookup.h"
#include "symbols/member.h"
#include "symbols/struct.h"
#include "symbols/var.h"

namespace {
// What is known of a field before its symbol exists: the readers fill it in, checkfield corrects
// it, and addfield makes the symbol from it. attribs and isredim must stay the first two members,
// because the braces that create a FIELDSPEC set them by position.
struct FIELDSPEC {
    unsigned    attribs;
    bool        isredim;
    std::string name{};
    TYPESPEC    type{};
    int         dimensions = 0;  // -1: not known yet
    ARRAYDIM    dimtb[MAXDIMS]{};
    // Null unless a dynamic array has written bounds. addfield hands the tree to readinit or
    // deletes it, so it must not be used after that.
    ASTNODEREC *bounds = nullptr;  // of a dynamic array, evaluated for each object
    int         bits = 0;
};
}

// ---- the name

static std::string readname(SYMBOLREC *udt) {
    if( !LEXATWORD() ) {
        ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
        return SYMBMAKELABELNAME();
    }
    if( LEXTOKEN().suffix ) ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
    if( LEXTOKEN().dotpos ) ERRPOSTTOKEN(ERR_IDENTIFIER_CANNOT_INCLUDE_PERIODS);
    // A keyword is refused as a name only in a type with STAT_CANTDUP; any other type notes that
    // it has such a field. The name is used in both cases.
    if( LEXTOKENCLASS() == TKCLASS_KEYWORD ) {
        if( udt->stats & STAT_CANTDUP ) ERRPOSTTOKEN(ERR_FIELD_NAMED_AS_KEYWORD);
        else udt->udt.options |= UDTOPT_HASKWDFIELD;
    }
    return LEXTAKETEXT();
}

// ---- bounds and width

static void keepbounds(FIELDSPEC &field, const BOUNDTABLE &table) {
    for( int i = 0; i < field.dimensions; i++ ) {
        // Lower and upper bound are stored in turn, dimension by dimension: (0 TO 3, 1 TO n) gives
        // 0, 3, 1, n.
        ASTTYPEINIPUTASSIGN(field.bounds, table.dim[i].lower, nullptr, DT_INTEGER);
        ASTTYPEINIPUTASSIGN(field.bounds, table.dim[i].upper, nullptr, DT_INTEGER);
    }
}

static void readbounds(FIELDSPEC &field) {
    BOUNDTABLE table{};
    bool hasbounds;
    // The tree is opened before it is known whether it will be needed. It is closed on every path
    // below, and then kept only for a dynamic array with bounds.
    field.bounds = ASTOPENTYPEINI(DT_INTEGER, nullptr, false);
    HARRAYDIMS(field.dimensions, hasbounds, table);
    if( hasbounds ) {
        HARRAYNOELLIPSIS(field.dimensions, table, ERR_ELLIPSIS_BOUND_FOR_ARRAY_FIELD);
        HARRAYBOUNDSEVAL(field.attribs, field.dimensions, table, field.dimtb);
        if( field.attribs & ATTR_DYNAMIC ) keepbounds(field, table);
    } else {
        // Dimensions without bounds can only belong to a dynamic array.
        field.attribs |= ATTR_DYNAMIC;
    }
    ASTCLOSETYPEINI(field.bounds, true);
    if( !hasbounds || !(field.attribs & ATTR_DYNAMIC) ) {
        ASTTYPEINIDELETE(field.bounds);
        field.bounds = nullptr;
    }
    HEXPECTRPAREN();
}

static void readwidth(FIELDSPEC &field) {
    // A colon also separates statements, so it introduces a width only if a number follows.
    if( LEXTOKENID() != TK_STMTSEP || LEXAHEADCLASS() != TKCLASS_NUMBER ) return;
    LEXADVANCE();
    field.bits = int(HCONSTINTOF(CNUMBERTOKEN(), DT_LONG));
    // "a : 3" gives a width of 3. A width of 0, or one on an array, is an error and is dropped; a
    // dimension count of -1 is an array here too.
    if( field.bits >= 1 && !field.dimensions ) return;
    ERRPOSTTOKEN(ERR_SYNTAX_ERROR, true);
    field.bits = 0;
}

static void readshape(FIELDSPEC &field) {
    if( LEXACCEPTTOKEN('(') ) {
        if( !LEXACCEPTTOKEN(')') ) {
            readbounds(field);
        } else {
            field.dimensions = -1;
            field.attribs |= ATTR_DYNAMIC;
        }
    } else if( field.isredim ) {
        ERRPOSTTOKEN(ERR_EXPECTED_ARRAY);
        // The missing parentheses are reported, and the field goes on as an array of unknown
        // dimensions, as if "()" had been written.
        field.dimensions = -1;
    }
    readwidth(field);
}

// ---- the type

static void makeinteger(TYPESPEC &spec) {
    spec.type = DT_INTEGER;
    spec.subtype = nullptr;
    spec.length = SYMBCALCLEN(DT_INTEGER, nullptr);
}

static TYPESPEC readtype() {
    TYPESPEC spec = CDECLTYPE();
    if( SYMBISPARENTNAMESPACE(spec.type, spec.subtype) ) {
        ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
        makeinteger(spec);
    }
    HCHECKABSTRACTUDT(spec.type, spec.subtype);
    return spec;
}

// ---- the initial value

static void setinit(SYMBOLREC *field, ASTNODEREC *tree) {
    // The tree belongs to this function from here on: either the field keeps it or it is freed, so
    // callers must not touch it afterwards.
    if( !tree ) return;
    ASTUNCOUNTBITFIELDS(tree);
    if( ASTTREEREFSLOCALVAR(tree, ATTR_TEMP | ATTR_DESCRIPTOR) ) {
        ERRPOSTTOKEN(ERR_LOCAL_SYMBOLS_CANNOT_BE_REFERENCED, true);
        return ASTFREETREE(tree);
    }
    field->var.initree = tree;
}

static void checkdefaultinit(const SYMBOLREC *field) {
    if( !DTYPEISUDT(field->type) ) return;
    SYMBOLREC *udt = field->subtype;
    SYMBOLREC *ctor = SYMBSTRUCTDEFAULTCTOR(udt), *dtor = SYMBSTRUCTDTOR(udt);
    // A type with constructors but no default one cannot be set up without a written value. The
    // default constructor and the destructor must also be accessible from the place of this field.
    if( !ctor && SYMBSTRUCTCTORS(udt) ) HPOSTNODEFAULTCTOR(udt);
    if( ctor && !SYMBCHECKACCESS(ctor) ) ERRPOSTTOKEN(ERR_DEFAULT_CONSTRUCTOR_HAS_NO_PUBLIC_ACCESS);
    if( dtor && !SYMBCHECKACCESS(dtor) ) ERRPOSTTOKEN(ERR_DESTRUCTOR_HAS_NO_PUBLIC_ACCESS);
}

// No field of such a type can need construction.
static bool sharesplace(const SYMBOLREC *udt) { return udt->udt.options & (UDTOPT_ISUNION | UDTOPT_NESTED); }

static void implicitinit(SYMBOLREC *udt, SYMBOLREC *field, ASTNODEREC *bounds) {
    checkdefaultinit(field);
    // Only a dynamic array with written bounds gets further. Its bounds take the place of the
    // initial value, which counts as having one, so the type is marked as well.
    if( !bounds ) return;
    if( sharesplace(udt) ) return ASTTYPEINIDELETE(bounds);  // the array itself was refused already
    udt->udt.options |= UDTOPT_HASINITFIELD;
    HUDTOPENNAMESPACE(udt);
    setinit(field, bounds);
}

static bool mayhaveinit(const SYMBOLREC *udt) {
    if( !CORELANGHAS(LANG_INITIALISER) ) {
        ERRPOSTLANGONLY(LANG_INITIALISER);
        return false;
    }
    if( !sharesplace(udt) ) return true;
    ERRPOSTTOKEN(ERR_CONSTRUCTORS_IN_UNION_OR_NESTED_TYPE);
    return false;
}

static void readinit(SYMBOLREC *udt, SYMBOLREC *field, ASTNODEREC *bounds) {
    if( !HISASSIGNMARK(LEXTOKENID()) ) return implicitinit(udt, field, bounds);
    // A written value takes the place of the bounds tree. It is deleted before the checks below,
    // since several paths return early.
    if( bounds ) ASTTYPEINIDELETE(bounds);
    if( !mayhaveinit(udt) ) return HSKIPTOTOKEN(TK_EOL);
    HSKIPASSIGNMARK();
    udt->udt.options |= UDTOPT_HASINITFIELD;
    // ANY marks the field as not to be initialised, which a DT_STRING field may not be. The type
    // still counts as having an initial value.
    if( LEXACCEPTTOKEN(KW_ANY) ) {
        if( DTYPEPLAIN(field->type) == DT_STRING ) ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
        else field->stats |= STAT_DONTINIT;
        return;
    }
    HUDTOPENNAMESPACE(udt);
    setinit(field, CVARINITVALUE(field, INITOPT_ISDECL));
}

// ---- the field

// A structure cannot hold itself, nor can an inner one hold what it stands in.
static bool isinside(const SYMBOLREC *udt, const SYMBOLREC *type) {
    while( SYMBISSTRUCT(udt) && udt != type ) udt = udt->udt.outer ? udt->udt.outer : SYMBNAMESPACEOF(udt);
    // The climb ends at the type sought or at the first thing that is no structure. For a field of
    // type Outer in a type Inner that stands in Outer, it goes from Inner to Outer and finds it.
    return udt == type;
}

static void checkfield(SYMBOLREC *udt, FIELDSPEC &field) {
    TYPESPEC &type = field.type;
    // Only a fixed array has its size checked here. One that is too big shrinks to a single
    // dimension with default bounds, so that the field can still be created.
    if( field.dimensions > 0 && !(field.attribs & ATTR_DYNAMIC)
        && !SYMBCHECKARRAYSIZE(field.dimensions, field.dimtb, type.length, false) ) {
        ERRPOSTTOKEN(ERR_ARRAY_TOO_BIG);
        field.dimensions = 1;
        field.dimtb[0] = {};
    }
    if( field.bits && !SYMBBITFIELDWIDTHOK(udt, type.type, type.length, field.bits) ) {
        ERRPOSTTOKEN(ERR_INVALID_BITFIELD, true);
        field.bits = 0;
    }
    if( DTYPEISUDT(type.type) && isinside(udt, type.subtype) ) {
        ERRPOSTTOKEN(ERR_RECURSIVE_TYPE_OR_UNION_NOT_ALLOWED);
        makeinteger(type);
    }
    if( field.attribs & ATTR_DYNAMIC && DTYPEISCONST(type.type) ) {
        ERRPOSTTOKEN(ERR_DYNAMIC_ARRAYS_CANNOT_BE_CONST);
        // The field stays a dynamic array and loses only its CONST.
        type.type &= ~unsigned(DT_CONST);
    }
}

static void addfield(SYMBOLREC *udt, FIELDSPEC &spec) {
    checkfield(udt, spec);
    SYMBOLREC *field = SYMBNEWFIELD(udt, { .name = spec.name, .type = spec.type.type, .subtype = spec.type.subtype,
                                           .length = spec.type.length, .dimensions = spec.dimensions,
                                           .dimtb = spec.dimtb, .bits = spec.bits, .attrib = spec.attribs });
    // The initial value is read after the symbol is made, because the value is attached to it. If
    // the name was a duplicate there is no field to take the bounds or the value, so the first are
    // deleted and the second is skipped.
    if( field ) return readinit(udt, field, spec.bounds);
    ERRPOSTLINE(ERR_DUPLICATED_DEFINITION, spec.name);
    if( spec.bounds ) ASTTYPEINIDELETE(spec.bounds);
    if( HISASSIGNMARK(LEXTOKENID()) ) HSKIPSTMT();
}

static void fieldlist(SYMBOLREC *udt, const TYPESPEC &type, unsigned attribs, bool isredim) {
    do {
        // Each name starts afresh from the shared attributes and type. In "AS INTEGER a(), b"
        // readshape makes only a dynamic, and what checkfield corrects in one field does not reach
        // the next.
        FIELDSPEC field{ attribs, isredim };
        field.type = type;
        field.name = readname(udt);
        readshape(field);
        addfield(udt, field);
    } while( HACCEPTCOMMA() );
}

// "integer x": AS is missing.
static bool isattype() {
    const bool istype = HISTYPEWORD(LEXTOKENID()) || SYMBFINDBYCLASS(LEXTOKENCHAIN(), SYMB_STRUCT);
    // The word behind decides: "integer x" lacks its AS, but in "integer AS LONG" the first word
    // is the field's name.
    return istype && (LEXAHEADCLASS() == TKCLASS_IDENTIFIER || LEXAHEADID() == KW_PTR);
}

void HFIELDDECL(SYMBOLREC *udt, unsigned attribs, bool isredim) {
    if( isattype() ) {
        const TYPESPEC type = readtype();
        ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
        return fieldlist(udt, type, attribs, isredim);
    }
    FIELDSPEC field{ attribs, isredim };
    field.name = readname(udt);
    readshape(field);
    // The type is read even if AS is missing, so one error does not cost the field.
    if( !LEXACCEPTTOKEN(KW_AS) ) ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
    field.type = readtype();
    addfield(udt, field);
}

void HFIELDASLIST(SYMBOLREC *udt, unsigned attribs, bool isredim) {
    LEXADVANCE();
    fieldlist(udt, readtype(), attribs, isredim);
}

void HFIELDDIMDECL(SYMBOLREC *udt, unsigned attribs) {
    bool isredim = LEXTOKENID() == KW_REDIM;
    // REDIM makes the array dynamic even with constant bounds, and through isredim readshape also
    // insists on parentheses.
    if( isredim ) attribs |= ATTR_DYNAMIC;
    LEXADVANCE();
    if( LEXTOKENID() == KW_AS ) HFIELDASLIST(udt, attribs, isredim);
    else HFIELDDECL(udt, attribs, isredim);
}
