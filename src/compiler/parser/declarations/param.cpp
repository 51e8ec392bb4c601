// The parameters of a procedure's header.
//
// A wrong parameter still counts: a placeholder stands for it, so that calls find as many as were written.

#include "parser/declarations/param.h"

#include "ast/const.h"
#include "ast/init.h"
#include "ast/var.h"
#include "core/env.h"
#include "lexer/lex.h"
#include "parser/declarations/bounds.h"
#include "parser/declarations/init.h"
#include "parser/declarations/type.h"
#include "parser/notes.h"
#include "parser/recovery.h"
#include "parser/statements/assign.h"
#include "symbols/proc.h"

// Reads the parameter list of a procedure's header and adds a symbol to the procedure for each
// parameter. CPARAMLIST loops over CPARAM, which fills a PARAMSPEC in steps: passing word, name,
// array mark and type; then it makes the symbol and reads the default value. The order matters,
// since readtype needs the mode and suffix found before it, and a default is parsed against the
// finished symbol. Reports give a parameter's position, so errornext serves until the symbol is
// added and errorlast after that.
static constexpr int MAX_NESTING      = 8;   // of procedure pointers in parameter lists
static constexpr int MANY_POINTERS    = 64;  // a longer list of parameters deserves a warning
static constexpr int LARGE_POINTERS   = 4;   // ... and so does a longer parameter

// Counts the CTYPESPEC calls of readastype that are still running, and so how deep the current
// list lies inside other parameter lists.
static int nesting;

namespace {
struct PARAMSPEC {
    std::string name{};
    bool        isnamed = false;
    PARAMMODE   mode = PARAMMODE_UNSET;  // as written
    // 0 for no array, -1 for "()" where the number is left open, otherwise what HARRAYDIMS
    // counted.
    int         dimensions = 0;
    DTYPE       type = DT_NONE;          // of the name's suffix, then of AS
    SYMBOLREC  *subtype = nullptr;
    int64_t     textlength = 0;          // of ZSTRING * n and WSTRING * n
    unsigned    attribs = 0;
};
}

void HPARAMERROR(SYMBOLREC *proc, int number, ERRMSGNUM error) { ERRPOSTPARAM(proc, number, {}, error); }

// The parameter being read is not in the list yet, or it is the last one.
static void errornext(SYMBOLREC *proc, std::string_view name, ERRMSGNUM error) {
    // With two parameters stored, the one being read is reported as number 3.
    ERRPOSTPARAM(proc, proc->proc.paramcount + 1, name, error);
}
static void errorlast(SYMBOLREC *proc, std::string_view name, ERRMSGNUM error) {
    ERRPOSTPARAM(proc, proc->proc.paramcount, name, error);
}
static void skipparam() { HSKIPTOTOKEN(')', false, 0, true); }
static PARAMMODE defaultmode() { return env.passing == PASSING_BYVAL ? PARAMMODE_BYVAL : PARAMMODE_BYREF; }

// An unset mode becomes the default one, and a BYDESC placeholder gets -1 dimensions, the same as
// "()".
static SYMBOLREC *placeholder(SYMBOLREC *proc, PARAMMODE mode) {
    return SYMBNEWPARAM(proc, {}, mode == PARAMMODE_VARARG ? DT_NONE : DTYPE(DT_INTEGER), nullptr,
                        mode == PARAMMODE_BYDESC ? -1 : 0, mode == PARAMMODE_UNSET ? defaultmode() : mode, 0);
}

// ---- "..."

static SYMBOLREC *ellipsis(SYMBOLREC *proc, CALLCONV conv) {
    // The current token is the first dot, so the two after it are checked before anything is
    // taken.
    bool iswhole = LEXAHEADID(1) == '.' && LEXAHEADID(2) == '.';
    if( iswhole ) {
        for( int i = 0; i < 3; i++ ) LEXADVANCE();
    } else {
        errornext(proc, "...", ERR_ILLEGAL_SPECIFICATION);
        HSKIPTOTOKEN(')');
    }
    if( iswhole && !proc->proc.paramcount ) errornext(proc, "...", ERR_FIRST_PARAMETER_MAY_NOT_BE_VARARG);
    else if( iswhole && conv != CALLCONV_CDECL ) errornext(proc, "...", ERR_VARARG_ONLY_ALLOWED_IN_CDECL);
    // Added after an error too. Its VARARG mode is what ends the loop in CPARAMLIST.
    return placeholder(proc, PARAMMODE_VARARG);
}

