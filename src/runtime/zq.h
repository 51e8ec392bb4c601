// What compiled programs and the runtime library agree on, and what the library's files ask of
// each other.
//
// Names: zq_Name is called by compiled programs (ZQCALL: stdcall on 32-bit Windows, or ZQCDECL);
// zq_hName is a helper inside the library and an ordinary C function. Programs use zq_hStrDelTemp and zq_hPut..., too.
//
// The one thing to know before writing a routine: every string argument may be a temporary, and
// nobody but the routine that receives it frees it. End each routine with ZQ_FREETEMP for each of
// its ZQSTRING arguments, on error paths too.
#ifndef ZQ_H
#define ZQ_H

#include <stddef.h>
#include <stdint.h>
#include <string.h>
#ifdef __EMSCRIPTEN__
#include <setjmp.h>
#endif

// ---------------------------------------------------------------------------- calls and types

#if defined(_WIN32) && !defined(_WIN64)
#define ZQCALL __stdcall
#else
#define ZQCALL
#endif
#define ZQCDECL

// What belongs to a program may stand at odd addresses: a record can be packed. 32-bit ARM has instructions that fault
// there, and gcc takes them for a type that is not marked so: for reals, for 8 bytes, and for several words of a record.
#define ZQ_ANYWHERE __attribute__((aligned( 1 )))

#ifdef _WIN32
typedef uint16_t ZQWCHAR ZQ_ANYWHERE;
#define ZQ_EOL "\r\n"           // what PRINT ends a line with; the devices write it as it is
#elif defined(__EMSCRIPTEN__)
typedef uint16_t ZQWCHAR ZQ_ANYWHERE;
#define ZQ_EOL "\n"
#else
typedef uint32_t ZQWCHAR ZQ_ANYWHERE;
#define ZQ_EOL "\n"
#endif
#define ZQ_EOL_LEN (sizeof ZQ_EOL - 1)

typedef intptr_t  ZQINT;        // the dialect's integer: one target word
typedef uintptr_t ZQUINT;
typedef signed char ZQBOOL;     // boolean: 1 or 0, never -1 (the compiler negates it)

// Variables that routines store to
typedef int64_t   ZQLONGINT  ZQ_ANYWHERE;
typedef uint64_t  ZQULONGINT ZQ_ANYWHERE;
typedef float     ZQSINGLE   ZQ_ANYWHERE;
typedef double    ZQDOUBLE   ZQ_ANYWHERE;

// Results of type long that mean yes or no.
enum { ZQ_FALSE = 0, ZQ_TRUE = -1 };

// ---------------------------------------------------------------------------- the program

enum { ZQ_LANG_ZQ, ZQ_LANG_DEPRECATED, ZQ_LANG_ZQLITE, ZQ_LANG_QB };

// What zq_Init and zq_InitModule were told.
typedef struct {
    int32_t argc;
    char  **argv;           // null in a library, which its program may unload
    int32_t lang;
    int32_t checkserrors;   // compiled with -e
} ZQPROGRAM;
extern ZQPROGRAM zq_hProgram;

// Called by zqrt0.o before the first constructor and after the last destructor.
void zq_hStart(void);
void zq_hFinish(void);
// What only the operating system can do of it (program/start-posix.c, program/start-win32.c).
void zq_hStartSystem(void);
void zq_hCatchSignals(void (*handler)(int));
// Set where modules' own code cannot run before the program begins
extern void (*zq_hStartModules)(void);

// ---------------------------------------------------------------------------- errors

// Run-time error numbers. Their texts stand in errors/errors.c, in the same order.
enum {
    ZQ_OK              = 0,
    ZQ_ERR_ARGUMENT    = 1,
    ZQ_ERR_MEMORY      = 4,
    ZQ_ERR_RETURN      = 16,    // RETURN without GOSUB
    ZQ_ERR_NOTFOUND    = 20,
    ZQ_ERR_FILENUM     = 21,
    ZQ_ERR_FILEINUSE   = 22,
    ZQ_ERR_FILEMODE    = 23,
    ZQ_ERR_FILEIO      = 24,
    ZQ_ERR_PASTEND     = 25,
    ZQ_ERR_ACCESS      = 26,
    ZQ_ERR_BOUNDS      = 30,
    ZQ_ERR_NULLPTR     = 31,
    ZQ_ERR_RESIZE      = 32,
    ZQ_ERR_ARITHMETIC  = 33,
    ZQ_ERR_SEGV        = 34,    // invalid memory access (signal)
    ZQ_ERR_ILLEGAL     = 35,    // invalid instruction (signal)
    ZQ_ERR_RESUME      = 40,
    ZQ_ERR_DATA        = 41,
    ZQ_ERR_UNAVAILABLE = 50
};

