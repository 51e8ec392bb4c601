// What stands before a statement: its label, comments with commands in them, PUBLIC and PRIVATE; and
// which declaration it is.

#include "parser-decl.h"

#include "ast-branch.h"
#include "ast-proc.h"
#include "core-env.h"
#include "core-error.h"
#include "lex.h"
#include "parser-assign.h"
#include "parser-block.h"
#include "parser-const.h"
#include "parser-header.h"
#include "parser-proc.h"
#include "parser-number.h"
#include "parser-udt.h"
#include "parser-var.h"
#include "pp-include.h"
#include "symb-label.h"
#include "symb-lookup.h"

// A comment is read as it stands: no macros, no names.
static constexpr unsigned REMARK_OPTIONS  = LEXOPT_QUIET | LEXOPT_NODEFINE | LEXOPT_VERBATIM | LEXOPT_NOBLOCKCOMMENT;
// Blanks count here, so that a file name between single quotes keeps its spaces.
static constexpr unsigned FILENAME_OPTIONS = REMARK_OPTIONS | LEXOPT_BLANKS;

// ---- declarations

static bool isproc(int token) { return token >= KW_SUB && token <= KW_PROPERTY; }

// STATIC, CONST, VIRTUAL and ABSTRACT begin a procedure, or something of their own.
static void prefixed(TOKENID token, unsigned attribs) {
    // The word alone does not decide: STATIC before SUB begins a procedure, STATIC before a plain
    // name declares a variable.
    int next = LEXAHEADID();
    if( isproc(next) || next == KW_VIRTUAL || next == KW_ABSTRACT ) CPROCSTMTBEGIN(attribs);
    else if( token == KW_STATIC ) CVARDECLSTMT(attribs);
    else if( token == KW_CONST ) CCONSTDECL(attribs);
    else HREFUSESTMT(ERR_SYNTAX_ERROR);
}

// Words that begin a procedure here, and an assignment or a value elsewhere.
static bool beginsproc(TOKENID token, unsigned attribs) {
    // Behind PUBLIC or PRIVATE the word can be nothing but a declaration.
    if( attribs ) return true;
    switch( token ) {
    case KW_SUB: case KW_FUNCTION: case KW_DESTRUCTOR: case KW_PROPERTY:
        // "FUNCTION = x" sets a result. False leaves the token unread, so that keywordresult() can
        // take it.
        return !HISASSIGNMARK(LEXAHEADID());
    case KW_CONSTRUCTOR:  // inside a procedure it is a call of another constructor, unless it names a type
        return HINMODULECODE() || LEXAHEADCLASS() == TKCLASS_IDENTIFIER;
    default:
        // This is OPERATOR. In module code "OPERATOR =" declares the operator of that name, while
        // inside a procedure the same words set the result.
        return HINMODULECODE() || !HISASSIGNMARK(LEXAHEADID());
    }
}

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
    // In the qb dialect a word with a type suffix is a name, even if the bare word is a keyword.
    if( COREISQB() && LEXTOKEN().suffix ) return false;
    // Relies on the DEF words being neighbours in the token list, with KW_DEFBYTE first and
    // KW_DEFSTR last.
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
        // PUBLIC and PRIVATE count at module level only; elsewhere the declaration is parsed as if
        // neither stood there.
        if( !HMODULELEVELONLY() ) attribs = 0;
        LEXADVANCE(LEXOPT_NOSUFFIX);
        return declaration(attribs);
    }
    default:
        return declaration(0);
    }
}

// ---- labels

static SYMBOLREC *definelabel() {
    // Null means a duplicate, which is reported here. The token is not passed, so the callers
    // decide how to go on.
    SYMBOLREC *label = SYMBNEWLABEL(LEXTOKENTEXT(), SYMBOPT_DECLARE | SYMBOPT_UNIQUEALIAS);
    if( !label ) ERRPOSTLINE(ERR_DUPLICATED_DEFINITION, LEXTOKENTEXT());
    return label;
}

static SYMBOLREC *namedlabel() {
    // A name is a label only when a statement separator directly follows it.
    if( LEXAHEADID() != TK_STMTSEP ) return nullptr;
    if( HREFUSEPLACE(STMT_CODE) ) return nullptr;
    if( SYMBFINDBYCLASS(LEXTOKENCHAIN(), SYMB_PROC) ) return nullptr;  // a call
    SYMBOLREC *label = definelabel();
    // Passes the name, then the separator, also when the label was a duplicate.
    LEXADVANCE(LEXOPT_NOSUFFIX);
    LEXADVANCE();
    return label;
}

// Where every line has a number, the first CASE has one too.
static SYMBOLREC *numericlabel() {
    if( HBLOCKTOP(KW_SELECT, false) || HCHECKSTMTALLOWED(STMT_CODE) ) {
        if( !CORELANGHAS(LANG_NUMBER_LABELS) ) {
            ERRPOSTLANGONLY(LANG_NUMBER_LABELS);
        } else if( SYMBOLREC *label = definelabel() ) {
            LEXADVANCE();
            return label;
        }
    }
    // Reached when no label could be made: the whole statement is dropped instead of being read
    // without its number.
    HSKIPSTMT();
    return nullptr;
}

