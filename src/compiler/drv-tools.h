// External tools, and the files that a run writes.
//
// Two promises to the user hold here: no input is ever written over, and only files that this run
// made are deleted at its end. An intermediate file whose name is taken gets a free one beside it.
#pragma once

#include "drv.h"
#include "host/host.h"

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

// Runs the tool and waits for it. Of its outputs, these are temporary files.
bool DRVRUNTOOL(std::string_view message, DRVTOOL tool, const TOOLARGS &args, const std::vector<std::string> &temporary = {});

// "assembling: " and what -v prints with it, in columns
void DRVVERBOSELABEL(std::string_view label);

// ---- inputs

// A source that is compiled again names its inputs again: from there, a repeated one is passed over.
void DRVOBJFILEADD(std::string_view file, bool fromsource);
void DRVLIBFILEADD(std::string_view file, bool fromsource);
void DRVADDSOURCE(std::string_view file, bool fromsource);
void DRVADDRESOURCE(std::string_view file, bool fromsource);
bool DRVADDICON(std::string_view file, bool fromsource);  // false for a second icon

void DRVCHECKPENDINGOUT();
[[noreturn]] void DRVBADOPTION(std::string_view argument, bool fromsource);

// ---- outputs

// The file is an input: error, and the end of the run.
void DRVCHECKOUTPUT(const std::string &name);

// The name under which an intermediate file is written. One that is only temporary gets a free name
// when something else has its own; `previous` is what an earlier pass chose for it.
std::string DRVOUTPUTNAME(std::string_view name, bool temporary, std::string_view previous = {});

// Lines without their ends, whichever form those have
bool DRVREADLINES(const std::string &file, std::vector<std::string> &lines);
bool DRVWRITEFILE(const std::string &file, std::string_view text);

void DRVTEMPFILEADD(const std::string &file);
void DRVTEMPFILEREMOVE(const std::string &file);
void DRVSETOUTNAME();

// Every end of the run: deletes the temporary files.
[[noreturn]] void DRVEXIT(int code);

// ---- steps between the modules and the link

bool DRVCOMPILEC(DRVSRCNODE &node);
void DRVCOMPILECALL();
bool DRVASSEMBLE(DRVSRCNODE &node);
void DRVASSEMBLEALL();
void DRVCOMPILERCALL();
bool DRVXPMMODULE();
void DRVXPMCOMPILE();