// Stores the number for ERR and for the throw that may follow, and returns it:
// return zq_hError( ZQ_ERR_ARGUMENT );
void zq_hStoreError(int32_t number);
static inline int32_t zq_hError(int32_t number)
{
    if( number != ZQ_OK ) {
        zq_hStoreError( number );
    }
    return number;
}
// What a statement that can fail ends with: ERR then tells how that went, not how an earlier one did.
int32_t zq_hResult(int32_t number);

// Flushes the console, prints the abort text with the place that is known and ends the program
// with the number as its exit code.
void zq_hAbort(int32_t number) __attribute__((noreturn));
// One thread ends the program: returns to the first that calls it, and to no other.
void zq_hEndAlone(void);
void zq_hExit(int32_t code) __attribute__((noreturn));
void zq_hExitAmid(int32_t code) __attribute__((noreturn));      // without destructors
void ZQCALL zq_End(int32_t code);       // the same for a program that ends by itself: reports what was not written
void zq_hEndAmid(int32_t code) __attribute__((noreturn));       // ... and whose threads go on, with all that they use
// Does not return when an error handler has said ON ERROR GOTO 0 and not resumed.
void ZQCALL zq_ErrorGiveUp(void);

// ---------------------------------------------------------------------------- strings

// The dialect's string. Compiled code clears whole records and reads only data; len and size
// belong to this library.
typedef struct {
    char  *data;                // null (never assigned) or zero-terminated text
    ZQINT  len;                 // characters without the terminator
    ZQUINT size;                // bytes at data, with marks in the top two bits
} ZQSTRING ZQ_ANYWHERE;

#define ZQ_STR_BITS     (sizeof( ZQUINT ) * 8)
#define ZQ_STR_TEMP     ((ZQUINT)1 << (ZQ_STR_BITS - 1))    // not a variable: whoever receives it frees it
#define ZQ_STR_BORROWED ((ZQUINT)1 << (ZQ_STR_BITS - 2))    // ... but somebody else's buffer: never free or grow it
#define ZQ_STR_MARKS    (ZQ_STR_TEMP | ZQ_STR_BORROWED)
#define ZQ_STR_ROOM(s)  ((s)->size & ~ZQ_STR_MARKS)
#define ZQ_STR_LIMIT    ZQ_STR_BORROWED                     // no text has so many bytes

// How "any" operands of string type arrive: a pointer and one of these, or the buffer's size.
enum { ZQ_SIZE_STRING = -1, ZQ_SIZE_UNKNOWN = 0 };

// The text as a C string, never null.
static inline const char *zq_hText(const ZQSTRING *s)
{
    return s->data ? s->data : "";
}

// The same for the name of a file: empty, which names none, when text behind a zero byte would be lost.
// A program that checks a name's ending must not open another file.
const char *zq_hFileName(const ZQSTRING *name);

// A temporary with room for len characters; len and the terminator are set, the text is not.
ZQSTRING *zq_hTempAlloc(size_t len);
// A temporary holding a copy of the text; (0, 0) gives "".
ZQSTRING *zq_hTempFrom(const char *text, size_t len);

// Frees a temporary argument; nothing happens to a variable.
void zq_hFreeTemp(ZQSTRING *s);
static inline void ZQ_FREETEMP(const ZQSTRING *s)
{
    if( s->size & ZQ_STR_TEMP ) {
        zq_hFreeTemp( (ZQSTRING *)s );
    }
}

// Any string operand as text and length, without copying. Does not free anything.
const char *zq_hOperand(const void *operand, ZQINT size, size_t *len);

// Assigns text to any string target (ZQSTRING, or a buffer of size bytes): what INPUT and
// READ end with. fixed as in zq_StrAssign.
void zq_hAssignText(void *target, ZQINT size, const char *text, size_t len, int32_t fixed);
// The same for a wide buffer of size characters, its terminator included (0 = room unknown).
void zq_hAssignTextWide(ZQWCHAR *target, ZQINT size, const char *text, size_t len);

