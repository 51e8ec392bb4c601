// Types and declarations of the C emitter.
//
// A type is written when something first needs it, with everything that its layout depends on before it.
// The size of each structure is checked by the C compiler: the symbol table has computed the layout
// already, and both must agree.

#include "backend/c/cgen.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "ast/data.h"
#include "core/env.h"
#include "symbols/linker-name.h"
#include "symbols/proc.h"
#include "symbols/struct.h"
#include "symbols/var.h"

static bool isx86() { return CORECPUFAMILY() == FAMILY_X86; }

namespace {
// Section 0 for the time of a declaration
class DECLSECTION {
    int previous = CGENSETSECTION(CSECTION_DECLS);
public:
    ~DECLSECTION() { CGENRESTORESECTION(previous); }
};
}

// ---- the text of a type

static std::string_view basetypetext(DTBASE base) {
    const bool wide = CORETARGET64BIT();
    switch( base ) {
    case DT_ANY: case DT_FWDREF: return "void";
    case DT_BOOLEAN:  return "boolean";
    case DT_BYTE:     return "int8";
    case DT_UBYTE: case DT_FIXSTR: return "uint8";
    case DT_SHORT:    return "int16";
    case DT_USHORT:   return "uint16";
    case DT_INTEGER:  return wide ? "int64" : "int32";
    case DT_UINTEGER: return wide ? "uint64" : "uint32";
    case DT_LONG:     return "int32";
    case DT_ULONG:    return "uint32";
    case DT_LONGINT:  return "int64";
    case DT_ULONGINT: return "uint64";
    case DT_SINGLE:   return "float";
    case DT_DOUBLE:   return "double";
    case DT_STRING:   return "ZQSTRING";
    case DT_VALIST:   return "__builtin_va_list";
    case DT_ZSTRING: case DT_WSTRING: case DT_ENUM: return basetypetext(DTYPETB[base].remap);
    default:          return "void";
    }
}

static std::string udtname(SYMBOLREC *type) {
    const unsigned listform = SYMBISSTRUCT(type) ? type->udt.options & UDTOPT_VALISTMASK : 0;
    return listform ? std::string(type->alias) : "$" + std::string(SYMBEMITNAME(type));
}

static std::string CGENUDTREF(SYMBOLREC *type) {
    if( !SYMBISSTRUCT(type) ) return udtname(type);
    return (type->udt.options & UDTOPT_ISUNION ? "union " : "struct ") + udtname(type);
}

// The C compiler's own list type in place of what stands for it in the source
static DTYPE listtype(DTYPE type, SYMBOLREC *subtype) {
    switch( SYMBGETVALISTTYPE(type, subtype) ) {
    case VALIST_BUILTIN_POINTER:
        return DTYPEPTRTO(DT_VALIST, DTYPEPTRS(type) - 1);
    case VALIST_X86_64_RECORD: case VALIST_AARCH64_RECORD: case VALIST_ARM_RECORD:
        return DTYPEPTRTO(DT_VALIST, DTYPEPTRS(type));
    default:  // a plain pointer, or no list at all
        return type;
    }
}

std::string CGENTYPETEXT(DTYPE type, SYMBOLREC *subtype) {
    if( DTYPEALIAS(type) == DT_VALIST ) type = listtype(type, subtype);
    unsigned    pointers = DTYPEPTRS(type);
    std::string text;
    switch( DTYPEBASE(type) ) {
    case DT_ENUM:
        if( !subtype ) {
            text = basetypetext(DT_ENUM);
        } else {
            CGENDECLARETYPE(subtype, pointers > 0);
            text = udtname(subtype);
        }
        break;
    case DT_STRUCT:
        if( !subtype ) {
            text = "void";
        } else {
            CGENDECLARETYPE(subtype, pointers > 0);
            text = CGENUDTREF(subtype);
        }
        break;
    case DT_FUNCTION:
        // The name of a procedure type is a pointer already.
        if( pointers > 0 ) pointers--;
        if( !subtype ) {
            text = "void*";
        } else {
            CGENDECLARETYPE(subtype, pointers > 0);
            text = SYMBEMITNAME(subtype);
        }
        break;
    default:
        text = basetypetext(DTYPEBASE(type));
        break;
    }
    return text.append(pointers, '*');
}

// ---- arrays and texts

static std::string arraydims(const SYMBOLREC *sym) {
    std::string text;
    if( sym->attrib & ATTR_IMPORT ) return text;
    if( !(sym->attrib & (ATTR_DYNAMIC | ATTR_PARAMBYDESC)) && sym->var.dimtb )
        for( int i = 0; i < sym->var.dimensions; i++ )
            text += "[" + std::to_string(SYMBDIMELEMENTS(sym->var.dimtb[i])) + "]";
    if( const int64_t characters = SYMBGETCHARACTERS(sym) ) text += "[" + std::to_string(characters) + "]";
    return text;
}

