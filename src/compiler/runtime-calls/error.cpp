// Calls for error handling, GOSUB, DATA and profiling.

#include "runtime-calls/error.h"

#include "ast/assign.h"
#include "ast/bop.h"
#include "ast/branch.h"
#include "ast/build.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/data.h"
#include "ast/proc.h"
#include "ast/tree.h"
#include "ast/unwind.h"
#include "ast/var.h"
#include "lexer/lex.h"
#include "symbols/label.h"
#include "symbols/proc.h"
#include "symbols/var.h"

// ---- errors

static SYMBOLREC *newlabel() { return SYMBNEWLABEL({}, SYMBOPT_DECLARE); }

// What the runtime library is told where no label serves.
static ASTNODEREC *labeladdr(SYMBOLREC *label) {
    // The 0 is unsigned like an address, and tells the library that there is no place to resume
    // at.
    return label ? ASTCREATEADDROF(ASTCREATEVAR(label)) : ASTCREATECONSTINT(0, DT_UINTEGER);
}

static ASTNODEREC *RTLCALLERRORTHROWAT(SYMBOLREC *resume, SYMBOLREC *resumenext) {
    // Without the option no address behind the statement is handed out; RTLADDERRORCHECK has then
    // made no resume label either, so both arguments are 0.
    if( !COREOPTIONGET(OPT_RESUME) ) resumenext = nullptr;
    return RTLCALL("zq_ErrorThrowAt",
                   { LEXLINE(), ASTCREATESTRLIT(env.file.path), labeladdr(resume), labeladdr(resumenext) });
}

// resume:
//   if routine(...) = 0 goto next
//   goto *zq_ErrorThrowAt(line, module, resume, next)
// next:
ASTNODEREC *RTLADDERRORCHECK(ASTNODEREC *call) {
    // The two options work independently. With OPT_RESUME alone the result is the label and the
    // bare call, with OPT_ERROR_CHECK alone the test and the throw without a resume label, and
    // with neither just the call.
    ASTNODEREC *tree = nullptr;
    SYMBOLREC  *resume = nullptr;
    if( COREOPTIONGET(OPT_RESUME) ) {
        // The label stands before the call, so that RESUME runs the routine again with its
        // arguments evaluated anew.
        resume = newlabel();
        tree = ASTCREATELABEL(resume);
    }
    if( !COREOPTIONGET(OPT_ERROR_CHECK) ) return ASTCREATELINK(tree, call);

    // If a label already waits behind the statement, RESUME NEXT goes there; success still goes on
    // at next, directly after the check.
    SYMBOLREC *next = newlabel(), *behind = ASTLABELBEHIND();
    // Routines report success as 0, so the branch skips the throw; any other result falls through
    // to it.
    tree = ASTCREATELINK(tree, ASTCREATEBOP(OP_EQ, call, ASTCREATECONSTINT(0), next, BOP_NONE));
    tree = ASTCREATELINK(tree,
                         ASTCREATEBRANCH(OP_JUMPPTR, nullptr, RTLCALLERRORTHROWAT(resume, behind ? behind : next)));
    return ASTCREATELINK(tree, ASTCREATELABEL(next));
}

ASTNODEREC *RTLTHROWCHECKED(const ASTNODEREC *check, SYMBOLREC *resume, SYMBOLREC *resumenext) {
    // The number follows from the kind of check: a pointer check means a null pointer, other kinds
    // an index out of bounds. Line and file come from the node, because the lexer may have moved
    // on since the check was made.
    const int number = check->kind == NODE_PTRCHK ? RTERROR_NULL_POINTER : RTERROR_OUT_OF_BOUNDS;
    return ASTCREATEBRANCH(OP_JUMPPTR, nullptr,
                           RTLCALL("zq_ErrorThrowEx", { number, check->check.line, ASTCREATEVAR(check->check.file),
                                                        labeladdr(resume), labeladdr(resumenext) }));
}

