// Source files: #include, and the place that reports name.
#pragma once

#include <string>
#include <string_view>

// Finds the file beside the current one, as it is named, or in the include folders, and parses it.
void COREINCLUDESOURCE(std::string_view name, bool once);
void COREMARKONCE();                            // the current file is read once only
void CORESETSOURCENAME(std::string_view name);  // #line "name"
void CORESETSOURCEPATH(std::string_view path);  // of a file that is named as the host does

// The absolute folder of the current file, without a separator at its end
std::string CORESOURCEDIR();

// One line of the tree that -showincludes prints; the module itself is level 0.
void COREINCLUDETREELINE(int level, std::string_view text);
