// What -target names.
#pragma once

#include <string_view>

// "win64", "linux-x86_64" or "i686-pc-linux-gnu"; CHOICE_NONE for what the value does not say.
void DRVPARSETARGET(std::string_view value, int &system, int &cpu);
