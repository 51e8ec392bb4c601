// Calls of procedures, and what has to happen around them: hidden results, texts to copy back.

#include "ast/call.h"

#include "ast/arg.h"
#include "ast/assign.h"
#include "ast/build.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/proc.h"
#include "ast/temp.h"
#include "ast/tree.h"
#include "ast/unwind.h"
#include "ast/var.h"
#include "backend/ir.h"
#include "core/env.h"
#include "core/error.h"
#include "runtime-calls/error.h"
#include "runtime-calls/string.h"
#include "symbols/proc.h"
#include "symbols/var.h"

// Builds call nodes and later lowers them to the backend. ASTCREATECALL makes the node, the
// arguments hang in a chain on its right side, and ASTLOADCALL lowers them in chain order, frees
// them, emits the call and then copies texts back. A structure result that needs memory lives in a
// temporary whose use count follows the node: creating or copying adds a use, freeing drops one.
// The counters here span nested calls, since an argument may itself hold a call. ASTCALLSTARTUP
// has to run first, as copy-back entries come from its list.
static struct {
    int64_t stacked;  // bytes of arguments on the stack
    int     level;    // of nested calls; the backend keeps their arguments apart by it
} lowering;

void ASTCALLSTARTUP() {
    LISTSETUP(ast.copybacks, 32);
    lowering = {};
}

void ASTCALLSHUTDOWN() { LISTTEARDOWN(ast.copybacks); }

int64_t ASTCALLSTACKEDBYTES() { return env.backendbits & BACKEND_PUSHESARGS ? lowering.stacked : 0; }

// ---- making calls

ASTNODEREC *ASTCREATECALL(SYMBOLREC *proc, ASTNODEREC *pointer) {
    // With a pointer, the procedure passed in is ignored and the pointer's subtype takes its
    // place.
    if( pointer ) proc = pointer->subtype;
    ASTNEEDPROC(proc);

    ASTNODEREC *call = ASTALLOCNODE(NODE_CALL, proc->type, proc->subtype);
    call->sym  = proc;
    call->left = pointer;
    call->call = { (proc->stats & STAT_RTL) != 0, false, 0, proc->proc.params.head, nullptr, nullptr, nullptr };

    if( proc->proc.callback ) proc->proc.callback(proc);
    // ASTFREECALLTEMPS gives back the use added here, and ASTCOPYCALLTEMPS adds another for each
    // copy.
    if( SYMBPROCHASHIDDENRESULT(proc) ) {
        SYMBOLREC *result = SYMBADDTEMPVAR(DT_STRUCT, proc->subtype);
        ASTTRACKTEMP(result);
        ASTTEMPADDUSE(result);  // the call fills it: without the call nothing is to be destroyed
        call->call.result = result;
    }
    return call;
}

ASTNODEREC *ASTCREATECALLCTOR(ASTNODEREC *call, ASTNODEREC *instance) {
    ASTNODEREC *node = ASTALLOCNODE(NODE_CALLCTOR, instance->type, instance->subtype);
    node->left  = call;
    node->right = instance;
    return node;
}

ASTNODEREC *ASTCALLWITHZEROARGS(SYMBOLREC *proc) {
    ASTNODEREC *call = ASTCREATECALL(proc);
    // Stops at the first argument that is refused. The call still comes back, with the arguments
    // added before it.
    for( SYMBOLREC *param = proc->proc.params.head; param; param = param->next ) {
        if( !ASTADDCALLARG(call, ASTCREATEZEROVALUE(param->type, param->subtype)) ) break;
    }
    return call;
}

// Disposes of a result that nobody reads. The order of the tests counts: a throwable function's
// result goes to the error check before its type is looked at further, and a string has to be
// deleted, not dropped. What remains is typed DT_ANY, for which resultreg later hands out no
// register.
ASTNODEREC *ASTCALLASSTMT(ASTNODEREC *call) {
    const DTYPE type = DTYPEPLAIN(call->type);
    if( type == DT_ANY ) return call;
    if( call->sym->stats & STAT_THROWABLE ) return RTLADDERRORCHECK(call);
    if( type == DT_STRING ) return RTLCALLSTRDELETE(call);
    if( type == DT_WSTRING ) {
        ASTSETNODETYPE(call, DT_WSTRINGPTR);
        return RTLCALLSTRDELETE(call);
    }
    ASTSETNODETYPE(call, DT_ANY);
    return call;
}