// ---- structures

static std::string alignedattribute(int align) { return " __attribute__((aligned(" + std::to_string(align) + ")))"; }

// Where C would place the field elsewhere than the symbol table did. `limit` is the FIELD = n around it.
static std::string packing(int limit, DTYPE type, const SYMBOLREC *subtype) {
    const int natural = SYMBTYPEALIGNMENT(type, subtype), own = DTYPEPLAIN(type) == DT_STRUCT ? subtype->udt.align : 0;
    if( limit == 0 ) return own > 0 && own < natural ? alignedattribute(natural) : "";
    if( own == 0 || limit < own )
        return limit < natural ? " __attribute__((packed, aligned(" + std::to_string(limit) + ")))" : "";
    const int wanted = std::min(natural, limit);
    return own < wanted ? alignedattribute(wanted) : "";
}

// On Windows, C has other rules for packed fields and bit-fields.
static std::string structkeyword(const SYMBOLREC *udt) {
    const bool isother = udt->udt.align > 0 || (udt->udt.options & UDTOPT_HASBITFIELD);
    const std::string keyword = udt->udt.options & UDTOPT_ISUNION ? "union " : "struct ";
    return isother && (env.targetbits & TARGET_WINDOWSTYPES) ? keyword + "__attribute__((gcc_struct)) " : keyword;
}

namespace {
// The anonymous structures and unions around a field, as blocks of C
class INNERBLOCKS {
    const SYMBOLREC                 *udt;
    std::vector<const SYMBOLREC *>   open;

    static bool holds(const SYMBOLREC *outer, const SYMBOLREC *inner) {
        while( inner && inner != outer ) inner = inner->udt.outer;
        return inner != nullptr;
    }

    void enter(const SYMBOLREC *block) {
        if( block == udt || (!open.empty() && open.back() == block) ) return;
        enter(block->udt.outer);
        CGENWRITELINE(structkeyword(block) + "{", true);
        CGENINDENT();
        open.push_back(block);
    }

    // "};", or, as only a field with a name can be placed, "} TMP$1 __attribute__((aligned(4)));"
    void leave() {
        const SYMBOLREC  *block = open.back();
        const std::string place = packing(block->udt.outer->udt.align, DT_STRUCT, block);
        CGENOUTDENT();
        CGENWRITELINE(place.empty() ? "};" : "} " + std::string(block->name) + place + ";", true);
        open.pop_back();
    }

public:
    explicit INNERBLOCKS(const SYMBOLREC *udt) : udt(udt) {}

    void moveto(const SYMBOLREC *parent) {
        while( !open.empty() && !holds(open.back(), parent) ) leave();
        if( parent ) enter(parent);
    }
};
}

// ---- bit-fields: C passes some structures by what their fields are, so each stands there as one. Where it lies is the
// symbol table's choice.

static bool sharesunit(const SYMBOLREC *field, const SYMBOLREC *before) {
    return before && before->var.bits > 0 && field->var.bits > 0 && before->var.parent == field->var.parent
           && before->offset == field->offset && before->length == field->length;
}

static std::string unsignedtype(int64_t bits) { return "uint" + std::to_string(bits) + " "; }

constexpr std::string_view PACKED = " __attribute__((packed))";

// uint32 A : 5 __attribute__((aligned(4)))
static std::string bitfield(const SYMBOLREC *field, bool beginsunit) {
    const std::string name(field->name);
    const bool        ispacked = SYMBBITSAREPACKED(field);
    // What C takes for a number would be mere bits when packed.
    std::string text = ispacked && SYMBBITSAREWHOLE(field)
                           ? unsignedtype(field->var.bits) + name
                           : unsignedtype(8 * field->length) + name + " : " + std::to_string(field->var.bits);
    if( ispacked ) text += PACKED;
    if( beginsunit && field->var.bitpos == 0 )
        text += alignedattribute(ispacked ? field->var.parent->udt.align : int(field->length));
    return text;
}

// What the fields leave of their unit: C would place the next field there.
static void fillunit(const SYMBOLREC *last) {
    const int64_t unit = 8 * last->length, rest = unit - last->var.bitpos - last->var.bits;
    if( last->var.bits == 0 || rest == 0 ) return;
    if( !(last->var.parent->udt.options & UDTOPT_ISUNION) )
        CGENWRITELINE(unsignedtype(unit).append(": ").append(std::to_string(rest)).append(PACKED).append(";"), true);
    else if( SYMBBITSAREPACKED(last) )
        CGENWRITELINE("uint8 " + std::string(last->name) + "$[" + std::to_string(last->length) + "];", true);
}

