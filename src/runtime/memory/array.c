// Dynamic arrays: REDIM, ERASE, bounds and their checks.
//
// A descriptor's size is exact, since compiled loops run from ptr to ptr + size. The storage may
// have more room than that, which is what makes REDIM PRESERVE in a loop cheap.
#include <stdarg.h>
#include <stdlib.h>
#include "errors/errors.h"
#include "memory/memory.h"

typedef void (ZQCDECL *ELEMENTPROC)(void *element);

// How an array's elements begin and end.
typedef struct {
    int         strings;
    int         clear;          // numbers start as zero
    ELEMENTPROC ctor;
    ELEMENTPROC dtor;
} ELEMENTS;

enum { DIMENSIONS_MAX = 8 };

typedef struct {
    ZQUINT     count;
    ZQUINT     size;            // bytes
    ZQARRAYDIM dim[DIMENSIONS_MAX];
} SHAPE;

// ---------------------------------------------------------------------------- elements

static void deletestrings(char *from, char *to)
{
    for( ZQSTRING *s = (ZQSTRING *)from; (char *)s < to; s++ ) {
        zq_StrDelete( s );
    }
}

// Last to first, as scopes end.
static void destroy(char *from, char *to, ZQUINT step, const ELEMENTS *el)
{
    if( el->strings ) {
        deletestrings( from, to );
    } else if( el->dtor ) {
        while( to > from ) {
            to -= step;
            el->dtor( to );
        }
    }
}

static char *storageend(const ZQARRAY *array)
{
    return (char *)array->ptr + array->size;
}

// The elements from here on. When a constructor fails, the array ends in front of it: the rest must not be destroyed.
static void construct(ZQARRAY *array, char *from, const ELEMENTS *el)
{
    char *end = storageend( array );
    if( el->ctor ) {
        for( ; from < end; from += array->element_len ) {
            array->size = (ZQUINT)(from - (char *)array->ptr);
            el->ctor( from );
        }
    }
    array->size = (ZQUINT)(end - (char *)array->ptr);
}

// Destroys the elements behind `size`. When a destructor fails, the array ends in front of its element.
static void cut(ZQARRAY *array, ZQUINT size, const ELEMENTS *el)
{
    if( !array->ptr ) {
        return;
    }
    while( el->dtor && array->size > size ) {
        array->size -= array->element_len;
        el->dtor( storageend( array ) );
    }
    destroy( (char *)array->ptr + size, storageend( array ), array->element_len, el );
    array->size = size;
}

static void destroyall(ZQARRAY *array, const ELEMENTS *el)
{
    if( array->ptr ) {
        destroy( array->ptr, storageend( array ), array->element_len, el );
    }
}

// Elements as if the array had just been dimensioned, in place.
static void renewall(ZQARRAY *array, const ELEMENTS *el)
{
    if( array->ptr ) {
        destroyall( array, el );
        memset( array->ptr, 0, array->size );
        construct( array, array->ptr, el );
    }
}

// ---------------------------------------------------------------------------- shapes

static int32_t makeshape(SHAPE *shape, ZQUINT elementlen)
{
    shape->size = elementlen;
    for( ZQUINT i = 0; i < shape->count; i++ ) {
        ZQARRAYDIM *dim = &shape->dim[i];
        if( __builtin_sub_overflow( dim->ubound, dim->lbound, &dim->elements )
            || __builtin_add_overflow( dim->elements, 1, &dim->elements )
            || __builtin_mul_overflow( shape->size, (ZQUINT)dim->elements, &shape->size )
            || (ZQINT)shape->size < 0 ) {
            // An upper bound below the lower one ends here too: its count is a huge number.
            return dim->ubound < dim->lbound ? ZQ_ERR_ARGUMENT : ZQ_ERR_MEMORY;
        }
        if( dim->elements < 0 ) {
            return ZQ_ERR_ARGUMENT;
        }
    }
    return ZQ_OK;
}

