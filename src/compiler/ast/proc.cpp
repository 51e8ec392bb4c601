// Procedures and their statements, from the first label to the emitted body.

#include "ast/proc.h"

#include "ast/branch.h"
#include "ast/build.h"
#include "ast/const.h"
#include "ast/data.h"
#include "ast/implicit/member.h"
#include "ast/implicit/object.h"
#include "ast/init.h"
#include "ast/mem.h"
#include "ast/optimiser/assign.h"
#include "ast/optimiser/opt.h"
#include "ast/optimiser/vector.h"
#include "ast/place.h"
#include "ast/room.h"
#include "ast/scope.h"
#include "ast/temp.h"
#include "ast/tree.h"
#include "ast/unwind.h"
#include "ast/var.h"
#include "backend/ir.h"
#include "core/env.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "runtime-calls/error.h"
#include "runtime-calls/string.h"
#include "runtime-calls/system.h"
#include "symbols/label.h"
#include "symbols/nesting.h"
#include "symbols/proc.h"
#include "symbols/var.h"

// Keeps the list of procedure nodes and takes each from opening to emission. ASTOPENPROC makes a
// node current through env.place, and the append and insert functions run every statement through
// one pipeline before linking it there. ASTCLOSEPROC adds what belongs around the body and chooses
// when to emit it: at once, when somebody calls it, or at the module's end. ASTFLUSHPROC then
// lowers the statements and frees the node, so a node must not be used after its flush. Procedures
// closed inside another's close stay in the list, and those waiting for a caller pass through
// `needed`.
static struct {
    POOLEDLIST<PROCBODY> bodies;
    // Above 1 a procedure closes inside another one's close: whoever flushes the list emits it.
    int closing;
    // Counts from 1, which leaves a turn of 0 for a procedure that is emitted as soon as it
    // closes.
    int opened;                       // procedures so far
    std::vector<SYMBOLREC *> needed;  // PRIVATE procedures that somebody calls, closed or still unwritten
} state;

void ASTPROCSTARTUP() {
    LISTSETUP(state.bodies, 64);
    ASTOBJECTSTARTUP();
    state.closing = state.opened = 0;
    state.needed.clear();
    ast.prochead = ast.proctail = nullptr;
    ast.globals.clear();
    ast.globalctors = ast.globaldtors = 0;
}

void ASTPROCSHUTDOWN() {
    ast.globals.clear();
    ast.prochead = ast.proctail = nullptr;
    ASTOBJECTSHUTDOWN();
    LISTTEARDOWN(state.bodies);
}

// ---- statements

// The pipeline alone: initialisers hoisted, bit-fields rewritten, optimised, temporaries destroyed.
static ASTNODEREC *ASTFINISHSTMT(ASTNODEREC *tree) {
    if( !tree ) return nullptr;
    // As a statement the runtime call's result is used by nobody, so the node takes the type of a
    // call without one.
    if( tree->kind == NODE_CALL && tree->call.isrtl && tree->type != DT_ANY ) ASTSETNODETYPE(tree, DT_ANY);

    tree = ASTHOISTTYPEINIS(tree);
    if( ast.pendingbitfields > 0 ) tree = ASTREWRITEBITFIELDS(tree);
    tree = ASTSIMPLIFYTREE(tree);
    tree = ASTOPTASSIGNS(tree);
    tree = ASTLOWERSTRCONCAT(tree);
    tree = ASTASKPLACESLATE(tree);
    // The destructors go behind the statement, which still uses the temporaries. With
    // ast.flushtemps off they stay listed for a later statement.
    if( ast.flushtemps && LISTFIRSTNODE(ast.tempdtors) ) tree = ASTCREATELINK(tree, ASTFLUSHTEMPDTORS());
    return tree;
}

// Links the statement behind the anchor, or at the head.
static void linkstmt(ASTNODEREC *stmt, ASTNODEREC *anchor) {
    ASTNODEREC *proc = env.place.procnode;
    stmt->prev = anchor;
    // With statements A and B and anchor A, the new one gets A before it and B behind it. Where a
    // neighbour is missing, the procedure's own left or right end is set instead, so in an empty
    // procedure the statement becomes both.
    stmt->next = anchor ? anchor->next : proc->left;
    (stmt->next ? stmt->next->prev : proc->right) = stmt;
    (anchor ? anchor->next : proc->left) = stmt;
}

