// Nodes of any kind: taking, freeing and copying them, and their lowering by kind.

#include "ast/ast.h"

#include "ast/assign.h"
#include "ast/bop.h"
#include "ast/branch.h"
#include "ast/call.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/data.h"
#include "ast/dump.h"
#include "ast/fold.h"
#include "ast/iif.h"
#include "ast/index.h"
#include "ast/mem.h"
#include "ast/proc.h"
#include "ast/scope.h"
#include "ast/temp.h"
#include "ast/tree.h"
#include "ast/unwind.h"
#include "ast/var.h"
#include "backend/ir.h"
#include "core/env.h"
#include "core/error.h"
#include "symbols/label.h"
#include "symbols/var.h"

#include <cassert>

// Keeps the state shared by the tree code and the operator table, takes, frees, copies and links
// nodes, and lowers trees by dispatching on the kind of each node. Nodes come from the list in
// `ast`, so ASTSTARTUP has to run before the first one is created. Lowering consumes its tree: a
// handler lowers or frees the children, and ASTLOWERNODE then frees the node. Copying and freeing
// keep the use counts of temporaries in step with the VAR nodes that name them. The spill
// functions split a value into a store, which they return, and a cheap read of the temporary,
// which they leave in the caller's slot.
ASTSTATE ast;

