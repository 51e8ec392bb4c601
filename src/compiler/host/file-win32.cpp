// Paths and files on Windows. Both "/" and "\" separate folders; what is built here uses "\".

#include "host/host.h"

#include "core/env.h"

#include <cstdio>
#include <cstdlib>
#include <io.h>
#include <windows.h>

// Implements the host's path and file functions with the Win32 API in its 8-bit form and a few C
// library calls. The path functions down to HOSTPATHKEY work on the text alone and never ask the
// disk, so a path need not exist. They build on each other: HOSTMAKEABSOLUTE supplies a missing
// drive, HOSTNORMALIZE needs such an absolute path, and HOSTPATHKEY makes the normal path
// comparable. Where a query of the disk fails, the result is false, 0 or empty.
const int HOSTSYSTEM = TARGETSYS_WIN32;
const int HOSTCPU = CPU_X86_64;

const char HOSTSEPARATOR = '\\';
const std::string_view HOSTEXESUFFIX = ".exe";

bool HOSTISSEPARATOR(char c) { return c == '/' || c == '\\'; }

static bool hasdrive(std::string_view path) { return path.size() > 1 && path[1] == ':'; }

bool HOSTISROOTED(std::string_view path) { return hasdrive(path) || path.starts_with("\\\\"); }

// Of what stands before the first folder: "C:\" or "\\"
static size_t rootlength(std::string_view path) {
    if( path.empty() ) return 0;
    if( path.size() > 1 && HOSTISSEPARATOR(path[0]) && HOSTISSEPARATOR(path[1]) ) return 2;
    // A drive counts as three characters even when the path is just "C:", so the result can exceed
    // the path's length and the caller has to cap it.
    return hasdrive(path) ? 3 : 1;
}

bool HOSTMAKEABSOLUTE(std::string &path, std::string_view folder) {
    if( path.empty() ) return false;
    if( hasdrive(path) ) return !HOSTISSEPARATOR(path[0]);
    if( !HOSTISSEPARATOR(path[0]) ) return false;
    bool share = path.size() > 1 && HOSTISSEPARATOR(path[1]);
    // With the folder "D:\work", "\src\a.bas" becomes "D:\src\a.bas". A share such as "\\server\x"
    // names its own root and must not get a drive in front.
    if( !share && hasdrive(folder) ) path.insert(0, folder.substr(0, 2));
    return true;
}

// The last component is the file's own name and stays, even when it is "..".
bool HOSTNORMALIZE(std::string &path) {
    size_t root = rootlength(path);
    if( root > path.size() ) root = path.size();
    std::string normal = path.substr(0, root);
    // The last entry is the length that `normal` falls back to. For "C:\a\.\b\..\c.bas" the
    // entries grow from 3 to 3, 5, 7; ".." removes the 7 and cuts `normal` to "C:\a\", and the
    // name makes it "C:\a\c.bas".
    std::vector<size_t> folders = { root };  // where each one that was kept begins
    size_t begin = root;
    for( size_t i = root; i < path.size(); i++ ) {
        if( !HOSTISSEPARATOR(path[i]) ) continue;
        std::string_view name = std::string_view(path).substr(begin, i - begin);
        begin = i + 1;
        if( name.empty() || name == "." ) continue;
        if( name == ".." ) {
            // The root's entry stays, so ".." at the top leads nowhere: "C:\..\x" becomes "C:\x".
            if( folders.size() > 1 ) folders.pop_back();
            normal.resize(folders.back());
            continue;
        }
        normal += name;
        normal += HOSTSEPARATOR;
        folders.push_back(normal.size());
    }
    normal.append(path, begin, std::string::npos);
    path = normal;
    return true;
}

std::string HOSTPATHKEY(std::string_view path) {
    std::string key(path);
    for( char &c : key ) {
        if( c >= 'a' && c <= 'z' ) c -= 'a' - 'A';
    }
    return key;
}

bool HOSTISREADABLE(const std::string &path) {
    DWORD attributes = GetFileAttributesA(path.c_str());
    if( attributes == INVALID_FILE_ATTRIBUTES || (attributes & FILE_ATTRIBUTE_DIRECTORY) ) return false;
    // The attributes of a file can be known although it may not be read, so only opening it
    // decides.
    FILE *file = fopen(path.c_str(), "rb");
    if( file ) fclose(file);
    return file != nullptr;
}

