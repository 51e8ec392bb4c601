// From backend output, resources and an icon to the objects that are linked.

#include "driver/compile.h"

#include "core/path.h"
#include "core/text.h"
#include "driver/files.h"
#include "driver/tools.h"
#include "host/host.h"

#include <cstdio>
#include <cstdlib>

// ---- compile and assemble

static bool targetjs() {
    return COREOPTIONGET(OPT_TARGET_SYSTEM) == TARGETSYS_JS;
}

// gcc knows what C's functions do. The program's own of that name does something else.
static void disownbuiltins(TOOLARGS &args, const std::vector<std::string> &names) {
    constexpr size_t MANY = 200;  // a command line has an end
    if( names.size() > MANY ) args.options("-fno-builtin ");
    else for( const std::string &name : names ) args.options("-fno-builtin-" + name + " ");
}

// "-m64 -march=x86-64 -S -nostdlib ... "
static void gccoptions(TOOLARGS &args, const DRVSRCNODE &node) {
    const CPUFAMILY family  = CORECPUFAMILY();
    const bool      js      = targetjs();
    const bool      powerpc = family == FAMILY_POWERPC || family == FAMILY_POWERPC64 || family == FAMILY_POWERPC64LE;
    const bool      bits64  = family == FAMILY_X86_64 || family == FAMILY_POWERPC64 || family == FAMILY_POWERPC64LE;

    if( !COREGCCMODE().empty() ) args.options(COREGCCMODE()).options(" ");
    if( !js ) {
        args.options(powerpc ? "-mcpu=" : "-march=");
        args.options(drv.nativecpu ? "native" : COREGCCARCHNAME()).options(" ");
    }
    if( COREOPTIONGET(OPT_PIC) ) args.options("-fPIC ");
    if( js ) {
        args.options("-c -nostdlib -nostdinc -Wall -Wno-unused-label -Wno-unused-function -Wno-unused-variable ");
        args.options("-Wno-warn-absolute-paths -s ASYNCIFY=1 -s RETAIN_COMPILER_SETTINGS=1 ");
    } else {
        args.options("-S -nostdlib -nostdinc -Wall -Wno-unused ");
    }
    args.options("-Wno-main -Werror-implicit-function-declaration ");
    if( !js ) args.options("-O" + std::to_string(COREOPTIONGET(OPT_OPTIMISE)) + " ");
    // An IF is a block since C99, and at each block's end gcc looks at all labels of the procedure.
    if( !js ) args.options("-std=gnu90 ");
    args.options("-fno-strict-aliasing ");
    if( !js ) args.options("-frounding-math ");
    args.options("-fno-math-errno -fwrapv -fno-exceptions -fno-asynchronous-unwind-tables ");
    // Each operation on reals rounds, and a pointer is null when its address is 0, also where C rules that out.
    args.options("-ffp-contract=off ");
    if( !js ) args.options("-fwrapv-pointer ");  // clang's -fwrapv says it, too
    // The profiler finds a procedure's caller by the frame pointer, which tables keep below saved registers on Windows.
    // Inside another procedure, one would count as that; and an empty one may not end with a jump to the profiler,
    // which would find no frame of it.
    const bool isprofiled = COREOPTIONGET(OPT_PROFILE);
    const bool hastables  = bits64 && !(isprofiled && CORETARGETCOFF());
    if( isprofiled ) args.options("-fno-omit-frame-pointer -fno-inline -fno-optimize-sibling-calls ");
    if( isprofiled && COREGENERATORCOUNTS() ) args.options("-pg ");
    args.options(COREOPTIONGET(OPT_UNWIND_INFO) || hastables ? "-funwind-tables " : "-fno-unwind-tables ");
    // A division by zero is an error: else 1 \ n would be 0 for all n but 1 and -1, and n \ n be 1. Tables come with it.
    if( !js && !(isprofiled && CORETARGETCOFF()) ) args.options("-fnon-call-exceptions ");
    // With -fwrapv the second one means the division of the lowest number by -1 alone.
    if( CORECPUDIVIDESZERO() )
        args.options("-fsanitize=integer-divide-by-zero,signed-integer-overflow -fsanitize-undefined-trap-on-error ");
    args.options("-Wno-format ");
    args.options("-Wno-psabi ");  // notes on how older versions of gcc passed a structure
    disownbuiltins(args, node.cnames);
    if( COREOPTIONGET(OPT_DEBUG_INFO) ) {
        args.options("-g ");
        // The next build of the same source has another folder, and shall give the same program.
        if( !drv.keepintermediate )
            args.options("-fdebug-prefix-map=").name(std::string(PATHDIRPART(node.backendfile)) + "=").options(" ");
    }
    if( COREOPTIONGET(OPT_FPU) == FPU_SSE && CORETARGETX86() ) args.options("-mfpmath=sse -msse2 ");
    // Pointers and packed records lead to any address. For a Pentium 4 gcc would take elements one by one until they are
    // aligned, which these never are.
    if( family == FAMILY_X86 ) args.options("--param=vect-max-peeling-for-alignment=0 ");
    // For people and for ASM lines. In this syntax a program cannot name its variables as registers and operators.
    const bool isintel = CORETARGETX86() && COREOPTIONGET(OPT_ASM_SYNTAX) == ASMSYNTAX_INTEL;
    if( isintel && (node.inlineasm || drv.keepasm) ) args.options("-masm=intel ");

    // A PUSH on one line of inline assembly and its POP on a later one: locals must neither lie below
    // the stack pointer nor be found by it.
    if( node.inlineasm && family == FAMILY_X86_64 ) args.options("-mno-red-zone ");
    if( node.inlineasm && CORETARGETX86() ) args.options("-fno-omit-frame-pointer ");
    // On 32 bits the main procedure aligns its stack. Without this its frame pointer stays where the stack was.
    if( node.inlineasm && family == FAMILY_X86 ) args.options("-mforce-drap ");
    // Position-independent code, which many a gcc writes unasked, leaves no register to find variables by.
    if( node.inlineasm && family == FAMILY_X86 && !COREOPTIONGET(OPT_PIC) ) args.options("-fno-pie ");

    // A division by zero or a null pointer that gcc foresees is the runtime error that it is elsewhere.
    constexpr int ISOLATING_LEVEL = 2;
    if( !js && COREOPTIONGET(OPT_OPTIMISE) >= ISOLATING_LEVEL )
        args.options("-fno-isolate-erroneous-paths-dereference ");
}

