// Built-in statements and functions by keyword: which parser takes one is settled before it begins.

#include "parser/built-ins/builtin.h"

#include "ast/const.h"
#include "ast/conv.h"
#include "ast/proc.h"
#include "core/env.h"
#include "core/error.h"
#include "core/text.h"
#include "lexer/lex.h"
#include "parser/built-ins/array.h"
#include "parser/built-ins/file.h"
#include "parser/built-ins/gfx.h"
#include "parser/built-ins/input.h"
#include "parser/built-ins/len-sizeof.h"
#include "parser/built-ins/memory.h"
#include "parser/built-ins/number.h"
#include "parser/built-ins/print.h"
#include "parser/built-ins/string.h"
#include "parser/built-ins/thread.h"
#include "parser/built-ins/variadic.h"
#include "parser/declarations/decl.h"
#include "parser/expressions/expr.h"
#include "parser/recovery.h"
#include "parser/statements/block.h"
#include "parser/statements/data.h"
#include "parser/statements/jump.h"
#include "symbols/keyword.h"

// ---- statements

// False: what stands there is no form of the statement. It may be reported already.
using STMTPARSER = bool (*)(int token);

// Parsers that know their keyword, those that report all faults themselves, and those that serve a function too
template<bool (*parse)()>
static bool byitself(int) { return parse(); }
template<void (*parse)()>
static bool always(int) {
    // These parsers return nothing, so true is given for them. False would make CBUILTINSTMT
    // refuse the statement with a syntax error of its own.
    parse();
    return true;
}
template<void (*parse)(int token)>
static bool always(int token) {
    parse(token);
    return true;
}
// For parsers that serve both uses: `isfunction` is false here, and a null result counts as a
// refused statement.
template<ASTNODEREC *(*parse)(bool isfunction)>
static bool asstatement(int) { return parse(false) != nullptr; }

// Null for a keyword that begins no statement here.
static STMTPARSER statementof(int token) {
    // Nothing is passed here. The keyword must still be the current token, because some cases look
    // at the token behind it to choose between two parsers.
    switch( token ) {
    case '?': case KW_PRINT: case KW_LPRINT:                     return CPRINTSTATEMENT;
    case KW_WRITE:                                               return always<CWRITESTATEMENT>;
    case KW_INPUT:                                               return byitself<CINPUTSTATEMENT>;
    case KW_LINE:                                                return LEXAHEADID() == KW_INPUT ? byitself<CLINEINPUTSTATEMENT> : CGRAPHICSSTATEMENT;
    case KW_VIEW:                                                return LEXAHEADID() == KW_PRINT ? asstatement<CVIEWPRINTSTATEMENT> : CGRAPHICSSTATEMENT;
    case KW_WIDTH:                                               return asstatement<CWIDTHSTATEMENT>;
    case KW_COLOR:                                               return asstatement<CCOLORSTATEMENT>;
    case KW_OPEN: case KW_CLOSE: case KW_SEEK: case KW_LOCK: case KW_UNLOCK: case KW_NAME: return CFILESTATEMENT;
    // PUT #1, , x writes to a file, whereas PUT (10, 20), image draws. Only the "#" tells them
    // apart at this place, so for these statements it can't be left out, although the file parser
    // itself would do without it.
    case KW_PUT: case KW_GET:                                    return LEXAHEADID() == '#' ? CFILESTATEMENT : CGRAPHICSSTATEMENT;
    case KW_MID:                                                 return byitself<CMIDSTATEMENT>;
    case KW_LSET: case KW_RSET:                                  return CLRSETSTATEMENT;
    case KW_RESTORE: case KW_READ: case KW_DATA:                 return always<CDATASTATEMENT>;
    case KW_GOTO: case KW_GOSUB: case KW_RETURN: case KW_RESUME: return always<CJUMPSTATEMENT>;
    case KW_ON:                                                  return always<CONSTATEMENT>;
    case KW_ERROR:                                               return always<CERRORSTATEMENT>;
    case KW_ERR:                                                 return always<CERRASSIGNSTATEMENT>;
    case KW_ERASE:                                               return always<CERASESTATEMENT>;
    case KW_SWAP:                                                return byitself<CSWAPSTATEMENT>;
    case KW_POKE:                                                return byitself<CPOKESTATEMENT>;
    // Where HHASVARARGS is false the word begins no statement at all, so CBUILTINSTMT returns
    // false without an error of its own. The two words below have no such condition.
    case KW_CVA_START:                                           return HHASVARARGS() ? CVALISTSTATEMENT : nullptr;
    case KW_CVA_END: case KW_CVA_COPY:                           return CVALISTSTATEMENT;
    case KW_PSET: case KW_PRESET: case KW_CIRCLE: case KW_PAINT: case KW_DRAW: case KW_WINDOW: case KW_PALETTE:
    case KW_SCREEN: case KW_SCREENQB:                            return CGRAPHICSSTATEMENT;
    default:                                                     return nullptr;
    }
}

