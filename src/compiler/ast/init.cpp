// Initialisers: what a declaration writes into a variable, entry by entry.
//
// The entries of a TYPEINI form one flat list: the first is its left child, each leads to the next through
// its right child. Closing an initialiser puts the entries of nested ones in their place.

#include "ast/init.h"

#include "ast/assign.h"
#include "ast/build.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/mem.h"
#include "ast/place.h"
#include "ast/scope.h"
#include "ast/temp.h"
#include "ast/tree.h"
#include "ast/unwind.h"
#include "ast/var.h"
#include "backend/ir.h"
#include "core/env.h"
#include "core/error.h"
#include "core/escape.h"
#include "runtime-calls/string.h"
#include "symbols/const.h"
#include "symbols/member.h"
#include "symbols/struct.h"
#include "symbols/var.h"

#include <algorithm>
#include <cassert>
#include <ranges>
#include <vector>

// ---- opening, adding entries

static bool isiniscope(const SYMBOLREC *block) {
    // An initialiser's own scope is recognised by its first node, which is the TYPEINI itself.
    return block && block->kind == SYMB_SCOPE && block->block.begin && block->block.begin->kind == NODE_TYPEINI;
}

// Entries are placed from baseofs onwards. A scope is opened only if the current block is not
// already that of an initialiser, so nested ones share the outermost scope. With noscope set, or
// inside such a block, typeini.scope stays null, and closing has no scope to close.
ASTNODEREC *ASTOPENTYPEINI(DTYPE type, SYMBOLREC *subtype, bool noscope, int64_t baseofs) {
    ASTNODEREC *ini = ASTALLOCNODE(NODE_TYPEINI, type, subtype);
    ini->typeini = { baseofs, nullptr, nullptr };
    if( !noscope && !isiniscope(env.place.block) ) ini->typeini.scope = ASTOPENINISCOPE(ini, ini->typeini.outerscope);
    return ini;
}

// While the initialiser is open, its left child is the first entry and its right child the last,
// so appending needs no walk. The entry starts at the running offset with size 0; the callers set
// the size and move the offset on. DT_NONE with a symbol means the symbol's own type.
static ASTNODEREC *ASTTYPEINIADDENTRY(ASTNODEREC *ini, NODEKIND kind, SYMBOLREC *sym, DTYPE type, SYMBOLREC *subtype) {
    if( type == DT_NONE && sym ) {
        type = sym->type;
        subtype = sym->subtype;
    }
    ASTNODEREC *entry = ASTALLOCNODE(kind, type, subtype);
    entry->sym = sym;
    entry->entry = { ini->typeini.ofs, 0, false };
    // In an empty list the right child is null: prev becomes null, and the entry is hung on the
    // initialiser's left child instead of behind another entry.
    entry->prev = ini->right;
    (ini->right ? ini->right->right : ini->left) = entry;
    ini->right = entry;
    return entry;
}

// The running offset stays where it is, unlike with the entries for values: whoever adds something
// behind the pad has to move the offset first.
ASTNODEREC *ASTTYPEINIPUTPAD(ASTNODEREC *ini, int64_t bytes) {
    ASTNODEREC *entry = ASTTYPEINIADDENTRY(ini, NODE_TYPEINI_PAD, nullptr, DT_NONE, nullptr);
    entry->entry.size = bytes;
    return entry;
}

// A parameter's own length is that of what is passed: whole words, or an address.
static int64_t valuelength(const SYMBOLREC *sym) {
    return sym->kind == SYMB_PARAM ? SYMBCALCLEN(sym->type, sym->subtype) : sym->length;
}

// A reference takes the room of an address, whatever it refers to. Without a symbol the length is
// 0, so the entry has no size and the running offset does not move.
static int64_t placelength(const SYMBOLREC *sym) {
    if( !sym ) return 0;
    return sym->attrib & ATTR_REF ? env.pointersize : valuelength(sym);
}

