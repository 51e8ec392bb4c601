// The command line: options, response files, and inputs by their extension.
//
// A source's #cmdline goes the same way. Some options are not allowed there, and some take effect only
// when the module or the whole build starts again.
#pragma once

#include <string_view>

void DRVPARSEARGS(int count, char **arguments);

// Splits a text into arguments and applies them. `fromsource`: #cmdline says it.
void DRVARGSFROMTEXT(std::string_view text, bool fromsource);

// Completes and checks the options, once all are known.
void DRVFINISHOPTIONS();
