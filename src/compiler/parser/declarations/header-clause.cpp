// ALIAS and LIB, the words before a procedure's keyword, calling conventions, and results.

#include "parser/declarations/header-clause.h"

#include "core/core.h"
#include "core/env.h"
#include "core/error.h"
#include "core/text.h"
#include "lexer/lex.h"
#include "parser/declarations/type.h"
#include "parser/recovery.h"

// ---- ALIAS and LIB

static std::string name(ERRMSGNUM emptyerror) {
    // A missing string and an empty one both end in an empty result after an error, so callers
    // need only test for emptiness. What stands in place of the string is not consumed.
    if( LEXTOKENCLASS() != TKCLASS_STRING ) {
        ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
        return {};
    }
    std::string text = LEXTAKETEXT();
    if( text.empty() ) ERRPOSTTOKEN(emptyerror);
    return text;
}

std::string CALIASCLAUSE() { return LEXACCEPTTOKEN(KW_ALIAS) ? name(ERR_ALIAS_NAME_STRING_IS_EMPTY) : std::string(); }

void CLIBCLAUSE() {
    if( !LEXACCEPTTOKEN(KW_LIB) ) return;
    std::string library = name(ERR_LIB_NAME_STRING_IS_EMPTY);
    if( !library.empty() ) CORELIBRARYADD(library);
}

// ---- STATIC, CONST, VIRTUAL and ABSTRACT before the keyword

static void requireobject(SYMBOLREC *parent, unsigned &pattribs, ERRMSGNUM error) {
    // Without a parent there is nothing to check. Otherwise both bits go at once, since ABSTRACT
    // has set VIRTUAL too.
    if( !parent || parent->stats & STAT_HASRTTI ) return;
    HPASSOVERMISUSE(parent);
    ERRPOSTTOKEN(error);
    pattribs &= ~unsigned(PATTR_VIRTUAL | PATTR_ABSTRACT);
}

void CMETHODATTRIBS(SYMBOLREC *parent, unsigned &attribs, unsigned &pattribs) {
    if( LEXACCEPTTOKEN(KW_STATIC) ) {
        attribs |= ATTR_STATIC;
        // Nothing is read behind STATIC, so CONST, VIRTUAL or ABSTRACT cannot be combined with it
        // here.
        return;
    }
    if( LEXACCEPTTOKEN(KW_CONST) ) attribs |= ATTR_CONST;
    if( LEXTOKENID() == KW_ABSTRACT ) {
        pattribs |= PATTR_VIRTUAL | PATTR_ABSTRACT;
        // The check runs before the word is consumed, so the error is posted while ABSTRACT is
        // still the current token.
        requireobject(parent, pattribs, ERR_ABSTRACT_BUT_UDT_DOES_NOT_EXTEND_OBJECT);
        LEXADVANCE();
    } else if( LEXTOKENID() == KW_VIRTUAL ) {
        pattribs |= PATTR_VIRTUAL;
        requireobject(parent, pattribs, ERR_VIRTUAL_BUT_UDT_DOES_NOT_EXTEND_OBJECT);
        LEXADVANCE();
    }
}

bool HREFUSEATTRIB(unsigned &attribs, unsigned bits, ERRMSGNUM error) {
    // Works on either set of attributes. True means that a bit was there, was reported, and is now
    // cleared.
    if( !(attribs & bits) ) return false;
    ERRPOSTTOKEN(error, true);
    attribs &= ~bits;
    return true;
}

void HCHECKPREFIXES(TOKENID keyword, unsigned &attribs, unsigned &pattribs) {
    HREFUSEATTRIB(attribs, ATTR_STATIC, ERR_MEMBER_CANNOT_BE_STATIC);
    if( keyword == KW_CONSTRUCTOR ) {
        // ABSTRACT has brought VIRTUAL with it. Clearing that as well keeps the next check from
        // reporting a second error for the same word.
        if( HREFUSEATTRIB(pattribs, PATTR_ABSTRACT, ERR_CONSTRUCTOR_DECLARED_ABSTRACT) )
            pattribs &= ~unsigned(PATTR_VIRTUAL);
        HREFUSEATTRIB(pattribs, PATTR_VIRTUAL, ERR_CONSTRUCTOR_DECLARED_VIRTUAL);
        HREFUSEATTRIB(attribs, ATTR_CONST, ERR_CONST_USED_ON_CONSTRUCTOR);
    } else if( keyword == KW_DESTRUCTOR ) {
        // VIRTUAL is left alone, as a destructor may have it; one declared ABSTRACT therefore goes
        // on as a virtual one.
        HREFUSEATTRIB(pattribs, PATTR_ABSTRACT, ERR_DESTRUCTOR_DECLARED_ABSTRACT);
        HREFUSEATTRIB(attribs, ATTR_CONST, ERR_CONST_USED_ON_DESTRUCTOR);
    }
}

// ---- the calling convention

static CALLCONV externconv(CALLCONV conv) {
    switch( symb.mangling ) {
    case MANGLING_DEFAULT: case MANGLING_RTLIB: return conv;
    // In these blocks THISCALL survives as the default, and any other default becomes CDECL.
    case MANGLING_C: case MANGLING_CPP:         return conv == CALLCONV_THISCALL ? conv : CALLCONV_CDECL;
    case MANGLING_WINDOWS:                      return CALLCONV(env.stdcallconv);
    case MANGLING_WINDOWSMS:                    return CALLCONV_STDCALLMS;
    }
    return CALLCONV_NONE;
}