// The rows stand in the order of the opcodes, so a new opcode needs its row at the same position.
// Each row gives the node kind, the flags, the text and a related opcode. For arithmetic the last
// column links both ways: ADDSELF names OP_ADD and ADD names OP_ADDSELF. For new and delete it
// runs only from the plain form to the self form. The text does not identify an operator: DIV and
// INTDIV both have "/".
const OPINFOROW ASTOPINFOTB[OP_COUNT] = {
    /* LET         */ { NODE_ASSIGN,  OPF_MEMBER | OPF_NORESULT,        "let",          OP_NONE },
    /* ADDSELF     */ { NODE_BOP,     OPF_MEMBER | OPF_NORESULT,        "+=",           OP_ADD },
    /* SUBSELF     */ { NODE_BOP,     OPF_MEMBER | OPF_NORESULT,        "-=",           OP_SUB },
    /* MULSELF     */ { NODE_BOP,     OPF_MEMBER | OPF_NORESULT,        "*=",           OP_MUL },
    /* DIVSELF     */ { NODE_BOP,     OPF_MEMBER | OPF_NORESULT,        "/=",           OP_DIV },
    /* INTDIVSELF  */ { NODE_BOP,     OPF_MEMBER | OPF_NORESULT,        "/=",           OP_INTDIV },
    /* MODSELF     */ { NODE_BOP,     OPF_MEMBER | OPF_NORESULT,        "mod=",         OP_MOD },
    /* ANDSELF     */ { NODE_BOP,     OPF_MEMBER | OPF_NORESULT,        "and=",         OP_AND },
    /* ORSELF      */ { NODE_BOP,     OPF_MEMBER | OPF_NORESULT,        "or=",          OP_OR },
    /* ANDALSOSELF */ { NODE_BOP,     OPF_MEMBER | OPF_NORESULT,        "andalso=",     OP_ANDALSO },
    /* ORELSESELF  */ { NODE_BOP,     OPF_MEMBER | OPF_NORESULT,        "orelse=",      OP_ORELSE },
    /* XORSELF     */ { NODE_BOP,     OPF_MEMBER | OPF_NORESULT,        "xor=",         OP_XOR },
    /* EQVSELF     */ { NODE_BOP,     OPF_MEMBER | OPF_NORESULT,        "eqv=",         OP_EQV },
    /* IMPSELF     */ { NODE_BOP,     OPF_MEMBER | OPF_NORESULT,        "imp=",         OP_IMP },
    /* SHLSELF     */ { NODE_BOP,     OPF_MEMBER | OPF_NORESULT,        "shl=",         OP_SHL },
    /* SHRSELF     */ { NODE_BOP,     OPF_MEMBER | OPF_NORESULT,        "shr=",         OP_SHR },
    /* POWSELF     */ { NODE_BOP,     OPF_MEMBER | OPF_NORESULT,        "pow=",         OP_POW },
    /* CONCATSELF  */ { NODE_BOP,     OPF_MEMBER | OPF_NORESULT,        "&=",           OP_CONCAT },
    /* NEWSELF     */ { NODE_MEM,     OPF_MEMBER,                       "new",          OP_NONE },
    /* NEWVECSELF  */ { NODE_MEM,     OPF_MEMBER,                       "new[]",        OP_NONE },
    /* DELSELF     */ { NODE_MEM,     OPF_MEMBER | OPF_NORESULT,        "delete",       OP_NONE },
    /* DELVECSELF  */ { NODE_MEM,     OPF_MEMBER | OPF_NORESULT,        "delete[]",     OP_NONE },
    /* ADDROF      */ { NODE_ADDROF,  OPF_MEMBER,                       "@",            OP_NONE },
    /* PTRINDEX    */ { NODE_BOP,     OPF_MEMBER,                       "[]",           OP_NONE },
    /* FOR         */ { NODE_COMP,    OPF_MEMBER | OPF_NORESULT,        "for",          OP_NONE },
    /* STEP        */ { NODE_COMP,    OPF_MEMBER | OPF_NORESULT,        "step",         OP_NONE },
    /* NEXT        */ { NODE_COMP,    OPF_MEMBER,                       "next",         OP_NONE },
    /* CAST        */ { NODE_CONV,    OPF_MEMBER,                       "cast",         OP_NONE },
    /* ADD         */ { NODE_BOP,     OPF_COMMUTATIVE,                  "+",            OP_ADDSELF },
    /* SUB         */ { NODE_BOP,     0,                                "-",            OP_SUBSELF },
    /* MUL         */ { NODE_BOP,     OPF_COMMUTATIVE,                  "*",            OP_MULSELF },
    /* DIV         */ { NODE_BOP,     0,                                "/",            OP_DIVSELF },
    /* INTDIV      */ { NODE_BOP,     0,                                "/",            OP_INTDIVSELF },
    /* MOD         */ { NODE_BOP,     0,                                "mod",          OP_MODSELF },
    /* AND         */ { NODE_BOP,     OPF_COMMUTATIVE,                  "and",          OP_ANDSELF },
    /* OR          */ { NODE_BOP,     OPF_COMMUTATIVE,                  "or",           OP_ORSELF },
    /* ANDALSO     */ { NODE_BOP,     OPF_COMMUTATIVE,                  "andalso",      OP_ANDALSOSELF },
    /* ORELSE      */ { NODE_BOP,     OPF_COMMUTATIVE,                  "orelse",       OP_ORELSESELF },
    /* XOR         */ { NODE_BOP,     OPF_COMMUTATIVE,                  "xor",          OP_XORSELF },
    /* EQV         */ { NODE_BOP,     0,                                "eqv",          OP_EQVSELF },
    /* IMP         */ { NODE_BOP,     0,                                "imp",          OP_IMPSELF },
    /* SHL         */ { NODE_BOP,     0,                                "shl",          OP_SHLSELF },
    /* SHR         */ { NODE_BOP,     0,                                "shr",          OP_SHRSELF },
    /* POW         */ { NODE_BOP,     0,                                "pow",          OP_POWSELF },
    /* CONCAT      */ { NODE_BOP,     0,                                "&",            OP_CONCATSELF },
    /* EQ          */ { NODE_COMP,    OPF_RELATIONAL | OPF_COMMUTATIVE, "=",            OP_NONE },
    /* GT          */ { NODE_COMP,    OPF_RELATIONAL,                   ">",            OP_NONE },
    /* LT          */ { NODE_COMP,    OPF_RELATIONAL,                   "<",            OP_NONE },
    /* NE          */ { NODE_COMP,    OPF_RELATIONAL | OPF_COMMUTATIVE, "<>",           OP_NONE },
    /* GE          */ { NODE_COMP,    OPF_RELATIONAL,                   ">=",           OP_NONE },
    /* LE          */ { NODE_COMP,    OPF_RELATIONAL,                   "<=",           OP_NONE },
    /* IS          */ { NODE_COMP,    0,                                "is",           OP_NONE },
    /* NOT         */ { NODE_UOP,     0,                                "not",          OP_NONE },
    /* BOOLNOT     */ { NODE_UOP,     0,                                "boolnot",      OP_NONE },
    /* PLUS        */ { NODE_UOP,     0,                                "+",            OP_NONE },
    /* NEG         */ { NODE_UOP,     0,                                "-",            OP_NONE },
    /* HADD        */ { NODE_UOP,     0,                                "HADD",         OP_NONE },
    /* ABS         */ { NODE_UOP,     0,                                "abs",          OP_NONE },
    /* SGN         */ { NODE_UOP,     0,                                "sgn",          OP_NONE },
    /* SIN         */ { NODE_UOP,     0,                                "sin",          OP_NONE },
    /* ASIN        */ { NODE_UOP,     0,                                "asin",         OP_NONE },
    /* COS         */ { NODE_UOP,     0,                                "cos",          OP_NONE },
    /* ACOS        */ { NODE_UOP,     0,                                "acos",         OP_NONE },
    /* TAN         */ { NODE_UOP,     0,                                "tan",          OP_NONE },
    /* ATAN        */ { NODE_UOP,     0,                                "atan",         OP_NONE },
    /* ATAN2       */ { NODE_BOP,     0,                                "atn2",         OP_NONE },
    /* SQRT        */ { NODE_UOP,     0,                                "sqr",          OP_NONE },
    /* RSQRT       */ { NODE_UOP,     0,                                "rsqrt",        OP_NONE },
    /* RCP         */ { NODE_UOP,     0,                                "rcp",          OP_NONE },
    /* LOG         */ { NODE_UOP,     0,                                "log",          OP_NONE },
    /* EXP         */ { NODE_UOP,     0,                                "exp",          OP_NONE },
    /* FLOOR       */ { NODE_UOP,     0,                                "int",          OP_NONE },
    /* FIX         */ { NODE_UOP,     0,                                "fix",          OP_NONE },
    /* FRAC        */ { NODE_UOP,     0,                                "frac",         OP_NONE },
    /* LEN         */ { NODE_UOP,     0,                                "len",          OP_NONE },
    /* CONVFD2FS   */ { NODE_UOP,     0,                                "convd2s",      OP_NONE },
    /* SWZREP      */ { NODE_UOP,     0,                                "swzrep",       OP_NONE },
    /* DEREF       */ { NODE_ADDROF,  0,                                "*",            OP_NONE },
    /* FLDDEREF    */ { NODE_ADDROF,  0,                                "->",           OP_NONE },
    /* NEW         */ { NODE_MEM,     0,                                "new",          OP_NEWSELF },
    /* NEWVEC      */ { NODE_MEM,     0,                                "new[]",        OP_NEWVECSELF },
    /* DEL         */ { NODE_MEM,     0,                                "delete",       OP_DELSELF },
    /* DELVEC      */ { NODE_MEM,     0,                                "delete[]",     OP_DELVECSELF },
    /* TOINT       */ { NODE_CONV,    0,                                "cint",         OP_NONE },
    /* LOAD        */ { NODE_LOAD,    0,                                "load",         OP_NONE },
    /* LOADRES     */ { NODE_LOAD,    0,                                "lres",         OP_NONE },
    /* SPILLREGS   */ { NODE_ASSIGN,  0,                                "spill",        OP_NONE },
    /* PUSH        */ { NODE_STACK,   0,                                "push",         OP_NONE },
    /* PUSHUDT     */ { NODE_STACK,   0,                                "pudt",         OP_NONE },
    /* STACKALIGN  */ { NODE_STACK,   0,                                "stka",         OP_NONE },
    /* JEQ         */ { NODE_BRANCH,  0,                                "jeq",          OP_NONE },
    /* JGT         */ { NODE_BRANCH,  0,                                "jgt",          OP_NONE },
    /* JLT         */ { NODE_BRANCH,  0,                                "jlt",          OP_NONE },
    /* JNE         */ { NODE_BRANCH,  0,                                "jne",          OP_NONE },
    /* JGE         */ { NODE_BRANCH,  0,                                "jge",          OP_NONE },
    /* JLE         */ { NODE_BRANCH,  0,                                "jle",          OP_NONE },
    /* JMP         */ { NODE_BRANCH,  0,                                "jmp",          OP_NONE },
    /* LABEL       */ { NODE_BRANCH,  0,                                "lbl",          OP_NONE },
    /* CALLFUNCT   */ { NODE_CALL,    0,                                "calf",         OP_NONE },
    /* CALLPTR     */ { NODE_CALL,    0,                                "calp",         OP_NONE },
    /* JUMPPTR     */ { NODE_CALL,    0,                                "jmpp",         OP_NONE },
    /* MEMMOVE     */ { NODE_MEM,     0,                                "mmov",         OP_NONE },
    /* MEMCLEAR    */ { NODE_MEM,     0,                                "mclr",         OP_NONE },
    /* VASTART     */ { NODE_MACRO,   0,                                "va_start",     OP_NONE },
    /* VAEND       */ { NODE_MACRO,   0,                                "va_end",       OP_NONE },
    /* VACOPY      */ { NODE_MACRO,   0,                                "va_copy",      OP_NONE },
    /* VAARG       */ { NODE_MACRO,   0,                                "va_arg",       OP_NONE },
    /* DBGLINEINI  */ { NODE_DBG,     0,                                "lini",         OP_NONE },
    /* DBGLINEEND  */ { NODE_DBG,     0,                                "lend",         OP_NONE },
    /* DBGSCOPEINI */ { NODE_DBG,     0,                                "sini",         OP_NONE },
    /* DBGSCOPEEND */ { NODE_DBG,     0,                                "send",         OP_NONE },
    /* LITCOMMENT  */ { NODE_LIT,     0,                                "rem",          OP_NONE },
    /* LITASM      */ { NODE_LIT,     0,                                "asm",          OP_NONE },
};

