// Atoms of expressions: what a name stands for, literals, and calls of functions.

#include "parser/expressions/atom.h"

#include "ast/bop.h"
#include "ast/call.h"
#include "ast/const.h"
#include "ast/init.h"
#include "ast/temp.h"
#include "ast/tree.h"
#include "ast/var.h"
#include "core/env.h"
#include "core/error.h"
#include "core/escape.h"
#include "core/text.h"
#include "lexer/lex.h"
#include "parser/ambiguous-names.h"
#include "parser/built-ins/builtin.h"
#include "parser/declarations/type.h"
#include "parser/expressions/call.h"
#include "parser/expressions/expr.h"
#include "parser/expressions/variable.h"
#include "parser/notes.h"
#include "parser/qualified-name.h"
#include "parser/recovery.h"
#include "parser/statements/ident.h"
#include "symbols/access.h"
#include "symbols/const.h"
#include "symbols/lookup.h"
#include "symbols/member.h"
#include "symbols/var.h"

#include <charconv>

// Turns one atom of an expression, such as a literal, a name or a call, into an AST node.
// CATOMBYCLASS picks the path by the class of the current token: literals become constants, while
// names go through a lookup chain to CIDENTIFIER and CIDENTATOM, which try symbol after symbol
// until one gives a term. Null means that nothing here formed an atom; some error paths give a
// constant 0 instead, so that parsing can go on. The functions share the lexer's position, so a
// token must be read and checked before LEXADVANCE passes it.
static ASTNODEREC *zero() { return ASTCREATECONSTINT(0); }

// ---- literals

namespace {
struct RADIXTEXT {
    int              radix;
    // A view into the text given to splitradix, so it must not outlive that text.
    std::string_view digits;
};
}

// &H1F, &O17, &17, &B101; everything else is decimal.
static RADIXTEXT splitradix(std::string_view text) {
    if( text.empty() || text[0] != '&' ) return { 10, text };
    text.remove_prefix(1);
    // "&O17" drops the letter and "&17" keeps both digits, yet both give 15 in radix 8. A lone "&"
    // leaves no digits, which integervalue reads as 0.
    switch( text.empty() ? 0 : text[0] ) {
    case 'H': case 'h': return { 16, text.substr(1) };
    case 'B': case 'b': return { 2, text.substr(1) };
    case 'O': case 'o': return { 8, text.substr(1) };
    default:            return { 8, text };
    }
}

static uint64_t integervalue(std::string_view text) {
    RADIXTEXT number = splitradix(text);
    uint64_t value = 0;
    auto result = std::from_chars(number.digits.data(),
                                  number.digits.data() + number.digits.size(), value, number.radix);
    // from_chars leaves value untouched on overflow, so without this test a number that is too big
    // would read as 0. It is held at the largest value instead.
    return result.ec == std::errc::result_out_of_range ? UINT64_MAX : value;
}

// The text is taken by value because the exponent letter is rewritten in it: from_chars knows only
// "e", so "1.5D3" becomes "1.5e3" and gives 1500.
static double floatvalue(std::string text) {
    if( !text.empty() && text[0] == '&' ) return double(integervalue(text));
    for( char &c : text )
        if( c == 'd' || c == 'D' ) c = 'e';
    double value = 0;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), value);
    // from_chars reports overflow and underflow alike and leaves value at 0; strtod tells them
    // apart.
    return result.ec == std::errc::result_out_of_range ? strtod(text.c_str(), nullptr) : value;  // infinity or 0
}

ASTNODEREC *CNUMBERTOKEN(bool advance) {
    const TOKENREC &token = LEXTOKEN();
    DTYPE type = token.type;
    ASTNODEREC *node;
    if( DTYPEROWOF(type).cls == DTCLASS_FLOAT ) {
        double value = floatvalue(token.text);
        // A single is rounded to float precision here, so that the constant equals what a single
        // can hold: 0.1 becomes about 0.100000001.
        node = ASTCREATECONSTFLT(DTYPEPLAIN(type) == DT_SINGLE ? double(float(value)) : value, type);
    } else {
        // The cast keeps the bit pattern, so &HFFFFFFFFFFFFFFFF becomes -1.
        node = ASTCREATECONSTINT(int64_t(integervalue(token.text)), type);
    }
    if( advance ) LEXADVANCE();
    return node;
}

