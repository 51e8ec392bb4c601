// Temporaries and their destruction, conditional jumps, and questions about trees.

#include "ast-temp.h"

#include "ast-bop.h"
#include "ast-branch.h"
#include "ast-build.h"
#include "ast-call.h"
#include "ast-const.h"
#include "ast-conv.h"
#include "ast-init.h"
#include "ast-opt.h"
#include "ast-var.h"
#include "core-env.h"
#include "core-error.h"
#include "ir.h"
#include "rtl-string.h"
#include "symb-member.h"
#include "symb-overload.h"
#include "symb-proc.h"
#include "symb-type.h"
#include "symb-var.h"

#include <cmath>

// ---- temporaries

void ASTTEMPLISTINIT() {
    // Ids start again from 0 and the first pushed scope gets 1, because ASTPUSHTEMPSCOPE
    // increments before use.
    LISTSETUP(ast.tempdtors, 64);
    ast.tempscopes.clear();
    ast.lasttempscope = 0;
    ast.flushtemps    = true;
}

void ASTTEMPLISTEND() {
    ast.tempscopes.clear();
    LISTTEARDOWN(ast.tempdtors);
}

// Both the tracking and each later lookup in findtemp depend on this answer. If a symbol's type or
// its STAT_WSTRING changed in between, its entry could no longer be found.
static bool ASTTEMPNEEDSDTOR(const SYMBOLREC *sym) {
    const DTYPE type = DTYPEPLAIN(sym->type);
    if( type == DT_STRING ) return true;
    if( type == DT_WSTRINGPTR ) return (sym->stats & STAT_WSTRING) != 0;  // it owns its buffer
    return SYMBHASDTOR(sym);
}

static uint32_t currenttempscope() { return ast.tempscopes.empty() ? TEMPSCOPE_STMT : ast.tempscopes.back(); }

// The entry notes the scope that is open now and the highest id handed out so far. Its use count
// starts at 0; ASTTEMPADDUSE has to raise it for each mention in a tree.
void ASTTRACKTEMP(SYMBOLREC *sym) {
    if( !ASTTEMPNEEDSDTOR(sym) ) return;
    sym->var.tempdtor = LISTTAKENODE(ast.tempdtors);
    *sym->var.tempdtor = { sym, currenttempscope(), ast.lasttempscope, 0 };
}

// The symbol keeps a pointer to its own entry, so no search is needed. Null means that nothing is
// tracked, that this symbol needs no destructor, or that its entry was dropped before.
static TEMPDTOR *findtemp(const SYMBOLREC *sym) {
    return LISTFIRSTNODE(ast.tempdtors) && ASTTEMPNEEDSDTOR(sym) ? sym->var.tempdtor : nullptr;
}

static void droptemp(TEMPDTOR *entry) {
    if( !entry ) return;
    // The symbol's pointer is cleared before the node goes back to the list, or a later findtemp
    // would return a node that may serve another temporary by then.
    entry->sym->var.tempdtor = nullptr;
    LISTDROPNODE(ast.tempdtors, entry);
}

void ASTUNTRACKTEMP(SYMBOLREC *sym) { droptemp(findtemp(sym)); }

void ASTTEMPADDUSE(SYMBOLREC *sym) {
    if( TEMPDTOR *entry = findtemp(sym) ) ++entry->uses;
}

// With two uses, the first call leaves 1 and keeps the entry; the second reaches 0 and drops it,
// so no destructor is made for a temporary that no tree mentions any more.
void ASTTEMPDROPUSE(SYMBOLREC *sym) {
    TEMPDTOR *entry = findtemp(sym);
    if( entry && --entry->uses <= 0 ) droptemp(entry);
}

// Entries from before the scope was opened are not its own, and stand first in the list.
static bool maybelong(const TEMPDTOR *entry, uint32_t scope) { return entry && entry->lastscope >= scope; }

