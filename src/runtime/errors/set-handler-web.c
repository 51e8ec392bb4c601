// WebAssembly shows no registers: an error comes back to its handler's procedure by longjmp, with the handler's label.
#include <setjmp.h>
#include "errors/errors.h"

_Static_assert( sizeof( jmp_buf ) <= sizeof ((ZQFRAME *)0)->rest, "a frame needs more room" );

void *zq_hErrorSetFrame(void *address, const ZQFRAME *frame, int32_t framesize);
void  zq_hErrorJump(const ZQFRAME *frame, void *address) __attribute__((noreturn));

__attribute__((noinline)) static void *sethandler(void *address, ZQCALLER caller)
{
    ZQFRAME frame = { .stackpointer = caller.stackpointer };
    return zq_hErrorSetFrame( address, &frame, offsetof( ZQFRAME, rest ) );
}

void *ZQCALL zq_ErrorSetHandler(void *address)
{
    return sethandler( address, ZQ_CALLER() );
}

void zq_hErrorJump(const ZQFRAME *frame, void *address)
{
    longjmp( *(jmp_buf *)frame->rest, (int)address );
}
