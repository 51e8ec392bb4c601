// One module's way through the compiler: start-up, its source files, shut-down.
//
// Every pass over a module begins with a fresh compiler. What the module wants linked is handed on
// before the shut-down; nothing else of it stays.
#pragma once

#include <string>
#include <string_view>

struct COREMODULE {
    std::string source;
    std::string output;            // the backend's
    bool        outputkept = false;
    std::string preprocessed;      // -pp, or empty
    bool        ismain    = false;
};

void CORESTARTUP(bool ismain, std::string_view entry, int number);
void CORECOMPILEMODULE(const COREMODULE &module);  // reports errors; the caller asks ERRTOTAL
void CORESHUTDOWN();
