// Calls with arguments known only at run time, on 32-bit x86: all of them stand on the stack.
#include <stdlib.h>
#include "text/string.h"
#include "threads/threadcall.h"

#ifdef __i386__
// Calls a procedure with its arguments laid out as 32-bit words. zq_hCallWith counts the words and
// lets store fill them in argument order; callwords copies them to the stack, where the first
// argument gets the lowest address, as the callee expects.
int zq_hCanCall(void)
{
    return 1;
}

enum { WORD = 4 };

static size_t wordsof(const ZQARG *arg)
{
    // Rounds up to whole words: 1 byte takes (1 + 3) / 4 = 1 word, 10 bytes take 13 / 4 = 3.
    return (arg->type.size + WORD - 1) / WORD;
}

static void store(uint32_t *to, const ZQARG *arg)
{
    memset( to, 0, wordsof( arg ) * WORD );
    memcpy( to, arg->value, arg->type.size );
    // Small signed values fill their word with the sign: a byte of -1 is 0xFF after the copy and
    // becomes 0xFFFFFFFF. Unsigned ones keep the zeros from memset.
    if( arg->type.code == ZQ_ARG_BYTE ) {
        *to = (uint32_t)(int32_t)(int8_t)*to;
    } else if( arg->type.code == ZQ_ARG_SHORT ) {
        *to = (uint32_t)(int32_t)(int16_t)*to;
    }
}

// Whoever removes the arguments, the stack pointer comes back from ebx.
static void callwords(void *proc, const uint32_t *words, size_t count)
{
    // esp is rounded down after the room is made, so that the first word lies on a 16-byte
    // boundary; any slack ends up above the last word.
    __asm__ volatile(
        "movl   %%esp, %%ebx\n\t"
        "leal   (,%%ecx,4), %%edx\n\t"
        "subl   %%edx, %%esp\n\t"
        "andl   $-16, %%esp\n\t"
        "movl   %%esp, %%edi\n\t"
        "cld\n\t"
        "rep movsl\n\t"
        "call   *%%eax\n\t"
        "movl   %%ebx, %%esp"
        : "+a"( proc ), "+S"( words ), "+c"( count )
        :
        : "ebx", "edx", "edi", "memory", "cc" );
}

void zq_hCallWith(const ZQCALLBACK *call)
{
    size_t count = 0;
    for( int32_t i = 0; i < call->count; i++ ) {
        count += wordsof( &call->args[i] );
    }
    // The extra word keeps the request above 0 bytes when there are no arguments.
    uint32_t *words = zq_hAlloc( (count + 1) * WORD );
    uint32_t *to = words;
    for( int32_t i = 0; i < call->count; i++ ) {
        store( to, &call->args[i] );
        to += wordsof( &call->args[i] );
    }
    callwords( call->proc, words, count );
    free( words );
}
#endif
