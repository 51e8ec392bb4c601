// DATA statements: each becomes a table of records that READ walks.

#include "ast/data.h"

#include "ast/const.h"
#include "ast/init.h"
#include "ast/tree.h"
#include "ast/var.h"
#include "core/env.h"
#include "core/error.h"
#include "symbols/const.h"
#include "symbols/linker-name.h"
#include "symbols/lookup.h"
#include "symbols/struct.h"
#include "symbols/var.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <utility>

namespace {
// What the records' "type" says beside a length
enum DATATYPE : int {
    DATATYPE_MAXLENGTH = 0x7fff,
    DATATYPE_WSTR      = 0x8000,  // plus the length
    DATATYPE_MAXWSTR   = 0xfffd,
    DATATYPE_ADDRESS   = 0xfffe,
    DATATYPE_END       = 0xffff   // "node" is the next table, or null
};

enum DATAITEM : int { DATAITEM_STR, DATAITEM_WSTR, DATAITEM_ADDRESS, DATAITEM_CONST, DATAITEM_END };

// A table that a RESTORE made before any DATA filled it.
struct RESTOREDTABLE {
    SYMBOLREC *table;
    SYMBOLREC *label;      // until its statement is known: a procedure's labels go when it is emitted
    int        labelstmt;
};

// One record of a table: the address of a literal or of the next table, or an address that the program wrote
struct DATARECORD {
    int         type;
    SYMBOLREC  *sym;
    ASTNODEREC *address;
};
}

// Where the DATA statements stand tells which one follows a label. Records become trees, which take forty times
// as much, when their table is written.
static struct {
    std::vector<std::vector<DATARECORD>>     records;
    std::vector<std::pair<int, SYMBOLREC *>> filled;  // statement number, table
    std::vector<RESTOREDTABLE>               restored;
} tables;

void ASTDATASTARTUP() {
    tables.records.clear();
    tables.filled.clear();
    tables.restored.clear();
    ast.lastdata = ast.firstdata = ast.lastdatalabel = nullptr;
    ast.readsdata = false;
    constexpr int PACKED = 1;
    ast.datadesc = SYMBNEWSTRUCT({ .name = "__ZQ_DATADESC$", .align = PACKED });
    SYMBNEWFIELD(ast.datadesc, { .name = "type", .type = DT_SHORT });
    SYMBNEWFIELD(ast.datadesc, { .name = "node", .type = DT_ANYPTR });
    SYMBCLOSESTRUCT(ast.datadesc);
}

// ---- the list

ASTNODEREC *ASTOPENDATALIST() {
    ASTNODEREC *list = ASTALLOCNODE(NODE_DATASTMT, DT_NONE);
    list->data = { 0, 0 };
    return list;
}

static DATAITEM itemkind(const ASTNODEREC *expr) {
    if( !expr ) return DATAITEM_END;
    const DTYPE type = DTYPEPLAIN(expr->type);
    if( (type == DT_ZSTRING || type == DT_WSTRING) && ASTLITSTRSYMOF(expr) )
        return type == DT_WSTRING ? DATAITEM_WSTR : DATAITEM_STR;
    return expr->kind == NODE_OFFSET ? DATAITEM_ADDRESS : DATAITEM_CONST;
}

void ASTADDDATAITEM(ASTNODEREC *list, ASTNODEREC *expr) {
    ASTNODEREC *item = ASTALLOCNODE(NODE_DATASTMT, DT_NONE);
    item->data = { itemkind(expr), 0 };
    item->left = expr;
    (list->right ? list->right->right : list->left) = item;
    list->right = item;
    ++list->data.count;
}

// ---- tables

bool ASTISDATATABLE(const SYMBOLREC *sym) {
    return DTYPEPLAIN(sym->type) == DT_STRUCT && sym->subtype && sym->subtype == ast.datadesc;
}

