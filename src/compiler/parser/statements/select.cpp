// SELECT CASE: tests in the order of the source, or with AS CONST one jump through a table.
//
// Each expression of a CASE lives in a temp scope of its own until its comparison is built: appending a
// statement destroys the temporaries of everything parsed before it.

#include "parser/statements/select.h"

#include "ast/bop.h"
#include "ast/branch.h"
#include "ast/build.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/proc.h"
#include "ast/temp.h"
#include "ast/tree.h"
#include "ast/unwind.h"
#include "ast/var.h"
#include "core/env.h"
#include "core/error.h"
#include "core/text.h"
#include "lexer/lex.h"
#include "parser/ambiguous-names.h"
#include "parser/declarations/type.h"
#include "parser/expressions/expr.h"
#include "parser/notes.h"
#include "parser/recovery.h"
#include "parser/statements/block.h"
#include "runtime-calls/string.h"
#include "symbols/label.h"
#include "symbols/var.h"

#include <algorithm>

// Turns a SELECT CASE into jumps, using the SELECTBLOCK on the block stack as the state shared by
// SELECT, CASE and END SELECT. In the ordinary form a CASE parses its items, builds their
// comparisons and jumps to `nextlabel` when none holds; the following CASE or the END places that
// label. With AS CONST a CASE only enters its values in `casetable` and places a label for its
// body, and END SELECT emits the jump table behind the bodies. `cases` counts the branches so far:
// 0 means there was none yet, and ELSE_SEEN is not zero, so tests for an earlier branch still
// succeed behind CASE ELSE.
static constexpr int ELSE_SEEN = -1;             // cases, behind CASE ELSE
static constexpr uint64_t MAX_LABELS = 8192;     // of a jump table
// Offsets run from 0 to 16383 with the first value at 8192, which leaves 8192 places below it and
// 8191 above.
static constexpr uint64_t MAX_OFFSET = 2 * MAX_LABELS - 1;

// ---- the selector

static void fillselector(SYMBOLREC *temp, ASTNODEREC *expr, bool iswstring) {
    // Declaration, assignment and start of life form one statement, so the temporaries of `expr`
    // last until the value has been stored.
    ASTNODEREC *decl = HDECLBLOCKVAR(temp);
    const unsigned options = decl ? unsigned(ASSIGN_ISINIT) : 0u;
    ASTNODEREC *assign = iswstring ? ASTASSIGNWSTRTEMP(temp, expr, options) : ASTASSIGNSYMEXPR(temp, expr, options);
    ASTAPPENDSTMT(ASTCREATELINK(ASTCREATELINK(decl, assign), ASTBEGINLIFE(temp)));
}

// A variable is tested where it is; everything else is read once, and texts are copied.
static SYMBOLREC *selectorof(ASTNODEREC *expr) {
    ASTNODEREC *value = ASTLINKVALUENODE(expr);
    if( !DTYPEISBUFFER(expr->type) && value && value->kind == NODE_VAR && value->var.ofs == 0
        && value->type == value->sym->type ) {
        SYMBOLREC *var = value->sym;
        // The node that read the variable is dropped, so the access is noted by hand.
        var->stats |= STAT_ACCESSED;
        ASTAPPENDSTMT(ASTLINKDROPVALUE(expr));
        return var;
    }
    bool iswstring = DTYPEPLAIN(expr->type) == DT_WSTRING;
    // A wide text is held through a pointer and marked STAT_WSTRING, which tells selectornode to
    // dereference it. Other character buffers become a DT_STRING, and the remaining types are kept
    // without their const.
    DTYPE type = iswstring ? DT_WSTRINGPTR : DTYPEISBUFFER(expr->type) ? DTYPE(DT_STRING) : expr->type & ~DT_CONST;
    SYMBOLREC *temp = HNEWBLOCKVAR(type, DTYPEISBUFFER(expr->type) ? nullptr : expr->subtype);
    if( iswstring ) temp->stats |= STAT_WSTRING;
    else if( type != DT_STRING ) temp->stats |= STAT_DONTINIT;
    if( ERRISFOLLOWUP() ) temp->stats |= STAT_MISDECLARED;
    fillselector(temp, expr, iswstring);
    return temp;
}

