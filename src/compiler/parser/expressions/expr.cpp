// The precedence chain, and the terms that operators join.
//
// One loop joins operands for all levels, and parses the right side of an operator one level higher. An
// operator with "=" behind it belongs to an assignment and ends the expression.

#include "parser/expressions/expr.h"

#include "ast/arg.h"
#include "ast/bop.h"
#include "ast/build.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/fold.h"
#include "ast/init.h"
#include "ast/temp.h"
#include "ast/var.h"
#include "core/env.h"
#include "core/error.h"
#include "core/habits.h"
#include "lexer/lex.h"
#include "parser/ambiguous-names.h"
#include "parser/built-ins/memory.h"
#include "parser/declarations/type.h"
#include "parser/expressions/atom.h"
#include "parser/expressions/variable.h"
#include "parser/notes.h"
#include "parser/qualified-name.h"
#include "parser/recovery.h"
#include "parser/statements/assign.h"
#include "preprocessor/body.h"
#include "symbols/access.h"
#include "symbols/lookup.h"
#include "symbols/member.h"
#include "symbols/overload.h"
#include "symbols/proc.h"
#include "symbols/struct.h"
#include "symbols/text.h"

// Parses expressions by precedence climbing and returns their trees. The entry points set flags
// and a wanted type, then binaryexpr joins operands that come from unaryexpr and CPRIMARYTERM,
// which handles addresses, casts and parentheses here and leaves other terms to CATOMBYCLASS. The
// levels share state in parser: exprflags says what may end an expression or open a call's list,
// wantsubtype picks overloads behind "@", and parens and openparens record parentheses for the
// calls. A null result means that no expression was found, while most errors are posted and
// answered with a placeholder, so that parsing goes on.
static constexpr int MAX_DEPTH = 1000;  // of terms inside terms

// Stands in for a term that was refused. Null would tell the caller that there was no term at all.
static ASTNODEREC *zero() { return ASTCREATECONSTINT(0); }

static ASTNODEREC *postmissing() {
    ERRPOSTTOKEN(ERR_EXPECTED_EXPRESSION);
    return zero();
}

// Refuses a term whose text ends at ")".
static ASTNODEREC *refuseparens(ERRMSGNUM error) {
    ERRPOSTTOKEN(error);
    HSKIPTOTOKEN(')', true);
    return zero();
}

static bool openparen() {
    if( LEXACCEPTTOKEN('(') ) return true;
    refuseparens(ERR_EXPECTED_LPAREN);
    return false;
}

// ---- entry points

static ASTNODEREC *shortcircuitexpr();

static ASTNODEREC *expression(unsigned flags) {
    // The listed flags of a surrounding expression do not carry over into this one, unless they
    // are passed in again.
    EXPRCONTEXT context(EXPR_INSIDE | flags, EXPR_CHECKARRAY | EXPR_ISWANTED | EXPRS_OWNFLAGS);
    return shortcircuitexpr();
}

ASTNODEREC *CEXPRMAIN() { return expression(EXPR_CHECKARRAY); }
// Without EXPR_CHECKARRAY an array without an index may be the result.
ASTNODEREC *CEXPRWHOLEARRAY() { return expression(0); }
ASTNODEREC *CEXPRREDIMTARGET() { return expression(EXPR_PARENNOTINDEX); }
// For places where "=" follows the expression and is no comparison; endsat stops there.
ASTNODEREC *CEXPRNOEQUALS() { return expression(EXPR_CHECKARRAY | EXPR_EQUALSENDS); }
ASTNODEREC *CEXPRNOGREATER() { return expression(EXPR_CHECKARRAY | EXPR_GREATERENDS); }

ASTNODEREC *CEXPRFORTYPE(DTYPE type, SYMBOLREC *subtype) {
    // Has to stay in scope while the expression is parsed, as the terms look up the wanted type in
    // parser.
    WANTEDTYPE wanted(type, subtype);
    return expression(EXPR_CHECKARRAY | EXPR_ISWANTED);
}

// What began at that count of tokens and ends here stands in parentheses as a whole.
static bool isinparens(unsigned begin) { return parser.parens.begin == begin && parser.parens.end == lex->advances; }

ASTNODEREC *CEXPRARGUMENT(bool &equalseen) {
    // Arguments nest, as in "f(g(x = 1))". Saving the outer mark keeps an "=" inside g's argument
    // from counting as one in f's.
    const bool outer = parser.equalseen;
    const unsigned begin = lex->advances;
    parser.equalseen = false;
    ASTNODEREC *expr = expression(EXPR_CHECKARRAY | EXPR_ISWANTED | EXPR_NOTESEQUALS);
    equalseen |= parser.equalseen;
    parser.equalseen = outer;
    // In the QB dialect, parentheses of its own around an argument pass a copy, so the procedure
    // cannot change the variable. A value that is not in memory needs no copy.
    const bool iscopied = expr && COREISQB() && isinparens(begin) && ASTDENOTESMEMORY(expr);
    return iscopied ? ASTCOPYTOTEMP(expr) : expr;
}

