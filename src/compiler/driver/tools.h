// External tools: their command lines, and running them.
#pragma once

#include "host/host.h"

#include <string>
#include <string_view>
#include <vector>

enum DRVTOOL : int {
    TOOL_AS, TOOL_AR, TOOL_LD, TOOL_GCC, TOOL_LLC, TOOL_CLANG, TOOL_DLLTOOL, TOOL_GORC, TOOL_WINDRES, TOOL_CXBE,
    TOOL_DXE3GEN, TOOL_EMAS, TOOL_EMAR, TOOL_EMLD, TOOL_EMCC,
    TOOL_COUNT
};

// The arguments of a tool: as it gets them, and as -v shows them.
//
// A name is one argument, or the end of one, whatever characters it holds; no shell ever sees it.
class TOOLARGS {
public:
    TOOLARGS &options(std::string_view text);  // split at blanks outside double quotes
    TOOLARGS &name(std::string_view name);     // shown in double quotes
    TOOLARGS &plainname(std::string_view name);
    TOOLARGS &file(std::string_view name);     // a name that is no option, even if it looks like one

    std::vector<std::string> list;
    std::string text;

private:
    void append(std::string_view part);
    bool inargument = false;
};

std::string DRVTOOLPATH(DRVTOOL tool);

// Runs the tool and gives its exit code; negative, and reported, when it could not be started.
int DRVSTARTTOOL(DRVTOOL tool, const TOOLARGS &args, HOSTOUTPUT output = HOSTOUTPUT_SHOWN);

// Runs the tool and waits for it. Of its outputs, these are temporary files; `whole` goes if the tool is interrupted or
// killed, which leaves half of it.
bool DRVRUNTOOL(std::string_view message, DRVTOOL tool, const TOOLARGS &args,
                const std::vector<std::string> &temporary = {}, const std::string &whole = {});

// "assembling: " and what -v prints with it, in columns
void DRVVERBOSELABEL(std::string_view label);
