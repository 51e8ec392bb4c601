// Block scopes, and the check that no jump enters one past a declaration.

#include "ast/scope.h"

#include "ast/branch.h"
#include "ast/proc.h"
#include "ast/temp.h"
#include "ast/tree.h"
#include "ast/unwind.h"
#include "backend/ir.h"
#include "core/env.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "symbols/label.h"
#include "symbols/proc.h"
#include "symbols/scope.h"
#include "symbols/var.h"

#include <algorithm>
#include <map>
#include <span>
#include <unordered_map>
#include <utility>
#include <vector>

// ---- blocks

ASTNODEREC *ASTOPENSCOPE() {
    // Null means that the nesting limit is passed and nothing was opened, so the caller has no
    // node to hand to ASTCLOSESCOPE.
    if( env.place.scope > MAX_SCOPE_DEPTH ) return nullptr;
    ASTNODEREC *node = ASTAPPENDSTMT(ASTALLOCNODE(NODE_SCOPEBEGIN, DT_NONE));
    SYMBOLREC  *sym  = SYMBNEWSCOPE(node);
    node->sym   = sym;
    // The block remembers the node around it and its own first number; the last number stays 0
    // until ASTCLOSESCOPE knows it. The count then moves on, so that a block has a range even when
    // nothing is in it: opened at 10 with nothing counted in between, it gets 10 and 12.
    node->block = { env.place.blocknode, env.stmtcount, 0 };
    ++env.stmtcount;
    ++env.place.scope;

    env.place.block     = sym;
    env.place.blocknode = node;
    symb.symtb          = &sym->block.symtb;

    // Appended after the switch to the new block, so this already belongs to the inside.
    ASTAPPENDSTMT(ASTCREATEDBG(OP_DBGSCOPEINI, sym));
    return node;
}

// Undoes ASTOPENSCOPE, and the order matters: destructor calls are appended while the block is
// still the current one, then its names go, and the end statements come when the outer block is
// current again.
void ASTCLOSESCOPE(ASTNODEREC *node) {
    SYMBOLREC *sym = node->sym;
    node->block.laststmt = ++env.stmtcount;
    ASTDESTROYSCOPEVARS(sym->block.symtb.tail);
    SYMBUNHASHSCOPESYMBOLS(sym);

    symb.symtb          = sym->symtb;
    env.place.blocknode = node->block.outer;
    env.place.block     = node->block.outer->sym;
    --env.place.scope;

    ASTAPPENDSTMT(ASTCREATEDBG(OP_DBGSCOPEEND, sym));
    ASTNODEREC *end = ASTALLOCNODE(NODE_SCOPEEND, DT_NONE);
    end->sym = sym;
    ASTAPPENDSTMT(end);
}

// Goes backwards from the last variable, so what was declared last is destroyed first. A null
// `last`, as from an empty table, appends nothing.
void ASTDESTROYSCOPEVARS(SYMBOLREC *last) {
    for( SYMBOLREC *sym = last; sym; sym = sym->prev ) {
        if( sym->kind == SYMB_VAR && SYMBGETVARHASDTOR(sym) ) ASTAPPENDSTMT(ASTENDLIFE(sym));
    }
}

// A backend that declares variables where the source does gets only the temporaries here. For the
// others, whatever is neither shared nor static gets its place in the frame, parameters by a call
// of their own.
void ASTALLOCSCOPEVARS(SYMBOLREC *first) {
    for( SYMBOLREC *sym = first; sym; sym = sym->next ) {
        if( sym->kind != SYMB_VAR ) continue;
        if( env.backendbits & BACKEND_DECLARESINPLACE ) {
            if( sym->attrib & ATTR_TEMP ) ir.EMITDECL(sym);  // nothing in the source declares it
        } else if( !(sym->attrib & (ATTR_SHARED | ATTR_STATIC)) ) {
            const auto allocate = sym->attrib & ATTR_PARAMVAR ? ir.PROCALLOCARG : ir.PROCALLOCLOCAL;
            allocate(env.place.proc, sym);
        }
    }
}

