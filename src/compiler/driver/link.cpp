// Command lines of the archiver and the linker, for every target.
//
// The linker takes its arguments in order, so DRVLINK reads like the command line that it makes.

#include "driver/link.h"

#include "core/error.h"
#include "core/path.h"
#include "core/text.h"
#include "driver/compile.h"
#include "driver/files.h"
#include "driver/objinfo.h"
#include "driver/tools.h"
#include "host/host.h"

#include <cstdio>
#include <cstdlib>

static TARGETSYSTEM target() {
    return TARGETSYSTEM(COREOPTIONGET(OPT_TARGET_SYSTEM));
}

static bool makesdll() {
    return COREOPTIONGET(OPT_OUTPUT_TYPE) == OUTPUT_DYNAMIC_LIB;
}

// The systems whose linker and start-up objects follow the Unix pattern
static bool targetunix() {
    switch( target() ) {
    case TARGETSYS_LINUX:
    case TARGETSYS_FREEBSD:
    case TARGETSYS_DRAGONFLY:
    case TARGETSYS_SOLARIS:
    case TARGETSYS_OPENBSD:
    case TARGETSYS_DARWIN:
    case TARGETSYS_NETBSD: return true;
    default:               return false;
    }
}

static bool targetwindows() {
    return target() == TARGETSYS_WIN32 || target() == TARGETSYS_CYGWIN;
}

// ---- the target's folder

static std::string libdirfile(std::string_view name) {
    return (drv.libdir + HOSTSEPARATOR).append(name);
}

static bool inlibdir(std::string_view name) {
    return PATHISREADABLE(libdirfile(name));
}

// ---- libraries that our runtime does without
//
// The driver names them as other runtimes need them. An empty stand-in spares a program the real one, which
// may not be installed; it must not hide it from a program that asks for it.

static std::string standinfor(std::string_view library) {
    return libdirfile(std::string("unneeded") + HOSTSEPARATOR + "lib" + std::string(library) + ".a");
}

// Where the target's C compiler has a file: a path, the bare name when it has none, nothing without a compiler
static std::string compilersfile(const std::string &name) {
    std::string              answer;
    std::vector<std::string> question = { "-print-file-name=" + name };
    if( !COREGCCMODE().empty() ) question.emplace_back(COREGCCMODE());
    HOSTRUNREAD(DRVTOOLPATH(TOOL_GCC), question, answer);
    return answer;
}

// In a folder that the program names, or where the system's C compiler looks
static bool isinstalled(std::string_view library) {
    for( const char *extension : { ".so", ".dll.a", ".a" } ) {
        const std::string name = "lib" + std::string(library) + extension;
        for( const STRSETENTRY &folder : drv.finallibrarypaths.entries )
            if( PATHISREADABLE(folder.text + HOSTSEPARATOR + name) ) return true;
        if( compilersfile(name).find_first_of("/\\") != std::string::npos ) return true;
    }
    return false;
}

static void addlibrary(TOOLARGS &args, std::string_view library, bool isasked) {
    const std::string standin = standinfor(library);
    if( !PATHISREADABLE(standin) ) args.options(" -l").plainname(library);
    else if( !isasked || !isinstalled(library) ) args.options(" ").name(standin);
    else args.options(" --push-state --as-needed -l").plainname(library).options(" --pop-state");
}

// ---- default libraries

void DRVLIBPATHSDEFAULT() {
    HASHSTRSETADD(drv.finallibrarypaths, drv.libdir, LIB_DEFAULT);
    HASHSTRSETADD(drv.finallibrarypaths, ".", LIB_DEFAULT);
}

static void adddefault(std::string_view library) {
    HASHSTRSETADD(drv.finallibraries, library, LIB_DEFAULT);
}

template<class... NAMES>
static void adddefaults(NAMES... names) {
    (adddefault(names), ...);
}

// The runtime comes in variants: "zq", "zqmt", "zqpic", "zqmtpic". Those for libraries are "pic" on 32-bit x86, too.
static std::string runtimevariant(std::string name) {
    if( COREOPTIONGET(OPT_MULTITHREADED) ) name += "mt";
    if( COREOPTIONGET(OPT_PIC) || (makesdll() && target() == TARGETSYS_LINUX) ) name += "pic";
    return name;
}

static bool hastinfo() {
    return PATHISREADABLE(standinfor("tinfo")) || inlibdir("libtinfo.a") || inlibdir("libtinfo.so");
}