static constexpr std::string_view llcarchs[] = {
    "x86",      // FAMILY_X86
    "x86-64",   // FAMILY_X86_64
    "",         // FAMILY_ARM: the triple says more
    "aarch64",  // FAMILY_AARCH64
    "ppc32",    // FAMILY_POWERPC
    "ppc64",    // FAMILY_POWERPC64
    "ppc64le",  // FAMILY_POWERPC64LE
    "",         // FAMILY_ASMJS
};
static_assert(std::size(llcarchs) == FAMILY_COUNT);

// "-march=x86-64 -mtriple=x86_64-pc-linux-gnu -mcpu=x86-64 -O0 ..."; without a triple llc takes its own host's system
static void llcoptions(TOOLARGS &args, const DRVSRCNODE &node) {
    const CPUFAMILY        family    = CORECPUFAMILY();
    const std::string_view processor = llcarchs[family];
    if( !processor.empty() ) args.options("-march=").options(processor).options(" ");
    if( family != FAMILY_ASMJS ) args.options("-mtriple=").options(CORELLVMTRIPLE()).options(" ");
    if( family == FAMILY_ARM ) args.options("-mattr=+vfp2,-neon,-d32 ");  // not every one has more
    if( CORETARGETX86() ) args.options("-mcpu=").options(drv.nativecpu ? "native" : COREGCCARCHNAME()).options(" ");
    if( CORETARGETX86() && COREOPTIONGET(OPT_FPU) == FPU_SSE ) args.options("-mattr=+sse2 ");
    if( COREOPTIONGET(OPT_PIC) ) args.options("-relocation-model=pic ");
    args.options("-O" + std::to_string(COREOPTIONGET(OPT_OPTIMISE)) + " ");

    // The assembler takes paths as one text.
    if( COREOPTIONGET(OPT_DEBUG_INFO) ) args.options("--dwarf-directory=false ");

    // Inline assembly is for the assembler to read, and only AT&T syntax can stand around it. A file for people may be
    // in Intel's.
    const bool isforpeople = drv.stopafterc && !node.inlineasm;
    if( !isforpeople ) args.options("--no-integrated-as ");
    else if( CORETARGETX86() && COREOPTIONGET(OPT_ASM_SYNTAX) == ASMSYNTAX_INTEL )
        args.options("--x86-asm-syntax=intel ");
}

