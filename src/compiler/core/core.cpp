// What a source asks of its own compilation: to start again with other settings, and what to link with.

#include "core/core.h"

#include "core/error.h"
#include "core/path.h"

// ---- restarts

void CORERESTARTREQUEST(unsigned kinds) {
    env.restartrequested |= kinds;
}

void CORERESTARTACCEPT(unsigned kinds) {
    // With two kinds asked for and one of them already done, none is accepted, and both requests
    // are still cleared.
    const unsigned asked = kinds & env.restartrequested;
    if( !(asked & env.restartdone) ) env.restartaccepted |= asked;
    env.restartrequested &= ~kinds;
}

void CORERESTARTBEGIN(unsigned kinds) {
    // Has to run before the accepted bits are cleared, or nothing would be recorded as done.
    env.restartdone |= kinds & env.restartaccepted;
    env.restartaccepted &= ~kinds;
}

bool CORERESTARTNOW() {
    constexpr unsigned CMDLINE = RESTART_MODULE | RESTART_BUILD;
    if( (env.restartrequested & CMDLINE) && !(env.restartdone & CMDLINE) ) {
        // Sure to accept at least one kind, since none of the group is done at this point.
        CORERESTARTACCEPT(CMDLINE);
        ERRMUTE();
        return true;
    }
    return env.restartaccepted != 0;
}

void CORERESTARTNEWMODULE() {
    // The two command-line kinds stay marked from module to module.
    env.restartdone &= ~(RESTART_LANG | RESTART_THREADS);
}

bool COREKEEPGOING() {
    // With a maximum of 10, the tenth error ends parsing.
    return ERRTOTAL() < COREOPTIONGET(OPT_MAX_ERRORS) && env.restartaccepted == 0;
}

// ---- libraries

void CORELIBRARYADD(std::string_view name) {
    if( name == "zqgfx?" ) COREOPTIONSET(OPT_GRAPHICS, true);  // the driver knows which variant
    else HASHSTRSETADD(env.libraries, name, LIB_ASKED);
}

void CORELIBPATHADD(std::string_view folder) {
    // The separator goes last, so "lib/" and "lib" become one entry.
    HASHSTRSETADD(env.librarypaths, PATHDROPTRAILSEP(CORENAMEFROMSOURCE(folder)), LIB_ASKED);
}

void CORELIBSETSIMPORT(const STRSETTB &libraries, const STRSETTB &folders) {
    HASHSTRSETCOPY(env.libraries, libraries);
    HASHSTRSETCOPY(env.librarypaths, folders);
}

void CORELIBSETSEXPORT(STRSETTB &libraries, STRSETTB &folders) {
    HASHSTRSETCOPY(libraries, env.libraries);
    HASHSTRSETCOPY(folders, env.librarypaths);
}
