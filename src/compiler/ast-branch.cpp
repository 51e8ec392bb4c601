// Labels, branches, loops and jump tables; GOSUB and RETURN.

#include "ast-branch.h"

#include "ast-assign.h"
#include "ast-bop.h"
#include "ast-build.h"
#include "ast-const.h"
#include "ast-index.h"
#include "ast-mem.h"
#include "ast-proc.h"
#include "ast-temp.h"
#include "ast-var.h"
#include "core-env.h"
#include "ir.h"
#include "lex.h"
#include "parser.h"
#include "rtl-error.h"
#include "symb-label.h"
#include "symb-name.h"
#include "symb-proc.h"
#include "symb-var.h"

#include <memory>

// ---- labels and branches

ASTNODEREC *ASTCREATELABEL(SYMBOLREC *label, bool flush) {
    ASTNODEREC *node = ASTALLOCNODE(NODE_LABEL, DT_NONE);
    node->sym         = label;
    node->label.flush = flush;
    // The first node made for a label declares it, with the statement and block being parsed at
    // that moment; further nodes leave this record alone.
    if( label && label->kind == SYMB_LABEL && !label->label.declared ) {
        label->label.declared = true;
        label->label.stmt     = parser.stmtcount;
        label->label.scope    = parser.curblock;
    }
    return node;
}

VREGREC *ASTLOADLABEL(ASTNODEREC *node) {
    if( ast.emitting ) (node->label.flush ? ir.EMITLABEL : ir.EMITQUEUEDLABEL)(node->sym);
    return nullptr;
}

// `label` is null for OP_JUMPPTR, which takes its address from `expr`, and for OP_RET.
ASTNODEREC *ASTCREATEBRANCH(OPCODE op, SYMBOLREC *label, ASTNODEREC *expr) {
    ASTNODEREC *node = ASTALLOCNODE(NODE_BRANCH, expr ? expr->type : DT_NONE, expr ? expr->subtype : nullptr);
    node->branch = { op, label };
    node->left   = expr;
    return node;
}

// Only these leave flags behind that a conditional branch can read.
static bool setsflags(const ASTNODEREC *expr) {
    if( expr->kind != NODE_BOP ) return false;
    switch( expr->op.op ) {
    case OP_ADD: case OP_SUB: case OP_AND: case OP_OR: case OP_XOR: case OP_IMP: case OP_SHL: case OP_SHR: return true;
    default: return false;
    }
}

