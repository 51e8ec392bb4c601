/*
 * Describes symbols and types as text and prints such lines for debugging. SYMBDUMPTOSTR strings
 * together the kind, the flags of three words, the name in the form that fits the kind, and the
 * type, which it gets from TYPEDUMPTOSTR; with `expand`, that one calls back for the procedure
 * behind a function type, so the two recurse. A null symbol, an unknown kind or a missing subtype
 * shows up in the text instead of stopping the dump. The functions at the end write to standard
 * output and walk symbol lists, name tables and import chains.
 */
#include "symbols/dump.h"

#include <cstdio>
#include <iterator>

#include "symbols/namespace.h"
#include "symbols/proc.h"
#include "symbols/text.h"

// Indexed by SYMBKIND, so the order has to follow that enum. A new kind without an entry leaves a
// null pointer at the end, which SYMBDUMPTOSTR would try to turn into a string.
const char *const SYMBKINDNAMES[SYMB_KINDCOUNT] = {
    "", "var", "const", "proc", "param", "define", "keyword", "label", "namespace", "enum", "struct", "class", "field",
    "typedef", "fwdref", "scope", "reserved", "nsimport"
};
// The same index, in words for messages; a new kind needs an entry in both tables.
const char *const SYMBKINDREADABLE[SYMB_KINDCOUNT] = {
    "", "variable", "constant", "procedure", "parameter", "#define", "keyword", "label", "namespace", "enum", "type",
    "class", "field", "type alias", "forward reference", "scope", "reserved", "namespace import"
};

// Guards the index into the two tables; kind 0 counts as unknown.
static bool isknown(const SYMBOLREC *sym) { return sym->kind > 0 && sym->kind < SYMB_KINDCOUNT; }

// ---- types

// The kind of symbol that completes a base type, 0 for types that are complete.
static int subtypekind(DTBASE base) {
    switch( base ) {
    case DT_STRUCT:    return SYMB_STRUCT;
    case DT_ENUM:      return SYMB_ENUM;
    case DT_NAMESPACE: return SYMB_NAMESPACE;
    case DT_FUNCTION:  return SYMB_PROC;
    case DT_FWDREF:    return SYMB_FWDREF;
    default:           return 0;
    }
}

// Three types get names of their own here instead of the table's. A base past the table is shown
// as its number, since reading DTYPETB there would run off its end.
static std::string basename(DTBASE base) {
    switch( base ) {
    case DT_STRUCT:  return "struct";
    case DT_WSTRING: return "wchar";
    case DT_FIXSTR:  return "fixstr";
    default:         return base < DT_COUNT ? DTYPETB[base].name : "<invalid dtype " + std::to_string(base) + ">";
    }
}

// DT_ANY in the alias bits means that there is no alias; one without a name here shows its number.
static std::string aliastext(DTBASE alias) {
    switch( alias ) {
    case DT_ANY:                       return "";
    case DT_ZSTRING:                   return " alias \"char\"";
    case DT_INTEGER: case DT_UINTEGER: return " alias \"long\"";
    case DT_VALIST:                    return " alias \"va_list\"";
    default:                           return " alias \"<" + std::to_string(alias) + ">\"";
    }
}

static std::string subtypetext(DTBASE base, const SYMBOLREC *subtype) {
    if( !subtype ) return "";
    if( (base == DT_STRUCT || base == DT_ENUM) && subtype->kind == SYMB_STRUCT ) {
        return " " + HGETNAMESPACEPREFIX(subtype) + std::string(subtype->name);
    }
    if( base == DT_NAMESPACE && subtype->kind == SYMB_NAMESPACE ) {
        return subtype == &symb.globalns ? " <global namespace>" : " " + std::string(subtype->name);
    }
    return "";
}

// Empty when the subtype fits. A struct type without one gives ", NULL", and a plain type that
// carries an enum gives ", enum".
static std::string mismatch(int wantedkind, const SYMBOLREC *subtype) {
    if( !subtype ) return wantedkind ? ", NULL" : "";
    if( subtype->kind == wantedkind ) return "";
    return ", " + (isknown(subtype) && subtype->kind != SYMB_NSIMPORT ? SYMBKINDNAMES[subtype->kind]
                                                                      : std::to_string(subtype->kind));
}

