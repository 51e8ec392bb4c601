// The driver: what the command line asked for, and the road from there to the finished program.
//
// Options, inputs and names stand in one record for the whole run. A source may add to them with
// #cmdline and have the build started again; what it added stays.
#pragma once

#include "core/env.h"
#include "core/hash.h"

#include <deque>
#include <string>
#include <unordered_set>
#include <vector>

// An input that the driver turns into an object file
struct DRVSRCNODE {
    std::string  source;
    std::string *object       = nullptr;  // its entry in the list of objects to link
    bool         explicitname = false;    // -o named the object
    bool         neverkept    = false;    // -C is not for this one
    bool         inlineasm    = false;    // the C compiler must leave the stack to it
    std::vector<std::string> cnames;      // procedures that C's functions may share a name with
    std::string  backendfile;             // names of the intermediate files, once they are chosen
    std::string  asmfile;
    std::string  preprocessed;            // what -pp writes
};

enum PRINTREQUEST : int { PRINT_NONE = -1, PRINT_HOST, PRINT_TARGET, PRINT_OUTPUT, PRINT_LIBDIR, PRINT_SHA1 };

enum : int { CHOICE_NONE = -1 };  // an option that was not given

struct DRVSTATE {
    int         pendingoption = CHOICE_NONE;  // waits for its value
    DRVSRCNODE *lastnode      = nullptr;      // a -o that follows names its object
    std::string pendingout;                   // a -o whose input is still to come

    int  backend   = CHOICE_NONE;             // -gen, -arch, -asm
    int  cpu       = CHOICE_NONE;
    bool nativecpu = false;
    int  asmsyntax = CHOICE_NONE;

    bool stopaftermodules = false;
    bool keepintermediate = false;
    bool stopafterc       = false;
    bool keepasm          = false;
    bool keepobjects      = false;

    bool         verbose      = false;
    bool         versionshown = false;
    bool         help         = false;
    PRINTREQUEST print        = PRINT_NONE;

    // Deques: nodes and entries are referred to while more are added.
    std::deque<DRVSRCNODE>  modules;
    std::deque<DRVSRCNODE>  resources;
    DRVSRCNODE              icon;
    std::deque<std::string> objects;
    std::vector<std::string> libraryfiles;

    // Every file that was named or included is never written over, under whatever name.
    std::unordered_set<std::string> inputs;
    std::unordered_set<std::string> inputids; // HOSTFILEID

    STRSETTB libraries;                       // -l
    STRSETTB librarypaths;                    // -p
    STRSETTB excluded;                        // -nolib
    STRSETTB finallibraries;                  // what the link takes; data: LIB_*
    STRSETTB finallibrarypaths;

    std::string outname;
    std::string mainmodule;
    bool        mainmodulegiven = false;
    std::string entry;
    std::string map;
    std::string subsystem;
    std::string title;
    std::string asmoptions;                   // -Wa, -Wl, -Wc
    std::string linkoptions;
    std::string coptions;
    bool        nodefaultlibs = false;
    bool        staticlink    = false;
    bool        strip         = true;

    std::string prefixgiven;                  // -prefix
    std::string prefix;                       // ends with a separator
    std::string bindir;                       // ends with a separator
    std::string incdir;
    std::string libdir;
    std::string buildprefix;

    int  lang   = LANGID_ZQ;                  // the dialect of the command line, or of an input that differs
    bool mtseen = false;
};

extern DRVSTATE drv;

enum MODULEKIND { MODULE_PLAIN, MODULE_MAIN, MODULE_OBJINFO };

// Compiles one module to its backend output. A module with an error ends the run.
void DRVCOMPILEMODULE(DRVSRCNODE &node, MODULEKIND kind, int number);

enum MODULEOUT { MODULEOUT_ASM, MODULEOUT_BACKEND };

// "a.c" or "a.asm": before a taken name is avoided
std::string DRVMODULEOUTNAME(const DRVSRCNODE &node, MODULEOUT kind);

void DRVPRINTTARGET();
