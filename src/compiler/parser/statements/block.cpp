// The stack of open blocks: who is open, what may stand inside, and the ways out of it.

#include "parser/statements/block.h"

#include "ast/scope.h"
#include "core/env.h"
#include "lexer/lex.h"
#include "parser/declarations/proc.h"
#include "parser/expressions/expr.h"
#include "parser/recovery.h"
#include "parser/statements/if.h"
#include "parser/statements/loop.h"
#include "parser/statements/scope.h"
#include "parser/statements/select.h"
#include "runtime-calls/system.h"
#include "symbols/keyword.h"
#include "symbols/proc.h"

#include <cstring>

// ---- the stack

void HBLOCKSTACKRESET() {
    // These are the heads for the six kinds in chainof(); a kind added there needs its head
    // cleared here, too.
    parser.forblock = parser.doblock = parser.whileblock = nullptr;
    parser.selectblock = parser.procblock = parser.withblock = nullptr;
}

namespace {
// Blocks of these six kinds form chains, so that EXIT and "." find the innermost one.
struct BLOCKCHAIN {
    // The parser's pointer to the innermost block of the kind.
    COMPSTMTREC **head;
    // The link inside a block to the next one of its kind further out.
    COMPSTMTREC **outer;
};
}

// Gives addresses, so that a push or a pop can write through them and a search can read. The outer
// link lies in the part of the block that belongs to its kind, so it has a meaning only if
// `keyword` is the block's own. Other kinds get nulls, which is why callers test `head`.
static BLOCKCHAIN chainof(TOKENID keyword, COMPSTMTREC &block) {
    switch( keyword ) {
    case KW_FOR:      return { &parser.forblock, &block.forblock.outer };
    case KW_DO:       return { &parser.doblock, &block.doblock.outer };
    case KW_WHILE:    return { &parser.whileblock, &block.whileblock.outer };
    case KW_SELECT:   return { &parser.selectblock, &block.select.outer };
    case KW_FUNCTION: return { &parser.procblock, &block.proc.outer };
    case KW_WITH:     return { &parser.withblock, &block.with.outer };
    default:          return { nullptr, nullptr };
    }
}

COMPSTMTREC *HBLOCKPUSH(TOKENID keyword, unsigned allowed) {
    COMPSTMTREC *block = LISTSTACKPUSH(parser.blocks);
    // What is not set below starts as zero, and others count on it: checkexitproc() takes a null
    // exit label for a procedure that cannot be left by EXIT.
    memset(static_cast<void *>(block), 0, sizeof *block);
    block->keyword = keyword;
    block->allowed = allowed;
    block->line = LEXLINE();
    // Notes name this line, where the statement began; the lexer may have moved on by now.
    block->firstline = parser.stmtline;
    block->indent = LEXINDENT();
    // Only the pointer is kept, and opennote() compares pointers, not the text of the names.
    block->file = env.file.key.data();
    block->isguess = parser.isguess;
    // The old head becomes the new block's outer link. With two nested FORs, parser.forblock is
    // the inner one and its link leads to the outer one.
    if( BLOCKCHAIN chain = chainof(keyword, *block); chain.head ) {
        *chain.outer = *chain.head;
        *chain.head = block;
    }
    return block;
}

bool HISINNERMOST(TOKENID keyword) {
    const COMPSTMTREC *top = LISTSTACKTOP(parser.blocks);
    return top && top->keyword == keyword;
}

// The block must be the top of the stack, since the pop removes the top whatever was passed. The
// chain is set back first, because its link lies in the entry that goes away.
void HBLOCKPOP(COMPSTMTREC *block) {
    if( BLOCKCHAIN chain = chainof(block->keyword, *block); chain.head ) *chain.head = *chain.outer;
    LISTSTACKPOP(parser.blocks);
}

// ---- closing what stands inside

static ASTNODEREC *innerscope(const COMPSTMTREC &block) {
    switch( block.keyword ) {
    case KW_IF:     return block.ifblock.scope;
    case KW_DO:     return block.doblock.scope;
    case KW_WHILE:  return block.whileblock.scope;
    case KW_FOR:    return block.forblock.scope;
    // Without a scope for its body, a SELECT is closed down to the outer one.
    case KW_SELECT: return block.select.scope ? block.select.scope : block.select.outerscope;
    case KW_WITH:   return block.with.scope;
    case KW_SCOPE:  return block.scope.scope;
    default:        return nullptr;  // the procedure's own
    }
}

