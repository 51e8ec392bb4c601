// Questions about trees, and changes that reach all their nodes.

#include "ast/tree.h"

#include "ast/call.h"
#include "ast/const.h"
#include "ast/place.h"
#include "core/env.h"
#include "core/error.h"
#include "core/escape.h"
#include "core/text.h"
#include "runtime-calls/string.h"
#include "symbols/const.h"
#include "symbols/proc.h"
#include "symbols/type.h"

#include <algorithm>

// ---- equality

// What two nodes of one kind hold beside their types and children
static bool samecontents(const ASTNODEREC *a, const ASTNODEREC *b,
                         bool (*samesymbol)(const SYMBOLREC *, const SYMBOLREC *)) {
    // Callers have compared the kinds, so the part of the node that is valid for one is valid for
    // the other. How symbols compare is left to them: strictly for equality, loosely for
    // temporaries in equivalence.
    switch( a->kind ) {
    case NODE_BOP: case NODE_UOP:    return a->op.op == b->op.op && a->op.options == b->op.options;
    case NODE_ADDROF:                return a->op.op == b->op.op && samesymbol(a->sym, b->sym);
    case NODE_VAR: case NODE_OFFSET: return a->var.ofs == b->var.ofs && samesymbol(a->sym, b->sym);
    case NODE_FIELD:                 return samesymbol(a->sym, b->sym);
    case NODE_IDX:                   return a->idx.ofs == b->idx.ofs && a->idx.mult == b->idx.mult;
    case NODE_DEREF:                 return a->var.ofs == b->var.ofs;
    case NODE_CONST:
        return DTYPEROWOF(a->type).cls == DTCLASS_FLOAT ? a->value.f == b->value.f : a->value.i == b->value.i;
    default:                         return true;
    }
}

static bool aresame(const SYMBOLREC *a, const SYMBOLREC *b) { return a == b; }

// Walks the right children in the loop and recurses only into the left ones, so long chains to the
// right take no stack.
static bool areequal(const ASTNODEREC *a, const ASTNODEREC *b, bool samechecks) {
    for( ; a && b; a = a->right, b = b->right ) {
        if( a->kind != b->kind || a->type != b->type || a->subtype != b->subtype ) return false;
        switch( a->kind ) {
        // These kinds never match, not even with themselves: a tree that calls or stores something
        // can't stand for a second one that does the same.
        case NODE_LOAD: case NODE_ASSIGN: case NODE_BRANCH: case NODE_CALL: case NODE_LINK: case NODE_MACRO:
            return false;
        case NODE_BOUNDCHK: case NODE_PTRCHK:
            // Only ASTTREESEQUAL() asks for the same check number. Two accesses to one element
            // have checks of their own, which ASTPLACESEQUAL() looks through.
            return (a->check.number == b->check.number || !samechecks) && areequal(a->left, b->left, samechecks);
        case NODE_BOP:
            // Compared here and not in samecontents(), so ASTTREESEQUIVALENT() accepts trees whose
            // jumps go to different labels.
            if( a->op.label != b->op.label ) return false;
            break;
        default:
            break;
        }
        if( !samecontents(a, b, aresame) || !areequal(a->left, b->left, samechecks) ) return false;
    }
    // Both must end together: a chain that is only the beginning of the other is not equal to it.
    return !a && !b;
}

bool ASTTREESEQUAL(const ASTNODEREC *a, const ASTNODEREC *b) { return areequal(a, b, true); }
bool ASTPLACESEQUAL(const ASTNODEREC *a, const ASTNODEREC *b) { return areequal(a, b, false); }

static bool aresameortemps(const SYMBOLREC *a, const SYMBOLREC *b) {
    // Each tree made its own temporaries, so any two of them match. The nodes that name them have
    // had their types compared by then.
    return a == b || (a && b && (a->attrib & ATTR_TEMP) && (b->attrib & ATTR_TEMP));
}

