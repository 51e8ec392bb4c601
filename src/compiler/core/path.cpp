// Paths, and what can be told of a file before it is read.

#include "core/path.h"

#include "core/text.h"
#include "host/host.h"

// ---- files

bool PATHISREADABLE(std::string_view path) { return HOSTISREADABLE(std::string(path)); }

// A pipe cannot be rewound.
static void putback(FILE *file, std::string_view bytes) {
    // Pushed back from the last byte to the first, since the one pushed last is read first. The
    // cast keeps 0xff from arriving as -1, which is EOF and would not be pushed back.
    for( size_t i = bytes.size(); i > 0; i-- ) ungetc(uint8_t(bytes[i - 1]), file);
}

SOURCEENCODING TXTREADBOM(FILE *file) {
    static const struct {
        SOURCEENCODING   encoding;
        std::string_view mark;
    } marks[] = {
        { ENCODING_UTF32LE, { "\xff\xfe\0\0", 4 } },  // before UTF-16, whose mark it begins with
        { ENCODING_UTF32BE, { "\0\0\xfe\xff", 4 } },
        { ENCODING_UTF8,    "\xef\xbb\xbf" },
        { ENCODING_UTF16LE, "\xff\xfe" },
        { ENCODING_UTF16BE, "\xfe\xff" },
    };
    char bytes[4] = {};
    // The view is only as long as what was read, so in a short file the zeros of the array cannot
    // pass for part of a mark.
    const std::string_view start(bytes, fread(bytes, 1, sizeof bytes, file));
    if( ferror(file) ) return ENCODING_NONE;

    for( auto &row : marks ) {
        if( !start.starts_with(row.mark) ) continue;
        // For EF BB BF 41 the UTF-8 row matches and only 41 goes back.
        putback(file, start.substr(row.mark.size()));
        return row.encoding;
    }
    putback(file, start);
    return ENCODING_NONE;
}

std::string PATHWORKDIR() { return HOSTWORKDIR(); }

std::string PATHRELATIVETOCWD(std::string_view path) {
    // With the separator at its end, the folder /home/a does not match the path /home/ab/x.
    std::string folder = HOSTWORKDIR() + HOSTSEPARATOR;
    return std::string(path.starts_with(folder) ? path.substr(folder.size()) : path);
}

// ---- paths

// Where the last component begins
static size_t namepos(std::string_view path) {
    // Gives 0 without a separator, and the path's length when it ends with one: the name is empty
    // then.
    size_t i = path.size();
    while( i > 0 && !HOSTISSEPARATOR(path[i - 1]) ) i--;
    return i;
}

size_t PATHEXTPOS(std::string_view path) {
    size_t dot = path.rfind('.');
    // A dot in a folder's name does not count: "a.b/c" has no extension and gives 5. A dot that
    // begins the name does: ".rc" gives 0.
    return dot != std::string_view::npos && dot >= namepos(path) ? dot : path.size();
}

std::string_view PATHSTRIPEXT(std::string_view path) { return path.substr(0, PATHEXTPOS(path)); }
std::string_view PATHSTRIPDIR(std::string_view path) { return path.substr(namepos(path)); }
std::string_view PATHDIRPART(std::string_view path) { return path.substr(0, namepos(path)); }

std::string PATHEXTLOWER(std::string_view path) {
    size_t dot = PATHEXTPOS(path);
    return dot < path.size() ? TXTLOWERCOPY(path.substr(dot + 1)) : std::string();
}

std::string_view PATHDROPTRAILSEP(std::string_view path) {
    // Takes one separator at most, so "/" becomes empty.
    if( !path.empty() && HOSTISSEPARATOR(path.back()) ) path.remove_suffix(1);
    return path;
}

std::string PATHWITHEXT(std::string_view path, std::string_view extension) {
    // The extension brings its own dot: "a/b.x" with ".o" gives "a/b.o".
    return std::string(PATHSTRIPEXT(path)).append(extension);
}

bool PATHISROOTED(std::string_view path) { return HOSTISROOTED(path); }

std::string PATHHOSTFORM(std::string_view path) {
    std::string result(path);
    for( char &c : result ) {
        if( HOSTISSEPARATOR(c) ) c = HOSTSEPARATOR;
    }
    return result;
}

void PATHSETSEPARATORS(std::string &path, char separator) {
    for( char &c : path ) {
        if( c == '/' || c == '\\' ) c = separator;
    }
}

std::string CORENAMEFROMSOURCE(std::string_view name) {
    std::string result(name);
    PATHSETSEPARATORS(result, HOSTSEPARATOR);
    return result;
}