// Closes the syntax tree's scopes first, then pops the entries above `block`, which itself stays
// open. With null every open scope and every entry goes.
void HBLOCKCLOSEINNER(COMPSTMTREC *block) {
    const ASTNODEREC *scope = block ? innerscope(*block) : nullptr;
    ASTNODEREC *const &open = env.place.blocknode;  // another one after each close
    while( open != scope && open->kind == NODE_SCOPEBEGIN ) ASTCLOSESCOPE(open);
    while( COMPSTMTREC *top = LISTSTACKTOP(parser.blocks) ) {
        if( top == block ) return;
        // A SCOPE saved these flags when it opened, and here it is dropped without its END SCOPE.
        // Going from the inside out, the outermost dropped one has the last word.
        if( top->keyword == KW_SCOPE ) parser.exprflags = top->scope.oldflags;
        HBLOCKPOP(top);
    }
}

// ---- what is missing

namespace {
struct BLOCKERRORS {
    TOKENID   keyword;
    ERRMSGNUM unclosed;  // the end is missing
    ERRMSGNUM unopened;  // there is only an end
};
}
static constexpr BLOCKERRORS blockerrors[] = {
    { KW_IF,        ERR_EXPECTED_END_IF,        ERR_END_IF_WITHOUT_IF },
    { KW_SELECT,    ERR_EXPECTED_END_SELECT,    ERR_END_SELECT_WITHOUT_SELECT },
    { KW_WHILE,     ERR_EXPECTED_WEND,          ERR_WEND_WITHOUT_WHILE },
    { KW_DO,        ERR_EXPECTED_LOOP,          ERR_LOOP_WITHOUT_DO },
    { KW_WITH,      ERR_EXPECTED_END_WITH,      ERR_END_WITH_WITHOUT_WITH },
    { KW_FOR,       ERR_EXPECTED_NEXT,          ERR_NEXT_WITHOUT_FOR },
    { KW_SCOPE,     ERR_EXPECTED_END_SCOPE,     ERR_END_SCOPE_WITHOUT_SCOPE },
    { KW_NAMESPACE, ERR_EXPECTED_END_NAMESPACE, ERR_END_NAMESPACE_WITHOUT_NAMESPACE },
    { KW_EXTERN,    ERR_EXPECTED_END_EXTERN,    ERR_END_EXTERN_WITHOUT_EXTERN },
    { KW_TYPE,      ERR_EXPECTED_END_TYPE,      ERR_EXPECTED_END_TYPE },
    { KW_FUNCTION,  ERR_EXPECTED_END_FUNCTION,  ERR_END_SUB_OR_FUNCTION_WITHOUT_START },
};

namespace {
// The kinds of procedures, SUB to PROPERTY.
struct PROCERRORS {
    ERRMSGNUM unclosed;
    ERRMSGNUM outside;  // EXIT stands in another kind of procedure
    // Zero for SUB and FUNCTION, which checkexitproc() tells apart by whether there is a result.
    unsigned  pattrib;
};
}
static constexpr PROCERRORS procerrors[] = {
    { ERR_EXPECTED_END_SUB,         ERR_ILLEGAL_OUTSIDE_SUB_BLOCK,         0 },
    { ERR_EXPECTED_END_FUNCTION,    ERR_ILLEGAL_OUTSIDE_FUNCTION_BLOCK,    0 },
    { ERR_EXPECTED_END_CONSTRUCTOR, ERR_ILLEGAL_OUTSIDE_CONSTRUCTOR_BLOCK, PATTR_CONSTRUCTOR },
    { ERR_EXPECTED_END_DESTRUCTOR,  ERR_ILLEGAL_OUTSIDE_DESTRUCTOR_BLOCK,  PATTR_DESTRUCTOR1 },
    { ERR_EXPECTED_END_OPERATOR,    ERR_ILLEGAL_OUTSIDE_OPERATOR_BLOCK,    PATTR_OPERATOR },
    { ERR_EXPECTED_END_PROPERTY,    ERR_ILLEGAL_OUTSIDE_PROPERTY_BLOCK,    PATTR_PROPERTY },
};

