// Tables by name, and sets of texts in the order in which they were first named.
//
// A name stands in a table once: who inserts one knows that it is not there yet. Symbols of one name form a
// chain instead, and the table holds the first.
#pragma once

#include <cstdint>
#include <list>
#include <string>
#include <string_view>
#include <unordered_map>

// ---- hash tables

// A name's code leads to a slot, and when others were there before, the name is in one of the next: an empty one
// ends the search. The codes stand beside the records, because each look at a record costs a wait for its memory.
// T has a `name`, which must outlive its stay, and the name's code as `hash`.
template<class T>
struct HASHTB {
    struct SLOT {
        T       *item;
        uint32_t code;
    };
    SLOT    *slots;      // null before the set-up and after the teardown
    uint32_t slotcount;  // a power of two
    uint32_t itemcount;
};

void *HASHTAKESLOTS(size_t bytes);  // empty ones
void  HASHFORGETALL();              // when no table is used any more; it need not be torn down

// Most tables never get a name: they share this slot.
template<class T>
inline typename HASHTB<T>::SLOT HASHNOSLOTS = {};

template<class T>
void HASHSETUP(HASHTB<T> &table) { table = { &HASHNOSLOTS<T>, 1, 0 }; }

template<class T>
uint32_t HASHFIRSTSLOT(const HASHTB<T> &table, uint32_t code) {
    constexpr uint32_t spread = 0x9e3779b1;  // the codes of short names differ in their lowest bits only
    return uint32_t(uint64_t(code * spread) * table.slotcount >> 32);
}

template<class T>
uint32_t HASHNEXTSLOT(const HASHTB<T> &table, uint32_t slot) { return (slot + 1) & (table.slotcount - 1); }

// Names are compared exactly.
template<class T>
T *HASHSEARCH(const HASHTB<T> &table, std::string_view name, uint32_t code) {
    for( uint32_t i = HASHFIRSTSLOT(table, code); table.slots[i].item; i = HASHNEXTSLOT(table, i) )
        if( table.slots[i].code == code && table.slots[i].item->name == name ) return table.slots[i].item;
    return nullptr;
}

template<class T>
void HASHFILLSLOT(HASHTB<T> &table, T *item, uint32_t code) {
    uint32_t i = HASHFIRSTSLOT(table, code);
    while( table.slots[i].item ) i = HASHNEXTSLOT(table, i);
    table.slots[i] = { item, code };
}

// The old slots stay in their pool: each time there are four times as many.
template<class T>
void HASHGROW(HASHTB<T> &table) {
    const HASHTB<T> old = table;
    table.slotcount = old.slotcount * 4;
    table.slots = static_cast<typename HASHTB<T>::SLOT *>(HASHTAKESLOTS(table.slotcount * sizeof *table.slots));
    for( uint32_t i = 0; i < old.slotcount; i++ )
        if( old.slots[i].item ) HASHFILLSLOT(table, old.slots[i].item, old.slots[i].code);
}

template<class T>
void HASHLINK(HASHTB<T> &table, T *item) {
    if( ++table.itemcount > table.slotcount / 4 * 3 ) HASHGROW(table);
    HASHFILLSLOT(table, item, item->hash);
}

// Closes the gap with what has its own slot at or before it.
template<class T>
void HASHEMPTYSLOT(HASHTB<T> &table, uint32_t gap) {
    const uint32_t mask = table.slotcount - 1;
    for( uint32_t i = HASHNEXTSLOT(table, gap); table.slots[i].item; i = HASHNEXTSLOT(table, i) ) {
        const uint32_t first = HASHFIRSTSLOT(table, table.slots[i].code);
        if( ((i - first) & mask) < ((i - gap) & mask) ) continue;
        table.slots[gap] = table.slots[i];
        gap = i;
    }
    table.slots[gap] = {};
}

// Another one of the same name takes the item's place, or none.
template<class T>
void HASHREPLACE(HASHTB<T> &table, T *item, T *by) {
    uint32_t i = HASHFIRSTSLOT(table, item->hash);
    while( table.slots[i].item != item ) i = HASHNEXTSLOT(table, i);
    if( by ) {
        table.slots[i].item = by;
    } else {
        HASHEMPTYSLOT(table, i);
        table.itemcount--;
    }
}

// ---- tables of anything else, in items of their own

struct STRHASHITEM {
    std::string_view name;
    void            *data;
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
