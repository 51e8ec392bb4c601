#include "symbols/namespace.h"

#include "symbols/lookup.h"
#include "symbols/nesting.h"

SYMBNSEXT *HNSEXTENSION(SYMBOLREC *ns) {
    if( !ns->ns.ext ) ns->ns.ext = LISTTAKENODE(symb.extensions);
    return ns->ns.ext;
}

SYMBOLREC *SYMBNEWNAMESPACE(std::string_view name, std::string_view alias) {
    if( alias.empty() && symb.mangling != MANGLING_DEFAULT ) alias = name;

    SYMBOLREC *ns = SYMBNEWSYMBOL({ .kind = SYMB_NAMESPACE, .name = name, .alias = alias, .type = DT_NAMESPACE });
    if( !ns ) return nullptr;
    ns->nspc = {};
    ns->ns.symtb.owner = ns;
    ns->ns.hashtb.owner = ns;
    HASHSETUP(ns->ns.hashtb.names);
    return ns;
}

// ---- the lists of imports: the destination's own and all it has, and the source's

static void linkown(SYMBOLREC *import) {
    SYMBNSEXT *ext = import->import.dest->ns.ext;
    import->import.ownprev = ext->owntail;
    (ext->owntail ? ext->owntail->import.ownnext : ext->ownhead) = import;
    ext->owntail = import;
}

static void unlinkown(SYMBOLREC *import) {
    SYMBNSEXT *ext = import->import.dest->ns.ext;
    SYMBOLREC *prev = import->import.ownprev, *next = import->import.ownnext;
    if( !prev && ext->ownhead != import ) return;  // it came along
    (prev ? prev->import.ownnext : ext->ownhead) = next;
    (next ? next->import.ownprev : ext->owntail) = prev;
}

static void SYMBNSIMPORTLINK(SYMBOLREC *import) {
    SYMBNSEXT *ext = HNSEXTENSION(import->import.dest);
    import->import.importprev = ext->importtail;
    import->import.importnext = nullptr;
    (ext->importtail ? ext->importtail->import.importnext : ext->importhead) = import;
    ext->importtail = import;
}

static void SYMBNSIMPORTUNLINK(SYMBOLREC *import) {
    unlinkown(import);
    SYMBNSEXT *ext = import->import.dest->ns.ext;
    SYMBOLREC *prev = import->import.importprev, *next = import->import.importnext;
    (prev ? prev->import.importnext : ext->importhead) = next;
    (next ? next->import.importprev : ext->importtail) = prev;
}

static void SYMBNSIMPORTERLINK(SYMBOLREC *import) {
    SYMBNSEXT *ext = HNSEXTENSION(import->import.source);
    import->import.importerprev = ext->importertail;
    import->import.importernext = nullptr;
    (ext->importertail ? ext->importertail->import.importernext : ext->importerhead) = import;
    ext->importertail = import;
}

static void SYMBNSIMPORTERUNLINK(SYMBOLREC *import) {
    SYMBNSEXT *ext = import->import.source->ns.ext;
    SYMBOLREC *prev = import->import.importerprev, *next = import->import.importernext;
    (prev ? prev->import.importernext : ext->importerhead) = next;
    (next ? next->import.importerprev : ext->importertail) = prev;
}

static void SYMBNSDROPIMPORTERS(SYMBOLREC *ns) {
    if( !ns->ns.ext ) return;
    while( SYMBOLREC *import = ns->ns.ext->importerhead ) {
        SYMBNSIMPORTUNLINK(import);
        SYMBNSIMPORTERUNLINK(import);
        import->import.source = nullptr;
    }
}

// ---- imports

void HNSADDUSE(SYMBOLREC *ns) {
    if( ++HNSEXTENSION(ns)->usecount == 1 ) SYMBHASHLISTINSERTNAMESPACE(ns);
}

// Its members stay in the import hash: every procedure may have a USING of its own.
void HNSDROPUSE(SYMBOLREC *ns) { HNSEXTENSION(ns)->usecount--; }

static bool HISSAMEORINNERNS(const SYMBOLREC *source, const SYMBOLREC *dest) {
    for( ; dest != source; dest = SYMBNAMESPACEOF(dest) ) {
        if( dest == &symb.globalns ) return false;
    }
    return true;
}

// An import stands in both lists, so the shorter one decides: thousands of enums are imported into one
// namespace, and each by one only. And who imported the source before `dest` imported anything is not `dest`.
SYMBOLREC *HIMPORTOF(const SYMBOLREC *source, const SYMBOLREC *dest) {
    if( !source->ns.ext || !dest->ns.ext || !dest->ns.ext->importhead ) return nullptr;
    const int first = dest->ns.ext->importhead->import.number;
    SYMBOLREC *import = dest->ns.ext->importtail, *importer = source->ns.ext->importertail;
    for( ; import && importer && importer->import.number >= first;
         import = import->import.importprev, importer = importer->import.importerprev ) {
        if( import->import.source == source ) return import;
        if( importer->import.dest == dest ) return importer;
    }
    return nullptr;
}