using LOADHANDLER = VREGREC *(*)(ASTNODEREC *);

// Kinds without a handler never stand in a statement when it is lowered.
static const LOADHANDLER ASTLOWERTB[NODE_COUNT] = {
    ASTLOADNOP, ASTLOADLOAD, ASTLOADASSIGN, ASTLOADBOP, ASTLOADUOP, ASTLOADCONV, ASTLOADADDROF,
    ASTLOADBRANCH, ASTLOADJMPTB, ASTLOADCALL, ASTLOADCALLCTOR, nullptr /* STACK */, ASTLOADMEM, ASTLOADLOOP,
    nullptr /* COMP */, ASTLOADLINK, ASTLOADCONST, ASTLOADVAR, ASTLOADIDX, ASTLOADFIELD, ASTLOADDEREF,
    ASTLOADLABEL, nullptr /* ARG */, ASTLOADOFFSET, ASTLOADDECL, ASTLOADNIDXARRAY, ASTLOADIIF,
    ASTLOADLIT, ASTLOADASM, nullptr /* DATASTMT */, ASTLOADDBG, ASTLOADBOUNDCHK, ASTLOADPTRCHK,
    ASTLOADSCOPEBEGIN, ASTLOADSCOPEEND, nullptr /* SCOPE_BREAK */,
    nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr /* TYPEINI and its entries */,
    nullptr /* PROC */, ASTLOADMACRO, ASTLOADBEGINLIFE, ASTLOADENDLIFE,
};