static void addsystemlibraries() {
    const bool profile = COREOPTIONGET(OPT_PROFILE);
    switch( target() ) {
    case TARGETSYS_WIN32:
        adddefaults("gcc", "msvcrt", "kernel32", "user32", "mingw32", "mingwex", "moldname");
        if( inlibdir("libgcc_eh.a") || inlibdir("libgcc_eh.dll.a") ) adddefault("gcc_eh");
        if( profile ) adddefault("gmon");
        break;
    case TARGETSYS_CYGWIN:
        adddefaults("gcc", "cygwin", "kernel32", "user32");
        if( profile ) adddefault("gmon");
        break;
    case TARGETSYS_LINUX:
        adddefault(hastinfo() ? "tinfo" : "ncurses");
        adddefaults("m", "dl", "pthread", "gcc");
        if( inlibdir("libgcc_eh.a") || inlibdir("libgcc_eh.so") ) adddefault("gcc_eh");
        adddefault("c");
        break;
    case TARGETSYS_DOS:
        adddefaults("gcc", "c", "m");
        if( COREOPTIONGET(OPT_MULTITHREADED) ) adddefaults("pthread", "socket");
        break;
    case TARGETSYS_XBOX:
        adddefaults("gcc", "zqgfx", "openxdk", "hal", "c", "usb", "xboxkrnl", "m");
        if( profile ) adddefault("gmon");
        break;
    case TARGETSYS_FREEBSD:
    case TARGETSYS_DRAGONFLY:
    case TARGETSYS_SOLARIS:
    case TARGETSYS_OPENBSD:
    case TARGETSYS_NETBSD:
        adddefaults("gcc", "pthread", "c", "m", "ncurses");
        break;
    case TARGETSYS_DARWIN:
        adddefaults("gcc", "System", "pthread", "ncurses");
        break;
    default:
        break;
    }
}

void DRVDEFLIBSADD() {
    adddefault(runtimevariant(COREOPTIONGET(OPT_ALT_RUNTIME) ? "zqrt" : "zq"));
    // Objects for Linux do not tell that they draw, and an archive that nothing needs costs nothing.
    if( COREOPTIONGET(OPT_GRAPHICS) || target() == TARGETSYS_LINUX ) adddefault(runtimevariant("zqgfx"));
    if( COREOPTIONGET(OPT_GRAPHICS) ) {
        if( targetwindows() ) adddefaults("gdi32", "winmm");
        if( targetunix() ) adddefaults("X11", "Xext", "Xpm", "Xrandr", "Xrender");
    }
    addsystemlibraries();
}

void DRVNOLIBSAPPLY() {
    for( const STRSETENTRY &library : drv.excluded.entries ) HASHSTRSETREMOVE(drv.finallibraries, library.text);
}

// ---- static library

// A static library for Windows names what it needs in a member of its own: an empty module, compiled with the
// libraries and folders of all the others.
static bool makeobjinfo(std::string &member) {
    DRVSRCNODE node;
    node.source    = DRVOUTPUTNAME(member + ".bas", !drv.keepintermediate);
    node.object    = &member;
    node.neverkept = true;
    if( drv.verbose ) {
        DRVVERBOSELABEL("creating: ");
        std::printf("%s\n", node.source.c_str());
    }
    if( !drv.keepintermediate ) DRVTEMPFILEADD(node.source);
    if( !DRVWRITEFILE(node.source, {}) ) return false;

    DRVCOMPILEMODULE(node, MODULE_OBJINFO, MODULE_GENERATED);
    if( COREOPTIONGET(OPT_BACKEND) != BACKEND_GAS ) DRVCOMPILEC(node);
    return DRVASSEMBLE(node);
}

bool DRVARCHIVE() {
    HOSTDELETE(drv.outname);

    TOOLARGS args;
    args.options("-rsc ").file(drv.outname).options(" ");
    if( COREOPTIONGET(OPT_OBJINFO) && target() == TARGETSYS_WIN32 ) {
        std::string member(OBJINFO_MEMBER);
        if( makeobjinfo(member) ) args.file(member).options(" ");
    }
    for( const std::string &object : drv.objects ) args.file(object).options(" ");
    return DRVRUNTOOL("archiving", TOOL_AR, args, {}, drv.outname);
}

// ---- link

static struct {
    bool        missingfile = false;  // without a start-up object the link can succeed and the program crash
    std::string deffile;              // of a Windows DLL: what it exports
} link;