// int64 X[3]
static std::string plainfield(const SYMBOLREC *field) {
    return CGENTYPETEXT(field->type, field->subtype) + " " + std::string(field->name) + arraydims(field)
           + packing(field->var.parent->udt.align, field->type, field->subtype);
}

static void writefields(SYMBOLREC *udt) {
    INNERBLOCKS      blocks(udt);
    const SYMBOLREC *before = nullptr;
    for( SYMBOLREC *field = SYMBSTRUCTFIRSTFIELD(udt); field; field = SYMBSTRUCTNEXTFIELD(field) ) {
        if( field->attrib & ATTR_DYNAMIC ) continue;
        const bool shares = sharesunit(field, before);
        if( before && !shares ) fillunit(before);
        blocks.moveto(field->var.parent);
        CGENWRITELINE((field->var.bits ? bitfield(field, !shares) : plainfield(field)) + ";", true);
        before = field;
    }
    if( before && SYMBBITSAREPACKED(before) ) fillunit(before);  // or C pads the structure by itself
    blocks.moveto(udt);
}

static void declarefieldtypes(SYMBOLREC *udt) {
    const bool saved = cgen.inprototype;
    cgen.inprototype = false;
    for( SYMBOLREC *field = SYMBSTRUCTFIRSTFIELD(udt); field; field = SYMBSTRUCTNEXTFIELD(field) )
        if( field->subtype && !(field->attrib & ATTR_DYNAMIC) )
            CGENDECLARETYPE(field->subtype, DTYPEISPTR(field->type));
    cgen.inprototype = saved;
}

static void declarestruct(SYMBOLREC *udt, bool maybeincomplete) {
    const std::string name = udtname(udt), keyword = udt->udt.options & UDTOPT_ISUNION ? "union " : "struct ";
    if( (udt->stats & STAT_BEINGEMITTED) && maybeincomplete ) {
        // On structures ACCESSED means that this line is written.
        if( !(udt->stats & STAT_ACCESSED) ) CGENWRITELINE(keyword + name + ";");
        udt->stats |= STAT_ACCESSED;
        return;
    }

    udt->stats |= STAT_BEINGEMITTED;
    declarefieldtypes(udt);
    if( udt->stats & STAT_EMITTED ) return;  // a field's type needed it whole
    udt->stats |= STAT_EMITTED;

    CGENWRITELINE(structkeyword(udt) + name + " {", true);
    CGENINDENT();
    writefields(udt);
    CGENOUTDENT();
    CGENWRITELINE("};", true);
    udt->stats &= ~STAT_BEINGEMITTED;
    CGENSTATICASSERT("sizeof( " + keyword + name + " ) == " + std::to_string(udt->length));
}

void CGENSTATICASSERT(std::string_view expression) {
    if( !(cgen.used & CUSED_ASSERT) ) {
        cgen.used |= CUSED_ASSERT;
        const DECLSECTION section;
        CGENWRITELINE("#define __ZQ_STATIC_ASSERT( expr ) extern int __$zq_structsizecheck[(expr) ? 1 : -1]", true);
    }
    CGENWRITELINE("__ZQ_STATIC_ASSERT( " + std::string(expression) + " );");
}

static void declareproctype(SYMBOLREC *type) {
    const bool saved = cgen.inprototype;
    cgen.inprototype = true;
    const std::string text = CGENPROTOTYPE(type, PROTO_TYPEDEF);
    cgen.inprototype = saved;
    if( type->stats & STAT_EMITTED ) return;  // one of its parameters needed it
    type->stats |= STAT_EMITTED;
    CGENWRITELINE("typedef " + text + ";");
}

void CGENDECLARETYPE(SYMBOLREC *type, bool isptr) {
    if( !type || (type->stats & STAT_EMITTED) ) return;
    const DECLSECTION section;
    switch( type->kind ) {
    case SYMB_ENUM:
        type->stats |= STAT_EMITTED;
        CGENWRITELINE("typedef " + std::string(basetypetext(DT_INTEGER)) + " " + udtname(type) + ";");
        break;
    case SYMB_PROC:
        if( type->stats & STAT_FUNCPTR ) declareproctype(type);
        break;
    case SYMB_STRUCT:
        declarestruct(type, isptr || cgen.inprototype);
        break;
    default:
        break;
    }
}

// ---- procedures

// "__stdcall" where the system's headers have that word
static std::string conventiontext(CALLCONV conv) {
    const char *name;
    switch( conv ) {
    case CALLCONV_STDCALL: case CALLCONV_STDCALLMS: case CALLCONV_PASCAL: name = "stdcall"; break;
    case CALLCONV_THISCALL: name = "thiscall"; break;
    case CALLCONV_FASTCALL: name = "fastcall"; break;
    default: return "";
    }
    if( !isx86() ) return "";
    if( env.targetbits & TARGET_CONVWORDS ) return std::string(" __") + name;
    return std::string(" __attribute__((") + name + "))";
}

