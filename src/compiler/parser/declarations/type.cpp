// Types as a program writes them: [CONST] [UNSIGNED] base [* length | PTR ...], and the aliases of TYPE ... AS.
//
// Every fault leaves a usable type behind, so one mistake gives one report.

#include "parser/declarations/type.h"

#include "ast/const.h"
#include "ast/temp.h"
#include "ast/tree.h"
#include "core/env.h"
#include "core/error.h"
#include "core/text.h"
#include "lexer/lex.h"
#include "parser/ambiguous-names.h"
#include "parser/declarations/header-clause.h"
#include "parser/declarations/param.h"
#include "parser/expressions/expr.h"
#include "parser/expressions/variable.h"
#include "parser/notes.h"
#include "parser/qualified-name.h"
#include "parser/recovery.h"
#include "parser/statements/block.h"
#include "symbols/access.h"
#include "symbols/dump.h"
#include "symbols/linker-name.h"
#include "symbols/lookup.h"
#include "symbols/member.h"
#include "symbols/proc.h"
#include "symbols/typedef.h"
#include "symbols/var.h"

// Turns the tokens of a written type into a TYPESPEC: type, subtype and length in bytes. CTYPESPEC
// is the centre: it reads TYPEOF or a base with its prefixes, then '* n' or a row of PTR, and
// finishtype settles the length last, when it is known whether a pointer came out. CDECLTYPE wraps
// it for declarations and replaces a faulty type by a usable one, while CTYPEORVALUE tries it on
// operands that can also be expressions. The alias statements read their targets through it and
// enter a forward reference where a name is not declared yet.
static int64_t sizeofrow(DTYPE type) { return DTYPEROWOF(type).size; }

// ---- constants of declarations

static ASTNODEREC *constantof(ASTNODEREC *expr, DTYPE type) {
    // A constant goes back to the caller as it is; anything else is reported and replaced by a new
    // constant 0, so callers read a value without a test of their own.
    if( expr && expr->kind == NODE_CONST ) return expr;
    ERRPOSTTOKEN(expr ? ERR_EXPECTED_CONSTANT : ERR_EXPECTED_EXPRESSION);
    ASTFREETREE(expr);
    return ASTCREATECONSTINT(0, type);
}

// After a fault the value is 0, which HBITSTOINTTYPE and stringlength both refuse and replace by a
// default of their own.
int64_t HCONSTINTOF(ASTNODEREC *expr, DTYPE type) { return ASTCONSTCONVERTVALUE(constantof(expr, type), type).i; }

namespace {
struct INTRANGE {
    // The bounds for a value that is read as signed.
    int64_t  min, max;
    uint64_t unsignedmax;  // of values from an unsigned source
};
}
// Indexed by size class: BOOLEAN first, then the signed and the unsigned type of 8, 16, 32 and 64
// bits. A row in the wrong place would give a type the limits of its neighbour.
static constexpr INTRANGE ranges[] = {
    { -1, 0, 0 },
    { INT8_MIN, INT8_MAX, INT8_MAX },    { 0, INT8_MAX, UINT8_MAX },
    { INT16_MIN, INT16_MAX, INT16_MAX }, { 0, INT16_MAX, UINT16_MAX },
    { INT32_MIN, INT32_MAX, INT32_MAX }, { 0, INT32_MAX, UINT32_MAX },
    { INT64_MIN, INT64_MAX, INT64_MAX }, { 0, INT64_MAX, UINT64_MAX },
};
// Nine rows, so SIZECLASS_ULONGINT has to be 8. This checks the count of the rows, not their
// order.
static_assert(std::size(ranges) == SIZECLASS_ULONGINT + 1);

// The value travels in 64 signed bits, and fromtype says how to read them: 255 from a signed
// source fits UBYTE (0 to 255) but not BYTE (up to 127), and -1 does not fit UBYTE.
static bool HCONSTFITSTYPE(DTYPE fromtype, int64_t value, DTYPE type) {
    const DTYPEROW &target = DTYPEROWOF(type);
    // Types outside these size classes have no row, so they count as fitting. The test also keeps
    // the index inside the table.
    if( target.sizeclass < SIZECLASS_BOOLEAN || target.sizeclass > SIZECLASS_ULONGINT ) return true;
    const INTRANGE &range = ranges[target.sizeclass];
    const DTYPEROW &source = DTYPEROWOF(fromtype);
    // A ULONGINT constant of 2^64-1 is held as -1 here. Compared as unsigned it is above LONGINT's
    // 2^63-1 and gets the warning, while ULONGINT itself takes it.
    if( source.cls == DTCLASS_INTEGER && !source.issigned ) return uint64_t(value) <= range.unsignedmax;
    // An unsigned target takes its upper bound from unsignedmax, so USHORT allows 65535. For
    // ULONGINT the bound is cut to INT64_MAX, because the comparison below is signed.
    int64_t max = target.issigned ? range.max : int64_t(std::min<uint64_t>(range.unsignedmax, INT64_MAX));
    return value >= range.min && value <= max;
}