// The address that the element with all indexes 0 has or would have.
static void *originof(char *ptr, const SHAPE *shape, ZQUINT elementlen)
{
    ZQUINT index = 0;
    for( ZQUINT i = 0; i < shape->count; i++ ) {
        index = index * (ZQUINT)shape->dim[i].elements + (ZQUINT)shape->dim[i].lbound;
    }
    return (void *)((uintptr_t)ptr - index * elementlen);
}

static void setshape(ZQARRAY *array, void *ptr, const SHAPE *shape, ZQUINT elementlen)
{
    array->ptr = ptr;
    array->data = originof( ptr, shape, elementlen );
    array->size = shape->size;
    array->element_len = elementlen;
    array->dimensions = shape->count;
    memcpy( array->dim, shape->dim, shape->count * sizeof *shape->dim );
}

// Frees the storage, whose elements are gone, and leaves the array as it was before its first DIM.
static void release(ZQARRAY *array)
{
    free( array->ptr );
    array->ptr = NULL;
    array->data = NULL;
    array->size = 0;
    memset( array->dim, 0, array->dimensions * sizeof *array->dim );
    if( !(array->flags & ZQ_ARRAY_FIXED_DIM) ) {
        array->dimensions = 0;
    }
}

// ---------------------------------------------------------------------------- REDIM

// May this array take that many dimensions?
static int32_t checkresize(const ZQARRAY *array, ZQUINT dimensions)
{
    ZQUINT room = array->flags & ZQ_ARRAY_DIMENSIONS;
    if( room == 0 ) {
        room = DIMENSIONS_MAX;  // a COMMON array, whose descriptor starts as zero bytes
    }
    if( array->flags & ZQ_ARRAY_FIXED_LEN ) {
        return ZQ_ERR_RESIZE;
    }
    if( dimensions == 0 || dimensions > DIMENSIONS_MAX || dimensions > room
        || ((array->flags & ZQ_ARRAY_FIXED_DIM) && dimensions != room) ) {
        return ZQ_ERR_RESIZE;
    }
    return ZQ_OK;
}

static int32_t redim(ZQARRAY *array, ZQUINT elementlen, const SHAPE *shape, const ELEMENTS *el)
{
    ZQUINT oldsize = array->size;
    cut( array, 0, el );
    if( shape->size == 0 ) {
        release( array );
        return ZQ_OK;
    }
    char *ptr = array->ptr;
    if( ptr && oldsize == shape->size ) {
        memset( ptr, 0, shape->size );
    } else {
        release( array );
        ptr = el->clear || el->strings || el->ctor ? calloc( 1, shape->size ) : malloc( shape->size );
        if( !ptr ) {
            return ZQ_ERR_MEMORY;
        }
    }
    setshape( array, ptr, shape, elementlen );
    construct( array, ptr, el );
    return ZQ_OK;
}

// Gives back the memory that a much smaller array no longer needs.
static char *trimmed(char *ptr, ZQUINT size)
{
    char *less = size < zq_hHeapRoom( ptr ) / 4 ? realloc( ptr, size ) : NULL;
    return less ? less : ptr;
}

// Only the first dimension changes, or nothing: the elements that stay keep their places.
static int32_t resizeflat(ZQARRAY *array, ZQUINT elementlen, const SHAPE *shape, const ELEMENTS *el)
{
    char *ptr = array->ptr;
    ZQUINT oldsize = array->size;
    if( shape->size < oldsize ) {
        cut( array, shape->size, el );
        ptr = trimmed( ptr, shape->size );
    } else if( shape->size > zq_hHeapRoom( ptr ) ) {
        ZQUINT spare = shape->size / 4;
        char *grown = realloc( ptr, shape->size + spare );
        if( !grown ) {
            grown = realloc( ptr, shape->size );
        }
        if( !grown ) {
            return ZQ_ERR_MEMORY;
        }
        ptr = grown;
    }
    setshape( array, ptr, shape, elementlen );
    if( shape->size > oldsize ) {
        memset( ptr + oldsize, 0, shape->size - oldsize );
        construct( array, ptr + oldsize, el );
    }
    return ZQ_OK;
}

