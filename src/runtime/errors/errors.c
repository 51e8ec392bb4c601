// Run-time errors: numbers, texts, handlers and the abort.
//
// A handler is a label, and a label means nothing without the frame of its procedure. So each
// handler is kept with the frame that set it (set-handler-* saves the registers), and an error
// in a procedure further in is carried back to that frame before the handler runs. The frame's own
// procedure destroys the variables that the error has left there. What the procedures further in had
// allocated stays so: nothing tells which of their variables were alive.
#include <stdio.h>
#include <stdlib.h>
#include "errors/errors.h"
#include "text/wstring.h"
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

typedef struct {
    const char *module;
    const char *function;
} PLACE;

typedef struct {
    int32_t number;                 // ERR
    int32_t line;                   // ERL
    PLACE   place;
} FAILURE;

static const FAILURE NOFAILURE;
// Where a RESUME may go
typedef struct {
    void *again;
    void *next;
} RESUME;

static const RESUME NORESUME;

// A procedure's ON ERROR GOTO. The procedure drops the record when it ends, so that those of the running
// ones form a chain from the innermost one out.
typedef struct HANDLER {
    struct HANDLER *outer;
    void           *address;        // null: ON ERROR GOTO 0
    int             entered;        // disarmed until RESUME or a new ON ERROR
    RESUME          resume;         // from the error that it had last
    FAILURE         handling;       // that error: ERR keeps it, as a handler may close its files before it asks
    const char     *running;        // the procedure
    ZQFRAME         frame;
} HANDLER;

typedef struct ZQERRORSTATE {
    HANDLER *handlers;
    FAILURE  last;
    int32_t  pending;               // stored by the failing routine, taken by the throw
    const char *running;            // see running()
} STATE;

// Memory may be what has run out.
static STATE laststate;

static STATE *state(void)
{
    ZQTHREAD *thread = zq_hThread();
    if( !thread->error ) {
        zq_hThreadWatch();
        thread->error = calloc( 1, sizeof( STATE ) );
        if( !thread->error ) {
            thread->error = &laststate;
        }
    }
    return thread->error;
}

// The procedure that runs: its module, a zero, and its name, which may be empty. Null outside of all
#if defined(_WIN32) || defined(__EMSCRIPTEN__)
static const char **running(void)
{
    return &state()->running;
}
#else
__thread const char *zq_ProcRunning;    // optimised programs write it themselves
static const char **running(void)
{
    return &zq_ProcRunning;
}
#endif

static PLACE place(void)
{
    const char *module = *running();
    if( !module ) {
        return (PLACE){ NULL, NULL };
    }
    const char *function = module + strlen( module ) + 1;
    return (PLACE){ module, *function ? function : NULL };
}

static void drophandler(STATE *st)
{
    HANDLER *gone = st->handlers;
    st->handlers = gone->outer;
    free( gone );
}

void zq_hErrorThreadEnd(void)
{
    ZQTHREAD *thread = zq_hThread();
    STATE *st = thread->error;
    if( !st ) {
        return;
    }
    while( st->handlers ) {
        drophandler( st );
    }
    if( st != &laststate ) {
        free( st );
    }
    thread->error = NULL;
}

void zq_hStoreError(int32_t number)
{
    STATE *st = state();
    st->last.number = number;
    st->pending = number;
}

static int ishandling(const STATE *st)
{
    return st->handlers && st->handlers->handling.number != ZQ_OK;
}

int32_t zq_hResult(int32_t number)
{
    STATE *st = zq_hThread()->error;
    if( number != ZQ_OK ) {
        zq_hStoreError( number );
    } else if( st && !ishandling( st ) ) {
        st->last.number = ZQ_OK;
    }
    return number;
}

int32_t zq_hNotice(int32_t number)
{
    zq_hStoreError( number );
    state()->pending = ZQ_OK;
    return number;
}

