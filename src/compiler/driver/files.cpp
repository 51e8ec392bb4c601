// The files of a run: its inputs, the names of its outputs, and what is deleted at its end.

#include "driver/files.h"

#include "core/error.h"
#include "core/list.h"
#include "core/path.h"
#include "host/host.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>

// ---- inputs

// Notes an input. A source names its own inputs again on every pass: true when it did before.
static bool repeatedinput(std::string_view file, bool fromsource) {
    const std::string name(file);
    const bool        isnew = drv.inputs.insert(name).second;
    if( isnew ) drv.inputids.insert(HOSTFILEID(name));
    return fromsource && !isnew;
}

void DRVOBJFILEADD(std::string_view file, bool fromsource) {
    if( !repeatedinput(file, fromsource) ) drv.objects.emplace_back(file);
}

void DRVLIBFILEADD(std::string_view file, bool fromsource) {
    if( !repeatedinput(file, fromsource) ) drv.libraryfiles.emplace_back(file);
}

// Names the object of an input: as a waiting -o says, else by `base` and the extension.
static void DRVSETOBJNAME(DRVSRCNODE &node, std::string_view file, std::string_view base, std::string_view extension) {
    node.source       = file;
    node.explicitname = !drv.pendingout.empty();
    if( !node.explicitname ) drv.lastnode = &node;
    node.object = &drv.objects.emplace_back(node.explicitname ? drv.pendingout
                                                              : std::string(base) + std::string(extension));
    drv.pendingout.clear();
}

void DRVADDSOURCE(std::string_view file, bool fromsource) {
    if( !repeatedinput(file, fromsource) ) DRVSETOBJNAME(drv.modules.emplace_back(), file, PATHSTRIPEXT(file), ".o");
}

void DRVADDRESOURCE(std::string_view file, bool fromsource) {
    if( !repeatedinput(file, fromsource) )
        DRVSETOBJNAME(drv.resources.emplace_back(), file, PATHSTRIPEXT(file), ".obj");
}

bool DRVADDICON(std::string_view file, bool fromsource) {
    if( fromsource && drv.icon.source == file ) return true;
    if( !drv.icon.source.empty() ) return false;
    repeatedinput(file, fromsource);
    // With its extension: the module made from hello.xpm must not take the names of hello.bas.
    DRVSETOBJNAME(drv.icon, file, file, ".obj");
    return true;
}

void DRVINCLUDESADD() {
    for( uint32_t i = 0; i < env.included.slotcount; i++ )
        if( const STRHASHITEM *file = env.included.slots[i].item )
            drv.inputids.insert(HOSTFILEID(std::string(file->name)));
}

void DRVCHECKPENDINGOUT() {
    if( drv.pendingout.empty() ) return;
    ERRPOSTLINE(ERR_OUTPUT_OPTION_WITHOUT_INPUT_FILE, "-o " + drv.pendingout, ERRLINE_NONE);
    drv.pendingout.clear();
}

void DRVBADOPTION(std::string_view argument, bool fromsource) {
    ERRPOSTLINE(ERR_INVALID_COMMAND_LINE_OPTION, argument, fromsource ? ERRLINE_CURRENT : ERRLINE_NONE,
                ERRFORM_COMMA | ERRFORM_QUOTED);
    DRVEXIT(EXIT_FAILURE);
}

// ---- outputs

static STRSETTB    temporaryfiles;
static std::string runfolder;  // holds them, without a separator at the end

bool DRVREADLINES(const std::string &file, std::vector<std::string> &lines) {
    std::ifstream input(file, std::ios::binary);
    if( !HOSTISREADABLE(file) || !input ) return false;
    for( std::string line; std::getline(input, line); ) {
        if( line.ends_with('\r') ) line.pop_back();
        lines.push_back(std::move(line));
    }
    return true;
}

std::string DRVREADFILE(const std::string &file) {
    std::ostringstream text;
    text << std::ifstream(file, std::ios::binary).rdbuf();
    return std::move(text).str();
}

bool DRVWRITEFILE(const std::string &file, std::string_view text) {
    std::ofstream output(file, std::ios::binary);
    output << text;
    output.close();
    return !output.fail();
}

static void deletetemporaries() {
    for( const STRSETENTRY &file : temporaryfiles.entries ) HOSTDELETE(file.text);
    if( !runfolder.empty() ) HOSTDELETEFOLDER(runfolder);
}

// The run can end while the backend writes, and an open file cannot be deleted everywhere.
static void closeanddelete() {
    if( env.output ) std::fclose(env.output);
    deletetemporaries();
}

