' zqc: -lang qb
' A zero has no sign, whether the compiler has computed it or the program does.
CONST folded = 0! * -3
FOR x = -1 TO 1: PRINT x * -3; : NEXT
PRINT
d# = 0: s! = 0
PRINT -s!; -d#; folded; STR$(-s!); STR$(-d#); STR$(folded)
WRITE -s!, -d#, folded
PRINT USING "& ##.#"; -s!; -s!