// ---- the name

static PARAMMODE passingword() {
    HREADMISSPELTPASSING();
    if( LEXACCEPTTOKEN(KW_BYVAL) ) return PARAMMODE_BYVAL;
    return LEXACCEPTTOKEN(KW_BYREF) ? PARAMMODE_BYREF : PARAMMODE_UNSET;
}

// A declaration needs no name, and any word but AS will do.
static bool maybenamed(PARAMSPEC &spec, bool isproto) {
    switch( LEXTOKENCLASS() ) {
    case TKCLASS_IDENTIFIER:
        spec.isnamed = true;
        return true;
    case TKCLASS_KEYWORD: case TKCLASS_BUILTIN:
        spec.isnamed = LEXTOKENID() != KW_AS;
        return isproto;
    default:
        // A nameless array in a declaration starts right at its "(".
        return isproto && LEXTOKENID() == '(';
    }
}

static void readname(PARAMSPEC &spec) {
    // Without a name the current token is AS or "(", which the next steps must still find.
    if( !spec.isnamed ) return;
    LEXSTRIPSUFFIX(LEXOPT_DIALECTSUFFIX);
    spec.name = LEXTOKENTEXT();
    // A type set here makes readtype refuse a following AS.
    if( LEXTOKEN().suffix ) spec.type = LEXTOKENTYPE();
    LEXADVANCE();
}

// "()" and "(any, any)"
static void readarraymark(SYMBOLREC *proc, PARAMSPEC &spec) {
    if( !LEXACCEPTTOKEN('(') ) return;
    // "BYVAL a()" is reported but goes on as an array, because the brackets decide the mode.
    if( spec.mode != PARAMMODE_UNSET ) errornext(proc, spec.name, ERR_ILLEGAL_SPECIFICATION);
    spec.mode = PARAMMODE_BYDESC;
    spec.dimensions = -1;
    if( LEXACCEPTTOKEN(')') ) return;
    BOUNDTABLE bounds{};
    bool hasbounds;
    HARRAYDIMS(spec.dimensions, hasbounds, bounds);
    // Only the number of dimensions may be given here; bounds belong to the array that is passed.
    if( hasbounds ) errornext(proc, spec.name, ERR_ILLEGAL_SPECIFICATION);
    HEXPECTRPAREN();
}

// ---- the type

static void readastype(SYMBOLREC *proc, PARAMSPEC &spec, bool isproto) {
    unsigned options = TYPEOPT_CHECKSTRPTR;
    // Replaces the option set above instead of adding to it. Forward references are let through
    // only for BYREF in a declaration, where the size of the type is not needed yet.
    if( spec.mode == PARAMMODE_BYREF ) options = TYPEOPT_ISBYREF | (isproto ? TYPEOPT_ALLOWFWDREF : TYPEOPT_NONE);
    TYPESPEC type;
    // A procedure pointer's type has a parameter list of its own, which leads back to CPARAM.
    // Counting down straight after keeps neighbouring parameters from adding to the depth.
    nesting++;
    bool known = CTYPESPEC(type, options);
    nesting--;
    if( !known ) {
        const ERRNOTE note(HNOTYPENOTE);
        errornext(proc, spec.name, ERR_ILLEGAL_SPECIFICATION);
    }
    // The report above stands even if this second reading works. It saves the real type; otherwise
    // the parameter becomes an INTEGER and the rest of it is skipped.
    if( !known && HREADMISSPELTTYPE() ) known = CTYPESPEC(type, options);
    if( !known ) {
        type.type = DT_INTEGER;
        skipparam();
    } else if( spec.mode == PARAMMODE_BYVAL ) {
        HCHECKABSTRACTUDT(type.type, type.subtype);
    }
    spec.type = type.type;
    spec.subtype = type.subtype;
    if( DTYPEISCHARS(type.type) ) spec.textlength = type.length;
}

