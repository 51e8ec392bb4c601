// WebAssembly shows no registers and no addresses of labels: an error comes back to its handler by longjmp.
#include <setjmp.h>
#include "errors/errors.h"

void zq_hErrorJump(const ZQFRAME *frame, void *address) __attribute__((noreturn));
void zq_hErrorJump(const ZQFRAME *frame, void *address)
{
    longjmp( *(jmp_buf *)frame->rest, (int)address );
}
