// Assignments, LET() unpacking, and operators as tokens.

#include "parser/statements/assign.h"

#include "ast/assign.h"
#include "ast/bop.h"
#include "ast/build.h"
#include "ast/call.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/proc.h"
#include "ast/tree.h"
#include "ast/var.h"
#include "core/env.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "parser/ambiguous-names.h"
#include "parser/expressions/expr.h"
#include "parser/expressions/variable.h"
#include "parser/notes.h"
#include "parser/recovery.h"
#include "parser/statements/block.h"
#include "symbols/access.h"
#include "symbols/struct.h"
#include "symbols/var.h"

#include <algorithm>
#include <vector>

// Parses the statements that store a value: plain and self-operator assignments, LET, and calls
// standing alone. CASSIGNSTMT() reads a term and first offers it to HCALLASSTMT(); what is no call
// goes on to HASSIGNREST(), which reads the mark and the source and appends the statement. LET
// either joins that same path or unpacks a structure, where all targets are read before the source
// and the fields are then copied through one temporary pointer. HTOKENTOOPCODE() turns tokens into
// operators both for "x += 1" and for callers that name an operator.
bool HISASSIGNMARK(int token) { return token == TK_EQ || token == TK_DBLEQ; }

bool HSKIPASSIGNMARK() {
    if( !HISASSIGNMARK(LEXTOKENID()) ) return false;
    LEXADVANCE();
    return true;
}

// Looks one token ahead and passes nothing: "+" with "=" behind it is true. Relations are ruled
// out, so a comparison before an equals sign is not taken for one.
bool HATSELFASSIGNMENT() {
    const OPCODE op = HBINARYOPERATOR(LEXTOKENID());
    return op != OP_NONE && !ASTISRELOP(op) && HISASSIGNMARK(LEXAHEADID());
}

bool HENDSLINE(int token) {
    switch( token ) {
    case TK_EOF: case TK_EOL: case TK_COMMENT: case KW_REM: return true;
    default:                                                return false;
    }
}

bool HATSTMTEND() {
    const int token = LEXTOKENID();
    return token == TK_STMTSEP || HENDSLINE(token);
}

// ---- operators

// Operators that only OPERATOR declarations, their lookups and maths functions name; relations are among them.
static OPCODE otheroperator(int token) {
    switch( token ) {
    case '@':           return OP_ADDROF;
    case '[':           return OP_PTRINDEX;
    case KW_FOR:        return OP_FOR;
    case KW_STEP:       return OP_STEP;
    case KW_NEXT:       return OP_NEXT;
    case KW_NOT:        return OP_NOT;
    case KW_NEW:        return OP_NEWSELF;
    case KW_DELETE:     return OP_DELSELF;
    case KW_LET:        return OP_LET;
    case TK_FIELDDEREF: return OP_FLDDEREF;
    case KW_CAST:       return OP_CAST;
    case KW_ABS:        return OP_ABS;
    case KW_SGN:        return OP_SGN;
    case KW_FIX:        return OP_FIX;
    case KW_FRAC:       return OP_FRAC;
    case KW_SIN:        return OP_SIN;
    case KW_ASIN:       return OP_ASIN;
    case KW_COS:        return OP_COS;
    case KW_ACOS:       return OP_ACOS;
    case KW_TAN:        return OP_TAN;
    case KW_ATN:        return OP_ATAN;
    case KW_SQR:        return OP_SQRT;
    case KW_LOG:        return OP_LOG;
    case KW_EXP:        return OP_EXP;
    case KW_INT:        return OP_FLOOR;
    case KW_LEN:        return OP_LEN;
    // Relations are found here, since the first test in HTOKENTOOPCODE() holds them back.
    default:            return HBINARYOPERATOR(token);
    }
}

static void requirebracket() {
    if( !LEXACCEPTTOKEN(']') ) ERRPOSTTOKEN(ERR_EXPECTED_RBRACKET);
}

