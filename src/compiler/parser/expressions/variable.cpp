// Variables in expressions, with the indices, members and dereferences behind them.
//
// Members are reached through addresses: each field is a dereference of the object's address plus the
// field's offset. Array indices count from the element whose indexes are all 0, in bytes.

#include "parser/expressions/variable.h"

#include "ast/bop.h"
#include "ast/build.h"
#include "ast/call.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/index.h"
#include "ast/mem.h"
#include "ast/place.h"
#include "ast/proc.h"
#include "ast/tree.h"
#include "ast/var.h"
#include "core/env.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "parser/expressions/atom.h"
#include "parser/expressions/call.h"
#include "parser/expressions/expr.h"
#include "parser/notes.h"
#include "parser/qualified-name.h"
#include "parser/recovery.h"
#include "parser/statements/ident.h"
#include "symbols/access.h"
#include "symbols/linker-name.h"
#include "symbols/lookup.h"
#include "symbols/member.h"
#include "symbols/nesting.h"
#include "symbols/overload.h"
#include "symbols/var.h"

static ASTNODEREC *zero() { return ASTCREATECONSTINT(0); }
static ASTNODEREC *add(ASTNODEREC *left, ASTNODEREC *right) { return ASTCREATEBOP(OP_ADD, left, right); }
static ASTNODEREC *mul(ASTNODEREC *left, ASTNODEREC *right) { return ASTCREATEBOP(OP_MUL, left, right); }

static bool isproptr(DTYPE type) { return DTYPEPLAIN(type) == DT_PROCPTR; }

static bool emptyparensfollow() { return LEXTOKENID() == '(' && LEXAHEADID() == ')'; }
static bool checksarray() { return parser.exprflags & EXPR_CHECKARRAY; }
static bool indexfollows() { return LEXTOKENID() == '(' && !(parser.exprflags & EXPR_PARENNOTINDEX); }

// ---- indices

static ASTNODEREC *HINDEXEXPR() {
    if( ASTNODEREC *expr = CEXPRMAIN() ) return expr;
    ERRPOSTTOKEN(ERR_EXPECTED_EXPRESSION);
    return zero();
}

// Takes over the index and returns an integer expression in its place. Pointers are refused
// without trying a conversion; a refused index is freed and replaced by 0 after the error.
static ASTNODEREC *HCHECKINTEGERINDEX(ASTNODEREC *index) {
    if( DTYPEPLAIN(index->type) == DT_INTEGER ) return index;
    ASTNODEREC *conv = DTYPEISPTR(index->type) ? nullptr : ASTCREATECONV(DT_INTEGER, nullptr, index);
    if( conv ) return conv;
    HPOSTMISFIT(ERR_INVALID_ARRAY_INDEX, DT_INTEGER, index->type, true);
    ASTFREETREE(index);
    return zero();
}

static ASTNODEREC *refusedimensions(ASTNODEREC *offset) {
    ERRPOSTTOKEN(ERR_WRONG_NUMBER_OF_DIMENSIONS);
    ASTFREETREE(offset);
    return zero();
}

// A null from ASTCREATEBOUNDCHK is taken as an index known to be out of range. The lower bound
// then replaces it, so that the rest of the expression is built on a valid element.
static ASTNODEREC *checkbounds(ASTNODEREC *index, ARRAYDIM dim) {
    if( !COREOPTIONGET(OPT_ARRAY_BOUNDS_CHECK) ) return index;
    ASTNODEREC *checked = ASTCREATEBOUNDCHK(index, ASTCREATECONSTINT(dim.lower), ASTCREATECONSTINT(SYMBDIMELEMENTS(dim)));
    if( checked ) return checked;
    ERRPOSTTOKEN(ERR_ARRAY_OUT_OF_BOUNDS);
    return ASTCREATECONSTINT(dim.lower);
}

static ASTNODEREC *CFIXEDSIZEARRAYINDEX(SYMBOLREC *array) {
    // Folds the indices row by row. With (0 to 2, 0 to 4) of 4-byte elements, a(1, 3) gives 1,
    // then 1 * 5 + 3 = 8, then 32 bytes. Lower bounds are not subtracted here; that correction is
    // var.diff, which is added by whoever uses the offset.
    const int dimensions = array->var.dimensions;
    ASTNODEREC *offset = nullptr;
    for( int i = 0;; i++ ) {
        // Reached when a comma follows the last dimension's index. The test stands before dimtb[i]
        // is read, which would otherwise be past the table's end.
        if( i == dimensions ) return refusedimensions(offset);
        const ARRAYDIM dim = array->var.dimtb[i];
        ASTNODEREC *index = checkbounds(HCHECKINTEGERINDEX(HINDEXEXPR()), dim);
        offset = offset ? add(mul(offset, ASTCREATECONSTINT(SYMBDIMELEMENTS(dim))), index) : index;
        if( HACCEPTCOMMA() ) continue;
        // No comma follows although dimensions are left, as in a(1) for an array of two.
        if( i + 1 < dimensions ) return refusedimensions(offset);
        return mul(offset, ASTCREATECONSTINT(array->length));
    }
}

// One of the descriptor's words.
static ASTNODEREC *descword(const ASTNODEREC *desc, int64_t offset, DTYPE type = DT_INTEGER,
                            SYMBOLREC *subtype = nullptr) {
    // Works on a copy, so the caller still owns desc, can ask for further words, and has to free
    // it in the end.
    ASTNODEREC *address = ASTCREATEADDROF(ASTCOPYTREE(desc), true);
    ASTNODEREC *word = ASTCREATEDEREF(add(address, ASTCREATECONSTINT(offset)), type, subtype);
    if( word->kind == NODE_DEREF ) word->sym = desc->subtype;  // tells it from what a program reads through a pointer
    return word;
}