// An overflow is a warning and nothing more: the value goes back in its full 64 bits, not cut to
// `type`.
int64_t HCONSTINTCHECKED(ASTNODEREC *expr, DTYPE type) {
    expr = constantof(expr, DT_LONGINT);
    // Noted ahead of the conversion, since the LONGINT value alone no longer tells whether its
    // source was unsigned.
    DTYPE from = expr->type;
    int64_t value = ASTCONSTCONVERTVALUE(expr, DT_LONGINT).i;
    if( !HCONSTFITSTYPE(from, value, type) ) ERRWARNHERE(WARN_OVERFLOW_IN_CONSTANT_CONVERSION);
    return value;
}

// ---- built-in bases

static DTYPE HBITSTOINTTYPE(int64_t bits, bool isunsigned) {
    // INTEGER<16> gives SHORT and UINTEGER<16> gives USHORT. A size such as 24 is reported and
    // goes on as plain INTEGER or UINTEGER.
    switch( bits ) {
    case 8:  return isunsigned ? DT_UBYTE : DT_BYTE;
    case 16: return isunsigned ? DT_USHORT : DT_SHORT;
    case 32: return isunsigned ? DT_ULONG : DT_LONG;
    case 64: return isunsigned ? DT_ULONGINT : DT_LONGINT;
    default:
        ERRPOSTTOKEN(ERR_INVALID_SIZE, true);
        return isunsigned ? DT_UINTEGER : DT_INTEGER;
    }
}

DTYPE CSIZEDINTEGER(DTYPE plain, bool isunsigned) {
    // The keyword is already consumed, so `plain` is the caller's reading of it, which in the QB
    // dialect is SHORT for INTEGER.
    if( LEXTOKENID() != TK_LT ) return plain;
    DTYPE type;
    {
        // It has to stand before LEXADVANCE, which reads on into the size. The inner block ends it
        // as soon as the size is known, so it does not reach what follows the '>'.
        EXPRCONTEXT context(EXPR_GREATERENDS);  // so that ">=" stays two tokens
        LEXADVANCE();
        type = HBITSTOINTTYPE(HCONSTINTOF(CEXPRNOGREATER(), DT_INTEGER), isunsigned);
    }
    if( !LEXACCEPTTOKEN(TK_GT) ) ERRPOSTTOKEN(ERR_EXPECTED_GREATER, true);
    return type;
}

static bool setvalist(const TYPESPEC &spec) {
    // ANY takes the va_list alias without a change of its own. For a UDT the kind is stored in the
    // type's symbol, so it holds for each later use of that type; the old kind is masked out
    // first.
    if( !DTYPEISUDT(spec.type) ) return DTYPEPLAIN(spec.type) == DT_ANY;
    unsigned &options = spec.subtype->udt.options;
    options = (options & ~unsigned(UDTOPT_VALISTMASK)) | unsigned(COREVALISTKIND()) << UDTOPT_VALISTSHIFT;
    return true;
}

// Replaces the alias bits and keeps the rest of the type, such as CONST.
static DTYPE withalias(DTYPE type, DTBASE alias) { return (type & ~DT_ALIASMASK) | unsigned(alias) << DT_ALIASSHIFT; }

static void CTYPEALIASSPEC(TYPESPEC &spec) {
    if( !LEXACCEPTTOKEN(KW_ALIAS) ) return;
    if( LEXTOKENCLASS() != TKCLASS_STRING ) return ERRPOSTTOKEN(ERR_SYNTAX_ERROR);

    std::string text = TXTLOWERCOPY(LEXTOKENTEXT());
    // No PTR has been read at this point, so the alias is judged against the base and "any alias
    // "char" ptr" marks the ANY.
    const DTBASE base = DTYPEBASE(spec.type);
    const bool islong = base == DT_LONG || base == DT_ULONG;
    if( text.empty() ) {
        ERRPOSTTOKEN(ERR_ALIAS_NAME_STRING_IS_EMPTY);
    } else if( text == "long" && islong ) {
        // Only a 64-bit target other than Unix changes the type here; elsewhere the word is
        // accepted and has no effect.
        if( CORETARGET64BIT() && !(env.targetbits & TARGET_UNIX) )
            spec.type = withalias(spec.type, base == DT_LONG ? DT_INTEGER : DT_UINTEGER);
    } else if( text == "char" && (base == DT_ANY || base == DT_BYTE || base == DT_UBYTE) ) {
        spec.type = withalias(spec.type, DT_ZSTRING);
    } else if( (text == "__builtin_va_list" || text == "__builtin_va_list[]") && setvalist(spec) ) {
        // The text is compared before setvalist runs, because that call changes the struct and
        // must not do so for another alias.
        spec.type = withalias(spec.type, DT_VALIST);
    } else {
        ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
    }
    // A refused string is consumed as well, so the parser goes on behind it.
    LEXADVANCE();
}