static void addlibdirfile(TOOLARGS &args, std::string_view name) {
    if( inlibdir(name) ) {
        args.options(" ").name(libdirfile(name));
        return;
    }
    ERRPOSTLINE(ERR_FILE_NOT_FOUND, name, ERRLINE_NONE);
    link.missingfile = true;
}

static void addemulation(TOOLARGS &args) {
    struct EMULATIONROW {
        TARGETSYSTEM     system;
        CPUFAMILY        family;
        std::string_view arguments;
    };
    static constexpr EMULATIONROW emulations[] = {
        { TARGETSYS_WIN32,  FAMILY_X86,    "-m i386pe " },
        { TARGETSYS_WIN32,  FAMILY_X86_64, "-m i386pep " },
        { TARGETSYS_LINUX,  FAMILY_X86,    "-m elf_i386 " },
        { TARGETSYS_LINUX,  FAMILY_X86_64, "-m elf_x86_64 " },
        { TARGETSYS_LINUX,  FAMILY_ARM,    "-m armelf_linux_eabi " },
        { TARGETSYS_DARWIN, FAMILY_X86,    "-arch i386 " },
        { TARGETSYS_DARWIN, FAMILY_X86_64, "-arch x86_64 " },
        { TARGETSYS_DARWIN, FAMILY_ARM,    "-arch armv6 " },
    };
    for( const EMULATIONROW &row : emulations )
        if( row.system == target() && row.family == CORECPUFAMILY() ) args.options(row.arguments);
}

static std::string_view dynamiclinker() {
    switch( target() ) {
    case TARGETSYS_LINUX:
        switch( CORECPUFAMILY() ) {
        case FAMILY_X86:         return " -dynamic-linker /lib/ld-linux.so.2";
        case FAMILY_X86_64:      return " -dynamic-linker /lib64/ld-linux-x86-64.so.2";
        case FAMILY_ARM:         return " -dynamic-linker /lib/ld-linux-armhf.so.3";
        case FAMILY_AARCH64:     return " -dynamic-linker /lib/ld-linux-aarch64.so.1";
        case FAMILY_POWERPC64LE: return " -dynamic-linker /lib64/ld64.so.2";
        default:                 return "";
        }
    case TARGETSYS_FREEBSD:   return " -dynamic-linker /libexec/ld-elf.so.1";
    case TARGETSYS_DRAGONFLY: return " -dynamic-linker /libexec/ld-elf.so.2";
    case TARGETSYS_SOLARIS:   return " --dynamic-linker /lib/64/ld.so.1";
    case TARGETSYS_OPENBSD:   return " -dynamic-linker /usr/libexec/ld.so";
    case TARGETSYS_NETBSD:    return " -dynamic-linker /usr/libexec/ld.elf_so";
    default:                  return "";
    }
}

static void addoutputkind(TOOLARGS &args) {
    if( targetwindows() ) {
        std::string_view subsystem = drv.subsystem;
        if( subsystem.empty() ) subsystem = "console";
        else if( subsystem == "gui" ) subsystem = "windows";
        args.options(" -subsystem ").plainname(subsystem);
        if( makesdll() ) {
            args.options(" --dll --enable-stdcall-fixup");
            args.options(CORECPUFAMILY() == FAMILY_X86 ? " -e _DllMainCRTStartup@12" : " -e DllMainCRTStartup");
        }
    } else if( targetunix() ) {
        if( makesdll() ) args.options(" -shared -h").plainname(PATHSTRIPDIR(drv.outname));
        else args.options(dynamiclinker());
        // Procedures are public unless they say otherwise: the library must not call the program's namesake.
        if( makesdll() && CORETARGETELF() ) args.options(" -Bsymbolic-functions");
        // ld would warn of code that the loader has to relocate.
        if( makesdll() && target() == TARGETSYS_LINUX && !COREOPTIONGET(OPT_PIC) ) args.options(" -z notext");
        if( (makesdll() || COREOPTIONGET(OPT_EXPORT)) && target() != TARGETSYS_SOLARIS )
            args.options(" --export-dynamic");
    } else if( target() == TARGETSYS_XBOX ) {
        args.options(" -nostdlib --file-alignment 0x20 --section-alignment 0x20 -shared");
    } else if( target() == TARGETSYS_JS ) {
        args.options(" -O" + std::to_string(COREOPTIONGET(OPT_OPTIMISE)) + " -Wno-warn-absolute-paths");
        args.options(" -s CASE_INSENSITIVE_FS=1 -s TOTAL_MEMORY=67108864 -s ALLOW_MEMORY_GROWTH=1");
        args.options(" -s RETAIN_COMPILER_SETTINGS=1");
        args.options(" --shell-file");
        addlibdirfile(args, "zq_shell.html");
        args.options(" --post-js");
        addlibdirfile(args, "zq_rtlib.js");
        if( drv.subsystem.empty() ) {
            args.options(" --post-js");
            addlibdirfile(args, "termlib_min.js");
        }
    }
}

