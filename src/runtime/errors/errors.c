// Run-time errors: numbers, texts, handlers and the abort.
//
// A handler is a label, and a label means nothing without the frame of its procedure. So each
// handler is kept with the frame that set it (set-handler-*.S saves the registers), and an error
// in a procedure further in is carried back to that frame before the handler runs. What the
// procedures left behind had allocated stays so: nothing tells which of their variables were alive.
#include <stdio.h>
#include <stdlib.h>
#include "errors/errors.h"
#include "text/string.h"
#include "threads/lock.h"

typedef struct {
    int32_t     number;
    const char *text;
} ERRORTEXT;

static const ERRORTEXT errortexts[] = {
    { ZQ_ERR_ARGUMENT,    "bad argument" },
    { ZQ_ERR_MEMORY,      "out of memory" },
    { ZQ_ERR_RETURN,      "return without gosub" },
    { ZQ_ERR_NOTFOUND,    "file not found" },
    { ZQ_ERR_FILENUM,     "bad file number" },
    { ZQ_ERR_FILEINUSE,   "file number in use" },
    { ZQ_ERR_FILEMODE,    "wrong file mode" },
    { ZQ_ERR_FILEIO,      "read or write failed" },
    { ZQ_ERR_PASTEND,     "past the end of the file" },
    { ZQ_ERR_ACCESS,      "access refused" },
    { ZQ_ERR_BOUNDS,      "index out of bounds" },
    { ZQ_ERR_NULLPTR,     "null pointer" },
    { ZQ_ERR_RESIZE,      "array cannot be resized" },
    { ZQ_ERR_ARITHMETIC,  "arithmetic error" },
    { ZQ_ERR_SEGV,        "invalid memory access" },
    { ZQ_ERR_ILLEGAL,     "invalid instruction" },
    { ZQ_ERR_RESUME,      "no statement to resume, or compiled without -ex" },
    { ZQ_ERR_DATA,        "no more data" },
    { ZQ_ERR_UNAVAILABLE, "not available here" },
};

static const ZQRESUME NORESUME;

// A procedure's ON ERROR GOTO. The records of procedures that are still running form a chain from
// the innermost one out.
typedef struct HANDLER {
    struct HANDLER *outer;
    void           *address;        // null: ON ERROR GOTO 0
    int             entered;        // disarmed until RESUME or a new ON ERROR
    ZQRESUME        resume;         // from the error that it had last
    int32_t         handling;       // that error: ERR keeps it, as a handler may close its files before it asks
    ZQFRAME         frame;
    uintptr_t      *returnslot;     // changes when the procedure has ended
    uintptr_t       returnaddress;
} HANDLER;

typedef struct ZQERRORSTATE {
    HANDLER    *handlers;
    int32_t     number;             // ERR
    int32_t     pending;            // stored by the failing routine, taken by the throw
    int32_t     line;               // ERL
    const char *module;             // of the last error
    const char *function;
    const char *currentmodule;      // where the program is
    const char *currentfunction;
} STATE;

// Memory may be what has run out.
static STATE laststate;

static STATE *state(void)
{
    ZQTHREAD *thread = zq_hThread();
    if( !thread->error ) {
        thread->error = calloc( 1, sizeof( STATE ) );
        if( !thread->error ) {
            thread->error = &laststate;
        }
    }
    return thread->error;
}

void zq_hErrorThreadEnd(void)
{
    ZQTHREAD *thread = zq_hThread();
    STATE *st = thread->error;
    if( !st ) {
        return;
    }
    while( st->handlers ) {
        HANDLER *outer = st->handlers->outer;
        free( st->handlers );
        st->handlers = outer;
    }
    if( st != &laststate ) {
        free( st );
    }
    thread->error = NULL;
}

void zq_hStoreError(int32_t number)
{
    STATE *st = state();
    st->number = number;
    st->pending = number;
}

// How far apart the stack pointers of two calls in one procedure may be: the arguments that the
// 32-bit conventions push. A procedure further in needs at least twice as much for a call.
#ifdef __x86_64__
enum { ARGUMENTS_MAX = 0 };
#else
enum { ARGUMENTS_MAX = 16 };
#endif

// A frame further in than a running procedure's belongs to one that has ended. Further out it may
// have ended as well, when the running one needs more stack.
static int isrunning(const HANDLER *handler, ZQCALLER caller)
{
    return handler->frame.stackpointer + ARGUMENTS_MAX >= caller.stackpointer
        && (!handler->returnslot || *handler->returnslot == handler->returnaddress);
}

int32_t zq_hResult(int32_t number)
{
    STATE *st = zq_hThread()->error;
    HANDLER *handler = st ? st->handlers : NULL;
    if( number != ZQ_OK ) {
        zq_hStoreError( number );
    } else if( st && !(handler && handler->handling && isrunning( handler, ZQ_CALLER() )) ) {
        st->number = ZQ_OK;
        if( handler ) {
            handler->handling = 0;
        }
    }
    return number;
}

