// The window's refresh and its events. There are no joysticks.
#include "graphics/window.h"

enum { NO_DEVICE = 1 };

int32_t ZQCALL zq_GfxWaitVSync(void)
{
    zq_hWindowSync();
    return ZQ_OK;
}

// Without a place for it, only whether there is one
int32_t ZQCALL zq_GfxEvent(void *event)
{
    zq_hMoment( ZQ_MOMENT_KEYS );
    return zq_hWindowEvent( event ) ? ZQ_TRUE : ZQ_FALSE;
}

int32_t ZQCALL zq_GfxGetJoystick(int32_t number, ZQINT *buttons, ZQSINGLE *a1, ZQSINGLE *a2, ZQSINGLE *a3,
                                 ZQSINGLE *a4, ZQSINGLE *a5, ZQSINGLE *a6, ZQSINGLE *a7, ZQSINGLE *a8)
{
    const float NO_AXIS = -1000;
    (void)number;
    *buttons = -1;
    *a1 = *a2 = *a3 = *a4 = *a5 = *a6 = *a7 = *a8 = NO_AXIS;
    return NO_DEVICE;
}

int32_t ZQCALL zq_GfxStickQB(int32_t axis)
{
    (void)axis;
    return 0;
}

int32_t ZQCALL zq_GfxStrigQB(int32_t button)
{
    (void)button;
    return 0;
}

// SCREENCONTROL asks and sets properties of the window: the arguments keep their values.
void ZQCALL zq_GfxControl_s(int32_t what, ZQSTRING *text)
{
    (void)what;
    ZQ_FREETEMP( text );
}

void ZQCALL zq_GfxControl_i32(int32_t what, int32_t *a, int32_t *b, int32_t *c, int32_t *d)
{
    (void)what, (void)a, (void)b, (void)c, (void)d;
}

void ZQCALL zq_GfxControl_i64(int32_t what, int64_t *a, int64_t *b, int64_t *c, int64_t *d)
{
    (void)what, (void)a, (void)b, (void)c, (void)d;
}

void *ZQCALL zq_GfxGetGLProcAddress(const char *name)
{
    (void)name;
    return NULL;
}