void RTLCALLERRORTHROWEX(ASTNODEREC *number, int line, std::string_view module) {
    // Both labels are made and placed even without OPT_RESUME; only their addresses are then
    // replaced by 0 in the call.
    SYMBOLREC *resume = newlabel(), *next = newlabel();
    ASTAPPENDPARTSTMT(ASTCREATELABEL(resume));  // the number's temporaries live until RESUME NEXT goes on

    const bool  canresume = COREOPTIONGET(OPT_RESUME);
    ASTNODEREC *call = RTLCALL("zq_ErrorThrowEx",
                               { number, line, ASTCREATESTRLIT(module), labeladdr(canresume ? resume : nullptr),
                                 labeladdr(canresume ? next : nullptr) });
    if( !call ) return;
    // The routine returns the address to go on at, so the call becomes the target of an indirect
    // jump.
    ASTAPPENDPARTSTMT(ASTCREATEBRANCH(OP_JUMPPTR, nullptr, call));
    ASTAPPENDSTMT(ASTCREATELABEL(next));
}

// Errors come back through setjmp, with the handler's label:
//     entry = setjmp( zq_ErrorPlace( handler ) )
//     if entry <> 0 then goto *entry
static void appendreentry(SYMBOLREC *handler) {
    SYMBOLREC *entry = SYMBADDTEMPVAR(DT_LONG), *behind = newlabel();
    // setjmp returns twice: 0 when called directly, which skips to behind, and later, when an
    // error comes back, a nonzero value that names the place to jump to.
    ASTAPPENDSTMT(ASTCREATEASSIGN(ASTCREATEVAR(entry),
                                  RTLCALLSETJMP(RTLCALL("zq_ErrorPlace", { ASTCREATEVAR(handler) }))));
    ASTAPPENDSTMT(ASTCREATEBOP(OP_EQ, ASTCREATEVAR(entry), ASTCREATECONSTINT(0), behind, BOP_NONE));
    ASTAPPENDSTMT(ASTCREATEBRANCH(OP_JUMPPTR, nullptr, ASTCREATECONV(DT_ANYPTR, nullptr, ASTCREATEVAR(entry))));
    ASTAPPENDSTMT(ASTCREATELABEL(behind));
}

void RTLCALLERRORSETHANDLER(ASTNODEREC *handler) {
    ASTNODEREC *call = RTLCALL("zq_ErrorSetHandler", { handler });
    // Leaves before the procedure is marked, so a call that could not be built does not give it a
    // handler context.
    if( !call ) return;
    PROCEXTREC *ext = SYMBPROCEXTRA(env.place.proc);
    ext->flags |= PROCEXT_ERRORHANDLER;
    // The context is made once in a procedure; a second ON ERROR reuses it, and
    // RTLCALLERRORDROPHANDLER finds it here.
    if( !ext->errorhandler ) ext->errorhandler = ASTADDCONTEXT();
    ASTAPPENDSTMT(ASTCREATEASSIGN(ASTCREATEVAR(ext->errorhandler), call));
    // Only targets with this bit need the way back through setjmp, which must follow the
    // assignment because it uses the context.
    if( env.targetbits & TARGET_HIDESFRAMES ) appendreentry(ext->errorhandler);
}

void RTLCALLERRORGIVEUP() {
    // A reference to the field, so that clearing it below keeps the earlier statement from getting
    // a second call. One call goes behind that statement, if there is one, and another to the
    // current end.
    ASTNODEREC *&last = env.place.procnode->proc.body->giveup;
    if( last ) ASTINSERTSTMTAFTER(RTLCALL("zq_ErrorGiveUp", {}), last);
    last = nullptr;
    RTLAPPEND(RTLCALL("zq_ErrorGiveUp", {}));
}

// What an ON ERROR GOTO 0 of an error handler gives, or null
static ASTNODEREC *givenup(const ASTNODEREC *stmt) {
    // Recognizes the exact tree that RTLCALLERRORSETHANDLER appends: an assignment whose right
    // side is the call, with the handler as its first argument. Change one and the other must
    // follow.
    const ASTNODEREC *call = stmt->kind == NODE_ASSIGN ? stmt->right : nullptr;
    if( !call || call->kind != NODE_CALL || call->sym->alias != "zq_ErrorSetHandler" ) return nullptr;
    ASTNODEREC *address = call->right->left;
    return address->kind == NODE_CONST && address->value.i == HANDLER_GIVES_UP ? address : nullptr;
}

