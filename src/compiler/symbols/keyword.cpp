/*
 * Enters the names that the language brings along: the keywords, FALSE and TRUE, and the type of
 * variadic argument lists. One table of rows feeds both the symbols, which SYMBINITKEYWORDS makes,
 * and an index by token number, which is built at compile time and answers what a token's text is
 * and whether "$" may follow it. A static_assert over that index stops the build when two tokens
 * clash. In the qb dialect many names get "__" in front, in all three groups through the same
 * helper.
 */
#include "symbols/keyword.h"

#include "symbols/const.h"
#include "symbols/struct.h"
#include "symbols/typedef.h"

// ---- keywords

namespace {
// Bits of a row's flags, combined where it needs two, as in MKSHORT. QBPREFIX and QBONLY take
// effect while the symbols are made, DOLLAR in SYMBKEYWORDTAKESDOLLAR, and STRINGFUNC in both
// places.
enum KEYWORDFLAG : unsigned {
    QBPREFIX   = 1,  // `qb` spells it with "__" in front: old programs use the name themselves
    STRINGFUNC = 2,  // a string function: "$" belongs to its name
    QBONLY     = 4,
    // Unlike STRINGFUNC, it gives the symbol neither the string type nor the suffix attribute.
    DOLLAR     = 8   // "$" may follow all the same
};

// `name` is written in capitals, as SYMBNEWKEYWORD asks for its case to be kept. The "__" of the
// dialect is not part of it; a row that shows one, such as __THISCALL, has it in all dialects.
struct KEYWORDROW {
    const char *name;
    TOKENID     id;
    TOKENCLASS  cls;
    unsigned    flags;
};
}