CALLCONV CPROCCALLCONV(CALLCONV defaultconv, bool &isexplicit) {
    CALLCONV conv = CALLCONV_NONE;
    TOKENID  word = LEXTOKENID();
    switch( word ) {
    case KW_PASCAL:  conv = CALLCONV_PASCAL; break;
    case KW_CDECL:   conv = CALLCONV_CDECL; break;
    case KW_STDCALL: conv = CALLCONV(env.stdcallconv); break;
    case KW_THISCALL:
        // With the option set, the word is still consumed below but names no convention:
        // isexplicit becomes false and the default applies.
        if( !COREOPTIONGET(OPT_NO_THISCALL) ) conv = CALLCONV_THISCALL;
        break;
    case KW_FASTCALL:
        if( !COREOPTIONGET(OPT_NO_FASTCALL) ) conv = CALLCONV_FASTCALL;
        break;
    default: break;
    }
    // This relies on the tokens from KW_PASCAL to KW_FASTCALL standing together in the numbering.
    if( word >= KW_PASCAL && word <= KW_FASTCALL ) LEXADVANCE();
    isexplicit = conv != CALLCONV_NONE;
    if( isexplicit ) return conv;
    // The caller's default goes before that of the environment, and the mangling in force may then
    // replace either. A convention written in the source returns above, untouched by it.
    return externconv(defaultconv == CALLCONV_NONE ? CALLCONV(env.defaultconv) : defaultconv);
}

// ---- the result

void CPROCBYREFRESULT(unsigned &pattribs, bool allowed) {
    HREADMISSPELTPASSING(true);
    if( LEXTOKENID() != KW_BYREF ) return;
    // BYREF is consumed and applied even where it is refused, so the type behind it can be read.
    if( !allowed ) ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
    LEXADVANCE();
    pattribs |= PATTR_RETURNBYREF;
}

// OPTION("SSE") after a result of a floating-point type
static FPRESULT fpuoption(DTYPE type) {
    // The type is tested first, so OPTION behind a result that is not floating-point stays unread.
    if( DTYPEROWOF(type).cls != DTCLASS_FLOAT || !LEXACCEPTTOKEN(KW_OPTION) ) return FPRESULT_DEFAULT;
    FPRESULT result = FPRESULT_DEFAULT;
    HEXPECTLPAREN();
    if( LEXTOKENCLASS() == TKCLASS_STRING ) {
        std::string unit = TXTUPPERCOPY(TXTTRIM(LEXTAKETEXT()));
        if( unit == "SSE" ) result = FPRESULT_SSE;
        else if( unit == "FPU" ) result = FPRESULT_FPU;
    } else {
        ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
    }
    HEXPECTRPAREN();
    return result;
}

// A list of variadic arguments that cannot be returned: on x86-64 it is an array in C.
static bool isarraylist(const TYPESPEC &spec) {
    VALISTKIND kind = SYMBGETVALISTTYPE(spec.type, spec.subtype);
    return kind == VALIST_X86_64_RECORD || kind == VALIST_ARM_RECORD;
}

// What cannot be returned is replaced by what can.
static void correctresult(TYPESPEC &spec, bool isbyref, bool isproto) {
    // These two serve the string cases; the others set their own. By reference, a ZSTRING, WSTRING
    // or structure is left as it is, and a prototype may also return a WSTRING by value. A
    // DT_FIXSTR result becomes a DT_STRING in any case, and DT_ANY becomes a pointer.
    ERRMSGNUM error = ERR_FIXED_LEN_STRINGS_CANNOT_BE_RETURNED;
    DTYPE     wanted = DT_STRING;
    switch( DTYPEPLAIN(spec.type) ) {
    case DT_FIXSTR:
        break;
    case DT_ZSTRING:
        if( isbyref ) return;
        break;
    case DT_WSTRING:
        if( isbyref || isproto ) return;
        break;
    case DT_ANY:
        error = ERR_INVALID_DATA_TYPES;
        wanted = DTYPEADDPTR(spec.type);
        break;
    case DT_STRUCT:
        if( isbyref || !isarraylist(spec) ) return;
        error = ERR_INVALID_DATA_TYPES;
        wanted = DTYPEADDPTR(spec.type);
        break;
    default:
        return;
    }
    ERRPOSTTOKEN(error);
    spec.type = wanted;
    spec.subtype = nullptr;
}

static unsigned resultoptions(bool isbyref, bool isproto) {
    if( isbyref ) return TYPEOPT_ISBYREF | (isproto ? TYPEOPT_ALLOWFWDREF : TYPEOPT_NONE);
    return isproto ? TYPEOPT_NONE : TYPEOPT_CHECKSTRPTR;
}

FULLTYPE CPROCRESULTTYPE(unsigned pattribs, SYMBOLREC *proc, bool isproto) {
    // The caller must stand on the word before the type, which is passed over here.
    LEXADVANCE();
    bool isbyref = pattribs & PATTR_RETURNBYREF;
    TYPESPEC spec;
    const unsigned options = resultoptions(isbyref, isproto);
    bool known = CTYPESPEC(spec, options);
    if( !known ) HPOSTNOTYPE(ERR_EXPECTED_IDENTIFIER);
    // The type gets a second try if the word was a misspelt one. If that fails too, the result is
    // an integer, so the procedure still has a usable type.
    if( !known && HREADMISSPELTTYPE() ) known = CTYPESPEC(spec, options);
    if( known ) correctresult(spec, isbyref, isproto);
    else spec.type = DT_INTEGER;
    // A result by reference creates no object, so its type may be abstract.
    if( !isbyref ) HCHECKABSTRACTUDT(spec.type, spec.subtype);
    proc->proc.fpresult = fpuoption(spec.type);
    return spec;
}
