// Types as a program writes them, and the aliases that it gives them.

#pragma once

#include "parser/parser.h"

struct TYPESPEC : FULLTYPE {
    int64_t    length = 0;         // of one value; of one character for an unsized ZSTRING or WSTRING
    bool       haslength = false;  // written with '*'
    SYMBOLREC *member = nullptr;   // T.x, whose type it is
};
// False when no type stands here.
bool CTYPESPEC(TYPESPEC &spec, unsigned options = 0);
void HPOSTNOTYPE(ERRMSGNUM error);  // then
inline bool HISTYPEWORD(int token) { return token >= KW_BOOLEAN && token <= KW_WSTRING; }  // INTEGER, STRING ...
// Always yields a usable type.
TYPESPEC CDECLTYPE(bool isbyref = false, bool keepunsized = false);
// Null when a type was read; else the operand was a value.
ASTNODEREC *CTYPEORVALUE(TOKENID keyword, TYPESPEC &spec);
void CTYPEOFARG(TYPESPEC &spec);
// INTEGER<32>: the integer of that size, or `plain` where no "<" follows.
DTYPE CSIZEDINTEGER(DTYPE plain, bool isunsigned);
int64_t HCONSTINTOF(ASTNODEREC *expr, DTYPE type);
int64_t HCONSTINTCHECKED(ASTNODEREC *expr, DTYPE type);
void HCHECKABSTRACTUDT(DTYPE type, SYMBOLREC *subtype);
void HCHECKUDTTYPEACCESS(TYPESPEC &spec);
void CTYPEDEFLIST(unsigned attribs);
void CTYPEDEFPAIRS(unsigned attribs, std::string_view firstname);