// ---- SELECT CASE AS CONST

namespace {
// One value and where it leads, shared by nested statements: each owns the entries from its table base
// on, sorted by value.
struct CASEENTRY {
    uint64_t   offset;  // from the statement's bias
    SYMBOLREC *label;
};
}
static std::vector<CASEENTRY> casetable;

// Entries are otherwise dropped only at END SELECT, so a statement that was left open would leave
// its values behind.
void HSELECTCONSTMODINIT() { casetable.clear(); }

static bool inserttable(int base, uint64_t offset, SYMBOLREC *label) {
    // The search starts at `base`, which keeps the entries of outer statements out of both the
    // ordering and the check for duplicates.
    auto place = std::lower_bound(casetable.begin() + base, casetable.end(), offset,
                                  [](const CASEENTRY &entry, uint64_t value) { return entry.offset < value; });
    if( place != casetable.end() && place->offset == offset ) return false;
    casetable.insert(place, { offset, label });
    return true;
}

static bool isselectable(const ASTNODEREC *expr) {
    if( DTYPEROWOF(expr->type).cls != DTCLASS_INTEGER ) return false;
    // A character type counts as an integer only when it is dereferenced, which gives a single
    // character; a text as a whole is refused.
    return !DTYPEISCHARS(expr->type) || expr->kind == NODE_DEREF;
}

static void CSELECTCONSTSTMT() {
    ASTNODEREC *outerscope = HOPENSCOPE();
    SYMBOLREC  *exit = SYMBNEWLABEL();
    const RESUMESBEHIND cases(exit);
    ASTNODEREC *expr = HREQUIREEXPR();
    if( !isselectable(expr) ) {
        ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
        ASTFREETREE(expr);
        expr = ASTCREATECONSTINT(0);
    }
    // CASE values are checked against the type the program wrote, so it is taken before the
    // selector is converted to unsigned. A dereferenced character counts as DT_UBYTE or as the
    // wide character type.
    DTYPE valuetype = expr->type & ~DT_CONSTMASK;
    if( DTYPEPLAIN(valuetype) == DT_ZSTRING ) valuetype = DT_UBYTE;
    else if( DTYPEPLAIN(valuetype) == DT_WSTRING ) valuetype = env.wchartype;
    if( DTYPEPLAIN(expr->type) != DT_UINTEGER ) {
        bool islarge = DTYPEROWOF(expr->type).size > DTYPETB[DT_UINTEGER].size;
        expr = ASTCREATECONV(islarge ? DT_ULONGINT : DT_UINTEGER, nullptr, expr);
    }

    SYMBOLREC *temp = HNEWBLOCKVAR(DTYPEPLAIN(expr->type), nullptr);
    temp->stats |= STAT_DONTINIT;
    fillselector(temp, expr, false);
    SELECTBLOCK &block = HBLOCKPUSH(KW_SELECT, 0)->select;
    block.isconst    = true;
    block.selector   = temp;
    // The entries from here on belong to this statement; END SELECT cuts the table back to this
    // size.
    block.tablebase  = int(casetable.size());
    block.valuetype  = valuetype;
    block.nextlabel  = SYMBNEWLABEL();
    block.exitlabel  = exit;
    block.outerscope = outerscope;
    // Goes past the bodies to the table, which can be built only at END SELECT, when the values of
    // every CASE are known.
    HJUMPTO(block.nextlabel);
}

static uint64_t parsevalue(const SELECTBLOCK &block) {
    return uint64_t(HCONSTINTCHECKED(CEXPRMAIN(), block.valuetype));
}