static bool warnsescapes(const TOKENREC &token) {
    return token.hasescape && token.id != TK_STRLIT_RAW && (COREOPTIONGET(OPT_PEDANTIC) & PEDANTIC_ESCAPE);
}

static ASTNODEREC *wideliteral(const TOKENREC &token) {
    if( token.id == TK_STRLIT_ESC ) {
        size_t characters;
        const std::u16string text  = TXTMARKESCAPESW(token.wtext, characters);
        const std::string    bytes = TXTENCODEBYTES(text);
        // With no bytes from TXTENCODEBYTES the literal stays wide, in a variable of its own;
        // otherwise it becomes a narrow literal, although its token is of type DT_WSTRING.
        return bytes.empty() ? ASTCREATEVAR(SYMBWSTRLITERALVAR(text)) : ASTCREATESTRLIT(bytes);
    }
    if( warnsescapes(token) && TXTHASESCAPEW(token.wtext) ) ERRWARNHERE(WARN_POSSIBLE_ESCAPE_SEQUENCE);
    return ASTCREATEWSTRLIT(token.wtext);
}

static ASTNODEREC *narrowliteral(const TOKENREC &token) {
    if( token.id == TK_STRLIT_ESC ) {
        size_t characters;
        bool unicode;
        std::string text = TXTMARKESCAPES(token.text, characters, unicode);
        // The escapes decide the width: a narrow token becomes a wide literal when TXTMARKESCAPES
        // sets unicode. Otherwise the length is the count it reports, not the size of the marked
        // text.
        return ASTCREATEVAR(unicode ? SYMBWSTRLITERALVAR(TXTDECODE(text))
                                    : SYMBSTRLITERALVAR(text, int64_t(characters)));
    }
    if( warnsescapes(token) && TXTHASESCAPE(token.text) )
        ERRWARNHERE(WARN_POSSIBLE_ESCAPE_SEQUENCE, token.text, ERRFORM_COLON | ERRFORM_QUOTED);
    return ASTCREATESTRLIT(token.text);
}

// Literals that follow each other are joined from the left: "a" "b" "c" becomes ("a" + "b") + "c".
ASTNODEREC *CSTRINGTOKEN(bool advance) {
    ASTNODEREC *joined = nullptr;
    do {
        const TOKENREC &token = LEXTOKEN();
        ASTNODEREC *node = token.type == DT_WSTRING ? wideliteral(token) : narrowliteral(token);
        joined = joined ? ASTCREATEBOP(OP_ADD, joined, node) : node;
        // Without advance the token stays current, so the loop would read the same literal for
        // ever.
        if( !advance ) break;
        LEXADVANCE();
    } while( LEXTOKENCLASS() == TKCLASS_STRING );
    return joined;
}

// ---- calls

ASTNODEREC *CFUNCTIONCALL(SYMBOLREC *parent, SYMBOLREC *proc, ASTNODEREC *procptr,
                          ASTNODEREC *instance, unsigned calloptions) {
    if( !proc ) return nullptr;
    CALLARGLIST args{};
    unsigned options = calloptions | CALLOPT_PARENS;
    // The instance goes into the list before CCALLWITHARGS deals with the written arguments.
    HADDINSTANCEARG(proc, instance, args, options);

    // Kept in a variable because the parenthesis is passed below, while the closing one and the
    // note still depend on it.
    const bool isproperty = proc->pattrib & PATTR_PROPERTY, parens = LEXTOKENID() == '(';
    if( isproperty ) {
        options |= CALLOPT_PROPGET;
        HCHECKPROPERTY(proc, false, parens);
    }
    if( parens ) LEXADVANCE();
    else options |= CALLOPT_ARGSREADY;
    ASTNODEREC *call = CCALLWITHARGS(parent, proc, procptr, args, options);
    if( parens ) HEXPECTRPAREN();

    // A call without a result cannot be an operand, unless it returns by reference. The symbol is
    // tested for null first, since the node that comes back need not have one.
    if( DTYPEPLAIN(call->type) != DT_ANY || (call->sym && (call->sym->pattrib & PATTR_RETURNBYREF)) )
        return CPOSTFIXCHAIN(ASTWRAPBYREFRESULT(call));
    // The note must be in scope when the error is posted, so it is declared before it.
    const ERRNOTE note([=] { return parens ? std::string() : HPOINTERNOTE(proc); });
    ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
    ASTFREETREE(call);
    return zero();
}