// The same folding as for a fixed-size array, with the element counts read from the descriptor at
// run time. Takes over desc and frees it; the words built from it hold copies.
static ASTNODEREC *CDYNAMICARRAYINDEX(SYMBOLREC *array, ASTNODEREC *desc) {
    const ARRAYLAYOUT &layout = arraylayout;
    ASTNODEREC *offset = nullptr;
    int dimension = 0;
    do {
        // Each dimension has an entry of layout.dimsize bytes. The word at its start is the
        // element count, which serves both as the factor below and in the bounds check; the lower
        // bound lies at layout.lbound within the entry.
        const int64_t entry = layout.dimtb + dimension * layout.dimsize;
        ASTNODEREC *index = HCHECKINTEGERINDEX(HINDEXEXPR());
        if( COREOPTIONGET(OPT_ARRAY_BOUNDS_CHECK) )
            index = ASTCREATEBOUNDCHK(index, descword(desc, entry + layout.lbound), descword(desc, entry));
        offset = offset ? add(mul(offset, descword(desc, entry)), index) : index;
        dimension++;
    } while( HACCEPTCOMMA() );

    // The number of dimensions is known only when the last index has been read, so it is compared
    // with the declaration here and not in the loop.
    SYMBCHECKDYNAMICARRAYDIMENSIONS(array, dimension);
    ASTFREETREE(desc);
    return mul(offset, ASTCREATECONSTINT(array->length));
}

// A parameter's descriptor comes by address.
static ASTNODEREC *descriptorof(SYMBOLREC *var) {
    if( !(var->attrib & ATTR_PARAMBYDESC) ) return ASTCREATEVAR(var->var.desc);
    return ASTCREATEDEREF(ASTCREATEVAR(var, 0, DTYPEPTRTO(DT_STRUCT), var->var.desctype));
}

static bool hasdescriptor(const SYMBOLREC *var) {
    // Decides what an index contains: with a descriptor, parseindex adds the data address to it,
    // and without one it is a bare offset. variablenode relies on the same test, so the two must
    // keep agreeing.
    return var->attrib & (ATTR_DYNAMIC | ATTR_PARAMBYDESC) || var->var.dimensions == -1;
}

// Gives the address of the first element and takes over the node it is given. Symbol, type and
// subtype are read at the start because the node may be freed before they are used.
ASTNODEREC *HARRAYDATA(ASTNODEREC *array) {
    SYMBOLREC  *sym = array->sym;
    const DTYPE type = DTYPEADDPTR(array->type);
    SYMBOLREC  *subtype = array->subtype;
    ASTNODEREC *desc = array;
    if( sym->kind == SYMB_FIELD ) {
        if( !(sym->attrib & ATTR_DYNAMIC) ) return ASTCREATEADDROF(array);
        // The node already denotes the place where the descriptor lies, so changing its type is
        // enough to read the descriptor's words from it.
        ASTSETNODETYPE(desc, DT_STRUCT, sym->var.desctype);  // the field is the descriptor
    } else {
        ASTFREETREE(array);
        if( !hasdescriptor(sym) ) return ASTCREATEADDROF(ASTVARMEMBER(sym));
        desc = descriptorof(sym);
    }
    // The ptr word is the address of the first element, while the data word used for indexing is
    // that of the element with all indexes 0. For an array (1 to 10) the two are one element
    // apart.
    ASTNODEREC *first = descword(desc, arraylayout.ptr, type, subtype);
    ASTFREETREE(desc);
    return first;
}

// After an error, so that the tree stays whole.
static ASTNODEREC *recoveryindex(SYMBOLREC *array) {
    if( !hasdescriptor(array) ) return ASTCREATECONSTINT(array->var.dimtb ? array->var.dimtb[0].lower : 0);
    ASTNODEREC *desc = descriptorof(array);
    // An index into such an array carries the data address, so the bare address stands for an
    // offset of 0.
    ASTNODEREC *data = descword(desc, arraylayout.data);
    ASTFREETREE(desc);
    return data;
}

// "(" is the current token.
static ASTNODEREC *parseindex(SYMBOLREC *array) {
    LEXADVANCE();
    ASTNODEREC *index;
    if( hasdescriptor(array) ) {
        ASTNODEREC *desc = descriptorof(array);
        // CDYNAMICARRAYINDEX frees the descriptor it gets, and the data address is still to be
        // read from this one, hence the copy.
        ASTNODEREC *offset = CDYNAMICARRAYINDEX(array, ASTCOPYTREE(desc));
        // The offset is already multiplied by the element length, so the address is typed as a
        // pointer to bytes. The sum is a complete address and no longer a mere offset.
        index = add(offset, descword(desc, arraylayout.data, DTYPEPTRTO(DT_UBYTE)));
        ASTFREETREE(desc);
    } else {
        index = CFIXEDSIZEARRAYINDEX(array);
    }
    HEXPECTRPAREN();
    return index;
}

// ---- variables

// In place of an unknown name and all that belongs to it: what follows is parsed as if it were known.
static ASTNODEREC *unknownvalue() {
    // Goes round once for each index, bracket or member. Of foo(1).bar[2] + 3, all up to the "+"
    // is passed over.
    for( ;; ) {
        if( indexfollows() ) {
            LEXADVANCE();
            HSKIPTOTOKEN(')', true);
        } else if( LEXTOKENID() == '[' ) {
            HSKIPTOTOKEN(']', true);
        } else if( LEXTOKENID() == '.' || LEXTOKENID() == TK_FIELDDEREF ) {
            LEXADVANCE(LEXOPT_NODOTS);
            if( LEXATWORD() ) LEXADVANCE();
        } else {
            // Not null: tokens have been consumed, and null would tell the caller that no
            // expression started here.
            return ASTCREATECONSTINT(0);
        }
    }
}

