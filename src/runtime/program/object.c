// The built-in base class of the dialect and the test for an object's type.
//
// An object's first word points into its class's table of methods. The word before that place is
// the type record.
#include "zq.h"

typedef struct ZQTYPE {
    void                *reserved;
    const char          *name;
    const struct ZQTYPE *base;
} ZQTYPE;

const ZQTYPE __zq_ZTS6Object = { NULL, "zq_Object$", NULL };

static const void *const table[] = { NULL, &__zq_ZTS6Object, NULL };
enum { TABLE_FIRST_METHOD = 2 };

// Compiled code calls the two constructors by these names.
void ZQCDECL _ZN10zq_Object$C1Ev(const void **object)
{
    *object = &table[TABLE_FIRST_METHOD];
}

void ZQCDECL _ZN10zq_Object$C1ERKS_(const void **object, const void *other)
{
    (void)other;
    *object = &table[TABLE_FIRST_METHOD];
}

// Each module has records of its own for the classes that it knows. The names tell them apart, as for the linker.
static int issame(const ZQTYPE *a, const ZQTYPE *b)
{
    return a == b || strcmp( a->name, b->name ) == 0;
}

int32_t ZQCALL zq_IsTypeOf(const void *object, const ZQTYPE *wanted)
{
    const void *const *methods = *(const void *const *const *)object;
    const ZQTYPE *type = methods ? methods[-1] : NULL;
    while( type && !issame( type, wanted ) ) {
        type = type->base;
    }
    return type ? ZQ_TRUE : ZQ_FALSE;
}
