// The run: options, then every module, then the tools that make the program from them.

#include "driver/drv.h"

#include "backend/ir.h"
#include "core/core.h"
#include "core/error.h"
#include "core/path.h"
#include "core/version.h"
#include "driver/compile.h"
#include "driver/files.h"
#include "driver/link.h"
#include "driver/objinfo.h"
#include "driver/options.h"
#include "driver/pass.h"
#include "driver/tools.h"
#include "driver/usage.h"
#include "host/host.h"

#include <cstdio>
#include <cstdlib>

// Turns the command line into a finished program. The entry point settles the options, then one
// stage compiles the modules, starting over when a source changes the options, and the next runs
// the outside tools and ends the process. The stages pass little to each other directly: they
// share the global state below and the core's options, and each module's node carries its file
// names and what its code needs from the later tools. Folders and the main module's name must be
// set before modules are compiled, and all modules before the tools run.
DRVSTATE drv;

// ---- folders, names

static void setprefix() {
    // One trailing separator is dropped and one added, so a folder given with or without it leads
    // to the same prefix.
    const std::string folder = drv.prefixgiven.empty() ? HOSTOWNDIR() : drv.prefixgiven;
    drv.prefix = PATHHOSTFORM(PATHDROPTRAILSEP(folder)) + HOSTSEPARATOR;
}

// Depends on the prefix and the target, so it runs after setprefix() in each round of build().
// Only bindir ends with a separator; whoever extends the other two must add one.
static void setfolders() {
    const std::string target = CORETARGETNAME();
    drv.bindir = drv.prefix + "bin" + HOSTSEPARATOR + target + HOSTSEPARATOR;
    drv.incdir = drv.prefix + "inc";
    drv.libdir = drv.prefix + "lib" + HOSTSEPARATOR + target;
}

void DRVPRINTTARGET() {
    DRVVERBOSELABEL("target:");
    std::printf("%s, %s, %dbit\n", CORETARGETNAME().c_str(), std::string(CORECPUNAME()).c_str(), CORETARGETBITS());
    DRVVERBOSELABEL("backend:");
    std::printf("%s\n", std::string(COREBACKENDNAME()).c_str());
}

// The first name found stays: later calls, also those after a restart of the build, return at
// once. Modules come before objects, and "unnamed" serves when there are neither.
static void setmainmodule() {
    if( !drv.mainmodule.empty() ) return;
    std::string_view name = "unnamed";
    if( !drv.modules.empty() ) name = drv.modules.front().source;
    else if( !drv.objects.empty() ) name = drv.objects.front();
    drv.mainmodule = PATHSTRIPEXT(name);
}

// With the gcc backend the two kinds end in ".c" and ".asm". A backend that writes assembly itself
// gets the same name for both.
std::string DRVMODULEOUTNAME(const DRVSRCNODE &node, MODULEOUT kind) {
    std::string_view extension = COREOPTIONGET(OPT_TARGET_SYSTEM) == TARGETSYS_JS ? ".o" : ".asm";
    if( kind == MODULEOUT_BACKEND && COREOPTIONGET(OPT_BACKEND) == BACKEND_GCC ) extension = ".c";
    if( kind == MODULEOUT_BACKEND && COREOPTIONGET(OPT_BACKEND) == BACKEND_LLVM ) extension = ".ll";
    return PATHWITHEXT(*node.object, extension);
}

// ---- modules

// What the backend writes is kept when it is wanted itself, or when it is the final assembly that is.
static bool backendfileistemporary() {
    // With keepasm alone, an assembler backend's file stays, while a C or LLVM file is still
    // temporary, because the assembly is made from it later.
    const int64_t backend = COREOPTIONGET(OPT_BACKEND);
    return !drv.keepintermediate && (backend == BACKEND_GCC || backend == BACKEND_LLVM || !drv.keepasm);
}

static std::string preprocessedname(const DRVSRCNODE &node) {
    if( !COREOPTIONGET(OPT_PREPROCESS_ONLY) ) return {};
    // A name given explicitly for the object goes to the preprocessed text instead, without a
    // change of extension.
    const std::string name = node.explicitname ? *node.object : PATHWITHEXT(*node.object, ".pp.bas");
    return DRVOUTPUTNAME(name, false, node.preprocessed);
}

static void tellmodule(const COREMODULE &module, MODULEKIND kind) {
    // Indexed by kind, so the order must follow MODULEKIND.
    constexpr const char *notes[] = { "", " (main module)", " (ZQ compile-time info)" };
    DRVVERBOSELABEL("compiling: ");
    std::printf("%s -o %s", module.source.c_str(), module.output.c_str());
    if( !module.preprocessed.empty() ) std::printf(" -pp %s", module.preprocessed.c_str());
    std::printf("%s\n", notes[kind]);
}

