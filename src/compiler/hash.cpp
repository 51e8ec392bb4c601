// Tables by name, and sets of texts.
//
// Tables are set up by the thousand, one for every namespace and type. Their memory comes from pools, so
// that all of them can be forgotten at once.

#include "hash.h"

#include "list.h"

static RECORDPOOL<STRHASHITEM> itempool;
static CHUNKS<STRHASHITEM *>   bucketpool;

static STRHASHITEM *&bucketof(const STRHASHTB &table, uint32_t code) {
    constexpr uint32_t spread = 0x9e3779b1;  // the codes of short names differ in their lowest bits only
    return table.buckets[uint64_t(code * spread) * table.bucketcount >> 32];
}

static void append(STRHASHTB &table, STRHASHITEM *item) {
    STRHASHITEM **end = &bucketof(table, item->code);
    while( *end ) end = &(*end)->next;
    item->next = nullptr;
    *end = item;
}

void HASHSETUP(STRHASHTB &table) { table = { &table.single, nullptr, 1, 0 }; }

void HASHTEARDOWN(STRHASHTB &table) {
    if( !table.buckets ) return;
    for( size_t i = 0; table.itemcount; i++ ) {
        for( STRHASHITEM *item = table.buckets[i], *next; item; item = next ) {
            next = item->next;
            LISTDROPNODE(itempool, item);
            table.itemcount--;
        }
    }
    table.buckets = nullptr;
}

void HASHFORGETALL() {
    LISTTEARDOWN(itempool);
    bucketpool.teardown();
}

static bool isfull(const STRHASHTB &table) {
    constexpr uint32_t perbucket = 2, insingle = 8;
    return table.itemcount >= (table.bucketcount == 1 ? insingle : table.bucketcount * perbucket);
}

// Items of one name keep their order, and with it the older one stays in front. The old buckets stay in the
// pool: each time there are four times as many.
static void grow(STRHASHTB &table) {
    const uint32_t oldcount = table.bucketcount;
    STRHASHITEM  **old = table.buckets;
    table.bucketcount = table.itemcount * 2;
    table.buckets = bucketpool.take(table.bucketcount);
    std::fill_n(table.buckets, table.bucketcount, nullptr);
    for( uint32_t i = 0; i < oldcount; i++ ) {
        for( STRHASHITEM *item = old[i], *next; item; item = next ) {
            next = item->next;
            append(table, item);
        }
    }
}

void *HASHFINDCODED(const STRHASHTB &table, std::string_view key, uint32_t code) {
    for( STRHASHITEM *item = bucketof(table, code); item; item = item->next ) {
        if( item->code == code && item->key() == key ) return item->data;
    }
    return nullptr;
}

STRHASHITEM *HASHINSERTCODED(STRHASHTB &table, std::string_view key, void *data, uint32_t code) {
    if( isfull(table) ) grow(table);
    STRHASHITEM *item = LISTTAKENODE(itempool);
    item->setkey(key);
    item->code = code;
    item->data = data;
    append(table, item);
    table.itemcount++;
    return item;
}

void HASHREMOVE(STRHASHTB &table, STRHASHITEM *item) {
    if( !item ) return;
    STRHASHITEM **link = &bucketof(table, item->code);
    while( *link != item ) link = &(*link)->next;
    *link = item->next;
    LISTDROPNODE(itempool, item);
    table.itemcount--;
}

void HASHSTRSETADD(STRSETTB &set, std::string_view text, intptr_t data) {
    if( text.empty() || set.index.count(text) ) return;
    auto entry = set.entries.insert(set.entries.end(), { std::string(text), data });
    set.index.emplace(entry->text, entry);
}

void HASHSTRSETREMOVE(STRSETTB &set, std::string_view text) {
    auto found = set.index.find(text);
    if( found == set.index.end() ) return;
    auto entry = found->second;
    set.index.erase(found);
    set.entries.erase(entry);
}

void HASHSTRSETCOPY(STRSETTB &to, const STRSETTB &from) {
    for( const STRSETENTRY &entry : from.entries ) HASHSTRSETADD(to, entry.text, entry.data);
}

void HASHSTRSETCLEAR(STRSETTB &set) {
    set.index.clear();
    set.entries.clear();
}