// ---- life cycle

void ASTSTARTUP() {
    // The node list is set up before the other startup calls and torn down after their shutdown
    // calls, so it exists for as long as they run.
    LISTSETUP(ast.nodes, 8192);
    // The handlers look at this flag before they emit. While it is off they still walk and free
    // their trees, but produce no code.
    ast.emitting = true;
    // ASTCOPYTREE raises these counts for every initialiser and bitfield that it duplicates, so
    // they have to start from zero.
    ast.pendingtypeinis = ast.pendingbitfields = 0;
    ast.hidewarnings = 0;
    ast.behind = nullptr;
    ASTCALLSTARTUP();
    ASTPROCSTARTUP();
    ASTDATASTARTUP();
    ASTTEMPLISTINIT();
    LISTSETUP(ast.asmitems, 16);
}

// The node list goes last, since trees may only be freed while it stands.
void ASTSHUTDOWN() {
    LISTTEARDOWN(ast.asmitems);
    ASTJUMPTABLESRELEASE();
    ASTTEMPLISTEND();
    ASTPROCSHUTDOWN();
    ASTCALLSHUTDOWN();
    LISTTEARDOWN(ast.nodes);
}

// ---- taking, freeing, copying

ASTNODEREC *ASTALLOCNODE(NODEKIND kind, DTYPE type, SYMBOLREC *subtype) {
    // Only the fields common to all kinds are set here. Those of one kind, such as link.result or
    // load.isresult, are for the creating function to fill in.
    ASTNODEREC *node = LISTTAKENODE(ast.nodes);
    node->kind    = kind;
    node->type    = type;
    node->subtype = subtype;
    node->left = node->right = nullptr;
    node->sym    = nullptr;
    node->vector = 0;
    node->holdsconst = false;
    node->jointruth = false;
    node->wideness = WIDE_OWN;
    return node;
}

// Selects the nodes that count as a use of a temporary. ASTFREENODE and ASTCOPYTREE must apply the
// same test, or the counts would drift apart.
static bool istempvar(const ASTNODEREC *node) {
    return node->kind == NODE_VAR && node->sym && (node->sym->attrib & ATTR_TEMP);
}

// Frees this one node and leaves its children alone, so a caller that still needs them has to
// fetch the pointers first. Null is accepted.
void ASTFREENODE(ASTNODEREC *node) {
    if( !node ) return;
    // The symbol is read from the node, so the use is dropped before the node goes back to the
    // list.
    if( istempvar(node) ) ASTTEMPDROPUSE(node->sym);
    LISTDROPNODE(ast.nodes, node);
}

// The right side is a chain in initialisers and argument lists: it is walked, not recursed into.
void ASTFREETREE(ASTNODEREC *tree) {
    while( tree ) {
        // Done while the call still has its children and its own fields.
        if( tree->kind == NODE_CALL ) ASTFREECALLTEMPS(tree);
        ASTFREETREE(tree->left);
        // Fetched before the node is freed, because its fields must not be read afterwards.
        ASTNODEREC *right = tree->right;
        ASTFREENODE(tree);
        tree = right;
    }
}

// A copy that holds a label of its own jumps to its own, too.
static void renewlabel(ASTNODEREC *copy, SYMBOLREC *label) {
    // The swap reaches only what already hangs below the copy, so the caller has to finish both
    // sides first. Without a fresh label, the original and the copy would share one jump target.
    if( label ) ASTSWAPSYMINTREE(copy, label, SYMBCLONELABEL(label));
}

// Follows the right side in a loop and recurses only to the left. `slot` points to where the next
// copy is hung: for a chain A, B, C it moves from `first` to the right of A's copy, then to the
// right of B's copy. A null tree gives null.
ASTNODEREC *ASTCOPYTREE(const ASTNODEREC *tree) {
    ASTNODEREC  *first = nullptr;
    ASTNODEREC **slot  = &first;
    for( ; tree; tree = tree->right ) {
        // ASTLOADASM, for one, drops the items of its node, so two nodes with the same chain would
        // drop it twice.
        assert(tree->kind != NODE_JMPTB && tree->kind != NODE_ASM);  // these own what they point to
        ASTNODEREC *copy = LISTTAKENODE(ast.nodes);
        *copy       = *tree;
        // The assignment above also took over the original's right pointer. It is cleared so that
        // the copy never leads into the old tree, and so that the chain ends properly at its last
        // node.
        copy->right = nullptr;
        *slot       = copy;
        slot        = &copy->right;
        if( tree->left ) copy->left = ASTCOPYTREE(tree->left);

        switch( tree->kind ) {
        case NODE_CALL: case NODE_LOOP: case NODE_IIF:  // these need their whole copy
            // Copied by recursion instead of by the loop, since replacing the temporaries or the
            // label has to see the right side as well.
            copy->right = ASTCOPYTREE(tree->right);
            if( tree->kind == NODE_CALL ) ASTCOPYCALLTEMPS(copy, tree);
            else renewlabel(copy, tree->kind == NODE_LOOP ? tree->loop.label : tree->iif.falselabel);
            // The recursion has already copied the rest of the chain, so the loop must not go on.
            // `first` is returned, not `copy`, because earlier nodes of the chain may stand before
            // this one.
            return first;
        case NODE_VAR:
            // The copy is a use of its own, which ASTFREENODE will take off again when the copy is
            // freed.
            if( istempvar(copy) ) ASTTEMPADDUSE(copy->sym);
            break;
        case NODE_FIELD:
            // Only fields with a width in bits are counted; ordinary fields have var.bits at 0.
            if( copy->sym && copy->sym->var.bits > 0 ) ++ast.pendingbitfields;
            break;
        case NODE_TYPEINI:
            ++ast.pendingtypeinis;
            // The copied pointer belongs to the original initialiser, so the copy starts without a
            // scope.
            copy->typeini.scope = nullptr;
            break;
        default:
            break;
        }
    }
    return first;
}