// Programs cannot name a table, so it needs no descriptor. The one that leads to it is written after it.
static SYMBOLREC *newtable(std::string_view name) {
    SYMBOLREC *table = SYMBADDVAR({ .name = name, .alias = SYMBMAKELABELNAME(), .type = DT_STRUCT,
                                    .subtype = ast.datadesc, .attrib = ATTR_SHARED | ATTR_STATIC,
                                    .options = SYMBOPT_GLOBAL });
    table->stats |= STAT_ACCESSED;
    return table;
}

SYMBOLREC *ASTDATALABELSYM(SYMBOLREC *label, int count) {
    const std::string prefix = "_{zqdata}_";
    const bool isrestore = label != nullptr;
    std::string name;
    if( !isrestore ) {
        label = symb.lastlabel;
        if( label && label == ast.lastdatalabel ) label = nullptr;  // it names an earlier table
        if( label ) ast.lastdatalabel = label;
    }
    name = label ? prefix + std::string(label->name) : SYMBMAKELABELNAME();

    SYMBOLREC *table = SYMBLOOKUPBYNAMEANDCLASS(&symb.globalns, name, SYMB_VAR);
    const bool isnew = !table;  // else a RESTORE made it
    if( isnew ) table = newtable(name);
    if( isnew || !isrestore ) {
        const ARRAYDIM dim = { 0, isrestore ? 0 : count - 1 };
        SYMBSETARRAYDIMTB(table, 1, &dim);
    }
    if( !isrestore ) tables.filled.emplace_back(env.stmtcount, table);
    else if( isnew ) tables.restored.push_back({ table, label, 0 });
    return table;
}

// ---- records

static DATARECORD textrecord(SYMBOLREC *literal, int64_t length, int base, int maximum) {
    if( base + length > maximum ) {  // its length would read as something else
        ERRPOSTTOKEN(ERR_RANGE_TOO_LARGE);
        length = 0;
    }
    return { base + int(length), literal, nullptr };
}

// "=3.0000000000000004e-01", unless the text says as much: 0.3
template<class REAL>
static std::string exactnumber(const std::string &text, REAL value) {
    if( REAL(std::strtod(text.c_str(), nullptr)) == value ) return {};
    char exact[32] = "=";
    return { exact, std::to_chars(exact + 1, std::end(exact), value, std::chars_format::scientific).ptr };
}

// READ gives texts what STR gives. Where that is rounded, the exact number stands behind its end, for numbers.
static DATARECORD numberrecord(ASTNODEREC *expr) {
    const DTYPE  type = DTYPEPLAIN(expr->type);
    const double value = ASTCONSTGETFLT(expr);
    std::string  text = ASTCONSTTOSTR(expr);
    const int    length = int(text.size());
    if( type == DT_DOUBLE ) text += exactnumber(text, value);
    if( type == DT_SINGLE ) text += exactnumber(text, float(value));
    return { length, SYMBSTRLITERALVAR(text), nullptr };
}

// Takes the item's expression.
static DATARECORD makerecord(ASTNODEREC *item) {
    ASTNODEREC *expr = item->left;
    switch( item->data.kind ) {
    case DATAITEM_STR: {
        SYMBOLREC *literal = expr->sym;
        ASTFREETREE(expr);
        return textrecord(literal, literal->length - 1, 0, DATATYPE_MAXLENGTH);
    }
    case DATAITEM_WSTR: {
        SYMBOLREC *literal = expr->sym;
        ASTFREETREE(expr);
        return textrecord(literal, literal->length / DTYPETB[env.wchartype].size - 1, DATATYPE_WSTR, DATATYPE_MAXWSTR);
    }
    case DATAITEM_ADDRESS:
        return { DATATYPE_ADDRESS, nullptr, expr };
    case DATAITEM_CONST:
        return numberrecord(expr);
    default:
        return { DATATYPE_END, nullptr, nullptr };
    }
}