static const BLOCKERRORS &errorsof(TOKENID keyword) {
    for( const BLOCKERRORS &row : blockerrors )
        if( row.keyword == keyword ) return row;
    // A keyword without a row gets the messages for IF, so a new kind of block needs a row of its
    // own.
    return blockerrors[0];
}

ERRMSGNUM HMISSINGEND() {
    const COMPSTMTREC *top = LISTSTACKTOP(parser.blocks);
    if( !top ) return ERR_NONE;
    // The row is the distance from KW_SUB, so the table must keep the order of the tokens from
    // KW_SUB to KW_PROPERTY.
    return top->keyword == KW_FUNCTION ? procerrors[top->proc.keyword - KW_SUB].unclosed
                                       : errorsof(top->keyword).unclosed;
}

std::string HOPENNOTE(TOKENID word, int line) {
    // An empty string means no note; the current line is where the error is shown anyway.
    if( line == LEXLINE() ) return {};
    return "the " + std::string(SYMBTOKENIDTOTEXT(word)) + " in line " + std::to_string(line) + " is open";
}

static std::string opennote(const COMPSTMTREC *block) {
    // A line number from another file would mislead, and a guessed block has no sure opening to
    // point at.
    if( !block || block->isguess || block->file != env.file.key.data() ) return {};
    // Procedures of all kinds are pushed as KW_FUNCTION; the word that the program used is in
    // proc.keyword.
    return HOPENNOTE(block->keyword == KW_FUNCTION ? block->proc.keyword : block->keyword, block->firstline);
}

std::string HOPENBLOCKNOTE() { return opennote(LISTSTACKTOP(parser.blocks)); }

bool HBLOCKUNCLOSED() {
    const ERRMSGNUM error = HMISSINGEND();
    const ERRNOTE note(HOPENBLOCKNOTE);
    // The top exists here, because HMISSINGEND() gives ERR_NONE when no block is open.
    if( error != ERR_NONE && LISTSTACKTOP(parser.blocks)->isguess ) ERRPASSOVERSTMT();
    if( error != ERR_NONE ) ERRPOSTTOKEN(error);
    return error == ERR_NONE;
}

// "if n > 5 then print n", more lines as far right, "end if"
static std::string onelineifnote() {
    const ONELINEIF &last = parser.onelineif;
    const bool isinproc = !parser.procblock || last.line > parser.procblock->line;
    if( !isinproc || last.file != env.file.key.data() || last.indent != LEXINDENT() ) return {};
    return "the IF in line " + std::to_string(last.line) + " ended there, with what stands behind THEN";
}

static void postunopened(TOKENID keyword) {
    const ERRNOTE note([keyword] { return keyword == KW_IF ? onelineifnote() : std::string(); });
    ERRPOSTTOKEN(errorsof(keyword).unopened);
}

// No such block is open, and the innermost one has its own end.
static bool isunopened(TOKENID keyword) {
    const COMPSTMTREC *top = LISTSTACKTOP(parser.blocks);
    return !HISOPEN(keyword) && (!top || top->keyword == KW_FUNCTION || HISENDED(top->keyword));
}

// Finds the block that an end word closes. Without `report` it only looks at the top of the stack;
// otherwise it posts an error and tries to recover, and null tells the caller that there is
// nothing to close.
COMPSTMTREC *HBLOCKTOP(TOKENID keyword, bool report) {
    COMPSTMTREC *top = LISTSTACKTOP(parser.blocks);
    if( top && top->keyword == keyword ) return top;
    if( !report || HISLATEEND(keyword) || HISENDOFLOSTHEADER() ) return nullptr;
    // If the block is open further out, or the innermost one lacks its own end, the missing end is
    // reported instead of this word.
    if( isunopened(keyword) ) postunopened(keyword);
    else HBLOCKUNCLOSED();
    if( HBLOCKRECOVER(keyword) ) return LISTSTACKTOP(parser.blocks);
    // Without `report` the repeated call can neither post the error twice nor recurse again.
    if( HISOPEN(keyword) && HCLOSEBEFOREMODULECODE() ) return HBLOCKTOP(keyword, false);
    HCLOSELOOP(keyword);
    return nullptr;
}