static bool startslate(const SYMBOLREC *proc) {
    return (env.targetbits & TARGET_STARTSLATE) && (proc->stats & STAT_GLOBALCTOR);
}

// C calls the procedure before or behind main.
static bool isstructor(const SYMBOLREC *proc) {
    return (proc->stats & (STAT_GLOBALCTOR | STAT_GLOBALDTOR)) && !startslate(proc);
}

static std::string structorattribute(const SYMBOLREC *proc) {
    const int   priority = proc->proc.ext ? proc->proc.ext->priority : 0;
    std::string text = proc->stats & STAT_GLOBALCTOR ? "__attribute__(( constructor" : "__attribute__(( destructor";
    if( priority ) text += "( " + std::to_string(priority) + " )";
    return text + " ))";
}

std::string CGENSTARTER(SYMBOLREC *proc) {
    if( !startslate(proc) ) return "";
    const std::string name(CGENPROCNAME(proc));
    return structorattribute(proc) + " static void " + name + "$start( void ) "
           "{ void zq_StartLater( void (*)( void ) ); zq_StartLater( " + name + " ); }";
}

static std::string paramtext(SYMBOLREC *param, bool isnamed) {
    if( param->param.mode == PARAMMODE_VARARG ) return "...";
    std::string text;
    if( param->stats & STAT_ARGV ) {
        text = "char**";
    } else {
        const auto [type, subtype] = SYMBPARAMPASSEDTYPE(param);
        text = CGENTYPETEXT(type, subtype);
    }
    // Storing an element does not change where the array lies, so loops need not look there again. A REDIM
    // elsewhere is seen: gcc takes every call to change what a parameter leads to. clang does not.
    const bool isclang = env.targetbits & TARGET_CLANG;
    if( isnamed && !isclang && param->param.mode == PARAMMODE_BYDESC ) text += " __restrict";
    if( isnamed && param->param.var ) text.append(" ").append(SYMBEMITNAME(param->param.var));
    return text;
}

static std::string resulttext(const SYMBOLREC *proc) {
    return SYMBPROCRESULTISAPART(proc) ? "ZQINPLACE" : CGENTYPETEXT(proc->proc.realtype, proc->proc.realsubtype);
}

static std::string paramlist(SYMBOLREC *proc, bool isnamed) {
    std::string text;
    if( SYMBPROCHASHIDDENRESULT(proc) && !SYMBPROCRESULTISAPART(proc) ) {
        SYMBOLREC *result = isnamed ? SYMBGETRESULTVAR(proc) : nullptr;
        text = CGENTYPETEXT(DTYPEPTRTO(DT_STRUCT), result ? result->subtype : proc->subtype);
        if( result ) text.append(" ").append(SYMBEMITNAME(result));
    }
    const bool ispascal = proc->proc.conv == CALLCONV_PASCAL;
    for( SYMBOLREC *param = ispascal ? proc->proc.params.tail : proc->proc.params.head; param;
         param = ispascal ? param->prev : param->next ) {
        if( !text.empty() ) text += ", ";
        text += paramtext(param, isnamed);
    }
    return text.empty() ? "void" : text;
}

std::string CGENPARAMTYPES(SYMBOLREC *proc) { return paramlist(proc, false); }

// What the module's C names need beyond the symbols themselves.
//
// C allows one of several declarations that share an ALIAS but not their parameters, and it cannot write some
// of the names that ALIAS and EXTERN "C" give: "a.b", "signed". These symbols get a name of their own, and the
// linker's name as an assembler name.
static struct {
    std::unordered_map<std::string_view, SYMBOLREC *>       procbyname;
    std::unordered_map<const SYMBOLREC *, std::string_view> linkernames;
    std::unordered_set<const SYMBOLREC *>                   keptforasm;
    std::unordered_set<std::string>                         anywhere;
} names;

void CGENFORGETNAMES() { names = {}; }

// For "struct $3REC": typedef struct $3REC any$$3REC __attribute__((aligned(1)));
std::string CGENANYWHERETYPE(DTYPE type, SYMBOLREC *subtype) {
    const std::string text = CGENTYPETEXT(type, subtype);
    std::string       name = "any$";
    for( char c : text.substr(text.find(' ') + 1) ) name += c == '*' ? std::string("$ptr") : std::string(1, c);
    if( names.anywhere.insert(name).second ) {
        const DECLSECTION section;
        CGENWRITELINE("typedef " + text + " " + name + alignedattribute(1) + ";");
    }
    return name;
}

void CGENKEEPFORASM(SYMBOLREC *sym) { names.keptforasm.insert(sym); }
static bool iskeptforasm(const SYMBOLREC *sym) { return !names.keptforasm.empty() && names.keptforasm.count(sym) != 0; }