// ---- binary operators

namespace {
// The levels of binary operators, lowest first, and that of an operand.
enum EXPRLEVEL : int {
    // The order is the grammar: binaryexpr compares these values and adds 1 to get the level of a
    // right operand. A new level must go between its neighbours in precedence.
    LEVEL_SHORTCIRCUIT, LEVEL_XOR, LEVEL_OR, LEVEL_AND, LEVEL_RELATIONAL, LEVEL_IS, LEVEL_CONCAT,
    LEVEL_ADD, LEVEL_SHIFT, LEVEL_MOD, LEVEL_INTDIV, LEVEL_MUL, LEVEL_POWER, LEVEL_UNARY
};

struct OPERATORROW {
    int       token;
    EXPRLEVEL level;
    OPCODE    op;
};
}
// "-" and "+" stand here as binary operators; their unary forms are handled in unaryexpr.
static constexpr OPERATORROW operators[] = {
    { KW_ANDALSO, LEVEL_SHORTCIRCUIT, OP_ANDALSO }, { KW_ORELSE, LEVEL_SHORTCIRCUIT, OP_ORELSE },
    { KW_XOR, LEVEL_XOR, OP_XOR },   { KW_EQV, LEVEL_XOR, OP_EQV }, { KW_IMP, LEVEL_XOR, OP_IMP },
    { KW_OR, LEVEL_OR, OP_OR },      { KW_AND, LEVEL_AND, OP_AND },
    { TK_EQ, LEVEL_RELATIONAL, OP_EQ }, { TK_GT, LEVEL_RELATIONAL, OP_GT }, { TK_LT, LEVEL_RELATIONAL, OP_LT },
    { TK_NE, LEVEL_RELATIONAL, OP_NE }, { TK_LE, LEVEL_RELATIONAL, OP_LE }, { TK_GE, LEVEL_RELATIONAL, OP_GE },
    { '&', LEVEL_CONCAT, OP_CONCAT },
    { '+', LEVEL_ADD, OP_ADD },      { '-', LEVEL_ADD, OP_SUB },
    { KW_SHL, LEVEL_SHIFT, OP_SHL }, { KW_SHR, LEVEL_SHIFT, OP_SHR },
    { KW_MOD, LEVEL_MOD, OP_MOD },   { '\\', LEVEL_INTDIV, OP_INTDIV },
    { '*', LEVEL_MUL, OP_MUL },      { '/', LEVEL_MUL, OP_DIV },
    { '^', LEVEL_POWER, OP_POW },
};

static const OPERATORROW *findoperator(int token) {
    for( const OPERATORROW &row : operators )
        if( row.token == token ) return &row;
    return nullptr;
}

static const OPERATORROW *currentoperator() {
    // The class is checked first, so that a token of another class with an equal id is not taken
    // for an operator.
    return LEXTOKENCLASS() == TKCLASS_OPERATOR ? findoperator(LEXTOKENID()) : nullptr;
}

OPCODE HBINARYOPERATOR(int token) {
    const OPERATORROW *row = findoperator(token);
    return row ? row->op : OP_NONE;
}

static ASTNODEREC *binaryexpr(EXPRLEVEL lowest);
static ASTNODEREC *unaryexpr();
static ASTNODEREC *isexpr();
static ASTNODEREC *refitaddress(ASTNODEREC *address, SYMBOLREC *proctype);

// What stands for an operation whose operands do not fit.
static ASTNODEREC *failedresult(EXPRLEVEL level) {
    // The placeholder has the kind of type that the operation would have given: a string for "&",
    // a floating-point number for "^", else an integer. That spares the surrounding operators a
    // second mismatch.
    ERRPOSTTOKEN(ERR_TYPE_MISMATCH);
    if( level == LEVEL_CONCAT ) return ASTCREATESTRLIT({});
    return level == LEVEL_POWER ? ASTCREATECONSTFLT(0) : zero();
}

// True when the expression ends at this operator.
static bool endsat(const OPERATORROW &row) {
    // Only looks ahead, so in "a += 1" the expression ends with "+" still unread for the
    // assignment. Relational operators are left out of this test.
    if( row.level != LEVEL_RELATIONAL ) return HISASSIGNMARK(LEXAHEADID());
    if( row.token == TK_EQ ) {
        // The "=" is noted even though parsing goes on, and warnequality uses it later for "f(x) =
        // 1".
        if( parser.exprflags & EXPR_NOTESEQUALS ) parser.equalseen = true;
        return parser.exprflags & EXPR_EQUALSENDS;
    }
    return row.token == TK_GT && (parser.exprflags & EXPR_GREATERENDS);
}

// A whole array is no operand, even where it may be the whole expression.
static ASTNODEREC *operand(EXPRLEVEL level) {
    EXPRCONTEXT context(EXPR_CHECKARRAY);
    ASTNODEREC *expr = binaryexpr(level);
    // Null is passed on, so each caller reports the missing operand itself.
    return expr ? ASTTYPEINIUNWRAPNUMBER(expr) : nullptr;
}