// When this is false, ASTLOADSCOPEEND leaves the frame as it has grown and ASTSHARESROOM refuses
// large temporaries as well. It asks about the current procedure, so `env.place.proc` must be the
// one being emitted.
bool ASTBLOCKSSHAREROOM() {
    return !(SYMBPROCEXTRA(env.place.proc)->flags & (PROCEXT_ERRORHANDLER | PROCEXT_GOSUB));
}

VREGREC *ASTLOADSCOPEBEGIN(ASTNODEREC *node) {
    SYMBOLREC *sym = node->sym;
    // Must be read before the block's variables are allocated, as ASTLOADSCOPEEND goes back to it.
    // If the frame stands at 64 and the block takes it to 96, the end sets it to 64 again and the
    // next block uses the same places.
    sym->block.savedframe = SYMBPROCEXTRA(env.place.proc)->frame;
    if( ast.emitting ) {
        ir.EMITSCOPEBEGIN(sym);
        ASTALLOCSCOPEVARS(sym->block.symtb.head);
    }
    return nullptr;
}

VREGREC *ASTLOADSCOPEEND(ASTNODEREC *node) {
    if( ast.emitting ) ir.EMITSCOPEEND(node->sym);
    if( ASTBLOCKSSHAREROOM() ) SYMBPROCEXTRA(env.place.proc)->frame = node->sym->block.savedframe;
    return nullptr;
}

// ---- jumps

ASTNODEREC *ASTCREATESCOPEBREAK(SYMBOLREC *label) {
    // The node itself is not a statement: its `prev` and `next` link it into the procedure's list
    // of jumps, and `left` is the branch that was appended. The label may still be undeclared, so
    // place, depth, line and statement number are noted now and judged by ASTCHECKSCOPEBREAKS.
    ASTNODEREC *jump = ASTALLOCNODE(NODE_SCOPE_BREAK, DT_NONE);
    jump->sym  = label;
    jump->jump = { env.place.blocknode, env.place.scope, LEXLINE(), env.stmtcount };
    jump->left = ASTAPPENDSTMT(ASTCREATEBRANCH(OP_JMP, label));

    PROCBODY *body = env.place.procnode->proc.body;
    jump->prev = body->breaktail;
    jump->next = nullptr;
    (body->breaktail ? body->breaktail->next : body->breakhead) = jump;
    body->breaktail = jump;
    return jump;
}

// The first and last statement of a block or of the whole procedure
static int firststmt(const ASTNODEREC *scope) {
    return scope->kind == NODE_PROC ? scope->proc.body->firststmt : scope->block.firststmt;
}
static int laststmt(const ASTNODEREC *scope) {
    return scope->kind == NODE_PROC ? scope->proc.body->laststmt : scope->block.laststmt;
}
static ASTNODEREC *outerscope(const ASTNODEREC *scope) {
    return scope->kind == NODE_PROC ? nullptr : scope->block.outer;
}

// The last number is outside. The procedure's exit, taken as its last statement, is thus in no
// scope, which makes `leavescopes` go all the way out.
static bool contains(const ASTNODEREC *scope, int stmt) { return stmt >= firststmt(scope) && stmt < laststmt(scope); }

static SYMBOLTB &scopetable(SYMBOLREC *scope) {
    return scope->kind == SYMB_SCOPE ? scope->block.symtb : scope->proc.ext->symtb;
}

// Whether a jump past its declaration is reported
static bool needsdeclaration(const SYMBOLREC *var) {
    if( var->attrib & ATTR_DESCRIPTOR ) return false;  // its array is reported
    // A constructor or destructor is enough, whatever the storage. A plain variable counts unless
    // it is shared, static, a temporary or marked as not initialised.
    return SYMBGETVARHASCTOR(var) || SYMBGETVARHASDTOR(var)
           || !((var->attrib & (ATTR_SHARED | ATTR_STATIC | ATTR_TEMP)) || (var->stats & STAT_DONTINIT));
}

