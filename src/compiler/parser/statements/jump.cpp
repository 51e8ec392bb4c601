// GOTO, GOSUB, RETURN, and errors.

#include "parser/statements/jump.h"

#include "ast/assign.h"
#include "ast/branch.h"
#include "ast/const.h"
#include "ast/conv.h"
#include "ast/proc.h"
#include "ast/scope.h"
#include "ast/unwind.h"
#include "ast/var.h"
#include "core/env.h"
#include "core/error.h"
#include "lexer/lex.h"
#include "parser/qualified-name.h"
#include "parser/recovery.h"
#include "parser/statements/assign.h"
#include "parser/statements/ident.h"
#include "runtime-calls/error.h"
#include "symbols/label.h"
#include "symbols/var.h"

static constexpr size_t MAX_ONLABELS = 64;

// ---- labels

SYMBOLREC *HFINDLABEL(unsigned options) {
    if( LEXATWORD() ) {
        SYMBOLREC *parent;
        if( SYMBOLREC *label = SYMBFINDLABEL(CNAMELOOKUP(parent), options) ) return label;
    }
    return SYMBNEWLABEL(LEXTOKENTEXT(), options | SYMBOPT_UNIQUEALIAS);
}

// Whether a RESUME follows on this path cannot be told any more.
static void leavepath() { env.place.procnode->proc.body->giveup = nullptr; }

SYMBOLREC *HLABELOPERAND() {
    leavepath();
    SYMBOLREC *label = LEXTOKENCLASS() <= TKCLASS_NUMBER ? HFINDLABEL() : nullptr;
    if( !label ) {
        HREFUSESTMT(ERR_EXPECTED_IDENTIFIER);
        return nullptr;
    }
    LEXADVANCE();
    if( !env.place.procnode->proc.body->inhandler ) label->label.isinprogram = true;
    return label;
}

// The same where nothing checks later whether the jump leaves the procedure: GOSUB comes back to a frame that
// must still be there, and so does the handler of an error.
static SYMBOLREC *ownlabeloperand() {
    SYMBOLREC *label = HLABELOPERAND();
    if( label ) label->label.isroutine = true;
    if( label && !HINMODULECODE() && !(label->attrib & ATTR_LOCAL) )
        ERRPOSTLINE(ERR_BRANCHING_TO_OTHER_FUNCTIONS, "to label: " + std::string(label->name));
    return label;
}

// A handler's text ends where another routine begins, and where the program comes without an error. In it, a RESUME
// behind the label is for those who jump there past an ON ERROR GOTO 0.
void HPASSLABEL(const SYMBOLREC *sym) {
    const SYMBLABEL &label = sym->label;
    PROCBODY  *body = env.place.procnode->proc.body;
    const bool isborder = SYMBISTEXTBORDER(sym);
    if( body->inhandler && (isborder || label.line < body->giveupline) ) {
        RTLCALLERRORGIVEUP();
        body->giveupline = 0;
    }
    if( isborder ) body->inhandler = COREISQB() && label.ishandler;
}

// ---- GOTO, GOSUB and RETURN

static void gotostmt() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    if( SYMBOLREC *label = HLABELOPERAND() ) ASTCREATESCOPEBREAK(label);
}

static void gosubstmt() {
    parser.hasgosub = true;
    if( !CORELANGHAS(LANG_GOSUB) ) return HREFUSESTMTLANG(LANG_GOSUB);
    if( !env.gosub ) return HREFUSESTMT(ERR_GOSUB_DISABLED);
    LEXADVANCE(LEXOPT_NOSUFFIX);
    if( SYMBOLREC *label = ownlabeloperand() ) ASTGOSUBCALL(env.place.proc, label);
}

// IF x THEN RETURN ELSE ...
static bool hasnooperand() {
    switch( LEXTOKENID() ) {
    case KW_ELSE: case KW_ENDIF: case KW_END: return true;
    default:                                  return HATSTMTEND();
    }
}

static void returnfromgosub() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    if( hasnooperand() ) ASTGOSUBRETURN(env.place.proc);
    else if( SYMBOLREC *label = ownlabeloperand() ) ASTGOSUBRETURN(env.place.proc, label);
}

static void returnfromproc() {
    SYMBOLREC *exit = parser.procblock ? parser.procblock->proc.exitlabel : nullptr;
    if( !exit ) {
        if( parser.hasgosub ) ERRPASSOVERSTMT();  // which has had the report
        return HREFUSESTMT(ERR_ILLEGAL_OUTSIDE_PROCEDURE_BLOCK);
    }
    LEXADVANCE(LEXOPT_NOSUFFIX);
    bool hasresult = env.place.proc->type != DT_ANY;
    if( hasresult || !hasnooperand() ) CSETFUNCRESULT(true);
    ASTCREATESCOPEBREAK(exit);
}

static void resumestmt() {
    if( !CORELANGHAS(LANG_RESUME) ) return HREFUSESTMTLANG(LANG_RESUME);
    LEXADVANCE(LEXOPT_NOSUFFIX);
    RTLCALLERRORRESUME(LEXACCEPTTOKEN(KW_NEXT, LEXOPT_NOSUFFIX));
}

void CJUMPSTATEMENT(int token) {
    leavepath();
    switch( token ) {
    case KW_GOTO:   return gotostmt();
    case KW_GOSUB:  return gosubstmt();
    case KW_RESUME: return resumestmt();
    default:        return CORELANGHAS(LANG_GOSUB) && env.gosub ? returnfromgosub() : returnfromproc();
    }
}

