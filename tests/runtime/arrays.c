// Arrays where memory is at stake: elements that move or go when bounds change.
#include <stdio.h>
#include "zq.h"

// Resizes arrays of strings, integers and counted objects and checks which elements stay, which
// are cleared and which calls are refused. Each test makes its own descriptor with dynamic and
// changes it call after call, so a check relies on the steps before it. CHECK counts a broken
// condition and goes on, and main turns the count into the exit status.
int32_t zq_ArrayRedimEx(ZQARRAY *, ZQUINT, int32_t, int32_t, ZQUINT, ...);
int32_t zq_ArrayRedimPresvEx(ZQARRAY *, ZQUINT, int32_t, int32_t, ZQUINT, ...);
int32_t zq_ArrayRedimPresvObj(ZQARRAY *, ZQUINT, void (*)(void *), void (*)(void *), ZQUINT, ...);
int32_t ZQCALL zq_ArrayRedimTo(ZQARRAY *, const ZQARRAY *, int32_t, void (*)(void *), void (*)(void *));
int32_t ZQCALL zq_ArrayErase(ZQARRAY *);
int32_t ZQCALL zq_ArrayEraseObj(ZQARRAY *, void (*)(void *), void (*)(void *));
void ZQCALL zq_ArrayStrErase(ZQARRAY *);
ZQINT ZQCALL zq_ArrayLBound(const ZQARRAY *, ZQINT);
ZQINT ZQCALL zq_ArrayUBound(const ZQARRAY *, ZQINT);

