// Raising run-time errors from routines that answer with the address to go on at.
#ifndef ZQ_ERRORS_H
#define ZQ_ERRORS_H

#include "zq.h"

// The procedure that called the routine: its stack pointer at the call and, on 32-bit x86, where
// pushed arguments move that one, its frame pointer.
typedef struct {
    uintptr_t stackpointer;
#ifdef __i386__
    uintptr_t framepointer;
#endif
} ZQCALLER;
#ifdef __i386__
#define ZQ_CALLER() ((ZQCALLER){ (uintptr_t)__builtin_dwarf_cfa(), *(uintptr_t *)__builtin_frame_address( 0 ) })
#elif defined(__EMSCRIPTEN__)
// Exact in a routine that needs no stack itself. Elsewhere it tells that the error comes from further in, which it does.
#include <emscripten/stack.h>
#define ZQ_CALLER() ((ZQCALLER){ emscripten_stack_get_current() })
#else
#define ZQ_CALLER() ((ZQCALLER){ (uintptr_t)__builtin_dwarf_cfa() })
#endif

// Enters the innermost handler, or ends the program. The addresses are those where a RESUME may go, null without
// resume support; they count when the handler belongs to the procedure that called the routine.
void zq_hErrorThrow(int32_t number, int32_t line, const char *module, void *again, void *next, ZQCALLER caller)
    __attribute__((noreturn, noinline));

// What a check of compiled programs answers with when it has found one.
void *zq_hErrorFound(int32_t number, ZQCALLER caller, int32_t line, const char *module) __attribute__((cold));

// What READ ends with at the end of the data: returns the number for the statement to check. Where the
// program was compiled without checks, its handler is entered all the same.
int32_t zq_hErrorRaise(int32_t number);

// What ERR and a function's result tell, but no statement is stopped for: zq_ErrorPending gives 0 for it.
int32_t zq_hNotice(int32_t number);

// What set-handler-* saves. Only it knows the rest and its size.
#ifdef __powerpc64__
enum { ZQ_FRAME_REST_MAX = 61 };
#else
enum { ZQ_FRAME_REST_MAX = 40 };
#endif
typedef struct {
    uintptr_t stackpointer;
    uintptr_t framepointer;
    uintptr_t rest[ZQ_FRAME_REST_MAX];
} ZQFRAME;

#endif
