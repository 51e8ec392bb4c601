// What the driver says about itself: the list of options, and its version.
#pragma once

void DRVUSAGE(bool verbose);
void DRVVERSION(bool verbose);