static void compilepass(const COREMODULE &module, MODULEKIND kind, int number) {
    CORESTARTUP(module.ismain, drv.entry, number);
    // The compile-time info module starts from the libraries collected from all modules. Others
    // start from the given ones, so a repeated pass does not begin with what the final sets hold.
    if( kind == MODULE_OBJINFO ) CORELIBSETSIMPORT(drv.finallibraries, drv.finallibrarypaths);
    else CORELIBSETSIMPORT(drv.libraries, drv.librarypaths);
    CORECOMPILEMODULE(module);
    // Errors end the run here, so callers need no result and go on only after a pass without
    // errors.
    if( ERRTOTAL() > 0 ) DRVEXIT(EXIT_FAILURE);
    DRVINCLUDESADD();

    // Threads can show up anywhere, even inside a procedure: the pass had to end first.
    CORERESTARTACCEPT(RESTART_THREADS);
}

void DRVCOMPILEMODULE(DRVSRCNODE &node, MODULEKIND kind, int number) {
    if( COREOPTIONGET(OPT_CMDLINE_LANG) != LANGID_NONE ) COREOPTIONSET(OPT_LANG, COREOPTIONGET(OPT_CMDLINE_LANG));
    // Saved after the command line's language is applied and put back at the end, so that a
    // language chosen inside one source does not reach the next.
    const int64_t lang = COREOPTIONGET(OPT_LANG), outputtype = COREOPTIONGET(OPT_OUTPUT_TYPE);
    if( kind == MODULE_OBJINFO ) COREOPTIONSET(OPT_OUTPUT_TYPE, OUTPUT_OBJECT);

    COREMODULE module;
    module.source       = node.source;
    module.ismain       = kind == MODULE_MAIN;
    module.preprocessed = node.preprocessed = preprocessedname(node);

    CORERESTARTNEWMODULE();
    for( ;; ) {
        // A source can ask with #cmdline to keep the file, and is then compiled again.
        const bool istemporary = backendfileistemporary();
        // Worked out anew in each pass, since the options that decide name and lifetime may have
        // changed; the name of the pass before is handed over.
        node.backendfile = DRVOUTPUTNAME(DRVMODULEOUTNAME(node, MODULEOUT_BACKEND), istemporary, node.backendfile);
        module.output     = node.backendfile;
        module.outputkept = !istemporary;
        if( drv.verbose ) tellmodule(module, kind);

        compilepass(module, kind, number);
        // An earlier pass may have listed the same file as temporary.
        if( !istemporary ) DRVTEMPFILEREMOVE(module.output);
        // Copied per module, because the next pass overwrites these globals, while the C
        // compiler's options are put together only after all modules are done.
        node.inlineasm = irinlineasm;
        node.cnames = ircnames;
        if( !CORERESTARTNOW() ) break;

        // Takes up the requests that this module's own repetition can satisfy. One still pending
        // after that needs other options for everything.
        CORERESTARTBEGIN(RESTART_LANG | RESTART_MODULE | RESTART_THREADS);
        CORESHUTDOWN();
        if( CORERESTARTNOW() ) {  // of the whole build
            if( COREOPTIONGET(OPT_CMDLINE_LANG) == LANGID_NONE ) COREOPTIONSET(OPT_LANG, lang);
            return;
        }
    }
    // Must come before CORESHUTDOWN(), while the core still has the module's libraries.
    if( kind != MODULE_OBJINFO ) CORELIBSETSEXPORT(drv.finallibraries, drv.finallibrarypaths);
    CORESHUTDOWN();
    if( kind == MODULE_OBJINFO ) COREOPTIONSET(OPT_OUTPUT_TYPE, outputtype);
    COREOPTIONSET(OPT_LANG, lang);
}

// A program and a dynamic library have a main module; for anything else -m must name it.
static bool hasmainmodule() {
    const int64_t type = COREOPTIONGET(OPT_OUTPUT_TYPE);
    return type == OUTPUT_EXECUTABLE || type == OUTPUT_DYNAMIC_LIB || drv.mainmodulegiven;
}

static void compileall() {
    // Cleared at the first match: of "a/foo.bas" and "b/foo.bas" with the main module "foo", only
    // the first becomes main.
    bool      searchmain = hasmainmodule();
    const std::string wanted(PATHSTRIPDIR(drv.mainmodule));

    // By index: a source may add modules while this runs.
    for( size_t i = 0; i < drv.modules.size(); i++ ) {
        DRVSRCNODE &node   = drv.modules[i];
        const bool  ismain = searchmain && PATHSTRIPEXT(PATHSTRIPDIR(node.source)) == wanted;
        if( ismain ) searchmain = false;
        DRVCOMPILEMODULE(node, ismain ? MODULE_MAIN : MODULE_PLAIN, int(i) + 1);
        // The remaining modules are skipped, as build() compiles them all again.
        if( CORERESTARTNOW() ) return;
    }
    // Again what the modules were given: a source may have added to it.
    HASHSTRSETCOPY(drv.finallibraries, drv.libraries);
    HASHSTRSETCOPY(drv.finallibrarypaths, drv.librarypaths);
}