OPCODE HTOKENTOOPCODE(bool alloperators) {
    OPCODE op = HBINARYOPERATOR(LEXTOKENID());
    if( op != OP_NONE && !ASTISRELOP(op) ) {
        LEXADVANCE(LEXOPT_NOSUFFIX);
        // "+" and "=" give the self form of OP_ADD with `alloperators`. Without it the mark stays
        // unread, because HASSIGNREST() looks for it itself.
        return alloperators && HSKIPASSIGNMARK() ? ASTOPINFOTB[op].self : op;
    }
    // Nothing has been passed when OP_NONE comes back from here, so the caller can still report or
    // parse the same token.
    if( !alloperators ) return OP_NONE;

    op = otheroperator(LEXTOKENID());
    if( op == OP_NONE ) return OP_NONE;
    LEXADVANCE(LEXOPT_NOSUFFIX);
    if( op == OP_PTRINDEX ) {
        requirebracket();
    } else if( (op == OP_NEWSELF || op == OP_DELSELF) && LEXACCEPTTOKEN('[') ) {
        requirebracket();
        // NEW alone stays OP_NEWSELF, while NEW[] becomes the vector form; a missing "]" is
        // reported but does not change the result.
        op = op == OP_NEWSELF ? OP_NEWVECSELF : OP_DELVECSELF;
    }
    return op;
}

// ---- assignments

bool HCALLASSTMT(ASTNODEREC *expr) {
    // The conversions are stripped only once the node is known to be a call, so a term that gets
    // false can still be used as a target.
    if( ASTPEELALLCONV(expr)->kind == NODE_CALL ) {
        ASTAPPENDSTMT(ASTCALLASSTMT(ASTSTRIPALLCONV(expr)));
        return true;
    }
    // A result returned by reference is a call only if the statement ends here. In "f() = 5" it is
    // the place to store to, and false leaves it to HASSIGNREST().
    if( ASTISBYREFRESULTDEREF(expr) && HATSTMTEND() ) {
        ASTAPPENDSTMT(ASTCALLASSTMT(ASTFREENODEKEEPLEFT(ASTSTRIPALLCONV(expr))));
        return true;
    }
    return false;
}

void HASSIGNREST(ASTNODEREC *target) {
    if( ASTISREADONLYEXPR(target) ) ERRPOSTTOKEN(ERR_CANNOT_MODIFY_A_CONSTANT, true);

    OPCODE selfop = OP_NONE;
    if( !HISASSIGNMARK(LEXTOKENID()) ) {
        // For "x += 2" this passes "+" and leaves "=" as the current token. Both "x 2" and "x + 2"
        // fail the next test, since neither has a mark there.
        OPCODE op = HTOKENTOOPCODE(false);
        if( !HISASSIGNMARK(LEXTOKENID()) ) {
            ASTFREETREE(target);
            HREFUSESTMT(ERR_EXPECTED_EQUAL);
            return;
        }
        if( op != OP_NONE ) selfop = ASTOPINFOTB[op].self;
    }
    LEXADVANCE();

    const unsigned begin = lex->advances;
    ASTNODEREC *source = CEXPRFORTYPE(DTYPEPLAIN(target->type), target->subtype);
    if( !source ) {
        ASTFREETREE(target);
        HREFUSESTMT(ERR_EXPECTED_EXPRESSION);
        return;
    }

    HWARNHIDDENELEMENT(target->type, target->subtype, source, begin);
    bool isplain = selfop == OP_NONE;
    // Kept before the trees are handed over, as the note below still needs both types when no
    // statement could be made.
    const DTYPE targettype = target->type, sourcetype = source->type;
    ASTNODEREC *stmt = isplain ? ASTCREATEASSIGN(target, source)
                               : ASTCREATEOPASSIGN(selfop, target, source, nullptr, BOP_LPTRARITH);
    if( stmt ) {
        ASTAPPENDSTMT(stmt);
        return;
    }
    const ERRNOTE note([=] { return HASSIGNNOTE(selfop, targettype, sourcetype); });
    ERRPOSTTOKEN(isplain ? ERR_INVALID_ASSIGNMENT_CONVERSION : ERR_TYPE_MISMATCH, true);
}

