// The frame of the file: what stands before and behind the procedures.

#include "backend/x86-32/emit.h"

#include "backend/x86/data.h"
#include "backend/x86/sections.h"

void EMITMODULEBEGIN() {
    X86TEXTBEGIN();
    EMITDEBUGBEGIN();
}

void EMITMODULEEND() {
    X86DECLAREGLOBALS();
    X86EXPORTS();
    X86CONSTRUCTORS();
    EMITDEBUGEND();
    X86TEXTEND();
}
