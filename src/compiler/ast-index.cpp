// Indexed arrays, the run-time checks of indexes and pointers, and IIF.

#include "ast-index.h"

#include "ast-assign.h"
#include "ast-build.h"
#include "ast-const.h"
#include "ast-conv.h"
#include "ast-init.h"
#include "ast-opt.h"
#include "ast-proc.h"
#include "ast-temp.h"
#include "ast-var.h"
#include "core-env.h"
#include "ir.h"
#include "lex.h"
#include "rtl-array.h"
#include "symb-label.h"
#include "symb-type.h"
#include "symb-var.h"

#include <algorithm>

// ---- elements

ASTNODEREC *ASTCREATEIDX(ASTNODEREC *array, ASTNODEREC *index) {
    ASTNODEREC *node = ASTALLOCNODE(NODE_IDX, array->type, array->subtype);
    node->sym   = array->sym;
    // Offset 0 and factor 1 take the index as a count of bytes; dispatchbytable, for one,
    // multiplies by the pointer size beforehand.
    node->idx   = { 0, 1 };
    node->left  = index;
    node->right = array;
    return node;
}

VREGREC *ASTLOADIDX(ASTNODEREC *node) {
    ASTNODEREC *array = node->right;
    if( !array ) return nullptr;
    VREGREC *index  = ASTLOWERNODE(node->left);
    VREGREC *result = nullptr;
    if( ast.emitting ) {
        SYMBOLREC *sym = node->sym;
        sym->stats |= STAT_ACCESSED;
        int64_t ofs = node->idx.ofs;
        // For these arrays the symbol is not where the elements lie, so neither its address nor
        // its offsets may enter the operand.
        if( sym->attrib & (ATTR_DYNAMIC | ATTR_PARAMBYDESC) ) sym = nullptr;  // the index holds the whole address
        else ofs += sym->var.diff + sym->offset + array->var.ofs;

        if( index ) {
            // The operand is addressed through a register, so an index of another kind is loaded
            // first.
            if( index->kind != VREG_REG ) ir.EMITLOAD(index);
            result = ir.NEWVREGIDX(node->type, node->subtype, sym, ofs, node->idx.mult, index);
        } else {
            // Without an index the element lies at a fixed offset and is read like a plain
            // variable.
            result = ir.NEWVREGVAR(node->type, node->subtype, sym, ofs);
        }
        result->vector = node->vector;
    }
    // The array node is not lowered itself, so it is released here, whether or not code is
    // emitted.
    ASTFREENODE(array);
    return result;
}

// ---- descriptors in loops

static bool isdescriptor(const ASTNODEREC *node) { return node && node->kind == NODE_VAR && (node->sym->attrib & ATTR_DESCRIPTOR); }

// False when the tree can move an array, or can be jumped to from outside the loop.
static bool keepsarrays(ASTNODEREC *tree, std::vector<ASTNODEREC *> &words) {
    // Follows the right links in a loop and recurses only to the left. Nodes found before a
    // refusal stay in `words`, so the list counts only when the result is true.
    for( ; tree; tree = tree->right ) {
        switch( tree->kind ) {
        // What these run is out of sight here, and it might redimension an array.
        case NODE_CALL: case NODE_CALLCTOR: case NODE_ASM:
            return false;
        case NODE_LABEL:
            // A jump from elsewhere to a named label would skip the copies made in front of the
            // loop.
            if( !tree->sym->name.empty() ) return false;
            break;
        // Writing to a descriptor or taking its address could leave a copy out of date.
        case NODE_ASSIGN: case NODE_ADDROF: case NODE_OFFSET: case NODE_MEM:
            if( isdescriptor(tree->left) ) return false;
            break;
        case NODE_VAR:
            if( isdescriptor(tree) ) words.push_back(tree);
            break;
        default:
            break;
        }
        if( !keepsarrays(tree->left, words) ) return false;
    }
    return true;
}

