// Calls with arguments known only at run time, in a web page: JavaScript makes them.
#include <emscripten.h>
#include "threads/threadcall.h"

int zq_hCanCall(void)
{
    return 1;
}

// The procedure may wait, and is then called anew when it goes on: emcc knows such functions by the name's beginning.
EM_JS(void, __asyncjs__zq_call, (void *proc, int32_t count, const int32_t *codes, void *const *values), {
    const readers = ["Int8", "Uint8", "Int16", "Uint16", "Int32", "Uint32", "BigInt64", "BigUint64",
                     "Float32", "Float64"];
    const FIRST_CODE = 2;
    const args = [];
    for (let i = 0; i < count; i++) {
        const place = HEAP32[(values >> 2) + i], reader = readers[HEAP32[(codes >> 2) + i] - FIRST_CODE];
        args.push(reader ? new DataView(HEAPU8.buffer)["get" + reader](place, true) : place);
    }
    wasmTable.get(proc)(...args);
});

// A structure comes by its address, but for one that is nothing but a single number.
static int32_t codeof(const ZQARGTYPE *type)
{
    if( type->code == ZQ_ARG_POINTER ) {
        return ZQ_ARG_ULONG;
    }
    return type->code == ZQ_ARG_STRUCT && type->fieldcount == 1 ? codeof( type->fields ) : type->code;
}

void zq_hCallWith(const ZQCALLBACK *call)
{
    int32_t codes[call->count + 1];
    void *values[call->count + 1];
    for( int32_t i = 0; i < call->count; i++ ) {
        codes[i] = codeof( &call->args[i].type );
        values[i] = call->args[i].value;
    }
    __asyncjs__zq_call( call->proc, call->count, codes, values );
}
