/*
 * Fills tables of function pointers from the X libraries through dlopen and dlsym. One macro list
 * yields both a table's members and the names to look up, so the n-th name belongs to the n-th
 * pointer. A table is ready for calls once its load function has returned nonzero.
 */
#include <dlfcn.h>
#include <stddef.h>
#include "graphics/x11.h"

ZQX    zq_hX;
ZQXSHM zq_hXShm;
ZQXRR  zq_hXRR;

// They stay loaded: Xlib leaves code of its own with the program's threads.
static int load(const char *file, const char *const *names, size_t count, void **to)
{
    // Pointers are filled in order up to the first missing name, so a set last one proves that an
    // earlier call found them all.
    if( to[count - 1] ) {
        return 1;
    }
    void *library = dlopen( file, RTLD_NOW | RTLD_LOCAL );
    for( size_t i = 0; library && i < count; i++ ) {
        to[i] = dlsym( library, names[i] );
        if( !to[i] ) {
            return 0;
        }
    }
    return library != NULL;
}

#define NAME( name ) "X" #name,

int zq_hXLoad(void)
{
    static const char *const names[] = { ZQ_X_FUNCTIONS( NAME ) };
    return load( "libX11.so.6", names, sizeof names / sizeof *names, (void **)&zq_hX );
}

int zq_hXShmLoad(void)
{
    static const char *const names[] = { ZQ_XSHM_FUNCTIONS( NAME ) };
    return load( "libXext.so.6", names, sizeof names / sizeof *names, (void **)&zq_hXShm );
}

int zq_hXRRLoad(void)
{
    static const char *const names[] = { ZQ_XRR_FUNCTIONS( NAME ) };
    return load( "libXrandr.so.2", names, sizeof names / sizeof *names, (void **)&zq_hXRR );
}