static FULLTYPE procptrresult(SYMBOLREC *proc, unsigned pattrib, bool isfunction) {
    if( LEXTOKENID() != KW_AS ) {
        // A SUB has no result, which ANY stands for. A FUNCTION needs the AS, and INTEGER fills in
        // when it is absent.
        if( !isfunction ) return { DT_ANY };
        ERRPOSTTOKEN(ERR_EXPECTED_EXPLICIT_RESULT_TYPE);
        return { DT_INTEGER };
    }
    // AS behind a SUB is a fault, yet its type is still read below, so that its tokens do not
    // confuse what follows. The result is then dropped in favour of ANY.
    if( !isfunction ) ERRPOSTTOKEN(ERR_SYNTAX_ERROR);

    static int depth;  // the name of each holds all those behind it
    if( depth == MAX_TYPE_NESTING ) {
        ERRPOSTTOKEN(ERR_RECURSION_LEVEL_TOO_DEEP);
        HSKIPSTMT();
        return { DT_INTEGER };
    }
    // The count is shared by all nested readings, so no return may come between the two changes of
    // it.
    depth++;
    const FULLTYPE result = CPROCRESULTTYPE(pattrib, proc, true);
    depth--;
    return isfunction ? result : FULLTYPE{ DT_ANY };
}

static SYMBOLREC *CPROCPTRTYPESPEC(bool isfunction) {
    bool isexplicit;
    CALLCONV conv = CPROCCALLCONV(CALLCONV_NONE, isexplicit);
    // The nameless procedure exists first because the parameter list is attached to it. The steps
    // then follow the order of the source text: convention, parameters, BYREF, result.
    SYMBOLREC *proc = SYMBALLOCPROCSYM({});
    CPARAMLIST(nullptr, proc, conv, true);
    unsigned pattrib = 0;
    CPROCBYREFRESULT(pattrib, isfunction);
    const FULLTYPE result = procptrresult(proc, pattrib, isfunction);
    return SYMBMAKEPROCPTRTYPE(proc, result.type, result.subtype, 0, pattrib, conv);
}

// A keyword that is a type. False when it is none.
static bool basekeyword(TYPESPEC &spec) {
    // Kept because the token is gone after LEXADVANCE, and the steps behind it still ask which
    // word it was.
    const TOKENID token = LEXTOKENID();
    bool takesalias = false;
    switch( token ) {
    case KW_ANY:      spec.type = DT_ANY; takesalias = true; break;
    case KW_BOOLEAN:  spec.type = DT_BOOLEAN; break;
    case KW_BYTE:     spec.type = DT_BYTE; takesalias = true; break;
    case KW_UBYTE:    spec.type = DT_UBYTE; takesalias = true; break;
    case KW_SHORT:    spec.type = DT_SHORT; break;
    case KW_USHORT:   spec.type = DT_USHORT; break;
    case KW_INTEGER:  spec.type = COREISQB() ? DT_SHORT : DT_INTEGER; break;
    case KW_UINTEGER: spec.type = DT_UINTEGER; break;
    case KW_LONG:     spec.type = DT_LONG; takesalias = true; break;
    case KW_ULONG:    spec.type = DT_ULONG; takesalias = true; break;
    case KW_LONGINT:  spec.type = DT_LONGINT; break;
    case KW_ULONGINT: spec.type = DT_ULONGINT; break;
    case KW_SINGLE:   spec.type = DT_SINGLE; break;
    case KW_DOUBLE:   spec.type = DT_DOUBLE; break;
    case KW_STRING:   spec.type = DT_STRING; break;
    case KW_ZSTRING:  spec.type = DT_ZSTRING; break;
    case KW_WSTRING:  spec.type = DT_WSTRING; break;
    case KW_SUB: case KW_FUNCTION: spec.type = DT_PROCPTR; break;
    default: return false;
    }
    LEXADVANCE(LEXOPT_NOSUFFIX);
    if( token == KW_INTEGER || token == KW_UINTEGER ) spec.type = CSIZEDINTEGER(spec.type, token == KW_UINTEGER);
    if( takesalias ) CTYPEALIASSPEC(spec);
    if( spec.type == DT_PROCPTR ) spec.subtype = CPROCPTRTYPESPEC(token == KW_FUNCTION);
    // A length of 0 marks a character type whose length is open. finishtype then fills in one
    // character or, under TYPEOPT_CHECKSTRPTR, reports it.
    spec.length = DTYPEISCHARS(spec.type) ? 0 : sizeofrow(spec.type);
    return true;
}