// The gold linker does not know the script's INSERT. Most systems have the other one, whose file
// says so: that saves a run of it.
static bool linkerisgold() {
    const std::string linker = DRVTOOLPATH(TOOL_LD);
    std::string version;
    if( !CORETARGETELF() || HOSTREALPATH(linker).ends_with("ld.bfd") ) return false;
    if( HOSTRUNREAD(linker, { "--version" }, version) < 0 ) return false;
    return version.substr(0, version.find_first_of(",\r\n")).find("GNU gold") != version.npos;
}

static void addscript(TOOLARGS &args) {
    switch( target() ) {
    case TARGETSYS_DARWIN:
    case TARGETSYS_SOLARIS:
    case TARGETSYS_JS:
        break;
    case TARGETSYS_DOS:
        args.options(" -T ").name(libdirfile("i386go32.x"));
        break;
    default:
        if( COREOPTIONGET(OPT_OBJINFO) && !linkerisgold() ) args.options(" -T ").name(libdirfile("zqextra.x"));
    }
}

static void addlayout(TOOLARGS &args) {
    if( targetwindows() ) {
        const std::string stack = std::to_string(COREOPTIONGET(OPT_STACK_SIZE));
        args.options(" --stack " + stack + "," + stack);
        if( makesdll() ) args.options(" --output-def ").name(link.deffile);
    } else if( target() == TARGETSYS_XBOX ) {
        args.options(" -e _WinMainCRTStartup");
    }
}

static void addsettings(TOOLARGS &args) {
    const bool js = target() == TARGETSYS_JS, canstrip = !js && target() != TARGETSYS_DARWIN;
    if( drv.staticlink ) args.options(" -Bstatic");
    if( !drv.map.empty() ) args.options(" -Map ").plainname(drv.map);
    if( drv.strip && canstrip && !COREOPTIONGET(OPT_DEBUG_INFO) && !COREOPTIONGET(OPT_PROFILE) ) args.options(" -s");
    for( const STRSETENTRY &folder : drv.finallibrarypaths.entries )
        args.options(js ? " -L" : " -L ").name(folder.text);
}

// These destroy a library's static objects when it is unloaded, not at the program's end.
static bool sharedstart() { return COREOPTIONGET(OPT_PIC) || makesdll(); }

static void addstartobjects(TOOLARGS &args) {
    const bool profile = COREOPTIONGET(OPT_PROFILE), pic = COREOPTIONGET(OPT_PIC);
    const bool openbsd = target() == TARGETSYS_OPENBSD, netbsd = target() == TARGETSYS_NETBSD;

    if( target() == TARGETSYS_WIN32 ) {
        addlibdirfile(args, makesdll() ? "dllcrt2.o" : "crt2.o");
        if( !makesdll() && profile ) addlibdirfile(args, "gcrt2.o");
        addlibdirfile(args, "crtbegin.o");
    } else if( target() == TARGETSYS_CYGWIN ) {
        addlibdirfile(args, "crt0.o");
        if( !makesdll() && profile ) addlibdirfile(args, "gcrt0.o");
    } else if( target() == TARGETSYS_DOS ) {
        addlibdirfile(args, profile ? "gcrt0.o" : "crt0.o");
    } else if( target() == TARGETSYS_XBOX ) {
        addlibdirfile(args, "crt0.o");
    } else if( targetunix() ) {
        if( !makesdll() && profile ) addlibdirfile(args, openbsd || netbsd ? "gcrt0.o" : "gcrt1.o");
        else if( !makesdll() ) addlibdirfile(args, openbsd || netbsd ? "crt0.o" : "crt1.o");
        if( target() != TARGETSYS_DARWIN ) {
            if( !openbsd ) addlibdirfile(args, "crti.o");
            addlibdirfile(args, sharedstart() ? "crtbeginS.o" : "crtbegin.o");
        }
    }
    if( !drv.nodefaultlibs && target() != TARGETSYS_JS )
        args.options(" ").name(libdirfile(pic ? "zqrt0pic.o" : "zqrt0.o"));
}

