// The clauses that procedure headers, procedure pointers and declarations of variables share: each reads
// its words if they are there.

#pragma once

#include "parser/parser.h"

std::string CALIASCLAUSE();
void        CLIBCLAUSE();
void        CMETHODATTRIBS(SYMBOLREC *parent, unsigned &attribs, unsigned &pattribs);
// Takes away what may not be there, with an error. False: it was not there.
bool        HREFUSEATTRIB(unsigned &attribs, unsigned bits, ERRMSGNUM error);
// What may not stand before CONSTRUCTOR, DESTRUCTOR and PROPERTY.
void        HCHECKPREFIXES(TOKENID keyword, unsigned &attribs, unsigned &pattribs);
// A default of CALLCONV_NONE is the target's.
CALLCONV    CPROCCALLCONV(CALLCONV defaultconv, bool &isexplicit);
void        CPROCBYREFRESULT(unsigned &pattribs, bool allowed);
FULLTYPE    CPROCRESULTTYPE(unsigned pattribs, SYMBOLREC *proc, bool isproto);
