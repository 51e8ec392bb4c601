/*
 * Name lookup runs over two structures: a linked list of visible tables, walked from symb.hashtail
 * back through `prev`, and a hash of what imported namespaces hold. Within a table, symbols of one
 * name hang together by `hashnext`; where several scopes answer, chain entries link them by
 * `next`. SYMBLOOKUP settles keywords first and then takes one route inside a structure and
 * another elsewhere. The resulting chain goes to one of the SYMBFIND functions, which picks the
 * symbol that fits. Tables and namespaces have to be entered before a lookup can see them.
 */
#include "symbols/lookup.h"

#include "symbols/namespace.h"
#include "symbols/nesting.h"
#include "symbols/var.h"

#include <algorithm>
#include <vector>

// ---- visible tables

SYMBOLREC *SYMBFINDIN(const SYMBHASHTB *table, const NAMEKEY &name) {
    // Gives the first symbol of the name, or null; callers walk `hashnext` for the others.
    return HASHSEARCH(table->names, name.text, name.code);
}

void SYMBHASHLISTADD(SYMBHASHTB *table) {
    table->prev = symb.hashtail;
    table->next = nullptr;
    if( symb.hashtail ) symb.hashtail->next = table;
    symb.hashtail = table;
}

// The tail stays as it is: `present` still stands behind the new table, so a search from the tail
// meets `present` first.
void SYMBHASHLISTADDBEFORE(SYMBHASHTB *present, SYMBHASHTB *table) {
    table->prev = present->prev;
    table->next = present;
    if( present->prev ) present->prev->next = table;
    present->prev = table;
}

void SYMBHASHLISTDEL(SYMBHASHTB *table) {
    // The table must be in the list. One without a `next` counts as the tail, and symb.hashtail
    // then takes over its `prev`.
    if( table->prev ) table->prev->next = table->next;
    (table->next ? table->next->prev : symb.hashtail) = table->prev;
    table->prev = table->next = nullptr;
}

// The node inserted last for the name, or null; those of other namespaces follow through `next`.
static IMPORTNODE *importnodes(const NAMEKEY &name) {
    return static_cast<IMPORTNODE *>(HASHFINDCODED(symb.importhash, name.text, name.code));
}

static IMPORTNODE *nodeof(const SYMBOLREC *ns, IMPORTNODE *node) {
    while( node && SYMBNAMESPACEOF(node->sym) != ns ) node = static_cast<IMPORTNODE *>(node->next);
    return node;
}

// Can be called again when the namespace has grown: it goes on behind the symbol of the last node
// instead of starting at the head. Symbols behind that one may be met twice, which only sets the
// same node again.
void SYMBHASHLISTINSERTNAMESPACE(SYMBOLREC *ns) {
    SYMBNSEXT *ext = HNSEXTENSION(ns);
    const bool isfirsttime = !ext->membershead;
    for( SYMBOLREC *sym = isfirsttime ? ns->ns.symtb.head : ext->memberstail->sym->next; sym; sym = sym->next ) {
        // one node stands for all symbols of a name
        if( !sym->leads ) continue;
        IMPORTNODE *old = importnodes({ sym->name, sym->hash });
        // Only a name with another symbol in the same table can have a node already, and at the
        // first call none has. The node then moves on to the symbol that leads now, so that
        // walking `hashnext` from it reaches the older ones too.
        if( IMPORTNODE *present = sym->hashnext && !isfirsttime ? nodeof(ns, old) : nullptr ) {
            present->sym = sym;
            continue;
        }

        IMPORTNODE *node = LISTTAKENODE(symb.importnodes);
        *node = {};
        node->sym = sym;
        node->isimport = true;

        STRHASHITEM *item = nullptr;
        // All nodes of a name share one hash item, whose data is the newest node. If A and then B
        // hold X, the item leads to B's node and that one to A's.
        if( old ) {
            item = old->item;
            item->data = node;
            old->prev = node;
            node->next = old;
        } else {
            item = HASHINSERTCODED(symb.importhash, sym->name, node, sym->hash);
        }
        node->item = item;

        (ext->memberstail ? ext->memberstail->nextmember : ext->membershead) = node;
        ext->memberstail = node;
    }
}

