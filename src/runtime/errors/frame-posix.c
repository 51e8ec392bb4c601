// Frames of procedures that set an error handler: those keep the frame pointer.
#include "errors/errors.h"

enum { STACK_SPAN = 64 << 20 };     // no frame is larger

uintptr_t *zq_hFrameReturnSlot(const ZQFRAME *frame)
{
    uintptr_t fp = frame->framepointer;
    if( fp < frame->stackpointer || fp - frame->stackpointer > STACK_SPAN || fp % sizeof( void * ) ) {
        return NULL;
    }
    return (uintptr_t *)fp + 1;
}
