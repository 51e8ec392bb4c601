// Procedure headers: DECLARE, names, parameters, operators and properties, and their clauses.

#pragma once

#include "parser/parser.h"

enum HEADEROPT : unsigned {
    HEADEROPT_NONE    = 0,
    HEADEROPT_ISPROTO = 1,  // a declaration
    HEADEROPT_INTYPE  = 2   // inside a TYPE's body, which is the parent
};

// SUB, FUNCTION, CONSTRUCTOR, DESTRUCTOR, OPERATOR or PROPERTY
inline bool HISPROCWORD(int token) { return token >= KW_SUB && token <= KW_PROPERTY; }

// What a header has said so far.
struct PROCHEADER {
    TOKENID     keyword;               // SUB to PROPERTY
    unsigned    attribs, pattribs;
    unsigned    options;               // HEADEROPT_*
    SYMBOLREC  *parent = nullptr;      // namespace or TYPE
    bool        isqualified = false;   // the parent was written before the name
    OPCODE      op = OP_NONE;
    std::string name{}, alias{};
    DTYPE       suffix = DT_NONE;
    SYMBOLREC  *proc = nullptr;        // the new record
    SYMBOLREC  *candidate = nullptr;   // a procedure of the same name
    FULLTYPE    result = { DT_ANY };
    CALLCONV    conv = CALLCONV_NONE;
    bool        hasconv = false;       // ... was written
    bool        isgetter = false;

    bool isproto() const { return options & HEADEROPT_ISPROTO; }
    bool ismember() const { return SYMBISSTRUCT(parent); }
};

void CDECLARESTMT();

// Null: the header was refused. `nsentered`: a definition entered its parent, so that the body sees it.
SYMBOLREC *CPROCHEADER(unsigned attribs, unsigned pattribs, bool &nsentered, unsigned options, TOKENID keyword);

// The header's procedure, linked under its name; null when that is taken.
SYMBOLREC *HADDPROC(const PROCHEADER &header, unsigned options);
// The name is taken. Of a built-in procedure nobody may know that it is there: it is named.
void HPOSTDUPLICATE(const PROCHEADER &header, bool before);
