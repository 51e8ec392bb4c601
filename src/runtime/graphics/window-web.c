// A web page shows no window yet: screens are drawn in memory alone.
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