static bool equivalenttypes(const ASTNODEREC *a, const ASTNODEREC *b) {
    if( a->type != b->type ) return false;
    if( a->subtype == b->subtype ) return true;
    ERRMSGNUM error;
    // Two pointers to procedures may have separate symbols for one signature, so the signatures
    // decide. Which mismatch was found is of no interest here.
    return DTYPEBASE(a->type) == DT_FUNCTION && SYMBMATCHPROCSIGNATURES(a->subtype, b->subtype, error) != 0;
}

bool ASTTREESEQUIVALENT(const ASTNODEREC *a, const ASTNODEREC *b) {
    // Unlike areequal(), this lets calls, links and assignments match, as long as calls name the
    // same procedure and links yield the same side.
    for( ; a && b; a = a->right, b = b->right ) {
        if( a->kind != b->kind || !equivalenttypes(a, b) ) return false;
        if( a->kind == NODE_CALL && a->sym != b->sym ) return false;
        if( a->kind == NODE_LINK && a->link.result != b->link.result ) return false;
        if( !samecontents(a, b, aresameortemps) || !ASTTREESEQUIVALENT(a->left, b->left) ) return false;
    }
    return !a && !b;
}

// ---- questions

// Also what reads the next variadic argument: an ASSIGN where the list is a pointer, else a MACRO.
bool ASTHASSIDEEFFECTCALL(const ASTNODEREC *tree) {
    for( ; tree; tree = tree->right ) {
        switch( tree->kind ) {
        case NODE_CALL:
            // A call that may be cloned doesn't count itself, but the search goes on below it:
            // what it is given may hold one that does.
            if( !(tree->sym->stats & STAT_CANBECLONED) ) return true;
            break;
        case NODE_ASSIGN: case NODE_MACRO:
            return true;
        default:
            break;
        }
        if( tree->left && ASTHASSIDEEFFECTCALL(tree->left) ) return true;
    }
    return false;
}

bool ASTCALLSPROGRAM(const ASTNODEREC *tree) {
    for( ; tree; tree = tree->right ) {
        // A call of the runtime doesn't count, but its left child is still searched for calls of
        // the program.
        if( tree->kind == NODE_CALL && !(tree->sym->stats & STAT_RTL) ) return true;
        if( ASTCALLSPROGRAM(tree->left) ) return true;
    }
    return false;
}

bool ASTMAYFAIL(const ASTNODEREC *tree) {
    for( ; tree; tree = tree->right ) {
        if( tree->kind == NODE_BOUNDCHK || tree->kind == NODE_PTRCHK || ASTMAYFAIL(tree->left) ) return true;
    }
    return false;
}

bool ASTISPLAINVALUE(const ASTNODEREC *tree) {
    for( ; tree; tree = tree->right ) {
        switch( tree->kind ) {
        case NODE_VAR: case NODE_CONST: case NODE_FIELD: case NODE_CONV: case NODE_UOP: break;
        case NODE_BOP:
            // Integer division by 0 can stop the program, so neither operator is plain, whatever
            // its operands are.
            if( tree->op.op == OP_INTDIV || tree->op.op == OP_MOD ) return false;
            break;
        // Whatever isn't listed is refused, so a new kind of node counts as not plain until it is
        // added above.
        default: return false;
        }
        if( !ASTISPLAINVALUE(tree->left) ) return false;
    }
    return true;
}

bool ASTTREENAMESSYM(const SYMBOLREC *sym, const ASTNODEREC *tree) {
    for( ; tree; tree = tree->right ) {
        if( (tree->kind == NODE_VAR && tree->sym == sym) || ASTTREENAMESSYM(sym, tree->left) ) return true;
    }
    return false;
}

bool ASTISREADONLYEXPR(const ASTNODEREC *node) {
    // Either the symbol or the type can make it constant, so a node without a symbol is still
    // judged by its kind and type.
    if( node->sym && (node->sym->attrib & ATTR_CONST) ) return true;
    return node->kind == NODE_CONST || DTYPEISCONST(node->type);
}

SYMBOLREC *ASTLITSTRSYMOF(const ASTNODEREC *node) {
    return node->kind == NODE_VAR && node->sym && (node->sym->attrib & ATTR_LITERAL) ? node->sym : nullptr;
}