// The place is checked first. If it is refused, HREFUSEPLACE() has already skipped the statement,
// and nothing more may be read from it.
void HASSIGNORCALL(ASTNODEREC *target) {
    if( !HREFUSEPLACE(STMT_CODE) && !HCALLASSTMT(target) ) HASSIGNREST(target);
}

// ---- LET(a, b) = t

static std::string ordinal(int number) {
    static constexpr const char *endings[] = { "th", "st", "nd", "rd" };
    return std::to_string(number) + endings[number <= 3 ? number : 0];
}

static ASTNODEREC *refuseelement(ERRMSGNUM error, int number, ASTNODEREC *target) {
    ERRPOSTLINE(error, "at the " + ordinal(number) + " element of LET()");
    ASTFREETREE(target);
    // A no-op instead of null lets unpack() link the result like any other, so the elements behind
    // a refused one are still handled.
    return ASTCREATENOP();
}

static ASTNODEREC *assignelement(SYMBOLREC *field, ASTNODEREC *target, SYMBOLREC *source, int number) {
    if( field->kind != SYMB_FIELD ) return refuseelement(ERR_ONLY_DATA_MEMBERS_SUPPORTED, number, target);
    if( !SYMBCHECKACCESS(field) ) return refuseelement(ERR_ILLEGAL_MEMBER_ACCESS, number, target);
    if( SYMBISARRAY(field) ) return refuseelement(ERR_ARRAYS_ARE_NOT_ALLOWED, number, target);

    // The pointer variable holds the structure's address, so a field at offset 8 is read as its
    // own type from pointer + 8.
    ASTNODEREC *address = ASTCREATEBOP(OP_ADD, ASTCREATEVAR(source), ASTCREATECONSTINT(field->offset));
    ASTNODEREC *element = ASTCREATEFIELD(ASTCREATEDEREF(address, field->type, field->subtype), field);
    ASTNODEREC *assign = ASTCREATEASSIGN(target, element);
    // Null stands for the target here, because ASTCREATEASSIGN() was already given that tree.
    return assign ? assign : refuseelement(ERR_INVALID_ASSIGNMENT_CONVERSION, number, nullptr);
}

// Null where a place is empty
static std::vector<ASTNODEREC *> readtargets() {
    std::vector<ASTNODEREC *> targets;
    do {
        ASTNODEREC *target = CVARORDEREF(VARORDEREF_STATEMENT);
        if( target && ASTISREADONLYEXPR(target) ) ERRPOSTTOKEN(ERR_CANNOT_MODIFY_A_CONSTANT, true);
        // An empty place is stored too, since positions decide which field a target gets: "a, , c"
        // gives three entries, and c takes the third field.
        targets.push_back(target);
    } while( HACCEPTCOMMA() );
    return targets;
}

static ERRMSGNUM checksource(const ASTNODEREC *source) {
    if( DTYPEBASE(source->type) != DT_STRUCT || DTYPEISPTR(source->type) ) return ERR_INVALID_DATA_TYPES;
    // Members of a union share their storage, so taking them apart one by one makes no sense; an
    // anonymous union inside a structure counts as well.
    constexpr unsigned unions = UDTOPT_ISUNION | UDTOPT_HASANONUNION;
    return source->subtype->udt.options & unions ? ERR_UNIONS_ARE_NOT_ALLOWED : ERR_NONE;
}