// Each node is unlinked from the nodes of its name. With B's node before A's, removing A only ends
// B's `next`; removing B makes A's node the item's data; removing the last one takes the item out
// of the hash.
void SYMBHASHLISTREMOVENAMESPACE(SYMBOLREC *ns) {
    SYMBNSEXT *ext = ns->ns.ext;
    if( !ext ) return;
    for( IMPORTNODE *node = ext->membershead, *following; node; node = following ) {
        // Read first, because the node goes back to the pool below.
        following = node->nextmember;
        auto *next = static_cast<IMPORTNODE *>(node->next);
        if( next ) next->prev = node->prev;
        if( node->prev ) node->prev->next = next;
        else if( next ) node->item->data = next;
        else HASHREMOVE(symb.importhash, node->item);
        LISTDROPNODE(symb.importnodes, node);
    }
    // An empty list makes the next insertion start again at the first symbol.
    ext->membershead = ext->memberstail = nullptr;
}

// A lookup costs no allocation: each one overwrites the oldest results.
static constexpr size_t CHAINRING = 4096;
static SYMBCHAIN chainring[CHAINRING];
static size_t    chainindex;

// An entry is handed out again after 4096 further ones: index 4095 is followed by 0. Long chains
// use up the ring faster, as each of their entries counts.
static SYMBCHAIN *CHAINPOOLNEXT() {
    chainindex = (chainindex + 1) % CHAINRING;
    return &chainring[chainindex];
}

// The entry is cleared because it may still hold the `next` of an old result, which would hang
// foreign symbols onto the new one.
SYMBCHAIN *SYMBNEWCHAINPOOL(SYMBOLREC *sym) {
    SYMBCHAIN *entry = CHAINPOOLNEXT();
    *entry = {};
    entry->sym = sym;
    return entry;
}

static SYMBCHAIN *newimportentry(SYMBOLREC *sym) {
    SYMBCHAIN *entry = SYMBNEWCHAINPOOL(sym);
    entry->isimport = true;
    return entry;
}

// ---- lookup

// An unnamed inner type has no table of its own.
static SYMBOLREC *findmember(const SYMBOLREC *ns, const NAMEKEY &name) {
    return ns->ns.hashtb.names.slots ? SYMBFINDIN(&ns->ns.hashtb, name) : nullptr;
}

// Null for anything but a structure with a base, which ends the loops that climb through the
// bases.
static SYMBOLREC *baseof(const SYMBOLREC *ns) {
    return SYMBISSTRUCT(ns) && ns->udt.base ? ns->udt.base->subtype : nullptr;
}

// Calls back for each import that holds the name; those of a type's bases follow its own.
template<class FOUND>
static void foreachimported(SYMBOLREC *ns, const NAMEKEY &name, FOUND found) {
    for( ; ns; ns = baseof(ns) ) {
        for( SYMBOLREC *import = ns->ns.ext ? ns->ns.ext->importhead : nullptr; import;
             import = import->import.importnext ) {
            SYMBOLREC *source = import->import.source;
            if( SYMBOLREC *sym = source ? findmember(source, name) : nullptr ) found(sym, source);
        }
    }
}

// What a structure's bases and enums hold under the name
static SYMBCHAIN *HLOOKUPIMPORTLIST(SYMBOLREC *udt, const NAMEKEY &name) {
    SYMBCHAIN *head = nullptr, **tail = &head;
    foreachimported(udt, name, [&](SYMBOLREC *sym, const SYMBOLREC *source) {
        // A table can also hold symbols that belong to another owner. Of these only the members of
        // enums count here.
        const SYMBOLREC *owner = sym->symtb->owner;
        if( owner != source && DTYPEBASE(owner->type) != DT_ENUM ) return;
        *tail = newimportentry(sym);
        tail = &(*tail)->next;
    });
    return head;
}

// Skips only the local variables at the front; what is returned may have others behind it.
static SYMBOLREC *behindlocals(SYMBOLREC *sym) {
    while( sym && sym->kind == SYMB_VAR && (sym->attrib & ATTR_LOCAL) ) sym = sym->hashnext;
    return sym;
}

