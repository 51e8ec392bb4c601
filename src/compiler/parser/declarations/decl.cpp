// What stands before a statement: its label, comments with commands in them, PUBLIC and PRIVATE; and
// which declaration it is. The shortest ones, DEFINT and its like, are read here.

#include "parser/declarations/decl.h"

#include "ast/branch.h"
#include "ast/proc.h"
#include "core/env.h"
#include "core/error.h"
#include "core/text.h"
#include "lexer/lex.h"
#include "parser/declarations/const.h"
#include "parser/declarations/enum.h"
#include "parser/declarations/header.h"
#include "parser/declarations/option.h"
#include "parser/declarations/proc.h"
#include "parser/declarations/udt.h"
#include "parser/declarations/var.h"
#include "parser/recovery.h"
#include "parser/statements/assign.h"
#include "parser/statements/block.h"
#include "parser/statements/jump.h"
#include "preprocessor/include.h"
#include "symbols/label.h"
#include "symbols/lookup.h"

// A comment is read as it stands: no macros, no names.
static constexpr unsigned REMARK_OPTIONS  = LEXOPT_QUIET | LEXOPT_NODEFINE | LEXOPT_VERBATIM | LEXOPT_NOBLOCKCOMMENT;
// Used by readfilename for a name between apostrophes, where a blank may be part of the name.
static constexpr unsigned FILENAME_OPTIONS = REMARK_OPTIONS | LEXOPT_BLANKS;

// ---- DEFINT and the like

static DTYPE lettertype(int token) {
    switch( token ) {
    case KW_DEFBYTE:     return DT_BYTE;
    case KW_DEFUBYTE:    return DT_UBYTE;
    case KW_DEFSHORT:    return DT_SHORT;
    case KW_DEFUSHORT:   return DT_USHORT;
    // The type comes from the environment, so DEFINT follows the integer type in force there,
    // while the other words have a fixed one.
    case KW_DEFINT:      return env.literals.integer;
    case KW_DEFUINT:     return DT_UINTEGER;
    case KW_DEFLNG:      return DT_LONG;
    case KW_DEFULNG:     return DT_ULONG;
    case KW_DEFLONGINT:  return DT_LONGINT;
    case KW_DEFULONGINT: return DT_ULONGINT;
    case KW_DEFSNG:      return DT_SINGLE;
    case KW_DEFDBL:      return DT_DOUBLE;
    // CDECLARATIONSTMT lets in the tokens from KW_DEFBYTE to KW_DEFSTR; one without a case of its
    // own ends as DT_STRING here.
    default:             return DT_STRING;
    }
}

// 0 where no name begins
static int readletter() {
    std::string name = LEXTOKENCLASS() <= TKCLASS_OPERATOR ? TXTUPPERCOPY(LEXTOKENTEXT()) : std::string();
    bool isletter = !name.empty() && ((name[0] >= 'A' && name[0] <= 'Z') || name[0] == '_');
    // A longer name is reported but still counts by its first letter: "DEFINT Index" posts the
    // error and returns I. Only a token that begins with neither a letter nor an underscore gives
    // 0, and it is left unread.
    if( name.size() != 1 || !isletter ) ERRPOSTTOKEN(ERR_EXPECTED_COMMA);
    if( !isletter ) return 0;
    LEXADVANCE();
    return name[0];
}

static bool CDEFTYPELETTERS() {
    const bool islang = CORELANGHAS(LANG_DEFAULT_TYPES);
    if( !islang ) ERRPOSTLANGONLY(LANG_DEFAULT_TYPES);
    // The QB dialect takes these statements anywhere, the others only where a declaration may
    // stand. A refused statement is skipped whole, and true still tells that it was dealt with.
    if( !islang || !HCHECKSTMTALLOWED(COREISQB() ? STMT_ANYWHERE : STMT_DECL) ) {
        HSKIPSTMT();
        return true;
    }
    const DTYPE type = lettertype(LEXTOKENID());
    LEXADVANCE(LEXOPT_NOSUFFIX);
    do {
        int first = readletter();
        // A letter alone is a range from itself to itself: "A-C, X" sets A to C and then X to X.
        // When no letter follows the minus sign, last is 0 and the rest is skipped, but the ranges
        // already set stay.
        int last = first && LEXACCEPTTOKEN('-') ? readletter() : first;
        if( !last ) {
            HSKIPSTMT();
            return true;
        }
        SYMBSETDEFTYPE(first, last, type);
    } while( HACCEPTCOMMA() );
    return true;
}

