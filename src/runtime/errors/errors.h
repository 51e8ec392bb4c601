// Raising run-time errors from routines that answer with the address to go on at.
#ifndef ZQ_ERRORS_H
#define ZQ_ERRORS_H

#include "zq.h"

// The procedure that called the routine: its stack pointer at the call and, on 32-bit x86, where
// pushed arguments move that one, its frame pointer.
typedef struct {
    uintptr_t stackpointer;
    uintptr_t framepointer;
} ZQCALLER;
#ifndef __i386__
#define ZQ_CALLER() ((ZQCALLER){ (uintptr_t)__builtin_dwarf_cfa(), 0 })
#else
#define ZQ_CALLER() ((ZQCALLER){ (uintptr_t)__builtin_dwarf_cfa(), *(uintptr_t *)__builtin_frame_address( 0 ) })
#endif

// Where a RESUME may go; zero without resume support.
typedef struct {
    void *again;
    void *next;
} ZQRESUME;

// The handler's address when it belongs to the frame that called the routine. A handler of an
// outer frame is entered at once; without a handler the program ends. Never returns null.
void *zq_hErrorThrow(int32_t number, int32_t line, const char *module, ZQRESUME resume,
                     ZQCALLER caller);

// What READ ends with at the end of the data: returns the number for the statement to check. Where the
// program was compiled without checks, its handler is entered all the same.
int32_t zq_hErrorRaise(int32_t number);

// What ERR and a function's result tell, but no statement is stopped for: zq_ErrorPending gives 0 for it.
int32_t zq_hNotice(int32_t number);

void zq_hErrorThreadEnd(void);

// What set-handler-*.S saves. Only it knows the rest and its size.
enum { ZQ_FRAME_REST_MAX = 28 };
typedef struct {
    uintptr_t stackpointer;
    uintptr_t framepointer;
    uintptr_t rest[ZQ_FRAME_REST_MAX];
} ZQFRAME;

#endif
