// DATA, READ and RESTORE.

#pragma once

void CDATASTATEMENT(int token);