// ---- user types

static bool usertype(SYMBOLREC *sym, TYPESPEC &spec) {
    // True means that the name was consumed. On false the token is untouched, so the caller can
    // try the next symbol of that name.
    switch( sym->kind ) {
    case SYMB_STRUCT:
        LEXADVANCE(LEXOPT_NOSUFFIX);
        spec.type = DT_STRUCT;
        spec.subtype = sym;
        spec.length = sym->length;
        CTYPEALIASSPEC(spec);
        return true;
    case SYMB_ENUM:
        LEXADVANCE(LEXOPT_NOSUFFIX);
        spec.type = DT_ENUM;
        spec.subtype = sym;
        spec.length = sizeofrow(DT_ENUM);
        return true;
    case SYMB_TYPEDEF:
        // Reported, but the type is used all the same.
        if( !SYMBCHECKACCESS(sym) ) ERRPOSTTOKEN(ERR_ILLEGAL_MEMBER_ACCESS);
        LEXADVANCE(LEXOPT_NOSUFFIX);
        spec.type = sym->type;
        spec.subtype = sym->subtype;
        spec.length = sym->length;
        // An alias of "zstring * 10" passes on that its length was written, not just the number.
        spec.haslength = sym->stats & STAT_EXPLICITLEN;
        return true;
    default:
        return false;
    }
}

static bool usertypein(const SYMBCHAIN *chain, TYPESPEC &spec) {
    // Walks the scopes of the chain and, in each, the symbols that share the name. Variables and
    // procedures are stepped over, and the first type wins.
    for( ; chain; chain = chain->next )
        for( SYMBOLREC *sym = chain->sym; sym; sym = sym->hashnext )
            if( usertype(sym, spec) ) return true;
    return false;
}

static bool isptrword(int token) { return token == KW_PTR || token == KW_POINTER; }

static bool namedtype(TYPESPEC &spec, unsigned options) {
    if( HISWITHMEMBER() ) return false;
    if( options & TYPEOPT_ISTYPEOF ) {  // it asks for members, too: "T.x" begins with the type
        CPASSQUALIFIERS();
        if( usertypein(LEXTOKENCHAIN(), spec) ) return true;
        if( !isptrword(LEXAHEADID()) ) return false;  // "Item ptr" behind a field "item"
    }
    constexpr unsigned names = NAMEOPT_DEFAULT | NAMEOPT_UDT;
    SYMBOLREC *parent;
    const SYMBCHAIN *chain = CNAMELOOKUP(parent, names);
    if( usertypein(chain, spec) ) return true;

    // Only a type can stand here, so a field hides none: "kind as Kind ptr". TYPE name AS can mean one that follows.
    const bool canfollow = options == TYPEOPT_ALLOWFWDREF;
    // A second lookup is made only for an unqualified name that was found as something other than
    // a type. With canfollow the name is left alone, so that readtarget can take it as a forward
    // reference.
    SYMBCHAIN *hidden = chain && !parent && !canfollow ? SYMBLOOKUPTYPE(LEXTOKENTEXT()) : nullptr;
    if( !hidden ) return false;
    // The token now stands for the type, and the lookup is repeated so that it starts from there.
    HSETTOKENNAME(hidden, nullptr);
    return usertypein(CNAMELOOKUP(parent, names), spec);
}

// ---- what stands around a base

static void makeunsigned(TYPESPEC &spec) {
    // Runs before PTR is read, so UNSIGNED changes the base. An alias that already is a pointer
    // ends in the default branch.
    const DTBASE alias = DTYPEALIAS(spec.type);
    switch( DTYPEISPTR(spec.type) ? DT_POINTER : DTYPEBASE(spec.type) ) {
    case DT_BYTE:    spec.type = withalias(DT_UBYTE, alias); break;
    case DT_SHORT:   spec.type = DT_USHORT; break;
    case DT_INTEGER: spec.type = DT_UINTEGER; break;
    // LONG ALIAS "long" can carry DT_INTEGER as its alias, whose unsigned partner is DT_UINTEGER.
    // Other aliases pass unchanged.
    case DT_LONG:    spec.type = withalias(DT_ULONG, alias == DT_INTEGER ? DT_UINTEGER : alias); break;
    case DT_LONGINT: spec.type = DT_ULONGINT; break;
    default:         ERRPOSTTOKEN(ERR_SYNTAX_ERROR, true); break;
    }
}

