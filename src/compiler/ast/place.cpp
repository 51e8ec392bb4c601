// Places in memory beside calls of the program's procedures.
//
// Such a call may resize an array, move what a pointer points to, or lengthen a text. So an operation asks where its
// operands lie behind its last call, as it reads a variable behind it. Only values are taken where they stand:
//     a( i ) + f( )        t = i; the call; a( t ) + its result
// What a procedure of the program returns by reference is not asked for twice. It counts as a value: of a text that is
// only read, a copy waits; of a record, the calls in its target run first. Only where it is written, or passed on by
// reference, it stays a place.

#include "ast/place.h"

#include "ast/build.h"
#include "ast/conv.h"
#include "ast/mem.h"
#include "ast/temp.h"
#include "ast/tree.h"
#include "ast/unwind.h"
#include "ast/var.h"
#include "runtime-calls/string.h"
#include "symbols/member.h"
#include "symbols/struct.h"
#include "symbols/var.h"

#include <algorithm>

// ---- addresses

static bool istemp(const ASTNODEREC *node) {
    return node->kind == NODE_VAR && node->sym && (node->sym->attrib & ATTR_TEMP);
}

static bool isfixedvalue(const ASTNODEREC *node) {
    return node->kind == NODE_CONST || node->kind == NODE_OFFSET || istemp(node);
}

static bool takesvalues(const ASTNODEREC *actions) {
    if( !actions ) return true;
    if( actions->kind == NODE_LINK ) return takesvalues(actions->left) && takesvalues(actions->right);
    return actions->kind == NODE_ASSIGN && istemp(actions->left);
}

// Some values of the operand are taken already. Other actions, such as the step to the next variadic argument, may
// change what the operand reads: it is then a value.
static bool ishalftaken(const ASTNODEREC *node) {
    return node->kind == NODE_LINK && node->link.result == LINK_RIGHT && takesvalues(node->left);
}

// A descriptor's words among the integers of an address. The array that an index is read from is none of its own.
static bool readsdescriptor(const ASTNODEREC *node) {
    switch( node->kind ) {
    case NODE_VAR: case NODE_DEREF: return node->sym && (node->sym->attrib & ATTR_DESCRIPTOR);
    case NODE_CONV:                 return readsdescriptor(node->left);
    case NODE_LINK:                 return ishalftaken(node) && readsdescriptor(node->right);
    case NODE_BOP:                  return readsdescriptor(node->left) || readsdescriptor(node->right);
    case NODE_BOUNDCHK:             return readsdescriptor(node->right);
    default:
        return false;
    }
}

// What is no value: it says where a place is.
static bool tellsplace(const ASTNODEREC *address) { return DTYPEISPTR(address->type) || readsdescriptor(address); }

namespace {
struct ADDRESSPARTS {
    bool words;     // in memory, where a call may change them
    bool values;    // that are still to be taken
    bool returned;  // a procedure of the program says where the place is, and is not asked twice
};
}

static ADDRESSPARTS operator|(ADDRESSPARTS a, ADDRESSPARTS b) {
    return { a.words || b.words, a.values || b.values, a.returned || b.returned };
}

static ADDRESSPARTS partsofplace(const ASTNODEREC *place);

static ADDRESSPARTS partsofaddress(const ASTNODEREC *address) {
    constexpr unsigned ownpointer = ATTR_TEMP | ATTR_PARAMBYREF | ATTR_PARAMBYDESC;  // no program can change it
    if( !address ) return {};
    if( !tellsplace(address) ) return { false, !isfixedvalue(address), false };
    switch( address->kind ) {
    case NODE_CONST: case NODE_OFFSET:                    return {};
    case NODE_VAR:                                        return { !(address->sym->attrib & ownpointer), false, false };
    case NODE_IDX: case NODE_DEREF: case NODE_FIELD:      return ADDRESSPARTS{ true, false, false } | partsofplace(address);
    case NODE_ADDROF:                                     return partsofplace(address->left);
    case NODE_CONV: case NODE_PTRCHK: case NODE_BOUNDCHK: return partsofaddress(address->left);
    case NODE_BOP:  return partsofaddress(address->left) | partsofaddress(address->right);
    case NODE_CALL: return { false, true, !(address->sym->stats & STAT_RTL) };
    case NODE_LINK:
        if( ishalftaken(address) ) return ADDRESSPARTS{ false, true, false } | partsofaddress(address->right);
        break;
    default:
        break;
    }
    return { false, true, false };  // a value
}