// Keeps the last statement before the loop and the loop's number within the procedure; ASTENDLOOP
// needs both.
LOOPSTART ASTBEGINLOOP() { return { ast.curproc->right, ++ast.curproc->proc.body->loops }; }

// Reads descriptor words once in front of an innermost loop and lets the loop use the temporaries.
void ASTENDLOOP(LOOPSTART start) {
    // A loop begun inside this one has raised the count: with an outer loop 1 and an inner loop 2,
    // only the inner one finds its own number here.
    const bool isinnermost = ast.curproc->proc.body->loops == start.number;
    if( !isinnermost || COREOPTIONGET(OPT_OPTIMISE) == 0 ) return;

    std::vector<ASTNODEREC *> words;
    // The whole loop is examined before anything is changed, so a refusal leaves it as it was.
    for( ASTNODEREC *stmt = start.before->next; stmt; stmt = stmt->next ) {
        if( !keepsarrays(stmt, words) ) return;
    }

    struct COPY { SYMBOLREC *desc, *temp; int64_t ofs; };
    std::vector<COPY> copies;
    for( ASTNODEREC *word : words ) {
        // Symbol, offset and type together identify a word, so repeated reads of the same one
        // share a temporary.
        const auto isword = [&](const COPY &copy) { return copy.desc == word->sym && copy.ofs == word->var.ofs && copy.temp->type == word->type; };
        auto copy = std::find_if(copies.begin(), copies.end(), isword);
        if( copy == copies.end() ) {
            copy = copies.insert(copy, { word->sym, SYMBADDTEMPVAR(word->type, word->subtype), word->var.ofs });
            ASTNODEREC *value = ASTCREATEVAR(copy->desc, copy->ofs, word->type, word->subtype);
            // Each copy goes directly behind start.before, ahead of those inserted earlier. Their
            // order does not matter, as none reads another.
            ASTINSERTSTMTAFTER(ASTCREATEASSIGN(ASTCREATEVAR(copy->temp), value, ASSIGN_ISINIT | ASSIGN_DONTCHKPTR), start.before);
        }
        word->sym = copy->temp;
        // The offset counted within the descriptor; the temporary holds just this word.
        word->var.ofs = 0;
    }
}

// ---- run-time checks

// The operand goes to a temporary, which the check reads and which is the node's value.
static ASTNODEREC *createcheck(NODEKIND kind, ASTNODEREC *operand, SYMBOLREC *temp, ASTNODEREC *check) {
    ASTNODEREC *node = ASTALLOCNODE(kind, operand->type, operand->subtype);
    node->sym   = temp;
    node->left  = operand;
    node->right = check;
    return node;
}

static ASTNODEREC *ASTCREATEBOUNDCHKAT(ASTNODEREC *index, ASTNODEREC *lower, ASTNODEREC *upper, int line, std::string_view module);

ASTNODEREC *ASTCREATEBOUNDCHK(ASTNODEREC *index, ASTNODEREC *lower, ASTNODEREC *upper) {
    return ASTCREATEBOUNDCHKAT(index, lower, upper, LEXLINE(), env.sourcepath);
}

static ASTNODEREC *ASTCREATEBOUNDCHKAT(ASTNODEREC *index, ASTNODEREC *lower, ASTNODEREC *upper, int line, std::string_view module) {
    if( lower && lower->kind == NODE_CONST ) {
        if( index->kind == NODE_CONST && upper->kind == NODE_CONST ) {
            const int64_t value  = ASTCONSTGETINT(index);
            // With three constants the check is settled now: for bounds 0 to 5, index 3 is
            // returned without a check and index 7 gives null.
            const bool    inside = value >= ASTCONSTGETINT(lower) && value <= ASTCONSTGETINT(upper);
            ASTFREETREE(lower);
            ASTFREETREE(upper);
            return inside ? index : nullptr;
        }
        if( ASTCONSTGETINT(lower) == 0 ) {  // there is a shorter check for it
            ASTFREETREE(lower);
            // From here on a null lower bound stands for zero.
            lower = nullptr;
        }
    }
    // Check and access both need the index; through the temporary a function call in it runs only
    // once.
    SYMBOLREC *temp = SYMBADDTEMPVAR(index->type, index->subtype);
    return createcheck(NODE_BOUNDCHK, index, temp, RTLCALLARRAYBOUNDCHK(ASTCREATEVAR(temp), lower, upper, line, module));
}