bool DRVCOMPILEC(DRVSRCNODE &node) {
    const bool js        = targetjs();  // there the C compiler writes the object
    const bool temporary = js ? !drv.keepasm && !drv.keepobjects : !drv.keepasm;
    const bool llvm      = COREOPTIONGET(OPT_BACKEND) == BACKEND_LLVM;
    if( !llvm && COREOPTIONGET(OPT_BACKEND) != BACKEND_GCC ) return false;

    node.asmfile = DRVOUTPUTNAME(DRVMODULEOUTNAME(node, MODULEOUT_ASM), temporary, node.asmfile);

    TOOLARGS args;
    if( llvm ) llcoptions(args, node);
    else gccoptions(args, node);
    args.file(node.backendfile).options(" -o ").name(node.asmfile).options(drv.coptions);

    std::vector<std::string> written;
    if( temporary ) written.push_back(node.asmfile);
    if( llvm ) return DRVRUNTOOL("compiling LLVM IR", TOOL_LLC, args, written);
    return DRVRUNTOOL("compiling C", js ? TOOL_EMCC : TOOL_GCC, args, written);
}

bool DRVASSEMBLE(DRVSRCNODE &node) {
    const int64_t system = COREOPTIONGET(OPT_TARGET_SYSTEM);
    if( system == TARGETSYS_JS ) {
        *node.object = node.asmfile;
        return true;
    }
    const bool darwin    = system == TARGETSYS_DARWIN;
    const bool assembler = COREOPTIONGET(OPT_BACKEND) == BACKEND_GAS || COREOPTIONGET(OPT_BACKEND) == BACKEND_GAS64;

    TOOLARGS args;
    if( CORECPUFAMILY() == FAMILY_X86 ) args.options(darwin ? "-arch i386 " : "--32 ");
    if( CORECPUFAMILY() == FAMILY_X86_64 ) args.options(darwin ? "-arch x86_64 " : "--64 ");
    // llc names no processor, and the assembler would take the oldest one.
    if( CORECPUFAMILY() == FAMILY_ARM && !darwin ) args.options("-march=").options(COREGCCARCHNAME()).options(" ");
    if( !COREOPTIONGET(OPT_DEBUG_INFO) && !darwin ) args.options("--strip-local-absolute ");
    // The assembler backends do not say that the stack holds no code; the linker would take it for executable.
    if( assembler && system == TARGETSYS_LINUX ) args.options("--noexecstack ");

    const bool kept = drv.keepobjects && !node.neverkept;
    *node.object    = DRVOUTPUTNAME(*node.object, !kept);
    args.file(assembler ? node.backendfile : node.asmfile).options(" -o ").name(*node.object).options(drv.asmoptions);

    std::vector<std::string> written;
    if( !kept ) written.push_back(*node.object);
    return DRVRUNTOOL("assembling", TOOL_AS, args, written);
}

void DRVCOMPILECALL() {
    for( DRVSRCNODE &node : drv.modules )
        if( !DRVCOMPILEC(node) ) DRVEXIT(EXIT_FAILURE);
}

void DRVASSEMBLEALL() {
    for( DRVSRCNODE &node : drv.modules )
        if( !DRVASSEMBLE(node) ) DRVEXIT(EXIT_FAILURE);
}

// ---- resources

// The resource compiler finds its headers through INCLUDE. One that the user has comes back afterwards.
static bool runresourcecompiler(const TOOLARGS &args, const std::vector<std::string> &written) {
    const char *variable = std::getenv("INCLUDE");
    std::string include  = variable ? variable : "";
    include.erase(0, include.find_first_not_of(' '));
    include.erase(include.find_last_not_of(' ') + 1);

    HOSTSETENV("INCLUDE", drv.incdir + HOSTSEPARATOR + "win" + HOSTSEPARATOR + "rc");
    if( !DRVRUNTOOL("compiling rc", TOOL_GORC, args, written) ) return false;
    if( !include.empty() ) HOSTSETENV("INCLUDE", include);
    return true;
}

