// What a module for Windows asks of the link travels with its object.
//
// A module can name libraries and library folders, need the multithreaded runtime or the graphics
// library, and be written in another dialect. The compiler writes these requests as words into the
// section ".zqctinf" of an object, and into the member "__zq_ct.inf" of a static library. At the
// link they are read back from every input. Reading never fails: a file that is damaged, foreign or
// missing has nothing to say.
#pragma once

#include <string_view>

// The archive member that holds a static library's information.
inline constexpr std::string_view OBJINFO_MEMBER = "__zq_ct.inf";

// Writes the requests of the module just compiled into its object.
void COREOBJINFOWRITE();

// Reads every object and library that takes part in the link, and adds what they ask for to it.
void DRVOBJINFOREADALL();
