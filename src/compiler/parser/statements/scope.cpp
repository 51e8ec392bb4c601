// SCOPE, WITH, NAMESPACE, USING and EXTERN blocks.

#include "parser/statements/scope.h"

#include "ast/build.h"
#include "ast/call.h"
#include "ast/init.h"
#include "ast/mem.h"
#include "ast/proc.h"
#include "ast/temp.h"
#include "ast/unwind.h"
#include "ast/var.h"
#include "core/env.h"
#include "core/error.h"
#include "core/text.h"
#include "lexer/lex.h"
#include "parser/declarations/header-clause.h"
#include "parser/expressions/expr.h"
#include "parser/qualified-name.h"
#include "parser/recovery.h"
#include "parser/statements/assign.h"
#include "parser/statements/block.h"
#include "symbols/linker-name.h"
#include "symbols/namespace.h"
#include "symbols/nesting.h"
#include "symbols/var.h"

// The innermost block, whose END and keyword are passed; null after an error.
static COMPSTMTREC *closeblock(TOKENID keyword) {
    COMPSTMTREC *record = HBLOCKTOP(keyword);
    if( !record ) {
        HSKIPTOTOKEN(TK_EOL);
        return nullptr;
    }
    LEXADVANCE();
    LEXADVANCE();
    return record;
}

// A block that the dialect or the place refuses is skipped whole.
static bool refuseblock(TOKENID keyword, unsigned langbit, unsigned needed) {
    // The dialect is checked first, and HCHECKSTMTALLOWED is asked only when the dialect agrees
    // and `needed` is not 0, so a refused block gets one of the two complaints and not both. SCOPE
    // passes 0 and skips the second check.
    bool allowed = CORELANGHAS(langbit);
    if( !allowed ) ERRPOSTLANGONLY(langbit);
    else allowed = !needed || HCHECKSTMTALLOWED(needed);
    // The skip takes the END with it. The caller returns without having pushed a block, so an END
    // left in the source would find no block of its own or close an outer one.
    if( !allowed ) HSKIPTOMATCHINGEND(keyword);
    return !allowed;
}

// ---- SCOPE

void CSCOPESTMT() {
    if( refuseblock(KW_SCOPE, LANG_SCOPE, 0) ) return;
    LEXADVANCE();
    ASTNODEREC *scope = HOPENSCOPE();
    SCOPEBLOCK &block = HBLOCKPUSH(KW_SCOPE, STMT_CODE)->scope;
    block.scope = scope;
    // The flags from before are kept in the block because SCOPEs nest, and the END must know
    // whether it closes the outermost one.
    block.oldflags = parser.exprflags;
    parser.exprflags |= EXPR_INSCOPE;
}

void CENDSCOPESTMT() {
    COMPSTMTREC *record = closeblock(KW_SCOPE);
    if( !record ) return;
    // Only the outermost SCOPE clears the bit: an inner one finds it set in its saved flags and
    // leaves it alone. The other bits of exprflags keep their present values and are not restored
    // from the saved copy.
    if( !(record->scope.oldflags & EXPR_INSCOPE) ) parser.exprflags &= ~unsigned(EXPR_INSCOPE);
    HCLOSESCOPE(record->scope.scope);
    HBLOCKPOP(record);
}

// ---- WITH

// What the expression put into temporaries lives until END WITH. The branches of IIF, ANDALSO and ORELSE have
// destroyed their own already, and what needs no destructor stays a temporary.
static ASTNODEREC *keeptemps(ASTNODEREC *scope, ASTNODEREC *&lives) {
    // Declarations and life starts go into two chains, because the caller puts the first in front
    // of the object's code and the second behind it. Without a scope both stay empty.
    ASTNODEREC *decls = nullptr;
    if( !scope ) return nullptr;
    for( SYMBOLREC *sym = scope->sym->block.symtb.head; sym; sym = sym->next ) {
        // ASTUNTRACKTEMP stands last, so it is asked for temporary variables only. When it answers
        // false the variable keeps ATTR_TEMP and is neither declared nor given a life here.
        if( sym->kind != SYMB_VAR || !(sym->attrib & ATTR_TEMP) || !ASTUNTRACKTEMP(sym) ) continue;
        sym->attrib &= ~unsigned(ATTR_TEMP);
        decls = ASTCREATELINK(decls, ASTCREATEDECL(sym, false), LINK_NONE);
        lives = ASTCREATELINK(lives, ASTBEGINLIFE(sym));
    }
    return decls;
}

