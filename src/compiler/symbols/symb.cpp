// The core of the symbol table: its life cycle, how symbols come and go, and the questions that every
// layer asks about them.
//
// Symbols of one name in one hash table form a chain. The newest comes first, so a local hides what it
// shadows and uncovers it again when it is unhashed; only in `qb` do keywords keep the first place.

#include "symbols/symb.h"

#include <algorithm>

#include "core/text.h"
#include "preprocessor/predefined.h"
#include "symbols/const.h"
#include "symbols/enum.h"
#include "symbols/keyword.h"
#include "symbols/label.h"
#include "symbols/linker-name.h"
#include "symbols/lookup.h"
#include "symbols/member.h"
#include "symbols/namespace.h"
#include "symbols/nesting.h"
#include "symbols/proc.h"
#include "symbols/scope.h"
#include "symbols/struct.h"
#include "symbols/type.h"
#include "symbols/typedef.h"
#include "symbols/var.h"

// Keeps the compiler's symbols in two structures at once: ordered tables, which own them, and hash
// chains, through which names are found. SYMBNEWSYMBOL checks a name against its chain, enters it
// there and appends the record to a table; SYMBFREESYMBOL undoes these steps in reverse and puts
// the record on a free list for its kind. All of this works on the shared state `symb`, which
// SYMBINIT must have set up and SYMBEND gives back as a whole. Unhashing alone hides a symbol but
// leaves its record in the table, which is how scopes end and #undef works. The rest answers
// questions about types, lengths and default types.
SYMBSTATE symb;

// ---- texts

std::string_view SYMBSTORETEXT(std::string_view text) { return text.empty() ? std::string_view("") : TXTKEEP(text); }

// The pointer kept is that of the text itself; a 32-bit length lies just before it and a zero byte
// after it. "ABC" thus takes 4 + 3 + 1 = 8 bytes. An empty name takes no memory and leaves the
// text pointer null.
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

// The text of a literal may still be unjoined; the first question for it joins it, which is why
// the const is cast away. The view is made from a plain pointer, so it ends at the first zero.
std::string_view SYMBLITTEXT(const SYMBOLREC *literal) {
    if( !literal->var.littext ) SYMBJOINLITERALTEXT(const_cast<SYMBOLREC *>(literal));
    return static_cast<const char *>(literal->var.littext);
}

// Nothing is joined here: the wide text must already be in place.
std::u16string_view SYMBLITWTEXT(const SYMBOLREC *literal) {
    return static_cast<const char16_t *>(literal->var.littext);
}

// ---- life cycle

enum : size_t { FIRST_WORDS = 32 * 1024 };  // of a module's memory

// The memory and the list of extensions must be ready before the global namespace takes its node
// from them.
static void SYMBINITSYMBOLS() {
    symb.memory.setup(FIRST_WORDS);
    // SYMBEND leaves the free lists as they are, and after it they point into memory that is gone.
    // A new module must start with empty ones.
    std::fill(std::begin(symb.freerecords), std::end(symb.freerecords), nullptr);
    LISTSETUP(symb.extensions, 500, true);
    LISTSETUP(symb.importnodes, 4000);
    HASHSETUP(symb.importhash);

    SYMBOLREC &global = symb.globalns;
    global = SYMBOLREC();
    global.kind = SYMB_NAMESPACE;
    global.type = DT_NAMESPACE;
    // The way back from a table to its symbol: isinstancename, for one, asks the hash table's
    // owner whether it is a structure.
    global.ns.symtb.owner = &global;
    global.ns.hashtb.owner = &global;
    HASHSETUP(global.ns.hashtb.names);
    global.ns.ext = LISTTAKENODE(symb.extensions);

    symb.ns = &global;
    symb.hashtb = &global.ns.hashtb;
    symb.symtb = &global.ns.symtb;
    symb.hashtail = nullptr;
    SYMBHASHLISTADD(&global.ns.hashtb);
    symb.mangling = MANGLING_DEFAULT;
    symb.lastlabel = nullptr;
    symb.nametaken = nullptr;
    symb.imports = 0;
    symb.joinedliterals.clear();
    symb.undefined.clear();

    SYMBINITDTYPETB();
}

// Declared ahead because it needs the table of default types, which stands with its questions
// further down.
static void HINITDEFTYPETB();