// Each row needs a token number of its own, so a word with two meanings takes two rows. SCREEN is
// KW_SCREEN outside qb; in qb that row becomes __SCREEN, and the second row, left out elsewhere,
// gives the plain word to KW_SCREENQB. A new keyword needs its number in lexer/token.h and a row
// here, with QBPREFIX if old programs may use the word as a name.
static constexpr KEYWORDROW keywords[] = {
    { "AND",          KW_AND,         TKCLASS_OPERATOR, 0 },
    { "OR",           KW_OR,          TKCLASS_OPERATOR, 0 },
    { "ANDALSO",      KW_ANDALSO,     TKCLASS_OPERATOR, 0 },
    { "ORELSE",       KW_ORELSE,      TKCLASS_OPERATOR, 0 },
    { "XOR",          KW_XOR,         TKCLASS_OPERATOR, 0 },
    { "EQV",          KW_EQV,         TKCLASS_OPERATOR, 0 },
    { "IMP",          KW_IMP,         TKCLASS_OPERATOR, 0 },
    { "NOT",          KW_NOT,         TKCLASS_OPERATOR, 0 },
    { "MOD",          KW_MOD,         TKCLASS_OPERATOR, 0 },
    { "SHL",          KW_SHL,         TKCLASS_OPERATOR, QBPREFIX },
    { "SHR",          KW_SHR,         TKCLASS_OPERATOR, QBPREFIX },
    { "NEW",          KW_NEW,         TKCLASS_OPERATOR, QBPREFIX },
    { "DELETE",       KW_DELETE,      TKCLASS_OPERATOR, QBPREFIX },
    { "REM",          KW_REM,         TKCLASS_KEYWORD,  0 },
    { "DIM",          KW_DIM,         TKCLASS_KEYWORD,  0 },
    { "ABS",          KW_ABS,         TKCLASS_KEYWORD,  0 },
    { "SGN",          KW_SGN,         TKCLASS_KEYWORD,  0 },
    { "FIX",          KW_FIX,         TKCLASS_KEYWORD,  0 },
    { "FRAC",         KW_FRAC,        TKCLASS_KEYWORD,  QBPREFIX },
    { "INT",          KW_INT,         TKCLASS_KEYWORD,  0 },
    { "STATIC",       KW_STATIC,      TKCLASS_KEYWORD,  0 },
    { "SHARED",       KW_SHARED,      TKCLASS_KEYWORD,  0 },
    { "BOOLEAN",      KW_BOOLEAN,     TKCLASS_KEYWORD,  QBPREFIX },
    { "BYTE",         KW_BYTE,        TKCLASS_KEYWORD,  QBPREFIX },
    { "UBYTE",        KW_UBYTE,       TKCLASS_KEYWORD,  QBPREFIX },
    { "SHORT",        KW_SHORT,       TKCLASS_KEYWORD,  QBPREFIX },
    { "USHORT",       KW_USHORT,      TKCLASS_KEYWORD,  QBPREFIX },
    { "INTEGER",      KW_INTEGER,     TKCLASS_KEYWORD,  0 },
    { "UINTEGER",     KW_UINTEGER,    TKCLASS_KEYWORD,  QBPREFIX },
    { "LONG",         KW_LONG,        TKCLASS_KEYWORD,  0 },
    { "ULONG",        KW_ULONG,       TKCLASS_KEYWORD,  QBPREFIX },
    { "LONGINT",      KW_LONGINT,     TKCLASS_KEYWORD,  QBPREFIX },
    { "ULONGINT",     KW_ULONGINT,    TKCLASS_KEYWORD,  QBPREFIX },
    { "SINGLE",       KW_SINGLE,      TKCLASS_KEYWORD,  0 },
    { "DOUBLE",       KW_DOUBLE,      TKCLASS_KEYWORD,  0 },
    { "STRING",       KW_STRING,      TKCLASS_KEYWORD,  STRINGFUNC },
    { "ZSTRING",      KW_ZSTRING,     TKCLASS_KEYWORD,  QBPREFIX },
    { "WSTRING",      KW_WSTRING,     TKCLASS_KEYWORD,  QBPREFIX },
    { "UNSIGNED",     KW_UNSIGNED,    TKCLASS_KEYWORD,  QBPREFIX },
    { "ANY",          KW_ANY,         TKCLASS_KEYWORD,  0 },
    { "PTR",          KW_PTR,         TKCLASS_KEYWORD,  QBPREFIX },
    { "POINTER",      KW_POINTER,     TKCLASS_KEYWORD,  QBPREFIX },
    { "TYPEOF",       KW_TYPEOF,      TKCLASS_KEYWORD,  QBPREFIX },
    { "WHILE",        KW_WHILE,       TKCLASS_KEYWORD,  0 },
    { "UNTIL",        KW_UNTIL,       TKCLASS_KEYWORD,  0 },
    { "WEND",         KW_WEND,        TKCLASS_KEYWORD,  0 },
    { "CONTINUE",     KW_CONTINUE,    TKCLASS_KEYWORD,  QBPREFIX },
    { "CBOOL",        KW_CBOOL,       TKCLASS_KEYWORD,  QBPREFIX },
    { "CBYTE",        KW_CBYTE,       TKCLASS_KEYWORD,  QBPREFIX },
    { "CSHORT",       KW_CSHORT,      TKCLASS_KEYWORD,  QBPREFIX },
    { "CINT",         KW_CINT,        TKCLASS_KEYWORD,  0 },
    { "CLNG",         KW_CLNG,        TKCLASS_KEYWORD,  0 },
    { "CLNGINT",      KW_CLNGINT,     TKCLASS_KEYWORD,  QBPREFIX },
    { "CUBYTE",       KW_CUBYTE,      TKCLASS_KEYWORD,  QBPREFIX },
    { "CUSHORT",      KW_CUSHORT,     TKCLASS_KEYWORD,  QBPREFIX },
    { "CUINT",        KW_CUINT,       TKCLASS_KEYWORD,  QBPREFIX },
    { "CULNG",        KW_CULNG,       TKCLASS_KEYWORD,  QBPREFIX },
    { "CULNGINT",     KW_CULNGINT,    TKCLASS_KEYWORD,  QBPREFIX },
    { "CSNG",         KW_CSNG,        TKCLASS_KEYWORD,  0 },
    { "CDBL",         KW_CDBL,        TKCLASS_KEYWORD,  0 },
    { "CSIGN",        KW_CSIGN,       TKCLASS_KEYWORD,  QBPREFIX },
    { "CUNSG",        KW_CUNSG,       TKCLASS_KEYWORD,  QBPREFIX },
    { "CPTR",         KW_CPTR,        TKCLASS_KEYWORD,  QBPREFIX },
    { "CAST",         KW_CAST,        TKCLASS_KEYWORD,  QBPREFIX },
    { "CALL",         KW_CALL,        TKCLASS_KEYWORD,  0 },
    { "BYVAL",        KW_BYVAL,       TKCLASS_KEYWORD,  0 },
    { "BYREF",        KW_BYREF,       TKCLASS_KEYWORD,  0 },
    { "AS",           KW_AS,          TKCLASS_KEYWORD,  0 },
    { "DECLARE",      KW_DECLARE,     TKCLASS_KEYWORD,  0 },
    { "GOTO",         KW_GOTO,        TKCLASS_KEYWORD,  0 },
    { "CONST",        KW_CONST,       TKCLASS_KEYWORD,  0 },
    { "FOR",          KW_FOR,         TKCLASS_KEYWORD,  0 },
    { "STEP",         KW_STEP,        TKCLASS_KEYWORD,  0 },
    { "NEXT",         KW_NEXT,        TKCLASS_KEYWORD,  0 },
    { "TO",           KW_TO,          TKCLASS_KEYWORD,  0 },
    { "TYPE",         KW_TYPE,        TKCLASS_KEYWORD,  0 },
    { "UNION",        KW_UNION,       TKCLASS_KEYWORD,  QBPREFIX },
    { "END",          KW_END,         TKCLASS_KEYWORD,  0 },
    { "SUB",          KW_SUB,         TKCLASS_KEYWORD,  0 },
    { "FUNCTION",     KW_FUNCTION,    TKCLASS_KEYWORD,  0 },
    { "CDECL",        KW_CDECL,       TKCLASS_KEYWORD,  0 },
    { "STDCALL",      KW_STDCALL,     TKCLASS_KEYWORD,  0 },
    { "__THISCALL",   KW_THISCALL,    TKCLASS_KEYWORD,  0 },
    { "__FASTCALL",   KW_FASTCALL,    TKCLASS_KEYWORD,  0 },
    { "PASCAL",       KW_PASCAL,      TKCLASS_KEYWORD,  0 },
    { "ALIAS",        KW_ALIAS,       TKCLASS_KEYWORD,  0 },
    { "LIB",          KW_LIB,         TKCLASS_KEYWORD,  0 },
    { "LET",          KW_LET,         TKCLASS_KEYWORD,  0 },
    { "EXIT",         KW_EXIT,        TKCLASS_KEYWORD,  0 },
    { "DO",           KW_DO,          TKCLASS_KEYWORD,  0 },
    { "LOOP",         KW_LOOP,        TKCLASS_KEYWORD,  0 },
    { "RETURN",       KW_RETURN,      TKCLASS_KEYWORD,  0 },
    { "IF",           KW_IF,          TKCLASS_KEYWORD,  0 },
    { "THEN",         KW_THEN,        TKCLASS_KEYWORD,  0 },
    { "ELSE",         KW_ELSE,        TKCLASS_KEYWORD,  0 },
    { "ELSEIF",       KW_ELSEIF,      TKCLASS_KEYWORD,  0 },
    { "ENDIF",        KW_ENDIF,       TKCLASS_KEYWORD,  0 },
    { "SELECT",       KW_SELECT,      TKCLASS_KEYWORD,  0 },
    { "CASE",         KW_CASE,        TKCLASS_KEYWORD,  0 },
    { "IS",           KW_IS,          TKCLASS_KEYWORD,  0 },
    { "USING",        KW_USING,       TKCLASS_KEYWORD,  0 },
    { "LEN",          KW_LEN,         TKCLASS_BUILTIN,  0 },
    { "PEEK",         KW_PEEK,        TKCLASS_KEYWORD,  0 },
    { "POKE",         KW_POKE,        TKCLASS_KEYWORD,  0 },
    { "SWAP",         KW_SWAP,        TKCLASS_KEYWORD,  0 },
    { "COMMON",       KW_COMMON,      TKCLASS_KEYWORD,  0 },
    { "ENUM",         KW_ENUM,        TKCLASS_KEYWORD,  0 },
    { "ASM",          KW_ASM,         TKCLASS_KEYWORD,  QBPREFIX },
    { "EXTERN",       KW_EXTERN,      TKCLASS_KEYWORD,  QBPREFIX },
    { "WITH",         KW_WITH,        TKCLASS_KEYWORD,  QBPREFIX },
    { "SCOPE",        KW_SCOPE,       TKCLASS_KEYWORD,  QBPREFIX },
    { "PUBLIC",       KW_PUBLIC,      TKCLASS_KEYWORD,  QBPREFIX },
    { "PRIVATE",      KW_PRIVATE,     TKCLASS_KEYWORD,  QBPREFIX },
    { "PROTECTED",    KW_PROTECTED,   TKCLASS_KEYWORD,  QBPREFIX },
    { "PROCPTR",      KW_PROCPTR,     TKCLASS_KEYWORD,  QBPREFIX },
    { "NAMESPACE",    KW_NAMESPACE,   TKCLASS_KEYWORD,  QBPREFIX },
    { "EXPORT",       KW_EXPORT,      TKCLASS_KEYWORD,  QBPREFIX },
    { "IMPORT",       KW_IMPORT,      TKCLASS_KEYWORD,  QBPREFIX },
    { "OVERLOAD",     KW_OVERLOAD,    TKCLASS_KEYWORD,  QBPREFIX },
    { "CONSTRUCTOR",  KW_CONSTRUCTOR, TKCLASS_KEYWORD,  QBPREFIX },
    { "DESTRUCTOR",   KW_DESTRUCTOR,  TKCLASS_KEYWORD,  QBPREFIX },
    { "OPERATOR",     KW_OPERATOR,    TKCLASS_KEYWORD,  QBPREFIX },
    { "PROPERTY",     KW_PROPERTY,    TKCLASS_KEYWORD,  QBPREFIX },
    { "CLASS",        KW_CLASS,       TKCLASS_KEYWORD,  QBPREFIX },
    { "EXTENDS",      KW_EXTENDS,     TKCLASS_KEYWORD,  QBPREFIX },
    { "IMPLEMENTS",   KW_IMPLEMENTS,  TKCLASS_KEYWORD,  QBPREFIX },
    { "BASE",         KW_BASE,        TKCLASS_KEYWORD,  QBPREFIX },
    { "VIRTUAL",      KW_VIRTUAL,     TKCLASS_KEYWORD,  QBPREFIX },
    { "ABSTRACT",     KW_ABSTRACT,    TKCLASS_KEYWORD,  QBPREFIX },
    { "VAR",          KW_VAR,         TKCLASS_KEYWORD,  QBPREFIX },
    { "IIF",          KW_IIF,         TKCLASS_KEYWORD,  QBPREFIX },
    { "VA_FIRST",     KW_VA_FIRST,    TKCLASS_KEYWORD,  QBPREFIX },
    { "DATA",         KW_DATA,        TKCLASS_BUILTIN,  0 },
    { "FIELD",        KW_FIELD,       TKCLASS_BUILTIN,  0 },
    { "LOCAL",        KW_LOCAL,       TKCLASS_BUILTIN,  0 },
    { "DEFINED",      KW_DEFINED,     TKCLASS_BUILTIN,  0 },
    { "SIZEOF",       KW_SIZEOF,      TKCLASS_BUILTIN,  QBPREFIX },
    { "STRPTR",       KW_STRPTR,      TKCLASS_BUILTIN,  0 },
    { "VARPTR",       KW_VARPTR,      TKCLASS_BUILTIN,  0 },
    { "DYNAMIC",      KW_DYNAMIC,     TKCLASS_BUILTIN,  0 },
    { "INCLUDE",      KW_INCLUDE,     TKCLASS_BUILTIN,  0 },
    { "GOSUB",        KW_GOSUB,       TKCLASS_BUILTIN,  0 },
    { "DEFBYTE",      KW_DEFBYTE,     TKCLASS_BUILTIN,  QBPREFIX },
    { "DEFUBYTE",     KW_DEFUBYTE,    TKCLASS_BUILTIN,  QBPREFIX },
    { "DEFSHORT",     KW_DEFSHORT,    TKCLASS_BUILTIN,  QBPREFIX },
    { "DEFUSHORT",    KW_DEFUSHORT,   TKCLASS_BUILTIN,  QBPREFIX },
    { "DEFINT",       KW_DEFINT,      TKCLASS_BUILTIN,  0 },
    { "DEFUINT",      KW_DEFUINT,     TKCLASS_BUILTIN,  QBPREFIX },
    { "DEFLNG",       KW_DEFLNG,      TKCLASS_BUILTIN,  0 },
    { "DEFULNG",      KW_DEFULNG,     TKCLASS_BUILTIN,  QBPREFIX },
    { "DEFLONGINT",   KW_DEFLONGINT,  TKCLASS_BUILTIN,  QBPREFIX },
    { "DEFULONGINT",  KW_DEFULONGINT, TKCLASS_BUILTIN,  QBPREFIX },
    { "DEFSNG",       KW_DEFSNG,      TKCLASS_BUILTIN,  0 },
    { "DEFDBL",       KW_DEFDBL,      TKCLASS_BUILTIN,  0 },
    { "DEFSTR",       KW_DEFSTR,      TKCLASS_BUILTIN,  0 },
    { "OPTION",       KW_OPTION,      TKCLASS_BUILTIN,  0 },
    { "EXPLICIT",     KW_EXPLICIT,    TKCLASS_BUILTIN,  QBPREFIX },
    { "SADD",         KW_SADD,        TKCLASS_BUILTIN,  0 },
    { "ON",           KW_ON,          TKCLASS_BUILTIN,  0 },
    { "ERROR",        KW_ERROR,       TKCLASS_BUILTIN,  0 },
    { "SIN",          KW_SIN,         TKCLASS_BUILTIN,  0 },
    { "ASIN",         KW_ASIN,        TKCLASS_BUILTIN,  QBPREFIX },
    { "COS",          KW_COS,         TKCLASS_BUILTIN,  0 },
    { "ACOS",         KW_ACOS,        TKCLASS_BUILTIN,  QBPREFIX },
    { "TAN",          KW_TAN,         TKCLASS_BUILTIN,  0 },
    { "ATN",          KW_ATN,         TKCLASS_BUILTIN,  0 },
    { "SQR",          KW_SQR,         TKCLASS_BUILTIN,  0 },
    { "LOG",          KW_LOG,         TKCLASS_BUILTIN,  0 },
    { "EXP",          KW_EXP,         TKCLASS_BUILTIN,  0 },
    { "ATAN2",        KW_ATAN2,       TKCLASS_BUILTIN,  QBPREFIX },
    { "RESUME",       KW_RESUME,      TKCLASS_BUILTIN,  0 },
    { "ERR",          KW_ERR,         TKCLASS_BUILTIN,  0 },
    { "REDIM",        KW_REDIM,       TKCLASS_BUILTIN,  0 },
    { "ERASE",        KW_ERASE,       TKCLASS_BUILTIN,  0 },
    { "LBOUND",       KW_LBOUND,      TKCLASS_BUILTIN,  0 },
    { "UBOUND",       KW_UBOUND,      TKCLASS_BUILTIN,  0 },
    { "STR",          KW_STR,         TKCLASS_BUILTIN,  STRINGFUNC },
    { "CVD",          KW_CVD,         TKCLASS_BUILTIN,  0 },
    { "CVS",          KW_CVS,         TKCLASS_BUILTIN,  0 },
    { "CVI",          KW_CVI,         TKCLASS_BUILTIN,  0 },
    { "CVL",          KW_CVL,         TKCLASS_BUILTIN,  0 },
    { "CVSHORT",      KW_CVSHORT,     TKCLASS_BUILTIN,  QBPREFIX },
    { "CVLONGINT",    KW_CVLONGINT,   TKCLASS_BUILTIN,  QBPREFIX },
    { "MKD",          KW_MKD,         TKCLASS_BUILTIN,  STRINGFUNC },
    { "MKS",          KW_MKS,         TKCLASS_BUILTIN,  STRINGFUNC },
    { "MKI",          KW_MKI,         TKCLASS_BUILTIN,  STRINGFUNC },
    { "MKL",          KW_MKL,         TKCLASS_BUILTIN,  STRINGFUNC },
    { "MKSHORT",      KW_MKSHORT,     TKCLASS_BUILTIN,  QBPREFIX | DOLLAR },
    { "MKLONGINT",    KW_MKLONGINT,   TKCLASS_BUILTIN,  QBPREFIX | DOLLAR },
    { "WSTR",         KW_WSTR,        TKCLASS_BUILTIN,  QBPREFIX },
    { "MID",          KW_MID,         TKCLASS_BUILTIN,  STRINGFUNC },
    { "INSTR",        KW_INSTR,       TKCLASS_BUILTIN,  0 },
    { "INSTRREV",     KW_INSTRREV,    TKCLASS_BUILTIN,  QBPREFIX },
    { "TRIM",         KW_TRIM,        TKCLASS_BUILTIN,  QBPREFIX | DOLLAR },
    { "RTRIM",        KW_RTRIM,       TKCLASS_BUILTIN,  STRINGFUNC },
    { "LTRIM",        KW_LTRIM,       TKCLASS_BUILTIN,  STRINGFUNC },
    { "LCASE",        KW_LCASE,       TKCLASS_BUILTIN,  STRINGFUNC },
    { "UCASE",        KW_UCASE,       TKCLASS_BUILTIN,  STRINGFUNC },
    { "RESTORE",      KW_RESTORE,     TKCLASS_BUILTIN,  0 },
    { "READ",         KW_READ,        TKCLASS_BUILTIN,  0 },
    { "PRINT",        KW_PRINT,       TKCLASS_BUILTIN,  0 },
    { "LPRINT",       KW_LPRINT,      TKCLASS_BUILTIN,  0 },
    { "OPEN",         KW_OPEN,        TKCLASS_BUILTIN,  0 },
    { "CLOSE",        KW_CLOSE,       TKCLASS_BUILTIN,  0 },
    { "SEEK",         KW_SEEK,        TKCLASS_BUILTIN,  0 },
    { "PUT",          KW_PUT,         TKCLASS_BUILTIN,  0 },
    { "GET",          KW_GET,         TKCLASS_BUILTIN,  0 },
    { "ACCESS",       KW_ACCESS,      TKCLASS_BUILTIN,  0 },
    { "WRITE",        KW_WRITE,       TKCLASS_BUILTIN,  0 },
    { "LOCK",         KW_LOCK,        TKCLASS_BUILTIN,  0 },
    { "INPUT",        KW_INPUT,       TKCLASS_BUILTIN,  DOLLAR },
    { "WINPUT",       KW_WINPUT,      TKCLASS_BUILTIN,  QBPREFIX },
    { "OUTPUT",       KW_OUTPUT,      TKCLASS_BUILTIN,  0 },
    { "BINARY",       KW_BINARY,      TKCLASS_BUILTIN,  0 },
    { "RANDOM",       KW_RANDOM,      TKCLASS_BUILTIN,  0 },
    { "APPEND",       KW_APPEND,      TKCLASS_BUILTIN,  0 },
    { "ENCODING",     KW_ENCODING,    TKCLASS_BUILTIN,  QBPREFIX },
    { "NAME",         KW_NAME,        TKCLASS_BUILTIN,  0 },
    { "WIDTH",        KW_WIDTH,       TKCLASS_BUILTIN,  0 },
    { "COLOR",        KW_COLOR,       TKCLASS_BUILTIN,  0 },
    { "PRESERVE",     KW_PRESERVE,    TKCLASS_BUILTIN,  0 },
    { "SPC",          KW_SPC,         TKCLASS_BUILTIN,  0 },
    { "TAB",          KW_TAB,         TKCLASS_BUILTIN,  0 },
    { "LINE",         KW_LINE,        TKCLASS_BUILTIN,  0 },
    { "VIEW",         KW_VIEW,        TKCLASS_BUILTIN,  0 },
    { "UNLOCK",       KW_UNLOCK,      TKCLASS_BUILTIN,  0 },
    { "CHR",          KW_CHR,         TKCLASS_BUILTIN,  STRINGFUNC },
    { "WCHR",         KW_WCHR,        TKCLASS_BUILTIN,  QBPREFIX },
    { "ASC",          KW_ASC,         TKCLASS_BUILTIN,  0 },
    { "LSET",         KW_LSET,        TKCLASS_BUILTIN,  0 },
    { "RSET",         KW_RSET,        TKCLASS_BUILTIN,  0 },
    { "PSET",         KW_PSET,        TKCLASS_BUILTIN,  0 },
    { "PRESET",       KW_PRESET,      TKCLASS_BUILTIN,  0 },
    { "POINT",        KW_POINT,       TKCLASS_BUILTIN,  0 },
    { "CIRCLE",       KW_CIRCLE,      TKCLASS_BUILTIN,  0 },
    { "WINDOW",       KW_WINDOW,      TKCLASS_BUILTIN,  0 },
    { "PALETTE",      KW_PALETTE,     TKCLASS_BUILTIN,  0 },
    { "SCREEN",       KW_SCREEN,      TKCLASS_BUILTIN,  QBPREFIX },
    { "SCREEN",       KW_SCREENQB,    TKCLASS_BUILTIN,  QBONLY },
    { "PAINT",        KW_PAINT,       TKCLASS_BUILTIN,  0 },
    { "DRAW",         KW_DRAW,        TKCLASS_BUILTIN,  0 },
    { "IMAGECREATE",  KW_IMAGECREATE, TKCLASS_BUILTIN,  QBPREFIX },
    { "THREADCALL",   KW_THREADCALL,  TKCLASS_BUILTIN,  QBPREFIX },
    { "CVA_START",    KW_CVA_START,   TKCLASS_KEYWORD,  QBPREFIX },
    { "CVA_END",      KW_CVA_END,     TKCLASS_KEYWORD,  QBPREFIX },
    { "CVA_ARG",      KW_CVA_ARG,     TKCLASS_KEYWORD,  QBPREFIX },
    { "CVA_COPY",     KW_CVA_COPY,    TKCLASS_KEYWORD,  QBPREFIX },
};

