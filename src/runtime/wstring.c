// Wide strings: assignment, concatenation, comparison and conversion.
#include "zq-string.h"

size_t zq_hWideLen(const ZQWCHAR *text)
{
    size_t len = 0;
    if( text ) {
        while( text[len] ) {
            len++;
        }
    }
    return len;
}

// Stores len bytes and adds no terminator.
void zq_hNarrow(char *to, const ZQWCHAR *from, size_t len)
{
    for( size_t i = 0; i < len; i++ ) {
        // A plain cast would cut 0x20AC to its low byte, 0xAC.
        to[i] = from[i] > 255 ? '?' : (char)from[i];
    }
}

void zq_hWiden(ZQWCHAR *to, const char *from, size_t len)
{
    for( size_t i = 0; i < len; i++ ) {
        // Where char is signed, byte 0xE9 would otherwise become 0xFFE9 in 16 bits.
        to[i] = (unsigned char)from[i];
    }
}