// Yields a usable node even after an error: the object is then a new integer variable marked
// STAT_MISDECLARED, so that the WITH block can still be opened and its END finds it. The result of
// a call is moved to a temporary first, as the caller may need its address.
static ASTNODEREC *parseobject() {
    ASTNODEREC *expr = CEXPRMAIN();
    if( !expr || !DTYPEISUDT(expr->type) ) {
        ERRPOSTTOKEN(expr ? ERR_INVALID_DATA_TYPES : ERR_EXPECTED_IDENTIFIER);
        ASTFREETREE(expr);
        SYMBOLREC *standin = SYMBADDIMPLICITVAR(DT_INTEGER, nullptr, SYMBOPT_PROCSCOPE);
        standin->stats |= STAT_MISDECLARED;
        return ASTCREATEVAR(standin);
    }
    if( expr->kind == NODE_CALL ) expr = ASTCALLRESULTTOTEMP(expr);
    return ASTHOISTTYPEINIS(expr);
}

// Builds the code that stores the object's address in a new block variable, and hands that
// variable back in `pointer`. Nothing is appended here. The store counts as an initialization only
// if HDECLBLOCKVAR gave a declaration to go with it; otherwise it is a plain assignment.
static ASTNODEREC *pointto(ASTNODEREC *object, SYMBOLREC *&pointer) {
    ASTNODEREC *address = ASTCREATEADDROF(object);
    pointer = HNEWBLOCKVAR(address->type, address->subtype);
    ASTNODEREC *decl = HDECLBLOCKVAR(pointer);
    return ASTCREATELINK(decl, ASTASSIGNSYMEXPR(pointer, address, decl ? unsigned(ASSIGN_ISINIT) : 0u), LINK_NONE);
}

void CWITHSTMT() {
    LEXADVANCE();
    ASTNODEREC *scope = HOPENSCOPE();
    ++symb.tempsinblock;
    // Stored in the block only at the end of this function, since the label may come into being
    // while the object is parsed. If it is still null then, END WITH places nothing.
    SYMBOLREC *exit = nullptr;
    const RESUMESBEHIND body(exit);  // without an object there is nothing to do
    ASTNODEREC *object = parseobject();
    --symb.tempsinblock;
    ASTNODEREC *lives = nullptr, *stmt = keeptemps(scope, lives);

    const ASTNODEREC *value = ASTLINKVALUENODE(object);
    // Only a whole variable is used by name. A node at offset 8, or one whose type differs from
    // that of its symbol, is a part or another view of the variable and is reached through a
    // pointer.
    bool isvar = value && value->kind == NODE_VAR && value->var.ofs == 0 && value->type == value->sym->type;
    SYMBOLREC *sym;
    if( isvar ) {
        sym = value->sym;
        if( sym->attrib & ATTR_TEMP ) sym->stats |= STAT_DECLARED;  // it lasts until END WITH
        stmt = ASTCREATELINK(stmt, ASTLINKDROPVALUE(object), LINK_NONE);
    } else {
        ASTNODEREC *pointer = pointto(object, sym);
        stmt = ASTCREATELINK(stmt, pointer, LINK_NONE);
    }
    // One statement in a fixed order: declarations of the kept temporaries, then the object's
    // code, then the start of their lives. Splitting it would end temporaries between the parts
    // while the object still needs them.
    ASTAPPENDSTMT(ASTCREATELINK(stmt, lives));
    WITHBLOCK &block = HBLOCKPUSH(KW_WITH, STMT_CODE)->with;
    block.scope = scope;
    block.sym   = sym;
    // Tells how to read `sym`: as the object itself, or as a pointer to it.
    block.isptr = !isvar;
    block.exit  = exit;
}

void CENDWITHSTMT() {
    COMPSTMTREC *record = closeblock(KW_WITH);
    if( !record ) return;
    // The scope is closed before the label is placed, so a jump to the label passes over whatever
    // the closing emits for objects that were not built.
    HCLOSESCOPE(record->with.scope);
    if( record->with.exit ) HPLACELABEL(record->with.exit);
    HBLOCKPOP(record);
}

