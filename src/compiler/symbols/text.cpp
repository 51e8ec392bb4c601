// Types and procedures as the source writes them.

#include "symbols/text.h"

#include "core/env.h"
#include "symbols/namespace.h"
#include "symbols/operator.h"
#include "symbols/proc.h"

// ---- types

// " * 10" behind the name of a string type with a length of its own
static std::string lengthsuffix(DTBASE base, int64_t length, bool written) {
    // Lengths count bytes, and that of a fixed string is one more than the source wrote. A STRING
    // * 10 comes in as 11 and a wide string of ten 2-byte characters as 20; both give " * 10". The
    // comparison with the size of one character has to come first, while the length is still in
    // bytes. A length equal to it is left out unless the source wrote it.
    const int size = DTYPETB[base].size;
    if( length < 1 || (length == size && !written) ) return "";
    if( base == DT_FIXSTR ) length--;
    if( base == DT_WSTRING ) length /= size;
    return " * " + std::to_string(length);
}

// For procedure types this calls SYMBPROCSIGTOTEXT, which comes back here for the parameters and
// the result, so nested signatures are written out in full.
std::string SYMBTYPETOSTR(DTYPE type, SYMBOLREC *subtype, int64_t length, bool lengthwritten) {
    if( DTYPEISNONE(type) ) return "";

    unsigned ptrs = DTYPEPTRS(type);
    const DTBASE base = DTYPEBASE(type);
    // Const level 0 is the outermost pointer and level ptrs is what the last pointer leads to.
    // That one is written before the name, and the loop at the end works outwards from there:
    // const at levels 2 and 0 of two pointers to LONG gives "const long ptr const ptr".
    std::string text = DTYPEISCONSTAT(type, ptrs) ? "const " : "";
    switch( base ) {
    case DT_ENUM: case DT_STRUCT: case DT_FWDREF:
        // With no symbol to name, the generic word of the type table has to do.
        if( !subtype ) {
            text += DTYPETB[base].name;
            break;
        }
        text += HGETNAMESPACEPREFIX(subtype);
        text += subtype->name;
        break;
    case DT_ZSTRING: case DT_WSTRING: case DT_FIXSTR:
        text += DTYPETB[base].name;
        // Behind a pointer no length is written. A caller that doesn't know the length passes 0,
        // and it is then calculated from the type.
        if( ptrs == 0 ) text += lengthsuffix(base, length < 1 ? SYMBCALCLEN(type, subtype) : length, lengthwritten);
        break;
    case DT_FUNCTION:
        // one of the levels is the procedure pointer itself
        if( ptrs > 0 ) ptrs--;
        // Without typeof a further " ptr" would read as part of the result's type, as in
        // "function() as long ptr".
        text += ptrs > 0 ? "typeof(" + SYMBPROCSIGTOTEXT(subtype) + ")" : SYMBPROCSIGTOTEXT(subtype);
        break;
    default:
        text += DTYPETB[base].name;
        break;
    }
    while( ptrs-- > 0 ) text += DTYPEISCONSTAT(type, ptrs) ? " const ptr" : " ptr";
    return text;
}

// ---- what a name is

static std::string_view SYMBKINDNAME(const SYMBOLREC *sym) {
    switch( sym->kind ) {
    case SYMB_VAR:       return sym->attrib & ATTR_PARAMVAR ? "a parameter" : "a variable";
    case SYMB_CONST:     return "a constant";
    // The property test comes first because a property is a sub or a function as well.
    case SYMB_PROC:      return sym->pattrib & PATTR_PROPERTY ? "a property" : SYMBISSUB(sym) ? "a sub" : "a function";
    case SYMB_DEFINE:    return "a macro";
    case SYMB_NAMESPACE: return "a namespace";
    case SYMB_FIELD:     return "a field";
    case SYMB_LABEL:     return "a label";
    case SYMB_ENUM: case SYMB_STRUCT: case SYMB_CLASS: case SYMB_TYPEDEF: case SYMB_FWDREF: return "a type";
    default:             return "a name of the language";
    }
}

std::string SYMBKINDTOTEXT(const SYMBOLREC *sym) {
    std::string text(SYMBKINDNAME(sym));
    const SYMBOLREC *owner = SYMBNAMESPACEOF(sym);
    // A local is no member of the namespace around its procedure, so it gets no "of".
    const bool islocal = sym->kind == SYMB_VAR && sym->attrib & ATTR_LOCAL;
    const bool isnamed = owner && owner != &symb.globalns && !(owner->attrib & (ATTR_UNNAMED | ATTR_GENERATED));
    if( isnamed && !islocal ) text.append(" of ").append(owner->name);
    return text;
}

// ---- procedures

constexpr unsigned PATTR_STRUCTOR = PATTR_CONSTRUCTOR | PATTR_DESTRUCTOR1 | PATTR_DESTRUCTOR0;

// "NS.UDT."
static std::string ownernames(const SYMBOLREC *proc) {
    std::string text;
    // Goes from the innermost owner outwards and puts each name in front: "UDT." first, then
    // "NS.UDT.". Owners without a name are passed over, and one without a hash table ends the walk
    // after its own name.
    for( const SYMBOLREC *ns = SYMBNAMESPACEOF(proc); ns && ns != &symb.globalns; ns = SYMBNAMESPACEOF(ns) ) {
        if( !ns->name.empty() ) text.insert(0, std::string(ns->name) + ".");
        if( !ns->hashtb ) break;
    }
    return text;
}