// The value's type derives from the one of its place.
static bool derivesfrom(const ASTNODEREC *value, const ASTNODEREC *place) {
    // Equal types are ruled out before the distance is asked for: only a true descendant counts,
    // as only it can have entries that its place has no room for.
    return DTYPEPLAIN(value->type) == DT_STRUCT && DTYPEPLAIN(place->type) == DT_STRUCT
           && value->subtype != place->subtype && SYMBBASEDISTANCE(value->subtype, place->subtype) > 0;
}

// Constants and variables that fit in or do not: cutting off the end loses no construction, and divides no value.
static bool isplain(const ASTNODEREC *node) {
    // The loop follows the siblings and the recursion goes into the values, so a long list does
    // not deepen the stack. A kind that is not listed, such as a constructor call or an operator,
    // makes the whole list not plain.
    for( ; node; node = node->right ) {
        switch( node->kind ) {
        case NODE_VAR:   return !DTYPEISUDT(node->type);
        case NODE_CONST: return true;
        case NODE_TYPEINI:
        case NODE_TYPEINI_PAD:
        case NODE_TYPEINI_ASSIGN:
        case NODE_TYPEINI_SCOPEINI:
        case NODE_TYPEINI_SCOPEEND: break;
        default: return false;
        }
        if( !isplain(node->left) ) return false;
    }
    return true;
}

// The place takes only the beginning of what derives from it. Of a plain list, closing the initialiser drops the rest.
static ASTNODEREC *beginningof(ASTNODEREC *value, const ASTNODEREC *place, const ASTNODEREC *ini) {
    // Of equal length, there is nothing to cut off. The value also stays as it is when it is plain
    // and the type of the enclosing initialiser has no destructor; otherwise it is converted to
    // the place's type. If no conversion comes back, the value itself is kept.
    const bool iswhole = value->subtype->length == place->subtype->length;
    if( iswhole || (isplain(value) && !SYMBSTRUCTDTOR(ini->subtype)) ) return value;
    ASTNODEREC *converted = ASTCREATECONV(place->type, place->subtype, value);
    return converted ? converted : value;
}

// The entry is made first, because the derivation test needs the type that it takes from the
// symbol. The offset then moves by the length of the place, not of the value: from offset 0, two
// 4-byte fields get the offsets 0 and 4, and the next entry starts at 8.
ASTNODEREC *ASTTYPEINIPUTASSIGN(ASTNODEREC *ini, ASTNODEREC *expr, SYMBOLREC *sym, DTYPE type, SYMBOLREC *subtype) {
    ASTNODEREC *entry = ASTTYPEINIADDENTRY(ini, NODE_TYPEINI_ASSIGN, sym, type, subtype);
    const bool isderived = expr->kind == NODE_TYPEINI && derivesfrom(expr, entry);
    entry->left = isderived ? beginningof(expr, entry, ini) : expr;
    entry->entry.size = placelength(sym);
    ini->typeini.ofs += entry->entry.size;
    return entry;
}

// The symbol must not be null here, as its length gives the size. References have no case of their
// own: what is constructed is the object itself.
ASTNODEREC *ASTTYPEINIPUTCTORCALL(ASTNODEREC *ini, SYMBOLREC *sym, ASTNODEREC *call, DTYPE type, SYMBOLREC *subtype) {
    ASTNODEREC *entry = ASTTYPEINIADDENTRY(ini, NODE_TYPEINI_CTORCALL, sym, type, subtype);
    entry->left = call;
    entry->entry.size = valuelength(sym);
    ini->typeini.ofs += entry->entry.size;
    return entry;
}

// The entry's size is a number of elements here, not of bytes; the running offset moves by the
// bytes. Three elements of 8 bytes give size 3 and move the offset by 24. Code that reads sizes as
// bytes has to treat this kind separately.
ASTNODEREC *ASTTYPEINIPUTCTORLIST(ASTNODEREC *ini, SYMBOLREC *sym, int64_t elements, DTYPE type, SYMBOLREC *subtype) {
    ASTNODEREC *entry = ASTTYPEINIADDENTRY(ini, NODE_TYPEINI_CTORLIST, sym, type, subtype);
    entry->entry.size = elements;
    ini->typeini.ofs += elements * sym->length;
    return entry;
}