// For words that stand in the middle of a block. Unlike HBLOCKTOP(), it still tries to recover at
// a late end, only without a message, and the caller chooses the error for a block that is not
// open.
COMPSTMTREC *HBRANCHBLOCK(TOKENID keyword, ERRMSGNUM unopened) {
    if( COMPSTMTREC *top = HBLOCKTOP(keyword, false) ) return top;
    // Asked once before any recovery, since closing blocks can change the answer.
    const bool isopen = HISAROUND(keyword);
    if( !HISLATEEND(keyword) ) {
        if( HREFUSELONEELSE() ) return nullptr;
        if( isopen ) HBLOCKUNCLOSED();
        else ERRPOSTTOKEN(unopened);
    }
    if( isopen && HBLOCKRECOVER(keyword) ) return LISTSTACKTOP(parser.blocks);
    HPASSLOSTBRANCH(keyword);
    return nullptr;
}

bool HCHECKSTMTALLOWED(unsigned needed) {
    const COMPSTMTREC *top = LISTSTACKTOP(parser.blocks);
    // One shared bit is enough, and outside of all blocks every statement may stand.
    if( !top || (top->allowed & needed) ) return true;
    // A guessed block gives way without an error, and the statement is then tested against what
    // lies around it.
    if( top->isguess && HCLOSEBEFOREMODULECODE() ) return HCHECKSTMTALLOWED(needed);

    ERRMSGNUM error = top->keyword == KW_SELECT ? ERR_STATEMENT_BETWEEN_SELECT_AND_FIRST_CASE
                      : !HINMODULECODE()         ? ERR_ILLEGAL_INSIDE_FUNCTIONS
                                                : ERR_ILLEGAL_INSIDE_COMPOUND_STATEMENT;
    // In module code an open namespace takes precedence over the choice above, even over the
    // message for SELECT.
    if( HINMODULECODE() && symb.ns != &symb.globalns ) error = ERR_ILLEGAL_INSIDE_NAMESPACE_BLOCK;
    const bool isinblock = error == ERR_ILLEGAL_INSIDE_FUNCTIONS || error == ERR_ILLEGAL_INSIDE_COMPOUND_STATEMENT;
    {
        // Inside a procedure the note names the procedure, not the block within it, because the
        // procedure is what forbids the statement.
        const COMPSTMTREC *around = error == ERR_ILLEGAL_INSIDE_FUNCTIONS ? parser.procblock : top;
        // The braces limit the note to this one error; closing blocks below may post others.
        const ERRNOTE note([=] { return isinblock ? opennote(around) : std::string(); });
        ERRPOSTLINE(error, {});
    }
    // The statement gets another chance only if a block was really closed, and its place is then
    // tested anew.
    const bool isended = HCLOSEDECLBLOCK() || (isinblock && HCLOSEBEFOREMODULECODE());
    return isended && HCHECKSTMTALLOWED(needed);
}

// True means refused, the reverse of HCHECKSTMTALLOWED(), and the statement is already skipped, so
// callers just return.
bool HREFUSEPLACE(unsigned needed) {
    if( HCHECKSTMTALLOWED(needed) ) return false;
    HSKIPSTMT();
    return true;
}

// ---- EXIT and CONTINUE

namespace {
// The blocks that the two can name; in the order of their errors.
struct LOOPERRORS {
    TOKENID   keyword;
    ERRMSGNUM outside, expected, noouter;
};
}
static constexpr LOOPERRORS looperrors[] = {
    { KW_FOR,    ERR_ILLEGAL_OUTSIDE_FOR,    ERR_EXPECTED_FOR,    ERR_NO_OUTER_FOR },
    { KW_DO,     ERR_ILLEGAL_OUTSIDE_DO,     ERR_EXPECTED_DO,     ERR_NO_OUTER_DO },
    { KW_WHILE,  ERR_ILLEGAL_OUTSIDE_WHILE,  ERR_EXPECTED_WHILE,  ERR_NO_OUTER_WHILE },
    { KW_SELECT, ERR_ILLEGAL_OUTSIDE_SELECT, ERR_EXPECTED_SELECT, ERR_NO_OUTER_SELECT },
};