static void constitem(SELECTBLOCK &block, SYMBOLREC *label) {
    uint64_t value = parsevalue(block);
    // The first value fixes the bias: CASE 100 gives 100 - 8192, so 100 gets offset 8192 and a
    // later 90 gets 8182. The arithmetic is unsigned, and a value too far below wraps to a huge
    // offset, which the limit further down refuses.
    if( block.tablebase == int(casetable.size()) ) block.bias = value - MAX_LABELS;
    uint64_t offset = value - block.bias, last = offset;
    if( LEXACCEPTTOKEN(KW_TO) ) {
        last = parsevalue(block) - block.bias;
        if( last < offset ) {
            ERRPOSTTOKEN(ERR_INVALID_CASE_RANGE);
            // A range such as 5 TO 3 is reported and then counts as 5 alone.
            last = offset;
        }
    }
    // Checked before the loop, so a huge range is not walked. The room left is shared with the
    // enclosing statements: with an empty table a range of 8192 values passes (8191 < 8192) and
    // one of 8193 does not.
    if( last - offset >= MAX_LABELS - casetable.size() || last > MAX_OFFSET || offset > MAX_OFFSET )
        return ERRPOSTTOKEN(ERR_RANGE_TOO_LARGE);
    for( uint64_t i = offset; i <= last; i++ )
        if( !inserttable(block.tablebase, i, label) ) return ERRPOSTTOKEN(ERR_DUPLICATED_DEFINITION);
}

static void CCASECONSTSTMT(COMPSTMTREC *record) {
    SELECTBLOCK &block = record->select;
    LEXADVANCE();
    HCLOSESCOPE(block.scope);
    // Ends the body before this one. The first CASE has none, and the jump to the table already
    // stands in front of it.
    if( block.cases ) HJUMPTO(block.exitlabel);
    if( LEXACCEPTTOKEN(KW_ELSE) ) {
        block.elselabel = SYMBNEWLABEL({}, SYMBOPT_DECLARE);
        HPLACELABEL(block.elselabel);
        block.cases = ELSE_SEEN;
    } else {
        SYMBOLREC *body = SYMBNEWLABEL();
        // The items emit no code; they only tie their values to `body`, which is placed right
        // behind them.
        do constitem(block, body);
        while( HACCEPTCOMMA() );
        HPLACELABEL(body);
        block.cases++;
    }
    HSKIPFAULTYREST();
    block.scope = HOPENSCOPE();
}

// The values count from the smallest one in the table that the program carries.
static JUMPTABLE finishtable(const SELECTBLOCK &block) {
    JUMPTABLE table{};
    // Without CASE ELSE a value that is not in the table leads out of the statement.
    table.elselabel = block.elselabel ? block.elselabel : block.exitlabel;
    table.bias = block.bias;
    if( block.tablebase == int(casetable.size()) ) return table;

    // The entries are sorted, so the first is the smallest. For the values 10, 12 and 15 with 10
    // written first, the offsets are 8192, 8194 and 8197; the table gets 0, 2 and 5, its bias
    // becomes 10 and its span 5.
    const uint64_t smallest = casetable[size_t(block.tablebase)].offset;
    for( size_t i = size_t(block.tablebase); i < casetable.size(); i++ ) {
        table.values.push_back(casetable[i].offset - smallest);
        table.labels.push_back(casetable[i].label);
    }
    table.bias += smallest;
    table.span = table.values.back();
    return table;
}

static void CENDSELECTCONSTSTMT(COMPSTMTREC *record) {
    SELECTBLOCK &block = record->select;
    LEXADVANCE();
    LEXADVANCE();
    HCLOSESCOPE(block.scope);
    // The last body must jump over the table that follows it.
    HJUMPTO(block.exitlabel);
    HPLACELABEL(block.nextlabel);
    JUMPTABLE table = finishtable(block);
    // Values that pass one by one can still lie too far apart: 0, then -8000 and 8000, have
    // offsets 8192, 192 and 16192, a span of 16000.
    if( table.span >= MAX_LABELS ) ERRPOSTTOKEN(ERR_TOO_MANY_LABELS);
    ASTAPPENDSTMT(ASTEXPANDJUMPTABLE(block.selector, table));
    casetable.resize(size_t(block.tablebase));
    // The exit stands inside the outer scope, so the ways out of the bodies and the table all meet
    // before that scope is closed.
    HPLACELABEL(block.exitlabel);
    HCLOSESCOPE(block.outerscope);
    HBLOCKPOP(record);
}

// ---- SELECT CASE

