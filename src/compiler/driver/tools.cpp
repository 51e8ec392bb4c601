// Command lines of external tools, and running them.

#include "driver/tools.h"

#include "core/error.h"
#include "core/text.h"
#include "driver/files.h"

#include <cstdio>
#include <cstdlib>

// ---- arguments

void TOOLARGS::append(std::string_view part) {
    if( !inargument ) list.emplace_back();
    inargument = true;
    list.back() += part;
}

TOOLARGS &TOOLARGS::options(std::string_view part) {
    text += part;
    bool quoted = false;
    for( char c : part ) {
        if( c == '"' ) {
            quoted = !quoted;
            append({});
        } else if( c == ' ' && !quoted ) {
            inargument = false;
        } else {
            append({ &c, 1 });
        }
    }
    return *this;
}

TOOLARGS &TOOLARGS::name(std::string_view name) {
    text.append(1, '"').append(name).append(1, '"');
    append(name);
    return *this;
}

TOOLARGS &TOOLARGS::plainname(std::string_view name) {
    text += name;
    append(name);
    return *this;
}

// "-x.o" and "@x.o" are files here, but a tool would read them as an option and a list of options.
TOOLARGS &TOOLARGS::file(std::string_view file) {
    if( !file.starts_with('-') && !file.starts_with('@') ) return name(file);
    return name(std::string(".") + HOSTSEPARATOR + std::string(file));
}

// ---- tools

static constexpr std::string_view toolnames[] = {
    "as",       // TOOL_AS
    "ar",       // TOOL_AR
    "ld",       // TOOL_LD
    "gcc",      // TOOL_GCC
    "llc",      // TOOL_LLC
    "clang",    // TOOL_CLANG
    "dlltool",  // TOOL_DLLTOOL
    "GoRC",     // TOOL_GORC
    "windres",  // TOOL_WINDRES
    "cxbe",     // TOOL_CXBE
    "dxe3gen",  // TOOL_DXE3GEN
    "emcc",     // TOOL_EMAS
    "emar",     // TOOL_EMAR
    "emcc",     // TOOL_EMLD
    "emcc",     // TOOL_EMCC
};
static_assert(std::size(toolnames) == TOOL_COUNT);

// A tool keeps the path of its first use. The environment may name another program for it.
std::string DRVTOOLPATH(DRVTOOL tool) {
    static std::string paths[TOOL_COUNT];
    std::string       &path = paths[tool];
    if( path.empty() ) {
        const std::string name(toolnames[tool]);
        const char       *chosen = std::getenv(TXTUPPERCOPY(name).c_str());
        if( chosen && *chosen ) path = chosen;
        else path = drv.bindir + drv.buildprefix + name + std::string(HOSTEXESUFFIX);
    }
    return path;
}

void DRVVERBOSELABEL(std::string_view label) {
    constexpr size_t ZONE = 14;
    std::printf("%.*s%*s", int(label.size()), label.data(), int(ZONE - label.size() % ZONE), "");
}

// Debian's package without which a target was left out when zqc was built
static std::string_view packagefor(std::string_view target) {
    static constexpr struct { std::string_view target, package; } packages[] = {
        { "win64",             "gcc-mingw-w64-x86-64" },
        { "win32",             "gcc-mingw-w64-i686" },
        { "linux-aarch64",     "gcc-aarch64-linux-gnu" },
        { "linux-arm",         "gcc-arm-linux-gnueabihf" },
        { "linux-powerpc64le", "gcc-powerpc64le-linux-gnu" },
        { "linux-x86",         "gcc-multilib" },
        { "js-asmjs",          "emscripten" },
    };
    if( HOSTSYSTEM != TARGETSYS_LINUX ) return {};  // tools are copied into zqc's folder there
    if( target == "linux-x86" && HOSTCPU != CPU_X86_64 ) return {};  // only a PC's own gcc has this part
    for( const auto &row : packages )
        if( row.target == target ) return row.package;
    return {};
}

// zqc writes code for more targets than it has tools for.
static std::string hintfor(const std::string &tool) {
    const std::string folder = drv.bindir.substr(0, drv.bindir.size() - 1);
    if( !tool.starts_with(drv.bindir) || HOSTEXISTS(folder) ) return {};
    const std::string      target  = CORETARGETNAME();
    const CPUFAMILY        family  = CORECPUFAMILY();
    const std::string_view package = packagefor(target);
    if( package.empty() ) return " (there are none for " + target + "; -r writes the code for them)";
    // On a PC, Debian removes gcc's 32-bit part for these two. The script unpacks them beside it.
    if( HOSTCPU == CPU_X86_64 && (family == FAMILY_ARM || family == FAMILY_AARCH64) )
        return " (scripts/test fetches gcc for " + target + ", and builds zqc again)";
    return " (install the package " + std::string(package) + ", then build zqc again)";
}

// Most tools are links, and the program behind one may not be installed here.
static std::string missingprogram(const std::string &tool) {
    return tool.starts_with(drv.bindir) ? HOSTREALPATH(tool) : tool;
}

static void reportmissing(const std::string &program, const std::string &hint) {
    ERRPOSTLINE(ERR_EXECUTABLE_NOT_FOUND, program, ERRLINE_NONE, ERRFORM_COLON | ERRFORM_QUOTED, hint);
}

int DRVSTARTTOOL(DRVTOOL tool, const TOOLARGS &args, HOSTOUTPUT output) {
    constexpr int     SHELL_NOT_FOUND = 127;  // other tools are scripts, and their shell has named the program
    const std::string path = DRVTOOLPATH(tool);
    const int         code = HOSTRUN(path, args.list, output);
    if( code < 0 ) reportmissing(missingprogram(path), hintfor(path));
    if( code == SHELL_NOT_FOUND ) reportmissing(path, " (what this script runs)");
    return code;
}

bool DRVRUNTOOL(std::string_view message, DRVTOOL tool, const TOOLARGS &args,
                const std::vector<std::string> &temporary, const std::string &whole) {
    const std::string path = DRVTOOLPATH(tool);
    if( drv.verbose ) {
        DRVVERBOSELABEL(std::string(message) + ": ");
        std::printf("%s %s\n", path.c_str(), args.text.c_str());
    }
    for( const std::string &file : temporary ) DRVTEMPFILEADD(file);
    if( !whole.empty() ) DRVTEMPFILEADD(whole);
    const int code = DRVSTARTTOOL(tool, args);
    if( !whole.empty() ) DRVTEMPFILEREMOVE(whole);
    if( code >= HOSTKILLED ) HOSTDELETE(whole);
    DRVKEEPSIDEFILES();
    if( code < 0 ) return false;
    if( code > 0 && drv.verbose )
        std::printf("%.*s failed: '%s' terminated with exit code %d\n", int(message.size()),
                    message.data(), path.c_str(), code);
    return code == 0;
}
