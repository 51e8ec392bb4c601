// A stack of open GOSUBs for each procedure that uses them.
//
// The compiled code fills the buffer that zq_GosubPush returns: with the address of the label behind the
// GOSUB, or by setjmp with -z gosub-setjmp.
#include <setjmp.h>
#include <stdlib.h>
#include "text/string.h"

typedef struct LEVEL {
    _Alignas(16) union {
        void   *address;
        jmp_buf state;
    } buffer;
    struct LEVEL *outer;
} LEVEL;

// The procedure's own variable. Levels that RETURN has left are kept for the next GOSUB.
typedef struct {
    LEVEL *top;
    LEVEL *unused;
} STACK;

static LEVEL *newlevel(void)
{
    // malloc aligns to 8 only on some 32-bit targets.
    enum { ALIGN = _Alignof( LEVEL ) };
    char *block = zq_hAlloc( sizeof( LEVEL ) + ALIGN + sizeof( void * ) );
    char *level = (char *)(((uintptr_t)block + sizeof( void * ) + ALIGN - 1) & ~(uintptr_t)(ALIGN - 1));
    ((void **)level)[-1] = block;
    return (LEVEL *)level;
}

static void freelevels(LEVEL *level)
{
    while( level ) {
        LEVEL *outer = level->outer;
        free( ((void **)level)[-1] );
        level = outer;
    }
}

void *ZQCALL zq_GosubPush(STACK **context)
{
    STACK *stack = *context;
    if( !stack ) {
        stack = *context = calloc( 1, sizeof *stack );
        if( !stack ) {
            zq_hAbort( ZQ_ERR_MEMORY );
        }
    }
    LEVEL *level = stack->unused;
    if( level ) {
        stack->unused = level->outer;
    } else {
        level = newlevel();
    }
    level->outer = stack->top;
    stack->top = level;
    return &level->buffer;
}

static LEVEL *pop(STACK *stack)
{
    LEVEL *level = stack ? stack->top : NULL;
    if( level ) {
        stack->top = level->outer;
        level->outer = stack->unused;
        stack->unused = level;
    }
    return level;
}

int32_t ZQCALL zq_GosubPop(STACK **context)
{
    return pop( *context ) ? ZQ_OK : zq_hError( ZQ_ERR_RETURN );
}

int32_t ZQCALL zq_GosubReturn(STACK **context)
{
    LEVEL *level = pop( *context );
    if( !level ) {
        return zq_hError( ZQ_ERR_RETURN );
    }
    longjmp( level->buffer.state, 1 );
}

// Where RETURN goes on
void *ZQCALL zq_GosubBack(STACK **context, void *otherwise)
{
    LEVEL *level = pop( *context );
    return level ? level->buffer.address : otherwise;
}

void ZQCALL zq_GosubExit(STACK **context)
{
    STACK *stack = *context;
    if( stack ) {
        freelevels( stack->top );
        freelevels( stack->unused );
        free( stack );
        *context = NULL;
    }
}
