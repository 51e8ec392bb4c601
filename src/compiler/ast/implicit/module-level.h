// The procedure that holds the code outside all procedures.
#pragma once

void COREMAINBEGIN();
void COREMAINEND();
