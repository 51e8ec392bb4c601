// One module's way through the compiler: start-up, its source files, shut-down, and the restarts that
// a source can ask for.
//
// Every pass over a module begins with a fresh compiler. What the module wants linked is handed on
// before the shut-down; nothing else of it stays.
#pragma once

#include "core-env.h"

#include <string>
#include <string_view>

// ---- a pass over a module

struct COREMODULE {
    std::string source;
    std::string output;            // the backend's
    std::string preprocessed;      // -pp, or empty
    bool        ismain    = false;
};

void CORESTARTUP(bool ismain, std::string_view entry, int number);
void CORECOMPILEMODULE(const COREMODULE &module);  // reports errors; the caller asks ERRTOTAL
void CORESHUTDOWN();

// Fewer errors than the maximum, and no restart: parsing goes on.
bool COREKEEPGOING();

// ---- restarts: RESTART_* bits. A request waits until it is accepted; parsing then stops.

void CORERESTARTREQUEST(unsigned kinds);
void CORERESTARTACCEPT(unsigned kinds);  // each kind once: the build's for the run, the others for the module
void CORERESTARTBEGIN(unsigned kinds);
void CORERESTARTNEWMODULE();

// Not only a question: accepts what #cmdline asked for, and then mutes the reporter.
bool CORERESTARTNOW();

// ---- libraries

void CORELIBRARYADD(std::string_view name);
void CORELIBPATHADD(std::string_view folder);
void CORELIBSETSIMPORT(const STRSETTB &libraries, const STRSETTB &folders);
void CORELIBSETSEXPORT(STRSETTB &libraries, STRSETTB &folders);

// ---- source files

// Finds the file beside the current one, as it is named, or in the include folders, and parses it.
void COREINCLUDESOURCE(std::string_view name, bool once);
void COREMARKONCE();                            // the current file is read once only
void CORESETSOURCENAME(std::string_view name);  // #line "name"
void CORESETSOURCEPATH(std::string_view path);  // of a file that is named as the host does

// Sources name files with "/" or "\", wherever they were written.
std::string CORENAMEFROMSOURCE(std::string_view name);

// The absolute folder of the current file, without a separator at its end
std::string CORESOURCEDIR();

// One line of the tree that -showincludes prints; the module itself is level 0.
void COREINCLUDETREELINE(int level, std::string_view text);

// ---- the procedure that holds the code outside all procedures

void COREMAINBEGIN();
void COREMAINEND();