// What moves as one: the last dimension whose count changes, with all those behind it.
typedef struct {
    ZQUINT dimensions;          // in front of it
    ZQUINT oldsize, newsize;    // bytes
    ZQUINT kept;
    ZQUINT made;                // of all old rows; less than they hold when a constructor or destructor has failed
} ROW;

static ROW rowof(const ZQARRAY *array, const SHAPE *shape, ZQUINT elementlen)
{
    ZQUINT last = shape->count - 1, size = elementlen;
    while( array->dim[last].elements == shape->dim[last].elements ) {
        size *= (ZQUINT)shape->dim[last--].elements;
    }
    ROW row = { last, size * (ZQUINT)array->dim[last].elements, size * (ZQUINT)shape->dim[last].elements, 0,
                array->size };
    row.kept = row.oldsize < row.newsize ? row.oldsize : row.newsize;
    return row;
}

// Walks the rows of an array in storage order and tells which row of another shape has the same position in every
// dimension, or -1.
typedef struct {
    const ZQARRAYDIM *dim;
    const ZQARRAYDIM *other;
    ZQUINT            count;
    ZQINT             at[DIMENSIONS_MAX];
} PLACES;

static ZQINT otherplace(const PLACES *p)
{
    ZQINT place = 0;
    for( ZQUINT i = 0; i < p->count; i++ ) {
        if( p->at[i] >= p->other[i].elements ) {
            return -1;
        }
        place = place * p->other[i].elements + p->at[i];
    }
    return place;
}

static void nextplace(PLACES *p)
{
    for( ZQUINT i = p->count; i-- > 0; ) {
        if( ++p->at[i] < p->dim[i].elements ) {
            return;
        }
        p->at[i] = 0;
    }
}

// What the new array keeps of an old row.
static ZQUINT keptof(const ROW *row, ZQINT oldplace)
{
    ZQUINT before = (ZQUINT)oldplace * row->oldsize;
    if( oldplace < 0 || before >= row->made ) {
        return 0;
    }
    return row->made - before < row->kept ? row->made - before : row->kept;
}

// First to last, unlike a scope's.
static void destroyleaving(char *from, char *to, ZQUINT step, const ELEMENTS *el)
{
    int isneeded = el->strings || el->dtor;
    for( ; isneeded && from < to; from += step ) {
        destroy( from, from + step, step, el );
    }
}

// The old storage has no elements from then on: when a destructor or constructor fails, none is destroyed twice.
static void moverows(char *to, ZQARRAY *array, const SHAPE *shape, const ROW *row, const ELEMENTS *el)
{
    PLACES old = { array->dim, shape->dim, row->dimensions, { 0 } };
    char *end = storageend( array );    // within a row when a constructor has failed
    array->size = 0;
    for( char *from = array->ptr; from < end; from += row->oldsize ) {
        ZQUINT left = (ZQUINT)(end - from);
        ZQUINT size = left < row->oldsize ? left : row->oldsize, kept = 0;
        ZQINT place = otherplace( &old );
        if( place >= 0 ) {
            kept = size < row->kept ? size : row->kept;
            memcpy( to + (ZQUINT)place * row->newsize, from, kept );
        }
        destroyleaving( from + kept, from + size, array->element_len, el );
        nextplace( &old );
    }
}

static void constructfresh(char *to, const ZQARRAY *array, const SHAPE *shape, const ROW *row, const ELEMENTS *el)
{
    PLACES fresh = { shape->dim, array->dim, row->dimensions, { 0 } };
    for( char *end = to + shape->size; to < end; to += row->newsize ) {
        for( ZQUINT at = keptof( row, otherplace( &fresh ) ); at < row->newsize; at += array->element_len ) {
            el->ctor( to + at );
        }
        nextplace( &fresh );
    }
}

