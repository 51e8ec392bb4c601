// The compiler's environment: the options, the target, and the module that is being compiled.
//
// Options belong to the run, everything below `module` in ENVREC but `restartdone` to one module. The queries over
// targets, processors and dialects read the tables of core/env.cpp: callers ask for the property
// that they need, not for the name of a system.
#pragma once

#include "core/hash.h"

#include <cstdint>
#include <cstdio>
#include <string>
#include <string_view>
#include <vector>

struct SYMBOLREC;
struct ASTNODEREC;
enum TOKENID : int;

// ---- options

enum OPTIONID : int {
    OPT_OUTPUT_TYPE,          //  0  OUTPUT_*
    OPT_PREPROCESS_ONLY,
    OPT_BACKEND,              //     BACKEND_*
    OPT_TARGET_SYSTEM,        //     TARGETSYS_*
    OPT_CPU_TYPE,             //     CPU_*
    OPT_FPU,                  //  5  FPU_*
    OPT_FP_MODE,              //     FPMODE_*
    OPT_VECTORISE,            //     VECTORISE_*
    OPT_OPTIMISE,             //     0 to 3
    OPT_ASM_SYNTAX,           //     ASMSYNTAX_*
    OPT_LANG,                 // 10  LANGID_*
    OPT_LANG_FORCED,
    OPT_CMDLINE_LANG,         //     LANGID_* that #cmdline set, or LANGID_NONE
    OPT_DEBUG,                //     the debug define
    OPT_DEBUG_INFO,
    OPT_ASSERTIONS,           // 15
    OPT_ERROR_CHECK,
    OPT_RESUME,
    OPT_EXTRA_CHECK,
    OPT_ERROR_LOCATION,
    OPT_NULL_PTR_CHECK,       // 20
    OPT_UNWIND_INFO,
    OPT_ARRAY_BOUNDS_CHECK,
    OPT_PROFILE,
    OPT_WARNING_LEVEL,
    OPT_SHOW_ERROR_LINE,      // 25
    OPT_MAX_ERRORS,
    OPT_PEDANTIC,             //     PEDANTIC_* bits
    OPT_GOSUB_SETJMP,
    OPT_VALIST_AS_PTR,
    OPT_NO_THISCALL,          // 30
    OPT_NO_FASTCALL,
    OPT_ALT_RUNTIME,          //     link "zqrt"
    OPT_EXPORT,
    OPT_MS_BITFIELDS,
    OPT_MULTITHREADED,        // 35
    OPT_GRAPHICS,
    OPT_PIC,
    OPT_STACK_SIZE,
    OPT_OBJINFO,              //     compile-time information in objects
    OPT_SHOW_INCLUDES,        // 40
    OPT_GUI_SUBSYSTEM,
    OPT_NO_CMDLINE,
    OPT_RETURN_IN_FLTS,       //     some types are returned in floating-point registers
    OPT_COUNT
};

enum OUTPUTTYPE   : int { OUTPUT_EXECUTABLE, OUTPUT_STATIC_LIB, OUTPUT_DYNAMIC_LIB, OUTPUT_OBJECT };
enum BACKENDKIND  : int { BACKEND_GAS, BACKEND_GCC, BACKEND_LLVM, BACKEND_GAS64, BACKEND_COUNT };

// What trees and names have to know of a code generator
enum BACKENDBIT : unsigned {
    BACKEND_TYPESFIRST      = 0x001,  // a procedure waits until the types that it mentions are complete
    BACKEND_DECLARESINPLACE = 0x002,  // a variable is declared where its declaration stands, not when its block begins
    BACKEND_RETURNSSTRUCTS  = 0x004,  // structures are results like any other: how they travel is its own affair
    BACKEND_OWNRESULTS      = 0x008,  // an operation never stores into its left operand
    BACKEND_CNAMES          = 0x010,  // names are C's: the C compiler decorates them for the linker
    BACKEND_LOCALTEMPS      = 0x020,  // the assembler forgets the names of temporaries
    BACKEND_PUSHESARGS      = 0x040,  // arguments go to the stack, one by one
    BACKEND_HOMEAREA        = 0x080,  // variadic procedures store register arguments where the convention leaves room
    BACKEND_X87             = 0x100,  // reals live on the x87 stack: not with -fpu sse
    BACKEND_VECTORISES      = 0x200,
    BACKEND_PLAINJUMPTABLES = 0x400,  // a jump table is data: the tree checks the selector and jumps
    BACKEND_KEEPSRESULT     = 0x800,  // what the last call of a procedure returns stays where the caller looks
    BACKEND_NOSTARTUP       = 0x1000, // no compiler adds the calls that open the main procedure
    BACKEND_NOBYTEPRODUCTS  = 0x2000, // products and quotients need more than a byte
    BACKEND_INSTRUCTIONS    = 0x4000, // it writes them itself: they work in place, leave flags and scale indexes
};