// ---- links

ASTNODEREC *ASTCREATELINK(ASTNODEREC *left, ASTNODEREC *right, LINKRESULT result) {
    // Nobody reads the result of a call on the other side.
    if( left && left->kind == NODE_CALL && result != LINK_LEFT ) ASTSETNODETYPE(left, DT_ANY);
    // Both type changes come before the null checks, so they also apply to a call that is returned
    // alone. A left call linked with LINK_RIGHT becomes DT_ANY even when there is no right side.
    if( right && right->kind == NODE_CALL && result != LINK_RIGHT ) ASTSETNODETYPE(right, DT_ANY);
    // With one side missing no link is made, and the other side is returned whatever `result`
    // says. Callers can therefore build up a sequence starting from null.
    if( !left ) return right;
    if( !right ) return left;

    // The link takes on the type of the side that gives its value, so that it can stand wherever
    // that value could. Without such a side it is DT_ANY.
    const ASTNODEREC *value = result == LINK_LEFT ? left : result == LINK_RIGHT ? right : nullptr;
    ASTNODEREC *link = ASTALLOCNODE(NODE_LINK, value ? value->type : DTYPE(DT_ANY), value ? value->subtype : nullptr);
    link->link.result = result;
    link->left        = left;
    link->right       = right;
    return link;
}

// Null for a link without a value, which ends the walks of the callers below.
static ASTNODEREC *selectedside(const ASTNODEREC *link) {
    switch( link->link.result ) {
    case LINK_LEFT:  return link->left;
    case LINK_RIGHT: return link->right;
    default:         return nullptr;
    }
}

// Goes down through nested links: for a LINK_LEFT link whose left side is a LINK_RIGHT link of a
// and b, the answer is b. The node found still belongs to the tree and must not be freed on its
// own.
ASTNODEREC *ASTLINKVALUENODE(ASTNODEREC *node) {
    while( node && node->kind == NODE_LINK ) node = selectedside(node);
    return node;
}

// Removes the value and keeps what is linked beside it. For a LINK_RIGHT link of a store and a
// VAR, the VAR is freed and the store alone comes back. A tree that is no link is itself the value
// and is freed whole, calls included, and the result is null. The old tree pointer is not valid
// afterwards.
ASTNODEREC *ASTLINKDROPVALUE(ASTNODEREC *tree) {
    if( !tree ) return nullptr;
    if( tree->kind != NODE_LINK ) {
        ASTFREETREE(tree);
        return nullptr;
    }
    // Only the side that gives the value is cut down. The other one is there for its effect and
    // stays as it is, and a link without a value keeps both sides.
    if( tree->link.result == LINK_LEFT ) tree->left = ASTLINKDROPVALUE(tree->left);
    if( tree->link.result == LINK_RIGHT ) tree->right = ASTLINKDROPVALUE(tree->right);
    // Linking anew makes the node vanish when one side has become empty. The children now belong
    // to `rest`, so only the old link node itself is freed.
    ASTNODEREC *rest = ASTCREATELINK(tree->left, tree->right, tree->link.result);
    ASTFREENODE(tree);
    return rest;
}

// Both sides are lowered, left first, whichever gives the value. Code that builds links relies on
// this order, as the spill functions do when a store has to come before a read.
VREGREC *ASTLOADLINK(ASTNODEREC *node) {
    VREGREC *left  = ASTLOWERNODE(node->left);
    VREGREC *right = ASTLOWERNODE(node->right);
    switch( node->link.result ) {
    case LINK_LEFT:  return left;
    case LINK_RIGHT: return right;
    default:         return nullptr;
    }
}

// Tells whether the value has an address. Links are followed to the side that gives their value.
bool ASTDENOTESMEMORY(const ASTNODEREC *node) {
    for( ; node; node = selectedside(node) ) {
        switch( node->kind ) {
        case NODE_CALLCTOR: case NODE_VAR: case NODE_IDX: case NODE_DEREF: case NODE_IIF: case NODE_TYPEINI:
            return true;
        case NODE_FIELD:
            // A bitfield shares its storage with others and has no address of its own. A field
            // node without a symbol counts as memory.
            return !node->sym || node->sym->var.bits == 0;
        case NODE_LINK:
            // Leaves only the switch; the loop then steps to the selected side.
            break;
        default:
            return false;
        }
    }
    // Reached for a null node and for a link that gives no value.
    return false;
}

