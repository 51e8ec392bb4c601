// Flags tell which variables are alive, and one way through all of them leads to the handlers.

#include "ast/unwind.h"

#include "ast/assign.h"
#include "ast/bop.h"
#include "ast/branch.h"
#include "ast/build.h"
#include "ast/const.h"
#include "ast/init.h"
#include "ast/mem.h"
#include "ast/proc.h"
#include "ast/tree.h"
#include "ast/var.h"
#include "backend/ir.h"
#include "core/env.h"
#include "runtime-calls/error.h"
#include "symbols/label.h"
#include "symbols/linker-name.h"
#include "symbols/member.h"
#include "symbols/struct.h"
#include "symbols/var.h"

#include <algorithm>
#include <climits>

// Without block scopes, variables are constructed at the procedure's start and live until its end.
static bool maybejumped() { return CORELANGHAS(LANG_SCOPE); }

static SYMBOLREC *newlabel() { return SYMBNEWLABEL({}, SYMBOPT_DECLARE); }

// ---- the life of a variable

static ASTNODEREC *lifenode(NODEKIND kind, SYMBOLREC *var, ASTNODEREC *destroy = nullptr) {
    ASTNODEREC *node = ASTALLOCNODE(kind, DT_NONE);
    node->sym  = var;
    node->left = destroy;
    return node;
}

ASTNODEREC *ASTBEGINLIFE(SYMBOLREC *var) {
    if( !maybejumped() || !((var->attrib & ATTR_TEMP) || SYMBISCONSTRUCTEDHERE(var)) ) return nullptr;
    if( !(var->stats & STAT_IMPLICIT) ) var->attrib |= ATTR_JUMPEDOVER;
    return lifenode(NODE_BEGINLIFE, var);
}

ASTNODEREC *ASTENDLIFE(SYMBOLREC *var) {
    ASTNODEREC *destroy = ASTDESTROYVAR(var, !(var->attrib & ATTR_TEMP));
    if( !maybejumped() || !destroy ) return destroy;
    ASTSETNODETYPE(destroy, DT_ANY);  // nobody asks for the call's result
    var->attrib |= ATTR_MORTAL;
    return lifenode(NODE_ENDLIFE, var, destroy);
}

static ASTNODEREC *flagof(const SYMBOLREC *var) {
    return ASTCREATEVAR(env.place.proc->proc.ext->flagsalive, var->var.alive - 1, DT_UBYTE);
}

// Only a procedure with error handlers has flags.
static void setflag(const SYMBOLREC *var, bool isalive) {
    if( env.place.proc->proc.ext->flagsalive && var->var.alive )
        ASTLOWERNODE(ASTCREATEASSIGN(flagof(var), ASTCREATECONSTINT(isalive)));
}

void ASTLOWERBIRTH(const SYMBOLREC *temp) { setflag(temp, true); }

VREGREC *ASTLOADBEGINLIFE(ASTNODEREC *node) {
    setflag(node->sym, true);
    return nullptr;
}

// if( alive == 0 ) goto dead; alive = 0; destroy; dead:
VREGREC *ASTLOADENDLIFE(ASTNODEREC *node) {
    SYMBOLREC *var = node->sym, *dead = var->attrib & ATTR_MAYBEDEAD ? newlabel() : nullptr;
    if( dead )
        ASTLOWERNODE(ASTCREATEBOP(OP_EQ, flagof(var), ASTCREATECONSTINT(0), dead, BOP_NONE));
    setflag(var, false);  // first: the destructor may fail
    ASTLOWERNODE(node->left);
    return dead ? ASTLOWERNODE(ASTCREATELABEL(dead, false)) : nullptr;
}

constexpr unsigned MAYHAVEFLAG = ATTR_MORTAL | ATTR_JUMPEDOVER;