bool HISBUILTINSTMT(int token) { return statementof(token) != nullptr; }

// False when there is no keyword that could begin a statement here.
static bool currentkeyword(int &token) {
    // `token` is set even when the answer is false. "?" has neither of the two keyword classes, so
    // it is let through by its id.
    TOKENCLASS cls = LEXTOKENCLASS();
    token = LEXTOKENID();
    if( cls != TKCLASS_KEYWORD && cls != TKCLASS_BUILTIN ) return token == '?';
    if( !COREISQB() ) return true;
    // In QB mode a suffix makes the word a name of the program's own, so it begins no built-in
    // statement. MID directly before "=" is such a name, too; with its parentheses, as in MID$(s,
    // 2) = t, the token behind it is another one.
    return !LEXTOKEN().suffix && (token != KW_MID || LEXAHEADID() != TK_EQ);  // MID = (LO + HI) / 2
}

bool CBUILTINSTMT(int token) {
    // A caller that passes a token has settled already that it is a keyword; the checks of
    // currentkeyword are left out then.
    if( token == TK_NONE && !currentkeyword(token) ) return false;
    if( token == KW_REM ) return COREISQB() && CREMARK();
    // The parser is chosen before anything is passed. When there is none, the caller can still try
    // other readings of the same token.
    const STMTPARSER parse = statementof(token);
    if( !parse ) return false;
    // This has to come before the parser runs, which moves on from the keyword and its chain. "?"
    // may come without a chain.
    if( SYMBCHAIN *chain = LEXTOKENCHAIN() ) HPASSOVERMISUSE(chain->sym);
    // dropped when the parser has said more
    if( !parse(token) ) HREFUSESTMT(ERR_SYNTAX_ERROR);
    // True after a refused statement as well: the keyword has settled what stands here, and the
    // fault is reported.
    return true;
}

// ---- functions

// Null after a fault: a zero goes on in its place.
using FUNCPARSER = ASTNODEREC *(*)(int token);

template<ASTNODEREC *(*parse)()>
static ASTNODEREC *byitself(int) { return parse(); }
// TYPE and IIF can yield an object, so members may follow directly behind the closing parenthesis,
// as in type<T>(3).show().
template<ASTNODEREC *(*parse)()>
static ASTNODEREC *withmembers(int) { return CPOSTFIXCHAIN(parse()); }
// With `inasm` false the parser takes the closing parenthesis itself.
template<ASTNODEREC *(*parse)(int token, bool inasm)>
static ASTNODEREC *inprogram(int token) { return parse(token, false); }
template<ASTNODEREC *(*parse)(bool isfunction)>
static ASTNODEREC *asfunction(int) { return parse(true); }

// Null for a keyword that is no function here.
static FUNCPARSER functionof(int token) {
    // These four tests rely on the order of TOKENID. Each group must stay in one piece between its
    // first and last keyword; a word put into the middle of one goes to that group's parser
    // without a case of its own.
    if( token >= KW_CBOOL && token <= KW_CUNSG ) return inprogram<CNUMCONVERSION>;
    if( token >= KW_CVD && token <= KW_CVLONGINT ) return CCVFUNCTION;
    if( token >= KW_MKD && token <= KW_MKLONGINT ) return CMKFUNCTION;
    if( token >= KW_ABS && token <= KW_ATAN2 ) return CMATHBUILTIN;
    switch( token ) {
    case KW_TYPE:                       return withmembers<CTYPEINITFUNCTION>;
    case KW_IIF:                        return withmembers<CIIFFUNCTION>;
    case KW_LEN: case KW_SIZEOF:        return inprogram<CLENSIZEOF>;
    case KW_STRING: case KW_WSTRING: case KW_ASC: case KW_CHR: case KW_WCHR: case KW_STR: case KW_WSTR: case KW_MID:
    case KW_INSTR: case KW_INSTRREV: case KW_TRIM: case KW_RTRIM: case KW_LTRIM: case KW_LCASE: case KW_UCASE:
                                        return CSTRINGFUNCTION;
    case KW_OPEN: case KW_CLOSE: case KW_SEEK: case KW_PUT: case KW_GET: case KW_INPUT: case KW_WINPUT: case KW_NAME:
                                        return CFILEFUNCTION;
    case KW_LBOUND: case KW_UBOUND:     return CARRAYBOUNDFUNCTION;
    case KW_PEEK:                       return byitself<CPEEKFUNCTION>;
    case KW_ERR:                        return byitself<CERRFUNCTION>;
    // VIEW is a function only as VIEW PRINT. The answer depends on the token behind the word, so
    // HISBUILTINFUNC holds just for the place where the lexer stands.
    case KW_VIEW:                       return LEXAHEADID() == KW_PRINT ? asfunction<CVIEWPRINTSTATEMENT> : nullptr;
    case KW_WIDTH:                      return asfunction<CWIDTHSTATEMENT>;
    case KW_COLOR:                      return asfunction<CCOLORSTATEMENT>;
    case KW_SCREEN: case KW_SCREENQB:   return byitself<CSCREENFUNCTION>;
    case KW_VA_FIRST:                   return HHASVARARGS() ? byitself<CVAFIRSTFUNCTION> : nullptr;
    case KW_CVA_ARG:                    return byitself<CVAARGFUNCTION>;
    case KW_THREADCALL:                 return byitself<CTHREADCALL>;
    case KW_POINT: case KW_IMAGECREATE: return CGRAPHICSFUNCTION;
    default:                            return nullptr;
    }
}