static void deleteatend() {
    POOLBEFOREABORT(closeanddelete);
    HOSTBEFOREINTERRUPT(deletetemporaries);
}

void DRVTEMPFILEADD(const std::string &file) {
    deleteatend();
    HOSTHOLDINTERRUPTS(true);
    HASHSTRSETADD(temporaryfiles, file, 0);
    HOSTHOLDINTERRUPTS(false);
}

void DRVTEMPFILEREMOVE(const std::string &file) {
    HOSTHOLDINTERRUPTS(true);
    HASHSTRSETREMOVE(temporaryfiles, file);
    HOSTHOLDINTERRUPTS(false);
}

void DRVEXIT(int code) {
    closeanddelete();
    std::fflush(nullptr);
    std::_Exit(code);  // the system takes the memory back faster than destructors
}

static std::unordered_set<std::string> claimed;  // keys of outputs

// Two spellings of a path are one output, which may still be to be written and has no id then.
static std::string outputkey(std::string path) {
    if( !HOSTMAKEABSOLUTE(path, PATHWORKDIR()) ) path = PATHWORKDIR() + HOSTSEPARATOR + path;
    HOSTNORMALIZE(path);
    return HOSTPATHKEY(path);
}

void DRVCLAIMOUTPUT(const std::string &name) {
    const std::string id = HOSTFILEID(name);
    const bool        isinput = drv.inputs.count(name) || (!id.empty() && drv.inputids.count(id));
    if( isinput || !claimed.insert(outputkey(name)).second ) {
        ERRPOSTLINE(ERR_FILE_ACCESS_ERROR, name, ERRLINE_NONE);
        DRVEXIT(EXIT_FAILURE);
    }
    DRVTEMPFILEREMOVE(name);  // an intermediate file may have had the name
}

namespace {
// How a target names executables and dynamic libraries
struct OUTNAMEROW {
    std::string_view exesuffix;
    std::string_view dllprefix;
    std::string_view dllsuffix;
};
}

static constexpr OUTNAMEROW outnames[] = {
    { ".exe",  "",    ".dll" },  // TARGETSYS_WIN32
    { ".exe",  "",    ".dll" },  // TARGETSYS_CYGWIN
    { "",      "lib", ".so"  },  // TARGETSYS_LINUX
    { ".exe",  "",    ".dxe" },  // TARGETSYS_DOS
    { ".exe",  "",    ""     },  // TARGETSYS_XBOX
    { "",      "lib", ".so"  },  // TARGETSYS_FREEBSD
    { "",      "lib", ".so"  },  // TARGETSYS_DRAGONFLY
    { "",      "lib", ".so"  },  // TARGETSYS_SOLARIS
    { "",      "lib", ".so"  },  // TARGETSYS_OPENBSD
    { "",      "lib", ".so"  },  // TARGETSYS_DARWIN
    { "",      "lib", ".so"  },  // TARGETSYS_NETBSD
    { ".html", "",    ""     },  // TARGETSYS_JS
};
static_assert(std::size(outnames) == TARGETSYS_COUNT);

static std::string defaultoutname() {
    const OUTNAMEROW &row = outnames[COREOPTIONGET(OPT_TARGET_SYSTEM)];
    auto compose = [](std::string_view prefix, std::string_view suffix) {
        return std::string(PATHDIRPART(drv.mainmodule)).append(prefix).append(PATHSTRIPDIR(drv.mainmodule))
            .append(suffix);
    };
    switch( COREOPTIONGET(OPT_OUTPUT_TYPE) ) {
    case OUTPUT_EXECUTABLE:  return compose("", row.exesuffix);
    case OUTPUT_STATIC_LIB:  return compose("lib", ".a");
    case OUTPUT_DYNAMIC_LIB: return compose(row.dllprefix, row.dllsuffix);
    default:                 return {};
    }
}

void DRVSETOUTNAME() {
    if( drv.outname.empty() ) drv.outname = defaultoutname();
}

static bool holdsprogram(const std::string &name) {
    std::ifstream   file(name, std::ios::binary);
    std::error_code error;
    if( !file ) {  // it may not be read, but run
        const auto mayrun = std::filesystem::status(name, error).permissions() & std::filesystem::perms::owner_exec;
        return mayrun != std::filesystem::perms::none;
    }
    constexpr std::string_view ELF = "\x7f" "ELF", WINDOWS = "MZ\x90";
    std::string start(ELF.size(), ' ');
    file.read(start.data(), std::streamsize(start.size()));
    return start == ELF || start.starts_with(WINDOWS);
}

