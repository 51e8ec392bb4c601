// Room in the frame for large temporaries.
//
// A call that returns a structure fills a temporary, and nobody reads it when its statement is over. So
// statements use the same ones in turn: each temporary becomes the first of its type and block that its
// statement does not use yet.
//
// One stays what it is when several statements name it, as with WITH, and when somebody may have kept its
// address: a variable, or a procedure that got it.

#include "ast/room.h"

#include <map>
#include <unordered_map>
#include <utility>
#include <vector>

#include "ast/scope.h"
#include "symbols/symb.h"

namespace {
struct LARGETEMP {
    const ASTNODEREC *stmt     = nullptr;  // that names it
    bool              isshared = true;
    SYMBOLREC        *becomes  = nullptr;
};

// Temporaries of one type in one block that others become
struct TEMPPOOL {
    std::vector<SYMBOLREC *> temps;
    size_t            used = 0;            // by this statement:
    const ASTNODEREC *stmt = nullptr;
};

class LARGETEMPS {
    std::unordered_map<const SYMBOLREC *, LARGETEMP> temps;
    std::map<std::pair<const SYMBOLTB *, const SYMBOLREC *>, TEMPPOOL> pools;
    std::vector<SYMBOLREC **> names;       // where trees name them, statement by statement
    const ASTNODEREC *stmt = nullptr;      // the one being searched

    void notename(SYMBOLREC *&name, bool iskept);
    void search(ASTNODEREC *tree, bool iskept);
    SYMBOLREC *successor(SYMBOLREC *temp, const ASTNODEREC *user);

public:
    void collect(const SYMBOLTB &table);
    size_t count() const { return temps.size(); }
    void searchstmt(ASTNODEREC *tree);
    void share();
};
}

bool ASTSHARESROOM(int64_t bytes) {
    constexpr int64_t LARGE = 1024;  // a frame has room for thousands of smaller ones
    return bytes >= LARGE && ASTBLOCKSSHAREROOM();
}

static bool islargetemp(const SYMBOLREC *sym) {
    return sym->kind == SYMB_VAR && (sym->attrib & ATTR_TEMP) && DTYPEPLAIN(sym->type) == DT_STRUCT
           && ASTSHARESROOM(sym->length);
}

void LARGETEMPS::collect(const SYMBOLTB &table) {
    for( const SYMBOLREC *sym = table.head; sym; sym = sym->next ) {
        if( sym->kind == SYMB_SCOPE ) collect(sym->block.symtb);
        else if( islargetemp(sym) ) temps.try_emplace(sym);
    }
}

// ---- who names them

void LARGETEMPS::notename(SYMBOLREC *&name, bool iskept) {
    if( !name || !islargetemp(name) ) return;
    const auto found = temps.find(name);
    if( found == temps.end() ) return;
    LARGETEMP &temp = found->second;
    if( iskept || (temp.stmt && temp.stmt != stmt) ) temp.isshared = false;
    temp.stmt = stmt;
    names.push_back(&name);
}

// An address that the runtime library takes is read at once, unless it is handed on, as to a thread.
static bool isreadatonce(const SYMBOLREC *param) {
    if( param->param.mode == PARAMMODE_BYREF || param->param.mode == PARAMMODE_BYDESC ) return true;
    return DTYPEISPTR(param->type) && DTYPEISCHARS(DTYPEDROPPTR(param->type));
}

// Whoever gets a reference or a pointer may keep it, as a constructor does. But an object with a destructor is
// destroyed behind the statement, whoever still refers to it.
static bool takesaddress(const ASTNODEREC *arg) {
    const SYMBOLREC *param = arg->sym;
    if( (param->symtb->owner->stats & STAT_RTL) && isreadatonce(param) ) return false;
    if( param->param.mode == PARAMMODE_BYREF ) return !SYMBHASDTOR(param);
    return param->param.mode == PARAMMODE_BYDESC || DTYPEISPTR(arg->left->type);
}

static bool makesnumber(const ASTNODEREC *conv) { return DTYPEISPTR(conv->left->type) && !DTYPEISPTR(conv->type); }

// `iskept`: an address that the tree yields may be read when the statement is over.
void LARGETEMPS::search(ASTNODEREC *tree, bool iskept) {
    for( ; tree; tree = tree->right ) {
        notename(tree->sym, iskept);
        switch( tree->kind ) {
        case NODE_CALL:
            notename(tree->call.result, iskept);
            for( COPYBACK *entry = tree->call.copybacks; entry; entry = entry->next ) search(entry->source, false);
            search(tree->left, iskept);
            break;
        case NODE_ARG:
            search(tree->left, iskept || takesaddress(tree));
            break;
        case NODE_CONV:
            search(tree->left, iskept || makesnumber(tree));
            break;
        case NODE_ASSIGN:
            search(tree->left, false);
            if( DTYPEISPTR(tree->left->type) ) iskept = true;
            break;
        default:
            search(tree->left, iskept);
            break;
        }
    }
}

void LARGETEMPS::searchstmt(ASTNODEREC *tree) {
    stmt = tree;
    search(tree, false);
}

// ---- sharing

SYMBOLREC *LARGETEMPS::successor(SYMBOLREC *temp, const ASTNODEREC *user) {
    TEMPPOOL &pool = pools[{ temp->symtb, temp->subtype }];
    if( pool.stmt != user ) pool.used = 0;
    pool.stmt = user;
    if( pool.used == pool.temps.size() ) pool.temps.push_back(temp);
    return pool.temps[pool.used++];
}

void LARGETEMPS::share() {
    std::vector<SYMBOLREC *> unused;
    for( SYMBOLREC **name : names ) {
        LARGETEMP &temp = temps[*name];
        if( !temp.isshared ) continue;
        if( !temp.becomes ) {
            temp.becomes = successor(*name, temp.stmt);
            if( temp.becomes != *name ) unused.push_back(*name);
        }
        *name = temp.becomes;
    }
    for( SYMBOLREC *temp : unused ) SYMBDELSYMBOL(temp, false);
}

void ASTSHARETEMPROOM(ASTNODEREC *proc) {
    LARGETEMPS temps;
    temps.collect(proc->sym->proc.ext->symtb);
    if( temps.count() < 2 ) return;
    for( ASTNODEREC *stmt = proc->left; stmt; stmt = stmt->next ) temps.searchstmt(stmt);
    temps.share();
}