static ADDRESSPARTS partsofplace(const ASTNODEREC *place) {
    switch( place->kind ) {
    case NODE_VAR:                  return {};
    case NODE_IDX: case NODE_DEREF: return partsofaddress(place->left);
    case NODE_FIELD:                return partsofplace(place->left);
    case NODE_LINK:
        if( ishalftaken(place) ) return ADDRESSPARTS{ false, true, false } | partsofplace(place->right);
        break;
    case NODE_CONV:
        if( !place->conv.changesvalue ) return partsofplace(place->left);
        break;
    default:
        break;
    }
    return { false, true, false };  // a value
}

bool ASTISFIXEDPLACE(const ASTNODEREC *place) { return !partsofplace(place).values; }

bool ASTISRETURNEDPLACE(const ASTNODEREC *place) { return partsofplace(place).returned; }

// ---- values that may wait until a place is written

static const SYMBOLREC *variableat(const ASTNODEREC *address);

// The variable that holds the place. Null: whoever got its address leads there, and other variables may lie there, too.
static const SYMBOLREC *variableof(const ASTNODEREC *place) {
    switch( place->kind ) {
    case NODE_VAR: case NODE_IDX:
        return place->sym->attrib & (ATTR_PARAMBYREF | ATTR_PARAMBYDESC | ATTR_REF) ? nullptr : place->sym;
    case NODE_FIELD: case NODE_CONV: return variableof(place->left);
    case NODE_DEREF: return place->left ? variableat(place->left) : nullptr;
    default:         return nullptr;
    }
}

static const SYMBOLREC *variableat(const ASTNODEREC *address) {
    switch( address->kind ) {
    case NODE_ADDROF: case NODE_OFFSET: return variableof(address->left);
    case NODE_CONV: case NODE_BOP:      return variableat(address->left);
    default:                            return nullptr;
    }
}

// What the place is a field of, or the place itself
static const ASTNODEREC *recordof(const ASTNODEREC *place) {
    while( place->kind == NODE_FIELD || place->kind == NODE_CONV ) place = place->left;
    return place;
}

namespace {
// The bytes that a place takes in its variable, or in each element of its array
struct SPAN { int64_t begin, end; };
}

// It was found through a pointer to something else, and ends at its first zero.
static bool isanylength(const ASTNODEREC *text) {
    return DTYPEISBUFFER(text->type) && (!text->sym || DTYPEPLAIN(text->sym->type) != DTYPEPLAIN(text->type));
}

static SPAN spanof(const ASTNODEREC *place) {
    const ASTNODEREC *record = recordof(place);
    if( record->kind == NODE_DEREF || isanylength(place) ) return { 0, INT64_MAX };
    const int64_t length = std::max(record->sym->length, int64_t(1));  // of a TYPE with an error, it can be 0
    const int64_t ofs    = (record->kind == NODE_IDX ? record->idx.ofs : record->var.ofs) % length;
    const int64_t begin  = ofs < 0 ? ofs + length : ofs;
    bool isbuffer;
    return { begin, begin + ASTEXPRBYTESIZE(place, isbuffer) };
}

static bool overlap(SPAN a, SPAN b) { return a.begin < b.end && b.begin < a.end; }

static bool isstring(DTYPE type) { return DTYPEPLAIN(type) == DT_STRING; }

// Such a record, or one that has some among its fields
static bool holds(const SYMBOLREC *udt, const SYMBOLREC *inner) {
    if( udt == inner ) return true;
    for( const SYMBOLREC *field = SYMBSTRUCTFIRSTFIELD(udt); field; field = SYMBSTRUCTNEXTFIELD(field) ) {
        if( DTYPEISUDT(field->type) && holds(field->subtype, inner) ) return true;
    }
    return false;
}

// The place is known by a reference, which may lead into the variable that the value reads. An array parameter of
// records lies only in variables that have such records, and no pointer to a record leads into a smaller variable.
// The characters of a string lie outside of it.
static bool mayhold(const SYMBOLREC *var, const ASTNODEREC *value, const ASTNODEREC *place) {
    const ASTNODEREC *record = recordof(place);
    if( record->kind == NODE_IDX && DTYPEISUDT(record->sym->type) ) {
        const SYMBOLREC *element = record->sym->subtype;
        if( !DTYPEISUDT(var->type) || !holds(var->subtype, element) ) return false;
        return var->subtype != element || overlap(spanof(value), spanof(place));
    }
    return (var->attrib & ATTR_DYNAMIC) || isstring(var->type) || isstring(value->type)
           || SYMBGETREALSIZE(var) >= SYMBCALCLEN(place->type, place->subtype);
}