static bool iswordofc(std::string_view name) {
    static const WORDSET words = {
        "asm", "auto", "break", "case", "char", "const", "continue", "default", "do", "double", "else", "enum",
        "extern", "float", "for", "goto", "if", "inline", "int", "long", "register", "restrict", "return", "short",
        "signed", "sizeof", "static", "struct", "switch", "typedef", "typeof", "union", "unsigned", "void", "volatile",
        "while",
        "_Alignas", "_Alignof", "_Atomic", "_Bool", "_Complex", "_Generic", "_Imaginary", "_Noreturn",
        "_Static_assert", "_Thread_local",
        "linux", "unix", "i386", "_cdecl", "_fastcall", "_stdcall", "_thiscall",  // macros
        "int8", "uint8", "int16", "uint16", "int32", "uint32", "int64", "uint64", "boolean", "ZQSTRING", "ZQINPLACE",
    };
    return words.count(std::string(name)) != 0;
}

static bool isletter(char c) { return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || c == '_' || c == '$'; }
static bool isdigit(char c) { return c >= '0' && c <= '9'; }

static bool iscname(std::string_view name) {
    const auto fits = [](char c) { return isletter(c) || isdigit(c); };
    return !name.empty() && std::all_of(name.begin(), name.end(), fits) && !isdigit(name[0]) && !iswordofc(name);
}

// The code of a naked procedure stands in assembler text, which no C definition matches.
static bool isnaked(const SYMBOLREC *proc) { return proc->pattrib & PATTR_NAKED; }
static bool isstatic(const SYMBOLREC *proc) { return (proc->attrib & ATTR_PRIVATE) && !isnaked(proc); }

static bool isnamedbyprogram(const SYMBOLREC *sym) {
    return sym->mangling != MANGLING_DEFAULT || (sym->stats & STAT_HASALIAS);
}

// C's functions are no static ones, and all but internal ones begin with a small letter.
bool CGENMAYBECFUNCTION(SYMBOLREC *proc) {
    const std::string_view name = SYMBEMITNAME(proc);
    return !isstatic(proc) && isnamedbyprogram(proc) && iscname(name) && name[0] >= 'a';
}

// void a_b$1( void ) asm("a.b");
static void givecname(SYMBOLREC *sym) {
    const std::string_view linkername = names.linkernames[sym] = SYMBEMITNAME(sym);
    std::string name(linkername);
    for( char &c : name ) if( !isletter(c) && (!isdigit(c) || &c == &name[0]) ) c = '_';
    SYMBSETEMITNAME(sym, name + "$" + std::to_string(names.linkernames.size()));
}

// asm("a.b"); the assembler takes further characters in quotes only: asm("\"?f@@YAXXZ\"")
static std::string asmclause(SYMBOLREC *sym) {
    std::string name = CGENASMNAME(sym, true);
    const auto  needsnoquotes = [](char c) { return isletter(c) || isdigit(c) || c == '.' || c == '@'; };
    const bool  isplain = std::all_of(name.begin(), name.end(), needsnoquotes) && !isdigit(name[0]);
    const std::string_view quote = isplain ? "" : "\\\"";
    return " asm(\"" + name.insert(0, quote).append(quote) + "\")";
}

// static int64 F( int64 X$1 )
std::string CGENPROTOTYPE(SYMBOLREC *proc, unsigned form) {
    std::string text;
    if( form == PROTO_HEADER && isstructor(proc) ) text = structorattribute(proc) + " ";

    if( !(form & PROTO_POINTER) && isstatic(proc) ) text += "static ";

    text += resulttext(proc);
    text += conventiontext(proc->proc.conv);
    const std::string name(form & PROTO_POINTER ? SYMBEMITNAME(proc) : CGENPROCNAME(proc));
    text += form & PROTO_POINTER ? " (*" + name + ")" : " " + name;
    text += "( " + paramlist(proc, !(form & PROTO_DECLARE)) + " )";

    if( form == PROTO_DECLARE ) {
        if( CGENNEEDSASMNAME(proc) ) text += asmclause(proc);
        if( isstructor(proc) ) text += " " + structorattribute(proc);
        if( iskeptforasm(proc) && !isnaked(proc) ) text += " __attribute__((used))";
    }
    return text;
}

std::string CGENPROCPTRTYPE(SYMBOLREC *proc) {
    return resulttext(proc) + conventiontext(proc->proc.conv) + " (*)( " + paramlist(proc, false) + " )";
}

static bool sameprototype(SYMBOLREC *a, SYMBOLREC *b) { return CGENPROCPTRTYPE(a) == CGENPROCPTRTYPE(b); }