// Declares a variable at its first use. A suffix settles the type; without one, the default type
// for the name does.
static SYMBOLREC *addundeclared(std::string_view name, DTYPE suffix) {
    unsigned attribs = 0;
    const bool isstatic = env.place.proc->pattrib & PATTR_STATICLOCALS;
    // Two cases make it static: the procedure keeps all its locals static, or the code is module
    // code inside a namespace.
    if( isstatic || (symb.ns != &symb.globalns && HINMODULECODE()) ) attribs |= ATTR_STATIC;
    if( !DTYPEISNONE(suffix) ) attribs |= ATTR_SUFFIXED;
    DTYPE type = DTYPEISNONE(suffix) ? SYMBGETDEFTYPE(name) : suffix;

    // Inside a scope block, in a dialect that has them, the variable belongs to that block.
    // Elsewhere SYMBOPT_PROCSCOPE gives it to the procedure, however deeply nested its first use
    // is.
    const bool inblock = CORELANGHAS(LANG_SCOPE) && (parser.exprflags & EXPR_INSCOPE);
    unsigned options = inblock ? 0u : unsigned(SYMBOPT_PROCSCOPE);
    SYMBOLREC *var = SYMBADDVAR({ .name = name, .type = type, .attrib = attribs, .options = options });
    if( !var ) {
        ERRPOSTLINE(ERR_DUPLICATED_DEFINITION, name);
        // The name is taken, so a generated label name is used instead. The caller gets a variable
        // to go on with after the error.
        var = SYMBADDVAR({ .name = SYMBMAKELABELNAME(), .type = type, .attrib = attribs, .options = options });
    }
    ASTNODEREC *decl = ASTCREATEDECL(var);
    // A variable of the whole procedure gets its declaration through ASTINSERTDECLSTMT, since the
    // current statement may be in an inner block. One of the current block is declared at the
    // point reached.
    if( !inblock ) {
        ASTINSERTDECLSTMT(decl);
        return var;
    }
    ASTAPPENDPARTSTMT(decl);
    return var;
}

// Sets suffix in both branches, as addundeclared later takes the type from it. Where suffixes are
// part of names, a$ and a% are different variables, so the type takes part in the search;
// elsewhere the suffix is stripped and the name alone counts.
static SYMBOLREC *findvariable(SYMBCHAIN *chain, DTYPE &suffix) {
    if( !CORELANGHAS(LANG_SUFFIXES) ) {
        LEXSTRIPSUFFIX(LEXOPT_DIALECTSUFFIX);
        suffix = DT_NONE;
        return SYMBFINDBYCLASS(chain, SYMB_VAR);
    }
    suffix = LEXTOKEN().suffix ? LEXTOKENTYPE() : DT_NONE;
    return DTYPEISNONE(suffix) ? SYMBFINDVARBYDEFTYPE(chain, SYMBGETDEFTYPE(LEXTOKENTEXT()))
                               : SYMBFINDVARBYSUFFIX(chain, suffix);
}

// A procedure is being parsed, and the main program has the variable for itself.
static bool isunshared(const SYMBCHAIN *chain, DTYPE suffix, DTYPE deftype) {
    // The first variable that fits the name but cannot be reached from here decides the answer.
    for( ; chain; chain = chain->next )
        for( const SYMBOLREC *sym = chain->sym; sym; sym = sym->hashnext )
            if( sym->kind == SYMB_VAR && !SYMBVARCHECKACCESS(sym) && HFITSNAME(sym, suffix, deftype) )
                return !(sym->attrib & ATTR_COMMON);  // which is not DIM
    return false;
}

static void postundeclared(const std::string &name, const SYMBCHAIN *chain, DTYPE suffix) {
    // The note is made before the error is posted and stays in scope until it has been. An
    // unshared variable of the main program explains the most and is tried first; a hint on the
    // name itself is given only if nothing at all was found under it.
    const ERRNOTE note([&] {
        if( isunshared(chain, suffix, SYMBGETDEFTYPE(name)) ) return std::string("the main program's is not SHARED");
        return chain ? std::string() : HUNKNOWNNAMENOTE(name);
    });
    ERRPOSTUNDEFONCE(ERR_VARIABLE_NOT_DECLARED, name);
}

// Leaves the name as the current token until its variable is settled; the overload for a symbol
// then moves past it. An unknown name is an error where variables must be declared, and is
// declared on the spot otherwise.
ASTNODEREC *CVARIABLEEX(SYMBCHAIN *chain) {
    // In the qb dialect a keyword with a suffix can still be a variable's name, so only the bare
    // keyword is turned away.
    if( COREISQB() && LEXTOKENCLASS() == TKCLASS_KEYWORD && !LEXTOKEN().suffix ) return nullptr;
    DTYPE suffix;
    SYMBOLREC *var = findvariable(chain, suffix);
    if( !var ) {
        std::string name(LEXTOKENTEXT());
        if( env.explicitvars ) {
            // A type whose header has an error may lack its base, and that the member.
            if( chain ) HPASSOVERMISUSE(chain->sym);
            else if( HISINOPENTYPE(name) ) ERRPASSOVERSTMT();
            else if( !symbnesting.opentypes.empty() ) HPASSOVERMISUSE(symbnesting.opentypes.back());
            postundeclared(name, chain, suffix);
            LEXADVANCE(LEXOPT_DIALECTSUFFIX);
            return unknownvalue();
        }
        // Searches again by name alone, since a variable with another suffix may exist. Within a
        // namespace, one that belongs elsewhere makes the implicit declaration an error.
        const SYMBOLREC *other = CORELANGHAS(LANG_SUFFIXES) ? SYMBFINDBYCLASS(chain, SYMB_VAR) : nullptr;
        if( other && symb.ns != &symb.globalns && SYMBNAMESPACEOF(other) != symb.ns )
            ERRPOSTTOKEN(ERR_DECLARATION_OUTSIDE_ORIGINAL_NAMESPACE);
        var = addundeclared(name, suffix);
        if( !var ) return nullptr;
        if( ERRISPASSEDOVER(name) ) var->stats |= STAT_MISDECLARED;  // "dim shaerd list(9)"
        if( (parser.exprflags & EXPR_INSIDE) && CORELANGHAS(LANG_SCOPE) )
            ERRWARNHERE(WARN_IMPLICIT_VARIABLE_ALLOCATION, name);
    }
    return CVARIABLEEX(var);
}