namespace {
// The variables that matter to jumps, by block and in the order of their declarations: a procedure may have
// thousands of variables and thousands of jumps, so each jump sees only those that it crosses.
class JUMPVARS {
    using VARLIST = std::vector<SYMBOLREC *>;
    struct BLOCKVARS {
        VARLIST declared;   // entering past one is reported
        VARLIST destroyed;  // leaving one destroys it
    };
    // Filled on the first question about a block. The spans handed out point into these lists,
    // which stay as they are once they are built.
    std::unordered_map<const SYMBOLREC *, BLOCKVARS> blocks;

    static void sort(VARLIST &vars) {
        // The searches in `between` need this order. Variables with the same number keep the order
        // of the table, so that destroying backwards still holds for them.
        std::stable_sort(vars.begin(), vars.end(),
                         [](const SYMBOLREC *a, const SYMBOLREC *b) { return a->var.jumpstmt < b->var.jumpstmt; });
    }

    const BLOCKVARS &of(SYMBOLREC *scope) {
        const auto [found, isnew] = blocks.try_emplace(scope);
        BLOCKVARS &vars = found->second;
        if( !isnew ) return vars;
        for( SYMBOLREC *sym = scopetable(scope).head; sym; sym = sym->next ) {
            if( sym->kind != SYMB_VAR ) continue;
            if( needsdeclaration(sym) ) vars.declared.push_back(sym);
            if( SYMBGETVARHASDTOR(sym) ) vars.destroyed.push_back(sym);
        }
        sort(vars.declared);
        sort(vars.destroyed);
        return vars;
    }

    // Both ends are left out: 5 and 9 yield the variables numbered 6 to 8. If `low` is not below
    // `high` the span is empty, and with a `low` of 0 a variable numbered 0 is not found.
    static std::span<SYMBOLREC *const> between(const VARLIST &vars, int low, int high) {
        const auto isbefore = [](const SYMBOLREC *var, int stmt) { return var->var.jumpstmt < stmt; };
        const auto first = std::lower_bound(vars.begin(), vars.end(), low + 1, isbefore);
        return { first, std::lower_bound(first, vars.end(), high, isbefore) };
    }

public:
    // By the label of a jump and a variable: the statement that destroys it on the way there
    std::map<std::pair<const SYMBOLREC *, const SYMBOLREC *>, ASTNODEREC *> destructions;

    std::span<SYMBOLREC *const> declared(SYMBOLREC *scope, int low, int high) {
        return between(of(scope).declared, low, high);
    }
    std::span<SYMBOLREC *const> destroyed(SYMBOLREC *scope, int low, int high) {
        return between(of(scope).destroyed, low, high);
    }
};
}

// "to label: L, local string: S"
static std::string jumpdetail(const SYMBOLREC *label, const char *prefix, const SYMBOLREC *var) {
    // A label without a name is left out, and the text then starts with the variable or stays
    // empty.
    std::string text;
    if( !label->name.empty() ) text = "to label: " + std::string(label->name);
    if( !var ) return text;
    if( !text.empty() ) text += ", ";
    return text + prefix + std::string(var->name);
}

static const char *localkind(const SYMBOLREC *var) {
    if( DTYPEPLAIN(var->type) == DT_STRING ) return "local string: ";
    return var->var.dimensions != 0 ? "local array: " : "local object: ";
}

static void reporterror(const ASTNODEREC *jump, ERRMSGNUM error, const SYMBOLREC *var) {
    // The line is the one noted at the jump, since the check runs over the procedure's list long
    // after the jump was read.
    ERRPOSTLINE(error, jumpdetail(jump->sym, var ? localkind(var) : "", var), jump->jump.line);
}