enum FPUKIND      : int { FPU_X87, FPU_SSE };
enum FPMODE       : int { FPMODE_PRECISE, FPMODE_FAST };
enum VECTORISE    : int { VECTORISE_NONE, VECTORISE_NORMAL, VECTORISE_INTRATREE };
enum ASMSYNTAX    : int { ASMSYNTAX_INTEL, ASMSYNTAX_ATT };

enum PEDANTICBIT : unsigned {
    PEDANTIC_ESCAPE     = 0x001,
    PEDANTIC_PARAM      = 0x002,
    PEDANTIC_PARAM_SIZE = 0x004,
    PEDANTIC_NEXT       = 0x008,
    PEDANTIC_CAST       = 0x010,
    PEDANTIC_SIGNEDNESS = 0x020,
    PEDANTIC_FUNCPTR    = 0x040,
    PEDANTIC_CONSTNESS  = 0x080,
    PEDANTIC_SUFFIX     = 0x100,
    PEDANTIC_ERROR      = 0x200,  // warnings count as errors
    PEDANTIC_UPCAST     = 0x400,
};

// ---- dialects

enum DIALECT : int { LANGID_NONE = -1, LANGID_ZQ, LANGID_DEPRECATED, LANGID_ZQLITE, LANGID_QB, LANGID_COUNT };

// What a dialect allows; a construct whose bit is missing is refused with ERRPOSTLANGONLY.
enum LANGBIT : unsigned {
    LANG_RTL             = 0x00000001,  // runtime procedures marked as needing it are declared
    LANG_SCOPE           = 0x00000002,  // blocks have variables of their own
    LANG_NAMESPACE       = 0x00000004,
    LANG_EXTERN          = 0x00000008,  // EXTERN blocks
    LANG_OVERLOAD        = 0x00000010,
    LANG_OPERATOR        = 0x00000020,
    LANG_CLASS           = 0x00000040,  // constructors, destructors, properties, methods
    LANG_INITIALISER     = 0x00000080,
    LANG_ONE_LINE_ERRORS = 0x00000100,  // reports carry the source line on their own line
    LANG_VAR             = 0x00000800,
    LANG_GOSUB           = 0x00010000,
    LANG_CALL            = 0x00020000,
    LANG_LET             = 0x00040000,
    LANG_PERIODS         = 0x00080000,  // periods inside identifiers
    LANG_NUMBER_LABELS   = 0x00100000,
    LANG_DEFAULT_TYPES   = 0x00400000,  // DEFINT ... and types by a name's suffix
    LANG_SUFFIXES        = 0x00800000,  // type suffixes on names
    LANG_METACOMMANDS    = 0x01000000,
    LANG_OPTION          = 0x02000000,  // the OPTION statement, and LPRINT
    LANG_RESUME          = 0x08000000,
};

// ---- targets

enum TARGETSYSTEM : int {
    TARGETSYS_WIN32, TARGETSYS_CYGWIN, TARGETSYS_LINUX, TARGETSYS_DOS, TARGETSYS_XBOX, TARGETSYS_FREEBSD,
    TARGETSYS_DRAGONFLY, TARGETSYS_SOLARIS, TARGETSYS_OPENBSD, TARGETSYS_DARWIN, TARGETSYS_NETBSD, TARGETSYS_JS,
    TARGETSYS_COUNT
};

enum TARGETBIT : unsigned {
    TARGET_UNIX             = 0x00001,
    TARGET_EXPORT           = 0x00004,  // -export writes export directives into objects
    TARGET_CALLEEPOPSHIDDEN = 0x00008,  // the callee removes the hidden result pointer, even with cdecl
    TARGET_RETURNINREGS     = 0x00010,  // small structures
    TARGET_RETURNINFLTS     = 0x00020,  // structures of floating-point members
    TARGET_STACKALIGN16     = 0x00040,
    TARGET_ELF              = 0x00080,
    TARGET_COFF             = 0x00100,
    TARGET_MACHO            = 0x00200,
    TARGET_WINDOWSCALLS     = 0x00400,  // on 64 bits: Windows' calling convention, not the one of System V
    TARGET_WINDOWSAPI       = 0x00800,  // Windows' libraries; variables of DLLs are reached through pointers
    TARGET_WINDOWSCRT       = 0x01000,  // the C library is Windows' own, and DLLs begin in DllMain
    TARGET_WINDOWSTYPES     = 0x02000,  // structures and C++ methods are as Windows' own compilers make them
    TARGET_SIZEDNAMES       = 0x04000,  // on 32 bits names tell how many bytes a procedure removes: "_f@8"
    TARGET_CONVWORDS        = 0x08000,  // C has the word "__stdcall" and its like
    TARGET_COUNTSCALLS      = 0x10000,  // the profiler is no procedure that the tree could call
    TARGET_ALIGNEDONLY      = 0x20000,  // memory is read at aligned addresses only
    TARGET_POSESASLINUX     = 0x40000,  // sources take it for Linux
    TARGET_CLANG            = 0x80000,  // the C compiler is clang, which knows less of gcc's
    TARGET_HIDESFRAMES      = 0x100000, // nobody can restore a procedure's frame: errors come back to it by longjmp
    TARGET_STARTSLATE       = 0x200000, // modules' own code runs when the program begins: before, nothing could wait
};

