// Frames of procedures that set an error handler. On 64-bit Windows the frame pointer may stand
// anywhere in its frame, so the unwind tables tell where the return address is.
#include <windows.h>
#include "errors/errors.h"

#ifdef __x86_64__
uintptr_t *zq_hFrameReturnSlot(const ZQFRAME *frame)
{
    CONTEXT context = { .Rsp = frame->stackpointer, .Rbp = frame->framepointer };
    context.Rip = ((uintptr_t *)frame->stackpointer)[-1];
    DWORD64 base, establisher;
    void *data;
    PRUNTIME_FUNCTION function = RtlLookupFunctionEntry( context.Rip, &base, NULL );
    if( !function ) {
        return NULL;
    }
    RtlVirtualUnwind( UNW_FLAG_NHANDLER, base, context.Rip, function, &context, &data, &establisher, NULL );
    return (uintptr_t *)context.Rsp - 1;
}
#else
uintptr_t *zq_hFrameReturnSlot(const ZQFRAME *frame)
{
    uintptr_t fp = frame->framepointer;
    return fp < frame->stackpointer || fp % sizeof( void * ) ? NULL : (uintptr_t *)fp + 1;
}
#endif
