// The core of the symbol table: its life cycle, the visible tables, creation and lookup of symbols,
// and the questions that every layer asks about them.
//
// Symbols of one name in one hash table form a chain. The newest comes first, so a local hides what it
// shadows and uncovers it again when it is unhashed; only in `qb` do keywords keep the first place.

#include "symb.h"

#include <algorithm>
#include <initializer_list>
#include <utility>

#include "ast.h"
#include "core-text.h"
#include "parser.h"
#include "pp-define.h"
#include "pp-macro.h"
#include "symb-const.h"
#include "symb-keyword.h"
#include "symb-member.h"
#include "symb-name.h"
#include "symb-namespace.h"
#include "symb-proc.h"
#include "symb-struct.h"
#include "symb-type.h"
#include "symb-typedef.h"
#include "symb-var.h"

SYMBSTATE symb;

// ---- texts

std::string_view SYMBSTORETEXT(std::string_view text) { return text.empty() ? std::string_view("") : TXTKEEP(text); }

SYMBNAME SYMBNAME::store(std::string_view name) {
    SYMBNAME stored{};
    if( name.empty() ) return stored;
    const uint32_t length = uint32_t(name.size());
    char *room = TXTKEEPROOM(sizeof length + length + 1);
    memcpy(room, &length, sizeof length);
    memcpy(room + sizeof length, name.data(), length);
    room[sizeof length + length] = 0;
    stored.text = room + sizeof length;
    return stored;
}

std::string_view SYMBLITTEXT(const SYMBOLREC *literal) {
    if( !literal->var.littext ) SYMBJOINLITERALTEXT(const_cast<SYMBOLREC *>(literal));
    return static_cast<const char *>(literal->var.littext);
}

std::u16string_view SYMBLITWTEXT(const SYMBOLREC *literal) {
    return static_cast<const char16_t *>(literal->var.littext);
}

// A name in upper case with its hash code; allocates only for very long ones.
class UPPERNAME {
    char        small[128];
    std::string large;

public:
    std::string_view text;
    uint32_t         code = 0;

    UPPERNAME(std::string_view name, bool keepcase) {
        if( keepcase ) {
            text = name;
            code = HASHKEYCODE(name);
            return;
        }
        char *to = small;
        if( name.size() > sizeof small ) {
            large.resize(name.size());
            to = large.data();
        }
        for( size_t i = 0; i < name.size(); i++ ) {
            char c = name[i];
            if( c >= 'a' && c <= 'z' ) c -= 'a' - 'A';
            to[i] = c;
            code = HASHADDTOCODE(code, c);
        }
        text = { to, name.size() };
    }
    UPPERNAME(const UPPERNAME &) = delete;
    UPPERNAME &operator=(const UPPERNAME &) = delete;
};

static SYMBOLREC *findin(const SYMBHASHTB *table, const UPPERNAME &name) {
    return static_cast<SYMBOLREC *>(HASHFINDCODED(table->names, name.text, name.code));
}

// ---- visible tables

void SYMBHASHLISTADD(SYMBHASHTB *table) {
    table->prev = symb.hashtail;
    table->next = nullptr;
    (symb.hashtail ? symb.hashtail->next : symb.hashhead) = table;
    symb.hashtail = table;
}

void SYMBHASHLISTADDBEFORE(SYMBHASHTB *present, SYMBHASHTB *table) {
    table->prev = present->prev;
    table->next = present;
    (present->prev ? present->prev->next : symb.hashhead) = table;
    present->prev = table;
}

void SYMBHASHLISTDEL(SYMBHASHTB *table) {
    (table->prev ? table->prev->next : symb.hashhead) = table->next;
    (table->next ? table->next->prev : symb.hashtail) = table->prev;
    table->prev = table->next = nullptr;
}

void SYMBHASHLISTINSERTNAMESPACE(SYMBOLREC *ns) {
    SYMBNSEXT *ext = HNSEXTENSION(ns);
    const bool isfirsttime = !ext->membershead;
    for( SYMBOLREC *sym = isfirsttime ? ns->ns.symtb.head : ext->memberstail->sym->next; sym; sym = sym->next ) {
        // one node stands for all symbols of a name
        if( !sym->hashitem || sym->hashprev ) continue;
        if( sym->hashnext && !isfirsttime ) {  // an older one has a node already
            SYMBHASHLISTREMOVENAMESPACE(ns);
            return SYMBHASHLISTINSERTNAMESPACE(ns);
        }

        SYMBCHAIN *node = LISTTAKENODE(symb.importnodes);
        *node = {};
        node->sym = sym;
        node->isimport = true;

        STRHASHITEM *item = nullptr;
        if( auto *old = static_cast<SYMBCHAIN *>(HASHFINDCODED(symb.importhash, sym->name, sym->hash)) ) {
            item = old->item;
            item->data = node;
            old->prev = node;
            node->next = old;
        } else {
            item = HASHINSERTCODED(symb.importhash, sym->name, node, sym->hash);
        }
        node->item = item;

        (ext->memberstail ? ext->memberstail->imprtnext : ext->membershead) = node;
        ext->memberstail = node;
    }
}

void SYMBHASHLISTREMOVENAMESPACE(SYMBOLREC *ns) {
    SYMBNSEXT *ext = ns->ns.ext;
    if( !ext ) return;
    for( SYMBCHAIN *node = ext->membershead, *following; node; node = following ) {
        following = node->imprtnext;
        if( node->next ) node->next->prev = node->prev;
        if( node->prev ) node->prev->next = node->next;
        else if( node->next ) node->item->data = node->next;
        else HASHREMOVE(symb.importhash, node->item);
        LISTDROPNODE(symb.importnodes, node);
    }
    ext->membershead = ext->memberstail = nullptr;
}

