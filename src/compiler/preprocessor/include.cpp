// Source files: finding what #include names, and parsing it in place.
//
// Two spellings of a path that lead to one file share one key. The tables of files that were read, or
// are to be read once only, hold these keys.

#include "preprocessor/include.h"

#include "core/core.h"
#include "core/error.h"
#include "core/path.h"
#include "core/text.h"
#include "host/host.h"
#include "lexer/lex.h"
#include "parser/parser.h"

#include <cstdio>
#include <utility>

// ---- paths

// The one shared copy of the path's key, which the table then holds too
static std::string_view internpath(std::string_view path, STRHASHTB *table = nullptr) {
    const std::string key  = HOSTPATHKEY(path);
    const uint32_t    code = HASHKEYCODE(key);
    void             *text = HASHFINDCODED(env.filenames, key, code);
    if( !text ) {
        const std::string_view kept = TXTKEEP(key);
        text = const_cast<char *>(kept.data());
        HASHINSERTCODED(env.filenames, kept, text, code);
    }
    const std::string_view shared(static_cast<const char *>(text), key.size());
    if( table && !HASHFINDCODED(*table, shared, code) ) HASHINSERTCODED(*table, shared, text, code);
    return shared;
}

static bool holdspath(const STRHASHTB &table, std::string_view path) {
    return HASHFIND(table, HOSTPATHKEY(path)) != nullptr;
}

void CORESETSOURCEPATH(std::string_view path) {
    env.file.path = PATHHOSTFORM(path);
    env.file.key = internpath(env.file.path);
}

void CORESETSOURCENAME(std::string_view name) {
    CORESETSOURCEPATH(CORENAMEFROMSOURCE(name));
}

void COREMARKONCE() {
    if( !env.file.path.empty() ) internpath(env.file.path, &env.includeonce);
}

std::string CORESOURCEDIR() {
    std::string path = env.file.path;
    if( !PATHISROOTED(path) ) path = PATHWORKDIR() + HOSTSEPARATOR + path;
    return std::string(PATHDROPTRAILSEP(PATHDIRPART(path)));
}

// ---- include tree

void COREINCLUDETREELINE(int level, std::string_view text) {
    for( int i = 0; i < level; i++ ) std::fputs(" |  ", stdout);
    std::printf("%.*s\n", int(text.size()), text.data());
}

static void showinclude(int level, const std::string &text) {
    if( COREOPTIONGET(OPT_SHOW_INCLUDES) ) COREINCLUDETREELINE(level, text);
}

// ---- include

// Beside the including file, as it is named, in the folders of -i, in the compiler's own
static std::string findsource(const std::string &name) {
    if( !PATHISROOTED(name) ) {
        std::string path = std::string(PATHDIRPART(env.file.path)) + name;
        if( HOSTISREADABLE(path) ) return path;
    }
    if( HOSTISREADABLE(name) ) return name;
    for( const std::string &folder : env.incdirs ) {
        std::string path = folder + HOSTSEPARATOR + name;
        if( HOSTISREADABLE(path) ) return path;
    }
    return {};
}

static bool completepath(std::string &path) {
    if( !HOSTMAKEABSOLUTE(path, CORESOURCEDIR()) ) path = PATHWORKDIR() + HOSTSEPARATOR + path;
    if( !HOSTNORMALIZE(path) ) return false;
    path = PATHHOSTFORM(path);
    return true;
}

// Nothing more is reported: without the file, most of what follows would be wrong as well.
static void reportmissing(std::string_view name) {
    ERRPOSTLINE(ERR_FILE_NOT_FOUND, name, ERRLINE_CURRENT, ERRFORM_COMMA | ERRFORM_QUOTED);
    ERRMUTE();
}

static void parsesource() {
    LEXSTACKPUSH();
    LEXSTARTCONTEXT(true, LEXCONTEXT_FILE);
    CFILELINES();
    LEXSTACKPOP();
}

void COREINCLUDESOURCE(std::string_view written, bool once) {
    if( !COREKEEPGOING() ) return;
    if( env.includedepth >= MAX_INCLUDE_DEPTH ) {
        ERRPOSTTOKEN(ERR_RECURSION_LEVEL_TOO_DEEP);
        ERRGIVEUP();  // files that include themselves more than once would never end
        return;
    }
    std::string path = findsource(CORENAMEFROMSOURCE(written));
    if( path.empty() ) {
        showinclude(env.includedepth + 1, std::string(written) + " (not found in include dirs)");
        return reportmissing(written);
    }
    if( !completepath(path) ) return reportmissing(path);
    if( (once && holdspath(env.included, path)) || holdspath(env.includeonce, path) )
        return showinclude(env.includedepth + 1, "(" + PATHRELATIVETOCWD(path) + ")");

    FILE *source = std::fopen(path.c_str(), "rb");
    if( !source ) return reportmissing(written);

    const std::string_view key = internpath(path, &env.included);
    SOURCEFILE outer = std::exchange(env.file, { source, std::move(path), key, TXTREADBOM(source) });
    env.includedepth++;
    showinclude(env.includedepth, PATHRELATIVETOCWD(env.file.path));

    parsesource();
    std::fclose(source);
    --env.includedepth;
    env.file = std::move(outer);
}