static int failures;
#define CHECK(condition) \
    (void)((condition) || (failures++, printf( "line %d: %s\n", __LINE__, #condition )))

// room lies right behind head, so dimension entries past the end of head still fall inside the
// variable.
typedef struct {
    ZQARRAY    head;
    ZQARRAYDIM room[8];
} ARRAY;

// With 0 the number of dimensions is left to the first REDIM, otherwise it is fixed. The rest of
// the descriptor starts as zeros.
static ARRAY dynamic(int dimensions)
{
    return (ARRAY){ .head.flags = dimensions ? ZQ_ARRAY_FIXED_DIM | dimensions : ZQ_ARRAY_OPEN };
}

// Lower bounds are not subtracted, so data must stand for the place of element (0, 0), even if
// there is none. With bounds 1 to 2 and -1 to 1, the first element (1, -1) is 1 * 3 - 1 = 2
// strings past data.
static ZQSTRING *string2(ARRAY *a, ZQINT i, ZQINT j)
{
    return (ZQSTRING *)a->head.data + i * a->head.dim[1].elements + j;
}

static void strings(void)
{
    ARRAY a = dynamic( 2 );
    char text[8];
    zq_ArrayRedimEx( &a.head, sizeof( ZQSTRING ), 1, 1, 2, (ZQINT)1, (ZQINT)2, (ZQINT)-1, (ZQINT)1 );
    for( int i = 1; i <= 2; i++ ) {
        for( int j = -1; j <= 1; j++ ) {
            zq_hAssignText( string2( &a, i, j ), ZQ_SIZE_STRING, text, sprintf( text, "%d,%d", i, j ), 0 );
        }
    }
    // One row more, the last column goes, the first column is now 0.
    zq_ArrayRedimPresvEx( &a.head, sizeof( ZQSTRING ), 1, 1, 2, (ZQINT)1, (ZQINT)3, (ZQINT)0, (ZQINT)1 );
    // Elements keep their place in the row, not their index: what was in column -1 is now in
    // column 0, and 0 has become 1.
    CHECK( strcmp( string2( &a, 1, 0 )->data, "1,-1" ) == 0 );
    CHECK( strcmp( string2( &a, 2, 1 )->data, "2,0" ) == 0 );
    CHECK( string2( &a, 3, 1 )->data == NULL );
    CHECK( a.head.size == 6 * sizeof( ZQSTRING ) );
    zq_ArrayStrErase( &a.head );
    CHECK( a.head.ptr == NULL && zq_ArrayUBound( &a.head, 1 ) == -1 && zq_ArrayLBound( &a.head, 1 ) == 0 );
}

// REDIM PRESERVE in a loop keeps all and never leaves old bytes in new elements.
static void growth(void)
{
    ARRAY a = dynamic( 0 );
    for( ZQINT n = 0; n < 5000; n++ ) {
        CHECK( zq_ArrayRedimPresvEx( &a.head, sizeof( int32_t ), 1, 0, 1, (ZQINT)0, n ) == ZQ_OK );
        int32_t *element = (int32_t *)a.head.data + n;
        CHECK( *element == 0 );
        *element = (int32_t)n + 1;
    }
    for( int32_t n = 0; n < 5000; n++ ) {
        CHECK( ((int32_t *)a.head.data)[n] == n + 1 );
    }
    // Element 10 held 11 before the array shrank to ten elements, so growing by one must clear it.
    zq_ArrayRedimPresvEx( &a.head, sizeof( int32_t ), 1, 0, 1, (ZQINT)0, (ZQINT)9 );
    zq_ArrayRedimPresvEx( &a.head, sizeof( int32_t ), 1, 0, 1, (ZQINT)0, (ZQINT)10 );
    CHECK( ((int32_t *)a.head.data)[10] == 0 );

    ARRAY b = dynamic( 1 );
    // b takes over the bounds but not the values. An array resized to its own shape keeps its
    // values.
    CHECK( zq_ArrayRedimTo( &b.head, &a.head, 0, NULL, NULL ) == ZQ_OK );
    CHECK( zq_ArrayUBound( &b.head, 1 ) == 10 && ((int32_t *)b.head.data)[3] == 0 );
    CHECK( zq_ArrayRedimTo( &a.head, &a.head, 0, NULL, NULL ) == ZQ_OK && ((int32_t *)a.head.data)[3] == 4 );

    // The first size overflows, the second has its upper bound below the lower one. Both must fail
    // and leave the array as it was.
    CHECK( zq_ArrayRedimEx( &a.head, 8, 1, 0, 2, (ZQINT)1, INTPTR_MAX / 2, (ZQINT)1, (ZQINT)100 ) == ZQ_ERR_MEMORY );
    CHECK( zq_ArrayRedimEx( &a.head, 8, 1, 0, 1, (ZQINT)5, (ZQINT)1 ) == ZQ_ERR_ARGUMENT );
    CHECK( zq_ArrayUBound( &a.head, 1 ) == 10 );
    zq_ArrayErase( &a.head );
    zq_ArrayErase( &b.head );
}

// Objects begun and not yet ended. Each object stores the count at its own begin.
static int living;
static void begin(void *element) { *(int32_t *)element = ++living; }
static void end(void *element)   { living--; *(int32_t *)element = -1; }

static void objects(void)
{
    ARRAY a = dynamic( 2 );
    static const int shapes[][2] = { { 3, 3 }, { 2, 5 }, { 6, 1 }, { 6, 4 }, { 1, 4 } };
    for( size_t i = 0; i < sizeof shapes / sizeof *shapes; i++ ) {
        int rows = shapes[i][0], columns = shapes[i][1];
        zq_ArrayRedimPresvObj( &a.head, sizeof( int32_t ), begin, end, 2, (ZQINT)1, (ZQINT)rows, (ZQINT)1, (ZQINT)columns );
        CHECK( living == rows * columns );
        // Element (1, 1) is part of every shape, so it is never ended and keeps the 1 of the first
        // begin.
        CHECK( *(int32_t *)a.head.ptr == 1 );
    }
    // Storage that belongs to a fixed-size variable is renewed in place.
    a.head.flags |= ZQ_ARRAY_FIXED_LEN;
    void *storage = a.head.ptr;
    zq_ArrayEraseObj( &a.head, begin, end );
    CHECK( a.head.ptr == storage && living == 4 );
    CHECK( zq_ArrayRedimEx( &a.head, 4, 1, 0, 2, (ZQINT)1, (ZQINT)1, (ZQINT)1, (ZQINT)1 ) == ZQ_ERR_RESIZE );
    a.head.flags &= ~(ZQUINT)ZQ_ARRAY_FIXED_LEN;
    zq_ArrayEraseObj( &a.head, begin, end );
    CHECK( living == 0 );
}

int main(void)
{
    strings();
    growth();
    objects();
    // Not the count itself: POSIX keeps eight bits of an exit status, so 256 failures would look
    // like none.
    return failures != 0;
}