// A lookup costs no allocation: each one overwrites the oldest results.
static constexpr size_t CHAINRING = 4096;
static SYMBCHAIN chainring[CHAINRING];
static size_t    chainindex;

static SYMBCHAIN *CHAINPOOLNEXT() {
    chainindex = (chainindex + 1) % CHAINRING;
    return &chainring[chainindex];
}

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

// ---- life cycle

enum : size_t { FIRST_WORDS = 32 * 1024 };  // of a module's memory

static void SYMBINITSYMBOLS() {
    symb.memory.setup(FIRST_WORDS);
    std::fill(std::begin(symb.freerecords), std::end(symb.freerecords), nullptr);
    LISTSETUP(symb.extensions, 500, true);
    LISTSETUP(symb.importnodes, 4000);
    HASHSETUP(symb.importhash);
    chainindex = 0;

    SYMBOLREC &global = symb.globalns;
    global = SYMBOLREC();
    global.kind = SYMB_NAMESPACE;
    global.type = DT_NAMESPACE;
    global.ns.symtb.owner = &global;
    global.ns.hashtb.owner = &global;
    HASHSETUP(global.ns.hashtb.names);
    global.ns.ext = LISTTAKENODE(symb.extensions);

    symb.ns = &global;
    symb.hashtb = &global.ns.hashtb;
    symb.symtb = &global.ns.symtb;
    symb.hashhead = symb.hashtail = nullptr;
    SYMBHASHLISTADD(&global.ns.hashtb);
    symb.lastlabel = nullptr;
    symb.joinedliterals.clear();

    SYMBINITDTYPETB();
}

static void HINITDEFTYPETB();

void SYMBINIT(bool ismainmodule) {
    if( symb.started ) return;
    SYMBINITSYMBOLS();
    SYMBMEMBERSINIT();
    SYMBNAMESINIT();
    SYMBINITKEYWORDS();
    PPDEFINESSETUP(ismainmodule);
    SYMBFWDREFINIT();
    SYMBVARINIT();
    SYMBPROCINIT();
    HINITDEFTYPETB();
    SYMBRTTIINIT();
    SYMBINITFALSETRUE();
    SYMBINITVALIST();
    symb.started = true;
}


void SYMBEND() {
    if( !symb.started ) return;
    symb.symtb = nullptr;
    LISTTEARDOWN(symb.importnodes);
    HASHFORGETALL();
    SYMBRTTIEND();
    SYMBPROCEND();
    SYMBVAREND();
    SYMBFWDREFEND();
    PPDEFINESSHUTDOWN();
    SYMBNAMESEND();
    SYMBMEMBERSEND();
    LISTTEARDOWN(symb.extensions);
    symb.memory.teardown();
    TXTFORGETALL();
    symb.started = false;
}

// ---- creation

// The bytes up to the end of the kind's own part
static constexpr size_t recordsize(SYMBKIND kind) {
    constexpr size_t head = offsetof(SYMBOLREC, var);
    switch( kind ) {
    case SYMB_VAR: case SYMB_FIELD:  return head + sizeof(SYMBVAR);
    case SYMB_CONST:                 return head + sizeof(SYMBCONST);
    case SYMB_PROC:                  return head + sizeof(SYMBPROC);
    case SYMB_PARAM:                 return head + sizeof(SYMBPARAM);
    case SYMB_DEFINE:                return head + sizeof(SYMBDEFINE);
    case SYMB_KEYWORD:               return head + sizeof(SYMBKEYWORD);
    case SYMB_LABEL:                 return head + sizeof(SYMBLABEL);
    case SYMB_FWDREF:                return head + sizeof(SYMBFWDREF);
    case SYMB_SCOPE:                 return head + sizeof(SYMBSCOPE);
    case SYMB_NSIMPORT:              return head + sizeof(SYMBNSIMPORT);
    case SYMB_TYPEDEF: case SYMB_RESERVED: return head;
    default:                         return sizeof(SYMBOLREC);
    }
}

void *SYMBTAKEMEMORY(size_t bytes) {
    return memset(symb.memory.take((bytes + sizeof(uint64_t) - 1) / sizeof(uint64_t)), 0, bytes);
}

SYMBOLREC *SYMBTAKERECORD(SYMBKIND kind) {
    const size_t size = recordsize(kind);
    SYMBOLREC *sym = symb.freerecords[kind];
    if( sym ) {
        symb.freerecords[kind] = sym->next;
        memset(static_cast<void *>(sym), 0, size);
    } else {
        sym = static_cast<SYMBOLREC *>(SYMBTAKEMEMORY(size));
    }
    sym->kind = kind;
    return sym;
}

static void droprecord(SYMBOLREC *sym) {
    sym->next = symb.freerecords[sym->kind];
    symb.freerecords[sym->kind] = sym;
}

static bool isfwdref(DTYPE type) { return DTYPEBASE(type) == DT_FWDREF && !DTYPEISNONE(type); }

// The main and the module-level procedure hold the code outside all procedures. At start-up neither it
// nor a current procedure exists.
static bool inmainprocedure() { return parser.curproc == env.mainproc; }

static uint16_t scopelevel(unsigned options) {
    if( !(options & SYMBOPT_PROCSCOPE) ) return uint16_t(parser.scope);
    if( !parser.curproc || (parser.curproc->stats & (STAT_MAINPROC | STAT_MODLEVELPROC)) ) return 0;
    return parser.curproc->scope + 1;
}

