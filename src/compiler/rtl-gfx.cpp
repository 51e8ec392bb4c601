// Calls for graphics.

#include "rtl-gfx.h"

bool RTLGFXMARKUSED(SYMBOLREC *) {
    COREOPTIONSET(OPT_GRAPHICS, true);
    return true;
}