static SYMBOLREC *parseselector(SYMBOLREC *exit, bool &endsatzero) {
    const RESUMESBEHIND cases(exit);
    ASTNODEREC *expr = HREQUIREEXPR();
    ASTUDTCASTTOSTR(expr);
    // Asked of the expression itself, since selectorof may replace it by a copy of another type.
    endsatzero = RTLENDSATZERO(expr);
    if( !DTYPEISUDT(expr->type) ) return selectorof(expr);
    ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
    ASTFREETREE(expr);
    return selectorof(ASTCREATECONSTINT(0));
}

void CSELECTSTMT() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    if( !LEXACCEPTTOKEN(KW_CASE) ) {
        ERRPOSTTOKEN(ERR_EXPECTED_CASE);
        // A misspelt CASE is passed, so that the selector behind it is parsed as one and not the
        // wrong word.
        if( HISUNKNOWNNAME() && TXTISMISSPELT(TXTUPPERCOPY(LEXTOKENTEXT()), "CASE") ) LEXADVANCE();
    }
    if( LEXACCEPTTOKEN(KW_AS) ) {
        if( LEXACCEPTTOKEN(KW_CONST) ) return CSELECTCONSTSTMT();
        ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
    }
    ASTNODEREC *outerscope = HOPENSCOPE();
    bool       endsatzero;
    // The order within this declaration matters: `exit` must have its label before parseselector
    // gets it.
    SYMBOLREC *exit = SYMBNEWLABEL(), *selector = parseselector(exit, endsatzero);
    SELECTBLOCK &block = HBLOCKPUSH(KW_SELECT, 0)->select;
    block.selector   = selector;
    block.endsatzero = endsatzero;
    // The last statement so far, behind which rankof later inserts its own. It must be taken
    // before a CASE appends anything.
    block.filled     = env.place.procnode->right;
    block.nextlabel  = SYMBNEWLABEL();
    block.exitlabel  = exit;
    block.outerscope = outerscope;
}

// ---- CASE

namespace {
enum CASEKIND : unsigned char { CASE_VALUE, CASE_RANGE, CASE_RELATION };

struct CASEEXPR {
    ASTNODEREC *expr;
    uint32_t    tempscope;
};
struct CASEITEM {
    CASEKIND kind = CASE_VALUE;
    OPCODE   op = OP_EQ;
    CASEEXPR first{}, second{};
};
}

static CASEEXPR parsecaseexpr(const SYMBOLREC *selector) {
    const WANTEDPROC wanted(selector->type, selector->subtype);
    // The scope is popped right after parsing, and its number travels with the expression until
    // testvalue adopts it. Thus the tests of earlier items can be appended without ending these
    // temporaries.
    ASTPUSHTEMPSCOPE();
    const unsigned begin = lex->advances;
    ASTNODEREC *expr = CEXPRMAIN();
    if( expr ) HWARNHIDDENELEMENT(selector->type, selector->subtype, expr, begin);
    return { expr, ASTPOPTEMPSCOPE() };
}

static OPCODE TXTTOKENTORELOP(TOKENID token) {
    switch( token ) {
    case TK_EQ: return OP_EQ;
    case TK_GT: return OP_GT;
    case TK_LT: return OP_LT;
    case TK_NE: return OP_NE;
    case TK_LE: return OP_LE;
    case TK_GE: return OP_GE;
    default:
        ERRPOSTTOKEN(ERR_EXPECTED_RELATIONAL_OPERATOR);
        return OP_EQ;
    }
}

// As a comparison with the text itself would take the literal
static void cutatzero(ASTNODEREC *&text) {
    if( !text ) return;
    ASTNODEREC *narrow = ASTLITSTRSYMOF(text) ? ASTNARROWTEXT(text) : text;
    if( RTLCUTATZERO(narrow) ) text = narrow;
}