static void addendobjects(TOOLARGS &args) {
    if( target() == TARGETSYS_WIN32 ) {
        addlibdirfile(args, "crtend.o");
    } else if( targetunix() && target() != TARGETSYS_DARWIN ) {
        addlibdirfile(args, sharedstart() ? "crtendS.o" : "crtend.o");
        if( target() != TARGETSYS_OPENBSD ) addlibdirfile(args, "crtn.o");
    }
}

// The name by which other programs link a dynamic library; it cannot need itself.
static std::string dllbasename() {
    std::string_view name = PATHSTRIPEXT(PATHSTRIPDIR(drv.outname));
    if( targetunix() && name.starts_with("lib") ) name.remove_prefix(3);
    return std::string(name);
}

static void addinputs(TOOLARGS &args) {
    const bool group = target() != TARGETSYS_DARWIN && target() != TARGETSYS_JS;
    for( const std::string &object : drv.objects ) args.options(" ").file(object);
    if( group ) args.options(" ").name("-(");
    for( const std::string &library : drv.libraryfiles ) args.options(" ").file(library);

    const std::string own = makesdll() ? dllbasename() : std::string();
    for( const STRSETENTRY &library : drv.finallibraries.entries )
        if( library.text != own ) addlibrary(args, library.text, library.data == LIB_ASKED);

    if( group ) args.options(" ").name("-)");
    if( target() == TARGETSYS_JS ) args.options(" -lzq");
}

// ---- finishing steps

static bool makeimportlibrary() {
    // dlltool takes an empty file for a mistake.
    std::vector<std::string> exports;
    if( !DRVREADLINES(link.deffile, exports) ) return false;
    if( exports.empty() && !DRVWRITEFILE(link.deffile, "EXPORTS\n") ) return false;
    const std::string library = std::string(PATHDIRPART(drv.outname)) + "lib" + dllbasename() + ".dll.a";
    DRVCLAIMOUTPUT(library);

    TOOLARGS args;
    args.options("--def ").name(link.deffile).options(" --dllname ").name(PATHSTRIPDIR(drv.outname));
    args.options(" --output-lib ").name(library);
    return DRVRUNTOOL("creating import library", TOOL_DLLTOOL, args);
}

// The stack size of a DOS program stands in the loader in front of it.
static bool setdosstack() {
    constexpr long STACK_FIELD = 0x214;
    FILE *file = std::fopen(drv.outname.c_str(), "r+b");
    if( !file ) return false;
    const uint64_t size = COREOPTIONGET(OPT_STACK_SIZE);
    const char     field[] = { char(size), char(size >> 8), char(size >> 16), char(size >> 24) };
    const bool     written = std::fseek(file, STACK_FIELD, SEEK_SET) == 0
                             && std::fwrite(field, sizeof field, 1, file) == 1;
    return std::fclose(file) == 0 && written;
}

static bool makexboximage() {
    const std::string image = PATHWITHEXT(drv.outname, ".xbe");
    DRVCLAIMOUTPUT(image);

    TOOLARGS args;
    args.options("-TITLE:").name(drv.title.empty() ? std::string(PATHSTRIPEXT(drv.outname)) : drv.title).options(" ");
    if( COREOPTIONGET(OPT_DEBUG_INFO) ) args.options("-DUMPINFO:").name(PATHWITHEXT(drv.outname, ".cxbe"));
    args.options(" -OUT:").name(image).options(" ").name(drv.outname);
    if( drv.verbose ) {
        DRVVERBOSELABEL("cxbe: ");
        std::printf("%s\n", args.text.c_str());
    }
    // Unasked, it reports every section that it copies.
    const int code = DRVSTARTTOOL(TOOL_CXBE, args, drv.verbose ? HOSTOUTPUT_SHOWN : HOSTOUTPUT_DISCARDED);
    if( code != 0 ) {
        if( drv.verbose ) std::printf("cxbe failed: exit code %d\n", code);
        return false;
    }
    HOSTDELETE(drv.outname);
    return true;
}

static bool finishoutput() {
    if( targetwindows() && makesdll() ) return makeimportlibrary();
    if( target() == TARGETSYS_DOS ) return setdosstack();
    if( target() == TARGETSYS_XBOX ) return makexboximage();
    return true;
}

// DOS command lines are short: the linker reads its arguments from a file, where "\" stands for itself
// only when it is doubled.
static bool writeldoptions(TOOLARGS &args) {
    const std::string path = DRVOUTPUTNAME(std::string(PATHDIRPART(drv.outname)) + "ldopt.tmp", !drv.keepintermediate);
    if( !drv.keepintermediate ) DRVTEMPFILEADD(path);
    if( !DRVWRITEFILE(path, TXTSUBSTALL(args.text, "\\", "\\\\") + "\r\n") ) return false;
    if( drv.verbose ) {
        DRVVERBOSELABEL("ld options in '" + path + "': ");
        std::printf("%s\n", args.text.c_str());
    }
    args = {};
    args.plainname("@" + path);
    return true;
}