static ASTNODEREC *ASTCREATEPTRCHKAT(ASTNODEREC *pointer, int line, std::string_view module);

ASTNODEREC *ASTCREATEPTRCHK(ASTNODEREC *pointer) { return ASTCREATEPTRCHKAT(pointer, LEXLINE(), env.sourcepath); }

static ASTNODEREC *ASTCREATEPTRCHKAT(ASTNODEREC *pointer, int line, std::string_view module) {
    if( pointer->kind == NODE_CONST ) return pointer;
    SYMBOLREC *temp = SYMBADDTEMPVAR(pointer->type, pointer->subtype);
    return createcheck(NODE_PTRCHK, pointer, temp, RTLCALLNULLPTRCHK(ASTCREATEVAR(temp), line, module));
}

// temp = operand; handler = check( temp ); if( handler != 0 ) goto *handler;
static VREGREC *lowercheck(ASTNODEREC *node, unsigned options) {
    if( !node->left || !node->right ) return nullptr;
    // The assignment must be lowered before the check, which reads the temporary.
    ASTLOWERNODE(ASTCREATEASSIGN(ASTCREATEVAR(node->sym), node->left, options));
    VREGREC *handler = ASTLOWERNODE(node->right);
    if( ast.emitting ) {
        SYMBOLREC *passed = SYMBNEWLABEL({}, SYMBOPT_DECLARE);
        // A handler of 0 means that the check passed, and the jump through the pointer is skipped.
        ir.EMITBOP(OP_EQ, handler, ir.NEWVREGIMM(DT_INTEGER, nullptr, 0), nullptr, passed, false);
        ir.EMITJUMPPTR(handler);
        ir.EMITQUEUEDLABEL(passed);
    }
    // Read with the type of the node, not that of the temporary, so a type set on the node after
    // its creation counts.
    return ASTLOWERNODE(ASTCREATEVAR(node->sym, 0, node->type, node->subtype));
}

VREGREC *ASTLOADBOUNDCHK(ASTNODEREC *node) { return lowercheck(node, ASSIGN_ISINIT); }
VREGREC *ASTLOADPTRCHK(ASTNODEREC *node) { return lowercheck(node, ASSIGN_ISINIT | ASSIGN_DONTCHKPTR); }

// ---- IIF

static bool istext(DTYPE type) { return type == DT_ZSTRING || type == DT_STRING || type == DT_FIXSTR; }

