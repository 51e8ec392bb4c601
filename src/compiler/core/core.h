// What a source can ask for while it is compiled: restarts with other settings, and libraries.
#pragma once

#include "core/env.h"

#include <string_view>

// Fewer errors than the maximum, and no restart: parsing goes on.
bool COREKEEPGOING();

// ---- restarts: RESTART_* bits. A request waits until it is accepted; parsing then stops.

void CORERESTARTREQUEST(unsigned kinds);
void CORERESTARTACCEPT(unsigned kinds);  // each kind once: #cmdline's for the run, the others for the module
void CORERESTARTBEGIN(unsigned kinds);
void CORERESTARTNEWMODULE();

// Not only a question: accepts what #cmdline asked for, and then mutes the reporter.
bool CORERESTARTNOW();

// ---- libraries

void CORELIBRARYADD(std::string_view name);
void CORELIBPATHADD(std::string_view folder);
void CORELIBSETSIMPORT(const STRSETTB &libraries, const STRSETTB &folders);
void CORELIBSETSEXPORT(STRSETTB &libraries, STRSETTB &folders);