// Those of the kind, with the statement that ends their block: what was constructed last comes first.
template <typename VISIT>
static void foreachvar(const SYMBOLTB &table, unsigned attribs, VISIT visit, int blockend = INT_MAX) {
    for( SYMBOLREC *sym = table.tail; sym; sym = sym->prev ) {
        if( sym->kind == SYMB_SCOPE ) foreachvar(sym->block.symtb, attribs, visit, sym->block.begin->block.laststmt);
        else if( sym->kind == SYMB_VAR && sym->attrib & attribs ) visit(sym, blockend);
    }
}

// One array: variables of their own would have the C compiler follow each through all the ways to the handlers.
static void addflags(int64_t count) {
    if( count == 0 ) return;
    const ARRAYDIM flags = { 1, count };
    SYMBOLREC *&sym = env.place.proc->proc.ext->flagsalive;
    sym = SYMBADDVAR({ .name = SYMBMAKETEMPNAME(), .type = DT_UBYTE, .dimensions = 1, .dimtb = &flags });
    sym->stats |= STAT_IMPLICIT;
    ASTNODEREC *clear = ASTCREATEMEM(OP_MEMCLEAR, ASTCREATEVAR(sym), ASTCREATECONSTINT(count));
    ASTINSERTDECLSTMT(ASTCREATELINK(ASTCREATEDECL(sym), clear));
}

static void jumpif(OPCODE relation, ASTNODEREC *value, int number, SYMBOLREC *label) {
    ASTNODEREC *condition = ASTCREATEBOP(relation, value, ASTCREATECONSTINT(number));
    ASTAPPENDSTMT(ASTCREATECONDJUMP(condition, label, JUMP_IFTRUE));
}

static void endifalive(SYMBOLREC *var, int = 0) {
    SYMBOLREC *dead = newlabel();
    jumpif(OP_EQ, flagof(var), 0, dead);
    ASTAPPENDSTMT(ASTENDLIFE(var));
    ASTAPPENDSTMT(ASTCREATELABEL(dead));
}

// No code of the program makes or destroys such a record.
static bool isplain(const SYMBOLREC *udt) {
    for( const SYMBOLREC *member : { SYMBSTRUCTCTORS(udt), SYMBSTRUCTDTOR(udt) } )
        if( member && !(member->attrib & ATTR_GENERATED) ) return false;
    for( const SYMBOLREC *field = SYMBSTRUCTFIRSTFIELD(udt); field; field = SYMBSTRUCTNEXTFIELD(field) )
        if( DTYPEPLAIN(field->type) == DT_STRUCT && !isplain(field->subtype) ) return false;
    return true;
}

// As DIM does without a value. Null where that takes a constructor of the program.
static ASTNODEREC *constructplainly(SYMBOLREC *var) {
    const bool isdynamic = var->attrib & ATTR_DYNAMIC;
    if( !isdynamic && DTYPEPLAIN(var->type) == DT_STRUCT && !isplain(var->subtype) ) return nullptr;
    SYMBOLREC  *desc = var->var.desc;
    ASTNODEREC *fill = desc ? ASTTYPEINIEXPANDTOSYM(desc, ASTARRAYDESCINI(desc, var), false) : nullptr;
    return ASTCREATELINK(fill, ASTDEFAULTVALUE(var));
}

// An object without its constructor is no more than empty memory.
static void beginifdead(SYMBOLREC *var) {
    SYMBOLREC *alive = newlabel();
    jumpif(OP_NE, flagof(var), 0, alive);
    if( ASTNODEREC *construct = constructplainly(var) ) {
        ASTAPPENDSTMT(ASTCREATELINK(construct, ASTBEGINLIFE(var)));
    } else {
        ASTAPPENDSTMT(ASTCREATEMEM(OP_MEMCLEAR, ASTCREATEVAR(var), ASTCREATECONSTINT(SYMBGETREALSIZE(var))));
        var->attrib |= ATTR_MAYBEDEAD;
    }
    ASTAPPENDSTMT(ASTCREATELABEL(alive));
}

// ---- the way to a handler