static void usedefaulttype(SYMBOLREC *proc, PARAMSPEC &spec) {
    if( !CORELANGHAS(LANG_DEFAULT_TYPES) ) HPOSTMISSINGTYPE();
    else if( !spec.isnamed ) errornext(proc, spec.name, ERR_ILLEGAL_SPECIFICATION);
    // Even after an error the code below still sets a type, so that CPARAM can make a symbol and
    // the parameter is counted.
    if( !CORELANGHAS(LANG_DEFAULT_TYPES) || !spec.isnamed ) skipparam();
    spec.attribs = ATTR_SUFFIXED;
    // A type from the suffix wins; the default for the name is asked for only when there is none.
    if( DTYPEISNONE(spec.type) ) spec.type = SYMBGETDEFTYPE(spec.name);
}

// A value that cannot travel this way becomes a pointer to it.
static void checktype(SYMBOLREC *proc, PARAMSPEC &spec, bool isproto) {
    bool iswrong = false;
    switch( DTYPEPLAIN(spec.type) ) {
    case DT_ANY:
        // ANY needs a declaration and a mode other than BYVAL: "BYREF x AS ANY" passes there,
        // while "BYVAL x AS ANY" does not, as there is no size to copy.
        iswrong = !isproto || spec.mode == PARAMMODE_BYVAL;
        break;
    case DT_ZSTRING: case DT_WSTRING:
        iswrong = spec.mode == PARAMMODE_BYVAL;
        break;
    case DT_FIXSTR:
        iswrong = true;
        break;
    case DT_STRUCT:
        if( !isproto && spec.name.find('.') != std::string::npos )
            errornext(proc, spec.name, ERR_ILLEGAL_SPECIFICATION);
        break;
    }
    if( !iswrong ) return;
    errornext(proc, spec.name, ERR_ILLEGAL_SPECIFICATION);
    spec.type = DTYPEADDPTR(spec.type);
}

// ---- the default value

static ASTNODEREC *defaultvalue(SYMBOLREC *proc, std::string_view name, SYMBOLREC *param) {
    if( param->param.mode != PARAMMODE_BYVAL && param->param.mode != PARAMMODE_BYREF ) return nullptr;
    DTYPE type = DTYPEPLAIN(param->type);
    if( type == DT_ANY || type == DT_FWDREF ) {
        errorlast(proc, name, ERR_INCOMPLETE_TYPE);
        HSKIPTOTOKEN(')', false, 0, true);
        // A constant instead of null, because null would make readdefault report the same default
        // again.
        return ASTCREATECONSTINT(0);
    }
    ASTNODEREC *value = CVARINITVALUE(param, INITOPT_ISDECL);
    if( !value ) return nullptr;
    ASTUNCOUNTBITFIELDS(value);
    // The default is used where the procedure is called, and local variables of the place that
    // declares it do not exist there.
    if( !ASTTREEREFSLOCALVAR(value, ATTR_TEMP | ATTR_DESCRIPTOR) ) return value;
    errorlast(proc, name, ERR_LOCAL_SYMBOLS_CANNOT_BE_REFERENCED);
    ASTFREETREE(value);
    return nullptr;
}

static void readdefault(SYMBOLREC *proc, std::string_view name, SYMBOLREC *param) {
    if( !HSKIPASSIGNMARK() ) return;
    // For an array, "= ANY" is the one default accepted: defaultvalue returns null for BYDESC,
    // which ends in the error below.
    if( param->param.mode == PARAMMODE_BYDESC && LEXACCEPTTOKEN(KW_ANY) ) {
        param->stats |= STAT_DONTINIT;
        return;
    }
    param->param.defval = defaultvalue(proc, name, param);
    if( param->param.defval ) return;
    errorlast(proc, name, ERR_ILLEGAL_SPECIFICATION);
    skipparam();
}

// ---- one parameter, and all

static SYMBOLREC *refuse(SYMBOLREC *proc, PARAMMODE mode, ERRMSGNUM error) {
    const bool isbreak = HATSTMTEND();
    // At the end of a statement there is no word worth quoting, so the name stays empty.
    errornext(proc, isbreak ? std::string_view{} : LEXTOKENTEXT(), error);
    HMISDECLAREDWORD();
    skipparam();
    return placeholder(proc, mode);
}