// A second call does nothing until SYMBEND has run. SYMBINITSYMBOLS comes first since the others
// need its tables and memory. The dialect must be chosen by now, because HINITDEFTYPETB reads it
// for the default types.
void SYMBINIT(bool ismainmodule) {
    if( symb.started ) return;
    SYMBINITSYMBOLS();
    SYMBMEMBERSINIT();
    SYMBNESTINGSINIT();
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

// Symbols are not deleted one by one: their records vanish with symb.memory. So the other parts
// must shut down before that, and the texts go last.
void SYMBEND() {
    if( !symb.started ) return;
    symb.symtb = nullptr;
    LISTTEARDOWN(symb.importnodes);
    HASHFORGETALL();
    SYMBPROCEND();
    SYMBFWDREFEND();
    PPDEFINESSHUTDOWN();
    SYMBNAMESEND();
    LISTTEARDOWN(symb.extensions);
    symb.memory.teardown();
    TXTFORGETALL();
    symb.started = false;
}

// ---- creation

// The bytes up to the end of the kind's own part
static constexpr size_t recordsize(SYMBKIND kind) {
    // The parts of the kinds share one place behind the head, so `var` marks where each begins. A
    // record is cut off after its own part: reading another kind's part, or copying a whole
    // SYMBOLREC, may run past its end.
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

// Memory comes in words of 8 bytes, so the size is rounded up: 20 bytes take (20 + 7) / 8 = 3
// words. The bytes asked for are zeroed.
void *SYMBTAKEMEMORY(size_t bytes) {
    return memset(symb.memory.take((bytes + sizeof(uint64_t) - 1) / sizeof(uint64_t)), 0, bytes);
}

// A dropped record of the same kind is used again before new memory is taken. Either way it comes
// back zeroed but for its kind.
SYMBOLREC *SYMBTAKERECORD(SYMBKIND kind) {
    const size_t size = recordsize(kind);
    SYMBOLREC *sym = symb.freerecords[kind];
    if( sym ) {
        // The record was poisoned when it was dropped, so it must be opened before `next` is read,
        // and `next` must be read before the memset wipes it.
        POOLUNPOISON(sym, size);
        symb.freerecords[kind] = sym->next;
        memset(static_cast<void *>(sym), 0, size);
    } else {
        sym = static_cast<SYMBOLREC *>(SYMBTAKEMEMORY(size));
    }
    sym->kind = kind;
    return sym;
}

// The free list runs through `next`, so the symbol must have left its table first. The kind picks
// the list and the size and must not have changed since the record was taken. Poisoning comes
// last, as the link is written into the record.
static void droprecord(SYMBOLREC *sym) {
    sym->next = symb.freerecords[sym->kind];
    symb.freerecords[sym->kind] = sym;
    POOLPOISON(sym, recordsize(sym->kind));
}

// The base type is looked at, so a pointer to a forward reference counts too.
static bool isfwdref(DTYPE type) { return DTYPEBASE(type) == DT_FWDREF && !DTYPEISNONE(type); }

// The main and the module-level procedure hold the code outside all procedures. At start-up neither it
// nor a current procedure exists.
static bool inmainprocedure() { return env.place.proc == env.mainproc; }

// Without SYMBOPT_PROCSCOPE a symbol lies in the current scope. With it, it lies one level inside
// the procedure: at 1 if the procedure itself is at 0, but at 0 in module-level code.
static uint16_t scopelevel(unsigned options) {
    if( !(options & SYMBOPT_PROCSCOPE) ) return uint16_t(env.place.scope);
    if( HINMODULECODE() ) return 0;
    return env.place.proc->scope + 1;
}

// Sets of kinds as bits, tested by `set >> kind & 1`, where the shift binds before the `&`. The
// kinds must stay below the number of bits in an unsigned.
static constexpr unsigned kindbits(std::initializer_list<SYMBKIND> list) {
    unsigned bits = 0;
    for( SYMBKIND kind : list ) bits |= 1u << kind;
    return bits;
}

static bool sametype(const SYMBOLREC *a, const SYMBOLREC *b) { return DTYPEPLAIN(a->type) == DTYPEPLAIN(b->type); }

// `qb`: A$ may stand beside the keyword or runtime procedure A, and A beside the string function A$.
static bool blocksbysuffix(const SYMBOLREC *present, const SYMBOLREC *sym) {
    // A name with a suffix clashes with its own type alone; one without clashes with everything
    // but a string.
    if( sym->attrib & ATTR_SUFFIXED ) return sametype(present, sym);
    return DTYPEPLAIN(present->type) != DT_STRING;
}

// Says whether a variable must be refused because of one symbol already in the chain. Types mostly
// share names with variables, unless the structure carries STAT_CANTDUP.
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
        // A variable of another scope is shadowed, not doubled.
        if( present->scope != var->scope ) return false;
        if( lang == LANGID_ZQ || sametype(present, var) ) return true;
        // Outside LANGID_ZQ two types may share a name within one scope if a suffix tells them
        // apart: A% can stand beside A$, but two without suffixes clash even if their types
        // differ.
        return !((present->attrib | var->attrib) & ATTR_SUFFIXED);
    default:
        return true;
    }
}