enum CPUFAMILY : int {
    FAMILY_X86, FAMILY_X86_64, FAMILY_ARM, FAMILY_AARCH64, FAMILY_POWERPC, FAMILY_POWERPC64,
    FAMILY_POWERPC64LE, FAMILY_ASMJS,
    FAMILY_COUNT
};

enum CPUTYPE : int {
    CPU_386, CPU_486, CPU_586, CPU_686, CPU_ATHLON, CPU_ATHLON_XP, CPU_ATHLON_FX, CPU_K8_SSE3, CPU_PENTIUM_MMX,
    CPU_PENTIUM2, CPU_PENTIUM3, CPU_PENTIUM4, CPU_PENTIUM4_SSE3, CPU_X86_64, CPU_ARMV6, CPU_ARMV7_A, CPU_AARCH64,
    CPU_POWERPC, CPU_POWERPC64, CPU_POWERPC64LE, CPU_ASMJS,
    CPU_COUNT
};

// The type behind a variadic argument list
enum VALISTKIND : int {
    VALIST_POINTER = 1,
    VALIST_BUILTIN_POINTER,  // the C compiler's own, which behaves as a pointer
    VALIST_X86_64_RECORD,
    VALIST_AARCH64_RECORD,
    VALIST_ARM_RECORD,
};

// ---- the environment

// Byte-order mark of a source
enum SOURCEENCODING : int {
    ENCODING_NONE, ENCODING_UTF8, ENCODING_UTF16LE, ENCODING_UTF16BE, ENCODING_UTF32LE, ENCODING_UTF32BE
};

enum PASSINGMODE : int { PASSING_BYVAL = 1, PASSING_BYREF = 2 };

// What has to be done again with other settings: bits of the restart words
enum RESTARTBIT : unsigned {
    RESTART_LANG    = 1,  // the module, in another dialect
    RESTART_MODULE  = 2,  // the module, after #cmdline
    RESTART_THREADS = 4,  // the module, with the threaded runtime
    RESTART_BUILD   = 8,  // the whole build, after #cmdline
};

// Why a library or a folder is in a set to link
enum : intptr_t { LIB_ASKED = 0, LIB_DEFAULT = -1 };

enum : int { MODULE_GENERATED = -1 };  // module number of sources that the compiler wrote itself

enum : int { MAX_INCLUDE_DEPTH = 16 };

// Types that numeric literals take: DTYPE values
struct LITERALTYPES {
    unsigned integer, shortint, ushortint, longint32, ulongint32, longint64, ulongint64, floating;
};

// The file that is being read
struct SOURCEFILE {
    FILE            *stream;
    std::string      path;
    std::string_view key;  // the shared copy of the path: equal paths have equal addresses
    SOURCEENCODING   encoding;
};

// Where in the program declarations and statements go
struct PROGRAMPLACE {
    int         scope;      // 0 at module level, 1 in a procedure, one more per open block
    SYMBOLREC  *proc;       // the main or module-level procedure outside procedure bodies
    SYMBOLREC  *block;      // innermost block scope, else the procedure
    ASTNODEREC *procnode;   // PROC
    ASTNODEREC *blocknode;  // of the innermost block, else of the procedure
};

struct ENVREC {
    // the run
    std::vector<std::string> defines;      // -d: NAME or NAME=VALUE
    std::vector<std::string> preincludes;  // -include
    std::vector<std::string> incdirs;      // -i, then the compiler's own folder
    int64_t options[OPT_COUNT];

    // the target and the code generator
    std::string_view targetname;
    unsigned wchartype;     // DTYPE
    int      defaultconv;   // calling convention of procedures that name none
    int      stdcallconv;   // what the keyword STDCALL means here
    unsigned targetbits;    // TARGET_*
    unsigned backendbits;   // BACKEND_*
    bool     wchar2bytes;
    bool     underscore;    // global names get a leading "_"
    int      pointersize;

