// One pass over a module: every part of the compiler is started, the source is parsed while the
// backend writes, and everything is shut down again.

#include "driver/pass.h"

#include "ast/ast.h"
#include "ast/implicit/module-level.h"
#include "backend/ir.h"
#include "core/core.h"
#include "core/error.h"
#include "core/path.h"
#include "core/text.h"
#include "driver/files.h"
#include "driver/objinfo.h"
#include "driver/options.h"
#include "lexer/lex.h"
#include "parser/parser.h"
#include "preprocessor/include.h"
#include "preprocessor/macro.h"
#include "preprocessor/pp.h"
#include "runtime-calls/rtl.h"
#include "symbols/label.h"

#include <algorithm>
#include <cstdio>

// ---- start and end

void CORESTARTUP(bool ismain, std::string_view entry, int number) {
    constexpr size_t BLOCKS = 128;

    // The reset comes ahead of the table set-ups below, which work on members of env and need it
    // in its fresh state.
    COREENVRESET(entry, number);
    HPARSERRESET();
    SYMBINIT(ismain);
    ERRSTARTUP();
    ASTSTARTUP();
    IRSELECTBACKEND();
    HASHSETUP(env.filenames);
    HASHSETUP(env.included);
    HASHSETUP(env.includeonce);
    LISTSTACKSETUP(parser.blocks, BLOCKS);
    LEXSTARTCONTEXT(false, LEXCONTEXT_FILE);
    HPARSERSETUP();
    RTLDECLAREALL();
    PPAPPLYOPTIONS = [](std::string_view options) { DRVARGSFROMTEXT(options, true); };
    // Set last here and cleared first in CORESHUTDOWN, so the flag is true only while all the
    // parts are up.
    env.initialised = true;
}

// Also after a pass that ended anywhere, with procedures and blocks open.
void CORESHUTDOWN() {
    env.initialised = false;
    RTLRELEASEALL();
    HPARSERSHUTDOWN();
    LEXSHUTDOWN();
    LISTSTACKTEARDOWN(parser.blocks);
    HASHTEARDOWN(env.filenames);
    HASHTEARDOWN(env.includeonce);
    HASHTEARDOWN(env.included);
    IRRELEASEBACKEND();
    ASTSHUTDOWN();
    ERRSHUTDOWN();
    SYMBEND();
    // CORESTARTUP does not set these two sets up, but they are emptied here, so the caller has to
    // take the libraries and their paths before this call.
    HASHSTRSETCLEAR(env.libraries);
    HASHSTRSETCLEAR(env.librarypaths);
}

// ---- one module

// -d NAME or NAME=VALUE
static void definemacros() {
    for( const std::string &define : env.defines ) {
        // Without a '=', find gives npos and the minimum turns it into the length, so the whole
        // text is the name. "DEBUG" gives equal 5, and the start of the value is held at 5 too,
        // because substr throws beyond the end; the empty value then becomes "1". "N=4" splits
        // into N and 4, and "N=" also defines N as 1.
        const size_t     equal = std::min(define.find('='), define.size());
        std::string_view value = std::string_view(define).substr(std::min(equal + 1, define.size()));
        if( value.empty() ) value = "1";
        PPNEWTEXTDEFINE(TXTKEEP(std::string_view(define).substr(0, equal)), TXTKEEP(value));
    }
}

// Size and element are read anew each round and the name is passed as a copy, so the loop still
// holds if the list grows during an include.
static void includefirst() {
    for( size_t i = 0; i < env.preincludes.size() && COREKEEPGOING(); i++ )
        COREINCLUDESOURCE(std::string(env.preincludes[i]), true);
}

static void fileerror(std::string_view file) {
    ERRPOSTLINE(ERR_FILE_ACCESS_ERROR, file, ERRLINE_NONE);
}

// The error flag has to be read before fclose, after which the stream is gone. Closing flushes
// what is still buffered, so a full disk may show only there; hence both results count, and the
// file is closed even after a failed write.
static void closepreprocessed(const COREMODULE &module) {
    if( !env.preprocessed ) return;
    const bool iswritten = !std::ferror(env.preprocessed);
    const bool isclosed  = std::fclose(env.preprocessed) == 0;
    env.preprocessed = nullptr;
    if( !iswritten || !isclosed ) fileerror(module.preprocessed);
}

// The macros come first so that the pre-included files and the source see them. COREMAINEND runs
// even if an error stopped the work before the source.
static void parsemodule() {
    COREMAINBEGIN();
    definemacros();
    includefirst();
    if( COREKEEPGOING() ) CFILELINES();
    COREMAINEND();
    const bool hasobjinfo = (env.targetbits & TARGET_WINDOWSCRT) && COREOPTIONGET(OPT_OBJINFO);
    if( COREOPTIONGET(OPT_OUTPUT_TYPE) == OUTPUT_OBJECT && hasobjinfo ) COREOBJINFOWRITE();
}

static void compileopened(const COREMODULE &module) {
    if( !IROPENMODULE() ) return fileerror(module.output);
    DRVTEMPFILEADD(module.output);  // it is kept when it is whole

    if( !module.preprocessed.empty() ) {
        env.preprocessed = std::fopen(module.preprocessed.c_str(), "wb");
        if( !env.preprocessed ) return fileerror(module.preprocessed);
    }
    parsemodule();
    IRCLOSEMODULE();
}

void CORECOMPILEMODULE(const COREMODULE &module) {
    env.mainmodule   = module.ismain;
    env.outputpath   = module.output;
    env.outputkept   = module.outputkept;
    // Null means there is no such output. compileopened can return before opening it, and
    // closepreprocessed relies on this value then.
    env.preprocessed = nullptr;
    CORESETSOURCEPATH(module.source);

    if( !PATHISREADABLE(module.source) ) {
        ERRPOSTLINE(ERR_FILE_NOT_FOUND, module.source, ERRLINE_NONE);
        return;
    }
    env.file.stream = std::fopen(module.source.c_str(), "rb");
    if( !env.file.stream ) return fileerror(module.source);
    if( COREOPTIONGET(OPT_SHOW_INCLUDES) ) COREINCLUDETREELINE(0, PATHRELATIVETOCWD(module.source));
    // A byte order mark stands at the very start, so it is read before the parser takes anything
    // from the stream.
    env.file.encoding = TXTREADBOM(env.file.stream);

    compileopened(module);
    closepreprocessed(module);
    std::fclose(env.file.stream);
    env.file.stream = nullptr;
    // Labels can be judged only when the whole source has been read; after an early stop, one
    // defined further down would be reported wrongly.
    if( COREKEEPGOING() ) SYMBREPORTUNDEFLABELS(symb.globalns.ns.symtb);
}
