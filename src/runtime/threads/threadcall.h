// THREADCALL: the arguments of a call that another thread makes.
#ifndef ZQ_THREADCALL_H
#define ZQ_THREADCALL_H

#include "zq.h"

// Type codes of compiled programs.
enum {
    ZQ_ARG_BYTE = 2, ZQ_ARG_UBYTE, ZQ_ARG_SHORT, ZQ_ARG_USHORT, ZQ_ARG_LONG, ZQ_ARG_ULONG,
    ZQ_ARG_LONGINT, ZQ_ARG_ULONGINT, ZQ_ARG_SINGLE, ZQ_ARG_DOUBLE, ZQ_ARG_STRUCT, ZQ_ARG_POINTER,
    // Before an argument's type: the address of a block that was made for this call, or of a string in such a block
    ZQ_ARG_BLOCK, ZQ_ARG_STRING,
};

typedef struct ZQARGTYPE {
    int32_t           code;
    int32_t           fieldcount;       // of a structure
    struct ZQARGTYPE *fields;
    size_t            size;
    size_t            align;
} ZQARGTYPE;

typedef struct {
    ZQARGTYPE type;
    void     *value;                    // the call's own copy
    void     *block;                    // goes with the call, or null
    ZQSTRING *string;                   // its text, too
} ZQARG;

typedef struct {
    void   *proc;
    int32_t count;
    ZQARG  *args;
} ZQCALLBACK;

// Can this system make such calls?
int  zq_hCanCall(void);
void zq_hCallWith(const ZQCALLBACK *call);

#endif
