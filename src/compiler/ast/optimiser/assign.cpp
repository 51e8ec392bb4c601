// Assignments: texts become calls of the runtime library, and x = x + y an operation in place.

#include "ast/optimiser/assign.h"

#include "ast/conv.h"
#include "ast/place.h"
#include "ast/tree.h"
#include "backend/ir.h"
#include "runtime-calls/string.h"

// ---- assignments of texts

static ASTNODEREC *assigntext(ASTNODEREC *target, ASTNODEREC *source, bool wide) {
    return wide ? RTLCALLWSTRASSIGN(target, source) : RTLCALLSTRASSIGN(target, source);
}

static ASTNODEREC *appendtext(ASTNODEREC *target, ASTNODEREC *source, bool wide, bool byref = false) {
    return wide ? RTLCALLWSTRCONCATASSIGN(target, source) : RTLCALLSTRCONCATASSIGN(target, source, byref);
}

static bool isfieldofvar(const ASTNODEREC *node) {
    return (node->kind == NODE_FIELD || node->kind == NODE_IIF) && node->left
           && (node->left->kind == NODE_VAR || node->left->kind == NODE_IDX);
}

static bool isstring(const ASTNODEREC *node) { return DTYPEPLAIN(node->type) == DT_STRING; }

static bool isownvar(const ASTNODEREC *node) {
    return (node->kind == NODE_VAR || node->kind == NODE_IDX) && node->sym
           && !(node->sym->attrib & (ATTR_PARAMBYDESC | ATTR_PARAMBYREF));
}

static bool iswideonly(const ASTNODEREC *text) {
    if( text->kind == NODE_BOP ) return iswideonly(text->left) && iswideonly(text->right);
    return DTYPEPLAIN(text->type) == DT_WSTRING;
}

// In a buffer, a text ends at its first zero byte, and the next piece would begin there. Wide pieces have none.
static bool keepszeros(const ASTNODEREC *target, const ASTNODEREC *source) {
    return isstring(target) || iswideonly(source);
}

// The first piece is written before the others are read. What the target calls has to run once, behind the whole text.
static bool ASTCANSPLITSTRCONCAT(const ASTNODEREC *target, const ASTNODEREC *source) {
    if( source->kind != NODE_BOP || !keepszeros(target, source) ) return false;
    if( !isownvar(target) && !(isfieldofvar(target) && target->sym) ) return false;
    return !ASTHASSIDEEFFECTCALL(target) && !ASTMAYFAIL(source) && ASTISAPART(source, target);
}

static void addpiece(ASTNODEREC *&tree, bool append, const ASTNODEREC *target, ASTNODEREC *piece, bool wide) {
    ASTNODEREC *place = ASTCOPYTREE(target);
    tree = tree || append ? ASTCREATELINK(tree, appendtext(place, piece, wide)) : assigntext(place, piece, wide);
}

static void splitconcat(ASTNODEREC *&tree, bool append, const ASTNODEREC *target, ASTNODEREC *concat, bool wide) {
    if( concat->kind != NODE_BOP ) return addpiece(tree, append, target, concat, wide);
    splitconcat(tree, append, target, concat->left, wide);
    addpiece(tree, append, target, ASTLOWERSTRCONCAT(concat->right), wide);
    ASTFREENODE(concat);
}

// One assignment, then appends; with `append` all pieces are appended. The target is copied, the rest consumed.
static ASTNODEREC *ASTSPLITSTRCONCATASSIGN(bool append, const ASTNODEREC *target, ASTNODEREC *concat, bool wide) {
    ASTNODEREC *tree = nullptr;
    if( concat ) splitconcat(tree, append, target, concat, wide);
    return tree;
}

// In a( i ) = a( i ) + f( ), the call may change i.
static bool changesplace(const ASTNODEREC *target, const ASTNODEREC *operand) {
    return !ASTISFIXEDPLACE(target) && ASTCALLSPROGRAM(operand);
}

// Only a STRING grows. Buffers, which are read first, have both their checks before a source with INPUT$( 1 ) is read.
static bool isplaceof(const ASTNODEREC *target, const ASTNODEREC *text) {
    return isstring(target) ? ASTPLACESEQUAL(target, text) : ASTTREESEQUAL(target, text);
}

// d = d + rest. Other buffers than variables and their fields are assigned whole.
static bool isappend(const ASTNODEREC *target, const ASTNODEREC *source) {
    if( source->kind != NODE_BOP || !isplaceof(target, source->left) ) return false;
    if( COREISQB() && DTYPEPLAIN(target->type) == DT_FIXSTR ) return false;  // an append would begin at its first zero
    return isstring(target) || (!changesplace(target, source->right) && (isownvar(target) || isfieldofvar(target)));
}

// In d + a( i ) + f( ), the first two are joined before the call, which may change i. It may change d, too.
static bool joinsbeforecall(const ASTNODEREC *concat, OPERANDEFFECTS &effects) {
    const bool isfirst = concat->left->kind != NODE_BOP;
    OPERANDEFFECTS lefts;
    if( isfirst ) lefts = ASTEFFECTSOF(concat->left);
    else if( joinsbeforecall(concat->left, lefts) ) return true;
    const OPERANDEFFECTS rights = ASTEFFECTSOF(concat->right);
    effects = lefts | rights;
    return !isfirst && rights.calls && ASTORDERSHOWS(lefts, rights);
}

