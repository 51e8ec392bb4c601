// Raising run-time errors from routines that answer with the address to go on at.
#ifndef ZQ_ERRORS_H
#define ZQ_ERRORS_H

#include "zq.h"

// What tells one frame of the program from another: the stack pointer where the call stood. On
// 32-bit x86 pushed arguments move that one, so there it is the frame pointer.
#ifdef __x86_64__
#define ZQ_CALLERFRAME() ((uintptr_t)__builtin_dwarf_cfa())
#else
#define ZQ_CALLERFRAME() (*(uintptr_t *)__builtin_frame_address( 0 ))
#endif

// Where a RESUME may go; zero without resume support.
typedef struct {
    void *again;
    void *next;
} ZQRESUME;

// The handler's address when it belongs to the frame that called the routine. A handler of an
// outer frame is entered at once; without a handler the program ends. Never returns null.
void *zq_hErrorThrow(int32_t number, int32_t line, const char *module, ZQRESUME resume,
                     uintptr_t callerframe);

// The same from a routine without an answer: goes to the program's handler when there is one, else
// stores the number and returns.
void zq_hErrorRaise(int32_t number);

void zq_hErrorThreadEnd(void);

// What error-frame-*.S saves. Only it knows the rest and its size.
enum { ZQ_FRAME_REST_MAX = 28 };
typedef struct {
    uintptr_t stackpointer;
    uintptr_t framepointer;
    uintptr_t rest[ZQ_FRAME_REST_MAX];
} ZQFRAME;

// Where the return address of the procedure with this frame stands, or null when that cannot be
// told. Asked while the procedure runs and has just called the library.
uintptr_t *zq_hFrameReturnSlot(const ZQFRAME *frame);

#endif
