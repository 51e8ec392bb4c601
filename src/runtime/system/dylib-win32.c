// Libraries loaded at run time, on Windows.
#include <windows.h>
#include "zq.h"

// Opens a library by name and looks up addresses in it by name or by number. A failed load or
// lookup reports ZQ_ERR_NOTFOUND and gives NULL, as does a lookup in a NULL library.
void *ZQCALL zq_DylibLoad(const ZQSTRING *name)
{
    void *library = zq_hFileName( name )[0] ? LoadLibraryA( name->data ) : NULL;
    ZQ_FREETEMP( name );
    if( !library ) {
        zq_hError( ZQ_ERR_NOTFOUND );
    }
    return library;
}

static void *found(FARPROC symbol)
{
    if( !symbol ) {
        zq_hError( ZQ_ERR_NOTFOUND );
    }
    return (void *)(uintptr_t)symbol;
}

void *ZQCALL zq_DylibSymbol(void *library, const ZQSTRING *name)
{
    FARPROC symbol = library ? GetProcAddress( library, zq_hText( name ) ) : NULL;
    ZQ_FREETEMP( name );
    return found( symbol );
}

void *ZQCALL zq_DylibSymbolByOrd(void *library, int16_t number)
{
    // The number travels in place of the name pointer, with a high word of zero; -1 counts as
    // 65535.
    return found( library ? GetProcAddress( library, MAKEINTRESOURCEA( (uint16_t)number ) ) : NULL );
}

void ZQCALL zq_DylibFree(void *library)
{
    if( library ) {
        FreeLibrary( library );
    }
}