// The common type of both branches; false when there is none.
static bool ASTIIFRESULTTYPE(DTYPE truetype, SYMBOLREC *truesubtype, DTYPE falsetype, SYMBOLREC *falsesubtype, DTYPE &type, SYMBOLREC *&subtype) {
    // Constness plays no part in the comparison; ASTCREATEIIF puts it back on the result.
    truetype  = DTYPEPLAIN(truetype);
    falsetype = DTYPEPLAIN(falsetype);
    const auto result = [&](DTYPE t, SYMBOLREC *s) {
        type    = t;
        subtype = s;
        return true;
    };

    const bool isptr = DTYPEISPTR(truetype), isotherptr = DTYPEISPTR(falsetype);
    // Two pointers must agree exactly, as nothing is converted between them.
    if( isptr && isotherptr ) return truetype == falsetype && truesubtype == falsesubtype && result(truetype, truesubtype);
    if( isptr || isotherptr ) {
        const DTYPE scalar = isptr ? falsetype : truetype;
        // A pointer goes together with an integer, such as 0, and the result is the pointer type.
        // The two character types are ruled out separately from the class test.
        if( DTYPEROWOF(scalar).cls != DTCLASS_INTEGER || scalar == DT_ZSTRING || scalar == DT_WSTRING ) return false;
        return isptr ? result(truetype, truesubtype) : result(falsetype, falsesubtype);
    }
    // Any mix of these three gives a STRING, even two of the same kind; a wide text goes only with
    // another wide text.
    if( istext(truetype) || istext(falsetype) ) return istext(truetype) && istext(falsetype) && result(DT_STRING, nullptr);
    if( truetype == DT_WSTRING || falsetype == DT_WSTRING ) return truetype == falsetype && result(DT_WSTRING, nullptr);
    if( truetype == DT_STRUCT || falsetype == DT_STRUCT ) {
        return truetype == falsetype && truesubtype == falsesubtype && result(DT_STRUCT, truesubtype);
    }

    if( truetype == DT_ENUM && falsetype == DT_ENUM ) {
        // Values of different enumerations have only their integer value in common.
        return truesubtype == falsesubtype ? result(DT_ENUM, truesubtype) : result(DT_INTEGER, nullptr);
    }
    // Beside another number an enumeration counts as an integer, so with a double it is promoted
    // as integer and double would be.
    if( truetype == DT_ENUM ) truetype = DT_INTEGER, truesubtype = nullptr;
    if( falsetype == DT_ENUM ) falsetype = DT_INTEGER, falsesubtype = nullptr;
    SYMBPROMOTETYPES(truetype, truesubtype, falsetype, falsesubtype, type, subtype);
    return true;
}

// One side of the IIF. `scope` holds its temporaries, where TEMPSCOPE_STMT means that it has none
// of its own; `constructed` tells that `expr` already builds the result, so no assignment may
// follow.
struct IIFBRANCH {
    ASTNODEREC *expr;
    uint32_t    scope;
    bool        constructed = false;

    // What it makes belongs to the branch: it is destroyed at its end.
    template<class BUILD>
    void within(BUILD build) {
        if( scope != TEMPSCOPE_STMT ) ASTPUSHTEMPSCOPE(scope);
        expr = build(expr);
        if( scope != TEMPSCOPE_STMT ) ASTPOPTEMPSCOPE();
    }
};

static ASTNODEREC *choosebranch(ASTNODEREC *condition, IIFBRANCH live, IIFBRANCH dead) {
    // For a condition of zero the false side is the live one. Both are copies, so the swap does
    // not reach the caller.
    if( ASTCONSTISZERO(condition) ) std::swap(live, dead);
    ASTFREETREE(dead.expr);
    // Temporaries of the dead side are never made and must not be destroyed. Those of the live
    // side pass to the surrounding scope, since its value is still to be used.
    if( dead.scope != TEMPSCOPE_STMT ) ASTTEMPSCOPEDISCARD(dead.scope);
    if( live.scope != TEMPSCOPE_STMT ) ASTTEMPSCOPEADOPT(live.scope);
    ASTFREENODE(condition);
    return live.expr;
}

// A structure that behaves as the text that the other branch yields becomes one.
static void casttotext(ASTNODEREC *&expr, const ASTNODEREC *other) {
    if( expr->type != DT_STRUCT || !expr->subtype ) return;
    const unsigned options = expr->subtype->udt.options;
    const DTYPE    type    = DTYPEPLAIN(other->type);
    // The flag of the structure must fit the width of the other text. A ZSTRING structure beside a
    // WSTRING stays a structure, and ASTIIFRESULTTYPE then finds no common type.
    if( !(type == DT_ZSTRING && (options & UDTOPT_ISZSTRING)) && !(type == DT_WSTRING && (options & UDTOPT_ISWSTRING)) ) return;
    if( ASTUDTCASTTOSTR(expr) ) ASTSETNODETYPE(expr, expr->type & ~DT_CONSTMASK, expr->subtype);
}

