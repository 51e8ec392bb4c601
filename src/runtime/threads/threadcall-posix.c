// Calls with arguments known only at run time, on Linux. The conventions spread structures over
// registers by their fields' types: libffi knows how. On 32-bit x86 all stands on the stack.
#include <stdlib.h>
#include "threads/threadcall.h"

#ifndef __i386__
#if __has_include( <ffi.h> )
#include <ffi.h>

int zq_hCanCall(void)
{
    return 1;
}

static ffi_type *const scalars[] = {
    [ZQ_ARG_BYTE] = &ffi_type_sint8,    [ZQ_ARG_UBYTE] = &ffi_type_uint8,
    [ZQ_ARG_SHORT] = &ffi_type_sint16,  [ZQ_ARG_USHORT] = &ffi_type_uint16,
    [ZQ_ARG_LONG] = &ffi_type_sint32,   [ZQ_ARG_ULONG] = &ffi_type_uint32,
    [ZQ_ARG_LONGINT] = &ffi_type_sint64, [ZQ_ARG_ULONGINT] = &ffi_type_uint64,
    [ZQ_ARG_SINGLE] = &ffi_type_float,  [ZQ_ARG_DOUBLE] = &ffi_type_double,
    [ZQ_ARG_POINTER] = &ffi_type_pointer,
};

// A structure's description is a block of its own, with the list of its fields behind it.
static ffi_type *describe(const ZQARGTYPE *type)
{
    if( type->code != ZQ_ARG_STRUCT ) {
        return scalars[type->code];
    }
    ffi_type *result = calloc( 1, sizeof *result + ((size_t)type->fieldcount + 1) * sizeof( ffi_type * ) );
    if( !result ) {
        zq_hAbort( ZQ_ERR_MEMORY );
    }
    result->type = FFI_TYPE_STRUCT;
    result->elements = (ffi_type **)(result + 1);
    for( int32_t i = 0; i < type->fieldcount; i++ ) {
        result->elements[i] = describe( &type->fields[i] );
    }
    return result;
}

static void forget(ffi_type *type)
{
    if( type->type == FFI_TYPE_STRUCT ) {
        for( ffi_type **field = type->elements; *field; field++ ) {
            forget( *field );
        }
        free( type );
    }
}

void zq_hCallWith(const ZQCALLBACK *call)
{
    ffi_cif cif;
    ffi_type *types[call->count + 1];
    void *values[call->count + 1];
    for( int32_t i = 0; i < call->count; i++ ) {
        types[i] = describe( &call->args[i].type );
        values[i] = call->args[i].value;
    }
    if( ffi_prep_cif( &cif, FFI_DEFAULT_ABI, (unsigned)call->count, &ffi_type_void, types ) == FFI_OK ) {
        ffi_call( &cif, FFI_FN( call->proc ), NULL, values );
    }
    for( int32_t i = 0; i < call->count; i++ ) {
        forget( types[i] );
    }
}
#else
int zq_hCanCall(void)
{
    return 0;
}

void zq_hCallWith(const ZQCALLBACK *call)
{
    (void)call;
}
#endif
#endif