bool ASTISRELATIONALBOP(const ASTNODEREC *node) { return node->kind == NODE_BOP && ASTISRELOP(node->op.op); }

bool ASTISTRUTH(const ASTNODEREC *node) {
    return DTYPEPLAIN(node->type) == DT_BOOLEAN || ASTCONSTISBOOLVALUE(node) || ASTISRELATIONALBOP(node)
        || node->jointruth;
}

// Both bits are masked and only the first may be set: a STATIC variable inside a procedure has
// both and outlives the call.
bool ASTSYMISLOCALNONSTATIC(const SYMBOLREC *sym) { return (sym->attrib & (ATTR_LOCAL | ATTR_STATIC)) == ATTR_LOCAL; }

int64_t ASTEXPRBYTESIZE(const ASTNODEREC *expr, bool &isliteral) {
    const DTYPE type = DTYPEPLAIN(expr->type);
    // Set for every expression of these types that has a symbol, not for literals alone. Their
    // length is that of the symbol, which the type by itself doesn't give.
    isliteral = expr->sym && (type == DT_ZSTRING || type == DT_WSTRING || type == DT_FIXSTR);
    return isliteral ? expr->sym->length : SYMBCALCLEN(expr->type, expr->subtype);
}

// Follows the left children down to what holds the value. Where an address comes from a pointer,
// the answer is false.
bool ASTREFSLOCALSTORAGE(const ASTNODEREC *expr) {
    for( ; expr; expr = expr->left ) {
        switch( expr->kind ) {
        case NODE_CALL:
            return true;
        case NODE_VAR:
            return ASTSYMISLOCALNONSTATIC(expr->sym);
        case NODE_IDX:
            // The elements of an array that came by descriptor belong to the caller, though the
            // parameter itself is local.
            return !(expr->sym->attrib & ATTR_PARAMBYDESC) && ASTSYMISLOCALNONSTATIC(expr->sym);
        case NODE_FIELD: {
            const ASTNODEREC *storage = expr->left;
            // Leaves the switch only: the loop then looks at the field's left child, or ends with
            // false when there is none.
            if( !storage || storage->kind != NODE_DEREF ) break;
            // A member of a variable: *(@variable + offset)
            const ASTNODEREC *address = storage->left;
            if( !address || address->kind != NODE_BOP || address->op.op != OP_ADD
                || address->left->kind != NODE_ADDROF )
                return false;
            // This is the ADDROF, and the loop's own step goes on to what it names. For *(@v + 8)
            // the way is FIELD, DEREF, BOP, ADDROF, then the VAR v, which decides.
            expr = address->left;
            break;
        }
        default:
            return false;
        }
    }
    return false;
}

// ---- changes

void ASTSETNODETYPE(ASTNODEREC *node, DTYPE type, SYMBOLREC *subtype) {
    // A node that only passes on the value of a child has to agree with it, so the type goes down
    // to the node that makes the value. The subtype is overwritten too, with null if none is
    // given.
    while( node ) {
        node->type    = type;
        node->subtype = subtype;
        switch( node->kind ) {
        case NODE_LINK:
            // A link that yields neither side ends the walk.
            node = node->link.result == LINK_LEFT ? node->left
                 : node->link.result == LINK_RIGHT ? node->right : nullptr;
            break;
        case NODE_FIELD: case NODE_IIF:
            node = node->left;
            break;
        case NODE_CALLCTOR:
            node = node->right;
            break;
        default:
            return;
        }
    }
}

void ASTFOREACHSYMINTREE(ASTNODEREC *tree, const std::function<void(SYMBOLREC *&)> &callback) {
    for( ; tree; tree = tree->right ) {
        // Called for empty references too, so a callback has to expect null. It gets the field
        // itself and may replace what stands there. Subtypes are not visited.
        callback(tree->sym);
        switch( tree->kind ) {
        case NODE_BOP: case NODE_UOP: callback(tree->op.label); break;
        case NODE_BRANCH:             callback(tree->branch.label); break;
        case NODE_LOOP:               callback(tree->loop.label); break;
        case NODE_IIF:                callback(tree->iif.falselabel); break;
        case NODE_CALL:               ASTFOREACHSYMINCALL(tree, callback); break;
        default:                      break;
        }
        ASTFOREACHSYMINTREE(tree->left, callback);
    }
}