// Joined by themselves, the others' calls come before the first text is read. They may change it.
static bool canjoinrest(const ASTNODEREC *target, const ASTNODEREC *source) {
    if( !ASTCALLSPROGRAM(source) ) return true;
    if( !isstring(target) || !isstring(source) ) return false;
    OPERANDEFFECTS effects;
    return !ASTCALLSWRITER(source) || !joinsbeforecall(source, effects);
}

// d = d + a + b: a text that grows in a loop would be copied whole each time. d + (a + b) is the same text.
static void joinrest(const ASTNODEREC *target, ASTNODEREC *&source) {
    if( source->kind != NODE_BOP || source->left->kind != NODE_BOP ) return;
    ASTNODEREC **first = &source;
    while( (*first)->left->kind == NODE_BOP ) first = &(*first)->left;
    ASTNODEREC *whole = *first;
    if( !isplaceof(target, whole->left) || !canjoinrest(target, source) ) return;
    *first = whole->right;
    whole->right = source;
    source = whole;
}

static ASTNODEREC *ASTOPTSTRASSIGN(ASTNODEREC *assign, ASTNODEREC *target, ASTNODEREC *source) {
    bool wide = DTYPEPLAIN(assign->type) == DT_WSTRING;
    ASTFREENODE(assign);
    joinrest(target, source);
    const bool append = isappend(target, source);
    if( append ) {
        ASTNODEREC *text = source->left, *rest = source->right;
        ASTFREENODE(source);
        if( changesplace(target, rest) ) return RTLCALLSTRJOINASSIGN(target, text, ASTLOWERSTRCONCAT(rest));
        ASTFREETREE(text);
        source = rest;
    }
    if( ASTCANSPLITSTRCONCAT(target, source) ) {
        ASTNODEREC *place = ASTREUSEPLACE(target, source);  // its index may read the text that grows
        ASTNODEREC *tree  = ASTSPLITSTRCONCATASSIGN(append, target, source, wide);
        ASTFREETREE(target);
        return ASTCREATELINK(place, tree);
    }
    source = ASTLOWERSTRCONCAT(source);
    if( !append ) return assigntext(target, source, wide);
    return appendtext(target, source, wide, isstring(target) && !isownvar(target));
}

// ---- assignments of numbers

static bool canbewritteninplace(const ASTNODEREC *target) {
    switch( target->kind ) {
    case NODE_VAR: case NODE_IDX: case NODE_DEREF: case NODE_IIF: return true;
    case NODE_FIELD: return target->sym->var.bits == 0;
    default: return false;
    }
}

// x = x op y becomes the operation alone, which writes its result into x.
static ASTNODEREC *operateinplace(ASTNODEREC *assign) {
    ASTNODEREC *operation = ASTPEELNOOPCONV(assign->right);
    if( DTYPEROWOF(assign->type).size == 1 || !canbewritteninplace(ASTPEELNOOPCONV(assign->left)) ) return assign;
    bool isoperation = operation->kind == NODE_UOP || (operation->kind == NODE_BOP && !ASTISRELOP(operation->op.op));
    if( !isoperation || DTYPEROWOF(operation->type).cls != DTCLASS_INTEGER ) return assign;
    if( !ASTTREESEQUAL(ASTPEELNOOPCONV(assign->left), ASTPEELNOOPCONV(operation->left)) ) return assign;
    if( changesplace(assign->left, operation->right) ) return assign;

    operation->op.options &= ~unsigned(BOP_ALLOCRES);
    ASTSTRIPNOOPCONV(assign->right);
    ASTFREETREE(assign->left);
    ASTFREENODE(assign);
    return operation;
}

static ASTNODEREC *numberassign(ASTNODEREC *assign) {
    if( DTYPEROWOF(assign->type).cls == DTCLASS_INTEGER )
        return env.backendbits & BACKEND_INSTRUCTIONS ? operateinplace(assign) : assign;
    if( assign->right->kind == NODE_CONST && DTYPEROWOF(assign->type).cls == DTCLASS_FLOAT
        && DTYPEROWOF(assign->right->type).cls != DTCLASS_FLOAT )
        assign->right = ASTCREATECONV(assign->type, nullptr, assign->right);
    return assign;
}

ASTNODEREC *ASTOPTASSIGNS(ASTNODEREC *tree) {
    if( !tree ) return nullptr;
    switch( tree->kind ) {
    case NODE_LINK:
    case NODE_LOOP:
        tree->left = ASTOPTASSIGNS(tree->left);
        tree->right = ASTOPTASSIGNS(tree->right);
        return tree;
    case NODE_ASSIGN: break;
    default: return tree;
    }
    DTBASE row = DTYPEROWINDEX(tree->type);
    if( row == DT_STRING || row == DT_FIXSTR || row == DT_WSTRING )
        return ASTOPTSTRASSIGN(tree, tree->left, tree->right);
    return numberassign(tree);
}