ASTNODEREC *HREQUIREINDEX(ASTNODEREC *expr) {
    if( expr->kind != NODE_NIDXARRAY ) return expr;
    // After the error the wrapper is removed, so that the operation can still be built on what is
    // inside.
    HPOSTNOINDEX();
    return ASTUNWRAPNIDXARRAY(expr);
}

// f = @o, @o = f: one side says which o is meant.
static ASTNODEREC *comparand(ASTNODEREC *&left) {
    // The left type is offered to the right side, which settles "f = @o". For "@o = f" the type is
    // known too late, so the finished left side is fitted again below and replaced through the
    // reference.
    const WANTEDPROC wanted(left->type, left->subtype);
    const unsigned begin = lex->advances;
    ASTNODEREC *right = operand(LEVEL_IS);
    if( right ) HWARNHIDDENELEMENT(left->type, left->subtype, right, begin);
    if( right && DTYPEPLAIN(right->type) == DT_PROCPTR ) left = refitaddress(left, right->subtype);
    return right;
}

// Operands joined by operators of this level and higher ones.
static ASTNODEREC *binaryexpr(EXPRLEVEL lowest) {
    // At LEVEL_IS and below, isexpr has already consumed all higher operators. One that still
    // follows stands behind a type name and ends the expression.
    const EXPRLEVEL highest = lowest <= LEVEL_IS ? LEVEL_IS : LEVEL_POWER;  // x IS T + 1 is no sum
    ASTNODEREC *left = lowest <= LEVEL_IS ? isexpr() : unaryexpr();
    while( left ) {
        const OPERATORROW *row = currentoperator();
        // The operator is not consumed here, so an outer call with a lower level can still take
        // it.
        if( !row || row->level < lowest || row->level > highest || endsat(*row) ) return left;
        // Done only once an operator is known to follow. A whole array that stands alone must
        // reach the caller unchanged.
        left = ASTTYPEINIUNWRAPNUMBER(HREQUIREINDEX(left));
        const EXPRLEVEL level = row->level;
        LEXADVANCE(row->token > TK_ID && level != LEVEL_RELATIONAL ? unsigned(LEXOPT_NOSUFFIX) : 0u);

        // The temporaries of the right side live only where it is evaluated.
        uint32_t temps = 0;
        if( level == LEVEL_SHORTCIRCUIT ) ASTPUSHTEMPSCOPE();
        // The right side starts one level higher, which makes operators of one level group from
        // the left: "a - b - c" is "(a - b) - c", and "2 ^ 3 ^ 2" is "(2 ^ 3) ^ 2", or 64.
        ASTNODEREC *right = level == LEVEL_RELATIONAL ? comparand(left) : operand(EXPRLEVEL(level + 1));
        // The scope is closed before the check for a missing operand, so that the early return
        // leaves none open.
        if( level == LEVEL_SHORTCIRCUIT ) temps = ASTPOPTEMPSCOPE();
        if( !right ) {
            ERRPOSTTOKEN(ERR_EXPECTED_EXPRESSION);
            return left;
        }
        unsigned options = level == LEVEL_ADD ? BOP_SOURCE : BOP_ALLOCRES;
        // Kept for the note, because the operands are handed over to ASTCREATEBOP and must not be
        // read after it.
        const DTYPE lefttype = left->type, righttype = right->type;
        left = ASTCREATEBOP(row->op, left, right, nullptr, options, temps);
        if( left ) continue;
        const ERRNOTE note([=] { return HOPERANDNOTE(row->op, lefttype, righttype); });
        // The loop goes on with the placeholder, so the rest of the expression is still parsed and
        // checked.
        left = failedresult(level);
    }
    return left;
}

static ASTNODEREC *shortcircuitexpr() { return binaryexpr(LEVEL_SHORTCIRCUIT); }

// x IS T: the object's type record is T's or leads to it.
static ERRMSGNUM checkistype(const SYMBOLREC *udt, DTYPE type) {
    // The type must be checked first, since udt may be null or no structure otherwise.
    if( !DTYPEISUDT(type) ) return ERR_EXPECTED_UDT_SYMBOL_TYPE;
    return udt->stats & STAT_HASRTTI ? ERR_NONE : ERR_SYMBOL_TYPE_HAS_NO_RTTI;
}

