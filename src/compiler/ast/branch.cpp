// Labels, branches, conditional jumps, loops and jump tables; GOSUB and RETURN.

#include "ast/branch.h"

#include "ast/assign.h"
#include "ast/bop.h"
#include "ast/build.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/index.h"
#include "ast/init.h"
#include "ast/optimiser/opt.h"
#include "ast/proc.h"
#include "ast/temp.h"
#include "ast/tree.h"
#include "ast/var.h"
#include "backend/ir.h"
#include "core/env.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "runtime-calls/error.h"
#include "symbols/label.h"
#include "symbols/linker-name.h"
#include "symbols/member.h"
#include "symbols/overload.h"
#include "symbols/proc.h"
#include "symbols/var.h"

#include <memory>

// ---- labels and branches

ASTNODEREC *ASTCREATELABEL(SYMBOLREC *label, bool flush) {
    ASTNODEREC *node = ASTALLOCNODE(NODE_LABEL, DT_NONE);
    node->sym         = label;
    node->label.flush = flush;
    if( label && label->kind == SYMB_LABEL && !label->label.declared ) {
        label->label.declared = true;
        label->label.stmt     = env.stmtcount;
        label->label.scope    = env.place.block;
    }
    return node;
}

SYMBOLREC *ASTUSELABEL(SYMBOLREC *label) {
    if( label ) label->stats |= STAT_ACCESSED;
    return label;
}

VREGREC *ASTLOADLABEL(ASTNODEREC *node) {
    if( ast.emitting && (node->sym->stats & STAT_ACCESSED) )
        (node->label.flush ? ir.EMITLABEL : ir.EMITQUEUEDLABEL)(node->sym);
    return nullptr;
}

ASTNODEREC *ASTCREATEBRANCH(OPCODE op, SYMBOLREC *label, ASTNODEREC *expr) {
    ASTNODEREC *node = ASTALLOCNODE(NODE_BRANCH, expr ? expr->type : DT_NONE, expr ? expr->subtype : nullptr);
    node->branch = { op, ASTUSELABEL(label) };
    node->left   = expr;
    return node;
}

// Only these leave flags behind that a conditional branch can read.
static bool leavesflags(const ASTNODEREC *expr) {
    if( expr->kind != NODE_BOP ) return false;
    switch( expr->op.op ) {
    case OP_ADD: case OP_SUB: case OP_AND: case OP_OR: case OP_XOR: case OP_IMP: return true;
    // by 0: something else's flags
    case OP_SHL: case OP_SHR: return expr->right->kind == NODE_CONST && !ASTCONSTISZERO(expr->right);
    default:                  return false;
    }
}

VREGREC *ASTLOADBRANCH(ASTNODEREC *node) {
    const OPCODE  op        = node->branch.op;
    const bool    needszero = (op == OP_JEQ || op == OP_JNE) && node->left && !leavesflags(node->left);
    VREGREC      *value     = ASTLOWERNODE(node->left);
    if( !ast.emitting ) return value;

    if( needszero ) {  // the optimiser put something else on top of the operation
        ir.EMITBOP(op == OP_JEQ ? OP_EQ : OP_NE, value, ir.NEWVREGIMM(value->type, value->subtype, 0),
                   nullptr, node->branch.label, false);
    } else if( node->branch.label ) {
        ir.EMITBRANCH(op, node->branch.label);
    } else if( op == OP_JUMPPTR ) {
        ir.EMITJUMPPTR(value);
    }
    return value;
}

ASTNODEREC *ASTCREATELOOP(SYMBOLREC *label, ASTNODEREC *body) {
    ASTNODEREC *node = ASTALLOCNODE(NODE_LOOP, DT_NONE);
    node->loop.label = label;
    node->left       = body;
    return node;
}

VREGREC *ASTLOADLOOP(ASTNODEREC *node) {
    ASTLOWERNODE(node->left);
    return nullptr;
}

// ---- conditional jumps