static int64_t stringlength() {
    constexpr int64_t LONGEST = int64_t(1) << 40;  // sizes that are computed from it must not overflow
    int64_t length = HCONSTINTOF(CEXPRNOEQUALS(), DT_INTEGER);
    // Zero, negative and oversized lengths are reported and become 1, so a fixed string still has
    // a size.
    if( length >= 1 && length <= LONGEST ) return length;
    ERRPOSTTOKEN(ERR_SYNTAX_ERROR, true);
    return 1;
}

// "* n" behind STRING, ZSTRING or WSTRING.
static void readlength(TYPESPEC &spec, unsigned options) {
    LEXADVANCE();
    int64_t length = stringlength();
    spec.haslength = true;
    switch( DTYPEISPTR(spec.type) ? DT_POINTER : DTYPEBASE(spec.type) ) {
    case DT_STRING:
        // Only the base is exchanged; the other bits of the type stay.
        spec.type = (spec.type & ~DT_BASEMASK) | DT_FIXSTR;
        // STRING * 10 takes 11 bytes, whereas the 10 of ZSTRING * 10 is the whole size. WSTRING *
        // 10 with characters of 4 bytes takes 40.
        spec.length = length + 1;
        break;
    case DT_ZSTRING: spec.length = length; break;
    case DT_WSTRING: spec.length = length * sizeofrow(env.wchartype); break;
    default:         ERRPOSTTOKEN(ERR_SYNTAX_ERROR, true); break;
    }
    if( options & TYPEOPT_ISBYREF ) ERRPOSTTOKEN(ERR_FIXED_LEN_STRING_WITH_BYREF);
}

static void addpointer(DTYPE &type, bool isconst) {
    // The type keeps its present depth, and readpointers still consumes the word.
    if( DTYPEPTRS(type) == DT_MAXPTR ) return ERRPOSTTOKEN(ERR_TOO_MANY_POINTER_LEVELS);
    // CONST is set after the level is added, so it belongs to the new pointer and not to what it
    // points to.
    type = DTYPEADDPTR(type) | (isconst ? DT_CONST : 0);
}

// PTR, CONST PTR ...
static void readpointers(DTYPE &type) {
    for( ;; ) {
        // CONST comes in front of its PTR here, so it is taken first and is a fault when no PTR
        // follows.
        bool isconst = LEXACCEPTTOKEN(KW_CONST, LEXOPT_NOSUFFIX);
        if( !isptrword(LEXTOKENID()) ) {
            if( isconst ) ERRPOSTTOKEN(ERR_EXPECTED_PTR_OR_POINTER);
            return;
        }
        addpointer(type, isconst);
        LEXADVANCE(LEXOPT_NOSUFFIX);
    }
}

static void finishtype(TYPESPEC &spec, unsigned options) {
    // Asked first, because the size of what a pointer leads to does not matter: an incomplete type
    // is fine behind one.
    if( DTYPEISPTR(spec.type) ) {
        spec.length = env.pointersize;
        return;
    }
    // A type that is merely announced has no size, so without a pointer it cannot be used. ANY PTR
    // replaces it, subtype and length included.
    if( DTYPEBASE(spec.type) == DT_FWDREF && !(options & TYPEOPT_ALLOWFWDREF) ) {
        ERRPOSTTOKEN(ERR_INCOMPLETE_TYPE, true);
        spec = { DT_ANYPTR, nullptr, env.pointersize, false };
        return;
    }
    // Left over are character types without a written length, for which CDECLTYPE by default wants
    // a pointer.
    if( spec.length >= 1 || !DTYPEISCHARS(spec.type) ) return;
    if( options & TYPEOPT_CHECKSTRPTR ) {
        ERRPOSTTOKEN(ERR_EXPECTED_POINTER);
        spec.type = DTYPEADDPTR(spec.type);
    }
    spec.length = sizeofrow(spec.type);
}

static void typeofoperand(TYPESPEC &spec) {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    if( !HEXPECTLPAREN() ) return HSKIPTOTOKEN(')', true);
    CTYPEOFARG(spec);
    HEXPECTRPAREN();
}