void RTLSETTLEHANDLERTEXTS(const ASTNODEREC *proc) {
    // Whether a statement belongs to a handler is known only from the border labels before it, so
    // the walk keeps a state, and the procedure's statements must be complete by now.
    bool inhandler = false;
    for( const ASTNODEREC *stmt = proc->left; stmt; stmt = stmt->next ) {
        if( stmt->kind == NODE_LABEL && SYMBISTEXTBORDER(stmt->sym) ) inhandler = stmt->sym->label.ishandler;
        // Inside a handler ON ERROR GOTO 0 keeps HANDLER_GIVES_UP; outside, the constant is
        // rewritten in place to HANDLER_NONE.
        if( ASTNODEREC *address = inhandler ? nullptr : givenup(stmt) ) address->value.i = HANDLER_NONE;
    }
}

void RTLCALLERRORDROPHANDLER(SYMBOLREC *proc) {
    // A procedure that never set a handler has no context, and then no call is added.
    SYMBOLREC *handler = SYMBPROCEXTRA(proc)->errorhandler;
    if( handler ) RTLAPPEND(RTLCALL("zq_ErrorDropHandler", { ASTCREATEVAR(handler) }));
}

ASTNODEREC *RTLCALLERRORGETNUM() { return RTLCALL("zq_ErrorGetNum", {}); }

void RTLCALLERRORSETNUM(ASTNODEREC *number) { RTLAPPEND(RTLCALL("zq_ErrorSetNum", { number })); }

void RTLCALLERRORRESUME(bool isnext) {
    ASTNODEREC *call = RTLCALL(isnext ? RTLNAME("zq_ErrorResumeNext") : RTLNAME("zq_ErrorResume"), {});
    if( !call ) return;
    // The runtime library tells by its frame whether the procedure has an error to resume from.
    PROCEXTREC *ext = SYMBPROCEXTRA(env.place.proc);
    ext->flags |= PROCEXT_ERRORHANDLER;
    // Marked apart from the handler flag, and only when resuming is compiled in.
    if( COREOPTIONGET(OPT_RESUME) ) ext->flags |= PROCEXT_RESUME;
    // As with a throw, the library answers with the address to go on at.
    ASTAPPENDSTMT(ASTCREATEBRANCH(OP_JUMPPTR, nullptr, call));
}

// "module\0NAME", without a name for the main procedure and operators
static ASTNODEREC *placeof(const SYMBOLREC *proc) {
    std::string place(env.file.path);
    // The zero is appended as a counted character, since a literal "\0" would add nothing; the
    // library can then find the name behind the path's terminator.
    return ASTCREATESTRLIT(place.append(1, '\0').append(proc->name));
}

ASTNODEREC *RTLCALLPROCENTER(SYMBOLREC *proc) {
    // The temporary keeps what zq_ProcEnter returns for RTLCALLPROCLEAVE, so entering has to be
    // built first for the same procedure.
    SYMBOLREC *caller = SYMBPROCEXTRA(proc)->caller = SYMBADDTEMPVAR(DT_ZSTRINGPTR);
    return ASTASSIGNSYMEXPR(caller, RTLCALL("zq_ProcEnter", { placeof(proc) }), ASSIGN_ISINIT);
}

ASTNODEREC *RTLCALLPROCLEAVE(SYMBOLREC *proc) {
    return RTLCALL("zq_ProcLeave", { ASTCREATEVAR(SYMBPROCEXTRA(proc)->caller) });
}

// ---- DATA

static constexpr RTLINTEGERROUTINES readintegers = { {
    "zq_DataReadByte", "zq_DataReadUByte", "zq_DataReadShort", "zq_DataReadUShort",
    "zq_DataReadInt", "zq_DataReadUInt", "zq_DataReadLongint", "zq_DataReadULongint"
} };

