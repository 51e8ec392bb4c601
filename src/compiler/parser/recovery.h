// Recovery from mistakes: recovery.cpp opens with the rules.

#pragma once

#include "parser/parser.h"

void HRECOVERYRESET();

// ---- around each statement

// A statement whose first word is unknown may be the header of a block or a type: "struct Point".
struct FIRSTWORD {
    bool        isunknown;  // no name and no keyword, or CLASS
    std::string losttype;   // Point
};
FIRSTWORD HCHECKFIRSTWORD();  // a misspelt keyword is reported, and read as the one that was meant
// Passes what a fault leaves of the statement, and notes what else may come from it.
void      HENDSTMT(const FIRSTWORD &first);

// A body whose end is missing has met the statement behind it: the line loop takes that.
void HLEAVESTMT();
bool HTAKELEFTSTMT();

// ---- the statement's rest

// To the token, or to the end of the statement.
void HSKIPTOTOKEN(int id, bool consume = false, unsigned lexopts = 0, bool stopatcomma = false);
inline void HSKIPSTMT() { HSKIPTOTOKEN(TK_NONE); }
// The block whose keyword is the current token; `isinside`: it has been passed already.
void HSKIPTOMATCHINGEND(TOKENID block, bool isinside = false);
// What a reported fault leaves of its statement, or of a block's header; the line's other statements still count.
void HSKIPFAULTYREST();
// Blocks nest too deep: a procedure has one report for that, since what else they hold is as deep.
void HPOSTTOODEEP();
// An error takes the rest of the statement with it.
void HREFUSESTMT(ERRMSGNUM error);
void HREFUSESTMTLANG(unsigned langbits);  // only these dialects have it

// ---- names

// What the use of a symbol upsets is no news when its declaration had an error.
inline bool HISMISDECLARED(const SYMBOLREC *sym) {
    return sym->stats & STAT_MISDECLARED || ERRHADERROR(sym->declstmt);
}
inline void HPASSOVERMISUSE(const SYMBOLREC *sym) {
    if( HISMISDECLARED(sym) ) ERRPASSOVERSTMT();
}
bool HISUNKNOWNNAME();  // the current token
bool HISPROCBELOW(std::string_view name);  // the text ahead has a SUB or FUNCTION of this name
// The file has a procedure or macro of this name, maybe in a NAMESPACE or behind an #IF, or the main program a variable.
bool HISDECLAREDINFILE(std::string_view name);
// The current token is refused as a new name: the program goes on as if the word were its own.
void HMISDECLAREDWORD();

// ---- misspelt keywords

// An unknown name that looks like a keyword which may stand here is reported, and read as that.
bool HREADMISSPELTWORD();     // "fucntion": the beginning of a statement; false: it looks like none
void HREADMISSPELTMEMBER();   // "delcare": ... in a TYPE
void HREADMISSPELTENDWORD();  // "end sleect": behind END, outside of a TYPE
void HREADMISSPELTPASSING(bool isresult = false);  // "byerf"
bool HREADMISSPELTTYPE();     // "srting", which is reported already; false: an unknown type, which is reported once
bool HREADMISSPELTEND(TOKENID keyword);  // END "tpye": the same

// ---- ends that may still come

bool   HISLATEEND(TOKENID keyword);  // of a block that was closed early, which is settled now
void   HCLOSEDTOOEARLY(TOKENID keyword);
void   HTYPELEFTOPEN(SYMBOLREC *udt);
bool   HISINOPENTYPE(std::string_view name);  // a field, whose method has its body in the type
void   HPASSLOSTBRANCH(TOKENID keyword);  // ELSE or CASE without their block: the others and the end have no report
size_t HCLOSEDEARLY();               // how many there are
void   HFORGETCLOSED(size_t count);  // all but the first ones
bool   HISENDOFLOSTHEADER();         // as far left as a faulty statement that may have been one, "fro i = 1 to 3"

// ---- blocks whose end is missing

// The current line stands no deeper than the block's header: the block's end may be missing.
bool HSTANDSOUTSIDE(const COMPSTMTREC &block);
bool HISAROUND(TOKENID keyword);  // HBLOCKRECOVER would find it
bool HISOPEN(TOKENID keyword);    // there is one, whatever stands open inside it
// The text ahead has the end of such a block before the next procedure, or for KW_TYPE the next type, begins.
bool HISENDED(TOKENID block);
// After a report that an end is missing: closes what stands open inside the innermost block of that
// kind, or (without a kind) all blocks of code in the procedure or module. False: this cannot be it.
bool HBLOCKRECOVER(TOKENID keyword = TK_NONE);
void HCLOSELOOP(TOKENID keyword);  // that of a loop has a wrong end
bool HREFUSELONEUNTIL();           // where LOOP UNTIL would close DO; false: it would not
bool HREFUSELONEELSE();            // where CASE ELSE was meant; false: it was not
bool HCLOSEDECLBLOCK();            // in front of code
bool HCLOSEBEFOREPROC(bool isend = false);  // in front of a procedure's header, or of a word that was meant as its end
bool HCLOSEBEFOREMODULECODE();     // in front of a statement that may not stand here, or behind a faulty one
// The same for a TYPE or UNION that has methods, which has been read; the report names its first line.
bool HCLOSEBEFORETYPE(bool isunion, int line);