namespace {
// What stands behind a variable's name.
struct VARIABLETAIL {
    // Null without an index. For an array with a descriptor it is the element's full address,
    // otherwise an offset in bytes.
    ASTNODEREC *index = nullptr;
    bool        isarray = false;  // the array as a whole, with or without "()"
};
}

static VARIABLETAIL parsetail(SYMBOLREC *var) {
    VARIABLETAIL tail;
    const bool isarray = SYMBISARRAY(var);
    if( indexfollows() ) {
        // The "()" is not consumed. It stays the current token for the caller, which gets the
        // array as a whole.
        if( isarray && emptyparensfollow() ) tail.isarray = true;
        else if( isarray ) tail.index = parseindex(var);
        else if( !isproptr(var->type) ) {
            // A procedure pointer does not come here: its "(" begins a call, which
            // CFUNCPTRORMEMBERDEREF reads later. For other variables the parentheses are skipped,
            // and the variable stands without an index.
            ERRPOSTTOKEN(ERR_ARRAY_NOT_DIMENSIONED, true);
            LEXADVANCE();
            HSKIPTOTOKEN(')', true);
        }
    } else if( isarray && checksarray() ) {
        HPOSTNOINDEX();
        tail.index = recoveryindex(var);
    } else {
        tail.isarray = isarray;
    }
    return tail;
}

// Of an imported one, too, it is the array that is named, and not the pointer to it.
static ASTNODEREC *arraynode(SYMBOLREC *array) { return ASTCREATEVAR(array, 0, array->type, array->subtype); }

// Chooses between an index node, the plain variable, and a dereference of the address that the
// variable holds.
static ASTNODEREC *variablenode(SYMBOLREC *var, ASTNODEREC *index) {
    const bool ispointer = var->attrib & (ATTR_PARAMBYREF | ATTR_IMPORT | ATTR_REF);
    // Arrays with a descriptor come here even if the variable holds an address, because their
    // index already contains the data address.
    if( index && (!ispointer || hasdescriptor(var)) ) return ASTCREATEIDX(arraynode(var), index);
    ASTNODEREC *node = ASTCREATEVAR(var);
    // The address held is that of the first element, but the index counts from the element 0. For
    // (1 to 10) of 4-byte elements, index 3 is 12 bytes, and a var.diff of -4 brings it to 8.
    if( index ) node = add(node, add(index, ASTCREATECONSTINT(var->var.diff)));
    if( !ispointer ) return node;
    ASTNODEREC *place = ASTCREATEDEREF(node, var->type, var->subtype);
    // What is passed as ZSTRING or WSTRING may be of any length.
    const bool isanylength = DTYPEISCHARS(var->type) && !(var->attrib & ATTR_IMPORT);
    if( DTYPEISBUFFER(var->type) && !isanylength ) place->sym = var;
    return place;
}

ASTNODEREC *CVARIABLEEX(SYMBOLREC *var) {
    // Access and misuse are dealt with while the name is still the current token, so that an error
    // points at it.
    if( !SYMBCHECKACCESS(var) ) ERRPOSTTOKEN(ERR_ILLEGAL_MEMBER_ACCESS);
    HPASSOVERMISUSE(var);
    LEXADVANCE(LEXOPT_DIALECTSUFFIX);
    VARIABLETAIL tail = parsetail(var);
    // A whole array ends the term: no member or dereference is looked for behind it.
    if( tail.isarray ) return ASTCREATENIDXARRAY(arraynode(var));
    ASTNODEREC *node = variablenode(var, tail.index);

    if( LEXTOKENID() == '.' ) {
        if( !DTYPEISUDT(node->type) ) {
            HPOSTNOMEMBERS(node->type);
            ASTFREETREE(node);
            return unknownvalue();
        }
        LEXADVANCE(LEXOPT_NODOTS);
        const DTYPE type = node->type;  // the node may not outlive the next line
        SYMBOLREC  *udt  = node->subtype;
        node = CUDTMEMBER(type, udt, ASTCREATEADDROF(node, true));
    }
    // Reads what a "." does not begin, such as "->", "[...]" and the call of a procedure pointer.
    return CFUNCPTRORMEMBERDEREF(node);
}

ASTNODEREC *CVARIABLE(SYMBCHAIN *chain) {
    if( LEXATNAME() ) return CVARIABLEEX(chain);
    // Inside a WITH block a term may start with the dot. Otherwise null reports that there is no
    // variable here.
    return parser.withblock && LEXTOKENID() == '.' ? CWITHVARIABLE() : nullptr;
}

// ---- fields

static ASTNODEREC *buildfield(ASTNODEREC *address, ASTNODEREC *offset, SYMBOLREC *field,
                              DTYPE type, SYMBOLREC *subtype) {
    return ASTCREATEFIELD(ASTCREATEDEREF(add(address, offset), type, subtype), field);
}