static bool liesapart(const ASTNODEREC *value, const ASTNODEREC *place) {
    const SYMBOLREC *read = variableof(value), *written = variableof(place);
    if( !read ) return false;
    if( !written ) return !mayhold(read, value, place);
    if( read == written ) return !overlap(spanof(value), spanof(place));
    return read->alias.empty() || read->alias != written->alias;  // an EXTERN variable can have two names here
}

// A routine reads what its argument points to: here a variable, the characters of a text, or nothing.
static bool isknownpointer(const ASTNODEREC *pointer) {
    switch( pointer->kind ) {
    case NODE_CONST: return true;
    case NODE_CONV:  return isknownpointer(pointer->left);
    case NODE_LINK:  return pointer->link.result == LINK_RIGHT && isknownpointer(pointer->right);
    case NODE_VAR:   return variableof(pointer) && (isstring(pointer->sym->type) || pointer->sym->stats & STAT_WSTRING);
    default:         return variableat(pointer);
    }
}

static bool isvarwith(const ASTNODEREC *node, unsigned attribs) {
    return node->kind == NODE_VAR && node->sym->attrib & attribs;
}

// Only what is listed does: constants, variables that are known to lie elsewhere, and routines of the runtime library
// that are given nothing else.
bool ASTISAPART(const ASTNODEREC *value, const ASTNODEREC *place) {
    if( !value || isvarwith(value, ATTR_LITERAL | ATTR_DESCRIPTOR) ) return true;
    switch( value->kind ) {
    case NODE_CONST: case NODE_BEGINLIFE:
        return true;
    case NODE_VAR: case NODE_IDX: case NODE_FIELD: case NODE_DEREF:
        return liesapart(value, place) && ASTISAPART(recordof(value)->left, place);
    case NODE_CALL:
        if( !(value->sym->stats & STAT_RTL) ) return false;
        break;
    case NODE_ARG:
        if( DTYPEISPTR(value->left->type) && !isknownpointer(value->left) ) return false;
        break;
    case NODE_ADDROF: case NODE_OFFSET:
        if( isstring(place->type) || !isvarwith(value->left, ATTR_DESCRIPTOR) ) break;
        return variableof(place) && variableof(place) != value->left->sym->var.array;  // GET fills it, PUT reads it
    case NODE_BOP: case NODE_UOP: case NODE_CONV: case NODE_IIF: case NODE_LINK: case NODE_ASSIGN: case NODE_BOUNDCHK:
    case NODE_PTRCHK:
        break;
    default:
        return false;
    }
    return ASTISAPART(value->left, place) && ASTISAPART(value->right, place);
}

// ---- what a procedure returned

// The program's destructors undo what its constructors did, and no generated one does that.
static bool isdestroyedbyprogram(const SYMBOLREC *udt) {
    const SYMBOLREC *dtor = SYMBSTRUCTDTOR(udt);
    if( !dtor ) return false;
    if( !(dtor->attrib & ATTR_GENERATED) ) return true;
    for( const SYMBOLREC *field = SYMBSTRUCTFIRSTFIELD(udt); field; field = SYMBSTRUCTNEXTFIELD(field) ) {
        if( DTYPEISUDT(field->type) && isdestroyedbyprogram(field->subtype) ) return true;
    }
    return false;
}

// A frame has no room for records of some MB.
static bool fitsframe(const SYMBOLREC *udt) {
    constexpr int64_t MOST_BYTES = 65536;
    return udt->length <= MOST_BYTES;
}

// To a block that is freed behind the statement, with the object that is constructed there.
static SYMBOLREC *addblockpointer(SYMBOLREC *udt, bool isconstructed) {
    SYMBOLREC *pointer = isconstructed ? SYMBADDTEMPVAR(DTYPEPTRTO(DT_STRUCT), udt) : SYMBADDTEMPVAR(DT_ANYPTR);
    pointer->attrib |= ATTR_OWNSBLOCK;
    return pointer;
}