// The anchor is read last: the pipeline may append statements of its own.
ASTNODEREC *ASTAPPENDSTMT(ASTNODEREC *tree) {
    tree = ASTFINISHSTMT(tree);
    if( tree ) linkstmt(tree, env.place.procnode->right);
    return tree;
}

// For a piece of a statement that goes on: its temporaries must outlive this piece, so their
// destructors are held back. The old flag is restored and not simply set, so that such calls can
// nest.
ASTNODEREC *ASTAPPENDPARTSTMT(ASTNODEREC *tree) {
    const bool flush = ast.flushtemps;
    ast.flushtemps = false;
    tree = ASTAPPENDSTMT(tree);
    ast.flushtemps = flush;
    return tree;
}

// Returns null if the pipeline leaves nothing. Whoever chains insertions must then keep the old
// anchor, because null would mean the head of the list.
ASTNODEREC *ASTINSERTSTMTAFTER(ASTNODEREC *tree, ASTNODEREC *anchor) {
    tree = ASTFINISHSTMT(tree);
    if( tree ) linkstmt(tree, anchor);
    return tree;
}

ASTNODEREC *ASTINSERTDECLSTMT(ASTNODEREC *tree) {
    PROCBODY *body = env.place.procnode->proc.body;
    const bool flush = ast.flushtemps;
    ast.flushtemps = false;  // the temporaries belong to the statement that is being parsed
    // The first declaration goes behind the first statement, each later one behind the one before:
    // with entry label E, D1 and then D2 give E, D1, D2. They so keep their order and precede the
    // code already appended.
    ASTNODEREC *anchor = body->declpoint ? body->declpoint : env.place.procnode->left;
    body->declpoint = ASTINSERTSTMTAFTER(tree, anchor);
    ast.flushtemps = flush;
    return body->declpoint;
}

// Null if the procedure holds nothing but labels, declarations, literals, debug marks and empty
// statements.
ASTNODEREC *ASTFIRSTCODESTMT(const ASTNODEREC *proc) {
    for( ASTNODEREC *stmt = proc->left; stmt; stmt = stmt->next ) {
        switch( stmt->kind ) {
        case NODE_NOP: case NODE_LABEL: case NODE_DECL: case NODE_LIT: case NODE_DBG:
            break;
        default:
            return stmt;
        }
    }
    return nullptr;
}

// ---- the list of procedures

static ASTNODEREC *ASTCREATEPROCNODE() {
    ASTNODEREC *proc = ASTALLOCNODE(NODE_PROC, DT_NONE);
    // The body comes from a pool and is reset at once, so that nothing from a dropped procedure
    // shows in a new one.
    proc->proc.body  = LISTTAKENODE(state.bodies);
    *proc->proc.body = {};
    proc->prev = ast.proctail;
    proc->next = nullptr;
    (ast.proctail ? ast.proctail->next : ast.prochead) = proc;
    ast.proctail = proc;
    return proc;
}

// Clears only the links to the statements and frees none of them; ASTFLUSHPROC has lowered them
// all before it calls this.
static void ASTDROPPROCNODE(ASTNODEREC *proc) {
    (proc->prev ? proc->prev->next : ast.prochead) = proc->next;
    (proc->next ? proc->next->prev : ast.proctail) = proc->prev;
    proc->left = proc->right = nullptr;
    LISTDROPNODE(state.bodies, proc->proc.body);
    ASTFREENODE(proc);
}

SYMBOLREC *ASTADDCONTEXT() {
    SYMBOLREC *context = SYMBADDIMPLICITVAR(DT_ANYPTR, nullptr, SYMBOPT_PROCSCOPE);
    ASTNODEREC *decl = ASTCREATEDECL(context, true);
    context->stats |= STAT_DECLARED;
    ASTINSERTDECLSTMT(decl);
    return context;
}

