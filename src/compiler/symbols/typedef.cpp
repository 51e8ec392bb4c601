/*
 * Makes type aliases and keeps track of types that are used before they are declared. Each forward
 * reference heads a list of the symbols that use it, with the nodes of all lists taken from one
 * pool. When a type of that name arrives, SYMBRESOLVEFWDREFS finds the reference in the hash
 * chain, every listed user gets the real type, and the reference is freed. SYMBFWDREFINIT must
 * come before all this.
 */
#include "symbols/typedef.h"

#include "ast/tree.h"
#include "symbols/type.h"

// ---- type aliases

SYMBOLREC *SYMBNEWTYPEALIAS(std::string_view name, DTYPE type, SYMBOLREC *subtype, int64_t length) {
    SYMBOLREC *sym = SYMBNEWSYMBOL({ .kind = SYMB_TYPEDEF, .name = name, .type = type, .subtype = subtype });
    if( !sym ) return nullptr;
    sym->length = length;
    // The length has to be set by now, because waiting aliases copy it.
    if( SYMBPENDINGFWDREFS() ) SYMBRESOLVEFWDREFS(sym);
    return sym;
}

// ---- forward references

static struct {
    POOLEDLIST<FWDREFUSER> users;
    int pending;  // references not resolved yet
} fwdrefs;

void SYMBFWDREFINIT() {
    LISTSETUP(fwdrefs.users, 500);
    fwdrefs.pending = 0;
}

void SYMBFWDREFEND() { LISTTEARDOWN(fwdrefs.users); }

int SYMBPENDINGFWDREFS() { return fwdrefs.pending; }

SYMBOLREC *SYMBNEWFWDREF(std::string_view name) {
    SYMBOLREC *fwdref = SYMBNEWSYMBOL({ .kind = SYMB_FWDREF, .name = name });
    // A name that can't be entered isn't counted as pending either.
    if( !fwdref ) return nullptr;
    fwdref->fwdref.users = nullptr;
    fwdrefs.pending++;
    return fwdref;
}

void SYMBADDFWDREFUSER(SYMBOLREC *fwdref, SYMBOLREC *user) {
    // Goes to the front of the list without a look for duplicates, so a symbol entered twice has
    // to be removed twice.
    FWDREFUSER *entry = LISTTAKENODE(fwdrefs.users);
    *entry = { user, fwdref->fwdref.users };
    fwdref->fwdref.users = entry;
}

void SYMBDELFWDREFUSER(SYMBOLREC *fwdref, SYMBOLREC *user) {
    // Holds the address of the link and not the node, so the first entry is unlinked like any
    // other.
    for( FWDREFUSER **link = &fwdref->fwdref.users; *link; link = &(*link)->next ) {
        FWDREFUSER *entry = *link;
        if( entry->user != user ) continue;
        *link = entry->next;
        LISTDROPNODE(fwdrefs.users, entry);
        return;
    }
}

void SYMBDROPFWDREF(SYMBOLREC *fwdref) {
    while( FWDREFUSER *entry = fwdref->fwdref.users ) {
        fwdref->fwdref.users = entry->next;
        LISTDROPNODE(fwdrefs.users, entry);
    }
    // Counts down on each call, even with no users left, so it may run just once for a reference.
    fwdrefs.pending--;
}

// TYPE A AS B, and then TYPE B AS STRING * 10: A is as long as B.
static void takelength(SYMBOLREC *user, const SYMBOLREC *alias) {
    user->length = alias->length;
    user->stats |= alias->stats & STAT_EXPLICITLEN;
}

static void SYMBFWDREFRETYPEUSER(SYMBOLREC *user, DTYPE type, SYMBOLREC *subtype) {
    // Must precede SYMBSETTYPE: the tree is searched for the old subtype, which is the forward
    // reference itself.
    if( user->kind == SYMB_PARAM && user->param.defval ) {
        ASTRESOLVEFWDREFINTREE(user->param.defval, user->subtype, type, subtype);
    }
    // The user's own pointer levels stay around the new type: A PTR with A as LONG PTR becomes
    // LONG PTR PTR.
    SYMBSETTYPE(user, SYMBCOMBINEPTRTYPES(user->type, type), subtype);
}

static void SYMBRESOLVEFWDREF(SYMBOLREC *fwdref, SYMBOLREC *sym) {
    const bool isalias = sym->kind == SYMB_TYPEDEF;
    // An alias hands on what it stands for; an enum or structure is itself the subtype.
    const DTYPE type = isalias ? sym->type : DTYPE(sym->kind == SYMB_ENUM ? DT_ENUM : DT_STRUCT);
    SYMBOLREC *subtype = isalias ? sym->subtype : sym;

    FWDREFUSER *entry = fwdref->fwdref.users;
    // The list is detached before its nodes are given back, so the reference never leads to a
    // dropped one.
    fwdref->fwdref.users = nullptr;
    while( entry ) {
        SYMBOLREC *user = entry->user;
        FWDREFUSER *next = entry->next;
        LISTDROPNODE(fwdrefs.users, entry);
        entry = next;

        // Read before the type changes, since the alias may bring pointers of its own.
        const bool isplain = !DTYPEISPTR(user->type);
        SYMBFWDREFRETYPEUSER(user, type, subtype);
        if( isalias && isplain && user->kind == SYMB_TYPEDEF ) takelength(user, sym);
    }
    SYMBFREESYMBOL(fwdref);
}

void SYMBRESOLVEFWDREFS(SYMBOLREC *sym) {
    // References entered after the type follow it in the chain. The first one found is resolved
    // and ends the search.
    for( SYMBOLREC *s = sym; s; s = s->hashnext ) {
        if( s->kind == SYMB_FWDREF ) return SYMBRESOLVEFWDREF(s, sym);
    }
    if( !sym->hashed || sym->leads ) return;
    // Covers the part of the chain in front of the type. The loop has no test for null and relies
    // on reaching sym itself.
    for( SYMBOLREC *s = HASHSEARCH(sym->hashtb->names, sym->name, sym->hash); s != sym; s = s->hashnext ) {
        if( s->kind == SYMB_FWDREF ) return SYMBRESOLVEFWDREF(s, sym);
    }
}