// Walks from the newest entry to the oldest and links the destructor calls in that order. The walk
// may stop at the first entry that is too old, because `lastscope` never falls from one entry to
// the next: ids start anew only when the list is empty.
ASTNODEREC *ASTFLUSHTEMPDTORS(uint32_t scope) {
    ASTNODEREC *tree = nullptr;
    for( TEMPDTOR *entry = LISTLASTNODE(ast.tempdtors), *older; maybelong(entry, scope); entry = older ) {
        // Read before droptemp gives the node back to the list.
        older = LISTPREVNODE(entry);
        // Entries of other scopes stay for whoever flushes those. Discarded ones are dropped here
        // too, but get no destructor call.
        if( entry->scope != scope && entry->scope != TEMPSCOPE_DISCARDED ) continue;
        SYMBOLREC *sym      = entry->sym;
        const bool destroys = entry->scope == scope;
        droptemp(entry);  // first: the destructor's own VAR must not count as a use
        if( destroys ) tree = ASTCREATELINK(tree, ASTDESTROYVAR(sym));
    }
    // Ids start anew once nobody holds one.
    if( ast.tempscopes.empty() && !LISTFIRSTNODE(ast.tempdtors) ) ast.lasttempscope = 0;
    return tree;
}

// The new id is higher than the `lastscope` of all entries made so far, which is what lets
// maybelong tell them apart.
void ASTPUSHTEMPSCOPE() { ASTPUSHTEMPSCOPE(++ast.lasttempscope); }
// Opens a scope under an id that the caller already has, so that its temporaries join those
// tracked under that id before.
void ASTPUSHTEMPSCOPE(uint32_t scope) { ast.tempscopes.push_back(scope); }

// Needs an open scope: back() of an empty vector is undefined. The returned id is what the caller
// then hands to a flush, to ASTTEMPSCOPEADOPT or to ASTTEMPSCOPEDISCARD.
uint32_t ASTPOPTEMPSCOPE() {
    const uint32_t scope = ast.tempscopes.back();
    ast.tempscopes.pop_back();
    return scope;
}

static void ASTTEMPSCOPEREASSIGN(uint32_t scope, uint32_t newscope);

// What holds the scope may be conditional itself, as in "a andalso len( f( T( 1 ) ) ) > 0".
void ASTTEMPSCOPEADOPT(uint32_t scope) { ASTTEMPSCOPEREASSIGN(scope, currenttempscope()); }
// The entries are merely marked and stay in the list until a flush walks over them or their last
// use goes.
void ASTTEMPSCOPEDISCARD(uint32_t scope) { ASTTEMPSCOPEREASSIGN(scope, TEMPSCOPE_DISCARDED); }

// Changes the owner but not `lastscope`, so the order on which the early stop relies is kept. To
// adopt a scope, pop it first: while it is still on top, it would be handed to itself.
static void ASTTEMPSCOPEREASSIGN(uint32_t scope, uint32_t newscope) {
    for( TEMPDTOR *entry = LISTLASTNODE(ast.tempdtors); maybelong(entry, scope); entry = LISTPREVNODE(entry) ) {
        if( entry->scope == scope ) entry->scope = newscope;
    }
}

// ---- conditional jumps

// A structure is true or false by what its CAST operator yields. Null after a report.
static ASTNODEREC *castcondition(ASTNODEREC *condition) {
    ERRMSGNUM  error = ERR_NONE;
    SYMBOLREC *cast  = SYMBLOOKUPCASTOVERLOAD(DT_NONE, nullptr, condition, OVLOPT_NONE, error);
    // A second try, with a pointer as the wanted type, for structures where the first lookup
    // settled on no operator.
    if( !cast ) cast = SYMBLOOKUPCASTOVERLOAD(DT_ANYPTR, nullptr, condition, OVLOPT_NONE, error);
    if( cast ) return ASTCALLWITHARGS(cast, condition);

    std::string detail;
    // The message names the missing operator when the structure has no CAST at all. If it has some
    // and none was chosen, the general text stands alone.
    if( !SYMBOPOVERLOADHEAD(condition->subtype, OP_CAST) ) {
        detail = " \"" + std::string(condition->subtype->name) + ".cast()\"";
    }
    ERRPOSTTOKEN(ERR_NO_MATCHING_OVERLOADED_FUNCTION, true, detail);
    return nullptr;
}