bool HISBUILTINFUNC(int token) { return functionof(token) != nullptr; }

// #if X = PRINT compares with the word.
static bool isplainword(int token) {
    // Outside the preprocessor a keyword is never a plain word. Inside it, "(" still makes a call,
    // and TYPE before "<" still begins type<T>(...); in front of anything else the word is text.
    if( !(parser.exprflags & EXPR_PREPROCESSOR) ) return false;
    int next = LEXAHEADID();
    return next != '(' && !(token == KW_TYPE && next == TK_LT);
}

ASTNODEREC *CBUILTINFUNC(SYMBOLREC *keyword) {
    int token = keyword->keyword.id;
    HPASSOVERMISUSE(keyword);
    // The word is passed and goes on in capitals, so print and Print both become "PRINT".
    if( isplainword(token) ) return ASTCREATESTRLIT(TXTUPPERCOPY(LEXTAKETEXT()));
    const FUNCPARSER parse = functionof(token);
    if( !parse ) return nullptr;
    // Null has two meanings here: a fault, or a call that is appended already. The flags below
    // tell them apart.
    ASTNODEREC *expr = parse(token);
    if( expr ) return expr;
    // type<T>(3).show(): a statement, and what it calls stands there already
    const bool isstatement = !(parser.exprflags & (EXPR_INSIDE | EXPR_OPERAND));
    // Inside an expression, or as an operand, a value is needed, so a zero takes the place of the
    // null. A statement gets the null, as there is nothing left to append.
    return isstatement ? nullptr : ASTCREATECONSTINT(0);
}

void HPASSFUNCNAME(int token) {
    LEXADVANCE(SYMBKEYWORDTAKESDOLLAR(token) ? LEXOPT_STRINGSUFFIX : LEXOPT_NOSUFFIX);
}

// ---- operands

// As for the arguments of a call without parentheses, the expression tells what the "(" belongs to.
ASTNODEREC *HFIRSTOPERAND(bool &inparens) {
    // The count has to start at zero, since afterwards it tells how many parentheses the
    // expression opened and left open. In COLOR (a, b) the expression ends at the comma with one
    // open, so `inparens` is true; in COLOR (a) + 1, b it closes its own, and `inparens` is false.
    parser.openparens = 0;
    parser.exprflags |= EXPR_CALLARGS;
    ASTNODEREC *expr = CEXPRMAIN();
    // The flag is for the first operand only; the ones behind it are read as ordinary expressions.
    parser.exprflags &= ~unsigned(EXPR_CALLARGS);
    inparens = parser.openparens > 0;
    // From here on the caller answers for the open parenthesis through `inparens`, so the count
    // must not reach the next expression.
    parser.openparens = 0;
    return expr;
}

// ---- file numbers

ASTNODEREC *HFILENUMBER() {
    // CEXPRMAIN gives null where no expression stands. The zero after the error lets callers build
    // their call without a test for null.
    if( ASTNODEREC *number = CEXPRMAIN() ) return number;
    ERRPOSTTOKEN(ERR_EXPECTED_FILE_NUMBER_EXPRESSION);
    return ASTCREATECONSTINT(0);
}

ASTNODEREC *HOUTPUTFILE() {
    if( !LEXACCEPTTOKEN('#') ) return ASTCREATECONSTINT(0);
    ASTNODEREC *number = HFILENUMBER();
    HEXPECTCOMMA();
    // A constant can be repeated in any number of calls, so it needs no temporary.
    if( number->kind == NODE_CONST ) return number;
    // An object that casts to a number is gone before the items are printed.
    if( ASTNODEREC *converted = ASTCREATECONV(DT_LONG, nullptr, number) ) number = converted;
    // The temporary is filled by a statement of its own, ahead of whatever the caller appends
    // next. With PRINT #f(), a, b the function f runs once, however many calls take the number.
    ASTAPPENDSTMT(ASTSPILLTOTEMP(number));
    return number;
}