// Puts the symbol into the chain of its name.
static void joinchain(SYMBOLREC *sym, SYMBOLREC *first) {
    STRHASHITEM *item = first->hashitem;
    sym->hashitem = item;

    SYMBOLREC *keyword = nullptr;
    if( COREOPTIONGET(OPT_LANG) == LANGID_QB ) {
        for( SYMBOLREC *s = first; s && s->kind == SYMB_KEYWORD; s = s->hashnext ) keyword = s;
    }
    if( keyword ) {
        sym->hashprev = keyword;
        sym->hashnext = keyword->hashnext;
        if( sym->hashnext ) sym->hashnext->hashprev = sym;
        keyword->hashnext = sym;
        return;
    }
    item->data = sym;
    item->setkey(sym->name);
    sym->hashprev = nullptr;
    sym->hashnext = first;
    first->hashprev = sym;
}

static bool SYMBCANDUPLICATE(SYMBOLREC *first, SYMBOLREC *sym);

SYMBOLREC *SYMBNEWSYMBOL(unsigned options, SYMBOLREC *record, SYMBOLTB *symtb, SYMBHASHTB *hashtb, SYMBKIND kind,
                         std::string_view name, std::string_view alias, DTYPE type, SYMBOLREC *subtype,
                         unsigned attrib, unsigned pattrib) {
    if( !symtb ) {
        symtb = symb.symtb;
        if( !inmainprocedure() || parser.scope != 0 ) {
            attrib |= ATTR_LOCAL;
        } else {
            attrib &= ~ATTR_LOCAL;
            if( symb.ns == &symb.globalns ) symtb = &symb.globalns.ns.symtb;
        }
    }
    if( !hashtb ) hashtb = symb.hashtb;

    SYMBOLREC *sym = record ? record : SYMBTAKERECORD(kind);
    sym->attrib = attrib;
    sym->pattrib = pattrib;
    sym->stats = 0;
    sym->mangling = parser.mangling;
    sym->type = type;
    sym->subtype = subtype;
    sym->scope = scopelevel(options);
    sym->name = {};
    sym->hashtb = hashtb;

    if( !name.empty() ) {
        UPPERNAME stored(name, options & SYMBOPT_KEEPCASE);
        if( options & SYMBOPT_HASHED ) {
            SYMBOLREC *first = findin(hashtb, stored);
            if( first && !(options & SYMBOPT_ALLOWDUP) && !SYMBCANDUPLICATE(first, sym) ) {
                if( !record ) droprecord(sym);
                return nullptr;
            }
            sym->name = SYMBNAME::store(stored.text);
            sym->hash = stored.code;
            if( first ) joinchain(sym, first);
            else sym->hashitem = HASHINSERTCODED(hashtb->names, sym->name, sym, stored.code);
        } else {
            sym->name = SYMBNAME::store(stored.text);
            sym->hash = stored.code;
        }
    }
    sym->alias = SYMBNAME::store(alias);

    sym->prev = symtb->tail;
    sym->next = nullptr;
    (symtb->tail ? symtb->tail->next : symtb->head) = sym;
    symtb->tail = sym;
    symtb->kinds |= 1u << kind;
    sym->symtb = symtb;

    if( isfwdref(type) ) SYMBADDFWDREFUSER(subtype, sym);
    return sym;
}

static constexpr unsigned kinds(std::initializer_list<SYMBKIND> list) {
    unsigned bits = 0;
    for( SYMBKIND kind : list ) bits |= 1u << kind;
    return bits;
}

static bool sametype(const SYMBOLREC *a, const SYMBOLREC *b) { return DTYPEPLAIN(a->type) == DTYPEPLAIN(b->type); }

// `qb`: A$ may stand beside the keyword or runtime procedure A, and A beside the string function A$.
static bool blocksbysuffix(const SYMBOLREC *present, const SYMBOLREC *sym) {
    if( sym->attrib & ATTR_SUFFIXED ) return sametype(present, sym);
    return DTYPEPLAIN(present->type) != DT_STRING;
}

static bool blocksvariable(const SYMBOLREC *present, const SYMBOLREC *var, int64_t lang) {
    switch( present->kind ) {
    case SYMB_LABEL: case SYMB_ENUM: case SYMB_TYPEDEF: case SYMB_FWDREF:
        return false;
    case SYMB_STRUCT:
        return (present->stats & STAT_CANTDUP) != 0;
    case SYMB_FIELD:
        return !(var->attrib & ATTR_LOCAL);  // what a method declares stands beside the fields
    case SYMB_PROC:
        if( lang != LANGID_QB || !(present->stats & STAT_RTL) ) return true;
        return blocksbysuffix(present, var);
    case SYMB_KEYWORD:
        return lang != LANGID_QB || blocksbysuffix(present, var);
    case SYMB_VAR: case SYMB_RESERVED:
        if( present->scope != var->scope ) return false;
        if( lang == LANGID_ZQ || sametype(present, var) ) return true;
        return !((present->attrib | var->attrib) & ATTR_SUFFIXED);
    default:
        return true;
    }
}

static bool blocksconstorproc(const SYMBOLREC *present, const SYMBOLREC *sym, int64_t lang) {
    switch( present->kind ) {
    case SYMB_LABEL: case SYMB_ENUM: case SYMB_TYPEDEF: case SYMB_FWDREF:
        return false;
    case SYMB_STRUCT:
        return (present->stats & STAT_CANTDUP) != 0;
    case SYMB_KEYWORD:
        return lang != LANGID_QB || blocksbysuffix(present, sym);
    default:
        return true;
    }
}

static bool blocksreserved(const SYMBOLREC *present, const SYMBOLREC *sym) {
    constexpr unsigned scoped = kinds({ SYMB_VAR, SYMB_CONST, SYMB_DEFINE, SYMB_NAMESPACE, SYMB_RESERVED });
    if( !(scoped >> present->kind & 1) ) return true;
    return present->scope == sym->scope && SYMBNAMESPACEOF(present) == SYMBNAMESPACEOF(sym);
}

