// The texts of -help and -version.

#include "driver/usage.h"

#include "core/env.h"
#include "core/version.h"
#include "driver/drv.h"

#include <cstdio>
#include <string_view>

namespace {
// Prints the driver's help and version texts to standard output. The help is one constant table of
// finished lines, and each line carries a mark that says whether it belongs to the short list, the
// verbose list or both. DRVUSAGE walks the table once and leaves out the lines marked for the
// other list, so the order of the table is the order on the screen. DRVVERSION takes its values
// from the version and host functions instead, and adds the target when asked to be verbose.
// Nothing is kept here between calls, so neither depends on the other having run.
enum USAGEKIND { USAGE_BOTH, USAGE_SHORT, USAGE_LONG };

// One line of the help as it is printed, without its newline, which DRVUSAGE adds. The view points
// at a string literal, so a row owns nothing and the table needs no set-up at run time.
struct USAGELINE {
    // USAGE_SHORT and USAGE_LONG exclude each other: a line with one of them shows in just one
    // list. A text that both lists need takes USAGE_BOTH, not two rows.
    USAGEKIND        kind;
    // Printed through "%.*s" and not used as a format itself, so a percent sign in a text would
    // need no doubling.
    std::string_view text;
};
}

// The columns are lined up by hand inside the literals. Where the short list sums up several
// choices in one row, that row is USAGE_SHORT and the detailed ones are USAGE_LONG: without
// verbose there is the single "-gen gas|gas64|gcc|llvm" row, and with it the four rows from "-gen
// gas" to "-gen llvm" stand in its place. The -w rows differ: their summary is USAGE_BOTH, so the
// verbose list shows it above the details.
static constexpr USAGELINE usage[] = {
    { USAGE_BOTH,  "usage: zqc [options] <input files>" },
    { USAGE_BOTH,  "input files:" },
    { USAGE_BOTH,  "  *.a = static library, *.o = object file, *.bas = source" },
    { USAGE_BOTH,  "  *.rc = resource script, *.res = compiled resource (win32)" },
    { USAGE_BOTH,  "  *.xpm = icon resource (*nix/*bsd)" },
    { USAGE_BOTH,  "options:" },
    { USAGE_BOTH,  "  @<file>          Read more command line arguments from a file" },
    { USAGE_BOTH,  "  -a <file>        Treat file as .o/.a input file" },
    { USAGE_BOTH,  "  -arch <type>     Set target architecture (default: 686)" },
    { USAGE_BOTH,  "  -asm att|intel   Set asm format (-gen gcc|llvm, x86 or x86_64 only)" },
    { USAGE_BOTH,  "  -b <file>        Treat file as .bas input file" },
    { USAGE_LONG,  "  -buildprefix <name>  specify prefix on tool names (as, ar, ld)" },
    { USAGE_BOTH,  "  -c               Compile only, do not link" },
    { USAGE_BOTH,  "  -C               Preserve temporary .o files" },
    { USAGE_BOTH,  "  -d <name>[=<val>]  Add a global #define" },
    { USAGE_BOTH,  "  -dll             Same as -dylib" },
    { USAGE_BOTH,  "  -dylib           Create a DLL (win32) or shared library (*nix/*BSD)" },
    { USAGE_BOTH,  "  -e               Enable runtime error checking" },
    { USAGE_LONG,  "  -earray          Enable array bounds checking" },
    { USAGE_LONG,  "  -eassert         Enable assert() and assertwarn() checking" },
    { USAGE_LONG,  "  -edebug          Enable __ZQ_DEBUG__" },
    { USAGE_LONG,  "  -edebuginfo      Add debug info" },
    { USAGE_LONG,  "  -elocation       Enable error location reporting" },
    { USAGE_LONG,  "  -enullptr        Enable null-pointer checking" },
    { USAGE_LONG,  "  -eunwind         Enable call stack unwind information" },
    { USAGE_LONG,  "  -entry           Change the entry point of the program from main()" },
    { USAGE_BOTH,  "  -ex              -e plus RESUME support" },
    { USAGE_BOTH,  "  -exx             -ex plus array bounds/null-pointer checking" },
    { USAGE_BOTH,  "  -export          Export symbols for dynamic linkage" },
    { USAGE_BOTH,  "  -forcelang <name>  Override #lang statements in source code" },
    { USAGE_LONG,  "  -fpmode fast|precise  Select floating-point math accuracy/speed" },
    { USAGE_LONG,  "  -fpu x87|sse     Set target FPU" },
    { USAGE_BOTH,  "  -g               Add debug info, enable __ZQ_DEBUG__, and enable assert()" },
    { USAGE_LONG,  "  -gen gas         Select GNU gas 32-bit assembler backend" },
    { USAGE_LONG,  "  -gen gas64       Select GNU gas 64-bit assembler backend" },
    { USAGE_LONG,  "  -gen gcc         Select GNU gcc C backend" },
    { USAGE_LONG,  "  -gen llvm        Select LLVM backend" },
    { USAGE_SHORT, "  -gen gas|gas64|gcc|llvm  Select code generation backend" },
    { USAGE_BOTH,  "  [-]-help         Show this help output; use '-help -v' to show verbose help" },
    { USAGE_BOTH,  "  -i <path>        Add an include file search path" },
    { USAGE_BOTH,  "  -include <file>  Pre-#include a file for each input .bas" },
    { USAGE_BOTH,  "  -l <name>        Link in a library" },
    { USAGE_BOTH,  "  -lang <name>     Select ZQ dialect: zq, deprecated, zqlite, qb" },
    { USAGE_BOTH,  "  -lib             Create a static library" },
    { USAGE_BOTH,  "  -m <name>        Specify main module (default if not -c: first input .bas)" },
    { USAGE_BOTH,  "  -map <file>      Save linking map to file" },
    { USAGE_BOTH,  "  -maxerr <n>      Only show <n> errors" },
    { USAGE_BOTH,  "  -mt              Use thread-safe ZQ runtime" },
    { USAGE_BOTH,  "  -nodeflibs       Do not include the default libraries when linking" },
    { USAGE_BOTH,  "  -noerrline       Do not show source context in error messages" },
    { USAGE_BOTH,  "  -nolib <a,b,c>   Do not include the specified libraries when linking" },
    { USAGE_BOTH,  "  -noobjinfo       Do not read/write compile-time info from/to .o and .a files" },
    { USAGE_BOTH,  "  -nostrip         Do not strip symbol information from the output file" },
    { USAGE_BOTH,  "  -o <file>        Set .o (or -pp .bas) file name for prev/next input file" },
    { USAGE_BOTH,  "  -O <value>       Optimization level (default: 0)" },
    { USAGE_BOTH,  "  -p <path>        Add a library search path" },
    { USAGE_BOTH,  "  -pic             Generate position-independent code (non-x86 Unix shared libs)" },
    { USAGE_BOTH,  "  -pp              Write out preprocessed input file (.pp.bas) only" },
    { USAGE_BOTH,  "  -prefix <path>   Set the compiler prefix path" },
    { USAGE_BOTH,  "  -print host|target  Display host/target system name" },
    { USAGE_BOTH,  "  -print zqlibdir  Display the compiler's lib/ path" },
    { USAGE_BOTH,  "  -print x         Display output binary/library file name (if known)" },
    { USAGE_LONG,  "  -print sha-1     Display compiler's source code commit sha-1 (if known)" },
    { USAGE_BOTH,  "  -profile         Enable function profiling" },
    { USAGE_BOTH,  "  -r               Write out .asm/.c/.ll (-gen gas/gcc/llvm) only" },
    { USAGE_BOTH,  "  -rr              Write out the final .asm only" },
    { USAGE_BOTH,  "  -R               Preserve temporary .asm/.c/.ll/.def files" },
    { USAGE_BOTH,  "  -RR              Preserve the final .asm file" },
    { USAGE_BOTH,  "  -s console|gui   Select win32 subsystem" },
    { USAGE_BOTH,  "  -showincludes    Display a tree of file names of #included files" },
    { USAGE_BOTH,  "  -static          Prefer static libraries over dynamic ones when linking" },
    { USAGE_BOTH,  "  -strip           Omit all symbol information from the output file" },
    { USAGE_BOTH,  "  -t <value>       Set .exe stack size in kbytes, default: 1024 (win32/dos)" },
    { USAGE_BOTH,  "  -target <name>   Set cross-compilation target: win64, win32, linux-x86_64," },
    { USAGE_BOTH,  "                   linux-x86, linux-aarch64, linux-arm, linux-powerpc64le, js-asmjs" },
    { USAGE_BOTH,  "  -title <name>    Set XBE display title (xbox)" },
    { USAGE_BOTH,  "  -v               Be verbose" },
    { USAGE_BOTH,  "  -vec <n>         Automatic vectorization level (default: 0)" },
    { USAGE_BOTH,  "  [-]-version      Show compiler version" },
    { USAGE_BOTH,  "  -w all|pedantic|<n>  Set min warning level: all, pedantic or a value" },
    { USAGE_LONG,  "  -w all           Enable all warnings" },
    { USAGE_LONG,  "  -w none          Disable all warnings" },
    { USAGE_LONG,  "  -w param         Enable parameter warnings" },
    { USAGE_LONG,  "  -w escape        Enable string escape sequence warnings" },
    { USAGE_LONG,  "  -w next          Enable next statement warnings" },
    { USAGE_LONG,  "  -w signedness    Enable type signedness warnings" },
    { USAGE_LONG,  "  -w constness     Enable const type warnings" },
    { USAGE_LONG,  "  -w suffix        Enable invalid suffix warnings" },
    { USAGE_LONG,  "  -w error         Report warnings as errors" },
    { USAGE_LONG,  "  -w upcast        Enable warning when up-casting discards initializers" },
    { USAGE_BOTH,  "  -Wa <a,b,c>      Pass options to 'as'" },
    { USAGE_BOTH,  "  -Wc <a,b,c>      Pass options to 'gcc' (-gen gcc) or 'llc' (-gen llvm)" },
    { USAGE_BOTH,  "  -Wl <a,b,c>      Pass options to 'ld'" },
    { USAGE_BOTH,  "  -x <file>        Set output executable/library file name" },
    { USAGE_LONG,  "  -z gosub-setjmp  Use setjmp/longjmp to implement GOSUB" },
    { USAGE_LONG,  "  -z valist-as-ptr Use pointer expressions to implement CVA_*() macros" },
    { USAGE_LONG,  "  -z no-thiscall   Don't use '__thiscall' calling convention" },
    { USAGE_LONG,  "  -z no-fastcall   Don't use '__fastcall' calling convention" },
    { USAGE_LONG,  "  -z zqrt          Link with 'zqrt' instead of 'zq' runtime library" },
    { USAGE_LONG,  "  -z nocmdline     Disable #cmdline source directives" },
    { USAGE_LONG,  "  -z retinflts     Enable returning some types in floating point registers" },
};

