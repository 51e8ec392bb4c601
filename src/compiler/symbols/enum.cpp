/*
 * Makes enums as symbols that own a list and, when asked, a table of names. Constants are counted
 * as they are added, and found again by walking the list.
 */
#include "symbols/enum.h"

#include "symbols/const.h"
#include "symbols/namespace.h"
#include "symbols/typedef.h"

SYMBOLREC *SYMBNEWENUM(std::string_view name, std::string_view alias, unsigned attrib, bool ownhash) {
    if( alias.empty() && symb.mangling != MANGLING_DEFAULT ) alias = name;

    SYMBOLREC *sym = SYMBNEWSYMBOL({ .kind = SYMB_ENUM, .name = name, .alias = alias,
                                     .type = DT_ENUM, .attrib = attrib });
    if( !sym ) return nullptr;
    sym->enumer = {};
    sym->ns.symtb.owner = sym;
    sym->ns.hashtb.owner = sym;
    sym->enumer.debugtype = -1;
    if( ownhash ) HASHSETUP(sym->ns.hashtb.names);
    // Types named before this enum existed may be waiting for it.
    if( SYMBPENDINGFWDREFS() ) SYMBRESOLVEFWDREFS(sym);
    return sym;
}

SYMBOLREC *SYMBNEWENUMCONST(SYMBOLREC *enumeration, std::string_view name, int64_t value, unsigned attrib) {
    enumeration->enumer.elements++;
    return SYMBADDCONST(name, DT_ENUM, enumeration, { .i = value }, attrib);
}

// Other kinds of symbols may stand between the constants and are skipped; null ends the walk.
static SYMBOLREC *constfrom(SYMBOLREC *sym) {
    while( sym && sym->kind != SYMB_CONST ) sym = sym->next;
    return sym;
}

SYMBOLREC *SYMBENUMFIRSTCONST(const SYMBOLREC *enumeration) { return constfrom(enumeration->ns.symtb.head); }
SYMBOLREC *SYMBENUMNEXTCONST(const SYMBOLREC *element) { return constfrom(element->next); }

void SYMBDELENUM(SYMBOLREC *enumeration) {
    // The slots tell whether SYMBNEWENUM set up a table for this enum.
    SYMBDELNAMESPACETB(enumeration, enumeration->ns.hashtb.names.slots != nullptr);
    SYMBFREESYMBOL(enumeration);
}