static bool blocks(const SYMBOLREC *present, const SYMBOLREC *sym, int64_t lang) {
    constexpr unsigned blocktypes = kinds({ SYMB_DEFINE, SYMB_NAMESPACE, SYMB_ENUM, SYMB_STRUCT, SYMB_CLASS, SYMB_FIELD, SYMB_TYPEDEF });
    constexpr unsigned blockfwdrefs = kinds({ SYMB_DEFINE, SYMB_NAMESPACE, SYMB_CLASS, SYMB_FWDREF });
    constexpr unsigned blocklabels = kinds({ SYMB_DEFINE, SYMB_KEYWORD, SYMB_LABEL, SYMB_NAMESPACE, SYMB_CLASS });
    const bool exclusivetype = present->kind == SYMB_STRUCT && (present->stats & STAT_CANTDUP);

    switch( sym->kind ) {
    case SYMB_ENUM: case SYMB_STRUCT: case SYMB_TYPEDEF: return blocktypes >> present->kind & 1;
    case SYMB_FWDREF:                                    return exclusivetype || (blockfwdrefs >> present->kind & 1);
    case SYMB_LABEL:                                     return exclusivetype || (blocklabels >> present->kind & 1);
    case SYMB_CONST: case SYMB_PROC:                     return blocksconstorproc(present, sym, lang);
    case SYMB_VAR:                                       return blocksvariable(present, sym, lang);
    case SYMB_RESERVED:                                  return blocksreserved(present, sym);
    default:                                             return true;
    }
}

static bool SYMBCANDUPLICATE(SYMBOLREC *first, SYMBOLREC *sym) {
    constexpr unsigned always = kinds({ SYMB_PARAM, SYMB_SCOPE, SYMB_NSIMPORT });
    if( always >> sym->kind & 1 ) return true;

    const int64_t lang = COREOPTIONGET(OPT_LANG);
    for( SYMBOLREC *present = first; present; present = present->hashnext ) {
        if( blocks(present, sym, lang) ) return false;
    }
    return true;
}

// ---- lookup

// An unnamed inner type has no table of its own.
static SYMBOLREC *findmember(const SYMBOLREC *ns, const UPPERNAME &name) {
    return ns->ns.hashtb.names.buckets ? findin(&ns->ns.hashtb, name) : nullptr;
}

static SYMBOLREC *baseof(const SYMBOLREC *ns) { return SYMBISSTRUCT(ns) && ns->udt.base ? ns->udt.base->subtype : nullptr; }

// Calls back for each import that holds the name; those of a type's bases follow its own.
template<class FOUND>
static void foreachimported(SYMBOLREC *ns, const UPPERNAME &name, FOUND found) {
    for( ; ns; ns = baseof(ns) ) {
        for( SYMBOLREC *import = ns->ns.ext ? ns->ns.ext->importhead : nullptr; import; import = import->import.importnext ) {
            SYMBOLREC *source = import->import.source;
            if( SYMBOLREC *sym = source ? findmember(source, name) : nullptr ) found(sym, source);
        }
    }
}

// What a namespace's imports hold under the name. For a structure only its bases and enums count.
static SYMBCHAIN *HLOOKUPIMPORTLIST(SYMBOLREC *ns, const UPPERNAME &name, bool basesonly) {
    SYMBCHAIN *head = nullptr, **tail = &head;
    foreachimported(ns, name, [&](SYMBOLREC *sym, const SYMBOLREC *source) {
        const SYMBOLREC *owner = sym->symtb->owner;
        if( basesonly && owner != source && DTYPEBASE(owner->type) != DT_ENUM ) return;
        *tail = newimportentry(sym);
        tail = &(*tail)->next;
    });
    return head;
}

// The nodes of the import hash whose namespaces `ns` itself imports
static SYMBCHAIN *HLOOKUPIMPORTHASH(SYMBOLREC *ns, const UPPERNAME &name) {
    SYMBCHAIN *head = nullptr, *tail = nullptr;
    auto *node = static_cast<SYMBCHAIN *>(HASHFINDCODED(symb.importhash, name.text, name.code));
    for( ; node; node = node->next ) {
        SYMBNSEXT *ext = SYMBNAMESPACEOF(node->sym)->ns.ext;
        for( SYMBOLREC *import = ext ? ext->importerhead : nullptr; import; import = import->import.importernext ) {
            if( import->import.dest != ns ) continue;
            SYMBCHAIN *entry = newimportentry(node->sym);
            (tail ? tail->next : head) = entry;
            tail = entry;
        }
    }
    return head;
}

// What the open types import, the innermost first, and then the visible namespaces
static SYMBCHAIN *lookupvisibleimports(const UPPERNAME &name) {
    SYMBCHAIN *head = nullptr, **tail = &head;
    for( auto type = symbmember.opentypes.rbegin(); type != symbmember.opentypes.rend(); ++type ) {
        foreachimported(*type, name, [&](SYMBOLREC *sym, const SYMBOLREC *) {
            *tail = newimportentry(sym);
            tail = &(*tail)->next;
        });
    }
    *tail = static_cast<SYMBCHAIN *>(HASHFINDCODED(symb.importhash, name.text, name.code));
    return head;
}

static SYMBCHAIN *HSYMBLOOKUPNS(const UPPERNAME &name) {
    SYMBOLREC *global = nullptr;
    for( SYMBHASHTB *table = symb.hashtail; table; table = table->prev ) {
        SYMBOLREC *sym = findin(table, name);
        if( !sym ) continue;
        if( table->owner != &symb.globalns || symb.ns == &symb.globalns ) return SYMBNEWCHAINPOOL(sym);
        if( !global ) global = sym;
    }

    SYMBCHAIN *imported = lookupvisibleimports(name);
    if( !global ) return imported;
    SYMBCHAIN *entry = SYMBNEWCHAINPOOL(global);
    entry->next = imported;
    return entry;
}