std::string SYMBPROCDISPLAYNAME(const SYMBOLREC *proc) {
    std::string text = ownernames(proc);
    if( proc->pattrib & PATTR_CONSTRUCTOR ) return text + "constructor";
    if( proc->pattrib & (PATTR_DESTRUCTOR1 | PATTR_DESTRUCTOR0) ) return text + "destructor";
    // An operator without its extra record has no operator code to look up and falls through to
    // its plain name.
    if( (proc->pattrib & PATTR_OPERATOR) && proc->proc.ext )
        return text + "operator." + ASTOPINFOTB[proc->proc.ext->op].name;
    text += proc->name;
    if( proc->pattrib & PATTR_PROPERTY ) text += SYMBISSUB(proc) ? ".property.set" : ".property.get";
    return text;
}

static std::string SYMBPROCKINDTEXT(const SYMBOLREC *proc) { return SYMBISSUB(proc) ? "sub" : "function"; }

static std::string SYMBCALLCONVTEXT(const SYMBOLREC *proc) {
    const CALLCONV conv = proc->proc.conv, usual = CALLCONV(env.defaultconv);
    // Constructors and destructors are measured against cdecl, whatever the default convention is.
    // For them cdecl is silent and stdcall or pascal is written even where it is the default.
    const bool isstructor = (proc->pattrib & PATTR_STRUCTOR) != 0;
    switch( conv ) {
    case CALLCONV_STDCALL: case CALLCONV_STDCALLMS:
        // Both forms of stdcall are written with the same word.
        return !isstructor && SYMBSAMECALLCONV(usual, CALLCONV_STDCALL) ? "" : " stdcall";
    case CALLCONV_CDECL:    return isstructor || usual == CALLCONV_CDECL ? "" : " cdecl";
    case CALLCONV_PASCAL:   return !isstructor && usual == CALLCONV_PASCAL ? "" : " pascal";
    case CALLCONV_THISCALL: return " thiscall";
    case CALLCONV_FASTCALL: return " fastcall";
    default:                return "";
    }
}

std::string SYMBANYPARAMSTEXT(int dimensions) {
    // The blank at the end belongs to the result, since "as" and the type follow directly.
    if( dimensions <= 0 ) return "() ";
    std::string text = "(any";
    for( int i = 1; i < dimensions; i++ ) text += ", any";
    return text + ") ";
}

std::string SYMBPARAMTOTEXT(const SYMBOLREC *param) {
    std::string text;
    switch( param->param.mode ) {
    case PARAMMODE_VARARG:
        return "...";
    case PARAMMODE_BYDESC:
        text = SYMBANYPARAMSTEXT(param->param.dimensions);
        break;
    default:
        // The passing mode appears only where it differs from the default for the type, and only
        // in this language mode.
        if( COREOPTIONGET(OPT_LANG) == LANGID_ZQ && param->param.mode != SYMBDEFAULTPASSMODE(param->type) )
            text = param->param.mode == PARAMMODE_BYVAL ? "byval " : "byref ";
    }
    return text + "as " + SYMBTYPETOSTR(param->type, param->subtype);
}

static std::string SYMBPARAMLISTTEXT(const SYMBOLREC *proc) {
    const SYMBOLREC *param = proc->proc.params.head;
    // The first parameter of a method is the hidden instance, which the source doesn't write in
    // the list.
    if( param && (proc->pattrib & PATTR_METHOD) ) param = param->next;
    std::string text = "(";
    for( ; param; param = param->next ) {
        text += SYMBPARAMTOTEXT(param);
        if( param->next ) text += ", ";
    }
    return text + ")";
}

static std::string SYMBRESULTTEXT(const SYMBOLREC *proc) {
    // Empty for a sub, so the callers can append the result without asking.
    if( SYMBISSUB(proc) ) return "";
    return (proc->pattrib & PATTR_RETURNBYREF ? " byref as " : " as ") + SYMBTYPETOSTR(proc->type, proc->subtype);
}

std::string SYMBPROCSIGTOTEXT(const SYMBOLREC *proc) {
    return SYMBPROCKINDTEXT(proc) + SYMBCALLCONVTEXT(proc) + SYMBPARAMLISTTEXT(proc) + SYMBRESULTTEXT(proc);
}

std::string SYMBPROCDISPLAYSIG(const SYMBOLREC *proc) {
    return SYMBPROCDISPLAYNAME(proc) + SYMBCALLCONVTEXT(proc) + SYMBPARAMLISTTEXT(proc) + SYMBRESULTTEXT(proc);
}

std::string SYMBPROCHEADERTOTEXT(const SYMBOLREC *proc) {
    if( proc->stats & STAT_FUNCPTR ) return SYMBPROCSIGTOTEXT(proc);  // what a pointer leads to has no name
    std::string names = ownernames(proc), keyword = SYMBPROCKINDTEXT(proc);
    if( proc->pattrib & PATTR_STRUCTOR ) {
        keyword = proc->pattrib & PATTR_CONSTRUCTOR ? "constructor" : "destructor";
        // Takes off the dot at the end: "NS.UDT." becomes "constructor NS.UDT".
        if( !names.empty() ) names.pop_back();
    } else if( (proc->pattrib & PATTR_OPERATOR) && proc->proc.ext ) {
        keyword = "operator";
        names += ASTOPINFOTB[proc->proc.ext->op].name;
    } else {
        // The keyword says that it is a property, so the name goes without the ".property.get" or
        // ".property.set" that SYMBPROCDISPLAYNAME appends.
        if( proc->pattrib & PATTR_PROPERTY ) keyword = "property";
        names += proc->name;
    }
    return keyword + " " + names + SYMBCALLCONVTEXT(proc) + SYMBPARAMLISTTEXT(proc) + SYMBRESULTTEXT(proc);
}