// Unlike variables, these get no test of the scope: a variable of the same name in an outer scope
// blocks them too.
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

// For the kinds in `scoped` the clash needs the same scope and the same namespace; other kinds
// block wherever they are.
static bool blocksreserved(const SYMBOLREC *present, const SYMBOLREC *sym) {
    constexpr unsigned scoped = kindbits({ SYMB_VAR, SYMB_CONST, SYMB_DEFINE, SYMB_NAMESPACE, SYMB_RESERVED });
    if( !(scoped >> present->kind & 1) ) return true;
    return present->scope == sym->scope && SYMBNAMESPACEOF(present) == SYMBNAMESPACEOF(sym);
}

static bool blocks(const SYMBOLREC *present, const SYMBOLREC *sym, int64_t lang) {
    // Each set lists what stands in the way of the new symbol; a kind left out can share the name.
    // A TYPEDEF is refused beside an ENUM of its name but not beside a variable or procedure.
    constexpr unsigned blocktypes = kindbits({ SYMB_DEFINE, SYMB_NAMESPACE, SYMB_ENUM, SYMB_STRUCT, SYMB_CLASS,
                                               SYMB_FIELD, SYMB_TYPEDEF });
    constexpr unsigned blockfwdrefs = kindbits({ SYMB_DEFINE, SYMB_NAMESPACE, SYMB_CLASS, SYMB_FWDREF });
    constexpr unsigned blocklabels = kindbits({ SYMB_DEFINE, SYMB_KEYWORD, SYMB_NAMESPACE, SYMB_CLASS });
    // An ordinary structure leaves its name free for labels and forward references; one with
    // STAT_CANTDUP does not.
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

// Enumerations, structures and typedefs count as one kind. A variable that stands for a parameter
// and an ordinary one count as two, although both are SYMB_VAR.
static bool isofkind(const SYMBOLREC *sym, const SYMBOLREC *other) {
    constexpr unsigned types = kindbits({ SYMB_ENUM, SYMB_STRUCT, SYMB_TYPEDEF });
    if( types >> sym->kind & types >> other->kind & 1 ) return true;
    return sym->kind == other->kind && !((sym->attrib ^ other->attrib) & ATTR_PARAMVAR);
}

// Walks the chain of the name and stops at the first symbol that blocks the new one. If that is of
// another kind, `symb.nametaken` keeps it for the caller; a plain duplicate leaves it null.
static bool SYMBCANDUPLICATE(SYMBOLREC *first, SYMBOLREC *sym) {
    constexpr unsigned always = kindbits({ SYMB_PARAM, SYMB_SCOPE, SYMB_NSIMPORT });
    if( always >> sym->kind & 1 ) return true;

    const int64_t lang = COREOPTIONGET(OPT_LANG);
    for( SYMBOLREC *present = first; present; present = present->hashnext ) {
        if( !blocks(present, sym, lang) ) continue;
        if( !isofkind(present, sym) ) symb.nametaken = present;
        return false;
    }
    return true;
}

// Every method has a variable THIS, and no constant or procedure of the type can have a variable's name.
static bool isinstancename(const SYMBOLREC *sym, std::string_view name) {
    // The owner of the hash table decides, so procedures and constants outside structures may bear
    // the name.
    return (sym->kind == SYMB_PROC || sym->kind == SYMB_CONST) && name == INSTANCENAME
           && SYMBISSTRUCT(sym->hashtb->owner);
}

// Puts the symbol into the chain of its name.
static void joinchain(SYMBOLREC *sym, SYMBOLREC *first) {
    // In `qb` this becomes the last of the keywords that lead the chain, and the new symbol goes
    // right behind it: KEY, X becomes KEY, Y, X. The hash table still points to KEY, so `leads`
    // stays as it was.
    SYMBOLREC *keyword = nullptr;
    if( COREOPTIONGET(OPT_LANG) == LANGID_QB ) {
        for( SYMBOLREC *s = first; s && s->kind == SYMB_KEYWORD; s = s->hashnext ) keyword = s;
    }
    if( keyword ) {
        sym->hashnext = keyword->hashnext;
        keyword->hashnext = sym;
        return;
    }
    // Here the table's entry moves to the new symbol. `leads` must be set on exactly the symbol
    // the table points to, since deletion relies on it.
    HASHREPLACE(sym->hashtb->names, first, sym);
    sym->hashnext = first;
    first->leads = false;
    sym->leads = true;
}

// Name and hash code must be set already, as HASHLINK gets nothing but the symbol.
static void entername(SYMBOLREC *sym, SYMBOLREC *first) {
    sym->hashed = true;
    if( first ) return joinchain(sym, first);
    HASHLINK(sym->hashtb->names, sym);
    sym->leads = true;
}

// `isnew`: of a procedure, whether this is its body. What DECLARE, EXTERN and COMMON name may stand elsewhere.
static bool isdefinition(const SYMBOLREC *sym, bool isnew) {
    switch( sym->kind ) {
    case SYMB_VAR:                    return !(sym->attrib & (ATTR_EXTERN | ATTR_COMMON));
    case SYMB_PROC:                   return isnew;
    case SYMB_STRUCT: case SYMB_ENUM: return true;
    default:                          return false;
    }
}

// The output has room for one definition of a name: a second one, after #undef, is X$2$ there.
static void nameapart(SYMBOLREC *sym, bool isnew) {
    // Left alone are symbols with an alias of their own, those outside the global namespace, those
    // with another mangling, and mere declarations.
    if( !sym->alias.empty() || symb.ns != &symb.globalns || sym->mangling != MANGLING_DEFAULT
        || !isdefinition(sym, isnew) )
        return;
    const auto found = symb.undefined.find(std::string(sym->name));
    if( found == symb.undefined.end() ) return;
    // The count is of definitions already undefined: after one, the next X is number 1 + 1 and
    // becomes X$2$.
    sym->alias = SYMBNAME::store(found->first + "$" + std::to_string(found->second + 1) + "$");
    sym->stats |= STAT_HASALIAS;
}

// Returns null if the name is taken; nothing has been linked by then. The length is not worked out
// here but left to the caller.
SYMBOLREC *SYMBNEWSYMBOL(const SYMBOLDECL &decl) {
    SYMBOLTB *symtb  = decl.symtb;
    unsigned  attrib = decl.attrib;
    if( !symtb ) {
        symtb = symb.symtb;
        // Without a table from the caller, the place decides: inside a procedure or a nested scope
        // the symbol is local, else ATTR_LOCAL is taken away even if the caller passed it.
        if( !inmainprocedure() || env.place.scope != 0 ) {
            attrib |= ATTR_LOCAL;
        } else {
            attrib &= ~ATTR_LOCAL;
            if( symb.ns == &symb.globalns ) symtb = &symb.globalns.ns.symtb;
        }
    }
    SYMBHASHTB *hashtb = decl.hashtb ? decl.hashtb : symb.hashtb;

    // A caller's own record is not cleared, and its kind must be set beforehand, as the checks
    // below read it from the record. If the name is refused, that record stays with the caller.
    SYMBOLREC *sym = decl.record ? decl.record : SYMBTAKERECORD(decl.kind);
    sym->attrib = attrib;
    sym->pattrib = decl.pattrib;
    sym->stats = 0;
    sym->declstmt = env.stmtcount;
    sym->mangling = symb.mangling;
    sym->type = decl.type;
    sym->subtype = decl.subtype;
    sym->scope = scopelevel(decl.options);
    sym->name = {};
    sym->hashtb = hashtb;
    symb.nametaken = nullptr;

    if( !decl.name.empty() ) {
        UPPERNAME  stored(decl.name, decl.options & SYMBOPT_KEEPCASE);
        // Without SYMBOPT_HASHED the name is stored but neither checked nor entered, so no search
        // by name finds the symbol.
        SYMBOLREC *first = decl.options & SYMBOPT_HASHED ? SYMBFINDIN(hashtb, stored) : nullptr;
        const bool istaken = first && !(decl.options & SYMBOPT_ALLOWDUP) && !SYMBCANDUPLICATE(first, sym);
        if( istaken || isinstancename(sym, stored.text) ) {
            if( !decl.record ) droprecord(sym);
            return nullptr;
        }
        sym->name = SYMBNAME::store(stored.text);
        sym->hash = stored.code;
        if( decl.options & SYMBOPT_HASHED ) entername(sym, first);
    }
    sym->alias = SYMBNAME::store(decl.alias);
    // Comes after the alias is stored, because an alias given by the caller must win.
    if( !symb.undefined.empty() ) nameapart(sym, decl.options & SYMBOPT_DECLARE);

    sym->prev = symtb->tail;
    sym->next = nullptr;
    (symtb->tail ? symtb->tail->next : symtb->head) = sym;
    symtb->tail = sym;
    // Bits are added but not removed on deletion: a set bit means that the kind may be there, a
    // clear one that it is not. HFOREACHGLOBAL skips tables by it.
    symtb->kinds |= 1u << decl.kind;
    sym->symtb = symtb;

    // Pairs with the SYMBDELFWDREFUSER in SYMBFREESYMBOL and SYMBSETTYPE; a symbol must be signed
    // off before its type is lost.
    if( isfwdref(decl.type) ) SYMBADDFWDREFUSER(decl.subtype, sym);
    return sym;
}

// ---- deletion

static void SYMBDELFROMCHAINLIST(SYMBOLREC *sym) {
    HASHTB<SYMBOLREC> &names = sym->hashtb->names;
    SYMBOLREC         *next = sym->hashnext;
    // The head of a chain hands its place in the table and its `leads` mark to the next one, which
    // uncovers what it had shadowed.
    if( sym->leads ) {
        HASHREPLACE(names, sym, next);
        if( next ) next->leads = true;
        sym->leads = false;
        return;
    }
    // A symbol further down knows no predecessor, so the walk starts at the head. Name and hash
    // code must be those it was entered with, or the walk begins in the wrong chain.
    SYMBOLREC *prev = HASHSEARCH(names, sym->name, sym->hash);
    while( prev->hashnext != sym ) prev = prev->hashnext;
    prev->hashnext = next;
}

// Calling it again does no harm, as `hashed` is cleared. The record stays in its table and remains
// valid for whoever holds it.
void SYMBDELFROMHASH(SYMBOLREC *sym) {
    if( !sym->hashed ) return;
    // A member's namespace enters the import hash anew when its block ends.
    SYMBOLREC *ns = SYMBNAMESPACEOF(sym);
    if( ns->ns.ext && ns->ns.ext->membershead && sym->symtb == &ns->ns.symtb ) SYMBHASHLISTREMOVENAMESPACE(ns);
    SYMBDELFROMCHAINLIST(sym);
    sym->hashed = false;
}

void SYMBUNDEFINE(SYMBOLREC *sym) {
    // Of a procedure, only one declared with its body and not from the runtime library counts as a
    // definition.
    const bool isdefined = (sym->stats & (STAT_DECLARED | STAT_RTL)) == STAT_DECLARED;
    if( isdefinition(sym, isdefined) ) symb.undefined[std::string(sym->name)]++;
    SYMBDELFROMHASH(sym);
}

// The table's ends are moved only if they really point to this symbol, so a record without
// neighbours that was never linked leaves the table untouched.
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

// The order matters: leaving the chain needs the name and the hash table from the record, and the
// record must be out of its table before droprecord uses `next` for the free list.
void SYMBFREESYMBOL(SYMBOLREC *sym) {
    if( isfwdref(sym->type) ) SYMBDELFWDREFUSER(sym->subtype, sym);
    if( sym->kind == SYMB_FWDREF ) SYMBDROPFWDREF(sym);
    SYMBDELFROMHASH(sym);
    SYMBFREESYMBOL_UNLINKONLY(sym);
    SYMBFREESYMBOL_REMONLY(sym);
}

// Kinds that own more than their record have their own way of deletion; the rest go straight to
// SYMBFREESYMBOL.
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
    // Deletes from the newest to the oldest. The tail is read afresh each time, so every deletion
    // must take its symbol out of the table or the loop will not end.
    if( !hashonly ) {
        while( table->tail ) SYMBDELSYMBOL(table->tail, true);
        return;
    }
    // The symbols lose their names but keep their records and links, so `next` can still be
    // followed.
    for( SYMBOLREC *sym = table->head; sym; sym = sym->next ) {
        SYMBDELFROMHASH(sym);
        if( sym->kind == SYMB_NSIMPORT ) SYMBDELNSIMPORT(sym, true);
    }
}

