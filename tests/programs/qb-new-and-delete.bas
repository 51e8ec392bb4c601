' zqc: -lang qb
' What newer dialects reserve has "__" in front, also where it begins a statement; with a suffix it is a name.
DIM one AS LONG __PTR, many AS LONG __PTR, __DELETE%
one = __NEW LONG(5)
many = __NEW LONG[3]
many[2] = 7
__DELETE% = 9
PRINT *one; many[2]; __DELETE%
IF *one = 5 THEN __DELETE one
__DELETE[] many