// ---- opening

static void makecurrent(ASTNODEREC *proc) {
    env.place = { proc->proc.body->ismodlevel ? 0 : 1, proc->sym, proc->sym, proc, proc };
}

static void makeparamvars(SYMBOLREC *proc) {
    SYMBMAKEHIDDENRESULTPARAM(proc);
    const bool frombehind = proc->proc.conv == CALLCONV_PASCAL;
    int number = 1;
    for( SYMBOLREC *param = frombehind ? proc->proc.params.tail : proc->proc.params.head; param;
         param = frombehind ? param->prev : param->next, ++number ) {
        // A vararg gets no variable but still counts: `continue` runs the loop's increment, so the
        // number in an error message stays that of the parameter.
        if( param->param.mode == PARAMMODE_VARARG ) continue;
        if( SYMBMAKEPARAMVAR(param) ) continue;
        ERRPOSTPARAM(proc, number, {}, ERR_DUPLICATED_DEFINITION);
        // It exists all the same, so that the body's uses of it are no errors.
        SYMBMAKEPARAMVAR(param, SYMBOPT_ALLOWDUP)->stats |= STAT_MISDECLARED;
    }
}

static ASTNODEREC *paramvar(SYMBOLREC *param) {
    return param && param->param.var ? ASTCREATEVAR(param->param.var) : nullptr;
}

void ASTOPENPROC(SYMBOLREC *proc, bool ismodlevel) {
    ASTNODEREC *node = ASTCREATEPROCNODE();
    PROCEXTREC *ext = SYMBPROCEXTRA(proc);
    ext->symtb = {};
    ext->symtb.owner = proc;
    ext->sourcefile = env.file.key;
    ext->turn       = ++state.opened;
    ext->firstline  = LEXLINE();

    PROCBODY *body = node->proc.body;
    node->sym        = proc;
    body->ismodlevel = ismodlevel;
    body->firststmt  = env.stmtcount;
    // Statements are linked into env.place.procnode, so the procedure must be current before
    // anything below appends one.
    makecurrent(node);
    SYMBPUSHNESTING(proc);
    body->entry = SYMBNEWLABEL({}, SYMBOPT_DECLARE);
    // Only created here and appended by ASTCLOSEPROC, so that the body can jump to it before its
    // place is known.
    body->exit  = SYMBNEWLABEL();

    // A naked procedure gets no parameter or result variables, and the close adds no prologue,
    // epilogue or result load to it either.
    const bool isnaked = proc->pattrib & PATTR_NAKED;
    if( !isnaked ) {
        makeparamvars(proc);
        if( proc->type != DT_ANY ) SYMBMAKERESULTVAR(proc);
    }
    ext->firststmt = env.stmtcount;
    // What moves to the procedure's start is older than a label in the first line, which has no header before it.
    if( ismodlevel ) ++env.stmtcount;

    if( proc->stats & STAT_MAINPROC ) {
        env.startupcall = RTLCALLINIT(paramvar(proc->proc.params.head), paramvar(proc->proc.params.tail));
    } else if( (proc->pattrib & (PATTR_DESTRUCTOR1 | PATTR_DESTRUCTOR0)) && !isnaked ) {
        // The destructor of a derived type may have run before this one. From here on virtual
        // calls must reach this type's methods, not those of the part that is already destroyed.
        ASTSETVPTR(SYMBNAMESPACEOF(proc), proc);
    }
    ASTAPPENDSTMT(ASTCREATELABEL(body->entry));
}

// ---- closing

// The anchor for the next one.
static ASTNODEREC *insertafter(ASTNODEREC *tree, ASTNODEREC *anchor) {
    ASTNODEREC *stmt = ASTINSERTSTMTAFTER(tree, anchor);
    // When nothing was inserted the old anchor stays, so the next insertion does not jump to the
    // head.
    return stmt ? stmt : anchor;
}