static ASTNODEREC *isexpr() {
    // Takes everything from "&" upwards, so "a + b IS T" tests the sum. There is no loop here, so
    // a single IS is accepted per operand.
    ASTNODEREC *left = binaryexpr(LEVEL_CONCAT);
    if( !left || LEXTOKENID() != KW_IS ) return left;

    if( left->subtype ) HPASSOVERMISUSE(left->subtype);
    // An error on the left does not end the parsing: the type behind IS is still read, so that it
    // is not left over in the source. The checks on the right are then skipped, which keeps it to
    // one message.
    ERRMSGNUM error = checkistype(left->subtype, left->type);
    if( error ) ERRPOSTTOKEN(error);
    LEXADVANCE(LEXOPT_NOSUFFIX);
    TYPESPEC spec;
    if( !CTYPESPEC(spec, TYPEOPT_CHECKSTRPTR) ) return postmissing();
    if( spec.subtype ) HPASSOVERMISUSE(spec.subtype);
    if( !error ) {
        error = checkistype(spec.subtype, spec.type);
        // T has to be related to the static type of the left side, or the test could not have a
        // meaningful answer.
        if( !error && !SYMBBASEDISTANCE(spec.subtype, left->subtype) ) error = ERR_TYPES_HAVE_NO_HIERARCHICAL_RELATION;
        if( error ) ERRPOSTTOKEN(error);
    }
    if( error ) {
        ASTFREETREE(left);
        return zero();
    }
    ASTNODEREC *test = ASTCREATEBOP(OP_IS, left, ASTCREATEVAR(SYMBUDTEXT(spec.subtype)->rtti));
    return test ? test : failedresult(LEVEL_IS);
}

// ---- unary operators

namespace {
// Deeply nested terms end in an error, not at the stack's end.
class DEPTHGUARD {
    // Shared by unaryexpr and primaryterm. A pair of parentheses passes through both and counts 2,
    // so the limit of 1000 is reached at about 500 nested pairs.
    static inline int depth;

public:
    DEPTHGUARD() { depth++; }
    ~DEPTHGUARD() { depth--; }
    static bool toodeep() {
        // The caller's own guard is already counted here, so it must be created before this is
        // asked.
        if( depth <= MAX_DEPTH ) return false;
        ERRPOSTTOKEN(ERR_RECURSION_LEVEL_TOO_DEEP);
        // Skipping the statement takes the remaining nested text away from the levels that are
        // still open.
        HSKIPSTMT();
        return true;
    }
};
}

static ASTNODEREC *unaryoperation(OPCODE op, EXPRLEVEL level) {
    LEXADVANCE(op == OP_NOT ? unsigned(LEXOPT_NOSUFFIX) : 0u);
    parser.exprflags &= ~unsigned(EXPR_CALLARGS);  // f -(a): what follows is no list of arguments
    // The level decides how far the operator reaches to the right, as operand takes only binary
    // operators of that level and above.
    ASTNODEREC *expr = operand(level);
    if( !expr ) return postmissing();
    // Read before ASTCREATEUOP takes the operand over; the note needs it if the operation fails.
    const DTYPE type = expr->type;
    if( ASTNODEREC *result = ASTCREATEUOP(op, expr) ) return result;
    const ERRNOTE note([=] { return HOPERANDNOTE(op, type, type); });
    return failedresult(LEVEL_UNARY);
}

static ASTNODEREC *unaryexpr() {
    DEPTHGUARD guard;
    if( DEPTHGUARD::toodeep() ) return zero();
    if( LEXTOKENCLASS() != TKCLASS_OPERATOR ) return CPRIMARYTERM();
    switch( int(LEXTOKENID()) ) {
    // "^" binds tighter than the sign, "*" does not: "-2 ^ 2" is "-(2 ^ 2)", or -4, while "-a * b"
    // is "(-a) * b".
    case '-':    return unaryoperation(OP_NEG, LEVEL_POWER);
    case '+':    return unaryoperation(OP_PLUS, LEVEL_POWER);
    // Comparisons belong to the operand: "NOT a = b" is "NOT (a = b)", but "NOT a AND b" is "(NOT
    // a) AND b".
    case KW_NOT: return unaryoperation(OP_NOT, LEVEL_RELATIONAL);
    // Prefix tokens such as "*" and "@" may also be of the operator class; primaryterm deals with
    // them.
    default:     return CPRIMARYTERM();
    }
}

// ---- terms

ASTNODEREC *CPOSTFIXCHAIN(ASTNODEREC *expr) {
    // Lets callers pass a missing term or a whole array straight through.
    if( !expr || expr->kind == NODE_NIDXARRAY ) return expr;
    const int token = LEXTOKENID();
    if( SYMBISSTRING(expr->type) ) return token == '[' ? CMEMBERDEREF(expr) : expr;

    if( DTYPEISUDT(expr->type) ) {
        if( token == TK_FIELDDEREF || token == '[' ) return CMEMBERDEREF(expr);
        if( token != '.' ) return expr;
        LEXADVANCE(LEXOPT_NODOTS);
        // The member may itself be followed by more, so "a.b.c" is handled by one further call for
        // each dot.
        return CPOSTFIXCHAIN(CMEMBERACCESS(expr));
    }
    if( !DTYPEISPTR(expr->type) ) return expr;

    // A dot behind a pointer is reported, but the pointer is returned so that parsing can
    // continue.
    if( token == '.' ) {
        HPOSTNOMEMBERS(expr->type);
        return expr;
    }
    return CFUNCPTRORMEMBERDEREF(expr);
}