SYMBOLREC *ASTHANDLERENTRY(SYMBOLREC *label) {
    ASTUSELABEL(label);
    if( !maybejumped() ) return label;
    if( !label->label.entry ) {
        SYMBOLREC *&handlers = env.place.procnode->proc.body->handlers;
        label->label.entry = SYMBNEWLABEL();
        label->label.nexthandler = handlers;
        handlers = label;
    }
    return label->label.entry;
}

// RESUME goes back to blocks that the error has left: what lives there has to wait for the procedure's end.
static bool maycomeback(const SYMBOLREC *proc) { return proc->proc.ext->flags & PROCEXT_RESUME; }

namespace {
// One way for all handlers of a procedure: most of it is the same for them.
class HANDLERWAY {
    std::vector<SYMBOLREC *> handlers;  // in the order of the source
    SYMBOLREC *chosen = SYMBADDTEMPVAR(DT_INTEGER);  // the statement of the one that the error goes to
    const bool comesback = maycomeback(env.place.proc);

    // entry: chosen = statement; goto way
    void enter() {
        SYMBOLREC *way = newlabel();
        for( SYMBOLREC *label : handlers ) {
            ASTAPPENDSTMT(ASTCREATELABEL(label->label.entry));
            ASTAPPENDSTMT(ASTASSIGNSYMINT(chosen, label->label.stmt));
            if( label != handlers.back() ) ASTAPPENDSTMT(ASTCREATEBRANCH(OP_JMP, way));
        }
        ASTAPPENDSTMT(ASTCREATELABEL(way));
    }

    // Those that see the variable stand one behind the other: behind its declaration, and in its block.
    auto seeing(const SYMBOLREC *var, int blockend) const {
        const auto isbefore = [](const SYMBOLREC *label, int stmt) { return label->label.stmt < stmt; };
        const auto first = std::lower_bound(handlers.begin(), handlers.end(), var->var.jumpstmt + 1, isbefore);
        return std::pair(first, std::lower_bound(first, handlers.end(), blockend, isbefore));
    }

    void pass(SYMBOLREC *var, int blockend) {
        const auto [first, last] = seeing(var, blockend);
        if( first == last || var->attrib & ATTR_TEMP ) return leave(var);

        SYMBOLREC *unseen = newlabel(), *done = newlabel();
        if( first != handlers.begin() ) jumpif(OP_LT, ASTCREATEVAR(chosen), (*first)->label.stmt, unseen);
        if( last != handlers.end() ) jumpif(OP_GE, ASTCREATEVAR(chosen), (*last)->label.stmt, unseen);
        beginifdead(var);
        if( first == handlers.begin() && last == handlers.end() ) return;
        ASTAPPENDSTMT(ASTCREATEBRANCH(OP_JMP, done));
        ASTAPPENDSTMT(ASTCREATELABEL(unseen));
        leave(var);
        ASTAPPENDSTMT(ASTCREATELABEL(done));
    }

    void leave(SYMBOLREC *var) {
        if( !comesback && var->attrib & ATTR_MORTAL ) endifalive(var);
    }

    // if( chosen = statement ) goto handler
    void arrive() {
        for( SYMBOLREC *label : handlers ) {
            if( label == handlers.back() ) ASTAPPENDSTMT(ASTCREATEBRANCH(OP_JMP, label));
            else jumpif(OP_EQ, ASTCREATEVAR(chosen), label->label.stmt, label);
        }
    }

public:
    explicit HANDLERWAY(SYMBOLREC *newest) {
        for( SYMBOLREC *label = newest; label; label = label->label.nexthandler ) handlers.push_back(label);
        std::sort(handlers.begin(), handlers.end(),
                  [](const SYMBOLREC *a, const SYMBOLREC *b) { return a->label.stmt < b->label.stmt; });
    }

    // What needs no destructor needs a flag only where a handler sees it.
    int64_t numberflags(const SYMBOLTB &variables) const {
        int64_t count = 0;
        foreachvar(variables, MAYHAVEFLAG, [&](SYMBOLREC *var, int blockend) {
            const auto [first, last] = seeing(var, blockend);
            if( var->attrib & ATTR_MORTAL || first != last ) var->var.alive = ++count;
        });
        return count;
    }

