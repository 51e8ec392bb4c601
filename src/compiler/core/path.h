// Paths of the system that the compiler runs on, and what can be told of a file before it is read.
#pragma once

#include "core/env.h"

#include <cstdio>
#include <string>
#include <string_view>

// ---- files

bool PATHISREADABLE(std::string_view path);

// Leaves the file behind the mark, or at its start.
SOURCEENCODING TXTREADBOM(FILE *file);

std::string PATHWORKDIR();
std::string PATHRELATIVETOCWD(std::string_view path);

// ---- paths: views into the path that was given

size_t           PATHEXTPOS(std::string_view path);    // of the dot, or the path's length
std::string_view PATHSTRIPEXT(std::string_view path);
std::string_view PATHSTRIPDIR(std::string_view path);
std::string_view PATHDIRPART(std::string_view path);   // with its separator
std::string      PATHEXTLOWER(std::string_view path);  // without the dot
std::string_view PATHDROPTRAILSEP(std::string_view path);
std::string      PATHWITHEXT(std::string_view path, std::string_view extension);  // in place of its own
bool             PATHISROOTED(std::string_view path);

// With one separator, where the host takes several
std::string PATHHOSTFORM(std::string_view path);

// Turns both "/" and "\" into the separator, as names in sources need it.
void PATHSETSEPARATORS(std::string &path, char separator);

// Sources name files with "/" or "\", wherever they were written.
std::string CORENAMEFROMSOURCE(std::string_view name);