// ---- NAMESPACE

static void enternamespace(COMPSTMTREC *record, SYMBOLREC *ns) {
    // Null stands for a block without a name, or for a namespace that could not be made. Both get
    // a generated name, so the block has a symbol in either case.
    if( !ns ) ns = SYMBNEWNAMESPACE(SYMBMAKELABELNAME(), {});
    record->nspace.sym = ns;
    record->nspace.levels = 1;
    SYMBPUSHNESTING(ns);
}

// One part of a.b.c: the name, and the namespace that has it already.
static SYMBOLREC *parsenamespacename(std::string &name) {
    // A null result has several meanings, told apart by `name`: empty when there was no name at
    // all, generated when the name belongs to something else here, and otherwise the new name to
    // be created.
    name.clear();
    TOKENCLASS cls = LEXTOKENCLASS();
    // A built-in word may name a namespace inside another namespace, but in the global one it is
    // already taken.
    bool isname = cls == TKCLASS_IDENTIFIER || (cls == TKCLASS_BUILTIN && symb.ns != &symb.globalns);
    if( !isname ) {
        ERRPOSTTOKEN(cls == TKCLASS_BUILTIN ? ERR_DUPLICATED_DEFINITION : ERR_EXPECTED_IDENTIFIER);
        return nullptr;
    }
    name = LEXTOKENTEXT();
    // The chain is fetched before the token is passed, as it belongs to the current token.
    SYMBCHAIN *chain = LEXTOKENCHAIN();
    SYMBOLREC *found = chain ? chain->sym : nullptr;
    LEXADVANCE(LEXOPT_NODOTS | LEXOPT_NOSUFFIX);
    // A symbol of that name in another namespace does not count; a new namespace is then made
    // here.
    if( !found || SYMBNAMESPACEOF(found) != symb.ns ) return nullptr;
    if( found->kind == SYMB_NAMESPACE ) return found;
    ERRPOSTLINE(ERR_DUPLICATED_DEFINITION, name);
    name = SYMBMAKELABELNAME();
    return nullptr;
}

void CNAMESPACESTMT() {
    if( refuseblock(KW_NAMESPACE, LANG_NAMESPACE, STMT_NAMESPACE) ) return;
    LEXADVANCE(LEXOPT_NODOTS | LEXOPT_NOSUFFIX);
    if( HATSTMTEND() ) {
        parser.nsnesting++;
        return enternamespace(HBLOCKPUSH(KW_NAMESPACE, STMTS_ANONNSPACE), nullptr);
    }
    COMPSTMTREC *record = nullptr;
    int levels = 1;
    // Every part of a.b.c pushes a record of its own and enters its namespace, so the next part is
    // looked up inside it. The innermost record alone carries the full count: the three records
    // hold levels 1, 1 and 3, nsnesting grows by 3, and one END NAMESPACE closes them together.
    for( ; parser.nsnesting + levels <= MAX_NAMESPACE_NESTING; levels++ ) {
        std::string name, alias;
        SYMBOLREC *ns = parsenamespacename(name);
        if( !ns ) {
            if( levels == 1 ) alias = CALIASCLAUSE();
            ns = SYMBNEWNAMESPACE(name.empty() ? SYMBMAKELABELNAME() : name, alias);
            if( !ns ) ERRPOSTLINE(ERR_DUPLICATED_DEFINITION, name);
        }
        record = HBLOCKPUSH(KW_NAMESPACE, STMTS_DECLBLOCK);
        enternamespace(record, ns);
        // An alias ends the name even if a dot follows.
        if( !alias.empty() || LEXTOKENID() != '.' ) {
            record->nspace.levels = levels;
            parser.nsnesting += levels;
            return;
        }
        LEXADVANCE(LEXOPT_NODOTS);
    }
    // Here `levels` is one more than the number of records pushed. These are counted and closed
    // again, because the skip has already taken their END. If even the first part was too deep,
    // there is no record to undo.
    ERRPOSTTOKEN(ERR_RECURSION_LEVEL_TOO_DEEP);
    HSKIPTOMATCHINGEND(KW_NAMESPACE, true);
    if( !record ) return;
    record->nspace.levels = levels - 1;
    parser.nsnesting += levels - 1;
    HCLOSENAMESPACE(record);
}

