// One pass over a module: every part of the compiler is started, the source is parsed while the
// backend writes, and everything is shut down again.

#include "core.h"

#include "ast.h"
#include "core-error.h"
#include "core-path.h"
#include "core-text.h"
#include "drv-files.h"
#include "drv-objinfo.h"
#include "ir.h"
#include "lex.h"
#include "parser.h"
#include "pp-macro.h"
#include "rtl.h"
#include "symb-label.h"
#include "symb.h"

#include <algorithm>
#include <cstdio>

// ---- restarts

void CORERESTARTREQUEST(unsigned kinds) {
    // Requests only gather here. Of the restart words COREKEEPGOING reads restartaccepted alone,
    // so parsing runs on until CORERESTARTACCEPT takes them.
    env.restartrequested |= kinds;
}

void CORERESTARTACCEPT(unsigned kinds) {
    // A group is taken or refused as a whole: if two kinds are asked for and one is already in
    // restartdone, neither is accepted. The request is dropped either way, so it does not come up
    // again by itself.
    const unsigned asked = kinds & env.restartrequested;
    if( !(asked & env.restartdone) ) env.restartaccepted |= asked;
    env.restartrequested &= ~kinds;
}

void CORERESTARTBEGIN(unsigned kinds) {
    // The record comes before the clearing. The other way round nothing would be left to note in
    // restartdone, and the same restart could be accepted in pass after pass.
    env.restartdone |= kinds & env.restartaccepted;
    env.restartaccepted &= ~kinds;
}

bool CORERESTARTNOW() {
    constexpr unsigned CMDLINE = RESTART_MODULE | RESTART_BUILD;
    // Both kinds count as one here: once either is done, a further request stays unaccepted and
    // the answer depends on what was accepted elsewhere.
    if( (env.restartrequested & CMDLINE) && !(env.restartdone & CMDLINE) ) {
        CORERESTARTACCEPT(CMDLINE);
        ERRMUTE();
        return true;
    }
    return env.restartaccepted != 0;
}

void CORERESTARTNEWMODULE() {
    // RESTART_MODULE and RESTART_BUILD stay marked, so the next module cannot get them accepted
    // again.
    env.restartdone &= ~(RESTART_LANG | RESTART_THREADS);
}

bool COREKEEPGOING() {
    return ERRTOTAL() < COREOPTIONGET(OPT_MAX_ERRORS) && env.restartaccepted == 0;
}

// ---- libraries

void CORELIBRARYADD(std::string_view name) {
    if( name == "zqgfx?" ) COREOPTIONSET(OPT_GRAPHICS, true);  // the driver knows which variant
    else HASHSTRSETADD(env.libraries, name, LIB_ASKED);
}

void CORELIBPATHADD(std::string_view folder) {
    HASHSTRSETADD(env.librarypaths, PATHDROPTRAILSEP(CORENAMEFROMSOURCE(folder)), LIB_ASKED);
}

void CORELIBSETSIMPORT(const STRSETTB &libraries, const STRSETTB &folders) {
    // Has to follow CORESTARTUP, which empties both sets.
    HASHSTRSETCOPY(env.libraries, libraries);
    HASHSTRSETCOPY(env.librarypaths, folders);
}

void CORELIBSETSEXPORT(STRSETTB &libraries, STRSETTB &folders) {
    // Has to come before CORESHUTDOWN, which empties both sets.
    HASHSTRSETCOPY(libraries, env.libraries);
    HASHSTRSETCOPY(folders, env.librarypaths);
}

// ---- pass

static LITERALTYPES literaltypes() {
    if( COREOPTIONGET(OPT_LANG) == LANGID_QB )
        return { DT_SHORT, DT_SHORT, DT_USHORT, DT_LONG, DT_ULONG, DT_LONGINT, DT_ULONGINT, DT_SINGLE };
    if( CORETARGET64BIT() )
        return { DT_INTEGER, DT_INTEGER, DT_UINTEGER, DT_INTEGER, DT_UINTEGER, DT_INTEGER, DT_UINTEGER, DT_DOUBLE };
    return { DT_INTEGER, DT_INTEGER, DT_UINTEGER, DT_INTEGER, DT_UINTEGER, DT_LONGINT, DT_ULONGINT, DT_DOUBLE };
}

static bool targetunderscore() {
    switch( COREOPTIONGET(OPT_TARGET_SYSTEM) ) {
    case TARGETSYS_DOS:
    case TARGETSYS_XBOX:
    case TARGETSYS_DARWIN: return true;
    // Depends on the processor too: true for a 32-bit Windows target, false for a 64-bit one.
    case TARGETSYS_WIN32:
    case TARGETSYS_CYGWIN: return !CORETARGET64BIT();
    default:               return false;
    }
}