// A structure is true or false by what its CAST operator yields. Null after a report.
static ASTNODEREC *castcondition(ASTNODEREC *condition) {
    ERRMSGNUM  error = ERR_NONE;
    SYMBOLREC *cast  = SYMBLOOKUPCASTOVERLOAD(DT_NONE, nullptr, condition, OVLOPT_NONE, error);
    if( !cast ) cast = SYMBLOOKUPCASTOVERLOAD(DT_ANYPTR, nullptr, condition, OVLOPT_NONE, error);
    if( cast ) return ASTCALLWITHARGS(cast, condition);

    std::string detail;
    if( !SYMBOPOVERLOADHEAD(condition->subtype, OP_CAST) ) {
        detail = " \"" + std::string(condition->subtype->name) + ".cast()\"";
    }
    ERRPOSTTOKEN(ERR_NO_MATCHING_OVERLOADED_FUNCTION, true, detail);
    return nullptr;
}

// A NaN makes every comparison false, so a negated one must stay what it is and only jump otherwise.
static void invertcomparison(ASTNODEREC *comparison) {
    if( DTYPEROWOF(comparison->left->type).cls == DTCLASS_FLOAT && COREOPTIONGET(OPT_FP_MODE) == FPMODE_PRECISE ) {
        comparison->op.options ^= BOP_INVERSE;
    } else {
        comparison->op.op = ASTINVERTRELOP(comparison->op.op);
    }
}

// The backend can jump on the flags that the operation leaves behind.
static bool canjumponflags(const ASTNODEREC *node, DTYPE type) {
    if( !leavesflags(node) ) return false;
    const DTYPEROW &row = DTYPEROWOF(type);
    return (env.backendbits & BACKEND_INSTRUCTIONS) && row.cls == DTCLASS_INTEGER && row.size <= env.pointersize;
}

// The value itself becomes the jump, in the slot that holds it. False: it has no such form.
static bool jumpdirectly(ASTNODEREC *&slot, DTYPE type, SYMBOLREC *label, bool jumpwhentrue) {
    ASTNODEREC *value = slot;
    if( value->kind == NODE_CONST ) {
        slot = ASTCONSTISZERO(value) == jumpwhentrue ? ASTCREATENOP() : ASTCREATEBRANCH(OP_JMP, label);
        ASTFREENODE(value);
        return true;
    }
    if( value->kind != NODE_BOP ) return false;
    if( ASTISRELOP(value->op.op) ) {
        value->op.label = ASTUSELABEL(label);
        if( !jumpwhentrue ) invertcomparison(value);
        return true;
    }
    if( !canjumponflags(value, type) ) return false;
    slot = ASTCREATEBRANCH(jumpwhentrue ? OP_JNE : OP_JEQ, label, value);
    return true;
}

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
static ASTNODEREC *comparewithzero(ASTNODEREC *value, DTYPE type, SYMBOLREC *subtype,
                                   SYMBOLREC *label, bool jumpwhentrue) {
    ASTNODEREC *jump = ASTCREATEBOP(jumpwhentrue ? OP_NE : OP_EQ, value, ASTCREATEZEROVALUE(type, subtype));
    if( !jump ) return nullptr;
    // The maker may have folded the comparison into the value's own: whatever came back is the condition.
    ASTNODEREC **slot = valueslot(jump);
    if( slot && (*slot)->kind == NODE_BOP && ASTISRELOP((*slot)->op.op) ) {
        (*slot)->op.label = ASTUSELABEL(label);
        return jump;
    }
    if( slot && (*slot)->kind == NODE_CONST ) {
        jumpdirectly(*slot, DT_INTEGER, label, true);
        return jump;
    }
    ASTNODEREC *test = ASTALLOCNODE(NODE_BOP, DT_INTEGER);
    test->op    = { OP_NE, BOP_ALLOCRES, ASTUSELABEL(label) };
    test->left  = jump;
    test->right = ASTCREATEZEROVALUE(jump->type, jump->subtype);
    return test;
}