static void reportcrossing(const ASTNODEREC *jump, const SYMBOLREC *var) {
    // Skipping a constructor or destructor is an error, skipping a plain variable a warning.
    // Either way the check of this jump goes on, so several crossings can be reported for it.
    if( SYMBGETVARHASCTOR(var) || SYMBGETVARHASDTOR(var) )
        return reporterror(jump, ERR_BRANCH_CROSSING_LOCAL_DEFINITION, var);
    ERRWARNLINE(WARN_BRANCH_CROSSING_LOCAL_DEFINITION, jumpdetail(jump->sym, "variable: ", var), jump->jump.line);
}

static void crosscheck(JUMPVARS &vars, const ASTNODEREC *jump, SYMBOLREC *scope, int low, int high) {
    for( const SYMBOLREC *var : vars.declared(scope, low, high) ) reportcrossing(jump, var);
}

// Jumps that join at the same call share one label: if there is one right before the statement it
// is used again. The statement must have a predecessor.
static SYMBOLREC *labelbefore(ASTNODEREC *stmt) {
    if( stmt->prev->kind != NODE_LABEL )
        ASTINSERTSTMTAFTER(ASTCREATELABEL(SYMBNEWLABEL({}, SYMBOPT_DECLARE)), stmt->prev);
    return ASTUSELABEL(stmt->prev->sym);
}

namespace {
// Destructor calls in front of the jump, in the order in which they are made.
//
// From any variable on, all jumps to one label make the same calls. So after some of its own a jump joins
// an earlier one's: a thousand exits past a thousand objects would take a million.
struct JUMPDTORS {
    JUMPVARS   &vars;
    ASTNODEREC *jump;
    // Each call goes in behind the one before it, and all of them between the jump's predecessor
    // and the branch.
    ASTNODEREC *anchor = jump->left->prev;
    int         owncalls = 0;
    bool        hasjoined = false;

    void destroy(SYMBOLREC *var) {
        constexpr int MIN_OWN_CALLS = 16;  // debuggers show them at the jump's line
        // The first 16 calls are neither looked up nor noted. With 20 objects to destroy, the
        // first jump makes 20 calls and notes the last four; a second one from the same place
        // makes 16 and goes to the first one's 17th.
        ASTNODEREC **known = owncalls >= MIN_OWN_CALLS ? &vars.destructions[{ jump->sym, var }] : nullptr;
        if( known && *known ) {
            // Only the branch changes its target. `jump->sym` stays the real label, and the joined
            // code makes the remaining calls and ends with the branch to it.
            jump->left->branch.label = labelbefore(*known);
            hasjoined = true;
            return;
        }
        ASTNODEREC *stmt = ASTINSERTSTMTAFTER(ASTENDLIFE(var), anchor);
        // Nothing was left of the call, so it is neither counted nor noted, and the next one goes
        // behind the same anchor.
        if( !stmt ) return;
        if( known ) *known = stmt;
        anchor = stmt;
        ++owncalls;
    }

    void destroybetween(SYMBOLREC *scope, int low, int high) {
        const auto crossed = vars.destroyed(scope, low, high);
        // Last declared, first destroyed. After joining, nothing more may be added, as the other
        // jump's calls cover the rest.
        for( auto var = crossed.rbegin(); var != crossed.rend() && !hasjoined; ++var ) destroy(*var);
    }

    // Outwards until the label is in sight.
    void leavescopes(int labelstmt, bool backward) {
        const int jumpstmt = jump->jump.stmt;
        ASTNODEREC *scope = jump->jump.scope;
        // The jump's own block is left in any case, so callers come here only when the label is
        // not in it. In each block that is left, what was declared before the jump is destroyed.
        do {
            destroybetween(scope->sym, 0, jumpstmt);
            if( !outerscope(scope) ) break;
            scope = outerscope(scope);
        } while( !contains(scope, labelstmt) );
        // The block that holds the label is not left, but going back in it passes declarations
        // that will run again. With the label at 10 and the jump at 20, an object declared at 15
        // is destroyed.
        if( backward && jumpstmt >= labelstmt ) destroybetween(scope->sym, labelstmt, jumpstmt);
    }
};
}

