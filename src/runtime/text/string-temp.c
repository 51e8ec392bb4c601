// Temporary strings: the pool of their records, and descriptors over other people's buffers.
#include "text/string.h"

void *zq_hAlloc(size_t bytes)
{
    void *p = bytes < ZQ_STR_LIMIT ? malloc( bytes ) : NULL;
    if( p == NULL ) {
        zq_hAbort( ZQ_ERR_MEMORY );
    }
    return p;
}

void *zq_hRealloc(void *old, size_t bytes)
{
    void *p = bytes < ZQ_STR_LIMIT ? realloc( old, bytes ) : NULL;
    if( p == NULL ) {
        zq_hAbort( ZQ_ERR_MEMORY );
    }
    return p;
}

// ---------------------------------------------------------------------------- the pool

ZQSTRING *zq_hNewRecord(void)
{
    zq_hThreadWatch();
    return zq_hAlloc( sizeof( ZQSTRING ) + ZQ_SHORTTEXT );
}

// The list is linked through len; size counts the records from there on.
void zq_hListRecord(ZQTHREAD *thread, ZQSTRING *record)
{
    ZQSTRING *next = thread->freestrings;
    size_t count = next != NULL ? next->size : 0;
    if( count + 1 > ZQ_RECORDS_KEPT ) {
        free( record );
        return;
    }
    record->len = (ZQINT)next;
    record->size = count + 1;
    thread->freestrings = record;
}

char *zq_hLongText(size_t len, size_t *room)
{
    *room = zq_hRound( len + 1 );
    return zq_hAlloc( *room );
}

// A text that changes piece by piece gets a new block each time. The C library fetches a block that is larger than all
// which came back before from the system, which clears its pages: that took most of the time. So where a text comes
// back that is large for what the library knows, it gets a still larger block back, too, and keeps such ones from then on.
void zq_hExpectLarge(size_t room)
{
#ifdef __GLIBC__                        // others learn nothing
    enum { AHEAD = 4, MOST = sizeof( void * ) > 4 ? 8 << 20 : 500 << 10 };      // on 32 bits, it learns up to 512 KB
    static size_t known = 2 * ZQ_LARGETEXT;
    size_t before = __atomic_load_n( &known, __ATOMIC_RELAXED );
    if( before < MOST && room > before / 2 ) {
        size_t next = room < MOST / AHEAD ? room * AHEAD : MOST;
        __atomic_store_n( &known, next, __ATOMIC_RELAXED );
        void *volatile block = malloc( next );
        free( block );
    }
#else
    (void)room;
#endif
}

void zq_hThreadEnd(void)
{
    ZQTHREAD *thread = zq_hThread();
    if( thread->input ) {
        thread->endinput();
    }
    if( thread->search ) {
        thread->endsearch();
    }
    zq_hFileEndThread( thread );
    zq_hErrorThreadEnd();
    zq_hUsingEndThread( thread );
    for( ZQSTRING *record; (record = zq_hFreeRecord()) != NULL; ) {
        free( record );
    }
    zq_hThreadRelease( thread );
}

// ---------------------------------------------------------------------------- temporaries

void zq_hFreeTemp(ZQSTRING *s)
{
    if( s->size != (ZQ_SHORTTEXT | ZQ_STR_TEMP) && !(s->size & ZQ_STR_BORROWED) ) {
        zq_hLongFree( s->data, ZQ_STR_ROOM( s ) );
    }
    zq_hDropRecord( s );
}

__attribute__((noinline)) static ZQSTRING *newtemp(size_t len)
{
    ZQSTRING *s = zq_hTakeRecord();
    size_t room = ZQ_SHORTTEXT;
    s->data = len < ZQ_SHORTTEXT ? zq_hShortText( s ) : zq_hLongText( len, &room );
    s->data[len] = 0;
    s->len = len;
    s->size = room | ZQ_STR_TEMP;
    return s;
}

ZQSTRING *zq_hTempAlloc(size_t len)
{
    ZQSTRING *s = len < ZQ_SHORTTEXT ? zq_hShortTemp( len ) : NULL;
    return s != NULL ? s : newtemp( len );
}

__attribute__((noinline)) static ZQSTRING *newtempfrom(const char *text, size_t len)
{
    ZQSTRING *s = newtemp( len );
    zq_hCopyText( s->data, text, len );
    return s;
}

ZQSTRING *zq_hTempFrom(const char *text, size_t len)
{
    ZQSTRING *s = len < ZQ_SHORTTEXT ? zq_hShortTemp( len ) : NULL;
    if( s == NULL ) {
        return newtempfrom( text, len );
    }
    zq_hCopyShort( zq_hShortText( s ), text, len );
    return s;
}

__attribute__((noinline)) static ZQSTRING *cuttemp(ZQSTRING *s, size_t from, size_t count)
{
    if( !zq_hOwnsText( s ) ) {
        ZQSTRING *result = zq_hTempFrom( s->data + from, count );
        zq_hFreeTemp( s );
        return result;
    }
    if( from > 0 ) {
        zq_hCopyText( s->data, s->data + from, count );
    }
    s->data[count] = 0;
    s->len = count;
    return s;
}

ZQSTRING *zq_hCut(const ZQSTRING *s, size_t from, size_t count)
{
    return s->size & ZQ_STR_TEMP ? cuttemp( (ZQSTRING *)s, from, count ) : zq_hTempFrom( s->data + from, count );
}

// A record over a buffer that stays where it is; LSET, RSET and MID = write through it.
static ZQSTRING *borrow(const char *text, size_t len, size_t room)
{
    static char none[1];
    ZQSTRING *s = zq_hTakeRecord();
    s->data = text ? (char *)text : none;
    s->len = len;
    s->size = room | ZQ_STR_TEMP | ZQ_STR_BORROWED;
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

// Zero bytes are part of the text, except those that fill it up.
ZQSTRING *ZQCALL zq_StrAllocTempDescQB(const void *buffer, ZQINT size)
{
    const char *text = buffer;
    ZQINT len = size;
    while( len > 0 && text[len - 1] == 0 ) {
        len--;
    }
    return size > 0 ? borrow( text, len, size ) : zq_StrAllocTempDescZ( text );
}

__attribute__((noinline)) static ZQSTRING *otherresult(ZQSTRING *from)
{
    if( from->size & ZQ_STR_TEMP ) {
        return from;
    }
    if( from->data == NULL ) {
        return zq_hTempAlloc( 0 );
    }
    ZQSTRING *s = zq_hTakeRecord();
    *s = *from;
    s->size |= ZQ_STR_TEMP;
    memset( from, 0, sizeof *from );
    return s;
}

// A function's result variable, which nobody destroys: its text moves.
ZQSTRING *ZQCALL zq_StrAllocTempResult(const ZQSTRING *result)
{
    ZQSTRING *from = (ZQSTRING *)result;
    if( from->size != ZQ_SHORTTEXT ) {
        return otherresult( from );
    }
    ZQSTRING *s = zq_hShortRecord( from->data );
    s->data = from->data;
    s->len = from->len;
    s->size = ZQ_SHORTTEXT | ZQ_STR_TEMP;
    memset( from, 0, sizeof *from );
    return s;
}

int32_t ZQCALL zq_hStrDelTemp(const ZQSTRING *s)
{
    ZQ_FREETEMP( s );
    return 0;
}