// A result by reference is only an address, so there is no object to construct.
static bool returnsobject(const SYMBOLREC *proc) {
    return DTYPEPLAIN(proc->type) == DT_STRUCT && !(proc->pattrib & PATTR_RETURNBYREF) && SYMBHASCTOR(proc);
}

static bool returnstext(const SYMBOLREC *proc) {
    return DTYPEPLAIN(proc->type) == DT_STRING && !(proc->pattrib & PATTR_RETURNBYREF);
}

// RETURN constructs the result itself; what the body assigns to needs a constructed object first.
static bool returnconstructs(SYMBOLREC *proc) {
    // True only for RETURN alone. With both flags, or with neither, the result is constructed at
    // the start of the body by constructresult.
    return (SYMBPROCEXTRA(proc)->flags & (PROCEXT_RETURNUSED | PROCEXT_ASSIGNUSED)) == PROCEXT_RETURNUSED;
}

// Whether the statement that is appended next can run.
static bool isreached(const ASTNODEREC *proc) {
    // Walks back from the end. An unconditional jump with no used label behind it means the end is
    // not reached; coming to the start without one means it is.
    for( const ASTNODEREC *stmt = proc->right; stmt; stmt = stmt->prev ) {
        switch( stmt->kind ) {
        case NODE_BRANCH:
            if( stmt->branch.op == OP_JMP || stmt->branch.op == OP_JUMPPTR ) return false;
            break;
        case NODE_LABEL:
            // A label that nobody has used so far brings no control here, so the search goes on
            // past it.
            if( stmt->sym->stats & STAT_ACCESSED ) return true;
            break;
        case NODE_ASM:  // may have labels of its own
            return true;
        default:
            break;
        }
    }
    return true;
}

// Whoever comes to the end of the text has met no RETURN.
static void constructmissingresult(const ASTNODEREC *node) {
    // Must run before the exit label is appended: jumps to that label then pass this by, and a
    // result that RETURN constructed is not constructed twice.
    SYMBOLREC *proc = node->sym;
    if( !returnsobject(proc) || !returnconstructs(proc) || !isreached(node) ) return;
    ASTNODEREC *result = ASTPROCRESULTREF(proc, SYMBGETRESULTVAR(proc));
    ASTAPPENDSTMT(SYMBHASDEFCTOR(proc) ? ASTCALLDEFCTOR(proc->subtype, result)
                                       : ASTCREATEMEM(OP_MEMCLEAR, result, ASTCREATECONSTINT(proc->subtype->length)));
}

static void constructresult(SYMBOLREC *proc, SYMBOLREC *result, ASTNODEREC *anchor) {
    if( !returnsobject(proc) || returnconstructs(proc) ) return;
    // Assignments in the body need a living object, so a missing default constructor is an error
    // here, while constructmissingresult can clear the memory instead.
    if( SYMBHASDEFCTOR(proc) ) {
        ASTINSERTSTMTAFTER(ASTCALLDEFCTOR(proc->subtype, ASTPROCRESULTREF(proc, result)), anchor);
    } else {
        ERRPOSTTOKEN(ERR_RESULT_TYPE_HAS_NO_DEFAULT_CONSTRUCTOR);
    }
}

// RETURN gives a text its first value, unless FUNCTION = may have been there before.
static void replacereturned(const ASTNODEREC *node, const SYMBOLREC *result) {
    constexpr unsigned both = PROCEXT_RETURNUSED | PROCEXT_ASSIGNUSED;
    if( returnstext(node->sym) && (SYMBPROCEXTRA(node->sym)->flags & both) == both )
        RTLREPLACERETURNEDTEXTS(node, result);
}

static void loadresult(SYMBOLREC *proc, SYMBOLREC *result) {
    if( returnstext(proc) ) {
        ASTNODEREC *text = RTLCALLSTRALLOCTEMPRESULT(ASTCREATEVAR(result));
        if( !text ) return;
        // Such a back end takes the value from the call itself, so the call is appended without a
        // load.
        const bool islast = env.backendbits & BACKEND_KEEPSRESULT;
        ASTAPPENDSTMT(islast ? text : ASTCREATELOAD(text, proc->type, true));
        return;
    }
    ASTNODEREC *value = ASTCREATEVAR(result, 0, proc->proc.realtype, proc->proc.realsubtype);
    ASTAPPENDSTMT(ASTCREATELOAD(value, proc->proc.realtype, true));
}

