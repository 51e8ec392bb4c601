// THREADCALL: a call of a SUB in a thread of its own. The runtime library builds the call, so it is told
// the type of every argument, and where each one lies.

#include "parser/built-ins/thread.h"

#include <algorithm>

#include "ast/assign.h"
#include "ast/build.h"
#include "ast/call.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/mem.h"
#include "ast/temp.h"
#include "ast/var.h"
#include "core/env.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "parser/expressions/call.h"
#include "parser/qualified-name.h"
#include "runtime-calls/rtl.h"
#include "symbols/lookup.h"
#include "symbols/member.h"
#include "symbols/struct.h"
#include "symbols/var.h"

namespace {
// The runtime library's numbers for types
enum THREADTYPE : int {
    THREADTYPE_NONE = -1, THREADTYPE_STRUCT = 12, THREADTYPE_POINTER = 13, THREADTYPE_BLOCK = 14, THREADTYPE_STRING = 15
};
enum THREADCONV : int { THREADCONV_STDCALL, THREADCONV_CDECL };
}

static int scalartype(DTYPE type) {
    DTSIZECLASS size = DTYPEROWOF(type).sizeclass;
    return size > SIZECLASS_BOOLEAN ? size + 1 : int(THREADTYPE_NONE);
}

static int typeofvalue(const SYMBOLREC *sym);

static int structtype(const SYMBOLREC *udt) {
    if( udt->udt.options & UDTOPT_ISUNION || !SYMBSTRUCTPLAINCOPY(udt) ) return THREADTYPE_NONE;
    const SYMBOLREC *first = SYMBSTRUCTFIRSTFIELD(udt);
    if( !first ) return THREADTYPE_NONE;
    return SYMBSTRUCTNEXTFIELD(first) ? int(THREADTYPE_STRUCT) : typeofvalue(first);
}

static int typeofvalue(const SYMBOLREC *sym) {
    const bool isfield = sym->kind == SYMB_FIELD;
    const int  indirect = isfield ? THREADTYPE_NONE : THREADTYPE_POINTER;
    if( isfield ? sym->var.dimensions != 0 : sym->param.mode == PARAMMODE_BYDESC ) return indirect;
    if( isfield && sym->var.bits ) return THREADTYPE_NONE;
    if( DTYPEISPTR(sym->type) ) return THREADTYPE_POINTER;
    switch( DTYPEPLAIN(sym->type) ) {
    case DT_STRING: return indirect;
    case DT_ZSTRING: case DT_WSTRING:
        return isfield ? int(THREADTYPE_NONE) : scalartype(sym->type);  // a field is an array
    case DT_STRUCT: return structtype(sym->subtype);
    default:        return scalartype(sym->type);
    }
}

static int typeofparam(const SYMBOLREC *param) {
    if( param->param.mode == PARAMMODE_VARARG ) return THREADTYPE_NONE;
    int type = typeofvalue(param);
    return type != THREADTYPE_NONE && param->param.mode != PARAMMODE_BYVAL ? int(THREADTYPE_POINTER) : type;
}

static bool addnumber(ASTNODEREC *call, int64_t number) { return RTLADDARG(call, ASTCREATECONSTINT(number)); }

// A structure is followed by the types of its fields.
static bool addtype(ASTNODEREC *call, int type, const SYMBOLREC *subtype) {
    if( type == THREADTYPE_NONE ) {
        ERRPOSTTOKEN(ERR_UNSUPPORTED_FUNCTION);
        return false;
    }
    if( !addnumber(call, type) ) return false;
    if( type != THREADTYPE_STRUCT ) return true;
    int fields = 0;
    for( const SYMBOLREC *field = SYMBSTRUCTFIRSTFIELD(subtype); field; field = SYMBSTRUCTNEXTFIELD(field) ) fields++;
    addnumber(call, fields);
    for( const SYMBOLREC *field = SYMBSTRUCTFIRSTFIELD(subtype); field; field = SYMBSTRUCTNEXTFIELD(field) )
        if( !addtype(call, typeofvalue(field), field->subtype) ) return false;
    return true;
}