// What owns memory is copied by the constructor that the type has for it, and destroyed behind the statement. Of other
// types the bytes wait, and of those whose destructor would count: the record may move meanwhile, what it owns stays.
static ASTNODEREC *copyrecord(ASTNODEREC *record) {
    SYMBOLREC  *udt = record->subtype;
    const bool  isconstructed = udt->udt.options & UDTOPT_HASCTORFIELD && !isdestroyedbyprogram(udt);
    SYMBOLREC  *ctor = isconstructed ? SYMBUDTEXT(udt)->copyctorconst : nullptr;
    const bool  isinframe = fitsframe(udt), isdestroyed = ctor || !isinframe;
    SYMBOLREC  *temp = isinframe ? SYMBADDTEMPVAR(DT_STRUCT, udt) : addblockpointer(udt, ctor);
    if( isdestroyed ) ASTTRACKTEMP(temp);

    const auto place = [=] {
        return isinframe ? ASTCREATEVAR(temp) : ASTCREATEDEREF(ASTCREATEVAR(temp), DT_STRUCT, udt);
    };
    ASTNODEREC *before = isinframe ? nullptr : ASTALLOCATEBLOCK(temp, udt->length);
    ASTNODEREC *copy = ctor ? ASTCALLWITHARGS(ctor, place(), record)
                            : ASTCREATEMEM(OP_MEMMOVE, place(), ASTSTRIPNOOPCONV(record), udt->length);
    copy = ASTCREATELINK(before, copy);
    if( isdestroyed ) copy = ASTCREATELINK(copy, ASTBEGINLIFE(temp));
    return ASTCREATELINK(copy, place(), LINK_RIGHT);
}

ASTNODEREC *ASTKEEPRETURNED(ASTNODEREC *operand, const ASTNODEREC *later) {
    const bool istext = SYMBISSTRING(operand->type);
    if( (!istext && !DTYPEISUDT(operand->type)) || !ASTISRETURNEDPLACE(operand) || !ASTCALLSPROGRAM(later) )
        return operand;
    return istext ? RTLCALLSTRCOPY(operand) : copyrecord(operand);
}

ASTNODEREC *ASTCALLTARGETFIRST(ASTNODEREC *&target, ASTNODEREC *&source) {
    if( !ASTISRETURNEDPLACE(source) || !ASTCALLSPROGRAM(target) ) return nullptr;
    if( ASTISRETURNEDPLACE(target) ) {  // the source's call may move the target, too
        source = copyrecord(source);
        return nullptr;
    }
    return ASTFIXPLACE(target);
}

static bool indexes(const ASTNODEREC *tree) {
    for( ; tree; tree = tree->right ) {
        const bool iselement = tree->kind == NODE_IDX || tree->kind == NODE_DEREF || tree->kind == NODE_FIELD;
        if( (iselement && !ASTISFIXEDPLACE(tree)) || indexes(tree->left) ) return true;
    }
    return false;
}

OPERANDEFFECTS ASTEFFECTSOF(const ASTNODEREC *operand) {
    return { ASTHASSIDEEFFECTCALL(operand), ASTCALLSPROGRAM(operand), indexes(operand) };
}

OPERANDEFFECTS operator|(OPERANDEFFECTS a, OPERANDEFFECTS b) {
    return { a.acts || b.acts, a.calls || b.calls, a.indexes || b.indexes };
}

bool ASTORDERSHOWS(OPERANDEFFECTS a, OPERANDEFFECTS b) {
    return (a.acts && b.acts) || (a.indexes && b.calls) || (a.calls && b.indexes);
}

// The left one may hold thousands of texts that are joined already.
bool ASTORDERSHOWS(const ASTNODEREC *left, const ASTNODEREC *right) {
    const OPERANDEFFECTS rights = ASTEFFECTSOF(right);
    return rights.any() && ASTORDERSHOWS(ASTEFFECTSOF(left), rights);
}

// ---- descriptors that an argument gets for the call: they wait with the place that they describe

// A text of fixed length, as a string
static ASTNODEREC *bufferof(const ASTNODEREC *call) { return call->call.lastarg; }

// An array of fixed size in a record
static bool fillsdescriptor(const ASTNODEREC *expr) {
    if( expr->kind != NODE_LINK || expr->right->kind != NODE_ADDROF ) return false;
    const ASTNODEREC *filled = expr->right->left;
    return filled->kind == NODE_VAR && filled->sym && (filled->sym->attrib & ATTR_DESCRIPTOR);
}

