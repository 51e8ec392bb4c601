// PUT and GET of files: values and arrays as they lie in memory.

#include "parser/built-ins/file-record.h"

#include "ast/const.h"
#include "ast/conv.h"
#include "ast/tree.h"
#include "core/env.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "parser/built-ins/builtin.h"
#include "parser/expressions/expr.h"
#include "parser/expressions/variable.h"
#include "parser/recovery.h"
#include "runtime-calls/file.h"

namespace {
// The parts of one PUT or GET, filled in the order of the source: the place, the record, then the
// count. `isarray` must be settled before setcount, which refuses a count for whole arrays.
struct RECORDSTMT {
    bool        isfunction;
    ASTNODEREC *file = nullptr, *position = nullptr;
    ASTNODEREC *record = nullptr, *count = nullptr, *bytesread = nullptr;
    bool        isarray = false;

    void readplace() {
        LEXACCEPTTOKEN('#');
        file = HFILENUMBER();
        HEXPECTCOMMA();
        // The position may be left out, as in PUT #1, , x; it stays null then. Both commas are
        // required all the same.
        position = CEXPRMAIN();
        HEXPECTCOMMA();
    }

    // In a function the skip stops at ")", which CFILEFUNCTION still expects. The result is a zero
    // and not null, so CFILESTATEMENT returns true and CBUILTINSTMT adds no second error.
    ASTNODEREC *refuse(ERRMSGNUM error, bool before = true) {
        ERRPOSTTOKEN(error, before);
        HSKIPTOTOKEN(isfunction ? int(')') : int(TK_NONE));
        ASTFREETREE(record);
        return ASTCREATECONSTINT(0);
    }

    // False: an array of texts, which are no more than pointers in memory.
    bool readwholearray() {
        // Only a bare "()" behind an array's name means the whole array. An element like a(3) has
        // its parentheses read by now and passes as a single value.
        if( LEXTOKENID() != '(' || LEXAHEADID() != ')' || !record->sym || !SYMBISARRAY(record->sym) ) return true;
        if( DTYPEPLAIN(record->type) == DT_STRING ) return false;
        LEXADVANCE();
        LEXADVANCE();
        isarray = true;
        return true;
    }

    bool istext() const { return DTYPEPLAIN(record->type) == DT_STRING || DTYPEPLAIN(record->type) == DT_FIXSTR; }

    void setcount(ASTNODEREC *expr) {
        // A count left out is no fault: `count` stays null.
        if( !expr ) return;
        // Only single values that are no text may have a count. The refused one is freed and
        // `count` stays null, so the call is still built.
        if( isarray || istext() ) {
            ERRPOSTTOKEN(ERR_ELEMENTS_MUST_BE_EMPTY);
            return ASTFREETREE(expr);
        }
        if( DTYPEISPTR(expr->type) ) ERRWARNHERE(WARN_PASSING_POINTER_TO_SCALAR);
        count = ASTCREATECONV(DT_INTEGER, nullptr, expr);
        if( !count ) ERRPOSTTOKEN(ERR_SYNTAX_ERROR, true);
    }

    // The variable must be an integer as wide as a pointer: 8 bytes for a 64-bit target, where one
    // of 4 bytes is refused.
    void readbytesread() {
        bytesread = CVARORDEREF();
        if( !bytesread ) return ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
        const DTYPEROW &row = DTYPEROWOF(bytesread->type);
        if( DTYPEISPTR(bytesread->type) || row.cls != DTCLASS_INTEGER || row.size != env.pointersize )
            ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
        if( ASTISREADONLYEXPR(bytesread) ) ERRPOSTTOKEN(ERR_CANNOT_MODIFY_A_CONSTANT, true);
    }
};
}

ASTNODEREC *CFILEPUTSTATEMENT(bool isfunction) {
    RECORDSTMT stmt{ isfunction };
    stmt.readplace();
    stmt.record = HREQUIREEXPR();
    // A constant or an address is refused, although it is a valid expression.
    if( stmt.record->kind == NODE_CONST || stmt.record->kind == NODE_OFFSET )
        return stmt.refuse(ERR_EXPECTED_IDENTIFIER);
    if( !stmt.readwholearray() ) return stmt.refuse(ERR_INVALID_DATA_TYPES);
    if( HACCEPTCOMMA() ) stmt.setcount(HREQUIREEXPR(DT_INTEGER));
    if( stmt.isarray ) return RTLCALLFILEPUTARRAY(stmt.file, stmt.position, stmt.record, isfunction);
    return RTLCALLFILEPUT(stmt.file, stmt.position, stmt.record, stmt.count, isfunction);
}

ASTNODEREC *CFILEGETSTATEMENT(bool isfunction) {
    RECORDSTMT stmt{ isfunction };
    stmt.readplace();
    // Unlike PUT, which takes an expression, GET needs something it can write to.
    stmt.record = CVARORDEREF();
    if( !stmt.record ) return stmt.refuse(ERR_EXPECTED_IDENTIFIER, false);
    if( !stmt.readwholearray() ) return stmt.refuse(ERR_INVALID_DATA_TYPES);
    if( ASTISREADONLYEXPR(stmt.record) ) ERRPOSTTOKEN(ERR_CANNOT_MODIFY_A_CONSTANT, true);
    if( HACCEPTCOMMA() ) {
        // The count may be empty when the bytes read are wanted: in GET #1, , x, , n it is null,
        // and n is read behind the next comma.
        stmt.setcount(CEXPRMAIN());
        if( HACCEPTCOMMA() ) stmt.readbytesread();
    }
    if( stmt.isarray ) return RTLCALLFILEGETARRAY(stmt.file, stmt.position, stmt.record, stmt.bytesread, isfunction);
    return RTLCALLFILEGET(stmt.file, stmt.position, stmt.record, stmt.count, stmt.bytesread, isfunction);
}
