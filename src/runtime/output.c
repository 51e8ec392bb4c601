// Device output: where PRINT's text goes. Only the console so far.
#include <stdio.h>
#include "zq.h"

static int32_t consolecolumn;

void zq_hOutput(int32_t filenum, const char *text, size_t len)
{
    if( filenum != ZQ_FILE_CONSOLE ) {
        zq_hNotBuilt( "PRINT #" );
    }
    fwrite( text, 1, len, stdout );
    for( size_t i = 0; i < len; i++ ) {
        consolecolumn = text[i] == '\n' || text[i] == '\r' ? 0 : consolecolumn + 1;
    }
}

void zq_hOutputWide(int32_t filenum, const ZQWCHAR *text, size_t len)
{
    char part[256];
    while( len > 0 ) {
        size_t n = len < sizeof part ? len : sizeof part;
        zq_hNarrow( part, text, n );
        zq_hOutput( filenum, part, n );
        text += n;
        len -= n;
    }
}

int32_t zq_hColumn(int32_t filenum)
{
    return filenum == ZQ_FILE_CONSOLE ? consolecolumn : 0;
}

void zq_hFlushConsole(void)
{
    fflush( stdout );
}

void zq_hDevicesEnd(void)
{
    fflush( stdout );
}
