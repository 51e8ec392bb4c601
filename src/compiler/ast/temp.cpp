// Temporaries and their destruction.

#include "ast/temp.h"

#include "ast/unwind.h"

// Keeps a list of the temporaries that need a destructor, each with the scope it was made in and a
// count of its uses. Tracking appends an entry, uses raise and lower its count, and an entry whose
// count falls to 0 goes without being destroyed. A flush turns the entries of one scope into a
// tree of destructions, the newest first. What may not run gets a scope of its own, which is
// pushed before its temporaries are made, then popped, and flushed, adopted or discarded.
void ASTTEMPLISTINIT() {
    LISTSETUP(ast.tempdtors, 64);
    ast.tempscopes.clear();
    ast.lasttempscope = 0;
    ast.flushtemps    = true;
}

void ASTTEMPLISTEND() {
    ast.tempscopes.clear();
    LISTTEARDOWN(ast.tempdtors);
}

static bool ASTTEMPNEEDSDTOR(const SYMBOLREC *sym) {
    const DTYPE type = DTYPEPLAIN(sym->type);
    if( type == DT_STRING ) return true;
    if( type == DT_WSTRINGPTR ) return (sym->stats & STAT_WSTRING) != 0;  // it owns its buffer
    return sym->attrib & ATTR_OWNSBLOCK || SYMBHASDTOR(sym);
}

static uint32_t currenttempscope() { return ast.tempscopes.empty() ? TEMPSCOPE_STMT : ast.tempscopes.back(); }

void ASTTRACKTEMP(SYMBOLREC *sym) {
    if( !ASTTEMPNEEDSDTOR(sym) ) return;
    sym->var.tempdtor = LISTTAKENODE(ast.tempdtors);
    *sym->var.tempdtor = { sym, currenttempscope(), ast.lasttempscope, 0 };
}

static TEMPDTOR *findtemp(const SYMBOLREC *sym) {
    // ASTTRACKTEMP() sets the pointer only for what needs a destructor, so it is read under the
    // same condition.
    return LISTFIRSTNODE(ast.tempdtors) && ASTTEMPNEEDSDTOR(sym) ? sym->var.tempdtor : nullptr;
}

static void droptemp(TEMPDTOR *entry) {
    if( !entry ) return;
    entry->sym->var.tempdtor = nullptr;
    LISTDROPNODE(ast.tempdtors, entry);
}

bool ASTUNTRACKTEMP(SYMBOLREC *sym) {
    TEMPDTOR  *entry = findtemp(sym);
    // Read before the entry goes. One that was discarded is still listed, but counts as not due.
    const bool wasdue = entry && entry->scope != TEMPSCOPE_DISCARDED;
    droptemp(entry);
    return wasdue;
}

void ASTTEMPADDUSE(SYMBOLREC *sym) {
    if( TEMPDTOR *entry = findtemp(sym) ) ++entry->uses;
}

void ASTTEMPDROPUSE(SYMBOLREC *sym) {
    TEMPDTOR *entry = findtemp(sym);
    if( entry && --entry->uses <= 0 ) droptemp(entry);
}

// Entries from before the scope was opened are not its own, and stand first in the list.
static bool maybelong(const TEMPDTOR *entry, uint32_t scope) { return entry && entry->lastscope >= scope; }

ASTNODEREC *ASTFLUSHTEMPDTORS(uint32_t scope) {
    ASTNODEREC *tree = nullptr;
    for( TEMPDTOR *entry = LISTLASTNODE(ast.tempdtors), *older; maybelong(entry, scope); entry = older ) {
        // Taken now, as the entry may be gone when the loop steps on.
        older = LISTPREVNODE(entry);
        if( entry->scope != scope && entry->scope != TEMPSCOPE_DISCARDED ) continue;
        SYMBOLREC *sym      = entry->sym;
        const bool destroys = entry->scope == scope;
        droptemp(entry);  // first: the destructor's own VAR must not count as a use
        if( destroys ) tree = ASTCREATELINK(tree, ASTENDLIFE(sym));
    }
    // Ids start anew once nobody holds one.
    if( ast.tempscopes.empty() && !LISTFIRSTNODE(ast.tempdtors) ) ast.lasttempscope = 0;
    return tree;
}

void ASTPUSHTEMPSCOPE() { ASTPUSHTEMPSCOPE(++ast.lasttempscope); }
void ASTPUSHTEMPSCOPE(uint32_t scope) { ast.tempscopes.push_back(scope); }

uint32_t ASTPOPTEMPSCOPE() {
    // Needs a push before it: back() of an empty vector is undefined.
    const uint32_t scope = ast.tempscopes.back();
    ast.tempscopes.pop_back();
    return scope;
}

// For adoption the scope must be popped already, or the current scope would be this one and
// nothing would change.
static void ASTTEMPSCOPEREASSIGN(uint32_t scope, uint32_t newscope) {
    for( TEMPDTOR *entry = LISTLASTNODE(ast.tempdtors); maybelong(entry, scope); entry = LISTPREVNODE(entry) ) {
        if( entry->scope == scope ) entry->scope = newscope;
    }
}

// What holds the scope may be conditional itself, as in "a andalso len( f( T( 1 ) ) ) > 0".
void ASTTEMPSCOPEADOPT(uint32_t scope) { ASTTEMPSCOPEREASSIGN(scope, currenttempscope()); }
void ASTTEMPSCOPEDISCARD(uint32_t scope) { ASTTEMPSCOPEREASSIGN(scope, TEMPSCOPE_DISCARDED); }