size_t HOSTFILESIZE(FILE *file) {
    const long long bytes = _filelengthi64(_fileno(file));
    // _filelengthi64 gives -1 on failure, which must not turn into a huge size_t.
    return bytes > 0 ? size_t(bytes) : 0;
}

bool HOSTEXISTS(const std::string &path) { return GetFileAttributesA(path.c_str()) != INVALID_FILE_ATTRIBUTES; }

std::string HOSTFILEID(const std::string &path) {
    const DWORD share = FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE;
    // Access 0 asks for information only, so this works while others have the file open. Without
    // FILE_FLAG_BACKUP_SEMANTICS a folder could not be opened.
    HANDLE file = CreateFileA(path.c_str(), 0, share, nullptr, OPEN_EXISTING, FILE_FLAG_BACKUP_SEMANTICS, nullptr);
    if( file == INVALID_HANDLE_VALUE ) return "";
    BY_HANDLE_FILE_INFORMATION info;
    const bool known = GetFileInformationByHandle(file, &info);
    CloseHandle(file);
    if( !known ) return "";
    // The blanks keep the numbers apart: 1 and 23 must differ from 12 and 3.
    return std::to_string(info.dwVolumeSerialNumber) + ' ' + std::to_string(info.nFileIndexHigh) + ' '
           + std::to_string(info.nFileIndexLow);
}

std::string HOSTREALPATH(const std::string &path) { return path; }

bool HOSTDELETE(const std::string &path) { return DeleteFileA(path.c_str()); }

// No other running process has this one's number, but one that was killed may have left its folder.
std::string HOSTNEWFOLDER(const std::string &start) {
    const std::string own  = start + std::to_string(GetCurrentProcessId());
    std::string       path = own;
    for( unsigned n = 1; !CreateDirectoryA(path.c_str(), nullptr); n++ ) {
        // Only a name that is taken leads to the next try, "-1", "-2" and so on; with any other
        // error the loop would never end.
        if( GetLastError() != ERROR_ALREADY_EXISTS ) return "";
        path = own + '-' + std::to_string(n);
    }
    return path;
}

bool HOSTDELETEFOLDER(const std::string &path) { return RemoveDirectoryA(path.c_str()); }

std::vector<std::string> HOSTNAMESIN(const std::string &folder) {
    std::vector<std::string> names;
    WIN32_FIND_DATAA         found;
    const HANDLE             search = FindFirstFileA((folder + "\\*").c_str(), &found);
    if( search == INVALID_HANDLE_VALUE ) return names;
    do {
        const std::string_view name = found.cFileName;
        if( name != "." && name != ".." ) names.emplace_back(name);
    } while( FindNextFileA(search, &found) );
    FindClose(search);
    return names;
}

bool HOSTMOVE(const std::string &from, const std::string &to) {
    return MoveFileExA(from.c_str(), to.c_str(), MOVEFILE_REPLACE_EXISTING | MOVEFILE_COPY_ALLOWED);
}

static std::string withoutseparator(std::string folder) {
    // "C:\" becomes "C:", so that a separator and a name can be appended in all cases.
    if( !folder.empty() && HOSTISSEPARATOR(folder.back()) ) folder.pop_back();
    return folder;
}

std::string HOSTWORKDIR() {
    // Asked with size 0, the call gives the room needed including the final zero; the second call
    // gives the length without it.
    std::string folder(GetCurrentDirectoryA(0, nullptr), '\0');
    folder.resize(GetCurrentDirectoryA(DWORD(folder.size()), folder.data()));
    return withoutseparator(folder);
}

std::string HOSTOWNDIR() {
    std::string program(MAX_PATH, '\0');
    DWORD length;
    // A result equal to the buffer's size means that the name was cut off, so the buffer doubles
    // until it fits.
    while( (length = GetModuleFileNameA(nullptr, program.data(), DWORD(program.size()))) == program.size() )
        program.resize(program.size() * 2);
    program.resize(length);
    size_t separator = program.find_last_of("/\\");
    return separator == std::string::npos ? "." : program.substr(0, separator);
}

void HOSTSETENV(const char *name, const std::string &value) { _putenv_s(name, value.c_str()); }
