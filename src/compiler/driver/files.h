// The files of a run: its inputs, and what it writes.
//
// Two promises to the user hold here: no input is ever written over, and only files that this run
// made are deleted at its end. What nothing keeps lies in a new folder of the run's own, beside the
// program: other runs may compile the same sources at the same time.
#pragma once

#include "driver/drv.h"

#include <string>
#include <string_view>
#include <vector>

// ---- inputs

// A source that is compiled again names its inputs again: from there, a repeated one is passed over.
void DRVOBJFILEADD(std::string_view file, bool fromsource);
void DRVLIBFILEADD(std::string_view file, bool fromsource);
void DRVADDSOURCE(std::string_view file, bool fromsource);
void DRVADDRESOURCE(std::string_view file, bool fromsource);
bool DRVADDICON(std::string_view file, bool fromsource);  // false for a second icon

void DRVINCLUDESADD();  // what the module that was compiled last has included

void DRVCHECKPENDINGOUT();
[[noreturn]] void DRVBADOPTION(std::string_view argument, bool fromsource);

// ---- outputs

// Nothing else of this run is written there. An input, or the name of another output: error, and the end of the run.
void DRVCLAIMOUTPUT(const std::string &name);

// Where an intermediate file is written. One that is only temporary moves into the run's folder, with a
// number when another one there has its name; `previous` is what an earlier pass chose for it.
std::string DRVOUTPUTNAME(std::string_view name, bool temporary, std::string_view previous = {});

// Lines without their ends, LF or CR LF
bool DRVREADLINES(const std::string &file, std::vector<std::string> &lines);
std::string DRVREADFILE(const std::string &file);  // empty if it can't be read
bool DRVWRITEFILE(const std::string &file, std::string_view text);

void DRVTEMPFILEADD(const std::string &file);
void DRVTEMPFILEREMOVE(const std::string &file);

// What a tool has written into the run's folder beside the files that it was told to write, such as a.su for
// -fstack-usage, moves to where the output goes.
void DRVKEEPSIDEFILES();

void DRVSETOUTNAME();

// The name of the program or library, before the tools' long work. One that nobody has chosen may not replace a file of
// another kind.
void DRVCLAIMPROGRAM();

// Every end of the run: deletes the temporary files.
[[noreturn]] void DRVEXIT(int code);