// ---- declarations

// STATIC, CONST, VIRTUAL and ABSTRACT begin a procedure, or something of their own.
static void prefixed(TOKENID token, unsigned attribs) {
    // This only looks ahead. The prefix is still the current token when the chosen reader takes
    // over, so that reader must consume it itself.
    int next = LEXAHEADID();
    if( HISPROCWORD(next) || next == KW_VIRTUAL || next == KW_ABSTRACT ) CPROCSTMTBEGIN(attribs);
    else if( token == KW_STATIC ) CVARDECLSTMT(attribs);
    else if( token == KW_CONST ) CCONSTDECL(attribs);
    else HREFUSESTMT(ERR_SYNTAX_ERROR);
}

// Words that begin a procedure here, and an assignment or a value elsewhere.
static bool beginsproc(TOKENID token, unsigned attribs) {
    // Behind PUBLIC or PRIVATE neither an assignment nor a value can stand, so no look ahead is
    // needed.
    if( attribs ) return true;
    switch( token ) {
    case KW_SUB: case KW_FUNCTION: case KW_DESTRUCTOR: case KW_PROPERTY:
        return !HISASSIGNMARK(LEXAHEADID());
    case KW_CONSTRUCTOR:  // inside a procedure it is a call of another constructor, unless it names a type
        return HINMODULECODE() || LEXAHEADCLASS() == TKCLASS_IDENTIFIER;
    default:
        // Of the words that declaration passes in, only KW_OPERATOR gets here. In module code it
        // begins a procedure whatever follows; elsewhere an assignment mark behind it makes it a
        // name.
        return HINMODULECODE() || !HISASSIGNMARK(LEXAHEADID());
    }
}

// False means that no declaration begins here, so the caller can try the statement as something
// else. A word that is refused with an error returns true, because it has been dealt with.
static bool declaration(unsigned attribs) {
    TOKENID token = LEXTOKENID();
    switch( token ) {
    case KW_EXTERN: case KW_DIM: case KW_VAR: case KW_REDIM: case KW_COMMON:
        return CVARDECLSTMT(attribs);
    case KW_STATIC: case KW_CONST: case KW_VIRTUAL: case KW_ABSTRACT:
        prefixed(token, attribs);
        return true;
    case KW_SUB: case KW_FUNCTION: case KW_CONSTRUCTOR: case KW_DESTRUCTOR: case KW_OPERATOR: case KW_PROPERTY:
        if( !beginsproc(token, attribs) ) return false;
        CPROCSTMTBEGIN(attribs);
        return true;
    case KW_TYPE:
        if( int next = LEXAHEADID(); !attribs && (next == TK_LT || next == '(') ) return false;  // a value
        [[fallthrough]];
    case KW_UNION:
        CTYPEDECL(attribs);
        return true;
    case KW_ENUM:
        CENUMDECL(attribs);
        return true;
    default:
        if( !attribs ) return false;
        HREFUSESTMT(ERR_SYNTAX_ERROR);  // PUBLIC or PRIVATE stands before it
        return true;
    }
}

bool CDECLARATIONSTMT() {
    TOKENID token = LEXTOKENID();
    // In the QB dialect a word with a type suffix is an ordinary name, so it must be turned away
    // before the keywords are compared.
    if( COREISQB() && LEXTOKEN().suffix ) return false;
    // The comparison relies on the DEF words standing together in the token numbering, with
    // KW_DEFBYTE first and KW_DEFSTR last.
    if( token >= KW_DEFBYTE && token <= KW_DEFSTR ) {
        CDEFTYPELETTERS();
        return true;
    }
    switch( token ) {
    case KW_DECLARE: CDECLARESTMT(); return true;
    case KW_OPTION:  COPTIONSTMT(); return true;
    case KW_PUBLIC:
    case KW_PRIVATE: {
        unsigned attribs = token == KW_PUBLIC ? ATTR_PUBLIC : ATTR_PRIVATE;
        // In a wrong place the word is still consumed and what follows is read as if it stood
        // alone. Without attribs, declaration may then also find that no declaration begins there.
        if( !HMODULELEVELONLY() ) attribs = 0;
        LEXADVANCE(LEXOPT_NOSUFFIX);
        HREADMISSPELTWORD();
        return declaration(attribs);
    }
    default:
        return declaration(0);
    }
}