std::string TYPEDUMPTOSTR(DTYPE type, SYMBOLREC *subtype, bool expand) {
    if( DTYPEISNONE(type) ) return "[invalid" + mismatch(0, subtype) + "]";

    const DTBASE base = DTYPEBASE(type);
    unsigned level = DTYPEPTRS(type);
    // Each level has a const bit: bit 0 is the outermost pointer's, and the bit at the pointer
    // count is the base type's. With one pointer and both bits set, a struct reads "[const struct
    // T const ptr]".
    const auto isconst = [type](unsigned at) { return (type & DT_CONST << at) != 0; };

    std::string text = "[";
    if( type & DT_BYREF ) text += "byref ";
    if( isconst(level) ) text += "const ";
    text += basename(base) + aliastext(DTYPEALIAS(type)) + subtypetext(base, subtype);
    while( level-- > 0 ) text += isconst(level) ? " const ptr" : " ptr";
    text += mismatch(subtypekind(base), subtype) + "]";
    // The procedure follows the bracket, as in "[...]{proc ...}"; a missing one reads "{<NULL>}".
    if( expand && base == DT_FUNCTION ) text += "{" + SYMBDUMPTOSTR(subtype, expand) + "}";
    return text;
}

// ---- flags

namespace {
struct FLAGNAME {
    unsigned    bit;
    const char *name;
};
}

// The order here is the order in the text. `attrib`, `pattrib` and `stats` are separate words, but
// their tables have one type, so the compiler does not notice a table used with the wrong word. A
// bit without a row leaves no trace.
static constexpr FLAGNAME attribnames[] = {
    { ATTR_SHARED, "shared" }, { ATTR_STATIC, "static" }, { ATTR_DYNAMIC, "dynamic" }, { ATTR_COMMON, "common" },
    { ATTR_EXTERN, "extern" }, { ATTR_PUBLIC, "public" }, { ATTR_PRIVATE, "private" }, { ATTR_LOCAL, "local" },
    { ATTR_EXPORT, "export" }, { ATTR_IMPORT, "import" }, { ATTR_INSTANCEPARAM, "instanceparam" },
    { ATTR_PARAMBYDESC, "paramvarbydesc" }, { ATTR_PARAMBYVAL, "paramvarbyval" }, { ATTR_PARAMBYREF, "paramvarbyref" },
    { ATTR_LITERAL, "literal" }, { ATTR_CONST, "const" }, { ATTR_TEMP, "temp" }, { ATTR_DESCRIPTOR, "descriptor" },
    { ATTR_FUNCRESULT, "funcresult" }, { ATTR_REF, "ref" }, { ATTR_VIS_PRIVATE, "vis_private" },
    { ATTR_VIS_PROTECTED, "vis_protected" }, { ATTR_SUFFIXED, "suffixed" }
};
static constexpr FLAGNAME pattribnames[] = {
    { PATTR_OVERLOADED, "overloaded" }, { PATTR_METHOD, "method" }, { PATTR_CONSTRUCTOR, "constructor" },
    { PATTR_DESTRUCTOR1, "destructor1" }, { PATTR_DESTRUCTOR0, "destructor0" }, { PATTR_OPERATOR, "operator" },
    { PATTR_PROPERTY, "property" }, { PATTR_RETURNBYREF, "returnbyref" }, { PATTR_STATICLOCALS, "staticlocals" },
    { PATTR_ABSTRACT, "abstract" }, { PATTR_VIRTUAL, "virtual" }, { PATTR_NOTHISCONSTNESS, "nothisconstness" },
    { PATTR_UNWRITTEN, "unwritten" }, { PATTR_ONLYREADS, "onlyreads" }
};
static constexpr FLAGNAME statnames[] = {
    { STAT_ACCESSED, "accessed" }, { STAT_CTORINITED, "ctorinited" }, { STAT_DECLARED, "declared" },
    { STAT_IMPLICIT, "implicit" }, { STAT_RTL, "rtl" }, { STAT_THROWABLE, "throwable" }, { STAT_PARSED, "parsed" },
    { STAT_RTTITABLE, "rttitable" }, { STAT_HASALIAS, "hasalias" }, { STAT_VTABLE, "vtable" },
    { STAT_EXCLPARENT, "exclparent" }, { STAT_DONTINIT, "dontinit" }, { STAT_MAINPROC, "mainproc" },
    { STAT_MODLEVELPROC, "modlevelproc" }, { STAT_FUNCPTR, "funcptr" }, { STAT_JUMPTB, "jumptb" },
    { STAT_GLOBALCTOR, "globalctor" }, { STAT_GLOBALDTOR, "globaldtor" }, { STAT_CANTDUP, "cantdup" },
    { STAT_CANBECLONED, "canbecloned" }, { STAT_ARGV, "argv" }, { STAT_HASRTTI, "hasrtti" },
    { STAT_CANTUNDEF, "cantundef" }, { STAT_PROCEMITTED, "procemitted" }, { STAT_UNIONFIELD, "unionfield" },
    { STAT_WSTRING, "wstring" }, { STAT_EMITTED, "emitted" }, { STAT_BEINGEMITTED, "beingemitted" }
};