static void resetmodule(std::string_view entry, int number) {
    HASHSTRSETCLEAR(env.libraries);
    HASHSTRSETCLEAR(env.librarypaths);
    // restartdone is kept: it stops a pass that a restart began from accepting the same kind once
    // more.
    env.restartrequested = env.restartaccepted = 0;
    env.includedepth     = 0;
    env.mainproc         = nullptr;
    env.stmtcount        = 0;
    env.scope            = 0;
    env.curproc          = nullptr;
    env.curblock         = nullptr;
    env.innermost        = TK_NONE;
    env.startupcall      = nullptr;
    env.entry            = entry;
    env.modulenumber     = number;

    // What follows from the dialect is derived again for each pass, because a restart may have
    // changed it in between.
    const int64_t lang = COREOPTIONGET(OPT_LANG);
    env.explicitvars   = lang == LANGID_ZQ;
    env.literals       = literaltypes();
    env.passing        = PASSING_BYREF;
    env.publicprocs    = true;
    env.escapes        = false;
    env.dynamicarrays  = false;
    env.arraybase      = 0;
    env.gosub          = lang == LANGID_QB;
    env.objinfobegun   = false;
    env.underscore     = targetunderscore();
    env.pointersize    = 0;  // the data types set it
}

void CORESTARTUP(bool ismain, std::string_view entry, int number) {
    constexpr size_t BLOCKS = 128;

    // Comes before the data types start, as it zeroes env.pointersize, which they fill in.
    resetmodule(entry, number);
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
    HASHSTRSETCLEAR(env.libraries);
    HASHSTRSETCLEAR(env.librarypaths);
}

// -d NAME or NAME=VALUE
static void definemacros() {
    for( const std::string &define : env.defines ) {
        // Without "=" find gives npos, and min turns that into the length. "NAME" gives equal 4
        // and an empty value, which becomes "1"; so does "NAME=". "A=B=C" splits at the first sign
        // into A and "B=C".
        const size_t     equal = std::min(define.find('='), define.size());
        std::string_view value = std::string_view(define).substr(std::min(equal + 1, define.size()));
        if( value.empty() ) value = "1";
        PPNEWTEXTDEFINE(TXTKEEP(std::string_view(define).substr(0, equal)), TXTKEEP(value));
    }
}

static void includefirst() {
    for( size_t i = 0; i < env.preincludes.size() && COREKEEPGOING(); i++ )
        COREINCLUDESOURCE(std::string(env.preincludes[i]), true);
}

static void fileerror(std::string_view file) {
    ERRPOSTLINE(ERR_FILE_ACCESS_ERROR, file, ERRLINE_NONE);
}

static void closepreprocessed(const COREMODULE &module) {
    if( !env.preprocessed ) return;
    // ferror needs the stream open, so it is asked first. fclose is checked as well, because
    // buffered text may fail to reach the disk only then.
    const bool iswritten = !std::ferror(env.preprocessed);
    const bool isclosed  = std::fclose(env.preprocessed) == 0;
    env.preprocessed = nullptr;
    if( !iswritten || !isclosed ) fileerror(module.preprocessed);
}

static void parsemodule() {
    // The macros are defined before the pre-included files and the source are read, so both see
    // them. COREMAINEND also runs when parsing was stopped early, to end what COREMAINBEGIN began.
    COREMAINBEGIN();
    definemacros();
    includefirst();
    if( COREKEEPGOING() ) CFILELINES();
    COREMAINEND();
    if( COREOPTIONGET(OPT_OUTPUT_TYPE) == OUTPUT_OBJECT && !CORETARGETNONWIN32() && COREOPTIONGET(OPT_OBJINFO) ) COREOBJINFOWRITE();
}

static void compileopened(const COREMODULE &module) {
    if( !ir.EMITBEGIN() ) return fileerror(module.output);
    DRVTEMPFILEADD(module.output);  // it is kept when it is whole

    if( !module.preprocessed.empty() ) {
        env.preprocessed = std::fopen(module.preprocessed.c_str(), "wb");
        if( !env.preprocessed ) return fileerror(module.preprocessed);
    }
    parsemodule();
    ir.EMITEND();
}

void CORECOMPILEMODULE(const COREMODULE &module) {
    env.sourceismain = env.mainmodule = module.ismain;
    env.outputpath   = module.output;
    env.preprocessed = nullptr;
    CORESETSOURCEPATH(module.source);

    // Tells a source that cannot be read at all from one whose opening fails afterwards; each gets
    // its own error.
    if( !PATHISREADABLE(module.source) ) {
        ERRPOSTLINE(ERR_FILE_NOT_FOUND, module.source, ERRLINE_NONE);
        return;
    }
    env.source = std::fopen(module.source.c_str(), "rb");
    if( !env.source ) return fileerror(module.source);
    if( COREOPTIONGET(OPT_SHOW_INCLUDES) ) COREINCLUDETREELINE(0, PATHRELATIVETOCWD(module.source));
    // A byte order mark stands at the very start, so this must be the first read from the file.
    env.encoding = TXTREADBOM(env.source);

    compileopened(module);
    // Runs however compileopened returned, and does nothing when no preprocessed file was opened.
    closepreprocessed(module);
    std::fclose(env.source);
    env.source = nullptr;
    // After an early stop, labels further down were not seen yet and would be reported wrongly.
    if( COREKEEPGOING() ) SYMBREPORTUNDEFLABELS(symb.globalns.ns.symtb);
}