// `verbose` picks the list, and nothing else changes with it. A new option needs a row in the
// table above and no change here.
void DRVUSAGE(bool verbose) {
    // The test names the kind to leave out, not the one to show, so USAGE_BOTH passes in either
    // mode. With verbose true, USAGE_SHORT is skipped and BOTH and LONG remain; with false,
    // USAGE_LONG is skipped and BOTH and SHORT remain. The length is cast because ".*" reads an
    // int, and passing a size_t there would be undefined.
    for( const USAGELINE &line : usage )
        if( line.kind != (verbose ? USAGE_SHORT : USAGE_LONG) )
            std::printf("%.*s\n", int(line.text.size()), line.text.data());
}

// The first three lines come out in either mode; `verbose` only adds what DRVPRINTTARGET prints
// after them.
void DRVVERSION(bool verbose) {
    // Calling c_str() inside the argument list keeps even a string returned by value alive until
    // printf is done; a pointer saved beforehand could dangle. VERSION_TEXT goes to "%s" through
    // data(), without its length, so it has to end in a zero byte.
    std::printf("Zephyrine Compiler - Version %s (%s), built for %s (%dbit)\n", VERSION_TEXT.data(),
                VERSION_BUILDDATE().c_str(), COREHOSTTARGETNAME().c_str(), COREHOSTBITS());
    std::printf("Copyright (C) the Zephyrine developers\n");
    std::printf("standalone\n");
    // Last, so the fixed lines keep their place whether or not the target follows.
    if( verbose ) DRVPRINTTARGET();
}
