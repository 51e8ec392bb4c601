// Tables by name, and sets of texts.
//
// Tables are set up by the thousand, one for every namespace and type. Their memory comes from pools, so
// that all of them can be forgotten at once.

#include "core/hash.h"

#include "core/list.h"

static RECORDPOOL<STRHASHITEM> itempool;
static CHUNKS<uint64_t>        slotpool;

void *HASHTAKESLOTS(size_t bytes) { return memset(slotpool.take(bytes / sizeof(uint64_t)), 0, bytes); }

void HASHFORGETALL() {
    LISTTEARDOWN(itempool);
    slotpool.teardown();
}

void HASHTEARDOWN(STRHASHTB &table) {
    for( uint32_t i = 0; table.slots && i < table.slotcount; i++ ) LISTDROPNODE(itempool, table.slots[i].item);
    table = {};
}

STRHASHITEM *HASHINSERTCODED(STRHASHTB &table, std::string_view key, void *data, uint32_t code) {
    STRHASHITEM *item = LISTTAKENODE(itempool);
    *item = { key, data, code };
    HASHLINK(table, item);
    return item;
}

void HASHREMOVE(STRHASHTB &table, STRHASHITEM *item) {
    if( !item ) return;
    HASHREPLACE<STRHASHITEM>(table, item, nullptr);
    LISTDROPNODE(itempool, item);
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