bool RTLCALLDATAREAD(ASTNODEREC *target) {
    ast.readsdata = true;
    // Has to precede the copy of the type below, so that a pointer is read by the routine for
    // unsigned integers.
    if( DTYPEISPTR(target->type) ) ASTSETNODETYPE(target, DT_UINTEGER);  // DATA holds addresses, too
    const DTYPE type = target->type;
    // Strings pass their room as well, so that the library can fit the text; types not named here
    // fall through to the integer table.
    switch( DTYPEPLAIN(type) ) {
    case DT_ZSTRING: case DT_STRING: case DT_FIXSTR:
        return RTLAPPENDCHECKED(RTLCALL("zq_DataReadStr", { target, RTLSTRSIZEARG(target), RTLFIXEDARG(type) }));
    case DT_WSTRING: return RTLAPPENDCHECKED(RTLCALL("zq_DataReadWstr", { target, RTLSTRSIZEARG(target) }));
    case DT_BOOLEAN: return RTLAPPENDCHECKED(RTLCALL("zq_DataReadBool", { target }));
    case DT_SINGLE:  return RTLAPPENDCHECKED(RTLCALL("zq_DataReadSingle", { target }));
    case DT_DOUBLE:  return RTLAPPENDCHECKED(RTLCALL("zq_DataReadDouble", { target }));
    }
    // A type without an entry gives null, and the READ is refused with false.
    const RTLNAME *routine = RTLINTEGERROUTINE(readintegers, type);
    return routine && RTLAPPENDCHECKED(RTLCALL(*routine, { target }));
}

// The module's first table; an empty one when no DATA came yet.
static SYMBOLREC *firstdatatable() {
    if( !ast.firstdata ) {
        // Opening and closing an empty list leaves its table in ast.firstdata; the list node
        // itself goes into no tree and is freed here.
        ASTNODEREC *list = ASTOPENDATALIST();
        ASTCLOSEDATALIST(list);
        ASTFREENODE(list);
    }
    return ast.firstdata;
}

// Without a label RESTORE goes back to the module's first table. A given after places the call
// behind an earlier statement, otherwise it goes to the current end.
void RTLCALLDATARESTORE(SYMBOLREC *label, ASTNODEREC *after) {
    SYMBOLREC  *table = label ? ASTDATALABELSYM(label) : firstdatatable();
    ASTNODEREC *call = RTLCALL("zq_DataRestore", { ASTCREATEADDROF(ASTCREATEVAR(table)) });
    if( after ) ASTINSERTSTMTAFTER(call, after);
    else RTLAPPEND(call);
}

// ---- GOSUB

ASTNODEREC *RTLCALLGOSUBPUSH(ASTNODEREC *context) { return RTLCALL("zq_GosubPush", { context }); }
ASTNODEREC *RTLCALLGOSUBPOP(ASTNODEREC *context) { return RTLCALL("zq_GosubPop", { context }); }
// The only GOSUB builder here that appends its call, and with a check, because a RETURN can fail
// at run time; the others hand back the call for the caller to place.
void        RTLCALLGOSUBRETURN(ASTNODEREC *context) { RTLAPPENDCHECKED(RTLCALL("zq_GosubReturn", { context })); }
ASTNODEREC *RTLCALLGOSUBBACK(ASTNODEREC *context, ASTNODEREC *otherwise) {
    return RTLCALL("zq_GosubBack", { context, otherwise });
}
ASTNODEREC *RTLCALLGOSUBEXIT(ASTNODEREC *context) { return RTLCALL("zq_GosubExit", { context }); }

ASTNODEREC *RTLCALLSETJMP(ASTNODEREC *buffer) {
    // The 64-bit Windows setjmp takes a frame as second argument; 0 makes the later longjmp
    // restore the registers without unwinding the stack.
    const bool iswin64 = (env.targetbits & TARGET_WINDOWSCRT) && CORETARGET64BIT();
    return iswin64 ? RTLCALL("zq_SetJmp", { buffer, 0 }) : RTLCALL("zq_SetJmp", { buffer });
}

// ---- profiling

ASTNODEREC *RTLCALLMCOUNT() { return RTLCALL("zq_mcount", {}); }
// Appended as a statement of its own, whereas the mcount call is returned for the caller to place.
void        RTLCALLMONSTARTUP() { RTLAPPEND(RTLCALL("zq__monstartup", {})); }