// ---- taking the values

static ASTNODEREC *takevalue(ASTNODEREC *&slot) { return isfixedvalue(slot) ? nullptr : ASTSPILLTOTEMP(slot); }

static ASTNODEREC *takeactions(ASTNODEREC *&slot) {
    ASTNODEREC *link = slot, *actions = link->left;
    slot = link->right;
    ASTFREENODE(link);
    return actions;
}

static ASTNODEREC *fixaddress(ASTNODEREC *&address) {
    if( !address ) return nullptr;
    if( !tellsplace(address) ) return takevalue(address);
    if( ishalftaken(address) ) {
        ASTNODEREC *actions = takeactions(address);
        return ASTCREATELINK(actions, fixaddress(address));
    }
    switch( address->kind ) {
    case NODE_VAR: case NODE_IDX: case NODE_DEREF: case NODE_FIELD: return ASTFIXPLACE(address);
    case NODE_ADDROF:                                               return ASTFIXPLACE(address->left);
    case NODE_CONV: case NODE_PTRCHK: case NODE_BOUNDCHK:           return fixaddress(address->left);
    case NODE_BOP: {
        ASTNODEREC *before = fixaddress(address->left);
        return ASTCREATELINK(before, fixaddress(address->right));
    }
    default: return takevalue(address);
    }
}

ASTNODEREC *ASTFIXPLACE(ASTNODEREC *&place) {
    if( ishalftaken(place) ) {
        ASTNODEREC *actions = takeactions(place);
        return ASTCREATELINK(actions, ASTFIXPLACE(place));
    }
    switch( place->kind ) {
    case NODE_VAR:                   return nullptr;
    case NODE_IDX: case NODE_DEREF:  return fixaddress(place->left);
    case NODE_FIELD: case NODE_CONV: return ASTFIXPLACE(place->left);
    default: return ASTSPILLADDRTOTEMP(place);
    }
}

ASTNODEREC *ASTREUSEPLACE(ASTNODEREC *&place, const ASTNODEREC *between) {
    const ADDRESSPARTS parts = partsofplace(place);
    if( parts.words && ASTCALLSPROGRAM(between) ) return ASTFIXPLACE(place);
    // Its own calls may move it, too: the address is taken behind them.
    ASTNODEREC *values = parts.words && ASTCALLSPROGRAM(place) ? ASTFIXPLACE(place) : nullptr;
    return ASTCREATELINK(values, parts.words || parts.values ? ASTSPILLADDRTOTEMP(place) : nullptr);
}

// Those that are stored
static ASTNODEREC *fixaddresses(ASTNODEREC *&stored) {
    if( stored->kind == NODE_ASSIGN ) return fixaddresses(stored->right);
    if( stored->kind != NODE_LINK ) return DTYPEISPTR(stored->type) ? fixaddress(stored) : nullptr;
    ASTNODEREC *before = fixaddresses(stored->left);
    return ASTCREATELINK(before, fixaddresses(stored->right));
}

ASTNODEREC *ASTFIXARG(ASTNODEREC *arg) {
    ASTNODEREC *&expr = arg->left;
    if( arg->arg.isplace ) return fixaddress(expr);
    if( RTLISTEMPDESC(expr) ) return ASTFIXARG(bufferof(expr));
    if( fillsdescriptor(expr) ) return fixaddresses(expr->left);
    if( expr->kind == NODE_LINK && expr->link.result == LINK_RIGHT ) {
        ASTNODEREC *actions = takeactions(expr);
        return ASTCREATELINK(actions, ASTFIXARG(arg));
    }
    if( SYMBISSTRING(expr->type) ) {
        if( expr->kind != NODE_CALL ) return ASTFIXPLACE(expr);
        ASTSETNODETYPE(expr, DTYPEADDPTR(expr->type));  // a text that a call returns is an address already
        arg->arg.mode = PARAMMODE_BYVAL;
    }
    if( !DTYPEISUDT(expr->type) || istemp(expr) ) return takevalue(expr);
    SYMBOLREC  *temp  = SYMBADDTEMPVAR(DTYPEPLAIN(expr->type), expr->subtype);
    ASTNODEREC *store = ASTASSIGNSYMEXPR(temp, expr, ASSIGN_DONTCHKOPOVL | ASSIGN_ISINIT);
    expr = ASTCREATEVAR(temp);
    return store;
}