// A NaN makes every comparison false, so a negated one must stay what it is and only jump otherwise.
static void invertcomparison(ASTNODEREC *comparison) {
    // Take "if a < b" with a NaN in a, jumping when false: the jump must happen, but "a >= b" is
    // false as well and would fall through. Hence the operator stays and the jump is inverted.
    if( DTYPEROWOF(comparison->left->type).cls == DTCLASS_FLOAT && COREOPTIONGET(OPT_FP_MODE) == FPMODE_PRECISE ) {
        comparison->op.options ^= BOP_INVERSE;
    } else {
        comparison->op.op = ASTINVERTRELOP(comparison->op.op);
    }
}

// The backend can jump on the flags that the operation leaves behind.
static bool setsflags(const ASTNODEREC *node, DTYPE type) {
    switch( node->op.op ) {
    case OP_ADD: case OP_SUB: case OP_AND: case OP_OR: case OP_XOR: case OP_IMP:
        break;
    case OP_SHL: case OP_SHR:  // a shift by 0 leaves the flags of something else
        if( node->right->kind != NODE_CONST || ASTCONSTISZERO(node->right) ) return false;
        break;
    default:
        return false;
    }
    // Each class of types has a capability of its own, since a backend may leave usable flags
    // after an INTEGER operation but not after a LONGINT or floating-point one.
    if( DTYPEROWOF(type).cls != DTCLASS_INTEGER ) return (ir.caps & IRCAP_FLOATBRANCHONRESULT) != 0;
    if( type == DT_LONGINT || type == DT_ULONGINT ) return (ir.caps & IRCAP_LONGINTBRANCHONRESULT) != 0;
    return (ir.caps & IRCAP_INTBRANCHONRESULT) != 0;
}

// The value itself becomes the jump, in the slot that holds it. False: it has no such form.
static bool jumpdirectly(ASTNODEREC *&slot, DTYPE type, SYMBOLREC *label, bool jumpwhentrue) {
    ASTNODEREC *value = slot;
    if( value->kind == NODE_CONST ) {
        // A constant decides now: 0 with `jumpwhentrue`, or 5 without it, gives a NOP; 5 with it,
        // or 0 without it, gives a plain jump.
        slot = ASTCONSTISZERO(value) == jumpwhentrue ? ASTCREATENOP() : ASTCREATEBRANCH(OP_JMP, label);
        ASTFREENODE(value);
        return true;
    }
    if( value->kind != NODE_BOP ) return false;
    if( ASTISRELOP(value->op.op) ) {
        // With a label in it, the comparison is the jump itself and stays in its slot.
        value->op.label = label;
        if( !jumpwhentrue ) invertcomparison(value);
        return true;
    }
    if( !setsflags(value, type) ) return false;
    // The operation becomes the operand of the branch, which tests its result against zero: JNE
    // jumps when the value is true, JEQ when it is false.
    slot = ASTCREATEBRANCH(jumpwhentrue ? OP_JNE : OP_JEQ, label, value);
    return true;
}

// Follows the LINK nodes to the side that gives the value, and returns the place of the pointer
// rather than the node, so that the caller can put another node there. Null when a LINK yields no
// value or the place is empty.
static ASTNODEREC **valueslot(ASTNODEREC *&tree) {
    ASTNODEREC **slot = &tree;
    while( *slot && (*slot)->kind == NODE_LINK ) {
        switch( (*slot)->link.result ) {
        case LINK_LEFT:  slot = &(*slot)->left; break;
        case LINK_RIGHT: slot = &(*slot)->right; break;
        default:         return nullptr;
        }
    }
    return *slot ? slot : nullptr;
}

