/*
 * Finds, creates and defines labels. A jump may name a label ahead of its definition, so a record
 * can exist undeclared until SYMBNEWLABEL is called with SYMBOPT_DECLARE, which completes that
 * record instead of adding a second. The symbol table that holds such a forward use is flagged,
 * and SYMBREPORTUNDEFLABELS relies on that flag, so it has to run after the last definition.
 */
#include "symbols/label.h"

#include "lexer/lex.h"
#include "symbols/linker-name.h"
#include "symbols/lookup.h"

static void definelabel(SYMBOLREC *label) {
    label->label.declared = true;
    label->label.scope = env.place.block;
    label->label.stmt = env.stmtcount;
}

static bool islocal(unsigned options) { return env.place.proc != env.mainproc && !(options & SYMBOPT_GLOBAL); }

SYMBOLREC *SYMBFINDLABEL(SYMBCHAIN *chain, unsigned options) {
    for( ; chain; chain = chain->next ) {
        for( SYMBOLREC *sym = chain->sym; sym; sym = sym->hashnext ) {
            if( sym->kind != SYMB_LABEL ) continue;
            const bool isown = bool(sym->attrib & ATTR_LOCAL) == islocal(options);
            if( isown || sym->label.declared ) return sym;
        }
    }
    return nullptr;
}

// The lookups that serve expressions pass over a method's labels.
static SYMBOLREC *findpresent(std::string_view name, unsigned options) {
    SYMBOLREC *first = SYMBFINDIN(&symb.ns->ns.hashtb, UPPERNAME(name, false));
    return first ? SYMBFINDLABEL(SYMBNEWCHAINPOOL(first), options) : nullptr;
}

SYMBOLREC *SYMBNEWLABEL(std::string_view name, unsigned options) {
    const bool isdefinition = options & SYMBOPT_DECLARE;
    if( !name.empty() ) {
        if( SYMBOLREC *present = findpresent(name, options) ) {
            if( !isdefinition ) return present;
            if( present->label.declared ) return nullptr;
            // The record was made where the label was first used, so block, statement count and
            // scope are replaced by those of the definition.
            definelabel(present);
            present->scope = uint16_t(env.place.scope);
            return present;
        }
    }

    SYMBOLTB   *symtb = &symb.globalns.ns.symtb;
    SYMBHASHTB *hashtb = &symb.globalns.ns.hashtb;
    unsigned    attrib = 0;
    if( islocal(options) ) {
        symtb = &env.place.proc->proc.ext->symtb;
        hashtb = symb.hashtb;
        attrib = ATTR_LOCAL;
    } else if( symb.ns != &symb.globalns && !(options & SYMBOPT_GLOBAL) ) {
        symtb = &symb.ns->ns.symtb;
        hashtb = &symb.ns->ns.hashtb;
    }
    // A nameless label needs a generated alias because SYMBEMITNAME returns the alias of a label
    // unchanged.
    const bool unique = name.empty() || (options & SYMBOPT_UNIQUEALIAS);
    SYMBOLREC *label = SYMBNEWSYMBOL({ .kind = SYMB_LABEL, .name = name,
                                       .alias = unique ? SYMBMAKELABELNAME() : std::string(name),
                                       .attrib = attrib, .symtb = symtb, .hashtb = hashtb });
    if( !label ) return nullptr;
    label->label = {};
    label->label.line = LEXLINE();
    if( isdefinition ) definelabel(label);
    else if( !name.empty() ) symtb->forwardlabels = true;
    return label;
}

SYMBOLREC *SYMBCLONELABEL(SYMBOLREC *label) {
    SYMBOLREC *clone = SYMBNEWLABEL({}, SYMBOPT_DECLARE);
    clone->stats |= label->stats & STAT_ACCESSED;
    return clone;
}

void SYMBDELLABEL(SYMBOLREC *label) {
    if( label ) SYMBFREESYMBOL(label);
}

int SYMBREPORTUNDEFLABELS(const SYMBOLTB &table) {
    int count = 0;
    if( !table.forwardlabels ) return count;
    for( SYMBOLREC *sym = table.head; sym; sym = sym->next ) {
        if( sym->kind != SYMB_LABEL || sym->name.empty() || sym->label.declared ) continue;
        // The line is that of the first use: it is stored on creation, and definelabel leaves it
        // alone.
        ERRPOSTLINE(ERR_UNDEFINED_LABEL, sym->name, sym->label.line);
        count++;
    }
    return count;
}