// ---- labels

static SYMBOLREC *definelabel() {
    SYMBOLREC *label = SYMBNEWLABEL(LEXTOKENTEXT(), SYMBOPT_DECLARE | SYMBOPT_UNIQUEALIAS);
    if( !label ) ERRPOSTLINE(ERR_DUPLICATED_DEFINITION, LEXTOKENTEXT());
    return label;
}

static SYMBOLREC *namedlabel() {
    // A name is a label only with a separator right behind it. The tests come before definelabel
    // because a label, once made, would stay in the symbol table.
    if( LEXAHEADID() != TK_STMTSEP ) return nullptr;
    if( HREFUSEPLACE(STMT_CODE) ) return nullptr;
    if( SYMBFINDBYCLASS(LEXTOKENCHAIN(), SYMB_PROC) ) return nullptr;  // a call
    SYMBOLREC *label = definelabel();
    // The name and the colon are consumed even if the label was a duplicate. The null result then
    // makes CLINELABEL append nothing, and the rest of the line is read as usual.
    LEXADVANCE(LEXOPT_NOSUFFIX);
    LEXADVANCE();
    return label;
}

// Where every line has a number, the first CASE has one too.
static SYMBOLREC *numericlabel() {
    // The SELECT test comes first, so a number before the first CASE passes without the check for
    // a place where code may stand.
    if( HBLOCKTOP(KW_SELECT, false) || HCHECKSTMTALLOWED(STMT_CODE) ) {
        if( !CORELANGHAS(LANG_NUMBER_LABELS) ) {
            ERRPOSTLANGONLY(LANG_NUMBER_LABELS);
        } else if( SYMBOLREC *label = definelabel() ) {
            LEXADVANCE();
            return label;
        }
    }
    // Each failure ends here, a duplicate number included: the number is still unread and is
    // skipped together with its statement.
    HSKIPSTMT();
    return nullptr;
}

bool CLINELABEL() {
    TOKENCLASS cls = LEXTOKENCLASS();
    SYMBOLREC *label = cls == TKCLASS_IDENTIFIER ? namedlabel() : cls == TKCLASS_NUMBER ? numericlabel() : nullptr;
    // The class was kept above because the label readers move on to other tokens. A number adds to
    // the count before its label is appended, and even if no label came of it; a name adds only at
    // the end, once its label exists.
    if( cls == TKCLASS_NUMBER ) env.stmtcount++;
    if( !label ) return false;

    HPASSLABEL(label);
    ASTAPPENDSTMT(ASTCREATELABEL(label));
    // A local label leaves the last label as it was.
    if( !(label->attrib & ATTR_LOCAL) ) symb.lastlabel = label;
    // The label is older than what the rest of the line declares.
    if( cls == TKCLASS_IDENTIFIER ) env.stmtcount++;
    return true;
}

// ---- comments

static void setdynamic(bool dynamic) {
    if( !CORELANGHAS(LANG_METACOMMANDS) ) return ERRPOSTLANGONLY(LANG_METACOMMANDS);
    env.dynamicarrays = dynamic;
    // Comments do not reach the preprocessed output, so the command is written there expressly;
    // otherwise it would be lost when that output is compiled.
    if( env.preprocessed ) LEXPPOUTTEXT(dynamic ? "'$dynamic" : "'$static");
}

