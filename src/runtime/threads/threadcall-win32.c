// Calls with arguments known only at run time, on 64-bit Windows: each takes one word, and whatever
// does not fit into one is passed by address.
#include "threads/threadcall.h"

#ifdef __x86_64__
int zq_hCanCall(void)
{
    return 1;
}

// Copies the words to the stack and the first four into both kinds of registers.
void zq_hCallWords(void *proc, const uint64_t *words, uint64_t count);

static uint64_t wordof(const ZQARG *arg)
{
    uint64_t word = 0;
    size_t size = arg->type.size;
    if( size > sizeof word || (size & (size - 1)) != 0 ) {
        return (uintptr_t)arg->value;
    }
    memcpy( &word, arg->value, size );
    switch( arg->type.code ) {
    case ZQ_ARG_BYTE:  return (uint64_t)(int64_t)(int8_t)word;
    case ZQ_ARG_SHORT: return (uint64_t)(int64_t)(int16_t)word;
    case ZQ_ARG_LONG:  return (uint64_t)(int64_t)(int32_t)word;
    default:           return word;
    }
}

void zq_hCallWith(const ZQCALLBACK *call)
{
    enum { REGISTERS = 4 };
    uint64_t words[call->count + REGISTERS];
    for( int32_t i = 0; i < call->count; i++ ) {
        words[i] = wordof( &call->args[i] );
    }
    zq_hCallWords( call->proc, words, (uint64_t)(call->count > REGISTERS ? call->count : REGISTERS) );
}
#endif
