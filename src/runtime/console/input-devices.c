// Keys held down and the mouse. Without a window nothing is pressed, and there is no mouse.
#include "console/window.h"

// Passes questions about held keys and the mouse to the window, and gives fixed answers while
// zq_hWindow is null. Both questions call zq_hMoment before they look at the window, while
// zq_SetMouse goes straight to it.
enum { NO_DEVICE = 1 };

int32_t ZQCALL zq_Multikey(int32_t scancode)
{
    zq_hMoment( ZQ_MOMENT_KEYS );
    return zq_hWindow && zq_hWindow->held( scancode ) ? ZQ_TRUE : ZQ_FALSE;
}

// Without a window each field is -1, so the caller's variables are set even when the result is
// NO_DEVICE.
static int32_t getmouse(ZQMOUSE *mouse)
{
    zq_hMoment( ZQ_MOMENT_KEYS );
    *mouse = zq_hWindow ? zq_hWindow->mouse() : (ZQMOUSE){ -1, -1, -1, -1, -1 };
    return zq_hWindow ? ZQ_OK : NO_DEVICE;
}

// Makes one entry point for each integer type: an empty suffix gives zq_GetMouse, and 64 gives
// zq_GetMouse64. The pointers are written without a test, so none may be null.
#define GETMOUSE( SUFFIX, TYPE )                                                            \
    int32_t ZQCALL zq_GetMouse##SUFFIX( TYPE *x, TYPE *y, TYPE *wheel, TYPE *buttons, TYPE *clip ) \
    {                                                                                       \
        ZQMOUSE mouse;                                                                      \
        int32_t result = getmouse( &mouse );                                                \
        *x = mouse.x;                                                                       \
        *y = mouse.y;                                                                       \
        *wheel = mouse.wheel;                                                               \
        *buttons = mouse.buttons;                                                           \
        *clip = mouse.clip;                                                                 \
        return result;                                                                      \
    }

GETMOUSE( , int32_t )
GETMOUSE( 64, ZQLONGINT )

int32_t ZQCALL zq_SetMouse(int32_t x, int32_t y, int32_t cursor, int32_t clip)
{
    if( !zq_hWindow ) {
        return NO_DEVICE;
    }
    zq_hWindow->setmouse( x, y, cursor, clip );
    return ZQ_OK;
}