bool CTYPESPEC(TYPESPEC &spec, unsigned options) {
    spec = {};
    bool isconst = false;
    if( LEXTOKENID() == KW_TYPEOF ) {
        typeofoperand(spec);
    } else {
        isconst = LEXACCEPTTOKEN(KW_CONST, LEXOPT_NOSUFFIX);
        bool isunsigned = LEXACCEPTTOKEN(KW_UNSIGNED, LEXOPT_NOSUFFIX);
        if( !basekeyword(spec) && !namedtype(spec, options) ) {
            if( isunsigned ) ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
            // readtarget builds on this: in "type as const Later x" the CONST survives, and
            // addalias joins it with the forward reference.
            if( isconst ) spec.type = DT_ANY | DT_CONST;
            return false;
        }
        if( isunsigned ) makeunsigned(spec);
    }

    // Noted before readlength moves on. A written length and PTR exclude each other: behind '* n'
    // no pointers are read.
    const bool haslength = LEXTOKENID() == '*';
    if( haslength ) readlength(spec, options);
    // Set before the pointers, so "const zstring ptr" is a pointer to constant text, not a
    // constant pointer.
    if( isconst ) spec.type |= DT_CONST;
    if( !haslength ) readpointers(spec.type);
    finishtype(spec, options);
    return true;
}

void HPOSTNOTYPE(ERRMSGNUM error) {
    const ERRNOTE note(HNOTYPENOTE);
    ERRPOSTTOKEN(error);
}

// So that the declarations behind it count.
static void skipunknowntype() {
    if( LEXTOKENCLASS() != TKCLASS_IDENTIFIER ) return;
    // "x as Foo ptr ptr, y as long" goes on at the comma, although Foo is unknown.
    do LEXADVANCE(); while( isptrword(LEXTOKENID()) );
}

TYPESPEC CDECLTYPE(bool isbyref, bool keepunsized) {
    // BYREF wins over keepunsized. Without either, a bare ZSTRING is refused.
    unsigned options = isbyref ? TYPEOPT_ISBYREF : keepunsized ? TYPEOPT_NONE : TYPEOPT_CHECKSTRPTR;
    TYPESPEC spec;
    bool known = CTYPESPEC(spec, options);
    if( !known ) HPOSTNOTYPE(ERR_EXPECTED_IDENTIFIER);
    // Once the word is corrected, the same reading is tried a second time; only then does INTEGER
    // take its place.
    if( !known && HREADMISSPELTTYPE() ) known = CTYPESPEC(spec, options);
    if( !known ) {
        skipunknowntype();
        return { DT_INTEGER, nullptr, sizeofrow(DT_INTEGER) };
    }
    // ANY has no values of its own, so a declaration with it is reported and becomes ANY PTR.
    if( DTYPEPLAIN(spec.type) != DT_ANY ) return spec;
    ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
    return { DTYPEADDPTR(spec.type), nullptr, env.pointersize };
}

void HCHECKABSTRACTUDT(DTYPE type, SYMBOLREC *subtype) {
    if( DTYPEISUDT(type) && SYMBSTRUCTABSTRACTCOUNT(subtype) > 0 )
        ERRPOSTTOKEN(ERR_UDT_HAS_UNIMPLEMENTED_ABSTRACT_METHODS);
}

void HCHECKUDTTYPEACCESS(TYPESPEC &spec) {
    // The type is tested first because only a UDT has a struct as its subtype. A refused one
    // becomes INTEGER.
    if( !DTYPEISUDT(spec.type) || SYMBCHECKACCESSSTRUCT(spec.subtype) ) return;
    ERRPOSTTOKEN(ERR_ILLEGAL_MEMBER_ACCESS);
    spec = { DT_INTEGER, nullptr, sizeofrow(DT_INTEGER) };
}

// ---- TYPEOF, LEN and SIZEOF: a type or a value

namespace {
// A name that is both: who reads the program should know which one counts.
struct AMBIGUITY {
    SYMBOLREC *type = nullptr, *value = nullptr;

    void findin(const SYMBCHAIN *chain) {
        for( ; chain; chain = chain->next ) {
            for( SYMBOLREC *sym = chain->sym; sym; sym = sym->hashnext ) {
                bool istype = sym->kind == SYMB_STRUCT || sym->kind == SYMB_ENUM || sym->kind == SYMB_TYPEDEF
                              || sym->kind == SYMB_FWDREF;
                // The first find of each sort stays, also across calls: findhidden sets the value
                // before it searches for the type.
                if( istype && !type ) type = sym;
                if( (sym->kind == SYMB_VAR || sym->kind == SYMB_CONST) && !value ) value = sym;
            }
        }
    }

    bool isvaluestype() const {
        // "type Num as Item" is compared by what it stands for, so an alias does not hide that
        // both are the same.
        const SYMBOLREC *subtype = type->kind == SYMB_TYPEDEF ? type->subtype : type;
        return DTYPEPLAIN(value->type) == DTYPEPLAIN(type->type) && value->subtype == subtype;
    }