// From the label's block outwards to `stop`: what is declared there before the label was never reached.
static void walkin(JUMPVARS &vars, const ASTNODEREC *jump, SYMBOLREC *stop) {
    const int  labelstmt = jump->sym->label.stmt;
    SYMBOLREC *scope = jump->sym->label.scope;
    // The label's own block is entered in any case; the walk ends at `stop` or at the procedure,
    // which has no block around it.
    do {
        crosscheck(vars, jump, scope, 0, labelstmt);
        if( scope->kind != SYMB_SCOPE || !scope->symtb ) break;
        scope = scope->symtb->owner;
    } while( scope != stop );
    // In the block that both share, only what lies between jump and label is skipped, and only
    // when jumping forwards.
    if( jump->jump.stmt < labelstmt ) crosscheck(vars, jump, scope, jump->jump.stmt, labelstmt);
}

// Brings both to the same depth, then goes outwards in step. Both must be in one procedure, whose
// node is where they meet at the latest.
static ASTNODEREC *commonscope(ASTNODEREC *a, ASTNODEREC *b) {
    const auto depth = [](const ASTNODEREC *scope) {
        int levels = 0;
        while( (scope = outerscope(scope)) ) ++levels;
        return levels;
    };
    int adepth = depth(a), bdepth = depth(b);
    for( ; adepth > bdepth; --adepth ) a = outerscope(a);
    for( ; bdepth > adepth; --bdepth ) b = outerscope(b);
    while( a != b ) {
        a = outerscope(a);
        b = outerscope(b);
    }
    return a;
}

// At module level a label belongs to the global namespace, not to the procedure that holds the
// module's code.
static bool belongshere(const SYMBOLREC *label) {
    const SYMBOLREC *owner = label->symtb->owner;
    return HINMODULECODE() ? owner == &symb.globalns : owner == env.place.proc;
}

static bool checkjump(JUMPVARS &vars, ASTNODEREC *jump) {
    const SYMBOLREC *label = jump->sym;
    if( !label->label.declared ) return false;  // the module's end reports it
    if( !belongshere(label) ) {
        reporterror(jump, ERR_BRANCHING_TO_OTHER_FUNCTIONS, nullptr);
        return false;
    }
    ASTNODEREC *const scope      = jump->jump.scope;
    SYMBOLREC *const  labelscope = label->label.scope;
    const int  jumpstmt  = jump->jump.stmt, labelstmt = label->label.stmt;
    const bool isforward = jumpstmt < labelstmt;
    JUMPDTORS  dtors{ vars, jump };

    // The label is in the jump's own block or in one nested in it, so no block is left. The depth
    // tells the two cases apart.
    if( contains(scope, labelstmt) ) {
        const bool isdeeper = jump->jump.depth < label->scope;
        if( isdeeper ) walkin(vars, jump, scope->sym);
        else if( isforward ) crosscheck(vars, jump, labelscope, jumpstmt, labelstmt);
        if( !isforward ) dtors.destroybetween(scope->sym, labelstmt, jumpstmt);
        return true;
    }

    ASTNODEREC *labelnode = labelscope->kind == SYMB_SCOPE ? labelscope->block.begin : nullptr;
    // A label at procedure level has no block node and encloses every jump of the procedure.
    // Otherwise the statement ranges are compared: a jump block of 12 to 18 lies in a label block
    // of 5 to 30, so none is entered, but one of 40 to 50 does not, and `walkin` checks the way in
    // from the common block.
    const bool  isenclosed = !labelnode
                             || (firststmt(scope) >= firststmt(labelnode) && laststmt(scope) <= laststmt(labelnode));
    if( !isenclosed ) walkin(vars, jump, commonscope(scope, labelnode)->sym);
    else if( isforward ) crosscheck(vars, jump, labelscope, jumpstmt, labelstmt);
    dtors.leavescopes(labelstmt, true);
    return true;
}

