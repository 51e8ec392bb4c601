// What depends on the operating system that the compiler itself runs on: paths, files, processes,
// memory.
//
// host/file-posix.cpp and its like, or their win32 twins, stand behind it. The target of the
// compilation has no part in it: with -target win64 on Linux, paths are still Linux paths.
#pragma once

#include <cstddef>
#include <cstdio>
#include <string>
#include <string_view>
#include <vector>

// The system and processor that are the default target: TARGETSYS_* and CPU_* of core/env.h
extern const int HOSTSYSTEM;
extern const int HOSTCPU;

// ---- paths

extern const char HOSTSEPARATOR;              // joins folders and names
extern const std::string_view HOSTEXESUFFIX;  // ends the names of tools

bool HOSTISSEPARATOR(char c);

// The path does not depend on the working folder.
bool HOSTISROOTED(std::string_view path);

// Completes a path that lacks only a drive with the one of `folder`; false for a relative path.
bool HOSTMAKEABSOLUTE(std::string &path, std::string_view folder);

// The folder part without ".", ".." and repeated separators; the file's own name stays. False when
// the folder does not exist, where the host has to ask for it.
bool HOSTNORMALIZE(std::string &path);

// Equal for two spellings of a normal path that name one file
std::string HOSTPATHKEY(std::string_view path);

// ---- files

// Can be opened for input, and is no folder.
bool HOSTISREADABLE(const std::string &path);

// About how many bytes there are to read; 0 when nobody knows, as for a pipe.
size_t HOSTFILESIZE(FILE *file);

// Anything has this name.
bool HOSTEXISTS(const std::string &path);

// The same for all links and spellings that lead to one file; empty when there is none.
std::string HOSTFILEID(const std::string &path);

// The file's own path behind symbolic links, or what a link says that leads to none; otherwise the given one.
std::string HOSTREALPATH(const std::string &path);

bool HOSTDELETE(const std::string &path);  // devices and pipes stay

// A new folder, whose path begins with the given one; empty when it cannot be made.
std::string HOSTNEWFOLDER(const std::string &start);
bool HOSTDELETEFOLDER(const std::string &path);  // an empty one
std::vector<std::string> HOSTNAMESIN(const std::string &folder);  // of all that it holds
bool HOSTMOVE(const std::string &from, const std::string &to);  // also to another disk; replaces `to`

// Without a separator at the end
std::string HOSTWORKDIR();

// The folder of the running compiler, through links, without a separator at the end
std::string HOSTOWNDIR();

void HOSTSETENV(const char *name, const std::string &value);

// ---- processes

enum HOSTOUTPUT { HOSTOUTPUT_SHOWN, HOSTOUTPUT_DISCARDED };
constexpr int HOSTKILLED = 128;  // an exit code from here on: a signal ended the program

// Runs a program with these arguments, each passed on as it is, never through a shell. Only a name
// without a folder is looked for along PATH. Gives the exit code, HOSTKILLED + n when signal n ended it,
// negative when it could not be started.
int HOSTRUN(const std::string &program, const std::vector<std::string> &arguments,
            HOSTOUTPUT output = HOSTOUTPUT_SHOWN);

// The same, and what it wrote to standard output
int HOSTRUNREAD(const std::string &program, const std::vector<std::string> &arguments, std::string &output);

// Ctrl+C and its like call the action, which may only delete files, and then end the run.
void HOSTBEFOREINTERRUPT(void (*action)());
void HOSTHOLDINTERRUPTS(bool hold);  // while what the action reads changes

// ---- memory

// Null when there is none; released with free().
void *HOSTALLOC(size_t bytes);

// What is freed stays at hand: the next module takes as much again.
void HOSTKEEPFREED();

// Trees are walked by recursion, and that of a long expression is deep: room for millions of operands.
// What is deeper still ends with a call of `exhausted`, which ends the run.
void HOSTALLOWDEEPSTACK(void (*exhausted)());
// Before other programs run: each of their threads would ask for as much.
void HOSTENDDEEPSTACK();
