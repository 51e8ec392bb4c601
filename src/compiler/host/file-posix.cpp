// Paths and files on POSIX systems.

#include "host/host.h"

#include "core/env.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

// Answers questions about paths and files through POSIX calls, and fixes the host's system,
// processor and separator at compile time. Functions keep no state between calls and report
// failure by their result: false, an empty text or list, zero, or a fallback path. Whether a
// symbolic link is followed differs: stat and realpath look through it, lstat sees the link
// itself.
const int HOSTSYSTEM = TARGETSYS_LINUX;
#if defined __aarch64__
const int HOSTCPU = CPU_AARCH64;
#elif defined __arm__
const int HOSTCPU = __ARM_ARCH < 7 ? CPU_ARMV6 : CPU_ARMV7_A;
#else
const int HOSTCPU = CPU_X86_64;
#endif

const char HOSTSEPARATOR = '/';
const std::string_view HOSTEXESUFFIX = "";

bool HOSTISSEPARATOR(char c) { return c == '/'; }
bool HOSTISROOTED(std::string_view path) { return path.starts_with('/'); }
// A relative path is left as it is and gives false; the second argument plays no part here.
bool HOSTMAKEABSOLUTE(std::string &path, std::string_view) { return HOSTISROOTED(path); }

// Asked from the system: removing ".." from the text goes wrong behind a symbolic link.
static bool realpathof(const std::string &path, std::string &real) {
    char *found = realpath(path.c_str(), nullptr);
    if( !found ) return false;
    real = found;
    free(found);
    return true;
}

// Only the folder is resolved, so the file itself need not exist, and a link in last place keeps
// its name. If src links to /work/lib, "src/../a.bas" becomes "/work/a.bas". On failure the path
// is unchanged.
bool HOSTNORMALIZE(std::string &path) {
    size_t separator = path.rfind('/');
    std::string folder = separator == std::string::npos ? "." : path.substr(0, separator + 1);
    // Without a separator, npos + 1 wraps to 0 and the whole path is the name.
    std::string name = path.substr(separator + 1);
    std::string real;
    if( !realpathof(folder, real) ) return false;
    if( real != "/" ) real += '/';
    path = real + name;
    return true;
}

std::string HOSTPATHKEY(std::string_view path) { return std::string(path); }

// Not tried by opening it: a pipe would lose its writer.
bool HOSTISREADABLE(const std::string &path) {
    struct stat info;
    // The folder test is needed because access also grants reading for folders.
    return stat(path.c_str(), &info) == 0 && !S_ISDIR(info.st_mode) && access(path.c_str(), R_OK) == 0;
}

// Holes in a file take no room on the disk, and are no source.
size_t HOSTFILESIZE(FILE *file) {
    constexpr off_t blocksize = 512;  // whatever the disk's own blocks are
    struct stat info;
    if( fstat(fileno(file), &info) != 0 || !S_ISREG(info.st_mode) ) return 0;
    // A file of 1000000 bytes with 8 blocks on the disk counts as 4096.
    return size_t(std::min<off_t>(info.st_size, info.st_blocks * blocksize));
}

// A link whose target is gone still counts, since its name is taken.
bool HOSTEXISTS(const std::string &path) {
    struct stat info;
    return lstat(path.c_str(), &info) == 0;
}

// Inode numbers are unique only within one device, so both go into the id. Hard and symbolic links
// to one file share it.
std::string HOSTFILEID(const std::string &path) {
    struct stat info;
    return stat(path.c_str(), &info) == 0 ? std::to_string(info.st_dev) + ' ' + std::to_string(info.st_ino) : "";
}

std::string HOSTREALPATH(const std::string &path) {
    std::string real;
    if( realpathof(path, real) ) return real;
    // realpath fails when a link's target doesn't exist yet; the link is then read one step, and
    // its text may be relative.
    std::error_code             failed;
    const std::filesystem::path named = std::filesystem::read_symlink(path, failed);
    return failed ? path : named.string();
}

// Root may name /dev/null as an output, which is not the compiler's to delete.
bool HOSTDELETE(const std::string &path) {
    struct stat info;
    const bool  isfile = lstat(path.c_str(), &info) == 0 && (S_ISREG(info.st_mode) || S_ISLNK(info.st_mode));
    return isfile && unlink(path.c_str()) == 0;
}

std::string HOSTNEWFOLDER(const std::string &start) {
    // mkdtemp replaces the six X in place while it creates the folder.
    std::string path = start + "XXXXXX";
    return mkdtemp(path.data()) ? path : "";
}

bool HOSTDELETEFOLDER(const std::string &path) { return rmdir(path.c_str()) == 0; }

std::vector<std::string> HOSTNAMESIN(const std::string &folder) {
    std::vector<std::string> names;
    std::error_code          failed;
    for( const auto &entry : std::filesystem::directory_iterator(folder, failed) )
        names.push_back(entry.path().filename());
    return names;
}

bool HOSTMOVE(const std::string &from, const std::string &to) {
    if( rename(from.c_str(), to.c_str()) == 0 ) return true;
    // rename can't cross file systems; only then is the file copied and its source deleted.
    if( errno != EXDEV ) return false;
    constexpr auto  overwrite = std::filesystem::copy_options::overwrite_existing;
    std::error_code failed;
    return std::filesystem::copy_file(from, to, overwrite, failed) && HOSTDELETE(from);
}

std::string HOSTWORKDIR() {
    std::string folder;
    char *found = getcwd(nullptr, 0);
    if( found ) folder = found;
    free(found);
    // Root becomes empty, so that adding "/name" doesn't double the slash; a failed getcwd gives
    // the same.
    return folder == "/" ? "" : folder;
}

std::string HOSTOWNDIR() {
    std::string program;
    if( !realpathof("/proc/self/exe", program) ) return ".";
    return program.substr(0, program.rfind('/'));
}

void HOSTSETENV(const char *name, const std::string &value) { setenv(name, value.c_str(), true); }
