// Operations, conversions and debug records are not built yet: each says so when it is reached.

#include "backend/x86-64/x64.h"

#include "core/error.h"

bool X64SUPPORTSOP(OPCODE op, DTYPE) { return op != OP_SGN && op != OP_RSQRT && op != OP_RCP && op != OP_FIX && op != OP_FRAC; }
void X64EMITBOP(OPCODE, VREGREC *, VREGREC *, VREGREC *, SYMBOLREC *, bool) { ERRPOSTINTERNAL("_EMITBOP"); }
void X64EMITUOP(OPCODE, VREGREC *, VREGREC *) { ERRPOSTINTERNAL("_EMITUOP"); }
void X64EMITCONVERT(VREGREC *, VREGREC *) { ERRPOSTINTERNAL("_EMITCONVERT"); }
void X64DEBUGBEGIN() {}
void X64DEBUGEND() {}
void X64DEBUGPROCBEGIN(SYMBOLREC *) {}
void X64DEBUGPROCLABEL(SYMBOLREC *) {}
void X64DEBUGPROCEND(SYMBOLREC *) {}
void X64EMITDBG(OPCODE, SYMBOLREC *, int, SYMBOLREC *, std::string_view) {}
