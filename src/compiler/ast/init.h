// Initialisers: what a declaration writes into a variable, entry by entry.
//
// An open initialiser takes entries; a closed one is expanded into statements, or stays with a static
// variable and is emitted as data.

#pragma once

#include "ast/ast.h"

ASTNODEREC *ASTOPENTYPEINI(DTYPE type, SYMBOLREC *subtype, bool noscope, int64_t baseofs = 0);
void ASTCLOSETYPEINI(ASTNODEREC *ini, bool isstatic);
ASTNODEREC *ASTTYPEINIPUTPAD(ASTNODEREC *ini, int64_t bytes);
ASTNODEREC *ASTTYPEINIPUTASSIGN(ASTNODEREC *ini, ASTNODEREC *expr, SYMBOLREC *sym, DTYPE type = DT_NONE,
                                SYMBOLREC *subtype = nullptr);
ASTNODEREC *ASTTYPEINIPUTCTORCALL(ASTNODEREC *ini, SYMBOLREC *sym, ASTNODEREC *call, DTYPE type = DT_NONE,
                                  SYMBOLREC *subtype = nullptr);
ASTNODEREC *ASTTYPEINIPUTCTORLIST(ASTNODEREC *ini, SYMBOLREC *sym, int64_t elements, DTYPE type = DT_NONE,
                                  SYMBOLREC *subtype = nullptr);
ASTNODEREC *ASTTYPEINIPUTSCOPEINI(ASTNODEREC *ini, SYMBOLREC *sym, bool isarray);
ASTNODEREC *ASTTYPEINIPUTSCOPEEND(ASTNODEREC *ini, SYMBOLREC *sym);
void ASTTYPEINIDROPLAST(ASTNODEREC *ini);
void ASTTYPEINICOPYTAIL(ASTNODEREC *dest, ASTNODEREC *source, int count);
void ASTTYPEINISETENTRIES(ASTNODEREC *ini, const std::vector<ASTNODEREC *> &exprs);  // null: stays as it is
ASTNODEREC *ASTTYPEINIEXPANDTO(ASTNODEREC *target, ASTNODEREC *ini, bool counted = true);
ASTNODEREC *ASTTYPEINIEXPANDTOSYM(SYMBOLREC *var, ASTNODEREC *ini, bool counted = true);
// The same for a record whose old contents the initialiser may read
ASTNODEREC *ASTTYPEINIASSIGNTO(ASTNODEREC *target, ASTNODEREC *ini);
void ASTTYPEINIEMITSTATIC(ASTNODEREC *ini, SYMBOLREC *var);
bool ASTTYPEINIALLCONSTANT(const ASTNODEREC *ini);
bool ASTTYPEINIFITSSTATICDATA(const ASTNODEREC *ini);  // of those that are all constant
// A VAR of a local variable stands in the tree that has none of the attributes.
bool ASTTREEREFSLOCALVAR(const ASTNODEREC *tree, unsigned attribs);
// Initialisers inside an expression move into temporaries before it.
ASTNODEREC *ASTHOISTTYPEINIS(ASTNODEREC *expr);
ASTNODEREC *ASTTYPEINICLONE(ASTNODEREC *ini);
ASTNODEREC *ASTTYPEINIUNWRAPSINGLE(ASTNODEREC *ini);
ASTNODEREC *ASTTYPEINIUNWRAPNUMBER(ASTNODEREC *expr);  // TYPE<SINGLE>(1.5) is a list of one value
void ASTTYPEINIDELETE(ASTNODEREC *ini);