// What the namespaces that `ns` imports hold under the name, in the order of the imports: what a namespace declares
// itself comes before what it imports. The import hash names them; it lacks what open blocks have added.
static SYMBCHAIN *HLOOKUPIMPORTHASH(const SYMBOLREC *ns, const NAMEKEY &name) {
    struct FOUND {
        int        number;  // of the import
        SYMBOLREC *sym;
    };
    // Static, so that its memory serves again; a lookup must not start another one of this kind
    // before it is done.
    static std::vector<FOUND> found;
    found.clear();
    const auto add = [&](SYMBOLREC *sym, const SYMBOLREC *source) {
        if( const SYMBOLREC *import = sym ? HIMPORTOF(source, ns) : nullptr )
            found.push_back({ import->import.number, sym });
    };
    for( const SYMBCHAIN *node = importnodes(name); node; node = node->next ) {
        const SYMBOLREC *source = SYMBNAMESPACEOF(node->sym);
        // Open namespaces are left to the loop below, which searches their tables directly.
        // Without this test they would be found twice.
        if( !SYMBISOPEN(source) ) add(node->sym, source);
    }
    for( const SYMBHASHTB *table = symb.hashtail; table != &symb.globalns.ns.hashtb; table = table->prev )
        add(behindlocals(SYMBFINDIN(table, name)), table->owner);

    // Sorted downwards because each entry is put in front of the last: 3, 2, 1 becomes the chain
    // 1, 2, 3.
    std::sort(found.begin(), found.end(), [](const FOUND &a, const FOUND &b) { return a.number > b.number; });
    SYMBCHAIN *head = nullptr;
    for( const FOUND &last : found ) {
        SYMBCHAIN *entry = newimportentry(last.sym);
        entry->next = head;
        head = entry;
    }
    return head;
}

// A name that so many visible namespaces hold is ambiguous: the rest of its nodes follow as they are.
static constexpr int MANY_IMPORTS = 64;

// Open blocks count what they import. The body of a member behind END NAMESPACE opens the namespaces around it, too:
// theirs are looked up, as there may be thousands for each body.
static bool isvisible(const SYMBOLREC *source) {
    // Nodes come only from SYMBHASHLISTINSERTNAMESPACE, which works with the extension, so it is
    // there for their namespaces.
    if( source->ns.ext->usecount > 0 ) return true;
    for( const SYMBOLREC *ns = symb.ns; ns != &symb.globalns; ns = SYMBNAMESPACEOF(ns) )
        if( !SYMBISSTRUCT(ns) && HIMPORTOF(source, ns) ) return true;
    return false;
}

// What the open types import, the innermost first, and then the visible namespaces
static SYMBCHAIN *lookupvisibleimports(const NAMEKEY &name) {
    SYMBCHAIN *head = nullptr, **tail = &head;
    // These come before the namespaces, so a search through the chain prefers what a type imports.
    for( auto type = symbnesting.opentypes.rbegin(); type != symbnesting.opentypes.rend(); ++type ) {
        foreachimported(*type, name, [&](SYMBOLREC *sym, const SYMBOLREC *) {
            *tail = newimportentry(sym);
            tail = &(*tail)->next;
        });
    }
    SYMBCHAIN *node = importnodes(name);
    // Only visible nodes count towards the limit. When it is reached, the chain ends in the hash's
    // own nodes, unfiltered, so nobody may relink the result; otherwise `node` is null and closes
    // the chain.
    for( int found = 0; node && found < MANY_IMPORTS; node = node->next ) {
        if( !isvisible(SYMBNAMESPACEOF(node->sym)) ) continue;
        *tail = newimportentry(node->sym);
        tail = &(*tail)->next;
        found++;
    }
    *tail = node;
    return head;
}

// `global` is what the outermost table holds.
static SYMBCHAIN *HSYMBLOOKUPNS(const NAMEKEY &name, SYMBOLREC *global) {
    // The innermost table that has the name wins alone, and imports are not asked. The loop has no
    // test for null: the global table must be in the list.
    for( SYMBHASHTB *table = symb.hashtail; table->owner != &symb.globalns; table = table->prev )
        if( SYMBOLREC *sym = SYMBFINDIN(table, name) ) return SYMBNEWCHAINPOOL(sym);
    // Code in the global namespace gets its own symbol alone. Inside another namespace the global
    // one only heads the chain, and the imported ones follow as further candidates.
    if( global && symb.ns == &symb.globalns ) return SYMBNEWCHAINPOOL(global);

    SYMBCHAIN *imported = lookupvisibleimports(name);
    if( !global ) return imported;
    SYMBCHAIN *entry = SYMBNEWCHAINPOOL(global);
    entry->next = imported;
    return entry;
}