static ASTNODEREC *CFUNCTIONATOM(SYMBOLREC *parent, SYMBOLREC *proc, unsigned calloptions = 0) {
    LEXADVANCE(!(proc->attrib & ATTR_SUFFIXED) ? LEXOPT_NOSUFFIX
             : proc->stats & STAT_RTL ? LEXOPT_STRINGSUFFIX : LEXOPT_DIALECTSUFFIX);
    return CFUNCTIONCALL(parent, proc, nullptr, nullptr, calloptions);
}

ASTNODEREC *CMETHODCALL(SYMBOLREC *method, ASTNODEREC *instance, unsigned calloptions) {
    LEXADVANCE(LEXOPT_DIALECTSUFFIX);
    // Inside an expression the result is needed, so this is a function call; elsewhere the same
    // name starts a call statement.
    if( parser.exprflags & (EXPR_INSIDE | EXPR_OPERAND) )
        return CFUNCTIONCALL(nullptr, method, nullptr, instance, calloptions);
    return CCALLSTATEMENT(nullptr, method, nullptr, instance, false, calloptions);
}

// An initialiser without a place, so that what it is given to is filled at once.
static ASTNODEREC *copyof(ASTNODEREC *object, SYMBOLREC *temp) {
    ASTNODEREC *ini = ASTOPENTYPEINI(temp->type, temp->subtype, true);
    ASTTYPEINIPUTASSIGN(ini, object, temp);
    ASTCLOSETYPEINI(ini, false);
    // The initialiser still refers to temp as its target. That reference is cleared before the
    // symbol is deleted, or the tree would point to a dead symbol.
    ASTSWAPSYMINTREE(ini, temp, nullptr);
    ASTUNTRACKTEMP(temp);
    SYMBDELSYMBOL(temp);
    return ini;
}

// Expects the type's name to be passed already and udt to have constructors, as constructedtype
// ensures. Without parentheses the constructor is called with the instance alone.
ASTNODEREC *CTEMPCONSTRUCT(SYMBOLREC *udt) {
    SYMBOLREC *temp = SYMBADDTEMPVAR(DT_STRUCT, udt);
    ASTTRACKTEMP(temp);
    const bool parens = LEXACCEPTTOKEN('(');

    CALLARGLIST args{};
    unsigned options = CALLOPT_PARENS | CALLOPT_MAYCOPY;
    SYMBOLREC *ctors = SYMBSTRUCTCTORS(udt);
    HADDINSTANCEARG(ctors, ASTCREATEVAR(temp), args, options);
    if( !parens ) options |= CALLOPT_ARGSREADY;
    ASTNODEREC *call = CCALLWITHARGS(nullptr, ctors, nullptr, args, options);
    if( parens ) HEXPECTRPAREN();
    // CALLOPT_MAYCOPY lets something other than a constructor call come back. That is then the
    // object to copy, and the temporary is given up in copyof.
    const bool iscall = call->kind == NODE_CALL && (call->sym->pattrib & PATTR_CONSTRUCTOR);
    return iscall ? ASTCREATECALLCTOR(call, ASTCREATEVAR(temp)) : copyof(call, temp);
}

// ---- names