ASTNODEREC *ASTCREATECONDJUMP(ASTNODEREC *condition, SYMBOLREC *label, unsigned options) {
    if( !condition ) return nullptr;
    condition = ASTSIMPLIFYTREE(condition);
    if( !condition ) return nullptr;
    DTYPE type = DTYPEPLAIN(condition->type);
    if( DTYPEROWOF(type).cls == DTCLASS_STRING ) return nullptr;
    const bool ischar = type == DT_ZSTRING || type == DT_WSTRING;
    if( ischar && condition->kind != NODE_DEREF ) return nullptr;
    if( type == DT_STRUCT ) {
        condition = castcondition(condition);
        if( !condition ) return nullptr;
        type = DTYPEPLAIN(condition->type);
    }
    condition = ASTHOISTTYPEINIS(condition);

    const bool spill = !(options & JUMP_KEEPTEMPS) && LISTFIRSTNODE(ast.tempdtors);
    const bool jumpwhentrue = options & JUMP_IFTRUE;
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
    if( spill ) {
        SYMBOLREC *temp = SYMBADDTEMPVAR(type, condition->subtype);
        before    = ASTASSIGNSYMEXPR(temp, condition, ASSIGN_ISINIT);
        before    = ASTCREATELINK(before, ASTFLUSHTEMPDTORS());
        condition = ASTCREATEVAR(temp);
    }
    if( DTYPEROWOF(type).cls == DTCLASS_FLOAT && COREOPTIONGET(OPT_FP_MODE) == FPMODE_PRECISE ) {
        type = DT_BOOLEAN;
        condition = ASTCREATECONV(type, nullptr, condition);
    }
    return ASTCREATELINK(before, comparewithzero(condition, type, condition->subtype, label, jumpwhentrue));
}

// ---- jump tables

// A node owns its table but has no destructor, so the tables of the module stay here until it ends.
static std::vector<std::unique_ptr<JUMPTABLE>> tables;

void ASTJUMPTABLESRELEASE() { tables.clear(); }

static ASTNODEREC *ASTCREATEJMPTB(ASTNODEREC *selector, SYMBOLREC *tablesym, const JUMPTABLE &table) {
    tables.push_back(std::make_unique<JUMPTABLE>(table));
    ASTUSELABEL(table.elselabel);
    for( SYMBOLREC *label : table.labels ) ASTUSELABEL(label);
    ASTNODEREC *node = ASTALLOCNODE(NODE_JMPTB, DT_NONE);
    node->left        = selector;
    node->sym         = tablesym;
    node->jmptb.table = tables.back().get();
    return node;
}

VREGREC *ASTLOADJMPTB(ASTNODEREC *node) {
    JUMPTABLE &table    = *node->jmptb.table;
    VREGREC   *selector = ASTLOWERNODE(node->left);
    if( ast.emitting ) ir.EMITJMPTB(selector, node->sym, table);
    table = {};
    return nullptr;
}

// if( selector - bias > span ) goto else; goto *table[selector - bias];
static ASTNODEREC *dispatchbytable(SYMBOLREC *selector, SYMBOLREC *tablesym, const JUMPTABLE &table) {
    const DTYPE   type = DTYPEPLAIN(selector->type);
    const int64_t ptrsize = env.pointersize;
    const auto constant = [&](uint64_t value) { return ASTCREATECONSTINT(int64_t(value), type); };

    ++ast.hidewarnings;  // the bias may be any value of the selector's type
    ASTNODEREC *index = ASTCREATEBOP(OP_SUB, ASTCREATEVAR(selector), constant(table.bias));
    ASTNODEREC *check = ASTCREATEBOP(OP_GT, index, constant(table.span), table.elselabel, BOP_NONE);

    ASTNODEREC *entry = ASTCREATEIDX(ASTCREATEVAR(tablesym),
                                     ASTCREATEBOP(OP_MUL, ASTCREATEVAR(selector), constant(uint64_t(ptrsize))));
    entry->idx.ofs = int32_t(uint32_t(0 - table.bias * uint64_t(ptrsize)));
    --ast.hidewarnings;
    return ASTCREATELINK(check, ASTCREATEBRANCH(OP_JUMPPTR, nullptr, entry));
}

ASTNODEREC *ASTEXPANDJUMPTABLE(SYMBOLREC *selector, const JUMPTABLE &table) {
    if( table.values.empty() ) return ASTCREATEBRANCH(OP_JMP, table.elselabel);

    SYMBOLREC  *tablesym = nullptr;
    ASTNODEREC *dispatch = nullptr;
    if( env.backendbits & BACKEND_PLAINJUMPTABLES ) {
        tablesym = SYMBADDVAR({ .name = SYMBMAKELABELNAME(), .type = DT_ANYPTR, .attrib = ATTR_SHARED });
        tablesym->stats |= STAT_JUMPTB;
        dispatch = dispatchbytable(selector, tablesym, table);
    }
    return ASTCREATELINK(dispatch, ASTCREATEJMPTB(ASTCREATEVAR(selector), tablesym, table));
}

