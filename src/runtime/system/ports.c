// OUT, INP and WAIT: no system lets a program reach the ports.
#include "zq.h"

int32_t ZQCALL zq_Out(uint16_t port, uint8_t value)
{
    (void)port;
    (void)value;
    return zq_hError( ZQ_ERR_UNAVAILABLE );
}

// An empty port reads as all bits set.
int32_t ZQCALL zq_In(uint16_t port)
{
    enum { NOTHING_THERE = 255 };
    (void)port;
    zq_hError( ZQ_ERR_UNAVAILABLE );
    return NOTHING_THERE;
}

int32_t ZQCALL zq_Wait(uint16_t port, int32_t and_, int32_t xor_)
{
    (void)port;
    (void)and_;
    (void)xor_;
    return zq_hError( ZQ_ERR_UNAVAILABLE );
}