bool ASTCHECKSCOPEBREAKS(ASTNODEREC *proc) {
    const PROCBODY *body = proc->proc.body;
    JUMPVARS vars;
    for( ASTNODEREC *jump = body->breakhead; jump; jump = jump->next ) {
        // The exit lies behind all declarations that matter, so crossings are not checked;
        // everything alive at the jump is destroyed, up to the procedure's own variables. Other
        // jumps stop the loop when their label is undeclared or belongs elsewhere, while crossings
        // leave the result as it is.
        if( jump->sym == body->exit ) JUMPDTORS{ vars, jump }.leavescopes(body->laststmt, false);
        else if( !checkjump(vars, jump) ) return false;
    }
    return true;
}

// ---- scopes of initialisers

SYMBOLREC *ASTOPENINISCOPE(ASTNODEREC *owner, SYMBOLREC *&previous) {
    // Initialisers may nest, so the caller keeps the previous block and `tempsinblock` is a count.
    // The block node stays that of the statement around it. Each call needs its ASTCLOSEINISCOPE.
    previous = env.place.block;
    ++env.place.scope;
    SYMBOLREC *scope = SYMBNEWSCOPE(owner);
    env.place.block = scope;
    symb.symtb      = &scope->block.symtb;
    ++symb.tempsinblock;
    return scope;
}

void ASTCLOSEINISCOPE(SYMBOLREC *scope, SYMBOLREC *previous) {
    SYMBUNHASHSCOPESYMBOLS(scope);
    // The scope is taken out of the table around it and lives on alone with its variables,
    // reachable only through the caller's pointer, until ASTFREEINISCOPE.
    SYMBOLTB *outer = scope->symtb;
    symb.symtb = outer;
    (scope->prev ? scope->prev->next : outer->head) = scope->next;
    (scope->next ? scope->next->prev : outer->tail) = scope->prev;
    scope->prev = scope->next = nullptr;
    env.place.block = previous;
    --env.place.scope;
    --symb.tempsinblock;
    // The originals are only a pattern from here on. Whether one needs destroying moves from the
    // tracking into a flag, from which ASTCLONEINISCOPE tracks the clone.
    for( SYMBOLREC *sym = scope->block.symtb.head; sym; sym = sym->next ) {
        // The branches of IIF, ANDALSO and ORELSE have destroyed their own: the tree holds that already.
        if( sym->kind == SYMB_VAR && ASTUNTRACKTEMP(sym) ) sym->stats |= STAT_DESTROYCOPY;
    }
}

// One walk replaces all: a table of thousands of objects has as many variables in its tree.
void ASTCLONEINISCOPE(SYMBOLREC *scope, ASTNODEREC *tree) {
    // The tree is changed in place, so it has to be a copy made for this use: once its names are
    // replaced, a second walk would find none of the scope's variables in it.
    std::unordered_map<const SYMBOLREC *, SYMBOLREC *> clones;
    for( SYMBOLREC *sym = scope->block.symtb.head; sym; sym = sym->next ) {
        SYMBOLREC *clone = clones[sym] = SYMBCLONESYMBOL(sym);
        if( sym->stats & STAT_DESTROYCOPY ) ASTTRACKTEMP(clone);
    }
    if( clones.empty() ) return;
    ASTFOREACHSYMINTREE(tree, [&](SYMBOLREC *&sym) {
        // Symbols from outside the scope are not in the map and stay as they are.
        const auto found = clones.find(sym);
        if( found != clones.end() ) sym = found->second;
    });
}

void ASTFREEINISCOPE(SYMBOLREC *scope) {
    for( SYMBOLREC *sym = scope->block.symtb.head, *next; sym; sym = next ) {
        // Read before the symbol is freed. The scope goes last because the table is part of it,
        // and it must have been closed, as nothing here unlinks it.
        next = sym->next;
        SYMBFREESYMBOL(sym);
    }
    SYMBFREESYMBOL(scope);
}