namespace {
// One pointer for each token number below TK_LAST, null for those that are no keyword. The struct
// is there because a function can't return a bare array.
struct ROWSBYID {
    const KEYWORDROW *of[TK_LAST];
};
}
// Runs at compile time, so a number outside the array is a compile error and not a stray write.
// When two rows have the same number the later one stays, which havetheirown relies on.
static constexpr ROWSBYID findrows() {
    ROWSBYID rows = {};
    for( const KEYWORDROW &row : keywords ) rows.of[row.id] = &row;
    return rows;
}
static constexpr ROWSBYID rowsbyid = findrows();

// Numbers that tokens other than keywords take: up to TK_ID, from TK_EQ to TK_DBLEQ, and
// TK_FIELDDEREF. KW_REM is let out of the first range, since it has a row in the table.
static constexpr bool isplaintoken(TOKENID id) {
    return (id <= TK_ID && id != KW_REM) || (id >= TK_EQ && id <= TK_DBLEQ) || id == TK_FIELDDEREF;
}

// A row's number must not be a plain token's, and the index must lead back to the same row. If
// rows 5 and 9 shared a number, the index would hold row 9, and the test would fail at row 5.
static constexpr bool havetheirown() {
    for( const KEYWORDROW &row : keywords ) {
        if( isplaintoken(row.id) || rowsbyid.of[row.id] != &row ) return false;
    }
    return true;
}
static_assert(havetheirown(), "two keywords, or one and another token, share a number: see lexer/token.h");