std::string_view CGENPROCNAME(SYMBOLREC *proc) {
    if( proc->stats & STAT_EMITTED ) return SYMBEMITNAME(proc);
    proc->stats |= STAT_EMITTED;
    const std::string_view name = SYMBEMITNAME(proc);
    const auto [entry, isnew] = names.procbyname.try_emplace(name, proc);
    if( !isnew && entry->second != proc && !sameprototype(entry->second, proc) ) givecname(proc);
    else if( isnamedbyprogram(proc) && !iscname(name) ) givecname(proc);
    return SYMBEMITNAME(proc);
}

std::string_view CGENVARNAME(SYMBOLREC *var) {
    if( isnamedbyprogram(var) && !iscname(SYMBEMITNAME(var)) ) givecname(var);
    return SYMBEMITNAME(var);
}

bool CGENNEEDSASMNAME(const SYMBOLREC *proc) {
    const CALLCONV conv = proc->proc.conv;
    const bool     iscounted = conv != CALLCONV_CDECL && conv != CALLCONV_THISCALL;
    return names.linkernames.count(proc) || (iscounted && isx86() && (env.targetbits & TARGET_SIZEDNAMES));
}

std::string CGENASMNAME(SYMBOLREC *sym, bool underscore) {
    const CALLCONV conv = sym->kind == SYMB_PROC && isx86() ? sym->proc.conv : CALLCONV_CDECL;
    const bool     isfastcall = conv == CALLCONV_FASTCALL && (env.targetbits & TARGET_SIZEDNAMES);
    std::string    text = isfastcall ? "@" : underscore && env.underscore ? "_" : "";
    const auto     linkername = names.linkernames.find(sym);
    if( linkername != names.linkernames.end() ) text += linkername->second;
    else text += SYMBEMITNAME(sym);
    if( isfastcall || conv == CALLCONV_STDCALL ) text += "@" + std::to_string(SYMBPROCARGSIZE(sym));
    return text;
}

static void writelines(std::initializer_list<std::string_view> lines) {
    for( const std::string_view line : lines ) CGENWRITELINE(line, true);
}

// The empty assembly keeps all that may fail on its side of the notes.
static void defineprocnote(PROCNOTE note) {
    if( note == PROCNOTE::ENTER )
        writelines({ "extern __thread uint8* zq_ProcRunning __attribute__((tls_model(\"initial-exec\")));",
                     "static inline uint8* zq_ProcEnter( uint8* proc )", "{",
                     "\tuint8* caller = zq_ProcRunning;",
                     "\tzq_ProcRunning = proc;",
                     "\t__asm__ __volatile__( \"\" : : : \"memory\" );",
                     "\treturn caller;", "}" });
    else
        writelines({ "static inline void zq_ProcLeave( uint8* caller )", "{",
                     "\t__asm__ __volatile__( \"\" : : : \"memory\" );",
                     "\tzq_ProcRunning = caller;",
                     "\t__asm__ __volatile__( \"\" : : : \"memory\" );", "}" });
}

static void announceproc(SYMBOLREC *proc) {
    if( !(proc->stats & STAT_ACCESSED) || (proc->stats & STAT_FUNCPTR) || SYMBEMITNAME(proc).empty() ) return;
    if( const PROCNOTE note = IRPROCNOTE(proc); note != PROCNOTE::NONE ) defineprocnote(note);
    else CGENWRITELINE(CGENPROTOTYPE(proc, PROTO_DECLARE) + ";");
}

// ---- variables

void CGENVARDECL(bool isextern, SYMBOLREC *var, std::string_view initialiser) {
    const auto [type, subtype] = SYMBGETREALTYPE(var);
    var->stats |= STAT_EMITTED;

    const std::string typetext = CGENTYPETEXT(type, subtype);  // may write lines of its own
    std::string &line = CGENOPENLINE();
    if( isextern ) line += "extern ";
    else if( (var->attrib & ATTR_STATIC) && !(var->attrib & (ATTR_COMMON | ATTR_EXTERN | ATTR_PUBLIC)) )
        line += "static ";
    line.append(typetext).append(" ").append(CGENVARNAME(var)).append(arraydims(var));
    if( names.linkernames.count(var) ) line += asmclause(var);
    // WebAssembly's linker has no common symbols. A weak one that is defined elsewhere too serves as well.
    const char *shared = (env.targetbits & TARGET_CLANG) ? " __attribute__((weak))" : " __attribute__((common))";
    if( (var->attrib & ATTR_COMMON) && !isextern ) line += shared;
    if( !isextern && iskeptforasm(var) ) line += " __attribute__((used))";
    if( !initialiser.empty() ) line.append(" = ").append(initialiser);
    line += ';';
    CGENCLOSELINE();
}

static void CGENDECLAREVAR(SYMBOLREC *var) {
    if( var->attrib & (ATTR_DYNAMIC | ATTR_PARAMBYDESC) ) return;
    if( (var->attrib & ATTR_STATIC) && var->var.initree ) IREMITSYMBINITREE(var);
    else CGENVARDECL(false, var);
}