// ---- ON n GOTO

static std::vector<SYMBOLREC *> readlabels(bool isgoto) {
    std::vector<SYMBOLREC *> labels;
    do {
        SYMBOLREC *label = isgoto ? HLABELOPERAND() : ownlabeloperand();
        if( !label ) break;
        if( labels.size() < MAX_ONLABELS ) labels.push_back(label);
        else ERRPOSTTOKEN(ERR_TOO_MANY_LABELS);  // one report a statement
    } while( HACCEPTCOMMA() );
    return labels;
}

// Each label gets a stub that goes there as GOTO or GOSUB would: past no declaration and out of blocks whose
// objects are destroyed. A selector out of range must not open a GOSUB.
static void jumpstubs(const std::vector<SYMBOLREC *> &stubs, const std::vector<SYMBOLREC *> &labels,
                      bool isgoto, SYMBOLREC *done) {
    for( size_t i = 0; i < labels.size(); i++ ) {
        HPLACELABEL(stubs[i]);
        if( isgoto ) {
            ASTCREATESCOPEBREAK(labels[i]);
        } else {
            ASTGOSUBCALL(env.place.proc, labels[i]);
            HJUMPTO(done);
        }
    }
}

static void ongotostmt(ASTNODEREC *selector, bool isgoto, SYMBOLREC *done) {
    ASTNODEREC *number = ASTCREATECONV(DT_UINTEGER, nullptr, selector);
    if( !number ) {
        ERRPOSTTOKEN(ERR_TYPE_MISMATCH, true);
        return HSKIPSTMT();
    }
    LEXADVANCE();
    SYMBOLREC *temp = SYMBADDTEMPVAR(DT_UINTEGER);
    ASTAPPENDSTMT(ASTCREATEASSIGN(ASTCREATEVAR(temp), number, ASSIGN_ISINIT));

    std::vector<SYMBOLREC *> labels = readlabels(isgoto);
    JUMPTABLE  table{ .values = {}, .labels = {}, .elselabel = done, .bias = 1,
                      .span = labels.empty() ? 0 : labels.size() - 1 };
    for( size_t i = 0; i < labels.size(); i++ ) {
        table.values.push_back(i);
        table.labels.push_back(SYMBNEWLABEL());
    }
    ASTAPPENDSTMT(ASTEXPANDJUMPTABLE(temp, table));
    jumpstubs(table.labels, labels, isgoto, done);
    HPLACELABEL(done);
}

// ---- ON ERROR GOTO

// The last line of many an old handler: the program ends with the error, there and then if no RESUME can follow. One
// that follows a block is for the errors that do not come into it.
static void onerrorgotozero() {
    LEXADVANCE();
    PROCBODY  *body = env.place.procnode->proc.body;
    RTLCALLERRORSETHANDLER(ASTCREATECONSTINT(body->inhandler ? HANDLER_GIVES_UP : HANDLER_NONE, DT_ANYPTR));
    if( !body->inhandler ) return;
    if( env.place.blocknode->kind != NODE_PROC ) return RTLCALLERRORGIVEUP();
    body->giveup = env.place.procnode->right;
    body->giveupline = LEXLINE();
}

static void onerrorstmt() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    if( LEXTOKENCLASS() == TKCLASS_NUMBER && LEXTOKENTEXT() == "0" ) return onerrorgotozero();
    SYMBOLREC *label = ownlabeloperand();
    if( !label ) return;
    label->label.ishandler = true;
    RTLCALLERRORSETHANDLER(ASTCREATEADDROF(ASTCREATEVAR(ASTHANDLERENTRY(label))));
}

void CONSTATEMENT() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    if( LEXACCEPTTOKEN(KW_LOCAL, LEXOPT_NOSUFFIX) && HINMODULECODE() ) {
        ERRPOSTTOKEN(ERR_SYNTAX_ERROR, true);
        return HSKIPSTMT();
    }
    bool iserror = LEXACCEPTTOKEN(KW_ERROR);
    SYMBOLREC *done = iserror ? nullptr : SYMBNEWLABEL();
    const RESUMESBEHIND jumps(done);
    ASTNODEREC *selector = iserror ? nullptr : HREQUIREEXPR(DT_INTEGER);

    bool isgoto = LEXTOKENID() == KW_GOTO;
    if( !isgoto ) {
        if( LEXTOKENID() != KW_GOSUB || iserror ) return HREFUSESTMT(ERR_SYNTAX_ERROR);
        if( !CORELANGHAS(LANG_GOSUB) ) return HREFUSESTMTLANG(LANG_GOSUB);
        if( !env.gosub ) return HREFUSESTMT(ERR_SYNTAX_ERROR);
    }
    return iserror ? onerrorstmt() : ongotostmt(selector, isgoto, done);
}

// ---- ERROR and ERR

void CERRORSTATEMENT() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    ASTNODEREC *number = HREQUIREEXPR(DT_INTEGER);
    RTLCALLERRORTHROWEX(number, LEXLINE(), env.file.path);
}

void CERRASSIGNSTATEMENT() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    if( !HSKIPASSIGNMARK() ) ERRPOSTTOKEN(ERR_EXPECTED_EQUAL);
    RTLCALLERRORSETNUM(HREQUIREEXPR(DT_INTEGER));
}

ASTNODEREC *CERRFUNCTION() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    if( LEXACCEPTTOKEN('(') ) HEXPECTRPAREN();
    return RTLCALLERRORGETNUM();
}
