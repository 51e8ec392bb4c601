// DATA statements: each becomes a table of records that READ walks.

#include "ast/data.h"

#include "ast/const.h"
#include "ast/init.h"
#include "ast/tree.h"
#include "ast/var.h"
#include "core/env.h"
#include "core/error.h"
#include "symbols/lookup.h"
#include "symbols/name.h"
#include "symbols/struct.h"
#include "symbols/var.h"

#include <algorithm>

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

// Where the DATA statements stand tells which one follows a label.
static struct {
    std::vector<std::pair<int, SYMBOLREC *>> filled;  // statement number, table
    std::vector<RESTOREDTABLE>               restored;
} tables;

void ASTDATASTARTUP() {
    tables.filled.clear();
    tables.restored.clear();
    ast.lastdata = ast.firstdata = ast.lastdatalabel = nullptr;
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
    if( (type == DT_ZSTRING || type == DT_WSTRING) && ASTLITSTRSYMOF(expr) ) return type == DT_WSTRING ? DATAITEM_WSTR : DATAITEM_STR;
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

static SYMBOLREC *newtable(std::string_view name, int64_t last) {
    const ARRAYDIM dim = { 0, last };
    SYMBOLREC *table = SYMBADDVAR({ .name = name, .alias = SYMBMAKELABELNAME(), .type = DT_STRUCT, .subtype = ast.datadesc,
                                    .dimensions = 1, .dimtb = &dim, .attrib = ATTR_SHARED | ATTR_STATIC, .options = SYMBOPT_GLOBAL });
    table->var.prevdata = nullptr;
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
    const ARRAYDIM dim = { 0, isrestore ? 0 : count - 1 };
    if( !table ) {
        table = newtable(name, dim.upper);
        if( isrestore ) tables.restored.push_back({ table, label, 0 });
    } else if( !isrestore ) {  // a RESTORE made it
        SYMBSETARRAYDIMTB(table, 1, &dim);
        SYMBMAYBEADDARRAYDESC(table);
    }
    if( !isrestore ) tables.filled.emplace_back(env.stmtcount, table);
    return table;
}

// ---- records

struct DATARECORD {
    int         type;
    ASTNODEREC *node;
};

static DATARECORD textrecord(SYMBOLREC *literal, int64_t length, int base, int maximum) {
    if( base + length > maximum ) {  // its length would read as something else
        ERRPOSTTOKEN(ERR_RANGE_TOO_LARGE);
        length = 0;
    }
    return { base + int(length), ASTCREATEADDROF(ASTCREATEVAR(literal)) };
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
        return { DATATYPE_ADDRESS, expr };
    case DATAITEM_CONST: {
        const std::string text = ASTCONSTTOSTR(expr);
        return { int(text.size()), ASTCREATEADDROF(ASTCREATESTRLIT(text)) };
    }
    default:
        return { DATATYPE_END, ASTCREATECONSTINT(0) };
    }
}

static void putrecord(ASTNODEREC *ini, SYMBOLREC *table, DATARECORD record) {
    SYMBOLREC *type = SYMBSTRUCTFIRSTFIELD(ast.datadesc);
    SYMBOLREC *node = SYMBSTRUCTNEXTFIELD(type);
    ASTTYPEINIPUTSCOPEINI(ini, table, false);
    ++ast.hidewarnings;  // 0xffff is meant as the bits of a short
    ASTTYPEINIPUTASSIGN(ini, ASTCREATECONSTINT(int16_t(record.type), DT_SHORT), type);
    --ast.hidewarnings;
    ASTTYPEINIPUTASSIGN(ini, record.node, node);
    ASTTYPEINIPUTSCOPEEND(ini, table);
}

static ASTNODEREC *opentable(SYMBOLREC *table) {
    ASTNODEREC *ini = ASTOPENTYPEINI(DT_STRUCT, ast.datadesc, true);
    ASTTYPEINIPUTSCOPEINI(ini, table, true);
    return ini;
}

static void closetable(ASTNODEREC *ini, SYMBOLREC *table) {
    ASTTYPEINIPUTSCOPEEND(ini, table);
    ASTCLOSETYPEINI(ini, true);
    table->var.initree = ini;
}

// The end record's "node" is the last value of a table.
static void chainto(SYMBOLREC *previous, SYMBOLREC *table) {
    ASTNODEREC *last = nullptr;
    for( ASTNODEREC *entry = previous->var.initree->left; entry; entry = entry->right ) {
        if( entry->kind == NODE_TYPEINI_ASSIGN ) last = entry;
    }
    ASTFREETREE(last->left);
    last->left = ASTCREATEADDROF(ASTCREATEVAR(table));
}

void ASTCLOSEDATALIST(ASTNODEREC *list) {
    ASTADDDATAITEM(list);
    SYMBOLREC  *table = ASTDATALABELSYM(nullptr, list->data.count);
    ASTNODEREC *ini   = opentable(table);
    for( ASTNODEREC *item = list->left, *next; item; item = next ) {
        next = item->right;
        putrecord(ini, table, makerecord(item));
        ASTFREENODE(item);
    }
    list->left = list->right = nullptr;
    closetable(ini, table);

    if( ast.lastdata ) chainto(ast.lastdata, table);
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
        ASTNODEREC *ini  = opentable(entry.table);
        SYMBOLREC  *next = entry.label ? nullptr : tablefrom(entry.labelstmt);
        putrecord(ini, entry.table, { DATATYPE_END, next ? ASTCREATEADDROF(ASTCREATEVAR(next)) : ASTCREATECONSTINT(0) });
        closetable(ini, entry.table);
        entry.table->var.prevdata = ast.lastdata;
        ast.lastdata = entry.table;
    }
    tables.restored.clear();
}