// ---------------------------------------------------------------------------- the end

static const char *errortext(int32_t number)
{
    for( size_t i = 0; i < sizeof errortexts / sizeof *errortexts; i++ ) {
        if( errortexts[i].number == number ) {
            return errortexts[i].text;
        }
    }
    return NULL;
}

// Signals may have stopped the program anywhere: nothing of it may run again.
static int isfault(int32_t number)
{
    return number == ZQ_ERR_ARITHMETIC || number == ZQ_ERR_SEGV || number == ZQ_ERR_ILLEGAL;
}

static void quit(int32_t number) __attribute__((noreturn));
static void quit(int32_t number)
{
    // An exit code keeps eight bits on some systems, and 0 would report success.
    int code = number & 0xff ? (int)number : 1;
    // The error may have come up while this thread held a file's lock.
    zq_hThreaded = 0;
    if( isfault( number ) ) {
        zq_hDevicesEnd();
        _Exit( code );
    }
    exit( code );
}

static void aborttext(int32_t number, int32_t line, const char *module, const char *function)
{
    const char *text = errortext( number );
    zq_hFlushConsole();
    fprintf( stderr, ZQ_EOL "Aborting due to runtime error %d", (int)number );
    if( text ) {
        fprintf( stderr, " (%s)", text );
    }
    if( line > 0 ) {
        fprintf( stderr, " at line %d", (int)line );
    }
    if( module && function ) {
        fprintf( stderr, " of %s::%s()", module, function );
    } else if( module ) {
        fprintf( stderr, " of %s()", module );
    }
    fputs( ZQ_EOL ZQ_EOL, stderr );
    fflush( stderr );
}

void zq_hAbort(int32_t number)
{
    STATE *st = state();
    aborttext( number, 0, st->currentmodule, st->currentfunction );
    quit( number );
}

// ---------------------------------------------------------------------------- handlers

// Restores the registers and goes on at the address.
void zq_hErrorJump(const ZQFRAME *frame, void *address) __attribute__((noreturn));

static int isframeof(const ZQFRAME *frame, ZQCALLER caller)
{
    ZQINT apart = (ZQINT)(frame->stackpointer - caller.stackpointer);
    return apart >= -ARGUMENTS_MAX && apart <= ARGUMENTS_MAX
        && (!caller.framepointer || caller.framepointer == frame->framepointer);
}

static int isusable(const HANDLER *handler, ZQCALLER caller)
{
    return handler && handler->address && !handler->entered && isrunning( handler, caller );
}

static void drophandler(STATE *st)
{
    HANDLER *gone = st->handlers;
    st->handlers = gone->outer;
    free( gone );
}

// The value that ON LOCAL ERROR gives back at its procedure's end names a record of the chain.
static int ishandler(const STATE *st, const void *value)
{
    for( const HANDLER *h = st->handlers; h; h = h->outer ) {
        if( h == value ) {
            return 1;
        }
    }
    return 0;
}

// Called by zq_ErrorSetHandler with the frame of its caller. The result is the handler of the
// procedures further out, for that very call at the procedure's end.
void *zq_hErrorSetFrame(void *address, const ZQFRAME *frame, int32_t framesize)
{
    STATE *st = state();
    if( address && ishandler( st, address ) ) {
        while( st->handlers != address ) {
            drophandler( st );
        }
        if( st->handlers->handling ) {      // it has called the procedure
            st->number = st->handlers->handling;
        }
        return NULL;
    }
    while( st->handlers && st->handlers->frame.stackpointer < frame->stackpointer ) {
        drophandler( st );
    }
    HANDLER *own = st->handlers;
    if( !own || own->frame.stackpointer != frame->stackpointer ) {
        own = zq_hAlloc( sizeof *own );
        own->outer = st->handlers;
        own->resume = NORESUME;
        st->handlers = own;
    } else if( !isrunning( own, (ZQCALLER){ frame->stackpointer, 0 } ) ) {
        own->resume = NORESUME;
    }
    own->address = address;
    own->entered = 0;
    own->handling = 0;
    memcpy( &own->frame, frame, framesize );
    own->returnslot = zq_hFrameReturnSlot( frame );
    own->returnaddress = own->returnslot ? *own->returnslot : 0;
    return own->outer;
}

void *zq_hErrorThrow(int32_t number, int32_t line, const char *module, ZQRESUME resume,
                     ZQCALLER caller)
{
    STATE *st = state();
    HANDLER *handler = st->handlers;
    st->pending = ZQ_OK;
    st->number = number;
    st->line = line;
    st->module = module ? module : st->currentmodule;
    st->function = st->currentfunction;

    if( !isusable( handler, caller ) ) {
        aborttext( number, line, st->module, st->function );
        quit( number );
    }

    // Without RESUME in the dialect nothing would ever arm the handler again.
    handler->entered = zq_hProgram.lang != ZQ_LANG_ZQ;
    handler->handling = number;
    if( isframeof( &handler->frame, caller ) ) {
        handler->resume = resume;
        return handler->address;
    }
    handler->resume = NORESUME;
    zq_hErrorJump( &handler->frame, handler->address );
}

