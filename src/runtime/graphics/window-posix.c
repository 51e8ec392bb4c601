// Pictures stay in memory here: no display is ever found.
#include "graphics/window.h"

const char zq_hSysWindowDriver[] = "";

int zq_hSysWindowStart(void)
{
    return 0;
}

void zq_hSysWindowWake(void)
{
}

void zq_hSysWindowEnd(void)
{
}
