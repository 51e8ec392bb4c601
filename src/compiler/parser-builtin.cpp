// Built-in statements and functions by keyword.
//
// LINE and VIEW serve two parsers: they are offered to the console first, then to graphics.

#include "parser-builtin.h"

#include "ast-const.h"
#include "ast-conv.h"
#include "ast-proc.h"
#include "core-env.h"
#include "core-error.h"
#include "core-text.h"
#include "lex.h"
#include "parser-block.h"
#include "parser-decl.h"
#include "parser-expr.h"
#include "parser-file.h"
#include "parser-gfx.h"
#include "parser-input.h"
#include "parser-jump.h"
#include "parser-memory.h"
#include "parser-number.h"
#include "parser-print.h"
#include "parser-string.h"
#include "parser-thread.h"
#include "parser-variadic.h"

// ---- statements

using STMTPARSER = bool (*)(int token);

// Of parsers that know their keyword, and of those that serve a function of the same name too
template<bool (*parse)()>
static bool byitself(int) { return parse(); }
// The parser's node serves only as a yes or no here: null means that it declined or failed, and
// CBUILTINSTMT tells the two apart by whether tokens were consumed.
template<ASTNODEREC *(*parse)(bool isfunction)>
static bool asstatement(int) { return parse(false) != nullptr; }

// Null for a keyword that begins no statement.
static STMTPARSER parserof(int token) {
    switch( token ) {
    case '?': case KW_PRINT: case KW_LPRINT:                     return CPRINTSTATEMENT;
    case KW_WRITE:                                               return byitself<CWRITESTATEMENT>;
    case KW_INPUT:                                               return byitself<CINPUTSTATEMENT>;
    case KW_LINE:                                                return byitself<CLINEINPUTSTATEMENT>;
    case KW_VIEW:                                                return asstatement<CVIEWPRINTSTATEMENT>;
    case KW_WIDTH:                                               return asstatement<CWIDTHSTATEMENT>;
    case KW_COLOR:                                               return asstatement<CCOLORSTATEMENT>;
    case KW_OPEN: case KW_CLOSE: case KW_SEEK: case KW_LOCK: case KW_UNLOCK: case KW_NAME: return CFILESTATEMENT;
    // One token of look-ahead decides: PUT #1 goes to the file parser, PUT (x, y) to graphics.
    case KW_PUT: case KW_GET:                                    return LEXAHEADID() == '#' ? CFILESTATEMENT : CGRAPHICSSTATEMENT;
    case KW_MID:                                                 return byitself<CMIDSTATEMENT>;
    case KW_LSET: case KW_RSET:                                  return CLRSETSTATEMENT;
    case KW_RESTORE: case KW_READ: case KW_DATA:                 return CDATASTATEMENT;
    case KW_GOTO: case KW_GOSUB: case KW_RETURN: case KW_RESUME: return CJUMPSTATEMENT;
    case KW_ON:                                                  return byitself<CONSTATEMENT>;
    case KW_ERROR:                                               return byitself<CERRORSTATEMENT>;
    case KW_ERR:                                                 return byitself<CERRASSIGNSTATEMENT>;
    case KW_ERASE:                                               return byitself<CERASESTATEMENT>;
    case KW_SWAP:                                                return byitself<CSWAPSTATEMENT>;
    case KW_POKE:                                                return byitself<CPOKESTATEMENT>;
    case KW_CVA_START: case KW_CVA_END: case KW_CVA_COPY:        return CVALISTSTATEMENT;
    case KW_PSET: case KW_PRESET: case KW_CIRCLE: case KW_PAINT: case KW_DRAW: case KW_WINDOW: case KW_PALETTE:
    case KW_SCREEN: case KW_SCREENQB:                            return CGRAPHICSSTATEMENT;
    default:                                                     return nullptr;
    }
}

// False when there is no keyword that could begin a statement here.
static bool currentkeyword(int &token) {
    TOKENCLASS cls = LEXTOKENCLASS();
    token = LEXTOKENID();
    // "?" is not of a keyword class and still begins a statement, as the short form of PRINT. The
    // id is stored in token even when the answer is false.
    if( cls != TKCLASS_KEYWORD && cls != TKCLASS_BUILTIN ) return token == '?';
    // In the QB dialect a keyword with a type suffix is not taken as the start of a statement.
    return !COREISQB() || !LEXTOKEN().suffix;
}

bool CBUILTINSTMT(int token) {
    // Only a call without a token reads the current one and tests its class and suffix; a token
    // given by the caller skips both tests.
    if( token == TK_NONE && !currentkeyword(token) ) return false;
    // REM is answered before the table, which has no entry for it. Outside QB the result is false.
    if( token == KW_REM ) return COREISQB() && CREMARK();
    const STMTPARSER parse = parserof(token);
    if( !parse ) return false;
    // A refused place counts as handled, so the caller does not try the statement as something
    // else.
    if( HREFUSEPLACE(STMT_CODE) ) return true;

    // The count of lexer advances shows later whether a parser that returned false had consumed
    // anything.
    const unsigned start = lex->advances;
    // The graphics parser gets its turn only while nothing has been consumed. For LINE, the input
    // parser declines first and leaves the tokens as they were; had it failed halfway, graphics
    // would start in the middle of the statement.
    if( parse(token) || (lex->advances == start && CGRAPHICSSTATEMENT(token)) ) return true;
    if( lex->advances == start ) return false;
    ERRPOSTTOKEN(ERR_SYNTAX_ERROR);  // dropped when the parser has said more
    HSKIPSTMT();
    return true;
}