    // To a method, the field of "item as Item ptr" hides the type. An ALLOCATE wants the type's size, and nobody asks
    // for a pointer's, which is an ENUM's as well; that of other fields is asked for, too, so they keep it.
    void findhidden() {
        value = LEXTOKENCHAIN()->sym;
        SYMBCHAIN *hidden = SYMBLOOKUPTYPE(LEXTOKENTEXT());
        findin(hidden);
        // Both give the same size then, so there is nothing to choose or to warn about.
        if( type && isvaluestype() ) type = nullptr;
        // From here on the token means the type, and the CTYPESPEC that follows reads it as such.
        if( type && type->kind != SYMB_ENUM && DTYPEISPTR(value->type) ) HSETTOKENNAME(hidden, nullptr);
    }

    void find(TOKENID keyword) {
        // Only a lone name, with ')' right behind it, can be either.
        if( LEXTOKENCLASS() != TKCLASS_IDENTIFIER || LEXAHEADID() != ')' ) return;
        const SYMBCHAIN *chain = LEXTOKENCHAIN();
        findin(chain);
        if( type || !chain || keyword == KW_TYPEOF ) return;
        // LEN of a text asks for the text, so a string value is not set aside for a type of its
        // name.
        if( keyword == KW_SIZEOF || !SYMBISSTRING(chain->sym->type) ) findhidden();
    }

    // Nobody asks for the LEN of ENUM Kind where "kind" is a text.
    bool istextbesideenum() const {
        if( !type || type->kind != SYMB_ENUM || !value || !SYMBISSTRING(value->type) ) return false;
        return value->kind == SYMB_CONST || SYMBVARCHECKACCESS(value);
    }

    void warn(TOKENID keyword, bool tooktype) const {
        if( !type || !value ) return;
        // With "item as Item" either reading gives the same size, so no warning is due.
        if( !DTYPEISPTR(value->type) && value->subtype == type ) return;
        if( type->kind == SYMB_ENUM && !tooktype ) return;
        const char *word = keyword == KW_TYPEOF ? "typeof()" : keyword == KW_LEN ? "len()" : "sizeof()";
        HWARNAMBIGUOUS(word, SYMBDUMPPRETTYTOSTR(tooktype ? type : value), tooktype ? value : type);
    }
};
}

static bool isexpression(TOKENID keyword) {
    if( keyword == KW_LEN && COREISQB() ) return true;
    int next = LEXAHEADID(), token = LEXTOKENID();
    if( next == '[' ) return true;
    // A variable often has its type's name: "player.name" is its text then, not the type's field.
    if( next == '.' && keyword != KW_TYPEOF && LEXTOKENCLASS() == TKCLASS_IDENTIFIER )
        return SYMBFINDBYCLASS(LEXTOKENCHAIN(), SYMB_VAR) != nullptr;
    // A '(' behind a name begins a call or an index, but behind TYPEOF, SUB and FUNCTION it
    // belongs to a type.
    if( next == '(' ) return token != KW_TYPEOF && token != KW_SUB && token != KW_FUNCTION;
    // '*' and '<' can continue a type, as in "string * 5" and "integer<32>"; other operators mean
    // a value.
    return LEXAHEADCLASS() == TKCLASS_OPERATOR && next != '*' && next != TK_LT;
}

ASTNODEREC *CTYPEORVALUE(TOKENID keyword, TYPESPEC &spec) {
    AMBIGUITY names;
    // Has to come before the type is read: it looks at the name token and may point it at a hidden
    // type.
    names.find(keyword);
    CPASSQUALIFIERS();
    const bool isvalue = isexpression(keyword) || (keyword == KW_LEN && names.istextbesideenum());
    if( !isvalue && CTYPESPEC(spec, TYPEOPT_ISTYPEOF) && !CUDTTYPEMEMBER(spec, keyword == KW_LEN) ) {
        names.warn(keyword, true);
        return nullptr;
    }
    names.warn(keyword, false);
    ASTNODEREC *expr = CEXPRWHOLEARRAY();
    if( !expr ) {
        ERRPOSTTOKEN(ERR_EXPECTED_EXPRESSION);
        return ASTCREATECONSTINT(0);
    }
    // a() names the array
    if( expr->sym && SYMBISARRAY(expr->sym) ) HACCEPTEMPTYPARENS();
    return expr;
}

