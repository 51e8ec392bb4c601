// What the string files share: owned temporaries and rooms.
#ifndef ZQ_STRING_H
#define ZQ_STRING_H

#include "zq.h"

// Every text is a block of malloc's. Those of short texts, which most are, have one size and are
// kept for the next ones.
enum { ZQ_SHORTTEXT = 40 };

// The text belongs to this temporary: it may be changed in place and passed on as a result.
static inline int zq_hOwnsText(const ZQSTRING *s)
{
    return (s->size & ZQ_STR_MARKS) == (ZQ_STR_POOLED | ZQ_STR_TEMP);
}

// Bytes to ask malloc for when need bytes are wanted: it hands out that much anyway.
static inline size_t zq_hRound(size_t need)
{
    enum { STEP = 16, HEADER = sizeof( size_t ) };
    return ((need + HEADER + STEP - 1) & ~(size_t)(STEP - 1)) - HEADER;
}

#define ZQ_COPYENDS( TYPE )                                         \
    {                                                               \
        TYPE first, last;                                           \
        memcpy( &first, from, sizeof first );                       \
        memcpy( &last, from + len - sizeof last, sizeof last );     \
        memcpy( to, &first, sizeof first );                         \
        memcpy( to + len - sizeof last, &last, sizeof last );       \
    }

typedef struct {
    uint64_t words[2];
} ZQTEXTPART;

// As memmove. Most texts are short, and copied without a call: as two ends that may overlap.
static inline void zq_hCopyText(char *to, const char *from, size_t len)
{
    if( len > 2 * sizeof( ZQTEXTPART ) ) {
        memmove( to, from, len );
    } else if( len >= sizeof( ZQTEXTPART ) ) {
        ZQ_COPYENDS( ZQTEXTPART )
    } else if( len >= sizeof( uint64_t ) ) {
        ZQ_COPYENDS( uint64_t )
    } else if( len >= sizeof( uint32_t ) ) {
        ZQ_COPYENDS( uint32_t )
    } else if( len >= sizeof( uint16_t ) ) {
        ZQ_COPYENDS( uint16_t )
    } else if( len > 0 ) {
        *to = *from;
    }
}

// malloc and realloc that abort with error 4; also when a string could not hold that much.
void *zq_hAlloc(size_t bytes);
void *zq_hRealloc(void *old, size_t bytes);

// Room for so many characters and the terminator; the result's size.
char *zq_hTextAlloc(size_t len, size_t *room);
void zq_hTextFree(char *text, size_t room);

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