// ---- cloning and traversal

static SYMBOLREC *clonedescriptortype(SYMBOLREC *desctype) {
    const auto [type, subtype] = SYMBGETDESCTYPEARRAYDTYPE(desctype);
    return SYMBADDARRAYDESCRIPTORTYPE(SYMBGETDESCTYPEDIMENSIONS(desctype), type, subtype);
}

// The copy of a procedure is a pointer type to it, not a second procedure. Kinds without a case
// give null, which callers must expect.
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

static void HFOREACHGLOBAL(const SYMBOLTB &table, unsigned wanted, const std::function<void(SYMBOLREC *)> &callback) {
    constexpr unsigned entered = kindbits({ SYMB_NAMESPACE, SYMB_STRUCT, SYMB_SCOPE });
    if( !(table.kinds & (entered | wanted)) ) return;  // most structures hold nothing but fields
    // Namespaces, structures and scopes are entered but not handed to the callback, even if asked
    // for. `next` is read after the callback, so that must not delete the symbol it gets.
    for( SYMBOLREC *sym = table.head; sym; sym = sym->next ) {
        if( sym->kind == SYMB_NAMESPACE || sym->kind == SYMB_STRUCT ) HFOREACHGLOBAL(sym->ns.symtb, wanted, callback);
        else if( sym->kind == SYMB_SCOPE ) HFOREACHGLOBAL(sym->block.symtb, wanted, callback);
        else if( wanted >> sym->kind & 1 ) callback(sym);
    }
}