// In place of an initialiser the table has a node that tells where its records are.
static void fillwith(SYMBOLREC *table, std::vector<DATARECORD> records) {
    ASTNODEREC *place = ASTALLOCNODE(NODE_DATASTMT, DT_NONE);
    place->data = { DATAITEM_END, int(tables.records.size()) };
    tables.records.push_back(std::move(records));
    table->var.initree = place;
}

static std::vector<DATARECORD> &recordsof(const SYMBOLREC *table) {
    return tables.records[size_t(table->var.initree->data.count)];
}

static ASTNODEREC *addressof(const DATARECORD &record) {
    if( record.address ) return record.address;
    return record.sym ? ASTCREATEADDROF(ASTCREATEVAR(record.sym)) : ASTCREATECONSTINT(0);
}

ASTNODEREC *ASTTAKEDATATABLEINI(SYMBOLREC *table) {
    SYMBOLREC *type = SYMBSTRUCTFIRSTFIELD(ast.datadesc);
    SYMBOLREC *node = SYMBSTRUCTNEXTFIELD(type);
    ASTNODEREC *ini = ASTOPENTYPEINI(DT_STRUCT, ast.datadesc, true);
    ASTTYPEINIPUTSCOPEINI(ini, table, true);
    ++ast.hidewarnings;  // 0xffff is meant as the bits of a short
    for( const DATARECORD &record : std::exchange(recordsof(table), {}) ) {
        ASTTYPEINIPUTSCOPEINI(ini, table, false);
        ASTTYPEINIPUTASSIGN(ini, ASTCREATECONSTINT(int16_t(record.type), DT_SHORT), type);
        ASTTYPEINIPUTASSIGN(ini, addressof(record), node);
        ASTTYPEINIPUTSCOPEEND(ini, table);
    }
    --ast.hidewarnings;
    ASTTYPEINIPUTSCOPEEND(ini, table);
    ASTCLOSETYPEINI(ini, true);
    ASTFREENODE(std::exchange(table->var.initree, nullptr));
    return ini;
}

void ASTCLOSEDATALIST(ASTNODEREC *list) {
    ASTADDDATAITEM(list);
    SYMBOLREC *table = ASTDATALABELSYM(nullptr, list->data.count);
    std::vector<DATARECORD> records;
    records.reserve(size_t(list->data.count));
    for( ASTNODEREC *item = list->left, *next; item; item = next ) {
        next = item->right;
        records.push_back(makerecord(item));
        ASTFREENODE(item);
    }
    list->left = list->right = nullptr;
    fillwith(table, std::move(records));

    if( ast.lastdata ) recordsof(ast.lastdata).back().sym = table;
    table->var.prevdata = ast.lastdata;
    ast.lastdata = table;
    if( !ast.firstdata ) ast.firstdata = table;
}

// The first DATA at or after the statement
static SYMBOLREC *tablefrom(int stmt) {
    const auto found = std::lower_bound(tables.filled.begin(), tables.filled.end(), stmt,
                                        [](const auto &entry, int number) { return entry.first < number; });
    return found == tables.filled.end() ? nullptr : found->second;
}

static void settlelabels() {
    for( RESTOREDTABLE &entry : tables.restored ) {
        if( !entry.label ) continue;
        const bool endshere = entry.label->symtb == &env.place.proc->proc.ext->symtb;  // declared or not
        if( !entry.label->label.declared && !endshere ) continue;
        entry.labelstmt = entry.label->label.stmt;
        entry.label     = nullptr;
    }
}

void ASTDATARESOLVELABELS(bool atmoduleend) {
    settlelabels();
    if( !atmoduleend ) return;
    for( const RESTOREDTABLE &entry : tables.restored ) {
        if( entry.table->var.initree ) continue;  // a DATA filled it
        SYMBOLREC *next = entry.label ? nullptr : tablefrom(entry.labelstmt);
        fillwith(entry.table, { { DATATYPE_END, next, nullptr } });
        entry.table->var.prevdata = ast.lastdata;
        ast.lastdata = entry.table;
    }
    tables.restored.clear();
}