// Marks take no room: their offset and size are reset to 0, and the running offset does not move.
static ASTNODEREC *putscope(ASTNODEREC *ini, NODEKIND kind, SYMBOLREC *sym, bool isarray) {
    ASTNODEREC *entry = ASTTYPEINIADDENTRY(ini, kind, sym, DT_NONE, nullptr);
    entry->entry = { 0, 0, isarray };
    return entry;
}

ASTNODEREC *ASTTYPEINIPUTSCOPEINI(ASTNODEREC *ini, SYMBOLREC *sym, bool isarray) {
    return putscope(ini, NODE_TYPEINI_SCOPEINI, sym, isarray);
}

ASTNODEREC *ASTTYPEINIPUTSCOPEEND(ASTNODEREC *ini, SYMBOLREC *sym) {
    return putscope(ini, NODE_TYPEINI_SCOPEEND, sym, false);
}

// Works only while the initialiser is open, as closing clears the right child that leads to the
// last entry. On an empty list nothing happens. The running offset is not moved back.
void ASTTYPEINIDROPLAST(ASTNODEREC *ini) {
    ASTNODEREC *last = ini->right;
    if( !last ) return;
    ini->right = last->prev;
    (last->prev ? last->prev->right : ini->left) = nullptr;
    ASTFREETREE(last);
}

// ---- virtual tables: assignments behind the opening entry

static ASTNODEREC *firstassign(const ASTNODEREC *ini) { return ini->left ? ini->left->right : nullptr; }
static bool isassign(const ASTNODEREC *entry) { return entry && entry->kind == NODE_TYPEINI_ASSIGN; }

// Skips the first count assignments behind the opening entry and appends copies of the others, up
// to the first entry of another kind. With count 2 and five assignments, the last three are
// copied. The source keeps its own expressions.
void ASTTYPEINICOPYTAIL(ASTNODEREC *dest, ASTNODEREC *source, int count) {
    for( ASTNODEREC *entry = firstassign(source); isassign(entry); entry = entry->right )
        if( count-- <= 0 ) ASTTYPEINIPUTASSIGN(dest, ASTCOPYTREE(entry->left), entry->sym);
}

// A null expression leaves the entry in its position as it is. There must be at least as many
// entries behind the opening one as expressions, since the loop steps on without testing for the
// end.
void ASTTYPEINISETENTRIES(ASTNODEREC *ini, const std::vector<ASTNODEREC *> &exprs) {
    ASTNODEREC *entry = firstassign(ini);
    for( ASTNODEREC *expr : exprs ) {
        if( expr ) {
            ASTFREETREE(entry->left);
            entry->left = expr;
        }
        entry = entry->right;
    }
}

// ---- closing

// The entry ends inside so many bytes; 0: no limit.
static bool fits(const ASTNODEREC *entry, int64_t limit) {
    // Both ends count: with a limit of 8, four bytes at offset 4 fit, and eight bytes at offset 4
    // do not, though they begin inside. Under the pedantic option a value that is dropped gives a
    // warning, a pad does not.
    if( limit <= 0 || entry->entry.ofs + entry->entry.size <= limit ) return true;
    if( entry->kind != NODE_TYPEINI_PAD && (COREOPTIONGET(OPT_PEDANTIC) & PEDANTIC_UPCAST) )
        ERRWARNHERE(WARN_UP_CASTING_DISCARDS_INITIALIZERS);
    return false;
}

static bool isscopemark(const ASTNODEREC *entry) {
    return entry->kind == NODE_TYPEINI_SCOPEINI || entry->kind == NODE_TYPEINI_SCOPEEND;
}

// The rest of the list hangs on the right child, and freeing the tree would take it along. So
// callers must fetch the next entry before they call this.
static void freeentry(ASTNODEREC *entry) {
    entry->right = nullptr;
    ASTFREETREE(entry);
}