static SYMBCHAIN *lookupinbases(const SYMBOLREC *ns, const UPPERNAME &name) {
    for( const SYMBOLREC *base = baseof(ns); base; base = baseof(base) ) {
        SYMBOLREC *first = findmember(base, name);
        for( const SYMBOLREC *sym = first; sym; sym = sym->hashnext )
            if( sym->symtb->owner == base ) return SYMBNEWCHAINPOOL(first);
    }
    return nullptr;
}

// Inside a structure: the body's locals, its members, those of its bases, then everything else.
static SYMBCHAIN *HSYMBLOOKUPTYPENS(const UPPERNAME &name) {
    for( SYMBHASHTB *table = symb.hashtail; table; table = table->prev ) {
        for( SYMBOLREC *sym = findin(table, name); sym; sym = sym->hashnext ) {
            // variables of the main code are LOCAL too, at level 0
            if( (sym->attrib & ATTR_LOCAL) && sym->scope > 0 ) return SYMBNEWCHAINPOOL(sym);
        }
    }
    for( SYMBOLREC *sym = findmember(symb.ns, name); sym; sym = sym->hashnext ) {
        if( !(sym->attrib & ATTR_LOCAL) ) return SYMBNEWCHAINPOOL(sym);
    }
    if( SYMBCHAIN *inherited = lookupinbases(symb.ns, name) ) return inherited;

    for( SYMBHASHTB *table = symb.hashtail; table; table = table->prev ) {
        if( SYMBOLREC *sym = findin(table, name) ) return SYMBNEWCHAINPOOL(sym);
    }
    return lookupvisibleimports(name);
}

static bool istypescope(const SYMBOLREC *ns) { return ns->kind == SYMB_STRUCT || ns->kind == SYMB_CLASS; }

SYMBCHAIN *SYMBLOOKUP(std::string_view text, TOKENID &id, TOKENCLASS &cls) {
    id = TK_ID;
    cls = TKCLASS_IDENTIFIER;
    const UPPERNAME name(text, false);

    // all keywords stand in the global table
    for( SYMBOLREC *sym = findin(&symb.globalns.ns.hashtb, name); sym; sym = sym->hashnext ) {
        if( sym->kind != SYMB_KEYWORD ) continue;
        id = sym->keyword.id;
        cls = sym->keyword.cls;
        // the names of built-in functions may be a program's own
        if( cls != TKCLASS_BUILTIN ) return SYMBNEWCHAINPOOL(sym);
    }
    return istypescope(symb.ns) ? HSYMBLOOKUPTYPENS(name) : HSYMBLOOKUPNS(name);
}

SYMBCHAIN *SYMBLOOKUPAT(SYMBOLREC *ns, std::string_view text, bool isupper, bool searchimports) {
    if( !ns->ns.hashtb.names.buckets ) return nullptr;
    const UPPERNAME name(text, isupper);

    for( SYMBOLREC *sym = findin(&ns->ns.hashtb, name); sym; sym = sym->hashnext ) {
        if( sym->kind == SYMB_VAR && (sym->attrib & ATTR_LOCAL) ) continue;
        return SYMBNEWCHAINPOOL(sym);
    }
    if( !searchimports || !ns->ns.ext || !ns->ns.ext->importhead ) return nullptr;
    if( ns == &symb.globalns ) return HLOOKUPIMPORTHASH(ns, name);
    return HLOOKUPIMPORTLIST(ns, name, istypescope(ns));
}

SYMBOLREC *SYMBLOOKUPBYNAMEANDCLASS(SYMBOLREC *ns, std::string_view name, SYMBKIND kind, bool isupper, bool searchimports) {
    return SYMBFINDBYCLASS(SYMBLOOKUPAT(ns, name, isupper, searchimports), kind);
}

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

SYMBOLREC *SYMBFINDVARBYSUFFIX(SYMBCHAIN *chain, DTYPE suffix) {
    return findinchain(chain, [=](SYMBOLREC *sym) {
        if( sym->kind != SYMB_VAR ) return false;
        const DTYPE type = DTYPEPLAIN(sym->type);
        return type == suffix || (suffix == DT_STRING && (type == DT_FIXSTR || type == DT_ZSTRING));
    });
}

SYMBOLREC *SYMBFINDVARBYDEFTYPE(SYMBCHAIN *chain, DTYPE deftype) {
    return findinchain(chain, [=](SYMBOLREC *sym) {
        if( sym->kind != SYMB_VAR ) return false;
        if( !(sym->attrib & ATTR_SUFFIXED) ) return true;
        if( deftype == DT_STRING ) return sym->type == DT_STRING || sym->type == DT_FIXSTR || sym->type == DT_ZSTRING;
        return DTYPEPLAIN(sym->type) == deftype;
    });
}

SYMBOLREC *SYMBFINDBYCLASSANDTYPE(SYMBCHAIN *chain, SYMBKIND kind, DTYPE type) {
    return findinchain(chain, [=](SYMBOLREC *sym) { return sym->kind == kind && sym->type == type; });
}

// ---- deletion

static void SYMBDELFROMCHAINLIST(SYMBOLREC *sym) {
    SYMBOLREC *prev = sym->hashprev, *next = sym->hashnext;
    if( next ) next->hashprev = prev;
    if( prev ) {
        prev->hashnext = next;
    } else if( next ) {
        sym->hashitem->data = next;
        sym->hashitem->setkey(next->name);
    } else {
        HASHREMOVE(sym->hashtb->names, sym->hashitem);
    }
}