static const LOOPERRORS *findloop(TOKENID keyword) {
    for( const LOOPERRORS &row : looperrors )
        if( row.keyword == keyword ) return &row;
    return nullptr;
}

// FOR, FOR: each further word goes one block out. Null after an error.
static COMPSTMTREC *findnamedblock(const LOOPERRORS &loop) {
    // chainof() needs a block to build its answer, but only the head is used here.
    COMPSTMTREC unused{};
    COMPSTMTREC *block = *chainof(loop.keyword, unused).head;
    if( !block ) {
        HREFUSESTMT(loop.outside);
        return nullptr;
    }
    LEXADVANCE(LEXOPT_NOSUFFIX);
    // In two nested FORs, "EXIT FOR, FOR" starts at the inner one and ends at the outer one; a
    // third FOR finds a null link and is refused. Each word must repeat the first, so "FOR, DO" is
    // an error.
    while( HACCEPTCOMMA() ) {
        if( LEXTOKENID() != loop.keyword ) {
            HREFUSESTMT(loop.expected);
            return nullptr;
        }
        block = *chainof(loop.keyword, *block).outer;
        if( !block ) {
            HREFUSESTMT(loop.noouter);
            return nullptr;
        }
        LEXADVANCE(LEXOPT_NOSUFFIX);
    }
    return block;
}

static SYMBOLREC *exitlabel(const COMPSTMTREC &block) {
    switch( block.keyword ) {
    case KW_FOR:   return block.forblock.exitlabel;
    case KW_DO:    return block.doblock.exitlabel;
    case KW_WHILE: return block.whileblock.exitlabel;
    // Only SELECT is left, as findloop() knows just these four kinds.
    default:       return block.select.exitlabel;
    }
}

static SYMBOLREC *continuelabel(const COMPSTMTREC &block) {
    switch( block.keyword ) {
    case KW_FOR: return block.forblock.contlabel;
    case KW_DO:  return block.doblock.contlabel;
    // Only WHILE is left, since CCONTINUESTMT() turns SELECT away; it has no label of its own for
    // this and uses its start.
    default:     return block.whileblock.startlabel;
    }
}

// A result that its constructor builds needs a RETURN.
static ERRMSGNUM checkresultbuilt(SYMBOLREC *proc) {
    PROCEXTREC *ext = SYMBPROCEXTRA(proc);
    // Once RETURN has been used, leaving by EXIT is refused for a result that has a constructor,
    // unless it is returned by reference. In other cases the flag below records that the result is
    // set by assignment.
    if( (ext->flags & PROCEXT_RETURNUSED) && SYMBHASCTOR(proc) && !(proc->pattrib & PATTR_RETURNBYREF) )
        return ERR_MISSING_RETURN_TO_COPY_CONSTRUCT_RESULT;
    ext->flags |= PROCEXT_ASSIGNUSED;
    return ERR_NONE;
}

// EXIT SUB and the like must name the procedure's own kind.
static ERRMSGNUM checkexitproc(TOKENID keyword) {
    constexpr unsigned special = PATTR_CONSTRUCTOR | PATTR_DESTRUCTOR1 | PATTR_OPERATOR | PATTR_PROPERTY
                                 | PATTR_DESTRUCTOR0;
    // The keyword must be one from SUB to PROPERTY, which CEXITSTMT() makes sure of with
    // HISPROCWORD().
    const PROCERRORS &row = procerrors[keyword - KW_SUB];
    if( !parser.procblock || !parser.procblock->proc.exitlabel ) return row.outside;

    SYMBOLREC *proc = env.place.proc;
    bool hasresult = DTYPEPLAIN(proc->type) != DT_ANY;
    // The last four kinds are known by their attribute. SUB and FUNCTION have none, so the
    // presence of a result must match the word: EXIT FUNCTION fails where there is no result. A
    // constructor has none either, and it is the `special` mask that keeps EXIT SUB out of it.
    bool fits = row.pattrib ? (proc->pattrib & row.pattrib) != 0
                            : hasresult == (keyword == KW_FUNCTION) && !(proc->pattrib & special);
    if( !fits ) return row.outside;
    bool assignsresult = keyword == KW_FUNCTION || keyword == KW_OPERATOR || keyword == KW_PROPERTY;
    return assignsresult ? checkresultbuilt(proc) : ERR_NONE;
}