// '$INCLUDE: 'file'. False after an error.
static bool readfilename(std::string &name) {
    if( LEXTOKENCLASS() == TKCLASS_STRING ) {
        name = LEXTAKETEXT(REMARK_OPTIONS);
        return true;
    }
    // The opening apostrophe arrives as TK_COMMENT. From 'my file.bi' the raw text up to the
    // second apostrophe is taken, and the result is false if that apostrophe is missing.
    if( LEXTOKENID(FILENAME_OPTIONS) != TK_COMMENT ) return false;
    LEXADVANCE(FILENAME_OPTIONS);
    name = LEXRAWTEXTUNTIL('\'');
    return LEXACCEPTTOKEN('\'', FILENAME_OPTIONS);
}

static void metainclude() {
    if( !CORELANGHAS(LANG_METACOMMANDS) ) return ERRPOSTLANGONLY(LANG_METACOMMANDS);
    LEXADVANCE(REMARK_OPTIONS);
    bool once = LEXACCEPTWORD("ONCE", REMARK_OPTIONS);
    std::string name;
    // The colon before the file name arrives as a statement separator.
    if( LEXTOKENID() != TK_STMTSEP ) return ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
    LEXADVANCE();
    if( !readfilename(name) ) return ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
    LEXPPOUTENDLINE();  // the comment may follow a statement
    COREINCLUDESOURCE(name, once);
}

static void metalang() {
    if( LEXTOKENID() != TK_STMTSEP ) return ERRPOSTTOKEN(ERR_EXPECTED_COLON, true);
    LEXADVANCE();
    if( LEXTOKENCLASS() != TKCLASS_STRING ) return ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
    int lang = CORELANGFROMNAME(LEXTOKENTEXT());
    if( lang == LANGID_NONE ) return ERRPOSTTOKEN(ERR_INVALID_LANG);
    // The name comes from the number that was found, so the output has one spelling however the
    // source wrote it.
    if( env.preprocessed ) LEXPPOUTTEXT("'$lang: \"" + std::string(CORELANGNAME(lang)) + "\"");
    COREOPTIONDIRECTIVE(OPT_LANG, lang);
}

static void HMETACOMMAND() {
    switch( LEXTOKENID() ) {
    case KW_DYNAMIC: setdynamic(true); break;
    case KW_STATIC:  setdynamic(false); break;
    case KW_INCLUDE: metainclude(); break;
    default:
        // A keyword or builtin that is no command is an error only in dialects with metacommands.
        // Another word leaves the line a plain comment, except LANG, which is accepted without
        // asking whether the dialect has metacommands.
        if( LEXTOKENCLASS() == TKCLASS_KEYWORD || LEXTOKENCLASS() == TKCLASS_BUILTIN ) {
            if( CORELANGHAS(LANG_METACOMMANDS) ) ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
        } else if( LEXACCEPTWORD("LANG", REMARK_OPTIONS) ) {
            metalang();
        }
    }
    // The line end itself is left for the caller; only what stands before it is thrown away.
    if( LEXTOKENID() != TK_EOL && LEXTOKENID() != TK_EOF ) LEXDISCARDLINE();
}

bool CREMARK(unsigned lexopts) {
    TOKENID token = LEXTOKENID(lexopts);
    if( token != TK_COMMENT && token != KW_REM ) return false;
    // In the QB dialect REM with a suffix is a name, not a comment.
    if( token == KW_REM && COREISQB() && LEXTOKEN().suffix ) return false;

    // An included file may leave lex pointing to another context. The pointer is kept so that the
    // counter and the previous token are restored in the context where they were changed.
    LEXERSTATE *context = lex;
    TOKENID previous = context->previd;
    context->directives++;
    LEXADVANCE(REMARK_OPTIONS);
    if( LEXTOKENID(REMARK_OPTIONS) == '$' ) {
        LEXADVANCE(REMARK_OPTIONS);
        HMETACOMMAND();
    } else {
        LEXDISCARDLINE();
    }
    context->directives--;
    context->previd = previous;  // the preprocessed output sees no comment
    return true;
}

bool HENDBODYLINE() {
    // The order matters: the comment goes first and leaves the line end standing, the line is
    // listed, and only then is its end passed. The result of that last step tells whether the line
    // really ended.
    CREMARK();
    HLISTLINE();
    return HSKIPEMPTYSTMTS();
}