static CASEITEM parseitem(const SYMBOLREC *selector) {
    CASEITEM item;
    if( LEXACCEPTTOKEN(KW_IS) ) {
        item.kind = CASE_RELATION;
        item.op = TXTTOKENTORELOP(LEXTOKENID());
        LEXADVANCE();
    }
    item.first = parsecaseexpr(selector);
    if( !item.first.expr ) {
        ERRPOSTTOKEN(ERR_EXPECTED_EXPRESSION);
        bool iswstring = selector->stats & STAT_WSTRING;
        // A wide selector is itself a pointer, so the value in place of the missing one must be
        // given the text type explicitly.
        item.first.expr = ASTCREATEZEROVALUE(iswstring ? DTYPE(DT_WSTRING) : selector->type, selector->subtype);
    }
    if( !LEXACCEPTTOKEN(KW_TO) ) return item;

    // TO goes with a plain value only; IS > 5 TO 7 is a syntax error.
    if( item.kind == CASE_VALUE ) {
        item.second = parsecaseexpr(selector);
        if( item.second.expr ) {
            item.kind = CASE_RANGE;
            return item;
        }
        ERRPOSTTOKEN(ERR_EXPECTED_EXPRESSION);
    } else {
        ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
    }
    // After either error the first expression remains as a single test, and parsing goes on at the
    // next comma.
    item.kind = CASE_VALUE;
    HSKIPTOTOKEN(',');
    return item;
}

static ASTNODEREC *selectornode(SYMBOLREC *selector) {
    return selector->stats & STAT_WSTRING ? ASTDEREFPTRVAR(selector) : ASTCREATEVAR(selector);
}

static bool isliteral(const CASEEXPR &value) { return !value.expr || ASTLITSTRSYMOF(value.expr); }

static bool mayrunprogram(const std::vector<CASEITEM> &items) {
    return !std::ranges::all_of(items, [](const CASEITEM &item) {
        return isliteral(item.first) && isliteral(item.second);
    });
}

// Behind the selector: whatever CASE asks for it first, all find it there.
static SYMBOLREC *rankof(SELECTBLOCK &block) {
    if( !block.rank ) {
        block.rank = SYMBADDTEMPVAR(DT_INTEGER);
        ASTNODEREC *rank = RTLCALLSTRRANK(ASTCREATEVAR(block.selector));
        ASTINSERTSTMTAFTER(ASTASSIGNSYMEXPR(block.rank, rank, ASSIGN_ISINIT), block.filled);
    }
    return block.rank;
}

// Parsers ask for one character after the other. No call is needed to compare them:  if( RANK != 80 ) goto next;
static ASTNODEREC *comparison(OPCODE op, SELECTBLOCK &block, ASTNODEREC *value) {
    ASTNODEREC *selector = selectornode(block.selector);
    // The rank is computed once, behind the selector, so it serves only while the selector cannot
    // have changed since. Where the literal has no rank, the narrowed pair goes to the ordinary
    // comparison.
    if( DTYPEPLAIN(selector->type) == DT_STRING && !block.maychange && ASTLITSTRSYMOF(value) ) {
        ASTNARROWPAIR(selector, value);
        if( const auto rank = RTLRANKOF(value) )
            return ASTCREATEBOP(op, ASTCREATEVAR(rankof(block)), ASTCREATECONSTINT(*rank));
    }
    return ASTCREATEBOP(op, selector, value);
}

static bool testvalue(OPCODE op, SELECTBLOCK &block, const CASEEXPR &value, SYMBOLREC *label, bool whentrue) {
    // The temporaries are adopted just before the jump is appended, so they end with this test.
    // False means that no comparison could be built, and testitems reports it.
    ASTTEMPSCOPEADOPT(value.tempscope);
    ASTNODEREC *test = comparison(op, block, value.expr);
    ASTNODEREC *jump = test ? ASTCREATECONDJUMP(test, label, whentrue ? JUMP_IFTRUE : JUMP_IFFALSE) : nullptr;
    if( jump ) ASTAPPENDSTMT(jump);
    return jump != nullptr;
}