static bool compilerc(DRVSRCNODE &node) {
    constexpr std::string_view EXTENSION = ".obj";  // the only one that the resource compiler takes

    const bool temporary = !drv.keepobjects;
    *node.object = DRVOUTPUTNAME(*node.object, temporary);

    const bool        rename = PATHEXTLOWER(*node.object) != EXTENSION.substr(1);
    const std::string output = rename ? DRVOUTPUTNAME(*node.object + std::string(EXTENSION), true) : *node.object;

    TOOLARGS args;
    args.options("/ni /nw /o ");
    if( CORECPUFAMILY() == FAMILY_X86_64 ) args.options("/machine X64 ");
    args.options("/fo ").name(output).options(" ").name(node.source);

    std::vector<std::string> written;
    if( temporary || rename ) written.push_back(output);
    if( !runresourcecompiler(args, written) ) return false;

    if( rename ) {
        if( !HOSTMOVE(output, *node.object) ) return false;
        if( temporary ) DRVTEMPFILEADD(*node.object);
    }
    return true;
}

void DRVCOMPILERCALL() {
    for( DRVSRCNODE &node : drv.resources )
        if( !compilerc(node) ) DRVEXIT(EXIT_FAILURE);
}

// ---- icon

// The module holds the image's strings, and under its external name a pointer to the first:
//
//   dim shared as zstring ptr zq_program_icon_data(0 to ...) = _
//   { _
//   <tab>@"16 16 2 1", _
//   ...
static bool xpmtosource(const std::string &file, std::string &text) {
    std::vector<std::string> lines;
    if( !DRVREADLINES(file, lines) || lines.empty() || TXTUPPERCOPY(lines[0]) != "/* XPM */" ) return false;

    text = "\ndim shared as zstring ptr zq_program_icon_data(0 to ...) = _\n{ _\n";
    bool first = true;
    for( const std::string &line : lines ) {
        const size_t open  = line.find('"');
        const size_t close = open == line.npos ? line.npos : line.find('"', open + 1);
        if( close == line.npos ) continue;
        if( !first ) text += ", _\n";
        first = false;
        text.append("\t@").append(line, open, close + 1 - open);
    }
    if( first ) return false;
    // The window's side finds a null pointer where the file lacks lines that it promises.
    text += ", _\n\t0 _ \n}\n\n"
            "extern as zstring ptr ptr zq_program_icon alias \"zq_program_icon\"\n"
            "dim shared as zstring ptr ptr zq_program_icon = @zq_program_icon_data(0)\n";
    return true;
}

bool DRVXPMMODULE() {
    if( drv.icon.source.empty() ) return true;

    const std::string xpm    = drv.icon.source;
    const std::string module = DRVOUTPUTNAME(PATHWITHEXT(*drv.icon.object, ".bas"), !drv.keepintermediate);
    drv.icon.source = module;
    if( drv.verbose ) {
        DRVVERBOSELABEL("parsing xpm: ");
        std::printf("%s -o %s\n", xpm.c_str(), module.c_str());
    }
    std::string text;
    if( !xpmtosource(xpm, text) ) return false;
    if( !drv.keepintermediate ) DRVTEMPFILEADD(module);
    if( !DRVWRITEFILE(module, text) ) return false;

    // The text above is written in the default dialect, whatever the program's is.
    const int64_t lang = COREOPTIONGET(OPT_LANG), cmdlinelang = COREOPTIONGET(OPT_CMDLINE_LANG);
    COREOPTIONSET(OPT_CMDLINE_LANG, LANGID_NONE);
    COREOPTIONSET(OPT_LANG, LANGID_ZQ);
    DRVCOMPILEMODULE(drv.icon, MODULE_PLAIN, MODULE_GENERATED);
    COREOPTIONSET(OPT_LANG, lang);
    COREOPTIONSET(OPT_CMDLINE_LANG, cmdlinelang);
    return true;
}

void DRVXPMCOMPILE() {
    if( drv.icon.source.empty() ) return;
    if( COREOPTIONGET(OPT_BACKEND) != BACKEND_GAS ) DRVCOMPILEC(drv.icon);
    if( !DRVASSEMBLE(drv.icon) ) DRVEXIT(EXIT_FAILURE);
}