static int32_t reshape(ZQARRAY *array, ZQUINT elementlen, const SHAPE *shape, const ELEMENTS *el)
{
    char *to = calloc( 1, shape->size );
    if( !to ) {
        return ZQ_ERR_MEMORY;
    }
    ROW row = rowof( array, shape, elementlen );
    moverows( to, array, shape, &row, el );
    if( el->ctor ) {
        constructfresh( to, array, shape, &row, el );
    }
    free( array->ptr );
    setshape( array, to, shape, elementlen );
    return ZQ_OK;
}

static int32_t redimpreserve(ZQARRAY *array, ZQUINT elementlen, const SHAPE *shape, const ELEMENTS *el)
{
    if( !array->ptr || shape->size == 0 ) {
        return redim( array, elementlen, shape, el );
    }
    if( array->dimensions != shape->count ) {
        return ZQ_ERR_RESIZE;
    }
    for( ZQUINT i = 1; i < shape->count; i++ ) {
        if( array->dim[i].elements != shape->dim[i].elements ) {
            return reshape( array, elementlen, shape, el );
        }
    }
    return resizeflat( array, elementlen, shape, el );
}

// The bounds follow as pairs of integers.
static int32_t redimargs(ZQARRAY *array, ZQUINT elementlen, const ELEMENTS *el, int preserve,
                         ZQUINT dimensions, va_list bounds)
{
    SHAPE shape;                        // to clear all dimensions would take as long as the rest of a REDIM
    shape.count = dimensions;
    int32_t error = checkresize( array, dimensions );
    if( error == ZQ_OK ) {
        for( ZQUINT i = 0; i < dimensions; i++ ) {
            shape.dim[i].lbound = va_arg( bounds, ZQINT );
            shape.dim[i].ubound = va_arg( bounds, ZQINT );
        }
        error = makeshape( &shape, elementlen );
    }
    if( error == ZQ_OK ) {
        error = preserve ? redimpreserve( array, elementlen, &shape, el )
                         : redim( array, elementlen, &shape, el );
    }
    return zq_hResult( error );
}

// REDIM and REDIM PRESERVE, for plain elements and for objects; lower and upper bounds follow.
#define REDIM( NAME, PRESERVE, PARAM1, PARAM2, ... )                                                          \
    int32_t ZQCDECL NAME(ZQARRAY *array, ZQUINT elementlen, PARAM1, PARAM2, ZQUINT dimensions, ...)            \
    {                                                                                                         \
        ELEMENTS el = { __VA_ARGS__ };                                                                        \
        va_list bounds;                                                                                       \
        va_start( bounds, dimensions );                                                                       \
        int32_t error = redimargs( array, elementlen, &el, PRESERVE, dimensions, bounds );                    \
        va_end( bounds );                                                                                     \
        return error;                                                                                         \
    }

REDIM( zq_ArrayRedimEx,       0, int32_t clear, int32_t strings, .strings = strings, .clear = clear )
REDIM( zq_ArrayRedimPresvEx,  1, int32_t clear, int32_t strings, .strings = strings, .clear = clear )
REDIM( zq_ArrayRedimObj,      0, ELEMENTPROC ctor, ELEMENTPROC dtor, .clear = 1, .ctor = ctor, .dtor = dtor )
REDIM( zq_ArrayRedimPresvObj, 1, ELEMENTPROC ctor, ELEMENTPROC dtor, .clear = 1, .ctor = ctor, .dtor = dtor )