static bool holdspage(const std::string &name) {
    constexpr std::string_view RUNTIMENAME = "zq_pageBegin";  // the runtime library's
    return DRVREADFILE(name).find(RUNTIMENAME) != std::string::npos;
}

// "notes" beside notes.bas may hold notes, and game.html a page of one's own. For other systems, the ending tells.
static bool holdssomethingelse(const std::string &name) {
    std::error_code error;
    if( !std::filesystem::is_regular_file(name, error) || std::filesystem::file_size(name, error) == 0 ) return false;
    if( CORETARGETELF() ) return !holdsprogram(name);
    return COREOPTIONGET(OPT_TARGET_SYSTEM) == TARGETSYS_JS && PATHEXTLOWER(name) == "html" && !holdspage(name);
}

// Who knows other compilers writes -o for the program. An object is meant if its name is one, if it is kept, and
// beside -x.
static void warnofobjectnames() {
    if( !drv.outname.empty() || drv.keepobjects || drv.keepasm || drv.keepintermediate ) return;
    const int errors = ERRTOTAL();
    for( const DRVSRCNODE &node : drv.modules ) {
        const std::string extension = PATHEXTLOWER(*node.object);
        if( node.explicitname && extension != "o" && extension != "obj" )
            ERRWARNLINE(WARN_OBJECT_NAMED_NOT_PROGRAM, "write -x " + *node.object, ERRLINE_NONE, ERRFORM_COLON);
    }
    if( ERRTOTAL() > errors ) DRVEXIT(EXIT_FAILURE);  // -w error
}

void DRVCLAIMPROGRAM() {
    warnofobjectnames();
    const bool isnamed = !drv.outname.empty();
    DRVSETOUTNAME();
    std::error_code error;
    const bool      isfolder = std::filesystem::is_directory(drv.outname, error);
    const bool      replaces = isnamed || COREOPTIONGET(OPT_OUTPUT_TYPE) == OUTPUT_STATIC_LIB;
    if( isfolder || (!replaces && holdssomethingelse(drv.outname)) ) {
        const ERRNOTE note([] { return std::string("something else has this name: -x gives the program another"); });
        ERRPOSTLINE(ERR_FILE_ACCESS_ERROR, drv.outname, ERRLINE_NONE);
        DRVEXIT(EXIT_FAILURE);
    }
    DRVCLAIMOUTPUT(drv.outname);
}

// ---- the run's own folder

// Of what the run is for: a program or library, or what is made of the first module
static std::string outputfolder() {
    const bool links = COREOPTIONGET(OPT_OUTPUT_TYPE) != OUTPUT_OBJECT && !drv.stopaftermodules;
    if( !links && !drv.modules.empty() ) return std::string(PATHDIRPART(*drv.modules.front().object));
    return std::string(PATHDIRPART(drv.outname.empty() ? defaultoutname() : drv.outname));
}

// Made when the first file needs it. A program that goes to a device has no folder: the working one does.
static const std::string &makerunfolder() {
    constexpr std::string_view START = "zqc-";
    if( !runfolder.empty() ) return runfolder;
    deleteatend();
    HOSTHOLDINTERRUPTS(true);
    for( const std::string &place : { outputfolder(), std::string() } )
        if( runfolder.empty() ) runfolder = HOSTNEWFOLDER(place + std::string(START));
    HOSTHOLDINTERRUPTS(false);
    return runfolder;
}

std::string DRVOUTPUTNAME(std::string_view name, bool temporary, std::string_view previous) {
    if( !temporary ) {
        if( name != previous ) DRVCLAIMOUTPUT(std::string(name));
        return std::string(name);
    }
    if( makerunfolder().empty() ) {
        ERRPOSTLINE(ERR_FILE_ACCESS_ERROR, name, ERRLINE_NONE);
        DRVEXIT(EXIT_FAILURE);
    }
    const std::string path   = (runfolder + HOSTSEPARATOR).append(PATHSTRIPDIR(name));
    const size_t      dot    = PATHEXTPOS(path);
    std::string       chosen = path;
    for( unsigned n = 1; chosen != previous && HOSTEXISTS(chosen); n++ )
        chosen = path.substr(0, dot) + '.' + std::to_string(n) + path.substr(dot);
    return chosen;
}

void DRVKEEPSIDEFILES() {
    if( runfolder.empty() ) return;
    for( const std::string &name : HOSTNAMESIN(runfolder) ) {
        const std::string file = runfolder + HOSTSEPARATOR + name;
        if( temporaryfiles.index.count(file) ) continue;
        const std::string place = std::string(PATHDIRPART(runfolder)) + name;
        DRVCLAIMOUTPUT(place);
        HOSTMOVE(file, place);
    }
}
