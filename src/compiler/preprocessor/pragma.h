// #PRAGMA

#pragma once

void PPPRAGMASETUP();
void PPPRAGMASTMT();  // from the pragma's name on