// if( value <> 0 ) goto label; or with "="
static ASTNODEREC *comparewithzero(ASTNODEREC *value, DTYPE type, SYMBOLREC *subtype, SYMBOLREC *label, bool jumpwhentrue) {
    // The direction of the jump goes into the operator here, so the code below jumps whenever this
    // comparison holds.
    ASTNODEREC *jump = ASTCREATEBOP(jumpwhentrue ? OP_NE : OP_EQ, value, ASTCREATEZEROVALUE(type, subtype));
    if( !jump ) return nullptr;
    // The maker may have folded the comparison into the value's own: whatever came back is the condition.
    ASTNODEREC **slot = valueslot(jump);
    if( slot && (*slot)->kind == NODE_BOP && ASTISRELOP((*slot)->op.op) ) {
        (*slot)->op.label = label;
        return jump;
    }
    // The constant is the result of the comparison, not the value: "5 = 0" has become 0 and must
    // not jump. That is why `true` is passed here, whatever `jumpwhentrue` says.
    if( slot && (*slot)->kind == NODE_CONST ) {
        jumpdirectly(*slot, DT_INTEGER, label, true);
        return jump;
    }
    // The comparison was folded into some other expression, which is tested against zero in turn.
    // It already holds the direction, so OP_NE is right for both.
    ASTNODEREC *test = ASTALLOCNODE(NODE_BOP, DT_INTEGER);
    test->op    = { OP_NE, BOP_ALLOCRES, label, 0 };
    test->left  = jump;
    test->right = ASTCREATEZEROVALUE(jump->type, jump->subtype);
    return test;
}

// Tries the cheapest form first: a constant, comparison or flag-setting operation becomes the jump
// itself. Otherwise the value is brought to a type that can be compared with zero, and saved first
// if temporaries have to be destroyed. Text conditions return null, but for a single character
// behind a pointer.
ASTNODEREC *ASTCREATECONDJUMP(ASTNODEREC *condition, SYMBOLREC *label, bool jumpwhentrue, bool keeptemps) {
    if( !condition ) return nullptr;
    // Folding comes first, so that a condition that amounts to a constant or a comparison is seen
    // as one by jumpdirectly.
    condition  = ASTSIMPLIFYTREE(condition);
    if( !condition ) return nullptr;
    DTYPE type = DTYPEPLAIN(condition->type);
    if( DTYPEROWOF(type).cls == DTCLASS_STRING ) return nullptr;
    const bool ischar = type == DT_ZSTRING || type == DT_WSTRING;
    if( ischar && condition->kind != NODE_DEREF ) return nullptr;
    if( type == DT_STRUCT ) {
        condition = castcondition(condition);
        if( !condition ) return nullptr;
        // The operator may yield a type of its own, and the rest goes by that one.
        type = DTYPEPLAIN(condition->type);
    }
    condition = ASTHOISTTYPEINIS(condition);

    // Destructor calls between the value and the jump would overwrite the flags, and placed behind
    // the jump they would be skipped when it is taken. So no direct jump is made while temporaries
    // wait, unless the caller looks after them.
    const bool spill = !keeptemps && LISTFIRSTNODE(ast.tempdtors);
    if( !spill ) {
        ASTNODEREC **slot = valueslot(condition);
        if( slot && jumpdirectly(*slot, type, label, jumpwhentrue) ) return condition;
    }

    if( ischar ) {  // the character behind a pointer: its code
        type = DTYPETB[type].remap;
        ASTSETNODETYPE(condition, type);
    }
    if( type == DT_ENUM ) {  // an enum's own operators have no say here
        type = DT_INTEGER;
        condition = ASTCREATECONV(type, nullptr, condition);
    }

    // The value is saved before the temporaries that it was made of are destroyed.
    ASTNODEREC *before = nullptr;
    // The order is save, destroy, test: the jump at the end reads the saved variable, which needs
    // none of the destroyed temporaries.
    if( spill ) {
        SYMBOLREC *temp = SYMBADDTEMPVAR(type, condition->subtype);
        before    = ASTASSIGNSYMEXPR(temp, condition, ASSIGN_ISINIT);
        before    = ASTCREATELINK(before, ASTFLUSHTEMPDTORS());
        condition = ASTCREATEVAR(temp);
    }
    // The comparison with zero is then one of booleans, where no NaN can occur.
    if( DTYPEROWOF(type).cls == DTCLASS_FLOAT && COREOPTIONGET(OPT_FP_MODE) == FPMODE_PRECISE ) {
        type = DT_BOOLEAN;
        condition = ASTCREATECONV(type, nullptr, condition);
    }
    return ASTCREATELINK(before, comparewithzero(condition, type, condition->subtype, label, jumpwhentrue));
}