void SYMBDELFROMHASH(SYMBOLREC *sym) {
    if( !sym->hashitem ) return;
    // A member's namespace enters the import hash anew when its block ends.
    SYMBOLREC *ns = SYMBNAMESPACEOF(sym);
    if( ns->ns.ext && ns->ns.ext->membershead && sym->symtb == &ns->ns.symtb ) SYMBHASHLISTREMOVENAMESPACE(ns);

    // the preprocessor ends before its words do, which are symbols of the global namespace
    if( sym->hashtb->names.buckets ) SYMBDELFROMCHAINLIST(sym);
    sym->hashitem = nullptr;
}

void SYMBFREESYMBOL_UNLINKONLY(SYMBOLREC *sym) {
    SYMBOLTB *table = sym->symtb;
    // a record that was never linked still names a table
    if( sym->prev ) sym->prev->next = sym->next;
    else if( table && table->head == sym ) table->head = sym->next;
    if( sym->next ) sym->next->prev = sym->prev;
    else if( table && table->tail == sym ) table->tail = sym->prev;
    sym->prev = sym->next = nullptr;
}

void SYMBFREESYMBOL_REMONLY(SYMBOLREC *sym) {
    // trees and types may still refer to a forward reference: its record stays until the module's end
    if( sym->kind != SYMB_FWDREF ) droprecord(sym);
}

void SYMBFREESYMBOL(SYMBOLREC *sym) {
    if( isfwdref(sym->type) ) SYMBDELFWDREFUSER(sym->subtype, sym);
    if( sym->kind == SYMB_FWDREF ) SYMBDROPFWDREF(sym);
    SYMBDELFROMHASH(sym);
    SYMBFREESYMBOL_UNLINKONLY(sym);
    SYMBFREESYMBOL_REMONLY(sym);
}

void SYMBDELSYMBOL(SYMBOLREC *sym, bool wholetable) {
    switch( sym->kind ) {
    case SYMB_VAR: case SYMB_FIELD: SYMBDELVAR(sym, wholetable); break;
    case SYMB_CONST:                SYMBDELCONST(sym); break;
    case SYMB_PROC:                 SYMBDELPROC(sym); break;
    case SYMB_DEFINE:               PPDELETEDEFINE(sym); break;
    case SYMB_LABEL:                SYMBDELLABEL(sym); break;
    case SYMB_NAMESPACE:            SYMBDELNAMESPACE(sym); break;
    case SYMB_ENUM:                 SYMBDELENUM(sym); break;
    case SYMB_STRUCT:               SYMBDELSTRUCT(sym); break;
    case SYMB_SCOPE:                SYMBDELSCOPE(sym); break;
    case SYMB_NSIMPORT:             SYMBDELNSIMPORT(sym, false); break;
    default:                        SYMBFREESYMBOL(sym); break;
    }
}

void SYMBDELSYMBOLTB(SYMBOLTB *table, bool hashonly) {
    if( !hashonly ) {
        while( table->tail ) SYMBDELSYMBOL(table->tail, true);
        return;
    }
    for( SYMBOLREC *sym = table->head; sym; sym = sym->next ) {
        SYMBDELFROMHASH(sym);
        if( sym->kind == SYMB_NSIMPORT ) SYMBDELNSIMPORT(sym, true);
    }
}


// ---- cloning and traversal

static SYMBOLREC *clonedescriptortype(SYMBOLREC *desctype) {
    DTYPE type;
    SYMBOLREC *subtype;
    SYMBGETDESCTYPEARRAYDTYPE(desctype, type, subtype);
    return SYMBADDARRAYDESCRIPTORTYPE(SYMBGETDESCTYPEDIMENSIONS(desctype), type, subtype);
}

SYMBOLREC *SYMBCLONESYMBOL(SYMBOLREC *sym) {
    switch( sym->kind ) {
    case SYMB_VAR:    return SYMBCLONEVAR(sym);
    case SYMB_CONST:  return SYMBCLONECONST(sym);
    case SYMB_PROC:   return SYMBPROCPTRFROMPROC(sym);
    case SYMB_LABEL:  return SYMBCLONELABEL(sym);
    case SYMB_STRUCT: return sym->attrib & ATTR_DESCRIPTOR ? clonedescriptortype(sym) : SYMBCLONESTRUCT(sym);
    default:          return nullptr;
    }
}

static void HFOREACHGLOBAL(const SYMBOLTB &table, SYMBKIND kind, const std::function<void(SYMBOLREC *)> &callback) {
    constexpr unsigned entered = kinds({ SYMB_NAMESPACE, SYMB_STRUCT, SYMB_SCOPE });
    if( !(table.kinds & (entered | 1u << kind)) ) return;  // most structures hold nothing but fields
    for( SYMBOLREC *sym = table.head; sym; sym = sym->next ) {
        if( sym->kind == SYMB_NAMESPACE || sym->kind == SYMB_STRUCT ) HFOREACHGLOBAL(sym->ns.symtb, kind, callback);
        else if( sym->kind == SYMB_SCOPE ) HFOREACHGLOBAL(sym->block.symtb, kind, callback);
        else if( sym->kind == kind ) callback(sym);
    }
}

void SYMBFOREACHGLOBAL(SYMBKIND kind, const std::function<void(SYMBOLREC *)> &callback) {
    HFOREACHGLOBAL(symb.globalns.ns.symtb, kind, callback);
}

// ---- access

static bool isglobal(const SYMBOLREC *ns) { return ns == &symb.globalns; }

// The structure that a member belongs to, from inside any namespaces or enums within it.
static SYMBOLREC *enclosingstruct(SYMBOLREC *sym) {
    SYMBOLREC *ns = SYMBNAMESPACEOF(sym);
    while( !isglobal(ns) && ns->kind != SYMB_STRUCT ) ns = SYMBNAMESPACEOF(ns);
    return ns;
}