// ---- results

ASTNODEREC *ASTCALLWITHRESULTTEMP(ASTNODEREC *call) {
    // Needs a call with a hidden result. The link keeps the call ahead of the read of its
    // temporary, and the read is the value.
    ASTNODEREC *result = ASTCREATEVAR(call->call.result, 0, call->type, call->subtype);
    return ASTCREATELINK(call, result, LINK_RIGHT);
}

// The value can be read from a variable afterwards, whichever way the procedure returns it: a
// hidden result already has its temporary, others are stored in a new one.
ASTNODEREC *ASTCALLRESULTTOTEMP(ASTNODEREC *call) {
    if( SYMBPROCHASHIDDENRESULT(call->sym) ) return ASTCALLWITHRESULTTEMP(call);
    SYMBOLREC  *temp  = SYMBADDTEMPVAR(call->type, call->subtype);
    ASTNODEREC *store = ASTCREATEASSIGN(ASTCREATEVAR(temp), call, ASSIGN_DONTCHKOPOVL | ASSIGN_ISINIT);
    return ASTCREATELINK(store, ASTCREATEVAR(temp), LINK_RIGHT);
}

ASTNODEREC *ASTWRAPBYREFRESULT(ASTNODEREC *node) {
    if( !node || node->kind != NODE_CALL || !(node->sym->pattrib & PATTR_RETURNBYREF) ) return node;
    DTYPE      type    = node->sym->proc.realtype;
    SYMBOLREC *subtype = node->sym->proc.realsubtype;
    // After the error, INTEGER with the same number of pointer levels stands in, so that the
    // dereference below still has a type to work with.
    if( DTYPEBASE(type) == DT_FWDREF ) {
        ERRPOSTTOKEN(ERR_INCOMPLETE_TYPE);
        type    = DTYPEPTRTO(DT_INTEGER, DTYPEPTRS(type));
        subtype = nullptr;
    }
    ASTSETNODETYPE(node, type, subtype);
    return ASTCREATEDEREF(node, DTYPEDROPPTR(type), subtype);
}

bool ASTISBYREFRESULTDEREF(const ASTNODEREC *node) {
    return node->kind == NODE_DEREF && node->left && node->left->kind == NODE_CALL
           && (node->left->sym->pattrib & PATTR_RETURNBYREF);
}

// Frees the one node and not its tree. The left child lives on and belongs to the caller.
ASTNODEREC *ASTFREENODEKEEPLEFT(ASTNODEREC *node) {
    ASTNODEREC *left = node->left;
    ASTFREENODE(node);
    return left;
}

// ---- copying, freeing, replacing

void ASTCOPYCALLTEMPS(ASTNODEREC *copy, const ASTNODEREC *call) {
    // The argument chain has been copied by now, so its end is searched for in the copy: the
    // original's last argument belongs to another tree.
    copy->call.lastarg = copy->right;
    while( copy->call.lastarg && copy->call.lastarg->right ) copy->call.lastarg = copy->call.lastarg->right;

    // Starts an own list without freeing anything, as the entries belong to the original. Each
    // twin gets its own source tree, because each call frees or lowers its sources itself; the
    // symbols are shared.
    copy->call.copybacks = nullptr;
    for( const COPYBACK *entry = call->call.copybacks; entry; entry = entry->next ) {
        COPYBACK *twin = LISTTAKENODE(ast.copybacks);
        *twin = { entry->temp, entry->original, ASTCOPYTREE(entry->source), copy->call.copybacks };
        copy->call.copybacks = twin;
    }
    if( copy->call.result ) ASTTEMPADDUSE(copy->call.result);
}

void ASTFREECALLTEMPS(ASTNODEREC *call) {
    for( COPYBACK *entry = call->call.copybacks, *next; entry; entry = next ) {
        // The successor is read before the entry goes back to the list.
        next = entry->next;
        ASTFREETREE(entry->source);
        LISTDROPNODE(ast.copybacks, entry);
    }
    call->call.copybacks = nullptr;
    if( call->call.result ) ASTTEMPDROPUSE(call->call.result);
}