// Adds a keyword to the global namespace's list, with `hashtb` as the table of names to use;
// SYMBINITKEYWORDS passes null for that. The name goes in as it is spelled. It may be a view of a
// temporary string, as it is there, so whatever keeps it beyond the call needs a copy. The result
// is null when no symbol was made.
SYMBOLREC *SYMBNEWKEYWORD(std::string_view name, TOKENID id, TOKENCLASS cls, SYMBHASHTB *hashtb,
                          DTYPE type, unsigned attrib) {
    SYMBOLREC *sym = SYMBNEWSYMBOL({ .kind = SYMB_KEYWORD, .name = name, .type = type, .attrib = attrib,
                                     .options = SYMBOPT_HASHED | SYMBOPT_KEEPCASE,
                                     .symtb = &symb.globalns.ns.symtb, .hashtb = hashtb });
    if( sym ) sym->keyword = { id, cls };
    return sym;
}

// The dialect's spelling of a name that programs from before it existed may use themselves.
static std::string prefixed(bool qb, std::string_view name) {
    // Outside qb the name comes back unchanged, in a new string all the same.
    std::string text = qb ? "__" : "";
    return text += name;
}

// Enters the rows that the dialect has. In qb, SHL becomes __SHL and AND stays AND; elsewhere both
// stay as they are. The dialect has to be settled before the call, since the spelling is fixed
// here, and the global namespace has to be ready to take symbols.
void SYMBINITKEYWORDS() {
    const bool qb = COREISQB();
    for( const KEYWORDROW &row : keywords ) {
        // Without this, SCREEN would be entered twice outside qb, once for each of its tokens.
        if( (row.flags & QBONLY) && !qb ) continue;
        // CHR, MID and the like count as names with a string suffix: the symbol gets the string
        // type and ATTR_SUFFIXED, while other keywords have DT_NONE. MKSHORT, with DOLLAR instead,
        // has no type either.
        const bool isstring = row.flags & STRINGFUNC;
        SYMBNEWKEYWORD(prefixed(qb && (row.flags & QBPREFIX), row.name), row.id, row.cls, nullptr,
                       isstring ? DTYPE(DT_STRING) : DT_NONE, isstring ? unsigned(ATTR_SUFFIXED) : 0);
    }
}