void CGENANNOUNCE(SYMBOLREC *sym) {
    if( sym->kind == SYMB_PROC ) {
        if( !cgen.hasprototypes ) CGENWRITELINE(CGENPROTOTYPE(sym, PROTO_DECLARE) + ";");
        return;
    }
    if( sym->kind != SYMB_VAR || (sym->attrib & ATTR_LITERAL) ) return;
    sym = SYMBSTORAGEOF(sym);
    // C lets a definition with a value follow one without.
    if( !(sym->stats & STAT_EMITTED) ) CGENVARDECL((sym->attrib & (ATTR_COMMON | ATTR_EXTERN | ATTR_PUBLIC)) != 0, sym);
}

void CGENEMITDECL(SYMBOLREC *var) {
    if( !SYMBISFILELEVEL(var) ) CGENDECLAREVAR(var);
}

static void declarefilelevelvars(SYMBOLREC *first) {
    for( SYMBOLREC *sym = first; sym; sym = sym->next ) {
        if( sym->kind == SYMB_SCOPE ) declarefilelevelvars(sym->block.symtb.head);
        if( sym->kind != SYMB_VAR || (sym->attrib & ATTR_DESCRIPTOR) || !SYMBISFILELEVEL(sym) ) continue;
        CGENDECLAREVAR(sym);
        if( sym->var.desc ) CGENDECLAREVAR(sym->var.desc);
    }
}

void CGENPROCALLOCSTATICVARS(SYMBOLREC *first) {
    const DECLSECTION section;
    declarefilelevelvars(first);
}

static bool needsdeclaration(const SYMBOLREC *var) {
    if( var->attrib & (ATTR_DYNAMIC | ATTR_PARAMBYDESC | ATTR_LITERAL) ) return false;
    return !(var->attrib & ATTR_EXTERN) || (var->stats & STAT_ACCESSED);
}

static constexpr unsigned ATTR_SHAREDBYMODULES = ATTR_COMMON | ATTR_PUBLIC;

static void defineglobal(SYMBOLREC *var) {
    if( !var->var.initree ) CGENVARDECL(false, var);
    else if( (var->stats & STAT_ACCESSED) || (var->attrib & ATTR_PUBLIC) ) IREMITSYMBINITREE(var);
}

static void announceordefine(SYMBOLREC *var) {
    if( var->attrib & (ATTR_SHAREDBYMODULES | ATTR_EXTERN) ) CGENVARDECL(true, var);
    else defineglobal(var);
}

static void defineshared(SYMBOLREC *var) {
    if( var->attrib & ATTR_SHAREDBYMODULES ) defineglobal(var);
}

// Headers declare by the thousand what a module never uses: one walk finds all that it does.
void CGENGLOBALS() {
    std::vector<SYMBOLREC *> vars;
    SYMBFOREACHGLOBAL({ SYMB_PROC, SYMB_VAR }, [&](SYMBOLREC *sym) {
        if( sym->kind == SYMB_PROC ) announceproc(sym);
        else if( needsdeclaration(sym) && !ASTISDATATABLE(sym) ) vars.push_back(sym);
    });
    cgen.hasprototypes = true;
    // What modules share comes last: its initialisers may name any of the others.
    for( const auto declare : { announceordefine, defineshared } ) {
        for( SYMBOLREC *var : vars ) declare(var);
        IRWALKDATATABLES(declare);
    }
}

// ---- conversions from floating point

namespace {
struct CONVERSION {
    CGENUSED         bit;
    std::string_view name;
    DTBASE           result;
    std::string_view real;      // type of the operand
    std::string_view limit;     // the magnitude from which on a LONG, or else a LONGINT, has no number for it
    std::string_view rounding;  // in one instruction, on most processors; nearbyint would be a call
};
}
static constexpr CONVERSION conversions[] = {
    { CUSED_F2I,  "zq_F2I",  DT_LONG,     "float",  "0x1p31f",         "__builtin_irintf" },
    { CUSED_F2L,  "zq_F2L",  DT_LONGINT,  "float",  "0x1p63f",         "__builtin_llrintf" },
    { CUSED_F2UL, "zq_F2UL", DT_ULONGINT, "float",  "0x1p63f",         "zq_F2L" },
    { CUSED_D2I,  "zq_D2I",  DT_LONG,     "double", "0x1.fffffffep30", "__builtin_irint" },
    { CUSED_D2L,  "zq_D2L",  DT_LONGINT,  "double", "0x1p63",          "__builtin_llrint" },
    { CUSED_D2UL, "zq_D2UL", DT_ULONGINT, "double", "0x1p63",          "zq_D2L" },
};