void ASTSWAPSYMINTREE(ASTNODEREC *tree, SYMBOLREC *oldsym, SYMBOLREC *newsym) {
    // Reaches labels of jumps and loops as well as variables. oldsym must not be null, or every
    // empty reference would be set to newsym.
    ASTFOREACHSYMINTREE(tree, [=](SYMBOLREC *&sym) {
        if( sym == oldsym ) sym = newsym;
    });
}

void ASTRESOLVEFWDREFINTREE(ASTNODEREC *tree, SYMBOLREC *fwdref, DTYPE type, SYMBOLREC *subtype) {
    for( ; tree; tree = tree->right ) {
        // Only the base type is compared, so pointers to the forward reference match as well, and
        // the new type is combined with the old one instead of replacing it.
        if( DTYPEBASE(tree->type) == DT_FWDREF && tree->subtype == fwdref ) {
            tree->type    = SYMBCOMBINEPTRTYPES(tree->type, type);
            tree->subtype = subtype;
        }
        ASTRESOLVEFWDREFINTREE(tree->left, fwdref, type, subtype);
    }
}

static bool isconcat(const ASTNODEREC *node) {
    const DTYPE type = DTYPEPLAIN(node->type);
    return node->kind == NODE_BOP && node->op.op == OP_ADD
           && (type == DT_WSTRING || type == DT_STRING || type == DT_FIXSTR);
}

// `effects`: those of all its operands. They are looked for where something behind them has any, too: an operand may
// hold thousands of texts that are joined already. Joining has none of its own, but for 8-bit texts with wide ones:
// what follows finds them converted.
static ASTNODEREC *lowerconcat(ASTNODEREC *concat, OPERANDEFFECTS &effects, bool areasked) {
    const auto operand = [](ASTNODEREC *node, OPERANDEFFECTS &its, bool asked) {
        // A join inside a join reports its operands' effects through `its`; any other operand is
        // examined only when asked, and otherwise leaves `its` empty.
        if( isconcat(node) ) return lowerconcat(node, its, asked);
        if( asked ) its = ASTEFFECTSOF(node);
        return ASTLOWERSTRCONCAT(node);
    };
    const DTYPE type = DTYPEPLAIN(concat->type);
    OPERANDEFFECTS lefts = {}, rights = {};
    // The right side goes first, as its effects decide whether the left ones matter. In (a + b) +
    // c, c is examined; if it has no effects, a + b is lowered unasked: b is examined, and a only
    // if b has effects.
    ASTNODEREC *right = operand(concat->right, rights, true);
    ASTNODEREC *left  = operand(concat->left, lefts, areasked || rights.any());
    // Both operands have been taken out by now; only the join's own node goes.
    ASTFREENODE(concat);
    // Incomplete when nobody asked and the right side has no effects, but then the caller doesn't
    // use it.
    effects = lefts | rights;
    if( DTYPEPLAIN(left->type) != DTYPEPLAIN(right->type) && type == DT_WSTRING ) effects.acts = true;
    const auto join = type == DT_WSTRING ? RTLCALLWSTRCONCAT : RTLCALLSTRCONCAT;
    // The operands' types are read after lowering, which may have replaced their nodes.
    return join(left, DTYPEPLAIN(left->type), right, DTYPEPLAIN(right->type), ASTORDERSHOWS(lefts, rights));
}

ASTNODEREC *ASTLOWERSTRCONCAT(ASTNODEREC *tree) {
    if( !tree ) return nullptr;
    // Nothing stands behind the outermost join, so its effects aren't asked for.
    if( OPERANDEFFECTS effects; isconcat(tree) ) return lowerconcat(tree, effects, false);
    const DTYPE type = DTYPEPLAIN(tree->type);
    // A node that yields no such text ends the descent: a join below a number, as in LEN( a + b ),
    // isn't reached from here.
    if( type != DT_WSTRING && type != DT_STRING && type != DT_FIXSTR ) return tree;
    tree->left  = ASTLOWERSTRCONCAT(tree->left);
    tree->right = ASTLOWERSTRCONCAT(tree->right);
    return tree;
}