// The descriptor is a field of its own. What its address calls is called once; the object may move while the index is
// evaluated.
static ASTNODEREC *dynamicelement(ASTNODEREC *address, SYMBOLREC *field, DTYPE type, SYMBOLREC *subtype) {
    const SYMBOLREC *desc = field->var.desc;
    // The descriptor counts as const when the element does. The flag is moved up by one along with
    // the added pointer level.
    DTYPE desctype = DTYPEPTRTO(DT_STRUCT) | ((type & DT_CONST) << 1);
    ASTNODEREC *descaddr = ASTCREATECONV(desctype, desc->subtype,
                                         add(address, ASTCREATECONSTINT(desc->offset)), CONV_DONTCHKPTR);
    ASTNODEREC *descriptor = ASTCREATEDEREF(descaddr);
    // The descriptor is copied for each word read from it: with two dimensions and bounds checks
    // on, that makes six copies. A call in the address would run as often, so its place is fixed
    // beforehand, and this must happen before the first copy.
    ASTNODEREC *before = ASTHASSIDEEFFECTCALL(descriptor) ? ASTFIXPLACE(descriptor) : nullptr;

    ASTNODEREC *offset = CDYNAMICARRAYINDEX(field, ASTCOPYTREE(descriptor));
    ASTNODEREC *data = descword(descriptor, arraylayout.data, DTYPEADDPTR(type), subtype);
    ASTFREETREE(descriptor);
    ASTNODEREC *place = add(data, offset);
    // The fixing step runs first, and the value of the link is its right side, the element's
    // address.
    if( before ) place = ASTCREATELINK(before, place, LINK_RIGHT);
    ASTNODEREC *element = ASTCREATEDEREF(place, type, subtype);
    if( SYMBISSTRING(type) ) element->sym = field;  // it knows how long the text may be
    return element;
}

// Builds the access to a field at the given address, with its index if it is an array. Here too
// the "()" of a whole array is left for the caller.
static ASTNODEREC *fieldaccess(ASTNODEREC *address, SYMBOLREC *field, DTYPE type, SYMBOLREC *subtype) {
    ASTNODEREC *offset = ASTCREATECONSTINT(field->offset);
    if( !SYMBISARRAY(field) ) return buildfield(address, offset, field, type, subtype);
    const bool hasparens = indexfollows();
    if( !hasparens || emptyparensfollow() ) {
        ASTNODEREC *first = buildfield(address, offset, field, type, subtype);
        if( hasparens || !checksarray() ) return ASTCREATENIDXARRAY(first);
        // Indices are required here but missing, so the first element stands in after the error.
        HPOSTNOINDEX();
        return first;
    }

    LEXADVANCE();
    ASTNODEREC *element;
    if( field->attrib & ATTR_DYNAMIC ) {
        // A dynamic array's data is found through the descriptor, which has an offset of its own.
        ASTFREETREE(offset);
        element = dynamicelement(address, field, type, subtype);
    } else {
        // The field's offset is that of its first element, so var.diff is needed here as well.
        // With offset 8 and (1 to 3) of 4-byte elements, element 2 lies at 8 + 8 - 4 = 12.
        ASTNODEREC *index = add(CFIXEDSIZEARRAYINDEX(field), ASTCREATECONSTINT(field->var.diff));
        element = buildfield(address, add(offset, index), field, type, subtype);
    }
    HEXPECTRPAREN();
    return element;
}

// ---- members

static SYMBOLREC *undefinedmember() {
    ERRPOSTUNDEFONCE(ERR_ELEMENT_NOT_DEFINED, LEXTOKENTEXT());
    // Moves past the name after reporting it, so that a caller can skip the indices and members
    // behind it.
    LEXADVANCE();
    return nullptr;
}

// Finds the member named by the current token, and leaves that token in place if it succeeds. Null
// means that an error has been posted. Names of types count as members only if wantstype is set.
static SYMBOLREC *findmember(SYMBOLREC *udt, bool wantstype) {
    if( !udt ) {
        ERRPOSTTOKEN(ERR_SYMBOL_NOT_A_UDT_OR_ENUM, true);
        return nullptr;
    }
    if( !LEXATWORD() ) {
        ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
        return nullptr;
    }
    // These two are keywords and are taken from the type directly. If the type has none, the
    // search by name below decides.
    if( LEXTOKENID() == KW_CONSTRUCTOR && SYMBSTRUCTCTORS(udt) ) return SYMBSTRUCTCTORS(udt);
    if( LEXTOKENID() == KW_DESTRUCTOR && SYMBSTRUCTDTOR(udt) ) return SYMBSTRUCTDTOR(udt);

    SYMBCHAIN *chain = SYMBLOOKUPAT(udt, LEXTOKENTEXT(), LOOKUP_IMPORTS);
    // The type itself may be incomplete because of an earlier error, and this comes before the
    // member is reported.
    if( !chain ) HPASSOVERMISUSE(udt);
    if( !chain ) return undefinedmember();
    SYMBOLREC *sym = chain->sym;
    switch( sym->kind ) {
    case SYMB_VAR: case SYMB_CONST: case SYMB_ENUM: case SYMB_FIELD:
        if( !SYMBCHECKACCESS(sym) ) ERRPOSTTOKEN(ERR_ILLEGAL_MEMBER_ACCESS);
        return sym;
    case SYMB_PROC:
        return sym;
    case SYMB_STRUCT: case SYMB_TYPEDEF: case SYMB_FWDREF:
        return wantstype ? sym : undefinedmember();
    default:
        ERRPOSTINTERNAL("HMEMBERID");
        return nullptr;
    }
}