// The nearest base with a symbol of its own under the name wins. The result starts at the head of
// the list, so it may begin with symbols that the base does not own.
static SYMBCHAIN *lookupinbases(const SYMBOLREC *ns, const NAMEKEY &name) {
    for( const SYMBOLREC *base = baseof(ns); base; base = baseof(base) ) {
        SYMBOLREC *first = findmember(base, name);
        for( const SYMBOLREC *sym = first; sym; sym = sym->hashnext )
            if( sym->symtb->owner == base ) return SYMBNEWCHAINPOOL(first);
    }
    return nullptr;
}

// The labels of a method stand in the table of its type: they are no members, and hide none.
static bool ismethodlabel(const SYMBOLREC *sym) { return sym->kind == SYMB_LABEL && (sym->attrib & ATTR_LOCAL); }

// Inside a structure: the body's locals, its members, those of its bases, then everything else.
static SYMBCHAIN *HSYMBLOOKUPTYPENS(const NAMEKEY &name) {
    for( SYMBHASHTB *table = symb.hashtail; table; table = table->prev ) {
        for( SYMBOLREC *sym = SYMBFINDIN(table, name); sym; sym = sym->hashnext ) {
            // variables of the main code are LOCAL too, at level 0
            if( (sym->attrib & ATTR_LOCAL) && sym->scope > 0 && !ismethodlabel(sym) ) return SYMBNEWCHAINPOOL(sym);
        }
    }
    // The chain starts at the first symbol that is not local, which skips method labels in the
    // type's table.
    for( SYMBOLREC *sym = findmember(symb.ns, name); sym; sym = sym->hashnext ) {
        if( !(sym->attrib & ATTR_LOCAL) ) return SYMBNEWCHAINPOOL(sym);
    }
    if( SYMBCHAIN *inherited = lookupinbases(symb.ns, name) ) return inherited;

    // A label that stands alone is only noted, and the search goes on. It is the answer when
    // neither an outer table nor an import has the name.
    SYMBOLREC *label = nullptr;
    for( SYMBHASHTB *table = symb.hashtail; table; table = table->prev ) {
        SYMBOLREC *sym = SYMBFINDIN(table, name);
        if( sym && ismethodlabel(sym) && !sym->hashnext ) label = sym;
        else if( sym ) return SYMBNEWCHAINPOOL(sym);
    }
    SYMBCHAIN *imported = lookupvisibleimports(name);
    return imported || !label ? imported : SYMBNEWCHAINPOOL(label);
}

static bool istypescope(const SYMBOLREC *ns) { return ns->kind == SYMB_STRUCT || ns->kind == SYMB_CLASS; }

SYMBCHAIN *SYMBLOOKUP(const NAMEKEY &name, TOKENID &id, TOKENCLASS &cls) {
    id = TK_ID;
    cls = TKCLASS_IDENTIFIER;

    // all keywords stand in the global table
    SYMBOLREC *global = SYMBFINDIN(&symb.globalns.ns.hashtb, name);
    for( SYMBOLREC *sym = global; sym; sym = sym->hashnext ) {
        if( sym->kind != SYMB_KEYWORD ) continue;
        // For a built-in function `id` and `cls` keep these values although the search goes on, so
        // the chain may lead to a program's own symbol while the class still says built-in. Any
        // other keyword returns at once and cannot be hidden.
        id = sym->keyword.id;
        cls = sym->keyword.cls;
        // the names of built-in functions may be a program's own
        if( cls != TKCLASS_BUILTIN ) return SYMBNEWCHAINPOOL(sym);
    }
    return istypescope(symb.ns) ? HSYMBLOOKUPTYPENS(name) : HSYMBLOOKUPNS(name, global);
}

static bool holdstype(const SYMBOLREC *sym) {
    while( sym && sym->kind != SYMB_STRUCT && sym->kind != SYMB_ENUM && sym->kind != SYMB_TYPEDEF ) sym = sym->hashnext;
    return sym != nullptr;
}