// The nested initialiser's entries take the place of the entry in the slot. Returns the slot behind them.
static ASTNODEREC **splice(ASTNODEREC **slot) {
    // Only a nested initialiser of a derived type is cut, to the length of the place's type; for
    // the others the limit is 0.
    ASTNODEREC *entry = *slot, *nested = entry->left, *after = entry->right;
    const int64_t limit = derivesfrom(nested, entry) ? entry->subtype->length : 0;
    ASTNODEREC *inner = nested->left;
    while( inner ) {
        ASTNODEREC *next = inner->right;
        if( isscopemark(inner) || fits(inner, limit) ) {
            // Offsets in the nested list do not include that of the entry it stands in: one at 4
            // inside an entry at 16 ends up at 20. The limit was tested before this, as it counts
            // from the beginning of the place.
            inner->entry.ofs += entry->entry.ofs;
            *slot = inner;
            slot = &inner->right;
        } else {
            freeentry(inner);
        }
        inner = next;
    }
    *slot = after;
    ASTFREENODE(nested);
    ASTFREENODE(entry);
    // The nested initialiser was counted when it was closed, and its node no longer exists.
    ast.pendingtypeinis--;
    return slot;
}

// The right child served as the pointer to the last entry; left in place, a walk of the tree would
// meet that entry twice. Nested initialisers must be closed before this one: their lists are then
// flat already, and the loop goes on behind the spliced entries. Those that are not static count
// as pending until they are expanded or unwrapped.
void ASTCLOSETYPEINI(ASTNODEREC *ini, bool isstatic) {
    ini->right = nullptr;
    if( !isstatic ) ast.pendingtypeinis++;
    for( ASTNODEREC **slot = &ini->left; *slot; ) {
        bool isnested = isassign(*slot) && (*slot)->left->kind == NODE_TYPEINI;
        slot = isnested ? splice(slot) : &(*slot)->right;
    }
    if( ini->typeini.scope ) ASTCLOSEINISCOPE(ini->typeini.scope, ini->typeini.outerscope);
}

// ---- expansion into statements

// A balanced tree: a long list must not become deep.
static ASTNODEREC *linkall(ASTNODEREC **first, size_t count) {
    // Halving keeps the order: five statements become a link of the first two and the last three.
    // A thousand are only ten links deep, where a chain would have nearly a thousand.
    if( count == 0 ) return nullptr;
    if( count == 1 ) return *first;
    size_t half = count / 2;
    ASTNODEREC *left = linkall(first, half);
    return ASTCREATELINK(left, linkall(first + half, count - half));
}

// Each entry gets its own copy of the target, so the caller still owns the original and has to
// free it.
static ASTNODEREC *placeof(const ASTNODEREC *target, const ASTNODEREC *entry, SYMBOLREC *sym) {
    return ASTFIELDATOFFSET(ASTCOPYTREE(target), entry->entry.ofs, entry->type, entry->subtype, sym);
}

// The place is addressed as a byte, so that the offset and the count alone say what is cleared,
// whatever field lies there.
static ASTNODEREC *clearplace(const ASTNODEREC *target, int64_t ofs, int64_t bytes) {
    ASTNODEREC *place = ASTFIELDATOFFSET(ASTCOPYTREE(target), ofs, DT_BYTE, nullptr);
    return ASTCREATEMEM(OP_MEMCLEAR, place, ASTCREATECONSTINT(bytes));
}

// Default constructors for a run of elements
static ASTNODEREC *constructlist(const ASTNODEREC *target, const ASTNODEREC *entry) {
    ASTNODEREC *first = placeof(target, entry, entry->sym);
    return entry->entry.size < 2 ? ASTCALLDEFCTOR(entry->subtype, first)
                                 : ASTCONSTRUCTELEMENTS(first, entry->entry.size);
}

// A value may leave some of the field's bytes as they are: other bits, or room behind a text, which PUT writes too.
static bool fillspart(const SYMBOLREC *sym) {
    // Of bit-fields that share their bytes, only the one at bit 0 has them cleared. If one at bit
    // 3 did so too, it would wipe out what the assignment before it had just written.
    if( !sym || sym->kind != SYMB_FIELD ) return false;
    return DTYPEISCHARS(sym->type) || (sym->var.bits > 0 && sym->var.bitpos == 0);
}

