// OPTION: the settings that a source gives itself.

#include "parser/declarations/option.h"

#include "core/env.h"
#include "core/error.h"
#include "core/text.h"
#include "lexer/lex.h"
#include "parser/declarations/type.h"
#include "parser/expressions/atom.h"
#include "parser/recovery.h"
#include "parser/statements/block.h"
#include "symbols/lookup.h"

// Reads one OPTION statement and stores its choice in env, where later parsing finds it, such as
// the passing mode for parameters. COPTIONSTMT switches on the settings that are keywords and
// leaves the rest to wordoption, which compares text. No code here puts a setting back. NOKEYWORD
// works differently: it takes names out of the symbol table instead of setting a field.
static void setgosub(bool on) {
    if( CORELANGHAS(LANG_GOSUB) ) env.gosub = on;
    else ERRPOSTLANGONLY(LANG_GOSUB);
    LEXADVANCE();
}

static void optionbase() {
    if( LEXTOKENCLASS() != TKCLASS_NUMBER ) {
        ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
        return HSKIPSTMT();
    }
    env.arraybase = HCONSTINTOF(CNUMBERTOKEN(), DT_INTEGER);
}

// A name of the runtime library, or a define, that the program may use itself from now on
static ERRMSGNUM removalerror(const SYMBOLREC *sym) {
    // A procedure gets past this line only with STAT_RTL, so the program's own procedures are
    // refused as if the name were unknown. Defines pass.
    if( !sym || (sym->kind == SYMB_PROC && !(sym->stats & STAT_RTL)) ) return ERR_EXPECTED_IDENTIFIER;
    if( SYMBNAMESPACEOF(sym) != &symb.globalns ) return ERR_SYMBOLS_INSIDE_NAMESPACES_CANNOT_BE_REMOVED;
    return sym->stats & STAT_CANTUNDEF ? ERR_SYMBOL_CANNOT_BE_UNDEFINED : ERR_NONE;
}

static void nokeyworditem() {
    SYMBCHAIN *chain = nullptr;
    SYMBOLREC *sym = nullptr;
    ERRMSGNUM  error = ERR_NONE;
    switch( LEXTOKENCLASS(LEXOPT_NODEFINE) ) {
    case TKCLASS_IDENTIFIER:
        chain = LEXTOKENCHAIN();
        sym = SYMBFINDBYCLASS(chain, SYMB_PROC);
        if( !sym ) sym = SYMBFINDBYCLASS(chain, SYMB_DEFINE);
        error = removalerror(sym);
        break;
    case TKCLASS_KEYWORD: case TKCLASS_BUILTIN:
        chain = LEXTOKENCHAIN();
        if( chain ) sym = chain->sym;
        else error = ERR_EXPECTED_IDENTIFIER;
        break;
    default:
        ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
        // Stopping at the comma lets the loop in optionnokeyword go on: in "NOKEYWORD 1, foo" the
        // number is reported and foo is still handled.
        return HSKIPTOTOKEN(',');
    }
    if( error == ERR_NONE ) SYMBDELFROMHASH(sym);
    else ERRPOSTTOKEN(error);
    LEXADVANCE();
}

static void optionnokeyword() {
    do nokeyworditem();
    while( LEXACCEPTTOKEN(',', LEXOPT_NODEFINE) );
}

// LEXACCEPTWORD takes the word that it matches, but the test for NOGOSUB only looks at it, because
// setgosub advances by itself.
static void wordoption() {
    if( LEXACCEPTWORD("EXPLICIT") ) env.explicitvars = true;
    else if( LEXACCEPTWORD("PRIVATE") ) env.publicprocs = false;
    else if( LEXACCEPTWORD("ESCAPE") ) env.escapes = true;
    else if( LEXACCEPTWORD("BASE") ) optionbase();
    else if( LEXACCEPTWORD("NOKEYWORD", LEXOPT_NODEFINE | LEXOPT_NOSUFFIX) ) optionnokeyword();
    else if( TXTUPPERCOPY(LEXTOKENTEXT()) == "NOGOSUB" ) setgosub(false);
    else ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
}

void COPTIONSTMT() {
    if( !CORELANGHAS(LANG_OPTION) ) {
        ERRPOSTLANGONLY(LANG_OPTION);
        return HSKIPSTMT();
    }
    if( HREFUSEPLACE(STMT_DECL) ) return;
    LEXADVANCE(LEXOPT_NOSUFFIX);
    switch( LEXTOKENID() ) {
    case KW_STATIC:  env.dynamicarrays = false; break;
    case KW_DYNAMIC: env.dynamicarrays = true; break;
    case KW_BYVAL:   env.passing = PASSING_BYVAL; break;
    // Returns at once, since setgosub has already advanced: the LEXADVANCE below would swallow the
    // token after GOSUB.
    case KW_GOSUB:   return setgosub(true);
    default:         return wordoption();
    }
    LEXADVANCE();
}