// Follows a.b.c one member per round, turning each field into the address for the next. Takes over
// address: it ends up in the result, or is freed where the member needs no object or an error ends
// the chain.
ASTNODEREC *CUDTMEMBER(DTYPE type, SYMBOLREC *subtype, ASTNODEREC *address, unsigned calloptions) {
    for( bool isfirst = true;; isfirst = false ) {
        SYMBOLREC *member = findmember(subtype, false);
        if( !member ) {
            ASTFREETREE(address);
            return unknownvalue();
        }
        ASTNODEREC *node;
        switch( member->kind ) {
        case SYMB_CONST:
            LEXADVANCE(LEXOPT_NOSUFFIX);
            ASTFREETREE(address);
            return ASTCREATEFROMCONSTSYM(member);
        case SYMB_ENUM:
            LEXADVANCE(LEXOPT_NOSUFFIX);
            // An enumeration has no value of its own, so a dot and one of its members must follow.
            // The next round searches in it, with the address unchanged.
            if( !LEXACCEPTTOKEN('.', LEXOPT_NODOTS) ) {
                ERRPOSTTOKEN(ERR_EXPECTED_PERIOD);
                ASTFREETREE(address);
                return zero();
            }
            subtype = member;
            continue;
        case SYMB_PROC:
            // In the first round the type comes from the caller, because it can differ from what
            // the address says: CIMPLICITDATAMEMBER may pass another parent. Later addresses were
            // made here and carry the right type.
            return CMETHODCALL(member,
                               isfirst ? ASTCREATEDEREF(address, type, subtype) : ASTCREATEDEREF(address), calloptions);
        case SYMB_FIELD:
            HPASSOVERMISUSE(member);
            LEXADVANCE(LEXOPT_DIALECTSUFFIX);
            // A field of a const object is const too, whatever its own declaration says.
            type = member->type | (type & DT_CONSTMASK);
            node = fieldaccess(address, member, type, member->subtype);
            break;
        case SYMB_VAR:
            ASTFREETREE(address);
            // Such a variable exists apart from the object. It reads its own index and members, so
            // the loop ends here.
            return CVARIABLEEX(member);
        default:
            ERRPOSTINTERNAL("CUDTMEMBER");
            return nullptr;
        }
        subtype = member->subtype;
        // A dot behind a pointer is left unread; DEREFCHAIN reports it.
        if( LEXTOKENID() != '.' || !DTYPEISUDT(type) || node->kind == NODE_NIDXARRAY ) return node;
        LEXADVANCE(LEXOPT_NODOTS);
        address = ASTCREATEADDROF(node, true);
    }
}

ASTNODEREC *CMEMBERACCESS(ASTNODEREC *instance) {
    // Type and subtype are read first, as the instance may be replaced on the way. The result of a
    // call is put into a temporary to give it an address.
    const DTYPE type = instance->type;
    SYMBOLREC  *udt = instance->subtype;
    if( instance->kind == NODE_CALL ) instance = ASTCALLRESULTTOTEMP(instance);
    return CUDTMEMBER(type, udt, ASTCREATEADDROF(instance, true));
}

// What a type has without an object is a value, as anywhere else. A procedure that is only named stands for its
// result's type, but the length of a text is known when it has run.
static bool isvaluemember(const SYMBOLREC *member, bool islen) {
    // Looks past the member's name without consuming it.
    const int next = LEXAHEADID(1, LEXOPT_NODOTS);
    const bool endsoperand = next == ')' || next == TK_EOF;
    switch( member->kind ) {
    case SYMB_VAR: case SYMB_CONST: return true;
    // T.E. goes on to one of the enumeration's values, while T.E alone is a type.
    case SYMB_ENUM: return next == '.';
    case SYMB_PROC: return !endsoperand || (islen && !(member->pattrib & PATTR_METHOD));
    default:        return false;
    }
}

// Follows members behind a type's name. True means that a value begins here and has to be parsed
// as an expression; false means that spec describes what was reached, or that an error was posted.
bool CUDTTYPEMEMBER(TYPESPEC &spec, bool islen) {
    while( LEXTOKENID() == '.' && DTYPEBASE(spec.type) == DT_STRUCT ) {
        LEXADVANCE(LEXOPT_NODOTS);
        SYMBOLREC *udt = spec.subtype, *member = findmember(udt, true);
        if( !member ) return false;
        if( isvaluemember(member, islen) ) {
            // The name stays the current token with its meaning attached, so the expression parser
            // need not search for it again.
            HSETTOKENNAME(SYMBNEWCHAINPOOL(member), udt);
            return true;
        }
        LEXADVANCE();
        const bool istype = member->kind == SYMB_STRUCT || member->kind == SYMB_ENUM;
        spec.type = member->type;
        spec.subtype = istype ? member : member->subtype;
        spec.length = member->length ? member->length : SYMBCALCLEN(member->type, member->subtype);
        spec.haslength = !istype && DTYPEISBUFFER(spec.type);
        spec.member = member;
    }
    return false;
}

// A member of what a variable holds, or points to.
static ASTNODEREC *memberof(SYMBOLREC *var, DTYPE type, SYMBOLREC *udt, bool ispointer, unsigned calloptions) {
    // A pointer's value is already the object's address; of other variables the address is taken.
    ASTNODEREC *address = ispointer ? ASTCREATEVAR(var, 0, DTYPEADDPTR(type), udt) : ASTCREATEADDROF(ASTCREATEVAR(var));
    return CFUNCPTRORMEMBERDEREF(CUDTMEMBER(type, udt, address, calloptions));
}

bool HISWITHMEMBER() { return parser.withblock && LEXTOKENID() == '.' && LEXAHEADID(1, LEXOPT_NODOTS) != '.'; }

// Must be called with a WITH block open and the dot as the current token, as neither is checked
// here.
ASTNODEREC *CWITHVARIABLE() {
    LEXADVANCE(LEXOPT_NODOTS);
    const WITHBLOCK &with = parser.withblock->with;
    HPASSOVERMISUSE(with.sym);
    // The block's variable holds either the object or a pointer to it. In the second case the
    // members belong to the type pointed to.
    DTYPE type = with.isptr ? DTYPEDROPPTR(with.sym->type) : with.sym->type;
    return memberof(with.sym, type, with.sym->subtype, with.isptr, 0);
}

// A member named without an object inside a method belongs to the instance, which is the method's
// first parameter and comes by address. If parent is given, the member is searched there, still at
// the instance's address.
ASTNODEREC *CIMPLICITDATAMEMBER(SYMBOLREC *parent, unsigned calloptions) {
    const SYMBOLREC *proc = env.place.proc;
    if( !proc || !(proc->pattrib & PATTR_METHOD) || !proc->proc.params.head ) {
        ERRPOSTTOKEN(ERR_ONLY_STATIC_MEMBERS_CAN_BE_ACCESSED);
        return nullptr;
    }
    SYMBOLREC *instance = proc->proc.params.head->param.var;
    return memberof(instance, instance->type, parent ? parent : instance->subtype, true, calloptions);
}

