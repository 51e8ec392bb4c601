// Tables by name, and sets of texts.
//
// The items of all tables come from one pool, which lives as long as any table does: tables are set
// up and torn down by the thousand, one for every namespace and type.

#include "hash.h"

#include "list.h"

static RECORDPOOL<STRHASHITEM> itempool;
static int tables;

enum : size_t {
    ITEMPOOL_START = 8096,
    ITEMS_PER_BUCKET = 2,  // a fuller table grows
};

static void poolhold() {
    if( ++tables == 1 ) LISTSETUP(itempool, ITEMPOOL_START);
}

static void poolrelease() {
    if( --tables == 0 ) LISTTEARDOWN(itempool);
}

static STRHASHBUCKET &bucketof(const STRHASHTB &table, uint64_t code) {
    return table.buckets[code % table.bucketcount];
}

static void append(STRHASHBUCKET &bucket, STRHASHITEM *item) {
    item->prev = bucket.last;
    item->next = nullptr;
    (bucket.last ? bucket.last->next : bucket.first) = item;
    bucket.last = item;
}

static void freekey(const STRHASHTB &table, STRHASHITEM *item) {
    if( table.ownskeys ) free(const_cast<char *>(item->key.data()));
}

void HASHSETUP(STRHASHTB &table, size_t buckets, bool ownskeys) {
    poolhold();
    table.bucketcount = buckets ? buckets : 1;
    table.buckets = static_cast<STRHASHBUCKET *>(POOLXCALLOC(table.bucketcount * sizeof(STRHASHBUCKET)));
    table.itemcount = 0;
    table.ownskeys = ownskeys;
}

void HASHTEARDOWN(STRHASHTB &table) {
    if( !table.buckets ) return;
    for( size_t i = 0; table.itemcount; i++ ) {
        for( STRHASHITEM *item = table.buckets[i].first, *next; item; item = next ) {
            next = item->next;
            freekey(table, item);
            LISTDROPNODE(itempool, item);
            table.itemcount--;
        }
    }
    free(table.buckets);
    table.buckets = nullptr;
    poolrelease();
}

// Items of one name keep their order, and with it the older one stays in front.
static void grow(STRHASHTB &table) {
    size_t oldcount = table.bucketcount;
    STRHASHBUCKET *old = table.buckets;
    table.bucketcount = oldcount * 4 + 1;
    table.buckets = static_cast<STRHASHBUCKET *>(POOLXCALLOC(table.bucketcount * sizeof(STRHASHBUCKET)));
    for( size_t i = 0; i < oldcount; i++ ) {
        for( STRHASHITEM *item = old[i].first, *next; item; item = next ) {
            next = item->next;
            append(bucketof(table, item->code), item);
        }
    }
    free(old);
}

void *HASHFINDCODED(const STRHASHTB &table, std::string_view key, uint64_t code) {
    for( STRHASHITEM *item = bucketof(table, code).first; item; item = item->next ) {
        if( item->code == code && item->key == key ) return item->data;
    }
    return nullptr;
}

STRHASHITEM *HASHINSERTCODED(STRHASHTB &table, std::string_view key, void *data, uint64_t code) {
    if( table.itemcount >= table.bucketcount * ITEMS_PER_BUCKET ) grow(table);

    if( table.ownskeys ) {
        char *copy = static_cast<char *>(POOLXMALLOC(key.size()));
        memcpy(copy, key.data(), key.size());
        key = { copy, key.size() };
    }
    STRHASHITEM *item = LISTTAKENODE(itempool);
    item->key = key;
    item->data = data;
    item->code = code;
    append(bucketof(table, code), item);
    table.itemcount++;
    return item;
}

void HASHREMOVE(STRHASHTB &table, STRHASHITEM *item) {
    if( !item ) return;
    STRHASHBUCKET &bucket = bucketof(table, item->code);
    (item->prev ? item->prev->next : bucket.first) = item->next;
    (item->next ? item->next->prev : bucket.last) = item->prev;
    freekey(table, item);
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