// The last item jumps away when it does not hold; all others jump to the body when they do.
static bool testitem(const CASEITEM &item, SELECTBLOCK &block, SYMBOLREC *body, SYMBOLREC *next, bool last) {
    // For CASE 1, 3 TO 7 the first item jumps to the body if the value equals 1. The last one
    // jumps to the next CASE if the value is not at least 3, and again if it is not at most 7;
    // otherwise control falls into the body.
    SYMBOLREC *target = last ? next : body;
    if( item.kind == CASE_RANGE )
        return testvalue(OP_GE, block, item.first, next, false)
               && testvalue(OP_LE, block, item.second, target, !last);
    return testvalue(item.op, block, item.first, target, !last);
}

static void testitems(SELECTBLOCK &block) {
    HPASSOVERMISUSE(block.selector);
    const RESUMESBEHIND nextcase(block.nextlabel);
    std::vector<CASEITEM> items;
    // Every item is parsed before a test is built, because a call in a later item already decides
    // how the first is compared.
    do items.push_back(parseitem(block.selector));
    while( HACCEPTCOMMA() );
    // A selector that is the program's own variable can be changed by what a CASE expression runs,
    // while an implicit copy cannot. The flag is not reset, so later CASEs do without the rank
    // too.
    if( !(block.selector->stats & STAT_IMPLICIT) && mayrunprogram(items) ) block.maychange = true;

    SYMBOLREC *body = SYMBNEWLABEL({}, SYMBOPT_DECLARE);
    for( size_t i = 0; i < items.size(); i++ ) {
        if( block.endsatzero ) {
            cutatzero(items[i].first.expr);
            cutatzero(items[i].second.expr);
        }
        bool last = i + 1 == items.size();
        SYMBOLREC *next = last ? block.nextlabel : SYMBNEWLABEL();
        // Read beforehand, as building the test uses up the expression.
        const DTYPE type = items[i].first.expr->type;
        if( !testitem(items[i], block, body, next, last) )
            HPOSTMISFIT(ERR_INVALID_DATA_TYPES, block.selector->type, type, true);
        if( !last ) HPLACELABEL(next);
    }
    HPLACELABEL(body);
}

void CCASESTMT() {
    COMPSTMTREC *record = HBRANCHBLOCK(KW_SELECT, ERR_CASE_WITHOUT_SELECT);
    if( !record ) return;
    SELECTBLOCK &block = record->select;
    if( block.cases == ELSE_SEEN ) {
        ERRPOSTTOKEN(ERR_EXPECTED_END_SELECT);
        // A CASE behind CASE ELSE is reported and then handled as an ordinary one; 1 still says
        // that a body came before it.
        block.cases = 1;
    }
    // The block was pushed with nothing allowed, so statements between SELECT and the first CASE
    // are refused; from here on code may follow.
    record->allowed = STMT_CODE;
    if( block.isconst ) return CCASECONSTSTMT(record);

    LEXADVANCE();
    HCLOSESCOPE(block.scope);
    if( block.cases ) {
        // The body before this one leaves the statement, and its failed tests arrive right behind
        // that jump. The tests to come then need a new label.
        HJUMPTO(block.exitlabel);
        HPLACELABEL(block.nextlabel);
        block.nextlabel = SYMBNEWLABEL();
    }
    if( LEXACCEPTTOKEN(KW_ELSE) ) {
        block.cases = ELSE_SEEN;
    } else {
        testitems(block);
        block.cases++;
    }
    HSKIPFAULTYREST();
    block.scope = HOPENSCOPE();
}

void CENDSELECTSTMT() {
    COMPSTMTREC *record = HBLOCKTOP(KW_SELECT);
    if( !record ) return HSKIPTOTOKEN(TK_EOL);
    SELECTBLOCK &block = record->select;
    if( !block.cases ) ERRPOSTTOKEN(ERR_EXPECTED_CASE);
    if( block.isconst ) return CENDSELECTCONSTSTMT(record);

    LEXADVANCE();
    LEXADVANCE();
    HCLOSESCOPE(block.scope);
    // Failed tests of the last CASE land here and the last body falls through, so it needs no jump
    // of its own. Both labels are placed even if there was no CASE.
    HPLACELABEL(block.nextlabel);
    HPLACELABEL(block.exitlabel);
    HCLOSESCOPE(block.outerscope);
    HBLOCKPOP(record);
}