// Takes an int, so that numbers outside the array can be asked about too; a negative one or one
// from TK_LAST up gives null, as does a token that is no keyword.
static const KEYWORDROW *rowof(int id) { return id >= 0 && id < TK_LAST ? rowsbyid.of[id] : nullptr; }

// The text is the table's, without the "__" that qb puts in front: KW_SHL gives SHL in each
// dialect. It is empty when `id` is no keyword. The view is of a string constant and stays valid.
std::string_view SYMBTOKENIDTOTEXT(int id) {
    const KEYWORDROW *row = rowof(id);
    return row ? row->name : std::string_view();
}

// True for CHR and STR, which are string functions, and for TRIM and INPUT, which have DOLLAR;
// false for WSTR and for tokens without a row. The table alone decides, so the answer does not
// depend on the dialect.
bool SYMBKEYWORDTAKESDOLLAR(int id) {
    const KEYWORDROW *row = rowof(id);
    return row && (row->flags & (STRINGFUNC | DOLLAR));
}

// ---- intrinsic constants and the type of variadic lists

void SYMBINITFALSETRUE() {
    // TRUE is -1, all bits set, so that a bitwise NOT turns one into the other.
    const struct { const char *name; int64_t value; } constants[] = { { "FALSE", 0 }, { "TRUE", -1 } };
    for( const auto &constant : constants ) {
        // In qb they are __FALSE and __TRUE, which leaves the plain names to the program.
        SYMBOLREC *sym = SYMBADDCONST(prefixed(COREISQB(), constant.name), DT_BOOLEAN, nullptr, { .i = constant.value },
                                      ATTR_LITERAL | ATTR_CONST);
        // Lets a program define the name anew: SYMBDEFINECONST replaces a constant that has this
        // flag, with a warning, and refuses to replace one without it.
        if( sym ) sym->stats |= STAT_REDEFINABLE;
    }
}

