#include "symbols/signature.h"

#include "ast/ast.h"
#include "symbols/overload.h"
#include "symbols/proc.h"

#include <algorithm>

constexpr int INDEXED_CHAIN = 16;  // overloads from which on there is an index

constexpr SIGNATURE SIGNATURE_EMPTY = ~SIGNATURE(0);  // unlike any type, which would mix with its like to 0
constexpr SIGNATURE SIGNATURE_OPEN = 0;  // holds a type that is declared later

static bool isindexed(const SYMBOLREC *head) { return head->proc.overloads >= INDEXED_CHAIN; }

static SIGNATURE withtype(SIGNATURE signature, DTYPE type, const SYMBOLREC *subtype) {
    constexpr uint64_t SPREAD = 0x9E3779B97F4A7C15;  // an odd number whose bits are well mixed
    type = DTYPEPLAIN(type);
    if( type == DT_FIXSTR ) type = DT_STRING;  // no better and no worse for a parameter
    return ((signature ^ type) * SPREAD ^ reinterpret_cast<uintptr_t>(subtype)) * SPREAD;
}

// ---- of procedures

static const SYMBOLREC *firstparam(const SYMBOLREC *proc) {
    const SYMBOLREC *param = proc->proc.params.head;
    return param && (proc->pattrib & PATTR_METHOD) ? param->next : param;
}

static bool hasopentype(const SYMBOLREC *proc) {
    for( const SYMBOLREC *param = firstparam(proc); param; param = param->next )
        if( DTYPEBASE(param->type) == DT_FWDREF ) return true;
    return false;
}

SIGNATURE SYMBSIGNATUREOF(const SYMBOLREC *proc) {
    SIGNATURE signature = SIGNATURE_EMPTY;
    for( const SYMBOLREC *param = firstparam(proc); param; param = param->next )
        signature = withtype(signature, param->type, param->subtype);
    return signature;
}

SIGNATURE SYMBSIGNATUREOFCAST(DTYPE type, const SYMBOLREC *subtype) {
    return DTYPEBASE(type) == DT_FWDREF ? SIGNATURE_OPEN : withtype(SIGNATURE_EMPTY, type, subtype);
}

static bool iscast(const SYMBOLREC *proc) {
    return (proc->pattrib & PATTR_OPERATOR) && proc->proc.ext && proc->proc.ext->op == OP_CAST;
}

// ---- the index

// A call may leave out the last parameters: the procedure stands under each list of types that it takes.
static void addtoindex(OVERLOADINDEX &index, SYMBOLREC *proc) {
    if( iscast(proc) ) {
        index.emplace(SYMBSIGNATUREOFCAST(proc->type, proc->subtype), proc);
        return;
    }
    if( hasopentype(proc) ) {
        index.emplace(SIGNATURE_OPEN, proc);
        return;
    }
    int required = SYMBPARAMCOUNT(proc);
    for( const SYMBOLREC *param = proc->proc.params.tail; required > 0 && param->param.defval; param = param->prev )
        required--;

    SIGNATURE signature = SIGNATURE_EMPTY;
    int       count = 0;
    for( const SYMBOLREC *param = firstparam(proc); param; param = param->next ) {
        if( count++ >= required ) index.emplace(signature, proc);
        signature = withtype(signature, param->type, param->subtype);
    }
    index.emplace(signature, proc);
}

void SYMBADDTOCHAIN(SYMBOLREC *proc, SYMBOLREC *head) {
    proc->proc.maxparams = SYMBPARAMCOUNT(proc);
    proc->proc.nextoverload = nullptr;
    proc->proc.overloads = 1;
    if( !head ) return;
    proc->proc.nextoverload = head->proc.nextoverload;
    head->proc.nextoverload = proc;
    head->proc.maxparams = std::max(head->proc.maxparams, proc->proc.maxparams);

    if( isindexed(head) ) return addtoindex(symbproc.overloads[head], proc);
    if( ++head->proc.overloads < INDEXED_CHAIN ) return;
    OVERLOADINDEX &index = symbproc.overloads[head];
    for( SYMBOLREC *other = head; other; other = other->proc.nextoverload ) addtoindex(index, other);
}

void SYMBFORGETCHAIN(const SYMBOLREC *head) {
    if( isindexed(head) ) symbproc.overloads.erase(head);
}

OVERLOADS::OVERLOADS(SYMBOLREC *head, SIGNATURE signature) {
    if( !isindexed(head) ) {
        inchain = head;
        return;
    }
    const OVERLOADINDEX &index = symbproc.overloads[head];
    std::tie(same, sameend) = index.equal_range(signature);
    std::tie(open, openend) = index.equal_range(SIGNATURE_OPEN);
}

// ---- of arguments

// An argument of another type may fit a parameter as well as one of its own.
static bool fitsothertypes(const CALLARG &arg) {
    if( !arg.expr || DTYPEBASE(arg.expr->type) == DT_FUNCTION ) return true;
    return arg.mode == PARAMMODE_BYVAL && DTYPEROWOF(arg.expr->type).cls != DTCLASS_UDT;
}

bool SYMBSIGNATUREOFARGS(const SYMBOLREC *head, int count, const CALLARG *args, SIGNATURE &signature) {
    if( !isindexed(head) ) return false;
    signature = SIGNATURE_EMPTY;
    for( ; count > 0; count--, args = args->next ) {
        if( fitsothertypes(*args) ) return false;
        signature = withtype(signature, args->expr->type, args->expr->subtype);
    }
    return true;
}