// ---- GOSUB

// The addresses to return to are kept by the runtime library. On the processor's own stack they would hide
// the frame from error handlers. setjmp takes fifty times as long, and gcc needs time and memory by the
// square of a procedure's setjmps.
static bool keepsaddresses() { return !COREOPTIONGET(OPT_GOSUB_SETJMP); }

static void ASTGOSUBENSURECTX(SYMBOLREC *proc) {
    PROCEXTREC *ext = SYMBPROCEXTRA(proc);
    if( ext->flags & PROCEXT_GOSUB ) return;
    ext->gosubcontext = ASTADDCONTEXT();
    ext->flags |= PROCEXT_GOSUB;
}

static SYMBOLREC  *contextof(SYMBOLREC *proc) { return SYMBPROCEXTRA(proc)->gosubcontext; }
static ASTNODEREC *contextaddr(SYMBOLREC *proc) { return ASTADDROFVAR(contextof(proc)); }
static ASTNODEREC *labeladdr(SYMBOLREC *label) { return ASTCREATEADDROF(ASTCREATEVAR(label)); }

static ASTNODEREC *iszero(ASTNODEREC *expr) { return ASTCREATEBOP(OP_EQ, expr, ASTCREATECONSTINT(0)); }

void ASTGOSUBCALL(SYMBOLREC *proc, SYMBOLREC *label) {
    ASTGOSUBENSURECTX(proc);
    SYMBOLREC  *back  = SYMBNEWLABEL({}, SYMBOPT_DECLARE);
    ASTNODEREC *level = RTLCALLGOSUBPUSH(contextaddr(proc));
    if( keepsaddresses() ) {  // *push( &ctx ) = &&back; goto label;
        ASTAPPENDSTMT(ASTCREATEASSIGN(ASTCREATEDEREF(level, DT_ANYPTR), labeladdr(back)));
    } else {                  // if( setjmp( push( &ctx ) ) == 0 ) goto label; RETURN comes back through setjmp with 1
        ASTAPPENDSTMT(ASTCREATECONDJUMP(iszero(RTLCALLSETJMP(level)), back));
    }
    ASTAPPENDSTMT(ASTCREATEBRANCH(OP_JMP, label));
    ASTAPPENDSTMT(ASTCREATELABEL(back));
}

void ASTGOSUBRETURN(SYMBOLREC *proc, SYMBOLREC *label) {
    ASTGOSUBENSURECTX(proc);
    if( !keepsaddresses() && !label ) return RTLCALLGOSUBRETURN(contextaddr(proc));

    SYMBOLREC  *wrong  = SYMBNEWLABEL({}, SYMBOPT_DECLARE);
    OPCODE      jump   = OP_JMP;
    ASTNODEREC *target = nullptr;
    if( !label ) {  // goto *back( &ctx, &&wrong );
        jump   = OP_JUMPPTR;
        target = RTLCALLGOSUBBACK(contextaddr(proc), labeladdr(wrong));
    } else {
        ASTAPPENDSTMT(ASTCREATECONDJUMP(iszero(RTLCALLGOSUBPOP(contextaddr(proc))), wrong));
    }
    ASTAPPENDSTMT(ASTCREATEBRANCH(jump, label, target));

    ASTAPPENDSTMT(ASTCREATELABEL(wrong));
    RTLCALLERRORSETNUM(ASTCREATECONSTINT(RTERROR_RETURN_WITHOUT_GOSUB));
    if( !COREOPTIONGET(OPT_ERROR_CHECK) ) return;
    RTLCALLERRORTHROWEX(ASTCREATECONSTINT(RTERROR_RETURN_WITHOUT_GOSUB), LEXLINE(), env.file.path);
}

void ASTGOSUBCLEANUP(SYMBOLREC *proc) {
    if( SYMBPROCEXTRA(proc)->flags & PROCEXT_GOSUB ) ASTAPPENDSTMT(RTLCALLGOSUBEXIT(contextaddr(proc)));
}