// What lies nowhere is copied to a variable, by the statement that is returned.
static ASTNODEREC *makevariable(ASTNODEREC *&expr) {
    if( expr->kind == NODE_VAR ) return nullptr;
    SYMBOLREC  *temp = SYMBADDTEMPVAR(expr->type, expr->subtype);
    ASTNODEREC *copy = ASTCREATEASSIGN(ASTCREATEVAR(temp), expr, ASSIGN_DONTCHKPTR | ASSIGN_ISINIT);
    expr = ASTCREATEVAR(temp);
    return copy;
}

static ASTNODEREC *takeaddress(ASTNODEREC *&expr) {
    ASTNODEREC *copy = makevariable(expr);
    expr = ASTCREATEADDROF(expr);
    return copy;
}

// What the argument is, behind statements that prepare it and the conversions to the parameter's type
static ASTNODEREC *bareargument(ASTNODEREC *expr) {
    ASTNODEREC *inner = ASTPEELRELABELCONV(ASTLINKVALUENODE(expr));
    if( inner && inner->kind == NODE_IIF ) inner = inner->left;
    if( inner && inner->kind == NODE_CALLCTOR ) inner = inner->right;  // the object behind its constructor's call
    const ASTNODEREC *pointer = inner && inner->kind == NODE_DEREF ? inner->left : nullptr;
    if( pointer && pointer->kind == NODE_VAR && pointer->sym->stats & STAT_WSTRING ) inner = inner->left;
    return inner == expr ? expr : bareargument(inner);
}

// An array in a record gets a descriptor for the call alone.
static bool isforcall(const SYMBOLREC *var) {
    if( var->attrib & ATTR_DESCRIPTOR ) return var->var.array->kind == SYMB_FIELD;
    return var->attrib & ATTR_TEMP;
}

// The variable of a value that was made for the call, or null for the program's own ones
static SYMBOLREC *madevalue(ASTNODEREC *expr) {
    ASTNODEREC *value = bareargument(expr);
    if( value && value->kind == NODE_ADDROF ) value = bareargument(value->left);
    if( value && value->kind == NODE_CALL ) return value->call.result;  // whose address the call yields
    return value && value->kind == NODE_VAR && isforcall(value->sym) ? value->sym : nullptr;
}

// The value moves to a block, with the text that it owns.
static SYMBOLREC *movetoblock(SYMBOLREC *made, ASTNODEREC *&before) {
    const int64_t bytes = SYMBCALCLEN(made->type, made->subtype);
    SYMBOLREC    *block = SYMBADDTEMPVAR(DTYPEPTRTO(made->type), made->subtype);
    before = ASTCREATELINK(before, ASTALLOCATEBLOCK(block, bytes));
    before = ASTCREATELINK(before, ASTCREATEMEM(OP_MEMMOVE, ASTDEREFPTRVAR(block), ASTCREATEVAR(made), bytes));
    return block;
}

// The thread reads what it was given by reference when this statement and its temporaries are long gone: such a value
// gets a block of its own, which the runtime library frees when the SUB has ended.
static void giveaway(ASTNODEREC *call, const SYMBOLREC *param, ASTNODEREC *&expr, ASTNODEREC *&before) {
    SYMBOLREC *made = madevalue(expr);
    if( !made ) return;
    const bool isstring = DTYPEPLAIN(made->type) == DT_STRING;
    const DTYPE type = DTYPEPLAIN(param->type);
    // A ZSTRING is the text that the string owns, which stays where it is.
    const bool isreference = type == DT_STRING || (param->param.mode != PARAMMODE_BYVAL && type != DT_ZSTRING);
    const bool isblock = made->stats & STAT_WSTRING;  // already
    // *iif(k, @a, @b): what was made is the address of the program's own variable.
    if( isreference && !isblock && bareargument(expr)->kind == NODE_VAR ) return;
    // Of a record, the thread gets the numbers: the statement that made it destroys it.
    if( !DTYPEISUDT(made->type) ) ASTUNTRACKTEMP(made);
    if( !isreference && !isstring && !isblock ) return;

    before = ASTCREATELINK(before, makevariable(expr));
    SYMBOLREC *block = isblock ? made : movetoblock(made, before);
    if( isreference ) expr = ASTCREATEVAR(block);
    addnumber(call, isstring ? THREADTYPE_STRING : THREADTYPE_BLOCK);
    RTLADDARG(call, ASTCREATEVAR(block));
}