// ---- equality

bool ASTTREESEQUAL(const ASTNODEREC *a, const ASTNODEREC *b) {
    // The loop goes along the right side and recursion takes the left, so a long chain on the
    // right does not deepen the stack.
    for( ; a && b; a = a->right, b = b->right ) {
        if( a->kind != b->kind || a->type != b->type || a->subtype != b->subtype ) return false;
        switch( a->kind ) {
        // These are unequal even to themselves: running them twice need not give the same value or
        // effect, so one can't stand for the other.
        case NODE_LOAD: case NODE_ASSIGN: case NODE_BRANCH: case NODE_CALL: case NODE_LINK: case NODE_MACRO:
            return false;
        case NODE_BOP:
            if( a->op.op != b->op.op || a->op.options != b->op.options || a->op.label != b->op.label ) return false;
            break;
        case NODE_UOP:
            if( a->op.op != b->op.op || a->op.options != b->op.options ) return false;
            break;
        case NODE_ADDROF:
            if( a->sym != b->sym || a->op.op != b->op.op ) return false;
            break;
        case NODE_CONST:
            switch( DTYPEROWOF(a->type).cls ) {
            // Written as a negated "==", so that a NaN differs from itself.
            case DTCLASS_FLOAT:   if( !(a->value.f == b->value.f) ) return false; break;
            case DTCLASS_INTEGER: if( a->value.i != b->value.i ) return false; break;
            default:              break;
            }
            break;
        case NODE_VAR: case NODE_OFFSET:
            if( a->sym != b->sym || a->var.ofs != b->var.ofs ) return false;
            break;
        case NODE_IDX:
            if( a->idx.ofs != b->idx.ofs || a->idx.mult != b->idx.mult ) return false;
            break;
        case NODE_FIELD:
            if( a->sym != b->sym ) return false;
            break;
        case NODE_DEREF:
            if( a->var.ofs != b->var.ofs ) return false;
            break;
        default:
            break;
        }
        if( !ASTTREESEQUAL(a->left, b->left) ) return false;
    }
    // Both chains must end together, or one tree has operands that the other lacks.
    return !a && !b;
}

// Any two temporaries count as the same, since the two trees were built separately and each got
// its own.
static bool samesymbol(const SYMBOLREC *a, const SYMBOLREC *b) {
    return a == b || (a && b && (a->attrib & ATTR_TEMP) && (b->attrib & ATTR_TEMP));
}

static bool equivalenttypes(const ASTNODEREC *a, const ASTNODEREC *b) {
    if( a->type != b->type ) return false;
    if( a->subtype == b->subtype ) return true;
    ERRMSGNUM error;
    // Two mentions of the same procedure pointer type may have different symbols behind them, so
    // the signatures decide.
    return DTYPEBASE(a->type) == DT_FUNCTION && SYMBMATCHPROCSIGNATURES(a->subtype, b->subtype, error) != 0;
}