// The routines behind every assignment, for other files' use.
ZQSTRING *ZQCALL zq_StrAssign(void *target, ZQINT targetsize, const void *source, ZQINT sourcesize, int32_t fixed);
ZQSTRING *ZQCALL zq_StrInit(void *target, ZQINT targetsize, const void *source, ZQINT sourcesize, int32_t fixed);
void ZQCALL zq_StrDelete(const ZQSTRING *s);

// 8-bit texts are in UTF-8, which loses nothing. On Windows byte n is code n, and a code above 255 becomes "?".
// Both return the new length; to has room for ZQ_NARROW_MAX bytes a character, or for a character a byte.
#ifdef _WIN32
enum { ZQ_NARROW_MAX = 1 };
#else
enum { ZQ_NARROW_MAX = 4 };
#endif
size_t zq_hNarrow(char *to, const ZQWCHAR *from, size_t len);
size_t zq_hWiden(ZQWCHAR *to, const char *from, size_t len);
// Characters before the terminator; 0 for null.
size_t zq_hWideLen(const ZQWCHAR *text);
// The character's code on a graphics screen, -1: it shows none such; and back.
int32_t  zq_hFontCode(uint32_t character);
uint32_t zq_hFontCharacter(uint8_t code);

// ---------------------------------------------------------------------------- numbers and text

// Room for any text that these write, terminator included.
enum { ZQ_NUMBER_MAX = 32 };

// Each writes a terminated text and returns its length.
size_t zq_hFormatInt(char *to, int64_t value);
size_t zq_hFormatUInt(char *to, uint64_t value);
size_t zq_hFormatSingle(char *to, float value);      // 6 or 7 digits
size_t zq_hFormatDouble(char *to, double value);     // 15 or 16 digits

static inline const char *zq_hBoolText(ZQBOOL value)
{
    return value ? "true" : "false";
}

enum { ZQ_DIGITS_SINGLE = 7, ZQ_DIGITS_DOUBLE = 16 };
// The first precision digits of a finite number that is not negative, as one number:
// value = d.ddd * 10^exponent. 0 gives 0.
uint64_t zq_hDecimal(double value, int precision, int *exponent);

// As VAL, VALLNG, VALULNG and VALBOOL read; len characters at most, no number gives 0.
double   zq_hParseDouble(const char *text, size_t len);
double   zq_hFromDecimal(uint64_t digits, int power);    // digits * 10^power
int64_t  zq_hParseInt(const char *text, size_t len);
uint64_t zq_hParseUInt(const char *text, size_t len);
int      zq_hParseBool(const char *text, size_t len);

// ---------------------------------------------------------------------------- devices

// What PRINT, WRITE and PRINT USING write to. Implemented with the file table.
enum { ZQ_FILE_CONSOLE = 0, ZQ_FILE_PRINTER = -1 };

// Writes the text as it is (line ends too) and keeps the column. Errors are stored (zq_hError).
void zq_hOutput(int32_t filenum, const char *text, size_t len);
// The same for a number, blanks and line end included, which WIDTH # does not cut in two.
void zq_hOutputNumber(int32_t filenum, const char *text, size_t len);
void zq_hOutputWide(int32_t filenum, const ZQWCHAR *text, size_t len);
void zq_hOutputBlanks(int32_t filenum, ZQINT count);
// Characters since the last line end, from 0.
int32_t zq_hColumn(int32_t filenum);

// Before reading the keyboard, starting a process, writing to standard error.
int32_t zq_hFlushConsole(void);
// The same for all open files; false when one of them could not be written or read.
int zq_hFilesFlush(void);
// False when PRINT's text did not get where standard output leads.
int zq_hConsoleWritten(void);
// At the program's end: closes all files, flushes the console.
void zq_hDevicesEnd(void);
// Before a thread stops in the middle of its work: others may have its files.
void zq_hFilesLeave(void);

// ---------------------------------------------------------------------------- arrays

typedef struct {
    ZQINT elements;
    ZQINT lbound;
    ZQINT ubound;
} ZQARRAYDIM ZQ_ANYWHERE;

