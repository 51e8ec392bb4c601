// Debug records in the stabs format: types and variables.
//
// A type has a number from its first use on. Numbers are written into the records as they come, so a record
// that describes a new type of a field stands before the one of the structure.

#include "backend/x86/debug-types.h"

#include "backend/x86/text.h"
#include "core/env.h"
#include "symbols/enum.h"
#include "symbols/linker-name.h"
#include "symbols/proc.h"
#include "symbols/struct.h"
#include "symbols/var.h"

// Describes types, procedures and variables to a debugger as stabs records, handed to the writer
// that X86DEBUGBEGIN is given. That call also records the base types as numbers 1 to 17, so types
// of the program count on from 18. A variable or procedure asks typetext for its type and gets
// either a known number or a definition that assigns new ones. Structures and enums get a record
// of their own on first use and keep their number in the symbol, which is below zero until then.
// Without a writer, the functions for procedures and variables do nothing.
static struct {
    STABWRITER write;  // null without -g
    int        nexttype;
} debug;

// Puts a new label at the current position and returns its name, so that a record can refer to
// this address.
std::string X86PLACE() {
    const std::string name = SYMBMAKELABELNAME();
    X86LABEL(name);
    return name;
}

// ---- base types

static constexpr std::string_view basetypes[] = {
    "integer:t1=-1", "void:t7=-11", "byte:t2=-6", "ubyte:t3=-5", "char:t4=-2", "short:t5=-3", "ushort:t6=-7",
    "uinteger:t8=-8", "longint:t9=-31", "ulongint:t10=-32", "single:t11=-12", "double:t12=-13",
    "",  // string: its fields depend on the size of pointers
    "fixstr:t14=-2", "pchar:t15=*4;", "boolean:t16=@s8;-16", "va_list:t17=-11",
};
// Behind each type number stand the offset and the width in bits: three fields of 32 bits make 12
// bytes here, three of 64 bits make 24 in the other text.
static constexpr std::string_view string32 = "string:t13=s12data:15,0,32;len:1,32,32;size:1,64,32;;";
static constexpr std::string_view string64 = "string:t13=s12data:*2,0,64;len:1,64,64;size:1,128,64;;";

namespace {
// These have to agree with the numbers written in basetypes, where void is t7 and so NUMBER_VOID
// is 7. A new type in the middle would shift all that follow, in both places.
enum STABTYPENUMBER : uint8_t {
    NUMBER_LONG = 1, NUMBER_BYTE, NUMBER_UBYTE, NUMBER_CHAR, NUMBER_SHORT, NUMBER_USHORT, NUMBER_VOID, NUMBER_ULONG,
    NUMBER_LONGINT, NUMBER_ULONGINT, NUMBER_SINGLE, NUMBER_DOUBLE, NUMBER_STRING, NUMBER_FIXSTR, NUMBER_PCHAR,
    NUMBER_BOOLEAN, NUMBER_VALIST
};
}

static int basetypenumber(DTBASE base) {
    const bool iswide = CORETARGET64BIT();
    switch( base ) {
    case DT_BOOLEAN:                return NUMBER_BOOLEAN;
    case DT_BYTE:                   return NUMBER_BYTE;
    case DT_UBYTE:                  return NUMBER_UBYTE;
    // Only the character is named here. How many there are is told by the array that typetext puts
    // in front.
    case DT_ZSTRING: case DT_FIXSTR: return NUMBER_CHAR;
    case DT_SHORT:                  return NUMBER_SHORT;
    case DT_USHORT:                 return NUMBER_USHORT;
    // A wide character is whatever integer type the target uses for it.
    case DT_WSTRING:                return basetypenumber(DTBASE(env.wchartype));
    case DT_INTEGER: case DT_ENUM:  return iswide ? NUMBER_LONGINT : NUMBER_LONG;
    case DT_UINTEGER:               return iswide ? NUMBER_ULONGINT : NUMBER_ULONG;
    case DT_LONG:                   return NUMBER_LONG;
    case DT_ULONG:                  return NUMBER_ULONG;
    case DT_LONGINT:                return NUMBER_LONGINT;
    case DT_ULONGINT:               return NUMBER_ULONGINT;
    case DT_SINGLE:                 return NUMBER_SINGLE;
    case DT_DOUBLE:                 return NUMBER_DOUBLE;
    case DT_STRING:                 return NUMBER_STRING;
    case DT_VALIST:                 return NUMBER_VALIST;
    default:                        return NUMBER_VOID;
    }
}