// ---- dereferences

static ASTNODEREC *checkpointer(ASTNODEREC *pointer) {
    return COREOPTIONGET(OPT_NULL_PTR_CHECK) ? ASTCREATEPTRCHK(pointer) : pointer;
}

// The stars in p->**m are read before the member but apply to it, so they are counted here and
// carried out by finishmember.
int HPASSSTARS() {
    int count = 0;
    for( ; LEXTOKENID() == '*'; count++ ) LEXADVANCE();
    return count;
}

static ASTNODEREC *indexstring(ASTNODEREC *text, ASTNODEREC *index) {
    // A concatenation has to be lowered to a text in memory before a character can be addressed in
    // it.
    text = ASTLOWERSTRCONCAT(text);
    if( text->kind == NODE_CALL ) ERRPOSTTOKEN(ERR_SYNTAX_ERROR, true);
    const DTYPE type = text->type;
    // A STRING leads to its text through a descriptor, whereas other texts are themselves the
    // characters.
    ASTNODEREC *base = DTYPEBASE(type) == DT_STRING ? ASTSTRDESCDATAPTR(text) : ASTCREATEADDROF(text, true);
    DTYPE character = DT_UBYTE;
    if( DTYPEBASE(type) == DT_WSTRING ) {
        character = env.wchartype;
        // The index counts characters, starting at 0. With wide characters of 2 bytes, s[3] lies 6
        // bytes in.
        index = mul(index, ASTCREATECONSTINT(DTYPEROWOF(character).size));
    }
    return ASTCREATEDEREF(add(checkpointer(base), index), character | (type & DT_CONSTMASK));
}

namespace {
// Goes along a chain of "->" and "[...]", link by link, to its end or to where `more` is no longer set.
class DEREFCHAIN {
    // What has been built so far. Each link consumes it and leaves its result here, and null ends
    // the chain.
    ASTNODEREC *expr;
    bool        more = true;

    // Ends the chain after an error and keeps what was built up to there.
    ASTNODEREC *stop(ERRMSGNUM error) {
        ERRPOSTTOKEN(error, true);
        more = false;
        return expr;
    }

    // A run of "*" behind "->" dereferences the member.
    ASTNODEREC *finishmember(ASTNODEREC *member, int stars) {
        // Neither a missing member nor a whole array can be followed by another link.
        if( !member || member->kind == NODE_NIDXARRAY ) {
            if( member && stars ) ERRPOSTTOKEN(ERR_EXPECTED_POINTER, true);
            more = false;
            return member;
        }
        return stars ? ASTDEREFNTIMES(stars, member, member->type, member->subtype) : member;
    }

    ASTNODEREC *overloadedarrow() {
        ERRMSGNUM error = ERR_NONE;
        // The operator is looked up before "->" is passed, so that the error for a missing one
        // points at it.
        SYMBOLREC *proc = SYMBLOOKUPUNOPOVERLOAD(OP_FLDDEREF, expr, error);
        if( !proc ) return stop(ERR_EXPECTED_POINTER);
        ASTNODEREC *call = ASTCALLWITHARGS(proc, expr);
        if( !call ) return nullptr;
        LEXADVANCE(LEXOPT_NODOTS);
        int stars = HPASSSTARS();
        return finishmember(CMEMBERACCESS(call), stars);
    }

    ASTNODEREC *arrow() {
        if( !DTYPEISPTR(expr->type) ) return overloadedarrow();
        LEXADVANCE(LEXOPT_NODOTS);
        DTYPE target = DTYPEDROPPTR(expr->type);
        if( !DTYPEISUDT(target) ) {
            bool incomplete = DTYPEPLAIN(target) == DT_ANY || DTYPEPLAIN(target) == DT_FWDREF;
            ERRPOSTTOKEN(incomplete ? ERR_INCOMPLETE_TYPE : ERR_INVALID_DATA_TYPES);
            // Passes over the name behind the arrow, which cannot be looked up without a
            // structure.
            LEXADVANCE();
            more = false;
            return expr;
        }
        ASTNODEREC *address = checkpointer(expr);
        SYMBOLREC *subtype = expr->subtype;
        int stars = HPASSSTARS();
        return finishmember(CUDTMEMBER(target, subtype, address), stars);
    }

    ASTNODEREC *indexobject(ASTNODEREC *index) {
        ERRMSGNUM error = ERR_NONE;
        SYMBOLREC *proc = SYMBLOOKUPSELFBINOPOVERLOAD(OP_PTRINDEX, expr, index, error);
        if( !proc ) {
            // The lookup may have reported a problem of its own, and then no second error is
            // added.
            if( !error ) ERRPOSTTOKEN(ERR_EXPECTED_POINTER, true);
            more = false;
            return expr;
        }
        // A result returned by reference becomes the place it refers to, so that a member can be
        // reached in it.
        ASTNODEREC *call = ASTWRAPBYREFRESULT(ASTCALLWITHARGS(proc, expr, index));
        if( !call || LEXTOKENID() != '.' ) return call;
        if( !DTYPEISUDT(call->type) ) {
            expr = call;
            return stop(ERR_SYMBOL_NOT_A_UDT_OR_ENUM);
        }
        LEXADVANCE(LEXOPT_NODOTS);
        return finishmember(CMEMBERACCESS(call), 0);
    }