// Looser than ASTTREESEQUAL: calls and links may match here, labels of operations are not
// compared, and temporaries and procedure types needn't be the same symbols.
bool ASTTREESEQUIVALENT(const ASTNODEREC *a, const ASTNODEREC *b) {
    for( ; a && b; a = a->right, b = b->right ) {
        if( a->kind != b->kind || !equivalenttypes(a, b) ) return false;
        switch( a->kind ) {
        case NODE_BOP: case NODE_UOP:
            if( a->op.op != b->op.op || a->op.options != b->op.options ) return false;
            break;
        case NODE_ADDROF:
            if( !samesymbol(a->sym, b->sym) || a->op.op != b->op.op ) return false;
            break;
        case NODE_VAR: case NODE_OFFSET:
            if( !samesymbol(a->sym, b->sym) || a->var.ofs != b->var.ofs ) return false;
            break;
        case NODE_FIELD:
            if( !samesymbol(a->sym, b->sym) ) return false;
            break;
        case NODE_CALL:
            if( a->sym != b->sym ) return false;
            break;
        case NODE_LINK:
            if( a->link.result != b->link.result ) return false;
            break;
        case NODE_CONST:
            if( DTYPEROWOF(a->type).cls == DTCLASS_FLOAT ? !(a->value.f == b->value.f) : a->value.i != b->value.i ) return false;
            break;
        case NODE_IDX:
            if( a->idx.ofs != b->idx.ofs || a->idx.mult != b->idx.mult ) return false;
            break;
        case NODE_DEREF:
            if( a->var.ofs != b->var.ofs ) return false;
            break;
        default:
            break;
        }
        if( !ASTTREESEQUIVALENT(a->left, b->left) ) return false;
    }
    return !a && !b;
}

// ---- questions