int32_t ZQCALL zq_ErrorPending(int32_t result)
{
    return result != ZQ_OK ? state()->pending : ZQ_OK;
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

// The thread that tells an error or closes the files, and the one that has called exit: none gives them back.
static ZQLOCK ending, exiting;

// Who comes second has only met what the other one's end has left: its thread ends, or waits if it is the first.
static void takeforgood(ZQLOCK *lock)
{
    if( zq_hLockTry( lock ) ) {
        return;
    }
    zq_hFilesLeave();
    ZQPLACE *start = zq_hThread()->start;
    if( start ) {
        ZQ_JUMP( *start );
    }
    zq_hSysStopThread();
    zq_hLockWait( lock );
}

void zq_hEndAlone(void)
{
    takeforgood( &ending );
}

void zq_hExit(int32_t code)
{
    takeforgood( &exiting );
    exit( code );
}

void zq_hExitAmid(int32_t code)
{
    takeforgood( &exiting );
    zq_hDevicesEnd();
    _Exit( code );
}

static void quit(int32_t number) __attribute__((noreturn));
static void quit(int32_t number)
{
    // An exit code keeps eight bits on some systems, and 0 would report success.
    int code = number & 0xff ? (int)number : 1;
    // Another thread's exit may wait for this one in a destructor.
    if( isfault( number ) || !zq_hLockTry( &exiting ) ) {
        zq_hDevicesEnd();
        _Exit( code );
    }
    exit( code );
}

static void aborttext(const FAILURE *failure)
{
    const char *text = errortext( failure->number );
    const PLACE *place = &failure->place;
    zq_hFlushConsole();
    fprintf( stderr, ZQ_EOL "Aborting due to runtime error %d", (int)failure->number );
    if( text ) {
        fprintf( stderr, " (%s)", text );
    }
    if( failure->line > 0 ) {
        fprintf( stderr, " at line %d", (int)failure->line );
    }
    if( place->module && place->function ) {
        fprintf( stderr, " of %s::%s()", place->module, place->function );
    } else if( place->module ) {
        fprintf( stderr, " of %s()", place->module );
    }
    fputs( ZQ_EOL ZQ_EOL, stderr );
    fflush( stderr );
}

static void endwith(const FAILURE *failure) __attribute__((noreturn));
static void endwith(const FAILURE *failure)
{
    zq_hEndAlone();
    aborttext( failure );
    quit( failure->number );
}

// A signal may have stopped malloc, which must not be called again: a thread that has no state yet gets the one that
// all such threads share.
void zq_hAbort(int32_t number)
{
    ZQTHREAD *thread = zq_hThread();
    thread->error = thread->error ? thread->error : &laststate;
    endwith( &(FAILURE){ number, 0, place() } );
}

// ---------------------------------------------------------------------------- handlers

// Restores the registers and goes on at the address.
void zq_hErrorJump(const ZQFRAME *frame, void *address) __attribute__((noreturn));

// How far apart the stack pointers of two calls in one procedure may be: the arguments that the
// 32-bit conventions push.
#ifdef __i386__
enum { ARGUMENTS_MAX = 16 };

static int isframeof(const ZQFRAME *frame, ZQCALLER caller)
{
    ZQINT apart = (ZQINT)(frame->stackpointer - caller.stackpointer);
    return apart >= -ARGUMENTS_MAX && apart <= ARGUMENTS_MAX && caller.framepointer == frame->framepointer;
}
#else
enum { ARGUMENTS_MAX = 0 };

static int isframeof(const ZQFRAME *frame, ZQCALLER caller)
{
    return frame->stackpointer == caller.stackpointer;
}
#endif

// The innermost handler, now that the caller runs. One that stands further in was left by a longjmp.
static HANDLER *handlerfor(STATE *st, ZQCALLER caller)
{
    while( st->handlers && st->handlers->frame.stackpointer + ARGUMENTS_MAX < caller.stackpointer ) {
        drophandler( st );
    }
    return st->handlers;
}

static int isusable(const HANDLER *handler)
{
    return handler && handler->address && !handler->entered;
}

// Where a handler that said ON ERROR GOTO 0 comes to no RESUME any more
void ZQCALL zq_ErrorGiveUp(void)
{
    const STATE *st = state();
    if( ishandling( st ) && !st->handlers->address ) {
        endwith( &st->handlers->handling );
    }
}

// In place of an address: ON ERROR GOTO 0 in a handler, which keeps its error for RESUME or zq_ErrorGiveUp.
#define GIVES_UP ((void *)-1)

// Called by zq_ErrorSetHandler with the frame of its caller. The result is for zq_ErrorDropHandler.
void *zq_hErrorSetFrame(void *address, const ZQFRAME *frame, int32_t framesize)
{
    STATE *st = state();
    ZQCALLER caller = {
        .stackpointer = frame->stackpointer,
#ifdef __i386__
        .framepointer = frame->framepointer,
#endif
    };
    HANDLER *own = handlerfor( st, caller );
    if( !own || !isframeof( &own->frame, caller ) ) {
        own = zq_hAlloc( sizeof *own );
        *own = (HANDLER){ .outer = st->handlers };
        st->handlers = own;
    }
    if( address != GIVES_UP ) {
        own->handling = NOFAILURE;
    }
    own->address = address != GIVES_UP ? address : NULL;
    own->entered = 0;
    own->running = *running();
    memcpy( &own->frame, frame, framesize );
    return own;
}

// Where a procedure whose registers nobody can save calls setjmp
void *ZQCALL zq_ErrorPlace(HANDLER *own)
{
    return own->frame.rest;
}

// At a procedure's end, with null when its ON ERROR has not run
void ZQCALL zq_ErrorDropHandler(const HANDLER *own)
{
    if( !own ) {
        return;
    }
    STATE *st = state();
    for( const HANDLER *gone = NULL; gone != own && st->handlers; ) {
        gone = st->handlers;
        drophandler( st );
    }
    if( ishandling( st ) ) {            // it has called the procedure
        st->last = st->handlers->handling;
    }
}

void zq_hErrorThrow(int32_t number, int32_t line, const char *module, void *again, void *next, ZQCALLER caller)
{
    STATE *st = state();
    HANDLER *handler = handlerfor( st, caller );
    st->pending = ZQ_OK;
    st->last = (FAILURE){ number, line, place() };
    if( module ) {
        st->last.place.module = module;
    }

    if( !isusable( handler ) ) {
        zq_ErrorGiveUp();               // what has led here
        endwith( &st->last );
    }

    // Without RESUME in the dialect nothing would ever arm the handler again.
    handler->entered = zq_hProgram.lang != ZQ_LANG_ZQ;
    handler->handling = st->last;
    *running() = handler->running;
    handler->resume = isframeof( &handler->frame, caller ) ? (RESUME){ again, next } : NORESUME;
    zq_hErrorJump( &handler->frame, handler->address );
}

int32_t zq_hErrorRaise(int32_t number)
{
    ZQCALLER caller = ZQ_CALLER();
    if( !zq_hProgram.checkserrors && isusable( handlerfor( state(), caller ) ) ) {
        zq_hErrorThrow( number, 0, NULL, NULL, NULL, caller );
    }
    return zq_hError( number );
}

// The checks of earlier versions say 0 for the line where RESUME may follow. Any answer but null then has the procedure
// throw the error itself.
void *zq_hErrorFound(int32_t number, ZQCALLER caller, int32_t line, const char *module)
{
    if( line != 0 ) {
        zq_hErrorThrow( number, line, module, NULL, NULL, caller );
    }
    state()->pending = number;
    return (void *)module;
}

// Compiled programs jump to the result of these: nothing else tells all code generators that the procedure goes on at
// a label.
void *ZQCDECL zq_ErrorThrowAt(int32_t line, const char *module, void *again, void *next)
{
    ZQCALLER caller = ZQ_CALLER();
    zq_hErrorThrow( state()->pending, line, module, again, next, caller );
}

void *ZQCDECL zq_ErrorThrowEx(int32_t number, int32_t line, const char *module, void *again, void *next)
{
    zq_hErrorThrow( number, line, module, again, next, ZQ_CALLER() );
}

// Ends the handler's work and gives the label to go on at, or null. The label is of use in its own procedure only.
static void *resumeat(int next, ZQCALLER caller)
{
    STATE *st = state();
    HANDLER *handler = handlerfor( st, caller );
    if( !handler || !isframeof( &handler->frame, caller ) ) {
        return NULL;
    }
    void *label = next ? handler->resume.next : handler->resume.again;
    if( label ) {
        handler->resume = NORESUME;
        handler->handling = NOFAILURE;
        handler->entered = 0;
        st->last.number = ZQ_OK;
    }
    return label;
}

void *ZQCDECL zq_ErrorResume(void)
{
    ZQCALLER caller = ZQ_CALLER();
    void *label = resumeat( 0, caller );
    if( !label ) {
        zq_hErrorThrow( ZQ_ERR_RESUME, 0, NULL, NULL, NULL, caller );
    }
    return label;
}

void *ZQCDECL zq_ErrorResumeNext(void)
{
    ZQCALLER caller = ZQ_CALLER();
    void *label = resumeat( 1, caller );
    if( !label ) {
        zq_hErrorThrow( ZQ_ERR_RESUME, 0, NULL, NULL, NULL, caller );
    }
    return label;
}

// ---------------------------------------------------------------------------- ERR and its kin

int32_t ZQCALL zq_ErrorGetNum(void)
{
    return state()->last.number;
}

int32_t ZQCALL zq_ErrorSetNum(int32_t number)
{
    return state()->last.number = number;
}

int32_t ZQCALL zq_ErrorGetLineNum(void)
{
    return state()->last.line;
}

const char *ZQCALL zq_ErrorGetFuncName(void)
{
    return state()->last.place.function;
}

const char *ZQCALL zq_ErrorGetModName(void)
{
    return state()->last.place.module;
}

// ---------------------------------------------------------------------------- where the program is

const char *ZQCALL zq_ProcEnter(const char *proc)
{
    const char *caller = *running();
    *running() = proc;
    return caller;
}

void ZQCALL zq_ProcLeave(const char *caller)
{
    *running() = caller;
}

typedef struct OLDPROC {
    struct OLDPROC *next;
    const char     *function;
    char            module[];       // and the function behind it, as zq_ProcEnter takes them
} OLDPROC;

static OLDPROC *newoldproc(PLACE place)
{
    size_t modulesize = strlen( place.module ) + 1;
    size_t functionsize = strlen( place.function ) + 1;
    OLDPROC *proc = zq_hAlloc( sizeof *proc + modulesize + functionsize );
    proc->function = proc->module + modulesize;
    memcpy( proc->module, place.module, modulesize );
    memcpy( proc->module + modulesize, place.function, functionsize );
    return proc;
}

// Objects of earlier versions have their module and name in two places. Each such procedure gets its text once, for
// good: who is called from there keeps its address.
static const char *textof(PLACE place)
{
    enum { LISTS = 251, FACTOR = 31 };
    static OLDPROC *lists[LISTS];

    if( !place.module ) {
        return NULL;
    }
    place.function = place.function ? place.function : "";
    uint32_t hash = 0;
    for( const char *c = place.function; *c; c++ ) {
        hash = hash * FACTOR + (unsigned char)*c;
    }
    OLDPROC **list = &lists[hash % LISTS];
    OLDPROC *first = __atomic_load_n( list, __ATOMIC_ACQUIRE );
    for( const OLDPROC *proc = first; proc; proc = proc->next ) {
        if( strcmp( proc->function, place.function ) == 0 && strcmp( proc->module, place.module ) == 0 ) {
            return proc->module;
        }
    }
    OLDPROC *proc = newoldproc( place );
    do {
        proc->next = first;
    } while( !__atomic_compare_exchange_n( list, &first, proc, 0, __ATOMIC_RELEASE, __ATOMIC_ACQUIRE ) );
    return proc->module;
}

// Both words for the caller come back as they are. The first one holds it.
void ZQCALL zq_ErrorEnterProc(const char **caller, const char **unused, const char *module, const char *name)
{
    *caller = zq_ProcEnter( textof( (PLACE){ module, name } ) );
    *unused = NULL;
}

void ZQCALL zq_ErrorLeaveProc(const char *caller, const char *unused)
{
    (void)unused;
    zq_ProcLeave( caller );
}

const char *ZQCALL zq_ErrorSetModName(const char *name)
{
    PLACE previous = place();
    *running() = textof( (PLACE){ name, previous.function } );
    return previous.module;
}

const char *ZQCALL zq_ErrorSetFuncName(const char *name)
{
    PLACE previous = place();
    *running() = textof( (PLACE){ previous.module, name } );
    return previous.function;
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
    ZQSTRING *narrow = zq_WstrToStr( text );
    asserttext( file, line, function, zq_hText( narrow ) );
    ZQ_FREETEMP( narrow );
}

void ZQCALL zq_Assert(const char *file, ZQINT line, const char *function, const char *text)
{
    asserttext( file, line, function, text );
    zq_hExit( ASSERT_EXIT );
}

void ZQCALL zq_AssertW(const char *file, int32_t line, const char *function, const ZQWCHAR *text)
{
    asserttextwide( file, line, function, text );
    zq_hExit( ASSERT_EXIT );
}

void ZQCALL zq_AssertWarn(const char *file, int32_t line, const char *function, const char *text)
{
    asserttext( file, line, function, text );
}

void ZQCALL zq_AssertWarnW(const char *file, int32_t line, const char *function, const ZQWCHAR *text)
{
    asserttextwide( file, line, function, text );
}
