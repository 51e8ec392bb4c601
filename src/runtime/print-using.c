// PRINT USING.
#include "zq-string.h"

void zq_hUsingEndThread(ZQTHREAD *thread)
{
    (void)thread;
}
