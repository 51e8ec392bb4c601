// Tables by name, and sets of texts in the order in which they were first named.
//
// A table never checks for repeats: a name that is inserted twice is found as its older item until
// that one is removed. Symbols that hide each other rely on it.
#pragma once

#include <cstdint>
#include <list>
#include <string>
#include <string_view>
#include <unordered_map>

// ---- hash tables

struct STRHASHITEM {
    const char  *text;    // the key: it must outlive the item
    uint32_t     length;
    uint32_t     code;
    void        *data;
    STRHASHITEM *next;    // in the same bucket, older ones first

    std::string_view key() const { return { text, length }; }
    void setkey(std::string_view key) {
        text = key.data();
        length = uint32_t(key.size());
    }
};

struct STRHASHTB {
    STRHASHITEM **buckets;  // null before the set-up and after the teardown
    STRHASHITEM  *single;   // the only bucket of a small table: most of them name a few fields
    uint32_t bucketcount;
    uint32_t itemcount;
};

void HASHSETUP(STRHASHTB &table);
void HASHTEARDOWN(STRHASHTB &table);
void HASHFORGETALL();  // when no table is used any more; it need not be torn down

// Callers that look a name up more than once compute its code once.
inline uint32_t HASHADDTOCODE(uint32_t code, char c) { return code * 31 + static_cast<unsigned char>(c); }
inline uint32_t HASHKEYCODE(std::string_view key) {
    uint32_t code = 0;
    for( char c : key ) code = HASHADDTOCODE(code, c);
    return code;
}

// The item's data, or null; names are compared exactly.
void *HASHFINDCODED(const STRHASHTB &table, std::string_view key, uint32_t code);
inline void *HASHFIND(const STRHASHTB &table, std::string_view key) { return HASHFINDCODED(table, key, HASHKEYCODE(key)); }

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