// Gives the target the source's bounds and fresh elements; the program copies them afterwards.
int32_t ZQCALL zq_ArrayRedimTo(ZQARRAY *target, const ZQARRAY *source, int32_t strings,
                               ELEMENTPROC ctor, ELEMENTPROC dtor)
{
    if( target == source || (source->ptr && target->ptr == source->ptr) ) {
        return ZQ_OK;                   // the same array, of which a statement may hold the descriptor's bytes
    }
    ELEMENTS el = { .strings = strings, .clear = 1, .ctor = ctor, .dtor = dtor };
    SHAPE shape;
    shape.count = shape.size = 0;
    int32_t error = ZQ_OK;
    if( source->ptr ) {
        shape.count = source->dimensions;
        shape.size = source->size;
        error = checkresize( target, shape.count );
        if( error == ZQ_OK ) {
            memcpy( shape.dim, source->dim, shape.count * sizeof *shape.dim );
        }
    } else if( target->flags & ZQ_ARRAY_FIXED_LEN ) {
        error = ZQ_ERR_RESIZE;
    }
    if( error == ZQ_OK ) {
        error = redim( target, source->element_len, &shape, &el );
    }
    return zq_hResult( error );
}

// ---------------------------------------------------------------------------- ERASE

static void erase(ZQARRAY *array, const ELEMENTS *el)
{
    if( array->flags & ZQ_ARRAY_FIXED_LEN ) {
        renewall( array, el );
    } else {
        cut( array, 0, el );
        release( array );
    }
}

int32_t ZQCALL zq_ArrayErase(ZQARRAY *array)
{
    erase( array, &(ELEMENTS){ .clear = 1 } );
    return ZQ_OK;
}

int32_t ZQCALL zq_ArrayEraseObj(ZQARRAY *array, ELEMENTPROC ctor, ELEMENTPROC dtor)
{
    erase( array, &(ELEMENTS){ .ctor = ctor, .dtor = dtor } );
    return ZQ_OK;
}

void ZQCALL zq_ArrayStrErase(ZQARRAY *array)
{
    erase( array, &(ELEMENTS){ .strings = 1 } );
}

int32_t ZQCALL zq_ArrayClear(ZQARRAY *array)
{
    renewall( array, &(ELEMENTS){ .clear = 1 } );
    return ZQ_OK;
}

int32_t ZQCALL zq_ArrayClearObj(ZQARRAY *array, ELEMENTPROC ctor, ELEMENTPROC dtor)
{
    renewall( array, &(ELEMENTS){ .ctor = ctor, .dtor = dtor } );
    return ZQ_OK;
}

void ZQCALL zq_ArrayDestructObj(ZQARRAY *array, ELEMENTPROC dtor)
{
    destroyall( array, &(ELEMENTS){ .dtor = dtor } );
}

void ZQCALL zq_ArrayDestructStr(ZQARRAY *array)
{
    destroyall( array, &(ELEMENTS){ .strings = 1 } );
}

// ---------------------------------------------------------------------------- bounds

static const ZQARRAYDIM *dimension(const ZQARRAY *array, ZQINT number)
{
    return array->ptr && number >= 1 && (ZQUINT)number <= array->dimensions ? &array->dim[number - 1] : NULL;
}

ZQINT ZQCALL zq_ArrayLBound(const ZQARRAY *array, ZQINT number)
{
    const ZQARRAYDIM *dim = dimension( array, number );
    return dim ? dim->lbound : number == 0 ? 1 : 0;
}

ZQINT ZQCALL zq_ArrayUBound(const ZQARRAY *array, ZQINT number)
{
    const ZQARRAYDIM *dim = dimension( array, number );
    if( number == 0 ) {
        return array->ptr ? (ZQINT)array->dimensions : 0;
    }
    return dim ? dim->ubound : -1;
}

// Objects of earlier versions check their indexes with these two.
void *ZQCALL zq_ArraySngBoundChk(ZQUINT index, ZQUINT ubound, int32_t line, const char *module)
{
    if( index <= ubound ) {
        return NULL;
    }
    return zq_hErrorFound( ZQ_ERR_BOUNDS, ZQ_CALLER(), line, module );
}

void *ZQCALL zq_ArrayBoundChk(ZQINT index, ZQINT lbound, ZQINT ubound, int32_t line, const char *module)
{
    if( index >= lbound && index <= ubound ) {
        return NULL;
    }
    return zq_hErrorFound( ZQ_ERR_BOUNDS, ZQ_CALLER(), line, module );
}
