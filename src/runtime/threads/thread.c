// THREADCREATE: the part that is the same everywhere.
#include <stdlib.h>
#include "threads/thread.h"

// Wraps a thread's procedure in a plain body, the form that zq_hThreadStart takes. A START passes
// from zq_ThreadCreate to body, which copies and frees it; if no thread starts, zq_ThreadCreate
// frees it.
typedef void (ZQCALL *THREADPROC)(void *data);

typedef struct {
    THREADPROC proc;
    void      *data;
} START;

static void body(void *data)
{
    START start = *(START *)data;
    free( data );
    start.proc( start.data );
}

void zq_hThreadRun(void (*body)(void *data), void *data)
{
    ZQPLACE start;
    // The mark lies in this frame, so it is valid only until this function returns. When ZQ_MARK
    // gives anything but 0, the body is skipped and the thread goes on to its end.
    zq_hThread()->start = &start;
    if( !ZQ_MARK( start ) ) {
        body( data );
    }
    zq_hThreadEnd();
}

void *ZQCALL zq_ThreadCreate(THREADPROC proc, void *data, ZQINT stacksize)
{
    START *start = malloc( sizeof *start );
    if( !start ) {
        zq_hError( ZQ_ERR_MEMORY );
        return NULL;
    }
    *start = (START){ proc, data };
    void *thread = zq_hThreadStart( body, start, stacksize );
    if( !thread ) {
        free( start );
        zq_hError( ZQ_ERR_MEMORY );
    }
    return thread;
}