static void CEXITSTMT() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    if( HREFUSEPLACE(STMT_ANYWHERE) ) return;

    TOKENID keyword = LEXTOKENID();
    if( const LOOPERRORS *loop = findloop(keyword) ) {
        // Null means that findnamedblock() has already refused the statement.
        if( COMPSTMTREC *block = findnamedblock(*loop) ) ASTCREATESCOPEBREAK(exitlabel(*block));
        return;
    }
    if( ERRMSGNUM error = HISPROCWORD(keyword) ? checkexitproc(keyword) : ERR_EXPECTED_BLOCK_KEYWORD ) {
        HREFUSESTMT(error);
        return;
    }
    // Passed only after the check, so that an error still points at the word. The check has also
    // made sure that parser.procblock and its label exist.
    LEXADVANCE(LEXOPT_NOSUFFIX);
    ASTCREATESCOPEBREAK(parser.procblock->proc.exitlabel);
}

static void CCONTINUESTMT() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    const LOOPERRORS *loop = findloop(LEXTOKENID());
    // SELECT is in the table for EXIT only; it has no next round to go on with.
    if( !loop || loop->keyword == KW_SELECT ) {
        const ERRNOTE note([] { return std::string("as in CONTINUE FOR"); });
        return HREFUSESTMT(ERR_EXPECTED_DO_FOR_OR_WHILE);
    }
    if( COMPSTMTREC *block = findnamedblock(*loop) ) ASTCREATESCOPEBREAK(continuelabel(*block));
}

// ---- dispatch

static void CENDSTMT() {
    LEXADVANCE(LEXOPT_NOSUFFIX);
    ASTNODEREC *code = nullptr;
    switch( LEXTOKENID() ) {
    // Any of these behind END means that no exit code is given, and RTLCALLEND() gets null. ELSE,
    // ENDIF and END can follow directly in a one-line IF, as in "IF a THEN END ELSE b = 1".
    case TK_EOF: case TK_EOL: case TK_STMTSEP: case TK_COMMENT: case KW_REM: case KW_ELSE: case KW_ENDIF: case KW_END:
        break;
    default:
        code = CEXPRMAIN();
    }
    RTLCALLEND(code);
}

// "end for"
static std::string loopendnote(TOKENID keyword) {
    switch( keyword ) {
    case KW_FOR:   return "a FOR ends with NEXT";
    case KW_DO:    return "a DO ends with LOOP";
    case KW_WHILE: return "a WHILE ends with WEND";
    default:       return {};
    }
}

static void postillegalend(TOKENID keyword) {
    const ERRNOTE note([keyword] { return loopendnote(keyword); });
    ERRPOSTTOKEN(ERR_ILLEGAL_END);
}

static void CENDBLOCKSTMT() {
    // Only looked at: END is still the current token, and the function chosen passes it itself.
    const TOKENID keyword = LEXAHEADID();
    switch( keyword ) {
    case KW_IF:        return CENDIFSTMT();
    case KW_ELSE:
    case KW_ENDIF:
    case KW_END:                           // in a one-line IF
    case KW_REM:       return CENDSTMT();
    case KW_SELECT:    return CENDSELECTSTMT();
    case KW_WITH:      return CENDWITHSTMT();
    case KW_SCOPE:     return CENDSCOPESTMT();
    case KW_NAMESPACE: return CENDNAMESPACESTMT();
    case KW_EXTERN:    return CENDEXTERNSTMT();
    case KW_SUB: case KW_FUNCTION: case KW_CONSTRUCTOR: case KW_DESTRUCTOR: case KW_OPERATOR: case KW_PROPERTY:
        return CPROCSTMTEND();
    default:
        if( HISLATEEND(keyword) || HISENDOFLOSTHEADER() ) return HSKIPSTMT();
        postillegalend(keyword);
        HSKIPSTMT();
        // "END FOR" comes here: it is reported with the note about NEXT and skipped, and
        // HCLOSELOOP() then gets the word that stood behind END.
        HCLOSELOOP(keyword);
    }
}

