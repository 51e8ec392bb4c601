// Tables by name, and sets of texts in the order in which they were first named.
//
// A table never checks for repeats: a name that is inserted twice is found as its older item until that one
// is removed. Symbols of one name form a chain instead, and the table holds the first.
#pragma once

#include <algorithm>
#include <cstdint>
#include <list>
#include <string>
#include <string_view>
#include <unordered_map>

// ---- hash tables

// The records hold their own links: T has a `name`, which must outlive its stay, the name's code as `hash`,
// and `inbucket`, the next record in the same bucket, older ones first.
template<class T>
struct HASHTB {
    T      **buckets;  // null before the set-up and after the teardown
    T       *single;   // the only bucket of a small table: most of them name a few fields
    uint32_t bucketcount;
    uint32_t itemcount;
};

void **HASHTAKEBUCKETS(size_t count);  // empty ones
void   HASHFORGETALL();                // when no table is used any more; it need not be torn down

template<class T>
void HASHSETUP(HASHTB<T> &table) { table = { &table.single, nullptr, 1, 0 }; }

template<class T>
T *&HASHBUCKETOF(const HASHTB<T> &table, uint32_t code) {
    constexpr uint32_t spread = 0x9e3779b1;  // the codes of short names differ in their lowest bits only
    return table.buckets[uint64_t(code * spread) * table.bucketcount >> 32];
}

// Names are compared exactly.
template<class T>
T *HASHSEARCH(const HASHTB<T> &table, std::string_view name, uint32_t code) {
    for( T *item = HASHBUCKETOF(table, code); item; item = item->inbucket )
        if( item->hash == code && item->name == name ) return item;
    return nullptr;
}

template<class T>
void HASHAPPEND(HASHTB<T> &table, T *item) {
    T **end = &HASHBUCKETOF(table, item->hash);
    while( *end ) end = &(*end)->inbucket;
    item->inbucket = nullptr;
    *end = item;
}

// Items of one name keep their order, and with it the older one stays in front. The old buckets stay in
// their pool: each time there are four times as many.
template<class T>
void HASHGROW(HASHTB<T> &table) {
    const uint32_t oldcount = table.bucketcount;
    T            **old = table.buckets;
    table.bucketcount = table.itemcount * 4;
    table.buckets = reinterpret_cast<T **>(HASHTAKEBUCKETS(table.bucketcount));
    for( uint32_t i = 0; i < oldcount; i++ ) {
        for( T *item = old[i], *next; item; item = next ) {
            next = item->inbucket;
            HASHAPPEND(table, item);
        }
    }
}

template<class T>
void HASHLINK(HASHTB<T> &table, T *item) {
    constexpr uint32_t insingle = 8;
    if( table.itemcount >= std::max(table.bucketcount, insingle) ) HASHGROW(table);
    HASHAPPEND(table, item);
    table.itemcount++;
}

// Another one of the same name takes the item's place, or none.
template<class T>
void HASHREPLACE(HASHTB<T> &table, T *item, T *by) {
    T **link = &HASHBUCKETOF(table, item->hash);
    while( *link != item ) link = &(*link)->inbucket;
    *link = by ? by : item->inbucket;
    if( by ) by->inbucket = item->inbucket;
    else table.itemcount--;
}

// ---- tables of anything else, in items of their own

struct STRHASHITEM {
    std::string_view name;
    void            *data;
    STRHASHITEM     *inbucket;
    uint32_t         hash;
};
using STRHASHTB = HASHTB<STRHASHITEM>;

void HASHTEARDOWN(STRHASHTB &table);

// Callers that look a name up more than once compute its code once.
inline uint32_t HASHADDTOCODE(uint32_t code, char c) { return code * 31 + static_cast<unsigned char>(c); }
inline uint32_t HASHKEYCODE(std::string_view key) {
    uint32_t code = 0;
    for( char c : key ) code = HASHADDTOCODE(code, c);
    return code;
}

// The item's data, or null
inline void *HASHFINDCODED(const STRHASHTB &table, std::string_view key, uint32_t code) {
    const STRHASHITEM *item = HASHSEARCH(table, key, code);
    return item ? item->data : nullptr;
}
inline void *HASHFIND(const STRHASHTB &table, std::string_view key) {
    return HASHFINDCODED(table, key, HASHKEYCODE(key));
}

STRHASHITEM *HASHINSERTCODED(STRHASHTB &table, std::string_view key, void *data, uint32_t code);

void HASHREMOVE(STRHASHTB &table, STRHASHITEM *item);

// ---- sets of texts

struct STRSETENTRY {
    std::string text;
    intptr_t    data;  // the one that came with the text's first naming
};

// Walked with: for( const STRSETENTRY &entry : set.entries )
struct STRSETTB {
    std::list<STRSETENTRY> entries;
    std::unordered_map<std::string_view, std::list<STRSETENTRY>::iterator> index;  // keys: the entries' own texts

    STRSETTB() = default;
    STRSETTB(const STRSETTB &) = delete;
    STRSETTB &operator=(const STRSETTB &) = delete;
};

// An empty text or one that the set holds already changes nothing.
void HASHSTRSETADD(STRSETTB &set, std::string_view text, intptr_t data);
void HASHSTRSETREMOVE(STRSETTB &set, std::string_view text);
void HASHSTRSETCOPY(STRSETTB &to, const STRSETTB &from);
void HASHSTRSETCLEAR(STRSETTB &set);