static bool HSYMBCHECKACCESSPARENT(SYMBOLREC *member, SYMBOLREC *parent) {
    for( SYMBOLREC *ns = symb.ns; !isglobal(ns); ns = SYMBNAMESPACEOF(ns) ) {
        if( ns->kind != SYMB_STRUCT ) continue;
        if( ns == parent ) return true;
        if( (member->attrib & ATTR_VIS_PROTECTED) && SYMBBASEDISTANCE(ns, parent) > 0 ) return true;
    }
    return false;
}

bool SYMBCHECKACCESS(SYMBOLREC *member) {
    if( !(member->attrib & ATTR_VISIBILITY) ) return true;
    return HSYMBCHECKACCESSPARENT(member, enclosingstruct(member));
}

bool SYMBCHECKACCESSSTRUCT(SYMBOLREC *sym) {
    SYMBOLREC *restricted = sym;
    while( !isglobal(restricted) && !(restricted->attrib & ATTR_VISIBILITY) ) restricted = SYMBNAMESPACEOF(restricted);
    if( isglobal(restricted) ) return true;

    for( SYMBOLREC *parent = enclosingstruct(sym); !isglobal(parent); parent = SYMBNAMESPACEOF(parent) ) {
        if( HSYMBCHECKACCESSPARENT(sym, parent) ) return true;
    }
    return false;
}

bool SYMBISPARENTNAMESPACE(DTYPE type, SYMBOLREC *subtype, SYMBOLREC *ns) {
    if( DTYPEPLAIN(type) != DT_STRUCT || !subtype ) return false;
    if( !ns ) ns = symb.ns;
    if( !(subtype->udt.options & UDTOPT_HASNESTEDUDT) ) return ns == subtype;
    for( ; !isglobal(ns); ns = SYMBNAMESPACEOF(ns) ) {
        if( ns == subtype ) return true;
    }
    return false;
}

// ---- constness

static bool isconstat(DTYPE type, unsigned level) { return (type & DT_CONST << level) != 0; }

bool SYMBCHECKCONSTASSIGNTOPLEVEL(DTYPE dest, DTYPE source, SYMBOLREC *, SYMBOLREC *, PARAMMODE mode, int &match) {
    match = 0;
    if( !((dest | source) & DT_CONSTMASK) || mode == PARAMMODE_VARARG ) return true;

    const unsigned destptrs = DTYPEPTRS(dest), sourceptrs = DTYPEPTRS(source);
    unsigned level = 1;
    int rank = int(sourceptrs);
    if( mode == PARAMMODE_BYVAL ) {
        match = rank + (DTYPEISCONST(dest) ? 2 : 1);
    } else if( mode == PARAMMODE_BYREF || mode == PARAMMODE_BYDESC ) {
        level = 0;
        rank++;
    }
    for( ; level <= destptrs && level <= sourceptrs; level++, rank-- ) {
        if( isconstat(dest, level) == isconstat(source, level) ) {
            if( rank > match ) match = rank;
        } else if( isconstat(source, level) ) {
            return false;
        }
    }
    return true;
}

static bool HSYMBCHECKCONSTASSIGNFUNCPTR(SYMBOLREC *dest, SYMBOLREC *source, WARNMSGNUM &warning) {
    const bool byref = dest->pattrib & PATTR_RETURNBYREF;
    if( !SYMBTYPEMATCHSCORE(dest->type, dest->subtype, byref ? PARAMMODE_BYREF : PARAMMODE_BYVAL, source->type, source->subtype) ) {
        warning = WARN_RETURN_TYPE_MISMATCH;
        return false;
    }
    if( byref != bool(source->pattrib & PATTR_RETURNBYREF) ) {
        warning = WARN_RETURN_METHOD_MISMATCH;
        return false;
    }
    if( !SYMBSAMECALLCONV(dest->proc.conv, source->proc.conv) ) {
        warning = WARN_CALLING_CONVENTION_MISMATCH;
        return false;
    }
    if( dest->proc.paramcount != source->proc.paramcount ) {
        warning = WARN_ARGUMENT_COUNT_MISMATCH;
        return false;
    }
    // what the pointer passes on is what the procedure receives: here the roles are exchanged
    SYMBOLREC *to = source->proc.params.head, *from = dest->proc.params.head;
    for( ; to && from; to = to->next, from = from->next ) {
        if( !SYMBCHECKCONSTASSIGN(to->type, from->type, to->subtype, from->subtype, from->param.mode, warning) ) return false;
    }
    return true;
}

bool SYMBCHECKCONSTASSIGN(DTYPE dest, DTYPE source, SYMBOLREC *destsub, SYMBOLREC *sourcesub, PARAMMODE mode, int &match, WARNMSGNUM &warning) {
    if( !SYMBCHECKCONSTASSIGNTOPLEVEL(dest, source, destsub, sourcesub, mode, match) ) return false;
    if( DTYPEBASE(dest) != DT_FUNCTION || DTYPEBASE(source) != DT_FUNCTION || !destsub || !sourcesub ) return true;
    return HSYMBCHECKCONSTASSIGNFUNCPTR(destsub, sourcesub, warning);
}

// ---- questions about symbols and types

bool SYMBHASCTOR(const SYMBOLREC *sym) { return SYMBDTYPEHASCTOR(sym->type, sym->subtype); }
bool SYMBHASDEFCTOR(const SYMBOLREC *sym) { return SYMBDTYPEHASDEFCTOR(sym->type, sym->subtype); }
bool SYMBHASDTOR(const SYMBOLREC *sym) { return SYMBDTYPEHASDTOR(sym->type, sym->subtype); }

bool SYMBISDATADESC(const SYMBOLREC *sym) {
    return DTYPEPLAIN(sym->type) == DT_STRUCT && sym->subtype && sym->subtype == ast.datadesc;
}