// What follows the exit label, and what the checks of the whole body insert before.
static bool closebody(ASTNODEREC *node, bool endcall) {
    SYMBOLREC *proc     = node->sym;
    PROCBODY  *body     = node->proc.body;
    const bool isplain  = !(proc->pattrib & PATTR_NAKED);
    bool       isright  = true;

    if( body->inhandler ) RTLCALLERRORGIVEUP();
    if( COREISQB() && (SYMBPROCEXTRA(proc)->flags & PROCEXT_ERRORHANDLER) ) RTLSETTLEHANDLERTEXTS(node);
    ASTENDLIVESLEFT(node);
    // The epilogue still works on the object, so it comes before the delete.
    if( isplain && (proc->pattrib & PATTR_DESTRUCTOR1) ) ASTDTOREPILOGUE(proc);
    if( isplain && (proc->pattrib & PATTR_DESTRUCTOR0) ) ASTDTORDELETE(proc);
    if( body->breakhead ) isright = ASTCHECKSCOPEBREAKS(node);
    ASTGOSUBCLEANUP(proc);
    // Asked before the calls for profiling and error location are inserted, so that they do not
    // count as part of the body.
    if( returnstext(proc) ) ASTNOTEREADER(node);

    // Each insertion at the start moves this anchor on: the profiling count comes first, then the
    // entry call, then the construction of the result.
    ASTNODEREC *head = node->left;
    if( isplain ) {
        if( COREOPTIONGET(OPT_PROFILE) && !COREGENERATORCOUNTS() ) head = insertafter(RTLCALLMCOUNT(), head);
        if( COREOPTIONGET(OPT_ERROR_LOCATION) ) {
            head = insertafter(RTLCALLPROCENTER(proc), head);
            ASTAPPENDSTMT(RTLCALLPROCLEAVE(proc));
        }
    }
    if( endcall && body->ismodlevel ) RTLCALLEND(nullptr);  // the destructors behind it may need the error handler
    else RTLCALLERRORDROPHANDLER(proc);
    if( isplain && proc->type != DT_ANY ) {
        // The construction goes to the start of the body, the load to its end. The load comes
        // behind the destructors and the leave call, which could otherwise disturb the loaded
        // value.
        SYMBOLREC *result = SYMBGETRESULTVAR(proc);
        constructresult(proc, result, head);
        replacereturned(node, result);
        loadresult(proc, result);
    }
    // Here the procedure hands back its first parameter, the instance it was called on.
    if( isplain && SYMBPROCRETURNSINSTANCE(proc) ) loadresult(proc, proc->proc.params.head->param.var);
    return isright;
}

// A back end that wants types first cannot take a procedure with forward references yet; that one
// stays in the list until the module's end.
static bool isemittable(const SYMBOLREC *proc) {
    return !(env.backendbits & BACKEND_TYPESFIRST) || !SYMBPROCHASFWDREFS(proc);
}

// Only the first call counts. If the body is closed and waiting, or not yet written, it is queued
// here; if it is still open, the flag makes waitforneed queue it at its close.
void ASTNEEDPROC(SYMBOLREC *proc) {
    if( proc->stats & STAT_ACCESSED ) return;
    proc->stats |= STAT_ACCESSED;
    if( (proc->pattrib & PATTR_UNWRITTEN) || (proc->proc.ext && proc->proc.ext->waiting) ) state.needed.push_back(proc);
}

static void waitforneed(ASTNODEREC *node) {
    SYMBOLREC *proc = node->sym;
    SYMBPROCEXTRA(proc)->waiting = node;
    if( proc->stats & STAT_ACCESSED ) state.needed.push_back(proc);
}