static void expandentry(ASTNODEREC *entry, const ASTNODEREC *target, int64_t limit, std::vector<ASTNODEREC *> &stmts) {
    if( isscopemark(entry) ) return;
    // This comes before the test for room, because the size of such an entry counts elements and
    // fits() would read it as bytes.
    if( entry->kind == NODE_TYPEINI_CTORLIST ) {
        stmts.push_back(constructlist(target, entry));
        return;
    }
    // An entry without room keeps its value, and both are freed together by the caller.
    if( !fits(entry, limit) ) return;
    // The value is taken out of the entry, since it lives on in the statement while the caller
    // frees the entry.
    ASTNODEREC *value = entry->left;
    entry->left = nullptr;
    switch( entry->kind ) {
    case NODE_TYPEINI_ASSIGN:
        if( fillspart(entry->sym) ) stmts.push_back(clearplace(target, entry->entry.ofs, entry->sym->length));
        stmts.push_back(ASTCREATEASSIGN(placeof(target, entry, entry->sym), value, ASSIGN_ISINIT | ASSIGN_DONTCHKPTR));
        break;
    case NODE_TYPEINI_PAD: stmts.push_back(clearplace(target, entry->entry.ofs, entry->entry.size)); break;
    case NODE_TYPEINI_CTORCALL: stmts.push_back(ASTSETCTORINSTANCE(value, placeof(target, entry, entry->sym))); break;
    default: break;
    }
}

// Consumes both the target and the initialiser, and returns the statements linked in list order,
// or null if there are none. Clear counted for an initialiser that closing did not add to the
// pending ones.
ASTNODEREC *ASTTYPEINIEXPANDTO(ASTNODEREC *target, ASTNODEREC *ini, bool counted) {
    if( counted ) ast.pendingtypeinis--;
    // Only a variable or a field has a symbol that tells how much room there is; for other targets
    // the limit is 0 and nothing is cut off.
    bool hassize = target->sym && (target->kind == NODE_VAR || target->kind == NODE_FIELD);
    int64_t limit = hassize ? SYMBGETREALSIZE(target->sym) : 0;

    std::vector<ASTNODEREC *> stmts;
    // With two or more entries the target is copied into several statements. What ASTREUSEPLACE
    // returns goes ahead of all that use those copies.
    if( ini->left && ini->left->right ) stmts.push_back(ASTREUSEPLACE(target, ini->left));
    for( ASTNODEREC *entry = ini->left; entry; ) {
        ASTNODEREC *next = entry->right;
        expandentry(entry, target, limit, stmts);
        freeentry(entry);
        entry = next;
    }
    ASTFREENODE(ini);
    ASTFREETREE(target);
    return linkall(stmts.data(), stmts.size());
}

ASTNODEREC *ASTTYPEINIEXPANDTOSYM(SYMBOLREC *var, ASTNODEREC *ini, bool counted) {
    return ASTTYPEINIEXPANDTO(ASTCREATEVAR(var), ini, counted);
}

static bool isliteral(const ASTNODEREC *value) { return value->kind == NODE_CONST || ASTLITSTRSYMOF(value); }

// ---- assignment: the values that could read the target wait until all of them are there

// The value moves into a temporary, and the entry reads that. Returns the statement.
static ASTNODEREC *takevalue(ASTNODEREC *entry) {
    // The temporary has the type of the place, except for texts: a wide text for a string place is
    // held through a pointer to a copy, and another text in a DT_STRING.
    ASTNODEREC *value  = entry->left;
    const bool  istext = SYMBISSTRING(entry->type), iswide = istext && DTYPEPLAIN(value->type) == DT_WSTRING;
    SYMBOLREC  *temp   = iswide ? SYMBADDTEMPVAR(DT_WSTRINGPTR)
                       : istext ? SYMBADDTEMPVAR(DT_STRING) : SYMBADDTEMPVAR(entry->type, entry->subtype);
    if( iswide ) {
        temp->stats |= STAT_WSTRING;  // it owns the copy
        value = RTLCALLSTRCOPY(value);
        ASTSETNODETYPE(value, DT_WSTRINGPTR);
    }
    ASTTRACKTEMP(temp);
    // From here on the entry reads the temporary, so writing to the target can no longer change
    // its value.
    entry->left = iswide ? ASTDEREFPTRVAR(temp) : ASTCREATEVAR(temp);
    ASTNODEREC *store = ASTASSIGNSYMEXPR(temp, value, ASSIGN_ISINIT | ASSIGN_DONTCHKPTR);
    return ASTCREATELINK(store, ASTBEGINLIFE(temp));
}