// ---- procedures that change no variable but their own

static bool isown(const SYMBOLREC *var) { return var && ASTSYMISLOCALNONSTATIC(var); }

// What is to be written there is given as the place itself, or by its address.
static bool isownblock(const ASTNODEREC *block) {
    return isown(DTYPEISPTR(block->type) ? variableat(block) : variableof(block));
}

// A routine of the runtime library may change all that it isn't given as constant.
static bool changesargument(const ASTNODEREC *arg) {
    const ASTNODEREC *expr = arg->left;
    const SYMBOLREC  *param = arg->sym;
    const bool isreference = param->param.mode == PARAMMODE_BYREF || param->param.mode == PARAMMODE_BYDESC;
    if( expr->kind == NODE_CONST || (!isreference && !DTYPEISPTR(expr->type)) ) return false;
    if( DTYPEISCONST(isreference ? param->type : DTYPEDROPPTR(param->type)) ) return false;
    return !isownblock(expr);
}

static bool iswriter(const ASTNODEREC *call) {
    const bool isknown = !call->left;  // no pointer leads to it
    return !isknown || !((call->sym->stats & STAT_RTL) || (call->sym->pattrib & PATTR_ONLYREADS));
}

static bool changesothers(const ASTNODEREC *call) {
    if( iswriter(call) ) return true;
    if( !(call->sym->stats & STAT_RTL) ) return false;
    for( const ASTNODEREC *arg = call->right; arg; arg = arg->right ) {
        if( changesargument(arg) ) return true;
    }
    return false;
}

// Only what is listed reads alone.
static bool onlyreads(const ASTNODEREC *tree) {
    for( ; tree; tree = tree->right ) {
        switch( tree->kind ) {
        case NODE_NOP: case NODE_CONST: case NODE_VAR: case NODE_IDX: case NODE_FIELD: case NODE_DEREF: case NODE_CONV:
        case NODE_ADDROF: case NODE_OFFSET: case NODE_LINK: case NODE_IIF: case NODE_LOAD: case NODE_ARG: case NODE_LIT:
        case NODE_BOUNDCHK: case NODE_PTRCHK: case NODE_LABEL: case NODE_BRANCH: case NODE_JMPTB: case NODE_DECL:
        case NODE_SCOPEBEGIN: case NODE_SCOPEEND: case NODE_DBG:
            break;
        case NODE_BEGINLIFE: case NODE_ENDLIFE:
            if( DTYPEISUDT(tree->sym->type) ) return false;  // by a destructor
            break;
        case NODE_ASSIGN:
            if( !isown(variableof(tree->left)) ) return false;
            break;
        case NODE_MEM:
            if( !isownblock(tree->left) ) return false;
            break;
        case NODE_BOP: case NODE_UOP:
            if( !(tree->op.options & BOP_ALLOCRES) && !tree->op.label && !isown(variableof(tree->left)) ) return false;
            break;
        case NODE_CALL:
            if( changesothers(tree) ) return false;
            break;
        default:
            return false;
        }
        if( !onlyreads(tree->left) ) return false;
    }
    return true;
}

void ASTNOTEREADER(const ASTNODEREC *proc) {
    proc->sym->pattrib |= PATTR_ONLYREADS;  // it may call itself
    for( const ASTNODEREC *stmt = proc->left; stmt; stmt = stmt->next ) {
        if( onlyreads(stmt) ) continue;
        proc->sym->pattrib &= uint16_t(~PATTR_ONLYREADS);
        return;
    }
}

bool ASTCALLSWRITER(const ASTNODEREC *tree) {
    for( ; tree; tree = tree->right ) {
        if( (tree->kind == NODE_CALL && iswriter(tree)) || ASTCALLSWRITER(tree->left) ) return true;
    }
    return false;
}

// ---- a finished statement

static bool moves(const ASTNODEREC *place) { return partsofplace(place).words; }

static bool addressesmove(const ASTNODEREC *stored) {
    if( stored->kind == NODE_ASSIGN ) return addressesmove(stored->right);
    if( stored->kind != NODE_LINK ) return DTYPEISPTR(stored->type) && partsofaddress(stored).words;
    return addressesmove(stored->left) || addressesmove(stored->right);
}