bool CLINELABEL() {
    TOKENCLASS cls = LEXTOKENCLASS();
    SYMBOLREC *label = cls == TKCLASS_IDENTIFIER ? namedlabel() : cls == TKCLASS_NUMBER ? numericlabel() : nullptr;
    // A number counts as a statement even when its label failed.
    if( cls == TKCLASS_NUMBER ) env.stmtcount++;
    if( !label ) return false;

    ASTAPPENDSTMT(ASTCREATELABEL(label));
    // A local label must not become the last label of the module.
    if( !(label->attrib & ATTR_LOCAL) ) symb.lastlabel = label;
    // The label is older than what the rest of the line declares.
    if( cls == TKCLASS_IDENTIFIER ) env.stmtcount++;
    return true;
}

// ---- comments

static void setdynamic(bool dynamic) {
    if( !CORELANGHAS(LANG_METACOMMANDS) ) return ERRPOSTLANGONLY(LANG_METACOMMANDS);
    LEXADVANCE();
    env.dynamicarrays = dynamic;
    // The preprocessed output does not see comments, so a command that changes the meaning of the
    // program is written out again.
    if( env.preprocessed ) LEXPPOUTTEXT(dynamic ? "'$dynamic" : "'$static");
}

// '$INCLUDE: 'file'. False after an error.
static bool readfilename(std::string &name) {
    // Two forms are taken: a string in double quotes, or a name in single quotes. In the second
    // the opening quote arrives as a comment token, and the raw text runs up to the closing quote,
    // which must be there.
    if( LEXTOKENCLASS() == TKCLASS_STRING ) {
        name = LEXTAKETEXT();
        return true;
    }
    if( LEXTOKENID(FILENAME_OPTIONS) != TK_COMMENT ) return false;
    LEXADVANCE(FILENAME_OPTIONS);
    name = LEXRAWTEXTUNTIL('\'');
    return LEXACCEPTTOKEN('\'', FILENAME_OPTIONS);
}

static void metainclude() {
    if( !CORELANGHAS(LANG_METACOMMANDS) ) return ERRPOSTLANGONLY(LANG_METACOMMANDS);
    LEXADVANCE();
    bool once = LEXACCEPTWORD("ONCE", LEXOPT_NOSUFFIX);
    std::string name;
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
    if( env.preprocessed ) LEXPPOUTTEXT("'$lang: \"" + std::string(CORELANGNAME(lang)) + "\"");
    COREOPTIONDIRECTIVE(OPT_LANG, lang);
}

static void HMETACOMMAND() {
    switch( LEXTOKENID() ) {
    case KW_DYNAMIC: setdynamic(true); break;
    case KW_STATIC:  setdynamic(false); break;
    case KW_INCLUDE: metainclude(); break;
    default:
        // Only reserved words are reported, and only where the dialect has metacommands. Another
        // word behind "$" is taken as ordinary comment text, so '$foo passes silently.
        if( LEXTOKENCLASS() == TKCLASS_KEYWORD || LEXTOKENCLASS() == TKCLASS_BUILTIN ) {
            if( CORELANGHAS(LANG_METACOMMANDS) ) ERRPOSTTOKEN(ERR_SYNTAX_ERROR);
        } else if( LEXACCEPTWORD("LANG") ) {
            metalang();
        }
    }
    if( LEXTOKENID() != TK_EOL && LEXTOKENID() != TK_EOF ) LEXDISCARDLINE();
}

bool CREMARK(unsigned lexopts) {
    TOKENID token = LEXTOKENID(lexopts);
    if( token != TK_COMMENT && token != KW_REM ) return false;
    // In the qb dialect REM with a suffix is a name and begins no comment.
    if( token == KW_REM && COREISQB() && LEXTOKEN().suffix ) return false;

    // Held in a local so that the counter and previd are restored in the state where they were
    // changed, even if a command such as '$INCLUDE makes `lex` point to another.
    LEXERSTATE *context = lex;
    TOKENID previous = context->previd;
    context->directives++;
    LEXADVANCE(REMARK_OPTIONS);
    if( LEXTOKENID(REMARK_OPTIONS) == '$' ) {
        LEXADVANCE();
        HMETACOMMAND();
    } else {
        LEXDISCARDLINE();
    }
    context->directives--;
    context->previd = previous;  // the preprocessed output sees no comment
    return true;
}

// Passes an optional comment, lists the line, then passes the empty statements. CENUMDECL and
// enumline() take false as a sign that something else still stands on the line.
bool HENDBODYLINE() {
    CREMARK();
    HLISTLINE();
    return HSKIPEMPTYSTMTS();
}
