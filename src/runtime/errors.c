// Run-time errors: numbers, texts and the abort.
#include <stdio.h>
#include <stdlib.h>
#include "zq.h"

int32_t zq_hError(int32_t number)
{
    return number;
}

void zq_hAbort(int32_t number)
{
    // Flushed first so that what the program has printed stands before the message on stderr.
    zq_hFlushConsole();
    fprintf( stderr, "\nAborting due to runtime error %d\n\n", (int)number );
    exit( number );
}

void zq_hNotBuilt(const char *routine)
{
    zq_hFlushConsole();
    fprintf( stderr, "\n%s is not available here", routine );
    // Doesn't return; the newline that opens its message ends the line left open above.
    zq_hAbort( ZQ_ERR_UNAVAILABLE );
}