// FOR and SELECT hold a counter or a selector around the scope of their body.
static bool istoodeep(TOKENID keyword) {
    // At a scope equal to MAX_SCOPE_DEPTH an IF still opens, since MAX + 1 - 1 is not above the
    // limit, but a FOR does not, since MAX + 2 - 1 is.
    const int scopes = keyword == KW_FOR || keyword == KW_SELECT ? 2 : 1;
    return env.place.scope + scopes - 1 > MAX_SCOPE_DEPTH;
}

// A header that is refused takes its whole block with it.
static void openblock(void (*parse)(), TOKENID keyword) {
    // Skipping to the matching end keeps that end from being met later without its block.
    if( !HCHECKSTMTALLOWED(STMT_CODE) ) return HSKIPTOMATCHINGEND(keyword);
    if( !istoodeep(keyword) ) return parse();
    HPOSTTOODEEP();
    HSKIPTOMATCHINGEND(keyword);
}

// "end iif(failed, 1, 0)"
static bool beginsexitcode(TOKENID keyword) {
    // Both tests are ranges of token numbers, so a keyword added between their bounds is taken for
    // the start of an exit code.
    const bool isconversion = keyword >= KW_CBOOL && keyword <= KW_CAST;
    const bool ismath = keyword >= KW_ABS && keyword <= KW_ATAN2;
    return isconversion || ismath || keyword == KW_IIF;
}

static void endstmt() {
    // Goes first, because the word behind END decides everything below.
    HREADMISSPELTENDWORD();
    // A keyword closes a block unless it can begin an expression. Only the plain END is tested for
    // STMT_CODE, as END SELECT must also work where the block allows no code.
    if( LEXAHEADCLASS() == TKCLASS_KEYWORD && !beginsexitcode(LEXAHEADID()) ) CENDBLOCKSTMT();
    else if( HCHECKSTMTALLOWED(STMT_CODE) ) CENDSTMT();
    else HSKIPSTMT();
}

bool CBLOCKSTMT() {
    // In the QB dialect a word with a type suffix is not a keyword here, and false leaves it to
    // the other parsers. Numbers are excepted from this test.
    if( COREISQB() && LEXTOKENCLASS() != TKCLASS_NUMBER && LEXTOKEN().suffix ) return false;
    switch( LEXTOKENID() ) {
    // The seven words that open a block here with a body of code go through openblock(), which
    // tests place and depth before the header is read. True means that the statement was taken,
    // even if it was refused with an error.
    case KW_IF:        openblock(CIFSTMT, KW_IF); return true;
    case KW_SELECT:    openblock(CSELECTSTMT, KW_SELECT); return true;
    case KW_WHILE:     openblock(CWHILESTMT, KW_WHILE); return true;
    case KW_DO:        openblock(CDOSTMT, KW_DO); return true;
    case KW_WITH:      openblock(CWITHSTMT, KW_WITH); return true;
    case KW_FOR:       openblock(CFORSTMT, KW_FOR); return true;
    case KW_SCOPE:     openblock(CSCOPESTMT, KW_SCOPE); return true;
    case KW_END:       endstmt(); return true;
    case KW_ELSE:
    case KW_ELSEIF:    CELSESTMT(); return true;
    case KW_ENDIF:     CENDIFSTMT(); return true;
    case KW_CASE:      CCASESTMT(); return true;
    case KW_WEND:      CWENDSTMT(); return true;
    case KW_LOOP:      CLOOPSTMT(); return true;
    case KW_NEXT:      CNEXTSTMT(); return true;
    // The one case that passes on an answer from elsewhere, so UNTIL may still be left to others.
    case KW_UNTIL:     return HREFUSELONEUNTIL();
    case KW_CONTINUE:  CCONTINUESTMT(); return true;
    case KW_EXIT:      CEXITSTMT(); return true;
    case KW_NAMESPACE: CNAMESPACESTMT(); return true;
    case KW_USING:     CUSINGSTMT(); return true;
    case KW_EXTERN:    CEXTERNSTMT(); return true;
    default:           return false;
    }
}
