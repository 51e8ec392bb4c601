// Procedures: declaring them, their parameters and overload chains, how results and arguments
// travel, procedure-pointer types, and overrides.
//
// A procedure record is first allocated blank, then gets its parameters, and is linked under its
// name last: only then can it be compared with the overloads that are there already.

#pragma once

#include <vector>

#include "core/error.h"
#include "symbols/signature.h"
#include "symbols/symb.h"

struct SYMBPROCSTATE {
    // SUB ... CONSTRUCTOR and DESTRUCTOR, and at the end the module's own code when it is no main program: in the
    // order of the source
    std::vector<SYMBOLREC *> modulectors, moduledtors;
    // What the system runs before and after the program, one for each priority: it has an order of its own
    std::vector<SYMBOLREC *> globalctors, globaldtors;
    // Procedure-pointer types whose result is a structure that is still being declared
    std::vector<SYMBOLREC *> openresults;
    // Of long overload chains, by their heads
    std::unordered_map<const SYMBOLREC *, OVERLOADINDEX> overloads;
};
extern SYMBPROCSTATE symbproc;

void SYMBPROCINIT();
void SYMBPROCEND();

// ---- declaring

SYMBOLREC *SYMBALLOCPROCSYM(std::string_view name = {});
SYMBOLREC *SYMBNEWPARAM(SYMBOLREC *proc, std::string_view name, DTYPE type, SYMBOLREC *subtype, int dimensions,
                        PARAMMODE mode, unsigned attrib);
SYMBOLREC *SYMBNEWTHISPARAM(SYMBOLREC *udt, SYMBOLREC *proc);

// What a declaration says beside the parameters
struct PROCDECL {
    std::string_view name = {}, alias = {};  // constructors, destructors and operators have no name
    DTYPE            type    = DT_ANY;       // of a SUB; DT_NONE: the default of the name's first letter
    SYMBOLREC       *subtype = nullptr;
    unsigned         attrib  = 0, pattrib = 0;
    CALLCONV         conv    = CALLCONV_CDECL;
    unsigned         options = 0;            // SYMBOPT_DECLARE, _RTL, _INEXTERN and what SYMBNEWSYMBOL knows
};

// In the current namespace or type. The linked procedure, or null when it is refused; the record then stays
// the caller's, and nothing is reported.
SYMBOLREC *SYMBNEWPROC(SYMBOLREC *proc, const PROCDECL &decl);
SYMBOLREC *SYMBNEWOPERATORPROC(SYMBOLREC *proc, int op, const PROCDECL &decl);
void       SYMBDELPROC(SYMBOLREC *proc);

SYMBOLREC *SYMBMAKEPROCPTRTYPE(SYMBOLREC *proc, DTYPE type, SYMBOLREC *subtype, unsigned attrib, unsigned pattrib,
                               CALLCONV conv);
SYMBOLREC *SYMBPROCPTRFROMPROC(SYMBOLREC *proc);

void SYMBREGGLOBALCTOR(SYMBOLREC *proc);
void SYMBREGGLOBALDTOR(SYMBOLREC *proc);

// Again after a structure that it returns was closed.
void SYMBPROCFIXRESULTTYPE(SYMBOLREC *proc);
// The same for procedure pointers, whose types are no members of the structure.
void SYMBFIXPROCPTRRESULTS(const SYMBOLREC *udt);

// On 32 bits THISCALL passes one word in a register and FASTCALL two, as C compilers do: first the address for a hidden
// result, then integers and addresses. Structures use registers up, although they go to the stack; reals do not count,
// nor do structures of one.
int  SYMBPROCARGREGISTERS(const SYMBOLREC *proc);
void SYMBASSIGNREGPARAMS(SYMBOLREC *proc);
bool SYMBPROCHIDDENRESULTINREG(const SYMBOLREC *proc);

// Does the callee remove that address from the stack?
bool SYMBPROCPOPSHIDDENRESULT(const SYMBOLREC *proc);
// Does that address travel in another way than arguments do? Where C and C++ return such a type, 64-bit ARM has a
// register for it, and on 32-bit x86 a callee with CDECL removes it from the stack on some systems, but leaves the
// arguments there. An object of the dialect's own comes back through an argument like others.
bool SYMBPROCRESULTISAPART(const SYMBOLREC *proc);

// C++ on 32-bit ARM has constructors and destructors return the object's address, and callers may rely on it.
bool SYMBPROCRETURNSINSTANCE(const SYMBOLREC *proc);

// ---- the implicit variables of a body

SYMBOLREC *SYMBMAKEPARAMVAR(SYMBOLREC *param, unsigned options = 0);  // null: its name is taken
SYMBOLREC *SYMBMAKEHIDDENRESULTPARAM(SYMBOLREC *proc);  // or null
SYMBOLREC *SYMBMAKERESULTVAR(SYMBOLREC *proc);

// ---- questions

inline bool SYMBISSUB(const SYMBOLREC *proc) { return DTYPEISNONE(proc->type) || proc->type == DT_ANY; }
PROCEXTREC *SYMBPROCEXTRA(SYMBOLREC *proc);  // made at the first call
SYMBOLREC  *SYMBGETRESULTVAR(const SYMBOLREC *proc);
int         SYMBPROCVTABLESLOT(const SYMBOLREC *proc);
SYMBOLREC  *SYMBGETOVERRIDDENMETHOD(const SYMBOLREC *proc);
// The method of the type's nearest base that this one would override, virtual or not; or null
SYMBOLREC  *SYMBFINDBASEMETHOD(SYMBOLREC *proc, SYMBOLREC *udt);
bool        SYMBPROCINOVERLOADSET(const SYMBOLREC *candidate, const SYMBOLREC *proc);
bool        SYMBPROCHASHIDDENRESULT(const SYMBOLREC *proc);
bool        SYMBPROCHASFWDREFS(const SYMBOLREC *proc);
bool        SYMBPROCCANOVERLOAD(const SYMBOLREC *proc);
bool        SYMBPROCLACKSOVERLOAD(SYMBOLREC *first, const SYMBOLREC *proc);  // with it, both could have the name
bool        SYMBPROCISVARIADIC(const SYMBOLREC *proc);
bool        SYMBSAMECALLCONV(CALLCONV a, CALLCONV b);

int64_t   SYMBPARAMPASSLEN(DTYPE type, SYMBOLREC *subtype, PARAMMODE mode);
int64_t   SYMBCALCPARAMLEN(DTYPE type, SYMBOLREC *subtype, PARAMMODE mode);
FULLTYPE  SYMBPARAMPASSEDTYPE(const SYMBOLREC *param);
FULLTYPE  SYMBMODEPASSEDTYPE(FULLTYPE declared, PARAMMODE mode, SYMBOLREC *desctype = nullptr);
int64_t   SYMBPROCARGSIZE(const SYMBOLREC *proc);
int64_t   SYMBPROCCALLEEPOPBYTES(const SYMBOLREC *proc);
PARAMMODE SYMBDEFAULTPASSMODE(DTYPE type);
// Only one is an array, or both are with different known dimension counts.
bool      SYMBPARAMDESCDIFFERS(const SYMBOLREC *a, const SYMBOLREC *b);

// Scores as SYMBTYPEMATCHSCORE gives them; 0 with an error number when the override is wrong.
int  SYMBMATCHPROCSIGNATURES(SYMBOLREC *overridden, SYMBOLREC *overriding, ERRMSGNUM &error);
void SYMBCHECKOVERRIDE(SYMBOLREC *method, bool isimplicit);  // reports