// The row count comes from the array's type. Each name brings a space after it, so the symbol's
// name can follow directly.
template<size_t COUNT>
static void appendflags(std::string &text, unsigned word, const FLAGNAME (&names)[COUNT]) {
    for( const FLAGNAME &flag : names ) {
        if( word & flag.bit ) (text += flag.name) += ' ';
    }
}

// ---- symbols

void HDUMPNAME(std::string &text, SYMBOLREC *sym) {
    // Parameters and unnamed symbols get a mark instead of a namespace prefix; an unnamed one
    // reads "<no hash tb><unnamed>".
    if( sym == &symb.globalns ) text += "<global namespace>";
    else if( sym->name.empty() || sym->kind == SYMB_PARAM ) text += "<no hash tb>";
    else text += HGETNAMESPACEPREFIX(sym);
    text += sym->name.empty() ? std::string_view("<unnamed>") : sym->name;
    if( !sym->alias.empty() ) ((text += " alias \"") += sym->alias) += '"';
}

// "(0 to 9, 1 to ...)"
static std::string boundstext(const SYMBOLREC *var) {
    std::string text = "(";
    // Without a bounds table, or with a negative count, the result is "()".
    for( int i = 0; i < var->var.dimensions && var->var.dimtb; i++ ) {
        const ARRAYDIM &dim = var->var.dimtb[i];
        if( i > 0 ) text += ", ";
        text += std::to_string(dim.lower) + " to " + (dim.upper == DIM_UNKNOWN ? "..." : std::to_string(dim.upper));
    }
    return text + ")";
}

static void appendproc(std::string &text, SYMBOLREC *proc, bool expand) {
    // Indexed by `conv`; a value past the list adds nothing.
    static constexpr const char *conventions[] = { "", " stdcall", " stdcallms", " cdecl", " pascal",
                                                   " thiscall", " fastcall" };
    text += SYMBPROCDISPLAYNAME(proc);
    if( proc->proc.conv < std::size(conventions) ) text += conventions[proc->proc.conv];
    if( !expand ) return;
    text += '(';
    for( SYMBOLREC *param = proc->proc.params.head; param; param = param->next ) {
        text += SYMBDUMPTOSTR(param, expand);
        if( param->next ) text += ", ";
    }
    text += ')';
}

static void appendparam(std::string &text, SYMBOLREC *param) {
    static constexpr const char *modes[] = { "", "byval ", "byref ", "bydesc ", "vararg " };
    const PARAMMODE mode = param->param.mode;
    if( mode > 0 && size_t(mode) < std::size(modes) ) text += modes[mode];
    HDUMPNAME(text, param);
    if( mode == PARAMMODE_BYDESC ) text += SYMBANYPARAMSTEXT(param->param.dimensions);
    // The mark says that there is a default value, not which.
    if( param->param.defval ) text += '?';
}

static void appendvar(std::string &text, SYMBOLREC *var) {
    HDUMPNAME(text, var);
    // The bounds of these are set at run time, so the number of dimensions is all there is to
    // show.
    if( var->attrib & (ATTR_DYNAMIC | ATTR_PARAMBYDESC) ) text += SYMBANYPARAMSTEXT(var->var.dimensions);
    else if( var->var.dimensions != 0 ) text += boundstext(var);
}

static std::string typetext(SYMBOLREC *sym, bool expand) {
    if( DTYPEISNONE(sym->type) ) return sym->kind == SYMB_KEYWORD ? "<keyword>" : "<invalid>";
    if( sym->subtype ) return TYPEDUMPTOSTR(sym->type, sym->subtype, expand);
    // A struct, enum or forward reference may have no subtype in its own symbol, which
    // TYPEDUMPTOSTR would report as ", NULL". The type is compared whole, so a pointer or const
    // form goes to the default.
    switch( sym->type ) {
    case DT_ENUM:   return "<enum>";
    case DT_STRUCT: return sym->kind == SYMB_STRUCT && (sym->udt.options & UDTOPT_ISUNION) ? "<union>" : "<struct>";
    case DT_FWDREF: return "<fwdref>";
    default:        return TYPEDUMPTOSTR(sym->type, nullptr, false);
    }
}

static std::string fieldtext(const SYMBOLREC *field) {
    std::string text;
    // 3 bits from bit 5 on read "bitfield : 3 (5..7)"; a field with 0 bits is an ordinary one.
    if( const int bits = field->var.bits ) {
        const int first = field->var.bitpos;
        text = " bitfield : " + std::to_string(bits) + " (" + std::to_string(first) + ".."
               + std::to_string(first + bits - 1) + ")";
    }
    return text + " offset=" + std::to_string(field->offset);
}