static ASTNODEREC *takevalues(ASTNODEREC *ini, const ASTNODEREC *target) {
    std::vector<ASTNODEREC *> entries, stmts;
    for( ASTNODEREC *entry = ini->left; entry; entry = entry->right )
        if( entry->left && !isliteral(entry->left) ) entries.push_back(entry);

    // Going from the last value to the first shows for each whether a call runs after it. Take the
    // values a and f(), where f changes a: once f() is moved to a temporary, a has to be moved
    // too, or it would be read after the call. Reversing the statements at the end restores the
    // order of the source.
    bool callfollows = ASTHASSIDEEFFECTCALL(target);  // it may change what a value reads
    for( ASTNODEREC *entry : std::views::reverse(entries) ) {
        if( callfollows || !ASTISAPART(entry->left, target) ) {
            callfollows = callfollows || ASTHASSIDEEFFECTCALL(entry->left);
            stmts.push_back(takevalue(entry));
        } else if( ASTMAYFAIL(entry->left) ) {
            // The value does not depend on the target, but it can fail. Evaluated here, it does so
            // before any entry has been written to the target.
            stmts.push_back(ASTSPILLTOTEMP(entry->left));
        }
    }
    std::ranges::reverse(stmts);
    return linkall(stmts.data(), stmts.size());
}

// The values must be taken first: this puts the temporaries into the entries, which the expansion
// then consumes.
ASTNODEREC *ASTTYPEINIASSIGNTO(ASTNODEREC *target, ASTNODEREC *ini) {
    ASTNODEREC *before = takevalues(ini, target);
    return ASTCREATELINK(before, ASTTYPEINIEXPANDTO(target, ini));
}

// ---- static data

static void emittext(const SYMBOLREC *place, const SYMBOLREC *literal) {
    if( DTYPEPLAIN(place->type) == DT_WSTRING ) {
        const std::u16string text = SYMBLITTOWIDE(literal);
        // The room is counted in characters, less one for the terminator: 40 bytes with 4-byte
        // characters have room for 9. The text's length is measured after decoding its escapes,
        // since an escape is longer in the source than in the data.
        const int64_t        room = place->length / DTYPETB[DT_WSTRING].size - 1;
        ir.EMITVARINIWSTR(room, text, int64_t(TXTDECODEESCAPESW(text).size()));
    } else if( DTYPEPLAIN(literal->type) == DT_WSTRING ) {
        const std::string text = SYMBLITTONARROW(literal);
        ir.EMITVARINISTR(place->length - 1, TXTMARKCHARACTERS(text), int64_t(text.size()));
    } else {
        ir.EMITVARINISTR(place->length - 1, SYMBLITTEXT(literal), literal->length - 1);
    }
}

// Three kinds of value are written: a text, an address as symbol plus offset, and a number. An
// entry without a symbol is for the variable itself.
static void emitvalue(ASTNODEREC *entry, SYMBOLREC *var) {
    SYMBOLREC *place = entry->sym ? entry->sym : var;
    ASTNODEREC *value = entry->left;
    entry->left = nullptr;

    if( const SYMBOLREC *literal = ASTLITSTRSYMOF(value) ) {
        emittext(place, literal);
        ASTFREETREE(value);
        return;
    }
    // The address may lie under conversions, so the search goes down the left children. A plain
    // number has none and ends it with null.
    const ASTNODEREC *address = value;
    while( address && address->kind != NODE_OFFSET ) address = address->left;
    if( address ) {
        ir.EMITVARINIOFS(place, address->sym, address->var.ofs);
        ASTFREETREE(value);
        return;
    }
    // A reference holds an address, so the value has to match the pointer type. The conversion
    // comes before the choice of the emitter: an integer constant 3 for a floating-point place
    // must be a floating-point constant when ASTCONSTGETFLT reads it.
    DTYPE type = place->attrib & ATTR_REF ? DTYPEADDPTR(place->type) : place->type;
    if( DTYPEPLAIN(value->type) != DTYPEPLAIN(type) )
        value = ASTCREATECONV(type, place->subtype, value, CONV_DONTCHKPTR);
    if( DTYPEROWOF(type).cls == DTCLASS_FLOAT ) ir.EMITVARINIF(place, ASTCONSTGETFLT(value));
    else ir.EMITVARINII(place, ASTCONSTGETINT(value));
    ASTFREETREE(value);
}

