#include <math.h>
#include <strings.h>
#include "numbers/scan.h"

// The text of a boolean that is true, which is -1 as a number. "false" is no number, and 0 like all such texts.
static int istrue(const char *text, size_t len)
{
    enum { LENGTH = sizeof "true" - 1 };
    return len == LENGTH && strncasecmp( text, zq_hBoolText( 1 ), LENGTH ) == 0;
}

// Do the digits go on with a fraction or an exponent?
static int isfraction(const char *text, size_t len)
{
    size_t i = 0;
    while( i < len && (text[i] == ' ' || text[i] == '\t' || text[i] == '-' || text[i] == '+') ) {
        i++;
    }
    while( i < len && text[i] >= '0' && text[i] <= '9' ) {
        i++;
    }
    return i < len && (text[i] == '.' || (text[i] | 0x20) == 'e' || (text[i] | 0x20) == 'd');
}

double zq_hScanDouble(const char *text, size_t len)
{
    return istrue( text, len ) ? ZQ_TRUE : zq_hParseDouble( text, len );
}

// As compiled programs convert: what no LONGINT holds becomes the lowest one.
static int64_t rounded(double value)
{
    return fabs( value ) < 0x1p63 ? llrint( value ) : INT64_MIN;
}

int64_t zq_hScanInt(const char *text, size_t len)
{
    if( istrue( text, len ) ) {
        return ZQ_TRUE;
    }
    return isfraction( text, len ) ? rounded( zq_hParseDouble( text, len ) ) : zq_hParseInt( text, len );
}

uint64_t zq_hScanUInt(const char *text, size_t len)
{
    if( istrue( text, len ) ) {
        return (uint64_t)ZQ_TRUE;
    }
    if( !isfraction( text, len ) ) {
        return zq_hParseUInt( text, len );
    }
    double value = zq_hParseDouble( text, len );
    return value < 0x1p63 ? (uint64_t)rounded( value ) : (uint64_t)rounded( value - 0x1p63 ) ^ (uint64_t)INT64_MIN;
}
