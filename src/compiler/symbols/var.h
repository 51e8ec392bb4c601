// Variables, and the descriptors through which programs and the runtime library reach arrays.
//
// Every array whose bounds are known when it is declared also has a descriptor variable: it is
// passed in place of the array wherever a procedure takes one "()".

#pragma once

#include "symbols/symb.h"

// The array descriptor and its dimension entries, as the code that indexes arrays needs them: types and
// byte offsets on the target. New for every module.
struct ARRAYLAYOUT {
    SYMBOLREC *dimtype;                  // one dimension: elements, lbound, ubound
    int64_t    data, ptr, size, dimtb;   // in the descriptor
    int64_t    lbound, dimsize;          // in a dimension entry
};
extern ARRAYLAYOUT arraylayout;

void SYMBVARINIT();

// ---- making variables: null when the name is taken; nothing is reported

struct VARDECL {
    std::string_view name = {}, alias = {};
    DTYPE            type;
    SYMBOLREC       *subtype    = nullptr;
    int64_t          length     = 0;        // 0 or less: the type's own
    int              dimensions = 0;
    const ARRAYDIM  *dimtb      = nullptr;
    unsigned         attrib     = 0;
    unsigned         options    = 0;        // SYMBOPT_PROCSCOPE, _GLOBAL, _KEEPCASE and what SYMBNEWSYMBOL knows
};

SYMBOLREC *SYMBADDVAR(const VARDECL &decl);
SYMBOLREC *SYMBADDTEMPVAR(DTYPE type, SYMBOLREC *subtype = nullptr);
SYMBOLREC *SYMBADDIMPLICITVAR(DTYPE type, SYMBOLREC *subtype = nullptr, unsigned options = 0);
SYMBOLREC *SYMBCLONEVAR(SYMBOLREC *var);
void       SYMBVARINITFIELDS(SYMBOLREC *var);
void       SYMBDELVAR(SYMBOLREC *var, bool wholetable);

// ---- arrays

SYMBOLREC *SYMBADDARRAYDESCRIPTORTYPE(int dimensions, DTYPE type, SYMBOLREC *subtype);
FULLTYPE   SYMBGETDESCTYPEARRAYDTYPE(const SYMBOLREC *desctype);
int        SYMBGETDESCTYPEDIMENSIONS(const SYMBOLREC *desctype);  // -1 unknown
SYMBOLREC *SYMBADDARRAYDESC(SYMBOLREC *array);
void       SYMBMAYBEADDARRAYDESC(SYMBOLREC *array);

void    SYMBVARINITARRAYDIMENSIONS(SYMBOLREC *var, int dimensions, const ARRAYDIM *dimtb);
void    SYMBSETARRAYDIMTB(SYMBOLREC *var, int dimensions, const ARRAYDIM *dimtb);
void    SYMBSETFIXEDSIZEARRAYDIMENSIONELEMENTS(SYMBOLREC *var, int dimension, int64_t elements);
// A dimension whose upper bound the initialiser will tell counts as one element until then.
int64_t SYMBDIMELEMENTS(const ARRAYDIM &dim);
int64_t SYMBCALCARRAYELEMENTS(const SYMBOLREC *var, int firstdimension = 0);
bool    SYMBARRAYHASUNKNOWNBOUNDS(const SYMBOLREC *var);
void    SYMBCHECKDYNAMICARRAYDIMENSIONS(SYMBOLREC *var, int dimensions);  // reports a mismatch
// The array is small enough; warns when it is too large for the stack.
bool    SYMBCHECKARRAYSIZE(int dimensions, const ARRAYDIM *dimtb, int64_t length, bool onstack);

// ---- questions

SYMBOLREC *SYMBSTORAGEOF(SYMBOLREC *sym);  // itself, but for a dynamic array: its descriptor leads to the elements
int64_t  SYMBGETREALSIZE(const SYMBOLREC *var);  // storage, with all elements
int64_t  SYMBGETCHARACTERS(const SYMBOLREC *var);  // that a text of fixed length has room for; 0: it is none
// As it is stored: what is passed by reference, and references, are pointers.
FULLTYPE SYMBGETREALTYPE(const SYMBOLREC *var);
bool     SYMBGETVARHASCTOR(const SYMBOLREC *var);
bool     SYMBGETVARHASDTOR(const SYMBOLREC *var);
bool     SYMBISCONSTRUCTEDHERE(const SYMBOLREC *var);  // whoever else owns the storage also constructs and destroys it
bool     SYMBVARCHECKACCESS(const SYMBOLREC *var);  // visible from the procedure being parsed
