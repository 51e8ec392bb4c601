' zqc: -lang qb
DIM a AS __LONGINT, b AS __ULONGINT
a = -7: b = 7
PRINT a \ 3; a MOD 4; b \ 2; b MOD 4
