// A page cannot load libraries, so there are none to look into.
#include "zq.h"

static void *refuse(void)
{
    zq_hError( ZQ_ERR_UNAVAILABLE );
    return NULL;
}

void *ZQCALL zq_DylibLoad(const ZQSTRING *name)
{
    ZQ_FREETEMP( name );
    return refuse();
}

void *ZQCALL zq_DylibSymbol(void *library, const ZQSTRING *name)
{
    (void)library;
    ZQ_FREETEMP( name );
    return refuse();
}

void *ZQCALL zq_DylibSymbolByOrd(void *library, int16_t number)
{
    (void)library;
    (void)number;
    return refuse();
}

void ZQCALL zq_DylibFree(void *library)
{
    (void)library;
}