void HCLOSENAMESPACE(COMPSTMTREC *record, bool isopen) {
    int levels = record->nspace.levels;
    parser.nsnesting -= levels;
    for( ; record && levels > 0; levels--, record = HBLOCKTOP(KW_NAMESPACE, false) ) {
        SYMBOLREC *ns = record->nspace.sym;
        // The nesting is left before the import, so that with `isopen` the names go to the
        // surrounding namespace and not to the one being closed.
        SYMBPOPNESTING();
        if( isopen ) SYMBIMPORTNAMESPACEHERE(ns);
        // The first block of a namespace brings the count to 1; from the second block on, closing
        // also calls SYMBREOPENNAMESPACE. The mark in `lastimport` moves only after that call,
        // which still sees the one from the previous closing.
        if( ++ns->nspc.blocks > 1 ) SYMBREOPENNAMESPACE(ns);
        ns->nspc.lastimport = ns->ns.ext->importtail;
        HBLOCKPOP(record);
    }
}

void CENDNAMESPACESTMT() {
    if( COMPSTMTREC *record = closeblock(KW_NAMESPACE) ) HCLOSENAMESPACE(record);
}

void CUSINGSTMT() {
    if( !CORELANGHAS(LANG_NAMESPACE) ) {
        ERRPOSTLANGONLY(LANG_NAMESPACE);
        return HSKIPTOTOKEN(TK_EOL);
    }
    do {
        // Passes USING the first time round and the comma on later rounds. After an unknown name
        // the skip stops at a comma, so the names behind it are still imported.
        LEXADVANCE();
        SYMBOLREC *ns = CNAMEPREFIX(NAMEOPT_FINALTYPE);
        if( !ns ) {
            ERRPOSTTOKEN(LEXTOKENCLASS() == TKCLASS_IDENTIFIER ? ERR_UNDEFINED_SYMBOL : ERR_EXPECTED_IDENTIFIER);
            HSKIPTOTOKEN(',');
        } else if( ns->kind == SYMB_NAMESPACE ) {
            SYMBIMPORTNAMESPACEHERE(ns);
        } else {
            ERRPOSTTOKEN(ERR_TYPE_MISMATCH);
        }
    } while( LEXTOKENID() == ',' );
}

// ---- EXTERN

namespace {
struct EXTERNMODE {
    const char *name;
    MANGLING    mode;
};
}
// The names must be in lower case, since parsemode lowers the string before it compares:
// "Windows-MS" finds "windows-ms".
static constexpr EXTERNMODE externmodes[] = {
    { "c", MANGLING_C },     { "windows", MANGLING_WINDOWS }, { "windows-ms", MANGLING_WINDOWSMS },
    { "c++", MANGLING_CPP }, { "rtlib", MANGLING_RTLIB },
};

static MANGLING parsemode() {
    if( LEXTOKENCLASS() == TKCLASS_STRING ) {
        std::string text = TXTLOWERCOPY(LEXTOKENTEXT());
        for( const EXTERNMODE &row : externmodes )
            if( text == row.name ) return row.mode;
    }
    ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
    return MANGLING_C;
}

void CEXTERNSTMT() {
    if( refuseblock(KW_EXTERN, LANG_EXTERN, STMT_EXTERN) ) return;
    LEXADVANCE();
    MANGLING mode = parsemode();
    LEXADVANCE();
    CLIBCLAUSE();
    // The mode in force is saved before it is replaced, so an EXTERN inside another gives back the
    // outer mode and not a default. An unknown mode has been reported by now and counts as
    // MANGLING_C, which keeps the block and its END paired.
    HBLOCKPUSH(KW_EXTERN, STMTS_DECLBLOCK)->external.oldmode = symb.mangling;
    symb.mangling = mode;
}

void HCLOSEEXTERN(COMPSTMTREC *record) {
    symb.mangling = record->external.oldmode;
    HBLOCKPOP(record);
}

void CENDEXTERNSTMT() {
    if( COMPSTMTREC *record = closeblock(KW_EXTERN) ) HCLOSEEXTERN(record);
}