ASTNODEREC *CCONSTNAME(SYMBOLREC *constant) {
    HPASSOVERMISUSE(constant);
    // Checked before the name is passed, so that the error falls on the name. The constant is used
    // all the same.
    if( !SYMBCHECKACCESS(constant) ) ERRPOSTTOKEN(ERR_ILLEGAL_MEMBER_ACCESS);
    LEXADVANCE(LEXOPT_DIALECTSUFFIX);
    return ASTCREATEFROMCONSTSYM(constant);
}

// Declared ahead because the two call each other: symbolterm comes here for BASE, and this leads
// back to it through CIDENTATOM.
static ASTNODEREC *CBASEMEMBER();

// T(...) in an expression makes an object, when T has constructors. What is to be written to is a variable's:
// with "t.x = 1" a T of its own would be gone at once.
static ASTNODEREC *constructedtype(SYMBOLREC *udt) {
    // Null is returned before any token is taken, so CIDENTATOM can go on to the next symbol of
    // the same name.
    if( !SYMBISSTRUCT(udt) || !SYMBSTRUCTCTORS(udt) ) return nullptr;
    if( !(parser.exprflags & EXPR_INSIDE) && LEXAHEADID() == '.' ) return nullptr;
    HCHECKABSTRACTUDT(udt->type, udt);
    LEXADVANCE(LEXOPT_NOSUFFIX);
    return CPOSTFIXCHAIN(CTEMPCONSTRUCT(udt));
}

static ASTNODEREC *symbolterm(SYMBOLREC *parent, SYMBCHAIN *chain, SYMBOLREC *sym, unsigned calloptions) {
    switch( sym->kind ) {
    case SYMB_VAR:     return CVARIABLEEX(chain);
    case SYMB_CONST:   return CCONSTNAME(sym);
    case SYMB_PROC:    return CFUNCTIONATOM(parent, sym, calloptions);
    case SYMB_KEYWORD: return LEXTOKENID() == KW_BASE ? CBASEMEMBER() : CBUILTINFUNC(sym);
    case SYMB_STRUCT:
    case SYMB_CLASS:   return constructedtype(sym);
    // An alias of a structure constructs that structure; an alias of, say, an integer gives no
    // term.
    case SYMB_TYPEDEF: return DTYPEISUDT(sym->type) ? constructedtype(sym->subtype) : nullptr;
    case SYMB_FIELD:   return CIMPLICITDATAMEMBER(parent, calloptions);
    case SYMB_RESERVED:
        ERRPOSTTOKEN(ERR_ILLEGAL_USE_OF_RESERVED_SYMBOL);
        return nullptr;
    default:
        return nullptr;
    }
}

// INPUT$ is a function, though INPUT has no type.
static bool isinputfunction(const SYMBOLREC *sym, DTYPE suffix) {
    return sym->kind == SYMB_KEYWORD && sym->keyword.id == KW_INPUT && suffix == DT_STRING;
}

static ASTNODEREC *qbterm(SYMBOLREC *parent, SYMBCHAIN *chain) {
    DTYPE deftype = SYMBGETDEFTYPE(LEXTOKENTEXT());
    DTYPE suffix = LEXTOKEN().suffix ? LEXTOKENTYPE() : DT_NONE;
    for( ; chain; chain = chain->next ) {
        SYMBOLREC *var = nullptr;
        for( SYMBOLREC *sym = chain->sym; sym; sym = sym->hashnext ) {
            if( !HFITSNAME(sym, suffix, deftype) && !isinputfunction(sym, suffix) ) continue;
            switch( sym->kind ) {
            case SYMB_CONST:   return CCONSTNAME(sym);
            case SYMB_PROC:    return CFUNCTIONATOM(parent, sym);
            case SYMB_KEYWORD: return CBUILTINFUNC(sym);
            // A variable is only remembered, since a constant, procedure or keyword later in the
            // same list goes before it. With variable A listed ahead of function A, the function
            // is called.
            case SYMB_VAR:     if( !var && SYMBVARCHECKACCESS(sym) ) var = sym; break;
            default:           break;
            }
        }
        // Reached once this link's list is done, so a variable here still goes before anything in
        // later links.
        if( var ) return CVARIABLEEX(var);
    }
    return nullptr;
}