// ---- evaluating once

ASTNODEREC *ASTSPILLTOTEMP(ASTNODEREC *&slot) {
    // The lowered tree replaces the old one before its type is looked at, so the choice below is
    // made for what will really be evaluated. The caller has to place the returned store ahead of
    // every use of the slot.
    slot = ASTLOWERSTRCONCAT(slot);
    switch( DTYPEPLAIN(slot->type) ) {
    case DT_ZSTRING: case DT_WSTRING: case DT_STRING: case DT_FIXSTR: case DT_STRUCT:
        // Texts and structures are not copied into the temporary; it keeps their address instead.
        return ASTSPILLADDRTOTEMP(slot);
    }
    SYMBOLREC  *temp  = SYMBADDTEMPVAR(slot->type, slot->subtype);
    // The original tree moves into this assignment, and only then is the slot overwritten. For an
    // integer call f(), the result is the store temp = f() and the slot becomes a read of temp.
    // Each mention of the temporary needs a VAR node of its own, as each is freed separately.
    ASTNODEREC *spill = ASTCREATEASSIGN(ASTCREATEVAR(temp), slot, ASSIGN_ISINIT);
    slot = ASTCREATEVAR(temp);
    return spill;
}

// The symbol that knows how long the buffer of a text is, or null
static SYMBOLREC *buffersymbol(const ASTNODEREC *text) {
    // Other types, DT_STRING among them, give null, as does a text that comes from any node kind
    // but the four below.
    const DTYPE type = DTYPEPLAIN(text->type);
    if( type != DT_ZSTRING && type != DT_WSTRING && type != DT_FIXSTR ) return nullptr;
    const bool ismemory = text->kind == NODE_VAR || text->kind == NODE_IDX || text->kind == NODE_FIELD
                          || text->kind == NODE_DEREF;
    return ismemory ? text->sym : nullptr;
}

// The temporary owns the characters that the call returned.
static ASTNODEREC *spillwidetext(ASTNODEREC *&call) {
    SYMBOLREC *temp = SYMBADDTEMPVAR(DT_WSTRINGPTR);
    temp->stats |= STAT_WSTRING;
    ASTTRACKTEMP(temp);
    // With the pointer type the assignment stores the returned pointer and does not copy the
    // characters.
    ASTSETNODETYPE(call, DT_WSTRINGPTR);
    ASTNODEREC *store = ASTCREATEASSIGN(ASTCREATEVAR(temp), call, ASSIGN_ISINIT);
    // The call now belongs to the store, and the slot reads the text through the temporary.
    call = ASTCREATEDEREF(ASTCREATEVAR(temp));
    // The left side of a link is lowered first, so the life of the temporary begins once it holds
    // the pointer.
    return ASTCREATELINK(store, ASTBEGINLIFE(temp));
}

// Computes the address once and leaves a dereference of it in the slot, so the place can be used
// repeatedly without repeating its side effects. Bitfields and calls need special treatment first;
// the rest falls through to the general case at the end.
ASTNODEREC *ASTSPILLADDRTOTEMP(ASTNODEREC *&slot) {
    // Type and subtype are saved because the slot is retyped or replaced below, while the final
    // dereference has to show the original ones.
    const DTYPE      type    = slot->type;
    SYMBOLREC *const subtype = slot->subtype;

    if( slot->kind == NODE_FIELD && slot->sym && slot->sym->var.bits > 0 ) {  // bits have no address, their storage has
        SYMBOLREC  *field   = slot->sym;
        ASTNODEREC *storage = slot->left;
        // Frees the FIELD node alone; `storage` was taken from it before and lives on.
        ASTFREENODE(slot);
        --ast.pendingbitfields;  // the new FIELD counts itself
        // `storage` is passed by reference and comes back as a dereference of the temporary. The
        // new FIELD on top of it picks the same bits out of that place.
        ASTNODEREC *spill = ASTSPILLADDRTOTEMP(storage);
        slot = ASTCREATEFIELD(storage, field);
        return spill;
    }

    if( slot->kind == NODE_CALL && DTYPEPLAIN(type) == DT_WSTRING ) return spillwidetext(slot);
    if( slot->kind == NODE_CALL && DTYPEPLAIN(type) == DT_STRING ) {
        // The call is seen as returning a pointer, so ASTSPILLTOTEMP stores it as a plain value.
        // With the string type left in place, that function would call back here without end.
        ASTSETNODETYPE(slot, DTYPEADDPTR(type), subtype);
        ASTNODEREC *spill = ASTSPILLTOTEMP(slot);
        slot = ASTCREATEDEREF(slot, type, subtype);
        return spill;
    }

    // A structure returned by a call is first given a temporary to live in, so that there is an
    // address to take.
    if( slot->kind == NODE_CALL && DTYPEPLAIN(type) == DT_STRUCT ) slot = ASTCALLRESULTTOTEMP(slot);
    // Looked up before the slot disappears into the address expression below.
    SYMBOLREC  *buffer = buffersymbol(slot);
    SYMBOLREC  *temp   = SYMBADDTEMPVAR(DTYPEADDPTR(type), subtype);
    ASTNODEREC *spill  = ASTCREATEASSIGN(ASTCREATEVAR(temp), ASTCREATEADDROF(slot, true), ASSIGN_ISINIT);
    slot = ASTCREATEDEREF(ASTCREATEVAR(temp), type, subtype);
    // The dereference of a bare pointer would lose the length of the buffer. With the symbol on
    // it, a second spill finds it again, as buffersymbol accepts DEREF nodes.
    slot->sym = buffer;
    return spill;
}