// Also what reads the next variadic argument: an ASSIGN where the list is a pointer, else a MACRO.
bool ASTHASSIDEEFFECTCALL(const ASTNODEREC *tree) {
    for( ; tree; tree = tree->right ) {
        switch( tree->kind ) {
        case NODE_CALL:
            // A call that can be cloned does not count by itself, but the walk goes on into its
            // arguments.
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

// Errs towards true: a mention of the symbol is enough, and so is an access that might reach it
// under another name.
bool ASTTREEMAYALIASSYM(SYMBOLREC *sym, const ASTNODEREC *tree) {
    for( ; tree; tree = tree->right ) {
        switch( tree->kind ) {
        case NODE_ADDROF: case NODE_VAR: case NODE_IDX: case NODE_FIELD: case NODE_OFFSET:
            if( tree->sym == sym ) return true;
            // Such a parameter stands for a variable of the caller, which may be this very symbol.
            if( tree->sym && (tree->sym->attrib & (ATTR_PARAMBYDESC | ATTR_PARAMBYREF)) ) return true;
            break;
        case NODE_DEREF:
            return true;
        default:
            break;
        }
        if( tree->left && ASTTREEMAYALIASSYM(sym, tree->left) ) return true;
    }
    return false;
}

bool ASTISREADONLYEXPR(const ASTNODEREC *node) {
    if( node->sym && (node->sym->attrib & ATTR_CONST) ) return true;
    return node->kind == NODE_CONST || DTYPEISCONST(node->type);
}

SYMBOLREC *ASTLITSTRSYMOF(const ASTNODEREC *node) {
    return node->kind == NODE_VAR && node->sym && (node->sym->attrib & ATTR_LITERAL) ? node->sym : nullptr;
}

bool ASTISRELATIONALBOP(const ASTNODEREC *node) { return node->kind == NODE_BOP && ASTISRELOP(node->op.op); }

bool ASTSYMISLOCALNONSTATIC(const SYMBOLREC *sym) { return (sym->attrib & (ATTR_LOCAL | ATTR_STATIC)) == ATTR_LOCAL; }

int64_t ASTEXPRBYTESIZE(const ASTNODEREC *expr, bool &isliteral) {
    const DTYPE type = DTYPEPLAIN(expr->type);
    // For these types the size is taken from the symbol, as the type alone doesn't tell it. The
    // flag is set for a variable of such a type too, not just for a literal.
    isliteral = expr->sym && (type == DT_ZSTRING || type == DT_WSTRING || type == DT_FIXSTR);
    return isliteral ? expr->sym->length : SYMBCALCLEN(expr->type, expr->subtype);
}

// Follows the left side down to the variable that holds the storage. A call's result counts as
// local; what is reached through a pointer does not.
bool ASTREFSLOCALSTORAGE(const ASTNODEREC *expr) {
    for( ; expr; expr = expr->left ) {
        switch( expr->kind ) {
        case NODE_CALL:
            return true;
        case NODE_VAR:
            return ASTSYMISLOCALNONSTATIC(expr->sym);
        case NODE_IDX:
            // The elements of an array passed by descriptor belong to the caller, although the
            // parameter itself is local.
            return !(expr->sym->attrib & ATTR_PARAMBYDESC) && ASTSYMISLOCALNONSTATIC(expr->sym);
        case NODE_FIELD: {
            const ASTNODEREC *storage = expr->left;
            if( !storage || storage->kind != NODE_DEREF ) break;
            // A member of a variable: *(@variable + offset)
            const ASTNODEREC *address = storage->left;
            if( !address || address->kind != NODE_BOP || address->op.op != OP_ADD || address->left->kind != NODE_ADDROF ) return false;
            // The loop's own step then moves from the ADDROF to the variable under it, which is
            // judged next.
            expr = address->left;
            break;
        }
        default:
            return false;
        }
    }
    return false;
}

// ---- checks

static bool floatfitssingle(double value) {
    constexpr double TINY = 2e-45, HUGE_ = 3e38;  // roughly: beyond them the exact test decides
    const double magnitude = std::fabs(value);
    if( value == 0 || (magnitude >= TINY && magnitude <= HUGE_) ) return true;
    const float single = float(value);
    // 1e-50 turns into 0 and 1e39 into infinity, so neither fits. An infinity that was written as
    // such does, and so does a NaN.
    return single != 0 && (!std::isinf(single) || std::isinf(value));
}

static bool constantfits(DTYPE type, const ASTNODEREC *constant) {
    const auto within = [&](int64_t low, int64_t high) {
        const int64_t value = ASTCONSTGETINT(constant);
        return value >= low && value <= high;
    };
    if( type == DT_BOOLEAN ) return within(-1, 1);
    if( type == DT_SINGLE ) return floatfitssingle(ASTCONSTGETFLT(constant));
    // Either signedness is fine: -1 and 255 both are ways to write a byte.
    switch( DTYPEROWOF(type).sizeclass ) {
    case SIZECLASS_BYTE: case SIZECLASS_UBYTE:   return within(INT8_MIN, UINT8_MAX);
    case SIZECLASS_SHORT: case SIZECLASS_USHORT: return within(INT16_MIN, UINT16_MAX);
    case SIZECLASS_LONG: case SIZECLASS_ULONG:   return within(INT32_MIN, UINT32_MAX);
    case SIZECLASS_LONGINT: case SIZECLASS_ULONGINT:
        // Integer constants have 64 bits at most and pass unseen; a floating-point one has to lie
        // between -2^63 and 2^64.
        return DTYPEROWOF(constant->type).cls != DTCLASS_FLOAT || (constant->value.f >= -0x1p63 && constant->value.f <= 0x1p64);
    default:
        return true;
    }
}

// `hidewarnings` is a count: the check is skipped until it is back at 0.
void ASTCHECKCONSTOVERFLOW(DTYPE type, const ASTNODEREC *constant) {
    if( ast.hidewarnings == 0 && !constantfits(DTYPEPLAIN(type), constant) ) ERRWARNHERE(WARN_OVERFLOW_IN_CONSTANT_CONVERSION);
}

bool ASTCHECKPTRCOMPAT(DTYPE type, SYMBOLREC *subtype, PARAMMODE mode, const ASTNODEREC *expr) {
    if( !DTYPEISPTR(expr->type) ) {
        // Of all that is no pointer, just the integer constant 0 passes, as the null pointer.
        return expr->kind == NODE_CONST && DTYPEROWOF(expr->type).cls == DTCLASS_INTEGER && expr->value.i == 0;
    }
    const unsigned levels = DTYPEPTRS(type), exprlevels = DTYPEPTRS(expr->type);
    // An ANY PTR takes an INTEGER PTR PTR, one level against two, but an ANY PTR PTR does not take
    // an INTEGER PTR. The next line is the mirror case, with ANY on the side of the expression.
    if( DTYPEBASE(type) == DT_ANY ) return DTYPEBASE(expr->type) == DT_ANY || levels <= exprlevels;
    if( DTYPEBASE(expr->type) == DT_ANY ) return exprlevels <= levels;
    return SYMBTYPEMATCHSCORE(DTYPEPLAIN(type), subtype, mode, DTYPEPLAIN(expr->type), expr->subtype) > MATCH_NONE;
}

// ---- changes

void ASTSETNODETYPE(ASTNODEREC *node, DTYPE type, SYMBOLREC *subtype) {
    // The type goes to the outer node and on down to the one that yields its value, so that the
    // nodes on the way agree. A LINK without a result ends the walk.
    while( node ) {
        node->type    = type;
        node->subtype = subtype;
        switch( node->kind ) {
        case NODE_LINK:
            node = node->link.result == LINK_LEFT ? node->left : node->link.result == LINK_RIGHT ? node->right : nullptr;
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

void ASTSWAPSYMINTREE(ASTNODEREC *tree, SYMBOLREC *oldsym, SYMBOLREC *newsym) {
    const auto swap = [&](SYMBOLREC *&sym) {
        if( sym == oldsym ) sym = newsym;
    };
    for( ; tree; tree = tree->right ) {
        swap(tree->sym);
        // Which field holds a label depends on the kind of node, so each kind is asked for its
        // own. Calls hold further symbols and have a routine for them.
        switch( tree->kind ) {
        case NODE_BOP: case NODE_UOP: swap(tree->op.label); break;
        case NODE_BRANCH:             swap(tree->branch.label); break;
        case NODE_LOOP:               swap(tree->loop.label); break;
        case NODE_IIF:                swap(tree->iif.falselabel); break;
        case NODE_CALL:               ASTSWAPSYMINCALL(tree, oldsym, newsym); break;
        default:                      break;
        }
        ASTSWAPSYMINTREE(tree->left, oldsym, newsym);
    }
}

void ASTRESOLVEFWDREFINTREE(ASTNODEREC *tree, SYMBOLREC *fwdref, DTYPE type, SYMBOLREC *subtype) {
    for( ; tree; tree = tree->right ) {
        if( DTYPEBASE(tree->type) == DT_FWDREF && tree->subtype == fwdref ) {
            // The node's own type takes part, because it may have pointer levels on top of the
            // forward reference, and these must survive.
            tree->type    = SYMBCOMBINEPTRTYPES(tree->type, type);
            tree->subtype = subtype;
        }
        ASTRESOLVEFWDREFINTREE(tree->left, fwdref, type, subtype);
    }
}

// The operands are lowered before the node itself: "a + b + c" becomes concat( concat( a, b ), c
// ). The caller must use the returned tree, as a "+" node is freed on the way.
ASTNODEREC *ASTLOWERSTRCONCAT(ASTNODEREC *tree) {
    if( !tree ) return nullptr;
    const DTYPE type = DTYPEPLAIN(tree->type);
    // The walk ends at a node that is no text; what lies below it is left alone.
    if( type != DT_WSTRING && type != DT_STRING && type != DT_FIXSTR ) return tree;
    tree->left  = ASTLOWERSTRCONCAT(tree->left);
    tree->right = ASTLOWERSTRCONCAT(tree->right);
    if( tree->kind != NODE_BOP || tree->op.op != OP_ADD ) return tree;

    ASTNODEREC *left = tree->left, *right = tree->right;
    // Frees the "+" alone; its operands were taken out above and live on in the call.
    ASTFREENODE(tree);
    const auto concat = type == DT_WSTRING ? RTLCALLWSTRCONCAT : RTLCALLSTRCONCAT;
    return concat(left, DTYPEPLAIN(left->type), right, DTYPEPLAIN(right->type));
}
