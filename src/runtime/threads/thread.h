#ifndef ZQ_THREAD_H
#define ZQ_THREAD_H

#include "zq.h"

// Runs body (data) in a thread; null when none could be started.
void *zq_hThreadStart(void (*body)(void *data), void *data, ZQINT stacksize);
void ZQCALL zq_ThreadWait(void *thread);        // takes the result

// The thread's own side of it: from the first to the last thing that it does.
void zq_hThreadRun(void (*body)(void *data), void *data);

#endif