// Gives the opposite condition, not the one for swapped operands: a > b becomes a <= b, not a < b.
// Applying it twice gives the first operator back.
OPCODE ASTINVERTRELOP(OPCODE op) {
    switch( op ) {
    case OP_EQ: return OP_NE;
    case OP_NE: return OP_EQ;
    case OP_GT: return OP_LE;
    case OP_LE: return OP_GT;
    case OP_LT: return OP_GE;
    case OP_GE: return OP_LT;
    // Anything that is not one of the six relations comes back unchanged, so a caller has to know
    // that it holds a relation.
    default:    return op;
    }
}

// ---- lowering

VREGREC *ASTLOWERNODE(ASTNODEREC *node) {
    // Children that are absent can be passed in without a check; they give no register.
    if( !node ) return nullptr;
    const LOADHANDLER handler = ASTLOWERTB[node->kind];
    if( !handler ) {
        // A kind whose entry in the table is null ends here with an internal error and no
        // register.
        ERRPOSTINTERNAL("ASTLOWERNODE " + ASTKINDDUMPNAME(node->kind));
        return nullptr;
    }
    VREGREC *vreg = handler(node);
    // Handlers must leave their own node alone, as it would otherwise be dropped twice. They do
    // have to deal with the children, which are not freed here. The caller's pointer is dead after
    // this.
    ASTFREENODE(node);
    return vreg;
}

// ---- small nodes

ASTNODEREC *ASTCREATENOP() { return ASTALLOCNODE(NODE_NOP, DT_NONE); }

VREGREC *ASTLOADNOP(ASTNODEREC *) { return nullptr; }

// The node has the type that the caller passes, which need not be that of the expression.
ASTNODEREC *ASTCREATELOAD(ASTNODEREC *expr, DTYPE type, bool isresult) {
    ASTNODEREC *node = ASTALLOCNODE(NODE_LOAD, type);
    node->left          = expr;
    node->load.isresult = isresult;
    return node;
}

VREGREC *ASTLOADLOAD(ASTNODEREC *node) {
    // Lowered even when nothing is emitted, since this is also what frees the expression.
    VREGREC *value = ASTLOWERNODE(node->left);
    if( ast.emitting && value ) {
        // A result is loaded into a new register of the same type as the value, yet the function
        // returns the value's own register.
        if( node->load.isresult ) ir.EMITLOADRES(value, ir.NEWVREGREG(value->type, value->subtype));
        else ir.EMITLOAD(value);
    }
    return value;
}

ASTNODEREC *ASTCREATELITTEXT(std::string_view text) {
    ASTNODEREC *node = ASTALLOCNODE(NODE_LIT, DT_NONE);
    // The node refers to the stored text, not to the characters that the caller passed.
    node->lit.text = SYMBSTORETEXT(text);
    return node;
}

VREGREC *ASTLOADLIT(ASTNODEREC *node) {
    if( ast.emitting ) ir.EMITCOMMENT(node->lit.text);
    return nullptr;
}

// Appends behind `previous` and returns the new item, which the caller passes in as `previous`
// next time. The caller has to remember the first item itself, because ASTCREATEASM wants the head
// of the chain.
static ASMITEM *addasmitem(ASMITEM *previous, std::string_view text, SYMBOLREC *sym) {
    ASMITEM *item = LISTTAKENODE(ast.asmitems);
    *item = { text, sym, nullptr };
    if( previous ) previous->next = item;
    return item;
}

ASMITEM *ASTASMADDTEXT(ASMITEM *previous, std::string_view text) {
    return addasmitem(previous, SYMBSTORETEXT(text), nullptr);
}
// The text stays empty, so an item carries either a text or a symbol.
ASMITEM *ASTASMADDSYM(ASMITEM *previous, SYMBOLREC *sym) { return addasmitem(previous, {}, sym); }

// The node takes over the whole chain; its items are dropped when the node is lowered.
ASTNODEREC *ASTCREATEASM(ASMITEM *first) {
    ASTNODEREC *node = ASTALLOCNODE(NODE_ASM, DT_NONE);
    node->assembly.items = first;
    return node;
}