void SYMBFOREACHGLOBAL(std::initializer_list<SYMBKIND> kinds, const std::function<void(SYMBOLREC *)> &callback) {
    HFOREACHGLOBAL(symb.globalns.ns.symtb, kindbits(kinds), callback);
}

// ---- questions about symbols and types

bool SYMBHASCTOR(const SYMBOLREC *sym) { return SYMBDTYPEHASCTOR(sym->type, sym->subtype); }
bool SYMBHASDEFCTOR(const SYMBOLREC *sym) { return SYMBDTYPEHASDEFCTOR(sym->type, sym->subtype); }
bool SYMBHASDTOR(const SYMBOLREC *sym) { return SYMBDTYPEHASDTOR(sym->type, sym->subtype); }

// The kind is tested first because `var` means something only for these two.
bool SYMBISARRAY(const SYMBOLREC *sym) {
    return (sym->kind == SYMB_VAR || sym->kind == SYMB_FIELD) && sym->var.dimensions != 0;
}

bool SYMBISSTRING(DTYPE type) {
    return DTYPEISCHARS(type) || DTYPEPLAIN(type) == DT_STRING || DTYPEPLAIN(type) == DT_FIXSTR;
}

// Characters and pointers are no numbers here, whatever class their row in the table has.
bool SYMBISNUMBER(DTYPE type) {
    const DTCLASS cls = DTYPEROWOF(type).cls;
    return !SYMBISSTRING(type) && !DTYPEISPTR(type) && (cls == DTCLASS_INTEGER || cls == DTCLASS_FLOAT);
}