VREGREC *ASTLOADBRANCH(ASTNODEREC *node) {
    const OPCODE op       = node->branch.op;
    // Without an operand nothing is compared, and the jump reads the flags that are there.
    const bool   needszero = (op == OP_JEQ || op == OP_JNE) && node->left && !setsflags(node->left);
    VREGREC     *value    = ASTLOWERNODE(node->left);
    if( !ast.emitting ) return value;

    if( needszero ) {  // the optimiser put something else on top of the operation
        // The comparison branches by itself, so no EMITBRANCH follows: with OP_JNE a value of 5
        // makes 5 <> 0 true and jumps.
        ir.EMITBOP(op == OP_JEQ ? OP_EQ : OP_NE, value, ir.NEWVREGIMM(value->type, value->subtype, 0), nullptr, node->branch.label, false);
    } else if( node->branch.label ) {
        ir.EMITBRANCH(op, node->branch.label);
    } else if( op == OP_JUMPPTR ) {
        ir.EMITJUMPPTR(value);
    } else if( op == OP_RET ) {
        ir.EMITRETURN(0);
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

// ---- jump tables

// A node owns its table but has no destructor, so the tables of the module stay here until it ends.
static std::vector<std::unique_ptr<JUMPTABLE>> tables;

// Nodes hold bare pointers into these tables, so this must wait until no JMPTB node is going to be
// lowered.
void ASTJUMPTABLESRELEASE() { tables.clear(); }

static ASTNODEREC *ASTCREATEJMPTB(ASTNODEREC *selector, SYMBOLREC *tablesym, const JUMPTABLE &table) {
    // Each table is allocated on its own, so the pointers in earlier nodes stay valid when the
    // vector grows.
    tables.push_back(std::make_unique<JUMPTABLE>(table));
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
    // Gives the memory of the values back early. Lowering the same node again would find an empty
    // table.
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
    // With bias 10 and span 5, selector 12 gives 2 and passes, while 20 gives 10 and goes to the
    // else label. In an unsigned type a selector below the bias wraps to a large number, so the
    // one test covers both ends.
    ASTNODEREC *check = ASTCREATEBOP(OP_GT, index, constant(table.span), table.elselabel, BOP_NONE);

    ASTNODEREC *entry = ASTCREATEIDX(ASTCREATEVAR(tablesym), ASTCREATEBOP(OP_MUL, ASTCREATEVAR(selector), constant(uint64_t(ptrsize))));
    // The bias is taken off through the constant offset, not through the index: with bias 10 and
    // pointers of 4 bytes the offset is -40, and selector 12 reads the entry at byte 48 - 40 = 8.
    // Unsigned arithmetic lets a large bias wrap.
    entry->idx.ofs = int32_t(uint32_t(0 - table.bias * uint64_t(ptrsize)));
    --ast.hidewarnings;
    // The check must come first, or the jump would read an entry outside the table.
    return ASTCREATELINK(check, ASTCREATEBRANCH(OP_JUMPPTR, nullptr, entry));
}

ASTNODEREC *ASTEXPANDJUMPTABLE(SYMBOLREC *selector, const JUMPTABLE &table) {
    const auto backend = COREOPTIONGET(OPT_BACKEND);
    // Without values each selector ends at the else label, so a plain jump does and no table is
    // needed.
    if( table.values.empty() && (backend == BACKEND_GAS || backend == BACKEND_LLVM) ) return ASTCREATEBRANCH(OP_JMP, table.elselabel);

    SYMBOLREC  *tablesym = nullptr;
    ASTNODEREC *dispatch = nullptr;
    if( backend == BACKEND_GAS ) {  // the others do it all for the JMPTB
        // The dispatch code reads the entries through this symbol, and the JMPTB node hands the
        // same symbol to EMITJMPTB with the values.
        tablesym = SYMBADDVAR(SYMBMAKELABELNAME(), {}, DT_ANYPTR, nullptr, 0, 0, nullptr, ATTR_SHARED);
        tablesym->stats |= STAT_JUMPTB;
        dispatch = dispatchbytable(selector, tablesym, table);
    }
    return ASTCREATELINK(dispatch, ASTCREATEJMPTB(ASTCREATEVAR(selector), tablesym, table));
}

// ---- GOSUB

enum GOSUBWAY { GOSUB_CALL, GOSUB_ADDRESS, GOSUB_SETJMP };

// gcc needs time and memory by the square of a procedure's setjmps: a thousand are too many.
static GOSUBWAY gosubway() {
    // The answer must not change within a procedure: it decides the type of the context variable
    // and how GOSUB, RETURN and the cleanup use it.
    if( COREOPTIONGET(OPT_GOSUB_SETJMP) ) return GOSUB_SETJMP;
    switch( COREOPTIONGET(OPT_BACKEND) ) {
    case BACKEND_GAS: case BACKEND_GAS64: return GOSUB_CALL;
    case BACKEND_GCC:                     return GOSUB_ADDRESS;
    default:                              return GOSUB_SETJMP;
    }
}

// Creates the context variable at the first GOSUB or RETURN of the procedure; the flag makes later
// calls return at once. For GOSUB_CALL it is an integer that counts the open GOSUBs, otherwise a
// pointer whose address goes to the runtime routines.
static void ASTGOSUBENSURECTX(SYMBOLREC *proc) {
    PROCEXTREC *ext = SYMBPROCEXTRA(proc);
    if( ext->flags & PROCEXT_GOSUB ) return;
    SYMBOLREC *context = SYMBADDIMPLICITVAR(gosubway() == GOSUB_CALL ? DTYPE(DT_INTEGER) : DT_ANYPTR, nullptr, SYMBOPT_PROCSCOPE);
    ASTNODEREC *decl = ASTCREATEDECL(context, true);
    context->stats |= STAT_DECLARED;
    ASTINSERTDECLSTMT(decl);
    ext->gosubcontext = context;
    ext->flags |= PROCEXT_GOSUB;
}

static SYMBOLREC  *contextof(SYMBOLREC *proc) { return SYMBPROCEXTRA(proc)->gosubcontext; }
static ASTNODEREC *contextaddr(SYMBOLREC *proc) { return ASTADDROFVAR(contextof(proc)); }
static ASTNODEREC *labeladdr(SYMBOLREC *label) { return ASTCREATEADDROF(ASTCREATEVAR(label)); }

static ASTNODEREC *compare(OPCODE op, ASTNODEREC *expr, int64_t value) {
    return ASTCREATEBOP(op, expr, ASTCREATECONSTINT(value));
}

void ASTGOSUBCALL(SYMBOLREC *proc, SYMBOLREC *label) {
    ASTGOSUBENSURECTX(proc);
    const GOSUBWAY way = gosubway();
    if( way == GOSUB_CALL ) {
        // Counted before the call, because the code at the label may reach a RETURN, which tests
        // the count.
        ASTAPPENDSTMT(ASTINCSYM(contextof(proc), 1));
        ASTAPPENDSTMT(ASTCREATEBRANCH(OP_CALL, label));
        label->label.gosubtarget = true;
        return;
    }
    SYMBOLREC  *back  = SYMBNEWLABEL({}, SYMBOPT_DECLARE);
    ASTNODEREC *level = RTLCALLGOSUBPUSH(contextaddr(proc));
    if( way == GOSUB_ADDRESS ) {  // *push( &ctx ) = &&back; goto label;
        ASTAPPENDSTMT(ASTCREATEASSIGN(ASTCREATEDEREF(level, DT_ANYPTR), labeladdr(back)));
    } else {                      // if( setjmp( push( &ctx ) ) == 0 ) goto label; RETURN comes back through setjmp with 1
        // The conditional jump is taken when the comparison fails: 0 falls through to the GOSUB, 1
        // skips it.
        ASTAPPENDSTMT(ASTCREATECONDJUMP(compare(OP_EQ, RTLCALLSETJMP(level), 0), back));
    }
    ASTAPPENDSTMT(ASTCREATEBRANCH(OP_JMP, label));
    // Execution resumes here after the RETURN, so the label must directly follow the jump.
    ASTAPPENDSTMT(ASTCREATELABEL(back));
}

// Without a label it resumes after the innermost GOSUB; with one it gives that GOSUB up and goes
// to the label. When no GOSUB is open, the emitted code goes to `wrong` and sets error 16.
bool ASTGOSUBRETURN(SYMBOLREC *proc, SYMBOLREC *label) {
    constexpr int RTERROR_RETURN_WITHOUT_GOSUB = 16;
    ASTGOSUBENSURECTX(proc);
    const GOSUBWAY way = gosubway();
    if( way == GOSUB_SETJMP && !label ) return RTLCALLGOSUBRETURN(contextaddr(proc));

    SYMBOLREC  *wrong  = SYMBNEWLABEL({}, SYMBOPT_DECLARE);
    OPCODE      jump   = OP_JMP;
    ASTNODEREC *target = nullptr;
    if( way == GOSUB_ADDRESS && !label ) {  // goto *back( &ctx, &&wrong );
        jump   = OP_JUMPPTR;
        // No test is emitted for this way: the address of `wrong` goes into the call, and the jump
        // follows the address that comes back.
        target = RTLCALLGOSUBBACK(contextaddr(proc), labeladdr(wrong));
    } else if( way != GOSUB_CALL ) {
        // Here a result other than 0 leads to `wrong`, while for the counter below it is 0 that
        // does, hence the opposite comparisons.
        ASTAPPENDSTMT(ASTCREATECONDJUMP(compare(OP_EQ, RTLCALLGOSUBPOP(contextaddr(proc)), 0), wrong));
    } else {
        ASTAPPENDSTMT(ASTCREATECONDJUMP(compare(OP_NE, ASTCREATEVAR(contextof(proc)), 0), wrong));
        ASTAPPENDSTMT(ASTINCSYM(contextof(proc), -1));
        // A jump to a label leaves the address pushed by OP_CALL on the stack, so it is removed by
        // hand; OP_RET takes it off itself.
        if( label ) ASTAPPENDSTMT(ASTCREATESTACK(OP_POP, ASTCREATECONSTINT(env.pointersize)));  // the return address
        else jump = OP_RET;
    }
    ASTAPPENDSTMT(ASTCREATEBRANCH(jump, label, target));

    ASTAPPENDSTMT(ASTCREATELABEL(wrong));
    RTLCALLERRORSETNUM(ASTCREATECONSTINT(RTERROR_RETURN_WITHOUT_GOSUB));
    // Without error checking only the number is set, and execution goes on after the RETURN.
    if( COREOPTIONGET(OPT_ERROR_CHECK) ) RTLCALLERRORTHROWEX(ASTCREATECONSTINT(RTERROR_RETURN_WITHOUT_GOSUB), LEXLINE(), env.sourcepath);
    return true;
}

void ASTGOSUBCLEANUP(SYMBOLREC *proc) {
    // The flag also tells whether a context exists at all. The counter of GOSUB_CALL holds nothing
    // to release.
    if( (SYMBPROCEXTRA(proc)->flags & PROCEXT_GOSUB) && gosubway() != GOSUB_CALL ) ASTAPPENDSTMT(RTLCALLGOSUBEXIT(contextaddr(proc)));
}