// Offsets are not looked at: the order of the list and its pads alone decide where each value
// lands. Constructor entries have no case here, so ASTTYPEINIALLCONSTANT must hold for the list.
// The initialiser is consumed.
void ASTTYPEINIEMITSTATIC(ASTNODEREC *ini, SYMBOLREC *var) {
    ir.EMITVARINIBEGIN(var);
    for( ASTNODEREC *entry = ini->left; entry; ) {
        ASTNODEREC *next = entry->right;
        switch( entry->kind ) {
        case NODE_TYPEINI_PAD:      ir.EMITVARINIPAD(entry->entry.size); break;
        case NODE_TYPEINI_SCOPEINI: ir.EMITVARINISCOPEBEGIN(entry->sym, entry->entry.isarray); break;
        case NODE_TYPEINI_SCOPEEND: ir.EMITVARINISCOPEEND(); break;
        default:                    emitvalue(entry, var); break;
        }
        freeentry(entry);
        entry = next;
    }
    ir.EMITVARINIEND(var);
    ASTFREENODE(ini);
}

// The linker fills in addresses, and only whole ones.
static bool holdsaddress(const ASTNODEREC *entry) {
    // Where pointers have 8 bytes, a 4-byte integer cannot take an address, and its initialiser
    // does not count as constant.
    if( entry->sym && (entry->sym->attrib & ATTR_REF) ) return true;
    const DTYPEROW &row = DTYPEROWOF(entry->type);
    return row.cls == DTCLASS_INTEGER && row.size == env.pointersize;
}

static bool isconstvalue(const ASTNODEREC *entry) {
    // Asking is not without effect: a bit-field posts an error here, even if its value is a
    // constant.
    if( entry->sym && entry->sym->kind == SYMB_FIELD && entry->sym->var.bits > 0 ) {
        ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
        return false;
    }
    const ASTNODEREC *value = entry->left;
    if( isliteral(value) ) return true;
    while( value && value->kind == NODE_CONV ) value = value->left;
    return value && value->kind == NODE_OFFSET && holdsaddress(entry);
}

// Pads and scope marks pass, as they hold no value. A constructor has to run, so a single one
// rules out static data.
bool ASTTYPEINIALLCONSTANT(const ASTNODEREC *ini) {
    for( const ASTNODEREC *entry = ini->left; entry; entry = entry->right ) {
        if( entry->kind == NODE_TYPEINI_CTORCALL || entry->kind == NODE_TYPEINI_CTORLIST ) return false;
        if( isassign(entry) && !isconstvalue(entry) ) return false;
    }
    return true;
}

// Data is written field by field, but bit-fields share their bytes: code fills such a structure.
static bool fitsdata(const SYMBOLREC *sym) {
    // One bit-field rules out the whole structure, so an ordinary field beside it does not fit
    // either.
    return !sym || sym->kind != SYMB_FIELD || !(sym->symtb->owner->udt.options & UDTOPT_HASBITFIELD);
}

bool ASTTYPEINIFITSSTATICDATA(const ASTNODEREC *ini) {
    for( const ASTNODEREC *entry = ini->left; entry; entry = entry->right )
        if( !fitsdata(entry->sym) ) return false;
    return true;
}

// A local variable that has at least one of the given attributes is let through; with attribs 0,
// every local one counts.
bool ASTTREEREFSLOCALVAR(const ASTNODEREC *tree, unsigned attribs) {
    for( ; tree; tree = tree->right ) {
        if( tree->kind == NODE_VAR && tree->sym && (tree->sym->attrib & ATTR_LOCAL) && !(tree->sym->attrib & attribs) )
            return true;
        if( ASTTREEREFSLOCALVAR(tree->left, attribs) ) return true;
    }
    return false;
}

