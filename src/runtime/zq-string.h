// What the string files share: owned temporaries and rooms.
#ifndef ZQ_STRING_H
#define ZQ_STRING_H

#include "zq.h"

// A pooled record brings room for a short text, so that most temporaries need no allocation.
enum { ZQ_SMALLTEXT = 40 };

typedef struct {
    ZQSTRING s;
    char     text[ZQ_SMALLTEXT];
} ZQPOOLED;

// The text belongs to this temporary: it may be changed in place and passed on as a result.
static inline int zq_hOwnsText(const ZQSTRING *s)
{
    return (s->size & ZQ_STR_POOLED)
        && ((s->size & ZQ_STR_TEMP) || s->data == ((const ZQPOOLED *)s)->text);
}

// Bytes to ask malloc for when need bytes are wanted: it hands out that much anyway.
static inline size_t zq_hRound(size_t need)
{
    enum { STEP = 16, HEADER = sizeof( size_t ) };
    return ((need + HEADER + STEP - 1) & ~(size_t)(STEP - 1)) - HEADER;
}

// malloc and realloc that abort with error 4; also when a string could not hold that much.
void *zq_hAlloc(size_t bytes);
void *zq_hRealloc(void *old, size_t bytes);

// A pooled record whose fields the caller sets.
ZQSTRING *zq_hTempRecord(void);

// The part of a string argument as a temporary; the argument is consumed.
ZQSTRING *zq_hCut(const ZQSTRING *s, size_t from, size_t count);

// Frees an operand that came with a size.
static inline void zq_hFreeOperand(const void *operand, ZQINT size)
{
    if( size == ZQ_SIZE_STRING ) {
        ZQ_FREETEMP( (const ZQSTRING *)operand );
    }
}

#endif