// Each branch constructs the result, or it is constructed once before the test and then assigned to.
static bool constructresult(SYMBOLREC *result, IIFBRANCH &first, IIFBRANCH &second, ASTNODEREC *&before) {
    bool failed = false;
    for( IIFBRANCH *branch : { &first, &second } ) {
        branch->within([&](ASTNODEREC *expr) {
            ASTNODEREC *made = ASTCONSTRUCTFROM(result, expr, PARAMMODE_UNSET, branch->constructed);
            if( !made ) failed = true;
            // A constructor call is directed at the result variable; otherwise the expression
            // remains a value that storebranches assigns.
            return made && branch->constructed ? ASTSETCTORINSTANCE(made, ASTCREATEVAR(result)) : made;
        });
    }
    if( failed ) return false;
    if( first.constructed && second.constructed ) return true;
    // A side that only yields a value needs an object to assign to, hence a default constructor.
    if( !SYMBHASDEFCTOR(result) ) return false;
    // When neither side constructs, one call before the test serves both. When just one does, this
    // call would construct the result twice on that path, so storebranches puts it into the other
    // side.
    if( !first.constructed && !second.constructed ) before = ASTCALLDEFCTOR(result->subtype, ASTCREATEVAR(result));
    return true;
}

// Fills the branches so that each stores its value; the result reads it. Null: it cannot be constructed.
static ASTNODEREC *storebranches(DTYPE type, SYMBOLREC *subtype, IIFBRANCH &first, IIFBRANCH &second, SYMBOLREC *&result, ASTNODEREC *&before) {
    const bool iswide = DTYPEPLAIN(type) == DT_WSTRING;
    // A wide text is kept through a pointer variable, and the value of the node is what it points
    // to.
    result = SYMBADDTEMPVAR(iswide ? DTYPE(DT_WSTRINGPTR) : type, subtype);
    if( iswide ) result->stats |= STAT_WSTRING;
    // Registered outside the scopes of both sides, so the result outlives the temporaries of the
    // side that filled it.
    ASTTRACKTEMP(result);
    ASTNODEREC *value = iswide ? ASTDEREFPTRVAR(result) : ASTCREATEVAR(result);

    if( iswide ) {
        for( IIFBRANCH *branch : { &first, &second } ) {
            branch->within([&](ASTNODEREC *expr) { return ASTASSIGNWSTRTEMP(result, expr, ASSIGN_ISINIT); });
        }
        return value;
    }

    const bool hasctor = SYMBHASCTOR(result);
    if( hasctor && !constructresult(result, first, second, before) ) return nullptr;
    for( IIFBRANCH *branch : { &first, &second } ) {
        if( branch->constructed ) continue;
        const bool isonlyone = hasctor && !before;  // the other branch constructs the result itself
        branch->within([&](ASTNODEREC *expr) {
            ASTNODEREC *construct = isonlyone ? ASTCALLDEFCTOR(subtype, ASTCREATEVAR(result)) : nullptr;
            // The constructor call, if there is one, must run before the assignment to the same
            // variable.
            return ASTCREATELINK(construct, ASTCREATEASSIGN(ASTCREATEVAR(result), expr, ASSIGN_ISINIT));
        });
    }
    return value;
}