// The callback gets references and may replace each symbol in place. It must cope with null, as a
// call without a hidden result passes that too. Arguments are not visited here.
void ASTFOREACHSYMINCALL(ASTNODEREC *call, const std::function<void(SYMBOLREC *&)> &callback) {
    callback(call->call.result);
    for( COPYBACK *entry = call->call.copybacks; entry; entry = entry->next ) {
        callback(entry->temp);
        callback(entry->original);
        ASTFOREACHSYMINTREE(entry->source, callback);
    }
}

// ---- lowering

static void ASTFLUSHCALLTEMPS(ASTNODEREC *call) {
    // Runs once the call is emitted, when the temporaries hold what the procedure wrote. The
    // source trees pass into the lowered run-time calls, so only the entries are dropped.
    for( COPYBACK *entry = call->call.copybacks, *next; entry; entry = next ) {
        next = entry->next;
        ASTLOWERNODE(RTLCALLSTRCOPYBACK(entry->source, ASTCREATEVAR(entry->temp), ASTCREATEVAR(entry->original)));
        LISTDROPNODE(ast.copybacks, entry);
    }
    call->call.copybacks = nullptr;
}

static int64_t stackbytes(const ASTNODEREC *arg) {
    return arg->sym->param.regnum != 0 ? 0 : SYMBPARAMPASSLEN(arg->left->type, arg->left->subtype, arg->arg.mode);
}

// Some systems want the stack aligned where a call stands.
static int64_t padstack(const ASTNODEREC *call, bool hashiddenresult) {
    constexpr int64_t ALIGNMENT = 16;
    if( !(env.backendbits & BACKEND_PUSHESARGS) || !(env.targetbits & TARGET_STACKALIGN16) ) return 0;
    // Counts from what the enclosing calls have already stacked, not from zero.
    int64_t bytes = lowering.stacked + (hashiddenresult ? env.pointersize : 0);
    for( const ASTNODEREC *arg = call->right; arg; arg = arg->right ) bytes += stackbytes(arg);
    // The distance to the next multiple of 16: for 20 bytes, -20 & 15 is 12, which makes 32; for
    // 32 bytes it is 0.
    const int64_t pad = -bytes & (ALIGNMENT - 1);
    if( pad > 0 && ast.emitting ) ir.EMITSTACKPAD(pad);
    lowering.stacked += pad;
    return pad;
}

// Each argument has the value of its turn: what the calls in those after it change comes too late. A code
// generator that pushes arguments takes the value at once.
static const ASTNODEREC *lastwithcall(const ASTNODEREC *arg) {
    // Null means that no argument needs loading ahead of a later call.
    const ASTNODEREC *last = nullptr;
    if( env.backendbits & BACKEND_PUSHESARGS ) return nullptr;
    for( ; arg; arg = arg->right ) {
        if( ASTHASSIDEEFFECTCALL(arg->left) ) last = arg;
    }
    return last;
}

static bool isnumberinmemory(const VREGREC *value) {
    const DTCLASS cls = DTYPEROWOF(value->type).cls;
    const bool ismemory = value->kind == VREG_VAR || value->kind == VREG_IDX || value->kind == VREG_PTR;
    return ismemory && (cls == DTCLASS_INTEGER || cls == DTCLASS_FLOAT);
}

// Conversions that keep the value are looked through, so one that changes it is found beneath them
// too.
static bool isconverted(const ASTNODEREC *number) {
    while( number->kind == NODE_CONV && !number->conv.changesvalue ) number = number->left;
    return number->kind == NODE_CONV;
}

VREGREC *ASTLOWERFIRST(ASTNODEREC *operand, const ASTNODEREC *second) {
    // Asked before lowering, which can take a tree apart, as ASTLOADCALL does with its arguments.
    const bool isvalue = isconverted(operand);
    VREGREC   *value = ASTLOWERNODE(operand);
    // The backend may only have given its place another type.
    if( isvalue && ast.emitting && isnumberinmemory(value) && ASTCALLSPROGRAM(second) ) ir.EMITLOAD(value);
    return value;
}

