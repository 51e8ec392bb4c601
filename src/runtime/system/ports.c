// OUT, INP and WAIT: no system lets a program reach the ports. A graphics screen answers for those of a display.
#include "console/console.h"

int32_t ZQCALL zq_Out(uint16_t port, uint8_t value)
{
    return zq_hScreen && zq_hScreen->out( port, value ) ? ZQ_OK : zq_hError( ZQ_ERR_UNAVAILABLE );
}

// An empty port reads as all bits set.
int32_t ZQCALL zq_In(uint16_t port)
{
    enum { NOTHING_THERE = 255 };
    int32_t value = NOTHING_THERE;
    if( !zq_hScreen || !zq_hScreen->in( port, &value ) ) {
        zq_hError( ZQ_ERR_UNAVAILABLE );
    }
    return value;
}

int32_t ZQCALL zq_Wait(uint16_t port, int32_t and_, int32_t xor_)
{
    int32_t value;
    while( zq_hScreen && zq_hScreen->in( port, &value ) ) {
        if( (value ^ xor_) & and_ ) {
            return ZQ_OK;
        }
    }
    return zq_hError( ZQ_ERR_UNAVAILABLE );
}
