' zqc: -target linux-x86 -gen gcc
dim as uinteger u = 5
if u < -1 then u = 1 ' warning 35(1): Mixing signed/unsigned operands
if u < 4294967295 then u = u mod 3