static void lowerarg(ASTNODEREC *arg, bool callsfollow) {
    SYMBOLREC *param = arg->sym;
    ASTNODEREC *expr = arg->left;
    if( expr->kind == NODE_CONV ) ASTCONVSETSTORETYPE(expr, arg->type, false);
    // Type and subtype are read before the expression is lowered, for the same reason.
    const DTYPE      type    = expr->type;
    SYMBOLREC *const subtype = expr->subtype;
    VREGREC *value = ASTLOWERNODE(expr);
    if( !ast.emitting ) return;
    // In f(n, g()), g may change n, so n is loaded before g is called.
    if( callsfollow && isnumberinmemory(value) ) ir.EMITLOAD(value);

    VREGREC *reg = nullptr;
    // Register number 0 means the stack, as in stackbytes; the register then stays null.
    if( param->param.regnum != 0 ) {
        reg = ir.NEWVREGREG(DTYPEPLAIN(type), subtype);
        ir.SETVREGDATATYPE(reg, type, subtype);
    }
    ir.EMITCALLARG(param, value, arg->arg.length, lowering.level, reg);
}

static void lowerhiddenresult(SYMBOLREC *result, bool isinreg) {
    // Without a constructor the memory is cleared first, so the procedure does not start from
    // leftover bytes.
    if( !SYMBHASCTOR(result) ) ASTLOWERNODE(ASTCLEARVAR(result));
    VREGREC *address = ASTLOWERNODE(ASTADDROFVAR(result));
    ir.EMITCALLARG(nullptr, address, 0, lowering.level, isinreg ? ir.NEWVREGREG(DT_ANYPTR, nullptr) : nullptr);
}

static VREGREC *resultreg(const ASTNODEREC *call, const SYMBOLREC *proc) {
    // The node's type decides, not the procedure's: ASTCALLASSTMT may have set it to DT_ANY.
    if( !ast.emitting || DTYPEPLAIN(call->type) == DT_ANY ) return nullptr;
    return ir.NEWVREGREG(proc->proc.realtype, proc->proc.realsubtype);
}

VREGREC *ASTLOADCALL(ASTNODEREC *node) {
    SYMBOLREC    *proc       = node->sym;
    const bool    hashidden  = node->call.result != nullptr;
    const bool    isinreg    = hashidden && SYMBPROCHIDDENRESULTINREG(proc);
    const int64_t oldstacked = lowering.stacked;
    ++lowering.level;

    // The padding is always the caller's to remove, whatever the calling convention.
    int64_t bytestopop = padstack(node, hashidden && !isinreg);
    const ASTNODEREC *lastcall = lastwithcall(node->right);
    for( ASTNODEREC *arg = node->right, *next; arg; arg = next ) {
        next = arg->right;
        // From the last argument with a call onwards nothing is loaded early: in f(a, g(), b) only
        // a is.
        if( arg == lastcall ) lastcall = nullptr;
        const int64_t bytes = stackbytes(arg);
        // Under CDECL the caller removes the arguments; otherwise they are not counted here.
        if( proc->proc.conv == CALLCONV_CDECL ) bytestopop += bytes;
        lowerarg(arg, lastcall != nullptr);
        // Counted after each argument, so that a call inside the next one pads for what is really
        // stacked.
        lowering.stacked += bytes;
        ASTFREENODE(arg);
    }
    node->right = nullptr;

    if( hashidden ) {
        if( !isinreg && !SYMBPROCPOPSHIDDENRESULT(proc) ) bytestopop += env.pointersize;
        if( ast.emitting ) lowerhiddenresult(node->call.result, isinreg);
        if( !isinreg ) lowering.stacked += env.pointersize;
    }

    VREGREC *result = resultreg(node, proc);
    // The pointer comes after the arguments, so a call within it finds them counted as stacked.
    if( node->left ) {
        VREGREC *pointer = ASTLOWERNODE(node->left);
        if( ast.emitting ) ir.EMITCALLPTR(proc, pointer, result, bytestopop, lowering.level);
    } else if( ast.emitting ) {
        ir.EMITCALL(proc, bytestopop, result, lowering.level);
    }
    if( hashidden ) ASTLOWERBIRTH(node->call.result);

    // Restoring the old count covers padding, arguments and result address at once, whoever popped
    // them. It comes before the copy-backs, whose own calls pad by it.
    lowering.stacked = oldstacked;
    ASTFLUSHCALLTEMPS(node);
    --lowering.level;
    return result;
}

VREGREC *ASTLOADCALLCTOR(ASTNODEREC *node) {
    ASTLOWERNODE(node->left);
    // The variable's birth is noted only after the constructor call, and before its value is read.
    // Other instances have no symbol here to note.
    if( node->right->kind == NODE_VAR ) ASTLOWERBIRTH(node->right->sym);
    return ASTLOWERNODE(node->right);
}