static ASTNODEREC *closedbody(SYMBOLREC *proc) {
    // Null if the procedure was flushed in the meantime, since ASTFLUSHPROC clears `waiting`.
    if( !(proc->pattrib & PATTR_UNWRITTEN) ) return proc->proc.ext->waiting;
    // This runs inside another procedure's close, so a close in here is a nested one and emits
    // nothing. The new node therefore still stands at the end of the list.
    ASTWRITEMEMBER(proc);
    return ast.proctail;
}

// Writing and lowering one may call for others. At the module's end no type gets any more complete.
static void emitneeded(bool isend) {
    while( !state.needed.empty() ) {
        SYMBOLREC *proc = state.needed.back();
        // Taken off before the work, because writing or flushing the procedure may push others.
        state.needed.pop_back();
        ASTNODEREC *node = closedbody(proc);
        // One that cannot be emitted yet is not queued again: it is marked as accessed, so
        // ASTFLUSHALLPROCS finds it in the list.
        if( node && (isend || isemittable(proc)) ) ASTFLUSHPROC(node, true);
    }
}

bool ASTISEMPTYBODY(const ASTNODEREC *node) {
    int count = 0;
    for( const ASTNODEREC *stmt = node->left; stmt; stmt = stmt->next ) {
        // The entry and exit labels are allowed, so a body of two labels is empty; a third label
        // or any other statement makes it count as used.
        if( stmt->kind != NODE_LABEL || ++count > 2 ) return false;
    }
    return true;
}

static bool isneeded(const ASTNODEREC *node) {
    const SYMBOLREC *proc = node->sym;
    // Without this mark the procedure had an error or was never closed, and must not be emitted.
    if( !(proc->stats & STAT_PARSED) ) return false;
    return !(proc->attrib & ATTR_PRIVATE) || (proc->stats & STAT_ACCESSED);
}

static void ASTFLUSHALLPROCS() {
    ASTEMITGLOBALXTORS();
    for( ASTNODEREC *node = ast.prochead, *next; node; node = next ) {
        // Read first, because the flush frees the node.
        next = node->next;
        if( isneeded(node) ) ASTFLUSHPROC(node, true);
    }
    // A waiting procedure that the loop passed over may have been called by one lowered after it.
    // What is left then has no caller and is flushed without output, only to release it.
    emitneeded(true);
    while( ast.prochead ) ASTFLUSHPROC(ast.prochead, false);
}

namespace {
// The order matters: ASTCLOSEPROC takes everything below NOW as a body that outlives its close.
enum class EMISSION { ATEND, WHENNEEDED, NOW, NOWWITHALL };
}

static EMISSION emissionof(const ASTNODEREC *node) {
    const SYMBOLREC *proc = node->sym;
    // Comes before the other tests, so a nested close never flushes the list that an outer one may
    // be walking.
    if( state.closing > 1 ) return EMISSION::ATEND;
    if( node->proc.body->ismodlevel ) return EMISSION::NOWWITHALL;
    if( proc->attrib & ATTR_PRIVATE ) return EMISSION::WHENNEEDED;
    return isemittable(proc) ? EMISSION::NOW : EMISSION::ATEND;
}

static void emitclosed(ASTNODEREC *node, EMISSION emission) {
    // Read before the switch, since ASTFLUSHPROC frees the node.
    const bool isgenerated = node->sym->attrib & ATTR_GENERATED;  // its type is not complete yet
    switch( emission ) {
    case EMISSION::ATEND:
        return;
    case EMISSION::WHENNEEDED:
        waitforneed(node);
        break;
    case EMISSION::NOW:
        SYMBPROCEXTRA(node->sym)->turn = 0;
        ASTFLUSHPROC(node, true);
        break;
    case EMISSION::NOWWITHALL:
        return ASTFLUSHALLPROCS();
    }
    if( !isgenerated ) emitneeded(false);
}

