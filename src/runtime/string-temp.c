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

// ---------------------------------------------------------------------------- texts

// Short texts and records are kept for the next ones, but not from a sanitizer that watches for
// their use after the end.
#ifdef __SANITIZE_ADDRESS__
enum { KEEPS_FREED = 0 };
#else
enum { KEEPS_FREED = 1 };
#endif
enum { SHORTTEXTS_KEPT = 1024 };

char *zq_hTextAlloc(size_t len, size_t *room)
{
    if( len >= ZQ_SHORTTEXT ) {
        *room = zq_hRound( len + 1 );
        return zq_hAlloc( *room );
    }
    *room = ZQ_SHORTTEXT;
    ZQTHREAD *thread = zq_hThread();
    void **text = thread->freetexts;
    if( text == NULL ) {
        return zq_hAlloc( ZQ_SHORTTEXT );
    }
    thread->freetexts = *text;
    thread->freetextcount--;
    return (char *)text;
}

void zq_hTextFree(char *text, size_t room)
{
    ZQTHREAD *thread = zq_hThread();
    if( !KEEPS_FREED || room != ZQ_SHORTTEXT || thread->freetextcount >= SHORTTEXTS_KEPT ) {
        free( text );
        return;
    }
    *(void **)text = thread->freetexts;
    thread->freetexts = text;
    thread->freetextcount++;
}

// ---------------------------------------------------------------------------- temporaries

ZQSTRING *zq_hTempRecord(void)
{
    ZQTHREAD *thread = zq_hThread();
    ZQSTRING *s = thread->freestrings;
    if( s == NULL ) {
        return zq_hAlloc( sizeof( ZQSTRING ) );
    }
    thread->freestrings = (ZQSTRING *)s->data;
    return s;
}

void zq_hFreeTempSlow(ZQSTRING *s)
{
    if( s->size & ZQ_STR_TEMP ) {
        zq_hTextFree( s->data, ZQ_STR_ROOM( s ) );
    }
    if( !(s->size & ZQ_STR_POOLED) ) {
        memset( s, 0, sizeof *s );
    } else if( !KEEPS_FREED ) {
        free( s );
    } else {
        ZQTHREAD *thread = zq_hThread();
        s->data = (char *)thread->freestrings;
        thread->freestrings = s;
    }
}

void zq_hThreadEnd(void)
{
    ZQTHREAD *thread = zq_hThread();
    zq_hUsingEndThread( thread );
    while( thread->freestrings ) {
        ZQSTRING *s = thread->freestrings;
        thread->freestrings = (ZQSTRING *)s->data;
        free( s );
    }
    while( thread->freetexts ) {
        void **text = thread->freetexts;
        thread->freetexts = *text;
        free( text );
    }
    thread->freetextcount = 0;
    zq_hThreadRelease( thread );
}

ZQSTRING *zq_hTempAlloc(size_t len)
{
    ZQSTRING *s = zq_hTempRecord();
    size_t room;
    s->data = zq_hTextAlloc( len, &room );
    s->size = room | ZQ_STR_POOLED | ZQ_STR_TEMP;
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
    ZQSTRING *s = zq_hTempRecord();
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
    ZQSTRING *s = zq_hTempRecord();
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