// ---- initialisers inside expressions

// Returns what has to run first, in the order of the source.
static ASTNODEREC *hoist(ASTNODEREC *&slot) {
    // The slot is the parent's own pointer to the child, so that a variable can be put where the
    // initialiser was.
    ASTNODEREC *node = slot;
    if( !node ) return nullptr;
    if( node->kind != NODE_TYPEINI ) {
        ASTNODEREC *right = hoist(node->right);
        ASTNODEREC *left = hoist(node->left);
        return ASTCREATELINK(left, right);
    }
    SYMBOLREC *temp = SYMBADDTEMPVAR(node->type, node->subtype);
    ASTTRACKTEMP(temp);
    slot = ASTCREATEVAR(temp);
    // The temporary's life begins only once it has been filled. The new statements can hold
    // initialisers themselves, for example in the arguments of a constructor call, so they are
    // hoisted in turn.
    return ASTHOISTTYPEINIS(ASTCREATELINK(ASTTYPEINIEXPANDTOSYM(temp, node), ASTBEGINLIFE(temp)));
}

ASTNODEREC *ASTHOISTTYPEINIS(ASTNODEREC *expr) {
    assert(ast.pendingtypeinis >= 0);  // or the next initialiser stays in its expression
    // With nothing pending, the walk through the whole expression is saved.
    if( ast.pendingtypeinis <= 0 ) return expr;
    ASTNODEREC *before = hoist(expr);
    return ASTCREATELINK(before, expr, LINK_RIGHT);
}

// ---- copies, unwrapping, deletion

ASTNODEREC *ASTTYPEINICLONE(ASTNODEREC *ini) {
    ASTNODEREC *copy = ASTCOPYTREE(ini);
    // ASTTYPEINIDELETE frees the scope along with the initialiser, so a copy needs a scope of its
    // own.
    if( ini->typeini.scope ) ASTCLONEINISCOPE(ini->typeini.scope, copy);
    return copy;
}

// For a closed initialiser. Anything but a single assignment of exactly the initialiser's type
// comes back unchanged, so the caller has to look at the result's kind. Otherwise only the two
// nodes around the value are freed, and one initialiser less is pending.
ASTNODEREC *ASTTYPEINIUNWRAPSINGLE(ASTNODEREC *ini) {
    ASTNODEREC *entry = ini->left;
    if( !isassign(entry) || entry->right ) return ini;
    if( DTYPEPLAIN(entry->type) != DTYPEPLAIN(ini->type) || entry->subtype != ini->subtype ) return ini;
    ASTNODEREC *value = entry->left;
    ASTFREENODE(entry);
    ASTFREENODE(ini);
    ast.pendingtypeinis--;
    return value;
}

// It takes the size of its own type, not of its place.
ASTNODEREC *ASTTYPEINIUNWRAPNUMBER(ASTNODEREC *expr) {
    const DTCLASS cls = DTYPEROWOF(expr->type).cls;
    if( expr->kind != NODE_TYPEINI || expr->typeini.scope || (cls != DTCLASS_INTEGER && cls != DTCLASS_FLOAT) )
        return expr;
    // Both are saved first, because unwrapping may free the node they come from. An integer
    // constant that initialises a floating-point type comes out as an integer and is converted
    // below.
    const DTYPE type    = expr->type;
    SYMBOLREC  *subtype = expr->subtype;
    ASTNODEREC *value   = ASTTYPEINIUNWRAPSINGLE(expr);
    if( DTYPEPLAIN(value->type) == DTYPEPLAIN(type) ) return value;
    ASTNODEREC *converted = ASTCREATECONV(type, subtype, value, CONV_DONTCHKPTR);
    return converted ? converted : value;
}

void ASTTYPEINIDELETE(ASTNODEREC *ini) {
    // The scope has to be read before the node that holds it is freed.
    SYMBOLREC *scope = ini->typeini.scope;
    ASTFREETREE(ini);
    if( scope ) ASTFREEINISCOPE(scope);
}