SYMBCHAIN *SYMBLOOKUPTYPE(std::string_view text) {
    const UPPERNAME name(text, false);
    // Each table is followed by the bases of its owner before the next outer one. The result
    // starts at the head of the name's list, so the type may stand behind other symbols, and
    // imports are not checked for types at all.
    for( const SYMBHASHTB *table = symb.hashtail; table; table = table->prev )
        for( const SYMBOLREC *ns = table->owner; ns; ns = baseof(ns) )
            if( SYMBOLREC *sym = findmember(ns, name); holdstype(sym) ) return SYMBNEWCHAINPOOL(sym);
    return lookupvisibleimports(name);
}

SYMBCHAIN *SYMBLOOKUPAT(SYMBOLREC *ns, std::string_view text, unsigned options) {
    // Without a table of its own the namespace is not searched for imports either.
    if( !ns->ns.hashtb.names.slots ) return nullptr;
    const UPPERNAME name(text, (options & LOOKUP_UPPER) != 0);

    // The first symbol that passes starts the result; those behind it are not filtered.
    for( SYMBOLREC *sym = SYMBFINDIN(&ns->ns.hashtb, name); sym; sym = sym->hashnext ) {
        if( sym->kind == SYMB_VAR && (sym->attrib & ATTR_LOCAL) ) continue;
        if( istypescope(ns) && ismethodlabel(sym) ) continue;
        return SYMBNEWCHAINPOOL(sym);
    }
    // Imports are asked only if the namespace itself has nothing acceptable.
    if( !(options & LOOKUP_IMPORTS) || !ns->ns.ext || !ns->ns.ext->importhead ) return nullptr;
    return istypescope(ns) ? HLOOKUPIMPORTLIST(ns, name) : HLOOKUPIMPORTHASH(ns, name);
}

SYMBOLREC *SYMBLOOKUPBYNAMEANDCLASS(SYMBOLREC *ns, std::string_view name, SYMBKIND kind, unsigned options) {
    return SYMBFINDBYCLASS(SYMBLOOKUPAT(ns, name, options), kind);
}

// Goes through all symbols of one entry before the next entry, so nearer scopes win. A null chain
// gives null, which lets callers pass on a failed lookup.
template<class TEST>
static SYMBOLREC *findinchain(SYMBCHAIN *chain, TEST matches) {
    for( ; chain; chain = chain->next ) {
        for( SYMBOLREC *sym = chain->sym; sym; sym = sym->hashnext ) {
            if( !matches(sym) ) continue;
            // an invisible variable still hides what stands behind it
            return sym->kind == SYMB_VAR && !SYMBVARCHECKACCESS(sym) ? nullptr : sym;
        }
    }
    return nullptr;
}

SYMBOLREC *SYMBFINDBYCLASS(SYMBCHAIN *chain, SYMBKIND kind) {
    return findinchain(chain, [=](SYMBOLREC *sym) { return sym->kind == kind; });
}

// A string suffix also fits fixed-length and zero-terminated strings; any other suffix needs the
// same plain type.
SYMBOLREC *SYMBFINDVARBYSUFFIX(SYMBCHAIN *chain, DTYPE suffix) {
    return findinchain(chain, [=](SYMBOLREC *sym) {
        if( sym->kind != SYMB_VAR ) return false;
        const DTYPE type = DTYPEPLAIN(sym->type);
        return type == suffix || (suffix == DT_STRING && (type == DT_FIXSTR || type == DT_ZSTRING));
    });
}

// A variable declared without a suffix fits whatever its type is; one with a suffix fits only if
// its type is the default type.
SYMBOLREC *SYMBFINDVARBYDEFTYPE(SYMBCHAIN *chain, DTYPE deftype) {
    return findinchain(chain, [=](SYMBOLREC *sym) {
        if( sym->kind != SYMB_VAR ) return false;
        if( !(sym->attrib & ATTR_SUFFIXED) ) return true;
        if( deftype == DT_STRING ) return sym->type == DT_STRING || sym->type == DT_FIXSTR || sym->type == DT_ZSTRING;
        return DTYPEPLAIN(sym->type) == deftype;
    });
}

// Here the type must be equal as a whole, a const included.
SYMBOLREC *SYMBFINDBYCLASSANDTYPE(SYMBCHAIN *chain, SYMBKIND kind, DTYPE type) {
    return findinchain(chain, [=](SYMBOLREC *sym) { return sym->kind == kind && sym->type == type; });
}