// ---- sources with a byte-order mark

bool ASTLITERALSAREWIDE() { return env.file.encoding != ENCODING_NONE; }

static bool iswide(const ASTNODEREC *text) { return DTYPEPLAIN(text->type) == DT_WSTRING; }

static ASTNODEREC *narrowed(ASTNODEREC *text) {
    if( !iswide(text) ) return text;
    // A wide text that isn't a join is converted as a whole by the runtime.
    if( !isconcat(text) ) return RTLCALLTOSTR(text);
    text->left  = narrowed(text->left);
    text->right = narrowed(text->right);
    // Changes the join in place, and has to come before lowering, which picks the wide or the
    // 8-bit runtime call by this type. (L"x" + s) + L"y" with a STRING s becomes two 8-bit joins,
    // in which only the two literals are converted.
    ASTSETNODETYPE(text, DT_STRING);
    return text;
}

// Joined texts are converted one by one: a STRING among them, which may be long, is what it was.
ASTNODEREC *ASTNARROWTEXT(ASTNODEREC *text) {
    // A wide variable that stands alone is left as it is: only a join or a single literal is
    // narrowed here.
    const bool isfromliteral = ASTLITERALSAREWIDE() && (isconcat(text) || ASTLITSTRSYMOF(text));
    return isfromliteral ? narrowed(text) : text;
}

bool ASTLITERALSJOIN() { return ASTLITERALSAREWIDE() && TXTISUTF8(); }

uint8_t ASTWIDENESS(const ASTNODEREC *text) { return iswide(text) ? text->wideness : uint8_t{ WIDE_ASCII }; }

static bool losesnothing(const ASTNODEREC *text) {
    // UTF-8 can hold letters, so there only WIDE_OWN stands in the way; in other 8-bit encodings
    // WIDE_LETTERS does, too.
    return !(ASTWIDENESS(text) & (TXTISUTF8() ? WIDE_OWN : WIDE_OWN | WIDE_LETTERS));
}

ASTNODEREC *ASTNARROWLITERALS(ASTNODEREC *text) {
    // A text marked WIDE_ASKED stays wide even where narrowing would lose nothing.
    const bool staysasis = !ASTLITERALSAREWIDE() || ASTWIDENESS(text) & WIDE_ASKED || !losesnothing(text);
    return staysasis ? text : narrowed(text);
}

static bool hasletters(const ASTNODEREC *text) {
    if( isconcat(text) ) return hasletters(text->left) || hasletters(text->right);
    const SYMBOLREC *literal = iswide(text) ? nullptr : ASTLITSTRSYMOF(text);
    // Only 8-bit literals count, as wide ones are shown properly anyway. Escapes are decoded
    // first, since a byte from 128 up may be written as one; testing the bit works whether char is
    // signed or not.
    return literal && std::ranges::any_of(TXTDECODEESCAPES(SYMBLITTEXT(literal)), [](char c) { return c & 0x80; });
}

ASTNODEREC *ASTLETTERSFORSCREEN(ASTNODEREC *text) {
    return ASTLITERALSJOIN() && isconcat(text) && hasletters(text) ? RTLCALLTOWSTR(text) : text;
}

void ASTNARROWPAIR(ASTNODEREC *&left, ASTNODEREC *&right) {
    // In UTF-8 a pair of one kind stays as it is, and only a mixed pair is brought together.
    // Elsewhere two wide texts are narrowed as well.
    const bool arealike = TXTISUTF8() && iswide(left) == iswide(right);
    // Both are tested before either is changed, so the pair is never left half converted because
    // one of them would lose something.
    if( !ASTLITERALSAREWIDE() || arealike || !losesnothing(left) || !losesnothing(right) ) return;
    left  = narrowed(left);
    right = narrowed(right);
}
