// Inline assembly: lines of a program's ASM blocks.

#include "backend/llvm/llvm.h"

#include "core/error.h"

void LLVMEMITASMLINE(const ASMITEM *) { ERRPOSTINTERNAL("EMITASMLINE"); }