static ASTNODEREC *CDEREFEXPR() {
    // Must be read before the stars are consumed. In "5 ** n" the first star was taken as the
    // multiplication, and the second directly behind it looks like a dereference.
    const bool ispower = lex->previd == '*' && !LEXTOKEN().afterblank;  // "5 ** n"
    const int count = HPASSSTARS();
    EXPRCONTEXT context(EXPR_OPERAND);  // *list.at(1) = 5: the call is no statement
    ASTNODEREC *term = CPRIMARYTERM();
    // Created after the term has been parsed, so errors inside the term do not get this note.
    const ERRNOTE note([ispower] { return std::string(ispower ? NOTE_POWER : ""); });
    return term ? ASTDEREFNTIMES(count, term, term->type, term->subtype) : postmissing();
}

// ---- addresses of procedures

static SYMBOLREC *matchexpected(SYMBOLREC *proc, SYMBOLREC *expected) {
    // If no procedure type is expected, proc stays as it is. Null from the searches below means
    // that no overload has the expected signature.
    if( !expected || expected->kind != SYMB_PROC ) return proc;
    if( proc->pattrib & PATTR_OPERATOR ) return SYMBFINDSAMEOPSIGNATURE(SYMBPROCEXTRA(proc)->op, proc, expected);
    // The forms of a property share one name, so an expected type with a result asks for the one
    // that reads.
    bool isgetter = (proc->pattrib & PATTR_PROPERTY) && DTYPEPLAIN(expected->type) != DT_ANY;
    return SYMBFINDSAMESIGNATURE(proc, expected, isgetter);
}

static ASTNODEREC *CPROCADDRESS(SYMBOLREC *proc, bool matchsignature, bool isvirtual = false) {
    // An overload is searched when the caller insists on a signature or when there is a choice.
    // Without that insistence a failed search keeps the proc that was given, and a later
    // conversion can judge it.
    if( parser.wantsubtype && (matchsignature || (proc->pattrib & PATTR_OVERLOADED)) ) {
        SYMBOLREC *match = matchexpected(proc, parser.wantsubtype);
        if( match ) {
            proc = match;
        } else if( matchsignature ) {
            ERRPOSTTOKEN(ERR_NO_MATCHING_OVERLOADED_FUNCTION, true);
            return zero();
        }
    }
    if( !SYMBCHECKACCESS(proc) ) ERRPOSTLINE(ERR_ILLEGAL_MEMBER_ACCESS, SYMBPROCDISPLAYNAME(proc));
    if( proc->proc.callback ) proc->proc.callback(proc);

    if( isvirtual ) {
        bool hasslot = proc->pattrib & (PATTR_VIRTUAL | PATTR_ABSTRACT);
        // The result is an index that counts from the first slot for methods, not an address. A
        // method outside the table gives -1.
        return ASTCREATECONSTINT(hasslot ? SYMBPROCVTABLESLOT(proc) - VTABLE_FIRSTSLOT : -1);
    }
    // An abstract method has no code to point to, so its address is a null pointer of the matching
    // type.
    if( proc->pattrib & PATTR_ABSTRACT ) return ASTCREATECONV(DT_PROCPTR, SYMBPROCPTRFROMPROC(proc), zero());
    return ASTADDROFSYM(proc);
}

// What "@o" means when its type is known only behind it; any other value stays as it is.
static ASTNODEREC *refitaddress(ASTNODEREC *address, SYMBOLREC *proctype) {
    const SYMBOLREC *proc = address->kind == NODE_OFFSET ? address->sym : nullptr;
    // Only the plain address of an overloaded procedure can be chosen anew.
    if( !proc || proc->kind != SYMB_PROC || !(proc->pattrib & PATTR_OVERLOADED) ) return address;
    // The address may name any overload of the set. Looking the name up again gives the head, from
    // which the whole set can be searched.
    SYMBOLREC *head = SYMBLOOKUPBYNAMEANDCLASS(SYMBNAMESPACEOF(proc), proc->name, SYMB_PROC, LOOKUP_UPPER);
    if( !head ) return address;  // an operator
    ASTFREETREE(address);
    // CPROCADDRESS finds the expected type through parser.wantsubtype, which this sets until the
    // return.
    const WANTEDPROC wanted(DT_PROCPTR, proctype);
    return CPROCADDRESS(head, false);
}