// A dynamic library for DOS has a maker of its own, without start-up objects and default libraries.
static bool makedosmodule(TOOLARGS &args) {
    const std::string_view module = PATHSTRIPEXT(drv.outname);
    args.options(" -I ").name(std::string(PATHDIRPART(module)) + "lib" + std::string(PATHSTRIPDIR(module)) + "_il.a")
        .options(" -U");
    for( const std::string &object : drv.objects ) args.options(" ").file(object);
    if( !drv.libraryfiles.empty() ) args.options(" -lc");
    for( const std::string &library : drv.libraryfiles ) args.options(" ").file(library);

    constexpr const char *FOLDER = "DXE_LD_LIBRARY_PATH";
    const char           *folder = std::getenv(FOLDER);
    if( !folder || !*folder ) {
        HOSTSETENV(FOLDER, drv.libdir + HOSTSEPARATOR);
        if( drv.verbose ) std::printf("%s=%s%c\n", FOLDER, drv.libdir.c_str(), HOSTSEPARATOR);
    }
    return DRVRUNTOOL("making DXE", TOOL_DXE3GEN, args);
}

// A compiler can be installed without the target's C library: gcc writes code for 32 bits, and has none to link it with.
static void explainfailure() {
    const std::string library = "libc.so";
    if( target() == TARGETSYS_LINUX && compilersfile(library).starts_with(library) )
        ERRPOSTLINE(ERR_FILE_NOT_FOUND, library, ERRLINE_NONE, ERRFORM_COMMA,
                    " (install the C library's development package for " + CORETARGETNAME() + ")");
}

// Written into a page that is there: it may be a link, and has its own rights.
static bool putpage(const std::string &made) {
    const std::string page = DRVREADFILE(made);
    if( !page.empty() && DRVWRITEFILE(drv.outname, page) ) return true;
    if( !page.empty() ) DRVWRITEFILE(drv.outname, {});  // the disk is full: no half page
    ERRPOSTLINE(ERR_FILE_ACCESS_ERROR, drv.outname, ERRLINE_NONE);
    return false;
}

bool DRVLINK() {
    const TARGETSYSTEM system = target();
    if( !drv.map.empty() ) DRVCLAIMOUTPUT(drv.map);

    // Beside game.html, emcc makes game.js and game.wasm and deletes them: there, they may be the user's.
    const bool        ispage = system == TARGETSYS_JS && PATHEXTLOWER(drv.outname) == "html";
    const std::string made   = ispage ? DRVOUTPUTNAME(drv.outname, true) : drv.outname;

    TOOLARGS args;
    addemulation(args);
    args.options("-o ").name(made);
    if( system == TARGETSYS_DOS && makesdll() ) return makedosmodule(args);

    if( targetwindows() && makesdll() )
        link.deffile = DRVOUTPUTNAME(PATHWITHEXT(drv.outname, ".def"), !drv.keepintermediate);
    addoutputkind(args);
    addscript(args);
    addlayout(args);
    addsettings(args);
    addstartobjects(args);
    addinputs(args);
    addendobjects(args);
    if( system == TARGETSYS_DARWIN ) args.options(" -macosx_version_min 10.4");
    if( targetunix() && CORETARGET64BIT() ) args.options(" --eh-frame-hdr");
    args.options(" ").options(drv.linkoptions);
    if( system == TARGETSYS_DOS && !writeldoptions(args) ) return false;

    std::vector<std::string> written;
    if( !link.deffile.empty() && !drv.keepintermediate ) written.push_back(link.deffile);
    if( ispage ) written.insert(written.end(), { made, PATHWITHEXT(made, ".js"), PATHWITHEXT(made, ".wasm") });
    const DRVTOOL linker = system == TARGETSYS_JS ? TOOL_EMLD : TOOL_LD;
    const bool    linked = DRVRUNTOOL("linking", linker, args, written, ispage ? std::string() : drv.outname);
    if( !linked ) explainfailure();
    if( link.missingfile ) {
        if( linked ) HOSTDELETE(made);
        return false;
    }
    if( linked && ispage && !putpage(made) ) return false;
    return linked && finishoutput();
}