bool SYMBISARRAY(const SYMBOLREC *sym) {
    return (sym->kind == SYMB_VAR || sym->kind == SYMB_FIELD) && sym->var.dimensions != 0;
}

bool SYMBISSTRING(DTYPE type) {
    return type == DT_ZSTRING || type == DT_WSTRING || type == DT_STRING || type == DT_FIXSTR;
}

VALISTKIND SYMBGETVALISTTYPE(DTYPE type, const SYMBOLREC *subtype) {
    constexpr auto none = VALISTKIND(0);
    if( DTYPEALIAS(type) != DT_VALIST ) return none;
    if( DTYPEBASE(type) == DT_STRUCT ) {
        return subtype ? VALISTKIND((subtype->udt.options & UDTOPT_VALISTMASK) >> UDTOPT_VALISTSHIFT) : none;
    }
    if( !DTYPEISPTR(type) ) return none;
    return DTYPEBASE(type) == DT_ANY ? VALIST_BUILTIN_POINTER : VALIST_POINTER;
}

// " * 10" behind the name of a string type with a length of its own
static std::string lengthsuffix(DTBASE base, int64_t length, bool written) {
    const int size = DTYPETB[base].size;
    if( length < 1 || (length == size && !written) ) return "";
    if( base == DT_FIXSTR ) length--;
    if( base == DT_WSTRING ) length /= size;
    return " * " + std::to_string(length);
}

std::string SYMBTYPETOSTR(DTYPE type, SYMBOLREC *subtype, int64_t length, bool lengthwritten) {
    if( DTYPEISNONE(type) ) return "";

    unsigned ptrs = DTYPEPTRS(type);
    const DTBASE base = DTYPEBASE(type);
    std::string text = isconstat(type, ptrs) ? "const " : "";
    switch( base ) {
    case DT_ENUM: case DT_STRUCT: case DT_FWDREF:
        if( !subtype ) {
            text += DTYPETB[base].name;
            break;
        }
        text += HGETNAMESPACEPREFIX(subtype);
        text += subtype->name;
        break;
    case DT_ZSTRING: case DT_WSTRING: case DT_FIXSTR:
        text += DTYPETB[base].name;
        if( ptrs == 0 ) text += lengthsuffix(base, length < 1 ? SYMBCALCLEN(type, subtype) : length, lengthwritten);
        break;
    case DT_FUNCTION:
        // one of the levels is the procedure pointer itself
        if( ptrs > 0 ) ptrs--;
        text += ptrs > 0 ? "typeof(" + SYMBPROCSIGTOTEXT(subtype) + ")" : SYMBPROCSIGTOTEXT(subtype);
        break;
    default:
        text += DTYPETB[base].name;
        break;
    }
    while( ptrs-- > 0 ) text += isconstat(type, ptrs) ? " const ptr" : " ptr";
    return text;
}

// ---- default types by first letter

static constexpr int FIRSTLETTER = 'A', LASTLETTER = '_';
static DTYPE         deftypes[LASTLETTER - FIRSTLETTER + 1];

static DTYPE dialectdefault() { return COREOPTIONGET(OPT_LANG) == LANGID_QB ? DT_SINGLE : DT_INTEGER; }

static void HINITDEFTYPETB() { SYMBSETDEFTYPE(FIRSTLETTER, LASTLETTER, dialectdefault()); }

DTYPE SYMBGETDEFTYPE(std::string_view name) {
    int c = name.empty() ? 0 : static_cast<unsigned char>(name[0]);
    if( c >= 'a' && c <= 'z' ) c -= 'a' - 'A';
    return c >= FIRSTLETTER && c <= LASTLETTER ? deftypes[c - FIRSTLETTER] : dialectdefault();
}

void SYMBSETDEFTYPE(int first, int last, DTYPE type) {
    first = std::clamp(first, FIRSTLETTER, LASTLETTER);
    last = std::clamp(last, FIRSTLETTER, LASTLETTER);
    if( last < first ) std::swap(first, last);
    for( int c = first; c <= last; c++ ) deftypes[c - FIRSTLETTER] = type;
}

// ---- lengths

int64_t SYMBCALCLEN(DTYPE type, const SYMBOLREC *subtype) {
    if( DTYPEISNONE(type) ) return 0;
    if( DTYPEISPTR(type) ) return DTYPETB[DT_POINTER].size;
    switch( DTYPEBASE(type) ) {
    case DT_FIXSTR: return 0;  // only the symbol knows
    case DT_STRUCT: return subtype ? subtype->length : 0;
    default:        return DTYPETB[DTYPEBASE(type)].size;
    }
}

int64_t SYMBCALCDEREFLEN(DTYPE type, const SYMBOLREC *subtype) {
    if( DTYPEPLAIN(type) == DT_ANYPTR ) return 1;
    return SYMBCALCLEN(DTYPEDROPPTR(type), subtype);
}

void SYMBRECALCLEN(SYMBOLREC *sym) {
    sym->length = sym->kind == SYMB_PARAM ? SYMBCALCPARAMLEN(sym->type, sym->subtype, sym->param.mode)
                                          : SYMBCALCLEN(sym->type, sym->subtype);
}

void SYMBSETTYPE(SYMBOLREC *sym, DTYPE type, SYMBOLREC *subtype) {
    if( isfwdref(sym->type) ) SYMBDELFWDREFUSER(sym->subtype, sym);
    sym->type = type;
    sym->subtype = subtype;
    SYMBRECALCLEN(sym);
    if( sym->kind == SYMB_PROC ) SYMBPROCFIXRESULTTYPE(sym);
    if( isfwdref(type) ) SYMBADDFWDREFUSER(subtype, sym);
}