static ASTNODEREC *CIDENTATOM(SYMBOLREC *parent, SYMBCHAIN *chain, unsigned calloptions = 0) {
    if( COREISQB() ) return qbterm(parent, chain);
    for( ; chain; chain = chain->next ) {
        for( SYMBOLREC *sym = chain->sym; sym; ) {
            // Read beforehand, so that the walk does not depend on sym after symbolterm has run.
            SYMBOLREC *next = sym->hashnext;
            if( ASTNODEREC *term = symbolterm(parent, chain, sym, calloptions) ) return term;
            sym = next;
        }
    }
    return nullptr;
}

static ASTNODEREC *CIDENTIFIER(SYMBOLREC *parent, SYMBCHAIN *chain) {
    if( chain && !parent ) chain = HMEANTINEXPR(chain);
    if( chain )
        if( ASTNODEREC *term = CIDENTATOM(parent, chain) ) return term;

    if( !COREISQB() && !LEXATWORD() ) return nullptr;  // a faulty name, which is passed already
    // In the preprocessor a name without a term stands for its own text in capitals: foo gives
    // "FOO".
    if( parser.exprflags & EXPR_PREPROCESSOR ) return ASTCREATESTRLIT(TXTUPPERCOPY(LEXTAKETEXT()));
    if( !COREISQB() && LEXTOKENCLASS() == TKCLASS_KEYWORD ) return nullptr;
    // The cast chooses the overload for chains, as qbterm passes a symbol to the other one. A null
    // chain means that no symbol was found for the name.
    return CVARIABLEEX(static_cast<SYMBCHAIN *>(nullptr));
}

static ASTNODEREC *periodatom(SYMBOLREC *parent) {
    if( LEXTOKENID() != '.' ) return nullptr;
    // A period may begin a member of the WITH object or a qualified name; WITH is asked first,
    // before CNAMELOOKUP reads on.
    if( HISWITHMEMBER() ) return CWITHVARIABLE();
    SYMBCHAIN *chain = CNAMELOOKUP(parent, NAMEOPT_DEFAULT | NAMEOPT_UDT);
    return chain ? CIDENTATOM(parent, chain) : nullptr;
}

ASTNODEREC *CATOMBYCLASS(SYMBOLREC *parent, SYMBCHAIN *chain) {
    // A chain from the caller counts as an identifier whatever the token is, and saves the lookup.
    switch( chain ? TKCLASS_IDENTIFIER : LEXTOKENCLASS() ) {
    case TKCLASS_IDENTIFIER: case TKCLASS_KEYWORD: case TKCLASS_BUILTIN:
        if( !chain ) chain = CNAMELOOKUP(parent, NAMEOPT_DEFAULT | NAMEOPT_UDT);
        return CIDENTIFIER(parent, chain);
    case TKCLASS_NUMBER:    return CNUMBERTOKEN();
    case TKCLASS_STRING:    return CSTRINGTOKEN();
    // In the QB dialect an operator word may also be a name, if the lexer found symbols for it.
    case TKCLASS_OPERATOR:  return COREISQB() && LEXTOKENCHAIN() ? CIDENTIFIER(parent, LEXTOKENCHAIN()) : nullptr;
    case TKCLASS_DELIMITER: return periodatom(parent);
    default:                return nullptr;
    }
}

static ASTNODEREC *CBASEMEMBER() {
    SYMBOLREC *base = HPASSBASES();
    // CALLOPT_NOVIRTUAL binds the call to the base's own method. With virtual dispatch, an
    // override that calls BASE.f would end up in itself again.
    return base ? CIDENTATOM(base->subtype, SYMBNEWCHAINPOOL(base), CALLOPT_NOVIRTUAL) : zero();
}