void X86DEBUGBEGIN(STABWRITER write) {
    debug = { write, 1 };
    for( const std::string_view type : basetypes ) {
        // The empty entry stands for the string descriptor, whose layout depends on the target.
        write(STAB_LOCAL, !type.empty() ? type : CORETARGET64BIT() ? string64 : string32, 0, "0");
        // The numbers stand in the texts, so only the count of entries matters here: after 17 of
        // them the next free number is 18.
        debug.nexttype++;
    }
}

// Without a writer, later calls for variables and procedures return at once.
void X86DEBUGEND() { debug = {}; }

// ---- types of the program

// "1" for LONG, "18=*1" for the first LONG PTR. Types that it needs are recorded first. Null: no type. Of a procedure
// it is the result's.
static std::string typetext(const SYMBOLREC *sym, int elements);

static std::string numbered(std::string_view definition) {
    // The definition may be left open: for "*" this gives "18=*", and the caller appends the type
    // pointed to.
    return std::to_string(debug.nexttype++).append("=").append(definition);
}

// NAME:Tt18=s16X:1,0,32;Y:19=*18,64,64;;
// `elements`: of its arrays. The table of dimensions in a descriptor is as long as the array has them.
static void describestruct(SYMBOLREC *udt, int elements) {
    // The number is set before the fields are visited, so a field that points to its own structure
    // finds it and does not describe the structure again without end.
    udt->udt.debugtype = debug.nexttype++;  // the fields may need it
    std::string text(SYMBDEBUGINFONAME(udt));
    text += ":Tt" + std::to_string(udt->udt.debugtype) + "=s" + std::to_string(udt->length);
    for( SYMBOLREC *field = SYMBSTRUCTFIRSTFIELD(udt); field; field = SYMBSTRUCTNEXTFIELD(field) ) {
        if( field->attrib & ATTR_DYNAMIC ) continue;
        const int     bits = field->var.bits;
        // In bits: a bitfield of 5 bits at byte 4, bit 3, has offset 4 * 8 + 3 = 35 and width 5.
        // Ordinary fields have their size in bytes times 8.
        const int64_t offset = field->offset * 8 + (bits ? field->var.bitpos : 0);
        // A new structure or enum in this field writes its own record during this call, while the
        // text here is still being put together.
        text.append(field->name).append(":").append(typetext(field, elements));
        text += "," + std::to_string(offset) + "," + std::to_string(bits ? bits : SYMBGETREALSIZE(field) * 8) + ";";
    }
    debug.write(STAB_LOCAL, text + ";", 0, "0");
}

// COLOUR:T19=eRED:0,GREEN:1,;
static void describeenum(SYMBOLREC *type) {
    type->enumer.debugtype = debug.nexttype++;
    std::string text(SYMBDEBUGINFONAME(type));
    text += ":T" + std::to_string(type->enumer.debugtype) + "=e";
    for( const SYMBOLREC *element = SYMBENUMFIRSTCONST(type); element; element = SYMBENUMNEXTCONST(element) )
        text.append(element->name).append(":").append(std::to_string(element->constant.value.i)).append(",");
    debug.write(STAB_LOCAL, text + ";", 0, "0");
}

static std::string arrayfromzero(int64_t elements) {
    // The upper bound is included, so 10 elements run from 0 to 9. The type of the elements has to
    // follow, as with a pointer.
    return numbered("ar1;0;" + std::to_string(elements - 1) + ";");
}

static std::string arraytext(const SYMBOLREC *array, int elements) {
    // A count given by the caller takes the place of the declared bounds.
    if( elements > 0 ) return arrayfromzero(elements);
    std::string text;
    // All dimensions share one number: 0 to 4 by 1 to 3 gives "18=ar1;0;4;ar1;1;3;", and the
    // caller adds the type of the elements.
    for( int i = 0; i < array->var.dimensions; i++ )
        text += "ar1;" + std::to_string(array->var.dimtb[i].lower) + ";" + std::to_string(array->var.dimtb[i].upper)
                + ";";
    return numbered(text);
}