int32_t zq_hErrorRaise(int32_t number)
{
    ZQCALLER caller = ZQ_CALLER();
    if( !zq_hProgram.checkserrors && isusable( state()->handlers, caller ) ) {
        zq_hErrorJump( &state()->handlers->frame,
                       zq_hErrorThrow( number, 0, NULL, NORESUME, caller ) );
    }
    return zq_hError( number );
}

void *ZQCDECL zq_ErrorThrowAt(int32_t line, const char *module, void *again, void *next)
{
    ZQCALLER caller = ZQ_CALLER();
    return zq_hErrorThrow( state()->pending, line, module, (ZQRESUME){ again, next }, caller );
}

void *ZQCDECL zq_ErrorThrowEx(int32_t number, int32_t line, const char *module, void *again, void *next)
{
    return zq_hErrorThrow( number, line, module, (ZQRESUME){ again, next }, ZQ_CALLER() );
}

// Ends the handler's work and gives the label to go on at, or null. The label is of use in its own procedure only.
static void *resumeat(int next, ZQCALLER caller)
{
    STATE *st = state();
    HANDLER *handler = st->handlers;
    if( !handler || !isrunning( handler, caller ) || !isframeof( &handler->frame, caller ) ) {
        return NULL;
    }
    void *label = next ? handler->resume.next : handler->resume.again;
    if( label ) {
        handler->resume = NORESUME;
        handler->handling = 0;
        handler->entered = 0;
        st->number = ZQ_OK;
    }
    return label;
}

void *ZQCDECL zq_ErrorResume(void)
{
    ZQCALLER caller = ZQ_CALLER();
    void *label = resumeat( 0, caller );
    return label ? label : zq_hErrorThrow( ZQ_ERR_RESUME, 0, NULL, NORESUME, caller );
}

void *ZQCDECL zq_ErrorResumeNext(void)
{
    ZQCALLER caller = ZQ_CALLER();
    void *label = resumeat( 1, caller );
    return label ? label : zq_hErrorThrow( ZQ_ERR_RESUME, 0, NULL, NORESUME, caller );
}

// ---------------------------------------------------------------------------- ERR and its kin

int32_t ZQCALL zq_ErrorGetNum(void)
{
    return state()->number;
}

int32_t ZQCALL zq_ErrorSetNum(int32_t number)
{
    return state()->number = number;
}

int32_t ZQCALL zq_ErrorGetLineNum(void)
{
    return state()->line;
}

const char *ZQCALL zq_ErrorGetFuncName(void)
{
    return state()->function;
}

const char *ZQCALL zq_ErrorGetModName(void)
{
    return state()->module;
}

const char *ZQCALL zq_ErrorSetModName(const char *name)
{
    STATE *st = state();
    const char *previous = st->currentmodule;
    st->currentmodule = name;
    return previous;
}

const char *ZQCALL zq_ErrorSetFuncName(const char *name)
{
    STATE *st = state();
    const char *previous = st->currentfunction;
    st->currentfunction = name;
    return previous;
}

// ---------------------------------------------------------------------------- ASSERT

enum { ASSERT_EXIT = 1 };

static void asserttext(const char *file, ZQINT line, const char *function, const char *text)
{
    zq_hFlushConsole();
    fprintf( stderr, "%s(%lld): assertion failed at %s: %s" ZQ_EOL, file, (long long)line,
             function ? function : "", text ? text : "" );
    fflush( stderr );
}

static void asserttextwide(const char *file, ZQINT line, const char *function, const ZQWCHAR *text)
{
    char narrow[1024];
    size_t len = 0;
    while( text && text[len] && len < sizeof narrow - 1 ) {
        len++;
    }
    zq_hNarrow( narrow, text, len );
    narrow[len] = 0;
    asserttext( file, line, function, narrow );
}

void ZQCALL zq_Assert(const char *file, ZQINT line, const char *function, const char *text)
{
    asserttext( file, line, function, text );
    exit( ASSERT_EXIT );
}

void ZQCALL zq_AssertW(const char *file, int32_t line, const char *function, const ZQWCHAR *text)
{
    asserttextwide( file, line, function, text );
    exit( ASSERT_EXIT );
}

void ZQCALL zq_AssertWarn(const char *file, int32_t line, const char *function, const char *text)
{
    asserttext( file, line, function, text );
}

void ZQCALL zq_AssertWarnW(const char *file, int32_t line, const char *function, const ZQWCHAR *text)
{
    asserttextwide( file, line, function, text );
}