// ---- run

static bool hasinput() {
    // Resources or an icon alone do not count.
    return !drv.modules.empty() || !drv.objects.empty() || !drv.libraries.entries.empty() || !drv.libraryfiles.empty();
}

// What was asked for is printed: that it arrived is the run's success.
[[noreturn]] static void endwithanswer() { DRVEXIT(std::fflush(stdout) == 0 ? EXIT_SUCCESS : EXIT_FAILURE); }

[[noreturn]] static void answerprint() {
    std::string answer;
    switch( drv.print ) {
    case PRINT_HOST:   answer = COREHOSTTARGETNAME(); break;
    case PRINT_TARGET: answer = CORETARGETNAME(); break;
    case PRINT_OUTPUT:
        // Without input, the main module stays unset rather than becoming "unnamed".
        if( hasinput() ) setmainmodule();
        DRVSETOUTNAME();
        answer = drv.outname;
        break;
    case PRINT_LIBDIR: answer = drv.libdir; break;
    case PRINT_SHA1:   answer = VERSION_COMMIT; break;
    default:           break;
    }
    std::printf("%s\n", answer.c_str());
    endwithanswer();
}

[[noreturn]] static void showusage(bool verbose) {
    DRVUSAGE(verbose);
    DRVEXIT(EXIT_FAILURE);
}

// Compiles every module. A source that asks for other options by #cmdline has it all done again.
static void build() {
    for( ;; ) {
        setprefix();
        setfolders();
        if( drv.verbose ) DRVPRINTTARGET();
        COREINCDIRADD(drv.incdir);
        // After the folders, which an answer may need, and before the check for input, which a
        // question can do without.
        if( drv.print != PRINT_NONE ) answerprint();
        setmainmodule();
        if( !hasinput() ) showusage(drv.verbose);

        compileall();
        if( !CORERESTARTNOW() ) return;

        CORERESTARTBEGIN(RESTART_BUILD);
        ERRUNMUTE();
        // The new options must be settled before the next round derives folders and target from
        // them.
        DRVFINISHOPTIONS();
        if( drv.verbose ) std::printf("Restarting zqc ...\n");
    }
}

[[noreturn]] static void runtools() {
    auto endwhen = [](bool condition) {
        if( condition ) DRVEXIT(EXIT_SUCCESS);
    };
    const int64_t backend = COREOPTIONGET(OPT_BACKEND);

    HOSTENDDEEPSTACK();
    // Before the first stop, so that the icon's module is compiled like the others even when no
    // tool runs.
    if( !DRVXPMMODULE() ) DRVEXIT(EXIT_FAILURE);
    endwhen(drv.stopaftermodules);
    if( COREOPTIONGET(OPT_OUTPUT_TYPE) != OUTPUT_OBJECT && !drv.stopafterc ) DRVCLAIMPROGRAM();
    // Other backends have written assembly already, which DRVASSEMBLE() takes directly.
    if( backend == BACKEND_GCC || backend == BACKEND_LLVM ) DRVCOMPILECALL();
    endwhen(drv.stopafterc);
    DRVASSEMBLEALL();
    DRVCOMPILERCALL();
    DRVXPMCOMPILE();
    endwhen(COREOPTIONGET(OPT_OUTPUT_TYPE) == OUTPUT_OBJECT);

    DRVLIBPATHSDEFAULT();
    if( (env.targetbits & TARGET_WINDOWSCRT) && COREOPTIONGET(OPT_OBJINFO) ) DRVOBJINFOREADALL();
    // An archive is not linked, so it ends here, before the default libraries are added.
    if( COREOPTIONGET(OPT_OUTPUT_TYPE) == OUTPUT_STATIC_LIB ) DRVEXIT(DRVARCHIVE() ? EXIT_SUCCESS : EXIT_FAILURE);

    if( !drv.nodefaultlibs ) DRVDEFLIBSADD();
    // After the defaults, so that it works on the complete set.
    DRVNOLIBSAPPLY();
    DRVEXIT(DRVLINK() ? EXIT_SUCCESS : EXIT_FAILURE);
}

int main(int count, char **arguments) {
    HOSTALLOWDEEPSTACK(POOLOUTOFMEMORY);
    HOSTKEEPFREED();
    COREOPTIONDEFAULTS();
    drv.lang = int(COREOPTIONGET(OPT_LANG));
    if( count < 2 ) showusage(false);

    DRVPARSEARGS(count, arguments);
    DRVFINISHOPTIONS();
    // Checked before help: when both are asked for, the version is the answer.
    if( drv.versionshown ) {
        DRVVERSION(drv.verbose);
        endwithanswer();
    }
    if( drv.verbose ) {
        drv.versionshown = true;
        DRVVERSION(false);
    }
    if( drv.help ) showusage(drv.verbose);
    build();
    runtools();
}