static std::string typetext(const SYMBOLREC *sym, int elements) {
    // A function pointer may come without a prototype, and its result is then void.
    if( !sym ) return std::to_string(NUMBER_VOID);
    std::string text;
    DTYPE       type = DTYPEPLAIN(sym->type);
    SYMBOLREC  *subtype = sym->subtype;
    int         dimensions = 0;
    // What is passed by descriptor is shown as the descriptor's structure, not as the array behind
    // it.
    if( sym->attrib & ATTR_PARAMBYDESC ) {
        type = DT_STRUCT;
        subtype = sym->var.desctype;
        dimensions = sym->var.dimensions;
    } else if( sym->kind == SYMB_VAR || sym->kind == SYMB_FIELD ) {
        if( sym->attrib & ATTR_REF ) type = DTYPEADDPTR(type);
        if( sym->var.dimensions > 0 && sym->var.dimtb ) text = arraytext(sym, elements);
        // A string of fixed length is an array of characters: 20 of them give "18=ar1;0;19;"
        // followed by 4 for char. In an array of such strings this comes behind the outer bounds.
        if( const int64_t characters = SYMBGETCHARACTERS(sym) ) text += arrayfromzero(characters);
        if( sym->kind == SYMB_VAR && (sym->attrib & ATTR_DESCRIPTOR) && sym->var.array )
            dimensions = sym->var.array->var.dimensions;
    }
    // A negative count of dimensions is shown as one, so that the table in the descriptor still
    // has an entry.
    if( dimensions < 0 ) dimensions = 1;
    // One number for each level, from the outside in: a LONG PTR PTR becomes "18=*19=*1".
    for( ; DTYPEISPTR(type); type = DTYPEDROPPTR(type) ) text += numbered("*");

    switch( DTYPEBASE(type) ) {
    case DT_STRUCT:
        // Without a subtype there is nothing to describe, and the base type below has to do: void
        // for a structure, an integer for an enum.
        if( !subtype ) break;
        // The count of dimensions matters only now, when the structure is first described. Later
        // uses just name its number.
        if( subtype->udt.debugtype < 0 ) describestruct(subtype, dimensions);
        return text + std::to_string(subtype->udt.debugtype);
    case DT_ENUM:
        if( !subtype ) break;
        if( subtype->enumer.debugtype < 0 ) describeenum(subtype);
        return text + std::to_string(subtype->enumer.debugtype);
    case DT_FUNCTION:
        // A pointer to a function that returns a double reads "18=*19=f12".
        text += numbered("f");
        return text + typetext(subtype, 0);
    default:
        break;
    }
    return text + std::to_string(basetypenumber(DTYPEBASE(type)));
}

// ---- procedures and variables

void X86DEBUGPROC(SYMBOLREC *proc, std::string_view name) {
    if( !debug.write ) return;
    std::string text(name);
    // F is a procedure that other modules see, f one of this module.
    text += proc->attrib & ATTR_PUBLIC ? ":F" : ":f";
    debug.write(STAB_PROC, text + typetext(proc, 0), X86STABLINE(SYMBPROCEXTRA(proc)->firstline),
                X86QUOTEDNAME(SYMBEMITNAME(proc)));
}

static void describe(STABTYPE kind, std::string_view name, std::string_view form, const SYMBOLREC *var,
                     std::string_view place) {
    std::string text(name);
    // The type is worked out before the record is written, so records of new types come first.
    // Callers have made sure that there is a writer.
    text.append(form).append(typetext(var, 0));
    debug.write(kind, text, 0, place);
}

void X86DEBUGPARAM(const SYMBOLREC *var) {
    if( debug.write )
        describe(STAB_PARAM, var->name, var->attrib & ATTR_PARAMBYVAL ? ":p" : ":v", var, std::to_string(var->offset));
}

void X86DEBUGFRAMEVAR(const SYMBOLREC *var) {
    if( debug.write ) describe(STAB_LOCAL, var->name, ":", var, std::to_string(var->offset));
}

void X86DEBUGSTATICVAR(SYMBOLREC *var, bool isinitialised) {
    if( !debug.write ) return;
    const STABTYPE kind = isinitialised ? STAB_DATA : STAB_BSS;
    if( var->attrib & ATTR_LOCAL ) {
        // Statics of a procedure get V, which ties the name to that procedure, and they are
        // recorded only if used.
        if( var->stats & STAT_ACCESSED ) describe(kind, var->name, ":V", var, X86QUOTEDNAME(SYMBEMITNAME(var)));
        return;
    }
    // G is visible to all modules, S only within this one.
    const char *form = var->attrib & (ATTR_PUBLIC | ATTR_COMMON) ? ":G" : var->attrib & ATTR_STATIC ? ":S" : ":";
    describe(kind, SYMBDEBUGINFONAME(var), form, var, X86QUOTEDNAME(SYMBEMITNAME(var)));
}
