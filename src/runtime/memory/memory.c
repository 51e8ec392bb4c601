// SWAP, copies of blocks and the null pointer check.
#include "errors/errors.h"

void ZQCALL zq_MemSwap(void *a, void *b, ZQINT size)
{
    char part[256];
    char *left = a;
    char *right = b;
    while( size > 0 ) {
        size_t n = size < (ZQINT)sizeof part ? (size_t)size : sizeof part;
        memcpy( part, left, n );
        memmove( left, right, n );
        memcpy( right, part, n );
        left += n;
        right += n;
        size -= (ZQINT)n;
    }
}

void ZQCALL zq_MemCopyClear(void *to, ZQUINT tosize, const void *from, ZQUINT fromsize)
{
    ZQUINT n = tosize < fromsize ? tosize : fromsize;
    memmove( to, from, n );
    memset( (char *)to + n, 0, tosize - n );
}

// Objects of earlier versions check their pointers with it.
void *ZQCALL zq_NullPtrChk(const void *pointer, int32_t line, const char *module)
{
    if( pointer ) {
        return NULL;
    }
    return zq_hErrorFound( ZQ_ERR_NULLPTR, ZQ_CALLER(), line, module );
}
