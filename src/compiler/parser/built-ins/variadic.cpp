// The arguments behind "..." in a procedure's own body.
//
// A list is either a plain pointer to the next argument, which this module moves itself, or a type that
// the C compiler knows, which only its macros can handle.

#include "parser/built-ins/variadic.h"

#include "ast/assign.h"
#include "ast/bop.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/proc.h"
#include "ast/tree.h"
#include "ast/var.h"
#include "core/env.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "parser/declarations/type.h"
#include "parser/expressions/variable.h"
#include "parser/recovery.h"
#include "symbols/proc.h"

static bool ispointerform(VALISTKIND kind) { return kind <= VALIST_POINTER; }

// The parameter before "...", in the body of a CDECL procedure; else null.
static SYMBOLREC *lastnamedparam() {
    const SYMBOLREC *proc = env.place.proc;
    const bool       hasone = !HINMODULECODE() && proc->proc.conv == CALLCONV_CDECL && SYMBPROCISVARIADIC(proc);
    return hasone ? proc->proc.params.tail->prev : nullptr;
}

static ASTNODEREC *addressbehind(SYMBOLREC *param) {
    ASTNODEREC *address = ASTCREATECONV(DT_ANYPTR, nullptr, ASTCREATEADDROF(ASTCREATEVAR(param->param.var)));
    return ASTCREATEBOP(OP_ADD, address, ASTCREATECONSTINT(param->length, DT_UINTEGER), nullptr, BOP_NOUDTCONV);
}

bool HHASVARARGS() { return lastnamedparam() != nullptr; }

ASTNODEREC *CVAFIRSTFUNCTION() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    if( LEXACCEPTTOKEN('(') ) HEXPECTRPAREN();
    if( COREARGSINMEMORY() ) return addressbehind(lastnamedparam());
    ERRPOSTLINE(ERR_UNSUPPORTED_STATEMENT_IN_GCC_MODE, "use CVA_START");
    return ASTCREATECONSTINT(0);
}

// ---- operands

// Null after an error.
static ASTNODEREC *listoperand(bool mayread = false) {
    ASTNODEREC *list = CVARORDEREF();
    ERRMSGNUM error = ERR_NONE;
    if( !list ) error = ERR_EXPECTED_IDENTIFIER;
    else if( !mayread && ASTISREADONLYEXPR(list) ) error = ERR_CANNOT_MODIFY_A_CONSTANT;
    else if( DTYPEBASE(list->type) != DT_ANY && DTYPEBASE(list->type) != DT_STRUCT ) error = ERR_INVALID_DATA_TYPES;
    if( error == ERR_NONE ) return list;
    ERRPOSTTOKEN(error);
    ASTFREETREE(list);
    return nullptr;
}

static void closeparen() {
    if( !LEXACCEPTTOKEN(')') ) ERRPOSTTOKEN(ERR_EXPECTED_RPAREN);
}

// What was read is dropped with the rest of the call.
static bool refuse(ASTNODEREC *list = nullptr) {
    HSKIPTOTOKEN(')', true);
    ASTFREETREE(list);
    return false;
}

// The second operand of CVA_START only repeats what is known.
static void checklastparam(const SYMBOLREC *param) {
    ASTNODEREC *expr = CVARORDEREF(VARORDEREF_WHOLEARRAY | VARORDEREF_CALLS);
    if( !expr ) return ERRPOSTTOKEN(ERR_EXPECTED_EXPRESSION);
    const ASTNODEREC *node = expr->kind == NODE_DEREF || expr->kind == NODE_NIDXARRAY ? expr->left : expr;
    if( !node || node->kind != NODE_VAR || node->sym != param->param.var )
        ERRPOSTLINE(ERR_EXPECTED_IDENTIFIER, param->name);
    ASTFREETREE(expr);
}

// For the C compiler, the nodes that hold a list get its own type.
static void uselisttype(ASTNODEREC *tree) {
    if( !tree ) return;
    uselisttype(tree->left);
    uselisttype(tree->right);
    if( DTYPEALIAS(tree->type) != DT_VALIST ) return;
    const VALISTKIND kind = COREVALISTKIND();
    const bool isparam = tree->kind == NODE_VAR && tree->sym && tree->sym->attrib & ATTR_PARAMBYVAL;
    if( kind == VALIST_X86_64_RECORD && isparam ) return;
    if( kind == VALIST_BUILTIN_POINTER && DTYPEISPTR(tree->type) ) tree->type = DTYPEDROPPTR(tree->type);
    tree->type = (tree->type & ~DT_BASEMASK) | DT_VALIST;
}

static ASTNODEREC *macro(OPCODE op, ASTNODEREC *list, ASTNODEREC *other = nullptr, DTYPE type = DT_ANY,
                         SYMBOLREC *subtype = nullptr) {
    uselisttype(list);
    uselisttype(other);
    return ASTCREATEVAMACRO(op, list, other, type, subtype);
}

// ---- CVA_START, CVA_END and CVA_COPY

