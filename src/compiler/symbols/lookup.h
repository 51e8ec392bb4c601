// The tables in which names are visible, and how a name finds its symbols.

#pragma once

#include <array>

#include "symbols/symb.h"

// A name as the tables hold it: in upper case, with its hash code
struct NAMEKEY {
    std::string_view text;
    uint32_t         code = 0;
};

inline char SYMBUPPERCHAR(char c) {
    static constexpr auto uppercase = [] {
        std::array<char, 256> table{};
        for( int i = 0; i < 256; i++ ) table[size_t(i)] = char(i >= 'a' && i <= 'z' ? i - 'a' + 'A' : i);
        return table;
    }();
    return uppercase[static_cast<unsigned char>(c)];
}

// The key of a text that is no token; allocates only for very long ones.
class UPPERNAME : public NAMEKEY {
    char        small[128];
    std::string large;

public:
    UPPERNAME(std::string_view name, bool keepcase) {
        if( keepcase ) {
            text = name;
            code = HASHKEYCODE(name);
            return;
        }
        char *to = small;
        if( name.size() > sizeof small ) {
            large.resize(name.size());
            to = large.data();
        }
        for( size_t i = 0; i < name.size(); i++ ) {
            to[i] = SYMBUPPERCHAR(name[i]);
            code = HASHADDTOCODE(code, to[i]);
        }
        text = { to, name.size() };
    }
    UPPERNAME(const UPPERNAME &) = delete;
    UPPERNAME &operator=(const UPPERNAME &) = delete;
};

SYMBOLREC *SYMBFINDIN(const SYMBHASHTB *table, const NAMEKEY &name);

// ---- visible tables

void SYMBHASHLISTADD(SYMBHASHTB *table);                              // searched first from now on
void SYMBHASHLISTADDBEFORE(SYMBHASHTB *present, SYMBHASHTB *table);   // searched right after `present`
void SYMBHASHLISTDEL(SYMBHASHTB *table);
void SYMBHASHLISTINSERTNAMESPACE(SYMBOLREC *ns);                      // into the import hash: the members that are new
void SYMBHASHLISTREMOVENAMESPACE(SYMBOLREC *ns);

// Lookup results live in a ring: use them within the statement, never keep one.
SYMBCHAIN *SYMBNEWCHAINPOOL(SYMBOLREC *sym);

// ---- lookup

// What the lexer asks: a keyword sets the token's id and class, everything else is an identifier.
SYMBCHAIN *SYMBLOOKUP(const NAMEKEY &name, TOKENID &id, TOKENCLASS &cls);
inline SYMBCHAIN *SYMBLOOKUP(std::string_view name, TOKENID &id, TOKENCLASS &cls) {
    return SYMBLOOKUP(UPPERNAME(name, false), id, cls);
}

// The nearest type of that name, behind whatever hides it
SYMBCHAIN *SYMBLOOKUPTYPE(std::string_view name);

enum LOOKUPOPT : unsigned {
    LOOKUP_OWN     = 0,
    LOOKUP_UPPER   = 1,  // the name is in capitals already, or is meant as it stands
    LOOKUP_IMPORTS = 2   // also in what the namespace imports
};

// Inside one namespace, enum or structure
SYMBCHAIN *SYMBLOOKUPAT(SYMBOLREC *ns, std::string_view name, unsigned options = LOOKUP_OWN);
SYMBOLREC *SYMBLOOKUPBYNAMEANDCLASS(SYMBOLREC *ns, std::string_view name, SYMBKIND kind, unsigned options = LOOKUP_OWN);

// The first match in a chain; a variable that is not visible here ends the search without one.
SYMBOLREC *SYMBFINDBYCLASS(SYMBCHAIN *chain, SYMBKIND kind);
SYMBOLREC *SYMBFINDVARBYSUFFIX(SYMBCHAIN *chain, DTYPE suffix);
SYMBOLREC *SYMBFINDVARBYDEFTYPE(SYMBCHAIN *chain, DTYPE deftype);
SYMBOLREC *SYMBFINDBYCLASSANDTYPE(SYMBCHAIN *chain, SYMBKIND kind, DTYPE type);
