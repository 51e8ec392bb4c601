// Memory in chunks: records that are given back, with and without a list of those in use, pools that
// only grow, and stacks.
//
// Records keep their address as long as they are taken, and no constructor or destructor ever runs
// for them, so they must be trivially destructible; everything else belongs into a std::vector or a
// std::string. A record is not cleared when it is taken, unless its container was told to: whoever
// takes one fills it.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdlib>
#include <cstring>
#include <type_traits>
#include <vector>

// With AddressSanitizer, a use of a record that is not taken, or was given back, is reported.
#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/asan_interface.h>
inline void POOLPOISON(void *memory, size_t bytes) { ASAN_POISON_MEMORY_REGION(memory, bytes); }
inline void POOLUNPOISON(void *memory, size_t bytes) { ASAN_UNPOISON_MEMORY_REGION(memory, bytes); }
#else
inline void POOLPOISON(void *, size_t) {}
inline void POOLUNPOISON(void *, size_t) {}
#endif

// ---- checked allocation: never null, the memory is released with free()

void *POOLXMALLOC(size_t bytes);

// Ends the run with exit code 4. Also reached from new, std::string and the containers.
[[noreturn]] void POOLOUTOFMEMORY();
void POOLBEFOREABORT(void (*action)());  // what it has to do first

// Records of one type, one behind the other; the memory is touched only as they are taken.
template<class T>
class CHUNKS {
    static_assert(std::is_trivially_destructible_v<T>, "records in pools are never destroyed");
    struct CHUNK {
        T     *items;
        size_t count;
    };
    std::vector<CHUNK> chunks;
    size_t opened = 0;                // chunks that were taken from; the last of them has `next` to `end` left
    T     *next = nullptr, *end = nullptr;
    size_t total = 0;

    void add(size_t count) {
        chunks.push_back({ static_cast<T *>(POOLXMALLOC(count * sizeof(T))), count });
        POOLPOISON(chunks.back().items, count * sizeof(T));
        total += count;
    }

    void open(size_t wanted) {
        constexpr size_t smallest = (64 * 1024 + sizeof(T) - 1) / sizeof(T);
        do {
            if( opened == chunks.size() ) add(std::max({ smallest, total, wanted }));
            next = chunks[opened].items;
            end = next + chunks[opened].count;
            opened++;
        } while( size_t(end - next) < wanted );
    }

public:
    CHUNKS() = default;
    CHUNKS(const CHUNKS &) = delete;
    CHUNKS &operator=(const CHUNKS &) = delete;
    ~CHUNKS() { teardown(); }

    void setup(size_t count) {
        teardown();
        add(count);
    }

    void teardown() {
        rewind();
        for( CHUNK &chunk : chunks ) free(chunk.items);
        chunks.clear();
        total = 0;
    }

    // So many in a row
    T *take(size_t count = 1) {
        if( size_t(end - next) < count ) open(count);
        T *first = next;
        next += count;
        POOLUNPOISON(first, count * sizeof(T));
        return first;
    }

    void rewind() {
        for( size_t i = 0; i < opened; i++ ) POOLPOISON(chunks[i].items, chunks[i].count * sizeof(T));
        opened = 0;
        next = end = nullptr;
    }
};

// ---- pooled lists: records that come and go, the ones in use linked in the order they were taken

template<class T>
struct POOLEDLIST {
    struct NODE {
        NODE *prev;
        NODE *next;
        T     payload;
    };
    CHUNKS<NODE> storage;
    NODE *free = nullptr;   // given back, taken again first
    NODE *first = nullptr;
    NODE *last = nullptr;
    bool  clear = false;    // records are zero when they are taken
};

template<class T>
typename POOLEDLIST<T>::NODE *LISTNODEOF(T *record) {
    return reinterpret_cast<typename POOLEDLIST<T>::NODE *>(
        reinterpret_cast<char *>(record) - offsetof(typename POOLEDLIST<T>::NODE, payload));
}

template<class T>
void LISTSETUP(POOLEDLIST<T> &list, size_t count, bool clear = false) {
    list.storage.setup(count);
    list.free = list.first = list.last = nullptr;
    list.clear = clear;
}

template<class T>
void LISTTEARDOWN(POOLEDLIST<T> &list) {
    list.storage.teardown();
    list.free = list.first = list.last = nullptr;
}

template<class T>
T *LISTTAKENODE(POOLEDLIST<T> &list) {
    auto *node = list.free;
    if( node ) {
        POOLUNPOISON(node, sizeof *node);
        list.free = node->next;
    } else {
        node = list.storage.take();
    }

    node->prev = list.last;
    node->next = nullptr;
    (list.last ? list.last->next : list.first) = node;
    list.last = node;
    if( list.clear ) memset(static_cast<void *>(&node->payload), 0, sizeof(T));
    return &node->payload;
}

template<class T>
void LISTDROPNODE(POOLEDLIST<T> &list, T *record) {
    if( !record ) return;
    auto *node = LISTNODEOF(record);
    (node->prev ? node->prev->next : list.first) = node->next;
    (node->next ? node->next->prev : list.last) = node->prev;
    node->next = list.free;
    list.free = node;
    POOLPOISON(node, sizeof *node);
}

template<class T> T *LISTFIRSTNODE(const POOLEDLIST<T> &list) { return list.first ? &list.first->payload : nullptr; }
template<class T> T *LISTLASTNODE(const POOLEDLIST<T> &list) { return list.last ? &list.last->payload : nullptr; }