namespace {
struct LISTFIELD {
    const char *name;
    DTYPE       type;
};
}
// The record of the System V convention for x86-64: two 32-bit offsets and two pointers, 4 + 4 + 8
// + 8 = 24 bytes. C code reads and writes the same memory, so the order and the types have to stay
// as they are.
static constexpr LISTFIELD x86_64fields[] = {
    { "gp_offset", DT_ULONG }, { "fp_offset", DT_ULONG },
    { "overflow_arg_area", DT_ANYPTR }, { "reg_save_area", DT_ANYPTR }
};
// Three pointers and two 32-bit offsets, 3 * 8 + 2 * 4 = 32 bytes, as the 64-bit ARM convention
// has them. The offsets are signed because they count up from negative values towards 0.
static constexpr LISTFIELD aarch64fields[] = {
    { "__stack", DT_ANYPTR }, { "__gr_top", DT_ANYPTR }, { "__vr_top", DT_ANYPTR },
    { "__gr_offs", DT_LONG }, { "__vr_offs", DT_LONG }
};
// One pointer in a record of its own: it has the size of a pointer but the type of a struct.
static constexpr LISTFIELD armfields[] = { { "__ap", DT_ANYPTR } };

// Adds the fields in table order, which decides their offsets, and then closes the struct; that
// has to happen before SYMBINITVALIST reads its length. The field count comes from the array's
// type.
template<size_t COUNT>
static SYMBOLREC *newliststruct(VALISTKIND kind, const char *name, const LISTFIELD (&fields)[COUNT]) {
    SYMBOLREC *udt = SYMBNEWSTRUCT({ .name = name, .alias = name });
    for( const LISTFIELD &field : fields ) SYMBNEWFIELD(udt, { .name = field.name, .type = field.type });
    SYMBCLOSESTRUCT(udt);
    // The kind shares the word with other options. Its bits are cleared first, so that what they
    // held can't mix with the new value.
    udt->udt.options = (udt->udt.options & ~UDTOPT_VALISTMASK) | unsigned(kind) << UDTOPT_VALISTSHIFT;
    return udt;
}

