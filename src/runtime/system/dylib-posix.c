// Libraries loaded at run time, on Linux.
#include <dlfcn.h>
#include <stdio.h>
#include "zq.h"

// "name" may also stand for libname.so, found where the loader looks or in the current folder.
void *ZQCALL zq_DylibLoad(const ZQSTRING *name)
{
    static const char *const forms[] = { "%s", "lib%s.so", "./%s", "./lib%s.so" };
    char path[4096];
    void *library = NULL;
    for( size_t i = 0; i < sizeof forms / sizeof *forms && !library && zq_hFileName( name )[0]; i++ ) {
        if( snprintf( path, sizeof path, forms[i], name->data ) < (int)sizeof path ) {
            library = dlopen( path, RTLD_LAZY );
        }
    }
    ZQ_FREETEMP( name );
    if( !library ) {
        zq_hError( ZQ_ERR_NOTFOUND );
    }
    return library;
}

void *ZQCALL zq_DylibSymbol(void *library, const ZQSTRING *name)
{
    void *symbol = library ? dlsym( library, zq_hText( name ) ) : NULL;
    ZQ_FREETEMP( name );
    if( !symbol ) {
        zq_hError( ZQ_ERR_NOTFOUND );
    }
    return symbol;
}

// Symbols have no numbers here.
void *ZQCALL zq_DylibSymbolByOrd(void *library, int16_t number)
{
    (void)library;
    (void)number;
    zq_hError( ZQ_ERR_UNAVAILABLE );
    return NULL;
}

void ZQCALL zq_DylibFree(void *library)
{
    if( library ) {
        dlclose( library );
    }
}