// int32 zq_D2I( double value )
static std::string conversionhead(const CONVERSION &row) {
    std::string text(basetypetext(row.result));
    return text.append(" ").append(row.name).append("( ").append(row.real).append(" value )");
}

static bool issingle(const CONVERSION &row) { return row.real == "float"; }

// __builtin_irint( value )
static std::string roundedvalue(const CONVERSION &row) {
    const bool islonginclang = row.result == DT_LONG && (env.targetbits & TARGET_CLANG);
    if( !islonginclang ) return std::string(row.rounding) + "( value )";
    return issingle(row) ? "__builtin_lrintf( value )" : "__builtin_lrint( value )";
}

// int32 result = __builtin_irint( value );
static std::string roundedresult(const CONVERSION &row) {
    const std::string type(basetypetext(row.result));
    if( row.result != DT_LONG || CORECPUFAMILY() != FAMILY_ARM ) return type + " result = " + roundedvalue(row) + ";";
    // gcc would call the C library.
    return type + (issingle(row) ? " result; __asm__( \"vcvtr.s32.f32 %0, %1\" : \"=t\" (result) : \"t\" (value) );"
                                 : " result; __asm__( \"vcvtr.s32.f64 %0, %P1\" : \"=t\" (result) : \"w\" (value) );");
}

// What the type has no number for becomes its lowest one. C leaves that open: x86 does it by itself, but gcc computes
// in its own way what it knows beforehand; other processors and their libraries have other answers.
static void conversionsigned(const CONVERSION &row) {
    std::string fits = issingle(row) ? "__builtin_fabsf( value ) < " : "__builtin_fabs( value ) < ";
    fits += row.limit;
    const std::string lowest = row.result == DT_LONG ? "-2147483647 - 1" : "-9223372036854775807ll - 1ll";
    const std::string unlessunknown = CORETARGETX86() ? "!__builtin_constant_p( value ) || " : "";

    if( CORETARGETX86() ) writelines({ "#ifdef __OPTIMIZE__" });
    writelines({ "static inline __attribute__((always_inline)) " + conversionhead(row), "{",
                      "\t" + roundedresult(row),
                      "\treturn " + unlessunknown + fits + " ? result : " + lowest + ";", "}" });
    if( CORETARGETX86() )
        writelines({ "#else", "#define " + std::string(row.name) + "( value ) " + roundedvalue(row), "#endif" });
}

// A negative value wraps, as it does in constants. From 2^63 on it is converted without that bit.
static void conversionunsigned(const CONVERSION &row) {
    const std::string limit(row.limit), tosigned = "(uint64)" + std::string(row.rounding);
    writelines({ "static inline " + conversionhead(row), "{",
                      "\tif( value < " + limit + " ) return " + tosigned + "( value );",
                      "\treturn " + tosigned + "( value - " + limit + " ) ^ 0x8000000000000000ull;", "}" });
}

// The x87 unit rounds as the language does when it stores an integer. In braces: what AT&T's syntax adds
static void conversionx87(const CONVERSION &row) {
    const std::string type(basetypetext(row.result));
    writelines({ "static inline " + conversionhead(row), "{",
                      "\tvolatile " + type + " result;",
                      "\t__asm__(",
                      std::string("\t\t\"fld{") + (issingle(row) ? "s" : "l") + "|} %1;\"",
                      std::string("\t\t\"fistp{") + (row.result == DT_LONGINT ? "q" : "l") + "|} %0;\"",
                      "\t\t:\"=m\" (result)",
                      "\t\t:\"m\" (value)",
                      "\t\t:\"st\"",
                      "\t);",
                      "\treturn result;", "}" });
}

void CGENCONVERSIONFUNCTIONS() {
    if( cgen.used & CUSED_F2UL ) cgen.used |= CUSED_F2L;
    if( cgen.used & CUSED_D2UL ) cgen.used |= CUSED_D2L;
    for( const CONVERSION &row : conversions ) {
        if( !(cgen.used & row.bit) ) continue;
        if( row.result == DT_ULONGINT ) conversionunsigned(row);
        else if( isx86() ) conversionx87(row);
        else conversionsigned(row);
    }
}

// ---- exports

// __asm__(
//     ".section .drectve\n"
//     "\t.ascii \" -export:\\\"FOO\\\"\"\n"
// );
std::string CGENEXPORTBLOCK() {
    std::string exports;
    SYMBFOREACHGLOBAL({ SYMB_PROC }, [&](SYMBOLREC *proc) {
        if( !(proc->attrib & ATTR_EXPORT) ) return;
        exports += "\t\"\\t.ascii \\\" -export:\\\\\\\"" + CGENASMNAME(proc, false) + "\\\\\\\"\\\"\\n\"\n";
    });
    if( exports.empty() ) return exports;
    return "\n__asm__( \n\t\".section .drectve\\n\"\n" + exports + ");";
}