template<class T> T *LISTPREVNODE(T *record) {
    auto *node = LISTNODEOF(record)->prev;
    return node ? &node->payload : nullptr;
}

template<class T> T *LISTNEXTNODE(T *record) {
    auto *node = LISTNODEOF(record)->next;
    return node ? &node->payload : nullptr;
}

// ---- record pools: the same without the list; nobody asks which records are in use

template<class T>
struct RECORDPOOL {
    union SLOT {
        SLOT *nextfree;
        T     record;
    };
    CHUNKS<SLOT> storage;
    SLOT *free = nullptr;  // given back, taken again first
};

template<class T>
void LISTSETUP(RECORDPOOL<T> &pool, size_t count) {
    pool.storage.setup(count);
    pool.free = nullptr;
}

template<class T>
void LISTTEARDOWN(RECORDPOOL<T> &pool) {
    pool.storage.teardown();
    pool.free = nullptr;
}

template<class T>
T *LISTTAKENODE(RECORDPOOL<T> &pool) {
    auto *slot = pool.free;
    if( slot ) {
        POOLUNPOISON(slot, sizeof *slot);
        pool.free = slot->nextfree;
    } else {
        slot = pool.storage.take();
    }
    return &slot->record;
}

template<class T>
void LISTDROPNODE(RECORDPOOL<T> &pool, T *record) {
    if( !record ) return;
    auto *slot = reinterpret_cast<typename RECORDPOOL<T>::SLOT *>(record);
    slot->nextfree = pool.free;
    pool.free = slot;
    POOLPOISON(slot, sizeof *slot);
}

// ---- chunk pools: records that are only taken, then all forgotten at once by a rewind

template<class T>
struct POOLCHUNKTB {
    struct SLOT {
        SLOT *next;  // the one taken after it
        T     item;
    };
    CHUNKS<SLOT> storage;
    SLOT *first = nullptr;
    SLOT *last = nullptr;
};

template<class T>
void POOLCHUNKSETUP(POOLCHUNKTB<T> &pool, size_t count) {
    pool.storage.setup(count);
    pool.first = pool.last = nullptr;
}

template<class T>
T *POOLCHUNKTAKE(POOLCHUNKTB<T> &pool) {
    auto *slot = pool.storage.take();
    slot->next = nullptr;
    (pool.last ? pool.last->next : pool.first) = slot;
    pool.last = slot;
    return &slot->item;
}

template<class T>
void POOLCHUNKREWIND(POOLCHUNKTB<T> &pool) {
    pool.storage.rewind();
    pool.first = pool.last = nullptr;
}

template<class T>
T *POOLCHUNKFIRST(const POOLCHUNKTB<T> &pool) { return pool.first ? &pool.first->item : nullptr; }

template<class T>
T *POOLCHUNKNEXT(T *item) {
    using SLOT = typename POOLCHUNKTB<T>::SLOT;
    SLOT *next = reinterpret_cast<SLOT *>(reinterpret_cast<char *>(item) - offsetof(SLOT, item))->next;
    return next ? &next->item : nullptr;
}

template<class T>
void POOLCHUNKTEARDOWN(POOLCHUNKTB<T> &pool) {
    pool.storage.teardown();
    pool.first = pool.last = nullptr;
}

// ---- node stacks: an item's address holds until it is popped

template<class T>
struct NODESTACKTB {
    struct ITEM {
        ITEM *prev;
        ITEM *next;  // stays when the item is popped, for the next push
        T     payload;
    };
    CHUNKS<ITEM> storage;
    ITEM *bottom = nullptr;
    ITEM *top = nullptr;
    bool  clear = false;  // items are zero when they are pushed
};

template<class T>
void LISTSTACKSETUP(NODESTACKTB<T> &stack, size_t count, bool clear = false) {
    stack.storage.setup(count);
    stack.bottom = stack.top = nullptr;
    stack.clear = clear;
}

template<class T>
T *LISTSTACKPUSH(NODESTACKTB<T> &stack) {
    auto *item = stack.top ? stack.top->next : stack.bottom;
    if( !item ) {
        item = stack.storage.take();
        item->prev = stack.top;
        item->next = nullptr;
        (stack.top ? stack.top->next : stack.bottom) = item;
    }
    stack.top = item;
    POOLUNPOISON(&item->payload, sizeof(T));
    if( stack.clear ) memset(static_cast<void *>(&item->payload), 0, sizeof(T));
    return &item->payload;
}

template<class T>
void LISTSTACKPOP(NODESTACKTB<T> &stack) {
    POOLPOISON(&stack.top->payload, sizeof(T));
    stack.top = stack.top->prev;
}

template<class T> T *LISTSTACKTOP(const NODESTACKTB<T> &stack) { return stack.top ? &stack.top->payload : nullptr; }

// The item below, or null for the lowest one.
template<class T>
T *LISTSTACKBELOW(T *payload) {
    using ITEM = typename NODESTACKTB<T>::ITEM;
    ITEM *below = reinterpret_cast<ITEM *>(reinterpret_cast<char *>(payload) - offsetof(ITEM, payload))->prev;
    return below ? &below->payload : nullptr;
}

template<class T>
void LISTSTACKTEARDOWN(NODESTACKTB<T> &stack) {
    stack.storage.teardown();
    stack.bottom = stack.top = nullptr;
}
