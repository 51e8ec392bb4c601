#include "symbols/scope.h"

#include "symbols/namespace.h"

SYMBOLREC *SYMBNEWSCOPE(ASTNODEREC *node) {
    // the table is given because module-level blocks belong to the main procedure, not to the global namespace
    SYMBOLREC *scope = SYMBNEWSYMBOL({ .kind = SYMB_SCOPE, .attrib = ATTR_LOCAL, .symtb = symb.symtb });
    scope->block = {};
    scope->block.begin = node;
    scope->block.symtb.owner = scope;
    return scope;
}

void SYMBUNHASHSCOPESYMBOLS(SYMBOLREC *scope) {
    for( SYMBOLREC *sym = scope->block.symtb.tail; sym; sym = sym->prev ) {
        if( sym->kind == SYMB_NSIMPORT ) SYMBDELNSIMPORT(sym, true);
        else SYMBDELFROMHASH(sym);
    }
}

void SYMBDELSCOPE(SYMBOLREC *scope) {
    if( !scope ) return;
    SYMBDELSYMBOLTB(&scope->block.symtb, false);
    SYMBFREESYMBOL(scope);
}
