// Token numbers and classes: the words that the lexer, the symbol table's keywords and the
// parsers share.
//
// A character that is a token by itself has its own code as number, so ids below 256 are written
// as characters ('(' or ','). A keyword's number never depends on the dialect that spells it.
//
// Order counts among keywords: related ones stand side by side, and the parser asks for them by the
// first and the last (KW_SUB to KW_PROPERTY) or has a table in their order. A new one goes to the end.

#pragma once

enum TOKENID : int {
    TK_NONE = -1,  // a slot of the look-ahead ring that holds no token

    TK_EOF = 256,
    TK_EOL,
    TK_STMTSEP,    // ":"
    TK_COMMENT,    // "'"

    TK_NUMBER = 261,  // its data type says which kind of number
    TK_STRLIT,        // "..."
    TK_STRLIT_ESC,    // !"...", or a plain literal while OPTION ESCAPE is on
    TK_STRLIT_RAW,    // $"..."
    TK_ID,

    KW_REM = 260, KW_IF = 266, KW_THEN, KW_ELSE, KW_ELSEIF, KW_SELECT, KW_CASE, KW_IS, KW_WHILE,
    KW_UNTIL = 274, KW_WEND, KW_CONTINUE, KW_EXIT, KW_DO, KW_LOOP, KW_WITH, KW_FOR, KW_STEP,
    KW_NEXT = 283, KW_TO, KW_SCOPE, KW_NAMESPACE, KW_USING, KW_AND, KW_OR, KW_ANDALSO, KW_ORELSE,
    KW_XOR = 292, KW_EQV, KW_IMP, KW_NOT, KW_MOD, KW_SHL, KW_SHR,
    TK_EQ = 299,              // "="
    TK_GT = 300,              // ">"
    TK_LT = 301,              // "<"
    TK_NE = 302,              // "<>"
    TK_LE = 303,              // "<="
    TK_GE = 304,              // ">="
    TK_DBLEQ = 305,           // "=>"
    KW_EXTERN = 306, KW_STATIC, KW_DIM, KW_VAR, KW_REDIM, KW_COMMON, KW_SHARED, KW_PRESERVE,
    KW_ENDIF = 314, KW_DEFINED, KW_INCLUDE, KW_DYNAMIC, KW_EXPLICIT, KW_BYVAL, KW_BYREF, KW_DEFBYTE,
    KW_DEFUBYTE = 322, KW_DEFSHORT, KW_DEFUSHORT, KW_DEFINT, KW_DEFUINT, KW_DEFLNG, KW_DEFULNG,
    KW_DEFLONGINT = 329, KW_DEFULONGINT, KW_DEFSNG, KW_DEFDBL, KW_DEFSTR, KW_DECLARE, KW_CONST,
    KW_TYPE = 336, KW_UNION, KW_ENUM, KW_CLASS, KW_END, KW_EXPORT, KW_IMPORT, KW_OPTION, KW_ASM,
    KW_SUB = 345, KW_FUNCTION, KW_CONSTRUCTOR, KW_DESTRUCTOR, KW_OPERATOR, KW_PROPERTY, KW_EXTENDS,
    KW_IMPLEMENTS = 352, KW_BASE, KW_VIRTUAL, KW_ABSTRACT, KW_BOOLEAN, KW_BYTE, KW_UBYTE, KW_SHORT,
    KW_USHORT = 360, KW_INTEGER, KW_UINTEGER, KW_LONG, KW_ULONG, KW_LONGINT, KW_ULONGINT, KW_SINGLE,
    KW_DOUBLE = 368, KW_STRING, KW_ZSTRING, KW_WSTRING, KW_ANY, KW_PTR, KW_POINTER, KW_UNSIGNED,
    KW_AS = 376, KW_TYPEOF, KW_PUBLIC, KW_PRIVATE, KW_PROTECTED, KW_PASCAL, KW_CDECL, KW_STDCALL,
    KW_THISCALL = 384, KW_FASTCALL, KW_ALIAS, KW_LIB, KW_OVERLOAD, KW_NEW, KW_DELETE, KW_LET,
    KW_RETURN = 392, KW_GOTO, KW_GOSUB, KW_CALL, KW_VARPTR, KW_STRPTR, KW_PROCPTR, KW_SADD,
    TK_FIELDDEREF = 400,      // "->"
    KW_CBOOL = 401, KW_CBYTE, KW_CUBYTE, KW_CSHORT, KW_CUSHORT, KW_CINT, KW_CUINT, KW_CLNG,
    KW_CULNG = 409, KW_CLNGINT, KW_CULNGINT, KW_CSNG, KW_CDBL, KW_CSIGN, KW_CUNSG, KW_CPTR, KW_CAST,
    KW_LSET = 418, KW_RSET, KW_ASC, KW_CHR, KW_WCHR, KW_STR, KW_CVD, KW_CVS, KW_CVI, KW_CVL,
    KW_CVSHORT = 428, KW_CVLONGINT, KW_MKD, KW_MKS, KW_MKI, KW_MKL, KW_MKSHORT, KW_MKLONGINT,
    KW_WSTR = 436, KW_MID, KW_INSTR, KW_INSTRREV, KW_TRIM, KW_RTRIM, KW_LTRIM, KW_LCASE, KW_UCASE,
    KW_RESTORE = 445, KW_READ, KW_DATA, KW_ABS, KW_SGN, KW_FIX, KW_FRAC, KW_SIN, KW_ASIN, KW_COS,
    KW_ACOS = 455, KW_TAN, KW_ATN, KW_SQR, KW_LOG, KW_EXP, KW_INT, KW_ATAN2, KW_PRINT, KW_LPRINT,
    KW_LEN = 465, KW_SIZEOF, KW_PEEK, KW_POKE, KW_SWAP, KW_OPEN, KW_CLOSE, KW_SEEK, KW_PUT, KW_GET,
    KW_ACCESS = 475, KW_WRITE, KW_LOCK, KW_INPUT, KW_WINPUT, KW_OUTPUT, KW_BINARY, KW_RANDOM,
    KW_APPEND = 483, KW_ENCODING, KW_NAME, KW_SPC, KW_TAB, KW_LINE, KW_VIEW, KW_UNLOCK, KW_WIDTH,
    KW_COLOR = 492, KW_FIELD, KW_ERASE, KW_LBOUND, KW_UBOUND, KW_VA_FIRST, KW_ON, KW_ERROR,
    KW_LOCAL = 500, KW_ERR, KW_RESUME, KW_IIF, KW_PSET, KW_PRESET, KW_POINT, KW_CIRCLE, KW_WINDOW,
    KW_PALETTE = 509, KW_SCREEN, KW_SCREENQB, KW_PAINT, KW_DRAW, KW_IMAGECREATE, KW_CVA_START,
    KW_CVA_ARG = 516, KW_CVA_END, KW_CVA_COPY, KW_THREADCALL,

    TK_LAST
};

enum TOKENCLASS : unsigned char {
    TKCLASS_IDENTIFIER,
    TKCLASS_KEYWORD,
    TKCLASS_BUILTIN,    // the name of a built-in statement or function
    TKCLASS_NUMBER,
    TKCLASS_STRING,
    TKCLASS_OPERATOR,
    TKCLASS_DELIMITER,  // separators, brackets, blanks, the ends of a line and of the file
    TKCLASS_UNKNOWN
};

// A ">" ends the expression that the parser reads: ">=" stays two tokens.
extern bool lexgreaterends;