    void write(const SYMBOLTB &variables) {
        enter();
        foreachvar(variables, MAYHAVEFLAG, [this](SYMBOLREC *var, int blockend) { pass(var, blockend); });
        arrive();
    }
};
}

void ASTWRITEHANDLERWAY(ASTNODEREC *proc) {
    const PROCBODY *body = proc->proc.body;
    if( !body->handlers ) return;
    const SYMBOLTB &variables = proc->sym->proc.ext->symtb;
    HANDLERWAY way(body->handlers);
    addflags(way.numberflags(variables));
    ASTAPPENDSTMT(ASTCREATEBRANCH(OP_JMP, body->exit));
    way.write(variables);
}

// ---- RESUME behind a wrong index or pointer

SYMBOLREC *ASTLABELBEHIND() {
    if( !ast.behind || !COREOPTIONGET(OPT_RESUME) ) return nullptr;
    if( !*ast.behind ) *ast.behind = newlabel();
    return *ast.behind;
}

template <typename VISIT>
static void foreachnode(ASTNODEREC *tree, VISIT visit) {
    for( ; tree; tree = tree->right ) {
        visit(tree);
        foreachnode(tree->left, visit);
    }
}

static bool ischeck(const ASTNODEREC *node) { return node->kind == NODE_BOUNDCHK || node->kind == NODE_PTRCHK; }

// What the statement would have made is there when the program goes on behind it.
static void constructifmissed(SYMBOLREC *var) {
    if( var->var.alive ) beginifdead(var);
    else ASTAPPENDSTMT(constructplainly(var));
}

// again:
//     statement, whose checks go to failed
// next:
//     ...
//     goto exit
// missed:
//     what the statement would have made
//     goto next
// failed:                 one for each line
//     goto *zq_ErrorThrowEx(number, line, module, again, missed)
static void resumebehind(ASTNODEREC *stmt) {
    SYMBOLREC *again = newlabel(), *missed = newlabel(), *next = nullptr;
    std::vector<ASTNODEREC *> checks;
    ASTAPPENDSTMT(ASTCREATELABEL(missed));
    foreachnode(stmt, [&](ASTNODEREC *node) {
        if( node->kind == NODE_BEGINLIFE ) constructifmissed(node->sym);
        if( !ischeck(node) ) return;
        checks.push_back(node);
        if( !next ) next = node->check.behind;
    });
    if( !next ) {
        next = newlabel();
        ASTINSERTSTMTAFTER(ASTCREATELABEL(next), stmt);
    }
    ASTINSERTSTMTAFTER(ASTCREATELABEL(again), stmt->prev);
    ASTAPPENDSTMT(ASTCREATEBRANCH(OP_JMP, next));
    const ASTNODEREC *last = nullptr;
    for( ASTNODEREC *check : checks ) {
        if( last && last->kind == check->kind && last->check.line == check->check.line ) {
            check->check.failed = last->check.failed;
            continue;
        }
        last = check;
        ASTAPPENDSTMT(ASTCREATELABEL(check->check.failed = newlabel()));
        ASTAPPENDSTMT(RTLTHROWCHECKED(check, again, missed));
    }
}

void ASTRESUMEBEHINDCHECKS(ASTNODEREC *proc) {
    if( !maycomeback(proc->sym) ) return;
    std::vector<ASTNODEREC *> failing;
    for( ASTNODEREC *stmt = proc->left; stmt; stmt = stmt->next )
        if( ASTMAYFAIL(stmt) ) failing.push_back(stmt);
    if( failing.empty() ) return;
    ASTAPPENDSTMT(ASTCREATEBRANCH(OP_JMP, proc->proc.body->exit));
    for( ASTNODEREC *stmt : failing ) resumebehind(stmt);
}

void ASTENDLIVESLEFT(ASTNODEREC *proc) {
    if( proc->proc.body->handlers && maycomeback(proc->sym) )
        foreachvar(proc->sym->proc.ext->symtb, ATTR_MORTAL, endifalive);
}