    // the module
    SOURCEFILE  file;
    FILE       *output;          // the backend's
    std::string outputpath;
    bool        outputkept;      // it is for people to read; else only the next tool sees it
    bool        mainmodule;
    FILE       *preprocessed;    // -pp, or null
    STRHASHTB   filenames;       // every path of the module, one shared copy each
    STRHASHTB   included;
    STRHASHTB   includeonce;
    int         includedepth;    // 0 in the module's own file
    std::string entry;
    SYMBOLREC  *mainproc;        // holds the module-level code
    ASTNODEREC *startupcall;     // a RESTORE for DATA goes behind it
    int         modulenumber;    // 1 for the first, MODULE_GENERATED
    bool        initialised;

    PROGRAMPLACE place;

    // The count of statements is the compiler's clock: a statement has one report by it, and jumps are
    // checked against declarations by it. Whatever begins a statement moves it on.
    int stmtcount;

    // the source's own settings
    unsigned     langbits;       // LANG_* of the dialect
    LITERALTYPES literals;
    int64_t      arraybase;      // OPTION BASE
    PASSINGMODE  passing;        // OPTION BYVAL
    bool         explicitvars;   // OPTION EXPLICIT
    bool         publicprocs;    // no OPTION PRIVATE
    bool         escapes;        // OPTION ESCAPE
    bool         dynamicarrays;  // OPTION DYNAMIC
    bool         gosub;          // OPTION GOSUB

    // restarts: RESTART_* bits
    unsigned restartrequested;
    unsigned restartaccepted;
    unsigned restartdone;

    STRSETTB libraries;
    STRSETTB librarypaths;
    bool     objinfobegun;
};

extern ENVREC env;

// Everything that belongs to one module, and the source's settings, as they are at its start.
void COREENVRESET(std::string_view entry, int modulenumber);

// ---- options

void COREOPTIONDEFAULTS();
void COREOPTIONSET(OPTIONID option, int64_t value);

inline int64_t COREOPTIONGET(OPTIONID option) {
    return unsigned(option) < OPT_COUNT ? env.options[option] : 0;
}

// A change that the source asks for: a pragma, or #lang, which may have the module compiled again.
void COREOPTIONDIRECTIVE(OPTIONID option, int64_t value);

void COREINCDIRADD(std::string_view folder);
void COREDEFINEADD(std::string_view text);
void COREPREINCLUDEADD(std::string_view file);

// ---- dialects and backends

unsigned         CORELANGFEATURES(int lang);
std::string_view CORELANGNAME(int lang);
int              CORELANGFROMNAME(std::string_view name);  // LANGID_NONE when there is none, any case
std::string_view COREBACKENDNAME();

// The dialect has one of the bits.
inline bool COREISQB() { return COREOPTIONGET(OPT_LANG) == LANGID_QB; }
inline bool CORELANGHAS(unsigned langbits) { return (env.langbits & langbits) != 0; }

// ---- the target: the options OPT_TARGET_SYSTEM and OPT_CPU_TYPE

bool             COREMETHODSARETHISCALL();  // in EXTERN "c++"
std::string_view COREMAINNAME();            // of the main procedure, for the linker
std::string      CORETARGETNAME();
std::string      COREHOSTTARGETNAME();
int              COREOSFROMNAME(std::string_view name);      // -1 when there is none
int              COREFAMILYDEFAULTCPU(std::string_view family);  // -1
int              CORECPUFROMARCH(std::string_view name);     // -1
std::string_view CORECPUNAME();
std::string_view COREGCCARCHNAME();
std::string_view COREGCCMODE();  // "-m64", or nothing
bool             CORECPUDIVIDESZERO();  // it has results where there is no quotient, and the program goes on
bool             CORECPUNEEDSALIGNMENT();  // at other addresses, reals and pairs of words are a bus error
std::string      CORELLVMTRIPLE();  // "x86_64-pc-linux-gnu", or nothing
bool             COREGENERATORCOUNTS();  // calls for the profiler; elsewhere the tree does
CPUFAMILY        CORECPUFAMILY();
bool             CORETARGETX86();  // of 32 or 64 bits
int              CORETARGETBITS();
bool             CORETARGET64BIT();
bool             CORETARGETBIGENDIAN();
int              COREHOSTBITS();
bool             CORETARGETELF();
bool             CORETARGETCOFF();
bool             CORETARGETMACHO();
VALISTKIND       COREVALISTKIND();
bool             COREARGSINMEMORY();  // one behind the other: a program may walk through them