// Opening a namespace counts the uses of all its imports, and closing it drops them: in between, each new or
// deleted import counts for itself. Types open once for every method's body, so theirs are not counted: lookups
// walk what open types import.
static bool countsuses(const SYMBOLREC *ns) { return SYMBISOPEN(ns) && !SYMBISSTRUCT(ns); }

static SYMBOLREC *SYMBNEWNSIMPORT(SYMBOLREC *dest) {
    if( dest == symb.ns ) return SYMBNEWSYMBOL({ .kind = SYMB_NSIMPORT });
    return SYMBNEWSYMBOL({ .kind = SYMB_NSIMPORT, .attrib = dest->attrib & ATTR_LOCAL, .symtb = &dest->ns.symtb,
                           .hashtb = &dest->ns.hashtb });
}

// Also what the source imports itself: what came along with that comes along again. What a base type imports
// stays with it: lookups go up the bases.
static bool importnamespace(SYMBOLREC *source, SYMBOLREC *dest, bool isown) {
    if( HISSAMEORINNERNS(source, dest) ) return false;
    if( HIMPORTOF(source, dest) ) return true;

    SYMBOLREC *import = SYMBNEWNSIMPORT(dest);
    if( !import ) return false;
    import->import = {};
    import->import.source = source;
    import->import.dest = dest;
    import->import.number = ++symb.imports;
    HNSEXTENSION(source);
    HNSEXTENSION(dest);
    SYMBNSIMPORTLINK(import);
    SYMBNSIMPORTERLINK(import);
    if( isown ) linkown(import);

    for( SYMBOLREC *inner = SYMBISSTRUCT(source) ? nullptr : source->ns.ext->ownhead; inner;
         inner = inner->import.ownnext )
        importnamespace(inner->import.source, dest, false);
    if( countsuses(dest) ) HNSADDUSE(source);
    else if( !SYMBISSTRUCT(dest) ) SYMBHASHLISTINSERTNAMESPACE(source);
    return true;
}

bool SYMBIMPORTNAMESPACE(SYMBOLREC *source, SYMBOLREC *dest) { return importnamespace(source, dest, true); }

bool SYMBIMPORTNAMESPACEHERE(SYMBOLREC *source) { return SYMBIMPORTNAMESPACE(source, symb.ns); }

void SYMBREOPENNAMESPACE(SYMBOLREC *ns) {
    // The members are in place already: closing the block entered them into the import hash. What is
    // left are the USINGs written since the block before, which reach the namespaces that import this one.
    SYMBOLREC *first = nullptr;
    for( SYMBOLREC *import = ns->ns.ext->importtail; import && import != ns->nspc.lastimport;
         import = import->import.importprev )
        first = import;
    for( SYMBOLREC *importer = ns->ns.ext->importerhead; importer; importer = importer->import.importernext ) {
        for( SYMBOLREC *import = first; import; import = import->import.importnext ) {
            if( import->import.source ) SYMBIMPORTNAMESPACE(import->import.source, importer->import.dest);
        }
    }
}

void SYMBDELNSIMPORT(SYMBOLREC *import, bool keeprecord) {
    if( SYMBOLREC *source = import->import.source ) {
        if( countsuses(import->import.dest) ) HNSDROPUSE(source);
        SYMBNSIMPORTERUNLINK(import);
        SYMBNSIMPORTUNLINK(import);
        import->import.source = nullptr;
    }
    if( !keeprecord ) SYMBFREESYMBOL(import);
}

// ---- deletion

void SYMBDELNAMESPACETB(SYMBOLREC *ns, bool alsohash) {
    SYMBHASHLISTREMOVENAMESPACE(ns);
    SYMBNSDROPIMPORTERS(ns);
    SYMBDELSYMBOLTB(&ns->ns.symtb, false);
    if( ns->ns.ext ) {
        LISTDROPNODE(symb.extensions, ns->ns.ext);
        ns->ns.ext = nullptr;
    }
    if( alsohash ) ns->ns.hashtb.names = {};
}

void SYMBDELNAMESPACE(SYMBOLREC *ns) {
    SYMBDELNAMESPACETB(ns, true);
    SYMBFREESYMBOL(ns);
}

std::string HGETNAMESPACEPREFIX(const SYMBOLREC *sym) {
    std::string prefix;
    if( sym->name.empty() || sym->kind == SYMB_PARAM ) return prefix;
    for( const SYMBHASHTB *table = sym->hashtb; table && table->owner != &symb.globalns;
         table = table->owner->hashtb ) {
        prefix.insert(0, ".").insert(0, table->owner->name);
    }
    return prefix;
}