    ASTNODEREC *indexpointer(ASTNODEREC *index) {
        DTYPE element = DTYPEDROPPTR(expr->type);
        SYMBOLREC *subtype = expr->subtype;
        int64_t size = SYMBCALCLEN(element, subtype);
        // Incomplete types have no usable size. INTEGER replaces them after the error, which keeps
        // the multiplication below meaningful.
        if( size <= 0 ) {
            ERRPOSTTOKEN(ERR_INCOMPLETE_TYPE);
            element = DT_INTEGER;
            subtype = nullptr;
            size = DTYPETB[DT_INTEGER].size;
        }
        // The offset is in bytes: for 8-byte elements, p[3] lies 24 bytes behind p. A member
        // access goes on from this address without a dereference in between.
        ASTNODEREC *address = add(checkpointer(expr), mul(HCHECKINTEGERINDEX(index), ASTCREATECONSTINT(size)));
        if( LEXTOKENID() != '.' ) return ASTCREATEDEREF(address, element, subtype);
        if( !DTYPEISUDT(element) ) {
            expr = ASTCREATEDEREF(address, element, subtype);
            return stop(ERR_INVALID_DATA_TYPES);
        }
        LEXADVANCE(LEXOPT_NODOTS);
        return finishmember(CUDTMEMBER(element, subtype, address), 0);
    }

    ASTNODEREC *bracket() {
        LEXADVANCE();
        ASTNODEREC *index = HINDEXEXPR();
        if( !LEXACCEPTTOKEN(']') ) {
            ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
            HSKIPTOTOKEN(']', true);
        }
        if( SYMBISSTRING(expr->type) ) return indexstring(expr, HCHECKINTEGERINDEX(index));
        // The index goes to the operator unconverted, since an overload may take something other
        // than an integer.
        if( DTYPEISUDT(expr->type) ) return indexobject(index);
        if( DTYPEISPTR(expr->type) ) return indexpointer(index);
        bool incomplete = DTYPEPLAIN(expr->type) == DT_ANY || DTYPEPLAIN(expr->type) == DT_FWDREF;
        return stop(incomplete ? ERR_INCOMPLETE_TYPE : ERR_EXPECTED_POINTER);
    }

public:
    explicit DEREFCHAIN(ASTNODEREC *expr) : expr(expr) {}

    ASTNODEREC *parse() {
        while( expr && more ) {
            int token = LEXTOKENID();
            if( token == TK_FIELDDEREF ) expr = arrow();
            else if( token == '[' ) expr = bracket();
            else if( token == '.' && DTYPEISPTR(expr->type) ) expr = stop(ERR_SYMBOL_NOT_A_UDT_OR_ENUM);
            else break;
        }
        return expr;
    }
};
}

ASTNODEREC *CMEMBERDEREF(ASTNODEREC *expr) { return DEREFCHAIN(expr).parse(); }

ASTNODEREC *CFUNCPTRORMEMBERDEREF(ASTNODEREC *expr) {
    // A whole array passes unchanged, and the "()" that may follow it is not mistaken for a call.
    if( !expr || expr->kind == NODE_NIDXARRAY ) return expr;
    expr = CMEMBERDEREF(expr);
    if( !expr || expr->kind == NODE_NIDXARRAY || LEXTOKENID() != '(' || !isproptr(expr->type) ) return expr;
    SYMBOLREC  *proc = expr->subtype;
    ASTNODEREC *pointer = checkpointer(expr);
    if( DTYPEPLAIN(proc->type) != DT_ANY ) return CFUNCTIONCALL(nullptr, proc, pointer, nullptr);
    // A procedure without a result can be called only as a statement. In an expression or as an
    // operand it is an error, and 0 takes its place.
    if( !(parser.exprflags & (EXPR_INSIDE | EXPR_OPERAND)) )
        return CCALLSTATEMENT(nullptr, proc, pointer, nullptr, false);
    ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
    ASTFREETREE(pointer);
    return zero();
}

ASTNODEREC *HLEAVEPARENS(ASTNODEREC *term) {
    // The "()" behind a whole array may still be unread at this point. If it is, the wrapper is
    // removed and the parentheses stay for the caller; any other term, null included, is returned
    // as it came.
    const bool iswhole = term && term->kind == NODE_NIDXARRAY;
    return iswhole && indexfollows() && emptyparensfollow() ? ASTUNWRAPNIDXARRAY(term) : term;
}

static ASTNODEREC *placeterm(unsigned options) {
    unsigned flags = options & VARORDEREF_WHOLEARRAY ? 0u : unsigned(EXPR_CHECKARRAY);
    if( options & VARORDEREF_INSIDEEXPR ) flags |= EXPR_INSIDE;
    // Without this flag, a procedure pointer that has no result may be called as a statement of
    // its own.
    if( !(options & VARORDEREF_STATEMENT) ) flags |= EXPR_OPERAND;
    // The flags have to be in force while the term is parsed, since parsetail and fieldaccess
    // consult them.
    EXPRCONTEXT context(flags, EXPR_CHECKARRAY);
    return CPRIMARYTERM();
}

// Accepts a term only if it denotes a place, or one of the other kinds the options allow. Null
// means that no term was there, or that it was refused and freed after an error.
ASTNODEREC *CVARORDEREF(unsigned options) {
    ASTNODEREC *expr = placeterm(options);
    if( !expr ) return nullptr;

    // Conversions are looked through for the test alone; the expression returned still has them.
    const ASTNODEREC *node = options & VARORDEREF_ANYCONV ? ASTPEELALLCONV(expr) : ASTPEELNOOPCONV(expr);
    switch( node->kind ) {
    case NODE_VAR: case NODE_IDX: case NODE_FIELD: case NODE_DEREF:
        return expr;
    case NODE_CALL:
        if( options & (VARORDEREF_CALLS | VARORDEREF_ANYCONV) ) return expr;
        break;
    case NODE_NIDXARRAY:
        if( options & VARORDEREF_CALLS ) return expr;
        break;
    default:
        break;
    }
    ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
    ASTFREETREE(expr);
    return nullptr;
}