void CTYPEOFARG(TYPESPEC &spec) {
    ASTPUSHTEMPSCOPE();
    ASTNODEREC *expr = CTYPEORVALUE(KW_TYPEOF, spec);
    // The scope is closed before the early return, so push and pop stay paired when a type was
    // read. TYPEOF needs no value, so the temporaries are dropped.
    ASTTEMPSCOPEDISCARD(ASTPOPTEMPSCOPE());

    if( !expr ) return;
    expr = ASTUNWRAPNIDXARRAY(expr);
    spec.type = expr->type;
    spec.subtype = expr->subtype;
    spec.length = ASTEXPRBYTESIZE(expr, spec.haslength);
    ASTFREETREE(expr);
}

// ---- TYPE name AS type

namespace {
// The aliased type, or the name of one that is declared later.
struct ALIASTARGET {
    TYPESPEC    spec;
    std::string forward;
};
}

static ALIASTARGET readtarget() {
    ALIASTARGET target;
    if( CTYPESPEC(target.spec, TYPEOPT_ALLOWFWDREF) ) return target;
    // ANY is the neutral base for a name that follows; a CONST that was read is already in the
    // type and stays.
    if( DTYPEISNONE(target.spec.type) ) target.spec.type = DT_ANY;
    if( LEXATNAME() ) {
        target.forward = LEXTAKETEXT();
    } else {
        ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
        // The made-up name lets addalias go on as with a real one.
        target.forward = SYMBMAKETEMPNAME();
        HSKIPTOTOKEN(TK_EOL);
    }
    readpointers(target.spec.type);
    return target;
}

static std::string readaliasname() {
    CNAMEPREFIXCHECK();
    if( !LEXATWORD() ) {
        ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
        return SYMBMAKELABELNAME();
    }
    HCHECKPERIODS();
    return LEXTAKETEXT();
}

static SYMBOLREC *forwardreference(const std::string &name, unsigned attribs) {
    SYMBOLREC *sym = SYMBNEWFWDREF(name);
    // No new symbol means that the name is taken. An earlier forward reference is shared, as
    // happens with several aliases of one later type; anything else is a duplicate.
    if( sym ) {
        sym->attrib |= attribs & ATTR_VISIBILITY;
        return sym;
    }
    sym = SYMBLOOKUPBYNAMEANDCLASS(symb.ns, name, SYMB_FWDREF);
    if( sym ) return sym;
    ERRPOSTTOKEN(ERR_DUPLICATED_DEFINITION);
    return SYMBNEWFWDREF(SYMBMAKELABELNAME());
}

static void addalias(const std::string &name, const ALIASTARGET &target, unsigned attribs) {
    TYPESPEC spec = target.spec;
    if( !target.forward.empty() ) {
        // Names ignore case, so "type foo as FOO" names itself. It gets no forward reference,
        // which would wait for the alias itself.
        bool isself = TXTUPPERCOPY(name) == TXTUPPERCOPY(target.forward);
        if( !isself ) {
            spec.type |= DT_FWDREF;
            spec.subtype = forwardreference(target.forward, attribs);
        }
        // -1 marks a size that is not known yet.
        spec.length = isself ? 0 : -1;
    }

    if( SYMBOLREC *alias = SYMBNEWTYPEALIAS(name, spec.type, spec.subtype, spec.length) ) {
        if( spec.haslength ) alias->stats |= STAT_EXPLICITLEN;
        alias->attrib |= attribs & ATTR_VISIBILITY;
        return;
    }
    const SYMBOLREC *old = SYMBLOOKUPBYNAMEANDCLASS(symb.ns, name, SYMB_TYPEDEF);
    // Repeating an alias with the same type and subtype is allowed and changes nothing.
    if( !old || old->type != spec.type || old->subtype != spec.subtype ) ERRPOSTTOKEN(ERR_DUPLICATED_DEFINITION, true);
}

void CTYPEDEFLIST(unsigned attribs) {
    if( !HCHECKSTMTALLOWED(STMT_ANYWHERE) ) return HSKIPTOTOKEN(TK_EOL);
    LEXADVANCE();
    const ALIASTARGET target = readtarget();
    // One target serves all names: "type as long a, b" makes two aliases of LONG.
    do addalias(readaliasname(), target, attribs);
    while( HACCEPTCOMMA() );
}

void CTYPEDEFPAIRS(unsigned attribs, std::string_view firstname) {
    if( !HCHECKSTMTALLOWED(STMT_ANYWHERE) ) return HSKIPTOTOKEN(TK_EOL);
    // The caller has consumed the first name; each later one is read behind its comma and has a
    // target of its own.
    for( std::string name(firstname);; name = readaliasname() ) {
        if( !LEXACCEPTTOKEN(KW_AS) ) ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
        addalias(name, readtarget(), attribs);
        if( !HACCEPTCOMMA() ) return;
    }
}