static bool argmoves(const ASTNODEREC *arg) {
    if( arg->arg.isplace ) return partsofaddress(arg->left).words;
    if( RTLISTEMPDESC(arg->left) ) return argmoves(bufferof(arg->left));
    if( fillsdescriptor(arg->left) ) return addressesmove(arg->left->left);
    return SYMBISSTRING(arg->left->type) && arg->left->kind != NODE_CALL && moves(arg->left);
}

// An address, or a block that is small enough to be moved as a value
static ASTNODEREC *fixblock(ASTNODEREC *&block) {
    return DTYPEISPTR(block->type) ? fixaddress(block) : ASTFIXPLACE(block);
}

static bool blockmoves(const ASTNODEREC *block) {
    return DTYPEISPTR(block->type) ? partsofaddress(block).words : moves(block);
}

static void putbefore(ASTNODEREC *before, ASTNODEREC *&slot) { slot = ASTCREATELINK(before, slot, LINK_RIGHT); }

static bool askplaceslate(ASTNODEREC *&slot, bool isaddress = false);

// Behind the last argument that calls a procedure: what is evaluated up to it waits in temporaries.
static bool askarguments(ASTNODEREC *&slot) {
    ASTNODEREC *call = slot, *last = nullptr;
    for( ASTNODEREC *arg = call->right; arg; arg = arg->right ) {
        if( askplaceslate(arg->left) ) last = arg;
    }
    const bool pointercalls = askplaceslate(call->left);
    bool ismoving = false;
    for( const ASTNODEREC *arg = call->right; last && arg != last; arg = arg->right )
        ismoving = ismoving || argmoves(arg);
    if( ismoving ) {
        ASTNODEREC *before = nullptr;
        for( ASTNODEREC *arg = call->right; arg != last->right; arg = arg->right )
            before = ASTCREATELINK(before, ASTFIXARG(arg));
        putbefore(before, slot);
    }
    return last || pointercalls || !(call->sym->stats & STAT_RTL);
}

static bool holdsaddress(const ASTNODEREC *node, bool isaddress) {
    switch( node->kind ) {
    case NODE_IDX: case NODE_DEREF: return true;
    case NODE_BOP: return isaddress || node->left->kind == NODE_PTRCHK;  // only addresses begin with a check
    case NODE_CONV: case NODE_LINK: case NODE_PTRCHK: case NODE_BOUNDCHK: return isaddress;
    default: return false;
    }
}

// True when the tree calls a procedure of the program.
static bool askplaceslate(ASTNODEREC *&slot, bool isaddress) {
    ASTNODEREC *node = slot;
    if( !node || node->kind == NODE_VAR || node->kind == NODE_CONST ) return false;
    if( node->kind == NODE_CALL ) return askarguments(slot);

    isaddress = holdsaddress(node, isaddress);
    const bool leftaddress = isaddress && node->left && tellsplace(node->left);
    const bool rightaddress = isaddress && node->right && tellsplace(node->right);
    const bool leftcalls = askplaceslate(node->left, leftaddress), rightcalls = askplaceslate(node->right, rightaddress);
    switch( node->kind ) {
    case NODE_BOP:
        if( !rightcalls || node->left->kind == NODE_VAR ) break;
        if( !leftaddress && ASTISRETURNEDPLACE(node->left) ) {
            putbefore(takevalue(node->left), slot);
            break;
        }
        if( leftaddress ? !partsofaddress(node->left).words : !moves(node->left) ) break;
        node->op.options |= BOP_RIGHTFIRST;
        putbefore(leftaddress ? fixaddress(node->left) : ASTFIXPLACE(node->left), slot);
        break;
    case NODE_ASSIGN:  // the source is the first operand
        if( leftcalls && ASTISRETURNEDPLACE(node->right) ) putbefore(takevalue(node->right), slot);
        if( !leftcalls || !moves(node->right) ) break;
        putbefore(ASTFIXPLACE(node->left), slot);
        putbefore(ASTFIXPLACE(node->right), slot);
        break;
    case NODE_MEM:
        if( !leftcalls || !blockmoves(node->right) ) break;
        putbefore(fixblock(node->left), slot);
        putbefore(fixblock(node->right), slot);
        break;
    default:
        break;
    }
    return leftcalls || rightcalls;
}

ASTNODEREC *ASTASKPLACESLATE(ASTNODEREC *tree) {
    askplaceslate(tree);
    return tree;
}
