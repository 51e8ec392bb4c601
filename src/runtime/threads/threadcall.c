// THREADCALL: starts a thread that calls a SUB with arguments of any type.
//
// The values are copied before the thread starts: the caller may change or leave its variables. What the caller made
// for this call alone, such as a joined text, is freed behind it.
#include <stdarg.h>
#include <stdlib.h>
#include "threads/thread.h"
#include "threads/threadcall.h"

// Turns a variable argument list into a ZQCALLBACK that a new thread can work from alone.
// zq_ThreadCall has readargs read the list, with readtype finding sizes and alignments, and hands
// the record to zq_hThreadStart; body then makes the call and frees the record. Until a thread has
// started, the record belongs to zq_ThreadCall, which frees it on failure; after that only the new
// thread may touch it. Records come zeroed from calloc, so freecall can take one that is half
// filled.
static size_t roundup(size_t size, size_t align)
{
    // The alignment must not be 0. Size 5 with alignment 4 gives (5 + 3) / 4 * 4 = 8.
    return (size + align - 1) / align * align;
}

static size_t scalarsize(int32_t code)
{
    static const uint8_t sizes[] = {
        [ZQ_ARG_BYTE] = 1, [ZQ_ARG_UBYTE] = 1, [ZQ_ARG_SHORT] = 2, [ZQ_ARG_USHORT] = 2,
        [ZQ_ARG_LONG] = 4, [ZQ_ARG_ULONG] = 4, [ZQ_ARG_LONGINT] = 8, [ZQ_ARG_ULONGINT] = 8,
        [ZQ_ARG_SINGLE] = 4, [ZQ_ARG_DOUBLE] = 8, [ZQ_ARG_POINTER] = sizeof( void * ),
    };
    // A size of 0 stands for an unknown code, which readtype refuses.
    return code >= ZQ_ARG_BYTE && code <= ZQ_ARG_POINTER ? sizes[code] : 0;
}

// A structure's code is followed by the number of its fields and their codes.
static int readtype(ZQARGTYPE *type, ZQINT code, va_list *args)
{
    type->code = (int32_t)code;
    if( type->code != ZQ_ARG_STRUCT ) {
        struct { char before; double value; } place;
        size_t most = offsetof( __typeof__( place ), value );   // 4 on some 32-bit targets
        type->size = scalarsize( type->code );
        // With 32-bit pointers, alignment stops at what a double has inside a structure: where
        // that is 4, an 8-byte value is aligned to 4, while a 2-byte one keeps 2.
        type->align = type->size < most || sizeof( void * ) == 8 ? type->size : most;
        return type->size != 0;
    }
    type->fieldcount = (int32_t)va_arg( *args, ZQINT );
    type->fields = calloc( (size_t)type->fieldcount, sizeof *type->fields );
    type->align = 1;
    for( int32_t i = 0; i < type->fieldcount; i++ ) {
        ZQARGTYPE *field = type->fields ? &type->fields[i] : NULL;
        // The nested call moves the same list forward, because args points to it; a copy would
        // read the field codes twice.
        if( !field || !readtype( field, va_arg( *args, ZQINT ), args ) ) {
            return 0;
        }
        type->align = field->align > type->align ? field->align : type->align;
        // Pads up to the field's alignment, then adds the field. A byte, a double aligned to 8 and
        // a short give 1, then 8 + 8 = 16, then 18; the rounding after the loop makes it 24.
        type->size = roundup( type->size, field->align ) + field->size;
    }
    type->size = roundup( type->size, type->align );
    return 1;
}

static void freetype(ZQARGTYPE *type)
{
    // A scalar has null here, so the loop does not run and free does nothing.
    for( int32_t i = 0; type->fields && i < type->fieldcount; i++ ) {
        freetype( &type->fields[i] );
    }
    free( type->fields );
}

static void freecall(ZQCALLBACK *call)
{
    for( int32_t i = 0; call->args && i < call->count; i++ ) {
        ZQARG *arg = &call->args[i];
        // A string is the same pointer as the block, so zq_StrDelete has to come before the block
        // is freed.
        if( arg->string ) {
            zq_StrDelete( arg->string );
        }
        free( arg->block );
        freetype( &arg->type );
        free( arg->value );
    }
    free( call->args );
    free( call );
}

static int readargs(ZQCALLBACK *call, va_list *args)
{
    for( int32_t i = 0; i < call->count; i++ ) {
        ZQARG *arg = &call->args[i];
        // The list holds, for each argument, an optional block or string code with its pointer,
        // then the type's code with any fields, and last the address of the value.
        ZQINT code = va_arg( *args, ZQINT );
        if( code == ZQ_ARG_BLOCK || code == ZQ_ARG_STRING ) {
            arg->block = va_arg( *args, void * );
            arg->string = code == ZQ_ARG_STRING ? arg->block : NULL;
            code = va_arg( *args, ZQINT );
        }
        if( !readtype( &arg->type, code, args ) ) {
            return 0;
        }
        const void *from = va_arg( *args, void * );
        arg->value = malloc( arg->type.size );
        if( !arg->value ) {
            return 0;
        }
        memcpy( arg->value, from, arg->type.size );
    }
    return 1;
}

static void body(void *data)
{
    ZQCALLBACK *call = data;
    zq_hCallWith( call );
    freecall( call );
}

// Every way of calling here serves both conventions.
void *ZQCDECL zq_ThreadCall(void *proc, int32_t convention, ZQINT stacksize, int32_t count, ...)
{
    (void)convention;
    if( !zq_hCanCall() ) {
        zq_hError( ZQ_ERR_UNAVAILABLE );
        return NULL;
    }
    void *thread = NULL;
    ZQCALLBACK *call = calloc( 1, sizeof *call );
    if( call ) {
        va_list args;
        va_start( args, count );
        call->proc = proc;
        call->count = count;
        // One record more than needed: for a count of 0, calloc could return null, which would
        // look like a lack of memory.
        call->args = calloc( (size_t)count + 1, sizeof *call->args );
        if( call->args && readargs( call, &args ) ) {
            thread = zq_hThreadStart( body, call, stacksize );
        }
        va_end( args );
        if( !thread ) {
            freecall( call );
        }
    }
    if( !thread ) {
        zq_hError( ZQ_ERR_MEMORY );
    }
    return thread;
}
