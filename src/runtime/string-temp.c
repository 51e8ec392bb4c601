// Temporary strings: the pool of their records, and descriptors over other people's buffers.
#include <stdlib.h>
#include "zq-string.h"

void *zq_hAlloc(size_t bytes)
{
    void *p = bytes < ZQ_STR_POOLED ? malloc( bytes ) : NULL;
    if( p == NULL ) {
        zq_hAbort( ZQ_ERR_MEMORY );
    }
    return p;
}

void *zq_hRealloc(void *old, size_t bytes)
{
    void *p = bytes < ZQ_STR_POOLED ? realloc( old, bytes ) : NULL;
    if( p == NULL ) {
        zq_hAbort( ZQ_ERR_MEMORY );
    }
    return p;
}

// ---------------------------------------------------------------------------- the pool

// Free records are kept for the next temporaries, and with them the short texts, which most are:
// such a temporary takes one step. A sanitizer that watches for their use after the end gets
// everything back.
#ifdef __SANITIZE_ADDRESS__
enum { KEEPS_FREED = 0 };
#else
enum { KEEPS_FREED = 1 };
#endif
enum { RECORDS_KEPT = 1024 };       // more only when so many temporaries lived at once

#define SHORT_TEMP (ZQ_SHORTTEXT | ZQ_STR_POOLED | ZQ_STR_TEMP)     // the size of records with a text

// Free records are linked through len.
static inline void push(ZQSTRING **list, ZQSTRING *s)
{
    s->len = (ZQINT)*list;
    *list = s;
}

static inline ZQSTRING *pop(ZQSTRING **list)
{
    ZQSTRING *s = *list;
    if( s != NULL ) {
        *list = (ZQSTRING *)s->len;
    }
    return s;
}

__attribute__((noinline)) static ZQSTRING *newrecord(ZQTHREAD *thread)
{
    thread->stringcount++;
    return zq_hAlloc( sizeof( ZQSTRING ) );
}

// A pooled record whose fields the caller sets.
static ZQSTRING *takerecord(void)
{
    ZQTHREAD *thread = zq_hThread();
    ZQSTRING *s = pop( &thread->freestrings );
    return s != NULL ? s : newrecord( thread );
}

char *zq_hTextAlloc(size_t len, size_t *room)
{
    if( len >= ZQ_SHORTTEXT ) {
        *room = zq_hRound( len + 1 );
        return zq_hAlloc( *room );
    }
    *room = ZQ_SHORTTEXT;
    ZQTHREAD *thread = zq_hThread();
    ZQSTRING *s = pop( &thread->freeshort );
    if( s == NULL ) {
        return zq_hAlloc( ZQ_SHORTTEXT );
    }
    push( &thread->freestrings, s );
    return s->data;
}

void zq_hTextFree(char *text, size_t room)
{
    ZQTHREAD *thread = zq_hThread();
    if( !KEEPS_FREED || room != ZQ_SHORTTEXT
     || (thread->freestrings == NULL && thread->stringcount >= RECORDS_KEPT) ) {
        free( text );
        return;
    }
    ZQSTRING *s = takerecord();
    s->data = text;
    s->size = SHORT_TEMP;
    push( &thread->freeshort, s );
}

void zq_hFreeTempSlow(ZQSTRING *s)
{
    if( KEEPS_FREED && s->size == SHORT_TEMP ) {
        push( &zq_hThread()->freeshort, s );
        return;
    }
    if( s->size & ZQ_STR_TEMP ) {
        free( s->data );
    }
    if( !(s->size & ZQ_STR_POOLED) ) {
        memset( s, 0, sizeof *s );
    } else if( !KEEPS_FREED ) {
        free( s );
    } else {
        push( &zq_hThread()->freestrings, s );
    }
}

void zq_hThreadEnd(void)
{
    ZQTHREAD *thread = zq_hThread();
    zq_hUsingEndThread( thread );
    for( ZQSTRING *s; (s = pop( &thread->freeshort )) != NULL; free( s ) ) {
        free( s->data );
    }
    for( ZQSTRING *s; (s = pop( &thread->freestrings )) != NULL; ) {
        free( s );
    }
    thread->stringcount = 0;
    zq_hThreadRelease( thread );
}

// ---------------------------------------------------------------------------- temporaries

__attribute__((noinline)) static ZQSTRING *newtemp(size_t len)
{
    ZQSTRING *s = takerecord();
    size_t room;
    s->data = zq_hTextAlloc( len, &room );
    s->size = room | ZQ_STR_POOLED | ZQ_STR_TEMP;
    return s;
}

ZQSTRING *zq_hTempAlloc(size_t len)
{
    ZQSTRING *s = len < ZQ_SHORTTEXT ? pop( &zq_hThread()->freeshort ) : NULL;
    if( s == NULL ) {
        s = newtemp( len );
    }
    s->data[len] = 0;
    s->len = len;
    return s;
}

ZQSTRING *zq_hTempFrom(const char *text, size_t len)
{
    ZQSTRING *s = zq_hTempAlloc( len );
    zq_hCopyText( s->data, text, len );
    return s;
}

ZQSTRING *zq_hCut(const ZQSTRING *s, size_t from, size_t count)
{
    if( !zq_hOwnsText( s ) ) {
        ZQSTRING *result = zq_hTempFrom( s->data + from, count );
        ZQ_FREETEMP( s );
        return result;
    }
    ZQSTRING *own = (ZQSTRING *)s;
    if( from > 0 ) {
        zq_hCopyText( own->data, own->data + from, count );
    }
    own->data[count] = 0;
    own->len = count;
    return own;
}

// A record over a buffer that stays where it is; LSET, RSET and MID = write through it.
static ZQSTRING *borrow(const char *text, size_t len, size_t room)
{
    static char none[1];
    ZQSTRING *s = takerecord();
    s->data = text ? (char *)text : none;
    s->len = len;
    s->size = room | ZQ_STR_POOLED | ZQ_STR_BORROWED;
    return s;
}

ZQSTRING *ZQCALL zq_StrAllocTempDescZ(const char *text)
{
    size_t len = text ? strlen( text ) : 0;
    return borrow( text, len, len + 1 );
}

ZQSTRING *ZQCALL zq_StrAllocTempDescZEx(const char *text, ZQINT len)
{
    return borrow( text, len, len + 1 );
}

ZQSTRING *ZQCALL zq_StrAllocTempDescF(const void *buffer, ZQINT size)
{
    if( size <= 0 ) {
        return zq_StrAllocTempDescZ( buffer );
    }
    return borrow( buffer, strnlen( buffer, size ), size );
}

// A function's result variable, which nobody destroys: its text moves.
ZQSTRING *ZQCALL zq_StrAllocTempResult(const ZQSTRING *result)
{
    ZQSTRING *from = (ZQSTRING *)result;
    if( from->size & ZQ_STR_MARKS ) {
        return from;
    }
    if( from->data == NULL ) {
        return zq_hTempAlloc( 0 );
    }
    ZQSTRING *s = takerecord();
    s->data = from->data;
    s->len = from->len;
    s->size = from->size | ZQ_STR_POOLED | ZQ_STR_TEMP;
    memset( from, 0, sizeof *from );
    return s;
}

int32_t ZQCALL zq_hStrDelTemp(const ZQSTRING *s)
{
    ZQ_FREETEMP( s );
    return 0;
}