// Null for the kinds that are no record, which SYMBINITVALIST takes as the sign to make a pointer
// alias. A new kind of record needs a case here, or it would end up as a char pointer there.
static SYMBOLREC *liststruct(VALISTKIND kind) {
    switch( kind ) {
    case VALIST_X86_64_RECORD:  return newliststruct(kind, "__va_list_tag", x86_64fields);
    case VALIST_AARCH64_RECORD: return newliststruct(kind, "__va_list", aarch64fields);
    case VALIST_ARM_RECORD:     return newliststruct(kind, "__va_list", armfields);
    default:                    return nullptr;
    }
}

// Defines cva_list, in qb __cva_list, in the form that the target's kind of list asks for. There
// are three outcomes: a record marked as va_list, an untyped pointer marked as va_list, and an
// untyped pointer marked as char. The struct has to be made before the alias, which needs its type
// and length.
void SYMBINITVALIST() {
    const std::string name = prefixed(COREISQB(), "cva_list");
    const VALISTKIND kind = COREVALISTKIND();
    // The alias bits leave the base type as it is and add a second name to it: TYPEDUMPTOSTR shows
    // these two as alias "va_list" and alias "char".
    constexpr DTYPE valist = DT_VALIST << DT_ALIASSHIFT, chars = DT_ZSTRING << DT_ALIASSHIFT;

    if( SYMBOLREC *udt = liststruct(kind) ) {
        SYMBNEWTYPEALIAS(name, DTYPEPLAIN(udt->type) | valist, udt, udt->length);
    } else {
        // The length comes from env and not from sizeof, since the target's pointers may differ
        // from those of the machine that compiles.
        SYMBNEWTYPEALIAS(name, DT_ANYPTR | (kind == VALIST_BUILTIN_POINTER ? valist : chars), nullptr, env.pointersize);
    }
}
