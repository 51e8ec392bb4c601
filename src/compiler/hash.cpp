// Tables by name, and sets of texts.
//
// The items of all tables come from one pool, which lives as long as any table does: tables are set
// up and torn down by the thousand, one for every namespace and type.

#include "hash.h"

#include "list.h"

static RECORDPOOL<STRHASHITEM> itempool;
static int tables;

enum : size_t { ITEMPOOL_START = 4096 };

static void poolhold() {
    if( ++tables == 1 ) LISTSETUP(itempool, ITEMPOOL_START);
}

static void poolrelease() {
    if( --tables == 0 ) LISTTEARDOWN(itempool);
}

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

void HASHSETUP(STRHASHTB &table) {
    poolhold();
    table = { &table.single, nullptr, 1, 0 };
}

static void freebuckets(STRHASHTB &table, STRHASHITEM **buckets) {
    if( buckets != &table.single ) free(buckets);
}

void HASHTEARDOWN(STRHASHTB &table) {
    if( !table.buckets ) return;
    for( size_t i = 0; table.itemcount; i++ ) {
        for( STRHASHITEM *item = table.buckets[i], *next; item; item = next ) {
            next = item->next;
            LISTDROPNODE(itempool, item);
            table.itemcount--;
        }
    }
    freebuckets(table, table.buckets);
    table.buckets = nullptr;
    poolrelease();
}

static bool isfull(const STRHASHTB &table) {
    constexpr uint32_t perbucket = 2, insingle = 8;
    return table.itemcount >= (table.bucketcount == 1 ? insingle : table.bucketcount * perbucket);
}

// Items of one name keep their order, and with it the older one stays in front.
static void grow(STRHASHTB &table) {
    const uint32_t oldcount = table.bucketcount;
    STRHASHITEM  **old = table.buckets;
    table.bucketcount = table.itemcount * 2;
    table.buckets = static_cast<STRHASHITEM **>(POOLXCALLOC(table.bucketcount * sizeof(STRHASHITEM *)));
    for( uint32_t i = 0; i < oldcount; i++ ) {
        for( STRHASHITEM *item = old[i], *next; item; item = next ) {
            next = item->next;
            append(table, item);
        }
    }
    freebuckets(table, old);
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