bool ASTCLOSEPROC(bool endcall) {
    ASTNODEREC *node = env.place.procnode;
    SYMBOLREC  *proc = node->sym;
    PROCBODY   *body = node->proc.body;
    ++state.closing;
    body->laststmt = env.stmtcount;

    if( ERRTOTAL() == 0 ) {
        if( !(proc->pattrib & PATTR_NAKED) && (proc->pattrib & PATTR_CONSTRUCTOR)
            && !(proc->stats & STAT_CTORINITED) ) {
            // The mark keeps the prologue from being added a second time.
            proc->stats |= STAT_CTORINITED;
            ASTCTORPROLOGUE(node, proc);
        }
        if( !(proc->pattrib & PATTR_NAKED) ) constructmissingresult(node);
        // Stands before the exit label, so only control that runs to the end of the text passes
        // through these destructors.
        ASTDESTROYSCOPEVARS(proc->proc.ext->symtb.tail);
        ASTWRITEHANDLERWAY(node);
        ASTRESUMEBEHINDCHECKS(node);
    }
    if( COREOPTIONGET(OPT_DEBUG_INFO) ) ASTUSELABEL(body->exit);  // the last line begins there
    ASTAPPENDSTMT(ASTCREATELABEL(body->exit));

    // With an undefined label the rest of the body is not built, and the procedure stays
    // unemitted.
    bool isright = SYMBREPORTUNDEFLABELS(proc->proc.ext->symtb) == 0;
    if( isright ) isright = closebody(node, endcall);
    ASTDATARESOLVELABELS(body->ismodlevel);
    SYMBPROCEXTRA(proc)->lastline = LEXLINE();

    // After an error this value stays. As STAT_PARSED is missing too, the final flush drops the
    // procedure without output.
    EMISSION emission = EMISSION::ATEND;
    if( ERRTOTAL() == 0 && isright ) {
        proc->stats |= STAT_PARSED;
        emission = emissionof(node);
    }
    // The later flush still allocates variables from this table, so it is not fully deleted yet;
    // ASTFLUSHPROC does that when it is done.
    if( emission < EMISSION::NOW ) SYMBDELSYMBOLTB(&proc->proc.ext->symtb, true);
    SYMBPOPNESTING();

    // Must come before emitclosed, which may lower and free these statements.
    if( COREOPTIONGET(OPT_VECTORISE) > VECTORISE_NONE && (env.backendbits & BACKEND_VECTORISES) )
        ASTVECTORIZEPROC(node->left);
    emitclosed(node, emission);

    // Back to the module's own code. After the module-level procedure has closed, the list may be
    // empty and both nodes null.
    env.place = { 0, env.mainproc, env.mainproc, ast.prochead, ast.prochead };
    --state.closing;
    return isright;
}

// ---- emission

void ASTFLUSHPROC(ASTNODEREC *node, bool emit) {
    SYMBOLREC *proc = node->sym;
    PROCBODY  *body = node->proc.body;
    // A later request in emitneeded then finds null and does not flush the procedure again.
    SYMBPROCEXTRA(proc)->waiting = nullptr;
    if( emit ) ASTEMITSTATICDTORPROCS(proc);

    makecurrent(node);
    ast.emitting = emit;
    SYMBPUSHNESTING(proc);
    if( emit ) {
        proc->stats |= STAT_PROCEMITTED;
        // Temporaries must share their room before ASTALLOCSCOPEVARS hands out the space.
        ASTSHARETEMPROOM(node);
        ir.EMITPROCBEGIN(proc, body->entry);
        ASTALLOCSCOPEVARS(proc->proc.ext->symtb.head);
    }
    for( ASTNODEREC *stmt = node->left, *next; stmt; stmt = next ) {
        // Read before the lowering, which the statement need not survive.
        next = stmt->next;
        ASTLOWERNODE(stmt);
        if( emit && ir.EMITSTATEMENTEND ) ir.EMITSTATEMENTEND();
    }
    if( emit ) {
        ir.EMITPROCEND(proc, body->entry, body->exit);
        ir.PROCALLOCSTATICVARS(proc->proc.ext->symtb.head);
    }
    // The last use of the symbols was the allocation of the static variables above, so the table
    // can go now, followed by the node.
    SYMBDELSYMBOLTB(&proc->proc.ext->symtb, false);
    SYMBPOPNESTING();
    ASTDROPPROCNODE(node);
    ast.emitting = true;
}
