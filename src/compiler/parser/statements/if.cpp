// IF: a chain of conditions that each jump to the next one when they are false.
//
// Each branch has a scope of its own, which is closed before the label behind it is placed: closing
// appends destructors, and who jumps to the label has nothing to destroy.

#include "parser/statements/if.h"

#include "ast/scope.h"
#include "ast/unwind.h"
#include "core/env.h"
#include "core/error.h"
#include "core/text.h"
#include "lexer/lex.h"
#include "parser/recovery.h"
#include "parser/statements/assign.h"
#include "parser/statements/block.h"
#include "parser/statements/jump.h"
#include "symbols/label.h"

// One that fails is not true.
static ASTNODEREC *readcondition(SYMBOLREC *iffalse) {
    const RESUMESBEHIND branch(iffalse);
    parser.incondition = true;
    ASTNODEREC *condition = HREQUIREEXPR();
    parser.incondition = false;
    return condition;
}

// "if a && b then", "if a b then": no statement begins here, THEN is still to come.
static bool conditiongoeson() {
    const bool atstatement = ERRISFOLLOWUP() ? LEXTOKENCLASS() == TKCLASS_KEYWORD : LEXATWORD();
    return !atstatement || LEXRESTOFLINE().find(" THEN") != std::string::npos;
}

// "if a the", "if a them 40"
static bool ismisspeltthen() {
    return HISUNKNOWNNAME() && (HENDSLINE(LEXAHEADID()) || TXTISMISSPELT(TXTUPPERCOPY(LEXTOKENTEXT()), "THEN"));
}

// "if a = "x then print b": the text without its second quote has taken THEN and the statement.
static bool istakenbytext() {
    std::string marker;
    return LEXTOKENID() == TK_EOL && TXTUPPERCOPY(LEXLINEWITHCARET(marker, true)).find(" THEN ") != std::string::npos;
}

// "if a {", "if a:"
static std::string blocknote() {
    const std::string rest = LEXRESTOFLINE();
    const bool isblock = rest == ":" || (rest.starts_with('{') && rest.find("THEN") == rest.npos);
    return isblock ? "THEN begins the block, END IF ends it" : "";
}

// False: a one-line IF, of which nothing is left.
static bool expectthen() {
    if( LEXACCEPTTOKEN(KW_THEN) ) return true;
    const bool goeson = conditiongoeson();
    const ERRNOTE note(blocknote);
    ERRPOSTTOKEN(ERR_EXPECTED_THEN);
    if( istakenbytext() ) return false;
    if( goeson ) HSKIPTOTOKEN(KW_THEN, true);
    else if( ismisspeltthen() ) LEXADVANCE();
    return true;
}

// ---- one line

// THEN 100
static void gotoline() {
    SYMBOLREC *label = HLABELOPERAND();
    if( label ) ASTCREATESCOPEBREAK(label);
}

static void branchstmts() {
    if( LEXTOKENCLASS() == TKCLASS_NUMBER ) gotoline();
    else CSTMTSEQUENCE();
}

// Blocks that the line left open end with it, innermost first.
static void dropopenblocks(COMPSTMTREC *ifblock) {
    if( LISTSTACKTOP(parser.blocks) == ifblock ) return;
    HBLOCKUNCLOSED();
    HBLOCKCLOSEINNER(ifblock);
}

static void singleline(COMPSTMTREC *record) {
    IFBLOCK &block = record->ifblock;
    branchstmts();
    dropopenblocks(record);
    SYMBOLREC *last = block.nextlabel;
    if( LEXTOKENID() == KW_ELSE ) {
        LEXADVANCE();
        HCLOSESCOPE(block.scope);
        HJUMPTO(block.endlabel);
        HPLACELABEL(block.nextlabel);
        last = block.endlabel;
        if( LEXTOKENCLASS() != TKCLASS_NUMBER ) block.scope = HOPENSCOPE();
        branchstmts();
        dropopenblocks(record);
    }
    HCLOSESCOPE(block.scope);
    HPLACELABEL(last);

    if( LEXTOKENID() == KW_END && LEXAHEADID() == KW_IF ) {
        LEXADVANCE();
        LEXADVANCE();
    } else {
        LEXACCEPTTOKEN(KW_ENDIF);
    }
    HBLOCKPOP(record);
}