// Null when the condition is missing or cannot be made a jump, when the sides have no common type,
// or when the result cannot be constructed.
ASTNODEREC *ASTCREATEIIF(ASTNODEREC *condition, ASTNODEREC *trueexpr, uint32_t truescope, ASTNODEREC *falseexpr, uint32_t falsescope) {
    if( !condition ) return nullptr;
    IIFBRANCH first{ trueexpr, truescope }, second{ falseexpr, falsescope };
    // Settled before the types are compared, so with a constant condition the sides need not
    // agree.
    if( condition->kind == NODE_CONST ) return choosebranch(condition, first, second);

    if( first.expr->type != second.expr->type ) {
        casttotext(first.expr, second.expr);
        casttotext(second.expr, first.expr);
    }
    DTYPE      type;
    SYMBOLREC *subtype;
    if( !ASTIIFRESULTTYPE(first.expr->type, first.expr->subtype, second.expr->type, second.expr->subtype, type, subtype) ) return nullptr;
    // A text of variable length is filled by the runtime library, which takes no constant.
    if( type != DT_STRING ) type |= (first.expr->type | second.expr->type) & DT_CONSTMASK;

    SYMBOLREC  *falselabel = SYMBNEWLABEL({}, SYMBOPT_DECLARE);
    ASTNODEREC *jump       = ASTCREATECONDJUMP(condition, falselabel, false, true);
    if( !jump ) return nullptr;

    SYMBOLREC  *result;
    ASTNODEREC *before = nullptr;
    ASTNODEREC *value  = storebranches(type, subtype, first, second, result, before);
    if( !value ) return nullptr;
    for( IIFBRANCH *branch : { &first, &second } ) {
        branch->within([](ASTNODEREC *expr) { return ASTSIMPLIFYTREE(ASTHOISTTYPEINIS(expr)); });
        // The destructors follow the store, because the stored value may be computed from these
        // temporaries. As part of the branch they run only when it was taken.
        if( branch->scope != TEMPSCOPE_STMT ) branch->expr = ASTCREATELINK(branch->expr, ASTFLUSHTEMPDTORS(branch->scope));
    }

    // The left child reads the result. The right child links what runs first, the construction and
    // the jump, with a second link that holds the true and the false side; ASTLOADIIF relies on
    // this shape.
    ASTNODEREC *node = ASTALLOCNODE(NODE_IIF, value->type, value->subtype);
    node->sym            = result;
    node->iif.falselabel = falselabel;
    node->left           = value;
    // Not ASTCREATELINK: a branch without code must keep its place.
    ASTNODEREC *branches = ASTALLOCNODE(NODE_LINK, DT_ANY);
    branches->link.result = LINK_NONE;
    branches->left        = first.expr;
    branches->right       = second.expr;
    node->right = ASTALLOCNODE(NODE_LINK, DT_ANY);
    node->right->link.result = LINK_NONE;
    // `before` precedes the jump, so the result is constructed whichever side is taken.
    node->right->left        = ASTCREATELINK(before, jump);
    node->right->right       = branches;
    return node;
}

VREGREC *ASTLOADIIF(ASTNODEREC *node) {
    ASTNODEREC *outer = node->right, *branches = outer->right;
    SYMBOLREC  *end = SYMBNEWLABEL({}, SYMBOPT_DECLARE);
    // The paths part below, so values held in registers are put away while both still share the
    // same state.
    if( ast.emitting ) ir.EMITSPILLREGS();
    ASTLOWERNODE(outer->left);

    ASTLOWERNODE(branches->left);
    if( ast.emitting ) {
        // Keeps the true side from running on into the false one.
        ir.EMITBRANCH(OP_JMP, end);
        ir.EMITQUEUEDLABEL(node->iif.falselabel);
        // The program arrives here from the test, not from the end of the true side, so nothing
        // that side left in registers may be relied on.
        ir.EMITSPILLREGS();
    }
    ASTLOWERNODE(branches->right);
    if( ast.emitting ) ir.EMITQUEUEDLABEL(end);

    // Lowered after the common end label, so one read of the result serves both paths.
    VREGREC *result = ASTLOWERNODE(node->left);
    // The two link nodes were taken apart by hand and not lowered, so they are released here.
    ASTFREENODE(branches);
    ASTFREENODE(outer);
    return result;
}