static ASTNODEREC *unpack(ASTNODEREC *source, std::vector<ASTNODEREC *> &targets) {
    // The address is taken once and kept, so the source is evaluated a single time however many
    // fields are read.
    SYMBOLREC *pointer = SYMBADDTEMPVAR(DTYPEADDPTR(source->type), source->subtype);
    ASTNODEREC *tree = ASTASSIGNSYMEXPR(pointer, ASTCREATEADDROF(source, true), ASSIGN_ISINIT);
    SYMBOLREC *field = SYMBSTRUCTFIRSTFIELD(pointer->subtype);
    int number = 0;
    for( ASTNODEREC *&target : targets ) {
        if( !field ) {
            ERRPOSTTOKEN(ERR_TOO_MANY_ELEMENTS);
            // With three targets and two fields the third target is still in the vector, and
            // letunpack() frees it.
            break;
        }
        number++;
        if( target ) tree = ASTCREATELINK(tree, assignelement(field, target, pointer, number), LINK_NONE);
        // The tree now belongs to the assignment or is freed. Left in the vector it would be freed
        // again by letunpack().
        target = nullptr;
        field = SYMBSTRUCTNEXTFIELD(field);
    }
    return tree;
}

static void letunpack() {
    std::vector<ASTNODEREC *> targets = readtargets();
    const bool hastarget = std::any_of(targets.begin(), targets.end(), [](const ASTNODEREC *target) { return target; });
    if( !hastarget ) ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
    if( !LEXACCEPTTOKEN(')') ) {
        ERRPOSTTOKEN(ERR_EXPECTED_RPAREN);
        HSKIPTOTOKEN(')');
    }
    ASTNODEREC *source = nullptr;
    if( !HSKIPASSIGNMARK() ) HREFUSESTMT(ERR_EXPECTED_EQUAL);
    else if( source = CEXPRMAIN(); !source ) HREFUSESTMT(ERR_EXPECTED_EXPRESSION);

    ERRMSGNUM error = source ? checksource(source) : ERR_NONE;
    if( error ) {
        ERRPOSTTOKEN(error);
        ASTFREETREE(source);
    } else if( source ) {
        // unpack() takes the source's address, so a call's result is first put into a temporary.
        if( source->kind == NODE_CALL ) source = ASTCALLRESULTTOTEMP(source);
        if( hastarget ) ASTAPPENDSTMT(unpack(source, targets));
        else ASTFREETREE(source);
    }
    // Frees what unpack() did not take: every target if the source was missing or refused, else
    // those beyond the last field.
    for( ASTNODEREC *target : targets ) ASTFREETREE(target);
}

static void refuselet() {
    const ERRNOTE note([] {
        return std::string(LEXAHEADCHAIN() ? "LET is left out here" : "VAR declares a new variable");
    });
    ERRPOSTLANGONLY(LANG_LET);
}

static void let() {
    // "LET (" unpacks only in a dialect without plain LET; where LANG_LET holds, the bracket
    // belongs to an ordinary target.
    const bool isplain = CORELANGHAS(LANG_LET), unpacks = !isplain && LEXAHEADID() == '(';
    // The error does not end the statement: "LET x = 5" is still read as an assignment.
    if( !isplain && !unpacks ) refuselet();
    LEXADVANCE(LEXOPT_NOSUFFIX);
    if( unpacks ) {
        LEXADVANCE(LEXOPT_NOSUFFIX);
        return letunpack();
    }
    if( ASTNODEREC *target = CVARORDEREF(VARORDEREF_STATEMENT) ) HASSIGNREST(target);
    else HREFUSESTMT(ERR_EXPECTED_IDENTIFIER);
}

void CASSIGNSTMT() {
    if( LEXTOKENID() == KW_LET ) return let();

    ASTNODEREC *target = CVARORDEREF(VARORDEREF_STATEMENT | VARORDEREF_ANYCONV);
    if( !target || HCALLASSTMT(target) ) return;
    // If both peel down to the same node, only no-op conversions surround the term and it still
    // names a place. A real conversion yields a new value that cannot be stored to.
    if( ASTPEELNOOPCONV(target) == ASTPEELALLCONV(target) ) return HASSIGNORCALL(target);
    ASTFREETREE(target);
    ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
}
