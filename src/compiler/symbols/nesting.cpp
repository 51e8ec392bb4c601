/*
 * Opens and closes blocks on a stack, which decides where new symbols go and which tables names
 * are looked up in. A push saves the current tables, the namespace and the tail of the list of
 * visible tables; pops must follow in reverse order, and each takes tables off until that tail is
 * back. An open type is noted on a list of its own, while an open namespace counts a use of what
 * it imports.
 */
#include "symbols/nesting.h"

#include "symbols/lookup.h"
#include "symbols/namespace.h"

SYMBNESTINGSTATE symbnesting;

void SYMBNESTINGSINIT() { symbnesting = {}; }

static SYMBHASHTB *hashtbof(SYMBOLREC *ns) { return &ns->ns.hashtb; }

// While a block is open its own table is searched before the import hash, which gets what is new at the end.
static void showopen(SYMBOLREC *ns) { HNSEXTENSION(ns)->usecount++; }

static void showimported(SYMBOLREC *ns) {
    ns->ns.ext->usecount--;
    if( !SYMBISSTRUCT(ns) && ns->ns.ext->importerhead ) SYMBHASHLISTINSERTNAMESPACE(ns);
}

bool SYMBISOPEN(const SYMBOLREC *ns) { return ns->ns.hashtb.prev || ns == &symb.globalns; }

void SYMBPUSHNESTING(SYMBOLREC *sym, bool withparents) {
    symbnesting.open.push_back({ sym, symb.symtb, symb.hashtb, symb.ns, symb.hashtail });
    if( sym->kind == SYMB_PROC ) {
        symb.symtb = &sym->proc.ext->symtb;
        return;
    }

    symb.symtb = &sym->ns.symtb;
    symb.hashtb = hashtbof(sym);
    symb.ns = sym;
    if( sym == &symb.globalns ) return;  // visible anyway

    // A constructor may stand in another namespace, whose parents are open already.
    SYMBHASHTB *inner = nullptr;
    for( SYMBOLREC *ns = sym; ns && !SYMBISOPEN(ns); ns = withparents ? SYMBNAMESPACEOF(ns) : nullptr ) {
        showopen(ns);
        // Parents go in front of the inner table, so the tail stays with `sym` and the pop still
        // finds them all after the saved tail.
        if( inner ) SYMBHASHLISTADDBEFORE(inner, hashtbof(ns));
        else SYMBHASHLISTADD(hashtbof(ns));
        inner = hashtbof(ns);
    }

    if( SYMBISSTRUCT(sym) ) {
        symbnesting.opentypes.push_back(sym);
    } else {
        for( SYMBOLREC *import = HNSEXTENSION(sym)->importhead; import; import = import->import.importnext )
            if( import->import.source ) HNSADDUSE(import->import.source);
    }
}

void SYMBPOPNESTING() {
    const NESTING nesting = symbnesting.open.back();
    symbnesting.open.pop_back();
    symb.symtb = nesting.symtb;
    SYMBOLREC *sym = nesting.sym;
    if( sym->kind == SYMB_PROC ) return;
    symb.hashtb = nesting.hashtb;
    symb.ns = nesting.ns;
    if( sym == &symb.globalns ) return;

    if( SYMBISSTRUCT(sym) ) {
        symbnesting.opentypes.pop_back();
    } else {
        for( SYMBOLREC *import = sym->ns.ext->importhead; import; import = import->import.importnext )
            if( import->import.source ) HNSDROPUSE(import->import.source);
    }

    while( symb.hashtail != nesting.hashtail ) {
        // The owner is read first, since the deletion moves the tail.
        SYMBOLREC *ns = symb.hashtail->owner;
        SYMBHASHLISTDEL(symb.hashtail);
        showimported(ns);
    }
}