// False: AS after a suffix.
static bool readtype(SYMBOLREC *proc, PARAMSPEC &spec, bool isproto) {
    // Must be noted before the mode is filled in, since the ZQ dialect chooses a defaulted mode
    // again once the type is known.
    bool isdefaulted = spec.mode == PARAMMODE_UNSET;
    if( isdefaulted ) {
        spec.mode = defaultmode();
        if( COREOPTIONGET(OPT_PEDANTIC) & PEDANTIC_PARAM )
            ERRWARNPARAM(proc, proc->proc.paramcount + 1, spec.name, WARN_NO_EXPLICIT_BYREF_OR_BYVAL);
    }
    if( !LEXACCEPTTOKEN(KW_AS) ) {
        usedefaulttype(proc, spec);
    } else if( !DTYPEISNONE(spec.type) ) {
        errornext(proc, spec.name, ERR_ILLEGAL_SPECIFICATION);
        return false;
    } else {
        readastype(proc, spec, isproto);
    }
    if( isdefaulted && COREOPTIONGET(OPT_LANG) == LANGID_ZQ ) spec.mode = SYMBDEFAULTPASSMODE(spec.type);
    // Comes after the last change of the mode, because ZSTRING, WSTRING and ANY are judged by
    // whether they go BYVAL.
    checktype(proc, spec, isproto);
    return true;
}

// Null: the list ends here.
static SYMBOLREC *CPARAM(SYMBOLREC *proc, CALLCONV conv, bool isproto) {
    if( LEXTOKENID() == '.' ) return ellipsis(proc, conv);

    PARAMSPEC spec;
    spec.mode = passingword();
    if( !maybenamed(spec, isproto) ) return refuse(proc, spec.mode, ERR_ILLEGAL_SPECIFICATION);
    // The outermost list is read at 0, so lists are accepted at depths 0 to 7 and refused at 8.
    if( nesting == MAX_NESTING ) return refuse(proc, spec.mode, ERR_RECURSION_LEVEL_TOO_DEEP);
    readname(spec);
    readarraymark(proc, spec);
    if( !readtype(proc, spec, isproto) ) return nullptr;

    // A declaration's names are dropped here; matchparam in the definition's code supplies them
    // later.
    SYMBOLREC *param = SYMBNEWPARAM(proc, isproto ? std::string_view{} : spec.name, spec.type, spec.subtype,
                                    spec.dimensions, spec.mode, spec.attribs);
    if( !param ) return nullptr;
    if( spec.mode == PARAMMODE_BYDESC ) param->param.textlength = spec.textlength;
    // With pointers of 8 bytes, a parameter of 32 bytes is accepted quietly and one of 33 is
    // large.
    bool islarge = !isproto && param->length > LARGE_POINTERS * env.pointersize;
    if( islarge && COREOPTIONGET(OPT_PEDANTIC) & PEDANTIC_PARAM_SIZE )
        ERRWARNPARAM(proc, proc->proc.paramcount, spec.name, WARN_TYPE_LENGTH_TOO_LARGE);
    readdefault(proc, spec.name, param);
    return param;
}

void CPARAMLIST(SYMBOLREC *parent, SYMBOLREC *proc, CALLCONV conv, bool isproto) {
    int64_t length = 0;
    // THIS is added before the list is read, so it comes first, and it counts as one pointer in
    // the total length.
    if( proc->pattrib & PATTR_METHOD ) {
        SYMBNEWTHISPARAM(parent, proc);
        length = env.pointersize;
    }
    // A header without brackets and one with "()" both end here, with no parameters of their own.
    if( !LEXACCEPTTOKEN('(') || LEXACCEPTTOKEN(')') ) return;
    SYMBOLREC *param;
    // Goes on only after a comma; a null from CPARAM or a "..." ends the list, and then only ")"
    // will do.
    do {
        param = CPARAM(proc, conv, isproto);
        if( param ) length += param->length;
    } while( param && param->param.mode != PARAMMODE_VARARG && HACCEPTCOMMA() );
    HEXPECTRPAREN();
    if( length > MANY_POINTERS * env.pointersize ) ERRWARNHERE(WARN_PARAMETERS_LENGTH_TOO_LARGE, proc->name);
}
