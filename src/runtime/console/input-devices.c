// Keys held down and the mouse: there is no window that could tell, so nothing is pressed.
#include "zq.h"

enum { NO_DEVICE = 1 };

int32_t ZQCALL zq_Multikey(int32_t scancode)
{
    (void)scancode;
    return ZQ_FALSE;
}

#define GETMOUSE( SUFFIX, TYPE )                                                            \
    int32_t ZQCALL zq_GetMouse##SUFFIX( TYPE *x, TYPE *y, TYPE *wheel, TYPE *buttons, TYPE *clip ) \
    {                                                                                       \
        *x = *y = *wheel = *buttons = *clip = -1;                                           \
        return NO_DEVICE;                                                                   \
    }

GETMOUSE( , int32_t )
GETMOUSE( 64, int64_t )

int32_t ZQCALL zq_SetMouse(int32_t x, int32_t y, int32_t cursor, int32_t clip)
{
    (void)x, (void)y, (void)cursor, (void)clip;
    return NO_DEVICE;
}
