// Overloads by their signature: the types of their parameters.
//
// Most names have a few overloads, and comparing them one by one is quick. Operators can have thousands:
// such a chain gets an index.

#pragma once

#include <cstdint>
#include <unordered_map>

#include "symbols/symb.h"

struct CALLARG;

using SIGNATURE = uint64_t;
using OVERLOADINDEX = std::unordered_multimap<SIGNATURE, SYMBOLREC *>;

// THIS does not count, in both.
inline int SYMBPARAMCOUNT(const SYMBOLREC *proc) {
    return proc->proc.paramcount - (proc->pattrib & PATTR_METHOD ? 1 : 0);
}

inline SYMBOLREC *SYMBFIRSTPARAM(const SYMBOLREC *proc) {
    SYMBOLREC *param = proc->proc.params.head;
    return param && proc->pattrib & PATTR_METHOD ? param->next : param;
}

void SYMBADDTOCHAIN(SYMBOLREC *proc, SYMBOLREC *head);  // a null head: the procedure is the first one
void SYMBFORGETCHAIN(const SYMBOLREC *head);

SIGNATURE SYMBSIGNATUREOF(const SYMBOLREC *proc);
SIGNATURE SYMBSIGNATUREOFCAST(DTYPE type, const SYMBOLREC *subtype);  // CAST operators differ in their result

// Of the overloads that have the arguments' very types. False: only a look at all overloads can tell, or is
// quick anyway.
bool SYMBSIGNATUREOFARGS(const SYMBOLREC *head, int count, const CALLARG *args, SIGNATURE &signature);

// The overloads of a chain: all, or at least those with this signature.
//     for( OVERLOADS found(head, signature); SYMBOLREC *proc = found.next(); )
class OVERLOADS {
    SYMBOLREC *inchain = nullptr;
    OVERLOADINDEX::const_iterator same, sameend, open, openend;

public:
    explicit OVERLOADS(SYMBOLREC *head) : inchain(head) {}
    OVERLOADS(SYMBOLREC *head, SIGNATURE signature);

    SYMBOLREC *next() {
        if( SYMBOLREC *proc = inchain ) {
            inchain = proc->proc.nextoverload;
            return proc;
        }
        if( same != sameend ) return (same++)->second;
        return open != openend ? (open++)->second : nullptr;
    }
};