VREGREC *ASTLOADASM(ASTNODEREC *node) {
    // The items are dropped right after this call, so the emitter must be finished with them when
    // it returns.
    if( ast.emitting ) ir.EMITASMLINE(node->assembly.items);
    for( ASMITEM *item = node->assembly.items, *next; item; item = next ) {
        // Read before the item goes back to its list.
        next = item->next;
        LISTDROPNODE(ast.asmitems, item);
    }
    return nullptr;
}

static ASTNODEREC *createdbg(OPCODE op, int line, std::string_view file, SYMBOLREC *scope) {
    ASTNODEREC *node = ASTALLOCNODE(NODE_DBG, DT_NONE);
    node->dbg = { op, line, file };
    node->sym = scope;
    return node;
}

// Null when debug information is off. ASTCREATELINK accepts a null side, so the result can be
// linked in without a check.
ASTNODEREC *ASTCREATEDBG(OPCODE op, int line, std::string_view file) {
    return COREOPTIONGET(OPT_DEBUG_INFO) ? createdbg(op, line, file, nullptr) : nullptr;
}

ASTNODEREC *ASTCREATEDBG(OPCODE op, SYMBOLREC *scope) {
    return COREOPTIONGET(OPT_DEBUG_INFO) ? createdbg(op, 0, {}, scope) : nullptr;
}

// Made whatever OPT_DEBUG_INFO says, unlike the two functions above.
ASTNODEREC *ASTCREATEASMPLACE(int line, std::string_view file) { return createdbg(OP_DBGLINEINI, line, file, nullptr); }

VREGREC *ASTLOADDBG(ASTNODEREC *node) {
    // The procedure is taken from `env` at the time of lowering and is not stored in the node, so
    // the node has to be lowered while its procedure is the current one.
    if( ast.emitting ) ir.EMITDBG(node->dbg.op, env.place.proc, node->dbg.line, node->sym, node->dbg.file);
    return nullptr;
}

// Type and symbol are repeated on the wrapper, so it can be examined like the array it holds. The
// array must not be null.
ASTNODEREC *ASTCREATENIDXARRAY(ASTNODEREC *array) {
    ASTNODEREC *node = ASTALLOCNODE(NODE_NIDXARRAY, array->type, array->subtype);
    node->sym  = array->sym;
    node->left = array;
    return node;
}

// Frees only the wrapper and hands the array back to the caller. Any other node, and null, is
// returned as it is.
ASTNODEREC *ASTUNWRAPNIDXARRAY(ASTNODEREC *node) {
    if( !node || node->kind != NODE_NIDXARRAY ) return node;
    ASTNODEREC *array = node->left;
    ASTFREENODE(node);
    return array;
}

VREGREC *ASTLOADNIDXARRAY(ASTNODEREC *node) {
    // The array is discarded without being lowered, so the wrapper yields neither code nor a
    // register.
    ASTFREETREE(node->left);
    return nullptr;
}

// The type in which a variadic argument travels: smaller ones were widened by the caller.
static DTYPE widenedargtype(DTYPE type) {
    const DTYPEROW &row = DTYPEROWOF(type);
    // Only the plain type is exchanged; the other bits of `type` are kept. In the same way a
    // 4-byte float becomes DT_DOUBLE, while a type that is already large enough is returned
    // unchanged.
    if( row.cls == DTCLASS_INTEGER && row.size < DTYPETB[DT_INTEGER].size ) return (type & ~DT_PLAINMASK) | DT_INTEGER;
    if( row.cls == DTCLASS_FLOAT && row.size < DTYPETB[DT_DOUBLE].size ) return (type & ~DT_PLAINMASK) | DT_DOUBLE;
    return type;
}

ASTNODEREC *ASTCREATEVAMACRO(OPCODE op, ASTNODEREC *left, ASTNODEREC *right, DTYPE type, SYMBOLREC *subtype) {
    // Only reading an argument needs the wider type. The other macros keep the type they were
    // given.
    const DTYPE readtype = op == OP_VAARG ? widenedargtype(type) : type;
    ASTNODEREC *node = ASTALLOCNODE(NODE_MACRO, readtype, subtype);
    node->op    = { op, BOP_NONE, nullptr };
    node->left  = left;
    node->right = right;
    node->sym   = left ? left->sym : nullptr;
    // After widening, the value is converted back to the type that was asked for. The caller then
    // gets a conversion with the macro below it, so it cannot count on a NODE_MACRO.
    return readtype == type ? node : ASTCREATECONV(type, subtype, node);
}

VREGREC *ASTLOADMACRO(ASTNODEREC *node) {
    const OPCODE op = node->op.op;
    VREGREC *left  = ASTLOWERNODE(node->left);
    VREGREC *right = nullptr;
    // For OP_VAEND the right side is freed without being lowered, so it leaves no code behind.
    if( op == OP_VAEND ) ASTFREETREE(node->right);
    else right = ASTLOWERNODE(node->right);
    // Checked only after both sides are dealt with, so that they are freed in either case.
    if( !ast.emitting ) return nullptr;

    // Only OP_VAARG gives a value. Its register has the widened type, as the conversion stands
    // above this node.
    VREGREC *result = op == OP_VAARG ? ir.NEWVREGREG(node->type, node->subtype) : nullptr;
    ir.EMITMACRO(op, left, right, result);
    return result;
}