// ---- statements

// "then {", "then;", "then // why" or "then # why": what follows is no statement of a one-line IF.
static void refusestray() {
    const int  token = LEXTOKENID();
    const bool isremark = token == '/' || (token == '#' && LEXAHEADTOKEN(1).afterblank);
    if( token == '{' || token == ';' || isremark ) HREFUSESTMT(ERR_EXPECTED_END_OF_LINE);
}

bool HBEGINSIFBLOCK(int token) {
    switch( token ) {
    case TK_EOF: case TK_EOL: case TK_COMMENT: return true;
    case TK_STMTSEP: case KW_REM:              return !COREISQB();
    default:                                   return false;
    }
}

void CIFSTMT() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    SYMBOLREC *endlabel = SYMBNEWLABEL(), *nextlabel = SYMBNEWLABEL();
    HJUMPIF(readcondition(nextlabel), false, nextlabel);

    COMPSTMTREC *record = HBLOCKPUSH(KW_IF, STMT_CODE);
    IFBLOCK &block = record->ifblock;
    block.nextlabel = nextlabel;
    block.endlabel = endlabel;
    if( LEXTOKENID() == KW_GOTO ) {
        block.issingleline = true;
        return singleline(record);
    }
    const bool hasthen = LEXTOKENID() == KW_THEN;
    const bool hasbranch = expectthen();
    refusestray();
    block.issingleline = !hasbranch || !HBEGINSIFBLOCK(LEXTOKENID());
    block.scope = HOPENSCOPE();
    if( !block.issingleline ) return;
    parser.onelineif = hasthen ? ONELINEIF{ record->firstline, record->indent, record->file } : ONELINEIF{};
    singleline(record);
}

static void elseif(IFBLOCK &block) {
    LEXADVANCE();
    HJUMPTO(block.endlabel);
    if( block.nextlabel ) HPLACELABEL(block.nextlabel);
    block.nextlabel = SYMBNEWLABEL();
    ASTNODEREC *condition = readcondition(block.nextlabel);
    expectthen();
    HJUMPIF(condition, false, block.nextlabel);
}

// "else if n = 2 then", with its statements in lines of their own
static void warnofelseif() {
    const bool isblock = LEXRESTOFLINE().ends_with(" THEN");
    ERRWARNHERE(WARN_IF_AFTER_MULTI_LINE_ELSE, {}, ERRFORM_BLANK,
                isblock ? " (ELSEIF is one word, ELSE IF takes an END IF of its own)" : "");
}

static void lastbranch(IFBLOCK &block) {
    block.elsecount++;
    LEXADVANCE();
    if( LEXTOKENID() == KW_IF ) warnofelseif();
    HJUMPTO(block.endlabel);
    if( block.nextlabel ) HPLACELABEL(block.nextlabel);
    block.nextlabel = nullptr;
}

void CELSESTMT() {
    bool iselseif = LEXTOKENID() == KW_ELSEIF;
    COMPSTMTREC *record = HBRANCHBLOCK(KW_IF, iselseif ? ERR_ELSEIF_WITHOUT_IF : ERR_ELSE_WITHOUT_IF);
    if( !record ) return;
    IFBLOCK &block = record->ifblock;
    if( block.issingleline ) return;
    if( block.elsecount ) ERRPOSTTOKEN(ERR_EXPECTED_END_IF);
    HCLOSESCOPE(block.scope);
    if( iselseif ) elseif(block);
    else lastbranch(block);
    block.scope = HOPENSCOPE();
    CSTMTSEQUENCE();
}

void CENDIFSTMT() {
    COMPSTMTREC *record = HBLOCKTOP(KW_IF);
    if( !record ) return HSKIPTOTOKEN(TK_EOL);
    IFBLOCK &block = record->ifblock;
    if( block.issingleline ) return;

    LEXACCEPTTOKEN(KW_END);
    LEXADVANCE();
    HCLOSESCOPE(block.scope);
    if( block.nextlabel ) HPLACELABEL(block.nextlabel);
    HPLACELABEL(block.endlabel);
    HBLOCKPOP(record);
}