static bool isstdcall(CALLCONV conv) { return conv == CALLCONV_STDCALL || conv == CALLCONV_STDCALLMS; }

namespace {
// The parsed call's arguments, detached from it
struct THREADARG {
    ASTNODEREC *expr;
    PARAMMODE   mode;
};
}
static std::vector<THREADARG> takearguments(ASTNODEREC *call) {
    std::vector<THREADARG> args;
    for( ASTNODEREC *arg = call->right; arg; arg = arg->right ) {
        args.push_back({ arg->left, arg->arg.mode });
        arg->left = nullptr;
    }
    ASTFREETREE(call);
    std::reverse(args.begin(), args.end());  // the last one came first
    return args;
}

static ASTNODEREC *threadcall(SYMBOLREC *sub, ASTNODEREC *subcall) {
    std::vector<THREADARG> args = takearguments(subcall);
    const CALLCONV conv = sub->proc.conv == CALLCONV_NONE ? CALLCONV(env.defaultconv) : sub->proc.conv;
    const bool isforwin32 = (env.targetbits & TARGET_WINDOWSCRT) && isstdcall(conv);
    if( conv != CALLCONV_CDECL && !isforwin32 ) {
        ERRPOSTTOKEN(ERR_UNSUPPORTED_FUNCTION);
        return nullptr;
    }
    ASTNODEREC *call = ASTCREATECALL(RTLPROC("zq_ThreadCall"));
    if( !RTLADDARG(call, ASTCREATEADDROF(ASTCREATEVAR(sub))) ) return nullptr;
    addnumber(call, conv == CALLCONV_CDECL ? THREADCONV_CDECL : THREADCONV_STDCALL);
    addnumber(call, 0);
    addnumber(call, int64_t(args.size()));

    ASTNODEREC *copies = nullptr;
    const SYMBOLREC *param = sub->proc.params.head;
    for( THREADARG &arg : args ) {
        const bool isreference = DTYPEPLAIN(arg.expr->type) == DT_ANY && param->param.mode == PARAMMODE_BYREF
                                 && arg.mode != PARAMMODE_BYVAL;
        giveaway(call, param, arg.expr, copies);
        if( !addtype(call, typeofparam(param), param->subtype) ) return nullptr;
        copies = ASTCREATELINK(copies, takeaddress(arg.expr));
        if( isreference ) copies = ASTCREATELINK(copies, takeaddress(arg.expr));
        if( !RTLADDARG(call, arg.expr) ) return nullptr;
        param = param->next;
    }
    return ASTCREATELINK(copies, call, LINK_RIGHT);
}

static ASTNODEREC *refuse(ERRMSGNUM error) {
    ERRPOSTTOKEN(error);
    return nullptr;
}

ASTNODEREC *CTHREADCALL() {
    if( !CORELANGHAS(LANG_RTL) ) return refuse(ERR_UNSUPPORTED_FUNCTION);  // the dialect has no threads
    LEXADVANCE(LEXOPT_NOSUFFIX);
    SYMBOLREC *parent;
    SYMBOLREC *sub = SYMBFINDBYCLASS(CNAMELOOKUP(parent, NAMEOPT_DEFAULT | NAMEOPT_UDT), SYMB_PROC);
    if( !sub || sub->type != DT_ANY ) return refuse(ERR_EXPECTED_SUB);
    LEXADVANCE();
    const bool hasparens = LEXACCEPTTOKEN('(');
    if( !hasparens && sub->proc.paramcount ) return refuse(ERR_EXPECTED_LPAREN);
    CALLARGLIST args{};
    ASTNODEREC *call = CCALLWITHARGS(nullptr, sub, nullptr, args, CALLOPT_FORTHREAD);
    if( hasparens && !LEXACCEPTTOKEN(')') ) return refuse(ERR_EXPECTED_RPAREN);
    return call ? threadcall(call->sym, call) : nullptr;
}