std::string SYMBDUMPTOSTR(SYMBOLREC *sym, bool expand) {
    if( !sym ) return "<NULL>";
    std::string text = isknown(sym) ? std::string(SYMBKINDNAMES[sym->kind]) + " "
                                    : "<bad class " + std::to_string(sym->kind) + "> ";
    appendflags(text, sym->attrib, attribnames);
    appendflags(text, sym->pattrib, pattribnames);
    appendflags(text, sym->stats, statnames);

    switch( sym->kind ) {
    // An import is described by the symbol it comes from, whose own text ends with the type, so
    // none is added here.
    case SYMB_NSIMPORT:             return text + "from: " + SYMBDUMPTOSTR(sym->import.source, expand);
    case SYMB_PROC:                 appendproc(text, sym, expand); break;
    case SYMB_PARAM:                appendparam(text, sym); break;
    case SYMB_VAR: case SYMB_FIELD: appendvar(text, sym); break;
    default:                        HDUMPNAME(text, sym); break;
    }
    text += " " + typetext(sym, expand);
    if( sym->kind == SYMB_FIELD ) text += fieldtext(sym);
    return text;
}

std::string SYMBDUMPPRETTYTOSTR(const SYMBOLREC *sym) {
    // An unknown kind leaves just the space and the name.
    std::string text = isknown(sym) ? SYMBKINDREADABLE[sym->kind] : "";
    return (text += ' ') += sym->name;
}

// ---- to standard output

static void line(const std::string &text) { puts(text.c_str()); }

static std::string header(const char *name, const void *address) {
    char text[64];
    // Through %llX rather than %p, whose form differs between C libraries.
    snprintf(text, sizeof text, "%s [%llX]:", name,
             static_cast<unsigned long long>(reinterpret_cast<uintptr_t>(address)));
    return text;
}

void TYPEDUMP(DTYPE type, SYMBOLREC *subtype) { line(TYPEDUMPTOSTR(type, subtype)); }

void SYMBDUMP(SYMBOLREC *sym, bool expand) {
    line(header("symbDump", sym));
    // For null, the header with address 0 is all that is printed.
    if( sym ) line(SYMBDUMPTOSTR(sym, expand));
}

void SYMBDUMPNAMESPACE(SYMBOLREC *ns) {
    line(header("symbDumpNamespace", ns));
    if( !ns ) return;
    if( ns->kind != SYMB_NAMESPACE && ns->kind != SYMB_STRUCT && ns->kind != SYMB_ENUM )
        line("symbDumpNamespace(): not a namespace");
    line(SYMBDUMPTOSTR(ns) + ":");
    // Two views follow: the list in its own order, then the slots of the name table. A symbol that
    // shows up in the first alone is not found by name here.
    for( SYMBOLREC *sym = ns->ns.symtb.head; sym; sym = sym->next ) line("    symtb: " + SYMBDUMPTOSTR(sym));

    const auto &table = ns->ns.hashtb.names;
    // The slots are null for an enum without a table of its own.
    for( uint32_t i = 0; table.slots && i < table.slotcount; i++ ) {
        SYMBOLREC *first = table.slots[i].item;
        if( !first ) continue;
        const std::string prefix = "    hashtb[" + std::to_string(i) + "]: ";
        line(prefix + std::string(first->name) + " = " + SYMBDUMPTOSTR(first));
        // Further symbols of that name, lined up under the first: slot 12 has a prefix of 16
        // characters.
        for( SYMBOLREC *sym = first->hashnext; sym; sym = sym->hashnext )
            line(std::string(prefix.size(), ' ') + "next: " + SYMBDUMPTOSTR(sym));
    }
}

void SYMBDUMPCHAIN(SYMBCHAIN *chain) {
    line(header("symchain", chain));
    // `n` counts the links of the chain; symbols that hang on one link through hashnext get the
    // same number.
    for( int n = 0; chain; chain = chain->next, n++ ) {
        for( SYMBOLREC *sym = chain->sym; sym; sym = sym->hashnext )
            line("   " + std::to_string(n) + "  " + SYMBDUMPTOSTR(sym));
    }
}

// Prints what a name finds in each table, from the tail back, and then among the imports. The name
// is hashed as it comes, so it has to be in the case that the tables use.
void SYMBDUMPLOOKUP(const char *uppername) {
    const std::string_view name = uppername;
    line("symbol: " + std::string(name));
    line("namespace: " + (symb.ns ? SYMBDUMPTOSTR(symb.ns) : "global namespace"));
    for( SYMBHASHTB *table = symb.hashtail; table; table = table->prev ) {
        for( SYMBOLREC *sym = HASHSEARCH(table->names, name, HASHKEYCODE(name)); sym; sym = sym->hashnext )
            line(SYMBDUMPTOSTR(sym));
    }
    SYMBDUMPCHAIN(static_cast<IMPORTNODE *>(HASHFIND(symb.importhash, name)));
}
