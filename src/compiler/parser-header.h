// Procedure headers: DECLARE, names, parameters, operators and properties, and their clauses.

#pragma once

#include "parser.h"

// Declares the parsers for procedure headers and their parts, which hand much of what they read
// back through reference parameters: attributes, the result type, and whether a namespace was
// entered. The option bits tell prototypes and headers inside a type apart.
enum HEADEROPT : unsigned { HEADEROPT_NONE = 0, HEADEROPT_ISPROTO = 1, HEADEROPT_INTYPE = 2 };
void CDECLARESTMT();
SYMBOLREC *CPROCHEADER(unsigned attribs, unsigned pattribs, bool &nsentered, unsigned options, TOKENID keyword);
void CPARAMLIST(SYMBOLREC *parent, SYMBOLREC *proc, CALLCONV conv, bool isproto);
SYMBOLREC *CPARAM(SYMBOLREC *proc, CALLCONV conv, bool isproto);
std::string CALIASCLAUSE();
void CLIBCLAUSE();
void CMETHODATTRIBS(SYMBOLREC *parent, unsigned &attribs, unsigned &pattribs);
CALLCONV CPROCCALLCONV(int defaultconv, bool &isexplicit);
void CPROCBYREFRESULT(unsigned &pattribs, bool allowed);
void CPROCRESULTTYPE(unsigned attribs, unsigned pattribs, SYMBOLREC *proc, bool isproto, DTYPE &type, SYMBOLREC *& subtype);