// ---- functions

static ASTNODEREC *dispatchfunc(int token) {
    // These four tests rely on the order of TOKENID. KW_CBOOL to KW_CUNSG is 401 to 415, so
    // KW_CPTR (416) and KW_CAST (417) lie outside and end in the null of the default.
    if( token >= KW_CBOOL && token <= KW_CUNSG ) return CNUMCONVERSION(token);
    if( token >= KW_CVD && token <= KW_CVLONGINT ) return CCVFUNCTION(token);
    if( token >= KW_MKD && token <= KW_MKLONGINT ) return CMKFUNCTION(token);
    if( token >= KW_ABS && token <= KW_ATAN2 ) return CMATHBUILTIN(token);
    switch( token ) {
    case KW_TYPE: return CPOSTFIXCHAIN(CTYPEINITFUNCTION());
    case KW_IIF:  return CPOSTFIXCHAIN(CIIFFUNCTION());
    // At 465 and 466 these two lie beyond the range that ends with KW_ATAN2 (462), so they need a
    // case of their own to reach the same parser.
    case KW_LEN: case KW_SIZEOF: return CMATHBUILTIN(token);
    case KW_STRING: case KW_WSTRING: case KW_ASC: case KW_CHR: case KW_WCHR: case KW_STR: case KW_WSTR: case KW_MID:
    case KW_INSTR: case KW_INSTRREV: case KW_TRIM: case KW_RTRIM: case KW_LTRIM: case KW_LCASE: case KW_UCASE:
        return CSTRINGFUNCTION(token);
    case KW_OPEN: case KW_CLOSE: case KW_SEEK: case KW_PUT: case KW_GET: case KW_INPUT: case KW_WINPUT: case KW_NAME:
        return CFILEFUNCTION(token);
    case KW_LBOUND: case KW_UBOUND:    return CARRAYBOUNDFUNCTION(token);
    case KW_PEEK:                      return CPEEKFUNCTION();
    case KW_ERR:                       return CERRFUNCTION();
    case KW_VIEW:                      return CVIEWPRINTSTATEMENT(true);
    case KW_WIDTH:                     return CWIDTHSTATEMENT(true);
    case KW_COLOR:                     return CCOLORSTATEMENT(true);
    case KW_SCREEN: case KW_SCREENQB:  return CSCREENFUNCTION();
    case KW_VA_FIRST:                  return CVAFIRSTFUNCTION();
    case KW_CVA_ARG:                   return CVAARGFUNCTION();
    case KW_THREADCALL:                return CTHREADCALL();
    case KW_POINT: case KW_IMAGECREATE: return CGRAPHICSFUNCTION(token);
    default:                           return nullptr;
    }
}

// #if X = PRINT compares with the word.
static bool isplainword(int token) {
    if( !(parser.exprflags & EXPR_PREPROCESSOR) ) return false;
    int next = LEXAHEADID();
    // An opening parenthesis means a call, and TYPE followed by "<" is also left to its function
    // parser.
    return next != '(' && !(token == KW_TYPE && next == TK_LT);
}

ASTNODEREC *CBUILTINFUNC(SYMBOLREC *keyword) {
    int token = keyword->keyword.id;
    if( isplainword(token) ) return ASTCREATESTRLIT(TXTUPPERCOPY(LEXTAKETEXT()));
    const unsigned start = lex->advances;
    ASTNODEREC *expr = dispatchfunc(token);
    // Null is passed on only if no token was consumed. After a failure further on, a constant 0
    // takes the place of the expression, which keeps the promise made in the header.
    return expr || lex->advances == start ? expr : ASTCREATECONSTINT(0);
}

// ---- file numbers

ASTNODEREC *HFILENUMBER() {
    if( ASTNODEREC *number = CEXPRMAIN() ) return number;
    // The zero lets the caller go on parsing after the report.
    ERRPOSTTOKEN(ERR_EXPECTED_FILE_NUMBER_EXPRESSION);
    return ASTCREATECONSTINT(0);
}

ASTNODEREC *HOUTPUTFILE() {
    if( !LEXACCEPTTOKEN('#') ) return ASTCREATECONSTINT(0);
    ASTNODEREC *number = HFILENUMBER();
    HEXPECTCOMMA();
    // A constant needs no temporary, and the zero that follows an error leaves here too.
    if( number->kind == NODE_CONST ) return number;
    // An object that casts to a number is gone before the items are printed.
    if( ASTNODEREC *converted = ASTCREATECONV(DT_LONG, nullptr, number) ) number = converted;
    // Appending the spill now fixes the moment of evaluation: it comes before whatever the caller
    // appends for the items. If no conversion was possible, the unconverted number is spilled.
    ASTAPPENDSTMT(ASTSPILLTOTEMP(number));
    return number;
}
