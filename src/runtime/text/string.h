// What the string files share: owned temporaries and rooms.
#ifndef ZQ_STRING_H
#define ZQ_STRING_H

#include <stdlib.h>
#include "zq.h"

// The text belongs to this temporary: it may be changed in place and passed on as a result.
static inline int zq_hOwnsText(const ZQSTRING *s)
{
    return (s->size & ZQ_STR_MARKS) == ZQ_STR_TEMP;
}

// Bytes to ask malloc for when need bytes are wanted: it hands out that much anyway.
static inline size_t zq_hRound(size_t need)
{
    enum { STEP = 16, HEADER = sizeof( size_t ) };
    return ((need + HEADER + STEP - 1) & ~(size_t)(STEP - 1)) - HEADER;
}

// ---------------------------------------------------------------------------- copying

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

// As memmove, for texts that are copied as two ends that may overlap: no call is needed.
enum { ZQ_SHORTCOPY = 2 * sizeof( ZQTEXTPART ) };
static inline void zq_hCopyShort(char *to, const char *from, size_t len)
{
    if( len > sizeof( ZQTEXTPART ) ) {
        ZQ_COPYENDS( ZQTEXTPART )
    } else if( len >= sizeof( uint64_t ) ) {
        ZQ_COPYENDS( uint64_t )
    } else if( len >= sizeof( uint32_t ) ) {
        ZQ_COPYENDS( uint32_t )
    } else if( len > 0 ) {
        char first = from[0], middle = from[len / 2], last = from[len - 1];
        to[0] = first;
        to[len / 2] = middle;
        to[len - 1] = last;
    }
}

// As memmove. Most texts are short.
static inline void zq_hCopyText(char *to, const char *from, size_t len)
{
    if( len > ZQ_SHORTCOPY ) {
        memmove( to, from, len );
    } else {
        zq_hCopyShort( to, from, len );
    }
}

// ---------------------------------------------------------------------------- the pool

// malloc and realloc that abort with error 4; also when a string could not hold that much.
void *zq_hAlloc(size_t bytes);
void *zq_hRealloc(void *old, size_t bytes);

// Each record of the pool has room for a short text behind it, and most texts are short. A variable
// that owns such a text owns the record too, which rests until the text is freed. Longer texts are
// blocks of their own, always with more room than this.
enum { ZQ_SHORTTEXT = 32 };

static inline char *zq_hShortText(ZQSTRING *record)
{
    return (char *)(record + 1);
}

static inline ZQSTRING *zq_hShortRecord(char *text)
{
    return (ZQSTRING *)text - 1;
}

// How many free records are kept. A sanitizer is to see the use of a text after its end: none.
#ifdef __SANITIZE_ADDRESS__
enum { ZQ_RECORDS_KEPT = 0 };
#else
enum { ZQ_RECORDS_KEPT = 1024 };
#endif

// Free records wait for the next texts. The one that was dropped last waits apart: most are wanted
// again at once, and taking it from a list would take two steps that wait for each other.
// Null when there is none.
static inline ZQSTRING *zq_hFreeRecord(void)
{
    ZQTHREAD *thread = zq_hThread();
    ZQSTRING *record = thread->laststring;
    if( record != NULL ) {
        thread->laststring = NULL;
    } else if( (record = thread->freestrings) != NULL ) {
        thread->freestrings = (ZQSTRING *)record->len;
    }
    return record;
}

// A record whose fields the caller sets.
ZQSTRING *zq_hNewRecord(void);
static inline ZQSTRING *zq_hTakeRecord(void)
{
    ZQSTRING *record = zq_hFreeRecord();
    return record != NULL ? record : zq_hNewRecord();
}

void zq_hListRecord(ZQTHREAD *thread, ZQSTRING *record);
static inline void zq_hDropRecord(ZQSTRING *record)
{
    if( ZQ_RECORDS_KEPT == 0 ) {
        free( record );
        return;
    }
    ZQTHREAD *thread = zq_hThread();
    ZQSTRING *last = thread->laststring;
    thread->laststring = record;
    if( last != NULL ) {
        zq_hListRecord( thread, last );
    }
}

// Room for so many characters and the terminator; the result's size.
char *zq_hLongText(size_t len, size_t *room);
static inline char *zq_hTextAlloc(size_t len, size_t *room)
{
    if( len >= ZQ_SHORTTEXT ) {
        return zq_hLongText( len, room );
    }
    *room = ZQ_SHORTTEXT;
    return zq_hShortText( zq_hTakeRecord() );
}

// From this size on, the C library is told that such texts come and go: half of what it expects from the start.
enum { ZQ_LARGETEXT = 64 << 10 };
void zq_hExpectLarge(size_t room);

// A text that is no short one, or null.
static inline void zq_hLongFree(char *text, size_t room)
{
    if( room >= ZQ_LARGETEXT ) {
        zq_hExpectLarge( room );
    }
    free( text );
}

// A variable's text, or null.
static inline void zq_hTextFree(char *text, size_t room)
{
    if( room == ZQ_SHORTTEXT ) {
        zq_hDropRecord( zq_hShortRecord( text ) );
    } else if( text != NULL ) {
        zq_hLongFree( text, room );
    }
}

// A temporary for a text of len characters that is short, or null when there is no free record.
static inline ZQSTRING *zq_hShortTemp(size_t len)
{
    ZQSTRING *s = zq_hFreeRecord();
    if( s != NULL ) {
        s->data = zq_hShortText( s );
        s->data[len] = 0;
        s->len = len;
        s->size = ZQ_SHORTTEXT | ZQ_STR_TEMP;
    }
    return s;
}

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
