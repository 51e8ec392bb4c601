#ifndef ZQ_THREAD_H
#define ZQ_THREAD_H

#include "zq.h"

// Runs body (data) in a thread; null when none could be started. THREADWAIT takes the result.
void *zq_hThreadStart(void (*body)(void *data), void *data, ZQINT stacksize);

#endif