// A program may walk through a plain pointer, but gcc and LLVM alone know where they keep the arguments.
static ASTNODEREC *ascompilerslist(ASTNODEREC *pointer) {
    return ASTCREATEDEREF(ASTCREATECONV(DTYPEPTRTO(DT_VALIST), nullptr, ASTCREATEADDROF(pointer)));
}

static bool startlist() {
    SYMBOLREC *param = lastnamedparam();
    LEXADVANCE(LEXOPT_NOSUFFIX);
    HEXPECTLPAREN();
    ASTNODEREC *list = listoperand();
    if( !list ) return refuse();
    HEXPECTCOMMA();
    checklastparam(param);
    closeparen();
    if( ispointerform(COREVALISTKIND()) && COREARGSINMEMORY() ) {
        ASTAPPENDSTMT(ASTCREATEASSIGN(list, addressbehind(param), ASSIGN_DONTCHKPTR));
        return true;
    }
    if( ispointerform(COREVALISTKIND()) ) list = ascompilerslist(list);
    ASTAPPENDSTMT(macro(OP_VASTART, list, ASTCREATEVAR(param->param.var)));
    return true;
}

static bool endlist() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    HEXPECTLPAREN();
    ASTNODEREC *list = listoperand();
    if( !list ) return refuse();
    closeparen();
    if( ispointerform(COREVALISTKIND()) ) ASTFREETREE(list);
    else ASTAPPENDSTMT(macro(OP_VAEND, list));
    return true;
}

static bool copylist() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    HEXPECTLPAREN();
    ASTNODEREC *target = listoperand();
    if( !target ) return refuse();
    HEXPECTCOMMA();
    ASTNODEREC *source = listoperand(true);
    if( !source ) return refuse(target);
    closeparen();
    if( ispointerform(COREVALISTKIND()) ) ASTAPPENDSTMT(ASTCREATEASSIGN(target, source, ASSIGN_DONTCHKPTR));
    else ASTAPPENDSTMT(macro(OP_VACOPY, target, source));
    return true;
}

bool CVALISTSTATEMENT(int token) {
    switch( token ) {
    case KW_CVA_START: return startlist();
    case KW_CVA_END:   return endlist();
    default:           return copylist();
    }
}

// ---- CVA_ARG

// list = list + step, and the value that it pointed to. A SINGLE travels as a DOUBLE.
static ASTNODEREC *nextbypointer(ASTNODEREC *list, TYPESPEC spec) {
    const int64_t slot = env.pointersize;
    const bool    issingle = DTYPEPLAIN(spec.type) == DT_SINGLE;
    if( issingle ) spec.type = DT_DOUBLE;
    const int64_t step = (SYMBCALCLEN(spec.type, spec.subtype) + slot - 1) & ~(slot - 1);
    const auto moved = [&](OPCODE op) {
        ASTNODEREC *address = ASTCREATECONV(DT_ANYPTR, nullptr, ASTCOPYTREE(list), CONV_DONTCHKPTR);
        return ASTCREATEBOP(op, address, ASTCREATECONSTINT(step, DT_UINTEGER), nullptr, BOP_NOUDTCONV);
    };
    ASTNODEREC *before = ASTHASSIDEEFFECTCALL(list) ? ASTSPILLADDRTOTEMP(list) : nullptr;
    ASTNODEREC *value = ASTCREATEDEREF(moved(OP_SUB), spec.type, spec.subtype);
    if( issingle ) value = ASTCREATECONV(DT_SINGLE, nullptr, value);
    ASTNODEREC *source = moved(OP_ADD);
    ASTNODEREC *move = ASTCREATEASSIGN(list, source, ASSIGN_DONTCHKPTR);
    return ASTCREATELINK(ASTCREATELINK(before, move), value, LINK_RIGHT);
}

// Texts come as ZSTRING PTR. Structures may come in registers, and only C compilers find their parts again.
static bool canread(const TYPESPEC &spec) {
    if( SYMBISSTRING(spec.type) ) return false;
    const bool isrecord = COREVALISTKIND() >= VALIST_X86_64_RECORD, isccompiler = env.backendbits & BACKEND_CNAMES;
    return !isrecord || isccompiler || DTYPEPLAIN(spec.type) != DT_STRUCT;
}

ASTNODEREC *CVAARGFUNCTION() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    HEXPECTLPAREN();
    ASTNODEREC *list = listoperand();
    TYPESPEC spec;
    if( list ) {
        HEXPECTCOMMA();
        if( !CTYPESPEC(spec, TYPEOPT_CHECKSTRPTR) ) {
            HPOSTNOTYPE(ERR_EXPECTED_EXPRESSION);
            ASTFREETREE(list);
            list = nullptr;
        } else if( !canread(spec) ) {
            ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
            ASTFREETREE(list);
            list = nullptr;
        }
    }
    if( !list ) {
        refuse();
        return ASTCREATECONSTINT(0);
    }
    closeparen();
    return ispointerform(COREVALISTKIND()) ? nextbypointer(list, spec)
                                           : macro(OP_VAARG, list, nullptr, spec.type, spec.subtype);
}
