// DATA, READ and RESTORE.

#include "parser/statements/data.h"

#include "ast/const.h"
#include "ast/data.h"
#include "ast/init.h"
#include "ast/tree.h"
#include "ast/unwind.h"
#include "core/env.h"
#include "core/error.h"
#include "core/text.h"
#include "lexer/lex.h"
#include "parser/declarations/var.h"
#include "parser/expressions/variable.h"
#include "parser/recovery.h"
#include "parser/statements/block.h"
#include "parser/statements/jump.h"
#include "runtime-calls/error.h"
#include "symbols/label.h"

// ---- RESTORE and READ

static void restorestmt() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    // Stays null for a RESTORE without an operand, and null is what the runtime call then gets.
    SYMBOLREC *label = nullptr;
    if( LEXATNAME() || LEXTOKENCLASS() == TKCLASS_NUMBER ) {
        label = HFINDLABEL(SYMBOPT_GLOBAL);  // DATA stands outside procedures
        // A null after an operand was given is a failed lookup. It has to stop here, or the
        // statement would pass for a plain RESTORE.
        if( !label ) return HREFUSESTMT(ERR_DUPLICATED_DEFINITION);
        LEXADVANCE();
    }
    RTLCALLDATARESTORE(label);
}

// Appends one runtime read for each target, in the order of the list.
static void readstmt() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    // Parsing a target may fill this in through the guard below, so it is tested only behind the
    // last item, where the label belongs.
    SYMBOLREC *behind = nullptr;
    const RESUMESBEHIND items(behind);
    do {
        ASTNODEREC *target = CVARORDEREF();
        if( !target ) {
            ERRPOSTTOKEN(ERR_EXPECTED_IDENTIFIER);
            // Passing over just this item lets the targets behind the next comma still be checked.
            HSKIPTOTOKEN(',');
        } else if( !RTLCALLDATAREAD(target) ) {
            return HREFUSESTMT(ERR_INVALID_DATA_TYPES);
        }
    } while( HACCEPTCOMMA() );
    if( behind ) HPLACELABEL(behind);
}

// ---- DATA

static bool datamaystandhere() {
    // In the qb dialect module code is enough, whatever block is open. Elsewhere both the block
    // and the level must permit DATA.
    if( !COREISQB() && !HCHECKSTMTALLOWED(STMT_DATA) ) return false;
    return (COREISQB() && HINMODULECODE()) || HMODULELEVELONLY();
}

// The table stands outside all procedures, as what its items point to must.
static ERRMSGNUM itemerror(const ASTNODEREC *expr) {
    // Three kinds pass: constants, addresses and string literals. An address must also not lead to
    // a local variable, which has no fixed place.
    const bool isstatic = expr->kind == NODE_CONST || expr->kind == NODE_OFFSET || ASTLITSTRSYMOF(expr);
    if( !isstatic ) return ERR_EXPECTED_CONSTANT;
    return expr->kind == NODE_OFFSET && ASTTREEREFSLOCALVAR(expr, 0) ? ERR_LOCAL_SYMBOLS_CANNOT_BE_REFERENCED
                                                                     : ERR_NONE;
}

static void exprdata(ASTNODEREC *list) {
    const ERRNOTE note([] { return std::string(HISUNKNOWNNAME() ? "a text in DATA stands in quotes" : ""); });
    LEXADVANCE(LEXOPT_NOSUFFIX);
    do {
        ASTNODEREC *expr = HREQUIREEXPR();
        if( const ERRMSGNUM error = itemerror(expr) ) {
            ERRPOSTTOKEN(error);
            // A refused item never enters the list, so it is freed here. The loop goes on, and
            // each bad item gets its own error.
            ASTFREETREE(expr);
        } else {
            ASTADDDATAITEM(list, expr);
        }
    } while( HACCEPTCOMMA() );
}

// The older form: items are texts as they stand. Quotes keep commas, colons, apostrophes and outer blanks.
static void rawdata(ASTNODEREC *list) {
    do {
        // The first round passes DATA itself, later ones the comma. The option must be set as each
        // item is read, so the loop tests the comma without advancing past it.
        LEXADVANCE(LEXOPT_DATAITEM);
        const bool isquoted = LEXTOKEN().isquoted;
        const std::string item = LEXTAKETEXT();
        // "a,b" with its quotes has 5 characters: substr(1, 3) leaves a,b.
        ASTADDDATAITEM(list, ASTCREATESTRLIT(isquoted ? item.substr(1, item.size() - 2) : item));
    } while( LEXTOKENID() == ',' );
}

static void datastmt() {
    if( !datamaystandhere() ) return HSKIPSTMT();
    ASTNODEREC *list = ASTOPENDATALIST();
    if( COREISQB() ) rawdata(list);
    else exprdata(list);
    // Closing still needs the node, so it is freed only afterwards.
    ASTCLOSEDATALIST(list);
    ASTFREENODE(list);
}

// The keyword is still the current token, and each handler advances past it. Any token but RESTORE
// and READ is taken for DATA.
void CDATASTATEMENT(int token) {
    switch( token ) {
    case KW_RESTORE: return restorestmt();
    case KW_READ:    return readstmt();
    default:         return datastmt();
    }
}