static ASTNODEREC *CPROCPTR() {
    SYMBOLREC *parent;
    SYMBCHAIN *chain = CNAMELOOKUP(parent, NAMEOPT_NOFIELD | NAMEOPT_UDT | NAMEOPT_BRACKETENDS);
    SYMBOLREC *proc = chain ? CNAMEDSYMBOL(parent, chain) : nullptr;
    if( !proc || proc->kind != SYMB_PROC ) {
        ERRPOSTTOKEN(proc ? ERR_INVALID_DATA_TYPES : ERR_UNDEFINED_SYMBOL, proc != nullptr);
        // Stops in front of the ")", which CADDRESSOF then expects.
        HSKIPTOTOKEN(')');
        return zero();
    }
    HACCEPTEMPTYPARENS();
    // Without a second argument, the type wanted by the surrounding expression may still choose
    // the overload.
    if( !HACCEPTCOMMA() ) return CPROCADDRESS(proc, false);

    bool isvirtual = LEXACCEPTTOKEN(KW_VIRTUAL);
    TYPESPEC spec;
    if( LEXTOKENID() != ')' ) {
        bool istype = CTYPESPEC(spec, TYPEOPT_CHECKSTRPTR);
        // ANY or a procedure pointer may be named as the type. Only the latter demands an exact
        // signature below.
        if( !istype || (DTYPEPLAIN(spec.type) != DT_ANY && DTYPEPLAIN(spec.type) != DT_PROCPTR) ) {
            ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES, true);
            HSKIPTOTOKEN(')');
            return zero();
        }
    }
    // Replaces the type wanted outside, so that the second argument alone guides the choice.
    WANTEDTYPE wanted(spec.type, spec.subtype);
    return CPROCADDRESS(proc, DTYPEPLAIN(spec.type) == DT_PROCPTR, isvirtual);
}

// ---- addresses

static bool hasaddress(const ASTNODEREC *node) {
    switch( node->kind ) {
    case NODE_CALLCTOR: case NODE_VAR: case NODE_IDX: case NODE_DEREF: case NODE_TYPEINI: return true;
    // A bit field shares its storage unit with others and has no address of its own.
    case NODE_FIELD: return node->sym->var.bits == 0;
    default:         return false;
    }
}

static ASTNODEREC *CVARADDRESS(SYMBOLREC *parent, SYMBCHAIN *chain) {
    ASTNODEREC *expr = CPRIMARYTERM(parent, chain);
    if( !expr ) {
        ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
        return zero();
    }
    // Conversions that merely relabel the type are looked through, because the memory beneath them
    // still has an address.
    if( !hasaddress(ASTPEELRELABELCONV(expr)) ) {
        ERRPOSTLINE(ERR_INVALID_DATA_TYPES, "for @ or VARPTR");
        ASTFREETREE(expr);
        return zero();
    }
    ERRMSGNUM error = ERR_NONE;
    // An overloaded "@" of the operand's type goes before the built-in one. When the search itself
    // fails, a zero is returned instead of the built-in address.
    if( SYMBOLREC *proc = SYMBLOOKUPSELFUNOPOVERLOAD(OP_ADDROF, expr, error) ) {
        ASTNODEREC *call = ASTCALLWITHARGS(proc, expr);
        return call ? call : zero();
    }
    return error ? zero() : ASTCREATEADDROF(expr);
}

static ASTNODEREC *addressoperator() {
    LEXADVANCE();
    SYMBOLREC *parent = nullptr;
    // A member named by its leading dot inside WITH has no name to look up first, so it goes
    // directly to the term parser.
    if( HISWITHMEMBER() ) return CVARADDRESS(nullptr, nullptr);

    SYMBCHAIN *chain = CNAMELOOKUP(parent, NAMEOPT_DEFAULT | NAMEOPT_UDT);
    if( SYMBOLREC *proc = SYMBFINDBYCLASS(chain, SYMB_PROC) ) {
        LEXADVANCE(LEXOPT_DIALECTSUFFIX);
        // "@f()" means the same as "@f": the empty parentheses are skipped and nothing is called.
        HACCEPTEMPTYPARENS();
        return CPROCADDRESS(proc, false);
    }
    if( chain && chain->sym->kind == SYMB_KEYWORD ) chain = nullptr;  // @cast(T ptr, p)->field
    return CVARADDRESS(parent, chain);
}

// The address of a text's characters.
static ASTNODEREC *stringpointer() {
    if( !openparen() ) return zero();
    ASTNODEREC *expr = CPRIMARYTERM();
    // A structure that can be cast to a string is replaced through the reference, so the check
    // below sees the type after the cast.
    if( expr ) ASTUDTCASTTOSTR(expr);
    if( !expr || !SYMBISSTRING(expr->type) ) {
        ASTFREETREE(expr);
        return refuseparens(ERR_INVALID_DATA_TYPES);
    }
    const DTBASE base = DTYPEBASE(expr->type);
    const DTYPE  type = base == DT_WSTRING ? DT_WSTRINGPTR : DT_ZSTRINGPTR;
    ASTNODEREC  *address;
    if( !hasaddress(ASTPEELNOOPCONV(expr)) ) {
        ERRPOSTLINE(ERR_INVALID_DATA_TYPES, "for STRPTR");
        ASTFREETREE(expr);
        // A null pointer of the proper type keeps what follows, such as an index, free of further
        // errors.
        address = ASTCREATECONSTINT(0, type);
    } else {
        // A DT_STRING is a descriptor that holds a pointer to its characters, so that pointer is
        // fetched. The other kinds hold the characters themselves, and their own address will do.
        address = base == DT_STRING ? ASTSTRDESCDATAPTR(expr) : ASTCREATECONV(type, nullptr, ASTCREATEADDROF(expr));
    }
    HEXPECTRPAREN();
    return CPOSTFIXCHAIN(address);
}