// The last dimension runs fastest. Descriptors of a known dimension count end after that many.
typedef struct {
    void  *data;                // address of the element whose indexes are all 0
    void  *ptr;                 // the storage
    ZQUINT size;                // its bytes, exactly
    ZQUINT element_len;
    ZQUINT dimensions;
    ZQUINT flags;               // ZQ_ARRAY_*
    ZQARRAYDIM dim[];
} ZQARRAY ZQ_ANYWHERE;

enum {
    ZQ_ARRAY_DIMENSIONS = 0x0f, // how many dim[] the descriptor has room for
    ZQ_ARRAY_OPEN       = 8,    // ... when it was declared without dimensions
    ZQ_ARRAY_FIXED_DIM  = 0x10,
    ZQ_ARRAY_FIXED_LEN  = 0x20  // never free or resize its storage
};

// ---------------------------------------------------------------------------- threads

// A place in a running procedure that its callees can jump back to. The C library's own jumps unwind the stack on
// Windows, which an error may have damaged; WebAssembly has no others.
#ifdef __EMSCRIPTEN__
typedef jmp_buf ZQPLACE;
#define ZQ_MARK(place) setjmp( place )
#define ZQ_JUMP(place) longjmp( place, 1 )
#else
typedef void *ZQPLACE[5];
#define ZQ_MARK(place) __builtin_setjmp( place )
#define ZQ_JUMP(place) __builtin_longjmp( place, 1 )
#endif

// Called by what programs do again and again. A web page has a single thread for its own life and the program's: once
// the program has done enough since the last turn, and some time has passed, the page has one.
enum { ZQ_EFFORT_PIXEL = 1, ZQ_EFFORT_SHAPE = 50, ZQ_EFFORT_TURN = 1000 };
#ifdef __EMSCRIPTEN__
extern int32_t zq_hEffortLeft;
void zq_hTurnsGive(void);
static inline void zq_hGiveTurn(int32_t effort)
{
    if( (zq_hEffortLeft -= effort) <= 0 ) {
        zq_hTurnsGive();
    }
}
#else
static inline void zq_hGiveTurn(int32_t effort) { (void)effort; }
#endif

typedef struct {
    double x, y;
} ZQPOINT;

// All state that each thread has for itself. It starts as zero bytes.
typedef struct {
    ZQSTRING *laststring;       // string records that are free: the last one, and a list
    ZQSTRING *freestrings;
    struct ZQUSING *using_;     // PRINT USING under way
    int       moreitems;        // its text need not be shown before more follows

    struct ZQERRORSTATE *error; // owned by errors/errors.c, made at first use
    ZQPLACE  *start;            // where a thread of THREADCREATE goes back to when it has to stop
    int       iswatched;        // the system tells when it ends

    // Of files that not every program has. They say here what frees it.
    void     *input;            // INPUT under way
    void    (*endinput)(void);
    struct ZQSEARCH *search;    // DIR under way
    int32_t   searchmask;       // attributes that its results may have
    void    (*endsearch)(void);

    ZQPOINT   lastonimage;      // what STEP counts from in pictures: threads draw their own
} ZQTHREAD;

#ifdef _WIN32
ZQTHREAD *zq_hThread(void);
#elif defined(__EMSCRIPTEN__)
extern ZQTHREAD *zq_hThreadRunning;     // threads take turns
static inline ZQTHREAD *zq_hThread(void) { return zq_hThreadRunning; }
#else
extern __thread ZQTHREAD zq_hThreadState;
static inline ZQTHREAD *zq_hThread(void) { return &zq_hThreadState; }
void zq_hStackMeasure(void);            // for the checks of the thread that calls it
enum { ZQ_SIGNAL_STACK = 65536 };       // room for their handler, which closes all files
#endif
#ifndef _WIN32
void zq_hStackLimitRestore(void);       // between fork and exec: other programs get the limit that this one got
#endif
// Frees all that the calling thread has in its record, and the record. It is called for every thread that ends, also
// for those of C libraries that call the program's procedures.
void zq_hThreadEnd(void);
// To be called before something is put there that has to be freed.
#if defined(_WIN32) || defined(__EMSCRIPTEN__)
static inline void zq_hThreadWatch(void) {}
#else
void zq_hThreadWatch(void);
#endif
void zq_hThreadRelease(ZQTHREAD *thread);
void zq_hUsingEndThread(ZQTHREAD *thread);
void zq_hFileEndThread(const ZQTHREAD *thread);
void zq_hErrorThreadEnd(void);

#endif