// The alias marks a type as an argument list; its form then follows from the type. A structure
// carries it in its option bits, a pointer shows it by what it points to. Zero means no such list,
// or a structure without its subtype.
VALISTKIND SYMBGETVALISTTYPE(DTYPE type, const SYMBOLREC *subtype) {
    constexpr auto none = VALISTKIND(0);
    if( DTYPEALIAS(type) != DT_VALIST ) return none;
    if( DTYPEBASE(type) == DT_STRUCT ) {
        return subtype ? VALISTKIND((subtype->udt.options & UDTOPT_VALISTMASK) >> UDTOPT_VALISTSHIFT) : none;
    }
    if( !DTYPEISPTR(type) ) return none;
    return DTYPEBASE(type) == DT_ANY ? VALIST_BUILTIN_POINTER : VALIST_POINTER;
}

bool SYMBISLISTRECORD(DTYPE type, const SYMBOLREC *subtype) {
    return !DTYPEISPTR(type) && SYMBGETVALISTTYPE(type, subtype) == VALIST_X86_64_RECORD;
}

// ---- default types by first letter

static constexpr int FIRSTLETTER = 'A', LASTLETTER = '_';
static DTYPE         deftypes[LASTLETTER - FIRSTLETTER + 1];

static DTYPE dialectdefault() { return COREOPTIONGET(OPT_LANG) == LANGID_QB ? DT_SINGLE : DT_INTEGER; }