static ASTNODEREC *CADDRESSOF() {
    TOKENID token = LEXTOKENID();
    // "@" takes its postfixes as part of the operand: "@a.b" is the address of b. The forms with
    // parentheses are closed first, so a postfix behind them applies to the address.
    if( token == '@' ) return addressoperator();
    LEXADVANCE(LEXOPT_NOSUFFIX);
    if( token == KW_STRPTR || token == KW_SADD ) return stringpointer();
    if( !openparen() ) return zero();
    ASTNODEREC *address = token == KW_PROCPTR ? CPROCPTR() : CVARADDRESS(nullptr, nullptr);
    HEXPECTRPAREN();
    return CPOSTFIXCHAIN(address);
}

// ---- casts and DEFINED

// Casting to a number with CPTR is odd, but common for integers that hold addresses.
static void warnnopointer(DTYPE type) {
    switch( DTYPEBASE(type) ) {
    case DT_INTEGER: case DT_UINTEGER: case DT_ENUM: case DT_LONG: case DT_ULONG: case DT_LONGINT: case DT_ULONGINT:
        // Integers are reported only if the pedantic option asks for it; other types, such as
        // floating-point ones, get the warning regardless.
        if( !(COREOPTIONGET(OPT_PEDANTIC) & PEDANTIC_CAST) ) return;
        break;
    default:
        break;
    }
    ERRWARNHERE(WARN_CAST_TO_NON_POINTER);
}

static TYPESPEC casttype(unsigned convoptions) {
    TYPESPEC fallback;
    // After an error CPTR goes on with ANY PTR and CAST with INTEGER, so each still yields the
    // kind of value it promises.
    fallback.type = convoptions & CONV_WANTPTR ? DT_ANYPTR : DTYPE(DT_INTEGER);
    TYPESPEC spec;
    if( !CTYPESPEC(spec, TYPEOPT_CHECKSTRPTR) ) {
        HPOSTNOTYPE(ERR_SYNTAX_ERROR);
        // Leaves the "," in place, which CCASTEXPR expects next.
        HSKIPTOTOKEN(',');
        return fallback;
    }
    if( spec.subtype ) HPASSOVERMISUSE(spec.subtype);
    if( DTYPEPLAIN(spec.type) == DT_ANY || DTYPEPLAIN(spec.type) == DT_FIXSTR ) {
        ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES, true);
        return fallback;
    }
    return spec;
}

static ASTNODEREC *CCASTEXPR(unsigned convoptions) {
    if( !openparen() ) return zero();
    const TYPESPEC spec = casttype(convoptions);
    if( !DTYPEISPTR(spec.type) && (convoptions & CONV_WANTPTR) ) warnnopointer(spec.type);
    // CAST to a pointer type is from here on held to the same rules as CPTR.
    if( DTYPEISPTR(spec.type) ) convoptions |= CONV_WANTPTR;

    HEXPECTCOMMA();
    // Lets a cast to a procedure pointer choose the overload in "CAST(T, @o)".
    const WANTEDPROC wanted(spec.type, spec.subtype);
    ASTNODEREC *expr = HREQUIREEXPR(spec.type, spec.subtype);
    convoptions |= CONV_EXPLICIT | CONV_EXACTCAST;
    if( !(COREOPTIONGET(OPT_PEDANTIC) & (PEDANTIC_FUNCPTR | PEDANTIC_CONSTNESS)) ) convoptions |= CONV_DONTWARNFUNCPTR;
    int error = 0;
    const DTYPE from = expr->type;
    ASTNODEREC *result = ASTCREATECONV(spec.type, spec.subtype, expr, convoptions, &error);
    if( !result ) {
        const ERRNOTE note([&spec, from] { return HPOINTERSIZENOTE(spec.type, from); });
        // A specific error from the conversion is kept; the general one is used if none was given.
        if( !error ) error = convoptions & CONV_WANTPTR ? ERR_EXPECTED_POINTER : ERR_TYPE_MISMATCH;
        ERRPOSTTOKEN(ERRMSGNUM(error), true);
        // A zero of the requested type lets the surrounding expression be checked as if the cast
        // had worked.
        result = ASTCREATEZEROVALUE(spec.type, spec.subtype);
    }
    HEXPECTRPAREN();
    return result;
}

static ASTNODEREC *CDEFINEDFUNC() {
    // LEXOPT_NODEFINE keeps a macro's name from being replaced by its text before it can be looked
    // up.
    LEXADVANCE(LEXOPT_NOSUFFIX | LEXOPT_NODEFINE);
    if( !LEXACCEPTTOKEN('(', LEXOPT_NODEFINE) ) ERRPOSTTOKEN(ERR_EXPECTED_LPAREN);
    SYMBOLREC *parent = nullptr;
    bool isdefined = CNAMEDSYMBOL(parent) != nullptr;
    HEXPECTRPAREN();
    // True is -1, all bits set, so that NOT turns it into 0.
    return ASTCREATECONSTINT(isdefined ? -1 : 0);
}

// ---- primary terms

// "(1, 2)", behind PRINT or where a structure is wanted
static void refusevaluelist(bool isprinted) {
    SYMBOLREC *udt = parser.wanttype == DT_STRUCT ? parser.wantsubtype : nullptr;
    const ERRNOTE note([=] {
        if( isprinted ) return std::string("PRINT takes its values without brackets");
        return udt ? HVALUELISTNOTE(udt) : std::string();
    });
    // The next token is a comma, so this posts the missing ")" while the note is in scope.
    HEXPECTRPAREN();
}

static ASTNODEREC *CPARENEXPR() {
    if( LEXTOKENID() != '(' ) return nullptr;
    // Read before the "(" is consumed and the flag cleared, as are the previous token and the
    // count.
    const bool iscallargs = parser.exprflags & EXPR_CALLARGS;
    const bool isprinted = lex->previd == KW_PRINT || lex->previd == TOKENID('?');
    const unsigned begin = lex->advances;
    LEXADVANCE();
    parser.exprflags &= ~unsigned(EXPR_CALLARGS);
    ASTNODEREC *expr;
    {
        EXPRCONTEXT context(EXPR_INSIDE, EXPRS_OWNFLAGS);
        expr = shortcircuitexpr();  // (a) is as whole as a
    }
    if( !expr ) {
        if( iscallargs ) {
            // "f ()" or "f (BYVAL x)": the "(" belongs to the call. Null makes parseargexpr look
            // for BYVAL, and closeparens finds the open one in the count.
            parser.openparens++;
            return nullptr;
        }
        return refuseparens(ERR_EXPECTED_EXPRESSION);
    }
    // begin + 1 is the count just behind the outer "(". An inner pair recorded from there to here
    // encloses the whole argument.
    bool isown = !iscallargs || isinparens(begin + 1);  // f ((a)): the inner ones
    if( LEXTOKENID() != ')' && iscallargs ) {
        parser.openparens++;  // f (a, b): the call closes it
    } else {
        if( LEXTOKENID() == ',' ) refusevaluelist(isprinted);
        else HEXPECTRPAREN();
        // With the ")" already read, a comma shows that the parentheses enclosed just the first
        // argument and not the list.
        isown |= LEXTOKENID() == ',';  // f (a), b
    }
    // "f (a)" alone is not recorded, since its parentheses may be the call's. CEXPRARGUMENT
    // therefore makes no copy of a.
    if( isown ) parser.parens = { begin, lex->advances };
    return expr;
}

static ASTNODEREC *parenterm() {
    // Read first, because CPARENEXPR clears the flag. In a call's list a postfix behind the ")"
    // may apply to the call's result, so it is left to CCALLSTATEMENT.
    const bool iscallargs = parser.exprflags & EXPR_CALLARGS;
    ASTNODEREC *expr = CPARENEXPR();
    return iscallargs ? expr : CPOSTFIXCHAIN(expr);
}

static ASTNODEREC *primaryterm(SYMBOLREC *parent, SYMBCHAIN *chain) {
    DEPTHGUARD guard;
    if( DEPTHGUARD::toodeep() ) return zero();
    // With a name already looked up, or a number, the current token must not be taken for one of
    // the prefixes below.
    int token = LEXTOKENCLASS() == TKCLASS_NUMBER || chain ? int(TK_NONE) : int(LEXTOKENID());
    if( token == '(' ) return parenterm();

    // Cleared after the test for "(", since only a parenthesis at the very start of the arguments
    // can be the call's.
    parser.exprflags &= ~unsigned(EXPR_CALLARGS);
    const bool preprocessor = parser.exprflags & EXPR_PREPROCESSOR;
    switch( token ) {
    case '@': case KW_VARPTR: case KW_STRPTR: case KW_PROCPTR: case KW_SADD:
        return CADDRESSOF();
    case '*':
        // No postfix chain here: the operand has already taken it, so "*p.x" is "*(p.x)".
        return CDEREFEXPR();
    case KW_NEW:
        return CPOSTFIXCHAIN(CNEWFUNCTION());
    case KW_CAST:
        LEXADVANCE(LEXOPT_NOSUFFIX);
        return CPOSTFIXCHAIN(CCASTEXPR(0));
    case KW_CPTR:
        LEXADVANCE(LEXOPT_NOSUFFIX);
        return CPOSTFIXCHAIN(CCASTEXPR(CONV_WANTPTR));
    case KW_TYPEOF:
        // Outside the preprocessor, TYPEOF and DEFINED leave the switch and are treated like other
        // names.
        if( preprocessor ) return ASTCREATESTRLIT(PPTYPENAMEOF());
        break;
    case KW_DEFINED:
        if( preprocessor ) return CDEFINEDFUNC();
        break;
    default:
        break;
    }
    return CATOMBYCLASS(parent, chain);
}

ASTNODEREC *CPRIMARYTERM(SYMBOLREC *parent, SYMBCHAIN *chain) { return HLEAVEPARENS(primaryterm(parent, chain)); }