static void HINITDEFTYPETB() { SYMBSETDEFTYPE(FIRSTLETTER, LASTLETTER, dialectdefault()); }

DTYPE SYMBGETDEFTYPE(std::string_view name) {
    int c = name.empty() ? 0 : static_cast<unsigned char>(name[0]);
    // Small letters share the entry of the capital: 'q' is 113, less 32 gives 81, 'Q', at index
    // 16. An empty name, or one that begins outside the range, gets the dialect's default, which
    // SYMBSETDEFTYPE does not change.
    if( c >= 'a' && c <= 'z' ) c -= 'a' - 'A';
    return c >= FIRSTLETTER && c <= LASTLETTER ? deftypes[c - FIRSTLETTER] : dialectdefault();
}

void SYMBSETDEFTYPE(int first, int last, DTYPE type) {
    // Letters are expected as capitals: 'a' is 97 and would be clamped to '_'. A range given
    // backwards, as C to A, is turned round.
    first = std::clamp(first, FIRSTLETTER, LASTLETTER);
    last = std::clamp(last, FIRSTLETTER, LASTLETTER);
    if( last < first ) std::swap(first, last);
    for( int c = first; c <= last; c++ ) deftypes[c - FIRSTLETTER] = type;
}

// ---- lengths

int64_t SYMBCALCLEN(DTYPE type, const SYMBOLREC *subtype) {
    if( DTYPEISNONE(type) ) return 0;
    // Asked before the base type, since a pointer to a structure is as long as any other pointer.
    if( DTYPEISPTR(type) ) return DTYPETB[DT_POINTER].size;
    switch( DTYPEBASE(type) ) {
    case DT_FIXSTR: return 0;  // only the symbol knows
    case DT_STRUCT: return subtype ? subtype->length : 0;
    default:        return DTYPETB[DTYPEBASE(type)].size;
    }
}

int64_t SYMBCALCDEREFLEN(DTYPE type, const SYMBOLREC *subtype) {
    // ANY has no length to step by, so what an ANY PTR points to counts as one byte.
    if( DTYPEPLAIN(type) == DT_ANYPTR ) return 1;
    return SYMBCALCLEN(DTYPEDROPPTR(type), subtype);
}

// For a parameter the way it is passed counts as well as its type. A fixed-length string gets 0
// here, so its real length must be set afterwards.
void SYMBRECALCLEN(SYMBOLREC *sym) {
    sym->length = sym->kind == SYMB_PARAM ? SYMBCALCPARAMLEN(sym->type, sym->subtype, sym->param.mode)
                                          : SYMBCALCLEN(sym->type, sym->subtype);
}

void SYMBSETTYPE(SYMBOLREC *sym, DTYPE type, SYMBOLREC *subtype) {
    // Must come before the assignments: the old subtype is the forward reference that lists this
    // symbol. The new one is signed on at the end, when type and length are in place.
    if( isfwdref(sym->type) ) SYMBDELFWDREFUSER(sym->subtype, sym);
    sym->type = type;
    sym->subtype = subtype;
    SYMBRECALCLEN(sym);
    if( sym->kind == SYMB_PROC ) SYMBPROCFIXRESULTTYPE(sym);
    if( isfwdref(type) ) SYMBADDFWDREFUSER(subtype, sym);
}
